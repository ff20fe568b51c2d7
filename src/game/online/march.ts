import { randRange } from '../../core/rand';
import { leaveGround } from '../../core/state/hero';
import { firstName } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { gatePoint } from '../heroes/roster';
import { squareSpot, walkTo } from '../land/routing';
import { withCity } from '../step/withcity';

/** Heroes who leave for other cities and far places, and how they come home. */

export const namesOf = (heroes: readonly { readonly name: string }[]): string =>
  heroes.map(({ name }) => firstName(name)).join(', ');

export const isLiving = ({ state }: Hero): boolean => state !== 'dead' && state !== 'gone';

/** How far from the gate's middle a traveller comes into sight. */
const GATE_SPREAD = 1.5;

/** A traveller comes into sight on the road before the gate. */
export function appearAtGate(city: City, hero: Hero): void {
  hero.x = gatePoint[0] + randRange(city, -GATE_SPREAD, GATE_SPREAD);
  hero.z = gatePoint[1] + randRange(city, -GATE_SPREAD, GATE_SPREAD);
  hero.state = 'town';
}

/** Sends a hero out of the gate on a trip. */
export function setOut(city: City, hero: Hero, trip: number): void {
  hero.raid = trip;
  hero.goal = { k: 'raid', id: trip };
  leaveGround(hero);
  const x = gatePoint[0] + randRange(city, -1, 1);
  const z = gatePoint[1] + randRange(city, -1, 1);
  withCity(city, () => walkTo(hero, x, z));
}

/** A hero whose trip is over walks to the square; one who was away appears before the gate. */
export function comeHome(city: City, hero: Hero): void {
  if (hero.state === 'away') appearAtGate(city, hero);
  hero.goal = { k: 'idle' };
  withCity(city, () => walkTo(hero, ...squareSpot(city)));
}

/** Wounds a hero until a time; an older, longer wound stays. */
export function wound(hero: Hero, until: number): void {
  if (until > 0) hero.hurt = Math.max(hero.hurt ?? 0, until);
}
