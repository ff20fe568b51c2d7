/*
 * Paints a square of ground that joins with itself on all four sides, in layers: a dulled base
 * colour, hard dots, soft patches, fine grain and last the small things of the biome. Whatever is
 * laid over the base goes through wrapped, which repeats it at the far side where it crosses an
 * edge. Chance comes from seeded generators, so the order of the draws settles the picture. Places
 * and sizes are pixels, except where a factor k turns metres into them.
 */
import { blotCluster, canvasPen, glowBlot, type Pen, parseRgb, rgbaText } from '../../art/drawing/paint';
import type { Rgb } from '../../core/color';
import { seededRandom } from '../../core/rand';
import type { IsleBiome, Soil } from './biomes';

/** The grass of the isle as a seamless tile, and the small things that lie in it. */

type Random = () => number;

/** Metres that one tile covers. */
export const LAND_TILE = 160;
/**
 * With 512 pixels for 160 metres there are 3.2 pixels to the metre, the k that tileSpecks hands to
 * speck.
 */
export const TILE_PIXELS = 512;

const BLOOMS = ['240,150,192,0.85', '248,222,112,0.85', '252,248,252,0.8', '196,156,236,0.8'] as const;

export const tone = (rgb: Rgb): string => rgb.join(',');

function dot(pen: Pen, x: number, y: number, radius: number, rgba: string): void {
  pen.fillStyle = `rgba(${rgba})`;
  pen.beginPath();
  pen.arc(x, y, radius, 0, 2 * Math.PI);
  pen.fill();
}

/** Some dots around a point, with sizes in metres. */
function dots(
  pen: Pen,
  [x, y, k]: readonly [x: number, y: number, perMetre: number],
  random: Random,
  [least, more, spread]: readonly [least: number, more: number, spread: number],
  [small, large]: readonly [small: number, large: number],
  rgba: string,
): void {
  // As long as random() stays below 1, the second number is not reached: least 3 and more 3 give
  // 3, 4 or 5 dots.
  for (let n = least + Math.floor(more * random()); n > 0; n--) {
    const [px, py] = [x + (random() - 0.5) * spread * k, y + (random() - 0.5) * spread * k];
    dot(pen, px, py, (small + (large - small) * random()) * k, rgba);
  }
}

function glowingCrack(pen: Pen, x: number, y: number, k: number, random: Random): void {
  pen.strokeStyle = 'rgba(255,118,44,0.7)';
  pen.lineWidth = 0.28 * k;
  pen.beginPath();
  pen.moveTo(x, y);
  for (let i = 0; i < 5; i++) {
    x += (random() - 0.5) * 2.4 * k;
    y += (random() - 0.5) * 2.4 * k;
    pen.lineTo(x, y);
  }
  pen.stroke();
}

/** Flowers, pebbles, frost or embers, as the biome has them. */
export function speck(pen: Pen, biome: IsleBiome, x: number, y: number, k: number, random: Random): void {
  const at = [x, y, k] as const;
  const kind = random();
  if (biome === 'cloud') {
    if (kind < 0.5) dots(pen, at, random, [3, 3, 2.2], [0.2, 0.36], '120,184,124,0.55');
    else dots(pen, at, random, [2, 3, 1.8], [0.14, 0.26], '240,248,244,0.8');
  } else if (biome === 'bloom') {
    // One colour for the whole group: kind 0.6 gives 2.4 and so the third.
    dots(pen, at, random, [3, 4, 2.6], [0.22, 0.48], BLOOMS[Math.floor(4 * kind)] ?? BLOOMS[0]);
  } else if (biome === 'crystal') {
    const radius = (0.2 + 0.35 * random()) * k;
    dot(pen, x, y, radius, random() < 0.55 ? '190,160,255,0.7' : '150,236,244,0.65');
  } else if (biome === 'frost') {
    if (kind < 0.6) blotCluster(pen, x, y, (1.5 + 2.5 * random()) * k, '244,248,252', 0.2, random, 2.2);
    else dots(pen, at, random, [2, 3, 2], [0.12, 0.25], '255,255,255,0.85');
  } else if (biome === 'ember') {
    if (kind < 0.5) blotCluster(pen, x, y, (1.5 + 2 * random()) * k, '56,48,46', 0.14, random);
    else glowingCrack(pen, x, y, k, random);
  }
}

