import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, cylinderPrim, joinParts, type Parts, rodBetween, spherePrim } from '../kit';
import { hashPair, jitterColor, shadeColor } from './kit/color';
import { boxAt } from './kit/forms';
import { stoneScale, WALL_STONE, wallBody, wallTop } from './wall';

/** The ring wall under attack: cracked, half fallen, and a heap of stones where it was broken through. */

const { PLANK, SOIL, STONE } = DETAIL_MAT;
export const PROP_STONE = WALL_STONE;
const WALL_MOSS = 0x5f7440;
const CRACK = 0x4a443c;
const DEEP_CRACK = 0x3e3830;

type Line = readonly (readonly [x: number, y: number])[];

/** A crack as a chain of thin dark slabs on a face; x is in shares of the length, y in shares of the scale. */
function crackLine(line: Line, length: number, scale: number, z: number, width: number, color: number): Parts {
  const points = line.map(([x, y]) => [x * length, y * scale] as const);
  return points.slice(1).map(([x1, y1], i) => {
    const [x0, y0] = points[i] ?? [x1, y1];
    const rz = Math.atan2(y1 - y0, x1 - x0);
    const long = Math.hypot(x1 - x0, y1 - y0) + width * 0.6;
    return boxAt(long, width * (1 - 0.12 * i), 0.012, color, (x0 + x1) / 2, (y0 + y1) / 2, z, { rz });
  });
}

const patch = (w: number, h: number, color: number, x: number, y: number, z: number): BufferGeometry =>
  coloredMesh(cylinderPrim(0.5, 0.5, 0.012, 9), color, { x, y, z, rx: Math.PI / 2, sx: w, sz: h });

/** Stones at the wall's foot: where along it (in shares), how far out, how big. */
const fallenStones = (spots: readonly (readonly [number, number, number])[], length: number, scale: number): Parts =>
  spots.map(([x, z, size], i) => {
    const s = size * scale;
    const lie = { ry: 2 * i + x, rz: (hashPair(i, 4) - 0.5) * 0.5, m: STONE };
    return boxAt(1.4 * s, 0.9 * s, 1.1 * s, jitterColor(PROP_STONE, 3 * i + 1, 0.08), x * length, 0.4 * s, z, lie);
  });

export function wallSegment(length: number, scale = 1): BufferGeometry {
  const k = stoneScale(scale);
  const parts: Parts = [];
  wallBody(parts, length, scale, 1.8 * scale - 0.2 * k);
  wallTop(parts, length, scale, true);
  for (const z of [-0.462, 0.462]) {
    const a = z < 0 ? 1 : -1;
    const lines: readonly [Line, number][] = [
      [
        [
          [-0.16 * a, 1.79],
          [-0.08 * a, 1.4],
          [-0.2 * a, 1.02],
          [-0.1 * a, 0.6],
          [-0.16 * a, 0.3],
        ],
        0.04,
      ],
      [
        [
          [-0.08 * a, 1.4],
          [0.06 * a, 1.18],
        ],
        0.035,
      ],
      [
        [
          [0.3 * a, 1.79],
          [0.36 * a, 1.5],
          [0.26 * a, 1.24],
        ],
        0.04,
      ],
    ];
    for (const [line, width] of lines) parts.push(...crackLine(line, length, scale, z, width * k, CRACK));
    parts.push(
      patch(0.22 * length, 0.42 * scale, shadeColor(PROP_STONE, 0.7), 0.12 * length * a, 0.55 * scale, z * 0.985),
      patch(0.3 * k, 0.18 * k, WALL_MOSS, -0.32 * length * a, 1.12 * scale, z),
    );
  }
  const stones = [
    [-0.3, -0.72, 0.2],
    [0.05, -0.85, 0.16],
    [0.28, -0.66, 0.22],
    [-0.1, 0.7, 0.14],
  ] as const;
  parts.push(...fallenStones(stones, length, (1 + k) / 2));
  return joinParts(parts);
}

export function brokenWallSegment(length: number, scale = 1): BufferGeometry {
  const k = stoneScale(scale);
  const m = (1 + k) / 2;
  const top = 1.2 * scale;
  const parts: Parts = [];
  wallBody(parts, length, scale, top);
  [0.52, 0.22, 0.4, 0.08, 0.3].forEach((share, i) => {
    const high = share * scale;
    const x = -length / 2 + ((i + 0.5) * length) / 5;
    const lean = { rz: (hashPair(i, 6) - 0.5) * 0.1, m: STONE };
    const color = jitterColor(PROP_STONE, 5 * i + 2, 0.06);
    const odd = i % 2;
    parts.push(boxAt(length / 5 + 0.02, high, odd ? 0.78 : 0.86, color, x, top + high / 2 - 0.02, odd * 0.04, lean));
  });
  const leaning = { rz: 0.35, ry: 0.2, m: STONE };
  const fallen = top + 0.52 * scale + 0.14 * k;
  parts.push(boxAt(0.5 * k, 0.4 * k, 0.92, jitterColor(PROP_STONE, 8, 0.06), -0.4 * length, fallen, 0, leaning));
  for (const z of [-0.462, 0.462]) {
    const a = z < 0 ? 1 : -1;
    const lines: readonly [Line, number][] = [
      [
        [
          [0.02 * a, 1.5],
          [-0.08 * a, 1.1],
          [0.04 * a, 0.72],
          [-0.06 * a, 0.32],
          [0.02 * a, 0.05],
        ],
        0.06,
      ],
      [
        [
          [-0.08 * a, 1.1],
          [-0.28 * a, 0.9],
          [-0.36 * a, 0.55],
        ],
        0.05,
      ],
      [
        [
          [0.04 * a, 0.72],
          [0.26 * a, 0.6],
          [0.4 * a, 0.72],
        ],
        0.05,
      ],
    ];
    for (const [line, width] of lines) parts.push(...crackLine(line, length, scale, z, width * k, DEEP_CRACK));
    parts.push(
      patch(0.3 * length, 0.55 * scale, shadeColor(PROP_STONE, 0.7), -0.18 * length * a, 0.85 * scale, z * 0.985),
      patch(0.3 * k, 0.18 * k, WALL_MOSS, 0.3 * length * a, 0.95 * scale, z),
      patch(0.26 * k, 0.16 * k, WALL_MOSS, -0.36 * length * a, 0.42 * scale, z),
    );
  }
  const blocks = [
    [0.2, -1.05],
    [-0.25, -1.25],
    [0.34, 0.95],
  ] as const;
  blocks.forEach(([x, z], i) => {
    const lie = { ry: 0.6 * i + 0.3, rz: 0.12 * (i - 1), m: STONE };
    parts.push(boxAt(0.5 * m, 0.45 * m, 0.9, jitterColor(PROP_STONE, 11 * i, 0.07), x * length, 0.2 * m, z, lie));
  });
  const stones = [
    [-0.4, -0.75, 0.26],
    [-0.05, -0.9, 0.3],
    [0.1, -1.55, 0.2],
    [0.4, -0.8, 0.24],
    [-0.15, -1.7, 0.16],
    [0.02, 0.72, 0.2],
    [-0.38, 0.8, 0.16],
  ] as const;
  parts.push(...fallenStones(stones, length, m));
  return joinParts(parts);
}

