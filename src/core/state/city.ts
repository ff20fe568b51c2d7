import { COMMONS_PLOT } from '../map/layout';
import type { BuildingId } from '../tables/buildings';
import type { City } from '../types/city';

/** Numbering of the tutorial's goals, of the zones' geometry and of the economy's repairs in a record. */
export const QUEST_VERSION = 3;
export const GEO_VERSION = 8;
export const ECO_VERSION = 1;
export const DRILL_VERSION = 1;

/** Seconds before the first raid on a home city. */
export const HOME_RAID_DELAY = 1800;

export function isRealm(city: Pick<City, 'world'>): boolean {
  return city.world === 1;
}

function findLevel({ plots }: City, kind: string): number {
  let level = 0;
  for (const plot of plots) if (plot.type === kind && plot.level > level) level = plot.level;
  return level;
}

let cityEdition = 0;

/**
 * The levels of buildings, and what they and the city's treasures give its heroes, are asked thousands of times between
 * two changes. Whoever builds, tears down, finds a relic or carries out an order says so here.
 */
export function cityChanged(): void {
  cityEdition++;
}
export const editionOf = (): number => cityEdition;

interface Levels {
  readonly levels: Map<string, number>;
  edition: number;
}
const knownLevels = new WeakMap<City, Levels>();
let heldCity: City | null = null;
let heldLevels: Map<string, number> | null = null;

/** Within a world step the rules needn't search the plots for a level. The step holds its city, and lets go of it. */
export function holdLevels(city: City | null): void {
  heldCity = city;
  if (!city) return;
  const known = knownLevels.get(city) ?? { levels: new Map<string, number>(), edition: -1 };
  if (known.edition !== cityEdition) {
    known.levels.clear();
    known.edition = cityEdition;
    knownLevels.set(city, known);
  }
  heldLevels = known.levels;
}

/** The level of the highest building of a kind, 0 when the city has none. */
export function buildingLevel(city: City, kind: BuildingId): number {
  if (city !== heldCity || !heldLevels) return findLevel(city, kind);
  let level = heldLevels.get(kind);
  if (level === undefined) {
    level = findLevel(city, kind);
    heldLevels.set(kind, level);
  }
  return level;
}

export function hallLevel(city: City): number {
  return city.plots[0]?.level ?? 0;
}

/** The first plot with a building of that kind, -1 when there is none. */
export function plotOfKind(city: City, kind: BuildingId): number {
  return city.plots.findIndex((plot) => plot.type === kind);
}

/** The hero homes outside the core can be lived in once the home city has its Commons. */
export function districtOpen(city: City): boolean {
  return !isRealm(city) && (city.plots[COMMONS_PLOT]?.level ?? 0) >= 1;
}

/** The city, and its New Realm if there is one. */
export const citiesOf = (root: City): readonly City[] => (root.realm ? [root, root.realm] : [root]);
export const sumOf = (root: City, value: (city: City) => number): number =>
  citiesOf(root).reduce((sum, city) => sum + value(city), 0);

/** Heroes who live in the city, the fallen included. */
export function livingHeroes(city: City): number {
  let n = 0;
  for (const hero of city.heroes) if (hero.state !== 'gone') n++;
  return n;
}
