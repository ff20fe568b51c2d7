import { dist2 } from '../math';
import { rand } from '../rand';
import type { CourtItem, CourtLayout, CourtPost } from '../types/court';

/** The yard around the City Stone: its grid and terrain, what may stand on it, and the numbers of its sieges. */

export const KK_N = 56;
/** Width of the strip on which attackers land. */
export const KK_EDGE = 4;

export const T_FLAT = 0;
export const T_HILL = 1;
export const T_BOG = 2;
export const T_ROCK = 3;

// A siege in steps and seconds
export const KK_HZ = 30;
export const KK_DT = 1 / KK_HZ;
export const KK_T = 180;
export const KK_GROUPS = 4;
export const KK_FLAG_MAX = 2;
export const KK_DOCK_T = 3;
export const KK_UPRIS = ['tower', 'wall', 'hq', 'near'] as const;

/** What each stone bond adds to the stone in a siege; four bonds count. */
export const BOND_HP = 0.05;
export const BOND_PULSE = 0.05;

// What can be built

export const KK_ITEM_SIZE: Readonly<Record<string, number>> = {
  hq: 4,
  store: 3,
  barracks: 3,
  wall: 1,
  gate: 1,
  moat: 1,
  watch: 2,
  ballista: 2,
  frost: 2,
  flame: 2,
  catapult: 3,
  missile: 3,
  bastion: 3,
  spike: 1,
  barrel: 1,
  icetrap: 1,
  tar: 1,
  net: 1,
  bomb: 1,
  lurk: 1,
};

export type CourtTowerKind = 'watch' | 'bastion' | 'ballista' | 'flame' | 'frost' | 'catapult' | 'missile';

interface CourtTower {
  readonly hp: number;
  readonly r: number;
  /** Nothing nearer than this can be hit. */
  readonly min?: number;
  readonly dmg: number;
  readonly cd: number;
  readonly pri: 'near' | 'strong' | 'mech';
  readonly delay?: number;
  readonly aoe?: number;
  readonly chain?: number;
  readonly slow?: number;
  readonly burn?: number;
  readonly salvo?: true;
}

export const COURT_TOWER_STATS: Readonly<Record<CourtTowerKind, CourtTower>> = {
  watch: { hp: 1, r: 8, dmg: 0.05, cd: 1, pri: 'near' },
  bastion: { hp: 1.6, r: 5, dmg: 0.1, cd: 1.4, pri: 'strong' },
  ballista: { hp: 1, r: 11, dmg: 0.14, cd: 2.5, pri: 'strong' },
  flame: { hp: 1.2, r: 4.5, dmg: 0.03, cd: 0.8, pri: 'near', aoe: 1.5, burn: 0.03 },
  frost: { hp: 1, r: 7, dmg: 0.03, cd: 1.2, pri: 'near', chain: 3, slow: 0.6 },
  catapult: { hp: 1, r: 14, min: 4, dmg: 0.12, cd: 4, pri: 'near', delay: 1.2, aoe: 1.8 },
  missile: { hp: 1.1, r: 10, dmg: 0.05, cd: 3, pri: 'mech', aoe: 1, salvo: true },
};
/** Towers on a hill reach farther. */
export const HILL_RANGE = 1.25;

export const COURT_TOWER_KINDS = Object.keys(COURT_TOWER_STATS) as readonly CourtTowerKind[];
/** In the order in which a generated layout takes them. */
export const KK_TOWER_KINDS = ['watch', 'ballista', 'frost', 'flame', 'catapult', 'missile', 'bastion'] as const;

/** Whom a tower can be told to shoot at first. */
export const COURT_PRIORITIES = ['near', 'strong', 'heal', 'mech'] as const;

export interface CourtTrap {
  /** Stone level that opens it. */
  readonly lv: number;
  readonly r: number;
  readonly dmg?: number;
  /** Factors against engines: of its damage, of its stun. */
  readonly eng?: number;
  readonly estun?: number;
  readonly stun?: number;
  readonly slow?: number;
  readonly fire?: number;
  readonly fireT?: number;
  readonly near?: number;
  readonly fuse?: number;
  /** Health and attack of the lurkers it lets out. */
  readonly ghp?: number;
  readonly gatk?: number;
}

