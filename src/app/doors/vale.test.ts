import { expect, test, vi } from 'vitest';
import { emptyPage, game } from '../teststage';
import { enterPassage } from './vale';

vi.mock('../../modes/vale/open', () => new Promise(() => {}));

test('a passage whose file hangs is given up while the four can still come home unhurt', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  emptyPage();
  const { shell, stage, ui } = game();
  const end = vi.fn(async () => ({}));
  const back = vi.fn();
  enterPassage(shell, { run: {} as never, keep: 'A keep', left: () => 9e5, played() {}, end, back });
  await vi.advanceTimersByTimeAsync(19_000);
  expect(end).toHaveBeenCalledExactlyOnceWith([]);
  expect([back.mock.calls.length, ui.toast.mock.calls.length, stage.free]).toEqual([1, 1, true]);
});
