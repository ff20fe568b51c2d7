/*
 * Models a slime whose body is one outline turned around the y axis, with loot, growths and drips
 * fixed to its skin. radiusAt reads that outline for the body as well as for the things placed on
 * it, so reshaping the outline carries them along. The body mesh alone gets the dent around the
 * mouth; the mouth, eyes and crown have their own fixed coordinates. gluttonModel pushes the
 * pieces into one list, two of them on bones, and merges them with the WOBBLE channels, which
 * shift points by their position. A single seeded generator feeds runs, warts, loot, flowers and
 * grass in turn.
 */
import { type BufferGeometry, SphereGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  hexLighten,
  hexMix,
  hexScale,
  joinParts,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { addScaled, unitVec } from '../points';
import { hash2, recolorVertices, spikeCone, standAlong, torusArc } from './bosskit';
import { GLUTTON_CLIPS } from './clips';
import { type Channel, RigBuilder } from './rig';
import { ballPart, ellipsoidPart, gemPart } from './solids';
import { lathePart, type ProfilePoint, splineFrames, tubeOnFrames, tubeThrough } from './tubes';

/** The glutton of the swamp: a crowned slime that has swallowed its hunters, and wears what stuck. */

const BELLY = 0xc8d890;
const MOUTH = 0x2a0808;
const MOUTH_INNER = 0x5a1018;
const TONGUE = 0xc8485a;
const TOOTH = 0xfff4dc;
const EYE = 0xf8fbf0;
const IRIS = 0xd6e03a;
const PUPIL = 0x101808;
const GOLD = 0xffc830;
const GOLD_DARK = 0xb8862a;
const VELVET = 0x9a1a2a;
const RUBY = 0xe0203a;
const SAPPHIRE = 0x3a6aff;
const STEEL = 0xb8c0c8;
const STEEL_DARK = 0x6a727c;
const SLIT = 0x1a1a1a;
const WOOD = 0x7a5230;
const BONE = 0xeee4cc;
const PLUME = 0xd03030;
const PLUME_TIP = 0xff7070;
const VANE_RED = 0xc83030;
const VANE_WHITE = 0xf0f0f0;
const FLOWER = 0xffd030;
const PETAL = 0xfafaf0;
const GRASS = 0x4a9a2a;
const GRASS_LIGHT = 0x6ab83a;

interface Slime {
  readonly body: number;
  readonly base: number;
  readonly shine: number;
}

// The shape of its body

const OUTLINE: readonly ProfilePoint[] = [
  [0.001, 0],
  [1.16, 0.02],
  [1.22, 0.13],
  [1.14, 0.4],
  [1.1, 0.72],
  [1.03, 1.02],
  [0.9, 1.32],
  [0.7, 1.58],
  [0.43, 1.78],
  [0.16, 1.88],
  [0.001, 1.9],
];
/**
 * Equals the last height in the outline. blob spreads its rows up to this value, so the two have
 * to change together.
 */
const TOP = 1.9;

/**
 * Interpolates between the two outline points around y, which requires heights in rising order.
 * For y 0.56 it lies between (1.14, 0.4) and (1.1, 0.72) and gives 1.14 - 0.04 * 0.16 / 0.32 =
 * 1.12. Above the top, and at or below zero, it returns 0.001.
 */
function radiusAt(y: number): number {
  const k = OUTLINE.findIndex(([, height]) => height >= y);
  if (k < 0) return 0.001;
  const [r, high] = OUTLINE[k] as ProfilePoint;
  const [before, low] = OUTLINE[Math.max(0, k - 1)] as ProfilePoint;
  return high > low ? before + ((r - before) * (y - low)) / (high - low) : r;
}

/**
 * A factor between 0.925 and 1.075. The angle is multiplied by whole numbers, 5 and 9, so the
 * bulges meet again after a full turn without a seam.
 */
const wobble = (a: number, y: number): number => 1 + 0.045 * Math.sin(5 * a + 4 * y) + 0.03 * Math.sin(9 * a - 7 * y);

/**
 * push is added after the wobble, so it is a plain distance away from the axis. The mouth's dent
 * is left out, which is why runs and warts keep off the front.
 */
function skinPoint(a: number, y: number, push = 0): Point3 {
  const r = radiusAt(y) * wobble(a, y) + push;
  return [r * Math.cos(a), y, r * Math.sin(a)];
}

/**
 * Tips up above y 0.75 and down below it, approximating the way the rounded side faces. It steers
 * what is stuck in and does not place it.
 */
const outward = (a: number, y: number): Point3 => unitVec([Math.cos(a), (y - 0.75) * 0.9, Math.sin(a)]);

/** How far in front the mouth lies at a sideways offset. */
const mouthDepth = (z: number): number => Math.sqrt(Math.max(0.05, 1.1 - z * z)) - 0.02;

/** The skin sinks in where the mouth gapes. */
function pressed(a: number, y: number): number {
  // Measures the distance from the mouth's centre in units of its ellipse, 0.6 wide and 0.28 high
  // to each side. The back gets 9, far outside, or the mouth would be mirrored there. At the
  // centre the radius shrinks to 0.85 of itself; from 1.1 on nothing changes.
  const aside = Math.cos(a) > 0 ? (radiusAt(y) * Math.sin(a)) / 0.6 : 9;
  const far = Math.hypot(aside, (y - 0.86) / 0.28);
  return wobble(a, y) * (1 - 0.15 * (1 - smoothstep(0.75, 1.1, far)));
}

function blob({ body, base, shine }: Slime): BufferGeometry {
  const profile = Array.from({ length: 34 }, (_, k): ProfilePoint => {
    // The power 1.1 packs the rows closer near the ground, where the outline bends sharply: the
    // first step is about 0.04 instead of 0.058. The last row still lands exactly on TOP.
    const y = TOP * (k / 33) ** 1.1;
    return [Math.max(0.001, radiusAt(y)), y];
  });
  const color = (_x: number, y: number, _z: number, a: number): number => {
    // The order of the mixes matters, as each works on the result before it: dark foot, bright
    // crown, pale belly at the front, then bright specks that lie over the belly too.
    let c = hexMix(base, body, smoothstep(0, 0.55, y));
    c = hexMix(c, shine, smoothstep(1.2, 1.85, y) * 0.7);
    if (y > 0.25 && y < 1.2) c = hexMix(c, BELLY, smoothstep(0.55, 0.9, Math.cos(a)) * 0.5);
    return hash2(Math.floor(9 * a), Math.floor(9 * y)) > 0.9 ? hexMix(c, shine, 0.45) : c;
  };
  return lathePart(profile, 64, color, { fold: pressed });
}

function puddle({ base, shine }: Slime): BufferGeometry {
  // Runs from the outer edge over a low bead and inwards to the middle, staying within 0.03 of the
  // ground. The edge lies past 1.42, where the wobble ends, so it keeps still.
  const rim: readonly ProfilePoint[] = [
    [1.6, 0.004],
    [1.62, 0.02],
    [1.52, 0.03],
    [1.35, 0.012],
    [0.001, 0.012],
  ];
  return lathePart(rim, 64, (x, _y, z) => hexMix(base, shine, smoothstep(1.25, 1.6, Math.hypot(x, z)) * 0.6), {
    fold: (a) => 1 + 0.08 * Math.sin(6 * a) + 0.05 * Math.sin(13 * a + 1),
  });
}

function slimelings({ body, shine }: Slime): BufferGeometry[] {
  // Angles around the body. At a distance of 1.85 the little ones stand outside the reach of the
  // wobble and do not sway with it.
  return [0.95, 2.25, -2.55, -0.85].flatMap((a) => {
    const little = [
      coloredMesh(spherePrim(0.17, 12, 8), body, { y: 0.11, sx: 1, sy: 0.72, sz: 1 }),
      coloredMesh(spherePrim(0.08, 8, 6), shine, { x: -0.02, y: 0.18 }),
      ...SIDES.flatMap((s) => [
        ballPart(0.045, 0xffffff, [0.12, 0.17, 0.06 * s], 8, 6),
        ballPart(0.022, 0x101010, [0.16, 0.17, 0.06 * s], 6, 5),
      ]),
    ];
    return placeParts(little, { x: 1.85 * Math.cos(a), z: 1.85 * Math.sin(a), ry: -0.3 * a });
  });
}

// Mouth and eyes

function mouth({ shine }: Slime): BufferGeometry[] {
  // There are 29 points for 28 steps, so the last repeats the first and closes the lip into a
  // ring.
  const lip = Array.from({ length: 29 }, (_, k): Point3 => {
    const w = (TAU * k) / 28;
    const z = 0.6 * Math.cos(w);
    return [mouthDepth(z) + 0.03, 0.86 + 0.26 * Math.sin(w), z];
  });
  const frames = splineFrames(lip, 84, [1, 0, 0]);
  const row = (up: number): BufferGeometry[] =>
    Array.from({ length: 11 }, (_, k) => {
      // For up -1 the angle runs over the upper half of the lip, from 0.13 to 0.87 of pi, with
      // teeth pointing down; for up 1 it covers the lower half with teeth pointing up. The factors
      // 0.92 and 0.86 keep the roots inside the lip.
      const w = Math.PI * ((up < 0 ? 0.13 : 1.13) + 0.074 * k);
      const z = 0.92 * 0.6 * Math.cos(w);
      const at: Point3 = [mouthDepth(z), 0.86 + 0.86 * 0.26 * Math.sin(w), z];
      // The third tooth from either end is longer by 0.07 and serves as a fang.
      const long = 0.07 + 0.07 * hash2(k, up) + (k === 2 || k === 8 ? 0.07 : 0);
      return spikeCone(at, [0.18, up, 0], 0.03 + 0.012 * hash2(up, k), long, TOOTH, 4);
    });
  const drool = (
    [
      [-0.32, 0.36],
      [0.42, 0.28],
      [-0.1, 0.5],
    ] as const
  ).flatMap(([z, length]) => {
    // Finds the lower edge of the mouth at this offset, so the drool starts at the lip: z -0.32
    // gives 0.86 - 0.22 = 0.64. Offsets beyond 0.6 would make the root of a negative number.
    const y = 0.86 - 0.26 * Math.sqrt(1 - (z / 0.6) ** 2);
    const x = mouthDepth(z) + 0.07;
    return [
      tubeBetween([x, y, z], [x + 0.02, y - length, z], 0.026, 0.012, shine, 6),
      ellipsoidPart([x + 0.02, y - length, z], [0.042, 0.055, 0.042], shine),
    ];
  });
  return [
    ellipsoidPart([0.8, 0.86, 0], [0.2, 0.26, 0.6], MOUTH),
    ellipsoidPart([0.84, 0.76, 0], [0.18, 0.117, 0.45], MOUTH_INNER),
    tubeOnFrames(
      frames,
      () => 0.055,
      () => shine,
      8,
    ),
    ...row(-1),
    ...row(1),
    ...drool,
  ];
}

function tongue(): BufferGeometry {
  const frames = splineFrames(
    [
      [0.88, 0.74, 0.1],
      [1.06, 0.66, 0.14],
      [1.2, 0.48, 0.18],
      [1.24, 0.26, 0.15],
      [1.2, 0.16, 0.12],
    ],
    22,
  );
  // The tongue narrows to three quarters and swells again by 0.012 near the tip. The dark furrow
  // is painted on one face, where the cosine is positive; without that test it would show on the
  // opposite face too.
  return tubeOnFrames(
    frames,
    (u) => 0.055 * (1 - 0.25 * u) + 0.012 * smoothstep(0.8, 1, u),
    (_u, a) => (Math.abs(Math.sin(a)) < 0.3 && Math.cos(a) > 0 ? hexScale(TONGUE, 0.72) : TONGUE),
    10,
    2.2,
  );
}

function eye({ body, shine }: Slime, s: number): BufferGeometry[] {
  const [x, y, z] = [0.66, 1.5, 0.34 * s];
  // The lids are partial spheres, slightly larger than the eyeball's 0.23 so that they cover it.
  // The upper one spans the polar angle from 0 to 0.42 pi and the lower from 0.78 pi to pi; the
  // gap between is where the eye looks out.
  const upper = new SphereGeometry(0.245, 14, 6, 0, TAU, 0, 0.42 * Math.PI);
  const lower = new SphereGeometry(0.24, 14, 4, 0, TAU, 0.78 * Math.PI, 0.22 * Math.PI);
  return [
    ballPart(0.23, EYE, [x, y, z], 16, 12),
    coloredMesh(spherePrim(0.12, 12, 9), IRIS, { x: x + 0.2, y, z, sx: 0.4, sy: 1, sz: 1 }),
    coloredMesh(spherePrim(0.065, 10, 8), PUPIL, { x: x + 0.235, y, z, sx: 0.4, sy: 1, sz: 1 }),
    ballPart(0.026, 0xffffff, [x + 0.25, y + 0.05, z + 0.03], 6, 5),
    coloredMesh(upper, shine, { x, y, z, rz: -0.55, rx: 0.12 * s }),
    coloredMesh(lower, body, { x, y, z, rz: -0.3 }),
  ];
}

// The crown

function crown({ shine }: Slime): BufferGeometry[] {
  // The crown is built upright around the origin and tilted as a whole at the end, so these
  // numbers are relative to its middle. Jewels sit half a step, 30 degrees, from the prongs.
  const prongs = Array.from({ length: 6 }, (_, k) => {
    const a = (TAU * k) / 6;
    const [x, z] = [0.31 * Math.cos(a), 0.31 * Math.sin(a)];
    const between = a + TAU / 12;
    const stone: Point3 = [0.325 * Math.cos(between), 0.02, 0.325 * Math.sin(between)];
    return [
      coloredMesh(conePrim(0.075, 0.24, 4), GOLD, { x, y: 0.2, z, ry: -a }),
      ballPart(0.035, GOLD, [x, 0.33, z], 8, 6),
      gemPart(0.045, k % 2 ? SAPPHIRE : RUBY, stone, { sx: 0.5, ry: -between }),
    ];
  });
  const drips = [0.4, 1.9, 3.4, 4.9].flatMap((a) => {
    const rim: Point3 = [0.32 * Math.cos(a), -0.09, 0.32 * Math.sin(a)];
    const end = addScaled(rim, [0, -0.14, 0]);
    return [tubeBetween(rim, end, 0.03, 0.02, shine, 6), ballPart(0.035, shine, end, 8, 6)];
  });
  const parts = [
    coloredMesh(spherePrim(0.27, 12, 8), VELVET, { y: 0.08, sx: 1, sy: 0.55, sz: 1 }),
    coloredMesh(cylinderPrim(0.33, 0.3, 0.2, 18), GOLD),
    torusArc(0.33, 0.025, GOLD_DARK, { y: 0.1, rx: RIGHT_ANGLE }),
    torusArc(0.305, 0.025, GOLD_DARK, { y: -0.1, rx: RIGHT_ANGLE }),
    ...prongs.flat(),
    ...drips,
  ];
  // This spot matches the 'tac' bone in gluttonModel, so the crown turns about its own middle.
  // Move both together.
  return placeParts(parts, { x: 0.12, y: 1.8, z: 0.1, rx: 0.18, rz: -0.25 });
}

// What runs down its sides

function runs({ body, shine }: Slime, random: () => number): BufferGeometry[] {
  return Array.from({ length: 18 }, (_, k) => {
    const a = (TAU * k) / 18 + 0.25 * random();
    const high = 1.2 + 0.45 * random();
    const length = 0.35 + 0.6 * random();
    // The three random numbers are drawn before this test, so a skipped run uses up as many as a
    // drawn one and changing the limit leaves the other runs as they were.
    if (Math.cos(a) > 0.5) return [];
    const points = [0, 1, 2, 3, 4].map((i) => skinPoint(a, high - (length * i) / 4, 0.012));
    const end = points[4] as Point3;
    return [
      tubeThrough(
        points,
        (u) => 0.03 + 0.028 * smoothstep(0.7, 1, u),
        (u) => hexMix(body, shine, 0.35 + 0.4 * u),
        10,
        6,
      ),
      ballPart(0.052, hexMix(body, shine, 0.75), end, 8, 6),
    ];
  }).flat();
}

function warts({ shine }: Slime, random: () => number): BufferGeometry[] {
  const onSkin = Array.from({ length: 34 }, () => {
    const a = TAU * random();
    const y = 0.2 + 1.55 * random();
    const r = 0.022 + 0.04 * random();
    // Keeps warts off the face but allows them low at the front, under y 0.5. As in runs, the
    // draws come first so that a skipped wart does not shift the rest.
    if (Math.cos(a) > 0.6 && y > 0.5) return [];
    const wart = ballPart(r, shine, skinPoint(a, y), 7, 5);
    return r > 0.045 ? [wart, ballPart(0.3 * r, 0xffffff, skinPoint(a, y + 0.4 * r, 0.8 * r), 5, 4)] : [wart];
  });
  // These lie at y 1.95 to 2.45, above the body's top at 1.9, and so float in the air.
  const bubbles = Array.from({ length: 6 }, (_, k) => {
    const a = (TAU * k) / 6 + random();
    const r = 0.03 + 0.05 * random();
    const at: Point3 = [0.4 * Math.cos(a), 1.95 + 0.5 * random(), 0.4 * Math.sin(a)];
    return [ballPart(r, shine, at, 8, 6), ballPart(0.3 * r, 0xffffff, addScaled(at, [0.6 * r, 0.6 * r, 0]), 5, 4)];
  });
  return [...onSkin.flat(), ...bubbles.flat()];
}

// What it has swallowed

/** Sticks a thing, built along y, into its side. */
function stuck(things: readonly BufferGeometry[], a: number, y: number, lift: Point3, sunk = 0): BufferGeometry {
  // The lift bends the skin's direction before it is brought back to length 1. For the sword,
  // outward alone rises by 0.36; with the lift of 0.7 that becomes 1.06, so the sword stands
  // steeply. A positive sunk then moves the thing back along that same direction, into the body.
  const way = unitVec(addScaled(outward(a, y), lift));
  return standAlong(joinParts(things), addScaled(skinPoint(a, y), way, -sunk), way);
}

function sword(): BufferGeometry[] {
  const grip = recolorVertices(coloredMesh(cylinderPrim(0.028, 0.03, 0.22, 8), WOOD, { y: 0.34 }), (_x, y) =>
    Math.sin(90 * y) > 0.3 ? hexScale(WOOD, 0.7) : WOOD,
  );
  // The blade is centred on the origin, which stuck puts on the skin, so its lower half vanishes
  // into the slime and the hilt stays outside.
  return [
    coloredMesh(boxPrim(0.11, 0.42, 0.025), STEEL),
    coloredMesh(boxPrim(0.03, 0.4, 0.032), STEEL_DARK),
    coloredMesh(boxPrim(0.36, 0.05, 0.07), GOLD_DARK, { y: 0.22 }),
    grip,
    ballPart(0.045, GOLD, [0, 0.47, 0], 8, 6),
    ballPart(0.02, RUBY, [0, 0.48, 0.04], 6, 5),
  ];
}

const helmet = (): BufferGeometry[] => [
  coloredMesh(domePrim(0.2), STEEL),
  torusArc(0.2, 0.02, STEEL_DARK, { rx: RIGHT_ANGLE }),
  coloredMesh(boxPrim(0.03, 0.16, 0.05), STEEL_DARK, { x: 0.2, y: 0.02 }),
  coloredMesh(boxPrim(0.03, 0.03, 0.2), SLIT, { x: 0.185, y: 0.07 }),
  ...[0, 1, 2, 3].map((k) => spikeCone([0.06 - 0.05 * k, 0.18, 0], [-0.25 * k, 1, 0], 0.035, 0.2, PLUME, 5, PLUME_TIP)),
];

function shield(): BufferGeometry[] {
  const planks = recolorVertices(coloredMesh(cylinderPrim(0.32, 0.32, 0.05, 20), WOOD), (x) => {
    // Planks are 1 / 6.5, about 0.15, wide, and the first tenth of each is darkened as a seam.
    // Adding 0.4 keeps the value positive across the whole board.
    const plank = ((x + 0.4) * 6.5) % 1;
    return Math.abs(plank) < 0.1 ? hexScale(WOOD, 0.6) : WOOD;
  });
  return [
    planks,
    torusArc(0.32, 0.03, STEEL_DARK, { rx: RIGHT_ANGLE }),
    coloredMesh(spherePrim(0.09, 10, 7), STEEL, { y: 0.03, sx: 1, sy: 0.6, sz: 1 }),
    coloredMesh(boxPrim(0.5, 0.02, 0.04), SLIT, { y: -0.035 }),
  ];
}

/**
 * The knobs sit at the upper end alone, as the other end is buried in the body.
 */
const bone = (): BufferGeometry[] => [
  coloredMesh(cylinderPrim(0.03, 0.03, 0.4, 7), BONE),
  ...SIDES.map((s) => ballPart(0.045, BONE, [0.03 * s, 0.21, 0], 7, 5)),
];

const arrow = (): BufferGeometry[] => [
  coloredMesh(cylinderPrim(0.012, 0.012, 0.5, 5), WOOD, { y: 0.2 }),
  ...[0, 1, 2].map((k) =>
    coloredMesh(boxPrim(0.07, 0.1, 0.005), k === 0 ? VANE_RED : VANE_WHITE, { y: 0.4, ry: (k * Math.PI) / 3 }),
  ),
];

function swallowed(random: () => number): BufferGeometry[] {
  // Angle and height for the arrows, which lean by a random amount so that they do not look
  // combed.
  const shots = [
    [2.9, 1],
    [1.9, 1.45],
    [-2.75, 1.25],
    [-1.6, 0.6],
    [1.35, 0.55],
  ] as const;
  return [
    stuck(sword(), 2.4, 1.18, [0, 0.7, 0]),
    stuck(helmet(), -2.4, 1.6, [0, 0.9, 0], 0.07),
    stuck(shield(), -1.95, 0.72, [0.3, 0.25, 0], 0.08),
    stuck(bone(), -1.05, 0.45, [0.2, 0.5, 0.1]),
    ...shots.map(([a, y]) => stuck(arrow(), a, y, [0.4 * (random() - 0.5), 0.5 * random(), 0.4 * (random() - 0.5)])),
  ];
}

// What grows on it

function flowers(random: () => number): BufferGeometry[] {
  return Array.from({ length: 11 }, () => {
    // Between 0.55 and 1.45 of pi the cosine is negative, so the flowers grow on the back.
    const a = Math.PI * (0.55 + 0.9 * random());
    const petals = Array.from({ length: 7 }, (_, k) => {
      const w = (TAU * k) / 7;
      const at = { x: 0.045 * Math.cos(w), y: 0.1, z: 0.045 * Math.sin(w), sx: 1, sy: 0.3, sz: 1 };
      return coloredMesh(spherePrim(0.022, 6, 4), PETAL, at);
    });
    const flower = [
      coloredMesh(cylinderPrim(0.008, 0.008, 0.1, 4), GRASS, { y: 0.05 }),
      coloredMesh(spherePrim(0.028, 7, 5), FLOWER, { y: 0.11, sx: 1, sy: 0.5, sz: 1 }),
      ...petals,
    ];
    return stuck(flower, a, 1.35 + 0.45 * random(), [0, 0, 0]);
  });
}

function tuft(at: Point3, thick: number, low: number, high: number, random: () => number): BufferGeometry[] {
  return [0, 1, 2].map((k) => {
    const way: Point3 = [0.8 * (random() - 0.5), 1, 0.8 * (random() - 0.5)];
    return spikeCone(at, way, thick, low + (high - low) * random(), k === 0 ? GRASS_LIGHT : GRASS, 3);
  });
}

function grass(random: () => number): BufferGeometry[] {
  const onBack = Array.from({ length: 9 }, () => {
    // Up to 1.9 rad to either side of straight behind, which leaves about 1.24 rad on each side of
    // the face without grass.
    const a = Math.PI + 3.8 * (random() - 0.5);
    return tuft(skinPoint(a, 1.3 + 0.5 * random()), 0.012, 0.1, 0.18, random);
  });
  const around = Array.from({ length: 16 }, (_, k) => {
    const a = (TAU * k) / 16 + 0.3 * random();
    // Past 1.42 from the middle, so this ring of grass stays rooted while the slime moves.
    const r = 1.5 + 0.35 * random();
    return tuft([r * Math.cos(a), 0, r * Math.sin(a)], 0.014, 0.1, 0.2, random);
  });
  return [...onBack.flat(), ...around.flat()];
}

// How it wobbles

/** Nothing farther out than its own edge moves. */
const near = (x: number, z: number): number => 1 - smoothstep(1.2, 1.42, Math.hypot(x, z));
/**
 * Rises from 0 near the ground to 1 at the top, so what is weighted with it leaves the foot in
 * place.
 */
const up = (y: number): number => smoothstep(0.05, 1.9, y);

const WOBBLE: readonly Channel[] = [
  { ch: 'step', d: (x, y, z) => [0.2 * up(y) * near(x, z), 0, 0] },
  {
    ch: 'liftA',
    d: (x, y, z) => {
      // Pulls the body up and narrower, by at most 0.16 in height; liftB below does the reverse,
      // sinking it by up to 0.12 and spreading it.
      const r = near(x, z) * up(y);
      return [-0.06 * x * r, 0.16 * r, -0.06 * z * r];
    },
  },
  {
    ch: 'liftB',
    d: (x, y, z) => {
      const e = near(x, z);
      // The spread is not weighted by height, so the foot widens as well: a point at x 1 moves out
      // by 0.07 even at y 0. The sinking is weighted, or the base would go below the ground.
      return [0.07 * x * e, -0.12 * up(y) * e, 0.07 * z * e];
    },
  },
  { ch: 'hem1', d: (x, y, z) => [0, 0, 0.035 * up(y) * near(x, z) * Math.sin(5 * x + 1.3)] },
  { ch: 'hem2', d: (x, y, z) => [0.035 * up(y) * near(x, z) * Math.sin(5 * z), 0, 0] },
];

export function gluttonModel(color: number): BufferGeometry {
  const slime: Slime = { body: color, base: hexScale(color, 0.5), shine: hexLighten(color, 0.4) };
  const random = seededRandom(61);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  // The pivot lies close to the tongue's first point, so the tongue turns at its root inside the
  // mouth.
  const lick = rig.bone('dil', [0.9, 0.76, 0.1]);
  const crowned = rig.bone('tac', [0.12, 1.8, 0.1]);
  parts.push(blob(slime), puddle(slime), ...slimelings(slime), ...mouth(slime));
  rig.on(lick, () => parts.push(tongue()));
  parts.push(...eye(slime, 1), ...eye(slime, -1));
  rig.on(crowned, () => parts.push(...crown(slime)));
  // The calls draw from the generator from left to right, so reordering them, or adding a draw to
  // one, rearranges what follows.
  parts.push(...runs(slime, random), ...warts(slime, random), ...swallowed(random));
  parts.push(...flowers(random), ...grass(random));
  return rig.merge({ kind: 'walk', cycle: 1.6, atk: GLUTTON_CLIPS }, WOBBLE);
}
