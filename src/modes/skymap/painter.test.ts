/*
 * Holds the painter to pixels that follow from the job alone, however the work is cut up in time
 * or space. Small pictures are painted in full and compared byte by byte or by their alpha, and
 * the hash and the lookup of bodies beneath them are checked directly.
 */
import { expect, test } from 'vitest';
import { drawnSky, type SkyIsle } from '../../core/map/isles';
import { PAINT_AREA } from './areas';
import { latticeHash } from './lattice';
import { cellBodies, PAINT_BODIES, SHADOW_EDGE } from './layout';
import { IslePainter, type SkyPaintJob } from './painter';

function paint(job: SkyPaintJob, budget = Number.POSITIVE_INFINITY): Uint8ClampedArray {
  const painter = new IslePainter(job);
  // An endless budget finishes in one call, while a budget of 0 does a single row per call.
  while (!painter.done) painter.step(budget);
  return painter.px;
}

const keep = drawnSky().keeps[0] as SkyIsle;
/** The front of the great keep: grass above, hanging rock below. */
const AREA = { w: 60, h: 80, x0: keep.x - 60, y0: keep.y + 60, cell: 2 };

test('the lattice gives the same chances everywhere', () => {
  expect(latticeHash(0, 0, 0)).toBe(0);
  // A pinned value: another hash would change every pattern drawn from it.
  expect(latticeHash(1, 2, 3)).toBe(150282087 / 2 ** 32);
});

test('pictures painted in bands, or in slices, equal the whole', () => {
  const whole = paint(AREA);
  expect(paint(AREA, 0)).toEqual(whole);
  // One row more above, as for the map; the cut goes through the hanging rock.
  for (const cut of [20, 60]) {
    // For cut 20 the band starts at row 19 of the whole. That extra row is left out of the
    // comparison, since a picture's first row has no row above to take light and outlines from.
    const y0 = AREA.y0 + (cut - 1) * AREA.cell;
    const band = paint({ ...AREA, y0, h: AREA.h - cut + 1 });
    expect(band.subarray(4 * AREA.w)).toEqual(whole.subarray(4 * AREA.w * cut));
  }
});

test('the picture fades out at the border of the sky, and only there', () => {
  const corner = { w: 40, h: 1, x0: PAINT_AREA.x0, y0: 700, cell: 2 };
  // Alpha of pixels 0, 20 and 39, whose centres lie 1, 41 and 79 units from the western border;
  // the fade ends at 60.
  const alpha = (px: Uint8ClampedArray): number[] => [3, 4 * 20 + 3, 4 * 39 + 3].map((i) => px[i] as number);
  const [outer, middle, inner] = alpha(paint({ ...corner, edge: true })) as [number, number, number];
  expect(outer).toBeLessThan(5);
  expect(middle).toBeGreaterThan(outer);
  expect(inner).toBe(255);
  expect(alpha(paint(corner))).toEqual([255, 255, 255]);
});

test('every body is found from every point that it touches', () => {
  PAINT_BODIES.forEach(({ x, y, rho }, id) => {
    // Just short of the full reach, so that rounding cannot push a corner outside.
    const reach = rho + SHADOW_EDGE - 0.01;
    for (const [dx, dy] of [
      [0, 0],
      [reach, reach],
      [-reach, reach],
      [reach, -reach],
      [-reach, -reach],
    ] as const) {
      expect(cellBodies(x + dx, y + dy)).toContain(id);
    }
  });
  expect(cellBodies(PAINT_AREA.x0 - 1, 700)).toEqual([]);
});
