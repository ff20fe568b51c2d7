/*
 * Builds the parts of both arms, a broken tower on the left shoulder, a bell that hangs behind it
 * and a mace for the right hand. One arm builder serves both sides and branches on the sign of x
 * for what differs. Parts are placed in the coordinates of the whole model at rest and grouped
 * under the bone that moves them. Skin, plates and rocks come from a pelt passed in by the caller,
 * whose counter and random numbers advance with use, so the order of the calls shapes the result.
 */
import { Quaternion, Vector3 } from 'three';
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled, subVec, unitVec } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, domeGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, placeGroup, shapePart, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { DARK_IRON, type GiantPelt, IRON, SHADOW, SKIN, WOOD } from './ayazdevifur';
import {
  ball,
  chainLinks,
  frostArmourPainter,
  frostClothPainter,
  frostStonePainter,
  ICE_BRIGHT,
  ICE_DEEP,
  ICE_ROOT,
  icicle,
  RUNE_GLOW,
  ringPart,
  shardSpan,
} from './kit';

/** The frost giant's arms, the castle tower on its shoulder, its bell and its glacier mace. */

type Side = 1 | -1;

const UP: Point3 = [0, 1, 0];
const STONE = 0x7a7471;
const STONE_SHADE = 0x45403f;
const BRONZE = 0x4d6b5b;
const BRONZE_SHADE = 0x263a31;

/**
 * The tower's middle and its lean about z. The parts that are not in the upright group repeat both
 * by hand, so a change here has to be carried over to the rings, the loose stone and the icicles.
 */
const TOWER: Point3 = [1.62, 6.75, -0.05];
const LEAN = -0.28;

/** Upright parts about the tower's middle; the whole leans with the shoulder. */
function brokenTower({ rock }: GiantPelt): PartList {
  // A new seed for the drum and for each battlement varies the pattern of the stone.
  const masonry = (seed: number) => frostStonePainter(STONE_SHADE, STONE, seed, { freq: 2.2 });
  const upright: PartList = [
    { geo: cylGeo(0.78, 0.82, 1.3, 10), color: STONE, paint: masonry(3) },
    times(7, (i) => {
      const c = (Math.PI * 2 * i) / 7;
      // The drum's top is at 0.65 and a battlement reaches down to 0.8 - 0.17 = 0.63, so it sinks
      // in slightly and shows no gap.
      const pos: Point3 = [0.68 * Math.sin(c), 0.8, 0.68 * Math.cos(c)];
      // Two neighbours out of seven are left out, which makes one wide breach in the wall. The
      // callback then gives false, which a part list accepts as no part.
      const standing = i !== 4 && i !== 5;
      return standing && shapePart(boxGeo(0.32, 0.34, 0.24), STONE, pos, [0, c, 0], { paint: masonry(5 + i) });
    }),
    shapePart(boxGeo(0.13, 0.42, 0.08), SHADOW, [0, 0.1, 0.79]),
    shapePart(boxGeo(0.13, 0.42, 0.08), SHADOW, [0.79 * Math.sin(1.4), -0.1, 0.79 * Math.cos(1.4)], [0, 1.4, 0]),
    shapePart(boxGeo(0.08, 0.12, 0.04), ICE_BRIGHT, [0, 0.1, 0.83], [0, 0, 0], { glow: 0.8 }),
    shapePart(boxGeo(0.5, 0.06, 0.3), WOOD, [0.85 * Math.sin(0.7), -0.35, 0.85 * Math.cos(0.7)], [0, 0.7, 0]),
  ];
  // Shared options for the fallen stone, with a seed of 9 that none of the standing battlements
  // has, as theirs are 5 to 8 and 11.
  const loose = { paint: frostStonePainter(STONE_SHADE, STONE, 9) };
  return [
    placeGroup(upright, [0, 0, LEAN], TOWER),
    shapePart(rock(0.32, { jitter: 0.3, detail: 0 }), STONE_SHADE, [1.95, 7.32, -0.5], [0.3, 0.5, 0.2], loose),
    // A ring about z is laid flat first, and then leans with the tower.
    shapePart(torusArcGeo(0.82, 0.06), IRON, [1.66, 6.4, -0.05], [0, 0, 0], { quat: LEANING_RING }),
    shapePart(torusArcGeo(0.8, 0.06), IRON, [1.58, 7.05, -0.05], [0, 0, 0], { quat: LEANING_RING }),
    icicle([2.35, 6.2, 0.3], 0.35, 0.06),
    icicle([2.3, 6.15, -0.3], 0.25, 0.05),
    shardSpan([1.6, 7.45, -0.1], [1.7, 7.9, -0.15], 0.1, ICE_BRIGHT, { seg: 4 }),
  ];
}

