import { dayKey, dayTime } from '../../../src/core/calendar';
import { HOUR_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import { ABYSS_TRIPS } from '../../../src/game/online/alliance';
import { ABYSS_FLOORS, abyssTripMinutes } from '../../../src/game/online/trips';
import type { OrderOutcome } from '../../../src/game/orders/commands';
import type { AbyssState } from '../../../src/net/records/alliance';
import type { Operation } from '../../http';
import { allowed, CALLS } from '../attempts';
import { thisWeek } from '../calendar';
import { complain } from '../faults';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import { type Muster, topOf } from './muster';
import type { Points } from './points';

/** The Abyss: each week five floors, which all parties of an alliance wear down together. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS abysses (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    /* Power of a usual lord, and health of the floors, as JSON. */
    power REAL NOT NULL,
    floors TEXT NOT NULL,
    down INTEGER NOT NULL DEFAULT 0,
    /* When the last floor fell. */
    at INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (ally, week)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS abyss_trips (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    week TEXT NOT NULL,
    day TEXT NOT NULL,
    k INTEGER NOT NULL,
    start INTEGER NOT NULL,
    end INTEGER NOT NULL,
    /* The most that its party can do. */
    most REAL NOT NULL,
    /* Numbers of the orders that sent it and that call it back. */
    sent INTEGER NOT NULL DEFAULT 0,
    back INTEGER NOT NULL DEFAULT 0,
    state TEXT NOT NULL DEFAULT 'new',
    ok INTEGER NOT NULL DEFAULT 0,
    dmg REAL NOT NULL DEFAULT 0,
    /* The floor fell by it. */
    last INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS abyss_trips_of ON abyss_trips (ally, week);
`;
const HURT_MS = HOUR_MS;
/** Of a lord's ten strongest heroes: so many go in a party. */
const PARTY_SHARE = 0.4;
/** What a floor asks of a party, and its health in parties of each active member. */
const NEED = [0.7, 0.15] as const;
const HEALTH = [0.8, 0.1] as const;
const PARTIES = 0.6;
const FLOOR_POINTS = 50;
const FLOOR_COINS = 3;
const FLOOR_MINUTES = 30;
/** Further minutes for the best, a floor. */
const BEST = [15, 10, 5] as const;
const LOG = 20;
const TOP = 5;

interface Floors {
  readonly power: number;
  readonly floors: { hp: number; readonly max: number }[];
  readonly down: number;
}
interface Trip {
  readonly id: number;
  readonly account: number;
  readonly name: string;
  readonly ally: number;
  readonly week: string;
  readonly day: string;
  readonly k: number;
  readonly start: number;
  readonly end: number;
  readonly most: number;
  readonly sent: number;
  readonly back: number;
  readonly state: 'new' | 'out' | 'done';
  readonly ok: number;
  readonly dmg: number;
  readonly last: number;
}

export interface Abyss {
  readonly abyssOp: Operation<'abyssOp'>;
  record(ally: number, me: number): AbyssState;
  tick(now: number): void;
}

const median = (list: readonly number[]): number => [...list].sort((a, b) => a - b)[Math.floor(list.length / 2)] ?? 0;

export function openAbyss(desk: AllyDesk, muster: Muster, points: Points, coins: Coins): Abyss {
  const { db, play, members, chat, gifts, war, race, changed } = desk;
  db.exec(SCHEMA);
  const begin = db.prepare(
    'INSERT INTO abysses (ally, week, power, floors) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const one = db.prepare('SELECT power, floors, down FROM abysses WHERE ally = ? AND week = ?');
  const keep = db.prepare('UPDATE abysses SET floors = ?, down = ?, at = ? WHERE ally = ? AND week = ?');
  const deepest = db.prepare(
    `SELECT tag, name, down, at FROM abysses JOIN alliances ON id = ally
     WHERE week = ? AND down > 0 ORDER BY down DESC, at LIMIT ${TOP}`,
  );
  const add = db.prepare(
    'INSERT INTO abyss_trips (account, ally, week, day, k, start, end, most) VALUES (?, ?, ?, ?, ?, ?, ?, ?)',
  );
  const sent = db.prepare('UPDATE abyss_trips SET sent = ? WHERE id = ?');
  const called = db.prepare('UPDATE abyss_trips SET back = ? WHERE id = ?');
  const setState = db.prepare('UPDATE abyss_trips SET state = ? WHERE id = ?');
  const done = db.prepare("UPDATE abyss_trips SET state = 'done', ok = ?, dmg = ?, last = ? WHERE id = ?");
  const drop = db.prepare('DELETE FROM abyss_trips WHERE id = ?');
  const select = 'SELECT t.*, name FROM abyss_trips t JOIN accounts ON accounts.id = account';
  const trips = db.prepare(`${select} WHERE ally = ? AND week = ? ORDER BY t.id`);
  const due = db.prepare(`${select} WHERE state = 'out' AND end <= ?`);
  const unsure = db.prepare(`${select} WHERE state = 'new'`);
  const old = db.prepare("DELETE FROM abyss_trips WHERE state = 'done' AND end < ?");
  /** Trips whose cities are being asked. */
  const busy = new Set<number>();

  function floorsOf(ally: number, week = thisWeek()): Floors {
    const known = one.get(ally, week);
    if (!known) {
      const active = muster.active(ally);
      const power = PARTY_SHARE * median(active.map((id) => play.towns.card(id)?.power ?? 0));
      const [least, more] = HEALTH;
      const floors = Array.from({ length: ABYSS_FLOORS }, (_, i) => {
        const max = Math.max(10, Math.round(active.length * PARTIES * power * (least + more * (i + 1))));
        return { hp: max, max };
      });
      begin.run(ally, week, power, JSON.stringify(floors));
    }
    const row = (known ?? one.get(ally, week)) as { power: number; floors: string; down: number };
    return { ...row, floors: JSON.parse(row.floors) as Floors['floors'] };
  }
  const needOf = ({ power }: Floors, floor: number): number => Math.round(power * (NEED[0] + NEED[1] * floor));
  const tripsOf = (ally: number, week = thisWeek()): Trip[] => trips.all(ally, week) as Trip[];

  // Going down

  /** The city has answered whether its party went. */
  function leave(trip: Pick<Trip, 'id' | 'ally'>, answer: OrderOutcome<'_abyss'>): boolean {
    const went = Array.isArray(answer);
    if (went) setState.run('out', trip.id);
    else drop.run(trip.id);
    changed(trip.ally);
    return went;
  }

  const abyssOp: Abyss['abyssOp'] = async (who, { pid }) => {
    const party = Number(pid);
    const me = who && members.of(who.id);
    if (!me) return { err: 'noally' };
    if (!allowed(`ally ${me.id}`, CALLS)) return { err: 'wait' };
    if (!play.present(me.id)) return { err: 'offline' };
    const week = floorsOf(me.ally);
    const k = week.down + 1;
    if (k > ABYSS_FLOORS) return { err: 'cleared' };
    const mine = tripsOf(me.ally).filter(({ account }) => account === me.id);
    const today = dayKey(Date.now());
    if (mine.length >= ABYSS_TRIPS.week) return { err: 'week' };
    if (mine.filter((trip) => trip.k === k && trip.day === today).length >= ABYSS_TRIPS.day) return { err: 'day' };
    if (mine.some(({ state }) => state === 'new')) return { err: 'busy' };
    const now = Date.now();
    const end = now + abyssTripMinutes(k) * MINUTE_MS;
    // It holds its place while the city is asked.
    const id = Number(add.run(me.id, me.ally, thisWeek(), today, k, now, end, 0).lastInsertRowid);
    const best = await play.look(me.id, { about: 'abyss', party, floor: k });
    if (typeof best !== 'number') {
      drop.run(id);
      return { err: best ?? 'offline' };
    }
    db.prepare('UPDATE abyss_trips SET most = ? WHERE id = ?').run(best, id);
    const order = { trip: id, floor: k, end, party, need: needOf(week, k) };
    const answer = await play.ask(me.id, 0, '_abyss', order, (n) => void sent.run(n, id));
    return leave({ id, ally: me.ally }, answer) ? {} : { err: 'busy' };
  };

  // Coming back

  function fell(ally: number, week: string, k: number, last: Trip): void {
    const there = tripsOf(ally, week).filter((trip) => trip.k === k && members.of(trip.account)?.ally === ally);
    const dealt: Record<string, number> = {};
    for (const { account, dmg } of there) dealt[account] = (dealt[account] ?? 0) + dmg;
    const places = Object.entries(dealt).sort((a, b) => b[1] - a[1]);
    for (const [i, [id]] of places.entries()) {
      const gold = FLOOR_MINUTES * k + (BEST[i] ?? 0) * k;
      const final = Number(id) === last.account;
      gifts.give(Number(id), `aby:${ally}:${week}:${k}`, {
        ...{ gold, ni: 2 * k + (final ? 2 : 0) },
        ...(final && { h1: 1 }),
        ...(k >= 3 && { chest: 1 }),
        ...(k === ABYSS_FLOORS && { goods: { ley: 1 } }),
      });
      coins.earn(Number(id), FLOOR_COINS * k, `aby:${ally}:${week}:${k}`);
    }
    const xp = FLOOR_POINTS * k;
    points.grow(ally, xp);
    const key = k === ABYSS_FLOORS ? 'aby.sys.keeper' : 'aby.sys.down';
    chat.say(ally, key, { k, name: last.name, n: places.length, xp });
  }

  function count(trip: Trip, answer: OrderOutcome<'_abyssEnd'>): void {
    const { id, account, ally, week, k, most } = trip;
    const { ok = false, d = 0 } = typeof answer === 'object' && answer ? answer : {};
    const dmg = Math.min(d, most);
    const { floors, down } = floorsOf(ally, week);
    const floor = floors[k - 1];
    // Whoever has left the alliance comes home without having done anything for it.
    const counts = members.of(account)?.ally === ally && floor !== undefined;
    const open = counts && down === k - 1;
    if (open) floor.hp = Math.max(0, Math.round(floor.hp - dmg));
    const falls = open && floor.hp < 1;
    play.together(() => {
      done.run(ok ? 1 : 0, counts ? dmg : 0, falls ? 1 : 0, id);
      if (open) keep.run(JSON.stringify(floors), falls ? k : down, falls ? Date.now() : 0, ally, week);
      if (falls) fell(ally, week, k, trip);
      if (counts) race.score(account, 'abyss');
    });
    changed(ally);
  }

  async function comeBack(trip: Trip): Promise<void> {
    if (busy.has(trip.id)) return;
    busy.add(trip.id);
    try {
      const until = Date.now() + HURT_MS;
      const note = (n: number): void => {
        called.run(n, trip.id);
        war.hurt(trip.account, until);
      };
      const answer = trip.back
        ? await play.answerTo(trip.account, '_abyssEnd', trip.back)
        : await play.ask(trip.account, 0, '_abyssEnd', { trip: trip.id, until }, note);
      count(trip, answer);
    } finally {
      busy.delete(trip.id);
    }
  }

  // Whoever was on his way out when the server stopped.
  for (const trip of unsure.all() as Trip[]) {
    if (!trip.sent) drop.run(trip.id);
    else
      void play
        .answerTo(trip.account, '_abyss', trip.sent)
        .then((answer) => leave(trip, answer))
        .catch((error) => complain(`Trip ${trip.id}`, error));
  }

  function logOf(all: readonly Trip[]): AbyssState['log'] {
    const events = all.flatMap(({ name: u, k, start, end, state, ok, dmg, last }): AbyssState['log'][number][] => [
      { t: 'go', u, k, at: start },
      ...(state === 'done' ? [{ t: 'hit' as const, u, k, ok: ok === 1, d: dmg, at: end }] : []),
      ...(last ? [{ t: 'down' as const, u, k, at: end + 1 }] : []),
    ]);
    return events.sort((a, b) => b.at - a.at).slice(0, LOG);
  }

  return {
    abyssOp,
    record(ally, me) {
      const state = floorsOf(ally);
      const { floors, down } = state;
      const cur = down < ABYSS_FLOORS ? down + 1 : 0;
      const all = tripsOf(ally);
      const mine = all.filter(({ account }) => account === me);
      const shown = all.filter(({ k, state: where }) => k === (cur || ABYSS_FLOORS) && where === 'done');
      const sum = (of: (trip: Trip) => number): Record<string, number> => {
        const table: Record<string, number> = {};
        for (const trip of shown) table[trip.account] = (table[trip.account] ?? 0) + of(trip);
        return table;
      };
      const nameOf = (id: number): string => play.accounts.byId(id)?.name ?? '?';
      const monday = dayTime(thisWeek(), 0);
      return {
        cur,
        floors: floors.map(({ hp, max }, i) => ({
          ...{ k: i + 1, hp, max },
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
        top: (deepest.all(thisWeek()) as { tag: string; name: string; down: number; at: number }[]).map(
          ({ at, ...row }) => ({ ...row, ms: at - monday }),
        ),
        ends: monday + WEEK_MS,
        need: needOf(state, cur || ABYSS_FLOORS),
      };
    },
    tick(now) {
      for (const trip of due.all(now) as Trip[]) {
        comeBack(trip).catch((error) => complain(`Trip ${trip.id} into the Abyss`, error));
      }
      old.run(now - 2 * WEEK_MS);
    },
  };
}
