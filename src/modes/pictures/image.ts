import { DataTexture, LinearFilter, LinearMipmapLinearFilter, RGBAFormat, SRGBColorSpace } from 'three';

/** Drawings as plain pixels, and the textures made of them. */

export interface SheetImage {
  readonly w: number;
  readonly h: number;
  /** Red, green, blue and alpha of each pixel, from the upper left. */
  readonly d: Uint8ClampedArray;
}

/** An alpha from which a pixel belongs to the figure. */
export const OPAQUE = 128;
const LONGEST_SIDE = 2048;
const ANISOTROPY = 4;
const BLEED_PASSES = 4;

export function makeCanvas(w: number, h: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error('This browser gives no canvas to draw on.');
  return [canvas, pen];
}

export async function loadPicture(url: string): Promise<HTMLImageElement> {
  const picture = new Image();
  picture.src = url;
  await picture.decode();
  return picture;
}

export type Picture = HTMLImageElement | HTMLCanvasElement | HTMLVideoElement | ImageBitmap | VideoFrame;

export function sizeOf(picture: Picture): [w: number, h: number] {
  if (picture instanceof HTMLImageElement) return [picture.naturalWidth, picture.naturalHeight];
  if (picture instanceof HTMLVideoElement) return [picture.videoWidth, picture.videoHeight];
  return 'displayWidth' in picture ? [picture.displayWidth, picture.displayHeight] : [picture.width, picture.height];
}

/** A copy whose longer side is at most so long; a small picture keeps its size. */
export function fitted(picture: Picture, longest: number): HTMLCanvasElement {
  const [w, h] = sizeOf(picture);
  const k = Math.min(1, longest / Math.max(1, w, h));
  const [canvas, pen] = makeCanvas(Math.max(1, Math.round(w * k)), Math.max(1, Math.round(h * k)));
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

export function readPixels(canvas: HTMLCanvasElement): SheetImage {
  const { width: w, height: h } = canvas;
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('This canvas holds no picture.');
  return { w, h, d: pen.getImageData(0, 0, w, h).data };
}

export async function loadSheetImage(url: string): Promise<SheetImage> {
  return readPixels(fitted(await loadPicture(url), LONGEST_SIDE));
}

export function paintPixels({ w, h, d }: SheetImage): HTMLCanvasElement {
  const [canvas, pen] = makeCanvas(w, h);
  pen.putImageData(new ImageData(new Uint8ClampedArray(d), w, h), 0, 0);
  return canvas;
}

/**
 * Gives the empty pixels next to a figure its colour, within one part of the picture, so that filtering and small
 * mipmaps find no black at its edge.
 */
export function bleed({ w, d }: SheetImage, x0: number, y0: number, width: number, height: number): void {
  const filled = new Uint8Array(width * height);
  const steps = [-1, 1, -width, width] as const;
  const pixel = (i: number): number => 4 * ((y0 + Math.floor(i / width)) * w + x0 + (i % width));
  let edge: number[] = [];
  for (let i = 0; i < filled.length; i++) if (d[pixel(i) + 3]) filled[i] = 1;
  for (let i = 0; i < filled.length; i++) if (filled[i]) edge.push(i);
  for (let pass = 0; pass < BLEED_PASSES; pass++) {
    const next = new Set<number>();
    for (const i of edge) {
      const x = i % width;
      if (x > 0 && !filled[i - 1]) next.add(i - 1);
      if (x < width - 1 && !filled[i + 1]) next.add(i + 1);
      if (i >= width && !filled[i - width]) next.add(i - width);
      if (i + width < filled.length && !filled[i + width]) next.add(i + width);
    }
    for (const i of next) {
      const x = i % width;
      let [r, g, b, n] = [0, 0, 0, 0];
      for (const step of steps) {
        const j = i + step;
        const beside = step === -1 ? x > 0 : step === 1 ? x < width - 1 : j >= 0 && j < filled.length;
        if (!beside || !filled[j]) continue;
        const p = pixel(j);
        r += d[p] ?? 0;
        g += d[p + 1] ?? 0;
        b += d[p + 2] ?? 0;
        n++;
      }
      const p = pixel(i);
      d[p] = r / n;
      d[p + 1] = g / n;
      d[p + 2] = b / n;
    }
    edge = [...next];
    for (const i of edge) filled[i] = 1;
  }
}

/** The 3D library counts rows from below. */
export function pixelTexture({ w, h, d }: SheetImage): DataTexture {
  const rows = new Uint8Array(d.length);
  for (let y = 0; y < h; y++) rows.set(d.subarray(4 * w * y, 4 * w * (y + 1)), 4 * w * (h - 1 - y));
  const texture = new DataTexture(rows, w, h, RGBAFormat);
  texture.colorSpace = SRGBColorSpace;
  texture.generateMipmaps = true;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.magFilter = LinearFilter;
  texture.anisotropy = ANISOTROPY;
  texture.needsUpdate = true;
  return texture;
}