export const COURT_TRAPS = {
  spike: { lv: 1, r: 1.2, dmg: 0.3 },
  icetrap: { lv: 3, r: 1.5, dmg: 0.1, stun: 1.5, slow: 0.5 },
  barrel: { lv: 2, r: 2, dmg: 0.25 },
  tar: { lv: 4, r: 1.5, fire: 0.06, fireT: 6 },
  net: { lv: 5, r: 1.5, stun: 3, estun: 0.5 },
  bomb: { lv: 6, r: 2.2, dmg: 0.35, eng: 2, near: 1, fuse: 0.8 },
  lurk: { lv: 7, r: 1.5, near: 1.5, ghp: 1, gatk: 0.6 },
} as const satisfies Readonly<Record<string, CourtTrap>>;
export type CourtTrapKind = keyof typeof COURT_TRAPS;
export const COURT_TRAP_KINDS = Object.keys(COURT_TRAPS) as readonly CourtTrapKind[];

interface CourtEngine {
  /** Health in good heroes, and cells a second. */
  readonly hp: number;
  readonly speed: number;
  readonly r: number;
  readonly min?: number;
  readonly delay?: number;
  /** Damage to units and to buildings. */
  readonly ud: number;
  readonly bd: number;
  readonly aoe?: number;
  readonly cd: number;
}

export const KK_ENG = {
  cat: { hp: 3, speed: 1.6, r: 12, min: 4, delay: 1.4, ud: 0.6, bd: 3, aoe: 1.6, cd: 5 },
  ram: { hp: 7, speed: 2, r: 0, ud: 0, bd: 5, cd: 2 },
  bal: { hp: 3, speed: 1.8, r: 11, ud: 3, bd: 1.2, cd: 3 },
  tower: { hp: 9, speed: 1.6, r: 0, ud: 0, bd: 0, cd: 3 },
} as const satisfies Readonly<Record<string, CourtEngine>>;
export type CourtEngineKind = keyof typeof KK_ENG;
export const ENGINE_KINDS = Object.keys(KK_ENG) as readonly CourtEngineKind[];

export const COURT_TUNING = {
  /** What a level adds to traps, towers and barracks. */
  levelMul: (lv: number): number => 1 + 0.022 * (lv - 1),
  /** What the court's level does to the damage of its towers: high courts have more of them. */
  tdm: (lv: number): number => 0.75 - 0.0039 * (lv - 1) * (lv - 1),
  /** What a workshop level adds to engines. */
  engineMul: (lv: number): number => 0.9 + 0.05 * (lv - 1),
  /** Health of a structure, and the share of it that each kind has; what has none can't fall. */
  shp: 66,
  hp: { hq: 4, store: 1.2, barracks: 1.2, wall: 0.045, gate: 0.04, moat: 0 },
  /** Share of health at which a hero retreats. */
  retreat: 0.2,
  heal: 1.5,
  ambush: 2,
  /** Defenders on a wall: reach of a fighter, range of a marksman, and what engines do to them. */
  topReach: 2,
  topRange: 1.3,
  topCat: 1.25,
  topBal: 1.5,
  /** Seconds until a bomb set off by another goes up. */
  chainFuse: 0.3,
  missileMech: 1.5,
  fireRam: 1.5,
  salvo: (lv: number): number => (lv >= 9 ? 5 : lv >= 5 ? 4 : 3),
  soldiers: (lv: number): number => (lv >= 5 ? 4 : 3),
  soldierAtk: 0.6,
  lurkers: (lv: number): number => (lv >= 8 ? 3 : 2),
  /** Cells from his post that a guard goes after somebody. */
  leash: 8,
  /** Defenders on a wall are covered; a fall from it takes this share of their health, and stuns for seconds. */
  topCover: 0.75,
  topFall: 0.25,
  fallStun: 1,
  /** What hammers do to buildings, and what arrows and spells do. */
  breakClose: 1.9,
  breakFar: 0.62,
  /** Arrows and fire against the ram. */
  arrowRam: 0.4,
  /** Engines against walls, and against everything else. */
  engineWall: 1,
  engineHouse: 0.7,
  /** The City Stone strikes back: seconds between pulses, cells around it, share of a hero's health, from empty to full. */
  pulse: { cd: 5, r: [2.5, 5], dmg: [0.03, 0.08] },
} as const;

export const isTower = (kind: string): kind is CourtTowerKind => Object.hasOwn(COURT_TOWER_STATS, kind);
export const isTrap = (kind: string): kind is CourtTrapKind => Object.hasOwn(COURT_TRAPS, kind);
const isWallPiece = (kind: string): boolean => kind === 'wall' || kind === 'gate' || kind === 'moat';
/** Thin things may touch others, and attackers get past them. */
const isThin = (kind: string): boolean => isWallPiece(kind) || isTrap(kind);
/** Counts for the destroyed share of a court. */
export const isScored = (kind: string): boolean =>
  kind === 'hq' || kind === 'store' || kind === 'barracks' || isTower(kind);

