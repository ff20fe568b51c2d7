import { imgCacheGet } from '../../net/imgcache';
import type { MapView } from '../worldmap/base';
import type { PaintJob } from '../worldmap/painter';
import { canvas, decoded, encoded } from './canvas';
import type { Pixels } from './paintpool';

/**
 * Large pictures of maps in upright strips: room for all of one at once would hold up the page longer than all that is
 * painted on it.
 */

/** Pixels that a strip has beyond its own on both sides: where it is drawn larger or smaller, they tell there, too. */
const MORE = 4;

export interface Strip {
  /** What is painted: all of these pixels. */
  readonly job: PaintJob;
  /** Of its columns those from here to there are shown. */
  readonly from: number;
  readonly to: number;
}

/** With a multiple of four pixels a strip's smaller copies have theirs where those of the whole picture would be. */
export function cutStrips(sheet: PaintJob, wide: number): readonly Strip[] {
  const { w, x0, cell } = sheet;
  return Array.from({ length: Math.ceil(w / wide) }, (_, i) => {
    const [left, right] = [i * wide, Math.min(w, (i + 1) * wide)];
    const [first, last] = [Math.max(0, left - MORE), Math.min(w, right + MORE)];
    return { job: { ...sheet, x0: x0 + first * cell, w: last - first }, from: left - first, to: right - first };
  });
}

/** On a context with one unit to a CSS pixel. */
export function drawStrip(
  ctx: CanvasRenderingContext2D,
  { cx, cy, scale, w, h, dpr }: MapView,
  { job, from, to }: Strip,
  image: CanvasImageSource,
): void {
  const whole = (v: number): number => Math.round(v * dpr) / dpr;
  const pixel = job.cell * scale;
  const [x, y] = [(job.x0 - cx) * scale + w / 2, (job.y0 - cy) * scale + h / 2];
  // Strips meet between two pixels of the screen: neither a gap nor a line is seen.
  const [left, right] = [whole(x + from * pixel), whole(x + to * pixel)];
  if (right <= 0 || left >= w) return;
  ctx.save();
  ctx.beginPath();
  ctx.rect(left, 0, right - left, h + 1);
  ctx.clip();
  ctx.drawImage(image, x, y, job.w * pixel, job.h * pixel);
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

  /** To be stored, each by its key: all of them or none. */
  async files(): Promise<Record<string, Blob>> {
    const files: Record<string, Blob> = {};
    for (const { key, image } of this.all) {
      const file = image instanceof HTMLCanvasElement && (await encoded(image));
      if (!file) return {};
      files[key] = file;
    }
    return files;
  }
}
