/*
 * Builds the dragon's mesh as nested lists of parts, grouped under the bones that move them.
 * dragonBody makes one hide and hands it to the builders of trunk, neck, head, jaw, legs, wings
 * and tail, so they share its paint count and random source, and the order of the calls affects
 * how the parts look. Points are given in model space with the animal facing along positive z. The
 * neck and tail tables place both the geometry here and the bones in the creature's definition,
 * which keeps joints and mesh together.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, subVec } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, type Point2 } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, limbChain, mirrored, shapePart, times } from '../../../../art/models/shapes/parts';
import { TAU } from '../../../../core/math';
import { boneGroup } from '../bind';
import { type CoatRing, type Ellipsoid, eulerPart, surfaceFrame, surfaceStrip } from '../kit';
import { ball, DARK_IRON, type DragonHide, dorsalSpine, dragonHide, HORN, HORN_ROOT, IRON, SHAFT } from './ejderhide';
import { dragonLeg, dragonWing } from './ejderlimbs';
import { chainLinks, ICE_BRIGHT, ICE_DEEP, icicle, outlinePart, ringPart, shardSpan } from './kit';

/** The rime dragon from its horns to the blade on its tail, with what hunters have left in it. */

const TOOTH = 0xd8e2ef;
const DARK = 0x0e1424;
const THROAT_GLOW = 0x9fd0ff;
const RED = 0x7a1f2a;

const UP: Point3 = [0, 1, 0];
/**
 * The three ellipsoids overlap along z, the chest reaching back to -0.45 and the middle forward to
 * 1.2, so the trunk has no gap. Scales, belly plates and wounds are placed from these same numbers
 * and follow any change.
 */
const CHEST: Ellipsoid = { centre: [0, 3.95, 1.3], radii: [1.45, 1.3, 1.75] };
const MIDDLE: Ellipsoid = { centre: [0, 3.55, -0.3], radii: [1.3, 1.15, 1.5] };
const HIPS: Ellipsoid = { centre: [0, 3.6, -1.7], radii: [1.15, 1.1, 1.25] };

/**
 * A point in model space and the thickness of the body there.
 */
interface Joint {
  readonly at: Point3;
  readonly radius: number;
}

/**
 * The first three entries are the pivots of boyun1 to boyun3 and the last is that of kafa. Neck
 * segment n runs from entry n to entry n + 1, so three segments need four entries.
 */
export const NECK = [
  { at: [0, 4.4, 2.3], radius: 0.85 },
  { at: [0, 5.2, 3.6], radius: 0.66 },
  { at: [0, 5.8, 4.4], radius: 0.56 },
  { at: [0, 6.1, 4.95], radius: 0.5 },
] as const satisfies readonly Joint[];

/**
 * Four bones and one end point: the last entry has no bone and marks where kuyruk4 stops and the
 * blade begins.
 */
export const TAIL = [
  { at: [0, 3.75, -2.6], radius: 0.85 },
  { at: [0, 3, -4], radius: 0.62 },
  { at: [0, 2.05, -5.3], radius: 0.42 },
  { at: [0, 1.25, -6.25], radius: 0.26 },
  { at: [0, 0.95, -6.95], radius: 0.14 },
] as const satisfies readonly Joint[];

/**
 * from and to are angles around the body in radians, and count scales share the arc between them
 * evenly.
 */
const row = (elevation: number, count: number, from: number, to: number, length: number, width: number): CoatRing => {
  return { elevation, count, from, to, length, width };
};

/**
 * These rows are centred on angle 0 and leave a gap around half a turn. The middle and hip rows do
 * the reverse, running from about 1 to TAU - 1 with their gap at 0.
 */
const CHEST_ROWS = [
  row(0.75, 8, -2.6, 2.6, 0.75, 0.6),
  row(0.4, 10, -2.6, 2.6, 0.8, 0.6),
  row(0.05, 10, -2.4, 2.4, 0.8, 0.6),
];
const MIDDLE_ROWS = [row(0.7, 6, 1, TAU - 1, 0.75, 0.6), row(0.3, 8, 0.8, TAU - 0.8, 0.8, 0.6)];
const HIP_ROWS = [row(0.7, 7, 1.2, TAU - 1.2, 0.7, 0.55), row(0.3, 8, 1.1, TAU - 1.1, 0.75, 0.55)];

