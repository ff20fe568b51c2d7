import type { City } from '../../core/types/city';
import type { Pace } from '../../core/types/hero';

/** How fast things went in the last minutes: what the summary of time away reckons with. */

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
  const kills = Math.round(pace.kills * minutes);
  const bosses = Math.round(pace.bosses * minutes);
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

/** The averages of another record of the same; what has been counted stays its own. */
function take(own: Pace | undefined, other: Pace | undefined): void {
  if (own && other) Object.assign(own, { kills: other.kills, bosses: other.bosses, n: other.n });
}

/** Takes over the pace of a copy of the city. */
export function takePace(city: City, copy: City): void {
  const heroes = new Map(copy.heroes.map((hero) => [hero.id, hero]));
  for (const hero of city.heroes) {
    const other = heroes.get(hero.id);
    if (!other) continue;
    Object.assign(hero, { xpRate: other.xpRate, xpN: other.xpN, xz: other.xz });
    take(hero.pc, other.pc);
  }
  city.zones.forEach((zone, i) => {
    take(zone.pace, copy.zones[i]?.pace);
  });
  for (const party of city.parties ?? []) take(party.pace, copy.parties?.find(({ id }) => id === party.id)?.pace);
  take(city.mine?.pace, copy.mine?.pace);
  take(city.pace, copy.pace);
}
