import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Color,
  ConeGeometry,
  CylinderGeometry,
  Euler,
  Matrix4,
  Quaternion,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';

/**
 * Models are lists of parts: small coloured triangle meshes, merged into one geometry.
 * y is up, a figure looks along +x and holds its weapon on the +z side.
 */

export type Point3 = readonly [x: number, y: number, z: number];
/** A place on the ground. */
export type Spot = readonly [x: number, z: number];
export type Parts = BufferGeometry[];

/** 0xRRGGBB, or linear light, whose channels may exceed 1 to glow. */
export type PartColor = number | Point3;

/** Scale first, then the turns (z, y, x about fixed axes), then the move. */
export interface Placement {
  x?: number;
  y?: number;
  z?: number;
  rx?: number;
  ry?: number;
  rz?: number;
  s?: number;
  sx?: number;
  sy?: number;
  sz?: number;
  /** Surface-detail material, one of `DETAIL_MAT`. */
  m?: number;
}

/** A body that things can be laid onto: a sphere, or an ellipsoid when `ry` is given. */
export interface Anchor {
  readonly y: number;
  readonly r: number;
  readonly ry?: number;
}

export const RIGHT_ANGLE = Math.PI / 2;

/** Whatever comes in pairs stands on both. */
export const SIDES = [-1, 1] as const;

const matrix = new Matrix4();
const quaternion = new Quaternion();
const euler = new Euler();
const move = new Vector3();
const scale = new Vector3();
const tint = new Color();
const UP = new Vector3(0, 1, 0);

// Primitives

const unitSpheres = new Map<number, BufferGeometry>();

/** The commonest solid by far: worked out once for its segment counts, then copied to size. */
export function spherePrim(radius = 1, widthSegments = 12, heightSegments = 8): BufferGeometry {
  const key = widthSegments * 1000 + heightSegments;
  let unit = unitSpheres.get(key);
  if (!unit) {
    unit = new SphereGeometry(1, widthSegments, heightSegments);
    unitSpheres.set(key, unit);
  }
  const sphere = new BufferGeometry().copy(unit);
  const points = sphere.getAttribute('position').array;
  for (let i = 0; i < points.length; i++) points[i] = (points[i] as number) * radius;
  return sphere;
}

/** The upper half of a sphere, open underneath. */
export function domePrim(radius: number): BufferGeometry {
  return new SphereGeometry(radius, 12, 8, 0, Math.PI * 2, 0, RIGHT_ANGLE);
}

export function boxPrim(width: number, height: number, depth: number): BufferGeometry {
  return new BoxGeometry(width, height, depth);
}

export function cylinderPrim(
  radiusTop: number,
  radiusBottom: number,
  height: number,
  radialSegments = 10,
  openEnded = false,
): BufferGeometry {
  return new CylinderGeometry(radiusTop, radiusBottom, height, radialSegments, 1, openEnded);
}

export function conePrim(radius: number, height: number, radialSegments = 10): BufferGeometry {
  return new ConeGeometry(radius, height, radialSegments);
}

// Parts

/** Every three vertices a triangle of their own, without texture coordinates: a copy if there was an index. */
export function loosened(geometry: BufferGeometry): BufferGeometry {
  if (!geometry.index) return geometry.deleteAttribute('uv');
  const part = new BufferGeometry();
  const order = geometry.index.array;
  for (const name in geometry.attributes) {
    const from = geometry.attributes[name];
    if (name === 'uv' || !from) continue;
    const size = from.itemSize;
    const source = from.array;
    const target = new Float32Array(order.length * size);
    for (let c = 0; c < size; c++) {
      for (let i = 0, k = c; i < order.length; i++, k += size)
        target[k] = source[(order[i] as number) * size + c] as number;
    }
    part.setAttribute(name, new BufferAttribute(target, size));
  }
  return part;
}

