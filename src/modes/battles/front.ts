import { wallRows } from '../../art/figures/ringwall';
import { clamp } from '../../core/math';
import type { Side } from '../../core/types/battle';
import type { BattleRows } from '../../core/types/battlerecord';
import { ORDINARY, other, reachOf, stands } from './fighters';
import type { Pair } from './fray';
import { type Army, type Places, takeRows } from './rows';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/**
 * Everybody in an open battle has a place that is his own, and strikes from it: two sides meet along a front, and a
 * boss is surrounded. When somebody falls, the others close up.
 */

/** From one who fights hand to hand to his foe, and between two lines that only shoot. */
const CONTACT = 2.4;
const RANGE = 7;
/** From row to row, and how much farther back those stand who shoot. */
const PITCH = 2;
const SHOOTERS_BACK = 2;
/** What a body takes besides its own width, so that nobody hides his neighbour. */
const ELBOW = 1.15;
const LARGE = 0.6;
/** How wide a row of few may be, what each of them adds, and how wide it may be at all. */
const WIDEST = { few: 10, more: 0.2, most: 28 } as const;
/** Few stand this much farther apart when more of the others come. */
const SPREAD = 1.5;
/** How far in front of their gate's place its defenders let the others come. */
const BEHIND_GATE = 2.8;
/** How far the side that is winning pushes the other back, and how fast in a second. */
const PUSH = 4;
const PACE = 0.7;

export interface Front {
  readonly kind: 'line' | 'ring' | null;
  /** Ground with walls and edges, who stands where on it, and half the length of its rows. */
  readonly rows: BattleRows | null;
  places: Places;
  half: number;
  /** How far it has been pushed, along the battle's axis. */
  at: number;
  /** How many stood when the places were given. */
  count: number;
  /** Who fights whom in the strip between two fronts, and when the next of their blows may fill the picture. */
  pairs: ReadonlyMap<ShowFighter, Pair>;
  greatAt: number;
}

export const noFront = (): Front => ({
  kind: null,
  rows: null,
  places: new Map(),
  half: 0,
  at: 0,
  count: -1,
  pairs: new Map(),
  greatAt: 0,
});

const MARCH = [0.25, 0.5, 0.75, 1] as const;

/** The share of his way in for which there is ground. Whoever has a wall at his back stands before it. */
function marchShare(show: BattleShow, { homeX, homeZ, radius, side }: ShowFighter, dx: number, dz: number): number {
  const { rows } = show.front;
  if (!rows) return 1;
  if (rows.held && side !== show.attacker) return 0;
  const ends = MARCH.findIndex((part) => !rows.free(homeX + part * dx, homeZ + part * dz, radius));
  return ends < 0 ? 1 : (MARCH[ends - 1] ?? 0);
}

/** Both sides march in as they will stand. */
export function drawUp(show: BattleShow): void {
  const { sides, record, ringWall, marches } = show;
  const rows = record?.stage?.rows ?? (ringWall && wallRows(ringWall));
  const open = marches && !record?.stage && !ringWall;
  const beast = sides.some((side) => side.some(({ brain }) => brain));
  const kind = rows ? 'line' : open ? (beast ? 'ring' : 'line') : null;
  show.front = { ...noFront(), kind, rows };
  if (kind !== 'line') return;
  const free = sides.flatMap((side) => side.filter((one) => takesPart(show, one)));
  const ways = free.map(({ x, z, homeX, homeZ }) => [x - homeX, z - homeZ] as const);
  givePlaces(show);
  free.forEach((one, i) => {
    const [dx, dz] = ways[i] ?? [0, 0];
    const share = marchShare(show, one, dx, dz);
    one.x = one.homeX + share * dx;
    one.z = one.homeZ + share * dz;
    one.root.position.x = one.x;
    one.root.position.z = one.z;
  });
}

// Who stands in which row

const roomOf = ({ radius }: ShowFighter): number => 2 * radius + ELBOW;
const widthOf = (row: readonly ShowFighter[]): number => row.reduce((sum, one) => sum + roomOf(one), 0);
const byHand = ({ kind }: ShowFighter): boolean => kind === 'melee';
const isGate = (one: ShowFighter): boolean => one.structure > 0 && !one.shooter && stands(one);

/** Cuts a line into rows of about the same width. */
function cutRows(line: readonly ShowFighter[], widest: number): ShowFighter[][] {
  const all = widthOf(line);
  const each = all / Math.max(1, Math.round(all / widest));
  const rows: ShowFighter[][] = [];
  let before = 0;
  for (const one of line) {
    const row = Math.floor((before + roomOf(one) / 2) / each);
    before += roomOf(one);
    (rows[row] ??= []).push(one);
  }
  return rows.filter(Boolean);
}

interface FieldArmy extends Army {
  readonly gates: readonly ShowFighter[];
  readonly hands: ShowFighter[];
}

