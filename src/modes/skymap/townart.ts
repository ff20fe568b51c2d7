import { drawnSky, isleRadius, type SkyIsle } from '../../core/map/isles';
import { KEEP_WORLD_THEMES } from '../../core/tables/keepcolors';
import { canvas } from '../mapkit/canvas';
import { cutStrips, drawStrip, type Strip } from '../mapkit/strips';
import type { MapView } from '../worldmap/base';
import type { TownBrush } from './townbrush';
import { drawGround } from './townground';
import { drawItem } from './townitems';
import { keepTown } from './townplan';
import { drawShadows } from './townshadow';
import { boxesMeet, coverBox } from './townshape';
import type { DrawnBox, KeepTown } from './towntypes';

/** A town's picture is at most this large, and coarser where it would be larger. */
const ART_PIXEL_CAP = 4_000_000;
/** Pixels of one of its strips. */
const STRIP_PIXELS = 350_000;
/** Milliseconds without a change, after which a stretched picture is drawn anew. */
const REST = 220;
/** Milliseconds of drawing between two frames. */
const SLICE = 6;
const pause = (): Promise<void> => new Promise((next) => setTimeout(next));

/** The part of a box in which towns lie; nothing when there is none. */
function clip(plans: readonly KeepTown[], [x0, y0, x1, y1]: DrawnBox): DrawnBox | null {
  let all: DrawnBox | null = null;
  for (const { bb } of plans) {
    const part: DrawnBox = [Math.max(x0, bb[0]), Math.max(y0, bb[1]), Math.min(x1, bb[2]), Math.min(y1, bb[3])];
    if (part[0] >= part[2] || part[1] >= part[3]) continue;
    if (all) coverBox(all, part);
    else all = part;
  }
  return all;
}

const areaOf = ([x0, y0, x1, y1]: DrawnBox): number => (x1 - x0) * (y1 - y0);

/** Draws the towns piece by piece, so that others get their turn in between. */
function* drawTowns(
  g: CanvasRenderingContext2D,
  plans: readonly KeepTown[],
  box: DrawnBox,
  s: number,
): Generator<void> {
  for (const town of plans) {
    if (!boxesMeet(town.bb, box)) continue;
    const brush: TownBrush = { g, s, p: 1 / s, T: KEEP_WORLD_THEMES[town.k] };
    for (const piece of town.ground) {
      if (!boxesMeet(piece.bb, box)) continue;
      drawGround(brush, town.K, piece);
      yield;
    }
    yield* drawShadows(g, town);
    for (const item of town.items) {
      if (!boxesMeet(item.bb, box)) continue;
      drawItem(brush, item);
      yield;
    }
  }
}

interface TownPicture {
  readonly sheets: readonly (readonly [Strip, HTMLCanvasElement])[];
  readonly box: DrawnBox;
  /** Pixels to a map unit that were asked for; it may have fewer. */
  readonly want: number;
}

/** The towns of the keeps, kept as a picture while the player moves over the map. */
export class KeepTownArt {
  readonly #plans: readonly KeepTown[] = [keepTown(0), keepTown(1)];
  #picture: TownPicture | null = null;
  /** The next picture while it is being drawn. */
  #drawing: Promise<void> | null = null;
  #view = '';
  #changed = 0;
  /** Counts up when what is being drawn isn't wanted any more. */
  #run = 0;

