import type { Pixels } from './paintpool';

/** Small steps between pixels, canvases and stored pictures. */

export function canvas(w: number, h: number): HTMLCanvasElement {
  const made = document.createElement('canvas');
  made.width = w;
  made.height = h;
  return made;
}

export function picture(px: Pixels, w: number, h: number): HTMLCanvasElement {
  const made = canvas(w, h);
  made.getContext('2d')?.putImageData(new ImageData(px, w, h), 0, 0);
  return made;
}

/**
 * Nothing when the browser can't encode it; at full quality nothing of the picture is lost. Browsers write WebP beside the
 * page, which stops for a PNG.
 */
export const encoded = (image: HTMLCanvasElement, quality = 1): Promise<Blob | null> =>
  new Promise((done) => image.toBlob(done, 'image/webp', quality));

/** Nothing when there is no picture or it is broken. */
export async function decoded(blob: Blob | null): Promise<ImageBitmap | null> {
  return blob && (await createImageBitmap(blob).catch(() => null));
}