/**
 * The right-hand factor acts first. Plain angles about x and z would not do: in the default XYZ
 * order the turn about z comes first and would merely spin the ring about its own axis. Being a
 * constant declared below its user is no problem, since the tower is built only after the module
 * has loaded.
 */
const LEANING_RING = new Quaternion()
  .setFromAxisAngle(new Vector3(0, 0, 1), LEAN)
  .multiply(new Quaternion().setFromAxisAngle(new Vector3(1, 0, 0), RIGHT_ANGLE));

/**
 * Written for the right shoulder alone, with negative x fixed in the numbers.
 */
const pauldron = ({ plate }: GiantPelt): PartList => [
  plate(domeGeo(0.7, 9, 3), [-1.6, 6.25, 0], [1, 0.6, 1], [0, 0, 0.35]),
  times(3, (i) => {
    // The spikes step outward, down and forward: from x -1.85, y 7.05 for the first tip to x
    // -2.29, y 6.85 for the last.
    const tip: Point3 = [-1.85 - 0.22 * i, 7.05 - 0.1 * i, -0.35 + 0.32 * i];
    return coneSpan([-1.6 - 0.18 * i, 6.6 - 0.06 * i, -0.3 + 0.3 * i], tip, 0.09, DARK_IRON, { seg: 4 });
  }),
];

function openHand(hand: Point3, { skin, limb }: GiantPelt): PartList {
  // Four fingers, 0.1 apart: the knuckles lie from -0.15 to 0.15 across the palm.
  return [-1.5, -0.5, 0.5, 1.5].map((e) => {
    const knuckle = addScaled(hand, [0.1 * e, -0.25, 0.22]);
    return [skin(ballGeo(0.1, 0), knuckle), limb(knuckle, addScaled(knuckle, [0, -0.2, -0.08]), 0.09, 0.08, 5)];
  });
}

/**
 * Three fingers around the mace's shaft. Their centre, x -2.15 and z 0.55, is the shaft's own
 * axis, so hand and mace must be moved together. An arc of three quarters leaves the ring open
 * like a curled finger.
 */
const closedHand = ({ blue }: GiantPelt): PartList =>
  [0.25, 0.08, -0.09].map((d) =>
    ringPart([-2.15, 3.2 + d, 0.55], UP, 0.26, 0.1, SKIN, { arc: 1.5 * Math.PI, seg: 7, paint: blue() }),
  );

/**
 * The left arm (s = 1) bears the tower and ends in an open hand; the right one wears the shoulder
 * plate and grips the mace. Shoulder and elbow repeat the bone positions of the skeleton.
 */
