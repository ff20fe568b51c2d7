import type { City } from '../../core/types/city';
import type { CalmPace, Pace } from '../../core/types/hero';

/**
 * How fast things went in the last minutes that the lord has played. The summary of time away reckons with what a copy of the city
 * has shown without him (`./alone`), and with these where it has shown nothing.
 */

/** An average remembers about half an hour. */
const PACE_MIN_WEIGHT = 1 / 30;
const MINUTES_MAX = 99;

const weightAfter = (minutes: number): number => Math.max(1 / (minutes + 1), PACE_MIN_WEIGHT);

/** Starts a record of two running counters, or takes the last minute into its averages. */
export function paceRecord(pace: Pace | undefined, kills: number, bosses: number): Pace {
  if (!pace) return { kills: 0, bosses: 0, k0: kills, b0: bosses };
  const minutes = pace.n ?? 0;
  const weight = weightAfter(minutes);
  pace.kills += (Math.max(0, kills - pace.k0) - pace.kills) * weight;
  pace.bosses += (Math.max(0, bosses - pace.b0) - pace.bosses) * weight;
  pace.k0 = kills;
  pace.b0 = bosses;
  pace.n = Math.min(MINUTES_MAX, minutes + 1);
  return pace;
}

/** Whole kills and bosses of some minutes. The caller adds them to the counters, so they don't count as pace again. */
export function paceExpect(pace: Pace | undefined, minutes: number): [kills: number, bosses: number] {
  if (!pace) return [0, 0];
  const calm = pace.calm ?? pace;
  const kills = Math.round(calm.kills * minutes);
  const bosses = Math.round(calm.bosses * minutes);
  pace.k0 += kills;
  pace.b0 += bosses;
  return [kills, bosses];
}

/** Of the bosses just expected, those that the cap allows. */
export function paceLimit(pace: Pace | undefined, bosses: number, cap: number): number {
  const allowed = Math.min(bosses, Math.max(0, cap));
  if (pace) pace.b0 -= bosses - allowed;
  return allowed;
}

/** Once a minute. */
export function updatePace(city: City): void {
  for (const hero of city.heroes) {
    const minutes = hero.xpN ?? 0;
    const rate = hero.xpRate ?? 0;
    hero.xpRate = rate + ((hero.xpAcc ?? 0) - rate) * weightAfter(minutes);
    hero.xpN = Math.min(MINUTES_MAX, minutes + 1);
    hero.xpAcc = 0;
    if (hero.zone >= 0) hero.xz = hero.zone;
    if (hero.state !== 'gone') hero.pc = paceRecord(hero.pc, hero.kills, hero.bossKills);
  }
  for (const zone of city.zones) {
    if (zone.pace || zone.kills > 0 || zone.unlocked) zone.pace = paceRecord(zone.pace, zone.kills, zone.bossKills);
  }
  for (const party of city.parties ?? []) party.pace = paceRecord(party.pace, party.kills, party.bosses);
  if (city.mine) city.mine.pace = paceRecord(city.mine.pace, city.mine.orik, city.mine.eter);
  city.pace = paceRecord(city.pace, city.totals.kills, city.totals.bosses);
}

// Without his lord

/** By names that a city and its copy share. */
export type CalmPaces = Readonly<Record<string, CalmPace>>;

function pacesOf(city: City): (readonly [name: string, pace: Pace | undefined])[] {
  return [
    ...city.heroes.map(({ id, pc }) => [`hero ${id}`, pc] as const),
    ...city.zones.map(({ pace }, i) => [`zone ${i}`, pace] as const),
    ...(city.parties ?? []).map(({ id, pace }) => [`party ${id}`, pace] as const),
    ['mine', city.mine?.pace],
    ['city', city.pace],
  ];
}

/** The next minute is the first of all averages. */
export function forgetPace(city: City): void {
  for (const [, pace] of pacesOf(city)) if (pace) pace.n = 0;
  for (const hero of city.heroes) hero.xpN = 0;
}

export function calmPaces(copy: City): CalmPaces {
  const paces: Record<string, CalmPace> = {};
  for (const [name, pace] of pacesOf(copy)) if (pace) paces[name] = { kills: pace.kills, bosses: pace.bosses };
  for (const { id, xpRate, xz } of copy.heroes) Object.assign(paces[`hero ${id}`] ?? {}, { xp: xpRate, zone: xz });
  return paces;
}

export function takePaces(city: City, paces: CalmPaces): void {
  // Who has just come has no minute of his own yet.
  for (const hero of city.heroes) hero.pc ??= paceRecord(undefined, hero.kills, hero.bossKills);
  for (const [name, pace] of pacesOf(city)) if (pace) pace.calm = paces[name];
}
