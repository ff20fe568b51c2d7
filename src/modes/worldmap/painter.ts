import type { Rgb } from '../../core/color';
import { hexRegion } from '../../core/map/regions';
import { hexAt, landHeight } from '../../core/map/terrain';
import { pen, penMix, penScale } from '../mapkit/pen';
import { paintHexTint } from './hexpaint';
import { microRelief, paintLand } from './landpaint';
import { paintWater } from './waterpaint';

/** A rectangle of the world: its size in pixels, its top left corner, and the width of a pixel in map units. */
export interface PaintJob {
  readonly w: number;
  readonly h: number;
  readonly x0: number;
  readonly y0: number;
  readonly cell: number;
}

const INK: Rgb = [60, 54, 40];
/** How much slopes tell in the light. */
const RELIEF = 190;

/**
 * Paints a picture of the world row by row. It depends on nothing but the job, so neighbouring pictures fit, and a
 * worker paints what the page would.
 */
export class TerrainPainter {
  readonly px: Uint8ClampedArray<ArrayBuffer>;
  done = false;
  readonly #job: PaintJob;
  /** The next row. */
  #j = 0;
  /** Heights and lit heights of the rows above, at and below the current one, with a column more on both sides. */
  #heights: [Float64Array, Float64Array, Float64Array];
  #shades: [Float64Array, Float64Array, Float64Array];
  /** Width of a border between regions in pixels. */
  readonly #thick: number;
  /** Regions of the current row and those above it, each with so many columns more on the left; -1 is water. */
  readonly #regions: Int16Array[];

  constructor(job: PaintJob) {
    this.#job = job;
    const { w, h, cell } = job;
    this.px = new Uint8ClampedArray(w * h * 4);
    const row = (): Float64Array => new Float64Array(w + 2);
    this.#heights = [row(), row(), row()];
    this.#shades = [row(), row(), row()];
    this.#thick = cell < 0.6 ? 2 : 1;
    this.#regions = Array.from({ length: this.#thick + 1 }, () => new Int16Array(w + this.#thick));
    this.#fillHeights(0, -1);
    this.#fillHeights(1, 0);
    for (let n = 1; n <= this.#thick; n++) this.#fillRegions(n, -n);
  }

  /** Paints for about so many milliseconds, at least one row. */
  step(budget: number): void {
    const start = performance.now();
    while (this.#j < this.#job.h) {
      this.#paintRow();
      if (performance.now() - start >= budget) return;
    }
    this.done = true;
  }

  #fillHeights(slot: 0 | 1 | 2, j: number): void {
    const { w, x0, y0, cell } = this.#job;
    const y = y0 + (j + 0.5) * cell;
    const heights = this.#heights[slot];
    const shades = this.#shades[slot];
    for (let k = -1; k <= w; k++) {
      const x = x0 + (k + 0.5) * cell;
      const h = landHeight(x, y);
      heights[k + 1] = h;
      shades[k + 1] = h >= 0 ? h + microRelief(x, y, h, cell) : h;
    }
  }

  #fillRegions(slot: number, j: number, heights: Float64Array | null = null): void {
    const { w, x0, y0, cell } = this.#job;
    const y = y0 + (j + 0.5) * cell;
    const regions = this.#regions[slot] as Int16Array;
    for (let k = -this.#thick; k < w; k++) {
      const x = x0 + (k + 0.5) * cell;
      const h = heights && k >= -1 ? (heights[k + 1] as number) : landHeight(x, y);
      const { q, r } = hexAt(x, y);
      regions[k + this.#thick] = h < 0 ? -1 : hexRegion(q, r);
    }
  }

  #paintRow(): void {
    const { w, x0, y0, cell } = this.#job;
    const j = this.#j;
    const y = y0 + (j + 0.5) * cell;
    this.#fillHeights(2, j + 1);
    const [above, here, below] = this.#heights;
    this.#fillRegions(0, j, here);
    for (let k = 0; k < w; k++) {
      const x = x0 + (k + 0.5) * cell;
      const h = here[k + 1] as number;
      const [west, east] = [here[k] as number, here[k + 2] as number];
      const [north, south] = [above[k + 1] as number, below[k + 1] as number];
      if (h < 0) paintWater(x, y, h, Math.hypot(east - west, south - north) / (2 * cell), cell);
      else {
        paintLand(x, y, h, cell);
        this.#light(k);
        if (h >= 0.004) paintHexTint(x, y, cell);
        if (west < 0 || east < 0 || north < 0 || south < 0) penMix(INK, 0.46);
        else if (this.#onBorder(k)) this.#dot(x, y);
      }
      const at = (j * w + k) * 4;
      this.px[at] = pen.r;
      this.px[at + 1] = pen.g;
      this.px[at + 2] = pen.b;
      this.px[at + 3] = 255;
    }
    this.#heights = [here, below, above];
    const [litAbove, litHere, litBelow] = this.#shades;
    this.#shades = [litHere, litBelow, litAbove];
    this.#regions.unshift(this.#regions.pop() as Int16Array);
    this.#j++;
  }

  /** The sun stands in the north-west. */
  #light(k: number): void {
    const [above, here, below] = this.#shades;
    const scale = RELIEF / (2 * this.#job.cell);
    const nx = ((here[k] as number) - (here[k + 2] as number)) * scale;
    const ny = ((above[k + 1] as number) - (below[k + 1] as number)) * scale;
    penScale(0.62 + (0.62 * (0.53 - 0.6 * nx - 0.6 * ny)) / Math.hypot(nx, ny, 1));
  }

  #onBorder(k: number): boolean {
    const [row] = this.#regions as [Int16Array];
    const column = k + this.#thick;
    const own = row[column];
    for (let n = 1; n <= this.#thick; n++) {
      const left = row[column - n] as number;
      const up = this.#regions[n]?.[column] as number;
      if ((left !== -1 && left !== own) || (up !== -1 && up !== own)) return true;
    }
    return false;
  }

  /** Borders between regions are dotted. */
  #dot(x: number, y: number): void {
    if ((Math.floor(x / 1.7) + Math.floor(y / 1.7)) % 3 === 0) return;
    pen.r *= 0.62;
    pen.g *= 0.58;
    pen.b *= 0.6;
  }
}
