/*
 * Builds the whole eagle as a single geometry. The part functions return loose lists of pieces in
 * model space, with +x forward, y up and side mirroring z; guardianEagle then hangs those lists on
 * a small tree of bones and merges them with the attack clips. One seeded generator passes through
 * the perch first and the trunk second, so a changed order of calls changes the look. Joints and
 * part roots are separate literals and have to be moved together.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../../../core/math';
import { seededRandom } from '../../../../core/rand';
import { hexMix, hexScale, type Parts, type Point3, RIGHT_ANGLE, SIDES, tubeBetween } from '../../kit';
import { eyeParts, rockLump, spikeCone, torusArc } from '../bosskit';
import { RigBuilder } from '../rig';
import { ellipsoidPart, ellipsoidPoint } from '../solids';
import { featherPart, membrane, tubeThrough } from '../tubes';
import { EAGLE_CLIPS } from './clips';

/** The storm eagle: it sits on its rock, and lightning runs through its wings. */

const SLATE = 0x3a4a6a;
const DARK = 0x22293a;
const WHITE = 0xf2f2ee;
const GOLD = 0xe8b030;
const STORM = 0xbfe8ff;
/**
 * The body ellipsoid and the roots of the breast feathers both read BODY and BODY_SIZE, so a
 * change here moves them together.
 */
const BODY: Point3 = [0.02, 1.95, 0];
const BODY_SIZE: Point3 = [0.55, 0.78, 0.5];

function perch(random: () => number): Parts {
  const pebbles = [0, 1, 2, 3].map((k) => {
    // Quarter turns, started at 0.7 radians, keep the four pebbles evenly spaced on a ring of
    // radius 0.85.
    const a = 0.7 + (TAU * k) / 4;
    return rockLump([0.85 * Math.cos(a), 0.08, 0.85 * Math.sin(a)], 0.12 + 0.06 * random(), 0x6a6a72);
  });
  return [rockLump([0, 0.3, 0], 0.7, 0x74747c, { sx: 1.1, sy: 0.62, sz: 1.1 }, 1), ...pebbles];
}

function leg(side: number): Parts {
  const z = 0.24 * side;
  const rings = [0.92, 1.02, 1.12].map((y) =>
    torusArc(0.085, 0.014, hexScale(GOLD, 0.8), { x: 0.06, y, z, rx: RIGHT_ANGLE }, 10),
  );
  // Three toes spread forward and the one at Math.PI points back: its end lies at x = 0.08 - 0.24
  // = -0.16, behind the ankle at 0.08. The claw starts from that same end, so the two stay joined
  // when the reach changes.
  const talons = [-0.7, 0, 0.7, Math.PI].map((a) => {
    const way: Point3 = [Math.cos(a), -0.25, Math.sin(a)];
    const end: Point3 = [0.08 + 0.24 * way[0], 0.74, z + 0.24 * way[2]];
    return [
      tubeBetween([0.08, 0.82, z], end, 0.05, 0.04, GOLD, 6),
      spikeCone(end, [way[0], -0.8, way[2]], 0.035, 0.15, DARK, 5),
    ];
  });
  return [
    ellipsoidPart([0.02, 1.38, 1.05 * z], [0.2, 0.3, 0.18], SLATE),
    tubeBetween([0.05, 1.3, z], [0.08, 0.82, z], 0.08, 0.07, GOLD, 8),
    ...rings,
    ...talons.flat(),
  ];
}

function trunk(random: () => number): Parts {
  const breast = Array.from({ length: 20 }, (_, k) => {
    // Twenty feathers make four rows of five. For k = 7 the row is 1 and at is 0, the middle of
    // the second row. Odd rows are shifted by 0.1 so that their feathers do not line up with the
    // row above.
    const [row, at] = [Math.floor(k / 5), (k % 5) - 2];
    const from = ellipsoidPoint(BODY, BODY_SIZE, 0.36 * at + 0.1 * (row % 2), 0.62 - 0.36 * row);
    const look = { length: 0.32 + 0.06 * random(), width: 0.11, base: hexMix(SLATE, WHITE, 0.45), tip: WHITE, rows: 4 };
    return featherPart(from, [0.35, -1, 0.1 * at], [0, 0, 1], look);
  });
  return [
    ellipsoidPart(BODY, BODY_SIZE, SLATE, { rz: -0.18 }),
    ellipsoidPart([0.16, 1.98, 0], [0.45, 0.64, 0.4], hexMix(SLATE, WHITE, 0.35), { rz: -0.18 }),
    ...breast,
  ];
}

