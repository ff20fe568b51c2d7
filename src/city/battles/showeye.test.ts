/*
 * Checks Frame against the projection of a real three.js camera: the points given to it must stay
 * within the free part of the picture and fill it in at least one direction.
 */
import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { Frame } from './showeye';

// Aspect, yaw and points of each case: wide and upright pictures, small and deep groups.
test.each([
  [
    'a duel on a phone',
    844 / 390,
    0.7,
    [
      [-1, 0, 8],
      [1, 2, 8],
    ],
  ],
  [
    'a long line seen from its end',
    844 / 390,
    Math.PI / 2,
    [
      [-14, 0, 3],
      [-14, 2, 3],
      [13, 0, 9],
      [13, 6, 9],
    ],
  ],
  [
    'an army on an upright phone',
    390 / 844,
    0.3,
    [
      [-9, 0, 0],
      [8, 2, 3],
      [2, 0, 14],
      [0, 2, -4],
    ],
  ],
] as const)('%s fills the picture and nothing of it is cut off', (_, aspect, yaw, points) => {
  // biome-ignore format: one case a line
  const pitch = 0.5;
  const camera = new PerspectiveCamera(40, aspect, 0.5, 1000);
  // Half the opening angle in radians: 40 degrees give tan 20°, about 0.364.
  const tan = Math.tan((camera.fov * Math.PI) / 360);
  // Shares of half the picture. Up and down differ, so the free part lies off the middle.
  const [side, up, down] = [0.9, 0.7, 0.9];
  const frame = new Frame({ yaw, pitch, side: side * aspect * tan, up: up * tan, down: down * tan });
  for (const [x, y, z] of points) frame.add(x, y, z);
  // Limits this wide keep the clamp out of the result.
  const { x = 0, z = 0, dist = 0 } = frame.look(0, 500) ?? {};
  const flat = dist * Math.cos(pitch);
  camera.position.set(x + flat * Math.sin(yaw), dist * Math.sin(pitch), z + flat * Math.cos(yaw));
  camera.lookAt(x, 0, z);
  // Nothing is rendered here, so the matrices that project needs must be brought up to date by
  // hand.
  camera.updateMatrixWorld();
  const seen = points.map((point) => new Vector3(...point).project(camera));
  const [left, right] = [Math.min(...seen.map((p) => p.x)), Math.max(...seen.map((p) => p.x))];
  const [foot, top] = [Math.min(...seen.map((p) => p.y)), Math.max(...seen.map((p) => p.y))];
  // The margin allows for rounding, as some point lies right on an edge.
  expect([left > -side - 1e-6, right < side + 1e-6, foot > -down - 1e-6, top < up + 1e-6]).not.toContain(false);
  // It touches the edges in one direction at least.
  expect(Math.max((right - left) / (2 * side), (top - foot) / (up + down))).toBeCloseTo(1, 5);
});