/** Where each stands on the back, and how high it grows. */
const SPINES: readonly (readonly [y: number, z: number, height: number])[] = [
  [5.1, 1.8, 1],
  [5.15, 1, 1.2],
  [5, 0.2, 1.05],
  [4.75, -0.6, 0.9],
  [4.68, -1.4, 0.95],
  [4.6, -2.2, 0.8],
];

function belly({ bellyPlate }: DragonHide): PartList {
  return times(11, (k) => {
    const z = 2.6 - 0.5 * k;
    // The plates run from z 2.6 down to -2.4, and each takes the ellipsoid that covers its
    // stretch: five on the chest, three on the middle and three on the hips.
    const { centre, radii } = z > 0.5 ? CHEST : z > -1 ? MIDDLE : HIPS;
    const q = (z - centre[2]) / radii[2];
    // Height of the ellipsoid's underside at this z. The first plate has q of about 0.74, so it
    // sits at 3.95 - 1.3 * 0.67 + 0.05, or about 3.13. The floor of 0.05 keeps the root real if a
    // plate is ever moved past the end of the ellipsoid.
    const y = centre[1] - radii[1] * Math.sqrt(Math.max(0.05, 1 - q * q)) + 0.05;
    return bellyPlate([0, y, z], 1.5 - 0.12 * Math.abs(z - 0.3), -0.1 + 0.4 * q);
  });
}

const SHIELD: readonly Point2[] = [
  [-0.32, 0.3],
  [0.32, 0.3],
  [0.3, -0.1],
  [0, -0.55],
  [-0.3, -0.1],
];
const STRIPE: readonly Point2[] = [
  [-0.06, 0.28],
  [0.06, 0.28],
  [0.06, -0.4],
  [-0.06, -0.4],
];
const PENNANT: readonly Point2[] = [
  [0, 0],
  [0.6, -0.05],
  [0.45, -0.2],
  [0.62, -0.38],
  [0, -0.3],
];

/** Shield, spear and arrows of those who came before. */
function trophies({ rime }: DragonHide): PartList {
  // Shared by the shield and its stripe so that they lie in one plane. The stripe is set 0.035
  // further out along x and cut a little thicker, which keeps it from sinking into the shield.
  const up: Point3 = [0.1, 1, -0.3];
  const facing: Point3 = [1, 0.2, 0.1];
  return [
    outlinePart(SHIELD, [0.22, 5.55, 0.95], up, facing, RED, { d: 0.06, paint: rime({ frost: 0.5 }) }),
    outlinePart(STRIPE, [0.255, 5.55, 0.95], up, facing, 0xa08a52, { d: 0.065 }),
    cylSpan([1.3, 3.9, 0.2], [2.6, 4.9, -0.6], 0.06, SHAFT, { seg: 5 }),
    shapePart(cylGeo(0.09, 0.09, 0.15, 6), DARK_IRON, [2.62, 4.92, -0.62], [0.5, 0, -0.9]),
    outlinePart(PENNANT, [2.2, 4.65, -0.35], UP, [0.3, 0, 1], RED, { d: 0.02, wind: [0.2, 0.8] }),
    cylSpan([-1.2, 4.6, 1.6], [-1.6, 5.3, 1.3], 0.025, SHAFT, { seg: 4 }),
    cylSpan([-1.35, 4.3, 1.9], [-1.8, 4.9, 1.75], 0.025, SHAFT, { seg: 4 }),
  ];
}

function wound(elevation: number, length: number, width: number): ShapePart {
  // The negative angle puts the wound on the negative x side, and the 0.01 lifts it just clear of
  // the skin.
  const { pos, n } = surfaceFrame(MIDDLE.centre, MIDDLE.radii, -1.6, elevation, 0.01);
  return surfaceStrip(pos, n, [0, 0.4, 1], length, width, ICE_BRIGHT, { h: 0.03, glow: 0.8 });
}

