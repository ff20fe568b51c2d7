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
      if (!drawn.calls) return;
      const note = `${names.drawn} ${drawn.calls} ${Math.round(drawn.triangles)}`;
      // The note itself takes a while, which isn't the frame's.
      const startTime = performance.now();
      setTimeout(() => performance.mark(note, { startTime }));
    });
  type Calls = Record<string, (...args: unknown[]) => unknown>;
  // On a phone the card paints what a canvas of the page shows; here the page would, and stop for it at each frame.
  const pen = CanvasRenderingContext2D.prototype as unknown as Calls;
  for (const name of ['drawImage', 'fill', 'stroke', 'fillRect', 'strokeRect', 'fillText', 'strokeText']) {
    const paint = pen[name];
    pen[name] = function (this: CanvasRenderingContext2D, ...args: unknown[]): void {
      if (!this.canvas.isConnected) paint?.apply(this, args);
    };
  }
  // These answer only when the card has made the program.
  const gl = WebGL2RenderingContext.prototype as unknown as Calls;
  const ordered = new WeakMap<object, number>();
  const link = gl.linkProgram;
  gl.linkProgram = function (this: unknown, program: unknown): void {
    ordered.set(program as object, performance.now());
    link?.call(this, program);
  };
  for (const name of ['getProgramParameter', 'getProgramInfoLog', 'getShaderInfoLog', 'getUniformLocation']) {
    const ask = gl[name];
    if (!ask) continue;
    gl[name] = function (this: unknown, ...args: unknown[]): unknown {
      const start = performance.now();
      const answer = ask.apply(this, args);
      const ms = performance.now() - start;
      const age = start - (ordered.get(args[0] as object) ?? start);
      if (ms > 0.5) performance.mark(`${names.waited} ${ms.toFixed(1)} ${age.toFixed(1)}`);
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

const sum = (values: readonly number[]): number => values.reduce((all, one) => all + one, 0);
const endOf = ({ ts, dur = 0 }: TraceEvent): number => ts + dur;

/** The page stood still until the card had answered; in microseconds, as the browser counts. */
interface Wait {
  readonly from: number;
  readonly to: number;
  /** When the program was ordered that it asked for. */
  readonly ordered: number;
}

function waitOf({ name, ts: to }: TraceEvent): Wait {
  const [, took = 0, age = 0] = name.split(' ').map(Number);
  const from = to - 1000 * took;
  return { from, to, ordered: from - 1000 * age };
}

/**
 * Milliseconds that the card itself worked meanwhile. It makes programs side by side, also those that nobody waits for yet:
 * at any moment only its busiest thread counts.
 */
function cardWork(card: readonly TraceEvent[], { from, to }: Wait): number {
  const busy = card.filter((work) => work.dur && work.ts < to && endOf(work) > from);
  const turns = busy.flatMap((work) => [work.ts, endOf(work)]).filter((turn) => turn > from && turn < to);
  const moments = [from, ...turns.sort((a, b) => a - b), to];
  const workBetween = (start: number, end: number): number => {
    const shares = busy
      .filter((work) => work.ts <= start && endOf(work) >= end)
      .map(({ dur = 1, tdur = 0 }) => tdur / dur);
    return (end - start) * Math.max(0, ...shares);
  };
  return sum(moments.slice(1).map((end, i) => workBetween(moments[i] ?? end, end))) / 1000;
}

function read(events: readonly TraceEvent[]): Watched {
  const asked = events.find(({ name }) => name === ASKED);
  const stands = events.find(({ name }) => name === STANDS);
  if (!asked || !stands) throw new Error('The page was not watched.');
  const own = events.filter(({ pid, tid, ts }) => pid === asked.pid && tid === asked.tid && ts >= asked.ts);
  const card = events.filter(({ name }) => CARD.includes(name));
  const scripts = own.filter(({ name }) => name === 'FireAnimationFrame');
  const pictures = own.filter(({ name }) => name.startsWith(DRAWN));
  const waits = own.filter(({ name }) => name.startsWith(WAITED)).map(waitOf);
  const worked = ({ tdur = 0 }: TraceEvent): number => tdur / 1000;
  const frames: Frame[] = [];
  let longest = { ms: 0, at: 0 };
  for (const task of own) {
    if (task.name !== 'RunTask') continue;
    const within = ({ ts }: Pick<TraceEvent, 'ts'>): boolean => ts >= task.ts && ts <= endOf(task);
    // A phone's card says when a program is ready, and the game lets it; the one in software can't (it lacks
    // KHR_parallel_shader_compile), so that the first question to it waits. What counts is what a phone waits for as well:
    // programs that are ordered and needed in the same task.
    const stops = waits.filter(({ to, ordered }) => within({ ts: to }) && ordered >= task.ts);
    const waited = sum(stops.map((wait) => cardWork(card, wait)));
    const ms = worked(task) + waited;
    if (ms > longest.ms) longest = { ms, at: (task.ts - asked.ts) / 1e6 };
    const script = scripts.filter(within);
    if (task.ts < stands.ts || !script.length) continue;
    const [, calls = 0, triangles = 0] = (pictures.find(within)?.name ?? '').split(' ').map(Number);
    frames.push({ calls, triangles, ms: sum(script.map(worked)) + waited });
  }
  return { frames, longest };
}
