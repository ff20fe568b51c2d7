/*
 * Builds court layouts from presets, picks the best of them, and plans where attackers land. A
 * layout grows in one shared list of items: the stone comes first, then walls, towers, stores,
 * barracks and traps, each put on the cheapest cell that the items before it leave free, so the
 * order of these steps shapes the result. Guards come last, because their posts refer to items by
 * index. Chance comes only from a generator seeded by the variant, which makes a layout
 * repeatable. The attack plan reads a finished layout, weighs its towers for each side and lands
 * everybody on one side.
 */
import { itemsByCell, layoutErrors, placeError } from '../../core/formulas/courtlayout';
import { type CourtRng, courtRand, courtRng, inStrip } from '../../core/formulas/courtterrain';
import { dist } from '../../core/math';
import {
  COURT_MIDDLE,
  COURT_SIDE,
  COURT_TOWER_ORDER,
  COURT_TOWER_STATS,
  courtAllowance,
  HILL_RANGE,
  isTower,
  isTrap,
  lurkMax,
  sizeOf,
  T_HILL,
  T_ROCK,
  trapOpen,
} from '../../core/tables/courtgrid';
import type { CourtItem, CourtLayout, CourtPost } from '../../core/types/court';

/** Layouts for courts that nobody drew, and a plan for attackers whom nobody leads. */

export const COURT_PRESETS = ['ring', 'core', 'open'] as const;
export type CourtPreset = (typeof COURT_PRESETS)[number];

interface PresetParams {
  /** How far from the middle each kind of thing likes to stand. */
  readonly tower2: number;
  readonly tower3: number;
  readonly store: number;
  readonly barracks: number;
  readonly trap: number;
  /**
   * The ring distance of the wall at its widest. It must end in .5, as the distance of a single
   * cell from the middle does; with a whole number placeWalls would match no cells. Without it
   * there is no wall.
   */
  readonly wall?: number;
  readonly gates?: true;
}

const COURT_PRESET_PARAMS: Readonly<Record<CourtPreset, PresetParams>> = {
  ring: { tower2: 6, tower3: 13.5, store: 16, barracks: 14, trap: 12, wall: 9.5, gates: true },
  core: { tower2: 9, tower3: 11.5, store: 16, barracks: 15, trap: 8, wall: 5.5 },
  open: { tower2: 6.5, tower3: 11, store: 15, barracks: 14, trap: 9.5 },
};

const COURT_TRAP_ORDER = ['spike', 'barrel', 'icetrap', 'tar', 'net', 'bomb', 'lurk'] as const;

/** Generated things keep clear of the strip. */
const FROM = 4;
const TO = 52;
const NOWHERE = 1e9;
const GATE_CELLS = 8;
const VARIANTS = 4;

/**
 * Distance in square rings from the middle to the centre of a thing whose corner is at x, z. With
 * the middle at 28, a single cell in column 18 is 9.5 away, while a thing of size 2 there is 9
 * away. Even sizes give whole numbers and odd sizes halves.
 */
const ringDist = (x: number, z: number, size: number): number =>
  Math.max(Math.abs(x + size / 2 - COURT_MIDDLE), Math.abs(z + size / 2 - COURT_MIDDLE));

const inCoreZone = (x: number, z: number, size: number): boolean =>
  x >= 16 && z >= 16 && x + size <= 40 && z + size <= 40;

export interface Cell {
  readonly x: number;
  readonly z: number;
}

/** 0 to 8, clockwise around the middle from the top left corner. */
function perimeterPos({ x, z }: Cell): number {
  const dx = x + 0.5 - COURT_MIDDLE;
  const dz = z + 0.5 - COURT_MIDDLE;
  // Scaling by the longer side puts every cell on the edge of one square, so cells of different
  // rings can be compared. The fallback to 1 avoids dividing by zero at the exact middle.
  const far = Math.max(Math.abs(dx), Math.abs(dz)) || 1;
  const a = dx / far;
  const o = dz / far;
  // Top edge 0 to 2, right 2 to 4, bottom 4 to 6, left from 6 up to 8. The top is tested first, so
  // the top left corner is 0 and not 8. The small tolerance absorbs rounding in the division.
  if (o <= -0.999) return a + 1;
  if (a >= 0.999) return 3 + o;
  return o >= 0.999 ? 5 - a : 7 - o;
}

