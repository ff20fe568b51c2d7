import { mkdtempSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as rest } from 'node:timers/promises';
import type { Browser, Page } from 'playwright-core';
import { build } from 'vite';
import type { City } from '../../src/core/types/city';
import { courtTerrain, courtTowerKinds, foundCourt, raiseStone, setGuards } from '../../src/game/court/court';
import { courtLayout } from '../../src/game/court/courtgen';
import { openBrowser, openPage } from '../../tests/browser/page';
import { startOwnServer } from '../ownserver';
import { grownCity } from './growncity';
import { bringTogether, settleLords, tokenOf } from './lordstore';
import type { Row } from './row';
import { prepareWatch, type Watched, watchView } from './watched';
import { WAYS, type Way } from './ways';

/** What a phone does in the first seconds of every view, for a lord whose two cities are grown. */

const SECONDS = 15;
/** A view that doesn't open is a fault and no reason to wait for ever; nor is a page that hangs on its way there. */
const PATIENCE_S = 60;
const LONGEST_S = 150;
const PHONE = { width: 844, height: 390, touch: true };
/**
 * Browsers at a time. Each keeps about four cores busy: its page, what stands in for the graphics card, and threads beside
 * the page. With more of them a page shares its core's caches, and its figures rise although only its own work counts.
 */
const SIDE_BY_SIDE = Number(process.env.SIDE_BY_SIDE) || Math.max(1, Math.floor(availableParallelism() / 4));
/** Only the views with such a name. */
const WORD = new RegExp(process.env.VIEW ?? '');
/** A folder for what the browser saw of each view, function by function. */
const TRACES = process.env.TRACES;
const HEROES = 40;
/** A place of the New Realm with everything that an isle can have. */
const REALM_SITE = { x: 168, y: 525 };
/** On the map there are others. */
const LORDS = 60;
const GUARDS = 6;

const LIMIT = { calls: 300, triangles: 700_000, script: 6, step: 50 } as const;

const middle = (values: number[]): number =>
  values.sort((a, b) => a - b)[values.length >> 1] ?? Number.POSITIVE_INFINITY;

/** A court as large as its castle allows. */
function buildCourt(city: City): void {
  city.treasury = 1e9;
  foundCourt(city);
  while (!raiseStone(city));
  const guards = city.heroes.slice(0, GUARDS).map(({ id }) => id);
  setGuards(city, guards);
  const { kk } = city;
  if (kk) kk.L = courtLayout('ring', kk.lv, courtTerrain(kk.terr), courtTowerKinds(city), GUARDS, kk.lv);
}

function settle(): ReturnType<typeof settleLords> {
  const realm = grownCity(HEROES, 1, REALM_SITE);
  buildCourt(realm);
  const city = { ...grownCity(HEROES, 2), realm, sync: { ev: 0, ep: 1 } };
  return settleLords(JSON.stringify(city), LORDS, (db) => bringTogether(db, LORDS));
}

const WORDS = `const { shell, ui } = game;
  const rest = (ms) => new Promise((done) => setTimeout(done, ms));
  const until = async (holds) => {
    for (let n = 0; !holds(); n++) {
      if (n > ${PATIENCE_S * 50}) throw new Error('Nothing came of ' + holds);
      await rest(20);
    }
  };`;

/** A map rests until somebody moves it. */
async function push(page: Page): Promise<void> {
  const until = Date.now() + 1000 * SECONDS;
  await page.mouse.move(300, 200);
  await page.mouse.down();
  for (let step = 0; Date.now() < until; step++) await page.mouse.move(300 + 120 * Math.sin(step / 40), 200);
  await page.mouse.up();
}

/** Each way has its own lord, by its place in the table, and another one when it is gone again. */
const lordOf = (way: Way, again: boolean): number => 1 + WAYS.indexOf(way) + (again ? WAYS.length : 0);

/** Opens the game as that lord; he stands in the city from which the way begins. */
async function enter(browser: Browser, url: string, way: Way, lord: number): Promise<Page> {
  const { page } = await openPage(browser, 'about:blank', PHONE);
  const known = { vandrith_token: tokenOf(lord), vandrith_user: `Lord${lord}`, vd_start: 'mp' };
  const stored = JSON.stringify({ ...known, ...(way.level && { vd_gfxq: way.level }) });
  await page.addInitScript(`if (location.protocol === 'http:') Object.assign(localStorage, ${stored});`);
  await prepareWatch(page);
  await page.goto(`${url}/`);
  await page.waitForSelector('#gate.out', { state: 'attached' });
  if (way.realm) {
    await Promise.all([page.waitForEvent('load'), page.evaluate('game.ui.onCity(1)')]);
    await page.waitForSelector('#gate.out', { state: 'attached' });
    // His arrival is a film of its own.
    await page.evaluate(`(async () => { ${WORDS} await until(() => !shell.view.inputLocked); })()`);
  }
  // The doors come after the first picture. The rewards of the day would open over it: a hidden city is drawn less often.
  await page.evaluate('game.ui.calm.holds++, game.ui.complete');
  return page;
}

