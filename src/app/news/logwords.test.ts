import { beforeEach, expect, test, vi } from 'vitest';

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

beforeEach(() => vi.resetModules());

test('a line of the log is known by its key, whatever its words, and no such key is misspelt', async () => {
  const listed: string[] = [];
  vi.doMock('../../core/wording', async (original) => {
    const real = await original<typeof import('../../core/wording')>();
    const linesOf = (keys: readonly string[]) => {
      listed.push(...keys);
      return real.linesOf(keys);
    };
    return { ...real, linesOf };
  });
  const { hasText } = await import('../../core/i18n');
  const { newCity } = await import('../../core/state/newcity');
  const { logFate } = await import('./logwords');
  await import('../../windows/dialogs/homenews');
  const fates = Object.keys(TOLD).map((k) => [k, logFate(newCity(7), { k, msg: 'Reworded' })]);
  expect(Object.fromEntries(fates)).toEqual(TOLD);
  expect(listed.filter((key) => !hasText(key))).toEqual([]);
  vi.doUnmock('../../core/wording');
});

test.each(['en', 'tr'] as const)('each line of the log is told in one place (%s)', async (lang) => {
  vi.stubGlobal('localStorage', { getItem: () => lang });
  const { t, UI_LANG } = await import('../../core/i18n');
  const { newCity } = await import('../../core/state/newcity');
  const { newHero } = await import('../../core/state/hero');
  const { cityZones } = await import('../../core/tables/zones');
  const { logFate } = await import('./logwords');
  expect(UI_LANG).toBe(lang);
  const city = newCity(7);
  const names = { icon: '🍺', name: 'A (b)', a: 'Ada', b: 'Can', lord: 'Kara', zone: 'X', names: 'Ada, Can' };
  for (const n of [1, 7]) {
    const params = { ...names, n, gold: n, level: n, bounty: n, min: n };
    const fates = Object.keys(TOLD).map((key) => [key, logFate(city, { msg: `${t(key, params)} +1` })]);
    expect(Object.fromEntries(fates)).toEqual(TOLD);
  }

  // The very first boss has a moment of his own, the lord of another ground is a triumph once; after that he is a habit.
  const fallen = t('sim.log.bossDefeated', { ...names, boss: cityZones(city)[0]?.bossName });
  const fates = [
    [1, 0],
    [1, 3],
    [2, 3],
  ].map((kills) => {
    for (const [zone, bossKills] of kills.entries()) Object.assign(city.zones[zone] ?? {}, { bossKills });
    return logFate(city, { msg: fallen });
  });
  expect(fates).toEqual(['feat', 'cheer', 'talk']);

  // So are the titles that heroes earn: a great Academy would have a flag hang all day.
  const titled = { msg: t('sim.log.promoted', { ...names, title: 'Y' }) };
  const titles = [1, 5, 6].map((n) => {
    city.heroes = Array.from({ length: n }, () => ({ ...newHero(city, 20), rank: 1 }));
    return logFate(city, titled);
  });
  expect(titles).toEqual(['cheer', 'cheer', 'talk']);
});
