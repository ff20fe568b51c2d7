/*
 * Supplies the giant's limbs, its club, and the palette, pelt settings and joint points that the
 * rest of the creature shares. Limbs are split at knee and elbow into separate bone groups, with
 * each lower mesh starting at the joint it turns about. Everything is placed in model space, and
 * the club stands upright where the right hand closes round it. Left and right differ by the sign
 * s, except for the hands, which are modelled separately.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { ballGeo, noisyRock, starCone, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import type { Rng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, shadePainter } from '../kit';
import { sideName } from '../motion';
import { grainPainter } from '../tubes';
import { coatPainter, furRings, furRows, hangingIce, type Pelt, surfaceCrystal } from './fur';

/** The snow giant's legs and arms, and the pine that it tore out to strike with. */

export const FUR = 0xecf3fb;
export const FUR_DARK = 0xbfd0e6;
export const FUR_BASE = 0x8aa3c6;
export const TIP_BASE = 0x6a84ae;
export const SKIN = 0x7d92ba;
export const DARK_SKIN = 0x4d5f8a;
export const BONE = 0xf2ead6;
export const ROPE = 0xb8925a;
const NAIL_BASE = 0x8a8272;
const BARK = 0x80593a;
const BARK_DARK = 0x4a3424;
const BRANCH_SNOW = 0xf2f8ff;
const BRANCH = 0x4c7d6c;
const BRANCH_TIP = 0xc2dcdf;

/**
 * With s = 1 these lie on the +x side, which the bone names call Sol. The skeleton and the meshes
 * both read these points, so moving one shifts the pivot and the geometry together.
 */
export const hip = (s: 1 | -1): Point3 => [0.43 * s, 1.3, 0];
export const knee = (s: 1 | -1): Point3 => [0.46 * s, 0.66, 0.04];
export const shoulder = (s: 1 | -1): Point3 => [0.98 * s, 2.56, 0.02];
export const elbow = (s: 1 | -1): Point3 => [1.3 * s, 1.72, 0.12];
const wrist = (s: 1 | -1): Point3 => [1.28 * s, 1.08, 0.4];

/**
 * Trunk, branches, roots and finger rings follow this axis. The thumb, the two stubs and the two
 * icicles at the roots have written-out coordinates and need moving by hand along with it.
 */
const CLUB_X = -1.32;
const CLUB_Z = 0.56;
/** On the club's axis, at this height. */
export const onClub = (y: number): Point3 => [CLUB_X, y, CLUB_Z];

const furPaint = (seed: number): VertexPainter => coatPainter(FUR_BASE, seed, 0.8, 2.2);

export const peltOf = (rng: Rng): Pelt => ({
  rng,
  ridge: 0.24,
  longest: 1.15,
  rings: {
    first: 0.15,
    root: 0.88,
    along: 0.96,
    out: 0.16,
    width: 1.3,
    // Odd rings are darker, and the last ring gets the deeper base colour: of rings 0, 1 and 2,
    // only ring 1 is FUR_DARK and only ring 2 has TIP_BASE.
    colors: (ring, last) => [ring % 2 ? FUR_DARK : FUR, last ? TIP_BASE : FUR_BASE],
  },
});

/** Each is painted its own way. */
export function furBody({ centre, radii }: Ellipsoid, seed: number, detail = 2): ShapePart {
  return { geo: ballGeo(1, detail), color: FUR, pos: centre, scale: radii, paint: furPaint(1.9 * seed) };
}

const toe = (s: 1 | -1, t: number): PartList => {
  // The outer toes sit 0.05 behind the middle one, which rounds the front of the foot.
  const z = 0.05 * Math.abs(t);
  return [
    { geo: ballGeo(0.1, 0), color: DARK_SKIN, pos: [0.5 * s + 0.17 * t, 0.09, 0.56 - z], scale: [1, 0.8, 1.2] },
    coneSpan([0.5 * s + 0.17 * t, 0.1, 0.63 - z], [0.5 * s + 0.2 * t, 0.03, 0.8 - z], 0.04, BONE, {
      to: NAIL_BASE,
      seg: 4,
    }),
  ];
};

/**
 * The foot belongs to the shin's group, as there is no ankle bone. The lower fur runs down to
 * 0.12, past the end of the shin at 0.2, and covers where the two meet.
 */
