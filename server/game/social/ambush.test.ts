import { expect, test, vi } from 'vitest';
import { meet } from './ambush';
import type { SquadDesk, StoredSquad } from './squadbook';

test.each([
  ['his own gate, and he is home', 1, true],
  ['an ally’s, and he rides home from there', 2, false],
])('an escort rides with its caravan to %s', (_, receiver, isHome) => {
  const [keep, remove, order] = [vi.fn(), vi.fn(), vi.fn()];
  const desk = {
    play: { order },
    war: { tellLord() {} },
    squads: { keep, remove },
    caravans: { find: () => ({ id: 5, sender: 3, receiver, arrive: 900 }) },
  } as unknown as SquadDesk;
  const party = [{ name: 'Alp', heroId: 4 }];
  const squad = { id: 6, account: 1, caravan: 5, mode: 'escort', state: 'out', party, depart: 0, arrive: 700 };
  meet(desk, squad as unknown as StoredSquad);
  const [riding, until] = keep.mock.lastCall ?? [];
  expect([riding.state, until]).toEqual(['station', 900]);
  meet(desk, riding);
  expect(remove.mock.calls).toEqual(isHome ? [[6]] : []);
  expect(order.mock.calls.map(([, , name]) => name)).toEqual(isHome ? ['_raidBack'] : []);
  expect(keep.mock.lastCall?.[0].state).toBe(isHome ? 'station' : 'back');
});
