/*
 * Checks that places counted across all guest parties in a row become hero ids of each party, with
 * only the account lookup stubbed.
 */
import { expect, test } from 'vitest';
import { openAid } from './aid';
import type { WarDesk } from './desk';
import type { Parties } from './parties';
import type { StoredTrip } from './trips';

// Parties start at places 0, 2 and 5, so place 4 is index 2 of account 8, hero 3; account 9 still
// hears, with an empty list.
test('of allies who stand by a city each loses those of his own heroes who have fallen', () => {
  const trip = (account: number, ...ids: number[]) => ({ account, party: ids.map((heroId) => ({ heroId })) });
  const guests = [trip(7, 1, 2), trip(8, 1, 2, 3), trip(9, 4)] as unknown as StoredTrip[];
  const desk = { play: { accounts: { byId: () => ({}) } } };
  const fallen: unknown[] = [];
  const tell = ({ account }: StoredTrip, ids: number[]): void => void fallen.push([account, ids]);
  openAid(desk as unknown as WarDesk, {} as Parties).fell(guests, [1, 2, 4], tell);
  expect(fallen).toEqual([
    [7, [2]],
    [8, [1, 3]],
    [9, []],
  ]);
});
