/*
 * Plays presses, moves and lifts on the drawing board through down, move and up, and checks what
 * they leave in a real CourtPlan. The designer around the plan is a stub whose cell answers with
 * the tower when asked to pick, and otherwise with the ground at ten pixels a cell. A press at
 * 210,190 therefore takes the tower at 20,20 although the ground there is 21,19.
 */
import { expect, test, vi } from 'vitest';
import { Fingers } from '../../../art/drawing/fingers';
import { newCity } from '../../../core/state/newcity';
import { courtTerrain, foundCourt } from '../../../game/court/court';
import type { CourtDesigner } from './designer';
import { down, move, up } from './gestures';
import { CourtPlan } from './plan';

vi.stubGlobal('addEventListener', () => {});
vi.stubGlobal('removeEventListener', () => {});

/** A board in 3D with a tower at 20,20. */
function board() {
  const city = newCity(42, 1);
  city.treasury = 1e9;
  city.plots[0] = { type: 'townhall', level: 8, revenue: 0, builtAt: 0 };
  foundCourt(city);
  if (!city.kk) throw new Error('no court');
  // moveWhy calls courtTerrain again with the same terr, so this clearing counts only if that call
  // returns this very array.
  courtTerrain(city.kk.terr).fill(0);
  const tower = { k: 'watch', x: 20, z: 20, lv: 1 };
  city.kk.L = { lv: 1, items: [{ k: 'hq', x: 26, z: 26, lv: 1 }, tower], posts: [] };
  const plan = new CourtPlan(() => city);
  // Ten pixels are a cell; behind the tower's top lies ground that is farther off.
  const ground = (px: number, py: number) => ({
    x: Math.floor(px / 10),
    z: Math.floor(py / 10),
    fx: px / 10,
    fz: py / 10,
  });
  const designer = {
    plan,
    fingers: new Fingers(),
    gesture: null,
    ghost: null,
    d3: {},
    editable: true,
    tab: 'edit',
    hush() {},
    render() {},
    draw() {},
    say() {},
    kindOf: (kind: string) => kind,
    cell: (px: number, py: number, pick: boolean) => (pick ? { x: 20, z: 20, fx: 21, fz: 21 } : ground(px, py)),
    // up reads gesture and ghost before it calls this, since both are null afterwards.
    letGo: () => Object.assign(designer, { gesture: null, ghost: null }),
  } as unknown as CourtDesigner;
  return { plan, designer };
}

const at = (clientX: number, clientY: number, pointerId = 1) =>
  ({
    clientX,
    clientY,
    pointerId,
    button: 0,
    isPrimary: true,
    currentTarget: { setPointerCapture() {} },
  }) as unknown as PointerEvent;

test('in 3D a tower that is taken by its top stays where it is, and moves as far as the finger does', () => {
  const { plan, designer } = board();
  down(designer, at(210, 190));
  move(designer, at(211, 190));
  up(designer, at(211, 190));
  expect([plan.sel, plan.draft]).toEqual([1, null]);

  // The hold is 21 - 20 = 1 and 19 - 20 = -1, so at 180,190 the origin becomes 18 - 1 = 17 and 19
  // + 1 = 20.
  down(designer, at(210, 190));
  move(designer, at(180, 190));
  up(designer, at(180, 190));
  expect(plan.layout?.items[1]).toMatchObject({ x: 17, z: 20 });
});

// Pointer 1 gets no up, yet the press of pointer 2 must begin a drag and not a pinch, which needs
// fingers.size to be 1 after it.
test('a finger whose lifting the page has missed leaves the board to the next one', () => {
  const { plan, designer } = board();
  down(designer, at(210, 190));
  down(designer, at(210, 190, 2));
  move(designer, at(180, 190, 2));
  up(designer, at(180, 190, 2));
  expect(plan.layout?.items[1]).toMatchObject({ x: 17, z: 20 });
});
