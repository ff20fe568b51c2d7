import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarMarch } from '../../net/records/war';

/** Who of the New Realm will be there when his alliance fights. */

/** When a hero who is out is home again, as far as anybody knows; 0 for one who is there. */
export function homeAt(
  { missions, time }: City,
  { id, state, raid, dig, mis }: Hero,
  marches: readonly WarMarch[],
  now: number,
): number {
  if (raid !== undefined) {
    const march = marches.find((one) => one.id === raid);
    if (march?.state === 'out') return 2 * march.arrive - march.depart;
    return march?.back ?? Number.POSITIVE_INFINITY;
  }
  if (dig) return dig.u;
  const mission = mis === undefined ? undefined : missions.list.find((one) => one.out && one.heroes.includes(id));
  if (mission?.end) return now + 1000 * (mission.end - time);
  return state === 'away' ? Number.POSITIVE_INFINITY : 0;
}

/** From when on he can fight: at home, his wounds healed, and raised again if he fell abroad. */
export const freeFrom = (city: City, hero: Hero, marches: readonly WarMarch[], now: number): number =>
  Math.max(homeAt(city, hero, marches, now), hero.hurt ?? 0, hero.lock ?? 0);

/** Of the heroes whom he has named for a battle those who won't be there. */
export const missing = (
  city: City,
  { my, at }: Pick<FieldEntry, 'my' | 'at'>,
  marches: readonly WarMarch[],
  now: number,
): number[] =>
  my.filter((id) => {
    const hero = city.heroes.find((one) => one.id === id && one.state !== 'gone');
    return !hero || freeFrom(city, hero, marches, now) > at;
  });
