import { BufferAttribute, BufferGeometry, ExtrudeGeometry, Path, Shape, TorusGeometry, Vector2 } from 'three';
import { boxPrim, coloredMesh, loosened, type Placement, RIGHT_ANGLE } from '../../kit';

/** Solids beyond box, ball, cylinder and cone. Each function makes one part. */

export type Outline = readonly (readonly [x: number, y: number])[];

const corners = (outline: Outline) => outline.map(([x, y]) => new Vector2(x, y));

function extruded(outline: Outline, depth: number, holes: readonly Outline[] = []): BufferGeometry {
  const shape = new Shape(corners(outline));
  shape.holes = holes.map((hole) => new Path(corners(hole)));
  return new ExtrudeGeometry(shape, { depth, bevelEnabled: false, steps: 1 }).translate(0, 0, -depth / 2);
}

/** An outline in the x-y plane, drawn out along z to both sides of its place. */
export function prismPart(
  outline: Outline,
  depth: number,
  color: number,
  at: Placement = {},
  holes: readonly Outline[] = [],
): BufferGeometry {
  return coloredMesh(extruded(outline, depth, holes), color, at);
}

/** Each triangle flat, for cut stone and for surfaces that have no normals yet. */
export function flatNormals(part: BufferGeometry): BufferGeometry {
  part.computeVertexNormals();
  return part;
}

export function taperedBox(
  bottomWidth: number,
  bottomDepth: number,
  topWidth: number,
  topDepth: number,
  height: number,
  color: number,
  at: Placement = {},
): BufferGeometry {
  const box = loosened(boxPrim(1, height, 1));
  const points = box.getAttribute('position');
  for (let i = 0; i < points.count; i++) {
    const top = points.getY(i) > 0;
    points.setX(i, points.getX(i) * (top ? topWidth : bottomWidth));
    points.setZ(i, points.getZ(i) * (top ? topDepth : bottomDepth));
  }
  return coloredMesh(flatNormals(box), color, at);
}

/** The upper half of a disc that faces +x, standing on its straight edge. */
export function halfDisc(
  radius: number,
  thickness: number,
  color: number,
  at: Placement = {},
  segments = 8,
): BufferGeometry {
  const outline = Array.from({ length: segments + 1 }, (_, i): [number, number] => {
    const angle = (i / segments) * Math.PI;
    return [radius * Math.cos(angle), radius * Math.sin(angle)];
  });
  return coloredMesh(extruded(outline, thickness).rotateY(RIGHT_ANGLE), color, at);
}

/** The upper half of a hoop that faces +x. */
export function archRing(
  radius: number,
  tube: number,
  color: number,
  at: Placement = {},
  segments = 8,
): BufferGeometry {
  return coloredMesh(new TorusGeometry(radius, tube, 6, segments, Math.PI).rotateY(RIGHT_ANGLE), color, at);
}

interface RingOptions {
  x?: number;
  /** Height of the underside. */
  y?: number;
  z?: number;
  seg?: number;
  m?: number;
  /** Radians; a sector begins at `start`, counted from +z toward +x. */
  arc?: number;
  start?: number;
}

/** A ring with upright walls, or a drum when the inner radius is 0. */
export function cylinderAt(
  inner: number,
  outer: number,
  height: number,
  color: number,
  { x = 0, y = 0, z = 0, seg = 12, m = 0, arc = Math.PI * 2, start = 0 }: RingOptions = {},
): BufferGeometry {
  const points: number[] = [];
  const normals: number[] = [];
  type Corner = readonly [radius: number, height: number, angle: number];
  /** Four corners, counter-clockwise from outside; the normal is radial (1, -1), up and down, or along the cut. */
  const quad = (corners4: readonly [Corner, Corner, Corner, Corner], out: number, up: number, cut = 0) => {
    for (const i of [0, 1, 2, 0, 2, 3]) {
      const [r, h, angle] = corners4[i] as Corner;
      points.push(r * Math.sin(angle), h, r * Math.cos(angle));
      normals.push(out * Math.sin(angle) + cut * Math.cos(angle), up, out * Math.cos(angle) - cut * Math.sin(angle));
    }
  };
  for (let i = 0; i < seg; i++) {
    const a = start + (arc * i) / seg;
    const b = start + (arc * (i + 1)) / seg;
    quad([[outer, 0, a], [outer, 0, b], [outer, height, b], [outer, height, a]], 1, 0); // biome-ignore format: one face a line
    quad([[inner, height, a], [outer, height, a], [outer, height, b], [inner, height, b]], 0, 1); // biome-ignore format: one face a line
    quad([[inner, 0, b], [outer, 0, b], [outer, 0, a], [inner, 0, a]], 0, -1); // biome-ignore format: one face a line
    if (inner > 0) quad([[inner, 0, b], [inner, 0, a], [inner, height, a], [inner, height, b]], -1, 0); // biome-ignore format: one face a line
  }
  if (arc < Math.PI * 2 - 1e-6) {
    const end = start + arc;
    quad([[inner, 0, start], [outer, 0, start], [outer, height, start], [inner, height, start]], 0, 0, -1); // biome-ignore format: one face a line
    quad([[outer, 0, end], [inner, 0, end], [inner, height, end], [outer, height, end]], 0, 0, 1); // biome-ignore format: one face a line
  }
  const ring = new BufferGeometry();
  ring.setAttribute('position', new BufferAttribute(new Float32Array(points), 3));
  ring.setAttribute('normal', new BufferAttribute(new Float32Array(normals), 3));
  return coloredMesh(ring, color, { x, y, z, m });
}
