import { CITY_RADII, PLOT_SLOTS, polarPoint, RING_ROADS, SPOKE_ANGLES } from '../../core/map/layout';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';

/** Spots in the city's gardens: off the roads, and not where houses stand. */

const MAIN_ROAD = 100;
const TRIES = 40;
const HOUSE = 3.4;

function isFree(r: number, angle: number): boolean {
  const onSpoke = SPOKE_ANGLES.some((spoke) => {
    const turn = Math.abs(((((angle - spoke) % 360) + 540) % 360) - 180);
    return (turn * Math.PI * r) / 180 < (spoke === MAIN_ROAD ? 1.6 : 1.4) + 1.1;
  });
  if (onSpoke || RING_ROADS.some((road) => Math.abs(r - road) < 2.3)) return false;
  const [x, z] = polarPoint(r, angle);
  return PLOT_SLOTS.every((slot, i) => {
    const [px, pz] = polarPoint(slot.r, slot.a);
    return i === 0 || Math.abs(px - x) >= HOUSE || Math.abs(pz - z) >= HOUSE;
  });
}

export function gardenSpots(count: number, seed: number): Point[] {
  const random = seededRandom(seed);
  const spots: Point[] = [];
  for (let i = 0; i < TRIES * count && spots.length < count; i++) {
    const r = 9.8 + random() * (CITY_RADII.coreR - 11);
    const angle = 360 * random();
    if (isFree(r, angle)) spots.push(polarPoint(r, angle));
  }
  return spots;
}
