import { focusFight } from './camera';
import { PHASE_SECONDS } from './marks';
import type { CubeRealmView } from './view';

/** The tour shows an event's last days in a few minutes, after a first evening that takes its own time. */

export const TOUR_SPEEDS = [1, 20, 120] as const;
/** A day or a night in a minute. */
const PASSING = 20;
/** Seconds of the night by which the first creatures have reached the towers. */
const FOUGHT = 80;

export class Tour {
  /** Time still runs as the tour has it, not as the player wishes. */
  led = true;
}

/** The tour's clock runs faster, or again at its own pace. */
export function setSpeed({ el, clock }: CubeRealmView, speed: number): void {
  clock.speed = speed;
  for (const button of el.querySelectorAll<HTMLElement>('[data-sp]')) {
    button.classList.toggle('on', Number(button.dataset.sp) === speed);
  }
}

export function stepTour(view: CubeRealmView, tour: Tour): void {
  const { clock } = view;
  // The whole island is seen first; then the camera goes where the night begins.
  if (clock.frame === 1) focusFight(view);
  if (!tour.led || clock.seconds < FOUGHT || clock.seconds > PHASE_SECONDS - 1) return;
  tour.led = false;
  setSpeed(view, PASSING);
}

/** Once more from the first evening. */
export async function rewind(view: CubeRealmView): Promise<void> {
  await view.options.rewind?.();
  if (!view.tour || view.options.host.signal.aborted) return;
  view.tour.led = true;
  view.ceremony.hidden.clear();
  setSpeed(view, 1);
  view.clock.frame = 0;
}
