import { expect, test } from 'vitest';
import { depthsPos } from '../core/tables/depths';
import { cityZones } from '../core/tables/zones';
import { CityCam, focus, goDeep, goFront, leaveDeep, stepBack, whereItStands } from './camera';
import type { CityView } from './city';

const stage = () =>
  ({
    cam: new CityCam(),
    follow: null,
    shows: { lair: null },
    depths: { mouthAt: [] },
    invalidate: () => {},
  }) as unknown as CityView;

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

test.each(['the city', 'a front', 'the Depths', 'the Depths below a front'])(
  'a battle before the gate, and a look into the Depths, lead back to %s',
  (place) => {
    const view = stage();
    const front = cityZones({ world: 0 }).find((zone) => zone.front);
    if (place.includes('front') && front) goFront(view, front);
    if (place.includes('Depths')) goDeep(view);
    const before = structuredClone(whereItStands(view));

    view.shows.before = whereItStands(view);
    focus(view, 30, 0, 44);
    stepBack(view);
    expect(structuredClone(whereItStands(view))).toEqual(before);
    expect([view.cam.inDeepCam, view.depths.deepOn]).toEqual(Array(2).fill(place.includes('Depths')));

    if (place.includes('Depths')) return;
    goDeep(view);
    leaveDeep(view);
    expect(structuredClone(whereItStands(view))).toEqual(before);
  },
);
