/*
 * Checks the falls and glacier records against the shapes their builders make. One test merges
 * each variant and compares its bounding box with the record's colliders, points and deck. The
 * other reads raw vertices to prove that wall pieces join without a step. Seeds are fixed, so a
 * failure repeats.
 */
import { expect, it } from 'vitest';
import { mergeParts } from '../shapes/merge';
import { makeRng } from '../shapes/noise';
import { FALLS } from './falls';
import { GLACIER } from './glacier';
import type { ObjectType } from './type';

function bounds({ build }: ObjectType, variant: number) {
  const geometry = mergeParts(build(makeRng(7), variant));
  geometry.computeBoundingBox();
  const { min, max } = geometry.boundingBox ?? expect.fail('an empty shape');
  return { min, max };
}

const types = Object.entries({ ...FALLS, ...GLACIER });

it.each(types)('%s is where its record says it is', (_, type) => {
  // A box test is coarse: it proves that a point lies within the shape's outer limits, not that it
  // touches the shape.
  for (let variant = 0; variant < type.variants; variant++) {
    const { min, max } = bounds(type, variant);
    const inside = (x: number, z: number): boolean => x > min.x && x < max.x && z > min.z && z < max.z;
    for (const [x, z] of type.colliders ?? []) expect(inside(x, z), `collider ${x}, ${z}`).toBe(true);
    for (const [x, y, z] of Object.values(type.points ?? {})) {
      expect(inside(x, z), `point ${x}, ${z}`).toBe(true);
      expect(y).toBeLessThan(max.y);
    }
    if (type.deck) {
      expect(max.x - min.x).toBeGreaterThan(type.deck.L);
      expect(max.z - min.z).toBeGreaterThan(type.deck.W);
    }
    expect(min.y, 'the ground it stands on').toBeLessThan(0.05);
  }
});

/** Corners of the wall itself, its first part, at one end. */
function endSection({ build }: ObjectType, variant: number, x: number): Set<string> {
  // Part lists nest and may hold empty entries, so they are flattened before the search. The wall
  // must stay the first part with a geometry, or other corners get compared.
  const wall = [build(makeRng(variant + 1), variant)].flat(9).find((part) => part && 'geo' in part);
  if (!wall || !('geo' in wall)) return expect.fail('no wall');
  const points = wall.geo.getAttribute('position');
  // A set, because faces that meet at a corner may repeat its position. Rounding to three places
  // lets equal corners match.
  const section = new Set<string>();
  for (let i = 0; i < points.count; i++)
    if (Math.abs(points.getX(i) - x) < 0.001) section.add(`${points.getY(i).toFixed(3)} ${points.getZ(i).toFixed(3)}`);
  return section;
}

it.each([
  ['ucurum', FALLS.ucurum, 3, 18],
  ['buzulDuvar', GLACIER.buzulDuvar, 3.06, 8],
])('pieces of %s meet end to end, whatever their variants', (_, type, end, corners) => {
  if (!type) return expect.fail('no such type');
  const first = endSection(type, 0, end);
  expect(first.size).toBe(corners);
  // Both ends of each variant must equal one section, so any piece can follow any other.
  for (const variant of [0, 1, 2]) {
    for (const x of [-end, end]) expect(endSection(type, variant, x)).toEqual(first);
  }
});
