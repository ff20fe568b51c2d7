import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { openBrowser, openPage } from './page';
import type {} from './warstage';

let browser: Browser;
let page: Page;
let complaints: string[];
beforeAll(async () => {
  browser = await openBrowser();
  ({ page, complaints } = await openPage(browser, `${inject('url')}/gallery.html`, { width: 844, height: 390 }));
  await page.waitForSelector('body[data-shown]');
  // As a text, so that nobody but the page resolves it.
  await page.evaluate("import('/tests/browser/warstage.ts')");
});
afterAll(() => browser?.close());

test('a siege is fought before its own wall, and the city is there again afterwards', async () => {
  const camera = () => page.evaluate(() => window.war.view.camera.position.toArray());
  await page.evaluate(() => window.war.run(0));
  const before = await camera();
  await page.evaluate(() => window.war.watch(9, { siege: { tac: 'storm', dtac: 'oil' } }));
  await page.evaluate(() => window.war.run(5));
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/siege.png` });
  expect(await page.evaluate(() => window.war.view.shows.lair?.show.active)).toBe(true);
  expect(await camera()).not.toEqual(before);
  await page.click('.lairbar button');
  await page.evaluate(() => window.war.run(0));
  expect(await page.evaluate(() => window.war.view.shows.lair)).toBeNull();
  expect(await camera()).toEqual(before);
  expect(complaints).toEqual([]);
});

test('grounds that are opened again and again hold no more each time', async () => {
  const held = await page.evaluate(async () => {
    const { war } = window;
    const counts: number[] = [];
    for (let round = 0; round < 10; round++) {
      await war.watch([6, 2][round % 2] ?? 6);
      war.run(3);
      document.querySelector<HTMLElement>('.lairbar button')?.click();
      war.run(0);
      counts.push(war.held());
    }
    return counts;
  });
  expect(held[9]).toBeLessThanOrEqual((held[3] ?? 0) + 4);
});
