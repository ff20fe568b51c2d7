/*
 * Colours one point of the rock below an isle and leaves the result in the shared pen instead of
 * returning it. A point is either soil of the lip or layered face, which is then shaded by its
 * flank, overgrown with roots and blended into the sky near the tip. Lava, crystals and runes do
 * not paint at once but bid through shine for the shared accent, which is mixed in after the
 * shading so that shadow does not dim them. Pen and accent are module state, so one point must be
 * finished before the next begins.
 */
import type { Rgb } from '../../core/color';
import { BIOME_GROUND, BIOME_ROCK, drawnSky, type SkyBody } from '../../core/map/isles';
import { fbm, gradNoise, ridgedNoise } from '../../core/map/noise';
import { smoothstep } from '../../core/math';
import { colour, penAdd, penMix, penScale, penSet } from '../mapkit/pen';
import { paintSkyPoint } from './clouds';
import { LAVA } from './ground';
import { CYAN, SNOW, VIOLET } from './growth';
import { latticeHash, offset } from './lattice';

/** The rock that hangs below an isle: a lip of soil, then layers down to a ragged tip. */

const TURF_SHADE: Rgb = [40, 70, 36];
const MOSS: Rgb = [58, 96, 52];
const ICE: Rgb = [214, 234, 250];
const HOT_LAVA: Rgb = [255, 210, 110];
const ROOT_DARK: Rgb = [34, 64, 34];
const ROOT_LIGHT: Rgb = [92, 140, 66];
const SKY_LIGHT: Rgb = [196, 216, 240];
/** Runes and the tip of each keep's isle. */
const KEEP_LIGHT: readonly [Rgb, Rgb] = [
  [255, 206, 110],
  [150, 230, 255],
];

/** A point on the rock. */
interface RockPoint {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  /** Map units below the isle's edge, and how deep the rock hangs here. */
  readonly depth: number;
  readonly length: number;
  /** -1 on the west flank, 0 in front, 1 on the east flank. */
  readonly side: number;
}

/** What shines out of the rock: the strongest light wins. */
const accent = { tint: SNOW, share: 0 };
function shine(tint: Rgb, share: number): void {
  // On a tie the earlier light stays.
  if (share <= accent.share) return;
  accent.tint = tint;
  accent.share = share;
}

function paintLip(body: SkyBody, { x, depth }: RockPoint): void {
  // Depends on x alone, so the turf ends in a ragged line: noise of 0.25 makes it 0.9 units deep,
  // and noise below zero leaves 0.5.
  const turf = 0.5 + 1.6 * Math.max(0, gradNoise(0.9 * x + offset(body, 3), offset(body, 4)));
  const { top } = BIOME_ROCK[body.biome];
  if (depth < turf && body.biome === 'frost') {
    penSet(SNOW);
    penMix(top, depth / Math.max(0.1, turf));
  } else if (depth < turf && body.biome !== 'ember') {
    penSet(BIOME_GROUND[body.biome].lo);
    penMix(TURF_SHADE, depth / Math.max(0.1, turf));
  } else {
    penSet(top);
    penScale(0.95 + 0.1 * gradNoise(0.8 * x, depth));
  }
}

function paintLayers(body: SkyBody, seed: number, { x, y, depth }: RockPoint, down: number): void {
  const { mid, deep } = BIOME_ROCK[body.biome];
  const o = (n: number): number => offset(body, n);
  // A layer is about 5 units thick, and the noise bends it. At depth 12 without noise this is 2.4:
  // layer 2, with 0.4 of it passed.
  const layers = 0.2 * depth + 2 * gradNoise(0.025 * x + o(6), 0.03 * depth + o(7));
  const layer = Math.floor(layers);
  const within = layers - layer;
  penSet(mid);
  penMix(deep, smoothstep(0.05, 1, down));
  penScale(0.9 + 0.18 * latticeHash(layer, seed, 41));
  // A dark seam opens a layer and a lighter ledge follows. Where the noise interrupts the seam,
  // the ledge's brightening takes its place.
  if (within < 0.07 && gradNoise(0.06 * x + 3.1 * layer, 1.7 * layer) > -0.1) penScale(0.8);
  else if (within < 0.16) penScale(1.06);
  penScale(1 + 0.14 * gradNoise(0.11 * x + o(8), 0.012 * depth + o(9)));
  const crack = Math.abs(gradNoise(0.14 * x + o(8), 0.03 * depth + o(9)));
  // Darkest along the middle of the crack, at 0.6, and back to 0.95 at its edges; the second noise
  // breaks cracks into pieces.
  if (crack < 0.035 && gradNoise(0.05 * x + o(1), 0.06 * depth + o(2)) > 0.15) penScale(0.6 + 10 * crack);
  penScale(1 + 0.08 * fbm(0.07 * x + o(3), 0.07 * depth, 2) + 0.06 * gradNoise(0.55 * x + o(0), 0.55 * y));
}

