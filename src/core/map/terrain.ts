/*
 * Computes height and climate for points of the map from noise, then samples both per hex to tell
 * what ground it has and whether a city may stand there. Some heights need to know the home
 * continent's lakes, and the first such call finishes the whole home survey; surveyHome lets a
 * caller do that work ahead in small steps. Both ways share the height array and the row counter,
 * so no row is measured twice. Hex results are cached, which holds only as long as a point keeps
 * its height.
 */
import { smoothstep } from '../math';
import { fbm, ridgedNoise } from './noise';

/** The world map: a round home continent in the west and a long land reaching east, under a grid of hexes. */

export const MAP_W = 3000;
export const MAP_H = 1000;
export const MAP_UNIT = 1000;
export const HOME_GRID = 256;
export const HOME_CELL = MAP_UNIT / HOME_GRID;

/** Smooth steps that also fall. */
const ramp = (from: number, to: number, v: number): number =>
  from < to ? smoothstep(from, to, v) : 1 - smoothstep(to, from, v);

function relief(a: number, b: number): { p: number; g: number } {
  const mask = ramp(0, 0.28, fbm(1.7 * a + 40.2, 1.7 * b - 3.3, 3));
  const ridge = mask > 0 ? ridgedNoise(4.6 * a + 3.1, 4.6 * b + 9.4, 5) : 0;
  return { p: fbm(11 * a + 7.7, 11 * b - 2.2, 3), g: 1.05 * mask * ridge ** 3 };
}

/**
 * e must not be negative, since a negative number to the power 0.6 is NaN. Callers also cap it at
 * 1, where the rise is 0.24 plus 0.04 * p.
 */
const rise = (e: number, p: number): number => 0.24 * e ** 0.6 + 0.04 * e * p;

/** The eastern land, with its rounded end and open water along the map's edges. */
function stripValue(a: number, b: number, y: number, home: number, u: number): number {
  const width = 0.45 + 0.15 * ramp(0.7, 1.25, a);
  const n2 = Math.abs(b - 0.5) / width;
  const k = (a - 2.5) / 0.52;
  const d = k > 0 ? (k ** 3.4 + n2 ** 3.4) ** (2 / 3.4) : n2 * n2;
  // u already contains -0.7 * home, so this swaps the round continent's falloff for the strip's
  // own d and keeps the same noise.
  let f = u + 0.7 * (home - d);
  const edge = Math.min(y, MAP_H - y);
  if (edge < 90) f -= 0.9 * ramp(90, 0, edge) * ramp(0.5, 0.62, a);
  return f;
}

/** Height of the land; below 0 is water. */
export function terrainHeight(x: number, y: number, homeOnly: boolean): number {
  const nx = x / MAP_UNIT;
  const ny = y / MAP_UNIT;
  const a = nx + 0.1 * fbm(2.6 * nx + 11.3, 2.6 * ny + 7.1, 3);
  const b = ny + 0.1 * fbm(2.6 * nx - 5.7, 2.6 * ny + 19.9, 3);
  const home = ((a - 0.5) / 0.52) ** 2 + ((b - 0.5) / 0.45) ** 2;
  const u = 0.8 * fbm(3.1 * a, 3.1 * b, 6) + 0.36 - 0.7 * home;
  // With homeOnly set, the code below never gets to isLakeside. That matters because isLakeside
  // needs homeGrid, which calls back into this function with homeOnly set; reaching it from there
  // would recurse without end.
  const only = homeOnly || a <= 0.5;
  if (only && u <= 0) return u;
  const f = only ? 0 : stripValue(a, b, y, home, u);
  if (u <= 0) {
    // Keeps the home lakes open: f can be above 0 there, and the eastern land would fill them.
    if (isLakeside(x, y)) return u;
    if (f <= 0) return f;
  }
  const { p, g } = relief(a, b);
  if (u > 0) {
    const t = rise(Math.min(1, u / 0.35), p) + g * ramp(0, 0.1, u);
    if (only) return t;
    const n = Math.max(0, Math.min(1, f / 0.35));
    return Math.max(t, Math.min(rise(n, p) + g * ramp(0, 0.1, u), 0.25));
  }
  // v is 1 at the home shore and 0 from u = -0.12 outward. At 1 the mountains vanish and the
  // height is capped at 0.25, the same cap the eastern share has in the branch above, so the two
  // lands meet at u = 0 without a step.
  const v = ramp(-0.12, 0, u);
  const t = rise(Math.min(1, f / 0.35), p) + g * ramp(0, 0.1, f) * (1 - v);
  return t - v * Math.max(0, t - 0.25);
}

export const landHeight = (x: number, y: number): number => terrainHeight(x, y, false);

