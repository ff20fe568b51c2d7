import {
  type AskedName,
  type OrderArgs,
  type OrderOutcome,
  packOrder,
  readAnswer,
  type ServerOrderName,
} from '../../src/game/orders/commands';
import type { ServerOrder } from '../../src/game/orders/serverorders';
import { cleanCopy } from '../../src/game/saves/clean';
import type { ServerMessage } from '../../src/net/wire';
import type { Database } from '../database';
import { type Accounts, type Leaving, openAccounts } from './accounts';
import { calendarOrders } from './calendar';
import { attempt, complain, every } from './faults';
import { dismiss, type Link, type Message, openLinks, send, sendFrame } from './links';
import { openRules } from './rules';
import type { ReadJob } from './rulesjobs';
import { openTowns, type Town, type Towns, wakeJob } from './towns';
import type { Answers, Question } from './war/questions';

/** Who plays and watches which city, and what passes between them. */

const CALENDAR_MS = 1000;
/** A device that doesn't take its farewell for so long is gone. */
const FAREWELL_MS = 1000;
/** An event without an answer for so long is sent again. */
const ANSWER_MS = 10_000;
/** More commands than this between two saves are a broken client's. */
const COMMANDS_MAX = 1000;
/** A lord whose connection ended no longer ago than this may still answer for his city himself. */
const AWAY_MS = 15_000;
const COMMAND = /^[A-Za-z]\w{0,39}$/;
/** A city that takes long to read rests for a multiple of that, so that it can't take the threads from the others. */
const HEAVY = { from: 250, rest: 4, most: 10_000 } as const;

export interface Play {
  readonly accounts: Accounts;
  readonly towns: Towns;
  /** Every lord who plays his own city. */
  lords(): Link[];
  /** Whether a lord has his city in hand now: what he spends or sends needs that. */
  present(account: number): boolean;
  /** Tells one lord something, if he is there. */
  tell(account: number, message: ServerMessage): void;
  /** One transaction of the store. Orders given in it are written with the rest and go out once it holds. */
  together<T>(work: () => T): T;
  /** Gives a city an order that it carries out once, now or when its lord comes back; answers its number. */
  order<N extends ServerOrderName>(account: number, w: 0 | 1, name: N, args: OrderArgs<N>): number;
  /**
   * The same for orders that can't wait: a city without its lord carries them out by itself. Comes with its answer, or
   * with a text: a refusal, or `error` for an answer that can't be believed.
   * `ordered` gets the order's number, with which its answer can be had by a server that started anew meanwhile.
   */
  ask<N extends AskedName>(
    account: number,
    w: 0 | 1,
    name: N,
    args: OrderArgs<N>,
    ordered?: (n: number) => void,
  ): Promise<OrderOutcome<N>>;
  answerTo<N extends AskedName>(account: number, name: N, n: number): Promise<OrderOutcome<N>>;
  /**
   * `ask` that comes back only when a stored city holds the answer. For every coin, gem, hero or good that goes on to
   * somebody else: what a page has only said can be lost with it, and would then be paid twice.
   * `ordered` runs in the transaction that writes the order, so that its number can be noted; a server that started anew
   * asks with it at `sureOf`. A lord without a city, or one who is deleted meanwhile, gives `error`.
   */
  sure<N extends AskedName>(
    account: number,
    w: 0 | 1,
    name: N,
    args: OrderArgs<N>,
    ordered?: (n: number) => void,
  ): Promise<OrderOutcome<N>>;
  /** The stored answer to an order that was given before. */
  sureOf<N extends AskedName>(account: number, name: N, n: number): Promise<OrderOutcome<N>>;
  /** What the stored city would answer to an order; it isn't carried out. Null for a city that was never entered. */
  rehearse<N extends AskedName>(account: number, name: N, args: OrderArgs<N>): Promise<OrderOutcome<N> | null>;
  /** Asks about a city as it is stored; null when it was never entered. */
  look<Q extends Question>(account: number, question: Q): Promise<Answers[Q['about']] | null>;
  close(): Promise<void>;
}

/** Messages that no other file's business is: chat, rankings. */
export type Listener = (link: Link, message: Message) => void;

