import { housingCap } from '../../core/formulas/cityrules';
import { buildingLevel, isRealm, livingHeroes } from '../../core/state/city';
import { newHero } from '../../core/state/hero';
import { firstName } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { immigrantChance, immigrantLevel } from './economy';

/** Travellers who come to the inn while the lord is away, and wait there for his leave. */

/** After half a day they travel on. */
const PATIENCE = 43_200;
const BEDS = 2;
const NAME_TRIES = 3;

const innTakesGuests = (city: City): boolean => !isRealm(city) && buildingLevel(city, 'inn') >= 1;

/** How many travellers can wait. */
export const innQueueSize = (city: City): number => (innTakesGuests(city) ? BEDS + buildingLevel(city, 'inn') : 0);

/** Newcomers never outdo the better half of those who live here. */
function travellerLevel(city: City): number {
  const levels = city.heroes.filter(({ state }) => state !== 'gone').map(({ level }) => level);
  levels.sort((a, b) => a - b);
  const middle = levels[Math.floor(levels.length / 2)] ?? 1;
  return Math.min(immigrantLevel(city), Math.max(1, middle - 1));
}

function newTraveller(city: City, queue: readonly Hero[]): Hero {
  const known = new Set(queue.map(({ name }) => firstName(name)));
  let hero = newHero(city, travellerLevel(city));
  for (let n = 0; n < NAME_TRIES && known.has(firstName(hero.name)); n++) hero = newHero(city, travellerLevel(city));
  return hero;
}

/** Whoever has waited too long travels on. */
export function innDepartures(city: City): void {
  if (!city.innQ) return;
  city.innQ = city.innQ.filter(({ joined }) => city.time - joined <= PATIENCE);
  if (city.innQ.length === 0) delete city.innQ;
}

/** Adds those who come in that many seconds; gives their number. */
export function innArrivals(city: City, dt: number): number {
  const size = innQueueSize(city);
  if (size === 0 || city.wall?.shut) return 0;
  innDepartures(city);
  const queue = city.innQ ?? [];
  const living = livingHeroes(city);
  const free = Math.max(0, Math.min(size, housingCap(city) - living) - queue.length);
  const arrivals = (city.innF ?? 0) + (dt * immigrantChance(city)) / (40 + living);
  const n = Math.min(free, Math.floor(arrivals));
  const rest = Math.floor(arrivals) >= free ? 0 : Math.floor((arrivals % 1) * 100) / 100;
  for (let i = 0; i < n; i++) queue.push(newTraveller(city, queue));
  if (queue.length > 0) city.innQ = queue;
  else delete city.innQ;
  if (rest > 0) city.innF = rest;
  else delete city.innF;
  return n;
}
