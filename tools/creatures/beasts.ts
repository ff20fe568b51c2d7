import type { Point3 } from '../../src/art/models/kit';
import { ballGeo, boxGeo, coneGeo, cylGeo, extrudeGeo, torusArcGeo } from '../../src/art/models/shapes/geo';
import type { PartList } from '../../src/art/models/shapes/merge';
import { gradientPainter } from '../../src/art/models/shapes/paint';
import { coneSpan, cylSpan, leafSpan, mirrored, shapePart, times } from '../../src/art/models/shapes/parts';
import { sweptTube } from '../../src/modes/dungeon/creatures/tubes';
import type { Side } from './bodykit';
import { arm, blob, both, left, mirror, part } from './bodykit';
import type { Joint } from './make';

/** Creatures on four feet. */

/**
 * Bodies by the name of their file. They look along +z and stand on y = 0; a body is about 1.8 high, a unit is the
 * monster's radius. +x is its left. Colours brighter than #b0b0b0 shine on a boss, so coats stay darker than that.
 */

/** A horse that somebody has crossed with a hound: neither of them was asked. */
export function horsehound(): Joint[] {
  const [COAT, BELLY, MANE, DARK] = [0x1f8c7c, 0x0f4a4a, 0x5cffd8, 0x0c2f36];
  const coat = gradientPainter(BELLY, COAT, 3);
  const [CREAM, TONGUE, RED, GOLD] = [0xb09a78, 0xd8506a, 0xb02a2a, 0xd8a030];
  const leg = (s: Side, z: number, top: number, hind: boolean): PartList => {
    const x = 0.25 * s;
    const knee: Point3 = [x * 1.05, 0.46, z + (hind ? -0.1 : 0.04)];
    return [
      cylSpan([x, top, z], knee, hind ? 0.17 : 0.13, COAT, { r1: 0.075, seg: 6, paint: coat }),
      cylSpan(knee, [x * 1.05, 0.14, z + 0.02], 0.08, COAT, { to: DARK, r1: 0.07, seg: 6 }),
      // Feathered fetlocks over great paws
      shapePart(coneGeo(0.17, 0.24, 7), MANE, [x * 1.05, 0.2, z + 0.02]),
      shapePart(ballGeo(0.15, 0), DARK, [x * 1.05, 0.07, z + 0.08], [0, 0.4, 0], { scale: [1, 0.55, 1.35] }),
    ];
  };
  const tuft = (from: Point3, to: Point3, width: number): PartList =>
    leafSpan(from, to, width, MANE, { to: 0x1aa090, d: 0.07 });
  return [
    {
      name: 'body',
      at: [0, 0.9, -0.1],
      parts: [
        shapePart(
          sweptTube(
            [
              [0, 0.98, -0.74, 0.16],
              [0, 0.99, -0.58, 0.32],
              [0, 0.92, -0.14, 0.29],
              [0, 0.96, 0.3, 0.34],
              [0, 1.05, 0.52, 0.22],
            ],
            9,
            { capA: true, capB: true, w: 0.92 },
          ),
          COAT,
          [0, 0, 0],
          [0, 0, 0],
          { paint: coat },
        ),
        // The neck belongs to the horse
        shapePart(
          sweptTube(
            [
              [0, 1.02, 0.36, 0.27],
              [0, 1.3, 0.56, 0.19],
              [0, 1.5, 0.66, 0.17],
            ],
            8,
            { w: 0.8 },
          ),
          COAT,
          [0, 0, 0],
          [0, 0, 0],
          { paint: coat },
        ),
        times(6, (i) => {
          const [y, z] = [1.16 + 0.1 * i, 0.2 + 0.07 * i];
          return tuft([0, y, z + 0.06], [0.05 * (i % 2 ? 1 : -1), y + 0.3, z - 0.3], 0.26);
        }),
        // Its collar, with a bell as large as its patience
        shapePart(torusArcGeo(0.19, 0.05, 6.284, 12), RED, [0, 1.4, 0.62], [1.1, 0, 0]),
        shapePart(ballGeo(0.085, 0), GOLD, [0, 1.24, 0.82]),
      ],
    },
    {
      name: 'head',
      in: 'body',
      at: [0, 1.52, 0.66],
      parts: [
        shapePart(ballGeo(0.27, 1), COAT, [0, 1.62, 0.76], [0, 0, 0], { scale: [1, 0.95, 1.05], paint: coat }),
        // Long muzzle with hanging cheeks
        shapePart(boxGeo(0.27, 0.2, 0.42), CREAM, [0, 1.57, 1.08], [0.12, 0, 0], { to: 0x8a7458 }),
        mirrored((s) =>
          shapePart(ballGeo(0.14, 0), CREAM, [0.12 * s, 1.47, 1.12], [0, 0, 0], { scale: [0.7, 1.1, 1.2] }),
        ),
        shapePart(ballGeo(0.1, 0), DARK, [0, 1.64, 1.3], [0.3, 0, 0], { scale: [1.3, 0.8, 0.8] }),
        mirrored((s) => [
          shapePart(ballGeo(0.075, 0), 0xfff2c0, [0.15 * s, 1.75, 0.96], [0, 0, 0]),
          shapePart(boxGeo(0.05, 0.07, 0.05), DARK, [0.155 * s, 1.745, 1.03]),
          shapePart(boxGeo(0.17, 0.05, 0.12), DARK, [0.15 * s, 1.84, 0.97], [0.1, 0, -0.35 * s]),
          // Ears like wet socks
          leafSpan([0.2 * s, 1.8, 0.68], [0.66 * s, 1.26, 0.62], 0.36, DARK, { to: COAT, d: 0.09, roll: 0.3 * s }),
        ]),
        tuft([0, 1.84, 0.76], [0.1, 2.12, 0.98], 0.24),
        tuft([0, 1.86, 0.7], [-0.12, 2.16, 0.74], 0.22),
      ],
    },
    {
      name: 'jaw',
      in: 'head',
      at: [0, 1.47, 0.88],
      parts: [
        shapePart(boxGeo(0.2, 0.08, 0.38), 0x8a7458, [0, 1.42, 1.06], [0.1, 0, 0]),
        mirrored((s) => shapePart(coneGeo(0.035, 0.13, 4), 0xe8dcc0, [0.08 * s, 1.5, 1.22])),
        shapePart(boxGeo(0.12, 0.035, 0.3), TONGUE, [0.03, 1.45, 1.22], [0.25, 0.1, 0]),
        shapePart(boxGeo(0.13, 0.24, 0.035), TONGUE, [0.045, 1.32, 1.37], [0.15, 0.1, 0.05]),
      ],
    },
    ...([1, -1] as const).flatMap((s): Joint[] => [
      { name: `arm_${left(s)}`, in: 'body', at: [0.25 * s, 0.92, 0.36], parts: leg(s, 0.36, 0.95, false) },
      { name: `leg_${left(s)}`, in: 'body', at: [0.25 * s, 0.9, -0.52], parts: leg(s, -0.52, 0.95, true) },
    ]),
    {
      name: 'tail',
      in: 'body',
      at: [0, 1.14, -0.78],
      parts: [
        tuft([0, 1.12, -0.76], [0, 1.86, -1.16], 0.4),
        mirrored((s) => tuft([0.02 * s, 1.12, -0.78], [0.22 * s, 1.66, -1.3], 0.3)),
      ],
    },
  ];
}

