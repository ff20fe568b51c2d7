/*
 * Keeps a balance of gems for each account, with a log beside it, and moves it in three ways.
 * Rewards are read off cities as they are kept and off falling bosses; `earn` pays them, and the
 * unique key in the log stops a second payment. A purchase for a city is charged first and carried
 * out later: `buy` stores an order, `settle` waits for the city's answer and gives back what it
 * didn't use. Hurrying a party is settled on the spot. Balance, log, uses and orders change inside
 * `play.together`, so each movement stands as a whole, and open orders are taken up again at the
 * start.
 */
import { dayKey, daysBetween, weekStartKey } from '../../src/core/calendar';
import { DAY_MS } from '../../src/core/spans';
import {
  BAG_MAX,
  BUILDER_DAYS_MS,
  GEM_PRICES,
  GEM_SOURCES,
  type GemItem,
  type GemSpend,
  gemCost,
  hurryQuote,
  isBagItem,
  isGemSpend,
  LOGIN_GEMS,
  MILESTONE_GEMS,
  WB_GEMS,
} from '../../src/game/online/gems';
import type { GemRecord } from '../../src/net/records/gems';
import type { Database } from '../database';
import type { Operation, Operations } from '../http';
import { allowed, CALLS } from './attempts';
import { complain, every } from './faults';
import { type Link, send } from './links';
import type { Play } from './play';
import { pushesOf } from './pushes';
import type { Played } from './towns';
import type { War } from './war/war';