const byPerimeter = (a: Cell, b: Cell): number => perimeterPos(a) - perimeterPos(b);

const centreOf = ({ k, x, z }: CourtItem): [x: number, z: number] => [x + sizeOf(k) / 2, z + sizeOf(k) / 2];

/** Distance from a point to the nearest of these centres (x, z, x, z and so on), 20 at most. */
function nearestSame(centres: readonly number[], x: number, z: number): number {
  // Squares are compared, and one root is taken at the end. With no centres the answer is 20
  // wherever the point lies, so the first of a kind is drawn only by its other wishes.
  let least2 = 20 * 20;
  for (let i = 0; i < centres.length; i += 2) {
    const dx = x - (centres[i] ?? 0);
    const dz = z - (centres[i + 1] ?? 0);
    const away2 = dx * dx + dz * dz;
    if (away2 < least2) least2 = away2;
  }
  return Math.sqrt(least2);
}

/** Scratch of a layout in the making. */
interface Plan {
  readonly items: CourtItem[];
  readonly terrain: Uint8Array;
  readonly lv: number;
}

/**
 * The one way items enter the plan: whatever placeError objects to is refused, and the list stays
 * as it was.
 */
function place({ items, terrain, lv }: Plan, k: string, x: number, z: number): boolean {
  if (placeError(items, terrain, k, x, z)) return false;
  items.push({ k, x, z, lv });
  return true;
}

/** Places a thing on the cheapest cell where it fits. */
function bestCell(plan: Plan, kind: string, cost: (x: number, z: number) => number): boolean {
  const size = sizeOf(kind);
  // A price must be below this to win, so a cost function rules a cell out by answering NOWHERE.
  // Equal prices go to the cell found first, row by row from the top.
  let least = NOWHERE;
  let best: Cell | null = null;
  for (let z = FROM; z + size <= TO; z++) {
    for (let x = FROM; x + size <= TO; x++) {
      // Every cell's cost is asked: it may draw.
      const price = cost(x, z);
      // Price is compared first, so the check against the items runs only for cells that would
      // win. The generator has already been asked by then, which keeps its sequence independent of
      // what fits.
      if (price >= least || placeError(plan.items, plan.terrain, kind, x, z)) continue;
      least = price;
      best = { x, z };
    }
  }
  return best !== null && place(plan, kind, best.x, best.z);
}

/** What a thing wants: its ring, distance from its like, and some whim. */
interface Wish {
  readonly ring: number;
  readonly same: (kind: string) => boolean;
  readonly apart: number;
  readonly whim?: number;
  /** It belongs no farther from the middle than this. */
  readonly within?: number;
}

/** Where there is no room within, it stands outside. */
const OUTSIDE = 1000;

function placeByWish(plan: Plan, kind: string, wish: Wish, rng: CourtRng): boolean {
  const { ring, same, apart, whim, within = NOWHERE } = wish;
  const size = sizeOf(kind);
  // Gathered once per placement: the list of items does not change until bestCell has chosen.
  const centres = plan.items.filter(({ k }) => same(k)).flatMap(centreOf);
  return bestCell(plan, kind, (x, z) => {
    const away = ringDist(x, z, size);
    const near = nearestSame(centres, x + size / 2, z + size / 2);
    // A cell off the wished ring costs 2, and distance from its like earns it back. For a tower
    // with ring 6 and apart 0.6, a cell at 6 with its nearest neighbour 3 away costs -1.8; one at
    // 7 with a neighbour 4 away costs 2 - 2.4 = -0.4 and loses.
    const price = Math.abs(away - ring) * 2 - near * apart + (away > within ? OUTSIDE : 0);
    // Without a whim nothing is drawn, so stores and barracks leave the generator where it was.
    return whim ? price + courtRand(rng) * whim : price;
  });
}

/** The widest ring that so many pieces close. */
const closedRing = (pieces: number): number => Math.floor(pieces / 8 - 0.5) + 0.5;

/** Cells that a small tower needs between the stone and the wall. */
const TOWER_ROOM = 3;

/**
 * A small court has a narrow ring: one that stays open guards nothing. Gives how far from the middle a small tower can stand
 * inside, if that is where the preset has them.
 */
