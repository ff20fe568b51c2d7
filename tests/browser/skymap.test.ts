/*
 * Clicks through the map of the Sky Isles as a visitor and as a founder, and then watches how it
 * paints. The page has no server: window.sky opens the map with made-up answers and writes down
 * what the map calls. A test opens a map, waits until its answers are in, taps a spot, and
 * compares the card and the list of calls with what it expects.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from './page';
import type {} from './skystage';
import { openStage } from './stage';

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
  ({ page } = await openStage(browser, 'skystage', { width: 1200, height: 700, dark: true }));
});
afterAll(() => browser?.close());

const press = (action: string): Promise<void> => page.click(`#world [data-w="${action}"]`);
const card = (): Promise<string> => page.innerText('#world .wcard');
/**
 * Reading empties the list, so the next look shows just what has been called since.
 */
const calls = (): Promise<unknown[][]> => page.evaluate(() => window.sky.calls.splice(0));

/** Taps an isle by its number, or the boss, in the middle of the screen. */
async function tap(what: number | 'boss'): Promise<void> {
  // Before the map has been seen for a moment, it takes a tap for one that has opened it.
  await page.waitForFunction(() => window.sky.map?.isAwake(performance.now()));
  // The map is moved until the spot lies at its centre, so even a far isle is in view when the
  // mouse clicks. An unknown spot gives the corner of the page.
  const at = await page.evaluate((id) => {
    const { map, SKY_ISLES, BOSS_SPOT } = window.sky;
    const spot = id === 'boss' ? BOSS_SPOT : SKY_ISLES[id];
    if (!map || !spot) return [0, 0] as const;
    [map.cx, map.cy] = [spot.x, spot.y];
    return map.toScreen(spot.x, spot.y);
  }, what);
  await page.mouse.click(at[0], at[1]);
}

test('a lord looks around among the isles, and each card leads where it says', async () => {
  await page.evaluate(() => window.sky.browse());
  // Both answers come asynchronously, and the cards tapped below are made from them.
  await page.waitForFunction(() => window.sky.map?.keeps && window.sky.map.boss);
  expect(await card()).toContain('Ada');

  await tap(0);
  // The tags must be readable as text: had the names gone in as markup, innerText would show the
  // words without them.
  expect(await card()).toMatch(/Great Keep.*Sun <b>Guard<\/b>.*No <i>war<\/i>/is);
  await press('toKeepLive');
  expect([await calls(), await page.$('#world')]).toEqual([[['live', 0, 'war']], null]);

  await page.evaluate(() => window.sky.browse());
  await page.waitForFunction(() => window.sky.map?.keeps && window.sky.map.boss);
  await tap('boss');
  // The stage's boss has 3e8 of 1e9 left, which makes 30%.
  expect(await card()).toContain('30%');
  await press('toBoss');
  expect(await calls()).toEqual([['boss']]);
});

test('a founder is refused, tries elsewhere, and leaves the map with his city founded', async () => {
  await page.evaluate(() => window.sky.found());
  const here = page.locator('#world [data-w="here"]');
  // Whatever the card says, the button stays under the finger.
  const place = await here.boundingBox();
  /** The map asks once more; a double tap is no answer. */
  const found = async (): Promise<void> => {
    await here.click();
    expect(await card()).toMatch(/Nobody can cross yet.*💰/s);
    expect(await here.boundingBox()).toEqual(place);
    // Long enough for the next click to count as an answer and no longer as the second half of a
    // double tap.
    await page.waitForTimeout(700);
    await here.click();
  };
  // Without a chosen site there is nothing to found on, and tapping an isle that holds a keep
  // doesn't change that.
  expect(await here.isDisabled()).toBe(true);
  await tap(0);
  expect([await card(), await here.isDisabled()]).toEqual([expect.stringContaining('Sky Keep'), true]);

  // The first founding takes this refusal from the list; the second finds the list empty and
  // succeeds.
  await page.evaluate(() => window.sky.refusals.push('No <b>gold</b>'));
  await press('random');
  await found();
  expect(await card()).toContain('No <b>gold</b>');
  await press('random');
  expect(await card()).not.toContain('<b>');
  // Read before the founding, because the map is gone after it. The refused try stands in the list
  // of calls too, so the last entry is the one to compare.
  const site = await page.evaluate(() => window.sky.map?.cand);
  await found();
  expect((await calls()).at(-1)).toEqual(['found', site?.x, site?.y]);
  expect(await page.$('#world')).toBeNull();
});

test('closely looked at, the sky is painted once and then left alone', async () => {
  await page.evaluate(() => window.sky.browse());
  await page.waitForFunction(() => window.sky.map?.painted);
  // The scale at which most tiles are in view; each picture asks for one more.
  const look = (): Promise<{ tiles: number; jobs: number } | undefined> =>
    page.evaluate(() => {
      const { map } = window.sky;
      map?.zoomAt([600, 350], 1);
      map?.draw();
      return map?.tiles.count;
    });
  await expect.poll(look).toEqual({ tiles: 24, jobs: 0 });
  // Five more pictures must leave the count of tiles as it is and bring no new job.
  for (let i = 0; i < 5; i++) expect(await look()).toEqual({ tiles: 24, jobs: 0 });
});
