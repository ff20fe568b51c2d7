import { landOfCities, normSiteLand, spoilHexes } from '../../src/core/map/land';
import { occupiedHexes, siteCheck } from '../../src/core/map/sites';
import { skySiteCheck } from '../../src/core/map/skysites';
import { hexAt, snapHex } from '../../src/core/map/terrain';
import { DAY_MS, MINUTE_MS } from '../../src/core/spans';
import { HILLS } from '../../src/game/online/pvp';
import { SLEEP_HALL } from '../../src/game/online/war';
import { due } from '../../src/game/orders/known';
import type { WorldCity, WorldSnapshot } from '../../src/net/records/world';
import type { Database } from '../database';
import type { Account, Operation, Operations } from '../http';
import { allowed, CALLS } from './attempts';
import type { Play } from './play';
import { shared } from './shared';
import { openSiteStore, type Site, type SiteStore, type SkySite } from './sitestore';
import { faceOf, type Neighbour } from './towns';
import { openVisits, type Visits } from './war/lords';

/** The world that all lords share: where their cities stand, and whose land is whose. */

/** So long a place among the isles is kept for a lord whose new city isn't stored yet. */
const CLAIM_MS = 10 * MINUTE_MS;
/** Everybody asks for the same map: it is drawn anew no more often than that. */
const MAP_MS = 2000;
/** Newcomers find no place any more beside some 2,350 cities. Above this number those that were left make room for them. */
const CROWDED = 2000;
/** The Sky Isles have room for some 1,700. */
const SKY_CROWDED = 1500;
const LEFT_MS = 180 * DAY_MS;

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
  /** Deals out the land anew: it follows castles, alliances and banners. */
  settleLand(): void;
  /** How many border hexes a lord has from another whom he has beaten, for as long as that banner hangs. */
  spoils(winner: number, beaten: number): number;
}

interface WorldDesk extends Pick<World, 'marks' | 'layers'> {
  readonly play: Play;
  readonly store: SiteStore;
  readonly visits: Visits;
}

