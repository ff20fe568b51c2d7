/*
 * Plants hedges and beds around two trees on a real plan, then checks sample points against the
 * ring roads, the garden roads, the bazaar and the trees. The minimum counts come first, since an
 * empty plan would pass the point checks without testing anything.
 */
import { expect, test } from 'vitest';
import { BAZAAR_SECTOR, polarPoint, RING_ROADS } from '../../core/map/layout';
import { flowerBeds, hedgeRows } from './gardenbeds';
import { GARDEN_ROADS, GardenPlan } from './gardenplan';

test('hedges and flower beds leave roads, the bazaar and trees free', () => {
  const trees = [polarPoint(20, 40), polarPoint(24, 170)];
  const plan = new GardenPlan(trees);
  hedgeRows(plan);
  flowerBeds(plan, []);
  expect(plan.hedges.length).toBeGreaterThan(30);
  expect(plan.tarhs.length).toBeGreaterThan(20);
  // Takes both ends and the middle of each hedge, and five places along both edges of each bed.
  const spots = [
    ...plan.hedges.flatMap(({ x, z, ry, len }) =>
      [-0.5, 0, 0.5].map((k) => [x + k * len * Math.cos(ry), z - k * len * Math.sin(ry)] as const),
    ),
    ...plan.tarhs.flatMap(({ R, a0, a1, w }) =>
      [0, 0.25, 0.5, 0.75, 1].flatMap((k) =>
        [-0.5, 0.5].map((side) => {
          const angle = a0 + k * (a1 - a0);
          return [(R + side * w) * Math.cos(angle), (R + side * w) * Math.sin(angle)] as const;
        }),
      ),
    ),
  ];
  for (const [x, z] of spots) {
    const d = Math.hypot(x, z);
    // Brought into 0 to 360, as atan2 gives negative angles for half the circle.
    const angle = ((Math.atan2(z, x) * 180) / Math.PI + 360) % 360;
    const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
    expect(RING_ROADS.some((road) => Math.abs(road - d) < 1.3)).toBe(false);
    // The first product keeps to the road's own side of the centre, the second is the distance
    // from its middle line.
    expect(
      GARDEN_ROADS.some((road) => x * road.cos + z * road.sin > 0 && Math.abs(z * road.cos - x * road.sin) < road.half),
    ).toBe(false);
    expect(d > r0 && d < r1 && angle > a0 && angle < a1).toBe(false);
    expect(trees.some(([tx, tz]) => Math.hypot(tx - x, tz - z) < 1.2)).toBe(false);
  }
  const length = plan.tarhs.reduce((sum, { R, a0, a1 }) => sum + R * (a1 - a0), 0);
  expect(length).toBeLessThanOrEqual(120);
});