function placeWalls(plan: Plan, { wall: widest, gates, tower2 }: PresetParams, most: number): number | undefined {
  if (widest === undefined) return undefined;
  const wall = Math.min(widest, closedRing(most));
  const room = wall - 0.5 - sizeOf('hq') / 2;
  // Small towers belong inside only where the preset wants them nearer than its widest wall: 6
  // against 9.5 for the ring, but not 9 against 5.5 for the core. One missing cell is forgiven, as
  // the shift below makes up for it.
  const guarded = tower2 < widest && room + 1 >= TOWER_ROOM;
  // A ring that is too narrow by a cell stands aside, and has room on two sides.
  const aside = guarded && room < TOWER_ROOM ? 1 : 0;
  const ring: Cell[] = [];
  for (let z = 0; z < COURT_SIDE; z++) {
    for (let x = 0; x < COURT_SIDE; x++) {
      // Subtracting the shift moves the whole ring one cell toward higher x and z, so it gains a
      // cell of room on the right and at the bottom and loses one on the other two sides.
      if (Math.abs(ringDist(x - aside, z - aside, 1) - wall) <= 0.01) ring.push({ x, z });
    }
  }
  // Pieces are laid in a walk around the ring, so if they run out, what is missing is one stretch
  // and not scattered holes.
  ring.sort(byPerimeter);
  const atMiddle = ({ x, z }: Cell) =>
    Math.min(Math.abs(x + 0.5 - COURT_MIDDLE), Math.abs(z + 0.5 - COURT_MIDDLE)) <= 1;
  // Two cells on each side lie within 1 of the middle line, 8 in all. The set holds the same
  // objects as the ring, and the lookup below depends on that identity.
  const gateCells = new Set(gates ? ring.filter(atMiddle).slice(0, GATE_CELLS) : []);
  let built = 0;
  for (const cell of ring) {
    if (built >= most) break;
    // Only pieces that were really placed count, so a cell that is refused costs nothing from the
    // allowance.
    if (place(plan, gateCells.has(cell) ? 'gate' : 'wall', cell.x, cell.z)) built++;
  }
  // The farthest centre of a tower of size 2 that still fits against the inner face: half a cell
  // for the wall and one for the tower. A wall at 9.5 gives 8.
  return guarded ? wall + aside - 1.5 : undefined;
}

/** A complete layout; the same arguments always give the same one. */
export function courtLayout(
  preset: CourtPreset,
  lv: number,
  terrain: Uint8Array,
  towers: readonly string[] = COURT_TOWER_ORDER,
  guards = 0,
  itemLv = lv,
  variant = 1,
): CourtLayout {
  const allowed = courtAllowance(lv);
  const params = COURT_PRESET_PARAMS[preset];
  const rng = courtRng(variant);
  // Items never get a higher level than the court itself, whatever itemLv says.
  const plan: Plan = { items: [], terrain, lv: Math.min(itemLv, lv) };
  const { items } = plan;

  // The stone goes first, as near the middle as the ground allows, and only where it lies wholly
  // in the core zone.
  bestCell(plan, 'hq', (x, z) => (inCoreZone(x, z, sizeOf('hq')) ? ringDist(x, z, sizeOf('hq')) : NOWHERE));
  const within = placeWalls(plan, params, allowed.wall);

  const kinds = COURT_TOWER_ORDER.filter((kind) => towers.includes(kind));
  const built = new Map<string, number>();
  let total = 0;
  // Each round offers every kind one tower, so a small total is spread over the kinds: with 4
  // kinds, 5 towers and 2 rounds, only the first kind gets a second one. A tower that finds no
  // room doesn't count, which leaves its share to later kinds.
  for (let round = 0; round < allowed.per; round++) {
    for (const kind of kinds) {
      if (total >= allowed.tow || (built.get(kind) ?? 0) > round) continue;
      const wish = { same: isTower, apart: 0.6, whim: 0.05 };
      const place: Wish =
        sizeOf(kind) === 3
          ? { ...wish, ring: params.tower3 }
          : { ...wish, ring: params.tower2, ...(within !== undefined && { within }) };
      const placed = placeByWish(plan, kind, place, rng);
      if (!placed) continue;
      built.set(kind, (built.get(kind) ?? 0) + 1);
      total++;
    }
  }

  for (const [kind, count] of [
    ['store', allowed.store],
    ['barracks', allowed.barr],
  ] as const) {
    // The kind also names the preset's field for its ring, so the two spellings must stay the
    // same. A building that finds no room is simply left out.
    const wish: Wish = { ring: params[kind], same: (other) => other === kind, apart: 0.8 };
    for (let n = 0; n < count; n++) placeByWish(plan, kind, wish, rng);
  }

  const traps = COURT_TRAP_ORDER.filter((kind) => trapOpen(kind, lv));
  let lurkers = 0;
  for (let k = 0; k < allowed.trap && traps.length > 0; k++) {
    let kind = traps[k % traps.length];
    // Past its cap a lurk is replaced by the next kind in the cycle. With all 7 kinds open and a
    // cap of 1, number 6 is a lurk, and number 13 becomes a spike.
    if (kind === 'lurk' && lurkers >= lurkMax(lv)) kind = traps[(k + 1) % traps.length];
    if (!kind) continue;
    if (kind === 'lurk') lurkers++;
    placeByWish(plan, kind, { ring: params.trap, same: isTrap, apart: 0.5, whim: 0.3 }, rng);
  }

  const layout: CourtLayout = { lv, items, posts: [] };
  // Must come after the last item is placed: posts keep indexes into this list, so adding at the
  // end is harmless but reordering or removing would move guards elsewhere.
  layout.posts = guardPosts(layout, terrain, Math.min(guards, allowed.guard));
  return layout;
}

