import { cubeIsNight, cubePhaseNumber, phaseIndex } from '../../game/cube/record';
import { eyeTeam } from '../../windows/cube/words';
import { focusFight } from './camera';
import type { CubeRealmView } from './view';

/** The tour shows an event's last days in a few minutes; the Square King's first blows take their own time. */

export const TOUR_SPEEDS = [1, 20, 120] as const;
/** A day or a night in a minute. */
const PASSING = 20;
/** Seconds of his night at which he comes to his first tower, and by which he has struck it. */
const COMES = 18;
const STRUCK = 38;

export class Tour {
  /** Time still runs as the tour has it, not as the player wishes. */
  led = true;
  /** Where the camera goes next: from afar to the King's way, then to the tower's foot. */
  next: 'way' | 'foot' | null = 'way';
}

/** The tour's clock runs faster, or again at its own pace. */
export function setSpeed({ el, clock }: CubeRealmView, speed: number): void {
  clock.speed = speed;
  for (const button of el.querySelectorAll<HTMLElement>('[data-sp]')) {
    button.classList.toggle('on', Number(button.dataset.sp) === speed);
  }
}

/** The tower that the King has in his eye. */
function watched({ run, towers }: CubeRealmView): number {
  const team = run && eyeTeam(run);
  return towers.find(({ id }) => id === team)?.place ?? 0;
}

export function stepTour(view: CubeRealmView, tour: Tour): void {
  if (!tour.led) return;
  const { now, seconds } = view.clock;
  const night = cubeIsNight(phaseIndex(cubePhaseNumber(now)));
  if (view.guide.on && (tour.next === 'way' || (tour.next && night && seconds >= COMES))) {
    focusFight(view, watched(view), tour.next);
    tour.next = tour.next === 'way' ? 'foot' : null;
  }
  if (!night || seconds < STRUCK) return;
  tour.led = false;
  setSpeed(view, PASSING);
}

/** Once more from the first evening. */
export async function rewind(view: CubeRealmView): Promise<void> {
  await view.options.rewind?.();
  if (!view.tour || view.options.host.signal.aborted) return;
  Object.assign(view.tour, new Tour());
  view.guide.on = true;
  view.ceremony.hidden.clear();
  setSpeed(view, 1);
  view.clock.frame = 0;
}
