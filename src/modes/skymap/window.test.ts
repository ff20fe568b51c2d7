/*
 * Checks that going back puts away an open card before it closes the map, and that the card is
 * redrawn every second until the map closes. The window's neighbours are stubs, so no picture is
 * drawn.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderCard } from './card';
import { SkyMapWindow } from './window';

vi.mock('./card', () => ({ renderCard: vi.fn() }));
// This promise never settles, so what the window does after awaiting its base picture is never
// reached.
vi.mock('./base', () => ({ forgetSkyBase() {}, skyBaseImage: () => new Promise(() => {}) }));
vi.mock('./draw', () => ({ drawSkyMap() {} }));
vi.mock('./tiles', () => ({ SkyTiles: class {} }));
vi.mock('./townplan', () => ({ planTowns: () => new Promise(() => {}) }));
vi.mock('../mapkit/mapwindow', () => ({
  mapButton: () => '',
  MapWindow: class {
    closed = false;
    readonly el = { classList: { add() {} }, querySelector: () => null };
    start(): void {}
    putAway(): boolean {
      return false;
    }
    back(): void {
      if (!this.putAway()) this.close();
    }
    close(): void {
      this.closed = true;
    }
  },
}));
afterEach(() => void vi.useRealTimers());

test('a card closes before the map does', () => {
  const map = new SkyMapWindow({});
  map.sel = { k: 'boss' };
  map.back();
  expect([map.sel, map.closed]).toEqual([null, false]);
  map.back();
  expect(map.closed).toBe(true);
});

test('what the card counts down goes on while the map is open', () => {
  // The interval starts as the window is built, so the clock must be faked before that.
  vi.useFakeTimers();
  // Putting away the card in the test above drew it once, which must not count here.
  vi.mocked(renderCard).mockClear();
  const map = new SkyMapWindow({});
  vi.advanceTimersByTime(3000);
  expect(renderCard).toHaveBeenCalledTimes(3);
  map.close();
  vi.advanceTimersByTime(3000);
  expect(renderCard).toHaveBeenCalledTimes(3);
});
