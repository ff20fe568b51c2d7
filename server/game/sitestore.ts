import type { Seen } from '../../src/core/map/hexres';
import type { SiteLand } from '../../src/core/map/land';
import type { Database } from '../database';
import { statements } from '../statements';
import { SEEN } from './war/lords';

/** Where the cities stand, on the land and among the Sky Isles, as it is stored. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS sites (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    x REAL NOT NULL,
    y REAL NOT NULL,
    /* The land that the city holds, as JSON. */
    land TEXT
  );
  /* Where the cities of the New Realm stand among the Sky Isles, and when they were given that place. */
  CREATE TABLE IF NOT EXISTS sky_sites (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    x REAL NOT NULL,
    y REAL NOT NULL,
    time INTEGER NOT NULL
  );
`;

export interface Site {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  /** What its lord's parties gain and lose by it on their way. */
  readonly land?: SiteLand | null;
  /** What stands on that land. */
  readonly built?: Seen;
}

export interface SkySite extends Site {
  readonly time: number;
}

export interface SiteStore {
  sites(): Site[];
  site(id: number): Site | null;
  add(id: number, x: number, y: number): void;
  remove(id: number): void;
  /** Cities whose lords weren't seen after that moment, those who have been away longest first. */
  left(moment: number): number[];
  /** The land that each city holds, as JSON. */
  lands(): { readonly id: number; readonly land: string | null }[];
  keepLand(id: number, land: string): void;
  skySites(): SkySite[];
  /** Cities among the isles whose lords weren't seen after that moment, those who have been away longest first. */
  skyLeft(moment: number): number[];
  removeSky(id: number): void;
  skySite(id: number): Pick<Site, 'x' | 'y'> | undefined;
  putSky(id: number, x: number, y: number, time: number): void;
}

/** The `war_lords` must be there already. */
export function openSiteStore(db: Database): SiteStore {
  db.exec(SCHEMA);
  const { change, one, all, numbers } = statements(db);
  const find = one<Omit<Site, 'land'> & { land: string | null }>(
    'SELECT account AS id, x, y, land FROM sites WHERE account = ?',
  );
  return {
    sites: all('SELECT account AS id, x, y FROM sites'),
    site(id) {
      const row = find(id);
      return row ? { ...row, land: row.land === null ? null : (JSON.parse(row.land) as SiteLand) } : null;
    },
    add: change('INSERT INTO sites (account, x, y) VALUES (?, ?, ?)'),
    remove: change('DELETE FROM sites WHERE account = ?'),
    left: numbers(`SELECT account FROM sites JOIN war_lords USING (account) WHERE ${SEEN} <= ? ORDER BY ${SEEN}`),
    lands: all('SELECT account AS id, land FROM sites'),
    keepLand: change('UPDATE sites SET land = ?2 WHERE account = ?1'),
    skySites: all('SELECT account AS id, x, y, time FROM sky_sites'),
    skyLeft: numbers(
      `SELECT account FROM sky_sites JOIN war_lords USING (account) WHERE ${SEEN} <= ? ORDER BY ${SEEN}`,
    ),
    removeSky: change('DELETE FROM sky_sites WHERE account = ?'),
    skySite: one('SELECT x, y FROM sky_sites WHERE account = ?'),
    putSky: change('REPLACE INTO sky_sites (account, x, y, time) VALUES (?, ?, ?, ?)'),
  };
}
