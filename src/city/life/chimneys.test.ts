/*
 * Checks at each building's highest level that at least one chimney is found, less than 3 from the
 * model's middle and more than 2.5 up.
 */
import { expect, it } from 'vitest';
import { BUILDINGS } from '../../core/tables/buildings';
import { findChimneys } from './chimneys';

it.each(['house', 'tavern', 'inn', 'armorer', 'blacksmith', 'warhall'])('%s: smoke rises over its own roof', (kind) => {
  const chimneys = findChimneys(kind, BUILDINGS[kind]?.maxLevel ?? 1);
  expect(chimneys.length).toBeGreaterThan(0);
  for (const [x, y, z] of chimneys) {
    expect(Math.max(Math.abs(x), Math.abs(z))).toBeLessThan(3);
    expect(y).toBeGreaterThan(2.5);
  }
});
