/*
 * Checks brokenPromises in two languages, against cities in five states, and expects an empty list
 * each time. The language goes into the environment and the module registry is emptied before the
 * dynamic imports, so the modules are evaluated anew under that language. A static import of them
 * would already have run by the time the hook does, which is why only a type is imported at the
 * top.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest';
import type { City } from '../../src/core/types/city';

/** A lord's cities in states that few of the makers ever look at. */
const STATES = ['young', 'poor', 'rich', 'raided', 'at work'] as const;

describe.each(['en', 'tr'])('in the panels (%s)', (lang) => {
  let cityIn: (state: (typeof STATES)[number]) => City;
  let brokenPromises: (root: City) => string[];
  beforeAll(async () => {
    vi.unstubAllGlobals();
    vi.resetModules();
    process.env['VANDRITH_LANG'] = lang;
    ({ brokenPromises } = await import('./promises'));
    const { newCity } = await import('../../src/core/state/newcity');
    const { citiesOf } = await import('../../src/core/state/city');
    const { dispatchCommand } = await import('../../src/game/orders/commands');
    const { dailyRecord } = await import('../../src/game/goals/daily');
    const { refreshMissionBoard } = await import('../../src/game/missions/missions');
    const { builtPair } = await import('./pair');
    cityIn = (state) => {
      // Returns before the loop, so a young city keeps its own wall, missions and raid; only its
      // treasury is changed.
      if (state === 'young') return Object.assign(newCity(5), { treasury: 3000 });
      const root = builtPair('911.5,1421.1');
      dailyRecord(root).inv = { chest: 3 };
      for (const [w, city] of citiesOf(root).entries()) {
        refreshMissionBoard(city);
        city.treasury = state === 'poor' ? 0 : 1e13;
        city.wall = { lv: 2, hp: state === 'raided' ? 10 : 1e9, sec: [1] };
        city.raid.active = state === 'raided';
        // Comes after the treasury has been filled in the same pass, so the upgrades are ordered
        // with 1e13 at hand.
        if (state === 'at work') for (const plot of city.plots.keys()) dispatchCommand(root, w, 'upgrade', [plot]);
      }
      return root;
    };
  });

  test.each(STATES)('of a lord who is %s each press costs, takes and brings what can be read', (state) => {
    expect(brokenPromises(cityIn(state))).toEqual([]);
  });
});
