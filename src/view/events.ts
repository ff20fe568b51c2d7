/*
 * Turns the events of a frame into effects, numbers and figure movements. For each event,
 * handleEvents finds a place and whether it can be seen, then hands both to the reaction listed
 * under the event's type. Reactions decide for themselves what still happens out of sight, such as
 * loot or a hit flash. Two functions stand apart from the table: slamPins must run before the
 * heroes move, as it needs their old places, and runLater empties the view's queue of delayed
 * work.
 */
import { fmtNum, t } from '../core/i18n';
import { buildingSpot } from '../core/layout';
import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import { closestMon, monsterColor, showAttack, showGuardShot, showTowerShot } from './attacks';
import { chatContext } from './barks';
import { wbBlastFx, wbCastFx } from './bossfx';
import type { CityView } from './city';
import { guestEvent } from './guards';
import { lootItem, lootKill } from './loot';
import type { SkillCast } from './types';
import { pourOil } from './wall';
import { warpEvent } from './warp';

/** What the city shows for the things that the rules tell of. Sounds and notices are the shell's. */

const SEEN_RADIUS = 3;
/** Numbers over heads are only readable from nearer than this. */
const NUMBER_DIST = 90;
const SPARK_DIST = 140;
/** Heroes that a blast struck stay where it caught them, until they fly. */
const PIN_REACH = 40;
const PIN_SECONDS = 0.25;

/**
 * What a reaction gets besides the view: the event with its place settled. The whole batch and the
 * index go along because the loot functions take them.
 */
interface Told {
  readonly event: ViewEvent;
  readonly x: number;
  readonly z: number;
  /** In view, and not behind a battle of its own. */
  readonly seen: boolean;
  readonly events: readonly ViewEvent[];
  readonly index: number;
}
type Reaction = (view: CityView, told: Told, city: City) => void;

/**
 * Events without a numeric id give -1, so lookups need no separate case for them.
 */
const idOf = (event: ViewEvent): number => (typeof event.id === 'number' ? event.id : -1);

function numberAt(view: CityView, { x, z, seen }: Told, text: string, style: string, y = 2.4): void {
  if (seen && view.dist < NUMBER_DIST) view.fx.text(x, y, z, text, style);
}

/** A glitter with a word above it, for a hero's great moments. */
const honour =
  (text: string, color: number, style = 'lvl'): Reaction =>
  (view, told) => {
    if (!told.seen) return;
    view.fx.sparkle(told.x, told.z, color, view.fxLow ? 10 : 26, 0.9, 0.3);
    view.fx.ring(told.x, told.z, color, 1.8, 0.7);
    view.fx.text(told.x, 2.8, told.z, t(text), style, 1.6, 1.2);
  };

/**
 * Builds a reaction with its colour and counts fixed. A ring of 0 means none, and low effects
 * halve the sparks: 24 become 12.
 */
const sparks =
  (color: number, count: number, ring = 0): Reaction =>
  (view, { x, z, seen }) => {
    if (!seen || view.dist > SPARK_DIST) return;
    view.fx.sparkle(x, z, color, view.fxLow ? Math.ceil(count / 2) : count, 1.2, 0.2);
    if (ring) view.fx.ring(x, z, color, ring, 0.8);
  };

/**
 * A critical hit keeps its style even on a hero. Without a height the number floats at 1.2 + 0.6 =
 * 1.8.
 */
function showHit(view: CityView, told: Told): void {
  const { amount = 0, crit, onHero, y } = told.event;
  const style = crit ? 'crit' : onHero ? 'hurt' : 'dmg';
  numberAt(view, told, fmtNum(amount), style, (y ?? 1.2) + 0.6);
  if (onHero) return;
  // Runs for unseen hits too; the event's place, not an id, picks the monster that flashes.
  const monster = closestMon(view, told.x, told.z);
  if (monster) monster.hit = 1;
}

function showKill(view: CityView, told: Told): void {
  const { event, x, z, seen } = told;
  // Stands before the check for sight, so loot is handled for kills out of view as well.
  lootKill(view, told.events, told.index, event);
  if (!seen) return;
  const color = monsterColor(event.type);
  view.fx.burst(x, z, color, event.boss ? 40 : 12, event.boss ? 7 : 4, event.boss ? 0.3 : 0.2);
  if (!event.boss) return;
  view.fx.ring(x, z, color, 6, 1);
  view.rock(0.4);
}

const COIN_STYLES: Readonly<Record<string, string>> = {
  tax: 'tax',
  shop: 'gold',
  service: 'gold',
  bounty: 'bounty',
  steal: 'steal',
};

