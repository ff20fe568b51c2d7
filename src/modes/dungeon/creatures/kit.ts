import { type BufferGeometry, Color, Matrix4, Quaternion, Vector3 } from 'three';
import { distanceBetween, type Point3 } from '../../../art/models/kit';
import { addScaled, crossVec, dotVec, type OwnPoint, subVec, unitVec } from '../../../art/models/points';
import { boxGeo, extrudeGeo, leafOutline } from '../../../art/models/shapes/geo';
import type { ShapePart, VertexPainter } from '../../../art/models/shapes/merge';
import { valueNoise3 } from '../../../art/models/shapes/noise';
import { type SpanOptions, standAlong } from '../../../art/models/shapes/parts';
import { smoothstep } from '../../../core/math';

/** What the bodies of all creatures share: places on a body, leaves and strips on it, and skins. */

/** What of a direction stands across an axis of length 1; the other direction's share when it runs along it. */
export function perpUnit(v: Point3, axis: Point3, instead: Point3 = [1, 0, 0]): OwnPoint {
  const across = addScaled(v, axis, -dotVec(v, axis));
  return unitVec(dotVec(across, across) < 1e-6 ? addScaled(instead, axis, -dotVec(instead, axis)) : across);
}

const axes = new Matrix4();
const columns = [new Vector3(), new Vector3(), new Vector3()] as const;

/** The turn that lays x, y and z onto three directions square to each other. */
export function quatFromAxes(x: Point3, y: Point3, z: Point3): Quaternion {
  axes.makeBasis(columns[0].set(...x), columns[1].set(...y), columns[2].set(...z));
  return new Quaternion().setFromRotationMatrix(axes);
}

export function eulerPart(
  geo: BufferGeometry,
  color: number,
  pos: Point3,
  rx: number,
  ry: number,
  rz: number,
  extra: Partial<ShapePart> = {},
): ShapePart {
  return { geo, color, pos, rot: [rx, ry, rz], ...extra };
}

/** A round body that others lie on. */
export interface Ellipsoid {
  readonly centre: Point3;
  readonly radii: Point3;
}

/** Hair, feathers or scales in a ring around a body: how high, how many, from where to where. */
export interface CoatRing {
  readonly elevation: number;
  readonly count: number;
  readonly from: number;
  readonly to: number;
  readonly length: number;
  readonly width: number;
}

export interface SurfaceFrame {
  readonly pos: OwnPoint;
  /** Outward, of length 1. */
  readonly n: OwnPoint;
  /** Stands a part upright on the surface. */
  readonly quat: Quaternion;
}

/** A place on an ellipsoid. Azimuth 0 is its front, a quarter turn its left; elevation 0 its equator. */
export function surfaceFrame(
  centre: Point3,
  radii: Point3,
  azimuth: number,
  elevation: number,
  offset = 0,
): SurfaceFrame {
  const out = Math.cos(elevation);
  const d: Point3 = [Math.sin(azimuth) * out, Math.sin(elevation), Math.cos(azimuth) * out];
  const n = unitVec([d[0] / radii[0], d[1] / radii[1], d[2] / radii[2]]);
  const surface: Point3 = [centre[0] + radii[0] * d[0], centre[1] + radii[1] * d[1], centre[2] + radii[2] * d[2]];
  return { pos: addScaled(surface, n, offset), n, quat: standAlong(n) };
}

/** A leaf whose face looks toward `up`: fins, ears, tufts of fur. */
export function orientedLeaf(
  from: Point3,
  to: Point3,
  width: number,
  color: number,
  up: Point3 = [0, 1, 0],
  opts: SpanOptions = {},
): ShapePart {
  const along = unitVec(subVec(to, from));
  const face = perpUnit(up, along);
  const geo = extrudeGeo(leafOutline(distanceBetween(from, to), width), opts.d ?? 0.025);
  return { geo, color, pos: from, quat: quatFromAxes(crossVec(along, face), along, face), ...opts };
}

interface StripOptions extends Partial<ShapePart> {
  /** Thickness. */
  readonly h?: number | undefined;
}

/** A thin box that lies on a surface: a vein, a crack, a stripe. */
export function surfaceStrip(
  centre: Point3,
  normal: Point3,
  direction: Point3,
  length: number,
  width: number,
  color: number,
  opts: StripOptions = {},
): ShapePart {
  const up = unitVec(normal);
  const along = perpUnit(direction, up, [0, 0, 1]);
  const quat = quatFromAxes(along, up, crossVec(along, up));
  return { geo: boxGeo(length, opts.h ?? 0.02, width), color, pos: centre, quat, ...opts };
}

export interface SkinPaint {
  readonly spot?: number;
  readonly seed?: number;
  readonly freq?: number;
  readonly lo?: number;
  readonly hi?: number;
  readonly spotAt?: number;
  readonly spotAmount?: number;
}

/** A back and a belly with a noisy border; spots show on the back. */
export function skinPainter(top: number, bottom: number, options: SkinPaint = {}): VertexPainter {
  const { spot, seed = 0, freq = 3.2, lo = -0.55, hi = 0.25, spotAt = 0.62, spotAmount = 0.8 } = options;
  const back = new Color(top);
  const belly = new Color(bottom);
  const dot = spot === undefined ? null : new Color(spot);
  return (color, n, p) => {
    const w = valueNoise3(p.x * freq + seed, p.y * freq, p.z * freq - seed);
    const u = smoothstep(lo, hi, n.y + (w - 0.5) * 0.5);
    color.lerpColors(belly, back, u).multiplyScalar(0.9 + w * 0.22);
    if (!dot) return;
    const f = freq * 1.7;
    const k = smoothstep(spotAt, spotAt + 0.08, valueNoise3(p.x * f + 9 + seed, p.y * f, p.z * f)) * u;
    if (k > 0) color.lerp(dot, k * spotAmount);
  };
}

interface BarkPaint {
  readonly shade?: number;
  readonly moss?: number;
  readonly seed?: number;
  readonly mossFrom?: number;
  readonly mossAmount?: number;
}

/** Bark with thin level streaks, and moss where it looks up. */
export function barkPainter(bark: number, streak: number, options: BarkPaint = {}): VertexPainter {
  const { shade = 0xb9b2a0, moss, seed = 0, mossFrom = 0.55, mossAmount = 0.8 } = options;
  const light = new Color(bark);
  const dark = new Color(shade);
  const band = new Color(streak);
  const green = moss === undefined ? null : new Color(moss);
  return (color, n, p) => {
    const w1 = valueNoise3(p.x * 1.5 + seed, p.y * 6.5, p.z * 1.1 - seed);
    const w2 = valueNoise3(p.x * 3.1 - seed, p.y * 3.1, p.z * 3.1);
    color.lerpColors(dark, light, smoothstep(-0.6, 0.5, n.y + (w2 - 0.5) * 0.4));
    color.lerp(band, smoothstep(0.66, 0.72, w1) * 0.85);
    if (green) color.lerp(green, smoothstep(mossFrom, 0.95, n.y + (w2 - 0.5) * 0.5) * mossAmount);
  };
}

/** Varies the brightness of the part's own colour. */
export function shadePainter(amount: number, seed: number, frequency = 3): VertexPainter {
  return (color, _, p) => {
    const w = valueNoise3(p.x * frequency + seed, p.y * frequency, p.z * frequency);
    color.multiplyScalar(1 + 2 * amount * (w - 0.5));
  };
}
