import { BufferAttribute, BufferGeometry, Color, Float32BufferAttribute, IcosahedronGeometry } from 'three';
import { DETAIL_MAT } from '../../art/models/detail';
import { boxPrim, coloredMesh, cylinderPrim, joinParts } from '../../art/models/kit';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';

/** What lies flat on the city's ground: the bed of an empty plot, road curbs, the border river. */

/** A tilled, roped-off bed, 5 m wide, or 7 m on the big plots. */
export function emptyPlotBed(big = false): BufferGeometry {
  const size = big ? 7 : 5;
  const post = size / 2 - 0.25;
  const rng = seededRandom(big ? 91 : 17);
  const { SOIL, STONE } = DETAIL_MAT;
  const parts = [
    coloredMesh(boxPrim(size, 0.05, size), 0x6a5a40, { y: 0.025, m: SOIL }),
    coloredMesh(boxPrim(size - 0.5, 0.07, size - 0.5), 0x5e4a32, { y: 0.035, m: SOIL }),
  ];
  const furrows = big ? 7 : 5;
  for (let j = 0; j < furrows; j++) {
    const z = -post + 0.35 + (j * (2 * post - 0.7)) / (furrows - 1);
    parts.push(coloredMesh(boxPrim(size - 1.1, 0.05, 0.2), 0x74603f, { y: 0.075, z, m: SOIL }));
  }
  const corners: readonly Point[] = [
    [-post, -post],
    [post, -post],
    [post, post],
    [-post, post],
  ];
  for (const [x, z] of corners) {
    const lean = (rng() - 0.5) * 0.12;
    parts.push(
      coloredMesh(cylinderPrim(0.05, 0.065, 0.62, 5), 0x9a7448, { x, y: 0.31, z, rz: lean }),
      coloredMesh(boxPrim(0.13, 0.04, 0.13), 0xd8a040, { x, y: 0.6, z }),
    );
  }
  for (const [i, [x, z]] of corners.entries()) {
    const [toX, toZ] = corners[(i + 1) % corners.length] ?? [x, z];
    const rope = boxPrim(Math.hypot(toX - x, toZ - z), 0.025, 0.025);
    const ry = -Math.atan2(toZ - z, toX - x);
    parts.push(coloredMesh(rope, 0xe0d0a4, { x: (x + toX) / 2, y: 0.47, z: (z + toZ) / 2, ry }));
  }
  for (let i = 0; i < 4; i++) {
    const radius = 0.14 + rng() * 0.14;
    const x = post - 0.5 - rng() * 0.5;
    const z = -post + 0.4 + rng() * 0.6;
    const ry = rng() * 3;
    const color = i % 2 === 1 ? 0x9a9488 : 0x878074;
    parts.push(coloredMesh(new IcosahedronGeometry(radius), color, { x, y: 0.55 * radius, z, ry, sy: 0.65, m: STONE }));
  }
  return joinParts(parts);
}

/** Both ends of a piece on the ground and, at each end, the unit vector across the curb. */
export type CurbPiece = readonly [
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  nx0: number,
  nz0: number,
  nx1: number,
  nz1: number,
];

const CURB_PROFILE = [
  [-0.16, 0],
  [-0.16, 0.05],
  [-0.11, 0.085],
  [0.11, 0.085],
  [0.16, 0.05],
  [0.16, 0],
] as const;