/**
 * Only theft shows a minus. A missing kind counts as a shop sale, and a kind without a style of
 * its own is shown in gold.
 */
function showCoin(view: CityView, told: Told): void {
  const { kind = 'shop', amount = 0 } = told.event;
  const sign = kind === 'steal' ? '-' : '+';
  numberAt(view, told, `${sign}${fmtNum(amount)} 🪙`, COIN_STYLES[kind] ?? 'gold', 2.6);
}

const found =
  (kind: string): Reaction =>
  (view, { event, events, index }) => {
    // Looks the place up again instead of using the settled one, which falls back to 0, 0 when
    // nothing is known. Here an unknown place must mean no loot, not loot in the middle of the
    // map.
    const id = idOf(event);
    const hero = view.heroes.get(id);
    const x = event.x ?? hero?.x;
    const z = event.z ?? hero?.z;
    if (x !== undefined && z !== undefined) lootItem(view, events, index, id, x, z, kind, 1, undefined, false);
  };

/** A hero's skill; `w` seconds of wind-up come with its first event. */
const castSkill: Reaction = (view, { event, x, z, seen }) => {
  // The figure aims even when out of sight, but swings only on the skill itself, not on its
  // wind-up event.
  const hero = view.heroes.get(idOf(event));
  if (hero) {
    hero.aimT = view.time;
    if (event.t === 'skill') hero.swing = 1;
  }
  if (!seen) return;
  // Without a target the skill is aimed at its own place.
  const { tx = x, tz = z } = event;
  const cast: SkillCast = { id: idOf(event), sk: String(event.sk), x, z, tx, tz };
  if (typeof event.w === 'number') cast.w = event.w;
  view.skfx.cast(cast, hero);
};

const playCombo: Reaction = (view, { event, x, z, seen }) => {
  if (!seen) return;
  const { tx = x, tz = z, m } = event;
  const options = { tx, tz, m: Number(m ?? -1), n: Number(event.n ?? 0) };
  if (event.t === 'combo') view.combofx.start(String(event.k), x, z, options);
  else view.comboprops.start(String(event.k), x, z, options);
};

const WB_SKILL_TEXTS: Readonly<Record<string, string>> = {
  enrage: 'view.view.wbEnrage',
  breath: 'view.view.wbBreath',
  shield: 'view.view.wbShield',
  summon: 'view.view.wbSummon',
};

/**
 * The place comes from the plot, so the event needs no coordinates and sight is tested anew here.
 * The view is marked dirty in any case, to have the next frame drawn.
 */
const buildDust: Reaction = (view, { event, seen }) => {
  const [x, z] = buildingSpot(event.plot ?? 0);
  view.dirty = true;
  if (seen || view.inView(x, 1, z, 4)) view.fx.dust(x, z, 2.4);
};

/**
 * Keyed by event type; a type without an entry shows nothing.
 */
