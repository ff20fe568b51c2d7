/*
 * Scatters named region centres over the map and assigns points to the nearest one. placeRegions
 * draws the home regions first, then the far ones, and keeps the count of the first in homeCount;
 * regionAt depends on this order, since an index below homeCount means a home region. The list is
 * built once, and hexRegion caches the answer for whole hexes.
 */
import { mulberry32 } from '../rand';
import { fbm } from './noise';
import { HEX_CACHE, hexCenter, hexKey, MAP_UNIT, terrainHeight } from './terrain';

/** The lands of the map and their names. */

export interface Region {
  readonly name: string;
  readonly x: number;
  readonly y: number;
}

const OPENINGS = 'Ar Bel Dor Er Gal Is Kor Lun Mar Nev Or Ras Sel Tar Ul Var Zan Ked Fen Hal Kar Tol Yar Esk'.split(
  ' ',
);
const MIDDLES = 'dor mir ven ia ath eth ova ur is en ara os un ira hal mar ess iye'.split(' ');
const ENDINGS = ['', '', '', 'ya', 'ion', 'ar', 'an', 'el'];
const REGION_NAME_PARTS = [OPENINGS, MIDDLES, ENDINGS] as const;

const HOME_REGIONS = 14;
const ALL_REGIONS = 64;
let homeCount = 0;

function drawName(draw: () => number, taken: ReadonlySet<string>): string {
  let name = '';
  // After twenty taken names the last one is used even though it is a duplicate.
  for (let n = 0; n < 20; n++) {
    name = REGION_NAME_PARTS.map((parts) => parts[Math.floor(draw() * parts.length)]).join('');
    if (!taken.has(name)) break;
  }
  return name;
}

function placeRegions(): readonly Region[] {
  const regions: Region[] = [];
  const names = new Set<string>();
  const tryAt = (draw: () => number, x: number, y: number, homeOnly: boolean) => {
    // A refused place draws no name, so the distance and height limits also steer which random
    // numbers later regions get.
    if (regions.some((r) => Math.hypot(r.x - x, r.y - y) < 175)) return;
    const height = terrainHeight(x, y, homeOnly);
    if (height < 0.05 || height > 0.42) return;
    const name = drawName(draw, names);
    names.add(name);
    regions.push({ name, x, y });
  };
  const near = mulberry32(-1627238103);
  for (let n = 0; n < 4000 && regions.length < HOME_REGIONS; n++) {
    const x = 60 + near() * 880;
    tryAt(near, x, 60 + near() * 880, true);
  }
  homeCount = regions.length;
  const far = mulberry32(757994749);
  for (let n = 0; n < 8000 && regions.length < ALL_REGIONS; n++) {
    const x = 1000 + far() * 1940;
    tryAt(far, x, 60 + far() * 880, false);
  }
  return regions;
}

let placed: readonly Region[] | null = null;
/** Placed on first use: most pages never open the map. */
export function regionList(): readonly Region[] {
  placed ??= placeRegions();
  return placed;
}

function nearest(x: number, y: number, count: number): number {
  const list = regionList();
  let [best, least] = [0, Number.POSITIVE_INFINITY];
  for (let i = 0; i < count; i++) {
    const region = list[i];
    if (!region) break;
    const d = (region.x - x) ** 2 + (region.y - y) ** 2;
    if (d < least) [best, least] = [i, d];
  }
  return best;
}

/** The place of a point's region in the list. */
export function regionAt(x: number, y: number): number {
  const nx = x / MAP_UNIT;
  const ny = y / MAP_UNIT;
  // Shifting the point by noise before the search makes the borders wavy instead of straight.
  const wx = x + 45 * fbm(5 * nx + 70.1, 5 * ny + 3.7, 3);
  const wy = y + 45 * fbm(5 * nx - 31.9, 5 * ny + 88.2, 3);
  // regionList() also sets homeCount, which the next line reads. The shifted point can land
  // nearest to a far region; land of the home continent then falls back to a home one.
  const found = nearest(wx, wy, regionList().length);
  if (found < homeCount || x > 1000 || terrainHeight(x, y, true) < 0) return found;
  return nearest(wx, wy, homeCount);
}

const regionCache = new Map<number, number>();
export function hexRegion(q: number, r: number): number {
  const key = hexKey(q, r);
  let region = regionCache.get(key);
  if (region === undefined) {
    const { x, y } = hexCenter(q, r);
    region = regionAt(x, y);
    // Emptied as a whole when too big; lost entries are simply computed again.
    if (regionCache.size > HEX_CACHE) regionCache.clear();
    regionCache.set(key, region);
  }
  return region;
}
