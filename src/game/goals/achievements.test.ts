import { describe, expect, it } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { ACHIEVEMENTS, achLevel, achShownTier, achThreshold, achTierName, checkAchievements } from './achievements';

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
    expect([achTierName(3), achTierName(4), achTierName(5)]).toEqual(['Platinum', 'Platinum ×2', 'Platinum ×3']);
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
