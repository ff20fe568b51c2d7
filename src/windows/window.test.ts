import { beforeEach, expect, test } from 'vitest';
import { closeTopWindow, closeWindows, type Overlay, putOnTop } from './window';

function overlay(steps = 1): Overlay & { steps: number } {
  return {
    name: 'window',
    steps,
    get isOpen() {
      return this.steps > 0;
    },
    back() {
      this.steps--;
    },
    close() {
      this.steps = 0;
    },
  };
}

beforeEach(closeWindows);

test('Back goes through the windows from the last one that was opened, each at its own pace', () => {
  const [map, ranks, shut] = [overlay(), overlay(2), overlay()];
  for (const one of [ranks, map, shut, ranks]) putOnTop(one);
  shut.close();
  const left: number[][] = [];
  while (closeTopWindow()) left.push([ranks.steps, map.steps]);
  expect(left).toEqual([
    [1, 1],
    [0, 1],
    [0, 0],
  ]);
});
