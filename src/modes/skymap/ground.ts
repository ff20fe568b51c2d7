import type { Rgb } from '../../core/color';
import { BIOME_GROUND, BIOME_ROCK, type SkyBody, type SkyLand } from '../../core/map/isles';
import { gradNoise, ridgedNoise } from '../../core/map/noise';
import { clamp, smoothstep } from '../../core/math';
import { colour, penAdd, penMix, penScale, penSet } from '../mapkit/pen';
import { paintBoulders, paintCrystals, paintTrees, SNOW, type Woods } from './growth';
import { latticeHash, offset } from './lattice';

/** The top of an isle. */

const ASH: Rgb = [128, 118, 110];
const COLD_SHADOW: Rgb = [120, 150, 196];
const MIST: Rgb = [226, 236, 238];
export const LAVA: Rgb = [255, 120, 40];
const BRIGHT_LAVA: Rgb = [255, 220, 130];
const LIT_RIM: Rgb = [214, 230, 168];
const RIM_WIDTH = 2.2;

/** A point on an isle: its id, the shape's value and the height there, 0 to 1. */
interface GroundPoint {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  readonly inside: number;
  readonly height: number;
  /** Light on the slope, about 0 to 1, and how much darker hollows are. */
  readonly light: number;
  readonly hollow: number;
}

function paintSoil(body: SkyBody, land: boolean, { x, y, height }: GroundPoint): void {
  const { lo, hi, dot, dot2 } = BIOME_GROUND[body.biome];
  const coarse = gradNoise(0.19 * x + offset(body, 2), 0.19 * y + offset(body, 3));
  const fine = gradNoise(0.62 * x + offset(body, 8), 0.62 * y);
  penSet(lo);
  penMix(hi, smoothstep(0.2, 0.85, height));
  penScale(1 + 0.07 * coarse + 0.04 * fine);
  const patches = (): number => gradNoise(0.11 * x + offset(body, 2), 0.11 * y + offset(body, 3));
  if (body.biome === 'frost') {
    penMix(dot, 0.4 * smoothstep(0.35, 0.6, patches()));
    penMix(SNOW, 0.6 * smoothstep(0.45, 0.85, height));
  } else if (body.biome === 'cloud') {
    const moss = gradNoise(0.07 * x - offset(body, 4), 0.07 * y + offset(body, 5));
    penMix(dot2, 0.45 * smoothstep(0.05, 0.5, moss));
  } else if (body.biome === 'ember') penMix(ASH, 0.35 * smoothstep(0.3, 0.7, patches()));
  else if (body.biome === 'bloom' && fine > 0.55) {
    penMix(latticeHash(Math.floor(1.7 * x), Math.floor(1.7 * y), 3) < 0.5 ? dot : dot2, 0.8);
  }
  if (!land) return;
  if (body.biome !== 'frost') {
    const below = colour();
    const bare = 0.9 * smoothstep(0.64, 0.84, height + 0.08 * coarse);
    penSet(BIOME_ROCK[body.biome].mid);
    penScale(body.biome === 'ember' ? 0.8 : 1.12);
    const rock = colour();
    penSet(below);
    penMix(rock, bare);
  }
  if (body.biome !== 'bloom' && body.biome !== 'ember') penMix(SNOW, smoothstep(0.86, 0.95, height + 0.04 * coarse));
}

function paintLava(body: SkyBody, land: boolean, { x, y, inside, height }: GroundPoint): void {
  const veins = ridgedNoise(0.012 * x + offset(body, 2), 0.012 * y + offset(body, 3), 3);
  const crater = land ? 0.9 * smoothstep(0.88, 0.97, height) : 0;
  const glow = smoothstep(0.87, 0.92, veins) * (0.6 + 0.4 * smoothstep(0.05, 0.4, inside)) + crater;
  penAdd(LAVA, 0.28 * smoothstep(0.74, 0.88, veins));
  if (glow <= 0) return;
  const below = colour();
  penSet(LAVA);
  penMix(BRIGHT_LAVA, smoothstep(0.92, 0.98, veins));
  const lava = colour();
  penSet(below);
  penMix(lava, Math.min(1, glow));
}

/** A lit lip in the north-west, a dark one opposite. */
function paintRim(body: SkyBody, { x, y, inside }: GroundPoint): void {
  const edge = 1 - (inside * body.r) / RIM_WIDTH;
  if (edge <= 0) return;
  const dx = x - body.x;
  const dy = y - body.y;
  const lit = (-0.5 * dx - 0.62 * dy) / ((Math.hypot(dx, dy) || 1) * 0.8);
  if (lit > 0) penMix(LIT_RIM, 0.5 * edge * lit);
  else penScale(1 + 0.3 * 0.45 * edge * lit);
}

export function paintGround(woods: Woods, body: SkyBody, land: SkyLand | null, at: GroundPoint): void {
  const { id, x, y, height, light, hollow } = at;
  paintSoil(body, land !== null, at);
  const shade = (0.56 + 0.66 * light) * (1 - hollow);
  // Snow stays bright in the shade.
  penScale(body.biome === 'frost' ? 1 - 0.65 * (1 - shade) : shade);
  if (body.biome === 'frost' || height > 0.86) penMix(COLD_SHADOW, 0.25 * clamp(0.85 - light, 0, 1));
  if (land) {
    paintBoulders(land, x, y, height);
    paintTrees(woods, land, id, x, y, height);
    if (land.biome === 'crystal') paintCrystals(x, y);
  }
  if (body.biome === 'ember') paintLava(body, land !== null, at);
  else if (body.biome === 'cloud') {
    const mist = gradNoise(0.045 * x + offset(body, 6), 0.045 * y + offset(body, 7));
    penMix(MIST, 0.42 * smoothstep(0.25, 0.7, mist));
  }
  paintRim(body, at);
}
