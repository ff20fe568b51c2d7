import type { Point3 } from '../../src/art/models/kit';
import { ballGeo, boxGeo, coneGeo, cylGeo, domeGeo, extrudeGeo, torusArcGeo } from '../../src/art/models/shapes/geo';
import type { PartList } from '../../src/art/models/shapes/merge';
import { coneSpan, cylSpan, leafSpan, mirrored, shapePart, times } from '../../src/art/models/shapes/parts';
import { arm, blob, both, eyes, left, leg, mirror, part } from './bodykit';
import type { Joint } from './make';

/** Creatures that a hero looks up to. */

/**
 * Bodies by the name of their file. They look along +z and stand on y = 0; a body is about 1.8 high, a unit is the
 * monster's radius. +x is its left. Colours brighter than #b0b0b0 shine on a boss, so coats stay darker than that.
 */

/** All back and arms. The crystals came with the cave and won't leave. */
export function caveTroll(): Joint[] {
  const [SKIN, SHADE, GLOW] = [0x5a8088, 0x24404a, 0x6af0ff];
  const spike = (x: number, y: number, z: number, h: number): PartList =>
    coneSpan([x, y, z], [x * 1.7, y + h, z - h * 0.7], h * 0.28, GLOW, { to: 0x2a6a90, seg: 5 });
  return [
    {
      name: 'body',
      at: [0, 0.62, -0.1],
      parts: [
        blob(0.6, SKIN, [0, 1.16, -0.18], [1.15, 0.95, 0.95], SHADE),
        blob(0.4, SKIN, [0, 0.78, -0.08], [1.05, 0.9, 0.9], SHADE),
        spike(0, 1.62, -0.3, 0.6),
        spike(0.3, 1.5, -0.36, 0.46),
        spike(-0.28, 1.52, -0.34, 0.5),
        spike(0.12, 1.3, -0.66, 0.4),
        spike(-0.2, 1.2, -0.68, 0.34),
      ],
    },
    part(
      'head',
      [0, 1.14, 0.36],
      [
        blob(0.27, SKIN, [0, 1.14, 0.54], [1, 0.85, 1], SHADE),
        coneSpan([0, 1.16, 0.7], [0, 0.86, 1], 0.13, 0x7a9aa0, { seg: 6 }),
        mirrored((s) => leafSpan([0.22 * s, 1.2, 0.46], [0.6 * s, 1.36, 0.3], 0.2, SKIN, { to: SHADE, d: 0.06 })),
        eyes(0.14, 1.24, 0.74, 0.05),
      ],
    ),
    part(
      'jaw',
      [0, 1.02, 0.52],
      [
        shapePart(boxGeo(0.44, 0.13, 0.32), SHADE, [0, 0.94, 0.64]),
        mirrored((s) => shapePart(coneGeo(0.05, 0.2, 4), 0xd8d0b0, [0.16 * s, 1.08, 0.76])),
      ],
      'head',
    ),
    ...both((s) =>
      part(`arm_${left(s)}`, mirror([0.62, 1.22, -0.02], s), [
        arm(
          s,
          [
            [0.62, 1.22, -0.02],
            [0.96, 0.7, 0.1],
            [0.82, 0.2, 0.44],
          ],
          0.18,
          SKIN,
          SHADE,
          1.45,
        ),
      ]),
    ),
    ...both((s) => part(`leg_${left(s)}`, mirror([0.28, 0.5, -0.12], s), leg(s, 0.28, 0.54, 0.17, SKIN, SHADE, 1.4))),
  ];
}

