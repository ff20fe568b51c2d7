import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newCity } from '../core/state/newcity';
import type { OfflineReport } from '../core/types/report';
import { show } from './line';
import { GameSession } from './session';
import { resync } from './sync';
import { AWAY_TICKS, CATCHUP_TICKS, leap, type Night, TICK_MS, tellNight } from './ticks';

beforeEach(() => {
  vi.stubGlobal('WebSocket', { OPEN: 1 });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const NOW = 1.7e12;

/** A session whose city stands so many ticks behind; the server's clock stands still. */
function behind(ticks: number, watch: number | null = null): GameSession {
  const session = new GameSession('', watch);
  session.root = newCity(7);
  session.started = true;
  vi.spyOn(session, 'serverNow').mockReturnValue(NOW);
  session.at = NOW - ticks * TICK_MS;
  return session;
}

test.each([
  ['long', 20 * CATCHUP_TICKS, 0.25],
  ['short', CATCHUP_TICKS - 10, -1],
])('after a %s stall a city catches up over several frames and loses no time', (_, owed, atQuarter) => {
  const session = behind(owed);
  // Every look at the clock costs more than a frame has.
  let clock = performance.now();
  const watch = vi.spyOn(performance, 'now').mockImplementation(() => {
    clock += 200;
    return clock;
  });
  let frames = 0;
  while (session.steps < owed / 4) {
    session.update();
    frames++;
  }
  expect(session.catching).toBeCloseTo(atQuarter);
  while (session.at < NOW && frames++ < owed) session.update();
  expect(frames).toBeGreaterThan(1);
  watch.mockRestore();
  expect(session.steps).toBe(owed);
  expect(session.at).toBe(NOW);
  expect(session.catching).toBe(-1);
  // What it has only caught up with its lord hasn't played.
  expect(session.alone).toBe(Math.min(owed, CATCHUP_TICKS) * TICK_MS);
});

test('a city that its lord sees from his flight while it catches up is not veiled afterwards', () => {
  const veiled = [true, false].map((flies) => {
    const session = behind(AWAY_TICKS);
    session.update(flies);
    session.update();
    return [session.catching >= 0, session.catchingLong];
  });
  expect(veiled).toEqual([
    [true, false],
    [true, true],
  ]);
});

test('a city that comes with a new connection is left to the frames to catch up with', () => {
  const session = behind(0);
  resync(session, { state: newCity(7), k: 0, at: NOW - 55_000, now: NOW });
  expect(session.steps).toBe(0);
  // A slow machine needs more of them.
  for (let frame = 0; frame < 1000 && session.at < NOW; frame++) session.update();
  expect(session.at).toBe(NOW);
  session.close();
});

test('a long absence is summed up for the lord and skipped by a watcher', () => {
  for (const watch of [null, 5]) {
    const session = behind(AWAY_TICKS * 12, watch);
    const report = vi.fn();
    session.onOffline = report;
    session.update();
    session.update();
    tellNight(session);
    expect(session.steps).toBe(0);
    expect(session.at).toBe(NOW);
    expect(report).toHaveBeenCalledTimes(watch === null ? 1 : 0);
    expect(session.root.time > 0).toBe(watch === null);
  }
});

test('a night that the page has reckoned without the server is told once, as the server has it', () => {
  const session = behind(AWAY_TICKS * 12);
  const [report, missed] = [vi.fn(), vi.fn()];
  Object.assign(session, { onOffline: report, onMissed: missed });
  session.exec(0, 'build', { plot: 1, kind: 'inn' });
  leap(session);
  const night = session.night as Night;
  expect([report.mock.calls, missed.mock.calls, night.lines.length > 0]).toEqual([[], [], true]);
  // The server's city has written the same into its log.
  const off = { ...night.report, away: 7000 };
  resync(session, { state: structuredClone(session.root), k: 0, at: NOW, now: NOW, off });
  tellNight(session);
  expect([report.mock.calls, missed.mock.calls]).toEqual([[[off]], [[night.lines]]]);
  session.close();
});

test.each([
  ['too short for a report', 100, [[0, 70], []]],
  ['of which a report tells', 3000, [[], []]],
])('what the server has carried out in a time %s', (_, seconds, gold) => {
  const session = behind(0);
  session.onSys = vi.fn();
  const cities = [
    { world: 0, treasury: 30, earned: 30 },
    { world: 1, treasury: 90, earned: 20 },
  ];
  const off = { seconds, cities } as unknown as OfflineReport;
  const done = [1, 2, 3].map((n) => [{ n, w: 1, c: '_raidBack', a: [] }, null] as const);
  const state = { ...newCity(7), sync: { ev: 3, ep: 1 } };
  session.root.sync = { ev: 1, ep: 0 };
  resync(session, { state, k: 0, at: NOW, now: NOW, off, done });
  // An earlier report that he hasn't read may tell of it.
  expect(vi.mocked(session.onSys).mock.calls.map(([{ n }, , , brought]) => [n, brought])).toEqual([
    [2, gold[0]],
    [3, gold[1]],
  ]);
  session.close();
});

test('a page that comes back lives through nothing before the server has said what happened meanwhile', () => {
  const session = behind(100);
  const open = vi.spyOn(session, 'open').mockImplementation(() => {});
  Object.assign(session, { asleep: true, live: false });
  // The page's own clock stood still while the phone slept.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
  show(session);
  session.update();
  expect([open.mock.calls.length, session.steps]).toEqual([1, 0]);
  // Without a server it is the lord's only city.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 6000);
  session.update();
  expect(session.steps).toBeGreaterThan(0);
});
