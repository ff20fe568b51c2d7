/*
 * Checks inEvening on top of the real skyColorsAt, with one fixed day sky, at single hours and
 * across the whole range of daylight.
 */
import { Color } from 'three';
import { expect, test } from 'vitest';
import { inEvening } from './evening';
import { skyColorsAt } from './sky';

const SKY = new Color(0x9cc8e8);
const HEMI = new Color(0xdbe8ff);
const lightAt = (daylight: number, rising = false) =>
  inEvening(skyColorsAt(daylight, rising, SKY, HEMI), daylight, rising);

test.each([
  ['noon', 1, false],
  ['the afternoon', 0.85, false],
  ['dawn', 0.34, true],
  ['midnight', 0, false],
])('%s keeps the light of its sky', (_, daylight, rising) => {
  // toBe asks for the very same object, so an untouched sky may not even be copied.
  expect(lightAt(daylight, rising)).toBe(skyColorsAt(daylight, rising, SKY, HEMI));
});

test('the low sun leaves lawns green, shadows are blue, and the light never jumps', () => {
  const lawn = new Color(0x6f9a4a);
  const { sun, hemiSky } = lightAt(0.4);
  expect(lawn.g * sun.g).toBeGreaterThan(lawn.r * sun.r);
  expect(hemiSky.b).toBeGreaterThan(2 * hemiSky.r);
  const brightness = Array.from({ length: 401 }, (_, i) => {
    const { sun: color, sunI, hemiI } = lightAt(i / 400);
    return sunI * (color.r + color.g + color.b) + hemiI;
  });
  // The slice shifts the list by one, so brightness[i] is the sample just before now, 1/400 of
  // daylight away.
  brightness.slice(1).forEach((now, i) => {
    expect(Math.abs(now - (brightness[i] ?? 0))).toBeLessThan(0.3);
  });
});
