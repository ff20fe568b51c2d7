/*
 * Defines a spider-like creature: its figures, its skeleton, the parts bound to that skeleton and
 * the pose for each moment. The leg joints come from one function that serves both the geometry
 * and the bone pivots, so the two cannot drift apart. Posing first gathers offsets for idling,
 * walking, attacks and hits in local values, lets death replace most of them, then writes them to
 * the bones and passes the final body height and pitch to the legs. Since some bone values are
 * added to instead of set, the bones must be in their rest pose when posing begins.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, subVec } from '../../../../art/models/points';
import { boxGeo, coneGeo, cylGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature } from '../def';
import { eulerPart, surfaceFrame, surfaceStrip } from '../kit';
import { curve, SIDES, type Side, sideName } from '../motion';
import { ringPart } from '../summit/kit';
import { hitShake, rampBetween } from '../track';
import { crystalSpan, cutCrystalSpan, DOWN, type FacingPaint, facingPainter, orb } from './kit';

/** A spider with a bed of crystals on its back, and a miner's lantern in its silk. */

const SHELL = 0x4d5a92;
const SHELL_LIGHT = 0x9fb0e0;
const DARK = 0x232744;
const LIMB = 0x6a7ab8;
const RIDGE = 0x93a4dc;
const EYE = 0xff7ad0;
const FANG = 0xf4e8ff;
const VENOM = 0x9cff7a;
const SILK = 0xeef2ff;
const LANTERN = 0xc8963e;
const LANTERN_DARK = 0x6a4a22;
const GLASS = 0xffd878;
const METAL = 0xd8b050;

interface CrystalFamily {
  readonly tip: number;
  readonly base: number;
}

const A: CrystalFamily = { tip: 0x8ff2ff, base: 0x2f7fc0 };
const B: CrystalFamily = { tip: 0xdcb0ff, base: 0x7048c0 };

/**
 * Both the centre of the front shell and the pivot of the govde bone.
 */
const BODY: Point3 = [0, 0.65, 0.32];
const BODY_RADII: Point3 = [0.29, 0.2, 0.44];
const ABDOMEN: Point3 = [0, 0.9, -0.6];
const ABDOMEN_RADII: Point3 = [0.54, 0.42, 0.58];
/**
 * Pivot of the karin bone. It lies in front of the abdomen's centre, so the abdomen swings from
 * the waist instead of turning about its own middle.
 */
const WAIST: Point3 = [0, 0.68, -0.08];

/** Where each leg stands, from front to back. */
const LEGS: readonly (readonly [rootZ: number, kneeZ: number, footZ: number, kneeHeight: number])[] = [
  [0.54, 0.86, 1.3, 1.0],
  [0.4, 0.5, 0.68, 1.08],
  [0.24, 0.06, -0.22, 1.08],
  [0.1, -0.4, -1.0, 1.02],
];
/**
 * Distances from the middle plane; legJoints multiplies them by s, where 1 is the positive x side.
 */
const ROOT_X = 0.25;
const KNEE_X = 0.88;
const FOOT_X = 1.42;

/**
 * k runs from 0 at the front to 3 at the back. The ankle lies 72 percent of the way from knee to
 * foot in z: for the first leg 0.86 + 0.72 * 0.44, about 1.18. It has no bone of its own and stays
 * rigid with the lower leg.
 */
function legJoints(s: 1 | -1, k: number): Record<'root' | 'knee' | 'ankle' | 'foot', Point3> {
  const [rootZ, kneeZ, footZ, height] = LEGS[k] as (typeof LEGS)[number];
  return {
    root: [ROOT_X * s, 0.6, rootZ],
    // The middle legs reach a little further out.
    knee: [s * (KNEE_X - 0.04 * Math.abs(k - 1.5)), height, kneeZ],
    ankle: [1.22 * s, 0.34, kneeZ + 0.72 * (footZ - kneeZ)],
    foot: [FOOT_X * s, 0, footZ],
  };
}

/**
 * No dark colour is given, so this skin has no spots.
 */
const plain = (seed: number) => facingPainter(SHELL_LIGHT, DOWN, { seed });

