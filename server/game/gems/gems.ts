import { gunzipSync } from 'node:zlib';
import { dayKey, daysBetween, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import type { City } from '../../../src/core/types/city';
import { looksBought } from '../../../src/game/court/court';
import {
  GEM_PRICES,
  GEM_SOURCES,
  LOGIN_CYCLE,
  LOGIN_GEMS,
  MILESTONE_GEMS,
  WB_GEMS,
} from '../../../src/game/online/gems';
import type { GemRecord } from '../../../src/net/records/gems';
import type { DoneOr, Verdict } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Account, Args, Operations } from '../../http';
import { statements } from '../../statements';
import { allowed, CALLS } from '../attempts';
import { attempt, every } from '../faults';
import type { Play } from '../play';
import type { Played } from '../towns';
import type { War } from '../war/war';
import { openGemPurses } from './purse';
import { type GemDesk, hurry, settleSoon, spend } from './shop';

/** The lords' gems: what they have earned, and what they buy with them. */

/** The first ones get more for a boss of the map. */
const BOSS_BEST = 3;
const BUILDERS_MS = 10_000;
/** At least so many days lie between two gifts for a streak: it brings one a week, and he may claim one of them just after midnight. */
const LOGIN_GAP = 6;

/** A party on the road, for whoever wants to hurry it. */
export interface Road {
  readonly end: number;
  readonly hostile: boolean;
  /** Brings its end forward. */
  hasten(end: number): void;
}
/** Finds a lord's party: by `m` and a march, or `r` and a rally. */
export type Roads = (account: number, key: string) => Road | null;

export interface Gems {
  readonly operations: Operations<'gemInfo' | 'gemSpend' | 'gemHurry'>;
  /** Gives gems for something that can be had only once; false when it has been paid. */
  earn(account: number, kind: string, n: number, key: string): boolean;
  close(): void;
}

function recordOf({ play, purses }: GemDesk, account: number): GemRecord {
  const { n, m50, m30 } = purses.of(account);
  return {
    n,
    used: purses.bought.of(account, Date.now()),
    // The city counts its builder itself.
    skip: 0,
    bag: { m50, m30 },
    streak: play.towns.card(account)?.daily.streak ?? 0,
    log: purses.log(account),
  };
}

/** A streak that a city claims is believed as far as the account is old. */
function earnLogin({ purses, joined }: GemDesk, account: number, day: string, streak: number): void {
  const gems = LOGIN_GEMS[((streak - 1) % LOGIN_CYCLE) + 1];
  if (!gems || streak > daysBetween(dayKey(joined(account)), day) + 1) return;
  const last = purses.lastLogin(account);
  if (!last || daysBetween(last, day) >= LOGIN_GAP) purses.earn(account, 'login', gems, `login:${day}`);
}

/** Gems for what a lord's city shows. */
function reward(desk: GemDesk, { id, hall, realm, daily }: Played['now']): void {
  const { earn } = desk.purses;
  const today = dayKey(Date.now());
  const yesterday = dayKey(Date.now() - DAY_MS);
  const { day, streak, login, chest, week } = daily;
  // Only what was claimed just now: a city from long ago has had its gems.
  if (day === today || day === yesterday) {
    if (login) earnLogin(desk, id, day, streak);
    if (chest) earn(id, 'qchest', GEM_SOURCES.qchest, `qchest:${day}`);
  }
  if (week === weekStartKey(today) || week === weekStartKey(yesterday))
    earn(id, 'wchest', GEM_SOURCES.wchest, `wchest:${week}`);
  for (const [level, gems] of Object.entries(MILESTONE_GEMS.halls)) {
    if (hall >= Number(level)) earn(id, 'mile', gems, `hall:${level}`);
  }
  if (realm > 0) earn(id, 'mile', MILESTONE_GEMS.realm, 'realm');
}

