import { holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { hasMaterials, MAT_SUBSTITUTE, MATERIAL_BY_ID } from '../../core/tables/materials';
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

/** One like its boss comes to a ground that is shared with other lords, where nobody can lure him. */
const groundOf = (city: City, material: string): number =>
  cityZones(city).findIndex(({ boss, shared }) => boss === MATERIAL_BY_ID[material]?.boss && !shared);

/** Where a material comes from; or what can stand in for it, once nobody hunts there any more. */
function sourceOf(city: City, material: string): number {
  const ground = groundOf(city, material);
  if (material !== MAT_SUBSTITUTE.mat || !isOutgrown(city, ground)) return ground;
  const other = groundOf(city, MAT_SUBSTITUTE.pay);
  return city.zones[other]?.unlocked && !isOutgrown(city, other) ? other : ground;
}

/** The grounds whose bosses leave what the store lacks of it. */
export function groundsLeaving(city: City, need: Readonly<Record<string, number>>): number[] {
  if (hasMaterials(city, need)) return [];
  const lacks = Object.keys(need).filter((id) => (city.mats?.[id] ?? 0) < (need[id] ?? 0));
  return lacks.map((id) => sourceOf(city, id));
}

/** All that it takes lies in store, or is left where somebody still hunts. */
export const canHave = (city: City, need: Readonly<Record<string, number>>): boolean =>
  !groundsLeaving(city, need).some((ground) => isOutgrown(city, ground));
