import type { Database } from '../database';
import type { Link } from './links';
import type { LooseCommand, ReadSave, Scores, WakeJob, Woken } from './rulesjobs';

/** Every lord's city as the server holds it: the last save on disk, and who is connected to it. */

export interface TownEvent {
  readonly n: number;
  readonly w: number;
  readonly c: string;
  readonly a: readonly unknown[];
}

/** One city. Its record here lives as long as the server. */
export interface Town {
  readonly id: number;
  /** Up to when the stored city has been simulated. */
  at: number;
  /** Rises whenever the server gives the city to another client: saves of the one before no longer count. */
  ep: number;
  /** Number of the last server event. */
  ev: number;
  /** Number of the last save of this `ep`. */
  no: number;
  /** The connection that plays the city. */
  writer: Link | null;
  readonly watchers: Set<Link>;
  /** Commands that no save contains yet. */
  commands: LooseCommand[];
  /** Added to the player's command numbers, which start anew with each page, so that they rise for the watchers. */
  relay: number;
  /** What the calendar said last, by command. */
  readonly told: Map<string, string>;
  /** Whatever changes the stored city waits for its turn. */
  turn: Promise<void>;
}

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS cities (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    state BLOB NOT NULL,
    at INTEGER NOT NULL,
    ep INTEGER NOT NULL,
    ev INTEGER NOT NULL,
    fresh INTEGER NOT NULL,
    off TEXT,
    power INTEGER NOT NULL DEFAULT 0,
    fame INTEGER NOT NULL DEFAULT 0,
    boss INTEGER NOT NULL DEFAULT 0,
    arena INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS events (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL,
    w INTEGER NOT NULL,
    c TEXT NOT NULL,
    a TEXT NOT NULL,
    time INTEGER NOT NULL,
    /* The city's answer, once a stored save contains the event. */
    r TEXT,
    PRIMARY KEY (account, n)
  );
`;
/** Answered events are kept for whoever still asks for their result. */
const ANSWERED_LIFE_MS = 7 * 86_400_000;

interface CityRow {
  readonly state: Uint8Array;
  readonly at: number;
  readonly ep: number;
  readonly ev: number;
  readonly fresh: number;
  readonly off: string | null;
}

export interface Ranked extends Scores {
  readonly id: number;
  readonly name: string;
}

export interface Towns {
  get(id: number): Town;
  /** Null when the lord has never entered it. */
  stored(id: number): CityRow | null;
  /** Stores a city that the server has woken for a client. */
  enter(town: Town, woken: Woken, fresh: boolean): void;
  /** Stores a save with the answers to server events that it carries. */
  keep(town: Town, save: ReadSave): void;
  order(town: Town, w: 0 | 1, c: string, a: readonly unknown[]): TownEvent;
  /** Events that no stored save contains, in the order of their numbers. */
  pending(town: Town, after: number): TownEvent[];
  ranked(): Ranked[];
  all(): Iterable<Town>;
  forget(id: number): void;
}

/** What the rules need to wake the stored city. */
export const wakeJob = (town: Town, row: CityRow | null, ep: number, frame: WakeJob['frame']): WakeJob => ({
  job: 'wake',
  state: row?.state ?? null,
  at: row?.at ?? 0,
  ep,
  off: row?.off ?? null,
  commands: town.commands,
  frame,
});

export function openTowns(db: Database): Towns {
  db.exec(SCHEMA);
  db.prepare('DELETE FROM events WHERE r IS NOT NULL AND time < ?').run(Date.now() - ANSWERED_LIFE_MS);
  const select = db.prepare('SELECT state, at, ep, ev, fresh, off FROM cities WHERE account = ?');
  const lastEvent = db.prepare('SELECT max(n) AS n FROM events WHERE account = ?');
  const towns = new Map<number, Town>();
  const stored = (id: number): CityRow | null => (select.get(id) as CityRow | undefined) ?? null;

  function newTown(id: number): Town {
    const row = stored(id);
    return {
      id,
      at: row?.at ?? 0,
      ep: row?.ep ?? 0,
      ev: Math.max(row?.ev ?? 0, (lastEvent.get(id) as { n: number | null }).n ?? 0),
      no: 0,
      writer: null,
      watchers: new Set(),
      commands: [],
      relay: Date.now(),
      told: new Map(),
      turn: Promise.resolve(),
    };
  }

  const put = db.prepare(
    `INSERT INTO cities (account, state, at, ep, ev, fresh, off) VALUES (?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (account) DO UPDATE SET state = excluded.state, at = excluded.at, ep = excluded.ep,
       ev = excluded.ev, fresh = excluded.fresh, off = excluded.off`,
  );
  const update = db.prepare(
    `UPDATE cities SET state = ?, at = ?, ev = ?, fresh = 0, off = NULL, power = ?, fame = ?, boss = ?, arena = ?
     WHERE account = ?`,
  );
  const answer = db.prepare('UPDATE events SET r = ? WHERE account = ? AND n = ? AND r IS NULL');
  const answerRest = db.prepare("UPDATE events SET r = 'null' WHERE account = ? AND n <= ? AND r IS NULL");
  const addEvent = db.prepare('INSERT INTO events (account, n, w, c, a, time) VALUES (?, ?, ?, ?, ?, ?)');
  const unanswered = db.prepare('SELECT n, w, c, a FROM events WHERE account = ? AND n > ? AND r IS NULL ORDER BY n');

  return {
    get(id) {
      const town = towns.get(id) ?? newTown(id);
      towns.set(id, town);
      return town;
    },
    stored,
    enter(town, woken, fresh) {
      const ev = Math.max(town.ev, woken.ev);
      put.run(town.id, Buffer.from(woken.state), woken.at, town.ep + 1, ev, fresh ? 1 : 0, woken.off);
      Object.assign(town, { at: woken.at, ep: town.ep + 1, ev, no: 0, commands: [] });
    },
    keep: (town, save) => {
      const at = Math.min(Date.now(), Math.max(town.at, save.at));
      const ev = Math.max(town.ev, save.ev);
      const { power, fame, boss, arena } = save.scores;
      db.transaction(() => {
        update.run(Buffer.from(save.state), at, ev, power, fame, boss, arena, town.id);
        for (const [n, r] of save.res) if (n <= save.ev) answer.run(JSON.stringify(r), town.id, n);
        answerRest.run(town.id, save.ev);
      })();
      const commands = town.commands.filter(({ k }) => k > save.k);
      Object.assign(town, { at, ev, no: save.no, commands });
    },
    order(town, w, c, a) {
      const n = town.ev + 1;
      addEvent.run(town.id, n, w, c, JSON.stringify(a), Date.now());
      town.ev = n;
      return { n, w, c, a };
    },
    pending: (town, after) =>
      (unanswered.all(town.id, after) as { n: number; w: number; c: string; a: string }[]).map(({ n, w, c, a }) => ({
        n,
        w,
        c,
        a: JSON.parse(a) as unknown[],
      })),
    ranked: () =>
      db
        .prepare('SELECT id, name, power, fame, boss, arena FROM cities JOIN accounts ON id = account')
        .all() as Ranked[],
    all: () => towns.values(),
    forget: (id) => void towns.delete(id),
  };
}
