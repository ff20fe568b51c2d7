/*
 * Mixes the colour of a single land point in the shared pen and works out the small bumps that
 * shading adds to its height. paintLand sets the pen to a climate colour and then lays plants,
 * beach, hills, woods and mountain over it, each blended into what the pen already holds, so a
 * later layer covers an earlier one. The patterns come from noise and hashes of map coordinates,
 * not from pixel positions, so pictures with the same pixel width agree where they meet. Wide
 * pixels skip the fine layers.
 */
import type { Rgb } from '../../core/color';
import { fbm, gradNoise } from '../../core/map/noise';
import { climateValue, ELEV_HIGH, ELEV_LOW } from '../../core/map/terrain';
import { smoothstep } from '../../core/math';
import { cellHash, colour, penMix, penScale, penSet } from '../mapkit/pen';

/** How the land of the world map looks, point by point. `cell` is the width of a pixel in map units. */

const GRASS: Rgb = [118, 152, 82];
const MEADOW: Rgb = [142, 168, 92];
const FOREST: Rgb = [70, 116, 64];
const DARK: Rgb = [48, 90, 56];
const STEPPE: Rgb = [172, 164, 104];
const DESERT: Rgb = [216, 186, 122];
const HILL: Rgb = [130, 128, 92];
const ROCK: Rgb = [128, 116, 104];
const SNOW: Rgb = [238, 240, 244];
const SAND: Rgb = [220, 202, 148];
const CANOPY: Rgb = [56, 100, 54];
const PINE: Rgb = [38, 78, 52];
const OLIVE: Rgb = [104, 118, 62];
const TUFT: Rgb = [112, 122, 64];
const FLOWERS: readonly Rgb[] = [
  [244, 240, 226],
  [240, 208, 96],
  [226, 150, 170],
  [184, 160, 226],
];

/** Above this many map units a pixel, fine detail can't be seen. */
export const FINE_CELL = 2.2;
/**
 * A plant is at most 0.84 units across, so from this pixel width on it would be about a pixel or
 * less.
 */
const PLANT_CELL = 0.8;
const PLANT_GRID = 1.5;
/** One tree to a square of this many map units. */
const FOREST_CELL = 3.3;

/**
 * Neighbouring branches meet in one colour: at -0.14 it is pure STEPPE from both sides, at 0.02
 * pure MEADOW, so no edge shows. A limit changed here must change in the matching smoothstep too.
 */
function biomeColour(m: number): void {
  if (m < -0.14) {
    penSet(DESERT);
    penMix(STEPPE, smoothstep(-0.32, -0.14, m));
  } else if (m < 0.02) {
    penSet(STEPPE);
    penMix(MEADOW, smoothstep(-0.14, 0.02, m));
  } else {
    penSet(MEADOW);
    penMix(GRASS, smoothstep(0.02, 0.16, m));
    penMix(FOREST, 0.7 * smoothstep(0.16, 0.3, m));
    penMix(DARK, 0.6 * smoothstep(0.3, 0.5, m));
  }
}

/** Flowers, pebbles and tufts. */
function paintPlants(x: number, y: number, m: number): void {
  const a = Math.floor(x / PLANT_GRID);
  const b = Math.floor(y / PLANT_GRID);
  // One hash decides both whether the square has a plant and which kind. With k = 0.05 there is a
  // tuft at m = 0.1 but a pebble at m = -0.25.
  const k = cellHash(a, b, 9);
  if (k >= 0.3) return;
  const dx = x - (a + 0.25 + 0.5 * cellHash(a, b, 10)) * PLANT_GRID;
  const dy = y - (b + 0.25 + 0.5 * cellHash(a, b, 11)) * PLANT_GRID;
  const s = 1 - smoothstep(0.22, 0.42, Math.hypot(dx, dy));
  if (s <= 0) return;
  if (m > -0.02 && m < 0.22 && k < 0.035) {
    penMix(FLOWERS[Math.floor(cellHash(a, b, 12) * FLOWERS.length)] as Rgb, 0.85 * s);
  } else if (m >= -0.2) penMix(TUFT, s * (m < 0.05 ? 0.42 : 0.22));
  else if (k < 0.06) penMix(ROCK, 0.55 * s);
}

