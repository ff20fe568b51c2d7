/*
 * Assembles a round of seats about a fire on a square green, growing richer with level. The main
 * function computes tree scale and lantern height once and hands them to the parts that need them,
 * so the pennant strings meet posts and branches at any level. Level 2 adds planter, garden and
 * strings, level 3 a pavilion and a board. The result is a flat list of parts, not yet joined.
 * Positions are shared by number between the helpers, so moving the tree, posts or pavilion means
 * changing the strings too.
 */
import { type BufferGeometry, IcosahedronGeometry } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { COMMONS } from './commonscolors';
import {
  bonfire,
  commonsBoard,
  commonsWell,
  flowerBed,
  kettleTripod,
  lanternPost,
  logBench,
  logStool,
  pavilion,
  pennantString,
  shadeTree,
} from './commonsparts';
import { hashPair, IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { cylinderAt, flatNormals } from './kit/solids';
import { logPile, pottedPlant } from './props';
import { ringSet } from './towerdeck';
import { ringPoint } from './towerkit';

/** A green with a fire in its middle; one comes in at +x. */

const { GRASS, LOG, PLANK, SOIL, STONE } = DETAIL_MAT;
/**
 * One colour per bench; used from level 2, as benches are bare before that.
 */
const CUSHIONS = [0xc8443a, 0x3a6aa8, 0xd8a830] as const;

export function commonsGeometry(level: number): BufferGeometry[] {
  // Level 1 gives 0.8 and level 3 gives 1.04. The same value goes to shadeTree and strings, which
  // ties a pennant to a branch.
  const tree = 0.8 + 0.12 * (level - 1);
  const post = level >= 2 ? 2.15 : 1.95;
  return [
    ...green(),
    ...hearthCircle(),
    ...bonfire(0.1, 1 + 0.08 * (level - 1)),
    ...kettleTripod(2.55 + 0.1 * level),
    ...seats(level),
    ...placeParts(shadeTree(-1.62, -1.62, tree), { y: 0.06 }),
    ...woodYard(),
    ...SIDES.flatMap((side) => lanternPost(2.2, 0.62 * side, side, post)),
    ...(level >= 2 ? [...planter(), ...garden(), ...strings(level, post, tree)] : []),
    ...(level >= 3 ? [...pavilion(-1.62, 1.62), ...commonsBoard(1.95, -1.75)] : []),
  ];
}

function green(): BufferGeometry[] {
  const curb = (w: number, d: number, x: number, z: number) => boxAt(w, 0.1, d, COMMONS.stone, x, 0.07, z, stone);
  // The z sides get full curbs. On the x sides two pieces cover 0.525 to 2.375 each way, leaving a
  // gap of 1.05; the last curb closes it at -x, so only +x stays open as the entrance.
  return [
    boxAt(4.86, 0.08, 4.86, COMMONS.grass, 0, 0.04, 0, { m: GRASS }),
    ...SIDES.flatMap((side) => [
      curb(4.86, 0.12, 0, 2.37 * side),
      ...SIDES.map((end) => curb(0.12, 1.85, 2.37 * side, 1.45 * end)),
    ]),
    curb(0.12, 1.05, -2.37, 0),
  ];
}

function hearthCircle(): BufferGeometry[] {
  // The count also feeds the colour and turn of the flags, so the two rings do not repeat each
  // other's pattern.
  const flags = (count: number, wide: number, radius: number, turn: number) =>
    Array.from({ length: count }, (_, k) => {
      // Built at the origin, because ringSet moves it out to its place on the circle.
      const flag = drumAt(0.5 * wide, 0.5 * wide, 0.05, 6, jitterColor(COMMONS.flag, k + count, 0.08), 0, 0, 0, {
        ry: hashPair(k, count),
        m: STONE,
      });
      return ringSet([flag], (2 * Math.PI * k) / count + turn, radius, 0.14);
    }).flat();
  const rocks = (count: number, size: number, radius: number, y: number, color: number) =>
    Array.from({ length: count }, (_, k) => {
      // Adding 0.2 y turns the upper course slightly against the lower one. Only x and z are taken
      // from ringPoint; the height is set directly.
      const [x, , z] = ringPoint((2 * Math.PI * k) / count + 0.2 * y, radius, 0);
      const at = { x, y, z, ry: 1.7 * k, sy: 0.75, m: STONE };
      return flatNormals(coloredMesh(new IcosahedronGeometry(size), jitterColor(color, k, 0.1), at));
    });
  // Two paved rings on soil, then four pairs of stones leading out to the entrance at +x, and last
  // the two courses of rock around the fire.
  return [
    drumAt(1.92, 1.98, 0.05, 28, COMMONS.soil, 0, 0.1, 0, { m: SOIL }),
    ...flags(14, 0.42, 1, 0),
    ...flags(20, 0.4, 1.55, 0.08),
    ...[0, 1, 2, 3].flatMap((k) =>
      SIDES.map((side) =>
        boxAt(
          0.28,
          0.06,
          0.3,
          jitterColor(COMMONS.flag, 3 * k + side, 0.08),
          1.95 + 0.12 * k + (side > 0 ? 0.06 : 0),
          0.1,
          0.17 * side,
          stone,
        ),
      ),
    ),
    ...rocks(16, 0.16, 0.66, 0.2, COMMONS.stone),
    ...rocks(12, 0.13, 0.63, 0.38, 0x948e84),
  ];
}

/** Benches and stools in turn, around the fire. */
const seats = (level: number): BufferGeometry[] =>
  [55, 100, 160, 200, 260, 310].flatMap((degrees, k) => {
    // The angles leave their widest gap, from 310 round to 55 degrees, open toward the entrance at
    // 0.
    const spot = (parts: BufferGeometry[]) => ringSet(parts, (degrees * Math.PI) / 180, 1.32, 0.14);
    // Even places are benches: k of 0, 2 and 4 picks cushions 0, 1 and 2. Odd places hold a pair
    // of stools of slightly different height.
    if (k % 2 === 0) return spot(logBench(k, level >= 2 ? CUSHIONS[(k / 2) % 3] : undefined));
    return SIDES.flatMap((side) =>
      spot(placeParts(logStool((side > 0 ? 0.34 : 0.38) + 0.06 * hashPair(k, side), 3 * k + side), { z: 0.26 * side })),
    );
  });

/**
 * Kept on the -x side, away from the entrance. The handle and iron head form an axe in the second
 * stool; they share its z and one tilt, so the three must move together.
 */
const woodYard = (): BufferGeometry[] => [
  ...placeParts(logPile(0, 0, 0.95, 3), { x: -1.98, y: 0.08, z: -0.15 }),
  ...placeParts(logStool(0.42, 77), { x: -2, y: 0.08, z: 0.72 }),
  drumAt(0.018, 0.02, 0.5, 5, 0x8a6a3a, -1.9, 0.68, 0.72, { rz: -0.5 }),
  boxAt(0.05, 0.12, 0.16, IRON_COLOR, -2.02, 0.48, 0.72, { rz: -0.5 }),
  ...[0, 1, 2, 3].map((k) =>
    boxAt(0.14, 0.04, 0.05, COMMONS.plank, -1.72 + 0.07 * (k % 2), 0.1, 0.55 + 0.13 * k, { ry: 1.3 * k, m: LOG }),
  ),
];

// From level 2

/** A bench of planks around three quarters of the tree. */
const planter = (): BufferGeometry[] => {
  // Centred on the tree's position in commonsGeometry. Wall and seat share this arc so their ends
  // line up, and the seat starts at 0.32, exactly where the wall ends.
  const arc = { x: -1.62, z: -1.62, seg: 18, arc: 1.5 * Math.PI, start: Math.PI };
  return [
    cylinderAt(0.48, 0.66, 0.3, COMMONS.stone, { ...arc, y: 0.02, m: STONE }),
    cylinderAt(0.42, 0.74, 0.06, 0x9a6a3a, { ...arc, y: 0.32, m: PLANK }),
  ];
};

const garden = (): BufferGeometry[] => [
  ...commonsWell(1.72, 1.72),
  ...flowerBed(2.15, -1.05, 1, 0xff6a9a, 1),
  ...flowerBed(2.15, 1.05, 0.9, 0xffe070, 2),
  ...flowerBed(-0.6, 2.2, 0.9, 0xffffff, 3),
  ...flowerBed(0.55, -2.15, 0.95, 0xc88aff, 4),
  ...SIDES.flatMap((side) => [
    ...placeParts(pottedPlant(1.85, 0.95 * side, 0.85, 0xb0603a, COMMONS.leafDark), { y: 0.06 }),
    ...[0, 1, 2, 3].map((k) => {
      // Four blossoms a quarter turn apart around the potted plant, yellow on one side of the
      // entrance and red on the other.
      const [x, y, z] = ringPoint(k * RIGHT_ANGLE + 0.4, 0.1, 0.5);
      return ballAt(0.045, side > 0 ? 0xffd040 : 0xff5a5a, 1.85 + x, y, 0.95 * side + z);
    }),
  ]),
];

/**
 * Strings start 0.18 above the post value, at the lanterns' x and z. The branch point scales with
 * the tree: at level 2, with 0.92, it is about (-1.11, 1.98).
 */
function strings(level: number, post: number, tree: number): BufferGeometry[] {
  const [left, right] = [-0.62, 0.62].map((z): Point3 => [2.2, post + 0.18, z]) as [Point3, Point3];
  const branch: Point3 = [-1.62 + 0.55 * tree, 2.15 * tree, -1.6];
  const entrance = pennantString(left, right, 0.18);
  // From level 3 the pavilion occupies the corner where the pole would stand, so the strings are
  // tied to a point at its inner side instead.
  if (level >= 3) {
    const corner: Point3 = [-1, 1.9, 1];
    return [
      ...entrance,
      ...pennantString(right, corner, 0.3, true),
      ...pennantString(left, branch, 0.35, true),
      ...pennantString(corner, branch, 0.3, false, 3),
    ];
  }
  // At level 2 a pole takes the far end. Its shaft runs from 0.08, the top of the grass, to 2.48,
  // and the strings meet it at 2.5 under the knob.
  const pole: Point3 = [-1.75, 2.5, 1.75];
  return [
    ...entrance,
    drumAt(0.05, 0.06, 2.4, 7, COMMONS.post, -1.75, 1.28, 1.75, { m: LOG }),
    boxAt(0.3, 0.2, 0.3, COMMONS.stone, -1.75, 0.14, 1.75, stone),
    ballAt(0.08, 0xe8b830, -1.75, 2.55, 1.75),
    ...pennantString(right, pole, 0.35, false, 2),
    ...pennantString(left, branch, 0.35, false, 4),
    ...pennantString(pole, branch, 0.3, false, 1),
  ];
}
