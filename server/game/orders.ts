import { setTimeout as wait } from 'node:timers/promises';
import { MINUTE_MS } from '../../src/core/spans';
import type { ServerOrder } from '../../src/game/orders/serverorders';
import { cleanCopy } from '../../src/game/saves/clean';
import type { Database } from '../database';
import { complain } from './faults';
import { type Link, send } from './links';
import { aloneFor, nextEp, type Town, wakeJob } from './towns';
import { inTurn, look, type TownDesk } from './watching';

/** What the server orders of the cities, and what they answer. */

/** An order without an answer for so long is sent again. */
const ANSWER_MS = 10_000;
/** Nobody waits longer for a page that is there and says nothing. */
const SILENCE_MS = 5 * MINUTE_MS;

/** A city that couldn't answer by itself is asked again after so long. */
const AGAIN_MS = MINUTE_MS / 2;
/**
 * No battle hangs on these, and what others gain by them can come later. Whoever may be playing on without a line does them
 * himself: a city that has answered by itself counts in place of his.
 */
const PATIENT: readonly string[] = ['_abyssEnd', '_assistAsk', '_digCall', '_keepDue'];
/** Work that must hold is tried again after the first pause, and then ever more rarely. */
const PAUSES_MS = { first: 1000, last: 5 * MINUTE_MS } as const;

/** A full or broken disk is no single lord's trouble. */
export const isStoreFault = (error: unknown): boolean =>
  error instanceof Error && 'code' in error && /^SQLITE_(FULL|IOERR|NOMEM|CORRUPT|READONLY)/.test(String(error.code));

interface OrderDesk extends TownDesk {
  readonly db: Database;
  /** How long a lord whose connection has ended is waited for before his city answers by itself. */
  readonly awayMs: number;
  /** The server stops. */
  readonly closing: AbortSignal;
}

export class Orders {
  readonly #desk: OrderDesk;
  /** What the running transaction has ordered; null outside of one. */
  #unsent: [Town, ServerOrder][] | null = null;
  /** Cities that couldn't answer and will be asked again. */
  readonly #stuck = new Set<Town>();

  constructor(desk: OrderDesk) {
    this.#desk = desk;
  }

  /** One transaction of the store; its orders go out once it holds. */
  together<T>(work: () => T): T {
    const { db } = this.#desk;
    if (this.#unsent || db.inTransaction) return work();
    const orders: [Town, ServerOrder][] = [];
    this.#unsent = orders;
    let result: T;
    try {
      result = db.transaction(work)();
    } catch (error) {
      this.#takeBack(orders);
      throw error;
    } finally {
      this.#unsent = null;
    }
    for (const [town, e] of orders) this.send(town, e);
    return result;
  }

  /** One lord's part of a transaction: when it fails, it alone is undone, and all others have theirs. False then. */
  apart(what: string, work: () => void): boolean {
    const { db } = this.#desk;
    return this.together(() => {
      const given = this.#unsent?.length ?? 0;
      db.exec('SAVEPOINT apart');
      try {
        work();
        return true;
      } catch (error) {
        // A full disk may have ended the whole transaction already.
        if (db.inTransaction) db.exec('ROLLBACK TO apart');
        this.#takeBack(this.#unsent?.splice(given) ?? []);
        // Then nobody can have his part now, and all are to be tried again.
        if (isStoreFault(error)) throw error;
        complain(what, error);
        return false;
      } finally {
        if (db.inTransaction) db.exec('RELEASE apart');
      }
    });
  }

  /** Does a piece of work until it holds. What a stop cuts short never ends: it is taken up when the server starts. */
  async insist<T>(what: string, work: () => Promise<T>): Promise<T> {
    const { closing } = this.#desk;
    for (let pause: number = PAUSES_MS.first; ; pause = Math.min(2 * pause, PAUSES_MS.last)) {
      try {
        return await work();
      } catch (error) {
        complain(what, error);
      }
      const stopped = await wait(pause, false, { ref: false, signal: closing }).catch(() => true);
      if (stopped) return new Promise(() => {});
    }
  }

  /** What was never written was never ordered: the numbers are free again. */
  #takeBack(orders: [Town, ServerOrder][]): void {
    for (const [town, { n }] of orders.reverse()) {
      town.ev = n - 1;
      town.waiting.delete(n);
    }
  }

