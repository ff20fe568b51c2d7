/*
 * Builds the whole starting state of a city from a seed and a world number. The state is complete
 * before any hero is made, because `newHero` reads its plots, heroes, clock and generator and
 * takes ids from it. World 0 then gets its founders and a first log line, while world 1 is
 * returned without either. The same seed and world give the same draws in the same order.
 */
import { tList } from '../i18n';
import { PLOT_SLOTS, polarPoint } from '../map/layout';
import { rand } from '../rand';
import { cityZones, type Zone } from '../tables/zones';
import type { City, Plot, ZoneState } from '../types/city';
import { DRILL_VERSION, ECO_VERSION, GEO_VERSION, HOME_RAID_DELAY, QUEST_VERSION } from './city';
import { newHero } from './hero';
import { line, pushLog } from './log';

/** A city on its first day. */

const RIVALS = [
  { rating: 1000, color: 0xd05040 },
  { rating: 1060, color: 0x4080d0 },
  { rating: 1120, color: 0x60b070 },
  { rating: 980, color: 0xd0a040 },
] as const;

/**
 * One plot for each slot of the map, each its own object so that changing one leaves the rest
 * alone. Index 0 holds the town hall at level 1; a null type marks an empty plot.
 */
function newPlots(): Plot[] {
  return PLOT_SLOTS.map((_, i) =>
    i === 0 ? { type: 'townhall', level: 1, revenue: 0, builtAt: 0 } : { type: null, level: 0, revenue: 0, builtAt: 0 },
  );
}

/**
 * Zones that cost nothing are open from the start. The first boss timer is 0.6 of the usual
 * interval: 100 would give 60.
 */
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

/** The classes of the heroes with whom a city begins. */
export const FOUNDERS = ['warrior', 'ranger', 'mage'] as const;

/** A new city: world 0 with its three founders, world 1 empty. The seed is a 32-bit whole number. */
export function newCity(seed: number, world: 0 | 1 = 0, lastSave = 0): City {
  // The rivals' names are read once and stored in the city as plain text, so they stay in the
  // language of the day it was made. A list that is too short leaves a rival with an empty name.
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
  // World 1 leaves here with its generator still at the seed and its next id still 1.
  if (world) return city;
  // Each founder is pushed before the next is made, so that names don't clash. The draws run
  // trait, name, distance, angle; another order would give other founders from the same seed.
  // Distance lies between 5 and 7, and the clock at 0 gives them the founders' note.
  for (const cls of FOUNDERS) {
    const hero = newHero(city, 1, cls);
    const radius = 5 + rand(city) * 2;
    [hero.x, hero.z] = polarPoint(radius, rand(city) * 360);
    city.heroes.push(hero);
  }
  pushLog(city, line('game.state.founded'), 'good');
  return city;
}
