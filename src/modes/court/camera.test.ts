/*
 * Tests the court's camera without a page or a renderer: a stub canvas gives it a size, and the
 * battle's state is set by hand instead of being simulated. Each test makes its own camera, moves
 * it by gestures or lets it follow units, runs frames until it has come to rest, and then compares
 * where it looks or what it finds under a finger. Cells count from the court's corner but the
 * camera from its middle, hence the 28 that is added or taken away.
 */
import { expect, test } from 'vitest';
import { newKk } from '../../game/court/siege/state';
import { fighter, smallCourt } from '../../game/court/siege/testcourt';
import { CourtCamera } from './camera';

const W = 800;
const H = 600;
/**
 * The camera asks its canvas only for this rectangle. As it starts at 0, 0, places on the page and
 * on the canvas are the same.
 */
const canvas = { getBoundingClientRect: () => ({ left: 0, top: 0, width: W, height: H }) } as HTMLCanvasElement;
// A tall tower before a wall, and a hero on his way.
const state = newKk(
  smallCourt(
    [
      { k: 'watch', x: 20, z: 30 },
      { k: 'wall', x: 20, z: 27 },
    ],
    [fighter('warrior')],
  ),
);
const [, tower, wall] = state.b;
/**
 * Only the tower reaches the greatest height that `pickB` probes, 0.2 + 2.2 = 2.4.
 */
const topOf = (id: number): number => (id === tower?.id ? 2.6 : 1);

/**
 * Two seconds of frames. Following covers a tenth of the rest in each, so 0.9 to the power of 60,
 * about 0.2 %, is left.
 */
function settle(eye: CourtCamera): void {
  for (let i = 0; i < 60; i++) eye.camStep(state, 1 / 30);
}

/** Where a point of the court is seen, at some height. */
function seen(eye: CourtCamera, x: number, y: number, z: number): [number, number] {
  // Just what `place` touches. A point behind the view would leave the style empty and give NaN.
  const label = { hidden: false, style: { left: '', top: '' } };
  eye.place(label as HTMLElement, x - 28, y, z - 28);
  return [Number.parseFloat(label.style.left), Number.parseFloat(label.style.top)];
}

test('a finger finds the ground, a tower by its top, and what is close by', () => {
  const eye = new CourtCamera(canvas);
  // Turned aside and lowered by 90 * 0.0045 = 0.405, about 23 degrees, so that a tower's top is
  // seen well away from its foot.
  eye.rotate(130, -90);
  settle(eye);
  const ground = eye.cellAt(...seen(eye, 12.5, 0.2, 40.5));
  expect([ground?.x, ground?.z]).toEqual([expect.closeTo(12.5, 3), expect.closeTo(40.5, 3)]);
  const pick = (at: [number, number], near = true): number => eye.pickB(state, at, topOf, () => true, near);
  expect(pick(seen(eye, tower?.cx ?? 0, 2.4, tower?.cz ?? 0))).toBe(tower?.id);
  const beside = seen(eye, (wall?.x ?? 0) - 1, 0.2, wall?.cz ?? 0);
  // One cell beside the wall is within the 1.2 that a tap may miss by; with `near` off, closeness
  // to the ground point doesn't count.
  expect([pick(beside), pick(beside, false)]).toEqual([wall?.id, -1]);
  expect(pick(seen(eye, 8, 0.2, 50))).toBe(-1);
  // Above the horizon there is nothing.
  eye.rotate(0, -9999);
  // The pitch stops at 16 degrees while half the field of view is 21, so the upper edge looks
  // about 5 degrees above the horizon.
  eye.zoomBy(0.01);
  settle(eye);
  expect([eye.cellAt(W / 2, 1), pick([W / 2, 1])]).toEqual([null, -1]);
});

test('no gesture leads astray, and the way home is short', () => {
  const eye = new CourtCamera(canvas);
  for (const by of [9999, -9999]) {
    eye.rotate(by, by);
    eye.zoomBy(by > 0 ? 99 : 0.001);
    eye.pan(by, by);
    const { x, z, zoom, pitch } = eye.cam;
    expect(Math.max(Math.abs(x), Math.abs(z))).toBeLessThanOrEqual(30);
    expect(zoom >= 0.11 && zoom <= 1.35 && pitch > 0.27 && pitch < 1.44).toBe(true);
  }
  // Two and a half turns, the farthest that a view can be from a whole turn. `home` has to go to
  // the nearest one instead of unwinding them all.
  eye.yawBy(5 * Math.PI);
  const { yaw } = eye.cam;
  eye.home();
  expect(Math.abs(eye.cam.yaw - yaw)).toBeLessThanOrEqual(Math.PI + 1e-9);
  expect(Math.cos(eye.cam.yaw)).toBeCloseTo(1);
});

