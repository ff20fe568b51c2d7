/*
 * Places a camera with the real `camStep` in keeps built from `KeepSpace` and measures what its
 * picture holds. Views are plain objects cast to `KeepLiveView`, so a field that the camera code
 * newly reads must be added here, too. For a fight, `followFight` sets a goal, `arrive` jumps to
 * it, and a `camStep` of no time puts the camera there.
 */
import { DirectionalLight, HemisphereLight, PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { aim, approach, arrive, camStep, followFight } from './camera';
import { type ShownWave, STONE } from './records';
import { hidesStone, OVER_STONE } from './signs';
import { DOOR_HEIGHT, type KeepGate, KeepSpace } from './space';
import { addPosts, clearSpots, spot, stoneDoor } from './spots';
import { KeepStone } from './stone';
import { type KeepLiveView, viewState } from './view';
import { groundY } from './walk';

vi.stubGlobal('matchMedia', () => ({ matches: true }));

test.each([0, 1] as const)('however near two fingers bring one, the camera stays out of the stone of keep %i', (k) => {
  const space = new KeepSpace(k);
  addPosts(space);
  const world = Object.assign(space, { R: Math.max(...space.K.prof) });
  const [sun, sky] = [new DirectionalLight(), new HemisphereLight()];
  const camera = new PerspectiveCamera();
  for (const { id } of space.zones) {
    const { x, y, z } = spot(space, id, 0);
    for (let yaw = 0; yaw < 6.3; yaw += 0.35) {
      // Without a flight, `riseOver` looks for obstacles only if the camera is `free` and nearer
      // than 70.
      const view = { ...viewState(0), world, camera, sun, sky, free: true, yaw, pitch: 0.22 };
      view.focus.set(x, y, z);
      view.dist = view.reach.near;
      // `rise` closes 5 * 0.05, a quarter of its gap, in a step: sixty steps leave 0.75^60 of it,
      // practically nothing.
      for (let i = 0; i < 60; i++) camStep(view as unknown as KeepLiveView, 0.05);
      const { position: at } = camera;
      expect(at.y).toBeGreaterThan(groundY(space, at.x, at.z, at.y) + 5);
      expect(space.post(at.x, at.z, 1, at.y)).toBe(false);
    }
  }
});

test('on a low screen the stone that is struck stands below the board and its own sign, and no words lie over it', () => {
  const space = new KeepSpace(1);
  addPosts(space);
  const stone = new KeepStone(space);
  stone.strike(true, true);
  const [width, height, board] = [844, 390, 108];
  const camera = new PerspectiveCamera(42, width / height, 1, 2400);
  const { x, y, z } = stoneDoor(space);
  const fighter = (ahead: number, structure?: number) => ({ x, z: z + ahead, groundY: y, fall: 0, structure });
  // The stone weighs 4 in `followFight` and the four before it 1 each, so the middle lies (6 + 9 +
  // 12 + 15) / 8 = 5.25 ahead of it, until `pastFront` shifts it for a struck stone.
  const show = { active: true, sides: [[6, 9, 12, 15].map((ahead) => fighter(ahead)), [fighter(0, STONE)]] };
  const wave = { zone: 4 };
  const view = {
    ...viewState(0),
    world: Object.assign(space, { stone, R: 200 }),
    camera,
    width,
    height,
    fight: { wave, zone: 4 },
    sun: new DirectionalLight(),
    sky: new HemisphereLight(),
    signs: { board },
    show: { ...show, front: { places: new Map() } },
    yaw: Math.PI,
    pitch: 1.05,
  } as unknown as KeepLiveView;
  followFight(view);
  arrive(view);
  camStep(view, 0);
  const top = stone.door
    .clone()
    .setY(stone.door.y + OVER_STONE)
    .project(camera);
  // Projected y runs from 1 at the top to -1 at the bottom: 0.4 would be 0.3 * 390 = 117 pixels
  // down, below the board.
  expect(((1 - top.y) / 2) * height).toBeGreaterThan(board - 1);
  stone.update(0, 0);
  expect([0, 20].map((aside) => hidesStone(view, x + aside, y + 3, z + 4))).toEqual([true, false]);
});

/** The camera has come to a fight for a keep's outer court, behind that gate. */
function atCourt(k: 0 | 1, entry: number, width: number, height: number) {
  const space = new KeepSpace(k);
  addPosts(space);
  const world = Object.assign(space, { stone: { struck: false }, R: 260, clear: clearSpots(space) });
  const camera = new PerspectiveCamera(42, width / height, 1, 2400);
  const [sun, sky] = [new DirectionalLight(), new HemisphereLight()];
  const id = space.zones.findIndex(({ kind }) => kind === 'out');
  const wave = { zone: id, entry, input: { b: { f: [] } } };
  const { x, y, z, nx, nz } = spot(space, id, entry);
  // A row runs along (-nz, nx), square to the spot's normal: with normal (0, 1), `out` 4 and
  // `aside` 9 give (x - 9, z + 4).
  const row = (out: number) =>
    [-9, 0, 9].map((aside) => ({
      x: x + out * nx - aside * nz,
      z: z + out * nz + aside * nx,
      groundY: y,
      fall: 0,
    }));
  const sides = [[12, 8, 4, 0].flatMap(row), [-2, -5].flatMap(row)];
  const view = {
    ...viewState(0),
    world,
    camera,
    sun,
    sky,
    width,
    height,
    fight: { wave, zone: id },
    show: { active: true, sides, front: { places: new Map() } },
  } as unknown as KeepLiveView;
  // `aim` comes first, as `followFight` takes yaw, pitch and the court's view from it. `approach`
  // sets the sun straight to its goal, which a step of no time can't do; in the `low` view that
  // makes dusk 1 and the lens 57. `arrive` clears the goal, so it follows both.
  aim(view, id, wave as unknown as ShownWave);
  followFight(view);
  approach(view);
  arrive(view);
  camStep(view, 0);
  return { view, sides };
}

/** So much higher it would have to be to see over towers and walls. */
function lacks(view: KeepLiveView): number {
  // Once a flight has ended only a free camera is lifted, so the `rise` it settles at measures
  // what is in the way.
  view.free = true;
  for (let i = 0; i < 60; i++) camStep(view, 0.05);
  return view.rise;
}

const GATES = [0, 1].flatMap((k) => new KeepSpace(k as 0 | 1).gates.map((_, entry) => [k as 0 | 1, entry] as const));

test.each(GATES)(
  'in keep %i gate %i stands whole behind a fight in the outer court on a low screen, and the zones hide nobody',
  (k, entry) => {
    const [width, height, board, zones] = [844, 390, 70, 340];
    const { view, sides } = atCourt(k, entry, width, height);
    const { camera, world } = view;
    const { x: gx, z: gz, hd, nx, nz } = world.gates[entry] as KeepGate;
    const seen = (x: number, y: number, z: number): number =>
      ((1 - new Vector3(x, y, z).project(camera).y) / 2) * height;
    expect(seen(gx - hd * nx, DOOR_HEIGHT, gz - hd * nz)).toBeGreaterThan(board);
    for (const one of sides.flat()) expect(seen(one.x, one.groundY, one.z)).toBeLessThan(zones);
    // This comes last, since it lifts the camera through which `seen` measures.
    expect(lacks(view)).toBeLessThan(2);
  },
);

test.each(GATES)(
  'in keep %i behind gate %i no tower hides the court from a phone that is held upright, however long it is',
  (k, entry) => {
    for (let height = 600; height < 960; height += 20)
      expect(lacks(atCourt(k, entry, 400, height).view)).toBeLessThan(4);
  },
);
