/*
 * Keeps polls, their options and the votes in three tables, and offers the prepared queries on
 * them as plain methods. A poll is opened, gets its options, collects votes until its end and is
 * then given a winner. The rules on who may vote or add an option are left to the caller; what the
 * tables themselves ensure is one poll for a month and one vote of an account in a poll.
 */
import type { Database } from '../../database';
import { statements } from '../../statements';

/** What the lords vote on, and how they have voted. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS token_polls (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    kind TEXT NOT NULL,
    /* The month whose showcase is chosen. */
    month TEXT UNIQUE,
    q TEXT,
    ends INTEGER NOT NULL,
    /* Place of the option that won, once it is over. */
    win INTEGER,
    /* Lords may add motions. */
    propose INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS token_options (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    poll INTEGER NOT NULL REFERENCES token_polls ON DELETE CASCADE,
    text TEXT NOT NULL,
    by TEXT
  );
  CREATE TABLE IF NOT EXISTS token_votes (
    poll INTEGER NOT NULL REFERENCES token_polls ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    option INTEGER NOT NULL REFERENCES token_options ON DELETE CASCADE,
    weight REAL NOT NULL,
    PRIMARY KEY (poll, account)
  ) WITHOUT ROWID;
`;

export interface Poll {
  readonly id: number;
  readonly kind: string;
  /**
   * Null for a question that chooses no showcase; UNIQUE lets any number of such rows stand side
   * by side.
   */
  readonly month: string | null;
  readonly q: string | null;
  /**
   * The end itself is already over: uncounted takes ends <= now.
   */
  readonly ends: number;
  /**
   * Null until counted. 0 is a real result, the first option, so test for null and not for truth.
   */
  readonly win: number | null;
  readonly propose: number;
}

export interface PollOption {
  readonly id: number;
  readonly text: string;
  /** Whose motion it is. */
  readonly by: string | null;
}

export interface Vote {
  readonly account: number;
  /**
   * Id of the option, not its place as in win.
   */
  readonly option: number;
  readonly weight: number;
}

export interface PollStore {
  poll(id: number): Poll | undefined;
  ofMonth(month: string): Poll | undefined;
  /** Those that end after a moment, the last first. */
  endingAfter(time: number): Poll[];
  /** Those whose time is up and that have no winner yet. */
  uncounted(now: number): Poll[];
  /** Opens the one on the showcase of a month; answers its number. */
  open(month: string, ends: number): number;
  /**
   * Expects the place in the order that options gives.
   */
  count(poll: number, win: number): void;
  /**
   * Sorted by id, so a later motion goes to the end and the places before it stay the same.
   */
  options(poll: number): PollOption[];
  addOption(poll: number, text: string, by: string | null): void;
  votes(poll: number): Vote[];
  /** Takes the place of the lord's vote before. */
  cast(poll: number, account: number, option: number, weight: number): void;
}

export function openPollStore(db: Database): PollStore {
  // Creates just the tables that don't exist yet, and has to come before any query on them.
  db.exec(SCHEMA);
  const { change, insert, one, all } = statements(db);
  return {
    poll: one('SELECT * FROM token_polls WHERE id = ?'),
    ofMonth: one('SELECT * FROM token_polls WHERE month = ?'),
    endingAfter: all('SELECT * FROM token_polls WHERE ends > ? ORDER BY ends DESC, id'),
    uncounted: all('SELECT * FROM token_polls WHERE win IS NULL AND ends <= ?'),
    open: insert("INSERT INTO token_polls (kind, month, ends) VALUES ('vit', ?, ?)"),
    count: change('UPDATE token_polls SET win = ?2 WHERE id = ?1'),
    options: all('SELECT id, text, by FROM token_options WHERE poll = ? ORDER BY id'),
    addOption: change('INSERT INTO token_options (poll, text, by) VALUES (?, ?, ?)'),
    votes: all('SELECT account, option, weight FROM token_votes WHERE poll = ?'),
    cast: change('INSERT OR REPLACE INTO token_votes (poll, account, option, weight) VALUES (?, ?, ?, ?)'),
  };
}
