import { can } from '../../settings/browser';
import { fitted, makeCanvas, type Picture, readPixels, sizeOf } from './image';
import type { SheetImage } from './pixels';

/** What the island finds out about its pictures: whether they tile, where a sky meets the land, and how a GIF moves. */

function squeezed(picture: Picture, w: number, h: number): SheetImage {
  const [canvas, pen] = makeCanvas(w, h);
  pen.drawImage(picture, 0, 0, w, h);
  return readPixels(canvas);
}

const TEST = 128;
/** A seam shows when the picture's ends differ so much more than neighbours do. */
const SEAM = { times: 2, plus: 1536 } as const;

export interface Seams {
  /** Its left and right edge don't meet. */
  readonly across: boolean;
  readonly down: boolean;
}

export function seamsIn({ w, d }: SheetImage): Seams {
  const differ = (a: number, b: number): number => {
    let sum = 0;
    for (let c = 0; c < 3; c++) sum += Math.abs((d[4 * a + c] ?? 0) - (d[4 * b + c] ?? 0));
    return sum;
  };
  const seam = (step: number, line: number): boolean => {
    let [wrap, inside] = [0, 0];
    for (let i = 0; i < TEST; i++) {
      const first = i * line;
      const last = first + (TEST - 1) * step;
      wrap += differ(first, last);
      inside += (differ(first, first + step) + differ(last, last - step)) / 2;
    }
    return wrap > SEAM.times * inside + SEAM.plus;
  };
  return { across: seam(1, w), down: seam(w, 1) };
}

export const seamTest = (picture: Picture): Seams => seamsIn(squeezed(picture, TEST, TEST));

const BLEND = 0.12;

/** Narrows a panorama, and lets its right end fade into its left one. */
export function seamBlend(picture: HTMLCanvasElement): HTMLCanvasElement {
  const { width: w, height: h } = picture;
  const over = Math.round(w * BLEND);
  const [end, fade] = makeCanvas(over, h);
  fade.drawImage(picture, over - w, 0);
  const ramp = fade.createLinearGradient(0, 0, over, 0);
  ramp.addColorStop(0, '#000');
  ramp.addColorStop(1, 'transparent');
  fade.globalCompositeOperation = 'destination-in';
  fade.fillStyle = ramp;
  fade.fillRect(0, 0, over, h);
  const [whole, pen] = makeCanvas(w - over, h);
  pen.drawImage(picture, 0, 0);
  pen.drawImage(end, 0, 0);
  return whole;
}

type Rgb = [r: number, g: number, b: number];

function meanOf({ w, d }: SheetImage, from: number, rows: number): Rgb {
  const sum: Rgb = [0, 0, 0];
  for (let p = 4 * w * from; p < 4 * w * (from + rows); p += 4) {
    for (let c = 0; c < 3; c++) sum[c as 0] += (d[p + c] ?? 0) / (w * rows);
  }
  return sum;
}

export const HORIZON = 0.25;
const SKY_ROWS = 256;
const CLEAR_STEP = 12;

/** The share of the picture below its horizon: the row where its colours change most. */
export function horizonIn(sky: SheetImage): number {
  let [best, at] = [0, 0];
  for (let y = 102; y <= 235; y++) {
    const above = meanOf(sky, y - 3, 3);
    const below = meanOf(sky, y, 3);
    const step = Math.hypot(above[0] - below[0], above[1] - below[1], above[2] - below[2]);
    if (step <= best) continue;
    best = step;
    at = y;
  }
  return best >= CLEAR_STEP ? 1 - at / SKY_ROWS : HORIZON;
}

export const skyHorizon = (sky: Picture): number => horizonIn(squeezed(sky, 64, SKY_ROWS));

/** The colour of the air over the horizon, as CSS has it. */
export function hazeOf(sky: Picture, horizon: number): string {
  const row = Math.min(30, Math.round(32 * (1 - horizon)));
  return `rgb(${meanOf(squeezed(sky, 32, 32), row, 2)
    .map(Math.round)
    .join(' ')})`;
}

export const aspectOf = (picture: Picture): number => {
  const [w, h] = sizeOf(picture);
  return w / Math.max(1, h);
};

// Moving pictures

const GIF = { frames: 32, longest: 512, shortest: 40, usual: 100 } as const;

export interface GifFrame {
  readonly picture: HTMLCanvasElement;
  readonly ms: number;
}

/** Which frames of many are shown, and how many each stands for. */
export function gifSteps(count: number): (readonly [frame: number, lasts: number])[] {
  const step = Math.ceil(count / GIF.frames);
  return Array.from({ length: Math.ceil(count / step) }, (_, i) => [i * step, Math.min(step, count - i * step)]);
}

/** Nothing for a still picture, and where the browser can't take a GIF apart. */
export async function decodeGif(url: string): Promise<GifFrame[]> {
  if (!can.takeGifsApart()) return [];
  const file = await fetch(url);
  if (!file.ok || !file.body) throw new Error(`${url}: ${file.status}`);
  const decoder = new ImageDecoder({ data: file.body, type: 'image/gif' });
  try {
    await decoder.tracks.ready;
    // The count is final once the whole file is there.
    await decoder.completed;
    const count = decoder.tracks.selectedTrack?.frameCount ?? 0;
    const frames: GifFrame[] = [];
    for (const [frameIndex, lasts] of count < 2 ? [] : gifSteps(count)) {
      const { image } = await decoder.decode({ frameIndex });
      const ms = image.duration ? image.duration / 1000 : GIF.usual;
      frames.push({ picture: fitted(image, GIF.longest), ms: Math.max(GIF.shortest, ms * lasts) });
      image.close();
    }
    return frames;
  } finally {
    decoder.close();
  }
}
