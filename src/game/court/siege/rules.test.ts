/*
 * Checks single rules of a siege on small courts built for each case. Most tests make a state,
 * flatten its ground, land units through orders and let steps pass, then read units, buildings or
 * effects. Some put units in place by hand, which has to wait until they have landed.
 */
import { expect, test } from 'vitest';
import { COURT_SIDE, SIEGE_HZ, T_ROCK } from '../../../core/tables/courtgrid';
import type { CourtEvent, CourtOrder } from '../../../core/types/siege';
import { applyOrder } from './orders';
import { siegeOutcome } from './outcome';
import { BLOCKED, costField, distField } from './paths';
import { newKk, queueOrders } from './state';
import { siegeStep } from './step';
import { fighter, REF, smallCourt } from './testcourt';
import type { CourtFx, CourtState } from './types';

const land = (u: number, x: number, z = 3): CourtEvent => ({ t: 0, k: 'drop', u, x, z });
const row = (k: string, x: number, z: number, n: number) => Array.from({ length: n }, (_, i) => ({ k, x: x + i, z }));

/** Lets seconds pass and gives all that was seen meanwhile. */
function pass(state: CourtState, seconds: number): CourtFx[] {
  // A siege that ends stops the loop early, so fewer steps may pass than were asked for. One
  // divided by `SIEGE_HZ` makes a single step.
  const seen: CourtFx[] = [];
  for (let i = 0; i < seconds * SIEGE_HZ && !state.end; i++) {
    siegeStep(state);
    seen.push(...state.fx);
  }
  return seen;
}

test('orders that don’t fit the moment are refused and change nothing', () => {
  // Building 0 comes from `smallCourt` itself, so those listed here are 1 to 4. The fighters are
  // units 0 and 1 and the engine is unit 2; there is no unit 3.
  const su = smallCourt(
    [
      { k: 'store', x: 10, z: 10 },
      { k: 'store', x: 20, z: 10 },
      { x: 30, z: 10 },
      { k: 'moat', x: 32, z: 10 },
    ],
    [fighter('warrior'), fighter('ranger')],
    { eng: [{ k: 'tower', lv: 1 }] },
  );
  const state = newKk(su);
  // Cell 9, 3 lies beside one where landing is allowed, so only its rock can refuse the drop
  // there.
  state.terr[3 * COURT_SIDE + 9] = T_ROCK;
  // The cases share one state, so their order matters: unit 0 can't land again after its drop, and
  // flag 0 is refused the second time. 'length' exists on every array and 'constructor' on every
  // plain object, so a bare lookup would find something for both.
  const cases: [CourtOrder, boolean][] = [
    [{ k: 'ult', u: 0 }, false],
    [{ k: 'retreat' }, false],
    [{ k: 'drop', u: 0, x: 8, z: 4 }, false],
    [{ k: 'drop', u: 0, x: 9, z: 3 }, false],
    [{ k: 'drop', u: 0, x: 8, z: 3 }, true],
    [{ k: 'drop', u: 0, x: 7, z: 3 }, false],
    [{ k: 'drop', u: 3, x: 7, z: 3 }, false],
    [{ k: 'focus', g: 0, b: 4 }, false],
    [{ k: 'focus', g: 0, b: 'length' as never }, false],
    [{ k: 'focus', g: 0, b: 1 }, true],
    [{ k: 'focus', g: 0, b: 2 }, false],
    [{ k: 'flag', b: 3 }, false],
    [{ k: 'flag', b: 0 }, true],
    [{ k: 'flag', b: 0 }, false],
    [{ k: 'flag', b: 1 }, true],
    [{ k: 'flag', b: 2 }, false],
    [{ k: 'aim', u: 2, b: 1 }, false],
    [{ k: 'aim', u: 2, b: 3 }, true],
    [{ k: 'back', u: 2 }, false],
    [{ k: 'constructor' as 'end' }, false],
  ];
  for (const [order, fits] of cases) {
    // Taken anew for each order, as those that fit do change the state.
    const before = JSON.stringify(state);
    expect(applyOrder(state, { t: 0, ...order }), JSON.stringify(order)).toBe(fits);
    if (!fits) expect(JSON.stringify(state)).toBe(before);
  }
});

