/*
 * Runs readyFight with mocked loaders and a stubbed document, to show that entering a battle
 * ground stops a battle still active at the gate. The tier in the record leads to raiseWarView,
 * whose mock hands back the shared ground object.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { BattleRecord } from '../../core/types/battlerecord';
import type { CityView } from '../city';
import type { GateBattle } from '../types';
import { readyFight, Shows } from './fights';

/**
 * Vitest moves vi.mock above the imports, so an object used by its factories has to be hoisted as
 * well.
 */
const ground = vi.hoisted(() => ({
  setShadows: vi.fn(),
  setQuality: vi.fn(),
  start: vi.fn(),
  scene: {},
  yaw: 0,
  title: '',
  show: { cam: null, eachSeen: vi.fn() },
}));
vi.mock('./warviews', () => ({
  loadWarViews: async () => {},
  *raiseWarView() {
    yield;
    return ground;
  },
}));
// Must return something: without grown parts readyFight answers null before it reaches the ground.
vi.mock('../grown', () => ({ grownParts: () => ({ dropEpicCard: vi.fn() }) }));
vi.mock('../heroes/fighter', () => ({ fetchBodies: async () => {}, *makeBodies() {} }));
// The view has a post, so firstPicture waits for this rather than for handOver.
vi.mock('../hang', () => ({ prepare: async () => {} }));

test('a battle on a ground of its own ends the one before the gate, whose result waits there', async () => {
  const bar = () => ({ append() {}, addEventListener() {}, remove() {} });
  vi.stubGlobal('document', { createElement: bar, body: { prepend() {}, classList: { add() {} } } });
  const shows = new Shows();
  const stop = vi.fn();
  shows.gate = { active: true, frozen: true, stop } as Partial<GateBattle> as GateBattle;
  const view = {
    shows,
    follow: null,
    q: {},
    h: 500,
    camera: new PerspectiveCamera(),
    post: {},
    invalidate() {},
    cam: { target: new Vector3() },
    renderer: { shadowMap: {} },
  } as unknown as CityView;
  const fight: BattleRecord = { title: '', ours: [], theirs: [], timeline: [], won: true, lair: 9 };
  // The inner await makes the fight ready, the outer one enters the ground.
  await (await readyFight(view, fight))?.();
  expect(shows.lair).toBe(ground);
  expect(stop).toHaveBeenCalledOnce();
});
