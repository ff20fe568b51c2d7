import type { City, Territory } from '../types/city';
import { ADDITIVE_EFFECTS, changeFx, type FxKey, SITE_FX_DEFAULTS, type SiteFx } from './sites';
import { HEX_CACHE, hexKey, hexSite, SITE_HEXES, type TerrainClass } from './terrain';

/** What the land around a city holds, what is built on it, and what both do for the city. */

interface Resource {
  readonly id: string;
  readonly icon: string;
  readonly fx: FxKey;
  readonly per: number;
  readonly cap: number;
}
const resource = (id: string, icon: string, fx: FxKey, per: number, cap: number): Resource => ({
  id,
  icon,
  fx,
  per,
  cap,
});
export const RESOURCES: readonly Resource[] = [
  resource('grain', '🌾', 'happy', 1, 5),
  resource('wood', '🪵', 'build', 0.98, 0.9),
  resource('fish', '🐟', 'migr', 1.05, 1.25),
  resource('horse', '🐎', 'out', 0.97, 0.85),
  resource('gold', '💰', 'tax', 1.02, 1.1),
  resource('iron', '🔷', 'def', 0.02, 0.1),
  resource('salt', '🧂', 'upkeep', 0.97, 0.85),
  resource('gem', '💎', 'xp', 1.02, 1.1),
];
export const RESOURCE_BY_ID: Readonly<Record<string, Resource>> = Object.fromEntries(RESOURCES.map((r) => [r.id, r]));

/** What may lie in the ground of each terrain; an entry listed twice is twice as likely. */
const TERRAIN_RESOURCES: Readonly<Partial<Record<TerrainClass, readonly string[]>>> = {
  hills: ['gold', 'iron', 'gold', 'gem'],
  mountain: ['iron', 'gem'],
  forest: ['wood'],
  grass: ['grain'],
  meadow: ['grain', 'horse'],
  steppe: ['horse', 'salt'],
  desert: ['salt'],
};

export interface Improvement {
  readonly id: string;
  readonly icon: string;
  /** Resources that each level yields. */
  readonly units: Readonly<Record<string, number>>;
  readonly fit: readonly TerrainClass[];
  readonly coast?: boolean;
  /** Resources of its hex that it opens up. */
  readonly boost?: readonly string[];
}
export const IMPROVEMENTS: readonly Improvement[] = [
  { id: 'market', icon: '🏪', units: { gold: 1 }, fit: ['grass', 'meadow'] },
  { id: 'mine', icon: '⛏️', units: { salt: 0.5, wood: 0.5 }, fit: ['hills'], boost: ['gold', 'iron', 'gem'] },
  { id: 'port', icon: '⚓', units: { fish: 1, gold: 0.5 }, fit: [], coast: true, boost: ['fish'] },
  { id: 'lumber', icon: '🪓', units: { wood: 1 }, fit: ['forest'], boost: ['wood'] },
  { id: 'tower', icon: '🗼', units: { iron: 1 }, fit: ['steppe', 'desert', 'hills'] },
  { id: 'stud', icon: '🐴', units: { horse: 1 }, fit: ['steppe', 'meadow'], boost: ['horse'] },
  { id: 'grove', icon: '🌳', units: { grain: 0.5, gem: 0.5 }, fit: ['meadow', 'forest'], boost: ['grain'] },
];
export const IMPROVEMENT_BY_ID: Readonly<Record<string, Improvement>> = Object.fromEntries(
  IMPROVEMENTS.map((row) => [row.id, row]),
);
export const isImprovementId = (id: string): boolean => Object.hasOwn(IMPROVEMENT_BY_ID, id);

/** How much of its yield an improvement gives on a terrain; null where it can't stand. */
export function improvementFit(kind: Improvement, cls: TerrainClass, coast: boolean): number | null {
  if (cls === 'water' || cls === 'mountain' || cls === 'snow') return null;
  if (kind.coast) return coast ? 1 : null;
  return kind.fit.includes(cls) ? 1 : 0.5;
}

/** Castle levels that each open one more place for an improvement. */
const SLOT_HALLS = [3, 5, 7, 9] as const;
export const improvementSlots = (hall: number): number => SLOT_HALLS.filter((least) => hall >= least).length;
export const improvementSlotsNextHall = (hall: number): number => SLOT_HALLS.find((least) => least > hall) ?? 0;

