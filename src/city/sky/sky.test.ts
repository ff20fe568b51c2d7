/*
 * Checks the sky's colours at and beyond both ends of the daylight range, and the daylight at
 * chosen hours of the clock.
 */
import { Color } from 'three';
import { expect, test } from 'vitest';
import { DEGREE } from '../../core/math';
import { daylightAt, skyColorsAt } from './sky';

const SKY = new Color(0x9cc8e8);
const HEMI = new Color(0xdbe8ff);

test('noon and midnight stand at the ends of the day, and nothing lies beyond them', () => {
  const noon = skyColorsAt(1.4, false, SKY, HEMI);
  expect(noon).toMatchObject({ near: 200, far: 480, sunI: 2.1 });
  expect(noon.elev).toBeCloseTo(64 * DEGREE);
  expect(noon.hor.getHex()).toBe(SKY.clone().lerp(new Color(0xe9eff2), 0.28).getHex());
  // This call refills the record that `noon` also points to, so noon has to be checked before it.
  const midnight = skyColorsAt(-1, false, SKY, HEMI);
  expect(midnight.elev).toBeCloseTo(42 * DEGREE);
  expect([midnight.zen.getHex(), midnight.hor.getHex()]).toEqual([0x0d1633, 0x2c3a5e]);
});

test.each([
  [12, 1, 1],
  [19, 0.3, 0.4],
  [20, 0.2, 0.3],
  [21.5, 0, 0.01],
  [0, 0, 0.01],
  [3, 0, 0.01],
  [5, 0.05, 0.15],
  [6, 0.35, 0.45],
  [8, 0.7, 0.8],
])('at %f o’clock it is between %f and %f light', (hour, least, most) => {
  // Turns hours into a phase: 12 gives 1.25, wrapped to 0.25, and 0 gives 0.75.
  const light = daylightAt((hour / 24 + 0.75) % 1);
  expect(light).toBeGreaterThanOrEqual(least);
  expect(light).toBeLessThanOrEqual(most);
});
