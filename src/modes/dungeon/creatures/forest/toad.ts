/*
 * Builds the toad's mesh and defines its numbers, skeleton and motion. Parts are grouped under the
 * bone names that pose later moves, and the curves give the timing of leap, lash and death. The
 * legs hang on the root and not on the body, so the body can pitch without lifting the feet, while
 * scaling the root squashes everything together. In pose, breathing and hopping come first, then
 * attack, hit and death, each overwriting or adding to what is there.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { ballGeo, boxGeo, domeGeo, flatDisc, petalFan } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { cylSpan, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature } from '../def';
import { orientedLeaf, type SkinPaint, skinPainter, surfaceFrame } from '../kit';
import { curve, SIDES, type Side, sideName } from '../motion';
import { hitShake } from '../track';

/** A squat toad with a pond on its back; it lashes with its tongue, or leaps and lands on its foe. */

const SKIN = 0x6fae4a;
const SKIN_SPOT = 0x3f7f3c;
const BELLY = 0xe9e2a8;
const WART = 0x4f8a3c;
const WART_GLOW = 0xc8ff6a;
const LIP = 0xd9c47a;
const LIMB = 0x4d8440;
const TOE_PAD = 0xf0b24a;
const PAD = 0x4fae52;
const PAD_UNDER = 0x2f7a48;
const JAW = 0xe4dca0;
const TONGUE = 0xe8467a;
const REED = 0x7fae4e;
const REED_FOOT = 0x4a7a34;
const DEW = 0xe8fffb;

/**
 * Centre and radii serve both the body's ball and the placing of the warts, so the warts stay on
 * the skin when the body changes.
 */
const BODY: Point3 = [0, 0.58, -0.2];
const BODY_RADII: Point3 = [0.78, 0.5, 0.85];

/**
 * The options are spread last, so a caller can shift the border between back and belly colour
 * without repeating the rest.
 */
const skin = (seed: number, options: SkinPaint = {}): VertexPainter =>
  skinPainter(SKIN, BELLY, { seed, spot: SKIN_SPOT, freq: 2.6, lo: -0.6, hi: 0.1, ...options });

/** Azimuth, elevation and radius on the body. */
type Wart = readonly [azimuth: number, elevation: number, radius: number];

/**
 * Positive and negative azimuths are the two sides. The values are deliberately not mirrored
 * pairs.
 */
const WARTS: readonly Wart[] = [
  [0.9, 0.75, 0.085],
  [-0.8, 0.85, 0.075],
  [1.7, 0.6, 0.09],
  [-1.6, 0.55, 0.085],
  [2.4, 0.72, 0.075],
  [-2.5, 0.66, 0.08],
  [3.05, 0.5, 0.09],
  [2, 0.98, 0.06],
  [-2, 1.02, 0.065],
  [-3, 0.9, 0.07],
];

const GLOWING_WARTS: readonly Wart[] = [
  [1.25, 0.3, 0.055],
  [1.75, 0.22, 0.045],
  [2.3, 0.3, 0.06],
  [2.75, 0.18, 0.04],
  [-1.25, 0.3, 0.055],
  [-1.8, 0.2, 0.05],
  [-2.35, 0.3, 0.055],
  [-2.8, 0.16, 0.04],
];

function wart([azimuth, elevation, r]: Wart, glows: boolean): ShapePart {
  // The negative offset sinks the wart by about a third of its radius, so it grows out of the skin
  // instead of resting on it: 0.03 for a radius of 0.09.
  const { pos, quat } = surfaceFrame(BODY, BODY_RADII, azimuth, elevation, -0.35 * r);
  const look = glows ? { color: WART_GLOW, glow: 0.6 } : { color: WART };
  return { geo: ballGeo(r, glows ? 1 : 0), pos, quat, scale: [1, 0.7, 1], ...look };
}