/** The moon's own wolf, with a crest that stands up when it is offended, which is always. */
export function fenyra(): Joint[] {
  const [COAT, BELLY, PALE, GLOW] = [0x46587a, 0x1c2438, 0x8c9ab4, 0x7ea8dc];
  const coat = gradientPainter(BELLY, COAT, 2);
  const blade = (from: Point3, to: Point3, w: number): PartList =>
    leafSpan(from, to, w, GLOW, { to: 0x3a5a9a, d: 0.05 });
  const paw = (s: Side, z: number, hind: boolean): PartList => [
    cylSpan([0.24 * s, 0.78, z], [0.27 * s, 0.38, z + (hind ? -0.14 : 0.06)], hind ? 0.17 : 0.14, COAT, {
      r1: 0.08,
      seg: 6,
      paint: coat,
    }),
    cylSpan([0.27 * s, 0.38, z + (hind ? -0.14 : 0.06)], [0.27 * s, 0.08, z + 0.04], 0.08, COAT, { to: BELLY, seg: 6 }),
    shapePart(ballGeo(0.12, 0), PALE, [0.27 * s, 0.06, z + 0.12], [0, 0, 0], { scale: [1, 0.55, 1.5] }),
  ];
  return [
    {
      name: 'body',
      at: [0, 0.76, -0.1],
      parts: [
        shapePart(
          sweptTube(
            [
              [0, 0.82, -0.72, 0.15],
              [0, 0.84, -0.5, 0.26],
              [0, 0.8, -0.1, 0.22],
              [0, 0.9, 0.34, 0.36],
              [0, 1.02, 0.62, 0.24],
            ],
            9,
            { capA: true, capB: true, w: 0.95 },
          ),
          COAT,
          [0, 0, 0],
          [0, 0, 0],
          { paint: coat },
        ),
        times(9, (i) => {
          const a = -1.05 + (2.1 * i) / 8;
          return blade([0.2 * Math.sin(a), 1.08, 0.34], [1.05 * Math.sin(a), 1.1 + 0.86 * Math.cos(a), 0.02], 0.24);
        }),
        times(3, (i) => blade([0, 1.02 - 0.04 * i, 0.04 - 0.26 * i], [0, 1.42 - 0.1 * i, -0.3 - 0.26 * i], 0.2)),
      ],
    },
    part(
      'head',
      [0, 1.08, 0.66],
      [
        blob(0.25, COAT, [0, 1.14, 0.78], [1.05, 0.9, 1], BELLY),
        shapePart(boxGeo(0.19, 0.15, 0.4), PALE, [0, 1.08, 1.08], [0.12, 0, 0], { to: 0x5a6a88 }),
        shapePart(ballGeo(0.06, 0), 0x101420, [0, 1.12, 1.29]),
        mirrored((s) => [
          coneSpan([0.15 * s, 1.26, 0.72], [0.26 * s, 1.64, 0.62], 0.11, COAT, { to: PALE, seg: 4 }),
          leafSpan([0.16 * s, 1.08, 0.8], [0.46 * s, 0.9, 0.6], 0.2, PALE, { to: COAT, d: 0.05 }),
          shapePart(ballGeo(0.055, 0), 0xd0f4ff, [0.13 * s, 1.19, 0.97], [0, 0, 0], { scale: [1.1, 0.8, 1] }),
          shapePart(boxGeo(0.13, 0.045, 0.09), BELLY, [0.115 * s, 1.25, 0.97], [0.2, 0, 0.4 * s]),
        ]),
        // A sliver of moon on its brow
        shapePart(torusArcGeo(0.06, 0.02, 3.6, 6), 0xffffff, [0, 1.35, 0.92], [-0.5, 0, 2.9]),
      ],
    ),
    part(
      'jaw',
      [0, 1.02, 0.9],
      [
        shapePart(boxGeo(0.15, 0.06, 0.34), 0x5a6a88, [0, 0.98, 1.06]),
        mirrored((s) => shapePart(coneGeo(0.03, 0.13, 4), 0xffffff, [0.06 * s, 1.06, 1.2])),
      ],
      'head',
    ),
    ...both((s) => part(`arm_${left(s)}`, mirror([0.24, 0.8, 0.38], s), paw(s, 0.38, false))),
    ...both((s) => part(`leg_${left(s)}`, mirror([0.24, 0.78, -0.5], s), paw(s, -0.5, true))),
    part(
      'tail',
      [0, 0.86, -0.76],
      [
        leafSpan([0, 0.84, -0.7], [0, 1.2, -1.5], 0.46, COAT, { to: BELLY, d: 0.2 }),
        blade([0, 1.02, -1.2], [0, 1.42, -1.78], 0.34),
      ],
    ),
  ];
}

