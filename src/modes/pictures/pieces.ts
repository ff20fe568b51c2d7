import type { DataTexture } from 'three';
import { groupsOf, largestBlob } from './blobs';
import { fitted, loadSheetImage, paintPixels, pixelTexture, readPixels } from './image';
import { keyBackground } from './keying';
import { bleed, OPAQUE, type SheetImage } from './pixels';

/** Single things cut out of a drawing, and the one texture that all of them go into. */

/** How far around a thing its soft edge is kept. */
const RIM = 3;
const GAP = 4;
const WIDEST = 4096;

const blank = (w: number, h: number): SheetImage => ({ w, h, d: new Uint8ClampedArray(4 * w * h) });

export function cropped({ w, d }: SheetImage, x: number, y: number, width: number, height: number): SheetImage {
  const part = blank(width, height);
  for (let row = 0; row < height; row++) {
    const from = 4 * ((y + row) * w + x);
    part.d.set(d.subarray(from, from + 4 * width), 4 * row * width);
  }
  return part;
}

export function mirrored(image: SheetImage): SheetImage {
  const { w, h, d } = image;
  const turned = blank(w, h);
  for (let i = 0; i < w * h; i++) {
    const p = 4 * (i - (i % w) + w - 1 - (i % w));
    turned.d.set(d.subarray(p, p + 4), 4 * i);
  }
  return turned;
}

/** The largest thing in a picture, without whatever else lies about; nothing when the picture is empty. */
function cropBlob({ w, h, d }: SheetImage): SheetImage | null {
  const marks = new Uint8Array(w * h);
  for (let i = 0; i < marks.length; i++) marks[i] = (d[4 * i + 3] ?? 0) >= OPAQUE ? 1 : 0;
  const blob = largestBlob(groupsOf(marks, w));
  if (blob.length === 0) return null;
  const near = new Uint8Array(w * h);
  let [x0, x1, y0, y1] = [w, 0, h, 0];
  for (const i of blob) {
    const [x, y] = [i % w, Math.floor(i / w)];
    const [left, right] = [Math.max(0, x - RIM), Math.min(w, x + RIM + 1)];
    const [top, low] = [Math.max(0, y - RIM), Math.min(h, y + RIM + 1)];
    x0 = Math.min(x0, left);
    x1 = Math.max(x1, right);
    y0 = Math.min(y0, top);
    y1 = Math.max(y1, low);
    for (let row = top; row < low; row++) near.fill(1, row * w + left, row * w + right);
  }
  const piece = cropped({ w, h, d }, x0, y0, x1 - x0, y1 - y0);
  for (let i = 0; i < piece.w * piece.h; i++) {
    if (!near[(y0 + Math.floor(i / piece.w)) * w + x0 + (i % piece.w)]) piece.d.fill(0, 4 * i, 4 * i + 4);
  }
  return piece;
}

/** The things of a drawing that holds one in each cell of a grid, row by row. */
export async function cutGrid(
  url: string,
  columns: number,
  rows: number,
  longest: number,
): Promise<(SheetImage | null)[]> {
  const image = await loadSheetImage(url);
  keyBackground(image);
  const edge = (size: number, parts: number, i: number): number => Math.round((i * size) / parts);
  return Array.from({ length: columns * rows }, (_, i) => {
    const [column, row] = [i % columns, Math.floor(i / columns)];
    const [x, y] = [edge(image.w, columns, column), edge(image.h, rows, row)];
    const [right, low] = [edge(image.w, columns, column + 1), edge(image.h, rows, row + 1)];
    const thing = cropBlob(cropped(image, x, y, right - x, low - y));
    return thing && Math.max(thing.w, thing.h) > longest ? readPixels(fitted(paintPixels(thing), longest)) : thing;
  });
}

/** Where a hand holds a thing: in the middle of what is drawn so far down. */
export function gripPoint({ w, h, d }: SheetImage, share = 0.72): readonly [x: number, y: number] {
  const y = Math.round(share * h);
  let [sum, n] = [0, 0];
  for (let x = 0; x < w; x++) {
    if ((d[4 * (y * w + x) + 3] ?? 0) < OPAQUE) continue;
    sum += x;
    n++;
  }
  return [n ? sum / n : w / 2, y];
}

/** A picture's place in the texture; `v` counts from below. */
export type Rect = readonly [u0: number, v0: number, u1: number, v1: number];

export function packSprites(
  pictures: readonly SheetImage[],
  widest = WIDEST,
): { readonly tex: DataTexture; readonly rects: readonly Rect[] } {
  let [x, y, tallest, width] = [GAP, GAP, 0, 0];
  const places = pictures.map(({ w, h }) => {
    if (x + w + GAP > widest && x > GAP) {
      y += tallest + GAP;
      x = GAP;
      tallest = 0;
    }
    const place = [x, y] as const;
    x += w + GAP;
    tallest = Math.max(tallest, h);
    width = Math.max(width, x);
    return place;
  });
  const atlas = blank(width, y + tallest + GAP);
  const rects = pictures.map(({ w, h, d }, i): Rect => {
    const [left, top] = places[i] ?? [0, 0];
    for (let row = 0; row < h; row++) {
      atlas.d.set(d.subarray(4 * row * w, 4 * (row + 1) * w), 4 * ((top + row) * atlas.w + left));
    }
    return [left / atlas.w, 1 - (top + h) / atlas.h, (left + w) / atlas.w, 1 - top / atlas.h];
  });
  bleed(atlas, 0, 0, atlas.w, atlas.h);
  return { tex: pixelTexture(atlas), rects };
}

export const BLANK = blank(1, 1);
