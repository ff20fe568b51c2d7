import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { priced, raise, stepTo } from './steps';

test.each([
  // Ten purses of level 10: of each 6,000 count, and a tenth of a percent more of that.
  ['bank', 3, '+60 a minute'],
  ['mining', 1, '+15% finds'],
  ['tavern', 3, undefined],
] as const)('the next level of the %s says what it brings', (type, level, adds) => {
  const city = newCity(3);
  city.heroes = Array.from({ length: 10 }, () => Object.assign(newHero(city, 10, 'warrior', 'normal'), { gold: 1e5 }));
  const plot = city.plots.findIndex((site, i) => i > 0 && !site.type);
  city.plots[plot] = { type, level, revenue: 0, builtAt: 0 };
  expect(raise(city, plot).adds).toBe(adds);
});

test('on a button nothing runs into the label: a price stands behind it, or what it brings in brackets', () => {
  const shown = (act: string, gain?: number, adds?: string): string =>
    priced({ ...stepTo('k', 'Raise Inn to 8', act, 1, { cost: 500 }), gain, adds }).replace(/<[^>]+>/g, '');
  expect([
    shown('focusPlot', undefined, '18 h a night'),
    shown('focusPlot', 3),
    shown('focusPlot'),
    shown('upgrade', 3, 'a night'),
    shown('upgrade', undefined, '18 h a night'),
  ]).toEqual([
    'Raise Inn to 8 (18 h a night)',
    'Raise Inn to 8 (+3%)',
    'Raise Inn to 8',
    'Raise Inn to 8 💰500 · +3% a night',
    'Raise Inn to 8 💰500 · 18 h a night',
  ]);
});
