import type { Browser, Page } from 'playwright-core';
import { MINUTE_S } from '../../src/core/spans';
import { GFX_LEVELS, type GfxLevel } from '../../src/settings/gfx';
import { openBrowser, openPage } from '../../tests/browser/page';
import { startOwnServer } from '../ownserver';
import type { Row } from './row';
import type {} from './viewstage';

/** What it takes to draw a full city at high quality, and whether ten minutes of play leave anything behind. */

/** Distances from which a city is looked at: as it opens, and with all its land around it. */
const [NEAR, FAR] = [72, 190];
const FORMS_MS = 6000;
const PHONE_GOALS: Readonly<Partial<Record<GfxLevel, number>>> = { low: 300_000, high: 700_000 };

/** A place of the New Realm with everything that an isle can have. */
const REALM_SITE = '168,525';

const DESK = { width: 1280, height: 720 };
const PHONE = { width: 844, height: 390, touch: true };

interface Stage {
  readonly query?: string;
  readonly level?: GfxLevel;
  readonly screen?: typeof DESK;
}

async function stage(browser: Browser, url: string, wish: Stage = {}): Promise<{ page: Page; growing: number }> {
  const { query = '', level = 'high', screen = DESK } = wish;
  const { page } = await openPage(browser, `${url}/gallery.html${query}`, screen);
  await page.waitForSelector('body[data-shown]');
  await page.evaluate((chosen) => localStorage.setItem('vd_gfxq', chosen), level);
  // The level is read when the page loads.
  await page.reload();
  await page.waitForSelector('body[data-shown]');
  await page.evaluate("import('/tools/bench/viewstage.ts')");
  // The first frames load shaders and textures.
  await page.evaluate(() => window.bench.play(3, 20));
  const growing = await page.evaluate(() => window.bench.grow());
  return { page, growing };
}

/** Triangles of a frame once the lighter forms of all buildings are made, which happens beside the page. */
async function settledTriangles(page: Page): Promise<number> {
  let [before, now] = [0, Number.POSITIVE_INFINITY];
  while (Math.abs(now - before) > 0.01 * now || before === 0) {
    before = Number.isFinite(now) ? now : 0;
    await page.waitForTimeout(FORMS_MS);
    now = (await page.evaluate(() => window.bench.play(1, 20))).triangles;
  }
  return now;
}

/** What a phone draws at each level of the graphics settings. */
async function phoneRows(browser: Browser, url: string): Promise<readonly Row[]> {
  const rows: Row[] = [];
  for (const level of GFX_LEVELS) {
    const { page } = await stage(browser, url, { level, screen: PHONE });
    const value = await settledTriangles(page);
    const goal = PHONE_GOALS[level];
    rows.push({ name: `triangles on a phone, ${level}`, value, unit: 'a frame', ...(goal && { goal }) });
    await page.close();
  }
  return rows;
}

/** The same for a city of the New Realm, whose land has more to draw. */
async function realmRows(browser: Browser, url: string): Promise<readonly Row[]> {
  const query = `?site=${REALM_SITE}`;
  const { page } = await stage(browser, url, { query });
  const near = await page.evaluate(() => window.bench.play(15, 20));
  await page.close();
  const { page: phone } = await stage(browser, url, { query, screen: PHONE });
  const triangles = await settledTriangles(phone);
  await phone.close();
  return [
    { name: 'draw calls in the New Realm', value: near.calls, unit: 'a frame', goal: 300 },
    { name: 'triangles in the New Realm on a phone', value: triangles, unit: 'a frame', goal: 700_000 },
    { name: 'script time in the New Realm', value: near.ms, unit: 'ms at the median', goal: 6 },
  ];
}

export async function bench(): Promise<readonly Row[]> {
  const [server, browser] = await Promise.all([startOwnServer(), openBrowser()]);
  try {
    const { page, growing } = await stage(browser, server.url);
    const memory = async (): Promise<number> => {
      await page.requestGC();
      const session = await page.context().newCDPSession(page);
      const { usedSize } = await session.send('Runtime.getHeapUsage');
      await session.detach();
      return usedSize / 2 ** 20;
    };
    const near = await page.evaluate(() => window.bench.play(15, 20));
    await page.evaluate((distance) => window.bench.stand(distance), FAR);
    const far = await page.evaluate(() => window.bench.play(8, 20));
    await page.evaluate((distance) => window.bench.stand(distance), NEAR);
    // Once for the programs, once to measure.
    await page.evaluate(() => window.bench.skills(2, 20, 30));
    const skills = await page.evaluate(() => window.bench.skills(10, 30, 60));
    await page.evaluate((seconds) => window.bench.play(seconds, 2), MINUTE_S);
    await settledTriangles(page);
    const before = await memory();
    await page.evaluate((seconds) => window.bench.play(seconds, 2), 10 * MINUTE_S);
    const after = await memory();
    const people = await page.evaluate(() => `${window.bench.heroes} heroes, ${window.bench.monsters()} monsters`);
    return [
      { name: `draw calls, ${people}`, value: near.calls, unit: 'a frame', goal: 300 },
      { name: 'triangles', value: near.triangles, unit: 'a frame' },
      { name: 'script time of a frame', value: near.ms, unit: 'ms at the median', goal: 6 },
      { name: 'longest frame while the land grows', value: growing, unit: 'ms', goal: 50 },
      { name: 'draw calls from far away', value: far.calls, unit: 'a frame', goal: 300 },
      { name: 'script time from far away', value: far.ms, unit: 'ms at the median', goal: 6 },
      { name: 'script of 60 skills in ten seconds', value: skills.ms, unit: 'ms in 95 of 100 frames', goal: 2 },
      { name: 'draw calls of all effect pools', value: skills.calls, unit: 'at most', goal: 20 },
      { name: 'memory', value: before, unit: 'MiB' },
      { name: 'more memory after ten minutes', value: after - before, unit: 'MiB', goal: 5 },
      ...(await realmRows(browser, server.url)),
      ...(await phoneRows(browser, server.url)),
    ];
  } finally {
    await browser.close();
    await server.stop();
  }
}
