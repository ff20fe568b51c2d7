import { type BufferGeometry, CylinderGeometry } from 'three';
import { DETAIL_MAT } from '../../detail';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  type Placement,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
} from '../../kit';
import { hashPair, jitterColor, shadeColor } from './color';
import { flatNormals, prismPart, taperedBox } from './solids';

/** Roofs are laid in courses, each a little flatter than the slope, so that its lower edge throws a shadow. */

export type RoofKind = 'tile' | 'thatch' | 'slate' | 'shingle';

const ROOF_MAT: Readonly<Record<RoofKind, number>> = {
  tile: DETAIL_MAT.TILE,
  thatch: DETAIL_MAT.THATCH,
  slate: DETAIL_MAT.SLATE,
  shingle: DETAIL_MAT.SLATE,
};

export interface GableOptions {
  kind?: RoofKind;
  /** Overhang at the eaves; the gables get a little less. */
  over?: number;
  /** Colour of boards along the gables' edges. */
  barge?: number;
  ridge?: number;
  /** Colour that closes the gables. */
  fill?: number;
  fillM?: number;
  x?: number;
  z?: number;
  /** The ridge runs along x, not z. */
  ridgeX?: boolean;
}

/** One side of a gable roof while it is laid. */
interface Slope {
  readonly kind: RoofKind;
  readonly color: number;
  /** 1 falls toward +x, -1 toward -x. */
  readonly side: 1 | -1;
  readonly pitch: number;
  /** From the ridge down to the eaves, and along the ridge. */
  readonly slope: number;
  readonly length: number;
  /** How far down one course reaches, and how thick it is. */
  readonly course: number;
  readonly thick: number;
  /** A spot `down` the slope from the ridge and `off` it. */
  readonly on: (down: number, off: number) => { x: number; y: number };
}

/** Slates or shingles of one course, each row set off by half a piece. */
function slateCourse(roof: Slope, row: number, at: Placement & { rz: number }): BufferGeometry[] {
  const { kind, color, side, length, course, thick } = roof;
  const pieces = Math.max(2, Math.round(length / (kind === 'slate' ? 0.42 : 0.5)));
  const piece = length / pieces;
  const parts: BufferGeometry[] = [];
  for (let k = -1; k < pieces; k++) {
    const start = -length / 2 + (k + (row % 2) / 2) * piece;
    const from = Math.max(-length / 2, start);
    const to = Math.min(length / 2, start + piece);
    if (to - from < 0.08) continue;
    parts.push(
      coloredMesh(boxPrim(1.25 * course, thick, to - from - 0.03), jitterColor(color, 31 * row + 7 * k + side, 0.12), {
        ...at,
        z: (from + to) / 2,
        rz: at.rz + (hashPair(row, k) - 0.5) * 0.04,
      }),
    );
  }
  return parts;
}

/** Rolls of straw along the lower edge of one course. */
function strawBundles({ color, side, length, course, on }: Slope, row: number): BufferGeometry[] {
  const bundles = Math.max(2, Math.round(length / 0.9));
  return Array.from({ length: bundles }, (_, k) => {
    const bundle = cylinderPrim(0.13, 0.13, (1.04 * length) / bundles, 7).rotateX(RIGHT_ANGLE);
    return coloredMesh(bundle, jitterColor(color, 7 * row + 3 * k + side, 0.12), {
      ...on((row + 1.15) * course, 0.03 + 0.03 * hashPair(row, k)),
      z: ((k + 0.5) / bundles - 0.5) * length,
      m: ROOF_MAT.thatch,
    });
  });
}

/** Round tiles in rows from the ridge down to the eaves. */
function tileRolls({ color, side, pitch, slope, length, thick, on }: Slope): BufferGeometry[] {
  const rows = Math.max(4, Math.round(length / 0.3));
  return Array.from({ length: rows }, (_, k) => {
    // The half cylinder's round side is its +x; the wide end lies at the eaves.
    const [top, bottom] = side > 0 ? [0.06, 0.07] : [0.07, 0.06];
    const roll = new CylinderGeometry(top, bottom, 0.98 * slope, 5, 1, false, 0, Math.PI);
    return coloredMesh(roll, jitterColor(color, 3 * k + 11 * side, 0.1), {
      ...on(slope / 2, thick + 0.005),
      z: ((k + 0.5) / rows - 0.5) * length,
      rz: RIGHT_ANGLE - side * pitch,
      m: ROOF_MAT.tile,
    });
  });
}

