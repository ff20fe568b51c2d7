import type { Fighter } from '../../../src/core/types/battle';
import type { AttackTactic, DefenceTactic, EngineLevel, RaidPart } from '../../../src/rules/war';
import type { Database } from '../../database';

/** Parties on the road, as the server keeps them. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS trips (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    /* When the next thing happens to it. */
    due INTEGER NOT NULL,
    trip TEXT NOT NULL
  );
`;

export interface Loot {
  readonly gold: number;
  readonly goods: Readonly<Record<string, number>>;
  readonly mats: Readonly<Record<string, number>>;
}

export interface Trip {
  /** The city that it left: 0 at home, 1 in the New Realm. */
  readonly w: 0 | 1;
  /** The city that it raids, or the boss that it fights. */
  readonly to: number;
  readonly boss?: number;
  readonly foe: string;
  /** Nothing for a boss. */
  readonly part: RaidPart | '';
  readonly party: readonly Fighter[];
  readonly moves: readonly string[];
  readonly engines: readonly EngineLevel[];
  /** Where it goes. */
  readonly x: number;
  readonly y: number;
  readonly depart: number;
  readonly arrive: number;
  atac?: AttackTactic;
  dtac?: DefenceTactic;
  /** The defender's bell has rung. */
  rung?: boolean;
  /** The heroes whom the lord has chosen. */
  ids?: readonly number[];
  /** Number of the order with which the party was sent. */
  sent?: number;
  /** Number of the order with which the raided city was told of the battle. */
  hit?: number;
  state: 'out' | 'back';
  back?: number;
  /** How long the way out is for a party that was hurried on it, in ms. */
  road?: number;
  ret?: number;
  /** How many are still on their feet. */
  n: number;
  won?: boolean;
  loot?: Loot;
  fame?: number;
}

export interface StoredTrip extends Trip {
  readonly id: number;
  readonly account: number;
}

export interface Trips {
  add(account: number, trip: Trip): StoredTrip;
  keep(trip: StoredTrip, due: number): void;
  end(trip: StoredTrip): void;
  all(): StoredTrip[];
  due(now: number): StoredTrip[];
}

interface TripRow {
  readonly id: number;
  readonly account: number;
  readonly trip: string;
}

export function openTrips(db: Database): Trips {
  db.exec(SCHEMA);
  const insert = db.prepare('INSERT INTO trips (account, due, trip) VALUES (?, ?, ?)');
  const update = db.prepare('UPDATE trips SET due = ?, trip = ? WHERE id = ?');
  const remove = db.prepare('DELETE FROM trips WHERE id = ?');
  const all = db.prepare('SELECT id, account, trip FROM trips ORDER BY id');
  const due = db.prepare('SELECT id, account, trip FROM trips WHERE due <= ? ORDER BY due');
  const read = (rows: unknown[]): StoredTrip[] =>
    (rows as TripRow[]).map(({ id, account, trip }) => ({ ...(JSON.parse(trip) as Trip), id, account }));
  const text = ({ id: _id, account: _account, ...trip }: StoredTrip): string => JSON.stringify(trip);
  return {
    add(account, trip) {
      const { lastInsertRowid } = insert.run(account, trip.arrive, JSON.stringify(trip));
      return { ...trip, id: Number(lastInsertRowid), account };
    },
    keep: (trip, at) => void update.run(at, text(trip), trip.id),
    end: ({ id }) => void remove.run(id),
    all: () => read(all.all()),
    due: (now) => read(due.all(now)),
  };
}
