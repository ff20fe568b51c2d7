import { describe, expect, it } from 'vitest';
import { spoken } from '../../core/said';
import { newCity } from '../../core/state/newcity';
import { ACHIEVEMENTS, achLevel, achShownTier, achThreshold, achTierCalled, checkAchievements } from './achievements';

const def = (id: string) => {
  const found = ACHIEVEMENTS.find((row) => row.id === id);
  if (!found) throw new Error(id);
  return found;
};

describe('achievements', () => {
  it('pays every named level that was reached at once, and each only once', () => {
    const city = newCity(1);
    city.totals.kills = 30_000;
    const treasury = city.treasury;
    const gains = checkAchievements(city);
    expect(gains.map(({ def, tier, gold }) => [def.id, tier, gold])).toEqual([
      ['kills', 0, 250],
      ['kills', 1, 1500],
      ['kills', 2, 8000],
    ]);
    expect(city.treasury - treasury).toBe(9750);
    expect(city.fameBonus).toBe(17);
    expect(checkAchievements(city)).toEqual([]);
  });

  it('records all repeats but pays one at a time', () => {
    const city = newCity(1);
    city.achievements = { kills: 4 };
    city.totals.kills = 25_000 * 5 * 8;
    expect(checkAchievements(city).map(({ tier, gold }) => [tier, gold])).toEqual([[4, 100]]);
    expect(achLevel(city, 'kills')).toBe(7);
    expect(achShownTier(city, 'kills')).toBe(4);
    expect([3, 4, 5].map((level) => spoken(achTierCalled(level)))).toEqual(['Platinum', 'Platinum ×2', 'Platinum ×3']);
  });

  it('counts both cities, and pays the richer one by its own income', () => {
    const [root, realm] = [newCity(1), newCity(2, 1)];
    root.realm = realm;
    root.achievements = { kills: 3 };
    [root.totals.kills, realm.totals.kills] = [25_000, 100_000];
    realm.incomeHist = [{ tax: 1000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
    const before = [root.treasury, realm.treasury, root.fameBonus];
    expect(checkAchievements(root)).toMatchObject([{ def: { id: 'kills' }, gold: 15_000, city: realm }]);
    expect([root.treasury, realm.treasury, root.fameBonus]).toEqual([
      before[0],
      (before[1] ?? 0) + 15_000,
      (before[2] ?? 0) + 10,
    ]);
  });

  it('says what there is to do for each threshold', () => {
    expect([1, 40].map(def('lairs').what)).toEqual(['Destroy 1 monster lair', 'Destroy 40 monster lairs']);
  });

  it('ends where there is no more to collect', () => {
    const tiers = [1, 8, 20] as const;
    const thresholds = (max?: number) =>
      [2, 3, 4].map((level) => achThreshold({ ...def('relics'), tiers, max }, level));
    expect(thresholds(300)).toEqual([20, 100, 200]);
    expect(thresholds(68)).toEqual([20, 68, undefined]);
    expect(thresholds(20)).toEqual([20, undefined, undefined]);
  });
});
