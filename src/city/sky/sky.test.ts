import { Color } from 'three';
import { expect, test } from 'vitest';
import { DEGREE } from '../../core/math';
import { skyColorsAt } from './sky';

const SKY = new Color(0x9cc8e8);
const HEMI = new Color(0xdbe8ff);

test('noon and midnight stand at the ends of the day, and nothing lies beyond them', () => {
  const noon = skyColorsAt(1.4, false, SKY, HEMI);
  expect(noon).toMatchObject({ near: 200, far: 480, sunI: 2.1 });
  expect(noon.elev).toBeCloseTo(64 * DEGREE);
  expect(noon.hor.getHex()).toBe(SKY.clone().lerp(new Color(0xe9eff2), 0.28).getHex());
  const midnight = skyColorsAt(-1, false, SKY, HEMI);
  expect(midnight.elev).toBeCloseTo(42 * DEGREE);
  expect([midnight.zen.getHex(), midnight.hor.getHex()]).toEqual([0x0d1633, 0x2c3a5e]);
});

test('mornings are rosier than evenings of the same light', () => {
  const evening = skyColorsAt(0.2, false, SKY, HEMI).hor.clone();
  const morning = skyColorsAt(0.2, true, SKY, HEMI).hor;
  const tinted = evening.clone().lerp(new Color(0xeab0b6), 0.4 * 0.7914);
  expect(morning.r).toBeCloseTo(tinted.r, 3);
  expect(morning.b).toBeCloseTo(tinted.b, 3);
});
