import { DAY_MS } from '../../../src/core/spans';
import type { PvpTactic } from '../../../src/game/online/pvp';
import type { FieldEntry } from '../../../src/net/records/pvp';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { sweep } from '../sweeps';

/** Battles between alliances as the server keeps them, and who has signed up for which. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS battles (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    kind TEXT NOT NULL,
    hill INTEGER NOT NULL,
    /* The alliances; 0 for none. */
    a INTEGER NOT NULL,
    b INTEGER NOT NULL,
    at INTEGER NOT NULL,
    state TEXT NOT NULL,
    tacA TEXT NOT NULL DEFAULT 'charge',
    tacB TEXT NOT NULL DEFAULT 'charge',
    time INTEGER NOT NULL,
    by TEXT,
    /* Who pays for the declaration, and the number of that order. */
    payer INTEGER NOT NULL DEFAULT 0,
    n INTEGER NOT NULL DEFAULT 0,
    /* Once it has begun: the battle, who sent whom, what is told of it and how much of that was. */
    input TEXT,
    own TEXT,
    story TEXT,
    told INTEGER NOT NULL DEFAULT 0,
    /* 1 when the first side wins, 2 when the second does, and when everybody learns of it. */
    won INTEGER NOT NULL DEFAULT 0,
    end INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS battle_heroes (
    battle INTEGER NOT NULL REFERENCES battles ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    heroes TEXT NOT NULL,
    PRIMARY KEY (battle, account)
  ) WITHOUT ROWID;
