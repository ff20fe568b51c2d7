import type { MapWindow } from './mapwindow';

/** Fingers and the mouse on a map: dragging, pinching, the wheel, and taps. */

export type Point = readonly [x: number, y: number];

/** A press that moved farther than this many pixels is no tap. */
const TAP_SLOP = 6;

export function bindGestures(map: MapWindow): void {
  const { canvas } = map;
  const pointers = new Map<number, Point>();
  let down: { readonly at: Point; taps: boolean } | null = null;
  let pinch: { readonly d: number; readonly scale: number } | null = null;

  const place = (event: MouseEvent): Point => {
    const { left, top } = canvas.getBoundingClientRect();
    return [event.clientX - left, event.clientY - top];
  };
  const spread = (): number => {
    const [a, b] = [...pointers.values()] as [Point, Point];
    return Math.hypot(a[0] - b[0], a[1] - b[1]);
  };

  canvas.addEventListener('pointerdown', (event) => {
    canvas.setPointerCapture(event.pointerId);
    const at = place(event);
    pointers.set(event.pointerId, at);
    if (pointers.size === 1) down = { at, taps: map.isAwake(event.timeStamp) };
    else if (pointers.size === 2) {
      pinch = { d: spread() || 1, scale: map.scale };
      if (down) down.taps = false;
    }
  });

  canvas.addEventListener('pointermove', (event) => {
    const before = pointers.get(event.pointerId);
    if (!before) return;
    const at = place(event);
    pointers.set(event.pointerId, at);
    if (pointers.size === 1) {
      map.cx -= (at[0] - before[0]) / map.scale;
      map.cy -= (at[1] - before[1]) / map.scale;
      map.clampView();
      if (down && Math.hypot(at[0] - down.at[0], at[1] - down.at[1]) > TAP_SLOP) down.taps = false;
    } else if (pointers.size === 2 && pinch) {
      const [a, b] = [...pointers.values()] as [Point, Point];
      map.zoomAt([(a[0] + b[0]) / 2, (a[1] + b[1]) / 2], (pinch.scale * spread()) / pinch.d);
    }
  });

  const release = (event: PointerEvent): void => {
    if (!pointers.delete(event.pointerId)) return;
    if (pointers.size < 2) pinch = null;
    if (pointers.size) return;
    if (event.type === 'pointerup' && down?.taps) map.touch(place(event));
    down = null;
  };
  canvas.addEventListener('pointerup', release);
  canvas.addEventListener('pointercancel', release);

  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      map.zoomAt(place(event), map.scale * 1.0015 ** -event.deltaY);
    },
    { passive: false },
  );
}