function body(hide: DragonHide): PartList {
  const { skin, scaleRows } = hide;
  // Scales point along this as far as the surface allows, back toward the tail and slightly down.
  const hint: Point3 = [0, -0.4, -1];
  return [
    [CHEST, MIDDLE, HIPS].map(({ centre, radii }) => skin(ballGeo(1, 2), centre, radii)),
    scaleRows(CHEST, CHEST_ROWS, hint),
    scaleRows(MIDDLE, MIDDLE_ROWS, hint),
    scaleRows(HIPS, HIP_ROWS, hint),
    SPINES.map(([y, z, height]) => dorsalSpine([0, y, z], height)),
    trophies(hide),
    mirrored((s) => skin(ballGeo(1), [0.95 * s, 4.85, 1], [0.5, 0.45, 0.6])),
    wound(0, 1.2, 0.06),
    wound(0.2, 0.9, 0.05),
    icicle([0.8, 2.6, 1.6], 0.3, 0.06),
    icicle([-0.7, 2.55, 0.6], 0.45, 0.06),
    icicle([0.6, 2.45, -0.6], 0.3, 0.06),
    icicle([-0.5, 2.55, -1.6], 0.45, 0.06),
  ];
}

/** Torn off a castle long ago. */
function collar({ rime }: DragonHide): PartList {
  // The ring sits halfway between two joints but takes the radius of the thicker one: 0.66 + 0.06
  // is 0.72, around a neck that is about 0.61 there. It belongs to the group of boyun2 and turns
  // with it.
  const [{ at: from, radius }, { at: to }] = [NECK[1], NECK[2]];
  const at = lerpPoint(from, to, 0.5);
  const by = (x: number, y: number, z: number): Point3 => addScaled(at, [x, y, z]);
  const look = { seg: 12, paint: rime({ frost: 0.4 }) };
  const links = [by(0.2, -radius - 0.1, 0.05), by(0.35, -radius - 0.9, 0.2), by(0.3, -radius - 1.5, 0.05)];
  return [
    ringPart(at, subVec(to, from), radius + 0.06, 0.09, IRON, look),
    mirrored((s) => shapePart(boxGeo(0.14, 0.2, 0.14), DARK_IRON, by(s * (radius + 0.08), 0, 0))),
    chainLinks(links, 0.26, 0.045, DARK_IRON),
    coneSpan(by(0.3, -radius - 1.55, 0.05), by(0.36, -radius - 1.75, 0.1), 0.05, IRON, { seg: 4 }),
  ];
}

const NECK_SCALE: readonly Point2[] = [
  [-0.2, 0],
  [0.2, 0],
  [0, 0.5],
];

function neck(n: number, hide: DragonHide): PartList {
  const { skin, limb, bellyPlate, plateOf } = hide;
  // n must be 0, 1 or 2, since the next joint is read too. The cast hides a missing entry from the
  // type checker.
  const [{ at: p, radius: r0 }, { at: q, radius: r1 }] = [NECK[n], NECK[n + 1]] as [Joint, Joint];
  // How steeply the segment climbs: 0.8 up over 1.3 forward is about 0.55 radians for the first.
  // It is passed on negated, because a positive turn about x tips the front end down.
  const slope = Math.atan2(q[1] - p[1], q[2] - p[2]);
  return boneGroup(`boyun${n + 1}`, [
    skin(ballGeo(1.03 * r0), p),
    limb(p, q, r0, r1, 8),
    [0.25, 0.6, 0.9].map((f) => {
      const at = lerpPoint(p, q, f);
      // Thickness at this point along the taper, so plates and glowing seams hug the throat as it
      // narrows.
      const r = r0 + (r1 - r0) * f;
      const seam = addScaled(at, [0, -0.98 * r, 0.28 * r]);
      return [
        bellyPlate(addScaled(at, [0, -0.92 * r, 0.25 * r]), 1.25 * r, -slope),
        eulerPart(boxGeo(0.9 * r, 0.05, 0.3), THROAT_GLOW, seam, -slope, 0, 0, { glow: 0.55 }),
      ];
    }),
    [0.3, 0.75].map((f, k) =>
      dorsalSpine(addScaled(lerpPoint(p, q, f), UP, 0.85 * r0), 0.55 - 0.1 * n - 0.05 * k, {
        lean: -0.6,
        radius: 0.11,
      }),
    ),
    mirrored((s) =>
      [0.3, 0.7].map((f) =>
        plateOf(NECK_SCALE, addScaled(lerpPoint(p, q, f), [0.9 * r0 * s, 0.1, 0]), [0, -0.2, -1], [s, 0.3, 0], 0.05),
      ),
    ),
    n === 1 && collar(hide),
  ]);
}

