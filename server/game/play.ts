import { setMaxListeners } from 'node:events';
import {
  type AskedName,
  type OrderArgs,
  type OrderOutcome,
  packOrder,
  readAnswer,
  type ServerOrderName,
} from '../../src/game/orders/commands';
import { cleanCopy } from '../../src/game/saves/clean';
import type { ServerMessage } from '../../src/net/wire';
import type { Database } from '../database';
import { type Accounts, type Leaving, openAccounts } from './accounts/accounts';
import { calendarOrders } from './calendar';
import { attempt, complain, every } from './faults';
import { type Herald, openHerald } from './herald';
import { takeCommand, takeSave } from './intake';
import { dismiss, isOpen, type Link, type Message, openLinks, send } from './links';
import { missed, moment } from './moment';
import { Orders } from './orders';
import { type Owed, openOwed } from './owed';
import { priceRead } from './price';
import { openRules } from './rules/rules';
import { type SeatDesk, welcome } from './seats';
import { aloneFor, openTowns, type Town, type Towns, wakeJob } from './towns';
import type { Answers, Question } from './war/questions';
import { look } from './watching';

/** Who plays and watches which city, and what passes between them. */

const CLOCK_MS = 1000;
/** A lord whose connection ended no longer ago than this may still answer for his city himself. */
const AWAY_MS = 15_000;
/** Connections of one lord to his own city, and as many to those that he visits. */
const LINKS_MAX = 4;
/**
 * What is asked of many cities in a row, for an outlook. What their lords have ordered in the last minute hardly changes it, and
 * to live through that minute takes ten times as long as the rest.
 */
const OUTLOOKS: readonly Question['about'][] = ['defence', 'raid', 'garrison'];
const isOutlook = (question: Question): boolean =>
  OUTLOOKS.includes(question.about) || (question.about === 'fighters' && question.early === true);
/** What a fight begins with: those who come to it, and what there is to take. */
const FIGHTS: readonly Question['about'][] = ['fighters', 'champions', 'court', 'stock'];

export interface Play extends Herald {
  readonly accounts: Accounts;
  readonly towns: Towns;
  /** Every lord who plays his own city. */
  lords(): Link[];
  /** Those who visit another one. */
  visitors(): Link[];
  /** Their numbers. */
  playing(): Set<number>;
  /** Whether a lord has his city in hand now: what he spends or sends needs that. */
  present(account: number): boolean;
  /** Whether he may be playing on without a line: his city is asked for nothing then that can wait. */
  isAlone(account: number): boolean;
  /**
   * Called when no server has run for a while, or its machine has slept, before any lord is heard: what has happened meanwhile finds
   * the cities as they were, and not as their lords bring them.
   */
  readonly onWaking: (() => void)[];
  /** Tells one lord something, if he is there. */
  tell(account: number, message: ServerMessage): void;
  /** One transaction of the store. Orders given in it are written with the rest and go out once it holds. */
  together<T>(work: () => T): T;
  /**
   * One lord's part of what is done for several, in a transaction of its own or within that of them all. Its failure is
   * undone and logged, and nobody else goes without. For what the next turn tries again, or what may be missed once.
   */
  apart(what: string, work: () => void): boolean;
  /**
   * The same for prizes and whatever else nobody may lose: names a kind of them, and how one lord gets his. The function
   * that comes back gives it; what fails is written down, and he gets it later. It must be plain data.
   */
  readonly owed: Owed['owed'];
  /**
   * Does a piece of work until it holds: what a lord has paid for must come. It never fails, and what a stop cuts short is
   * to be begun again by the next start.
   */
  insist<T>(what: string, work: () => Promise<T>): Promise<T>;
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
  /**
   * Asks about a city as it is stored and its lord has ordered since, for an outlook as it is stored and the server has ordered
   * since; null when it was never entered, or is no more. Before a fight a city whose lord is away answers as if it had lived on until
   * then: whoever was out when he left may be home, and it has earned gold.
   */
  look<Q extends Question>(account: number, question: Q): Promise<Answers[Q['about']] | null>;
  close(): Promise<void>;
}

/** Messages that no other file's business is: chat, rankings. */
export type Listener = (link: Link, message: Message) => void;

type Listeners = ReadonlyMap<string, Listener>;

