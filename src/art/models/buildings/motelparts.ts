/*
 * Builds the pieces from which the caravanserai is put together: arched openings, room blocks,
 * arcades, roof ornaments, animals and yard goods. Each function returns new geometries and keeps
 * no state, and variation in colour comes from seeds or positions. Pieces for a wall are made
 * around the origin with the wall at x 0 and are turned and moved by the caller, while roof and
 * yard pieces mostly take their place as arguments. archPoints is the common base of the arches:
 * archedDoorway outlines its openings with it, and archHalfAt measures the same point list.
 */
import { type BufferGeometry, SphereGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GOLD_COLOR, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals, prismPart } from './kit/solids';
import { stripedAwning } from './kit/walls';
import {
  MOTEL_ACCENT,
  MOTEL_CAMEL,
  MOTEL_CLOTH_A,
  MOTEL_CLOTH_B,
  MOTEL_DADO,
  MOTEL_DOOR,
  MOTEL_EARTH,
  MOTEL_FOOT,
  MOTEL_SHADOW,
  MOTEL_TILE,
  MOTEL_TILE_2,
  MOTEL_TIMBER,
  MOTEL_TRIM,
  MOTEL_WALL,
} from './motelcolors';
import { ringSet } from './towerdeck';

/** Rooms, arcades, camels and tents of the caravanserai. What has a front looks along +x. */

const { ADOBE, CLOTH, LOG, PLANK, SOIL, STONE, TILE } = DETAIL_MAT;
/**
 * carpetRack centres three entries on its rail and takes its rolls from the first two; a fourth
 * would hang at z 0.6, outside the posts at 0.475.
 */
const CARPETS = [0x9a2a3a, 0x2a4a8a, 0x3a7a4a] as const;

/** Half a ball that stands on its rim. */
const domeCap = (
  r: number,
  color: number,
  y: number,
  stretch = 1,
  sides = 11,
  rings = 5,
  m: number = ADOBE,
): BufferGeometry =>
  coloredMesh(new SphereGeometry(r, sides, rings, 0, 2 * Math.PI, 0, RIGHT_ANGLE), color, { y, sy: stretch, m });

// Openings

/** A pointed arch over the half-width, as (z, y) from the right foot of the arch over its apex to the left one. */
export function archPoints(half: number, spring: number): [number, number][] {
  // The rise depends on the width alone, so callers set the apex through the spring: half 0.55 and
  // spring 1.2 give 1.2 + 0.6325 = 1.8325.
  const rise = 1.15 * half;
  return Array.from({ length: 11 }, (_, k): [number, number] => {
    // Falls from 1 at the right foot (k 0) to 0 at the apex (k 5) and climbs back to 1 at the left
    // foot, so both halves mirror each other. archHalfAt and the portal rely on these eleven
    // points and their order.
    const t = Math.abs(k - 5) / 5;
    const z = half * Math.sin(t * RIGHT_ANGLE) ** 0.92;
    return [k < 5 ? z : -z, spring + rise * Math.cos(t * RIGHT_ANGLE) ** 1.12];
  });
}

/** Half the width of an arch at a height. */
export function archHalfAt(points: readonly (readonly [number, number])[], y: number): number {
  // Walks the right half only, where heights rise from point to point, and interpolates in the
  // first segment that reaches y. The height should not lie below the spring: there the first
  // segment is simply extended and yields more than the half-width.
  for (let k = 0; k < 5; k++) {
    const [[z0, y0], [z1, y1]] = [points[k], points[k + 1]] as [[number, number], [number, number]];
    if (y <= y1) return z0 + ((z1 - z0) * (y - y0)) / (y1 - y0);
  }
  // Above the apex there is no opening left.
  return 0;
}

