/*
 * Decides which rare mural paints and frames a home city has earned, and words what a shut one
 * asks for. Each lock joins a test of the city with the key and number of its text. muralUnlocks
 * runs the tests once and gathers what is open into two sets; paintOpen and frameOpen answer from
 * these without looking at the city, so after a change in the city the sets must be made anew.
 */
import { wallLevel } from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import { MURAL_FRAMES, MURAL_PALETTE_RGB, type MuralFrame, RARE_PAINT } from '../../core/mural';
import { hallLevel, sumOf } from '../../core/state/city';
import type { City } from '../../core/types/city';
import { ACHIEVEMENTS, achShownTier } from '../goals/achievements';

/** What a lord must have done before he may use the finest paints and frames on his walls. */

interface MuralLock {
  /** Looks at the home city, with all that hangs from it. */
  readonly ok: (home: City) => boolean;
  readonly how: string;
  readonly n: number;
}

const hall = (n: number): MuralLock => ({ ok: (home) => hallLevel(home) >= n, how: 'hall', n });
const wall = (n: number): MuralLock => ({ ok: (home) => wallLevel(home) >= n, how: 'wall', n });
/**
 * Without a realm it stays shut; the null test must come first, since wallLevel is given the realm
 * itself.
 */
const realmWall = (n: number): MuralLock => ({
  ok: ({ realm }) => realm != null && wallLevel(realm) >= n,
  how: 'rwall',
  n,
});
const tiersReached = (home: City): number => ACHIEVEMENTS.reduce((sum, { id }) => sum + achShownTier(home, id), 0);

export const MURAL_PAINT_LOCKS: Readonly<Record<number, MuralLock>> = {
  32: hall(5),
  33: wall(3),
  34: { ok: (home) => sumOf(home, ({ totals }) => totals.bosses) >= 25, how: 'boss', n: 25 },
  35: { ok: ({ realm }) => realm != null, how: 'realm', n: 0 },
  36: { ok: (home) => sumOf(home, ({ totals }) => totals.kills) >= 5000, how: 'kills', n: 5000 },
  37: realmWall(3),
  38: { ok: ({ legends }) => legends.length >= 3, how: 'legend', n: 3 },
  39: wall(5),
};

/** Frames that everybody has, no frame among them. */
const PLAIN_FRAMES = 3;
export const MURAL_FRAME_LOCKS: Partial<Record<MuralFrame, MuralLock>> = {
  iron: wall(2),
  gold: hall(8),
  vine: { ok: (home) => tiersReached(home) >= 10, how: 'ach', n: 10 },
  royal: realmWall(5),
};

export interface MuralUnlocks {
  readonly paints: ReadonlySet<number>;
  readonly frames: ReadonlySet<MuralFrame>;
}

/** The rare paints and frames that are open. */
export function muralUnlocks(home: City): MuralUnlocks {
  // Indices are taken before the slice, so they stay the palette numbers by which the locks are
  // keyed; slicing first would count from 0.
  const rare = MURAL_PALETTE_RGB.map((_, paint) => paint).slice(RARE_PAINT);
  // A rare paint or frame that has no lock gives undefined in the filter and stays shut.
  return {
    paints: new Set(rare.filter((paint) => MURAL_PAINT_LOCKS[paint]?.ok(home))),
    frames: new Set(MURAL_FRAMES.slice(PLAIN_FRAMES).filter((frame) => MURAL_FRAME_LOCKS[frame]?.ok(home))),
  };
}

export const paintOpen = ({ paints }: MuralUnlocks, paint: number): boolean => paint < RARE_PAINT || paints.has(paint);
export const frameOpen = ({ frames }: MuralUnlocks, frame: MuralFrame): boolean =>
  MURAL_FRAMES.indexOf(frame) < PLAIN_FRAMES || frames.has(frame);

export const lockText = (lock: MuralLock | undefined) => (lock ? t(`mural.lock.${lock.how}`, { n: lock.n }) : '');
