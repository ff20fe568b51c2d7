import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
/** On a Mac they are in no folder of commands. */
const MAC = ['Google Chrome', 'Chromium'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`);
/** Nor on Windows, which always has the last one. */
const WINDOWS = ['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'].flatMap((name) =>
  ['ProgramFiles', 'ProgramFiles(x86)'].map((folder) => join(process.env[folder] ?? '', name)),
);

function runs(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

export function findChromium(): string {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const files = process.env.CHROMIUM
    ? [process.env.CHROMIUM]
    : [...NAMES.flatMap((name) => folders.map((folder) => join(folder, name))), ...MAC, ...WINDOWS];
  const found = files.find(runs);
  if (found) return found;
  const missing = process.env.CHROMIUM ? `${process.env.CHROMIUM} (CHROMIUM) can't be run` : 'Chromium is missing';
  throw new Error(
    `${missing}: install it ("sudo apt-get install chromium") or set CHROMIUM to a Chrome that you have.`,
  );
}

const runAll = (...commands: readonly string[]): boolean =>
  commands.every(
    (command) => spawnSync('sh', ['-c', command], { stdio: ['ignore', 'ignore', 'inherit'] }).status === 0,
  );

/** Fetches a browser that is missing, where that is allowed; elsewhere it fails with what to type. */
export function readyChromium(): void {
  try {
    findChromium();
  } catch (error) {
    if (process.env.CHROMIUM || process.getuid?.() !== 0 || !runAll('command -v apt-get')) throw error;
    console.log('Fetching Chromium for the tests …');
    // A new machine may be updating itself.
    const apt = 'DEBIAN_FRONTEND=noninteractive apt-get -o DPkg::Lock::Timeout=120 -qq';
    const install = `${apt} -y --no-install-recommends install`;
    if (!runAll(`${apt} update`, `${install} chromium fonts-noto-color-emoji`)) throw error;
    findChromium();
  }
}

/** A browser without a window that draws WebGL in software, so it works on machines without a graphics card. */
export async function openBrowser(): Promise<Browser> {
  return chromium.launch({
    executablePath: findChromium(),
    args: [
      '--no-sandbox',
      '--use-gl=angle',
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      '--ignore-gpu-blocklist',
      // What isn't WebGL would take the way round by the same software, ten seconds for a city.
      '--disable-gpu-rasterization',
      '--disable-accelerated-2d-canvas',
    ],
  });
}

export interface Screen {
  /** A phone or tablet. */
  readonly touch?: boolean;
  readonly width?: number;
  readonly height?: number;
  readonly lang?: 'en' | 'tr';
  /** Without shadows and small things it is drawn several times faster. */
  readonly plain?: boolean;
  /** For tests of what happens: shaders are built, but no pixel is drawn and no sound made, which takes most of the time. */
  readonly dark?: boolean;
}

export interface OpenPage {
  readonly page: Page;
  /** What the page has complained about so far. */
  readonly complaints: string[];
}

/** Nothing takes this long, however busy the machine is. */
const PATIENCE_MS = 120_000;

function goDark(): void {
  // Without a way out the game is silent.
  Reflect.deleteProperty(window, 'AudioContext');
  // Pictures for windows are drawn beside the page, where nothing of this holds.
  const idle = { postMessage() {}, terminate() {} };
  window.Worker = new Proxy(Worker, {
    construct: (Kind, [file, options]) => (/draw\.worker/.test(String(file)) ? idle : new Kind(file, options)),
  });
  const context = WebGL2RenderingContext.prototype;
  context.clear = context.generateMipmap = () => {};
  context.drawElements = context.drawArrays = () => {};
  context.drawElementsInstanced = context.drawArraysInstanced = () => {};
  context.drawRangeElements = context.blitFramebuffer = () => {};
  const getExtension: (name: string) => unknown = context.getExtension;
  Object.assign(context, {
    getExtension(this: WebGL2RenderingContext, name: string): unknown {
      const found = getExtension.call(this, name);
      const nothing = {
        multiDrawArraysWEBGL: () => {},
        multiDrawElementsWEBGL: () => {},
        multiDrawElementsInstancedWEBGL: () => {},
      };
      return found && name === 'WEBGL_multi_draw' ? Object.assign(found, nothing) : found;
    },
  });
}

/** A fresh visitor: nothing is stored but the language. Close it with `page.context().close()`. */
export async function openPage(browser: Browser, url: string, screen: Screen = {}): Promise<OpenPage> {
  const { width = 1200, height = 800, lang = 'en', touch = false, plain = false, dark = false } = screen;
  const context = await browser.newContext({
    viewport: { width, height },
    locale: lang,
    ...(touch && { hasTouch: true, isMobile: true, deviceScaleFactor: 2 }),
  });
  context.setDefaultTimeout(PATIENCE_MS);
  await context.addInitScript((id) => {
    // Without an origin of its own, such as about:blank, a page has no storage.
    if (location.protocol.startsWith('http') && !localStorage.getItem('vandrith_lang')) {
      localStorage.setItem('vandrith_lang', id);
    }
  }, lang);
  if (plain) await context.addInitScript(() => localStorage.setItem('vd_gfxq', 'low'));
  if (dark) await context.addInitScript(goDark);
  const page = await context.newPage();
  const complaints: string[] = [];
  page.on('console', (line) => {
    if (line.type() === 'error') complaints.push(`${line.text()} (${line.location().url})`);
  });
  page.on('pageerror', (error) => complaints.push(String(error.stack ?? error)));
  await page.goto(url, { waitUntil: 'load' });
  return { page, complaints };
}
