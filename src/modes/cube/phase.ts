import { clamp } from '../../core/math';
import {
  CUBE_PHASES,
  CUBE_RARES,
  cubeIsNight,
  cubePhaseNumber,
  cubePhaseStart,
  kingComes,
  PHASE_MS,
  phaseIndex,
} from '../../game/cube/record';
import { PHASE_SECONDS } from './marks';
import type { PhaseMoment } from './types';
import type { CubeRealmView } from './view';

/** Where the event stands at this moment, and how dark it is. */

/** The event's clock as the view reads it. */
export class Clock {
  /** How fast it runs. */
  speed = 1;
  /** Seconds of the phase now and in the frame before, and whether they leapt. */
  seconds = 0;
  before = 0;
  leapt = false;
  frame = 0;
  /** Changes with the phase, and with what the rules make of it. */
  phase = '';

  /** `now` is the time of the event. */
  constructor(public now: number) {}
}

/** Each phase takes this long to bring its light. */
const FADE_SECONDS = 30;
/** A longer step is a leap in time. */
const LEAP_SECONDS = 2;
/** The server tells of a phase a moment after it has begun: for so long at most, the one before stands as it has ended. */
const UNTOLD_MS = 10_000;

export function readPhase({ clock: { now }, run }: Pick<CubeRealmView, 'clock' | 'run'>): PhaseMoment {
  const cur = run?.cur ?? null;
  const begun = cubePhaseNumber(now);
  const isUntold = cur?.i === phaseIndex(begun) - 1 && now - cubePhaseStart(begun) < UNTOLD_MS;
  const phase = isUntold ? begun - 1 : begun;
  const index = phaseIndex(phase);
  const share = clamp((now - cubePhaseStart(phase)) / PHASE_MS, 0, 1);
  const running = index < CUBE_PHASES;
  const night = running && cubeIsNight(index);
  const round = running && cur?.i === index ? cur : null;
  return {
    phase,
    index,
    share,
    seconds: share * PHASE_SECONDS,
    running,
    night,
    king: kingComes(run, index),
    round,
    leapt: false,
    lastRound: round ? null : cur,
    rare: round?.rare === undefined ? null : (CUBE_RARES[round.rare] ?? null),
  };
}

export const hasLeapt = (s: number, before: number): boolean => s - before > LEAP_SECONDS || s < before;

/** How far the night has fallen, and the glow of dusk and dawn. */
export function darkness({ seconds, running, night }: PhaseMoment): { dark: number; dusk: number } {
  if (!running) return { dark: 0, dusk: 0 };
  const v = clamp(seconds / FADE_SECONDS, 0, 1);
  return { dark: night ? v : 1 - v, dusk: v < 1 ? Math.sin(Math.PI * v) : 0 };
}
