import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, marble, plank } from '../detail';
import { lathePart } from '../heroes/parts';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  GYM_ACCENT,
  GYM_BRONZE,
  GYM_BRONZE_DARK,
  GYM_BRONZE_LIGHT,
  GYM_CANVAS,
  GYM_DARK,
  GYM_FLOOR,
  GYM_MARBLE,
  GYM_PALE,
  GYM_PLATE,
  GYM_SHINGLE,
  GYM_STEEL,
  GYM_STONE,
} from './gymcolors';
import { GOLD_COLOR, IRON_COLOR, jitterColor, shadeColor, TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { gableRoof } from './kit/roofs';
import { cylinderAt, flatNormals } from './kit/solids';
import { signBoard, stripedAwning } from './kit/walls';
import { barBetween, ringSet } from './towerdeck';
import { crossBar, hoop, ringPoint } from './towerkit';

/** Weights, ropes and rings. What has a front looks along +x. */

const { CLOTH, LOG, MARBLE, PLANK, SOIL, STONE } = DETAIL_MAT;
const LEATHER = 0x8a4a2a;

// Walls

/** Pilasters with barred windows between them. */
export function pilasterWall(length: number, base: number, top: number): BufferGeometry[] {
  const bays = Math.max(1, Math.round(length / 0.95));
  const parts: BufferGeometry[] = [];
  for (let k = 0; k <= bays; k++) {
    const high = top - base - 0.06;
    parts.push(boxAt(0.07, high, 0.16, GYM_MARBLE, 0.03, base + high / 2, (k / bays - 0.5) * length, marble));
    if (k === bays) continue;
    const z = ((k + 0.5) / bays - 0.5) * length;
    parts.push(
      boxAt(0.05, 0.5, 0.38, GYM_MARBLE, 0.02, base + 1, z, marble),
      boxAt(0.06, 0.4, 0.28, 0x2e2420, 0.02, base + 1, z),
      ...[-0.08, 0, 0.08].map((dz) => boxAt(0.03, 0.4, 0.025, GYM_BRONZE, 0.06, base + 1, z + dz)),
      boxAt(0.09, 0.05, 0.44, GYM_PALE, 0.04, base + 0.73, z, marble),
    );
  }
  return parts;
}

/** A straight wall of the hall, along x or z. */
export function gymWall(
  length: number,
  axis: 'x' | 'z',
  x: number,
  z: number,
  base: number,
  top: number,
): BufferGeometry[] {
  const [w, d] = axis === 'x' ? [length, 0.2] : [0.2, length];
  return [
    boxAt(w, top - base, d, shadeColor(GYM_MARBLE, 0.95), x, (top + base) / 2, z, marble),
    boxAt(w + 0.04, 0.14, d + 0.04, GYM_PALE, x, base + 0.07, z, marble),
    boxAt(w + 0.03, 0.07, d + 0.03, GYM_ACCENT, x, top - 0.12, z),
  ];
}

/** The beam over a colonnade; the height is its top. */
export function architrave(length: number, axis: 'x' | 'z', x: number, z: number, top: number): BufferGeometry[] {
  const [w, d] = axis === 'x' ? [length, 0.28] : [0.28, length];
  return [
    boxAt(w, 0.26, d, GYM_MARBLE, x, top - 0.2, z, marble),
    boxAt(w + 0.04, 0.05, d + 0.04, GYM_ACCENT, x, top - 0.16, z),
    boxAt(w + 0.06, 0.08, d + 0.06, GYM_PALE, x, top - 0.04, z, marble),
  ];
}

// Weights

/** Lies along z. */
function barbell(x: number, y: number, z: number, length = 1.4, r = 0.24): BufferGeometry[] {
  return placeParts(
    [
      crossBar(0.03, length, GYM_STEEL, {}, 6),
      ...SIDES.flatMap((end) => {
        const at = end * (length / 2 - 0.2);
        return [
          crossBar(r, 0.08, GYM_PLATE, { z: at }, 12),
          crossBar(0.78 * r, 0.07, GYM_PLATE, { z: at + 0.075 * end }, 12),
          crossBar(0.3 * r, 0.09, 0x3a3a40, { z: at + 0.08 * end }, 8),
          crossBar(0.05, 0.05, GOLD_COLOR, { z: at - 0.08 * end }, 8),
        ];
      }),
    ],
    { x, y, z },
  );
}

export function weightRack(level: number): BufferGeometry[] {
  const hooks = level > 1 ? [0.85, 0.45] : [0.85];
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.11, 1.05, 0.11, TIMBER_COLOR, 0, 0.525, 0.45 * side, plank),
      boxAt(0.5, 0.08, 0.15, shadeColor(TIMBER_COLOR, 0.8), 0, 0.04, 0.45 * side, plank),
      ...hooks.map((y) => boxAt(0.16, 0.04, 0.05, IRON_COLOR, 0.06, y, 0.45 * side)),
    ]),
    boxAt(0.08, 0.08, 1, GYM_ACCENT, 0, 1.08, 0),
    ...barbell(0.08, 0.9, 0, 1.5, 0.27),
    ...(level > 1 ? barbell(0.08, 0.5, 0, 1.3, 0.2) : []),
  ];
}