/** The bull of Bonebreaker Peaks: night with horns, and the horns have been in the fire. */
export function blackhorn(): Joint[] {
  const [HIDE, DARK, HORN, FIRE, GOLD, IRON] = [0x3c3040, 0x120c14, 0x1c1418, 0xff6a20, 0xffc040, 0x5a5e68];
  const horn = (s: Side): PartList => [
    shapePart(
      sweptTube(
        (
          [
            [0.2, 1.86, 0.36, 0.16],
            [0.66, 1.96, 0.3, 0.15],
            [1.02, 2.2, 0.4, 0.11],
          ] as const
        ).map(([x, y, z, r]) => [x * s, y, z, r]),
        7,
      ),
      HORN,
    ),
    shapePart(
      sweptTube(
        (
          [
            [1.02, 2.2, 0.4, 0.115],
            [1.12, 2.5, 0.56, 0.07],
            [1.04, 2.78, 0.78, 0.005],
          ] as const
        ).map(([x, y, z, r]) => [x * s, y, z, r]),
        7,
      ),
      GOLD,
      [0, 0, 0],
      [0, 0, 0],
      { to: FIRE },
    ),
  ];
  const blade = (s: Side): PartList =>
    shapePart(
      extrudeGeo(
        [
          [0, -0.2],
          [0.42, -0.46],
          [0.54, 0],
          [0.42, 0.46],
          [0, 0.2],
        ],
        0.07,
      ),
      IRON,
      [-1.5, 2, 0.52],
      [0, s === 1 ? 0 : Math.PI, s === 1 ? 0.32 : -0.32],
    );
  return [
    {
      name: 'body',
      at: [0, 0.72, 0],
      parts: [
        blob(0.62, HIDE, [0, 1.34, -0.06], [1.2, 0.85, 0.9], DARK),
        blob(0.4, HIDE, [0, 0.88, 0], [1.05, 0.9, 0.9], DARK),
        // Its mane smoulders
        times(9, (i) => {
          const a = -1.9 + (3.8 * i) / 8;
          return leafSpan(
            [0.34 * Math.sin(a), 1.68, -0.1 - 0.26 * Math.cos(a)],
            [0.62 * Math.sin(a), 1.96, -0.3 - 0.56 * Math.cos(a)],
            0.3,
            i % 3 === 1 ? FIRE : DARK,
            { to: DARK, d: 0.07 },
          );
        }),
        shapePart(torusArcGeo(0.46, 0.07, 6.284, 10), 0x6a4620, [0, 0.8, 0], [1.571, 0, 0]),
        leafSpan([0, 0.84, 0.4], [0, 0.28, 0.5], 0.5, 0x8a2018, { to: 0x3a0c0c, d: 0.06 }),
      ],
    },
    part(
      'head',
      [0, 1.62, 0.34],
      [
        blob(0.33, HIDE, [0, 1.76, 0.44], [1, 0.95, 1.05], DARK),
        shapePart(boxGeo(0.36, 0.3, 0.36), 0x54444c, [0, 1.62, 0.8], [0.25, 0, 0], { to: DARK }),
        horn(1),
        horn(-1),
        mirrored((s) => [
          leafSpan([0.3 * s, 1.78, 0.34], [0.66 * s, 1.66, 0.26], 0.2, HIDE, { d: 0.07 }),
          shapePart(boxGeo(0.12, 0.06, 0.05), FIRE, [0.17 * s, 1.86, 0.75], [0, 0, 0.4 * s]),
          shapePart(ballGeo(0.05, 0), FIRE, [0.1 * s, 1.6, 0.99]),
        ]),
        shapePart(torusArcGeo(0.12, 0.03, 6.284, 8), GOLD, [0, 1.46, 1], [0.2, 0, 0]),
      ],
    ),
    part('jaw', [0, 1.52, 0.6], [shapePart(boxGeo(0.28, 0.1, 0.3), DARK, [0, 1.43, 0.76])], 'head'),
    ...both((s) =>
      part(`arm_${left(s)}`, mirror([0.72, 1.5, 0], s), [
        arm(
          s,
          [
            [0.72, 1.5, 0],
            [1.04, 1.06, 0.06],
            [0.94, 0.68, 0.38],
          ],
          0.2,
          HIDE,
          DARK,
        ),
        shapePart(cylGeo(0.21, 0.2, 0.22, 7), IRON, mirror([0.98, 0.84, 0.24], s), [0.6, 0, 0]),
      ]),
    ),
    part(
      'weapon',
      [-0.94, 0.68, 0.38],
      [cylSpan([-0.8, 0.1, 0.32], [-1.62, 2.42, 0.54], 0.06, 0x4a3020, { seg: 6 }), blade(1), blade(-1)],
      'arm_r',
    ),
    ...both((s) =>
      part(`leg_${left(s)}`, mirror([0.28, 0.7, 0], s), [
        cylSpan(mirror([0.28, 0.72, 0], s), mirror([0.34, 0.36, 0.1], s), 0.21, HIDE, { to: DARK, r1: 0.12, seg: 6 }),
        cylSpan(mirror([0.34, 0.36, 0.1], s), mirror([0.34, 0.1, -0.04], s), 0.11, DARK, { seg: 6 }),
        shapePart(cylGeo(0.12, 0.18, 0.16, 6), GOLD, mirror([0.34, 0.08, 0], s), [0, 0, 0], { to: 0x6a4a18 }),
      ]),
    ),
    part(
      'tail',
      [0, 0.8, -0.4],
      [cylSpan([0, 0.8, -0.38], [0.1, 0.4, -0.9], 0.045, HIDE, { seg: 5 }), blob(0.11, FIRE, [0.11, 0.34, -0.94])],
    ),
  ];
}
