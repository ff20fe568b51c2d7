/*
 * Checks bonuses for neither, either and both keeps, one with a floating-point rest.
 */
import { expect, it } from 'vitest';
import { keepBannerKinds } from './castledress';

it.each([
  [0, []],
  [0.05, [1]],
  [0.1, [0]],
  [0.15000000000000002, [0, 1]],
])('a bonus of %s stands for the keeps %j', (bonus, keeps) => {
  expect(keepBannerKinds(bonus)).toEqual(keeps);
});
