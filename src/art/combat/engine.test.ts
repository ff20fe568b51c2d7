import { InstancedMesh, PerspectiveCamera, Scene } from 'three';
import { expect, test, vi } from 'vitest';
import { crescent, pour } from './blows';
import { EffectsEngine } from './engine';
import { fireball, missile, projectile } from './shots';
import { warn } from './warnings';

// Without a page there is no picture of broken ground.
vi.mock('./kit', async (kit) => ({ ...(await kit<typeof import('./kit')>()), shadowTexture: () => null }));

const engine = () => new EffectsEngine(new Scene(), new PerspectiveCamera(), {} as HTMLElement);

function pass(fx: EffectsEngine, seconds: number): void {
  for (let t = 0; t < seconds; t += 0.05) fx.update(0.05, 800, 400);
}

test('whoever waits for a shot hears of its landing once, shown or not', () => {
  const fx = engine();
  const landed = new Map<string, number>();
  const land = (name: string) => () => landed.set(name, (landed.get(name) ?? 0) + 1);
  projectile(fx, [0, 1, 0], [10, 1, 0], 0xffffff, 0.1, 20, 0, { land: land('arrow') });
  fireball(fx, [0, 1, 0], [6, 1, 0], 0xffffff, 0.3, 14, 0.5, land('fire'));
  missile(fx, [0, 1, 0], 1, 0, 12, 0, 0.2, 1, 2, land('missile'));
  pour(fx, [0, 6, 0], 1, 0, 0.5, 0.2, land('oil'));
  expect([...landed]).toEqual([]);
  pass(fx, 4);
  expect(Object.fromEntries(landed)).toEqual({ arrow: 1, fire: 1, missile: 1, oil: 1 });

  landed.clear();
  for (let i = 0; i < 9; i++) crescent(fx, [0, 1, 0], [9, 1, 0], 0xffffff, 0.5, 16, land('crescent'));
  expect(landed.get('crescent')).toBe(1);
  pass(fx, 2);
  expect(landed.get('crescent')).toBe(9);
});

test('a warning that was called off leaves alone the one that took its place', () => {
  const fx = engine();
  const cancel = warn(fx, 0, 0, 3, 2);
  for (let i = 0; i < 8; i++) warn(fx, i, 5, 3, 2);
  cancel();
  expect(fx.shapes.warns.map(({ t }) => t < 1)).toEqual(Array(8).fill(true));
});

test('smoke is drawn as soft puffs, in a world of cubes like everything else', () => {
  const fx = engine();
  const drawn = () => fx.scene.children.flatMap((part) => (part instanceof InstancedMesh && part.count) || []);
  fx.burst(0, 0, 0xffffff, 5);
  fx.smoke(0, 0, 1, 0x8a7c66, 7);
  pass(fx, 0.05);
  expect(drawn()).toEqual([5, 7]);
  fx.cubes = true;
  pass(fx, 0.05);
  expect(drawn()).toEqual([12]);
});

test('particles keep to their budget: the newest push out the oldest', () => {
  const fx = engine();
  for (let i = 0; i < 40; i++) fx.burst(i, 0, 0xffffff, 50);
  expect(fx.pData.length).toBe(1400);
  expect(fx.pData[0]?.x).toBe(12);
  pass(fx, 2);
  expect(fx.pData).toEqual([]);
});
