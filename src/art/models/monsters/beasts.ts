/*
 * Puts creatures together from coloured solids in one shared space, where x runs ahead, y up and z
 * to the sides. A body function takes the monster's colour and its darker shade and returns a flat
 * list of fresh parts, which `build` in monsters.ts joins into one model. Paired parts come from
 * `bothSides` with s as -1 or 1: a z offset, or an rx that tips a part outward, needs the factor
 * s, or both copies go the same way.
 */
import { eyePair, hexLighten, hexScale, RIGHT_ANGLE, rodBetween } from '../kit';
import {
  BAT_WING,
  ball,
  block,
  bothSides,
  boulder,
  drum,
  type MonsterBody,
  mouth,
  scowl,
  spike,
  type WingOutline,
  wing,
} from './shapes';

/** Wings, tusks and a club. */

const bat: MonsterBody = (color, dark) => [
  ball(0.6, 10, 8, color, { y: 0.6 }),
  ball(0.44, 8, 6, hexLighten(color, 0.35), { x: 0.16, y: 0.34, sy: 0.8 }),
  ...bothSides((s) => [
    wing(BAT_WING, s, 0.05, dark, { x: -0.05, y: 0.78, z: 0.42 * s, rx: -0.3 * s }),
    rodBetween([0.2, 0.8, 0.4 * s], [0.4, 1.08, 1 * s], 0.07, color, 0.05),
    rodBetween([0.4, 1.08, 1 * s], [-0.05, 1.24, 1.8 * s], 0.05, color, 0.02),
    spike(0.19, 0.55, 5, color, { y: 1.22, z: 0.28 * s, rx: 0.25 * s }),
    spike(0.06, 0.24, 4, dark, { x: 0.05, y: -0.02, z: 0.2 * s, rx: Math.PI }),
  ]),
  ...eyePair(0.45, 0.72, 0.2, 0.14, 0xffee55, 0x330000),
  ...scowl(0.45, 0.72, 0.2, 0.14, dark),
  ...mouth(0.56, 0.5, 0.2, 0.7),
];

/**
 * Long tips alternate with notches to give the ragged feather edge: out 1.8 drops to 1.52, then
 * rises to 1.62. The points must stay in order around the edge, or the outline crosses itself.
 * Both ends have out 0, so the closing edge runs along the root.
 */
const HAWK_WING: WingOutline = [
  [0.42, 0],
  [0.55, 0.6],
  [0.42, 1.2],
  [0.08, 1.8],
  [-0.05, 1.52],
  [-0.22, 1.62],
  [-0.28, 1.28],
  [-0.48, 1.3],
  [-0.48, 0.95],
  [-0.66, 0.9],
  [-0.56, 0.45],
  [-0.6, 0],
];

/**
 * Half a tail, with its straight edge on the middle line. The hawk places both halves without a z,
 * so they meet there and form one fan.
 */
const TAIL: WingOutline = [
  [0, 0],
  [0, 0.16],
  [-0.75, 0.5],
  [-0.72, 0.28],
  [-0.9, 0.2],
  [-0.85, 0],
];

/**
 * The covering wing is thicker (0.1 against 0.05) and 0.02 higher, so at the root its top lies at
 * 0.85 over 0.805 and the two surfaces don't coincide.
 */
const hawk: MonsterBody = (color, dark) => [
  ball(0.6, 12, 8, color, { y: 0.6, sx: 1.4 }),
  ball(0.45, 10, 7, 0xf0e6d0, { x: 0.28, y: 0.48, sx: 1.2 }),
  ...bothSides((s) => [
    wing(HAWK_WING, s, 0.05, dark, { x: -0.05, y: 0.78, z: 0.4 * s, rx: -0.22 * s }),
    // Shorter feathers lie over the long ones.
    wing(HAWK_WING, s, 0.1, color, { x: 0.08, y: 0.8, z: 0.4 * s, rx: -0.22 * s, sx: 0.75, sz: 0.68 }),
    wing(TAIL, s, 0.06, dark, { x: -0.6, y: 0.64 }),
    spike(0.07, 0.26, 4, 0xffc020, { x: 0.1, y: -0.02, z: 0.22 * s, rx: Math.PI }),
  ]),
  ball(0.38, 10, 8, 0xf0e6d0, { x: 0.75, y: 0.85 }),
  spike(0.14, 0.42, 6, 0xffc020, { x: 1.18, y: 0.76, rz: -RIGHT_ANGLE - 0.35 }),
  ...eyePair(0.95, 0.95, 0.18, 0.1, 0xffdd33, 0x111111),
  ...scowl(0.95, 0.95, 0.18, 0.1, dark, 0.5),
];

/**
 * The arms differ, so they are placed one by one. The club is 1.5 long, centred at (0.97, 2.17)
 * and leaning 0.29 forward: its lower end falls at about (0.76, 1.45), in the raised hand, and its
 * upper end at (1.18, 2.89), inside the stone. Move hand, club and stone together.
 */
