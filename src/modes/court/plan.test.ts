/*
 * Checks that landing everybody by advice gives each hero a cell but leaves the chosen groups and
 * targets alone.
 */
import { expect, test } from 'vitest';
import { makeCourtTerrain } from '../../core/formulas/courtterrain';
import { newKk } from '../../game/court/siege/state';
import { fighter, smallCourt } from '../../game/court/siege/testcourt';
import type { CourtBattle } from './battle';
import { landEverybody, planSetup } from './plan';

test('whoever lets the advisor land everybody keeps his groups, and what they go for', () => {
  const su = { ...smallCourt([], [fighter('warrior', 1), fighter('ranger', 2)]), grp: [0, 1] };
  const drops = new Map();
  const gpri = ['hq', 'wall', 'tower', 'tower'];
  // Holds just the fields that the two tested functions and their helpers read, hence the cast; if
  // they read more, it must be added here.
  const battle = { su, terr: makeCourtTerrain(su.terr), st: newKk(su), drops, gpri } as unknown as CourtBattle;
  expect([landEverybody(battle), drops.size]).toEqual([2, 2]);
  expect(planSetup(battle)).toMatchObject({ grp: [0, 1], pri: ['hq', 'wall'] });
});
