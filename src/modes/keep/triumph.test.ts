import { expect, test, vi } from 'vitest';
import type { KeepScene } from './records';
import { watchCrown } from './triumph';
import { type KeepLiveView, viewState } from './view';

vi.stubGlobal('matchMedia', () => ({ matches: true }));
vi.stubGlobal('document', { createElement: () => ({}) });

test("rockets rise when the keep becomes the player's own before his eyes, and when it is his at the end", () => {
  const list = { add: () => {}, remove: () => {} };
  const cfg = { k: 0, ally: 'WLF', host: { sfx: () => {} } };
  const hud = { after: {}, feed: { prepend: () => {} }, ban: { textContent: '', classList: list } };
  const view = { ...viewState(0), cfg, hud, world: { R: 80 } } as unknown as KeepLiveView;
  const see = (tag: string, ended = false): number => {
    view.rockets = 0;
    watchCrown(view, { owner: { tag, name: '', color: 0 } } as unknown as KeepScene, ended);
    return view.rockets;
  };
  expect(see('SUN')).toBe(0);
  expect(see('OAK')).toBe(0);
  expect(see('WLF')).toBeGreaterThan(0);
  expect(see('WLF')).toBe(0);
  expect(see('WLF', true)).toBeGreaterThan(0);
});
