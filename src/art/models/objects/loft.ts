import { type BufferGeometry, CatmullRomCurve3, Color, Vector3 } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import { distanceBetween, type Point3 } from '../kit';
import { crossVec, dotVec, subVec, unitVec } from '../points';
import { type Triangle, trianglesGeometry } from '../shapes/geo';
import type { ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { coneSpan, standAlong } from '../shapes/parts';

/** Hulls drawn over rings of points, which glacier, cave and summit are carved from. */

/** Adds a triangle that looks away from a point, or along a direction. */
export function pushFacingTri(
  triangles: Triangle[],
  a: Point3,
  b: Point3,
  c: Point3,
  reference: Point3,
  isDirection = false,
): void {
  const outward = isDirection ? reference : subVec(ringCentroid([a, b, c]), reference);
  const keeps = dotVec(crossVec(subVec(b, a), subVec(c, a)), outward) >= 0;
  triangles.push(keeps ? [a, b, c] : [a, c, b]);
}

export function ringCentroid(ring: readonly Point3[]): Point3 {
  let x = 0;
  let y = 0;
  let z = 0;
  for (const point of ring) {
    x += point[0];
    y += point[1];
    z += point[2];
  }
  return [x / ring.length, y / ring.length, z / ring.length];
}

/** One point for each factor on its radius. */
export function ellipseRing(
  y: number,
  rx: number,
  rz: number,
  factors: readonly number[],
  cx = 0,
  cz = 0,
  phase = 0,
): Point3[] {
  return factors.map((factor, k) => {
    const angle = phase + (Math.PI * 2 * k) / factors.length;
    return [cx + Math.cos(angle) * rx * factor, y, cz + Math.sin(angle) * rz * factor];
  });
}

export function ringJitter(rng: Rng, count: number, amount = 0.15): number[] {
  return Array.from({ length: count }, () => 1 + rng.range(-amount, amount));
}

interface LoftOptions {
  /** Closes the first ring: flat, or toward a point. */
  readonly a?: boolean | Point3 | undefined;
  /** Closes the last ring. */
  readonly b?: boolean | Point3 | undefined;
  /** The point that the bands look away from, in place of the rings' middles. */
  readonly ref?: Point3 | undefined;
  /** All diagonals run the same way; otherwise they alternate. */
  readonly straight?: boolean | undefined;
}

function capRing(triangles: Triangle[], ring: readonly Point3[], apex: Point3, inside: Point3): void {
  ring.forEach((point, k) => {
    pushFacingTri(triangles, apex, point, ring[(k + 1) % ring.length] as Point3, inside);
  });
}

/** A hull over rings of equally many points. */
export function loftGeo(
  rings: readonly (readonly Point3[])[],
  { a, b, ref, straight }: LoftOptions = {},
): BufferGeometry {
  const triangles: Triangle[] = [];
  const middles = rings.map(ringCentroid);
  for (let i = 0; i + 1 < rings.length; i++) {
    const ring = rings[i] as readonly Point3[];
    const next = rings[i + 1] as readonly Point3[];
    const inside = ref ?? ringCentroid([middles[i] as Point3, middles[i + 1] as Point3]);
    for (let k = 0; k < ring.length; k++) {
      const j = (k + 1) % ring.length;
      const [p, q, r, s] = [ring[k], ring[j], next[k], next[j]] as [Point3, Point3, Point3, Point3];
      if (!straight && (i + k) % 2) {
        pushFacingTri(triangles, p, r, q, inside);
        pushFacingTri(triangles, q, r, s, inside);
      } else {
        pushFacingTri(triangles, p, r, s, inside);
        pushFacingTri(triangles, p, s, q, inside);
      }
    }
  }
  const first = rings[0];
  const last = rings[rings.length - 1];
  if (a && first) {
    const apex = a === true ? (middles[0] as Point3) : a;
    capRing(triangles, first, apex, middles[1] ?? mirrorPoint(apex, middles[0] as Point3));
  }
  if (b && last) {
    const middle = middles[middles.length - 1] as Point3;
    const apex = b === true ? middle : b;
    capRing(triangles, last, apex, middles[middles.length - 2] ?? mirrorPoint(apex, middle));
  }
  return trianglesGeometry(triangles);
}

const mirrorPoint = (p: Point3, through: Point3): Point3 => [
  2 * through[0] - p[0],
  2 * through[1] - p[1],
  2 * through[2] - p[2],
];

/** A sheet of (rows + 1) × (columns + 1) points; `facing` is a direction, or the point that each cell looks away from. */
export function latticeGeo(
  rows: number,
  columns: number,
  pointAt: (i: number, j: number) => Point3,
  facing: Point3 | ((i: number, j: number) => Point3),
): BufferGeometry {
  const points = Array.from({ length: rows + 1 }, (_, i) =>
    Array.from({ length: columns + 1 }, (_, j) => pointAt(i, j)),
  );
  const triangles: Triangle[] = [];
  for (let i = 0; i < rows; i++) {
    for (let j = 0; j < columns; j++) {
      const [row, next] = [points[i], points[i + 1]] as [Point3[], Point3[]];
      const [a, b, c, d] = [row[j], next[j], next[j + 1], row[j + 1]] as [Point3, Point3, Point3, Point3];
      const away = typeof facing === 'function';
      const reference = away ? facing(i, j) : facing;
      if ((i + j) % 2) {
        pushFacingTri(triangles, a, b, c, reference, !away);
        pushFacingTri(triangles, a, c, d, reference, !away);
      } else {
        pushFacingTri(triangles, a, b, d, reference, !away);
        pushFacingTri(triangles, b, c, d, reference, !away);
      }
    }
  }
  return trianglesGeometry(triangles);
}

/** Constant, from start to end, or worked out from how far along the path a ring stands. */
export type TubeRadius = number | readonly [start: number, end: number] | ((along: number, k: number) => number);

export interface TubeOptions extends Pick<LoftOptions, 'straight'> {
  /** Draws a smooth curve of this many stretches through the path. */
  readonly smooth?: number | undefined;
  readonly up?: Point3 | undefined;
  readonly phase?: number | undefined;
  readonly rough?: number | undefined;
  /** Needed for `rough`. */
  readonly rng?: Rng | undefined;
  readonly sx?: number | undefined;
  readonly sy?: number | undefined;
  /** Ends in a tip. */
  readonly point?: boolean | undefined;
  readonly capA?: boolean | undefined;
  readonly capB?: boolean | undefined;
}

function smoothCurvePoints(path: readonly Point3[], stretches: number): Point3[] {
  const curve = new CatmullRomCurve3(
    path.map((point) => new Vector3(...point)),
    false,
    'centripetal',
  );
  return curve.getPoints(stretches).map(({ x, y, z }) => [x, y, z]);
}

export function tubeGeo(
  path: readonly Point3[],
  radius: TubeRadius,
  sides = 5,
  opts: TubeOptions = {},
): BufferGeometry {
  const { smooth, phase = 0, rough, rng, sx = 1, sy = 1, point, capA = true, capB = true, straight } = opts;
  const points = smooth ? smoothCurvePoints(path, smooth) : path;
  const last = points.length - 1;
  const at = (k: number): Point3 => points[clamp(k, 0, last)] as Point3;
  const radiusAt = (k: number): number => {
    if (typeof radius === 'function') return radius(k / last, k);
    return typeof radius === 'number' ? radius : radius[0] + ((radius[1] - radius[0]) * k) / last;
  };
  let up = opts.up ?? (Math.abs(unitVec(subVec(at(1), at(0)))[1]) < 0.9 ? [0, 1, 0] : [1, 0, 0]);
  const rings = points.map((centre, k) => {
    const ahead = unitVec(subVec(at(k + 1), at(k - 1)));
    const lean = dotVec(up, ahead);
    up = unitVec([up[0] - ahead[0] * lean, up[1] - ahead[1] * lean, up[2] - ahead[2] * lean]);
    const across = crossVec(ahead, up);
    const r = radiusAt(k);
    return Array.from({ length: sides }, (_, s): Point3 => {
      const angle = (Math.PI * 2 * s) / sides + phase;
      const out = rough && rng ? r * (1 + rng.range(-rough, rough)) : r;
      const u = Math.cos(angle) * out * sx;
      const w = Math.sin(angle) * out * sy;
      return [
        centre[0] + up[0] * u + across[0] * w,
        centre[1] + up[1] * u + across[1] * w,
        centre[2] + up[2] * u + across[2] * w,
      ];
    });
  });
  if (point) return loftGeo(rings.slice(0, -1), { a: capA, b: at(last), straight });
  return loftGeo(rings, { a: capA, b: capB, straight });
}

/** Fields of the part that a tube or spike hands on. */
interface PartFields extends Pick<ShapePart, 'to' | 'glow' | 'wind' | 'paint'> {
  /** Sides. */
  readonly n?: number | undefined;
}

/** The path is in the object's own space. */
export function tubePart(
  path: readonly Point3[],
  radius: TubeRadius,
  color: number,
  opts: TubeOptions & PartFields = {},
): ShapePart {
  const { n = 5, to, glow, wind, paint } = opts;
  return { geo: tubeGeo(path, radius, n, opts), color, to, glow, wind, paint };
}

export interface SpikeOptions {
  /** Width at the foot, as a share of the radius. */
  readonly base?: number | undefined;
  /** Share of the height that the tip takes. */
  readonly tip?: number | undefined;
  readonly spin?: number | undefined;
  readonly skew?: number | undefined;
  readonly skewZ?: number | undefined;
  /** Closes the foot. */
  readonly bottom?: boolean | undefined;
}

/** A crystal: a prism that widens upward, with a pointed tip. */
export function spikeGeo(radius: number, height: number, sides = 6, opts: SpikeOptions = {}): BufferGeometry {
  const { base = 0.8, tip = 0.3, spin = 0, skew = 0, skewZ = 0, bottom } = opts;
  const even = new Array<number>(sides).fill(1);
  const foot = ellipseRing(0, radius * base, radius * base, even, 0, 0, spin);
  const belt = ellipseRing(height * (1 - tip), radius, radius, even, 0, 0, spin);
  return loftGeo([foot, belt], {
    a: bottom ? [0, -0.12 * height, 0] : undefined,
    b: [skew * radius, height, skewZ * radius],
  });
}

/** Stands on `from`; its tip reaches `to`. */
export function spikeSpan(
  from: Point3,
  to: Point3,
  radius: number,
  color: number,
  opts: SpikeOptions & PartFields = {},
): ShapePart {
  const { n = 6, to: foot, glow, wind, paint } = opts;
  const geo = spikeGeo(radius, distanceBetween(from, to), n, opts);
  return { geo, color, pos: from, quat: standAlong(subVec(to, from)), to: foot, glow, wind, paint };
}

/** A hanging cone, pale at its root. */
export function iciclePart(x: number, y: number, z: number, length: number, radius = 0.06, dx = 0): ShapePart {
  return coneSpan([x, y, z], [x + dx, y - length, z], radius, 0x8fd0f0, { seg: 4, to: 0xcdf0ff });
}

/** A flat sliver on the ground, widest at 40 % of its length. */
export function crackGeo(
  from: readonly [x: number, z: number],
  to: readonly [x: number, z: number],
  halfWidth: number,
  y = 0.014,
): BufferGeometry {
  const dx = to[0] - from[0];
  const dz = to[1] - from[1];
  const length = Math.hypot(dx, dz) || 1;
  const qx = (-dz / length) * halfWidth;
  const qz = (dx / length) * halfWidth;
  const mx = from[0] + 0.4 * dx;
  const mz = from[1] + 0.4 * dz;
  const left: Point3 = [mx + qx, y, mz + qz];
  const right: Point3 = [mx - qx, y, mz - qz];
  const triangles: Triangle[] = [];
  for (const [x, z] of [from, to]) pushFacingTri(triangles, [x, y, z], left, right, [0, 1, 0], true);
  return trianglesGeometry(triangles);
}

export function gaussBump(x: number, centre: number, width: number): number {
  return Math.exp(-(((x - centre) / width) ** 2));
}

/** From the first colour over the second to the third as `f` goes from 0 to 1. */
function threeTone(color: Color, low: Color, mid: Color, high: Color, f: number): void {
  if (f < 0.5) color.lerpColors(low, mid, f * 2);
  else color.lerpColors(mid, high, f * 2 - 1);
}

interface SnowPaint {
  readonly hi?: number;
  readonly mid?: number;
  readonly lo?: number;
}

export function snowPainter(seed = 0, { hi = 0xf6faff, mid = 0xc4d8ea, lo = 0x8faac8 }: SnowPaint = {}): VertexPainter {
  const [low, middle, high] = [new Color(lo), new Color(mid), new Color(hi)];
  return (color, n, c) => {
    const s = valueNoise3(1.7 * c.x + seed, 1.7 * c.y, 1.7 * c.z);
    threeTone(color, low, middle, high, clamp(smoothstep(-0.5, 0.85, n.y) + (s - 0.5) * 0.3, 0, 1));
  };
}

export interface IcePaint {
  readonly deep?: number | undefined;
  readonly mid?: number | undefined;
  readonly hi?: number | undefined;
  readonly snowColor?: number | undefined;
  readonly seed?: number | undefined;
  readonly freq?: number | undefined;
  /** How steep a face may be and still hold snow. */
  readonly snowAt?: number | undefined;
  /** Height below which the ice turns deeper. */
  readonly ground?: number | undefined;
  /** How much snow lies on it. */
  readonly snow?: number | undefined;
}

export function icePainter(options: IcePaint = {}): VertexPainter {
  const { seed = 0, freq = 1.9, snowAt = 0.5, ground = 0, snow = 0 } = options;
  const deep = new Color(options.deep ?? 0x4f9fd8);
  const mid = new Color(options.mid ?? 0x8fd0f0);
  const high = new Color(options.hi ?? 0xcdf0ff);
  const white = new Color(options.snowColor ?? 0xf6faff);
  return (color, n, c) => {
    const d = valueNoise3(freq * c.x + seed, freq * c.y + 3.7, freq * c.z - seed);
    let f = smoothstep(-0.8, 0.9, n.y) * 0.62 + (d - 0.5) * 0.75 + 0.14;
    if (ground) f -= (1 - smoothstep(0, ground, c.y)) * 0.32;
    threeTone(color, deep, mid, high, clamp(f, 0, 1));
    const lies = snow ? smoothstep(snowAt, snowAt + 0.28, n.y) * snow : 0;
    if (lies > 0) color.lerp(white, Math.min(1, lies));
  };
}
