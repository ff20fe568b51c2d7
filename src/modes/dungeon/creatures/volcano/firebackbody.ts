/*
 * Builds lists of parts for the neck, head, jaw, legs and tail of one creature, and for the smoke
 * and lava that leave its crater. All coordinates belong to one shared model space with x to the
 * side, y up and the head towards positive z, so a part is placed where it stands on the whole
 * body and not relative to a joint. Functions that take a quarry get lumps and plates from it, and
 * each such call moves its counter on, so reordering the calls changes the look of later stones.
 * The leg builder wraps its own parts in bone groups, while the others return bare lists.
 */
import type { Point3 } from '../../../../art/models/kit';
import { addScaled, unitVec } from '../../../../art/models/points';
import { boxGeo, cylGeo } from '../../../../art/models/shapes/geo';
import type { PartList } from '../../../../art/models/shapes/merge';
import { noisePainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan, limbChain, mirrored, radial } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import type { Side } from '../motion';
import {
  AXIS_Z,
  CRATER,
  crack,
  HORN,
  horn,
  LAVA_BRIGHT,
  LAVA_DEEP,
  LAVA_GLOW,
  MUZZLE,
  MUZZLE_SHADE,
  PLATE_A,
  PLATE_B,
  PLATE_EDGE,
  SCUTE,
  type ShellQuarry,
  SKIN_DARK,
  SKIN_LIGHT,
  spike,
  WHITE_HEAT,
} from './firebackstone';
import { ball, block, ember } from './kit';

/** Neck, head, legs and tail of the fireback, and what its volcano throws. */

const SMOKE = 0x94888c;
const SMOKE_SHADE = 0x544a50;

/**
 * The two light bands are a little wider than the tapering neck at the same spot, or they would
 * vanish inside it. At z 1.62 the neck has shrunk from 0.53 to about 0.49, and the first band with
 * 0.545 stands out by roughly 0.05.
 */
export const neck = ({ plate }: ShellQuarry): PartList => [
  cylSpan([0, 1.3, 1.36], [0, 1.52, 2.15], 0.53, SKIN_DARK, { r1: 0.42, seg: 8, paint: noisePainter(0.14, 41) }),
  cylSpan([0, 1.36, 1.62], [0, 1.41, 1.78], 0.545, SKIN_LIGHT, { r1: 0.53, seg: 8 }),
  cylSpan([0, 1.44, 1.92], [0, 1.48, 2.06], 0.49, SKIN_LIGHT, { r1: 0.47, seg: 8 }),
  plate([0, 1.86, 1.72], [0, 1, 0.25], [1, 0, 0], 0.6, 0.36, PLATE_A, 0.09),
  plate([0, 1.9, 1.98], [0, 1, 0.3], [1, 0, 0], 0.5, 0.3, PLATE_B, 0.09),
  mirrored((s) => spike([0.36 * s, 1.72, 1.8], [0.66 * s, 1.9, 1.66], 0.09)),
  crack([0.1, 0.94, 1.86], [0, -1, 0.1], [0.3, 0, 1], 0.4, 0.05, LAVA_DEEP),
  crack([-0.14, 0.97, 1.96], [-0.2, -1, 0.1], [-0.4, 0, 1], 0.3, 0.045, LAVA_DEEP),
  mirrored((s) => crack([0.46 * s, 1.32, 1.9], [s, -0.2, 0], [0, 0.4, 1], 0.36, 0.045, s > 0 ? LAVA_GLOW : LAVA_DEEP)),
];

/**
 * One side of the head, with s as the sign of every x. The layers of the eye depend on each other:
 * the ember reaches out to x 0.445 + 0.085 = 0.53, and the thin white block around 0.525 just
 * breaks through that surface. Moving one of them alone buries the block or leaves it floating.
 */
