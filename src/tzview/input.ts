/*
 * Turns pointer, wheel and key events into changes of the shared view. Held pointers live in
 * view.ptrs: one finger pans on a tour and otherwise turns the camera, two zoom, and on a tour
 * also twist. Held movement keys are only noted in view.keys, and the camera's step moves by them
 * each frame.
 */
import { clamp } from '../core/math';
import { pan, zoomBy } from './camera';
import type { DungeonView, HeldPointer } from './types';

/** What fingers, mouse and keys do. Everything ends with the signal. */

const TURN = 0.006;
const TILT = 0.004;
const FLATTEST = 0.32;
const STEEPEST = 1.35;
const WHEEL = 0.1;
const KEYS = new Set([...'wasdqe', 'arrowup', 'arrowdown', 'arrowleft', 'arrowright']);
/** These scroll or are pressed. */
const OWN_TOUCH = 'button, .tzvcards, .tzvloot';

function twoFingers(view: DungeonView): void {
  const [a, b] = [...view.ptrs.values()];
  if (!a || !b) return;
  const apart = Math.hypot(b.x - a.x, b.y - a.y);
  // Old distance over new: fingers going from 100 to 200 pixels apart give 0.5 and halve the
  // camera's distance. A pinch of 0 means that there is nothing to compare with yet.
  if (view.pinch) zoomBy(view, view.pinch / Math.max(1, apart));
  view.pinch = apart;
  if (!view.tour) return;
  const angle = Math.atan2(b.y - a.y, b.x - a.x);
  if (view.twist) {
    const turn = angle - view.twist;
    // Takes out the full circle where atan2 jumps: from 3.1 to -3.1 the raw turn is -6.2, and what
    // remains is about 0.08.
    view.yaw -= turn - 2 * Math.PI * Math.round(turn / (2 * Math.PI));
  }
  view.twist = angle;
}

function drag(view: DungeonView, pointer: HeldPointer, x: number, y: number): void {
  const [dx, dy] = [x - pointer.x, y - pointer.y];
  // Stored before twoFingers runs, since that reads the positions from view.ptrs.
  pointer.x = x;
  pointer.y = y;
  if (view.ptrs.size >= 2) twoFingers(view);
  else if (view.tour && !pointer.turn) pan(view, -dx, -dy);
  else {
    view.yaw -= TURN * dx;
    view.pitch = clamp(view.pitch + TILT * dy, FLATTEST, STEEPEST);
  }
}

function listenPointers(view: DungeonView, signal: AbortSignal): void {
  const { el, ptrs } = view;
  // Whenever a finger comes or goes, the pair may be another one; measuring it against the old
  // distance and angle would make the view jump.
  const forgetPinch = (): void => {
    view.pinch = view.twist = 0;
  };
  const press = ({ target, pointerId, clientX: x, clientY: y, button, shiftKey }: PointerEvent): void => {
    if (target instanceof Element && target.closest(OWN_TOUCH)) return;
    ptrs.set(pointerId, { x, y, turn: button === 2 || shiftKey });
    forgetPinch();
    view.goal = null;
    // The drag goes on when it leaves the window.
    el.setPointerCapture(pointerId);
  };
  const move = ({ pointerId, clientX, clientY }: PointerEvent): void => {
    const pointer = ptrs.get(pointerId);
    // A mouse that hovers without a press has no entry and moves nothing.
    if (pointer) drag(view, pointer, clientX, clientY);
  };
  const lift = ({ pointerId }: PointerEvent): void => {
    ptrs.delete(pointerId);
    forgetPinch();
  };
  el.addEventListener('pointerdown', press, { signal });
  el.addEventListener('pointermove', move, { signal });
  el.addEventListener('pointerup', lift, { signal });
  el.addEventListener('pointercancel', lift, { signal });
  const wheel = (event: WheelEvent): void => {
    event.preventDefault();
    const { cards } = view.hud;
    if (event.target instanceof Node && cards.contains(event.target)) cards.scrollLeft += event.deltaY;
    else zoomBy(view, 1 + WHEEL * Math.sign(event.deltaY));
  };
  // The listener must not be passive, or preventDefault would have no effect.
  el.addEventListener('wheel', wheel, { signal, passive: false });
  el.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
}

function listenKeys({ keys, tour }: DungeonView, leave: () => void, signal: AbortSignal): void {
  const press = (event: KeyboardEvent): void => {
    const key = event.key.toLowerCase();
    // Keys held with Ctrl, Meta or Alt pass through, so shortcuts still work.
    const moves = tour && KEYS.has(key) && !event.ctrlKey && !event.metaKey && !event.altKey;
    if (key !== 'escape' && !moves) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (moves) keys.add(key);
    else leave();
  };
  // Capturing on the window and stopping the event there keeps the keys used here from handlers
  // further down.
  addEventListener('keydown', press, { signal, capture: true });
  addEventListener('keyup', ({ key }) => keys.delete(key.toLowerCase()), { signal, capture: true });
  // A key released while the window has no focus sends no keyup here, and the camera would go on
  // moving.
  addEventListener('blur', () => keys.clear(), { signal });
}

export function listen(view: DungeonView, leave: () => void, signal: AbortSignal): void {
  listenPointers(view, signal);
  listenKeys(view, leave, signal);
  view.el.querySelector('.tzvx')?.addEventListener('click', leave, { signal });
}
