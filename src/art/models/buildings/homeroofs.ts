import { BufferAttribute, BufferGeometry, Color, TorusGeometry } from 'three';
import { clamp } from '../../../core/math';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GLASS_COLOR, hashPair, jitterColor, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { windowParts } from './kit/openings';
import { prismPart } from './kit/solids';
import { chimneySmoke } from './kit/walls';

/** Roofs, gables and chimneys of the heroes' homes. */

const { FIELD, GLASS, PLANK, PLASTER, SLATE, STONE, THATCH } = DETAIL_MAT;

// A surface through rings of points

interface RingSurface {
  readonly rows: number;
  readonly columns: number;
  point(row: number, angle: number): Point3;
  shade(row: number, angle: number): number;
}

/** The shell, and the caps that close its lower and upper end; each vertex has a shade of its own. */
function ringSurface({ rows, columns, point, shade }: RingSurface, color: number, m: number): BufferGeometry[] {
  const corners: Point3[] = [];
  const shades: number[] = [];
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const angle = (2 * Math.PI * column) / columns;
      corners.push(point(row, angle));
      shades.push(shade(row, angle));
    }
  }
  const shell: number[] = [];
  for (let row = 0; row < rows - 1; row++) {
    for (let column = 0; column < columns; column++) {
      const [a, b] = [row * columns + column, row * columns + ((column + 1) % columns)];
      shell.push(a, a + columns, b, b, a + columns, b + columns);
    }
  }
  const cap = (row: number, up: boolean, tone: number) => {
    const ring = corners.slice(row * columns, (row + 1) * columns);
    const middle = [0, 1, 2].map((k) => ring.reduce((sum, at) => sum + (at[k] ?? 0), 0) / columns);
    const fan = ring.flatMap((_, k) => {
      const next = (k + 1) % columns;
      return up ? [columns, next, k] : [columns, k, next];
    });
    return shaded([...ring, middle as unknown as Point3], fan, Array(columns + 1).fill(tone), color, m);
  };
  return [
    shaded(corners, shell, shades, color, m),
    cap(0, false, 0.8 * shade(0, 0)),
    cap(rows - 1, true, shade(rows - 1, 0)),
  ];
}

function shaded(corners: readonly Point3[], order: number[], shades: number[], color: number, m: number) {
  const surface = new BufferGeometry();
  surface.setAttribute('position', new BufferAttribute(new Float32Array(corners.flat()), 3));
  surface.setIndex(order);
  surface.computeVertexNormals();
  const part = coloredMesh(surface, color, { m });
  const colors = part.getAttribute('color');
  const tone = new Color();
  for (const [i, corner] of order.entries()) {
    tone.setHex(shadeColor(color, shades[corner] ?? 1));
    colors.setXYZ(i, tone.r, tone.g, tone.b);
  }
  return part;
}

// Thatch

interface ThatchShape {
  readonly x: number;
  readonly z: number;
  readonly halfWidth: number;
  readonly halfDepth: number;
  /** How far the ends draw in toward the ridge. */
  readonly taper: number;
  readonly eave: number;
  readonly height: number;
  /** An eyebrow over the door. */
  readonly brow: { readonly z: number; readonly width: number; readonly lift: number };
}

const softCorner = (v: number): number => Math.sign(v) * Math.abs(v) ** 0.4;