/** Crowns of trees with their shadows; `pine` is the share of dark ones. */
function paintForest(x: number, y: number, density: number, cell: number, pine: number): void {
  const base = pine > 0.5 ? PINE : CANOPY;
  // Wide pixels get an even tint in proportion to the density instead of single crowns.
  if (cell > FINE_CELL) {
    penMix(base, 0.62 * density);
    return;
  }
  const a = Math.floor(x / FOREST_CELL);
  const b = Math.floor(y / FOREST_CELL);
  const blur = Math.max(cell, 0.25);
  let [coverage, light, tone, shadow, deepest] = [0, 0, 0, 0, -1];
  // The eight squares around count too, since crowns and shadows reach over the edges. A tree two
  // squares off is at least 1.2 * 3.3 = 3.96 units away, and the longest shadow ends at about
  // 3.95. Larger radii or shadow offsets would need a wider search.
  for (let p = a - 1; p <= a + 1; p++) {
    for (let q = b - 1; q <= b + 1; q++) {
      // A denser wood adds trees without moving those already there.
      if (cellHash(p, q, 1) >= density) continue;
      const dx = x - (p + 0.2 + 0.6 * cellHash(p, q, 2)) * FOREST_CELL;
      const dy = y - (q + 0.2 + 0.6 * cellHash(p, q, 3)) * FOREST_CELL;
      const radius = FOREST_CELL * (0.34 + 0.2 * cellHash(p, q, 4));
      const d = Math.hypot(dx, dy);
      const dark = Math.hypot(dx - 0.5 * radius, dy - 0.6 * radius);
      if (dark < radius + blur) {
        shadow = Math.max(shadow, 1 - smoothstep(radius - blur, radius + 0.5 * blur, dark));
      }
      // Where crowns overlap, the one reaching furthest beyond the point wins. Shadows are
      // gathered before this test, so hidden trees still cast theirs.
      if (d >= radius + 0.5 * blur || radius - d <= deepest) continue;
      deepest = radius - d;
      coverage = 1 - smoothstep(radius - blur, radius + 0.5 * blur, d);
      light = -(dx + dy) / (1.414 * radius);
      tone = cellHash(p, q, 5);
    }
  }
  // The shadow darkens the ground first; the crown is then mixed over it and stays bright.
  if (shadow > 0) penScale(1 - 0.24 * shadow);
  if (coverage <= 0) return;
  const tip = pine > 0.5 ? DARK : tone > 0.82 ? OLIVE : FOREST;
  const shade = 0.84 + 0.3 * light;
  const crown = (i: 0 | 1 | 2): number => (base[i] + (tip[i] - base[i]) * 0.7 * tone) * shade;
  penMix([crown(0), crown(1), crown(2)], 0.94 * coverage);
}

function paintMountain(x: number, y: number, h: number, fine: boolean): void {
  const below = colour();
  penSet(HILL);
  penMix(ROCK, smoothstep(ELEV_HIGH, 0.62, h));
  // Layers of rock.
  if (fine) penScale(1 - 0.085 * smoothstep(0.45, 0.95, Math.sin(96 * h + 2.4 * gradNoise(x / 8.5, y / 8.5))));
  const mountain = colour();
  penSet(below);
  // The factor 2.4 makes the rock cover everything once the smoothstep passes about 0.42, well
  // before height 0.62.
  penMix(mountain, Math.min(1, 2.4 * smoothstep(ELEV_HIGH * 0.86, 0.62, h)));
  const l = h + 0.035 * gradNoise(x / 5.2 + 1.7, y / 5.2 + 9.9);
  if (l > 0.68) penMix(SNOW, smoothstep(0.68, 0.79, l));
}

export function paintLand(x: number, y: number, h: number, cell: number): void {
  const fine = cell < FINE_CELL;
  const m = climateValue(x, y);
  biomeColour(m);
  penScale(1 + 0.085 * fbm(x / 23 + 31.7, y / 23 - 12.4, 3));
  // The limits run downwards: dunes begin below m = -0.12 and are full at -0.3.
  const dunes = fine ? smoothstep(-0.12, -0.3, m) : 0;
  if (dunes > 0) {
    const wind = (0.83 * x + 0.56 * y) / 1.9 + 5.5 * gradNoise(x / 31 + 2.2, y / 31 - 6.6);
    penScale(1 + 0.055 * dunes * Math.sin(wind));
  }
  if (cell < PLANT_CELL) paintPlants(x, y, m);
  const beach = ELEV_LOW * 2.2 * (1 + 0.45 * gradNoise(x / 9 + 4.1, y / 9 - 7.3));
  if (h < beach) {
    const inland = colour();
    penSet(SAND);
    penMix(inland, smoothstep(0, beach, h));
  }
  if (h > 0.26) penMix(HILL, 0.85 * smoothstep(0.26, ELEV_HIGH, h));
  if (h > beach && h < 0.45 && m > -0.2) {
    const n = fbm(x / 19 + 5.3, y / 19 + 7.9, 2);
    const woods = smoothstep(0.1, 0.3, m) * (0.72 + 0.7 * n);
    const groves = 0.5 * smoothstep(-0.12, 0.14, m) * smoothstep(0.18, 0.5, n);
    // Fades the woods out towards the beach and towards height 0.45, so the limits tested above
    // leave no hard edge.
    const room = (1 - smoothstep(0.34, 0.45, h)) * smoothstep(beach, 2.6 * beach, h);
    const density = Math.min(0.93, woods + groves) * room;
    if (density > 0.02) paintForest(x, y, density, cell, smoothstep(0.25, 0.33, h));
  }
  if (h > ELEV_HIGH * 0.86) paintMountain(x, y, h, fine);
}

/** Unevenness that only the light shows. */
export function microRelief(x: number, y: number, h: number, cell: number): number {
  const rough = 0.007 * fbm(x / 33 + 12.9, y / 33 + 4.4, 3) * smoothstep(0, 0.06, h);
  if (h <= 0.3 || cell >= FINE_CELL) return rough;
  // The term is largest where the noise crosses zero, which makes narrow ridges. It starts from
  // nothing at height 0.3, so the early return above leaves no step.
  return rough + 0.013 * smoothstep(0.3, 0.5, h) * (1 - Math.abs(gradNoise(x / 8.3 + 8.8, y / 8.3 - 1.4)));
}
