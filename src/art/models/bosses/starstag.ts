/*
 * Builds the stag as a list of coloured parts and merges them into one skinned geometry that can
 * walk. A single spine curve carries both the trunk and the constellations, so the stars stay on
 * the coat when the curve changes. While parts are added, the rig tags them with a bone and with
 * the channels that move them; whatever is still without a bone goes to the haunch just before the
 * merge. Spots and motes come from hashes and a seeded generator, not from chance.
 */
import type { BufferGeometry } from 'three';
import { WHITE } from '../../../core/color';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexMix,
  hexScale,
  lerpPoint,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { directionTo, glowing, hash2, recolorVertices, spikeCone, standAlong, toArray3, torusArc } from './bosskit';
import { STAG_CLIPS } from './realmclips';
import { legChannels, RigBuilder, ROOT, swayChannel, turnChannel } from './rig';
import { ballPart, ellipsoidPart, gemPart } from './solids';
import { type Frame, framePoint, splineFrames, tubeOnFrames, tubeThrough } from './tubes';

/** The star stag: the night sky on its flanks, and a star on every point of its antlers. */

const VIOLET = 0x7a6cc0;
/**
 * This colour and the next three are also handed to the glow step at the end, so a change here
 * affects both paint and light.
 */
const GOLD = 0xffd27a;
const STAR = 0xfff6c8;
const CYAN = 0xaff4ff;
const LINE = 0xd8f8ff;
const IVORY = 0xe2d6b0;
const HOOF = 0x2a2440;

// Body

const girth = (u: number): number =>
  0.2 +
  0.2 * smoothstep(0, 0.16, u) -
  0.04 * smoothstep(0.2, 0.45, u) +
  0.07 * smoothstep(0.5, 0.8, u) -
  0.12 * smoothstep(0.88, 1, u);

function body(spine: readonly Frame[], color: number): BufferGeometry[] {
  const tube = tubeOnFrames(
    spine,
    girth,
    (u, angle) => {
      // The cosine of the angle around the tube picks the coat: white near -1, the given colour
      // between, violet near 1.
      const a = Math.cos(angle);
      const coat = hexMix(hexMix(WHITE, color, smoothstep(-0.75, -0.2, a)), VIOLET, 0.85 * smoothstep(0.35, 0.95, a));
      // Cuts the coat into cells, 46 along the spine and 4 to a radian around it, and lights those
      // whose hash passes 0.9. The limit on the cosine keeps stars off the white underside.
      const star = a > -0.1 && hash2(Math.floor(46 * u), Math.floor(4 * (angle + 7))) > 0.9;
      return star ? hexMix(coat, WHITE, 0.7) : coat;
    },
    22,
    0.84,
  );
  // Covers the rear end of the tube, fading by height from white at 1.2 to violet at 1.55.
  const rump = recolorVertices(ellipsoidPart([-0.9, 1.34, 0], [0.22, 0.22, 0.185], color), (_x, y) =>
    hexMix(WHITE, VIOLET, smoothstep(1.2, 1.55, y)),
  );
  return [tube, rump];
}

/**
 * Place along the spine from 0 to 1, and radians turned away from the middle of the flank.
 */
type Constellation = readonly (readonly [u: number, turn: number])[];

const CONSTELLATIONS: Readonly<Record<-1 | 1, Constellation>> = {
  [1]: [
    [0.14, 0.6],
    [0.27, 0.3],
    [0.4, 0.5],
    [0.52, 0.2],
    [0.64, 0.42],
    [0.76, 0.22],
    [0.46, -0.2],
  ],
  [-1]: [
    [0.1, 0.4],
    [0.24, 0.6],
    [0.4, 0.25],
    [0.55, 0.5],
    [0.7, 0.28],
    [0.36, -0.15],
  ],
};
/**
 * Pairs of indices into a constellation. They go up to 5, so each side needs at least six stars.
 */
const JOINED = [
  [0, 1],
  [1, 2],
  [2, 3],
  [3, 4],
  [2, 5],
] as const;

function constellation(spine: readonly Frame[], t: -1 | 1): BufferGeometry[] {
  // The 48 must match the number of steps the spine is made with: 0.4 gives 19.2 and so frame 19.
  // A star stands at 1.03 of the girth, just clear of the coat, and 0.84 repeats the flattening of
  // the trunk.
  const stars = CONSTELLATIONS[t].map(([u, g]) =>
    toArray3(framePoint(spine[Math.round(48 * u)] as Frame, t * (RIGHT_ANGLE - g), 1.03 * girth(u), 0.84)),
  );
  return [
    ...stars.map((at, i) => ballPart(i % 3 ? 0.022 : 0.032, CYAN, at, 6, 5)),
    ...JOINED.map(([a, b]) => tubeBetween(stars[a] as Point3, stars[b] as Point3, 0.006, 0.006, LINE, 4)),
  ];
}

