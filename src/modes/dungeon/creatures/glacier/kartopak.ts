/*
 * Builds and animates a small snow creature made of two noisy balls with lumps, twigs, ice and a
 * scarf. Building passes one record through the parts in order; it holds the random source and a
 * count of lumps, so earlier parts influence the shapes and shading of later ones. The pose starts
 * from breathing and hopping, then lays attack, hit and death over it. It adds to several bone
 * positions, so those must be at rest when it begins.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, bladeGeometry, boxGeo, facetGeo, noisyRock, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { makeRng, type Rng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { defineCreature } from '../def';
import { orientedLeaf, skinPainter, surfaceFrame } from '../kit';
import { curve, SIDES, sideName } from '../motion';
import { ICE_BRIGHT, ICE_DEEP, shardSpan } from '../summit/kit';
import { hitShake } from '../track';
import { coatPainter } from './fur';

/** A snowball on two feet, with a scarf, twig arms and a pine cone for a nose. */

const SNOW = 0xf4f9ff;
const SHADE = 0xa3bcda;
const FOOT = 0xdde9f5;
const FOOT_SHADE = 0x93acca;
const STUD = 0xe0486a;
const TWIG = 0x75523a;
const KNOT = 0x4d3322;
const SCARF = 0xd23f4c;
const SCARF_SHADE = 0x7c2036;
const STRIPE = 0xf6dfa6;
const NOSE = 0x9a6238;
const SPIKE_BASE = 0x8c6c54;
const DRY_LEAF = 0xc9772e;
const DRY_LEAF_BASE = 0x7a3a1a;

/**
 * Body and head overlap slightly: the body reaches up to 0.77 and the head down to 0.73. NECK lies
 * between them and serves both as the head's pivot and as the centre of the scarf.
 */
const BODY: Point3 = [0, 0.42, 0];
const BODY_RADII: Point3 = [0.36, 0.35, 0.35];
const HEAD: Point3 = [0, 0.98, 0.02];
const HEAD_RADII: Point3 = [0.27, 0.25, 0.25];
const NECK: Point3 = [0, 0.745, 0.01];

const shoulder = (s: 1 | -1): Point3 => [0.28 * s, 0.6, 0.02];

/**
 * Shared and changed while building. Pass the same record to every part; a fresh one would restart
 * both the random sequence and the lump count.
 */
interface Snow {
  readonly rng: Rng;
  lumps: number;
}

function lump(snow: Snow, pos: Point3, radius: number, squash = 0.85, detail = 1): ShapePart {
  const geo = noisyRock(radius, snow.rng, { jitter: 0.16, squash, detail });
  // The count goes up before use, so the lumps are painted with 2.3, 4.6, 6.9 and so on, and
  // neighbours do not repeat a pattern.
  const paint = coatPainter(SHADE, 2.3 * ++snow.lumps);
  return { geo, color: SNOW, pos, rot: [0, snow.rng.range(0, 6), 0], paint };
}

/**
 * The rock's half height is about 0.15 * 0.6 = 0.09 and its centre lies at 0.085, which puts the
 * sole close to the ground.
 */
const foot = ({ rng }: Snow, s: 1 | -1): PartList => [
  {
    geo: noisyRock(0.15, rng, { jitter: 0.14, squash: 0.6 }),
    color: FOOT,
    pos: [0.17 * s, 0.085, 0.07],
    scale: [1, 1, 1.3],
    paint: skinPainter(FOOT, FOOT_SHADE, { seed: 3 + s }),
  },
  [-1, 0, 1].map((k) =>
    coneSpan([0.17 * s + 0.06 * k, 0.07, 0.2], [0.17 * s + 0.085 * k, 0.025, 0.32], 0.028, ICE_BRIGHT, {
      to: ICE_DEEP,
      seg: 4,
      glow: 0.35,
    }),
  ),
];

function stud(azimuth: number, elevation: number): ShapePart[] {
  // Lifted 0.015 off the body's ellipsoid so that the stud stands out, whereas a patch is sunk by
  // 0.01.
  const { pos } = surfaceFrame(BODY, BODY_RADII, azimuth, elevation, 0.015);
  return [
    { geo: ballGeo(0.045, 1), color: STUD, pos, glow: 0.3 },
    { geo: ballGeo(0.016, 0), color: 0xffe9ee, pos: addScaled(pos, [0.012, 0.024, 0.03]), glow: 0.6 },
  ];
}

