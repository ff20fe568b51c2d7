import { expect, test, vi } from 'vitest';
import { openModal } from '../../windows/dialogs/frame';
import type { Shell } from '../context';
import { wireFights } from './fights';
import { warReports } from './warreports';

vi.mock('../../windows/dialogs/frame', () => ({ openModal: vi.fn(), closeModal: vi.fn() }));
vi.mock('../../net/api', () => ({ call: async () => ({ err: 'net' }) }));

test('reports that were opened from the map lead back to it, all others to the city', async () => {
  vi.useFakeTimers();
  const ui = { modalOpen: false, onModalClose: (): void => {} };
  const shell = { ui, view: {}, session: {}, stage: { room: null } } as unknown as Shell;
  wireFights(shell);
  const reports = warReports(shell);
  const map = vi.fn();
  const shown: number[] = [];
  for (const back of [map, undefined]) {
    reports.open(back);
    ui.onModalClose();
    await vi.runAllTimersAsync();
    shown.push(map.mock.calls.length);
  }
  expect(openModal).toHaveBeenCalledTimes(2);
  expect(shown).toEqual([1, 1]);
  vi.useRealTimers();
});
