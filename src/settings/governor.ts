/*
 * Sums up drawn frames in windows of about a second, judges each window and moves `adapt.level`,
 * from which gfx derives the picture. The loop hands a frame to governorSample and ends it with
 * watchFrame, which learns from `watch.pending` whether to judge its lateness. A changed picture
 * makes notifyQuality hold the sampling and mark the measurements stale, so a new level is judged
 * on its own frames. Where easing is off, the same measurements lead at most to a notice to the
 * player.
 */
import { t } from '../core/i18n';
import { clamp } from '../core/math';
import { HOUR_MS, MINUTE_MS } from '../core/spans';
import { ADAPT_STEPS, type AdaptChange, type AdaptStep, adapt, holdGfxSampling } from './adapt';
import {
  fpsCap,
  getAdapt,
  getFps,
  getGfxQuality,
  getPerfStats,
  hasFloatBuffers,
  isSaver,
  notifyQuality,
  quality,
  recordAdaptChange,
  tellTooSlow,
} from './gfx';

/** Watches how heavy frames are and eases the picture, step by step, until the device keeps up. */

const WINDOW_MS = 1000;
const STALE_MS = 2500;
const BUDGET = 0.8;
const MIN_FRAMES = 8;
const LATE_SHARE = 0.25;
const HISTORY = 5;
const HEAVY_TO_EASE = 4;
/**
 * A window that is neither good nor heavy leaves the count standing; a heavy one or an attempted
 * step sets it back to 0.
 */
const GOOD_TO_RAISE = 25;
const GUARD_ENOUGH = 600;
/** Frames of the page without a new picture, after which it is left alone. */
const WATCH_FRAMES = 18;
const RELAPSE_MS = MINUTE_MS;
/**
 * Doubles with each relapse at a level: 5, 10, 20, 40 minutes, then an hour at most.
 */
const BAR_MS = 300_000;
const BAR_MAX_MS = HOUR_MS;
const VSYNC = 1000 / 60;
const TOP = ADAPT_STEPS.length;

type Heavy = 'work' | 'late' | null;

interface Closed {
  n: number;
  work: number;
  budget: number;
  late: number;
  heavy: Heavy;
}

/**
 * `budget` and `span` add up the allowed and the full time of the drawn frames, `held` the gaps of
 * the late ones, all in ms.
 */
const now = { at: 0, n: 0, work: 0, budget: 0, late: 0, held: 0, span: 0 };
const past: Closed[] = [];
const scene = { rain: true, shadows: true, folk: true };

let source: (() => number) | null = null;
let lastFrame = -1;
let firstSample = true;
let statsAt = 0;

const watch = {
  on: false,
  last: 0,
  drawnAt: 0,
  /** 0 nothing drawn, 1 judge the next frame, 2 only note its time. */
  pending: 0 as 0 | 1 | 2,
  target: VSYNC,
  gaps: [] as number[],
  vsync: VSYNC,
  /** Frames of the page since the last new picture. */
  idle: 0,
};

/** The counter of frames that were really drawn. */
export function setFrameSource(counter: () => number): void {
  source = counter;
}

/** What is in view now: easing what nobody sees would help nothing. */
export function setGovernorScene(rain: boolean, shadows: boolean, folk = true): void {
  Object.assign(scene, { rain, shadows, folk });
}

/** Nothing may be eased, but the player is still to be told that it would help. */
const mayTell = (): boolean => !getAdapt() && !adapt.told && adapt.guard < GUARD_ENOUGH;
const samplingActive = (): boolean => !isSaver() && (getAdapt() || mayTell());

// Which steps change anything

function stepKey(down: boolean): string {
  const q = quality();
  const shadows = q.shadows && !q.shadowDim && (!down || scene.shadows);
  return [
    q.ultra,
    q.pixelRatio,
    shadows,
    q.rain && (!down || scene.rain),
    q.folk && (!down || scene.folk),
    q.fxScale,
  ].join('|');
}

/**
 * quality() reads the shared level, so it is swapped for one synchronous call and must be put
 * back.
 */
function keyAtLevel(level: number, down: boolean): string {
  const kept = adapt.level;
  adapt.level = level;
  const key = stepKey(down);
  adapt.level = kept;
  return key;
}

/**
 * Levels without effect take the name of the one below: level 2 on a phone with neither ultra look
 * nor high resolution is `full`.
 */
function stepNameAt(level: number): AdaptStep | 'full' {
  for (let step = level; step >= 1; step--) {
    if (keyAtLevel(step, false) !== keyAtLevel(step - 1, false)) return ADAPT_STEPS[step - 1] ?? 'full';
  }
  return 'full';
}

/** The steps in force that change the picture. */
export function adaptSteps(): AdaptStep[] {
  return ADAPT_STEPS.filter((_step, i) => i < adapt.level && keyAtLevel(i + 1, false) !== keyAtLevel(i, false));
}

