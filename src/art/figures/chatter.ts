/*
 * Decides which hero says what and when, and hands the words to a stage that may refuse to show
 * them. `tick` delivers answers that have fallen due and starts idle remarks and dialogues on
 * timers, while `event` reacts at once to what happens in the city. Both meet in the `later`
 * queue: an event or a dialogue puts the second voice there, and a later `tick` speaks it. Waits
 * run on the stage's clock, not on the city's `time`. With chat off the timed talk stops, but
 * events still draw direct reactions.
 */
import { heroMaxHp } from '../../core/state/hero';
import { firstName } from '../../core/tables/names';
import { isNight } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { EventOf, Purchase, ViewEvent } from '../../core/types/events';
import type { Hero } from '../../core/types/hero';
import { heroOf } from '../../game/heroes/roster';
import { chosen } from '../../settings/switches';
import { chatterLine, type LineParams, lineList } from './chatterlines';

/** Who speaks when: remarks in passing, a word between two who meet, and answers to what happens in the city. */

/** A hero near the camera, and where he is seen. */
export interface Speaker {
  readonly h: Hero;
  readonly x: number;
  readonly z: number;
}

export interface ChatterStage {
  /**
   * Must run on steadily between calls, since due times are stored as absolute values of it.
   */
  time: number;
  /** True when the bubble was shown; the text is made only then. */
  bubble(id: number, text: string | (() => string), forced?: boolean): boolean;
  near(city: City): readonly Speaker[];
}

export interface ChatterContext {
  /** The shown city. */
  s: City;
  /** Heroes may speak of places far away. */
  far: boolean;
  /** 0 to 1. */
  rain: number;
}

interface Reply {
  readonly at: number;
  readonly id: number;
  readonly text: string;
}

/** A reply that comes later than this isn't one any more. */
const STALE = 3;
/**
 * At most three such lines for each scheduler, 240 of stage time apart. `FAR_FROM` is measured on
 * the city's `time` instead.
 */
const FAR_LINES = 3;
const FAR_GAP = 240;
const FAR_FROM = 300;
const PAIR_REACH = 6;

/**
 * Undefined for an empty list, which callers take as nobody or nothing to say.
 */
const any = <T>(list: readonly T[]): T | undefined => list[Math.floor(Math.random() * list.length)];
const lots = (): boolean => chosen('chat') === 'lots';

function nearest(
  city: City,
  { x, z }: { readonly x: number; readonly z: number },
  reach: number,
  fits?: (hero: Hero) => boolean,
): Hero | undefined {
  let best: Hero | undefined;
  // Squared like `d`, which spares the root: reach 8 gives 64, and a hero exactly 8 away still
  // counts. Of two equally near, the later in the list wins.
  let least = reach * reach;
  for (const hero of city.heroes) {
    const d = (hero.x - x) ** 2 + (hero.z - z) ** 2;
    if (d > least || hero.state === 'dead' || hero.state === 'away' || hero.state === 'gone') continue;
    if (fits && !fits(hero)) continue;
    best = hero;
    least = d;
  }
  return best;
}

/** What a purchase makes a hero say; other goods pass in silence. */
const BOUGHT: Readonly<Partial<Record<Purchase, readonly [kind: string, chance: number]>>> = {
  potion: ['potion', 0.25],
  training: ['train', 0.35],
  str: ['train', 0.35],
  end: ['train', 0.35],
  rune: ['shop', 0.35],
  skill: ['shop', 0.35],
  minekit: ['shop', 0.35],
  minerig: ['shop', 0.35],
};

export class ChatterScheduler {
  private nextIdle = 8;
  private nextPair = 20;
  private farN = 0;
  private farAt = 60;
  private readonly later: Reply[] = [];

  /** Once a frame, while heroes can be heard. */
  tick(stage: ChatterStage, context: ChatterContext): void {
    const now = stage.time;
    // Backwards, because `splice` moves up the entries behind the removed one. A due reply leaves
    // the queue whether it is shown or stale, and this comes before the chat test, so answers
    // already queued are still heard after chat is switched off.
    for (let i = this.later.length - 1; i >= 0; i--) {
      const reply = this.later[i];
      if (!reply || reply.at > now) continue;
      this.later.splice(i, 1);
      if (now - reply.at < STALE) stage.bubble(reply.id, reply.text, true);
    }
    if (chosen('chat') === 'off') return;
    if (now >= this.nextIdle) {
      // Set before the remark, so a refused bubble waits for its next turn too, instead of trying
      // again on each tick. The wait is 9 to 17, or 4 to 8 with lots of chat.
      this.nextIdle = now + (lots() ? 4 + 4 * Math.random() : 9 + 8 * Math.random());
      this.remark(stage, context);
    }
    if (now >= this.nextPair) {
      this.nextPair = now + (lots() ? 12 + 10 * Math.random() : 26 + 20 * Math.random());
      this.pair(stage, context);
    }
  }

