import { isRecord } from '../../core/outside';
import { VALE_PARTY } from '../../game/vale/lineup';
import { TITAN_MAPS } from '../../game/vale/maps';
import { heroAt } from '../../game/vale/state';
import type { TitanState } from '../../game/vale/types';
import { readSetting, writeSetting } from '../../settings/store';
import { markValeParty } from '../../settings/valeparty';

/** What this device remembers of the Vale: the lord's own records, whom he took along last, and a run broken off. */

const RECORDS = 'vd_ax_rec';
const PICKS = 'vd_axpick';
const KEPT = 'vd_ax_run';
const DIFFICULTIES = 4;
const NORMAL = 1;

interface ValeRecord {
  /** Seconds of the fastest win; 0 while there is none. */
  best: number;
  wins: number;
  runs: number;
  /** The most arenas cleared in one run. */
  bosses: number;
}

export interface ValePick {
  readonly city: 0 | 1;
  readonly id: number;
}

function stored(key: string): unknown {
  try {
    return JSON.parse(readSetting(key) ?? 'null');
  } catch {
    return null;
  }
}

const store = (key: string, value: unknown): void => writeSetting(key, JSON.stringify(value));

function cleanRecord(value: unknown): ValeRecord {
  const from = isRecord(value) ? value : {};
  const count = (n: unknown) => (typeof n === 'number' && Number.isFinite(n) && n >= 0 ? n : 0);
  return { best: count(from.best), wins: count(from.wins), runs: count(from.runs), bosses: count(from.bosses) };
}

/** One for each difficulty. */
export function valeRecords(): ValeRecord[] {
  const saved = stored(RECORDS);
  return Array.from({ length: DIFFICULTIES }, (_, diff) => cleanRecord(Array.isArray(saved) ? saved[diff] : null));
}

export const valeRecord = (diff: number): ValeRecord => valeRecords()[diff] ?? cleanRecord(null);

/** Counts a finished run in; tells whether it was the fastest win so far. */
export function recordRun(
  diff: number,
  won: boolean,
  seconds: number,
  bosses: number,
): { record: ValeRecord; best: boolean } {
  const records = valeRecords();
  const record = records[diff] ?? cleanRecord(null);
  const best = won && (record.best <= 0 || seconds < record.best);
  record.runs++;
  if (won) record.wins++;
  if (best) record.best = Math.round(seconds * 10) / 10;
  record.bosses = Math.max(record.bosses, bosses);
  store(RECORDS, records);
  return { record: { ...record }, best };
}

/** 1:15, or 1:02:05 from an hour on. */
export function runTimeText(seconds: number): string {
  const whole = Math.floor(Math.max(0, seconds));
  const two = (n: number) => String(n).padStart(2, '0');
  const hours = Math.floor(whole / 3600);
  const minutes = Math.floor(whole / 60) % 60;
  return `${hours > 0 ? `${hours}:${two(minutes)}` : minutes}:${two(whole % 60)}`;
}

/** The picks as texts (city and hero), and the difficulty. */
export function pickMemory(): { p: string[]; d: number } {
  const saved = stored(PICKS);
  const { p, d } = isRecord(saved) ? saved : { p: null, d: null };
  const picks = Array.isArray(p)
    ? p.filter((pick): pick is string => typeof pick === 'string').slice(0, VALE_PARTY)
    : [];
  return { p: picks, d: d === 0 || d === 1 || d === 2 || d === 3 ? d : NORMAL };
}

export function rememberPicks(picks: readonly ValePick[], diff: number): void {
  store(PICKS, { p: picks.map(({ city, id }) => `${city}:${id}`), d: diff });
}

export function pickOf(text: string): ValePick {
  const [city, id] = text.split(':');
  return { city: city === '1' ? 1 : 0, id: Number(id) };
}

// A run that the page was closed over

/** A run as it stood, and whom the lord had picked for it. */
export interface KeptRun {
  readonly run: TitanState;
  readonly picks: readonly ValePick[];
}

export function keepRun(kept: KeptRun): void {
  store(KEPT, kept);
  markValeParty(heroAt(kept.run, 0)?.hero.spec);
}

export function forgetRun(): void {
  store(KEPT, null);
  markValeParty();
}

/** The run that can go on; one that another version has left can't. */
export function keptRun(): KeptRun | null {
  const saved = stored(KEPT);
  if (!isRecord(saved) || !isRecord(saved.run) || !Array.isArray(saved.picks)) return null;
  const kept = saved as unknown as KeptRun;
  const { v, map, done, units } = kept.run;
  const whole = v === 2 && TITAN_MAPS.has(map) && done === 0 && Array.isArray(units);
  return whole && [0, 1, 2, 3].every((slot) => heroAt(kept.run, slot)) ? kept : null;
}