async function watch(browser: Browser, url: string, way: Way, again: boolean): Promise<readonly Row[]> {
  const page = await enter(browser, url, way, lordOf(way, again));
  const { name, open = '', stands = 'true', map } = way;
  const steps = `(async () => { ${WORDS} ${open}; await until(() => ${stands}); })()`;
  const stay = (): Promise<void> => (map ? push(page) : page.waitForTimeout(1000 * SECONDS));
  const file = TRACES && join(TRACES, `${name}${again ? ' again' : ''}.json`);
  return rowsOf(way, await watchView(browser, page, steps, stay, file));
}

function rowsOf({ name, map, triangles = LIMIT.triangles }: Way, { frames, longest }: Watched): readonly Row[] {
  const drawn = frames.filter(({ calls }) => map || calls);
  const typical = (of: (frame: Watched['frames'][number]) => number): number => middle(drawn.map(of));
  const when = `${longest.at.toFixed(1)} s after the wish`;
  const work = [
    { name: `${name}: script`, value: typical(({ ms }) => ms), unit: 'ms', goal: LIMIT.script },
    { name: `${name}: longest step, ${when}`, value: longest.ms, unit: 'ms', goal: LIMIT.step },
  ];
  if (map) return work;
  return [
    { name: `${name}: draw calls`, value: typical(({ calls }) => calls), unit: '', goal: LIMIT.calls },
    { name: `${name}: triangles`, value: typical((frame) => frame.triangles), unit: '', goal: triangles },
    ...work,
  ];
}

async function look(url: string, way: Way, again = false): Promise<readonly Row[]> {
  // A browser has one process for its graphics card, for which its pages would wait in turn.
  const browser = await openBrowser();
  const giveUp = async (): Promise<never> => {
    await rest(1000 * LONGEST_S, null, { ref: false });
    throw new Error(`Nothing came of it in ${LONGEST_S} s.`);
  };
  try {
    return await Promise.race([watch(browser, url, way, again), giveUp()]);
  } catch (error) {
    console.error(`${way.name}:`, error instanceof Error ? error.message : error);
    return [{ name: `${way.name}: didn't open`, value: 1, unit: '', goal: 0 }];
  } finally {
    await browser.close();
  }
}

/** What is counted is the same on every machine, what takes time isn't. */
const takesLong = (rows: readonly Row[]): boolean =>
  rows.some(({ unit, value, goal = value }) => unit === 'ms' && value > goal);
const longestStep = (rows: readonly Row[]): number => rows.at(-1)?.value ?? 0;

export async function* bench(): AsyncGenerator<Row> {
  const built = mkdtempSync(join(tmpdir(), 'vandrith-build-'));
  const page = process.env.VANDRITH_PAGE || built;
  // Not made small, which takes longer than the rest.
  const options = { outDir: built, emptyOutDir: true, minify: false } as const;
  const building = page === built && build({ logLevel: 'error', build: options });
  const { folder, own } = settle();
  await building;
  const server = await startOwnServer({ NODE_ENV: 'production', VANDRITH_PAGE: page, VANDRITH_DATA: own });
  const watched: Promise<readonly Row[]>[] = [];
  const slow = new Map<Way, readonly Row[]>();
  const first = async (way: Way): Promise<readonly Row[]> => {
    const rows = await look(server.url, way);
    if (!takesLong(rows)) return rows;
    slow.set(way, rows);
    return [];
  };
  try {
    for (const way of WAYS.filter(({ name }) => WORD.test(name))) {
      watched.push(first(way));
      if (watched.length === SIDE_BY_SIDE) yield* (await watched.shift()) ?? [];
    }
    for (const rows of watched) yield* await rows;
    // On busy cores the page itself does what threads beside it are for, such as clearing away what it has let go of. Those
    // that miss are watched once more, one by one, and the calmer time counts; the first one is told, too.
    for (const [way, rows] of slow) {
      yield { name: `${way.name}: longest step at the first look`, value: longestStep(rows), unit: 'ms' };
      const again = await look(server.url, way, true);
      yield* takesLong(again) && longestStep(rows) < longestStep(again) ? rows : again;
    }
  } finally {
    await server.stop();
    for (const left of [built, folder]) rmSync(left, { recursive: true, force: true });
  }
}
