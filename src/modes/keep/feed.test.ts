/*
 * Checks when `KeepFeed` asks the server and what it makes of the replies. A stubbed `fetch` takes
 * replies from `answers` in order and notes each request in `asked`, while a faked clock decides
 * when the feed is due.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { KeepEvent, KeepOverview, KeepState } from '../../net/records/keep';
import { KeepFeed } from './feed';

/**
 * `kp` is left out when not given, because an event without it is a case of its own.
 */
const event = (t: number, kp?: 0 | 1): KeepEvent => ({ t, k: 'gate', a: { z: 1, ...(kp !== undefined && { kp }) } });

function stateOf(log: readonly KeepEvent[], war: 'idle' | 'war' = 'war'): KeepState {
  return {
    v: 4,
    now: 0,
    k: 0,
    gw: 1,
    owner: -1,
    als: [],
    pn: [],
    stone: [1, 1, 0],
    zones: [],
    waves: [],
    log,
    my: [],
    war: { state: war, from: 0, to: 9 },
    squads: [{ id: 3, al: 0, gate: 0, zone: 0, st: 'q', t0: 0, arr: 0, n: 1 }],
  };
}

const asked: { op: string; args: unknown }[] = [];
let answers: unknown[] = [];
beforeEach(() => {
  // Just `performance` is faked: `tick` still needs a real `setTimeout` to wait for the replies.
  vi.useFakeTimers({ toFake: ['performance'], now: 1_000_000 });
  asked.length = 0;
  vi.stubGlobal('fetch', async (url: string, { body }: { body: string }) => {
    asked.push({ op: url.split('/').at(-1) ?? '', args: JSON.parse(body) });
    // An exhausted queue answers with an error, not with silence.
    return Response.json(answers.shift() ?? { err: 'net' });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function tick(feed: KeepFeed, later = 0): Promise<void> {
  // The clock moves first, so the feed sees the new time; the short real wait then lets the reply
  // be taken in.
  vi.advanceTimersByTime(later);
  feed.tick();
  await new Promise((done) => setTimeout(done, 5));
}

test('a war is asked about every two seconds; the first log is history, the other keep is no news', async () => {
  const feed = new KeepFeed(0, null);
  answers = [
    stateOf([event(10)]),
    stateOf([event(10), event(20, 1), event(30), event(40, 0)]),
    { same: 1, now: 5, my: [3] },
  ];
  await tick(feed);
  expect(feed.events()).toEqual([]);
  await tick(feed, 1900);
  expect(asked).toHaveLength(1);
  await tick(feed, 100);
  // 10 was in the first log and 20 belongs to keep 1; events of keep 0 or without a keep remain.
  // Reading empties the list, as the next line shows.
  expect(feed.events().map(({ t }) => t)).toEqual([30, 40]);
  expect(feed.events()).toEqual([]);
  feed.poke();
  await tick(feed);
  expect(asked[2]).toEqual({ op: 'keepStateFetch', args: { keep: 0, v: 4 } });
  // The short reply carries no squads: squad 3 is kept from the full state, and `my` now names it.
  expect(feed.scene()?.mine).toHaveLength(1);
});

test('in peace it asks rarely, and after a lost answer the overview does until the next one', async () => {
  const calm = new KeepFeed(0, null);
  answers = [stateOf([], 'idle')];
  await tick(calm);
  await tick(calm, 14_900);
  expect(asked).toHaveLength(1);

  const late = new KeepFeed(0, null);
  answers = [{ err: 'net' }, { state: 'war', win: { from: 0, to: 1 }, keeps: [], squads: [], log: [] }, stateOf([])];
  await tick(late);
  // Both requests fall within one tick: the failed one and the overview that stands in for it.
  expect(asked.at(-1)?.op).toBe('fetchKeepInfo');
  expect(late.scene()).toMatchObject({ owner: null, stone: [1, 1] });
  expect(late.scene()?.ks).toBeUndefined();
  await tick(late, 2000);
  expect(late.scene()?.ks?.squads).toHaveLength(1);
});

test('the owner flies the same banner before and after the first answer', async () => {
  // `banner` is missing from the alliance in the later state, so it has to survive from the
  // overview. There, owner 0 is a place in `als`, not an id.
  const owner = { id: 7, tag: 'SUN', name: 'Sun', banner: 4 };
  const info = { state: 'war', win: { from: 0, to: 9 }, keeps: [{ id: 0, owner }], squads: [], log: [] };
  const feed = new KeepFeed(0, info as unknown as KeepOverview);
  const before = feed.scene()?.owner;
  answers = [{ ...stateOf([]), owner: 0, als: [{ id: 7, tag: 'SUN', name: 'Sun' }] }];
  await tick(feed);
  expect(feed.scene()?.ks).toBeDefined();
  expect(feed.scene()?.owner).toEqual(before);
});
