import type { City } from '../../core/types/city';
import type { Hero, Pace } from '../../core/types/hero';

/** How fast things went in the last minutes of play: what the summary of time away reckons with. */

/** An average remembers about half an hour. */
const PACE_MIN_WEIGHT = 1 / 30;
const MINUTES_MAX = 99;

const weightAfter = (minutes: number): number => Math.max(1 / (minutes + 1), PACE_MIN_WEIGHT);

/** What was counted in an unusual minute leaves no mark. */
function paceSkip(pace: Pace | undefined, kills: number, bosses: number): Pace {
  return Object.assign(pace ?? paceRecord(undefined, kills, bosses), { k0: kills, b0: bosses });
}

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

/** Whoever marches for his lord learns again as before when he is home; who stands by an ally stays for longer. */
export const onMarch = ({ state, raid, help }: Hero): boolean =>
  state === 'away' && raid !== undefined && help === undefined;

function heroPace(hero: Hero, note: typeof paceRecord): void {
  // A wound keeps him from hunting for an hour, and says nothing of how he hunts.
  if (note === paceSkip || onMarch(hero) || hero.hurt !== undefined) {
    hero.xpAcc = 0;
    if (hero.pc) hero.pc = paceSkip(hero.pc, hero.kills, hero.bossKills);
    return;
  }
  const minutes = hero.xpN ?? 0;
  const rate = hero.xpRate ?? 0;
  hero.xpRate = rate + ((hero.xpAcc ?? 0) - rate) * weightAfter(minutes);
  hero.xpN = Math.min(MINUTES_MAX, minutes + 1);
  hero.xpAcc = 0;
  if (hero.zone >= 0) hero.xz = hero.zone;
  if (hero.state !== 'gone') hero.pc = paceRecord(hero.pc, hero.kills, hero.bossKills);
}

/** Once a minute of play; an unusual one leaves all paces as they were. */
export function updatePace(city: City, usual = true): void {
  const note = usual ? paceRecord : paceSkip;
  for (const hero of city.heroes) heroPace(hero, note);
  for (const zone of city.zones) {
    if (zone.pace || zone.kills > 0 || zone.unlocked) zone.pace = note(zone.pace, zone.kills, zone.bossKills);
  }
  for (const party of city.parties ?? []) party.pace = note(party.pace, party.kills, party.bosses);
  if (city.mine) city.mine.pace = note(city.mine.pace, city.mine.orik, city.mine.eter);
  city.pace = note(city.pace, city.totals.kills, city.totals.bosses);
}
