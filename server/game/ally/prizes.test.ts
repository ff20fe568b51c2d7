import { expect, test } from 'vitest';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import type { Funds } from './funds';
import { openPrizes } from './prizes';

test('a lord has a prize as often as there is one, with however many alliances he wins it', () => {
  const told: unknown[] = [];
  const gifts = { give: (_: number, key: string) => told.push(key) };
  const paid = new Set<string>();
  const coins = { earn: (_: number, __: number, key: string) => !paid.has(key) && paid.add(key) } as unknown as Coins;
  const play = {
    owed: (_: string, give: unknown) => give,
    towns: { card: () => ({ income: 9 }) },
    order: (_: number, __: number, ___: string, { coins: n }: { coins?: number }) => told.push(n),
  };
  const desk = { play, gifts, members: { of: () => undefined } } as unknown as AllyDesk;
  const prize = openPrizes(desk, coins, {} as Funds);
  // The bosses of two alliances in one week, and four hunts of a day that has two.
  for (const tier of [1004, 1008]) prize(1, { key: 'aboss:w', boss: { tier, minutes: 9, rank: 0 }, coins: 25 });
  for (let hunt = 0; hunt < 4; hunt++) prize(1, { key: 'hunt:d', times: 2, reward: { gold: 9 }, coins: 5 });
  expect(told).toEqual([25, 'hunt:d:1', 'hunt:d:2']);
});