/** Moves positions by the matrix and turns normals with it, also when the part is pressed flat. */
function transform(geometry: BufferGeometry, by: Matrix4): void {
  const [a, b, c, , d, e, f, , g, h, i, , x, y, z] = by.elements;
  const position = geometry.getAttribute('position');
  const points = position.array;
  for (let k = 0; k < points.length; k += 3) {
    const px = points[k] as number;
    const py = points[k + 1] as number;
    const pz = points[k + 2] as number;
    points[k] = a * px + d * py + g * pz + x;
    points[k + 1] = b * px + e * py + h * pz + y;
    points[k + 2] = c * px + f * py + i * pz + z;
  }
  position.needsUpdate = true;
  const normal = geometry.getAttribute('normal');
  if (normal) {
    // Cofactors are the inverse transpose times the determinant, and exist where the inverse does not.
    const xx = e * i - f * h;
    const xy = f * g - d * i;
    const xz = d * h - e * g;
    const side = a * xx + b * xy + c * xz < 0 ? -1 : 1;
    const yx = c * h - b * i;
    const yy = a * i - c * g;
    const yz = b * g - a * h;
    const zx = b * f - c * e;
    const zy = c * d - a * f;
    const zz = a * e - b * d;
    const rays = normal.array;
    for (let k = 0; k < rays.length; k += 3) {
      const px = rays[k] as number;
      const py = rays[k + 1] as number;
      const pz = rays[k + 2] as number;
      const nx = xx * px + yx * py + zx * pz;
      const ny = xy * px + yy * py + zy * pz;
      const nz = xz * px + yz * py + zz * pz;
      const unit = side / (Math.sqrt(nx * nx + ny * ny + nz * nz) || 1);
      rays[k] = nx * unit;
      rays[k + 1] = ny * unit;
      rays[k + 2] = nz * unit;
    }
    normal.needsUpdate = true;
  }
  if (geometry.boundingBox) geometry.computeBoundingBox();
  if (geometry.boundingSphere) geometry.computeBoundingSphere();
}

export function placementMatrix(at: Placement): Matrix4 {
  const s = at.s ?? 1;
  euler.set(at.rx || 0, at.ry || 0, at.rz || 0, 'XYZ');
  return matrix.compose(
    move.set(at.x || 0, at.y || 0, at.z || 0),
    quaternion.setFromEuler(euler),
    scale.set(at.sx ?? s, at.sy ?? s, at.sz ?? s),
  );
}

/** Makes a part. A geometry without an index is changed in place; an indexed one stays as it was. */
export function coloredMesh(geometry: BufferGeometry, color: PartColor, at: Placement = {}): BufferGeometry {
  const part = loosened(geometry);
  transform(part, placementMatrix(at));
  const count = part.getAttribute('position').count;
  const colors = new Float32Array(count * 3);
  const [r, g, b] = linearColor(color);
  for (let k = 0; k < colors.length; k += 3) {
    colors[k] = r;
    colors[k + 1] = g;
    colors[k + 2] = b;
  }
  part.setAttribute('color', new BufferAttribute(colors, 3));
  const materials = new Float32Array(count);
  if (at.m) materials.fill(at.m);
  part.setAttribute('mat', new BufferAttribute(materials, 1));
  return part;
}

/** Merges parts into one geometry, in list order; the parts stay usable. */
export function joinParts(parts: readonly BufferGeometry[]): BufferGeometry {
  // The merge itself answers null when attributes differ.
  const merged = parts.length > 0 ? (mergeGeometries(parts as BufferGeometry[]) as BufferGeometry | null) : null;
  if (!merged) throw new Error(`cannot join ${parts.length} parts: their attributes differ or there are none`);
  merged.computeBoundingSphere();
  return merged;
}

/** Moves a whole list as one thing. */
export function placeParts<T extends BufferGeometry[]>(parts: T, at: Placement): T {
  const by = placementMatrix(at);
  for (const part of parts) transform(part, by);
  return parts;
}

/** Marks parts as belonging to a limb, which walking, sitting and tucking move. */
export function tagLimb<T extends BufferGeometry[]>(limb: number, parts: T): T {
  for (const part of parts) part.userData.limb = limb;
  return parts;
}

/** Marks the lowest puff above a chimney: live smoke rises from there. */
export function tagSmoke(puff: BufferGeometry): BufferGeometry {
  puff.userData.smokes = true;
  return puff;
}

