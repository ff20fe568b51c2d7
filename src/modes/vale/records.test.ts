/*
 * Checks what the device keeps of the Vale: records, last picks and a run broken off. Each test
 * starts with empty storage in memory; some put raw text there to see that damaged data falls back
 * to defaults. The kept run is also played on, to show that saving loses nothing that later steps
 * depend on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { stateHash } from '../../game/vale/hash';
import { neutralInput } from '../../game/vale/input';
import { newRun } from '../../game/vale/newrun';
import { runStep } from '../../game/vale/step';
import { PARTY } from '../../game/vale/testparty';
import type { TitanState } from '../../game/vale/types';
import { memoryStorage } from '../../settings/memorystorage';
import { leadsValeParty } from '../../settings/valeparty';
import {
  forgetRun,
  keepRun,
  keptRun,
  pickMemory,
  pickOf,
  recordRun,
  rememberPicks,
  runTimeText,
  valeRecord,
  valeRecords,
} from './records';

const stored = new Map<string, string>();
beforeEach(() => {
  stored.clear();
  vi.stubGlobal('localStorage', memoryStorage(stored));
});

const none = { best: 0, wins: 0, runs: 0, bosses: 0 };

test('only a faster win is a new best', () => {
  expect(recordRun(1, false, 60, 3)).toEqual({ record: { ...none, runs: 1, bosses: 3 }, best: false });
  // The time is kept in tenths, so 123.46 becomes 123.5; the lost run before it left best at 0,
  // which any win beats.
  expect(recordRun(1, true, 123.46, 4)).toEqual({ record: { best: 123.5, wins: 1, runs: 2, bosses: 4 }, best: true });
  expect(recordRun(1, true, 130, 4).best).toBe(false);
  expect(recordRun(1, true, 100.04, 4).record.best).toBe(100);
  expect(valeRecord(0)).toEqual(none);
});

test.each([
  ['no JSON', '{'],
  ['no list', '{"best":5}'],
  ['wrong fields', '[{"best":"5","wins":-3,"runs":null},7]'],
])('damaged records read as none: %s', (_, text) => {
  stored.set('vd_ax_rec', text);
  expect(valeRecords()).toEqual([none, none, none, none]);
});

test('the last picks come back, whatever stands there', () => {
  expect(pickMemory()).toEqual({ p: [], d: 1 });
  rememberPicks(
    [
      { city: 0, id: 17 },
      { city: 1, id: 5 },
    ],
    3,
  );
  expect(pickMemory()).toEqual({ p: ['0:17', '1:5'], d: 3 });
  expect(pickMemory().p.map(pickOf)).toEqual([
    { city: 0, id: 17 },
    { city: 1, id: 5 },
  ]);
  // The number 4 is dropped before the list is cut to four, so only "0:5" falls off the end;
  // difficulty 7 is outside 0 to 3 and becomes 1.
  stored.set('vd_axpick', '{"p":[4,"0:1","0:2","0:3","0:4","0:5"],"d":7}');
  expect(pickMemory()).toEqual({ p: ['0:1', '0:2', '0:3', '0:4'], d: 1 });
});

test('a run that broke off goes on as if nothing had happened', () => {
  const onward = (run: TitanState, steps: number): TitanState => {
    for (let i = 0; i < steps; i++) runStep(run, { ...neutralInput(), auto: true });
    return run;
  };
  const run = onward(newRun({ seed: 5, diff: 1, party: PARTY }), 900);
  const picks = PARTY.map(({ city, id }) => ({ city, id }));
  keepRun({ run, picks });
  const kept = keptRun();
  expect(kept).toEqual({ run, picks });
  // The list of events knows whose party waits.
  expect([leadsValeParty(PARTY[0]?.city ?? 0, PARTY), leadsValeParty(1, [{ id: 1, name: 'Nobody' }])]).toEqual([
    true,
    false,
  ]);
  // The kept run was parsed from text and shares no objects with the first, so each takes its own
  // 300 steps from step 900.
  expect(stateHash(onward(kept?.run as TitanState, 300))).toBe(stateHash(onward(run, 300)));

  // Only a run with done at 0, on a map that TITAN_MAPS has, can go on.
  keepRun({ run: { ...run, done: 2 }, picks });
  expect(keptRun()).toBeNull();
  keepRun({ run: { ...run, map: 'sunken' }, picks });
  expect(keptRun()).toBeNull();
  forgetRun();
  expect([keptRun(), leadsValeParty(0, PARTY)]).toEqual([null, false]);
});

test('storage that refuses everything stops nothing', () => {
  const refuse = () => {
    throw new Error('forbidden');
  };
  // The new record is counted in memory and returned from there, so it is right even though
  // nothing could be read or written.
  vi.stubGlobal('localStorage', { getItem: refuse, setItem: refuse });
  expect(recordRun(2, true, 50, 4)).toEqual({ record: { best: 50, wins: 1, runs: 1, bosses: 4 }, best: true });
});

test('times read as on a clock', () => {
  // Seconds are cut, not rounded: 75.9 gives 1:15. Minutes get a leading zero only behind an hour,
  // as in 3725 = 3600 + 2 × 60 + 5.
  expect([0, 75.9, 600, 3725].map(runTimeText)).toEqual(['0:00', '1:15', '10:00', '1:02:05']);
});
