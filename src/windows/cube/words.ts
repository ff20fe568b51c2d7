import { t } from '../../core/i18n';
import { fmtLeft, fmtWhen } from '../../core/timefmt';
import type { CubeRun } from '../../core/types/cube';
import {
  CUBE_DAYS,
  CUBE_DEFENCES,
  CUBE_PICKS,
  CUBE_TIER_FLOORS,
  cubeDay,
  cubeIsNight,
  cubePhaseAt,
  cubePhaseStart,
  kingComes,
} from '../../game/cube/record';
import {
  CUBE_SPIKE_CAP,
  CUBE_SPIKE_WOOD,
  CUBE_TORCH_BONUS,
  CUBE_TORCH_WORK,
  CUBE_TURRET_COVER,
  CUBE_TURRET_POWER,
} from '../../game/cube/round';
import { cubeClock } from '../../net/cubeclock';
import { fmtDecimal, shareText } from '../kit/kit';

/** The Cube Realm's words: names, shares, and where the event stands. */

export const PIECE_ICONS = ['🏹', '🔥', '🪤'] as const;
export const PICK_MARKS = ['', 'ᴵ', 'ᴵᴵ', 'ᴵᴵᴵ', 'ᴵⱽ', 'ⱽ'] as const;
export const SHAPE_ICONS = ['🗼', '🌀', '🏰'] as const;
export const RARE_ICONS = ['🌟', '🩸', '☄️', '🐪'] as const;

export const fmtMul = (factor: number): string => `×${fmtDecimal(factor)}`;

export const cubeTierName = (tier: number) => t(`kup.tier.${tier}`);
export const cubePickName = (tier: number) => t(`kup.wpn.${CUBE_PICKS[tier] ?? 'none'}`);
export const cubeTiers = (): string => CUBE_TIER_FLOORS.map((floor, i) => `${cubeTierName(i)} ${floor}+`).join(', ');

/** What a defence does at a level. */
export function cubePieceDesc(piece: number, level: number) {
  if (level === 0) return t('kup.schema.none');
  return t(`kup.schema.fx.${CUBE_DEFENCES[piece]}`, {
    d: fmtDecimal(CUBE_TURRET_POWER[level] ?? 0),
    sky: shareText(CUBE_TURRET_COVER * level),
    pct: shareText(CUBE_TORCH_BONUS[level] ?? 0),
    work: shareText(CUBE_TORCH_WORK[level] ?? 0),
    n: CUBE_SPIKE_CAP[level],
    wood: CUBE_SPIKE_WOOD,
  });
}

/** The event's clock may run apart from the server's: a moment of its own as one that players can read. */
export const cubeToWall = (ms: number): number => ms - cubeClock(0);

/** When the gate opened last. */
export function cubeOpening(now: number): number {
  const { p, i } = cubePhaseAt(cubeClock(now));
  return cubeToWall(cubePhaseStart(p - i));
}

interface CubeStatus {
  readonly open: boolean;
  readonly txt: string;
  /** Milliseconds to the next phase, or to the next event. */
  readonly left: number;
  /** The phase, -1 while the gate is closed. */
  readonly i: number;
}

export function cubeStatus(now: number, run?: CubeRun): CubeStatus {
  const clock = cubeClock(now);
  const { open, start = clock, p, i } = cubePhaseAt(clock);
  if (!open) {
    const left = start - clock;
    return { open, txt: t('kup.st.closed', { when: fmtWhen(cubeToWall(start)), left: fmtLeft(left) }), left, i: -1 };
  }
  const left = cubePhaseStart(p + 1) - clock;
  const words = { n: cubeDay(i) + 1, max: CUBE_DAYS, left: fmtLeft(left) };
  const txt = t(cubeIsNight(i) ? 'kup.st.night' : 'kup.st.day', words);
  return { open, txt: kingComes(run, i) ? `${txt} · ${t('kup.st.bossNight')}` : txt, left, i };
}

/** The team that the Square King has in his eye, by its id. */
export const eyeTeam = ({ cur, kt }: CubeRun): number | undefined => {
  const target = cur?.kr?.t ?? kt;
  return target !== undefined && target >= 0 ? target : undefined;
};
