import { MINUTE_MS } from '../../src/core/spans';
import { ALLY_BOSS_FROM } from '../../src/core/tables/mapboss';
import { DEEDS_MS, RAID_POINTS } from '../../src/game/online/war';
import type { Database } from '../database';
import { statements } from '../statements';
import { shared } from './shared';

/** What the lords have done in their wars, read from the reports of them. */

/** Scouts and bosses have no target in the city, a shield and a hopeless raid are no fight, and Realm Lords count in no ranking. */
const RAIDS = `iif(json_valid(brief),
  brief ->> 'part' IS NOT NULL AND brief ->> 'bounced' IS NULL AND brief ->> 'hopeless' IS NULL
    AND coalesce(brief ->> 'foeId', 1) > 0, 0)`;
const WON = "(brief ->> 'side' = 'att' AND brief ->> 'won')";
const REPELLED = "(brief ->> 'side' = 'def' AND NOT brief ->> 'won')";

const SCHEMA = `
  /* The last report that has been counted, in a single row. */
  CREATE TABLE IF NOT EXISTS counted_reports (only INTEGER PRIMARY KEY CHECK (only = 1), last INTEGER NOT NULL);
  INSERT OR IGNORE INTO counted_reports (only, last) VALUES (1, 0);
  /* All that the week's count needs: no report has to be read for it. */
  CREATE INDEX IF NOT EXISTS war_reports_raids ON war_reports (time, account, ${WON}, ${REPELLED}) WHERE ${RAIDS};
`;

export interface Deed {
  readonly account: number;
  readonly time: number;
  readonly board: 'war' | 'boss';
  readonly points: number;
}

export interface Deeds {
  /** All since the last call. */
  fresh(): Deed[];
  /** Raids won and repelled in the last seven days, by account. */
  ofWeek(): Map<number, { readonly raid: number; readonly def: number }>;
}

/** The `war_reports` must be there already. */
export function openDeeds(db: Database): Deeds {
  db.exec(SCHEMA);
  const { change, all } = statements(db);
  const fresh = all<Deed>(
    `SELECT account, time, 'war' AS board,
       CASE WHEN ${WON} THEN ${RAID_POINTS.won} WHEN ${REPELLED} THEN ${RAID_POINTS.repelled}
         ELSE ${RAID_POINTS.fought} END AS points
     FROM war_reports, counted_reports WHERE id > last AND ${RAIDS}
     UNION ALL
     SELECT account, time, 'boss', more ->> 'dealt'
     FROM war_reports, counted_reports WHERE id > last AND more ->> 'dealt' > 0 AND brief ->> 'boss' < ${ALLY_BOSS_FROM}`,
  );
  const counted = change(
    `UPDATE counted_reports SET last = r.id FROM (SELECT max(id) AS id FROM war_reports) AS r WHERE r.id > last`,
  );
  const week = all<{ account: number; raid: number; def: number }>(
    `SELECT account, sum(${WON}) AS raid, sum(${REPELLED}) AS def
     FROM war_reports INDEXED BY war_reports_raids WHERE time > ? AND ${RAIDS} GROUP BY account`,
  );
  const ofWeek = shared(
    MINUTE_MS,
    () => new Map(week(Date.now() - DEEDS_MS).map(({ account, raid, def }) => [account, { raid, def }])),
  );
  return {
    fresh() {
      const deeds = fresh();
      if (counted()) ofWeek.renew();
      return deeds;
    },
    ofWeek,
  };
}
