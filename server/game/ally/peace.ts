import { DAY_MS } from '../../../src/core/spans';
import type { Database } from '../../database';
import type { Operation, Operations } from '../../http';
import { statements } from '../../statements';
import { allowed, CALLS } from '../attempts';
import type { Play } from '../play';

/** Lords who want to hear nothing of each other, and those whom the server's owner has silenced. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS blocks (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    other INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    PRIMARY KEY (account, other)
  ) WITHOUT ROWID;
  /* Filled by the server's owner alone: a crowd could abuse it. */
  CREATE TABLE IF NOT EXISTS mutes (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS reports (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    about INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    reason TEXT NOT NULL,
    time INTEGER NOT NULL,
    /* What he wrote last, as JSON. */
    lines TEXT NOT NULL
  );
`;
const REASONS: readonly unknown[] = ['abuse', 'harass', 'hate', 'spam', 'other'];
const REPORTS_A_DAY = 5;

export interface Peace extends Operations<'blockUser' | 'reportUser'> {
  blocks(account: number, other: number): boolean;
  blocked(account: number): { readonly id: number; readonly name: string }[];
  /** Until when he may not write; 0 when he may. */
  muted(account: number): number;
  /** For whoever runs the server; 0 lets him write again. His page hears of it. */
  mute(account: number, until: number): void;
  /** Called when one lord blocks another. */
  readonly onBlock: ((account: number, other: number) => void)[];
}

interface Neighbours {
  /** The last lines of one lord that another could read, the one that he reports before them. */
  linesOf(author: number, reader: number, line: number): unknown[];
  changed(account: number): void;
}

export function openPeace(db: Database, play: Play, { linesOf, changed }: Neighbours): Peace {
  db.exec(SCHEMA);
  const { change, any, all, number, numbers } = statements(db);
  const block = change('INSERT INTO blocks (account, other) VALUES (?, ?) ON CONFLICT DO NOTHING');
  const unblock = change('DELETE FROM blocks WHERE account = ? AND other = ?');
  const muted = number('SELECT until FROM mutes WHERE account = ?');
  const mute = change('REPLACE INTO mutes (account, until) VALUES (?, ?)');
  const add = change('INSERT INTO reports (account, about, reason, time, lines) VALUES (?, ?, ?, ?, ?)');
  const lately = numbers('SELECT about FROM reports WHERE account = ? AND time > ?');

  const known = (user: unknown): user is number => Number.isSafeInteger(user) && !!play.accounts.byId(user as number);

  const onBlock: Peace['onBlock'] = [];
  const blockUser: Operation<'blockUser'> = (who, { user, on }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`ally ${who.id}`, CALLS)) return { err: 'rate' };
    if (!known(user)) return { err: 'nouser' };
    if (user === who.id) return { err: 'self' };
    if (on === true) {
      block(who.id, user);
      for (const told of onBlock) told(who.id, user);
    } else unblock(who.id, user);
    changed(who.id);
    return {};
  };

  const reportUser: Operation<'reportUser'> = (who, { user, reason, msg }) => {
    if (!who) return { err: 'auth' };
    if (!known(user) || user === who.id) return { err: 'nouser' };
    if (!REASONS.includes(reason)) return { err: 'bad' };
    const now = Date.now();
    const sent = lately(who.id, now - DAY_MS);
    if (sent.includes(user)) return { err: 'dup' };
    if (sent.length >= REPORTS_A_DAY) return { err: 'rate' };
    add(who.id, user, reason, now, JSON.stringify(linesOf(user, who.id, Number.isSafeInteger(msg) ? Number(msg) : 0)));
    return {};
  };

  return {
    blockUser,
    reportUser,
    onBlock,
    blocks: any('SELECT 1 FROM blocks WHERE account = ? AND other = ?'),
    blocked: all('SELECT id, name FROM blocks JOIN accounts ON id = other WHERE account = ? ORDER BY name'),
    muted(account) {
      const until = muted(account);
      return until > Date.now() ? until : 0;
    },
    mute(account, until) {
      mute(account, until);
      changed(account);
    },
  };
}
