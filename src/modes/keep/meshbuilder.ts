/*
 * Collects triangles with a colour and a material number for each corner, and joins them into one
 * geometry without an index. Every shape, from a board to a dome, ends in tri3, which fills three
 * lists in step and packs them into typed arrays when they grow long. raise() then copies the
 * parcels into the final arrays with pauses between them, and build() does the same in one call.
 * Light from the north-west is painted into the colours of walls and roofs by the helpers at the
 * top.
 */
import { BufferAttribute, BufferGeometry } from 'three';
import { rgbColor } from '../../art/drawing/paint';
import { DETAIL_MAT } from '../../art/models/detail';
import type { Point3 } from '../../art/models/kit';
import type { Rgb } from '../../core/color';
import { TAU } from '../../core/math';
import { atOnce } from '../../settings/slices';

/** A growing list of coloured triangles: all that stands in a keep is written into a few of them. */

/** A flat list: x, z, x, z. */
type Ground = readonly number[];

/** A catalogue colour as vertices carry it. */
export function toColour(rgb: Rgb, k = 1): Rgb {
  const { r, g, b } = rgbColor(rgb);
  return k === 1 ? [r, g, b] : scaleColour([r, g, b], k);
}

/**
 * Channels are cut off at 1, so a strong factor shifts the hue: [0.9, 0.5, 0.2] times 1.2 gives
 * [1, 0.6, 0.24].
 */
export const scaleColour = ([r, g, b]: Rgb, k: number): Rgb => [
  Math.min(1, r * k),
  Math.min(1, g * k),
  Math.min(1, b * k),
];

/** The only chance in the keep: the same everywhere. */
export function hash01(v: number): number {
  // The fraction of a large sine: equal input gives equal output, from 0 up to but not including
  // 1. Because of floor() this holds for negative values too.
  const s = Math.sin(127.1 * v + 311.7) * 43758.5453;
  return s - Math.floor(s);
}

/** An upright face by the direction of its foot; those that look to the north-west are the brightest. */
function edgeShade(c: Rgb, dx: number, dz: number, ccw: boolean): Rgb {
  // A foot without length counts as 1 and gets the middle tone, 0.78. The sign turns the direction
  // round for outlines that run the other way. A foot along +x gives 0.78 + 0.22 * 0.78, about
  // 0.95; one along -x about 0.61.
  const length = (Math.hypot(dx, dz) || 1) * (ccw ? 1 : -1);
  return scaleColour(c, 0.78 + 0.22 * ((-0.62 * dz + 0.78 * dx) / length));
}

/**
 * `ca` and `sa` are the cosine and sine of the turn. The corners run from x toward z, whatever the
 * angle.
 */
function rectCorners(cx: number, cz: number, w: number, d: number, ca: number, sa: number): number[] {
  const corner = (u: number, v: number): [number, number] => [cx + u * ca - v * sa, cz + u * sa + v * ca];
  const [u, v] = [w / 2, d / 2];
  return [...corner(-u, -v), ...corner(u, -v), ...corner(u, v), ...corner(-u, v)];
}

const minus = (a: Point3, b: Point3): Point3 => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
const cross = (a: Point3, b: Point3): Point3 => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];
const dot = (a: Point3, b: Point3): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
function unit(a: Point3): Point3 {
  // A zero vector comes back as zero instead of NaN.
  const length = Math.hypot(...a) || 1;
  return [a[0] / length, a[1] / length, a[2] / length];
}

/** Above 0 for an outline that turns from x toward z. */
function turning(pts: Ground): number {
  let area = 0;
  for (let i = 0, n = pts.length; i < n; i += 2) {
    // Sums the cross products of neighbouring corners, which gives twice the signed area: the unit
    // square 0,0, 1,0, 1,1, 0,1 yields 2, and the same corners backwards -2. The modulo closes the
    // outline.
    area += (pts[i] as number) * (pts[(i + 3) % n] as number) - (pts[(i + 2) % n] as number) * (pts[i + 1] as number);
  }
  return area;
}