/** Dry to lush: decides desert, steppe, grass, meadow and forest. */
export function climateValue(x: number, y: number): number {
  const nx = x / MAP_UNIT;
  const ny = y / MAP_UNIT;
  // Both pieces give -0.175 at nx = 1, so they join there. The wave then climbs to 0.175 at nx = 2
  // and is back at -0.175 at nx = 3.
  const g = nx <= 1 ? 0.35 * (0.5 - nx) : -0.175 * Math.cos(Math.PI * (nx - 1));
  return 1.1 * fbm(2.4 * nx + 101.7, 2.4 * ny + 50.3, 4) + g + 0.15 * (0.5 - ny);
}

interface HomeGrid {
  h: Float32Array;
  sea: Uint8Array;
}
const homeHeights = new Float32Array(HOME_GRID * HOME_GRID);
let surveyed = 0;
let grid: HomeGrid | null = null;

function surveyRow(): void {
  const row = surveyed++;
  for (let col = 0; col < HOME_GRID; col++) {
    homeHeights[row * HOME_GRID + col] = terrainHeight((col + 0.5) * HOME_CELL, (row + 0.5) * HOME_CELL, true);
  }
}

/** Measures the home continent row by row; whoever needs it meanwhile does the rest. */
export function* surveyHome(): Generator<void> {
  while (surveyed < HOME_GRID) {
    surveyRow();
    yield;
  }
}

/** Heights of the home continent, and which of its water is open sea. */
export function homeGrid(): HomeGrid {
  if (grid) return grid;
  while (surveyed < HOME_GRID) surveyRow();
  grid = { h: homeHeights, sea: floodSea(homeHeights) };
  return grid;
}

/**
 * Spreads from the four borders through cells below 0 that share a side; water it does not reach
 * is a lake. Cells are marked before they are pushed, so none is stacked twice.
 */
function floodSea(h: Float32Array): Uint8Array {
  const sea = new Uint8Array(h.length);
  const stack: number[] = [];
  const last = HOME_GRID - 1;
  const visit = (i: number) => {
    if (sea[i] || (h[i] as number) >= 0) return;
    sea[i] = 1;
    stack.push(i);
  };
  for (let k = 0; k < HOME_GRID; k++) {
    for (const i of [k, last * HOME_GRID + k, k * HOME_GRID, k * HOME_GRID + last]) visit(i);
  }
  for (let i = stack.pop(); i !== undefined; i = stack.pop()) {
    const col = i % HOME_GRID;
    if (col > 0) visit(i - 1);
    if (col < last) visit(i + 1);
    if (i >= HOME_GRID) visit(i - HOME_GRID);
    if (i < last * HOME_GRID) visit(i + HOME_GRID);
  }
  return sea;
}

/** A lake of the home continent, or its shore. */
function isLakeside(x: number, y: number): boolean {
  if (x < 0 || y < 0 || x >= MAP_UNIT || y >= MAP_UNIT) return false;
  const { h, sea } = homeGrid();
  const col = Math.floor(x / HOME_CELL);
  const row = Math.floor(y / HOME_CELL);
  const at = row * HOME_GRID + col;
  if ((h[at] as number) < 0) return !sea[at];
  // A land cell is lake shore only if the whole block of nine lies on the grid, holds no sea and
  // has water in it. One sea cell is enough to refuse it.
  let lake = false;
  for (let dr = -1; dr <= 1; dr++) {
    for (let dc = -1; dc <= 1; dc++) {
      const [r, c] = [row + dr, col + dc];
      if (r < 0 || c < 0 || r >= HOME_GRID || c >= HOME_GRID) return false;
      const i = r * HOME_GRID + c;
      if (sea[i]) return false;
      lake ||= (h[i] as number) < 0;
    }
  }
  return lake;
}

// Hexes

const HEX_SIZE = 8;
export const HEX_W = HEX_SIZE * Math.sqrt(3);
type Hex = readonly [q: number, r: number];
export const HEX_DIRS: readonly Hex[] = [
  [1, 0],
  [1, -1],
  [0, -1],
  [-1, 0],
  [-1, 1],
  [0, 1],
];

export const hexCenter = (q: number, r: number): { x: number; y: number } => ({ x: HEX_W * (q + r / 2), y: 12 * r });
/**
 * Unique only while q and r stay within -1024 to 1023: r = 1024 would give the key of (q + 1,
 * -1024). For example, (1, -2) becomes 1025 * 2048 + 1022 = 2100222.
 */
export const hexKey = (q: number, r: number): number => (q + 1024) * 2048 + (r + 1024);
export const hexDist = (q1: number, r1: number, q2: number, r2: number): number =>
  (Math.abs(q1 - q2) + Math.abs(r1 - r2) + Math.abs(q1 + r1 - q2 - r2)) / 2;