test('walls and gates cost each side what they should, and ways end before them', () => {
  const su = smallCourt([...row('wall', 4, 12, 24), ...row('gate', 28, 12, 2), ...row('wall', 30, 12, 22)], []);
  const state = newKk(su);
  // Bare ground then costs 1. Costs are kept until `ver` changes, and writing to `terr` by hand
  // doesn't change it, so this must come before costs are first asked for.
  state.terr.fill(0);
  const at = (mode: 0 | 1 | 2, x: number): number => costField(state, mode)[0][12 * COURT_SIDE + x] ?? 0;
  expect([at(0, 10), at(1, 10), at(2, 10)]).toEqual([25, BLOCKED, BLOCKED]);
  // A gate costs attackers 25 * 0.6 = 15, while defenders pay only for the ground under it.
  expect([at(0, 28), at(1, 28), at(2, 28)]).toEqual([15, 1, BLOCKED]);
  // Nobody stands on the wall to strike it: the way ends beside it.
  const { d } = distField(state, 12 * COURT_SIDE + 6, 10, 12, 1, 1, 0);
  // The way was asked for from a wall cell at distance 4, so these smaller distances are settled.
  // The struck wall itself is 1 away, as leaving it means entering the free cell beside it.
  expect([d[12 * COURT_SIDE + 10], d[11 * COURT_SIDE + 10], d[9 * COURT_SIDE + 10]]).toEqual([1, 0, 2]);
});

test('a siege tower lets heroes over a wall that still stands', () => {
  // The walls close a ring around the store, from 20 to 28 across and 10 to 18 down, so no way in
  // is open.
  const ring = [...row('wall', 20, 10, 9), ...row('wall', 20, 18, 9)];
  for (let z = 11; z < 18; z++) ring.push({ k: 'wall', x: 20, z }, { k: 'wall', x: 28, z });
  const su = smallCourt([{ k: 'store', x: 23, z: 13 }, ...ring], [fighter('warrior', 1)], {
    eng: [{ k: 'tower', lv: 1 }],
  });
  const state = newKk(su, [land(1, 24, 3)]);
  state.terr.fill(0);
  const seen = pass(state, 20);
  expect(seen.filter(({ k }) => k === 'dock')).toHaveLength(1);
  // The hero lands only after the tower has docked. The order bears the present tick, so it is due
  // at once.
  queueOrders(state, [{ ...land(0, 24, 3), t: state.tick }]);
  pass(state, 100);
  // A breach of -1 means that no wall was broken: the store fell to someone who went over.
  expect([state.b[1]?.dead, state.breach]).toEqual([true, -1]);
});

test('who stands on a wall falls with it, and lives', () => {
  const wall = row('wall', 24, 12, 5);
  // The post stands on building 3, the middle one of the five walls, which is also the one in
  // focus below.
  const posts = [{ u: 0, x: 26, z: 12, hide: 3, b: 3 }];
  const strong = Array.from({ length: 6 }, (_, i) => fighter('warrior', i, 2));
  const su = smallCourt(wall, strong, { guards: [fighter('ranger', 9, 3)], posts, pri: strong.map(() => 'wall') });
  const state = newKk(
    su,
    strong.map((_, u) => land(u, 23 + u)),
  );
  state.terr.fill(0);
  queueOrders(state, [{ t: 1, k: 'focus', g: 0, b: 3 }]);
  const seen: CourtFx[] = [];
  // Goes step by step to look at the guard right after the breach, before he can fight on.
  while (state.breach < 0 && !state.end) seen.push(...pass(state, 1 / SIEGE_HZ));
  expect(seen.some(({ k }) => k === 'fall')).toBe(true);
  const guard = state.u[6];
  // Six attackers come first, so the guard is unit 6. He is off the wall, and `out` 0 means that
  // he hasn't fallen.
  expect([guard?.top, guard?.out]).toEqual([-1, 0]);
  // Rubble costs as much as bog, a tenth of the whole wall's 25.
  expect(costField(state, 0)[0][12 * COURT_SIDE + 26]).toBe(2.5);
  expect(siegeOutcome(state, su)).toMatchObject({ secs: [1, 1], guardsDown: [], stars: 0 });
});

