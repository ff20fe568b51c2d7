/*
 * Builds the mesh of the lava newt as groups of parts, each bound by name to a bone of its
 * skeleton. All points are in body space, and the joints and tail points are exported so that mesh
 * and skeleton turn about the same places. The trunk is laid over three ellipsoids: cracks and
 * plates are found by angles on their surfaces and follow them when they change, while the spikes
 * have heights of their own. Random wobble comes from a fixed seed, so the newt looks the same
 * each time.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, type OwnPoint, subVec } from '../../../../art/models/points';
import { cylGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng, type Rng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, skinPainter, surfaceFrame, surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { ball, block, egg, ember } from './kit';

/** The body of the lava newt: spines, plates and a skin that cracks over the heat. */

const SKIN = 0xa64e3a;
const SCUTE = 0x6a3a3c;
const LAVA = 0xff6a18;
const LAVA_HOT = 0xffa02c;
const SPIKE = 0x2c1c24;
const SPIKE_ROOT = 0x5a2a1c;
const DARK = 0x43242a;
const KNUCKLE = 0x7c4440;
const GLOW = 0xffd860;
const TEETH = 0xfff0cc;

const skinPaint = (seed: number): VertexPainter =>
  skinPainter(0xae5540, 0x5c2a2e, { spot: 0x6c3234, seed, freq: 3.4, lo: -0.6, hi: 0.35, spotAmount: 0.7 });

/**
 * The seeds 1 to 14 are shared out over the trunk, neck, head, jaw, legs and tail so that no two
 * pieces of one side have the same spots. Left and right legs use the same ones.
 */
const skin = (seed: number): Partial<ShapePart> => ({ paint: skinPaint(seed) });

/**
 * The three hulls overlap in z: this one runs from -0.5 to 0.26, the chest starts at 0.02 and the
 * hips end at -0.28. The overlap hides the seams when the trunk bends.
 */
const BODY: Ellipsoid = { centre: [0, 0.38, -0.12], radii: [0.32, 0.25, 0.38] };
const CHEST: Ellipsoid = { centre: [0, 0.4, 0.34], radii: [0.33, 0.27, 0.32] };
const HIPS: Ellipsoid = { centre: [0, 0.36, -0.6], radii: [0.29, 0.23, 0.32] };

/**
 * Given for the left side, with positive x. Both the bone table and the leg tubes read them, so a
 * change moves the pivot and the mesh together.
 */
export const NEWT_JOINTS = {
  shoulder: [0.27, 0.36, 0.4],
  elbow: [0.56, 0.43, 0.34],
  hip: [0.25, 0.35, -0.52],
  knee: [0.55, 0.42, -0.4],
} as const satisfies Record<string, Point3>;

/**
 * Four points bound three segments. The first three are also the tail's bones; the last one just
 * ends the third tube.
 */
export const NEWT_TAIL = [
  [0, 0.37, -0.76],
  [0, 0.33, -1.2],
  [0, 0.29, -1.6],
  [0, 0.27, -1.96],
] as const satisfies readonly Point3[];

const onSide = ([x, y, z]: Point3, s: 1 | -1): Point3 => [s * x, y, z];

/**
 * Directions on an ellipsoid, in radians. Negating the azimuth gives the same spot on the other
 * side.
 */
type Angles = readonly [azimuth: number, elevation: number];