/** A regular outline around a point. */
export function ringOutline(x: number, z: number, r: number, n: number, rot = 0): number[] {
  const pts: number[] = [];
  for (let i = 0; i < n; i++) {
    const a = rot + (i / n) * TAU;
    pts.push(x + r * Math.cos(a), z + r * Math.sin(a));
  }
  return pts;
}

/** So many numbers are listed at a time: a list that grows on is copied as a whole again and again. */
const PARCEL = 27_000;

/**
 * Each corner takes three numbers in `pos`, three in `colr` and one in `mats`.
 */
interface Parcel {
  readonly pos: Float32Array;
  readonly colr: Float32Array;
  readonly mats: Uint8Array;
}

/** Faces look to where their corners turn counter-clockwise, or toward the hint `n`. */
export class KeepMeshBuilder {
  private readonly pos: number[] = [];
  private readonly colr: number[] = [];
  /** What each corner is made of, one of `DETAIL_MAT`. */
  private readonly mats: number[] = [];
  /** What was listed before. */
  private readonly parcels: Parcel[] = [];
  private mat = 0;

  get empty(): boolean {
    // Both must be asked: right after a pack `pos` is empty although triangles are there.
    return !this.pos.length && !this.parcels.length;
  }

  /** Whatever is built meanwhile shows the rows of its blocks. */
  masonry(build: () => void): void {
    // Only corners written before build() returns are marked. Afterwards the mark is 0, not what
    // it was before, so a nested call ends the outer one's stone as well.
    this.mat = DETAIL_MAT.STONE;
    build();
    this.mat = 0;
  }

  tri3(a: Point3, b: Point3, c: Point3, ca: Rgb, cb: Rgb, cc: Rgb): void {
    this.pos.push(a[0], a[1], a[2], b[0], b[1], b[2], c[0], c[1], c[2]);
    this.colr.push(ca[0], ca[1], ca[2], cb[0], cb[1], cb[2], cc[0], cc[1], cc[2]);
    this.mats.push(this.mat, this.mat, this.mat);
    // A triangle adds 9 numbers, so a parcel holds exactly 3,000 of them and none is split.
    if (this.pos.length >= PARCEL) this.pack();
  }

  private pack(): void {
    const { pos, colr, mats } = this;
    this.parcels.push({ pos: new Float32Array(pos), colr: new Float32Array(colr), mats: new Uint8Array(mats) });
    // The lists are emptied in place, which is possible because the typed arrays above are copies.
    pos.length = colr.length = mats.length = 0;
  }

  tri(a: Point3, b: Point3, c: Point3, colour: Rgb): void {
    this.tri3(a, b, c, colour, colour, colour);
  }

  quad(a: Point3, b: Point3, c: Point3, d: Point3, colour: Rgb): void {
    // The corners go round the outline in order; both halves share the diagonal from `a` to `c`
    // and so face the same way.
    this.tri(a, b, c, colour);
    this.tri(a, c, d, colour);
  }

  /** `a` and `d` in the first colour, `b` and `c` in the second. */
  quadV(a: Point3, b: Point3, c: Point3, d: Point3, c1: Rgb, c2: Rgb): void {
    this.tri3(a, b, c, c1, c2, c2);
    this.tri3(a, c, d, c1, c2, c1);
  }

  triN(a: Point3, b: Point3, c: Point3, n: Point3, colour: Rgb): void {
    // When the face looks away from the hint, two corners are swapped. Only the hint's direction
    // counts, not its length.
    if (dot(cross(minus(b, a), minus(c, a)), n) < 0) this.tri(a, c, b, colour);
    else this.tri(a, b, c, colour);
  }

  quadN(a: Point3, b: Point3, c: Point3, d: Point3, n: Point3, colour: Rgb): void {
    this.triN(a, b, c, n, colour);
    this.triN(a, c, d, n, colour);
  }

