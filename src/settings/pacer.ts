import type { EventKind } from '../core/types/events';
import { fpsCap, isSaver, touch } from './gfx';
import { readSetting } from './store';

/** Chooses how many frames a second the city is worth right now. */

const INPUT_MS = 3000;
const IDLE_MS = 20_000;
const BUSY_MOVERS = 4;
const CAMERA_STEP = 0.001;
const EVENT_MS = 6000;
const QUIET = { fps: 20, after: 2000 };
const SAVER_IDLE_FPS = 10;

const PACE_EVENT_KINDS: ReadonlySet<EventKind> = new Set([
  ...(['boss', 'raid', 'siege', 'lair', 'arena', 'cityEvent', 'breach', 'wbSkill', 'turtle', 'help'] as const),
  ...(['rare', 'kadim', 'built', 'warp', 'promote', 'epic', 'wed', 'born', 'combo'] as const),
]);

type PaceMode = 'in' | 'cine' | 'show' | 'evt' | 'cam' | 'sel' | 'act' | 'still' | 'calm' | 'idle';

/** What the pacer reads of the city on screen. */
export interface PacedView {
  readonly canvas: HTMLCanvasElement;
  readonly cam: {
    readonly target: { readonly x: number; readonly z: number };
    readonly dist: number;
    readonly yaw: number;
    readonly pitch: number;
  };
  readonly drawing: {
    readonly act?: { readonly movers: number; readonly fight: number; readonly big: number; readonly still: boolean };
    readonly drawn: number;
    readonly skipped: number;
  };
  readonly selected: { readonly kind: string; readonly id: number } | null;
  readonly inputLocked: boolean;
  readonly showing: boolean;
  invalidate(ms?: number): void;
}

function idleSetting(): number {
  const stored = readSetting('vd_idle');
  const fps = stored ? Number(stored) : Number.NaN;
  return fps >= 5 && fps <= 30 ? fps : 12;
}

const idleTouchFps = idleSetting();

let view: PacedView | null = null;
let covered: () => boolean = () => false;
let inputAt = performance.now();
let canvasInputAt = Number.NEGATIVE_INFINITY;
let anyInputAt = Number.NEGATIVE_INFINITY;
let quiet = false;
let bumpUntil = 0;
let bumpMode: PaceMode = 'evt';
let mode: PaceMode = 'in';
let resting = false;
let selection = '';
const camera = { x: 0, z: 0, dist: 0, yaw: 0, pitch: 0 };
const counted = { at: 0, drawn: 0, skipped: 0 };

const selectionKey = (of: PacedView): string => (of.selected ? `${of.selected.kind}:${of.selected.id}` : '');

function snapCamera(of: PacedView): void {
  camera.x = of.cam.target.x;
  camera.z = of.cam.target.z;
  camera.dist = of.cam.dist;
  camera.yaw = of.cam.yaw;
  camera.pitch = of.cam.pitch;
}

function noteInput(event?: Event): void {
  inputAt = anyInputAt = performance.now();
  view?.invalidate(1000);
  if (!event) return;
  const typing = event.target instanceof HTMLInputElement || event.target instanceof HTMLTextAreaElement;
  if (event.target === view?.canvas || (event.type === 'keydown' && !typing)) canvasInputAt = inputAt;
}

/** Binds the pacer to the city; `isCovered` tells whether panels hide it. */
export function attachPace(city: PacedView, isCovered: () => boolean): void {
  if (view) return;
  view = city;
  covered = isCovered;
  snapCamera(city);
  selection = selectionKey(city);
  const options = { passive: true, capture: true };
  for (const kind of ['pointerdown', 'touchstart', 'touchmove', 'wheel', 'keydown']) {
    addEventListener(kind, noteInput, options);
  }
  addEventListener('pointermove', (event) => event.buttons && noteInput(event), options);
  document.addEventListener('visibilitychange', () => !document.hidden && noteInput());
  document.addEventListener('resume', () => noteInput());
}