export function openPlay(
  db: Database,
  listeners: ReadonlyMap<string, Listener>,
  greet: (link: Link) => void,
  awayMs = AWAY_MS,
): Play {
  const accounts = openAccounts(db, leave);
  const towns = openTowns(db, (work) => together(work));
  const rules = openRules();
  const present = new Set<Link>();
  /** The newest save of each connection, until it is read. */
  const unread = new WeakMap<Link, Uint8Array>();
  let closing = false;
  let stopRests = (): void => {};
  const closed = new Promise<void>((done) => {
    stopRests = done;
  });

  function inTurn(town: Town, work: () => Promise<void>): Promise<void> {
    town.turn = town.turn.then(work).catch((error) => complain(`City ${town.id}`, error));
    return town.turn;
  }

  // Server events

  /** What the running transaction has ordered; null outside of one. */
  let unsent: [Town, ServerOrder][] | null = null;

  function together<T>(work: () => T): T {
    if (unsent || db.inTransaction) return work();
    const orders: [Town, ServerOrder][] = [];
    unsent = orders;
    try {
      const result = db.transaction(work)();
      unsent = null;
      for (const [town, e] of orders) sendEvent(town, e);
      return result;
    } catch (error) {
      // The numbers are free again.
      for (const [town, { n }] of orders.reverse()) {
        town.ev = n - 1;
        town.waiting.delete(n);
      }
      throw error;
    } finally {
      unsent = null;
    }
  }

  function sendEvent(town: Town, e: ServerOrder): void {
    if (!town.writer) return;
    town.writer.sent.set(e.n, Date.now());
    send(town.writer, { t: 'ev', e });
    for (const watcher of town.watchers) send(watcher, { t: 'ev', e });
  }

  function order(town: Town, w: 0 | 1, c: string, a: readonly unknown[]): ServerOrder {
    const e = towns.order(town, w, c, a);
    if (unsent) unsent.push([town, e]);
    else sendEvent(town, e);
    return e;
  }

  /** Tells those who wait; whoever wants to be sure waits on until the answer is stored. */
  function answered(town: Town, n: number, answer: unknown, stored: boolean): void {
    // Whoever would go on now finds the answer in the store after the next start.
    if (closing) return;
    const waiting = town.waiting.get(n) ?? [];
    const patient = stored ? [] : waiting.filter(({ sure }) => sure);
    if (patient.length) town.waiting.set(n, patient);
    else town.waiting.delete(n);
    for (const waiter of waiting) if (!patient.includes(waiter)) waiter.tell(cleanCopy(answer));
  }

  function tellStored(town: Town): void {
    for (const n of [...town.waiting.keys()]) {
      const answer = towns.answerTo(town, n);
      if (typeof answer === 'string') answered(town, n, JSON.parse(answer), true);
    }
  }

  /** Lets a city do by itself what it owes, unless its lord has come back. */
  async function settle(town: Town): Promise<void> {
    const row = towns.stored(town.id);
    if (closing || town.writer || !town.waiting.size) return;
    if (row) {
      const job = wakeJob(town, row, town.ep + 1, { k: 0 });
      const woken = await rules.ask(town.lang, { ...job, events: towns.pending(town, 0) });
      towns.settle(town, woken);
      tellStored(town);
      for (const watcher of town.watchers) look(town, watcher);
    }
    // What is still open belongs to a city that was never founded.
    tellNone(town);
  }

  function tellNone(town: Town): void {
    for (const n of [...town.waiting.keys()]) answered(town, n, 'error', true);
  }

  function settleSoon(town: Town): void {
    const wait = Math.max(0, town.left + awayMs - Date.now());
    setTimeout(() => inTurn(town, () => settle(town)), wait).unref();
  }

  function answerTo(town: Town, n: number, sure = false): Promise<unknown> {
    const known = towns.answerTo(town, n);
    if (known !== null) return Promise.resolve(known === undefined ? 'error' : JSON.parse(known));
    if (!town.writer) settleSoon(town);
    return new Promise((tell) => town.waiting.set(n, [...(town.waiting.get(n) ?? []), { sure, tell }]));
  }

  function tellCalendar(town: Town, now: number): void {
    const news = calendarOrders(now).filter(({ c, a }) => town.told.get(c) !== JSON.stringify(a));
    if (!news.length) return;
    together(() => {
      for (const { c, a } of news) order(town, 0, c, a);
    });
    for (const { c, a } of news) town.told.set(c, JSON.stringify(a));
  }

  const calendar = every(CALENDAR_MS, 'The calendar', () => {
    const now = Date.now();
    for (const town of towns.all()) if (town.writer) attempt(`City ${town.id}`, () => tellCalendar(town, now));
  });

  function sendAgain(town: Town, link: Link): void {
    const late = Date.now() - ANSWER_MS;
    if (![...link.sent.values()].some((time) => time < late)) return;
    const first = Math.min(...link.sent.keys());
    for (const e of towns.pending(town, first - 1)) if (link.sent.has(e.n)) sendEvent(town, e);
  }

  const lords = (): Link[] => [...present].filter(({ watch }) => watch === null);

  // Coming and going

  /** From here on this connection is the one that plays the city. */
  function seat(town: Town, link: Link, ev: number): void {
    town.writer = link;
    town.lang = link.lang;
    for (const e of towns.pending(town, ev)) sendEvent(town, e);
    tellCalendar(town, Date.now());
    greet(link);
  }

  /** Ends the play on another device; the last of its orders and saves still come in. */
  async function dislodge({ writer }: Town): Promise<void> {
    if (!writer) return;
    const left = new Promise((done) => writer.ws.once('close', done));
    dismiss(writer, 'elsewhere');
    const late = setTimeout(() => writer.ws.terminate(), FAREWELL_MS);
    await left;
    clearTimeout(late);
  }

  async function enter(town: Town, link: Link): Promise<void> {
    const row = towns.stored(town.id);
    const fresh = !row || row.fresh === 1;
    const frame = { k: 0, ...(fresh && { fresh: true as const }) };
    town.lang = link.lang;
    const woken = await rules.ask(link.lang, wakeJob(town, row, town.ep + 1, frame));
    // Nobody came to take it: the time away stays to be credited.
    if (!present.has(link)) return;
    if (town.writer) dismiss(town.writer, 'elsewhere');
    towns.enter(town, woken, fresh);
    town.relay = Math.max(Date.now(), town.relay + 1);
    sendFrame(link, woken.frame);
    seat(town, link, woken.ev);
    for (const watcher of town.watchers) look(town, watcher);
  }

  /** A connection of a page that holds the city already. */
  async function comeBack(town: Town, link: Link, { ep, ev }: Message): Promise<void> {
    const before = town.writer;
    const known = typeof ev === 'number' && ev >= 0 ? ev : 0;
    // A city that speaks of events which were never sent has come from another store.
    if (ep !== town.ep || known > town.ev) {
      // Another device has taken over: this one must not take the city back by itself.
      if (before && before !== link) dismiss(link, 'elsewhere');
      else await enter(town, link);
      return;
    }
    if (before && before !== link) before.ws.terminate();
    send(link, { t: 'live' });
    seat(town, link, known);
  }

  async function show(town: Town, watcher: Link): Promise<void> {
    const row = towns.stored(town.id);
    const who = accounts.byId(town.id)?.name;
    if (!row || !who) return dismiss(watcher, 'nowatch');
    const k = town.relay + (town.commands.at(-1)?.k ?? 0);
    const { frame, ev } = await rules.ask(watcher.lang, wakeJob(town, row, town.ep, { k, who }));
    sendFrame(watcher, frame);
    send(watcher, { t: 'live' });
    // While nobody plays the city its orders wait.
    if (town.writer) for (const e of towns.pending(town, ev)) send(watcher, { t: 'ev', e });
  }

  function leave(account: number, why: 'auth' | 'deleted', which: Parameters<Leaving>[2] = {}): void {
    const { signIn, but } = which;
    for (const link of present) {
      const own = link.account.id === account;
      if (own && (!signIn || link.signIn === signIn) && link.signIn !== but) dismiss(link, why);
      else if (why === 'deleted' && link.watch === account) dismiss(link, 'nowatch');
    }
    if (why !== 'deleted') return;
    tellNone(towns.get(account));
    towns.forget(account);
  }

  // Play

  function command(town: Town, link: Link, { k, w, c, a }: Message): void {
    const sound = Number.isSafeInteger(k) && (w === 0 || w === 1) && typeof c === 'string' && COMMAND.test(c);
    if (town.writer !== link || !sound || !Array.isArray(a) || town.commands.length >= COMMANDS_MAX) return;
    const own = k as number;
    const order = { w, c, a: cleanCopy(a) as unknown[] };
    town.commands.push({ k: own, ...order, time: Date.now(), pg: link.page });
    for (const watcher of town.watchers) send(watcher, { t: 'cmd', k: town.relay + own, ...order });
  }

  function hear(town: Town, link: Link, { n, r }: Message): void {
    if (typeof n !== 'number') return;
    link.sent.delete(n);
    if (town.writer === link) answered(town, n, r, false);
  }

  /** Stores the newest save of a connection; those that it has overtaken are never read. */
  async function keep(town: Town, link: Link): Promise<void> {
    let start = 0;
    const save = await rules.askLater(link.lang, (): ReadJob | null => {
      const bytes = unread.get(link);
      unread.delete(link);
      start = Date.now();
      return bytes
        ? { job: 'read', save: bytes, relay: town.watchers.size ? town.relay : null, sold: towns.sold(town.id) }
        : null;
    });
    const took = Date.now() - start;
    // A city that has been given to somebody else meanwhile, or an older save that was overtaken.
    if (!save || save.ep !== town.ep || save.no < town.no) return;
    if (save.ev > town.ev) throw new Error(`a save with event ${save.ev}, and ${town.ev} was the last`);
    if (save.no > town.no) towns.keep(town, save);
    for (const [n] of link.sent) if (n <= save.ev) link.sent.delete(n);
    tellStored(town);
    send(link, { t: 'saved', no: save.no });
    if (save.forward) for (const watcher of town.watchers) sendFrame(watcher, save.forward);
    if (took > HEAVY.from) await rest(Math.min(HEAVY.most, took * HEAVY.rest));
  }

  const rest = (ms: number): Promise<unknown> =>
    Promise.race([closed, new Promise((done) => setTimeout(done, ms).unref())]);

  /** Whoever can't be given a city is let go: his client tries again, or tells him. */
  function admit(town: Town, link: Link, work: () => Promise<void>): Promise<void> {
    return inTurn(town, () =>
      work().catch((error) => {
        link.ws.close(1011);
        throw error;
      }),
    );
  }

  async function hello(link: Link, message: Message): Promise<void> {
    const town = towns.get(link.account.id);
    link.page = typeof message.pg === 'string' ? message.pg.slice(0, 40) : '';
    if (message.live === true) return admit(town, link, () => comeBack(town, link, message));
    await dislodge(town);
    return admit(town, link, () => enter(town, link));
  }

  function look(town: Town, watcher: Link): void {
    admit(town, watcher, () => show(town, watcher));
  }

  const links = openLinks(
    {
      opened(link) {
        present.add(link);
        if (link.watch === null) return;
        if (!accounts.byId(link.watch)) return dismiss(link, 'nowatch');
        const town = towns.get(link.watch);
        town.watchers.add(link);
        look(town, link);
      },
      heard(link, message) {
        if (message.t === 'ping') send(link, { t: 'pong', id: Number(message.id), now: Date.now(), ko: 0 });
        if (link.watch !== null) return;
        const town = towns.get(link.account.id);
        if (message.t === 'hello') hello(link, message).catch((error) => complain(`City ${town.id}`, error));
        else if (message.t === 'ping') sendAgain(town, link);
        else if (message.t === 'cmd') command(town, link, message);
        else if (message.t === 'evr') hear(town, link, message);
        else listeners.get(message.t)?.(link, message);
      },
      saved(link, save) {
        if (link.watch !== null) return;
        const waits = unread.has(link);
        unread.set(link, save);
        const town = towns.get(link.account.id);
        if (!waits) inTurn(town, () => keep(town, link));
      },
      closed(link) {
        present.delete(link);
        for (const town of towns.all()) {
          town.watchers.delete(link);
          if (town.writer !== link) continue;
          town.writer = null;
          town.left = Date.now();
          if (town.waiting.size) settleSoon(town);
        }
      },
    },
    accounts.signInOf,
  );

  return {
    accounts,
    towns,
    lords,
    present: (account) => towns.get(account).writer !== null,
    tell(account, message) {
      for (const link of lords()) if (link.account.id === account) send(link, message);
    },
    together,
    order: (account, w, name, args) => order(towns.get(account), w, name, packOrder(name, args)).n,
    async ask(account, w, name, args, ordered) {
      const town = towns.get(account);
      const { n } = order(town, w, name, packOrder(name, args));
      ordered?.(n);
      return readAnswer(name, await answerTo(town, n));
    },
    answerTo: async (account, name, n) => readAnswer(name, await answerTo(towns.get(account), n)),
    async sure(account, w, name, args, ordered) {
      if (!towns.stored(account)) return readAnswer(name, 'error');
      const town = towns.get(account);
      const n = together(() => {
        const e = order(town, w, name, packOrder(name, args));
        ordered?.(e.n);
        return e.n;
      });
      return readAnswer(name, await answerTo(town, n, true));
    },
    sureOf: async (account, name, n) => readAnswer(name, await answerTo(towns.get(account), n, true)),
    async rehearse(account, name, args) {
      const town = towns.get(account);
      const row = towns.stored(account);
      if (!row) return null;
      const order = { n: Number.MAX_SAFE_INTEGER, w: 0, c: name, a: packOrder(name, args) };
      const { res } = await rules.ask(town.lang, { ...wakeJob(town, row, town.ep, { k: 0 }), events: [order] });
      return readAnswer(name, cleanCopy(res[0]?.[1]));
    },
    async look(account, question) {
      const row = towns.stored(account);
      return row && rules.ask(towns.get(account).lang, { job: 'look', state: row.state, question });
    },
    close: async () => {
      closing = true;
      stopRests();
      clearInterval(calendar);
      links.close();
      // What has arrived is still stored.
      await Promise.all([...towns.all()].map(({ turn }) => turn));
      await rules.stop();
    },
  };
}