export const sizeOf = (kind: string): number => KK_ITEM_SIZE[kind] ?? 1;

// What a stone level allows

export const KK_MAX_LV = 12;

interface CourtAllowance {
  readonly tow: number;
  /** Towers of one kind. */
  readonly per: number;
  readonly wall: number;
  readonly trap: number;
  readonly store: number;
  readonly barr: number;
  readonly guard: number;
}

export const KK_ALLOWANCE = (lv: number): CourtAllowance => ({
  tow: 2 + lv,
  per: 1 + Math.ceil(lv / 4),
  wall: 20 + 8 * lv,
  trap: 2 * lv,
  store: 1 + Math.floor(lv / 3),
  barr: 1 + Math.floor(lv / 5),
  guard: Math.min(8, 1 + lv),
});

export const kkTrapOpen = (kind: string, lv: number): boolean => isTrap(kind) && lv >= COURT_TRAPS[kind].lv;
export const kkLurkMax = (lv: number): number => (lv >= 8 ? 2 : 1);
/** Minutes of income that the stone holds. */
export const stoneCapFactor = (lv: number): number => 240 + 60 * lv;

// The grid

export const inCourt = (x: number, z: number): boolean => x >= 0 && z >= 0 && x < KK_N && z < KK_N;
export const inStrip = (x: number, z: number): boolean =>
  inCourt(x, z) && Math.min(x, z, KK_N - 1 - x, KK_N - 1 - z) < KK_EDGE;

const STONE_AREA = { from: 22, to: 34 } as const;
export const inStoneArea = (x: number, z: number, size: number): boolean =>
  x >= STONE_AREA.from && z >= STONE_AREA.from && x + size <= STONE_AREA.to && z + size <= STONE_AREA.to;

/** How far a point is from a square, 0 inside it. */
export function squareDist(px: number, pz: number, x: number, z: number, size: number): number {
  return Math.sqrt(dist2(px, pz, Math.min(x + size, Math.max(x, px)), Math.min(z + size, Math.max(z, pz))));
}

/** The court's own generator: plain data, so that a battle can be copied. */
export interface CourtRng {
  s: number;
}

export const courtRng = (seed: number): CourtRng => ({ s: seed >>> 0 });

const drawing = { rng: 0 };

export function kkRand(state: CourtRng): number {
  drawing.rng = state.s;
  const value = rand(drawing);
  state.s = drawing.rng >>> 0;
  return value;
}

// Terrain

const CORE_FROM = 14;
const CORE_N = 28;

interface Ground {
  readonly cells: Uint8Array;
  readonly n: number;
  readonly rng: CourtRng;
  /** Cells that blobs may reach, and those that no rock may take. */
  readonly open: (x: number, z: number) => boolean;
  readonly noRock: (x: number, z: number) => boolean;
}

function addBlob(ground: Ground, value: number, cx: number, cz: number, r: number): void {
  const { cells, n, rng, open, noRock } = ground;
  for (let z = 0; z < n; z++) {
    for (let x = 0; x < n; x++) {
      if (!open(x, z)) continue;
      const ragged = 0.75 + 0.5 * kkRand(rng);
      if (dist2(x + 0.5, z + 0.5, cx, cz) > r * r * ragged) continue;
      const cell = z * n + x;
      if (cells[cell] === T_FLAT && !(value === T_ROCK && noRock(x, z))) cells[cell] = value;
    }
  }
}

/** A point near one of the four edges. */
function edgePoint(
  { n, rng }: Ground,
  from: number,
  length: number,
  inset: number,
  depth: number,
): readonly [x: number, z: number] {
  const side = Math.floor(kkRand(rng) * 4);
  const along = from + kkRand(rng) * length;
  const inward = inset + kkRand(rng) * depth;
  if (side === 0) return [along, inward];
  if (side === 1) return [n - inward, along];
  return side === 2 ? [along, n - inward] : [inward, along];
}

const hillOrBog = (rng: CourtRng): number => (kkRand(rng) < 0.55 ? T_HILL : T_BOG);

