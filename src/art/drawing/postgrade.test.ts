/*
 * Checks two rules of the drawing code without a renderer: the colours given for a daylight, and
 * which objects count as solid.
 */
import { BoxGeometry, Mesh, MeshBasicMaterial, Points, Sprite } from 'three';
import { expect, test } from 'vitest';
import { gradeAt } from './postgrade';
import { castsShade } from './postnormals';

test('the evening is warmer than the morning', () => {
  // At 0.35 the twilight weight is 1 and the dark weight 0, so red is 1.045 against 1.03.
  const [dusk, dawn] = [gradeAt(0.35, false), gradeAt(0.35, true)];
  expect(dusk.light[0]).toBeGreaterThan(dawn.light[0]);
  expect([dusk.lift, dusk.bloom]).toEqual([dawn.lift, dawn.bloom]);
});

test('only solid things shade the corners', () => {
  const box = new BoxGeometry();
  const solid = new Mesh(box, new MeshBasicMaterial());
  const marked = new Mesh(box, new MeshBasicMaterial());
  marked.userData.noAo = true;
  const glass = new Mesh(box, new MeshBasicMaterial({ transparent: true }));
  // One solid material in the list is enough.
  const mixed = new Mesh(box, [new MeshBasicMaterial({ depthWrite: false }), new MeshBasicMaterial()]);
  expect([solid, marked, glass, mixed, new Sprite(), new Points()].map(castsShade)).toEqual([
    true,
    false,
    false,
    true,
    false,
    false,
  ]);
});