const face = (s: 1 | -1): PartList => [
  { geo: ballGeo(0.21, 1), color: SKIN, pos: [0.37 * s, 0.97, 0.46], paint: skin(3) },
  { geo: ballGeo(0.155, 1), color: 0xffc93c, pos: [0.41 * s, 1, 0.55], glow: 0.5 },
  { geo: boxGeo(0.19, 0.05, 0.05), color: 0x1c1206, pos: [0.485 * s, 1.01, 0.675], rot: [0, 0.53 * s, 0] },
  { geo: domeGeo(0.172, 8, 2), color: LIMB, pos: [0.41 * s, 1.035, 0.55], rot: [-0.45, 0, -0.25 * s] },
  { geo: ballGeo(0.03, 0), color: 0x21351f, pos: [0.11 * s, 0.86, 1.02] },
  orientedLeaf([0.62 * s, 0.62, 0.42], [0.7 * s, 0.2, 0.4], 0.12, 0x4a8a3a, [s, 0, 0.6], {
    to: 0x2f6238,
    wind: [0, 0.5],
  }),
  orientedLeaf([0.5 * s, 0.6, 0.72], [0.56 * s, 0.3, 0.78], 0.09, 0x5a9a44, [s, 0, 1], {
    to: 0x2f6238,
    wind: [0, 0.5],
  }),
];

/**
 * Lean is how far the top stands away from the root in x and z, not an angle.
 */
interface Reed {
  readonly root: Point3;
  readonly height: number;
  readonly lean: readonly [x: number, z: number];
  readonly cattail?: boolean;
}

const REEDS: readonly Reed[] = [
  { root: [-0.3, 1, -0.52], height: 0.95, lean: [-0.06, -0.12], cattail: true },
  { root: [-0.1, 0.95, -0.68], height: 0.72, lean: [0.05, -0.1], cattail: true },
  { root: [-0.48, 0.92, -0.3], height: 0.6, lean: [-0.1, -0.02] },
];

function reed({ root, height, lean: [dx, dz], cattail }: Reed): PartList {
  const [x, y, z] = root;
  // A point on the stem, with f = 0 at the root and 1 at the top. The cattail uses it to sit
  // between 0.78 and 0.97 and so follows the lean of any reed.
  const along = (f: number): Point3 => [x + dx * f, y + height * f, z + dz * f];
  const look = { to: REED_FOOT, wind: [0, 0.9] } as const;
  const up: Point3 = [0.3, 0.2, 1];
  // The two blades go to opposite sides and end at different heights, 0.72 and 0.58 of the stem,
  // so that the reed does not look like a cross.
  const high: Point3 = [x + 0.4 * dx + 0.2, y + 0.72 * height, z + 0.4 * dz + 0.08];
  const low: Point3 = [x + 0.4 * dx - 0.22, y + 0.58 * height, z + 0.4 * dz - 0.1];
  return [
    cylSpan(root, along(1), 0.024, REED, { r1: 0.016, seg: 5, to: REED_FOOT, wind: [0, 0.75] }),
    cattail && cylSpan(along(0.78), along(0.97), 0.05, 0x6e4526, { wind: 0.7 }),
    orientedLeaf(root, high, 0.09, 0x9ccc5a, up, look),
    orientedLeaf(root, low, 0.08, 0x86bc4e, up, look),
  ];
}

/**
 * All of this hangs on the body's bone, so eyes, warts and reeds breathe and pitch with it. Jaw,
 * throat sac, tongue and hat are separate because the pose moves them by themselves.
 */
function body(): PartList {
  return [
    { geo: ballGeo(1, 2), color: SKIN, pos: BODY, scale: BODY_RADII, paint: skin(1) },
    {
      geo: ballGeo(1, 1),
      color: SKIN,
      pos: [0, 0.74, 0.5],
      scale: [0.76, 0.34, 0.58],
      paint: skin(2, { lo: -0.9, hi: -0.2 }),
    },
    { geo: ballGeo(1, 1), color: LIP, pos: [0, 0.62, 0.5], scale: [0.72, 0.13, 0.55] },
    mirrored(face),
    WARTS.map((each) => wart(each, false)),
    GLOWING_WARTS.map((each) => wart(each, true)),
    { geo: flatDisc(0.3, 9, 0.6), color: PAD, pos: [0.36, 1.03, -0.5], rot: [0.3, 1.4, -0.28] },
    REEDS.map(reed),
  ];
}