export function giantArm(s: Side, pelt: GiantPelt): PartList {
  const { skin, limb, rime } = pelt;
  const shoulder: Point3 = [1.5 * s, 6.15, 0];
  const elbow: Point3 = [1.95 * s, 4.65, 0.05];
  // The right wrist is not a mirror image: it comes further forward so that the hand meets the
  // shaft.
  const wrist: Point3 = s === 1 ? [2.08, 3.4, 0.35] : [-2.15, 3.35, 0.5];
  const along = unitVec(subVec(wrist, elbow));
  // The hand's middle lies 0.28 past the wrist in line with the forearm. On the right that is
  // about [-2.19, 3.09, 0.59], close to the mace's bone at [-2.15, 3.2, 0.55].
  const hand = addScaled(wrist, along, 0.28);
  const side = sideName(s);
  const rune = (at: number, off: Point3, normal: Point3, way: Point3, length: number): ShapePart => {
    // The offset carries the strip from the bone's axis out to the skin. Both offsets used are
    // about 0.5 long, the radius of the upper arm's muscle; a shorter one would bury the rune.
    const pos = addScaled(lerpPoint(shoulder, elbow, at), off);
    return surfaceStrip(pos, normal, way, length, 0.05, RUNE_GLOW, { h: 0.03, glow: 0.85 });
  };
  // The cuff covers 0.42 to 0.92 of the forearm, and the rings and spikes below keep within that
  // stretch.
  const [cuff, cuffEnd] = [lerpPoint(elbow, wrist, 0.42), lerpPoint(elbow, wrist, 0.92)];
  return [
    boneGroup(`kol${side}`, [
      skin(ballGeo(1), shoulder, [0.58, 0.58, 0.58]),
      limb(shoulder, elbow, 0.48, 0.4),
      skin(ballGeo(1), lerpPoint(shoulder, elbow, 0.42), [0.5, 0.62, 0.48]),
      rune(0.45, [0.4 * s, 0, 0.3], [0.8 * s, 0, 0.6], UP, 0.7),
      rune(0.55, [0.44 * s, 0, 0.22], [0.9 * s, 0, 0.4], [0, 0.4, 1], 0.4),
      s === 1 ? brokenTower(pelt) : pauldron(pelt),
    ]),
    boneGroup(`onKol${side}`, [
      skin(ballGeo(1), elbow, [0.4, 0.4, 0.4]),
      limb(elbow, wrist, 0.4, 0.34),
      cylSpan(cuff, cuffEnd, 0.43, IRON, { r1: 0.4, seg: 9, paint: rime() }),
      [0.55, 0.8].map((f) => ringPart(lerpPoint(elbow, wrist, f), along, 0.43, 0.04, DARK_IRON, { seg: 10 })),
      [0.3, 0.6, 0.85].map((f) => {
        // Maps 0.3, 0.6 and 0.85 to 0.55, 0.7 and 0.825 of the forearm.
        const at = lerpPoint(elbow, wrist, 0.4 + 0.5 * f);
        const tip = addScaled(at, [0.62 * s, 0.05, -0.2]);
        // The base is about 0.41 from the axis, just inside the iron, so the spike seems to grow
        // out of it.
        return coneSpan(addScaled(at, [0.4 * s, 0, -0.1]), tip, 0.06, DARK_IRON, { seg: 4 });
      }),
      s === 1 &&
        times(2, (k) => {
          // Two thin shafts stuck in the left forearm. They start 0.36 from its axis, below the
          // skin.
          const at = lerpPoint(elbow, wrist, 0.25 + 0.1 * k);
          const end = addScaled(at, [0.8, 0.25 + 0.1 * k, 0.45]);
          return cylSpan(addScaled(at, [0.3, 0, 0.2]), end, 0.02, WOOD, { seg: 4 });
        }),
      skin(ballGeo(1), hand, [0.36, 0.42, 0.38]),
      limb(addScaled(hand, [-0.3 * s, 0.05, 0.15]), addScaled(hand, [-0.38 * s, -0.2, 0.32]), 0.1, 0.08, 5),
      s === 1 ? openHand(hand, pelt) : closedHand(pelt),
    ]),
  ];
}

/**
 * The chain starts at the bell bone's own position, so the bell swings from its top link. A dark
 * disc at the rim closes the mouth, and the clapper shows beneath it.
 */
