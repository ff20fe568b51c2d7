/*
 * Builds the stone body in its rest pose as lists of parts, each list grouped under the bone that
 * moves it. Coordinates are those of the whole body, and the joints at the top serve both the
 * shapes and the skeleton, so that parts turn about the points where they meet. A single set of
 * makers, holding one random sequence and one paint counter, is handed from limb to limb. The
 * order of the calls therefore decides how each stone looks, and adding a stone early changes
 * those after it.
 */
import type { BufferGeometry } from 'three';
import { distanceBetween, lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled, subVec, unitVec } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, noisyRock, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, limbChain, mirrored, shapePart, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, surfaceFrame, surfaceStrip } from '../kit';
import { sideName } from '../motion';
import {
  ball,
  chainLinks,
  type FrostPaint,
  fanPart,
  frostStonePainter,
  ICE_BRIGHT,
  ICE_DEEP,
  ICE_ROOT,
  icicle,
  RUNE_GLOW,
  ringPart,
  shardSpan,
} from './kit';

/** The stone of the rime gargoyle, broken off a battlement, with light in its cracks. */

const STONE = 0x434760;
/**
 * The stone painter blends between this and `LIGHT`. Parts without paint, such as spikes and
 * finger joints, show their own colour instead.
 */
const DARK = 0x23252f;
const LIGHT = 0x676c86;
const HORN = 0x3a3352;
const IRON = 0x4a4f5c;
const DARK_IRON = 0x22252c;
const SHADOW = 0x0f1626;
const TOOTH = 0xc9d3e0;

/**
 * Multiplies x: 1 is the creature's left, at positive x, and -1 its right.
 */
type Side = 1 | -1;

/**
 * This and the joints below are pivots of the skeleton as well as ends of the limbs. The leg
 * offsets in the creature's definition repeat hip, knee and ankle as plain differences, so a
 * change here has to be made there too.
 */
export const hip = (s: Side): Point3 => [0.36 * s, 1.45, -0.1];
export const knee = (s: Side): Point3 => [0.45 * s, 0.95, 0.3];
export const ankle = (s: Side): Point3 => [0.45 * s, 0.38, -0.12];
export const shoulder = (s: Side): Point3 => [0.62 * s, 2.3, 0.2];
export const elbow = (s: Side): Point3 => [0.9 * s, 1.62, 0.22];
export const wingRoot = (s: Side): Point3 => [0.36 * s, 2.58, -0.34];
export const wingJoint = (s: Side): Point3 => [1.3 * s, 3.08, -0.74];

/**
 * Four points for three bones: the first three are joints, and the last is where the final piece
 * ends and its ice begins.
 */
export const TAIL = [
  [0, 1.35, -0.42],
  [0, 1.02, -0.98],
  [0, 0.62, -1.56],
  [0, 0.34, -2.08],
] as const satisfies readonly Point3[];

/**
 * These three ellipsoids shape the trunk and also guide what is laid upon it, the cracks and the
 * seal, so resizing one moves its markings along.
 */
const TORSO: Ellipsoid = { centre: [0, 2.12, 0.16], radii: [0.56, 0.5, 0.46] };
const BACK: Ellipsoid = { centre: [0, 2.36, -0.16], radii: [0.62, 0.38, 0.42] };
const BELLY: Ellipsoid = { centre: [0, 1.66, 0.04], radii: [0.42, 0.4, 0.36] };

interface Crack {
  /** Where it starts, and about how far each piece of it turns. */
  readonly from: readonly [azimuth: number, elevation: number];
  /**
   * An average, not a fixed step: each piece strays from it at random.
   */
  readonly step: readonly [azimuth: number, elevation: number];
  readonly count: number;
  readonly width?: number;
}

