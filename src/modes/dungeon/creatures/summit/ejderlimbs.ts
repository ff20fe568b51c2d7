/*
 * Builds the four legs and two wings as groups named after the bones that turn them. A side of 1
 * or -1 multiplies the x coordinates and picks the name, so one function serves both sides, with a
 * few parts kept to one side. The joint points repeat the bone positions in the creature's
 * definition and must change together with them, or limbs would turn about the wrong place. Skin
 * and scales come from the shared hide, so the order of calls affects their paint.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, subVec, unitVec } from '../../../../art/models/points';
import { ballGeo, type Point2 } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, limbChain } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { ball, CLAW, DARK_IRON, type DragonHide, HIDE, HORN, HORN_ROOT, IRON, SHAFT } from './ejderhide';
import { chainLinks, fanPart, frostGradientPainter, ICE_BRIGHT, icicle, ringPart, shardSpan } from './kit';

/** Legs and torn wings of the rime dragon. */

type Side = 1 | -1;

/**
 * The tip lies along the outline's own up direction. The front leg passes an up vector that points
 * down, so the scales hang.
 */
const LEG_SCALE: readonly Point2[] = [
  [-0.28, 0],
  [0.28, 0],
  [0, 0.55],
];

function frontLeg(s: Side, { skin, limb, plateOf, bellyPlate, clawedFoot }: DragonHide): PartList {
  // These three points are the pivots of the Ust, Alt and Ayak bones. The leg steps used to find
  // the body's height are measured between them as well.
  const shoulder: Point3 = [1.35 * s, 3.95, 1.75];
  const elbow: Point3 = [1.6 * s, 2.35, 1.35];
  const wrist: Point3 = [1.55 * s, 0.65, 1.95];
  const name = `on${sideName(s)}`;
  return [
    boneGroup(`${name}Ust`, [
      skin(ballGeo(1), addScaled(shoulder, [0, -0.3, -0.05]), [0.62, 0.95, 0.68]),
      limb(shoulder, elbow, 0.5, 0.38),
      [0.2, 0.55].map((f) => {
        const at = addScaled(lerpPoint(shoulder, elbow, f), [0.45 * s, 0.1, 0.1]);
        return plateOf(LEG_SCALE, at, [0, -1, -0.3], [s, 0, 0.2], 0.06);
      }),
    ]),
    boneGroup(`${name}Alt`, [
      skin(ballGeo(0.4), elbow),
      coneSpan(addScaled(elbow, [0, 0, -0.3]), addScaled(elbow, [0.1 * s, 0.1, -0.85]), 0.14, HORN, { seg: 4 }),
      limb(elbow, wrist, 0.38, 0.28),
      [0.3, 0.65].map((f) => bellyPlate(addScaled(lerpPoint(elbow, wrist, f), [0, 0, 0.3]), 0.5, -1.2)),
      icicle(addScaled(lerpPoint(elbow, wrist, 0.4), [0.3 * s, 0, -0.1]), 0.3, 0.05),
    ]),
    boneGroup(`${name}Ayak`, [ball(0.3, HIDE, wrist, 0), clawedFoot([1.57 * s, 0.3, 2.2], 1, s)]),
  ];
}

function shackle(at: Point3): PartList {
  // The chain leans outward because the shackle sits on the leg at negative x. The ring's axis [0,
  // 1, 1] runs along the shin, which drops 1.2 while going back 1.2.
  const links = [addScaled(at, [-0.3, -0.1, 0.1]), addScaled(at, [-0.45, -0.7, 0.3])];
  return [ringPart(at, [0, 1, 1], 0.36, 0.06, IRON, { seg: 10 }), chainLinks(links, 0.22, 0.04, DARK_IRON)];
}

function hindLeg(s: Side, { skin, limb, bodyScale, clawedFoot }: DragonHide): PartList {
  const hip: Point3 = [1.2 * s, 3.6, -1.6];
  const knee: Point3 = [1.45 * s, 2.2, -0.8];
  const ankle: Point3 = [1.45 * s, 1, -2];
  // Serves both as the drawn muscle and as the surface on which the two thigh scales are laid, so
  // they stay attached when it is resized.
  const thigh = { centre: [1.25 * s, 3.05, -1.3], radii: [0.62, 1, 0.88] } as const;
  const hint: Point3 = [0, -0.5, -1];
  const name = `arka${sideName(s)}`;
  return [
    boneGroup(`${name}Ust`, [
      skin(ballGeo(1), thigh.centre, thigh.radii),
      limb(hip, knee, 0.55, 0.42),
      bodyScale(thigh, 1.6 * s, 0.4, 0.7, 0.55, hint),
      bodyScale(thigh, 1.4 * s, 0, 0.7, 0.55, hint),
    ]),
    boneGroup(`${name}Alt`, [
      skin(ballGeo(0.42), knee),
      limb(knee, ankle, 0.38, 0.28),
      coneSpan(addScaled(ankle, [0, 0.05, -0.15]), addScaled(ankle, [0.05 * s, 0.25, -0.6]), 0.12, HORN, { seg: 4 }),
      s === -1 && shackle(lerpPoint(knee, ankle, 0.75)),
    ]),
    boneGroup(`${name}Ayak`, [
      ball(0.3, HIDE, ankle, 0),
      limb(ankle, [1.5 * s, 0.3, -1.45], 0.28, 0.24, 6),
      clawedFoot([1.5 * s, 0.28, -1.35], 0.95, s),
    ]),
  ];
}

