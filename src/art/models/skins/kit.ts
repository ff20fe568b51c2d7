import { type BufferGeometry, Vector3 } from 'three';
import { toCreasedNormals } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { colorTriangles, type SurfKind } from '../heroes/parts';
import { coloredMesh, linearColor, type PartColor, type Placement, type Point3, RIGHT_ANGLE, spherePrim } from '../kit';

/** What skins are sewn from, besides the cloth of the heroes: new colours for old parts, scales, leaves and feathers. */

type Part = BufferGeometry;
type Parts = Part | readonly Part[];

export const FLAT: Placement = { rx: RIGHT_ANGLE };

/** Two colours are one when their channels differ by less than this in sum. */
const SAME_COLOR = 0.002;

const listOf = (parts: Parts): readonly Part[] => ('length' in parts ? parts : [parts]);

// Colours

const isColor = (colors: ReturnType<Part['getAttribute']>, i: number, [r, g, b]: Point3): boolean =>
  Math.abs(colors.getX(i) - r) + Math.abs(colors.getY(i) - g) + Math.abs(colors.getZ(i) - b) < SAME_COLOR;

/** By its first corner. */
export const hasColor = (part: Part, color: PartColor): boolean =>
  isColor(part.getAttribute('color'), 0, linearColor(color));

/** A new colour for an old one, and how the part shines from then on. */
export type Swap = readonly [from: PartColor, to: PartColor, surf?: SurfKind];

/** The first row that fits a corner counts. */
export function swapColors<T extends Parts>(parts: T, swaps: readonly Swap[]): T {
  const rows = swaps.map(([from, to, surf]) => ({ from: linearColor(from), to: linearColor(to), surf }));
  for (const part of listOf(parts)) {
    const colors = part.getAttribute('color');
    for (let i = 0; i < colors.count; i++) {
      const row = rows.find(({ from }) => isColor(colors, i, from));
      if (!row) continue;
      colors.setXYZ(i, ...row.to);
      if (row.surf !== undefined) part.userData.surf = row.surf;
    }
  }
  return parts;
}

export function tagSurf<T extends Parts>(parts: T, kind: SurfKind): T {
  for (const part of listOf(parts)) part.userData.surf = kind;
  return parts;
}

/** Colours a lathe or an open cylinder cell by cell: segment around, step along. */
export const cellColors = (part: Part, steps: number, color: (segment: number, step: number) => PartColor): Part =>
  colorTriangles(part, (triangle) => {
    const cell = Math.floor(triangle / 2);
    return color(Math.floor(cell / steps), cell % steps);
  });

/** Colours every corner by where it lies: fades and flames. */
export function paintPlaces(part: Part, color: (x: number, y: number, z: number) => PartColor): Part {
  const [colors, at] = [part.getAttribute('color'), part.getAttribute('position')];
  for (let i = 0; i < at.count; i++) colors.setXYZ(i, ...linearColor(color(at.getX(i), at.getY(i), at.getZ(i))));
  return part;
}

// Shapes

const up = new Vector3();
const out = new Vector3();
const side = new Vector3();
const corner = new Vector3();

/** A leaf, scale, feather or crystal: long along `along`, thin along `normal`. */
export function orientedBlade(
  position: Point3,
  normal: Point3,
  along: Point3,
  length: number,
  width: number,
  thickness: number,
  color: PartColor,
): Part {
  up.set(...along).normalize();
  out.set(...normal);
  out.addScaledVector(up, -out.dot(up)).normalize();
  side.crossVectors(up, out);
  const blade = spherePrim(0.5, 4, 2);
  const at = blade.getAttribute('position');
  for (let i = 0; i < at.count; i++) {
    const [across, high, deep] = [at.getX(i) * width, at.getY(i) * length, at.getZ(i) * thickness];
    corner
      .set(...position)
      .addScaledVector(side, across)
      .addScaledVector(up, high)
      .addScaledVector(out, deep);
    at.setXYZ(i, corner.x, corner.y, corner.z);
  }
  blade.computeVertexNormals();
  return coloredMesh(blade, color);
}

/** Rounds hard edges away, also between parts of one surface that only touch. */
export function smoothNormals<T extends Parts>(parts: T): T {
  for (const part of listOf(parts)) part.setAttribute('normal', toCreasedNormals(part, Math.PI).getAttribute('normal'));
  return parts;
}

export const highestOf = (part: Part): number => {
  part.computeBoundingBox();
  return part.boundingBox?.max.y ?? 0;
};

export const ball = (radius: number, color: PartColor, place: Placement, around = 6, down = 3): BufferGeometry =>
  coloredMesh(spherePrim(radius, around, down), color, place);
