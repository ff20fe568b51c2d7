import { PerspectiveCamera, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { CityCam, focus, goDeep, panBy, placeCamera, updateCamera } from '../../city/camera';
import type { CityView } from '../../city/city';
import { buildingSpot } from '../../core/map/layout';
import { depthsPos } from '../../core/tables/depths';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Selection } from '../../core/types/selection';

const [WIDTH, HEIGHT, TOP] = [390, 844, 320];
const upright = { matches: true };
vi.stubGlobal('matchMedia', () => upright);
vi.stubGlobal('innerWidth', WIDTH);
vi.stubGlobal('innerHeight', HEIGHT);
const { clearOfPanel } = await import('./clearview');

const at = (left: number, top: number, width: number, height: number): HTMLElement =>
  ({ getBoundingClientRect: () => ({ left, top, right: left + width, height }) }) as HTMLElement;
const panel = at(0, TOP, WIDTH, HEIGHT - TOP);
const hidden = at(0, 0, 0, 0);

function viewOf(selected: Selection): CityView {
  const camera = new PerspectiveCamera(40, WIDTH / HEIGHT, 0.5, 1000);
  const view = {
    camera,
    cam: new CityCam(),
    zones: cityZones({ world: 0 }),
    shows: {},
    selected,
    follow: null,
    invalidate() {},
  };
  Object.assign(view, { depths: { mouthAt: [] } });
  const whole = view as unknown as CityView;
  whole.focus = (x, z) => focus(whole, x, z);
  placeCamera(whole);
  return whole;
}

test.each([
  ['a plot that was tapped stands above its panel', { kind: 'plot', id: 3 }, undefined, true],
  ['so does a monster that the camera was sent to', { kind: 'monster', id: 9, at: [90, -60] }, [90, -60], true],
  ['a building stands above its buttons on any screen', { kind: 'plot', id: 3 }, undefined, false],
] as const)('%s', (_, selected, sent, tall) => {
  upright.matches = tall;
  const view = viewOf(selected);
  if (sent) view.focus(...sent);
  // A plot in the middle of the screen lies under the panel.
  else view.focus(...buildingSpot(selected.id));
  clearOfPanel(view, tall ? panel : hidden, tall ? hidden : panel);
  placeCamera(view);
  const [x, z] = sent ?? buildingSpot(selected.id);
  const { x: across, y: up } = new Vector3(x, 0, z).project(view.camera);
  const y = ((1 - up) / 2) * HEIGHT;
  expect(y).toBeGreaterThan(0.4 * TOP);
  expect(y).toBeLessThan(0.8 * TOP);
  expect(Math.abs(across)).toBeLessThan(0.1);
});

test('a building behind the plates at the top comes out below them', () => {
  upright.matches = false;
  const view = viewOf({ kind: 'plot', id: 3 });
  const [x, z] = buildingSpot(3);
  const height = (): number => {
    placeCamera(view);
    return ((1 - new Vector3(x, 0, z).project(view.camera).y) / 2) * HEIGHT;
  };
  view.focus(x, z + 70);
  const before = height();
  clearOfPanel(view, hidden, panel);
  expect([before < 50, height() > 0.4 * TOP, height() < 0.8 * TOP]).toEqual([true, true, true]);
});

test('the city stays where it is when the buttons rise beside the building', () => {
  upright.matches = false;
  const view = viewOf({ kind: 'plot', id: 3 });
  view.focus(...buildingSpot(3));
  const before = view.cam.target.clone();
  clearOfPanel(view, hidden, at(WIDTH - 100, TOP, 100, HEIGHT - TOP));
  expect(view.cam.target).toEqual(before);
});

