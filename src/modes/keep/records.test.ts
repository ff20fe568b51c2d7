/*
 * Checks how a keep's state is turned into a scene and when the inner gates stand open. The first
 * test reads one shared state twice, the second time with fewer squads; the table after it hands
 * bare zones straight to innerOpen.
 */
import { expect, test } from 'vitest';
import type { KeepState } from '../../net/records/keep';
import { innerOpen, sceneFromState } from './records';

const state: KeepState = {
  v: 1,
  now: 0,
  k: 0,
  gw: 20_000,
  owner: -1,
  pn: [],
  stone: [5, 9, 0],
  waves: [],
  log: [],
  my: [2],
  war: { state: 'war', from: 0, to: 1000 },
  als: [{ id: 4, tag: 'SUN', name: 'Sun' }],
  zones: [{ gate: [0, 10], fog: 1, n: 3, wn: 2 }, {}, {}, {}, { d: [['mage', 1, 1, -1, 0]] }, {}, {}],
  squads: [
    { id: 1, al: 7, gate: 0, zone: 0, st: 'q', t0: 0, arr: 9, n: 4 },
    { id: 2, al: 0, gate: 0, zone: 0, st: 'fight', t0: 0, arr: 5, n: 3 },
    { id: 3, al: 0, gate: 0, zone: 0, st: 'march', t0: 0, arr: 1, n: 8 },
  ],
};

test('a scene counts who defends and who waits, also behind the fog and with an unknown alliance', () => {
  const scene = sceneFromState(0, state);
  expect(scene).toMatchObject({ owner: null, stone: [5, 9], inner: false, mine: [{ id: 2, at: 5 }] });
  // Defenders are 3 + 2 = 5. The queue adds the fighting 3 and the waiting 4, but not the marching
  // 8. Squad 2 has the earlier arrival, 5 before 9, so its alliance gives the tag.
  expect(scene.zones[0]).toMatchObject({ n: 5, q: 7, qa: 'SUN', gate: [0, 10] });
  // Squad 1 alone is left, and its alliance 7 isn't in the list: its 4 still count, but no tag is
  // set.
  const unknown = sceneFromState(0, { ...state, squads: state.squads.slice(0, 1) });
  expect(unknown.zones[0]).toMatchObject({ q: 4 });
  expect(unknown.zones[0]).not.toHaveProperty('qa');
});

test.each([
  ['peace', 'idle', [{ gate: [9, 9] }], true],
  ['nobody has come in', 'war', [{ gate: [9, 9] }], false],
  ['a gate is broken, the ward is held', 'war', [{ gate: [0, 9] }, {}, {}, {}, { n: 1 }], false],
  ['a gate is broken, the ward is empty', 'war', [{ gate: [0, 9] }], true],
  ['the hall is fought for', 'war', [{}, {}, {}, {}, {}, {}, { w: 3 }], true],
] as const)('the inner gates: %s', (_, war, zones, open) => {
  expect(innerOpen(war, 0, zones)).toBe(open);
});