const STONES = [0.3, 0.25, 0.21, 0.17, 0.13] as const;

/** Balls of stone in a row along z. */
export function liftingStones(count: number, length: number): BufferGeometry[] {
  const radii = STONES.slice(0, count);
  const gap = (length - 0.1 - radii.reduce((sum, r) => sum + 2 * r, 0)) / Math.max(1, count - 1);
  const parts = [
    boxAt(0.62, 0.16, length, 0x9a948a, 0, 0.08, 0, { m: STONE }),
    boxAt(0.68, 0.05, length + 0.06, 0xb4aea2, 0, 0.185, 0, { m: STONE }),
  ];
  let edge = 0.05 - length / 2;
  for (const [i, r] of radii.entries()) {
    parts.push(ballAt(r, jitterColor(GYM_STONE, 5 * i, 0.12), 0, 0.21 + 0.92 * r, edge + r, { m: STONE }));
    edge += 2 * r + gap;
  }
  return parts;
}

// Bags and ropes

function heavyBag(x: number, y: number, z: number, wide: number): BufferGeometry[] {
  return placeParts(
    [
      drumAt(wide, wide - 0.02, 0.85, 10, LEATHER, 0, 0, 0, { m: CLOTH }),
      drumAt(wide + 0.01, wide + 0.01, 0.07, 10, GYM_ACCENT, 0, 0.27, 0),
      drumAt(wide - 0.005, wide - 0.01, 0.07, 10, GYM_ACCENT, 0, -0.29, 0),
      ballAt(wide - 0.02, 0x7a4024, 0, -0.42, 0, { sy: 0.4 }),
    ],
    { x, y, z },
  );
}

export const punchingBag = (): BufferGeometry[] => [
  boxAt(0.5, 0.08, 0.5, shadeColor(TIMBER_COLOR, 0.8), 0, 0.04, 0, plank),
  boxAt(0.13, 2.1, 0.13, TIMBER_COLOR, 0, 1.05, 0, plank),
  boxAt(0.08, 0.08, 0.72, IRON_COLOR, 0, 2, 0.33),
  boxAt(0.07, 0.07, 0.44, TIMBER_COLOR, 0, 1.82, 0.16, { rx: -0.75 }),
  drumAt(0.012, 0.012, 0.32, 4, IRON_COLOR, 0, 1.83, 0.62),
  ...heavyBag(0, 1.25, 0.62, 0.22),
];

