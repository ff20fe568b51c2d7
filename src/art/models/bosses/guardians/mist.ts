/*
 * Builds the mist seer as a single geometry: ground fog, robe, hooded torso, arms with an orb, and
 * a ring of stones. Part functions return pieces in model space with +x forward. guardianMist
 * draws fog, robe and stones from one generator in that order, and must tag the fog before
 * anything else enters the list. Cloth colours come from position, which lets the robe and the
 * chest match without sharing data.
 */
import type { BufferGeometry } from 'three';
import { clamp, TAU } from '../../../../core/math';
import { seededRandom } from '../../../../core/rand';
import { hexMix, hexScale, type Parts, type Point3, RIGHT_ANGLE, SIDES, tubeBetween } from '../../kit';
import { hash2, recolorVertices, rockLump, spikeCone, torusArc } from '../bosskit';
import { hemChannels, RigBuilder, riseChannel, STILL, tagRig } from '../rig';
import { ballPart, ellipsoidPart } from '../solids';
import { lathePart, type ProfilePoint, tubeThrough } from '../tubes';
import { MIST_CLIPS } from './clips';

/** The mist seer: an empty hood over a robe that fades into fog, with stones that circle it. */

const ROBE = 0x4a2a6a;
const DARK = 0x241432;
const PALE = 0xc8b8e8;
const GLOW = 0xd890ff;
const ROCK = 0x3a3048;
const VOID = 0x0c0814;
/**
 * The left hand in arm lies at the same z, a little lower and closer to the body, so the orb
 * floats over its raised claws. Move the two together.
 */
const ORB: Point3 = [1.1, 2.95, -0.75];

function robeColor(x: number, y: number, z: number): number {
  // Rounding gives patches of 1/6 radian by 1/5 in height; vertices in one patch share a shade,
  // like worn cloth.
  const cloth = hexScale(ROBE, 0.75 + 0.4 * hash2(Math.round(6 * Math.atan2(z, x)), Math.round(5 * y)));
  // The fade into fog: at y = 0.1 and below the colour is all PALE, at 0.5 it is half cloth, from
  // 0.9 up it is pure cloth. The clamp keeps the mix within 0 and 1.
  return hexMix(PALE, cloth, clamp((y - 0.1) / 0.8, 0, 1));
}

function robe(random: () => number): Parts {
  const profile: ProfilePoint[] = [
    [0.98, 0.3],
    [0.86, 0.8],
    [0.7, 1.4],
    [0.56, 2],
    [0.5, 2.4],
  ];
  const strands = Array.from({ length: 14 }, (_, k) => {
    // The jitter is at most 0.6 of a slot, so strands look uneven but neighbours keep their order
    // and a gap of at least 0.4 slot.
    const a = (TAU * (k + 0.6 * random())) / 14;
    const at: Point3 = [0.93 * Math.cos(a), 0.42, 0.93 * Math.sin(a)];
    return spikeCone(at, [0.25 * Math.cos(a), -1, 0.25 * Math.sin(a)], 0.12, 0.35 + 0.2 * random(), PALE, 4, 0xe8e0f8);
  });
  const runes = Array.from({ length: 9 }, (_, k) => {
    // The nine runes run from -2.8 to 2.8 radians, with k = 4 straight ahead and a gap at the
    // back.
    const a = 0.7 * (k - 4);
    const y = 1.15 + 0.22 * (k % 3);
    // A straight-line match for the robe's profile plus 0.02 to stand clear: at y = 1.4 the first
    // part gives 0.70, the profile's own radius. A new profile needs new numbers here.
    const r = 0.98 - 0.2 * y + 0.02;
    return ellipsoidPart([r * Math.cos(a), y, r * Math.sin(a)], [0.03, 0.09, 0.045], GLOW, { ry: -a });
  });
  // Nine is a whole number, so the folds meet cleanly where the cloth closes.
  return [lathePart(profile, 32, robeColor, { fold: (a) => 1 + 0.05 * Math.cos(9 * a) }), ...strands, ...runes];
}

const chest = (): Parts => [
  lathePart(
    [
      [0.5, 2.35],
      [0.52, 2.7],
      [0.46, 3.02],
      [0.16, 3.2],
    ],
    24,
    robeColor,
  ),
  torusArc(0.5, 0.05, DARK, { y: 2.4, rx: RIGHT_ANGLE }),
];

