import type { Rgb } from '../../core/color';
import { BIOME_ROCK, drawnSky, isleField, isleHeight, type SkyBiome, type SkyLand } from '../../core/map/isles';
import { fbm, gradNoise } from '../../core/map/noise';
import { clamp, smoothstep } from '../../core/math';
import { penAdd, penMix, penScale, penSet } from '../mapkit/pen';
import { latticeHash, offset } from './lattice';
import { keepTownFree } from './townplan';

/** What stands on the isles, seen from above: boulders, trees and crystals, each with its shadow to the south-east. */

interface Trees {
  readonly dark: Rgb;
  readonly lit: Rgb;
  readonly kind: 'pine' | 'round' | 'dead';
  /** Added to the noise that makes woods and clearings. */
  readonly base: number;
}
const BIOME_TREES: Readonly<Record<SkyBiome, Trees>> = {
  cloud: { dark: [22, 58, 40], lit: [84, 142, 88], kind: 'pine', base: 0.18 },
  bloom: { dark: [46, 92, 40], lit: [136, 186, 84], kind: 'round', base: -0.1 },
  crystal: { dark: [28, 78, 84], lit: [96, 168, 156], kind: 'round', base: -0.12 },
  frost: { dark: [20, 50, 56], lit: [66, 108, 100], kind: 'pine', base: 0.04 },
  ember: { dark: [30, 22, 20], lit: [76, 60, 52], kind: 'dead', base: -0.12 },
};
export const SNOW: Rgb = [238, 244, 250];
const PALE_STONE: Rgb = [206, 200, 190];
const BLOSSOM: Rgb = [244, 156, 196];
const WHITE_BLOSSOM: Rgb = [250, 240, 244];
const WHITE: Rgb = [255, 255, 255];
export const VIOLET: Rgb = [186, 150, 255];
export const CYAN: Rgb = [130, 232, 244];

const BOULDER_GRID = 6.5;

export function paintBoulders(isle: SkyLand, x: number, y: number, height: number): void {
  const ci = Math.floor(x / BOULDER_GRID);
  const cj = Math.floor(y / BOULDER_GRID);
  const chance = 0.08 + 0.3 * smoothstep(0.55, 0.85, height);
  let shadow = 0;
  for (let b = cj - 1; b <= cj + 1; b++) {
    for (let a = ci - 1; a <= ci + 1; a++) {
      if (latticeHash(a, b, 21) > chance) continue;
      const radius = 0.6 + 0.7 * latticeHash(a, b, 24);
      const p = (x - (a + 0.2 + 0.6 * latticeHash(a, b, 22)) * BOULDER_GRID) / radius;
      const q = (y - (b + 0.2 + 0.6 * latticeHash(a, b, 23)) * BOULDER_GRID) / radius;
      const d2 = p * p + q * q;
      if (d2 < 1) {
        penSet(BIOME_ROCK[isle.biome].mid);
        penMix(PALE_STONE, 0.25);
        penScale(0.45 + 0.75 * clamp(-0.5 * p - 0.62 * q + 0.6 * Math.sqrt(1 - d2), 0, 1));
        return;
      }
      shadow = Math.max(shadow, 1 - (p - 0.6) ** 2 - (q - 0.75) ** 2);
    }
  }
  if (shadow > 0) penScale(1 - 0.35 * shadow);
}

/** Chances of a tree by isle and square, worked out once for a picture. */
export type Woods = Map<number, number>;

function treeChance(woods: Woods, isle: SkyLand, id: number, a: number, b: number, grid: number): number {
  const key = (id * 4096 + a + 2048) * 4096 + b + 2048;
  const known = woods.get(key);
  if (known !== undefined) return known;
  const x = (a + 0.5) * grid;
  const y = (b + 0.5) * grid;
  const v = isleField(isle, x - isle.x, y - isle.y);
  let chance = 0;
  // Nothing grows on the very rim.
  if (v * isle.r > 4) {
    const n = fbm(0.016 * x + offset(isle, 6), 0.016 * y + offset(isle, 7), 3) + BIOME_TREES[isle.biome].base;
    const bare = smoothstep(0.66, 0.8, isleHeight(isle, x, y, v));
    chance = Math.max(0.04, 0.92 * smoothstep(-0.12, 0.3, n)) * (1 - bare);
  }
  const keep = drawnSky().isles[id]?.keep;
  if (keep !== undefined) chance = keepTownFree(keep, x, y) ? Math.min(0.9, 1.3 * chance + 0.2) : 0;
  woods.set(key, chance);
  return chance;
}

