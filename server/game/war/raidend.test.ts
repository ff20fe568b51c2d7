/*
 * Runs `settle` against hand-made desks that hold just the members its path touches, and records
 * what reaches reports, orders and alliance chat. The first test follows the closing chat line for
 * a leader whose account is gone; the second follows two squads through the sharing of loot, where
 * one has nobody left to walk home.
 */
import { expect, test } from 'vitest';
import type { RaidBattle } from '../../../src/game/defence/raiddefence';
import { type RaidDesk, settle } from './raidend';
import type { StoredTrip } from './trips';

test.each([
  ['what it brings its lords', true, 1000, ['ally.sys.rallyWon', { def: 'Kara', gold: 800 }]],
  ['of no gold where there was none, as in a storehouse', true, 0, ['ally.sys.rallyNoGold', { def: 'Kara' }]],
  ['that it was beaten back', false, 0, ['ally.sys.rallyLost', { def: 'Kara' }]],
])('at the end of a rally the alliance that its leader has left meanwhile reads %s', (_, won, gold, line) => {
  const said: unknown[] = [];
  const nothing = () => {};
  // With `byId` giving null, `sendHome` skips the squad before any order, homeward turn or score,
  // so `parties`, `race` and `play.order` can be left out here. The gold for the chat is still
  // summed, as the shares are worked out before that loop.
  const desk = {
    nameOf: () => 'Ada',
    banner: () => 0,
    told: nothing,
    onRaidWon: [],
    reports: { add: () => 1 },
    aid: { fell: nothing },
    play: { accounts: { byId: () => null } },
    revenge: { lost: nothing },
    lords: { protect: nothing },
    allied: {
      // The leader now belongs to 8, while his trip carries 7, and the trip's value must win. The
      // city's lord gets 0, so his alliance adds no second line and `said` can be compared whole.
      of: (id: number) => (id === 1 ? 8 : 0),
      perks: () => ({ loot: 0 }),
      say: (...words: unknown[]) => said.push(words),
    },
  };
  const lead = {
    id: 1,
    account: 1,
    to: 2,
    foe: 'Kara',
    rally: 1,
    ally: 7,
    party: [{ heroId: 1, name: 'Ece' }],
    moves: [],
  };
  const loot = { gold, goods: { tonic: 2 }, mats: {} };
  const battle = { won, loot, deadAtt: [], deadDef: [], helpDead: [], dmg: [], timeline: [], att: [], def: [] };
  settle(desk as unknown as RaidDesk, [lead as unknown as StoredTrip], [], battle as unknown as RaidBattle, 0);
  expect(said).toEqual([[7, ...line]]);
});

test('whose heroes have all fallen in a victory has his part at once, and all who read of it read the same', () => {
  const said: unknown[] = [];
  const told: Record<number, object> = {};
  const ends: Record<number, object> = {};
  const nothing = () => {};
  const desk = {
    nameOf: () => 'Ada',
    banner: () => 0,
    told: nothing,
    onRaidWon: [],
    aid: { fell: nothing },
    fallen: { add: nothing },
    reports: { add: (account: number, brief: object) => (told[account] = brief) && account },
    play: {
      accounts: { byId: () => ({}) },
      order: (account: number, _w: number, _name: string, args: object) => (ends[account] = args),
    },
    revenge: { won: () => null },
    lords: { protect: nothing },
    race: { score: nothing },
    parties: { wayHome: () => 60_000, turn: nothing },
    allied: { of: () => 7, perks: () => ({ loot: 0 }), say: (...words: unknown[]) => said.push(words) },
  };
  // Without `ally` on the trips, the chat falls back to `allied.of`, which gives 7.
  const squads = [1, 2].map((account) => {
    const party = [{ heroId: account, name: 'Ece' }];
    return { id: account, account, to: 3, foe: 'Kara', rally: 1, party, moves: [] } as unknown as StoredTrip;
  });
  const loot = { gold: 1000, goods: {}, mats: {} };
  // Damage of 6 and 4 splits 1000 gold into 600 and 400. Place 0 is the first squad's sole hero,
  // so that squad is wiped out.
  const fight = { won: true, loot, deadAtt: [0], deadDef: [], helpDead: [], dmg: [6, 4], timeline: [], mul: 1 };
  settle(desk as unknown as RaidDesk, squads, [], fight as unknown as RaidBattle, 0);
  expect(told).toMatchObject({ 1: { gold: 600, noneLeft: true }, 2: { gold: 400 } });
  // `toMatchObject` ignores surplus keys, so the absence needs its own check.
  expect(told[2]).not.toHaveProperty('noneLeft');
  expect([1, 2].map((account) => 'home' in (ends[account] ?? {}))).toEqual([false, true]);
  // His ally reads the same of him.
  expect(ends).toMatchObject({ 1: { mates: [{ gold: 400 }] }, 2: { mates: [{ gold: 600, fell: 1, noneLeft: true }] } });
  // In the chat stands what comes to both lords.
  expect(said).toContainEqual([7, 'ally.sys.rallyWon', { def: 'Kara', gold: 600 + 320 }]);
});
