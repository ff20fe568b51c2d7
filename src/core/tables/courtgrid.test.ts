/*
 * Checks the rules of the court grid in four areas: generated terrain, placing a single thing,
 * checking a whole layout, and cutting walls into sections. Small helpers build items and layouts,
 * at level 1 unless told otherwise, and share one flat terrain so that rock or hills cannot
 * disturb the cases about items. Layout errors are compared as whole ordered lists, so an extra
 * error fails a case just as a missing one does.
 */
import { describe, expect, it } from 'vitest';
import { layoutErrors, placeError, wallSections } from '../formulas/courtlayout';
import { inStoneArea, inStrip, makeCourtTerrain } from '../formulas/courtterrain';
import type { CourtItem, CourtLayout } from '../types/court';
import { COURT_SIDE, T_FLAT, T_ROCK } from './courtgrid';

/**
 * A new Uint8Array is filled with zeros and T_FLAT is 0, so each cell counts as flat.
 */
const flat = new Uint8Array(COURT_SIDE * COURT_SIDE);
/**
 * The stone is 4 cells wide, so from 26 it covers 26 to 29 and sits evenly around COURT_MIDDLE,
 * which is 28.
 */
const STONE: CourtItem = { k: 'hq', x: 26, z: 26, lv: 1 };
const item = (k: string, x: number, z: number, lv = 1): CourtItem => ({ k, x, z, lv });
const layout = (items: CourtItem[], posts: CourtLayout['posts'] = [], lv = 1): CourtLayout => ({ lv, items, posts });
/**
 * Draws only the outline of a rectangle, both corners included; the cells inside stay flat. Cells
 * lie row by row, so x = 15, z = 15 is index 15 * 56 + 15 = 855.
 */
const rockAround = (x0: number, z0: number, x1: number, z1: number): Uint8Array => {
  const terrain = new Uint8Array(COURT_SIDE * COURT_SIDE);
  for (let x = x0; x <= x1; x++) for (const z of [z0, z1]) terrain[z * COURT_SIDE + x] = T_ROCK;
  for (let z = z0; z <= z1; z++) for (const x of [x0, x1]) terrain[z * COURT_SIDE + x] = T_ROCK;
  return terrain;
};

describe('terrain', () => {
  it('is the same for the same seed, flat on the strip, free of rock around the stone', () => {
    for (let seed = 1; seed <= 40; seed++) {
      const terrain = makeCourtTerrain(seed);
      expect(makeCourtTerrain(seed)).toEqual(terrain);
      expect(new Set(terrain).size).toBeGreaterThan(2);
      // Collects the indexes of bad cells instead of asserting on each one, so a failure lists all
      // of them for that seed.
      const wrong = [...terrain.keys()].filter((cell) => {
        const [x, z] = [cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)];
        return (inStrip(x, z) && terrain[cell] !== T_FLAT) || (inStoneArea(x, z, 1) && terrain[cell] === T_ROCK);
      });
      expect(wrong).toEqual([]);
    }
    expect(makeCourtTerrain(1)).not.toEqual(makeCourtTerrain(2));
  });
});

describe('placing', () => {
  const items = [STONE, item('store', 10, 10), item('wall', 20, 20)];
  // The store covers 10 to 12 on both axes. A tower at x 13 touches it, while one at 14 leaves a
  // free column; walls are thin and may touch. A catapult is 3 wide: at 53 it ends on 55, the last
  // cell, and at 54 it would leave the grid.
  it.each([
    ['tower', 'watch', 14, 10, ''],
    ['tower beside a vein', 'watch', 13, 10, 'gap'],
    ['tower on a vein', 'watch', 12, 12, 'overlap'],
    ['tower beside a wall', 'watch', 21, 20, ''],
    ['wall beside a wall', 'wall', 21, 20, ''],
    ['wall beside a vein', 'wall', 13, 10, ''],
    ['thing in the last cells', 'catapult', 53, 30, 'strip'],
    ['thing past the edge', 'catapult', 54, 30, 'bounds'],
  ])('%s', (_, kind, x, z, error) => {
    expect(placeError(items, flat, kind, x, z)).toBe(error);
  });

  it('takes no notice of the thing that is moved', () => {
    // The last argument is the index of the store in items. Its new place shares columns 11 and 12
    // with the old one, so it would overlap itself if it were not left out.
    expect(placeError(items, flat, 'store', 11, 10, 1)).toBe('');
  });
});

