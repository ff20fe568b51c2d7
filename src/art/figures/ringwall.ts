import { BATTLEFIELD } from '../../core/map/layout';
import { clamp } from '../../core/math';
import type { BattleRows } from '../../core/types/battlerecord';
import type { Spot } from '../models/kit';

/** The round wall of a city that fighters must not walk through, but for its gate between two towers. */

export interface RingWall {
  readonly cx: number;
  readonly cz: number;
  readonly r: number;
  /** From the middle through the gate. */
  readonly gateX: number;
  readonly gateZ: number;
  /** Half widths of the gate's lane and of the wall. */
  readonly lane: number;
  readonly halfWall: number;
  /** The towers beside the gate: how far along the wall, and how thick. */
  readonly towersAt: number;
  readonly towerRadius: number;
}

/** A hair's breadth off the wall, so that the next step doesn't start inside it. */
const SKIN = 0.001;
const ARCHER_GAP = 0.6;
const LANE_GAP = 0.35;
const BEFORE_GATE = 1.5;
/** Room for the soldiers behind their heroes, and half of a usual row. */
const FOOT = 4.5;
const ROW = 11;

export function gateRing(r: number, degrees: number, cx = 0, cz = 0): RingWall {
  const a = (degrees * Math.PI) / 180;
  return {
    cx,
    cz,
    r,
    gateX: Math.cos(a),
    gateZ: Math.sin(a),
    lane: 3.4,
    halfWall: 0.75,
    towersAt: 4.7,
    towerRadius: 1.3,
  };
}

const off = ({ cx, cz, r }: RingWall, x: number, z: number): number => Math.hypot(x - cx, z - cz) - r;
const sideOf = (ring: RingWall, x: number, z: number): 1 | -1 => (off(ring, x, z) >= 0 ? 1 : -1);
const along = ({ cx, cz, gateX, gateZ }: RingWall, x: number, z: number): number => (x - cx) * gateX + (z - cz) * gateZ;
const across = ({ cx, cz, gateX, gateZ }: RingWall, x: number, z: number): number =>
  (z - cz) * gateX - (x - cx) * gateZ;
const spot = ({ cx, cz, gateX, gateZ }: RingWall, a: number, b: number): Spot => [
  cx + gateX * a - gateZ * b,
  cz + gateZ * a + gateX * b,
];

const inLane = (ring: RingWall, x: number, z: number, radius: number): boolean =>
  along(ring, x, z) > 0 && Math.abs(across(ring, x, z)) < ring.lane - radius;

function wallFace(ring: RingWall, side: 1 | -1, x: number, z: number, radius: number): Spot {
  const { cx, cz, r, halfWall, gateX, gateZ } = ring;
  const d = Math.hypot(x - cx, z - cz);
  const [ux, uz] = d ? [(x - cx) / d, (z - cz) / d] : [gateX, gateZ];
  const at = r + side * (halfWall + radius + SKIN);
  return [cx + ux * at, cz + uz * at];
}

function offTowers(ring: RingWall, x0: number, z0: number, x: number, z: number, radius: number): Spot {
  const { r, towersAt, towerRadius } = ring;
  for (const k of [-1, 1]) {
    const [tx, tz] = spot(ring, Math.cos(towersAt / r) * r, k * Math.sin(towersAt / r) * r);
    const d = Math.hypot(x - tx, z - tz);
    const reach = towerRadius + radius;
    if (d >= reach) continue;
    const [dx, dz] = d ? [x - tx, z - tz] : [x0 - tx, z0 - tz];
    const length = Math.hypot(dx, dz) || 1;
    x = tx + (dx / length) * reach;
    z = tz + (dz / length) * reach;
  }
  return [x, z];
}

/** Where a move really ends. */
export function clampThroughGate(ring: RingWall, x0: number, z0: number, x1: number, z1: number, radius: number): Spot {
  const [x, z] = offTowers(ring, x0, z0, x1, z1, radius);
  const side = sideOf(ring, x0, z0);
  const lane = inLane(ring, x, z, radius);
  const fromLane = inLane(ring, x0, z0, radius);
  if (!lane && Math.abs(off(ring, x, z)) < ring.halfWall + radius) {
    if (!fromLane) return wallFace(ring, side, x, z, radius);
    const half = Math.max(0, ring.lane - radius - SKIN);
    return spot(ring, along(ring, x, z), clamp(across(ring, x, z), -half, half));
  }
  if (!lane && !fromLane && sideOf(ring, x, z) !== side) return wallFace(ring, side, x, z, radius);
  return [x, z];
}

function lanePoints(ring: RingWall, x: number, z: number, radius: number): [first: Spot, second: Spot] {
  const half = Math.max(0, ring.lane - radius - LANE_GAP);
  const lateral = clamp(across(ring, x, z), -half, half);
  const depth = sideOf(ring, x, z) * (ring.halfWall + BEFORE_GATE);
  return [spot(ring, ring.r + depth, lateral), spot(ring, ring.r - depth, lateral)];
}

/** Ready for fights that lead through the gate: where to go next on the way to a target; who shoots stays on his side. */
export function gateRoute(
  ring: RingWall,
  x: number,
  z: number,
  tx: number,
  tz: number,
  radius: number,
  melee: boolean,
): Spot {
  const side = sideOf(ring, x, z);
  if (sideOf(ring, tx, tz) === side) return [tx, tz];
  if (!melee) return wallFace(ring, side, tx, tz, radius + ARCHER_GAP);
  const [first, second] = lanePoints(ring, x, z, radius);
  const through = inLane(ring, x, z, radius) && Math.abs(off(ring, x, z)) < ring.halfWall + 2.1;
  return through || Math.hypot(x - first[0], z - first[1]) < 0.9 ? second : first;
}

/** How long that way is. */
export function gatePathLength(ring: RingWall, x: number, z: number, tx: number, tz: number, radius: number): number {
  if (sideOf(ring, tx, tz) === sideOf(ring, x, z)) return Math.hypot(tx - x, tz - z);
  const [[ax, az], [bx, bz]] = lanePoints(ring, x, z, radius);
  return Math.hypot(ax - x, az - z) + Math.hypot(bx - ax, bz - az) + Math.hypot(tx - bx, tz - bz);
}

/** Raiders and defenders of a city stand before its gate, in rows along the wall. */
export function wallRows(ring: RingWall): BattleRows {
  const { cx, cz, r, gateX, gateZ, halfWall } = ring;
  const foot = r + FOOT;
  const gate = Math.atan2(gateZ, gateX);
  const middle = along(ring, ...BATTLEFIELD.centre);
  return {
    held: true,
    half: ROW,
    at(out, aside) {
      const a = gate - aside / foot;
      return [cx + (foot + out) * Math.cos(a), cz + (foot + out) * Math.sin(a)];
    },
    // Raiders come out of the woods beyond the field.
    free: (x, z, radius) =>
      off(ring, x, z) > halfWall + radius &&
      Math.hypot(Math.min(0, along(ring, x, z) - middle), across(ring, x, z)) < BATTLEFIELD.room - radius,
  };
}
