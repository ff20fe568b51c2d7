/*
 * Builds armed figures in which weapon, hand and arm are separate parts that meet only because
 * their coordinates agree. Three of them start from `wheelRiderBase` and add headgear, arms and a
 * weapon; `arm` runs from a fixed shoulder to the hand point it is given, so a moved weapon needs
 * a moved hand. The fourth has no such base and is strung from rods between named joints.
 */
import { coloredMesh, domePrim, eyePair, type Point3, RIGHT_ANGLE, rodBetween, wheelRiderBase } from '../kit';
import { ball, block, bothSides, drum, type MonsterBody, mouth, scowl, spike } from './shapes';

/** Those who carry arms: the three on wheels and the thin one with the scythe. */

/** An arm from the round body to what it holds. */
const arm = (side: -1 | 1, hand: Point3, color: number, glove: number) => [
  rodBetween([0, 1.6, 0.5 * side], hand, 0.13, color, 0.11),
  ball(0.17, 8, 6, glove, { x: hand[0], y: hand[1], z: hand[2] }),
];

/**
 * The lance lies along x from 0.1 to 2.4 at the height and z of the right hand, (0.42, 1.45,
 * 0.62), with the guard just ahead of the glove. The shield's discs share one axis and step
 * forward, fronts at 0.64 and 0.66, so the coloured one shows.
 */
const lancer: MonsterBody = (color, dark) => [
  ...wheelRiderBase(color, dark),
  coloredMesh(domePrim(0.64), 0x8a8a90, { y: 1.78 }),
  drum(0.66, 0.68, 0.1, 14, 0x5a5a62, { y: 1.8 }),
  // A crest, and a shield on the other arm.
  ...[0.3, 0, -0.3].map((x) => spike(0.14, 0.5, 5, color, { x, y: 2.5 - 0.5 * x * x, rz: -0.6 * x, sz: 0.5 })),
  spike(0.13, 2.3, 8, 0xdedede, { x: 1.25, y: 1.45, z: 0.62, rz: -RIGHT_ANGLE }),
  drum(0.28, 0.2, 0.12, 10, 0x8a8a90, { x: 0.62, y: 1.45, z: 0.62, rz: -RIGHT_ANGLE }),
  ...arm(1, [0.42, 1.45, 0.62], color, dark),
  ...arm(-1, [0.45, 1.4, -0.55], color, dark),
  drum(0.42, 0.42, 0.08, 12, 0x8a8a90, { x: 0.6, y: 1.35, z: -0.58, rz: RIGHT_ANGLE }),
  drum(0.32, 0.32, 0.1, 12, color, { x: 0.61, y: 1.35, z: -0.58, rz: RIGHT_ANGLE }),
  ball(0.11, 8, 5, 0xe2b23a, { x: 0.66, y: 1.35, z: -0.58 }),
  ...eyePair(0.52, 1.62, 0.2, 0.14),
  ...mouth(0.56, 1.38, 0.15, 0.6),
];

/**
 * The second arm starts at z -0.5 and crosses the middle to z 0.4, where it meets the gun from the
 * other side. The muzzle starts at x 1.28, before the barrel ends at 1.3, so no gap opens.
 */
const gunner: MonsterBody = (color, dark) => [
  ...wheelRiderBase(color, dark),
  drum(0.56, 0.56, 0.06, 14, 0x3a2a1a, { y: 2.12 }),
  drum(0.32, 0.38, 0.36, 10, 0x3a2a1a, { y: 2.3 }),
  drum(0.39, 0.4, 0.08, 10, 0xd8a640, { y: 2.18 }),
  // Two hands on a long gun.
  rodBetween([0.25, 1.42, 0.62], [1.3, 1.5, 0.5], 0.08, 0x333333),
  rodBetween([1.28, 1.5, 0.5], [1.45, 1.51, 0.48], 0.12, 0x222222, 0.15),
  block([0.45, 0.2, 0.12], 0x6a4426, { x: 0.22, y: 1.36, z: 0.63, rz: 0.2 }),
  ...arm(1, [0.42, 1.34, 0.6], color, dark),
  ...arm(-1, [0.85, 1.38, 0.4], color, dark),
  ...eyePair(0.5, 1.78, 0.2, 0.14),
  ...scowl(0.5, 1.78, 0.2, 0.14, dark, 0.35),
  ...bothSides((s) => ball(0.15, 7, 5, 0x3a2a1a, { x: 0.58, y: 1.56, z: 0.12 * s, sx: 0.5, sy: 0.5, rx: 0.45 * s })),
];

