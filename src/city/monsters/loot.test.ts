import { expect, test } from 'vitest';
import type { CityView } from '../city';
import { bossHoard, lootItem, lootKill } from './loot';

// The first row by hand: level 90 gives 4 chests, the phone's limit of 3 caps the items, and (10 +
// 3 * 3) * 0.6 = 11.4 rounds to 11 coins.
test.each([
  ['a great raid boss on a phone', 'golem', { lv: 90, zone: -1, lich: false }, true, [3, 4, 3, 11]],
  ['the Lich King at a desk', 'wb_lich', { lv: 30, zone: -2, lich: true }, false, [5, 5, 5, 30]],
  ['a small boss that nobody saw', 'glutton', undefined, false, [2, 1, 0, 8]],
] as const)('%s leaves its hoard', (_name, type, seen, small, expected) => {
  const { grade, chests, items, coins } = bossHoard(type, seen, small);
  expect([grade, chests, items, coins]).toEqual(expected);
});

interface Drop {
  readonly kind: string;
  readonly x: number;
  readonly z: number;
}

/** As much of a city's view as loot looks at: one hero at 3, 0. */
function viewWith(over: object): { view: CityView; drops: Drop[] } {
  const drops: Drop[] = [];
  const loot = {
    drop: (kind: string, _tier: number, x: number, z: number) => drops.push({ kind, x, z }),
    coins: (x: number, z: number) => drops.push({ kind: 'coins', x, z }),
  };
  const hero = { id: 1, x: 3, z: 0, group: { position: { y: 0 } } };
  // `over` replaces whole entries, not single fields within them, so a test that passes `beasts`
  // must bring all the lists its path reads.
  const view = {
    people: { heroes: new Map([[1, hero]]) },
    beasts: { gone: [], falling: [], bossAt: new Map() },
    cam: { dist: 40 },
    fxLow: false,
    loot,
    ...over,
  };
  return { view: view as unknown as CityView, drops };
}

const KILL = { t: 'kill', x: 0, z: 0, type: 'blob', boss: false } as const;
const FIND = { t: 'drop', id: 1, x: 3, z: 0, good: 'hide' } as const;

test('far away only the elite leave anything to see', () => {
  const common = viewWith({ cam: { dist: 200 } });
  expect(lootKill(common.view, [KILL], 0, KILL)).toBe(0);
  expect(common.drops).toEqual([]);
  const elite = viewWith({
    cam: { dist: 200 },
    beasts: { gone: [{ ring: 'elite', who: { x: 0, z: 0 } }], falling: [] },
  });
  expect(lootKill(elite.view, [KILL], 0, KILL)).toBe(1);
  expect(elite.drops).toEqual([{ kind: 'crate', x: 0, z: 0 }]);
});

test('a find comes from the latest kill nearby, else from beside its hero', () => {
  const { view, drops } = viewWith({});
  // 47 away from the hero, beyond the reach of 8, so the search goes on back to the older kill at
  // 0, 0.
  const far = { ...KILL, x: 50 };
  const hide = { kind: 'good', tier: 1, name: undefined };
  lootItem(view, [KILL, far, FIND], 2, FIND, hide, false);
  expect(drops[0]).toEqual({ kind: 'good', x: 0, z: 0 });
  lootItem(view, [far, FIND], 1, FIND, hide, false);
  // The direction is random, so just the distance from the hero is checked.
  expect(Math.hypot((drops[1]?.x ?? 0) - 3, drops[1]?.z ?? 0)).toBeCloseTo(1.2);
});
