/*
 * Changes a fresh city in place for each case and compares the rare paints and frames that open
 * with the lists expected, in the order of palette and frames.
 */
import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { frameOpen, muralUnlocks, paintOpen } from './muralunlocks';

const CASES: readonly [string, (home: City) => void, readonly number[], readonly string[]][] = [
  ['a new city', () => {}, [], []],
  [
    'a castle of level 5 behind a wall of level 2',
    (home) => {
      home.plots[0] = { ...home.plots[0], type: 'townhall', level: 5 } as City['plots'][number];
      home.wall = { lv: 2, hp: 1 };
    },
    [32],
    ['iron'],
  ],
  ['a city in the New Realm', (home) => void (home.realm = newCity(4, 1)), [35], []],
  [
    'a strong wall in the New Realm',
    (home) => {
      home.realm = newCity(4, 1);
      // Only the realm's wall is raised: 37 and royal open, while 33 and 39 stay shut because they
      // look at the home city's wall.
      home.realm.wall = { lv: 5, hp: 1 };
    },
    [35, 37],
    ['royal'],
  ],
  ['ten named tiers', (home) => void Object.assign(home.achievements, { kills: 9, bosses: 4, wb: 2 }), [], ['vine']],
];

test.each(CASES)('%s opens its paints and frames', (_what, change, paints, frames) => {
  const home = newCity(3, 0);
  change(home);
  const unlocks = muralUnlocks(home);
  expect([[...unlocks.paints], [...unlocks.frames]]).toEqual([paints, frames]);
  // Neither of these two stands in the sets: they are open by their place before the rare ones.
  expect([paintOpen(unlocks, 31), frameOpen(unlocks, 'stone')]).toEqual([true, true]);
});
