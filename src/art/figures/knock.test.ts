/*
 * Plays knocks through at a hundred frames a second and checks how long they last, what they
 * report and where the body is. One `pose` serves all tests, so each check reads what the latest
 * step wrote into it. A step that returns 0 leaves the pose as it was.
 */
import { expect, test } from 'vitest';
import { type BodyKind, KNOCK, type KnockPose, type KnockRecord, knock, knockPhase, knockStep } from './knock';

const pose: KnockPose = { ox: 0, oz: 0, y: 0, rx: 0, ry: 0, rz: 0, sy: 1, move: false, down: false };
const DT = 1 / 100;

/** Seconds until the knock is over, all that it told, and the farthest jump between two frames. */
function run(record: KnockRecord, kind: BodyKind, dead = false, most = 6) {
  let told = 0;
  let jump = 0;
  let t = 0;
  let last: number | undefined;
  for (; t < most; t += DT) {
    const bits = knockStep(record, kind, DT, dead, pose);
    // Breaks before the clock moves on, so `t` counts only the frames in which the knock ran.
    if (!bits) break;
    told |= bits;
    // The first frame has nothing to compare with, so a flight that starts 3 behind its spot
    // doesn't count as a jump. Looking at `ox` is enough, as these blows go along x.
    if (last !== undefined) jump = Math.max(jump, Math.abs(pose.ox - last));
    last = pose.ox;
  }
  return { t, told, jump };
}

test.each<[string, BodyKind, KnockRecord, number]>([
  ['a launched human', 'human', knock(null, 1, 0, 1, 1), 2.37],
  ['a launched egg', 'egg', knock(null, 1, 0, 1, 1), 2.62],
  ['a launched ghost', 'ghost', knock(null, 1, 0, 1, 1), 2.22],
  ['a human who falls in place', 'human', knock(null, 1, 0, 1, 1, true), 1.055],
  ['a short flight onto the spot', 'human', knock(null, 3, 0, 1, 1, false, 0.5), 0.92],
  ['a long flight onto the spot', 'egg', knock(null, 3, 0, 1, 1, false, 2), 2],
])('%s lands, gets up and stands at its spot in time', (_, kind, record, seconds) => {
  const { t, told, jump } = run(record, kind);
  expect(Math.abs(t - seconds)).toBeLessThan(0.02);
  expect(told).toBe(KNOCK.RUNS | KNOCK.LANDS | KNOCK.RISES);
  expect(Math.abs(pose.ox)).toBeLessThan(0.05);
  expect(jump).toBeLessThan(0.2);
});

test('a blow joins the one that still works', () => {
  const flight = knock(null, 1, 0, 1, 1);
  // At 0.2 s the body is still in the air, where neither a push nor a second launch replaces the
  // record.
  knockStep(flight, 'human', 0.2, false, pose);
  expect(knock(flight, 1, 0, 0, 1)).toBe(flight);
  expect(knock(flight, 1, 0, 1, 1)).toBe(flight);

  // Now at 0.5 s, in the bounce, a launch does replace it, and starts from the offset reached so
  // far.
  knockStep(flight, 'human', 0.3, false, pose);
  const second = knock(flight, 1, 0, 1, 1);
  expect(second).not.toBe(flight);
  expect(second.o0).toBeCloseTo(pose.ox);

  // At 1.9 s the human walks back, between 1.62 and 2.37, and a mere push is accepted too.
  knockStep(flight, 'human', 1.4, false, pose);
  expect(knockPhase(flight)).toBe('back');
  const push = knock(flight, 1, 0, 0, 1);
  expect(push.fly).toBe(false);
  expect(push.o0).toBeCloseTo(pose.ox);
});

test('the dead stay down until they live again', () => {
  const record = knock(null, 1, 0, 1, 1);
  // The clock of the dead halts just before rising, so this run lasts all its six seconds.
  expect(run(record, 'human', true).told & KNOCK.RISES).toBe(0);
  expect(pose.down).toBe(true);
  // The same record goes on: the first living step carries the clock over the end of lying.
  expect(knockStep(record, 'human', DT, false, pose) & KNOCK.RISES).toBe(KNOCK.RISES);
  expect(knockStep(knock(null, 1, 0, 0, 1), 'human', DT, true, pose)).toBe(0);
});
