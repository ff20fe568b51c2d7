import { ring as ringFx } from '../art/combat/blows';
import { fmtNum, t } from '../core/i18n';
import { buildingSpot } from '../core/map/layout';
import { GOOD_BY_ID } from '../core/tables/goods';
import { SKILL_BY_ID } from '../core/tables/skills';
import type { City } from '../core/types/city';
import type { EventKind, EventOf, ViewEvent } from '../core/types/events';
import { pourOil } from './buildings/wall';
import { warpEvent } from './buildings/warp';
import type { CityView } from './city';
import { grownParts } from './grown';
import { closestMon, monsterColor, showAttack, showGuardShot, showTowerShot } from './heroes/attacks';
import { pulseCombo, startCombo } from './heroes/combos';
import { guestEvent } from './heroes/guards';
import { showSkill, showWindUp } from './heroes/skills';
import { chatContext } from './labels/barks';
import { type Find, fallenAt, lootItem, lootKill, rareFind } from './monsters/loot';

/** What the city shows for the things that the rules tell of. Sounds and notices are the shell's. */

const SEEN_RADIUS = 3;
/** So much farther than its reach a skill is seen. */
const SKILL_ROOM = 4;
/** Numbers over heads are only readable from nearer than this. */
const NUMBER_DIST = 90;
const SPARK_DIST = 140;
/** Coins rise from above their hero's name, which is as high on the screen from far as from near. */
const NAME_HEIGHT = 0.025;
/** Heroes that a blast struck stay where it caught them, until they fly. */
const PIN_REACH = 40;
const PIN_SECONDS = 0.25;
const CENTRE = { x: 0, z: 0 } as const;

interface EventAt<K extends EventKind = EventKind> {
  readonly event: EventOf<K>;
  readonly x: number;
  readonly z: number;
  /** It has a place of its own, or that of its hero. */
  readonly placed: boolean;
  /** It is in view, or where it leads, and not behind a battle of its own. */
  readonly seen: boolean;
  readonly events: readonly ViewEvent[];
  readonly index: number;
}
type Reaction<K extends EventKind = EventKind> = (view: CityView, at: EventAt<K>, city: City) => void;

function numberAt(view: CityView, { x, z, seen }: EventAt, text: string, style: string, y = 2.4): void {
  if (seen && view.cam.dist < NUMBER_DIST) view.fx.text(x, y, z, text, style);
}

/** A glitter with a word above it, for a hero's great moments. */
const honour =
  (text: string, color: number, style = 'lvl'): Reaction =>
  (view, at) => {
    if (!at.seen) return;
    view.fx.sparkle(at.x, at.z, color, view.fxLow ? 10 : 26, 0.9, 0.3);
    ringFx(view.fx, at.x, at.z, color, 1.8, 0.7);
    view.fx.text(at.x, 2.8, at.z, t(text), style, 1.6, 1.2);
  };

const sparks =
  (color: number, count: number, ring = 0): Reaction =>
  (view, { x, z, seen }) => {
    if (!seen || view.cam.dist > SPARK_DIST) return;
    view.fx.sparkle(x, z, color, view.fxLow ? Math.ceil(count / 2) : count, 1.2, 0.2);
    if (ring) ringFx(view.fx, x, z, color, ring, 0.8);
  };

function showHit(view: CityView, at: EventAt<'hit'>): void {
  const { amount, crit, onHero, y } = at.event;
  const style = crit ? 'crit' : onHero ? 'hurt' : 'dmg';
  numberAt(view, at, fmtNum(amount), style, y + 0.6);
  if (onHero) return;
  // Nobody flinches in the place of one who has fallen by it.
  const monster = fallenAt(view, at.x, at.z) ? undefined : closestMon(view, at.x, at.z);
  if (monster) monster.hit = 1;
}

function showKill(view: CityView, at: EventAt<'kill'>): void {
  const { event, x, z, seen } = at;
  lootKill(view, at.events, at.index, event);
  if (!seen) return;
  const color = monsterColor(event.type);
  const size = fallenAt(view, x, z)?.sc ?? 1;
  if (!view.skfx.kill(x, z, color, event.boss, size))
    view.fx.burst(x, z, color, event.boss ? 40 : 12, event.boss ? 7 : 4, event.boss ? 0.3 : 0.2);
  if (!event.boss) return;
  ringFx(view.fx, x, z, color, 6, 1);
  view.rock(0.4);
}

const COIN_STYLES: Readonly<Record<EventOf<'coin'>['kind'], string>> = {
  tax: 'tax',
  shop: 'gold',
  service: 'gold',
  bounty: 'bounty',
  steal: 'steal',
};

