import { BufferAttribute, BufferGeometry, ExtrudeGeometry, Shape, TorusGeometry, Vector2 } from 'three';
import { clamp01 } from '../../../core/math';
import {
  coloredMesh,
  linearColor,
  type PartColor,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
  surfacePointArray,
} from '../kit';
import { dotVec } from '../points';
import type { Triangle } from '../shapes/geo';

import { weld } from '../weld';
import { colorTriangles, EGG_BODY, SURF_KIND } from './parts';

/** Free shapes for hair, cloth and armour: sheets through point grids, bevelled plates, bead rings. */

/** Rows of equal length; a row that ends where it began closes the sheet into a ring. */
export type PointGrid = readonly (readonly Point3[])[];

/** Points from a spot on a sheet to the side that is to be its front. */
export type Outward = (point: Point3) => Point3;
export const sideways: Outward = ([x, , z]) => [x, 0, z];

function cross([ax, ay, az]: Point3, [bx, by, bz]: Point3, [cx, cy, cz]: Point3): Point3 {
  const [ux, uy, uz] = [bx - ax, by - ay, bz - az];
  const [vx, vy, vz] = [cx - ax, cy - ay, cz - az];
  return [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
}

function looseTriangles(triangles: readonly Triangle[]): BufferGeometry {
  return new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(triangles.flat(2)), 3));
}

/** Below this, a triangle is the sliver left where a row shrinks to one point. */
const SLIVER = 1e-12;

/** Smooth shading across the cells, and one colour for each cell. */
function sheet(
  grid: PointGrid,
  colorOf: (row: number, column: number) => PartColor,
  outward: (centre: Point3, row: number, column: number) => Point3,
): BufferGeometry {
  const triangles: Triangle[] = [];
  const colors: PartColor[] = [];
  const add = (a: Point3, b: Point3, c: Point3, row: number, column: number): void => {
    const normal = cross(a, b, c);
    if (dotVec(normal, normal) < SLIVER) return;
    const centre: Point3 = [(a[0] + b[0] + c[0]) / 3, (a[1] + b[1] + c[1]) / 3, (a[2] + b[2] + c[2]) / 3];
    triangles.push(dotVec(normal, outward(centre, row, column)) < 0 ? [a, c, b] : [a, b, c]);
    colors.push(colorOf(row, column));
  };
  for (let row = 0; row + 1 < grid.length; row++) {
    const [near = [], far = []] = [grid[row], grid[row + 1]];
    for (let column = 0; column + 1 < near.length; column++) {
      const [a, b, c, d] = [near[column], near[column + 1], far[column], far[column + 1]];
      if (!a || !b || !c || !d) throw new Error(`row ${row + 1} of the grid is shorter than the one before`);
      add(a, c, d, row, column);
      add(a, d, b, row, column);
    }
  }
  const surface = weld(looseTriangles(triangles));
  surface.computeVertexNormals();
  return colorTriangles(coloredMesh(surface, 0xffffff), (triangle) => colors[triangle] ?? 0xffffff);
}

export function gridSurface(grid: PointGrid, color: PartColor, outward: Outward): BufferGeometry {
  return sheet(grid, () => color, outward);
}

/** For sheets that fold over: every point brings its own outward vector. */
export function gridSurfaceByNormals(grid: PointGrid, normals: PointGrid, color: PartColor): BufferGeometry {
  return sheet(
    grid,
    () => color,
    (_centre, row, column) => {
      const sum: [number, number, number] = [0, 0, 0];
      for (const line of [normals[row], normals[row + 1]]) {
        for (const normal of [line?.[column], line?.[column + 1]]) {
          for (let k = 0; k < 3; k++) sum[k] = (sum[k] ?? 0) + (normal?.[k] ?? 0);
        }
      }
      return sum;
    },
  );
}

export function gridSurfaceCellColors(
  grid: PointGrid,
  colorOf: (row: number, column: number) => PartColor,
  outward: Outward,
): BufferGeometry {
  return sheet(grid, colorOf, outward);
}

