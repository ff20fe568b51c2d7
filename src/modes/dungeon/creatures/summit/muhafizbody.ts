/*
 * Builds the guard's armour as nested lists of coloured shapes, grouped under the bone that will
 * carry them. Parts are placed in model space at the rest pose, so joints and the halberd have to
 * agree with the bone positions in the creature definition. A single forge passes through the
 * builders and numbers the frosted pieces as they are made, while one random generator serves the
 * tabard and then the cape. Call order is therefore part of the look: moving a builder changes
 * frost or cloth elsewhere.
 */
import type { BufferGeometry } from 'three';
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled, subVec, unitVec } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, domeGeo, type Point2, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { boxSpan, coneSpan, cylSpan, limbChain, mirrored, shapePart, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { surfaceFrame, surfaceStrip } from '../kit';
import { sideName } from '../motion';
import {
  chainLinks,
  type FrostPaint,
  frostArmourPainter,
  frostClothPainter,
  ICE_BRIGHT,
  ICE_DEEP,
  icicle,
  outlinePart,
  ringPart,
  shardSpan,
} from './kit';
import { CLOTH, cape, HEM, tabard } from './muhafizcloth';

/** The hollow armour of the frost warden. */

const PLATE = 0x37425a;
const LIGHT = 0x5f6d8a;
const JOINT = 0x1b2132;
const STEEL = 0x8c95ac;
/**
 * Near black, used where the armour should look empty: the waist core, the eye slits, the
 * breathing holes and the hollow around the heart.
 */
const VOID = 0x0a0f1c;
const LEATHER = 0x2e2522;
const WOOD = 0x3b2c24;
const FLETCHING = 0x8a8f9c;

const UP: Point3 = [0, 1, 0];
/**
 * A quarter turn about x. It lays a ring level around the vertical axis, and points a cylinder's
 * axis along z, as on the two studs behind the collar.
 */
const FLAT: Point3 = [RIGHT_ANGLE, 0, 0];
/**
 * Centre and radii of the breastplate ellipsoid. The plate itself and everything fixed to its
 * surface read the same two values, so ridge, rivets, scratches and heart follow when it is
 * resized.
 */
const CHEST: Point3 = [0, 1.78, 0.03];
const CHEST_SIZE: Point3 = [0.36, 0.36, 0.27];
/** Where both hands of the shaft meet: the halberd stands on this line. */
const SHAFT_X = -0.55;
/**
 * Together with SHAFT_X this repeats the x and z of the weapon bone's rest position, so the
 * halberd turns about its own shaft inside the hand.
 */
const SHAFT_Z = 0.24;

/**
 * The sign multiplies x and the sideways angles to mirror a part; 1 is the +x side.
 */
type Side = 1 | -1;

/** Forges rimed pieces, no two with the same frost. */
function smith() {
  // Belongs to one forge, so a new body starts counting again and gets the same frost as the last
  // one.
  let count = 0;
  // The counter goes up before use, so the first piece gets 3.1 and the second 6.2. Adding a
  // frosted piece early in the build shifts the frost of those made after it.
  const rime = (options?: FrostPaint): VertexPainter => frostArmourPainter(3.1 * ++count, options);
  return {
    rime,
    piece: (geo: BufferGeometry, color: number, pos: Point3, rot?: Point3, scale?: Point3): ShapePart => {
      return { geo, color, pos, rot, scale, paint: rime() };
    },
    // Tapers from r0 at the first point to r1 at the second.
    tube: (from: Point3, to: Point3, r0: number, r1: number, color: number, seg = 8): ShapePart => {
      return cylSpan(from, to, r0, color, { r1, seg, paint: rime() });
    },
  };
}

type Smith = ReturnType<typeof smith>;

/**
 * Has no frost paint and so does not advance the forge's counter.
 */
const ball = (radius: number, color: number, pos: Point3, detail = 1): ShapePart => {
  return { geo: ballGeo(radius, detail), color, pos };
};

/**
 * The joint balls sit at or close to the leg bones' pivots, with the knee at y 0.62 and the ankle
 * at 0.1, so they keep the gaps filled when the leg bends. The group names must match the bone
 * names exactly.
 */
function leg(s: Side, { piece, tube }: Smith): PartList {
  const side = sideName(s);
  const x = 0.19 * s;
  return [
    boneGroup(`bacak${side}`, [
      ball(0.15, JOINT, [0.18 * s, 1.1, 0]),
      tube([0.18 * s, 1.12, 0], [x, 0.7, 0.03], 0.135, 0.105, PLATE),
      boxSpan([0.18 * s, 1.04, 0.125], [x, 0.74, 0.115], 0.04, LIGHT, { d: 0.03 }),
      piece(boxGeo(0.2, 0.24, 0.035), PLATE, [0.25 * s, 1.06, 0.1], [-0.22, 0.6 * s, 0]),
      piece(boxGeo(0.18, 0.18, 0.035), LIGHT, [0.27 * s, 0.9, 0.12], [-0.18, 0.6 * s, 0]),
      shapePart(boxGeo(0.03, 0.03, 0.03), STEEL, [0.3 * s, 1.12, 0.17]),
    ]),
    boneGroup(`bacak${side}Alt`, [
      ball(0.105, JOINT, [x, 0.62, 0.03]),
      piece(ballGeo(1), LIGHT, [x, 0.63, 0.1], undefined, [0.11, 0.11, 0.08]),
      coneSpan([x, 0.63, 0.16], [x, 0.6, 0.27], 0.035, LIGHT, { seg: 4 }),
      piece(boxGeo(0.035, 0.15, 0.13), PLATE, [0.3 * s, 0.63, 0.05], [0, 0.3 * s, 0]),
      ringPart([x, 0.68, 0.03], UP, 0.095, 0.016, ICE_DEEP, { glow: 0.8 }),
      tube([x, 0.6, 0.03], [x, 0.15, 0], 0.1, 0.08, PLATE),
      boxSpan([x, 0.55, 0.115], [x, 0.2, 0.09], 0.035, LIGHT, { d: 0.03 }),
      icicle([0.27 * s, 0.5, 0.05], 0.12, 0.02),
      icicle([0.12 * s, 0.42, 0.07], 0.08, 0.016),
    ]),
    boneGroup(`ayak${side}`, [
      ball(0.085, JOINT, [x, 0.1, 0]),
      piece(boxGeo(0.17, 0.08, 0.3), PLATE, [x, 0.04, 0.06]),
      piece(boxGeo(0.16, 0.06, 0.12), LIGHT, [x, 0.1, 0.07], [-0.3, 0, 0]),
      piece(boxGeo(0.15, 0.05, 0.1), PLATE, [x, 0.08, 0.16], [-0.2, 0, 0]),
      coneSpan([x, 0.045, 0.2], [x, 0.03, 0.34], 0.045, PLATE, { seg: 4 }),
      coneSpan([x, 0.06, -0.08], [x, 0.035, -0.17], 0.03, JOINT, { seg: 4 }),
    ]),
  ];
}

/**
 * The chain, ring and keys hang from the belt as one rigid bunch on the hip group. The three keys
 * fan out: their lower ends lie at x 0.29, 0.31 and 0.33, each 0.02 lower than the one before.
 */
const keys = (): PartList => [
  chainLinks(
    [
      [0.27, 1.27, 0.1],
      [0.31, 1.05, 0.13],
    ],
    0.06,
    0.011,
    STEEL,
  ),
  ringPart([0.31, 1, 0.13], [1, 0, 0.3], 0.05, 0.012, STEEL),
  [-0.03, 0, 0.035].map((e, k) => {
    // Subtracting 1 centres the fan, so the middle key hangs straight below the ring.
    const x = 0.31 + 0.02 * (k - 1);
    return [
      boxSpan([0.31, 0.96, 0.13 + e], [x, 0.8 - 0.02 * k, 0.14 + 1.6 * e], 0.014, STEEL, { d: 0.01 }),
      shapePart(boxGeo(0.012, 0.04, 0.03), STEEL, [x, 0.81 - 0.02 * k, 0.155 + 1.6 * e]),
    ];
  }),
  icicle([0.33, 0.78, 0.15], 0.05, 0.012),
];

const hips = ({ piece }: Smith): PartList => [
  { geo: ballGeo(1), color: JOINT, pos: [0, 1.18, 0], scale: [0.28, 0.17, 0.2] },
  // Lies flat, so its depth is its own y.
  { geo: torusArcGeo(0.27, 0.04, Math.PI * 2, 14), color: LEATHER, pos: [0, 1.3, 0], rot: FLAT, scale: [1, 0.8, 1] },
  shapePart(boxGeo(0.1, 0.09, 0.03), STEEL, [0, 1.3, 0.225]),
  shapePart(boxGeo(0.05, 0.05, 0.02), JOINT, [0, 1.3, 0.24]),
  times(7, (k) => {
    // Open in front, where the tabard hangs.
    const a = 1.05 + (k * (Math.PI * 2 - 2.1)) / 6;
    // Angle 0 points forward, with sine giving x and cosine z. The seven plates run from 1.05
    // through pi, straight behind, to about 5.23, leaving a gap of 2.1 radians at the front.
    const [sin, cos] = [Math.sin(a), Math.cos(a)];
    return [
      piece(boxGeo(0.18, 0.2, 0.03), PLATE, [0.28 * sin, 1.17, 0.23 * cos], [-0.32, a, 0]),
      piece(boxGeo(0.17, 0.16, 0.03), LIGHT, [0.32 * sin, 1.03, 0.27 * cos], [-0.36, a, 0]),
    ];
  }),
  keys(),
];

/** Shows through a hole in the breastplate, left of its ridge. */
function frostHeart(): PartList {
  // Gives a point on the breastplate and the outward direction there, which the hollow, the heart
  // and its cracks all share.
  const { pos, n } = surfaceFrame(CHEST, CHEST_SIZE, 0.5, 0.15);
  const cracks: readonly Point3[] = [
    [0.3, 1, 0],
    [-0.6, -0.6, 0],
    [0.8, -0.3, 0],
    [-0.2, 0.9, 0],
  ];
  return [
    { geo: ballGeo(1, 0), color: VOID, pos, scale: [0.07, 0.1, 0.05] },
    { geo: ballGeo(0.045), color: ICE_BRIGHT, pos: addScaled(pos, n, -0.01), glow: 1 },
    cracks.map((along, k) => {
      const length = k % 2 ? 0.15 : 0.1;
      // Half the length is added so that a crack starts clear of the heart instead of crossing it.
      // For k = 1 the centre is 0.145 away and the strip runs from 0.07 to 0.22. The directions
      // are not of length 1, so they are normalised first.
      const centre = addScaled(pos, unitVec(along), 0.06 + 0.01 * k + length / 2);
      return surfaceStrip(centre, n, along, length, 0.014, ICE_BRIGHT, { h: 0.015, glow: 0.9 });
    }),
  ];
}

function torso({ piece }: Smith): PartList {
  // Angles on the breastplate become a point and its outward direction; lift raises the point off
  // the metal so that thin details are not buried in it.
  const on = (azimuth: number, elevation: number, lift: number) =>
    surfaceFrame(CHEST, CHEST_SIZE, azimuth, elevation, lift);
  const scratch = (azimuth: number, elevation: number, along: Point3, length: number): ShapePart => {
    const { pos, n } = on(azimuth, elevation, 0.003);
    return surfaceStrip(pos, n, along, length, 0.012, JOINT, { h: 0.012 });
  };
  // Five points up the middle of the chest, from low to high, joined below into one raised ridge.
  const ridge = [-0.55, -0.25, 0.05, 0.35, 0.6].map((elevation) => on(0, elevation, 0.01).pos);
  return [
    cylSpan([0, 1.3, 0], [0, 1.6, 0], 0.19, VOID, { r1: 0.24, seg: 8 }),
    ringPart([0, 1.37, 0], UP, 0.2, 0.02, ICE_DEEP, { seg: 10, glow: 0.9 }),
    times(3, (k) => {
      // Three bands widen upwards by 0.03 each. They are 0.085 tall but only 0.075 apart, so they
      // overlap by 0.01 and show no gap at the waist.
      const geo = cylGeo(0.255 + 0.03 * k, 0.235 + 0.03 * k, 0.085, 10);
      return piece(geo, k === 1 ? LIGHT : PLATE, [0, 1.44 + 0.075 * k, 0.015], undefined, [1, 1, 0.84]);
    }),
    piece(ballGeo(1, 2), PLATE, CHEST, undefined, CHEST_SIZE),
    limbChain(ridge, 0.026, 0.02, LIGHT),
    frostHeart(),
    scratch(-0.55, -0.15, [1, -0.6, 0], 0.22),
    scratch(-0.45, -0.32, [1, -0.4, 0], 0.16),
    [-0.9, -0.6, -0.3, 0.3, 0.6, 0.9].map((azimuth) => ball(0.016, STEEL, on(azimuth, 0.62, 0.005).pos, 0)),
    piece(cylGeo(0.16, 0.25, 0.16, 10), LIGHT, [0, 2.06, 0]),
    { geo: cylGeo(0.125, 0.13, 0.08, 8), color: ICE_DEEP, pos: [0, 2.16, 0.01], glow: 0.85 },
    shapePart(torusArcGeo(0.2, 0.025, Math.PI * 2, 12), STEEL, [0, 2.1, 0], FLAT),
    mirrored((s) => [
      shapePart(cylGeo(0.05, 0.05, 0.03, 8), STEEL, [0.26 * s, 2.08, -0.2], FLAT),
      { geo: ballGeo(0.022, 0), color: ICE_BRIGHT, pos: [0.26 * s, 2.08, -0.18], glow: 0.9 },
    ]),
    shardSpan([0.12, 2.02, 0.2], [0.2, 2.13, 0.26], 0.025, ICE_BRIGHT, { seg: 4 }),
    shardSpan([0.17, 1.98, 0.22], [0.27, 2.03, 0.27], 0.02, ICE_BRIGHT, { seg: 4 }),
  ];
}

/**
 * Half of an arrow's feathering, with the shaft along x = 0. The arrow uses it once as it is and
 * once mirrored, facing another way.
 */
const VANE: readonly Point2[] = [
  [0, 0],
  [0.035, 0.03],
  [0.035, 0.12],
  [0, 0.09],
];

/**
 * The first point is the end in the armour and the second the free tail. Feathers start 62% of the
 * way along; on an arrow about 0.36 long that is 0.22, so vanes 0.12 long stop just short of the
 * tail.
 */
function stuckArrow(from: Point3, to: Point3): PartList {
  const at = lerpPoint(from, to, 0.62);
  const along = subVec(to, from);
  return [
    cylSpan(from, to, 0.012, WOOD, { seg: 4 }),
    outlinePart(VANE, at, along, [1, 0, 0.3], FLETCHING, { d: 0.008 }),
    outlinePart(
      VANE.map(([x, y]): Point2 => [-x, y]),
      at,
      along,
      [0, 0.3, 1],
      FLETCHING,
      { d: 0.008 },
    ),
  ];
}

/**
 * Coordinates are fixed on the +x side rather than multiplied by a side sign, so this fits only
 * the shoulder with s = 1.
 */
const frozenShoulder = (): PartList => [
  shardSpan([0.5, 2.12, 0.06], [0.62, 2.42, 0.1], 0.05),
  shardSpan([0.58, 2.08, -0.04], [0.76, 2.3, -0.08], 0.04),
  shardSpan([0.42, 2.14, -0.06], [0.44, 2.34, -0.14], 0.035, ICE_BRIGHT, { seg: 4 }),
  shardSpan([0.62, 2.04, 0.1], [0.78, 2.12, 0.2], 0.03, ICE_BRIGHT, { seg: 4 }),
  stuckArrow([0.48, 2.12, -0.12], [0.6, 2.36, -0.36]),
  stuckArrow([0.58, 2.06, -0.14], [0.78, 2.28, -0.32]),
];

/**
 * Fixed on the -x side, as a match for s = -1. The flattened ball closes the end of the spike,
 * whose radius there is 0.035, and makes it blunt.
 */
const spikedShoulder = (): PartList => [
  cylSpan([-0.5, 2.15, 0.02], [-0.66, 2.3, 0.04], 0.05, LIGHT, { r1: 0.035, seg: 5 }),
  { geo: ballGeo(0.036, 0), color: LIGHT, pos: [-0.66, 2.3, 0.04], scale: [1, 0.5, 1] },
  surfaceStrip([-0.52, 2.13, 0.14], [-0.3, 1, 0.4], [0.2, 0, 1], 0.14, 0.012, ICE_BRIGHT, { h: 0.012, glow: 0.85 }),
];

function clawedFist(fist: Point3, { piece }: Smith): PartList {
  return [
    piece(boxGeo(0.1, 0.12, 0.09), PLATE, fist),
    [-1.5, -0.5, 0.5, 1.5].map((k) => {
      // The half steps place four fingers evenly about the middle of the fist. For k = 1.5 the
      // knuckle is 0.036 to the side and the tip a further 0.012, so the claws spread slightly.
      const knuckle = addScaled(fist, [0.024 * k, -0.05, 0.03]);
      const tip = addScaled(knuckle, [0.008 * k, -0.07, 0.04]);
      return [
        boxSpan(knuckle, tip, 0.024, JOINT, { d: 0.026 }),
        coneSpan(tip, addScaled(tip, [0, -0.04, 0.03]), 0.013, LIGHT, { seg: 4 }),
      ];
    }),
    boxSpan(addScaled(fist, [-0.05, 0, 0.03]), addScaled(fist, [-0.07, -0.05, 0.08]), 0.024, JOINT, { d: 0.026 }),
  ];
}

/**
 * Placed by the shaft, not by the wrist, so the fingers close around the weapon bone's pivot at y
 * 1.1. Each finger is three quarters of a ring, with an inner radius of 0.026 against a leather
 * wrap of 0.034, so it sits into the wrap without a gap.
 */
const grippingHand = ({ piece }: Smith): PartList => [
  [0.045, 0, -0.045].map((e) =>
    ringPart([SHAFT_X, 1.1 + e, SHAFT_Z], UP, 0.048, 0.022, JOINT, { arc: 1.5 * Math.PI, seg: 7 }),
  ),
  piece(boxGeo(0.06, 0.14, 0.09), PLATE, [-0.61, 1.1, 0.22]),
];

function arm(s: Side, forge: Smith): PartList {
  const { piece, tube } = forge;
  const side = sideName(s);
  // Shoulder and elbow repeat the arm bones' rest positions; if they drift apart, the plates swing
  // about a point outside the joint.
  const shoulder: Point3 = [0.42 * s, 2, 0];
  const elbow: Point3 = [0.5 * s, 1.52, 0];
  // The arms are not mirror images below the elbow: the -x wrist reaches further forward, to z
  // 0.19, to meet the shaft at 0.24.
  const wrist: Point3 = s === 1 ? [0.54, 1.12, 0.12] : [-0.55, 1.12, 0.19];
  // Carries on 0.06 past the wrist in the line of the forearm. Only the clawed hand uses it.
  const fist = addScaled(wrist, unitVec(subVec(wrist, elbow)), 0.06);
  const spike = addScaled(elbow, [0.04 * s, 0.02, -0.22]);
  // The cuff runs from 58% of the forearm to 2% beyond the wrist and widens on the way, so it
  // covers the end of the tube.
  const [lower, upper] = [lerpPoint(elbow, wrist, 0.58), lerpPoint(elbow, wrist, 1.02)];
  return [
    boneGroup(`kol${side}`, [
      ball(0.12, JOINT, shoulder),
      tube(shoulder, elbow, 0.1, 0.088, PLATE),
      shapePart(torusArcGeo(0.1, 0.018, Math.PI * 2, 10), LIGHT, lerpPoint(shoulder, elbow, 0.6), FLAT),
      piece(domeGeo(0.25, 9, 3), PLATE, [0.45 * s, 2, 0], [0, 0, -0.3 * s], [1, 0.75, 1.12]),
      piece(domeGeo(0.26, 9, 2), LIGHT, [0.48 * s, 1.93, 0], [0, 0, -0.48 * s], [0.98, 0.5, 1.1]),
      piece(domeGeo(0.25, 9, 2), PLATE, [0.5 * s, 1.86, 0], [0, 0, -0.65 * s], [0.94, 0.45, 1.05]),
      {
        geo: torusArcGeo(0.24, 0.016, Math.PI, 9),
        color: STEEL,
        pos: [0.45 * s, 2, 0],
        rot: [RIGHT_ANGLE, 0, -0.3 * s],
        scale: [1, 1.12, 1],
      },
      s === 1 ? frozenShoulder() : spikedShoulder(),
    ]),
    boneGroup(`onKol${side}`, [
      ball(0.09, JOINT, elbow),
      ringPart(elbow, UP, 0.085, 0.015, ICE_DEEP, { glow: 0.8 }),
      piece(ballGeo(1), LIGHT, addScaled(elbow, [0.03 * s, 0, -0.06]), undefined, [0.09, 0.1, 0.08]),
      coneSpan(addScaled(elbow, [0.03 * s, 0, -0.11]), spike, 0.03, LIGHT, { seg: 4 }),
      tube(elbow, wrist, 0.085, 0.072, PLATE),
      tube(lower, upper, 0.08, 0.105, LIGHT),
      icicle(addScaled(lerpPoint(elbow, wrist, 0.5), [0, 0, -0.07]), 0.07, 0.014),
      s === 1 ? clawedFist(fist, forge) : grippingHand(forge),
    ]),
  ];
}

/**
 * Outline of the plume, rooted at the origin. Placed with up as its axis and +x as its facing, its
 * positive x trails behind the head.
 */
const PLUME: readonly Point2[] = [
  [0, 0],
  [0.1, 0.02],
  [0.24, -0.12],
  [0.34, -0.36],
  [0.27, -0.3],
  [0.26, -0.46],
  [0.18, -0.3],
  [0.1, -0.24],
  [0.02, -0.1],
];

function helm({ piece }: Smith): PartList {
  const rim = (radius: number, tube: number, y: number): ShapePart =>
    shapePart(torusArcGeo(radius, tube, Math.PI * 2, 12), STEEL, [0, y, 0.02], FLAT);
  const glow = { h: 0.012, glow: 0.9 };
  return [
    piece(cylGeo(0.155, 0.165, 0.3, 10), PLATE, [0, 2.33, 0.02]),
    piece(domeGeo(0.158, 10, 3), LIGHT, [0, 2.48, 0.02], undefined, [1, 0.55, 1]),
    rim(0.165, 0.018, 2.48),
    rim(0.168, 0.016, 2.19),
    mirrored((s) => {
      // The two face plates turn away from each other to form a ridge. Half a plate's width is
      // about 0.071 after the turn, more than its 0.066 offset, so the inner edges overlap in the
      // middle.
      const turn: Point3 = [0, 0.42 * s, 0];
      return [
        piece(boxGeo(0.155, 0.3, 0.035), PLATE, [0.066 * s, 2.32, 0.165], turn),
        shapePart(boxGeo(0.13, 0.03, 0.04), VOID, [0.064 * s, 2.37, 0.172], turn),
        shapePart(ballGeo(0.022), ICE_BRIGHT, [0.064 * s, 2.37, 0.19], turn, { scale: [1.7, 0.75, 0.6], glow: 1 }),
        shapePart(boxGeo(0.15, 0.025, 0.05), LIGHT, [0.066 * s, 2.405, 0.18], [0.25, 0.42 * s, 0]),
      ];
    }),
    times(3, (k) => {
      // Staggers the breathing holes: the odd one moves 0.02 outwards and 0.025 up. They exist
      // only on the -x face plate and share its turn of -0.42.
      const odd = k % 2;
      const y = 2.27 - 0.05 * Math.floor(k / 2) + 0.025 * odd;
      return shapePart(boxGeo(0.012, 0.035, 0.03), VOID, [-0.07 - 0.02 * odd, y, 0.17], [0, -0.42, 0]);
    }),
    surfaceStrip([0.15, 2.34, 0.06], [1, 0, 0.3], [0.2, 1, 0], 0.16, 0.012, ICE_BRIGHT, glow),
    surfaceStrip([0.15, 2.3, 0.04], [1, 0, 0.3], [0.4, -1, 0.3], 0.08, 0.01, ICE_BRIGHT, glow),
    [0.1, 0.03, -0.04, -0.11].map((e, k) => {
      // Distance from the middle of the crest lowers both root and tip, so the shards follow the
      // dome. The second gets 0.04 more and is the tallest, at about 2.63.
      const out = Math.abs(e);
      const top: Point3 = [0, 2.6 - 0.3 * out + (k === 1 ? 0.04 : 0), e - 0.05];
      return shardSpan([0, 2.52 - 0.15 * out, e], top, 0.026, ICE_BRIGHT, { seg: 4 });
    }),
    outlinePart(PLUME, [0, 2.53, -0.05], UP, [1, 0, 0], CLOTH, {
      to: HEM,
      d: 0.02,
      paint: frostClothPainter(7),
      wind: [0.1, 0.6],
    }),
  ];
}

/**
 * Blade outline around the shaft at x = 0. Negative x becomes forward once it is placed, which is
 * the side where the edge ice is set.
 */
const AXE: readonly Point2[] = [
  [0, 0.12],
  [-0.1, 0.17],
  [-0.22, 0.25],
  [-0.29, 0.19],
  [-0.33, 0.05],
  [-0.32, -0.12],
  [-0.27, -0.25],
  [-0.18, -0.3],
  [-0.11, -0.16],
  [0, -0.09],
];
const PENNANT: readonly Point2[] = [
  [-0.025, 0],
  [0.025, 0],
  [0.03, -0.22],
  [0, -0.3],
  [-0.02, -0.2],
];
/** Up and forward of the blade's middle. */
const EDGE_ICE: readonly Point2[] = [
  [0.2, 0.42],
  [0.06, 0.53],
  [-0.08, 0.53],
  [-0.2, 0.44],
];

function halberd({ rime, tube }: Smith): PartList {
  // Keeps parts on the shaft's line by default; a second argument moves them forward or back, as
  // for the rear spike and the pennant. The leather from 0.94 to 1.26 is centred on the bone's
  // pivot at 1.1, where the hand holds it.
  const at = (y: number, z = SHAFT_Z): Point3 => [SHAFT_X, y, z];
  return [
    cylSpan(at(0.25), at(2.48), 0.028, WOOD, { to: 0x1f1813 }),
    coneSpan(at(0.25), at(0.12), 0.034, JOINT, { seg: 4 }),
    [0.48, 2, 2.16].map((y) => ringPart(at(y), UP, 0.033, 0.011, LIGHT, { seg: 7 })),
    cylSpan(at(0.94), at(1.26), 0.034, LEATHER),
    tube(at(2.22), at(2.52), 0.038, 0.03, PLATE, 6),
    coneSpan(at(2.52), at(2.85), 0.038, LIGHT, { seg: 4 }),
    outlinePart(AXE, at(2.34), UP, [1, 0, 0], LIGHT, { to: PLATE, d: 0.026, paint: rime({ frost: 0.35 }) }),
    EDGE_ICE.map(([a, b], k) => {
      // Tips reach further out than their roots and lean to alternate sides. The first shard goes
      // from y 2.54, z 0.492 to y 2.57, z 0.534.
      const tip: Point3 = [SHAFT_X + (k % 2 ? 0.02 : -0.02), 2.34 + 1.15 * a, SHAFT_Z + 0.7 * b];
      return shardSpan(at(2.34 + a, SHAFT_Z + 0.6 * b), tip, 0.018, ICE_BRIGHT, { seg: 4 });
    }),
    coneSpan(at(2.36, 0.22), at(2.43, -0.04), 0.035, PLATE, { seg: 4 }),
    outlinePart(PENNANT, at(2.15, 0.22), UP, [1, 0, 0.3], CLOTH, { to: HEM, d: 0.012, wind: [0.1, 0.8] }),
  ];
}

export function wardenBody(): PartList {
  const forge = smith();
  // A fixed seed gives the cloth the same random draws on each build.
  const rng = makeRng(4417);
  const legs = mirrored((s) => leg(s, forge));
  const hip = boneGroup('kalca', hips(forge));
  const apron = boneGroup('etek', tabard(rng));
  const trunk = boneGroup('govde', torso(forge));
  const head = boneGroup('kafa', helm(forge));
  const weapon = boneGroup('teber', halberd(forge));
  // The arms are forged here, after the weapon, although they stand before the head in the list.
  // The cape likewise draws its random numbers after the tabard. Moving either call into its own
  // line higher up would change the frost or the cloth.
  return [legs, hip, apron, trunk, mirrored((s) => arm(s, forge)), head, cape(rng), weapon];
}