/** A thick round roof with wavy eaves and a darker cap along its ridge. */
export function roundThatchRoof(shape: ThatchShape, color: number): BufferGeometry[] {
  const { x, z, halfWidth, halfDepth, taper, eave, height, brow } = shape;
  const profile = [
    [0.95, -0.26], [1, -0.17], [1.01, -0.03], [0.96, 0.13], [0.86, 0.26 * height],
    [0.72, 0.46 * height], [0.54, 0.66 * height], [0.34, 0.83 * height], [0.15, 0.95 * height], [0.015, height],
  ] as const; // biome-ignore format: from eave to ridge
  const place = (factor: number, up: number, angle: number, size = 1): Point3 => [
    x + halfWidth * factor * size * softCorner(Math.cos(angle)),
    eave + up,
    z + (halfDepth - taper * (1 - Math.min(1, factor))) * size * softCorner(Math.sin(angle)),
  ];
  const shell = ringSurface(
    {
      rows: profile.length,
      columns: 56,
      point(row, angle) {
        const [factor, up] = profile[row] ?? [0, 0];
        const wave = row < 4 ? 1 + 0.028 * Math.sin(9 * angle + 1.3) + 0.018 * Math.sin(19 * angle + 0.4) : 1;
        const [px, py, pz] = place(factor, up, angle, wave);
        const front = softCorner(Math.cos(angle));
        if (front <= 0) return [px, py, pz];
        const near = Math.exp(-(((pz - z - brow.z) / brow.width) ** 2)) * front ** 8;
        const raised = brow.lift * near * Math.max(0, 1 - up / (0.55 * height));
        return [px + 0.12 * raised, py + raised, pz];
      },
      shade: (row, angle) => ([0.55, 0.78, 0.95][row] ?? 1.04) * (1 + 0.05 * Math.sin(23 * angle + 1.7 * row)),
    },
    color,
    THATCH,
  );
  /** The shell's radius at a height. */
  const factorAt = (up: number): number => {
    const above = Math.max(
      5,
      profile.findIndex(([, y]) => y >= up - 1e-9),
    );
    const [[fromFactor, from], [toFactor, to]] = [profile[above - 1], profile[above]] as [
      [number, number],
      [number, number],
    ];
    return fromFactor + ((toFactor - fromFactor) * (up - from)) / (to - from);
  };
  const heights = [0.88, 0.9, 0.94, 0.98, 1].map((share) => share * height);
  const cap = ringSurface(
    {
      rows: heights.length,
      columns: 56,
      point(row, angle) {
        const up = heights[row] ?? height;
        const factor = factorAt(up);
        if (row > 0) return place(factor + 0.02, up + 0.07, angle);
        const along = (halfDepth - taper * (1 - factor)) * Math.sin(angle);
        return place(factor - 0.01, up - 0.04 - 0.02 - 0.06 * Math.abs(Math.sin(2 * Math.PI * along)), angle, 1.03);
      },
      shade: (row) => (row === 0 ? 0.85 : 1),
    },
    shadeColor(color, 0.52),
    THATCH,
  );
  return [...shell, ...cap];
}

// Slate

interface SlateGable {
  readonly x?: number;
  readonly z?: number;
  readonly ridgeX?: boolean;
  readonly over?: number;
  readonly end?: number;
  readonly m?: number;
  /** Thickness of a course. */
  readonly t?: number;
  /** Where a cross roof runs into the slope on that side: half the gap's width, and the heights it opens between. */
  readonly cut?: { readonly side: number; readonly half: number; readonly from: number; readonly to: number };
  readonly barge?: number;
  readonly ridge?: number;
  readonly fill?: number;
}

/** A gable of courses that run its whole length; the ridge lies along z unless told. */
export function slateGableRoof(
  width: number,
  depth: number,
  rise: number,
  eave: number,
  color: number,
  { x = 0, z = 0, ridgeX = false, over = 0.3, end = 0, m = SLATE, t = 0.07, cut, barge, ridge, fill }: SlateGable = {},
): BufferGeometry[] {
  const half = width / 2;
  const pitch = Math.atan2(rise, half);
  const [sin, cos] = [Math.sin(pitch), Math.cos(pitch)];
  const slope = (half + over) / cos;
  const length = depth + 2 * end;
  const courses = Math.max(3, Math.round(slope / 0.34));
  const course = slope / courses;
  const top = eave + rise;
  const onSlope = (side: number, along: number, off: number) =>
    [side * (along * cos + off * sin), top - along * sin + off * cos] as const;
  const parts: BufferGeometry[] = [];
  for (const side of SIDES) {
    for (let c = 0; c < courses; c++) {
      const along = (c + 0.55) * course;
      const at = onSlope(side, along, t / 2);
      const board = (from: number, to: number) =>
        boxAt(1.3 * course, t, to - from, jitterColor(color, 13 * c + 5 * side, 0.07), ...at, (from + to) / 2, {
          rz: -side * (pitch - 0.05),
          m,
        });
      const upper = top - (along - 0.65 * course) * sin;
      const lower = top - (along + 0.65 * course) * sin;
      if (cut?.side !== side || lower >= cut.to) {
        parts.push(board(-length / 2, length / 2));
        continue;
      }
      const gap = cut.half * clamp((cut.to - upper) / (cut.to - cut.from), 0, 1);
      if (length / 2 - gap >= 0.05) parts.push(board(-length / 2, -gap), board(gap, length / 2));
    }
    if (barge !== undefined) {
      for (const gable of SIDES) {
        const at = onSlope(side, slope / 2, 0.03);
        parts.push(
          boxAt(slope + 0.08, 0.18, 0.08, barge, ...at, gable * (length / 2 + 0.03), { rz: -side * pitch, m: PLANK }),
        );
      }
    }
  }
  parts.push(
    boxAt(0.18, 0.18, length + 0.08, ridge ?? shadeColor(color, 0.8), 0, top - 0.02, 0, { rz: Math.PI / 4, m }),
  );
  if (fill !== undefined) {
    parts.push(prismPart([[-half, 0], [half, 0], [0, rise]], depth, fill, { y: eave, m: PLASTER })); // biome-ignore format: one gable
  }
  return placeParts(parts, { x, z, ry: ridgeX ? RIGHT_ANGLE : 0 });
}

