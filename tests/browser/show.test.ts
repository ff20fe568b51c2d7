import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from './page';
import type {} from './showstage';
import { openStage } from './stage';

let browser: Browser;
let page: Page;
let complaints: string[];
beforeAll(async () => {
  browser = await openBrowser();
  ({ page, complaints } = await openStage(browser, 'showstage', { width: 844, height: 390, dark: true }));
});
afterAll(() => browser?.close());

test('a match of the arena is fought again in the arena, fills the picture and ends as it did', async () => {
  await page.evaluate(() => window.show.arena());
  // Its fight begins once its ground can be drawn.
  await page.waitForFunction(() => {
    const { lair, unready } = window.show.view.shows;
    return lair?.show.active && !unready;
  });
  await page.evaluate(() => window.show.run(6));
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/arena.png` });
  const spread = await page.evaluate(() => window.show.spread());
  expect(spread.cut).toBe(0);
  expect(Math.max(spread.wide, spread.high)).toBeGreaterThan(0.35);
  const end = await page.evaluate(() => {
    const { show } = window;
    const texts = new Set<string>();
    let card = '';
    for (let i = 0; i < 120 && show.view.shows.lair; i++) {
      show.run(1);
      card ||= document.querySelector('.epres')?.className ?? '';
      document.querySelector<HTMLElement>('.epclose')?.click();
      for (const text of document.querySelectorAll('.arena.win, .arena.lose')) texts.add(text.className);
    }
    return { inLair: show.view.inLair, texts: [...texts], won: show.won, card };
  });
  expect(end.inLair).toBe(false);
  expect(end.texts).toContain(`fl arena ${end.won ? 'win' : 'lose'}`);
  expect(end.card).toBe(`epres ${end.won ? 'won' : 'lost'}`);
});

test('a raid has its bar: it can be skipped to its end and closed in the middle', async () => {
  await page.evaluate(() => window.show.raid());
  await page.waitForFunction(() => window.show.view.shows.gate?.active);
  await page.evaluate(() => window.show.run(7));
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/raid.png` });
  await page.click('.epskip');
  await page.evaluate(() => window.show.run(0.2));
  expect(await page.evaluate(() => window.show.view.shows.gate?.endAge)).toBeGreaterThan(0);
  await page.click('.epexit');
  expect(await page.evaluate(() => window.show.view.shows.gate?.active)).toBe(false);
  expect(await page.locator('.epbar').count()).toBe(0);
  expect(complaints).toEqual([]);
});