function hat(): PartList {
  // Shared by both discs, so the darker underside stays parallel to the pad, 0.02 below it.
  const tilt: Point3 = [-0.08, 0.9, 0.05];
  return [
    { geo: flatDisc(0.6, 13, 0.5), color: PAD, pos: [0, 1.185, -0.02], rot: tilt },
    { geo: flatDisc(0.56, 13, 0.5), color: PAD_UNDER, pos: [0, 1.165, -0.02], rot: tilt },
    [0.4, 1.5, 2.6, 3.7, 4.8].map((angle): ShapePart => {
      const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
      // The veins are 0.46 long and centred 0.25 from the middle, so they run from 0.02 to 0.48
      // and end inside the pad's radius of 0.6. The turn of -angle points each one outward.
      const pos: Point3 = [0.25 * cos, 1.192 + 0.012 * sin, -0.02 + 0.25 * sin];
      return { geo: boxGeo(0.46, 0.012, 0.022), color: 0x8ed46a, pos, rot: [0, -angle, 0] };
    }),
    { geo: petalFan(0.27, 8, 0.4), color: 0xff94c4, pos: [-0.16, 1.2, -0.1] },
    { geo: petalFan(0.2, 7, 0.95), color: 0xffbcd8, pos: [-0.16, 1.215, -0.1], rot: [0, 0.4, 0] },
    { geo: petalFan(0.12, 5, 1.7), color: 0xfff0f5, pos: [-0.16, 1.225, -0.1], rot: [0, 0.9, 0] },
    { geo: ballGeo(0.055, 1), color: 0xffd84a, pos: [-0.16, 1.29, -0.1], glow: 0.8 },
    cylSpan([0.3, 1.19, 0.14], [0.36, 1.4, 0.2], 0.022, 0x5fa648, { seg: 5, wind: [0, 0.4] }),
    {
      geo: ballGeo(0.075, 1),
      color: 0xff9cc8,
      to: 0xd85a98,
      pos: [0.365, 1.45, 0.205],
      rot: [0.2, 0, -0.2],
      scale: [0.8, 1.35, 0.8],
      wind: 0.4,
    },
    { geo: ballGeo(0.03, 0), color: DEW, pos: [0.18, 1.2, -0.3], glow: 0.7 },
    { geo: ballGeo(0.022, 0), color: DEW, pos: [-0.36, 1.2, 0.2], glow: 0.7 },
  ];
}

/**
 * Begins at the tongue's joint, because the pose lengthens it by scaling z: from there it only
 * grows forward. At rest the tip stays inside the mouth.
 */
const tongue = (): PartList => [
  cylSpan([0, 0.61, 0.34], [0, 0.61, 0.84], 0.075, TONGUE, { r1: 0.06 }),
  { geo: ballGeo(0.115, 1), color: 0xff5d90, pos: [0, 0.61, 0.9], scale: [1.25, 0.7, 1], glow: 0.2 },
];

function toes(from: Point3, fan: number, count: number, reach: number): PartList {
  return times(count, (k) => {
    // Taking off half the count centres the toes on fan: four of them lie at -0.63, -0.21, 0.21
    // and 0.63 from it. An angle of 0 points forward along z.
    const angle = fan + (k - (count - 1) / 2) * 0.42;
    const tip: Point3 = [from[0] + Math.sin(angle) * reach, 0.045, from[2] + Math.cos(angle) * reach];
    return [
      cylSpan(from, tip, 0.04, LIMB, { r1: 0.03, seg: 5 }),
      { geo: ballGeo(0.058, 1), color: TOE_PAD, pos: tip, scale: [1, 0.7, 1] },
    ];
  });
}

