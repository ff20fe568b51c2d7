/*
 * Checks that a known land picture reaches the texture, and that otherwise the canvas does, for
 * different outcomes of the painter's thread. Each case swaps in its own `Worker` before loading
 * the module.
 */
import { Texture } from 'three';
import { afterEach, expect, test, vi } from 'vitest';

const picture = {} as ImageBitmap;
const canvas = {} as HTMLCanvasElement;

/** A painter's thread that answers with these pictures, or never. */
const painter = (answer?: ReadonlyMap<string, object>) =>
  class {
    onmessage: ((event: { data: unknown }) => void) | null = null;
    constructor() {
      // Answers in a microtask, so the code that creates the worker can set `onmessage` first.
      if (answer) queueMicrotask(() => this.onmessage?.({ data: answer }));
    }
  };

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  // Makes the next import load the module afresh, under that case's globals.
  vi.resetModules();
});

test.each([
  ['painted beside the page', painter(new Map([['land', picture]])), true],
  ['painted beside the page, which gets its pixels', painter(new Map([['land', { data: [] }]])), true],
  ['left to the page by a painter that fails', painter(new Map()), false],
  ['left to the page by a painter that never answers', painter(), false],
  ['left to the page where there is no second thread', undefined, false],
])('the land of a new lord is %s', async (_, Worker, painted) => {
  vi.useFakeTimers();
  vi.stubGlobal('Worker', Worker);
  vi.stubGlobal('createImageBitmap', async () => picture);
  const { recallGround } = await import('./pictures');
  const pictures = recallGround(0, null, false);
  // Runs pending timers out, so a silent painter costs no real waiting.
  await vi.runAllTimersAsync();
  await pictures.ready;
  const texture = new Texture();
  expect(pictures.show('land', texture, canvas)).toBe(painted);
  expect(texture.image).toBe(painted ? picture : canvas);
});
