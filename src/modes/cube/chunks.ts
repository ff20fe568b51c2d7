import { BufferAttribute, BufferGeometry, Color } from 'three';
import { hexMix, type Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import type { PropBox } from './growth';
import { cubeNoise } from './kit';
import { cellAt, landColor, type Terrain } from './terrain';

/** One square of the island as a mesh: level ground in large rectangles, walls, the rock below, and what stands there. */

interface ChunkPlan {
  /** First cell, and cells across. */
  readonly i0: number;
  readonly j0: number;
  readonly side: number;
  /** Cells that one cube of the mesh stands for. */
  readonly step: number;
  readonly props: readonly PropBox[];
}

const CLIFF_TOP = 0x8a7f70;
const CLIFF_FOOT = 0x4d4650;
/** Columns of rock hang below the island, one for each square of this size. */
const COLUMN = 6;
const COLUMN_REACH = 107;

/** What a painted shadow leaves of a colour: the sky still shines into it. */
export const shaded = (color: number): number => hexMix(color, 0x1c3460, 0.6);
/** Level ground reaches so far under its neighbours: where large faces meet small ones the sky would shine through. */
const SEAM = 0.01;

const tones = new Map<number, Rgb>();
const mixer = new Color();
function toneOf(color: number): Rgb {
  let tone = tones.get(color);
  if (!tone) {
    const { r, g, b } = mixer.setHex(color);
    tone = [r, g, b];
    tones.set(color, tone);
  }
  return tone;
}

interface Faces {
  readonly at: number[];
  readonly normal: number[];
  readonly color: number[];
  readonly index: number[];
}

/** A face from corner to corner, with the colour and the light of its upper and its lower edge. */
interface Paint {
  readonly top: number;
  readonly foot: number;
  readonly lit: number;
  readonly dim: number;
}

const edge = (a: Point3, b: Point3): Point3 => [b[0] - a[0], b[1] - a[1], b[2] - a[2]];

/** Four corners in turn; the face looks along its normal, whichever way they run. */
function addFace(faces: Faces, corners: readonly [Point3, Point3, Point3, Point3], normal: Point3, paint: Paint): void {
  const [a, b, c, d] = corners;
  const first = faces.at.length / 3;
  const high = Math.max(a[1], b[1], c[1], d[1]) - 0.0001;
  for (const [x, y, z] of corners) {
    const upper = y >= high;
    const [red, green, blue] = toneOf(upper ? paint.top : paint.foot);
    const light = upper ? paint.lit : paint.dim;
    faces.at.push(x, y, z);
    faces.normal.push(normal[0], normal[1], normal[2]);
    faces.color.push(red * light, green * light, blue * light);
  }
  const [u, v] = [edge(a, b), edge(a, c)];
  const turn =
    (u[1] * v[2] - u[2] * v[1]) * normal[0] +
    (u[2] * v[0] - u[0] * v[2]) * normal[1] +
    (u[0] * v[1] - u[1] * v[0]) * normal[2];
  if (turn > 0) faces.index.push(first, first + 1, first + 2, first, first + 2, first + 3);
  else faces.index.push(first, first + 2, first + 1, first, first + 3, first + 2);
}

const plain = (color: number, lit: number): Paint => ({ top: color, foot: color, lit, dim: lit });

/** An upright face across x or z. */
function addWall(
  faces: Faces,
  alongX: boolean,
  at: number,
  from: number,
  to: number,
  y: readonly number[],
  out: number,
  paint: Paint,
) {
  const [foot = 0, top = 0] = y;
  const corner = (along: number, h: number): Point3 => (alongX ? [along, h, at] : [at, h, along]);
  const corners = [corner(from, foot), corner(to, foot), corner(to, top), corner(from, top)] as const;
  addFace(faces, corners, alongX ? [0, 0, out] : [out, 0, 0], paint);
}

function addLevel(faces: Faces, x0: number, x1: number, z0: number, z1: number, y: number, up: number, paint: Paint) {
  addFace(
    faces,
    [
      [x0, y, z0],
      [x1, y, z0],
      [x1, y, z1],
      [x0, y, z1],
    ],
    [0, up, 0],
    paint,
  );
}

function addBox(faces: Faces, { x, y, z, sx, sy, sz, color }: Omit<PropBox, 'fine'>): void {
  const [x0, x1, y0, y1, z0, z1] = [x - sx / 2, x + sx / 2, y - sy / 2, y + sy / 2, z - sz / 2, z + sz / 2];
  addLevel(faces, x0, x1, z0, z1, y1, 1, plain(color, 1));
  addLevel(faces, x0, x1, z0, z1, y0, -1, plain(color, 0.55));
  addWall(faces, false, x0, z0, z1, [y0, y1], -1, plain(color, 0.85));
  addWall(faces, false, x1, z0, z1, [y0, y1], 1, plain(color, 0.85));
  addWall(faces, true, z0, x0, x1, [y0, y1], -1, plain(color, 0.8));
  addWall(faces, true, z1, x0, x1, [y0, y1], 1, plain(color, 0.8));
}

/** The cells of a chunk as its mesh sees them, with one more on each side. */
interface Grid {
  readonly c: number;
  /** Places in the terrain's lists, -1 off the island. */
  readonly cells: Int32Array;
  readonly height: readonly number[] | Float32Array;
  /** Edge of a cell, and the corner of the first. */
  readonly s: number;
  readonly x0: number;
  readonly z0: number;
}

function gridOf(land: Terrain, { i0, j0, side, step }: ChunkPlan): Grid {
  const c = Math.ceil(side / step);
  const wide = c + 2;
  const middle = Math.floor(step / 2);
  const cells = new Int32Array(wide * wide);
  const height = new Float32Array(wide * wide);
  for (let a = 0; a < wide; a++) {
    for (let b = 0; b < wide; b++) {
      const cell = cellAt(land, i0 + (a - 1) * step + middle, j0 + (b - 1) * step + middle);
      cells[a * wide + b] = cell;
      height[a * wide + b] = cell < 0 ? 0 : (land.height[cell] ?? 0) * 0.5;
    }
  }
  return { c, cells, height, s: step * land.g, x0: (i0 - land.n) * land.g, z0: (j0 - land.n) * land.g };
}

const colorAt = (land: Terrain, cell: number): number => landColor(land.kind[cell] ?? 0);

/** Ground of one height and colour becomes as few rectangles as a glance along it finds. */
function addTops(faces: Faces, land: Terrain, { c, cells, s, x0, z0 }: Grid): void {
  const wide = c + 2;
  const key = (a: number, b: number): number => {
    const cell = cells[(a + 1) * wide + b + 1] ?? -1;
    return cell < 0
      ? -1
      : (((land.height[cell] ?? 0) + 64) * 2 + (land.shade[cell] ?? 0)) * 32 + (land.kind[cell] ?? 0);
  };
  const keys = Int32Array.from({ length: c * c }, (_, k) => key(Math.floor(k / c), k % c));
  for (let a = 0; a < c; a++) {
    for (let b = 0; b < c; b++) {
      const own = keys[a * c + b] ?? -1;
      if (own < 0) continue;
      let end = b + 1;
      while (end < c && keys[a * c + end] === own) end++;
      let last = a + 1;
      const whole = (row: number): boolean => {
        for (let k = b; k < end; k++) if (keys[row * c + k] !== own) return false;
        return true;
      };
      while (last < c && whole(last)) last++;
      for (let row = a; row < last; row++) keys.fill(-1, row * c + b, row * c + end);
      const level = Math.floor(own / 32);
      const y = (Math.floor(level / 2) - 64) * 0.5;
      const color = landColor(own % 32);
      const paint = plain(level % 2 ? shaded(color) : color, 1);
      const [xa, xb, za, zb] = [x0 + a * s - SEAM, x0 + last * s + SEAM, z0 + b * s - SEAM, z0 + end * s + SEAM];
      addLevel(faces, xa, xb, za, zb, y, 1, paint);
    }
  }
}

/** Walls down to lower neighbours, and cliffs where the island ends. */
function addSides(faces: Faces, land: Terrain, grid: Grid): void {
  const { c, cells, height, s, x0, z0 } = grid;
  const wide = c + 2;
  for (const alongX of [false, true]) {
    const light = alongX ? { wall: [0.78, 0.64], cliff: [0.85, 0.75] } : { wall: [0.82, 0.68], cliff: [0.9, 0.8] };
    const slot = (line: number, k: number): number => (alongX ? (k + 1) * wide + line + 1 : (line + 1) * wide + k + 1);
    for (const out of [-1, 1]) {
      for (let line = 0; line < c; line++) {
        const face = (alongX ? z0 : x0) + (line + (out > 0 ? 1 : 0)) * s;
        const from = alongX ? x0 : z0;
        for (let k = 0; k < c; k++) {
          const cell = cells[slot(line, k)] ?? -1;
          if (cell < 0) continue;
          const top = height[slot(line, k)] ?? 0;
          const foot = height[slot(line + out, k)] ?? 0;
          if ((cells[slot(line + out, k)] ?? -1) < 0) {
            const [lit = 1, dim = 1] = light.cliff;
            const paint = { top: CLIFF_TOP, foot: CLIFF_FOOT, lit, dim };
            addWall(faces, alongX, face, from + k * s, from + (k + 1) * s, [-(land.cliff[cell] ?? 4), top], out, paint);
            continue;
          }
          if (foot >= top) continue;
          const color = colorAt(land, cell);
          const same = (n: number): boolean => {
            const next = cells[slot(line, n)] ?? -1;
            const beyond = cells[slot(line + out, n)] ?? -1;
            if (n >= c || next < 0 || beyond < 0) return false;
            return (
              height[slot(line, n)] === top && height[slot(line + out, n)] === foot && colorAt(land, next) === color
            );
          };
          const start = k;
          while (same(k + 1)) k++;
          const [lit = 1, dim = 1] = light.wall;
          const paint = { top: color, foot: color, lit, dim };
          addWall(faces, alongX, face, from + start * s, from + (k + 1) * s, [foot, top], out, paint);
        }
      }
    }
  }
}

/** The rock that hangs into the sky, longest below the middle. */
function addColumns(faces: Faces, land: Terrain, { i0, j0, side }: ChunkPlan): void {
  const { g, n } = land;
  const first = (cell: number): number => Math.ceil(((cell - n) * g - COLUMN / 2) / COLUMN) * COLUMN + COLUMN / 2;
  for (let x = first(i0); x < (i0 + side - n) * g; x += COLUMN) {
    for (let z = first(j0); z < (j0 + side - n) * g; z += COLUMN) {
      const far = Math.hypot(x, z);
      if (far > COLUMN_REACH) continue;
      const r = 1 - far / 111;
      const long = 6 + 64 * r * r + 8 * cubeNoise(x / 9, z / 9, 917);
      const color = r > 0.6 ? CLIFF_FOOT : far > 77.7 ? 0x6b6258 : 0x5d6670;
      addBox(faces, { x, y: -3 - long / 2, z, sx: COLUMN + 0.02, sy: long, sz: COLUMN + 0.02, color });
    }
  }
}

/** Nothing when no part of the island lies there. */
export function chunkGeometry(land: Terrain, plan: ChunkPlan): BufferGeometry | null {
  const faces: Faces = { at: [], normal: [], color: [], index: [] };
  const grid = gridOf(land, plan);
  addTops(faces, land, grid);
  addSides(faces, land, grid);
  addColumns(faces, land, plan);
  for (const prop of plan.props) if (plan.step === 1 || !prop.fine) addBox(faces, prop);
  if (faces.index.length === 0) return null;
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(faces.at), 3));
  geometry.setAttribute('normal', new BufferAttribute(new Float32Array(faces.normal), 3));
  geometry.setAttribute('color', new BufferAttribute(new Float32Array(faces.color), 3));
  geometry.setIndex(faces.index);
  return geometry;
}