/** Wanders over the skin and narrows toward its end. */
function crack(rng: Rng, { centre, radii }: Ellipsoid, course: readonly Angles[], width = 0.038): ShapePart[] {
  // The course is expected to hold at least one point; a single one yields no strips.
  const points: Angles[] = [course[0] as Angles];
  for (let i = 1; i < course.length; i++) {
    const [a, b] = [course[i - 1], course[i]] as [Angles, Angles];
    // Puts a jittered point halfway along each leg of the course, while the given points stay
    // exact. Three given points become five, joined by four strips.
    const azimuth = (a[0] + b[0]) / 2 + rng.range(-0.08, 0.08);
    const elevation = (a[1] + b[1]) / 2 + rng.range(-0.07, 0.07);
    points.push([azimuth, elevation], b);
  }
  const last = points.length - 1;
  return points.slice(1).map((end, j) => {
    const start = points[j] as Angles;
    // The strip lies at the middle angles and takes its normal from there, so it hugs the skin
    // instead of cutting through it.
    const middle = surfaceFrame(centre, radii, (start[0] + end[0]) / 2, (start[1] + end[1]) / 2);
    const way = subVec(surfaceFrame(centre, radii, ...end).pos, surfaceFrame(centre, radii, ...start).pos);
    // Narrows step by step without reaching zero: with four strips the last has 0.6625 of the
    // width, 0.025 instead of 0.038.
    const narrowed = width * (1 - (0.45 * j) / last);
    const color = j % 3 === 1 ? LAVA_HOT : LAVA;
    // Made 14 percent longer than the gap between its ends so that neighbours overlap at the
    // bends.
    return surfaceStrip(middle.pos, middle.n, way, 1.14 * Math.hypot(...way), narrowed, color, { glow: 0.95, h: 0.03 });
  });
}

/**
 * Three branches a side; r shifts the forks so that the webs on body, chest and hips differ. The
 * random source runs on between the sides, so left and right aren't exact mirrors.
 */
const crackWeb = (rng: Rng, on: Ellipsoid, r = 0): PartList =>
  mirrored((s) => {
    // Fork and bend are each shared by two branches. They meet there because crack never jitters
    // the points it is given.
    const fork: Angles = [s * (1.15 + r), 0.6];
    const bend: Angles = [s * 2, 0.78 - r];
    return [
      crack(rng, on, [[s * 0.35, 1], fork, [s * 1.5, 0.12]]),
      crack(rng, on, [fork, bend, [s * 2.75, 0.95]], 0.03),
      crack(rng, on, [bend, [s * (2.25 - r), 0.2]], 0.028),
    ];
  });

function scute({ centre, radii }: Ellipsoid, azimuth: number, elevation: number, size: number): ShapePart {
  const { pos, quat } = surfaceFrame(centre, radii, azimuth, elevation, 0.012);
  return { geo: cylGeo(0.78 * size, size, 0.05, 6), color: SCUTE, to: SKIN, pos, quat, scale: [1, 1, 1.25] };
}

/**
 * Two staggered sizes would look regular, so each plate gets its own factor; the one lower on the
 * flank, at elevation 0.5, is the smallest at 0.8.
 */
const scuteRow = (on: Ellipsoid, size = 0.1): PartList =>
  mirrored((s) => [
    scute(on, s * 0.55, 1.02, size),
    scute(on, s * 1.57, 1, 1.1 * size),
    scute(on, s * 2.6, 1.02, 0.95 * size),
    scute(on, s * 1.57, 0.5, 0.8 * size),
  ]);

const thorn = (from: Point3, to: Point3, radius: number): ShapePart =>
  coneSpan(from, to, radius, SPIKE, { to: SPIKE_ROOT });

/** Stands on the spine in a glowing socket. */
const spike = (z: number, y: number, height: number, r = 0.07): PartList => [
  thorn([0, y - 0.05, z], [0, y + height, z - 0.55 * height], r),
  ember([0, y - 0.02, z], 1.15 * r, LAVA, { scale: [1, 0.45, 1.2], glow: 0.9 }),
];

/**
 * The fixed height works because all three hulls have their lowest point at 0.13. The plate
 * reaches down to 0.105 and so shows 0.025 below the skin. A hull with another underside would
 * need another height. The factor k changes the width alone.
 */
const bellyPlate = ({ centre, radii }: Ellipsoid, k = 1): ShapePart =>
  egg([0, 0.215, centre[2]], [0.9 * k * radii[0], 0.11, 0.92 * radii[2]], LAVA_HOT, { to: 0xf04a0c, glow: 0.7 });

const hull = ({ centre, radii }: Ellipsoid, seed: number): ShapePart => egg(centre, radii, SKIN, skin(seed), 2);

/**
 * One straight strip at a place given by hand, unlike crack. The extras come last and override the
 * usual glow and height.
 */
const vein = (
  at: Point3,
  n: Point3,
  way: Point3,
  length: number,
  width: number,
  color = LAVA,
  extra: { glow?: number; h?: number } = {},
): ShapePart => surfaceStrip(at, n, way, length, width, color, { glow: 0.95, h: 0.03, ...extra });

