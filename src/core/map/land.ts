import { isHuntBoss } from '../calendar';
import { named } from '../said';
import { HUNT_BOSS, isAllianceBossTier, MAP_BOSSES, type MapBoss, mapBossModel } from '../tables/mapboss';
import type { Territory } from '../types/city';
import { hexClass, hexDist, hexKey, hexRing, SITE_HEXES } from './terrain';

/** Whose land is whose on the world map, and the bosses that stand on it. */

/** A city as the world data lists it. */
export interface WorldCity {
  readonly id: number;
  readonly q: number;
  readonly r: number;
  /** Castle level. */
  readonly hall: number;
  readonly ally?: number;
  /** Nobody plays it: it holds nothing but its own place. */
  readonly bare?: boolean;
  /** Cities it has beaten: their banners hang on its wall until then. */
  readonly sp?: readonly { readonly id: number; readonly until: number }[];
}

export interface Claim {
  own: number;
  /** All who dispute the hex, its holder among them. */
  con?: number[];
  /** Those whose claim hangs as a banner on another's wall. */
  lost?: number[];
}
export type SpoilPair = readonly [holder: number, defeated: number];

/** Castles at which a city's land grows by a ring of hexes. */
const LAND_HALLS = [4, 7] as const;
const territoryRadius = (hall: number): number => 1 + LAND_HALLS.filter((least) => hall >= least).length;
/** How many hexes it has at most from each of those castles on, and how far it reaches before and after. */
export const LAND_GROWTH = LAND_HALLS.map((hall) => {
  const radius = territoryRadius(hall);
  return { hall, hexes: 1 + 3 * radius * (radius + 1) };
});
export const LAND_REACH = [0, ...LAND_HALLS].map(territoryRadius);
const strength = (city: WorldCity): number => (city.hall > 0 ? city.hall : 1);
const idsOf = (cities: readonly WorldCity[]): number[] => cities.map(({ id }) => id).sort((a, b) => a - b);

/** The cities nearest to each hex that lies in anybody's reach. */
function nearestCities(cities: readonly WorldCity[]): Map<number, WorldCity[]> {
  const near = new Map<number, { ring: number; cities: WorldCity[] }>();
  for (const city of cities) {
    const radius = city.bare ? 0 : territoryRadius(city.hall);
    for (let ring = 0; ring <= radius; ring++) {
      for (const [q, r] of hexRing(city.q, city.r, ring)) {
        if (hexClass(q, r) === 'water') continue;
        const key = hexKey(q, r);
        const known = near.get(key);
        if (!known || ring < known.ring) near.set(key, { ring, cities: [city] });
        else if (ring === known.ring) known.cities.push(city);
      }
    }
  }
  return new Map([...near].map(([key, hex]) => [key, hex.cities]));
}

function settle(cities: readonly WorldCity[], gap: number): { winner: WorldCity; contested: boolean } {
  const winner = cities.reduce((best, city) => {
    const lead = strength(city) - strength(best);
    return lead > 0 || (lead === 0 && city.id < best.id) ? city : best;
  });
  const contested = cities.some(
    (city) =>
      city !== winner &&
      (city.ally === undefined || city.ally !== winner.ally) &&
      strength(winner) - strength(city) < gap,
  );
  return { winner, contested };
}

function claimOf(cities: readonly WorldCity[], gap: number, spoils: ReadonlySet<string>): Claim {
  const { winner, contested } = settle(cities, gap);
  if (!contested) return { own: winner.id };
  const losers = cities.filter((city) => cities.some((other) => spoils.has(`${other.id}>${city.id}`)));
  if (!losers.length || losers.length === cities.length) return { own: winner.id, con: idsOf(cities) };
  const others = cities.filter((city) => !losers.includes(city));
  const rest = settle(others, gap);
  return { own: rest.winner.id, ...(rest.contested ? { con: idsOf(others) } : {}), lost: idsOf(losers) };
}

/** The lead in Castle levels that settles a dispute. */
export const LAND_LEAD = 3;

/** Who holds each hex, by hex key. A lead of `gap` Castle levels settles a dispute. */
export function territoryMap(
  cities: readonly WorldCity[],
  gap: number = LAND_LEAD,
  spoils: readonly SpoilPair[] = [],
): Map<number, Claim> {
  const banners = new Set(spoils.map(([holder, defeated]) => `${holder}>${defeated}`));
  return new Map([...nearestCities(cities)].map(([key, near]) => [key, claimOf(near, gap, banners)]));
}

