import { PerspectiveCamera } from 'three';
import { expect, test } from 'vitest';
import { depthsPos } from '../core/tables/depths';
import { cityZones } from '../core/tables/zones';
import type { City } from '../core/types/city';
import {
  CityCam,
  focus,
  goDeep,
  goFront,
  leadTo,
  leaveDeep,
  lookAtGuest,
  stepBack,
  updateCamera,
  whereItStands,
} from './camera';
import type { CityView } from './city';

const stage = () =>
  ({
    cam: new CityCam(),
    follow: null,
    shows: { lair: null },
    zones: cityZones({ world: 0 }),
    depths: { mouthAt: [] },
    invalidate: () => {},
  }) as unknown as CityView;

test('a fight to which he was led stays in the middle, until he moves the picture or a raid takes it elsewhere', () => {
  const view = stage();
  const boss = { id: 7, x: 90, z: 40 };
  Object.assign(view, { time: 5, camera: new PerspectiveCamera(), beasts: { mons: new Map([[7, boss]]) } });
  Object.assign(view, { people: { heroes: new Map() }, selected: null });
  leadTo(view, boss, 46);
  boss.x += 30;
  const middle = (): number => {
    // The first pass closes the gap from 30 to 5, the most keepLed allows; each later one takes an
    // eighth of the rest, so 100 passes round to 120.
    for (let i = 0; i < 100; i++) updateCamera(view, {} as City, 0.05);
    return Math.round(view.cam.target.x);
  };
  expect(middle()).toBe(120);
  // Any target other than the one keepLed wrote last counts as a move and ends the lead.
  view.cam.target.x = 20;
  expect(middle()).toBe(20);

  // The traveler walks from prey to prey.
  const guest = { x: -80, z: 3 };
  Object.assign(view.people, { guest });
  lookAtGuest(view);
  guest.x -= 30;
  expect(middle()).toBe(-110);
});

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
  const { x: east, z: south } = view.cam.target;
  focus(view, east, south);
  expect(view.cam.inFront).toBe(front);
  // At the rim of the round map.
  focus(view, east + 300, south);
  expect(view.cam.inFront).toBe(front);
  expect(view.cam.target.x).toBeLessThan(east + 300);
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
    // A plain copy, so that later camera moves can't change what is compared.
    const before = structuredClone(whereItStands(view));

    view.shows.before = whereItStands(view);
    focus(view, 30, 0, 44);
    stepBack(view);
    expect(structuredClone(whereItStands(view))).toEqual(before);
    expect([view.cam.inDeepCam, view.depths.deepOn]).toEqual(Array(2).fill(place.includes('Depths')));

    // A second goDeep from below keeps the old deepSave, so leaveDeep would lead up to the land
    // and not back to this stand.
    if (place.includes('Depths')) return;
    goDeep(view);
    leaveDeep(view);
    expect(structuredClone(whereItStands(view))).toEqual(before);
  },
);

test('a monster whose panel has opened stays in the picture until the player moves it', () => {
  const boss = { x: 60, z: 10 };
  const view = Object.assign(stage(), {
    time: 1,
    camera: new PerspectiveCamera(),
    selected: { kind: 'monster', id: 7, at: [60, 10] },
    people: { heroes: new Map() },
    beasts: { mons: new Map([[7, boss]]) },
  });
  const target = (): number => {
    updateCamera(view, {} as City, 0.1);
    return view.cam.target.x;
  };
  // Beside its panel it doesn't stand in the middle.
  focus(view, 64, 10);
  // This first update only notes where the monster stands, at 60; from then on its steps are added
  // to the target. That keeps the 4 between them: 70 gives 74.
  expect(target()).toBe(64);
  boss.x = 70;
  view.time = 2;
  expect(target()).toBe(74);
  // Nobody is taken along into the Depths.
  boss.x = depthsPos(0, 0)[0];
  // A jump of more than 150 is ignored and the noted place stays 70, so the return to 70 moves
  // nothing either.
  expect(target()).toBe(74);
  boss.x = 70;
  // A camUser other than the one noted at the start means the player has moved the camera, and the
  // walk to 90 is no longer followed.
  view.cam.camUser = 2;
  boss.x = 90;
  expect(target()).toBe(74);
});
