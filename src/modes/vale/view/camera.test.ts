import { beforeEach, expect, test } from 'vitest';
import { neutralInput } from '../../../game/vale/input';
import { levelOf, setLevel } from '../../../game/vale/layout';
import { newRun } from '../../../game/vale/newrun';
import { heroAt } from '../../../game/vale/state';
import { runStep } from '../../../game/vale/step';
import { PARTY } from '../../../game/vale/testparty';
import type { TitanState } from '../../../game/vale/types';
import { ValeCamera } from './camera';
import type { FigurePlace, TitanUnitViews } from './units';

/** Every titan is drawn eight metres high here. */
const TOP = 8;
/**
 * Offers just pos, which fills the caller's object and returns false for an unknown id; the cast
 * hides the rest.
 */
const figures = (run: TitanState): TitanUnitViews =>
  ({
    pos(id: number, out: FigurePlace) {
      const unit = run.units.find((one) => one.id === id);
      if (unit) Object.assign(out, { x: unit.x, y: 0, z: unit.z, r: unit.r, top: unit.foe ? TOP : 2, vis: true });
      return unit !== undefined;
    },
  }) as TitanUnitViews;

let run: TitanState;
// The level is set globally, so it has to be set again with each new run.
beforeEach(() => {
  run = newRun({ seed: 3, diff: 0, party: PARTY });
  setLevel(levelOf(run));
});

/**
 * The free part need not be centred: here its middle is at x 366, while that of the screen is at
 * 422.
 */
const PHONE = { w: 844, h: 390, free: { left: 158, top: 80, right: 574, bottom: 390 } };
const UPRIGHT = { w: 390, h: 844, free: { left: 0, top: 212, right: 390, bottom: 588 } };
const DESK = { w: 1440, h: 900, free: { left: 158, top: 80, right: 1170, bottom: 900 } };

/** Where the hero and the titan stand, in radiuses of the arena from its middle. */
test.each([
  ['the titan in the north, under his bar', PHONE, [0, 0.25], [0, -0.65]],
  ['the hero at the southern edge', PHONE, [0, 1], [0, -0.6]],
  ['the hero at the northern edge', PHONE, [0, -1], [0, 0.6]],
  ['one behind the party, one behind the thumb', PHONE, [-0.9, 0], [0.9, 0]],
  ['an upright phone', UPRIGHT, [0.9, 0.2], [-0.9, -0.3]],
  ['a desk', DESK, [-0.7, 0.7], [0.7, -0.7]],
] as const)('hero and titan are both in the free part of the picture: %s', (_, screen, at, titanAt) => {
  const arena = levelOf(run).arenas[0];
  const led = heroAt(run, 0);
  if (!arena || !led) throw new Error('no arena');
  const cam = new ValeCamera(arena.x, arena.z);
  const { w, h, free } = screen;
  const canvas = { getBoundingClientRect: () => ({ left: 0, top: 0, width: w, height: h }) };
  cam.measure(canvas as HTMLCanvasElement);
  cam.leaveRoom(free);
  // The whole party must stand in the arena before the two steps, after which the titan is looked
  // up. An empty slot writes into a throwaway object.
  for (let slot = 0; slot < 4; slot++) Object.assign(heroAt(run, slot) ?? {}, { x: arena.x, z: arena.z });
  runStep(run, neutralInput());
  runStep(run, neutralInput());
  const titan = run.units.find(({ kind }) => kind === 'boss');
  if (!titan) throw new Error('no titan');
  // Turns shares into places. The reach is the arena's radius less the unit's own, so a share of 1
  // touches the edge from inside; negative z is north.
  const put = ([x, z]: readonly [number, number], reach: number) => ({
    x: arena.x + x * reach,
    z: arena.z + z * reach,
  });
  Object.assign(led, put(at, arena.r - led.r));
  Object.assign(titan, put(titanAt, arena.r - titan.r));
  // About 6.7 seconds of following, enough for the picture to settle. The run itself is not
  // stepped, so both units stay where they were put.
  for (let i = 0; i < 200; i++) cam.follow(run, figures(run), 1 / 30);
  for (const [unit, top] of [
    [led, 2],
    [titan, TOP],
  ] as const) {
    // Feet and head are both tested, since a tall titan can stand in the picture and still reach
    // above it.
    for (const y of [0, top]) {
      const spot = cam.project(unit.x, y, unit.z);
      expect(spot?.x).toBeGreaterThan(free.left);
      expect(spot?.x).toBeLessThan(free.right);
      // The sides are strict, while top and bottom allow one pixel.
      expect(spot?.y).toBeGreaterThan(free.top - 1);
      expect(spot?.y).toBeLessThan(free.bottom + 1);
    }
  }
});
