import { afterEach, expect, test, vi } from 'vitest';
import { newestBuild } from './updatebar';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['a page with its name', '<meta name="build" content="a-7"><canvas id="game" tabindex="-1">', 'a-7'],
  ['a page from before builds had names', '<canvas id="game" tabindex="-1">', 'game'],
  ['the sign-in of a hotel', '<form></form>', undefined],
])('what stands at the address is known: %s', async (_what, markup, build) => {
  vi.stubGlobal('fetch', async () => new Response(markup));
  expect(await newestBuild()).toBe(build);
});
