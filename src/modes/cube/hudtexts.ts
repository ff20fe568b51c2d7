/*
 * Turns a length of time into text, either as a clock reading or, from an hour up in durationText,
 * as translated words that drop the smaller units.
 */
import { twoDigits } from '../../core/calendar';
import { t } from '../../core/i18n';
import { DAY_S, HOUR_S } from '../../core/spans';

/** Times in words. */

export function clockTime(seconds: number): string {
  // Rounding comes before the split, so 59.6 reads as 1:00 and not as 0:60; negative input counts
  // as 0.
  const s = Math.max(0, Math.round(seconds));
  const [h, m] = [Math.floor(s / HOUR_S), Math.floor(s / 60) % 60];
  return h > 0 ? `${h}:${twoDigits(m)}:${twoDigits(s % 60)}` : `${m}:${twoDigits(s % 60)}`;
}

export function durationText(ms: number): string {
  const s = Math.max(0, Math.round(ms / 1000));
  if (s >= DAY_S) return t('kupv.dur.d', { d: Math.floor(s / DAY_S), h: Math.floor((s % DAY_S) / HOUR_S) });
  if (s >= HOUR_S) return t('kupv.dur.h', { h: Math.floor(s / HOUR_S), m: Math.floor((s % HOUR_S) / 60) });
  return clockTime(s);
}
