import { twoDigits } from '../../core/calendar';
import { t } from '../../core/i18n';

/** Times in words. */

export function clockTime(seconds: number): string {
  const s = Math.max(0, Math.round(seconds));
  const [h, m] = [Math.floor(s / 3600), Math.floor(s / 60) % 60];
  return h > 0 ? `${h}:${twoDigits(m)}:${twoDigits(s % 60)}` : `${m}:${twoDigits(s % 60)}`;
}

export function durationText(ms: number): string {
  const s = Math.max(0, Math.round(ms / 1000));
  if (s >= 86_400) return t('kupv.dur.d', { d: Math.floor(s / 86_400), h: Math.floor((s % 86_400) / 3600) });
  if (s >= 3600) return t('kupv.dur.h', { h: Math.floor(s / 3600), m: Math.floor((s % 3600) / 60) });
  return clockTime(s);
}