const bargeBoards = ({ side, pitch, slope, length, on }: Slope, color: number): BufferGeometry[] =>
  SIDES.map((end) =>
    coloredMesh(boxPrim(slope + 0.05, 0.16, 0.08), color, {
      ...on(slope / 2, 0.02),
      z: end * (length / 2 + 0.03),
      rz: -side * pitch,
      m: DETAIL_MAT.PLANK,
    }),
  );

function slopeParts(roof: Slope, courses: number): BufferGeometry[] {
  const { kind, color, side, pitch, slope, length, course, thick, on } = roof;
  const slated = kind === 'slate' || kind === 'shingle';
  const lean = pitch - (kind === 'thatch' ? 0.1 : 0.07);
  const parts: BufferGeometry[] = [];
  if (slated) {
    // Boards under the slates, so that no light shows between them.
    const boards = boxPrim(slope - 0.04, 0.03, length - 0.04);
    parts.push(coloredMesh(boards, shadeColor(color, 0.5), { ...on(slope / 2, 0.01), rz: -side * pitch }));
  }
  for (let row = 0; row < courses; row++) {
    const at = { ...on((row + 0.55) * course, thick / 2), rz: -side * lean, m: ROOF_MAT[kind] };
    if (slated) parts.push(...slateCourse(roof, row, at));
    else
      parts.push(coloredMesh(boxPrim(1.3 * course, thick, length), jitterColor(color, 13 * row + 5 * side, 0.07), at));
    if (kind === 'thatch') parts.push(...strawBundles(roof, row));
  }
  if (kind === 'tile') parts.push(...tileRolls(roof));
  return parts;
}

/** About so far down a slope reaches one course. */
const COURSES: Readonly<Record<RoofKind, number>> = { tile: 0.36, thatch: 0.4, slate: 0.3, shingle: 0.3 };

/** The span lies across the ridge, the length along it. */
export function gableRoof(
  span: number,
  length: number,
  rise: number,
  eave: number,
  color: number,
  {
    kind = 'tile',
    over = 0.3,
    barge,
    ridge,
    fill,
    fillM = DETAIL_MAT.PLASTER,
    x = 0,
    z = 0,
    ridgeX,
  }: GableOptions = {},
): BufferGeometry[] {
  const half = span / 2;
  const pitch = Math.atan2(rise, half);
  const slope = (half + over) / Math.cos(pitch);
  const full = length + 1.6 * over;
  const courses = Math.max(3, Math.round(slope / COURSES[kind]));
  const parts = SIDES.flatMap((side) => {
    const on = (down: number, off: number) => ({
      x: side * (down * Math.cos(pitch) + off * Math.sin(pitch)),
      y: eave + rise - down * Math.sin(pitch) + off * Math.cos(pitch),
    });
    const laid = { course: slope / courses, thick: kind === 'thatch' ? 0.16 : 0.07 };
    const roof: Slope = { kind, color, side, pitch, slope, length: full, ...laid, on };
    return [...slopeParts(roof, courses), ...(barge === undefined ? [] : bargeBoards(roof, barge))];
  });
  parts.push(ridgePart(kind, full, eave + rise, ridge ?? shadeColor(color, 0.85)));
  if (fill !== undefined) {
    const gable = [[-half, 0], [half, 0], [0, rise]] as const; // biome-ignore format: a triangle
    parts.push(prismPart(gable, length, fill, { y: eave, m: fillM }));
  }
  return placeParts(parts, { x, z, ry: ridgeX ? RIGHT_ANGLE : 0 });
}

/** Closes the gables of a slate roof; it ends below the boards, so that nothing pale shows between the slates. */
export function gableFill(
  span: number,
  length: number,
  rise: number,
  eave: number,
  color: number,
  { x = 0, z = 0, ridgeX = false, m = DETAIL_MAT.STONE }: { x?: number; z?: number; ridgeX?: boolean; m?: number } = {},
): BufferGeometry {
  const gable = [[-span / 2, 0], [span / 2, 0], [0, rise]] as const; // biome-ignore format: a triangle
  return prismPart(gable, length, color, { x, y: eave - 0.04, z, ry: ridgeX ? RIGHT_ANGLE : 0, m });
}