function citiesOf({ play, store, marks }: WorldDesk): WorldCity[] {
  const places = new Map(store.sites().map((place) => [place.id, place]));
  const skies = new Map(store.skySites().map((place) => [place.id, place]));
  const present = play.playing();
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

/** What decides whose land is whose. */
const claimants = (cities: readonly WorldCity[]) =>
  cities.map(({ id, x, y, hall, ally, sp, bare }) => ({
    id,
    ...hexAt(x, y),
    hall,
    ...(ally && { ally }),
    ...(sp && { sp }),
    ...(bare && { bare }),
  }));

function settleLand(desk: WorldDesk): void {
  const { play, store } = desk;
  const rows = claimants(citiesOf(desk));
  const held = new Map(store.lands().map(({ id, land }) => [id, land]));
  const lands = [...landOfCities(rows, Date.now())].map(
    ([id, land]) => [id, JSON.stringify(normSiteLand(land))] as const,
  );
  const changed = lands.filter(([id, land]) => land !== held.get(id));
  play.together(() => {
    for (const land of changed) store.keepLand(...land);
  });
  play.inform(...changed.map(([id]) => id));
}

/**
 * Takes small cities off a crowded map whose lords have been away for half a year: they keep all that they have, and choose
 * another place when they return. True when there were any.
 */
function makeRoom({ play, store, visits }: WorldDesk): boolean {
  const crowd = store.sites().length - CROWDED;
  if (crowd <= 0) return false;
  const isSmall = (city: Neighbour | null): boolean => !city || (city.hall <= SLEEP_HALL && !city.realm);
  const left = store
    .left(visits.latest() - LEFT_MS)
    .filter((id) => !play.present(id) && isSmall(play.towns.card(id)))
    .slice(0, crowd);
  for (const id of left) store.remove(id);
  return left.length > 0;
}

/**
 * The same among the Sky Isles for cities of the New Realm. Whoever returns lives where he did, and is on the map again as soon as
 * nobody else stands there. True when there were any.
 */
function makeSkyRoom({ play, store, visits }: WorldDesk): boolean {
  const crowd = store.skySites().length - SKY_CROWDED;
  if (crowd <= 0) return false;
  const left = store
    .skyLeft(visits.latest() - LEFT_MS)
    .filter((id) => !play.present(id))
    .slice(0, crowd);
  for (const id of left) store.removeSky(id);
  return left.length > 0;
}

/** Why a lord's second city can't stand there: others do, or have just been given the place. */
function skyRefusal({ play, store }: WorldDesk, account: number, x: number, y: number) {
  const since = Date.now() - CLAIM_MS;
  const stands = ({ id, time }: SkySite): boolean => id !== account && (time > since || !!play.towns.card(id)?.sky);
  return skySiteCheck(x, y, store.skySites().filter(stands));
}

/** Keeps the places among the isles as the cities tell of them. */
function followSkies(desk: WorldDesk): void {
  const { play, store } = desk;
  // A store from before the server gave out these places has them in its cities.
  if (!store.skySites().length) for (const { id, sky } of play.towns.cards()) if (sky) store.putSky(id, ...sky, 0);
  // A city that comes up elsewhere has drifted with the isles. One that stands on another's place is on no map.
  play.towns.onKept.push(({ now: { id, sky } }) => {
    if (!sky) return;
    const held = store.skySite(id);
    if (held?.x === sky[0] && held.y === sky[1]) return;
    // He has made room, and isn't back yet.
    if (!held && !play.present(id)) return;
    if (!skyRefusal(desk, id, ...sky)) store.putSky(id, ...sky, Date.now());
  });
}

export function openWorld(db: Database, play: Play): World {
  const visits = openVisits(db);
  const store = openSiteStore(db);
  const desk: WorldDesk = { play, store, visits, marks: [], layers: [] };
  const { sites } = store;
  function site(id: number): Site | null {
    const found = store.site(id);
    return found && { ...found, built: play.towns.card(id)?.land ?? [] };
  }
  followSkies(desk);
  play.standing.push(({ id }) => {
    const place = site(id);
    if (!place) return [due(0, '_terr', { land: null })];
    const { x, y, land } = place;
    return [due(0, '_site', { x, y }), ...(land ? [due(0, '_terr', { land })] : [])];
  });

  const cities = shared(MAP_MS, () => citiesOf(desk));
  function settle(): void {
    cities.renew();
    settleLand(desk);
  }

  const fetchWorld: Operation<'fetchWorld'> = (who) => {
    if (!who) return { err: 'auth' };
    // The longest answer of all that only read.
    if (!allowed(`map ${who.id}`, CALLS)) return { err: 'limit' };
    const now = Date.now();
    const placed = site(who.id) !== null;
    // He has come to look for a place.
    if (!placed) play.together(() => makeRoom(desk) && settle());
    if (!play.towns.card(who.id)?.sky) play.together(() => makeSkyRoom(desk) && cities.renew());
    const shown: WorldSnapshot = { now, placed, ...(placed && { me: who.id }), cities: cities() };
    return Object.assign(shown, ...desk.layers.map((layer) => layer(who, now)));
  };

  const foundCity: Operation<'foundCity'> = (who, { x, y }) => {
    if (!who) return { err: 'auth' };
    if (typeof x !== 'number' || typeof y !== 'number' || !Number.isFinite(x + y)) return { err: 'bounds' };
    if (site(who.id)) return { err: 'placed' };
    const place = snapHex(x, y);
    const err = siteCheck(place.q, place.r, occupiedHexes([...sites(), ...HILLS]));
    if (err) return { err };
    play.together(() => {
      store.add(who.id, place.x, place.y);
      settle();
    });
    return { x: place.x, y: place.y };
  };

  const claimSkySite: Operation<'claimSkySite'> = (who, { x, y }) => {
    if (!who) return { err: 'auth' };
    if (typeof x !== 'number' || typeof y !== 'number') return { err: 'bounds' };
    const err = skyRefusal(desk, who.id, x, y);
    if (err) return { err };
    store.putSky(who.id, x, y, Date.now());
    return {};
  };

  const { marks, layers } = desk;
  return {
    operations: { fetchWorld, foundCity, claimSkySite },
    sites,
    site,
    marks,
    layers,
    settleLand: settle,
    spoils: (winner, beaten) => spoilHexes(claimants(cities()), Date.now(), winner, beaten),
  };
}
