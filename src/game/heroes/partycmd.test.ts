import { beforeEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { dispatchCommand, packOrder } from '../orders/commands';
import { addMedals, dropParty, kickFromParty, leadParty, makeParty, upgradeHearth } from './partycmd';

let city: City;

beforeEach(() => {
  city = newCity(3);
  city.heroes = Array.from({ length: 4 }, () => newHero(city, 10, 'warrior'));
  Object.assign(city.plots[5] ?? {}, { type: 'lodge', level: 1 });
});

it('forms a party in the order given, which ends with its last but one member', () => {
  const [a = 0, b = 0, c = 0, d = 0] = city.heroes.map(({ id }) => id);
  expect(makeParty(city, [a, a])).toBe(t('party.err.few', { n: 2 }));
  expect(makeParty(city, [a, b, c, d])).toBe(t('party.err.many', { n: 3 }));
  expect(makeParty(city, [a, 999])).toBe(t('party.err.hero'));
  expect(makeParty(city, [b, a])).toBeUndefined();
  const id = city.parties?.[0]?.id ?? -1;
  expect(city.parties).toMatchObject([{ ids: [b, a], lord: true }]);
  expect(leadParty(city, id, c)).toBe(t('party.err.hero'));
  leadParty(city, id, a);
  expect(city.parties?.[0]?.ids).toEqual([a, b]);
  const lines = city.log.length;
  expect(kickFromParty(city, id, b)).toBeUndefined();
  expect([city.parties, city.log.length]).toEqual([undefined, lines]);
  expect(dropParty(city, id)).toBe(t('party.err.none'));
});

it('refuses one hero more than the greatest party holds, and leaves nobody out', () => {
  city.heroes = Array.from({ length: 7 }, () => newHero(city, 10, 'warrior'));
  Object.assign(city.plots[5] ?? {}, { level: 9 });
  city.ocak = { n: 0, got: 40, sz: 1 };
  const heroes = city.heroes.map(({ id }) => id);
  expect(dispatchCommand(city, 0, 'ptMake', packOrder('ptMake', { heroes }))).toBe(t('party.err.many', { n: 6 }));
});

it('sells each upgrade of the hearth for medals until it is complete', () => {
  expect(upgradeHearth(city, 'constructor')).toBe(t('party.err.none'));
  expect(upgradeHearth(city, 'sz')).toBe(t('party.err.nisan', { n: 40 }));
  addMedals(city, 45);
  expect(upgradeHearth(city, 'sz')).toBeUndefined();
  expect(city.ocak).toEqual({ n: 5, got: 45, sz: 1 });
  expect(upgradeHearth(city, 'sz')).toBe(t('party.err.maxed'));
});
