/*
 * Builds the table of scenery for one castle setting, where each id pairs a generator with the
 * plain data that places it: footprint, shadow, size range, light, named points and showcase
 * width. Every entry spreads `base` first and then overrides what differs, so an entry's own keys
 * must stay after the spread. Solid ground comes in three forms: a single `radius`, a list of
 * `colliders`, or `line` with `lineR` for pieces laid in a row. An entry with none of them, such
 * as `sato` or `buzYarigi`, keeps radius 0. `ring` and `grid` run once, while the table is being
 * built.
 */
import { frostCastle } from './summit-castle';
import { giantGate, giantStoneBridge, grandStair, watchTower } from './summit-gate';
import { CASTLE_GATE_Y, CASTLE_TOWER_Y, GIANT_BRIDGE_DECK } from './summit-kit';
import {
  armourPile,
  frostTorch,
  frozenFountain,
  iceCrevasse,
  iceRuneStone,
  iceSpikes,
  summitBannerPole,
} from './summit-props';
import { dragonBones, giantBell, giantChain, giantColumn, giantSword } from './summit-relics';
import { snowRidge } from './summit-ridge';
import { siegeWreck } from './summit-siege';
import { brokenStatue, guardianStatue, tombMonument } from './summit-statues';
import { castleRampart, damWall } from './summit-walls';
import type { ObjectTable, ObjectType } from './type';

/**
 * Centre offset and radius on the ground plane, in the shape that `ObjectType.colliders` expects;
 * there is no height in it. Loose circles and spread lists can therefore be mixed in one array.
 * The bridge gets 5 x 2 = 10 parapet circles from one `grid` call and 2 x 2 = 4 from the second,
 * 14 in all.
 */
type Circle = readonly [x: number, z: number, r: number];

/**
 * Defaults that hold until an entry names the key again. `as const` keeps `scale` a pair instead
 * of a loose `number[]`, and `satisfies` checks the values while leaving out the required
 * `variants` and `build`, so the compiler still demands those two from every entry.
 */
const base = { group: 'zirve', radius: 0, blob: 0, scale: [1, 1] } as const satisfies Partial<ObjectType>;

/** Circles of one size around the middle. */
const ring = (count: number, out: number, r: number): Circle[] =>
  Array.from({ length: count }, (_, k) => {
    // Dividing by `count` and not by `count - 1` keeps the last circle off the first one. With 8
    // circles the step is 45 degrees. At 2.6 out the neighbours lie about 1.99 apart, less than
    // twice their radius of 1.25, so they overlap and leave no gap to slip through.
    const bearing = (k * Math.PI * 2) / count;
    // Sine feeds x and cosine feeds z, so the first circle lies on +z, the way an object looks,
    // and the next ones turn toward +x. The outer reach is `out + r`: `ring(6, 1.5, 2.3)` ends 3.8
    // from the middle at its farthest points. A count of 0 gives an empty list.
    return [out * Math.sin(bearing), out * Math.cos(bearing), r];
  });

/** Circles of one size wherever a row and a column meet. */
const grid = (xs: readonly number[], zs: readonly number[], r: number): Circle[] =>
  xs.flatMap((x) => zs.map((z): Circle => [x, z, r]));

