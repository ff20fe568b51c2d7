/*
 * Checks the finished geometry of the cave and summit objects. Each test builds pieces through one
 * helper with a fixed seed per variant, then looks at the merged corners: whether a piece stays
 * around its origin, whether line pieces fit end to end, and whether named points lie near real
 * geometry.
 */
import { type BufferGeometry, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { mergeParts } from '../shapes/merge';
import { makeRng } from '../shapes/noise';
import { CAVE } from './cave';
import { SUMMIT } from './summit';
import type { ObjectTable, ObjectType } from './type';

const TYPES: ObjectTable = { ...CAVE, ...SUMMIT };
/**
 * An unknown id fails the test at once.
 */
const typeOf = (id: string): ObjectType => TYPES[id] ?? expect.unreachable();

function built(id: string, variant: number): BufferGeometry {
  return mergeParts(typeOf(id).build(makeRng(variant + 5), variant));
}

it('builds every variant of every type around its place', () => {
  for (const [id, { variants, show = 8 }] of Object.entries(TYPES)) {
    for (let variant = 0; variant < variants; variant++) {
      // The bounding sphere has to come with the merged geometry; a missing one fails here.
      const { center, radius } = built(id, variant).boundingSphere ?? expect.unreachable();
      expect(Number.isFinite(radius), `${id} ${variant}`).toBe(true);
      expect(Math.hypot(center.x, center.z), `${id} ${variant}`).toBeLessThan(show / 2);
    }
  }
});

/** What both ends of a piece look like, as points across its line. */
function endSections(id: string, variant: number, half: number): string[] {
  const points = built(id, variant).getAttribute('position');
  return [-half, half].map((end) => {
    // Corners shared by several faces count once, and sorting them later makes the order in the
    // buffer irrelevant.
    const found = new Set<string>();
    for (let i = 0; i < points.count; i++)
      if (Math.abs(points.getX(i) - end) < 1e-4)
        found.add([points.getY(i), points.getZ(i)].map((v) => v.toFixed(3)).join(' '));
    return [...found].sort().join(', ');
  });
}

it.each([
  ['magaraDuvar', 3.06],
  ['madenRayi', 1.03],
  ['dagSirti', 6.06],
  ['setDuvar', 4.03],
  ['surDuvar', 4.03],
])('lays %s in a line without a gap or a step, whatever piece comes next', (id, half) => {
  const { variants, line } = typeOf(id);
  const sections = Array.from({ length: variants }, (_, variant) => endSections(id, variant, half)).flat();
  // Without this, pieces with no corners at their ends would all match as empty text.
  expect(sections[0]).not.toBe('');
  expect(new Set(sections).size).toBe(1);
  // Pieces must be longer than their spacing, so that neighbours overlap.
  expect(2 * half).toBeGreaterThan(line ?? expect.unreachable());
});

it.each([
  ['devKristal', 'uc', 0.01],
  ['yeraltiTapinagi', 'sunak', 0.01],
  ['gazBacasi', 'agiz', 0.5],
  ['gozcuKulesi', 'ates', 0.5],
  ['sato', 'kule', 1],
])('has something of %s where its point "%s" is', (id, name, reach) => {
  const point = new Vector3(...(typeOf(id).points?.[name] ?? expect.unreachable()));
  const corners = built(id, 0).getAttribute('position');
  // One vector is refilled for every corner.
  const corner = new Vector3();
  let nearest = Number.POSITIVE_INFINITY;
  for (let i = 0; i < corners.count; i++)
    nearest = Math.min(nearest, corner.fromBufferAttribute(corners, i).distanceTo(point));
  // The distance is to the nearest corner, not to a surface, so a point in the middle of a large
  // face can be too far away.
  expect(nearest).toBeLessThan(reach);
});
