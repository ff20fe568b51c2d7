/*
 * Checks a scene that shortens its list of children while a picture is drawn, and objects whose
 * matrices change only on request. `draw` plays the renderer's part by calling the scene's hooks
 * in the renderer's order, and `settle` is what lets a moved object take its new place.
 */
import { Group, Mesh, type Object3D } from 'three';
import { expect, test } from 'vitest';
import { QuietScene, settle } from './quietscene';
import { HIDDEN_MASK } from './variants';

/** What a renderer finds in the scene while it draws. */
function draw(scene: QuietScene, meanwhile = (): void => {}): readonly Object3D[] {
  scene.updateMatrixWorld();
  scene.onBeforeRender();
  // A copy, taken before `meanwhile` can change the list.
  const met = [...scene.children];
  meanwhile();
  scene.onAfterRender();
  return met;
}

test('a picture walks past what is hidden or drawn by a batch, and the scene loses nothing by it', () => {
  const scene = new QuietScene();
  const [plain, hidden, batched, holder, late] = [new Mesh(), new Mesh(), new Mesh(), new Mesh(), new Mesh()];
  const house = new Group();
  hidden.visible = false;
  batched.layers.mask = holder.layers.mask = house.layers.mask = HIDDEN_MASK;
  for (const each of [holder, house]) each.add(new Mesh());
  scene.add(plain, hidden, batched, holder, house);
  expect(draw(scene)).toEqual([plain, holder]);
  expect(scene.children).toEqual([plain, hidden, batched, holder, house]);
  // Changes made halfway through a picture must survive when the full list comes back.
  draw(scene, () => scene.add(late).remove(batched));
  expect(scene.children).toEqual([plain, hidden, holder, house, late]);
  hidden.visible = true;
  expect(draw(scene)).toEqual([plain, hidden, holder, late]);
});

test('what keeps its own matrices moves only when it is settled, with all that hangs on it', () => {
  const scene = new QuietScene();
  const [house, roof] = [new Group(), new Mesh()];
  roof.position.y = 2;
  scene.add(house.add(roof));
  const height = (): number | undefined => {
    scene.updateMatrixWorld();
    // Element 13 is the y of the translation, as matrices are stored by columns.
    return roof.matrixWorld.elements[13];
  };
  settle(house);
  expect(height()).toBe(2);
  house.position.y = 5;
  expect(height()).toBe(2);
  settle(house);
  // 5 of the house plus 2 of the roof.
  expect(height()).toBe(7);
});
