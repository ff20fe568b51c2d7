import { type BufferGeometry, CatmullRomCurve3, TubeGeometry, Vector3 } from 'three';
import { coloredMesh, type PartColor, type Point3, spherePrim } from '../kit';
import { weld } from '../weld';
import { HEAD_ANCHOR, sphereZone } from './parts';

/** Bent and hanging things: hoods, hems, linings, braids. */

const point = new Vector3();

/** Moves every vertex of a fresh solid and smooths its shading, also across the seam where it closes. */
export function reshape(solid: BufferGeometry, move: (vertex: Vector3, index: number) => void): BufferGeometry {
  const position = solid.getAttribute('position');
  for (let i = 0; i < position.count; i++) {
    move(point.fromBufferAttribute(position, i), i);
    position.setXYZ(i, point.x, point.y, point.z);
  }
  const shape = weld(solid.deleteAttribute('uv').deleteAttribute('normal'));
  shape.computeVertexNormals();
  return shape;
}

/** Turns a surface inside out; cloth seen from both sides has a lining that is made this way. */
export function flipWinding(surface: BufferGeometry): BufferGeometry {
  const normal = surface.getAttribute('normal').array;
  for (let i = 0; i < normal.length; i++) normal[i] = -(normal[i] ?? 0);
  const corners = surface.index ? [surface.index] : Object.values(surface.attributes);
  for (const { array, itemSize } of corners) {
    for (let second = itemSize; second < array.length; second += 3 * itemSize) {
      const held = array.slice(second, second + itemSize);
      array.copyWithin(second, second + itemSize, second + 2 * itemSize);
      array.set(held, second + itemSize);
    }
  }
  return surface;
}

/**
 * Hair or leather around the back of a human head: a belt of a sphere that leaves the face free by an angle to each
 * side. Its edges bend down into the head.
 */
export function headWrap(radius: number, polar: number, sweep: number, face: number, color: PartColor): BufferGeometry {
  const [around, down] = [12, 6];
  const zone = sphereZone(radius, around, down, polar, sweep, Math.PI + face, 2 * (Math.PI - face));
  const wrap = reshape(zone, (vertex, i) => {
    const [row, column] = [Math.floor(i / (around + 1)), i % (around + 1)];
    if (row === down || column === 0 || column === around) vertex.setLength(HEAD_ANCHOR.r - 0.05);
  });
  return coloredMesh(wrap, color, { y: HEAD_ANCHOR.y });
}

export function smoothCurve(points: readonly Point3[], closed = false): CatmullRomCurve3 {
  return new CatmullRomCurve3(
    points.map(([x, y, z]) => new Vector3(x, y, z)),
    closed,
  );
}

/** Points at equal distances along a smooth curve, its ends included. */
export function curvePoints(points: readonly Point3[], count: number): Point3[] {
  return smoothCurve(points)
    .getSpacedPoints(count - 1)
    .map(({ x, y, z }): Point3 => [x, y, z]);
}

interface CurveTube {
  readonly steps: number;
  readonly sides: number;
  /** A closed curve runs back to its first point. */
  readonly closed?: boolean;
}

/** A tube along a smooth curve; `radius` gives its thickness at each step. */
export function curveTube(
  points: readonly Point3[],
  radius: number | ((step: number) => number),
  color: PartColor,
  { steps, sides, closed = false }: CurveTube,
): BufferGeometry {
  const curve = smoothCurve(points, closed);
  const tube = new TubeGeometry(curve, steps, 1, sides, closed);
  const position = tube.getAttribute('position');
  const centre = new Vector3();
  for (let step = 0; step <= steps; step++) {
    curve.getPointAt(step / steps, centre);
    const thickness = typeof radius === 'number' ? radius : radius(step);
    for (let i = step * (sides + 1); i < (step + 1) * (sides + 1); i++) {
      point.fromBufferAttribute(position, i).sub(centre).multiplyScalar(thickness).add(centre);
      position.setXYZ(i, point.x, point.y, point.z);
    }
  }
  return coloredMesh(tube, color);
}

interface Braid {
  readonly radius: number;
  /** How much thinner each bead is than the one before. */
  readonly taper: number;
  /** Makes the beads longer than they are wide. */
  readonly stretch: number;
  /** How far they lean to the two sides in turn. */
  readonly lean: number;
  readonly rz?: number;
  readonly ry?: number;
}

/** Beads that lean left and right in turn, in two shades. */
export function braidBeads(
  points: readonly Point3[],
  [light, dark]: readonly [PartColor, PartColor],
  { radius, taper, stretch, lean, ry = 0, rz = 0 }: Braid,
): BufferGeometry[] {
  return points.map(([x, y, z], k) =>
    coloredMesh(spherePrim(radius - taper * k, 6, 4), k % 2 ? dark : light, {
      x,
      y,
      z,
      sy: stretch,
      rx: k % 2 ? lean : -lean,
      ry,
      rz,
    }),
  );
}
