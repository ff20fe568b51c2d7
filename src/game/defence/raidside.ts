import { lastOpenZone } from '../../core/formulas/cityrules';
import { CITY_RADII, PLOT_SLOTS } from '../../core/map/layout';
import { PI, wrapAngle } from '../../core/math';
import { towerRange } from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';

/** From which side raids come, and which watchtowers they pass. */

/** Zones with tougher monsters send none of them: the next one below does. */
export function raidZone(city: City, index: number): number {
  const zones = cityZones(city);
  while (index > 0 && zones[index]?.hpX) index--;
  return index;
}

/** The ground from which raids come now. */
export const raidGround = (city: City): Zone | undefined => cityZones(city)[raidZone(city, lastOpenZone(city))];

/** The side of the city to which its raiders come, in degrees. */
export const raidSide = ({ road, angle }: Zone): number => road ?? angle;

/** Its guards go so many times their range along the wall, to either side. */
const PATROL = 5;

/** Whether the guards of a watchtower there come to this side of the wall, in degrees. */
export function guardsWall(plot: number, level: number, degrees: number): boolean {
  const turn = wrapAngle(((degrees - (PLOT_SLOTS[plot]?.a ?? 0)) * PI) / 180);
  return CITY_RADII.wallR * Math.abs(turn) <= PATROL * towerRange(level);
}

/** Whether the guards of a watchtower there come to the gate that raiders attack now. */
export function seesRaids(city: City, plot: number, level = 1): boolean {
  const ground = raidGround(city);
  return ground !== undefined && guardsWall(plot, level, raidSide(ground));
}