/** Each shell takes the next seed, so that no two are spotted alike. */
function shellMaker(): (centre: Point3, radii: Point3, detail?: number, spotAt?: number) => ShapePart {
  // Build order matters: the body's two shells take 1.9 and 3.8, the abdomen 5.7. A shell added
  // before them changes their spots.
  let seed = 0;
  const look: FacingPaint = { dark: DARK, darkAmount: 0.8, lo: 0.2, hi: 0.7 };
  return (centre, radii, detail = 2, spotAt = 0.62) => {
    seed += 1.9;
    return orb(SHELL, centre, radii, detail, { paint: facingPainter(SHELL_LIGHT, DOWN, { ...look, seed, spotAt }) });
  };
}

type Shell = ReturnType<typeof shellMaker>;

const face = (s: 1 | -1): PartList => [
  orb(EYE, [0.07 * s, 0.8, 0.66], 0.052, 1, { glow: 1 }),
  orb(EYE, [0.16 * s, 0.79, 0.6], 0.036, 1, { glow: 1 }),
  orb(EYE, [0.24 * s, 0.74, 0.54], 0.026, 0, { glow: 0.9 }),
  orb(EYE, [0.28 * s, 0.7, 0.44], 0.022, 0, { glow: 0.9 }),
  orb(0xffffff, [0.08 * s, 0.825, 0.7], 0.012, 0, { glow: 1 }),
  eulerPart(boxGeo(0.17, 0.04, 0.07), DARK, [0.11 * s, 0.86, 0.62], 0.3, 0.25 * s, -0.38 * s),
  LEGS.map((_, k) => orb(DARK, legJoints(s, k).root, [0.085, 0.068, 0.085], 0)),
];

/**
 * Stays with the govde bone, including the dark sockets that face places at the leg roots, so the
 * sockets do not turn with the legs.
 */
const body = (shell: Shell): PartList => [
  shell(BODY, BODY_RADII),
  shell([0, 0.75, 0.3], [0.26, 0.1, 0.32], 1),
  orb(DARK, WAIST, 0.13),
  surfaceStrip([0.12, 0.84, 0.32], [0.3, 0.9, 0.1], [1, 0, -0.6], 0.26, 0.045, RIDGE, { h: 0.03 }),
  surfaceStrip([0.2, 0.82, 0.2], [0.4, 0.9, 0], [0.4, 0, -1], 0.12, 0.02, RIDGE),
  surfaceStrip([0.05, 0.84, 0.4], [0.2, 0.95, 0.2], [0.6, 0, 1], 0.1, 0.018, RIDGE),
  mirrored(face),
  orb(DARK, [0, 0.5, 0.62], [0.15, 0.08, 0.12]),
];

const BED: readonly (readonly [
  azimuth: number,
  elevation: number,
  length: number,
  radius: number,
  family: CrystalFamily,
])[] = [
  [0, 1.25, 0.8, 0.12, A],
  [0.5, 0.95, 0.55, 0.09, B],
  [-0.6, 0.9, 0.6, 0.1, A],
  [2.6, 0.95, 0.5, 0.085, B],
  [-2.5, 0.85, 0.46, 0.08, A],
  [1.5, 0.75, 0.42, 0.08, A],
  [-1.6, 0.7, 0.38, 0.075, B],
  [3.1, 0.6, 0.34, 0.07, A],
  [0.9, 0.55, 0.3, 0.06, B],
  [-0.2, 0.62, 0.32, 0.065, B],
];

/**
 * lean moves the tip along z. The tip also goes to 1.3 times the foot's x, so a chip at 0.25 ends
 * at 0.325 and points away from the middle.
 */
const CHIPS: readonly (readonly [place: Point3, lean: number, family: CrystalFamily])[] = [
  [[0.25, 1.28, -0.3], 0.05, A],
  [[-0.28, 1.25, -0.82], -0.06, B],
  [[0.32, 1.18, -0.86], 0.05, A],
  [[-0.1, 1.33, -0.25], -0.06, B],
];