/** Two A-frames under a beam with ropes to climb. */
export function ropeFrame(): BufferGeometry[] {
  const parts = [
    drumAt(0.09, 0.09, 1.64, 7, GYM_DARK, 0, 2.64, 0, { rz: RIGHT_ANGLE, m: LOG }),
    drumAt(0.012, 0.012, 0.5, 4, IRON_COLOR, 0.3, 2.35, 0),
    ...heavyBag(0.3, 1.68, 0, 0.21),
  ];
  for (const side of SIDES) {
    parts.push(ballAt(0.12, GOLD_COLOR, 0.84 * side, 2.64, 0));
    for (const [leg, toward] of SIDES.entries()) {
      const color = jitterColor(WOOD_COLOR, 3 * side + leg, 0.08);
      parts.push(barBetween([0.6 * side, 0, 0.44 * toward], [0.6 * side, 2.6, 0], 0.07, color, 6));
    }
    for (const y of [0.6, 1.1, 1.6]) {
      parts.push(boxAt(0.06, 0.05, 0.88 * (1 - y / 2.6) + 0.04, shadeColor(WOOD_COLOR, 0.85), 0.6 * side, y, 0, plank));
    }
  }
  for (const x of [-0.34, -0.08]) {
    parts.push(drumAt(0.032, 0.032, 2.3, 5, 0xe0c080, x, 1.45, 0, { m: CLOTH }));
    for (const y of [0.55, 1.15, 1.75]) parts.push(ballAt(0.06, 0xb89858, x, y, 0));
  }
  return parts;
}

// The ring

export function gymRing(level: number, r: number): BufferGeometry[] {
  return level < 3 ? earthRing(level, r) : walledRing(level, r);
}

/** Ropes from post to post, but not where both stand on the way in. */
function ropesBetween(
  posts: readonly Point3[],
  open: number,
  heights: readonly number[],
  radius: number,
  color: number,
) {
  return posts.flatMap(([x, base, z], k) => {
    const [nx, , nz] = posts[(k + 1) % posts.length] as Point3;
    if (x > open && nx > open) return [];
    return heights.map((y) => barBetween([x, base + y, z], [nx, base + y, nz], radius, color, 4, CLOTH));
  });
}

function earthRing(level: number, r: number): BufferGeometry[] {
  const parts = [drumAt(r, r, 0.16, 26, GYM_FLOOR, 0, 0.08, 0, { m: SOIL })];
  const step = Math.PI / 8;
  for (let i = 0; i < 16; i++) {
    for (const course of [0, 1]) {
      const y = 0.09 + 0.15 * course;
      const [a, b] = [(i + 0.5 * course) * step, (i + 1 + 0.5 * course) * step];
      parts.push(
        barBetween(
          ringPoint(a, r + 0.08, y),
          ringPoint(b, r + 0.08, y),
          0.09,
          jitterColor(WOOD_COLOR, 3 * i + course, 0.12),
          6,
        ),
      );
    }
  }
  if (level < 2) return parts;
  const posts = Array.from({ length: 6 }, (_, k) => ringPoint((k * Math.PI) / 3 + Math.PI / 6, r + 0.3, 0));
  for (const [x, , z] of posts) {
    parts.push(drumAt(0.05, 0.06, 0.8, 6, TIMBER_COLOR, x, 0.4, z, plank), ballAt(0.07, GYM_ACCENT, x, 0.82, z));
  }
  return [...parts, ...ropesBetween(posts, 0.3, [0.66], 0.02, 0xd8b878)];
}

