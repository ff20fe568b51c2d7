import type { Fighter } from '../../../src/core/types/battle';
import type { Odds } from '../../../src/game/online/odds';
import type { AttackTactic, DefenceTactic, EngineLevel, RaidPart } from '../../../src/game/online/war';
import type { Database } from '../../database';
import { statements } from '../../statements';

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
/** Of a party that waits for others. */
export const NEVER = Number.MAX_SAFE_INTEGER;

export interface Loot {
  readonly gold: number;
  readonly goods: Readonly<Record<string, number>>;
  readonly mats: Readonly<Record<string, number>>;
}
export const NO_LOOT: Loot = { gold: 0, goods: {}, mats: {} };

/** The chance of a party, and should the lord there call his heroes to the wall. */
export interface Chance {
  readonly win: Odds;
  readonly called: Odds;
  /** Who has joined, and whose tactic is known to prevail: with others it is another party. */
  readonly squads: string;
  readonly since: number;
}

export interface Trip {
  /** The city that it left: 0 at home, 1 in the New Realm. */
  readonly w: 0 | 1;
  /** The city that it raids or helps; 0 for a boss or a nest. */
  readonly to: number;
  readonly boss?: number;
  readonly nest?: number;
  /** It stands by an ally. */
  readonly help?: true;
  /** The rally that it belongs to, and the lord whose city that one gathers at. */
  readonly rally?: number;
  readonly via?: number;
  /** The alliance that its leader has called, and may have left since. */
  readonly ally?: number;
  readonly foe: string;
  /** Only raids have one. */
  readonly part: RaidPart | '';
  /** Nobody until the city has said who left. */
  readonly party: readonly Fighter[];
  readonly moves: readonly string[];
  readonly engines: readonly EngineLevel[];
  /** Where it goes, or where it turned. */
  readonly x: number;
  readonly y: number;
  readonly depart: number;
  readonly arrive: number;
  /** When its lord gave the order: that may have waited for a line, and he for his rally. An older one doesn't say. */
  readonly ordered?: number;
  atac?: AttackTactic;
  dtac?: DefenceTactic;
  /** The defender's allies have been called; of an older trip they were when its bell rang. */
  called?: boolean;
  /** The defender's bell has rung. */
  rung?: boolean;
  /** What its lords read of it; of a rally its leader's squad has it. */
  chance?: Chance;
  /** The heroes whom the lord has chosen. */
  ids?: readonly number[];
  /** Number of the order with which the raided city was told of the battle. */
  hit?: number;
  /** Parties that stood by the city then. */
  stood?: readonly number[];
  /** `gather`: on its way to the rally, or waiting there; `station`: in the ally's city. */
  state: 'out' | 'back' | 'gather' | 'station';
  back?: number;
  /** How long the way out is for a party that was hurried on it, in ms. */
  road?: number;
  ret?: number;
  /** Until when heroes who were hurt beside their ally nurse their wounds there, by hero. */
  sore?: Readonly<Record<number, number>>;
  /** It was called back on its way. */
  turned?: true;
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

/** The squads of a rally, that of the lord who leads it before all others. */
export function leaderFirst(squads: readonly StoredTrip[], leader: number): StoredTrip[] {
  const leads = ({ account }: StoredTrip): number => Number(account === leader);
  return [...squads].sort((a, b) => leads(b) - leads(a));
}

export const orderedAt = ({ ordered, depart }: Trip): number => ordered ?? depart;

export interface Trips {
  add(account: number, trip: Trip, due: number): StoredTrip;
  keep(trip: StoredTrip, due: number): void;
  /** What its lords read changes nothing else about it. */
  noteChance(id: number, chance: Chance): void;
  end(trip: StoredTrip): void;
  all(): readonly StoredTrip[];
  find(id: number): StoredTrip | undefined;
  due(now: number): readonly StoredTrip[];
}

interface TripRow {
  readonly id: number;
  readonly account: number;
  readonly due: number;
  readonly trip: string;
}

export function openTrips(db: Database): Trips {
  db.exec(SCHEMA);
  const { change, insert, all } = statements(db);
  const add = insert('INSERT INTO trips (account, due, trip) VALUES (?, ?, ?)');
  const keep = change('UPDATE trips SET due = ?, trip = ? WHERE id = ?');
  const noteChance = change("UPDATE trips SET trip = json_set(trip, '$.chance', json(?)) WHERE id = ?");
  const remove = change('DELETE FROM trips WHERE id = ?');
  const select = all<TripRow>('SELECT id, account, due, trip FROM trips ORDER BY id');
  /** Every lord who is told asks for all of them: each is read only once. */
  let known = new Map<number, { readonly text: string; readonly trip: StoredTrip }>();
  function rows(): { readonly due: number; readonly trip: StoredTrip }[] {
    const read: typeof known = new Map();
    const list = select().map(({ id, account, due, trip: text }) => {
      const before = known.get(id);
      const trip = before?.text === text ? before.trip : { ...(JSON.parse(text) as Trip), id, account };
      read.set(id, { text, trip });
      return { due, trip };
    });
    known = read;
    return list;
  }
  const text = ({ id: _id, account: _account, ...trip }: StoredTrip): string => JSON.stringify(trip);
  return {
    add(account, trip, due) {
      return { ...trip, id: add(account, due, JSON.stringify(trip)), account };
    },
    keep: (trip, due) => keep(due, text(trip), trip.id),
    noteChance: (id, chance) => noteChance(JSON.stringify(chance), id),
    end: ({ id }) => remove(id),
    all: () => rows().map(({ trip }) => trip),
    find: (id) => rows().find(({ trip }) => trip.id === id)?.trip,
    due: (now) =>
      rows()
        .filter(({ due }) => due <= now)
        .sort((a, b) => a.due - b.due)
        .map(({ trip }) => trip),
  };
}
