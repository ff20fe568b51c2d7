import type { Point } from '../../core/types/hero';
import { type EdgeList, edgeList } from './edges';
import type { RiverPass } from './isleterrain';

/** The river of the New Realm city that is being stepped. Walkers cross it at bridges and fords only. */

/** Metres from the river's middle to the path along its bank. */
const BANK_OFFSET = 2.6;
/** Metres before and behind a bridge where walkers line up with it. */
const PASS_APPROACH = 5;
const CHUNK = 16;

export interface River {
  readonly points: readonly Point[];
  readonly passes: readonly RiverPass[];
  readonly edges: EdgeList;
  /** Bounding boxes of sixteen edges each. */
  readonly boxes: Float64Array;
}

let river: River | null = null;

export function useRiver(next: River | null): void {
  river = next;
}

export const currentRiver = (): River | null => river;

export function buildRiver(points: readonly Point[], passes: readonly RiverPass[]): River {
  const edges = edgeList(points, false);
  const chunks = Math.ceil(edges.length / 8 / CHUNK);
  const boxes = new Float64Array(chunks * 4);
  for (let c = 0; c < chunks; c++) {
    const box: [number, number, number, number] = [1e9, 1e9, -1e9, -1e9];
    for (let o = c * CHUNK * 8; o < Math.min(edges.length, (c + 1) * CHUNK * 8); o += 8) {
      box[0] = Math.min(box[0], edges[o + 4] as number);
      box[1] = Math.min(box[1], edges[o + 5] as number);
      box[2] = Math.max(box[2], edges[o + 6] as number);
      box[3] = Math.max(box[3], edges[o + 7] as number);
    }
    boxes.set(box, c * 4);
  }
  return { points, passes, edges, boxes };
}

/** What the last question about the river found. */
export const riverMet = { x: 0, z: 0, i: -1 };
const first = { x: 0, z: 0, t: 0, i: -1 };
const last = { t: 0, i: -1 };
let counted = 0;

function atPass(x: number, z: number): boolean {
  if (!river) return false;
  for (const pass of river.passes) {
    const dx = pass.x - x;
    const dz = pass.z - z;
    if (dx * dx + dz * dz <= pass.r * pass.r) return true;
  }
  return false;
}

/** Goes through all crossings: finds the first closed one, or counts them all. */
function scan(x0: number, z0: number, x1: number, z1: number, counting: boolean): number {
  if (!river) return 2;
  const { edges, boxes } = river;
  const minX = x0 < x1 ? x0 : x1;
  const maxX = x0 < x1 ? x1 : x0;
  const minZ = z0 < z1 ? z0 : z1;
  const maxZ = z0 < z1 ? z1 : z0;
  const dx = x1 - x0;
  const dz = z1 - z0;
  let best = 2;
  for (let c = 0; c < boxes.length; c += 4) {
    if ((boxes[c] as number) > maxX || (boxes[c + 2] as number) < minX) continue;
    if ((boxes[c + 1] as number) > maxZ || (boxes[c + 3] as number) < minZ) continue;
    const end = Math.min(edges.length, (c / 4 + 1) * CHUNK * 8);
    for (let o = (c / 4) * CHUNK * 8; o < end; o += 8) {
      if ((edges[o + 4] as number) > maxX || (edges[o + 6] as number) < minX) continue;
      if ((edges[o + 5] as number) > maxZ || (edges[o + 7] as number) < minZ) continue;
      const ax = (edges[o] as number) - x0;
      const az = (edges[o + 1] as number) - z0;
      const ex = (edges[o + 2] as number) - (edges[o] as number);
      const ez = (edges[o + 3] as number) - (edges[o + 1] as number);
      const det = dx * ez - dz * ex;
      if (det < 1e-12 && det > -1e-12) continue;
      const u = (ax * ez - az * ex) / det;
      const v = (ax * dz - az * dx) / det;
      if (u < 0 || u > 1 || v < 0 || v > 1) continue;
      if (counting) countCrossing(u, v, o / 8, x0 + dx * u, z0 + dz * u);
      else if (u > 1e-7 && u < best && !atPass(x0 + dx * u, z0 + dz * u)) {
        best = u;
        riverMet.x = x0 + dx * u;
        riverMet.z = z0 + dz * u;
        riverMet.i = o / 8;
      }
    }
  }
  return best;
}