/** The oldest connection of that kind gives way: a crowd of visitors would keep a lord from his own city. */
function makeRoom(present: Iterable<Link>, { account, watch }: Link): void {
  const visits = watch !== null;
  const others = [...present].filter(
    (other) => other.account.id === account.id && (other.watch !== null) === visits && isOpen(other),
  );
  const [oldest] = others;
  if (oldest && others.length >= LINKS_MAX) dismiss(oldest, visits ? 'nowatch' : 'elsewhere');
}

/** What connections tell, by kind. */
function linkHost(desk: PlayDesk, listeners: Listeners): Parameters<typeof openLinks>[0] {
  const { accounts, towns, orders, present } = desk;
  return {
    opened(link) {
      makeRoom(present, link);
      present.add(link);
      if (link.watch === null) return;
      if (!accounts.byId(link.watch)) return dismiss(link, 'nowatch');
      const town = towns.get(link.watch);
      town.watchers.add(link);
      look(desk, town, link);
      desk.greet(link);
    },
    heard(link, message) {
      wakeUp(desk);
      if (message.t === 'ping') send(link, { t: 'pong', id: Number(message.id), now: Date.now(), ko: 0 });
      if (link.watch !== null) return;
      const town = towns.get(link.account.id);
      if (message.t === 'hello') welcome(desk, link, message).catch((error) => complain(`City ${town.id}`, error));
      else if (message.t === 'ping') orders.sendAgain(town, link);
      else if (message.t === 'cmd') takeCommand(desk, town, link, message);
      else if (message.t === 'evr') {
        if (typeof message.n !== 'number') return;
        link.sent.delete(message.n);
        if (town.writer === link) orders.answered(town, message.n, message.r, false);
      } else if (message.t === 'hidden') {
        // A phone may stop a page out of sight without a farewell: then its lord isn't playing on.
        if (town.writer === link) town.open = message.is !== true;
      } else listeners.get(message.t)?.(link, message);
    },
    saved(link, save) {
      wakeUp(desk);
      if (link.watch === null) takeSave(desk, link, save);
    },
    closed(link, broken) {
      present.delete(link);
      for (const town of towns.all()) {
        town.watchers.delete(link);
        if (town.writer !== link) continue;
        if (!broken) town.open = false;
        town.writer = null;
        town.left = Date.now();
        if (town.waiting.size) orders.settleSoon(town);
      }
    },
  };
}

function wakeUp(desk: PlayDesk): void {
  const rested = missed(desk.awake);
  desk.awake = Date.now();
  if (rested) for (const hear of desk.onWaking) attempt('What has happened meanwhile', hear);
}

interface PlayDesk extends SeatDesk {
  readonly accounts: Accounts;
  readonly present: Set<Link>;
  readonly unread: WeakMap<Link, Uint8Array>;
  readonly closing: AbortSignal;
  /** When the server was last seen awake. */
  awake: number;
  readonly onWaking: Play['onWaking'];
}

/** Ends the connections of a lord whose account is gone or who has signed out; guests of a deleted one leave, too. */
function leave(
  { present, orders, towns }: Pick<PlayDesk, 'present' | 'orders' | 'towns'>,
  account: number,
  why: 'auth' | 'deleted',
  { signIn, but }: Parameters<Leaving>[2] = {},
): void {
  for (const link of present) {
    const own = link.account.id === account;
    if (own && (!signIn || link.signIn === signIn) && link.signIn !== but) dismiss(link, why);
    else if (why === 'deleted' && link.watch === account) dismiss(link, 'nowatch');
  }
  if (why !== 'deleted') return;
  orders.tellNone(towns.get(account));
  towns.forget(account);
}

/** Takes cities from pages that keep silent. */
function overruleSilent({ towns, orders }: PlayDesk): void {
  for (const town of towns.all()) if (town.writer) attempt(`City ${town.id}`, () => orders.overrule(town));
}

