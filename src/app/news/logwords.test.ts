import { expect, test } from 'vitest';
import { hasText } from '../../core/i18n';
import { said } from '../../core/said';
import { newHero } from '../../core/state/hero';
import { line } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { TOP_HALL } from '../../core/tables/buildings';
import { LOG_ROWS } from '../../core/tables/tellers';
import { cityZones } from '../../core/tables/zones';
import { logFate } from './logwords';

test('every line that somebody tells of has its text', () => {
  expect(Object.keys(LOG_ROWS).filter((key) => !hasText(key))).toEqual([]);
});

test('the very first boss has a moment of his own; each later fall is told in a small city, and a habit in a great one', () => {
  const city = newCity(7);
  const fallen = line('sim.log.bossDefeated', { boss: said(cityZones(city)[0]?.bossKey ?? ''), names: 'Ada' });
  const fates = [
    [1, 1, 0],
    [1, 1, 3],
    [1, 2, 3],
    [5, 2, 3],
  ].map(([level, ...kills]) => {
    Object.assign(city.plots[0] ?? {}, { level });
    for (const [zone, bossKills] of kills.entries()) Object.assign(city.zones[zone] ?? {}, { bossKills });
    return logFate(city, fallen);
  });
  expect(fates).toEqual(['feat', 'cheer', 'cheer', 'talk']);
});

test.each([
  ['the castle waits for it', 6, 4, 1, 'feat'],
  ['the castle waits for another', 4, 3, 1, 'cheer'],
  ['only the next land waits for it, as it has for days', 9, 6, 1, 'feat'],
  ['the castle of the New Realm waits for another', 2, 1, 1, 'feat', 1],
  ['it has fallen before', 6, 4, 2, 'talk'],
  ['the castle can’t become any higher', TOP_HALL, 5, TOP_HALL - 6, 'talk'],
  ['for the first time under the greatest castle', TOP_HALL, 5, 1, 'feat'],
  ['the castle of the New Realm waits for it', 6, 4, 1, 'feat', 1],
] as const)('a land’s boss falls: %s', (_, level, zone, bossKills, fate, world: 0 | 1 = 0) => {
  const city = newCity(7, world);
  Object.assign(city.plots[0] ?? {}, { level });
  Object.assign(city.zones[0] ?? {}, { bossKills: 9 });
  Object.assign(city.zones[zone] ?? {}, { bossKills });
  const fallen = line('sim.log.bossDefeated', { boss: said(cityZones(city)[zone]?.bossKey ?? ''), names: 'Ada' });
  expect(logFate(city, fallen)).toBe(fate);
});

test('titles are news at first: a great Academy would have a flag hang all day', () => {
  const city = newCity(7);
  const titles = [1, 5, 6].map((n) => {
    city.heroes = Array.from({ length: n }, () => ({ ...newHero(city, 20), rank: 1 }));
    return logFate(city, line('sim.log.promoted'));
  });
  expect(titles).toEqual(['cheer', 'cheer', 'talk']);
});