  /**
   * Shows what never moves, on a context with one unit to a CSS pixel; `now` in milliseconds. A new picture takes a few
   * frames, the one before is stretched until then.
   */
  drawStatic(ctx: CanvasRenderingContext2D, view: MapView, now: number): void {
    const { cx, cy, scale, w, h, dpr } = view;
    const key = [cx, cy, scale, w, h, dpr].join();
    if (key !== this.#view) {
      this.#view = key;
      this.#changed = now;
    }
    const need = this.#seen(view, 1);
    if (!need) return;
    if (!this.#drawing && !this.#serves(need, scale * dpr, now)) this.prepare(view);
    for (const [strip, sheet] of this.#picture?.sheets ?? []) drawStrip(ctx, view, strip, sheet);
  }

  /** Comes when a picture for this view is ready. */
  async prepare(view: MapView): Promise<void> {
    const want = view.scale * view.dpr;
    const wide = this.#seen(view, 1.6);
    if (!wide) return;
    const box = areaOf(wide) * want * want > ART_PIXEL_CAP ? (this.#seen(view, 1.12) ?? wide) : wide;
    this.#drawing = this.#render(box, want);
    await this.#drawing;
  }

  /** The part of the view, grown by a factor, in which towns lie. */
  #seen({ cx, cy, scale, w, h }: MapView, grown: number): DrawnBox | null {
    const [hx, hy] = [(grown * w) / 2 / scale, (grown * h) / 2 / scale];
    return clip(this.#plans, [cx - hx, cy - hy, cx + hx, cy + hy]);
  }

  #serves(need: DrawnBox, want: number, now: number): boolean {
    if (!this.#picture) return false;
    const { box } = this.#picture;
    const covers =
      box[0] <= need[0] + 0.01 && box[1] <= need[1] + 0.01 && box[2] >= need[2] - 0.01 && box[3] >= need[3] - 0.01;
    const ratio = this.#picture.want / want;
    if (!covers || ratio < 0.72 || ratio > 1.6) return false;
    return Math.abs(ratio - 1) <= 0.02 || now - this.#changed <= REST;
  }

  async #render(box: DrawnBox, want: number): Promise<void> {
    const run = ++this.#run;
    // The frame that asks for it has enough to draw.
    await pause();
    if (run !== this.#run) return;
    const [x0, y0, x1, y1] = box;
    const s = Math.min(want, Math.sqrt(ART_PIXEL_CAP / areaOf(box)));
    const [w, h] = [Math.max(1, Math.ceil((x1 - x0) * s)), Math.max(1, Math.ceil((y1 - y0) * s))];
    const sheets: [Strip, HTMLCanvasElement][] = [];
    for (const strip of cutStrips({ w, h, x0, y0, cell: 1 / s }, STRIP_PIXELS / h)) {
      const sheet = canvas(strip.job.w, h);
      sheets.push([strip, sheet]);
      if (!(await this.#fill(sheet, strip, run))) {
        for (const [, left] of sheets) left.width = 0;
        return;
      }
    }
    this.#drop();
    this.#picture = { sheets, box: [x0, y0, x0 + w / s, y0 + h / s], want };
    this.#drawing = null;
  }

  /** Draws the towns of a strip; false when it isn't wanted any more. */
  async #fill(sheet: HTMLCanvasElement, { job }: Strip, run: number): Promise<boolean> {
    const { x0, y0, w, h, cell } = job;
    // Thousands of small shapes: the processor is faster at them than most graphics cards.
    const g = sheet.getContext('2d', { willReadFrequently: true });
    if (!g) return false;
    g.setTransform(1 / cell, 0, 0, 1 / cell, -x0 / cell, -y0 / cell);
    g.lineCap = 'round';
    g.lineJoin = 'round';
    const strokes = drawTowns(g, this.#plans, [x0, y0, x0 + w * cell, y0 + h * cell], 1 / cell);
    for (let done = false; !done; ) {
      const start = performance.now();
      while (!done && performance.now() - start < SLICE) done = strokes.next().done === true;
      // Reading a pixel makes the browser draw now what it has only noted down.
      g.getImageData(0, 0, 1, 1);
      await pause();
      if (run !== this.#run) return false;
    }
    return true;
  }

  /** Canvases hold their memory until they are empty. */
  #drop(): void {
    for (const [, sheet] of this.#picture?.sheets ?? []) sheet.width = 0;
    this.#picture = null;
  }

  /** Gives the picture's memory back; drawing again makes a new one. */
  dispose(): void {
    this.#run++;
    this.#drawing = null;
    this.#drop();
  }

  /** Where a keep's flag flies. */
  static flagAt(k: 0 | 1): { x: number; y: number } {
    const { flag } = keepTown(k);
    return { x: flag.x, y: flag.y - flag.z };
  }

  /** Where a keep's name stands, above its isle. */
  static nameAt(k: 0 | 1): { x: number; y: number } {
    const isle = drawnSky().keeps[k] as SkyIsle;
    return { x: isle.x, y: isle.y - isleRadius(isle, -Math.PI / 2) - 26 };
  }
}