  give(town: Town, w: 0 | 1, c: string, a: readonly unknown[]): ServerOrder {
    const e = this.#desk.towns.order(town, w, c, a);
    if (this.#unsent) this.#unsent.push([town, e]);
    else this.send(town, e);
    return e;
  }

  send({ writer, watchers }: Town, e: ServerOrder): void {
    if (!writer) return;
    writer.sent.set(e.n, Date.now());
    send(writer, { t: 'ev', e });
    for (const watcher of watchers) send(watcher, { t: 'ev', e });
  }

  sendAgain(town: Town, link: Link): void {
    const late = Date.now() - ANSWER_MS;
    if (![...link.sent.values()].some((time) => time < late)) return;
    const first = Math.min(...link.sent.keys());
    for (const e of this.#desk.towns.pending(town, first - 1)) if (link.sent.has(e.n)) this.send(town, e);
  }

  // Answers

  /** Tells those who wait; whoever wants to be sure waits on until the answer is stored. */
  answered(town: Town, n: number, answer: unknown, stored: boolean): void {
    // The server stops: what waits for this answer goes on after the next start, and finds it in the store.
    if (this.#desk.closing.aborted) return;
    const waiting = town.waiting.get(n) ?? [];
    const patient = stored ? [] : waiting.filter(({ sure }) => sure);
    if (patient.length) town.waiting.set(n, patient);
    else town.waiting.delete(n);
    for (const waiter of waiting) if (!patient.includes(waiter)) waiter.tell(cleanCopy(answer));
  }

  tellStored(town: Town): void {
    for (const n of [...town.waiting.keys()]) {
      const answer = this.#desk.towns.answerTo(town, n);
      if (typeof answer === 'string') this.answered(town, n, JSON.parse(answer), true);
    }
  }

  /** Nobody will ever answer, up to that order. */
  tellNone(town: Town, last = town.ev): void {
    for (const n of [...town.waiting.keys()]) if (n <= last) this.answered(town, n, 'error', true);
  }

  answerTo(town: Town, n: number, sure = false): Promise<unknown> {
    const known = this.#desk.towns.answerTo(town, n);
    if (known !== null) return Promise.resolve(known === undefined ? 'error' : JSON.parse(known));
    if (!town.writer) this.settleSoon(town);
    return new Promise((tell) =>
      town.waiting.set(n, [...(town.waiting.get(n) ?? []), { sure, tell, since: performance.now() }]),
    );
  }

  /** A save that the disk didn't take is no fault of the page that sent it: its lord hears of it and keeps his city. */
  unsaved(town: Town, link: Link, error: unknown): void {
    if (!isStoreFault(error)) return;
    send(link, { t: 'unsaved' });
    this.#bePatient(town, performance.now());
  }

  /** Those who wait for the city count its silence from then on only. */
  #bePatient(town: Town, since: number): void {
    for (const [n, waiting] of town.waiting)
      town.waiting.set(
        n,
        waiting.map((waiter) => ({ ...waiter, since })),
      );
  }

  /** Takes the city from a page that withholds its answers: it does by itself what it owes, and then can be had again. */
  overrule(town: Town): void {
    const late = performance.now() - SILENCE_MS;
    const { writer } = town;
    if (!writer || ![...town.waiting.values()].flat().some(({ since }) => since < late)) return;
    Object.assign(town, { writer: null, left: 0 });
    writer.ws.terminate();
    this.settleSoon(town);
  }

  settleSoon(town: Town, pause = 0): void {
    const { awayMs, closing } = this.#desk;
    const settle = (): Promise<void> => {
      if (pause) this.#stuck.delete(town);
      return this.#settle(town).catch((error) => {
        // Once for all who wait for it.
        if (!closing.aborted && !this.#stuck.has(town)) {
          this.#stuck.add(town);
          this.settleSoon(town, AGAIN_MS);
        }
        throw error;
      });
    };
    // Never longer, though the server's own clock was set back since he left.
    const left = Math.min(awayMs, town.left + awayMs - Date.now());
    setTimeout(() => inTurn(town, settle), Math.max(pause, left)).unref();
  }

  /** Lets a city do by itself what it owes, unless its lord has come back. */
  async #settle(town: Town): Promise<void> {
    const { towns, rules, closing } = this.#desk;
    // The store may be closed by now, and must not even be read.
    if (closing.aborted || town.writer || !town.waiting.size) return;
    const events = towns.pending(town, 0);
    const alone = aloneFor(town);
    if (alone && events.every(({ n, c }) => !town.waiting.has(n) || PATIENT.includes(c))) {
      this.#bePatient(town, performance.now() + alone);
      return this.settleSoon(town, alone);
    }
    const row = towns.stored(town.id);
    // Whatever is ordered while the city answers has its own turn.
    const last = town.ev;
    if (row) {
      const job = wakeJob(town, row, nextEp(town), { k: 0 });
      const woken = await rules.ask(town.lang, { ...job, events });
      towns.settle(town, woken);
      this.tellStored(town);
      for (const watcher of town.watchers) look(this.#desk, town, watcher);
    }
    // What is still open belongs to a city that was never founded.
    this.tellNone(town, last);
  }
}
