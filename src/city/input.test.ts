/*
 * Drives the city's pointer and wheel handling without a browser. stage binds the input to an
 * invented canvas that stores the listeners, and the tests call these by event name. What counts
 * is the outcome: where the camera goes and which picks reach onPick.
 */
import { PerspectiveCamera, Raycaster, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { CityCam, placeCamera } from './camera';
import type { CityView } from './city';
import { bindInput } from './input';

vi.stubGlobal('addEventListener', () => {});
vi.stubGlobal('removeEventListener', () => {});

function stage() {
  // Holds one listener for each event type; a second one for the same type would replace the
  // first.
  const heard = new Map<string, (event: object) => void>();
  const canvas = {
    style: {},
    setPointerCapture() {},
    addEventListener: (type: string, listener: (event: object) => void) => heard.set(type, listener),
    // Twice as wide as high, like the camera's aspect of 2, so projected points fall on matching
    // pixels.
    getBoundingClientRect: () => ({ left: 0, top: 0, width: 1000, height: 500 }),
  };
  const camera = new PerspectiveCamera(40, 2, 1, 2000);
  const view = { canvas, camera, cam: new CityCam(), raycaster: new Raycaster(), shows: { lair: null }, follow: null };
  const city = view as unknown as CityView;
  bindInput(city);
  placeCamera(city);
  const wheel = (clientX: number, clientY: number, deltaY: number): void => {
    heard.get('wheel')?.({ clientX, clientY, deltaY, preventDefault() {} });
    // The wheel changes cam; the camera itself has to be placed again before the next projection.
    placeCamera(city);
  };
  const tap = (clientX: number, clientY: number, timeStamp: number): void => {
    const event = { clientX, clientY, timeStamp, button: 0, pointerId: 1 };
    heard.get('pointerdown')?.(event);
    heard.get('pointerup')?.(event);
  };
  return { view: city, wheel, tap, heard };
}

test('the wheel zooms to what lies under the pointer, and to a hero who is followed', () => {
  const { view, wheel } = stage();
  const spot = new Vector3(20, 0, 12);
  const onScreen = (): [number, number] => {
    const { x, y } = spot.clone().project(view.camera);
    // project gives -1 to 1 with y upward; this turns it into pixels of the 1000 by 500 canvas
    // with y downward.
    return [500 * (1 + x), 250 * (1 - y)];
  };
  const [x, y] = onScreen();
  for (const turn of [-400, -300, 500]) wheel(x, y, turn);
  expect(view.cam.dist).toBeLessThan(72);
  expect(onScreen().map(Math.round)).toEqual([x, y].map(Math.round));

  view.follow = 1;
  const { x: before } = view.cam.target;
  wheel(x, y, -300);
  // While a hero is followed, the zoom must leave the target alone, wherever the pointer is.
  expect(view.cam.target.x).toBe(before);
});

test('a finger whose lifting the page has missed swallows no later tap', () => {
  const { view, heard } = stage();
  const picked = vi.fn();
  view.meant = () => ({ kind: 'plot', id: 7 });
  view.onPick = picked;
  const finger = (type: string, pointerId: number): void =>
    heard.get(type)?.({
      pointerId,
      pointerType: 'touch',
      isPrimary: true,
      clientX: 9,
      clientY: 9,
      button: 0,
      timeStamp: 1,
    });
  finger('pointerdown', 1);
  // Finger 1 never lifts. Finger 2 comes down as the primary one, so its tap must count as a
  // single tap and not as part of a two-finger gesture.
  finger('pointerdown', 2);
  finger('pointerup', 2);
  expect(picked).toHaveBeenCalledTimes(1);
});

test('the second of two quick taps picks nothing that the first one has brought under the finger', () => {
  const { view, tap } = stage();
  const picked: unknown[] = [];
  // The x of a tap serves as its id, so the list of picks tells which taps got through.
  view.meant = (x) => ({ kind: 'plot', id: x });
  view.onPick = (pick) => {
    picked.push(pick?.id);
    if (pick?.id === 1) view.cam.target.x += 10;
  };
  for (const [id, at] of [
    [1, 1000],
    [2, 1200],
    [3, 1600],
    [4, 1700],
  ] as const) {
    tap(id, 0, at);
  }
  // Tap 2 comes 200 ms after a pick that moved the camera, and is dropped. Tap 4 comes only 100 ms
  // after tap 3, but nothing has moved in between, so it counts.
  expect(picked).toEqual([1, 3, 4]);
});
