/*
 * Builds the armed monsters as lists of coloured parts, facing +x. Three of them start from the
 * shared `wheelRiderBase` and add headgear or a weapon at fixed heights, so a change to that base
 * can leave these floating. The fourth is drawn from rods between named joints.
 */
import { coloredMesh, domePrim, eyePair, type Point3, RIGHT_ANGLE, rodBetween, wheelRiderBase } from '../kit';
import { ball, block, drum, type MonsterBody, spike } from './shapes';

/** Those who carry arms: the three on wheels and the thin one with the scythe. */

const lancer: MonsterBody = (color, dark) => [
  ...wheelRiderBase(color, dark),
  coloredMesh(domePrim(0.62), 0x8a8a90, { y: 1.75 }),
  spike(0.13, 2.3, 8, 0xdedede, { x: 1.25, y: 1.55, z: 0.4, rz: -RIGHT_ANGLE }),
  drum(0.25, 0.25, 0.08, 10, 0x8a8a90, { x: 0.2, y: 1.55, z: 0.4, rz: RIGHT_ANGLE }),
  ...eyePair(0.5, 1.7, 0.2, 0.14),
];

const gunner: MonsterBody = (color, dark) => [
  ...wheelRiderBase(color, dark),
  drum(0.45, 0.45, 0.06, 12, 0x3a2a1a, { y: 2.12 }),
  drum(0.3, 0.32, 0.3, 10, 0x3a2a1a, { y: 2.28 }),
  block([0.55, 0.16, 0.12], 0x333333, { x: 0.7, y: 1.55, z: 0.45 }),
  block([0.12, 0.25, 0.1], 0x5a3a1a, { x: 0.5, y: 1.42, z: 0.45 }),
  ...eyePair(0.5, 1.75, 0.2, 0.14),
];

/**
 * The handle leans back by 0.3, which brings its upper end to about x -0.06 and y 2.77; the hammer
 * head is centred there. Change the tilt or length and the head must move too.
 */
const smasher: MonsterBody = (color, dark) => [
  ...wheelRiderBase(color, dark),
  drum(0.06, 0.06, 1.4, 6, 0x6b4a2a, { x: 0.15, y: 2.1, z: 0.6, rz: 0.3 }),
  block([0.45, 0.45, 0.8], 0x77777f, { x: -0.05, y: 2.75, z: 0.6 }),
  ...eyePair(0.5, 1.7, 0.2, 0.14, 0xffffff, 0x440000),
];

const HIPS: Point3 = [0, 1.5, 0];
const NECK: Point3 = [0, 2.35, 0];
const HANDS: readonly [Point3, Point3] = [
  [0.55, 1.55, -0.6],
  [0.62, 2.2, 0.6],
];
/**
 * Points along the blade from shaft to tip. The first lies almost at the shaft's upper end, 3.62
 * high, so the two meet.
 */
const SCYTHE: readonly Point3[] = [
  [0.55, 3.6, 0.6],
  [1, 3.72, 0.6],
  [1.45, 3.58, 0.6],
  [1.8, 3.22, 0.6],
  [1.96, 2.78, 0.6],
];

const stick: MonsterBody = (color) => {
  const limb = (from: Point3, joint: Point3, to: Point3, radius: number) => [
    rodBetween(from, joint, radius, color),
    rodBetween(joint, to, radius, color),
  ];
  // The blade thins out toward its tip.
  const width = (k: number) => 0.03 + 0.05 * (1 - k / 4);
  // Dropping the first point makes `SCYTHE[k]` the start of the segment that ends at `to`. Each
  // segment ends at the width the next begins with: 0.08 to 0.0675 for the first, 0.0425 to 0.03
  // for the last.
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

export const RIDERS = { lancer, gunner, smasher, stick };
