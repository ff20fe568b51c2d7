import { skySiteCheck } from '../../src/core/map/isles';
import { landOfCities, type SiteLand } from '../../src/core/map/land';
import { occupiedHexes, siteCheck } from '../../src/core/map/sites';
import { hexAt, snapHex } from '../../src/core/map/terrain';
import { MINUTE_MS } from '../../src/core/spans';
import { HILLS } from '../../src/game/online/pvp';
import type { WorldCity, WorldSnapshot } from '../../src/net/records/world';
import type { Database } from '../database';
import type { Account, Operation, Operations } from '../http';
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
`;

/** So long a point of the Sky Isles is kept for a lord whose new city isn't stored yet. */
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
  const all = db.prepare('SELECT account AS id, x, y FROM sites');
  const one = db.prepare('SELECT account AS id, x, y, land FROM sites WHERE account = ?');
  const add = db.prepare('INSERT INTO sites (account, x, y) VALUES (?, ?, ?)');
  const lands = db.prepare('SELECT account AS id, land FROM sites');
  const keepLand = db.prepare('UPDATE sites SET land = ? WHERE account = ?');
  const marks: CityMarks[] = [];
  const layers: MapLayer[] = [];

  const sites = (): Site[] => all.all() as Site[];
  function site(id: number): Site | null {
    const row = one.get(id) as (Omit<Site, 'land'> & { land: string | null }) | undefined;
    return row ? { ...row, land: row.land === null ? null : (JSON.parse(row.land) as SiteLand) } : null;
  }

  let map: { readonly until: number; readonly cities: WorldCity[] } | null = null;
  function sharedCities(now: number): WorldCity[] {
    if (!map || map.until <= now || map.until > now + MAP_MS) map = { until: now + MAP_MS, cities: cities() };
    return map.cities;
  }

  function cities(): WorldCity[] {
    const places = new Map(sites().map((place) => [place.id, place]));
    const present = new Set(play.lords().map(({ account }) => account.id));
    return play.towns.cards().flatMap((card) => {
      const { id, name, hall, realm, sky, heroes, top, fame, power, title, land } = card;
      const place = places.get(id);
      if (!place) return [];
      const { x, y } = place;
      const city: WorldCity = { id, name, x, y, hall, heroes, top, fame, pw: power, online: present.has(id) };
      const more = {
        ...(realm && { realm }),
        ...(sky && { sky }),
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
    const told = new Map((lands.all() as { id: number; land: string | null }[]).map(({ id, land }) => [id, land]));
    for (const [id, land] of landOfCities(rows, Date.now())) {
      const line = JSON.stringify(land satisfies SiteLand);
      if (line === told.get(id)) continue;
      keepLand.run(line, id);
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
    add.run(who.id, place.x, place.y);
    play.order(who.id, 0, '_site', { x: place.x, y: place.y });
    settleLand();
    return { x: place.x, y: place.y };
  };

  const claims = new Map<number, { readonly x: number; readonly y: number; readonly until: number }>();
  const claimSkySite: Operation<'claimSkySite'> = (who, { x, y }) => {
    if (!who) return { err: 'auth' };
    if (typeof x !== 'number' || typeof y !== 'number') return { err: 'bounds' };
    const now = Date.now();
    const cities = play.towns.cards().flatMap(({ id, sky }) => (sky && id !== who.id ? { x: sky[0], y: sky[1] } : []));
    const claimed = [...claims].flatMap(([id, claim]) => (id !== who.id && claim.until > now ? claim : []));
    const err = skySiteCheck(x, y, [...cities, ...claimed]);
    if (err) return { err };
    claims.set(who.id, { x, y, until: now + CLAIM_MS });
    return {};
  };

  return { operations: { fetchWorld, foundCity, claimSkySite }, sites, site, marks, layers, settleLand };
}
