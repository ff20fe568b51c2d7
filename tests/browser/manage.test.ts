/*
 * Works the city's panel as a player would and checks both what it shows and what it does to the
 * city. The tests write straight into ui.s, so a fresh page is opened before each of them. The
 * usual path is to act or change the state, mark the interface dirty where the change went past
 * it, call ui.update to have it drawn, and then read the document. Where real pointers or fingers
 * matter, the input comes from outside the page.
 */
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
  ({ page } = await openStage(browser, 'uistage', { width: 844, height: 390, dark: true }));
});
afterEach(() => page.context().close());

test('a slider stays the same under the finger while the city takes each of its steps', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    ui.act('tab', 'manage');
    ui.update(0.3);
    const tax = document.querySelector('#tax') as HTMLInputElement;
    const rates = [20, 35].map((value) => {
      tax.value = String(value);
      tax.dispatchEvent(new Event('input', { bubbles: true }));
      ui.update(0.3);
      return ui.s.taxRate;
    });
    // Besides the rates, the very same element must still stand in the document: a redraw that put
    // a new slider there would tear it from the finger that holds it.
    return [...rates, document.querySelector('#tax') === tax, document.querySelector('#taxv')?.textContent];
  });
  expect(seen).toEqual([0.2, 0.35, true, '35%']);
});

test('a finger that scrolls the page sets no taxes; one that goes along the slider or taps it does', async () => {
  const touch = { width: 844, height: 390, dark: true, touch: true };
  const { page: phone } = await openStage(browser, 'uistage', touch);
  // Touches sent through the browser's protocol go through its own handling of gestures, which
  // decides between scrolling and dragging. Events dispatched in the page would scroll nothing.
  const glass = await phone.context().newCDPSession(phone);
  await phone.evaluate(() => {
    window.ui.act('tab', 'manage');
    window.ui.update(0.3);
  });
  /** From where the slider says 40 %, over so many pixels; every rate that he sets meanwhile. */
  const swipe = async (across: number, down: number): Promise<number[]> => {
    // Each swipe starts alike: scrolled to the top, at a rate of 10 %, with the tab left and
    // entered again before the slider is measured.
    await phone.evaluate(() => {
      const { ui } = window;
      ui.leftBody.closest('.body')?.scrollTo(0, 0);
      ui.cmd('tax', { rate: 0.1 });
      ui.act('tab', 'heroes');
      ui.act('tab', 'manage');
      ui.update(0.3);
    });
    const { x = 0, y = 0, width = 0, height = 0 } = (await phone.locator('#tax').boundingBox()) ?? {};
    const rates = new Set<number>();
    for (let step = 0; step <= 12; step++) {
      // The finger lands far from the 10 % that is set, so a touch wrongly taken for a choice
      // would show at once. For swipe(-100, 4), step 6 lies 50 pixels to the left of the start and
      // 2 below it.
      const at = { x: x + 0.8 * width + (across * step) / 12, y: y + height / 2 + (down * step) / 12 };
      const type = step ? 'touchMove' : 'touchStart';
      // A tap has no way to go, so it sends the first touch and no moves.
      if (!step || across || down) await glass.send('Input.dispatchTouchEvent', { type, touchPoints: [at] });
      rates.add(await phone.evaluate(() => Math.round(100 * window.ui.s.taxRate)));
    }
    await glass.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await phone.waitForTimeout(100);
    // The set holds each different rate once, and the final one is added after it. [10, 10]
    // therefore says that the rate stood at 10 throughout and also after the finger had left.
    return [...rates, await phone.evaluate(() => Math.round(100 * window.ui.s.taxRate))];
  };
  expect(await swipe(5, -120)).toEqual([10, 10]);
  expect((await swipe(-100, 4)).at(-1)).toBeGreaterThan(10);
  await swipe(0, 0);
  await expect.poll(() => phone.evaluate(() => window.ui.s.taxRate)).toBeGreaterThan(0.3);
  await phone.context().close();
});

test('every tab and view has something to show, and the arena closes in the New Realm', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const length = (act: string, v: string): boolean => {
      ui.act(act, v);
      ui.update(0.3);
      return (ui.leftBody.textContent ?? '').length > 10;
    };
    const views = ['main', 'projects', 'edicts', 'wonders', 'kahya', 'last', 'zones'].map((v) => length('mtab', v));
    const tabs = ['heroes', 'missions', 'log', 'arena'].map((v) => length('tab', v));
    // The arena has to be the last tab opened above, because the change of world is checked by
    // where the interface goes from there.
    ui.s.world = 1;
    ui.dirty = true;
    ui.update(0.3);
    return [...views, ...tabs, ui.tab];
  });
  expect(seen).toEqual([...Array(11).fill(true), 'manage']);
});

