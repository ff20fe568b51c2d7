import { expect, test, vi } from 'vitest';
import { hasText } from '../../core/i18n';
import { said } from '../../core/said';
import { newHero } from '../../core/state/hero';
import { line } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import { logFate } from './logwords';
import '../../windows/dialogs/homenews';

const listed = vi.hoisted(() => [] as string[]);
vi.mock('../../core/state/log', async (original) => {
  const real = await original<typeof import('../../core/state/log')>();
  const linesOf = (keys: readonly string[]) => {
    listed.push(...keys);
    return real.linesOf(keys);
  };
  return { ...real, linesOf };
});

const TOLD = {
  'sim.log.raidStarted': 'seen',
  'sim.log.siegeLooted': 'loss',
  'sim.log.buildingOpened': 'said',
  'mission.log.ok': 'said',
  'sim.log.raidRepelled': 'cheer',
  'pvp.log.defLost': 'answer',
  'wed.log.married': 'cheer',
  'sim.log.lairDestroyedBounty': 'cheer',
  'sim.log.immigrantComing': 'talk',
  'sim.log.raidBossFled': 'talk',
  'sim.log.turtleEscaped': 'talk',
} as const;

test('each line of the log is told in one place, and no key by which it is known is misspelt', () => {
  const fates = Object.keys(TOLD).map((k) => [k, logFate(newCity(7), { k })]);
  expect(Object.fromEntries(fates)).toEqual(TOLD);
  expect(listed.filter((key) => !hasText(key))).toEqual([]);
});

test('the very first boss has a moment of his own, the lord of another ground is a triumph once; after that he is a habit', () => {
  const city = newCity(7);
  const fallen = line('sim.log.bossDefeated', { boss: said(cityZones(city)[0]?.bossKey ?? ''), names: 'Ada' });
  const fates = [
    [1, 0],
    [1, 3],
    [2, 3],
  ].map((kills) => {
    for (const [zone, bossKills] of kills.entries()) Object.assign(city.zones[zone] ?? {}, { bossKills });
    return logFate(city, fallen);
  });
  expect(fates).toEqual(['feat', 'cheer', 'talk']);
});

test('titles are news at first: a great Academy would have a flag hang all day', () => {
  const city = newCity(7);
  const titles = [1, 5, 6].map((n) => {
    city.heroes = Array.from({ length: n }, () => ({ ...newHero(city, 20), rank: 1 }));
    return logFate(city, line('sim.log.promoted'));
  });
  expect(titles).toEqual(['cheer', 'cheer', 'talk']);
});
