import type { Point } from '../../core/types/hero';

/** Straight edges on the ground, and where a segment meets them. */

/** Eight numbers an edge: its two ends, then its bounding box. */
export type EdgeList = Float64Array;

interface Hit {
  x: number;
  z: number;
  /** Share of the segment before the hit. */
  t: number;
  /** The edge that was hit. */
  i: number;
}

export function edgeList(points: readonly Point[], closed: boolean): EdgeList {
  const count = closed ? points.length : Math.max(0, points.length - 1);
  const edges = new Float64Array(count * 8);
  for (let i = 0; i < count; i++) {
    const [x0, z0] = points[i] as Point;
    const [x1, z1] = points[(i + 1) % points.length] as Point;
    edges.set([x0, z0, x1, z1, Math.min(x0, x1), Math.min(z0, z1), Math.max(x0, x1), Math.max(z0, z1)], i * 8);
  }
  return edges;
}

/** The last hit that `firstEdge` found: read it before the next question. */
export const met: Hit = { x: 0, z: 0, t: 0, i: -1 };

/**
 * The first edge that a segment meets, -1 for none; `met` says where. Hits within `gapR` of the gap don't count: there
 * the edges have a door. Asked thousands of times a second, so it makes no objects.
 */
export function firstEdge(
  edges: EdgeList,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  gapX = 0,
  gapZ = 0,
  gapR = 0,
): number {
  const minX = x0 < x1 ? x0 : x1;
  const maxX = x0 < x1 ? x1 : x0;
  const minZ = z0 < z1 ? z0 : z1;
  const maxZ = z0 < z1 ? z1 : z0;
  const dx = x1 - x0;
  const dz = z1 - z0;
  let best = 2;
  let index = -1;
  for (let o = 0; o < edges.length; o += 8) {
    if ((edges[o + 4] as number) > maxX || (edges[o + 6] as number) < minX) continue;
    if ((edges[o + 5] as number) > maxZ || (edges[o + 7] as number) < minZ) continue;
    const ax = (edges[o] as number) - x0;
    const az = (edges[o + 1] as number) - z0;
    const ex = (edges[o + 2] as number) - (edges[o] as number);
    const ez = (edges[o + 3] as number) - (edges[o + 1] as number);
    const det = dx * ez - dz * ex;
    if (det < 1e-12 && det > -1e-12) continue;
    const u = (ax * ez - az * ex) / det;
    if (u < 0 || u > 1 || u >= best) continue;
    const v = (ax * dz - az * dx) / det;
    if (v < 0 || v > 1) continue;
    if (gapR > 0) {
      const gx = x0 + dx * u - gapX;
      const gz = z0 + dz * u - gapZ;
      if (gx * gx + gz * gz <= gapR * gapR) continue;
    }
    best = u;
    index = o / 8;
  }
  if (index < 0) return -1;
  met.x = x0 + dx * best;
  met.z = z0 + dz * best;
  met.t = best;
  met.i = index;
  return index;
}

function segmentHit(x0: number, z0: number, x1: number, z1: number, edges: EdgeList): Hit | null {
  return firstEdge(edges, x0, z0, x1, z1) < 0 ? null : { ...met };
}

export function segmentPolygonHit(
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  points: readonly Point[],
  closed: boolean,
): Hit | null {
  return segmentHit(x0, z0, x1, z1, edgeList(points, closed));
}

export function pointInPolygon(x: number, z: number, points: readonly Point[]): boolean {
  let inside = false;
  for (let i = 0, j = points.length - 1; i < points.length; j = i++) {
    const [xi, zi] = points[i] as Point;
    const [xj, zj] = points[j] as Point;
    if (zi > z !== zj > z && x < ((xj - xi) * (z - zi)) / (zj - zi) + xi) inside = !inside;
  }
  return inside;
}
