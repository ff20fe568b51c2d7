/*
 * Runs attempts on the passage from `begin` to their settlement against a real database in a
 * temporary folder. The tests share one `Delves` and the list `settled`, which the settling
 * callback fills, so the length of that list shows how often an attempt was paid for. An account's
 * attempt has to be over before the next test begins one for it, since `running` looks for the one
 * row without an answer.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { neutralInput, normaliseInput, TitanRecorder } from '../../../src/game/vale/input';
import { newRun } from '../../../src/game/vale/newrun';
import { runStep } from '../../../src/game/vale/step';
import { PARTY } from '../../../src/game/vale/testparty';
import { openDatabase } from '../../database';
import { type Delve, type DelveEnd, type Delves, openDelves } from './delve';

const folder = mkdtempSync(join(tmpdir(), 'delve-'));
const db = openDatabase(folder);
db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2)');
const settled: DelveEnd[] = [];
/**
 * Called a second time on the same database, it stands for a server that starts again: the rows
 * are still there, but what was held in memory is not.
 */
const open = (): Delves =>
  openDelves(
    db,
    (work) => db.transaction(work)(),
    (_, end) => {
      settled.push(end);
      return { sab: end.win ? 30 : 0 };
    },
  );
const delves = open();
afterAll(async () => {
  // The judge stops before the database closes, because a verdict that still came in would be
  // written to it.
  await delves.close();
  db.close();
  rmSync(folder, { recursive: true });
});
beforeEach(() => {
  settled.length = 0;
});

/** Lets time pass since a lord went below. */
function wait({ id }: Delve, seconds: number): void {
  // Moves the stored start back instead of the clock. `end`, `hold` and `lapse` read the row
  // afresh, so they see the change, while the `Delve` in the test's hands keeps its old start.
  db.prepare('UPDATE keep_delves SET start = start - ? WHERE id = ?').run(seconds * 1000, id);
}

function playThrough({ run: setup }: Delve) {
  const run = newRun(setup);
  const recorder = new TitanRecorder(setup.seed, setup.diff, setup.party, setup);
  const input = normaliseInput({ ...neutralInput(), auto: true });
  while (run.done === 0) {
    recorder.push(input);
    runStep(run, input);
  }
  return { run, inp: recorder.rle() };
}

test('an honest recording is judged as its lord saw it, once', async () => {
  const delve = delves.begin(1, 0, PARTY, []);
  expect(delves.running(1)?.run).toEqual(delve.run);
  const { run, inp } = playThrough(delve);
  wait(delve, run.time);
  // The second call comes before any answer is stored and shares the promise of the first. The
  // call with an empty recording further down finds the stored answer, so its input no longer
  // matters.
  const [answer, again] = await Promise.all([delves.end(1, delve.id, inp), delves.end(1, delve.id, inp)]);
  const win = run.done === 1;
  const hp = run.units.slice(0, 4).map((unit) => unit.hp);
  const down = run.gs.filter(({ dead }) => dead).length;
  expect(answer).toMatchObject({ res: { win, hp, down, sab: win ? 30 : 0 } });
  expect(again).toEqual(answer);
  expect(await delves.end(1, delve.id, [])).toEqual(answer);
  expect(settled).toHaveLength(1);
  expect(delves.running(1)).toBeNull();
});

/**
 * One packed group: `count` steps with the same input. At 30 steps a second, 3000 of them are 100
 * s of play, too much for the 10 s passed and 5 s of grace.
 */
const idle = (count: number) => [count, 0, 0, -1, -1, -1, -1, 0, 0, 0];

test.each([
  ['played faster than time passes', idle(3000), 10, { err: 'fast' }],
  ['longer than any attempt', idle(1e9), 100, { err: 'bad' }],
  ['that is none', { length: 10 }, 100, { err: 'bad' }],
  ['that comes too late', idle(30), 600, { err: 'bad' }],
])('a recording %s loses all four', async (_, inp, seconds, answer) => {
  const delve = delves.begin(1, 0, PARTY, []);
  wait(delve, seconds);
  expect(await delves.end(1, delve.id, inp)).toEqual(answer);
  expect(settled).toMatchObject([{ win: false, hp: [0, 0, 0, 0] }]);
});

// Both recordings are empty, so only time decides: the first is given up within 20 s, the second
// after 60.
test('only a passage that never opened hurts nobody', async () => {
  const unopened = delves.begin(1, 0, PARTY, []);
  await delves.end(1, unopened.id, []);
  const left = delves.begin(1, 0, PARTY, []);
  wait(left, 60);
  await delves.end(1, left.id, []);
  expect(settled.map(({ unhurt }) => unhurt)).toEqual([true, undefined]);
});

test('nobody ends the attempt of another, and closing the page ends it too', async () => {
  const delve = delves.begin(1, 0, PARTY, []);
  expect(await delves.end(2, delve.id, [])).toEqual({ err: 'bad' });
  delves.lapse();
  expect(settled).toEqual([]);
  wait(delve, 541);
  delves.lapse();
  delves.lapse();
  expect(settled).toHaveLength(1);
  expect(delves.running(1)).toBeNull();
});

test('whoever never comes back to his attempt has left it where his page went', async () => {
  const delve = delves.begin(1, 0, PARTY, []);
  const early = idle(1800);
  // The first is refused for the wrong account, the second because 1800 steps are 60 s of play in
  // an attempt that has just begun.
  expect([delves.hold(2, delve.id, idle(90)), delves.hold(1, delve.id, early)]).toEqual(['bad', 'bad']);
  wait(delve, 30);
  expect(delves.hold(1, delve.id, idle(90))).toBeUndefined();
  wait(delve, 511);
  delves.lapse();
  // A held recording is judged in a worker, so `lapse` returns before the attempt is settled.
  await vi.waitFor(() => expect(settled).toHaveLength(1));
  expect(settled).toMatchObject([{ win: false, why: 'left', hp: PARTY.map(({ hp }) => hp) }]);
  expect(delves.running(1)).toBeNull();
});

test('a pause of the server costs nobody his four heroes', async () => {
  const [played, lostOne] = [delves.begin(1, 0, PARTY, []), delves.begin(2, 0, PARTY, [])];
  const { run, inp } = playThrough(played);
  for (const one of [played, lostOne]) wait(one, 900);
  const later = open();
  later.lapse();
  expect(settled).toEqual([]);
  expect(await later.end(1, played.id, inp)).toMatchObject({ res: { win: run.done === 1 } });
  // Whoever says nothing in all that time may never have heard that it goes on.
  const now = Date.now();
  // The moments handed to `lapse` reach 590 s ahead, past the time for which the new server spares
  // the attempt.
  for (let minutes = 0; minutes <= 10; minutes++) later.lapse(now + minutes * 59_000);
  expect(settled).toHaveLength(2);
  expect(settled[1]).toMatchObject({ unhurt: true });
  await later.close();
});