  /** An upright board, pointed when it has a peak. */
  panel(x: number, z: number, nx: number, nz: number, w: number, y0: number, y1: number, colour: Rgb, peak = 0): void {
    // Half the width, at right angles to the facing direction: facing (0, 1) with width 2 it is
    // (1, 0). A direction that isn't of length 1 would change the width. The board is seen from
    // its front only.
    const [dx, dz] = [(nz * w) / 2, (-nx * w) / 2];
    const [left, right]: [Point3, Point3] = [
      [x - dx, y1, z - dz],
      [x + dx, y1, z + dz],
    ];
    this.quad([x - dx, y0, z - dz], [x + dx, y0, z + dz], right, left, colour);
    if (peak > 0) this.tri(left, right, [x, y1 + peak, z], colour);
  }

  /** A hanging banner with two tails. */
  pennon(x: number, z: number, nx: number, nz: number, w: number, y0: number, y1: number, colour: Rgb): void {
    const [dx, dz] = [(nz * w) / 2, (-nx * w) / 2];
    const hint: Point3 = [nx, 0, nz];
    // The middle of the lower edge is drawn up to leave the tails. For width 1.6 and height 2 the
    // smaller value is 0.2 * 2, so the notch lies 0.4 above the tips.
    const notch: Point3 = [x, y0 + Math.min(0.45 * w, 0.2 * (y1 - y0)), z];
    const top: Point3 = [x, y1, z];
    for (const side of [-1, 1]) {
      const [px, pz] = [x + side * dx, z + side * dz];
      // The two halves mirror each other, which reverses their corner order; the hint sets both
      // facing alike.
      this.quadN([px, y0, pz], notch, top, [px, y1, pz], hint, colour);
    }
  }

  /** A bar without ends. */
  beam(a: Point3, b: Point3, w: number, h: number, colour: Rgb): void {
    const along = unit(minus(b, a));
    // For an upright bar the cross product with the vertical would vanish and leave no side
    // direction, so x is taken.
    const upright = Math.hypot(along[0], along[2]) < 1e-6;
    const side: Point3 = upright ? [1, 0, 0] : unit(cross(along, [0, 1, 0]));
    const up = cross(side, along);
    const faces: readonly (readonly [n: Point3, away: number, across: Point3, half: number])[] = [
      [side, w / 2, up, h / 2],
      [[-side[0], -side[1], -side[2]], w / 2, up, h / 2],
      [up, h / 2, side, w / 2],
      [[-up[0], -up[1], -up[2]], h / 2, side, w / 2],
    ];
    for (const [n, away, across, half] of faces) {
      const corner = (p: Point3, k: number): Point3 => [
        p[0] + n[0] * away + across[0] * half * k,
        p[1] + n[1] * away + across[1] * half * k,
        p[2] + n[2] * away + across[2] * half * k,
      ];
      // Faces that look straight up get 1.04 of the colour, sides and undersides 0.86.
      const tone = scaleColour(colour, 0.86 + 0.18 * Math.max(0, n[1]));
      this.quadN(corner(a, -1), corner(b, -1), corner(b, 1), corner(a, 1), n, tone);
    }
  }

  /** Two pyramids foot to foot. */
  gem(x: number, y: number, z: number, r: number, top: number, colour: Rgb, n = 4, bottom = top, rot = 0): void {
    const [high, low]: [Point3, Point3] = [
      [x, y + top, z],
      [x, y - bottom, z],
    ];
    const [light, dark] = [scaleColour(colour, 1.04), scaleColour(colour, 0.86)];
    for (let i = 0; i < n; i++) {
      const [a, b] = [rot + (i / n) * TAU, rot + ((i + 1) / n) * TAU];
      const p: Point3 = [x + r * Math.cos(a), y, z + r * Math.sin(a)];
      const q: Point3 = [x + r * Math.cos(b), y, z + r * Math.sin(b)];
      // Seen from above the ring runs clockwise, so the upper face takes `q` before `p` to look
      // outward, and the lower one the reverse.
      this.tri(q, p, high, light);
      this.tri(p, q, low, dark);
    }
  }

