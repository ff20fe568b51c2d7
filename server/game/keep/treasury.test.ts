import { expect, test, vi } from 'vitest';
import { WEEK_MS } from '../../../src/core/spans';
import { KEEP_REWARDS } from '../../../src/core/tables/keep';
import type { PvpResult } from '../../../src/game/orders/args';
import type { KeepDesk } from './desk';
import { newWar } from './garrison';
import { openTreasury } from './treasury';
import { lordIn, type Siege } from './war';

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

test('whoever was thrown out in the war has the reward of those who took the keep, and isn’t told that it is his', () => {
  const war = newWar();
  Object.assign(war.keeps[1], { owner: WLF });
  const [stays, outcast] = [11, 12];
  for (const lord of [stays, outcast]) Object.assign(lordIn(war, lord), { ally: WLF, part: [false, true] });
  const told: unknown[] = [];
  const gifts = vi.fn();
  type Pay = (account: number, prize: object) => void;
  const order = (_: number, __: number, ___: string, { result }: { result: PvpResult }) =>
    void told.push([result.tier, result.mins]);
  const desk = {
    play: {
      owed: (_: string, pay: Pay) => pay,
      standing: [],
      accounts: { byId: () => ({}) },
      towns: { card: () => ({ realm: 1 }) },
      order,
    },
    members: {
      sharers: () => new Map([stays, outcast].map((id) => [id, 0])),
      of: (id: number) => (id === stays ? { ally: WLF } : null),
      alliance: () => null,
    },
    feuds: { keepWon() {} },
    coins: { earn() {} },
    gems: { earn() {} },
    gifts: { give: gifts },
  };
  openTreasury(desk as unknown as KeepDesk).payWar({ war, say() {} } as unknown as Siege);
  const { mins } = KEEP_REWARDS.take;
  expect(told).toEqual([
    ['take', mins],
    ['try', mins],
  ]);
  expect(gifts.mock.calls.map(([id]) => id)).toEqual([stays, outcast]);
});
