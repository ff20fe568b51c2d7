import { roughMinutes } from '../../core/timefmt';
import type { City } from '../../core/types/city';

interface Told {
  /** As he read them, and as they were reckoned then. */
  readonly minutes: number;
  readonly exact: number;
  /** How much was missing then. */
  readonly missing: number;
}

/** Times that a lord has read, by what he waits for. */
const told = new WeakMap<City, Map<string, Told>>();

/** A time that he has read stays until the true one is so many times longer or shorter, or so many times as much gold is missing. */
const OFF = 1.3;
const MORE = 1.1;

/** Minutes until something is there, as they are told: the pace of a city goes up and down by itself, and its lord needn't read that. */
export function toldMinutes(city: City, what: string, minutes: number, missing = 0): number {
  const known = told.get(city) ?? new Map<string, Told>();
  told.set(city, known);
  const last = known.get(what);
  const near = last && minutes < OFF * last.exact && minutes > last.exact / OFF;
  if (near && missing <= MORE * last.missing) return last.minutes;
  const rough = roughMinutes(minutes);
  known.set(what, { minutes: rough, exact: minutes, missing });
  return rough;
}
