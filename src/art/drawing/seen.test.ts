import { BoxGeometry, type BufferGeometry } from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { expect, test } from 'vitest';
import { seenTriangles } from './seen';

const boxAt = (size: number, x: number, y: number): BufferGeometry =>
  new BoxGeometry(size, size, size).toNonIndexed().translate(x, y, 0);

test.each<[string, readonly number[], number[]]>([
  // Of twelve triangles a cube shows all but the two that it stands on.
  ['from above', [0.5, 1], [10, 0, 10, 0]],
  // From below only the tops are hidden.
  ['from below', [-0.5, -1], [10, 0, 10, 0]],
])('%s nobody sees what is inside, underneath or too small', (_name, pitches, counts) => {
  const inside = boxAt(1, 0, 1);
  const shape = mergeGeometries([boxAt(2, 0, 1), inside, boxAt(1, 4, 0.5), boxAt(0.01, 4, 3)]);
  const seen = seenTriangles(shape.getAttribute('position').array as Float32Array, { cell: 0.1, pitches });
  expect([0, 1, 2, 3].map((box) => seen.filter((triangle) => Math.floor(triangle / 12) === box).length)).toEqual(
    counts,
  );
  const flat = [...seen].filter((triangle) => triangle < 12).map((triangle) => Math.floor(triangle / 2));
  expect(flat).not.toContain((pitches[0] ?? 0) > 0 ? 3 : 2);
});
