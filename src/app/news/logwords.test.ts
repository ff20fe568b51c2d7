import { beforeEach, expect, test, vi } from 'vitest';

const TOLD = {
  'sim.log.raidStarted': 'seen',
  'sim.log.siegeLooted': 'loss',
  'sim.log.buildingOpened': 'said',
  'mission.log.ok': 'said',
  'sim.log.raidRepelled': 'cheer',
  'wed.log.married': 'cheer',
  'sim.log.lairDestroyedBounty': 'cheer',
  'sim.log.immigrantComing': 'talk',
  'sim.log.raidBossFled': 'talk',
  'sim.log.turtleEscaped': 'talk',
} as const;

beforeEach(() => vi.resetModules());

test.each(['en', 'tr'] as const)('each line of the log is told in one place (%s)', async (lang) => {
  vi.stubGlobal('localStorage', { getItem: () => lang });
  const { t, UI_LANG } = await import('../../core/i18n');
  const { newCity } = await import('../../core/state/newcity');
  const { cityZones } = await import('../../core/tables/zones');
  const { logFate } = await import('./logwords');
  expect(UI_LANG).toBe(lang);
  const city = newCity(7);
  const names = { icon: '🍺', name: 'A (b)', a: 'Ada', b: 'Can', lord: 'Kara', zone: 'X', names: 'Ada, Can' };
  for (const n of [1, 7]) {
    const params = { ...names, n, gold: n, level: n, bounty: n, min: n };
    const fates = Object.keys(TOLD).map((key) => [key, logFate(city, `${t(key, params)} +1`)]);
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
    return logFate(city, fallen);
  });
  expect(fates).toEqual(['feat', 'cheer', 'talk']);
});
