import type { Database } from '../database';
import type { Account } from '../http';
import { statements } from '../statements';
import type { Trip } from './war/trips';

/** All that the server's tables hold about a lord, for his own eyes. */

/** Passwords and sign-ins are told to nobody, and what a foe hides is to be found out in the game. */
const SECRETS: readonly string[] = ['pass', 'hash', 'defence', 'foes'];

type Row = Readonly<Record<string, unknown>>;

/** What the city that a party raids has ordered against it is stored with the party. */
const ownSide = (trip: string): string => JSON.stringify({ ...(JSON.parse(trip) as Trip), dtac: undefined });

const shown = ({ trip, ...row }: Row): Row => ({
  ...Object.fromEntries(
    // His city, the only thing that is stored packed, is told apart.
    Object.entries(row).filter(([name, value]) => !SECRETS.includes(name) && !(value instanceof Uint8Array)),
  ),
  ...(typeof trip === 'string' && { trip: ownSide(trip) }),
});

export function openOwnData(db: Database): (who: Account) => { account: Row; records: Record<string, readonly Row[]> } {
  // The first column that names an account is the one whose row it is; others are those whom it concerns.
  const { one, all } = statements(db);
  const ties = all<{ name: string; owner: string }>(
    `SELECT tables.name AS name, tie."from" AS owner
     FROM sqlite_schema AS tables, pragma_foreign_key_list(tables.name) AS tie, pragma_table_info(tables.name) AS own
     WHERE tables.type = 'table' AND tie."table" = 'accounts' AND own.name = tie."from"
     ORDER BY owner = 'account', own.cid DESC`,
  );
  return ({ id }) => {
    const owners = new Map(ties().map(({ name, owner }) => [name, owner]));
    const records: Record<string, readonly Row[]> = {};
    for (const [table, owner] of owners) {
      const rows = all<Row>(`SELECT * FROM ${table} WHERE ${owner} = ?`)(id);
      if (rows.length) records[table] = rows.map(shown);
    }
    // Deals outlast their lords, so they are tied to no account.
    records['deals'] = all<Row>('SELECT * FROM deals WHERE seller = ?1 OR buyer = ?1')(id);
    return { account: shown(one<Row>('SELECT * FROM accounts WHERE id = ?')(id) ?? {}), records };
  };
}
