/*
 * Models a six-legged beetle and moves it. The part lists are laid out in the coordinates of the
 * whole standing creature, and `build` ties each to a bone whose pivot is given in those same
 * coordinates. `pose` then layers the motion: idle and walk first, then attack, hit and finally
 * death, which overwrites much of what came before. Its `+=` lines need bones that are back at
 * rest before each call, or the offsets would pile up from frame to frame.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature } from '../def';
import { skinPainter, surfaceFrame } from '../kit';
import { curve, SIDES, type Side, sideName } from '../motion';
import { hitShake } from '../track';
import { ball, block, egg, ember } from './kit';

/** A horned beetle that carries embers under its wing cases. */

const SHELL = 0x7a3038;
const DARK = 0x2a1820;
const HORN = 0x9c6248;
const EMBER = 0xff6a1c;
const SPOT = 0xffa53a;
const SPARK = 0xffdc78;
const TAIL = 0xff8a2a;
const PRONG = 0xffc060;

const WING_RADII: Point3 = [0.19, 0.14, 0.32];
const wingCentre = (s: 1 | -1): Point3 => [0.12 * s, 0.37, -0.2];
const ABDOMEN: Point3 = [0, 0.27, -0.26];
const ABDOMEN_RADII: Point3 = [0.29, 0.2, 0.3];

const NUMBERS = [1, 2, 3] as const;

/** z of hip, knee and foot, from the front pair to the last. */
const LEGS: Readonly<Record<(typeof NUMBERS)[number], Point3>> = {
  1: [0.26, 0.4, 0.54],
  2: [0.14, 0.12, 0.1],
  3: [0, -0.24, -0.48],
};

const shellPaint = (seed: number): VertexPainter =>
  skinPainter(0x8c3a3e, 0x381c28, { spot: 0xb5563a, seed, freq: 4.5, lo: -0.5, hi: 0.7, spotAmount: 0.45 });

/**
 * Body parts share the paint and differ by seed: 1 for the thorax, 2 and 3 for the wings, 4 for
 * the head, 7 for all legs.
 */
const shell = (seed: number): Partial<ShapePart> => ({ paint: shellPaint(seed) });

const thorax = (): PartList => [
  egg([0, 0.3, 0.16], [0.27, 0.175, 0.2], SHELL, shell(1), 2),
  {
    geo: torusArcGeo(1, 0.06, Math.PI, 7),
    color: HORN,
    to: DARK,
    pos: [0, 0.29, 0.3],
    rot: [-0.5, 0, 0],
    scale: [0.21, 0.15, 0.5],
  },
  mirrored((s) => [
    coneSpan([0.22 * s, 0.33, 0.18], [0.38 * s, 0.43, 0.26], 0.04, HORN, { to: DARK, seg: 4 }),
    coneSpan([0.2 * s, 0.34, 0.06], [0.33 * s, 0.44, 0.02], 0.03, HORN, { to: DARK, seg: 4 }),
    block([0.035, 0.02, 0.13], [0.09 * s, 0.468, 0.16], [0, 0.35 * s, -0.32 * s], SPOT, { glow: 0.95 }),
  ]),
  egg([0, 0.2, 0.1], [0.2, 0.1, 0.26], DARK),
];

/** Arches over the abdomen where it stands. */
function band(z: number, tube: number): ShapePart {
  const [x, y, centre] = ABDOMEN;
  const [rx, ry, rz] = ABDOMEN_RADII;
  // Share of the abdomen's full width and height left at this z, from the ellipsoid equation. At z
  // = -0.47 it is sqrt(1 - 0.7²) = 0.714, so the arch is 0.29 * 0.714 + 0.006 = 0.213 wide, just
  // clear of the skin. The floor of 0.05 keeps the root real for a z beyond the ends.
  const k = Math.sqrt(Math.max(0.05, 1 - ((z - centre) / rz) ** 2));
  const scale: Point3 = [rx * k + 0.006, ry * k + 0.006, 1];
  return { geo: torusArcGeo(1, tube, Math.PI, 7), color: DARK, pos: [x, y, z], scale };
}