function walledRing(level: number, r: number): BufferGeometry[] {
  const grand = level >= 5;
  const high = grand ? 0.42 : 0.26;
  const m = grand ? MARBLE : STONE;
  const [wall, coping] = grand ? [GYM_MARBLE, GYM_PALE] : [0x9a948a, 0xb4aea2];
  const ring = (inner: number, outer: number, h: number, color: number, y: number, mat: number = m) =>
    cylinderAt(r + inner, r + outer, h, color, { y, seg: 32, m: mat });
  const parts = [
    ring(-0.06, 0.12, high, wall, 0),
    ring(-0.02, 0.16, 0.05, coping, high),
    drumAt(r - 0.04, r - 0.04, high - 0.02, 30, GYM_FLOOR, 0, (high - 0.02) / 2, 0, { m: SOIL }),
    cylinderAt(0.76 * r, 0.9 * r, 0.03, GYM_ACCENT, { y: high - 0.03, seg: 32, m: CLOTH }),
    drumAt(0.76 * r, 0.76 * r, 0.03, 30, GYM_CANVAS, 0, high - 0.015, 0, { m: CLOTH }),
  ];
  if (!grand) return parts;
  const posts = [0, 1, 2, 3].map((k) => ringPoint(Math.PI / 4 + k * RIGHT_ANGLE, r - 0.02, high));
  return [
    ...parts,
    ring(0.08, 0.28, 0.16, GYM_PALE, 0),
    ring(0.23, 0.29, 0.03, GOLD_COLOR, 0.16, 0),
    ring(0.12, 0.14, 0.06, GOLD_COLOR, high - 0.14, 0),
    ...posts.flatMap(([x, y, z]) => [
      drumAt(0.06, 0.075, 0.8, 8, GYM_BRONZE, x, y + 0.4, z),
      drumAt(0.1, 0.1, 0.06, 8, GYM_BRONZE_DARK, x, y + 0.03, z),
      ballAt(0.09, GOLD_COLOR, x, y + 0.84, z),
    ]),
    ...ropesBetween(posts, 0, [0.32, 0.62], 0.024, GYM_ACCENT),
  ];
}

// Statues and pillars

const TORSO = [[0.2, 0], [0.39, 0.12], [0.46, 0.34], [0.44, 0.62], [0.42, 0.82], [0.36, 1], [0.22, 1.13], [0, 1.18]] as const; // biome-ignore format: one outline

/** A strongman of bronze who presses a barbell over his head. */
export const strongman = (): BufferGeometry[] => [
  lathePart(TORSO, 16, GYM_BRONZE, { y: 0.26 }),
  drumAt(0.46, 0.47, 0.14, 16, GYM_ACCENT, 0, 0.55, 0),
  boxAt(0.06, 0.16, 0.18, GOLD_COLOR, 0.45, 0.55, 0),
  ballAt(0.13, GYM_BRONZE_LIGHT, 0.38, 0.82, 0, { sx: 0.4, sy: 0.5, sz: 1.6 }),
  crossBar(0.035, 1.5, GYM_BRONZE_LIGHT, { y: 1.74 }),
  ...SIDES.flatMap((side) => [
    drumAt(0.1, 0.085, 0.32, 7, GYM_BRONZE, 0, 0.2, 0.17 * side, { rx: -0.16 * side }),
    ballAt(0.12, GYM_BRONZE_DARK, 0.05, 0.05, 0.21 * side, { sx: 1.4, sy: 0.6 }),
    ballAt(0.045, 0x1e1610, 0.36, 1.09, 0.11 * side),
    boxAt(0.05, 0.035, 0.13, GYM_BRONZE_DARK, 0.35, 1.17, 0.11 * side, { rx: 0.25 * side }),
    drumAt(0.035, 0.05, 0.22, 6, GYM_BRONZE_DARK, 0.4, 0.97, 0.1 * side, { rx: 1.2 * side }),
    ballAt(0.045, GYM_BRONZE_DARK, 0.34, 1.02, 0.2 * side),
    ballAt(0.13, GYM_BRONZE, 0, 1.02, 0.38 * side),
    barBetween([0, 1.02, 0.38 * side], [0.02, 1.32, 0.56 * side], 0.1, GYM_BRONZE, 7, 0),
    ballAt(0.12, GYM_BRONZE_LIGHT, 0.02, 1.32, 0.56 * side),
    barBetween([0.02, 1.32, 0.56 * side], [0, 1.68, 0.46 * side], 0.085, GYM_BRONZE, 7, 0),
    ballAt(0.1, GYM_BRONZE, 0, 1.72, 0.46 * side),
    crossBar(0.27, 0.09, GYM_PLATE, { y: 1.74, z: 0.6 * side }, 12),
    crossBar(0.2, 0.08, GYM_PLATE, { y: 1.74, z: 0.69 * side }, 12),
    crossBar(0.07, 0.2, GOLD_COLOR, { y: 1.74, z: 0.66 * side }),
  ]),
];