/** Makers that share one chance and one count, so that no two stones look the same. */
function quarry() {
  // A fixed seed, so the sequence starts the same way each time a body is built.
  const rng = makeRng(7213);
  // Goes up with each painter and shifts its noise: the first gets seed 2.3, the second 4.6, the
  // third 6.9.
  let count = 0;
  const stone = (options?: Pick<FrostPaint, 'frost'>): VertexPainter =>
    frostStonePainter(DARK, LIGHT, 2.3 * ++count, options);

  // Starts from a rough rock of radius 1, so `scale` is in effect its three radii. It uses up
  // random numbers as well as a paint seed, which is why inserting one alters the later rocks.
  function lump(pos: Point3, scale: Point3, detail = 1, rot?: Point3): ShapePart {
    const geo = noisyRock(1, rng, { jitter: 0.12, squash: 1, detail });
    return { geo, color: STONE, pos, scale, rot, paint: stone() };
  }

  // For finished geometry: takes a paint seed but no random numbers. Note that rotation comes
  // before scale here, the reverse of `lump`.
  function piece(geo: BufferGeometry, pos: Point3, rot?: Point3, scale?: Point3): ShapePart {
    return { geo, color: STONE, pos, rot, scale, paint: stone() };
  }

  // Tapers from `r0` at the first point to `r1` at the second.
  function limb(from: Point3, to: Point3, r0: number, r1: number, seg = 6): ShapePart {
    return cylSpan(from, to, r0, STONE, { r1, seg, paint: stone() });
  }

  // Walks across the ellipsoid in short straight strips, each starting where the one before it
  // ended. Both the direction and the length of each strip vary, so the line looks broken rather
  // than drawn.
  function crack({ centre, radii }: Ellipsoid, { from, step, count: pieces, width = 0.022 }: Crack): ShapePart[] {
    let [azimuth, elevation] = from;
    let old = surfaceFrame(centre, radii, azimuth, elevation, 0.004);
    return times(pieces, () => {
      // A step of 0.12 becomes anything from 0.06 to 0.18, but its sign holds, so the crack keeps
      // going one way round.
      azimuth += step[0] * (1 + rng.range(-0.5, 0.5));
      elevation += step[1] * (1 + rng.range(-0.6, 0.6));
      const next = surfaceFrame(centre, radii, azimuth, elevation, 0.004);
      // One width longer than the gap, so each strip runs half a width past both ends and no notch
      // opens where two of them meet at an angle.
      const length = distanceBetween(old.pos, next.pos) + width;
      const look = { h: 0.02, glow: 0.95 };
      const middle = lerpPoint(old.pos, next.pos, 0.5);
      const strip = surfaceStrip(middle, old.n, subVec(next.pos, old.pos), length, width, ICE_BRIGHT, look);
      // Without this, each strip would begin again at the crack's first point.
      old = next;
      return strip;
    });
  }

  return { stone, lump, piece, limb, crack };
}

type Quarry = ReturnType<typeof quarry>;

/**
 * Four-sided and without paint, so it takes no seed and can be added without changing the stones
 * that follow.
 */
const spike = (from: Point3, to: Point3, radius: number, color = LIGHT, to4 = color): ShapePart =>
  coneSpan(from, to, radius, color, { seg: 4, to: to4 });

function shackle(at: Point3): PartList {
  // Ends of the chain rather than single links. They lie about 0.27 apart, and with a spacing of
  // 0.78 * 0.09 = 0.07 that gives four links.
  const links = [addScaled(at, [-0.12, -0.04, 0]), addScaled(at, [-0.18, -0.3, 0.05])];
  return [ringPart(at, [0, 0.8, -0.6], 0.14, 0.035, IRON, { seg: 9 }), chainLinks(links, 0.09, 0.016, DARK_IRON)];
}

/**
 * Three groups, one for each bone of the leg. The knee's lump belongs to the thigh and the ankle's
 * ball to the foot, so that the joints stay covered when the leg bends. The shackle hangs on the
 * right shin alone.
 */
