/*
 * Checks when an event of a battle becomes a line of news: partial views go through `tellEvent`
 * and `gateDown`, and then `view.news.lines` is counted.
 */
import { expect, test, vi } from 'vitest';
import { tellEvent } from './fight';
import { gateDown } from './gates';
import { type KeepLiveView, viewState } from './view';

vi.stubGlobal('matchMedia', () => ({ matches: true }));
vi.stubGlobal('document', { createElement: () => ({}) });

test.each([
  [10, 'is told by the battle itself', 0],
  [30, 'would be over before the battle could tell it', 1],
])('in a replay at %s× the end of the watched battle %s', (speed, _, lines) => {
  // The watched fight has the event's own zone, 4, so the two rows differ by `speed` alone: at 10
  // no line is added, at 30 one is.
  const view = { ...viewState(0), cfg: { replay: {} }, hud: { feed: { prepend() {} } }, speed };
  Object.assign(view.fight, { zone: 4, wave: { id: 7, zone: 4 } });
  tellEvent(view as unknown as KeepLiveView, { t: 1, k: 'held', a: { kp: 0, z: 4, tag: 'WLF' } });
  expect(view.news.lines).toHaveLength(lines);
});

test('a gate that has fallen in its battle falls no second time when the battle ends', () => {
  const hud = { feed: { prepend() {} }, ban: { classList: { add() {}, toggle() {} } } };
  const view = { ...viewState(0), cfg: { k: 0, host: { sfx() {} } }, hud };
  gateDown(view as unknown as KeepLiveView, 3);
  view.vt = 60_000;
  // The event bears the same time as `vt`, and the fall told before it must stay the single line.
  tellEvent(view as unknown as KeepLiveView, { t: 60_000, k: 'gate', a: { kp: 0, z: 3, tag: 'WLF' } });
  expect(view.news.lines).toHaveLength(1);
});