// Legs

interface Leg {
  /**
   * From top to bottom; the hip is also the pivot about which the leg swings.
   */
  readonly joints: readonly [hip: Point3, knee: Point3, ankle: Point3, hoof: Point3];
  readonly thigh: number;
}

/** Its right foreleg is lifted. */
const LEGS: readonly Leg[] = [
  {
    joints: [
      [0.55, 1.05, -0.2],
      [0.6, 0.62, -0.21],
      [0.58, 0.22, -0.2],
      [0.6, 0.04, -0.2],
    ],
    thigh: 0.12,
  },
  {
    joints: [
      [0.55, 1.05, 0.2],
      [0.78, 0.82, 0.24],
      [0.74, 0.5, 0.24],
      [0.84, 0.36, 0.24],
    ],
    thigh: 0.12,
  },
  {
    joints: [
      [-0.62, 1.12, -0.22],
      [-0.46, 0.76, -0.23],
      [-0.76, 0.48, -0.22],
      [-0.7, 0.04, -0.22],
    ],
    thigh: 0.17,
  },
  {
    joints: [
      [-0.62, 1.12, 0.22],
      [-0.48, 0.74, 0.23],
      [-0.8, 0.46, 0.22],
      [-0.74, 0.04, 0.22],
    ],
    thigh: 0.17,
  },
];

/**
 * Balls at the hip, knee and ankle hide the seams between the tubes. The coat darkens to 0.82 of
 * its brightness at height 0.3 and below.
 */
function leg({ joints: [hip, knee, ankle, hoof], thigh }: Leg, color: number): BufferGeometry[] {
  const shade = (_x: number, y: number): number => hexMix(hexScale(color, 0.82), color, smoothstep(0.3, 1, y));
  // Hoof and gold ring follow the lowest part of the leg, so they tilt with the lifted foreleg
  // too. The ring sits 0.06 back from the hoof towards the ankle.
  const down = directionTo(ankle, hoof);
  return [
    ballPart(thigh, color, hip),
    recolorVertices(tubeBetween(hip, knee, thigh, 0.075, color, 10), shade),
    ballPart(0.075, color, knee, 8, 6),
    recolorVertices(tubeBetween(knee, ankle, 0.07, 0.05, color, 8), shade),
    ballPart(0.055, hexScale(color, 0.85), ankle, 8, 6),
    tubeBetween(ankle, hoof, 0.048, 0.045, hexScale(color, 0.78), 8),
    standAlong(coloredMesh(cylinderPrim(0.066, 0.05, 0.1, 10), HOOF, { y: -0.01 }), hoof, down),
    standAlong(torusArc(0.058, 0.012, GOLD, { rx: RIGHT_ANGLE }, 14), addScaled(hoof, down, -0.06), down),
    ...SIDES.map((k) => ballPart(0.012, STAR, [ankle[0] - 0.02, ankle[1] - 0.06, ankle[2] + 0.05 * k], 4, 3)),
  ];
}

// Head

const NECK: readonly Point3[] = [
  [0.5, 1.4, 0],
  [0.72, 1.68, 0],
  [0.88, 1.92, 0],
  [0.98, 2.02, 0],
];

function face(color: number): BufferGeometry[] {
  // The factor 1 - u takes the violet out of the neck towards the head, where the skull's paler
  // coat takes over.
  const neck = tubeThrough(
    NECK,
    (u) => 0.25 - 0.12 * u,
    (u, a) =>
      hexMix(
        hexMix(WHITE, color, smoothstep(-0.7, 0.2, Math.cos(a))),
        VIOLET,
        0.6 * smoothstep(0.5, 1, Math.cos(a)) * (1 - u),
      ),
    16,
    14,
    [-1, 1, 0],
  );
  // The skull's top is at 2.22, only a fifth of the way through the violet fade from 2.15 to 2.5,
  // so it gets no more than a tint.
  const skull = recolorVertices(ellipsoidPart([1.02, 2.05, 0], [0.2, 0.17, 0.15], color), (x, y, z) => {
    const coat = hexMix(hexMix(WHITE, color, smoothstep(1.7, 2, y)), VIOLET, smoothstep(2.15, 2.5, y));
    const star = hash2(Math.floor(14 * (x - 1)), Math.floor(14 * z) + 7 * Math.floor(14 * y)) > 0.93;
    return star ? hexMix(coat, CYAN, 0.6) : coat;
  });
  // Each cyan ball is smaller than the dark one behind it but lies 0.02 further forward, so it
  // shows through with a dark rim; the white glint sits further out still.
  const halves = SIDES.flatMap((t) => [
    ballPart(0.012, 0x1a1028, [1.41, 1.935, 0.03 * t], 4, 3),
    ballPart(0.045, 0x1a1030, [1.08, 2.09, 0.12 * t], 10, 8),
    ballPart(0.035, CYAN, [1.1, 2.09, 0.13 * t], 10, 8),
    ballPart(0.012, WHITE, [1.12, 2.1, 0.155 * t], 5, 4),
    ...[0, 1, 2].map((k) =>
      coloredMesh(boxPrim(0.035, 0.006, 0.006), 0x2a2040, {
        x: 1.1 + 0.015 * k,
        y: 2.125 + 0.004 * k,
        z: 0.155 * t,
        rz: 0.4,
      }),
    ),
    ...placeParts(
      [
        ellipsoidPart([0, 0.1, 0], [0.035, 0.12, 0.055], color),
        ellipsoidPart([0.008, 0.1, 0.008 * t], [0.035, 0.12, 0.035], 0xf4c8e8),
      ],
      { x: 0.95, y: 2.15, z: 0.12 * t, rx: t, rz: 0.4 },
    ),
  ]);
  return [
    neck,
    skull,
    ellipsoidPart([1.22, 1.97, 0], [0.2, 0.1, 0.1], hexMix(color, WHITE, 0.3), { rz: -0.35 }),
    ellipsoidPart([1.4, 1.92, 0], [0.036, 0.045, 0.0585], 0x4a3a6a),
    ...halves,
  ];
}

