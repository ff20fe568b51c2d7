import { holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { hasMaterials, MATERIAL_BY_ID } from '../../core/tables/materials';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { groundShare, usualGround } from '../heroes/zonechoice';
import { isLost } from './awaitedboss';

/** Grounds that lie behind a city's heroes, though their bosses leave what it still needs. */

/** Whether everybody who is strong enough for a ground hunts farther out: no bounty brings them back. Not within a step of the city. */
export function isOutgrown(city: City, zone: number): boolean {
  holdCityFactors(city);
  try {
    const hunters = city.heroes.filter((hero) => !isLost(hero));
    // Whoever hunts nearer isn't let in, or hasn't found his way yet.
    const farther = hunters.some((hero) => usualGround(city, hero, zone) > zone && groundShare(city, hero, zone) >= 1);
    return farther && !hunters.some((hero) => usualGround(city, hero, zone) === zone);
  } finally {
    releaseCityFactors();
  }
}

/** The ground whose boss leaves what the store lacks of it; -1 if that is nothing. */
export function groundLeaving(city: City, need: Readonly<Record<string, number>>): number {
  if (hasMaterials(city, need)) return -1;
  const lacks = Object.keys(need).find((id) => (city.mats?.[id] ?? 0) < (need[id] ?? 0)) ?? '';
  const from = MATERIAL_BY_ID[lacks]?.boss;
  // One like him comes to a ground that is shared with other lords, where nobody can lure him.
  return cityZones(city).findIndex(({ boss, shared }) => boss === from && !shared);
}
