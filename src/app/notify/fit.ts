import { dayKey } from '../../core/calendar';
import { MINUTE_MS } from '../../core/spans';
import type { NotifyPrefs } from './prefs';

/** Fits what the city has to say between the player's quiet hours: few notes a day, never two at once. */

export interface NotificationCandidate {
  readonly id: number;
  readonly cat: string;
  readonly at: number;
  /** After that it would be of no use. */
  readonly until?: number;
  /** What a tap opens. */
  readonly go?: string;
  /** Rather before the quiet hours than after them. */
  readonly early?: boolean;
  readonly title: string;
  readonly body: string;
  /** What is so when it can't ring at its own time, and from when on. */
  readonly late?: { readonly from: number; readonly body: string };
}

export const LEAST_LEAD = 3 * MINUTE_MS;
const A_DAY = 3;
const CLASH = 30 * MINUTE_MS;
const SPACING = 45 * MINUTE_MS;

/** Who goes first when there isn't room for all. `slot` is what comes each day: it keeps no evening of the week from being told. */
const PRIORITY = ['appt', 'boss', 'event', 'slot', 'streak', 'build', 'daily', 'quest', 'cap', 'week', 'away', 'news'];
const isEvent = (cat: string): boolean => cat === 'event' || cat === 'slot';
const rank = ({ cat }: { cat: string }): number => {
  const at = PRIORITY.indexOf(cat);
  return at < 0 ? PRIORITY.length : at;
};

const atHour = (ms: number, hour: number, days = 0): number => {
  const date = new Date(ms);
  date.setDate(date.getDate() + days);
  return date.setHours(hour, 0, 0, 0);
};

/** The quiet span that a moment lies in, by the device's clock; it may reach over midnight. */
function quietSpan(ms: number, { qs, qe }: NotifyPrefs): { from: number; to: number } | null {
  if (qs === qe) return null;
  for (const day of [-1, 0]) {
    const from = atHour(ms, qs, day);
    const to = atHour(ms, qe, qs < qe ? day : day + 1);
    if (ms >= from && ms < to) return { from, to };
  }
  return null;
}

const afterQuiet = (ms: number, prefs: NotifyPrefs): number => quietSpan(ms, prefs)?.to ?? ms;

interface Moved extends NotificationCandidate {
  /** By the quiet hours, to their end. */
  readonly moved: boolean;
  /** When it should have rung. */
  readonly due: number;
}

function moveOut(one: NotificationCandidate, prefs: NotifyPrefs, now: number): Moved | null {
  const span = quietSpan(one.at, prefs);
  const due = one.at;
  if (!span) return { ...one, due, moved: false };
  const before = span.from - 1;
  if (one.early && before >= now + LEAST_LEAD && dayKey(before) === dayKey(one.at)) {
    return { ...one, due, at: before, moved: false };
  }
  return one.until !== undefined && span.to > one.until ? null : { ...one, due, at: span.to, moved: true };
}

const soonAfter = (at: number, other: number): boolean => other >= at && other - at < CLASH;

/** The end of the quiet hours is no heap: there only the most important of the delayed notes is left. */
const crowdedOut = (one: Moved, all: readonly Moved[], reminders: readonly NotificationCandidate[]): boolean =>
  one.moved &&
  (all.some((other) => other.moved && other.at === one.at && rank(other) < rank(one)) ||
    all.some((other) => !other.moved && soonAfter(one.at, other.at)) ||
    reminders.some((other) => soonAfter(one.at, other.at)));

/** The first moment from `at` on that keeps its distance from the notes that have their place. */
function freeMoment(at: number, taken: readonly number[], prefs: NotifyPrefs): number {
  let free = at;
  for (let tries = 0; tries <= taken.length; tries++) {
    const near = taken.find((other) => Math.abs(other - free) < SPACING);
    if (near === undefined) break;
    free = afterQuiet(near + SPACING, prefs);
  }
  return free;
}

export function fitSchedule(
  candidates: readonly NotificationCandidate[],
  prefs: NotifyPrefs,
  now: number,
  spent: readonly number[] = [],
  reminders: readonly NotificationCandidate[] = [],
): NotificationCandidate[] {
  if (!prefs.on) return [];
  const days = new Map<string, number>();
  const count = (ms: number): void => void days.set(dayKey(ms), (days.get(dayKey(ms)) ?? 0) + 1);
  for (const at of [...spent, ...reminders.map((one) => one.at)]) count(at);

  const wanted = ({ cat }: NotificationCandidate): boolean =>
    cat === 'appt' || (isEvent(cat) ? prefs.ev : !prefs.off.includes(cat));
  const moved = candidates.filter(wanted).flatMap((one) => moveOut(one, prefs, now) ?? []);
  const left = moved.filter((one) => !crowdedOut(one, moved, reminders));
  left.sort((a, b) => rank(a) - rank(b) || a.at - b.at);

  const placed: NotificationCandidate[] = [];
  const taken = reminders.map((one) => one.at);
  for (const one of left) {
    if (placed.some(({ cat, id }) => cat === one.cat && id === one.id)) continue;
    const { moved: _, due, late, ...note } = one;
    const next = freeMoment(one.at, taken, prefs);
    const at = late && next > due ? freeMoment(afterQuiet(Math.max(next, late.from), prefs), taken, prefs) : next;
    if (one.until !== undefined && at > one.until) continue;
    if (taken.some((other) => Math.abs(other - at) < CLASH) || (days.get(dayKey(at)) ?? 0) >= A_DAY) continue;
    // One morning note is enough: whoever takes his gifts also fills his treasury anew.
    const told = one.cat === 'cap' && placed.some((other) => other.cat === 'daily' && dayKey(other.at) === dayKey(at));
    if (told) continue;
    placed.push({ ...note, at, body: late && at > due ? late.body : one.body });
    taken.push(at);
    count(at);
  }
  return placed.sort((a, b) => a.at - b.at);
}