export function pedestal(h: number, w = 1): BufferGeometry[] {
  return [
    boxAt(w, 0.14, w, GYM_PALE, 0, 0.07, 0, marble),
    boxAt(0.82 * w, 0.12, 0.82 * w, GYM_MARBLE, 0, 0.2, 0, marble),
    boxAt(0.62 * w, h, 0.62 * w, GYM_MARBLE, 0, 0.26 + h / 2, 0, marble),
    boxAt(0.76 * w, 0.12, 0.76 * w, GYM_PALE, 0, 0.32 + h, 0, marble),
    boxAt(0.68 * w, 0.06, 0.68 * w, GYM_ACCENT, 0, 0.41 + h, 0),
    ...[0, 1, 2, 3].flatMap((k) =>
      ringSet([boxAt(0.03, 0.7 * h, 0.44 * w, GYM_DARK, 0, 0, 0)], k * RIGHT_ANGLE, 0.315 * w, 0.26 + 0.5 * h),
    ),
    boxAt(0.04, 0.2, 0.34 * w, GOLD_COLOR, 0.34 * w, 0.26 + 0.55 * h, 0),
  ];
}

export function torchPillar(level: number): BufferGeometry[] {
  if (level < 4) {
    return [
      boxAt(0.46, 0.18, 0.46, GYM_PALE, 0, 0.09, 0, marble),
      boxAt(0.34, 0.8, 0.34, GYM_MARBLE, 0, 0.58, 0, marble),
      boxAt(0.42, 0.08, 0.42, GYM_PALE, 0, 1.02, 0, marble),
      ballAt(0.14, GOLD_COLOR, 0, 1.18, 0),
    ];
  }
  const parts = [
    boxAt(0.6, 0.22, 0.6, GYM_PALE, 0, 0.11, 0, marble),
    flatNormals(drumAt(0.2, 0.25, 1.54, 4, GYM_MARBLE, 0, 0.99, 0, { ry: Math.PI / 4, m: MARBLE })),
    boxAt(0.42, 0.12, 0.42, GYM_ACCENT, 0, 1.82, 0),
    boxAt(0.5, 0.1, 0.5, GYM_PALE, 0, 1.93, 0, marble),
    drumAt(0.27, 0.13, 0.24, 12, GYM_BRONZE, 0, 2.12, 0),
    hoop(0.27, 0.03, GYM_BRONZE_LIGHT, 2.24, {}, 14),
    ...placeParts(signBoard(1, 0.36, GYM_ACCENT, GOLD_COLOR), { x: 0.26, y: 1.15 }),
  ];
  if (level === 4) return [...parts, ballAt(0.16, GOLD_COLOR, 0, 2.3, 0)];
  return [
    ...parts,
    drumAt(0.24, 0.24, 0.02, 12, 0x5a2a14, 0, 2.24, 0),
    coneAt(0.16, 0.42, 7, 0xff6a1a, 0, 2.44, 0),
    coneAt(0.08, 0.34, 6, 0xffd860, 0.04, 2.44, 0.03),
    ...[0, 1, 2].flatMap((k) =>
      ringSet([coneAt(0.07, 0.24, 5, 0xff8a2a, 0, 0, 0, { rz: -0.25 })], (2 * Math.PI * k) / 3 + 0.4, 0.13, 2.36),
    ),
  ];
}

// The shed

