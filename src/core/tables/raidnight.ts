import { DAY_OFFSET_MS, dayKey, dayTime } from '../calendar';
import { DAY_MS, WEEK_MS } from '../spans';
import { siegeCount, THIEF_STEAL } from './tuning';

/** The Black Raid Night: on Sundays, from eight in the evening, twenty waves come for the cities of the New Realm. */

export const RNIGHT_WAVES = 20;
/** Members that an alliance needs for it, and alliances of a night that get a prize. */
export const RNIGHT_MEMBERS = 3;
export const RNIGHT_BEST = 10;
export const RNIGHT_WAVE_GAP = 120_000;
/** What a wave counts for that was stopped for an ally. */
export const RNIGHT_HELP_MUL = 1.5;
/** More minutes of income for those who stopped most waves for others. */
export const RNIGHT_HELP_MINUTES = [30, 20, 10] as const;
const RNIGHT_START_MINUTE = 1200;
/** So long before it a lord's device reminds him. */
export const RNIGHT_NOTICE_MS = 300_000;
/** Waves that an alliance must stop for each reward; gold in minutes of income. */
export const RNIGHT_TIERS = [5, 10, 15, 20] as const;
export const RNIGHT_TIER_REWARDS = [
  { gold: 15 },
  { gold: 30, h1: 1 },
  { gold: 45, h1: 1 },
  { gold: 60, h1: 1, chest: 1 },
] as const;
export const RNIGHT_BANNER = 'banner.rnight';
/** Part of the treasury that each raider takes who is left of a wave that broke through. */
export const RNIGHT_STEAL_SHARE = THIEF_STEAL / 2;

export const rnightSpan = (gap = RNIGHT_WAVE_GAP): number => (RNIGHT_WAVES - 1) * gap;

/** The start of the night that is under way, or else of the next one. */
export function nextRnightStart(now: number, gap = RNIGHT_WAVE_GAP): number {
  const weekday = new Date(now + DAY_OFFSET_MS).getUTCDay();
  const start = dayTime(dayKey(now + ((7 - weekday) % 7) * DAY_MS), RNIGHT_START_MINUTE);
  return start + rnightSpan(gap) + gap < now ? dayTime(dayKey(start + WEEK_MS), RNIGHT_START_MINUTE) : start;
}

/** How strong a wave is; every fifth is a little stronger, and the last has the Black Bey. */
export function rnightWaveMul(wave: number): number {
  if (wave >= RNIGHT_WAVES) return 1.6;
  return 0.3 + 0.06 * (wave - 1) + (wave % 5 === 0 ? 0.05 : 0);
}

export const rnightWaveSize = siegeCount;
