import { Worker } from 'node:worker_threads';
import type { Job, JobAnswer } from './rulesjobs';

export type Lang = 'tr' | 'en';

/** No job takes this long unless the rules hang. */
const PATIENCE_MS = 60_000;

const THREAD = new URL('./rulesthread.ts', import.meta.url).href;
/** A thread doesn't inherit the loader that reads TypeScript. */
const START = `import('tsx/esm/api').then(({ register }) => { register(); return import(${JSON.stringify(THREAD)}); })`;

interface Asked {
  answered(answer: unknown): void;
  failed(reason: Error): void;
}

/** The rules in one language, in a thread of their own. It starts at once, so that the first lord needn't wait for it. */
class RulesThread {
  readonly lang: Lang;
  #worker: Worker | null = null;
  #asked = new Map<number, Asked>();
  #id = 0;

  constructor(lang: Lang) {
    this.lang = lang;
    this.#worker = this.#start();
  }

  #start(): Worker {
    const worker = new Worker(START, { eval: true, workerData: { lang: this.lang } });
    worker.on('message', ({ id, answer, fault }: { id: number; answer?: unknown; fault?: string }) => {
      const asked = this.#asked.get(id);
      this.#asked.delete(id);
      if (fault === undefined) asked?.answered(answer);
      else asked?.failed(new Error(fault));
    });
    worker.on('error', (error) => console.error(`The rules (${this.lang}) failed:`, error));
    worker.on('exit', () => {
      if (this.#worker === worker) this.#worker = null;
      for (const { failed } of this.#asked.values()) failed(new Error('the rules have stopped'));
      this.#asked.clear();
    });
    return worker;
  }

  async ask<J extends Job>(job: J): Promise<JobAnswer<J>> {
    this.#worker ??= this.#start();
    const worker = this.#worker;
    const id = ++this.#id;
    const hangs = setTimeout(() => worker.terminate(), PATIENCE_MS);
    try {
      return await new Promise((answered, failed) => {
        this.#asked.set(id, { answered: answered as Asked['answered'], failed });
        worker.postMessage({ id, job });
      });
    } finally {
      clearTimeout(hangs);
    }
  }

  async stop(): Promise<void> {
    await this.#worker?.terminate();
  }
}

export interface Rules {
  ask<J extends Job>(lang: Lang, job: J): Promise<JobAnswer<J>>;
  stop(): Promise<void>;
}

export function openRules(): Rules {
  const threads = { tr: new RulesThread('tr'), en: new RulesThread('en') };
  return {
    ask: (lang, job) => threads[lang].ask(job),
    stop: async () => {
      await Promise.all([threads.tr.stop(), threads.en.stop()]);
    },
  };
}
