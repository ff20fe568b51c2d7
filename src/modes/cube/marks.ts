import { PHASE_MS } from '../../game/cube/record';
import type { CubeRealmView } from './view';

export const PHASE_SECONDS = PHASE_MS / 1000;

/** Whether a moment of the phase lies between the last frame and this one; never after a leap in time. */
export const passes = (
  { clock: { before } }: Pick<CubeRealmView, 'clock'>,
  t: number,
  jump: boolean,
  mark: number,
): boolean => !jump && before < mark && mark <= t;

/** The same once the frame's own time is set, which is after the towers and their events. */
export const crossed = (view: CubeRealmView, mark: number): boolean =>
  passes(view, view.clock.seconds, view.clock.leapt, mark);
