/*
 * Builds the city's small life for a plot with a level 5 tavern, runs one update of a second, and
 * counts the scene's children whose visible flag is set. That one update is enough, since the
 * first fade jumps to its aim and the first chimney search is due at once.
 */
import { Frustum, Matrix4, PerspectiveCamera, Scene } from 'three';
import { expect, it } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { AmbientLife } from './ambient';

const camera = new PerspectiveCamera(40, 1, 0.5, 1000);
camera.position.set(0, 40, 40);
camera.lookAt(0, 0, 0);
// Brings matrixWorldInverse up to date after the move and turn; the frustum below is made from it.
camera.updateMatrixWorld();
const frustum = new Frustum().setFromProjectionMatrix(
  new Matrix4().multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse),
);

const FULL = { folk: true, saver: false, shadows: true, ultra: true };
const NOON = 1;
const MIDNIGHT = 0;

/** What the city shows after a second: smoke, birds, insects and fireflies all have meshes of their own. */
function alive(quality: typeof FULL, daylight: number): { shown: number; lively: boolean } {
  const city = newCity(7);
  city.plots[1] = { type: 'tavern', level: 5, revenue: 0, builtAt: 0 };
  const scene = new Scene();
  const life = new AmbientLife(
    scene,
    () => [],
    () => false,
  );
  life.apply(quality);
  const lively = life.update(city, 1, daylight, 0, camera, frustum);
  // Counts meshes, not creatures: at midnight the birds' mesh still counts, though each flock bird
  // in it is hidden.
  return { shown: scene.children.filter((mesh) => mesh.visible).length, lively };
}

it.each([
  ['with the townsfolk off there is nothing', { ...FULL, folk: false }, NOON, 0, false],
  ['a phone has a few birds and smoke, for which nothing is drawn anew', { ...FULL, ultra: false }, NOON, 2, false],
  ['by day pigeons and butterflies join them', FULL, NOON, 4, true],
  ['by night fireflies take the place of butterflies', FULL, MIDNIGHT, 4, true],
])('%s', (_name, quality, daylight, shown, lively) => {
  expect(alive(quality, daylight)).toEqual({ shown, lively });
});
