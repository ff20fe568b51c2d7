/*
 * Builds a fence, a lantern post, an arched bridge and a well from beams, boxes and cylinders. The
 * builders return part lists in local coordinates, with x running along the fence and the bridge.
 * Some numbers here are tied to the object table: the bridge shares its deck size through a
 * constant, but the lantern's place is written out in both. The fence and the lantern post vary
 * with the seed, while the bridge and the well are the same each time.
 */
import type { Point3 } from '../kit';
import { boxGeo, coneGeo, cylGeo } from '../shapes/geo';
import type { PartList } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { boxSpan, cylSpan, mirrored, radial, shapePart, times } from '../shapes/parts';
import { PROPS_STONE, PROPS_STONE_DARK, PROPS_STONE_PALE } from './props-ruins';

/** What carpenters built along the forest's paths. */

export const PROPS_WOOD = 0x9a7448;
export const PROPS_WOOD_DARK = 0x6b4d2e;
export const PROPS_IRON = 0x3a3f47;

/** One piece of a fence, 2 m long. */
export function fenceSection(rng: Rng): PartList {
  return [
    [-1, 1].map((x) =>
      shapePart(
        boxGeo(0.15, rng.range(0.95, 1.1), 0.15),
        PROPS_WOOD,
        [x, 0.5, 0],
        [rng.range(-0.06, 0.06), rng.range(0, 1), rng.range(-0.06, 0.06)],
        { to: PROPS_WOOD_DARK, paint: noisePainter(0.12, x) },
      ),
    ),
    [0.42, 0.78].map((y) => {
      // Each end draws its own height, so a rail may slope by up to 0.08 over its length. The ends
      // pass the posts at x = -1 and 1 by 0.02.
      const from: Point3 = [-1.02, y + rng.range(-0.04, 0.04), 0.02];
      const to: Point3 = [1.02, y + rng.range(-0.04, 0.04), 0.02];
      return boxSpan(from, to, 0.1, PROPS_WOOD, { d: 0.06, paint: noisePainter(0.14, 7 * y) });
    }),
    mirrored((x) => shapePart(coneGeo(0.1, 0.12, 4), PROPS_WOOD_DARK, [x, 1.06, 0], [0, 0.78, 0])),
  ];
}

/** A post with an arm; the lantern hangs from it at x = 0.56. */
export function lanternPost(rng: Rng): PartList {
  // Moves the post's top and the roots of arm and brace, but not the lantern: the light in the
  // object table stays at x = 0.56, so the lamp has to as well.
  const lean = rng.range(-0.03, 0.03);
  return [
    shapePart(cylGeo(0.16, 0.2, 0.18, 6), PROPS_STONE_DARK, [0, 0.09, 0], [0, 0, 0], { paint: noisePainter(0.14, 2) }),
    boxSpan([0, 0.1, 0], [lean, 2.65, 0], 0.13, PROPS_WOOD, { to: PROPS_WOOD_DARK, paint: noisePainter(0.1, 1) }),
    boxSpan([lean, 2.5, 0], [0.62, 2.62, 0], 0.09, PROPS_WOOD_DARK),
    boxSpan([lean, 2.05, 0], [0.34, 2.52, 0], 0.06, PROPS_WOOD_DARK),
    cylSpan([0.56, 2.6, 0], [0.56, 2.38, 0], 0.012, PROPS_IRON, { seg: 4 }),
    shapePart(coneGeo(0.19, 0.14, 4), PROPS_IRON, [0.56, 2.36, 0], [0, 0.78, 0]),
    shapePart(boxGeo(0.2, 0.26, 0.2), 0xffd27a, [0.56, 2.16, 0], [0, 0, 0], { glow: 1 }),
    radial(
      4,
      (sin, cos) => shapePart(boxGeo(0.03, 0.28, 0.03), PROPS_IRON, [0.56 + sin * 0.1, 2.16, cos * 0.1]),
      0.785,
    ),
    shapePart(boxGeo(0.24, 0.03, 0.24), PROPS_IRON, [0.56, 2.02, 0]),
  ];
}

/** Length along x, width and height of the arched bridge's deck. */
export const PLANK_BRIDGE_DECK = { L: 7, W: 2.3, H: 0.62 } as const;

