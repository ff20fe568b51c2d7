/*
 * Lists the ruins, camp props and woodwork under the ids that maps use, and joins each builder to
 * the data the world needs around it. The registry goes through this table when it loads and calls
 * a builder once a shape is asked for. Colliders, lights and lengths describe what the builders
 * make, so they must change with them: the arch's colliders sit at its piers, and the lantern's
 * light at its lamp.
 */
import { campBanner, campfire, campTent, signpost, woodenBarrel, woodenChest } from './props-camp';
import { ruinArch, ruinedWall, stoneColumn, stoneSlab } from './props-ruins';
import { archedBridge, fenceSection, lanternPost, PLANK_BRIDGE_DECK, stoneWell } from './props-wood';
import type { ObjectTable } from './type';

/**
 * Spread first in each entry, so that whatever follows overrides it. An entry that names no
 * variants has one, and a radius of 0 stays unless the entry gives its own, as the arch and the
 * wall use colliders instead.
 */
const built = { group: 'yapi', variants: 1, radius: 0, blob: 0, scale: [1, 1] } as const;

/** Ruins, camps and what people left in the forest. */
export const PROPS: ObjectTable = {
  cit: { ...built, name: 'Çit', variants: 3, line: 2, build: fenceSection },
  fener: {
    ...built,
    name: 'Fener',
    variants: 2,
    radius: 0.25,
    blob: 0.5,
    light: { color: 0xffb04a, r: 5.5, at: [0.56, 0], y: 2.1 },
    build: lanternPost,
  },
  sutun: { ...built, name: 'Sütun', variants: 2, radius: 0.6, blob: 1, build: stoneColumn(false) },
  kirikSutun: { ...built, name: 'Kırık Sütun', variants: 3, radius: 0.6, blob: 1, build: stoneColumn(true) },
  kemer: {
    ...built,
    name: 'Kemer',
    colliders: [
      [-1.55, 0, 0.6],
      [1.55, 0, 0.6],
    ],
    build: ruinArch,
  },
  duvar: {
    ...built,
    name: 'Yıkık Duvar',
    variants: 3,
    colliders: [
      [-1, 0, 0.5],
      [0, 0, 0.5],
      [1, 0, 0.5],
    ],
    build: ruinedWall,
  },
  kopru: { ...built, name: 'Köprü', deck: PLANK_BRIDGE_DECK, build: archedBridge },
  kampAtesi: {
    ...built,
    name: 'Kamp Ateşi',
    radius: 0.7,
    blob: 1,
    light: { color: 0xff8a3a, r: 6.5, y: 0.8 },
    build: campfire,
  },
  sandik: { ...built, name: 'Sandık', radius: 0.55, blob: 0.8, scale: [0.85, 1.1], build: woodenChest },
  fici: { ...built, name: 'Fıçı', radius: 0.42, blob: 0.65, scale: [0.9, 1.1], build: woodenBarrel },
  tabela: { ...built, name: 'Tabela', variants: 2, radius: 0.2, blob: 0.4, build: signpost },
  cadir: { ...built, name: 'Çadır', variants: 3, radius: 1.4, blob: 2, build: campTent },
  kuyu: { ...built, name: 'Kuyu', radius: 1.1, blob: 1.5, build: stoneWell },
  sancak: { ...built, name: 'Sancak', variants: 4, radius: 0.25, blob: 0.4, build: campBanner },
  tasPlaka: { ...built, name: 'Taş Plaka', variants: 4, scale: [0.8, 1.3], cast: false, build: stoneSlab },
};