/** A house corner that has had enough. Its club was somebody's column. */
export function stoneOgre(): Joint[] {
  const [STONE, DARK, GLOW] = [0xa8a8b0, 0x4c4c58, 0xff8a30];
  const block = (w: number, h: number, d: number, at: Point3, rot: Point3 = [0, 0, 0], color = STONE): PartList =>
    shapePart(boxGeo(w, h, d), color, at, rot, { to: DARK });
  return [
    {
      name: 'body',
      at: [0, 0.5, 0],
      parts: [
        block(1.2, 0.62, 0.74, [0, 1.24, 0], [0, 0, 0.05]),
        block(0.86, 0.5, 0.6, [0, 0.72, 0.02], [0, 0.1, -0.04]),
        block(0.4, 0.34, 0.44, [0.5, 1.6, -0.06], [0.2, 0.4, 0.2]),
        // What holds it together
        shapePart(boxGeo(0.07, 0.46, 0.03), GLOW, [0.16, 1.2, 0.38], [0, 0, 0.5]),
        shapePart(boxGeo(0.07, 0.34, 0.03), GLOW, [0.02, 1.1, 0.38], [0, 0, -0.7]),
        shapePart(boxGeo(0.06, 0.24, 0.03), GLOW, [-0.14, 0.72, 0.34], [0, 0, 0.3]),
      ],
    },
    part(
      'head',
      [0, 1.5, 0.16],
      [
        block(0.46, 0.4, 0.42, [0, 1.64, 0.3], [0.1, 0.08, 0]),
        block(0.56, 0.13, 0.24, [0, 1.78, 0.46], [0.2, 0, 0], DARK),
        mirrored((s) => shapePart(boxGeo(0.1, 0.07, 0.05), GLOW, [0.11 * s, 1.67, 0.52])),
      ],
    ),
    part('jaw', [0, 1.5, 0.24], [block(0.5, 0.15, 0.36, [0, 1.46, 0.38])], 'head'),
    ...both((s) =>
      part(`arm_${left(s)}`, mirror([0.66, 1.36, 0], s), [
        block(0.34, 0.52, 0.36, mirror([0.82, 1.14, 0], s), [0, 0, 0.15 * s]),
        block(0.42, 0.52, 0.44, mirror([0.92, 0.64, 0.1], s), [-0.2, 0, 0.05 * s]),
      ]),
    ),
    part(
      'weapon',
      [-0.94, 0.44, 0.16],
      [
        cylSpan([-0.94, 0.3, 0.06], [-1.06, 2.05, 0.56], 0.15, 0xd8ccb0, { seg: 8 }),
        block(0.5, 0.16, 0.5, [-1.07, 2.1, 0.58], [0.28, 0, 0.06], 0xe0d6bc),
      ],
      'arm_r',
    ),
    ...both((s) =>
      part(`leg_${left(s)}`, mirror([0.26, 0.46, 0], s), [
        block(0.34, 0.36, 0.4, mirror([0.26, 0.3, 0], s)),
        block(0.42, 0.16, 0.56, mirror([0.27, 0.08, 0.06], s)),
      ]),
    ),
  ];
}

/** Has sat still for so long that a tree moved in, and a bird into the tree. */
export function mossOgre(): Joint[] {
  const [SKIN, SHADE, MOSS, MOSS2, WOOD] = [0xa8a04a, 0x5a5426, 0x6ac03a, 0x2e6a24, 0x6a4626];
  return [
    {
      name: 'body',
      at: [0, 0.5, 0],
      parts: [
        blob(0.68, SKIN, [0, 0.98, 0], [1.05, 0.95, 0.98], SHADE),
        shapePart(domeGeo(0.72, 9, 3), MOSS, [0, 1.14, -0.06], [-0.16, 0, 0], { scale: [1.05, 0.72, 1], to: MOSS2 }),
        // The tenant
        cylSpan([0.34, 1.5, -0.2], [0.5, 2.16, -0.28], 0.07, WOOD, { seg: 5, r1: 0.05 }),
        blob(0.34, 0x9ad83e, [0.54, 2.34, -0.3], [1.1, 0.9, 1], 0x3a7a24),
        blob(0.09, 0xe0402a, [0.36, 2.68, -0.2]),
        coneSpan([0.36, 2.68, -0.12], [0.36, 2.66, 0.02], 0.03, 0xffc030),
      ],
    },
    part(
      'head',
      [0, 1.3, 0.34],
      [
        blob(0.3, SKIN, [0, 1.34, 0.5], [1.1, 0.85, 0.95], SHADE),
        shapePart(domeGeo(0.35, 8, 2), MOSS, [0, 1.4, 0.48], [0.1, 0, 0], { to: MOSS2 }),
        times(5, (i) =>
          leafSpan([-0.24 + 0.12 * i, 1.46, 0.72], [-0.28 + 0.14 * i, 1.18, 0.84], 0.13, MOSS, { to: MOSS2, d: 0.04 }),
        ),
        eyes(0.13, 1.32, 0.82, 0.05),
        blob(0.13, 0xc08a50, [0, 1.22, 0.82]),
      ],
    ),
    part(
      'jaw',
      [0, 1.18, 0.5],
      [
        shapePart(boxGeo(0.44, 0.1, 0.28), SHADE, [0, 1.09, 0.62]),
        mirrored((s) => shapePart(coneGeo(0.05, 0.2, 4), 0xe8dcb8, [0.16 * s, 1.22, 0.74])),
      ],
      'head',
    ),
    ...both((s) =>
      part(
        `arm_${left(s)}`,
        mirror([0.66, 1.22, 0.04], s),
        arm(
          s,
          [
            [0.66, 1.22, 0.04],
            [0.94, 0.82, 0.1],
            [0.84, 0.48, 0.36],
          ],
          0.17,
          SKIN,
          SHADE,
        ),
      ),
    ),
    part(
      'weapon',
      [-0.84, 0.48, 0.36],
      [
        cylSpan([-0.8, 0.34, 0.24], [-1.34, 1.36, 0.66], 0.1, WOOD, { r1: 0.2, seg: 7 }),
        shapePart(ballGeo(0.14, 0), MOSS, [-1.3, 1.3, 0.82]),
      ],
      'arm_r',
    ),
    ...both((s) => part(`leg_${left(s)}`, mirror([0.32, 0.42, 0], s), leg(s, 0.32, 0.46, 0.19, SKIN, SHADE, 1.4))),
  ];
}