/**
 * Each leg adds three bone groups, and the front one takes its paint numbers first.
 */
export const dragonLeg = (s: Side, hide: DragonHide): PartList => [frontLeg(s, hide), hindLeg(s, hide)];

/**
 * The callers pass 5 + s and 9 + s, which gives the four sheets the separate seeds 6, 4, 10 and 8.
 */
function membrane(centre: Point3, rim: readonly Point3[], seed: number): ShapePart {
  const paint = frostGradientPainter(0x4a4884, 0x141330, seed, { frost: 0.35 });
  return fanPart(centre, rim, 0x2d2c58, { to: 0x141330, paint });
}

export function dragonWing(s: Side, { scales, limb }: DragonHide): PartList {
  // Root and wrist are the pivots of the two wing bones. The elbow has none, so the arm between
  // them stays rigid.
  const root: Point3 = [s, 4.95, 1.1];
  const elbow: Point3 = [2.5 * s, 6.25, 0.6];
  const wrist: Point3 = [3.9 * s, 6.7, -0.5];
  const first: Point3 = [6.6 * s, 6.2, -1.9];
  const second: Point3 = [6 * s, 4.1, -2.85];
  const third: Point3 = [4.6 * s, 2.85, -2.8];
  const trailing: Point3 = [2.7 * s, 3.7, -2.1];
  const body: Point3 = [0.9 * s, 4.6, -1.6];
  /** Between two points of the rim, drawn in toward the wrist. */
  const notch = (a: Point3, b: Point3, depth: number): Point3 => {
    // The direction has unit length, so depth is a plain distance: 0.6 pulls the middle of the
    // edge 0.6 toward the wrist.
    const middle = lerpPoint(a, b, 0.5);
    return addScaled(middle, unitVec(subVec(wrist, middle)), depth);
  };
  // A flap for the wing at positive x: a point 0.62 of the way along the outer edge, then a
  // shallower notch dropped by 0.2.
  const tornFirst = [lerpPoint(first, second, 0.62), addScaled(notch(first, second, 0.2), [0, -0.2, 0])];
  // A rip for the other wing, cut more than halfway from the third finger to the wrist and back
  // out beside the fingertip.
  const tornThird = [lerpPoint(third, wrist, 0.55), addScaled(third, [0.15 * s, 0.4, 0.1])];
  // The points must stay in order around the edge, because the membrane is spread over them from
  // the wrist. Each wing gets its own tear, so the two are not mirror images.
  const rim =
    s === 1
      ? [first, notch(first, second, 0.6), ...tornFirst, second, notch(second, third, 0.55), third]
      : [first, notch(first, second, 0.6), second, notch(second, third, 0.3), ...tornThird, third];
  const name = `kanat${sideName(s)}`;
  return [
    boneGroup(name, [
      ball(0.32, HIDE, root, 0),
      ball(0.26, HIDE, elbow, 0),
      limb(root, elbow, 0.3, 0.24, 6),
      limb(elbow, wrist, 0.24, 0.18, 6),
      membrane(wrist, [root, body, lerpPoint(body, trailing, 0.5), trailing], 5 + s),
      shardSpan(addScaled(elbow, [0, 0.15, 0]), addScaled(elbow, [0.1 * s, 0.75, -0.3]), 0.1, ICE_BRIGHT, { seg: 4 }),
      s === 1 && cylSpan([1.8, 5, -0.8], [2.1, 5.6, -0.4], 0.02, SHAFT, { seg: 4 }),
    ]),
    boneGroup(`${name}Uc`, [
      ball(0.22, HIDE, wrist, 0),
      coneSpan(wrist, addScaled(wrist, [0.15 * s, 0.7, 0.3]), 0.12, CLAW, { seg: 4, to: HORN_ROOT }),
      [first, second, third].map((tip, k) => {
        // The raised middle point bows the finger upward by 0.18, and the icicle at its tip grows
        // from 0.3 on the first finger to 0.5 on the third.
        const bones = [wrist, addScaled(lerpPoint(wrist, tip, 0.5), [0, 0.18, 0]), tip];
        return [limbChain(bones, 0.14, 0.05, HIDE, { seg: 5, paint: scales() }), icicle(tip, 0.3 + 0.1 * k, 0.05)];
      }),
      membrane(wrist, [...rim, notch(third, trailing, 0.35), trailing], 9 + s),
      [0.3, 0.7].map((f) => icicle(lerpPoint(second, third, f), 0.35, 0.05)),
      surfaceStrip(lerpPoint(wrist, second, 0.6), [0, 0.2, 1], [s, -0.5, 0], 0.9, 0.04, ICE_BRIGHT, { glow: 0.7 }),
    ]),
  ];
}