/** Two gems across each other. */
const star = (at: Point3): BufferGeometry[] => [
  gemPart(0.035, STAR, at, { sy: 1.5 }),
  gemPart(0.028, STAR, at, { sx: 1.6, sz: 1.6, ry: 0.8 }),
];

/**
 * The sign t mirrors the sideways coordinates, so one description serves both antlers. Each antler
 * carries seven stars: one at the end of the beam, four on the tines and two on the prongs.
 */
function antler(t: number): BufferGeometry[] {
  const beam: readonly Point3[] = [
    [0.98, 2.16, 0.07 * t],
    [0.94, 2.36, 0.2 * t],
    [0.82, 2.52, 0.42 * t],
    [0.64, 2.6, 0.66 * t],
    [0.46, 2.6, 0.86 * t],
  ];
  // The first number is a place on the beam counted in its points, the others are the offset of
  // the tip. A place of 3.5 is halfway between points 3 and 4, so that tine is rooted at 0.55, 2.6
  // and 0.76 to the side.
  const tines = (
    [
      [1, 0.16, 0.22, 0.02],
      [2, 0.12, 0.28, 0.05],
      [3, 0.08, 0.26, 0.1],
      [3.5, -0.05, 0.22, 0.12],
    ] as const
  ).flatMap(([place, dx, dy, dz]) => {
    const low = Math.floor(place);
    const root = lerpPoint(beam[low] as Point3, beam[Math.min(4, low + 1)] as Point3, place - low);
    // Uneven shares of the offset keep the middle off the straight line to the tip, which bends
    // the tine.
    const middle = addScaled(root, [0.5 * dx, 0.55 * dy, 0.4 * dz * t]);
    const tip = addScaled(root, [dx, dy, dz * t]);
    const tine = tubeThrough(
      [root, middle, tip],
      (u) => 0.026 - 0.018 * u,
      (u) => hexMix(IVORY, STAR, smoothstep(0.5, 1, u)),
      8,
      6,
    );
    // Just the tines at points 2 and 3 branch into a prong.
    if (place !== 2 && place !== 3) return [tine, ...star(tip)];
    const prong = addScaled(middle, [-0.08, 0.12, 0.08 * t]);
    return [tine, ...star(tip), tubeBetween(middle, prong, 0.014, 0.006, IVORY, 5), ...star(prong)];
  });
  return [
    tubeThrough(
      beam,
      (u) => 0.045 - 0.03 * u,
      (u) => hexMix(IVORY, STAR, smoothstep(0.6, 1, u)),
      20,
      7,
    ),
    ...star(beam[4] as Point3),
    ...tines,
  ];
}

function haloAndMane(): BufferGeometry[] {
  // Eight gems at even angles: the first is on top at height 2.62, the third is 0.31 to the side
  // and 0.1 further back.
  const gems = Array.from({ length: 8 }, (_, k) => {
    const a = (TAU * k) / 8;
    return gemPart(0.022, STAR, [0.88 - 0.1 * Math.sin(a), 2.3 + 0.32 * Math.cos(a), 0.31 * Math.sin(a)]);
  });
  const mane = Array.from({ length: 12 }, (_, k) => {
    // Dividing by 11 puts the first of the twelve tufts at the base of the neck and the last at
    // its upper end.
    const f = k / 11;
    const [x, y] = lerpPoint([0.5, 1.4, 0], [0.98, 2.02, 0], f);
    const way: Point3 = [-1, 0.5 + 0.4 * f, 0.6 * (hash2(k) - 0.5)];
    return spikeCone([x - 0.1, y + 0.12 - 0.02 * f, 0], way, 0.045, 0.24 + 0.12 * hash2(k, 3), 0xb8a8ff, 5, 0x8fe8ff);
  });
  return [torusArc(0.32, 0.014, GOLD, { x: 0.88, y: 2.3, ry: RIGHT_ANGLE, rz: 0.3 }, 36), ...gems, ...mane];
}