const face = (s: 1 | -1, { plate }: ShellQuarry): PartList => [
  ball([0.39 * s, 1.7, 2.76], 0.14, PLATE_EDGE),
  ember([0.445 * s, 1.7, 2.8], 0.085, LAVA_BRIGHT, {}, 1),
  block([0.03, 0.11, 0.035], [0.525 * s, 1.7, 2.82], [0, 0.5 * s, 0], WHITE_HEAT, { glow: 1 }),
  plate([0.4 * s, 1.86, 2.76], [0.6 * s, 1, 0.2], [0, 0, 1], 0.46, 0.24, PLATE_A, 0.09),
  limbChain(
    [
      [0.34 * s, 1.9, 2.36],
      [0.62 * s, 2.14, 2.2],
      [0.76 * s, 2.46, 2.3],
    ],
    0.13,
    0.045,
    HORN,
    { point: true, seg: 5 },
  ),
  spike([0.46 * s, 1.48, 2.36], [0.86 * s, 1.4, 2.14], 0.1),
  spike([0.44 * s, 1.42, 2.58], [0.74 * s, 1.3, 2.46], 0.075),
  ember([0.11 * s, 1.72, 3.03], 0.035, LAVA_BRIGHT),
  crack([0.49 * s, 1.54, 2.6], [s, 0.1, 0.2], [0, -1, 0.5], 0.28, 0.04),
];

export const head = (quarry: ShellQuarry): PartList => [
  quarry.lump([0, 1.62, 2.5], [0.5, 0.4, 0.58], { low: SKIN_LIGHT, high: SKIN_DARK, rough: 0.16 }),
  block([0.64, 0.16, 0.78], [0, 1.41, 2.72], [0, 0, 0], SKIN_DARK, { to: SKIN_LIGHT, paint: noisePainter(0.14, 45) }),
  cylSpan([0, 1.68, 2.8], [0, 1.56, 3.2], 0.33, MUZZLE, { r1: 0.2, to: MUZZLE_SHADE }),
  horn([0, 1.58, 3.15], [0, 1.14, 3.34], 0.215, 6),
  mirrored((s) => face(s, quarry)),
  horn([0, 1.8, 2.84], [0, 2.24, 3.02], 0.13),
  quarry.plate([0, 2.01, 2.46], [0, 1, 0.15], [1, 0, 0], 0.5, 0.46, PLATE_A, 0.1),
  quarry.plate([0, 1.97, 2.12], [0, 1, -0.25], [1, 0, 0], 0.62, 0.34, PLATE_B, 0.1),
  crack([0, 2.07, 2.46], [0, 1, 0.15], [0.2, 0, 1], 0.3, 0.045, LAVA_DEEP),
];

/**
 * The glowing slab fills the slit of the closed mouth. The jaw block ends at y 1.295 and the block
 * under the head begins at 1.33, while the slab spans 1.28 to 1.33. It is also narrower and
 * shorter than the jaw, so it shows as a line between the two.
 */
export const jaw = (): PartList => [
  block([0.62, 0.17, 0.82], [0, 1.21, 2.7], [0, 0, 0], SKIN_LIGHT, { paint: noisePainter(0.14, 47) }),
  block([0.4, 0.12, 0.3], [0, 1.22, 3.08], [0, 0, 0], MUZZLE_SHADE),
  horn([0, 1.24, 3.16], [0, 1.46, 3.27], 0.12),
  mirrored((s) => spike([0.3 * s, 1.16, 2.5], [0.52 * s, 1, 2.36], 0.08)),
  block([0.42, 0.05, 0.56], [0, 1.305, 2.7], [0, 0, 0], LAVA_DEEP, { glow: 1 }),
];

/**
 * Joint positions are absolute model coordinates, and the name is the stem of the two bone groups
 * that the leg's parts go into, so it has to agree with the skeleton.
 */
interface FirebackLeg {
  readonly name: `${'on' | 'arka'}${Side}`;
  readonly side: 1 | -1;
  readonly hip: Point3;
  readonly knee: Point3;
  /** Where in its gait it is, next to the first. */
  readonly offset: number;
}

/** The first two can stomp. */
export const FIREBACK_LEGS = [
  { name: 'onSol', side: 1, hip: [1.05, 1.08, 1], knee: [1.4, 0.66, 1.25], offset: 0 },
  { name: 'onSag', side: -1, hip: [-1.05, 1.08, 1], knee: [-1.4, 0.66, 1.25], offset: Math.PI },
  { name: 'arkaSol', side: 1, hip: [1.05, 1.08, -1.15], knee: [1.4, 0.66, -1.45], offset: Math.PI },
  { name: 'arkaSag', side: -1, hip: [-1.05, 1.08, -1.15], knee: [-1.4, 0.66, -1.45], offset: 0 },
] as const satisfies readonly FirebackLeg[];

