/*
 * Runs the sky's colours through `inTwilight` and checks the outcome: untouched at noon, afternoon
 * and midnight, smooth in between, and with believable colours on grass and snow while the sun is
 * low.
 */
import { Color } from 'three';
import { expect, test } from 'vitest';
import { skyColorsAt } from './sky';
import { inTwilight } from './twilight';

const SKY = new Color(0x9cc8e8);
const HEMI = new Color(0xdbe8ff);
const lightAt = (daylight: number, rosy = false) => inTwilight(skyColorsAt(daylight, rosy, SKY, HEMI), daylight, rosy);
/** What the sun and the light in the shadows make of something. */
const lit = (thing: Color, daylight: number, rosy: boolean): Color => {
  const { sun, sunI, hemiSky, hemiI, elev } = lightAt(daylight, rosy);
  // The sine of the height is the share of sunlight that falls on level ground. Cloning matters,
  // as `inTwilight` reuses its colours on the next call.
  const light = sun
    .clone()
    .multiplyScalar(sunI * Math.sin(elev))
    .add(hemiSky.clone().multiplyScalar(hemiI));
  return light.multiply(thing);
};

test.each([
  ['noon', 1],
  ['the afternoon', 0.85],
  ['midnight', 0],
])('%s keeps the light of its sky', (_, daylight) => {
  // `toBe` compares identity: the very record of `skyColorsAt` must come back, not an equal copy.
  expect(lightAt(daylight)).toBe(skyColorsAt(daylight, false, SKY, HEMI));
});

test('the low sun leaves lawns green, shadows are blue, and the light never jumps', () => {
  const lawn = new Color(0x6f9a4a);
  const { sun, hemiSky } = lightAt(0.4);
  expect(lawn.g * sun.g).toBeGreaterThan(lawn.r * sun.r);
  expect(hemiSky.b).toBeGreaterThan(2 * hemiSky.r);
  for (const rosy of [false, true]) {
    const brightness = Array.from({ length: 401 }, (_, i) => {
      const { sun: color, sunI, hemiI } = lightAt(i / 400, rosy);
      return sunI * (color.r + color.g + color.b) + hemiI;
    });
    // `slice(1)` shifts the list by one, so `brightness[i]` is the sample before `now`.
    brightness.slice(1).forEach((now, i) => {
      expect(Math.abs(now - (brightness[i] ?? 0))).toBeLessThan(0.4);
    });
  }
});

test('in a rosy light snow is nearly white, in a golden one it would be sand', () => {
  const snow = new Color(0xe6eef6);
  const { r, g, b } = lit(snow, 0.37, true);
  expect(r).toBeGreaterThan(g);
  expect(Math.min(g, b)).toBeGreaterThan(0.75 * r);
  const sand = lit(snow, 0.37, false);
  expect(sand.b).toBeLessThan(0.75 * sand.r);
});