`;
const KEPT_MS = 30 * DAY_MS;

export interface Battle {
  readonly id: number;
  readonly kind: FieldEntry['kind'];
  readonly hill: number;
  readonly a: number;
  readonly b: number;
  readonly at: number;
  /**
   * `shun`: who had declared it didn't come; `lost`: others who wanted the same hill have beaten him on the way; `void`: it was
   * called off for another reason.
   */
  readonly state: 'pay' | 'open' | 'live' | 'done' | 'void' | 'shun' | 'lost';
  readonly tacA: PvpTactic;
  readonly tacB: PvpTactic;
  readonly time: number;
  readonly by: string | null;
  readonly payer: number;
  readonly n: number;
  readonly input: string | null;
  readonly own: string | null;
  readonly story: string | null;
  readonly told: number;
  readonly won: number;
  readonly end: number;
}

export interface Signed {
  readonly account: number;
  readonly ally: number;
  readonly heroes: readonly number[];
}

type Begun = Pick<Battle, 'b' | 'input' | 'own' | 'story' | 'won' | 'end'>;

export interface Battles {
  get(id: unknown): Battle | undefined;
  open(battle: Pick<Battle, 'kind' | 'hill' | 'a' | 'b' | 'at' | 'state' | 'by' | 'payer'>): Battle;
  /** An alliance's open battle of the week. */
  ofWeek(ally: number, at: number): Battle | undefined;
  /** Those of an alliance that are to come or were due later than that, the latest first; also where side `a` stayed away. */
  ofAlly(ally: number, since: number): Battle[];
  inState(state: Battle['state']): Battle[];
  /** Whom a lord has named for battles of his alliance that are to come. */
  awaited(account: number, ally: number): { readonly at: number; readonly heroes: readonly number[] }[];
  /** When an alliance last declared war, or stayed away from one that it had declared; null if it never has. */
  lastCall(ally: number): number | null;
  setState(id: number, state: Battle['state']): void;
  /** It begins later, since others are still at it. */
  postpone(id: number, at: number): void;
  /** Who is to be met there has changed; he has a tactic of his own. */
  setFoe(id: number, ally: number): void;
  /** The order that pays for it. */
  setOrder(id: number, n: number): void;
  setTactic(id: number, side: 'a' | 'b', tactic: PvpTactic): void;
  setTold(id: number, lines: number): void;
  /** From then on only who has really come stands among those who signed up: they are named after this. */
  begin(id: number, begun: Begun): void;
  drop(id: number): void;
  /** What he has paid for his wars, and whom he has named for battles, went with his old age: nothing of it comes back. */
  forfeit(account: number): void;
  signed(id: number, ally: number): Signed[];
  /** Without heroes a lord withdraws. */
  sign(id: number, account: number, ally: number, heroes: readonly number[]): void;
  /** All who have signed up for the second come to the first; whoever has for both stays with that. */
  unite(id: number, other: number): void;
}

export function openBattles(db: Database): Battles {
  db.exec(SCHEMA);
  const { change, insert, one, all } = statements(db);
  sweep(
    db,
    "DELETE FROM battles WHERE state IN ('done', 'void', 'shun', 'lost') AND at < ?",
    () => Date.now() - KEPT_MS,
  );
  const find = one<Battle>('SELECT * FROM battles WHERE id = ?');
  const add = insert(
    `INSERT INTO battles (kind, hill, a, b, at, state, time, by, payer)
     VALUES (@kind, @hill, @a, @b, @at, @state, @time, @by, @payer)`,
  );
  const lastCall = one<{ time: number | null }>(
    `SELECT max(iif(state = 'shun', at, time)) AS time FROM battles
     WHERE a = ? AND by IS NOT NULL AND state <> 'void'`,
  );
  const awaited = all<{ at: number; heroes: string }>(
    `SELECT at, heroes FROM battles JOIN battle_heroes ON battle = id
     WHERE state = 'open' AND account = ? AND ally = ?`,
  );
  const set = (what: string) => change(`UPDATE battles SET ${what} WHERE id = ?1`);
  const setTactic = { a: set('tacA = ?2'), b: set('tacB = ?2') };
  const begin = change(
    `UPDATE battles SET state = 'live', b = @b, input = @input, own = @own, story = @story, won = @won, end = @end
     WHERE id = @id`,
  );
  const signed = all<Omit<Signed, 'heroes'> & { heroes: string }>(
    'SELECT account, ally, heroes FROM battle_heroes WHERE battle = ? AND ally = ?',
  );
  const sign = change('INSERT OR REPLACE INTO battle_heroes (battle, account, ally, heroes) VALUES (?, ?, ?, ?)');
  const withdraw = change('DELETE FROM battle_heroes WHERE battle = ? AND account = ?');
  const withdrawAll = change('DELETE FROM battle_heroes WHERE battle = ?');
  const forfeitPay = change("UPDATE battles SET payer = 0 WHERE payer = ? AND state = 'open'");
  const forfeitHeroes = change(
    "DELETE FROM battle_heroes WHERE account = ? AND battle IN (SELECT id FROM battles WHERE state = 'open')",
  );
  const unite = change('UPDATE OR IGNORE battle_heroes SET battle = ? WHERE battle = ?');

  return {
    get: (id) => (Number.isSafeInteger(id) ? find(id) : undefined),
    open: (battle) => find(add({ ...battle, time: Date.now() })) as Battle,
    ofWeek: one("SELECT * FROM battles WHERE kind = 'week' AND a = ? AND at = ? AND state = 'open'"),
    ofAlly: all(
      "SELECT * FROM battles WHERE (a = ?1 OR b = ?1) AND state IN ('open', 'live', 'done', 'shun') AND at > ?2 ORDER BY at DESC",
    ),
    inState: all('SELECT * FROM battles WHERE state = ? ORDER BY at, id'),
    awaited: (...lord) => awaited(...lord).map(({ at, heroes }) => ({ at, heroes: JSON.parse(heroes) as number[] })),
    lastCall: (ally) => lastCall(ally)?.time ?? null,
    setState: set('state = ?2'),
    postpone: set('at = ?2'),
    setFoe: set("b = ?2, tacB = 'charge'"),
    setOrder: set('n = ?2'),
    setTactic: (id, side, tactic) => setTactic[side](id, tactic),
    setTold: set('told = ?2'),
    begin(id, begun) {
      begin({ ...begun, id });
      withdrawAll(id);
    },
    drop: change('DELETE FROM battles WHERE id = ?'),
    forfeit(account) {
      forfeitPay(account);
      forfeitHeroes(account);
    },
    signed: (id, ally) => signed(id, ally).map((row) => ({ ...row, heroes: JSON.parse(row.heroes) as number[] })),
    sign(id, account, ally, heroes) {
      if (heroes.length) sign(id, account, ally, JSON.stringify(heroes));
      else withdraw(id, account);
    },
    unite,
  };
}