function patch(azimuth: number, elevation: number, radius: number): ShapePart {
  const { pos, quat } = surfaceFrame(BODY, BODY_RADII, azimuth, elevation, -0.01);
  return { geo: ballGeo(radius, 0), color: SHADE, pos, quat, scale: [1, 0.55, 1] };
}

/**
 * Belongs to the body's group, not the head's, so the head turns above it and the scarf stays
 * behind when the head comes off.
 */
function scarf(): PartList {
  const rot: Point3 = [RIGHT_ANGLE + 0.08, 0, 0.05];
  return [
    { geo: torusArcGeo(0.235, 0.07, Math.PI * 2, 10), color: SCARF, to: SCARF_SHADE, pos: NECK, rot },
    { geo: torusArcGeo(0.25, 0.028, Math.PI * 2, 10), color: STRIPE, pos: [0, 0.725, 0.015], rot },
    { geo: ballGeo(0.075, 0), color: SCARF, pos: [0.2, 0.73, 0.18], rot: [0.3, 0.4, 0] },
    orientedLeaf([0.2, 0.73, 0.19], [0.3, 0.4, 0.3], 0.15, SCARF, [0.4, 0.2, 1], {
      to: SCARF_SHADE,
      wind: [0, 0.5],
      d: 0.03,
    }),
    orientedLeaf([0.21, 0.72, 0.17], [0.42, 0.52, 0.12], 0.13, STRIPE, [1, 0.3, 0.3], {
      to: SCARF,
      wind: [0, 0.65],
      d: 0.03,
    }),
    [-0.04, 0, 0.04].map((f) =>
      cylSpan([0.3 + f, 0.41, 0.3], [0.31 + 1.5 * f, 0.33, 0.31], 0.01, 0xe8d8b8, { seg: 3, wind: 0.5 }),
    ),
  ];
}

/**
 * The ball is made with radius 1 and stretched to BODY_RADII, the same ellipsoid that studs and
 * patches are placed on. Lumps further out break up its outline.
 */
const body = (snow: Snow): PartList => [
  {
    geo: noisyRock(1, snow.rng, { jitter: 0.1, squash: 1, detail: 2 }),
    color: SNOW,
    pos: BODY,
    scale: BODY_RADII,
    paint: coatPainter(SHADE, 1),
  },
  lump(snow, [0.22, 0.3, -0.2], 0.17),
  lump(snow, [-0.25, 0.36, 0.08], 0.15),
  lump(snow, [0.06, 0.22, 0.25], 0.17),
  lump(snow, [0, 0.52, -0.29], 0.16),
  lump(snow, [0.27, 0.5, 0.1], 0.12),
  lump(snow, [-0.16, 0.2, -0.24], 0.15),
  stud(0.06, 0.32),
  stud(-0.04, -0.12),
  patch(0.9, 0.1, 0.04),
  patch(-1.2, -0.3, 0.05),
  patch(2.5, 0.2, 0.045),
  orientedLeaf([-0.3, 0.44, 0.16], [-0.44, 0.3, 0.26], 0.12, DRY_LEAF, [-1, 0.3, 0.6], {
    to: DRY_LEAF_BASE,
    wind: [0, 0.3],
  }),
  cylSpan([0.1, 0.56, -0.3], [0.2, 0.72, -0.52], 0.016, TWIG, { seg: 4 }),
  cylSpan([0.16, 0.65, -0.43], [0.1, 0.76, -0.5], 0.011, TWIG, { seg: 4 }),
  shardSpan([-0.06, 0.6, -0.3], [-0.12, 0.84, -0.56], 0.06, ICE_BRIGHT, { glow: 0.6 }),
  shardSpan([0.02, 0.44, -0.36], [0.04, 0.56, -0.64], 0.05, ICE_BRIGHT, { glow: 0.6 }),
  shardSpan([-0.14, 0.42, -0.32], [-0.26, 0.5, -0.52], 0.04, ICE_BRIGHT, { glow: 0.6 }),
  scarf(),
];

/**
 * The brow twig slopes down towards the nose, from 1.135 to 1.085, which gives a scowl. The cheek
 * is a lump, so each side draws its own random shape and the two are not exact mirror images.
 */
