/*
 * Runs the scenery and monster builders through one set of checks on facing, footing and
 * repeatability, then tests the colour rules for moss and flowers and the `sway` attribute. The
 * models are judged by properties of their vertices, not by stored copies, so their shapes may be
 * retuned within these limits.
 */
import type { BufferGeometry } from 'three';
import { expect, it } from 'vitest';
import { boxPrim, coloredMesh } from './kit';
import { MONSTER_KINDS, monsterModel } from './monsters';
import { outwardShare } from './outward';
import * as scenery from './scenery';
import { blinkMark, swayAlong, swayHanging } from './vertexkit';

/**
 * Builders are kept as functions, so that a test can build the same model twice and compare.
 */
const models: [string, () => BufferGeometry][] = [
  ['round tree', () => scenery.roundTreeGeometry()],
  ['pine', () => scenery.pineGeometry()],
  ['dead tree', scenery.deadTreeGeometry],
  ['rocks', () => scenery.rockClusterGeometry(0x808080)],
  ['grass', () => scenery.tuftGeometry(0x4a9a3a)],
  ['grave', scenery.graveGeometry],
  ['peak', () => scenery.peakGeometry(0.5)],
  ...[...MONSTER_KINDS, 'lair'].map((kind): [string, () => BufferGeometry] => [
    kind,
    () => monsterModel(kind, 0x6ab04a),
  ]),
];

it.each(models)('%s faces outward, stands on the ground and comes out the same twice', (_name, build) => {
  const model = build();
  expect(outwardShare(model)).toBeGreaterThan(0.99);
  model.computeBoundingBox();
  expect(model.boundingBox?.min.y).toBeLessThan(0.4);
  expect(model.boundingBox?.min.y).toBeGreaterThan(-0.5);
  // Exact equality holds only while every variation comes from the inputs; a call to a random
  // generator would break it.
  expect(model.getAttribute('position').array).toEqual(build().getAttribute('position').array);
  expect(model.getAttribute('color').array).toEqual(build().getAttribute('color').array);
});

it('only grey rock is mossy, only green tufts flower', () => {
  const greenest = (geometry: BufferGeometry) => {
    const c = geometry.getAttribute('color');
    return Math.max(...Array.from({ length: c.count }, (_, i) => c.getY(i) - c.getX(i)));
  };
  // Plain grey has as much green as red, so a positive difference can only come from moss.
  expect(greenest(scenery.rockClusterGeometry(0x808080))).toBeGreaterThan(0.02);
  expect(greenest(scenery.rockClusterGeometry(0xa04020))).toBeLessThan(0);
  const corners = (color: number) => scenery.tuftGeometry(color).getAttribute('position').count;
  // Each of the two flowers is an octahedron: 8 faces of 3 corners, 24 vertices.
  expect(corners(0x4a9a3a)).toBe(corners(0xb0904a) + 2 * 24);
});

it('writes how far each vertex sways', () => {
  // One unit tall about y = 1.5, so its ends lie at 1 and 2.
  const bar = () => coloredMesh(boxPrim(0.1, 1, 0.1), 0, { y: 1.5 });
  const swayAt = (part: BufferGeometry, height: number) => {
    const p = part.getAttribute('position');
    const i = Array.from({ length: p.count }, (_, k) => k).find((k) => Math.abs(p.getY(k) - height) < 1e-6) ?? -1;
    return part.getAttribute('sway').getX(i);
  };
  const hanging = swayHanging(bar(), 0.8);
  expect([swayAt(hanging, 2), swayAt(hanging, 1)]).toEqual([0, expect.closeTo(0.8, 5)]);
  const half = swayAlong(bar(), [0, 1, 0], [0, 3, 0]);
  // Height 2 is half way from 1 to 3, and 0.5 to the power 1.5 is 0.3536.
  expect([swayAt(half, 1), swayAt(half, 2)]).toEqual([0, expect.closeTo(0.3536, 3)]);
  const eye = blinkMark([coloredMesh(boxPrim(0.1, 0.1, 0.1), 0, { y: 1.45 })]);
  expect(eye[0]?.getAttribute('sway').getX(0)).toBeCloseTo(10.05, 4);
});
