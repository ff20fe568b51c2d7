import { afterEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import {
  callLich,
  isFridayKey,
  LICH_HEROES,
  LICH_LEVEL,
  lichComes,
  lichError,
  lichKeyNow,
  nextLichWindow,
} from './lich';

const zone = process.env.TZ;
afterEach(() => {
  if (zone === undefined) delete process.env.TZ;
  else process.env.TZ = zone;
});

function grownCity(): City {
  const city = newCity(2);
  Object.assign(city.plots[0] ?? {}, { level: 2 });
  for (let i = 0; i < 2; i++) city.heroes.push(newHero(city, 1, 'mage'));
  return city;
}

it.each([
  ['2026-01-02', true],
  ['2026-01-01', false],
  ['2026-02-30', false],
  ['2026-1-2', false],
  ['', false],
])('%j names a Friday: %s', (key, friday) => {
  expect(isFridayKey(key)).toBe(friday);
});

it('comes once a week, to a city that can face him', () => {
  const city = grownCity();
  expect(lichError(newCity(2), '2026-01-02')).toBe(t('daily.err.lichReq', { hall: 2, heroes: 5 }));
  expect(callLich(city, '2026-01-03')).toBe(t('daily.err.lichDay'));
  expect(callLich(city, '2026-01-02')).toBeUndefined();
  expect(callLich(city, '2026-01-02')).toBe(t('daily.err.lichDone'));
  expect(callLich(city, '2026-01-09')).toBe(t('daily.err.lichBusy'));
  Object.assign(city.worldBoss.lich ?? {}, { st: 3 });
  expect(callLich(city, '2026-01-09')).toBeUndefined();
});

it('waits until those whom the night has brought have learned something', () => {
  const city = grownCity();
  while (city.heroes.length < LICH_HEROES) city.heroes.push(newHero(city, LICH_LEVEL - 1, 'mage'));
  expect(lichComes(city)).toBe(false);
  for (const hero of city.heroes) hero.level = LICH_LEVEL;
  expect(lichComes(city)).toBe(true);
});

it.each(['America/Los_Angeles', 'Europe/Istanbul', 'Pacific/Auckland'])('keeps the player’s Friday in %s', (place) => {
  process.env.TZ = place;
  const city = grownCity();
  const at = (day: number, hour: number) => new Date(2026, 0, day, hour, 30).getTime();
  expect(lichKeyNow(at(2, 19))).toBeNull();
  expect(lichKeyNow(at(2, 23))).toBeNull();
  expect(lichKeyNow(at(3, 21))).toBeNull();
  for (const hour of [20, 22]) expect(lichKeyNow(at(2, hour))).toBe('2026-01-02');
  expect(lichError(city, lichKeyNow(at(2, 22)) ?? '')).toBeUndefined();
  expect(nextLichWindow(at(2, 22))).toEqual({
    from: at(2, 20) - 1_800_000,
    to: at(2, 23) - 1_800_000,
    key: '2026-01-02',
  });
  expect(nextLichWindow(at(2, 23)).key).toBe('2026-01-09');
  expect(nextLichWindow(at(3, 1)).key).toBe('2026-01-09');
});
