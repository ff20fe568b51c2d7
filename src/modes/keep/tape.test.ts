/*
 * Checks tape playback against one small tape: the cursor's state at given moments, when squads
 * and oil are visible, and how the source hands out events and gives up on a wave. The tape mixes
 * good rows with a late one, an unknown squad state and an unreadable row, so the tests also cover
 * what the cursor tolerates.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { KeepTape } from '../../net/records/keep';
import { TapeCursor } from './tapecursor';
import { TapeSource } from './tapesource';

const tape: KeepTape = {
  k: 0,
  from: 1000,
  to: 900_000,
  end: 900_000,
  gw: 20_000,
  my: [1, 2],
  als: [{ id: 5, tag: 'SUN', name: 'Sun' }],
  rows: [
    [
      1000,
      [
        'S',
        0,
        5,
        90,
        100,
        0,
        [
          [50, 50, ['mage', 'warden']],
          [50, 50, [3, 1]],
        ],
      ],
    ],
    [2000, ['b', 1, 0, 5, 0, 1, ['mage', 'tank'], 'Ada', [9]]],
    [2000, ['b', 2, 0, 99, 0, 1, ['mage'], '']],
    [2000, ['s', 2, 1, 'march', 1, 2000, 200_000]],
    [3000, ['w', 7, 0, 1, 3000, 9000, 1, 5]],
    [3000, ['z', 0, 1, 'x', 50, 7, 60_000, 0, ['mage'], [70]]],
    // Late in the list, so it happens no earlier than the row before it.
    [2500, ['e', { t: 2500, k: 'gate', a: { kp: 0, z: 1 } }]],
    [4000, ['e', { t: 4000, k: 'gate', a: { kp: 1, z: 1 } }]],
    [5000, ['s', 1, 4, 'nonsense', 1, 0, 0]],
    [6000, 'broken' as never],
  ],
};

test('going back shows the same moment as playing up to it', () => {
  const cursor = new TapeCursor(tape);
  const shown = (t: number) => {
    // The version grows with each change and each rewind, so it is levelled below before scenes
    // are compared.
    cursor.advance(t);
    return { ...cursor.scene(t, tape.my), v: 0 };
  };
  const early = shown(2500);
  const late = shown(200_000);
  expect(shown(2500)).toEqual(early);
  expect(shown(200_000)).toEqual(late);
  expect(late.owner).toBe(0);
  expect(late.zones[0]).toMatchObject({
    gate: [50, 50],
    d: [
      ['mage', 1, 1, -1, 0],
      ['warden', 1, 1, -1, 1],
    ],
  });
  expect(late.zones[1]).toMatchObject({ gate: [0, 50], w: 7, ig: [[70, 70]] });
  // The `nonsense` row moves the squad to zone 4 but leaves its state at `march`.
  expect(late.squads[0]).toMatchObject({ zone: 4, st: 'march' });
  expect(late.squads[0]?.h).toEqual([
    ['mage', 1, 1, 5],
    ['tank', 0, 1],
  ]);
  expect(late.squads[1]).toMatchObject({ al: -1 });
});

test('a squad without a name is seen a minute before it lands, oil until it has cooled', () => {
  const cursor = new TapeCursor(tape);
  const at = (t: number) => {
    cursor.advance(t);
    const { squads, zones } = cursor.scene(t, tape.my);
    return [squads.map(({ id }) => id), zones[1]?.oil];
  };
  expect(at(59_999)).toEqual([[1], 60_000]);
  expect(at(119_999)).toEqual([[1], undefined]);
  // Arrival at 200,000 less the `gw` of 20,000 and a minute in sight gives 120,000 as the first
  // moment the nameless squad shows.
  expect(at(120_000)).toEqual([[1, 2], undefined]);
});

afterEach(() => vi.unstubAllGlobals());

test('events are told once, a leap tells none, and a wave that cannot be had is not waited for', async () => {
  // Time is moved by hand through `performance`, while `setTimeout` stays real and can still end
  // the short wait below.
  vi.useFakeTimers({ toFake: ['performance'] });
  const fetched = vi.fn(async () => Response.json({ err: 'gone' }));
  vi.stubGlobal('fetch', fetched);
  const source = new TapeSource(tape);
  source.seek(3500, false);
  expect(source.events().map(({ k }) => k)).toEqual(['gate']);
  source.seek(3600, false);
  expect(source.events()).toEqual([]);
  source.seek(1000, true);
  source.seek(5000, true);
  expect(source.events()).toEqual([]);

  // The first request already went out from the first `seek`, so `wave` is held back in round one
  // and asks again in the other two. Each step of 4000 is longer than the retry pause of 3000.
  for (let i = 0; i < 3; i++) {
    expect(source.waiting(7)).toBe(true);
    vi.advanceTimersByTime(4000);
    source.wave(7);
    await vi.waitFor(() => expect(fetched).toHaveBeenCalledTimes(i + 1), 60_000);
    await new Promise((done) => setTimeout(done, 5));
  }
  expect(source.waiting(7)).toBe(false);
  vi.useRealTimers();
});