/** Rules by the size of his hat. The signpost stood beside your road yesterday. */
export function ogreChief(): Joint[] {
  const [SKIN, SHADE, FUR, WOOD, GOLD] = [0x8a5a9a, 0x43284e, 0x4a3626, 0x7a5230, 0xa87820];
  const FEATHERS = [0xf0c040, 0xc070ff, 0xff7a50];
  return [
    {
      name: 'body',
      at: [0, 0.5, 0],
      parts: [
        blob(0.7, SKIN, [0, 0.94, 0.04], [1.05, 0.92, 1], SHADE),
        blob(0.46, SKIN, [0, 1.36, -0.04], [1.3, 0.7, 0.9], SHADE),
        times(9, (i) => {
          const a = -2.4 + (4.8 * i) / 8;
          return leafSpan(
            [0.5 * Math.sin(a), 1.5, -0.06 - 0.3 * Math.cos(a)],
            [0.82 * Math.sin(a), 1.08, -0.1 - 0.62 * Math.cos(a)],
            0.36,
            FUR,
            { to: 0x241810, d: 0.08 },
          );
        }),
        shapePart(cylGeo(0.17, 0.17, 0.08, 8), GOLD, [0, 0.98, 0.75], [1.5, 0, 0]),
        shapePart(torusArcGeo(0.62, 0.07, 6.284, 10), WOOD, [0, 0.66, 0.04], [1.571, 0, 0]),
      ],
    },
    part(
      'head',
      [0, 1.5, 0.2],
      [
        blob(0.3, SKIN, [0, 1.62, 0.3], [1.1, 0.95, 1], SHADE),
        blob(0.1, 0xb070b0, [0, 1.6, 0.62]),
        eyes(0.14, 1.72, 0.55, 0.06),
        times(9, (i) => {
          const a = -1.35 + (2.7 * i) / 8;
          const r = i % 2 ? 0.86 : 1.05;
          return leafSpan(
            [0.22 * Math.sin(a), 1.72 + 0.12 * Math.cos(a), 0.16],
            [r * Math.sin(a), 1.76 + r * Math.cos(a), 0],
            0.27,
            FEATHERS[i % 3] as number,
            { to: 0x5a2a6a, d: 0.04 },
          );
        }),
        shapePart(torusArcGeo(0.31, 0.06, 6.284, 9), GOLD, [0, 1.8, 0.26], [1.45, 0, 0]),
      ],
    ),
    part(
      'jaw',
      [0, 1.48, 0.36],
      [
        shapePart(boxGeo(0.48, 0.12, 0.3), SHADE, [0, 1.42, 0.46]),
        mirrored((s) => coneSpan([0.18 * s, 1.46, 0.58], [0.26 * s, 1.76, 0.66], 0.06, 0xa89870, { seg: 4 })),
      ],
      'head',
    ),
    ...both((s) =>
      part(`arm_${left(s)}`, mirror([0.66, 1.36, 0.04], s), [
        arm(
          s,
          [
            [0.66, 1.36, 0.04],
            [0.98, 0.96, 0.1],
            [0.9, 0.6, 0.4],
          ],
          0.19,
          SKIN,
          SHADE,
        ),
        shapePart(torusArcGeo(0.2, 0.05, 6.284, 7), GOLD, mirror([0.94, 0.8, 0.24], s), [1.2, 0, 0]),
      ]),
    ),
    part(
      'weapon',
      [-0.9, 0.6, 0.4],
      [
        cylSpan([-0.8, 0.2, 0.36], [-1.4, 2.3, 0.5], 0.075, WOOD, { seg: 5 }),
        shapePart(
          extrudeGeo(
            [
              [-0.2, -0.14],
              [0.62, -0.14],
              [0.84, 0],
              [0.62, 0.14],
              [-0.2, 0.14],
            ],
            0.08,
          ),
          0xa07844,
          [-1.34, 2.06, 0.5],
          [0, 2.9, 0.2],
        ),
        shapePart(
          extrudeGeo(
            [
              [0.2, -0.12],
              [-0.56, -0.12],
              [-0.74, 0],
              [-0.56, 0.12],
              [0.2, 0.12],
            ],
            0.08,
          ),
          0x8a6438,
          [-1.24, 1.68, 0.48],
          [0, 0.1, 0.3],
        ),
        shapePart(ballGeo(0.2, 0), 0x6a6258, [-0.78, 0.16, 0.36]),
      ],
      'arm_r',
    ),
    ...both((s) => part(`leg_${left(s)}`, mirror([0.34, 0.4, 0], s), leg(s, 0.34, 0.44, 0.2, SKIN, SHADE, 1.4))),
  ];
}
