import { expect, test, vi } from 'vitest';
import type { GameUi } from '../gameui';
import { OnScreen, placeSpeakers } from './onscreen';
import { FLAG } from './places';

test('an alarm waits until a sheet in a room has been read, but not as long as its lord leaves it open', () => {
  vi.stubGlobal('ResizeObserver', class {});
  vi.useFakeTimers();
  const onScreen = new OnScreen();
  const reads = [false, true, true, false, true].map((sheet) => {
    vi.advanceTimersByTime(20_000);
    onScreen.cover(true, sheet);
    return onScreen.reads;
  });
  vi.useRealTimers();
  vi.unstubAllGlobals();
  expect(reads).toEqual([false, true, false, false, true]);
});

/** A window full of buttons, and a flag over it; gives where the page puts both. */
function placeOver(
  buttons: readonly { top: number; bottom: number }[],
  flag: { h: number; open: boolean },
  modal = { inert: false },
  ended: readonly { top: number; bottom: number }[] = [],
): (name: string) => number {
  const rowsOf = (boxes: typeof buttons) =>
    boxes.map(({ top, bottom }) => {
      const row = {
        getBoundingClientRect: () => ({ left: 87, top, right: 851, bottom, width: 764, height: bottom - top }),
        closest: () => null,
        contains: (other: unknown) => other === row,
        isAt: (y: number) => y >= top && y <= bottom,
      };
      return row;
    });
  const [rows, cards] = [rowsOf(buttons), rowsOf(ended)];
  const board = { getBoundingClientRect: () => ({ left: 8, top: 0, right: 136, bottom: 44, width: 128, height: 44 }) };
  vi.stubGlobal('ResizeObserver', class {});
  vi.stubGlobal('innerWidth', 938);
  vi.stubGlobal('innerHeight', 433);
  vi.stubGlobal('document', {
    body: { classList: { contains: () => false } },
    getElementById: () => null,
    querySelector: () => null,
    querySelectorAll: (selector: string) =>
      selector.startsWith('button')
        ? rows
        : selector.includes('.klv-after')
          ? cards
          : selector.startsWith('#hudtl')
            ? [board]
            : [],
    elementsFromPoint: (_: number, y: number) => (modal.inert ? [] : rows.filter((row) => row.isAt(y))),
  });
  const onScreen = new OnScreen();
  onScreen.cover(true);
  const placed = new Map<string, string>();
  const style = { getPropertyValue: () => '', setProperty: (name: string, value: string) => placed.set(name, value) };
  const over = { hidden: false, style: {}, offsetHeight: flag.h, querySelector: () => (flag.open ? {} : null) };
  const speakers = {
    toasts: { childElementCount: 1, offsetHeight: FLAG.h },
    banners: { offsetHeight: 0 },
    sgSlot: { offsetHeight: 0 },
    eventCard: {},
    calm: { playedAt: 0 },
  };
  placeSpeakers({ ...speakers, onScreen, modal, flags: { over }, root: { style } } as unknown as GameUi, 0);
  vi.unstubAllGlobals();
  return (name) => Number.parseInt(placed.get(name) ?? '', 10);
}

test('a flag lies on no button of a card that has opened by itself, and takes no press yet', () => {
  const modal = { inert: true };
  const at = placeOver([{ top: 366, bottom: 410 }], { h: 44, open: false }, modal);
  expect([at('--over-y') + 44 <= 366, modal.inert]).toEqual([true, true]);
});

test.each([
  ['half of the screen', 219],
  ['all but a strip below its upper edge', 339],
])('what has come of a raid is read above the orders for the next one, not under them: they take %s', (_, h) => {
  const rows = Array.from({ length: 5 }, (_one, i) => ({ top: 40 * i, bottom: 40 * i + 36 }));
  const at = placeOver(rows, { h, open: true });
  expect(433 - at('--slip-b')).toBeLessThanOrEqual(at('--over-y'));
});

test('a flag leaves the card in sight that says how a battle for a Sky Keep has ended', () => {
  const card = { top: 300, bottom: 425 };
  const at = placeOver([], { h: 44, open: false }, { inert: false }, [card]);
  expect(at('--over-y') + 44).toBeLessThanOrEqual(card.top);
});