function crystals(): PartList {
  // Shared by the broken crystal and the shard lying beside it, so they move together when the
  // place changes.
  const stump = surfaceFrame(ABDOMEN, ABDOMEN_RADII, -1, 1.05, -0.05).pos;
  return [
    orb(0x4f8fb8, [0, 1.29, -0.56], [0.24, 0.07, 0.27], 1, { rot: [0, 0.4, 0], glow: 0.35 }),
    BED.map(([azimuth, elevation, length, radius, { tip, base }]) => {
      const { pos, n } = surfaceFrame(ABDOMEN, ABDOMEN_RADII, azimuth, elevation, -0.06);
      // The rise is the full length whatever the surface normal says, and the normal adds at most
      // 0.55 of it sideways. The bed therefore stands upright and fans out a little: a crystal of
      // 0.8 rises 0.8 and spreads up to 0.44.
      const end = addScaled(pos, [0.55 * length * n[0], length, 0.55 * length * n[2] - 0.05]);
      return crystalSpan(pos, end, radius, tip, { to: base, glow: 0.85 });
    }),
    cutCrystalSpan(stump, addScaled(stump, [-0.08, 0.28, 0.05]), 0.1, A.tip, { to: A.base, glow: 0.7 }),
    crystalSpan(addScaled(stump, [-0.12, 0.04, 0.12]), addScaled(stump, [-0.2, 0.06, 0.26]), 0.03, A.tip, {
      seg: 4,
      glow: 0.8,
    }),
    CHIPS.map(([[x, y, z], lean, { tip }]) =>
      crystalSpan([x, y - 0.05, z], [1.3 * x, y + 0.14, z + lean], 0.035, tip, { seg: 4, glow: 0.85 }),
    ),
  ];
}

/**
 * Bound to the abdomen with its silk, so the threads keep their length when the abdomen swings.
 * Case, glass and cap share one tilt and have to be turned together.
 */
const lantern = (): PartList => [
  cylSpan([-0.38, 0.95, -0.65], [-0.62, 0.62, -0.7], 0.012, SILK, { seg: 3 }),
  cylSpan([-0.48, 1.05, -0.4], [-0.6, 0.66, -0.66], 0.01, SILK, { seg: 3 }),
  cylSpan([-0.5, 0.82, -0.95], [-0.64, 0.58, -0.74], 0.01, SILK, { seg: 3 }),
  eulerPart(cylGeo(0.075, 0.085, 0.17, 6), LANTERN, [-0.66, 0.46, -0.72], 0.15, 0, 0.3, { to: LANTERN_DARK }),
  eulerPart(cylGeo(0.058, 0.058, 0.13, 6), GLASS, [-0.66, 0.46, -0.72], 0.15, 0, 0.3, { glow: 0.45 }),
  eulerPart(coneGeo(0.09, 0.08, 6), LANTERN_DARK, [-0.69, 0.58, -0.74], 0.15, 0, 0.3),
  ringPart([-0.71, 0.64, -0.75], [0, 0, 1], 0.04, 0.01, METAL, { seg: 6 }),
  orb(SILK, [-0.62, 0.56, -0.71], [0.1, 0.07, 0.11], 1, { rot: [0.2, 0, 0.3] }),
];

function chevron(k: number, elevation: number): PartList {
  // The first two marks lie on one end of the abdomen and the other two on the opposite end, half
  // a turn away. Each is made of two mirrored strips that shorten with k, from 0.24 to 0.15.
  const { pos, n } = surfaceFrame(ABDOMEN, ABDOMEN_RADII, k < 2 ? 0 : Math.PI, elevation, -0.01);
  return mirrored((s) =>
    surfaceStrip(addScaled(pos, [0.12 * s, 0, 0]), n, [s, 0, -0.9], 0.24 - 0.03 * k, 0.05, DARK, { h: 0.025 }),
  );
}

