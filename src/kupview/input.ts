import { clamp } from '../core/math';
import { FARTHEST, focusHome, focusTower, NEAREST, pan, tap } from './camera';
import { cerAct } from './ceremonyact';
import type { CubeRealmView, HeldPointer } from './types';
import { sfx } from './viewkit';

/** What fingers, mouse and keys do. Everything ends with the signal. */

/** A press that stays this near and this short is a tap; a little movement already ends a flight. */
const TAP_REACH = 8;
const TAP_MS = 400;
const DRAG_FROM = 6;
const TURN = 0.006;
const TILT = 0.004;
const FLATTEST = 0.18;
const STEEPEST = 1.4;
const WHEEL = 0.1;
const KEYS = new Set([...'wasdqe', 'arrowup', 'arrowdown', 'arrowleft', 'arrowright']);
/** These have clicks of their own. */
const OWN_CLICKS = 'button, .kupv-chips, .kupv-empty, .kupv-cer, .kupv-tag, .kupv-feed';

const zoom = (view: CubeRealmView, factor: number): void => {
  view.dist = clamp(view.dist * factor, NEAREST, FARTHEST);
};

// Fingers and mouse

function twoFingers(view: CubeRealmView): void {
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

function drag(view: CubeRealmView, pointer: HeldPointer, x: number, y: number): void {
  const [dx, dy] = [x - pointer.x, y - pointer.y];
  pointer.x = x;
  pointer.y = y;
  if (Math.hypot(x - pointer.x0, y - pointer.y0) > DRAG_FROM) view.goal = null;
  if (view.ptrs.size >= 2) {
    twoFingers(view);
  } else if (pointer.turn) {
    view.yaw -= TURN * dx;
    view.pitch = clamp(view.pitch + TILT * dy, FLATTEST, STEEPEST);
  } else {
    pan(view, -dx, -dy);
  }
}

function forget(view: CubeRealmView, id: number): HeldPointer | undefined {
  const pointer = view.ptrs.get(id);
  view.ptrs.delete(id);
  view.pinch = view.twist = 0;
  return pointer;
}

function listenPointers(view: CubeRealmView, signal: AbortSignal): void {
  const { el, ptrs } = view;
  el.addEventListener(
    'pointerdown',
    ({ target, pointerId, clientX: x, clientY: y, button, shiftKey, timeStamp }) => {
      if (target instanceof Element && target.closest(OWN_CLICKS)) return;
      ptrs.set(pointerId, { x, y, x0: x, y0: y, t0: timeStamp, turn: button === 2 || shiftKey });
      view.pinch = view.twist = 0;
      // The drag goes on when it crosses a tag, or leaves the window.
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
  el.addEventListener(
    'pointerup',
    ({ pointerId, clientX: x, clientY: y, timeStamp }) => {
      const pointer = forget(view, pointerId);
      if (!pointer || ptrs.size > 0 || timeStamp - pointer.t0 >= TAP_MS) return;
      if (Math.hypot(x - pointer.x0, y - pointer.y0) < TAP_REACH) tap(view, x, y);
    },
    { signal },
  );
  el.addEventListener('pointercancel', ({ pointerId }) => forget(view, pointerId), { signal });
  const wheel = (event: WheelEvent): void => {
    event.preventDefault();
    const { chips } = view.hud;
    if (event.target instanceof Node && chips.contains(event.target)) chips.scrollLeft += event.deltaY;
    else zoom(view, 1 + WHEEL * Math.sign(event.deltaY));
  };
  el.addEventListener('wheel', wheel, { signal, passive: false });
  el.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
}

// Keys

function listenKeys(view: CubeRealmView, leave: () => void, signal: AbortSignal): void {
  const { keys } = view;
  const take = (event: KeyboardEvent): void => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const press = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') {
      take(event);
      leave();
      return;
    }
    const key = event.key.toLowerCase();
    if (event.ctrlKey || event.metaKey || event.altKey || !KEYS.has(key)) return;
    take(event);
    keys.add(key);
  };
  addEventListener('keydown', press, { signal, capture: true });
  addEventListener('keyup', ({ key }) => keys.delete(key.toLowerCase()), { signal, capture: true });
  addEventListener('blur', () => keys.clear(), { signal });
}

// Buttons

/** The tour's clock runs faster, or again at its own pace. */
function setSpeed(view: CubeRealmView, button: HTMLElement): void {
  view.speed = Number(button.dataset.sp) || 1;
  for (const one of view.el.querySelectorAll('[data-sp]')) one.classList.toggle('on', one === button);
}

function click(view: CubeRealmView, leave: () => void, target: Element): void {
  const button = target.closest<HTMLElement>('.kupv-x, [data-sp], [data-rot], [data-home], [data-cer], [data-tw]');
  if (!button) return;
  const { sp, rot, home, cer, tw } = button.dataset;
  if (cer !== undefined) {
    cerAct(view, cer);
    return;
  }
  if (button.classList.contains('kupv-x')) {
    leave();
    return;
  }
  if (sp !== undefined) setSpeed(view, button);
  else if (rot !== undefined) view.yaw += (Math.PI / 4) * Number(rot);
  else if (home !== undefined) focusHome(view);
  else if (tw !== undefined) focusTower(view, Number(tw));
  if (!button.classList.contains('kupv-tag')) sfx(view, 'click');
}

export function listen(view: CubeRealmView, leave: () => void, signal: AbortSignal): void {
  listenPointers(view, signal);
  listenKeys(view, leave, signal);
  view.el.addEventListener('click', ({ target }) => target instanceof Element && click(view, leave, target), {
    signal,
  });
}
