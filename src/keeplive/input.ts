import { clamp } from '../core/math';
import { FARTHEST, NEAREST, pan, squadUnder, zoneUnder } from './camera';
import { leaveZone, restart } from './fight';
import { back, chooseZone, paintPanel, tapPanel, togglePanel } from './panel';
import { replayButton, togglePlay } from './replaybar';
import { paintSquad, tapSquadCard, toMine } from './squadcard';
import { type HeldPointer, type KeepLiveView, sceneOf, sfx } from './view';

/** What fingers, mouse and keys do. Everything ends with the signal. */

const TAP_REACH = 6;
const TAP_MS = 450;
const TURN = 0.006;
const TILT = 0.004;
const FLATTEST = 0.22;
const STEEPEST = 1.42;
const KEYS = new Set([...'wasdqe', 'arrowup', 'arrowdown', 'arrowleft', 'arrowright']);
/** These have clicks of their own. */
const OWN_CLICKS = 'button, .klv-feed, .klv-pn, .klv-sh, .klv-sq, .klv-rp';
const OWN_WHEEL = '.klv-pn, .klv-sh, .klv-rp, .klv-sq';

const within = (target: EventTarget | null, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null;

function steer(view: KeepLiveView): void {
  view.goal = null;
  view.auto = false;
  view.free = true;
}

const zoom = (view: KeepLiveView, factor: number): void => {
  view.dist = clamp(view.dist * factor, NEAREST, FARTHEST);
};

// Fingers and mouse

function twoFingers(view: KeepLiveView): void {
  const [a, b] = [...view.ptrs.values()];
  if (!a || !b) return;
  const apart = Math.hypot(b.x - a.x, b.y - a.y);
  const angle = Math.atan2(b.y - a.y, b.x - a.x);
  if (view.pinch) zoom(view, view.pinch / Math.max(1, apart));
  if (view.twist) {
    const turn = angle - view.twist;
    view.yaw -= turn - 2 * Math.PI * Math.round(turn / (2 * Math.PI));
  }
  view.pinch = apart;
  view.twist = angle;
}

function drag(view: KeepLiveView, pointer: HeldPointer, x: number, y: number): void {
  const [dx, dy] = [x - pointer.x, y - pointer.y];
  pointer.x = x;
  pointer.y = y;
  pointer.moved ||= Math.hypot(x - pointer.x0, y - pointer.y0) > TAP_REACH;
  if (!pointer.moved) return;
  steer(view);
  if (view.ptrs.size >= 2) twoFingers(view);
  else if (pointer.turn) {
    view.yaw -= TURN * dx;
    view.pitch = clamp(view.pitch + TILT * dy, FLATTEST, STEEPEST);
  } else pan(view, -dx, -dy);
}

function tap(view: KeepLiveView, clientX: number, clientY: number): void {
  const { left, top } = view.R.domElement.getBoundingClientRect();
  const [x, y] = [clientX - left, clientY - top];
  view.squad = squadUnder(view, x, y);
  const zone = zoneUnder(view, x, y);
  if (zone !== null) chooseZone(view, zone);
  else if (view.squad !== null) sfx(view, 'click');
  paintSquad(view, sceneOf(view));
}

function listenPointers(view: KeepLiveView, signal: AbortSignal): void {
  const { el, ptrs } = view;
  el.addEventListener(
    'pointerdown',
    ({ target, pointerId, clientX: x, clientY: y, button, shiftKey, timeStamp }) => {
      if (within(target, OWN_CLICKS)) return;
      ptrs.set(pointerId, { x, y, x0: x, y0: y, t0: timeStamp, turn: button === 2 || shiftKey, moved: false });
      if (ptrs.size > 1) view.many = true;
      view.pinch = view.twist = 0;
      el.setPointerCapture(pointerId);
    },
    { signal },
  );
  el.addEventListener(
    'pointermove',
    ({ pointerId, clientX, clientY }) => {
      const pointer = ptrs.get(pointerId);
      if (pointer) drag(view, pointer, clientX, clientY);
    },
    { signal },
  );
  const release = (event: PointerEvent): void => {
    const pointer = ptrs.get(event.pointerId);
    if (!pointer) return;
    ptrs.delete(event.pointerId);
    view.pinch = view.twist = 0;
    const quick = event.timeStamp - pointer.t0 <= TAP_MS;
    const tapped = event.type === 'pointerup' && !pointer.turn && !pointer.moved && !view.many && quick;
    if (ptrs.size === 0) view.many = false;
    if (tapped) tap(view, event.clientX, event.clientY);
  };
  el.addEventListener('pointerup', release, { signal });
  el.addEventListener('pointercancel', release, { signal });
  el.addEventListener(
    'wheel',
    (event) => {
      if (within(event.target, OWN_WHEEL)) return;
      event.preventDefault();
      steer(view);
      zoom(view, event.deltaY > 0 ? 1.1 : 0.9);
    },
    { signal, passive: false },
  );
  el.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
}

// Keys

function listenKeys(view: KeepLiveView, leave: () => void, signal: AbortSignal): void {
  const take = (event: KeyboardEvent): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const press = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') {
      take(event);
      if (!view.cfg.host?.modal() && !back(view)) leave();
      return;
    }
    if (event.ctrlKey || event.metaKey || event.altKey || within(event.target, 'input, textarea, select')) return;
    const key = event.key.toLowerCase();
    if (key === ' ' && view.cfg.replay) {
      take(event);
      togglePlay(view);
    } else if (KEYS.has(key)) {
      take(event);
      steer(view);
      view.keys.add(key);
    }
  };
  addEventListener('keydown', press, { signal, capture: true });
  addEventListener('keyup', ({ key }) => view.keys.delete(key.toLowerCase()), { signal, capture: true });
  addEventListener('blur', () => view.keys.clear(), { signal });
}

// Buttons

/** The tour's clock runs faster, or its fight begins anew. */
function tourButton(view: KeepLiveView, button: HTMLElement): void {
  const { sp } = button.dataset;
  if (sp !== undefined) {
    view.speed = Number(sp) || 1;
    for (const one of view.el.querySelectorAll('[data-sp]')) one.classList.toggle('on', one === button);
  } else {
    view.vt = view.wave?.at ?? view.vt;
    view.told.clear();
    view.gateTold.clear();
    view.gateWas.clear();
  }
  restart(view);
  sfx(view, 'click');
}

function click(view: KeepLiveView, leave: () => void, target: Element): void {
  const button = target.closest<HTMLElement>('button');
  if (target.closest('.klv-pn, .klv-sh')) tapPanel(view, target);
  else if (target.closest('.klv-sq')) tapSquadCard(view, target);
  else if (button) press(view, leave, button);
}

function press(view: KeepLiveView, leave: () => void, button: HTMLElement): void {
  const { z, mine, pnb, home, rp } = button.dataset;
  if (button.classList.contains('klv-x')) leave();
  else if (z !== undefined) chooseZone(view, Number(z));
  else if (mine !== undefined) toMine(view);
  else if (pnb !== undefined) togglePanel(view);
  else if (rp !== undefined) replayButton(view, button);
  else if (home !== undefined) {
    leaveZone(view);
    paintPanel(view);
    sfx(view, 'click');
  } else tourButton(view, button);
}

export function listen(view: KeepLiveView, leave: () => void, signal: AbortSignal): void {
  listenPointers(view, signal);
  listenKeys(view, leave, signal);
  view.el.addEventListener('click', ({ target }) => target instanceof Element && click(view, leave, target), {
    signal,
  });
}
