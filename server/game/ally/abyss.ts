/*
 * Sends parties to the floor that is open, calls them back when their time is up and takes what
 * they did off its health. A trip is written as 'new' before the lord's city is asked, becomes
 * 'out' when the city has let the party go, and 'done' when tick has found it due and the city has
 * told the damage. The numbers of the orders are kept with the trip, so after a stop an answer can
 * be asked for without giving the order twice. Floors are read through floorsOf, which measures
 * them anew when the parties of the alliance have changed.
 */
import { dayKey, dayTime } from '../../../src/core/calendar';
import { MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import { ABYSS_TRIPS } from '../../../src/game/online/alliance';
import { ABYSS_FLOORS, ABYSS_PRIZE, abyssTripMinutes } from '../../../src/game/online/trips';
import { HURT_MS } from '../../../src/game/online/war';
import type { OrderOutcome } from '../../../src/game/orders/commands';
import type { AbyssState } from '../../../src/net/records/alliance';
import type { Operation } from '../../http';
import { allowed, CALLS } from '../attempts';
import { thisWeek } from '../calendar';
import { answerOrNull, complain } from '../faults';
import { asOf, moment } from '../moment';
import { type AbyssStore, type AbyssTrip, type Floors, openAbyssStore } from './abyssstore';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import { type Muster, topOf, wholeOf } from './muster';
import type { Points } from './points';
import type { GivePrize } from './prizes';

/** The Abyss: each week five floors, which all parties of an alliance wear down together. */

/** Of the ten strongest heroes in a lord's home city: so many go in a party. */
const PARTY_SHARE = 0.4;
/** What a floor asks of a party, and its health in parties of all. */
const NEED = [0.7, 0.15] as const;
/**
 * Floor k gets 0.8 + 0.1 * k: 0.9 on the first floor, 1.1 on the third.
 */
const HEALTH = [0.8, 0.1] as const;
const PARTIES = 0.6;
/**
 * Multiplied by the number of the floor: the third gives the alliance 150.
 */
const FLOOR_POINTS = 50;
/** Further minutes for the best, a floor. */
const BEST = [15, 10, 5] as const;
const LOG = 20;

export interface Abyss {
  readonly abyssOp: Operation<'abyssOp'>;
  record(ally: number, me: number): AbyssState;
  tick(now: number): void;
}

/**
 * Built once by openAbyss and handed through the functions below, so they share one store and one
 * busy set.
 */
interface AbyssDesk extends AllyDesk {
  readonly muster: Muster;
  readonly points: Points;
  readonly prize: GivePrize;
  readonly had: Coins['had'];
  readonly abyss: AbyssStore;
  /** Trips whose cities are being asked. */
  readonly busy: Set<number>;
}

/** Measured at the first look, and anew when members have come or gone: what has been done by then stays the same part. */
function floorsOf({ muster, abyss }: AbyssDesk, ally: number, week = thisWeek()): Floors {
  const known = abyss.floors(ally, week);
  // Older cards know only both cities together.
  const parties = muster.parts(ally, ({ home, power: all }) => PARTY_SHARE * (home || all), known?.parties);
  // This compares identity, not content: unless muster.parts hands back the very object it was
  // given, the floors are measured and written anew.
  if (known && parties === known.parties) return known;
  // Parties of 0 would pull the middle down, so they are left out. With four others the index (4 -
  // 1) >> 1 picks the second weakest; with none it is -1 and power becomes 0.
  const able = Object.values(parties).filter((one) => one > 0);
  // Of two friends the weaker one: both are to go down.
  const power = able.sort((a, b) => a - b)[(able.length - 1) >> 1] ?? 0;
  const [least, more] = HEALTH;
  const floors = Array.from({ length: ABYSS_FLOORS }, (_, i) => {
    // If wholeOf gives 1000, the first floor has 0.6 * 1000 * 0.9 = 540. The least of 10 keeps the
    // division by whole below from meeting a zero at the next measuring.
    const max = Math.max(10, Math.round(PARTIES * wholeOf(parties) * (least + more * (i + 1))));
    const { hp, max: whole } = known?.floors[i] ?? { hp: 1, max: 1 };
    // A floor at 30 of 60 whose max becomes 80 gets 40. Rounding up keeps a standing floor from
    // falling by the new measuring alone, and one at 0 stays there. Without earlier floors, 1 of 1
    // means full health.
    return { hp: Math.ceil((max * hp) / whole), max };
  });
  // An existing row keeps its down in begin, so fallen floors stay fallen.
  abyss.begin(ally, week, { parties, power, floors });
  return { parties, power, floors, down: known?.down ?? 0 };
}

/**
 * With a power of 1000 the first floor asks for 850 and the third for 1150.
 */
const needOf = ({ power }: Floors, floor: number): number => Math.round(power * (NEED[0] + NEED[1] * floor));

// Going down

/** The city has answered whether its party went. Until that is written nobody would call it back. */
const leave = (
  { play, changed, abyss }: AbyssDesk,
  trip: Pick<AbyssTrip, 'id' | 'ally'>,
  answer: OrderOutcome<'_abyss'> | null,
): Promise<boolean> =>
  play.insist(`Trip ${trip.id} into the Abyss`, async () => {
    // An array means that the party went. Any other outcome, null included, deletes the trip.
    const went = Array.isArray(answer);
    if (went) abyss.leave(trip.id);
    else abyss.drop(trip.id);
    changed(trip.ally);
    return went;
  });

/**
 * Nothing is awaited before abyss.add, so two calls of one lord can't both pass the limits before
 * either has written its row.
 */
const goDown =
  (desk: AbyssDesk): Abyss['abyssOp'] =>
  async (who, { pid }) => {
    const { play, members, abyss } = desk;
    const party = Number(pid);
    if (!who) return { err: 'auth' };
    const me = members.of(who.id);
    if (!me) return { err: 'noally' };
    if (!allowed(`ally ${me.id}`, CALLS)) return { err: 'rate' };
    if (!play.present(me.id)) return { err: 'offline' };
    const week = floorsOf(desk, me.ally);
    const k = week.down + 1;
    if (k > ABYSS_FLOORS) return { err: 'cleared' };
    const now = Date.now();
    const end = now + abyssTripMinutes(k) * MINUTE_MS;
    // The floors belong to a week, so a trip has to end before the next one begins.
    if (end >= dayTime(thisWeek(), 0) + WEEK_MS) return { err: 'late' };
    const mine = abyss.tripsOf(me.id, thisWeek());
    const today = dayKey(Date.now());
    // Dropped trips have no row any more, so a party that was refused uses up neither the week nor
    // the day.
    if (mine.length >= ABYSS_TRIPS.week) return { err: 'week' };
    if (mine.filter((trip) => trip.k === k && trip.day === today).length >= ABYSS_TRIPS.day) return { err: 'day' };
    // The one before is still setting out: his page asks again.
    if (mine.some(({ state }) => state === 'new')) return { err: 'offline' };
    // It holds its place while the city is asked.
    const id = abyss.add({ account: me.id, ally: me.ally, week: thisWeek(), day: today, k, start: now, end });
    const best = await answerOrNull(`The party of ${me.id}`, play.look(me.id, { about: 'abyss', party, floor: k }));
    // A word from the city is passed on as the error, and null becomes 'offline'. The row has to
    // go in both cases, or its state 'new' would block the next try.
    if (typeof best !== 'number') {
      abyss.drop(id);
      return { err: best ?? 'offline' };
    }
    const order = { trip: id, floor: k, end, party, need: needOf(week, k) };
    // Keeps the bound for the damage and the number of the order, by which askUnsure tells a trip
    // that was ordered from one that wasn't.
    const note = (n: number): void => {
      abyss.measure(id, best);
      abyss.sent(id, n);
    };
    // Where that can't be written nobody goes, and the place is free again.
    const answer = await answerOrNull(`The party of ${me.id}`, play.ask(me.id, 0, '_abyss', order, note));
    return (await leave(desk, { id, ally: me.ally }, answer)) ? {} : { err: 'busy' };
  };

// Coming back

function fell(desk: AbyssDesk, ally: number, week: string, k: number, last: AbyssTrip): void {
  const { members, chat, points, prize, had, abyss } = desk;
  const sharers = members.sharers(ally);
  // Each lord is paid for a floor once a week, with whichever alliance he has reached it.
  const key = `aby:${week}:${k}`;
  const there = abyss
    .trips(ally, week)
    .filter((trip) => trip.k === k && sharers.has(trip.account) && !had(trip.account, key));
  // Several trips of one lord to this floor add up to one entry. The keys become strings, hence
  // Number(id) below.
  const dealt: Record<string, number> = {};
  for (const { account, dmg } of there) dealt[account] = (dealt[account] ?? 0) + dmg;
  // Equal sums stay in the order of the keys, which for whole numbers is ascending: the lower
  // account number gets the better place.
  const places = Object.entries(dealt).sort((a, b) => b[1] - a[1]);
  for (const [i, [id]] of places.entries()) {
    // On floor 2 the first place adds 15 * 2 = 30 minutes and the second 20; from the fourth place
    // on nothing is added.
    const gold = ABYSS_PRIZE.min * k + (BEST[i] ?? 0) * k;
    // Whoever struck last gets two medals and an h1 more, whatever his place.
    const final = Number(id) === last.account;
    const reward = {
      gold,
      ni: ABYSS_PRIZE.medals * k + (final ? 2 : 0),
      ...(final && { h1: 1 }),
      ...(k >= ABYSS_PRIZE.chest && { chest: 1 }),
      ...(k === ABYSS_FLOORS && { goods: { ley: 1 } }),
    };
    prize(Number(id), { key, reward, place: i + 1, coins: ABYSS_PRIZE.coins * k });
  }
  const xp = FLOOR_POINTS * k;
  points.grow(ally, xp);
  const text = k === ABYSS_FLOORS ? 'aby.sys.keeper' : 'aby.sys.down';
  chat.say(ally, text, { k, name: last.name, n: places.length, xp });
}

function count(desk: AbyssDesk, trip: AbyssTrip, answer: OrderOutcome<'_abyssEnd'>): void {
  const { play, members, race, changed, abyss } = desk;
  const { id, account, ally, week, k, most } = trip;
  const { ok = false, d = 0 } = typeof answer === 'object' && answer ? answer : {};
  // The city can't report more than was measured before the trip; an answer without d counts as 0.
  const dmg = Math.min(d, most);
  // Whoever has left the alliance, or has seen its end, comes home without having done anything for it.
  const counts = members.sharers(ally).has(account);
  const { floors, down } = counts ? floorsOf(desk, ally, week) : { floors: [], down: 0 };
  const floor = floors[k - 1];
  // The floor may have fallen while the party was under way. Its damage is then still noted and
  // the lord still scores, but no floor loses health.
  const open = floor !== undefined && down === k - 1;
  if (open) floor.hp = Math.max(0, Math.round(floor.hp - dmg));
  const falls = open && floor.hp < 1;
  play.together(() => {
    // This has to come before fell, which reads the trips again and would otherwise miss the
    // damage of this one.
    abyss.done(id, ok, counts ? dmg : 0, falls);
    if (open) abyss.keep(ally, week, floors, falls ? k : down, falls ? moment() : 0);
    if (falls) fell(desk, ally, week, k, trip);
    if (counts) race.score(account, 'abyss');
  });
  changed(ally);
}

async function comeBack(desk: AbyssDesk, trip: AbyssTrip): Promise<void> {
  const { play, war, abyss, busy } = desk;
  // A trip stays due until it is done, so a later tick finds it again while its city is still
  // being asked.
  if (busy.has(trip.id)) return;
  busy.add(trip.id);
  try {
    const until = moment() + HURT_MS;
    const note = (n: number): void => {
      abyss.called(trip.id, n);
      war.hurt(trip.account, until);
    };
    // If the order to come back has a number already, its answer is fetched and no second order is
    // given.
    const answer = trip.back
      ? await play.answerTo(trip.account, '_abyssEnd', trip.back)
      : await play.ask(trip.account, 0, '_abyssEnd', { trip: trip.id, until }, note);
    count(desk, trip, answer);
  } finally {
    // When asking has failed the trip is still 'out', and a later tick can try again.
    busy.delete(trip.id);
  }
}

function logOf(all: readonly AbyssTrip[]): AbyssState['log'] {
  // One trip gives up to three lines. The fall gets end + 1, so that it stands above the hit that
  // caused it when the newest come first.
  const events = all.flatMap(({ name: u, k, start, end, state, ok, dmg, last }): AbyssState['log'][number][] => [
    { t: 'go', u, k, at: start },
    ...(state === 'done' ? [{ t: 'hit' as const, u, k, ok: ok === 1, d: dmg, at: end }] : []),
    ...(last ? [{ t: 'down' as const, u, k, at: end + 1 }] : []),
  ]);
  return events.sort((a, b) => b.at - a.at).slice(0, LOG);
}

/** Asks for whoever was on his way out when the server stopped. */
function askUnsure(desk: AbyssDesk): void {
  const { play, abyss } = desk;
  for (const trip of abyss.unsure()) {
    // Without a number no order was noted for the city, so the trip is deleted. Otherwise the
    // answer decides between 'out' and deletion, as in goDown.
    if (!trip.sent) abyss.drop(trip.id);
    else
      void play
        .answerTo(trip.account, '_abyss', trip.sent)
        .then((answer) => leave(desk, trip, answer))
        .catch((error) => complain(`Trip ${trip.id}`, error));
  }
}

function recordOf(desk: AbyssDesk, ally: number, me: number): AbyssState {
  const { play, abyss } = desk;
  const state = floorsOf(desk, ally);
  const { floors, down } = state;
  // Once every floor is down this is 0, and the table and the need below keep to the last floor.
  const cur = down < ABYSS_FLOORS ? down + 1 : 0;
  const all = abyss.trips(ally, thisWeek());
  const mine = abyss.tripsOf(me, thisWeek());
  const shown = all.filter(({ k, state: where }) => k === (cur || ABYSS_FLOORS) && where === 'done');
  const sum = (of: (trip: AbyssTrip) => number): Record<string, number> => {
    const table: Record<string, number> = {};
    for (const trip of shown) table[trip.account] = (table[trip.account] ?? 0) + of(trip);
    return table;
  };
  const nameOf = (id: number): string => play.accounts.byId(id)?.name ?? '?';
  const monday = dayTime(thisWeek(), 0);
  return {
    cur,
    floors: floors.map(({ hp, max }, i) => ({
      k: i + 1,
      hp,
      max,
      st: i < down ? ('down' as const) : i === down ? ('open' as const) : ('shut' as const),
    })),
    myDay: mine.filter(({ k, day }) => k === cur && day === dayKey(Date.now())).length,
    myWeek: mine.length,
    trips: mine.filter(({ state: where }) => where === 'out').map(({ k, end }) => ({ k, end })),
    rows: topOf(
      sum(({ dmg }) => dmg),
      me,
      nameOf,
      sum(() => 1),
    ).top,
    log: logOf(all),
    top: abyss.deepest(thisWeek()).map(({ at, ...row }) => ({ ...row, ms: at - monday })),
    ends: monday + WEEK_MS,
    need: needOf(state, cur || ABYSS_FLOORS),
  };
}

export function openAbyss(room: AllyDesk, muster: Muster, points: Points, prize: GivePrize, had: Coins['had']): Abyss {
  const abyss = openAbyssStore(room.db);
  const desk: AbyssDesk = { ...room, muster, points, prize, had, abyss, busy: new Set() };

  // Has to run before abyssOp is handed out: a trip that is just being set up is 'new' as well and
  // would be taken for a leftover.
  askUnsure(desk);
  return {
    abyssOp: goDown(desk),
    record: (ally, me) => recordOf(desk, ally, me),
    tick(now) {
      for (const trip of abyss.due(now)) {
        // tick doesn't wait for the cities, and a trip that fails is reported without holding up
        // the others.
        asOf(trip.end, () => comeBack(desk, trip)).catch((error) => complain(`Trip ${trip.id} into the Abyss`, error));
      }
      // Two weeks are longer than the week that the lists above look at, so they lose no trip by
      // this.
      abyss.forget(now - 2 * WEEK_MS);
    },
  };
}
