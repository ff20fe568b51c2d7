import { Fingers } from '../art/drawing/fingers';
import { clamp } from '../core/math';
import { clampTarget, goDeep, goFront, panBy, TILT, ZOOM } from './camera';
import type { CityView } from './city';
import { groundPoint, hover, pickAt } from './pick';

/** Pointer, wheel and keys over the city. */

/** Pixels that a press may slip and still count as a click. */
const slipOf = ({ pointerType }: PointerEvent): number => (pointerType === 'touch' ? 10 : 5);
const PAN = 0.0016;
const TURN = 0.006;
const TILTING = 0.004;
const WHEEL = 1.0012;
/** One press; a key that is held down repeats it. */
const KEY_ZOOM = 1.12;
const ZOOM_KEYS: Readonly<Record<string, number>> = { '+': -1, '=': -1, '-': 1, _: 1 };
/** In distances of the camera: what lies farther off, near the horizon, draws it no more than this. */
const WHEEL_REACH = 1.5;
/** Milliseconds in which a second tap is still meant for what lay there before the first one moved the city. */
const MOMENT_MS = 350;

const zoomTo = (view: CityView, dist: number): void => {
  view.cam.camUser = view.time;
  view.cam.dist = clamp(dist, ZOOM.min, ZOOM.max);
};

export const zoomBy = (view: CityView, steps: number): void => zoomTo(view, view.cam.dist * KEY_ZOOM ** steps);

/** What lies under the pointer stays there; whoever follows a hero keeps him in the middle. */
function wheelTo(view: CityView, { deltaY, clientX, clientY }: WheelEvent): void {
  const { cam, follow } = view;
  const at = follow === null ? groundPoint(view, clientX, clientY) : null;
  const before = cam.dist;
  zoomTo(view, before * WHEEL ** deltaY);
  if (!at) return;
  const { target } = cam;
  const [dx, dz] = [at[0] - target.x, at[1] - target.z];
  const share = (1 - cam.dist / before) * Math.min(1, (WHEEL_REACH * before) / Math.hypot(dx, dz));
  target.x += dx * share;
  target.z += dz * share;
  clampTarget(view);
}

function dragCamera(view: CityView, turns: boolean, dx: number, dy: number): void {
  const { cam } = view;
  cam.camUser = view.time;
  if (turns) {
    cam.yaw -= TURN * dx;
    cam.pitch = clamp(cam.pitch + TILTING * dy, TILT.min, TILT.max);
    return;
  }
  panBy(view, -dx * PAN * cam.dist, -dy * PAN * cam.dist);
}

/** Tells whether the city has moved below the finger. */
function click(view: CityView, event: PointerEvent): boolean {
  const { clientX: x, clientY: y } = event;
  const before = view.cam.target.clone();
  const pick = view.meant?.(x, y) ?? pickAt(view, x, y);
  if (pick?.kind === 'zone' && !view.cam.inFront) {
    const zone = view.zones[pick.id];
    if (zone?.front) goFront(view, zone);
  }
  if (pick?.mouth !== undefined) goDeep(view, pick.mouth);
  view.onPick(pick);
  return !view.cam.target.equals(before);
}

class Gestures {
  private readonly fingers = new Fingers();
  /** Of the mouse. */
  private button = 0;
  /** When a click last moved the city. */
  private movedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly view: CityView) {}

  down(event: PointerEvent): void {
    this.fingers.down(event);
    this.button = event.button;
    this.view.canvas.setPointerCapture(event.pointerId);
  }

  move(event: PointerEvent): void {
    const { view, button } = this;
    const drag = this.fingers.move(event);
    if (!drag) hover(view, event.clientX, event.clientY);
    else if (view.inputLocked) return;
    else if (drag.pinch) this.pinch(drag.pinch.zoom, drag.pinch.turn);
    else if (drag.far > slipOf(event)) dragCamera(view, button === 2 || event.shiftKey, drag.dx, drag.dy);
  }

  private pinch(zoom: number, turn: number): void {
    const { cam } = this.view;
    zoomTo(this.view, cam.dist / zoom);
    if (cam.twist !== 'off') cam.yaw += cam.twist === 'invert' ? turn : -turn;
  }

  up(event: PointerEvent): void {
    const { view } = this;
    const tapped = this.fingers.up(event) <= slipOf(event) && this.button === 0;
    if (!tapped || view.inputLocked || view.shows.lair) return;
    if (event.timeStamp - this.movedAt > MOMENT_MS && click(view, event)) this.movedAt = event.timeStamp;
  }

  cancel(event: PointerEvent): void {
    this.fingers.up(event);
  }
}

function bindKeys(view: CityView): void {
  const { cam } = view;
  addEventListener('keydown', (event) => {
    const { target } = event;
    if (target instanceof Element && target.matches('input, textarea, select')) return;
    // With these it belongs to the browser, and on a Mac nobody would hear that it was let go.
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const way = ZOOM_KEYS[event.key];
    if (way && !view.inputLocked) zoomBy(view, way);
    cam.keys.add(event.key.toLowerCase());
  });
  addEventListener('keyup', (event) => cam.keys.delete(event.key.toLowerCase()));
  addEventListener('blur', () => cam.keys.clear());
}

export function bindInput(view: CityView): void {
  const { canvas } = view;
  const gestures = new Gestures(view);
  canvas.style.touchAction = 'none';
  canvas.addEventListener('contextmenu', (event) => event.preventDefault());
  canvas.addEventListener('pointerdown', (event) => gestures.down(event));
  canvas.addEventListener('pointermove', (event) => gestures.move(event));
  canvas.addEventListener('pointerup', (event) => gestures.up(event));
  canvas.addEventListener('pointercancel', (event) => gestures.cancel(event));
  canvas.addEventListener('pointerleave', () => {
    view.marks.hoverPick = null;
  });
  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      if (!view.inputLocked) wheelTo(view, event);
    },
    { passive: false },
  );
  bindKeys(view);
  clampTarget(view);
}
