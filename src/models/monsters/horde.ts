/*
 * Builds the bodies of the common monsters as lists of coloured solids, leaving the joining to the
 * caller. Each body takes the monster's own colour and its darker shade, though some ignore the
 * second. The bodies face +x, with y up and z across, so eyes and mouths sit at positive x. Paired
 * parts come from `bothSides`, which hands over -1 or 1 to mirror both position and tilt.
 */
import { coloredMesh, domePrim, eyePair, RIGHT_ANGLE } from '../kit';
import { around, ball, block, bothSides, boulder, crystal, drum, type MonsterBody, nugget, spike } from './shapes';

/** The common horde: round, horned and spiked things that run at the walls. */

const blob: MonsterBody = (color) => [ball(1, 14, 10, color, { y: 0.75, sy: 0.78 }), ...eyePair(0.72, 0.95, 0.32)];

/**
 * Multiplying both z and rx by the side makes the horns lean outward as a mirrored pair; with a
 * fixed rx both would lean the same way.
 */
const runner: MonsterBody = (color, dark) => [
  ball(0.85, 12, 8, color, { y: 0.8, sx: 1.15 }),
  ...bothSides((s) => spike(0.25, 0.7, 6, dark, { x: -0.1, y: 1.55, z: 0.35 * s, rx: 0.3 * s })),
  ...eyePair(0.7, 0.95, 0.28, 0.2),
];

/**
 * The quarter turn lays the drum along x with its bottom end in front, so the muzzle is the wider
 * end, 0.3 against 0.22.
 */
const spitter: MonsterBody = (color, dark) => [
  crystal(1, color, { y: 1, sy: 1.1 }),
  drum(0.22, 0.3, 0.8, 8, dark, { x: 0.85, y: 0.95, rz: RIGHT_ANGLE }),
  ...eyePair(0.55, 1.35, 0.3, 0.2),
];

const brute: MonsterBody = (color, dark) => [
  boulder(1, color, { y: 0.95, sx: 1.05, sy: 0.9 }),
  ...bothSides((s) => spike(0.18, 0.6, 6, 0xf2e6c8, { x: 0.3, y: 1.75, z: 0.45 * s, rx: 0.4 * s })),
  block([0.5, 0.35, 1.3], dark, { x: 0.65, y: 0.5 }),
  ...eyePair(0.8, 1.2, 0.3, 0.18, 0xffe0e0, 0x660000),
];

const charger: MonsterBody = (color, dark) => [
  ball(1, 12, 8, color, { y: 0.85, sx: 1.2, sy: 0.85 }),
  spike(0.3, 1, 8, 0xf5f0e0, { x: 1.35, y: 0.95, rz: -RIGHT_ANGLE }),
  block([0.3, 0.2, 1.6], dark, { x: -0.2, y: 1.55 }),
  ...eyePair(0.85, 1.15, 0.38, 0.19),
];

const splitter: MonsterBody = (color, dark) => [
  nugget(1, color, { y: 1 }),
  nugget(0.45, dark, { x: -0.3, y: 1.7 }),
  ...eyePair(0.78, 1.15, 0.32, 0.2),
];

const mini: MonsterBody = (color) => [ball(1, 10, 7, color, { y: 0.8, sy: 0.8 }), ...eyePair(0.7, 0.95, 0.35, 0.28)];

/**
 * The bar is 2.02 long inside a ball 2 across, so just its two tips show at the sides. The fuse
 * starts at 1.85, a little below the ball's top at 2, to leave no gap.
 */
const exploder: MonsterBody = (color) => [
  ball(1, 14, 10, color, { y: 1 }),
  drum(0.12, 0.12, 0.6, 6, 0x222222, { y: 2.15 }),
  ball(0.2, 8, 6, 0xffe066, { y: 2.5 }),
  block([0.2, 0.2, 2.02], 0x333333, { y: 1 }),
  ...eyePair(0.8, 1.25, 0.32, 0.2, 0xffffff, 0xaa0000),
];

