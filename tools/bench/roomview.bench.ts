import type { Browser } from 'playwright-core';
import { openBrowser, openPage } from '../../tests/browser/page';
import { startOwnServer } from '../ownserver';
import { countDrawn, type Drawn } from './drawn';
import type { Row } from './row';

/** What a phone draws in the views that take the place of the city, by the tour that each of them has: their first seconds. */

const PHONE = { width: 844, height: 390, touch: true };
const SECONDS = 15;
/** Frames of the beginning, in which nothing may hold up the picture. */
const FIRST = 60;

/** Steps in the page that open a view; `ui` is the game's interface object. */
const WAYS = [
  { name: 'a Sky Keep', way: 'ui.windows.tours.keepTour()' },
  { name: 'the Cube Realm', way: 'ui.windows.cube.watch(true)' },
  { name: 'a dungeon', way: 'ui.windows.tours.tzTour(0)' },
  { name: 'the pictures', way: 'ui.windows.tours.resimTour()' },
] as const;

interface Frame extends Drawn {
  /** Milliseconds of script. */
  readonly ms: number;
}

declare global {
  interface Window {
    /** The frames since it was last emptied. */
    watched: Frame[];
  }
}

/** Runs in the page before the game. */
function watchFrames(drawn: Drawn): void {
  window.watched = [];
  const request = window.requestAnimationFrame;
  window.requestAnimationFrame = (draw) =>
    request.call(window, (now) => {
      drawn.calls = drawn.triangles = 0;
      const start = performance.now();
      draw(now);
      if (drawn.calls) window.watched.push({ ...drawn, ms: performance.now() - start });
    });
}

const middle = (values: number[]): number =>
  values.sort((a, b) => a - b)[values.length >> 1] ?? Number.POSITIVE_INFINITY;

async function look(browser: Browser, url: string, { name, way }: (typeof WAYS)[number]): Promise<readonly Row[]> {
  const { page } = await openPage(browser, 'about:blank', PHONE);
  // The compiler of this script names functions by `__name`, also those that run in the page.
  const count = `globalThis.__name = (made) => made; (${watchFrames})((${countDrawn})());`;
  await page.addInitScript(count);
  await page.goto(`${url}/`);
  await page.fill('[name=name]', `Guest${Math.floor(Math.random() * 1e9)}`);
  await page.fill('[name=pass]', 'tick-tock');
  await page.check('[name=age]');
  await page.click('[data-k=register]');
  await page.waitForSelector('#gate.out', { state: 'attached', timeout: 120_000 });
  await page.evaluate(`(({ ui }) => ${way})(game)`);
  while (!(await page.evaluate('game.shell.stage.room !== null'))) await page.waitForTimeout(50);
  await page.evaluate('watched.length = 0');
  await page.waitForTimeout(SECONDS * 1000);
  const frames = await page.evaluate(() => window.watched);
  await page.context().close();
  const of = (figure: keyof Frame): number => middle(frames.map((frame) => frame[figure]));
  return [
    { name: `draw calls in ${name}`, value: of('calls'), unit: 'a frame', goal: 300 },
    { name: `triangles in ${name}`, value: of('triangles'), unit: 'a frame', goal: 700_000 },
    { name: `script time in ${name}`, value: of('ms'), unit: 'ms at the median', goal: 6 },
    {
      name: `longest of the first frames in ${name}`,
      value: Math.max(...frames.slice(0, FIRST).map(({ ms }) => ms)),
      unit: 'ms',
      goal: 50,
    },
  ];
}

export async function bench(): Promise<readonly Row[]> {
  const [server, browser] = await Promise.all([startOwnServer(), openBrowser()]);
  try {
    const rows: Row[] = [];
    for (const way of WAYS) rows.push(...(await look(browser, server.url, way)));
    return rows;
  } finally {
    await browser.close();
    await server.stop();
  }
}
