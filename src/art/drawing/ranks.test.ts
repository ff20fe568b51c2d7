/*
 * Checks whom the ranks take over and when they give him back, read from each mesh's layer mask: 1
 * while it is drawn on its own, the hidden layer's bit while the ranks draw it. A picture is
 * always `begin`, then `put`, then `end`, and the mask is looked at only after `end`.
 */
import { BoxGeometry, type BufferGeometry, Mesh, MeshBasicMaterial, PlaneGeometry, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { Ranks } from './ranks';
import { HIDDEN_LAYER } from './variants';

// The first two are turned down by their shape, for morph targets without `userData.mc` or for a
// `skinIndex`; the third already in `put`, as its `receiveShadow` differs from that of the ranks.
test.each<[string, (mesh: Mesh, shape: BufferGeometry) => void]>([
  ['a beast that flaps its wings', (_, shape) => (shape.morphAttributes.position = [shape.getAttribute('position')])],
  ['a beast with bones', (_, shape) => shape.setAttribute('skinIndex', shape.getAttribute('position'))],
  ['a tower on which shadows fall', (mesh) => (mesh.receiveShadow = true)],
])('%s stays out of the ranks', (_, make) => {
  const look = new MeshBasicMaterial();
  const ranks = new Ranks(look, new MeshBasicMaterial(), () => {});
  ranks.ready = true;
  const mesh = new Mesh(new BoxGeometry(), look);
  make(mesh, mesh.geometry);
  ranks.begin(new Vector3());
  ranks.put(mesh);
  ranks.end();
  expect([mesh.layers.mask, ranks.visible]).toEqual([1, false]);
});

test('whoever is put into the ranks is drawn by them, and on his own again once he is not', () => {
  const look = new MeshBasicMaterial();
  const ranks = new Ranks(look, new MeshBasicMaterial(), () => {});
  const body = new BoxGeometry();
  // The third wears a material of its own, and `put` compares materials by identity.
  const heroes = [look, look, new MeshBasicMaterial()].map((material) => new Mesh(body, material));
  const isTaken = (): readonly boolean[] => heroes.map(({ layers }) => layers.mask === 2 ** HIDDEN_LAYER);
  const picture = (...seen: readonly (Mesh | undefined)[]): void => {
    ranks.begin(new Vector3());
    for (const hero of seen) if (hero) ranks.put(hero);
    ranks.end();
  };
  picture(...heroes);
  expect([isTaken(), ranks.visible]).toEqual([[false, false, false], false]);
  // The card knows the program now.
  ranks.ready = true;
  picture(...heroes);
  expect([isTaken(), ranks.visible]).toEqual([[true, true, false], true]);
  // The first hero keeps the number of the picture before, so `end` gives him back.
  picture(heroes[1]);
  expect(isTaken()).toEqual([false, true, false]);
  ranks.dispose();
  expect(isTaken()).toEqual([false, false, false]);
});

test('whoever finds no room in the ranks joins them when others have left', () => {
  const look = new MeshBasicMaterial();
  const ranks = new Ranks(look, new MeshBasicMaterial(), () => {});
  ranks.ready = true;
  // Each plane has 61 × 61 = 3721 vertices, below the 4000 allowed to one shape; 21 of them make
  // 78,141, and a 22nd would pass the 80,000 there is room for.
  const crowd = Array.from({ length: 22 }, () => new Mesh(new PlaneGeometry(1, 1, 60, 60), look));
  const alone = (): number => {
    ranks.begin(new Vector3());
    for (const mesh of crowd) ranks.put(mesh);
    ranks.end();
    return crowd.filter(({ layers }) => layers.mask === 1).length;
  };
  expect(alone()).toBe(1);
  crowd.shift()?.geometry.dispose();
  expect(alone()).toBe(0);
});