export function hexAt(x: number, y: number): { q: number; r: number } {
  const fq = ((Math.sqrt(3) / 3) * x - y / 3) / HEX_SIZE;
  const fr = ((2 / 3) * y) / HEX_SIZE;
  let [q, r] = [Math.round(fq), Math.round(fr)];
  const s = Math.round(-fq - fr);
  const [dq, dr, ds] = [Math.abs(q - fq), Math.abs(r - fr), Math.abs(s + fq + fr)];
  // Rounded q, r and s must add up to 0, so the one rounded furthest is rebuilt from the others.
  // With fq 0.45 and fr 0.4 they round to 0, 0 and -1, and q becomes 1. If s is furthest off
  // nothing is done, as it is not returned.
  if (dq > dr && dq > ds) q = -r - s;
  else if (dr > ds) r = -q - s;
  return { q: q || 0, r: r || 0 };
}

const tenth = (v: number): number => Math.round(v * 10) / 10;
export function snapHex(x: number, y: number): { q: number; r: number; x: number; y: number } {
  const { q, r } = hexAt(x, y);
  const centre = hexCenter(q, r);
  return { q, r, x: tenth(centre.x), y: tenth(centre.y) };
}

export function hexRing(q: number, r: number, n: number): [number, number][] {
  if (n === 0) return [[q, r]];
  const ring: [number, number][] = [];
  // Starts at the corner from which HEX_DIRS, taken in their order, lead once around and back, so
  // that order matters here. A ring has 6 * n hexes.
  let [hq, hr] = [q - n, r + n];
  for (const [dq, dr] of HEX_DIRS) {
    for (let k = 0; k < n; k++) {
      ring.push([hq, hr]);
      hq += dq;
      hr += dr;
    }
  }
  return ring;
}

/** A city's own hex and the three rings around it. */
export const SITE_HEXES: readonly Hex[] = [0, 1, 2, 3].flatMap((n) => hexRing(0, 0, n));

export type TerrainClass =
  'water' | 'snow' | 'mountain' | 'hills' | 'desert' | 'steppe' | 'forest' | 'grass' | 'meadow';
interface HexTerrain {
  cls: TerrainClass;
  e: number;
}

/** What a cache of hexes may hold before it starts anew. */
export const HEX_CACHE = 60_000;
const terrainCache = new Map<number, HexTerrain>();

function classOf(land: number, height: number, climate: number): TerrainClass {
  if (land < 4) return 'water';
  if (height > 0.6) return 'snow';
  if (height > 0.42) return 'mountain';
  if (height > 0.27) return 'hills';
  if (climate < -0.16) return 'desert';
  if (climate < -0.04) return 'steppe';
  if (climate > 0.17) return 'forest';
  return climate > 0.06 ? 'grass' : 'meadow';
}

function hexTerrain(q: number, r: number): HexTerrain {
  const key = hexKey(q, r);
  const known = terrainCache.get(key);
  if (known) return known;
  const { x, y } = hexCenter(q, r);
  const e = landHeight(x, y);
  let [height, climate, land] = [e, climateValue(x, y), e >= 0 ? 1 : 0];
  for (let k = 0; k < 6; k++) {
    const px = x + 4.8 * Math.cos((k * Math.PI) / 3);
    const py = y + 4.8 * Math.sin((k * Math.PI) / 3);
    const h = landHeight(px, py);
    height += h;
    climate += climateValue(px, py);
    if (h >= 0) land++;
  }
  // The class comes from the mean of seven samples, but e is the height of the centre alone, which
  // is why hexSite tests both.
  const terrain = { cls: classOf(land, height / 7, climate / 7), e };
  if (terrainCache.size > HEX_CACHE) terrainCache.clear();
  terrainCache.set(key, terrain);
  return terrain;
}

export const hexClass = (q: number, r: number): TerrainClass => hexTerrain(q, r).cls;

/** Lowest and highest land that a city can stand on. */
export const ELEV_LOW = 0.012;
export const ELEV_HIGH = 0.42;
/**
 * The limits are written out, 20 in from each edge, and do not follow MAP_W and MAP_H.
 */
export const inBuildBounds = (x: number, y: number): boolean => x >= 20 && x <= 2980 && y >= 20 && y <= 980;

export function hexSite(q: number, r: number): { cls: TerrainClass; e: number; coast: boolean; ok: boolean } {
  const { cls, e } = hexTerrain(q, r);
  const { x, y } = hexCenter(q, r);
  const dry = cls !== 'water' && cls !== 'mountain' && cls !== 'snow';
  return {
    cls,
    e,
    coast: cls !== 'water' && HEX_DIRS.some(([dq, dr]) => hexClass(q + dq, r + dr) === 'water'),
    ok: inBuildBounds(x, y) && dry && e >= ELEV_LOW && e <= ELEV_HIGH,
  };
}