const face = (snow: Snow, s: 1 | -1): PartList => [
  { geo: ballGeo(0.072, 1), color: SHADE, pos: [0.115 * s, 1.03, 0.235], scale: [1, 1.05, 0.5] },
  {
    geo: facetGeo(0.052),
    color: ICE_BRIGHT,
    pos: [0.118 * s, 1.028, 0.268],
    rot: [0, 0, 0.35 * s],
    scale: [0.75, 1.2, 0.45],
    glow: 1,
  },
  cylSpan([0.035 * s, 1.085, 0.275], [0.2 * s, 1.135, 0.23], 0.014, KNOT, { seg: 4 }),
  lump(snow, [0.2 * s, 0.9, 0.13], 0.075, 0.8, 0),
];

/** Its scales are spikes of frost, in three rings. */
const nose = (): PartList => [
  coneSpan([0, 0.955, 0.25], [0, 0.94, 0.53], 0.078, NOSE, { to: 0x3f2616, seg: 6 }),
  [0, 1, 2].map((e) =>
    times(5, (i) => {
      // Each ring is narrower and further along the cone: 0.078, 0.058, then 0.038. The step 1.257
      // is a fifth of a circle, and 0.6 more per ring is about half a step, so scales sit over the
      // gaps of the ring behind.
      const out = 0.078 - 0.02 * e;
      const angle = 1.257 * i + 0.6 * e;
      const [x, y, z] = [out * Math.cos(angle), out * Math.sin(angle), 0.3 + 0.065 * e];
      // Follows the cone's slight droop, so the rings stay centred on it towards the tip.
      const middle = 0.955 - 0.008 * e;
      return coneSpan([x, middle + y, z], [1.5 * x, middle + 1.5 * y, z + 0.075], 0.026, 0xeaf3fb, {
        to: SPIKE_BASE,
        seg: 3,
      });
    }),
  ),
];

const tuft = (): ShapePart[] =>
  times(8, (i) => {
    // Spreads the blades around a small ring at height 1.22, just under the top of the head at
    // 1.23, so their roots are hidden in the snow.
    const a = 0.83 * i + 0.2;
    return {
      geo: bladeGeometry(0.24 + 0.05 * (i % 3), 0.07, 0.11),
      color: 0xf2fbff,
      to: 0x8fa862,
      pos: [0.02 + 0.045 * Math.cos(a), 1.22, -0.02 + 0.045 * Math.sin(a)],
      rot: [0.12, a, 0.1],
      wind: [0, 0.85],
    };
  });

const head = (snow: Snow): PartList => [
  {
    geo: noisyRock(1, snow.rng, { jitter: 0.09, squash: 1, detail: 2 }),
    color: SNOW,
    pos: HEAD,
    scale: HEAD_RADII,
    paint: coatPainter(SHADE, 7),
  },
  lump(snow, [0.2, 1.08, -0.1], 0.11),
  lump(snow, [-0.21, 0.9, -0.06], 0.1),
  lump(snow, [-0.06, 1.16, -0.12], 0.11),
  mirrored((s) => face(snow, s)),
  nose(),
  { geo: boxGeo(0.2, 0.045, 0.05), color: SHADE, pos: [0.005, 0.845, 0.235], rot: [-0.25, 0, 0.06] },
  [-0.07, -0.025, 0.025, 0.075].map((x, i) =>
    coneSpan([x, 0.862, 0.262], [x + 0.004, 0.818 - 0.012 * (i % 2), 0.272], 0.019, ICE_BRIGHT, { seg: 3, glow: 0.4 }),
  ),
  tuft(),
  shardSpan([-0.07, 1.2, 0.03], [-0.15, 1.36, 0.06], 0.035, ICE_BRIGHT, { glow: 0.7 }),
  orientedLeaf([0.07, 1.22, -0.04], [0.2, 1.3, -0.14], 0.09, 0xb86a2a, [0, 1, 0.3], { to: 0x6e3518, wind: [0, 0.5] }),
];

/**
 * Upper arm, forearm and fingers share one bone, so the elbow is a fixed bend. The closing lump
 * sits almost on the shoulder pivot and hides where the twig enters the body. Only the +x arm
 * carries a leaf; the other ends its side twig in a berry.
 */