/**
 * Must run before governorStep overwrites `level` and `lastUp`: a relapse is a step down from the
 * very level that was raised to within the last minute.
 */
function noteRelapse(at: number): void {
  const last = adapt.lastUp;
  if (!last || last.level !== adapt.level || at - last.at > RELAPSE_MS) return;
  const count = (adapt.relapses.get(last.level) ?? 0) + 1;
  adapt.relapses.set(last.level, count);
  adapt.barred.set(last.level, at + Math.min(BAR_MAX_MS, BAR_MS * 2 ** (count - 1)));
}

function governorStep(down: boolean, why: AdaptChange['why'], at: number): void {
  adapt.good = 0;
  if (!getAdapt()) {
    if (!down || !mayTell()) return;
    // Read first, because tellTooSlow takes the ultra look away.
    const { ultra } = quality();
    tellTooSlow();
    if (ultra) recordAdaptChange(false, 'ultra', why, at);
    notifyQuality();
    return;
  }
  if (down && adapt.level >= TOP) return;
  const key = stepKey(down);
  const way = down ? 1 : -1;
  let level = adapt.level + way;
  // Passes over steps without effect: from 0, a phone at middle resolution goes straight to 3,
  // `low`.
  while (level > 0 && level < TOP && keyAtLevel(level, down) === key) level += way;
  if (keyAtLevel(level, down) === key) {
    // Even the full picture would look the same, so the idle steps are dropped at once.
    if (!down) adapt.level = 0;
    return;
  }
  // The good seconds are already spent, so a barred step is tried again after 25 more at the
  // earliest.
  if (!down && (adapt.barred.get(level) ?? 0) > at) return;
  if (down) noteRelapse(at);
  adapt.lastUp = down ? null : { level, at };
  adapt.level = level;
  recordAdaptChange(!down, stepNameAt(level), why, at);
  notifyQuality();
}

// Seconds of frames

function openWindow(at: number): void {
  now.at = at;
  now.n = now.work = now.budget = now.late = now.held = now.span = 0;
}

function judgeWindow(at: number): Heavy {
  const { n, work, budget, late, held, span } = now;
  // A still city is drawn as rarely: so few frames count only where they took up most of the time.
  const toiled = Math.max(work, held) > (at - now.at) / 2;
  const heavy = n < MIN_FRAMES && !toiled ? null : work > budget ? 'work' : late >= LATE_SHARE * n ? 'late' : null;
  const share = (n * 1000) / getFps();
  // At 30 frames a second, 21 drawn frames cover the 70 percent. Work may take half of their time,
  // and even one late frame in 30 is over the 3 percent.
  const good = n >= MIN_FRAMES && span >= 0.7 * (at - now.at) && work <= 0.5 * share && late <= 0.03 * n;
  if (heavy) adapt.guard = adapt.good = 0;
  else {
    if (n >= MIN_FRAMES && !getAdapt()) adapt.guard++;
    if (good) adapt.good++;
  }
  return heavy;
}

function closeGovernorWindow(at: number): void {
  const heavy = judgeWindow(at);
  past.push({ n: now.n, work: now.work, budget: now.budget, late: now.late, heavy });
  if (past.length > HISTORY) past.shift();
  // The median gap stands for the screen's refresh, so a few long frames don't shift it. The cap
  // of 16.7 ms keeps a slow page from passing for a slow screen.
  if (watch.gaps.length >= 10) {
    watch.gaps.sort((a, b) => a - b);
    watch.vsync = clamp(watch.gaps[watch.gaps.length >> 1] ?? VSYNC, 6, VSYNC);
  }
  watch.gaps.length = 0;
  openWindow(at);
  const byWork = past.filter((each) => each.heavy === 'work').length;
  const byLate = past.filter((each) => each.heavy === 'late').length;
  if (past.length === HISTORY && byWork + byLate >= HEAVY_TO_EASE) {
    governorStep(true, byWork >= byLate ? 'work' : 'late', at);
  } else if (adapt.good >= GOOD_TO_RAISE && adapt.level > 0 && getAdapt()) governorStep(false, 'room', at);
}

/** At the end of every frame of the page, drawn or not: sees whether a drawn one came late. */
export function watchFrame(at: number): void {
  if (!watch.on) return;
  const gap = watch.last ? at - watch.last : 0;
  if (gap > 0 && watch.gaps.length < 256) watch.gaps.push(gap);
  if (watch.pending) {
    // Both must hold: with a refresh of 16.7 ms and 30 frames aimed at, a gap above 27 ms and over
    // 42.3 ms since the last picture.
    const slow = gap > 1.5 * watch.vsync + 2 && at - watch.drawnAt > 1.15 * watch.target + 4;
    if (watch.pending === 1 && watch.drawnAt && slow) {
      now.late++;
      now.held += gap;
    }
    watch.drawnAt = at;
    watch.pending = 0;
  }
  watch.last = at;
  watch.on = samplingActive() && watch.idle++ < WATCH_FRAMES;
  // Otherwise the first gap after a rest would span the whole rest.
  if (!watch.on) watch.last = watch.drawnAt = 0;
}

