/*
 * Fights sieges made from seeds, with random orders, and checks that a recording of them leads to
 * the same end. Each order goes both to the live siege and to the record, before the step it is
 * due for, as `runRecorded` does it. A second test compares courts before and after their level
 * rises.
 */
import { expect, test } from 'vitest';
import { seededRandom } from '../../../core/rand';
import { isTower, SIEGE_AIMS, SIEGE_HZ, SIEGE_TIME } from '../../../core/tables/courtgrid';
import type { CourtEvent, CourtSetup } from '../../../core/types/siege';
import { courtTerrain } from '../court';
import { autoPlan } from '../courtgen';
import { siegeOutcome } from './outcome';
import { runRecorded } from './replay';
import { newKk, queueOrders } from './state';
import { siegeStep } from './step';
import { randomSetup } from './testcourt';

/** What a restless lord orders before a step: sometimes nonsense. */
function whims(su: CourtSetup, rnd: () => number, t: number): CourtEvent[] {
  // About one step in fifty brings orders.
  if (rnd() > 0.02) return [];
  const whole = (n: number): number => Math.floor(rnd() * n);
  // The ranges reach past the last index, so some orders can name a unit or building that doesn't
  // exist.
  const u = whole(su.att.length + 5);
  const b = whole(su.layout.items.length + 3);
  const g = whole(5);
  const all: CourtEvent[] = [
    { t, k: 'focus', g, b },
    { t, k: 'flag', b },
    { t, k: 'ult', u },
    { t, k: 'aim', u, b },
    { t, k: 'pri', g, p: SIEGE_AIMS[whole(4)] ?? 'near' },
    { t, k: 'back', u },
  ];
  return all.filter(() => rnd() < 0.4);
}

test('three hundred sieges end again as they were fought, and every one of them ends', () => {
  const ends = new Map<string, number>();
  for (let seed = 1; seed <= 300; seed++) {
    const su = randomSetup(seed);
    const rnd = seededRandom(seed + 7);
    const state = newKk(su);
    const evs: CourtEvent[] = [];
    const landing = autoPlan(su, courtTerrain(su.terr), 'flat').evs;
    while (!state.end) {
      const now = state.tick === 0 ? landing : whims(su, rnd, state.tick);
      evs.push(...now);
      queueOrders(state, now);
      siegeStep(state);
    }
    // Passing through JSON shows that a recording survives being written down, and keeps the
    // second fight from sharing objects with the first.
    const again = runRecorded(JSON.parse(JSON.stringify(su)), JSON.parse(JSON.stringify(evs)));
    // Comparing `rng` too reveals a differing number of draws even where units and buildings
    // agree.
    expect(JSON.stringify([again.b, again.u, again.sec, again.rng]), `siege ${seed}`).toBe(
      JSON.stringify([state.b, state.u, state.sec, state.rng]),
    );
    const { t, stars, pct } = siegeOutcome(again, su);
    for (const unit of again.u) expect(Number.isFinite(unit.hp + unit.x + unit.z), `unit of siege ${seed}`).toBe(true);
    // The clock is looked at in steps, so the end may come one step late.
    expect(t).toBeLessThanOrEqual(SIEGE_TIME + 1 / SIEGE_HZ);
    expect([stars >= 0, pct <= 1]).toEqual([true, true]);
    ends.set(state.end, (ends.get(state.end) ?? 0) + 1);
  }
  // The seeds must between them reach all three ways to end, or one would go untested.
  expect([...ends.keys()].sort()).toEqual(['all', 'out', 'time']);
});

test('no court is weaker after its stone was raised', () => {
  for (let seed = 1; seed <= 40; seed++) {
    const su = randomSetup(seed);
    const { layout } = su;
    const lv = layout.lv + 1;
    // Towers keep their own level; the others take that of the raised stone.
    const items = layout.items.map((item) => (isTower(item.k) ? item : { ...item, lv }));
    const was = newKk(su);
    const raised = newKk({ ...su, layout: { ...layout, lv, items } });
    expect(raised.tdm).toBeGreaterThanOrEqual(was.tdm);
    for (const { id, mx } of was.b) expect(raised.b[id]?.mx).toBeGreaterThanOrEqual(mx);
  }
});
