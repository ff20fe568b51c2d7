import { type BufferGeometry, Color, Quaternion, Vector3 } from 'three';
import { distanceBetween, lerpPoint, type Point3 } from '../../../../art/models/kit';
import { crossVec, subVec, unitVec } from '../../../../art/models/points';
import {
  ballGeo,
  extrudeGeo,
  type Point2,
  type Triangle,
  torusArcGeo,
  trianglesGeometry,
} from '../../../../art/models/shapes/geo';
import type { ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { valueNoise3 } from '../../../../art/models/shapes/noise';
import { standAlong } from '../../../../art/models/shapes/parts';
import { smoothstep } from '../../../../core/math';
import type { BoneMap } from '../def';
import { perpUnit, quatFromAxes } from '../kit';
import { fanSurface } from '../tubes';

/** Ice, chains, blades and frost of the frozen castle's guardians, and legs that keep their feet on the ground. */

export const ICE_BRIGHT = 0xbfeaff;
export const ICE_DEEP = 0x4aa3e0;
export const RUNE_GLOW = 0x7fd8ff;
export const ICE_ROOT = 0x2b5f94;
export const FROST_WHITE = 0xe8f4ff;
/** The rim of whoever dissolves up here. */
export const FROST_EDGE = 0xa8e8ff;

export const ball = (radius: number, color: number, pos: Point3, detail = 0): ShapePart => {
  return { geo: ballGeo(radius, detail), color, pos };
};

/** A faceted shard from a point at the origin over its widest ring to its tip. */
export function shardGeo(radius: number, length: number, sides = 5, belt = 0.3): BufferGeometry {
  const ring = Array.from({ length: sides }, (_, i): Point3 => {
    const angle = (Math.PI * 2 * i) / sides;
    return [Math.sin(angle) * radius, belt * length, Math.cos(angle) * radius];
  });
  return trianglesGeometry(
    ring.flatMap((point, i): Triangle[] => {
      const next = ring[(i + 1) % sides] as Point3;
      return [
        [[0, 0, 0], next, point],
        [point, next, [0, length, 0]],
      ];
    }),
  );
}

export interface ShardOptions extends Partial<ShapePart> {
  readonly seg?: number | undefined;
  /** Where it is widest, as a share of its length. */
  readonly belt?: number | undefined;
}

/** An ice crystal that grows from one point to another. */
export function shardSpan(
  from: Point3,
  to: Point3,
  radius: number,
  color = ICE_BRIGHT,
  opts: ShardOptions = {},
): ShapePart {
  const geo = shardGeo(radius, distanceBetween(from, to), opts.seg ?? 5, opts.belt ?? 0.3);
  return { geo, color, pos: from, quat: standAlong(subVec(to, from)), to: ICE_DEEP, glow: 0.75, ...opts };
}

interface IcicleOptions extends ShardOptions {
  readonly dx?: number | undefined;
  readonly dz?: number | undefined;
}

export function icicle(top: Point3, length: number, radius: number, opts: IcicleOptions = {}): ShapePart {
  const tip: Point3 = [top[0] + (opts.dx ?? 0), top[1] - length, top[2] + (opts.dz ?? 0)];
  return shardSpan(top, tip, radius, ICE_BRIGHT, { belt: 0.12, seg: 4, glow: 0.55, ...opts });
}

const FORWARD = new Vector3(0, 0, 1);

interface RingOptions extends Partial<ShapePart> {
  readonly arc?: number | undefined;
  readonly seg?: number | undefined;
}

/** A ring about an axis. */
export function ringPart(
  pos: Point3,
  axis: Point3,
  radius: number,
  tube: number,
  color: number,
  opts: RingOptions = {},
): ShapePart {
  const quat = new Quaternion().setFromUnitVectors(FORWARD, new Vector3(...axis).normalize());
  return { geo: torusArcGeo(radius, tube, opts.arc ?? Math.PI * 2, opts.seg ?? 8), color, pos, quat, ...opts };
}

interface ChainOptions extends Partial<ShapePart> {
  readonly seg?: number | undefined;
  /** What the first link's face looks toward. */
  readonly ref?: Point3 | undefined;
}

/** Links along a line, every second one turned a quarter. */
export function chainLinks(
  points: readonly Point3[],
  linkSize: number,
  wire: number,
  color: number,
  opts: ChainOptions = {},
): ShapePart[] {
  const links: ShapePart[] = [];
  for (let i = 0; i + 1 < points.length; i++) {
    const [a, b] = [points[i], points[i + 1]] as [Point3, Point3];
    const along = unitVec(subVec(b, a));
    const face = perpUnit(opts.ref ?? [0, 0, 1], along);
    const count = Math.max(1, Math.round(distanceBetween(a, b) / (0.78 * linkSize)));
    for (let k = 0; k < count; k++) {
      const axis = links.length % 2 ? crossVec(along, face) : face;
      links.push({
        geo: torusArcGeo(0.36 * linkSize, wire, Math.PI * 2, opts.seg ?? 6),
        color,
        pos: lerpPoint(a, b, (k + 0.5) / count),
        quat: quatFromAxes(along, crossVec(axis, along), axis),
        scale: [1.45, 1, 1],
        ...opts,
      });
    }
  }
  return links;
}

/** A kite with a ridge toward +z. */
export function bladeGeo(length: number, width: number, ridge: number): BufferGeometry {
  const base: Point3 = [0, 0, 0];
  const left: Point3 = [-width / 2, 0.44 * length, 0];
  const right: Point3 = [width / 2, 0.44 * length, 0];
  const top: Point3 = [0, 0.4 * length, ridge];
  const tip: Point3 = [0, length, 0];
  return trianglesGeometry([
    [base, right, top],
    [right, tip, top],
    [tip, left, top],
    [left, base, top],
    [base, left, right],
    [left, tip, right],
  ]);
}

export interface BladeOptions extends Partial<ShapePart> {
  /** Height of the ridge. */
  readonly d?: number | undefined;
}

/** A blade whose ridge looks toward `up`. */
export function bladeSpan(
  from: Point3,
  to: Point3,
  width: number,
  color: number,
  up: Point3 = [0, 1, 0],
  opts: BladeOptions = {},
): ShapePart {
  const along = unitVec(subVec(to, from));
  const ridge = perpUnit(up, along);
  const geo = bladeGeo(distanceBetween(from, to), width, opts.d ?? 0.24 * width);
  return { geo, color, pos: from, quat: quatFromAxes(crossVec(along, ridge), along, ridge), ...opts };
}

/** A flat cut-out: its y axis goes along `up`, its face looks toward `facing`. */
export function outlinePart(
  outline: readonly Point2[],
  pos: Point3,
  up: Point3,
  facing: Point3,
  color: number,
  opts: BladeOptions = {},
): ShapePart {
  const y = unitVec(up);
  const z = perpUnit(facing, y);
  return { geo: extrudeGeo(outline, opts.d ?? 0.03), color, pos, quat: quatFromAxes(crossVec(y, z), y, z), ...opts };
}

/** A skin between spokes, built in place. */
export function fanPart(
  centre: Point3,
  rim: readonly Point3[],
  color: number,
  extra: Partial<ShapePart> = {},
): ShapePart {
  return { geo: fanSurface(centre, rim), color, ...extra };
}

export interface FrostPaint {
  readonly freq?: number;
  /** How white it gets where frost lies. */
  readonly frost?: number;
  readonly frostColor?: number;
  readonly lo?: number;
  readonly hi?: number;
}

const white = new Color(FROST_WHITE);

/** Rime on what looks up, over the part's own colour. */
export function frostArmourPainter(seed = 0, options: FrostPaint = {}): VertexPainter {
  const { frost = 0.55, freq = 2.4, frostColor = FROST_WHITE, lo = 0.45, hi = 0.92 } = options;
  const rime = new Color(frostColor);
  return (color, n, c) => {
    const a = valueNoise3(c.x * freq + seed, c.y * freq, c.z * freq - seed);
    color.multiplyScalar(0.84 + 0.3 * a + 0.08 * n.y);
    if (frost <= 0) return;
    const b = valueNoise3(2.1 * freq * c.x - seed, 3 * c.y, 2.1 * freq * c.z);
    color.lerp(rime, frost * smoothstep(lo, hi, n.y + 0.8 * (b - 0.5)));
  };
}

/** Two-coloured stone under frost. */
export function frostStonePainter(
  first: number,
  second: number,
  seed = 0,
  options: Omit<FrostPaint, 'frostColor'> = {},
): VertexPainter {
  const { freq = 1.8, frost = 0.6, lo = 0.5, hi = 0.95 } = options;
  const [from, to] = [new Color(first), new Color(second)];
  return (color, n, c) => {
    const l = valueNoise3(freq * c.x + seed, 1.3 * freq * c.y, freq * c.z - seed);
    const u = valueNoise3(3.7 * freq * c.x - seed, 3.7 * freq * c.y, 3.7 * freq * c.z + 5);
    color.lerpColors(from, to, smoothstep(0.25, 0.8, 0.75 * l + 0.18 * (n.y + 1))).multiplyScalar(0.88 + 0.24 * u);
    if (frost > 0) color.lerp(white, frost * smoothstep(lo, hi, n.y + 0.7 * (u - 0.5)));
  };
}

interface FrostCloth {
  readonly freq?: number;
  /** The height to which frost has crept up from the hem. */
  readonly frostY?: number;
}

export function frostClothPainter(seed = 0, { freq = 3, frostY }: FrostCloth = {}): VertexPainter {
  return (color, _, c) => {
    const o = valueNoise3(freq * c.x + seed, freq * c.y, freq * c.z - seed);
    color.multiplyScalar(0.8 + 0.35 * o);
    if (frostY === undefined) return;
    color.lerp(white, 0.55 * smoothstep(frostY + 0.25, frostY - 0.1, c.y + 0.3 * (o - 0.5)));
  };
}

export function frostGradientPainter(
  top: number,
  bottom: number,
  seed = 0,
  { freq = 2.2, frost = 0.5 }: Pick<FrostPaint, 'freq' | 'frost'> = {},
): VertexPainter {
  const [high, low] = [new Color(top), new Color(bottom)];
  return (color, n, c) => {
    const w = valueNoise3(freq * c.x + seed, freq * c.y, freq * c.z - seed);
    color.lerpColors(low, high, smoothstep(-0.6, 0.4, n.y + 0.6 * (w - 0.5))).multiplyScalar(0.85 + 0.3 * w);
    color.lerp(white, frost * smoothstep(0.6, 0.95, n.y + 0.5 * (w - 0.5)));
  };
}

const iceDark = new Color(0x1d2129);
const iceLight = new Color(0x3b414e);

/** Banded, grained glacier ice. */
export function striatedIcePainter(seed: number): VertexPainter {
  return (color, n, c) => {
    const o = valueNoise3(9 * c.x + seed, 9 * c.y, 9 * c.z);
    const s = (Math.sin(26 * c.y) + Math.sin(22 * (c.x + c.z))) / 2;
    color.lerpColors(iceDark, iceLight, 0.55 + 0.25 * s + 0.3 * (o - 0.5) + 0.15 * n.y);
  };
}

export type LegAngles = readonly [hip: number, knee: number];

/** How far bent legs lower the body: the one that reaches farther still stands. */
export function legDrop(thigh: number, shin: number, legs: readonly LegPose[]): number {
  let reach = 0;
  for (const [hip, knee] of legs) reach = Math.max(reach, thigh * Math.cos(hip) + shin * Math.cos(hip + knee));
  return reach - (thigh + shin);
}

type LegBones = BoneMap<'kok' | 'bacakSol' | 'bacakSag' | 'bacakSolAlt' | 'bacakSagAlt' | 'ayakSol' | 'ayakSag'>;

/** A foot factor of 1 keeps the sole level. */
export type LegPose = readonly [hip: number, knee: number, foot?: number];

/** The legs of one creature, whose lengths are those of its skeleton: sets them and lowers the root. */
export function legPoser(thigh: number, shin: number): (bones: LegBones, left: LegPose, right: LegPose) => void {
  return (bones, left, right) => {
    const [hipL, kneeL, footL = 1] = left;
    const [hipR, kneeR, footR = 1] = right;
    bones.bacakSol.rotation.x = hipL;
    bones.bacakSolAlt.rotation.x = kneeL;
    bones.ayakSol.rotation.x = -(hipL + kneeL) * footL;
    bones.bacakSag.rotation.x = hipR;
    bones.bacakSagAlt.rotation.x = kneeR;
    bones.ayakSag.rotation.x = -(hipR + kneeR) * footR;
    bones.kok.position.y += legDrop(thigh, shin, [left, right]);
  };
}

/** How far down, and how far forward, a joint's next one lies. */
export type LegSegment = readonly [vertical: number, forward: number];

/** The lowest point of a chain of joints, as seen from its top one. */
function chainLowPoint(segments: readonly LegSegment[], angles: readonly number[], start = 0): number {
  let angle = start;
  let height = 0;
  let lowest = 0;
  for (let k = 0; k < segments.length; k++) {
    const [vertical, forward] = segments[k] as LegSegment;
    angle += angles[k] ?? 0;
    height += vertical * Math.cos(angle) - forward * Math.sin(angle);
    if (height < lowest) lowest = height;
  }
  return lowest;
}

type GroundLeg = readonly [segments: readonly LegSegment[], angles: readonly number[], offset?: number];

/** What to add to the root's height so that the lowest foot stays where it rests. */
export function groundLift(legs: readonly GroundLeg[], start = 0): number {
  let rest = Number.POSITIVE_INFINITY;
  let posed = Number.POSITIVE_INFINITY;
  for (const [segments, angles, offset = 0] of legs) {
    rest = Math.min(rest, offset + chainLowPoint(segments, []));
    posed = Math.min(posed, offset + chainLowPoint(segments, angles, start));
  }
  return rest - posed;
}