/** Stands on its threshold. */
export function archedDoorway(w: number, high: number, fill: number, frame = MOTEL_TRIM): BufferGeometry[] {
  // The spring is worked out from the width without the frame, so the opening's apex lands exactly
  // on the given height and the frame grows around it. A door 0.42 wide and 0.8 high springs at
  // 0.5585, and its frame, 0.06 wider on each side, peaks at about 0.869. The height must exceed
  // 1.15 times half the width, or the arch would spring below the threshold.
  const arch = (grow: number): [number, number][] => {
    const half = w / 2 + grow;
    return [[-half, 0], [half, 0], ...archPoints(half, high - 1.15 * (w / 2))]; // biome-ignore format: one outline
  };
  // A dark fill stands for an open doorway and gets neither planks nor seam and knob.
  const leaf = fill !== MOTEL_SHADOW;
  // The frame is a full plate, not a ring. The fill has the same thickness but sits 0.013 further
  // out, so it covers the middle and leaves the frame as a border.
  return [
    prismPart(arch(0.06), 0.04, frame, { x: 0.012, ry: -RIGHT_ANGLE, m: ADOBE }),
    prismPart(arch(0), 0.04, fill, { x: 0.025, ry: -RIGHT_ANGLE, m: leaf ? PLANK : 0 }),
    ...(leaf
      ? [
          boxAt(0.02, high * 0.8, 0.02, shadeColor(fill, 0.6), 0.045, high * 0.4, 0),
          ballAt(0.025, GOLD_COLOR, 0.05, 0.42 * high, 0.06),
        ]
      : []),
  ];
}

/** A small window with a wooden grille. */
export const roomWindow = (w = 0.3, h = 0.36): BufferGeometry[] => [
  boxAt(0.05, h + 0.1, w + 0.1, MOTEL_TRIM, 0.012, 0, 0, { m: ADOBE }),
  boxAt(0.05, h, w, 0xffd890, 0.02, 0, 0, { m: DETAIL_MAT.GLASS }),
  ...[-0.25, 0, 0.25].map((share) => boxAt(0.03, h, 0.025, MOTEL_TIMBER, 0.045, 0, share * w)),
  ...[-0.2, 0.2].map((share) => boxAt(0.03, 0.025, w, MOTEL_TIMBER, 0.045, share * h, 0)),
  boxAt(0.1, 0.05, w + 0.14, MOTEL_TRIM, 0.04, -h / 2 - 0.04, 0, { m: ADOBE }),
];

// Masses

type Block = readonly [x0: number, x1: number, z0: number, z1: number];
/**
 * Signs, not positions: roomBlock multiplies them by half its width and depth to find the corner.
 */
export type Corner = readonly [x: 1 | -1, z: 1 | -1];

/** Rooms under a flat roof of earth, with slim turrets on chosen corners. */
export function roomBlock([x0, x1, z0, z1]: Block, high: number, turrets: readonly Corner[], seed: number, base = 0) {
  // Bounds must run from low to high, or the sizes turn negative.
  const [w, d, x, z] = [x1 - x0, z1 - z0, (x0 + x1) / 2, (z0 + z1) / 2];
  const top = base + high;
  const clay = { m: ADOBE };
  // The roof layers follow from the wall top: the cornice ends 0.06 above it, the earth 0.08 and
  // the parapet 0.26. Whatever stands on the roof therefore starts at height plus 0.08, as the
  // 1.63 for a range 1.55 high.
  const parts = [
    boxAt(w, high, d, jitterColor(MOTEL_WALL, seed, 0.03), x, base + high / 2, z, clay),
    boxAt(w + 0.05, 0.09, d + 0.05, MOTEL_TILE, x, top - 0.13, z, { m: TILE }),
    boxAt(w + 0.14, 0.08, d + 0.14, MOTEL_TRIM, x, top + 0.02, z, clay),
    boxAt(w - 0.1, 0.02, d - 0.1, MOTEL_EARTH, x, top + 0.07, z, { m: SOIL }),
    ...SIDES.flatMap((side) => [
      boxAt(w + 0.1, 0.2, 0.09, MOTEL_WALL, x, top + 0.16, z + side * (d / 2 + 0.02), clay),
      boxAt(0.09, 0.2, d + 0.1, MOTEL_WALL, x + side * (w / 2 + 0.02), top + 0.16, z, clay),
    ]),
  ];
  // Dado and footing have fixed heights near the ground, so a block that stands on another one
  // goes without them.
  if (base === 0) {
    parts.push(
      boxAt(w + 0.04, 0.42, d + 0.04, MOTEL_DADO, x, 0.29, z, clay),
      boxAt(w + 0.14, 0.16, d + 0.14, MOTEL_FOOT, x, 0.08, z, { m: STONE }),
    );
  }
  // Each turret is centred 0.03 outside its corner and so shows on both walls. Its shaft ends 0.36
  // above the wall top, 0.1 over the parapet, and the little dome comes on top.
  for (const [sx, sz] of turrets) {
    const [tx, tz] = [x + sx * (w / 2 + 0.03), z + sz * (d / 2 + 0.03)];
    const shaft = [
      drumAt(0.13, 0.17, high + 0.36, 7, jitterColor(MOTEL_TRIM, 3 * tx + tz, 0.03), 0, (high + 0.36) / 2, 0, clay),
      domeCap(0.13, MOTEL_TRIM, high + 0.36, 1, 7, 3),
      drumAt(0.155, 0.155, 0.05, 7, MOTEL_TILE, 0, high - 0.13, 0, { m: TILE }),
    ];
    // The shaft is made from y 0 upwards and lifted by base here, so an upper storey's turrets
    // start at its own floor.
    parts.push(...placeParts(shaft, { x: tx, y: base, z: tz }));
  }
  return parts;
}

