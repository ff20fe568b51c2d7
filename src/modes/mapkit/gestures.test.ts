/*
 * Feeds `bindGestures` hand-made pointer events and checks which tap reaches the map.
 */
import { expect, test, vi } from 'vitest';
import { bindGestures } from './gestures';
import type { MapWindow } from './mapwindow';

vi.stubGlobal('addEventListener', () => {});
vi.stubGlobal('removeEventListener', () => {});

test('a finger whose lifting the page has missed swallows no later tap on a map', () => {
  const heard = new Map<string, (event: object) => void>();
  const canvas = {
    setPointerCapture() {},
    addEventListener: (type: string, listener: (event: object) => void) => heard.set(type, listener),
    getBoundingClientRect: () => ({ left: 10, top: 0 }),
  };
  const touch = vi.fn();
  bindGestures({ canvas, touch, isAwake: () => true } as unknown as MapWindow);
  const finger = (type: string, pointerId: number): void =>
    heard.get(type)?.({ type, pointerId, isPrimary: true, clientX: 30, clientY: 40 });
  // Pointer 1 gets no release, yet pointer 2 has to count as a finger of its own: lifted where it
  // came down, it taps at 30 - 10 = 20 and 40 - 0 = 40.
  finger('pointerdown', 1);
  finger('pointerdown', 2);
  finger('pointerup', 2);
  expect(touch.mock.calls).toEqual([[[20, 40]]]);
});
