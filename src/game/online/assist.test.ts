import { beforeEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { assistAsk, assistHelp, payChest, payScout } from './assist';

let city: City;
let realm: City;

beforeEach(() => {
  city = newCity(1);
  realm = newCity(2, 1);
  city.realm = realm;
  city.treasury = 1e6;
});

function build(left: number): void {
  city.plots[3] = { type: 'inn', level: 1, revenue: 0, builtAt: 0, build: { end: city.time + left, to: 2 } };
}

it.each([
  [100_000, 1000],
  [400, 60],
  [300, 60],
])('a helper cuts a build of %d s by %d s, once it is registered', (left, cut) => {
  build(left);
  expect(assistHelp(city, 3, 7, 'Ada')).toBe('gone');
  expect(assistAsk(city, 3, 7)).toEqual(['inn', 2, left]);
  expect(assistHelp(city, 3, 8, 'Ada')).toBe('gone');
  expect(assistHelp(city, 3, 7, 'Ada')).toEqual([cut, left - cut]);
  expect(city.plots[3]?.build?.end).toBe(city.time + left - cut);
});

it('help is asked for once a build, also when the request has ended before it', () => {
  build(9000);
  assistAsk(city, 3, 7);
  expect(assistAsk(city, 3, 8)).toBe('dup');
  build(9000);
  expect(assistAsk(city, 3, 8)).toEqual(['inn', 2, 9000]);
});

it('nobody is asked to help with the last minutes, or with nothing', () => {
  build(299);
  expect(assistAsk(city, 3, 7)).toBe('short');
  expect(assistAsk(city, 4, 7)).toBe('nobuild');
  expect(assistAsk(city, 400, 7)).toBe('nobuild');
});

it('a scout sees as far as the tower in the New Realm reaches', () => {
  expect(payScout(city, 5, 200, 'Foe')).toBe(t('scout.err.tower'));
  Object.assign(realm.plots[4] ?? {}, { type: 'lookout', level: 7 });
  expect(payScout(city, 5, 200, 'Foe')).toEqual([200, 5]);
  expect(city).toMatchObject({ treasury: 1e6 - 200, income: { spent: 200 } });
  city.treasury = 100;
  expect(payScout(city, 5, 200, 'Foe')).toBe(t('war.err.gold', { n: 200 }));
});

it('a gift to the alliance follows the richer city, and has a least price', () => {
  const minute = (tax: number) => ({ tax, shop: 0, service: 0, spent: 0, upkeep: 0 });
  city.incomeHist = [minute(50)];
  expect(payChest(city, city, 240, 'wch')).toBe(24_000);
  realm.incomeHist = [minute(300)];
  expect(payChest(city, city, 60, 'bn')).toBe(18_000);
  expect(payChest(city, realm, 60, 'bn')).toBe(t('war.err.gold', { n: 18_000 }));
  expect(payChest(city, city, 61, 'bn')).toBe(t('net.cmd.bad'));
  expect(city.treasury).toBe(1e6 - 42_000);
});
