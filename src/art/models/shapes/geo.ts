import {
  BufferGeometry,
  ExtrudeGeometry,
  Float32BufferAttribute,
  IcosahedronGeometry,
  OctahedronGeometry,
  Shape,
  SphereGeometry,
  TorusGeometry,
  Vector2,
} from 'three';
import { boxPrim, conePrim, cylinderPrim, type Point3, RIGHT_ANGLE } from '../kit';
import { type Rng, valueNoise3 } from './noise';

/** The solids that dungeon scenery and creatures are put together from. */

export type Point2 = readonly [x: number, y: number];
export type Triangle = readonly [Point3, Point3, Point3];

export const boxGeo = boxPrim;

/** Stands along y, centred; the rim starts at +z and goes toward +x. */
export function cylGeo(radiusTop: number, radiusBottom: number, height: number, sides = 7): BufferGeometry {
  return cylinderPrim(radiusTop, radiusBottom, height, sides);
}

export function coneGeo(radius: number, height: number, sides = 6): BufferGeometry {
  return conePrim(radius, height, sides);
}

/** A rough ball of 20 (detail + 1)² faces. */
export function ballGeo(radius: number, detail = 1): BufferGeometry {
  return new IcosahedronGeometry(radius, detail);
}

/** Eight large facets: beads, gems, flames. */
export function facetGeo(radius: number): BufferGeometry {
  return new OctahedronGeometry(radius, 0);
}

/** The upper half of a ball, open underneath. */
export function domeGeo(radius: number, around = 8, bands = 3): BufferGeometry {
  return new SphereGeometry(radius, around, bands, 0, Math.PI * 2, 0, RIGHT_ANGLE);
}

/** A ring about the z axis that starts at +x and goes toward +y. */
export function torusArcGeo(radius: number, tube: number, arc = Math.PI * 2, along = 12): BufferGeometry {
  return new TorusGeometry(radius, tube, 4, along, arc);
}

/** A closed outline in the xy plane, made `depth` thick along z about it. */
export function extrudeGeo(outline: readonly Point2[], depth = 0.03): BufferGeometry {
  const shape = new Shape(outline.map(([x, y]) => new Vector2(x, y)));
  return new ExtrudeGeometry(shape, { depth, bevelEnabled: false }).translate(0, 0, -depth / 2);
}

/** A pointed leaf from its stalk at the origin to its tip. */
export function leafOutline(length: number, width: number): Point2[] {
  const side: readonly Point2[] = [
    [0.42 * width, 0.22 * length],
    [0.5 * width, 0.55 * length],
    [0.28 * width, 0.86 * length],
  ];
  const other = side.map(([x, y]): Point2 => [-x, y]).reverse();
  return [[0, 0], ...side, [0, length], ...other];
}

export function trianglesGeometry(triangles: readonly Triangle[]): BufferGeometry {
  const geometry = new BufferGeometry();
  return geometry.setAttribute('position', new Float32BufferAttribute(triangles.flat(2), 3));
}

/** Moves every vertex by where it is, so that a closed surface stays closed. */
function reshaped(
  geometry: BufferGeometry,
  shape: (x: number, y: number, z: number) => [number, number, number],
): BufferGeometry {
  const points = geometry.getAttribute('position');
  for (let i = 0; i < points.count; i++) points.setXYZ(i, ...shape(points.getX(i), points.getY(i), points.getZ(i)));
  return geometry;
}

export interface BoulderOptions {
  readonly detail?: number;
  readonly rough?: number;
  readonly freq?: number;
  readonly flatTop?: number;
  readonly sx?: number;
  readonly sy?: number;
  readonly sz?: number;
}

/** A noisy stone with a flattened top, about one unit in radius before it is stretched. */
export function boulderGeometry(rng: Rng, options: BoulderOptions = {}): BufferGeometry {
  const { detail = 1, rough = 0.3, freq = 1.3, flatTop = 0.75, sx = 1, sy = 0.75, sz = 1 } = options;
  const a = rng.range(0, 100);
  return reshaped(ballGeo(1, detail), (x, y, z) => {
    const n = 1 + (valueNoise3(x * freq + a, y * freq - a, z * freq + 3.1) - 0.5) * 2 * rough;
    const h = y * n;
    return [x * n * sx, (h > 0.55 ? 0.55 + (h - 0.55) * flatTop : h) * sy, z * n * sz];
  });
}

