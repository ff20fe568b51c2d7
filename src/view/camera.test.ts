import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { depthsPos } from '../core/depths';
import { cityZones } from '../core/zones';
import { focus, goDeep, goFront } from './camera';
import type { CityView } from './city';

const stage = () => {
  const parts = {
    target: new Vector3(),
    dist: 72,
    yaw: 0,
    pitch: 0.9,
    inFront: null,
    inDeepCam: false,
    lair: null,
    mouthAt: [],
  };
  // The double cast turns off the compiler's check, so a field that the camera functions newly
  // read must be added to the parts by hand.
  return { ...parts, invalidate: () => {} } as unknown as CityView;
};

// Each half focuses twice: first on a spot inside the mode, which must keep it, then on open land,
// which must end it.
test('whatever is shown of the land brings the camera up from the Depths and back from a front', () => {
  const view = stage();
  goDeep(view);
  const [x, z] = depthsPos(0, 0);
  focus(view, x, z);
  expect(view.inDeepCam).toBe(true);
  focus(view, 40, -20);
  expect([view.inDeepCam, view.target.x, view.target.z]).toEqual([false, 40, -20]);

  const front = cityZones({ world: 0 }).find((zone) => zone.front);
  if (!front) throw new Error('no front');
  goFront(view, front);
  const { x: there } = view.target;
  focus(view, there, view.target.z);
  expect(view.inFront).toBe(front);
  focus(view, 0, 0);
  expect([view.inFront, view.target.x]).toEqual([null, 0]);
});