interface Indexed extends Cell {
  readonly i: number;
  readonly k: string;
}

/** Waiting places for so many guards: in towers, on walls, beside walls, in the open. */
export function guardPosts({ items }: CourtLayout, terrain: Uint8Array, count: number): CourtPost[] {
  const posts: CourtPost[] = [];
  // Written this way round so that NaN gives no posts, as zero does.
  if (!(count > 0)) return posts;
  const indexed: Indexed[] = items.map(({ k, x, z }, i) => ({ i, k, x, z }));
  // The number of a post is its place in the list, read before the push adds to it. Here hide is 1
  // in a tower and 3 on a wall, and b is the index of that item.
  const hideIn = ({ i, x, z }: Indexed, hide: 1 | 3) => posts.push({ u: posts.length, hide, x, z, b: i });

  const away = ({ x, z, k }: Indexed) => ringDist(x, z, sizeOf(k));
  const towers = indexed.filter(({ k }) => isTower(k)).sort((a, b) => away(a) - away(b) || a.i - b.i);
  // Half the guards, rounded up, take the towers nearest the middle. For 8 guards that is 4 in
  // towers, up to 2 on walls, up to 2 beside them, and the open takes whatever is left over.
  for (const tower of towers.slice(0, Math.ceil(count / 2))) hideIn(tower, 1);

  const quarter = Math.floor(count / 4);
  const walls = indexed.filter(({ k }) => k === 'wall').sort((a, b) => byPerimeter(a, b) || a.i - b.i);
  const onTop = Math.min(quarter, walls.length);
  for (let e = 0; e < onTop; e++) {
    // Even steps around the perimeter: 2 guards on 40 walls take numbers 0 and 20. As onTop is no
    // more than the walls there are, no wall is taken twice.
    const wall = walls[Math.floor((e * walls.length) / onTop)];
    if (wall) hideIn(wall, 3);
  }

  const cells = itemsByCell(items);
  const taken = new Set<number>();
  const isFree = ({ x, z }: Cell): boolean => {
    const cell = z * COURT_SIDE + x;
    return !inStrip(x, z) && cells[cell] === -1 && terrain[cell] !== T_ROCK && !taken.has(cell);
  };
  const standAt = ({ x, z }: Cell, hide: 0 | 2): void => {
    posts.push({ u: posts.length, hide, x, z });
    taken.add(z * COURT_SIDE + x);
  };
  const free: Cell[] = [];
  for (let z = FROM; z < TO; z++) for (let x = FROM; x < TO; x++) if (isFree({ x, z })) free.push({ x, z });

  const isWall = (x: number, z: number) => items[cells[z * COURT_SIDE + x] ?? -1]?.k === 'wall';
  const behindWalls = free
    .filter(({ x, z }) => isWall(x + 1, z) || isWall(x - 1, z) || isWall(x, z + 1) || isWall(x, z - 1))
    .filter(({ x, z }) => ringDist(x, z, 1) < (COURT_PRESET_PARAMS.ring.wall ?? 0))
    .sort(byPerimeter);
  for (let e = 0; e < quarter; e++) {
    const cell = behindWalls[Math.floor((e * behindWalls.length) / quarter)];
    // With fewer cells than guards the same cell comes up again, so it is checked once more; those
    // turned away are made up for in the open.
    if (cell && isFree(cell)) standAt(cell, 2);
  }

  // Cells about 4 from the middle come first, whether they lie a little nearer or farther.
  const fromStone = ({ x, z }: Cell) => Math.abs(ringDist(x, z, 1) - 4);
  const open = free.filter(isFree).sort((a, b) => fromStone(a) - fromStone(b) || byPerimeter(a, b));
  for (let e = 0; e < open.length && posts.length < count; e++) {
    // Steps of 7 spread the guards out instead of filling neighbouring cells: of 100 cells the
    // first picks are 0, 7 and 14. Where the steps come round to a cell already taken, isFree
    // refuses it.
    const cell = open[(7 * e) % open.length];
    if (cell && isFree(cell)) standAt(cell, 0);
  }
  return posts;
}

