import { availableParallelism } from 'node:os';
import type { Worker } from 'node:worker_threads';
import type { Lang } from '../../../src/core/language';
import { MINUTE_MS } from '../../../src/core/spans';
import { startThread } from '../../threads';
import { Stopped } from '../faults';
import type { Job, JobAnswer } from './jobs';

/** No job takes this long unless the rules hang. */
const PATIENCE_MS = MINUTE_MS;
/** Threads of one language; two cores are left to the server itself and to whatever else runs there. */
const THREADS_MAX = Math.max(1, Math.min(4, availableParallelism() - 2));
/** Whoever waits for an answer goes before a save, unless that has waited so much longer. */
const HEADSTART_MS = 1000;
/** Another thread starts when work has waited for so long, one at a time: loading the rules is work, too. */
const QUEUE_MS = 200;
/** When one can't load them, the others do the work for so long. */
const FAILED_MS = MINUTE_MS;

const THREAD = new URL('./thread.ts', import.meta.url);

interface Task {
  /** Made only when a thread is free for it, so that it is about what is newest then; null when nothing is left to do. */
  make(): Job | null;
  answered(answer: unknown): void;
  failed(reason: Error): void;
  readonly since: number;
}

/** The rules in one language, in threads of their own. One starts at once, so that the first lord needn't wait for it. */
class RulesThreads {
  readonly lang: Lang;
  /** What each thread is doing; undefined for an idle one, `loading` for one that has yet to load the rules. */
  #threads = new Map<Worker, Task | 'loading' | undefined>();
  /** Somebody waits for the answer of the first line; saves stand in the second. */
  #lines: readonly [Task[], Task[]] = [[], []];
  #stopped = false;
  #failedAt = Number.NEGATIVE_INFINITY;

  constructor(lang: Lang) {
    this.lang = lang;
    this.#start();
  }

  #start(): void {
    const worker = startThread(THREAD, { lang: this.lang });
    this.#threads.set(worker, 'loading');
    worker.on('message', ({ answer, fault }: { answer?: unknown; fault?: string }) => {
      const task = this.#threads.get(worker);
      this.#threads.set(worker, undefined);
      if (typeof task === 'object') {
        if (fault === undefined) task.answered(answer);
        else task.failed(new Error(fault));
      }
      this.#next();
    });
    worker.on('error', (error) => console.error(`The rules (${this.lang}) failed:`, error));
    worker.on('exit', () => {
      const task = this.#threads.get(worker);
      this.#threads.delete(worker);
      if (typeof task === 'object') task.failed(this.#reason());
      // Rules that can't even be loaded won't be by trying again at once.
      else if (task === 'loading') {
        this.#failedAt = Date.now();
        if (!this.#threads.size) this.#failAll();
      }
      if (!this.#stopped) this.#next();
    });
  }

  #next(): void {
    for (const [worker, busy] of this.#threads) {
      if (!busy) this.#give(worker);
    }
    const waiting = this.#lines.flatMap(([first]) => first?.since ?? []);
    if (!waiting.length) return;
    const now = Date.now();
    const late = now - Math.min(...waiting) > QUEUE_MS && now - this.#failedAt > FAILED_MS;
    const room = this.#threads.size < THREADS_MAX && ![...this.#threads.values()].includes('loading');
    if (this.#threads.size === 0 || (late && room)) this.#start();
  }

  #give(worker: Worker): void {
    for (let task = this.#take(); task; task = this.#take()) {
      const job = task.make();
      if (!job) {
        task.answered(null);
        continue;
      }
      this.#threads.set(worker, task);
      const hangs = setTimeout(() => worker.terminate(), PATIENCE_MS);
      const { answered, failed } = task;
      task.answered = (answer) => {
        clearTimeout(hangs);
        answered(answer);
      };
      task.failed = (reason) => {
        clearTimeout(hangs);
        failed(reason);
      };
      worker.postMessage(job);
      return;
    }
  }

  #take(): Task | undefined {
    const [asked, saves] = this.#lines;
    const late = asked[0] && saves[0] && saves[0].since + HEADSTART_MS < asked[0].since;
    return (late ? undefined : asked.shift()) ?? saves.shift();
  }

  ask(make: () => Job | null, patient: boolean): Promise<unknown> {
    return new Promise((answered, failed) => {
      if (this.#stopped) return failed(this.#reason());
      this.#lines[patient ? 1 : 0].push({ make, answered, failed, since: Date.now() });
      this.#next();
    });
  }

  async stop(): Promise<void> {
    this.#stopped = true;
    await Promise.all([...this.#threads.keys()].map((worker) => worker.terminate()));
    this.#failAll();
  }

  /** Why a question has no answer. */
  #reason(): Error {
    const text = 'the rules have stopped';
    return this.#stopped ? new Stopped(text) : new Error(text);
  }

  /** Whatever waits is taken up again when the server starts: no city is at fault. */
  #failAll(): void {
    const reason = new Stopped('the rules have stopped');
    for (const line of this.#lines) for (const { failed } of line.splice(0)) failed(reason);
  }
}

interface Rules {
  ask<J extends Job>(lang: Lang, job: J): Promise<JobAnswer<J>>;
  /** For work that can wait: it is made when its turn has come, and may have become needless by then. */
  askLater<J extends Job>(lang: Lang, make: () => J | null): Promise<JobAnswer<J> | null>;
  stop(): Promise<void>;
}

export function openRules(): Rules {
  const threads = { tr: new RulesThreads('tr'), en: new RulesThreads('en') };
  return {
    ask: async <J extends Job>(lang: Lang, job: J) => (await threads[lang].ask(() => job, false)) as JobAnswer<J>,
    askLater: async <J extends Job>(lang: Lang, make: () => J | null) =>
      (await threads[lang].ask(make, true)) as JobAnswer<J> | null,
    stop: async () => {
      await Promise.all([threads.tr.stop(), threads.en.stop()]);
    },
  };
}