function face(s: 1 | -1, { rime, skin }: DragonHide): PartList {
  const horn: readonly Point3[] = [
    [0.32 * s, 6.6, 5.15],
    [0.55 * s, 6.95, 4.6],
    [0.72 * s, 7.05, 3.95],
    [0.78 * s, 6.85, 3.4],
  ];
  return [
    ball(0.05, DARK, [0.12 * s, 6.12, 6.5], 0),
    skin(boxGeo(0.36, 0.1, 0.55), [0.32 * s, 6.52, 5.55], undefined, [0.25, 0.25 * s, 0.35 * s]),
    shapePart(ballGeo(0.09), ICE_BRIGHT, [0.4 * s, 6.36, 5.62], [0, 0.4 * s, 0], { scale: [0.8, 0.55, 1.4], glow: 1 }),
    times(4, (k) => {
      // Upper teeth step inward and forward with the narrowing snout, from x 0.34 at the back to
      // 0.22 at the front.
      const x = s * (0.34 - 0.04 * k);
      const [y, z] = [0.02 * k, 0.22 * k];
      return coneSpan([x, 5.92 - y, 5.7 + z], [x, 5.74 - y, 5.72 + z], 0.045, TOOTH, { seg: 4 });
    }),
    limbChain(horn, 0.17, 0.04, HORN, { point: true, seg: 5, to: HORN_ROOT, paint: rime({ frost: 0.35 }) }),
    coneSpan([0.5 * s, 6.4, 5], [0.9 * s, 6.5, 4.5], 0.08, HORN, { seg: 4 }),
    coneSpan([0.5 * s, 6.2, 5.1], [0.85 * s, 6.05, 4.65], 0.07, HORN, { seg: 4 }),
    shardSpan([0.52 * s, 6.1, 5.05], [s, 5.95, 4.55], 0.07, ICE_BRIGHT, { seg: 4 }),
  ];
}

function head(hide: DragonHide): PartList {
  const { skin, limb } = hide;
  return [
    skin(ballGeo(1), [0, 6.25, 5.3], [0.55, 0.48, 0.68]),
    limb([0, 6.18, 5.6], [0, 5.98, 6.5], 0.42, 0.26, 6),
    skin(ballGeo(1, 0), [0, 6.05, 6.45], [0.28, 0.18, 0.22]),
    mirrored((s) => face(s, hide)),
    times(3, (k) => {
      // The crest shrinks toward the back of the skull, its radius going from 0.08 to 0.05 over
      // three crystals.
      const top: Point3 = [0, 6.98 - 0.08 * k, 4.95 - 0.32 * k];
      return shardSpan([0, 6.68 - 0.05 * k, 5.3 - 0.28 * k], top, 0.08 - 0.015 * k, ICE_BRIGHT, { seg: 4 });
    }),
    { geo: ballGeo(1, 0), color: ICE_DEEP, pos: [0, 5.95, 5.9], scale: [0.26, 0.08, 0.5], glow: 0.9 },
    surfaceStrip([0.42, 6.55, 5.7], [0.5, 1, 0.2], [0.2, 0, 1], 0.4, 0.04, ICE_BRIGHT, { h: 0.03, glow: 0.85 }),
  ];
}

