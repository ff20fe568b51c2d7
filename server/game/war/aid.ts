import type { Fighter } from '../../../src/core/types/battle';
import { HELP_TIME_FACTOR } from '../../../src/game/online/assist';
import { GUESTS_MAX } from '../../../src/game/online/war';
import type { Helper } from '../../../src/game/orders/war';
import type { Operation } from '../../http';
import { attempt } from '../faults';
import { moment } from '../moment';
import type { Site } from '../sitestore';
import { allies, type WarDesk } from './desk';
import { fallenIds, type Parties } from './parties';
import { NEVER, type StoredTrip, type Trips } from './trips';

/** Reinforcements: parties that stand by an ally until they are called home. */

export interface Aid {
  readonly sendHelp: Operation<'sendHelp'>;
  /** Parties that stand in a city of a lord, and those who will have come by a given time; the hurt stay in bed. */
  guests(host: number, by?: number): StoredTrip[];
  /** Goes through them all with those of each party who fell; `places` are theirs among all guests. */
  fell(guests: readonly StoredTrip[], places: readonly number[], tell: (trip: StoredTrip, ids: number[]) => void): void;
  /** Some of a party nurse their wounds where they are. */
  hurt(trip: StoredTrip, ids: readonly number[], until: number): void;
  /** A lord has healed all his heroes. */
  heal(account: number): void;
  /** One has reached its goal. */
  arrive(trip: StoredTrip): void;
  /** Whoever is no ally any more goes home. */
  tick(): void;
}

export const fightersOf = (trips: readonly StoredTrip[]): Fighter[] =>
  trips.flatMap(({ account, party }) => party.map((fighter) => ({ ...fighter, u: account })));

/** The lords who have sent them, and how many each. */
export function sendersOf({ nameOf }: Pick<WarDesk, 'nameOf'>, trips: readonly StoredTrip[]): Helper[] {
  const sent = new Map<number, number>();
  for (const { account, party } of trips) sent.set(account, (sent.get(account) ?? 0) + party.length);
  return [...sent].filter(([, n]) => n > 0).map(([account, n]) => ({ name: nameOf(account), n }));
}

/** Heroes of allies who stand in a city. */
export const heroesWith = (trips: Trips, host: number): number =>
  trips
    .all()
    .reduce((n, { help, state, to, n: heroes }) => n + (help && state === 'station' && to === host ? heroes : 0), 0);

/** Ms that a lord's heroes need to an ally. */
export const aidRoad = ({ road }: Pick<Parties, 'road'>, account: number, home: Site, ally: Site): number =>
  Math.round(road(account, home, ally, false) * HELP_TIME_FACTOR);

/** Those of a party who can fight at that time. */
export function ablePart(trip: StoredTrip, now: number): StoredTrip {
  const { sore, party } = trip;
  return sore ? { ...trip, party: party.filter(({ heroId = 0 }) => (sore[heroId] ?? 0) <= now) } : trip;
}

export function openAid(desk: WarDesk, parties: Parties): Aid {
  const { play, trips, world, race, nameOf, told, allied } = desk;
  const coming = (host: number): StoredTrip[] =>
    trips.all().filter(({ help, to, state }) => help && to === host && state !== 'back');

  const sendHelp: Aid['sendHelp'] = (who, args) => {
    const party = parties.partyOf(who, args, 'help');
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    const site = Number.isSafeInteger(args.to) ? world.site(Number(args.to)) : null;
    if (!site || site.id === who.id) return { err: 'target' };
    if (!allies(desk, who.id, site.id)) return { err: 'notally' };
    const there = coming(site.id).reduce((n, trip) => n + trip.n, 0);
    if (there + party.ids.length > GUESTS_MAX) return { err: 'helpFull' };
    const arrive = moment() + aidRoad(parties, who.id, party.home, site);
    return parties.send(who.id, party, { to: site.id, foe: nameOf(site.id), x: site.x, y: site.y, arrive, help: true });
  };

  return {
    sendHelp,
    guests: (host, by = 0) =>
      coming(host)
        .filter(({ state, arrive }) => state === 'station' || arrive <= by)
        .map((trip) => ablePart(trip, Math.max(by, moment()))),
    hurt({ id }, ids, until) {
      // Its lord may have called it home meanwhile.
      const trip = trips.find(id);
      if (trip?.state !== 'station') return;
      const sore = { ...trip.sore, ...Object.fromEntries(ids.map((hero) => [hero, until])) };
      trips.keep({ ...trip, sore }, NEVER);
    },
    heal(account) {
      for (const trip of trips.all()) {
        if (trip.account === account && trip.sore && trip.state === 'station') trips.keep({ ...trip, sore: {} }, NEVER);
      }
    },
    fell(guests, places, tell) {
      let from = 0;
      for (const trip of guests) {
        const own = places.filter((i) => i >= from && i < from + trip.party.length).map((i) => i - from);
        from += trip.party.length;
        const ids = fallenIds(trip.party, own);
        // Whoever has left the game while the battle raged has taken his heroes with him.
        if (play.accounts.byId(trip.account)) tell(trip, ids);
      }
    },
    arrive(trip) {
      if (!allies(desk, trip.account, trip.to)) return parties.turn(trip);
      trips.keep({ ...trip, state: 'station' }, NEVER);
      race.score(trip.account, 'help');
      told(trip.account, trip.to);
    },
    tick() {
      for (const trip of trips.all()) {
        if (!trip.help || trip.state === 'back' || parties.busy(trip)) continue;
        if (allied.of(trip.account) && allies(desk, trip.account, trip.to) && world.site(trip.to)) continue;
        attempt(`Trip ${trip.id}`, () => parties.recall(trip));
      }
    },
  };
}
