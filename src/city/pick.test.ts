import { expect, test } from 'vitest';
import type { CityView } from './city';
import { pickAt } from './pick';

const label = (wpx: number, wpy: number) => ({ lc: { vis: true, wpx, wpy }, offsetWidth: 80, offsetHeight: 30 });

test.each([
  ['steward', 100],
  ['board', 300],
  ['bazaar', 500],
])('a name stands for its place, whatever lies behind it: %s', (kind, x) => {
  const view = {
    ...{ cam: { dist: 40 }, places: {}, town: { plots: [], bazaarLabel: label(500, 100) } },
    labels: { showLabels: true, kahyaLabel: label(100, 100), boardLabel: label(300, 100), cubeLabel: null },
  };
  expect(pickAt(view as unknown as CityView, x, 90)).toEqual({ kind, id: 0 });
});