/** Calls for every copy of a spot that shows on the tile, so that it goes on at the other side. */
function wrapped(x: number, y: number, reach: number, paint: (x: number, y: number) => void): void {
  for (const dx of [-TILE_PIXELS, 0, TILE_PIXELS]) {
    for (const dy of [-TILE_PIXELS, 0, TILE_PIXELS]) {
      const [px, py] = [x + dx, y + dy];
      // A spot at x = 5 with reach 10 shows again at 517, as 517 is below 522. The reach must
      // cover all that paint draws, or a copy is left out and a cut shows at the seam.
      if (Math.min(px, py) > -reach && Math.max(px, py) < TILE_PIXELS + reach) paint(px, py);
    }
  }
}

function baseTone(grass: number): Rgb {
  const [r, g, b] = parseRgb(grass);
  const luma = 0.3 * r + 0.59 * g + 0.11 * b;
  // Moves a channel 22 percent of the way to the grey of the same luma, then darkens it by 5
  // percent: 100 with a luma of 150 becomes 111, then 105.45.
  const dull = (channel: number): number => (channel + (luma - channel) * 0.22) * 0.95;
  return [dull(r), dull(g), dull(b)];
}

/** Each copy of a speck comes from a generator with the same seed, and so looks the same. */
function tileSpecks(pen: Pen, biome: IsleBiome, random: Random): void {
  const seedAt = (x: number, y: number): number => Math.floor(977 * x + 131 * y) + 1;
  for (let i = 0; i < 70; i++) {
    const [cx, cy] = [TILE_PIXELS * random(), TILE_PIXELS * random()];
    // Each group has its own generator, so the outer one gives just two numbers per group, however
    // many specks it holds.
    const group = seededRandom(seedAt(cx, cy));
    for (let n = 3 + Math.floor(6 * group()); n > 0; n--) {
      const [x, y] = [cx + (group() - 0.5) * 28, cy + (group() - 0.5) * 28];
      // The seed comes from the place before wrapping, and the generator is made anew in each
      // call. With px and py in the seed, or one generator for all copies, the halves at two edges
      // would not match.
      wrapped(x, y, 40, (px, py) => speck(pen, biome, px, py, TILE_PIXELS / LAND_TILE, seededRandom(seedAt(x, y))));
    }
  }
}

export function landCanvas(biome: IsleBiome, soil: Soil, seed: number): HTMLCanvasElement {
  const pen = canvasPen(TILE_PIXELS);
  const random = seededRandom(seed + 7);
  const spot = (): number => TILE_PIXELS * random();
  const glow = (x: number, y: number, radius: number, rgb: Rgb, alpha: number): void =>
    wrapped(x, y, radius, (px, py) => glowBlot(pen, px, py, radius, tone(rgb), alpha));
  pen.fillStyle = rgbaText(baseTone(soil.grass));
  pen.fillRect(0, 0, TILE_PIXELS, TILE_PIXELS);
  for (let i = 0; i < 760; i++) {
    const pick = random();
    const [x, y, radius] = [spot(), spot(), 2 + 8 * random()];
    // Cuts 'rgba(' and ')' off, as dot adds them again; the soil's blots must be written in just
    // that form.
    const rgba = soil.blot[pick < 0.5 ? 0 : pick < 0.85 ? 1 : 2].slice(5, -1);
    wrapped(x, y, radius, (px, py) => dot(pen, px, py, radius, rgba));
  }
  for (let i = 0; i < 150; i++) {
    // One draw for the whole patch, so that its four blots share a colour: 45 percent moss, 35
    // lit, 20 dirt.
    const kind = random();
    const [x, y, size] = [spot(), spot(), 22 + 46 * random()];
    for (let j = 0; j < 4; j++) {
      const [px, py] = [x + (random() - 0.5) * size * 1.3, y + (random() - 0.5) * size];
      const radius = size * (0.35 + 0.4 * random());
      if (kind < 0.45) glow(px, py, radius, soil.moss, 0.12);
      else if (kind < 0.8) glow(px, py, radius, soil.lit, 0.1);
      else glow(px, py, 0.6 * radius, soil.dirt, 0.09);
    }
  }
  for (let i = 0; i < 2600; i++) {
    const [x, y, radius] = [spot(), spot(), 1.2 + 2.2 * random()];
    glow(x, y, radius, random() < 0.5 ? soil.moss : soil.lit, 0.14);
  }
  if (biome !== 'none') tileSpecks(pen, biome, random);
  return pen.canvas;
}
