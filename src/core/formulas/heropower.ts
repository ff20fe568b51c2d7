import { heroAtk, heroMaxHp } from '../state/hero';
import { heroClass } from '../tables/classes';
import type { City } from '../types/city';
import type { Hero } from '../types/hero';
import { heroHitTakenMul } from './formulas';

/** How strong a hero is. */

/** Damage per second of his plain attacks. */
export function heroDps(city: City, hero: Hero): number {
  const cls = heroClass(hero);
  return (heroAtk(city, hero) * (1 + (cls?.crit ?? 0))) / (cls?.cd ?? 1);
}

/** The base of skills, combos and healing: quick weapons strike weakly, but their bearers' skills don't. */
export const abilityAtk = (city: City, hero: Hero): number => heroAtk(city, hero) / (heroClass(hero)?.cd ?? 1);

/** The number shown with ⚡ for so much damage per second. It grows in proportion to attack. */
export const powerOf = (dps: number): number => Math.round(40 * dps);
export const heroPower = (city: City, hero: Hero): number => powerOf(heroDps(city, hero));

/** What he deals times what he withstands: the order of hero lists, and the measure of a duel. */
export const heroScore = (city: City, hero: Hero): number =>
  (heroDps(city, hero) * heroMaxHp(city, hero)) / heroHitTakenMul(city, hero);
