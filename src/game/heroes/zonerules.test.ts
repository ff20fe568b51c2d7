/*
 * Checks how a zone's mode, cap and picked ids together decide who may hunt there, with and
 * without the Crimson Moon. The tests change the city through the setters and then ask the same
 * questions as the game, so city and heroes are built anew before each one.
 */
import { beforeEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { setMoonRule, setZoneRule, zoneAllows, zoneFull, zonePick, zonePicks } from './zonerules';

const FAR = 7;
let city: City;
let hero: Hero;

beforeEach(() => {
  city = newCity(3);
  hero = newHero(city, 90, 'warrior');
  city.heroes = [hero, newHero(city, 90, 'mage')];
});

it('keeps only rules that say something', () => {
  expect(setZoneRule(city, 0, 1, 0)).toBe(t('zr.err.zone'));
  expect(setZoneRule(city, 2, 3, 15)).toBe(t('zr.err.mode'));
  expect(setZoneRule(city, 2, 0, 15)).toBe(t('zr.err.cap'));
  expect(city.zr).toBeUndefined();
  setZoneRule(city, 2, 2, 5);
  // The cap counts the newcomer too: 4 + 1 still fits into 5, while 5 + 1 doesn't.
  expect([zoneAllows(city, hero, 2), zoneFull(city, 2, 4), zoneFull(city, 2, 5)]).toEqual([false, false, true]);
  setZoneRule(city, 2, 0, 0);
  expect(city.zr).toBeUndefined();
});

it('lets picked heroes in, and forgets those who left at the next choice', () => {
  const [, other] = city.heroes;
  // The repeated id and the unknown 999 are both dropped before the list is stored.
  zonePick(city, 2, [hero.id, hero.id, 999, other?.id ?? 0]);
  setZoneRule(city, 2, 1, 0);
  expect(city.zr?.[2]).toEqual({ m: 1, ids: [hero.id, other?.id] });
  expect(zonePicks(city, hero, 2)).toBe(true);
  if (other) other.state = 'gone';
  zonePick(city, 2, city.zr?.[2]?.ids ?? []);
  expect(city.zr?.[2]?.ids).toEqual([hero.id]);
});

it('keeps the far grounds for picked heroes while the Crimson Moon is up', () => {
  expect(zoneAllows(city, hero, FAR)).toBe(true);
  Object.assign(city.zones[6] ?? {}, { moon: true });
  expect([zoneAllows(city, hero, FAR), zoneAllows(city, hero, 2)]).toEqual([false, true]);
  setMoonRule(city, false);
  expect(zoneAllows(city, hero, FAR)).toBe(true);
  setMoonRule(city, true);
  // A changed cap alone stores no mode, so the moon's default still asks for picked heroes.
  setZoneRule(city, FAR, 0, 5);
  expect(zoneAllows(city, hero, FAR)).toBe(false);
  for (const [mode, open] of [
    [2, false],
    [0, true],
  ] as const) {
    // The cap stays at 5, so mode 0 is taken as the lord's word on the moon and stored, which
    // opens the ground.
    setZoneRule(city, FAR, mode, 5);
    expect(zoneAllows(city, hero, FAR)).toBe(open);
  }
});
