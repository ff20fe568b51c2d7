import { type BufferGeometry, Color } from 'three';
import type { Point3 } from '../../../art/models/kit';
import { addScaled, crossVec, dotVec, type OwnPoint, subVec, unitVec } from '../../../art/models/points';
import { type Triangle, trianglesGeometry } from '../../../art/models/shapes/geo';
import type { VertexPainter } from '../../../art/models/shapes/merge';
import { valueNoise3 } from '../../../art/models/shapes/noise';
import { clamp, smoothstep } from '../../../core/math';
import { perpUnit } from './kit';

/** Bodies drawn along a path (necks, tails, claws), thin skins, and what paints them. */

/** A point of a path with its radius; the last value widens the ring across. */
export type Ring = readonly [x: number, y: number, z: number, radius: number, width?: number];

interface SweepOptions {
  readonly up?: Point3;
  /** Width of all rings that name none, as a share of their radius. */
  readonly w?: number;
  readonly phase?: number;
  readonly capA?: boolean;
  readonly capB?: boolean;
}

const pointOf = ([x, y, z]: Ring): OwnPoint => [x, y, z];

/** A tube of elliptic rings whose frame turns smoothly along the path. */
export function sweptTube(rings: readonly Ring[], sides = 8, options: SweepOptions = {}): BufferGeometry {
  const { w = 1, phase = 0, capA, capB } = options;
  const last = rings.length - 1;
  const at = (k: number): OwnPoint => pointOf(rings[clamp(k, 0, last)] as Ring);
  let up = options.up ?? [0, 0, 1];
  const hoops = rings.map(([, , , radius, width = w], k) => {
    const ahead = unitVec(subVec(at(k + 1), at(k - 1)));
    up = perpUnit(up, ahead);
    const across = crossVec(ahead, up);
    return Array.from({ length: sides }, (_, j) => {
      const angle = (Math.PI * 2 * j) / sides + phase;
      const high = addScaled(at(k), up, radius * Math.cos(angle));
      return addScaled(high, across, radius * width * Math.sin(angle));
    });
  });
  const triangles: Triangle[] = [];
  for (let k = 0; k < last; k++) {
    const [hoop, next] = [hoops[k], hoops[k + 1]] as [Point3[], Point3[]];
    for (let j = 0; j < sides; j++) {
      const j2 = (j + 1) % sides;
      const [a, b, c, d] = [hoop[j], hoop[j2], next[j2], next[j]] as [Point3, Point3, Point3, Point3];
      triangles.push([a, b, c], [a, c, d]);
    }
  }
  for (let j = 0; j < sides; j++) {
    const j2 = (j + 1) % sides;
    if (capA) triangles.push([at(0), hoops[0]?.[j2] as Point3, hoops[0]?.[j] as Point3]);
    if (capB) triangles.push([at(last), hoops[last]?.[j] as Point3, hoops[last]?.[j2] as Point3]);
  }
  return trianglesGeometry(triangles);
}

/** Between two entries of a path, on a smooth curve through all of them; the radius goes with it. */
export function pathPoint(path: readonly Ring[], i: number, fraction: number): Ring {
  const last = path.length - 1;
  const [a, b] = [path[clamp(i, 0, last)], path[clamp(i + 1, 0, last)]] as [Ring, Ring];
  if (fraction <= 0) return a;
  if (fraction >= 1) return b;
  const [before, after] = [path[i - 1], path[i + 2]];
  const f = fraction;
  const values = a.map((value, axis) => {
    const from = value ?? 1;
    const to = b[axis] ?? from;
    // Beyond an end, the path goes on straight.
    const p0 = before?.[axis] ?? 2 * from - to;
    const p3 = after?.[axis] ?? 2 * to - from;
    const bend = 2 * p0 - 5 * from + 4 * to - p3;
    const swing = 3 * from - p0 - 3 * to + p3;
    return from + 0.5 * f * (to - p0 + f * (bend + f * swing));
  });
  return values as unknown as Ring;
}

