/*
 * Stops a judge while one question is open and a second one waits, and checks that both are
 * rejected as stopped and that no second thread starts.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { startThread } from '../threads';
import { Stopped } from './faults';
import { Judge } from './judge';

/** A thread that never comes to a verdict. */
class Ponderer extends EventEmitter {
  postMessage(): void {}
  terminate(): void {
    // The exit event settles the open question, as no message ever comes.
    this.emit('exit');
  }
}

vi.mock('../threads', () => ({ startThread: vi.fn(() => new Ponderer()) }));

test('a judge who has stopped takes up nothing that still waited', async () => {
  const judge = new Judge(new URL('file:///judge'));
  const verdicts = Promise.allSettled([judge.ask('first'), judge.ask('second')]);
  // Without this wait the stop could come before any thread runs.
  await vi.waitFor(() => expect(startThread).toHaveBeenCalled());
  await judge.stop();
  const stopped = { status: 'rejected', reason: expect.any(Stopped) };
  expect(await verdicts).toEqual([stopped, stopped]);
  expect(startThread).toHaveBeenCalledOnce();
});
