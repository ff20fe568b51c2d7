/*
 * Builds one tree from a place and a height. A hash of the place picks a conifer or a round tree,
 * and more hashes vary its shade. The trunk and two plain crown shapes go to `base`; only where
 * `deco.beside` says so are boughs or heaps of leaves added to a `near` chunk, and the plain crown
 * shrinks to 0.8 to stay within them.
 */
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { TAU } from '../../core/math';
import { hash01, type KeepMeshBuilder, scaleColour, toColour } from './meshbuilder';
import type { KeepPieceBuilder } from './pieces';

/** Trees of a keep: plain crowns, which throw the shadows, and boughs and leaves around those beside the court's fight. */

const LEAVES = [toColour([92, 132, 60]), toColour([74, 116, 54]), toColour([118, 146, 66])] as const;
const AUTUMN = toColour([156, 120, 52]);

/** A ring of boughs: their tips hang, and lie in the light. */
function boughs(
  on: KeepMeshBuilder,
  x: number,
  z: number,
  [r, y, h]: readonly [r: number, y: number, h: number],
  tone: Rgb,
  turn: number,
): void {
  const [deep, tip, top] = [scaleColour(tone, 0.5), scaleColour(tone, 1.2), scaleColour(tone, 0.8)];
  // Must be even: long and short points take turns, and point 14 has to fall on point 0 for the
  // ring to close.
  const n = 14;
  const at = (i: number): Point3 => {
    const a = turn + (i / n) * TAU;
    const far = i % 2 ? 0.76 * r : r;
    return [x + far * Math.cos(a), i % 2 ? y + 0.12 * h : y, z + far * Math.sin(a)];
  };
  // The colours swap with `i` so that a point looks the same in both triangles that share it: long
  // ones light, short ones dark.
  for (let i = 0; i < n; i++) on.tri3(at(i + 1), at(i), [x, y + h, z], i % 2 ? tip : deep, i % 2 ? deep : tip, top);
}

/** From below: how wide a heap of leaves is, how high, and how light. */
const HEAP = [
  [0.55, -0.62, 0.5],
  [1, -0.08, 0.86],
  [0.74, 0.56, 1.12],
  [0, 0.88, 1.22],
] as const;

function leaves(on: KeepMeshBuilder, [x, y, z]: Point3, r: number, tone: Rgb, turn: number): void {
  const n = 7;
  const at = (i: number, ring: number): Point3 => {
    const [far, up] = HEAP[ring] as (typeof HEAP)[number];
    const a = turn + (i / n) * TAU;
    return [x + far * r * Math.cos(a), y + up * r, z + far * r * Math.sin(a)];
  };
  const [foot, low, high, top] = HEAP.map(([, , light]) => scaleColour(tone, light)) as [Rgb, Rgb, Rgb, Rgb];
  for (let i = 0; i < n; i++) {
    on.quadV(at(i, 0), at(i, 1), at(i + 1, 1), at(i + 1, 0), foot, low);
    on.quadV(at(i, 1), at(i, 2), at(i + 1, 2), at(i + 1, 1), low, high);
    // The last row of the heap has no width, so triangles close it where quads would collapse.
    on.tri3(at(i + 1, 2), at(i, 2), at(i, 3), high, high, top);
  }
}

export function treePiece(deco: KeepPieceBuilder, x: number, z: number, h: number): void {
  const { base, wood } = deco;
  const kind = hash01(0.37 * x - 0.91 * z);
  const near = deco.beside(x, z) ? deco.near(x, z) : null;
  // Within the boughs.
  const slim = near ? 0.8 : 1;
  base.cyl(x, z, 0.3, 0, 0.38 * h, wood, 5);
  if (kind < 0.55) {
    const green = scaleColour(LEAVES[1], 0.72 + 0.25 * hash01(z - x));
    const r = 1.55 + 0.18 * h;
    base.cone(x, z, slim * r, 0.28 * h, 0.6 * h, green, 7);
    base.cone(x, z, slim * (1.1 + 0.12 * h), 0.62 * h, 0.55 * h, scaleColour(green, 1.08), 7);
    // Without `near` the loop ends at once. Each ring starts 0.27 * h above the last but is at
    // least 0.47 * h high, so they overlap and no trunk shows between them.
    for (let i = 0; near && i < 4; i++) {
      const size = [1.05 * r * (1 - 0.21 * i), (0.2 + 0.27 * i) * h, (0.62 - 0.05 * i) * h] as const;
      boughs(near, x, z, size, scaleColour(green, 1 + 0.12 * i), 2 * i + 9 * kind);
    }
    return;
  }
  const leaf = kind > 0.94 ? AUTUMN : kind > 0.75 ? LEAVES[2] : LEAVES[0];
  const tone = scaleColour(leaf, 0.8 + 0.25 * hash01(z + x));
  // Leaves are sized by the full `q`, the plain crown by the slimmed `s`; using `s` for both would
  // let the crown poke through.
  const q = 1.25 + 0.2 * h;
  const s = slim * q;
  base.gem(x, 0.62 * h, z, s, 0.8 * s, tone, 6, 0.55 * s, 3 * kind);
  base.gem(x + 0.5, 0.88 * h, z - 0.3, 0.68 * s, 0.6 * s, scaleColour(tone, 1.1), 5, 0.4 * s, 5 * kind);
  if (!near) return;
  // Steps of 2.1 radians, about a third of a turn, spread three heaps around the trunk; a fourth
  // covers the top.
  for (let i = 0; i < 3; i++) {
    const a = 2.1 * i + 9 * kind;
    const at: Point3 = [x + 0.5 * q * Math.cos(a), (0.62 + 0.05 * i) * h, z + 0.5 * q * Math.sin(a)];
    leaves(near, at, (0.74 - 0.05 * i) * q, tone, a);
  }
  leaves(near, [x, 0.98 * h, z], 0.72 * q, scaleColour(tone, 1.12), kind);
}