/** A film that nobody touches may run more slowly. */
export function setQuiet(on: boolean): void {
  quiet = on;
}

export const lastInputAt = (): number => anyInputAt;

export const recentInput = (now: number): boolean => now - canvasInputAt < INPUT_MS;

/** Keeps the full rate for a while. */
export function bumpPace(why: PaceMode = 'evt', ms = EVENT_MS): void {
  const until = performance.now() + ms;
  if (until <= bumpUntil) return;
  bumpUntil = until;
  bumpMode = why;
}

export function paceEvents(events: readonly { readonly t: EventKind }[]): void {
  if (events.some((event) => PACE_EVENT_KINDS.has(event.t))) bumpPace('evt');
}

function watchCameraPace(of: PacedView): void {
  const moved =
    Math.abs(of.cam.target.x - camera.x) > CAMERA_STEP ||
    Math.abs(of.cam.target.z - camera.z) > CAMERA_STEP ||
    Math.abs(of.cam.dist - camera.dist) > CAMERA_STEP ||
    Math.abs(of.cam.yaw - camera.yaw) > CAMERA_STEP ||
    Math.abs(of.cam.pitch - camera.pitch) > CAMERA_STEP;
  if (moved) {
    snapCamera(of);
    bumpPace('cam', 3000);
  }
  const key = selectionKey(of);
  if (key === selection) return;
  selection = key;
  if (key) bumpPace('sel', 4000);
}

function paceMode(now: number): PaceMode | null {
  if (view) {
    watchCameraPace(view);
    if (view.inputLocked) {
      inputAt = now;
      return 'cine';
    }
    if (view.showing && !covered()) {
      inputAt = now;
      return 'show';
    }
  }
  if (now - inputAt < INPUT_MS) return 'in';
  return now < bumpUntil ? bumpMode : null;
}

function idleFps(cap: number): number {
  if (isSaver()) return Math.min(cap, SAVER_IDLE_FPS);
  return Math.min(cap, touch ? idleTouchFps : Math.max(15, cap / 2));
}

function calmFps(cap: number): number {
  const act = view?.drawing.act;
  const seen = !covered();
  if (!act || (seen && (act.fight > 0 || act.movers >= BUSY_MOVERS))) {
    mode = 'act';
    return cap;
  }
  if (act.still) {
    mode = 'still';
    return Math.min(cap, Math.max(touch ? 10 : 15, cap / 4));
  }
  mode = 'calm';
  return touch ? Math.min(cap, Math.max(15, cap / 2)) : cap;
}

/** Frames a second for this moment. */
export function paceFps(now: number): number {
  const cap = fpsCap();
  const busy = paceMode(now);
  const idle = now - inputAt >= IDLE_MS;
  if (idle !== resting) {
    resting = idle;
    document.body.classList.toggle('pace-rest', idle);
  }
  if (busy === 'cine' && quiet && now - anyInputAt >= QUIET.after) {
    mode = 'still';
    return Math.min(cap, QUIET.fps);
  }
  if (busy) {
    mode = busy;
    return cap;
  }
  const fps = calmFps(cap);
  const big = (view?.drawing.act?.big ?? 0) > 0 && !covered();
  const rest = idleFps(cap);
  if (!idle || big || rest >= fps) return fps;
  mode = 'idle';
  return rest;
}

/** A line for the overlay: why, how fast, frames drawn and skipped a second. */
export function paceStats(now: number): string {
  const fps = paceFps(now);
  const seconds = Math.max(0.001, (now - counted.at) / 1000);
  const drawn = view?.drawing.drawn ?? 0;
  const skipped = view?.drawing.skipped ?? 0;
  const drawnRate = Math.round((drawn - counted.drawn) / seconds);
  const skippedRate = Math.round((skipped - counted.skipped) / seconds);
  Object.assign(counted, { at: now, drawn, skipped });
  return `${mode === 'idle' ? '💤' : mode}→${Math.round(fps)} · ✎${drawnRate} ⏭${skippedRate}`;
}