export function leg(pelt: Pelt, s: 1 | -1): PartList {
  const side = sideName(s);
  return [
    boneGroup(`bacak${side}`, [
      { geo: ballGeo(1, 1), color: FUR, pos: [0.44 * s, 0.98, 0], scale: [0.36, 0.5, 0.4], paint: furPaint(20 + s) },
      furRings(pelt, hip(s), knee(s), 0.38, 0.33, { rings: 3, count: 7, length: 0.36, width: 0.3 }),
    ]),
    boneGroup(`bacak${side}Alt`, [
      cylSpan(knee(s), [0.48 * s, 0.2, 0], 0.27, FUR, { r1: 0.22, seg: 7, paint: furPaint(24 + s) }),
      furRings(pelt, knee(s), [0.48 * s, 0.12, 0], 0.29, 0.27, {
        rings: 3,
        count: 7,
        length: 0.3,
        width: 0.27,
        span: 0.8,
      }),
      {
        geo: ballGeo(1, 1),
        color: SKIN,
        pos: [0.5 * s, 0.13, 0.16],
        scale: [0.29, 0.15, 0.44],
        paint: shadePainter(0.12, 3),
      },
      [-1, 0, 1].map((t) => toe(s, t)),
    ]),
  ];
}

/**
 * Written for the left hand only, with positive x throughout. Fingers fan out as they go down, and
 * each claw begins 0.02 above its finger's end, so no gap shows.
 */
const openHand = (): PartList => [
  [-1.5, -0.5, 0.5, 1.5].map((k) => [
    cylSpan([1.28 + 0.11 * k, 0.84, 0.56], [1.28 + 0.13 * k, 0.64, 0.66], 0.062, SKIN, { r1: 0.05, seg: 5 }),
    coneSpan([1.28 + 0.13 * k, 0.66, 0.66], [1.28 + 0.14 * k, 0.5, 0.64], 0.045, BONE, { to: NAIL_BASE, seg: 4 }),
  ]),
  cylSpan([1.08, 0.9, 0.5], [0.98, 0.76, 0.62], 0.06, SKIN, { r1: 0.05, seg: 5 }),
  {
    geo: torusArcGeo(0.3, 0.04, Math.PI * 2, 9),
    color: ROPE,
    pos: [1.285, 1.16, 0.365],
    rot: [RIGHT_ANGLE + 0.4, 0, 0],
  },
  {
    geo: torusArcGeo(0.3, 0.04, Math.PI * 2, 9),
    color: 0x7a5234,
    pos: [1.287, 1.24, 0.33],
    rot: [RIGHT_ANGLE + 0.4, 0, 0],
  },
  cylSpan([1.5, 1.14, 0.5], [1.56, 0.9, 0.56], 0.02, ROPE, { seg: 4, wind: [0, 0.4] }),
];

/**
 * Three rings of 270 degrees close round the trunk. Their inner radius, 0.155 - 0.062 = 0.093, is
 * less than the trunk's at that height, about 0.11, so the fingers press into the bark. They stay
 * with the forearm while the club turns on its own bone.
 */
const grip = (): PartList => [
  [1.07, 0.95, 0.83].map((y) => ({
    geo: torusArcGeo(0.155, 0.062, 1.5 * Math.PI, 7),
    color: SKIN,
    pos: onClub(y),
    rot: [RIGHT_ANGLE, 0, Math.PI / 4] as Point3,
    paint: shadePainter(0.1, 9 * y),
  })),
  cylSpan([-1.12, 0.98, 0.4], [-1.18, 1.12, 0.62], 0.06, DARK_SKIN, { seg: 5 }),
];

/**
 * The ball at the elbow covers the joint when the forearm bends. Both ends of each fur row's span
 * are multiplied by s, so the right shoulder mirrors the left.
 */
export function arm(pelt: Pelt, s: 1 | -1): PartList {
  const side = sideName(s);
  const ball: Ellipsoid = { centre: shoulder(s), radii: [0.5, 0.48, 0.5] };
  return [
    boneGroup(`kol${side}`, [
      furBody(ball, s === 1 ? 6 : 7, 1),
      cylSpan([1.1 * s, 2.4, 0.04], elbow(s), 0.32, FUR, { r1: 0.26, seg: 7, paint: furPaint(30 + s) }),
      furRows(
        pelt,
        ball,
        [0.25 * s, -1, 0],
        [
          [0.75, 5, 0.2 * s, 2.9 * s, 0.44, 0.36, FUR, FUR_DARK],
          [0.3, 7, -0.3 * s, 3.3 * s, 0.5, 0.38, FUR, FUR_BASE],
          [-0.1, 7, -0.2 * s, 3.2 * s, 0.5, 0.36, FUR_DARK, TIP_BASE],
        ],
      ),
      furRings(pelt, [1.14 * s, 2.25, 0.05], elbow(s), 0.33, 0.29, { rings: 2, count: 7, length: 0.44, width: 0.34 }),
      surfaceCrystal(ball, 1.2 * s, 1, s === 1 ? 0.36 : 0.26, 0.065, [0.06 * s, 0.04, -0.06]),
      surfaceCrystal(ball, 2.4 * s, 0.8, 0.22, 0.05, [0.05 * s, 0.02, -0.1]),
    ]),
    boneGroup(`onKol${side}`, [
      { geo: ballGeo(0.28, 1), color: FUR, pos: elbow(s), paint: furPaint(34 + s) },
      cylSpan(elbow(s), wrist(s), 0.27, FUR, { r1: 0.31, seg: 7, paint: furPaint(36 + s) }),
      furRings(pelt, elbow(s), wrist(s), 0.29, 0.34, { rings: 3, count: 7, length: 0.36, width: 0.32, grow: 0.5 }),
      {
        geo: ballGeo(1, 1),
        color: SKIN,
        pos: [1.28 * s, 0.93, 0.44],
        scale: [0.25, 0.22, 0.25],
        paint: shadePainter(0.12, 11),
      },
      s === 1 ? openHand() : grip(),
    ]),
  ];
}