/** Doors and windows in turn, under beam ends. */
export function roomFront(length: number, high: number, phase: number): BufferGeometry[] {
  // Bays are about 0.85 wide, rounded to whole ones and at least one. A length of 4.3 gives 5
  // bays: with phase 0 the doors take bays 0, 2 and 4 and the windows 1 and 3, while phase 1 swaps
  // them.
  const bays = Math.max(1, Math.round(length / 0.85));
  const beams = Math.max(2, Math.round(length / 0.62));
  // Centre of slot k when the length is cut into equal slots around 0: for 5 slots on 4.3 the
  // first lies at (0.1 - 0.5) * 4.3 = -1.72. Doors and beams use it with their own counts, so
  // beams need not line up with doors.
  const slot = (k: number, count: number) => ((k + 0.5) / count - 0.5) * length;
  return [
    ...Array.from({ length: bays }, (_, k) =>
      (k + phase) % 2 === 0
        ? placeParts(archedDoorway(0.42, 0.8, MOTEL_DOOR), { y: 0.04, z: slot(k, bays) })
        : placeParts(roomWindow(), { y: 0.56 * high, z: slot(k, bays) }),
    ).flat(),
    ...Array.from({ length: beams }, (_, k) =>
      boxAt(0.2, 0.07, 0.07, jitterColor(MOTEL_TIMBER, k, 0.1), 0.08, high - 0.32, slot(k, beams), { m: LOG }),
    ),
  ];
}

/** A shaded walk in front of the rooms. */
export function arcade(length: number, awning: readonly [number, number], seed: number): BufferGeometry[] {
  // Rounding keeps the spacing near 0.62: 3 gives 5 bays of 0.6, and 1.63 gives 3 of 0.543. The
  // doorways with their frames are 0.54 wide, so a much tighter spacing would make them overlap.
  const bays = Math.max(1, Math.round(length / 0.62));
  const parts = [
    boxAt(0.5, 0.06, length + 0.08, jitterColor(MOTEL_TRIM, seed, 0.04), 0.22, 1.06, 0, { m: ADOBE }),
    boxAt(0.06, 0.08, length + 0.08, MOTEL_TIMBER, 0.455, 1.02, 0, { m: PLANK }),
    ...placeParts(stripedAwning(length + 0.06, 0.32, awning, 0.16), { x: 0.44, y: 1.08 }),
  ];
  // Runs to bays inclusive, because a row of n bays needs n + 1 columns. The first and last stand
  // exactly at the two ends of the length.
  for (let k = 0; k <= bays; k++) {
    const z = (k / bays - 0.5) * length;
    parts.push(
      drumAt(0.045, 0.055, 1.02, 5, MOTEL_TRIM, 0.4, 0.51, z, { m: STONE }),
      boxAt(0.13, 0.07, 0.13, MOTEL_TILE, 0.4, 1, z),
    );
    // The dark arches sit on the wall half a bay past each column; the last column has no bay
    // after it.
    if (k < bays)
      parts.push(...placeParts(archedDoorway(0.42, 0.84, MOTEL_SHADOW), { y: 0.06, z: z + length / bays / 2 }));
  }
  return parts;
}

// On the roofs

