/*
 * Checks the path and front helpers with small numbers that can be worked out by hand, without
 * rendering anything.
 */
import { Scene, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { VFXSystem } from '../system';
import { pathHits, polyPath, stepAlong } from './nature';

const line = (length: number) => polyPath([new Vector3(), new Vector3(length, 0, 0)]);

// A length of 8 at spacing 3 rounds to 3 gaps, so 4 blows sit 8/3 apart and the last lands at 1 +
// 8/2 = 5.
it('strikes along a way, at both of its ends too', () => {
  const where = (length: number) => pathHits(line(length), 1, 2, 3, 1).map(({ time, position }) => [time, position.x]);
  expect(where(8)).toEqual([
    [1, 0],
    [1 + 8 / 6, 8 / 3],
    [1 + 16 / 6, 16 / 3],
    [5, 8],
  ]);
  // 1/3 rounds to 0 gaps, which is raised to 1, so both ends are still struck.
  expect(where(1)).toEqual([
    [1, 0],
    [1.5, 1],
  ]);
});

it('knows the way around corners and straight up', () => {
  const path = polyPath([new Vector3(), new Vector3(3, 0, 0), new Vector3(3, 4, 0)]);
  const [at, way] = [new Vector3(), new Vector3()];
  // The first leg uses up 3 of the 5, which leaves 2 of the climb.
  expect(path.at(5, at, way).toArray()).toEqual([3, 2, 0]);
  // A vertical leg has no direction over the ground, so +z stands in.
  expect(way.toArray()).toEqual([0, 0, 1]);
  expect(path.at(99, at).toArray()).toEqual([3, 4, 0]);
});

it('takes every step of a front, however long a frame is', () => {
  const vfx = new VFXSystem({ scene: new Scene(), capacity: { particles: 8 } });
  const steps: number[] = [];
  stepAlong(vfx, { delay: 0, length: 10, speed: 5, step: 0.9 }, (s) => steps.push(s));
  vfx.update(0.1);
  // This one frame overshoots the 2-second run, yet the steps from 0 to 9.9 must all arrive.
  vfx.update(9);
  expect(steps).toHaveLength(12);
  expect(steps.at(-1)).toBeCloseTo(9.9);
});