function kkCorePattern(seed: number): Uint8Array {
  const rng = courtRng(seed * 7919 + 13);
  const ground: Ground = {
    cells: new Uint8Array(CORE_N * CORE_N),
    n: CORE_N,
    rng,
    open: (x, z) => Math.min(x, z) >= 2 && Math.max(x, z) <= 25,
    noRock: (x, z) => Math.min(x, z) >= 8 && Math.max(x, z) <= 19,
  };
  const [rx, rz] = edgePoint(ground, 5, 18, 4, 3);
  addBlob(ground, T_ROCK, rx, rz, 1.3 + kkRand(rng) * 0.8);
  const count = 1 + Math.floor(kkRand(rng) * 2);
  for (let i = 0; i < count; i++) {
    const value = hillOrBog(rng);
    const x = 5 + kkRand(rng) * 18;
    const z = 5 + kkRand(rng) * 18;
    addBlob(ground, value, x, z, 1.8 + kkRand(rng) * 1.4);
  }
  return ground.cells;
}

/** The ground of a court, one byte a cell, row by row. */
export function kkTerrain(seed: number): Uint8Array {
  const rng = courtRng(seed * 104729 + 71);
  const ground: Ground = {
    cells: new Uint8Array(KK_N * KK_N),
    n: KK_N,
    rng,
    open: (x, z) => !inStrip(x, z) && (Math.min(x, z) < 16 || Math.max(x, z) > 39),
    noRock: (x, z) => inStoneArea(x, z, 1),
  };
  const core = kkCorePattern(seed);
  for (let z = 0; z < CORE_N; z++) {
    const row = core.subarray(z * CORE_N, (z + 1) * CORE_N);
    ground.cells.set(row, (z + CORE_FROM) * KK_N + CORE_FROM);
  }
  const rocks = 1 + Math.floor(kkRand(rng) * 2);
  for (let i = 0; i < rocks; i++) {
    const [x, z] = edgePoint(ground, 8, 40, 6.5, 7);
    addBlob(ground, T_ROCK, x, z, 1.6 + kkRand(rng) * 1.2);
  }
  const others = 2 + Math.floor(kkRand(rng) * 2);
  for (let i = 0; i < others; i++) {
    const value = hillOrBog(rng);
    const [x, z] = edgePoint(ground, 8, 40, 6.5, 7);
    addBlob(ground, value, x, z, 2.2 + kkRand(rng) * 1.6);
  }
  return ground.cells;
}

// Placing

type PlaceError = '' | 'bounds' | 'strip' | 'rock' | 'overlap' | 'gap';

const touches = (ax: number, az: number, as: number, bx: number, bz: number, bs: number, gap: number): boolean =>
  ax < bx + bs + gap && bx < ax + as + gap && az < bz + bs + gap && bz < az + as + gap;

/** Why a thing can't stand there, `''` when it can; the item `skip` is the thing itself. */
export function kkPlaceCheck(
  items: readonly CourtItem[],
  terrain: Uint8Array,
  kind: string,
  x: number,
  z: number,
  skip = -1,
): PlaceError {
  const size = sizeOf(kind);
  if (x < 0 || z < 0 || x + size > KK_N || z + size > KK_N) return 'bounds';
  for (let cz = z; cz < z + size; cz++) {
    for (let cx = x; cx < x + size; cx++) {
      if (inStrip(cx, cz)) return 'strip';
      if (terrain[cz * KK_N + cx] === T_ROCK) return 'rock';
    }
  }
  const thin = isThin(kind);
  for (let i = 0; i < items.length; i++) {
    const other = items[i];
    if (!other || i === skip) continue;
    const otherSize = sizeOf(other.k);
    const gap = thin || isThin(other.k) ? 0 : 1;
    if (!touches(x, z, size, other.x, other.z, otherSize, gap)) continue;
    return touches(x, z, size, other.x, other.z, otherSize, 0) ? 'overlap' : 'gap';
  }
  return '';
}

/** By cell the index of the item that covers it, -1 for none. */
export function kkCellItems(items: readonly CourtItem[]): Int16Array {
  const cells = new Int16Array(KK_N * KK_N).fill(-1);
  for (const [i, { k, x, z }] of items.entries()) {
    const right = Math.min(KK_N, x + sizeOf(k));
    const bottom = Math.min(KK_N, z + sizeOf(k));
    for (let cz = Math.max(0, z); cz < bottom; cz++) {
      for (let cx = Math.max(0, x); cx < right; cx++) cells[cz * KK_N + cx] = i;
    }
  }
  return cells;
}

