/*
 * Puts the builders for trees, rocks and plants into one table, keyed by id, with a shown name, a
 * number of variants and settings for size and placing. Builders that need colours or amounts are
 * made once, when the module loads, and then called for each build; the others are entered
 * directly. The flowers have five variants because their builder picks one of five palettes by the
 * variant, while the other builders take only the random source and get their variety from it.
 */
import {
  bushBuilder,
  fernClump,
  flowerClump,
  grassClump,
  mushroomBuilder,
  reedClump,
  waterLily,
} from './nature-plants';
import { natureRock, pebbleScatter, standingStone } from './nature-rocks';
import { birchTree, broadleafTree, deadTree, fallenLog, pineTree, treeStump } from './nature-trees';
import type { ObjectTable } from './type';

/**
 * These shared settings are spread into the entries below. Whatever an entry writes after the
 * spread wins, so the order inside an entry matters.
 */
const wood = { group: 'agac' } as const;
const stone = { group: 'kaya' } as const;
/**
 * Plants start with radius and blob at 0, and an entry that needs more sets it after the spread,
 * as the red mushroom does with its blob of 0.3.
 */
const plant = { group: 'bitki', radius: 0, blob: 0 } as const;
/**
 * Shared by the three broadleaf trees. The cherry tree puts its own scale after the spread and so
 * gets 0.85 to 1.1 instead of 0.9 to 1.2. The constant assertion keeps scale a pair rather than an
 * array of any length.
 */
const oak = { ...wood, radius: 0.5, blob: 2.3, scale: [0.9, 1.2] } as const;
const pine = { ...wood, radius: 0.45, blob: 1.9, scale: [0.9, 1.3] } as const;
/**
 * Holds the number of variants too, so the bare and the mossy rock differ only in name and in the
 * moss given to their builder.
 */
const rock = { ...stone, variants: 3, radius: 1, blob: 1.5, scale: [0.7, 1.5] } as const;
/**
 * Stays in the plants' group but replaces their zero radius and blob. A change here reaches both
 * the plain bush and the one with berries.
 */
const bush = { ...plant, radius: 0.5, blob: 1, scale: [0.8, 1.3] } as const;

/** Trees, rocks and plants of the forest. */
export const NATURE: ObjectTable = {
  mese: { name: 'Meşe', ...oak, variants: 3, build: broadleafTree({ lo: 0x2a6a34, hi: 0x8ecb4c }) },
  sonbahar: { name: 'Sonbahar Ağacı', ...oak, variants: 2, build: broadleafTree({ lo: 0xa3401c, hi: 0xf7b23c }) },
  kiraz: {
    name: 'Kiraz Ağacı',
    ...oak,
    variants: 2,
    scale: [0.85, 1.1],
    build: broadleafTree({ lo: 0xd0608e, hi: 0xffd3e2, bark: 0x4f3830, barkDark: 0x33241f }),
  },
  cam: { name: 'Çam', ...pine, variants: 3, build: pineTree({ lo: 0x1c4f38, hi: 0x4f9a5a }) },
  camKoyu: { name: 'Koyu Çam', ...pine, variants: 2, build: pineTree({ lo: 0x173f3a, hi: 0x3f8273 }) },
  hus: { name: 'Huş', ...wood, variants: 3, radius: 0.3, blob: 1.3, scale: [0.9, 1.2], build: birchTree },
  kuru: { name: 'Kuru Ağaç', ...wood, variants: 2, radius: 0.4, blob: 1, scale: [0.9, 1.2], build: deadTree },
  kutuk: { name: 'Kütük', ...wood, variants: 2, radius: 0.55, blob: 0.9, scale: [0.9, 1.2], build: treeStump },
  tomruk: { name: 'Tomruk', ...wood, variants: 2, radius: 0.9, blob: 1.3, scale: [0.9, 1.15], build: fallenLog },
  kaya: { name: 'Kaya', ...rock, build: natureRock(0) },
  kayaYosunlu: { name: 'Yosunlu Kaya', ...rock, build: natureRock(1) },
  cakil: { name: 'Çakıl', ...stone, variants: 3, radius: 0, blob: 0, scale: [0.8, 1.4], build: pebbleScatter },
  dikilitas: {
    name: 'Dikilitaş',
    ...stone,
    variants: 2,
    radius: 0.6,
    blob: 1.1,
    scale: [0.95, 1.15],
    light: { color: 0x5fe0ff, r: 2.6 },
    build: standingStone,
  },
  cali: { name: 'Çalı', ...bush, variants: 3, build: bushBuilder({ lo: 0x2c6a36, hi: 0x86c24a }) },
  caliMeyveli: {
    name: 'Meyveli Çalı',
    ...bush,
    variants: 2,
    build: bushBuilder({ lo: 0x2a6240, hi: 0x6fb85a }, 0xe0344a),
  },
  cimen: {
    name: 'Çimen',
    ...plant,
    variants: 3,
    scale: [0.8, 1.4],
    cast: false,
    build: grassClump(0.42, 9, { base: 0x3f7a38, tip: 0x9ad05a, tip2: 0xc4e070 }),
  },
  cimenUzun: {
    name: 'Uzun Ot',
    ...plant,
    variants: 3,
    scale: [0.8, 1.3],
    cast: false,
    build: grassClump(0.85, 11, { base: 0x4a7a34, tip: 0xb8cf62, tip2: 0xe0d67a }),
  },
  cicek: { name: 'Çiçek', ...plant, variants: 5, scale: [0.9, 1.4], cast: false, build: flowerClump },
  mantar: {
    name: 'Mantar',
    ...plant,
    variants: 2,
    blob: 0.3,
    scale: [0.8, 1.3],
    build: mushroomBuilder({ cap: 0xe0443a, gill: 0xb02a26 }),
  },
  mantarIsik: {
    name: 'Işık Mantarı',
    ...plant,
    variants: 2,
    scale: [0.8, 1.2],
    light: { color: 0x5ff0e0, r: 1.5 },
    build: mushroomBuilder({ cap: 0x4fe6d8, gill: 0x1f9fb8, glow: 0.55 }, 0.95, 1.25),
  },
  egrelti: { name: 'Eğrelti', ...plant, variants: 3, blob: 0.5, scale: [0.8, 1.4], cast: false, build: fernClump },
  kamis: { name: 'Kamış', ...plant, variants: 3, scale: [0.8, 1.2], water: [-0.95, -0.12], build: reedClump },
  nilufer: {
    name: 'Nilüfer',
    ...plant,
    variants: 3,
    scale: [0.8, 1.3],
    cast: false,
    water: [-8, -1.1],
    build: waterLily,
  },
};
