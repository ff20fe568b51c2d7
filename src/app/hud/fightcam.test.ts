import { expect, test, vi } from 'vitest';
import { CityCam, focus, goDeep, isAway, whereItStands } from '../../city/camera';
import type { CityView } from '../../city/city';
import { cityZones } from '../../core/tables/zones';
import type { Shell } from '../context';

const calm = { matches: false };
vi.stubGlobal('matchMedia', () => calm);
vi.stubGlobal('innerHeight', 390);
const hands = { busy: false };
vi.doMock('./scene', () => ({ sceneOf: () => ({ place: 'city', hands: hands.busy }) }));
const { FightCam, leadCamera, watchFight } = await import('./fightcam');

const FIGHT = { x: 60, z: 0, dist: 30 };

function raid(wave = 5) {
  const cam = new FightCam();
  const thieves: { act: string; s: number; monster: { x: number; z: number } }[] = [];
  const view = { cam: new CityCam(), shows: {}, beasts: { thieves }, time: 1, follow: null, invalidate() {} };
  const whole = { ...view, zones: cityZones({ world: 0 }), depths: { mouthAt: [] } } as unknown as CityView;
  whole.focus = (...where) => focus(whole, ...where);
  Object.defineProperty(whole, 'away', { get: () => isAway(whole.cam) });
  const ui = { fightMark: { cam }, tale: {}, watching: null, moveFrom: -1, eventCard: { evOpen: '' } };
  const closed = { menu: { classList: { contains: () => false } }, select() {} };
  const shell = { view: whole, ui: { ...ui, ...closed, s: { raid: { active: true, wave } } } } as unknown as Shell;
  const pass = (seconds: number, fight: typeof FIGHT | null = FIGHT): void => {
    for (let s = 0; s < seconds; s += 0.1) {
      whole.time += 0.1;
      leadCamera(shell, fight, 0, 0.1);
    }
  };
  return { cam, view: whole, thieves, pass, shell };
}

/** The lord watches the fight. */
function guided() {
  const watched = raid();
  watched.cam.since = 1;
  return watched;
}

test.each([false, true])('the camera stays with a raid until a button leads elsewhere (less motion: %s)', (less) => {
  calm.matches = less;
  const { cam, view, pass } = guided();
  pass(5);
  expect([cam.since >= 0, Math.round(view.cam.target.x / 10)]).toEqual([true, 6]);
  view.focus(0, 0);
  pass(3);
  expect([cam.since, view.cam.target.x]).toEqual([-1, 0]);
  calm.matches = false;
});

test.each([
  ['the square', (view: CityView) => view.focus(10, 0)],
  ['a meadow far outside', (view: CityView) => view.focus(0, 200, 50)],
  ['the Depths', (view: CityView) => goDeep(view)],
])('who watched a raid is back at %s once it is over', (_place, go) => {
  const { view, pass, shell } = raid();
  go(view);
  const { target, dist, deepSave } = whereItStands(view);
  watchFight(shell, FIGHT);
  pass(5);
  expect(Math.round(view.cam.target.x / 10)).toBe(6);
  pass(10, null);
  expect(view.cam.target.distanceTo(target)).toBeLessThan(1);
  expect([Math.round(view.cam.dist), view.cam.deepSave]).toEqual([dist, deepSave]);
});

test('in a gate, where raiders fall on both sides of the wall, the camera keeps its own', () => {
  const { view, pass } = guided();
  const yawAt = (x: number): number => {
    pass(3, { ...FIGHT, x });
    return Math.round(10 * view.cam.yaw);
  };
  const outside = yawAt(55);
  expect([51, 55, 50].map(yawAt)).toEqual([outside, outside, outside]);
  expect(yawAt(46)).not.toBe(outside);
});

test('whoever takes the camera over at a fight is offered the way home until he is there', () => {
  const { cam, view, pass } = guided();
  pass(5);
  view.cam.camUser = view.time;
  pass(1);
  expect([cam.since, cam.stays]).toEqual([-1, true]);
  view.focus(0, 0);
  pass(1);
  expect(cam.stays).toBe(false);
});

test.each(['inputLocked', 'inBattle'])('it lets go of what has a camera of its own: %s', (own) => {
  const { cam, view, pass } = guided();
  Object.assign(view, { [own]: true });
  pass(1);
  expect([cam.since, view.cam.target.x]).toEqual([-1, 0]);
});

test.each([
  ['the first raid shows its thief as he climbs', 0, false, 6],
  ['a lord with his hands full goes on', 0, true, 0],
  ['later raids leave the camera where it is', 1, false, 0],
])('%s', (_name, wave, busy, seen) => {
  hands.busy = busy;
  const { cam, view, thieves, pass } = raid(wave);
  const tens = (): number => Math.round(view.cam.target.x / 10);
  const thief = { act: 'sneak', s: 0, monster: { x: 60, z: 0 } };
  thieves.push(thief);
  pass(1);
  expect(tens()).toBe(0);
  thief.act = 'out';
  pass(2);
  expect(tens()).toBe(seen);
  Object.assign(thief, { act: 'run', s: 2 });
  pass(5);
  expect([tens(), cam.since]).toEqual([0, -1]);
});
