/*
 * Guards the four stone builders: their shapes must rest near the ground, turn their faces
 * outward, and reach higher as the level rises.
 */
import { expect, test } from 'vitest';
import { outwardShare } from '../outward';
import { brokenStoneGeometry, scarGeometry, stoneGeometry, veinGeometry } from './stonegeo';

// These levels are the lowest of each tier in stoneTier, so the four cases between them meet each
// set of ornaments.
test.each([1, 4, 7, 10])('the City Stone of level %i stands on the ground, its runes on its faces', (level) => {
  for (const { body, glow } of [stoneGeometry(level), brokenStoneGeometry(level), veinGeometry()]) {
    body.computeBoundingBox();
    // The felled top has sunk in a little.
    expect(body.boundingBox?.min.y).toBeGreaterThan(-0.2);
    expect(body.boundingBox?.min.y).toBeLessThan(0.01);
    expect(outwardShare(body)).toBeCloseTo(1);
    expect(outwardShare(glow)).toBeCloseTo(1);
  }
  expect(outwardShare(scarGeometry(level))).toBeCloseTo(1);
});

test('the stone grows to level 10 and keeps its shape beyond the table', () => {
  const tops = [1, 3, 6, 10].map((level) => stoneGeometry(level).top);
  expect(tops).toEqual([...tops].sort((a, b) => a - b));
  // Level 14 is held to 10, and level 0 to 1.
  expect(stoneGeometry(14).top).toBe(stoneGeometry(10).top);
  expect(stoneGeometry(0).top).toBe(stoneGeometry(1).top);
});