/**
 * The whole foreleg is one rigid piece that turns at the shoulder, so the elbow is only a shape
 * and has no joint.
 */
function foreleg(s: 1 | -1): PartList {
  const elbow: Point3 = [0.82 * s, 0.25, 0.56];
  return [
    cylSpan([0.52 * s, 0.46, 0.42], elbow, 0.14, SKIN, { r1: 0.1, seg: 7, paint: skin(5) }),
    { geo: ballGeo(0.105, 0), color: LIMB, pos: elbow },
    cylSpan(elbow, [0.68 * s, 0.08, 0.86], 0.095, SKIN, { r1: 0.07, to: LIMB }),
    toes([0.68 * s, 0.07, 0.86], 0.2 * s, 4, 0.27),
  ];
}

function hindleg(s: 1 | -1): PartList {
  // The knee ball belongs to the thigh, and the shin begins inside it, so the gap stays hidden
  // when the leg folds.
  const knee: Point3 = [0.96 * s, 0.42, 0.02];
  return [
    boneGroup(`arka${sideName(s)}`, [
      cylSpan([0.58 * s, 0.42, -0.52], knee, 0.24, SKIN, { r1: 0.16, seg: 7, paint: skin(6) }),
      { geo: ballGeo(0.17, 1), color: SKIN, pos: knee, paint: skin(7) },
    ]),
    boneGroup(`arka${sideName(s)}Alt`, [
      cylSpan([0.96 * s, 0.4, 0.02], [0.92 * s, 0.13, -0.54], 0.13, SKIN, { r1: 0.08, to: LIMB }),
      cylSpan([0.92 * s, 0.12, -0.54], [s, 0.06, -0.08], 0.075, LIMB, { r1: 0.055 }),
      {
        geo: flatDisc(0.34, 5, Math.PI * 2 - 1.5),
        color: TOE_PAD,
        pos: [s, 0.03, -0.12],
        rot: [0, RIGHT_ANGLE - 0.3 * s, 0],
      },
      toes([s, 0.06, -0.1], 0.3 * s, 3, 0.34),
    ]),
  ];
}

/**
 * The toad is back on the ground at 0.64, exactly when the blow counts (0.96 / 1.5). It is
 * squashed most at 0.69, just after landing. The negative values of squash stretch it in the air.
 */
const LEAP = {
  height: curve([0, 0], [0.22, -0.12], [0.48, 1.4, 'yavas'], [0.64, 0, 'hizli'], [1, 0]),
  ahead: curve([0, 0], [0.22, -0.1], [0.64, 1.1], [0.8, 1.1], [1, 0]),
  squash: curve([0, 0], [0.22, 0.2], [0.34, -0.12], [0.64, -0.05], [0.69, 0.36, 'hizli'], [0.84, -0.06], [1, 0]),
  legs: curve([0, 0], [0.22, -0.2], [0.4, 1], [0.64, 0.2], [1, 0]),
  pitch: curve([0, 0], [0.3, -0.35], [0.56, 0.3], [0.7, 0], [1, 0]),
};

/**
 * The jaw is open at 0.24, before the tongue shoots out at 0.3, and shuts at 0.82, after the
 * tongue is back at 0.7; otherwise the tongue would go through the closed mouth. It reaches full
 * length at 0.42, which is hitAt 0.462 / 1.1.
 */
const LASH = {
  pitch: curve([0, 0], [0.26, -0.26], [0.4, 0.1, 'hizli'], [0.62, 0.04], [1, 0]),
  jaw: curve([0, 0], [0.24, 0.55], [0.64, 0.5], [0.82, 0], [1, 0]),
  tongue: curve([0, 0], [0.3, 0], [0.42, 4.4, 'hizli'], [0.5, 4.4], [0.7, 0, 'yavas'], [1, 0]),
  throat: curve([0, 0], [0.26, 0.6], [0.42, -0.1], [1, 0]),
};

