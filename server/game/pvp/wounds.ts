import type { Database } from '../../database';
import { statements } from '../../statements';
import type { Play } from '../play';

/** Wounds end by the server's clock: it tells the cities when. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS wounds (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
`;

export interface Wounds {
  add(account: number, until: number): void;
  /** Heals what has healed by now. */
  tick(now: number): void;
}

export function openWounds(db: Database, play: Play): Wounds {
  db.exec(SCHEMA);
  const { change, numbers } = statements(db);
  const due = numbers('SELECT DISTINCT account FROM wounds WHERE until <= ?');
  const remove = change('DELETE FROM wounds WHERE account = ? AND until <= ?');
  return {
    add: change('INSERT INTO wounds (account, until) VALUES (?, ?)'),
    tick(now) {
      for (const account of due(now)) {
        play.apart(`The wounded of ${account}`, () => {
          play.order(account, 0, '_heal', { until: now });
          remove(account, now);
        });
      }
    },
  };
}
