/*
 * Turns the zones not marked `front` into rays and line segments once, so the returned test only
 * has to measure distances.
 */
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import type { Zone } from '../../core/tables/zones';
import { FOOTPATH } from './gardenplan';

export type RoadTest = (x: number, z: number) => boolean;

/** Whether a point lies on a road out of the city or close beside one. */
export function roadTest(zones: readonly Zone[]): RoadTest {
  const { wallR } = CITY_RADII;
  const near = zones.filter((zone) => !zone.front);
  const spokes = [...near.filter((zone) => zone.road === undefined).map((zone) => zone.angle), 100, FOOTPATH].map((a) =>
    polarPoint(1, a),
  );
  const bends = near.flatMap((zone) => {
    if (zone.road === undefined) return [];
    const [x, z] = polarPoint(wallR + 1, zone.road);
    const [tx, tz] = polarPoint(zone.near + 4, zone.angle);
    return [{ x, z, dx: tx - x, dz: tz - z, length2: (tx - x) ** 2 + (tz - z) ** 2 }];
  });
  // Without the positive dot product a spoke would also cover the opposite side of the city.
  return (x, z) =>
    spokes.some(([cos, sin]) => x * cos + z * sin > 0 && Math.abs(z * cos - x * sin) < 4) ||
    bends.some((road) => {
      // Clamping makes the road end at its end points: an `along` of 1.2 is measured from the far
      // end.
      const along = ((x - road.x) * road.dx + (z - road.z) * road.dz) / road.length2;
      const t = Math.max(0, Math.min(1, along));
      return (x - road.x - t * road.dx) ** 2 + (z - road.z - t * road.dz) ** 2 < 3.5 ** 2;
    });
}
