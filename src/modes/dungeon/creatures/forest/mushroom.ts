/*
 * Defines a small walking mushroom: its shapes, its bones, its one attack and the pose function
 * that moves it. The shapes are built once in rest pose coordinates by leg, arm, stem and cap, and
 * are grouped under bone names that pose then addresses. Whatever sits on the cap is placed
 * through surfaceFrame on the same ellipsoid that shapes the dome. Pose lays breathing and walking
 * down first and then adds attack, flinch and fall, reading the last movements from the BUTT and
 * topple curves. Nothing here is random, so every one looks alike.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, domeGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, leafSpan, mirrored, radial } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { defineCreature } from '../def';
import { shadePainter, surfaceFrame } from '../kit';
import { curve, sideName } from '../motion';
import { hitShake } from '../track';

/** A mushroom that walks on two stubby legs and butts with its broad spotted cap. */

const CAP = 0xe8455a;
const CAP_FOOT = 0x9c2350;
const SPOT = 0xfff1cf;
const STEM = 0xf7ecd2;
const STEM_FOOT = 0xd9bd92;
const FEET = 0x8a5a3c;
const EYE = 0x2a1830;
const BROW = 0x7c1f3c;
const GILLS = 0xc8f6ea;
const GILLS_SHADE = 0x74d2c6;
const SPORE = 0xb8fff0;

/**
 * Centre and radii shape the dome and also place the spots and young mushrooms, so those follow
 * when either changes. The rim ring, the gills and the sprout have fixed numbers and do not. The
 * top lies at 0.8 + 0.44 = 1.24.
 */
const CAP_CENTRE: Point3 = [0, 0.8, 0];
const CAP_RADII: Point3 = [0.63, 0.44, 0.63];

/**
 * Starts at the pivot of the leg bone, so the hip end stays put when the leg swings. The foot
 * reaches down 0.135 * 0.56, about 0.076, from its centre at 0.075 and so just touches the ground.
 */
const leg = (s: 1 | -1): PartList => [
  cylSpan([0.16 * s, 0.3, 0], [0.18 * s, 0.09, 0.02], 0.085, STEM_FOOT, { r1: 0.1, seg: 7 }),
  {
    geo: ballGeo(0.135, 1),
    color: FEET,
    pos: [0.185 * s, 0.075, 0.07],
    scale: [1, 0.56, 1.35],
    paint: shadePainter(0.1, 4),
  },
];

/**
 * The upper end is the pivot of the arm bone; move both together or the arm will turn around a
 * point outside its shoulder.
 */
const arm = (s: 1 | -1): PartList => [
  cylSpan([0.29 * s, 0.56, 0.04], [0.45 * s, 0.4, 0.12], 0.062, STEM_FOOT, { r1: 0.05 }),
  { geo: ballGeo(0.08, 1), color: STEM, pos: [0.465 * s, 0.375, 0.13] },
];

/**
 * The sign of the brow's tilt follows the side, which puts the inner ends low and gives a frown on
 * both halves.
 */
const faceSide = (s: 1 | -1): PartList => [
  { geo: ballGeo(0.092, 1), color: EYE, pos: [0.122 * s, 0.57, 0.272], scale: [0.9, 1.2, 0.55] },
  { geo: ballGeo(0.03, 0), color: 0xffffff, pos: [0.098 * s, 0.615, 0.318], glow: 0.9 },
  { geo: ballGeo(0.016, 0), color: 0xbdfff2, pos: [0.148 * s, 0.545, 0.316], glow: 0.9 },
  { geo: boxGeo(0.15, 0.04, 0.05), color: BROW, pos: [0.125 * s, 0.69, 0.262], rot: [0, 0, 0.36 * s] },
  { geo: ballGeo(0.04, 0), color: 0xffa6b4, pos: [0.215 * s, 0.5, 0.262], scale: [1, 0.7, 0.4] },
];

/**
 * The two lower teeth at x -0.033 and 0.033 point up into the gaps between the three upper ones at
 * -0.066, 0 and 0.066.
 */
