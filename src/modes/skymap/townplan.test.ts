/*
 * Checks the finished plans of both keep towns and the convex hull helper. The town checks run
 * once per keep, on a plan fetched while the tests are being collected and shared by the cases
 * below it. They cover the counts of gates and fittings, the drawing order and the free space that
 * keepTownFree reports.
 */
import { describe, expect, test } from 'vitest';
import { keepTown, keepTownFree } from './townplan';
import { convexHull, ringPoint } from './townshape';
import type { TownItem } from './towntypes';

const keysOf = (items: readonly TownItem[]): number[] => items.map(({ key }) => key);

describe.each([
  { k: 0 as const, gates: 4, pennants: 4 * 4 + 8 + 4, openings: 8 },
  { k: 1 as const, gates: 3, pennants: 3 * 2 + 6, openings: 3 },
])('the town of keep $k', ({ k, gates, pennants, openings }) => {
  const town = keepTown(k);
  const boxes = town.items.filter((item) => item.t === 'box');

  test('has its gates, and a pier at each', () => {
    expect(boxes.filter(({ kind }) => kind === 'gate')).toHaveLength(openings);
    expect(town.gates).toHaveLength(gates);
    expect(town.docks).toHaveLength(gates);
    expect(town.braziers).toHaveLength(4 * gates);
    expect(town.banners).toHaveLength(pennants);
  });

  test('stands from back to front, terraces included', () => {
    // The loop also visits lists pushed while it runs, so terraces on terraces are reached too.
    // The final 4 stands for the town's own list and three slabs.
    const lists = [town.items];
    for (const list of lists) {
      // keysOf returns a new array, so sorting it leaves the plan as it was.
      expect(keysOf(list)).toEqual(keysOf(list).sort((a, b) => a - b));
      for (const item of list) if (item.t === 'slab') lists.push(item.kids);
    }
    expect(lists).toHaveLength(4);
  });

  test('leaves no house on a street and no tree on a house', () => {
    const houses = boxes.filter(({ kind }) => kind === 'house');
    expect(houses.length).toBeGreaterThan(80);
    for (const { x, y } of houses) expect(keepTownFree(k, x, y)).toBe(false);
    for (const a of [0, Math.PI / 2]) expect(keepTownFree(k, ...ringPoint(town.K, 0.7, a))).toBe(false);
    // The spots are fixed, not random: the angle grows by one radian each time and the share of
    // the ring runs from 0.55 to 0.799.
    const spots = Array.from({ length: 400 }, (_, i) => ringPoint(town.K, 0.55 + 0.001 * (i % 250), i));
    const free = spots.filter(([x, y]) => keepTownFree(k, x, y)).length;
    // The two bounds catch a test that answers the same everywhere, which would count 0 or 400.
    expect(free).toBeGreaterThan(60);
    expect(free).toBeLessThan(340);
  });
});

// The order of the corners counts as well. Points inside or on a side drop out, a line keeps its
// two ends, and a single point gives an empty hull.
test.each([
  ['a square with points inside and on a side', [0, 0, 2, 0, 1, 1, 2, 2, 0, 2, 1, 0], [0, 0, 2, 0, 2, 2, 0, 2]],
  ['a line', [0, 0, 1, 1, 2, 2], [0, 0, 2, 2]],
  ['a point', [3, 4], []],
])('the hull of %s', (_, points, hull) => expect(convexHull(points)).toEqual(hull));