/** The rubble of a breach, between the two broken ends of the wall. */
export function gatewayPiers(width: number, scale = 1): BufferGeometry {
  const r = width / 2;
  const parts: Parts = [];
  for (const side of [-1, 1]) {
    const stone = (seed: number) => jitterColor(PROP_STONE, seed + side, 0.06);
    parts.push(
      boxAt(0.7, 1.05 * scale, 0.9, stone(3), side * (r - 0.35), 0.525 * scale, 0, { rz: side * 0.05, m: STONE }),
      boxAt(0.5, 0.5 * scale, 0.84, stone(7), side * (r - 0.95), 0.25 * scale, 0, { m: STONE }),
      boxAt(0.4, 0.3, 0.7, stone(13), side * (r - 0.4), 1.05 * scale + 0.12, 0.05, { rz: side * 0.3, m: STONE }),
    );
  }
  parts.push(
    coloredMesh(cylinderPrim(1.05 * r, 1.15 * r, 0.04, 16), 0x9a8c74, { y: 0.02, sz: 0.55, m: SOIL }),
    coloredMesh(spherePrim(1, 14, 8), 0x8a8070, { y: -0.02, sx: 0.82 * r, sy: 0.38, sz: 1.5, m: STONE }),
  );
  const mound = (x: number, z: number): number =>
    0.36 * Math.sqrt(Math.max(0, 1 - (x / (0.82 * r)) ** 2 - (z / 1.5) ** 2));
  for (let k = 0; k < 24; k++) {
    const o = 0.14 + 0.34 * hashPair(k, 3);
    const x = (hashPair(k, 1) - 0.5) * (width - 0.8);
    const z = -2.3 + 3.9 * hashPair(k, 2);
    const color = k % 3 ? jitterColor(PROP_STONE, k, 0.08) : 0x8e887c;
    const lie = { ry: 6 * hashPair(k, 5), rz: hashPair(k, 7) - 0.5, m: STONE };
    parts.push(boxAt(1.4 * o, 0.8 * o, 1.1 * o, color, x, mound(x, z) + 0.3 * o, z, lie));
  }
  const blocks = [
    [-1.2, -1.1],
    [0.6, -1.7],
    [1.4, 0.9],
    [-0.3, 0.55],
  ] as const;
  blocks.forEach(([x, z], i) => {
    const lie = { ry: 0.8 * i, rz: 0.2 - 0.1 * i, m: STONE };
    parts.push(boxAt(0.5, 0.45, 0.9, jitterColor(PROP_STONE, 17 * i, 0.07), x, mound(x, z) + 0.16, z, lie));
  });
  parts.push(
    boxAt(1.8, 0.14, 0.22, 0x4a3420, -0.5, 0.5, -0.4, { ry: 0.5, rz: 0.18, m: PLANK }),
    boxAt(1.3, 0.12, 0.2, 0x3a2818, 0.9, 0.42, 0.3, { ry: -0.7, rz: -0.15, m: PLANK }),
  );
  return joinParts(parts);
}

// Stakes before the wall

const STAKES = [
  [-0.24, 0.92, 0.7],
  [0.02, 1.05, 0.62],
  [0.26, 0.86, 0.76],
] as const;

/** Three stakes that lean toward the field. */
export function stakeBundle(metal = false): BufferGeometry {
  const tip = metal ? 0xaab2bc : 0xc8b08a;
  const parts = STAKES.flatMap(([x0, length, angle], k) => {
    const [dx, dy, dz] = [0.12 * Math.sin(1.7 * k), Math.cos(angle), -Math.sin(angle)];
    const at = (along: number) => [x0 + dx * along, -0.05 + dy * along, 0.05 * k + dz * along] as const;
    return [
      rodBetween(at(0), at(length), 0.065, jitterColor(0x7a5a36, 3 * k, 0.08), 0.055),
      rodBetween(at(length - 0.01), at(length + 0.2), 0.056, tip, 0.004),
    ];
  });
  parts.push(rodBetween([-0.42, 0.26, -0.16], [0.42, 0.28, -0.2], 0.03, 0x4a3420));
  return joinParts(parts);
}
