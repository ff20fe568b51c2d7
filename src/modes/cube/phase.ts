import { clamp } from '../../core/math';
import {
  CUBE_PHASES,
  CUBE_RARES,
  cubeIsKingNight,
  cubeIsNight,
  cubePhaseNumber,
  cubePhaseStart,
  PHASE_MS,
  phaseIndex,
} from '../../game/cube/record';
import { PHASE_SECONDS } from './marks';
import type { CubeRealmView, PhaseMoment } from './types';

/** Where the event stands at this moment, and how dark it is. */

/** Each phase takes this long to bring its light. */
const FADE_SECONDS = 30;
/** A longer step is a leap in time. */
const LEAP_SECONDS = 2;

export function readPhase({ vt, run }: Pick<CubeRealmView, 'vt' | 'run'>): PhaseMoment {
  const n = cubePhaseNumber(vt);
  const i = phaseIndex(n);
  const o = clamp((vt - cubePhaseStart(n)) / PHASE_MS, 0, 1);
  const running = i < CUBE_PHASES;
  const night = running && cubeIsNight(i);
  const cur = run?.cur ?? null;
  const c = running && cur?.i === i ? cur : null;
  return {
    ...{ n, i, o, s: o * PHASE_SECONDS, running, night, boss: night && cubeIsKingNight(i), c, jump: false },
    last: !running && cur?.i === CUBE_PHASES - 1 ? cur : null,
    rare: c?.rare === undefined ? null : (CUBE_RARES[c.rare] ?? null),
  };
}

export const hasLeapt = (s: number, before: number): boolean => s - before > LEAP_SECONDS || s < before;

/** How far the night has fallen, and the glow of dusk and dawn. */
export function darkness({ s, running, night }: PhaseMoment): { dark: number; dusk: number } {
  if (!running) return { dark: 0, dusk: 0 };
  const v = clamp(s / FADE_SECONDS, 0, 1);
  return { dark: night ? v : 1 - v, dusk: v < 1 ? Math.sin(Math.PI * v) : 0 };
}
