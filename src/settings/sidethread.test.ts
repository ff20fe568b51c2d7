import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SideThread } from './sidethread';

let worker: { onmessage?: (event: { data: string }) => void; onerror?: () => void; readonly jobs: string[] };
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('Worker', class {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function thread(patience?: number | null) {
  const start = (): Worker => {
    const jobs: string[] = [];
    worker = { jobs };
    return Object.assign(worker, { postMessage: (job: string) => jobs.push(job), terminate() {} }) as unknown as Worker;
  };
  return new SideThread<string, string>(start, 1, patience);
}
const answer = (): void => worker.onmessage?.({ data: `${worker.jobs.at(-1)} done` });

test('whoever asks a thread that is silent does the work himself, until it speaks again', async () => {
  const side = thread();
  const [first, second] = [side.ask('a'), side.ask('b')];
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await Promise.all([first, second, side.ask('c')])).toEqual([null, null, null]);
  // The first answer comes after all, and is nobody's.
  answer();
  const next = side.ask('d');
  answer();
  expect(await next).toBe('d done');
  expect(worker.jobs).toEqual(['a', 'd']);
});

test('a thread that works on one job after the other may take its time for all of them', async () => {
  const side = thread();
  const jobs = ['a', 'b', 'c', 'd'].map((job) => side.ask(job));
  for (const _ of jobs) {
    await vi.advanceTimersByTimeAsync(6000);
    answer();
  }
  expect(await Promise.all(jobs)).toEqual(['a done', 'b done', 'c done', 'd done']);
});

test('where nobody waits, the answer may come whenever it likes', async () => {
  const side = thread(null);
  const job = side.ask('a');
  await vi.advanceTimersByTimeAsync(600_000);
  answer();
  expect(await job).toBe('a done');
});
