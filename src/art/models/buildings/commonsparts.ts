/*
 * Builds the props of the commons as lists of coloured parts: the fire and its kettle, seats,
 * plants and small built things. Each function returns loose geometries instead of one mesh, so a
 * caller can place, turn and join them with others. The tree, flower bed, well, pavilion and board
 * are modelled around their own origin and moved by placeParts as the last step, which keeps their
 * numbers local. Variation comes from loop indexes and seeds, and no call here changes state that
 * a later call reads.
 */
import { type BufferGeometry, IcosahedronGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, plank, stone } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { BONFIRE, COMMONS } from './commonscolors';
import { flameTongue } from './flames';
import { GOLD_COLOR, hashPair, IRON_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { hangingPoint } from './kit/place';
import { pyramidRoof } from './kit/roofs';
import { cylinderAt, flatNormals, prismPart } from './kit/solids';
import { barBetween, ringSet } from './towerdeck';
import { hoop, ringPoint } from './towerkit';

/** What stands on a green where homeless heroes sleep around a fire. */

const { CLOTH, GLASS, LOG, PLANK, SLATE, STONE } = DETAIL_MAT;
/**
 * Finials and post balls use this tone; the kit's GOLD_COLOR serves here only as the fallback in
 * pennantString.
 */
const GOLD = 0xe8b830;

// Fire

export function bonfire(y: number, t: number): BufferGeometry[] {
  // `t` scales the spread and height of the fire and `y` is the ground under it. The size of
  // embers and sparks and the small lifts above `y` stay fixed, so they look larger beside a small
  // fire.
  const { outer, inner, bright, core } = BONFIRE;
  const noise = (k: number, seed: number) => hashPair(k, seed);
  const base = y + 0.04;
  // Scales radius and height only: callers multiply positions by `t` themselves, while lean, angle
  // and twist do not depend on size.
  const tongue = (
    at: Point3,
    radius: number,
    high: number,
    color: number,
    angle: number,
    lean: number,
    twist: number,
  ) => coloredMeshGlow(flameTongue(at, radius * t, high * t, color, { angle, lean, twist }));
  // Embers turn 2.39 radians, about 137 degrees, from one to the next, so that twelve of them
  // scatter instead of forming spokes; k = 0, 3, 6 and 9 get the lighter orange. The four middle
  // tongues shrink from 1.35 to 0.5 in height as their colour goes from inner to core.
  const parts = [
    drumAt(0.5 * t, 0.52 * t, 0.06, 14, 0x2a1408, 0, y + 0.03, 0),
    ...Array.from({ length: 12 }, (_, k) =>
      ballAt(0.06, k % 3 ? 0xff5a1a : 0xffa030, ...ringPoint(2.39 * k, (0.1 + 0.34 * noise(k, 11)) * t, y + 0.07), {
        sy: 0.5,
        m: GLASS,
      }),
    ),
    ...[0.5, 1.9].map((ry) =>
      drumAt(0.06 * t, 0.06 * t, 0.8 * t, 7, 0x2e1a0c, 0, y + 0.1, 0, { rz: RIGHT_ANGLE, ry, m: LOG }),
    ),
    tongue([0, base, 0], 0.22, 1.35, inner, 0.8, 0.05, 0.7),
    tongue([0.05 * t, base, 0.04 * t], 0.15, 1.05, bright, 2, 0.08, 1),
    tongue([-0.06 * t, base, -0.03 * t], 0.1, 0.75, bright, 5, 0.1, 1.3),
    tongue([0.02 * t, base, 0.1 * t], 0.07, 0.5, core, 1.5, 0.1, 0.5),
  ];
  for (let k = 0; k < 6; k++) {
    // Six logs lean inward at steps of 60 degrees. Each outer tongue is turned 0.5 radians
    // further, about half a step, so it rises between two logs instead of through one.
    const a = (k * Math.PI) / 3;
    parts.push(
      barBetween(
        ringPoint(a, 0.36 * t, y + 0.04),
        ringPoint(a, 0.05, y + 0.62 * t),
        0.06 * t,
        jitterColor(0x4a2e1a, k, 0.1),
        7,
        LOG,
        0.045 * t,
      ),
      tongue(ringPoint(a + 0.5, 0.24 * t, base), 0.17, 0.62 + 0.3 * noise(k, 5), outer, a + 0.5, 0.32, 0.9 + 0.2 * k),
    );
  }
  for (let k = 0; k < 4; k++) {
    // Four tongues stand nearer the middle, at radius 0.12 against 0.24 for the outer ones, and
    // fill the space between that ring and the central flames.
    const a = k * RIGHT_ANGLE + 0.3;
    parts.push(tongue(ringPoint(a, 0.12 * t, base), 0.18, 0.95 + 0.3 * noise(k, 9), inner, a, 0.2, 1 + 0.2 * k));
  }
  for (let k = 0; k < 7; k++) {
    // Sparks climb as they circle: with t = 1 the first floats 1.3 above `y` and the seventh 2.26.
    // The index also tilts each cube, so no two share an orientation.
    const [x, up, z] = ringPoint(1.7 * k, 0.28 * t, y + (1.3 + 0.16 * k) * t);
    parts.push(boxAt(0.04, 0.04, 0.04, k % 2 ? inner : bright, x, up, z, { ry: k, rx: k, m: GLASS }));
  }
  return parts;
}

/** Fire is bright at night. */
function coloredMeshGlow(part: BufferGeometry): BufferGeometry {
  // Overwrites the material of each vertex in place and hands back the same geometry, so the
  // material that flameTongue gave it is gone.
  const m = part.getAttribute('mat');
  for (let i = 0; i < m.count; i++) m.setX(i, GLASS);
  return part;
}

/** Over the fire on three poles; its apex is at `top`. */
export function kettleTripod(top: number): BufferGeometry[] {
  // The kettle hangs at a fixed height, so only the chain grows with `top`, which must stay above
  // 2.03 or the links lose their height. For top = 3.03 the chain is 1 long: five links sit 0.2
  // apart, each stretched to about 0.26, so neighbours overlap, and each is turned a quarter
  // against the last.
  const chain = top - 0.1 - 1.93;
  return [
    ...[30, 150, 270].map((angle) =>
      barBetween(ringPoint((angle * Math.PI) / 180, 0.86, 0.12), [0, top, 0], 0.045, 0x4a3018),
    ),
    drumAt(0.08, 0.09, 0.1, 8, IRON_COLOR, 0, top - 0.06, 0),
    hoop(0.07, 0.016, IRON_COLOR, top - 0.12, { rx: RIGHT_ANGLE }, 10),
    ...[0, 1, 2, 3, 4].map((k) =>
      coloredMesh(new TorusGeometry(0.03, 0.009, 4, 8), IRON_COLOR, {
        y: top - 0.14 - ((k + 0.5) * chain) / 5,
        ry: k * RIGHT_ANGLE,
        sy: chain / 0.3,
      }),
    ),
    ballAt(0.24, 0x26262c, 0, 1.62, 0, { sy: 0.82 }),
    hoop(0.2, 0.025, 0x3a3a42, 1.79, {}, 16),
    drumAt(0.19, 0.19, 0.02, 14, 0xc89040, 0, 1.79, 0),
    coloredMesh(new TorusGeometry(0.19, 0.012, 4, 12, Math.PI), 0x3a3a42, { y: 1.78 }),
  ];
}

// Seats

export function logStool(radius: number, seed: number): BufferGeometry[] {
  // The same height sets the log's middle and the place of the pale cut face. That disc reaches
  // 0.005 down into the log, so the two top faces do not lie in one plane and flicker.
  const high = 0.34 + 0.05 * hashPair(seed, 3);
  return [
    drumAt(0.55 * radius, 0.6 * radius, high, 9, jitterColor(COMMONS.log, seed, 0.1), 0, high / 2, 0, { m: LOG }),
    drumAt(0.48 * radius, 0.48 * radius, 0.02, 9, 0xd0a870, 0, high + 0.005, 0),
  ];
}

/** Along z. */
export const logBench = (seed: number, cushion?: number): BufferGeometry[] => [
  drumAt(0.18, 0.19, 1, 9, jitterColor(COMMONS.log, seed, 0.08), 0, 0.3, 0, { rx: RIGHT_ANGLE, m: LOG }),
  boxAt(0.16, 0.03, 0.96, COMMONS.plank, 0, 0.475, 0, plank),
  ...SIDES.flatMap((side) => [
    drumAt(0.15, 0.15, 0.02, 9, 0xd0a870, 0, 0.3, 0.5 * side, { rx: RIGHT_ANGLE }),
    boxAt(0.34, 0.14, 0.14, COMMONS.stone, 0, 0.07, 0.32 * side, stone),
    ...(cushion === undefined ? [] : [boxAt(0.28, 0.06, 0.36, cushion, 0, 0.5, 0.22 * side, { m: CLOTH })]),
  ]),
];

// Green

const CANOPY = [[0.3, 2.3, 0.3, 0.8], [0.85, 2.15, 0.45, 0.55], [0.4, 2.15, 0.95, 0.55], [-0.15, 2.2, 0.5, 0.52], [0.5, 2.2, -0.15, 0.52], [0.35, 2.8, 0.35, 0.62], [0, 2.65, 0.05, 0.45], [0.4, 3.25, 0.3, 0.4]] as const; // biome-ignore format: one blob after the other
const BRANCHES = [[0.8, 2.14, 0.4], [0.3, 2.23, 0.85], [-0.05, 2.19, 0.3], [0.55, 2.19, -0.05]] as const; // biome-ignore format: one branch after the other

export function shadeTree(x: number, z: number, s: number): BufferGeometry[] {
  // Modelled at full size around the foot of the trunk; `s` sizes trunk, roots and crown together
  // at the end.
  const { trunk, leafDark, leafLight } = COMMONS;
  return placeParts(
    [
      drumAt(0.2, 0.3, 1.5, 8, trunk, 0, 0.75, 0, { m: LOG }),
      ...[0, 1, 2, 3, 4].map((k) => {
        // Five roots, 72 degrees apart, start at radius 0.15, which is inside the trunk at that
        // height, and run out to 0.55 just above the ground. Starting inside hides their upper
        // ends.
        const a = (2 * Math.PI * k) / 5 + 0.4;
        return barBetween(
          ringPoint(a, 0.15, 0.3),
          ringPoint(a, 0.55, 0.02),
          0.09,
          shadeColor(trunk, 0.9),
          5,
          LOG,
          0.03,
        );
      }),
      ...BRANCHES.map((tip) => barBetween([0, 1.38, 0], tip, 0.11, trunk, 6, LOG, 0.05)),
      ...CANOPY.map(([dx, y, dz, r], k) => {
        // Higher blobs are lighter: y = 2.15 gives a share of about 0.04, 2.8 gives 0.5 and 3.25
        // about 0.82. The clamp matters only for a blob set below 2.1 or above 3.5.
        const color = mixColor(
          jitterColor(leafDark, 7 * k, 0.08),
          leafLight,
          Math.min(1, Math.max(0, (y - 2.1) / 1.4)),
        );
        // Each blob is squashed to 0.78 of its height and turned by its index, so that the same
        // facets do not repeat through the crown.
        return flatNormals(coloredMesh(new IcosahedronGeometry(r, 1), color, { x: dx, y, z: dz, sy: 0.78, ry: k }));
      }),
    ],
    { x, z, s },
  );
}

export function flowerBed(x: number, z: number, s: number, color: number, seed: number): BufferGeometry[] {
  // The top of the soil is at 0.06 and the stems start at 0.04, so their open lower ends stay
  // buried.
  const parts = [drumAt(0.26, 0.3, 0.06, 9, COMMONS.soil, 0, 0.03, 0)];
  for (let k = 0; k < 9; k++) {
    // The square root spreads the plants evenly over the area instead of crowding the middle: k =
    // 0 stands at radius 0.02 and k = 8 at about 0.23, still within the soil's 0.26. `seed` turns
    // the whole spiral.
    const [px, , pz] = ringPoint(2.4 * k + seed, 0.075 * Math.sqrt(k) + 0.02, 0);
    const high = 0.13 + 0.08 * hashPair(k, seed);
    parts.push(
      coneAt(0.05, high, 5, COMMONS.leafDark, px, high / 2 + 0.04, pz),
      ballAt(0.045, jitterColor(color, k + seed, 0.08), px, high + 0.06, pz, { sy: 0.7 }),
    );
  }
  return placeParts(parts, { x, y: 0.08, z, s });
}

// Built things

export function commonsWell(x: number, z: number): BufferGeometry[] {
  // `y` is the underside of the bucket, so the same maker serves the one on the rope at 0.7 and
  // the one standing on the ground. The handle is a half ring that starts at the rim, 0.17 higher.
  const bucket = (bx: number, y: number, bz: number) => [
    drumAt(0.1, 0.08, 0.17, 9, 0x8a5a33, bx, y + 0.085, bz, plank),
    hoop(0.1, 0.012, IRON_COLOR, y + 0.13, { x: bx, z: bz }, 10),
    coloredMesh(new TorusGeometry(0.09, 0.008, 4, 8, Math.PI), IRON_COLOR, { x: bx, y: y + 0.17, z: bz }),
  ];
  // Ten wall stones are made at the origin and set on a circle, lifted by 0.31, half their height,
  // so that they stand on the ground. The posts run from 0.625 to 1.875 and so end just inside the
  // roof, which starts at 1.84.
  return placeParts(
    [
      ...Array.from({ length: 10 }, (_, k) =>
        ringSet(
          [boxAt(0.14, 0.62, 0.3, jitterColor(COMMONS.stone, k, 0.09), 0, 0, 0, stone)],
          (k * Math.PI) / 5,
          0.42,
          0.31,
        ),
      ).flat(),
      cylinderAt(0.34, 0.52, 0.07, COMMONS.flag, { y: 0.62, seg: 14, m: STONE }),
      drumAt(0.36, 0.36, 0.02, 14, 0x3f7fb0, 0, 0.54, 0),
      ...SIDES.map((side) => boxAt(0.09, 1.25, 0.09, COMMONS.post, 0, 1.25, 0.48 * side, plank)),
      barBetween([0, 1.57, -0.6], [0, 1.57, 0.6], 0.045, COMMONS.log),
      boxAt(0.03, 0.2, 0.03, IRON_COLOR, 0, 1.48, 0.6),
      boxAt(0.03, 0.03, 0.14, IRON_COLOR, 0, 1.39, 0.66),
      tubeBetween([0, 1.55, 0], [0, 0.9, 0], 0.012, 0.012, 0xc8b088, 4),
      ...bucket(0, 0.7, 0),
      ...pyramidRoof(0.6, 1.05, 0.42, 1.84, COMMONS.slate, { rows: 3, over: 0.12, m: SLATE }),
      ...bucket(0.62, 0, -0.2),
    ],
    { x, y: 0.06, z },
  );
}

/**
 * An octagon around the origin. Posts, beams and railing all follow from `corner`, so the deck,
 * roof and eave ring, which have radii of their own, must be kept wide enough if `r` changes.
 */
export function pavilion(x: number, z: number): BufferGeometry[] {
  const r = 0.66;
  // Corner k lies at (k + 0.5) times 45 degrees. Asking for corner 8 comes round to corner 0,
  // which closes the ring without a special case.
  const corner = (k: number, y: number, radius = r): Point3 => ringPoint(((k + 0.5) * Math.PI) / 4, radius, y);
  // An eight-sided drum has a corner on the z axis by default; an eighth of pi brings its corners
  // under the posts.
  const turned = { ry: Math.PI / 8 };
  const parts = [
    drumAt(0.78, 0.84, 0.16, 8, COMMONS.stone, 0, 0.08, 0, { ...turned, m: STONE }),
    drumAt(0.7, 0.7, 0.04, 8, 0x9a7048, 0, 0.17, 0, { ...turned, m: PLANK }),
    ...pyramidRoof(1.32, 1.32, 0.95, 1.79, COMMONS.slate, { sides: 8, rows: 4, over: 0.22, m: SLATE, ry: Math.PI / 8 }),
    drumAt(0.86, 0.88, 0.05, 8, shadeColor(COMMONS.slate, 0.75), 0, 1.8, 0, turned),
    ballAt(0.08, GOLD, 0, 2.77, 0),
    coneAt(0.025, 0.22, 6, GOLD, 0, 2.94, 0),
    drumAt(0.3, 0.3, 0.04, 12, 0x9a6a3a, 0, 0.6, 0, plank),
    drumAt(0.05, 0.09, 0.42, 7, COMMONS.post, 0, 0.39, 0),
    drumAt(0.035, 0.03, 0.08, 7, 0xd8d0c0, 0.1, 0.66, 0.06),
    drumAt(0.035, 0.03, 0.08, 7, 0x8a6a4a, -0.1, 0.66, -0.08),
    ...[0.5, 2.6].flatMap((a, k) => ringSet(logStool(0.25, 40 + k), a, 0.45, 0.18)),
    tubeBetween([0, 1.9, 0], [0, 1.48, 0], 0.008, 0.008, IRON_COLOR, 3),
    ...hungLantern(0, 1.37, 0),
  ];
  for (let k = 0; k < 8; k++) {
    // Each bay spans from one post to the next and owns the first of the two, so no post is built
    // twice. A post reaches from 0.17, within the deck, to 1.77, the line of the beams.
    const [post, next] = [corner(k, 0), corner(k + 1, 0)];
    const at = ([px, , pz]: Point3, y: number): Point3 => [px, y, pz];
    parts.push(
      boxAt(0.07, 1.6, 0.07, COMMONS.post, post[0], 0.97, post[2], { ry: -((k + 0.5) * Math.PI) / 4, m: PLANK }),
      barBetween(at(post, 1.77), at(next, 1.77), 0.045, COMMONS.post, 4, PLANK),
      barBetween(
        at(post, 1.55),
        at([0.75 * post[0] + 0.25 * next[0], 0, 0.75 * post[2] + 0.25 * next[2]], 1.75),
        0.02,
        COMMONS.post,
        4,
      ),
    );
    // Open toward the fire.
    if (Math.cos(((k + 1) * Math.PI) / 4 - 1.75 * Math.PI) > 0.8) continue;
    // Bay k is centred at (k + 1) times 45 degrees. Bay 6 lies at 315, where the cosine is 1, and
    // gets no railing; bays 5 and 7 give about 0.71 and keep theirs.
    parts.push(barBetween(at(post, 0.62), at(next, 0.62), 0.028, COMMONS.plank, 5, PLANK));
    for (const share of [0.33, 0.67]) {
      // Two balusters at about a third and two thirds of the bay; centred at 0.4 and 0.44 long,
      // they fill the height from the deck to the rail at 0.62.
      const [bx, , bz] = [post[0] + (next[0] - post[0]) * share, 0, post[2] + (next[2] - post[2]) * share];
      parts.push(drumAt(0.018, 0.018, 0.44, 5, COMMONS.plank, bx, 0.4, bz));
    }
  }
  return placeParts(parts, { x, y: 0.08, z });
}

/**
 * The point given is the middle of the glass, not the hook: the plate sits 0.09 below and the cap
 * starts at the upper edge. The four-sided cap needs its eighth of a turn to line up with the
 * square glass.
 */
const hungLantern = (x: number, y: number, z: number): BufferGeometry[] => [
  boxAt(0.13, 0.02, 0.13, IRON_COLOR, x, y - 0.09, z),
  boxAt(0.1, 0.17, 0.1, COMMONS.lantern, x, y, z, { m: GLASS }),
  coneAt(0.1, 0.08, 4, IRON_COLOR, x, y + 0.125, z, { ry: Math.PI / 4 }),
];

/** Its lantern hangs toward -`side` along z. */
export const lanternPost = (x: number, z: number, side: number, h: number): BufferGeometry[] => [
  boxAt(0.26, 0.22, 0.26, COMMONS.stone, x, 0.17, z, stone),
  boxAt(0.12, h, 0.12, COMMONS.post, x, 0.2 + h / 2, z, plank),
  boxAt(0.18, 0.06, 0.18, COMMONS.post, x, 0.22 + h, z, plank),
  ballAt(0.07, GOLD, x, h + 0.32, z),
  boxAt(0.03, 0.03, 0.4, IRON_COLOR, x, h - 0.05, z - 0.24 * side),
  boxAt(0.01, 0.12, 0.01, IRON_COLOR, x, h - 0.1, z - 0.36 * side),
  ...hungLantern(x, h - 0.3, z - 0.36 * side),
];

/**
 * Faces +x: the notes are pinned on that side only. The two rails lie 0.34 above and below the
 * middle of the board.
 */
export const commonsBoard = (x: number, z: number): BufferGeometry[] =>
  placeParts(
    [
      ...SIDES.flatMap((side) => [
        boxAt(0.09, 1.6, 0.09, COMMONS.post, 0, 0.8, 0.42 * side, plank),
        boxAt(0.22, 0.14, 0.22, COMMONS.stone, 0, 0.07, 0.42 * side, stone),
        boxAt(0.07, 0.06, 0.94, COMMONS.post, 0, 1.1 + 0.34 * side, 0, plank),
      ]),
      boxAt(0.06, 0.66, 0.86, 0x9a7048, 0, 1.1, 0, plank),
      ...pyramidRoof(0.2, 1, 0.32, 1.62, COMMONS.slate, { rows: 2, over: 0.1, m: SLATE }),
      ...[0xf4ecd8, 0xfff4c0, 0xf4ecd8, 0xe8d8ff].flatMap((color, k) => {
        // Notes 0 and 1 hang in the upper row at 1.24, 2 and 3 in the lower at 0.97; odd ones go
        // to +z. Their tilt runs from -0.18 to 0.18 radians.
        const [y, nz] = [1.1 + (k < 2 ? 0.14 : -0.13), k % 2 ? 0.2 : -0.2];
        return [
          boxAt(0.01, 0.17, 0.22, color, 0.04, y, nz, { rx: 0.12 * (k - 1.5) }),
          ballAt(0.014, 0xc83a3a, 0.05, y + 0.06, nz),
        ];
      }),
    ],
    { x, y: 0.08, z },
  );

/** Pennants or lanterns on a string between two points. */
export function pennantString(a: Point3, b: Point3, sag: number, lanterns = false, seed = 0): BufferGeometry[] {
  // One piece per 0.32 of level distance, but at least four, so that even a short string sags in a
  // curve. Ends 3.2 apart give 10 pieces and 9 pennants.
  const count = Math.max(4, Math.round(Math.hypot(b[0] - a[0], b[2] - a[2]) / 0.32));
  const points = Array.from({ length: count + 1 }, (_, k) => hangingPoint(a, b, sag, k / count));
  // A positive turn around y carries +x toward -z, hence the minus: it lays the width of the cloth
  // along the string.
  const turn = -Math.atan2(b[2] - a[2], b[0] - a[0]);
  // Hangs from its upper edge at y = 0, which is the string itself, with the tip 0.2 below.
  const cloth = [[-0.09, 0], [0, -0.2], [0.09, 0]] as const; // biome-ignore format: a pennant
  return points.flatMap((point, k) => {
    const next = points[k + 1];
    // The last point closes the piece before it and starts none, so it adds nothing.
    if (!next) return [];
    const parts = [tubeBetween(point, next, 0.012, 0.012, COMMONS.string, 3)];
    // The first point is where the string is tied. Together with the bare last point this keeps
    // pennants and lanterns off both fastenings.
    if (k === 0) return parts;
    const [x, y, z] = point;
    if (lanterns)
      parts.push(
        ballAt(0.06, COMMONS.lantern, x, y - 0.07, z, { m: GLASS }),
        drumAt(0.03, 0.04, 0.03, 6, IRON_COLOR, x, y - 0.01, z),
      );
    else
      parts.push(
        prismPart(cloth, 0.012, COMMONS.pennants[(k + seed) % COMMONS.pennants.length] ?? GOLD_COLOR, {
          x,
          y,
          z,
          ry: turn,
          m: CLOTH,
        }),
      );
    return parts;
  });
}