const mouth = (): PartList => [
  { geo: boxGeo(0.2, 0.06, 0.04), color: 0x3b1a2b, pos: [0, 0.445, 0.318] },
  [-0.066, 0, 0.066].map((x) => coneSpan([x, 0.478, 0.335], [x, 0.43, 0.342], 0.026, 0xffffff, { seg: 4 })),
  [-0.033, 0.033].map((x) => coneSpan([x, 0.412, 0.335], [x, 0.452, 0.342], 0.02, 0xffffff, { seg: 4 })),
];

/**
 * Position and cap radius of the sprouts behind the stem, where z is negative.
 */
const BACK_SPROUTS = [
  [0.1, 0.5, -0.3, 0.085],
  [-0.08, 0.42, -0.33, 0.065],
  [0, 0.62, -0.27, 0.06],
] as const;

/**
 * Everything here hangs on the body bone, including the pale collar at 0.73 under the cap. The cap
 * nods on its own bone, and the collar stays with the stem.
 */
function stem(): PartList {
  return [
    {
      geo: cylGeo(0.255, 0.37, 0.54, 9),
      color: STEM,
      to: STEM_FOOT,
      pos: [0, 0.5, 0],
      paint: shadePainter(0.07, 1),
    },
    {
      geo: ballGeo(0.37, 1),
      color: STEM_FOOT,
      pos: [0, 0.26, 0],
      scale: [1, 0.42, 1],
      paint: shadePainter(0.07, 2),
    },
    radial(
      9,
      (sin, cos, i) =>
        leafSpan([0.33 * sin, 0.3, 0.33 * cos], [0.47 * sin, 0.14 + 0.05 * (i % 2), 0.47 * cos], 0.17, 0x7fb04c, {
          to: 0x3f7a3a,
          wind: [0, 0.25],
        }),
      0.3,
    ),
    mirrored(faceSide),
    mouth(),
    BACK_SPROUTS.map(([x, y, z, r]) => [
      cylSpan([0.8 * x, y - 0.03, z + 0.08], [x, y, z - 0.1], 0.34 * r, STEM, { seg: 5 }),
      {
        geo: domeGeo(r, 7, 2),
        color: CAP,
        to: CAP_FOOT,
        pos: [x, y, z - 0.1],
        rot: [-1.1, 0, 0],
        scale: [1, 0.8, 1],
        glow: 0.5,
      },
    ]),
    { geo: cylGeo(0.3, 0.43, 0.07, 10), color: 0xe9dcc0, pos: [0, 0.73, 0] },
    radial(
      10,
      (sin, cos, i) =>
        leafSpan([0.38 * sin, 0.72, 0.38 * cos], [0.45 * sin, 0.6 - 0.03 * (i % 3), 0.45 * cos], 0.15, 0xdccaa6, {
          to: 0xefe4cc,
          wind: [0, 0.3],
        }),
      0.2,
    ),
  ];
}

/** Azimuth, elevation and radius on the cap. */
const SPOTS = [
  [0.5, 1.22, 0.15],
  [0.2, 0.72, 0.12],
  [1.5, 0.82, 0.1],
  [2.9, 0.7, 0.13],
  [4.2, 0.86, 0.1],
  [5.3, 0.62, 0.09],
  [0.9, 0.3, 0.075],
  [2.1, 0.34, 0.085],
  [3.5, 0.28, 0.07],
  [4.8, 0.32, 0.08],
  [5.9, 0.22, 0.06],
] as const;

/** Azimuth, elevation, length of the stalk, radius, and how far the top leans. */
const YOUNG: readonly (readonly [number, number, number, number, Point3])[] = [
  [3.6, 1.05, 0.2, 0.13, [0, 0.03, -0.03]],
  [2.2, 0.62, 0.13, 0.085, [0.03, 0.04, 0]],
  [5, 0.5, 0.11, 0.07, [-0.03, 0.03, 0]],
];

/**
 * Position and radius. They belong to the cap's group, so they follow its nods and its squash.
 */
const SPORES = [
  [0.78, 0.98, 0.2, 0.03],
  [-0.72, 1.1, 0.34, 0.025],
  [0.5, 1.36, -0.5, 0.03],
  [-0.42, 1.42, -0.3, 0.022],
  [0.1, 1.62, 0.1, 0.026],
  [-0.82, 0.86, -0.36, 0.02],
  [0.66, 1.18, 0.62, 0.02],
] as const;

