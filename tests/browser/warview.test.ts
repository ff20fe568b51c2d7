import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from './keepstage';
import { openBrowser } from './page';
import { openStage } from './stage';
import type {} from './warstage';

const SCREEN = { width: 422, height: 195, plain: true };

let browser: Browser;
let page: Page;
let complaints: string[];
beforeAll(async () => {
  browser = await openBrowser();
  ({ page, complaints } = await openStage(browser, 'warstage', SCREEN));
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
  const stale = () => page.evaluate(() => window.war.view.stale);
  expect(await stale()).toBe(false);
  await page.click('.lairbar button');
  expect(await stale()).toBe(true);
  await page.evaluate(() => window.war.run(0));
  expect(await stale()).toBe(false);
  expect(await page.evaluate(() => window.war.view.shows.lair)).toBeNull();
  expect(await camera()).toEqual(before);
  expect(complaints).toEqual([]);
});

test('battles that are watched again and again leave nothing behind', async () => {
  const { page } = await openStage(browser, 'warstage', { ...SCREEN, dark: true });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable');
  const held = async () => {
    // Until the next picture the browser itself holds what has just left the page.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
    await devtools.send('HeapProfiler.collectGarbage');
    const { metrics } = await devtools.send('Performance.getMetrics');
    const of = (name: string): number => metrics.find((one) => one.name === name)?.value ?? 0;
    const card = await page.evaluate(() => window.war.held());
    // Those on the page come and go with the life of the city.
    const shown = await page.evaluate(() => {
      const walk = document.createTreeWalker(document);
      let n = 1;
      while (walk.nextNode()) n++;
      return n;
    });
    const listeners = of('JSEventListeners');
    return { ...card, listeners, lost: of('Nodes') - shown, heap: of('JSHeapUsedSize') / 2 ** 20 };
  };
  /** Three grounds stay, a fourth takes the place of one; without any the battle is at the gate. */
  const tenTimes = (): Promise<boolean[]> =>
    page.evaluate(async () => {
      const told: boolean[] = [];
      window.war.sameLuck();
      for (const lair of [9, 6, undefined, 2, 0, 9, 6, undefined, 2, 0]) told.push(await window.war.whole(lair));
      return told;
    });
  // The first time, much is made at its first use.
  for (let i = 0; i < 2; i++) expect(await tenTimes()).not.toContain(false);
  const before = await held();
  expect(await tenTimes()).not.toContain(false);
  // What one battle left behind, ten would have left ten times. The browser lets go of some things late.
  const left = async () => {
    const after = await held();
    // The bar over a battle alone has a dozen nodes.
    const most = { geometries: 10, textures: 10, listeners: 10, elements: 10, lost: 40 } as const;
    const kinds = Object.keys(most) as (keyof typeof most)[];
    const many = kinds.filter((kind) => after[kind] - before[kind] >= most[kind]);
    if (process.env.SHOTS) console.log(before, after);
    return after.heap - before.heap < 5 ? many : [...many, 'heap'];
  };
  await expect.poll(left).toEqual([]);
  await page.context().close();
});

test.each([
  ['a battle on its own ground', 9],
  ['the city with a battle before its gate', undefined],
])('when the graphics card forgets everything, %s is there again as it was', async (_, ground) => {
  await page.evaluate((lair) => window.war.watch(lair), ground);
  const [before, after] = await page.evaluate(async () => {
    const { war } = window;
    // The player holds the camera.
    war.view.cam.camUser = Number.POSITIVE_INFINITY;
    war.run(4);
    const seen = war.look();
    await war.loseCard();
    return [seen, war.look()];
  });
  const apart = before.map((value, i) => Math.abs(value - (after[i] ?? 0)));
  expect(Math.max(...before.filter((_value, i) => i % 4 < 3))).toBeGreaterThan(60);
  expect(apart.reduce((sum, value) => sum + value, 0) / apart.length).toBeLessThan(2);
  await page.evaluate(() => window.war.run(60));
  const { lair, gate } = await page.evaluate(() => {
    const { shows } = window.war.view;
    return { lair: shows.lair !== null, gate: shows.gate?.active ?? false };
  });
  expect([lair, gate]).toEqual([false, false]);
  expect(complaints).toEqual([]);
});

test("the tour of a Sky Keep says whose keep is attacked, and the city is there again as often as it's watched", async () => {
  await page.evaluate("window.stageOf('/tests/browser/keepstage.ts')");
  // He comes from a far land, whose bar leads back to his city.
  await page.evaluate(() => document.body.insertAdjacentHTML('afterbegin', '<b class="lairbar afield">Peaks</b>'));
  expect(await page.isVisible('.afield')).toBe(true);
  const tour = async () => {
    await page.evaluate(() => window.shell.ui.act('riraTours'));
    await page.click('[data-act="keepTour"]');
    const tide = page.locator('.klv-tide:not(:empty)');
    await tide.waitFor({ state: 'attached' });
    const seen = [await page.locator('.klv-tt').textContent(), await tide.textContent()];
    expect(seen).toEqual([
      expect.stringMatching(/Great Keep.*\[SW\] Sky Wardens/),
      expect.stringMatching(/\[IE\].*\[SW\]/),
    ]);
    await page.locator('#klv:not(.loading)').waitFor({ state: 'attached' });
    expect(await page.isVisible('.afield')).toBe(false);
    // The first press would only close a dialog that still lay over it.
    await page.keyboard.press('Escape');
    // The tours from which he came are there again, and lead out.
    await page.click('#modal.show .mclose');
    return page.evaluate(() => {
      const { stage, view } = window.shell;
      const left = [stage.room, view.inputLocked, document.body.className, document.querySelector('#klv, #modal.show')];
      return { left, held: window.war.held() };
    });
  };
  // The card has forgotten everything in the test before, and the city hands it over again meanwhile. What a tour leaves behind, each one does.
  const kinds = ['geometries', 'textures', 'elements'] as const;
  let grown: readonly string[] = kinds;
  let before = await tour();
  for (let more = 5; grown.length && more > 0; more--) {
    const now = await tour();
    expect(now.left).toEqual([null, false, '', null]);
    grown = kinds.filter((kind) => now.held[kind] > before.held[kind]);
    before = now;
  }
  expect(grown).toEqual([]);
  expect(complaints).toEqual([]);
});
