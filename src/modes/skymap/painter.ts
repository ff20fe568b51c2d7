import type { Rgb } from '../../core/color';
import { isleField, isleHeight, type SkyBody } from '../../core/map/isles';
import { fbm, gradNoise } from '../../core/map/noise';
import { clamp, smoothstep } from '../../core/math';
import { colour, pen, penMix, penSet } from '../mapkit/pen';
import type { PaintJob } from '../worldmap/painter';
import { PAINT_AREA } from './areas';
import { fogDistance, paintBank, paintSkyPoint } from './clouds';
import { paintGround } from './ground';
import type { Woods } from './growth';
import { offset } from './lattice';
import { cellBodies, PAINT_BODIES, PAINT_LAND, warmMargin } from './layout';
import { paintRock } from './rock';

export interface SkyPaintJob extends PaintJob {
  /** Fades out toward the border of the painted area. */
  readonly edge?: boolean;
  /** Nothing but clouds. */
  readonly far?: boolean;
}

const FOG_HAZE: Rgb = [200, 216, 238];
const OUTLINE: Rgb = [40, 36, 28];
/** How much slopes tell in the light. */
const RELIEF = 90;

/** A row of the picture: which body is seen at each pixel (-1 for none), the shape's value there, and heights. */
interface Row {
  readonly body: Int16Array;
  readonly inside: Float32Array;
  readonly height: Float32Array;
  /** The height with all its bumps, which only the light shows. */
  readonly bumps: Float32Array;
}

/**
 * Paints a picture of the sky row by row, from the top: an isle's rock hangs down the columns that the isle was seen
 * in. It depends on nothing but the job, so neighbouring pictures fit, and a worker paints what the page would.
 */
export class IslePainter {
  readonly px: Uint8ClampedArray<ArrayBuffer>;
  readonly #job: SkyPaintJob;
  /** Next rows to look at above the picture (negative), to fill and to paint. */
  #warmRow: number;
  #fillRow = 0;
  #paintRow = 0;
  #above: Row;
  #here: Row;
  #below: Row;
  /** By column: whose rock hangs there, down to which row, below which row, and the isle's greatest value above. */
  readonly #hanging: Int16Array;
  readonly #reach: Float32Array;
  readonly #edge: Int32Array;
  readonly #most: Float32Array;
  readonly #woods: Woods = new Map();
  readonly #owner = { id: -1, inside: 0 };

