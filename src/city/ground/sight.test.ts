import {
  Group,
  MeshLambertMaterial,
  PerspectiveCamera,
  ShaderLib,
  Vector3,
  type Vector4,
  type WebGLRenderer,
} from 'three';
import { expect, test } from 'vitest';
import { withDetail } from '../../art/models/detail';
import type { CityView } from '../city';
import { lookForHeroes, openToHeroes } from './sight';

/** The shader of a plant that may hide somebody. */
function plantShader(): Parameters<typeof openToHeroes.fn>[0] {
  const plant = withDetail(new MeshLambertMaterial());
  const shader = { ...ShaderLib.lambert, uniforms: {} } as unknown as Parameters<typeof plant.onBeforeCompile>[0];
  plant.onBeforeCompile(shader, {} as WebGLRenderer);
  openToHeroes.fn(shader);
  return shader;
}

/** How far around each hero is open, from the nearest to where the camera looks on; they stand in a row outside the walls. */
function openAround(places: readonly number[], { dist = 72, dead = false } = {}): readonly number[] {
  const camera = new PerspectiveCamera(40, 2, 0.5, 900);
  const target = new Vector3(100, 0, 0);
  camera.position.set(100, 50, 50);
  camera.lookAt(target);
  const heroes = new Map(
    places.map((x, id) => {
      const group = new Group();
      group.position.set(x, 0, 0);
      return [id, { x, z: 0, dead, group }];
    }),
  );
  lookForHeroes({ people: { heroes }, cam: { target, dist }, camera } as unknown as CityView);
  const sights = plantShader().uniforms.uSights?.value as Vector4[];
  return sights.map(({ w }) => w).filter((w) => w > 0);
}

test('tall things open before heroes outside the walls, not in the city, for the dead or from afar', () => {
  expect(openAround([100, 110, 20])).toHaveLength(2);
  expect(openAround([100], { dead: true })).toEqual([]);
  expect(openAround([100], { dist: 200 })).toEqual([]);
  expect(openAround([100])).toHaveLength(1);
});

test('in a crowd the gap of the last one closes before another takes his place', () => {
  const crowd = Array.from({ length: 30 }, (_, i) => 100 + i);
  const open = openAround(crowd);
  expect(open.length).toBeGreaterThan(8);
  expect(open.length).toBeLessThan(20);
  expect(open.at(-1)).toBeLessThan(0.3 * (open[0] ?? 0));
});
