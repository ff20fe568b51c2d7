import { BoxGeometry, Mesh, MeshBasicMaterial, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { Ranks } from './ranks';
import { HIDDEN_LAYER } from './variants';

test('whoever is put into the ranks is drawn by them, and on his own again once he is not', () => {
  const look = new MeshBasicMaterial();
  const ranks = new Ranks(look, new MeshBasicMaterial(), () => {});
  const body = new BoxGeometry();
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
  picture(heroes[1]);
  expect(isTaken()).toEqual([false, true, false]);
  ranks.dispose();
  expect(isTaken()).toEqual([false, false, false]);
});
