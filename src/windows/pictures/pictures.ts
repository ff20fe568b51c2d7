import { esc } from '../../core/esc';
import { imgCacheForget, imgCacheGet, imgCachePut } from '../../net/imgcache';
import address from './draw.worker?worker&url';

/**
 * Small pictures of the game's own models, for every window. Each is drawn once, beside the page, and kept in the browser
 * until the models change.
 */

/** Pictures that stay in memory, some eight kilobytes each. */
const KEPT = 160;
/** Nobody has asked for a new picture for so long: the painter's memory goes back to the city. */
const IDLE_MS = 20_000;
/** Changes with every model, since the worker's file is named by what is in it. */
const EDITION = `pic-${/-([\w-]+)\.js/.exec(address)?.[1] ?? 'dev'}-`;

interface Answer {
  /** The painter has loaded: what is said to him before is lost. */
  readonly ready?: true;
  readonly picture: Blob | null;
}

const urls = new Map<string, string>();
const waiting = new Set<string>();
let worker: Worker | null = null;
let ready = false;
let broken = typeof Worker === 'undefined' || typeof OffscreenCanvas === 'undefined';
/** The one that is being fetched or drawn. */
let current = '';
let idle = 0;

/** Without pictures, windows stay as they were. */
export const picturesDrawn = (): boolean => !broken;

/** A picture with the sign that stands there until it is ready, and for good where none can be drawn. */
export function picture(name: string, sign = '', cls = ''): string {
  return `<span class="pic ${cls}"><em>${sign}</em>${layer(name)}</span>`;
}

export function layer(name: string): string {
  const url = urls.get(name);
  return `<img alt="" data-pic="${esc(name)}"${url ? ` src="${url}"` : ''}>`;
}

const places = (name: string): HTMLImageElement[] =>
  [...document.querySelectorAll<HTMLImageElement>('img[data-pic]:not([src])')].filter(
    ({ dataset }) => dataset['pic'] === name,
  );

function show(name: string, blob: Blob): void {
  const url = URL.createObjectURL(blob);
  urls.set(name, url);
  for (const img of places(name)) img.src = url;
  for (const [old, gone] of urls) {
    if (urls.size <= KEPT) break;
    if (document.querySelector(`img[src="${gone}"]`)) continue;
    URL.revokeObjectURL(gone);
    urls.delete(old);
  }
}

function dismiss(): void {
  worker?.terminate();
  worker = null;
  ready = false;
}

function hire(): Worker {
  void imgCacheForget((key) => key.startsWith('pic-') && !key.startsWith(EDITION));
  const hired = new Worker(address, { type: 'module' });
  hired.onmessage = ({ data }: MessageEvent<Answer>) => {
    if (data.ready) {
      ready = true;
      if (current) hired.postMessage(current);
      return;
    }
    if (data.picture) {
      show(current, data.picture);
      void imgCachePut(EDITION + current, data.picture);
    }
    current = '';
    void next();
  };
  hired.onerror = hired.onmessageerror = () => {
    broken = true;
    dismiss();
  };
  return hired;
}

async function next(): Promise<void> {
  if (current || broken) return;
  for (const name of waiting) {
    waiting.delete(name);
    // Its window may have closed meanwhile.
    if (urls.has(name) || !places(name).some((img) => img.parentElement?.offsetParent)) continue;
    current = name;
    const kept = await imgCacheGet(EDITION + name);
    if (!kept) {
      clearTimeout(idle);
      worker ??= hire();
      if (ready) worker.postMessage(name);
      return;
    }
    show(name, kept);
    current = '';
  }
  clearTimeout(idle);
  idle = window.setTimeout(dismiss, IDLE_MS);
}

const sight =
  typeof IntersectionObserver === 'undefined'
    ? null
    : new IntersectionObserver(
        (entries) => {
          for (const { target, isIntersecting } of entries) {
            if (!isIntersecting) continue;
            sight?.unobserve(target);
            for (const img of target.querySelectorAll<HTMLImageElement>('img[data-pic]:not([src])')) {
              waiting.add(img.dataset['pic'] ?? '');
            }
          }
          void next();
        },
        { rootMargin: '120px' },
      );

/** After a window has drawn itself: its pictures come when they can be seen. */
export function askPictures(window: Element): void {
  for (const img of window.querySelectorAll('img[data-pic]:not([src])')) {
    if (img.parentElement) sight?.observe(img.parentElement);
  }
}
