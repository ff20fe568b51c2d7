/*
 * Builds the elemental monsters and the demon as lists of coloured solids, facing +x like the
 * rest. Most details have fixed colours, so the monster's own colour mainly shows on the main
 * body. Mirrored groups are returned as lists from `bothSides`, which flattens them.
 */
import { eyePair } from '../kit';
import { around, ball, block, bothSides, boulder, crystal, type MonsterBody, nugget, spike } from './shapes';

/** Living rock, fire, ice and lightning, and the demon. */

const golem: MonsterBody = (color, dark) => [
  boulder(1, color, { y: 1.15, sy: 1.1 }),
  ...bothSides((s) => [
    boulder(0.55, dark, { y: 1.6, z: 1.05 * s }),
    boulder(0.4, dark, { x: 0.3, y: 0.8, z: 1.25 * s }),
    block([0.1, 0.12, 0.2], 0xff8800, { x: 0.95, y: 1.45, z: 0.28 * s }),
  ]),
  boulder(0.45, 0x5a5a66, { x: 0.15, y: 2.2 }),
  block([0.08, 0.25, 0.6], 0xff6600, { x: 0.92, y: 0.95 }),
];

const demon: MonsterBody = (color) => [
  ball(1, 16, 12, color, { y: 1.2, sy: 1.15 }),
  ...bothSides((s) => [
    spike(0.22, 1.2, 8, 0x2a0a10, { x: 0.1, y: 2.4, z: 0.55 * s, rx: 0.5 * s }),
    block([0.1, 1.2, 1.6], 0x4a0a1a, { x: -0.8, y: 1.6, z: 1.1 * s, rx: 0.5 * s }),
  ]),
  block([0.4, 0.15, 0.9], 0x1a0005, { x: 0.85, y: 0.9 }),
  ...eyePair(0.85, 1.55, 0.35, 0.2, 0xffee33, 0xff3300),
];

/**
 * The flames share a lean of 0.3 about z, which tips them toward the back. The lowest spike adds
 * half a turn, so the body narrows downward.
 */
const ember: MonsterBody = (color) => [
  ball(0.85, 12, 10, color, { y: 1, sy: 1.1 }),
  spike(0.55, 1.1, 8, 0xffc040, { x: -0.15, y: 1.9, rz: 0.3 }),
  ...bothSides((s) => spike(0.3, 0.7, 6, color, { x: -0.1, y: 1.75, z: 0.45 * s, rz: 0.3, rx: 0.4 * s })),
  spike(0.5, 0.8, 8, color, { x: -0.1, y: 0.25, rz: Math.PI + 0.3 }),
  ...eyePair(0.65, 1.15, 0.28, 0.2, 0xfff2a0, 0x331100),
];

const frost: MonsterBody = (color) => [
  crystal(0.9, color, { y: 1.1, sy: 1.3 }),
  ...bothSides((s) => [
    crystal(0.35, 0xe8fbff, { x: -0.2, y: 2, z: 0.4 * s, sy: 1.6 }),
    crystal(0.3, 0xe8fbff, { x: -0.3, y: 1.1, z: 0.95 * s, sy: 1.4 }),
  ]),
  ...eyePair(0.6, 1.25, 0.25, 0.18, 0xffffff, 0x113355),
];

const spark: MonsterBody = (color) => [
  nugget(0.8, color, { y: 1 }),
  ...around(6, (a) => {
    // A spike points up by default, so a quarter turn is taken off its angle to aim it away from
    // the centre at y 1. At angle 0 it sits at x 0.85 and points along +x.
    const at = { x: 0.85 * Math.cos(a), y: 1 + 0.85 * Math.sin(a), rz: a - Math.PI / 2 };
    return spike(0.14, 0.7, 4, 0xfff6b0, at);
  }),
  ...eyePair(0.62, 1.1, 0.25, 0.18, 0xffffff, 0x333300),
];

export const SPIRITS = { golem, demon, ember, frost, spark };
