import { t } from '../../core/i18n';
import {
  CUBE_DAYS,
  CUBE_KING_NIGHTS,
  CUBE_PHASES,
  cubeIsNight,
  cubePhaseNumber,
  phaseIndex,
} from '../../game/cube/record';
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

/** What it tells on the way: a sentence at a time, for so many seconds. */
const TALE = ['guest', 'king', 'night', 'day', 'prize'] as const;
const READ = 8;

export class Tour {
  /** When the view began to tell; -1 before. */
  toldFrom = -1;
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

function tell({ hud: { tale }, time, clock }: CubeRealmView, tour: Tour): void {
  if (!tale) return;
  if (tour.toldFrom < 0) tour.toldFrom = time;
  const line = TALE[Math.floor((time - tour.toldFrom) / READ)];
  const running = phaseIndex(cubePhaseNumber(clock.now)) < CUBE_PHASES;
  tale.hidden = !line || !running;
  const text = line ? t(`kupv.tale.${line}`, { days: CUBE_DAYS, nights: CUBE_KING_NIGHTS.length }) : '';
  if (tale.textContent !== text) tale.textContent = text;
}

export function stepTour(view: CubeRealmView, tour: Tour): void {
  tell(view, tour);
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