test('a net holds engines half as long as heroes, and bombs set each other off', () => {
  const net = newKk(smallCourt([{ k: 'net', x: 20, z: 6 }], [fighter('tank')], { eng: [{ k: 'cat', lv: 1 }] }), [
    land(0, 20),
    land(1, 21),
  ]);
  net.terr.fill(0);
  pass(net, 0.1);
  // The hero stands in the middle of the net's cell, the engine just beyond its edge.
  for (const [u, x] of [20.5, 21.2].entries()) Object.assign(net.u[u] ?? {}, { x, z: 6.5 });
  pass(net, 1 / SIEGE_HZ);
  expect(net.u.map(({ stun }) => Math.round((stun - net.t) * 10) / 10)).toEqual([3, 1.5]);

  // The first three lie 2 apart; the last is 6 away from its neighbour, too far to be set off.
  const bombs = [20, 22, 24, 30].map((x) => ({ k: 'bomb', x, z: 6 }));
  const state = newKk(smallCourt(bombs, [fighter('golem', 1, 9)]), [land(0, 20)]);
  state.terr.fill(0);
  pass(state, 0.1);
  // `stun` is the time at which it ends, so the golem stays on the first bomb and can't walk to
  // the fourth.
  Object.assign(state.u[0] ?? {}, { x: 20.5, z: 6.5, stun: 99 });
  const blasts: number[] = [];
  for (let i = 0; i < 60; i++) if (pass(state, 1 / SIEGE_HZ).some(({ k }) => k === 'boom')) blasts.push(state.t);
  const [first = 0, second = 0, third = 0, ...more] = blasts;
  expect([second - first, third - second].map((gap) => Math.round(gap * 10) / 10)).toEqual([0.3, 0.3]);
  expect([more, state.b[4]?.dead]).toEqual([[], false]);
});

test('a ward on a tank whose shield has run out keeps what it was worth', () => {
  const state = newKk(smallCourt([], [fighter('tank', 1), fighter('shaman', 2)]), [land(0, 20), land(1, 21)]);
  state.terr.fill(0);
  pass(state, 0.1);
  queueOrders(state, [{ t: state.tick, k: 'ult', u: 0 }]);
  // The tank's shield lasts 6 seconds, so after 7 it has run out, but `shieldF` still holds 0.5.
  pass(state, 7);
  // A ward reaches allies within 6, so the shaman is put where the tank stands.
  Object.assign(state.u[1] ?? {}, { x: state.u[0]?.x, z: state.u[0]?.z });
  queueOrders(state, [{ t: state.tick, k: 'ult', u: 1 }]);
  pass(state, 0.1);
  // The ward takes the smaller of 0.6 and what was there: 0.5 stays for the tank, the shaman gets
  // 0.6.
  expect(state.u.map(({ shieldF }) => shieldF)).toEqual([0.5, 0.6]);
  expect(state.u.every(({ shield }) => shield > state.t)).toBe(true);
});

test('the stone strikes back only when it has been filled, and harder with friends bound to it', () => {
  const blow = (fill: number | undefined, bond: number): number => {
    const su = smallCourt([], [fighter('golem', 1)], { ...(fill !== undefined && { fill }), bond });
    const state = newKk(su, [land(0, 27, 53)]);
    state.terr.fill(0);
    const hp = state.u[0]?.hp ?? 0;
    // The body is empty because the condition itself makes the steps, until a pulse is seen or 5
    // seconds are over.
    while (state.t < 5 && !pass(state, 1 / SIEGE_HZ).some(({ k }) => k === 'pulse'));
    // Health lost in ten-thousandths of the reference, so 300 stands for 3%.
    return Math.round((10_000 * (hp - (state.u[0]?.hp ?? 0))) / REF.hp);
  };
  expect([blow(undefined, 4), blow(0, 0), blow(1, 0), blow(1, 7.9)]).toEqual([0, 300, 800, 960]);
});