/** How well the towers cover the yard. */
export function coverageScore({ items }: CourtLayout, terrain: Uint8Array): number {
  const cover = new Float64Array(COURT_SIDE * COURT_SIDE);
  for (const item of items) {
    if (!isTower(item.k)) continue;
    const { r, min = 0, dmg, cd, aoe, salvo } = COURT_TOWER_STATS[item.k];
    const [cx, cz] = centreOf(item);
    // The ground under the tower's centre decides: on a hill the range is multiplied, while the
    // blind spot given by min stays as it is.
    const reach = terrain[Math.floor(cz) * COURT_SIDE + Math.floor(cx)] === T_HILL ? r * HILL_RANGE : r;
    const value = (dmg / cd) * (aoe ? 1.5 : 1) * (salvo ? 2 : 1);
    for (let z = FROM; z < TO; z++) {
      for (let x = FROM; x < TO; x++) {
        const away = dist(cx, cz, x + 0.5, z + 0.5);
        if (away >= min && away <= reach) cover[z * COURT_SIDE + x] = (cover[z * COURT_SIDE + x] ?? 0) + value;
      }
    }
  }
  let score = 0;
  for (let z = FROM; z < TO; z++) {
    for (let x = FROM; x < TO; x++) {
      const cell = z * COURT_SIDE + x;
      // Capped per cell, so towers piled over one spot gain little: two that give 0.1 each count
      // as 0.15, not 0.2. Rock and cells more than 20 from the middle count for nothing.
      if (terrain[cell] !== T_ROCK && ringDist(x, z, 1) <= 20) score += Math.min(0.15, cover[cell] ?? 0);
    }
  }
  return score;
}

function layoutScore(layout: CourtLayout, terrain: Uint8Array): number {
  const towers = layout.items.filter(({ k }) => isTower(k)).length;
  const walls = layout.items.filter(({ k }) => k === 'wall' || k === 'gate').length;
  const most = courtAllowance(layout.lv).wall;
  const walled = most > 0 ? 1 + 0.2 * Math.min(1, walls / most) : 1;
  // The number of towers comes before everything else. At most 40 by 40 cells count 0.15 each,
  // which makes 240, or 288 with a full wall, so no coverage can outweigh one more tower.
  return towers * 10_000 + coverageScore(layout, terrain) * walled;
}

/** The best valid layout of all presets and variants. */
export function bestCourtLayout(
  lv: number,
  terrain: Uint8Array,
  towers: readonly string[],
  guards = 0,
  variants = VARIANTS,
): CourtLayout {
  let best: CourtLayout | null = null;
  let most = Number.NEGATIVE_INFINITY;
  for (const preset of COURT_PRESETS) {
    for (let variant = 1; variant <= variants; variant++) {
      const layout = courtLayout(preset, lv, terrain, towers, guards, lv, variant);
      if (layoutErrors(layout, terrain, towers).length > 0) continue;
      const score = layoutScore(layout, terrain);
      // Only a strictly better score replaces the best, so ties go to the earlier preset and
      // variant and the choice stays repeatable.
      if (score > most) [best, most] = [layout, score];
    }
  }
  return best ?? courtLayout('open', lv, terrain, towers, guards, lv, 1);
}

// Attack