const abdomen = (): PartList => [
  egg(ABDOMEN, ABDOMEN_RADII, EMBER, { to: 0xffa030, glow: 0.8 }, 2),
  band(-0.47, 0.03),
  band(-0.37, 0.035),
  band(-0.25, 0.035),
  band(-0.11, 0.035),
  ember([0, 0.27, -0.515], 0.085, TAIL, { scale: [1, 0.8, 0.9] }, 1),
  mirrored((s) => [ember([0.27 * s, 0.2, -0.3], 0.04, SPARK), ember([0.22 * s, 0.16, -0.42], 0.03, SPARK)]),
];

const SPARKS: readonly (readonly [x: number, y: number, z: number, r: number])[] = [
  [0.1, 0.56, -0.42, 0.022],
  [-0.16, 0.62, -0.3, 0.018],
  [0.02, 0.7, -0.5, 0.016],
  [0.22, 0.52, -0.16, 0.015],
  [-0.06, 0.54, -0.58, 0.02],
];

const WING_SPOTS: readonly (readonly [azimuth: number, elevation: number, r: number])[] = [
  [0.9, 0.78, 0.04],
  [2.1, 0.7, 0.035],
  [2.75, 0.5, 0.03],
  [1.55, 0.28, 0.028],
  [0.5, 0.45, 0.026],
];

const wing = (s: 1 | -1): PartList => [
  egg(wingCentre(s), WING_RADII, SHELL, shell(s > 0 ? 2 : 3), 2),
  WING_SPOTS.map(([azimuth, elevation, r]) => {
    // The sign on the azimuth mirrors the spots, so one table serves both wings.
    const { pos, quat } = surfaceFrame(wingCentre(s), WING_RADII, s * azimuth, elevation, -0.004);
    return ember(pos, r, SPOT, { quat, scale: [0.7, 0.3, 1.7], glow: 0.9 });
  }),
  coneSpan([0.14 * s, 0.36, -0.4], [0.2 * s, 0.42, -0.56], 0.035, HORN, { to: DARK, seg: 4 }),
];

const head = (): PartList => [
  egg([0, 0.26, 0.38], [0.17, 0.12, 0.15], SHELL, shell(4)),
  cylSpan([0, 0.32, 0.44], [0, 0.47, 0.63], 0.05, SHELL, { r1: 0.036, seg: 5 }),
  ball([0, 0.47, 0.63], 0.038, SHELL),
  coneSpan([0, 0.47, 0.63], [0, 0.68, 0.6], 0.036, SPOT, { to: SHELL, glow: 0.5 }),
  coneSpan([0, 0.45, 0.6], [0, 0.5, 0.76], 0.026, PRONG, { to: SHELL }),
  mirrored((s) => [
    ember([0.125 * s, 0.3, 0.45], 0.042, SPARK, { scale: [0.8, 1, 1.1] }, 1),
    block([0.1, 0.03, 0.08], [0.12 * s, 0.35, 0.43], [0.2, 0.5 * s, 0.5 * s], DARK),
    cylSpan([0.07 * s, 0.34, 0.45], [0.17 * s, 0.5, 0.58], 0.014, HORN, { seg: 4, wind: [0, 0.25] }),
    cylSpan([0.17 * s, 0.5, 0.58], [0.26 * s, 0.56, 0.76], 0.011, HORN, { seg: 4, wind: [0.25, 0.6] }),
    ember([0.265 * s, 0.565, 0.775], 0.028, SPARK, { wind: 0.6 }),
  ]),
  ember([0, 0.21, 0.5], 0.05, EMBER, { scale: [1.5, 0.7, 1], glow: 0.9 }),
];

const mandible = (s: 1 | -1): PartList => [
  cylSpan([0.08 * s, 0.22, 0.47], [0.18 * s, 0.21, 0.6], 0.04, SHELL, { r1: 0.032, seg: 5 }),
  coneSpan([0.18 * s, 0.21, 0.6], [0.05 * s, 0.2, 0.74], 0.036, SPOT, { to: SHELL, glow: 0.45 }),
  coneSpan([0.15 * s, 0.21, 0.58], [0.07 * s, 0.2, 0.62], 0.02, TAIL, { glow: 0.4 }),
];