function paintVeins(body: SkyBody, { x, depth }: RockPoint, down: number): void {
  const veins = ridgedNoise(0.035 * x + offset(body, 2), 0.045 * depth + offset(body, 3), 2);
  if (veins > 0.74) {
    // The pen is only borrowed to mix the glowing tint, so the rock's colour must be put back
    // afterwards.
    const before = colour();
    penSet(LAVA);
    penMix(HOT_LAVA, smoothstep(0.9, 0.98, veins));
    shine(colour(), 0.35 * smoothstep(0.74, 0.84, veins) + 0.6 * smoothstep(0.84, 0.88, veins));
    penSet(before);
  }
  if (down > 0.8) shine(LAVA, 0.75 * smoothstep(0.8, 1, down));
}

const scaled = ([r, g, b]: Rgb, f: number): Rgb => [r * f, g * f, b * f];

function paintGrownCrystals(seed: number, { x, depth, length }: RockPoint): void {
  // Crystals sit in slots 6.5 units wide but shift sideways and glow beyond them, so the
  // neighbours are looked at too: x = 20 checks slots 2, 3 and 4.
  const first = Math.floor(x / 6.5) - 1;
  for (let n = first; n < first + 3; n++) {
    if (latticeHash(n, seed, 51) > 0.45) continue;
    const cx = 6.5 * (n + 0.5) + 3.9 * (latticeHash(n, seed, 52) - 0.5);
    const drop = depth - length * (0.35 + 0.4 * latticeHash(n, seed, 53));
    const long = 4 + 7 * latticeHash(n, seed, 55);
    // Distance in a diamond shape: below 1 is crystal, up to 2.2 its glow. It reaches down by the
    // full length but up by only 0.3 of it, so the long point hangs.
    const away =
      Math.abs(x - cx) / (1 + 1.2 * latticeHash(n, seed, 54)) + Math.abs(drop) / (drop > 0 ? long : 0.3 * long);
    if (away >= 2.2) continue;
    const tint = latticeHash(n, seed, 56) < 0.6 ? VIOLET : CYAN;
    if (away < 1) {
      shine(scaled(tint, x < cx ? 1.15 : 0.7), 1);
      // Nothing can outshine a share of 1, so the other slots need no look.
      return;
    }
    shine(tint, 0.3 * (1 - (away - 1) / 1.2));
  }
}

function paintFace(body: SkyBody, seed: number, at: RockPoint, down: number): void {
  const { x, depth } = at;
  paintLayers(body, seed, at, down);
  if ((body.biome === 'cloud' || body.biome === 'bloom') && down < 0.35) {
    const moss = gradNoise(0.085 * x + offset(body, 8), 0.085 * depth + offset(body, 9));
    if (moss > 0.25) penMix(MOSS, 0.7 * smoothstep(0.25, 0.5, moss));
  } else if (body.biome === 'frost' && down > 0.35) {
    // Noise that changes fast along x and slowly with depth gives long upright streaks of ice.
    penMix(ICE, 0.7 * smoothstep(0.2, 0.5, gradNoise(0.5 * x + offset(body, 2), 0.015 * depth)));
  } else if (body.biome === 'ember') paintVeins(body, at, down);
  else if (body.biome === 'crystal' && down > 0.3) paintGrownCrystals(seed, at);
}

function paintRoots(body: SkyBody, seed: number, { x, depth }: RockPoint, lip: number, light: number): void {
  const strand = Math.floor(x / 0.85);
  // The hash belongs to the whole strand, so a root runs unbroken from the middle of the lip to 5
  // to 31 units below it.
  if (latticeHash(strand, seed, 61) >= (body.biome === 'crystal' ? 0.04 : 0.09)) return;
  const long = 5 + 26 * latticeHash(strand, seed, 62);
  if (depth <= lip / 2 || depth >= lip + long) return;
  // Replaces the shaded rock, which is why roots apply the light themselves.
  penSet(ROOT_DARK);
  penMix(ROOT_LIGHT, (gradNoise(2 * x, 0.9 * depth) > 0.2 ? 0.7 : 0) + 0.3 * light);
  penScale(0.6 + 0.5 * light);
}

