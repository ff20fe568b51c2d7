import { frontier } from '../../core/formulas/cityrules';
import { CITY_RADII, PLOT_SLOTS } from '../../core/map/layout';
import { PI, wrapAngle } from '../../core/math';
import { called } from '../../core/said';
import { line, pushLog } from '../../core/state/log';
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
export const raidGround = (city: City): Zone | undefined => cityZones(city)[raidZone(city, frontier(city))];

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

/** Plots of the watchtowers that raids pass now. */
export const towersInReach = (city: City): number[] =>
  city.plots.flatMap(({ type, level }, plot) =>
    type === 'tower' && level > 0 && seesRaids(city, plot, level) ? plot : [],
  );

/** Raids may come from another side now: tells how many of those that have seen them so far see them no more. */
export function tellBlind(city: City, seeing: readonly number[]): void {
  if (seeing.length === 0) return;
  const still = towersInReach(city);
  const n = seeing.filter((plot) => !still.includes(plot)).length;
  if (n > 0) pushLog(city, line('def.log.blind', { zone: called(raidGround(city)), n }), 'bad');
}
