import { esc } from '../../core/esc';
import { MINUTE_MS } from '../../core/spans';
import { imgCacheForget, imgCacheGet, imgCachePut } from '../../net/imgcache';
import { can } from '../../settings/browser';
import { EDITION } from '../../settings/edition';

/**
 * Small pictures of the game's own models, for every window. Each is drawn once, beside the page, and kept in the browser
 * until the models change.
 */

/** Pictures that stay in memory and in the browser, some eight kilobytes each. */
const KEPT = 160;
const STORED = 600;
/** Nobody has asked for a new picture for so long: the painter's memory goes back to the city. */
const IDLE_MS = 20_000;
/** A painter who needs longer for one won't finish it. */
const PATIENCE_MS = MINUTE_MS;
const PREFIX = 'pic-';
/** Without a name for how the build paints, nothing is stored. */
const stored = (name: string): string => `${PREFIX}${EDITION}-${name}`;

export interface Answer {
  /** The painter has loaded: what is said to him before is lost. */
  readonly ready?: true;
  readonly picture?: Blob | null;
}

const urls = new Map<string, string>();
/** What this painter couldn't draw. */
const failed = new Set<string>();
let worker: Worker | null = null;
let ready = false;
let broken = !can.drawAside();
/** The one that is being fetched or drawn. */
let current = '';
let drawing = false;
let idle = 0;

/** Without pictures, windows stay as they were. */
export const picturesDrawn = (): boolean => !broken;

// In markup

/** A picture with the sign that stands there until it is ready, and for good where none can be drawn. */
export function picture(name: string, sign = '', cls = ''): string {
  return broken ? sign : `<span class="pic ${cls}"><em>${sign}</em>${layer(name)}</span>`;
}

export function layer(name: string): string {
  const url = urls.get(name);
  return `<img alt="" data-pic="${esc(name)}"${url ? ` src="${url}"` : ''}>`;
}

const EMPTY = 'img[data-pic]:not([src])';

/** After a window has drawn itself: its pictures come when they can be seen. */
export function askPictures(window: Element): void {
  for (const { parentElement } of window.querySelectorAll(EMPTY)) if (parentElement) sight?.observe(parentElement);
}

// What is in sight

/** Frames that the player can see, with a picture still to come. Those of a window that closes leave by themselves. */
const seen = new Set<Element>();

const sight =
  typeof IntersectionObserver === 'undefined'
    ? null
    : new IntersectionObserver(
        (entries) => {
          for (const { target, isIntersecting } of entries) {
            if (isIntersecting) seen.add(target);
            else seen.delete(target);
          }
          void next();
        },
        { rootMargin: '120px' },
      );

/** What a window will show in a moment; it waits for all that somebody looks for. */
const ahead = new Set<string>();

/** Orders a picture before its window opens. */
export function foresee(name: string): void {
  ahead.add(name);
  void next();
}

/** The next picture to be drawn; empty when all are there. */
function wanted(): string {
  for (const frame of seen) {
    for (const img of frame.querySelectorAll<HTMLImageElement>(EMPTY)) {
      const name = img.dataset['pic'] ?? '';
      const url = urls.get(name);
      if (url) img.src = url;
      else if (!failed.has(name)) return name;
    }
    seen.delete(frame);
    sight?.unobserve(frame);
  }
  for (const name of ahead) {
    ahead.delete(name);
    if (!urls.has(name) && !failed.has(name)) return name;
  }
  return '';
}

// The painter

function show(name: string, blob: Blob): void {
  urls.set(name, URL.createObjectURL(blob));
  for (const img of document.querySelectorAll<HTMLImageElement>(EMPTY)) {
    if (img.dataset['pic'] === name) img.src = urls.get(name) ?? '';
  }
  if (urls.size > KEPT) forgetUnseen();
}

/** The oldest go first; closed windows give theirs back and ask again when they open. */
function forgetUnseen(): void {
  for (const [name, url] of urls) {
    if (urls.size <= KEPT) return;
    const places = [...document.querySelectorAll<HTMLImageElement>(`img[src="${url}"]`)];
    if (places.some(({ offsetParent }) => offsetParent)) continue;
    for (const img of places) img.removeAttribute('src');
    URL.revokeObjectURL(url);
    urls.delete(name);
  }
}

function dismiss(): void {
  worker?.terminate();
  worker = null;
  ready = false;
  failed.clear();
}

/** Ends a painter whom nobody needs, or who doesn't answer. */
function watch(): void {
  clearTimeout(idle);
  idle = window.setTimeout(
    () => {
      const stuck = drawing;
      dismiss();
      if (stuck) finish(null);
    },
    drawing ? PATIENCE_MS : IDLE_MS,
  );
}

function finish(drawn: Blob | null): void {
  const name = current;
  current = '';
  drawing = false;
  if (!drawn) failed.add(name);
  else {
    show(name, drawn);
    if (EDITION) void imgCachePut(stored(name), drawn);
  }
  void next();
}

function order(): void {
  drawing = true;
  worker?.postMessage(current);
  watch();
}

function hire(): Worker {
  let room = STORED;
  void imgCacheForget((key) => key.startsWith(PREFIX) && !(key.startsWith(stored('')) && room-- > 0));
  const hired = new Worker(new URL('./draw.worker.ts', import.meta.url), { type: 'module' });
  hired.onmessage = ({ data }: MessageEvent<Answer>) => {
    if (data.ready) {
      ready = true;
      order();
    } else {
      finish(data.picture ?? null);
      watch();
    }
  };
  hired.onerror = (event) => {
    // Safari may have no graphics beside the page: the signs stay, and nobody is told of a fault.
    if (/WebGL/.test(event.message)) event.preventDefault();
    dismiss();
    // Without a word his files haven't come: they may when the next picture is wanted.
    if (event.message) broken = true;
    else current = '';
  };
  return hired;
}

async function next(): Promise<void> {
  if (current || broken) return;
  const name = wanted();
  if (!name) return;
  current = name;
  const kept = EDITION ? await imgCacheGet(stored(name)) : null;
  if (kept) {
    current = '';
    show(name, kept);
    void next();
  } else if (ready) order();
  else worker ??= hire();
}