export function archedBridge(): PartList {
  // The deck follows a parabola: H in the middle and 0 at both ends, x = -3.5 and 3.5. Planks,
  // beams, rails and posts all take their height from it.
  const { L, W, H } = PLANK_BRIDGE_DECK;
  const end = L / 2;
  const arch = (x: number): number => H * (1 - (x / end) ** 2);
  const planks = times(16, (k) => {
    const x = -end + (L * (k + 0.5)) / 16;
    // The angle of the curve's tangent, which lays each plank along the arch. For k = 0, x is
    // -3.28, the height 0.075 and the slope atan(0.332), about 0.32. Planks are 0.03 shorter than
    // their share, which leaves a gap.
    const slope = Math.atan((-2 * H * x) / end ** 2);
    const plank = boxGeo(L / 16 - 0.03, 0.09, W);
    return shapePart(plank, k % 2 ? 0xa8804f : 0x8f6a40, [x, arch(x) + 0.05, 0], [0, 0, slope], {
      paint: noisePainter(0.12, k),
    });
  });
  const sides = mirrored((side) => {
    // Set by hand for a deck of 2.3, whose edge is at 1.15; it does not follow W.
    const z = 1.07 * side;
    const along = (x: number, up: number): Point3 => [x, arch(x) + up, z];
    return [
      times(8, (k) => {
        // Straight pieces stand in for the curve. Each starts at the very point where the last one
        // ended, so the beam and the rail have no breaks.
        const x0 = -end + (L * k) / 8;
        const x1 = -end + (L * (k + 1)) / 8;
        return [
          boxSpan(along(x0, -0.06), along(x1, -0.06), 0.16, PROPS_WOOD_DARK, { d: 0.14 }),
          boxSpan(along(x0, 0.92), along(x1, 0.92), 0.09, PROPS_WOOD, { paint: noisePainter(0.12, k + 3) }),
        ];
      }),
      times(5, (k) => {
        // Five posts from end to end, 1.75 apart. A post's top is 0.45 + 0.6 = 1.05 above the
        // curve, where its cap begins.
        const x = -end + (L * k) / 4;
        return [
          shapePart(boxGeo(0.16, 1.2, 0.16), PROPS_WOOD, along(x, 0.45), [0, 0, 0], {
            to: PROPS_WOOD_DARK,
            paint: noisePainter(0.1, k),
          }),
          shapePart(coneGeo(0.12, 0.14, 4), PROPS_WOOD_DARK, along(x, 1.12), [0, 0.78, 0]),
        ];
      }),
      [-1.5, 1.5].map((x) => shapePart(boxGeo(0.22, 1.6, 0.22), PROPS_WOOD_DARK, along(x, -0.8))),
    ];
  });
  return [planks, sides];
}

export function stoneWell(): PartList {
  // A stone is pale where i + course divides by three: 0, 3, 6 and 9 below, 2, 5 and 8 above, so
  // no pale stone lies on another.
  const wall = radial(10, (sin, cos, i, angle) =>
    times(2, (course) =>
      shapePart(
        boxGeo(0.52, 0.36, 0.3),
        (i + course) % 3 ? PROPS_STONE : PROPS_STONE_PALE,
        [sin * 0.82, 0.18 + 0.36 * course, cos * 0.82],
        [0, angle + 0.31 * course, 0],
        { to: PROPS_STONE_DARK, paint: noisePainter(0.14, 3 * i + course, { moss: 1.1, mossTop: 0.9 }) },
      ),
    ),
  );
  // The water's radius of 0.72 runs into the wall, whose inner faces are at 0.67, so its edge
  // stays hidden. Each roof half is tilted by 0.6 and rises to about 2.6 at the middle, where the
  // ridge beam covers the seam. Rope and bucket share x = 0.2.
  return [
    wall,
    shapePart(cylGeo(0.72, 0.72, 0.04, 12), 0x1f4a5e, [0, 0.42, 0], [0, 0, 0], { glow: 0.08 }),
    mirrored((side) =>
      shapePart(boxGeo(0.14, 2.1, 0.14), PROPS_WOOD, [0.86 * side, 1.05, 0], [0, 0, 0], { to: PROPS_WOOD_DARK }),
    ),
    cylSpan([-0.95, 1.55, 0], [0.95, 1.55, 0], 0.06, PROPS_WOOD_DARK, { seg: 6 }),
    cylSpan([0.95, 1.55, 0], [1.15, 1.55, 0], 0.03, PROPS_IRON, { seg: 4 }),
    cylSpan([1.15, 1.55, 0], [1.15, 1.3, 0], 0.03, PROPS_IRON, { seg: 4 }),
    mirrored((side) =>
      shapePart(boxGeo(2.3, 0.07, 1), 0x9a4a32, [0, 2.32, 0.4 * side], [0.6 * side, 0, 0], {
        to: 0x7a3626,
        paint: noisePainter(0.1, side),
      }),
    ),
    shapePart(boxGeo(2.34, 0.08, 0.1), 0x6b2e22, [0, 2.6, 0]),
    cylSpan([0.2, 1.5, 0], [0.2, 1, 0], 0.012, 0xcbb894, { seg: 3 }),
    shapePart(cylGeo(0.16, 0.13, 0.24, 8), PROPS_WOOD, [0.2, 0.9, 0], [0, 0, 0.1], { to: PROPS_WOOD_DARK }),
  ];
}
