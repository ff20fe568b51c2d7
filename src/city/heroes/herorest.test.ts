/*
 * Seats a hero before a house of a given level and checks the place that porchSpot works out. The
 * castle is taken to stand at the origin, so distances and directions are measured from there.
 */
import { Group } from 'three';
import { expect, it } from 'vitest';
import { isHomeLot, PLOT_SLOTS, polarPoint } from '../../core/map/layout';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { CityView } from '../city';
import { loadGrown } from '../grown';
import type { HeroFigure } from '../types';
import { porchSpot } from './herorest';

await loadGrown();

const LOT = PLOT_SLOTS.findIndex((_, i) => isHomeLot(i));
const [px, pz] = polarPoint(PLOT_SLOTS[LOT]?.r ?? 0, PLOT_SLOTS[LOT]?.a ?? 0);

/** As the city stands its houses: the porch looks to the castle. */
function standing(): CityView {
  const group = new Group();
  group.position.set(px, 0, pz);
  // Turns the house's own +x toward the origin: a house at x = 10, z = 0 gets a yaw of pi.
  group.rotation.y = Math.atan2(pz, -px);
  // porchSpot gives null for a house whose group has no parent, so it needs one here.
  new Group().add(group);
  return { town: { plots: Object.assign([], { [LOT]: { group } }) } } as unknown as CityView;
}

function sit(level: number, seat: number, build = false) {
  const city = newCity(7);
  city.plots[LOT] = {
    type: 'home',
    level,
    revenue: 0,
    builtAt: 0,
    ...(build && { build: { to: 2, left: 9 } }),
  } as never;
  const hero = newHero(city, 5);
  Object.assign(hero, { state: 'busy', goal: { k: 'porch', plot: LOT, seat } });
  return porchSpot(standing(), city, hero, { body3: 'human' } as HeroFigure);
}

it.each([
  ['a cottage', 1, 0],
  ['a timber house', 2, 2],
  ['the balcony of a manor', 3, 3],
])('whoever sits before %s looks to the castle', (_name, level, seat) => {
  const spot = sit(level, seat);
  if (!spot) throw new Error('nowhere to sit');
  expect(Math.hypot(spot.x, spot.z)).toBeLessThan(Math.hypot(px, pz));
  // Figures face +x at a heading of 0 and turn toward -z.
  const toCastle = -(Math.cos(spot.face) * spot.x - Math.sin(spot.face) * spot.z) / Math.hypot(spot.x, spot.z);
  // This is the cosine between his gaze and the way to the castle; 0.85 allows about 32 degrees to
  // either side.
  expect(toCastle).toBeGreaterThan(0.85);
  expect(spot.up).toBe(spot.fy > 1);
});

it('nobody sits before a house that is being rebuilt', () => expect(sit(1, 0, true)).toBeNull());