/** Lays a geometry that stands along y, centred on the origin, between two points. */
export function layBetween(geometry: BufferGeometry, a: Point3, b: Point3): BufferGeometry {
  scale.set(b[0] - a[0], b[1] - a[1], b[2] - a[2]).normalize();
  quaternion.setFromUnitVectors(UP, scale);
  move.set((a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2);
  transform(geometry, matrix.compose(move, quaternion, scale.set(1, 1, 1)));
  return geometry;
}

export function distanceBetween(a: Point3, b: Point3): number {
  return Math.hypot(b[0] - a[0], b[1] - a[1], b[2] - a[2]);
}

export function tubeBetween(
  a: Point3,
  b: Point3,
  radiusA: number,
  radiusB: number,
  color: PartColor,
  radialSegments = 7,
  openEnded = false,
): BufferGeometry {
  const tube = cylinderPrim(radiusB, radiusA, distanceBetween(a, b), radialSegments, openEnded);
  return coloredMesh(layBetween(tube, a, b), color);
}

export function rodBetween(a: Point3, b: Point3, radiusA: number, color: PartColor, radiusB = radiusA): BufferGeometry {
  return tubeBetween(a, b, radiusA, radiusB, color, 6);
}

/** Two eyes that look along +x: white and pupil on the left, then on the right. */
export function eyePair(
  x: number,
  y: number,
  halfSpacing: number,
  radius = 0.22,
  white: PartColor = 0xffffff,
  pupil: PartColor = 0x111111,
): BufferGeometry[] {
  return [-halfSpacing, halfSpacing].flatMap((z) => [
    coloredMesh(spherePrim(radius, 8, 6), white, { x, y, z }),
    coloredMesh(spherePrim(radius * 0.55, 6, 5), pupil, { x: x + radius * 0.6, y, z }),
  ]);
}

/** The one-wheeled body that lancers and gunners ride on. */
export function wheelRiderBase(body: PartColor, seat: PartColor): BufferGeometry[] {
  return [
    coloredMesh(new TorusGeometry(0.48, 0.16, 8, 18), 0x222222, { y: 0.55 }),
    coloredMesh(cylinderPrim(0.17, 0.17, 0.42, 8), 0x9a9a9a, { y: 0.55, rx: RIGHT_ANGLE }),
    coloredMesh(boxPrim(0.55, 0.32, 0.45), seat, { x: -0.1, y: 1.08 }),
    coloredMesh(cylinderPrim(0.06, 0.06, 0.5, 6), 0x555555, { x: -0.5, y: 1.1, z: -0.15, rz: 1.2 }),
    coloredMesh(spherePrim(0.6, 12, 9), body, { y: 1.65 }),
  ];
}

// Points on a body

/** Elevation and azimuth are radians, 0 at the front; a positive azimuth goes toward +z. */
export function surfacePointArray(
  anchor: Anchor,
  elevation: number,
  azimuth: number,
  offset = 0,
): [number, number, number] {
  const out = (anchor.r + offset) * Math.cos(elevation);
  const up = ((anchor.ry ?? anchor.r) + offset) * Math.sin(elevation);
  return [out * Math.cos(azimuth), anchor.y + up, out * Math.sin(azimuth)];
}

/** The placement that lays a part onto the body, its +x axis pointing outward. */
export function headPoint(
  anchor: Anchor,
  elevation: number,
  azimuth: number,
  offset = 0,
): { x: number; y: number; z: number; ry: number; rz: number } {
  const [x, y, z] = surfacePointArray(anchor, elevation, azimuth, offset);
  return { x, y, z, ry: -azimuth, rz: elevation };
}

export const toVec3 = ([x, y, z]: Point3): Vector3 => new Vector3(x, y, z);

export function lerpPoint(a: Point3, b: Point3, t: number): [number, number, number] {
  return [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t, a[2] + (b[2] - a[2]) * t];
}

// Colours: sums are done in linear light

export function linearColor(color: PartColor): Point3 {
  if (typeof color !== 'number') return color;
  tint.setHex(color);
  return [tint.r, tint.g, tint.b];
}

export function hexScale(color: PartColor, factor: number): number {
  const [r, g, b] = linearColor(color);
  return tint.setRGB(r * factor, g * factor, b * factor).getHex();
}

/** Mixes toward white. */
export function hexLighten(color: PartColor, fraction: number): number {
  const [r, g, b] = linearColor(color);
  return tint.setRGB(r + (1 - r) * fraction, g + (1 - g) * fraction, b + (1 - b) * fraction).getHex();
}

export function hexMix(from: PartColor, to: PartColor, fraction: number): number {
  const t = fraction < 0 ? 0 : fraction > 1 ? 1 : fraction;
  const [r, g, b] = linearColor(from);
  const [r2, g2, b2] = linearColor(to);
  return tint.setRGB(r + (r2 - r) * t, g + (g2 - g) * t, b + (b2 - b) * t).getHex();
}

const shared = new Map<string, BufferGeometry>();

/** Builds a geometry once for the whole run. Its users share it and never dispose it. */
export function meshCache(key: string, build: () => BufferGeometry): BufferGeometry {
  let geometry = shared.get(key);
  if (!geometry) {
    geometry = build();
    shared.set(key, geometry);
  }
  return geometry;
}

export function topOf(geometry: BufferGeometry): number {
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  return geometry.boundingBox?.max.y ?? 0;
}