export interface RockOptions {
  readonly detail?: number;
  readonly jitter?: number;
  readonly freq?: number;
  readonly squash?: number;
}

/** A noisy ball: foliage, a stone, a cushion of moss. */
export function noisyRock(radius: number, rng: Rng, options: RockOptions = {}): BufferGeometry {
  const { detail = 1, jitter = 0.22, freq = 1.6, squash = 0.85 } = options;
  const o = rng.range(0, 100);
  return reshaped(ballGeo(1, detail), (x, y, z) => {
    const n = 1 + (valueNoise3(x * freq + o, y * freq + 7.3, z * freq - o) - 0.5) * 2 * jitter;
    return [x * n * radius, y * n * radius * squash, z * n * radius];
  });
}

/** One tier of a pine: a cone shell with drooping points. */
export function starCone(radius: number, height: number, points: number, rng: Rng, droop = 0.22): BufferGeometry {
  const rim = Array.from({ length: 2 * points }, (_, i): Point3 => {
    const angle = (i / (2 * points)) * Math.PI * 2;
    const tip = i % 2 === 0;
    const out = radius * (tip ? rng.range(0.92, 1.08) : rng.range(0.62, 0.72));
    const y = tip ? -droop * height * rng.range(0.7, 1.2) : height * 0.1;
    return [Math.cos(angle) * out, y, Math.sin(angle) * out];
  });
  const apex: Point3 = [0, height, 0];
  const under: Point3 = [0, 0.28 * height, 0];
  return trianglesGeometry(
    rim.flatMap((point, i): Triangle[] => {
      const next = rim[(i + 1) % rim.length] as Point3;
      return [
        [apex, next, point],
        [under, point, next],
      ];
    }),
  );
}

/** A bent blade of grass, three triangles. */
export function bladeGeometry(height: number, width: number, lean: number): BufferGeometry {
  const a: Point3 = [-width / 2, 0, 0];
  const b: Point3 = [width / 2, 0, 0];
  const c: Point3 = [-0.36 * width, 0.55 * height, 0.32 * lean];
  const d: Point3 = [0.36 * width, 0.55 * height, 0.32 * lean];
  return trianglesGeometry([
    [a, b, d],
    [a, d, c],
    [c, d, [0, height, lean]],
  ]);
}

/** Pointed petals around a centre. */
export function petalFan(radius: number, count: number, rise = 0.3, width = 0.55): BufferGeometry {
  const at = (angle: number, out: number, y: number): Point3 => [Math.cos(angle) * out, y, Math.sin(angle) * out];
  const spread = (Math.PI / count) * width;
  return trianglesGeometry(
    Array.from({ length: count }, (_, i): Triangle[] => {
      const angle = (i / count) * Math.PI * 2;
      const lower = at(angle - spread, 0.62 * radius, 0.5 * rise * radius);
      const upper = at(angle + spread, 0.62 * radius, 0.5 * rise * radius);
      return [
        [[0, 0, 0], upper, lower],
        [lower, upper, at(angle, radius, rise * radius)],
      ];
    }).flat(),
  );
}

/** Faces up; the gap opens toward +x, and a generator frays the rim. */
export function flatDisc(radius: number, segments: number, gap = 0, rng?: Rng | null): BufferGeometry {
  const angle = (i: number): number => gap / 2 + ((Math.PI * 2 - gap) * i) / segments;
  return trianglesGeometry(
    Array.from({ length: segments }, (_, i): Triangle => {
      const start = angle(i);
      const end = angle(i + 1);
      const out = rng ? radius * rng.range(0.9, 1.08) : radius;
      return [
        [0, 0, 0],
        [Math.cos(end) * radius, 0, Math.sin(end) * radius],
        [Math.cos(start) * out, 0, Math.sin(start) * out],
      ];
    }),
  );
}
