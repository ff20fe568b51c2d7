import { MeshBasicMaterial, Scene } from 'three';
import { expect, it } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { blankCube } from '../../game/cube/record';
import { CubeRealmGate } from './cubegate';

const inside = (city: City): void => {
  city.kup = blankCube();
  city.kup.run = { t: [] } as unknown as NonNullable<typeof city.kup.run>;
};

it('opens while heroes are inside, and closes after them', () => {
  const [scene, city] = [new Scene(), newCity(1)];
  const gate = new CubeRealmGate(new MeshBasicMaterial(), false);
  gate.update(city, 0, 1);
  expect(scene.children).toHaveLength(0);
  gate.build(scene, city);
  gate.build(scene, city);
  expect(scene.children).toHaveLength(1);
  inside(city);
  for (let k = 0; k < 60; k++) gate.update(city, k / 60, 1 / 60);
  expect(gate.open).toBeCloseTo(0.78, 1);
  delete city.kup?.run;
  for (let k = 0; k < 300; k++) gate.update(city, k / 60, 1 / 60);
  expect(gate.open).toBeLessThan(0.01);
});

it('leaves nothing behind, and can be built again', () => {
  const [scene, city] = [new Scene(), newCity(1)];
  const gate = new CubeRealmGate(new MeshBasicMaterial(), true);
  gate.build(scene, city);
  gate.dispose();
  expect(scene.children).toHaveLength(0);
  gate.build(scene, city);
  expect(scene.children).toHaveLength(1);
  expect(gate.x).not.toBe(0);
});