export const castleBell = (): PartList => [
  chainLinks([[1.35, 6.35, -0.75] as const, [1.32, 5.75, -0.85] as const], 0.22, 0.04, DARK_IRON),
  {
    geo: cylGeo(0.22, 0.5, 0.75, 10),
    color: BRONZE,
    to: BRONZE_SHADE,
    pos: [1.3, 5.35, -0.88],
    paint: frostArmourPainter(4, { frost: 0.4 }),
  },
  { geo: domeGeo(0.22, 10, 2), color: BRONZE, pos: [1.3, 5.72, -0.88], scale: [1, 0.6, 1] },
  shapePart(torusArcGeo(0.5, 0.05), BRONZE_SHADE, [1.3, 4.98, -0.88], [RIGHT_ANGLE, 0, 0]),
  shapePart(cylGeo(0.48, 0.48, 0.02, 10), SHADOW, [1.3, 4.97, -0.88]),
  ball(0.1, DARK_IRON, [1.3, 4.92, -0.88]),
  surfaceStrip([1.3, 5.3, -0.55], [0, 0.2, 1], [0.3, 1, 0], 0.5, 0.03, ICE_BRIGHT, { glow: 0.8 }),
  icicle([1.65, 4.98, -0.75], 0.2, 0.04),
  icicle([1, 4.98, -1.1], 0.15, 0.035),
];

/** Where ice grows out of the mace's head. */
const SHARDS: readonly Point3[] = [
  [0.7, 0.2, 0.1],
  [-0.6, 0.3, 0.3],
  [0.1, 0.25, 0.75],
  [0.15, 0.3, -0.7],
  [0.5, -0.4, 0.5],
  [-0.5, -0.35, -0.4],
  [-0.2, 0.55, 0.2],
];

/**
 * The mace stands upright at rest, and its bone tilts it in the pose. The random stone of the head
 * is taken from the shared generator, so its place among the other builders matters.
 */
export function glacierMace({ rock }: GiantPelt): PartList {
  // The height is absolute, while x and z are offsets from the shaft's axis.
  const at = (y: number, x = 0, z = 0): Point3 => [-2.15 + x, y, 0.55 + z];
  const head = at(0.98);
  const ice = { to: ICE_ROOT, glow: 0.45 };
  // Hangs behind the shaft, from the iron ring at 3.82 down past the hand.
  const wristChain = [at(3.82, 0, -0.2), at(3.3, -0.1, -0.35), at(2.9, -0.05, -0.3)];
  // Shards start at 0.4 of their vector, inside the stone, and end at 1.05 to 1.29 of it. The
  // first vector is 0.73 long, so that tip stands 0.77 from the middle, outside the 0.62 radius.
  return [
    cylSpan(at(3.8), at(1.28), 0.17, WOOD, { r1: 0.22, seg: 7, to: 0x2a1d14, paint: frostClothPainter(12) }),
    ringPart(at(3.82), UP, 0.2, 0.06, IRON),
    chainLinks(wristChain, 0.16, 0.03, DARK_IRON),
    [2.6, 2, 1.83].map((y) => ringPart(at(y), UP, 0.22, 0.05, IRON, { seg: 9 })),
    shapePart(rock(0.62, { jitter: 0.32, squash: 1.1 }), ICE_DEEP, head, [0.2, 0.4, 0.1], ice),
    SHARDS.map((v, i) =>
      shardSpan(addScaled(head, v, 0.4), addScaled(head, v, 1.05 + 0.12 * (i % 3)), 0.22, ICE_BRIGHT, { glow: 0.7 }),
    ),
    ringPart(head, UP, 0.62, 0.06, DARK_IRON, { seg: 12 }),
    ringPart(at(1.03), [1, 0, 0.2], 0.6, 0.06, DARK_IRON, { seg: 12 }),
    shapePart(cylGeo(0.3, 0.3, 0.2, 8), IRON, at(1.53)),
  ];
}
