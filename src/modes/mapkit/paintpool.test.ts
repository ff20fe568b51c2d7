/*
 * Checks how `paintPool` shares jobs between workers and the page, and how `paintInSlices` takes
 * its turns. The fake workers record what they are sent and speak only when a test calls `ready`,
 * `answer` or an error handler, so each test sets the order of events itself. In the pool's tests
 * the pixels tell who painted: 1 comes from a worker, 9 from the page.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { Pixels } from './paintpool';

// Three cores make a limit of two workers, min(4, 3 - 1). The pool works this out while its module
// loads, so the stub has to stand first and the import has to be a dynamic one.
vi.stubGlobal('navigator', { hardwareConcurrency: 3 });
const { paintInSlices, paintPool } = await import('./paintpool');
afterAll(() => vi.unstubAllGlobals());

interface Job {
  readonly name: string;
}
const pixels = (v: number): Pixels => new Uint8ClampedArray([v]);

class FakeWorker {
  onmessage: ((event: { data: unknown }) => void) | null = null;
  onerror: (() => void) | null = null;
  onmessageerror: (() => void) | null = null;
  readonly jobs: (Job & { id: number })[] = [];
  terminate = vi.fn();
  postMessage = (job: Job & { id: number }): void => void this.jobs.push(job);
  ready = (): void => this.onmessage?.({ data: { ready: true } });
  answer = (): void => this.onmessage?.({ data: { id: this.jobs.at(-1)?.id, px: pixels(1) } });
}

let workers: FakeWorker[] = [];
const start = (): Worker => {
  workers.push(new FakeWorker());
  return workers.at(-1) as unknown as Worker;
};
const byHand = vi.fn((_: Job, done: (px: Pixels) => void) => done(pixels(9)));
beforeEach(() => {
  workers = [];
  byHand.mockClear();
});

test('workers start only for waiting jobs, and the urgent job goes first', async () => {
  const submit = paintPool<Job>(start, byHand);
  const first = submit({ name: 'a' });
  expect(workers).toHaveLength(1);
  for (const name of ['b', 'c', 'd']) submit({ name });
  // Job a starts one worker and b the second; c and d find the limit reached and wait in the
  // queue.
  expect(workers).toHaveLength(2);
  submit({ name: 'now' }, true);
  const [worker] = workers as [FakeWorker];
  worker.ready();
  worker.answer();
  expect(worker.jobs.map(({ name }) => name)).toEqual(['now', 'a']);
  worker.answer();
  expect(await first).toEqual(pixels(1));
});

test.each(['onerror', 'onmessageerror'] as const)('after %s the page paints what that worker held', async (event) => {
  const submit = paintPool<Job>(start, byHand);
  const jobs = ['a', 'b', 'c'].map((name) => submit({ name }));
  const [broken, sound] = workers as [FakeWorker, FakeWorker];
  broken.ready();
  sound.ready();
  // Job a, in the hands of the broken worker, goes to the page, and so does c from the queue; b
  // stays with the sound worker, whose answer still counts.
  broken[event]?.();
  sound.answer();
  expect(await Promise.all(jobs)).toEqual([pixels(9), pixels(1), pixels(9)]);
  expect(sound.jobs).toHaveLength(1);
});

test('the page paints while the file of the workers hangs, and they once it has come', async () => {
  vi.useFakeTimers();
  const submit = paintPool<Job>(start, byHand);
  const first = submit({ name: 'a' });
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await first).toEqual(pixels(9));
  const [worker] = workers as [FakeWorker];
  // A late `ready` ends the painting by the page: the worker stands idle and gets b at once.
  worker.ready();
  const next = submit({ name: 'b' });
  worker.answer();
  expect(await next).toEqual(pixels(1));
  vi.useRealTimers();
});

test('a worker whose file hangs leaves the work to the others', async () => {
  vi.useFakeTimers();
  const submit = paintPool<Job>(start, byHand);
  submit({ name: 'a' });
  const second = submit({ name: 'b' });
  const [worker] = workers as [FakeWorker];
  worker.ready();
  await vi.advanceTimersByTimeAsync(20_000);
  worker.answer();
  // The first answer ends a and brings b to the same worker; this one ends b.
  worker.answer();
  expect(await second).toEqual(pixels(1));
  // Once they have gone, nobody waits for it either.
  await vi.advanceTimersByTimeAsync(10_000);
  const next = submit({ name: 'c' });
  // The silent worker was dismissed with the other. Still counted as staff, it would pass for one
  // on its way, and no third would start for c.
  expect(workers).toHaveLength(3);
  workers[2]?.ready();
  workers[2]?.answer();
  expect(await next).toEqual(pixels(1));
  vi.useRealTimers();
});

test('workers end some seconds after the last picture, and new ones come for the next', async () => {
  vi.useFakeTimers();
  const submit = paintPool<Job>(start, byHand);
  const first = submit({ name: 'a' });
  const [worker] = workers as [FakeWorker];
  worker.ready();
  // Longer than idle workers are kept, but a job in work holds off the dismissal.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(worker.terminate).not.toHaveBeenCalled();
  worker.answer();
  await first;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(worker.terminate).toHaveBeenCalledOnce();
  const next = submit({ name: 'b' });
  workers[1]?.ready();
  // The first one's silence is nobody's trouble any more.
  await vi.advanceTimersByTimeAsync(15_000);
  workers[1]?.answer();
  expect(await next).toEqual(pixels(1));
  expect(byHand).not.toHaveBeenCalled();
  vi.useRealTimers();
});

test('without workers the page paints everything', async () => {
  const submit = paintPool<Job>(() => {
    throw new Error('no workers here');
  }, byHand);
  expect(await Promise.all([submit({ name: 'a' }), submit({ name: 'b' })])).toEqual([pixels(9), pixels(9)]);
});

test('the page paints several pictures in turns, and a broken one ends too', async () => {
  const order: string[] = [];
  const painter = (name: string, steps: number, fails = false) => ({
    px: pixels(steps),
    get done() {
      return steps <= 0;
    },
    step() {
      order.push(name);
      steps--;
      if (fails) throw new Error(name);
    },
  });
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {});
  const made = [painter('a', 2), painter('broken', 5, true), painter('b', 2)];
  const painted = await Promise.all(made.map((one) => new Promise((done) => paintInSlices(one, done))));
  expect(painted).toEqual([pixels(2), pixels(5), pixels(2)]);
  // One step a turn: a and b go back to the end of the queue after their first, while the broken
  // one hands over its pixels at the throw and drops out with four steps left.
  expect(order).toEqual(['a', 'broken', 'b', 'a', 'b']);
  expect(complaint).toHaveBeenCalledOnce();
  complaint.mockRestore();
});
