/*
 * Works out what a place on the map does for a city and finds ground for new ones. A point becomes
 * a list of trait ids, siteEffect folds these into one SiteFx, and siteCache keeps both under the
 * coordinates; placeFx chooses between that way and the founding places of the New Realm. For new
 * cities, siteCheck names the first reason against a hex, and pickSite tries random hexes and
 * keeps the one with the most room.
 */
import { t } from '../i18n';
import { percent } from '../math';
import type { City } from '../types/city';
import { regionAt } from './regions';
import { riverDistance } from './rivers';
import {
  climateValue,
  hexAt,
  hexCenter,
  hexKey,
  hexRing,
  hexSite,
  inBuildBounds,
  landHeight,
  MAP_H,
  MAP_W,
} from './terrain';

/** Where cities may stand, and what their place on the map does for them. */

export interface SiteFx {
  /**
   * Factors with 1 as neutral, except lv, happy and def, which are added and start at 0.
   */
  tax: number;
  xp: number;
  build: number;
  upkeep: number;
  migr: number;
  loot: number;
  raidN: number;
  raidT: number;
  out: number;
  inn: number;
  warp: number;
  boss: number;
  siegeN: number;
  siegeT: number;
  steal: number;
  lv: number;
  happy: number;
  def: number;
}
export type FxKey = keyof SiteFx;
export type FxChange = readonly [key: FxKey, value: number];
export interface SiteTrait {
  readonly id: string;
  readonly icon: string;
  readonly soil: boolean;
  readonly plus: FxChange;
  readonly minus: FxChange;
}

export const SITE_FX_DEFAULTS: Readonly<SiteFx> = {
  tax: 1,
  xp: 1,
  build: 1,
  upkeep: 1,
  migr: 1,
  loot: 1,
  raidN: 1,
  raidT: 1,
  out: 1,
  inn: 1,
  warp: 1,
  boss: 1,
  siegeN: 1,
  siegeT: 1,
  steal: 1,
  lv: 0,
  happy: 0,
  def: 0,
};
export const ADDITIVE_EFFECTS: ReadonlySet<FxKey> = new Set(['lv', 'happy', 'def']);
/**
 * Used for display alone, where a change of these counts as good when it lowers them.
 */
const LESS_IS_BETTER: ReadonlySet<FxKey> = new Set([
  'build',
  'upkeep',
  'loot',
  'raidN',
  'out',
  'warp',
  'siegeN',
  'steal',
]);

const trait = (id: string, icon: string, soil: boolean, plus: FxChange, minus: FxChange): SiteTrait => ({
  id,
  icon,
  soil,
  plus,
  minus,
});
/**
 * The first change helps and the second hurts by the measure of fxText: out 0.85 is a gain, raidT
 * 0.8 a loss. A point has one of the soil traits, chosen by climate, beside whichever others
 * apply.
 */
export const SITE_TRAITS: readonly SiteTrait[] = [
  trait('coast', '🌊', false, ['tax', 1.12], ['loot', 1.2]),
  trait('river', '🏞️', false, ['migr', 1.25], ['build', 1.1]),
  trait('foothill', '⛰️', false, ['build', 0.85], ['upkeep', 1.15]),
  trait('hills', '🗻', false, ['def', 0.12], ['migr', 0.85]),
  trait('cross', '🧭', false, ['lv', 2], ['tax', 0.94]),
  trait('forest', '🌲', true, ['xp', 1.08], ['raidN', 1.25]),
  trait('meadow', '🌾', true, ['happy', 5], ['def', -0.06]),
  trait('steppe', '🐎', true, ['out', 0.85], ['raidT', 0.8]),
  trait('desert', '🏜️', true, ['inn', 1.25], ['happy', -6]),
];
const TRAIT_BY_ID: Readonly<Record<string, SiteTrait>> = Object.fromEntries(SITE_TRAITS.map((s) => [s.id, s]));

/** Founding places of the New Realm. */
const spot = (id: string, icon: string, fx: FxChange) => ({
  id,
  icon,
  name: t(`data.spot.${id}.name`),
  bonus: t(`data.spot.${id}.bonus`, { pct: percent(Math.abs(fx[1] - 1)) }),
  fx,
});
export const REALM_SPOTS = [
  spot('coast', '🌊', ['tax', 1.1]),
  spot('mountain', '⛰️', ['build', 0.8]),
  spot('forest', '🌲', ['xp', 1.1]),
  spot('pass', '🌀', ['warp', 0.7]),
] as const;

/**
 * Changes fx in place, so callers pass a fresh copy of the defaults. Factors multiply: river and
 * foothill together give build 1.1 × 0.85 = 0.935.
 */
