/*
 * Assembles camp, nook and arena props from boxes, cones, drums and spheres, merged by joinParts
 * into single geometries. The helpers take sizes first, then a colour, then the middle of the
 * shape, so a part that stands on the ground has half its height as y. Most builders return bare
 * geometry that the caller wraps with a radius and a height; nookTorch returns a finished record,
 * because its flames are a second geometry. Just campProp draws random numbers; the others give
 * the same shape for the same arguments.
 */
import type { BufferGeometry } from 'three';
import { boxAt, coneAt, drumAt } from '../../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../../art/models/detail';
import { hexScale, joinParts } from '../../../../art/models/kit';
import { type PropRecord, propRecord, type Random, sphereAt } from './parts';

/** What people set up: tents and wares of the camp, signs and torches at the nooks, statues at the arenas. */

const { STONE, MARBLE, CLOTH, PLANK, LOG } = DETAIL_MAT;

/**
 * The cone is 2.3 tall and the pole 2.7, both from the ground, so the pole shows 0.4 above the
 * tip. The dark slab is the entrance, turned a quarter so that its thin side faces along x.
 */
export const campTent = (color: number): BufferGeometry =>
  joinParts([
    coneAt(1.7, 2.3, 6, color, 0, 1.15, 0, { m: CLOTH }),
    drumAt(0.05, 0.05, 2.7, 4, 0x5a3a20, 0, 1.35, 0),
    boxAt(0.6, 1.1, 0.05, 0x2a1a10, 1.2, 0.5, 0, { ry: Math.PI / 2 }),
  ]);

/** Crates, a barrel and a sack: no two heaps are stacked alike. */
export function campProp(rng: Random): BufferGeometry {
  // One turn is shared by the lower crate and its lid, or the lid's corners would stick out askew.
  // The upper crate adds 0.5 to 1.5 radians of its own.
  const turn = 0.6 * rng();
  // Heights are matched by hand: the lid ends at 0.68 + 0.045 = 0.725, just where the upper crate
  // begins at 0.95 - 0.225. Change one and the other has to follow. The barrel's hoops are 0.04
  // wider in radius than its staves, so they stand out.
  const parts = [
    boxAt(0.8, 0.7, 0.8, 0x8a6238, -0.4, 0.35, -0.35, { ry: turn, m: PLANK }),
    boxAt(0.86, 0.09, 0.86, 0x5e4024, -0.4, 0.68, -0.35, { ry: turn }),
    boxAt(0.55, 0.45, 0.55, 0x9a7244, -0.35, 0.95, -0.4, { ry: turn + 0.5 + rng(), m: PLANK }),
    drumAt(0.3, 0.3, 0.78, 9, 0x7a5230, 0.55, 0.39, -0.25, { m: PLANK }),
    drumAt(0.34, 0.34, 0.07, 9, 0x4a4a50, 0.55, 0.2, -0.25),
    drumAt(0.34, 0.34, 0.07, 9, 0x4a4a50, 0.55, 0.58, -0.25),
    sphereAt(0.34, 8, 6, 0xc8a878, 0.1, 0.26, 0.55, { sy: 0.85, sx: 1, sz: 1, m: CLOTH }),
    coneAt(0.13, 0.2, 6, 0xb09060, 0.1, 0.6, 0.55),
  ];
  // A second, slumped sack in six heaps of ten. Its shape takes no draws, so a heap uses three
  // numbers from the generator either way.
  if (rng() < 0.6)
    parts.push(sphereAt(0.28, 8, 6, 0xb89668, 0.65, 0.2, 0.6, { rz: 0.5, sx: 1.2, sy: 0.7, sz: 1, m: CLOTH }));
  return joinParts(parts);
}

/** A long flag on a pole, with a tail cut like a swallow's. */
export function campBanner(color: number): BufferGeometry {
  const dark = hexScale(color, 0.6);
  // The cloth ends near 2.03 and the two tails reach up to about 2.1, so they overlap and no gap
  // opens. Between the tails a notch of about 0.16 stays free. The diamond is a square turned by
  // 45 degrees, thicker than the cloth so that it shows on both faces.
  return joinParts([
    drumAt(0.05, 0.07, 4.2, 6, 0x5a3a20, 0, 2.1, 0, { m: LOG }),
    coneAt(0.09, 0.3, 4, 0xd8b050, 0, 4.3, 0),
    drumAt(0.035, 0.035, 1.05, 5, 0x4a3018, 0.06, 3.95, 0, { rx: Math.PI / 2 }),
    boxAt(0.05, 1.9, 0.86, color, 0.1, 2.98, 0, { rz: 0.05, m: CLOTH }),
    boxAt(0.06, 0.12, 0.88, 0xd8b050, 0.06, 3.82, 0),
    boxAt(0.05, 0.5, 0.34, color, 0.16, 1.85, 0.25, { rz: 0.08, rx: -0.1, m: CLOTH }),
    boxAt(0.05, 0.5, 0.34, color, 0.16, 1.85, -0.25, { rz: 0.08, rx: 0.1, m: CLOTH }),
    boxAt(0.07, 0.42, 0.42, dark, 0.1, 3.1, 0, { rx: Math.PI / 4, rz: 0.05 }),
    drumAt(0.24, 0.34, 0.22, 7, 0x8a8478, 0, 0.1, 0, { m: STONE }),
  ]);
}