/** Beasts stay where they were placed first. */
const takesPart = ({ front: { rows, count } }: BattleShow, one: ShowFighter): boolean =>
  stands(one) && (!one.fixed || (rows !== null && count < 0 && !one.structure));

/** Whoever can take a place: waves that are still to come have none, nor have those on a wall. */
const here = (show: BattleShow, one: ShowFighter): boolean =>
  takesPart(show, one) && one.startsAt <= show.clock && one.pinnedUntil <= show.clock;

/** Those of one side in the order of their squads. */
function armyOf(show: BattleShow, side: Side): FieldArmy {
  const party = show.sides[side].filter((one) => here(show, one));
  return {
    gates: show.sides[side].filter(isGate),
    hands: party.filter(byHand),
    shooters: party.filter((one) => !byHand(one)),
  };
}

/** Whoever is nearest to the front first. */
function nearestFirst(show: BattleShow, side: Side, { gates, hands, shooters }: FieldArmy): FieldArmy {
  const { endOf, axis, ax, az } = show;
  const depth = ({ x, z }: ShowFighter): number => endOf[side] * ((x - ax) * axis[0] + (z - az) * axis[1]);
  const sorted = (line: readonly ShowFighter[]): ShowFighter[] => [...line].sort((a, b) => depth(a) - depth(b));
  return { gates, hands: sorted(hands), shooters: sorted(shooters) };
}

// Their places

/** Side by side: those who shoot on the wings, and the largest at the far end, where they hide nobody. */
function lineUp({ ax, az, axis: [v, y] }: BattleShow, row: readonly ShowFighter[]): ShowFighter[] {
  const order = ({ x, z, radius }: ShowFighter): number =>
    (x - ax) * y - (z - az) * v + (radius > LARGE ? 99 * radius : 0);
  const sorted = [...row].sort((a, b) => order(a) - order(b));
  const wings = sorted.filter((one) => !byHand(one));
  const left = Math.floor(wings.length / 2);
  return [...wings.slice(0, left), ...sorted.filter(byHand), ...wings.slice(left)];
}

/** What a row has before it: half the width of those who hold the line there, and how far away they are. */
interface Opposite {
  readonly half: number;
  readonly contact: number;
}

/** Gives a row its places, `back` behind the first; who fights by hand beyond the others' line bends around it. */
function placeRow(
  show: BattleShow,
  row: readonly ShowFighter[],
  opposite: Opposite,
  back: number,
  spread: number,
): void {
  const {
    ax,
    az,
    axis: [v, y],
    endOf,
  } = show;
  const { half, contact } = opposite;
  const mixed = row.some(byHand);
  let at = (-spread * widthOf(row)) / 2;
  for (const one of lineUp(show, row)) {
    const wide = spread * roomOf(one);
    const off = at + wide / 2;
    at += wide;
    const end = endOf[one.side];
    const wing = mixed && !byHand(one);
    const reach = contact + back + (wing ? SHOOTERS_BACK : 0) + one.radius - ORDINARY;
    const turn = wing ? 0 : Math.max(0, Math.abs(off) - half) / reach;
    const [near, aside] = [end * Math.cos(turn), Math.sign(off) * Math.sin(turn)];
    const along = reach * near - (end * contact) / 2;
    const beside = (turn ? Math.sign(off) * half : off) + reach * aside;
    one.homeX = ax + v * along + y * beside;
    one.homeZ = az + y * along - v * beside;
    one.guard = Math.atan2(y * near - v * aside, -v * near - y * aside);
  }
}

/** Rows of those who fight by hand; who shoots stands beside the first as long as there is room, then behind them. */
function rowsOf({ hands, shooters }: FieldArmy, widest: number): ShowFighter[][] {
  const rows = cutRows(hands, widest);
  const [first] = rows;
  let rest = shooters;
  while (first && rest[0] && widthOf(first) + roomOf(rest[0]) <= widest) {
    first.push(rest[0]);
    rest = rest.slice(1);
  }
  return [...rows, ...cutRows(rest, widest)];
}

function givePlaces(show: BattleShow): void {
  const all = [armyOf(show, 0), armyOf(show, 1)] as const;
  const { front } = show;
  if (front.rows) {
    takeRows(show, front.rows, all);
    faceRival(show);
    return;
  }
  const armies = [nearestFirst(show, 0, all[0]), nearestFirst(show, 1, all[1])] as const;
  const count = armies.reduce((sum, { hands, shooters }) => sum + hands.length + shooters.length, 0);
  const widest = Math.min(WIDEST.most, WIDEST.few + WIDEST.more * count);
  const contact = armies.some(({ hands }) => hands.length) ? CONTACT : RANGE;
  const rows = armies.map((army) => rowsOf(army, widest));
  const widths = rows.map(([first = []]) => widthOf(first));
  const spreads = widths.map((width, side) => clamp((widths[1 - side] ?? 0) / width, 1, SPREAD));
  for (const side of [0, 1] as const) {
    const foes = other(side);
    const line = rows[foes]?.[0] ?? [];
    const held = line.some(byHand) ? line.filter(byHand) : line;
    const half = ((spreads[foes] ?? 1) * (widthOf(held) - ELBOW)) / 2;
    let back = armies[side].gates.length ? BEHIND_GATE : 0;
    rows[side]?.forEach((row, k) => {
      placeRow(show, row, { half, contact }, back, k ? 1 : (spreads[side] ?? 1));
      back += PITCH + Math.max(...row.map(({ radius }) => radius)) - ORDINARY;
    });
  }
  faceRival(show);
}