function hood(): Parts {
  const cowl = ballPart(0.4, DARK, [0, 0, 0], 18, 14).scale(0.95, 1.15, 0.9);
  // Coloured while the cowl is still centred on the origin, since x and y are read from there. The
  // crown at y = 0.46 gets 0.77 of ROBE, the front at x = 0.38 gets 0.21, so the opening looks
  // darkest. After the move to y = 3.5 the clamp would turn it one colour.
  recolorVertices(cowl, (x, y) => hexMix(DARK, ROBE, clamp(0.4 + 0.8 * y - 0.5 * x, 0, 1)));
  return [
    cowl.rotateZ(0.25).translate(-0.04, 3.5, 0),
    tubeThrough(
      [
        [-0.2, 3.85, 0],
        [-0.5, 4.05, 0],
        [-0.85, 3.9, 0.04],
      ],
      (u) => 0.2 * (1.05 - u),
      () => ROBE,
      10,
      8,
    ),
    ellipsoidPart([0.15, 3.46, 0], [0.24, 0.29, 0.25], VOID),
    ...SIDES.map((s) => ellipsoidPart([0.37, 3.52, 0.1 * s], [0.03, 0.045, 0.06], GLOW, { rx: 0.3 * s })),
    torusArc(0.34, 0.035, ROBE, { x: 0.2, y: 3.48, ry: RIGHT_ANGLE, rx: 0.1 }, 22),
    torusArc(0.62, 0.02, GLOW, { x: -0.2, y: 3.6, ry: RIGHT_ANGLE, rx: 0.4 }, 22, 4.2),
  ];
}

function arm(side: number): Parts {
  const shoulder: Point3 = [0, 3.05, 0.48 * side];
  const elbow: Point3 = [0.35, 2.62, 0.78 * side];
  // The left hand is raised to hold up the orb, the right one hangs lower; the claws follow,
  // pointing up on the left and down on the right.
  const hand: Point3 = side < 0 ? [0.88, 2.78, -0.75] : [0.82, 2.5, 0.7];
  const claws = [-1, 0, 1].map((k) => {
    const root: Point3 = [hand[0] + 0.06, hand[1], hand[2] + 0.06 * k];
    return spikeCone(root, [1, side < 0 ? 0.5 : -0.4, 0.35 * k], 0.025, 0.22, PALE, 5, GLOW);
  });
  return [
    tubeBetween(shoulder, elbow, 0.16, 0.17, ROBE, 10),
    tubeBetween(elbow, hand, 0.17, 0.26, hexScale(ROBE, 0.85), 10),
    ballPart(0.09, VOID, hand, 8, 6),
    ...claws,
  ];
}

const orb = (): Parts => [
  ballPart(0.2, GLOW, ORB, 14, 10),
  ballPart(0.1, 0xffffff, [ORB[0] + 0.13, ORB[1] + 0.05, ORB[2]], 10, 8),
  torusArc(0.3, 0.018, GLOW, { x: ORB[0], y: ORB[1], z: ORB[2], rx: 1.2 }),
  torusArc(0.34, 0.014, PALE, { x: ORB[0], y: ORB[1], z: ORB[2], rx: 1.9, ry: 0.6 }),
];

const stones = (random: () => number): Parts =>
  Array.from({ length: 8 }, (_, k) => {
    // A slot is about 0.785 radians wide and the jitter at most 0.2, so the stones cannot bunch up
    // on one side.
    const [a, r] = [(TAU * k) / 8 + 0.2 * random(), 1.25 + 0.3 * random()];
    const at: Point3 = [r * Math.cos(a), 1.7 + 1.3 * random(), r * Math.sin(a)];
    return rockLump(at, 0.12 + 0.1 * random(), ROCK, { ry: TAU * random() }, 0, 0.12, GLOW);
  });

const puffs = (random: () => number): Parts =>
  Array.from({ length: 24 }, () => {
    // The square root spreads the puffs evenly over the disc: a draw of 0.25 gives half the
    // radius, which encloses a quarter of the area. Without it they would crowd at the centre.
    const [a, r, size] = [TAU * random(), 1.3 * Math.sqrt(random()), 0.2 + 0.22 * random()];
    const at: Point3 = [r * Math.cos(a), 0.1 + 0.12 * random(), r * Math.sin(a)];
    return ellipsoidPart(at, [size, 0.4 * size, size], hexMix(PALE, 0xffffff, 0.5 * random()));
  });

export function guardianMist(): BufferGeometry {
  const random = seededRandom(73);
  const parts: Parts = [];
  const rig = new RigBuilder(parts);
  const add = (more: Parts) => (): void => void parts.push(...more);
  const body = rig.bone('govde', [0, 2.4, 0], undefined, 0.4);
  const neck = rig.bone('bas', [0.05, 3.3, 0], body, 0.1);
  const right = rig.bone('kolR', [0, 3.1, 0.5], body);
  const left = rig.bone('kolL', [0, 3.1, -0.5], body);
  // It has no parent, unlike the arms and the neck, so the ring does not inherit the body's
  // movements.
  const ring = rig.bone('taslar', [0, 2.2, 0]);
  // The fog stays where it lies while he rises and sinks.
  add(puffs(random))();
  // The list holds nothing but fog at this moment. Called after the next line, this would hand
  // over the robe as well.
  tagRig(parts, 0, STILL);
  add(robe(random))();
  rig.on(body, add(chest()));
  rig.on(neck, add(hood()));
  rig.on(right, add(arm(1)));
  // The orb shares the left arm's bone and stays above the hand through an attack.
  rig.on(left, add([...arm(-1), ...orb()]));
  rig.on(ring, add(stones(random)));
  return rig.merge({ kind: 'hover', lean: 0, bob: 0, atk: MIST_CLIPS }, [
    ...hemChannels(1.3, 0.3, 0.12),
    riseChannel(0.12),
  ]);
}
