/*
 * Builds the queen and her garden as one merged geometry with bones and movement. Helpers return
 * lists of coloured parts, and queenModel pushes them into one array that the rig builder also
 * holds, inside callbacks that tie them to a bone or a motion. One seeded generator passes through
 * eggs, thorax and honeycombs, so the order of those calls decides how they look. She faces +x,
 * and s is 1 or -1 for her side along z.
 */
import { type BufferGeometry, IcosahedronGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  hexLighten,
  hexMix,
  hexScale,
  lerpPoint,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { addScaled, unitVec } from '../points';
import { hash2, recolorFaces, recolorVertices, spikeCone, toArray3, torusArc } from './bosskit';
import { QUEEN_CLIPS } from './clips';
import { armSwing, flapChannel, RigBuilder, ROOT, splayedLegChannels, swayChannel, turnChannel } from './rig';
import { ballPart, ellipsoidPart, gemPart } from './solids';
import { type Frame, framePoint, frameRadial, sheetGrid, splineFrames, tubeOnFrames, tubeThrough } from './tubes';

/** The hive queen of the meadows: a striped belly with a sting, six legs, four wings and a crown. */

const YELLOW = 0xffd23a;
const AMBER = 0xb8861a;
const PALE = 0xd8f0c8;
const VEIN = 0x3e6e5c;
const WING = 0xe4f6ee;
const WING_TIP = 0x9ad6c2;
const EYE = 0x5a120a;
const GLINT = 0xff8a3a;
const SHIN = 0x1a3028;
const VENOM = 0xc0ff50;
const FUR = 0xf0d070;
const FUR_TIP = 0xfff4c0;
const OCELLUS = 0xffb040;
const GEM_RED = 0xe02030;
const GEM_BLUE = 0x40c0ff;
const EGG = 0xf6eecc;
const COMB = 0xe0a030;
const HONEY = 0xf8d880;
const HONEY_DARK = 0x7a4a10;
const HONEY_POOL = 0xffb420;
const STEM = 0xf0e6d0;
const CAP = 0xc03a2a;

interface Chitin {
  readonly base: number;
  readonly dark: number;
  readonly mid: number;
}

/**
 * Stays within 0 and 1 for negative values too: -0.25 gives 0.75.
 */
const frac = (v: number): number => v - Math.floor(v);

// Abdomen

function abdomen({ base, dark }: Chitin): BufferGeometry[] {
  const frames = splineFrames(
    [
      [-0.15, 0.98, 0],
      [-0.55, 0.84, 0],
      [-1, 0.68, 0],
      [-1.45, 0.5, 0],
      [-1.82, 0.36, 0],
      [-2.05, 0.3, 0],
    ],
    96,
  );
  // The swell goes from 0.1 at the waist to 0.58 at u = 0.32 and, from the middle on, down to 0.14
  // at the sting. The second factor cuts a groove at each of the eight segment borders by
  // narrowing the end of one segment by 7 percent and the start of the next by 5.
  const radius = (u: number): number => {
    const f = frac(8 * u);
    const swell = 0.1 + 0.48 * smoothstep(0, 0.32, u) - 0.44 * smoothstep(0.5, 1, u);
    return swell * (1 - 0.07 * smoothstep(0.82, 1, f) - 0.05 * (1 - smoothstep(0, 0.14, f)));
  };
  // Even segments take the chitin colour and odd ones the yellow. The belly is paled before the
  // borders are darkened, so the dark rings run all the way round. At u = 1 the segment number is
  // 8 and f is 0, which makes the last ring plain and dark.
  const color = (u: number, a: number): number => {
    const segment = Math.floor(8 * u);
    const f = frac(8 * u);
    const above = Math.cos(a);
    const plain = segment % 2 === 0;
    let c = plain
      ? hexMix(base, dark, smoothstep(0.3, 1, above) * 0.6)
      : hexMix(YELLOW, AMBER, smoothstep(0.2, 0.95, f));
    if (above < -0.5) c = hexMix(c, PALE, 0.5);
    if (f > 0.86 || f < 0.05) c = hexScale(c, 0.55);
    const speck = plain && above > 0 && hash2(Math.floor(64 * u), Math.floor((a + 7) * 4)) > 0.88;
    return speck ? hexLighten(c, 0.3) : c;
  };
  // The sting starts at the last frame and follows its tangent, so it continues the belly even if
  // the curve is changed.
  const { p, t } = frames.at(-1) as Frame;
  return [
    tubeOnFrames(frames, radius, color, 22, 0.92),
    spikeCone(toArray3(p), toArray3(t), 0.06, 0.38, dark, 6, YELLOW),
  ];
}

function eggs(random: () => number): BufferGeometry[] {
  return Array.from({ length: 9 }, (_, k) => {
    // Two draws for each egg, first its x and then its turn; z is spread evenly from -0.3 to 0.3.
    const x = -2.3 - 0.35 * random();
    const z = (k / 8 - 0.5) * 0.6;
    const egg = coloredMesh(spherePrim(0.1, 10, 8), EGG, { x, y: 0.09, z, ry: TAU * random(), sx: 1.5, sy: 1, sz: 1 });
    return [egg, ballPart(0.022, 0xffffff, [x + 0.04, 0.18, z + 0.02], 6, 5)];
  }).flat();
}

// Thorax

function thorax({ base, mid }: Chitin, random: () => number): BufferGeometry[] {
  const frames = splineFrames(
    [
      [-0.28, 0.9, 0],
      [-0.05, 1.08, 0],
      [0.14, 1.36, 0],
      [0.26, 1.62, 0],
      [0.32, 1.74, 0],
    ],
    32,
    [-1, 0.3, 0],
  );
  // Without the clamp the sine would turn negative past u = 0.9 and thin the neck further: the end
  // would have radius 0.045 instead of about 0.085.
  const radius = (u: number): number =>
    (0.13 + 0.2 * Math.sin(Math.PI * Math.min(1, 0.1 + u))) * (1 - 0.35 * smoothstep(0.7, 1, u));
  const breast = hexMix(base, PALE, 0.35);
  const tube = tubeOnFrames(
    frames,
    radius,
    (u, a) => (Math.abs(frac(4 * u) - 0.5) > 0.44 ? AMBER : hexMix(breast, mid, smoothstep(-0.3, 0.6, Math.cos(a)))),
    16,
  );
  // Here k is a frame's number, not a fraction, and the 32 has to match the step count given to
  // splineFrames, or the hairs leave the surface. The ruff sits on frame 27, the loose hairs on
  // frames 8 to 23 around a = 0, where the body colour is darkest.
  const hair = (k: number, a: number, thick: number, long: number, tip?: number): BufferGeometry => {
    const frame = frames[k] as Frame;
    const at = toArray3(framePoint(frame, a, radius(k / 32)));
    const way = addScaled(toArray3(frameRadial(frame, a)), [0, 0.3, 0]);
    return spikeCone(at, way, thick, long, FUR, tip === undefined ? 3 : 4, tip);
  };
  return [
    tube,
    ...Array.from({ length: 36 }, (_, k) => hair(27, (TAU * k) / 36, 0.026, 0.09 + 0.06 * random(), FUR_TIP)),
    ...Array.from({ length: 18 }, () => hair(8 + Math.floor(16 * random()), 1.6 * (random() - 0.5), 0.02, 0.06)),
  ];
}

// Head

function headSide({ dark, mid }: Chitin, s: number): BufferGeometry[] {
  const eye = coloredMesh(new IcosahedronGeometry(0.14, 2), EYE, { sx: 0.85, sy: 1.25, sz: 0.75, rx: -0.3 * s });
  eye.computeVertexNormals();
  // The eye is moved into place before the callback runs, so x, y and z are model coordinates and
  // the glint can rise with height from the eye's centre at 1.9. The result isn't used: the
  // colours have to land in eye itself.
  recolorFaces(eye.translate(0.52, 1.9, 0.19 * s), (x, y, z) => {
    const facet = hash2(Math.floor(90 * x), Math.floor(90 * y) + 3 * Math.floor(90 * z));
    return hexMix(EYE, GLINT, facet * 0.55 + smoothstep(1.9, 2.05, y) * 0.3);
  });
  const feeler: readonly Point3[] = [
    [0.56, 1.98, 0.07 * s],
    [0.68, 2.22, 0.15 * s],
    [0.66, 2.48, 0.3 * s],
    [0.52, 2.62, 0.44 * s],
  ];
  const jaw: readonly Point3[] = [
    [0.6, 1.76, 0.09 * s],
    [0.76, 1.72, 0.15 * s],
    [0.88, 1.66, 0.1 * s],
    [0.9, 1.62, 0.02 * s],
  ];
  return [
    eye,
    tubeThrough(
      feeler,
      (u) => 0.02 * (1 - 0.45 * u),
      (u) => (Math.sin(70 * u) > 0.4 ? dark : mid),
      24,
      5,
    ),
    ellipsoidPart(feeler[3] as Point3, [0.042, 0.063, 0.042], YELLOW),
    tubeThrough(
      jaw,
      (u) => 0.045 * (1 - 0.75 * u),
      (u) => hexMix(AMBER, dark, smoothstep(0.4, 1, u)),
      16,
      7,
    ),
    ...[0.35, 0.55, 0.75].map((f) => {
      // The three values of f become 0.1, 0.5 and 0.9 of the jaw's middle stretch, and -s points
      // the teeth inward at the other jaw.
      const at = lerpPoint(jaw[1] as Point3, jaw[2] as Point3, 2 * f - 0.6);
      return spikeCone(at, [0.1, 0, -s], 0.012, 0.05, dark, 4);
    }),
  ];
}

function crown(): BufferGeometry[] {
  const points = Array.from({ length: 5 }, (_, k) => {
    const a = (TAU * k) / 5;
    const [x, z] = [0.13 * Math.cos(a), 0.13 * Math.sin(a)];
    // Half of the step between two points, so each stone sits in a gap. With five stones, the
    // first and the last are neighbours and both red.
    const between = a + TAU / 10;
    const stone: Point3 = [0.15 * Math.cos(between), 0, 0.15 * Math.sin(between)];
    return [
      coloredMesh(conePrim(0.035, 0.14, 4), YELLOW, { x, y: 0.08, z }),
      gemPart(0.025, k % 2 ? GEM_BLUE : GEM_RED, stone),
    ];
  });
  const ring = torusArc(0.13, 0.022, YELLOW, { rx: RIGHT_ANGLE }, 22);
  return placeParts([ring, ...points.flat()], { x: 0.4, y: 2.04, rz: 0.35 });
}

function head(chitin: Chitin): BufferGeometry[] {
  const { base } = chitin;
  const skull = recolorVertices(ellipsoidPart([0.46, 1.86, 0], [0.22, 0.2, 0.25], base), (x) =>
    hexMix(base, hexLighten(base, 0.25), smoothstep(0.5, 0.66, x)),
  );
  return [
    skull,
    ellipsoidPart([0.62, 1.8, 0], [0.07, 0.1, 0.12], YELLOW),
    ...headSide(chitin, 1),
    ...headSide(chitin, -1),
    ...[-1, 0, 1].map((k) => ballPart(0.022, OCELLUS, [0.56, 2.04, 0.05 * k], 7, 5)),
    tubeBetween([0.9, 1.6, 0], [0.93, 1.32, 0.02], 0.016, 0.008, VENOM, 5),
    ballPart(0.03, VENOM, [0.93, 1.31, 0.02], 7, 5),
    ballPart(0.024, VENOM, [0.95, 1.05, -0.04], 7, 5),
    ...crown(),
  ];
}

// Legs

interface Leg {
  /**
   * Hip, knee, shin and foot in this order; the hip is also the pivot of the leg's movement.
   */
  readonly joints: (s: number) => readonly [Point3, Point3, Point3, Point3];
  readonly thick: number;
}

const FRONT: Leg = {
  joints: (s) => [
    [0.22, 1.45, 0.2 * s],
    [0.5, 1.84, 0.42 * s],
    [0.84, 1.38, 0.46 * s],
    [0.95, 1.2, 0.4 * s],
  ],
  thick: 0.065,
};
const MIDDLE: Leg = {
  joints: (s) => [
    [0.06, 1.18, 0.2 * s],
    [0.24, 1.46, 0.72 * s],
    [0.46, 0.62, 1.02 * s],
    [0.58, 0.03, 1.1 * s],
  ],
  thick: 0.05,
};
const HIND: Leg = {
  joints: (s) => [
    [-0.12, 1.06, 0.18 * s],
    [-0.42, 1.36, 0.72 * s],
    [-0.74, 0.58, 1.02 * s],
    [-0.9, 0.03, 1.12 * s],
  ],
  thick: 0.055,
};

function spikesAlong(from: Point3, to: Point3, count: number, thick: number, long: number, s: number, color: number) {
  return Array.from({ length: count }, (_, k) => {
    // Keeps the spikes clear of both joints by the same margin: with a count of 6 they run from
    // 0.11 to 0.89 of the way.
    const at = lerpPoint(from, to, (k + 0.7) / (count + 0.4));
    return spikeCone(at, [0.6, k % 2 ? 0.7 : -0.5, 0.7 * s], thick, long, color, 4, YELLOW);
  });
}

function leg({ dark, mid }: Chitin, { joints, thick }: Leg, s: number): BufferGeometry[] {
  const at = joints(s);
  const segments = [0, 1, 2].flatMap((k) => {
    // Each segment starts thinner than the last, at 1, 0.75 and 0.5 of thick, and the ball at its
    // upper end covers the join.
    const r = thick * (1 - 0.25 * k);
    const [from, to] = [at[k] as Point3, at[k + 1] as Point3];
    return [tubeBetween(from, to, r, 0.75 * r, k === 0 ? mid : SHIN, 7), ballPart(0.95 * r, AMBER, from, 8, 6)];
  });
  const [hip, knee, shin, foot] = at;
  // The thickness doubles as the mark of a front leg. Another shape given the same value would get
  // the front leg's spikes and single claw.
  if (thick === FRONT.thick) {
    return [
      ...segments,
      ...spikesAlong(knee, shin, 6, 0.014, 0.08, s, dark),
      ...spikesAlong(hip, knee, 4, 0.012, 0.06, s, dark),
      spikeCone(foot, [-0.4, -1, -0.2 * s], 0.03, 0.14, dark, 6, YELLOW),
    ];
  }
  return [
    ...segments,
    ...spikesAlong(knee, shin, 4, 0.01, 0.06, s, dark),
    ...SIDES.map((k) => spikeCone(foot, [0.6 * k, -0.25, 0.6 * s], 0.015, 0.07, dark, 5)),
  ];
}

// Wings

function wing(root: Point3, direction: Point3, length: number, width: number): BufferGeometry[] {
  const a = unitVec(direction);
  const down: Point3 = [-0.3, -1, 0];
  const along = down[0] * a[0] + down[1] * a[1];
  // Takes away the part of down that runs along the wing, which leaves a right angle to it. Down
  // has no z, so x and y suffice for the product. A wing direction parallel to down would leave
  // nothing to normalise.
  const w = unitVec(addScaled(down, a, -along));
  const rows = Array.from({ length: 13 }, (_, i) => {
    const f = i / 12;
    // The chord is zero at root and tip and widest at about 0.55 of the length. Across it the
    // columns run from -0.35 to 1.25 times c, so most of the skin hangs below the spar.
    const c = width * Math.sin(Math.PI * f ** 1.15);
    return Array.from({ length: 9 }, (_, j) =>
      addScaled(addScaled(root, a, length * f), w, ((j / 8) * 1.6 - 0.35) * c),
    );
  });
  const skin = sheetGrid(rows, (u, v) => {
    const color = hexMix(WING, WING_TIP, smoothstep(0.55, 1, u) * 0.7 + smoothstep(0.75, 1, v) * 0.3);
    // Turns u and v back into grid numbers; 12 and 8 must follow the 13 rows and 9 columns above.
    // Veins run along columns 0, 3 and 6, and rows 4 and 8 cross them as far as column 6.
    const row = Math.round(12 * u);
    const column = Math.round(8 * v);
    const vein = column % 3 === 0 ? column < 7 : (row === 4 || row === 8) && column < 7;
    return vein ? hexMix(color, VEIN, 0.6) : color;
  });
  return [skin, tubeBetween(root, addScaled(root, a, length), 0.016, 0.006, VEIN, 5)];
}

const wings = (s: number): BufferGeometry[] => [
  ...wing([-0.02, 1.52, 0.14 * s], [-0.85, 0.5, 0.55 * s], 1.75, 0.36),
  ...wing([-0.08, 1.42, 0.14 * s], [-0.95, 0.22, 0.42 * s], 1.25, 0.3),
];

// Her garden

function honeycomb(x: number, z: number, random: () => number): BufferGeometry[] {
  const cells = Array.from({ length: 7 }, (_, k) => {
    const a = (TAU * k) / 6;
    // Six cells stand in a ring and the seventh, with radius 0, fills the middle. Each draws its
    // height first and then its filling.
    const r = k < 6 ? 0.17 : 0;
    const at = { x: x + r * Math.cos(a), z: z + r * Math.sin(a), ry: Math.PI / 6 };
    const height = 0.06 + 0.16 * random();
    return [
      coloredMesh(cylinderPrim(0.095, 0.095, height, 6), COMB, { ...at, y: height / 2 }),
      coloredMesh(cylinderPrim(0.07, 0.07, 0.01, 6), random() < 0.4 ? HONEY : HONEY_DARK, { ...at, y: height + 0.003 }),
    ];
  });
  const pool = { x: x + 0.34, y: 0.01, z: z + 0.1, sx: 1, sy: 0.06, sz: 1 };
  return [...cells.flat(), coloredMesh(spherePrim(0.3, 14, 8), HONEY_POOL, pool)];
}

function toadstool(x: number, z: number, size: number): BufferGeometry[] {
  // At 0.065 from the middle the flattened cap is about 0.13 + 0.057 = 0.187 high, so the dots sit
  // half sunk in it.
  const dots = [0.3, 1.9, 3.4, 5].map((a) =>
    ballPart(0.014, 0xffffff, [0.065 * Math.cos(a), 0.185, 0.065 * Math.sin(a)], 6, 4),
  );
  const parts = [
    coloredMesh(cylinderPrim(0.035, 0.045, 0.14, 8), STEM, { y: 0.07 }),
    coloredMesh(domePrim(0.1), CAP, { y: 0.13, sx: 1, sy: 0.75, sz: 1 }),
    ...dots,
  ];
  return placeParts(parts, { x, z, s: size });
}

export function queenModel(color: number): BufferGeometry {
  const chitin: Chitin = { base: color, dark: hexScale(color, 0.42), mid: hexScale(color, 0.7) };
  // The fixed seed makes queens differ only by their colour. A new draw anywhere shifts whatever
  // is built after it.
  const random = seededRandom(67);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  // The same point as the first one of the abdomen's curve, so the belly sways about its own root.
  const waist: Point3 = [-0.15, 0.98, 0];
  const neck: Point3 = [0.32, 1.72, 0];
  const body = rig.bone('govde', [-0.05, 1.1, 0], ROOT, 0.3);
  const skull = rig.bone('bas', neck, body, 0.12);
  // Keyed by 1 and -1 so that the loop over the sides can look an arm up by s. The positions
  // repeat the first joint of FRONT.
  const arms = { 1: rig.bone('kolR', [0.22, 1.45, 0.2], body), [-1]: rig.bone('kolL', [0.22, 1.45, -0.2], body) };
  const sting = rig.bone('igne', waist, ROOT, 0.2);

  rig.limb(swayChannel(waist, [0, 1, 0], 0.12, 2), () => rig.on(sting, () => parts.push(...abdomen(chitin))));
  rig.on(ROOT, () => parts.push(...eggs(random)));
  parts.push(...thorax(chitin, random));
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.07)], () => rig.on(skull, () => parts.push(...head(chitin))));
  for (const s of SIDES) {
    const near = s > 0 ? 'A' : 'B';
    const far = s > 0 ? 'B' : 'A';
    const [shoulder] = FRONT.joints(s);
    rig.limb(armSwing(shoulder, near, 0.1), () => rig.on(arms[s], () => parts.push(...leg(chitin, FRONT, s))));
    // The middle leg steps with its own side's phase and the hind leg with the other's, so the
    // legs standing on the ground move in diagonal pairs.
    for (const [shape, gait] of [
      [MIDDLE, near],
      [HIND, far],
    ] as const) {
      const step = splayedLegChannels(shape.joints(s)[0], s, gait, 0.3, 0.16, 0.95);
      rig.limb(step, () => rig.on(ROOT, () => parts.push(...leg(chitin, shape, s))));
    }
    // The pivot lies midway between the roots of the two wings, which beat as one.
    rig.limb(flapChannel([-0.05, 1.47, 0.14 * s], s, 0.32, 1.5), () => parts.push(...wings(s)));
  }
  // Called once the thorax and the wings, pushed without a bone of their own, are in the array and
  // before the garden is added. Keep that order, or the scenery would be there for this call too.
  rig.rest(body);

  parts.push(...honeycomb(-0.55, 1.35, random), ...honeycomb(0.95, -1.05, random), ...honeycomb(-1.35, -1.05, random));
  parts.push(...toadstool(0.9, 1, 1), ...toadstool(1.1, 0.75, 0.7));
  parts.push(...toadstool(-1.6, 0.9, 0.85), ...toadstool(0.3, -1.3, 0.8));
  const gait = { kind: 'walk', bob: 0.03, roll: 0.02, flapHz: 6, flapIdle: 0.35 } as const;
  return rig.merge({ ...gait, atk: QUEEN_CLIPS });
}
