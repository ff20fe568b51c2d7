/*
 * Checks that the zone shapes and the functions that measure them agree, mostly by feeding points
 * made by one function into another, over the real zone tables. Random points come from a fixed
 * seed, so a failure repeats on the next run.
 */
import { expect, test } from 'vitest';
import { seededRandom } from '../rand';
import { REALM_ZONES, ZONES } from '../tables/zones';
import { beltAt, beltRadius, pitDepth, sectorPoint, squareEdge, zoneDepthOf, zoneDist, zoneOutline } from './zonegeo';

const ISLAND = 290;

test('the grounds of the New Realm share out its island without a gap or an overlap', () => {
  const draw = seededRandom(5);
  for (let n = 0; n < 4000; n++) {
    const x = (2 * draw() - 1) * ISLAND;
    const z = (2 * draw() - 1) * ISLAND;
    const owners = REALM_ZONES.filter((zone) => !zone.front && zoneDist(zone, x, z) < 0).map((zone) => zone.id);
    // Inside the first ring, where beltAt is negative, no ground may own the point; farther out
    // exactly one must.
    expect(owners.length, `${x} ${z} belongs to ${owners}`).toBe(beltAt(x, z) < 0 ? 0 : 1);
  }
});

test('home zones keep clear of each other', () => {
  for (const zone of ZONES) {
    for (const [x, z] of zoneOutline(zone)) {
      for (const other of ZONES)
        if (other !== zone) expect(zoneDist(other, x, z), `${zone.id} in ${other.id}`).toBeGreaterThan(1);
    }
  }
});

test('points, depths, distances and outlines agree on every shape', () => {
  for (const zone of [...ZONES, ...REALM_ZONES]) {
    for (const depth of [0.1, 0.5, 0.9]) {
      const [x, z] = sectorPoint(zone, depth, 0);
      expect(zoneDepthOf(zone, x, z)).toBeCloseTo(depth, 6);
      expect(zoneDist(zone, x, z)).toBeLessThan(0);
    }
    // An open end has no outer boundary.
    if (zone.edge) continue;
    for (const [x, z] of zoneOutline(zone, 3)) {
      // The outline was pushed out by 3, so about 3 is expected, with 0.01 to spare for rounding.
      // Holes are dropped because the outline does not trace them.
      const off = zoneDist({ ...zone, holes: [] }, x, z);
      expect(off, `zone ${zone.id}`).toBeGreaterThan(1);
      expect(off, `zone ${zone.id}`).toBeLessThan(3.01);
    }
  }
});

test('rings close, and the pit lies inside its ground', () => {
  expect(beltRadius(2, -Math.PI / 2)).toBe(beltRadius(2, (3 * Math.PI) / 2));
  expect(beltRadius(3, 2 * Math.PI - 1e-9)).toBeCloseTo(beltRadius(3, 0), 4);
  expect(squareEdge(Math.PI / 4)).toBeCloseTo(310 * Math.SQRT2);
  const zone = REALM_ZONES.find((one) => one.pit);
  if (!zone) throw new Error('no pit');
  // The pit runs from 0.35 to 0.75 with slopes 0.1 long, so a depth of 0.4 gives (0.4 - 0.35) /
  // 0.1 = 0.5.
  const depths = [0.3, 0.4, 0.55, 0.7, 0.8].map((depth) => pitDepth(zone, ...sectorPoint(zone, depth, 0)));
  expect(depths.map((depth) => Math.round(depth * 10) / 10)).toEqual([0, 0.5, 1, 0.5, 0]);
});