/** One slope along z, from a high edge down to a low one. */
export function leanToSlateRoof(
  [highX, highY]: readonly [number, number],
  [lowX, lowY]: readonly [number, number],
  depth: number,
  color: number,
): BufferGeometry[] {
  const pitch = Math.atan2(highY - lowY, lowX - highX);
  const slope = Math.hypot(lowX - highX, highY - lowY);
  const courses = Math.max(2, Math.round(slope / 0.32));
  const course = slope / courses;
  return [
    ...Array.from({ length: courses }, (_, j) => {
      const along = (j + 0.55) * course;
      const at = [highX + Math.cos(pitch) * along, highY - Math.sin(pitch) * along + 0.03, 0] as const;
      return boxAt(1.3 * course, 0.06, depth, jitterColor(color, 19 * j + 3, 0.07), ...at, {
        rz: 0.05 - pitch,
        m: SLATE,
      });
    }),
    boxAt(0.06, 0.14, depth + 0.04, shadeColor(color, 0.7), lowX + 0.02, lowY - 0.02, 0, { m: PLANK }),
  ];
}

// Gables and chimneys

/** Beams that fill a gable around a window, facing +x. */
export function gableTruss(width: number, height: number, color: number, round = true): BufferGeometry[] {
  const collar = 0.42 * height;
  const y = collar + 0.4 * (height - collar);
  const r = Math.min(0.26, 0.22 * width * (1 - y / height));
  const wood = { m: PLANK };
  const parts = [
    boxAt(0.07, 0.11, width - 0.1, color, 0.035, 0.06, 0, wood),
    boxAt(0.07, 0.1, 0.58 * width - 0.1, color, 0.035, collar, 0, wood),
    boxAt(0.06, collar, 0.1, color, 0.03, collar / 2, 0, wood),
  ];
  const [near, far] = [0.06, 0.29 * width - 0.11];
  for (const side of SIDES) {
    for (const way of SIDES) {
      const tilt = Math.atan2(far - near, collar - 0.1) * way;
      const long = Math.hypot(far - near, collar - 0.1);
      const z = (side * (near + far)) / 2;
      parts.push(boxAt(0.05, long, 0.08, shadeColor(color, 0.94), 0.025, collar / 2 + 0.03, z, { rx: tilt, m: PLANK }));
    }
  }
  if (!round) return [...parts, ...placeParts(windowParts({ w: 2.2 * r, h: 2.4 * r, frame: color }), { y })];
  parts.push(
    drumAt(r, r, 0.04, 14, GLASS_COLOR, 0.02, y, 0, { rz: -RIGHT_ANGLE, m: GLASS }),
    coloredMesh(new TorusGeometry(r, 0.05, 5, 14).rotateY(RIGHT_ANGLE), color, { x: 0.03, y }),
    boxAt(0.03, 2 * r, 0.035, color, 0.05, y, 0),
    boxAt(0.03, 0.035, 2 * r, color, 0.05, y, 0),
  );
  return parts;
}

/** Of fieldstone, a little crooked. */
export function stoneChimneyStack(x: number, z: number, base: number, height: number, color: number): BufferGeometry[] {
  const top = base + height;
  return [
    ...[0, 1, 2, 3, 4].map((j) => {
      const size = 0.62 - 0.03 * j;
      const at = [x + 0.035 * Math.sin(1.7 * j), base + ((j + 0.5) * height) / 5, z + 0.02 * (j - 2)] as const;
      const turn = { ry: (hashPair(j, 3) - 0.5) * 0.12, m: FIELD };
      return boxAt(size, (1.02 * height) / 5, 0.92 * size, jitterColor(color, 7 * j, 0.1), ...at, turn);
    }),
    boxAt(0.66, 0.08, 0.6, shadeColor(color, 0.82), x + 0.0173, top + 0.04, z + 0.04, { ry: 0.06, m: STONE }),
    drumAt(0.09, 0.11, 0.24, 8, 0xa8603a, x + 0.097, top + 0.2, z + 0.04),
    ...chimneySmoke(x + 0.097, top + 0.34, z + 0.04),
  ];
}
