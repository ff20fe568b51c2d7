/*
 * Tints the painted land in coloured rings and strews seeded props over the first wild zone that
 * is not a front. The rings are worked out pixel by pixel on a small layer, which is then blended
 * over the big canvas once. For the props, timelessRelics only finds the places, and buildTimeless
 * turns them into one instanced mesh for each kind.
 */
import { hashNoise2 } from '../../art/drawing/lawn';
import { canvasPen, parseRgb, twoOctaveNoise } from '../../art/drawing/paint';
import { keptShape } from '../../art/models/keptshapes';
import { TIMELESS_PROPS } from '../../art/models/timeless';
import type { Rgb } from '../../core/color';
import { BELT_RADII, beltAt, zoneDist } from '../../core/map/zonegeo';
import { clamp, smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Zone } from '../../core/tables/zones';
import type { CityView } from '../city';
import type { RealmIsle } from '../isle/isle';
import type { DecoItem } from '../types';
import { instancedDeco } from './deco';
import { roadTest } from './onroad';

/** The New Realm's land: rings of colour around the city, and what grows on them. */

/** Each belt keeps its colour over its middle and runs into the next around their border. */
function beltColour(colors: readonly Rgb[], belt: number): Rgb {
  // A belt's pure colour lies at its middle: belt 1.5 gives place 1 and colour 1 alone, while the
  // border at 2.0 gives place 1.5 and an even mix of colours 1 and 2. Past the last colour the
  // clamp holds it.
  const place = clamp(belt - 0.5, 0, colors.length - 1);
  const i = Math.floor(place);
  const from = colors[i] ?? [0, 0, 0];
  const to = colors[i + 1] ?? from;
  const t = smoothstep(0.2, 0.8, place - i);
  return [from[0] + (to[0] - from[0]) * t, from[1] + (to[1] - from[1]) * t, from[2] + (to[2] - from[2]) * t];
}

/** Soft enough to be worked out on every fourth pixel of the ground. */
const BELT_PIXELS = 512;

/** Lays the colours of the belts over the painted land. */
export function paintBelts(
  isle: RealmIsle,
  zones: readonly Zone[],
  g: CanvasRenderingContext2D,
  size: number,
  half: number,
): void {
  const colors = zones.filter((zone) => zone.belt !== undefined && !zone.wild).map((zone) => parseRgb(zone.ground));
  // Squared, to compare without a root. Pixels nearer the middle are skipped and stay transparent,
  // so the painted land shows there.
  const inside = ((BELT_RADII[0] ?? 0) - 16) ** 2;
  const broad = hashNoise2(71);
  const fine = hashNoise2(72);
  const layer = canvasPen(BELT_PIXELS);
  const image = layer.createImageData(BELT_PIXELS, BELT_PIXELS);
  const metre = (2 * half) / BELT_PIXELS;
  for (let row = 0, o = 0; row < BELT_PIXELS; row++) {
    const z = (row + 0.5) * metre - half;
    for (let column = 0; column < BELT_PIXELS; column++, o += 4) {
      const x = (column + 0.5) * metre - half;
      if (x * x + z * z < inside) continue;
      const drift = (twoOctaveNoise(broad, x / 40, z / 40) - 0.5) * 2.4;
      const belt = beltAt(x, z) + 0.15 * drift;
      // Short of the first belt the colour thins out: at belt -0.225 the bracket gives 0.5 and the
      // weight is 0.45 before the isle's own fade; from -0.45 inward nothing is laid.
      const weight = (belt < 0 ? Math.max(0, 1 + belt / 0.45) : 1) * 0.9 * isle.beltFade(belt);
      if (weight <= 0) continue;
      const bright = 1 + 0.06 * drift + 0.08 * (fine(x / 9, z / 9) - 0.5);
      const [r, green, b] = beltColour(colors, belt);
      image.data[o] = r * bright;
      image.data[o + 1] = green * bright;
      image.data[o + 2] = b * bright;
      image.data[o + 3] = 255 * weight;
    }
  }
  layer.putImageData(image, 0, 0);
  g.imageSmoothingQuality = 'high';
  // putImageData would overwrite the land, alpha and all; drawing the layer's canvas blends it by
  // weight and stretches it to full size.
  g.drawImage(layer.canvas, 0, 0, size, size);
}

const RELICS = Object.values(TIMELESS_PROPS);
/**
 * Keys and values of one object run in the same order, so a kind indexes both lists.
 */
const RELIC_NAMES = Object.keys(TIMELESS_PROPS);
const RELIC_COUNT = 56;
/** Metres between two of them. */
const RELIC_GAP = 20;

interface Relic extends DecoItem {
  readonly kind: number;
}

/** What is left standing where time has stopped; on the same isle always in the same places. */
export function timelessRelics({ zones, isle }: Pick<CityView, 'zones' | 'isle'>): readonly Relic[] {
  const wild = zones.find((zone) => zone.wild && !zone.front);
  if (!wild) return [];
  const onRoad = roadTest(zones);
  const sectors = zones.filter((zone) => zone.belt === undefined && !zone.front);
  const rng = seededRandom(41);
  const total = RELICS.reduce((sum, { weight }) => sum + weight, 0);
  const placed: Relic[] = [];
  // Crowded ground may yield fewer than 56; the bound on tries ends the search.
  for (let tries = 0; tries < 6000 && placed.length < RELIC_COUNT; tries++) {
    const x = (2 * rng() - 1) * 302;
    const z = (2 * rng() - 1) * 302;
    // A missing isle gives undefined, not false, and so bars nothing.
    if (zoneDist(wild, x, z) > -6 || onRoad(x, z) || isle?.clear(x, z, 12) === false) continue;
    if (sectors.some((zone) => zoneDist(zone, x, z) < 4)) continue;
    if (placed.some((other) => (other.x - x) ** 2 + (other.z - z) ** 2 < RELIC_GAP ** 2)) continue;
    // With weights 3 and 1, a draw of 3.5 leaves 0.5 after the first and -0.5 after the second, so
    // kind 1 is taken. If rounding leaves no negative, the last kind is used.
    let left = rng() * total;
    const found = RELICS.findIndex(({ weight }) => (left -= weight) < 0);
    const kind = found < 0 ? RELICS.length - 1 : found;
    const { min, max } = RELICS[kind] ?? { min: 1, max: 1 };
    placed.push({ x, z, s: min + rng() * (max - min), r: 6 * rng(), kind });
  }
  return placed;
}

export function buildTimeless(view: CityView): void {
  const relics = timelessRelics(view);
  RELICS.forEach(({ build }, kind) => {
    const own = relics.filter((relic) => relic.kind === kind);
    if (own.length) instancedDeco(view, keptShape(`relic ${RELIC_NAMES[kind]}`, build), own);
  });
}
