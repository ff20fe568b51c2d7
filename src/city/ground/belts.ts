import { hashNoise2 } from '../../art/drawing/lawn';
import { canvasPen, colorHex, parseRgb, type Rgb, twoOctaveNoise } from '../../art/drawing/paint';
import {
  deadTreeGeometry,
  peakGeometry,
  pineGeometry,
  rockClusterGeometry,
  roundTreeGeometry,
} from '../../art/models/scenery';
import { TIMELESS_PROPS, type TimelessProp } from '../../art/models/timeless';
import { BELT_RADII, beltAt, zoneDist } from '../../core/map/zonegeo';
import { clamp, smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { CityView } from '../city';
import type { DecoItem } from '../types';
import { instancedDeco } from './deco';

/** The New Realm's land: rings of colour around the city, and what grows on them. */

// Colours by belt, from the mist inside to the void outside
const BELT_FOLIAGE: readonly Rgb[] = [0x8fb8a4, 0xa68ad0, 0x3f8a86, 0x9a6a44, 0xc4dce8, 0x6a4a98].map(parseRgb);
const BELT_ROCK: readonly Rgb[] = [0x98a8a8, 0x8a80a8, 0x5a7088, 0x7a5244, 0xb4c6d4, 0x564a72].map(parseRgb);
const BELT_CRYSTAL: readonly Rgb[] = [0x9ae0e0, 0xd0a0ff, 0x80b8ff, 0xff9a60, 0xc0ecff, 0xa060ff].map(parseRgb);

/** Each belt keeps its colour over its middle and runs into the next around their border. */
function beltColour(colors: readonly Rgb[], belt: number): Rgb {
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
export function paintBelts(view: CityView, g: CanvasRenderingContext2D, size: number, half: number): void {
  const colors = view.zones
    .filter((zone) => zone.belt !== undefined && !zone.wild)
    .map((zone) => parseRgb(zone.ground));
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
      const weight = (belt < 0 ? Math.max(0, 1 + belt / 0.45) : 1) * 0.9 * (view.isle?.beltFade(belt) ?? 1);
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
  g.drawImage(layer.canvas, 0, 0, size, size);
}

/** What the belts are scattered with; each list becomes one mesh. */
export interface BeltLists {
  readonly bPines: DecoItem[];
  readonly bRounds: DecoItem[];
  readonly bDead: DecoItem[];
  readonly bCrystals: DecoItem[];
  readonly bRocks: DecoItem[];
  readonly bTufts: DecoItem[];
  /** Mountains, small to large. */
  readonly bPeaks: readonly [DecoItem[], DecoItem[], DecoItem[]];
  readonly bSnow: DecoItem[];
  readonly tombs: DecoItem[];
}

/** At most one thing, or one group of peaks, for a point of the belts. */
export function beltDeco(rng: () => number, belt: number, x: number, z: number, lists: BeltLists): void {
  const band = clamp(Math.floor(belt + (rng() - 0.5) * 0.7), 0, 5);
  const l = 0.8 + 0.7 * rng();
  const r = 6 * rng();
  const chance = rng();
  const pick = rng();
  const leaf = (): number => colorHex(beltColour(BELT_FOLIAGE, belt));
  const rock = (): number => colorHex(beltColour(BELT_ROCK, belt));
  const gem = (): number => colorHex(beltColour(BELT_CRYSTAL, belt));
  const put = (list: DecoItem[], s: number, c?: number): void => {
    list.push(c === undefined ? { x, z, s, r } : { x, z, s, r, c });
  };
  const peaks = (c: number, snow = false): void => {
    const count = 2 + Math.floor(3 * rng());
    for (let i = 0; i < count; i++) {
      const angle = 2 * Math.PI * rng();
      const away = i === 0 ? 0 : 1.8 + 2.2 * rng();
      const s = l * (i === 0 ? 1.6 : 1.1) * (1 + 0.12 * (belt - 3));
      const list = snow ? lists.bSnow : (lists.bPeaks[Math.floor(3 * rng())] ?? lists.bPeaks[0]);
      list.push({ x: x + away * Math.cos(angle), z: z + away * Math.sin(angle), s, r: 6 * rng(), c });
    }
  };
  if (band === 0) {
    if (chance >= 0.32) return;
    if (pick < 0.55) put(lists.bRounds, l, leaf());
    else if (pick < 0.8) put(lists.bRocks, 0.7 * l, rock());
    else put(lists.bTufts, 1.5 * l, leaf());
  } else if (band === 1) {
    if (chance >= 0.45) return;
    if (pick < 0.45) put(lists.bPines, 1.1 * l, leaf());
    else if (pick < 0.82) put(lists.bCrystals, 1.3 * l, gem());
    else put(lists.bRocks, 1.1 * l, rock());
  } else if (band === 2) {
    if (chance >= 0.85) return;
    if (pick < 0.82) put(lists.bPines, l * (1.25 + 0.35 * rng()), leaf());
    else if (pick < 0.93) put(lists.bRounds, 1.2 * l, leaf());
    else put(lists.bCrystals, 0.6 * l, gem());
  } else if (band === 3) {
    if (chance >= 0.5) return;
    if (pick < 0.2) peaks(rock());
    else if (pick < 0.55) put(lists.bDead, 1.1 * l, 0xffffff);
    else put(lists.bRocks, 1.4 * l, rock());
  } else if (band === 4) {
    if (chance >= 0.55) return;
    if (pick < 0.5) put(lists.bPines, 1.15 * l, leaf());
    else if (pick < 0.75) put(lists.bCrystals, 1.1 * l, gem());
    else if (pick < 0.88) peaks(0xffffff, true);
    else put(lists.bRocks, 1.2 * l, rock());
  } else {
    if (chance >= 0.5) return;
    if (pick < 0.3) put(lists.bCrystals, 1.4 * l, gem());
    else if (pick < 0.6) put(lists.bDead, 1.2 * l, 0xb090d0);
    else if (pick < 0.72) put(lists.tombs, 1.3 * l);
    else peaks(rock());
  }
}

/** Where time stands still everything is old, huge and pale, and ruins stand between the trees. */
const TIMELESS_FLORA: readonly TimelessProp[] = [
  { build: () => roundTreeGeometry(0xd8d2b4), weight: 5, min: 2.6, max: 4.4 },
  { build: () => pineGeometry(0xb8c8c0), weight: 3, min: 2.4, max: 3.8 },
  { build: () => deadTreeGeometry(), weight: 2, min: 2.2, max: 3.4 },
  { build: () => rockClusterGeometry(0xc8c4b8), weight: 3, min: 2, max: 3.6 },
  { build: () => peakGeometry(0.4, 0xb8b4a8, 0xf4f2ea), weight: 1, min: 2.4, max: 4 },
  ...Object.values(TIMELESS_PROPS),
];
const FLORA_COUNT = 120;

export function buildTimeless(view: CityView, onRoad: (x: number, z: number) => boolean): void {
  const { zones, isle } = view;
  const wild = zones.find((zone) => zone.wild && !zone.front);
  if (!wild) return;
  const sectors = zones.filter((zone) => zone.belt === undefined && !zone.front);
  const rng = seededRandom(41);
  const total = TIMELESS_FLORA.reduce((sum, row) => sum + row.weight, 0);
  const lists = TIMELESS_FLORA.map((): DecoItem[] => []);
  const placed: DecoItem[] = [];
  for (let tries = 0; tries < 6000 && placed.length < FLORA_COUNT; tries++) {
    const x = (2 * rng() - 1) * 302;
    const z = (2 * rng() - 1) * 302;
    if (zoneDist(wild, x, z) > -6 || onRoad(x, z) || isle?.clear(x, z, 12) === false) continue;
    if (sectors.some((zone) => zoneDist(zone, x, z) < 4)) continue;
    if (placed.some((other) => (other.x - x) ** 2 + (other.z - z) ** 2 < 16 ** 2)) continue;
    let left = rng() * total;
    const found = TIMELESS_FLORA.findIndex((row) => (left -= row.weight) < 0);
    const kind = found < 0 ? TIMELESS_FLORA.length - 1 : found;
    const { min, max } = TIMELESS_FLORA[kind] ?? { min: 1, max: 1 };
    const item = { x, z, s: min + rng() * (max - min), r: 6 * rng() };
    placed.push(item);
    lists[kind]?.push(item);
  }
  lists.forEach((list, kind) => {
    const row = TIMELESS_FLORA[kind];
    if (row && list.length > 0) instancedDeco(view, row.build(), list);
  });
}