const abdomen = (shell: Shell): PartList => [
  shell(ABDOMEN, ABDOMEN_RADII, 2, 0.58),
  [1.25, 0.9, 1, 0.55].map((elevation, k) => chevron(k, elevation)),
  mirrored((s) => [
    [1.4, 1.75, 2.1].map((azimuth, i) => {
      // Multiplying the azimuth by s mirrors the hairs; their elevations are -0.1, 0 and 0.1, so
      // the row is slightly slanted.
      const { pos, n } = surfaceFrame(ABDOMEN, ABDOMEN_RADII, s * azimuth, 0.1 * (i - 1), -0.02);
      return coneSpan(pos, addScaled(addScaled(pos, n, 0.16), [0, 0.03, -0.04]), 0.012, LIMB, { seg: 3 });
    }),
    coneSpan([0.05 * s, 0.78, -1.1], [0.1 * s, 0.72, -1.24], 0.04, DARK, { seg: 4 }),
  ]),
  orb(SILK, [0, 0.7, -1.26], 0.03, 0),
  crystals(),
  lantern(),
];

/**
 * The upper joint is centred on the pivot of the fang's bone, at 0.085 * s, so it stays in its
 * socket while the fang opens. Move both together.
 */
const fang = (s: 1 | -1): PartList => [
  orb(SHELL, [0.085 * s, 0.53, 0.72], [0.075, 0.12, 0.075], 1, { rot: [0.3, 0, 0], paint: plain(40 + s) }),
  coneSpan([0.09 * s, 0.43, 0.76], [0.03 * s, 0.3, 0.8], 0.032, FANG, { to: DARK, seg: 4 }),
  orb(VENOM, [0.03 * s, 0.29, 0.8], 0.018, 0, { glow: 1 }),
];

/**
 * Starts at the pivot of its bone, [0.16 * s, 0.56, 0.66], so a turn leaves the base in place.
 */
const palp = (s: 1 | -1): PartList => [
  cylSpan([0.16 * s, 0.56, 0.66], [0.25 * s, 0.56, 0.86], 0.035, SHELL, { r1: 0.03, seg: 5 }),
  orb(DARK, [0.25 * s, 0.56, 0.86], 0.035, 0),
  cylSpan([0.25 * s, 0.56, 0.86], [0.24 * s, 0.36, 0.98], 0.03, LIMB, { r1: 0.022, seg: 5 }),
  orb(DARK, [0.24 * s, 0.35, 0.98], 0.03, 0),
];

/**
 * The ring's axis follows the limb, and its thickness is 0.45 of its radius.
 */
const band = (from: Point3, to: Point3, at: number, radius: number): ShapePart =>
  ringPart(lerpPoint(from, to, at), subVec(to, from), radius, 0.45 * radius, DARK, { seg: 6 });

function upperLeg(s: 1 | -1, k: number): PartList {
  // The metal ring further down goes on one leg alone, the hindmost on the negative x side.
  const { root, knee } = legJoints(s, k);
  return [
    cylSpan(root, knee, 0.07, SHELL, { r1: 0.058, paint: plain(50 + 3 * k + s) }),
    band(root, knee, 0.72, 0.062),
    [0.35, 0.6].map((f) => {
      const from = lerpPoint(root, knee, f);
      return coneSpan(from, addScaled(from, [0.04 * s, 0.12, 0.03]), 0.016, RIDGE, { seg: 3 });
    }),
    s === -1 && k === 3 && ringPart(lerpPoint(root, knee, 0.45), subVec(knee, root), 0.08, 0.025, METAL, { seg: 7 }),
  ];
}

/**
 * The dark ball at the knee is wider than the end of the upper leg, 0.075 against 0.058, and sits
 * on this bone's pivot, so it hides the joint at any bend. The first two pairs also carry a knee
 * crystal, with one colour family for each pair.
 */
function lowerLeg(s: 1 | -1, k: number): PartList {
  const { knee, ankle, foot } = legJoints(s, k);
  const look = { seg: 4, glow: 0.9 };
  return [
    orb(DARK, knee, 0.075),
    cylSpan(knee, ankle, 0.055, LIMB, { r1: 0.04, paint: plain(60 + 3 * k + s) }),
    band(knee, ankle, 0.5, 0.05),
    orb(DARK, ankle, 0.045, 0),
    coneSpan(ankle, foot, 0.04, SHELL, { to: RIDGE }),
    k < 2 &&
      crystalSpan(addScaled(knee, [0, 0.05, 0]), addScaled(knee, [0.05 * s, 0.2, -0.04]), 0.03, (k ? B : A).tip, look),
  ];
}

