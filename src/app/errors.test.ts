import { expect, test, vi } from 'vitest';
import { contain } from './errors';

const reports = vi.fn(async () => new Response());
vi.stubGlobal('fetch', reports);
vi.spyOn(console, 'error').mockImplementation(() => {});

/** How many reports a fault leads to that begins in these places, one after the other. */
function reported(message: string, ...stacks: string[]): number {
  reports.mockClear();
  for (const stack of stacks) contain(Object.assign(new TypeError(message), { stack }));
  return reports.mock.calls.length;
}

test('the faults of a player’s extensions are not the game’s, in any browser', () => {
  const chromium = 'TypeError: theirs\n    at cut (chrome-extension://a/b.js:1:2)\n    at https://vandrith/x.js:1:2';
  const others = ['moz-extension', 'safari-web-extension'].map(
    (kind) => `cut@${kind}://a/b.js:1:2\n@https://vandrith/x.js:1:2`,
  );
  expect(reported('theirs', chromium, ...others)).toBe(0);
});

test('the same words from two places are two faults, however the browser writes them', () => {
  const [here, there] = ['https://vandrith/x.js:1:2', 'https://vandrith/x.js:3:4'];
  expect(
    reported('chromium', ...[here, there, here].map((at) => `TypeError: chromium\n    at f (${at})\n    at ${here}`)),
  ).toBe(2);
  expect(reported('others', ...[here, there, here].map((at) => `f@${at}\ng@${here}`))).toBe(2);
});
