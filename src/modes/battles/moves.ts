/*
 * Shows the orders in a battle's timeline: lords' moves, siege engines, and mechs that merge or
 * break apart. An ordinary order first changes the health in the show, and only then are bars,
 * falls and effects derived from it. If silent, it settles its targets at once; otherwise it
 * gathers what the effects need and either sends missiles or marks those it concerns. Missiles
 * settle their targets on landing, so a bar may lag behind the health already stored. The Colossus
 * only swaps figures and reads health that was changed beforehand.
 */
import { beam } from '../../art/combat/beams';
import { explosion, ring } from '../../art/combat/blows';
import { projectile } from '../../art/combat/shots';
import { isRigBody } from '../../art/figures/fighter';
import type { Point3 } from '../../art/models/kit';
import { fmtNum, t } from '../../core/i18n';
import type { TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { SIEGE_ENGINES, WAR_MOVES } from '../../game/battles/moves';
import { applyTimelineEvent, hurtsOwnSide } from '../../game/battles/replay';
import { koCam } from './camera';
import { drop, hide, other, setBar, stands } from './fighters';
import { fallen, laid } from './hits';
import type { BattleShow } from './show';
import { anyHero, say } from './talk';
import type { ShowFighter, SiegeFormation } from './types';

/** Lords' moves, siege engines, and mechs that become one Colossus and fall apart again. */

const HEALING = 0x7ef08a;
const ROCK = 0x8a7a66;
const SKY = 0x7fd4ff;
/** Labels of one side stand above each other when they come within this of one another. */
const LABELS = 1.2;
/**
 * Limits the light shots alone; stones and bolts are drawn for every target.
 */
const SHOT_MOST = { full: 24, lite: 10 } as const;
/**
 * How many fighters get a ring or a sparkle. Healed bars are set beyond this number too.
 */
const MARKED_MOST = { full: 18, lite: 8 } as const;

/**
 * Keeps what has to outlast a single order: the label stacks of both sides, the engines' levels,
 * and which timeline entries are theirs.
 */
export class Orders {
  /** When each side's last label rose, and how many stand above each other. */
  readonly labels: [at: number, above: number][] = [
    [Number.NEGATIVE_INFINITY, 0],
    [Number.NEGATIVE_INFINITY, 0],
  ];
  readonly levels: ReadonlyMap<string, number>;
  /** Entries in which engines fire, and how many have fired. */
  readonly engines: readonly number[];
  fired = 0;

  constructor(
    { siege, epic, timeline }: Pick<BattleRecord, 'siege' | 'epic' | 'timeline'>,
    /** Fires an engine of the host's ground. */
    readonly fire: SiegeFormation['fire'] | null = null,
    readonly breach: readonly [x: number, z: number] | null = null,
  ) {
    // A siege's list goes before an epic's. With neither, the map is empty and labels name no
    // level.
    this.levels = new Map(siege?.eng ?? epic?.eng ?? []);
    // Holds positions in the timeline: if the second and fourth entries have an engine, this is
    // [1, 3].
    this.engines = timeline.flatMap(({ en }, i) => (en === undefined ? [] : [i]));
  }
}

interface Spot {
  readonly x: number;
  readonly z: number;
}

/**
 * Worked out once when an order is shown and handed to its effects, so that they agree on places,
 * colour and sound.
 */
interface Order {
  readonly show: BattleShow;
  readonly entry: TimelineEntry;
  readonly color: number;
  /** Middle of those who act, and of those who face them. */
  readonly from: Spot;
  readonly to: Spot;
  /**
   * Null unless the order hurts, comes from an engine, and the ground's own engine gave a point to
   * fire from.
   */
  readonly muzzle: Point3 | null;
  /**
   * Decided once, at the middle of those who act, and not again where a shot lands.
   */
  readonly loud: boolean;
}

function middle(show: BattleShow, fighters: readonly ShowFighter[]): Spot {
  const up = fighters.filter(stands);
  // With nobody standing there is nothing to average, so the centre of the battle serves.
  if (!up.length) return { x: show.ax, z: show.az };
  const sum = (of: (fighter: ShowFighter) => number): number => up.reduce((n, one) => n + of(one), 0) / up.length;
  return { x: sum(({ x }) => x), z: sum(({ z }) => z) };
}

/**
 * A move goes before an engine when an entry has both, and an unknown one has no effect.
 */
const effectOf = ({ mv, en }: TimelineEntry): string | undefined =>
  mv === undefined ? SIEGE_ENGINES[en ?? '']?.fx : WAR_MOVES[mv]?.fx;

function colorOf(entry: TimelineEntry): number {
  const fx = effectOf(entry);
  // Tested before the side, so harmful orders look alike whoever gave them.
  if (fx === 'hurt') return entry.en ? 0xd8b080 : 0xffe070;
  if (fx === 'heal') return 0x9dffb0;
  if (fx === 'guard' || fx === 'cover') return 0x7ec8ff;
  return fx === 'breach' || entry.side === 1 ? 0xff5a3a : 0xffa040;
}

const targetsOf = (show: BattleShow, entry: TimelineEntry): ShowFighter[] => {
  const side = hurtsOwnSide(entry) ? other(entry.side) : entry.side;
  return (entry.p ?? []).flatMap((i) => show.sides[side][i] ?? []);
};

/** A target's bar and, when nothing is left, its fall. */
function settle(show: BattleShow, fighter: ShowFighter, silent: boolean, fall: number, loud: boolean): void {
  // Reads the stored health and not the entry, so the entry has to be applied before.
  const health = show.hp[fighter.side][fighter.index] ?? 0;
  setBar(fighter, health);
  // A fall already under way isn't started again when another missile lands on the same body.
  if (health > 0 || fighter.fall > 0) return;
  // When silent, a full fall lays the body down directly; a smaller one lets it drop without the
  // knockout camera.
  if (silent && fall >= 1) laid(fighter);
  else if (silent) drop(fighter);
  else if (fighter.structure || isRigBody(fighter.body) || fighter === show.last.victim) fallen(show, fighter, loud);
  else {
    drop(fighter);
    koCam(show, fighter);
  }
}

function labelOf(show: BattleShow, { mv, en = '' }: TimelineEntry): string {
  if (mv !== undefined) return `${WAR_MOVES[mv]?.icon ?? ''} ${t(`war.mv.${mv}`)}`;
  const icon = SIEGE_ENGINES[en]?.icon ?? '';
  const name = t(`kk.eng.${en}`);
  const lv = show.orders.levels.get(en);
  // The level is shown only for an engine whose level is known.
  return lv === undefined ? `${icon} ${name}` : t('war.eng.name', { icon, name, lv });
}

function label({ show, entry, from, muzzle }: Order): void {
  const text = labelOf(show, entry);
  if (muzzle) {
    const [x, y, z] = muzzle;
    show.text([x, y + 2.4, z], text, 'arena', 2.2, 0.5);
    return;
  }
  // Labels at 5.0 and 5.8 seconds stand at heights 4.2 and 6.0. One at 7.5 starts from the bottom
  // again, since time counts from the latest label.
  const [last, n] = show.orders.labels[entry.side] ?? [Number.NEGATIVE_INFINITY, 0];
  const above = show.clock - last < LABELS ? n + 1 : 0;
  show.orders.labels[entry.side] = [show.clock, above];
  show.text([from.x, 4.2 + 1.8 * above, from.z], text, 'arena', 2.2, 0.5);
}

// What strikes from afar

interface Missile {
  readonly color: number;
  readonly size: number;
  readonly speed: number;
  readonly arc: number;
  readonly len: number;
}

function missileOf({ en, mv }: TimelineEntry, i: number): Missile {
  if (en === 'bal') return { color: 0x5a3c22, size: 0.14, speed: 30, arc: 1.2, len: 3 };
  // Speeds run from 12 to 15.6 in a cycle of four, so a volley doesn't land all at once.
  if (en === 'cat') return { color: ROCK, size: 0.65, speed: 12 + 1.2 * (i % 4), arc: 6, len: 1 };
  if (WAR_MOVES[mv ?? '']?.n) return { color: ROCK, size: 0.5, speed: 13, arc: 3.5, len: 1 };
  return { color: 0xffe070, size: 0.1, speed: 20, arc: 2.2, len: 1.6 };
}

/** Shots start at the engine's mouth, or in rows behind those who ordered them. */
function startOf({ entry, from, to, muzzle }: Order, i: number): Point3 {
  if (muzzle) {
    const [x, y, z] = muzzle;
    // Nine shots spread over a grid of three by three around the mouth, then the pattern repeats.
    // Shot 5 starts 0.3 further along x and in the middle of z.
    return [x + ((i % 3) - 1) * 0.3, y, z + ((Math.floor(i / 3) % 3) - 1) * 0.3];
  }
  const d = Math.hypot(to.x - from.x, to.z - from.z);
  // When both middles are the same point there is no direction between them, and x is taken.
  const [dx, dz] = d ? [(to.x - from.x) / d, (to.z - from.z) / d] : [1, 0];
  // Five abreast, with rows 0.7 apart. For a move, shot 7 is the middle one of the second row, 6.7
  // behind.
  const back = (entry.en ? 12 : 6) + 0.7 * Math.floor(i / 5);
  const across = ((i % 5) - 2) * 0.9;
  // The sideways offset follows (-dz, dx), which is at a right angle to the line of fire.
  return [from.x - dx * back - dz * across, 2.5 + 0.4 * (i % 3), from.z - dz * back + dx * across];
}

function arrives(order: Order, b: ShowFighter, i: number, heavy: boolean): void {
  const { show, entry, loud } = order;
  const { fx, liteFx } = show;
  const engine = entry.en !== undefined;
  settle(show, b, false, 0, loud && i < 3);
  // Costly effects are kept to the first few impacts; later ones raise dust alone, and the first
  // alone shakes the view.
  if (heavy && i < (liteFx ? 3 : 6)) {
    explosion(fx, b.x, b.z, engine ? 2.2 : 1.8, 0xc8a070);
    fx.dust(b.x, b.z, 1.4);
    if (i === 0) show.shake(engine ? 0.4 : 0.25);
    if (i < 2 && loud) show.sfx('explode', b);
  } else if (heavy) fx.dust(b.x, b.z, 1.2);
  else if (entry.en === 'bal') {
    fx.sparkle(b.x, b.z, 0xffd27a, 6, 0.5);
    fx.dust(b.x, b.z, 1);
    if (loud) show.sfx('hit', b);
  } else if (i < 8) fx.sparkle(b.x, b.z, 0xffe070, 3, 0.4);
}

function bombard(order: Order): void {
  const { show, entry, loud } = order;
  const targets = targetsOf(show, entry);
  // A move that has a number is thrown as stones, the same test by which the missile is chosen.
  const heavy = entry.en === 'cat' || WAR_MOVES[entry.mv ?? '']?.n !== undefined;
  const all = heavy || entry.en === 'bal';
  const most = all ? targets.length : Math.min(targets.length, show.liteFx ? SHOT_MOST.lite : SHOT_MOST.full);
  targets.forEach((b, i) => {
    if (i >= most) {
      // Targets beyond the limit get no shot, yet their bars and falls must still follow, so they
      // are settled at once and without sound.
      settle(show, b, false, 0, false);
      return;
    }
    const { color, size, speed, arc, len } = missileOf(entry, i);
    const [x, y, z] = startOf(order, i);
    const land = show.during(() => arrives(order, b, i, heavy));
    // The aim is fixed at launch, while the effects of the impact are drawn where the target is by
    // then.
    projectile(show.fx, [x, y, z], [b.x, b.groundY + b.hitY, b.z], color, size, speed, arc, { len, land });
  });
  if (loud) show.sfx(heavy ? 'whoosh' : 'shoot', order.from);
}

// What helps

function breach({ show, color, to }: Order): void {
  // Without a given place for the breach, the middle of the other side is used.
  const [x, z] = show.orders.breach ?? [to.x, to.z];
  explosion(show.fx, x, z, 3, 0xc8a070);
  show.fx.dust(x, z, 2.4);
  ring(show.fx, x, z, color, 7, 1.2);
  show.shake(0.6);
}

function bless(order: Order): void {
  const { show, entry, color } = order;
  const { side } = entry;
  const fx = effectOf(entry);
  if (fx === 'breach') breach(order);
  // A breach marks those who face it; other helpful orders mark the side that gave them.
  const marked = show.sides[fx === 'breach' ? other(side) : side].filter(stands);
  for (const one of marked.slice(0, show.liteFx ? MARKED_MOST.lite : MARKED_MOST.full)) {
    if (fx === 'heal') show.fx.sparkle(one.x, one.z, HEALING, 6, 0.6);
    else ring(show.fx, one.x, one.z, color, 1 + one.radius, 0.9);
  }
  if (fx === 'heal') {
    // Bars are set for all targets, but only the first six show a number, and a missing amount
    // counts as zero.
    targetsOf(show, entry).forEach((one, i) => {
      setBar(one, show.hp[one.side][one.index] ?? 0);
      const amount = entry.h?.[i] ?? 0;
      if (i < 6) show.text([one.x, one.groundY + one.barY, one.z], `+${fmtNum(Math.round(amount))}`, 'heal', 0.7);
    });
  }
  if (!order.loud) return;
  if (fx === 'heal') show.sfx('heal', order.from);
  else if (fx === 'guard' || fx === 'cover') show.sfx('shield', order.from);
  else if (fx === 'breach') show.sfx('explode', order.from);
  else show.sfx(side === 1 ? 'warCry' : 'keepHorn', order.from);
}

/** A lord's move or an engine changes health, and is shown unless silent. */
export function lordMove(show: BattleShow, entry: TimelineEntry, silent: boolean, fall = 0.001): void {
  // Has to come first, because the bars and falls below read the changed health.
  applyTimelineEvent(show.hp, entry);
  const hurts = effectOf(entry) === 'hurt';
  if (silent) {
    for (const one of targetsOf(show, entry)) {
      // Only harm can fell somebody, so other effects need no more than the bar.
      if (hurts) settle(show, one, true, fall, false);
      else setBar(one, show.hp[one.side][one.index] ?? 0);
    }
    return;
  }
  const from = middle(show, show.sides[entry.side]);
  const to = middle(show, show.sides[other(entry.side)]);
  // Asks the ground to fire once per order, and turns a missing answer into null.
  const muzzle = (hurts && entry.en !== undefined && show.orders.fire?.(entry.en)) || null;
  const loud = show.audible(from.x, from.z);
  const order: Order = { show, entry, color: colorOf(entry), from, to, muzzle, loud };
  label(order);
  say(show, anyHero(show, entry.side), 'move', 0.6);
  // Without a muzzle the ring marks those who gave the order. A breach is left out because it
  // draws a ring of its own.
  if (muzzle) ring(show.fx, muzzle[0], muzzle[2], order.color, 4, 1);
  else if (effectOf(entry) !== 'breach') ring(show.fx, from.x, from.z, order.color, 6, 1);
  if (hurts) bombard(order);
  else bless(order);
}

// The Colossus

const endClip = (show: BattleShow, one: ShowFighter): void => {
  if (one.armClip) show.mechs?.end(show, one);
};

function merge(show: BattleShow, giant: ShowFighter, parts: readonly ShowFighter[], silent: boolean): void {
  const { fx } = show;
  // Avoids dividing by zero when no part was found.
  const n = parts.length || 1;
  // Home moves along with the giant, or it could be drawn back to its old place when it has no
  // foe.
  giant.x = giant.homeX = parts.reduce((sum, { x }) => sum + x, 0) / n;
  giant.z = giant.homeZ = parts.reduce((sum, { z }) => sum + z, 0) / n;
  giant.face = parts[0]?.face ?? giant.face;
  giant.root.position.set(giant.x, 0.12, giant.z);
  hide(giant, false);
  giant.fall = 0;
  setBar(giant, show.hp[giant.side][giant.index] ?? 0);
  for (const part of parts) {
    endClip(show, part);
    hide(part, true);
    // The parts have to vanish even when silent; only the beams and sparkles are skipped.
    if (silent) continue;
    beam(fx, [part.x, 1.4, part.z], [giant.x, 4.5, giant.z]);
    fx.sparkle(part.x, part.z, SKY, 8, 0.6);
  }
  if (silent) return;
  const { x, z } = giant;
  // Starts the giant small so that it can grow. A silent merge leaves its size untouched.
  giant.grow = 0;
  giant.root.scale.setScalar(0.25);
  beam(fx, [x, 18, z], [x, 0.2, z]);
  ring(fx, x, z, SKY, 5, 1.1);
  fx.burst(x, z, 0x9ae8ff, 26, 5, 0.25, 2.5);
  show.text([x, 9, z], `🤖 ${t('uzay.kolos.name')}`, 'crit', 1.8);
  show.sfx('mechStart');
  show.sfx('horn');
}

/** The pilots fight on, on foot. */
function onFoot(show: BattleShow, part: ShowFighter): void {
  const { g, body } = show.makeFighter(part.cls);
  // Only the body is taken out of the new figure. The part's root stays, and with it its place in
  // the scene.
  part.root.remove(part.body);
  g.remove(body);
  part.root.add(body);
  body.rotation.order = 'YXZ';
  body.rotation.y = part.face;
  const barY: unknown = body.userData.barY;
  // Measures and states of the mech would be wrong for a pilot, so size, height, throws and lying
  // down are set anew.
  Object.assign(part, {
    body,
    mech: false,
    radius: 0.38,
    bodyY: body.position.y,
    thrown: null,
    nextThrow: null,
    down: false,
  });
  part.barY = typeof barY === 'number' ? barY : 2.05;
  // At the default bar height of 2.05 this gives 1.025; lower figures are still hit at 1.
  part.hitY = Math.max(1, 0.5 * part.barY);
  part.ring = 1;
}

function split(show: BattleShow, giant: ShowFighter, parts: readonly ShowFighter[], silent: boolean): void {
  const { fx } = show;
  const { x, z, face } = giant;
  hide(giant, true);
  // Marks the giant as fallen, so it can't start a fall of its own later.
  giant.fall = 1;
  giant.bar = false;
  parts.forEach((part, k) => {
    // The parts stand evenly on a circle of 1.9, the first where the giant was facing. Four of
    // them are a quarter turn apart.
    const a = face + (2 * Math.PI * k) / parts.length;
    // Ended before the body is exchanged for the pilot's.
    endClip(show, part);
    part.x = part.homeX = x + 1.9 * Math.cos(a);
    part.z = part.homeZ = z - 1.9 * Math.sin(a);
    onFoot(show, part);
    part.root.position.set(part.x, 0.12, part.z);
    part.fall = 0;
    hide(part, false);
    setBar(part, show.hp[part.side][part.index] ?? 0);
  });
  if (silent) return;
  explosion(fx, x, z, 3.5, SKY);
  fx.burst(x, z, 0x8a8a90, 32, 6, 0.3, 3);
  fx.dust(x, z, 2.5);
  show.sfx('mechBoom');
}

/** Mechs merge, or their Colossus breaks; their health has been changed already. */
export function colossus(show: BattleShow, { ko, side, b, p = [] }: TimelineEntry, silent: boolean): void {
  // An index without a fighter ends the order without any change.
  const giant = show.sides[side][b];
  if (!giant) return;
  const parts = p.flatMap((i) => show.sides[side][i] ?? []);
  // Any value but 1 breaks the giant apart.
  if (ko === 1) merge(show, giant, parts, silent);
  else split(show, giant, parts, silent);
}
