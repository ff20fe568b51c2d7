/*
 * Opens the hills on a database in memory with a stubbed desk and a fake clock. The tests move
 * time on, call `tick` and look at who holds each hill and what was passed to `say`.
 */
import Libsql from 'libsql';
import { afterEach, expect, test, vi } from 'vitest';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import type { PvpDesk } from './desk';
import { openHills } from './hills';

afterEach(() => void vi.useRealTimers());

/** `realms`: by alliance, the city that its only lord has in the New Realm. */
const openWith = (say: PvpDesk['say'], realms: Readonly<Record<number, number>> = {}) => {
  // Each alliance shares its id with its only lord, so one number finds both.
  const alliances = Object.keys(realms).map((id) => ({ id: Number(id) }));
  const members = { alliance: () => ({}), alliances: () => alliances, list: (id: number) => [{ id }] };
  const towns = { card: (id: number) => ({ realm: realms[id] }) };
  return openHills({
    db: new Libsql(':memory:'),
    members,
    say,
    changed() {},
    play: { towns, standing: [], playing: () => [], apart: (_: string, work: () => void) => work() },
  } as unknown as PvpDesk);
};

test('a hill whose week is up in the middle of a battle for it is its holder’s until that ends, and for another week if he has defended it', () => {
  vi.useFakeTimers({ now: Date.UTC(2026, 10, 11, 18, 4) });
  const say = vi.fn();
  const hills = openWith(say);
  const holders = (fought: boolean) => {
    hills.tick(Date.now(), () => fought);
    return [1, 2].map((id) => hills.get(id).ally);
  };
  for (const id of [1, 2]) hills.take(id, 7, false);
  vi.setSystemTime(Date.now() + WEEK_MS + MINUTE_MS);
  expect(holders(true)).toEqual([7, 7]);
  // The new week counts from now, not from the old end; hill 2 isn't renewed and falls free at the
  // next tick.
  hills.renew(1);
  expect(holders(false)).toEqual([7, 0]);
  // Alliance 0 is the whole world, whose messages don't matter here.
  expect(say.mock.calls.filter(([ally]) => ally)).toEqual([[7, 'pvp.sys.hillFree', { hl: 2 }]]);
  vi.setSystemTime(Date.now() + WEEK_MS - DAY_MS);
  expect(holders(false)).toEqual([7, 0]);
  // Now the renewed week ends to the millisecond, and a hill is kept only while its end lies
  // ahead.
  vi.setSystemTime(Date.now() + DAY_MS);
  expect(holders(false)).toEqual([0, 0]);
});

test('each alliance that could fight there hears of Hill Day once, while it can still declare war for it', () => {
  const day = Date.UTC(2026, 10, 11, 18);
  // The clock must start before the call is due: only moments after opening are announced.
  vi.useFakeTimers({ now: day - DAY_MS - MINUTE_MS });
  const say = vi.fn();
  const hills = openWith(say, { 7: 1, 8: 0 });
  // The first tick reaches the alliances' moment, the second finds it already past and says
  // nothing, the third begins the day for the world. Alliance 8 has no city in the New Realm and
  // hears nothing of its own.
  for (const at of [day - DAY_MS, day - DAY_MS + MINUTE_MS, day]) hills.tick(at, () => false);
  expect(say.mock.calls).toEqual([
    [7, 'pvp.sys.hillEve', { h: 24, n: 12 }],
    [0, 'pvp.sys.world.hillDay', { n: 60 }],
  ]);
});