function leg(s: 1 | -1, [z1, z2, z3]: Point3): PartList {
  // Has to equal the pivot of the matching `bacak` bone, or the leg would swing about a point
  // outside its hip.
  const hip: Point3 = [0.19 * s, 0.23, z1];
  const knee: Point3 = [0.35 * s, 0.37, 0.85 * z2];
  const ankle: Point3 = [0.47 * s, 0.09, 0.86 * z3];
  const foot: Point3 = [0.56 * s, 0.015, z3];
  return [
    cylSpan(hip, knee, 0.065, SHELL, { r1: 0.052, seg: 5, ...shell(7) }),
    ember(knee, 0.06, SPOT, { glow: 0.95 }),
    cylSpan(knee, ankle, 0.052, HORN, { r1: 0.03, to: DARK }),
    [0.35, 0.65].map((k) => {
      const from = lerpPoint(knee, ankle, k);
      return coneSpan(from, addScaled(from, [0.1 * s, 0.03, -0.03]), 0.022, HORN, { seg: 3 });
    }),
    ball(ankle, 0.032, DARK),
    cylSpan(ankle, foot, 0.028, DARK, { r1: 0.02, seg: 4 }),
    coneSpan(foot, [foot[0] + 0.07 * s, 0, foot[2] + 0.06], 0.02, HORN, { seg: 3 }),
  ];
}

/**
 * Keys are shares of the attack's duration. The blow lands at 0.45 / 0.9 = 0.5, where the body is
 * furthest ahead, the forelegs reach their peak and the jaws snap past closed to -0.12. A change
 * to `hitAt` or `duration` has to move these keys too. Most tracks start and end at 0; the jaws do
 * so at 0.1, a slightly open bite.
 */
const LUNGE = {
  ahead: curve([0, 0], [0.32, -0.18], [0.5, 0.58, 'hizli'], [0.68, 0.46], [1, 0]),
  height: curve([0, 0], [0.32, -0.03], [0.44, 0.12], [0.52, 0], [1, 0]),
  pitch: curve([0, 0], [0.32, -0.34], [0.5, 0.2, 'hizli'], [0.7, 0.08], [1, 0]),
  head: curve([0, 0], [0.32, -0.25], [0.5, 0.2, 'hizli'], [1, 0]),
  jaws: curve([0, 0.1], [0.3, 0.85], [0.46, 0.9], [0.5, -0.12, 'hizli'], [0.72, 0], [1, 0.1]),
  wings: curve([0, 0], [0.3, 0.75], [0.56, 0.5], [1, 0]),
  legs: curve([0, 0], [0.32, -0.3], [0.5, 0.55, 'hizli'], [0.7, 0.3], [1, 0]),
};

/** Onto its back, where the legs curl. */
const FALL = {
  roll: curve([0, 0], [0.5, 1, 'hizli'], [0.64, 0.93], [0.8, 1], [1, 1]),
  curl: curve([0, 0], [0.4, 0.2], [1, 1]),
};

type Legs = BoneMap<`bacak${(typeof NUMBERS)[number]}${Side}`>;

/** Three feet stand while three step. */
function poseLegs(bones: Legs, t: number, walk: number, phase: number, pitch: number, strike: number): void {
  for (const [side, a] of SIDES) {
    for (const number of NUMBERS) {
      const i = number - 1;
      // Neighbouring legs are half a cycle apart, and so are the two legs of a pair. On the side
      // with a > 0 the offsets are 0, π + 0.25 and 0.5, on the other π, 0.25 and π + 0.5. Front
      // and last leg of one side thus step with the middle leg of the other.
      const angle = phase + ((i + (a > 0 ? 0 : 1)) % 2) * Math.PI + 0.25 * i;
      const swing = 0.5 * Math.sin(angle) * walk + (i === 0 ? strike : 0);
      // The cosine is positive while the sine in `swing` rises, so a foot is in the air as it
      // moves forward and down as it moves back. The last term is a faint fidget that remains at
      // rest.
      const lift = 0.42 * Math.max(0, Math.cos(angle)) * walk + 0.015 * Math.sin(1.3 * t + 2 * i + a);
      // Undoes the body's pitch, so that a rearing or diving body does not tip the feet. The
      // side's sign turns forward and up into the right direction on both sides.
      bones[`bacak${number}${side}`].rotation.set(-pitch, -a * swing, a * lift);
    }
  }
}

