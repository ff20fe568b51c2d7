import type { Point3 } from '../../src/art/models/kit';
import { ballGeo, boxGeo, coneGeo, cylGeo, domeGeo, extrudeGeo, torusArcGeo } from '../../src/art/models/shapes/geo';
import type { PartList } from '../../src/art/models/shapes/merge';
import { gradientPainter } from '../../src/art/models/shapes/paint';
import { coneSpan, cylSpan, leafSpan, mirrored, shapePart, times } from '../../src/art/models/shapes/parts';
import { sweptTube } from '../../src/modes/dungeon/creatures/tubes';
import type { Joint } from './make';

/**
 * Bodies by the name of their file. They look along +z and stand on y = 0; a body is about 1.8 high, a unit is the
 * monster's radius. +x is its left. Colours brighter than #b0b0b0 shine on a boss, so coats stay darker than that.
 */

type Side = 1 | -1;
const left = (s: Side): string => (s === 1 ? 'l' : 'r');

/** A horse that somebody has crossed with a hound: neither of them was asked. */
function horsehound(): Joint[] {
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

/** Three quarters ears, one quarter courage, and a spear that was made for somebody else. */
function goblinSpearman(): Joint[] {
  const [SKIN, SHADE, TUNIC, IRON] = [0x7fae3a, 0x3f6a24, 0x7a3fa8, 0x6a7078];
  const skin = gradientPainter(SHADE, SKIN, 1);
  const [WOOD, BONE] = [0x7a5230, 0xd8cca8];
  return [
    {
      name: 'body',
      at: [0, 0.5, 0],
      parts: [
        shapePart(cylGeo(0.22, 0.4, 0.62, 7), TUNIC, [0, 0.68, 0], [0, 0, 0], { to: 0x4a2468 }),
        shapePart(torusArcGeo(0.32, 0.045, 6.284, 9), WOOD, [0, 0.62, 0], [1.571, 0, 0]),
      ],
    },
    {
      name: 'head',
      in: 'body',
      at: [0, 0.98, 0.04],
      parts: [
        shapePart(ballGeo(0.34, 1), SKIN, [0, 1.22, 0.08], [0, 0, 0], { scale: [1.1, 0.85, 1], paint: skin }),
        coneSpan([0, 1.2, 0.36], [0, 1.1, 0.74], 0.1, SKIN, { to: SHADE, seg: 5 }),
        mirrored((s) => [
          leafSpan([0.28 * s, 1.24, 0], [1.02 * s, 1.5, -0.16], 0.42, SKIN, { to: SHADE, d: 0.06 }),
          shapePart(ballGeo(0.085, 0), 0xffe060, [0.15 * s, 1.29, 0.35]),
          shapePart(boxGeo(0.04, 0.08, 0.04), 0x201810, [0.15 * s, 1.28, 0.425]),
        ]),
        // Somebody's cooking pot
        shapePart(domeGeo(0.36, 8, 3), IRON, [0, 1.36, 0.04], [-0.12, 0, 0.08], { to: 0x3c4248 }),
        shapePart(torusArcGeo(0.37, 0.04, 6.284, 9), IRON, [0, 1.37, 0.04], [1.45, 0, 0.08]),
        shapePart(torusArcGeo(0.1, 0.03, 3.2, 5), IRON, [0, 1.69, 0]),
      ],
    },
    {
      name: 'jaw',
      in: 'head',
      at: [0, 1.08, 0.2],
      parts: [
        shapePart(boxGeo(0.3, 0.07, 0.2), SHADE, [0, 1.03, 0.28]),
        mirrored((s) => shapePart(coneGeo(0.035, 0.14, 4), BONE, [0.1 * s, 1.12, 0.36])),
      ],
    },
    {
      name: 'arm_l',
      in: 'body',
      at: [0.26, 0.92, 0],
      parts: [
        cylSpan([0.26, 0.9, 0], [0.5, 0.58, 0.14], 0.085, SKIN, { to: SHADE, seg: 5 }),
        // A pan lid for a shield
        shapePart(cylGeo(0.3, 0.3, 0.05, 9), 0xb06a30, [0.6, 0.6, 0.24], [1.571, 0, 0.5]),
        shapePart(ballGeo(0.08, 0), IRON, [0.6, 0.6, 0.3]),
      ],
    },
    {
      name: 'arm_r',
      in: 'body',
      at: [-0.26, 0.92, 0],
      parts: [
        cylSpan([-0.26, 0.9, 0], [-0.5, 0.6, 0.16], 0.085, SKIN, { to: SHADE, seg: 5 }),
        shapePart(ballGeo(0.1, 0), SKIN, [-0.5, 0.58, 0.18]),
      ],
    },
    {
      name: 'weapon',
      in: 'arm_r',
      at: [-0.5, 0.58, 0.18],
      parts: [
        cylSpan([-0.5, 0.02, 0.12], [-0.56, 2.25, 0.3], 0.035, WOOD, { seg: 5 }),
        coneSpan([-0.56, 2.2, 0.3], [-0.575, 2.72, 0.34], 0.11, IRON, { to: 0xc8d0d8, seg: 4 }),
        // Its pennant is a sock
        shapePart(
          extrudeGeo(
            [
              [0, 0],
              [0.5, 0.04],
              [0.54, -0.2],
              [0.34, -0.22],
              [0.3, -0.14],
              [0, -0.18],
            ],
            0.04,
          ),
          0xc080f0,
          [-0.53, 2.12, 0.28],
          [0, 2.6, 0],
        ),
      ],
    },
    ...([1, -1] as const).map(
      (s): Joint => ({
        name: `leg_${left(s)}`,
        in: 'body',
        at: [0.15 * s, 0.42, 0],
        parts: [
          cylSpan([0.15 * s, 0.44, 0], [0.18 * s, 0.1, 0.02], 0.085, SKIN, { to: SHADE, seg: 5 }),
          shapePart(ballGeo(0.14, 0), SHADE, [0.19 * s, 0.06, 0.1], [0, 0, 0], { scale: [0.9, 0.5, 1.6] }),
        ],
      }),
    ),
  ];
}

const part = (name: string, at: Point3, parts: PartList, inside = 'body'): Joint => ({ name, at, parts, in: inside });
const mirror = ([x, y, z]: Point3, s: Side): Point3 => [x * s, y, z];
const both = (make: (s: Side) => Joint): Joint[] => [make(1), make(-1)];

/** Shoulder, elbow, hand, with a fist at the end. */
function arm(
  s: Side,
  points: readonly [Point3, Point3, Point3],
  r: number,
  skin: number,
  shade: number,
  fist = 1.25,
): PartList {
  const [a, b, c] = points.map((p) => mirror(p, s)) as [Point3, Point3, Point3];
  return [
    cylSpan(a, b, r, skin, { r1: r * 0.86, seg: 6 }),
    cylSpan(b, c, r * 0.9, skin, { to: shade, r1: r * 1.05, seg: 6 }),
    shapePart(ballGeo(r * fist, 0), skin, c),
  ];
}

function leg(s: Side, x: number, top: number, r: number, skin: number, foot: number, long = 1.5): PartList {
  return [
    cylSpan([x * s, top, 0], [x * 1.08 * s, 0.12, 0], r, skin, { r1: r * 0.85, seg: 6 }),
    shapePart(ballGeo(r * 1.3, 0), foot, [x * 1.1 * s, r * 0.55, r * 0.6], [0, 0, 0], { scale: [1, 0.6, long] }),
  ];
}

const eyes = (x: number, y: number, z: number, size: number, color = 0xffe060): PartList =>
  mirrored((s) => [
    shapePart(ballGeo(size, 0), color, [x * s, y, z]),
    shapePart(boxGeo(size * 0.5, size, size * 0.5), 0x180c08, [x * s, y - size * 0.1, z + size * 0.85]),
  ]);

const blob = (r: number, color: number, at: Point3, scale: Point3 = [1, 1, 1], low?: number): PartList =>
  shapePart(ballGeo(r, 1), color, at, [0, 0, 0], {
    scale,
    ...(low !== undefined && { paint: gradientPainter(low, color, at[1]) }),
  });

/** A red hood with holes for the ears, and more knives than hands should hold. */
function goblinCutthroat(): Joint[] {
  const [SKIN, SHADE, RED, DARK, STEEL] = [0x8fb83c, 0x486a22, 0xb8202a, 0x5a1018, 0xc4ccd4];
  const knife = (s: Side): PartList => {
    const hand = mirror([0.62, 0.62, 0.3], s);
    return [
      cylSpan(hand, [hand[0], 0.72, 0.42], 0.05, 0x5a3a20, { seg: 5 }),
      shapePart(
        extrudeGeo(
          [
            [-0.1, 0],
            [0.1, 0],
            [0.13, 0.62],
            [-0.1, 0.78],
          ],
          0.05,
        ),
        STEEL,
        [hand[0], 0.74, 0.44],
        [0.5, 0, -0.5 * s],
      ),
    ];
  };
  return [
    {
      name: 'body',
      at: [0, 0.48, 0],
      parts: [
        shapePart(cylGeo(0.2, 0.3, 0.6, 6), 0x4a4030, [0, 0.66, 0.02], [0.22, 0, 0], { to: 0x2a2420 }),
        // Scarf, long enough to trip over
        leafSpan([0.05, 0.98, -0.12], [0.3, 0.34, -0.8], 0.3, RED, { to: DARK, d: 0.05 }),
      ],
    },
    part(
      'head',
      [0, 0.96, 0.1],
      [
        blob(0.28, SKIN, [0, 1.14, 0.2], [1, 0.85, 1], SHADE),
        coneSpan([0, 1.1, 0.42], [0, 0.98, 0.82], 0.08, SKIN, { to: SHADE }),
        shapePart(coneGeo(0.36, 0.95, 7), RED, [0, 1.66, 0], [-0.5, 0, 0], { to: DARK }),
        shapePart(torusArcGeo(0.27, 0.07, 6.284, 7), DARK, [0, 1.3, 0.14], [1.15, 0, 0]),
        mirrored((s) => leafSpan([0.24 * s, 1.2, 0.06], [0.94 * s, 1.16, -0.22], 0.3, SKIN, { to: SHADE, d: 0.05 })),
        eyes(0.13, 1.19, 0.45, 0.085),
      ],
    ),
    part('jaw', [0, 1, 0.3], [shapePart(boxGeo(0.24, 0.05, 0.18), SHADE, [0, 0.97, 0.36])], 'head'),
    ...both((s) =>
      part(`arm_${left(s)}`, mirror([0.22, 0.88, 0.06], s), [
        arm(
          s,
          [
            [0.22, 0.88, 0.06],
            [0.52, 0.78, 0.04],
            [0.62, 0.62, 0.3],
          ],
          0.07,
          SKIN,
          SHADE,
        ),
        s === 1 && knife(1),
      ]),
    ),
    part('weapon', [-0.62, 0.62, 0.3], knife(-1), 'arm_r'),
    ...both((s) => part(`leg_${left(s)}`, mirror([0.14, 0.44, 0], s), leg(s, 0.14, 0.46, 0.075, SKIN, SHADE, 1.7))),
  ];
}

/** Carries everything that it has ever found, and a candle so that it finds more. */
function kobold(): Joint[] {
  const [SKIN, BELLY, SHADE, SACK] = [0xd8872a, 0xe8c070, 0x8a4a1a, 0x8a7a5a];
  return [
    {
      name: 'body',
      at: [0, 0.46, 0],
      parts: [
        blob(0.3, SKIN, [0, 0.66, 0.06], [0.9, 1.15, 0.9], SHADE),
        blob(0.2, BELLY, [0, 0.6, 0.2], [0.95, 1.2, 0.8]),
        // The sack, with what sticks out of it
        blob(0.52, SACK, [0, 1.04, -0.46], [1, 1.1, 0.85], 0x54482e),
        shapePart(torusArcGeo(0.26, 0.06, 6.284, 8), 0x6a3a20, [0, 1.54, -0.46], [1.571, 0, 0]),
        cylSpan([0.16, 1.4, -0.5], [0.34, 2.06, -0.62], 0.04, 0x7a5230, { seg: 5 }),
        shapePart(boxGeo(0.42, 0.09, 0.09), 0x8a9098, [0.34, 2.04, -0.62], [0, 0.3, 0.25]),
        shapePart(cylGeo(0.13, 0.1, 0.2, 7), 0xe0b040, [-0.18, 1.66, -0.42], [0, 0, 0.3]),
        mirrored((s) => cylSpan([0.2 * s, 0.92, 0.16], [0.28 * s, 1.2, -0.3], 0.045, 0x6a3a20, { seg: 4 })),
      ],
    },
    part(
      'head',
      [0, 0.92, 0.16],
      [
        blob(0.23, SKIN, [0, 1.06, 0.24], [1, 0.9, 1.05], SHADE),
        coneSpan([0, 1.04, 0.34], [0, 0.98, 0.78], 0.16, SKIN, { to: BELLY, seg: 6 }),
        mirrored((s) => coneSpan([0.13 * s, 1.18, 0.16], [0.3 * s, 1.5, -0.02], 0.07, BELLY)),
        eyes(0.14, 1.14, 0.4, 0.07),
        shapePart(cylGeo(0.06, 0.07, 0.2, 6), 0xf0e6cc, [0, 1.34, 0.24]),
        shapePart(coneGeo(0.07, 0.24, 5), 0xffd040, [0, 1.56, 0.24], [0, 0, 0], { to: 0xff8020 }),
      ],
    ),
    part('jaw', [0, 0.96, 0.36], [coneSpan([0, 0.95, 0.34], [0, 0.92, 0.7], 0.1, BELLY, { seg: 5 })], 'head'),
    ...both((s) =>
      part(
        `arm_${left(s)}`,
        mirror([0.24, 0.8, 0.1], s),
        arm(
          s,
          [
            [0.24, 0.8, 0.1],
            [0.38, 0.6, 0.2],
            [0.32, 0.46, 0.42],
          ],
          0.065,
          SKIN,
          SHADE,
        ),
      ),
    ),
    part(
      'weapon',
      [-0.32, 0.46, 0.42],
      [
        cylSpan([-0.32, 0.3, 0.3], [-0.32, 0.86, 0.62], 0.035, 0x7a5230, { seg: 5 }),
        mirrored((s) => coneSpan([-0.32, 0.84, 0.61], [-0.32 + 0.3 * s, 0.78, 0.6], 0.06, 0xa0a8b0, { seg: 4 })),
      ],
      'arm_r',
    ),
    ...both((s) => part(`leg_${left(s)}`, mirror([0.16, 0.4, 0], s), leg(s, 0.16, 0.42, 0.09, SKIN, SHADE, 1.7))),
    part(
      'tail',
      [0, 0.44, -0.2],
      [
        shapePart(
          sweptTube(
            [
              [0, 0.46, -0.16, 0.13],
              [0, 0.24, -0.5, 0.09],
              [0.1, 0.2, -0.9, 0.05],
              [0.24, 0.34, -1.15, 0.01],
            ],
            6,
          ),
          SKIN,
          [0, 0, 0],
          [0, 0, 0],
          { paint: gradientPainter(SHADE, SKIN, 2) },
        ),
      ],
    ),
  ];
}

/** As wide as high, and most of it is beard. The other horn is at the pawnbroker's. */
function renegadeDwarf(): Joint[] {
  const [BEARD, BEARD2, COAT, IRON, SKIN] = [0xe0661a, 0x9a3410, 0x5a3a2a, 0x707880, 0xd8a078];
  return [
    {
      name: 'body',
      at: [0, 0.42, 0],
      parts: [
        shapePart(cylGeo(0.5, 0.56, 0.72, 8), COAT, [0, 0.72, -0.02], [0, 0, 0], { to: 0x2e1c14 }),
        mirrored((s) => shapePart(domeGeo(0.25, 7, 2), IRON, [0.5 * s, 0.98, 0], [0, 0, -0.4 * s], { to: 0x3c4248 })),
      ],
    },
    part(
      'head',
      [0, 1.08, 0.06],
      [
        blob(0.3, SKIN, [0, 1.2, 0.08], [1.05, 0.9, 1]),
        blob(0.12, 0xd87858, [0, 1.18, 0.4], [1, 0.9, 1]),
        eyes(0.14, 1.27, 0.33, 0.06, 0xf0f0e0),
        shapePart(boxGeo(0.5, 0.09, 0.1), BEARD, [0, 1.36, 0.34], [0.2, 0, 0]),
        shapePart(domeGeo(0.36, 8, 3), IRON, [0, 1.34, 0.04], [0, 0, 0], { to: 0x3c4248 }),
        shapePart(torusArcGeo(0.36, 0.045, 6.284, 9), 0xc09030, [0, 1.35, 0.04], [1.571, 0, 0]),
        coneSpan([0.3, 1.5, 0.04], [0.72, 1.92, 0.04], 0.12, 0xe8dcb8, { seg: 6 }),
        shapePart(cylGeo(0.1, 0.12, 0.1, 6), 0xe8dcb8, [-0.36, 1.54, 0.04], [0, 0, 0.8]),
        // The beard: one great slab and two plaits
        leafSpan([0, 1.16, 0.34], [0, 0.16, 0.62], 0.95, BEARD, { to: BEARD2, d: 0.18 }),
        mirrored((s) => [
          cylSpan([0.2 * s, 1.1, 0.4], [0.42 * s, 0.42, 0.6], 0.11, BEARD, { to: BEARD2, r1: 0.07, seg: 5 }),
          shapePart(ballGeo(0.09, 0), 0xc09030, [0.42 * s, 0.38, 0.6]),
        ]),
      ],
    ),
    ...both((s) =>
      part(
        `arm_${left(s)}`,
        mirror([0.54, 0.92, 0], s),
        arm(
          s,
          [
            [0.54, 0.92, 0],
            [0.78, 0.68, 0.08],
            [0.72, 0.46, 0.34],
          ],
          0.13,
          COAT,
          SKIN,
          1.1,
        ),
      ),
    ),
    part(
      'weapon',
      [-0.72, 0.46, 0.34],
      [
        cylSpan([-0.62, 0.24, 0.28], [-1.14, 1.6, 0.46], 0.05, 0x7a5230, { seg: 5 }),
        shapePart(boxGeo(0.78, 0.36, 0.36), IRON, [-1.16, 1.66, 0.47], [0, 0.2, 0.36], { to: 0x40464c }),
      ],
      'arm_r',
    ),
    ...both((s) =>
      part(`leg_${left(s)}`, mirror([0.26, 0.36, 0], s), leg(s, 0.26, 0.4, 0.15, 0x3a2c24, 0x241a14, 1.4)),
    ),
  ];
}

/** All back and arms. The crystals came with the cave and won't leave. */
function caveTroll(): Joint[] {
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
function stoneOgre(): Joint[] {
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
function mossOgre(): Joint[] {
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

/** The moon's own wolf, with a crest that stands up when it is offended, which is always. */
function fenyra(): Joint[] {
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

/** Rules by the size of his hat. The signpost stood beside your road yesterday. */
function ogreChief(): Joint[] {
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

/** The bull of Bonebreaker Peaks: night with horns, and the horns have been in the fire. */
function blackhorn(): Joint[] {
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

export const BODIES: Readonly<Record<string, () => Joint[]>> = {
  thounubel: goblinSpearman,
  toryluzul: goblinCutthroat,
  druonigar: kobold,
  druonox: renegadeDwarf,
  moridyk: caveTroll,
  druipip: stoneOgre,
  kiovydor: mossOgre,
  atkopek: horsehound,
  fenyra,
  fenumedor: ogreChief,
  peinira: blackhorn,
};
