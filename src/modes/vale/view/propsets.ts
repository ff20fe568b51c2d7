/*
 * Builds the props of five lands, 0 to 4, sorted by the role each plays beside the road. Small
 * makers pair a geometry with the radius and height that belong to it, and `biomePropSets` calls
 * them land by land. It is a generator that pauses before each land, so a caller can spread the
 * work, and the finished sets are its return value. The random shapes come from one seeded
 * sequence, so the order of the calls decides how they look.
 */
import type { BufferGeometry } from 'three';
import { crystalCluster, menhirGeometry, ruinWalls } from '../../../art/models/buildings/cityprops';
import {
  deadTreeGeometry,
  peakGeometry,
  pineGeometry,
  rockClusterGeometry,
  roundTreeGeometry,
  tuftGeometry,
} from '../../../art/models/scenery';
import { seededRandom } from '../../../core/rand';
import type { BiomeIndex } from './looks';
import { campBanner, campProp, campTent } from './props/camp';
import { canyonTallProp, hoodoo, lowProp, mesa, stoneColumn } from './props/canyon';
import { basaltColumns, fireTallProp, lavaPool } from './props/fire';
import { iceCrystals, iceLowProp, snowFir } from './props/ice';
import { nothing, type PropRecord, placeGeometry, propRecord, type Random } from './props/parts';
import { glowCrystal, runeGate, voidGlowProp, voidObelisk } from './props/void';

/** What stands in each land, by the part it plays there. A prop named twice is built twice and drawn twice as often. */

export interface PropSet {
  /** Along the edge of the road. */
  readonly wall: readonly PropRecord[];
  /** Farther out, and over the far land. */
  readonly big: readonly PropRecord[];
  /** Close to the edge; the first also stands where something taller would hide the road. */
  readonly small: readonly PropRecord[];
  readonly trees: readonly PropRecord[];
  /**
   * The rarest role along the road: at density 1, one edge point in twenty draws from it.
   */
  readonly spot: readonly PropRecord[];
}

const pine = (color: number) => propRecord(pineGeometry(color), 1.1, 3.6);
const roundTree = (color: number) => propRecord(roundTreeGeometry(color), 1.2, 2.9);
const deadTree = () => propRecord(deadTreeGeometry(), 0.5, 2.1);
const rock = (color: number) => propRecord(rockClusterGeometry(color), 1, 0.65);
const tuft = (color: number) => propRecord(tuftGeometry(color), 0.3, 0.5);
const crystal = (color: number) => propRecord(crystalCluster(color), 0.6, 1.9);
/**
 * The crystal goes in as the fourth argument behind an empty geometry. Radius and height match
 * those of the plain `crystal`.
 */
export const glowingCrystal = (color: number): PropRecord => propRecord(nothing(), 0.6, 1.9, glowCrystal(color));
/**
 * Four peaks of growing height: k = 0 gives 2.5, 0.3 gives 2.77 and 1 gives 3.4.
 */
const peaks = (stone: number, cap: number) =>
  [0, 0.3, 0.6, 1].map((k) => propRecord(peakGeometry(k, stone, cap), 1.3, 2.5 + 0.9 * k));
/**
 * `r` and `h` are those of the unscaled geometry and shrink along with it: 3.5 and 7.5 at s = 0.42
 * become 1.47 and 3.15.
 */
const scaled = (geometry: BufferGeometry, s: number, r: number, h: number) =>
  propRecord(placeGeometry(geometry, { s }), s * r, s * h);

/**
 * Three mesas of random shape, measured after building because their size isn't known beforehand.
 */
function mesas(rng: Random, k: number): PropRecord[] {
  return Array.from({ length: 3 }, () => {
    const geometry = placeGeometry(mesa(rng, k), { s: 0.42 });
    // The bounding box of a geometry is null until it has been computed.
    geometry.computeBoundingBox();
    // Only the far corner is read, so the radius is right for a shape centred on its origin: a
    // corner at x 1.2, z 0.9 gives 1.2.
    const { x = 1, y = 1, z = 1 } = geometry.boundingBox?.max ?? {};
    return propRecord(geometry, Math.max(x, z), y);
  });
}

export type PropSets = Readonly<Record<BiomeIndex, PropSet>>;

