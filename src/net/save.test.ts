import { gunzipSync } from 'node:zlib';
import { expect, test, vi } from 'vitest';
import { MINUTE_MS } from '../core/spans';
import { raceSlot } from '../game/online/race';
import { acknowledge, flush, SAVE_INTERVAL_MS, save, saveRise, saveSoon } from './save';
import type { GameSession } from './session';

vi.stubGlobal('WebSocket', { OPEN: 1 });

const sessionOn = (send: () => void): GameSession =>
  ({
    watching: false,
    live: true,
    online: true,
    ws: { readyState: 1, send },
    root: { monsters: [] },
    k: 0,
    at: 0,
    serverNow: () => 0,
    saving: false,
    ups: [],
    last: null,
    orders: [],
    awaited: 0,
    saveNo: 0,
    saved: 0,
    due: 0,
    era: 0,
    res: new Map(),
    sentRes: new Map(),
    sentOrders: new Map(),
    pings: new Map(),
  }) as unknown as GameSession;

test('on a slow line no save goes before the last one has arrived', async () => {
  const session = sessionOn(vi.fn());
  expect(save(session)).toBe(1);
  await vi.waitFor(() => expect(session.saving).toBe(false));
  session.ups = [];
  session.pings.set(1, 0);
  expect(save(session)).toBe(0);
  // The server has it, and never says whether it was any good.
  session.pings.clear();
  expect(save(session)).toBe(2);
  await vi.waitFor(() => expect(session.saving).toBe(false));
});

test('a save that is still being packed when a later one goes stays here', async () => {
  const send = vi.fn();
  const session = sessionOn(send);
  save(session);
  // The page is about to be hidden.
  save(session, true);
  await vi.waitFor(() => expect(session.saving).toBe(false));
  expect(send.mock.calls.map(([text]) => JSON.parse(text).no)).toEqual([2]);
});

test('a save that fails keeps none of the next ones back', async () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  const send = vi.fn().mockImplementationOnce(() => {
    throw new Error('closed');
  });
  const session = sessionOn(send);
  save(session);
  await vi.waitFor(() => expect(complaint).toHaveBeenCalled());
  session.ups = [];
  expect(save(session)).toBe(2);
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  complaint.mockRestore();
});

test('whoever has been shut out with a save on its way waits for nothing', async () => {
  const session = Object.assign(sessionOn(vi.fn()), { halted: true, awaited: 1, ups: [performance.now()] });
  const pause = vi.spyOn(globalThis, 'setTimeout');
  await flush(session);
  expect(pause).not.toHaveBeenCalled();
  pause.mockRestore();
});

test('what the server has stored isn’t sent again, and all of it is as soon as that is in doubt', async () => {
  const send = vi.fn();
  const session = sessionOn(send);
  Object.assign(session.root, { treasury: 5, heroes: [{ id: 1, gold: 2 }] });
  const next = async (gold: number): Promise<Record<string, unknown>> => {
    session.ups = [];
    Object.assign(session.root, { heroes: [{ id: 1, gold }] });
    save(session);
    await vi.waitFor(() => expect(session.saving).toBe(false));
    return JSON.parse(gunzipSync(send.mock.lastCall?.[0]).toString());
  };
  expect(await next(3)).toMatchObject({ no: 1, state: { treasury: 5 } });
  acknowledge(session, 1, true);
  expect(await next(4)).toMatchObject({ no: 2, since: 1, changes: { heroes: { 0: { gold: 4 } } } });
  // That one was never answered.
  session.awaited = 0;
  expect(await next(5)).toMatchObject({ no: 3, state: { treasury: 5 } });
});

test('others see at once what a lord does, and within a minute whatever he does much', () => {
  const session = Object.assign(sessionOn(vi.fn()), { due: Number.POSITIVE_INFINITY });
  const waits = Array.from({ length: 5 }, () => {
    saveSoon(session);
    const wait = session.due - performance.now();
    save(session, true);
    return Math.round(wait / 1000);
  });
  expect(waits).toEqual([3, 3, 3, 50, 50]);
  expect(SAVE_INTERVAL_MS).toBeLessThan(55_000);
});

test.each([
  ['in the middle of a race', 60, 50],
  ['in its last minute', 0.5, 3],
  ['in its last moments', 0.03, 1.3],
])('what a busy lord does %s is stored before the end', (_when, minutes, seconds) => {
  const now = raceSlot(0).end - minutes * MINUTE_MS;
  const ups = [0, 0, 0].map(() => performance.now() - 50_000);
  const session = Object.assign(sessionOn(vi.fn()), { due: Number.POSITIVE_INFINITY, ups, serverNow: () => now });
  saveSoon(session);
  expect((session.due - performance.now()) / 1000).toBeCloseTo(seconds, 1);
});

test('a castle that has grown is stored at once, whatever its lord has done before', () => {
  const session = Object.assign(sessionOn(vi.fn()), {
    due: Number.POSITIVE_INFINITY,
    levels: Number.POSITIVE_INFINITY,
  });
  Object.assign(session.root, { plots: [{ type: 'castle', level: 2 }] });
  saveRise(session);
  expect(session.due).toBe(Number.POSITIVE_INFINITY);
  Object.assign(session.root, { plots: [{ type: 'castle', level: 3 }] });
  saveRise(session);
  expect(session.due).toBeLessThanOrEqual(performance.now());
});