// What lies where

/** The same number from 0 up to 1 for a hex on every device. */
export function hexHash(q: number, r: number, n = 0): number {
  let h = Math.imul(q, 668_265_261) ^ Math.imul(r, 374_761_393) ^ Math.imul(n + 1, 2_654_435_761) ^ 1_592_600_081;
  h = Math.imul(h ^ (h >>> 15), 2_246_822_507);
  h = Math.imul(h ^ (h >>> 13), 3_266_489_909);
  return ((h ^ (h >>> 16)) >>> 0) / 4_294_967_296;
}

function findResource(q: number, r: number): string | null {
  const { cls, coast } = hexSite(q, r);
  const kinds = TERRAIN_RESOURCES[cls];
  if (!kinds) return null;
  const u = hexHash(q, r);
  if (coast && u < 0.12) return 'fish';
  return u < 0.24 ? (kinds[Math.floor(hexHash(q, r, 1) * kinds.length)] ?? null) : null;
}

const resourceCache = new Map<number, string | null>();
export function hexResource(q: number, r: number): string | null {
  const key = hexKey(q, r);
  let found = resourceCache.get(key);
  if (found === undefined) {
    found = findResource(q, r);
    if (resourceCache.size > HEX_CACHE) resourceCache.clear();
    resourceCache.set(key, found);
  }
  return found;
}

// A city's land

type Land = Territory | null | undefined;
export type Built = NonNullable<City['tes']>;
/** As other lords know of it. */
export type Seen = readonly Pick<Built[number], 'i' | 'id' | 'lv'>[];

interface Tile {
  q: number;
  r: number;
  cls: TerrainClass;
  coast: boolean;
}

/** The hex behind an index of a city's land. */
export function siteTile(land: Land, i: number): Tile | null {
  const hex = SITE_HEXES[i];
  if (!hex || land?.q === undefined || land.r === undefined) return null;
  const [q, r] = [land.q + hex[0], land.r + hex[1]];
  const { cls, coast } = hexSite(q, r);
  return { q, r, cls, coast };
}

/** The city's own hex is no tile to build on. */
export const siteOwnsTile = (land: Land, i: number): boolean => i > 0 && Boolean(land?.own.includes(i));

export function tileResources(land: Land): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const i of land?.own ?? []) {
    const tile = siteTile(land, i);
    const id = tile && hexResource(tile.q, tile.r);
    if (id) counts[id] = (counts[id] ?? 0) + 1;
  }
  return counts;
}

/** What the improvements on a city's own tiles yield, by resource. */
export function improvementOutput(land: Land, improvements: Seen): Record<string, number> {
  const output: Record<string, number> = {};
  for (const { i, id, lv } of improvements) {
    const kind = isImprovementId(id) ? IMPROVEMENT_BY_ID[id] : undefined;
    const tile = siteOwnsTile(land, i) ? siteTile(land, i) : null;
    const fit = kind && tile && improvementFit(kind, tile.cls, tile.coast);
    if (!fit) continue;
    for (const unit in kind.units) output[unit] = (output[unit] ?? 0) + (kind.units[unit] ?? 0) * lv * fit;
    const lode = hexResource(tile.q, tile.r);
    if (lode && kind.boost?.includes(lode)) output[lode] = (output[lode] ?? 0) + 1;
  }
  return output;
}

export function resourceEffect({ fx, per, cap }: Resource, n: number): number {
  if (ADDITIVE_EFFECTS.has(fx)) return Math.min(cap, per * n);
  return per < 1 ? Math.max(cap, per ** n) : Math.min(cap, per ** n);
}

export function siteEffects(land: Land, improvements: Seen = []): SiteFx {
  const fx = { ...SITE_FX_DEFAULTS };
  const tiles = tileResources(land);
  const output = improvementOutput(land, improvements);
  for (const row of RESOURCES) {
    const n = (tiles[row.id] ?? 0) + (output[row.id] ?? 0);
    if (n > 0) changeFx(fx, [row.fx, resourceEffect(row, n)]);
  }
  return fx;
}

/** Adds one record of effects to another. */
export function applyEffects(base: SiteFx, effects: Readonly<Partial<SiteFx>>): void {
  for (const key in effects) changeFx(base, [key as FxKey, effects[key as FxKey] as number]);
}
