import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { openBrowser, openPage } from './page';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

test.each(['en', 'tr'] as const)('a new visitor gets the game without an error (%s)', async (lang) => {
  const { page, complaints } = await openPage(browser, `${inject('url')}/`, { width: 844, height: 390, lang });
  // The splash goes when the start screen stands.
  await page.waitForSelector('#boot', { state: 'detached' });
  expect(complaints).toEqual([]);
});