/**
 * Flattened halfway through, then a short spring back to 0.85 before it stays down.
 */
const fall = curve([0, 0], [0.5, 1, 'hizli'], [0.65, 0.85], [0.8, 1], [1, 1]);

/**
 * Spells out the bones that poseLegs touches, so a name missing from the skeleton shows up when
 * compiling.
 */
type LegBone = `${'on' | 'arka'}${Side}` | `arka${Side}Alt`;

/**
 * Sets both sides alike, since a toad hops with its legs together. It assigns, so the last caller
 * in a frame wins.
 */
function poseLegs(bones: BoneMap<LegBone>, thigh: number, shin: number, fore: number): void {
  for (const [side] of SIDES) {
    bones[`arka${side}`].rotation.x = thigh;
    bones[`arka${side}Alt`].rotation.x = shin;
    bones[`on${side}`].rotation.x = fore;
  }
}

/**
 * The order of the attacks counts: pose takes index 1 for the leap and anything else for the
 * tongue. Each hitAt has to stay in step with the curves above when a duration changes.
 */
export const golKurbagasi = defineCreature({
  name: 'Nilüfer Kurbağası',
  tier: 'seçkin',
  desc: 'Sırtında sazlar, başında nilüfer taşıyan tombul bir göl kurbağası. Dilini kamçı gibi savurur, sıçrayıp ezer.',
  color: SKIN,
  edge: 0xd8ff9a,
  radius: 1,
  height: 1.6,
  hp: 520,
  speed: 2.6,
  stride: 3.5,
  dissolveScale: 2.8,
  attacks: [
    { name: 'Dil Kamçısı', duration: 1.1, hitAt: 0.462, range: 3.6, damage: 22, area: 0.7 },
    { name: 'Göbek Üstü Dalış', duration: 1.5, hitAt: 0.96, range: 2.6, damage: 34, area: 2.6 },
  ],
  death: 1.4,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0.45, -0.1]],
    ['cene', 'govde', [0, 0.55, 0.1]],
    ['gerdan', 'govde', [0, 0.37, 0.6]],
    ['dil', 'govde', [0, 0.61, 0.34]],
    ['sapka', 'govde', [0, 1.185, -0.02]],
    ['onSol', 'kok', [0.52, 0.46, 0.42]],
    ['onSag', 'kok', [-0.52, 0.46, 0.42]],
    ['arkaSol', 'kok', [0.58, 0.42, -0.52]],
    ['arkaSolAlt', 'arkaSol', [0.96, 0.4, 0.02]],
    ['arkaSag', 'kok', [-0.58, 0.42, -0.52]],
    ['arkaSagAlt', 'arkaSag', [-0.96, 0.4, 0.02]],
  ],
  // The group names must be those of the bones above, and each group is modelled around the joint
  // of its bone.
  build: () => [
    boneGroup('govde', body()),
    boneGroup('cene', {
      geo: ballGeo(1, 1),
      color: JAW,
      pos: [0, 0.5, 0.5],
      scale: [0.74, 0.22, 0.58],
      paint: skin(4, { lo: 0.3, hi: 1.4 }),
    }),
    boneGroup('gerdan', {
      geo: ballGeo(0.3, 1),
      color: 0xf6e2b4,
      to: 0xe8c890,
      pos: [0, 0.37, 0.6],
      scale: [1.3, 0.78, 1],
    }),
    boneGroup('dil', tongue()),
    boneGroup('sapka', hat()),
    mirrored((s) => boneGroup(`on${sideName(s)}`, foreleg(s))),
    mirrored(hindleg),
  ],
  // Relies on bones that are at rest when it is called: scales and legs are written only while
  // hopping, leaping or dying, and root and hat are moved with +=.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, cene, gerdan, dil, sapka, onSol, onSag } = bones;
    const breath = Math.sin(1.7 * t);
    // Gets a little narrower as it gets taller, so breathing looks like the same body changing
    // shape.
    govde.scale.set(1 - 0.012 * breath, 1 + 0.03 * breath, 1 - 0.012 * breath);
    // Only the positive half of the wave counts, and squaring it makes the swelling soft at the
    // start: the throat fills to 1.42 times its size, then rests.
    gerdan.scale.setScalar(1 + 0.42 * Math.max(0, Math.sin(2.1 * t + 0.8)) ** 2 + 0.25 * alert);
    sapka.rotation.set(0.03 * Math.sin(1.2 * t), 0, 0.05 * Math.sin(0.9 * t));
    cene.rotation.x = 0.1 * alert;
    if (walk > 0.001) {
      // One cycle of phase is one hop: in the first half up is above zero and the toad is in the
      // air, in the second down is and it sits squashed on the ground. They are never both above
      // zero.
      const up = walk * Math.max(0, Math.sin(phase));
      const down = walk * Math.max(0, -Math.sin(phase));
      kok.position.y += 0.55 * up;
      // The nose points up at take-off, where the cosine is 1, and down on landing, where it is
      // -1. On the ground only 0.3 of the tilt is left.
      govde.rotation.x = -0.24 * walk * Math.cos(phase) * (up > 0 ? 1 : 0.3);
      kok.scale.set(1 + 0.08 * down, 1 - 0.16 * down, 1 + 0.08 * down);
      poseLegs(bones, 0.75 * up, -up, -0.6 * up);
      sapka.rotation.x += 0.12 * walk * Math.cos(phase);
    }
    if (atk > 0 && atkKind === 1) {
      kok.position.y += LEAP.height(atk);
      kok.position.z += LEAP.ahead(atk);
      const squash = LEAP.squash(atk);
      // What is lost in height goes into width: at squash 0.36 the toad is 0.64 as high and 1.18
      // as wide. The root lies at ground level, so it flattens toward the ground.
      kok.scale.set(1 + 0.5 * squash, 1 - squash, 1 + 0.5 * squash);
      const legs = LEAP.legs(atk);
      poseLegs(bones, 0.8 * legs, -legs, -0.7 * legs);
      govde.rotation.x = LEAP.pitch(atk);
    } else if (atk > 0) {
      govde.rotation.x = LASH.pitch(atk);
      cene.rotation.x = LASH.jaw(atk);
      // The tip sits 0.56 in front of the joint, so at full stretch, with a scale of 5.4, it gets
      // to about z 3.36, close to the attack's range of 3.6.
      dil.scale.z = 1 + LASH.tongue(atk);
      dil.rotation.x = -0.05;
      gerdan.scale.setScalar(1 + LASH.throat(atk));
    }
    // Comes after the attack and adds to it, so a hit still shows while the toad strikes.
    if (hit > 0) {
      govde.rotation.x -= 0.16 * hit;
      sapka.rotation.z += 0.3 * hitShake(hit, 14);
      cene.rotation.x += 0.25 * hit;
    }
    if (dead > 0) {
      const flat = fall(dead);
      kok.scale.set(1 + 0.22 * flat, 1 - 0.5 * flat, 1 + 0.22 * flat);
      cene.rotation.x = 0.35 * flat;
      // At a scale of 2.4 the tongue ends near z 1.68, well outside the mouth, and its small
      // downward turn lets it droop.
      dil.scale.z = 1 + 1.4 * flat;
      dil.rotation.x = 0.3 * flat;
      gerdan.scale.setScalar(1 - 0.5 * flat);
      sapka.rotation.z = 0.5 * flat;
      // The hat slides sideways as well as tipping, so it seems to slip off the head.
      sapka.position.x -= 0.25 * flat;
      onSol.rotation.z = -0.5 * flat;
      onSag.rotation.z = 0.5 * flat;
    }
  },
});
