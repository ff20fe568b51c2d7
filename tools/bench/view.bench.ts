import type { Browser, Page } from 'playwright-core';
import { openBrowser, openPage } from '../../tests/browser/page';
import { startOwnServer } from '../ownserver';
import type { Row } from './row';
import type {} from './viewstage';

/** What it takes to draw a full city at high quality, and whether ten minutes of play leave anything behind. */

const MINUTE = 60;

/** A place of the New Realm with everything that an isle can have. */
const REALM_SITE = '168,525';

async function stage(browser: Browser, url: string, query = ''): Promise<Page> {
  const { page } = await openPage(browser, `${url}/gallery.html${query}`, { width: 1280, height: 720 });
  await page.waitForSelector('body[data-shown]');
  await page.evaluate(() => localStorage.setItem('vd_gfxq', 'high'));
  await page.evaluate("import('/tools/bench/viewstage.ts')");
  // The first frames load shaders and textures.
  await page.evaluate(() => window.bench.play(3, 20));
  return page;
}

/** The same for a city of the New Realm, whose land has more to draw. */
async function realmRows(browser: Browser, url: string): Promise<readonly Row[]> {
  const page = await stage(browser, url, `?site=${REALM_SITE}`);
  const near = await page.evaluate(() => window.bench.play(15, 20));
  await page.close();
  return [
    { name: 'draw calls in the New Realm', value: near.calls, unit: 'a frame', goal: 300 },
    { name: 'triangles in the New Realm', value: near.triangles, unit: 'a frame' },
    { name: 'script time in the New Realm', value: near.ms, unit: 'ms at the median', goal: 6 },
  ];
}

export async function bench(): Promise<readonly Row[]> {
  const [server, browser] = await Promise.all([startOwnServer(), openBrowser()]);
  try {
    const page = await stage(browser, server.url);
    const memory = async (): Promise<number> => {
      await page.requestGC();
      const session = await page.context().newCDPSession(page);
      const { usedSize } = await session.send('Runtime.getHeapUsage');
      await session.detach();
      return usedSize / 2 ** 20;
    };
    const near = await page.evaluate(() => window.bench.play(15, 20));
    // Once for the programs, once to measure.
    await page.evaluate(() => window.bench.skills(2, 20, 30));
    const skills = await page.evaluate(() => window.bench.skills(10, 30, 60));
    await page.evaluate((seconds) => window.bench.play(seconds, 2), MINUTE);
    const before = await memory();
    await page.evaluate((seconds) => window.bench.play(seconds, 2), 10 * MINUTE);
    const after = await memory();
    const people = await page.evaluate(() => `${window.bench.heroes} heroes, ${window.bench.monsters()} monsters`);
    return [
      { name: `draw calls, ${people}`, value: near.calls, unit: 'a frame', goal: 300 },
      { name: 'triangles', value: near.triangles, unit: 'a frame' },
      { name: 'script time of a frame', value: near.ms, unit: 'ms at the median', goal: 6 },
      { name: 'script of 60 skills in ten seconds', value: skills.ms, unit: 'ms in 95 of 100 frames', goal: 2 },
      { name: 'draw calls of all effect pools', value: skills.calls, unit: 'at most', goal: 20 },
      { name: 'memory', value: before, unit: 'MiB' },
      { name: 'more memory after ten minutes', value: after - before, unit: 'MiB', goal: 5 },
      ...(await realmRows(browser, server.url)),
    ];
  } finally {
    await browser.close();
    await server.stop();
  }
}