/** Flat triangles that are seen from both sides. */
export function twoSidedTris(triangles: readonly Triangle[], color: PartColor): BufferGeometry {
  const both = looseTriangles(
    triangles.flatMap(([a, b, c]): Triangle[] => [
      [a, b, c],
      [a, c, b],
    ]),
  );
  both.computeVertexNormals();
  return coloredMesh(both, color);
}

/** A flat shape, fanned out from its first point. */
export function flatPolygon(points: readonly Point3[], color: PartColor): BufferGeometry {
  const [first, ...rest] = points;
  const triangles: Triangle[] = [];
  for (let i = 0; first && i + 1 < rest.length; i++) triangles.push([first, rest[i] as Point3, rest[i + 1] as Point3]);
  return twoSidedTris(triangles, color);
}

// Plates

/** A face whose normal leans farther than this from every axis is a bevel. */
const ALONG_AXIS = 0.97;

/** A box with bevelled front and back edges; remembers which faces are bevels, for `seamPlate`. */
export function roundedBox(width: number, height: number, depth: number, bevel: number, steps = 1): BufferGeometry {
  const [x, y] = [width / 2 - bevel, height / 2 - bevel];
  const core = Math.max(0.001, depth - 2 * bevel);
  const outline = new Shape([new Vector2(-x, -y), new Vector2(x, -y), new Vector2(x, y), new Vector2(-x, y)]);
  const box = new ExtrudeGeometry(outline, {
    depth: core,
    bevelThickness: bevel,
    bevelSize: bevel,
    bevelSegments: steps,
    curveSegments: 1,
  }).translate(0, 0, -core / 2);
  const normal = box.getAttribute('normal');
  const seam: boolean[] = [];
  for (let i = 0; i < normal.count; i += 3) {
    seam.push(Math.max(Math.abs(normal.getX(i)), Math.abs(normal.getY(i)), Math.abs(normal.getZ(i))) < ALONG_AXIS);
  }
  box.userData.seam = seam;
  return box;
}

/** Colours a `roundedBox`, its bevels darker. */
export function seamPlate(
  box: BufferGeometry,
  color: PartColor,
  at: Placement = {},
  seamFactor = 0.68,
): BufferGeometry {
  const seam: readonly boolean[] = box.userData.seam ?? [];
  const plain = linearColor(color);
  const dark: Point3 = [plain[0] * seamFactor, plain[1] * seamFactor, plain[2] * seamFactor];
  return colorTriangles(coloredMesh(box, color, at), (triangle) => (seam[triangle] ? dark : plain));
}

export function roundedPlate(
  width: number,
  height: number,
  depth: number,
  bevel: number,
  color: PartColor,
  at: Placement = {},
  seamFactor = 0.62,
): BufferGeometry {
  return seamPlate(roundedBox(width, height, depth, bevel), color, at, seamFactor);
}

// Rings and strips on the egg body

interface BeadDetail {
  /** Sides of the tube. */
  readonly sides?: number;
  /** Steps around the ring. */
  readonly steps?: number;
  /** Flattens the beads. */
  readonly squash?: number;
}

/** A lying ring that swells into beads, the first one at the front; `inner` colours the gaps. */
export function beadRing(
  radius: number,
  tube: number,
  height: number,
  beads: number,
  color: PartColor,
  inner: PartColor,
  { sides = 5, steps = 20, squash = 0.8 }: BeadDetail = {},
): BufferGeometry {
  const torus = new TorusGeometry(radius, tube, sides, steps).rotateX(RIGHT_ANGLE);
  const ring = weld(torus.deleteAttribute('uv').deleteAttribute('normal'));
  const bulge = (angle: number): number => (0.5 + 0.5 * Math.cos(beads * angle)) ** 1.5;
  const position = ring.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    const angle = Math.atan2(z, x);
    const swell = 0.78 + 0.4 * bulge(angle);
    const [cx, cz] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    position.setXYZ(i, cx + (x - cx) * swell, height + y * swell * squash, cz + (z - cz) * swell);
  }
  ring.computeVertexNormals();

  const part = coloredMesh(ring, color);
  const [full, waist] = [linearColor(color), linearColor(inner)];
  const points = part.getAttribute('position');
  const colors = part.getAttribute('color');
  for (let i = 0; i < points.count; i++) {
    const k = 0.35 + 0.65 * bulge(Math.atan2(points.getZ(i), points.getX(i)));
    const mix = (channel: 0 | 1 | 2): number => waist[channel] + (full[channel] - waist[channel]) * k;
    colors.setXYZ(i, mix(0), mix(1), mix(2));
  }
  return part;
}

