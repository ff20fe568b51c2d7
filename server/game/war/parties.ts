import { isHuntBoss } from '../../../src/core/calendar';
import type { Fighter } from '../../../src/core/types/battle';
import { DEAD_LOCK_MS, PARTY_MAX, SQUADS_MAX } from '../../../src/game/online/war';
import type { RefusalIn, Verdict } from '../../../src/net/refusals';
import type { Account } from '../../http';
import { moment } from '../moment';
import type { Site } from '../sitestore';
import { partyAnswer } from './answers';
import type { WarDesk } from './desk';
import { type Point, roadMs } from './road';
import { type Loot, NEVER, NO_LOOT, orderedAt, type StoredTrip, type Trip } from './trips';

/** How parties leave their cities and come home again. */

export interface Party {
  readonly ids: readonly number[];
  readonly w: 0 | 1;
  readonly home: Site;
}
/** Where a party goes, and what for. */
type Plan = Pick<Trip, 'to' | 'foe' | 'x' | 'y' | 'arrive'> &
  Partial<Pick<Trip, 'boss' | 'nest' | 'help' | 'rally' | 'via' | 'ally' | 'part' | 'moves' | 'state' | 'ordered'>>;

/** In a hunt everybody sends as many as he likes. */
type Errand = 'attack' | 'hunt' | 'help';

interface Outcome {
  readonly fallen?: readonly number[];
  readonly won?: boolean;
  readonly loot?: Loot;
  readonly fame?: number;
}

export interface Parties {
  /** The party of a call, or why it can't leave. */
  partyOf(
    who: Account | null,
    sent: { readonly ids?: unknown; readonly w?: unknown },
    errand: Errand,
  ): Party | RefusalIn<'war'>;
  /** Ms that a lord's party needs for a way; an attack feels the land of the city that it goes to. */
  road(account: number, from: Site, to: Point, hostile: boolean): number;
  /** Sends it; the city may refuse. */
  send(account: number, party: Party, plan: Plan): Promise<Verdict<'war'>>;
  /** While a city is asked for a trip, the clock leaves it alone. */
  alone<T>(trip: StoredTrip, work: () => Promise<T>): Promise<T>;
  busy(trip: StoredTrip): boolean;
  /** Ms that a party needs from its goal to its home: a rally's squads have come another way. */
  wayHome(trip: StoredTrip): number;
  /** Sends a party home from where it is. */
  turn(trip: StoredTrip, outcome?: Outcome): void;
  /** Calls one back that hasn't arrived, or stands somewhere. */
  recall(trip: StoredTrip): void;
  comeHome(trip: StoredTrip): void;
}

export const fallenIds = (party: readonly Fighter[], places: readonly number[]): number[] =>
  places.flatMap((i) => party[i]?.heroId ?? []);
export const includesHero = (party: readonly Fighter[], ids: readonly number[]): boolean =>
  party.some(({ heroId }) => heroId !== undefined && ids.includes(heroId));
/** Heroes who fell abroad can be raised from then on. */
export const lockUntil = (now: number): number => now + DEAD_LOCK_MS;
/** A party that strikes; those who stand by others have their own limit. */
const attacks = ({ help, state, boss = 0 }: StoredTrip): boolean => !help && state !== 'back' && !isHuntBoss(boss);

const partyOf =
  (desk: WarDesk): Parties['partyOf'] =>
  (who, { ids, w }, errand) => {
    const { play, world, trips } = desk;
    if (!who) return 'auth';
    const home = world.site(who.id);
    if (!home) return 'unplaced';
    if (!play.present(who.id)) return 'offline';
    const heroes = Array.isArray(ids) ? ids.filter((id): id is number => Number.isSafeInteger(id)) : [];
    if (!heroes.length) return 'empty';
    if (heroes.length > PARTY_MAX || (w !== 0 && w !== 1)) return 'bad';
    const mine = trips.all().filter((trip) => trip.account === who.id);
    // The one before is still setting out: his page asks again.
    if (mine.some((trip) => !trip.party.length)) return 'offline';
    // A city that was tampered with sends the same hero again.
    if (mine.some((trip) => trip.w === w && includesHero(trip.party, heroes))) return 'busy';
    const party: Party = { ids: heroes, w, home };
    if (errand === 'hunt') return party;
    if (errand === 'attack') return mine.filter(attacks).length >= SQUADS_MAX ? 'max' : party;
    const helps = mine.filter(({ help, state }) => help && state !== 'back');
    return helps.length >= SQUADS_MAX ? 'helpMax' : party;
  };

function road({ allied }: WarDesk, account: number, from: Site, to: Point, hostile: boolean): number {
  return Math.round(roadMs(from, to, hostile) / (1 + allied.perks(account).march));
}

function wayHome(desk: WarDesk, trip: StoredTrip): number {
  const home = desk.world.site(trip.account);
  const gathered = trip.rally !== undefined && home !== null;
  return gathered ? road(desk, trip.account, home, trip, false) : (trip.road ?? trip.arrive - trip.depart);
}

function turn(
  desk: WarDesk,
  trip: StoredTrip,
  { fallen = [], won = false, loot = NO_LOOT, fame = 0 }: Outcome = {},
): void {
  const { trips, told } = desk;
  const now = moment();
  const party = trip.party.filter(({ heroId }) => heroId === undefined || !fallen.includes(heroId));
  const back = now + wayHome(desk, trip);
  const gone = { ...trip, state: 'back' as const, ret: now, back, party, n: party.length, won, loot, fame };
  if (party.length) trips.keep(gone, back);
  // Nobody is left, but what they have won is their lord's.
  else comeHome(desk, gone);
  told(trip.account, trip.to);
}

