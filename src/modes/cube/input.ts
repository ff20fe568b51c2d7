/*
 * Connects pointer and button input to the view. Drags and taps on the scene go through
 * steerOrbit, while button clicks bubble up to one listener that reads the button's data
 * attributes and calls the camera, tour or card code.
 */
import { steerOrbit } from '../../art/drawing/orbit';
import { focusHome, focusTower, tap, turn } from './camera';
import { pressCard } from './ceremonyact';
import { setSpeed } from './tour';
import type { CubeRealmView } from './view';
import { play } from './viewkit';

/** What taps and buttons do. Everything ends with the signal. */

const OWN_TOUCH = 'button, .kupv-chips, .kupv-empty, .kupv-cer, .kupv-tag, .kupv-feed';

function click(view: CubeRealmView, target: Element): void {
  // A click on something inside a button still finds that button; clicks elsewhere do nothing.
  const button = target.closest<HTMLElement>('[data-sp], [data-rot], [data-home], [data-cer], [data-tw]');
  if (!button) return;
  const { sp, rot, home, cer, tw } = button.dataset;
  if (cer !== undefined) {
    pressCard(view, cer);
    return;
  }
  if (sp !== undefined) {
    if (view.tour) view.tour.led = false;
    // An empty, zero or unreadable speed falls back to 1.
    setSpeed(view, Number(sp) || 1);
    play(view, 'click');
    return;
  }
  // Only turning, homing and picking a tower get this far and end the guide; cards and speeds have
  // returned above.
  view.guide.on = false;
  // One unit of data-rot is an eighth of a full turn.
  if (rot !== undefined) turn(view, (Math.PI / 4) * Number(rot));
  else if (home !== undefined) focusHome(view);
  else if (tw !== undefined) focusTower(view, Number(tw));
  if (!button.classList.contains('kupv-tag')) play(view, 'click');
}

export function listen(view: CubeRealmView, signal: AbortSignal): void {
  const taken = (): void => {
    view.guide.on = false;
    view.cam.goal = null;
  };
  steerOrbit(view.cam, { ownTouch: OWN_TOUCH, row: view.hud.chips, taken, tap: (x, y) => tap(view, x, y) }, signal);
  view.el.addEventListener('click', ({ target }) => target instanceof Element && click(view, target), {
    signal,
  });
}
