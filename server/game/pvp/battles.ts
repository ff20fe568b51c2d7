import { DAY_MS } from '../../../src/core/spans';
import type { PvpTactic } from '../../../src/game/online/pvp';
import type { FieldEntry } from '../../../src/net/records/pvp';
import type { Database } from '../../database';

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
  readonly state: 'pay' | 'open' | 'live' | 'done' | 'void';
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

interface Signed {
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
  /** Those of an alliance that are to come or began later than that, the latest first. */
  ofAlly(ally: number, since: number): Battle[];
  inState(state: Battle['state']): Battle[];
  /** When an alliance last declared war; null if it never has. */
  lastCall(ally: number): number | null;
  setState(id: number, state: Battle['state']): void;
  /** The order that pays for it. */
  setOrder(id: number, n: number): void;
  setTactic(id: number, side: 'a' | 'b', tactic: PvpTactic): void;
  setTold(id: number, lines: number): void;
  begin(id: number, begun: Begun): void;
  drop(id: number): void;
  signed(id: number, ally: number): Signed[];
  /** Without heroes a lord withdraws. */
  sign(id: number, account: number, ally: number, heroes: readonly number[]): void;
  /** Whoever has signed up with both alliances fights for the first. */
  unite(id: number, other: number): void;
}

export function openBattles(db: Database): Battles {
  db.exec(SCHEMA);
  db.prepare("DELETE FROM battles WHERE state IN ('done', 'void') AND at < ?").run(Date.now() - KEPT_MS);
  const one = db.prepare('SELECT * FROM battles WHERE id = ?');
  const open = db.prepare(
    'INSERT INTO battles (kind, hill, a, b, at, state, time, by, payer) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)',
  );
  const ofWeek = db.prepare("SELECT * FROM battles WHERE kind = 'week' AND a = ? AND at = ? AND state = 'open'");
  const ofAlly = db.prepare(
    "SELECT * FROM battles WHERE (a = ?1 OR b = ?1) AND state IN ('open', 'live', 'done') AND at > ?2 ORDER BY at DESC",
  );
  const inState = db.prepare('SELECT * FROM battles WHERE state = ? ORDER BY at, id');
  const lastCall = db.prepare(
    "SELECT max(time) AS time FROM battles WHERE a = ? AND kind <> 'week' AND state <> 'void'",
  );
  const setState = db.prepare('UPDATE battles SET state = ? WHERE id = ?');
  const setOrder = db.prepare('UPDATE battles SET n = ? WHERE id = ?');
  const setTactic = {
    a: db.prepare('UPDATE battles SET tacA = ? WHERE id = ?'),
    b: db.prepare('UPDATE battles SET tacB = ? WHERE id = ?'),
  };
  const setTold = db.prepare('UPDATE battles SET told = ? WHERE id = ?');
  const begin = db.prepare(
    "UPDATE battles SET state = 'live', b = ?, input = ?, own = ?, story = ?, won = ?, end = ? WHERE id = ?",
  );
  const drop = db.prepare('DELETE FROM battles WHERE id = ?');
  const signed = db.prepare('SELECT account, ally, heroes FROM battle_heroes WHERE battle = ? AND ally = ?');
  const sign = db.prepare('INSERT OR REPLACE INTO battle_heroes (battle, account, ally, heroes) VALUES (?, ?, ?, ?)');
  const unite = db.prepare('UPDATE OR IGNORE battle_heroes SET battle = ? WHERE battle = ?');
  const withdraw = db.prepare('DELETE FROM battle_heroes WHERE battle = ? AND account = ?');

  return {
    get: (id) => (Number.isSafeInteger(id) ? (one.get(id) as Battle | undefined) : undefined),
    open({ kind, hill, a, b, at, state, by, payer }) {
      const { lastInsertRowid } = open.run(kind, hill, a, b, at, state, Date.now(), by, payer);
      return one.get(lastInsertRowid) as Battle;
    },
    ofWeek: (...row) => ofWeek.get(...row) as Battle | undefined,
    ofAlly: (...row) => ofAlly.all(...row) as Battle[],
    inState: (state) => inState.all(state) as Battle[],
    lastCall: (ally) => (lastCall.get(ally) as { time: number | null }).time,
    setState: (id, state) => void setState.run(state, id),
    setOrder: (id, n) => void setOrder.run(n, id),
    setTactic: (id, side, tactic) => void setTactic[side].run(tactic, id),
    setTold: (id, lines) => void setTold.run(lines, id),
    begin: (id, { b, input, own, story, won, end }) => void begin.run(b, input, own, story, won, end, id),
    drop: (id) => void drop.run(id),
    signed: (id, ally) =>
      (signed.all(id, ally) as (Omit<Signed, 'heroes'> & { heroes: string })[]).map((row) => ({
        ...row,
        heroes: JSON.parse(row.heroes) as number[],
      })),
    sign(id, account, ally, heroes) {
      if (heroes.length) sign.run(id, account, ally, JSON.stringify(heroes));
      else withdraw.run(id, account);
    },
    unite: (...pair) => void unite.run(...pair),
  };
}
