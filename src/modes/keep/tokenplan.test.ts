/*
 * Checks the planner's positions by laying out one scene at chosen moments and reading where the
 * tokens ended up. The cases share one space, so a gate changed in one stays changed for those
 * after it; squads and planners are built afresh for each call.
 */
import { expect, test } from 'vitest';
import type { KeepState } from '../../net/records/keep';
import { sceneFromState } from './records';
import { KeepSpace } from './space';
import { addPosts, spot } from './spots';
import { onWalk, Planner } from './tokenplan';
import { blocked } from './walk';

const space = new KeepSpace(0);
addPosts(space);

type Squad = KeepState['squads'][number];
const squad = (id: number, more: Partial<Squad>): Squad => ({
  id,
  al: 0,
  gate: 0,
  zone: 0,
  st: 'q',
  t0: id,
  arr: id,
  n: 8,
  ...more,
});
const riders = (n: number, mark: number): Squad['h'] => Array.from({ length: n }, () => ['mage', 1, 1, mark] as const);

function plan(now: number, squads: readonly Squad[], hide = -1) {
  const ks: KeepState = {
    v: 1,
    now,
    k: 0,
    gw: 20_000,
    owner: -1,
    pn: [],
    stone: [1, 1, 0],
    waves: [],
    log: [],
    my: [],
    war: { state: 'war', from: 0, to: 9e9 },
    als: [{ id: 4, tag: 'SUN', name: 'Sun' }],
    squads,
    zones: space.zones.map(({ kind }) => (kind === 'gate' ? { fog: 1, n: 6 } : { d: [['mage', 1, 1, -1, 0]] })),
  };
  const planner = new Planner(space, sceneFromState(0, ks), { hide, live: [], entry: () => 0, now });
  planner.fromState(ks);
  // Walkers leave the planner at their starting point; only onWalk gives them the position for
  // this moment.
  for (const token of planner.list) {
    const walk = planner.walks[token.m];
    if (walk) onWalk(space, token, walk, now);
  }
  return planner;
}

test('a squad sails to its pier, steps ashore one by one, and stands in line at last', () => {
  const march = [squad(1, { st: 'march', t0: 0, arr: 100_000 })];
  const troops = (now: number) => plan(now, march).list.filter(({ q, off }) => q === 1 && !off).length;
  // Landing is arr less gw: 100_000 - 20_000 = 80_000. At 79_000 nobody has a walk yet, and at
  // 80_500 the head is ashore while the rear still counts as off.
  expect(plan(79_000, march).ships[0]).toMatchObject({ q: 1, t1: 80_000 });
  expect(troops(79_000)).toBe(0);
  expect(troops(80_500)).toBeGreaterThan(0);
  expect(troops(80_500)).toBeLessThan(8);
  expect(troops(100_000)).toBe(8);
});

test('whoever walks into the ward comes through the gate, not through the wall', () => {
  const [gate] = space.gates;
  if (!gate) throw new Error('no gate');
  space.setGate(gate, 0);
  const walk = [squad(1, { zone: 4, t0: 0, arr: 1000, n: 1 })];
  // Steps through the whole walk, since a way that cuts a wall may do so for a moment only.
  for (let now = 20; now < 1000; now += 20) {
    const head = plan(now, walk).list.find(({ q }) => q === 1);
    expect(head && blocked(space, head.x, head.z, 0.3, head.y), `at ${now}`).toBe(false);
  }
});

test('squads on mechs push the line in a ward inward, and the shown fight has its room', () => {
  const { x, z, nx, nz } = spot(space, 4, 0);
  const inward = (squads: readonly Squad[], hide = -1): number => {
    const [first] = plan(9e6, squads, hide).list.filter(({ q }) => q === 1);
    return first ? -((first.x - x) * nx + (first.z - z) * nz) : 0;
  };
  const foot = squad(1, { zone: 4, h: riders(3, 0) });
  const mechs = (n: number) => [foot, squad(2, { zone: 4, h: riders(n, 5) })];
  // Three riders fill one row and push nothing; eight need three rows, which push the line inward
  // by two gaps. Hiding the zone shifts the line by one row instead.
  expect(inward(mechs(3))).toBeCloseTo(inward([foot]), 1);
  expect(inward(mechs(8))).toBeGreaterThan(inward([foot]) + 4);
  expect(inward([foot], 4)).toBeGreaterThan(inward([foot]) + 7);
});
