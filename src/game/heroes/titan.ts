import { TITAN_MAX } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';

/** Titan gear comes from great foes and from the alliance's shop, one level after another. */

const canGrow = ({ state, titan }: Hero): boolean => state !== 'gone' && (titan ?? 0) < TITAN_MAX;

export function byPower(city: City, heroes: readonly Hero[]): Hero[] {
  return heroes
    .map((hero) => ({ hero, power: heroPower(city, hero) }))
    .sort((a, b) => b.power - a.power || a.hero.id - b.hero.id)
    .map(({ hero }) => hero);
}

/** Who gets titan gear: the hero asked for when he can still use it, else the strongest who can. */
export function titanHeir(city: City, id = -1): Hero | undefined {
  const open = city.heroes.filter(canGrow);
  return open.find((hero) => hero.id === id) ?? byPower(city, open)[0];
}

/** Gives the hero's new level. */
export function raiseTitan(hero: Hero, levels: number): number {
  return (hero.titan = Math.min(TITAN_MAX, (hero.titan ?? 0) + levels));
}