  private remark(stage: ChatterStage, { s, far, rain }: ChatterContext): void {
    const near = stage.near(s);
    if (far && this.farN < FAR_LINES && stage.time >= this.farAt && s.time >= FAR_FROM && Math.random() < 0.3) {
      const dreamer = any(near.filter(({ h }) => h.state !== 'dead' && h.state !== 'hunting'));
      const line = any(lineList('soz.far'));
      if (dreamer && line) {
        // Only a line that was shown uses up one of the three and starts the gap; a refused one
        // ends this turn without an ordinary remark.
        if (!stage.bubble(dreamer.h.id, line)) return;
        this.farN++;
        this.farAt = stage.time + FAR_GAP;
        return;
      }
    }
    const speaker = any(near);
    if (speaker) stage.bubble(speaker.h.id, () => chatterLine('idle', s, speaker.h, rain));
  }

  /** Two who stand together: one says something, the other has an answer. */
  pair(stage: ChatterStage, { s }: ChatterContext): void {
    const near = stage.near(s).filter(({ h }) => h.state !== 'dead');
    const pairs: [Hero, Hero][] = [];
    near.forEach((a, i) => {
      // Starting behind `a` lists each couple once and nobody with himself; the coin then settles
      // who opens.
      for (const b of near.slice(i + 1)) {
        if (Math.hypot(a.x - b.x, a.z - b.z) < PAIR_REACH) pairs.push(Math.random() < 0.5 ? [a.h, b.h] : [b.h, a.h]);
      }
    });
    const pair = any(pairs);
    if (!pair) return;
    const [opener, replier] = pair;
    const both = (fits: (hero: Hero) => boolean): boolean => fits(opener) && fits(replier);
    // The first match wins and needs both heroes: one hunting beside one on the porch falls
    // through to the night or the general lines.
    const key = both(({ goal }) => goal.k === 'tz')
      ? 'soz.pairTz'
      : both(({ state }) => state === 'hunting')
        ? 'soz.pairHunt'
        : both(({ goal }) => goal.k === 'porch')
          ? 'soz.pairPorch'
          : isNight(s.time) && Math.random() < 0.5
            ? 'soz.pairNight'
            : 'soz.pair';
    // A line holds both parts, as in "opening >> answer". Without an answer nothing is said, and
    // the answer is queued only if the opening was shown.
    const [opening, answer] = any(lineList(key))?.split('>>') ?? [];
    if (!opening || !answer || !stage.bubble(opener.id, opening.trim())) return;
    // A longer opening gets more time: 40 characters make 1.6 + 1.2 = 2.8.
    this.queue(stage, replier, answer.trim(), 1.6 + 0.03 * opening.length);
  }

  private queue({ time }: ChatterStage, { id }: Hero, text: string, delay: number): void {
    if (text) this.later.push({ at: time + delay, id, text });
  }