const NEIGHBOURS = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

/** Whether attackers can get from the strip to the stone; walls can be broken, rock can't. */
function kkPathOpen(items: readonly CourtItem[], terrain: Uint8Array): boolean {
  const stone = items.find(({ k }) => k === 'hq');
  if (!stone) return false;
  const cells = kkCellItems(items);
  const passable = (cell: number): boolean => {
    const item = items[cells[cell] ?? -1];
    return terrain[cell] !== T_ROCK && (!item || isThin(item.k));
  };
  const seen = new Uint8Array(KK_N * KK_N);
  const queue: number[] = [];
  const visit = (x: number, z: number): void => {
    const cell = z * KK_N + x;
    if (!inCourt(x, z) || seen[cell] || !passable(cell)) return;
    seen[cell] = 1;
    queue.push(cell);
  };
  for (let z = 0; z < KK_N; z++) for (let x = 0; x < KK_N; x++) if (inStrip(x, z)) visit(x, z);
  for (const cell of queue) {
    const x = cell % KK_N;
    const z = (cell - x) / KK_N;
    if (squareDist(x + 0.5, z + 0.5, stone.x, stone.z, sizeOf('hq')) <= 0.5) return true;
    for (const [dx, dz] of NEIGHBOURS) visit(x + dx, z + dz);
  }
  return false;
}

// Walls fall by sections

export interface WallSection {
  /** Indices of its items, along the run. */
  bs: number[];
  gate: boolean;
}

const SECTION_LENGTH = { wall: 5, gate: 3 } as const;

/** Cuts a run as evenly as it goes into sections of at most so many pieces. */
function cutRun(run: readonly number[], gate: boolean): WallSection[] {
  const count = Math.ceil(run.length / (gate ? SECTION_LENGTH.gate : SECTION_LENGTH.wall));
  const least = Math.floor(run.length / count);
  const longer = run.length % count;
  const sections: WallSection[] = [];
  let from = 0;
  for (let i = 0; i < count; i++) {
    const to = from + least + (i < longer ? 1 : 0);
    sections.push({ bs: run.slice(from, to), gate });
    from = to;
  }
  return sections;
}

export function kkWallSections(items: readonly CourtItem[], cells = kkCellItems(items)): WallSection[] {
  const taken = new Set<number>();
  const sections: WallSection[] = [];
  const runFrom = (x: number, z: number, dx: number, dz: number, kind: string): number[] => {
    const run: number[] = [];
    for (let cx = x, cz = z; inCourt(cx, cz); cx += dx, cz += dz) {
      const i = cells[cz * KK_N + cx] ?? -1;
      if (items[i]?.k !== kind || taken.has(i)) break;
      run.push(i);
    }
    return run;
  };
  for (let z = 0; z < KK_N; z++) {
    for (let x = 0; x < KK_N; x++) {
      const i = cells[z * KK_N + x] ?? -1;
      const kind = items[i]?.k;
      if ((kind !== 'wall' && kind !== 'gate') || taken.has(i)) continue;
      const right = runFrom(x, z, 1, 0, kind);
      const down = runFrom(x, z, 0, 1, kind);
      const run = down.length > right.length ? down : right;
      for (const piece of run) taken.add(piece);
      sections.push(...cutRun(run, kind === 'gate'));
    }
  }
  return sections;
}

// Checking a whole layout

type Counts = Record<string, number>;
const add = (counts: Counts, what: string): void => {
  counts[what] = (counts[what] ?? 0) + 1;
};

function itemErrors(
  layout: CourtLayout,
  terrain: Uint8Array,
  towers: readonly string[] | null,
  counts: Counts,
): string[] {
  const errors: string[] = [];
  for (const [i, item] of layout.items.entries()) {
    const { k, x, z, lv } = item;
    const fail = (reason: string) => errors.push(`item:${i}:${reason}`);
    const whole = Number.isInteger(x) && Number.isInteger(z) && lv !== undefined && Number.isInteger(lv);
    if (!whole || lv < 1 || lv > layout.lv) fail('lv');
    // A place between cells has been reported already, and no cell answers to it.
    const misplaced = Number.isInteger(x) && Number.isInteger(z) ? placeBefore(layout.items, terrain, i) : '';
    if (misplaced) fail(misplaced);
    if (isTower(k)) {
      add(counts, 'tow');
      add(counts, k);
      if (towers && !towers.includes(k)) fail('locked');
    } else if (isTrap(k)) {
      add(counts, 'trap');
      if (k === 'lurk') add(counts, 'lurk');
      if (!kkTrapOpen(k, layout.lv)) fail('locked');
    } else if (isWallPiece(k)) add(counts, 'wall');
    else if (k === 'hq') {
      add(counts, 'hq');
      if (!inStoneArea(x, z, sizeOf(k))) errors.push('core');
    } else add(counts, k === 'barracks' ? 'barr' : k);
  }
  return errors;
}

