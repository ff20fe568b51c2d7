import { readSetting, writeSetting } from '../../settings/store';

/** What the player wants to be told of while the game is closed. */

export const LOCAL_CATEGORIES = ['build', 'cap', 'daily', 'quest', 'streak', 'boss', 'week', 'away', 'news'] as const;
export const PUSH_CATEGORIES = ['raid', 'shield', 'rally', 'dm'] as const;

export interface NotifyPrefs {
  readonly on: boolean;
  /** Local categories that are switched off. */
  readonly off: readonly string[];
  /** Quiet from this hour on, and until that one; the same hour twice means never. */
  readonly qs: number;
  readonly qe: number;
  /** The weekly events. */
  readonly ev: boolean;
  /** Push categories that are switched off. */
  readonly poff: readonly string[];
  /** The theme of the Realm Race that the player rides for. */
  readonly rf?: string;
}

const STORE = 'vd_ntf';
const DEFAULTS: NotifyPrefs = { on: true, off: [], qs: 22, qe: 9, ev: true, poff: [] };
const THEME_LENGTH = 8;

const hour = (value: unknown, fallback: number): number => {
  const whole = typeof value === 'number' ? Math.trunc(value) : -1;
  return whole >= 0 && whole <= 23 ? whole : fallback;
};
const flag = (value: unknown, fallback: boolean): boolean => (typeof value === 'boolean' ? value : fallback);
const only = (value: unknown, known: readonly string[]): string[] =>
  Array.isArray(value) ? known.filter((one) => value.includes(one)) : [];

function readNotifyPrefs(text: string | null): NotifyPrefs {
  let stored: Partial<Record<keyof NotifyPrefs, unknown>> = {};
  try {
    const value: unknown = JSON.parse(text ?? '{}');
    if (value && typeof value === 'object') stored = value;
  } catch {
    // A damaged record counts as none.
  }
  const { on, off, qs, qe, ev, poff, rf } = stored;
  return {
    on: flag(on, DEFAULTS.on),
    off: only(off, LOCAL_CATEGORIES),
    qs: hour(qs, DEFAULTS.qs),
    qe: hour(qe, DEFAULTS.qe),
    ev: flag(ev, DEFAULTS.ev),
    poff: only(poff, PUSH_CATEGORIES),
    ...(typeof rf === 'string' && rf && { rf: rf.slice(0, THEME_LENGTH) }),
  };
}

let prefs = readNotifyPrefs(readSetting(STORE));
const listeners = new Set<() => void>();

export const notifyPrefs = (): NotifyPrefs => prefs;

export function onNotifyPrefs(listener: () => void): void {
  listeners.add(listener);
}

export function changePrefs(change: Partial<NotifyPrefs>): void {
  prefs = { ...prefs, ...change };
  writeSetting(STORE, JSON.stringify(prefs));
  for (const listener of listeners) listener();
}

/** Switches one category of a list of those that are off. */
export function flipCategory(list: 'off' | 'poff', category: string): void {
  const now = prefs[list];
  changePrefs({ [list]: now.includes(category) ? now.filter((one) => one !== category) : [...now, category] });
}
