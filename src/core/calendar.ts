import { t } from './i18n';
import { clamp } from './math';
import { DAY_MS, HOUR_MS, MINUTE_MS, WEEK_MS } from './spans';
import type { City } from './types/city';

/** Game days and weeks turn at midnight in UTC+3, everywhere. */

export const DAY_OFFSET_MS = 10_800_000;

/** Year-month-day of the game day that a moment belongs to. */
export const dayKey = (ms: number): string => new Date(ms + DAY_OFFSET_MS).toISOString().slice(0, 10);
export const monthKey = (ms: number): string => dayKey(ms).slice(0, 7);
export const dayTime = (key: string, minutes: number): number =>
  Date.parse(`${key}T00:00:00Z`) - DAY_OFFSET_MS + minutes * MINUTE_MS;

export const twoDigits = (n: number): string => String(n).padStart(2, '0');
export const hhmm = (minutes: number): string => `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;

/** Days from one key to another. */
export const daysBetween = (from: string, to: string): number =>
  Math.round((Date.parse(`${to}T00:00:00Z`) - Date.parse(`${from}T00:00:00Z`)) / DAY_MS);

/** Monday 0 to Sunday 6. */
const weekday = (key: string): number => (new Date(`${key}T00:00:00Z`).getUTCDay() + 6) % 7;
export const weekStartKey = (key: string): string =>
  new Date(Date.parse(`${key}T00:00:00Z`) - weekday(key) * DAY_MS).toISOString().slice(0, 10);
export const weekDaysLeft = (key: string): number => 7 - weekday(key);

interface Span {
  from: number;
  to: number;
}

/** The running or next window on a weekday (Sunday 0), in minutes of the game day. */
export function weeklyWindow(ms: number, day: number, fromMinute: number, toMinute: number): Span {
  const today = dayKey(ms);
  const ahead = (day - new Date(`${today}T00:00:00Z`).getUTCDay() + 7) % 7;
  let start = dayTime(today, 0) + ahead * DAY_MS;
  if (start + toMinute * MINUTE_MS <= ms) start += WEEK_MS;
  return { from: start + fromMinute * MINUTE_MS, to: start + toMinute * MINUTE_MS };
}

/** Raids pay more between nine and ten in the evening. */
export function raidHourWindow(ms: number): Span & { on: boolean } {
  let from = dayTime(dayKey(ms), 21 * 60);
  if (from + HOUR_MS <= ms) from += DAY_MS;
  return { from, to: from + HOUR_MS, on: ms >= from };
}

export function hillDayWindow(ms: number): Span & { open: boolean } {
  const window = weeklyWindow(ms, 3, 21 * 60, 22 * 60);
  return { ...window, open: ms >= window.from };
}

export const HILL_LEAD = 300_000;
export const HUNT_LEAD = 300_000;
export const FIELD_BATTLE_TIME = { day: 6, hour: 21 } as const;
export function fieldBattleWindow(ms: number): Span {
  const { day, hour } = FIELD_BATTLE_TIME;
  return weeklyWindow(ms, day, hour * 60, hour * 60 + 60);
}

// Events that take turns week by week
/** What rules ask about the week: a new event is an answer to one of them, or brings its own. */
export type WeekRule = 'bosses' | 'taxes' | 'lairs' | 'bazaar';
/** `from`: it takes its turn from that day on, a Monday still to come, such as '2027-02-01'. */
const liveEvent = <const Id extends string>(id: Id, icon: string, rule: WeekRule, from = '') => ({
  id,
  icon,
  rule,
  from: from ? dayTime(from, 0) : 0,
  name: t(`live.${id}.name`),
});
/** A city keeps the place of its event: a new one comes last, with its Monday. */
export const LIVE_EVENTS = [
  liveEvent('blood', '🩸', 'bosses'),
  liveEvent('harvest', '🌾', 'taxes'),
  liveEvent('nests', '🕳️', 'lairs'),
  liveEvent('fair', '🎪', 'bazaar'),
] as const;
export type LiveEventId = (typeof LIVE_EVENTS)[number]['id'];
const FIRST_MONDAY = 345_600_000;

export function liveEventAt(ms: number): { id: LiveEventId; left: number; next: { id: LiveEventId } & Span } {
  const week = Math.floor((ms - FIRST_MONDAY) / WEEK_MS);
  const idOf = (n: number): LiveEventId => {
    const turns = LIVE_EVENTS.filter(({ from }) => from <= FIRST_MONDAY + n * WEEK_MS);
    return (turns.at(n % turns.length) ?? LIVE_EVENTS[0]).id;
  };
  const end = FIRST_MONDAY + (week + 1) * WEEK_MS;
  return { id: idOf(week), left: end - ms, next: { id: idOf(week + 1), from: end, to: end + WEEK_MS } };
}

const eventOf = ({ live }: City) => (live === undefined ? undefined : LIVE_EVENTS[live]);
export const cityLiveEvent = (city: City): LiveEventId | null => eventOf(city)?.id ?? null;
/** Whether this week's event changes what that rule says. */
export const weekChanges = (city: City, rule: WeekRule): boolean => eventOf(city)?.rule === rule;

// The alliance's Boar Hunt, its coins and its hearth
export const HUNT_BOSS_FROM = 10_000_000;
export const isHuntBoss = (tier: number): boolean => tier >= HUNT_BOSS_FROM;
export const HUNT_SLOT_MS = 1_800_000;
/** Hunts a day, however often its staff move the hours. */
export const HUNTS_A_DAY = 2;
/** Minutes between the beginnings of two hunts. */
export const HUNTS_APART = 60;
/** Seconds that a march to the boar takes. */
export const HUNT_TRIP = { least: 60, most: 120 } as const;
export const huntTripTime = (distance: number): number =>
  clamp(HUNT_TRIP.least + Math.round(2 * distance), HUNT_TRIP.least, HUNT_TRIP.most);
export const huntTier = (total: number, thresholds: readonly number[]): number =>
  thresholds.filter((least) => total >= least).length;
export const HUNT_TIER_MINUTES = [10, 20, 30, 45, 60, 80] as const;
/** From this tier on a speed-up comes with it, and what each tier is worth to the alliance. */
export const HUNT_SPEEDUP_TIER = 3;
export const HUNT_TIER_POINTS = 20;
export const HUNT_TOP_MINUTES = [30, 20, 10] as const;
export const HUNT_AKCE = { base: 5, per: 3, top: 5 } as const;
export const ALLY_BOSS_AKCE = { base: 10, top: 10 } as const;
export const ALLY_BANNER_COSMETIC = 'banner.ally';
export const ALLY_SHOP = [
  { id: 'ley', icon: '🔮', cost: 40, lim: 2, per: 'week' },
  { id: 'titan', icon: '🔱', cost: 60, lim: 1, per: 'week' },
  { id: 'h6', icon: '⏩', cost: 50, lim: 1, per: 'day' },
  { id: 'chest', icon: '🎁', cost: 80, lim: 1, per: 'week' },
  { id: 'banner', icon: '🚩', cost: 150, lim: 1, per: 'ever' },
] as const;
export const HEARTH_KINDS = ['loot', 'march', 'boss'] as const;
export const HEARTH_ICONS = { loot: '💰', march: '🐎', boss: '⚔️' } as const;
export const HEARTH_BONUS = { loot: 0.1, march: 0.15, boss: 0.1 } as const;
