/*
 * Draws a table of strokes into one row of square canvas cells and hands it out as a single
 * texture, made on the first call and shared afterwards. Strokes are given in fractions of a cell,
 * so the cell size can change without touching the glyphs. Without a drawing context the strip has
 * its size but stays blank.
 */
import { CanvasTexture, type Texture } from 'three';

/** Eight glyphs side by side, white on nothing. */

type Stroke = readonly [x0: number, y0: number, x1: number, y1: number];

// biome-ignore format: one glyph a line
const GLYPHS: readonly (readonly Stroke[])[] = [
  [[0.5, 0.14, 0.5, 0.86], [0.5, 0.3, 0.76, 0.16], [0.5, 0.5, 0.76, 0.36]],
  [[0.34, 0.14, 0.34, 0.86], [0.34, 0.14, 0.68, 0.32], [0.68, 0.32, 0.34, 0.5], [0.34, 0.5, 0.7, 0.86]],
  [[0.5, 0.14, 0.28, 0.44], [0.28, 0.44, 0.5, 0.72], [0.5, 0.14, 0.72, 0.44], [0.72, 0.44, 0.5, 0.72], [0.5, 0.72, 0.28, 0.88], [0.5, 0.72, 0.72, 0.88]],
  [[0.5, 0.14, 0.5, 0.86], [0.28, 0.28, 0.72, 0.56], [0.72, 0.28, 0.28, 0.56]],
  [[0.3, 0.14, 0.3, 0.86], [0.7, 0.14, 0.7, 0.86], [0.3, 0.26, 0.7, 0.56], [0.7, 0.26, 0.3, 0.56]],
  [[0.5, 0.14, 0.5, 0.86], [0.5, 0.48, 0.26, 0.24], [0.5, 0.48, 0.74, 0.24]],
  [[0.32, 0.16, 0.68, 0.5], [0.68, 0.5, 0.32, 0.84]],
  [[0.28, 0.16, 0.72, 0.84], [0.72, 0.16, 0.28, 0.84]],
];
const CELL = 64;

/**
 * Users divide the horizontal texture coordinate by this, so it must match the number of cells
 * drawn.
 */
export const RUNE_COUNT = GLYPHS.length;

let strip: Texture | undefined;

export function runeStripTexture(): Texture {
  if (strip) return strip;
  const canvas = document.createElement('canvas');
  canvas.width = CELL * GLYPHS.length;
  canvas.height = CELL;
  const pen = canvas.getContext('2d');
  if (pen) {
    Object.assign(pen, {
      strokeStyle: '#fff',
      shadowColor: '#fff',
      shadowBlur: 7,
      lineWidth: 6,
      lineCap: 'round',
      lineJoin: 'round',
    });
    GLYPHS.forEach((strokes, cell) => {
      for (const [x0, y0, x1, y1] of strokes) {
        pen.beginPath();
        // In cell 2 a stroke starting at 0.5 begins at pixel 2.5 × 64 = 160.
        pen.moveTo((cell + x0) * CELL, y0 * CELL);
        pen.lineTo((cell + x1) * CELL, y1 * CELL);
        pen.stroke();
      }
    });
  }
  strip = new CanvasTexture(canvas);
  return strip;
}
