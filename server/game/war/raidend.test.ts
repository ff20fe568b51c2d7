import { expect, test } from 'vitest';
import type { RaidBattle } from '../../../src/game/defence/raiddefence';
import { type RaidDesk, settle } from './raidend';
import type { StoredTrip } from './trips';

test.each([
  ['what it brings its lords', true, 1000, ['ally.sys.rallyWon', { def: 'Kara', gold: 800 }]],
  ['of no gold where there was none, as in a storehouse', true, 0, ['ally.sys.rallyNoGold', { def: 'Kara' }]],
  ['that it was beaten back', false, 0, ['ally.sys.rallyLost', { def: 'Kara' }]],
])('at the end of a rally its alliance reads %s', (_, won, gold, line) => {
  const said: unknown[] = [];
  const nothing = () => {};
  const desk = {
    ...{ nameOf: () => 'Ada', told: nothing, onRaidWon: [], reports: { add: () => 1 }, aid: { fell: nothing } },
    ...{ play: { accounts: { byId: () => null } }, revenge: { lost: nothing }, lords: { protect: nothing } },
    allied: { of: (id: number) => (id === 1 ? 7 : 0), say: (_ally: number, ...words: unknown[]) => said.push(words) },
  };
  const lead = { id: 1, account: 1, to: 2, foe: 'Kara', rally: 1, party: [], moves: [] };
  const loot = { gold, goods: { tonic: 2 }, mats: {} };
  const battle = { won, loot, deadAtt: [], deadDef: [], helpDead: [], dmg: [], timeline: [], att: [], def: [] };
  settle(desk as unknown as RaidDesk, [lead as unknown as StoredTrip], [], battle as unknown as RaidBattle, 0);
  expect(said).toEqual([line]);
});
