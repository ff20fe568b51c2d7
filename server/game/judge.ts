import { once } from 'node:events';
import type { Worker } from 'node:worker_threads';
import { MINUTE_MS } from '../../src/core/spans';
import { startThread } from '../threads';
import { Stopped } from './faults';

/** Plays recordings again in a thread of its own, one after the other: a lord's word for how a fight ended counts nothing. */

/** No recording takes this long to play again unless the judge hangs. */
const PATIENCE_MS = MINUTE_MS;

export class Judge<Record, Verdict> {
  readonly #thread: URL;
  #worker: Worker | null = null;
  #turn: Promise<unknown> = Promise.resolve();
  #stopped = false;

  /** The file that judges: it answers each message with one. */
  constructor(thread: URL) {
    this.#thread = thread;
  }

  ask(record: Record): Promise<Verdict> {
    const verdict = this.#turn.then(() => this.#judge(record));
    this.#turn = verdict.catch(() => {});
    return verdict;
  }

  async #judge(record: Record): Promise<Verdict> {
    if (this.#stopped) throw this.#reason();
    const worker = (this.#worker ??= startThread(this.#thread));
    const hangs = setTimeout(() => worker.terminate(), PATIENCE_MS);
    const waiting = new AbortController();
    worker.postMessage(record);
    try {
      // Only these listeners may go afterwards: the worker hears its thread through some of its own.
      const [verdict] = await Promise.race([
        once(worker, 'message', waiting),
        once(worker, 'exit', waiting).then(() => Promise.reject(this.#reason())),
      ]);
      return verdict as Verdict;
    } catch (error) {
      this.#worker = null;
      throw error;
    } finally {
      clearTimeout(hangs);
      waiting.abort();
    }
  }

  /** Why there is no verdict. */
  #reason(): Error {
    const text = 'the judge has stopped';
    return this.#stopped ? new Stopped(text) : new Error(text);
  }

  async stop(): Promise<void> {
    this.#stopped = true;
    await this.#worker?.terminate();
  }
}