const NUMBERS = [1, 2, 3, 4] as const;

type LegBone = `b${(typeof NUMBERS)[number]}${Side}`;

/**
 * The shell maker is created here, so its seeds start afresh and repeated builds look the same.
 * The group names have to match the bone list.
 */
function build(): PartList {
  const shell = shellMaker();
  return [
    boneGroup('govde', body(shell)),
    boneGroup('karin', abdomen(shell)),
    mirrored((s) => [
      boneGroup(`dis${sideName(s)}`, fang(s)),
      boneGroup(`palp${sideName(s)}`, palp(s)),
      NUMBERS.map((number) => [
        boneGroup(`b${number}${sideName(s)}`, upperLeg(s, number - 1)),
        boneGroup(`b${number}${sideName(s)}Alt`, lowerLeg(s, number - 1)),
      ]),
    ]),
  ];
}

/**
 * Gives 16 bones. The upper one comes before its Alt child and hangs from govde, so the legs
 * follow the body as it sinks or tilts, and poseLegs has to make up for that.
 */
const LEG_BONES = NUMBERS.flatMap((number) =>
  SIDES.flatMap(([side, s]) => {
    const { root, knee } = legJoints(s, number - 1);
    const name: LegBone = `b${number}${side}`;
    return [
      [name, 'govde', root],
      [`${name}Alt`, name, knee],
    ] as const;
  }),
);

/**
 * Keyed by progress through the attack, from 0 to 1. The hit time of 0.45 in a duration of 0.9 is
 * 0.5, the key at which the body comes down and lunges, so changing the timing there means moving
 * these keys too. Each curve ends at the value it started from, which brings the pose back.
 */
const BITE = {
  rear: curve([0, 0], [0.34, 1, 'yavas'], [0.42, 1.05], [0.5, -0.35, 'hizli'], [0.66, -0.25], [1, 0]),
  raise: curve([0, 0], [0.34, 1], [0.44, 1.05], [0.5, 0.2, 'hizli'], [0.7, 0.25], [1, 0]),
  swing: curve([0, 0], [0.34, -0.2], [0.5, 0.45, 'hizli'], [0.7, 0.35], [1, 0]),
  ahead: curve([0, 0], [0.36, -0.2], [0.5, 0.55, 'hizli'], [0.68, 0.45], [1, 0]),
  crouch: curve([0, 0], [0.34, -0.08], [0.5, 0.06], [1, 0]),
  fangs: curve([0, 0.1], [0.3, 1], [0.46, 1.05], [0.5, -0.15, 'hizli'], [0.7, -0.1], [1, 0.1]),
};

/**
 * The landing key is 0.6, matching a hit at 0.9 of 1.5. Crouch and height work against each other
 * in the body's drop: at 0.35 it sinks by 0.12, around 0.5 the height term lifts it by 0.35, and
 * at 0.6 the crouch of 1.4 presses it down by about 0.17.
 */
const LEAP = {
  crouch: curve([0, 0], [0.35, 1, 'yavas'], [0.48, 0.2], [0.6, 1.4, 'hizli'], [0.72, 0.9], [1, 0]),
  height: curve([0, 0], [0.36, 0], [0.5, 1, 'yavas'], [0.6, 0, 'hizli'], [1, 0]),
  abdomen: curve([0, 0], [0.35, 0.55, 'yavas'], [0.58, 0.7], [0.62, 0.2, 'hizli'], [0.8, 0.15], [1, 0]),
  pitch: curve([0, 0], [0.35, 0.12], [0.5, -0.12], [0.6, 0.12], [1, 0]),
  legs: curve([0, 0], [0.35, 0.3], [0.5, -0.1], [0.6, 0.6, 'hizli'], [0.8, 0.4], [1, 0]),
};

/**
 * Both end at 1 and not at 0, so the body stays down. The dip to 0.94 is a small bounce after it
 * reaches the ground.
 */
const FALL = {
  curl: curve([0, 0], [0.5, 1, 'hizli'], [1, 1]),
  sink: curve([0, 0], [0.35, 0.2], [0.7, 1, 'hizli'], [0.8, 0.94], [0.9, 1], [1, 1]),
};