function arm(snow: Snow, s: 1 | -1): PartList {
  const elbow: Point3 = [0.45 * s, 0.5, 0.08];
  const hand: Point3 = [0.57 * s, 0.36, 0.16];
  // Takes x as a distance from the middle and applies the side itself, so callers pass positive
  // values for both hands.
  const finger = (x: number, y: number, z: number, radius: number): ShapePart =>
    coneSpan(hand, [x * s, y, z], radius, 0xdbe8f4, { to: TWIG, seg: 4 });
  return [
    cylSpan(shoulder(s), elbow, 0.03, TWIG, { r1: 0.024, seg: 5 }),
    { geo: ballGeo(0.03, 0), color: KNOT, pos: elbow },
    cylSpan(elbow, hand, 0.024, TWIG, { r1: 0.018, seg: 5 }),
    finger(0.68, 0.3, 0.24, 0.016),
    finger(0.6, 0.22, 0.24, 0.016),
    finger(0.66, 0.36, 0.06, 0.014),
    coneSpan([0.4 * s, 0.53, 0.06], [0.46 * s, 0.66, 0], 0.014, TWIG, { seg: 4 }),
    s === 1
      ? orientedLeaf([0.46, 0.66, 0], [0.56, 0.72, -0.06], 0.08, DRY_LEAF, [0, 1, 0.4], {
          to: DRY_LEAF_BASE,
          wind: [0, 0.6],
        })
      : { geo: ballGeo(0.03, 0), color: STUD, pos: [-0.47, 0.67, 0], glow: 0.3 },
    lump(snow, [0.3 * s, 0.6, 0.02], 0.085, 0.8, 0),
  ];
}

/**
 * It winds up until 0.34 and strikes about 0.5, which matches hitAt over duration, 0.55 / 1.1.
 * Positive squash flattens and negative stretches: it is pressed down at 0.34, long at 0.5 and
 * flattened again at 0.58 after the dive. Every curve returns to 0, so the attack fades back into
 * the idle pose.
 */
const SLAM = {
  squash: curve([0, 0], [0.34, 0.24], [0.5, -0.16, 'hizli'], [0.58, 0.2], [0.76, -0.04], [1, 0]),
  lean: curve([0, 0], [0.34, -0.42], [0.51, 0.95, 'hizli'], [0.68, 0.7], [1, 0]),
  nod: curve([0, 0], [0.34, -0.3], [0.51, 0.5, 'hizli'], [0.7, 0.3], [1, 0]),
  ahead: curve([0, 0], [0.34, -0.16], [0.51, 0.62, 'hizli'], [0.72, 0.46], [1, 0]),
  hop: curve([0, 0], [0.34, 0], [0.44, 0.3], [0.53, 0.05], [0.6, 0], [1, 0]),
  arms: curve([0, 0], [0.34, 1], [0.55, -0.7], [1, 0]),
  feet: curve([0, 0], [0.34, 0.3], [0.5, -0.9], [0.7, -0.2], [1, 0]),
};

/**
 * The topple rebounds to 0.9 before it settles. The roll starts at 0.45, just before the body is
 * down.
 */
const FALL = {
  topple: curve([0, 0], [0.5, 1, 'hizli'], [0.64, 0.9], [0.78, 1], [1, 1]),
  /** Its head rolls off. */
  roll: curve([0, 0], [0.45, 0], [0.9, 1, 'yavas'], [1, 1]),
};

/**
 * Legs hang from the root and not from the body, so breathing and squashing leave the feet their
 * size, while the head and arms follow the body's scale and lean.
 */