/**
 * Handle, head and bands share a lean of 0.3. The handle's upper end comes out at about (0.1,
 * 2.82), the centre of the head, and the hand at (0.46, 1.68) lies on its line; change the lean
 * and all of these must be worked out again.
 */
const smasher: MonsterBody = (color, dark) => [
  ...wheelRiderBase(color, dark),
  ...bothSides((s) => spike(0.15, 0.55, 6, 0xf2e6c8, { y: 2.2, z: 0.36 * s, rx: 0.6 * s })),
  drum(0.07, 0.07, 1.5, 6, 0x6b4a2a, { x: 0.32, y: 2.1, z: 0.72, rz: 0.3 }),
  block([0.48, 0.48, 0.84], 0x77777f, { x: 0.1, y: 2.82, z: 0.72, rz: 0.3 }),
  ...bothSides((s) => block([0.54, 0.54, 0.12], 0x4a4a54, { x: 0.1, y: 2.82, z: 0.72 + 0.36 * s, rz: 0.3 })),
  ...arm(1, [0.46, 1.68, 0.7], color, dark),
  ...arm(-1, [0.5, 1.3, -0.62], color, dark),
  ...eyePair(0.5, 1.74, 0.2, 0.14, 0xffffff, 0x440000),
  ...scowl(0.5, 1.74, 0.2, 0.14, dark, 0.5),
  ...mouth(0.55, 1.44, 0.24, 0.6),
];

/**
 * Both legs and the spine start here, which keeps the figure joined at the hip.
 */
const HIPS: Point3 = [0, 1.5, 0];
const NECK: Point3 = [0, 2.35, 0];
/**
 * The first hand hangs free at z -0.6. The second lies on the scythe's shaft, which passes x 0.63
 * and z 0.62 at that height.
 */
const HANDS: readonly [Point3, Point3] = [
  [0.55, 1.55, -0.6],
  [0.62, 2.2, 0.6],
];
/**
 * From the top of the shaft to the tip, at one z so the blade stays flat. Five points make four
 * pieces, and the 4 in `width` counts on that.
 */
const SCYTHE: readonly Point3[] = [
  [0.55, 3.6, 0.6],
  [1, 3.72, 0.6],
  [1.45, 3.58, 0.6],
  [1.8, 3.22, 0.6],
  [1.96, 2.78, 0.6],
];

/**
 * Uses one colour for the whole body and ignores the darker shade. Each blade piece ends at the
 * width where the next begins: 0.08 to 0.0675 first, 0.03 at the tip.
 */
const stick: MonsterBody = (color) => {
  // Two rods through a shared joint, so knees and elbows bend without a gap.
  const limb = (from: Point3, joint: Point3, to: Point3, radius: number) => [
    rodBetween(from, joint, radius, color),
    rodBetween(joint, to, radius, color),
  ];
  // The blade thins out toward its tip.
  const width = (k: number) => 0.03 + 0.05 * (1 - k / 4);
  return [
    rodBetween(HIPS, [0, 2.6, 0], 0.08, color),
    ...limb(HIPS, [0.18, 0.78, -0.3], [0, 0.06, -0.45], 0.07),
    ...limb(HIPS, [-0.12, 0.78, 0.3], [0.05, 0.06, 0.45], 0.07),
    block([0.36, 0.1, 0.18], color, { x: 0.1, y: 0.05, z: -0.45 }),
    block([0.36, 0.1, 0.18], color, { x: 0.15, y: 0.05, z: 0.45 }),
    ...limb(NECK, [0.2, 1.85, -0.55], HANDS[0], 0.06),
    ...limb(NECK, [0.3, 2, 0.55], HANDS[1], 0.06),
    ...HANDS.map(([x, y, z]) => ball(0.1, 8, 6, color, { x, y, z })),
    ball(0.38, 14, 10, color, { y: 2.95, sy: 1.08 }),
    block([0.05, 0.05, 0.22], 0x1a1418, { x: 0.36, y: 2.78 }),
    ...eyePair(0.3, 3, 0.14, 0.1, 0x111111, 0xff2a2a),
    rodBetween([0.75, 0.1, 0.65], [0.55, 3.62, 0.6], 0.05, 0x3a2a20),
    ...SCYTHE.slice(1).map((to, k) => rodBetween(SCYTHE[k] ?? to, to, width(k), 0xc8d0d8, width(k + 1))),
  ];
};

/**
 * These keys are the kind names by which `build` finds the bodies; a name it can't find gives a
 * plain ball.
 */
export const RIDERS = { lancer, gunner, smasher, stick };
