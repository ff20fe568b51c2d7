import {
  BufferGeometry,
  CircleGeometry,
  DodecahedronGeometry,
  IcosahedronGeometry,
  OctahedronGeometry,
  PlaneGeometry,
  TorusGeometry,
} from 'three';
import {
  coloredMesh,
  distanceBetween,
  joinParts,
  layBetween,
  loosened,
  type Placement,
  type Point3,
  placeParts,
  spherePrim,
} from '../../../../art/models/kit';
import { jitterRadius } from '../../../../art/models/vertexkit';

/** What the Vale's props are made of. A prop stands on the ground round its own middle and looks along +x. */

export type Random = () => number;
export type Parts = BufferGeometry[];
type More = Omit<Placement, 'x' | 'y' | 'z'>;

export interface PropRecord {
  readonly g: BufferGeometry;
  /** The room it takes: radius and height. */
  readonly r: number;
  readonly h: number;
  /** Drawn at full brightness. */
  readonly glow?: BufferGeometry;
  /** Drawn with the running water, or the lava, of the level. */
  readonly water?: BufferGeometry;
  readonly lava?: BufferGeometry;
}

export const propRecord = (g: BufferGeometry, r: number, h: number, glow?: BufferGeometry): PropRecord =>
  glow ? { g, r, h, glow } : { g, r, h };

export const hasVertices = (geometry: BufferGeometry | undefined): geometry is BufferGeometry =>
  (geometry?.getAttribute('position')?.count ?? 0) > 0;

/** For props that only glow. */
export const nothing = (): BufferGeometry => new BufferGeometry();

/** Moves, turns and sizes a whole prop. */
export function placeGeometry(geometry: BufferGeometry, at: Placement): BufferGeometry {
  placeParts([geometry], at);
  return geometry;
}

export const sphereAt = (
  r: number,
  around: number,
  up: number,
  color: number,
  x: number,
  y: number,
  z: number,
  more: More = {},
): BufferGeometry => coloredMesh(spherePrim(r, around, up), color, { x, y, z, ...more });

/** A ring that stands upright, facing along z, until it is turned. */
export const torusPart = (
  [ring, tube, sides, segments, arc]: readonly [
    ring: number,
    tube: number,
    sides: number,
    segments: number,
    arc?: number,
  ],
  color: number,
  at: Placement,
): BufferGeometry => coloredMesh(new TorusGeometry(ring, tube, sides, segments, arc), color, at);

export const rockAt = (r: number, color: number, x: number, y: number, z: number, more: More = {}): BufferGeometry =>
  coloredMesh(new DodecahedronGeometry(r), color, { x, y, z, ...more });

export const crystalAt = (r: number, color: number, x: number, y: number, z: number, more: More = {}): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(r), color, { x, y, z, ...more });

/** A worn stone of about a metre. */
export function boulderPart(color: number, at: Placement): BufferGeometry {
  const stone = jitterRadius(new IcosahedronGeometry(0.6, 1), 0.22);
  stone.computeVertexNormals();
  return coloredMesh(stone, color, at);
}

/** Broken stones round the foot of something big. */
export function rubbleRing(rng: Random, count: number, radius: number, color: number, scale = 1): Parts {
  return Array.from({ length: count }, (_, i) => {
    const angle = ((i + 0.7 * rng()) / count) * 2 * Math.PI;
    const away = radius * (0.92 + 0.25 * rng());
    const size = scale * (0.4 + 0.5 * rng());
    const more = { ry: 6 * rng(), rz: 0.3 * rng(), sx: 1, sy: 0.75, sz: 0.85 };
    return rockAt(size, color, away * Math.cos(angle), 0.25 * size, away * Math.sin(angle), more);
  });
}

/** Links from one point to the other, every second one turned across. */
export function chainParts(
  x1: number,
  y1: number,
  z1: number,
  x2: number,
  y2: number,
  z2: number,
  color: number,
  size: number,
): Parts {
  const from: Point3 = [x1, y1, z1];
  const to: Point3 = [x2, y2, z2];
  const count = Math.max(1, Math.round(distanceBetween(from, to) / (0.62 * size)));
  const at = (i: number): Point3 => [
    x1 + ((x2 - x1) * i) / count,
    y1 + ((y2 - y1) * i) / count,
    z1 + ((z2 - z1) * i) / count,
  ];
  return Array.from({ length: count }, (_, i) => {
    const link = loosened(new TorusGeometry(0.26 * size, 0.075 * size, 4, 8));
    placeParts([link], { sy: 1.55, ry: (i % 2) * (Math.PI / 2) });
    return coloredMesh(layBetween(link, at(i), at(i + 1)), color);
  });
}

// Liquids keep their texture coordinates: a repeat covers four metres.

function waterUv(geometry: BufferGeometry, su: number, sv: number): BufferGeometry {
  const uv = geometry.getAttribute('uv');
  for (let i = 0; i < uv.count; i++) uv.setXY(i, uv.getX(i) * su, uv.getY(i) * sv);
  return geometry;
}

/** A pool that lies flat. */
export const poolDisc = (radius: number, segments: number, x: number, y: number): BufferGeometry =>
  waterUv(new CircleGeometry(radius, segments), radius / 2, radius / 2)
    .rotateX(-Math.PI / 2)
    .translate(x, y, 0);

/** Water that falls in front of a cliff. */
export const fallingSheet = (width: number, height: number, x: number, y: number): BufferGeometry =>
  waterUv(new PlaneGeometry(width, height), width / 4, height / 4)
    .rotateY(Math.PI / 2)
    .translate(x, y, 0);

/** Cut and broken stone shows its faces. */
export function faceted(parts: Parts): BufferGeometry {
  const solid = joinParts(parts);
  solid.computeVertexNormals();
  return solid;
}

export const onBothSides = (side: (e: 1 | -1) => BufferGeometry): Parts => [side(1), side(-1)];
