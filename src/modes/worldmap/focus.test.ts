/*
 * Runs armyGo on a stub map and checks where the view ends up and whether the report of a fallen
 * boss opens.
 */
import { expect, test } from 'vitest';
import { armyGo } from './focus';
import type { WorldMapWindow } from './window';

const boss = { tier: 2, state: 'idle', x: 7, y: 8 };

test.each([
  ['a boss that still stands leads to it', { boss: 2 }, { x: 7, y: 8 }, null],
  ['a boss that has fallen leads to how it fell', { boss: 3 }, { x: 40, y: 50 }, 3],
  ['a nest that was felled leads to where it was', { nest: 9 }, { x: 40, y: 50 }, null],
  ['whoever comes from no city leads to his camp', { from: -2, to: 1 }, { x: 40, y: 50 }, null],
])('the row of a party of %s', (_, march, place, fin) => {
  const marches = [{ id: 5, from: 1, to: 0, bx: 40, by: 50, ...march }];
  // There are no nests and cityOf finds nothing, so showNest and focusCity return early and the
  // first look at 40, 50 stands.
  const map = {
    data: { me: 1, bosses: [boss], bossDead: [{ tier: 3, fin: {} }] },
    selFin: null,
    info: () => ({ me: 1, marches }),
    now: () => 0,
    cityOf: () => null,
    opts: {},
    seen: null as unknown,
    clearSelection() {},
    render() {},
    lookAt(at: unknown) {
      this.seen = at;
    },
  };
  armyGo(map as unknown as WorldMapWindow, 5);
  expect([map.seen, map.selFin]).toEqual([place, fin]);
});
