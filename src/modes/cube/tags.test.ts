import { PerspectiveCamera } from 'three';
import { expect, test } from 'vitest';
import { stepTags } from './tags';
import type { CubeRealmView } from './view';

test('of towers behind each other the nearest is named, or the one that was chosen', () => {
  const folded: boolean[] = [];
  const towers = [0, -6, -12].map((z, place) => {
    const classList = { toggle: (name: string, on: boolean) => name === 'few' && (folded[place] = on) };
    return { x: 0, z, place, floors: 12, team: {}, tagKey: '', tag: { classList, style: {}, innerHTML: '' } };
  });
  const camera = new PerspectiveCamera(50, 2, 1, 900);
  camera.position.set(0, 30, 60);
  camera.lookAt(0, 8, 0);
  camera.updateMatrixWorld();
  const cam = { chosen: -1 };
  const view = { camera, cam, towers, rare: {} } as unknown as CubeRealmView;
  stepTags(view, 844, 390);
  expect(folded).toEqual([false, true, true]);
  cam.chosen = 2;
  stepTags(view, 844, 390);
  expect(folded[2]).toBe(false);
});