function head(): Parts {
  const ruff = Array.from({ length: 14 }, (_, k) => {
    const a = (TAU * k) / 14;
    const at: Point3 = [0.28 + 0.2 * Math.cos(a), 2.86, 0.24 * Math.sin(a)];
    return spikeCone(at, [0.5 * Math.cos(a) - 0.1, -1, 0.6 * Math.sin(a)], 0.09, 0.34, WHITE, 5);
  });
  // The radius runs from about 0.125 at the face to about 0.005 at the hooked tip; the 1.04 keeps
  // it from reaching zero.
  const beak = tubeThrough(
    [
      [0.72, 3.33, 0],
      [0.95, 3.33, 0],
      [1.1, 3.2, 0],
      [1.08, 3.02, 0],
    ],
    (u) => 0.12 * (1.04 - u),
    () => GOLD,
    12,
    8,
  );
  // The middle feather rises at 0.35 and the outer two at 0.25, which rounds the top of the crest.
  const crest = [-1, 0, 1].map((k) =>
    featherPart([0.36, 3.58, 0.08 * k], [-1, 0.35 - 0.1 * Math.abs(k), 0.2 * k], [0, 0, 1], {
      length: 0.5,
      width: 0.08,
      base: WHITE,
      tip: SLATE,
    }),
  );
  const plumes = [-1, 0, 1].map((k) => spikeCone([0.3, 3.6, 0.1 * k], [-0.7, 1, 0.4 * k], 0.035, 0.42, STORM, 4));
  return [
    tubeBetween([0.2, 2.62, 0], [0.4, 3.2, 0], 0.3, 0.24, WHITE, 12),
    ...ruff,
    ellipsoidPart([0.5, 3.36, 0], [0.32, 0.27, 0.25], WHITE),
    beak,
    ellipsoidPart([0.84, 3.2, 0], [0.14, 0.04, 0.07], hexScale(GOLD, 0.75)),
    ...SIDES.flatMap((s) => [
      ...eyeParts([0.66, 3.42, 0.2 * s], 0.055, STORM, s),
      ellipsoidPart([0.66, 3.5, 0.19 * s], [0.12, 0.03, 0.06], DARK, { rz: -0.3 }),
    ]),
    ...crest,
    ...plumes,
  ];
}

