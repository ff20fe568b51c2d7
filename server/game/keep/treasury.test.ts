import { expect, test, vi } from 'vitest';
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
