import { ballGeo, boxGeo, coneGeo, cylGeo, domeGeo, extrudeGeo, torusArcGeo } from '../../src/art/models/shapes/geo';
import type { PartList } from '../../src/art/models/shapes/merge';
import { gradientPainter } from '../../src/art/models/shapes/paint';
import { coneSpan, cylSpan, leafSpan, mirrored, shapePart } from '../../src/art/models/shapes/parts';
import { sweptTube } from '../../src/modes/dungeon/creatures/tubes';
import type { Side } from './bodykit';
import { arm, blob, both, eyes, left, leg, mirror, part } from './bodykit';
import type { Joint } from './make';

/** Creatures no taller than a hero. */

/**
 * Bodies by the name of their file. They look along +z and stand on y = 0; a body is about 1.8 high, a unit is the
 * monster's radius. +x is its left. Colours brighter than #b0b0b0 shine on a boss, so coats stay darker than that.
 */

/** Three quarters ears, one quarter courage, and a spear that was made for somebody else. */
export function goblinSpearman(): Joint[] {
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

/** A red hood with holes for the ears, and more knives than hands should hold. */
export function goblinCutthroat(): Joint[] {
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
export function kobold(): Joint[] {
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
export function renegadeDwarf(): Joint[] {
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
