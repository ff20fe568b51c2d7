import { t } from '../../core/i18n';
import { hallLevel } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { City } from '../../core/types/city';
import type { Refusal } from '../orders/order';

/** Once a week, on Friday evening, the lord can call the Black Lich to the altar. */

const FRIDAY = 5;
/** Hours of the player's own clock. */
export const LICH_HOURS = { from: 20, to: 23 } as const;
/** The reminder comes so many milliseconds before the window opens. */
export const LICH_LEAD = 300_000;

/** Castle and heroes of a city that can face a world boss. */
export const CALL_HALL = 2;
export const CALL_HEROES = 5;

/** Whether the city can face a world boss at all. */
export const lichEligible = (city: City): boolean => hallLevel(city) >= CALL_HALL && city.heroes.length >= CALL_HEROES;

/**
 * The Black Lich is called only to so many of at least this level: neither a newcomer's first few nor the travellers whom the
 * night has brought have a chance against him.
 */
export const LICH_HEROES = 20;
export const LICH_LEVEL = 5;
export const lichComes = (city: City): boolean =>
  lichEligible(city) && city.heroes.filter(({ level }) => level >= LICH_LEVEL).length >= LICH_HEROES;

export function isFridayKey(key: string): boolean {
  if (!/^\d{4}-\d\d-\d\d$/.test(key)) return false;
  const date = new Date(`${key}T00:00:00Z`);
  // Some engines turn the 30th of February into a day in March.
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(key) && date.getUTCDay() === FRIDAY;
}

export function lichError(city: City, key: string): Refusal {
  const { lich } = city.worldBoss;
  if (!isFridayKey(key)) return t('daily.err.lichDay');
  if (lich && lich.week >= key) return t('daily.err.lichDone');
  if (lich && lich.st < 2) return t('daily.err.lichBusy');
  return lichEligible(city) ? undefined : t('daily.err.lichReq', { hall: CALL_HALL, heroes: CALL_HEROES });
}

export function callLich(city: City, key: string): Refusal {
  const refusal = lichError(city, key);
  if (refusal) return refusal;
  city.worldBoss.lich = { week: key, st: 0 };
  pushLog(city, line('sim.log.lichCalled'), 'boss');
}

// The window, by the device's own clock

/** The date where the player is: a Friday there may be a Saturday for the game's calendar. */
function localKey(date: Date): string {
  const two = (n: number) => String(n).padStart(2, '0');
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

/** The running window's key, null at any other time. */
export function lichKeyNow(ms: number): string | null {
  const date = new Date(ms);
  const hour = date.getHours();
  return date.getDay() === FRIDAY && hour >= LICH_HOURS.from && hour < LICH_HOURS.to ? localKey(date) : null;
}

/** The window that runs or comes next. */
export function nextLichWindow(ms: number): { from: number; to: number; key: string } {
  const friday = new Date(ms);
  friday.setDate(friday.getDate() + ((FRIDAY - friday.getDay() + 7) % 7));
  if (new Date(friday).setHours(LICH_HOURS.to, 0, 0, 0) <= ms) friday.setDate(friday.getDate() + 7);
  const from = new Date(friday).setHours(LICH_HOURS.from, 0, 0, 0);
  const to = new Date(friday).setHours(LICH_HOURS.to, 0, 0, 0);
  return { from, to, key: localKey(friday) };
}