export function gymSign(w: number, h: number): BufferGeometry[] {
  const plate = (z: number, tall: number, wide: number) => boxAt(0.05, tall * h, wide, GYM_PLATE, 0.04, 0, z * w);
  return [
    boxAt(0.06, h, w, GYM_CANVAS, 0, 0, 0, plank),
    ...SIDES.flatMap((side) => [
      boxAt(0.07, h + 0.08, 0.05, GYM_ACCENT, 0, 0, (side * w) / 2),
      boxAt(0.07, 0.05, w, GYM_ACCENT, 0, (side * h) / 2, 0),
      plate(0.22 * side, 0.62, 0.07),
      plate(0.29 * side, 0.44, 0.05),
    ]),
    boxAt(0.05, 0.04, 0.62 * w, GYM_PLATE, 0.035, 0, 0),
  ];
}

/** Open toward +x. */
export function gymShed(w: number, d: number): BufferGeometry[] {
  const parts = [
    boxAt(w + 0.1, 0.12, d + 0.1, shadeColor(TIMBER_COLOR, 0.85), 0, 0.06, 0, plank),
    boxAt(0.08, 1.3, d, WOOD_COLOR, 0.04 - w / 2, 0.77, 0, plank),
    boxAt(0.12, 0.12, d, TIMBER_COLOR, w / 2 - 0.06, 1.38, 0, plank),
    ...gableRoof(d, w, 0.78, 1.42, GYM_SHINGLE, {
      ridgeX: true,
      kind: 'shingle',
      over: 0.24,
      barge: TIMBER_COLOR,
      fill: WOOD_COLOR,
      fillM: PLANK,
    }),
    ...placeParts(gymSign(0.9, 0.36), { x: w / 2 + 0.2, y: 1.8 }),
    ...placeParts(stripedAwning(d - 0.1, 0.6, [GYM_ACCENT, GYM_CANVAS], 0.28), { x: w / 2 + 0.02, y: 1.38 }),
    boxAt(0.3, 0.05, 0.7 * d, TIMBER_COLOR, 0.25 - w / 2, 0.75, 0, plank),
    boxAt(0.32, 0.06, 0.5 * d, TIMBER_COLOR, -0.05, 0.45, 0, plank),
  ];
  for (const side of SIDES) {
    parts.push(
      boxAt(w, 1.3, 0.08, WOOD_COLOR, 0, 0.77, side * (d / 2 - 0.04), plank),
      boxAt(0.9 * w, 0.07, 0.05, TIMBER_COLOR, 0, 0.75, side * (d / 2 - 0.02), { rz: 0.55 }),
      boxAt(0.26, 0.33, 0.06, shadeColor(TIMBER_COLOR, 0.8), -0.05, 0.285, 0.2 * d * side),
      ...SIDES.map((end) =>
        boxAt(0.13, 1.34, 0.13, TIMBER_COLOR, end * (w / 2 - 0.05), 0.76, side * (d / 2 - 0.05), plank),
      ),
    );
  }
  for (let j = 0; j < 4; j++) {
    const z = (0.2 * j - 0.3) * d;
    const x = 0.25 - w / 2;
    parts.push(crossBar(0.02, 0.3, GYM_STEEL, { x, y: 0.86, z }, 5));
    for (const end of SIDES) parts.push(crossBar(0.08, 0.06, GYM_PLATE, { x, y: 0.86, z: z + 0.12 * end }));
  }
  return parts;
}

/** The prize of the strongest. */
export const trophy = (): BufferGeometry[] => [
  drumAt(0.12, 0.18, 0.1, 10, GYM_BRONZE_DARK, 0, 0.05, 0),
  drumAt(0.05, 0.07, 0.25, 8, GYM_BRONZE, 0, 0.22, 0),
  drumAt(0.3, 0.12, 0.34, 12, GYM_BRONZE, 0, 0.5, 0),
  hoop(0.3, 0.035, GYM_BRONZE_LIGHT, 0.67, {}, 16),
  ...SIDES.map((side) =>
    coloredMesh(new TorusGeometry(0.1, 0.03, 5, 12).rotateY(RIGHT_ANGLE), GYM_BRONZE_LIGHT, {
      y: 0.52,
      z: 0.32 * side,
    }),
  ),
];
