import { DAY_MS, WEEK_MS } from '../../../src/core/spans';
import { cleanCopy } from '../../../src/game/saves/clean';
import type { ReportBrief, ReportList, WarReport } from '../../../src/net/records/reports';
import type { WarState } from '../../../src/net/records/war';
import type { Database } from '../../database';
import type { Operation, Operations } from '../../http';
import { statements } from '../../statements';
import { moment } from '../moment';
import { sweep } from '../sweeps';
import { openVisits, READ_UNTIL } from './lords';

/** Reports of battles and scouts: each lord has his own copy. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS war_reports (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    time INTEGER NOT NULL,
    seen INTEGER NOT NULL DEFAULT 0,
    /* The row of the list, and all that only the open report tells. */
    brief TEXT NOT NULL,
    more TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS war_reports_of ON war_reports (account, id);
  CREATE INDEX IF NOT EXISTS war_reports_at ON war_reports (account, time);
  DROP INDEX IF EXISTS war_reports_lost;
`;
const SHOWN = 50;
const TURNED_MAX = 5;
const LIFE_MS = 14 * DAY_MS;
/** Deletes old reports whose lords have been there since. */
const READ = `
  DELETE FROM war_reports WHERE id IN (
    SELECT id FROM war_lords CROSS JOIN war_reports USING (account) WHERE time < min(?1, ${READ_UNTIL}))`;
/** Deletes those of other lords, too, but for the last ones, which the list shows. The `+` has SQLite find these by number, once a lord. */
const OUT_OF_SIGHT = `
  DELETE FROM war_reports WHERE id IN (
    SELECT old.id FROM war_lords AS away CROSS JOIN war_reports AS old USING (account)
    WHERE ${READ_UNTIL} < ?1 AND +old.time < ?1 AND old.id <
      (SELECT id FROM war_reports WHERE account = away.account ORDER BY id DESC LIMIT 1 OFFSET ${SHOWN - 1}))`;

export interface WarReports {
  readonly operations: Operations<'fetchWarReports' | 'fetchWarReport'>;
  add(account: number, brief: object, more: object): number;
  /** The order by which his city hears of a battle: its answer is what his moves there have cost. */
  ordered(report: number, order: number): void;
  unread(account: number): number;
  /** Number of the newest one. */
  last(account: number): number;
  /** How many heroes fell when a lord last attacked each boss of the map. */
  fallen(account: number): ReadonlyMap<number, number>;
  /** The last scout who was seen at a lord's city, as long as he hasn't read of him. */
  spy(account: number): NonNullable<WarState['spy']> | undefined;
  /** Raids that his shield has turned back, as long as he hasn't read of them. */
  turned(account: number): NonNullable<WarState['turned']>;
  /** The tactic of each city that a lord's scouts have seen since then, and when. */
  scouted(account: number, since: number): ReadonlyMap<number, readonly [tactic: string, at: number]>;
}

interface ReportRow {
  readonly id: number;
  readonly time: number;
  readonly seen: number;
  readonly brief: string;
  readonly more: string;
}

/** What the list and an open report show besides themselves. */
interface ReportNeeds {
  /** What the lord has decided for his wars. */
  head(account: number): Omit<ReportList, 'list'>;
  /** Lords on whom he may take revenge now. */
  rights(account: number): ReadonlySet<number>;
  /** He has opened a report. */
  read(account: number): void;
  /** What a lord looks like. */
  face(account: number): string;
  /** What his city has answered to an order, in gold; nothing as long as it hasn't. */
  paid(account: number, order: number): number;
}

const briefOf = ({ id, time, seen, brief }: Omit<ReportRow, 'more'>): ReportBrief => ({
  ...(JSON.parse(brief) as ReportBrief),
  id,
  time,
  seen: seen === 1,
});

/** Orders are forgotten before reports: what one has cost is written down when it is first read. */
function openFees(db: Database, { paid }: ReportNeeds) {
  const keep = statements(db).change("UPDATE war_reports SET brief = json_set(brief, '$.fee', ?) WHERE id = ?");
  return (account: number, { order, ...brief }: ReportBrief & { readonly order?: number }): ReportBrief => {
    const fee = brief.fee ?? (order === undefined ? 0 : paid(account, order));
    if (!fee) return brief;
    if (brief.fee === undefined) keep(fee, brief.id);
    return { ...brief, fee };
  };
}

/** A report offers revenge only as long as there is a right to it. */
const withRight = <R extends ReportBrief>({ rv, ...report }: R, rights: ReadonlySet<number>) =>
  rv && rights.has(report.foeId ?? 0) ? { ...report, rv } : report;

function fetchWarReports(db: Database, needs: ReportNeeds): Operation<'fetchWarReports'> {
  const { head, read, face, rights } = needs;
  const { change, all } = statements(db);
  const withFee = openFees(db, needs);
  const last = all<Omit<ReportRow, 'more'>>(
    `SELECT id, time, seen, brief FROM war_reports WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}`,
  );
  /** There is no more to read of a scout who was seen than his row. */
  const openSpies = change("UPDATE war_reports SET seen = 1 WHERE account = ? AND seen = 0 AND brief ->> 'scout' = 2");
  return (who) => {
    if (!who) return { err: 'auth' };
    const rows = last(who.id);
    if (openSpies(who.id)) read(who.id);
    const open = rights(who.id);
    const briefs = rows.map((row) => withRight(withFee(who.id, briefOf(row)), open));
    const seen = briefs.map((brief) => (brief.foeId ? { ...brief, face: face(brief.foeId) } : brief));
    return { list: seen, ...head(who.id) };
  };
}

function fetchWarReport(db: Database, needs: ReportNeeds): Operation<'fetchWarReport'> {
  const { read, rights } = needs;
  const { change, one } = statements(db);
  const withFee = openFees(db, needs);
  const find = one<ReportRow>('SELECT id, time, seen, brief, more FROM war_reports WHERE account = ? AND id = ?');
  const open = change('UPDATE war_reports SET seen = 1 WHERE id = ?');
  return (who, { id }) => {
    if (!who) return { err: 'auth' };
    const row = Number.isSafeInteger(id) ? find(who.id, id) : undefined;
    if (!row) return { err: 'gone' };
    open(row.id);
    read(who.id);
    // Some were written when cities could still tell anything of their battles.
    const more = cleanCopy(JSON.parse(row.more)) as Omit<WarReport, keyof ReportBrief>;
    return { ...withRight(withFee(who.id, briefOf({ ...row, seen: 1 })), rights(who.id)), ...more };
  };
}

export function openReports(db: Database, needs: ReportNeeds): WarReports {
  db.exec(SCHEMA);
  const { insert, change, one, all, number } = statements(db);
  // A single one that can't be read would break every question about all of them.
  db.exec('DELETE FROM war_reports WHERE NOT json_valid(brief) OR NOT json_valid(more)');
  openVisits(db);
  sweep(db, READ, () => Date.now() - LIFE_MS);
  sweep(db, OUT_OF_SIGHT, () => Date.now() - LIFE_MS);
  const add = insert('INSERT INTO war_reports (account, time, brief, more) VALUES (?, ?, ?, ?)');
  const scouted = all<{ time: number; foe: number; tactic: string | null }>(
    `SELECT time, more ->> '$.foeId' AS foe, more ->> '$.intel.tac' AS tactic FROM war_reports
     WHERE account = ? AND time > ? AND brief ->> 'scout' = 1 ORDER BY id`,
  );
  // Of each group SQLite answers the row that has the maximum.
  const bossFights = all<{ boss: number; fell: number }>(
    `SELECT max(id), brief ->> 'boss' AS boss, brief ->> 'deadAtt' AS fell FROM war_reports
     WHERE account = ? AND brief ->> 'side' = 'att' AND brief ->> 'deadAtt' IS NOT NULL AND brief ->> 'boss' IS NOT NULL
     GROUP BY boss`,
  );
  const lastSpy = one<NonNullable<WarState['spy']>>(
    `SELECT id, brief ->> 'foe' AS name FROM war_reports
     WHERE account = ? AND time > ? AND seen = 0 AND brief ->> 'scout' = 2 ORDER BY id DESC LIMIT 1`,
  );
  const turned = all<NonNullable<WarState['turned']>[number]>(
    `SELECT id, brief ->> 'foe' AS foe, brief ->> 'raid' AS raid, ifnull(brief ->> 'rally', 1) AS lords FROM war_reports
     WHERE account = ? AND time > ? AND seen = 0 AND brief ->> 'raid' IS NOT NULL ORDER BY id DESC LIMIT ${TURNED_MAX}`,
  );
  const ordered = change("UPDATE war_reports SET brief = json_set(brief, '$.order', ?) WHERE id = ?");
  return {
    operations: { fetchWarReports: fetchWarReports(db, needs), fetchWarReport: fetchWarReport(db, needs) },
    add: (account, brief, more) => add(account, moment(), JSON.stringify(brief), JSON.stringify(more)),
    ordered: (report, order) => ordered(order, report),
    // Only what the list shows can be opened.
    unread: number(
      `SELECT count(*) FROM (SELECT seen FROM war_reports WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}) WHERE seen = 0`,
    ),
    last: number('SELECT max(id) FROM war_reports WHERE account = ?'),
    fallen: (account) => new Map(bossFights(account).map(({ boss, fell }) => [boss, fell])),
    // It is told when he comes; after a week it is no news any more.
    spy: (account) => lastSpy(account, Date.now() - WEEK_MS),
    turned: (account) => turned(account, Date.now() - WEEK_MS),
    scouted: (account, since) =>
      new Map(
        scouted(account, since).flatMap(({ time, foe, tactic }) =>
          tactic ? [[foe, [tactic, time] as const] as const] : [],
        ),
      ),
  };
}
