/*
 * Drives a real city view in a browser page through `window.stage`, using both genuine mouse input
 * and calls inside the page. One browser and one page serve all tests, so beforeEach puts the
 * camera, the input lock and the picks back. Frames run when a test asks for them, which makes the
 * counts of drawn frames exact.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type {} from './citystage';
import { openBrowser } from './page';
import { openStage } from './stage';

let browser: Browser;
let page: Page;
let complaints: string[];
beforeAll(async () => {
  browser = await openBrowser();
  ({ page, complaints } = await openStage(browser, 'citystage', { width: 844, height: 390, dark: true }));
});
// If the browser never started, there is nothing to close and the first error stays the one
// reported.
afterAll(() => browser?.close());

beforeEach(() =>
  page.evaluate(() => {
    const { view, frames, picks } = window.stage;
    view.focus(0, 0, 60);
    // The click test leaves the input locked.
    view.inputLocked = false;
    // Emptied in place, because the view's onPick keeps pushing into this same array.
    picks.length = 0;
    frames(3);
  }),
);

test('a city in which nothing happens is not drawn again', async () => {
  const drawn = await page.evaluate(() => {
    const { view, frames } = window.stage;
    // Bare land, far from everything that may move by itself.
    view.focus(-280, 280, 14);
    view.cam.pitch = 1.35;
    frames(30);
    view.drawing.drawUntil = 0;
    frames(30);
    const still = frames(10);
    view.cam.dist = 15;
    const zoomed = frames(1);
    frames(20);
    // The event goes in with the first frame only, at the very spot the camera looks at.
    const event = frames(1, [{ t: 'level', id: 1, x: -280, z: 280 }]);
    view.cam.pitch = 0.8;
    return { still, zoomed, event };
  });
  expect(drawn).toEqual({ still: 0, zoomed: 1, event: 1 });
});

test('a click chooses what lies under it, a drag moves the land and chooses nothing', async () => {
  const at = await page.evaluate(() => window.stage.sign());
  await page.mouse.click(at.x, at.y);
  // Taking the picks out also empties the list, so the count after the drag starts from zero.
  expect(await page.evaluate(() => window.stage.picks.splice(0))).toEqual([{ kind: 'tz', id: 3 }]);

  await page.mouse.move(at.x, at.y);
  await page.mouse.down();
  await page.mouse.move(at.x + 60, at.y + 40, { steps: 4 });
  await page.mouse.up();
  const after = await page.evaluate(() => {
    // The frame lets the view take up the drag before the sign's place is worked out again.
    window.stage.frames(1);
    return { picks: window.stage.picks.length, at: window.stage.sign() };
  });
  expect(after.picks).toBe(0);
  // The land goes with the finger.
  expect(after.at.x - at.x).toBeGreaterThan(40);
  expect(after.at.y - at.y).toBeGreaterThan(15);

  await page.evaluate(() => {
    window.stage.view.inputLocked = true;
  });
  // Aimed at where the sign hangs now, so it is the lock and not a miss that keeps the list empty.
  await page.mouse.click(after.at.x, after.at.y);
  expect(await page.evaluate(() => window.stage.picks.length)).toBe(0);
});

test.each([true, false])('the opening film leaves the city as it was (skipped: %s)', async (skip) => {
  const left = await page.evaluate((skipped) => window.stage.film(skipped), skip);
  // The list holds names of changed fields, so a failure tells which ones were left behind.
  expect(left).toEqual([]);
});

test('the camera stays over the land and within its zoom', async () => {
  const reached = await page.evaluate(() => {
    const { view, frames } = window.stage;
    const wheel = (deltaY: number): void => {
      view.canvas.dispatchEvent(new WheelEvent('wheel', { deltaY, cancelable: true }));
    };
    wheel(-9000);
    const near = view.cam.dist;
    wheel(9000);
    const far = view.cam.dist;
    view.cam.keys.add('w').add('d');
    // 200 frames of 1/30 second are nearly seven seconds with both keys held, enough to run into
    // the limit on both axes.
    frames(200);
    view.cam.keys.clear();
    return { near, far, x: Math.abs(view.cam.target.x), z: Math.abs(view.cam.target.z) };
  });
  expect(reached).toEqual({ near: 14, far: 320, x: 305, z: 305 });
  expect(complaints).toEqual([]);
});
