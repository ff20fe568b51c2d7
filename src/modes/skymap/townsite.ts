import { drawnSky, type SkyIsle } from '../../core/map/isles';
import { segDist } from '../../core/math';
import { mulberry32 } from '../../core/rand';
import { liftBox, polarOf, polyBox, ringPoint, SpatialHash } from './townshape';
import type { BoxKind, KeepTown, TownBox, TownCrystal, TownItem, TownSlab, TownTower } from './towntypes';

/** A town while it is being planned, and the steps that add to it. */

interface Segment {
  readonly ax: number;
  readonly ay: number;
  readonly bx: number;
  readonly by: number;
  readonly w: number;
}
interface Taken {
  readonly x: number;
  readonly y: number;
  readonly r: number;
}
type Band = readonly [f0: number, f1: number];

export interface TownSite {
  readonly P: KeepTown;
  readonly roads: SpatialHash<Segment>;
  readonly occ: SpatialHash<Taken>;
  /** Ring walls, and how far others stay away from them. */
  readonly rings: { readonly f: number; readonly m: number }[];
  /** Where houses, fields and trees may stand. */
  readonly town: Band;
  /** All draws of a town, in one order. */
  readonly rnd: () => number;
}

const TOWN_CELL = 14;

export function emptySite(k: 0 | 1): TownSite {
  const K = drawnSky().keeps[k] as SkyIsle;
  const centre = { x: K.x, y: K.y, z: 0 };
  return {
    P: {
      k,
      K,
      items: [],
      ground: [],
      bb: [0, 0, 0, 0],
      stone: centre,
      hallTop: 0,
      flag: centre,
      banners: [],
      braziers: [],
      gates: [],
      docks: [],
      pylons: [],
    },
    roads: new SpatialHash(TOWN_CELL),
    occ: new SpatialHash(TOWN_CELL),
    rings: [],
    town: k ? [0.47, 0.88] : [0.5, 0.88],
    rnd: mulberry32(4040 + 77 * k),
  };
}

// The ground

export function addRoad({ P, roads }: TownSite, pts: readonly number[], w: number, closed = false): void {
  P.ground.push({ g: 'road', pts, w, closed, bb: polyBox(pts, 0, 0, w) });
  const n = pts.length / 2;
  for (let i = 0; i < (closed ? n : n - 1); i++) {
    const j = (i + 1) % n;
    const [ax, ay, bx, by] = [pts[2 * i], pts[2 * i + 1], pts[2 * j], pts[2 * j + 1]] as [
      number,
      number,
      number,
      number,
    ];
    const road = { ax, ay, bx, by, w };
    roads.add(Math.min(ax, bx) - w, Math.min(ay, by) - w, Math.max(ax, bx) + w, Math.max(ay, by) + w, road);
  }
}

export function occupy({ occ }: TownSite, x: number, y: number, r: number, reach = r): void {
  occ.add(x - reach, y - reach, x + reach, y + reach, { x, y, r });
}

/** The line toward a gate or away from it. */
export function radial(isle: SkyIsle, a: number, f0: number, f1: number): number[] {
  const n = Math.max(2, Math.ceil(Math.abs(f1 - f0) / 0.02));
  return Array.from({ length: n + 1 }, (_, i) => ringPoint(isle, f0 + ((f1 - f0) * i) / n, a)).flat();
}

export const nearRoad = ({ roads }: TownSite, x: number, y: number, room: number): boolean =>
  roads.at(x, y).some(({ ax, ay, bx, by, w }) => segDist(x, y, ax, ay, bx, by) < w / 2 + room);

/** Whether something of that radius fits: on its band, off the walls, the roads and what stands there already. */
export function isFree(site: TownSite, x: number, y: number, r: number, roadPad = 0.7, closeness = 0.92): boolean {
  const { P, occ, rings, town } = site;
  const { f, s } = polarOf(P.K, x, y);
  if (f < town[0] || f > town[1]) return false;
  if (rings.some((ring) => Math.abs(f - ring.f) * s < r + ring.m)) return false;
  if (nearRoad(site, x, y, 0.85 * r + roadPad)) return false;
  return !occ.at(x, y).some((other) => Math.hypot(x - other.x, y - other.y) < (other.r + r) * closeness);
}

// What stands on it

export type TowerShape = Pick<TownTower, 'r' | 'h' | 'roof' | 'rh'>;

/** `ban` puts a pennant on its tip. */
export function makeTower(
  { P }: TownSite,
  [x, y]: readonly [number, number],
  z: number,
  shape: TowerShape,
  ban = false,
): TownTower {
  const { r, h, rh } = shape;
  const top = z + h + rh;
  if (ban) P.banners.push({ x, y, z: top });
  const bb = liftBox(x - 1.2 * r, y - 1.2 * r, x + 1.2 * r, y + r, top, top);
  return { t: 'tower', key: y, bb, x, y, z, ...shape, ban };
}

/** Without more it stands on the ground and has a flat top. */
type BoxShape = Pick<TownBox, 'w' | 'd' | 'h'> & Partial<Pick<TownBox, 'z' | 'rh' | 'roof'>>;

/** Its length `w` lies along the axis. */
export function makeBox(
  kind: BoxKind,
  [x, y]: readonly [number, number],
  [ca, sa]: readonly [number, number],
  { w, d, h, z = 0, rh = 0, roof = 0 }: BoxShape,
): TownBox {
  const ex = (Math.abs(ca) * w + Math.abs(sa) * d) / 2 + 0.5;
  const ey = (Math.abs(sa) * w + Math.abs(ca) * d) / 2 + 0.5;
  const top = z + h + rh;
  const bb = liftBox(x - ex, y - ey, x + ex, y + ey, top, top, Math.max(0, -z));
  return { t: 'box', key: y, bb, x, y, w, d, ca, sa, z, h, rh, roof, kind };
}

export function makeSlab(pts: readonly number[], z: number, h: number, top: 'pave' | 'hall', key: number): TownSlab {
  return { t: 'slab', key, bb: polyBox(pts, z + h + 2, z + h, 1), pts, z, h, top, cren: true, kids: [] };
}

export function makeCrystal(
  [x, y]: readonly [number, number],
  z: number,
  shape: Pick<TownCrystal, 'r' | 'h' | 'c' | 'glow'>,
): TownCrystal {
  const { r, h } = shape;
  const bb = liftBox(x - r, y - r, x + r, y + r, z + h, z + h);
  return { t: 'crys', key: y, bb, x, y, z, ...shape };
}

interface Stairs {
  readonly length: number;
  readonly width: number;
  /** Height of their foot, and how far they climb. */
  readonly z: number;
  readonly h: number;
}

/** Steps from a point up to a terrace. */
export function addStairs(
  into: TownItem[],
  [x, y]: readonly [number, number],
  way: readonly [number, number],
  { length, width, z, h }: Stairs,
): void {
  const steps = Math.max(3, Math.round(h));
  for (let i = 0; i < steps; i++) {
    const at = (length * (i + 0.5)) / steps;
    const place = [x + way[0] * at, y + way[1] * at] as const;
    into.push(makeBox('step', place, way, { w: length / steps + 0.05, d: width, z, h: (h * (i + 1)) / steps }));
  }
}
