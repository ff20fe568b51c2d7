import { landOfCities, type SiteLand } from '../../src/core/map/land';
import { occupiedHexes, siteCheck } from '../../src/core/map/sites';
import { skySiteCheck } from '../../src/core/map/skysites';
import { hexAt, snapHex } from '../../src/core/map/terrain';
import { MINUTE_MS } from '../../src/core/spans';
import { HILLS } from '../../src/game/online/pvp';
import type { WorldCity, WorldSnapshot } from '../../src/net/records/world';
import type { Database } from '../database';
import type { Account, Operation, Operations } from '../http';
import { statements } from '../statements';
import type { Play } from './play';
import { faceOf, type Neighbour } from './towns';

/** The world that all lords share: where their cities stand, and whose land is whose. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS sites (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    x REAL NOT NULL,
    y REAL NOT NULL,
    /* The land that the city was last told of, as JSON. */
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

/** So long a place among the isles is kept for a lord whose new city isn't stored yet. */
const CLAIM_MS = 10 * MINUTE_MS;
/** Everybody asks for the same map: it is drawn anew no more often than that. */
const MAP_MS = 2000;

export interface Site {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  /** What its lord's parties gain and lose by it on their way. */
  readonly land?: SiteLand | null;
}

interface SkySite extends Site {
  readonly time: number;
}

/** What other parts of the server know of a city and show on the map. */
type CityMarks = (city: Neighbour) => Partial<WorldCity>;
/** Adds to the map what one lord sees of it. */
type MapLayer = (who: Account, now: number) => Partial<WorldSnapshot>;

export interface World {
  readonly operations: Operations<'fetchWorld' | 'foundCity' | 'claimSkySite'>;
  sites(): Site[];
  site(id: number): Site | null;
  /** Each adds its marks to every city of the map. */
  readonly marks: CityMarks[];
  readonly layers: MapLayer[];
  /** Tells the cities of their land where it has changed. */
  settleLand(): void;
}

export function openWorld(db: Database, play: Play): World {
  db.exec(SCHEMA);
  const { change, one, all } = statements(db);
  const sites = all<Site>('SELECT account AS id, x, y FROM sites');
  const siteOf = one<Omit<Site, 'land'> & { land: string | null }>(
    'SELECT account AS id, x, y, land FROM sites WHERE account = ?',
  );
  const add = change('INSERT INTO sites (account, x, y) VALUES (?, ?, ?)');
  const lands = all<{ id: number; land: string | null }>('SELECT account AS id, land FROM sites');
  const keepLand = change('UPDATE sites SET land = ? WHERE account = ?');
  const skySites = all<SkySite>('SELECT account AS id, x, y, time FROM sky_sites');
  const ownSky = one<Pick<Site, 'x' | 'y'>>('SELECT x, y FROM sky_sites WHERE account = ?');
  const putSky = change('REPLACE INTO sky_sites (account, x, y, time) VALUES (?, ?, ?, ?)');
  const marks: CityMarks[] = [];
  const layers: MapLayer[] = [];

  function site(id: number): Site | null {
    const row = siteOf(id);
    return row ? { ...row, land: row.land === null ? null : (JSON.parse(row.land) as SiteLand) } : null;
  }

  let map: { readonly until: number; readonly cities: WorldCity[] } | null = null;
  function sharedCities(now: number): WorldCity[] {
    if (!map || map.until <= now || map.until > now + MAP_MS) map = { until: now + MAP_MS, cities: cities() };
    return map.cities;
  }

  function cities(): WorldCity[] {
    const places = new Map(sites().map((place) => [place.id, place]));
    const skies = new Map(skySites().map((place) => [place.id, place]));
    const present = new Set(play.lords().map(({ account }) => account.id));
    return play.towns.cards().flatMap((card) => {
      const { id, name, hall, realm, sky, heroes, top, fame, power, title, land } = card;
      const place = places.get(id);
      if (!place) return [];
      const { x, y } = place;
      const above = sky && skies.get(id);
      const city: WorldCity = { id, name, x, y, hall, heroes, top, fame, pw: power, online: present.has(id) };
      const more = {
        ...(realm && { realm }),
        ...(above && { sky: [above.x, above.y] as const }),
        ...(title && { tt: title }),
        ...(land.length && { ds: land }),
        face: faceOf(card, id),
      };
      return Object.assign(city, more, ...marks.map((mark) => mark(card))) as WorldCity;
    });
  }

  function settleLand(): void {
    map = null;
    const rows = cities().map(({ id, x, y, hall, ally, sp }) => ({
      id,
      ...hexAt(x, y),
      hall,
      ...(ally && { ally }),
      ...(sp && { sp }),
    }));
    const told = new Map(lands().map(({ id, land }) => [id, land]));
    for (const [id, land] of landOfCities(rows, Date.now())) {
      const line = JSON.stringify(land satisfies SiteLand);
      if (line === told.get(id)) continue;
      keepLand(line, id);
      play.order(id, 0, '_terr', { land });
    }
  }

  const fetchWorld: Operation<'fetchWorld'> = (who) => {
    if (!who) return { err: 'auth' };
    const now = Date.now();
    const placed = site(who.id) !== null;
    const shown: WorldSnapshot = { now, placed, ...(placed && { me: who.id }), cities: sharedCities(now) };
    return Object.assign(shown, ...layers.map((layer) => layer(who, now)));
  };

  const foundCity: Operation<'foundCity'> = (who, { x, y }) => {
    if (!who) return { err: 'auth' };
    if (typeof x !== 'number' || typeof y !== 'number' || !Number.isFinite(x + y)) return { err: 'bounds' };
    if (site(who.id)) return { err: 'placed' };
    const place = snapHex(x, y);
    const err = siteCheck(place.q, place.r, occupiedHexes([...sites(), ...HILLS]));
    if (err) return { err };
    add(who.id, place.x, place.y);
    play.order(who.id, 0, '_site', { x: place.x, y: place.y });
    settleLand();
    return { x: place.x, y: place.y };
  };

  /** Why a lord's second city can't stand there: others do, or have just been given the place. */
  function skyRefusal(account: number, x: number, y: number) {
    const since = Date.now() - CLAIM_MS;
    const stands = ({ id, time }: SkySite): boolean => id !== account && (time > since || !!play.towns.card(id)?.sky);
    return skySiteCheck(x, y, skySites().filter(stands));
  }

  const claimSkySite: Operation<'claimSkySite'> = (who, { x, y }) => {
    if (!who) return { err: 'auth' };
    if (typeof x !== 'number' || typeof y !== 'number') return { err: 'bounds' };
    const err = skyRefusal(who.id, x, y);
    if (err) return { err };
    putSky(who.id, x, y, Date.now());
    return {};
  };

  // A store from before the server gave out these places has them in its cities.
  if (!skySites().length) for (const { id, sky } of play.towns.cards()) if (sky) putSky(id, ...sky, 0);
  // A city that comes up elsewhere has drifted with the isles. One that stands on another's place is on no map.
  play.towns.onKept.push(({ now: { id, sky } }) => {
    if (!sky) return;
    const held = ownSky(id);
    if (held?.x === sky[0] && held.y === sky[1]) return;
    if (!skyRefusal(id, ...sky)) putSky(id, ...sky, Date.now());
  });

  return { operations: { fetchWorld, foundCity, claimSkySite }, sites, site, marks, layers, settleLand };
}
