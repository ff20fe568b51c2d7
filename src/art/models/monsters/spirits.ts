/*
 * Builds elemental bodies from a few large solids with smaller ones set into them or radiating
 * from them. The given colour fills the main mass, while glow, ice, horns and sparks have fixed
 * colours that stay the same for any monster colour. Spikes point up until they are turned, so the
 * rx and rz values decide where flames, horns and rays aim, and the factor s mirrors them.
 */
import { eyePair, RIGHT_ANGLE } from '../kit';
import {
  around,
  BAT_WING,
  ball,
  block,
  bothSides,
  boulder,
  crystal,
  feet,
  type MonsterBody,
  mouth,
  nugget,
  scowl,
  spike,
  wing,
} from './shapes';

/** Living rock, fire, ice and lightning, and the demon. */

const golem: MonsterBody = (color, dark) => [
  boulder(1, color, { y: 1.15, sy: 1.1 }),
  ...bothSides((s) => [
    boulder(0.55, dark, { y: 1.6, z: 1.05 * s }),
    boulder(0.4, dark, { x: 0.3, y: 0.8, z: 1.25 * s }),
    block([0.4, 0.13, 0.22], 0xff8800, { x: 0.73, y: 1.5, z: 0.28 * s }),
    boulder(0.36, dark, { x: 0.1, y: 0.2, z: 0.5 * s, sy: 0.7 }),
    // Moss grows where the rain stays.
    ball(0.34, 7, 4, 0x6a9a3a, { x: -0.02, y: 2.04, z: 1.05 * s, sy: 0.35 }),
  ]),
  boulder(0.45, 0x5a5a66, { x: 0.15, y: 2.2 }),
  block([0.5, 0.16, 0.95], dark, { x: 0.66, y: 1.7 }),
  block([0.4, 0.22, 0.6], 0xff6600, { x: 0.72, y: 1.02 }),
  ...[-0.16, 0.16].map((z) => block([0.44, 0.24, 0.1], dark, { x: 0.72, y: 1.02, z })),
];

/**
 * A quarter turn about z swings the front edge of the bat's wing upward, so the wings stand behind
 * the back instead of lying flat. The darker shade isn't used: horns, feet and lids have their own
 * dark reds.
 */
const demon: MonsterBody = (color) => [
  ball(1, 16, 12, color, { y: 1.2, sy: 1.15 }),
  ...bothSides((s) => [
    spike(0.24, 1.3, 8, 0x2a0a10, { x: 0.1, y: 2.45, z: 0.58 * s, rx: 0.5 * s }),
    // Wings that stand up behind it.
    wing(BAT_WING, s, 0.08, 0x4a0a1a, {
      x: -0.8,
      y: 1.5,
      z: 0.35 * s,
      rx: -0.45 * s,
      rz: RIGHT_ANGLE,
      sy: 1.5,
      sz: 1.3,
    }),
    spike(0.12, 0.3, 5, 0xfff8e6, { x: 0.98, y: 0.98, z: 0.28 * s }),
  ]),
  block([0.4, 0.15, 0.9], 0x1a0005, { x: 0.85, y: 0.9 }),
  ...feet(0.15, 0.45, 0.34, 0x2a0a10),
  ...eyePair(0.85, 1.55, 0.35, 0.2, 0xffee33, 0xff3300),
  ...scowl(0.85, 1.55, 0.35, 0.2, 0x2a0a10, 0.5),
];

/**
 * The pale inner ball reaches x 0.91 and the outer one 0.85, so the glow breaks through at the
 * face and stays hidden behind. The crest leans back by 0.3 and the tail is turned by half a turn
 * more, so the two point opposite ways along one slant.
 */
