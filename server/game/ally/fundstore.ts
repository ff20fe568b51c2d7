/*
 * Stores gifts and what was reached with them by alliance and week, and works out which week a
 * call is about. For the banner, the points and the hearth that is the current week; for the War
 * Chest it is the week of the next keep war, so the two can differ at the same moment. Gifts add
 * up in ally_gifts, but nothing here turns them into tiers: the caller compares the sums and calls
 * raise, lower or fill. The row in ally_weeks is made by week or by raise, whichever comes first.
 */
import { dayKey, weekStartKey } from '../../../src/core/calendar';
import { keepWarWindow } from '../../../src/core/tables/keep';
import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';
import { thisWeek } from '../calendar';
import type { Member } from './members';

/** What the members have given this week, and what the alliance has reached with it. */

const SCHEMA = `
  /* Minutes of income for a fund, or points of donations, by week. */
  CREATE TABLE IF NOT EXISTS ally_gifts (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    fund TEXT NOT NULL,
    account INTEGER NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (ally, week, fund, account)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS ally_gifts_by ON ally_gifts (account, week);
  CREATE TABLE IF NOT EXISTS ally_weeks (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    /* Members when it began; 0 while only its chest is being filled. */
    n INTEGER NOT NULL,
    /* Tiers that the funds have reached, and when. */
    wch INTEGER NOT NULL DEFAULT 0,
    bn INTEGER NOT NULL DEFAULT 0,
    wchAt INTEGER NOT NULL DEFAULT 0,
    bnAt INTEGER NOT NULL DEFAULT 0,
    /* Points that the hearth took when it was full; 0 before. */
    need INTEGER NOT NULL DEFAULT 0,
    /* The boost that burns, and who chose it. */
    hearth TEXT NOT NULL DEFAULT '',
    by TEXT,
    PRIMARY KEY (ally, week)
  ) WITHOUT ROWID;
`;

export interface Week {
  readonly n: number;
  readonly need: number;
  readonly hearth: string;
  readonly by: string | null;
}

/** The War Chest and the banner. */
export type FundKind = 'wch' | 'bn';

export interface FundStore {
  /** Begins the week when it isn't known yet, with so many members. */
  week(ally: number, members: number): Week;
  /** `day`: of a war, for the chest that served or serves it. */
  tier(ally: number, kind: FundKind, day?: string): number;
  raise(ally: number, kind: FundKind, tier: number): void;
  raisedAt(ally: number, kind: FundKind): number;
  /** When it was reached stays as it was. */
  lower(ally: number, kind: FundKind, tier: number): void;
  /** The hearth is full: so it stays, whoever joins. */
  fill(ally: number, need: number): void;
  light(by: Member, hearth: string): void;
  add(ally: number, fund: FundKind | 'pts', account: number, n: number): void;
  given(ally: number, fund: FundKind | 'pts'): number;
  /** What a lord has given, to whichever alliances. */
  givenBy(account: number, fund: FundKind): number;
}

/** The chest serves the next keep war: what comes in after the last bell belongs to the week that follows. */
const weekFor = (fund: FundKind | 'pts'): string =>
  fund === 'wch' ? weekStartKey(dayKey(keepWarWindow(Date.now()).from)) : thisWeek();

export function openFundStore(db: Database): FundStore {
  db.exec(SCHEMA);
  // This comes before the statements, which name these columns: SQLite can't prepare one while its
  // column is missing.
  for (const column of ['need', 'wchAt', 'bnAt']) addColumn(db, 'ally_weeks', `${column} INTEGER NOT NULL DEFAULT 0`);
  const { change, one, number } = statements(db);
  // Gifts of 100 and 50 minutes by the same lord to the same fund leave a single row with n = 150.
  const add = change(
    `INSERT INTO ally_gifts (ally, week, fund, account, n) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET n = n + excluded.n`,
  );
  const given = number('SELECT sum(n) FROM ally_gifts WHERE ally = ? AND week = ? AND fund = ?');
  // The alliance is no condition here: 200 minutes given in one and 100 in the next count as 300
  // for that week.
  const own = number('SELECT sum(n) FROM ally_gifts WHERE account = ? AND week = ? AND fund = ?');
  // The count is taken once. After raise has made the row with n = 0, the first look puts the
  // members in; from then on 9 isn't replaced by a later 5.
  const begin = change(
    `INSERT INTO ally_weeks (ally, week, n) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET n = excluded.n WHERE n = 0`,
  );
  const week = one<Week>('SELECT n, need, hearth, by FROM ally_weeks WHERE ally = ? AND week = ?');
  // The kind becomes part of column names, which can't be bound as parameters. The new tier is
  // written without comparing it, so the caller has to check that it is higher.
  const ofFund = (kind: FundKind) => ({
    tier: number(`SELECT ${kind} FROM ally_weeks WHERE ally = ? AND week = ?`),
    raisedAt: number(`SELECT ${kind}At FROM ally_weeks WHERE ally = ? AND week = ?`),
    raise: change(
      `INSERT INTO ally_weeks (ally, week, n, ${kind}, ${kind}At) VALUES (?, ?, 0, ?, ?)
       ON CONFLICT DO UPDATE SET ${kind} = excluded.${kind}, ${kind}At = excluded.${kind}At`,
    ),
    lower: change(`UPDATE ally_weeks SET ${kind} = ? WHERE ally = ? AND week = ?`),
  });
  const tiers = { wch: ofFund('wch'), bn: ofFund('bn') };
  // Like lower and light this is a plain update: with no row for the week it changes nothing, so
  // week or raise must have made one first.
  const fill = change('UPDATE ally_weeks SET need = ? WHERE ally = ? AND week = ?');
  const light = change("UPDATE ally_weeks SET hearth = ?, by = ? WHERE ally = ? AND week = ? AND hearth = ''");
  return {
    week(ally, members) {
      begin(ally, thisWeek(), members);
      return week(ally, thisWeek()) as Week;
    },
    // The day of a war leads to the Monday of its week. With the war on Thursday the 19th, a chest
    // filled on Sunday the 15th is stored under the 16th, and asking for the 19th finds it there.
    tier: (ally, kind, day) => tiers[kind].tier(ally, day ? weekStartKey(day) : weekFor(kind)),
    raise: (ally, kind, tier) => tiers[kind].raise(ally, weekFor(kind), tier, Date.now()),
    raisedAt: (ally, kind) => tiers[kind].raisedAt(ally, weekFor(kind)),
    lower: (ally, kind, tier) => tiers[kind].lower(tier, ally, weekFor(kind)),
    fill: (ally, need) => fill(need, ally, thisWeek()),
    light: ({ name, ally }, hearth) => light(hearth, name, ally, thisWeek()),
    add: (ally, fund, account, n) => add(ally, weekFor(fund), fund, account, n),
    given: (ally, fund) => given(ally, weekFor(fund), fund),
    givenBy: (account, fund) => own(account, weekFor(fund), fund),
  };
}
