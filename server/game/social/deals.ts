import { dayKey } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import type { DealState } from '../../../src/net/records/market';
import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';
import type { HeroOnSale } from '../rules/jobs';

/** Heroes who change their lords, as the server keeps them. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS deals (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    /* Either may leave the game before the deal is over. */
    seller INTEGER NOT NULL,
    buyer INTEGER NOT NULL,
    w INTEGER NOT NULL,
    hid INTEGER NOT NULL,
    price INTEGER NOT NULL,
    counter INTEGER NOT NULL DEFAULT 0,
    state TEXT NOT NULL,
    /* When the deal goes on by itself. */
    due INTEGER NOT NULL,
    /* Until when the seller may answer. */
    until INTEGER NOT NULL DEFAULT 0,
    /* Number of the order whose answer it waits for. */
    n INTEGER NOT NULL DEFAULT 0,
    time INTEGER NOT NULL,
    /* What the market knows of the hero, and his whole record while he is on the road. */
    hero TEXT NOT NULL,
    record TEXT,
    /*
     * Who has begun a New Age since: 1 the buyer, 2 the seller, 3 both. Gold goes with the old age, also what is yet to
     * come, and great heroes would come to a new city.
     */
    lapsed INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS deals_due ON deals (due) WHERE state NOT IN ('done', 'kept', 'void');
  CREATE INDEX IF NOT EXISTS deals_from ON deals (seller);
  CREATE INDEX IF NOT EXISTS deals_to ON deals (buyer);
`;
const OVER: readonly DealState[] = ['done', 'kept', 'void'];
const IS_OVER = `state IN (${OVER.map((state) => `'${state}'`).join(', ')})`;

export interface Deal {
  readonly id: number;
  readonly seller: number;
  readonly buyer: number;
  readonly w: 0 | 1;
  readonly hid: number;
  readonly price: number;
  readonly counter: number;
  readonly state: DealState;
  readonly due: number;
  readonly until: number;
  readonly n: number;
  /** What the market knows of the hero. */
  readonly hero: HeroOnSale;
  /** All of him, while he is on the road. */
  readonly record: string | null;
  /** Who has begun a New Age since: 1 the buyer, 2 the seller, 3 both. */
  readonly lapsed: number;
}
type Change = Partial<Pick<Deal, 'state' | 'due' | 'until' | 'counter' | 'record'>>;

export interface Deals {
  get(id: number): Deal | undefined;
  /** The first step of it is due at once. */
  open(deal: Pick<Deal, 'seller' | 'buyer' | 'w' | 'hid' | 'price' | 'hero'>): number;
  /** What is written with the next state; the deal goes on at once unless it says when. */
  turn(deal: Deal, to: Change): void;
  /** The order whose answer it waits for. */
  setOrder(id: number, n: number): void;
  due(now: number): number[];
  /** Deals with somebody who has left the game wait for nothing more, nor do bids of an earlier age. */
  hasten(now: number): void;
  /** A lord has begun a New Age: his bids and sales were the old one's. */
  lapse(account: number): void;
  isOver(deal: Deal): boolean;
  /** Somebody is buying that hero. */
  isTaken(seller: number, w: 0 | 1, hid: number): boolean;
  /** How many deals of a lord are open. */
  openFor(seller: number): number;
  openBy(buyer: number): number;
  soldToday(seller: number): number;
  /** A lord's deals since then, the latest first. */
  of(account: number, since: number): Deal[];
}

export function openDeals(db: Database): Deals {
  db.exec(SCHEMA);
  addColumn(db, 'deals', 'lapsed INTEGER NOT NULL DEFAULT 0');
  const { change, insert, any, one, all, number, numbers } = statements(db);
  type Row = Omit<Deal, 'hero'> & { readonly hero: string };
  const find = one<Row>('SELECT * FROM deals WHERE id = ?');
  const add = insert(
    `INSERT INTO deals (seller, buyer, w, hid, price, state, due, time, hero)
     VALUES (@seller, @buyer, @w, @hid, @price, 'lock', @now, @now, @hero)`,
  );
  const turn = change(
    `UPDATE deals SET state = @state, due = @due, until = @until, counter = @counter, record = @record, n = 0
     WHERE id = @id`,
  );
  const sold = numbers("SELECT time FROM deals WHERE seller = ? AND state = 'done' AND time > ?");
  const shown = all<Row>('SELECT * FROM deals WHERE (seller = ?1 OR buyer = ?1) AND time > ?2 ORDER BY id DESC');
  const read = (row: Row): Deal => ({ ...row, hero: JSON.parse(row.hero) as HeroOnSale });

  return {
    get(id) {
      const row = find(id);
      return row && read(row);
    },
    open: ({ hero, ...deal }) => add({ ...deal, hero: JSON.stringify(hero), now: Date.now() }),
    turn({ id, ...deal }, to) {
      const { state, due, until, counter, record } = { ...deal, due: Date.now(), ...to };
      turn({ id, state, due, until, counter, record });
    },
    setOrder: change('UPDATE deals SET n = ?2 WHERE id = ?1'),
    due: numbers(`SELECT id FROM deals WHERE NOT ${IS_OVER} AND due <= ? ORDER BY due`),
    hasten: change(
      `UPDATE deals SET due = ?1 WHERE NOT ${IS_OVER} AND due > ?1
       AND (lapsed > 0 OR seller NOT IN (SELECT id FROM accounts) OR buyer NOT IN (SELECT id FROM accounts))`,
    ),
    lapse: change(
      `UPDATE deals SET lapsed = lapsed | iif(buyer = ?1, 1, 2) WHERE (buyer = ?1 OR seller = ?1) AND NOT ${IS_OVER}`,
    ),
    isOver: ({ state }) => OVER.includes(state),
    isTaken: any(`SELECT 1 FROM deals WHERE seller = ? AND w = ? AND hid = ? AND NOT ${IS_OVER}`),
    openFor: number(`SELECT count(*) FROM deals WHERE seller = ? AND NOT ${IS_OVER}`),
    openBy: number(`SELECT count(*) FROM deals WHERE buyer = ? AND NOT ${IS_OVER}`),
    soldToday(seller) {
      const today = dayKey(Date.now());
      const since = Date.parse(`${today}T00:00:00Z`) - DAY_MS;
      return sold(seller, since).filter((time) => dayKey(time) === today).length;
    },
    of: (account, since) => shown(account, since).map(read),
  };
}