export function leg({ name, side, hip, knee }: FirebackLeg, index: number, { lump, plate }: ShellQuarry): PartList {
  const [x, , z] = knee;
  const front = z > 0;
  // Hind legs are 8 percent thicker, and most widths and distances below are multiplied by this;
  // heights are not, so the feet still meet the ground.
  const l = front ? 1 : 1.08;
  // Horizontal direction in which the leg faces: outwards, and forwards for a front leg or
  // backwards for a hind one. For side 1 in front it is about [0.75, 0, 0.66].
  const [fx, , fz] = unitVec([0.75 * side, 0, front ? 0.66 : -0.5]);
  // A quarter turn from the facing direction, so plates laid along it wrap across the front of the
  // leg.
  const along: Point3 = [-fz, 0, fx];
  // Measures from the vertical line through the knee. With the knee at [1.4, 0.66, 1.25], a
  // distance of 0.33 at height 0.66 gives about [1.65, 0.66, 1.47].
  const out = (far: number, y: number): Point3 => [x + far * fx, y, z + far * fz];
  const heel = addScaled(out(-0.2, 0.34), along, 0.36 * l);
  // Toes point forward on the hind feet too, and so do not use the facing direction. The angle is
  // about 0.245 radians outwards, and the three toes fan out 0.55 to either side of it.
  const toes = Math.atan2(0.25 * side, 1);
  return [
    boneGroup(`${name}Ust`, [
      lump(hip, [0.5 * l, 0.46, 0.5 * l], { low: SKIN_LIGHT, high: SKIN_DARK, rough: 0.2 }),
      cylSpan(hip, knee, 0.47 * l, SKIN_DARK, { r1: 0.4 * l, seg: 7, paint: noisePainter(0.14, 50 + index) }),
      plate(
        addScaled(out(0.36, 0.98), [0, 0, front ? -0.08 : 0.08]),
        [fx, 0.5, fz],
        along,
        0.56 * l,
        0.34,
        PLATE_A,
        0.09,
      ),
    ]),
    boneGroup(`${name}Alt`, [
      ember(knee, 0.31 * l, LAVA_GLOW, { glow: 0.85 }, 1),
      {
        geo: cylGeo(0.37 * l, 0.45 * l, 0.5, 8),
        color: SKIN_DARK,
        to: SKIN_LIGHT,
        pos: [x, 0.37, z],
        paint: noisePainter(0.14, 60 + index),
      },
      { geo: cylGeo(0.46 * l, 0.53 * l, 0.14, 8), color: SKIN_LIGHT, pos: [x, 0.07, z] },
      plate(out(0.33 * l, 0.66), [fx, 0.25, fz], along, 0.5 * l, 0.3, PLATE_B, 0.1),
      [0.46, 0.3, 0.15].map((y, j) =>
        plate(
          out((0.4 + 0.035 * j) * l, y),
          [fx, 0.32, fz],
          along,
          (0.52 + 0.07 * j) * l,
          0.24,
          j % 2 ? PLATE_B : PLATE_A,
          0.07,
        ),
      ),
      crack(heel, along, [0, 1, 0], 0.3, 0.045, LAVA_DEEP),
      [-1, 0, 1].map((e) => {
        const angle = toes + 0.55 * e;
        const at = (far: number, y: number): Point3 => [
          x + far * l * Math.sin(angle),
          y,
          z + far * l * Math.cos(angle),
        ];
        return horn(at(0.44, 0.11), at(0.72, 0.03), 0.1);
      }),
    ]),
  ];
}

/**
 * The spikes shrink from 0.09 to 0.06 on the way back because the tail under them tapers from 0.32
 * to 0.1.
 */
export const tail = (): PartList => [
  limbChain(
    [
      [0, 1.02, -1.8],
      [0, 0.88, -2.3],
      [0, 0.66, -2.72],
    ],
    0.32,
    0.1,
    SKIN_DARK,
    { point: true, seg: 6 },
  ),
  spike([0, 1.2, -2], [0, 1.46, -2.2], 0.09),
  spike([0, 1.04, -2.3], [0, 1.26, -2.5], 0.075),
  spike([0, 0.88, -2.52], [0, 1.04, -2.7], 0.06),
  mirrored((s) => crack([0.2 * s, 0.96, -2.14], [s, 0.3, 0], [0, -0.3, -1], 0.3, 0.04, LAVA_DEEP)),
];