function showCoin(view: CityView, at: EventAt<'coin'>): void {
  const { kind, amount } = at.event;
  // The thief shows himself what he takes, and when he has it.
  if (kind === 'steal' && view.beasts.thieves.length > 0) return;
  const sign = kind === 'steal' ? '-' : '+';
  numberAt(view, at, `${sign}${fmtNum(amount)} 🪙`, COIN_STYLES[kind], 2.6 + NAME_HEIGHT * view.cam.dist);
}

/** A find comes off what fell, with its name; rare ones only bosses have. */
const found =
  <K extends 'drop' | 'rare'>(thing: (event: EventOf<K>) => Find, boss = false): Reaction<K> =>
  (view, { event, x, z, placed, events, index }) => {
    if (!placed) return;
    lootItem(view, events, index, { id: event.id, x, z }, thing(event), boss);
  };

/** A hero's skill; `w` seconds of wind-up come with its first event. */
const castSkill: Reaction<'skill' | 'skillW'> = (view, { event }) => {
  const hero = view.people.heroes.get(event.id);
  if (hero) {
    hero.aimT = view.time;
    if (event.t === 'skill') hero.swing = 1;
  }
  const { x, z, tx, tz } = event;
  const wide = (SKILL_BY_ID[event.sk]?.r ?? 0) + SKILL_ROOM;
  if (view.shows.lair || !(view.inView(x, 1, z, wide) || view.inView(tx, 1, tz, wide))) return;
  if (event.t === 'skill') showSkill(view, event, hero);
  else showWindUp(view, event, hero);
};

/** A combo is wide: whether it can be seen, those who draw it know best. */
const playCombo: Reaction<'combo' | 'comboP'> = (view, { event }) => {
  if (view.shows.lair) return;
  if (event.t === 'combo') startCombo(view, event);
  else pulseCombo(view, event);
};

function familyText(view: CityView, { x, z, seen }: EventAt, key: string): void {
  if (seen && view.cam.dist < SPARK_DIST) view.fx.text(x, 3, z, t(key), 'lvl', 2, 1.2);
}

const WB_SKILL_TEXTS: Readonly<Record<EventOf<'wbSkill'>['mech'], string>> = {
  enrage: 'view.view.wbEnrage',
  breath: 'view.view.wbBreath',
  shield: 'view.view.wbShield',
  summon: 'view.view.wbSummon',
};

const buildDust: Reaction<'build'> = (view, { event, seen }) => {
  const [x, z] = buildingSpot(event.plot);
  view.drawing.dirty = true;
  if (seen || view.inView(x, 1, z, 4)) view.fx.dust(x, z, 2.4);
};