function placeBefore(items: readonly CourtItem[], terrain: Uint8Array, i: number): PlaceError {
  const item = items[i];
  return item ? kkPlaceCheck(items.slice(0, i), terrain, item.k, item.x, item.z) : '';
}

function countErrors(lv: number, counts: Counts): string[] {
  const allowed = KK_ALLOWANCE(lv);
  const most: readonly (readonly [what: string, n: number])[] = [
    ['tow', allowed.tow],
    ...KK_TOWER_KINDS.map((kind) => [kind, allowed.per] as const),
    ['wall', allowed.wall],
    ['trap', allowed.trap],
    ['lurk', kkLurkMax(lv)],
    ['store', allowed.store],
    ['barr', allowed.barr],
  ];
  return most.filter(([what, n]) => (counts[what] ?? 0) > n).map(([what]) => `count:${what}`);
}

interface PostCheck {
  readonly items: readonly CourtItem[];
  readonly terrain: Uint8Array;
  readonly cells: Int16Array;
  readonly guards: Set<number>;
  /** Items and cells that already hide somebody. */
  readonly hosts: Set<number>;
  readonly taken: Set<number>;
}

/** Takes the item a post hides in; false when it can't be taken. */
function takeHost({ items, hosts }: PostCheck, b: number | undefined, fits: (kind: string) => boolean): boolean {
  const item = b === undefined ? undefined : items[b];
  if (b === undefined || !item || !fits(item.k) || hosts.has(b)) return false;
  hosts.add(b);
  return true;
}

const isWallTop = (kind: string | undefined): boolean => kind === 'wall' || kind === 'gate';

function postReasons(check: PostCheck, post: CourtPost): string[] {
  const { items, terrain, cells, guards, taken } = check;
  const { u, x, z, hide, b } = post;
  const reasons: string[] = [];
  if (!Number.isInteger(u) || u < 0 || guards.has(u)) reasons.push('u');
  guards.add(u);
  if (hide === 1) return takeHost(check, b, isTower) ? reasons : [...reasons, 'tower'];
  if (hide === 3) return takeHost(check, b, isWallTop) ? reasons : [...reasons, 'top'];
  if (!Number.isInteger(x) || !Number.isInteger(z) || !inCourt(x, z) || inStrip(x, z)) return [...reasons, 'cell'];
  const cell = z * KK_N + x;
  if (cells[cell] !== -1 || terrain[cell] === T_ROCK || taken.has(cell)) reasons.push('cell');
  taken.add(cell);
  const besideWall = () =>
    NEIGHBOURS.some(([dx, dz]) => inCourt(x + dx, z + dz) && isWallTop(items[cells[cell + dz * KK_N + dx] ?? -1]?.k));
  if (hide === 2 && !besideWall()) reasons.push('wall');
  if (hide !== 0 && hide !== 2) reasons.push('hide');
  return reasons;
}

/** Everything that is wrong with a layout, as codes; with a list of towers, only those kinds may stand in it. */
export function kkLayoutErrors(
  layout: CourtLayout,
  terrain: Uint8Array,
  towers: readonly string[] | null = null,
): string[] {
  const { lv, items, posts } = layout;
  if (!Number.isInteger(lv) || lv < 1 || lv > KK_MAX_LV) return ['lv'];
  const counts: Counts = {};
  const errors = itemErrors(layout, terrain, towers, counts);
  if (counts.hq !== 1) errors.push('hq');
  errors.push(...countErrors(lv, counts));
  if (errors.length === 0 && !kkPathOpen(items, terrain)) errors.push('path');
  if (posts.length > KK_ALLOWANCE(lv).guard) errors.push('count:guard');
  const check: PostCheck = {
    items,
    terrain,
    cells: kkCellItems(items),
    guards: new Set(),
    hosts: new Set(),
    taken: new Set(),
  };
  for (const [i, post] of posts.entries()) {
    for (const reason of postReasons(check, post)) errors.push(`post:${i}:${reason}`);
  }
  return errors;
}
