import { PerspectiveCamera, Scene } from 'three';
import { expect, test } from 'vitest';
import { FrostMoon } from './frostmoon';

test('the snow over the isle comes and goes with the look at it, and never all at once', () => {
  const sky = new FrostMoon(new Scene(), 0, 0, 192, false);
  const camera = new PerspectiveCamera(40, 1.5, 0.5, 1000);
  /** Flakes in the picture of a camera that looks at the ground so far from the isle's middle. */
  const flakes = (away: number): number => {
    camera.position.set(away + 65, 31, 0);
    camera.lookAt(away, 0, 0);
    camera.updateMatrixWorld();
    sky.update(0.03, 0, 10, false, 1, camera);
    return sky.snow.visible ? sky.snow.geometry.drawRange.count : 0;
  };
  const seen = [...Array(30).fill(0), ...Array(30).fill(260)].map(flakes);
  const steps = seen.map((n, i) => Math.abs(n - (seen[i - 1] ?? 0)));
  expect([seen[29], seen[59]]).toEqual([3200, 0]);
  expect(Math.max(...steps)).toBeLessThan(320);
});