/**
 * The flames are passed apart from the body and must not be merged into it. Their foot at 2.8 sits
 * just inside the bowl, which ends at 2.825, and their tip at 3.15 + 0.35 gives the record its
 * height of 3.5.
 */
export const nookTorch = (): PropRecord =>
  propRecord(
    joinParts([
      drumAt(0.09, 0.12, 2.6, 5, 0x4a3420, 0, 1.3, 0),
      boxAt(0.5, 0.08, 0.08, 0x3a2a1a, 0, 2.45, 0),
      drumAt(0.18, 0.12, 0.35, 6, 0x2a2220, 0, 2.65, 0),
      drumAt(0.55, 0.6, 0.24, 6, 0x8a8478, 0.55, 0.12, 0.2),
      drumAt(0.42, 0.5, 0.22, 6, 0x9a948a, 0.55, 0.35, 0.2, { ry: 0.5 }),
      drumAt(0.3, 0.38, 0.2, 6, 0x7a746a, 0.55, 0.56, 0.2, { ry: 1 }),
      drumAt(0.16, 0.24, 0.2, 5, 0x8a8478, 0.55, 0.75, 0.2),
    ]),
    0.9,
    3.5,
    joinParts([coneAt(0.24, 0.7, 5, 0xff9a30, 0, 3.15, 0), coneAt(0.13, 0.42, 5, 0xffe080, 0, 3.05, 0)]),
  );

/** A board that points into a nook, with a chest burnt into it. */
export const nookSign = (): BufferGeometry =>
  joinParts([
    drumAt(0.07, 0.09, 1.9, 5, 0x5a4028, 0, 0.95, 0, { m: LOG }),
    boxAt(1, 0.42, 0.08, 0xa67c48, 0.12, 1.5, 0.06, { m: PLANK }),
    boxAt(0.3, 0.3, 0.078, 0xa67c48, 0.62, 1.5, 0.06, { rz: Math.PI / 4, m: PLANK }),
    boxAt(0.34, 0.18, 0.03, 0x4a2e16, 0.1, 1.47, 0.11),
    boxAt(0.3, 0.07, 0.03, 0x4a2e16, 0.1, 1.61, 0.11),
    boxAt(0.06, 0.08, 0.04, 0xe8c050, 0.1, 1.53, 0.115),
    drumAt(0.2, 0.3, 0.18, 6, 0x7a746a, 0, 0.08, 0, { m: STONE }),
  ]);

/** A kneeling knight who guards the way into an arena, sword before him. */
export const knightStatue = (body: number, base: number): BufferGeometry =>
  joinParts([
    boxAt(3.4, 1, 3.2, base, 0, 0.5, 0, { m: STONE }),
    drumAt(1.3, 1.7, 1.8, 7, body, 0, 1.9, 0, { m: MARBLE }),
    boxAt(1.6, 1, 1, body, 0.7, 1.7, 0.75, { m: MARBLE }),
    boxAt(0.9, 1.5, 0.9, body, 1.4, 1.25, 0.75, { m: MARBLE }),
    boxAt(1.5, 3, 2.5, body, 0, 3.9, 0, { rz: -0.08, m: MARBLE }),
    sphereAt(0.85, 8, 6, body, 0, 4.9, 1.55, { m: MARBLE }),
    sphereAt(0.85, 8, 6, body, 0, 4.9, -1.55, { m: MARBLE }),
    sphereAt(0.78, 8, 6, body, 0.15, 5.9, 0),
    coneAt(0.85, 1.3, 7, base, 0.1, 6.8, 0),
    boxAt(0.6, 2.4, 0.6, body, 0.9, 4.1, 0.75, { rz: -0.55 }),
    boxAt(0.6, 2.4, 0.6, body, 0.9, 4.1, -0.75, { rz: -0.55 }),
    boxAt(0.28, 4.6, 0.75, 0x8a9298, 2, 2.6, 0, { m: MARBLE }),
    boxAt(0.34, 0.34, 2.2, base, 2, 5, 0),
    sphereAt(0.32, 6, 4, base, 2, 5.55, 0),
  ]);
