import { WEEK_MS } from '../../../src/core/spans';
import { OUTCAST_MS } from '../../../src/game/online/alliance';
import type { AllianceRole, AllianceState } from '../../../src/net/records/alliance';
import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';
import { sweep } from '../sweeps';

/** Who belongs to which alliance. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS alliances (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    tag TEXT NOT NULL UNIQUE,
    name TEXT NOT NULL,
    /* The name without large letters: two that differ in nothing else are the same. */
    fold TEXT NOT NULL UNIQUE,
    made INTEGER NOT NULL,
    level INTEGER NOT NULL DEFAULT 1,
    xp INTEGER NOT NULL DEFAULT 0,
    about TEXT NOT NULL DEFAULT '',
    /* Castle that applicants need. */
    req INTEGER NOT NULL DEFAULT 0,
    rules TEXT NOT NULL DEFAULT '',
    rulesBy TEXT,
    rulesAt INTEGER,
    /* Line of the chat that stands above it, as JSON. */
    pin TEXT
  );
  CREATE TABLE IF NOT EXISTS members (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    role TEXT NOT NULL,
    joined INTEGER NOT NULL,
    /* What he has done for it. */
    points INTEGER NOT NULL DEFAULT 0,
    /* Whoever is taken back doesn't read what was said of him meanwhile. */
    reads INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS members_of ON members (ally);
  /* Whom an alliance has thrown out lately, or who has left it, and since when he had been there. */
  CREATE TABLE IF NOT EXISTS ally_outcasts (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    joined INTEGER NOT NULL,
    time INTEGER NOT NULL,
    /* The name of whoever did it. */
    who TEXT,
    /* 1 if he has left by himself: he has no part in anything there. */
    gone INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (ally, account)
  ) WITHOUT ROWID;
`;

export interface Alliance {
  readonly id: number;
  readonly tag: string;
  readonly name: string;
  readonly made: number;
  readonly level: number;
  readonly xp: number;
  readonly about: string;
  readonly req: number;
  readonly rules: string;
  readonly rulesBy: string | null;
  readonly rulesAt: number | null;
  readonly pin: string | null;
}

export interface Member {
  readonly id: number;
  readonly name: string;
  readonly ally: number;
  readonly role: AllianceRole;
  readonly joined: number;
  readonly points: number;
  /** He reads the chat from then on. */
  readonly reads: number;
}

export const isStaff = ({ role }: Pick<Member, 'role'>): boolean => role !== 'member';

export interface Members {
  of(account: number): Member | null;
  alliance(id: number): Alliance | null;
  alliances(): Alliance[];
  /** The oldest first. */
  list(ally: number): readonly Member[];
  count(ally: number): number;
  /**
   * Who has a part in what an alliance wins now, and since when he has been there: its members, and whoever was thrown out
   * just before. All prizes and shares ask here. Where newcomers wait `waitMs` for their part, outcasts keep theirs for as
   * long: so each has one, wherever he goes.
   */
  sharers(ally: number, waitMs?: number): ReadonlyMap<number, number>;
  /** When a lord was last there who has come back within a week; 0 for who never left. */
  leftAt(account: number, ally: number): number;
  /** Members who were there at a time, and all who have come back lately. */
  since(ally: number, time: number): number[];
  thrownOut(account: number): AllianceState['out'];
}

/** A look at how all stands asks the same a dozen times: until something is written the answer stays. */
function keptUntilWritten<T>(db: Database, ask: (id: number) => T): (id: number) => T {
  const written = statements(db).number('SELECT total_changes()');
  const known = new Map<number, T>();
  let at = -1;
  return (id) => {
    // What is written here may still be undone.
    if (db.inTransaction) return ask(id);
    const now = written();
    if (now !== at) known.clear();
    at = now;
    const answer = known.get(id) ?? ask(id);
    known.set(id, answer);
    return answer;
  };
}

export function openMembers(db: Database): Members {
  db.exec(SCHEMA);
  addColumn(db, 'ally_outcasts', 'who TEXT');
  addColumn(db, 'ally_outcasts', 'gone INTEGER NOT NULL DEFAULT 0');
  addColumn(db, 'members', 'reads INTEGER NOT NULL DEFAULT 0', 'joined');
  const member = `SELECT id, name, ally, role, joined, points, reads FROM members JOIN accounts ON id = account`;
  const { one, all, number, numbers } = statements(db);
  const of = one<Member>(`${member} WHERE account = ?`);
  const alliance = one<Alliance>('SELECT * FROM alliances WHERE id = ?');
  sweep(db, 'DELETE FROM ally_outcasts WHERE time < ?', () => Date.now() - WEEK_MS);
  const sharers = all<Pick<Member, 'id' | 'joined'>>(
    // Whoever is taken back has no less than if he had stayed out.
    `SELECT account AS id, min(joined) AS joined FROM (
       SELECT account, joined FROM members WHERE ally = ?1
       UNION ALL SELECT account, joined FROM ally_outcasts WHERE ally = ?1 AND time > ?2 AND gone = 0
     ) GROUP BY account`,
  );
  const leftAt = number('SELECT time FROM ally_outcasts WHERE account = ? AND ally = ? AND time > ?');
  const since = numbers(
    `SELECT account FROM members WHERE ally = ?1
       AND (joined < ?2 OR account IN (SELECT account FROM ally_outcasts WHERE ally = ?1 AND time > ?3))`,
  );
  const thrownOut = one<NonNullable<AllianceState['out']>>(
    `SELECT ally, who AS "by", time AS at FROM ally_outcasts WHERE account = ? AND who IS NOT NULL ORDER BY time DESC LIMIT 1`,
  );
  return {
    of: (account) => of(account) ?? null,
    leftAt: (account, ally) => leftAt(account, ally, Date.now() - WEEK_MS),
    since: (ally, time) => since(ally, time, Date.now() - WEEK_MS),
    thrownOut,
    alliance: (id) => alliance(id) ?? null,
    alliances: all('SELECT * FROM alliances ORDER BY id'),
    list: keptUntilWritten(db, all<Member>(`${member} WHERE ally = ? ORDER BY joined, id`)),
    count: number('SELECT count(*) FROM members WHERE ally = ?'),
    sharers: (ally, waitMs = OUTCAST_MS) =>
      new Map(sharers(ally, Date.now() - waitMs).map(({ id, joined }) => [id, joined])),
  };
}
