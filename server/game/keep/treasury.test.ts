import { expect, test, vi } from 'vitest';
import { WEEK_MS } from '../../../src/core/spans';
import type { KeepDesk } from './desk';
import { newWar } from './garrison';
import { openTreasury } from './treasury';
import type { Siege } from './war';

const [WLF, FOX] = [1, 2];

test.each([
  { before: FOX, after: WLF, told: { [WLF]: 'keep.sys.won', [FOX]: 'keep.sys.over' } },
  { before: WLF, after: WLF, told: { [WLF]: 'keep.sys.held' } },
  { before: 0, after: WLF, told: { [WLF]: 'keep.sys.won' } },
])('at the end of the war each alliance hears what became of its keep, even if nobody fought: $told', (keep) => {
  const war = newWar();
  war.owners[1] = keep.before;
  war.keeps[1].owner = keep.after;
  const desk = {
    play: { owed: () => vi.fn(), standing: [] },
    members: { alliance: (id: number) => (id ? { id } : null), list: () => [] },
    feuds: { keepWon() {} },
  };
  const say = vi.fn<Siege['say']>();
  openTreasury(desk as unknown as KeepDesk).payWar({ war, say } as unknown as Siege);
  const told = say.mock.calls.filter(([ally]) => ally !== 0).map(([ally, key]) => [ally, key]);
  expect(Object.fromEntries(told)).toEqual(keep.told);
});

test('a keep’s treasury loses what its lords are paid each week, and nobody else has a part in it', () => {
  const war = newWar();
  Object.assign(war.keeps[1], { owner: WLF, treasury: 10_007 });
  const [ada, bo, cem, other] = [11, 12, 13, 14];
  const paid = new Map<number, number>();
  const desk = {
    play: { owed: () => vi.fn(), standing: [] },
    members: { sharers: (ally: number) => new Map(ally === WLF ? [ada, bo, cem].map((id) => [id, 0]) : []) },
    realm: () => [ada, bo, cem, other].map((id) => ({ id })),
    gifts: { award: (id: number, { reward }: { reward: { coin: number } }) => void paid.set(id, reward.coin) },
  };
  openTreasury(desk as unknown as KeepDesk).shareOut({ war, now: WEEK_MS, say() {} } as unknown as Siege);
  const all = [...paid.values()].reduce((sum, gold) => sum + gold, 0);
  expect([...paid.keys()]).toEqual([ada, bo, cem]);
  expect(all).toBeGreaterThan(0);
  expect(war.keeps[1].treasury + all).toBe(10_007);
});
