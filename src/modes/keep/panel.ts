import { type KeepId, keepZoneCount } from '../../core/tables/keep';
import { writeFlag } from '../../settings/store';
import { parseKeepZone } from '../../windows/keep/keeplabels';
import { morphHtml } from '../../windows/kit/morph';
import { onPress } from '../../windows/press';
import { focusZone, leaveZone } from './fight';
import { type KeepLiveView, onPhone, PANEL_SETTING, sceneOf, sfx } from './view';

/** The keep panel beside the keep: what is chosen in one is shown in the other. */

const painted = new WeakMap<Element, string>();

export function paintPanel(view: KeepLiveView): void {
  const { hud } = view;
  const { on, picked, pressed } = view.beside;
  const { panel, k } = view.cfg;
  if (!panel || !hud.panel || !hud.sheet) return;
  panel.tick();
  hud.panel.hidden = !on;
  hud.panelButton?.classList.toggle('on', on);
  view.el.classList.toggle('klv-wide', on);
  centre(view);
  const parts = [
    [hud.panel, on ? panel.panelHtml(k, picked) : ''],
    [hud.sheet, panel.sheetHtml()],
  ] as const;
  for (const [part, html] of parts) {
    if (painted.get(part) === html || (pressed && part.contains(pressed))) continue;
    painted.set(part, html);
    morphHtml(part, html);
  }
  paintMarks(view);
}

/** The keep stands in the middle of what the panel leaves free. */
export function centre(view: KeepLiveView): void {
  const { camera, width, height, el, hud } = view;
  const { offsetWidth = 0, offsetLeft = 0, offsetTop = 0 } = hud.panel ?? {};
  const across = 1 - offsetLeft / el.clientWidth;
  // Upright it lies below the keep.
  if (!offsetWidth) view.beside.cover = [0, 0];
  else view.beside.cover = across < 0.8 ? [width * across, 0] : [0, height * (1 - offsetTop / el.clientHeight)];
  const [x, y] = [view.beside.cover[0] / 2, view.beside.cover[1] / 2];
  const { offsetX = 0, offsetY = 0, fullWidth = 0, fullHeight = 0 } = camera.view ?? {};
  if (offsetX === x && offsetY === y && fullWidth === width && fullHeight === height) return;
  camera.setViewOffset(width, height, x, y, width, height);
}

function paintMarks({ marks, cfg, beside: { picked }, show, fight: { wave } }: KeepLiveView): void {
  const { panel, k } = cfg;
  if (!marks || !panel) return;
  const target = panel.target();
  const ordered = target?.keep === k && ['guard', 'def', 'sq'].includes(target.mode) ? target.zone : null;
  const zone = ordered ?? picked;
  const shown = show.active && wave ? wave.zone : -1;
  marks.select(zone === shown ? null : zone);
  marks.routes(panel.routesOf(k, picked).filter(({ g }) => g !== shown));
}

/** Chooses a zone, or the passage below, which has no place on the ground. */
function pick(view: KeepLiveView, zone: number | null): void {
  view.auto = false;
  view.beside.picked = zone;
  if (zone !== null && zone < keepZoneCount(view.cfg.k)) focusZone(view, zone);
  view.hudT = 0;
  paintPanel(view);
}

export function lookAtZone(view: KeepLiveView, zone: number): void {
  if (view.cfg.panel) pick(view, zone);
  else {
    view.auto = false;
    focusZone(view, zone);
  }
  sfx(view, 'click');
}

/** A zone was tapped, on the ground or among the buttons. */
export function chooseZone(view: KeepLiveView, zone: number): void {
  // On a phone the first tap only looks there.
  if (view.cfg.panel && (!onPhone() || zone === view.beside.picked)) view.beside.on = true;
  lookAtZone(view, zone);
}

export function togglePanel(view: KeepLiveView): void {
  view.beside.on = !view.beside.on;
  if (!onPhone()) writeFlag(PANEL_SETTING, view.beside.on);
  paintPanel(view);
  sfx(view, 'click');
}

// Its buttons

const place = (value: string): { keep: KeepId; z: number | null } => {
  const at = parseKeepZone(value);
  return value.includes(':') ? at : { keep: at.keep, z: null };
};

function watch(view: KeepLiveView, zone: number | null | undefined): void {
  if (zone === null) leaveZone(view);
  else if (zone !== undefined) focusZone(view, zone);
}

/** Some actions of the panel move the view; all others are the panel's own. */
function act(view: KeepLiveView, action: string, value: string): void {
  const { panel, k, onKeep } = view.cfg;
  const { keep, z } = place(value);
  // A bare number is a zone of this keep.
  const zone = value.includes(':') || !value.trim() ? z : Number(value);
  const there = value.includes(':') ? keep : k;
  if (action === 'kmz') {
    if (there !== k) onKeep?.(there);
    else pick(view, zone === view.beside.picked ? null : zone);
  } else if (action === 'kmk') {
    if (keep !== k) onKeep?.(keep);
  } else if (action === 'klive') watch(view, zone);
  else if (action === 'kwatch') {
    watch(view, sceneOf(view)?.zones.find(({ wave }) => wave === Number(value))?.id);
  } else if (!panel?.press(action, value)) return;
  sfx(view, 'click');
  if (!view.cfg.host.signal.aborted) paintPanel(view);
}

/** A press beside the open order takes it back. */
export function tapPanel(view: KeepLiveView, target: Element): void {
  if (!target.classList.contains('kpsheet')) return;
  view.cfg.panel?.cancel();
  paintPanel(view);
}

export function attachPanel(view: KeepLiveView, signal: AbortSignal): void {
  const { hud, cfg, el } = view;
  if (!cfg.panel) return;
  el.addEventListener(
    'pointerdown',
    ({ target }) => {
      const inside = target instanceof Element && (hud.panel?.contains(target) || hud.sheet?.contains(target));
      view.beside.pressed = inside ? target : null;
    },
    { signal, capture: true },
  );
  // The click comes after the release, and must find its button.
  const release = (): void => void setTimeout(() => (view.beside.pressed = null));
  for (const name of ['pointerup', 'pointercancel'] as const) addEventListener(name, release, { signal });
  onPress(el, 'y', (action, value) => act(view, action, value), { signal });
  cfg.panel.attach({ op: () => cfg.src.poke?.(), render: () => paintPanel(view) });
  signal.addEventListener('abort', () => {
    cfg.panel?.attach(null);
    cfg.panel?.cancel();
  });
}

/** One step back; false when there is nothing left but to leave. */
export function back(view: KeepLiveView): boolean {
  const { panel } = view.cfg;
  if (panel?.drafting()) panel.cancel();
  else if (view.beside.squad !== null) view.beside.squad = null;
  else if (view.beside.picked !== null) view.beside.picked = null;
  else return false;
  view.hudT = 0;
  paintPanel(view);
  return true;
}
