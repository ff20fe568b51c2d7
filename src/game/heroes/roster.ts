import { rootOf } from '../../core/formulas/formulas';
import { CITY_RADII, GATE_ANGLES, polarPoint } from '../../core/map/layout';
import { leavesFor } from '../../core/tables/errands';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';

/** Who is free to go, and where teams leave the land. */

/**
 * Free for a mission, a march, a dungeon run or another venture, or to fight this moment. Whoever has set out for another city
 * is on his way, though he is still to be seen at the gate; whoever is sold finishes his errand and begins no other.
 */
export function heroAvailable(hero: Hero): boolean {
  const { state, mis, raid, dig, goal, hurt, sale } = hero;
  if (state === 'dead' || state === 'gone' || state === 'away' || sale?.go) return false;
  return mis === undefined && raid === undefined && !dig && hurt === undefined && leavesFor('journey', goal);
}

/** Another lord has paid for him, or is about to. */
export const isSold = ({ sale }: Hero): boolean => Boolean(sale?.o || sale?.go);

/** All are to be home when the New Age begins. */
export const staysHome = (city: City): boolean => rootOf(city).dusk === 1;

export function heroOf(city: City, id: number): Hero | undefined {
  for (const hero of city.heroes) if (hero.id === id) return hero;
  return undefined;
}

/** Outside the wall, on the road by which teams leave the land and come back to it. */
export const LAND_ROAD = GATE_ANGLES[1];

export const LAND_ROAD_LENGTH = 20;

export const gatePoint: Point = polarPoint(CITY_RADII.wallR + LAND_ROAD_LENGTH, LAND_ROAD);
