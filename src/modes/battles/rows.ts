import { clamp } from '../../core/math';
import type { BattleRows } from '../../core/types/battlerecord';
import { other, stands } from './fighters';
import { pairUp } from './fray';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/**
 * Places on ground with walls and edges. Each row is as long as there is room for it, and who finds none stands in the
 * next one; squads stay together.
 */

/** From body to body: between two rows, between the two sides, and from what is attacked. */
const GAP = { rows: 1.2, sides: 1.65, wall: 0.9 } as const;
/** What a body takes to its sides besides its own width. */
const ELBOW = 1.1;
/** Steps past what stands in the way. */
const STEP = 0.5;
/** Half of a row's length: for a few, and the most, which is for those who would find no place otherwise. */
const HALF = { least: 5, most: 45, more: 1.3 } as const;
/** A row may be a little longer before there are two. */
const SQUEEZE = 0.15;
/** What one looks at is so far from the first of the attackers, and at least half as wide as a gate. */
const REACH = 2;
const LEAST_FOE = 2.6;
/** Beyond so many metres nobody takes part; a strip without room that is wider than this is a wall. */
const DEEPEST = 34;
const WALL = 1.6;

/** Where somebody stands in his side's order: so far out, and so far aside. */
export interface Place {
  readonly out: number;
  readonly aside: number;
}
export type Places = ReadonlyMap<ShowFighter, Place>;

/** Those of one side who take part. */
export interface Army {
  readonly hands: readonly ShowFighter[];
  readonly shooters: readonly ShowFighter[];
}

interface Rows {
  readonly places: Places;
  /** How far they reach. */
  readonly end: number;
  /** Somebody has found no place. */
  readonly full: boolean;
}

const roomOf = ({ radius }: ShowFighter): number => 2 * radius + ELBOW;
const lengthOf = (line: readonly ShowFighter[]): number => line.reduce((sum, one) => sum + roomOf(one), 0);
const largest = (line: readonly ShowFighter[]): number => line.reduce((most, { radius }) => Math.max(most, radius), 0);

type Free = (place: Place, radius: number) => boolean;

/** Puts them side by side from a point on, as long as there is room. */
function sideBySide(free: Free, line: readonly ShowFighter[], out: number, from: number, to: number): Places {
  const places = new Map<ShowFighter, Place>();
  let at = from;
  for (const one of line) {
    const half = roomOf(one) / 2;
    while (at + half <= to && !free({ out, aside: at + half }, one.radius)) at += STEP;
    if (at + half > to) break;
    places.set(one, { out, aside: at + half });
    at += 2 * half;
  }
  return places;
}

/** As many as find room, in the middle if that is free; who stood to the left before stands there now. */
function oneRow(free: Free, line: readonly ShowFighter[], out: number, half: number, before: Places): Places {
  const first = sideBySide(free, line, out, -half, half);
  const row = [...first.keys()].sort((a, b) => (before.get(a)?.aside ?? 0) - (before.get(b)?.aside ?? 0));
  const middle = sideBySide(free, row, out, -lengthOf(row) / 2, half);
  if (middle.size === row.length) return middle;
  const whole = sideBySide(free, row, out, -half, half);
  return whole.size === row.length ? whole : first;
}

/** Rows from a line on, outward or inward: one group behind the other, in each of them rows of about the same length. */
function rowsFrom(
  free: Free,
  groups: readonly (readonly ShowFighter[])[],
  start: number,
  way: 1 | -1,
  half: number,
  before: Places,
): Rows {
  const places = new Map<ShowFighter, Place>();
  let end = start;
  for (const group of groups) {
    const length = lengthOf(group);
    const wide = length / Math.max(1, Math.ceil(length / (2 * half) - SQUEEZE)) / 2 + ELBOW;
    const depth = (one: ShowFighter): number => way * (before.get(one)?.out ?? way * DEEPEST);
    let rest = [...group].sort((a, b) => depth(a) - depth(b));
    let blocked = 0;
    while (rest.length) {
      if (Math.abs(end - start) > DEEPEST || blocked > WALL) return { places, end, full: true };
      const radius = largest(rest);
      const gap = end === start ? 0 : GAP.rows;
      const row = oneRow(free, rest, end + way * (gap + radius), wide + radius, before);
      for (const [one, place] of row) places.set(one, place);
      rest = rest.filter((one) => !row.has(one));
      end += way * (row.size ? gap + 2 * radius : STEP);
      blocked = row.size ? 0 : blocked + STEP;
    }
  }
  return { places, end, full: false };
}

