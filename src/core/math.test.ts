import { expect, test } from 'vitest';
import { fastAtan2, fastSin, PI, wrapAngle } from './math';

test('the fixed polynomials stay close to the true functions', () => {
  for (let a = -PI; a <= PI; a += 0.01) {
    expect(Math.abs(fastSin(a) - Math.sin(a))).toBeLessThan(1e-6);
    expect(Math.abs(wrapAngle(fastAtan2(Math.sin(a), Math.cos(a)) - a))).toBeLessThan(1e-4);
  }
  expect(wrapAngle(PI)).toBeCloseTo(-PI, 12);
});