function leg(s: Side, { lump, limb }: Quarry): PartList {
  const side = sideName(s);
  const [top, middle, low] = [hip(s), knee(s), ankle(s)];
  const x = 0.47 * s;
  return [
    boneGroup(`bacak${side}`, [
      lump([0.38 * s, 1.3, 0.04], [0.28, 0.38, 0.34], 1, [0.6, 0, 0]),
      limb(top, middle, 0.2, 0.15, 7),
      lump(addScaled(middle, [0, 0.02, 0.04]), [0.15, 0.15, 0.16], 0),
    ]),
    boneGroup(`bacak${side}Alt`, [
      limb(middle, low, 0.13, 0.1),
      spike(addScaled(middle, [0, 0, 0.06]), addScaled(middle, [0.02 * s, 0.1, 0.24]), 0.06),
      icicle(addScaled(lerpPoint(middle, low, 0.4), [0, 0, -0.1]), 0.1, 0.02),
      s === -1 && shackle(lerpPoint(middle, low, 0.8)),
    ]),
    boneGroup(`ayak${side}`, [
      ball(0.11, DARK, low, 1),
      limb(low, [x, 0.09, 0.2], 0.1, 0.12),
      lump([x, 0.1, 0.22], [0.17, 0.1, 0.16], 0),
      [-1, 0, 1].map((t) => {
        // Three toes fanned about the foot's middle: the outer two stop at z 0.41 and the centre
        // one at 0.46. Their claws come down to y 0, the ground in the rest pose.
        const end: Point3 = [x + 0.14 * t, 0.06, 0.46 - 0.05 * Math.abs(t)];
        return [
          cylSpan([x + 0.1 * t, 0.08, 0.3], end, 0.055, STONE, { r1: 0.045, seg: 5 }),
          spike(end, [end[0] + 0.02 * t, 0, end[2] + 0.14], 0.045, DARK, ICE_ROOT),
        ];
      }),
      spike([x, 0.12, 0], [0.48 * s, 0.02, -0.14], 0.04, DARK),
    ]),
  ];
}

/**
 * Builds piece `e`, from 0 to 2, between two neighbouring tail points. Radii shrink so that the
 * pieces nearly meet: the first runs from 0.16 to 0.12 and the next starts at 0.115, with a ball
 * over each joint. The last piece carries a cluster of ice at its end in place of a single shard.
 */
function tail(e: number, { limb }: Quarry): PartList {
  const [from, to] = [TAIL[e], TAIL[e + 1]] as [Point3, Point3];
  const [thorn, ice] = [lerpPoint(from, to, 0.4), addScaled(lerpPoint(from, to, 0.75), [0, 0.06, 0])];
  const thin = { seg: 4 };
  return boneGroup(`kuyruk${e + 1}`, [
    limb(from, to, 0.16 - 0.045 * e, 0.12 - 0.04 * e),
    ball(0.15 - 0.04 * e, STONE, from),
    spike(thorn, addScaled(thorn, [0, 0.14 - 0.02 * e, -0.04]), 0.05 - 0.01 * e),
    e < 2
      ? shardSpan(ice, addScaled(ice, [0, 0.3 - 0.08 * e, -0.06]), 0.04, ICE_BRIGHT, thin)
      : [
          shardSpan(to, [0, 0.32, -2.5], 0.12, ICE_BRIGHT, { seg: 4, belt: 0.35, glow: 0.85 }),
          mirrored((s) => shardSpan(addScaled(to, [0, 0, -0.06]), [0.2 * s, 0.3, -2.2], 0.05, ICE_BRIGHT, thin)),
        ],
  ]);
}

/** The spikes along its back, each with ice beside it. */
const SPIKES: readonly (readonly [y: number, z: number, size: number])[] = [
  [2.62, -0.3, 0.22],
  [2.6, -0.48, 0.3],
  [2.42, -0.6, 0.26],
  [2.12, -0.56, 0.2],
  [1.82, -0.44, 0.16],
];

/**
 * Placed from the torso's own surface, so it follows the chest if that is reshaped. The bar sits
 * 0.003 farther out than the ring, which keeps the two from sharing one depth.
 */
function seal(): PartList {
  const { pos, n } = surfaceFrame(TORSO.centre, TORSO.radii, 0, 0.12);
  return [
    ringPart(addScaled(pos, n, 0.005), n, 0.11, 0.016, RUNE_GLOW, { seg: 10, glow: 0.9 }),
    surfaceStrip(addScaled(pos, n, 0.008), n, [0, 1, 0], 0.2, 0.02, RUNE_GLOW, { h: 0.016, glow: 0.9 }),
  ];
}

