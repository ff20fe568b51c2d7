/*
 * Checks the mesh helpers of the volcano kit, mostly by the signed volume that their triangles
 * enclose. That one number shows missing faces, turned faces and wrong scale, so the tests need no
 * lists of expected corners.
 */
import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { ballGeo, type Triangle } from '../shapes/geo';
import { makeRng } from '../shapes/noise';
import {
  crackTriangles,
  geometryTriangles,
  orientTriangles,
  scaleTriangles,
  shardGeometry,
  twistTubeGeometry,
} from './volcano-kit';

/** What triangles that look outward enclose; it depends on where they stand as soon as a face is missing or turned. */
function volume(triangles: readonly Triangle[], by = new Vector3()): number {
  const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()];
  return triangles.reduce((sum, [p, q, r]) => {
    a.set(...p).add(by);
    b.set(...q).add(by);
    c.set(...r).add(by);
    // Each triangle adds the signed tetrahedron it spans with the origin. The cross product
    // overwrites b, which is set afresh for the next triangle.
    return sum + a.dot(b.cross(c)) / 6;
  }, 0);
}

it('closes a tube that twists, bends and ends in a tip', () => {
  const tube = twistTubeGeometry(
    [
      [0, 0, 0],
      [0, 1, 0.2],
      [0.5, 2, 0.4],
      [1.5, 2.4, 0],
    ],
    (u) => [0.4 * (1 - u), 0.3 * (1 - u)],
    6,
    { twist: 0.3, cap0: true, jit: (i, k) => 1 + 0.1 * ((i + k) % 2) },
  );
  const triangles = geometryTriangles(tube);
  // A positive result rules out a tube turned inside out, which would be closed as well but
  // negative.
  expect(volume(triangles)).toBeGreaterThan(0.1);
  // Moving a closed mesh leaves its volume alone, while a hole would add an amount that grows with
  // the distance, hence the long shift.
  expect(volume(triangles, new Vector3(30, -20, 40))).toBeCloseTo(volume(triangles), 4);
});

it('turns mixed faces outward, or up', () => {
  const ball = geometryTriangles(ballGeo(1, 1));
  // Swapping two corners reverses a face; this does it to one triangle in three, starting with the
  // first.
  const mixed = ball.map(([a, b, c], i): Triangle => (i % 3 ? [a, b, c] : [a, c, b]));
  expect(volume(orientTriangles(mixed, [0, 0, 0]))).toBeCloseTo(volume(ball));
  // Without a centre the rule is up: this triangle's normal points along negative y, so two
  // corners must swap.
  const [up] = orientTriangles([
    [
      [0, 0, 0],
      [1, 0, 0],
      [0, 0, 1],
    ],
  ]);
  expect(up).toEqual([
    [0, 0, 0],
    [0, 0, 1],
    [1, 0, 0],
  ]);
});

it('opens a crust along seams, and no further than asked', () => {
  const crust = geometryTriangles(ballGeo(2, 3));
  const seams = crackTriangles(crust, { seed: 4 });
  expect(seams.length).toBeGreaterThan(crust.length / 2);
  expect(seams.length).toBeLessThan(crust.length);
  // The cut is a threshold: at 1.1 no face is lost, while a constant extra of 0.7 in the next
  // check removes the whole crust.
  expect(crackTriangles(crust, { seed: 4, cut: 1.1 })).toHaveLength(crust.length);
  expect(crackTriangles(crust, { extra: () => 0.7 })).toHaveLength(0);
  expect(volume(scaleTriangles(crust, 0.5))).toBeCloseTo(volume(crust) / 8);
});

it('leans a shard so that its tip stands where it should', () => {
  const points = geometryTriangles(shardGeometry(0.2, 2, makeRng(3), { lean: [0.8, -0.5] })).flat();
  const [x, y, z] = points.reduce((top, point) => (point[1] > top[1] ? point : top));
  expect(y).toBe(2);
  // The lean is the tip's offset in x and z, so the highest point should be near 0.8 and -0.5.
  expect(Math.hypot((x as number) - 0.8, (z as number) + 0.5)).toBeLessThan(0.1);
});
