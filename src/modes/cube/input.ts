import { steerOrbit } from '../../art/drawing/orbit';
import { focusHome, focusTower, tap } from './camera';
import { cerAct } from './ceremonyact';
import type { CubeRealmView } from './types';
import { sfx } from './viewkit';

/** What taps and buttons do. Everything ends with the signal. */

const OWN_TOUCH = 'button, .kupv-chips, .kupv-empty, .kupv-cer, .kupv-tag, .kupv-feed';

/** The tour's clock runs faster, or again at its own pace. */
function setSpeed(view: CubeRealmView, button: HTMLElement): void {
  view.speed = Number(button.dataset.sp) || 1;
  for (const one of view.el.querySelectorAll('[data-sp]')) one.classList.toggle('on', one === button);
}

function click(view: CubeRealmView, target: Element): void {
  const button = target.closest<HTMLElement>('[data-sp], [data-rot], [data-home], [data-cer], [data-tw]');
  if (!button) return;
  const { sp, rot, home, cer, tw } = button.dataset;
  if (cer !== undefined) {
    cerAct(view, cer);
    return;
  }
  if (sp !== undefined) setSpeed(view, button);
  else if (rot !== undefined) view.yaw += (Math.PI / 4) * Number(rot);
  else if (home !== undefined) focusHome(view);
  else if (tw !== undefined) focusTower(view, Number(tw));
  if (!button.classList.contains('kupv-tag')) sfx(view, 'click');
}

export function listen(view: CubeRealmView, signal: AbortSignal): void {
  steerOrbit(view, { ownTouch: OWN_TOUCH, row: view.hud.chips, tap: (x, y) => tap(view, x, y) }, signal);
  view.el.addEventListener('click', ({ target }) => target instanceof Element && click(view, target), {
    signal,
  });
}