/** The ragged outline of a pine. */
const needles = (p: number, q: number, variety: number): number => Math.cos(7 * Math.atan2(q, p) + 9 * variety);

function paintCrown(isle: SkyLand, x: number, y: number, p: number, q: number, variety: number): void {
  const { dark, lit, kind } = BIOME_TREES[isle.biome];
  const d2 = p * p + q * q;
  let light = clamp(0.2 + 0.95 * (-0.5 * p - 0.62 * q + 0.6 * Math.sqrt(Math.max(0, 1 - d2))), 0, 1);
  if (kind === 'pine') light *= 0.88 + 0.12 * needles(p, q, variety);
  penSet(dark);
  penMix(lit, light);
  penScale(0.9 + 0.2 * variety);
  if (isle.biome === 'frost') penMix(SNOW, 0.85 * smoothstep(0.4, 0.85, light) * (0.8 + 0.2 * needles(p, q, variety)));
  else if (isle.biome === 'bloom' && variety < 0.4 && gradNoise(1.1 * x, 1.1 * y) > 0.15) {
    penMix(variety < 0.2 ? BLOSSOM : WHITE_BLOSSOM, 0.75 * (0.5 + 0.5 * light));
  } else if (isle.biome === 'crystal' && variety > 0.8) penMix(CYAN, 0.35 * light);
  if (d2 > 0.8) penScale(0.82);
}

export function paintTrees(woods: Woods, isle: SkyLand, id: number, x: number, y: number, height: number): void {
  if (height > 0.8) return;
  const dead = BIOME_TREES[isle.biome].kind === 'dead';
  const grid = dead ? 6 : 4.4;
  const ci = Math.floor(x / grid);
  const cj = Math.floor(y / grid);
  let [highest, shadow, p, q, variety] = [-1, 0, 0, 0, 0];
  for (let b = cj - 1; b <= cj + 1; b++) {
    for (let a = ci - 1; a <= ci + 1; a++) {
      const radius = grid * (dead ? 0.22 : 0.44 + 0.24 * latticeHash(a, b, 4));
      const u = (x - (a + 0.15 + 0.7 * latticeHash(a, b, 2)) * grid) / radius;
      const v = (y - (b + 0.15 + 0.7 * latticeHash(a, b, 3)) * grid) / radius;
      const d2 = u * u + v * v;
      const dark = ((u - 0.55) ** 2 + (v - 0.7) ** 2) / 1.1;
      if (d2 >= 1 && dark >= 1) continue;
      if (latticeHash(a, b, 1) > treeChance(woods, isle, id, a, b, grid)) continue;
      if (dark < 1) shadow = Math.max(shadow, 1 - dark * dark);
      if (d2 >= 1) continue;
      const top = Math.sqrt(1 - d2) * (0.8 + 0.4 * latticeHash(a, b, 5));
      if (top <= highest) continue;
      [highest, p, q, variety] = [top, u, v, latticeHash(a, b, 6)];
    }
  }
  if (highest >= 0) paintCrown(isle, x, y, p, q, variety);
  else if (shadow > 0) penScale(1 - 0.42 * shadow);
}

const CRYSTAL_GRID = 11;

/** Cut stones, their four facets lit from the north-west, with a glow around them. */
export function paintCrystals(x: number, y: number): void {
  const ci = Math.floor(x / CRYSTAL_GRID);
  const cj = Math.floor(y / CRYSTAL_GRID);
  let glow = 0;
  let tint = VIOLET;
  for (let b = cj - 1; b <= cj + 1; b++) {
    for (let a = ci - 1; a <= ci + 1; a++) {
      if (latticeHash(a, b, 31) > 0.3) continue;
      const size = 2 + 2 * latticeHash(a, b, 34);
      const p = (x - (a + 0.25 + 0.5 * latticeHash(a, b, 32)) * CRYSTAL_GRID) / size;
      const q = (y - (b + 0.25 + 0.5 * latticeHash(a, b, 33)) * CRYSTAL_GRID) / size;
      const away = Math.abs(p) / 0.7 + Math.abs(q) / 1.2;
      if (away >= 2.4) continue;
      const own = latticeHash(a, b, 35) < 0.65 ? VIOLET : CYAN;
      if (away < 1) {
        penSet(own);
        if (away < 0.25) penMix(WHITE, 0.4);
        penScale(p < 0 ? (q < 0 ? 1.25 : 0.95) : q < 0 ? 0.8 : 0.55);
        return;
      }
      const near = 1 - (away - 1) / 1.4;
      if (near <= glow) continue;
      glow = near;
      tint = own;
    }
  }
  if (glow > 0) penAdd(tint, 0.22 * glow * glow);
}
