import type { Browser, Page } from 'playwright-core';
import { countDrawn, type Drawn } from './drawn';

/**
 * Watches what a page works on, in time of its own thread and of those it waits for: other programs on the same machine
 * don't lengthen it, so several pages can be watched side by side.
 */

interface Frame extends Drawn {
  /** Milliseconds of script. */
  readonly ms: number;
}

export interface Watched {
  /** Since the view stood; in some of them nothing is drawn. */
  readonly frames: readonly Frame[];
  /** Milliseconds of the longest step, and when it began: seconds after the view was asked for. */
  readonly longest: { readonly ms: number; readonly at: number };
}

/** What the page notes of itself among the events of the browser. */
const DRAWN = 'drawn';
const WAITED = 'waited';
const ASKED = 'asked';
const STANDS = 'stands';

/** Runs in the page before the game. */
function noteFrames(drawn: Drawn, names: { readonly drawn: string; readonly waited: string }): void {
  const request = window.requestAnimationFrame;
  window.requestAnimationFrame = (draw) =>
    request.call(window, (now) => {
      drawn.calls = drawn.triangles = 0;
      draw(now);
      if (drawn.calls) performance.mark(`${names.drawn} ${drawn.calls} ${Math.round(drawn.triangles)}`);
    });
  // These answer only when the card has made the program.
  const gl = WebGL2RenderingContext.prototype as unknown as Record<string, (...args: unknown[]) => unknown>;
  for (const name of ['getProgramParameter', 'getProgramInfoLog', 'getShaderInfoLog', 'getUniformLocation']) {
    const ask = gl[name];
    if (!ask) continue;
    gl[name] = function (this: unknown, ...args: unknown[]): unknown {
      const start = performance.now();
      const answer = ask.apply(this, args);
      const ms = performance.now() - start;
      if (ms > 0.5) performance.mark(`${names.waited} ${ms.toFixed(1)}`);
      return answer;
    };
  }
}

/** Before the page loads its game. Nothing is painted, so that only our own work takes time. */
export async function prepareWatch(page: Page): Promise<void> {
  // The compiler of this script names functions by `__name`, also those that run in the page.
  const names = JSON.stringify({ drawn: DRAWN, waited: WAITED });
  await page.addInitScript(`globalThis.__name = (made) => made; (${noteFrames})((${countDrawn})(), ${names});`);
}

interface TraceEvent {
  readonly name: string;
  readonly ph: string;
  readonly pid: number;
  readonly tid: number;
  /** Microseconds: when, how long by the clock, how long its thread worked. */
  readonly ts: number;
  readonly dur?: number;
  readonly tdur?: number;
}

const CATEGORIES = ['blink.user_timing', 'devtools.timeline', 'disabled-by-default-devtools.timeline', 'toplevel'];
/** What the process of the graphics card does for a page. */
const CARD = ['GPUTask', 'ANGLEPlatformImpl::RunWorkerTask'];
/** Adds which function took how long; it slows the page down. */
const PROFILE = 'disabled-by-default-v8.cpu_profiler';

/**
 * Evaluates `open` in the page, and watches the page from then on until `stay` has ended. All that was seen goes into
 * `file`, if one is wanted, for the performance panel of a browser.
 */
export async function watchView(
  browser: Browser,
  page: Page,
  open: string,
  stay: () => Promise<void>,
  file?: string,
): Promise<Watched> {
  await browser.startTracing(page, {
    categories: file ? [...CATEGORIES, PROFILE] : CATEGORIES,
    ...(file && { path: file }),
  });
  await page.evaluate(`performance.mark('${ASKED}'); ${open}.then(() => void performance.mark('${STANDS}'))`);
  await stay();
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  return read(traceEvents);
}

function read(events: readonly TraceEvent[]): Watched {
  const asked = events.find(({ name }) => name === ASKED);
  const stands = events.find(({ name }) => name === STANDS);
  if (!asked || !stands) throw new Error('The page was not watched.');
  const own = events.filter(({ pid, tid, ts }) => pid === asked.pid && tid === asked.tid && ts >= asked.ts);
  const notes = own.filter(({ name }) => name.startsWith(DRAWN) || name.startsWith(WAITED));
  const scripts = own.filter(({ name }) => name === 'FireAnimationFrame');
  const card = events.filter(({ name }) => CARD.includes(name));
  const sum = (values: readonly number[]): number => values.reduce((all, one) => all + one, 0);
  const ms = ({ tdur = 0 }: TraceEvent): number => tdur / 1000;
  /** The note stands at the end of the wait. */
  const waitedFor = ({ name, ts: end }: TraceEvent): number => {
    const start = end - 1000 * Number(name.split(' ')[1]);
    const share = ({ ts, dur = 0 }: TraceEvent): number =>
      Math.max(0, Math.min(end, ts + dur) - Math.max(start, ts)) / (dur || 1);
    return sum(card.map((work) => share(work) * ms(work)));
  };
  const frames: Frame[] = [];
  let longest = { ms: 0, at: 0 };
  for (const task of own) {
    if (task.name !== 'RunTask') continue;
    const within = ({ ts }: TraceEvent): boolean => ts >= task.ts && ts <= task.ts + (task.dur ?? 0);
    const noted = notes.filter(within);
    const waited = sum(noted.filter(({ name }) => name.startsWith(WAITED)).map(waitedFor));
    const took = ms(task) + waited;
    if (took > longest.ms) longest = { ms: took, at: (task.ts - asked.ts) / 1e6 };
    const script = scripts.filter(within);
    if (task.ts < stands.ts || !script.length) continue;
    const [, calls = 0, triangles = 0] = (noted.find(({ name }) => name.startsWith(DRAWN))?.name ?? '')
      .split(' ')
      .map(Number);
    frames.push({ calls, triangles, ms: sum(script.map(ms)) + waited });
  }
  return { frames, longest };
}
