/*
 * Each change of a lord's coins writes a row in the log and moves his balance within one
 * `play.together`, and `told` then lets him know. The key of a log row is unique for an account,
 * which stops an earning from being paid twice; spending and buying make a random key instead. A
 * bought item goes out as a gift or is asked of the city as a due, and a refused due comes back to
 * the handler here.
 */
import { randomUUID } from 'node:crypto';
import { ALLY_SHOP } from '../../../src/core/calendar';
import type { Reward } from '../../../src/core/types/city';
import type { Operation } from '../../http';
import { statements } from '../../statements';
import { allowed, CALLS } from '../attempts';
import { openBought, periodOf } from '../bought';
import type { AllyDesk } from './desk';

/** Alliance Coins: a lord keeps them whatever becomes of his alliance. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS ally_coins (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS ally_coin_log (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    /* What they were for: each is paid once. */
    key TEXT NOT NULL,
    change INTEGER NOT NULL,
    time INTEGER NOT NULL,
    UNIQUE (account, key)
  );
`;
type Item = (typeof ALLY_SHOP)[number];

/**
 * An item listed here is handed over as a gift; one that is missing is asked of the city in `buy`.
 */
const GIFTS: Readonly<Partial<Record<Item['id'], Reward>>> = {
  ley: { goods: { ley: 1 } },
  h6: { h6: 1 },
  chest: { chest: 1 },
};

export interface Coins {
  /** False when that has been paid before. */
  earn(account: number, n: number, key: string): boolean;
  /** He has been paid for it already. */
  had(account: number, key: string): boolean;
  /** False when the lord hasn't got as many. */
  spend(account: number, n: number, what: string): boolean;
  record(account: number): { readonly n: number; readonly used: Readonly<Record<string, number>> };
  readonly buy: Operation<'akceOp'>;
}

export function openCoins({ db, play, gifts, dues, told }: AllyDesk): Coins {
  db.exec(SCHEMA);
  const { any, change, insert, number } = statements(db);
  const held = number('SELECT n FROM ally_coins WHERE account = ?');
  // The first change makes the row, later ones add to it: 50 held and -20 leave 30. Nothing here
  // stops a balance below 0, so whoever takes coins checks `held` first.
  const add = change('INSERT INTO ally_coins (account, n) VALUES (?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n');
  const book = 'INSERT INTO ally_coin_log (account, key, change, time) VALUES (?, ?, ?, ?)';
  const note = insert(book);
  const noteOnce = change(`${book} ON CONFLICT DO NOTHING`);
  const bought = openBought(db, 'ally_buys', ALLY_SHOP);

  const earn: Coins['earn'] = (account, n, key) =>
    play.together(() => {
      // The log decides: a key that is there already changes no row, and the balance isn't
      // touched.
      if (!noteOnce(account, key, n, Date.now())) return false;
      add(account, n);
      told(account);
      return true;
    });

  const spend: Coins['spend'] = (account, n, what) =>
    play.together(() => {
      if (held(account) < n) return false;
      // The random part lets a lord spend on the same thing again without breaking the unique key.
      note(account, `${what}:${randomUUID()}`, -n, Date.now());
      add(account, -n);
      told(account);
      return true;
    });

  /** The city has refused a look that it has, or gear that nobody can wear: coins and use come back. */
  dues.on('akce', (account, what, answer) => {
    if (typeof answer !== 'string') return;
    // The period is the one of the purchase, so a refusal that comes after the next has begun
    // still lowers the right count.
    bought.add(account, String(what['item']), String(what['period']), -1);
    earn(account, Number(what['cost']), `back:${what['id']}`);
  });

  const buy: Coins['buy'] = (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`ally ${who.id}`, CALLS)) return { err: 'rate' };
    const item = ALLY_SHOP.find(({ id }) => id === args.item);
    if (!item) return { err: 'bad' };
    if ((bought.of(who.id, Date.now())[item.id] ?? 0) >= item.lim) return { err: 'limit' };
    if (held(who.id) < item.cost) return { err: 'akce' };
    const period = periodOf(item, Date.now());
    play.together(() => {
      // The number of this log row names the purchase: it is in the key of the gift, and in the
      // `back:` key under which a refusal returns the coins.
      const id = note(who.id, `buy:${randomUUID()}`, -item.cost, Date.now());
      add(who.id, -item.cost);
      bought.add(who.id, item.id, period, 1);
      const gift = GIFTS[item.id];
      if (gift) gifts.give(who.id, `akce:${id}`, gift);
      else {
        // All that the refusal handler needs to undo the purchase travels with the due, cost
        // included, so a later change of price doesn't alter what comes back.
        const what = { id, item: item.id, period, cost: item.cost };
        void dues.ask(who.id, 'akce', what, { w: 0, name: '_akce', args: { kind: item.id } });
      }
    });
    told(who.id);
    return {};
  };

  const had = any('SELECT 1 FROM ally_coin_log WHERE account = ? AND key = ?');
  return { earn, had, spend, buy, record: (account) => ({ n: held(account), used: bought.of(account, Date.now()) }) };
}
