import { MINUTE_MS } from '../../src/core/spans';
import type { Standing } from '../../src/game/orders/known';
import type { NewsMessage } from '../../src/net/news';
import { attempt } from './faults';
import { type Link, send } from './links';
import type { Orders } from './orders';
import { pushesOf } from './pushes';
import type { Neighbour, Towns } from './towns';

/**
 * How everything stands, for each lord and for his cities. Time and again it is held beside what they have, and they are
 * told what differs: so nobody needs to have been there when it changed.
 */

/** Whatever the calendar brings begins with one of these looks. */
const LOOK_MS = MINUTE_MS / 2;

type Telling<M = NewsMessage> = (account: number) => M;

export interface Herald {
  /** Each says how its things stand for a lord's cities. Only orders that `knownTo` names can be told so. */
  readonly standing: ((lord: Neighbour, now: number) => readonly Standing[])[];
  /**
   * A record of which every lord has his own. The function that comes back tells some of them at once that it has changed.
   * `abroad`: what of it he hears while he visits another city; without it, nothing.
   */
  record(what: string, of: Telling, abroad?: Telling<NewsMessage | null>): (...accounts: number[]) => void;
  /** Looks soon at what these lords and their cities have, as the clock does for all. */
  inform(...accounts: number[]): void;
}

interface HeraldDesk {
  readonly towns: Towns;
  readonly orders: Pick<Orders, 'together' | 'give'>;
  /** All connections, in their own cities and in those of others. */
  links(): Link[];
  /** The server stops. */
  readonly closing: AbortSignal;
}

/** Whether an order would tell a city what it `has` already. The city may not know the last arguments: these don't count. */
const alike = (has: readonly unknown[], a: readonly unknown[]): boolean =>
  JSON.stringify(a.slice(0, has.length)) === JSON.stringify(has);

/** That time goes by is no news. */
const lineOf = (message: NewsMessage): string =>
  JSON.stringify(message, (key, value: unknown) => (key === 'now' ? undefined : value));

interface LordRecord {
  readonly what: string;
  readonly of: Telling;
  readonly abroad?: Telling<NewsMessage | null> | undefined;
}

/** What a lord hears there of a record of his. */
const toldThere = ({ of, abroad }: LordRecord, { watch, account }: Link): NewsMessage | null | undefined =>
  watch === null ? of(account.id) : abroad?.(account.id);

export function openHerald({ towns, orders, links, closing }: HeraldDesk) {
  const standing: Herald['standing'] = [];
  const records: LordRecord[] = [];
  /** What each connection was told last, by kind. */
  const told = new WeakMap<Link, Map<string, string>>();

  function tellCities(lord: Neighbour): void {
    const town = towns.get(lord.id);
    const now = Date.now();
    // What is on its way to them will be theirs.
    const coming = new Map(towns.pending(town, 0).map(({ c, a }) => [c, a]));
    const news = standing
      .flatMap((say) => say(lord, now))
      .filter(({ c, a }) => {
        const has = lord.known[c] && (coming.get(c) ?? lord.known[c]);
        return has && !alike(has, a) && !towns.answered(town, c, a);
      });
    if (!news.length) return;
    orders.together(() => {
      for (const { w, c, a } of news) {
        // A city without its lord is told later, and then only how things stand by then.
        if (!town.writer) towns.takeBack(town, w, c);
        orders.give(town, w, c, a);
      }
    });
  }

  function note(link: Link, message: NewsMessage): boolean {
    const lines = told.get(link) ?? new Map<string, string>();
    const line = lineOf(message);
    const isNews = lines.get(message.t) !== line;
    told.set(link, lines.set(message.t, line));
    return isNews;
  }
  function tellLord(link: Link): void {
    for (const record of records)
      attempt(`${record.what} of ${link.account.id}`, () => {
        const message = toldThere(record, link);
        if (message && note(link, message)) send(link, message);
      });
  }

  const linksOf = (account: number): Link[] => links().filter((link) => link.account.id === account);
  function look(account: number): void {
    const lord = towns.card(account);
    if (lord) attempt(`The cities of ${account}`, () => tellCities(lord));
    for (const link of linksOf(account)) tellLord(link);
  }
  /** Once the server stops, the store may be closed before the last ones are told. */
  const tellingOf = (what: string, tell: (account: number) => void) =>
    pushesOf(what, (account) => {
      if (!closing.aborted) tell(account);
    });
  const inform = tellingOf('How things stand', look);
  towns.onKept.push(({ now }) => inform(now.id));

  let last = 0;
  return {
    standing,
    inform,
    record(what: string, of: Telling, abroad?: LordRecord['abroad']) {
      const record = { what, of, abroad };
      records.push(record);
      return tellingOf(what, (account) => {
        for (const link of linksOf(account)) {
          const message = toldThere(record, link);
          if (!message) continue;
          note(link, message);
          send(link, message);
        }
      });
    },
    /** Tells a lord who has come all there is. */
    greet(link: Link): void {
      told.delete(link);
      look(link.account.id);
    },
    tick(now: number): void {
      const turn = Math.floor(now / LOOK_MS);
      if (turn === last) return;
      last = turn;
      inform(...towns.cards().map(({ id }) => id), ...links().map(({ account }) => account.id));
    },
  };
}
