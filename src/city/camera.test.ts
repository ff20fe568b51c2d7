import { expect, test } from 'vitest';
import { depthsPos } from '../core/tables/depths';
import { cityZones } from '../core/tables/zones';
import { CityCam, focus, goDeep, goFront } from './camera';
import type { CityView } from './city';

const stage = () =>
  ({ cam: new CityCam(), shows: { lair: null }, depths: { mouthAt: [] }, invalidate: () => {} }) as unknown as CityView;

test('whatever is shown of the land brings the camera up from the Depths and back from a front', () => {
  const view = stage();
  goDeep(view);
  const [x, z] = depthsPos(0, 0);
  focus(view, x, z);
  expect(view.cam.inDeepCam).toBe(true);
  focus(view, 40, -20);
  expect([view.cam.inDeepCam, view.cam.target.x, view.cam.target.z]).toEqual([false, 40, -20]);

  const front = cityZones({ world: 0 }).find((zone) => zone.front);
  if (!front) throw new Error('no front');
  goFront(view, front);
  const { x: there } = view.cam.target;
  focus(view, there, view.cam.target.z);
  expect(view.cam.inFront).toBe(front);
  focus(view, 0, 0);
  expect([view.cam.inFront, view.cam.target.x]).toEqual([null, 0]);
});
