/*
 * Runs shadeHouses on a small made-up view and reads the painted shadows back from the instanced
 * mesh it adds to the scene. One view serves all the steps, so each call must also clear what the
 * one before it drew.
 */
import { Group, InstancedMesh, Mesh, Scene, Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { CityView } from '../city';
import { shadeHouses } from './shades';

test('away from a low sun a shadow lies beside each house, while the sun casts none itself', () => {
  const scene = new Scene();
  const site = (x: number, house: boolean) => {
    const [group, model] = [new Group(), new Mesh()];
    model.castShadow = house;
    group.position.x = x;
    scene.add(group.add(model));
    return { group, top: 5 };
  };
  const plots = [site(0, true), site(20, true), site(40, false)];
  // The sun stands in the west, so shadows reach east: 0.75 * (1 / 0.6) * 5 is 6.25 metres for a
  // top of 5.
  const light = { daylight: 0.5, sunDir: new Vector3(-1, 0.6, 0).normalize() };
  const q = { shadows: true, shadowDim: true };
  const view = { scene, light, q, filming: false, town: { plots, shades: null } } as unknown as CityView;
  const shades = (): number[] => {
    shadeHouses(view);
    const mesh = scene.children.find((one) => one instanceof InstancedMesh);
    if (!mesh?.visible) return [];
    // Where each lies, from west to east.
    return Array.from({ length: mesh.count }, (_, i) => mesh.instanceMatrix.array[16 * i + 12] ?? 0);
  };

  const [castle = 0, house = 0, ...others] = shades();
  expect(castle).toBeGreaterThan(1);
  expect(house).toBeGreaterThan(21);
  expect(others).toEqual([]);
  light.sunDir.x *= -1;
  expect(shades()[1]).toBeLessThan(19);

  // The decals exist by now, so shadeHouses must still run to empty them.
  light.daylight = 0.1;
  expect(shades()).toEqual([]);
  Object.assign(light, { daylight: 0.5 });
  q.shadowDim = false;
  expect(shades()).toEqual([]);
});
