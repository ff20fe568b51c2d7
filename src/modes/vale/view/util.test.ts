import { BoxGeometry, Group, Mesh, MeshBasicMaterial, Texture } from 'three';
import { expect, test } from 'vitest';
import { disposeTree } from './util';

test('a scene gives back each thing once, and keeps what others still use', () => {
  const released: string[] = [];
  const watched = <T extends { addEventListener(type: 'dispose', heard: () => void): void }>(
    name: string,
    thing: T,
  ): T => {
    thing.addEventListener('dispose', () => released.push(name));
    return thing;
  };
  const picture = watched('picture', new Texture());
  const box = watched('box', new BoxGeometry());
  const ours = watched('ours', new MeshBasicMaterial({ map: picture }));
  const lent = watched('lent', new MeshBasicMaterial({ map: picture }));
  const root = new Group().add(new Mesh(box, ours), new Group().add(new Mesh(box, [ours, lent])));
  disposeTree(root, new Set([lent]));
  expect(released.sort()).toEqual(['box', 'ours', 'picture']);
});
