import { expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { Turns } from '../../game/news/turns';
import type { GameUi } from '../gameui';
import { showToast } from './toast';

/** As much of the page as slips need. */
class Slip {
  readonly style = {};
  readonly dataset = {};
  className = '';
  isConnected = true;
  append(): void {}
  remove(): void {
    this.isConnected = false;
  }
}

/** The page with the slips that lie on it, and what touches it. */
function page() {
  const presses: (() => void)[] = [];
  const departures: (() => void)[] = [];
  vi.stubGlobal('document', { hidden: false, createElement: () => new Slip() });
  vi.stubGlobal('addEventListener', (kind: string, press: () => void) => {
    if (kind === 'pointerdown') presses.push(press);
    if (kind === 'pagehide') departures.push(press);
  });
  const slips: Slip[] = [];
  const lying = (): Slip[] => slips.filter(({ isConnected }) => isConnected);
  const toasts = {
    append: (slip: Slip) => slips.push(slip),
    get childElementCount() {
      return lying().length;
    },
    querySelector: (which: string) =>
      lying().find(({ className }) => className.includes('news') === (which === '.news')),
  };
  return {
    ui: { toasts, turns: new Turns(), onScreen: {}, feed: {} } as unknown as GameUi,
    lying,
    presses,
    departures,
  };
}

test.each([
  ['while he watches', 1, 0],
  ['while his phone lies there', 10, 4],
])('news takes the place of older news, which has been read if that was %s', (_, minutes, unread) => {
  vi.useFakeTimers();
  const { ui, lying, presses } = page();
  const seen: boolean[] = [];
  const leave = (known: boolean): void => void seen.push(known);
  for (let n = 0; n < 5; n++) showToast(ui, `News ${n}`, '', undefined, [], { stays: true, leave });
  expect(lying()).toHaveLength(1);
  vi.advanceTimersByTime(minutes * MINUTE_MS);
  for (const press of presses) press();
  vi.advanceTimersByTime(MINUTE_MS);
  expect(seen.filter((known) => !known)).toHaveLength(unread);
  vi.useRealTimers();
});

test('news that answers to presses have covered stays until it can be read', () => {
  vi.useFakeTimers();
  const { ui, lying } = page();
  const leave = vi.fn();
  showToast(ui, 'News', '', undefined, [], { leave });
  for (let n = 0; n < 10; n++) {
    vi.advanceTimersByTime(500);
    showToast(ui, `Answer ${n}`);
  }
  vi.advanceTimersByTime(4000);
  expect([leave.mock.calls, lying().map(({ className }) => className.trim())]).toEqual([[], ['toast news']]);
  vi.advanceTimersByTime(2000);
  expect([leave.mock.calls, lying()]).toEqual([[[true]], []]);
  vi.useRealTimers();
});

test.each([
  ['leaves at once, and reads it in his other city', 1000, false],
  ['has read it, and leaves for his other city', 4000, true],
])('who %s', (_, ms, read) => {
  vi.useFakeTimers();
  const { ui, presses, departures } = page();
  const leave = vi.fn();
  showToast(ui, 'News', '', undefined, [], { stays: true, leave });
  vi.advanceTimersByTime(ms);
  for (const press of presses) press();
  for (const depart of departures) depart();
  expect(leave.mock.calls).toEqual(read ? [[true]] : []);
  vi.useRealTimers();
});
