/*
 * Checks the helpers that release, merge and recolour models, on small objects made by hand.
 */
import { BoxGeometry, BufferGeometry, Group, Mesh, MeshBasicMaterial, Texture } from 'three';
import { expect, test } from 'vitest';
import { disposeTree, mergeReady, tintModel } from './util';

test('a scene gives back each thing once, and keeps what others still use', () => {
  const released: string[] = [];
  const watched = <T extends { addEventListener(type: 'dispose', heard: () => void): void }>(
    name: string,
    thing: T,
  ): T => {
    // three.js sends this event from `dispose`, so releases can be counted without a renderer; a
    // second one would show up as a second name.
    thing.addEventListener('dispose', () => released.push(name));
    return thing;
  };
  const picture = watched('picture', new Texture());
  const box = watched('box', new BoxGeometry());
  const ours = watched('ours', new MeshBasicMaterial({ map: picture }));
  const lent = watched('lent', new MeshBasicMaterial({ map: picture }));
  // The box hangs on two meshes and so does `ours`, and the picture on both materials. `lent` is
  // kept, but its picture still goes, since `ours` leads to it.
  const root = new Group().add(new Mesh(box, ours), new Group().add(new Mesh(box, [ours, lent])));
  disposeTree(root, new Set([lent]));
  expect(released.sort()).toEqual(['box', 'ours', 'picture']);
});

test('whatever is merged has the same attributes', () => {
  const ready = mergeReady(new BoxGeometry());
  expect(ready.index).toBeNull();
  expect(Object.keys(ready.attributes).sort()).toEqual(['color', 'mat', 'normal', 'position']);
  const empty = new BufferGeometry();
  // Without positions the very same object comes back, not a copy.
  expect(mergeReady(empty)).toBe(empty);
});

test('a beast is recoloured without its white teeth, and its model keeps its colours', () => {
  const model = mergeReady(new BoxGeometry());
  const [white, hide] = [model.getAttribute('color').clone(), model.getAttribute('color')];
  // Vertex 0 stays white and plays the tooth: no saturation and full lightness, which the tint
  // skips.
  for (let i = 1; i < hide.count; i++) hide.setXYZ(i, 0.4, 0.1, 0.1);
  const beast = new Mesh(model);
  // Row 2 has the hue 0.56, so blue must end up above red.
  tintModel(beast, 2);
  const tinted = beast.geometry.getAttribute('color');
  expect(tinted.getX(0)).toBe(white.getX(0));
  expect(tinted.getZ(1)).toBeGreaterThan(tinted.getX(1));
  // The tint works on a clone of the geometry, so the model's own attribute is untouched.
  expect(hide.getX(1)).toBeCloseTo(0.4);
});
