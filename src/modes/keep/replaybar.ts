/*
 * Moves the clock of a finished war, view.vt in milliseconds, and paints it. Playing adds to that
 * clock frame by frame in stepReplay, while leaps, taps and finished drags go through seekTo,
 * which drops what belongs to the old moment before it reads the new one. A drag under way only
 * sets view.replay.drag: it halts the clock and shifts the painted bar until the finger lifts.
 */
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { fmtClock } from '../../core/timefmt';
import { restart, syncWave } from './fight';
import { barShare, barStart, REPLAY_SPEEDS } from './hudparts';
import { clearNews } from './news';
import type { KeepReplayInfo } from './records';
import { type KeepLiveView, sfx } from './view';

/** A war that is over has a bar: play, wait, leap from event to event, drag to any moment. */

/** An event is shown from a little before it. */
const BEFORE = 5000;
/**
 * Pixels a finger may slip between down and up and still have tapped.
 */
const TAP = 6;
const NEAR_MARK = 8;

/**
 * The order matters: the old battle is stopped and forgotten first, then the source leaps, and
 * only then is the wave of the new moment looked for. Zeroing hudT lets the board be redrawn in
 * the next frame instead of at its usual interval.
 */
function seekTo(view: KeepLiveView, at: number): void {
  const { replay } = view.cfg;
  if (!replay) return;
  view.vt = clamp(at, barStart(replay.info), replay.info.end);
  clearNews(view);
  for (const known of [view.gates.told, view.gates.was, view.gates.volleys, view.gates.oil, view.fight.cursors])
    known.clear();
  view.news.state = '';
  view.show.stop();
  view.fight.id = -1;
  view.fight.wave = view.fight.out = null;
  replay.src.seek(view.vt, true);
  syncWave(view, true);
  view.hudT = 0;
}

export function stepReplay(view: KeepLiveView, dt: number): void {
  const { replay } = view.cfg;
  if (!replay) return;
  const { src, info } = replay;
  const id = src.scene()?.zones.find((zone) => zone.id === view.fight.zone)?.wave;
  // Time stands still while the wave of the watched zone is being waited for, so that its battle
  // isn't missed.
  view.replay.held = id !== undefined && src.waiting(id);
  if (!view.replay.held && !view.replay.paused && view.replay.drag === null) view.vt += 1000 * dt * view.speed;
  if (view.vt >= info.end) {
    view.vt = info.end;
    view.replay.paused = true;
  }
  // Told in standstill too, with a soft seek, so what lies between two frames isn't skipped.
  src.seek(view.vt, false);
}

function leap(view: KeepLiveView, way: 1 | -1): void {
  const info = view.cfg.replay?.info;
  if (!info) return;
  const { vt, speed } = view;
  // The marks must be in order of time, as the first and the last match are taken below.
  const marks = info.marks.map((mark) => mark.t - BEFORE);
  const next = marks.find((at) => at > vt + 500) ?? info.end;
  // The margin grows with the speed, giving about 1.5 real seconds for a second press. At speed 3
  // a mark less than 4500 ms back is passed over for the one before it; otherwise each press would
  // return to the same mark.
  const last = marks.filter((at) => at < vt - 1500 * speed).at(-1) ?? barStart(info);
  seekTo(view, way > 0 ? next : last);
}

function play(view: KeepLiveView): void {
  const info = view.cfg.replay?.info;
  view.replay.paused = !view.replay.paused;
  // Pressing play at the end starts the war again from the beginning of the bar.
  if (info && !view.replay.paused && view.vt >= info.end) seekTo(view, barStart(info));
}

function faster(view: KeepLiveView, button: HTMLElement): void {
  // A speed that isn't in the list gives -1, and so the first one comes next.
  const at = REPLAY_SPEEDS.indexOf(view.speed as (typeof REPLAY_SPEEDS)[number]);
  view.speed = REPLAY_SPEEDS[(at + 1) % REPLAY_SPEEDS.length] ?? 1;
  button.textContent = `${view.speed}×`;
  restart(view);
}