/** How far the egg reaches outward at a height. */
export function bodyRadiusAt(height: number, margin = 0): number {
  return EGG_BODY.r * Math.sqrt(Math.max(0, 1 - ((height - EGG_BODY.y) / EGG_BODY.ry) ** 2)) + margin;
}

/** A point around the egg at a height. */
export function ringPoint(height: number, azimuth: number, margin: number): Point3 {
  const radius = bodyRadiusAt(height, margin);
  return [radius * Math.cos(azimuth), height, radius * Math.sin(azimuth)];
}

/** Away from the egg, a little flatter than its true normals. */
export const eggOutward: Outward = ([x, y, z]) => [x, (y - EGG_BODY.y) * 0.7, z];

/** A ribbon on the egg, `offset` above it: straps, stitches, war paint. */
export function pathStrip(
  path: readonly (readonly [elevation: number, azimuth: number])[],
  halfWidth: number,
  offset: number,
  color: PartColor,
): BufferGeometry {
  const reach = EGG_BODY.r + offset;
  const low: Point3[] = [];
  const high: Point3[] = [];
  path.forEach(([elevation, azimuth], k) => {
    const [fromUp, fromAround] = path[Math.max(0, k - 1)] ?? [elevation, azimuth];
    const [toUp, toAround] = path[Math.min(path.length - 1, k + 1)] ?? [elevation, azimuth];
    // Near the crown a degree around is short: without a floor the ribbon would flare.
    const shrink = Math.max(0.3, Math.cos(elevation));
    const up = toUp - fromUp;
    const around = (toAround - fromAround) * shrink;
    const length = Math.hypot(up, around) || 1;
    const upShift = (-around / length) * (halfWidth / reach);
    const aroundShift = ((up / length) * halfWidth) / (reach * shrink);
    low.push(surfacePointArray(EGG_BODY, elevation - upShift, azimuth - aroundShift, offset));
    high.push(surfacePointArray(EGG_BODY, elevation + upShift, azimuth + aroundShift, offset));
  });
  return gridSurface([low, high], color, eggOutward);
}

// Shades by height

function scaleColors(part: BufferGeometry, y0: number, y1: number, factor: (t: number) => number): BufferGeometry {
  const position = part.getAttribute('position');
  const color = part.getAttribute('color');
  for (let i = 0; i < position.count; i++) {
    const k = factor(clamp01((position.getY(i) - y0) / (y1 - y0)));
    color.setXYZ(i, color.getX(i) * k, color.getY(i) * k, color.getZ(i) * k);
  }
  return part;
}

/** Scales the colours from one factor at y0 to another at y1. */
export function heightRamp(part: BufferGeometry, y0: number, y1: number, f0: number, f1: number): BufferGeometry {
  return scaleColors(part, y0, y1, (t) => f0 + (f1 - f0) * t);
}

/** Polished metal: dark below, and a light band that starts sharply at the knee. */
export function steelShade(part: BufferGeometry, y0: number, y1: number, knee = 0.42): BufferGeometry {
  part.userData.surf = SURF_KIND.STEEL;
  return scaleColors(part, y0, y1, (t) => (t < knee ? 0.5 + (0.3 * t) / knee : 1 + (0.14 * (t - knee)) / (1 - knee)));
}
