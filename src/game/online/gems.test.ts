import { beforeEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import { COSMETIC_IDS } from '../../core/tables/cosmetics';
import { SKIN_INDEX } from '../../core/tables/skins';
import type { City } from '../../core/types/city';
import { finishBuilds } from '../town/builds';
import { endBuilder, type GemSpend, hurryQuote, spendGems } from './gems';

const WEEK = 1_800_000_000_000;
const CORAL = COSMETIC_IDS.indexOf('keep.coral');
let root: City;
beforeEach(() => {
  root = newCity(5);
  root.realm = newCity(6, 1);
  root.plots[0] = { type: 'townhall', level: 6, revenue: 0, builtAt: 0 };
  root.plots[3] = { type: 'inn', level: 1, revenue: 0, builtAt: 0, build: { end: 601, to: 2 } };
});

it.each<[GemSpend, number, number, string]>([
  ['finish', 4, 99, 'game.actions.noBuild'],
  ['finish', 3, 10, 'gem.err.price'],
  ['builder', WEEK, 299, 'gem.err.price'],
  ['builder', Number.NaN, 300, 'net.cmd.bad'],
  ['skin', 999, 500, 'net.cmd.bad'],
  ['skin', SKIN_INDEX['mage.cosmos'] ?? 0, 499, 'gem.err.price'],
  ['cos', 0, 999, 'net.cmd.bad'],
  ['cos', CORAL, 399, 'gem.err.price'],
  ['kkLook', 1, 300, 'net.cmd.bad'],
])('refuses %s %d for %d gems', (kind, value, paid, key) => {
  const before = JSON.stringify(root);
  expect(spendGems(root, root, kind, value, paid)).toBe(t(key));
  expect(JSON.stringify(root)).toBe(before);
});

it('charges for the minutes that a build still takes, not for those gone by since', () => {
  root.time = 300;
  expect(spendGems(root, root, 'finish', 3, 11)).toEqual({ used: 6 });
  finishBuilds(root);
  expect(root.plots[3]?.level).toBe(2);
});

it('sells looks once', () => {
  const skin = SKIN_INDEX['mage.time'] ?? 0;
  expect(spendGems(root, root, 'skin', skin, 200)).toEqual({ used: 200 });
  expect(spendGems(root, root, 'skin', skin, 200)).toBe(t('skin.err.have'));
  expect(spendGems(root, root, 'cos', CORAL, 400)).toEqual({ used: 400 });
  expect(spendGems(root, root, 'cos', CORAL, 400)).toBe(t('tok.err.owned'));
  const owned = { own: ['keep.coral'], skins: ['mage.time'] };
  expect([root.cosm, root.realm?.cosm]).toMatchObject([owned, owned]);
});

it('hires a builder for a while', () => {
  const hire = (city: City) => spendGems(root, city, 'builder', WEEK, 300);
  expect(hire(root.realm ?? root)).toBe(t('gem.err.builderHall', { name: 'Castle', n: 6 }));
  expect(hire(root)).toEqual({ used: 300 });
  expect(hire(root)).toBe(t('gem.err.builderOn'));
  endBuilder(root, WEEK - 1);
  expect(root.xb).toBe(WEEK);
  endBuilder(root, WEEK);
  expect(root.xb).toBeUndefined();
});

it('hurries marches, but leaves the target of a raid his ten minutes', () => {
  const min = MINUTE_MS;
  expect(hurryQuote(60 * min, 'gem', false)).toEqual({ left: 30 * min, saved: 30 * min, cost: 30 });
  expect(hurryQuote(20 * min, 'm30', false)).toEqual({ left: 0, saved: 20 * min, cost: 0 });
  expect(hurryQuote(15 * min, 'm50', true)).toEqual({ left: 10 * min, saved: 5 * min, cost: 0 });
  expect(hurryQuote(10 * min, 'm30', true)).toBeNull();
  expect(hurryQuote(min, 'gem', false)).toBeNull();
});