/**
 * Grows out along the surface normal: the top is the point on the cap, moved by the stalk's length
 * along n and then shifted by lean. The small cap keeps the direction of the surface, since it
 * uses the same quaternion.
 */
function youngMushroom([azimuth, elevation, stalk, r, lean]: (typeof YOUNG)[number]): PartList {
  const { pos, n, quat } = surfaceFrame(CAP_CENTRE, CAP_RADII, azimuth, elevation);
  const top = addScaled(addScaled(pos, n, stalk), lean);
  return [
    cylSpan(pos, top, 0.32 * r, STEM, { r1: 0.26 * r, seg: 5 }),
    { geo: domeGeo(r, 7, 2), color: CAP, to: CAP_FOOT, pos: top, quat, scale: [1, 0.8, 1], glow: 0.5 },
    {
      geo: cylGeo(0.92 * r, 0.5 * r, 0.18 * r, 7),
      color: GILLS,
      pos: addScaled(top, n, -0.06 * r),
      quat,
      glow: 0.3,
    },
  ];
}

/**
 * The dome is a unit one, so CAP_RADII as its scale gives the radii directly.
 */
function cap(): PartList {
  const sprout: Point3 = [0.1, 1.24, 0.06];
  return [
    { geo: cylGeo(0.61, 0.33, 0.11, 12), color: GILLS, to: GILLS_SHADE, pos: [0, 0.775, 0], glow: 0.3 },
    {
      geo: domeGeo(1, 12, 4),
      color: CAP,
      to: CAP_FOOT,
      pos: CAP_CENTRE,
      scale: CAP_RADII,
      glow: 0.2,
      paint: shadePainter(0.09, 3, 2.2),
    },
    { geo: torusArcGeo(0.632, 0.05, Math.PI * 2, 14), color: BROW, pos: [0, 0.805, 0], rot: [RIGHT_ANGLE, 0, 0] },
    SPOTS.map(([azimuth, elevation, r]): ShapePart => {
      // Turns the y axis of the spot along the surface normal, so that the scale of 0.3 flattens
      // it against the cap. A spot of radius 0.15 is then only 0.045 high.
      const { pos, quat } = surfaceFrame(CAP_CENTRE, CAP_RADII, azimuth, elevation, -0.01);
      return { geo: ballGeo(r, 1), color: SPOT, pos, quat, scale: [1, 0.3, 1], glow: 0.75 };
    }),
    YOUNG.map(youngMushroom),
    leafSpan(sprout, [0.24, 1.48, 0.12], 0.13, 0x9bd25c, { to: 0x4f8f3a, wind: [0, 0.6], roll: 0.6 }),
    leafSpan(sprout, [-0.02, 1.44, 0.14], 0.1, 0x86c552, { to: 0x4f8f3a, wind: [0, 0.6], roll: -0.4 }),
    SPORES.map(([x, y, z, r]) => ({ geo: ballGeo(r, 0), color: SPORE, pos: [x, y, z] as const, glow: 1, wind: 1.6 })),
  ];
}

/**
 * Timed to the attack's hitAt of 0.52 in a duration of 1: lean and ahead peak there. The hop is
 * highest at 0.47 and back on the ground at 0.55, so the blow lands on the way down.
 */
const BUTT = {
  lean: curve([0, 0], [0.38, -0.5], [0.52, 1.05, 'hizli'], [0.68, 0.8], [1, 0]),
  ahead: curve([0, 0], [0.38, -0.14], [0.52, 0.5, 'hizli'], [0.72, 0.36], [1, 0]),
  hop: curve([0, 0], [0.38, -0.04], [0.47, 0.2], [0.55, 0], [1, 0]),
  arms: curve([0, 0], [0.38, 1], [0.6, -0.6], [1, 0]),
  /** The cap is squashed just after it has struck. */
  squash: curve([0, 0], [0.5, 0], [0.56, 0.28], [0.75, -0.06], [1, 0]),
};

/**
 * Falls by 0.55, bounces back to 0.9 and ends at 1, so the body stays down.
 */
const topple = curve([0, 0], [0.55, 1, 'hizli'], [0.7, 0.9], [0.85, 1], [1, 1]);

