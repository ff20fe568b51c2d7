/*
 * Checks walls, fences, castle and river by random walks, random moves and whole routes. The
 * obstacles are module state that `useLandOf` selects, so each test chooses its land before asking
 * anything. Results in `moveEnd` are shared too and must be read before the next question.
 */
import { expect, test } from 'vitest';
import { GATE_ANGLES, GATE_GAP, polarPoint } from '../../core/map/layout';
import { sectorPoint } from '../../core/map/zonegeo';
import { seededRandom } from '../../core/rand';
import { newCity } from '../../core/state/newcity';
import { ZONES } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import { pointInPolygon } from './edges';
import {
  clampMove,
  detourPath,
  gridClear,
  inBorderBand,
  insideWalls,
  type MoveMode,
  moveEnd,
  pushOutOfBorder,
  segmentBlocked,
  useLandOf,
  wallRingCrossing,
  zoneBorderWalls,
} from './obstacles';

const home = newCity(7);
const realm = newCity(7, 1);
const walls = zoneBorderWalls(ZONES);

/** A river from north to south, 90 m east of the centre, with one bridge. */
const BRIDGE = { x: 90, z: 60, ang: 0, bridge: true, r: 1.5 };
const RIVER = {
  river: Array.from({ length: 81 }, (_, i): Point => [90 + 6 * Math.sin(i / 5), 5 * i - 200]),
  passes: [BRIDGE],
};
// Point 52 lies at z 60, as 5 × 52 - 200, but at x of about 85; moving it to 90 makes the river
// run through the bridge.
RIVER.river[52] = [BRIDGE.x, BRIDGE.z];

function gateNear(x: number, z: number): boolean {
  const a = (Math.atan2(z, x) * 180) / Math.PI;
  // The sum wraps the difference, so -179 and a gate at 180 are 1 degree apart. One more degree is
  // allowed because the step's end is tested, not the crossing itself.
  return GATE_ANGLES.some((gate) => Math.abs(((a - gate + 540) % 360) - 180) <= GATE_GAP + 1);
}

/** Walks as routes do: straight on, and around whatever blocks the next leg. */
function walk(from: Point, to: Point, mode: MoveMode): Point {
  const path: Point[] = [to];
  let at = from;
  for (let n = 0; n < 400 && path.length > 0; n++) {
    const next = path[0] as Point;
    if (segmentBlocked(at[0], at[1], next[0], next[1], mode)) {
      const detour = detourPath(at[0], at[1], next[0], next[1], mode);
      // No way around ends the walk where it got stuck, so the caller's comparison with the goal
      // fails.
      if (detour.length === 0) return at;
      // Pairs are put in front from last to first, which leaves the detour in walking order before
      // the old goal.
      for (let i = detour.length - 2; i >= 0; i -= 2) path.unshift([detour[i] as number, detour[i + 1] as number]);
      continue;
    }
    at = next;
    path.shift();
  }
  return at;
}

test('whoever runs about at random passes the wall and the fences only at their doors', () => {
  useLandOf(home, null);
  const draw = seededRandom(11);
  for (let walker = 0; walker < 40; walker++) {
    let [x, z] = polarPoint(20 + draw() * 230, draw() * 360);
    let heading = draw() * 7;
    for (let n = 0; n < 1500; n++) {
      heading += (draw() - 0.5) * 0.5;
      let nx = x + Math.cos(heading) * 0.6;
      let nz = z + Math.sin(heading) * 0.6;
      if (clampMove(x, z, nx, nz)) {
        nx = moveEnd.x;
        nz = moveEnd.z;
        // Turning after a stop keeps the walker from pressing against the same wall for the rest
        // of its run.
        heading += 1;
      }
      if (insideWalls(x, z) !== insideWalls(nx, nz)) expect(gateNear(nx, nz), `wall at ${nx} ${nz}`).toBe(true);
      for (const wall of walls) {
        if (pointInPolygon(x, z, wall.poly) === pointInPolygon(nx, nz, wall.poly)) continue;
        // A step is 0.6 m long, so its end can lie that far beyond the door's radius.
        expect(Math.hypot(nx - wall.door[0], nz - wall.door[1]), `fence ${wall.zone}`).toBeLessThan(wall.doorR + 0.7);
      }
      // Just under the castle's edge of 4.4 m, to allow for rounding.
      expect(Math.hypot(nx, nz)).toBeGreaterThan(4.39);
      x = nx;
      z = nz;
    }
  }
});