/** The collar and the plate that once held it to its wall. */
function irons({ stone }: Quarry): PartList {
  // Three points make two stretches, about 0.29 and 0.23 long. At a spacing of 0.078 they hold
  // four and three links. The chain is part of the torso's group, so it moves stiffly with the
  // chest and does not swing.
  const links: readonly Point3[] = [
    [0, 2.18, 0.66],
    [0.04, 1.9, 0.62],
    [-0.02, 1.68, 0.58],
  ];
  // Frost of 0.3 instead of the painter's usual 0.6 leaves the iron barer than the stone around
  // it.
  return [
    shapePart(torusArcGeo(0.3, 0.05), IRON, [0, 2.42, 0.42], [RIGHT_ANGLE + 0.75, 0, 0], {
      paint: stone({ frost: 0.3 }),
    }),
    mirrored((s) => shapePart(boxGeo(0.06, 0.06, 0.06), DARK_IRON, [-0.28 * s, 2.42, 0.42])),
    ringPart([0, 2.24, 0.64], [1, 0, 0], 0.06, 0.018, DARK_IRON),
    chainLinks(links, 0.1, 0.018, DARK_IRON),
    shapePart(boxGeo(0.24, 0.2, 0.05), IRON, [0, 2.36, -0.58], [0.6, 0, 0], { paint: stone({ frost: 0.3 }) }),
    ringPart([0, 2.4, -0.64], [0, 0.6, -0.8], 0.09, 0.022, DARK_IRON),
    mirrored((s) => ball(0.02, DARK_IRON, [-0.09 * s, 2.36, -0.61])),
  ];
}

function torso(rock: Quarry): PartList {
  const { stone, lump, piece, crack } = rock;
  // The chest is a smooth ball, while back and belly are rough rocks pushed into it. All three
  // overlap, which hides the seams between them.
  return [
    piece(ballGeo(1, 2), TORSO.centre, undefined, TORSO.radii),
    lump(BACK.centre, BACK.radii),
    lump(BELLY.centre, BELLY.radii),
    mirrored((s) => lump([0.24 * s, 2.18, 0.5], [0.24, 0.2, 0.1], 0, [0.3, 0.3 * s, 0])),
    times(3, (k) => {
      // Belly plates that narrow downward, 0.34, 0.30 and 0.26 wide. They are spaced 0.14 apart
      // but only 0.12 high, so a thin gap shows between them.
      const pos: Point3 = [0, 1.88 - 0.14 * k, 0.38 - 0.02 * k];
      return shapePart(boxGeo(0.34 - 0.04 * k, 0.12, 0.1), LIGHT, pos, [-0.25, 0, 0], { paint: stone() });
    }),
    SPIKES.map(([y, z, size], k) => {
      // Puts the ice on alternate sides down the spine, the first at negative x. It rises twice as
      // far above `y` as the stone spike does: 0.264 against 0.132 for the first.
      const q = k % 2 ? 1 : -1;
      return [
        spike([0, y - 0.05, z + 0.05], [0, y + 0.6 * size, z - 0.5 * size], 0.08),
        shardSpan([0.1 * q, y - 0.06, z + 0.02], [0.2 * q, y + 1.2 * size, z - 0.4 * size], 0.055),
      ];
    }),
    crack(TORSO, { from: [0.35, 0.5], step: [0.12, -0.18], count: 4 }),
    crack(TORSO, { from: [-0.4, 0.1], step: [-0.16, -0.12], count: 3 }),
    crack(BACK, { from: [2.6, 0.5], step: [0.2, -0.12], count: 4 }),
    crack(BELLY, { from: [0.5, 0.2], step: [-0.2, -0.2], count: 3, width: 0.018 }),
    seal(),
    irons(rock),
    mirrored((s) => [
      lump([0.56 * s, 2.42, 0.08], [0.26, 0.22, 0.26]),
      shardSpan([0.62 * s, 2.55, 0], [0.78 * s, 2.84, -0.08], 0.05),
      shardSpan([0.5 * s, 2.6, -0.04], [0.54 * s, 2.82, -0.2], 0.035, ICE_BRIGHT, { seg: 4 }),
    ]),
  ];
}