export const mantarbas = defineCreature({
  name: 'Mantarbaş',
  tier: 'normal',
  desc: 'Ormanın gölgesinde büyüyen yürüyen bir mantar. Sakin görünür, kızınca şapkasıyla tos vurur.',
  color: CAP,
  edge: SPORE,
  radius: 0.5,
  height: 1.5,
  hp: 200,
  speed: 2.3,
  stride: 7,
  dissolveScale: 4.2,
  attacks: [{ name: 'Şapka Tosu', duration: 1, hitAt: 0.52, range: 1.3, damage: 8, area: 0.6 }],
  death: 1.2,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0.3, 0]],
    ['sapka', 'govde', [0, 0.775, 0]],
    ['kolSol', 'govde', [0.29, 0.56, 0.04]],
    ['kolSag', 'govde', [-0.29, 0.56, 0.04]],
    ['bacakSol', 'kok', [0.16, 0.3, 0]],
    ['bacakSag', 'kok', [-0.16, 0.3, 0]],
  ],
  // Group names must equal the bone names below the root; sideName supplies the ending for each
  // side.
  build: () => [
    mirrored((s) => boneGroup(`bacak${sideName(s)}`, leg(s))),
    boneGroup('govde', stem()),
    mirrored((s) => boneGroup(`kol${sideName(s)}`, arm(s))),
    boneGroup('sapka', cap()),
  ],
  // Offsets made with += and the squash of the cap count on the bones being at rest when the call
  // begins.
  pose({ kok, govde, sapka, kolSol, kolSag, bacakSol, bacakSag }, { t, walk, phase, atk, hit, dead }) {
    const breath = Math.sin(2.4 * t);
    // Already weighted by walk, so what is built on it vanishes when the mushroom stands still.
    const step = walk * Math.sin(phase);
    // The sides draw in as the body rises: 0.98 * 0.98 * 1.035 is about 0.99, so the volume hardly
    // changes.
    govde.scale.set(1 - 0.02 * breath, 1 + 0.035 * breath, 1 - 0.02 * breath);
    govde.rotation.x = 0.08 * walk;
    // The walking part runs at twice the phase, one nod for each footfall. The constant -0.2 in
    // the next line lifts the front of the brim.
    const nod = 0.04 * Math.sin(1.9 * t) + 0.07 * walk * Math.cos(2 * phase);
    sapka.rotation.set(-0.2 + nod, 0, 0.05 * Math.sin(1.3 * t));
    // Each arm swings against the leg of its own side.
    kolSol.rotation.set(-0.7 * step, 0, 0.12 + 0.1 * breath);
    kolSag.rotation.set(0.7 * step, 0, -0.12 - 0.1 * breath);
    kok.position.y += 0.075 * Math.abs(step);
    kok.rotation.z = 0.15 * step;
    bacakSol.rotation.x = 0.85 * step;
    bacakSag.rotation.x = -0.85 * step;
    if (atk > 0) {
      govde.rotation.x += BUTT.lean(atk);
      kok.position.z += BUTT.ahead(atk);
      kok.position.y += BUTT.hop(atk);
      // Both arms go forward by 1.1 radians during the windup at 0.38 and are thrown back by 0.66
      // at 0.6.
      const swing = 1.1 * BUTT.arms(atk);
      kolSol.rotation.x -= swing;
      kolSag.rotation.x -= swing;
      // Reaches 0.72 at 0.56, springs to 1.06 at 0.75 and is 1 again at the end.
      sapka.scale.y = 1 - BUTT.squash(atk);
    }
    if (hit > 0) {
      govde.rotation.x -= 0.3 * hit;
      sapka.rotation.z += 0.35 * hitShake(hit, 16);
    }
    if (dead > 0) {
      const fallen = topple(dead);
      // Tips the whole body about the root, almost a right angle, onto its back. The root lies at
      // ground level, so without the rise of 0.3 in the next line the rear of the stem would sink
      // into the ground.
      kok.rotation.x = -1.5 * fallen;
      kok.position.y += 0.3 * fallen;
      kolSol.rotation.z += 1.2 * fallen;
      kolSag.rotation.z -= 1.2 * fallen;
      // Replaces the walking angle, so the legs come to rest at two different bends whatever the
      // step was.
      bacakSol.rotation.x = -0.9 * fallen;
      bacakSag.rotation.x = -0.5 * fallen;
    }
  },
});