const REACTIONS: Readonly<Record<string, Reaction>> = {
  atk: (view, { event, seen }) => showAttack(view, event, seen),
  def: (view, { event, seen }, city) => showTowerShot(view, city, event, seen),
  guard: (view, { event, seen }) => showGuardShot(view, event, seen),
  oil: (view, told) => {
    pourOil(view, told.x, told.z);
    if (told.seen) view.fx.text(told.x, 5, told.z, t('view.view.oil'), 'crit', 1.6, 1.2);
  },
  // The shake is passed as a callback, so the beam decides when it comes.
  orbit: (view, { event, x, z }) => {
    view.beam.fire(x, z, Number(event.r ?? 4), () => view.rock(0.8));
  },
  hit: showHit,
  // The two parts have their own limits: from a distance of 100 the number is gone, but the sparks
  // still show.
  heal: (view, told, city) => {
    numberAt(view, told, `+${fmtNum(told.event.amount ?? 0)}`, 'heal');
    sparks(0x7ef08a, 6)(view, told, city);
  },
  kill: showKill,
  coin: showCoin,
  drop: found('good'),
  rare: (view, told, city) => {
    found('relic')(view, told, city);
    honour('view.view.ultraRare', 0x9fe8ff)(view, told, city);
  },
  level: honour('view.view.levelUp', 0xffe066),
  promote: honour('view.view.promote', 0xffd070),
  epic: honour('view.view.epic', 0xffc040),
  kadim: honour('view.view.kadim', 0xc0a0ff),
  revive: sparks(0xfff0b0, 24, 2),
  death: sparks(0x8a90a8, 8),
  // The colour depends on the outcome, so this reaction is built anew for each event.
  plus: (view, told, city) => sparks(told.event.ok ? 0xffd070 : 0x707070, 14, 1.4)(view, told, city),
  jackpot: sparks(0xffd23a, 30, 2.4),
  wed: sparks(0xffb0d0, 40, 4),
  born: sparks(0xffe0f0, 18, 2),
  arrive: sparks(0xbfe4ff, 6),
  vein: sparks(0xffd070, 14),
  kkAd: sparks(0x6fe8ff, 16, 1.6),
  build: buildDust,
  gap: (view, { x, z, seen }) => {
    if (seen) view.fx.dust(x, z, 4, 0x9a8a70, 40);
    // The shake is felt even when the gap itself is out of view.
    view.rock(0.5);
  },
  skill: castSkill,
  skillW: castSkill,
  combo: playCombo,
  comboP: playCombo,
  mech: (view, { event, x, z, seen }) => {
    if (!seen) return;
    const { tx, tz } = event;
    view.mechs.event({
      id: idOf(event),
      k: String(event.k),
      x,
      z,
      ...(tx !== undefined && { tx }),
      ...(tz !== undefined && { tz }),
    });
  },
  wbCast: (view, { event, seen }) => wbCastFx(view, event, seen),
  wbBlast: (view, { event, seen }) => wbBlastFx(view, event, seen),
  wbSkill: (view, told) => {
    const text = WB_SKILL_TEXTS[String(told.event.mech)];
    if (told.seen && text) view.fx.text(told.x, 7, told.z, t(text), 'crit', 1.8, 1.2);
  },
  // Those who leave were seen to before the heroes moved.
  warp: (view, { event }) => {
    if (!event.out) warpEvent(view, idOf(event), false);
  },
  visitor: (view, { event, seen }) => guestEvent(view, event, seen),
  moonbolt: (view, { event, x, z }) => view.vale?.bolt(x, z, event.big === true),
};

export function handleEvents(view: CityView, city: City, events: readonly ViewEvent[]): void {
  const context = chatContext(view, city);
  events.forEach((event, index) => {
    // Comes before the table lookup, so the chatter also hears of events that have no reaction.
    view.chat.event(view.stage, context, event);
    const react = REACTIONS[event.t];
    if (!react) return;
    // The event's own place wins; the hero is looked up only when it has none.
    const hero = event.x === undefined ? view.heroes.get(idOf(event)) : undefined;
    const x = event.x ?? hero?.x ?? 0;
    const z = event.z ?? hero?.z ?? 0;
    // Without this, an event with no place would count as seen whenever 0, 0 is in view.
    const placed = event.x !== undefined || hero !== undefined;
    // An open lair hides everything in the city.
    const seen = placed && !view.lair && view.inView(x, 1, z, SEEN_RADIUS);
    react(view, { event, x, z, seen, events, index }, city);
  });
}

/** Before the heroes move: those who leave through the portal, and those whom a blast has caught. */
export function slamPins(view: CityView, city: City, events: readonly ViewEvent[]): void {
  for (const event of events) {
    if (event.t === 'warp' && event.out) {
      // A leaving hero's record is gone already; his figure still has to walk into the portal.
      warpEvent(view, idOf(event), true);
      continue;
    }
    if (event.t !== 'wbBlast') continue;
    const { x = 0, z = 0 } = event;
    // Distance is measured from the drawn figure, while the hold also keeps the place and stun
    // from the city's record. A figure exactly 40 away is still caught; at view time 10 its hold
    // is set to 10.25.
    for (const { id, x: tx, z: tz, stun = 0 } of city.heroes) {
      const hero = view.heroes.get(id);
      if (!hero || Math.hypot(hero.x - x, hero.z - z) > PIN_REACH) continue;
      hero.slamHold = { t: view.time + PIN_SECONDS, st: view.simT, x: hero.x, z: hero.z, tx, tz, stun };
    }
  }
}

/** What was put off until now. */
export function runLater(view: CityView): void {
  const { later, time } = view;
  // The length is read anew on each pass, so work queued by a running task is reached in the same
  // call if already due.
  for (let i = 0; i < later.length; i++) {
    const each = later[i];
    if (!each || each.at > time) continue;
    // Stepping back makes up for the removed entry: with two due tasks, removing index 0 moves the
    // second there, and it runs next. Removal comes before the run, so a task that throws is not
    // run again.
    later.splice(i--, 1);
    each.run();
  }
}
