/*
 * Checks the way-finding of a keep by walking it: `walk` joins `route`, `walkClamp` and `groundY`
 * step by step, and the tests look at where it ends. The other tests ask single places for their
 * zone, height or whether they are blocked. Since opening or breaking a gate changes the space
 * itself, the tests build their own with `keep`.
 */
import { describe, expect, test } from 'vitest';
import { ringPoint } from '../skymap/townshape';
import { type KeepGate, KeepSpace, UPPER_TERRACE } from './space';
import { addPosts, approach, clearSpots, gateSlots, spot, stoneDoor, zoneAt } from './spots';
import { blocked, groundY, route, walkClamp } from './walk';

/**
 * Free spots are found before the posts are added. Inner gates are whole but open, so that the
 * outer ones alone decide who gets in.
 */
const keep = (k: 0 | 1): KeepSpace => {
  const space = new KeepSpace(k);
  space.clear = clearSpots(space);
  addPosts(space);
  for (const gate of space.inner) space.setGate(gate, 1, 1, true);
  return space;
};
const first = (space: KeepSpace): KeepGate => space.gates[0] as KeepGate;

/** Walks as the fighters do: toward the next point, on the ground that is there. */
function walk(space: KeepSpace, from: readonly [number, number], to: readonly [number, number]) {
  // Height is carried along from step to step, because the ground at one place can depend on how
  // high the walker already is.
  let [x, z, y] = [...from, 0];
  for (let step = 0; step < 3000; step++) {
    if (Math.hypot(to[0] - x, to[1] - z) < 0.5) break;
    const [wx, wz] = route(space, x, z, ...to, y);
    // On the very point the distance is 0, and the 1 keeps the division from giving NaN.
    const away = Math.hypot(wx - x, wz - z) || 1;
    // Never past the next point, so a near corner is reached exactly and not overshot.
    const go = Math.min(0.4, away);
    const [nx, nz] = walkClamp(space, x, z, x + ((wx - x) / away) * go, z + ((wz - z) / away) * go, 0.4, y);
    // Held fast by a wall he would stand there for all the remaining steps; this is how a walk
    // before a closed gate ends.
    if (nx === x && nz === z) break;
    [x, z] = [nx, nz];
    y = groundY(space, x, z, y);
  }
  return { x, z, y };
}

describe.each([0, 1] as const)('keep %i', (k) => {
  test('lets nobody in while its gates stand, and leads to the hall through a broken one', () => {
    for (const { g } of keep(k).gates) {
      // A fresh keep for every gate: one broken in an earlier round would offer another way in.
      const space = keep(k);
      const gate = space.gates[g] as KeepGate;
      const door = stoneDoor(space);
      const from = approach(space, g)[2] as [number, number];
      const before = walk(space, from, [door.x, door.z + 0.5]);
      expect(zoneAt(space, before.x, before.z)).toBe(g);
      space.setGate(gate, 0);
      const after = walk(space, from, [door.x, door.z + 0.5]);
      expect(Math.hypot(after.x - door.x, after.z - door.z), `from gate ${g}`).toBeLessThan(1.2);
      expect(after.y).toBe(UPPER_TERRACE.z);
    }
  });

  test('leads around its walls from one side of a ward to the other', () => {
    const space = keep(k);
    // From 0.4 to 3.5 is nearly half a turn, so the straight line won't do and the route has to
    // bend around.
    for (const f of [0.4, 0.7]) {
      const to = space.ring(f, 3.5);
      const end = walk(space, space.ring(f, 0.4), to);
      expect(Math.hypot(end.x - to[0], end.z - to[1])).toBeLessThan(0.6);
    }
  });

  test('lets whoever stands between the piers of a gate out on either side', () => {
    const space = keep(k);
    for (const gate of space.gates) space.setGate(gate, 0);
    for (const gate of [...space.gates, ...space.inner]) {
      const at = (out: number, aside: number) =>
        [gate.x + out * gate.nx + aside * gate.tx, gate.z + out * gate.nz + aside * gate.tz] as const;
      // Close to one pier, in the middle, and close to the other. A walker of radius 0.4 has 0.02
      // left at 0.42.
      for (const aside of [0.42 - gate.hw, 0, gate.hw - 0.42]) {
        for (const to of [at(12, 14), at(8, -8), at(-10, 12), at(-7, -8)].filter(
          (p) => !blocked(space, ...p, 0.4, 0),
        )) {
          const end = walk(space, at(gate.hd / 3, aside), to);
          expect(Math.hypot(end.x - to[0], end.z - to[1])).toBeLessThan(0.6);
        }
      }
    }
  });

  test('has squads of every zone stand in their zone, on free ground', () => {
    const space = keep(k);
    for (const { id, kind } of space.zones) {
      // For a gate's own zone one round is enough; in the others the spot is tried for attackers
      // from each gate.
      for (const { g } of kind === 'gate' ? [{ g: 0 }] : space.gates) {
        const { x, z, y } = spot(space, id, g);
        expect(zoneAt(space, x, z)).toBe(id);
        expect(blocked(space, x, z, 0.4, y)).toBe(false);
      }
    }
  });
});

test('the ground rises from the moat to the hall, and carries those who are up on a gatehouse', () => {
  const space = keep(0);
  const front = Math.PI / 2;
  const at = (f: number, a: number, y = 0): number => groundY(space, ...space.ring(f, a), y);
  expect([at(0.26, 0.6), at(0.26, front), at(0.6, 1)]).toEqual([-0.6, 0, 0]);
  // On the front stair, halfway between the terraces at 7 and 14.
  expect(at(0.1635, front)).toBeCloseTo(10.5);
  expect([at(0.16, 0.6), at(0.1, 0.6)]).toEqual([7, 14]);
  const { x, z } = first(space);
  // The same place has two floors: whoever comes at 0 passes below, and whoever is at 5 already is
  // carried at 14.
  expect([groundY(space, x, z, 0), groundY(space, x, z, 5)]).toEqual([0, 14]);
});

test('a gate opens once its door is high enough, its piers never do', () => {
  const space = keep(0);
  const gate = first(space);
  const aside = (away: number) => [gate.x + away * gate.tx, gate.z + away * gate.tz] as const;
  // The middle of the passage, and a place one metre beyond its half width, within the pier.
  const free = () => [0, gate.hw + 1].map((away) => !blocked(space, ...aside(away), 0.4, 0));
  expect(free()).toEqual([false, false]);
  const door = space.door(gate);
  // Partly raised isn't enough: the passage is still blocked at 0.8.
  if (door) door.open = 0.8;
  expect(free()).toEqual([false, false]);
  space.setGate(gate, 1, 1, true);
  expect(free()).toEqual([true, false]);
});

test('zones end where nobody fights', () => {
  const space = keep(0);
  const gate = first(space);
  const before = (away: number): number | null => zoneAt(space, gate.x + away * gate.nx, gate.z + away * gate.nz);
  // Straight out from the gate its zone ends somewhere between 40 and 50.
  expect([before(40), before(50)]).toEqual([0, null]);
  expect(zoneAt(space, ...space.w(...ringPoint(space.K, 1.26, 0)))).toBeNull();
  expect(gateSlots(space, gate).filter(({ roof }) => roof)).toHaveLength(35);
});
