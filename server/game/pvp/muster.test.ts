/*
 * Starts a war whose declarer brings no fighters and checks what the attacked alliance is told.
 * startWar runs for real over a stub desk, and shun weighs those who came plus the hurt against
 * FIELD_LEAST.
 */
import { expect, test, vi } from 'vitest';
import type { Absence } from '../../../src/game/online/pvp';
import type { Battle } from './battles';
import type { FieldDesk } from './fielddesk';
import { startWar } from './muster';

// Nobody comes in these cases, so the hurt alone decide: 3 would have been enough, 2 wouldn't.
test.each<[string, Absence[], string]>([
  ['all whom it has named are wounded', ['hurt', 'hurt', 'hurt'], 'pvp.sys.stayedHurt'],
  ['too few of them would have come unhurt', ['hurt', 'hurt', 'gone'], 'pvp.sys.stayed'],
  ['it has named nobody', [], 'pvp.sys.stayed'],
])(
  'whose enemy doesn’t come to the battle that it has declared reads why, if it is for wounds: %s',
  async (_, out, key) => {
    const say = vi.fn();
    const quiet = (): void => {};
    const desk = {
      say,
      changed: quiet,
      marches: () => [],
      lords: { get: () => ({}) },
      members: { alliance: () => ({ tag: 'FOX', name: 'Foxes' }), of: () => ({ ally: 1 }), list: () => [] },
      battles: {
        setState: quiet,
        // A battle at 0 is past, so fallenBefore does ask for others; without them the only wounds
        // are those that look reports.
        ofAlly: () => [],
        signed: () => (out.length ? [{ account: 7, ally: 1, heroes: out.map((_, i) => i) }] : []),
      },
      play: {
        accounts: { byId: () => ({ name: 'Kemal' }) },
        look: async () => ({ f: [], out }),
        together: (work: () => void) => work(),
      },
    };
    await startWar(desk as unknown as FieldDesk, { id: 1, kind: 'war', hill: -1, a: 1, b: 2, at: 0 } as Battle);
    expect(say).toHaveBeenCalledWith(2, key, { tag: 'FOX', foe: 'Foxes' });
  },
);
