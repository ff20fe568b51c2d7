/*
 * Lists the volcano's objects by key and ties each one to the function that builds it and to its
 * settings. An entry spreads a set of shared defaults first and then writes its own fields, so the
 * later ones win: fumarol replaces the 3 variants with 2. Some values come from the same constants
 * as the models, such as the mouth height of the fumarole, so that points and shapes change
 * together. The skeleton's colliders are derived too: each entry of SKELETON_RIBS gives a pair at
 * 1.75 times its size on either side of the middle.
 */
import type { ObjectTable } from './type';
import { fireAltar } from './volcano-altar';
import { caveMouth } from './volcano-cave';
import { volcanoCone } from './volcano-cone';
import { basaltBridge, rockArch } from './volcano-crossings';
import {
  BASALT_BRIDGE_DECK,
  FUMAROLE_MOUTH_Y,
  SKELETON_RIBS,
  VOLCANO_EMBER,
  VOLCANO_LAVA,
  VOLCANO_SULPHUR,
} from './volcano-kit';
import { ashBush, burntTree, emberGrass } from './volcano-plants';
import { basaltColumnCluster, basaltRidge, lavaRock, obsidianShards } from './volcano-rocks';
import { giantSkeleton } from './volcano-skeleton';
import { fumarole, lavaCrack, sulphurCrystals } from './volcano-vents';
import { emberCauldron, mineCart } from './volcano-works';

/**
 * The count of variants has to suit the builder. A builder such as lavaCrack tests for 0 and 1 and
 * treats any other number as its last shape, so a higher count would only repeat that one, while a
 * lower count would leave shapes unused. A radius and blob of 0 stay in force for entries that do
 * not set their own.
 */
const hot = { group: 'volkan', variants: 3, radius: 0, blob: 0, scale: [1, 1] } as const;
/**
 * For objects with a single shape, whose builder need not look at a variant. The group, radius,
 * blob and scale still come from the defaults above, so a change there reaches these entries as
 * well.
 */
const landmark = { ...hot, variants: 1 } as const;

/** The slopes of the volcano. */
export const VOLCANO: ObjectTable = {
  volkan: { ...landmark, name: 'Volkan', show: 50, points: { krater: [0, 24, 0] }, build: volcanoCone },
  bazaltSirt: { ...hot, name: 'Bazalt Sırtı', show: 6, line: 6, lineR: 1.5, build: basaltRidge },
  bazaltSutun: {
    ...hot,
    name: 'Bazalt Sütunları',
    radius: 1,
    blob: 1.4,
    scale: [0.85, 1.25],
    build: basaltColumnCluster,
  },
  obsidyen: { ...hot, name: 'Obsidyen', radius: 0.7, blob: 1, scale: [0.8, 1.3], build: obsidianShards },
  lavKaya: {
    ...hot,
    name: 'Lav Kayası',
    radius: 0.9,
    blob: 1.3,
    scale: [0.8, 1.35],
    light: { color: 0xff6a1a, r: 2.2 },
    build: lavaRock,
  },
  yanikAgac: { ...hot, name: 'Yanık Ağaç', radius: 0.4, blob: 1, scale: [0.9, 1.15], build: burntTree },
  fumarol: {
    ...hot,
    name: 'Fumarol',
    variants: 2,
    radius: 0.8,
    blob: 1.1,
    scale: [0.9, 1.2],
    light: { color: 0xff8a3a, r: 1.8 },
    points: { agiz: [0, FUMAROLE_MOUTH_Y, 0] },
    build: fumarole,
  },
  lavCatlagi: {
    ...hot,
    name: 'Lav Çatlağı',
    scale: [0.9, 1.2],
    show: 6,
    cast: false,
    light: { color: VOLCANO_LAVA, r: 2.6 },
    build: lavaCrack,
  },
  kukurt: {
    ...hot,
    name: 'Kükürt Kristali',
    radius: 0.5,
    blob: 0.7,
    scale: [0.8, 1.3],
    light: { color: VOLCANO_SULPHUR, r: 1.2 },
    build: sulphurCrystals,
  },
  devIskelet: {
    ...landmark,
    name: 'Dev İskelet',
    show: 12,
    colliders: [
      ...SKELETON_RIBS.flatMap(([x, size]) => [1, -1].map((side) => [x + 0.13, 1.75 * size * side, 0.3] as const)),
      [3.5, 0, 0.85],
      [4.45, 0.55, 0.6],
      [-4, 0, 0.5],
    ],
    build: giantSkeleton,
  },
  atesSunagi: {
    ...landmark,
    name: 'Ateş Sunağı',
    show: 9,
    colliders: [
      [0, 0, 2.5],
      [-2.1, 0.95, 1],
      [2.1, 0.95, 1],
      [0, -1.5, 1.6],
    ],
    light: { color: VOLCANO_EMBER, r: 4.5, at: [0, 0.6], y: 2.2 },
    build: fireAltar,
  },
  magaraAgzi: {
    ...landmark,
    name: 'Mağara Ağzı',
    show: 10,
    colliders: [
      [-2.85, 0.3, 1.2],
      [2.85, 0.3, 1.2],
      [-3.75, 0.9, 1.1],
      [3.85, 0.65, 1],
      [-2.9, -1.5, 1.7],
      [2.9, -1.5, 1.7],
      [0, -1.8, 2.3],
      [-4.4, -0.5, 0.8],
      [4.55, -0.4, 0.7],
    ],
    light: { color: VOLCANO_EMBER, r: 3.2, at: [0, 1.2] },
    points: { agiz: [0, 0, 2.4] },
    build: caveMouth,
  },
  kayaKemer: {
    ...landmark,
    name: 'Kaya Kemer',
    show: 11,
    colliders: [
      [-3.75, 0, 1.5],
      [3.85, 0, 1.5],
    ],
    build: rockArch,
  },
  bazaltKopru: { ...landmark, name: 'Bazalt Köprü', show: 10, deck: BASALT_BRIDGE_DECK, build: basaltBridge },
  korOtu: { ...hot, name: 'Kor Otu', scale: [0.8, 1.4], cast: false, build: emberGrass },
  kulCali: { ...hot, name: 'Kül Çalısı', radius: 0.5, blob: 0.9, scale: [0.85, 1.25], build: ashBush },
  madenArabasi: { ...hot, name: 'Maden Arabası', variants: 2, radius: 0.8, blob: 1.1, show: 3.4, build: mineCart },
  korKazani: {
    ...landmark,
    name: 'Kor Kazanı',
    radius: 1.1,
    blob: 1.6,
    show: 4.5,
    light: { color: 0xff8a3a, r: 5, y: 1.6 },
    build: emberCauldron,
  },
};
