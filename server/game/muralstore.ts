import { MURAL_WEEK_MS, type MuralLikes } from '../../src/core/mural';
import type { Database } from '../database';
import { addColumn, statements } from '../statements';

/** The pictures on the city walls as they are stored, with their reports and likes. */

const TOP = 20;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS murals (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    world INTEGER NOT NULL,
    k INTEGER NOT NULL,
    /* Empty where a picture was taken off: only the time counts then. */
    d TEXT NOT NULL,
    fr TEXT NOT NULL,
    t INTEGER NOT NULL,
    /* 1 after reports; whoever runs the server sets 2 to remove a face. */
    hide INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (account, world, k)
  );
  /* What was taken off a lord's walls: it stays hidden wherever he hangs it again. */
  CREATE TABLE IF NOT EXISTS mural_bans (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    d TEXT NOT NULL,
    hide INTEGER NOT NULL,
    PRIMARY KEY (account, d)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS mural_reports (
    city INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    world INTEGER NOT NULL,
    k INTEGER NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    reason TEXT NOT NULL,
    /* 1 once whoever runs the server has looked at the picture and lets it hang. */
    heard INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (city, world, k, account)
  );
  CREATE TABLE IF NOT EXISTS mural_likes (
    city INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    world INTEGER NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    t INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS mural_likes_of ON mural_likes (world, city, t);
`;

interface FaceRow {
  readonly k: number;
  readonly d: string;
  readonly fr: string;
  readonly t: number;
  readonly hide: number;
}

type World = 0 | 1;
/** One side of a panel on the wall of a city. */
type Place = readonly [city: number, world: World, k: number];

export interface MuralStore {
  face(...place: Place): FaceRow | undefined;
  /** A picture that was taken down before comes up hidden. */
  put(...row: [...place: Place, d: string, fr: string, t: number]): void;
  remove(...row: [...place: Place, t: number]): void;
  /** When it was painted or emptied last, 0 for never. */
  changed(...place: Place): number;
  /** Nobody but its lord sees it any more. */
  hide(...place: Place): void;
  /** Whoever runs the server takes it down; false when nothing hangs there. */
  takeOff(...place: Place): boolean;
  /** All that nobody else sees or that somebody has reported, with what was said of it. */
  doubtful(): {
    readonly name: string;
    readonly world: World;
    readonly k: number;
    readonly hide: number;
    readonly reasons: string | null;
  }[];
  /** Lets everybody see it, wherever its lord hangs it, whatever was said so far; false when nothing was. */
  show(...place: Place): boolean;
  /** What a lord sees on a wall: all that hangs on his own, and elsewhere nothing that he has reported lately or whose lord he has blocked. */
  facesFor(account: number, city: number, world: World): FaceRow[];
  /** Who has reported it, when each of them began to play, and whether that was settled. */
  reporters(...place: Place): { readonly account: number; readonly made: number; readonly heard: number }[];
  report(...row: [...place: Place, who: number, reason: unknown]): void;
  forgive(...place: Place): void;
  like(city: number, world: World, account: number, t: number): void;
  likesOf(city: number, world: World, account: number): MuralLikes;
  /** The cities whose walls were liked most in a week. */
  best(world: World): number[];
}

export function openMuralStore(db: Database): MuralStore {
  db.exec(SCHEMA);
  addColumn(db, 'mural_reports', 'heard INTEGER NOT NULL DEFAULT 0');
  const { change, one, all, number, numbers } = statements(db);
  const own = all<FaceRow>(
    "SELECT k, d, fr, t, hide FROM murals WHERE account = ? AND world = ? AND d > '' ORDER BY k",
  );
  const shown = all<FaceRow>(
    `SELECT k, d, fr, t, hide FROM murals AS m WHERE account = ?1 AND world = ?2 AND hide = 0 AND d > '' AND NOT EXISTS
       (SELECT 1 FROM mural_reports AS r WHERE r.city = m.account AND r.world = m.world AND r.k = m.k AND r.account = ?3 AND heard = 0)
       AND NOT EXISTS (SELECT 1 FROM blocks WHERE blocks.account = ?3 AND other = m.account)
     ORDER BY k`,
  );
  const ban = change(
    `INSERT OR REPLACE INTO mural_bans (account, d, hide)
       SELECT account, d, hide FROM murals WHERE account = ? AND world = ? AND k = ? AND hide > 0`,
  );
  const put = change(
    `REPLACE INTO murals (account, world, k, d, fr, t, hide)
       VALUES (?1, ?2, ?3, ?4, ?5, ?6, coalesce((SELECT hide FROM mural_bans WHERE account = ?1 AND d = ?4), 0))`,
  );
  const takeOff = change("UPDATE murals SET hide = 2 WHERE account = ? AND world = ? AND k = ? AND d > ''");
  const empty = change("REPLACE INTO murals (account, world, k, d, fr, t) VALUES (?, ?, ?, '', '', ?)");
  const forgive = change('DELETE FROM mural_reports WHERE city = ? AND world = ? AND k = ?');
  const pardon = change(
    `DELETE FROM mural_bans WHERE (account, d) IN
       (SELECT account, d FROM murals WHERE account = ? AND world = ? AND k = ? AND hide > 0)`,
  );
  const show = change("UPDATE murals SET hide = 0 WHERE account = ? AND world = ? AND k = ? AND hide > 0 AND d > ''");
  const settle = change('UPDATE mural_reports SET heard = 1 WHERE city = ? AND world = ? AND k = ? AND heard = 0');
  const count = one<Record<'n' | 'wk' | 'me', number>>(
    `SELECT count(*) AS n, coalesce(sum(t > ?3), 0) AS wk, coalesce(sum(t > ?3 AND account = ?4), 0) AS me
     FROM mural_likes WHERE world = ?2 AND city = ?1`,
  );
  const best = numbers(
    `SELECT city FROM mural_likes WHERE world = ? AND t > ? GROUP BY city ORDER BY count(*) DESC, city LIMIT ${TOP}`,
  );
  return {
    face: one("SELECT k, d, fr, t, hide FROM murals WHERE account = ? AND world = ? AND k = ? AND d > ''"),
    put(account, world, k, ...picture) {
      ban(account, world, k);
      put(account, world, k, ...picture);
    },
    remove(account, world, k, t) {
      ban(account, world, k);
      empty(account, world, k, t);
    },
    changed: number('SELECT t FROM murals WHERE account = ? AND world = ? AND k = ?'),
    hide: change('UPDATE murals SET hide = 1 WHERE account = ? AND world = ? AND k = ?'),
    takeOff(...place) {
      const taken = takeOff(...place);
      // Its lord might paint the same elsewhere while it still hangs there.
      if (taken) ban(...place);
      return taken;
    },
    doubtful: all(
      `SELECT * FROM (SELECT name, world, k, hide, m.t, (SELECT group_concat(reason) FROM mural_reports AS r
         WHERE r.city = m.account AND r.world = m.world AND r.k = m.k AND heard = 0) AS reasons
       FROM murals AS m JOIN accounts ON accounts.id = m.account WHERE d > '')
       WHERE hide > 0 OR reasons IS NOT NULL ORDER BY t DESC`,
    ),
    show: (...place) =>
      db.transaction(() => {
        pardon(...place);
        const settled = settle(...place);
        return show(...place) || settled;
      })(),
    facesFor: (account, city, world) => (city === account ? own(city, world) : shown(city, world, account)),
    reporters: all(
      `SELECT account, made, heard FROM mural_reports JOIN accounts ON accounts.id = account
       WHERE city = ? AND world = ? AND k = ?`,
    ),
    report: change('INSERT INTO mural_reports (city, world, k, account, reason) VALUES (?, ?, ?, ?, ?)'),
    forgive,
    like: change('INSERT INTO mural_likes (city, world, account, t) VALUES (?, ?, ?, ?)'),
    likesOf(city, world, account) {
      const { n = 0, wk = 0, me = 0 } = count(city, world, Date.now() - MURAL_WEEK_MS, account) ?? {};
      return { n, wk, me: me > 0 };
    },
    best: (world) => best(world, Date.now() - MURAL_WEEK_MS),
  };
}
