/*
 * Turns page pictures into canvases, raw RGBA pixels and textures, and back again. A file is
 * fetched, decoded and drawn to a canvas of limited size, from which readPixels takes a
 * SheetImage. Canvas rows run from the top and texture rows from the bottom, so pixelTexture and
 * texturePicture both pass through turnRows, which undoes itself when applied twice.
 */
import { DataTexture, LinearFilter, LinearMipmapLinearFilter, RGBAFormat, SRGBColorSpace } from 'three';
import { fitInto, SHEET_SIDE, type SheetImage } from './pixels';

/** Pictures of the page, the pixels of them, and the textures made of those. */

const ANISOTROPY = 4;

export function makeCanvas(w: number, h: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen) throw new Error('This browser gives no canvas to draw on.');
  return [canvas, pen];
}

export type Picture = HTMLCanvasElement | HTMLVideoElement | ImageBitmap | VideoFrame;

/**
 * The plain width and height of a video element are its layout attributes, so the size of the film
 * itself is read instead. Of the other kinds a VideoFrame has displayWidth, and canvases and
 * bitmaps have plain sizes in pixels.
 */
export function sizeOf(picture: Picture): [w: number, h: number] {
  if (picture instanceof HTMLVideoElement) return [picture.videoWidth, picture.videoHeight];
  return 'displayWidth' in picture ? [picture.displayWidth, picture.displayHeight] : [picture.width, picture.height];
}

/** A copy whose longer side is at most so long; a small picture keeps its size. */
export function fitted(picture: Picture, longest: number): HTMLCanvasElement {
  const [canvas, pen] = makeCanvas(...fitInto(longest, ...sizeOf(picture)));
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** It is unpacked beside the page, which an image element would hold up when it is drawn. */
export async function loadFitted(url: string, longest: number): Promise<HTMLCanvasElement> {
  const file = await fetch(url);
  if (!file.ok) throw new Error(`${url}: ${file.status}`);
  const picture = await createImageBitmap(await file.blob());
  const copy = fitted(picture, longest);
  // The bitmap's memory is released at once instead of waiting for garbage collection; the copy
  // has its own pixels by now.
  picture.close();
  return copy;
}

export function readPixels(canvas: HTMLCanvasElement): SheetImage {
  const { width: w, height: h } = canvas;
  const pen = canvas.getContext('2d');
  if (!pen) throw new Error('This canvas holds no picture.');
  return { w, h, d: pen.getImageData(0, 0, w, h).data };
}

export async function loadSheetImage(url: string): Promise<SheetImage> {
  return readPixels(await loadFitted(url, SHEET_SIDE));
}

export function paintPixels({ w, h, d }: SheetImage): HTMLCanvasElement {
  const [canvas, pen] = makeCanvas(w, h);
  // ImageData wants a clamped array of exactly 4 * w * h bytes, and the copy keeps the canvas work
  // apart from the caller's array.
  pen.putImageData(new ImageData(new Uint8ClampedArray(d), w, h), 0, 0);
  return canvas;
}

/** The 3D library counts rows from below. */
function turnRows(from: Uint8Array | Uint8ClampedArray, to: Uint8Array | Uint8ClampedArray, w: number): void {
  const row = 4 * w;
  // With w = 2 and three rows there are 24 bytes in rows of 8: the row at 0 goes to 24 - 8 - 0 =
  // 16, the one at 8 stays, and the one at 16 goes to 0. The two arrays must be different ones, or
  // rows would be overwritten before they are read.
  for (let at = 0; at < from.length; at += row) to.set(from.subarray(at, at + row), from.length - row - at);
}

/** What such a texture holds, as a picture. */
export function texturePicture({ image: { data, width, height } }: DataTexture): HTMLCanvasElement {
  const [canvas, pen] = makeCanvas(width, height);
  const picture = new ImageData(width, height);
  // Data of another type is not copied, and the picture then stays transparent.
  if (data instanceof Uint8Array) turnRows(data, picture.data, width);
  pen.putImageData(picture, 0, 0);
  return canvas;
}

export function pixelTexture({ w, h, d }: SheetImage): DataTexture {
  const rows = new Uint8Array(d.length);
  turnRows(d, rows, w);
  const texture = new DataTexture(rows, w, h, RGBAFormat);
  texture.colorSpace = SRGBColorSpace;
  texture.generateMipmaps = true;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.magFilter = LinearFilter;
  texture.anisotropy = ANISOTROPY;
  // Without this flag a DataTexture is never uploaded, and the mipmaps are made during that
  // upload.
  texture.needsUpdate = true;
  return texture;
}
