import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';

/** WebKit without a window, driven from outside. */

/** Low, as on a phone: its graphics are drawn in software here. The browser's own bar takes 38 of it. */
const SIZE = { width: 640, height: 338 } as const;
const NEEDED = 'This needs WebKit with its driver, and a screen for it: apt-get install webkit2gtk-driver xvfb';
/** Nothing takes this long, however busy the machine is. */
const PATIENCE_MS = 300_000;
/** The software that draws here takes minutes for steep land with this filter, which costs a graphics card nothing. */
const PLAIN = { MESA_EXTENSION_OVERRIDE: '-GL_EXT_texture_filter_anisotropic' } as const;

const freePort = (): Promise<number> =>
  new Promise((found) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const address = probe.address();
      probe.close(() => found(typeof address === 'object' && address ? address.port : 0));
    });
  });

export class WebKit {
  private constructor(
    private readonly session: string,
    private readonly kill: () => void,
  ) {}

  static async open(): Promise<WebKit> {
    const port = await freePort();
    const screen = ['-a', '-s', `-screen 0 ${SIZE.width}x${SIZE.height}x24`];
    const driver = spawn('xvfb-run', [...screen, 'WebKitWebDriver', `--port=${port}`], {
      detached: true,
      env: { ...process.env, ...PLAIN },
      stdio: 'ignore',
    });
    let ended = false;
    for (const end of ['error', 'exit']) driver.once(end, () => (ended = true));
    // With all that it has started.
    const kill = (): void => {
      if (!ended) process.kill(-(driver.pid ?? 0));
      ended = true;
    };
    process.once('exit', kill);
    driver.unref();
    const url = `http://127.0.0.1:${port}`;
    while (!(await ask('GET', `${url}/status`).catch(() => null))) {
      if (ended) throw new Error(NEEDED);
      await pause(200);
    }
    const { sessionId } = await ask<{ sessionId: string }>('POST', `${url}/session`, {
      capabilities: { alwaysMatch: {} },
    });
    const browser = new WebKit(`${url}/session/${sessionId}`, kill);
    await ask('POST', `${browser.session}/window/rect`, SIZE);
    return browser;
  }

  go = (url: string): Promise<void> => ask('POST', `${this.session}/url`, { url });

  /** What a script in the page returns, or what that promises. */
  run = <T>(script: string, ...args: unknown[]): Promise<T> =>
    ask('POST', `${this.session}/execute/sync`, { script, args });

  /** A PNG, as text. */
  picture = (): Promise<string> => ask('GET', `${this.session}/screenshot`);

  /** Waits until an expression is true in the page. */
  async until(what: string, expression: string): Promise<void> {
    const end = Date.now() + PATIENCE_MS;
    while (!(await this.run(`return Boolean(${expression})`))) {
      if (Date.now() > end) throw new Error(`Nobody gets as far as ${what}.`);
      await pause(300);
    }
  }

  async close(): Promise<void> {
    // A page that has frozen doesn't answer.
    await ask('DELETE', this.session, undefined, 5000).catch(() => {});
    this.kill();
  }
}

async function ask<T>(method: string, url: string, args?: object, patience = PATIENCE_MS): Promise<T> {
  const signal = AbortSignal.timeout(patience);
  const response = await fetch(url, { method, signal, ...(args && { body: JSON.stringify(args) }) });
  const { value } = (await response.json()) as { value: T & { message?: string } };
  if (!response.ok) throw new Error(value.message);
  return value;
}
