import { expect, test, vi } from 'vitest';
import type { GameUi } from '../gameui';
import { OnScreen, placeSpeakers } from './onscreen';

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

test('a flag lies on no button of a card that has opened by itself, and takes no press yet', () => {
  const button = {
    getBoundingClientRect: () => ({ left: 87, top: 366, right: 851, bottom: 410, width: 764, height: 44 }),
    closest: () => null,
    contains: (other: unknown) => other === button,
  };
  const modal = { inert: true };
  vi.stubGlobal('ResizeObserver', class {});
  vi.stubGlobal('innerWidth', 938);
  vi.stubGlobal('innerHeight', 433);
  vi.stubGlobal('document', {
    body: { classList: { contains: () => false } },
    getElementById: () => null,
    querySelector: () => null,
    querySelectorAll: (selector: string) => (selector.startsWith('button') ? [button] : []),
    elementsFromPoint: () => (modal.inert ? [] : [button]),
  });
  const onScreen = new OnScreen();
  onScreen.cover(true);
  const placed = new Map<string, string>();
  const style = { getPropertyValue: () => '', setProperty: (name: string, value: string) => placed.set(name, value) };
  const over = { hidden: false, offsetHeight: 44, querySelector: () => null };
  const speakers = {
    toasts: { childElementCount: 0 },
    banners: { offsetHeight: 0 },
    sgSlot: { offsetHeight: 0 },
    eventCard: {},
    calm: { playedAt: 0 },
  };
  placeSpeakers({ ...speakers, onScreen, modal, flags: { over }, root: { style } } as unknown as GameUi, 0);
  vi.unstubAllGlobals();
  const top = Number.parseInt(placed.get('--over-y') ?? '', 10);
  expect([top + over.offsetHeight <= 366, modal.inert]).toEqual([true, true]);
});
