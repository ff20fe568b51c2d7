/** Spans of real time that everybody counts with, in milliseconds and in seconds. */

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;
export const WEEK_MS = 7 * DAY_MS;

/** A longer time away isn't lived through, but summed up when the lord comes back. */
export const AWAY_MS = 10 * MINUTE_MS;
/** For so long a page repeats a call to the server. */
export const CALL_MS = 10 * MINUTE_MS;

export const MINUTE_S = 60;
export const HOUR_S = 60 * MINUTE_S;
export const DAY_S = 24 * HOUR_S;

/** A day's worth of anything that is counted by the minute. */
export const DAY_MINUTES = 24 * 60;