export const COURT_PLAN_MODES = ['flat', 'tank', 'hq'] as const;
export type CourtPlanMode = (typeof COURT_PLAN_MODES)[number];

interface AttackSetup {
  readonly layout: CourtLayout;
  readonly att: readonly { readonly role?: string; readonly mech?: unknown }[];
  readonly eng?: readonly unknown[];
}

interface AttackPlan {
  /** By attacker: 0 in front, 1 behind, and what he goes for. */
  grp: number[];
  pri: ('hq' | 'tower' | 'near')[];
  evs: { t: number; k: 'drop'; u: number; x: number; z: number }[];
}

const SIDES = [0, 1, 2, 3] as const;
type Side = (typeof SIDES)[number];

/**
 * Where each side is judged from and landed on: top, right, bottom, left. Each line lies just
 * outside the ground used for generated things, and on odd sides it is z that varies.
 */
const SIDE_MID: Readonly<Record<Side, readonly [x: number, z: number]>> = {
  0: [COURT_MIDDLE, 3],
  1: [TO, COURT_MIDDLE],
  2: [COURT_MIDDLE, TO],
  3: [3, COURT_MIDDLE],
};

/** Landing cells of a side, from its middle outward. */
function dropCells(terrain: Uint8Array, side: Side): Cell[] {
  const cells: Cell[] = [];
  for (let k = 0; k < 48; k++) {
    // Counts outward by turns: 28, 29, 27, 30, 26 and so on. Rock is left out below, so places in
    // the list may be farther apart on the ground.
    const along = COURT_MIDDLE + (k % 2 ? 1 : -1) * Math.ceil(k / 2);
    if (along < FROM || along >= TO) continue;
    const [mx, mz] = SIDE_MID[side];
    const cell = side % 2 ? { x: mx, z: along } : { x: along, z: mz };
    if (terrain[cell.z * COURT_SIDE + cell.x] !== T_ROCK) cells.push(cell);
  }
  return cells;
}

function sideThreat({ items }: CourtLayout, side: Side): number {
  const [mx, mz] = SIDE_MID[side];
  let threat = 0;
  for (const item of items) {
    if (!isTower(item.k)) continue;
    const { dmg, r } = COURT_TOWER_STATS[item.k];
    const [x, z] = centreOf(item);
    // A tower that reaches the side's middle counts with its full damage, and less with each cell
    // it falls short: damage 20 with a gap of 4 counts 20 / 5 = 4.
    threat += dmg / (1 + Math.max(0, dist(mx, mz, x, z) - r));
  }
  return threat;
}

/** Lands everybody on the side that the towers guard least. */
export function autoPlan(setup: AttackSetup, terrain: Uint8Array, mode: CourtPlanMode): AttackPlan {
  const { layout, att, eng = [] } = setup;
  let side: Side = 0;
  for (const other of SIDES) if (sideThreat(layout, other) < sideThreat(layout, side)) side = other;
  const cells = dropCells(terrain, side);
  const plan: AttackPlan = { grp: [], pri: [], evs: [] };
  const land = (u: number, place: number, edge = false): void => {
    // More units than cells start again from the middle. If the whole side is rock, the index is
    // NaN and nobody is dropped, though groups and targets are still filled in.
    const cell = cells[place % cells.length];
    if (!cell) return;
    // Engines roll in from the very edge.
    const at = edge ? { ...cell, [side % 2 ? 'x' : 'z']: side === 1 || side === 2 ? 53 : 2 } : cell;
    plan.evs.push({ t: 0, k: 'drop', u, x: at.x, z: at.z });
  };
  const landed = [0, 0];
  for (const [u, { role, mech }] of att.entries()) {
    const group = mode === 'flat' || role === 'tank' || role === 'melee' || mech ? 0 : 1;
    const k = landed[group] ?? 0;
    landed[group] = k + 1;
    plan.grp.push(group);
    plan.pri.push(mode === 'hq' ? 'hq' : mode === 'tank' && group === 0 ? 'tower' : 'near');
    // The front takes even places and those behind take odd ones, so both groups spread outward
    // from the middle without sharing a cell until the list wraps.
    land(u, 2 * k + group);
  }
  // Engines are numbered on from the last attacker, so u tells the two apart by the length of att.
  for (let n = 0; n < eng.length; n++) land(att.length + n, 2 * n + 1, true);
  return plan;
}
