import type { MechRecord } from '../../art/figures/mech/record';
import { inDepths } from '../../core/tables/depths';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { mechShieldRegen } from '../../game/heroes/mechstate';
import type { CityView } from '../city';
import { pitSink } from '../monsters/monsters';
import type { HeroFigure } from '../types';
import { digSite } from './herodig';

/** Heroes who own a machine ride it wherever they can be seen. */

/** How much bigger a hero of his level is. */
export const heroSize = ({ level }: Hero): number => 1 + Math.min(0.3, 0.008 * (level - 1));

/** Null for the many who walk on their own feet. */
export function stepMech(
  view: CityView,
  city: City,
  hero: Hero,
  figure: HeroFigure,
  moving: boolean,
  seated: boolean,
  arriving: boolean,
  dt: number,
): MechRecord | null {
  const { mech } = hero;
  const { mechs } = view;
  if (!mechs || (!mech && !mechs.map.has(hero.id))) return null;
  const height = figure.lift - pitSink(view, hero.zone, figure.x, figure.z);
  const shown = !figure.away && !arriving && !figure.veil;
  const asleep = hero.state === 'busy' && hero.goal.k === 'sleep';
  const rides = !figure.dead && !seated && !figure.inside && !asleep;
  const vein = moving ? undefined : figure.vein;
  const { x: atX, z: atZ } = figure;
  mechs.dig(hero.id, vein ? digSite(vein, atX, atZ) : null, inDepths(atX, atZ));
  // A machine of the fifth mark takes wing for long ways.
  const [x = figure.x, z = figure.z] = moving ? hero.path.slice(-2) : [];
  const way = Math.hypot(x - figure.x, z - figure.z);
  const one = mechs.step(hero.id, mech ?? null, shown, rides, figure, dt, height, heroSize(hero), figure.body3, way);
  mechs.shield(hero.id, mechShieldRegen(city, hero), dt);
  return one;
}
