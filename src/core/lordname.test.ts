/*
 * Checks that a suggested name is either valid or empty.
 */
import { expect, test } from 'vitest';
import { fittingName, isName } from './lordname';

// Ümit's is cut to 16 signs after space and hyphen go.
test.each([
  ['Şahin', 'Şahin'],
  ['S\u0327ahin', 'Şahin'],
  ['José María', 'JoseMaria'],
  ['Ümit İğdeli-Çağlayan', 'ÜmitİğdeliÇağlay'],
  ['李小龍 🐉', ''],
])('%s is suggested as %s', (own, fitting) => {
  expect(fittingName(own)).toBe(fitting);
  expect(isName(fitting)).toBe(fitting !== '');
});