  frustum(x: number, z: number, r0: number, r1: number, y: number, h: number, colour: Rgb, n = 12): void {
    for (let i = 0; i < n; i++) {
      const [a, b] = [(i / n) * TAU, ((i + 1) / n) * TAU];
      const [ca, sa, cb, sb] = [Math.cos(a), Math.sin(a), Math.cos(b), Math.sin(b)];
      // Taken from the unit circle, so the tone depends on neither radius; the slope of the wall
      // doesn't count.
      const tone = edgeShade(colour, cb - ca, sb - sa, true);
      const at = (c: number, s: number, r: number, up: number): Point3 => [x + r * c, up, z + r * s];
      this.quad(at(ca, sa, r0, y), at(ca, sa, r1, y + h), at(cb, sb, r1, y + h), at(cb, sb, r0, y), tone);
    }
  }

  /** Walls over an outline, darker at the foot, and a flat top when it has a colour. */
  prism(pts: Ground, y0: number, y1: number, side: Rgb, top: Rgb | null, shade = true, foot = 0): void {
    const ccw = turning(pts) > 0;
    const n = pts.length;
    let [mx, mz] = [0, 0];
    for (let i = 0; i < n; i += 2) {
      // `n` counts numbers, not corners: with 8 of them each of the 4 corners weighs 2/8. The top
      // is a fan around this mean, which must therefore see the whole outline, as it does in any
      // convex one.
      mx += (2 * (pts[i] as number)) / n;
      mz += (2 * (pts[i + 1] as number)) / n;
    }
    for (let i = 0; i < n; i += 2) {
      const [ax, az] = [pts[i] as number, pts[i + 1] as number];
      const [bx, bz] = [pts[(i + 2) % n] as number, pts[(i + 3) % n] as number];
      const tone = shade ? edgeShade(side, bx - ax, bz - az, ccw) : side;
      // For an outline that turns the other way the ends are swapped, so that walls look outward
      // and the top looks up in both cases.
      const [px, pz, qx, qz] = ccw ? [ax, az, bx, bz] : [bx, bz, ax, az];
      this.quadV([px, y0, pz], [px, y1, pz], [qx, y1, qz], [qx, y0, qz], scaleColour(tone, 1 - foot), tone);
      if (top) this.tri([mx, y1, mz], [qx, y1, qz], [px, y1, pz], top);
    }
  }

  box(
    cx: number,
    cz: number,
    w: number,
    d: number,
    ca: number,
    sa: number,
    y: number,
    h: number,
    side: Rgb,
    top: Rgb | null,
    foot = 0,
  ): void {
    this.prism(rectCorners(cx, cz, w, d, ca, sa), y, y + h, side, top, true, foot);
  }

  /** A roof of two slopes over a rectangle; its ridge runs along the length, and the wall goes on below its ends. */
  gable(
    cx: number,
    cz: number,
    w: number,
    d: number,
    ca: number,
    sa: number,
    y: number,
    h: number,
    colour: Rgb,
    wall: Rgb,
    over = 0.35,
  ): void {
    // The roof reaches past the walls by `over` on all four sides.
    const [u, v] = [w / 2 + over, d / 2 + over];
    const at = (p: number, q: number, up: number): Point3 => [cx + p * ca - q * sa, up, cz + p * sa + q * ca];
    const [left, right] = [at(-u, 0, y + h), at(u, 0, y + h)];
    const below = scaleColour(colour, 0.4);
    for (const side of [-1, 1]) {
      const [p, q] = [at(-u, side * v, y), at(u, side * v, y)];
      const up: Point3 = [-side * sa, 1, side * ca];
      this.quadN(p, q, right, left, up, scaleColour(colour, side < 0 ? 0.92 : 1.06));
      // The slope again, turned downward and dark, for whoever looks up under the overhang.
      this.quadN(p, q, right, left, [-up[0], -1, -up[2]], below);
    }
    // Where the slopes pass over the long walls.
    const eave = y + (h * over) / v;
    // Now the two end walls, each a rectangle up to the eave and a triangle up to the ridge. With
    // depth 6, height 2 and the usual overhang of 0.35, the eave lies 2 * 0.35 / 3.35, about 0.21,
    // above `y`.
    for (const side of [-1, 1]) {
      const tone = edgeShade(wall, -side * sa, side * ca, true);
      const corner = (across: number, high: number): Point3 => at((side * w) / 2, (across * d) / 2, high);
      const out: Point3 = [side * ca, 0, side * sa];
      this.quadN(corner(-1, y), corner(1, y), corner(1, eave), corner(-1, eave), out, tone);
      this.triN(corner(-1, eave), corner(1, eave), corner(0, y + h), out, tone);
    }
  }

