import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newCity } from '../core/state/newcity';
import type { Shown } from '../game/step/alone';
import type { AloneJob } from './alone';
import { hide, show } from './line';
import { GameSession } from './session';
import { resync } from './sync';

const threads = vi.hoisted(() => {
  const threads: InstanceType<typeof Thread>[] = [];
  class Thread {
    readonly jobs: AloneJob[] = [];
    onmessage: (event: { data: Shown }) => void = () => {};
    onerror = (): void => {};
    constructor() {
      threads.push(this);
    }
    postMessage(job: AloneJob): void {
      this.jobs.push(job);
    }
    terminate(): void {}
  }
  // The page looks for threads as it loads.
  Object.assign(globalThis, { Worker: Thread });
  return threads;
});

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('WebSocket', { OPEN: 1 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const NOW = 1.7e12;
const snapshot = () => ({ state: newCity(7), k: 0, at: NOW, now: NOW });

/** A city that has just come. */
function arrived(watch: number | null = null): GameSession {
  const session = new GameSession('', watch);
  session.root = newCity(7);
  session.started = true;
  vi.spyOn(session, 'serverNow').mockReturnValue(NOW);
  resync(session, snapshot());
  return session;
}

/** What the thread has before it: a city to begin with, or how many minutes it has gone on for. */
const begun = (): boolean[] => threads.flatMap(({ jobs }) => jobs.map((job) => job !== null));

async function answer(minutes: number): Promise<void> {
  const { income } = newCity(7);
  threads.at(-1)?.onmessage({ data: { minutes: Array.from({ length: minutes }, () => income), paces: {} } });
  await vi.advanceTimersByTimeAsync(0);
}

test.each<[string, (session: GameSession) => void, counts: boolean]>([
  ['he only plays', () => {}, true],
  ['he builds', (session) => void session.exec(0, 'build', { plot: 1, kind: 'inn' }), true],
  ['he sets other prices', (session) => void session.exec(0, 'price', { factor: 1.2 }), false],
  ['the server sends the city anew', (session) => resync(session, snapshot()), false],
  ['he leaves', (session) => hide(session), true],
  [
    'he looks elsewhere',
    (session) => {
      hide(session);
      show(session);
    },
    true,
  ],
])('while the thread tries his city, %s', async (_, act, counts) => {
  const session = arrived();
  const before = begun().length;
  await vi.advanceTimersByTimeAsync(3000);
  await answer(9);
  expect([begun().slice(before), session.root.calm]).toEqual([[true, false], undefined]);
  act(session);
  await answer(10);
  expect(session.root.calm?.length).toBe(counts ? 10 : undefined);
  // What doesn't hold any more begins anew at once, all else after a rest.
  await answer(20);
  await vi.advanceTimersByTimeAsync(5000);
  expect(begun().slice(before + 2)).toEqual([!counts]);
  await answer(20);
  expect(session.root.calm).toHaveLength(20);
  session.close();
});

test('a look elsewhere begins no trial before its time, and one that a sleeping page has ended begins anew', async () => {
  const session = arrived();
  const before = begun().length;
  const look = async (seconds: number): Promise<number> => {
    hide(session);
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    show(session);
    await vi.advanceTimersByTimeAsync(4000);
    return begun().slice(before).length;
  };
  await vi.advanceTimersByTimeAsync(3000);
  await answer(20);
  expect([await look(5), await look(5), await look(12)]).toEqual([1, 1, 2]);
  vi.stubGlobal('location', { protocol: 'http:', host: 'game' });
  vi.spyOn(session, 'open').mockReturnValue();
  hide(session);
  await vi.advanceTimersByTimeAsync(40_000);
  await answer(5);
  expect([session.asleep, begun().slice(before).length]).toEqual([true, 2]);
  show(session);
  await vi.advanceTimersByTimeAsync(4000);
  expect(begun().slice(before)).toEqual([true, true, true]);
  await answer(20);
  session.close();
});

test('a guest tries nothing, and after a fault there is another thread, much later', async () => {
  const before = begun().length;
  arrived(5);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(begun()).toHaveLength(before);
  const session = arrived();
  await vi.advanceTimersByTimeAsync(3000);
  threads.at(-1)?.onerror();
  await vi.advanceTimersByTimeAsync(240_000);
  expect(begun()).toHaveLength(before + 1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(begun()).toHaveLength(before + 2);
  await answer(20);
  expect(session.root.calm).toHaveLength(20);
  session.close();
});