/** The same props for every view of a level. */
export function* biomePropSets(): Generator<void, PropSets> {
  // The seed is fixed and the sequence starts anew with each call. One more draw, or two entries
  // swapped, changes the random shapes built after it.
  const rng = seededRandom(99);
  // These are functions, not records: each call builds another geometry, so two needles in one
  // list differ in shape.
  const needle = () => propRecord(hoodoo(rng), 1, 4);
  const cactus = () => propRecord(canyonTallProp(rng), 0.8, 3);
  const spikes = () => propRecord(iceCrystals(rng), 0.9, 3);
  const drift = () => propRecord(iceLowProp(rng), 1.6, 0.6);
  const basalt = () => propRecord(basaltColumns(rng), 1.2, 3.6);
  const vent = () => propRecord(fireTallProp(), 0.6, 1.9);
  const brokenColumn = () => propRecord(stoneColumn(rng), 0.9, 6);
  // Wrapped in functions so that no land is built before the loop below asks for it.
  const build: Readonly<Record<BiomeIndex, () => PropSet>> = {
    0: () => ({
      wall: [pine(0x2f6a3a), pine(0x3a7a40), roundTree(0x4a9a3a)],
      big: peaks(0x5a6a4a, 0x9aa890),
      small: [rock(0x8a8478), tuft(0x5a8a3a), tuft(0x7a9a3a)],
      trees: [pine(0x2f6a3a), roundTree(0x5aa040)],
      spot: [
        propRecord(campTent(0xc8a070), 1.7, 2.6),
        propRecord(campTent(0x8a5a3a), 1.7, 2.6),
        propRecord(campProp(rng), 1.4, 1.2),
        propRecord(campBanner(0xb8202a), 0.5, 4.4),
      ],
    }),
    // The two calls of `mesas` give six entries, so the wall list holds nine, two thirds of them
    // mesas.
    1: () => ({
      wall: [
        ...mesas(rng, 1),
        ...mesas(rng, 0.8),
        needle(),
        needle(),
        propRecord(peakGeometry(0.3, 0x9a5638, 0xd0a070), 1.3, 2.8),
      ],
      big: [...mesas(rng, 1.3), needle(), propRecord(peakGeometry(0.6, 0x8a4a30, 0xc89060), 1.3, 3)],
      small: [rock(0xa0603a), rock(0xb87a50), tuft(0xa89050), deadTree(), propRecord(lowProp(rng), 1.4, 0.6), cactus()],
      trees: [deadTree(), cactus(), cactus()],
      spot: [propRecord(menhirGeometry(), 0.6, 2.9), brokenColumn(), brokenColumn()],
    }),
    2: () => ({
      wall: [...peaks(0x8aa4bc, 0xf4f8ff), propRecord(snowFir(), 1.1, 3.7), spikes()],
      big: peaks(0x9ab4cc, 0xffffff),
      small: [rock(0xd8e4f0), spikes(), spikes(), drift(), drift()],
      trees: [propRecord(snowFir(), 1.1, 3.7)],
      spot: [crystal(0x7fd8ff), crystal(0xa8f0ff)],
    }),
    3: () => ({
      wall: [...peaks(0x2a2422, 0x5a3a30), basalt(), basalt()],
      big: peaks(0x241e1c, 0x4a2a20),
      small: [rock(0x3a302c), rock(0x2a2220), deadTree(), lavaPool(1.6), vent()],
      trees: [deadTree(), vent()],
      spot: [lavaPool(3), lavaPool(2.2), glowingCrystal(0xff5a1a), propRecord(lowProp(rng, 0x8a7a68), 1.4, 0.6)],
    }),
    // The rune gate has to stay last in `wall`: `arenaRims` takes the last entry as the post that
    // rings the arenas of this land.
    4: () => ({
      wall: [...peaks(0x2a1a3a, 0x7a5aa8), voidObelisk(), scaled(runeGate(rng, true), 0.42, 3.5, 7.5)],
      big: peaks(0x22162e, 0x5a3a8a),
      small: [rock(0x3a2a4a), glowingCrystal(0xa050ff), voidGlowProp(rng), voidGlowProp(rng)],
      trees: [glowingCrystal(0xc070ff), voidGlowProp(rng)],
      spot: [propRecord(ruinWalls(), 8, 7.5), voidObelisk(), scaled(runeGate(rng, false), 0.7, 3.5, 10.5)],
    }),
  };
  const sets: Partial<Record<BiomeIndex, PropSet>> = {};
  for (const biome of [0, 1, 2, 3, 4] as const) {
    // The pause comes before the work, so the first step of the generator builds no land yet.
    yield;
    sets[biome] = build[biome]();
  }
  // The cast holds because the loop has filled all five keys.
  return sets as PropSets;
}