function ridgePart(kind: RoofKind, length: number, top: number, color: number): BufferGeometry {
  const m = ROOF_MAT[kind];
  if (kind === 'thatch') {
    const roll = cylinderPrim(0.2, 0.2, length + 0.1, 8).rotateX(RIGHT_ANGLE);
    return coloredMesh(roll, color, { y: top + 0.06, sx: 1.3, sy: 1, sz: 1, m });
  }
  if (kind === 'tile') {
    const roll = cylinderPrim(0.1, 0.1, length + 0.06, 6).rotateX(RIGHT_ANGLE);
    return coloredMesh(roll, color, { y: top + 0.04, m });
  }
  return coloredMesh(boxPrim(0.24, 0.24, length + 0.06), color, { y: top - 0.04, rz: Math.PI / 4, m });
}

interface PyramidOptions {
  /** 4 follows width and depth; any other count is round and `width` across. */
  sides?: number;
  rows?: number;
  over?: number;
  m?: number;
  x?: number;
  z?: number;
  ry?: number;
}

export function pyramidRoof(
  width: number,
  depth: number,
  height: number,
  base: number,
  color: number,
  options: PyramidOptions = {},
): BufferGeometry[] {
  const { sides = 4, over = 0.3, m = DETAIL_MAT.TILE, x = 0, z = 0, ry = 0 } = options;
  const rows = options.rows ?? Math.max(3, Math.round(height / 0.4));
  const wide = width + 2 * over;
  const deep = depth + 2 * over;
  const course = (1.15 * height) / rows;
  return Array.from({ length: rows }, (_, k) => {
    const foot = 1 - k / rows;
    const top = 1 - (k + 1.15) / rows;
    const shade = jitterColor(color, 17 * k + sides, 0.07);
    const at = { x, y: base + (k * height) / rows + course / 2, z, m };
    if (sides === 4) {
      const [topWidth, topDepth] = [Math.max(0.02, wide * top), Math.max(0.02, deep * top)];
      return taperedBox(wide * foot + 0.06, deep * foot + 0.06, topWidth, topDepth, course, shade, at);
    }
    const ring = cylinderPrim(Math.max(0.01, (wide * top) / 2), (wide * foot) / 2 + 0.04, course, sides);
    const part = coloredMesh(ring, shade, { ...at, ry });
    return sides < 8 ? flatNormals(part) : part;
  });
}

interface LeanToOptions {
  kind?: RoofKind;
  x?: number;
  z?: number;
  ry?: number;
}

/** One slope that leans on a wall at x = 0 and falls toward +x. */
export function leanToRoof(
  run: number,
  length: number,
  rise: number,
  top: number,
  color: number,
  { kind = 'shingle', x = 0, z = 0, ry = 0 }: LeanToOptions = {},
): BufferGeometry[] {
  const pitch = Math.atan2(rise, run);
  const slope = run / Math.cos(pitch);
  const courses = Math.max(2, Math.round(slope / 0.32));
  const course = slope / courses;
  const thick = kind === 'thatch' ? 0.14 : 0.06;
  const parts = Array.from({ length: courses }, (_, k) => {
    const down = (k + 0.55) * course;
    return coloredMesh(boxPrim(1.3 * course, thick, length), jitterColor(color, 19 * k + 3, 0.08), {
      x: down * Math.cos(pitch) + (thick / 2) * Math.sin(pitch),
      y: top - down * Math.sin(pitch) + (thick / 2) * Math.cos(pitch),
      rz: 0.06 - pitch,
      m: ROOF_MAT[kind],
    });
  });
  const batten = boxPrim(0.1, 0.12, length + 0.04);
  parts.push(coloredMesh(batten, shadeColor(color, 0.8), { x: 0.02, y: top + 0.02, m: DETAIL_MAT.PLANK }));
  return placeParts(parts, { x, z, ry });
}

/** Foot, ball and spike on a roof's peak, half a metre high at scale 1. */
export function roofFinial(x: number, y: number, z: number, color: number, scale = 1): BufferGeometry[] {
  return placeParts(
    [
      coloredMesh(cylinderPrim(0.045, 0.1, 0.14, 8), shadeColor(color, 0.85), { y: 0.05 }),
      coloredMesh(spherePrim(0.09, 8, 6), color, { y: 0.19 }),
      coloredMesh(conePrim(0.035, 0.28, 6), color, { y: 0.38 }),
    ],
    { x, y, z, s: scale },
  );
}
