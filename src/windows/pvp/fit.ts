import { t } from '../../core/i18n';
import { durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { absenceOf, homeLate, onMission, roadHome } from '../../game/online/pvp';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarMarch } from '../../net/records/war';

/** Who of the New Realm will be there when his alliance fights. */

/** When a hero who is out is home again, as far as anybody knows; 0 for one who is there. */
export function homeAt(
  { missions, time, zin }: City,
  { id, state, raid, dig, mis }: Hero,
  marches: readonly WarMarch[],
  now: number,
): number {
  if (raid !== undefined) {
    const march = marches.find((one) => one.id === raid);
    return march ? roadHome(march) : Number.POSITIVE_INFINITY;
  }
  if (dig) return dig.u;
  const mission = mis === undefined ? undefined : missions.list.find((one) => one.out && one.heroes.includes(id));
  if (mission?.end) return now + 1000 * (mission.end - time);
  if (state !== 'away') return 0;
  // To a dungeon heroes go by themselves, and for a few minutes.
  const run = zin?.run;
  return run?.heroes.includes(id) ? now + 1000 * (run.end - time) : Number.POSITIVE_INFINITY;
}

/** He can't fight at that time: he is out, his wounds haven't healed, or he fell abroad and isn't raised again. */
export function isLate(city: City, hero: Hero, marches: readonly WarMarch[], at: number, now: number): boolean {
  const out = homeLate(homeAt(city, hero, marches, now), at, now);
  return (out && !onMission(hero)) || Math.max(hero.hurt ?? 0, hero.lock ?? 0) > at;
}

/** Why he won't be there, and for how long that lasts. */
export function whyLate(city: City, hero: Hero, marches: readonly WarMarch[], at: number, now: number): string {
  const why = absenceOf(hero, at);
  if (why === 'gone') return t('pvp.f.why.gone');
  if (why !== 'away')
    return t(`pvp.f.why.${why}`, { time: durationText(Math.max(hero.hurt ?? 0, hero.lock ?? 0) - now) });
  // Whoever stands by an ally goes home when he is told to.
  const help = marches.find(({ id, kind }) => id === hero.raid && kind === 'help');
  if (help && help.state !== 'back' && now + help.arrive - help.depart < at) {
    return t('pvp.f.why.help', { ally: help.toName });
  }
  const home = homeAt(city, hero, marches, now);
  return Number.isFinite(home) ? t('pvp.f.why.back', { time: durationText(home - now) }) : t('pvp.f.why.away');
}

/** Of the heroes whom he has named for a battle those who won't be there. */
export const missing = (
  city: City,
  { my, at }: Pick<FieldEntry, 'my' | 'at'>,
  marches: readonly WarMarch[],
  now: number,
): number[] =>
  my.filter((id) => {
    const hero = city.heroes.find((one) => one.id === id && one.state !== 'gone');
    return !hero || isLate(city, hero, marches, at, now);
  });
