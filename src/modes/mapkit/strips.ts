import { imgCacheGet } from '../../net/imgcache';
import type { MapView } from '../worldmap/base';
import type { PaintJob } from '../worldmap/painter';
import { canvas, decoded, encoded } from './canvas';
import type { Pixels } from './paintpool';

/**
 * Large pictures of maps in upright strips: room for all of one at once would hold up the page longer than all that is
 * painted on it.
 */

/**
 * Pixels that a strip has beyond its own on both sides: where it is drawn larger or smaller, they tell there, too. With a
 * multiple of them its smaller copies have theirs where those of the whole picture would be.
 */
const MORE = 4;

export interface Strip {
  /** What is painted: all of these pixels. */
  readonly job: PaintJob;
  /** What is shown of it, in map units: the next one begins at the very number at which it ends. */
  readonly from: number;
  readonly to: number;
}

/** Each of about so many pixels' width, and not less. */
export function cutStrips(sheet: PaintJob, wide: number): readonly Strip[] {
  const { w, x0, cell } = sheet;
  const each = MORE * Math.ceil(wide / MORE);
  const at = (column: number): number => x0 + column * cell;
  return Array.from({ length: Math.ceil(w / each) }, (_, i) => {
    const [left, right] = [i * each, Math.min(w, (i + 1) * each)];
    const [first, last] = [Math.max(0, left - MORE), Math.min(w, right + MORE)];
    return { job: { ...sheet, x0: at(first), w: last - first }, from: at(left), to: at(right) };
  });
}

/** On a context with one unit to a CSS pixel. */
export function drawStrip(
  ctx: CanvasRenderingContext2D,
  { cx, cy, scale, w, h, dpr }: MapView,
  { job, from, to }: Strip,
  image: CanvasImageSource,
): void {
  const across = (x: number): number => (x - cx) * scale + w / 2;
  // Strips meet between two pixels of the screen: neither a gap nor a line is seen.
  const [left, right] = [from, to].map((x) => Math.round(across(x) * dpr) / dpr) as [number, number];
  if (right <= 0 || left >= w) return;
  ctx.save();
  ctx.beginPath();
  ctx.rect(left, 0, right - left, h + 1);
  ctx.clip();
  const pixel = job.cell * scale;
  ctx.drawImage(image, across(job.x0), (job.y0 - cy) * scale + h / 2, job.w * pixel, job.h * pixel);
  ctx.restore();
}

interface PaintedStrip extends Strip {
  readonly key: string;
  image: HTMLCanvasElement | ImageBitmap | null;
}

/** A picture that the browser's store keeps, strip by strip. */
export class Strips {
  readonly all: readonly PaintedStrip[];

  constructor(sheet: PaintJob, wide: number, key: string) {
    this.all = cutStrips(sheet, wide).map((strip, i) => ({ ...strip, key: `${key}-${i + 1}`, image: null }));
  }

  put(strip: PaintedStrip, px: Pixels): void {
    const { w, h } = strip.job;
    const image = canvas(w, h);
    // Held in plain memory: storing it would else stop the page while the graphics card hands it back.
    image.getContext('2d', { willReadFrequently: true })?.putImageData(new ImageData(px, w, h), 0, 0);
    strip.image = image;
  }

  draw(ctx: CanvasRenderingContext2D, view: MapView): void {
    for (const strip of this.all) if (strip.image) drawStrip(ctx, view, strip, strip.image);
  }

  /** Whether the browser's store had all of it. */
  async load(): Promise<boolean> {
    const images = await Promise.all(this.all.map(async ({ key }) => decoded(await imgCacheGet(key))));
    const fits = this.all.every(({ job }, i) => images[i]?.width === job.w && images[i]?.height === job.h);
    if (!fits) return false;
    this.all.forEach((strip, i) => {
      strip.image = images[i] ?? null;
    });
    return true;
  }

  /** To be stored, each by its key; nothing when the browser can't encode one of them. */
  async files(): Promise<Record<string, Blob> | null> {
    const files: Record<string, Blob> = {};
    for (const { key, image } of this.all) {
      const file = image instanceof HTMLCanvasElement && (await encoded(image));
      if (!file) return null;
      files[key] = file;
    }
    return files;
  }
}