/** Those who will meet in a duel stand before each other. */
function faceRival({ duel, sides }: BattleShow): void {
  if (!duel || !byHand(duel.a) || !byHand(duel.b) || !stands(duel.a) || !stands(duel.b)) return;
  const { a, b } = duel;
  const away = ({ homeX, homeZ }: ShowFighter): number => Math.hypot(homeX - a.homeX, homeZ - a.homeZ);
  const opposite = sides[b.side]
    .filter((one) => stands(one) && !one.fixed && byHand(one) && one.radius === b.radius)
    .reduce((best, one) => (away(one) < away(best) ? one : best), b);
  const { homeX, homeZ, guard } = b;
  Object.assign(b, { homeX: opposite.homeX, homeZ: opposite.homeZ, guard: opposite.guard });
  Object.assign(opposite, { homeX, homeZ, guard });
}

// Around a boss

/** So far around it they stand, on the side that the camera sees. */
const ARC = 3.6;

/** Those who fight by hand share the room around a boss, in rows; those who shoot stand behind them. */
function surround(show: BattleShow, side: Side): void {
  const { sides, endOf, axis } = show;
  const boss = sides[other(side)].find((one) => one.brain && stands(one));
  if (!boss) return;
  const [v, y] = axis;
  // Half to their own end, half to the near one.
  const middle = Math.atan2(endOf[side] * y + v, endOf[side] * v - y);
  const turned = ({ x, z }: ShowFighter): number => {
    const angle = Math.atan2(z - boss.z, x - boss.x) - middle;
    return Math.atan2(Math.sin(angle), Math.cos(angle));
  };
  const party = sides[side].filter((one) => here(show, one)).sort((a, b) => turned(a) - turned(b));
  const hands = party.filter(byHand);
  const step = (2 * ORDINARY + ELBOW) / reachOf(boss);
  const rows = Math.ceil(hands.length / Math.floor(ARC / step + 1));
  hands.forEach((one, i) => {
    one.row = i % rows;
    const angle = middle + ((i - (hands.length - 1) / 2) * step) / rows;
    one.guard = Math.atan2(Math.sin(angle), -Math.cos(angle));
  });
  const shooters = party.filter((one) => !byHand(one));
  const most = Math.floor((ARC * RANGE) / (2 * ORDINARY + ELBOW)) + 1;
  shooters.forEach((one, i) => {
    const row = Math.floor(i / most);
    const inRow = Math.min(most, shooters.length - row * most);
    const away = RANGE + Math.max(rows - 1, 0) + row * PITCH;
    const angle = middle + (((i % most) - (inRow - 1) / 2) * (2 * ORDINARY + ELBOW)) / RANGE;
    one.homeX = boss.x + away * Math.cos(angle);
    one.homeZ = boss.z + away * Math.sin(angle);
  });
}

// As the battle goes on

function healthOf({ hp, fullHealth }: BattleShow, side: Side): number {
  let sum = 0;
  for (const value of hp[side]) sum += Math.max(0, value);
  return sum / fullHealth[side];
}

function pushFront(show: BattleShow, dt: number, gates: boolean): void {
  const { front, endOf, wallLine } = show;
  // Nobody is pushed through his own gate or wall.
  const lead = gates || wallLine ? 0 : healthOf(show, 0) - healthOf(show, 1);
  const wanted = endOf[1] * clamp(PUSH * lead, -PUSH, PUSH);
  front.at += clamp(wanted - front.at, -PACE * dt, PACE * dt);
}

/** The front gives way to the stronger side; whoever is left takes a new place when somebody has fallen. */
export function moveFront(show: BattleShow, dt: number): void {
  const { front, sides } = show;
  let [count, sidesLeft, gates] = [0, 0, false];
  for (const side of sides) {
    const before = count;
    for (const one of side) {
      if (isGate(one)) gates = true;
      if (one.brain || isGate(one) ? stands(one) : here(show, one)) count++;
    }
    if (count > before) sidesLeft++;
  }
  if (front.kind === 'line' && (!front.rows || front.rows.strip)) pushFront(show, dt, gates);
  if (count === front.count || sidesLeft < 2) return;
  front.count = count;
  if (front.kind === 'line') givePlaces(show);
  else for (const side of [0, 1] as const) surround(show, side);
}
