/*
 * Opens WebKit on a virtual screen, signs up a new player at a server of its own, waits until the
 * city is drawn and saves one screenshot. `openWebKit` starts the driver and wraps its HTTP
 * interface, `visit` leads the browser through the steps, and the block at the end holds browser
 * and server and closes both. Each step relies on the one before: the form must be there before it
 * is filled, and sent before the city can appear. A step that fails prints its message and sets
 * exit code 1.
 */
import { spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { dirname, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { startOwnServer } from './ownserver';

/** `npm run webkit`: a lord's first visit to the built game in the engine of Safari and of every browser on an iPhone. */

/** The browser's own bar takes 38 of it. */
const SIZE = { width: 1280, height: 758 } as const;
/** Its graphics are drawn in software here, a picture in some seconds. */
const PATIENCE_MS = 300_000;
const NEEDED = 'This needs WebKit with its driver, and a screen for it: apt-get install webkit2gtk-driver xvfb';

/**
 * Port 0 lets the system choose. The number is handed on only once the probe has closed, or the
 * driver couldn't listen there.
 */
const freePort = (): Promise<number> =>
  new Promise((found) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const address = probe.address();
      probe.close(() => found(typeof address === 'object' && address ? address.port : 0));
    });
  });

interface Browser {
  ask<T>(method: 'GET' | 'POST' | 'DELETE', path: string, args?: object): Promise<T>;
  /** Runs a script in the page. */
  run<T>(script: string): Promise<T>;
  close(): Promise<void>;
}

async function openWebKit(): Promise<Browser> {
  const port = await freePort();
  const screen = ['-a', '-s', `-screen 0 ${SIZE.width}x${SIZE.height}x24`];
  // Detached, it leads a process group of its own, through which `kill` also reaches the screen
  // and the driver.
  const driver = spawn('xvfb-run', [...screen, 'WebKitWebDriver', `--port=${port}`], {
    detached: true,
    stdio: 'ignore',
  });
  let ended = false;
  // Without `xvfb-run` there is an `error`, without the driver an `exit`: both end the wait for
  // `/status` below.
  for (const end of ['error', 'exit']) driver.once(end, () => (ended = true));
  // With all that it has started.
  const kill = (): void => {
    // A negative number means the whole group. After `close` the handler for `exit` comes here
    // again and must find nothing to do.
    if (!ended) process.kill(-(driver.pid ?? 0));
    ended = true;
  };
  process.once('exit', kill);
  driver.unref();

  async function ask<T>(method: string, path: string, args?: object): Promise<T> {
    const body = args && JSON.stringify(args);
    const response = await fetch(`http://127.0.0.1:${port}${path}`, { method, ...(body && { body }) });
    const { value } = (await response.json()) as { value: T & { message?: string } };
    if (!response.ok) throw new Error(value.message);
    return value;
  }
  // Until the driver listens, `fetch` rejects, which counts as not ready yet.
  while (!(await ask('GET', '/status').catch(() => null))) {
    if (ended) throw new Error(NEEDED);
    await pause(200);
  }
  const { sessionId } = await ask<{ sessionId: string }>('POST', '/session', { capabilities: { alwaysMatch: {} } });
  const own = `/session/${sessionId}`;
  return {
    ask: (method, path, args) => ask(method, own + path, args),
    run: (script) => ask('POST', `${own}/execute/sync`, { script, args: [] }),
    close: async () => {
      await ask('DELETE', own);
      kill();
    },
  };
}

async function until(browser: Browser, what: string, script: string): Promise<void> {
  const end = Date.now() + PATIENCE_MS;
  // `Boolean` turns an element that was found into a plain `true`, and `null` into `false`.
  while (!(await browser.run(`return Boolean(${script})`))) {
    if (Date.now() > end) throw new Error(`Nobody gets as far as ${what}.`);
    await pause(500);
  }
}

const FOUND_CITY = `
  const form = document.querySelector('#start form');
  form.elements.name.value = 'Ottokar';
  form.elements.pass.value = 'hearthstone';
  form.elements.age.click();
  form.querySelector('[data-k=register]').click();
`;

async function visit(browser: Browser, url: string, file: string): Promise<void> {
  await browser.ask('POST', '/window/rect', SIZE);
  await browser.ask('POST', '/url', { url });
  await until(browser, 'the start screen', `document.querySelector('#start form')`);
  await browser.run(FOUND_CITY);
  // Before the game exists the left side is `undefined`, and `undefined > 5` is false, so the wait
  // goes on.
  await until(browser, 'his city', `window.game?.shell?.view.drawing.drawn > 5 && !document.querySelector('#gate')`);
  // The small pictures come last.
  await pause(3000);
  // The picture comes as base64 text, which is decoded as it is written.
  const picture = await browser.ask<string>('GET', '/screenshot');
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, picture, 'base64');
  console.log(file);
}

let browser: Browser | undefined;
let server: Awaited<ReturnType<typeof startOwnServer>> | undefined;
try {
  browser = await openWebKit();
  // What goes wrong in the page is written down by the server.
  server = await startOwnServer({ NODE_ENV: 'production' });
  await visit(browser, `${server.url}/`, resolve(process.argv[2] ?? 'shots/webkit.png'));
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
} finally {
  // Either may be undefined if its start failed.
  await browser?.close();
  await server?.stop();
}
