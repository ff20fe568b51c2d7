import { AsyncLocalStorage } from 'node:async_hooks';
import { syncBuiltinESMExports } from 'node:module';
import timers from 'node:timers/promises';

/**
 * Time that passes only when somebody moves it. Days go by in seconds, and the same things happen in the same order on every machine:
 * whatever runs by this clock may use no threads, no disk that answers later, and no ports.
 */

/** A page, as the clock sees it: while it is frozen, its timers wait. */
export interface Sleeper {
  frozen: boolean;
  /** By how much its own clock has fallen behind while its device slept. */
  behind: number;
}

interface Timer {
  due: number;
  readonly every: number;
  readonly owner: Sleeper | undefined;
  readonly work: () => unknown;
  unref(): Timer;
}

const here = new AsyncLocalStorage<Sleeper | undefined>();
/** Does something as that page, or as nobody: what comes of it later belongs to the same one. */
export const as = <T>(owner: Sleeper | undefined, work: () => T): T => here.run(owner, work);
export const who = (): Sleeper | undefined => here.getStore();

/** After so many turns everything has happened that needs no time. */
const TURNS = 6;
const nextTurn = setImmediate;
const LEAST_MS = 30_000;

export class HandClock {
  now: number;
  /** Of what belongs to no page, as the server's clocks: so often at most, since nobody notices. */
  #least = LEAST_MS;
  readonly #timers = new Set<Timer>();
  readonly #real = { Date, setTimeout, clearTimeout, setInterval, clearInterval };
  readonly #wait = timers.setTimeout;

  constructor(start: number) {
    this.now = start;
    const set = (work: () => unknown, ms = 0, every = 0): Timer => {
      const timer = { due: this.now + Math.max(1, ms || 0), every, owner: who(), work, unref: () => timer };
      this.#timers.add(timer);
      return timer;
    };
    const clear = (timer?: Timer): void => void (timer && this.#timers.delete(timer));
    const now = (): number => this.now;
    const OwnDate = class extends Date {
      constructor(...given: [number]) {
        super(...(given.length ? given : ([now()] as [number])));
      }
      static override now = now;
    };
    Object.assign(globalThis, {
      Date: OwnDate,
      setTimeout: (work: (...args: unknown[]) => void, ms?: number, ...args: unknown[]) => set(() => work(...args), ms),
      setInterval: (work: () => void, ms = 1) => set(work, ms, ms),
      clearTimeout: clear,
      clearInterval: clear,
    });
    performance.now = () => now() - performance.timeOrigin - (who()?.behind ?? 0);
    timers.setTimeout = ((ms: number, value: unknown) => new Promise((done) => set(() => done(value), ms))) as never;
    syncBuiltinESMExports();
  }

  #next(): Timer | undefined {
    let next: Timer | undefined;
    for (const timer of this.#timers) if (!timer.owner?.frozen && !(next && next.due <= timer.due)) next = timer;
    return next;
  }

  async #turn(): Promise<void> {
    for (let turn = 0; turn < TURNS; turn++) await new Promise((done) => nextTurn(done));
  }

  /** Moves on to whatever happens next, at most to that time. */
  async #step(until: number): Promise<void> {
    const timer = this.#next();
    if (!timer || timer.due > until) this.now = Math.max(this.now, until);
    else {
      this.now = Math.max(this.now, timer.due);
      if (timer.every) timer.due = this.now + (timer.owner ? timer.every : Math.max(timer.every, this.#least));
      else this.#timers.delete(timer);
      as(timer.owner, timer.work);
    }
    await this.#turn();
  }

  async pass(ms: number): Promise<void> {
    this.#least = Math.max(LEAST_MS, ms / 10);
    for (const until = this.now + ms; this.now < until; ) await this.#step(until);
  }

  /** Lets time pass until it is done. */
  async during<T>(work: Promise<T>): Promise<T> {
    let busy = true;
    const end = (): void => void (busy = false);
    work.then(end, end);
    for (await this.#turn(); busy; ) await this.#step(this.now + 1000);
    return work;
  }

  /** Its device has slept for so long, and its own clock with it. */
  fallBehind(owner: Sleeper, ms: number): void {
    owner.behind += ms;
    for (const timer of this.#timers) if (timer.owner === owner) timer.due += ms;
  }

  forget(owner: Sleeper): void {
    for (const timer of this.#timers) if (timer.owner === owner) this.#timers.delete(timer);
  }

  /** Time passes by itself again. */
  end(): void {
    Object.assign(globalThis, this.#real);
    Reflect.deleteProperty(performance, 'now');
    timers.setTimeout = this.#wait;
    syncBuiltinESMExports();
  }
}
