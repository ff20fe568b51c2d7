import { HOUR_MS } from '../../../src/core/spans';
import { COURT_LEAGUES, COURT_PERIOD_MS, COURT_RATING } from '../../../src/game/court/court';
import type { CourtInfo } from '../../../src/net/records/court';
import type { Database } from '../../database';
import { statements } from '../../statements';

/** What lords are worth as besiegers and besieged, period by period. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS court_lords (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    r INTEGER NOT NULL DEFAULT 1000,
    w INTEGER NOT NULL DEFAULT 0,
    l INTEGER NOT NULL DEFAULT 0,
    dw INTEGER NOT NULL DEFAULT 0,
    dl INTEGER NOT NULL DEFAULT 0,
    per INTEGER NOT NULL,
    /* League and rank of the period before, as JSON. */
    last TEXT,
    /* Heroes of all his squads in this period, as JSON. */
    team TEXT NOT NULL DEFAULT '[]',
    /* Searches since his last siege, when the last one was, and whom they found, as JSON. */
    n INTEGER NOT NULL DEFAULT 0,
    searched INTEGER NOT NULL DEFAULT 0,
    found TEXT NOT NULL DEFAULT '[]'
  );
`;
/** Monday 5 January 2026, 00:00 of the game's time. */
const FIRST_PERIOD = Date.UTC(2026, 0, 4, 21);
/** Ranks that win something, and lords on the board. */
const TOP = 10;
const BOARD = 20;
const FOUND_KEPT = 5;
/** What a search costs at most, in minutes of income. */
const SEARCH_MAX = 10;

const periodAt = (now: number): number => 1 + Math.floor((now - FIRST_PERIOD) / COURT_PERIOD_MS);
const periodEnd = (per: number): number => FIRST_PERIOD + per * COURT_PERIOD_MS;
const leagueOf = (rating: number): number => Math.max(0, COURT_LEAGUES.filter(({ min }) => rating >= min).length - 1);

interface Row {
  readonly account: number;
  readonly r: number;
  readonly w: number;
  readonly l: number;
  readonly dw: number;
  readonly dl: number;
  readonly last: string | null;
  readonly team: string;
  readonly n: number;
  readonly searched: number;
  readonly found: string;
}

/** What a period was for one who has besieged others. */
export interface Standing {
  readonly per: number;
  readonly lg: number;
  /** 0 above ten. */
  readonly rank: number;
  /** All who were in his squads, as JSON. */
  readonly team: string;
}

export interface CourtLords {
  rating(account: number): number;
  /** Minutes of income that his next search costs, and whom the last ones found. */
  search(
    account: number,
    now: number,
  ): { readonly minutes: number; readonly n: number; readonly found: readonly number[] };
  searched(account: number, foe: number, now: number): void;
  /** He has set out: searches begin anew. */
  marched(account: number, team: readonly number[]): void;
  /** His heroes went with their age: the next ones bear the same numbers. */
  disband(account: number): void;
  /** A siege's end: how a rating changes, and whether that lord counts it as won. */
  score(account: number, side: 'att' | 'def', change: number, won: boolean): void;
  standing(
    account: number,
    tagOf: (account: number) => string,
    now: number,
  ): Omit<CourtInfo, 'on' | 'search' | 'runs' | 'bond'>;
  /** Ends periods that are over, and tells whom they pay. */
  turnPeriod(now: number): (Standing & { readonly account: number })[];
}

interface LordStore {
  find(account: number): Row | undefined;
  /** Begins his record if he has none. */
  own(account: number): Row;
  noteSearch(n: number, now: number, found: string, account: number): void;
  march(team: string, account: number): void;
  disband(account: number): void;
  readonly count: Readonly<Record<'att' | 'def', (rise: number, won: number, lost: number, account: number) => void>>;
  /** Those who have besieged somebody in a period, the best first. */
  ranked(per: number): (Row & { readonly name: string })[];
  /** Periods that are over and haven't been turned. */
  past(current: number): number[];
  place(last: string, account: number): void;
  /** Everybody begins anew, halfway back to the middle. */
  anew(current: number, per: number): void;
}

function openStore(db: Database): LordStore {
  db.exec(SCHEMA);
  const { change, one, all, numbers } = statements(db);
  const find = one<Row>('SELECT * FROM court_lords WHERE account = ?');
  const add = change('INSERT INTO court_lords (account, per) VALUES (?, ?) ON CONFLICT DO NOTHING');
  return {
    find,
    own(account) {
      add(account, periodAt(Date.now()));
      return find(account) as Row;
    },
    noteSearch: change('UPDATE court_lords SET n = ?, searched = ?, found = ? WHERE account = ?'),
    march: change('UPDATE court_lords SET n = 0, team = ? WHERE account = ?'),
    disband: change("UPDATE court_lords SET team = '[]' WHERE account = ?"),
    count: {
      att: change('UPDATE court_lords SET r = max(0, r + ?), w = w + ?, l = l + ? WHERE account = ?'),
      def: change('UPDATE court_lords SET r = max(0, r + ?), dw = dw + ?, dl = dl + ? WHERE account = ?'),
    },
    ranked: all<Row & { name: string }>(
      `SELECT court_lords.*, name FROM court_lords JOIN accounts ON id = account
       WHERE per = ? AND w + l > 0 ORDER BY r DESC, w DESC, account`,
    ),
    past: numbers('SELECT DISTINCT per FROM court_lords WHERE per < ? ORDER BY per'),
    place: change('UPDATE court_lords SET last = ? WHERE account = ?'),
    anew: change(
      `UPDATE court_lords SET r = ${COURT_RATING} + (r - ${COURT_RATING}) / 2, w = 0, l = 0, dw = 0, dl = 0, team = '[]', per = ? WHERE per = ?`,
    ),
  };
}

const scoreOf = ({ r, w, l, dw, dl }: Row) => ({ lg: leagueOf(r), r, w, l, dw, dl });

function standingOf(
  { own, ranked }: LordStore,
  ...[account, tagOf, now]: Parameters<CourtLords['standing']>
): ReturnType<CourtLords['standing']> {
  const mine = own(account);
  const per = periodAt(now);
  const rows = ranked(per);
  const last = mine.last ? (JSON.parse(mine.last) as { lg: number; rk: number }) : undefined;
  return {
    ...scoreOf(mine),
    rank: 1 + rows.findIndex((row) => row.account === account),
    per,
    perEnd: periodEnd(per),
    ...(last && { last }),
    cuts: COURT_LEAGUES.map(({ min }) => min),
    top: rows.slice(0, BOARD).map((row) => ({ ...scoreOf(row), name: row.name, tag: tagOf(row.account) })),
  };
}

function turnPeriod({ past, ranked, place, anew }: LordStore, now: number): ReturnType<CourtLords['turnPeriod']> {
  const current = periodAt(now);
  const standings: ReturnType<CourtLords['turnPeriod']> = [];
  for (const per of past(current)) {
    for (const [i, { account, r, team }] of ranked(per).entries()) {
      const rank = i < TOP ? i + 1 : 0;
      standings.push({ account, per, lg: leagueOf(r), rank, team });
      place(JSON.stringify({ lg: leagueOf(r), rk: i + 1 }), account);
    }
    anew(current, per);
  }
  return standings;
}

export function openCourtLords(db: Database): CourtLords {
  const store = openStore(db);
  const { find, own, noteSearch, march, disband, count } = store;
  return {
    rating: (account) => find(account)?.r ?? COURT_RATING,
    search(account, now) {
      const { n, searched, found } = own(account);
      const lately = now - searched < HOUR_MS;
      const since = lately ? n : 0;
      // Among a few friends nobody would be left otherwise.
      return { minutes: Math.min(SEARCH_MAX, since), n: since, found: lately ? (JSON.parse(found) as number[]) : [] };
    },
    searched(account, foe, now) {
      const { n, found } = this.search(account, now);
      const last = foe ? [...found, foe].slice(-FOUND_KEPT) : found;
      noteSearch(n + 1, now, JSON.stringify(last), account);
    },
    marched(account, team) {
      const before = JSON.parse(own(account).team) as number[];
      march(JSON.stringify([...new Set([...before, ...team])]), account);
    },
    disband,
    score(account, side, rise, won) {
      own(account);
      count[side](rise, won ? 1 : 0, won ? 0 : 1, account);
    },
    standing: (...asked) => standingOf(store, ...asked),
    turnPeriod: (now) => turnPeriod(store, now),
  };
}