const ember: MonsterBody = (color) => [
  ball(0.85, 12, 10, color, { y: 1, sy: 1.1 }),
  ball(0.6, 10, 8, 0xffc040, { x: 0.31, y: 0.85, sy: 1.1 }),
  spike(0.55, 1.3, 8, 0xffc040, { x: -0.15, y: 2, rz: 0.3 }),
  spike(0.3, 0.8, 7, 0xfff2a0, { x: 0.12, y: 1.95, rz: 0.1 }),
  ...bothSides((s) => [
    spike(0.32, 0.9, 6, color, { x: -0.1, y: 1.8, z: 0.48 * s, rz: 0.3, rx: 0.4 * s }),
    spike(0.2, 0.6, 6, color, { x: 0, y: 1.05, z: 0.98 * s, rx: 1.1 * s }),
  ]),
  spike(0.5, 0.9, 8, color, { x: -0.15, y: 0.2, rz: Math.PI + 0.3 }),
  ...eyePair(0.65, 1.2, 0.28, 0.2, 0xfff2a0, 0x331100),
  ...scowl(0.65, 1.2, 0.28, 0.2, 0x8a2a08, 0.45),
  ...mouth(0.82, 0.75, 0.24, 0.4),
];

/**
 * The flat sides of the main crystal slope away from the middle, so the face sits further back
 * than on a round body. At the eyes' height and width the surface is at about x 0.54, and the eyes
 * at 0.6 just clear it.
 */
const frost: MonsterBody = (color, dark) => [
  crystal(0.9, color, { y: 1.1, sy: 1.3 }),
  ...bothSides((s) => [
    crystal(0.35, 0xe8fbff, { x: -0.2, y: 2, z: 0.4 * s, sy: 1.6 }),
    crystal(0.32, 0xe8fbff, { x: -0.1, y: 1.1, z: 0.98 * s, sy: 1.5, rx: 0.5 * s }),
    crystal(0.17, color, { x: 0.15, y: 0.55, z: 0.82 * s, sy: 1.5 }),
  ]),
  crystal(0.3, 0xe8fbff, { x: -0.75, y: 1.35, sy: 1.7, rz: 0.6 }),
  ...eyePair(0.6, 1.25, 0.25, 0.18, 0xffffff, 0x113355),
  ...scowl(0.6, 1.25, 0.25, 0.18, dark, 0.45),
  ...mouth(0.68, 0.86, 0.18, 0.6),
];

const spark: MonsterBody = (color, dark) => [
  nugget(0.8, color, { y: 1 }),
  ...around(6, (a) => {
    // A spike points along y, which is an angle of a quarter turn; taking that off a aims it
    // straight out from the centre. At a = 0 it lies at x 0.85 and points ahead, between the eyes
    // and the mouth.
    const at = { x: 0.85 * Math.cos(a), y: 1 + 0.85 * Math.sin(a), rz: a - Math.PI / 2 };
    // With a length of 0.7 centred 0.85 out, a ray runs from 0.5 to 1.2, so its base is buried in
    // the core of 0.8. This ring is flat in x and y; the side pairs that follow fill the z
    // direction.
    return spike(0.14, 0.7, 4, 0xfff6b0, at);
  }),
  ...bothSides((s) => [
    spike(0.16, 0.75, 4, 0xfff6b0, { y: 1, z: 0.95 * s, rx: RIGHT_ANGLE * s }),
    spike(0.11, 0.5, 4, 0xfff6b0, { y: 1.6, z: 0.62 * s, rx: 0.8 * s }),
    spike(0.11, 0.5, 4, 0xfff6b0, { y: 0.4, z: 0.62 * s, rx: 2.35 * s }),
  ]),
  ...eyePair(0.62, 1.12, 0.27, 0.18, 0xffffff, 0x333300),
  ...scowl(0.62, 1.12, 0.27, 0.18, dark, 0.45),
  ...mouth(0.7, 0.7, 0.2, 0.5),
];

/**
 * monsters.ts spreads this group after the horde, so a key in both would take the body from here.
 */
export const SPIRITS = { golem, demon, ember, frost, spark };