test('it follows a hero while he fights, and a touch takes the view as it stands', () => {
  const eye = new CourtCamera(canvas);
  eye.scout(3);
  eye.camStep(state, 1);
  const { x, zoom } = eye.cur;
  // A factor of 1 changes nothing but still ends the flight. The flight starts at zoom 1.6, beyond
  // what a gesture allows, hence the limit of 1.35 below.
  eye.zoomBy(1);
  settle(eye);
  expect([eye.cur.x, eye.cur.zoom]).toEqual([x, Math.min(1.35, zoom)]);
  const hero = state.u[0];
  Object.assign(hero ?? {}, { dep: true, x: 40, z: 10 });
  eye.followU(0);
  // Turning the view doesn't let go of a chosen hero; he is still followed to 40 - 28 = 12.
  eye.rotate(50, 0);
  settle(eye);
  expect(eye.cur.x).toBeCloseTo(12, 1);
  Object.assign(hero ?? {}, { out: 2 });
  eye.camStep(state, 0.1);
  expect(eye.follow).toBe(-1);
});

test('it watches the heroes and not the engines far behind them, until only these are left', () => {
  const setup = smallCourt([{ k: 'hq', x: 26, z: 26 }], [fighter('warrior')]);
  const siege = newKk({ ...setup, eng: [{ k: 'cat', lv: 1 }] });
  const [hero, engine] = siege.u;
  Object.assign(hero ?? {}, { dep: true, x: 34, z: 20 });
  Object.assign(engine ?? {}, { dep: true, x: 54, z: 50 });
  const eye = new CourtCamera(canvas);
  eye.followFight();
  const look = (): number[] => {
    // Over 13 seconds, since near its goal the view only drifts, by about 0.9 of the rest a
    // second.
    for (let i = 0; i < 400; i++) eye.camStep(siege, 1 / 30);
    return [eye.cam.x + 28, eye.cam.z + 28, eye.cam.zoom];
  };
  const near = (...numbers: number[]): number[] => numbers.map((n) => expect.closeTo(n, 2));
  expect(look()).toEqual(near(34, 20, 0.15));
  // What he strikes is seen with him.
  Object.assign(hero ?? {}, { tb: siege.b[0]?.id });
  // Half the way to the target's middle, but at most 2 cells along each axis: 34 - 2 and 20 + 2.
  expect(look()).toEqual(near(32, 22, 0.15));
  Object.assign(hero ?? {}, { back: true });
  expect(look()).toEqual(near(54, 50, 0.15));
});

test('of two groups it watches the larger one, and the one of a chosen hero', () => {
  const party = Array.from({ length: 7 }, () => fighter('warrior'));
  const siege = newKk(smallCourt([{ k: 'hq', x: 26, z: 26 }], party));
  // Three in the west, four in the east.
  for (const hero of siege.u) Object.assign(hero, { dep: true, x: hero.i < 3 ? 8 : 48, z: 28 + (hero.i % 3) });
  const eye = new CourtCamera(canvas);
  eye.followFight();
  const side = (chosen?: number): string => {
    for (let i = 0; i < 400; i++) eye.camStep(siege, 1 / 30, chosen);
    // Both groups together would span 40 cells; a small zoom proves that only one is in view.
    expect(eye.cam.zoom).toBeLessThan(0.3);
    return eye.cam.x < 0 ? 'west' : 'east';
  };
  // A chosen hero draws the view over without replacing the remembered group, so it returns to the
  // east afterwards.
  expect([side(), side(1), side()]).toEqual(['east', 'west', 'east']);
  // One more elsewhere isn't worth a flight.
  for (const hero of siege.u.slice(3, 5)) hero.back = true;
  // Two are left in the east, and the group being watched counts 2 more: 4 against 3.
  expect(side()).toBe('east');
  for (const hero of siege.u.slice(5, 6)) hero.back = true;
  // Now it is 1 + 2 against 3, and a tie goes to the west, whose heroes come first in the list.
  expect(side()).toBe('west');
});

test('low behind those who attack, it sees the court whole before them; once a wall is behind them it rises over it', () => {
  const wall = Array.from({ length: 9 }, (_, i) => ({ k: 'wall', x: 6 + i, z: 34 }) as const);
  const siege = newKk(smallCourt(wall, [fighter('warrior')]));
  const eye = new CourtCamera(canvas);
  eye.followFight();
  const look = (z: number): number => {
    Object.assign(siege.u[0] ?? {}, { dep: true, x: 10, z });
    for (let i = 0; i < 400; i++) eye.camStep(siege, 1 / 30);
    return eye.sunk;
  };
  // The eye stands towards higher `z`. From 38 the wall lies ahead and hides nothing; from 31 it
  // is between, with more than the four pieces that keep the eye up.
  expect([look(38), look(31), look(38)]).toEqual([1, 0, 1].map((sunk) => expect.closeTo(sunk, 2)));
  // Whoever stays with one hero goes with him behind the wall.
  const away = eye.dist();
  eye.followU(0);
  // `followU` raises the eye to its usual pitch and adapts the zoom, so the distance stays as it
  // was.
  expect([look(31), eye.dist()]).toEqual([0, expect.closeTo(away, 2)]);
});