/**
 * A puff around the given point, where k is not a plain scale: it sizes the balls and most
 * offsets, but the radii of the two embers and some small shifts stay fixed. At k 0.5 the main
 * ball shrinks to radius 0.15 while the sparks keep 0.04 and 0.03.
 */
export function craterSmoke(from: Point3, k: number): PartList {
  const at = (x: number, y: number, z: number): Point3 => addScaled(from, [x, y, z]);
  return [
    ball(at(0, 0.24 * k, 0), 0.3 * k, SMOKE, { scale: [1, 0.85, 1], to: SMOKE_SHADE, wind: 0.7 }, 1),
    ball(at(0.24 * k, 0.46 * k, -0.08), 0.2 * k, SMOKE, { rot: [0.5, 0, 0], to: SMOKE_SHADE, wind: 1 }),
    ball(at(-0.2 * k, 0.1 * k, 0.1), 0.16 * k, SMOKE_SHADE, { rot: [0, 0.5, 0], wind: 0.5 }),
    ember(at(0.1, 0.04, 0.16 * k), 0.04, LAVA_BRIGHT, { wind: 1.6 }),
    ember(at(-0.14 * k, 0.3 * k, -0.1), 0.03, LAVA_DEEP, { wind: 1.9 }),
  ];
}

/**
 * Positions are offsets from the crater, so the first stone hangs at [0.34, 5.55, -0.15]; the last
 * number is its radius.
 */
const THROWN: readonly (readonly [x: number, y: number, z: number, r: number])[] = [
  [0.34, 1.5, 0.2, 0.1],
  [-0.44, 1.2, -0.25, 0.12],
  [0.14, 2.1, -0.36, 0.08],
  [-0.2, 1.84, 0.4, 0.09],
  [0.6, 1, -0.3, 0.075],
  [-0.56, 0.7, 0.34, 0.07],
];

const [, CRATER_Y] = CRATER;

export const fountain = (): PartList => [
  coneSpan(CRATER, [0.06, CRATER_Y + 1.7, -0.34], 0.31, WHITE_HEAT, { to: LAVA_GLOW, seg: 6, glow: 1 }),
  radial(
    5,
    (sin, cos, k) => {
      // Reach repeats every two jets and height every three, which keeps the five from looking
      // like copies. Jet 1 reaches out 0.82 and ends 1.11 above the crater, jet 2 reaches 0.62 and
      // ends 1.37 above it.
      const out = 0.62 + 0.2 * (k % 2);
      const tip: Point3 = [out * sin, CRATER_Y + 0.85 + 0.26 * (k % 3), AXIS_Z + out * cos];
      return coneSpan([0.2 * sin, CRATER_Y, AXIS_Z + 0.2 * cos], tip, 0.17, LAVA_BRIGHT, { to: LAVA_GLOW, glow: 1 });
    },
    0.5,
  ),
  THROWN.map(([x, y, z, r]) => ember(addScaled(CRATER, [x, y, z]), r, LAVA_BRIGHT)),
];

/** Breaks out of the ground all around it. */
export const jetRing = (): PartList =>
  radial(
    10,
    (sin, cos, k) => [
      coneSpan([3 * sin, 0, 3 * cos], [3.2 * sin, 0.9 + 0.45 * (k % 2), 3.2 * cos], 0.22, LAVA_BRIGHT, {
        to: LAVA_GLOW,
        glow: 1,
      }),
      coneSpan(
        [2.72 * sin + 0.2 * cos, 0, 2.72 * cos - 0.2 * sin],
        [2.76 * sin + 0.26 * cos, 0.5, 2.76 * cos - 0.26 * sin],
        0.13,
        WHITE_HEAT,
        { to: LAVA_DEEP, seg: 4, glow: 1 },
      ),
      {
        geo: boxGeo(0.42, 0.09, 0.32),
        color: SCUTE,
        pos: [3.42 * sin, 0.16, 3.42 * cos],
        rot: [0.6 * cos, 0, -0.6 * sin],
        paint: noisePainter(0.15, 70 + k),
      },
    ],
    0.314,
  );