/** One curls like a ram's, the other is a stump. */
function horns({ stone }: Quarry): PartList {
  // Runs from the skull up, back and round to a tip beside the cheek; the chain is closed to a
  // point there.
  const curled: readonly Point3[] = [
    [0.14, 2.72, 0.72],
    [0.3, 2.86, 0.6],
    [0.44, 2.92, 0.4],
    [0.5, 2.82, 0.22],
    [0.46, 2.66, 0.2],
    [0.5, 2.56, 0.32],
  ];
  // Lies about 0.7 of the way from the second to the third point of the whole horn, mirrored, so
  // the broken one follows the same curve until it stops. The cap below is centred on this point
  // and has the chain's end radius, 0.06, to cover the cut.
  const stump: Point3 = [-0.4, 2.91, 0.46];
  const broken: readonly Point3[] = [[-0.14, 2.72, 0.72], [-0.3, 2.86, 0.6], stump];
  return [
    limbChain(curled, 0.075, 0.025, HORN, { seg: 5, point: true, paint: stone({ frost: 0.3 }) }),
    shardSpan([0.49, 2.6, 0.29], [0.56, 2.48, 0.42], 0.03, ICE_BRIGHT, { seg: 4 }),
    limbChain(broken, 0.075, 0.06, HORN, { seg: 5, paint: stone({ frost: 0.3 }) }),
    { geo: ballGeo(0.06, 0), color: LIGHT, pos: stump, scale: [1, 0.6, 1] },
    surfaceStrip([-0.4, 2.95, 0.46], [0, 1, 0], [1, 0, 0.3], 0.09, 0.016, ICE_BRIGHT, { glow: 0.9 }),
  ];
}

function head(rock: Quarry): PartList {
  const { stone, lump, piece } = rock;
  return [
    piece(ballGeo(1), [0, 2.56, 0.74], undefined, [0.25, 0.23, 0.28]),
    lump([0, 2.5, 0.98], [0.17, 0.12, 0.16], 0),
    mirrored((s) => {
      // The tilt about x is the same on both sides, while the turns about y and z change sign to
      // mirror the brow.
      const turn: Point3 = [0.35, 0.35 * s, 0.25 * s];
      return shapePart(boxGeo(0.2, 0.07, 0.14), LIGHT, [0.11 * s, 2.64, 0.94], turn, { paint: stone() });
    }),
    mirrored((s) => [
      ball(0.05, SHADOW, [0.11 * s, 2.57, 0.97]),
      shapePart(ballGeo(0.032), ICE_BRIGHT, [0.11 * s, 2.575, 0.99], [0, 0, 0.3 * s], {
        scale: [1.5, 0.7, 0.7],
        glow: 1,
      }),
      ball(0.022, SHADOW, [0.05 * s, 2.5, 1.13]),
    ]),
    [-0.09, -0.04, 0.04, 0.09].map((e) => {
      // The outer teeth are fangs, 0.16 long against 0.10 for the inner pair, and are set farther
      // back to follow the curve of the snout.
      const out = Math.abs(e);
      const z = 0.5 * out;
      return spike([e, 2.44, 1.03 - z], [0.9 * e, out > 0.06 ? 2.28 : 2.34, 1.04 - z], 0.025, TOOTH);
    }),
    mirrored((s) => piece(cylGeo(0, 0.08, 0.32, 4), [0.27 * s, 2.66, 0.62], [-1.2, 0, -0.9 * s], [1, 1, 0.35])),
    mirrored((s) => [
      spike([0.2 * s, 2.5, 0.78], [0.36 * s, 2.44, 0.66], 0.04),
      spike([0.2 * s, 2.44, 0.7], [0.32 * s, 2.36, 0.58], 0.03),
    ]),
    horns(rock),
    surfaceStrip([0.03, 2.7, 0.92], [0, 0.6, 0.8], [0.3, 1, 0], 0.14, 0.016, ICE_BRIGHT, { glow: 0.9 }),
    times(3, (k) => spike([0, 2.76 - 0.04 * k, 0.68 - 0.12 * k], [0, 2.86 - 0.04 * k, 0.56 - 0.14 * k], 0.035)),
  ];
}

/**
 * A group apart from the head, so the lower teeth, the glow in the throat and the icicles on the
 * chin all drop when the mouth opens.
 */
