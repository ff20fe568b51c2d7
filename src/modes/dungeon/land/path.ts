import { CatmullRomCurve3, Vector3 } from 'three';
import { dist } from '../../../core/math';
import type { MapPoint } from './def';

/** Paths, streams and surge channels as lines that can tell how far a point is from them. */

/** A smooth line through the control points, with a point about every metre. */
function smoothPath(points: readonly MapPoint[]): MapPoint[] {
  if (points.length < 3) return [...points];
  const curve = new CatmullRomCurve3(
    points.map(([x, z]) => new Vector3(x, 0, z)),
    false,
    'centripetal',
  );
  const spans = points.length - 1;
  const line: MapPoint[] = [];
  const at = new Vector3();
  for (let i = 0; i < spans; i++) {
    const [a, b] = [points[i], points[i + 1]] as [MapPoint, MapPoint];
    const steps = Math.max(1, Math.round(dist(a[0], a[1], b[0], b[1])));
    line.push(a);
    for (let k = 1; k < steps; k++) {
      curve.getPoint((i + k / steps) / spans, at);
      line.push([at.x, at.z]);
    }
  }
  line.push(points[spans] as MapPoint);
  return line;
}

export interface PathRecord {
  readonly pts: readonly MapPoint[];
  /** Half its width. */
  readonly hw: number;
  readonly x0: number;
  readonly x1: number;
  readonly z0: number;
  readonly z1: number;
  /** Length run at each point. */
  readonly cum: readonly number[];
  readonly len: number;
}

export function pathRecord(points: readonly MapPoint[], hw: number): PathRecord {
  const pts = smoothPath(points);
  const cum: number[] = [];
  let len = 0;
  pts.forEach(([x, z], i) => {
    const before = pts[i - 1];
    if (before) len += dist(before[0], before[1], x, z);
    cum.push(len);
  });
  const xs = pts.map(([x]) => x);
  const zs = pts.map(([, z]) => z);
  return { pts, hw, x0: Math.min(...xs), x1: Math.max(...xs), z0: Math.min(...zs), z1: Math.max(...zs), cum, len };
}

/** Where on the line the nearest point of the last question lies: how far along it, and to which side. */
export const nearestOnPath = { along: 0, lat: 0 };

/** To the edge of the path, negative on it; farther than `cap` reads as `cap`. */
export function pathDistance(path: PathRecord, x: number, z: number, cap: number): number {
  const { pts, hw, cum } = path;
  const reach = hw + cap;
  if (x < path.x0 - reach || x > path.x1 + reach || z < path.z0 - reach || z > path.z1 + reach) return cap;
  let best = Number.POSITIVE_INFINITY;
  for (let i = 0; i + 1 < pts.length; i++) {
    const a = pts[i] as MapPoint;
    const b = pts[i + 1] as MapPoint;
    const dx = b[0] - a[0];
    const dz = b[1] - a[1];
    const length2 = dx * dx + dz * dz || 1;
    const u = Math.min(1, Math.max(0, ((x - a[0]) * dx + (z - a[1]) * dz) / length2));
    const ox = x - a[0] - dx * u;
    const oz = z - a[1] - dz * u;
    const d2 = ox * ox + oz * oz;
    if (d2 >= best) continue;
    best = d2;
    const start = cum[i] as number;
    nearestOnPath.along = start + ((cum[i + 1] as number) - start) * u;
    nearestOnPath.lat = Math.sign(dx * oz - dz * ox) * Math.sqrt(d2);
  }
  return Math.min(cap, Math.sqrt(best) - hw);
}
