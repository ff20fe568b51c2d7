import { dayKey, dayTime, twoDigits } from './calendar';
import { NUM_LOCALE, t, UI_LANG, unbroken } from './i18n';
import { type Said, spoken, type Values } from './said';
import { DAY_MINUTES, DAY_MS, DAY_S, HOUR_S, MINUTE_MS, MINUTE_S } from './spans';

/** How spans and moments read. Spans are in milliseconds unless a line says otherwise. */

/** A countdown shows its last second until it is over. */
const wholeSeconds = (ms: number): number => Math.max(0, Math.ceil(ms / 1000) || 0);

/** Seconds as a clock: 4:05, 1:04:05. */
export function fmtClock(seconds: number): string {
  const all = Math.max(0, Math.floor(seconds) || 0);
  const s = twoDigits(all % MINUTE_S);
  const m = Math.floor(all / MINUTE_S) % 60;
  return all < HOUR_S ? `${m}:${s}` : `${Math.floor(all / HOUR_S)}:${twoDigits(m)}:${s}`;
}

const whole = (k: string, p: Values): Said => ({ k, p, as: 'whole' });

function shortSpan(all: number, hours: string): Said {
  if (all < MINUTE_S) return whole('game.time.sec', { n: all });
  if (all < HOUR_S) return whole('game.time.minSec', { m: Math.floor(all / MINUTE_S), s: all % MINUTE_S });
  if (all < DAY_S) return whole(hours, { h: Math.floor(all / HOUR_S), m: Math.floor((all % HOUR_S) / MINUTE_S) });
  const [d, h] = [Math.floor(all / DAY_S), Math.floor((all % DAY_S) / HOUR_S)];
  return h > 0 ? whole('live.ui.days', { d, h }) : whole('live.ui.day', { d });
}

/** What is left of a span: 45s, 12m 5s, 3h 20m. */
export const fmtLeft = (ms: number) => spoken(shortSpan(wholeSeconds(ms), 'live.ui.hours'));

/** The same for sentences: "3 h 20 min", and nothing of "0 min" after full hours or of "0 s" after full minutes. */
export function durationWords(ms: number): Said {
  const all = wholeSeconds(ms);
  const [unit, most, key] = all < HOUR_S ? [MINUTE_S, HOUR_S, 'game.time.min'] : [HOUR_S, DAY_S, 'game.time.hours'];
  // What is smaller than the second word isn't said either.
  const full = all > 0 && all < most && all % unit < unit / 60;
  return full ? whole(key, { n: Math.floor(all / unit) }) : shortSpan(all, 'war.time.hm');
}
export const durationText = (ms: number) => spoken(durationWords(ms));

/** What comes by fits and starts is told no more exactly than this. */
export function roughMinutes(minutes: number): number {
  const step = minutes < 4 ? 1 : minutes < 30 ? 5 : minutes < 60 ? 10 : 30;
  return step * Math.max(1, Math.round(minutes / step));
}

/** Seconds that a city has been played: "3h 5m". */
export function playedText(seconds: number) {
  const [h, m] = [Math.floor(seconds / HOUR_S), Math.floor((seconds % HOUR_S) / MINUTE_S)];
  return unbroken(h > 0 ? t('ui.clock.hm', { h, m }) : t('ui.clock.m', { m }));
}

/** Seconds count only at the end; before that they would have it read like a time of day. */
const SECONDS_MS = 10 * MINUTE_MS;
/** How long it is until somebody strikes: 13m, 4:05. */
export const strikeText = (ms: number): string =>
  ms < SECONDS_MS ? fmtClock(ms / 1000) : playedText(MINUTE_S * Math.ceil(ms / MINUTE_MS));

/** How moments read in the player's own clock. One that can't be, as a damaged record may tell it, is left out. */
export function momentFormat(parts: Intl.DateTimeFormatOptions): (ms: number) => string {
  let format: Intl.DateTimeFormat | undefined;
  return (ms) => {
    const moment = new Date(ms);
    if (Number.isNaN(moment.getTime())) return '';
    format ??= new Intl.DateTimeFormat(NUM_LOCALE, parts);
    return format.format(moment);
  };
}

const CLOCK = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;

/** A moment of the server clock as local date and time. */
export const fmtWhen = momentFormat({ day: 'numeric', month: 'short', ...CLOCK });
/** The time of day at which something was written. */
export const timeText = momentFormat(CLOCK);

/** The time of day, to the nearest minute: a moment worked out from two clocks may lie a little before the full one. */
export const clockText = (ms: number): string => momentText(Math.round(ms / MINUTE_MS) * MINUTE_MS, {});
/** Until when something lasts: its day stands there where the time alone would be taken for an earlier one. */
export const untilText = (end: number, now: number): string =>
  end - now > DAY_MS / 2 ? keepDateText(Math.round(end / MINUTE_MS) * MINUTE_MS) : clockText(end);
/** A moment of this week: for the war of the keeps with the day's full name, for fights between lords with the date. */
export const keepDateText = (ms: number): string => momentText(ms, { weekday: 'long' });
export const pvpDateText = (ms: number): string => momentText(ms, { weekday: 'short', day: 'numeric', month: 'short' });

function momentText(ms: number, day: Intl.DateTimeFormatOptions): string {
  return new Date(ms).toLocaleString(NUM_LOCALE, { ...day, ...CLOCK });
}

function weekdayText(ms: number): string {
  const day = new Date(ms).toLocaleDateString(NUM_LOCALE, { weekday: 'long' });
  return UI_LANG === 'tr' ? day.toLocaleLowerCase('tr') : day;
}

/**
 * What comes every week, for texts that name its day and hours: in the player's own clock. In Turkish the day is a small word;
 * whoever begins a sentence with it makes it `capital`.
 */
export const hoursText = ({ from, to = from }: { readonly from: number; readonly to?: number }) => ({
  day: weekdayText(from),
  from: clockText(from),
  to: clockText(to),
});
/** A time of the game's day in the player's own clock. */
export const dayTimeText = (minutes: number, now: number): string => clockText(dayTime(dayKey(now), minutes));

export function agoText(ms: number) {
  const minutes = Math.floor(ms / MINUTE_MS);
  if (!(minutes >= 1)) return t('war.ago.now');
  if (minutes < 60) return t('war.ago.m', { n: minutes });
  if (minutes < DAY_MINUTES) return t('war.ago.h', { n: Math.floor(minutes / 60) });
  return t('war.ago.d', { n: Math.floor(minutes / DAY_MINUTES) });
}