function trunk(): PartList {
  // One source serves the three crack webs in turn, so changing an earlier web also changes the
  // wobble of those after it.
  const rng = makeRng(41);
  return [
    boneGroup('govde', [
      hull(BODY, 1),
      bellyPlate(BODY),
      crackWeb(rng, BODY, 0.1),
      scuteRow(BODY, 0.105),
      spike(0.02, 0.63, 0.3),
      spike(-0.2, 0.62, 0.34, 0.075),
      spike(-0.4, 0.6, 0.27),
    ]),
    boneGroup('gogus', [
      hull(CHEST, 2),
      bellyPlate(CHEST, 0.95),
      crackWeb(rng, CHEST),
      scuteRow(CHEST),
      spike(0.46, 0.66, 0.26),
      spike(0.25, 0.67, 0.36, 0.08),
      mirrored((s) => [
        thorn([0.26 * s, 0.56, 0.36], [0.46 * s, 0.76, 0.2], 0.055),
        ember([0.27 * s, 0.57, 0.35], 0.06, LAVA, { scale: [1, 0.5, 1], glow: 0.9 }),
      ]),
    ]),
    boneGroup('kalca', [
      hull(HIPS, 3),
      bellyPlate(HIPS, 0.95),
      crackWeb(rng, HIPS, -0.1),
      scuteRow(HIPS, 0.085),
      spike(-0.6, 0.58, 0.24, 0.065),
      spike(-0.78, 0.54, 0.2, 0.06),
    ]),
  ];
}

/**
 * The tube runs between the very points where the neck and head bones sit, so it stays joined to
 * both when they turn. The throat is a group of its own because the poses swell and shrink it by
 * scale.
 */
const neck = (): PartList => [
  boneGroup('boyun', [
    cylSpan([0, 0.42, 0.56], [0, 0.45, 0.9], 0.245, SKIN, { r1: 0.2, seg: 8, ...skin(4) }),
    spike(0.72, 0.64, 0.22, 0.06),
    mirrored((s) => vein([0.2 * s, 0.52, 0.72], [s, 0.6, 0], [0, 0.3, 1], 0.26, 0.035)),
  ]),
  boneGroup('gerdan', [
    egg([0, 0.29, 0.76], [0.17, 0.13, 0.2], LAVA_HOT, { to: LAVA, glow: 0.8 }),
    [-1, 0, 1].map((k) => block([0.02, 0.1, 0.3], [0.09 * k, 0.25, 0.76], [0, 0, 0.5 * k], DARK)),
  ]),
];

const face = (s: 1 | -1): PartList => [
  ball([0.19 * s, 0.56, 1.02], 0.1, KNUCKLE, { scale: [0.9, 0.7, 1.3] }),
  ember([0.225 * s, 0.545, 1.07], 0.062, GLOW, { scale: [0.7, 0.85, 1.15] }, 1),
  block([0.02, 0.085, 0.05], [0.262 * s, 0.545, 1.09], [0, 0.5 * s, 0], SPIKE),
  block([0.1, 0.03, 0.15], [0.2 * s, 0.612, 1.06], [0.25, 0.25 * s, -0.3 * s], DARK),
  ember([0.075 * s, 0.525, 1.37], 0.028, GLOW),
  thorn([0.22 * s, 0.5, 0.92], [0.5 * s, 0.6, 0.66], 0.06),
  thorn([0.2 * s, 0.56, 0.9], [0.36 * s, 0.8, 0.68], 0.05),
  thorn([0.23 * s, 0.44, 0.94], [0.48 * s, 0.42, 0.74], 0.045),
  ember([0.225 * s, 0.5, 0.9], 0.07, LAVA, { scale: [0.6, 1.3, 0.8], glow: 0.9 }),
  [1.1, 1.2, 1.3, 1.38].map((z, k) => {
    // The row of teeth closes in with the snout: 0.2, 0.165, 0.13 and 0.095 from the middle.
    const x = s * (0.2 - 0.035 * k);
    return coneSpan([x, 0.41, z], [x, 0.345, z + 0.01], 0.022, TEETH, { seg: 4 });
  }),
];

