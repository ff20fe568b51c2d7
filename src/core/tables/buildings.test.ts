/*
 * Pins prices and building times to worked values and checks the texts of the whole catalogue. A
 * change to a growth factor, a time step or a text key shows up here.
 */
import { describe, expect, it } from 'vitest';
import { BUILDING_IDS, BUILDINGS, buildingCost, buildTime } from './buildings';

describe('buildings', () => {
  // The town hall grows fivefold up to level 5 and threefold after it: 75,000 becomes 225,000. The
  // inn goes from 9720 to 25,272, a factor of 2.6.
  it.each([
    ['townhall', [120, 600, 3000, 15_000, 75_000, 225_000]],
    ['inn', [120, 360, 1080, 3240, 9720, 25_272]],
  ])('%s costs less growth from the sixth level on', (kind, prices) => {
    expect(prices.map((_, i) => buildingCost(kind, i + 1))).toEqual(prices);
  });

  // 25,000 * 1.9 ** 9, rounded.
  it('lets the monument grow without that break', () => {
    expect(buildingCost('monument', 10)).toBe(8_067_192);
  });

  // The town hall's 16,200 seconds at level 9 are cut to 14,400, and level 10 counts as 9. The inn
  // stays at 1800 from level 5 to 7, until the doubling overtakes its fifth step.
  it.each([
    ['townhall', [45, 90, 180, 360, 720, 1350, 2700, 8100, 14_400, 14_400]],
    ['inn', [30, 60, 300, 900, 1800, 1800, 1800, 5400, 10_800, 21_600]],
    ['warp', [900, 1800, 3600]],
    ['school', [38, 75, 375, 1125, 2250]],
  ])('%s takes its time', (kind, times) => {
    expect(times.map((_, i) => buildTime(kind, i + 1))).toEqual(times);
  });

  // 3600 * 1.5 for the castle, without the further half that makes it 8100.
  it('works at the usual pace on great levels when told so', () => {
    expect(buildTime('townhall', 8, false)).toBe(5400);
  });

  // Level 0 is included, since a text can be asked for before anything is built. The pattern
  // catches open blanks, failed sums and empty texts.
  it('says what every level of every kind does, with all its blanks filled', () => {
    expect(BUILDING_IDS.filter((id) => !BUILDINGS[id])).toEqual([]);
    for (const kind of Object.values(BUILDINGS)) {
      for (let level = 0; level <= kind.maxLevel; level++) {
        expect(kind.effect(level), `${kind.id} ${level}`).not.toMatch(/[{}]|NaN|undefined|Infinity|^$/);
      }
      expect(kind.desc, kind.id).not.toMatch(/[{}]/);
    }
  });

  it('names every kind, and sells it in the menu unless it has a plot of its own', () => {
    for (const { id, name, desc, effect } of Object.values(BUILDINGS)) {
      // An unwritten text shows its key.
      for (const text of [name, desc, effect(1)]) expect(text, id).not.toMatch(/^[\w.]+\.[\w.]+$/);
      // These kinds have their texts checked like the others, but not their place in the menu.
      if (['townhall', 'warp', 'commons', 'home'].includes(id)) continue;
      expect(BUILDING_IDS, id).toContain(id);
      expect(buildingCost(id, 1), id).toBeGreaterThan(0);
    }
  });
});
