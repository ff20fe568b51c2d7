import { expect, test, vi } from 'vitest';
import { CityCam, focus } from '../../city/camera';
import type { CityView } from '../../city/city';
import type { Shell } from '../context';

const calm = { matches: false };
vi.stubGlobal('matchMedia', () => calm);
vi.stubGlobal('innerHeight', 390);
const { FightCam, leadCamera } = await import('./fightcam');

const FIGHT = { x: 60, z: 0, dist: 30 };

/** A raid has taken the lord along. */
function guided() {
  const cam = new FightCam();
  const running = {};
  Object.assign(cam, { since: 1, byItself: true, ledTo: running });
  const view = { cam: new CityCam(), shows: {}, beasts: { thieves: [] }, time: 1, follow: null, invalidate() {} };
  const whole = view as unknown as CityView;
  whole.focus = (...where) => focus(whole, ...where);
  const ui = { fightMark: { cam }, tale: { running }, toast: vi.fn() };
  const shell = { view: whole, ui } as unknown as Shell;
  const pass = (seconds: number): void => {
    for (let s = 0; s < seconds; s += 0.1) {
      whole.time += 0.1;
      leadCamera(shell, FIGHT, 0, 0.1);
    }
  };
  return { cam, view: whole, ui, pass };
}

test.each([false, true])('the camera stays with a raid until a button leads elsewhere (less motion: %s)', (less) => {
  calm.matches = less;
  const { cam, view, ui, pass } = guided();
  pass(5);
  expect([cam.since >= 0, Math.round(view.cam.target.x / 10)]).toEqual([true, 6]);
  view.focus(0, 0);
  pass(3);
  expect([cam.since, view.cam.target.x, ui.toast.mock.calls.length]).toEqual([-1, 0, 1]);
  calm.matches = false;
});

test.each(['inputLocked', 'inBattle'])('it lets go without a word of what has a camera of its own: %s', (own) => {
  const { cam, view, ui, pass } = guided();
  Object.assign(view, { [own]: true });
  pass(1);
  expect([cam.since, view.cam.target.x, ui.toast.mock.calls.length]).toEqual([-1, 0, 0]);
});
