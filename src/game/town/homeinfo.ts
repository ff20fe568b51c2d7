import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';

/** Who lives in a house of his own. */

/** The plot of the house in which a hero lives, -1 without one. */
export function homeIndexOf(city: City, hero: Hero): number {
  for (const plot in city.homes) if (city.homes[plot]?.r.includes(hero.id)) return Number(plot);
  return -1;
}

const HOME_HAPPY = 5;

/** How much happier a house of his own makes a hero. */
export function homeHappiness(city: City): number {
  for (const plot in city.homes) if ((city.plots[Number(plot)]?.level ?? 0) > 0) return HOME_HAPPY;
  return 0;
}
