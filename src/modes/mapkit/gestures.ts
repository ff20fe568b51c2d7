/*
 * Turns pointer and wheel events on a map's canvas into a new centre and scale, or into a tap.
 * Press, move and release share one finger tracker and the `taps` flag.
 */
import { Fingers } from '../../art/drawing/fingers';
import type { MapWindow } from './mapwindow';

/** Fingers and the mouse on a map: dragging, pinching, the wheel, and taps. */

export type Point = readonly [x: number, y: number];

/** A press that moved farther than this many pixels is no tap. */
const TAP_SLOP = 6;

export function bindGestures(map: MapWindow): void {
  const { canvas } = map;
  const fingers = new Fingers();
  let taps = false;

  const place = ({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Point => {
    const { left, top } = canvas.getBoundingClientRect();
    return [clientX - left, clientY - top];
  };

  canvas.addEventListener('pointerdown', (event) => {
    canvas.setPointerCapture(event.pointerId);
    fingers.down(event);
    // Settled at the press: one that came too early is no tap, however late its release.
    taps = map.isAwake(event.timeStamp);
  });

  canvas.addEventListener('pointermove', (event) => {
    const drag = fingers.move(event);
    if (!drag) return;
    // A drag of 30 pixels to the right at scale 2 moves the centre 15 map units left.
    map.cx -= drag.dx / map.scale;
    map.cy -= drag.dy / map.scale;
    map.clampView();
    const { pinch } = drag;
    if (pinch) map.zoomAt(place({ clientX: pinch.x, clientY: pinch.y }), map.scale * pinch.zoom);
  });

  const release = (event: PointerEvent): void => {
    const tapped = fingers.up(event) <= TAP_SLOP;
    if (tapped && taps && event.type === 'pointerup') map.touch(place(event));
  };
  canvas.addEventListener('pointerup', release);
  canvas.addEventListener('pointercancel', release);

  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      // A `deltaY` of 100 asks for about 0.86 of the scale, -100 for about 1.16.
      map.zoomAt(place(event), map.scale * 1.0015 ** -event.deltaY);
    },
    { passive: false },
  );
}
