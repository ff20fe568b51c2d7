import { GLADES } from '../../core/map/layout';
import { dist2, fastCos, fastSin, TAU } from '../../core/math';
import { rand } from '../../core/rand';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';

/** Where the Crystal Turtle can wander: in glades, where everybody sees it. */

const SPOT_TRIES = 24;

/** Metres from the trees around a glade to its middle: they would hide it. */
const FROM_TREES = 8;

/** A place in a glade within `r` of a point, or in any of them; undefined when luck fails. */
export function turtleWanderSpot(city: City, x?: number, z?: number, r = 0): Point | undefined {
  const { centres, room } = GLADES;
  for (let n = 0; n < SPOT_TRIES; n++) {
    const [cx, cz] = centres[Math.floor(centres.length * rand(city))] ?? centres[0];
    const angle = TAU * rand(city);
    const away = (room - FROM_TREES) * Math.sqrt(rand(city));
    const px = cx + away * fastCos(angle);
    const pz = cz + away * fastSin(angle);
    if (x === undefined || z === undefined || dist2(x, z, px, pz) < r * r) return [px, pz];
  }
  return undefined;
}
