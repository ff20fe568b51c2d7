import { pineGeometry, roundTreeGeometry } from '../../art/models/scenery';
import { BAZAAR_SECTOR, CITY_RADII, polarPoint, SPOKE_ANGLES } from '../../core/map/layout';
import { zoneDist } from '../../core/map/zonegeo';
import { seededRandom } from '../../core/rand';
import type { CityView } from '../city';
import { neededParts } from '../grown';
import type { DecoItem } from '../types';
import { instancedDeco } from './deco';
import { FOOTPATH } from './gardenplan';
import { type RoadTest, roadTest } from './onroad';
import { shadeNearby } from './wilds';

/** The trees that stand from the start: those of the city, and woods on the horizon. */

const SPAN = 308;
/** Metres from the centre between which woods stand on the plain. */
const FAR_WOODS = [300, 560] as const;

/** Woods on the plain around the land, thinner toward the haze, so that nobody looks into nothing. */
function farWoods({ zones, isle }: CityView, onRoad: RoadTest, pines: DecoItem[], rounds: DecoItem[]): void {
  if (isle) return;
  const rng = seededRandom(43);
  const open = zones.filter((zone) => !zone.front && zone.belt === undefined);
  for (let i = 0; i < 520; i++) {
    const angle = 2 * Math.PI * rng();
    const radius = FAR_WOODS[0] + (FAR_WOODS[1] - FAR_WOODS[0]) * rng() ** 1.2;
    const [cx, cz] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    // In groups: single trees look strewn.
    for (let n = 2 + Math.floor(4 * rng()); n > 0; n--) {
      const x = cx + 18 * (rng() - 0.5);
      const z = cz + 18 * (rng() - 0.5);
      const tree = { x, z, s: 1.1 + 0.9 * rng(), r: 6 * rng() };
      const list = rng() < 0.75 ? pines : rounds;
      if (Math.max(Math.abs(x), Math.abs(z)) < SPAN || onRoad(x, z)) continue;
      if (open.every((zone) => zoneDist(zone, x, z) > 6)) list.push(tree);
    }
  }
}

/** Two circles of trees between the blocks of the city; the inner one is where people sit. */
function plantCity(view: CityView, rng: () => number, rounds: DecoItem[]): void {
  const { coreR, ring2R } = CITY_RADII;
  const { a0, a1 } = BAZAAR_SECTOR;
  const apart = (a: number, b: number): number => Math.abs(((a - b + 540) % 360) - 180);
  for (let i = 0; i < 90; i++) {
    const angle = 360 * rng();
    const radius = i % 2 ? 25 + rng() : coreR - 2.2 + 0.8 * rng();
    if (SPOKE_ANGLES.some((a) => apart(a, angle) < 9) || apart(FOOTPATH, angle) < 6) continue;
    if (radius > ring2R && angle > a0 - 2 && angle < a1 + 2) continue;
    const [x, z] = polarPoint(radius, angle);
    rounds.push({ x, z, s: 0.6 + 0.3 * rng(), r: 6 * rng() });
    if (radius < ring2R) view.town.cityTrees.push([x, z]);
  }
}

export function buildScatter(view: CityView, rng: () => number): void {
  const onRoad = roadTest(view.zones);
  const pines: DecoItem[] = [];
  const rounds: DecoItem[] = [];
  farWoods(view, onRoad, pines, rounds);
  if (view.realm) neededParts().buildTimeless(view);
  plantCity(view, rng, rounds);
  if (pines.length) shadeNearby(view, instancedDeco(view, pineGeometry(), pines));
  instancedDeco(view, roundTreeGeometry(), rounds);
}
