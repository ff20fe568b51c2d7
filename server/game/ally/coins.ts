import { randomUUID } from 'node:crypto';
import { ALLY_SHOP, dayKey, weekStartKey } from '../../../src/core/calendar';
import type { Reward } from '../../../src/core/types/city';
import type { Operation } from '../../http';
import { allowed, CALLS } from '../attempts';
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
  CREATE TABLE IF NOT EXISTS ally_buys (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    item TEXT NOT NULL,
    /* The day, the week, or nothing for once and for all. */
    period TEXT NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (account, item, period)
  ) WITHOUT ROWID;
`;
type Item = (typeof ALLY_SHOP)[number];

const GIFTS: Readonly<Partial<Record<Item['id'], Reward>>> = {
  ley: { goods: { ley: 1 } },
  h6: { h6: 1 },
  chest: { chest: 1 },
};

export interface Coins {
  /** False when that has been paid before. */
  earn(account: number, n: number, key: string): boolean;
  /** False when the lord hasn't got as many. */
  spend(account: number, n: number, what: string): boolean;
  record(account: number): { readonly n: number; readonly used: Readonly<Record<string, number>> };
  readonly buy: Operation<'akceOp'>;
}

export function openCoins({ db, play, gifts, dues, told }: AllyDesk): Coins {
  db.exec(SCHEMA);
  const purse = db.prepare('SELECT n FROM ally_coins WHERE account = ?');
  const change = db.prepare(
    'INSERT INTO ally_coins (account, n) VALUES (?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n',
  );
  const note = db.prepare(
    'INSERT INTO ally_coin_log (account, key, change, time) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const uses = db.prepare('SELECT item, period, n FROM ally_buys WHERE account = ?');
  const use = db.prepare(
    'INSERT INTO ally_buys (account, item, period, n) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n',
  );

  const held = (account: number): number => (purse.get(account) as { n: number } | undefined)?.n ?? 0;
  function periodOf({ per }: Item): string {
    const day = dayKey(Date.now());
    return per === 'day' ? day : per === 'week' ? weekStartKey(day) : '';
  }
  function usedOf(account: number): Record<string, number> {
    const rows = uses.all(account) as { item: string; period: string; n: number }[];
    const now = ALLY_SHOP.map((item) => [item.id, periodOf(item)] as const);
    return Object.fromEntries(
      now.map(([id, period]) => [id, rows.find((row) => row.item === id && row.period === period)?.n ?? 0]),
    );
  }

  const earn: Coins['earn'] = (account, n, key) =>
    play.together(() => {
      if (!note.run(account, key, n, Date.now()).changes) return false;
      change.run(account, n);
      told(account);
      return true;
    });

  const spend: Coins['spend'] = (account, n, what) =>
    play.together(() => {
      if (held(account) < n) return false;
      note.run(account, `${what}:${randomUUID()}`, -n, Date.now());
      change.run(account, -n);
      told(account);
      return true;
    });

  /** The city has refused a look that it has, or gear that nobody can wear: coins and use come back. */
  dues.on('akce', (account, what, answer) => {
    if (typeof answer !== 'string') return;
    use.run(account, String(what['item']), String(what['period']), -1);
    earn(account, Number(what['cost']), `back:${what['id']}`);
  });

  const buy: Coins['buy'] = (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`ally ${who.id}`, CALLS)) return { err: 'wait' };
    const item = ALLY_SHOP.find(({ id }) => id === args.item);
    if (!item) return { err: 'bad' };
    if ((usedOf(who.id)[item.id] ?? 0) >= item.lim) return { err: 'limit' };
    if (held(who.id) < item.cost) return { err: 'akce' };
    const period = periodOf(item);
    play.together(() => {
      const id = Number(note.run(who.id, `buy:${randomUUID()}`, -item.cost, Date.now()).lastInsertRowid);
      change.run(who.id, -item.cost);
      use.run(who.id, item.id, period, 1);
      const gift = GIFTS[item.id];
      if (gift) gifts.give(who.id, `akce:${id}`, gift);
      else {
        const what = { id, item: item.id, period, cost: item.cost };
        dues.ask(who.id, 'akce', what, { w: 0, name: '_akce', args: { kind: item.id } });
      }
    });
    told(who.id);
    return {};
  };

  return { earn, spend, buy, record: (account) => ({ n: held(account), used: usedOf(account) }) };
}
