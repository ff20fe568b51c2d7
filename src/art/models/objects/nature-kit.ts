/*
 * Holds bark and stone colours for the tree and rock builders, and builds a cluster of small
 * mushrooms around a point. Each mushroom is a stem, a cap, a pale disc under the cap and, without
 * glow, three white spots.
 */
import type { Point3 } from '../kit';
import { ballGeo, cylGeo, domeGeo } from '../shapes/geo';
import type { PartList } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { shapePart, times } from '../shapes/parts';

/** Colours of bark and stone, and the mushrooms that grow on more than the ground. */

export const NATURE_BARK = 0x6b4a32;
export const NATURE_BARK_DARK = 0x493222;
export const NATURE_ROCK_DARK = 0x5c625f;
export const NATURE_ROCK_LIGHT = 0xa3a89f;

export interface MushroomColors {
  readonly cap: number;
  readonly gill: number;
  /** Glowing caps have no spots. */
  readonly glow?: number;
}

export function mushroomCluster(rng: Rng, at: Point3, size: number, colors: MushroomColors): PartList {
  const { cap, gill, glow = 0 } = colors;
  return times(2 + rng.int(2), (k): PartList => {
    const angle = rng.range(0, 6.28);
    // The first mushroom stands on the point itself at full size; the others move out and shrink.
    // With size 0.7 they are 0.35 to 0.56 large.
    const out = k ? rng.range(0.12, 0.26) * size : 0;
    const s = k ? size * rng.range(0.5, 0.8) : size;
    const x = at[0] + Math.cos(angle) * out;
    const z = at[2] + Math.sin(angle) * out;
    const top = at[1] + 0.2 * s;
    return [
      shapePart(cylGeo(0.035 * s, 0.05 * s, 0.2 * s, 6), 0xf2ead8, [x, at[1] + 0.1 * s, z]),
      shapePart(domeGeo(0.14 * s, 7, 2), cap, [x, top - 0.01, z], [rng.range(-0.15, 0.15), 0, rng.range(-0.15, 0.15)], {
        to: gill,
        scale: [1, 0.75, 1],
        glow,
      }),
      shapePart(cylGeo(0.13 * s, 0.14 * s, 0.012, 7), 0xe6dcc6, [x, top - 0.012, z]),
      !glow &&
        times(3, (j) => {
          // Steps of 2.1 radians, about a third of a turn, spread the three spots around the cap.
          const turn = 2.1 * j + angle;
          const spot: Point3 = [x + Math.cos(turn) * 0.075 * s, top + 0.06 * s, z + Math.sin(turn) * 0.075 * s];
          return shapePart(ballGeo(0.022 * s, 0), 0xffffff, spot);
        }),
    ];
  });
}