/** Neighbours of whom one has the other's banner on his wall. */
export function spoilPairs(cities: readonly WorldCity[], now: number): SpoilPair[] {
  const byId = new Map(cities.map((city) => [city.id, city]));
  const pairs = new Map<string, SpoilPair>();
  for (const city of cities) {
    for (const { id, until } of city.sp ?? []) {
      const beaten = byId.get(id);
      if (!beaten || id === city.id || until <= now) continue;
      const reach = territoryRadius(city.hall) + territoryRadius(beaten.hall);
      if (hexDist(city.q, city.r, beaten.q, beaten.r) <= reach) pairs.set(`${city.id}>${id}`, [city.id, id]);
    }
  }
  return [...pairs.values()].sort((a, b) => a[0] - b[0] || a[1] - b[1]);
}

/** How many hexes that two cities dispute are the winner's alone, once the other's banner hangs on his wall. */
export function spoilHexes(cities: readonly WorldCity[], now: number, winner: number, beaten: number): number {
  const loser = cities.find(({ id }) => id === beaten);
  if (!loser) return 0;
  // Nobody farther away has a part in its land.
  const reach = 2 * Math.max(...LAND_REACH);
  const near = cities.filter(({ q, r }) => hexDist(q, r, loser.q, loser.r) <= reach);
  // His own banner comes back to him.
  const banners = spoilPairs(near, now).filter(([holder, defeated]) => holder !== beaten || defeated !== winner);
  const claims = territoryMap(near, LAND_LEAD, [...banners, [winner, beaten]]).values();
  return [...claims].filter(({ own, con, lost }) => own === winner && !con && lost?.includes(beaten)).length;
}

export type SiteLand = Territory & { q: number; r: number };

/** One city's part of the map: indices into `SITE_HEXES`. */
export function siteHexes(map: ReadonlyMap<number, Claim>, { id, q, r }: Pick<WorldCity, 'id' | 'q' | 'r'>): SiteLand {
  const own: number[] = [];
  const con: number[] = [];
  const won: number[] = [];
  SITE_HEXES.forEach(([dq, dr], i) => {
    const claim = map.get(hexKey(q + dq, r + dr));
    if (claim?.con?.includes(id)) con.push(i);
    else if (claim?.own === id && !claim.con) {
      own.push(i);
      if (claim.lost) won.push(i);
    }
  });
  return { q, r, own, ...(con.length ? { con } : {}), ...(won.length ? { won } : {}) };
}

/** The land of every city, by its id. */
export function landOfCities(cities: readonly WorldCity[], now: number): Map<number, SiteLand> {
  const map = territoryMap(cities, LAND_LEAD, spoilPairs(cities, now));
  return new Map(cities.map((city) => [city.id, siteHexes(map, city)]));
}

const isHexNumber = (v: unknown): v is number => Number.isInteger(v) && Math.abs(v as number) <= 1000;

function tileList(list: unknown): number[] {
  if (!Array.isArray(list)) return [];
  const tiles = list.filter((i): i is number => Number.isInteger(i) && i >= 0 && i < SITE_HEXES.length);
  return [...new Set(tiles)].sort((a, b) => a - b);
}

/** A land record from outside in its normal form, or nothing for a broken one. */
export function normSiteLand(record: unknown): SiteLand | null {
  if (typeof record !== 'object' || record === null) return null;
  const { q, r, own, con, won } = record as Record<string, unknown>;
  if (!isHexNumber(q) || !isHexNumber(r)) return null;
  const contested = tileList(con);
  const held = tileList(own).filter((i) => !contested.includes(i));
  if (held[0] !== 0 && !contested.includes(0)) held.unshift(0);
  const taken = tileList(won).filter((i) => held.includes(i));
  return {
    q,
    r,
    own: held,
    ...(contested.length ? { con: contested } : {}),
    ...(taken.length ? { won: taken } : {}),
  };
}

// Bosses

/** What bosses that come for one occasion lack: they neither heal nor rage nor wander, and carry no trophies. */
const OCCASIONAL = { regen: 0, rage: 0, still: true, march: 1, loot: 0, titan: 0, mats: {}, ally: 0, fame: 0 };
const NO_BAR = { relic: '', minHp: 0, minAtk: 0 };

/** The boss behind a tier: one of the map's own, an alliance's, or the boar of the hunt. */
export function mapBoss(tier: number): MapBoss {
  const model = mapBossModel(tier);
  const row = MAP_BOSSES.find((boss) => boss.tier === model) ?? (MAP_BOSSES[0] as MapBoss);
  if (isHuntBoss(tier)) {
    const boar = { mon: HUNT_BOSS, ...named('data.hunt.boar'), icon: '🐗', hitMins: 0, killMins: 0 };
    return { ...row, ...OCCASIONAL, ...NO_BAR, ...boar, tier, fights: 0, bite: 0.7, cleave: 2, cd: 2 };
  }
  if (!isAllianceBossTier(tier)) return row;
  const gang = { ...named(`data.aboss.${model}`), hitMins: 60, killMins: 150, fights: 1.5, bite: 2.7 };
  return { ...row, ...OCCASIONAL, ...NO_BAR, ...gang, tier };
}