/**
 * Cracks on top of the head stand a little lower than the usual 0.03.
 */
const CROWN = { h: 0.025 } as const;

const head = (): PartList => [
  boneGroup('kafa', [
    egg([0, 0.47, 1], [0.27, 0.15, 0.27], SKIN, skin(5), 2),
    egg([0, 0.455, 1.2], [0.2, 0.1, 0.22], SKIN, skin(6)),
    vein([0, 0.558, 1.2], [0, 1, 0.12], [0, 0, 1], 0.26, 0.03, LAVA, CROWN),
    vein([0.07, 0.615, 1], [0.2, 1, 0], [0.6, 0, 1], 0.17, 0.028, LAVA_HOT, CROWN),
    vein([-0.08, 0.612, 0.98], [-0.2, 1, 0], [-0.7, 0, 0.6], 0.15, 0.028, LAVA, CROWN),
    mirrored(face),
    spike(0.92, 0.6, 0.2, 0.055),
  ]),
  boneGroup('cene', [
    egg([0, 0.365, 1.1], [0.23, 0.07, 0.3], DARK, skin(7)),
    egg([0, 0.4, 1.1], [0.19, 0.035, 0.26], GLOW, { to: LAVA, glow: 1 }),
    mirrored((s) =>
      [1.15, 1.26, 1.35].map((z, k) => {
        // The lower teeth stand at z 1.15, 1.26 and 1.35, between the upper ones at 1.1, 1.2, 1.3
        // and 1.38, so the rows interlock when the jaw shuts.
        const x = s * (0.19 - 0.04 * k);
        return coneSpan([x, 0.4, z], [x, 0.46, z], 0.02, TEETH, { seg: 4 });
      }),
    ),
    vein([0, 0.3, 1.12], [0, -1, 0], [0, 0, 1], 0.3, 0.035, LAVA, { glow: 0.9, h: 0.02 }),
  ]),
];

/**
 * The height of the joint passed in is ignored: the sole is centred at 0.055 with that same half
 * height, so it rests on y 0.
 */
function foot([x, , z]: Point3, s: 1 | -1, turn: number): PartList {
  return [
    egg([x, 0.055, z], [0.13, 0.055, 0.14], DARK),
    [-1, 0, 1, 2].map((r) => {
      // Four toes fan outward, at -0.17, 0.25, 0.67 and 1.09 for a left foot without turn. The
      // sign s mirrors the fan but not the turn, so the caller has to sign the turn itself, as
      // legs does with 0.5 * s for the hind foot.
      const angle = turn + s * (0.25 + 0.42 * r);
      // Angle 0 points straight ahead along z. Knuckle and claw tip lie on the same ray, 0.14 and
      // 0.26 out.
      const toe = (out: number, y: number): OwnPoint => [x + out * Math.sin(angle), y, z + out * Math.cos(angle)];
      const knuckle = toe(0.14, 0.05);
      return [
        cylSpan([x, 0.06, z], knuckle, 0.04, SKIN, { r1: 0.032, seg: 4 }),
        coneSpan(knuckle, toe(0.26, 0.03), 0.032, SPIKE, { to: SKIN }),
      ];
    }),
  ];
}

/** Glows under its cap. */
const joint = (at: Point3, s: 1 | -1, glowing: number, cap: number): PartList => [
  ember(at, glowing, LAVA, { glow: 0.9 }),
  ball(addScaled(at, [0.03 * s, 0.045, 0]), cap, KNUCKLE, { rot: [0.4, 0, 0], scale: [1, 0.7, 1] }),
];

/**
 * Upper and lower tubes meet at the elbow or knee, the point where the lower bone turns. The
 * glowing joint belongs to the lower group and is wider than the tube ends, 0.115 against 0.1 at
 * the elbow, so it covers the gap when the leg bends.
 */