  constructor(job: SkyPaintJob) {
    this.#job = job;
    const { w, h, x0, y0, cell, far } = job;
    this.px = new Uint8ClampedArray(w * h * 4);
    this.#warmRow = far ? 0 : -Math.ceil(warmMargin(x0, x0 + w * cell, y0) / cell);
    const row = (): Row => ({
      body: new Int16Array(w).fill(-1),
      inside: new Float32Array(w),
      height: new Float32Array(w),
      bumps: new Float32Array(w),
    });
    [this.#above, this.#here, this.#below] = [row(), row(), row()];
    this.#hanging = new Int16Array(w).fill(-1);
    this.#reach = new Float32Array(w).fill(-1);
    this.#edge = new Int32Array(w).fill(-1);
    this.#most = new Float32Array(w);
  }

  get done(): boolean {
    return this.#paintRow >= this.#job.h;
  }

  /** Paints for about so many milliseconds, at least one row. */
  step(budget: number): void {
    const start = performance.now();
    do {
      if (this.#warmRow < 0) this.#warm(this.#warmRow++);
      else this.#advance();
    } while (!this.done && performance.now() - start < budget);
  }

  /** Painting stays one row behind, since light and outlines ask for the row below. */
  #advance(): void {
    [this.#above, this.#here, this.#below] = [this.#here, this.#below, this.#above];
    if (this.#fillRow < this.#job.h) this.#fill(this.#fillRow);
    if (this.#fillRow++ > 0) this.#paint(this.#paintRow++);
  }

  #x = (i: number): number => this.#job.x0 + (i + 0.5) * this.#job.cell;
  #y = (j: number): number => this.#job.y0 + (j + 0.5) * this.#job.cell;

  /** The body that lies highest at a point. */
  #findOwner(x: number, y: number): void {
    const owner = this.#owner;
    owner.id = -1;
    owner.inside = 0;
    for (const id of cellBodies(x, y)) {
      const body = PAINT_BODIES[id] as SkyBody;
      const dx = x - body.x;
      const dy = y - body.y;
      if (Math.abs(dx) > body.rho || Math.abs(dy) > body.rho) continue;
      const inside = isleField(body, dx, dy);
      if (inside <= owner.inside) continue;
      owner.id = id;
      owner.inside = inside;
    }
  }

  /** Rows above the picture leave nothing but the rock that hangs from them. */
  #warm(j: number): void {
    const y = this.#y(j);
    for (let i = 0; i < this.#job.w; i++) {
      const x = this.#x(i);
      this.#findOwner(x, y);
      if (this.#owner.id >= 0) this.#hang(i, j, this.#owner.id, this.#owner.inside, x);
      else if (j >= (this.#reach[i] as number)) this.#hanging[i] = -1;
    }
  }

  #hang(i: number, j: number, id: number, inside: number, x: number): void {
    const body = PAINT_BODIES[id] as SkyBody;
    const reach = j + (body.hang * body.r * inside ** 0.42 * ragged(body, x)) / this.#job.cell;
    const same = this.#hanging[i] === id;
    this.#hanging[i] = id;
    this.#reach[i] = same ? Math.max(this.#reach[i] as number, reach) : reach;
    this.#most[i] = same ? Math.max(this.#most[i] as number, inside) : inside;
    this.#edge[i] = j;
  }

  #fill(j: number): void {
    const { w, far } = this.#job;
    const row = this.#below;
    if (far) return;
    const y = this.#y(j);
    for (let i = 0; i < w; i++) {
      const x = this.#x(i);
      this.#findOwner(x, y);
      const { id, inside } = this.#owner;
      row.body[i] = id;
      if (id < 0) continue;
      const body = PAINT_BODIES[id] as SkyBody;
      const land = PAINT_LAND[id];
      const height = land ? isleHeight(land, x, y, inside) : 0.2 + 0.05 * smoothstep(0, 0.4, inside);
      const rough = (land ? 0.032 : 0.012) * (body.biome === 'frost' ? 0.45 : 1) * smoothstep(0, 0.15, inside);
      row.inside[i] = inside;
      row.height[i] = height;
      row.bumps[i] =
        height +
        rough * fbm(0.07 * x + offset(body, 4), 0.07 * y + offset(body, 5), 3) +
        0.01 * gradNoise(0.33 * x + offset(body, 1), 0.33 * y);
    }
  }

  #paint(j: number): void {
    const { w, far, edge } = this.#job;
    const y = this.#y(j);
    for (let i = 0; i < w; i++) {
      const x = this.#x(i);
      if (far) paintBank(x, y);
      else this.#paintPoint(i, j, x, y);
      const at = (j * w + i) * 4;
      this.px[at] = pen.r;
      this.px[at + 1] = pen.g;
      this.px[at + 2] = pen.b;
      this.px[at + 3] = edge ? 255 * smoothstep(0, 60, fromBorder(x, y)) : 255;
    }
  }

  #paintPoint(i: number, j: number, x: number, y: number): void {
    const away = fogDistance(x, y);
    const fog = smoothstep(200, 440, away);
    const id = this.#here.body[i] as number;
    if (id >= 0) this.#hang(i, j, id, this.#here.inside[i] as number, x);
    const hanging = this.#hanging[i] as number;
    const below = id < 0 && hanging >= 0 && j < (this.#reach[i] as number);
    if (id < 0 && !below) this.#hanging[i] = -1;
    if (fog >= 1) {
      paintBank(x, y);
      return;
    }
    if (id >= 0) this.#paintTop(i, j, id, x, y);
    else if (below) this.#paintHanging(i, j, hanging, x, y);
    else paintSkyPoint(x, y);
    if (away <= 30) return;
    penMix(FOG_HAZE, 0.4 * smoothstep(30, 440, away));
    if (fog <= 0) return;
    const clear = colour();
    paintBank(x, y);
    const bank = colour();
    penSet(clear);
    penMix(bank, fog);
  }

  #paintHanging(i: number, j: number, id: number, x: number, y: number): void {
    const { cell } = this.#job;
    const edge = this.#edge[i] as number;
    const body = PAINT_BODIES[id] as SkyBody;
    paintRock(body, {
      id,
      x,
      y,
      depth: (j - edge) * cell,
      length: Math.max(cell, ((this.#reach[i] as number) - edge) * cell),
      side: Math.sign(x - body.x) * Math.min(1, (1 - (this.#most[i] as number)) ** 0.8),
    });
  }

  #paintTop(i: number, j: number, id: number, x: number, y: number): void {
    const { w, h, cell } = this.#job;
    const here = this.#here;
    const above = j > 0 ? this.#above : here;
    const below = j < h - 1 ? this.#below : here;
    const [west, east] = [Math.max(0, i - 1), Math.min(w - 1, i + 1)];
    const own = here.bumps[i] as number;
    const bump = (row: Row, at: number): number => (row.body[at] === id ? (row.bumps[at] as number) : own);
    const [left, right, up, down] = [bump(here, west), bump(here, east), bump(above, i), bump(below, i)];
    const nx = (-RELIEF * (right - left)) / (2 * cell);
    const ny = (-RELIEF * (down - up)) / (2 * cell);
    paintGround(this.#woods, PAINT_BODIES[id] as SkyBody, PAINT_LAND[id] ?? null, {
      id,
      x,
      y,
      inside: here.inside[i] as number,
      height: here.height[i] as number,
      light: (-0.5 * nx - 0.62 * ny + 0.6) / Math.hypot(nx, ny, 1),
      hollow: clamp((40 * (left + right + up + down - 4 * own)) / (cell * cell), -0.06, 0.12),
    });
    const atRim = here.body[west] !== id || here.body[east] !== id || above.body[i] !== id || below.body[i] !== id;
    if (atRim) penMix(OUTLINE, 0.6);
  }
}

/** How deep the rock hangs at a column, with a few long teeth. */
function ragged(body: SkyBody, x: number): number {
  const tooth = 1 - Math.abs(gradNoise(0.085 * x + offset(body, 2), offset(body, 3)));
  const splinter = 1 - Math.abs(gradNoise(0.26 * x + offset(body, 4), offset(body, 5)));
  const swell = 0.3 * gradNoise(0.035 * x + offset(body, 0), offset(body, 1));
  return Math.max(0.3, 0.74 + swell + 0.45 * tooth ** 5 + 0.1 * splinter ** 12);
}

const fromBorder = (x: number, y: number): number =>
  Math.min(x - PAINT_AREA.x0, PAINT_AREA.x1 - x, y - PAINT_AREA.y0, PAINT_AREA.y1 - y);