/** Distance from the strokes of a rune; six bits choose them. */
function runeDistance(strokes: number, x: number, y: number): number {
  // 9 stands for no stroke yet. If no bit is set, the last test still draws the dot, so no place
  // in a band stays empty. Strokes 5, for example, is the upright (1) with the lower bar (4).
  let d = 9;
  if (strokes & 1) d = Math.min(d, Math.abs(x) + Math.max(0, Math.abs(y) - 1.7));
  if (strokes & 2) d = Math.min(d, Math.abs(y + 1.1) + Math.max(0, Math.abs(x) - 1.1));
  if (strokes & 4) d = Math.min(d, Math.abs(y - 0.9) + Math.max(0, Math.abs(x) - 1.2));
  if (strokes & 8) d = Math.min(d, Math.abs(x - 0.6 * y) + Math.max(0, Math.abs(y) - 1.6));
  if (strokes & 16) d = Math.min(d, Math.abs(x + 0.6 * y) + Math.max(0, Math.abs(y) - 1.6));
  if (strokes & 32 || d > 8) d = Math.min(d, Math.max(0, Math.hypot(x, y + 0.2) - 0.45));
  return d;
}

const RUNE_BANDS = [12, 40] as const;
const RUNE_WIDTH = 4.6;

function paintRunes(keep: 0 | 1, seed: number, { x, depth, length }: RockPoint, front: number): void {
  let glow = 0;
  for (const band of RUNE_BANDS) {
    const r = depth - band;
    const across = Math.abs(r);
    // A band needs rock well below it: the one at 12 appears where the length is at least about
    // 21.4, the one at 40 from about 58.7.
    if (band + 4 > 0.75 * length || across > 3.4) continue;
    const border = 0.85 * smoothstep(0.42, 0.12, Math.abs(across - 2.75));
    glow = Math.max(glow, border, 0.12 * smoothstep(3.4, 1.5, across));
    if (across >= 2.2) continue;
    const n = Math.floor(x / RUNE_WIDTH);
    // A number from 0 to 63, one bit for each stroke; adding the band to the seed gives the two
    // bands different runes.
    const strokes = Math.floor(64 * latticeHash(n, seed + band, 71));
    glow = Math.max(glow, smoothstep(0.4, 0.1, runeDistance(strokes, x - RUNE_WIDTH * (n + 0.5), r)));
  }
  shine(KEEP_LIGHT[keep], glow * (0.35 + 0.65 * front));
}

export function paintRock(body: SkyBody, at: RockPoint): void {
  const { id, x, y, depth, length, side } = at;
  // The length must be above zero; the painter passes at least the size of one pixel.
  const down = Math.min(1, depth / length);
  const seed = 7 * id + 3;
  // Treats the rock as round: side 0.6 gives front 0.8.
  const front = Math.sqrt(Math.max(0, 1 - side * side));
  const lip = 1.3 + 1.1 * (0.5 + 0.5 * gradNoise(0.4 * x + offset(body, 1), offset(body, 2)));
  // Otherwise the glow of the point painted before would show here.
  accent.share = 0;
  if (depth < lip) paintLip(body, at);
  else paintFace(body, seed, at, down);

  // Light comes from the west: with front 0.8, side -0.6 gets 0.996 and side 0.6 only 0.204.
  const light = Math.max(0, -0.66 * side + 0.75 * front);
  // The last factor is the shadow under the lip, half as bright at its edge and gone 6 units
  // deeper.
  const shade = (0.36 + 0.8 * light) * (0.7 + 0.3 * front) * (0.5 + 0.5 * smoothstep(0, 6, depth - lip));
  penScale(depth < lip ? Math.max(shade, 0.45 + 0.5 * light) : shade);
  if (side < -0.82) penMix(SKY_LIGHT, (0.22 * (-side - 0.82)) / 0.18);

  if (body.biome !== 'frost' && body.biome !== 'ember' && front > 0.25) paintRoots(body, seed, at, lip, light);
  const keep = drawnSky().isles[id]?.keep;
  if (keep !== undefined && depth > lip) paintRunes(keep, seed, at, front);
  if (accent.share > 0) penMix(accent.tint, accent.share);

  const fade = 0.55 * smoothstep(0.72, 1, down);
  if (fade > 0) {
    // The sky overwrites the pen, so the rock is kept and mixed back over it; at the very tip 0.45
    // of it remains.
    const rock = colour();
    paintSkyPoint(x, y, false);
    penMix(rock, 1 - fade);
  }
  if (keep === undefined || down <= 0.78) return;
  // Strongest below the middle of the isle, falling to nothing at 0.45 of its radius to either
  // side.
  const middle = 1 - Math.abs(x - body.x) / (0.45 * body.r);
  if (middle > 0) penAdd(KEEP_LIGHT[keep], 0.4 * smoothstep(0.78, 1, down) * middle);
}