function legs(s: 1 | -1): PartList {
  const side = sideName(s);
  const elbow = onSide(NEWT_JOINTS.elbow, s);
  const wrist: Point3 = [0.66 * s, 0.1, 0.54];
  const knee = onSide(NEWT_JOINTS.knee, s);
  const ankle: Point3 = [0.68 * s, 0.1, -0.6];
  return [
    boneGroup(`on${side}Ust`, [
      cylSpan(onSide(NEWT_JOINTS.shoulder, s), elbow, 0.13, SKIN, { r1: 0.1, ...skin(8) }),
      block([0.16, 0.05, 0.18], [0.44 * s, 0.52, 0.36], [0, 0, 0.25 * s], SCUTE),
    ]),
    boneGroup(`on${side}Alt`, [
      joint(elbow, s, 0.115, 0.125),
      cylSpan(elbow, wrist, 0.095, SKIN, { r1: 0.07, ...skin(9) }),
      foot(wrist, s, 0),
    ]),
    boneGroup(`arka${side}Ust`, [
      cylSpan(onSide(NEWT_JOINTS.hip, s), knee, 0.14, SKIN, { r1: 0.105, ...skin(10) }),
      block([0.17, 0.05, 0.2], [0.42 * s, 0.515, -0.46], [0, 0, 0.25 * s], SCUTE),
    ]),
    boneGroup(`arka${side}Alt`, [
      joint(knee, s, 0.12, 0.13),
      cylSpan(knee, ankle, 0.1, SKIN, { r1: 0.072, ...skin(11) }),
      foot(ankle, s, 0.5 * s),
    ]),
  ];
}

function tailSegment(k: 0 | 1 | 2, r0: number, r1: number): PartList {
  // With k at most 2, the end point is at most the fourth of NEWT_TAIL.
  const [from, to] = [NEWT_TAIL[k], NEWT_TAIL[k + 1]] as [Point3, Point3];
  const [, y, z] = lerpPoint(from, to, 0.5);
  // The ember at the front end is a shade thinner than the tube and shows as glow in the joint.
  // Side cracks sit at 0.94 of the mean radius, x 0.1645 for radii 0.2 and 0.15.
  return [
    cylSpan(from, to, r0, SKIN, { r1, seg: 7, ...skin(12 + k) }),
    ember(from, 0.96 * r0, LAVA, { scale: [1, 1, 0.7], glow: 0.85 }, 1),
    mirrored((s) =>
      vein([s * 0.47 * (r0 + r1), y + 0.03, z], [s, 0.4, 0], [0, 0, 1], 0.24, 0.03, k % 2 ? LAVA_HOT : LAVA),
    ),
  ];
}

/**
 * Each segment starts with the radius at which the one before it ends, 0.15 and then 0.1, so the
 * outline runs on without a step.
 */
const tail = (): PartList => [
  boneGroup('kuyruk1', [tailSegment(0, 0.2, 0.15), spike(-0.92, 0.5, 0.2, 0.055), spike(-1.08, 0.47, 0.17, 0.05)]),
  boneGroup('kuyruk2', [tailSegment(1, 0.15, 0.1), spike(-1.3, 0.43, 0.16, 0.045), spike(-1.46, 0.4, 0.13, 0.04)]),
  boneGroup('kuyruk3', [
    tailSegment(2, 0.1, 0.06),
    ember([0, 0.28, -2], 0.11, GLOW, { to: LAVA, scale: [0.9, 0.8, 1.2] }, 1),
    thorn([0, 0.3, -2.02], [0, 0.42, -2.3], 0.05),
    mirrored((s) => thorn([0.04 * s, 0.28, -2], [0.24 * s, 0.3, -2.2], 0.045)),
    spike(-1.72, 0.37, 0.12, 0.035),
  ]),
];

/** A ball of lava that trails drops. */
const spit = (): PartList => [
  ember([0, 0.5, 1.4], 0.15, GLOW, { to: LAVA_HOT }, 1),
  ember([0, 0.52, 1.44], 0.075, TEETH, { rot: [0.4, 0.3, 0] }),
  ember([0.03, 0.52, 1.2], 0.095, LAVA),
  ember([-0.04, 0.47, 1.04], 0.065, LAVA),
  ember([0.02, 0.55, 0.9], 0.04, LAVA_HOT),
];

/**
 * The ball of spit is modelled around [0, 0.5, 1.4], where its bone rests, so scaling the bone
 * shrinks it to its own centre.
 */
export const buildNewt = (): PartList => [
  trunk(),
  neck(),
  head(),
  mirrored(legs),
  tail(),
  boneGroup('tukuruk', spit()),
];