export const kartopak = defineCreature({
  name: 'Kartopak',
  tier: 'normal',
  desc: 'Çocukların unuttuğu bir kartopundan doğdu. Atkısı ve çam kozalağı burnuyla sevimlidir; kızınca kafa atar.',
  color: SNOW,
  edge: 0xc8ecff,
  radius: 0.45,
  height: 1.35,
  hp: 240,
  speed: 2.4,
  stride: 5,
  dissolveScale: 4,
  attacks: [{ name: 'Kartopu Dalışı', duration: 1.1, hitAt: 0.55, range: 1.3, damage: 8, area: 0.6 }],
  death: 1.3,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0, 0]],
    ['kafa', 'govde', NECK],
    ['kolSol', 'govde', shoulder(1)],
    ['kolSag', 'govde', shoulder(-1)],
    ['bacakSol', 'kok', [0.17, 0.24, 0.03]],
    ['bacakSag', 'kok', [-0.17, 0.24, 0.03]],
  ],
  build() {
    // The seed is fixed and the record is new for each build, so every build comes out the same.
    // Feet, body, head and arms must keep this order to keep their shapes.
    const snow: Snow = { rng: makeRng(417), lumps: 0 };
    return [
      mirrored((s) => boneGroup(`bacak${sideName(s)}`, foot(snow, s))),
      boneGroup('govde', body(snow)),
      boneGroup('kafa', head(snow)),
      mirrored((s) => boneGroup(`kol${sideName(s)}`, arm(snow, s))),
    ];
  },
  pose(bones, { t, walk, phase, alert, atk, hit, dead }) {
    const { kok, govde, kafa, kolSol, kolSag, bacakSol, bacakSag } = bones;
    const breath = Math.sin(2.6 * t);
    const swing = walk * Math.sin(phase);
    // The absolute value peaks twice in each full turn of phase, once for each foot.
    const step = Math.abs(Math.sin(phase));
    govde.scale.set(1 - 0.018 * breath, 1 + 0.03 * breath, 1 - 0.018 * breath);
    kafa.rotation.set(
      0.05 * Math.sin(1.7 * t) + 0.16 * alert - 0.08 * walk * Math.cos(2 * phase),
      0.3 * Math.sin(0.8 * t) * (1 - walk) * (1 - alert),
      0.07 * Math.sin(1.3 * t + 1),
    );
    // Each arm swings against the leg on its own side. The sideways angle is multiplied by s, so
    // alert spreads both arms outwards.
    for (const [side, s] of SIDES) {
      bones[`kol${side}`].rotation.set(-0.8 * s * swing, 0, s * (0.1 + 0.12 * breath + 0.5 * alert));
      bones[`bacak${side}`].rotation.x = 0.9 * s * swing;
    }
    // It hops twice in a stride and rolls from side to side.
    kok.position.y += 0.13 * step * walk;
    kok.rotation.z = 0.17 * swing;
    // Multiplies the breathing scale, so it has to follow the set above. At full walk the body is
    // 1.05 times as tall at the top of a hop and 0.95 at the bottom.
    govde.scale.y *= 1 + 0.1 * walk * (step - 0.5);
    govde.rotation.x = 0.1 * walk + 0.06 * alert;
    if (atk > 0) {
      const squash = SLAM.squash(atk);
      // Replaces the breathing and walking scale for the length of the attack. Width grows by half
      // of what height loses, which roughly keeps the volume: a squash of 0.24 gives 1.12 wide and
      // 0.76 high.
      govde.scale.set(1 + 0.5 * squash, 1 - squash, 1 + 0.5 * squash);
      govde.rotation.x += SLAM.lean(atk);
      kafa.rotation.x += SLAM.nod(atk);
      kok.position.z += SLAM.ahead(atk);
      kok.position.y += SLAM.hop(atk);
      const arms = SLAM.arms(atk);
      const feet = SLAM.feet(atk);
      for (const [side, s] of SIDES) {
        bones[`kol${side}`].rotation.x -= 1.2 * arms;
        // The clamp spreads the arms only during the wind-up; when the curve turns negative they
        // sweep back without crossing into the body.
        bones[`kol${side}`].rotation.z += 0.7 * s * Math.max(0, arms);
        bones[`bacak${side}`].rotation.x += feet;
      }
    }
    if (hit > 0) {
      // Recoil is added to the idle or attack pose, while the arms are flung outwards on both
      // sides.
      govde.rotation.x -= 0.3 * hit;
      kafa.rotation.z += 0.4 * hitShake(hit, 16);
      kolSol.rotation.z += 0.6 * hit;
      kolSag.rotation.z -= 0.6 * hit;
    }
    if (dead > 0) {
      const fallen = FALL.topple(dead);
      const roll = FALL.roll(dead);
      // Negative x lays it on its back. The root pivots at the ground, so the lift of 0.3 makes up
      // for most of the body's radius of 0.35.
      kok.rotation.x = -1.5 * fallen;
      kok.position.y += 0.3 * fallen;
      govde.scale.set(1 + 0.08 * fallen, 1 - 0.14 * fallen, 1 + 0.08 * fallen);
      kolSol.rotation.set(0, 0, 1.2 * fallen);
      kolSag.rotation.set(0, 0, -1.3 * fallen);
      bacakSol.rotation.x = -0.9 * fallen;
      bacakSag.rotation.x = -0.4 * fallen;
      kafa.position.x += 0.3 * roll;
      // The head is still a child of the toppled body, so local y now runs along the ground and
      // this moves it away from the neck, not upwards.
      kafa.position.y += 0.16 * roll;
      // Set outright, which drops the idle nod and any hit shake, so the head comes to rest at a
      // fixed angle.
      kafa.rotation.set(-0.5 * roll, 0.4 * roll, -1.3 * roll);
    }
  },
});
