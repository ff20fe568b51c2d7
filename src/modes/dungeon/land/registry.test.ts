/*
 * Checks the object registry and the showcase map made from a table. The registry tests share one
 * registry, so the type that the first one adds is still there in the second. The last test passes
 * its own small table and needs no registered type.
 */
import { expect, it, vi } from 'vitest';
import {
  CATALOGUES,
  disposeWorldAssets,
  OBJECTS,
  objectGeometry,
  registerObject,
} from '../../../art/models/objects/registry';
import { boxGeo } from '../../../art/models/shapes/geo';
import { vitrinOf } from './showcase';

it('builds a shape once for each variant, and the same again after it was given back', () => {
  const build = vi.fn((rng: () => number, variant: number) => ({ geo: boxGeo(1 + rng(), 1, 1 + variant), color: 0 }));
  registerObject('sandal', { build, variants: 3 });
  // With three variants, -1 and 5 both wrap round to 2, so one build serves both.
  expect(objectGeometry('sandal', -1)).toBe(objectGeometry('sandal', 5));
  expect(build).toHaveBeenCalledTimes(1);
  const before = objectGeometry('sandal', 2).getAttribute('position').array;
  disposeWorldAssets();
  expect(objectGeometry('sandal', 2).getAttribute('position').array).toEqual(before);
  // A box without an index has 6 faces of 2 triangles, thus 36 corners. The name below exists on
  // every plain object, so an inherited member must not pass for a type.
  expect(objectGeometry('sandal').getAttribute('wind').count).toBe(36);
  expect(() => objectGeometry('toString')).toThrow('Bilinmeyen harita objesi: toString');
});

it('builds every variant of every type', () => {
  const count = Object.values(CATALOGUES).reduce((sum, table) => sum + Object.keys(table).length, 0);
  // At least, not exactly, because `sandal` was added above. A shared id would be counted twice in
  // the tables but once in `OBJECTS`.
  expect(OBJECTS.size, 'ids that two catalogues share').toBeGreaterThanOrEqual(count);
  for (const [id, { variants }] of OBJECTS) {
    for (let v = 0; v < variants; v++) {
      const radius = objectGeometry(id, v).boundingSphere?.radius ?? 0;
      expect(radius > 0 && radius < 60, `${id}/${v}: ${radius} m`).toBe(true);
    }
  }
});

it('shows a table in rows, widest first, captioned again where a row starts', () => {
  const type = { variants: 1, radius: 0, blob: 0, scale: [1, 1], build: () => null } as const;
  const { objects, labels, size } = vitrinOf(
    { ot: { ...type, variants: 3, name: 'Ot', show: 4 }, kale: { ...type, show: 20 } },
    'Deneme',
    { width: 10 },
  );
  // Two copies of 4 m fit into a width of 10, a third does not; it moves to a new row, centred by
  // itself.
  expect(objects?.map(({ type: id, at }) => [id, ...at])).toEqual([
    ['kale', 0, -5.5],
    ['ot', -2, 8],
    ['ot', 2, 8],
    ['ot', 0, 13.5],
  ]);
  expect(labels?.map(({ text }) => text)).toEqual(['kale (kale)', 'Ot (ot)', 'Ot (ot)']);
  expect(size).toEqual([40, 46.5]);
});
