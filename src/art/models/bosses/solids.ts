import { BoxGeometry, type BufferGeometry, IcosahedronGeometry } from 'three';
import { boxPrim, coloredMesh, cylinderPrim, hexScale, type Placement, type Point3, spherePrim } from '../kit';
import { hash2, recolorFaces, standAlong } from './bosskit';

/** Muscles, stone blocks, discs and gems. */

export const ballPart = (r: number, color: number, [x, y, z]: Point3, width = 12, height = 9): BufferGeometry =>
  coloredMesh(spherePrim(r, width, height), color, { x, y, z });

export const boxPart = ([x, y, z]: Point3, [w, h, d]: Point3, color: number, turn: Placement = {}): BufferGeometry =>
  coloredMesh(boxPrim(w, h, d), color, { x, y, z, ...turn });

export const ellipsoidPart = (
  [x, y, z]: Point3,
  [sx, sy, sz]: Point3,
  color: number,
  turn: Pick<Placement, 'rx' | 'ry' | 'rz'> = {},
): BufferGeometry => coloredMesh(spherePrim(1, 14, 10), color, { x, y, z, sx, sy, sz, ...turn });

/** A point on an ellipsoid; both angles are 0 at its front. */
export function ellipsoidPoint([x, y, z]: Point3, [rx, ry, rz]: Point3, azimuth: number, elevation: number): Point3 {
  const out = Math.cos(elevation);
  return [x + rx * out * Math.cos(azimuth), y + ry * Math.sin(elevation), z + rz * out * Math.sin(azimuth)];
}

export const gemPart = (r: number, color: number, [x, y, z]: Point3, stretch: Placement = {}): BufferGeometry =>
  coloredMesh(new IcosahedronGeometry(r, 0), color, { x, y, z, sx: 1, sy: 1, sz: 1, ...stretch });

export const discPart = (at: Point3, normal: Point3, r: number, color: number, thickness = 0.02): BufferGeometry =>
  standAlong(coloredMesh(cylinderPrim(r, r, thickness, 18), color), at, normal);

/** How far a block's corners stray, by how rough it is. */
const ROUGHNESS = [0, 0.04, 0.075, 0.1] as const;

/**
 * A hewn block: its corners are cut and stray a little, its faces differ in brightness.
 * Level 1 is for thin plates, 3 for the largest stones.
 */
export function blockPart(
  [x, y, z]: Point3,
  [w, h, d]: Point3,
  color: number,
  turn: Pick<Placement, 'rx' | 'ry' | 'rz'> = {},
  level: 1 | 2 | 3 = 1,
  seed = 1,
): BufferGeometry {
  const cuts = level + 1;
  const block = coloredMesh(new BoxGeometry(1, 1, 1, cuts, cuts, cuts), color);
  const at = block.getAttribute('position');
  const stray = ROUGHNESS[level];
  for (let i = 0; i < at.count; i++) {
    const p: Point3 = [at.getX(i), at.getY(i), at.getZ(i)];
    // Corners and edges are worn, the middles of the faces bulge a little.
    const edges = p.filter((v) => Math.abs(v) > 0.499).length;
    const worn = edges === 3 ? 1 - 1.3 * stray : edges === 2 ? 1 - 0.6 * stray : 1;
    const shift = (k: number): number =>
      (hash2(Math.round(9 * p[0]) + 3.1 * seed + k, Math.round(9 * p[1]) + 7 * Math.round(9 * p[2])) - 0.5) * stray;
    at.setXYZ(i, (p[0] * worn + shift(1)) * w, (p[1] * worn + shift(2)) * h, (p[2] * worn + shift(3)) * d);
  }
  block.computeVertexNormals();
  recolorFaces(block, (cx, cy, cz) => hexScale(color, 0.86 + 0.26 * hash2(13 * cx + seed, 17 * cy + 29 * cz)));
  const { rx = 0, ry = 0, rz = 0 } = turn;
  return block.rotateX(rx).rotateY(ry).rotateZ(rz).translate(x, y, z);
}