/**
 * The jaw limb starts close to the pivot of cene at height 5.86 and depth 5.3, so turning that
 * bone swings the front of the jaw down and leaves its back end almost in place.
 */
const jaw = ({ limb }: DragonHide): PartList => [
  limb([0, 5.82, 5.3], [0, 5.72, 6.35], 0.32, 0.2, 6),
  { geo: ballGeo(1, 0), color: DARK, pos: [0, 5.92, 5.85], scale: [0.22, 0.05, 0.45] },
  { geo: ballGeo(1, 0), color: ICE_DEEP, pos: [0, 5.88, 5.7], scale: [0.2, 0.08, 0.4], glow: 0.95 },
  mirrored((s) =>
    times(3, (k) => {
      // Set closer to the middle than the upper teeth, 0.24 against 0.34 at the back, so the two
      // rows pass each other when the mouth shuts.
      const x = s * (0.24 - 0.04 * k);
      return coneSpan([x, 5.86, 5.7 + 0.24 * k], [x, 6, 5.72 + 0.24 * k], 0.04, TOOTH, { seg: 4 });
    }),
  ),
  [-0.12, 0, 0.12].map((x, k) => {
    // The middle crystal hangs 0.15 lower than its neighbours, and the tips spread 1.4 times as
    // wide as the roots.
    const tip: Point3 = [1.4 * x, 5.1 - 0.15 * (k % 2), 5.5 + 0.08 * k];
    return shardSpan([x, 5.55, 5.6 + 0.08 * k], tip, 0.06, ICE_BRIGHT, { seg: 4, belt: 0.15 });
  }),
  eulerPart(boxGeo(0.36, 0.08, 0.6), THROAT_GLOW, [0, 5.53, 5.6], -0.1, 0, 0, { glow: 0.5 }),
];

function tailBlade(): PartList {
  // Starting from the table's end point keeps the blade attached if the tail is reshaped. It is
  // built only for the last segment, so it swings with kuyruk4.
  const end = TAIL[4].at;
  return [
    shardSpan(end, [0, 0.85, -8.1], 0.32, ICE_BRIGHT, { seg: 4, belt: 0.25, glow: 0.85, scale: [1, 1, 0.4] }),
    mirrored((s) => shardSpan(addScaled(end, [0, 0.05, 0.2]), [0.6 * s, 1.25, -7.3], 0.12, ICE_BRIGHT, { seg: 4 })),
  ];
}

function tail(n: number, { skin, limb, bellyPlate }: DragonHide): PartList {
  const [{ at: p, radius: r0 }, { at: q, radius: r1 }] = [TAIL[n], TAIL[n + 1]] as [Joint, Joint];
  // Spines thin out along the tail from radius 0.14 to 0.08, while their height below drops from
  // 0.8 to 0.29.
  const spine = { lean: -0.5, radius: 0.14 - 0.02 * n };
  return boneGroup(`kuyruk${n + 1}`, [
    skin(ballGeo(1.03 * r0), p),
    limb(p, q, r0, r1),
    [0.35, 0.8].map((f) => dorsalSpine(addScaled(lerpPoint(p, q, f), UP, 0.85 * r0), 0.8 - 0.17 * n, spine)),
    [0.3, 0.75].map((f) => bellyPlate(addScaled(lerpPoint(p, q, f), UP, -0.9 * r0), 1.4 * r0, 0.6)),
    n === 3 && tailBlade(),
  ]);
}

export function dragonBody(): PartList {
  const hide = dragonHide();
  // Made before the trunk's other parts, though listed after them. Moving this call would shift
  // the paint numbers of what follows.
  const plates = belly(hide);
  const trunk = boneGroup('govde', [body(hide), plates]);
  const necks = times(3, (n) => neck(n, hide));
  const skull = boneGroup('kafa', head(hide));
  const chin = boneGroup('cene', jaw(hide));
  const legs = mirrored((s) => dragonLeg(s, hide));
  const tails = times(4, (n) => tail(n, hide));
  return [trunk, necks, skull, chin, legs, mirrored((s) => dragonWing(s, hide)), tails];
}
