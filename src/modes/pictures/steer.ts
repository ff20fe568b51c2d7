import { clamp } from '../../core/math';
import type { PictureSectionScreen } from './open';

/** Turning, tilting and zooming. Everything ends with the signal. */

const NEAREST = 10;
const FARTHEST = 90;
const FLATTEST = 0.1;
const STEEPEST = 1.25;
const WHEEL = 1.12;
/** Longer than a small screen. */
const SCROLLS = '.rsb-hud, .rsb-sheet';

export interface Steering {
  readonly pointers: Map<number, { x: number; y: number }>;
  drag: { readonly x: number; readonly y: number; readonly yaw: number; readonly pitch: number } | null;
  /** How far apart two fingers were; 0 without them. */
  pinch: number;
}

export function zoom(screen: PictureSectionScreen, factor: number): void {
  screen.dist = clamp(screen.dist * factor, NEAREST, FARTHEST);
}

function apart({ pointers }: Steering): number {
  const [a, b] = [...pointers.values()];
  return a && b ? Math.hypot(b.x - a.x, b.y - a.y) : 0;
}

export function steer(screen: PictureSectionScreen, signal: AbortSignal): void {
  const { el, steering } = screen;
  const { pointers } = steering;
  el.addEventListener(
    'pointerdown',
    ({ target, pointerId, clientX: x, clientY: y }) => {
      if (target instanceof Element && target.closest(`.watch-top, ${SCROLLS}`)) return;
      pointers.set(pointerId, { x, y });
      el.setPointerCapture(pointerId);
      steering.drag = pointers.size === 1 ? { x, y, yaw: screen.yaw, pitch: screen.pitch } : null;
      if (pointers.size === 2) steering.pinch = apart(steering);
    },
    { signal },
  );
  el.addEventListener(
    'pointermove',
    ({ pointerId, clientX: x, clientY: y }) => {
      const pointer = pointers.get(pointerId);
      if (!pointer) return;
      Object.assign(pointer, { x, y });
      const { drag, pinch } = steering;
      if (drag) {
        screen.yaw = drag.yaw - ((x - drag.x) / Math.max(320, innerWidth)) * 1.5 * Math.PI;
        screen.pitch = clamp(drag.pitch + ((y - drag.y) / Math.max(240, innerHeight)) * 1.6, FLATTEST, STEEPEST);
        screen.setSpin(false);
      } else if (pointers.size === 2 && pinch > 0) {
        const now = Math.max(1, apart(steering));
        zoom(screen, pinch / now);
        steering.pinch = now;
      }
    },
    { signal },
  );
  const forget = ({ pointerId }: PointerEvent): void => {
    pointers.delete(pointerId);
    if (pointers.size === 0) steering.drag = null;
    steering.pinch = 0;
  };
  el.addEventListener('pointerup', forget, { signal });
  el.addEventListener('pointercancel', forget, { signal });
  const wheel = (event: WheelEvent): void => {
    if (event.target instanceof Element && event.target.closest(SCROLLS)) return;
    event.preventDefault();
    zoom(screen, event.deltaY > 0 ? WHEEL : 1 / WHEEL);
  };
  el.addEventListener('wheel', wheel, { signal, passive: false });
}
