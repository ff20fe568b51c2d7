import { focusFight, focusWork } from './camera';
import type { PhaseMoment } from './types';
import type { CubeRealmView } from './view';

/** What one sees of one's own towers without a hand on the camera: first all of them, then where something happens. */

/** Seconds for which the whole island is shown. */
const WHOLE = 2.2;
/** Seconds for which the camera stays where it has gone. */
const STAY = 12;

/** The view chooses what to look at, until the player does. */
export class Guide {
  on = true;
  /** The phase for which it has chosen, the tower, and when it did; -1 before. */
  phase = -1;
  place = -1;
  since = 0;
}

/** The tower whose heroes fight; those whom the camera watches finish their fight first. -1 for none. */
function fighting({ night, clock, cam }: CubeRealmView): number {
  let place = -1;
  for (const { comesAt, diesAt, tower } of night.mobs) {
    if (comesAt > clock.seconds) break;
    if (diesAt <= clock.seconds) continue;
    if (tower === cam.chosen) return tower;
    place = tower;
  }
  return place;
}

const tallest = ({ towers }: CubeRealmView): number =>
  towers.reduce((best, { top, place }) => (top > (towers[best]?.top ?? 0) ? place : best), 0);

export function guideCamera(view: CubeRealmView, { phase, running, night, king }: PhaseMoment): void {
  const { guide, towers, time, eye } = view;
  if (!guide.on || !running || towers.length === 0 || time < WHOLE) return;
  const ofPhase = guide.phase === phase;
  if (ofPhase && time - guide.since < STAY) return;
  const fight = night && !king ? fighting(view) : -1;
  const place = king && eye.tower >= 0 ? eye.tower : fight >= 0 ? fight : ofPhase ? guide.place : tallest(view);
  if (ofPhase && place === guide.place) return;
  Object.assign(guide, { phase, place, since: time });
  if (king) focusFight(view, place, 'foot');
  else focusWork(view, place, night ? 'night' : 'day');
}