/** One frame of the loop: its work in ms, whether the player saw a new picture, and the rate aimed at. */
export function governorSample(work: number, drawn: boolean, fps = fpsCap()): void {
  const at = performance.now();
  if (getPerfStats() && at - statsAt >= 1000) {
    statsAt = at;
    const overlay = document.getElementById('perf');
    if (overlay) overlay.dataset.q = governorStats(at);
  }
  if (source) {
    const frame = source();
    if (frame === lastFrame) drawn = false;
    lastFrame = frame;
  }
  if (!samplingActive()) return;
  if (firstSample) {
    firstSample = false;
    holdGfxSampling(10_000);
  }
  if (!drawn) return;
  watch.idle = 0;
  // Taken before watching is switched on: the first frame after a rest has no earlier one to be
  // measured against.
  const watching = watch.on;
  watch.on = true;
  // The longer period counts: charging may raise the rate to 60, but a player's choice of 30 still
  // allows 33.3 ms.
  const target = Math.max(1000 / fps, 1000 / getFps());
  if (at < adapt.holdUntil) {
    // Keeps the time of the last picture current during the hold, so that judging can begin right
    // after it.
    watch.pending = watching ? 2 : 0;
    return;
  }
  // Where the page itself has gone on, however slowly, what was seen before still counts.
  if (adapt.fresh || (!watching && at - now.at > STALE_MS)) {
    adapt.fresh = false;
    openWindow(at);
    past.length = 0;
    watch.gaps.length = 0;
  }
  now.n++;
  now.work += work;
  now.budget += BUDGET * target;
  now.span += target;
  watch.pending = watching ? 1 : 0;
  watch.target = target;
  // Only a drawn frame closes a window, which can therefore last well over a second.
  if (at - now.at >= WINDOW_MS) closeGovernorWindow(at);
}

// The overlay

const stepText = (step: AdaptStep | 'full') => t(step === 'full' ? 'ui.perf.full' : `ui.perf.step.${step}`);

function ageText(ms: number) {
  const seconds = Math.round(ms / 1000);
  return seconds < 120 ? t('ui.perf.ago', { n: seconds }) : t('ui.perf.agoMin', { n: Math.round(seconds / 60) });
}

function statsLine(): string {
  const sum = { n: 0, work: 0, budget: 0, late: 0 };
  for (const each of past) {
    sum.n += each.n;
    sum.work += each.work;
    sum.budget += each.budget;
    sum.late += each.late;
  }
  const line = t('ui.perf.stats', {
    work: sum.n ? (sum.work / sum.n).toFixed(1) : '-',
    budget: Math.round(sum.n ? sum.budget / sum.n : (BUDGET * 1000) / getFps()),
    late: sum.n ? Math.round((100 * sum.late) / sum.n) : 0,
  });
  return adapt.level > 0 ? `${line} · ${t('ui.perf.up', { n: adapt.good, need: GOOD_TO_RAISE })}` : line;
}

function governorStats(at: number): string {
  const auto = t('ui.perf.auto');
  if (!getAdapt() && !mayTell()) return `${auto}: ${t('ui.perf.off')}`;
  if (isSaver()) return `${auto}: ${t('ui.perf.paused')}`;
  // Without the ultra look the first step has no effect and isn't counted: level 3 shows as 2/6.
  const unused = getGfxQuality() === 'ultra' && hasFloatBuffers() ? 0 : 1;
  const mode = getAdapt() ? `${auto} ${Math.max(0, adapt.level - unused)}/${TOP - unused}` : t('ui.perf.guard');
  const head = [mode, stepText(stepNameAt(adapt.level))];
  if (at < adapt.holdUntil) head.push(t('ui.perf.warm'));
  const lines = [head.join(' · '), statsLine()];
  for (const [level, until] of adapt.barred) {
    if (until <= at) continue;
    lines.push(t('ui.perf.lock', { step: stepText(stepNameAt(level)), min: Math.ceil((until - at) / MINUTE_MS) }));
  }
  // Copied first, since reverse would turn the log itself around.
  for (const { up, to, why, at: when } of [...adapt.log].reverse()) {
    lines.push(`${up ? '↑' : '↓'} ${stepText(to)} · ${t(`ui.perf.why.${why}`)} · ${ageText(at - when)}`);
  }
  return lines.join('\n');
}

// A shorter hold never cuts a longer one: a resize two seconds after the start leaves the first
// ten untouched.
if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) holdGfxSampling(5000);
  });
  document.addEventListener('resume', () => holdGfxSampling(5000));
  addEventListener('resize', () => holdGfxSampling(4000));
}
