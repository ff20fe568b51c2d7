import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import type { Shell } from '../../src/app/context';
import { openBrowser, openPage } from './page';

/** The way of a new player in short, through the real page and the real server. */

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

/** What the page shows of itself to those who work on the game. */
interface GameHandle {
  readonly root: Shell['root'];
  readonly ui: Shell['ui'];
  readonly net: Shell['session'];
  readonly shell: Shell;
  stepWorld(dt: number): void;
}
declare global {
  var game: GameHandle | undefined;
}

const CASTLE = 0;
const PLOT = 3;

/** Before the game is there, its name belongs to the canvas. */
async function inCity(page: Page): Promise<void> {
  await page.waitForFunction(() => globalThis.game?.root && !document.getElementById('gate'));
}

/** Lets the city live through a stretch of time at once. */
const pass = (page: Page, seconds: number): Promise<void> =>
  page.evaluate((ticks) => {
    for (let i = 0; i < ticks; i++) globalThis.game?.stepWorld(0.05);
  }, seconds * 20);

const plotNow = (page: Page, id = PLOT) => page.evaluate((plot) => ({ ...globalThis.game?.root.plots[plot] }), id);

/** Presses a button wherever it stands; other windows may lie over it while the city is drawn slowly. */
const press = async (page: Page, selector: string): Promise<void> => {
  await page.waitForSelector(selector, { state: 'attached' });
  await page.evaluate((at) => document.querySelector<HTMLElement>(at)?.click(), selector);
};

/** The question is lower than the card that it replaces, so the second tap falls on the map; says whether the question stays. */
function doubleTapHere(): boolean {
  const here = document.querySelector<HTMLElement>('#world [data-w=here]');
  const canvas = document.querySelector<HTMLElement>('#world canvas');
  if (!here || !canvas) return false;
  const { x: clientX, y: clientY } = here.getBoundingClientRect();
  here.click();
  // A finger that only the script knows can't be captured.
  canvas.setPointerCapture = () => {};
  for (const type of ['pointerdown', 'pointerup']) canvas.dispatchEvent(new PointerEvent(type, { clientX, clientY }));
  return document.querySelector('#world .wask') !== null;
}

/** A new lord chooses where on the world's map his city stands. */
async function settle(page: Page): Promise<void> {
  await press(page, '[data-act=tutShort]');
  // On a slow machine the daily rewards may come before the map.
  const map = (): boolean => {
    document.querySelector<HTMLElement>('.mclose')?.click();
    return document.querySelector('#world [data-w=random]') !== null;
  };
  await page.waitForFunction(map, null, { polling: 500 });
  await press(page, '#world [data-w=random]:not(:disabled)');
  await page.waitForFunction(
    () => document.querySelector<HTMLButtonElement>('#world [data-w=here]')?.disabled === false,
  );
  // However much there is to read about a site, the way on stays in sight.
  const { y = Number.NaN, height = 0 } = (await page.locator('#world [data-w=here]').boundingBox()) ?? {};
  expect(y + height).toBeLessThan(page.viewportSize()?.height ?? 0);
  // A tap right after the suggestion counts as one that was meant for it.
  await page.waitForTimeout(1000);
  // The place is for good: the map asks once more, and a double tap is no answer.
  expect(await page.evaluate(doubleTapHere)).toBe(true);
  // It can be answered once it could be read, which is later where the page is drawn slowly.
  const answer = (): boolean => {
    document.querySelector<HTMLElement>('#world .wask + .acts [data-w=here]')?.click();
    return globalThis.game?.shell.placed === true;
  };
  await page.waitForFunction(answer, null, { polling: 1000 });
}

test('a new lord builds, upgrades, meets a hero, and finds it all again', async () => {
  const { page, complaints } = await openPage(browser, `${inject('url')}/`, { width: 844, height: 390, dark: true });
  await page.fill('input[name=name]', 'Road_walker');
  await page.fill('input[name=pass]', 'long enough');
  await page.check('input[name=age]');
  await page.click('[data-k=register]');
  await inCity(page);
  await settle(page);

  await page.evaluate((plot) => globalThis.game?.ui.select({ kind: 'plot', id: plot }), PLOT);
  await press(page, `[data-act=build][data-v*=inn]`);
  expect(await plotNow(page)).toMatchObject({ type: 'inn', level: 0, build: { to: 1 } });
  await pass(page, 60);
  expect(await plotNow(page)).toMatchObject({ type: 'inn', level: 1 });

  await page.evaluate(() => {
    if (globalThis.game) globalThis.game.root.treasury += 5000;
  });
  for (const plot of [CASTLE, PLOT]) {
    await page.evaluate((id) => globalThis.game?.ui.select({ kind: 'plot', id }), plot);
    await press(page, `[data-act=upgrade]`);
    await pass(page, 240);
    expect(await plotNow(page, plot)).toMatchObject({ level: 2 });
  }

  const hero = await page.evaluate(() => {
    const found = globalThis.game?.root.heroes[0];
    if (found) globalThis.game?.ui.select({ kind: 'hero', id: found.id });
    return found?.name ?? '?';
  });
  await page.waitForFunction((name) => document.querySelector('#selbar')?.textContent?.includes(name), hero);

  await page.evaluate(() => globalThis.game?.net.flush());
  await page.reload();
  await inCity(page);
  expect(await plotNow(page)).toMatchObject({ type: 'inn', level: 2 });
  expect(await page.evaluate(() => globalThis.game?.root.heroes.map(({ name }) => name))).toContain(hero);
  expect(complaints).toEqual([]);
});