const giant: MonsterBody = (color, dark) => {
  const hair = hexScale(color, 0.45);
  return [
    ...bothSides((s) => [
      drum(0.26, 0.3, 0.95, 8, dark, { y: 0.48, z: 0.38 * s }),
      block([0.55, 0.18, 0.42], 0x4a3424, { x: 0.08, y: 0.09, z: 0.38 * s }),
      ball(0.34, 9, 7, color, { x: 0.05, y: 2.1, z: 0.72 * s }),
    ]),
    drum(0.62, 0.7, 0.42, 10, 0x6a4a2c, { y: 1.05 }),
    ball(0.82, 12, 9, color, { y: 1.6, sx: 0.85, sz: 1.05 }),
    ball(0.42, 10, 8, color, { x: 0.32, y: 1.42, sx: 0.7, sy: 0.85 }),
    drum(0.2, 0.24, 1.09, 8, color, { x: 0.08, y: 1.58, z: -0.86, rx: 0.26 }),
    ball(0.24, 8, 6, color, { x: 0.12, y: 1, z: -1.02 }),
    drum(0.2, 0.24, 0.96, 8, color, { x: 0.4, y: 1.78, z: 0.95, rz: 0.82 }),
    ball(0.24, 8, 6, color, { x: 0.75, y: 1.45, z: 0.95 }),
    drum(0.09, 0.13, 1.5, 6, 0x6b4a2a, { x: 0.97, y: 2.17, z: 0.95, rz: -0.29 }),
    boulder(0.42, 0x8a8478, { x: 1.19, y: 2.85, z: 0.95 }),
    ball(0.4, 10, 8, color, { x: 0.22, y: 2.55, sy: 0.95 }),
    block([0.2, 0.12, 0.6], hair, { x: 0.5, y: 2.68 }),
    spike(0.32, 0.35, 7, hair, { x: 0.1, y: 2.95 }),
    block([0.12, 0.16, 0.36], 0x3a1a10, { x: 0.58, y: 2.38 }),
    ...eyePair(0.55, 2.56, 0.15, 0.09, 0xffffff, 0x221100),
  ];
};

/**
 * The tusk is a drum and a spike that meet near (1.95, 0.95), both 0.085 in radius there, so the
 * bend shows no step.
 */
const mammoth: MonsterBody = (color, dark) => [
  ...[0.55, -0.55].flatMap((x) => bothSides((s) => drum(0.24, 0.27, 0.9, 8, dark, { x, y: 0.45, z: 0.42 * s }))),
  ball(1, 14, 10, color, { y: 1.35, sx: 1.2, sy: 0.85, sz: 0.85 }),
  ball(0.62, 12, 8, color, { x: 0.15, y: 1.95, sx: 1.1, sy: 0.8 }),
  ball(0.5, 12, 8, color, { x: 1.15, y: 1.55 }),
  drum(0.15, 0.19, 0.48, 8, color, { x: 1.64, y: 1.23, rz: 0.36 }),
  drum(0.1, 0.15, 0.45, 8, color, { x: 1.75, y: 0.78, rz: 0.13 }),
  ...bothSides((s) => [
    ball(0.34, 8, 6, dark, { x: 1, y: 1.6, z: 0.48 * s, sx: 0.35 }),
    drum(0.085, 0.1, 0.64, 6, 0xf0e6cc, { x: 1.7, y: 1.15, z: 0.3 * s, rz: -2.24 }),
    spike(0.085, 0.61, 6, 0xf0e6cc, { x: 2.12, y: 1.2, z: 0.36 * s, rz: -0.61 }),
  ]),
  // Shaggy hair hangs from its flanks and over its brow.
  ...[-0.8, -0.42, -0.04, 0.34, 0.7].flatMap((x, i) =>
    bothSides((s) => {
      // Follows the oval of the body, 1.2 long to each end, so the hair stays on the flank: z is
      // 0.76 near the middle and 0.57 at x -0.8. An x beyond 1.2 would give NaN.
      const z = 0.76 * s * Math.sqrt(1 - (x / 1.2) ** 2);
      // Odd strands hang 0.1 lower, and the term with s turns the tips outward on both flanks.
      return spike(0.27, 0.75, 5, dark, { x, y: 0.92 - 0.1 * (i % 2), z, rx: Math.PI - 0.12 * s, sz: 0.45 });
    }),
  ),
  ball(0.36, 9, 6, dark, { x: 1.1, y: 1.9, sx: 1.1, sy: 0.6 }),
  spike(0.08, 0.4, 5, dark, { x: -1.25, y: 1.25, rz: 2.2 }),
  ...eyePair(1.5, 1.7, 0.3, 0.07, 0xffffff, 0x1a0e06),
];

export const BEASTS = { bat, hawk, giant, mammoth };
