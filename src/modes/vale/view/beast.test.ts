/*
 * Checks a beast with hand-made loaders in place of real files: one gives a small model of boxes,
 * the other fails. Both tests wait for the promise to settle before they look at the result.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial } from 'three';
import { expect, test, vi } from 'vitest';
import { TitanBeast } from './beast';

const plain = new MeshBasicMaterial();
const D = { m: 'ogre', s: 2, gait: 6 };

/** A body and an arm, as an artist names them. */
function model(): Group {
  const root = new Group();
  for (const name of ['body', 'arm_l', 'extra_1']) {
    const joint = new Group();
    joint.name = name;
    joint.add(new Mesh(new BoxGeometry(), new MeshBasicMaterial()));
    root.add(joint);
  }
  return root;
}

test('a creature stands as its file has it, raises its arms to strike, and lets them hang when it is dead', async () => {
  const o = model();
  const beast = new TitanBeast(D, plain, async () => ({ top: 1.5, clips: [], copy: () => o.clone(true) }));
  beast.animate(0.1, 1, true, 0, 0, true);
  // The loader has not settled yet, so animate did nothing and the default height holds.
  expect([beast.ready, beast.top]).toEqual([false, 2]);
  await vi.waitFor(() => expect(beast.ready).toBe(true), 60_000);
  // The model's top of 1.5 times the scale of 2.
  expect(beast.top).toBe(3);
  const arm = beast.getObjectByName('arm_l') as Group;
  const armAt = (swing: number, alive: boolean): number => {
    // With no time passing and no walk, the arm shows nothing but the blow and the droop of death.
    beast.animate(0, 0, false, swing, 0, alive);
    return arm.rotation.x;
  };
  expect(armAt(0, true)).toBeCloseTo(0);
  // A swing of 0.78 is a progress of 0.22, where the arms are fully raised.
  expect(armAt(0.78, true)).toBeCloseTo(-1.6);
  expect(armAt(0, false)).toBeCloseTo(-0.5);
  beast.setShadow(true);
  const casts = (name: string): boolean => ((beast.getObjectByName(name) as Group).children[0] as Mesh).castShadow;
  expect([casts('body'), casts('arm_l')]).toEqual([true, false]);
  // Each beast moves its own copy; the loaded model keeps its pose.
  expect((o.getObjectByName('arm_l') as Group).rotation.x).toBe(0);
});

test('without its file the plain body stays', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const beast = new TitanBeast(D, plain, () => Promise.reject(new Error('gone')));
  await vi.waitFor(() => expect(warn).toHaveBeenCalledOnce(), 60_000);
  expect(beast.ready).toBe(false);
});