/** The lords' gems: what they have earned, and what they buy with them. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS gems (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL DEFAULT 0,
    m50 INTEGER NOT NULL DEFAULT 0,
    m30 INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS gem_log (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    time INTEGER NOT NULL,
    change INTEGER NOT NULL,
    /* Gems that can be earned only once are marked by what they were for. */
    key TEXT,
    UNIQUE (account, key)
  );
  CREATE TABLE IF NOT EXISTS gem_uses (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    item TEXT NOT NULL,
    /* The day or the week. */
    period TEXT NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (account, item, period)
  ) WITHOUT ROWID;
  /* Paid for, while the city hasn't told yet what it has used. */
  CREATE TABLE IF NOT EXISTS gem_orders (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    item TEXT NOT NULL,
    value INTEGER NOT NULL,
    paid INTEGER NOT NULL,
    period TEXT NOT NULL,
    /* Number of the order to the city. */
    n INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS hired_builders (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
`;
/**
 * Limits what a record carries, not what is stored: older rows stay in the log, as their keys
 * still stop a second payment.
 */
const SHOWN = 50;
/** The first ones get more for a boss of the map. */
const BOSS_BEST = 3;
const BUILDERS_MS = 10_000;
const LOGIN_CYCLE = 28;
/** Between two gifts for a streak lies a week, and whoever is up at midnight. */
const LOGIN_GAP = 6;
/** More than any build is worth. */
const PRICE_MAX = 1_000_000;

/** A party on the road, for whoever wants to hurry it. */
export interface Road {
  /**
   * In milliseconds on the clock of `Date.now()`; `gemHurry` takes the time left from it.
   */
  readonly end: number;
  readonly hostile: boolean;
  /** Brings its end forward. */
  hasten(end: number): void;
}
/** Finds a lord's party: by `m` and a march, or `r` and a rally. */
export type Roads = (account: number, key: string) => Road | null;

export interface Gems {
  readonly operations: Operations<'gemInfo' | 'gemSpend' | 'gemHurry'>;
  tell(link: Link): void;
  /** Gives gems for something that can be had only once; false when it has been paid. */
  earn(account: number, kind: string, n: number, key: string): boolean;
  close(): void;
}

interface Purchase {
  readonly id: number;
  readonly account: number;
  readonly item: GemSpend;
  /**
   * For a builder the time until which he is hired, for other items the place that was asked for.
   */
  readonly value: number;
  readonly paid: number;
  /**
   * Kept from the moment of purchase, so that a refusal after midnight gives the use back to the
   * day it was counted on.
   */
  readonly period: string;
  readonly n: number;
}

const periodOf = (item: GemItem, now: number): string =>
  GEM_PRICES[item].per === 'week' ? weekStartKey(dayKey(now)) : dayKey(now);

export function openGems(db: Database, play: Play, { roads, onBossFall }: Pick<War, 'roads' | 'onBossFall'>): Gems {
  db.exec(SCHEMA);
  const purse = db.prepare('SELECT n, m50, m30 FROM gems WHERE account = ?');
  // The first movement creates the row, later ones add to it. A charge is the same statement with
  // a negative number.
  const change = db.prepare('INSERT INTO gems (account, n) VALUES (?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n');
  // These only update, so they need a row in `gems`; a lord who can pay for a writ or has one in
  // his bag has that row.
  const pack = {
    m50: db.prepare('UPDATE gems SET m50 = m50 + ? WHERE account = ?'),
    m30: db.prepare('UPDATE gems SET m30 = m30 + ? WHERE account = ?'),
  };
  // A key that the account already has leaves the table alone and reports 0 changes, which `earn`
  // relies on. Rows with a null key don't collide in SQLite, so ordinary movements can repeat.
  const note = db.prepare(
    'INSERT INTO gem_log (account, kind, time, change, key) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const lines = db.prepare(
    `SELECT kind AS k, time AS t, change AS d FROM gem_log WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}`,
  );
  // Compares keys as text, so the latest login is found as long as day keys sort like dates. An
  // aggregate returns a row even when nothing matches; its key is null then.
  const lastLogin = db.prepare("SELECT max(key) AS key FROM gem_log WHERE account = ? AND key LIKE 'login:%'");
  const made = db.prepare('SELECT made FROM accounts WHERE id = ?');
  const uses = db.prepare('SELECT item, period, n FROM gem_uses WHERE account = ? AND period IN (?, ?)');
  const use = db.prepare(
    'INSERT INTO gem_uses (account, item, period, n) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n',
  );
  const addOrder = db.prepare(
    'INSERT INTO gem_orders (account, item, value, paid, period, n) VALUES (?, ?, ?, ?, ?, 0)',
  );
  const numberOrder = db.prepare('UPDATE gem_orders SET n = ? WHERE id = ?');
  const endOrder = db.prepare('DELETE FROM gem_orders WHERE id = ?');
  const hire = db.prepare('INSERT INTO hired_builders (account, until) VALUES (?, ?)');
  const retired = db.prepare('SELECT DISTINCT account FROM hired_builders WHERE until <= ?');
  const retire = db.prepare('DELETE FROM hired_builders WHERE account = ? AND until <= ?');

  const purseOf = (account: number): { n: number; m50: number; m30: number } =>
    (purse.get(account) as { n: number; m50: number; m30: number } | undefined) ?? { n: 0, m50: 0, m30: 0 };

  // The query fetches rows of today and of this week without knowing which item goes by which. The
  // filter then drops rows whose period isn't the item's own: where a week is named by its first
  // day, a daily item bought on that day would otherwise count all week.
  function usesOf(account: number, now: number): Record<string, number> {
    const day = dayKey(now);
    const rows = uses.all(account, day, weekStartKey(day)) as { item: GemItem; period: string; n: number }[];
    return Object.fromEntries(
      rows.filter(({ item, period }) => period === periodOf(item, now)).map(({ item, n }) => [item, n]),
    );
  }
  // A `lim` of 0 means no limit. With a `lim` of 2, uses of 0 and 1 pass and 2 is refused.
  const spent = (account: number, item: GemItem, now: number): boolean => {
    const { lim } = GEM_PRICES[item];
    return lim > 0 && (usesOf(account, now)[item] ?? 0) >= lim;
  };

  function recordOf(account: number): GemRecord {
    const { n, m50, m30 } = purseOf(account);
    return {
      n,
      used: usesOf(account, Date.now()),
      // The city counts its builder itself.
      skip: 0,
      bag: { m50, m30 },
      streak: play.towns.card(account)?.daily.streak ?? 0,
      log: lines.all(account) as GemRecord['log'],
    };
  }
  const tell = (link: Link): void => send(link, { t: 'gems', g: recordOf(link.account.id) });
  const changed = pushesOf('Gems', (account) => play.tell(account, { t: 'gems', g: recordOf(account) }));

  // `n` is signed: a charge is negative, a refund positive. Callers run it inside `play.together`,
  // so that balance and log can't part.
  function book(account: number, kind: string, n: number): void {
    change.run(account, n);
    note.run(account, kind, Date.now(), n, null);
    changed(account);
  }

  const earn: Gems['earn'] = (account, kind, n, key) =>
    play.together(() => {
      // The log row comes first, because it decides whether the balance may move at all. Written
      // as `!(n > 0)`, the test also turns away NaN, which `n <= 0` would let through.
      if (!(n > 0) || !note.run(account, kind, Date.now(), n, key).changes) return false;
      change.run(account, n);
      changed(account);
      return true;
    });

  // What the lords' cities show

  /** A streak that a city claims is believed as far as the account is old. */
  function earnLogin(account: number, day: string, streak: number): void {
    // The table starts over after 28 days: a streak of 28 looks up entry 28, a streak of 29 gives
    // (28 % 28) + 1 = 1.
    const gems = LOGIN_GEMS[((streak - 1) % LOGIN_CYCLE) + 1];
    const { made: since } = made.get(account) as { made: number };
    // The day of joining counts as well: an account made three days before `day` can have a streak
    // of 4 at most.
    if (!gems || streak > daysBetween(dayKey(since), day) + 1) return;
    const { key } = lastLogin.get(account) as { key: string | null };
    if (!key || daysBetween(key.slice('login:'.length), day) >= LOGIN_GAP) earn(account, 'login', gems, `login:${day}`);
  }

  // Runs again and again over the same city and asks for the same gems each time. The keys make
  // that harmless, so each reward needs a key that stays the same for the same deed.
  function watch({ now: { id, hall, realm, daily } }: Played): void {
    const today = dayKey(Date.now());
    const yesterday = dayKey(Date.now() - DAY_MS);
    const { day, streak, login, chest, week } = daily;
    // Only what was claimed just now: a city from long ago has had its gems.
    if (day === today || day === yesterday) {
      if (login) earnLogin(id, day, streak);
      if (chest) earn(id, 'qchest', GEM_SOURCES.qchest, `qchest:${day}`);
    }
    // Yesterday's week counts too, for a chest claimed just before the week turned.
    if (week === weekStartKey(today) || week === weekStartKey(yesterday))
      earn(id, 'wchest', GEM_SOURCES.wchest, `wchest:${week}`);
    // Levels add up: a hall of 9 brings the gems for 5 and for 8, each under its own key.
    for (const [level, gems] of [
      [5, MILESTONE_GEMS.hall5],
      [8, MILESTONE_GEMS.hall8],
      [10, MILESTONE_GEMS.hall10],
    ] as const) {
      if (hall >= level) earn(id, 'mile', gems, `hall:${level}`);
    }
    if (realm > 0) earn(id, 'mile', MILESTONE_GEMS.realm, 'realm');
  }
  play.towns.onKept.push(watch);
  onBossFall.push((tier, at, places) => {
    // Places count from 0, so 0, 1 and 2 get the higher prize. Tier and `at` in the key let
    // another fall pay again, while the same fall pays an account once.
    for (const [i, id] of places.entries())
      earn(id, 'wboss', i < BOSS_BEST ? WB_GEMS.top3 : WB_GEMS.any, `wboss:${tier}:${at}`);
  });

  // Buying

  /** What a city has made of its gems; the rest comes back, and the use with it when it refused. */
  async function settle({ id, account, item, value, paid, period, n }: Purchase): Promise<void> {
    const answer = await play.sureOf(account, '_gem', n);
    play.together(() => {
      // Deleting the row decides who settles: if it is gone already, nothing is given back a
      // second time.
      if (!endOrder.run(id).changes) return;
      // Capped at what was paid, so a refund is never negative: of 100 paid and 70 used, 30 come
      // back. A refusal is a string and counts as 0 used.
      const used = typeof answer === 'object' && answer ? Math.min(paid, answer.used) : 0;
      if (paid > used) book(account, 'refund', paid - used);
      if (typeof answer === 'string') use.run(account, item, period, -1);
      else if (item === 'builder') hire.run(account, value);
    });
  }
  // Nobody waits for this. If it fails before the row is deleted, the error is reported and the
  // order stays in the table for the next start.
  const settleSoon = (order: Purchase): void =>
    void settle(order).catch((error) => complain(`Gems of ${order.account}`, error));

  /** Charge, use and order are one: none of them is ever there without the others. */
  function buy(account: number, w: 0 | 1, item: GemSpend, value: number, paid: number, now: number): void {
    const period = periodOf(item, now);
    const order = play.together(() => {
      // The row must come first, since its id travels in the order to the city. The number that
      // `play.order` answers is then written back, and `settle` asks for the result by it.
      const id = Number(addOrder.run(account, item, value, paid, period).lastInsertRowid);
      const n = play.order(account, w, '_gem', { id, kind: item, value, paid });
      numberOrder.run(n, id);
      use.run(account, item, period, 1);
      book(account, item, -paid);
      return { id, account, item, value, paid, period, n };
    });
    // Follows the transaction, because it waits for the city, which can take longer than a
    // transaction may stay open.
    settleSoon(order);
  }

  function buyWrit(account: number, item: 'm50' | 'm30', now: number): string {
    const { n, [item]: held } = purseOf(account);
    const { cost } = GEM_PRICES[item];
    if (n < cost) return 'gems';
    if (held >= BAG_MAX) return 'bagFull';
    // Nothing is awaited since the checks above, so balance and bag are still what they were.
    play.together(() => {
      use.run(account, item, periodOf(item, now), 1);
      book(account, item, -cost);
      pack[item].run(1, account);
    });
    return '';
  }

  const gemSpend: Operation<'gemSpend'> = async (who, { item, w, arg, max }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`gems ${who.id}`, CALLS)) return { err: 'rate' };
    const kind = String(item);
    const writ = isBagItem(kind);
    const city = w === 1 ? 1 : 0;
    if (!writ && !isGemSpend(kind)) return { err: 'fail' };
    if (!play.present(who.id)) return { err: 'offline' };
    const now = Date.now();
    // Spares the city a question when the limit is reached already; the same test comes again
    // after the wait.
    if (spent(who.id, kind, now)) return { err: 'limit' };
    if (writ) {
      const err = buyWrit(who.id, kind, now);
      return err ? { err } : {};
    }
    // Anything but a safe integer becomes 0, and so does a negative one: 2.5 and -3 both give 0.
    const place = Number.isSafeInteger(arg) ? Math.max(0, Number(arg)) : 0;
    const price = gemCost(kind, place, Number(max));
    // `max` comes from the request and may turn into NaN, so the price is checked for being a
    // whole, positive number before anything is charged.
    if (!(Number.isSafeInteger(price) && price > 0 && price <= PRICE_MAX)) return { err: 'fail' };
    const err = await play.look(who.id, { about: 'purchase', w: city, item: kind, arg: place, now });
    // The city was asked in the meantime: what it costs must still be there.
    if (err || err === null) return { err: err ?? 'offline' };
    if (purseOf(who.id).n < price) return { err: 'gems' };
    // Another purchase may have taken the last use during the wait. `now` is still that of the
    // request, so this reads the same period that `buy` books, even across midnight.
    if (spent(who.id, kind, now)) return { err: 'limit' };
    buy(who.id, city, kind, kind === 'builder' ? now + BUILDER_DAYS_MS : place, price, now);
    return {};
  };

  // Runs without an await, so what it checks still holds when it charges.
  const gemHurry: Operation<'gemHurry'> = (who, { key, how, cost }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`gems ${who.id}`, CALLS)) return { err: 'rate' };
    if (how !== 'm50' && how !== 'm30' && how !== 'gem') return { err: 'fail' };
    const now = Date.now();
    const road = roads(who.id, String(key));
    if (!road) return { err: 'hurry' };
    if (spent(who.id, 'hurry', now)) return { err: 'limit' };
    const { n, ...bag } = purseOf(who.id);
    if (how !== 'gem' && bag[how] < 1) return { err: 'bag' };
    const quote = hurryQuote(road.end - now, how, road.hostile);
    if (!quote) return { err: 'hurryMin' };
    // The quote may have risen by one gem since the lord saw it: shown 10, he pays 11 but not 12.
    // A missing `cost` becomes NaN and is refused.
    if (!(quote.cost <= Number(cost) + 1)) return { err: 'price' };
    if (n < quote.cost) return { err: 'gems' };
    play.together(() => {
      use.run(who.id, 'hurry', periodOf('hurry', now), 1);
      if (how === 'gem') book(who.id, 'hurry', -quote.cost);
      else pack[how].run(-1, who.id);
      // Takes a point in time, not a duration: with 60,000 ms left, the party ends one minute from
      // now. It belongs with the charge, so that neither happens alone.
      road.hasten(now + quote.left);
      // A writ doesn't go through `book`, which would have sent the new record.
      changed(who.id);
    });
    return {};
  };

  const clock = every(BUILDERS_MS, 'The hired builders', () => {
    const now = Date.now();
    for (const { account } of retired.all(now) as { account: number }[]) {
      play.together(() => {
        // Both use the same `now` as the query, so the rows deleted are those the city is told
        // about. Several builders of one lord that end together share one order.
        retire.run(account, now);
        play.order(account, 0, '_xbEnd', { time: now });
      });
    }
  });
  // What was bought before the server stopped.
  for (const order of db.prepare('SELECT * FROM gem_orders').all() as Purchase[]) settleSoon(order);

  const gemInfo: Operation<'gemInfo'> = (who) => (who ? recordOf(who.id) : { err: 'auth' });
  return { operations: { gemInfo, gemSpend, gemHurry }, tell, earn, close: () => clearInterval(clock) };
}
