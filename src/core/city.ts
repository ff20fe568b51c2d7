import { newHero } from './hero';
import { t, tList } from './i18n';
import { COMMONS_PLOT, PLOT_SLOTS, polarPoint } from './layout';
import { pushLog } from './log';
import { rand } from './rand';
import type { City, Plot, ZoneState } from './types/city';
import { cityZones, type Zone } from './zones';

/** Numbering of the tutorial's goals, of the zones' geometry and of the economy's repairs in a record. */
export const QUEST_VERSION = 2;
export const GEO_VERSION = 6;
export const ECO_VERSION = 1;
export const DRILL_VERSION = 1;

/** Seconds before the first raid on a home city. */
export const HOME_RAID_DELAY = 900;

const RIVALS = [
  { rating: 1000, color: 0xd05040 },
  { rating: 1060, color: 0x4080d0 },
  { rating: 1120, color: 0x60b070 },
  { rating: 980, color: 0xd0a040 },
] as const;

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
export function buildingLevel(city: City, kind: string): number {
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
export function plotOfKind(city: City, kind: string): number {
  return city.plots.findIndex((plot) => plot.type === kind);
}

/** The hero homes outside the core can be lived in once the home city has its Commons. */
export function districtOpen(city: City): boolean {
  return !isRealm(city) && (city.plots[COMMONS_PLOT]?.level ?? 0) >= 1;
}

function newPlots(): Plot[] {
  return PLOT_SLOTS.map((_, i) =>
    i === 0 ? { type: 'townhall', level: 1, revenue: 0, builtAt: 0 } : { type: null, level: 0, revenue: 0, builtAt: 0 },
  );
}

function newZone(zone: Zone): ZoneState {
  return {
    unlocked: zone.unlockCost === 0,
    bossTimer: zone.bossEvery * 0.6,
    bounty: 0,
    kills: 0,
    bossKills: 0,
    spawnTimer: 0,
  };
}

/** A new city: world 0 with its three founders, world 1 empty. The seed is a 32-bit whole number. */
export function newCity(seed: number, world: 0 | 1 = 0, lastSave = 0): City {
  const names = tList('game.state.rivals');
  const city: City = {
    v: 1,
    ...(world ? { world } : {}),
    rng: seed,
    bell: true,
    bellSet: true,
    time: 0,
    treasury: 500,
    taxRate: 0.1,
    priceMul: 1,
    plots: newPlots(),
    zones: cityZones({ world }).map(newZone),
    heroes: [],
    monsters: [],
    nextId: 1,
    immigrateTimer: 25,
    income: { tax: 0, shop: 0, service: 0, spent: 0, upkeep: 0 },
    incomeHist: [],
    minuteTimer: 60,
    totals: { tax: 0, shop: 0, service: 0, kills: 0, bosses: 0, deaths: 0, arrived: 0, left: 0 },
    fameBonus: 0,
    log: [],
    edicts: {},
    cd: {},
    arena: {
      season: 1,
      timer: 600,
      rating: 1000,
      wins: 0,
      losses: 0,
      rivals: RIVALS.map((rival, i) => ({ name: names[i] ?? '', ...rival })),
      last: null,
      pending: false,
      picks: [],
    },
    raid: { timer: world ? 420 : HOME_RAID_DELAY, active: false, count: 0, stolen: 0, zone: 0, wave: 0 },
    worldBoss: {
      timer: 1500,
      active: false,
      id: -1,
      contrib: {},
      kills: 0,
      kind: 0,
      mech: 0,
      shield: 0,
      enraged: false,
    },
    lastSave,
    tutorial: 0,
    relics: {},
    goods: {},
    offers: {},
    ads: {},
    missions: { list: [], timer: 60, done: 0, failed: 0, deaths: 0, gold: 0, last: [] },
    achievements: {},
    col: { kills: {}, cls: {}, tt: [] },
    cosm: { own: [], sel: {} },
    projects: {},
    projB: {},
    legends: [],
    lair: { timer: 1000, id: -1, zone: 0, grow: 0, bounty: 0 },
    questV: QUEST_VERSION,
    geoV: GEO_VERSION,
    ecoV: ECO_VERSION,
    drillV: DRILL_VERSION,
    cityEvent: null,
    eventTimer: world ? 300 : 900,
  };
  if (world) return city;
  for (const cls of ['warrior', 'ranger', 'mage']) {
    const hero = newHero(city, 1, cls);
    const radius = 5 + rand(city) * 2;
    [hero.x, hero.z] = polarPoint(radius, rand(city) * 360);
    city.heroes.push(hero);
  }
  pushLog(city, t('game.state.founded'), 'good');
  return city;
}
