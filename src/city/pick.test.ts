/*
 * Checks that pickAt answers from the labels alone: the fake view has no raycaster, so a miss on
 * every label would throw instead of returning null.
 */
import { expect, test } from 'vitest';
import type { CityView } from './city';
import { pickAt } from './pick';

const label = (wpx: number, wpy: number, gen = 1) => ({
  lc: { vis: true, gen, wpx, wpy },
  offsetWidth: 80,
  offsetHeight: 30,
  classList: { contains: () => false },
});

test.each([
  ['steward', 100],
  ['board', 300],
  ['bazaar', 500],
  ['hero', 700],
  ['plot', 740],
])('a name stands for its place, whatever lies behind it: %s', (kind, x) => {
  const view = {
    cam: { dist: 40 },
    places: {},
    beasts: { mons: new Map() },
    town: { plots: [{ group: { parent: {} }, label: label(760, 100) }], bazaarLabel: label(500, 100) },
    // The second has no room for his name.
    people: { heroes: new Map([700, 700].map((at, i) => [i, { id: i, label: label(at, 100, 1 - i) }])) },
    labels: { showLabels: true, kahyaLabel: label(100, 100), boardLabel: label(300, 100), cubeLabel: null },
  };
  // At x 740 both signs are hit; the plot's wins with 20 + 5 against the hero's 40 + 5.
  expect(pickAt(view as unknown as CityView, x, 90)).toEqual({ kind, id: 0 });
});