function motes(): BufferGeometry[] {
  // A fixed seed gives the same motes in each build. The order of the draws matters as well: one
  // more or one fewer changes every mote after it.
  const random = seededRandom(23);
  return Array.from({ length: 18 }, () => {
    const a = TAU * random();
    const far = 0.7 + 0.7 * random();
    const r = 0.018 + 0.02 * random();
    const color = random() < 0.5 ? STAR : CYAN;
    return gemPart(r, color, [far * Math.cos(a), 0.3 + 2.2 * random(), far * Math.sin(a)]);
  });
}

export function starstagModel(color: number): BufferGeometry {
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  // The haunch comes first because the forelegs and the head need its number as their parent. Each
  // last argument is the distance within which a joint blends into its parent.
  const haunch = rig.bone('govde', [-0.62, 1.12, 0], ROOT, 0.3);
  const right = rig.bone('kolR', [0.55, 1.05, 0.2], haunch, 0.12);
  const left = rig.bone('kolL', [0.55, 1.05, -0.2], haunch, 0.12);
  const skull = rig.bone('bas', [0.5, 1.4, 0], haunch, 0.15);
  const spine = splineFrames(
    [
      [-0.92, 1.33, 0],
      [-0.62, 1.29, 0],
      [-0.12, 1.2, 0],
      [0.32, 1.25, 0],
      [0.6, 1.38, 0],
    ],
    48,
  );

  parts.push(...body(spine, color));
  LEGS.forEach((shape, i) => {
    // Follows the order of LEGS: the forelegs have bones of their own, while the hind legs stay on
    // the root and so keep their place when the haunch turns.
    const bone = [left, right, ROOT, ROOT][i] ?? ROOT;
    // Legs 0 and 3 share one side of the gait and 1 and 2 the other, so diagonal pairs step
    // together. The ground is at 0.04, the height of the standing hooves.
    const step = legChannels(shape.joints[0], 0.04, i === 0 || i === 3 ? 'A' : 'B', 0.3, 0.14);
    // The limb gives the leg its channels and the inner call its bone. The root's 0 counts as a
    // bone already set, so the later rest call leaves the hind legs alone.
    rig.limb(step, () => rig.on(bone, () => parts.push(...leg(shape, color))));
  });
  // All tail hairs share one root and sway about the upright axis, more the further they are from
  // it, up to 0.3.
  rig.limb(swayChannel([-0.98, 1.4, 0], [0, 1, 0], 0.35, 0.3), () => {
    for (let k = 0; k < 6; k++) {
      const way: Point3 = [-0.6 - 0.05 * k, 1, 0.2 * (k - 2.5)];
      parts.push(spikeCone([-0.98, 1.4, 0.03 * (k - 2.5)], way, 0.04, k % 2 ? 0.28 : 0.22, WHITE, 5, CYAN));
    }
  });
  // Face, antlers, halo and mane share one channel and one bone, so they nod and turn as one piece
  // about the base of the neck.
  rig.limb([turnChannel('nod', [0.5, 1.45, 0], [0, 0, 1], -0.05)], () =>
    rig.on(skull, () => parts.push(...face(color), ...antler(-1), ...antler(1), ...haloAndMane())),
  );
  // Pushed outside any limb, like the trunk, so the stars get the same bone and stay on the coat.
  parts.push(...constellation(spine, -1), ...constellation(spine, 1));
  for (let k = 0; k < 7; k++) {
    const at: Point3 = [0.82 - 0.03 * k, 1.3 - 0.03 * k, 0.05 * (k - 3)];
    parts.push(spikeCone(at, [0.4, -1, 0.15 * (k - 3)], 0.04, 0.18, WHITE, 5, CYAN));
  }
  // Must come before the rest call, or the motes would hang on the haunch and swing with the body.
  rig.on(ROOT, () => parts.push(...motes()));
  rig.rest(haunch);
  const gait = { kind: 'walk', bob: 0.04, roll: 0.02, pitch: 0.03 } as const;
  // With no cycle given, the longest reach sets it: the hind hips are 1.08 above the ground, so
  // 0.3 * 1.08 = 0.324, times 4 is 1.296, and the scale of 1.05 makes it about 1.36.
  return glowing(rig.merge({ ...gait, atk: STAG_CLIPS }, [], 1.05), [STAR, CYAN, LINE, GOLD], 1.5);
}