/** The frozen castle on the summit. */
export const SUMMIT: ObjectTable = {
  sato: {
    ...base,
    name: 'Ayaz Şatosu',
    variants: 1,
    build: frostCastle,
    points: { kapi: [0, CASTLE_GATE_Y, 18], kule: [0, CASTLE_TOWER_Y, -7] },
    show: 90,
  },
  dagSirti: { ...base, name: 'Karlı Dağ Sırtı', variants: 3, build: snowRidge, line: 12, lineR: 2.5, show: 12 },
  setDuvar: { ...base, name: 'Set Duvarı', variants: 3, build: damWall, line: 8, lineR: 1, show: 8 },
  devMerdiven: {
    ...base,
    name: 'Anıtsal Merdiven',
    variants: 1,
    build: grandStair,
    colliders: [...grid([4.6, -4.6], [5.15, -5.15], 0.9), ...grid([4.55, -4.55], [2.6, 0, -2.6], 0.6)],
    show: 12,
  },
  surDuvar: { ...base, name: 'Şato Suru', variants: 3, build: castleRampart, line: 8, lineR: 1.6, show: 8 },
  devKapi: {
    ...base,
    name: 'Dev Kapı',
    variants: 1,
    build: giantGate,
    colliders: [...grid([6.95, -6.95, 9.15, -9.15], [1.9, -1.9], 2.35), [5.9, 4.7, 1], [-5.9, 4.7, 1]],
    light: { color: 0x4cb8ff, r: 6, at: [0, 4.5], y: 3 },
    points: { gecit: [0, 0, 0] },
    show: 24,
  },
  gozcuKulesi: {
    ...base,
    name: 'Gözcü Kulesi',
    variants: 2,
    blob: 4.5,
    build: watchTower,
    colliders: [[0, 0, 2.5], ...ring(6, 1.5, 2.3)],
    light: { color: 0x4cb8ff, r: 7, y: 16 },
    points: { ates: [0, 22.5, 0] },
    show: 10,
  },
  devHeykel: {
    ...base,
    name: 'Dev Muhafız Heykeli',
    variants: 2,
    blob: 3.6,
    build: guardianStatue,
    colliders: [[0, 0, 2.5], ...grid([1.8, -1.8], [1.8, -1.8], 1)],
    show: 8,
  },
  kirikHeykel: {
    ...base,
    name: 'Kırık Heykel',
    variants: 3,
    blob: 2.6,
    scale: [0.9, 1.15],
    build: brokenStatue,
    colliders: [
      [0, 0, 2],
      [0, 1.8, 1],
    ],
    show: 8,
  },
  devKilic: {
    ...base,
    name: 'Dev Kılıç',
    variants: 1,
    radius: 1.1,
    blob: 2.2,
    scale: [0.95, 1.1],
    build: giantSword,
    light: { color: 0x8ff0ff, r: 4.2, y: 3 },
    show: 7,
  },
  devSutun: {
    ...base,
    name: 'Dev Sütun',
    variants: 3,
    blob: 2,
    scale: [0.95, 1.05],
    build: giantColumn,
    colliders: [[0, 0, 1.6]],
    show: 15,
  },
  devZincir: {
    ...base,
    name: 'Dev Zincir',
    variants: 2,
    build: giantChain,
    colliders: [
      [4.9, 0, 1.6],
      [-5, 0, 1.3],
    ],
    show: 13,
  },
  ejderKemigi: {
    ...base,
    name: 'Ejder Kemiği',
    variants: 2,
    build: dragonBones,
    colliders: grid([5.8, -5.8], [-4.2, 0, 4.2], 1.1),
    show: 16,
  },
  kusatmaKalintisi: {
    ...base,
    name: 'Kuşatma Kalıntısı',
    variants: 3,
    blob: 3,
    build: siegeWreck,
    colliders: [
      [0, -2.4, 1.8],
      [0, 0, 2.2],
      [0, 2.4, 1.8],
    ],
    show: 9,
  },
  sancakDiregi: {
    ...base,
    name: 'Sancak Direği',
    variants: 3,
    radius: 0.35,
    blob: 0.7,
    scale: [0.95, 1.1],
    build: summitBannerPole,
    show: 3.2,
  },
  ayazMesalesi: {
    ...base,
    name: 'Ayaz Meşalesi',
    variants: 2,
    radius: 0.6,
    blob: 0.9,
    scale: [0.95, 1.1],
    build: frostTorch,
    light: { color: 0x4cb8ff, r: 4.5, y: 2.4 },
  },
  buzRunTasi: {
    ...base,
    name: 'Buz Rün Taşı',
    variants: 3,
    radius: 0.8,
    blob: 1.2,
    scale: [0.95, 1.2],
    build: iceRuneStone,
    light: { color: 0x8ff0ff, r: 2.8, at: [0, 0.8] },
  },
  donmusCesme: {
    ...base,
    name: 'Donmuş Çeşme',
    variants: 1,
    build: frozenFountain,
    colliders: [[0, 0, 2.5], ...ring(8, 2.6, 1.25)],
    light: { color: 0x8fe4ff, r: 5.5, y: 3 },
    show: 9,
  },
  mezarAniti: {
    ...base,
    name: 'Mezar Anıtı',
    variants: 3,
    radius: 1.3,
    blob: 1.8,
    scale: [0.95, 1.1],
    build: tombMonument,
    show: 5,
  },
  buzDiken: {
    ...base,
    name: 'Buz Dikenleri',
    variants: 3,
    scale: [0.85, 1.2],
    build: iceSpikes,
    colliders: [
      [-2.2, 0, 1],
      [0, 0, 1.2],
      [2.2, 0, 1],
    ],
    light: { color: 0x8fe4ff, r: 3 },
    show: 8,
  },
  tasKopruDev: {
    ...base,
    name: 'Dev Taş Köprü',
    variants: 1,
    build: giantStoneBridge,
    deck: GIANT_BRIDGE_DECK,
    colliders: [...grid([-6, -3, 0, 3, 6], [3.25, -3.25], 0.45), ...grid([8.3, -8.3], [3.8, -3.8], 0.9)],
    show: 19,
  },
  buzYarigi: {
    ...base,
    name: 'Buz Yarığı',
    variants: 3,
    scale: [0.9, 1.3],
    build: iceCrevasse,
    cast: false,
    show: 13,
  },
  devCan: {
    ...base,
    name: 'Dev Çan',
    variants: 2,
    blob: 2.6,
    build: giantBell,
    colliders: [
      [0, 0, 2.2],
      [2.9, 0, 0.7],
      [-2.9, 0, 0.7],
    ],
    show: 8,
  },
  zirhYigini: {
    ...base,
    name: 'Zırh Yığını',
    variants: 2,
    radius: 0.9,
    blob: 1.2,
    scale: [0.9, 1.15],
    build: armourPile,
  },
};
