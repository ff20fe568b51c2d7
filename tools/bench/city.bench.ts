import { MINUTE_S } from '../../src/core/spans';
import { openBrowser, openPage } from '../../tests/browser/page';
import { startOwnServer } from '../ownserver';
import type { Row } from './row';
import type {} from './viewstage';

/** What sixty skills cost in a full city at high quality, and whether ten minutes of play leave anything behind. */

const DESK = { width: 1280, height: 720 };
/** Lighter forms of the buildings are made beside the page; then its memory is what it stays. */
const FORMS_MS = 6000;

export async function bench(): Promise<readonly Row[]> {
  const [server, browser] = await Promise.all([startOwnServer(), openBrowser()]);
  try {
    const { page } = await openPage(browser, `${server.url}/gallery.html`, DESK);
    await page.waitForSelector('body[data-shown]');
    await page.evaluate(() => localStorage.setItem('vd_gfxq', 'high'));
    // The level is read when the page loads.
    await page.reload();
    await page.waitForSelector('body[data-shown]');
    await page.evaluate("import('/tools/bench/viewstage.ts')");
    await page.evaluate(() => window.bench.grow());
    // Once for the programs, once to measure.
    await page.evaluate(() => window.bench.skills(2, 20, 30));
    const skills = await page.evaluate(() => window.bench.skills(10, 30, 60));
    const memory = async (): Promise<number> => {
      await page.requestGC();
      const session = await page.context().newCDPSession(page);
      const { usedSize } = await session.send('Runtime.getHeapUsage');
      await session.detach();
      return usedSize / 2 ** 20;
    };
    await page.evaluate((seconds) => window.bench.play(seconds), MINUTE_S);
    await page.waitForTimeout(FORMS_MS);
    const before = await memory();
    await page.evaluate((seconds) => window.bench.play(seconds), 10 * MINUTE_S);
    const after = await memory();
    return [
      { name: 'script of 60 skills in ten seconds, 95 of 100 frames', value: skills.ms, unit: 'ms', goal: 2 },
      { name: 'most draw calls of all effect pools', value: skills.calls, unit: '', goal: 20 },
      { name: 'memory of a full city', value: before, unit: 'MiB' },
      { name: 'more of it after ten minutes', value: after - before, unit: 'MiB', goal: 5 },
    ];
  } finally {
    await browser.close();
    await server.stop();
  }
}
