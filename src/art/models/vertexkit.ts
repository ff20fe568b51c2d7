import { BufferAttribute, BufferGeometry, Color, CylinderGeometry, Float32BufferAttribute, Vector3 } from 'three';
import { clamp01 } from '../../core/math';
import { distanceBetween, layBetween, loosened, type Placement, type Point3, placeParts } from './kit';

/** Work on single vertices: paint, jitter, soft normals, and the `sway` that cloth and eyelids move by. */

/** Writes a vertex's colour, in linear light, into `out`. */
type Painter = (vertex: Vector3, normal: Vector3, triangleCentre: Vector3, out: Color) => void;

export const BARK_COLOR = 0x6a4a2a;

/** Chance that is the same on every run and device: 0 up to 1 for a spot. */
export function hash3(x: number, y: number, z: number): number {
  const v = Math.sin(12.9898 * x + 78.233 * y + 37.719 * z) * 43758.5453;
  return v - Math.floor(v);
}

/** Corners that triangles share differ in their last digits; snapped, they get one value and no seam opens. */
export function hashAt(v: Vector3): number {
  return hash3(Math.round(v.x * 1000) / 1000, Math.round(v.y * 1000) / 1000, Math.round(v.z * 1000) / 1000);
}

const vertex = new Vector3();
const normal = new Vector3();
const centre = new Vector3();
const corner = new Vector3();
const paint = new Color();

function triangleCentre(position: BufferGeometry['attributes'][string], i: number): Vector3 {
  const first = i - (i % 3);
  centre.fromBufferAttribute(position, first);
  centre.add(corner.fromBufferAttribute(position, first + 1)).add(corner.fromBufferAttribute(position, first + 2));
  return centre.divideScalar(3);
}

export function paintVertices(geometry: BufferGeometry, painter: Painter): BufferGeometry {
  const position = geometry.getAttribute('position');
  const normals = geometry.getAttribute('normal');
  const colors = new Float32Array(position.count * 3);
  for (let i = 0; i < position.count; i++) {
    vertex.fromBufferAttribute(position, i);
    normal.fromBufferAttribute(normals, i);
    painter(vertex, normal, triangleCentre(position, i), paint);
    colors[i * 3] = Math.min(1, paint.r);
    colors[i * 3 + 1] = Math.min(1, paint.g);
    colors[i * 3 + 2] = Math.min(1, paint.b);
  }
  geometry.setAttribute('color', new BufferAttribute(colors, 3));
  geometry.setAttribute('mat', new BufferAttribute(new Float32Array(position.count), 1));
  return geometry;
}

/** A surface made triangle by triangle; each one is wound toward the side that its normals face. */
export class TriSoup {
  private readonly positions: number[] = [];
  private readonly normals: number[] = [];
  private readonly colors: number[] = [];

  /** Three corners, each with its normal and its colour in linear light. */
  tri(a: Point3, na: Point3, ca: Point3, b: Point3, nb: Point3, cb: Point3, c: Point3, nc: Point3, cc: Point3): void {
    const [ux, uy, uz] = [b[0] - a[0], b[1] - a[1], b[2] - a[2]];
    const [vx, vy, vz] = [c[0] - a[0], c[1] - a[1], c[2] - a[2]];
    const facing =
      (uy * vz - uz * vy) * (na[0] + nb[0] + nc[0]) +
      (uz * vx - ux * vz) * (na[1] + nb[1] + nc[1]) +
      (ux * vy - uy * vx) * (na[2] + nb[2] + nc[2]);
    this.corner(a, na, ca);
    if (facing < 0) {
      this.corner(c, nc, cc);
      this.corner(b, nb, cb);
    } else {
      this.corner(b, nb, cb);
      this.corner(c, nc, cc);
    }
  }

  private corner(at: Point3, facing: Point3, color: Point3): void {
    this.positions.push(at[0], at[1], at[2]);
    this.normals.push(facing[0], facing[1], facing[2]);
    this.colors.push(Math.min(1, color[0]), Math.min(1, color[1]), Math.min(1, color[2]));
  }

  geo(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new Float32BufferAttribute(this.positions, 3));
    geometry.setAttribute('normal', new Float32BufferAttribute(this.normals, 3));
    geometry.setAttribute('color', new Float32BufferAttribute(this.colors, 3));
    geometry.setAttribute('mat', new BufferAttribute(new Float32Array(this.positions.length / 3), 1));
    return geometry;
  }
}

/** Places a bare geometry that is painted afterwards. */
export function placeGeometry(geometry: BufferGeometry, at: Placement): BufferGeometry {
  const part = loosened(geometry);
  placeParts([part], at);
  return part;
}

/** Makes a round solid lumpy. */
export function jitterRadius(geometry: BufferGeometry, amount: number): BufferGeometry {
  const position = geometry.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    vertex.fromBufferAttribute(position, i);
    vertex.multiplyScalar(1 + (hashAt(vertex) - 0.5) * amount);
    position.setXYZ(i, vertex.x, vertex.y, vertex.z);
  }
  return geometry;
}

