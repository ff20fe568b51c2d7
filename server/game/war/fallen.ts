import type { Database } from '../../database';
import { statements } from '../../statements';
import type { Play } from '../play';

/** Heroes who fell abroad can't be raised for a while, others only nurse their wounds: their cities are told when that is over. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS fallen_abroad (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS hurt_abroad (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
`;

export interface Fallen {
  add(account: number, until: number): void;
  tick(now: number): void;
}

function openPatients(
  db: Database,
  play: Play,
  table: 'fallen_abroad' | 'hurt_abroad',
  release: (account: number, now: number) => void,
): Fallen {
  db.exec(SCHEMA);
  const { change, numbers } = statements(db);
  const due = numbers(`SELECT DISTINCT account FROM ${table} WHERE until <= ?`);
  const remove = change(`DELETE FROM ${table} WHERE account = ? AND until <= ?`);
  return {
    add: change(`INSERT INTO ${table} (account, until) VALUES (?, ?)`),
    tick: (now) => {
      for (const account of due(now)) {
        play.apart(`The fallen of ${account}`, () => {
          release(account, now);
          remove(account, now);
        });
      }
    },
  };
}

export const openFallen = (db: Database, play: Play): Fallen =>
  openPatients(db, play, 'fallen_abroad', (account, now) => play.order(account, 0, '_unlock', { now }));
export const openHurt = (db: Database, play: Play): Fallen =>
  openPatients(db, play, 'hurt_abroad', (account, until) => play.order(account, 0, '_heal', { until }));
