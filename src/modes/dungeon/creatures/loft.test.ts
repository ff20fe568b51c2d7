/*
 * Checks that generated geometries are closed and face outward. The hulls are judged by their
 * signed volume, measured where they stand and again far away, and a flat sheet by the direction
 * of its triangles' normals.
 */
import { type BufferGeometry, Vector3 } from 'three';
import { expect, it } from 'vitest';
import type { Point3 } from '../../../art/models/kit';
import { ellipseRing, latticeGeo, loftGeo, spikeGeo, tubeGeo } from '../../../art/models/objects/loft';
import { makeRng } from '../../../art/models/shapes/noise';
import { bladeGeo, shardGeo } from './summit/kit';
import { pathSlice, type Ring, sweptTube } from './tubes';

/**
 * Returns a new vector on every call, so callers may change it in place.
 */
const corner = (geometry: BufferGeometry, i: number): Vector3 =>
  new Vector3().fromBufferAttribute(geometry.getAttribute('position'), i);

/** What closed triangles that look outward enclose; a hole or a turned face makes it depend on where it stands. */
function volume(geometry: BufferGeometry): number {
  // Adds up signed tetrahedra between the origin and each triangle. Three consecutive positions
  // must form a triangle, so an indexed geometry would not fit here.
  let sum = 0;
  for (let i = 0; i < geometry.getAttribute('position').count; i += 3)
    sum += corner(geometry, i).dot(corner(geometry, i + 1).cross(corner(geometry, i + 2)));
  return sum / 6;
}

const bend: Point3[] = [
  [0, 0, 0],
  [0, 2, 0],
  [1, 3, 0],
  [3, 3, 1],
];
const neck: Ring[] = [
  [0, 0, 0, 0.5],
  [0, 2, 0, 0.4, 0.8],
  [1, 3, 0, 0.3],
  [3, 3, 1, 0.1],
];
const square = [1, 1, 1, 1];

it.each<[string, BufferGeometry]>([
  ['loft', loftGeo([ellipseRing(0, 1, 1, square), ellipseRing(1, 1.4, 1, square)], { a: true, b: [0.2, 2, 0] })],
  ['bent tube', tubeGeo(bend, [0.4, 0.1], 6)],
  ['rough pointed tube', tubeGeo(bend, 0.3, 5, { smooth: 9, point: true, rough: 0.2, rng: makeRng(4) })],
  ['spike', spikeGeo(0.5, 2, 6, { bottom: true, skew: 0.6 })],
  ['swept tube', sweptTube(pathSlice(neck, 0, 3, 4), 7, { capA: true, capB: true })],
  [
    'tube along its own up',
    sweptTube(
      [
        [0, 0, 0, 1],
        [0, 0, 2, 1],
      ] as Ring[],
      6,
      { capA: true, capB: true },
    ),
  ],
  ['shard', shardGeo(0.3, 2)],
  ['blade', bladeGeo(2, 0.4, 0.1)],
])('draws a closed hull that looks outward: %s', (_, hull) => {
  // Turned inside out, a hull would give a negative volume and fail the first check. The shift
  // then exposes holes, whose missing triangles would add a share that grows with the distance.
  const inside = volume(hull);
  expect(inside).toBeGreaterThan(0.01);
  expect(volume(hull.clone().translate(50, 70, -90))).toBeCloseTo(inside, 2);
});

it('lays a sheet toward where it shall look, whatever the order of its points', () => {
  // Two by three cells with two triangles each make the 36 corners that the loop visits.
  const sheet = latticeGeo(2, 3, (i, j) => [j, 0, i], [0, 1, 0]);
  for (let i = 0; i < 36; i += 3) {
    const [a, b, c] = [0, 1, 2].map((k) => corner(sheet, i + k)) as [Vector3, Vector3, Vector3];
    expect(b.sub(a).cross(c.sub(a)).y).toBeGreaterThan(0);
  }
});