function wing(side: number): Parts {
  // The same point as the wing bone's joint in guardianEagle, so the skin turns about its own
  // root. Move both together.
  const root: Point3 = [-0.15, 2.5, 0.5 * side];
  // Written for the side where z is positive; the factor side mirrors the outline for the other
  // wing.
  const tips: Point3[] = (
    [
      [-0.2, 3.6, 1.4],
      [-0.45, 4.3, 2.4],
      [-0.7, 3.9, 3.1],
      [-0.85, 3, 3.2],
      [-0.6, 2.1, 2.2],
      [-0.35, 1.9, 1],
    ] as const
  ).map(([x, y, z]) => [x, y, z * side]);
  const skin = { inner: SLATE, outer: DARK, vein: STORM, sag: 0.18, columns: 8, rows: 6, bone: 0.06, boneColor: DARK };
  // From the first feather to the last the roots drop from y = 3.9 to 2.22 and move in towards the
  // body, while the upward part of the direction falls from 0.35 to -1.33. That turns the row into
  // an open fan.
  const primaries = Array.from({ length: 7 }, (_, k) => {
    const from: Point3 = [-0.6 - 0.03 * k, 3.9 - 0.28 * k, side * (2.75 - 0.24 * k)];
    const way: Point3 = [-0.2, 0.35 - 0.28 * k, side * (1 - 0.08 * k)];
    return featherPart(from, way, [1, 0, 0], { length: 0.95, width: 0.13, base: SLATE, tip: DARK, curl: 0.08 });
  });
  const coverts = Array.from({ length: 6 }, (_, k) => {
    const from: Point3 = [-0.14, 3.2 + 0.12 * k, side * (0.95 + 0.24 * k)];
    return featherPart(from, [-0.1, -1, 0.3 * side], [0, 0.3, side], {
      length: 0.6,
      width: 0.14,
      base: hexMix(SLATE, WHITE, 0.3),
      tip: SLATE,
    });
  });
  // The zigzag is drawn in the wing's own coordinates and then pushed forward by 0.1 in x, to
  // stand clear of the skin instead of sinking into it.
  const bolt: Point3[] = (
    [
      [-0.12, 2.75, 0.75],
      [-0.2, 3.25, 1.25],
      [-0.24, 2.95, 1.6],
      [-0.38, 3.55, 2.1],
      [-0.42, 3.25, 2.45],
      [-0.56, 3.7, 2.95],
    ] as const
  ).map(([x, y, z]) => [x + 0.1, y, z * side]);
  // Six points give five pieces. Because slice(1) drops the first point, index i names the point
  // before to, and each piece begins where the last one ended.
  const light = bolt.slice(1).map((to, i) => tubeBetween(bolt[i] as Point3, to, 0.035, 0.025, STORM, 5));
  return [...membrane(root, tips, skin), ...primaries, ...coverts, ...light];
}

function tail(): Parts {
  const root: Point3 = [-0.45, 1.62, 0];
  // The squared term bends the edge: the middle tip reaches x = -1.45, the outer two only -1.45 +
  // 0.08 * 4 = -1.13, and they sit a little higher.
  const tips = [-2, -1, 0, 1, 2].map((k): Point3 => [-1.45 + 0.08 * k * k, 1 + 0.03 * k * k, 0.27 * k]);
  const feathers = tips.map((to, i) => {
    // The root has z = 0, so the tip's z already is the difference.
    const way: Point3 = [to[0] - root[0], to[1] - root[1], to[2]];
    return featherPart([root[0], root[1] + 0.03, 0], way, [0, 0, 1], {
      length: 1.3,
      width: 0.13,
      base: i % 2 ? WHITE : SLATE,
      tip: DARK,
    });
  });
  return [...membrane(root, tips, { inner: SLATE, outer: DARK, sag: 0.05 }), ...feathers];
}

export function guardianEagle(): BufferGeometry {
  const random = seededRandom(83);
  const parts: Parts = [];
  const rig = new RigBuilder(parts);
  // The list is an argument and so is built before this returns; the inner function merely pushes
  // it. Random draws therefore follow the order of the lines below, no matter when the rig runs
  // the function.
  const add = (more: Parts) => (): void => void parts.push(...more);
  const body = rig.bone('govde', [0.05, 1.5, 0], undefined, 0.3);
  const neck = rig.bone('bas', [0.35, 2.85, 0], body, 0.15);
  // The keys 1 and -1 are the values of SIDES, so a side finds its bone directly. Their z signs
  // must agree with those in wing.
  const wings = { 1: rig.bone('kanatR', [-0.15, 2.5, 0.5], body), [-1]: rig.bone('kanatL', [-0.15, 2.5, -0.5], body) };
  const fan = rig.bone('kuyruk', [-0.6, 1.6, 0], body);
  // The rock and the legs are pushed at once, outside rig.on, so the feet stay on the rock and do
  // not hang on the body bone.
  add([...perch(random), ...SIDES.flatMap(leg)])();
  rig.on(body, add(trunk(random)));
  rig.on(neck, add(head()));
  for (const side of SIDES) rig.on(wings[side], add(wing(side)));
  rig.on(fan, add(tail()));
  return rig.merge({ kind: 'walk', bob: 0.03, atk: EAGLE_CLIPS });
}
