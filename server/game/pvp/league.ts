import { DAY_OFFSET_MS } from '../../../src/core/calendar';
import { WEEK_MS } from '../../../src/core/spans';
import { LEAGUE_BELOW, PVP_LEAGUES, PVP_TITLE_BITS, PVP_TITLES, START_RATING } from '../../../src/game/online/pvp';
import type { PvpState } from '../../../src/net/records/pvp';
import { statements } from '../../statements';
import { shared } from '../shared';
import { faceOf } from '../towns';
import { bringResult, type PvpDesk } from './desk';
import type { PvpLord } from './lords';

/** The weeks of the arena league: who stands where, and what its end brings. */

const SCHEMA = `
  /* The last week that was paid. */
  CREATE TABLE IF NOT EXISTS arena_weeks (n INTEGER PRIMARY KEY);
`;
/** Monday 5 January 2026, when the first season began. */
const FIRST = Date.UTC(2026, 0, 5) - DAY_OFFSET_MS;
export const seasonAt = (ms: number): number => Math.floor((ms - FIRST) / WEEK_MS) + 1;
export const seasonEnd = (n: number): number => FIRST + n * WEEK_MS;

/** With fewer lords than this the leagues keep their own ratings. */
const CROWD = 20;
const SEASON_MINUTES = [30, 60, 120, 240, 360] as const;
const CHAMPION = PVP_TITLE_BITS[PVP_TITLES.findIndex(({ id }) => id === 'champ')] ?? 0;
const CHAMPIONS_FROM = 3;
/** What everybody asks for is worked out no more often than this. */
const SHARED_MS = 2000;
const SHOWN = 100;

export interface League {
  leagueOf(rating: number): number;
  cuts(): readonly number[] | undefined;
  table(): PvpState['rank'];
  /** A lord's place among all who have fought this week, 0 for none. */
  placeOf(account: number): number;
  /** Pays for weeks that are over. */
  tick(now: number): void;
}

/** Those who have fought this week, the best first. */
const rankedOf = (lords: readonly PvpLord[]): PvpLord[] =>
  lords.filter(({ w, l }) => w + l > 0).sort((a, b) => b.rating - a.rating || a.account - b.account);

function cutsOf(ranked: readonly PvpLord[]): readonly number[] | undefined {
  if (ranked.length < CROWD) return undefined;
  return LEAGUE_BELOW.map((share) => {
    const above = Math.max(1, Math.round(ranked.length * (1 - share)));
    return share ? (ranked[above - 1]?.rating ?? 0) : 0;
  });
}

function leagueIn(cuts: readonly number[] | undefined, rating: number): number {
  const starts = cuts ?? PVP_LEAGUES.map(({ min }) => min);
  return Math.max(0, starts.filter((start) => rating >= start).length - 1);
}

/** The league in which a lord ends the week; `team` is JSON. Prizes that an older server owes have no week. */
interface WeekPrize {
  readonly week?: number;
  readonly lg: number;
  readonly team: string;
}

function payLord(desk: PvpDesk, account: number, { week = 0, lg, team }: WeekPrize): void {
  const { fame = 0, honor = 0 } = PVP_LEAGUES[lg] ?? {};
  const champions = lg >= CHAMPIONS_FROM ? (JSON.parse(team) as number[]) : [];
  const ttl = champions.map((id): [number, number] => [id, CHAMPION]);
  const prize = { lg, fame, honor, ttl, mins: SEASON_MINUTES[lg] ?? 0 };
  const result = { k: 'season' as const, won: false, foe: '', hurt: [], until: 0, win: [], ...prize };
  bringResult(desk, account, `arena:${week}`, result);
  desk.lords.honour(account, 'season', honor);
}

export function openLeague(desk: PvpDesk): League {
  const { db, play, lords, members, say, changed } = desk;
  db.exec(SCHEMA);
  const { change, one } = statements(db);
  const last = one<{ n: number | null }>('SELECT max(n) AS n FROM arena_weeks');
  const mark = change('INSERT INTO arena_weeks (n) VALUES (?)');

  const stand = shared(SHARED_MS, () => {
    const ranked = rankedOf(lords.all());
    const cuts = cutsOf(ranked);
    const table = ranked.slice(0, SHOWN).flatMap(({ account, rating, w, l }) => {
      const name = play.accounts.byId(account)?.name;
      const tag = members.alliance(members.of(account)?.ally ?? 0)?.tag;
      const face = faceOf(play.towns.card(account), account);
      return name ? [{ id: account, lg: leagueIn(cuts, rating), name, ...(tag && { tag }), w, l, rating, face }] : [];
    });
    return { cuts, table, places: new Map(ranked.map(({ account }, i) => [account, i + 1])) };
  });

  const prize = play.owed<WeekPrize>('arena week', (...lord) => payLord(desk, ...lord));
  function payWeek(n: number): void {
    const all = lords.all();
    const ranked = rankedOf(all);
    const cuts = cutsOf(ranked);
    const reached = new Map(ranked.map(({ account, rating }) => [account, leagueIn(cuts, rating)]));
    for (const { account, team } of ranked) prize(account, { week: n, lg: reached.get(account) ?? 0, team });
    for (const { account, rating } of all) {
      const fresh = Math.round((START_RATING + rating) / 2);
      const lastLg = reached.get(account) ?? -1;
      lords.change(account, { rating: fresh, best: fresh, w: 0, l: 0, team: '[]', foesAt: 0, lastLg });
    }
    mark(n);
    if (ranked.length) say(0, 'pvp.sys.world.season', { n });
  }

  return {
    leagueOf: (rating) => leagueIn(stand().cuts, rating),
    cuts: () => stand().cuts,
    table: () => stand().table,
    placeOf: (account) => stand().places.get(account) ?? 0,
    tick(now) {
      const current = seasonAt(now);
      const { n = null } = last() ?? {};
      if (n === null) mark(current - 1);
      if (n === null || n >= current - 1) return;
      // Each week is paid by itself, also when the server has slept through several.
      for (let week = n + 1; week < current; week++) play.together(() => payWeek(week));
      stand.renew();
      changed(...play.playing());
    },
  };
}
