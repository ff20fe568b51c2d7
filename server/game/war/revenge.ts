import { DAY_MS } from '../../../src/core/spans';
import {
  LOOTED_MS,
  NEMESIS_MS,
  PERK,
  REVENGE_FAME,
  REVENGE_SHIELD_MS,
  SHOWDOWN_FAME,
  SPOILS,
} from '../../../src/game/online/war';
import { statements } from '../../statements';
import { attempt } from '../faults';
import type { WarDesk } from './desk';

/** What lords owe each other: rights of revenge, arch-enemies, and the banners of the beaten on the winners' walls. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS rights (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    foe INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL,
    PRIMARY KEY (account, foe)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS banners (
    holder INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    loser INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL,
    PRIMARY KEY (holder, loser)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS showdowns (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL
  );
`;
const RIGHT_MS = DAY_MS;

interface Banner {
  readonly id: number;
  readonly name: string;
  readonly until: number;
}
interface Nemesis {
  readonly id: number;
  readonly name: string;
  readonly n: number;
}

interface Verdict {
  readonly perk: number;
  readonly fame: number;
  /** Until when the beaten lord may take revenge. */
  readonly right: number;
  readonly shield: number;
}

export interface Revenge {
  rights(account: number, now: number): { readonly foe: number; readonly until: number }[];
  wall(account: number, now: number): Banner[];
  nemesis(account: number, now: number): Nemesis | undefined;
  showdowns(account: number): number;
  /** For how long whoever is looted by that lord is left alone; `sent`: when he sent his party, since a right may end on its way. */
  peace(account: number, foe: number, sent: number): number;
  /** A lord has looted another: settles what was open between them, and opens the next account. */
  won(account: number, foe: number, fame: number, now: number, sent?: number): Verdict;
  /** He was beaten off: the right is used up all the same. */
  lost(account: number, foe: number): void;
  tick(now: number): void;
}

export function openRevenge({
  db,
  world,
}: {
  readonly db: WarDesk['db'];
  readonly world: Pick<WarDesk['world'], 'settleLand'>;
}): Revenge {
  db.exec(SCHEMA);
  const { change, one, all, number } = statements(db);
  const rights = all<ReturnType<Revenge['rights']>[number]>(
    'SELECT foe, until FROM rights WHERE account = ? AND until > ?',
  );
  const grant = change('INSERT OR REPLACE INTO rights (account, foe, until) VALUES (?, ?, ?)');
  const use = change('DELETE FROM rights WHERE account = ? AND foe = ?');
  const hang = change('INSERT OR REPLACE INTO banners (holder, loser, until) VALUES (?, ?, ?)');
  const takeDown = change('DELETE FROM banners WHERE holder = ? AND loser = ?');
  const fallen = change('DELETE FROM banners WHERE until <= ?');
  const mostWins = one<Nemesis>(
    `SELECT accounts.id, name, count(*) AS n FROM war_reports JOIN accounts ON accounts.id = brief ->> 'foeId'
     WHERE account = ? AND time > ? AND brief ->> 'side' = 'def' AND brief ->> 'won' = 1
     GROUP BY accounts.id ORDER BY n DESC, max(time) DESC LIMIT 1`,
  );
  const showdown = change('INSERT INTO showdowns (account, n) VALUES (?, 1) ON CONFLICT DO UPDATE SET n = n + 1');
  const avenges = (account: number, foe: number, sent: number): boolean =>
    rights(account, sent).some((right) => right.foe === foe);
  const peace: Revenge['peace'] = (...raid) => (avenges(...raid) ? REVENGE_SHIELD_MS : LOOTED_MS);
  const nemesis: Revenge['nemesis'] = (account, now) => mostWins(account, now - NEMESIS_MS);

  return {
    rights,
    wall: all(
      `SELECT loser AS id, name, until FROM banners JOIN accounts ON id = loser
       WHERE holder = ? AND until > ? ORDER BY until DESC LIMIT ${SPOILS.most}`,
    ),
    nemesis,
    peace,
    showdowns: number('SELECT n FROM showdowns WHERE account = ?'),
    won(account, foe, fame, now, sent = now) {
      const avenged = avenges(account, foe, sent);
      const shield = now + peace(account, foe, sent);
      const duel = nemesis(account, now)?.id === foe;
      const retaken = takeDown(foe, account);
      use(account, foe);
      if (duel) showdown(account);
      hang(account, foe, now + SPOILS.ms);
      grant(foe, account, now + RIGHT_MS);
      // Borders follow the banners.
      setImmediate(() => attempt('The borders', world.settleLand));
      return {
        perk: (avenged ? PERK.revenge : 0) + (duel ? PERK.showdown : 0) + (retaken ? PERK.retaken : 0),
        fame: fame * (avenged ? REVENGE_FAME : 1) + (duel ? SHOWDOWN_FAME : 0),
        right: now + RIGHT_MS,
        shield,
      };
    },
    lost: use,
    tick(now) {
      if (fallen(now)) world.settleLand();
    },
  };
}
