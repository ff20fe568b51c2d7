import { expect, test, vi } from 'vitest';
import type { GameUi } from './gameui';
import { volumeRow } from './menu/rows';
import { routeAction } from './router';

test.each([
  [true, 'off'],
  [false, 'on'],
])('a press on the music’s switch, which is on: %s, is counted as turning it %s', (on, v) => {
  const markup = volumeRow({ id: 'mvol', act: 'music', label: '', on, value: 50 });
  const classes = { contains: (name: string) => new RegExp(`<button class="[^"]*\\b${name}\\b`).test(markup) };
  const getAttribute = (name: string) => new RegExp(`<button [^>]*${name}="(\\w+)"`).exec(markup)?.[1] ?? null;
  const button = { classList: classes, getAttribute, closest: () => button } as unknown as Element;
  const panel = { contains: () => false, classList: { contains: () => false } };
  const track = vi.fn();
  const actions = new Map([['music', { run() {} }]]);
  const ui = { actions, track, now: {}, nav: panel, more: panel, advice: panel, alerts: panel };
  routeAction(ui as unknown as GameUi, 'music', '', button);
  expect(track.mock.calls).toEqual([['setting', { k: 'music', v }]]);
});