const crusher: MonsterBody = (color, dark) => [
  block([1.8, 1.6, 1.8], color, { y: 1 }),
  block([0.9, 0.7, 1.2], dark, { x: 0.8, y: 0.55 }),
  ...[-0.7, 0, 0.7].map((z) => spike(0.25, 0.8, 6, 0xdddddd, { y: 2.1, z })),
  ...bothSides((s) => spike(0.25, 0.8, 6, 0xdddddd, { y: 1.3, z: 1.1 * s, rx: RIGHT_ANGLE * s })),
  ...eyePair(0.92, 1.35, 0.4, 0.2, 0xffee55, 0xff2200),
];

/** The crystals on the shell: where, how far they lean, how large. */
const SHELL_CRYSTALS = [
  [0.1, 0, 0, 1],
  [-0.45, 0.35, 0.5, 0.75],
  [-0.4, -0.4, -0.45, 0.7],
  [0.45, 0.4, -0.3, 0.65],
  [0.4, -0.45, 0.35, 0.6],
  [-0.85, 0, 0.1, 0.5],
] as const;

const turtle: MonsterBody = (color, dark) => [
  coloredMesh(domePrim(1), color, { y: 0.4, sx: 1.3, sy: 0.72, sz: 1.15 }),
  drum(1.32, 1.36, 0.16, 16, dark, { y: 0.42, sz: 0.88 }),
  ...[0.75, -0.7].flatMap((x) => bothSides((s) => drum(0.2, 0.26, 0.5, 8, dark, { x, y: 0.22, z: 0.72 * s }))),
  ball(0.36, 10, 8, dark, { x: 1.5, y: 0.6, sx: 1.25, sy: 0.9 }),
  spike(0.12, 0.4, 6, dark, { x: -1.45, y: 0.38, rz: RIGHT_ANGLE }),
  ...SHELL_CRYSTALS.map(([x, z, tilt, k]) => {
    // Height of the dome above this spot, from the ellipsoid equation. The factor 0.7 stays just
    // under the dome's 0.72, and the max keeps the root from turning into NaN for a spot beyond
    // the rim. For the first crystal this gives about 1.10.
    const shell = 0.4 + 0.7 * Math.sqrt(Math.max(0, 1 - (x / 1.3) ** 2 - (z / 1.15) ** 2));
    return crystal(0.2, 0xb58cff, { x, y: shell + 0.3 * k, z, sy: 1.6 + 1.4 * k, rz: tilt, rx: 0.4 * tilt });
  }),
  ...eyePair(1.82, 0.7, 0.18, 0.09),
];

const queen: MonsterBody = (color, dark) => [
  ball(1, 14, 10, color, { y: 0.95, sx: 1.25, sy: 0.9 }),
  ball(0.55, 10, 8, dark, { x: -1.05, y: 0.8, sx: 1.2 }),
  ...around(5, (a) => spike(0.14, 0.45, 5, 0xffd23a, { x: 0.1 + 0.35 * Math.cos(a), y: 1.95, z: 0.35 * Math.sin(a) })),
  drum(0.4, 0.4, 0.15, 10, 0xffd23a, { x: 0.1, y: 1.72 }),
  ...eyePair(0.95, 1.2, 0.35, 0.2, 0xffffff, 0x113322),
];

/**
 * The half turn about z points the teeth down: they span 1.3 to 1.1 and so hang from the mouth's
 * upper edge at 1.25.
 */
const glutton: MonsterBody = (color, dark) => [
  ball(1, 16, 12, color, { y: 1, sx: 1.05, sy: 0.95 }),
  ball(0.7, 12, 8, 0xc8d890, { x: 0.35, y: 0.8, sx: 0.8, sy: 0.9 }),
  block([0.35, 0.4, 1.1], 0x3a0a0a, { x: 0.88, y: 1.05 }),
  ...[-0.4, -0.13, 0.13, 0.4].map((z) => spike(0.08, 0.2, 4, 0xffffff, { x: 1.02, y: 1.2, z, rz: Math.PI })),
  ...eyePair(0.75, 1.6, 0.35, 0.18, 0xffffff, 0x223300),
  ...bothSides((s) => ball(0.28, 8, 6, dark, { x: 0.1, y: 0.15, z: 0.55 * s, sx: 1.4, sy: 0.6 })),
];

export const HORDE = {
  blob,
  runner,
  spitter,
  brute,
  charger,
  splitter,
  mini,
  exploder,
  crusher,
  turtle,
  queen,
  glutton,
};