export const cupola = (x: number, z: number, base: number, r: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.88 * r, 0.94 * r, 0.26, 8, MOTEL_TRIM, 0, 0.13, 0, { m: ADOBE }),
      drumAt(0.92 * r, 0.92 * r, 0.06, 8, MOTEL_TILE_2, 0, 0.2, 0, { m: TILE }),
      domeCap(r, MOTEL_TILE, 0.26, 1.25, 11, 5, TILE),
      drumAt(0.2 * r, 0.3 * r, 0.05, 7, GOLD_COLOR, 0, 0.26 + 1.22 * r, 0),
      ballAt(0.055, GOLD_COLOR, 0, 0.36 + 1.25 * r, 0),
      drumAt(0.012, 0.016, 0.34, 5, GOLD_COLOR, 0, 0.42 + 1.25 * r, 0),
      coneAt(0.045, 0.14, 6, GOLD_COLOR, 0, 0.64 + 1.25 * r, 0),
    ],
    { x, y: base, z },
  );

/**
 * Everything is measured down from the top. The dark slots reach to 0.54 below it, so the height
 * has to stay above that or they would sink into the roof; they stand 0.01 proud of the walls to
 * remain visible. The colour seed comes from the position.
 */
export const windCatcher = (x: number, z: number, base: number, high = 0.95): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.42, high, 0.58, jitterColor(MOTEL_WALL, x + z, 0.03), 0, high / 2, 0, { m: ADOBE }),
      boxAt(0.46, 0.06, 0.62, MOTEL_TILE, 0, high - 0.08, 0, { m: TILE }),
      boxAt(0.54, 0.08, 0.7, MOTEL_TRIM, 0, high + 0.03, 0, { m: ADOBE }),
      boxAt(0.3, 0.1, 0.46, MOTEL_TRIM, 0, high + 0.12, 0, { m: ADOBE }),
      ...SIDES.flatMap((side) => [
        ...SIDES.map((z2) => boxAt(0.03, 0.36, 0.13, MOTEL_SHADOW, 0.205 * side, high - 0.36, 0.13 * z2)),
        boxAt(0.16, 0.36, 0.03, MOTEL_SHADOW, 0, high - 0.36, 0.285 * side),
      ]),
    ],
    { x, y: base, z },
  );

/** A skylight under a little dome. */
export const roofLight = (x: number, z: number, base: number, r = 0.28): BufferGeometry[] =>
  placeParts(
    [
      drumAt(r, 1.06 * r, 0.08, 10, MOTEL_TRIM, 0, 0.04, 0, { m: ADOBE }),
      domeCap(0.9 * r, MOTEL_WALL, 0.07, 0.8, 10, 4),
      ballAt(0.035, GOLD_COLOR, 0, 0.09 + 0.72 * r, 0),
    ],
    { x, y: base, z },
  );

/** Over a parapet. */
export const hangingRug = (color: number, w = 0.5, h = 0.62): BufferGeometry[] => [
  boxAt(0.03, h, w, color, 0.015, -0.12, 0, { m: CLOTH }),
  boxAt(0.035, 0.72 * h, 0.66 * w, mixColor(color, MOTEL_ACCENT, 0.55), 0.015, -0.12, 0, { m: CLOTH }),
  boxAt(0.04, 0.3 * h, 0.24 * w, color, 0.015, -0.12, 0, { m: CLOTH }),
  boxAt(0.16, 0.03, w, color, -0.05, h / 2 - 0.12, 0, { m: CLOTH }),
];

/**
 * Hangs on a wall at x 0 with its floor at y 0 and the brackets below. The slats lie in front of a
 * dark panel, at x 0.33 against 0.31, which makes the solid panel read as a lattice. Upright slats
 * take sixths of the length without the two ends, where the side boards are.
 */
