import { PerspectiveCamera, Raycaster, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { CityCam, placeCamera } from './camera';
import type { CityView } from './city';
import { bindInput } from './input';

vi.stubGlobal('addEventListener', () => {});

function stage() {
  const heard = new Map<string, (event: object) => void>();
  const canvas = {
    style: {},
    addEventListener: (type: string, listener: (event: object) => void) => heard.set(type, listener),
    getBoundingClientRect: () => ({ left: 0, top: 0, width: 1000, height: 500 }),
  };
  const camera = new PerspectiveCamera(40, 2, 1, 2000);
  const view = { canvas, camera, cam: new CityCam(), raycaster: new Raycaster(), shows: { lair: null }, follow: null };
  const city = view as unknown as CityView;
  bindInput(city);
  placeCamera(city);
  const wheel = (clientX: number, clientY: number, deltaY: number): void => {
    heard.get('wheel')?.({ clientX, clientY, deltaY, preventDefault() {} });
    placeCamera(city);
  };
  return { view: city, wheel };
}

test('the wheel zooms to what lies under the pointer, and to a hero who is followed', () => {
  const { view, wheel } = stage();
  const spot = new Vector3(20, 0, 12);
  const onScreen = (): [number, number] => {
    const { x, y } = spot.clone().project(view.camera);
    return [500 * (1 + x), 250 * (1 - y)];
  };
  const [x, y] = onScreen();
  for (const turn of [-400, -300, 500]) wheel(x, y, turn);
  expect(view.cam.dist).toBeLessThan(72);
  expect(onScreen().map(Math.round)).toEqual([x, y].map(Math.round));

  view.follow = 1;
  const { x: before } = view.cam.target;
  wheel(x, y, -300);
  expect(view.cam.target.x).toBe(before);
});
