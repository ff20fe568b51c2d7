import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser } from './page';
import { openStage } from './stage';
import type {} from './valestage';

let browser: Browser;
let page: Page;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser?.close());

beforeEach(async () => {
  ({ page } = await openStage(browser, 'valestage', { width: 844, height: 390, dark: true }));
});
afterEach(() => page.context().close());

const frames = (count: number): Promise<void> => page.evaluate((n) => window.vale.frames(n), count);

/** Lets the game choose four, and goes. */
async function begin(): Promise<void> {
  await page.evaluate(() => window.vale.open());
  await page.click('[data-axp="auto"]');
  await page.click('[data-axp="go"]');
  await page.evaluate(() => {
    window.vale.drawn = false;
  });
  await frames(3);
}

/** Where the led hero is, and what he can't do again yet. */
const hero = () =>
  page.evaluate(() => {
    const { units, ctl, tick } = window.vale.run;
    const led = units[ctl];
    return { x: led?.x ?? 0, z: led?.z ?? 0, dodge: led?.hero?.dodgeCd ?? 0, skills: led?.hero?.skT ?? [], ctl, tick };
  });

test('keys answer in the next step, and a paused run stands still', async () => {
  await begin();
  const start = await hero();
  await page.keyboard.down('d');
  await frames(10);
  await page.keyboard.up('d');
  const walked = await hero();
  expect(walked.x).toBeGreaterThan(start.x + 0.5);
  expect(walked.z).toBeCloseTo(start.z, 1);

  await page.keyboard.press('Space');
  await frames(1);
  expect((await hero()).dodge).toBeGreaterThan(0);
  await page.keyboard.press('e');
  await frames(1);
  expect((await hero()).ctl).toBe(1);

  await page.keyboard.press('Escape');
  const { tick } = await hero();
  await page.keyboard.press('q');
  await frames(20);
  expect(await hero()).toMatchObject({ tick, ctl: 1 });
  await page.keyboard.press('Escape');
  await frames(5);
  expect(await hero()).toMatchObject({ tick: tick + 5, ctl: 1 });

  // The sign that asks him to turn his phone hides the fight.
  await page.evaluate(() => {
    const sign = document.body.appendChild(document.createElement('div'));
    sign.id = 'rotate';
    sign.style.display = 'grid';
    dispatchEvent(new Event('resize'));
    sign.remove();
  });
  await frames(5);
  expect(await hero()).toMatchObject({ tick: tick + 5 });
});

test('two thumbs walk and strike at once, and two quick fingers only zoom', async () => {
  await begin();
  type Touch = readonly [kind: string, id: number, x: number, y: number, on?: string, first?: boolean];
  /** All in one moment, however busy the machine is. */
  const touches = (...all: readonly Touch[]) =>
    page.evaluate((each) => {
      for (const [kind, pointerId, clientX, clientY, on = '.axh-w', isPrimary = false] of each) {
        const how = { pointerType: 'touch', pointerId, clientX, clientY, isPrimary, bubbles: true, cancelable: true };
        document.querySelector(on)?.dispatchEvent(new PointerEvent(kind, how));
      }
    }, all);
  const touch = (...one: Touch) => touches(one);
  const start = await hero();
  await touch('pointerdown', 1, 120, 280);
  await touch('pointermove', 1, 120, 200);
  await touch('pointerdown', 2, 700, 340, '[data-k="dodge"]');
  await frames(12);
  const moved = await hero();
  expect(moved.z).toBeLessThan(start.z - 0.5);
  expect(moved.dodge).toBeGreaterThan(0);
  await touch('pointerup', 1, 120, 200);
  await touch('pointerup', 2, 700, 340);
  await frames(20);

  // A new thumb takes the stick over, and the old one has it back.
  await touch('pointerdown', 5, 120, 280);
  // Later than two fingers that zoom.
  await page.waitForTimeout(400);
  await touch('pointerdown', 6, 200, 280);
  await touch('pointermove', 5, 120, 200);
  await touch('pointermove', 6, 280, 280);
  const before = await hero();
  await frames(12);
  const led = await hero();
  expect(led.x).toBeGreaterThan(before.x + 0.5);
  expect(led.z).toBeCloseTo(before.z, 1);
  await touch('pointerup', 6, 280, 280);
  await touch('pointermove', 5, 120, 201);
  await touch('pointermove', 5, 120, 120);
  await frames(12);
  expect((await hero()).z).toBeLessThan(led.z - 0.5);
  // The page misses that it was lifted: the next finger is the first on the glass.
  await touch('pointerdown', 7, 700, 100, '.axh-w', true);
  await touch('pointerup', 7, 700, 100);
  await frames(20);

  const still = await hero();
  await touches(['pointerdown', 3, 120, 280], ['pointerdown', 4, 300, 280]);
  await touch('pointermove', 4, 200, 280);
  await frames(8);
  expect(await hero()).toMatchObject({ x: still.x, z: still.z });
  expect(await page.evaluate(() => Number(localStorage.getItem('vd_ax_zoom')))).toBeGreaterThan(1);
  // The finger that stays does nothing until it is lifted.
  await touch('pointerup', 4, 200, 280);
  await touch('pointermove', 3, 120, 200);
  await frames(8);
  expect(await hero()).toMatchObject({ x: still.x, z: still.z });
});

test('giving up leads to the result, a new run and back, and nothing stays on the graphics card', async () => {
  await begin();
  const giveUp = async (): Promise<void> => {
    await page.keyboard.press('Escape');
    await page.click('[data-a="quit"]');
    await page.click('[data-a="quitok"]');
    await frames(1);
  };
  await giveUp();
  await page.click('[data-axp="again"]');
  await frames(3);
  expect((await hero()).tick).toBe(3);
  await giveUp();
  // Back does here what the last button says.
  await page.keyboard.press('Escape');
  const after = await page.evaluate(() => {
    const { playing, renderer, news: told } = window.vale;
    const { geometries } = renderer.info.memory;
    const news = told.map((line) => line.split(' ')[0]);
    return { playing, left: document.querySelector('#axw') !== null, geometries, news };
  });
  const news = ['ax_open', 'ax_start', 'ax_end', 'ax_start', 'ax_end'];
  expect(after).toEqual({ playing: false, left: false, geometries: 0, news });
});

test('a run over which the page was closed waits for its lord', async () => {
  await begin();
  await frames(20);
  const { tick } = await hero();
  await page.evaluate(() => {
    dispatchEvent(new Event('pagehide'));
    window.vale.open();
  });
  await page.click('[data-axp="on"]');
  await frames(10);
  expect((await hero()).tick).toBe(tick);
  await page.click('[data-a="resume"]');
  await frames(5);
  expect((await hero()).tick).toBe(tick + 5);
});

test('a passage that breaks off ends on the server once, by what was played, and leads back once', async () => {
  const seen = await page.evaluate(async () => {
    const { vale } = window;
    const seen = vale.delve();
    await vale.frames(2);
    dispatchEvent(new Event('pagehide'));
    // Nobody is left to lead: the picture fails.
    Object.defineProperty(vale.run, 'units', { get: () => undefined });
    await vale.frames(2);
    await new Promise((done) => setTimeout(done, 50));
    return { ...seen, playing: vale.playing };
  });
  // Equal steps are one entry of ten numbers.
  expect(seen).toEqual({ kept: [10], sent: [10], done: 1, playing: false });
});