function countCrossing(u: number, v: number, i: number, x: number, z: number): void {
  // The next edge counts a crossing at the point that both share.
  if (v >= 1) return;
  counted++;
  if (u < first.t) {
    first.t = u;
    first.x = x;
    first.z = z;
    first.i = i;
  }
  if (u > last.t) {
    last.t = u;
    last.i = i;
  }
}

/** Whether a segment crosses the water away from bridges and fords; `riverMet` says where. */
export function riverSegmentHit(x0: number, z0: number, x1: number, z1: number): boolean {
  return scan(x0, z0, x1, z1, false) <= 1;
}

/** How often a segment crosses the river: an odd number leads to the other bank. */
export function riverCrossCount(x0: number, z0: number, x1: number, z1: number): number {
  counted = 0;
  first.t = Number.POSITIVE_INFINITY;
  last.t = Number.NEGATIVE_INFINITY;
  first.i = last.i = -1;
  scan(x0, z0, x1, z1, true);
  return counted;
}

function pushBank(points: readonly Point[], i: number, side: number, path: number[]): void {
  const at = points[i];
  if (!at) return;
  const before = points[i - 1] ?? at;
  const after = points[i + 1] ?? at;
  const dx = after[0] - before[0];
  const dz = after[1] - before[1];
  const offset = (BANK_OFFSET * side) / (Math.sqrt(dx * dx + dz * dz) || 1);
  path.push(at[0] - dz * offset, at[1] + dx * offset);
}

/** Along the walker's own bank, past the bend that the last counted segment cut. */
export function riverBankPath(x: number, z: number): number[] {
  const points = river?.points;
  const a = points?.[first.i];
  const b = points?.[first.i + 1];
  if (!points || !a || !b) return [];
  const side = (b[0] - a[0]) * (z - first.z) - (b[1] - a[1]) * (x - first.x) >= 0 ? 1 : -1;
  const step = last.i >= first.i ? 2 : -2;
  const path: number[] = [];
  for (let i = first.i; step > 0 ? i < last.i : i > last.i; i += step) pushBank(points, i, side, path);
  pushBank(points, last.i, side, path);
  return path;
}

/** Over the bridge or ford that makes the shortest way: its near side, its middle, its far side. */
export function bridgeDetour(x0: number, z0: number, x1: number, z1: number): number[] {
  if (!river?.passes.length) return [];
  const ranked = river.passes
    .map((pass, i) => ({
      pass,
      i,
      way: Math.hypot(pass.x - x0, pass.z - z0) + Math.hypot(pass.x - x1, pass.z - z1),
    }))
    .sort((a, b) => a.way - b.way || a.i - b.i)
    .slice(0, 6);
  let fallback: number[] = [];
  for (const { pass } of ranked) {
    let dx = Math.cos(pass.ang) * PASS_APPROACH;
    let dz = Math.sin(pass.ang) * PASS_APPROACH;
    if (riverCrossCount(x0, z0, pass.x - dx, pass.z - dz) % 2 === 1) {
      dx = -dx;
      dz = -dz;
    }
    const way = [pass.x - dx, pass.z - dz, pass.x, pass.z, pass.x + dx, pass.z + dz];
    if (!fallback.length) fallback = way;
    const clear =
      !riverSegmentHit(x0, z0, pass.x - dx, pass.z - dz) && !riverSegmentHit(pass.x + dx, pass.z + dz, x1, z1);
    if (clear) return way;
  }
  return fallback;
}
