import { expect, test, vi } from 'vitest';
import { linkRealm } from '../../core/formulas/formulas';
import { plotOfKind } from '../../core/state/city';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { SPACETECH_ORE_COST } from '../../core/tables/tuning';
import { PROJECTS } from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { changeOffer, goodOffer } from '../../game/town/goods';
import { agendaOf } from './agenda';
import { ordinaryKinds } from './steps';

vi.mock('../../net/flags', () => ({ ageFlag: () => true, valeFlag: () => false }));

/** Both castles stand at their full height, and all lands but the wild ones are open. */
function grownRealm(treasury: number): City {
  const home = Object.assign(newCity(3), { realm: newCity(4, 1) });
  linkRealm(home);
  const { realm } = home;
  for (const city of [home, realm])
    for (const [i, site] of city.plots.entries())
      Object.assign(site, { type: i && !site.type ? (ordinaryKinds(city)[i % 20] ?? null) : site.type, level: 10 });
  Object.assign(realm.plots[8] ?? {}, { type: null, level: 0 });
  for (const [z, zone] of realm.zones.entries())
    Object.assign(zone, { unlocked: !cityZones(realm)[z]?.wild, bossKills: cityZones(realm)[z]?.wild ? 0 : 9 });
  realm.heroes = Array.from({ length: 8 }, () => newHero(realm, 100));
  return Object.assign(realm, { treasury, takings: { s: 0, g: 0, days: [1e9] } });
}

test('a wild land that only lacks its price is saved for, and comes before all great works', () => {
  const realm = grownRealm(9e7);
  // The next stage of each takes most of his gold.
  realm.projects = Object.fromEntries(PROJECTS.map(({ id }) => [id, 12]));
  const offered = (key: string): boolean => agendaOf(realm).steps.some((step) => step.key === key);
  expect(offered('projects')).toBe(true);
  for (const hero of realm.heroes) Object.assign(hero, { level: 190, weapon: 9, armor: 9, training: 100, rune: 10 });
  expect(offered('projects')).toBe(false);
  realm.treasury = 1.2e8;
  expect(agendaOf(realm).steps[0]?.key).toBe(`zone:${cityZones(realm).findIndex(({ wild }) => wild)}`);
});

test('after the last castle the New Age is the next great thing: the ore that it takes is bought again, and then its center is built', () => {
  const realm = grownRealm(1e9);
  while (goodOffer(realm, 'orik') > 0) changeOffer(realm, 'orik', -1);
  expect(agendaOf(realm).castle).toMatch(/New Age: .*Space Center 3 \(now 0\).*Orichalcum/);
  const first = (): string | undefined => agendaOf(realm).steps[0]?.key;
  expect(first()).toBe('offer:orik');
  // Then what brings more of it: a greater guild, and a bonus for those who dig.
  changeOffer(realm, 'orik', 1);
  const guild = plotOfKind(realm, 'mining');
  Object.assign(realm.plots[guild] ?? {}, { level: 1 });
  expect(first()).toBe(`raise:${guild}`);
  Object.assign(realm.plots[guild] ?? {}, { level: 10 });
  expect(first()).toBe('ore');
  realm.minePrim = 1;
  expect(first()).not.toBe('ore');
  Object.assign(realm.goods, { orik: SPACETECH_ORE_COST.orik[1], eter: SPACETECH_ORE_COST.eter[1] });
  const [step] = agendaOf(realm).steps;
  expect([step?.key, step?.adds]).toEqual(['build:spacetech', expect.stringContaining('New Age')]);
  Object.assign(realm.plots[8] ?? {}, { type: 'spacetech', level: 3 });
  expect(agendaOf(realm).castle).toContain('New Age: Begin Age 2');
});
