/*
 * Leads a new player through the game in a page that lacks what an old iPhone lacks, from
 * registering to a dungeon's room. becomeIPhone has to run before the game's own code, so the page
 * starts blank and gets the script before it goes to the game. On the way, smallFields looks at
 * the form and at the sheets that open, while the complaints gathered by openPage must stay empty.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import type { Shell } from '../../src/app/context';
import { openBrowser, openPage } from './page';

/** The handle that the page gives to whoever works on the game. */
declare const game: { readonly ui: Shell['ui']; readonly shell?: Shell };

/** Takes from the page, before it loads, what the oldest iPhone that can play doesn't have. */
function becomeIPhone(): void {
  // Two steps up from an array's iterator lies the prototype that iterators share, where map,
  // filter and the other helpers live. The empty objects satisfy the types, as getPrototypeOf may
  // answer null.
  const iterator = Reflect.getPrototypeOf(Reflect.getPrototypeOf([].values()) ?? {}) ?? {};
  const lacks: readonly (readonly [owner: object, ...names: string[]])[] = [
    [Document.prototype, 'fullscreenEnabled', 'fullscreenElement', 'exitFullscreen', 'startViewTransition'],
    [Element.prototype, 'requestFullscreen', 'checkVisibility', 'computedStyleMap', 'scrollIntoViewIfNeeded'],
    [HTMLElement.prototype, 'popover', 'showPopover', 'hidePopover', 'togglePopover', 'virtualKeyboardPolicy'],
    [ScreenOrientation.prototype, 'lock', 'unlock'],
    [Navigator.prototype, 'getBattery', 'vibrate', 'connection', 'deviceMemory', 'userAgentData', 'keyboard'],
    [Navigator.prototype, 'scheduling', 'wakeLock', 'clipboard', 'permissions', 'getGamepads', 'virtualKeyboard'],
    [window, 'requestIdleCallback', 'cancelIdleCallback', 'Notification', 'PushManager', 'ImageDecoder', 'chrome'],
    [window, 'scheduler', 'navigation', 'cookieStore', 'trustedTypes', 'SharedWorker', 'showOpenFilePicker'],
    // These come only by a safe way, and a phone at home comes by none.
    [window, 'caches'],
    [Crypto.prototype, 'randomUUID'],
    [AbortSignal, 'any'],
    [URL, 'canParse', 'parse'],
    [Promise, 'withResolvers', 'try'],
    [Object, 'groupBy'],
    [Map, 'groupBy'],
    [Array, 'fromAsync'],
    [ArrayBuffer.prototype, 'transfer', 'transferToFixedLength'],
    [Set.prototype, 'union', 'intersection', 'difference', 'isSubsetOf', 'isSupersetOf', 'isDisjointFrom'],
    [iterator, 'map', 'filter', 'take', 'drop', 'flatMap', 'reduce', 'toArray', 'some', 'every', 'find'],
  ];
  // Reflect.deleteProperty answers false where the delete operator would throw in strict code, so
  // the list may name things that this browser doesn't have or won't give up.
  for (const [owner, ...names] of lacks) for (const name of names) Reflect.deleteProperty(owner, name);
  // It writes no WebP: whoever asks for it gets a PNG.
  const { toBlob } = HTMLCanvasElement.prototype;
  // Passing on the callback alone drops the type and quality asked for, and the standard's default
  // is PNG. It is a plain function because this must be the canvas it is called on.
  HTMLCanvasElement.prototype.toBlob = function (done) {
    toBlob.call(this, done);
  };
}

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
// The browser is still undefined if opening it failed, and then there is nothing to close.
afterAll(() => browser?.close());

/** Safari enlarges the page for good when somebody types in letters that are smaller than this on the glass. */
const LEAST_LETTERS = 16;

const smallFields = (page: Page): Promise<string[]> =>
  page.evaluate((least) => {
    const scale = Number(getComputedStyle(document.documentElement).getPropertyValue('--scale') || 1);
    const fields = [
      ...document.querySelectorAll<HTMLElement>('input:not([type=range], [type=checkbox]), textarea, select'),
    ];
    // At a scale of 0.8, letters of 20 pixels come to 16 and pass, while 18 come to 14.4 and are
    // reported. The hundredth allows for rounding.
    const small = fields.filter((field) => Number.parseFloat(getComputedStyle(field).fontSize) * scale < least - 0.01);
    return small.map(({ outerHTML }) => outerHTML);
  }, LEAST_LETTERS);

test('a lord with an iPhone founds his city, finds all settings, and opens windows and a room', async () => {
  const screen = { width: 844, height: 390, touch: true, dark: true };
  const { page, complaints } = await openPage(browser, 'about:blank', screen);
  // Playwright sends the function over as text, so it can use nothing from outside its own body.
  await page.addInitScript(becomeIPhone);
  await page.goto(`${inject('url')}/`);
  await page.fill('[name=name]', 'Perihan');
  await page.fill('[name=pass]', 'hearthstone');
  expect(await smallFields(page)).toEqual([]);
  await page.check('[name=age]');
  await page.click('[data-k=register]');
  await page.waitForFunction(() => (game.shell?.view.drawing.drawn ?? 0) > 0 && !document.querySelector('#gate'));

  // It closes what is open.
  await page.waitForSelector('.tut-wel');

  /** How much can be pressed on the sheet that has opened last. */
  const buttons = (): number => {
    const sheets = document.querySelectorAll('#menu.show .mbody, .show > :is(.box, .win):not(:has(.tut-wel))');
    return [...sheets].at(-1)?.querySelectorAll('button, input, select, textarea').length ?? 0;
  };
  const open = async (act: string, value = ''): Promise<void> => {
    await page.evaluate(([name, v]) => game.ui.act(name, v), [act, value] as const);
    // The sheet may fill late, so the count is asked again until at least three controls are
    // there; the message tells which act failed.
    await expect.poll(() => page.evaluate(buttons), { message: `${act} ${value}` }).toBeGreaterThan(2);
    expect(await smallFields(page)).toEqual([]);
  };
  await page.evaluate(() => game.ui.act('menu'));
  for (const tab of ['main', 'power', 'ctrl', 'fb']) await open('sTab', tab);
  expect(complaints).toEqual([]);
  await page.evaluate(() => game.ui.act('menu'));
  for (const tab of ['manage', 'heroes', 'missions', 'log']) await open('tab', tab);
  for (const act of ['daily', 'ally', 'bag', 'stats', 'help', 'events']) await open(act);

  await page.evaluate(() => game.ui.windows.tours?.tzTour(0));
  // While there is no room yet the condition is falsy and the wait goes on. Complaints are read
  // after it, so that those from building the room count too.
  await page.waitForFunction(() => game.shell?.stage.room && !game.shell.stage.room.within);
  expect(complaints).toEqual([]);
  await page.context().close();
});