const roots = (): PartList =>
  times(6, (i) => {
    // Six steps of 1.05 come to 6.3, almost a full circle. Each root bends at radius 0.2, then
    // turns a further 0.3 and ends at 0.34 or 0.44, which gives it a hook.
    const a = 1.05 * i + 0.3;
    const out = 0.34 + 0.1 * (i % 2);
    const bend: Point3 = [CLUB_X + 0.2 * Math.cos(a), 0.34, CLUB_Z + 0.2 * Math.sin(a)];
    const end: Point3 = [CLUB_X + out * Math.cos(a + 0.3), 0.16 + 0.05 * (i % 3), CLUB_Z + out * Math.sin(a + 0.3)];
    return [
      cylSpan(onClub(0.46), bend, 0.05, BARK_DARK, { r1: 0.035, seg: 4 }),
      coneSpan(bend, end, 0.035, BARK, { to: BARK_DARK, seg: 4 }),
    ];
  });

const BRANCHES = [
  { y: 1.95, radius: 0.74, height: 0.85 },
  { y: 2.5, radius: 0.58, height: 0.8 },
  { y: 3.02, radius: 0.42, height: 0.72 },
  { y: 3.44, radius: 0.26, height: 0.56 },
] as const;

/**
 * Each ring hangs slightly below one of the three lower branch tiers and inside its radius, such
 * as 0.62 under 0.74. Change the tiers and these together.
 */
const ICICLES = [
  { y: 1.82, out: 0.62, count: 6, from: 0.4 },
  { y: 2.4, out: 0.48, count: 5, from: 1.1 },
  { y: 2.94, out: 0.34, count: 4, from: 0.2 },
] as const;

/**
 * The rock draws from rng first and the branch tiers after it, from the bottom up, so reordering
 * them reshapes the tree.
 */
export function club(rng: Rng): PartList {
  return [
    cylSpan(onClub(0.42), onClub(2.2), 0.12, BARK, {
      r1: 0.09,
      seg: 7,
      paint: grainPainter(BARK_DARK, BARK, { seed: 4 }),
    }),
    cylSpan(onClub(2.2), onClub(3.4), 0.09, BARK, { r1: 0.04, paint: grainPainter(BARK_DARK, BARK, { seed: 6 }) }),
    {
      geo: noisyRock(0.2, rng, { jitter: 0.3, squash: 0.8, detail: 0 }),
      color: 0x4a3a30,
      pos: onClub(0.42),
      paint: shadePainter(0.2, 2),
    },
    roots(),
    hangingIce([-1.18, 0.36, 0.62], [-1.12, 0.14, 0.72], 0.04),
    hangingIce([-1.4, 0.36, 0.44], [-1.48, 0.18, 0.4], 0.035),
    coneSpan(onClub(1.42), [-1.62, 1.6, 0.6], 0.04, BARK, { to: BARK_DARK, seg: 4 }),
    coneSpan(onClub(1.62), [-1.08, 1.8, 0.26], 0.035, BARK, { to: BARK_DARK, seg: 4 }),
    BRANCHES.map(({ y, radius, height }, i) => ({
      geo: starCone(radius, height, 8, rng, 0.26),
      color: BRANCH_SNOW,
      to: BRANCH_TIP,
      pos: onClub(y),
      rot: [0, 0.7 * (i + 1), 0] as Point3,
      paint: coatPainter(BRANCH, 3.1 * (i + 1)),
    })),
    ICICLES.map(({ y, out, count, from }) =>
      times(count, (a) => {
        const angle = from + (Math.PI * 2 * a) / count;
        const [x, z] = [CLUB_X + out * Math.cos(angle), CLUB_Z + out * Math.sin(angle)];
        // The remainder cycles the lengths through 0.2, 0.28 and 0.36, and the unchanged x and z
        // keep each icicle plumb.
        return hangingIce([x, y, z], [x, y - 0.2 - 0.08 * ((7 * a) % 3), z], 0.035);
      }),
    ),
  ];
}
