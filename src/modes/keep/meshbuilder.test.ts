/*
 * Checks that faces leave the builder in the order they came, across several parcels: 20,000
 * triangles make 180,000 position numbers, and the builder packs at every 27,000.
 */
import { expect, test } from 'vitest';
import { KeepMeshBuilder } from './meshbuilder';

test('a whole town keeps each of its corners, in order and with what it is made of', () => {
  const town = new KeepMeshBuilder();
  expect(town.empty).toBe(true);
  const count = 20_000;
  const face = (i: number): void => town.tri([i, 0, 0], [i, 1, 0], [i, 0, 1], [1, i / count, 0]);
  for (let i = 0; i < count; i++) {
    if (i < count / 2) face(i);
    else town.masonry(() => face(i));
  }
  const { position, color, mat } = town.build().attributes;
  expect(position?.count).toBe(3 * count);
  const wrong = Array.from({ length: 3 * count }, (_, n) => n).filter((n) => {
    const i = Math.floor(n / 3);
    // The builder stores 32-bit floats, so the expected tone is rounded likewise before the exact
    // comparison.
    const tone = Math.fround(i / count);
    return (
      position?.getX(n) !== i ||
      color?.getY(n) !== tone ||
      mat?.getX(n) !== mat?.getX(i < count / 2 ? 0 : 3 * count - 1)
    );
  });
  expect(wrong).toEqual([]);
  expect(mat?.getX(0)).not.toBe(mat?.getX(3 * count - 1));
});