/** The path from one entry to another with points added between neighbours: a ring path for `sweptTube`. */
export function pathSlice(path: readonly Ring[], from: number, to: number, subdivisions = 1): Ring[] {
  const rings: Ring[] = [];
  for (let i = from; i < to; i++) {
    for (let k = 0; k < subdivisions; k++) rings.push(pathPoint(path, i, k / subdivisions));
  }
  rings.push(path[to] as Ring);
  return rings;
}

/** An open sheet through rows of equally many points. */
export function rowSurface(rows: readonly (readonly Point3[])[]): BufferGeometry {
  const triangles: Triangle[] = [];
  for (let i = 0; i + 1 < rows.length; i++) {
    const [row, next] = [rows[i], rows[i + 1]] as [Point3[], Point3[]];
    for (let j = 0; j + 1 < row.length; j++) {
      const [a, b, c, d] = [row[j], row[j + 1], next[j + 1], next[j]] as [Point3, Point3, Point3, Point3];
      triangles.push([a, b, c], [a, c, d]);
    }
  }
  return trianglesGeometry(triangles);
}

/** A skin between spokes, open between the last point and the first. */
export function fanSurface(centre: Point3, points: readonly Point3[]): BufferGeometry {
  return trianglesGeometry(points.slice(1).map((point, k): Triangle => [centre, points[k] as Point3, point]));
}

export interface BellyPaint {
  /** Mottles the back. */
  readonly dark?: number;
  readonly seed?: number;
  readonly freq?: number;
  readonly lo?: number;
  readonly hi?: number;
  readonly darkAmount?: number;
  /** Belly scales: a darker one after every `band` along the axis. */
  readonly axis?: Point3;
  readonly band?: number;
}

/** Scaled skin whose belly looks along a direction. */
export function bellyPainter(belly: number, direction: Point3, options: BellyPaint = {}): VertexPainter {
  const { dark, seed = 0, freq = 5.5, lo = 0.3, hi = 0.62, darkAmount = 0.75, axis, band } = options;
  const pale = new Color(belly);
  const mottle = dark === undefined ? null : new Color(dark);
  const [dx, dy, dz] = unitVec(direction);
  return (color, n, q) => {
    const u = valueNoise3(freq * q.x + seed, freq * q.y, freq * q.z - seed);
    const d = smoothstep(lo, hi, n.x * dx + n.y * dy + n.z * dz + 0.12 * (u - 0.5));
    color.multiplyScalar(0.84 + 0.34 * u);
    if (mottle) {
      const f = 0.45 * freq;
      const patch = smoothstep(0.56, 0.64, valueNoise3(f * q.x - seed, f * q.y + 3, f * q.z));
      color.lerp(mottle, patch * (1 - d) * darkAmount);
    }
    if (d <= 0) return;
    color.lerp(pale, d);
    if (!axis || !band) return;
    const k = dotVec([q.x, q.y, q.z], axis) / band;
    if (k - Math.floor(k) < 0.22) color.multiplyScalar(1 - 0.2 * d);
  };
}

interface StreakPaint {
  readonly seed?: number;
  readonly amount?: number;
}

/** Streaks that flow down over water. */
export function streakPainter(streak: number, { seed = 0, amount = 0.5 }: StreakPaint = {}): VertexPainter {
  const light = new Color(streak);
  return (color, _, q) => {
    const flow = valueNoise3(5 * q.x + seed, 0.9 * q.y, 5 * q.z);
    color.lerp(light, amount * smoothstep(0.55, 0.75, flow));
  };
}

/** Two colours in long grains: roots, vines, wood. */
export function grainPainter(a: number, b: number, { seed = 0 }: Pick<StreakPaint, 'seed'> = {}): VertexPainter {
  const from = new Color(a);
  const to = new Color(b);
  return (color, _, q) => {
    color.lerpColors(from, to, valueNoise3(6 * q.x + seed, 0.8 * q.y, 6 * q.z));
  };
}