test('a hunting ground in the list leads there, and its buttons do only their own work', async () => {
  const press = async (selector: string) => {
    await page.evaluate(() => {
      const { ui } = window;
      Object.assign(ui.s.zones[1] ?? {}, { unlocked: true });
      ui.act('mtab', 'zones');
      ui.update(0.3);
    });
    await page.click(selector);
    return page.evaluate(() => window.ui.view.selected);
  };
  // This has to come before the press on the row below, which does select a ground; here the
  // selection must still be empty.
  expect(await press('[data-act=zrCap][data-v="0:1"]')).toBeNull();
  const modes: (number | undefined)[] = [];
  for (let i = 0; i < 3; i++) {
    // The selector matches the beginning of the value alone, so it finds the button whatever
    // follows there after a press. Three presses go through 1 and 2 and back to no mode.
    await press('[data-act=zrMode][data-v^="0:1:"]');
    modes.push(await page.evaluate(() => window.ui.s.zr?.[1]?.m));
  }
  expect(modes).toEqual([1, 2, undefined]);
  expect(await press('.cxzr[data-v="2"] > i')).toMatchObject({ kind: 'zone', id: 2 });
});

test('the list of heroes keeps its order while it is read, and finds names in any letters', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const [first, second, third] = ui.s.heroes;
    if (!first || !second || !third) return [];
    // The name has letters beyond plain Latin and a piece of markup, so the search below must
    // match capitals, plain letters and the sign < alike.
    first.name = 'Işık <b>';
    second.level = 9;
    ui.act('tab', 'heroes');
    ui.update(0.3);
    const rows = (): string[] =>
      [...document.querySelectorAll<HTMLElement>('.cxhr')]
        .filter((row) => !row.hidden)
        .map((row) => row.dataset.v ?? '');
    const before = rows();
    // With level 20 the third hero would move above the second, who has 9, if the list were sorted
    // anew.
    third.level = 20;
    ui.windows.heroes.heroRowsAt = 0;
    ui.dirty = true;
    ui.update(0.3);
    const kept = rows().join() === before.join();
    const field = document.querySelector('.cxhq') as HTMLInputElement;
    const finds = (typed: string): boolean => {
      field.value = typed;
      field.dispatchEvent(new Event('input', { bubbles: true }));
      return rows().join() === String(first.id);
    };
    return [before[0] === String(second.id), kept, finds('IŞIK <') && finds('Isik <')];
  });
  expect(seen).toEqual([true, true, true]);
});

test('the sheet of a hero of whom another tab tells leads back there, by its button and when he is gone', async () => {
  const seen = await page.evaluate(() => {
    const { ui } = window;
    const [, hero] = ui.s.heroes;
    const open = (): string => {
      ui.act('tab', 'missions');
      ui.act('heroSheet', String(hero?.id));
      ui.update(0.3);
      return document.querySelector('.hdet')?.textContent ?? '';
    };
    const told = open().includes(hero?.name ?? '?');
    const back = document.querySelector<HTMLElement>('.hdet [data-back]');
    back?.click();
    const tabs = [ui.tab];
    open();
    // This is the hero whose sheet is open, taken from the same place in the list as above. The
    // missions tab must come back without a press.
    ui.s.heroes.splice(1, 1);
    ui.dirty = true;
    ui.update(0.3);
    return [told, back?.textContent, ...tabs, ui.tab];
  });
  expect(seen).toEqual([true, '← 📋 Missions', 'missions', 'missions']);
});

test("the first hero's sheet is open, and shows what a press has done while the pointer still rests there", async () => {
  const sheet = (): Promise<string> =>
    page.evaluate(() => {
      window.ui.update(0.3);
      return document.querySelector('.hdet')?.textContent ?? '';
    });
  await page.evaluate(() => {
    const { ui } = window;
    ui.s.treasury = 1e6;
    ui.act('tab', 'heroes');
  });
  const before = await sheet();
  // A real click leaves the pointer resting on the button, which ui.act wouldn't do, and the sheet
  // must change even so.
  await page.click('.hdet [data-act=gift]');
  expect(await sheet()).not.toBe(before);
});

test('the report of the time away waits for an inn and for the end of a siege, and names are only names', async () => {
  const seen = await page.evaluate(() => {
    const { ui, parts } = window;
    const city = {
      world: 0 as const,
      treasury: -50,
      tax: 10,
      sales: 5,
      kills: 3,
      bosses: 0,
      levels: 2,
      built: 0,
      missions: 0,
      missionsOk: 0,
      items: 0,
      upN: 1,
      ups: [{ name: '<img id="bad">', from: 1, to: 3 }],
    };
    const report = { seconds: 1800, away: 3600, capped: false, cities: [city] };
    const events: string[] = [];
    // Put in place before the first call, so that it hears both; the two calls together may give
    // just one event.
    ui.track = (name) => events.push(name);
    parts.comeHome(ui, report);
    ui.update(0.05);
    const log = [ui.modalOpen];
    ui.s.plots[1] = { type: 'inn', level: 1, revenue: 0, builtAt: 0 };
    ui.siege = { id: 'm', key: 'm', march: 1, foe: 'x', part: '', n: 1, arrive: 0, left: 9000, p: 0 };
    parts.comeHome(ui, report);
    ui.update(0.05);
    log.push(ui.modalOpen);
    // comeHome isn't called again: the update after the siege must itself bring up the report that
    // was held back.
    ui.siege = null;
    ui.update(0.05);
    // Had the name been taken as markup, an image with this id would now be in the document.
    log.push(ui.modalOpen, document.querySelector('#bad') === null);
    return { log, events };
  });
  expect(seen).toEqual({ log: [false, false, true, true], events: ['back'] });
});