export function changeFx(fx: SiteFx, [key, value]: FxChange): void {
  if (ADDITIVE_EFFECTS.has(key)) fx[key] += value;
  else fx[key] *= value;
}

export function siteEffect(ids: readonly string[], table: Readonly<Record<string, SiteTrait>> = TRAIT_BY_ID): SiteFx {
  const fx = { ...SITE_FX_DEFAULTS };
  for (const id of ids) {
    const row = table[id];
    // Ids that the table doesn't know have no effect.
    if (!row) continue;
    changeFx(fx, row.plus);
    changeFx(fx, row.minus);
  }
  return fx;
}

// Which traits a point has

function probe(x: number, y: number, limit: number, test: (px: number, py: number) => boolean): boolean {
  // Rings of 16 points, 2 apart; the turn by radius keeps the points of successive rings off the
  // same rays. A limit of 18 means at most 9 × 16 = 144 tests, and the point itself isn't tested.
  for (let radius = 2; radius <= limit; radius += 2) {
    for (let k = 0; k < 16; k++) {
      const a = (k / 16) * 2 * Math.PI + 0.37 * radius;
      if (test(x + radius * Math.cos(a), y + radius * Math.sin(a))) return true;
    }
  }
  return false;
}
const onMap = (x: number, y: number): boolean => x >= 0 && y >= 0 && x <= MAP_W && y <= MAP_H;

function computeSiteTraits(x: number, y: number): string[] {
  const traits: string[] = [];
  // Off the map counts as sea here, while the other probes ignore points outside.
  if (probe(x, y, 18, (px, py) => !onMap(px, py) || landHeight(px, py) < 0)) traits.push('coast');
  if (riverDistance(x, y, 12) <= 12) traits.push('river');
  if (probe(x, y, 24, (px, py) => onMap(px, py) && landHeight(px, py) > 0.42)) traits.push('foothill');
  if (landHeight(x, y) > 0.27) traits.push('hills');
  const region = regionAt(x, y);
  const border = (px: number, py: number) => onMap(px, py) && landHeight(px, py) >= 0 && regionAt(px, py) !== region;
  if (probe(x, y, 12, border)) traits.push('cross');
  const climate = climateValue(x, y);
  // Just one climate trait is added: -0.2 gives desert, -0.1 steppe, 0 meadow, 0.2 forest.
  traits.push(climate < -0.16 ? 'desert' : climate < -0.04 ? 'steppe' : climate > 0.17 ? 'forest' : 'meadow');
  return traits;
}

interface KnownSite {
  readonly traits: readonly string[];
  readonly fx: SiteFx;
}

const siteCache = new Map<string, KnownSite>();

/** Spares whoever knows them already the long way over all rivers of the map. */
export function knowSite(x: number, y: number, traits: readonly string[]): KnownSite {
  // Stores the given traits without comparing them with the map, replacing an older entry for the
  // same point.
  const site = { traits, fx: siteEffect(traits) };
  if (siteCache.size > 400) siteCache.clear();
  siteCache.set(`${x},${y}`, site);
  return site;
}

const siteAt = (x: number, y: number): KnownSite =>
  siteCache.get(`${x},${y}`) ?? knowSite(x, y, computeSiteTraits(x, y));
export const siteTraits = (x: number, y: number): readonly string[] => siteAt(x, y).traits;
export const siteFx = (x: number, y: number): SiteFx => siteAt(x, y).fx;

type PlaceRecord = City['site'];

function spotFx(id: string): SiteFx {
  const fx = { ...SITE_FX_DEFAULTS };
  const row = REALM_SPOTS.find((place) => place.id === id);
  if (row) changeFx(fx, row.fx);
  return fx;
}

const placeCache = new WeakMap<object, Readonly<SiteFx>>();
/** What a stored place does: a point of the map, or a founding place of the New Realm. */
export function placeFx(place: PlaceRecord): Readonly<SiteFx> {
  if (!place) return SITE_FX_DEFAULTS;
  // Kept per record object, so a place changed in situ would keep its old effects; a move needs a
  // new object.
  let fx = placeCache.get(place);
  if (!fx) {
    fx = place.spot === undefined ? siteFx(place.x, place.y) : spotFx(place.spot);
    placeCache.set(place, fx);
  }
  return fx;
}

/** Roads are shorter from some places, and longer into others. */
export function tripFactor(from: PlaceRecord, to: PlaceRecord, staying: boolean): number {
  // From steppe to desert and staying: 0.85 × 1.25 = 1.0625. Without staying the destination
  // doesn't count.
  return (from ? placeFx(from).out : 1) * (staying && to ? placeFx(to).inn : 1);
}