const answered =
  <N extends 'gemSpend' | 'gemHurry'>(
    desk: GemDesk,
    act: (desk: GemDesk, who: Account, args: Args<N>) => DoneOr<'gems'> | Promise<DoneOr<'gems'>>,
  ) =>
  async (who: Account | null, args: Args<N>): Promise<Verdict<'gems'>> => {
    if (!who) return { err: 'auth' };
    const err = allowed(`gems ${who.id}`, CALLS) ? await act(desk, who, args) : 'rate';
    return err ? { err } : {};
  };

/** Sends home the hired builders whose time is over. */
function retiring(db: Database, play: Play): () => void {
  const { change, numbers } = statements(db);
  const retired = numbers('SELECT DISTINCT account FROM hired_builders WHERE until <= ?');
  const retire = change('DELETE FROM hired_builders WHERE account = ? AND until <= ?');
  return () => {
    const now = Date.now();
    for (const account of retired(now)) {
      play.apart(`The builder of ${account}`, () => {
        retire(account, now);
        play.order(account, 0, '_xbEnd', { time: now });
      });
    }
  };
}

/**
 * A New Age once took the looks of the Stone Court, which gems had paid for: to whom that has happened they come back, once.
 * Today's ages keep them.
 */
function payBackLooks({ play, purses }: GemDesk, db: Database): void {
  const { all } = statements(db);
  const buyers = all<{ account: number; gems: number }>(
    `SELECT account, -sum(change) AS gems FROM gem_log AS paid NOT INDEXED WHERE kind = 'kkLook'
       AND account NOT IN (SELECT account FROM gem_orders)
       AND NOT EXISTS (SELECT 1 FROM gem_log AS back WHERE back.account = paid.account AND back.kind = 'refund'
         AND back.change = -paid.change AND back.time BETWEEN paid.time AND paid.time + ${MINUTE_MS})
     GROUP BY account`,
  );
  for (const { account, gems } of buyers()) {
    attempt(`Looks of ${account}`, () => {
      const row = play.towns.stored(account);
      const { age = 1, realm, kkWas } = row ? (JSON.parse(gunzipSync(row.state).toString()) as City) : {};
      const has = GEM_PRICES.kkLook.cost * looksBought(realm?.kk ?? kkWas);
      if (age > 1) purses.earn(account, 'refund', gems - has, 'refund:kkLook');
    });
  }
}

export function openGems(db: Database, play: Play, { roads, onBossFall }: Pick<War, 'roads' | 'onBossFall'>): Gems {
  const changed = play.record('The gems', (account) => ({ t: 'gems', g: recordOf(desk, account) }));
  const purses = openGemPurses(db, play, changed);
  const { earn } = purses;
  const { change, number } = statements(db);
  const desk: GemDesk = {
    play,
    purses,
    roads,
    hire: change('INSERT INTO hired_builders (account, until) VALUES (?, ?)'),
    joined: number('SELECT made FROM accounts WHERE id = ?'),
  };
  play.towns.onKept.push(({ now }) => reward(desk, now));
  const thank = play.owed<{ n: number; key: string }>('boss gems', (id, { n, key }) => void earn(id, 'wboss', n, key));
  onBossFall.push((tier, at, places) => {
    for (const [i, id] of places.entries())
      thank(id, { n: i < BOSS_BEST ? WB_GEMS.top3 : WB_GEMS.any, key: `wboss:${tier}:${at}` });
  });
  const clock = every(BUILDERS_MS, 'The hired builders', retiring(db, play));
  payBackLooks(desk, db);
  // What was bought before the server stopped.
  for (const order of purses.openOrders()) settleSoon(desk, order);
  return {
    operations: {
      gemInfo: (who) => (who ? recordOf(desk, who.id) : { err: 'auth' }),
      gemSpend: answered<'gemSpend'>(desk, spend),
      gemHurry: answered<'gemHurry'>(desk, hurry),
    },
    earn,
    close: () => clearInterval(clock),
  };
}
