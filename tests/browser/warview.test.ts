import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, inject, test } from 'vitest';
import { openBrowser, openPage } from './page';
import type {} from './warstage';

/** Every ground has shaders of its own, which software compiles slowly. */
const PATIENCE = 240_000;

let browser: Browser;
let page: Page;
let complaints: string[];
beforeAll(async () => {
  browser = await openBrowser();
  ({ page, complaints } = await openPage(browser, `${inject('url')}/gallery.html`, { width: 480, height: 270 }));
  await page.waitForSelector('body[data-shown]');
  // Drawn in software, the finest picture takes minutes.
  await page.evaluate(() => localStorage.setItem('vd_gfxq', 'high'));
  // As a text, so that nobody but the page resolves it.
  await page.evaluate("import('/tests/browser/warstage.ts')");
});
afterAll(() => browser?.close());

test('a siege is fought before its own wall, and the city is there again afterwards', {
  timeout: PATIENCE,
}, async () => {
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

test('battles that are watched again and again leave nothing behind', { timeout: PATIENCE }, async () => {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable');
  const held = async () => {
    await devtools.send('HeapProfiler.collectGarbage');
    const { metrics } = await devtools.send('Performance.getMetrics');
    const of = (name: string): number => metrics.find((one) => one.name === name)?.value ?? 0;
    const card = await page.evaluate(() => window.war.held());
    return { ...card, listeners: of('JSEventListeners'), nodes: of('Nodes'), heap: of('JSHeapUsedSize') / 2 ** 20 };
  };
  /** Three grounds are kept, a fourth takes the place of one; without any the battle is at the gate. */
  const watchAll = (): Promise<boolean[]> =>
    page.evaluate(async () => {
      const told: boolean[] = [];
      for (const lair of [9, 6, undefined, 2, 0]) told.push(await window.war.whole(lair));
      return told;
    });
  for (let i = 0; i < 2; i++) expect(await watchAll()).not.toContain(false);
  const before = await held();
  for (let i = 0; i < 2; i++) expect(await watchAll()).not.toContain(false);
  const after = await held();
  if (process.env.SHOTS) console.log(before, after);
  // What a rare effect brings for good is no leak.
  expect(after.geometries - before.geometries).toBeLessThan(5);
  expect(after.textures - before.textures).toBeLessThan(5);
  expect(after.listeners).toBeLessThanOrEqual(before.listeners);
  expect(after.nodes - before.nodes).toBeLessThan(10);
  expect(after.heap - before.heap).toBeLessThan(5);
});

test('a battle survives a graphics card that forgets everything', { timeout: PATIENCE }, async () => {
  const look = (): Promise<number[]> => page.evaluate(() => window.war.look());
  const mean = (list: readonly number[]): number => list.reduce((sum, value) => sum + value, 0) / list.length;
  /** The first pictures may still wait for their shaders. */
  const drawn = () => expect.poll(async () => mean(await look()), { timeout: PATIENCE / 4 }).toBeGreaterThan(90);
  await page.evaluate(() => window.war.watch(9));
  await page.evaluate(() => window.war.run(4));
  await drawn();
  const before = await look();
  await page.evaluate(async () => {
    const { renderer } = window.war.view;
    // A context can only be had back once everybody has been told of its loss.
    const heard = (event: string) =>
      new Promise((done) => renderer.domElement.addEventListener(event, () => setTimeout(done), { once: true }));
    const lost = heard('webglcontextlost');
    renderer.forceContextLoss();
    await lost;
    window.war.run(0);
    const back = heard('webglcontextrestored');
    renderer.forceContextRestore();
    await back;
  });
  await drawn();
  const after = await look();
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/restored.png` });
  const apart = mean(before.map((value, i) => Math.abs(value - (after[i] ?? 0))));
  if (process.env.SHOTS) console.log(mean(before), mean(after), apart);
  expect(apart).toBeLessThan(0.7);
  await page.evaluate(() => window.war.run(60));
  expect(await page.evaluate(() => window.war.view.shows.lair)).toBeNull();
});