export function replayButton(view: KeepLiveView, button: HTMLElement): void {
  const { rp } = button.dataset;
  if (rp === 'play') play(view);
  else if (rp === 'sp') faster(view, button);
  else leap(view, rp === 'next' ? 1 : -1);
  // Without the focus, the space bar doesn't press this button once more.
  button.blur();
  sfx(view, 'click');
}

export function togglePlay(view: KeepLiveView): void {
  play(view);
  sfx(view, 'click');
}

// The bar under the finger

/** A tap beside a mark means its event. */
function tapped(info: KeepReplayInfo, x: number, width: number, at: number): number {
  let least = NEAR_MARK;
  let found = at;
  for (const mark of info.marks) {
    // Measured in pixels: on a bar of 400, a mark at its half lies at 200, so a tap at 205 is 5
    // away and takes it. Of two equally near marks the later in the list wins.
    const away = Math.abs(barShare(info, mark.t) * width - x);
    if (away <= least) [least, found] = [away, mark.t - BEFORE];
  }
  return found;
}

export function listenBar(view: KeepLiveView, signal: AbortSignal): void {
  const { bar } = view.hud;
  const info = view.cfg.replay?.info;
  if (!bar || !info) return;
  const timeAt = (clientX: number): { x: number; width: number; at: number } => {
    const { left, width } = bar.getBoundingClientRect();
    const x = clamp(clientX - left, 0, width);
    // A bar without width would divide by zero, hence the 1.
    return { x, width, at: barStart(info) + (x / Math.max(1, width)) * (info.end - barStart(info)) };
  };
  bar.addEventListener(
    'pointerdown',
    ({ pointerId, clientX }) => {
      // Keeps the moves coming when the finger strays off the bar.
      bar.setPointerCapture(pointerId);
      view.replay.dragX = clientX;
      view.replay.drag = timeAt(clientX).at;
    },
    { signal },
  );
  bar.addEventListener(
    'pointermove',
    ({ clientX }) => {
      if (view.replay.drag !== null) view.replay.drag = timeAt(clientX).at;
    },
    { signal },
  );
  bar.addEventListener(
    'pointerup',
    ({ clientX }) => {
      if (view.replay.drag === null) return;
      // Cleared before the leap, or the clock would stay halted.
      view.replay.drag = null;
      const { x, width, at } = timeAt(clientX);
      seekTo(view, Math.abs(clientX - view.replay.dragX) <= TAP ? tapped(info, x, width, at) : at);
    },
    { signal },
  );
  // A cancelled drag leaves the time where it was.
  bar.addEventListener('pointercancel', () => (view.replay.drag = null), { signal });
}

export function paintBar(view: KeepLiveView): void {
  const { hud, cfg, vt } = view;
  const { drag, held, paused } = view.replay;
  const info = cfg.replay?.info;
  if (!info || !hud.fill || !hud.knob || !hud.clock2 || !hud.play) return;
  const at = drag ?? vt;
  const share = `${(100 * barShare(info, at)).toFixed(2)}%`;
  if (hud.fill.style.width !== share) hud.fill.style.width = hud.knob.style.left = share;
  // Time counts from the start of the war, so what the bar shows before it has a minus.
  const time = `${at < info.from ? '−' : ''}${fmtClock(Math.abs(at - info.from) / 1000)}`;
  const text = `${held ? '⏳ ' : ''}${time} / ${fmtClock((info.end - info.from) / 1000)}`;
  // This runs in each frame, so text is written only when it has changed.
  if (hud.clock2.textContent !== text) hud.clock2.textContent = text;
  hud.clock2.title = held ? t('klv.rp.wait') : '';
  const icon = paused ? '▶' : '⏸';
  if (hud.play.textContent !== icon) hud.play.textContent = icon;
}