  cyl(
    x: number,
    z: number,
    r: number,
    y: number,
    h: number,
    side: Rgb,
    n = 12,
    top: Rgb | null = null,
    foot = 0,
  ): void {
    this.prism(ringOutline(x, z, r, n), y, y + h, side, top, true, foot);
  }

  cone(x: number, z: number, r: number, y: number, h: number, colour: Rgb, n = 12, stripe = 0): void {
    const apex: Point3 = [x, y + h, z];
    for (let i = 0; i < n; i++) {
      const [a, b] = [(i / n) * TAU, ((i + 1) / n) * TAU];
      const p: Point3 = [x + r * Math.cos(a), y, z + r * Math.sin(a)];
      const q: Point3 = [x + r * Math.cos(b), y, z + r * Math.sin(b)];
      // A stripe of 0.1 makes faces by turns 1.1 and 0.9 as bright. With an odd `n` the first and
      // last are both light and lie side by side.
      const tone = scaleColour(colour, i % 2 ? 1 - stripe : 1 + stripe);
      this.tri(q, p, apex, edgeShade(tone, q[0] - p[0], q[2] - p[2], true));
    }
  }

  dome(x: number, z: number, r: number, y: number, colour: Rgb, n = 12, rings = 4): void {
    const at = (i: number, s: number): Point3 => {
      // `s` climbs a quarter circle from the foot to the top, where all points of the ring fall
      // together; there one triangle of each quad has no area.
      const [a, up] = [(i / n) * TAU, (s / rings) * (Math.PI / 2)];
      return [x + r * Math.cos(up) * Math.cos(a), y + r * Math.sin(up), z + r * Math.cos(up) * Math.sin(a)];
    };
    for (let s = 0; s < rings; s++) {
      for (let i = 0; i < n; i++) {
        // Lighter with each ring, and brightest around the angle where the cosine peaks, which is
        // again the north-west.
        const tone = scaleColour(colour, 0.82 + (0.25 * s) / rings + 0.1 * Math.cos((i / n) * TAU + 2.3));
        this.quad(at(i, s), at(i, s + 1), at(i + 1, s + 1), at(i + 1, s), tone);
      }
    }
  }

  /** Flat faces: no two triangles share a corner. A whole town takes a while. */
  *raise(): Generator<void, BufferGeometry> {
    // No triangles may be added until this is through: the arrays are sized below from the parcels
    // of this moment, and one packed later wouldn't fit.
    if (this.pos.length) this.pack();
    const { parcels } = this;
    const corners = parcels.reduce((sum, { mats }) => sum + mats.length, 0);
    const [pos, colr, mats] = [new Float32Array(3 * corners), new Float32Array(3 * corners), new Uint8Array(corners)];
    let at = 0;
    for (const parcel of parcels) {
      yield;
      pos.set(parcel.pos, 3 * at);
      colr.set(parcel.colr, 3 * at);
      mats.set(parcel.mats, at);
      at += parcel.mats.length;
    }
    yield;
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(pos, 3));
    geometry.setAttribute('color', new BufferAttribute(colr, 3));
    // Left out when every corner is 0, so a reader of the geometry must do without it.
    if (mats.some((mat) => mat > 0)) geometry.setAttribute('mat', new BufferAttribute(mats, 1));
    yield;
    // Without an index each corner belongs to one triangle and gets that face's own normal, which
    // keeps the edges hard.
    geometry.computeVertexNormals();
    yield;
    geometry.computeBoundingSphere();
    return geometry;
  }

  build(): BufferGeometry {
    // Holds up the page until all is done; long lists are better raised in slices.
    return atOnce(this.raise());
  }
}