function recall(desk: WarDesk, trip: StoredTrip): void {
  const { world, trips, told } = desk;
  const now = moment();
  const home = world.site(trip.account);
  // A rally waits before its leader's city, not at its goal.
  const spot = (trip.state === 'gather' && world.site(trip.via ?? 0)) || trip;
  // The leader's own heroes haven't left yet. Of the others, whoever has arrived has the whole way before him.
  const waits = trip.state === 'gather' && trip.via === trip.account;
  if (!home || (!waits && (trip.state === 'station' || now >= trip.arrive))) {
    turn(desk, { ...trip, x: spot.x, y: spot.y });
    return;
  }
  const gone = waits ? 0 : now - trip.depart;
  const share = gone / Math.max(1, trip.arrive - trip.depart);
  // A rally sets out from its leader's city: those of the others have another way home than they came.
  const host = trip.rally !== undefined && trip.state === 'out' ? world.site(trip.via ?? 0) : null;
  const from = host ?? home;
  const place = { x: from.x + (spot.x - from.x) * share, y: from.y + (spot.y - from.y) * share };
  if (host) {
    turn(desk, { ...trip, ...place, turned: true });
    return;
  }
  const back = now + gone;
  trips.keep({ ...trip, ...place, state: 'back', ret: now, back, turned: true, won: false }, back);
  told(trip.account, trip.to);
}

/** The trip is over before it began; whoever has left for it all the same comes home. */
function giveUp({ play, trips }: WarDesk, trip: StoredTrip): void {
  const { id, account, w, foe } = trip;
  play.order(account, w, '_raidBack', { trip: id, loot: NO_LOOT, fame: 0, foe, boss: true });
  trips.end(trip);
}

/** Takes the parties that cities send; without one the trip is over. */
function awaitParties(desk: WarDesk): void {
  const { play, trips, lords, dues, allied, told } = desk;
  dues.onAnswer('march', async (account, { trip: id }, answer) => {
    const { w = 0, ids = [] } = trips.find(Number(id)) ?? {};
    const stored = await play.look(account, { about: 'party', w, ids });
    const party = stored ? partyAnswer(answer, ids, stored) : [];
    return () => {
      const trip = trips.find(Number(id));
      if (!trip) return;
      if (party.length) {
        const engines = trip.part && stored ? stored.engines : [];
        trips.keep({ ...trip, party, engines, n: party.length }, trip.rally ? NEVER : trip.arrive);
        // Whoever attacks others needs no protection; a rally's lords lose theirs when it sets out.
        if (trip.part && !trip.rally) lords.expose(account, orderedAt(trip));
      } else if (Array.isArray(answer)) giveUp(desk, trip);
      else trips.end(trip);
      told(account, trip.to, ...(trip.rally === undefined ? [] : allied.members(allied.of(account))));
    };
  });
  // An older server has sent them out without a note that it waits for them.
  const awaited = new Set(dues.openOf('march').map(({ trip }) => trip));
  for (const trip of trips.all())
    if (!trip.party.length && !awaited.has(trip.id)) play.together(() => giveUp(desk, trip));
}

async function send(
  { play, trips, lords, dues }: WarDesk,
  ...[account, { ids, w }, plan]: Parameters<Parties['send']>
): ReturnType<Parties['send']> {
  const now = moment();
  const { part = '', help } = plan;
  const { trip, left } = play.together(() => {
    const party = { w, party: [], engines: [], depart: now, ids, n: ids.length, moves: [], state: 'out' as const };
    const tactic = part && { atac: lords.get(account).att };
    // The number comes first: the city ties its heroes to it.
    const { id } = trips.add(account, { ...party, part, ...plan, ...tactic }, plan.arrive);
    const errand = help ? ('help' as const) : part || ('boss' as const);
    const args = { trip: id, heroes: ids, part: errand, foe: plan.foe };
    return { trip: id, left: dues.ask(account, 'march', { trip: id }, { w, name: '_march', args }) };
  });
  await left;
  return trips.find(trip)?.party.length ? {} : { err: 'busy' };
}

function comeHome({ play, trips, told }: WarDesk, trip: StoredTrip): void {
  const { id, account, w, loot = NO_LOOT, fame = 0, foe, boss, nest, party } = trip;
  const afar = boss !== undefined || nest !== undefined;
  play.together(() => {
    const n = party.length;
    const off = trip.turned && trip.back === trip.ret && { off: true };
    play.order(account, w, '_raidBack', { trip: id, loot, fame, foe, boss: afar, n, ...off });
    trips.end(trip);
  });
  told(account);
}

export function openParties(desk: WarDesk): Parties {
  const busy = new Set<number>();
  awaitParties(desk);
  return {
    partyOf: partyOf(desk),
    road: (account, from, to, hostile) => road(desk, account, from, to, hostile),
    async alone({ id }, work) {
      busy.add(id);
      try {
        return await work();
      } finally {
        busy.delete(id);
      }
    },
    busy: ({ id, party }) => !party.length || busy.has(id),
    send: (...party) => send(desk, ...party),
    wayHome: (trip) => wayHome(desk, trip),
    turn: (trip, outcome) => turn(desk, trip, outcome),
    recall: (trip) => recall(desk, trip),
    comeHome: (trip) => comeHome(desk, trip),
  };
}