  /** What happens makes somebody speak, more often where heroes chat a lot. */
  event(stage: ChatterStage, context: ChatterContext, event: ViewEvent): void {
    const { s, rain } = context;
    const more = lots() ? 1.5 : 1;
    // Lots of chat raises the odds by half, 0.06 to 0.09; a chance of 0.7 becomes 1.05 and so a
    // certainty.
    const lucky = (chance: number): boolean => Math.random() < chance * more;
    // Tells whether the bubble was shown, which `level` and `wed` build on. A missing hero gives
    // false, so callers needn't check what `self` or `nearest` found.
    const say = (hero: Hero | undefined, kind: string, forced = false, params?: LineParams): boolean =>
      hero !== undefined && stage.bubble(hero.id, () => chatterLine(kind, s, hero, rain, params), forced);
    const self = (): Hero | undefined =>
      'id' in event && typeof event.id === 'number' ? heroOf(s, event.id) : undefined;

    switch (event.t) {
      case 'bark':
        say(self(), event.k);
        return;
      case 'death':
        this.mourn(stage, context, event, lucky(0.85));
        return;
      case 'kill':
        if (event.boss && lucky(0.7)) say(nearest(s, event, 8), 'bosskill', true);
        else if (!event.boss && lucky(0.06)) say(nearest(s, event, 4), 'kill');
        return;
      case 'boss':
        if (lucky(0.8)) say(any(s.heroes.filter((h) => h.state === 'hunting' && h.zone === event.zone)), 'bossup');
        return;
      case 'hit':
        if (!event.onHero || !lucky(0.08)) return;
        // Only somebody within 1.5 of the blow, alive and below 35% of his full health: of 200, he
        // may cry out at 60 but not at 80.
        say(
          nearest(s, event, 1.5, (h) => h.hp > 0 && h.hp < 0.35 * heroMaxHp(s, h)),
          'hurt',
        );
        return;
      case 'skill':
        if (lucky(0.3)) say(self(), 'cry');
        return;
      case 'combo':
        if (lucky(0.7)) say(heroOf(s, event.a), 'cry');
        return;
      case 'level': {
        const hero = self();
        // Levels 10, 20 and so on get their own line. If that bubble is refused, the plain line
        // below still has its chance.
        if (hero && hero.level % 10 === 0 && say(hero, 'lvl10', true, { n: hero.level })) return;
        if (lucky(0.35)) say(hero, 'level');
        return;
      }
      case 'promote':
      case 'arrive':
        if (lucky(0.7)) say(self(), event.t);
        return;
      case 'buy': {
        const [kind, chance] = BOUGHT[event.item] ?? ['', 0];
        if (kind && lucky(chance)) say(self(), kind);
        return;
      }
      case 'drop':
        if (lucky(0.35)) say(self(), 'find');
        return;
      case 'rare':
      case 'kadim':
        say(self(), 'rare', true);
        return;
      case 'epic':
        say(nearest(s, event, 3), 'epic');
        return;
      case 'plus':
        if (lucky(event.ok ? 0.5 : 0.6)) say(self(), event.ok ? 'forge' : 'forgeFail');
        return;
      case 'wed': {
        const partner = heroOf(s, event.b);
        // The first speaks even if the partner can't be found; the partner answers only if those
        // words were shown.
        if (!say(heroOf(s, event.a), 'wed', true) || !partner) return;
        this.queue(stage, partner, chatterLine('wedReply', s, partner, rain), 2.2);
        return;
      }
      case 'born':
        if (lucky(0.7)) say(nearest(s, event, 6), 'born');
        return;
      case 'warp':
        if (!event.out && lucky(0.5)) say(self(), 'warp');
        return;
      case 'turtle':
        if (lucky(0.8))
          say(
            nearest(s, event, 25, (h) => h.state === 'hunting'),
            'turtle',
          );
        return;
      case 'merc':
        if (lucky(0.4)) say(self(), 'merc');
        return;
      case 'moonbolt':
        if (event.big && lucky(0.6)) say(nearest(s, event, 12), 'moon');
        return;
      case 'pvp':
        if (lucky(0.6)) say(nearest(s, event, 3), event.win ? 'pvpWin' : 'pvpLose');
        return;
      case 'tz':
        if (event.k === 'key' && lucky(0.9)) say(nearest(s, event, 6), 'tzKey', true);
        else if (event.k === 'end') this.comeHome(stage, context);
    }
  }

  /** Last words, and somebody near who heard them. */
  private mourn(stage: ChatterStage, { s, rain }: ChatterContext, event: EventOf<'death'>, speaks: boolean): void {
    const fallen = heroOf(s, event.id);
    if (!fallen) return;
    if (speaks) stage.bubble(fallen.id, () => chatterLine('die', s, fallen, rain), true);
    // The roll lets a friend answer in about 60% of cases, whether or not the fallen spoke
    // himself.
    if (chosen('chat') === 'off' || Math.random() > 0.6) return;
    const friend = nearest(s, event, 9, (hero) => hero !== fallen);
    // The text is made now, not when it is due, because a `Reply` stores finished words.
    if (friend) this.queue(stage, friend, chatterLine('mourn', s, friend, rain, { name: firstName(fallen.name) }), 1.5);
  }

  /** One of those who went into the dungeon tells how it was. */
  private comeHome(stage: ChatterStage, { s, rain }: ChatterContext): void {
    const run = s.zin?.last[0];
    if (!run) return;
    // The run keeps names and no ids, so heroes are matched by first name, and two who share one
    // both count.
    const team = s.heroes.filter(
      (h) => h.state !== 'dead' && h.state !== 'gone' && run.names.includes(firstName(h.name)),
    );
    const teller = any(team);
    if (!teller) return;
    // A record takes precedence over a plain win.
    const kind = run.rec ? 'tzRec' : run.ok ? 'tzWin' : 'tzLose';
    stage.bubble(teller.id, () => chatterLine(kind, s, teller, rain), true);
    const other = any(team.filter((hero) => hero !== teller));
    // A second voice joins in only after a win and with chat on; the teller speaks in either case.
    if (run.ok && other && chosen('chat') !== 'off')
      this.queue(stage, other, chatterLine('tzWin', s, other, rain), 2.2);
  }
}