export function fxText(key: FxKey, value: number): { text: string; good: boolean } {
  // A tax of 1.12 shows as + and 12, a def of -0.06 as − and 6, while lv and happy show their
  // plain amount.
  const n = ADDITIVE_EFFECTS.has(key) ? value : value - 1;
  const amount = key === 'lv' || key === 'happy' ? Math.abs(n) : Math.round(Math.abs(n) * 100);
  return {
    text: t(`world.fx.${key}`, { s: n > 0 ? '+' : '−', n: amount }),
    good: LESS_IS_BETTER.has(key) ? n < 0 : n > 0,
  };
}
export const siteTraitName = (id: string) => t(`world.site.${id}`);
export const siteTraitText = (x: number, y: number): string =>
  siteTraits(x, y)
    .map((id) => `${TRAIT_BY_ID[id]?.icon ?? ''} ${siteTraitName(id)}`)
    .join(', ');

// Places for new cities

type SiteRefusal = 'bounds' | 'water' | 'coast' | 'mountain' | 'near';
type Taken = ReadonlySet<number> | readonly { x: number; y: number }[];

export function occupiedHexes(cities: readonly { x: number; y: number }[]): Set<number> {
  return new Set(
    cities.map(({ x, y }) => {
      const { q, r } = hexAt(x, y);
      return hexKey(q, r);
    }),
  );
}
/**
 * A list is turned into keys on each call, so a loop does better to pass a ready set, as pickSite
 * does.
 */
const asKeys = (taken: Taken): ReadonlySet<number> =>
  taken instanceof Set ? taken : occupiedHexes(taken as { x: number; y: number }[]);
const ringHas = (q: number, r: number, n: number, keys: ReadonlySet<number>): boolean =>
  hexRing(q, r, n).some(([hq, hr]) => keys.has(hexKey(hq, hr)));

/** Nothing for a good city site, else what is wrong with it. */
export function siteCheck(q: number, r: number, taken: Taken): SiteRefusal | null {
  const { x, y } = hexCenter(q, r);
  // Fractions are refused before hexSite is asked. The order of the tests decides which reason is
  // given when several apply.
  if (!Number.isInteger(q) || !Number.isInteger(r) || !inBuildBounds(x, y)) return 'bounds';
  const site = hexSite(q, r);
  if (site.cls === 'water' || site.e < 0) return 'water';
  if (site.e < 0.012) return 'coast';
  if (!site.ok) return 'mountain';
  const keys = asKeys(taken);
  // The hex itself and the six around it must be free, which leaves at least one free hex between
  // two cities.
  return ringHas(q, r, 0, keys) || ringHas(q, r, 1, keys) ? 'near' : null;
}

function siteRoom(q: number, r: number, keys: ReadonlySet<number>): number {
  // Expects rings 0 and 1 to be free, as siteCheck has made sure; 4 means that rings 2 and 3 are
  // free too.
  if (ringHas(q, r, 2, keys)) return 2;
  return ringHas(q, r, 3, keys) ? 3 : 4;
}

/** A free place for a new city: near others, but with room around it. */
export function pickSite(
  cities: readonly { x: number; y: number }[],
  random: () => number,
): { x: number; y: number } | null {
  const keys = occupiedHexes(cities);
  let best: { q: number; r: number; room: number } | null = null;
  // Stops after ten good hexes or 3000 tries. The first city goes to the middle of the home
  // continent; later ones are tried 3 to 11 hexes from a random city, and from try 2000 on across
  // home and far lands alike.
  for (let n = 0, good = 0; n < 3000 && good < 10; n++) {
    let hex: { q: number; r: number };
    if (!cities.length) hex = hexAt(1000 * (0.2 + random() * 0.6), 1000 * (0.2 + random() * 0.6));
    else if (n >= 2000) hex = hexAt(3000 * (0.03 + random() * 0.94), 1000 * (0.06 + random() * 0.88));
    else {
      const near = cities[Math.floor(random() * cities.length)] as { x: number; y: number };
      const { q, r } = hexAt(near.x, near.y);
      const ring = hexRing(q, r, 3 + Math.floor(random() * 9));
      const [hq, hr] = ring[Math.floor(random() * ring.length)] as [number, number];
      hex = { q: hq, r: hr };
    }
    if (siteCheck(hex.q, hex.r, keys)) continue;
    good++;
    const room = siteRoom(hex.q, hex.r, keys);
    if (!best || room > best.room) best = { ...hex, room };
    // Nothing beats 4, so the search can end.
    if (room === 4) break;
  }
  if (!best) return null;
  const { x, y } = hexCenter(best.q, best.r);
  return { x: Math.round(x * 10) / 10, y: Math.round(y * 10) / 10 };
}
