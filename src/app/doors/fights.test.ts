import { expect, test, vi } from 'vitest';
import { watchFight } from '../../city/battles/fights';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { Shell } from '../context';
import { wireFights } from './fights';

vi.mock('../../city/battles/fights', () => ({ watchFight: vi.fn() }));

test('while a battle is on its way to the screen no dialog opens by itself, and afterwards they may again', async () => {
  const body = new Set<string>();
  const toggle = (name: string, on: boolean) => (on ? body.add(name) : body.delete(name));
  vi.stubGlobal('document', { body: { classList: { toggle } } });
  const closed = { classList: { remove() {} }, dataset: {} };
  const ui = { modal: closed, track() {}, closeLeft() {}, onWatchFight: (_: BattleRecord): void => {} };
  wireFights({ ui, view: {}, session: {}, stage: { room: null } } as unknown as Shell);

  let arrive = (): void => {};
  vi.mocked(watchFight).mockReturnValue(new Promise<void>((done) => (arrive = done)));
  ui.onWatchFight({} as BattleRecord);
  expect(body.has('to-room')).toBe(true);
  arrive();
  await vi.waitFor(() => expect(body.has('to-room')).toBe(false));
});
