/*
 * Checks the tower plans: cubes don't overlap, heights and counts convert both ways, ornaments
 * keep off the stair, and a climber gets up and finds a place to stand. Nothing here is random, so
 * a failure repeats.
 */
import { expect, it } from 'vitest';
import { CUBE_MAX_FLOORS } from '../../game/cube/record';
import { blueprintFor, countForTop, floorOfCube, isKept, SHAPE, stairClearance, topForCount } from './blueprint';
import { chooseLadder, ladderRoute, ladderSegments, stairRoute, standSpots } from './climb';

const shapes = Object.values(SHAPE);

it.each(shapes)('no two cubes of shape %i share a place, and every height tells how many are laid', (shape) => {
  const d = blueprintFor(shape);
  // Two cubes in one place would give the same text and make the set smaller than the count.
  const places = new Set(Array.from({ length: d.count }, (_, i) => [d.x[i], d.y[i], d.z[i]].join()));
  expect(places.size).toBe(d.count);
  expect([countForTop(d, -1), countForTop(d, CUBE_MAX_FLOORS)]).toEqual([0, d.count]);
  for (let floor = 0; floor < CUBE_MAX_FLOORS; floor++) {
    // The number of cubes below a floor is also the index of that floor's first cube, so both ways
    // back must answer the floor.
    expect(topForCount(d, countForTop(d, floor))).toBe(floor);
    expect(floorOfCube(d, countForTop(d, floor))).toBe(floor);
  }
});

it('ornaments leave the stair free', () => {
  const d = blueprintFor(SHAPE.spiral);
  for (let i = 0; i < d.count; i++) {
    if (!d.ornament[i]) continue;
    const floor = floorOfCube(d, i);
    const { here, above } = stairClearance(floor, d.path);
    expect(isKept(d.y[i] === floor ? here : above, d.x[i] ?? 0, d.z[i] ?? 0)).toBe(false);
  }
});

it.each(shapes)('one can always climb to the newest cubes of shape %i, and stand there', (shape) => {
  const d = blueprintFor(shape);
  const lane = chooseLadder(d, 0, () => 0);
  for (const top of [1, 3, 7.5, 12, 20, 30]) {
    const shown = countForTop(d, top);
    const way = lane ? ladderRoute(lane, ladderSegments(lane, shown)) : stairRoute(d, shown);
    const high = Math.max(...(way?.y ?? []));
    // The bound is loose: a top of 20 needs a point above 8.5. A missing route gives -Infinity and
    // fails.
    expect(high).toBeGreaterThan(0.5 * (top - 3));
    expect(standSpots(d, shown).length).toBeGreaterThan(0);
  }
});
