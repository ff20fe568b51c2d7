import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { build } from 'vite';
import { openBrowser, openPage } from '../../tests/browser/page';
import { startOwnServer } from '../ownserver';
import type { Row } from './row';

/**
 * What a new player waits for on a phone with a middling connection, from the address to the living city: the built page,
 * as the real server packs it. He taps "play" as soon as he can, or first types his name at leisure. Nothing is painted, but
 * all programs are made, by the processor: the seconds are those of a slow phone, and the least of several runs counts.
 */

const RUNS = Number(process.env.RUNS || 3);
const PHONE = { width: 844, height: 390, touch: true, dark: true };
const LINE = { offline: false, latency: 150, downloadThroughput: 1.6e6 / 8, uploadThroughput: 0.75e6 / 8 };
const SLOWER = 4;
const PATIENCE_MS = 90_000;
/** A name and a password, typed on a phone. */
const TYPING_MS = 15_000;

interface Load {
  readonly url: string;
  bytes: number;
}

interface Visit {
  /** Seconds from the address to the start screen, and from the tap to the city. */
  readonly start: number;
  readonly city: number;
  /** Kilobytes over the line, by what they are for. */
  readonly sizes: Readonly<Record<string, number>>;
}

declare global {
  interface Window {
    /** Programs that were ordered and needed at once, so that the picture had to wait. */
    awaited: number;
  }
}

function countAwaited(): void {
  const { linkProgram, useProgram } = WebGL2RenderingContext.prototype;
  const ordered = new Set<WebGLProgram>();
  window.awaited = 0;
  WebGL2RenderingContext.prototype.linkProgram = function (program) {
    if (!ordered.size) queueMicrotask(() => ordered.clear());
    ordered.add(program);
    linkProgram.call(this, program);
  };
  WebGL2RenderingContext.prototype.useProgram = function (program) {
    if (program && ordered.delete(program)) window.awaited++;
    useProgram.call(this, program);
  };
}

/** Without a graphics card each step of the loading bar would cost as much as the city. */
function holdStill(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync('*, ::before, ::after { animation: none !important; transition: none !important }');
  document.adoptedStyleSheets = [sheet];
}

async function watchLine(page: Page): Promise<readonly Load[]> {
  const line = await page.context().newCDPSession(page);
  const loads = new Map<string, Load>();
  line.on('Network.requestWillBeSent', ({ requestId, request }) =>
    loads.set(requestId, { url: request.url, bytes: 0 }),
  );
  line.on('Network.dataReceived', ({ requestId, encodedDataLength }) => {
    const load = loads.get(requestId);
    if (load) load.bytes += encodedDataLength;
  });
  await line.send('Network.enable');
  await line.send('Network.emulateNetworkConditions', LINE);
  await line.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  const all: Load[] = [];
  line.on('Network.requestWillBeSent', ({ requestId }) => all.push(loads.get(requestId) as Load));
  return all;
}

const sum = (loads: readonly Load[]): number => loads.reduce((bytes, load) => bytes + load.bytes, 0) / 1000;

async function visit(browser: Browser, url: string, atLeisure: boolean): Promise<Visit> {
  const { page } = await openPage(browser, 'about:blank', PHONE);
  // The compiler of this script names functions by it, also those that run in the page.
  await page.addInitScript('globalThis.__name = (made) => made');
  await page.addInitScript(countAwaited);
  await page.addInitScript(holdStill);
  page.setDefaultTimeout(PATIENCE_MS);
  const loads = await watchLine(page);
  const opened = performance.now();
  await page.goto(url, { waitUntil: 'commit' });
  await page.waitForSelector('#start form');
  const start = (performance.now() - opened) / 1000;
  await page.fill('[name=name]', `Watch${Math.floor(Math.random() * 1e9)}`);
  await page.fill('[name=pass]', 'tick-tock');
  await page.check('[name=age]');
  if (atLeisure) await page.waitForTimeout(TYPING_MS);
  const tapped = performance.now();
  await page.click('[data-k=register]');
  await page.waitForSelector('#gate.out', { state: 'attached' }).catch(async () => {
    throw new Error(`There is no city: ${await page.innerText('body')}`);
  });
  const city = (performance.now() - tapped) / 1000;
  const awaited = await page.evaluate(() => window.awaited);
  const texts = loads.filter((load) => /\/(en|tr|world|common|citytexts)-[^/]*js$/.test(load.url));
  // The start screen is there before the first file of the city is asked for.
  const from = loads.findIndex((load) => /\/(three|city|citytexts)-[^/]*js$/.test(load.url));
  const before = loads.slice(0, from).filter((load) => !texts.includes(load));
  const after = loads.slice(from).filter((load) => !texts.includes(load));
  const code = after.filter((load) => load.url.endsWith('.js'));
  const sizes = { all: sum(loads), start: sum(before), texts: sum(texts), code: sum(code), awaited };
  await page.context().close();
  return { start, city, sizes };
}

export async function bench(): Promise<readonly Row[]> {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-build-'));
  const page = process.env.VANDRITH_PAGE || folder;
  if (page === folder) await build({ logLevel: 'error', build: { outDir: folder, emptyOutDir: true } });
  const [server, browser] = await Promise.all([
    startOwnServer({ NODE_ENV: 'production', VANDRITH_PAGE: page }),
    openBrowser(),
  ]);
  try {
    const hasty: Visit[] = [];
    const calm: Visit[] = [];
    for (let run = 0; run < RUNS; run++) {
      hasty.push(await visit(browser, `${server.url}/`, false));
      calm.push(await visit(browser, `${server.url}/`, true));
    }
    const least = (visits: readonly Visit[], of: (visit: Visit) => number): number => Math.min(...visits.map(of));
    const size = (name: string): number => least(hasty, ({ sizes }) => sizes[name] ?? 0);
    return [
      { name: 'loaded before the city stands', value: size('all'), unit: 'kB' },
      { name: '  the start screen', value: size('start'), unit: 'kB' },
      { name: '  texts', value: size('texts'), unit: 'kB' },
      { name: '  the code of the city', value: size('code'), unit: 'kB' },
      { name: 'to the start screen', value: least(hasty, ({ start }) => start), unit: 's' },
      { name: 'from there to the city, by who taps at once', value: least(hasty, ({ city }) => city), unit: 's' },
      { name: 'from the tap of who types at leisure', value: least(calm, ({ city }) => city), unit: 's' },
      {
        name: 'shaders that the first picture waits for',
        value: least(calm, ({ sizes }) => sizes.awaited ?? 0),
        unit: '',
      },
    ];
  } finally {
    await browser.close();
    await server.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}