export function latticeBalcony(length: number, high: number): BufferGeometry[] {
  const wood = 0x7a4a26;
  const plank = { m: PLANK };
  return [
    boxAt(0.34, 0.07, length, wood, 0.17, 0, 0, plank),
    boxAt(0.4, 0.07, length + 0.06, wood, 0.17, high, 0, plank),
    boxAt(0.02, high - 0.1, length - 0.1, 0x3a2416, 0.31, high / 2, 0),
    ...SIDES.flatMap((side) => [
      boxAt(0.34, high, 0.05, wood, 0.17, high / 2, side * (length / 2 - 0.025), plank),
      boxAt(0.05, 0.32, 0.06, wood, 0.12, -0.14, side * 0.36 * length, { rz: -0.6 }),
    ]),
    ...[1, 2, 3, 4, 5].map((k) => boxAt(0.02, high, 0.025, 0x9a6438, 0.33, high / 2, (k / 6 - 0.5) * length)),
    ...[1, 2, 3].map((k) => boxAt(0.02, 0.025, length, 0x9a6438, 0.33, (k * high) / 4, 0)),
    boxAt(0.48, 0.05, length + 0.14, MOTEL_TILE, 0.2, high + 0.06, 0, { m: TILE }),
    boxAt(0.204, 0.12, 0.6 * length, MOTEL_TRIM, 0.136, high + 0.14, 0, { m: ADOBE }),
  ];
}

// In the yard

export function camel(coat = MOTEL_CAMEL, cloth = MOTEL_CLOTH_B, lying = false): BufferGeometry[] {
  // Height of the body's centre. Trunk, neck, head, blanket and tail are offsets from it, so lying
  // down lowers them all by 0.4, and only the legs need a case of their own.
  const y = lying ? 0.42 : 0.82;
  const dark = shadeColor(coat, 0.78);
  const parts = [
    ballAt(0.3, coat, 0, y, 0, { sx: 1.45, sy: 0.78 }),
    ballAt(0.21, coat, -0.04, y + 0.22, 0),
    boxAt(0.42, 0.34, 0.62, cloth, -0.04, y + 0.02, 0, { m: CLOTH }),
    boxAt(0.44, 0.05, 0.64, GOLD_COLOR, -0.04, y - 0.15, 0),
    boxAt(0.2, 0.04, 0.64, mixColor(cloth, MOTEL_ACCENT, 0.6), -0.04, y + 0.06, 0),
    ...SIDES.map((side) => boxAt(0.2, 0.24, 0.12, 0x2a5aa8, -0.3, y - 0.04, 0.3 * side, { m: CLOTH })),
    drumAt(0.08, 0.12, 0.42, 5, coat, 0.5, y + 0.14, 0, { rz: -1 }),
    drumAt(0.06, 0.085, 0.34, 5, coat, 0.66, y + 0.42, 0, { rz: -0.25 }),
    ballAt(0.09, coat, 0.74, y + 0.6, 0, { sx: 1.9 }),
    ballAt(0.06, dark, 0.88, y + 0.57, 0),
    ...SIDES.flatMap((side) => [
      coneAt(0.025, 0.08, 4, dark, 0.66, y + 0.7, 0.06 * side),
      boxAt(0.04, 0.04, 0.02, 0x1a1a1a, 0.79, y + 0.64, 0.075 * side),
    ]),
    boxAt(0.03, 0.16, 0.17, cloth, 0.8, y + 0.6, 0),
    ballAt(0.03, cloth, 0.62, y + 0.32, 0.08),
    drumAt(0.015, 0.025, 0.34, 4, dark, -0.48, y - 0.08, 0, { rz: -0.35 }),
  ];
  // Both loops run over the signs, which gives a leg at each front, back, left and right pairing.
  for (const end of SIDES) {
    for (const side of SIDES) {
      if (lying) parts.push(boxAt(0.42, 0.11, 0.1, dark, 0.25 * end + 0.05, 0.08, 0.18 * side));
      else {
        // The upper leg hangs from the body, from 0.27 to 0.65 at y 0.82, while the lower leg and
        // hoof have fixed heights from the ground. Another standing height would pull the two
        // apart at the knee or push them together.
        parts.push(
          drumAt(0.07, 0.05, 0.38, 5, coat, 0.26 * end, y - 0.36, 0.12 * side),
          drumAt(0.04, 0.035, 0.36, 5, dark, 0.26 * end, 0.2, 0.12 * side),
          boxAt(0.1, 0.03, 0.09, MOTEL_SHADOW, 0.26 * end, 0.015, 0.12 * side),
        );
      }
    }
  }
  return parts;
}

/**
 * The cross-section lies in x and y and is drawn out along z, so w spans the tent from back to
 * front, and the opening with its awning is at +x.
 */
