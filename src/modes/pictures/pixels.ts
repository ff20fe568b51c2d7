/** Drawings as plain pixels, for the page and for its workers. */

export interface SheetImage {
  readonly w: number;
  readonly h: number;
  /** Red, green, blue and alpha of each pixel, from the upper left. */
  readonly d: Uint8ClampedArray;
}

/** An alpha from which a pixel belongs to the figure. */
export const OPAQUE = 128;

/** The longest side at which a sheet is read. */
export const SHEET_SIDE = 2048;
const BLEED_PASSES = 4;

/** The size of a copy whose longer side is at most so long; a small picture keeps its own. */
export function fitInto(longest: number, w: number, h: number): [w: number, h: number] {
  const k = Math.min(1, longest / Math.max(1, w, h));
  return [Math.max(1, Math.round(w * k)), Math.max(1, Math.round(h * k))];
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