/** What cities are ordered and asked. */
function orderDoors({
  towns,
  orders,
}: PlayDesk): Pick<Play, 'together' | 'apart' | 'insist' | 'order' | 'ask' | 'answerTo' | 'sure' | 'sureOf'> {
  /** With the price that stood on the button: a higher one is refused. */
  const packed = <N extends ServerOrderName>(name: N, args: OrderArgs<N>): unknown[] =>
    packOrder(name, { read: priceRead.getStore(), ...args });
  /** An order is never given without the note of its number. */
  const give = (town: Town, w: 0 | 1, name: string, args: readonly unknown[], ordered?: (n: number) => void): number =>
    orders.together(() => {
      const { n } = orders.give(town, w, name, args);
      ordered?.(n);
      return n;
    });
  return {
    together: (work) => orders.together(work),
    apart: (what, work) => orders.apart(what, work),
    insist: (what, work) => orders.insist(what, work),
    order: (account, w, name, args) => orders.give(towns.get(account), w, name, packed(name, args)).n,
    async ask(account, w, name, args, ordered) {
      const town = towns.get(account);
      const n = give(town, w, name, packed(name, args), ordered);
      return readAnswer(name, await orders.answerTo(town, n));
    },
    answerTo: async (account, name, n) => readAnswer(name, await orders.answerTo(towns.get(account), n)),
    async sure(account, w, name, args, ordered) {
      if (!towns.stored(account)) return readAnswer(name, 'error');
      const town = towns.get(account);
      const n = give(town, w, name, packed(name, args), ordered);
      return readAnswer(name, await orders.answerTo(town, n, true));
    },
    sureOf: async (account, name, n) => readAnswer(name, await orders.answerTo(towns.get(account), n, true)),
  };
}

/** Questions that change nothing in a city. */
function lookDoors({ accounts, towns, rules }: PlayDesk): Pick<Play, 'rehearse' | 'look'> {
  return {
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
      if (!row) return null;
      const town = towns.get(account);
      const outlook = isOutlook(question);
      const { at, off } = wakeJob(town, row, town.ep, { k: 0 });
      const alone = !outlook && !town.writer && FIGHTS.includes(question.about);
      const before = (question.about === 'stock' && question.before) || Number.POSITIVE_INFINITY;
      const events = outlook || alone ? towns.pending(town, 0).filter(({ n }) => n < before) : [];
      const seen = await rules.ask(town.lang, {
        job: 'look',
        state: row.state,
        at,
        off,
        commands: outlook ? [] : town.commands,
        question,
        events,
        ...(alone && { alone: moment() }),
      });
      // Whoever has left the game meanwhile has no city any more.
      return accounts.byId(account) ? seen : null;
    },
  };
}

export function openPlay(db: Database, listeners: Listeners, awayMs = AWAY_MS): Play {
  const stop = new AbortController();
  const present = new Set<Link>();
  const accounts = openAccounts(db, (...gone) => leave(desk, ...gone));
  const towns: Towns = openTowns(db, {
    together: (work) => orders.together(work),
    apart: (what, work) => orders.apart(what, work),
  });
  const rules = openRules();
  const closing = stop.signal;
  // Any number of cities may rest until then.
  setMaxListeners(0, closing);
  const orders: Orders = new Orders({ db, accounts, towns, rules, awayMs, closing });
  const lords = (): Link[] => [...present].filter(({ watch }) => watch === null);
  const { greet, tick, ...herald } = openHerald({ towns, orders, links: () => [...present], closing });
  // Days and events turn for those who are there.
  herald.standing.push(({ id, known }, now) => (towns.get(id).writer ? calendarOrders(now, known._day?.[0]) : []));
  const onWaking: Play['onWaking'] = [];
  const known = { accounts, towns, rules, orders, present, greet, closing };
  const desk: PlayDesk = { ...known, unread: new WeakMap(), awake: Date.now(), onWaking };
  const clock = every(CLOCK_MS, 'The clock', () => {
    wakeUp(desk);
    tick(Date.now());
    overruleSilent(desk);
  });
  const { owed, close: closeOwed } = openOwed(db, orders);
  const links = openLinks(linkHost(desk, listeners), accounts.signInOf);

  return {
    accounts,
    towns,
    lords,
    visitors: () => [...present].filter(({ watch }) => watch !== null),
    playing: () => new Set(lords().map(({ account }) => account.id)),
    present: (account) => towns.get(account).writer !== null,
    isAlone: (account) => aloneFor(towns.get(account)) > 0,
    onWaking,
    tell(account, message) {
      for (const link of lords()) if (link.account.id === account) send(link, message);
    },
    ...orderDoors(desk),
    ...lookDoors(desk),
    ...herald,
    owed,
    close: async () => {
      stop.abort();
      clearInterval(clock);
      closeOwed();
      links.close();
      // What has arrived is still stored.
      await Promise.all([...towns.all()].map(({ turn }) => turn));
      await rules.stop();
    },
  };
}