export function caravanTent(w: number, length: number): BufferGeometry[] {
  const section = [[-w / 2, 0], [w / 2, 0], [w / 2, 0.5], [0, 0.95], [-w / 2, 0.5]] as const; // biome-ignore format: one tent
  const slice = length / 5;
  // Five slices in turn light and dark, both ends light. Each is 1 % longer than its share, so
  // neighbours overlap slightly and leave no crack: for a length of 1.25 the step is 0.25 and the
  // slice 0.2525.
  return [
    ...[0, 1, 2, 3, 4].map((k) =>
      prismPart(section, 1.01 * slice, k % 2 ? 0x5a3c2e : 0xe4cc9c, { z: (k - 2) * slice, m: CLOTH }),
    ),
    drumAt(0.03, 0.03, 0.98, 6, MOTEL_TIMBER, 0, 0.5, 0),
    boxAt(0.02, 0.42, 0.55 * length, MOTEL_SHADOW, w / 2 + 0.005, 0.23, 0),
    boxAt(0.5, 0.025, 0.62 * length, 0xe4cc9c, w / 2 + 0.24, 0.62, 0, { rz: -0.25, m: CLOTH }),
    boxAt(0.02, 0.09, 0.62 * length, MOTEL_CLOTH_B, w / 2 + 0.48, 0.53, 0, { m: CLOTH }),
    ...SIDES.flatMap((side) => [
      drumAt(0.018, 0.02, 0.56, 5, MOTEL_TIMBER, w / 2 + 0.47, 0.28, 0.28 * length * side),
      drumAt(0.006, 0.006, 0.5, 3, 0xc8b088, w / 2 + 0.56, 0.3, (0.28 * length + 0.06) * side, { rx: -0.9 * side }),
    ]),
  ];
}

/** Leans toward +x. */
export function palm(x: number, z: number, s = 1): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  // The end of the trunk so far; each segment starts here.
  let [px, py] = [0, 0];
  const long = 0.36 * s;
  for (let k = 0; k < 7; k++) {
    // The lean grows from 0.04 to 0.112 radians over the seven segments, which curves the trunk.
    // The angle also stands in for its own sine. At s 1 the top ends about 0.19 to the side and
    // 2.47 up.
    const bend = 0.04 + 0.012 * k;
    const [nx, ny] = [px + bend * long, py + 0.98 * long];
    parts.push(
      drumAt(
        0.065 * s - 0.003 * k,
        0.08 * s - 0.003 * k,
        1.04 * long,
        6,
        jitterColor(0x8a6a44, k, 0.1),
        (px + nx) / 2,
        (py + ny) / 2,
        0,
        {
          rz: -bend,
          m: LOG,
        },
      ),
    );
    // Moves on only after the segment is pushed, since its centre is the midpoint of old and new
    // end.
    [px, py] = [nx, ny];
  }
  // Built around the origin and moved to the trunk's end as a whole, so it follows any change in
  // the curve.
  const crown: BufferGeometry[] = [];
  // Eight fronds, an eighth of a turn apart, with two pieces each: the inner one tilts up, the
  // outer one, further out, droops.
  for (let k = 0; k < 8; k++) {
    const color = k % 2 ? 0x3e8a3a : 0x52a046;
    crown.push(
      ...ringSet(
        [boxAt(0.5 * s, 0.025, 0.16 * s, color, 0, 0, 0, { rz: 0.18 })],
        (k * Math.PI) / 4 + 0.3,
        0.24 * s,
        0.06,
      ),
      ...ringSet(
        [boxAt(0.42 * s, 0.025, 0.13 * s, shadeColor(color, 0.92), 0, 0, 0, { rz: -0.6 })],
        (k * Math.PI) / 4 + 0.3,
        0.64 * s,
        0,
      ),
    );
  }
  for (let k = 0; k < 4; k++)
    crown.push(...ringSet([ballAt(0.06 * s, 0x8a4a1a, 0, 0, 0)], k * RIGHT_ANGLE + 0.4, 0.08 * s, -0.06));
  // The crown is moved twice, first to the top of the trunk and then with it to the palm's place.
  return placeParts([...parts, ...placeParts(crown, { x: px, y: py })], { x, z });
}

