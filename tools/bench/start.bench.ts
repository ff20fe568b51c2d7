import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { build, type Manifest } from 'vite';
import { openBrowser, openPage } from '../../tests/browser/page';
import { startOwnServer } from '../ownserver';
import type { Row } from './row';

/** What a visitor loads before he can sign in and before he sees his city, and how long he then waits for it. */

const START_GOAL_KB = 400;
const TEXTS = { en: 'src/texts/en/index.ts', tr: 'src/texts/tr/index.ts' };

/** Scripts and styles that come with a module, without those that it loads later. */
function filesOf(manifest: Manifest, entries: readonly string[]): Set<string> {
  const files = new Set<string>();
  const seen = new Set<string>();
  const visit = (name: string): void => {
    const chunk = manifest[name];
    if (!chunk || seen.has(name)) return;
    seen.add(name);
    files.add(chunk.file);
    for (const style of chunk.css ?? []) files.add(style);
    for (const other of chunk.imports ?? []) visit(other);
  };
  for (const entry of entries) visit(entry);
  return files;
}

async function sizes(): Promise<Row[]> {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-build-'));
  try {
    await build({ logLevel: 'error', build: { outDir: folder, manifest: true, emptyOutDir: true } });
    const manifest = JSON.parse(readFileSync(join(folder, '.vite/manifest.json'), 'utf8')) as Manifest;
    const packed = (files: Iterable<string>): number => {
      let sum = 0;
      for (const file of files) sum += gzipSync(readFileSync(join(folder, file))).length;
      return sum / 1000;
    };
    const start = ['index.html', 'src/app/startup.ts'];
    const city = [...start, 'src/net/session.ts', 'src/app/enter.ts'];
    return [
      ...(['en', 'tr'] as const).map((lang) => ({
        name: `start screen, ${lang}`,
        value: packed(filesOf(manifest, [...start, TEXTS[lang]])),
        unit: 'kB packed',
        goal: START_GOAL_KB,
      })),
      { name: 'start screen and city, en', value: packed(filesOf(manifest, [...city, TEXTS.en])), unit: 'kB packed' },
    ];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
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

async function firstFrame(): Promise<readonly Row[]> {
  const [server, browser] = await Promise.all([startOwnServer(), openBrowser()]);
  try {
    const { page } = await openPage(browser, `${server.url}/`);
    await page.waitForSelector('#start form');
    await page.fill('[name=name]', 'Stopwatch');
    await page.fill('[name=pass]', 'tick-tock');
    await page.check('[name=age]');
    // By now the player has typed for a while and the city's code is there.
    await page.waitForLoadState('networkidle');
    await page.evaluate(countAwaited);
    const start = performance.now();
    await page.click('[data-k=register]');
    await page.waitForSelector('#gate.out', { state: 'attached' });
    const value = performance.now() - start;
    return [
      { name: 'sign-in to first frame', value, unit: 'ms, drawn in software' },
      { name: 'shaders that the first frame waits for', value: await page.evaluate(() => window.awaited), unit: '' },
    ];
  } finally {
    await browser.close();
    await server.stop();
  }
}

export const bench = async (): Promise<readonly Row[]> => [...(await sizes()), ...(await firstFrame())];