test.each([
  ['a new house comes to the middle once its list has closed', 3, false, true],
  ['so does a plot that nothing was built on', null, false, true],
  ['a city that the player has moved since stays where it is', 3, true, false],
  ['and so it does when he has picked something else', 4, false, false],
] as const)('%s', (_, then, moved, back) => {
  upright.matches = true;
  const view = viewOf({ kind: 'plot', id: 3 });
  view.focus(...buildingSpot(3));
  clearOfPanel(view, panel, hidden);
  const above = view.cam.target.clone();
  if (moved) view.cam.camUser++;
  view.selected = then === null ? null : { kind: 'plot', id: then };
  clearOfPanel(view, hidden, hidden);
  const [x, z] = back ? buildingSpot(3) : [above.x, above.z];
  expect([view.cam.target.x, view.cam.target.z]).toEqual([x, z]);
});

test.each([
  ['a giant to whom he was led has the whole picture once its panel has closed', [90, -60], 1, true],
  ['one that he has tapped stays where he sees it', undefined, 1, false],
  ['so does one that has fallen', [90, -60], 0, false],
] as const)('%s', (_, led, hp, middle) => {
  upright.matches = false;
  const view = viewOf({ kind: 'monster', id: 9, ...(led && { at: led }) });
  Object.assign(view, { beasts: { mons: new Map([[9, { x: 95, z: -60, who: { hp } }]]) } });
  view.focus(90, -60);
  clearOfPanel(view, at(WIDTH / 2, 0, WIDTH / 2, HEIGHT), hidden);
  const before = view.cam.target.clone();
  view.selected = null;
  clearOfPanel(view, hidden, hidden);
  expect(view.cam.target).toEqual(middle ? new Vector3(95, 0, -60) : before);
});

test.each([true, false])(
  'through a tunnel he sees the Depths, not the guild that it belongs to (upright: %s)',
  (tall) => {
    upright.matches = tall;
    const view = viewOf({ kind: 'plot', id: 3, mouth: 0 });
    goDeep(view);
    clearOfPanel(view, hidden, panel);
    clearOfPanel(view, panel, hidden);
    clearOfPanel(view, hidden, panel);
    expect(view.cam.inDeepCam).toBe(true);
  },
);

test('a panel that closes leaves the city where the player has moved it meanwhile', () => {
  upright.matches = false;
  const view = viewOf({ kind: 'plot', id: 3 });
  view.focus(...buildingSpot(3));
  clearOfPanel(view, panel, hidden);
  view.cam.camUser = 1;
  panBy(view, 0, 150);
  const moved = view.cam.target.clone();
  clearOfPanel(view, hidden, panel);
  expect(view.cam.target).toEqual(moved);
});

test.each([false, true])(
  'a hero who has walked on stays in the picture once his sheet opens (followed: %s)',
  (followed) => {
    upright.matches = false;
    const hero = { x: 20, z: 10 };
    const view = viewOf({ kind: 'hero', id: 1, at: [20, 10] });
    Object.assign(view, { time: 1, people: { heroes: new Map([[1, hero]]) }, beasts: { mons: new Map() } });
    const walk = (metres: number): void => {
      for (let i = 0; i < metres; i++) {
        hero.x++;
        updateCamera(view, {} as City, 0.2);
      }
    };
    view.focus(20, 10);
    clearOfPanel(view, hidden, panel);
    if (followed) view.follow = 1;
    walk(60);
    view.time = 2;
    clearOfPanel(view, at(WIDTH / 2, 0, WIDTH / 2, HEIGHT), hidden);
    walk(60);
    const across = new Vector3(hero.x, 0, hero.z).project(view.camera).x;
    expect(view.follow).toBe(followed ? 1 : null);
    expect(Math.abs(across - (followed ? 0 : -0.5))).toBeLessThan(0.2);
  },
);

test('whoever is chosen at the edge of the Depths leads nobody out of them', () => {
  upright.matches = false;
  const [x, z] = depthsPos(296, -296);
  const view = viewOf({ kind: 'hero', id: 1, at: [x, z] });
  view.focus(x, z);
  view.cam.dist = 320;
  clearOfPanel(view, at(WIDTH / 4, 0, WIDTH, HEIGHT), hidden);
  expect(view.cam.inDeepCam).toBe(true);
});
