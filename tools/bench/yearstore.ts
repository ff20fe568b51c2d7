import { copyFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { closeDatabase, type Database, databaseFile, openDatabase } from '../../server/database';
import { weekOf } from '../../server/game/ranks/racetables';
import { seasonAt } from '../../server/game/ranks/seasons';
import { dayKey } from '../../src/core/calendar';
import { occupiedHexes, siteCheck } from '../../src/core/map/sites';
import { hexCenter, inBuildBounds } from '../../src/core/map/terrain';
import { DAY_MS } from '../../src/core/spans';
import { HILLS } from '../../src/game/online/pvp';
import { raceSlot, SLOTS_A_DAY } from '../../src/game/online/race';

/** What a year of busy lords leaves in a store, beside those who have come and gone. */

/** Lords who play every day, and all who ever had a city. */
export const BUSY = 300;
const ALL = 3300;
/** The map holds no more cities. */
const PLACES = 2340;
const ALLIANCES = 10;
const DAYS = 365;
/** Where the map's hexes lie. */
const HEXES = { q: [-90, 260], r: [0, 90] } as const;

/** The first good places, row by row. */
function places(): { x: number; y: number }[] {
  const found: { x: number; y: number }[] = [];
  const taken = occupiedHexes([...HILLS]);
  for (let [r, last] = HEXES.r; r < last; r++) {
    for (let [q, end] = HEXES.q; q < end && found.length < PLACES; q++) {
      const place = hexCenter(q, r);
      if (!inBuildBounds(place.x, place.y) || siteCheck(q, r, taken)) continue;
      found.push(place);
      for (const hex of occupiedHexes([place])) taken.add(hex);
    }
  }
  return found;
}

/** Numbers by a name, for a statement that begins with `WITH RECURSIVE`. */
const series = (name: string, from: number, to: number): string =>
  `${name} AS (SELECT ${from} AS ${name} UNION ALL SELECT ${name} + 1 FROM ${name} WHERE ${name} < ${to})`;
/** Busy lords, and the days of the year. */
const L = series('l', 1, BUSY);
const D = series('d', 1, DAYS);
const times = (n: number): string => series('k', 1, n);
/** Somebody else, by a number. */
const other = (n: string): string => `1 + (l + ${n}) % ${BUSY}`;

/** A board from one term to another; all but the last are closed. */
const board = (name: string, from: number, to: number, lords = L): string[] => [
  `WITH RECURSIVE ${lords}, ${series('term', from, to)} INSERT OR REPLACE INTO scores (board, term, account, score)
   SELECT '${name}', term, l, 1000 + (l * term) % 900 FROM term, l`,
  `WITH RECURSIVE ${series('term', from, to - 1)} INSERT OR IGNORE INTO closed_boards SELECT '${name}', term FROM term`,
];

function scoresOf(now: number): string[] {
  const { n, day } = raceSlot(now);
  const { s } = seasonAt(now);
  const week = weekOf(day);
  return [
    ...board('race', n - DAYS * SLOTS_A_DAY, n),
    ...board('raceday', day - DAYS, day),
    ...board('raceweek', week - 52, week),
    ...['power', 'fame', 'arena'].flatMap((name) => board(name, s - 12, s, series('l', 1, ALL))),
  ];
}

/** What lords have given and sold to each other. */
function presentsOf(now: number): string[] {
  const noon = Date.parse(`${dayKey(now)}T12:00:00Z`) / 1000;
  const day = `date(${noon} - d * 86400, 'unixepoch')`;
  const each = `WITH RECURSIVE ${L}, ${D}, ${times(3)}`;
  return [
    `WITH RECURSIVE ${L}, ${times(5)} INSERT OR IGNORE INTO friends SELECT l, ${other('k')} FROM l, k`,
    `${each} INSERT OR IGNORE INTO friend_gifts SELECT l, ${other('d * k')}, ${day} FROM l, d, k`,
    `${each} INSERT OR IGNORE INTO city_likes SELECT l, ${other('d * k')}, ${day} FROM l, d, k`,
    `WITH RECURSIVE ${L}, ${D} INSERT INTO deals (seller, buyer, w, hid, price, state, due, time, hero)
     SELECT l, ${other('d')}, 0, d, 1000, 'done', 0, ${now} - d * ${DAY_MS}, '{}' FROM d, l WHERE d % 5 = 0`,
  ];
}

/** Movements of purses, in the order of their days. */
function pursesOf(now: number): string[] {
  const move = (log: string, kind: string, daily: number): string =>
    `WITH RECURSIVE ${L}, ${D}, ${times(daily)} INSERT INTO ${log} (account, kind, change, time)
     SELECT l, '${kind}', 5, ${now - DAYS * DAY_MS} + d * ${DAY_MS} FROM d, k, l`;
  return [move('gem_log', 'quest', 5), move('token_log', 'mine', 2), move('honor_log', 'arena', 4)];
}

/** What is swept after days or weeks: so much of it that the last came just now. */
function newsOf(now: number): string[] {
  const since = (days: number, all: number): string =>
    `${now - days * DAY_MS} + k * ${Math.floor((days * DAY_MS) / all)}`;
  const [reports, orders, lines] = [14 * 15, 7 * 100, 30 * 1500];
  return [
    `WITH RECURSIVE ${L}, ${times(reports)} INSERT INTO war_reports (account, time, seen, brief, more)
     SELECT l, ${since(14, reports)}, 1,
       json_object('side', iif(k % 2, 'att', 'def'), 'part', 'treasury', 'foeId', ${other('k')}, 'foe', 'Foe',
         'won', json(iif(k % 3, 'true', 'false')), 'gold', 1000, 'deadAtt', 1),
       json_object('mul', 1, 'timeline', hex(zeroblob(1200))) FROM k, l`,
    'UPDATE counted_reports SET last = (SELECT max(id) FROM war_reports)',
    `WITH RECURSIVE ${L}, ${times(orders)} INSERT INTO events (account, n, w, c, a, time, r)
     SELECT l, 1000 + k, 0, '_evzone', '[1]', ${since(7, orders)}, 'null' FROM k, l`,
    `WITH RECURSIVE ${times(lines)} INSERT INTO chat_lines (ch, author, time, text)
     SELECT 'w', 1 + k % ${BUSY}, ${since(30, lines)}, 'Hello' FROM k`,
  ];
}

/** Those who have left have a small city, and were last seen up to a year ago. */
function addLords(db: Database, now: number, state: Uint8Array): void {
  const { card, lord } = db
    .prepare('SELECT card, lord FROM cities JOIN war_lords USING (account) WHERE account = 1')
    .get() as { card: string; lord: string };
  const account = db.prepare('INSERT OR IGNORE INTO accounts (id, name, called, pass, made) VALUES (?, ?, ?, ?, 0)');
  const city = db.prepare(`INSERT OR IGNORE INTO cities (account, state, at, ep, ev, fresh) VALUES (?, ?, ?, 0, 0, 0)`);
  const tell = db.prepare('UPDATE cities SET card = ?, ev = 2000, heard = 2000 WHERE account = ?');
  const seen = db.prepare('REPLACE INTO war_lords (account, lord) VALUES (?, ?)');
  const place = db.prepare('INSERT OR REPLACE INTO sites (account, x, y) VALUES (?, ?, ?)');
  const join = db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, ?, 'member', 0)");
  const found = db.prepare('INSERT INTO alliances (id, tag, name, fold, made) VALUES (?, ?, ?, ?, 0)');
  for (let ally = 1; ally <= ALLIANCES; ally++) found.run(ally, `A${ally}`, `Ally ${ally}`, `ally ${ally}`);
  const sites = places();
  for (let id = 1; id <= ALL; id++) {
    const gone = id > BUSY;
    const last = gone ? now - (30 + (id % 330)) * DAY_MS : now;
    account.run(id, `Lord${id}`, `lord${id}`, '');
    if (gone) city.run(id, state, last);
    // A city that says nothing of what it knows is told nothing either.
    const scores = { fame: 100 + (id % 5000), power: 1000 + (id % 700), arena: 900 + (id % 800) };
    const look = { ...JSON.parse(card), ...scores, known: {} };
    tell.run(JSON.stringify(gone ? { ...look, hall: 1 + (id % 7), realm: 0 } : look), id);
    seen.run(id, JSON.stringify({ ...JSON.parse(lord), seen: last, slept: gone }));
    const site = sites[id - 1];
    if (site) place.run(id, site.x, site.y);
    if (!gone) join.run(id, 1 + (id % ALLIANCES));
  }
}

/**
 * Fills a store in which a server has run and the first lord has played. Answers a folder with a copy: this process holds its
 * lock on the file until it ends.
 */
export function liveYear(folder: string, now: number, small: Uint8Array): string {
  const db = openDatabase(folder);
  db.exec('PRAGMA synchronous = OFF; PRAGMA cache_size = -400000');
  db.transaction(() => {
    addLords(db, now, small);
    for (const fill of [scoresOf, presentsOf, pursesOf, newsOf]) for (const sql of fill(now)) db.exec(sql);
  })();
  closeDatabase(db);
  const year = join(folder, 'year');
  mkdirSync(year);
  copyFileSync(databaseFile(folder), databaseFile(year));
  return year;
}
