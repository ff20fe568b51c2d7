import type { Database } from '../../database';
import type { Play } from '../play';

/** Heroes who fell abroad can't be raised for a while; their cities are told when that is over. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS fallen_abroad (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
`;

export interface Fallen {
  add(account: number, until: number): void;
  tick(now: number): void;
}

export function openFallen(db: Database, play: Play): Fallen {
  db.exec(SCHEMA);
  const add = db.prepare('INSERT INTO fallen_abroad (account, until) VALUES (?, ?)');
  const due = db.prepare('SELECT DISTINCT account FROM fallen_abroad WHERE until <= ?');
  const remove = db.prepare('DELETE FROM fallen_abroad WHERE account = ? AND until <= ?');
  return {
    add: (account, until) => void add.run(account, until),
    tick: (now) => {
      for (const { account } of due.all(now) as { account: number }[]) {
        db.transaction(() => {
          play.order(account, 0, '_unlock', { now });
          remove.run(account, now);
        })();
      }
    },
  };
}