const jaw = ({ lump }: Quarry): PartList => [
  lump([0, 2.36, 0.88], [0.17, 0.08, 0.2], 0),
  shapePart(boxGeo(0.2, 0.03, 0.22), SHADOW, [0, 2.42, 0.9]),
  { geo: ballGeo(0.07, 0), color: ICE_DEEP, pos: [0, 2.42, 0.82], scale: [1.4, 0.5, 1.4], glow: 0.9 },
  [-0.1, -0.05, 0.05, 0.1].map((e) => {
    // Puts these teeth about 0.04 behind the upper ones, so the two rows pass each other when the
    // mouth is shut.
    const z = 1 - 0.6 * Math.abs(e);
    return spike([e, 2.4, z], [e, Math.abs(e) > 0.07 ? 2.5 : 2.47, z], 0.022, TOOTH);
  }),
  icicle([0.05, 2.3, 0.98], 0.12, 0.02),
  icicle([-0.07, 2.3, 0.94], 0.08, 0.016),
];

function hand(wrist: Point3, s: Side, { lump }: Quarry): PartList {
  // Offsets from the wrist with x mirrored by side, so that one set of numbers shapes both hands.
  const by = (x: number, y: number, z: number): Point3 => addScaled(wrist, [x * s, y, z]);
  return [
    lump(by(0, -0.08, 0.06), [0.15, 0.12, 0.16], 0),
    [-1, 0, 1].map((t) => {
      const root = by(0.09 * t, -0.12, 0.16);
      const end = addScaled(root, [0.04 * t * s, -0.12, 0.12]);
      const look = { seg: 4, to: ICE_ROOT, glow: 0.2 };
      return [
        cylSpan(root, end, 0.05, STONE, { r1: 0.04, seg: 5 }),
        coneSpan(end, addScaled(end, [0.02 * t, -0.2, 0.06]), 0.04, DARK, look),
      ];
    }),
    cylSpan(by(-0.1, -0.06, 0.04), by(-0.18, -0.16, 0.14), 0.045, STONE, { r1: 0.04, seg: 5 }),
    spike(by(-0.18, -0.16, 0.14), by(-0.2, -0.3, 0.2), 0.035, DARK),
  ];
}

/**
 * Two groups, upper arm and forearm. The skeleton has no wrist bone, so the hand is built into the
 * forearm's group and turns with it.
 */
function arm(s: Side, rock: Quarry): PartList {
  const { lump, limb, crack } = rock;
  const side = sideName(s);
  const [top, bend] = [shoulder(s), elbow(s)];
  const wrist: Point3 = [0.94 * s, 0.98, 0.5];
  // Kept as an ellipsoid because the lump takes its size from it and the crack needs it to find
  // its path.
  const biceps: Ellipsoid = { centre: lerpPoint(top, bend, 0.45), radii: [0.2, 0.3, 0.2] };
  // A point the share `f` of the way from elbow to wrist, then shifted. On the left, 0.5 without a
  // shift gives [0.92, 1.3, 0.36].
  const along = (f: number, x: number, y: number, z: number): Point3 =>
    addScaled(lerpPoint(bend, wrist, f), [x * s, y, z]);
  return [
    boneGroup(`kol${side}`, [
      lump(top, [0.22, 0.22, 0.22]),
      lump(biceps.centre, biceps.radii, 0, [0, 0, -0.35 * s]),
      limb(top, bend, 0.17, 0.13),
      crack(biceps, { from: [1.2 * s, 0.3], step: [0.2, -0.3], count: 3, width: 0.016 }),
    ]),
    boneGroup(`onKol${side}`, [
      ball(0.13, DARK, bend),
      limb(bend, wrist, 0.14, 0.12),
      spike(along(0, 0, 0, -0.08), along(0, 0.05, 0.04, -0.34), 0.06),
      [0.35, 0.6].map((f) => spike(along(f, 0.1, 0, -0.04), along(f, 0.22, 0.06, -0.12), 0.04)),
      shardSpan(along(0.5, 0.06, 0, -0.1), along(0.5, 0.14, 0.16, -0.26), 0.035, ICE_BRIGHT, { seg: 4 }),
      hand(wrist, s, rock),
    ]),
  ];
}

/**
 * Two groups that meet at the wing's joint: the inner part flaps from the shoulder, and the outer
 * one folds against it. Each has its own skin, and both skins run to `outer`, so that they join up
 * in the rest pose.
 */