interface Stance {
  readonly t: number;
  readonly walk: number;
  readonly phase: number;
  readonly dead: number;
  /**
   * How far the body has dropped; negative values raise it, as in the leap.
   */
  readonly low: number;
  readonly pitch: number;
  readonly bend: number;
  readonly raise: number;
  readonly swing: number;
  readonly curl: number;
}

/** The feet stay down while the body sinks; dying, the legs curl up under it. */
function poseLegs(bones: BoneMap<LegBone | `${LegBone}Alt`>, stance: Stance): void {
  const { t, walk, phase, dead, low, pitch, bend, raise, swing, curl } = stance;
  // Turns the drop into an angle for the upper legs: as the body goes down by 0.05, the legs rise
  // by about 0.08 radians to keep the feet near the floor.
  const sunk = low / 0.62 - 0.2 * pitch;
  for (const [side, s] of SIDES) {
    for (const number of NUMBERS) {
      const k = number - 1;
      // Neighbouring legs and opposite legs are half a cycle apart, so two sets of four take
      // turns.
      const step = phase + Math.PI * ((k + (s === 1 ? 0 : 1)) % 2);
      // A foot is lifted for the half cycle in which the cosine is positive. In that half the turn
      // below carries it forward, and in the other half, on the ground, it goes back.
      const lift = 0.3 * walk * Math.max(0, Math.cos(step)) + 0.015 * Math.sin(1.3 * t + 1.9 * k + s);
      // Rearing lowers the hind end: its legs give way, while the first ones leave the ground.
      const tilt = number === 1 ? 0 : 0.7 * pitch * (1.5 - k);
      // Positive values raise the leg on both sides, because the rotation is multiplied by s when
      // it is written.
      let up = lift + sunk + 0.25 * bend + tilt;
      let turn = -s * 0.32 * walk * Math.sin(step);
      let knee = -0.6 * lift - 0.2 * bend;
      // The first pair strikes during the bite: raise lifts it and stretches the knee, and a
      // positive swing brings it forward.
      if (number === 1) {
        up += 1.1 * raise;
        turn -= s * swing;
        knee += 0.5 * raise;
      }
      // Blends from the living pose to the curled one, so there is no jump at the start. At 1 the
      // leg is fixed at 0.55 up and -1.9 at the knee, folded under the body; the quick twitch is
      // scaled by 1 - curl and has died away by then.
      if (curl > 0) {
        up = up * (1 - curl) + curl * (0.55 + 0.06 * Math.sin(40 * dead + k) * (1 - curl));
        knee = knee * (1 - curl) - 1.9 * curl;
        turn = turn * (1 - curl) + 0.15 * s * curl * (k - 1.5);
      }
      const name: LegBone = `b${number}${side}`;
      bones[name].rotation.set(0, turn, s * up);
      bones[`${name}Alt`].rotation.set(0, 0, s * knee);
    }
  }
}

