/*
 * Steps the camera for ten seconds on hand-made views, then projects points of the land to see
 * where they fall in the picture. The first test follows heroes in a great fight and checks
 * heights in pixels; the second flies a visitor to the rooms of one dungeon and checks the width.
 */
import { Group, PerspectiveCamera, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { DUNGEONS } from '../../core/tables/dungeons';
import { cameraStep, TOUR_REACH } from './camera';
import { flyTo } from './tour';
import type { DungeonView } from './types';

const [WIDTH, HEIGHT, BOARD, FOOT] = [844, 390, 45, 65];

/** Heroes at these places fight a great creature in the middle, on a phone held sideways. */
function fight(places: readonly (readonly [x: number, z: number])[]) {
  const camera = new PerspectiveCamera(46, WIDTH / HEIGHT, 0.3, 400);
  const heroes = places.map(([vx, vz]) => ({ u: { down: false }, vx, vz }));
  // The inner r is compared with GREAT and decides whether holdFight frames the fight; the outer r
  // and h are the size it fits in.
  const beast = { u: { awake: true, down: false }, mob: { r: 3 }, vx: 0, vz: 0, r: 2, h: 7 };
  const view = {
    heroes,
    mobs: [beast],
    camera,
    width: WIDTH,
    height: HEIGHT,
    board: BOARD,
    foot: FOOT,
    focus: new Vector3(),
    yaw: 0.55,
    pitch: 0.84,
    dist: 16,
    usual: 16,
    zoom: 1,
    lift: 0,
    shake: 0,
    open: 0,
    turned: 0,
    aside: 0,
    snapCam: true,
    tour: false,
    land: null,
    fxRoot: new Group(),
    dungeon: {},
    run: {},
  } as unknown as DungeonView;
  // snapCam makes the focus jump in the first step, but the zoom still eases and needs the time.
  for (let i = 0; i < 300; i++) cameraStep(view, 1 / 30);
  camera.updateMatrixWorld();
  // Projected y runs from 1 at the top to -1 at the bottom, so 0 becomes 195 pixels.
  return (x: number, y: number, z: number): number => ((1 - new Vector3(x, y, z).project(camera).y) / 2) * HEIGHT;
}

test.each([
  [
    'before it',
    [
      [2, -3],
      [4, -7],
    ],
  ],
  [
    'behind it',
    [
      [-2, 4],
      [-5, 6],
    ],
  ],
  [
    'all around',
    [
      [2, -6],
      [-3, 5],
      [6, 2],
    ],
  ],
] as const)('a great creature and the heroes %s stand between the board and the cards', (_, places) => {
  const seen = fight(places);
  expect(seen(0, 7, 0)).toBeGreaterThan(BOARD);
  // The cards take the lowest 65 pixels, so feet must come out above 325.
  for (const [x, z] of [[0, 0], ...places] as const) expect(seen(x, 0, z)).toBeLessThan(HEIGHT - FOOT);
});

test.each([
  ['sideways', 844, 390],
  ['upright', 390, 844],
])('a visitor who flies to a camp sees it from side to side on a phone held %s', (_, width, height) => {
  const [dungeon] = DUNGEONS;
  const camera = new PerspectiveCamera(46, width / height, 0.3, 400);
  const view = {
    dungeon,
    camera,
    host: { sfx() {} },
    hud: { ban: {} },
    focus: new Vector3(),
    fxRoot: new Group(),
    land: null,
    reach: TOUR_REACH,
    keys: new Set(),
    half: [60, 60],
    tour: true,
    yaw: 0.55,
    pitch: 0.9,
    zoom: 1,
    lift: 0,
    shake: 0,
  } as unknown as DungeonView;
  for (const [i, { x, z, r }] of (dungeon?.rooms ?? []).entries()) {
    flyTo(view, i);
    for (let k = 0; k < 300; k++) cameraStep(view, 1 / 30);
    camera.updateMatrixWorld();
    // A point on the room's rim, square to the view direction; an x of 1 or -1 is the picture's
    // edge.
    const edge = new Vector3(x + r * Math.cos(view.yaw), 0, z + r * Math.sin(view.yaw)).project(camera);
    expect(Math.abs(edge.x)).toBeLessThan(1);
  }
});