function wing(s: Side, { stone, limb }: Quarry): PartList {
  const [root, joint] = [wingRoot(s), wingJoint(s)];
  const first: Point3 = [2.28 * s, 2.78, -1.05];
  const second: Point3 = [2.08 * s, 1.98, -1.16];
  const third: Point3 = [1.5 * s, 1.5, -0.98];
  const outer: Point3 = [0.98 * s, 1.72, -0.82];
  const inner: Point3 = [0.36 * s, 1.98, -0.48];
  const middle = lerpPoint(root, joint, 0.5);
  // A point for the hem between two finger tips: their midpoint, pulled `depth` toward the joint,
  // so the skin sags inward instead of running straight.
  const scallop = (a: Point3, b: Point3, depth = 0.22): Point3 => {
    const between = lerpPoint(a, b, 0.5);
    return addScaled(between, unitVec(subVec(joint, between)), depth);
  };
  // The rim has to be listed in order around the joint, since the fan stretches skin between
  // neighbouring points. Each call takes a paint seed of its own.
  const skin = (rim: readonly Point3[]): ShapePart =>
    fanPart(joint, rim, 0x2b2847, { to: 0x15132a, paint: stone({ frost: 0.15 }) });
  // Only its left wing is torn.
  const tear = s === 1 ? [lerpPoint(third, joint, 0.45), addScaled(third, [0.02, 0.08, 0])] : [];
  // On the right wing both are undefined, which lets `scallop` fall back to its depth of 0.22. The
  // left wing gets shallower curves, leaving room for the notch that `tear` cuts toward the joint.
  const [high, low] = s === 1 ? [0.18, 0.12] : [];
  const name = `kanat${sideName(s)}`;
  return [
    boneGroup(name, [
      ball(0.11, STONE, root),
      limb(root, middle, 0.1, 0.08, 5),
      limb(middle, joint, 0.08, 0.07, 5),
      ball(0.09, LIGHT, middle),
      ball(0.1, LIGHT, joint),
      skin([root, inner, lerpPoint(inner, outer, 0.5), outer]),
    ]),
    boneGroup(`${name}Uc`, [
      spike(joint, addScaled(joint, [0.04 * s, 0.28, 0.08]), 0.05, DARK, LIGHT),
      [first, second, third].map((tip, k) => [
        limbChain([joint, addScaled(lerpPoint(joint, tip, 0.5), [0, 0.05, 0]), tip], 0.055, 0.02, STONE, { seg: 4 }),
        icicle(tip, 0.1 + 0.03 * k, 0.02),
      ]),
      skin([
        first,
        scallop(first, second, high),
        second,
        scallop(second, third, low),
        ...tear,
        third,
        scallop(third, outer, 0.1),
        outer,
      ]),
      [0.3, 0.7].map((f) => icicle(lerpPoint(second, third, f), 0.12, 0.02)),
      s === 1 &&
        surfaceStrip(lerpPoint(second, third, 0.5), [0, 0, 1], [1, -0.5, 0], 0.2, 0.012, ICE_BRIGHT, {
          h: 0.012,
          glow: 0.8,
        }),
    ]),
  ];
}

/**
 * The group names have to match the skeleton's bones, since the pose moves the parts through them.
 * The two sides are built one after the other with fresh draws, so they share their layout but not
 * the grain or roughness of their stones.
 */
export function gargoyleBody(): PartList {
  // A new set of makers for each body starts the sequence and the counter over, so repeated builds
  // come out alike.
  const rock = quarry();
  // In this order: each draws on what the one before it left.
  return [
    mirrored((s) => leg(s, rock)),
    boneGroup('kalca', [rock.lump([0, 1.42, -0.12], [0.42, 0.3, 0.36]), rock.lump([0, 1.3, 0.1], [0.3, 0.18, 0.2], 0)]),
    times(3, (e) => tail(e, rock)),
    boneGroup('govde', torso(rock)),
    boneGroup('kafa', head(rock)),
    boneGroup('cene', jaw(rock)),
    mirrored((s) => arm(s, rock)),
    mirrored((s) => wing(s, rock)),
  ];
}
