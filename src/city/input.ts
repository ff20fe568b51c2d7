import { clamp, wrapAngle } from '../core/math';
import { clampTarget, goDeep, goFront, panBy, TILT, ZOOM } from './camera';
import type { CityView } from './city';
import { groundPoint, hover, pickAt } from './pick';

/** Pointer, wheel and keys over the city. */

/** Pixels that a press may slip and still count as a click. */
const SLIP = { touch: 10, mouse: 5 } as const;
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

interface Press {
  button: number;
  x: number;
  y: number;
  lastX: number;
  lastY: number;
  moved: boolean;
}

interface Pinch {
  distance: number;
  angle: number;
}

const zoomTo = (view: CityView, dist: number): void => {
  view.cam.camUser = view.time;
  view.cam.dist = clamp(dist, ZOOM.min, ZOOM.max);
};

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

function dragCamera(view: CityView, event: PointerEvent, press: Press, dx: number, dy: number): void {
  const { cam } = view;
  cam.camUser = view.time;
  if (press.button === 2 || event.shiftKey) {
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
  private press: Press | null = null;
  private readonly touches = new Map<number, { x: number; y: number }>();
  private pinch: Pinch = { distance: 0, angle: 0 };
  /** When a click last moved the city. */
  private movedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly view: CityView) {}

  private measure(): Pinch {
    const [one, two] = [...this.touches.values()];
    if (!one || !two) return { distance: 0, angle: 0 };
    return { distance: Math.hypot(two.x - one.x, two.y - one.y), angle: Math.atan2(two.y - one.y, two.x - one.x) };
  }

  down(event: PointerEvent): void {
    const { clientX: x, clientY: y, button } = event;
    this.press = { button, x, y, lastX: x, lastY: y, moved: false };
    this.view.canvas.setPointerCapture(event.pointerId);
    if (event.pointerType !== 'touch') return;
    this.touches.set(event.pointerId, { x, y });
    if (this.touches.size < 2) return;
    this.pinch = this.measure();
    this.press.moved = true;
  }

  move(event: PointerEvent): void {
    const { view, press } = this;
    const { clientX: x, clientY: y } = event;
    if (!press) {
      hover(view, x, y);
      return;
    }
    const touch = this.touches.get(event.pointerId);
    if (touch) {
      touch.x = x;
      touch.y = y;
      if (this.touches.size > 1) {
        this.pinchCamera();
        return;
      }
    }
    const dx = x - press.lastX;
    const dy = y - press.lastY;
    press.lastX = x;
    press.lastY = y;
    const slip = event.pointerType === 'touch' ? SLIP.touch : SLIP.mouse;
    press.moved ||= Math.abs(x - press.x) + Math.abs(y - press.y) > slip;
    if (press.moved && !view.inputLocked) dragCamera(view, event, press, dx, dy);
  }

  private pinchCamera(): void {
    const { view, pinch: before } = this;
    this.pinch = this.measure();
    if (view.inputLocked) return;
    view.cam.camUser = view.time;
    const { distance, angle } = this.pinch;
    if (distance > 0 && before.distance > 0) zoomTo(view, (view.cam.dist * before.distance) / distance);
    const turn = wrapAngle(angle - before.angle);
    if (view.cam.twist !== 'off') view.cam.yaw += view.cam.twist === 'invert' ? turn : -turn;
  }

  up(event: PointerEvent): void {
    const { view, press } = this;
    const several = this.touches.size > 1;
    this.touches.delete(event.pointerId);
    if (several) {
      // The finger that stays begins where it lies now.
      const [left] = this.touches.values();
      if (press && left) Object.assign(press, { lastX: left.x, lastY: left.y });
      return;
    }
    this.press = null;
    if (!press || press.moved || press.button !== 0 || view.inputLocked || view.shows.lair) return;
    if (event.timeStamp - this.movedAt > MOMENT_MS && click(view, event)) this.movedAt = event.timeStamp;
  }

  cancel(event: PointerEvent): void {
    this.touches.delete(event.pointerId);
    if (!this.touches.size) this.press = null;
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
    if (way && !view.inputLocked) zoomTo(view, cam.dist * KEY_ZOOM ** way);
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
