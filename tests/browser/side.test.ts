import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser } from './page';
import { openStage } from './stage';
import type {} from './uistage';

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

beforeEach(async () => {
  ({ page } = await openStage(browser, 'uistage', { width: 1440, height: 900 }));
});
afterEach(() => page.context().close());

/** What is on screen of the selection: its bar, its panel. */
const shown = (): Promise<string[]> =>
  page.evaluate(() => {
    const { side, selbar } = window.ui;
    return [selbar.className, side.classList.contains('show') ? 'panel' : ''];
  });

test("a hero's sheet takes the place of his card, a building's bar stays beside its panel", async () => {
  await page.evaluate(() => window.ui.select({ kind: 'hero', id: window.ui.s.heroes[0]?.id ?? 0 }));
  expect(await shown()).toEqual(['show hero', '']);
  await page.evaluate(() => document.querySelector<HTMLElement>('#selbar [data-act="sideInfo"]')?.click());
  await page.evaluate(() => window.ui.update(0.05));
  expect(await shown()).toEqual(['', 'panel']);

  await page.evaluate(() => window.ui.select({ kind: 'plot', id: 0 }));
  expect(await shown()).toEqual(['show plot', '']);
  await page.evaluate(() => document.querySelector<HTMLElement>('#selbar [data-act="sideInfo"]')?.click());
  await page.evaluate(() => window.ui.update(0.05));
  expect(await shown()).toEqual(['show plot', 'panel']);
});

test('an empty plot opens its build menu at once, and a press builds', async () => {
  await page.evaluate(() => window.ui.select({ kind: 'plot', id: 1 }));
  expect(await shown()).toEqual(['', 'panel']);
  const built = await page.evaluate(() => {
    document.querySelector<HTMLElement>('#side .bopt:not(:disabled)')?.click();
    return window.ui.s.plots[1]?.build !== undefined;
  });
  expect(built).toBe(true);
});

test('all actions of a panel stand in one bar under its head, and explanations have their switch', async () => {
  await page.evaluate(() => window.ui.select({ kind: 'zone', id: 1 }));
  const acts = await page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('#side .head + .acts.stop > *')].map(({ dataset }) => dataset.act),
  );
  expect(acts).toEqual(['unlock', 'focusZone']);
  const unfolded = await page.evaluate(() => {
    document.querySelector<HTMLElement>('#side > .sdinfo')?.click();
    return document.querySelector('#side.sdesc .desc') !== null;
  });
  expect(unfolded).toBe(true);
});

test("a hero's figure turns under the finger, stays so while the sheet is refreshed, and turns back by a tap", async () => {
  const pictures = await page.evaluate(async () => {
    const { ui } = window;
    ui.select({ kind: 'hero', id: ui.s.heroes[0]?.id ?? 0 });
    ui.windows.side.sideFull = true;
    ui.dirty = true;
    ui.update(0.05);
    const canvas = document.querySelector('#side .hqf > canvas') as HTMLCanvasElement;
    const press = (type: string, clientX: number): boolean =>
      canvas.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX }));
    const seen = [canvas.toDataURL()];
    press('pointerdown', 10);
    press('pointermove', 120);
    press('pointerup', 120);
    // The figure comes with its first turn.
    while (canvas.toDataURL() === seen[0]) await new Promise(requestAnimationFrame);
    ui.dirty = true;
    ui.update(0.05);
    seen.push(canvas.toDataURL());
    press('pointerdown', 10);
    press('pointerup', 10);
    seen.push(canvas.toDataURL());
    return seen.map((one) => seen.indexOf(one));
  });
  expect(pictures).toEqual([0, 1, 0]);
});