export function curbGeometry(pieces: readonly CurbPiece[]): BufferGeometry {
  const shades = [new Color(0xa69e8f), new Color(0x958d80)] as const;
  const positions: number[] = [];
  const colors: number[] = [];
  for (const [p, [x0, z0, x1, z1, nx0, nz0, nx1, nz1]] of pieces.entries()) {
    const shade = p % 2 === 0 ? shades[0] : shades[1];
    const light = 0.95 + ((37 * p) % 11) / 100;
    const mirrored = (x1 - x0) * nz0 - (z1 - z0) * nx0 < 0;
    for (const [i, [across, up]] of CURB_PROFILE.entries()) {
      const next = CURB_PROFILE[i + 1];
      if (!next) break;
      const a = [x0 + nx0 * across, up, z0 + nz0 * across];
      const b = [x0 + nx0 * next[0], next[1], z0 + nz0 * next[0]];
      const c = [x1 + nx1 * next[0], next[1], z1 + nz1 * next[0]];
      const d = [x1 + nx1 * across, up, z1 + nz1 * across];
      positions.push(...(mirrored ? [a, c, b, a, d, c] : [a, b, c, a, c, d]).flat());
      for (let k = 0; k < 6; k++) colors.push(shade.r * light, shade.g * light, shade.b * light);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('color', new Float32BufferAttribute(colors, 3));
  const stone = new Float32Array(positions.length / 3).fill(DETAIL_MAT.STONE);
  geometry.setAttribute('mat', new BufferAttribute(stone, 1));
  geometry.computeVertexNormals();
  geometry.computeBoundingSphere();
  return geometry;
}

/** The ribbon's edge at a point, for the segment before it and the one after: left side, right side. */
interface Bank {
  readonly before: readonly [Point, Point];
  readonly after: readonly [Point, Point];
}

const MITRE_LIMIT = 1.5;
const FAN_STEP = Math.PI / 10;

/** Triangles on the ground that always face up, dark in mid-stream and light at the banks. */
class RibbonSoup {
  readonly positions: number[] = [];
  readonly colors: number[] = [];
  private readonly stream = new Color(0x2b5a7c);
  private readonly bank = new Color(0x5f9298);

  /** The first corner is in mid-stream, the last at a bank. */
  tri(a: Point, b: Point, c: Point, bInStream: boolean): void {
    const corners = [
      { at: a, color: this.stream },
      { at: b, color: bInStream ? this.stream : this.bank },
      { at: c, color: this.bank },
    ];
    if ((b[1] - a[1]) * (c[0] - a[0]) - (b[0] - a[0]) * (c[1] - a[1]) < 0) corners.reverse();
    for (const { at, color } of corners) {
      this.positions.push(at[0], 0, at[1]);
      this.colors.push(color.r, color.g, color.b);
    }
  }
}

function offset(from: Point, along: Point, by: number): Point {
  return [from[0] + along[0] * by, from[1] + along[1] * by];
}

function leftNormal(from: Point, to: Point): Point {
  const [dx, dz] = [to[0] - from[0], to[1] - from[1]];
  const length = Math.hypot(dx, dz) || 1;
  return [-dz / length, dx / length];
}

/** Gentle bends are mitred; a sharp one gets a round outer corner. */
function bankAt(soup: RibbonSoup, point: Point, r: Point, a: Point, half: number): Bank {
  const length = Math.hypot(r[0] + a[0], r[1] + a[1]) || 1;
  const middle: Point = [(r[0] + a[0]) / length, (r[1] + a[1]) / length];
  const mitre = 1 / Math.max(0.05, middle[0] * r[0] + middle[1] * r[1]);
  if (mitre <= MITRE_LIMIT) {
    const sides: [Point, Point] = [offset(point, middle, -half * mitre), offset(point, middle, half * mitre)];
    return { before: sides, after: sides };
  }
  const outer = r[0] * a[1] - r[1] * a[0] > 0 ? -1 : 1;
  const inner = offset(point, middle, -outer * half * Math.min(mitre, 2.5));
  const from = Math.atan2(r[1] * outer, r[0] * outer);
  const to = Math.atan2(a[1] * outer, a[0] * outer);
  const turn = Math.atan2(Math.sin(to - from), Math.cos(to - from));
  const steps = Math.max(1, Math.ceil(Math.abs(turn) / FAN_STEP));
  const rim = (i: number): Point => {
    const angle = from + (turn * i) / steps;
    return offset(point, [Math.cos(angle), Math.sin(angle)], half);
  };
  for (let i = 0; i < steps; i++) soup.tri(point, rim(i), rim(i + 1), false);
  const end = offset(point, r, half * outer);
  const start = offset(point, a, half * outer);
  return outer < 0 ? { before: [end, inner], after: [start, inner] } : { before: [inner, end], after: [inner, start] };
}

/** A flat river along a line; it closes when the last point repeats the first. */
export function riverRibbon(points: readonly Point[], width: number): BufferGeometry {
  const line = [...points];
  const [first, last] = [line[0], line.at(-1)];
  const closed =
    line.length > 2 &&
    first !== undefined &&
    last !== undefined &&
    Math.hypot(first[0] - last[0], first[1] - last[1]) < 1e-6;
  if (closed) line.pop();
  const geometry = new BufferGeometry();
  if (line.length < 2) return geometry;

  const soup = new RibbonSoup();
  const count = line.length;
  const at = (i: number) => line[(i + count) % count] as Point;
  const segments = closed ? count : count - 1;
  const normalOf = (i: number): Point => {
    const s = closed ? (i + count) % count : Math.max(0, Math.min(segments - 1, i));
    return leftNormal(at(s), at(s + 1));
  };
  const banks = line.map((point, i) => bankAt(soup, point, normalOf(i - 1), normalOf(i), width / 2));
  for (let i = 0; i < segments; i++) {
    const [start, end] = [banks[i], banks[(i + 1) % count]];
    if (!start || !end) continue;
    for (const side of [0, 1] as const) {
      soup.tri(at(i), at(i + 1), end.before[side], true);
      soup.tri(at(i), end.before[side], start.after[side], false);
    }
  }
  geometry.setAttribute('position', new Float32BufferAttribute(soup.positions, 3));
  geometry.setAttribute('color', new Float32BufferAttribute(soup.colors, 3));
  geometry.computeVertexNormals();
  return geometry;
}
