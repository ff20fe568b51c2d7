import { expect, test } from 'vitest';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import type { Funds } from './funds';
import { openPrizes } from './prizes';

test('coins are told only to whoever has got them', () => {
  const told: unknown[] = [];
  const paid = new Set<string>();
  const coins = { earn: (_: number, __: number, key: string) => !paid.has(key) && paid.add(key) } as unknown as Coins;
  const play = {
    owed: (_: string, give: unknown) => give,
    towns: { card: () => ({ income: 9 }) },
    order: (_: number, __: number, ___: string, { coins: n }: { coins?: number }) => told.push(n),
  };
  const desk = { play, members: { of: () => undefined } } as unknown as AllyDesk;
  const prize = openPrizes(desk, coins, {} as Funds);
  // The bosses of two alliances in one week.
  for (const tier of [1004, 1008]) prize(1, { key: 'aboss:w', boss: { tier, minutes: 9, rank: 0 }, coins: 25 });
  expect(told).toEqual([25, undefined]);
});
