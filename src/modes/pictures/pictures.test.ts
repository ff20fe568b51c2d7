/*
 * Checks the seam, horizon, GIF and file choice rules on small inputs made in code, without a
 * canvas or real files.
 */
import { expect, test } from 'vitest';
import { sceneryFiles } from './island';
import { gifSteps, horizonIn, seamsIn } from './pictures';
import type { SheetImage } from './pixels';

function painted(w: number, h: number, gray: (x: number, y: number) => number): SheetImage {
  const d = new Uint8ClampedArray(4 * w * h).fill(255);
  // Only the three colour bytes are overwritten, so the alpha of 255 from the first fill stays and
  // every pixel is opaque.
  for (let i = 0; i < w * h; i++) d.fill(gray(i % w, Math.floor(i / w)), 4 * i, 4 * i + 3);
  return { w, h, d };
}

test('a tile has a seam where its ends are strangers to each other', () => {
  // The wave's period equals the width of 128, so the last column leads smoothly into the first.
  // The ramp 2 * x ends at 254 beside a 0, which is a seam.
  const wave = (x: number): number => 128 + 100 * Math.sin((2 * Math.PI * x) / 128);
  expect(seamsIn(painted(128, 128, wave))).toEqual({ across: false, down: false });
  expect(seamsIn(painted(128, 128, (x) => 2 * x))).toEqual({ across: true, down: false });
  expect(seamsIn(painted(128, 128, (_, y) => 2 * y))).toEqual({ across: false, down: true });
});

test('the horizon is where the sky ends, or a quarter up when it has none', () => {
  // The share counts from the bottom: the sky fills 160 of 256 rows, which leaves 0.375 below it.
  expect(horizonIn(painted(64, 256, (_, y) => (y < 160 ? 200 : 90)))).toBeCloseTo(1 - 160 / 256);
  expect(horizonIn(painted(64, 256, (_, y) => 255 - y / 2))).toBe(0.25);
});

test('a long GIF keeps at most 32 frames, and they last as long as all of them', () => {
  // 100 frames over 32 places is 3.125, rounded up to steps of 4, which makes 25 steps.
  expect(gifSteps(100).slice(0, 2)).toEqual([[0, 4], [4, 4]]); // biome-ignore format: one row
  for (const count of [2, 32, 33, 100, 101]) {
    const steps = gifSteps(count);
    expect(steps.length).toBeLessThanOrEqual(32);
    expect(steps.reduce((sum, [, lasts]) => sum + lasts, 0)).toBe(count);
  }
});

test('of several pictures of a layer the one that moves most is shown', () => {
  // Deniz.mp4 differs in case and stands between the others, so neither spelling nor order
  // decides.
  const found = sceneryFiles({ 'm/deniz.webp': 'a', 'm/Deniz.mp4': 'b', 'm/deniz.gif': 'c', 'm/kum.png': 'd' });
  expect([found.get('deniz')?.url, found.get('kum')?.url, found.get('gok')]).toEqual(['b', 'd', undefined]);
});