export const kristalOrumcek = defineCreature({
  name: 'Kristalsırt',
  tier: 'normal',
  desc: 'Sırtında ışıldayan bir kristal tarhı büyütür. İpeğine takılan madenci feneri hâlâ yanar; sahibini soran olmadı.',
  color: SHELL,
  edge: 0x9ff0ff,
  radius: 0.95,
  height: 2.1,
  hp: 240,
  speed: 4.4,
  stride: 3.5,
  dissolveScale: 2.8,
  attacks: [
    { name: 'Zehirli Isırık', duration: 0.9, hitAt: 0.45, range: 1.9, damage: 15, area: 0.9 },
    { name: 'Kristal Sıçrayışı', duration: 1.5, hitAt: 0.9, range: 2.2, damage: 22, area: 2 },
  ],
  death: 1.5,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', BODY],
    ['karin', 'govde', WAIST],
    ['disSol', 'govde', [0.085, 0.53, 0.72]],
    ['disSag', 'govde', [-0.085, 0.53, 0.72]],
    ['palpSol', 'govde', [0.16, 0.56, 0.66]],
    ['palpSag', 'govde', [-0.16, 0.56, 0.66]],
    ...LEG_BONES,
  ],
  build,
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, karin } = bones;
    let low = 0.05 * alert;
    let pitch = 0;
    let tailUp = 0.04 * Math.sin(1.2 * t) + 0.1 * alert;
    // The last term is zero until the sine passes 0.8, so at rest the fangs twitch briefly, by up
    // to 0.3, instead of moving all the time.
    let fangs = 0.1 + 0.25 * alert + 1.5 * Math.max(0, Math.sin(2.1 * t) - 0.8);
    let palps = 0.15 * Math.sin(2.3 * t);
    let raise = 0;
    let swing = 0;
    let bend = 0;
    let curl = 0;
    govde.position.y += 0.012 * Math.sin(1.6 * t) + 0.025 * walk * Math.abs(Math.sin(2 * phase));
    govde.rotation.set(
      0,
      0.06 * walk * Math.sin(phase) + 0.06 * (1 - walk) * Math.sin(0.5 * t),
      0.03 * walk * Math.sin(phase + 0.6),
    );
    // Kind 1 is the second attack in the list, the leap; any other kind falls through to the bite.
    if (atk > 0 && atkKind === 1) {
      low += 0.12 * LEAP.crouch(atk) - 0.35 * LEAP.height(atk);
      tailUp += LEAP.abdomen(atk);
      pitch += LEAP.pitch(atk);
      bend = LEAP.legs(atk);
      fangs = 0.6;
      // It shudders where it lands.
      const landed = rampBetween(atk, 0.6, 0.64) * (1 - rampBetween(atk, 0.7, 0.85));
      // The shake sets in between 0.6 and 0.64, right after the landing key, and has faded by
      // 0.85.
      govde.rotation.z += 0.03 * Math.sin(70 * atk) * landed;
    } else if (atk > 0) {
      const rear = BITE.rear(atk);
      // Negative pitch lifts the front, so the body rears up by 0.42 and then dips slightly when
      // the curve turns negative at the strike.
      pitch -= 0.42 * rear;
      tailUp -= 0.25 * rear;
      palps += 0.6 * rear;
      raise = BITE.raise(atk);
      swing = BITE.swing(atk);
      // Moves the root, so the whole spider lunges and not just its body.
      kok.position.z += BITE.ahead(atk);
      low += BITE.crouch(atk);
      fangs = BITE.fangs(atk);
    }
    if (hit > 0) {
      kok.position.z -= 0.14 * hit;
      govde.rotation.z += 0.08 * hitShake(hit, 15);
      pitch -= 0.2 * hit;
      tailUp -= 0.2 * hit;
      bend += 0.3 * hit;
      fangs += 0.5 * hit;
    }
    // Comes after attack and hit and assigns instead of adding, so a blow or a bite in progress
    // does not distort the fall.
    if (dead > 0) {
      const sink = FALL.sink(dead);
      curl = FALL.curl(dead);
      low = 0.42 * sink;
      pitch = 0.12 * sink;
      tailUp = -0.12 * sink;
      karin.rotation.z = 0.18 * sink;
      govde.rotation.z = 0.08 * sink;
      fangs = 0.9 * curl;
      palps = 0.8 * curl;
      bend = 0;
      raise = 0;
      swing = 0;
    }
    // Applied once all the branches have had their say. At death the drop of 0.42 takes the body
    // from 0.65 to about 0.23.
    govde.position.y -= low;
    govde.rotation.x += pitch;
    karin.rotation.x = tailUp;
    bones.disSol.rotation.set(0.3 * fangs, -0.45 * fangs, 0);
    bones.disSag.rotation.set(0.3 * fangs, 0.45 * fangs, 0);
    bones.palpSol.rotation.set(-0.4 * palps, -0.3 * palps, 0);
    // The extra wave on one side keeps the two palps from moving as exact mirror images.
    bones.palpSag.rotation.set(-0.4 * palps + 0.1 * Math.sin(2.7 * t), 0.3 * palps, 0);
    // Has to come last, since the legs make up for the final drop and pitch.
    poseLegs(bones, { t, walk, phase, dead, low, pitch, bend, raise, swing, curl });
  },
});
