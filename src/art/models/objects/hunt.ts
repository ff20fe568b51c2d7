/*
 * Lists the landmarks of the hunting forest as data: how many variants each has, what space it
 * blocks, what light it gives and which function builds it. The builders are stored, not called,
 * so no shapes are made when the table loads. `variants` has to agree with the builder:
 * `giantMushrooms` has three layouts and `runeStone` three sets of glyphs, while `thornBush` takes
 * no variant and differs by its random draws alone.
 */
import { archeryTarget, hideRack, hunterTower, trophyPost } from './hunt-camp';
import { HUNT_LAMP, HUNT_RUNE } from './hunt-kit';
import { boneScatter, wolfDen } from './hunt-lair';
import { forestAltar, runeStone, toppledStatue } from './hunt-relics';
import { ancientTree, giantMushrooms, rootArch, thornBush } from './hunt-woods';
import type { ObjectTable } from './type';

/**
 * Defaults that an entry spreads first, so that its own fields win; spread last, they would reset
 * them. `devMantar` keeps just the group, while `kokKemer` also keeps the single variant, the
 * fixed scale and the zero radius, and gives two `colliders` at its feet that leave the path
 * between them open.
 */
const hunted = { group: 'av', variants: 1, radius: 0, blob: 0, scale: [1, 1] } as const;

/** Landmarks of the hunting forest. */
export const HUNT: ObjectTable = {
  devMantar: {
    ...hunted,
    name: 'Dev Mantar',
    variants: 3,
    radius: 0.45,
    blob: 1.8,
    scale: [0.85, 1.15],
    light: { color: 0x5ff0e0, r: 3.6 },
    build: giantMushrooms,
  },
  dikenCali: {
    ...hunted,
    name: 'Dikenli Çalı',
    variants: 3,
    radius: 0.8,
    blob: 1.2,
    scale: [0.85, 1.2],
    build: thornBush,
  },
  kurtIni: {
    ...hunted,
    name: 'Kurt İni',
    colliders: [
      [0, -0.9, 2.2],
      [-1.5, 1.15, 0.85],
      [1.5, 1.2, 0.85],
    ],
    light: { color: 0xffa040, r: 2.2, at: [0, 2.2] },
    build: wolfDen,
  },
  kemikler: { ...hunted, name: 'Kemikler', variants: 3, blob: 0.6, scale: [0.85, 1.2], build: boneScatter },
  runTasi: {
    ...hunted,
    name: 'Rün Taşı',
    variants: 3,
    radius: 0.6,
    blob: 1.1,
    scale: [0.95, 1.15],
    light: { color: HUNT_RUNE, r: 2.6, at: [0, 0.6] },
    build: runeStone,
  },
  sunak: {
    ...hunted,
    name: 'Sunak',
    blob: 1.6,
    colliders: [
      [-0.7, 0, 0.75],
      [0.7, 0, 0.75],
    ],
    light: { color: HUNT_RUNE, r: 3.4 },
    build: forestAltar,
  },
  uluAgac: {
    ...hunted,
    name: 'Ulu Ağaç',
    radius: 1.5,
    blob: 4.2,
    light: { color: HUNT_LAMP, r: 3.6, at: [0, 2.2] },
    build: ancientTree,
  },
  kokKemer: {
    ...hunted,
    name: 'Kök Kemer',
    colliders: [
      [-2.4, 0, 0.6],
      [2.4, 0, 0.6],
    ],
    build: rootArch,
  },
  avKulesi: {
    ...hunted,
    name: 'Avcı Kulesi',
    radius: 1.35,
    blob: 2,
    light: { color: 0xffb04a, r: 3.8, y: 4.2 },
    build: hunterTower,
  },
  kupaDirek: {
    ...hunted,
    name: 'Av Kupası',
    variants: 2,
    radius: 0.25,
    blob: 0.45,
    scale: [0.95, 1.1],
    build: trophyPost,
  },
  postSergi: { ...hunted, name: 'Post Gergisi', variants: 2, radius: 0.8, blob: 1, build: hideRack },
  hedef: { ...hunted, name: 'Ok Hedefi', radius: 0.55, blob: 0.8, build: archeryTarget },
  heykelBasi: {
    ...hunted,
    name: 'Devrik Heykel',
    radius: 1.6,
    blob: 2.4,
    light: { color: 0x6fe6ff, r: 2.2, at: [0.6, 1.2] },
    build: toppledStatue,
  },
};