const REACTIONS: { readonly [K in EventKind]?: Reaction<K> } = {
  atk: (view, { event, seen, events, index }) => {
    // What a hero's blow does is told right after it.
    const next = events[index + 1];
    showAttack(view, event, seen, next?.t === 'hit' && next.crit);
  },
  def: (view, { event, seen }, city) => showTowerShot(view, city, event, seen),
  guard: (view, { event, seen }) => showGuardShot(view, event, seen),
  oil: (view, at) => {
    pourOil(view, at.x, at.z);
    if (at.seen) view.fx.text(at.x, 5, at.z, t('view.view.oil'), 'crit', 1.6, 1.2);
  },
  orbit: (view, { event, x, z }) => {
    view.beam.fire(x, z, event.r, () => view.rock(0.8));
  },
  hit: showHit,
  heal: (view, at, city) => {
    numberAt(view, at, `+${fmtNum(at.event.amount)}`, 'heal');
    sparks(0x7ef08a, 6)(view, at, city);
  },
  kill: showKill,
  coin: showCoin,
  drop: found(({ good }) => ({ kind: good, tier: GOOD_BY_ID[good]?.raw ? 2 : 1, name: GOOD_BY_ID[good]?.name })),
  rare: (view, at, city) => {
    found<'rare'>(rareFind, true)(view, at, city);
    honour('view.view.ultraRare', 0x9fe8ff)(view, at, city);
  },
  level: honour('view.view.levelUp', 0xffe066),
  promote: honour('view.view.promote', 0xffd070),
  epic: honour('view.view.epic', 0xffc040),
  kadim: honour('view.view.kadim', 0xc0a0ff),
  revive: sparks(0xfff0b0, 24, 2),
  death: sparks(0x8a90a8, 8),
  plus: (view, at, city) => sparks(at.event.ok ? 0xffd070 : 0x707070, 14, 1.4)(view, at, city),
  jackpot: (view, at, city) => {
    sparks(0xffd23a, 30, 2.4)(view, at, city);
    numberAt(view, at, `+${fmtNum(at.event.amount)} 🪙`, 'jack', 2.8);
  },
  wed: (view, at, city) => {
    sparks(0xffb0d0, 40, 4)(view, at, city);
    familyText(view, at, 'wed.fx.wed');
  },
  born: (view, at, city) => {
    sparks(0xffe0f0, 18, 2)(view, at, city);
    familyText(view, at, at.event.grown ? 'wed.fx.grown' : 'wed.fx.born');
  },
  arrive: sparks(0xbfe4ff, 6),
  vein: sparks(0xffd070, 14),
  kkAd: sparks(0x6fe8ff, 16, 1.6),
  build: buildDust,
  gap: (view, { event, x, z, seen }) => {
    if (seen) view.fx.dust(x, z, 4, 0x9a8a70, 40);
    if (seen && event.open) view.fx.text(x, 6, z, t('def.view.gap'), 'crit', 2.4, 1.2);
    view.rock(0.5);
  },
  horde: (view, { event, x, z, seen }) => {
    if (seen) view.fx.text(x, 5, z, t('def.view.horde', { n: event.n }), 'crit', 2.4, 1.2);
  },
  skill: castSkill,
  skillW: castSkill,
  combo: playCombo,
  comboP: playCombo,
  mech: (view, { event, seen }) => {
    if (seen) view.mechs?.event(event);
  },
  wbCast: (view, { event }) => grownParts()?.wbCastFx(view, event),
  wbBlast: (view, { event }) => grownParts()?.wbBlastFx(view, event),
  wbSkill: (view, at) => {
    if (at.seen) view.fx.text(at.x, 7, at.z, t(WB_SKILL_TEXTS[at.event.mech]), 'crit', 1.8, 1.2);
  },
  // Those who leave were seen to before the heroes moved.
  warp: (view, { event }) => {
    if (!event.out) warpEvent(view, event.id, false);
  },
  visitor: (view, { event, seen }) => guestEvent(view, event, seen),
  moonbolt: (view, { event, x, z }) => view.places.vale?.bolt(x, z, event.big),
};

function react<K extends EventKind>(view: CityView, at: EventAt<K>, city: City): void {
  const reactions: { readonly [P in K]?: Reaction<P> } = REACTIONS;
  reactions[at.event.t]?.(view, at, city);
}

/** Where it happens: at its own place, else at its hero's. */
function placeOf(view: CityView, event: ViewEvent): { readonly x: number; readonly z: number } | undefined {
  if ('x' in event) return event;
  return 'id' in event && typeof event.id === 'number' ? view.people.heroes.get(event.id) : undefined;
}

function isSeen(view: CityView, event: ViewEvent, x: number, z: number): boolean {
  if (view.shows.lair) return false;
  if (view.inView(x, 1, z, SEEN_RADIUS)) return true;
  if (!('tx' in event)) return false;
  const { tx, tz } = event;
  return tx !== undefined && tz !== undefined && view.inView(tx, 1, tz, SEEN_RADIUS);
}

export function handleEvents(view: CityView, city: City, events: readonly ViewEvent[]): void {
  const context = chatContext(view, city);
  events.forEach((event, index) => {
    view.speech.chat?.event(view.speech.stage, context, event);
    if (!REACTIONS[event.t]) return;
    const place = placeOf(view, event);
    const { x, z } = place ?? CENTRE;
    const placed = place !== undefined;
    const seen = placed && isSeen(view, event, x, z);
    react(view, { event, x, z, placed, seen, events, index }, city);
  });
}

/** Before the heroes move: those who leave through the portal, and those whom a blast has caught. */
export function slamPins(view: CityView, city: City, events: readonly ViewEvent[]): void {
  for (const event of events) {
    if (event.t === 'warp' && event.out) {
      // A leaving hero's record is gone already; his figure still has to walk into the portal.
      warpEvent(view, event.id, true);
      continue;
    }
    if (event.t !== 'wbBlast') continue;
    const { x, z } = event;
    for (const { id, x: tx, z: tz, stun = 0 } of city.heroes) {
      const hero = view.people.heroes.get(id);
      if (!hero || Math.hypot(hero.x - x, hero.z - z) > PIN_REACH) continue;
      hero.slamHold = { t: view.time + PIN_SECONDS, st: view.simT, x: hero.x, z: hero.z, tx, tz, stun };
    }
  }
}

/** What was put off until now. */
export function runLater(view: CityView): void {
  const { later, time } = view;
  for (let i = 0; i < later.length; i++) {
    const each = later[i];
    if (!each || each.at > time) continue;
    later.splice(i--, 1);
    each.run();
  }
}
