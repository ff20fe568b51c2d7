import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from './courtstage';
import { openBrowser } from './page';
import { openStage } from './stage';

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
  ({ page } = await openStage(browser, 'courtstage', { width: 844, height: 390, dark: true }));
});
afterAll(() => browser?.close());

const press = (action: string, value = ''): Promise<void> =>
  page.click(`#kkwin [data-k="${action}"]${value && `[data-v="${value}"]`}`);
const note = (): Promise<string | null> => page.textContent('.kknote.show');

/** The middle of a cell as a point of the page. */
const spot = (x: number, z: number): Promise<{ x: number; y: number }> =>
  page.evaluate(
    ([cx, cz]) => {
      const { canvas, view } = window.court;
      const { left, top, width } = canvas.getBoundingClientRect();
      const cell = (width * view.zoom) / 56;
      return { x: left + (cx + 0.5 - view.x) * cell, y: top + (cz + 0.5 - view.z) * cell };
    },
    [x, z] as const,
  );

/** Where things of a kind stand on the board. */
const standing = (kind: string): Promise<string[]> =>
  page.evaluate(
    (wanted) => (window.court.plan.layout?.items ?? []).filter(({ k }) => k === wanted).map(({ x, z }) => `${x},${z}`),
    kind,
  );

test('a lord lays out his court with mouse and fingers, tries it and saves it', async () => {
  await press('open');
  await page.evaluate(() => {
    const { court } = window.court.plan;
    if (court) court.L = { lv: 1, items: [{ k: 'hq', x: 26, z: 26, lv: 1 }], posts: [] };
    window.court.fitView();
  });
  // Flat ground, whatever the seed has brought.
  await page.evaluate(
    "window.stageOf('/src/game/court/court.ts').then(({ courtTerrain }) => void courtTerrain(window.court.plan.court.terr).fill(0))",
  );
  await press('tab', 'edit');
  await page.click('[data-z="out"]');
  await page.click('[data-z="out"]');

  // The mouse builds a tower and moves it; over the stone it tells at once why it can't stay there.
  await press('tool', 'place');
  const first = await spot(20, 20);
  await page.mouse.click(first.x, first.y);
  expect(await standing('watch')).toEqual(['20,20']);
  await press('tool', 'move');
  const [aside, stone] = [await spot(20, 24), await spot(27, 27)];
  await page.mouse.move(first.x, first.y);
  await page.mouse.down();
  await page.mouse.move(stone.x, stone.y, { steps: 3 });
  expect(await note()).toContain('overlap');
  await page.mouse.move(aside.x, aside.y, { steps: 3 });
  expect(await page.locator('.kknote.show.err').count()).toBe(0);
  await page.mouse.up();
  expect(await standing('watch')).toEqual(['20,24']);
  // Or it is tapped, and then its new place.
  const back = await spot(20, 20);
  for (const at of [aside, back]) await page.mouse.click(at.x, at.y);
  expect(await standing('watch')).toEqual(['20,20']);
  await page.keyboard.press('Control+z');
  expect(await standing('watch')).toEqual(['20,24']);

  const touch = await page.context().newCDPSession(page);
  const fingers = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints.map((at, id) => ({ ...at, id })) });
  // A finger draws a wall, and the whole of it is taken back.
  await press('tool', 'wall');
  await fingers('touchStart', await spot(20, 32));
  await fingers('touchMove', await spot(24, 32));
  await fingers('touchEnd');
  expect(await standing('wall')).toEqual(['20,32', '21,32', '22,32', '23,32', '24,32']);
  await page.keyboard.press('Control+z');
  expect(await standing('wall')).toEqual([]);

  // Two fingers zoom, whatever the first of them was about to do.
  const before = await page.evaluate(() => window.court.view.zoom);
  const [left, right] = [await spot(24, 34), await spot(30, 34)];
  await fingers('touchStart', left);
  await fingers('touchStart', left, right);
  await fingers('touchMove', { ...left, x: left.x - 40 }, { ...right, x: right.x + 40 });
  await fingers('touchEnd');
  expect(await standing('wall')).toEqual([]);
  expect(await page.evaluate(() => window.court.view.zoom)).toBeGreaterThan(1.2 * before);

  // A finger builds where it leaves the board.
  await press('tool', 'place');
  await fingers('touchStart', await spot(28, 33));
  await fingers('touchMove', await spot(30, 33));
  await fingers('touchEnd');
  expect(await standing('watch')).toEqual(['20,24', '30,33']);

  await press('save');
  const saved = (): Promise<number | undefined> => page.evaluate(() => window.court.plan.court?.L.items.length);
  expect(await saved()).toBe(3);
  // A plan that was put aside comes back.
  await press('psave', '0');
  await press('preset', 'core');
  await press('save');
  expect(await saved()).toBeGreaterThan(3);
  // What would be lost is asked about first.
  for (const slot of ['psave', 'pload']) {
    await press(slot, '0');
    expect(await saved()).toBeGreaterThan(3);
  }
  await press('pload', '0');
  expect(await saved()).toBe(3);

  // A guard has left the city for good: the one after him keeps his post when another is taken on.
  const [stays = 0, joins = 0] = await page.evaluate(() => {
    const { city, plan } = window.court;
    const [gone, ...others] = city?.heroes ?? [];
    const ids = others.map(({ id }) => id);
    if (!gone || !plan.court) return [];
    gone.state = 'gone';
    Object.assign(plan.court, { lv: 2, g: [gone.id, ids[0]] });
    plan.court.L.posts = [{ u: 1, x: 20, z: 29, hide: 0 }];
    return ids;
  });
  await press('tab', 'guards');
  await press('gadd', String(joins));
  const { g, L } = await page.evaluate(() => window.court.plan.court ?? { g: [], L: { posts: [] } });
  expect([g, L.posts.map(({ u }) => u)]).toEqual([[stays, joins], [0]]);

  await press('tab', 'trial');
  await press('trial');
  await page.waitForFunction(() => (window.court.trial?.st.t ?? 0) > 1);
  await press('tstop');
  await page.keyboard.press('Escape');
  expect(await page.evaluate(() => window.court.isOpen)).toBe(false);
});