export function carpetRack(x: number, z: number): BufferGeometry[] {
  const rolls = [[0.35, -0.25, CARPETS[0]], [0.38, 0.05, MOTEL_CLOTH_A], [0.33, 0.32, CARPETS[1]]] as const; // biome-ignore format: three rolls
  return placeParts(
    [
      ...SIDES.map((side) => drumAt(0.03, 0.035, 1.2, 6, MOTEL_TIMBER, 0, 0.6, 0.475 * side)),
      drumAt(0.02, 0.02, 1, 6, MOTEL_TIMBER, 0, 1.1, 0, { rx: RIGHT_ANGLE }),
      ...CARPETS.flatMap((color, k) => {
        // Gives -0.3, 0 and 0.3. Carpets 0.26 wide leave gaps of 0.04, and the outer edges at 0.43
        // stay inside the posts.
        const dz = 0.3 * (k - 1);
        // Each smaller layer is a little thicker than the one around it, so the pattern shows on
        // both sides without faces in the same plane.
        return [
          boxAt(0.02, 0.85, 0.26, color, 0, 0.68, dz, { m: CLOTH }),
          boxAt(0.025, 0.6, 0.16, mixColor(color, MOTEL_CLOTH_A, 0.55), 0, 0.68, dz, { m: CLOTH }),
          boxAt(0.03, 0.2, 0.06, MOTEL_ACCENT, 0, 0.68, dz, { m: CLOTH }),
        ];
      }),
      ...placeParts(stripedAwning(1.25, 0.45, [MOTEL_CLOTH_A, MOTEL_ACCENT], 0.18), { x: -0.1, y: 1.28 }),
      ...rolls.map(([dx, dz, color]) =>
        drumAt(0.07, 0.07, 0.5, 8, color, dx, 0.07, dz, { rz: RIGHT_ANGLE, ry: 0.2, m: CLOTH }),
      ),
    ],
    { x, z },
  );
}

/** A tied bale. */
export const goodsBundle = (x: number, z: number, color: number, turn: number, lift = 0): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.34, 0.28, 0.44, color, 0, 0.14, 0, { m: CLOTH }),
      boxAt(0.36, 0.29, 0.035, MOTEL_ACCENT, 0, 0.142, 0.1),
      boxAt(0.36, 0.29, 0.035, MOTEL_ACCENT, 0, 0.142, -0.1),
      boxAt(0.035, 0.3, 0.45, MOTEL_ACCENT, 0, 0.142, 0),
    ],
    { x, y: lift + 0.04, z, ry: turn },
  );

/**
 * The two body drums meet at y 0.24 with the same radius of 0.15, and the bright band around the
 * belly hides that seam.
 */
export const storageJar = (x: number, z: number, s = 1, color = 0xb8703e): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.15, 0.09, 0.24, 9, color, 0, 0.12, 0),
      drumAt(0.08, 0.15, 0.14, 9, color, 0, 0.31, 0),
      drumAt(0.1, 0.08, 0.05, 9, shadeColor(color, 0.85), 0, 0.4, 0),
      drumAt(0.155, 0.15, 0.03, 9, MOTEL_ACCENT, 0, 0.25, 0),
    ],
    { x, y: 0.04, z, s },
  );

/** Water for the camels. */
export const camelTrough = (x: number, z: number): BufferGeometry[] => [
  boxAt(0.24, 0.2, 0.56, MOTEL_FOOT, x, 0.14, z, { m: STONE }),
  boxAt(0.16, 0.02, 0.46, 0x3a9ac0, x, 0.24, z),
];

/** A carpet that lies on the ground. */
export const groundRug = (x: number, z: number, color: number, turn: number): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.8, 0.02, 0.5, color, 0, 0, 0, { m: CLOTH }),
      boxAt(0.66, 0.026, 0.36, mixColor(color, MOTEL_CLOTH_A, 0.55), 0, 0, 0, { m: CLOTH }),
      boxAt(0.34, 0.032, 0.16, color, 0, 0, 0, { m: CLOTH }),
    ],
    { x, y: 0.1, z, ry: turn },
  );

/** A rosette of tiles. */
export const tileRosette = (): BufferGeometry[] => [
  boxAt(0.03, 0.2, 0.2, MOTEL_ACCENT, 0, 0, 0),
  boxAt(0.03, 0.2, 0.2, MOTEL_ACCENT, 0, 0, 0, { rx: Math.PI / 4 }),
  flatNormals(drumAt(0.07, 0.07, 0.05, 8, MOTEL_TILE, 0, 0, 0, { rz: -RIGHT_ANGLE })),
];