/** Lights a blob partly as itself and partly as the crown it belongs to. */
export function blendNormals(
  geometry: BufferGeometry,
  blobCentre: Point3,
  treeCentre: Point3,
  weight = 0.45,
): BufferGeometry {
  const position = geometry.getAttribute('position');
  const normals = geometry.getAttribute('normal');
  for (let i = 0; i < position.count; i++) {
    vertex.fromBufferAttribute(position, i);
    normal.set(vertex.x - blobCentre[0], vertex.y - blobCentre[1], vertex.z - blobCentre[2]).normalize();
    corner.set(vertex.x - treeCentre[0], vertex.y - treeCentre[1], vertex.z - treeCentre[2]).normalize();
    normal.lerp(corner, weight);
    normal.y += 0.15;
    normal.normalize();
    normals.setXYZ(i, normal.x, normal.y, normal.z);
  }
  return geometry;
}

/** A bare tapered tube without caps, a little too long so that joints close. */
export function openTube(a: Point3, b: Point3, radiusA: number, radiusB: number, segments = 5): BufferGeometry {
  const tube = new CylinderGeometry(radiusB, radiusA, distanceBetween(a, b) * 1.06, segments, 1, true);
  return layBetween(loosened(tube), a, b);
}

export function warmTint(out: Color, base: Color, brightness: number, warmth: number, strength = 1): Color {
  out.copy(base).multiplyScalar(brightness);
  out.r *= 1 + 0.12 * warmth * strength;
  out.b *= 1 - 0.1 * warmth * strength;
  return out;
}

export function barkPainter(base: number, low: number, high: number): Painter {
  const bark = new Color(base);
  return (v, _normal, _centre, out) => {
    const s = clamp01((v.y - low) / (high - low));
    out.copy(bark).multiplyScalar(0.62 + 0.5 * s + (hashAt(v) - 0.5) * 0.18);
  };
}

/** Gives every triangle its own tone and darkens what stands near the ground. */
export function shadeByHeight(geometry: BufferGeometry, jitter = 0.14, below = 0.5, floor = 0.82): BufferGeometry {
  const position = geometry.getAttribute('position');
  const color = geometry.getAttribute('color');
  let tone = 1;
  for (let i = 0; i < position.count; i++) {
    if (i % 3 === 0) tone = 1 + (hashAt(triangleCentre(position, i)) - 0.5) * jitter;
    const y = position.getY(i);
    const k = y < below ? tone * (floor + ((1 - floor) * y) / below) : tone;
    color.setXYZ(i, Math.min(1, color.getX(i) * k), Math.min(1, color.getY(i) * k), Math.min(1, color.getZ(i) * k));
  }
  return geometry;
}

// Sway

type Parts = BufferGeometry | BufferGeometry[];

function listOf(parts: Parts): BufferGeometry[] {
  return Array.isArray(parts) ? parts : [parts];
}

export function heightRange(parts: Parts): [number, number] {
  let low = Number.POSITIVE_INFINITY;
  let high = Number.NEGATIVE_INFINITY;
  for (const part of listOf(parts)) {
    const position = part.getAttribute('position');
    for (let i = 0; i < position.count; i++) {
      const y = position.getY(i);
      if (y < low) low = y;
      if (y > high) high = y;
    }
  }
  return [low, high];
}

function writeSway(parts: Parts, sway: (x: number, y: number, z: number) => number): void {
  for (const part of listOf(parts)) {
    const position = part.getAttribute('position');
    const values = new Float32Array(position.count);
    for (let i = 0; i < values.length; i++) values[i] = sway(position.getX(i), position.getY(i), position.getZ(i));
    part.setAttribute('sway', new BufferAttribute(values, 1));
  }
}

/** Still at point a, swinging by `amount` at point b and beyond. */
export function swayAlong<T extends Parts>(parts: T, a: Point3, b: Point3, amount = 1): T {
  const [dx, dy, dz] = [b[0] - a[0], b[1] - a[1], b[2] - a[2]];
  const length2 = Math.max(1e-6, dx * dx + dy * dy + dz * dz);
  writeSway(parts, (x, y, z) => {
    const c = ((x - a[0]) * dx + (y - a[1]) * dy + (z - a[2]) * dz) / length2;
    return c > 0 ? amount * Math.min(1, c) ** 1.5 : 0;
  });
  return parts;
}

/** For what hangs: capes, hair, banners. */
export function swayHanging<T extends Parts>(parts: T, amount = 1): T {
  const [low, high] = heightRange(parts);
  return swayAlong(parts, [0, high, 0], [0, low, 0], amount);
}

/** For what stands up: plumes, feathers, flames. */
export function swayStanding<T extends Parts>(parts: T, amount = 1, startHeight?: number): T {
  const [low, high] = heightRange(parts);
  return swayAlong(parts, [0, startHeight ?? low, 0], [0, high, 0], amount);
}

/** Values around 10 mark an eye: a blink presses it toward its middle height. */
export function blinkMark<T extends Parts>(parts: T): T {
  const [low, high] = heightRange(parts);
  writeSway(parts, (_x, y) => 10 + y - (low + high) / 2);
  return parts;
}

export function ensureSway(geometry: BufferGeometry): BufferGeometry {
  if (!geometry.getAttribute('sway')) writeSway(geometry, () => 0);
  return geometry;
}
