import { expect, test } from 'vitest';
import { fmtNum, t } from './i18n';

test.each([
  [1500, '1,500'],
  [25_000, '25K'],
  [-12_500, '-12.5K'],
  [999_950, '1000K'],
  [1_230_000, '1.23M'],
  [9_999_999, '10M'],
  [12_340_000_000, '12.3B'],
])('%d is written %s', (value, text) => {
  expect(fmtNum(value)).toBe(text);
});

test('texts are filled from own values only', () => {
  expect(t('no.such.key {n}', { n: 12_345 })).toBe('no.such.key 12.3K');
  expect(t('constructor {toString}', {})).toBe('constructor {toString}');
});
