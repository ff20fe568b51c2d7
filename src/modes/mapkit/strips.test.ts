/*
 * Draws all strips of one sheet with a pen that only records rectangles, then checks that the
 * clipped parts start at or before the left edge, join without a gap and reach the right edge.
 */
import { expect, test } from 'vitest';
import { cutStrips, drawStrip } from './strips';

test('wherever the map is moved and zoomed to, its strips cover the screen side by side', () => {
  const strips = cutStrips({ w: 2100, h: 840, x0: -120, y0: -130, cell: 1.5 }, 144);
  const image = {} as ImageBitmap;
  // The remainders by 3 and by 4 bring every pair of zoom and pixel density within twelve rounds.
  for (let n = 1; n <= 400; n++) {
    // At round numbers the border between two strips often falls on the middle of a pixel.
    const view = { cx: 1200 + n, cy: 500, scale: n % 3 ? 0.39 : 2.6, w: 844, h: 390, dpr: [1, 1.5, 2, 3][n % 4] ?? 1 };
    // Strips off the screen add to neither list, so an index means the same strip in both.
    const shown: [left: number, right: number][] = [];
    const drawn: [left: number, right: number][] = [];
    const pen = {
      save() {},
      beginPath() {},
      clip() {},
      restore() {},
      rect: (x: number, _y: number, w: number) => shown.push([x, x + w]),
      drawImage: (_: unknown, x: number, _y: number, w: number) => drawn.push([x, x + w]),
    };
    for (const strip of strips) drawStrip(pen as unknown as CanvasRenderingContext2D, view, strip, image);
    let at = 0;
    shown.forEach(([left, right], i) => {
      if (i) expect(left).toBeCloseTo(at, 6);
      else expect(left).toBeLessThanOrEqual(0);
      at = right;
      // There is something to see on all of it.
      expect(drawn[i]?.[0]).toBeLessThanOrEqual(left);
      expect(drawn[i]?.[1]).toBeGreaterThanOrEqual(right);
    });
    expect(at).toBeGreaterThanOrEqual(view.w);
  }
});