function curlLegs(bones: Legs, t: number, curl: number): void {
  for (const [side, a] of SIDES) {
    for (const number of NUMBERS) {
      const i = number - 1;
      const kick = 0.12 * Math.sin(22 * t + 2 * i + a) * (1 - curl);
      // Replaces the walking pose. At curl 0 the legs stick out at 0.25 and kick; at curl 1 they
      // are still and folded to 0.25 - 1.05 = -0.8, towards the belly. The front pair fans forward
      // and the last pair back, while the middle pair stays put.
      bones[`bacak${number}${side}`].rotation.set(0, a * (i - 1) * 0.3 * curl, a * (0.25 - 1.05 * curl + kick));
    }
  }
}

export const korBocegi = defineCreature({
  name: 'Kor Böceği',
  tier: 'normal',
  desc: 'Kabuğunun altında kor taşıyan boynuzlu böcek. Kanatlarını kaldırıp kıskaçlarıyla ileri atılır.',
  color: EMBER,
  edge: 0xffb050,
  radius: 0.5,
  height: 0.7,
  hp: 220,
  speed: 2.6,
  stride: 9,
  dissolveScale: 5,
  attacks: [{ name: 'Kor Kıskacı', duration: 0.9, hitAt: 0.45, range: 1.3, damage: 8, area: 0.5 }],
  death: 1.2,
  // Same rhythm as `breath` in `pose`, so the glow is strongest when the abdomen is widest.
  glowPulse: ({ t }) => 1 + 0.14 * Math.sin(3.1 * t),
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0.25, 0.1]],
    ['karin', 'govde', [0, 0.27, -0.05]],
    ['kivilcim', 'govde', [0, 0.5, -0.4]],
    ['kanatSol', 'govde', [0.1, 0.42, 0.04]],
    ['kanatSag', 'govde', [-0.1, 0.42, 0.04]],
    ['kafa', 'govde', [0, 0.26, 0.38]],
    ['ceneSol', 'kafa', [0.08, 0.22, 0.47]],
    ['ceneSag', 'kafa', [-0.08, 0.22, 0.47]],
    ['bacak1Sol', 'govde', [0.19, 0.23, LEGS[1][0]]],
    ['bacak2Sol', 'govde', [0.19, 0.23, LEGS[2][0]]],
    ['bacak3Sol', 'govde', [0.19, 0.23, LEGS[3][0]]],
    ['bacak1Sag', 'govde', [-0.19, 0.23, LEGS[1][0]]],
    ['bacak2Sag', 'govde', [-0.19, 0.23, LEGS[2][0]]],
    ['bacak3Sag', 'govde', [-0.19, 0.23, LEGS[3][0]]],
  ],
  build: () => [
    boneGroup('govde', thorax()),
    boneGroup('karin', abdomen()),
    boneGroup(
      'kivilcim',
      SPARKS.map(([x, y, z, r]) => ember([x, y, z], r, SPARK, { wind: 1.6 })),
    ),
    mirrored((s) => boneGroup(`kanat${sideName(s)}`, wing(s))),
    boneGroup('kafa', head()),
    mirrored((s) => boneGroup(`cene${sideName(s)}`, mandible(s))),
    mirrored((s) => NUMBERS.map((number) => boneGroup(`bacak${number}${sideName(s)}`, leg(s, LEGS[number])))),
  ],
  pose(bones, { t, walk, phase, alert, atk, hit, dead }) {
    const { kok, govde, karin, kivilcim, kafa, ceneSol, ceneSag, kanatSol, kanatSag } = bones;
    const breath = 1 + 0.035 * Math.sin(3.1 * t) + 0.05 * alert;
    // Short bursts of wing flutter: the slow sine is above 0.8 for about a fifth of its cycle, and
    // the factor 5 brings the excess of at most 0.2 back to 1.
    const buzz = 5 * Math.max(0, Math.sin(0.9 * t + 1) - 0.8) * (0.5 + 0.5 * Math.sin(38 * t));
    let jaws = 0.16 * Math.max(0, Math.sin(6.3 * t)) + 0.45 * alert;
    let wings = 0.32 * alert + 0.14 * buzz;
    let strike = 0;
    karin.scale.set(breath, breath, 1 + 0.025 * Math.sin(3.1 * t - 0.8));
    govde.position.y += 0.006 * Math.sin(2.2 * t) + 0.012 * Math.abs(Math.sin(2 * phase)) * walk;
    govde.rotation.set(-0.2 * alert, 0.07 * Math.sin(phase) * walk, 0.04 * Math.sin(phase + 1) * walk);
    // Looking around fades out as it walks or becomes alert.
    const look = 0.28 * Math.sin(0.8 * t) * (1 - walk) * (1 - alert);
    kafa.rotation.set(0.06 * Math.sin(1.7 * t) - 0.12 * alert, look, 0);
    if (atk > 0) {
      kok.position.z += LUNGE.ahead(atk);
      kok.position.y += LUNGE.height(atk);
      govde.rotation.x += LUNGE.pitch(atk);
      kafa.rotation.x += LUNGE.head(atk);
      jaws = LUNGE.jaws(atk);
      // The larger value wins, so an alert beetle does not fold its wings as the attack begins.
      // The jaws, in contrast, follow the attack alone.
      wings = Math.max(wings, LUNGE.wings(atk));
      strike = LUNGE.legs(atk);
    }
    if (hit > 0) {
      kok.position.z -= 0.1 * hit;
      govde.rotation.z += 0.12 * hitShake(hit, 17);
      wings = Math.max(wings, 0.5 * hit);
      jaws += 0.3 * hit;
    }
    // Comes after the attack, because the legs cancel the final pitch of the body and need the
    // finished `strike`.
    poseLegs(bones, t, walk, phase, govde.rotation.x, strike);
    ceneSol.rotation.y = jaws;
    ceneSag.rotation.y = -jaws;
    // The hinge is near the front of the wing, so these angles raise its rear end and swing it
    // outward; the other wing mirrors y and z.
    kanatSol.rotation.set(0.55 * wings, -wings, 0.25 * wings);
    kanatSag.rotation.set(0.55 * wings, wings, -0.25 * wings);
    if (dead <= 0) return;
    const roll = FALL.roll(dead);
    kok.rotation.z = Math.PI * roll;
    // Turning about the ground point puts the shell below the floor, so the root rises with the
    // roll: a wing top at 0.37 + 0.14 = 0.51 ends at 0.53 - 0.51 = 0.02. The sine adds a hop that
    // peaks at dead = 0.25 and is over at 0.5, when the roll first completes.
    kok.position.y += 0.53 * roll + 0.32 * Math.sin(Math.min(1, dead / 0.5) * Math.PI);
    // Gone at a third of the death, before the roll would push them through the floor. The lower
    // limit keeps the scale from reaching zero or turning negative.
    kivilcim.scale.setScalar(Math.max(0.001, 1 - 3 * dead));
    curlLegs(bones, t, FALL.curl(dead));
    ceneSol.rotation.y = 0.5 * roll;
    ceneSag.rotation.y = -0.5 * roll;
    kanatSol.rotation.set(0.1 * roll, -0.3 * roll, 0);
    kanatSag.rotation.set(0.1 * roll, 0.3 * roll, 0);
    // Tips the head towards the belly, which is upward once it lies on its back.
    kafa.rotation.set(0.9 * roll, 0, 0);
  },
});