test('the grid never calls a blocked move clear', () => {
  for (const [city, terrain] of [
    [home, null],
    [realm, RIVER],
  ] as const) {
    useLandOf(city, terrain);
    const draw = seededRandom(3);
    let clear = 0;
    for (let n = 0; n < 12000; n++) {
      const [x, z] = polarPoint(30 + draw() * 260, draw() * 360);
      const [dx, dz] = polarPoint(draw() * 12, draw() * 360);
      // The grid may call a free move unclear, which only costs time; a wrong "clear" would let
      // someone through a wall.
      if (!gridClear(x, z, x + dx, z + dz)) continue;
      clear++;
      // These two test edge by edge.
      expect(wallRingCrossing(x, z, x + dx, z + dz)).toBeNull();
      expect(detourPath(x, z, x + dx, z + dz, 'walk')).toEqual([]);
    }
    // More than half of the moves must be answered, or a grid that never says "clear" would pass.
    expect(clear).toBeGreaterThan(6000);
  }
});

test('detours lead from the city into every home zone, from zone to zone and back', () => {
  useLandOf(home, null);
  const grounds = ZONES.filter((zone) => !zone.front).map((zone) => sectorPoint(zone, 0.4, 0.3));
  const places: Point[] = [[20, 10], [-30, -12], ...grounds];
  for (const from of places) for (const to of places) expect(walk(from, to, 'hero'), `${from} to ${to}`).toEqual(to);
});

test('a river is crossed at its bridge, and only walkers mind it', () => {
  useLandOf(realm, RIVER);
  expect(segmentBlocked(80, 0, 110, 0, 'walk')).toBe(true);
  expect(segmentBlocked(80, 0, 110, 0, 'fly')).toBe(false);
  expect(segmentBlocked(80, BRIDGE.z, 110, BRIDGE.z, 'walk')).toBe(false);
  const way = detourPath(75, 0, 115, 0, 'walk');
  // The way points lie before, on and behind the bridge, so the walker crosses it straight.
  expect(way).toEqual([85, 60, 90, 60, 95, 60]);
  expect(walk([75, 0], [115, 0], 'walk')).toEqual([115, 0]);
  expect(walk([115, 0], [20, 20], 'hero')).toEqual([20, 20]);
  // The river would otherwise stay in force for later tests.
  useLandOf(home, null);
  expect(segmentBlocked(80, 0, 95, 0, 'walk')).toBe(false);
});

test('a point on a border moves to the side that it lies on', () => {
  useLandOf(home, null);
  for (const wall of walls) {
    const [a, b] = [wall.poly[10], wall.poly[11]] as [Point, Point];
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
    // The normal has length 1, so the offsets below are metres from the fence; all lie within the
    // 4 m band.
    const normal = [-(b[1] - a[1]) / length, (b[0] - a[0]) / length] as const;
    for (const off of [-3, -0.5, 0.5, 3]) {
      const x = (a[0] + b[0]) / 2 + normal[0] * off;
      const z = (a[1] + b[1]) / 2 + normal[1] * off;
      expect(pushOutOfBorder(home, x, z)).toBe(true);
      expect(pointInPolygon(moveEnd.x, moveEnd.z, wall.poly)).toBe(pointInPolygon(x, z, wall.poly));
      // Four metres farther out, offsets of 0.5 and 3 become 4.5 and 7, both past the band.
      expect(inBorderBand(home, x + normal[0] * 4 * Math.sign(off), z + normal[1] * 4 * Math.sign(off))).toBe(false);
    }
  }
});