describe('layout check', () => {
  // Steps of 3 leave one free column between towers 2 cells wide, so four of them break only the
  // counts: level 1 allows 3 towers, and 2 of a kind.
  const watches = (n: number) => Array.from({ length: n }, (_, i) => item('watch', 6 + 3 * i, 6));
  const wall = item('wall', 20, 20);
  const post = (u: number, hide: number, x = 0, z = 0, b?: number) => ({ u, hide, x, z, b });
  // Numbers in the expected errors are indexes into items or posts. The level 13 case has no stone
  // either but expects only 'lv', so a bad level must end the check. From 2 ** 53 on, adding 1 no
  // longer changes a number, so that place must be refused before anything counts through its
  // cells.
  const cases: [string, CourtLayout, string[]][] = [
    ['a stone alone', layout([STONE]), []],
    ['a level that no stone has', layout([], [], 13), ['lv']],
    ['no stone', layout([]), ['hq']],
    ['a stone off the middle', layout([item('hq', 20, 26)]), ['core']],
    ['a thing above the stone level', layout([STONE, item('wall', 20, 20, 2)]), ['item:1:lv']],
    ['a thing between cells', layout([STONE, item('wall', 20.5, 20)]), ['item:1:lv']],
    ['a place that no grid has', layout([STONE, item('store', 2 ** 53, 20)]), ['item:1:bounds']],
    ['a trap that is not open yet', layout([STONE, item('lurk', 20, 20)]), ['item:1:locked']],
    ['a tower that nobody knows', layout([STONE, item('frost', 20, 20)]), ['item:1:locked']],
    ['too many towers', layout([STONE, ...watches(4)]), ['count:tow', 'count:watch']],
    ['a post with a guard twice', layout([STONE], [post(0, 0, 9, 9), post(0, 0, 9, 9)]), ['post:1:u', 'post:1:cell']],
    ['a post on the strip', layout([STONE], [post(0, 0, 1, 9)]), ['post:0:cell']],
    ['a tower post without a tower', layout([STONE, wall], [post(0, 1, 0, 0, 1)]), ['post:0:tower']],
    ['a wall with two on top', layout([STONE, wall], [post(0, 3, 0, 0, 1), post(1, 3, 0, 0, 1)]), ['post:1:top']],
    ['an ambush beside a wall', layout([STONE, wall], [post(0, 2, 21, 20)]), []],
    ['an ambush without a wall', layout([STONE, wall], [post(0, 2, 22, 20)]), ['post:0:wall']],
    [
      'too many guards',
      layout(
        [STONE],
        [0, 1, 2].map((u) => post(u, 0, 9 + u, 9)),
      ),
      ['count:guard'],
    ],
  ];
  it.each(cases)('%s', (_, plan, errors) => {
    expect(layoutErrors(plan, flat, ['watch'])).toEqual(errors);
  });

  it('wants a way to the stone, through walls if need be, but not through rock', () => {
    // The two loops set 12 and 8 walls without doubling a corner. These 20 closely surround the
    // stone and stay below the 28 that level 1 allows.
    const ring: CourtItem[] = [];
    for (let i = 25; i <= 30; i++) ring.push(item('wall', i, 25), item('wall', i, 30));
    for (let i = 26; i <= 29; i++) ring.push(item('wall', 25, i), item('wall', 30, i));
    expect(layoutErrors(layout([STONE, ...ring]), flat)).toEqual([]);
    const closed = rockAround(15, 15, 40, 40);
    expect(layoutErrors(layout([STONE]), closed)).toEqual(['path']);
    // The rock still closes the way here, yet only the locked trap is expected: the path is not
    // reported while an item is wrong.
    expect(layoutErrors(layout([STONE, item('lurk', 20, 20)]), closed)).toEqual(['item:1:locked']);
  });
});

it('walls fall in even sections, every piece in one of them', () => {
  const row = Array.from({ length: 11 }, (_, i) => item('wall', 10 + i, 10));
  const column = Array.from({ length: 6 }, (_, i) => item('wall', 10, 11 + i));
  const gates = Array.from({ length: 4 }, (_, i) => item('gate', 21 + i, 10));
  const items = [...row, ...column, ...gates];
  const sections = wallSections(items);
  // Eleven walls split into 4, 4 and 3, the four gates into 2 and 2, and the column of six into 3
  // and 3 rather than 4 and 2. The corner piece at 10, 10 belongs to the row alone.
  expect(sections.map(({ bs, gate }) => [bs.length, gate])).toEqual([
    [4, false],
    [4, false],
    [3, false],
    [2, true],
    [2, true],
    [3, false],
    [3, false],
  ]);
  // Each bs holds indexes into items. Sorted by number they must give 0 to 20 without gap or
  // repeat, so no piece is lost or shared by two sections.
  expect(sections.flatMap(({ bs }) => bs).sort((a, b) => a - b)).toEqual(items.map((_, i) => i));
});
