import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { toldMinutes } from './told';

test.each([
  ['the pace goes up and down', [7, 7.9, 6, 7], [400, 400, 400, 400], [5, 5, 5, 5]],
  ['it takes far longer after all, then it comes nearer', [7, 9.5, 8, 5], [400, 400, 400, 400], [5, 10, 10, 5]],
  ['he has spent what was there', [7, 7.9], [400, 600], [5, 10]],
])('a time that he has read stands as long as it is about right: %s', (_, minutes, missing, read) => {
  const city = newCity(1);
  expect(minutes.map((one, i) => toldMinutes(city, 'castle', one, missing[i]))).toEqual(read);
});
