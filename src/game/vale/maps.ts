/*
 * Holds the hand-drawn templates that the layout code turns into levels. Spine points are x, z,
 * width and biome, where width 0 carries the last one on; arenas name a point, a radius and a
 * boss. Packs and chests begin with section and stretch, stretch k running from point k to k + 1,
 * then the share of the way along it. After that a pack has a sideways distance and its monsters,
 * a chest its side, 1 or -1, and its tier. The stretch number must therefore stay below the last
 * point's index.
 */
import type { TitanMapTemplate } from './types';

/** The levels as they are drawn up. Arenas never stand on the first point, and no point repeats. */

const TITAN: TitanMapTemplate = {
  id: 'titan',
  spine: [
    [0, 0, 11, 'camp'],
    [0, -45, 8, 'canyon'],
    [24, -90, 0, 'canyon'],
    [-12, -135, 0, 'canyon'],
    [0, -200, 0, 'canyon'],
    [-22, -270, 0, 'ice'],
    [20, -320, 0, 'ice'],
    [0, -400, 0, 'ice'],
    [24, -470, 0, 'fire'],
    [-20, -520, 0, 'fire'],
    [0, -605, 0, 'fire'],
    [-24, -680, 8, 'void'],
    [22, -740, 0, 'void'],
    [0, -835, 0, 'void'],
  ],
  arenas: [
    [4, 22, 'giant'],
    [7, 24, 'frost'],
    [10, 26, 'wyrm'],
    [13, 26, 'void'],
  ],
  packs: [
    [0, 1, 0.4, 0, ['cut', 'cut', 'cut', 'spear']],
    [0, 2, 0.5, 1, ['cut', 'cut', 'spear', 'spear', 'hurl']],
    [0, 3, 0.15, 0, ['ogre', 'cut', 'spear', 'hurl']],
    [1, 4, 0.7, 0, ['lance', 'rime', 'rime', 'lance']],
    [1, 5, 0.5, -1, ['lance', 'lance', 'rime', 'rime', 'rime']],
    [1, 6, 0.2, 0, ['yeti', 'lance', 'rime', 'rime']],
    [2, 7, 0.72, 0, ['boom', 'cinder', 'ash', 'cinder']],
    [2, 8, 0.5, 1, ['boom', 'boom', 'cinder', 'ash', 'ash']],
    [2, 9, 0.2, 0, ['scale', 'cinder', 'boom', 'ash']],
    [3, 10, 0.72, 0, ['spawn', 'spawn', 'rift', 'rift']],
    [3, 11, 0.5, -1, ['spawn', 'spawn', 'spawn', 'rift', 'rift']],
    [3, 12, 0.2, 0, ['brute', 'spawn', 'rift', 'rift']],
  ],
  chests: [
    [0, 0, 0.7, 1, 0],
    [0, 1, 0.8, 1, 2],
    [0, 2, 0.85, -1, 1],
    [1, 4, 0.9, 1, 0],
    [1, 5, 0.25, -1, 2],
    [1, 5, 0.85, 1, 1],
    [2, 7, 0.95, -1, 0],
    [2, 8, 0.25, 1, 2],
    [2, 8, 0.85, -1, 1],
    [3, 10, 0.95, 1, 1],
    [3, 11, 0.25, -1, 2],
    [3, 11, 0.85, 1, 1],
  ],
  bounds: { x0: -80, x1: 80, z0: -920, z1: 40 },
};

/** Below a Sky Keep: two packs, then those who guard the way to its stone. */
const PASSAGE: TitanMapTemplate = {
  id: 'passage',
  spine: [
    [0, 0, 10, 'camp'],
    [0, -35, 8, 'canyon'],
    [14, -75, 0, 'canyon'],
    [0, -130, 0, 'canyon'],
  ],
  arenas: [[3, 20, 'guards']],
  packs: [
    [0, 1, 0.3, 0, ['cut', 'cut', 'spear', 'hurl']],
    [0, 2, 0.12, 0, ['ogre', 'cut', 'spear', 'spear']],
  ],
  chests: [],
  bounds: { x0: -60, x1: 60, z0: -165, z1: 30 },
};

/**
 * Keyed by each template's own id, so a new map has to be listed here to be found, and a repeated
 * id would replace the earlier map.
 */
export const TITAN_MAPS: ReadonlyMap<string, TitanMapTemplate> = new Map([TITAN, PASSAGE].map((map) => [map.id, map]));
/**
 * Stands in for map names that are not in the table.
 */
export const DEFAULT_MAP = TITAN;
