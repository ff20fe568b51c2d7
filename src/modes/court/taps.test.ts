/*
 * Checks a tap against a real camera and a small court, with the rest of the battle replaced by a
 * bare object. Points in the court are projected to the screen by the camera, tapped there, and
 * judged by what `tap` leaves in `sel` and `queue`.
 */
import { expect, test } from 'vitest';
import { COURT_MIDDLE } from '../../core/tables/courtgrid';
import { newKk } from '../../game/court/siege/state';
import { fighter, smallCourt } from '../../game/court/siege/testcourt';
import type { CourtBattle } from './battle';
import { CourtCamera } from './camera';
import { tap } from './taps';

const canvas = { getBoundingClientRect: () => ({ left: 0, top: 0, width: 844, height: 390 }) } as HTMLCanvasElement;

test('in a fight that is seen from low a tap on a hero means him from head to foot, and not the wall behind him', () => {
  const wall = Array.from({ length: 9 }, (_, i) => ({ k: 'wall', x: 6 + i, z: 34 }) as const);
  const st = newKk(smallCourt(wall, [fighter('warrior')]));
  const [hero] = st.u;
  // He stands a step aside from where the siege has him.
  const [x, z] = [11.5, 36.4];
  // The siege has him at x 10.5 while his figure is at 11.5, so the taps below are aimed at the
  // figure.
  Object.assign(hero ?? {}, { dep: true, x: x - 1, z });
  const eye = new CourtCamera(canvas);
  eye.followFight();
  // About 13 s of frames let the camera sink before anything is projected.
  for (let i = 0; i < 400; i++) eye.camStep(st, 1 / 30);
  expect(eye.sunk).toBeGreaterThan(0.9);
  const battle = {
    phase: 'fight',
    st,
    live: true,
    cards: 1,
    sel: -1,
    selG: 0,
    queue: [],
    now: 0,
    tapAt: { unit: -1, time: -9 },
    scene: { eye, topOf: () => 1.2, seen: () => ({ rx: x, rz: z, y: 0.2, top: 1.25 }) },
    afield: () => hero,
    sfx() {},
    say() {},
    redraw() {},
  } as unknown as CourtBattle;
  const press = (y: number, across = x, depth = z): unknown => {
    // Cleared before each tap, or an earlier result could pass for this one.
    Object.assign(battle, { sel: -1, queue: [] });
    const label = { style: { left: '', top: '' } };
    eye.place(label as HTMLElement, across - COURT_MIDDLE, y, depth - COURT_MIDDLE);
    tap(battle, Number.parseFloat(label.style.left), Number.parseFloat(label.style.top));
    return battle.sel === 0 ? 'hero' : battle.queue[0]?.k;
  };
  expect([0.2, 0.8, 1.35].map((y) => press(y))).toEqual(['hero', 'hero', 'hero']);
  // This point lies over the wall cell at 13, 34, two cells aside from the hero, and shows that he
  // doesn't swallow every tap.
  expect(press(1, 13.5, 34.5)).toBe('focus');
});