interface Layout {
  readonly half: number;
  readonly attackers: Rows;
  readonly defenders: Rows;
  /** Where the first of the attackers stand. */
  readonly line: number;
}

/** Half of a row for both sides as they are at first: about two rows each. */
function usualHalf({ half }: BattleRows, armies: readonly Army[]): number {
  const length = Math.max(...armies.map(({ hands, shooters }) => lengthOf(hands) + lengthOf(shooters)));
  return clamp(length / 4, HALF.least, half);
}

/** Those who have no place of their own between the fronts. */
function behind({ hands, shooters }: Army, pairs: BattleShow['front']['pairs']): Army {
  const waits = (one: ShowFighter): boolean => !pairs.has(one);
  return { hands: hands.filter(waits), shooters: shooters.filter(waits) };
}

/** Both sides' rows with nobody left out: longer ones are tried only then. */
function layOut(free: Free, rows: BattleRows, first: number, own: Army, foe: Army, before: Places): Layout {
  const { held, strip = 0 } = rows;
  const near = (GAP.sides + strip) / 2;
  for (let half = first; ; half *= HALF.more) {
    const defenders = held
      ? rowsFrom(free, [foe.shooters, foe.hands], 0, 1, half, before)
      : rowsFrom(free, [foe.hands, foe.shooters], -near, -1, half, before);
    const line = held ? defenders.end + (defenders.places.size ? GAP.sides : GAP.wall) : near;
    const attackers = rowsFrom(free, [own.hands, own.shooters], line, 1, half, before);
    if (half > HALF.most || !(defenders.full || attackers.full)) return { half, attackers, defenders, line };
  }
}

const widthOf = ({ places }: Rows): number =>
  [...places.values()].reduce((most, { aside }) => Math.max(most, Math.abs(aside)), LEAST_FOE);

/** Gives everybody his place, and lets him look at the nearest of those before him. */
export function takeRows(show: BattleShow, rows: BattleRows, armies: readonly [Army, Army]): void {
  const { attacker, sides, front } = show;
  const taking = new Set(armies.flatMap(({ hands, shooters }) => [...hands, ...shooters]));
  const standing = sides.flat().filter((one) => one.fixed && !one.structure && stands(one) && !taking.has(one));
  const free: Free = ({ out, aside }, radius) => {
    const [x, z] = rows.at(out, aside);
    const apart = (one: ShowFighter): boolean =>
      Math.hypot(one.homeX - x, one.homeZ - z) > one.radius + radius + ELBOW / 2;
    return rows.free(x, z, radius) && standing.every(apart);
  };
  const half = front.half || usualHalf(rows, armies);
  if (rows.strip) pairUp(show, rows, armies);
  const [own, foe] = [behind(armies[attacker], front.pairs), behind(armies[other(attacker)], front.pairs)];
  const { attackers, defenders, line, ...found } = layOut(free, rows, half, own, foe, front.places);
  const face = ({ places }: Rows, foes: Rows, out: number): void => {
    const wide = widthOf(foes);
    for (const [one, place] of places) {
      [one.homeX, one.homeZ] = rows.at(place.out, place.aside);
      const [x, z] = rows.at(out, clamp(place.aside, -wide, wide));
      one.guard = Math.atan2(one.homeZ - z, x - one.homeX);
    }
  };
  face(attackers, defenders, line - REACH);
  face(defenders, attackers, line + REACH);
  front.half = found.half;
  const paired = [...front.pairs].map(([one, { at }]) => [one, at] as const);
  front.places = new Map([...attackers.places, ...defenders.places, ...paired]);
}
