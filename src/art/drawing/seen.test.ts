/*
 * Checks which triangles `seenForms` keeps of four boxes merged into one shape, for pixels of
 * several sizes and for light. The lists hold triangle numbers, so the order of merging tells
 * which box and which face each belongs to.
 */
import { BoxGeometry, type BufferGeometry } from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { expect, test } from 'vitest';
import { type Looks, seenForms } from './seen';

/**
 * Without an index each box has 36 points of its own, thus 12 triangles in a row: triangle 25 is
 * of box 2.
 */
const boxAt = (size: number, x: number, y: number): BufferGeometry =>
  new BoxGeometry(size, size, size).toNonIndexed().translate(x, y, 0);

const inside = boxAt(1, 0, 1);
const shape = mergeGeometries([boxAt(2, 0, 1), inside, boxAt(1, 4, 0.5), boxAt(0.01, 4, 3)]);
const points = shape.getAttribute('position').array as Float32Array;

// Of twelve triangles a cube shows all but two: to the eye those that it stands on, to what looks up its top.
test.each<[string, Looks, hidden: number]>([
  ['nobody sees what is inside, underneath or too small', { eye: [0.1], light: [] }, 3],
  ['light leaves by the sides and the ground', { eye: [], light: [0.1] }, 2],
])('%s', (_name, looks, hidden) => {
  const seen = [...(seenForms(points, looks)[0] ?? [])];
  expect([0, 1, 2, 3].map((box) => seen.filter((triangle) => Math.floor(triangle / 12) === box).length)).toEqual([
    10, 0, 10, 0,
  ]);
  // A box has its faces in the order +x, -x, +y, -y, +z, -z, two triangles each: 4 and 5 are the
  // top, face 2; 6 and 7 the bottom, face 3.
  expect(seen.filter((triangle) => triangle < 12).map((triangle) => Math.floor(triangle / 2))).not.toContain(hidden);
});

test('larger pixels show less of a shape, and what is too small for them stays', () => {
  const [fine = [], coarse = [], huge = []] = seenForms(points, { eye: [0.1, 1.5, 40], light: [] });
  expect(coarse.length).toBeGreaterThan(0);
  expect(coarse.length).toBeLessThan(fine.length);
  // A pixel of 40 is wider than the whole shape, yet the list repeats the one before instead of
  // running empty.
  expect(huge).toEqual(coarse);
});
