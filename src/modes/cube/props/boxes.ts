import type { BufferGeometry } from 'three';
import { boxPrim, coloredMesh, joinParts, type Placement, SIDES } from '../../../art/models/kit';
import type { SolidGlow } from '../types';

/** Everything on the island is made of boxes. Figures look along +x and stand on the ground. */

export type Boxes = BufferGeometry[];

export function addBox(
  parts: Boxes,
  width: number,
  height: number,
  depth: number,
  color: number,
  at: Placement = {},
): void {
  parts.push(coloredMesh(boxPrim(width, height, depth), color, at));
}

/** One geometry of all boxes; without any a speck, which nobody sees. */
export function merged(parts: readonly BufferGeometry[]): BufferGeometry {
  return joinParts(parts.length > 0 ? parts : [coloredMesh(boxPrim(0.001, 0.001, 0.001), 0)]);
}

export const solidGlow = (solid: Boxes, glow: Boxes): SolidGlow => [merged(solid), merged(glow)];

/** Twelve bars along the edges of a cube. */
export function boxEdges(
  parts: Boxes,
  side: number,
  x: number,
  y: number,
  z: number,
  color: number,
  thick = 0.07,
): void {
  const d = side / 2 - thick / 2 + 0.005;
  const long = side + 0.01;
  for (const a of SIDES) {
    for (const b of SIDES) {
      addBox(parts, long, thick, thick, color, { x, y: y + a * d, z: z + b * d });
      addBox(parts, thick, long, thick, color, { x: x + a * d, y, z: z + b * d });
      addBox(parts, thick, thick, long, color, { x: x + a * d, y: y + b * d, z });
    }
  }
}

const chance = (seed: number, k: number): number => {
  const v = Math.sin(seed + k) * 43758.5453;
  return v - Math.floor(v);
};

type Face = 'x' | 'y' | 'z';

/** A crooked crack: down a face that looks along x or z, or across the top. */
export function crackLine(
  parts: Boxes,
  face: Face,
  x: number,
  y: number,
  z: number,
  segments: number,
  seed: number,
  color: number,
): void {
  for (let k = 0; k < segments; k++) {
    const r = chance(seed * 12.9898, k * 78.233);
    const g = (r - 0.5) * 1.6 + (k % 2 ? 0.5 : -0.5);
    const long = 0.16 + 0.1 * r;
    const along = 0.9 * long * Math.cos(g);
    const aside = 0.9 * long * Math.sin(g);
    if (face === 'x') {
      addBox(parts, 0.03, long, 0.045, color, { x, y: y - along / 2, z: z + aside / 2, rx: -g });
      y -= along;
      z += aside;
    } else if (face === 'z') {
      addBox(parts, 0.045, long, 0.03, color, { x: x - aside / 2, y: y - along / 2, z, rz: -g });
      y -= along;
      x -= aside;
    } else {
      addBox(parts, long, 0.03, 0.045, color, { x: x + along / 2, y, z: z - aside / 2, ry: g });
      x += along;
      z -= aside;
    }
  }
}

type Stroke = readonly [h0: number, v0: number, h1: number, v1: number];

/** What tells one rune from another, besides the lean of its roof. */
// biome-ignore format: one rune a line
const RUNES: readonly (readonly Stroke[])[] = [
  [[-0.4, 0, 0.4, 0], [0, 0, 0, -0.45]],
  [[-0.4, -0.1, 0, 0.2], [0, 0.2, 0.4, -0.1], [0, 0.2, 0, -0.45]],
  [[-0.4, -0.45, 0.4, 0.15], [-0.15, 0.1, 0.15, 0.1]],
];

export function runeGlyph(
  parts: Boxes,
  face: 'x' | 'z',
  x: number,
  y: number,
  z: number,
  seed: number,
  color: number,
): void {
  const draw = (k: number): number => chance(seed * 91.7, k * 47.3);
  const strokes: readonly Stroke[] = [
    [-0.4, -0.45, -0.4, 0.45],
    [0.4, -0.45, 0.4, 0.45],
    [-0.4, 0.45, 0.4, 0.45 - 0.3 * draw(1)],
    ...(RUNES[Math.floor(3 * draw(2))] ?? []),
  ];
  for (const [h0, v0, h1, v1] of strokes) {
    const long = Math.hypot(h1 - h0, v1 - v0) + 0.06;
    const angle = Math.atan2(v1 - v0, h1 - h0);
    const [h, v] = [(h0 + h1) / 2, (v0 + v1) / 2];
    if (face === 'x') addBox(parts, 0.04, 0.07, long, color, { x, y: y + v, z: z + h, rx: -angle });
    else addBox(parts, long, 0.07, 0.04, color, { x: x + h, y: y + v, z, rz: angle });
  }
}
