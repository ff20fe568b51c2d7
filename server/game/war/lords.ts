import { raidHourWindow } from '../../../src/core/calendar';
import { MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import {
  ATTACK_TACTICS,
  type AttackTactic,
  DEFENCE_MOVES,
  DEFENCE_TACTICS,
  type DefenceTactic,
  movesAgainst,
  NEW_CITY_MS,
  SHIELD_KINDS,
  SHIELD_PAUSE_MS,
  type ShieldKind,
  SLEEP_AWAY_MS,
  SLEEP_GLANCE_MS,
  SLEEP_HALL,
  SLEEP_SHIELD_MS,
} from '../../../src/game/online/war';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { asOf, missed, moment } from '../moment';

/** What each lord has decided for his wars, and what protects his city. */

/** As SQL. A record that can't be read is its own lord's trouble alone. */
export const SEEN = "iif(json_valid(lord), lord ->> 'seen', 0)";
/**
 * Up to when a lord has had time to read what came for him, as SQL; `?1` is the moment from which on things are kept for
 * everybody. Who has come back from a long absence since then counts as still away: he has as much time for what came meanwhile.
 */
export const READ_UNTIL = `iif(json_valid(lord) AND lord ->> 'back' > ?1, lord ->> 'left', ${SEEN})`;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS war_lords (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    lord TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS war_lords_seen ON war_lords (${SEEN});
`;
const LONG_AWAY_MS = WEEK_MS;
/** More than are ever on their way to one city. */
const RAIDS_CHOSEN_FOR = 20;

interface WarLord {
  /** End of the shield and what raised it. */
  shield: number;
  kind: 'newbie' | 'bought' | 'sleep' | 'raided';
  /** When it went up, or was made longer. */
  raised?: number;
  /** The one before: what was left of it then, below 0 when it had ended already. */
  older?: { readonly raised: number; readonly left: number } | undefined;
  shieldCd: number;
  /** The lord's absence has raised its shield already. */
  slept: boolean;
  /** When he was last seen playing. */
  seen: number;
  /** Since when he has been there without a gap. */
  since?: number;
  /** When he came back from his last long absence, and when it had begun. */
  back?: number;
  left?: number;
  att: AttackTactic;
  def: DefenceTactic;
  /** Moves of the defence; null leaves them to the city. */
  moves: string[] | null;
  /** The same for single raids that are on their way, by their keys; the latest ones. */
  once?: readonly { readonly raid: string; readonly moves: string[] | null }[];
  /** Moves of his last raid: he begins the next one with them. */
  raidMoves?: readonly string[];
}

/** When lords were last at play themselves: for an order of the server's a city wakes without its lord. */
export interface Visits {
  /** 0 for a lord who never was. */
  seen(account: number): number;
  /** When he came back from his last long absence, 0 for who never had one. */
  back(account: number): number;
  /** All who have been since then. */
  seenSince(moment: number): number[];
  /** When anybody was there last: who plays is counted back from then, so that a world that rests forgets nobody. */
  latest(): number;
}

export interface WarLords extends Visits {
  get(account: number): WarLord;
  /** Nobody can attack his city. */
  shielded(account: number, at: number): boolean;
  change(account: number, fields: Partial<WarLord>): void;
  /** What his city plays against a raid. */
  movesAgainst(account: number, raid: string): string[] | null;
  /** For one raid, or else for all. */
  setMoves(account: number, moves: string[] | null, raid?: string): void;
  /** His heroes set out against others: that ends his shield, but for what went up after he had ordered it. */
  expose(account: number, ordered: number): void;
  /** Raises a shield unless a longer one stands. */
  protect(account: number, until: number, kind: WarLord['kind']): void;
  /** Why a shield can't be bought now. */
  refuse(account: number, kind: unknown, now: number): RefusalIn<'war'> | null;
  bought(account: number, kind: ShieldKind, now: number): void;
  /**
   * Notes who is there; a small city is safe while its lord sleeps, and `calm` says how long it still is once he is back. True when
   * a shield went up or ends by that.
   */
  watch(account: number, present: boolean, hall: number, now: number, calm?: () => number): boolean;
}

export const isAttackTactic = (v: unknown): v is AttackTactic => ATTACK_TACTICS.some((id) => id === v);
export const isDefenceTactic = (v: unknown): v is DefenceTactic => DEFENCE_TACTICS.some((id) => id === v);
/** In the order in which he has chosen them: one too many takes the place of the oldest. */
export const defenceMoves = (v: unknown): string[] | null =>
  Array.isArray(v) ? [...new Set(v)].filter((id) => DEFENCE_MOVES.some((move) => move === id)) : null;

export function openVisits(db: Database): Visits {
  db.exec(SCHEMA);
  const { number, numbers } = statements(db);
  const last = number(`SELECT max(${SEEN}) FROM war_lords`);
  return {
    seen: number(`SELECT ${SEEN} FROM war_lords WHERE account = ?`),
    back: number("SELECT iif(json_valid(lord), lord ->> 'back', 0) FROM war_lords WHERE account = ?"),
    seenSince: numbers(`SELECT account FROM war_lords WHERE ${SEEN} > ?`),
    // A clock that once went wrong has noted moments that are yet to come.
    latest: () => Math.min(Date.now(), last()),
  };
}

const newLord = (now: number): WarLord => ({
  shield: now + NEW_CITY_MS,
  kind: 'newbie',
  shieldCd: 0,
  slept: false,
  seen: now,
  att: 'storm',
  def: 'gates',
  moves: null,
});

export function openLords(db: Database): WarLords {
  const visits = openVisits(db);
  const { change: write, one } = statements(db);
  // Whose record can't be read begins anew: the wars of all others look at it, too.
  write('DELETE FROM war_lords WHERE NOT json_valid(lord)')();
  const find = one<{ lord: string }>('SELECT lord FROM war_lords WHERE account = ?');
  const put = write('REPLACE INTO war_lords (account, lord) VALUES (?, ?)');
  // Parties are still on their way to lords who have left the game.
  const begin = write('INSERT INTO war_lords (account, lord) SELECT id, ? FROM accounts WHERE id = ?');

  function get(account: number): WarLord {
    const row = find(account);
    if (row) return JSON.parse(row.lord) as WarLord;
    const fresh = newLord(Date.now());
    begin(JSON.stringify(fresh), account);
    return fresh;
  }
  const change = (account: number, fields: Partial<WarLord>): void =>
    void put(account, JSON.stringify({ ...get(account), ...fields }));

  return {
    ...visits,
    get,
    shielded(account, at) {
      const { shield, raised = 0, older } = get(account);
      if (!missed(at)) return shield > at;
      // A raid that is made up for meets the shield of its own hour: perhaps the one before today's.
      return raised <= at ? at < shield : older !== undefined && older.raised <= at && at < raised + older.left;
    },
    change,
    movesAgainst(account, raid) {
      const { moves, once } = get(account);
      return movesAgainst(raid, moves, once);
    },
    setMoves(account, moves, raid) {
      const others = get(account).once?.filter((one) => one.raid !== raid) ?? [];
      // What is settled for all raids holds for those on their way, too.
      change(
        account,
        raid ? { once: [...others, { raid, moves }].slice(-RAIDS_CHOSEN_FOR) } : { moves, once: undefined },
      );
    },
    expose(account, ordered) {
      const now = moment();
      const { shield, shieldCd, raised = 0, older } = get(account);
      if (raised <= ordered) change(account, { shield: 0, shieldCd: Math.min(shieldCd, now + SHIELD_PAUSE_MS) });
      else if (older && older.raised <= ordered) {
        // Only the older one ends by it. Its hours pass first: what is left of them is taken off.
        const left = Math.max(0, raised + older.left - now);
        change(account, { shield: shield - left, older: undefined });
      }
    },
    protect(account, until, kind) {
      const { shield, raised = 0 } = get(account);
      const now = moment();
      if (shield < until) change(account, { shield: until, kind, raised: now, older: undefined });
      // It has gone up since the hour that is being made up for.
      else if (raised > now) change(account, { older: { raised: now, left: until - raised } });
    },
    refuse(account, kind, now) {
      if (typeof kind !== 'string' || !Object.hasOwn(SHIELD_KINDS, kind)) return 'bad';
      if (raidHourWindow(now).on) return 'hour';
      return get(account).shieldCd > now ? 'cd' : null;
    },
    bought(account, kind, now) {
      const { shield, raised = 0 } = get(account);
      const { ms } = SHIELD_KINDS[kind];
      const left = Math.max(0, shield - now);
      change(account, {
        shield: now + left + ms,
        kind: 'bought',
        raised: now,
        shieldCd: now + ms + SHIELD_PAUSE_MS,
        older: left ? { raised, left } : undefined,
      });
    },
    watch(account, present, hall, now, calm = () => now) {
      const { seen, slept, shield, raised: before = 0 } = get(account);
      // One that was due while no server ran counts from its own hour, and may have ended before tonight's raids.
      const due = Math.max(seen + SLEEP_AWAY_MS, shield);
      const sleeps = !slept && hall <= SLEEP_HALL && due <= now;
      if (sleeps) {
        const raised = asOf(due, moment);
        const older = { raised: before, left: shield - raised };
        change(account, { slept: true, shield: raised + SLEEP_SHIELD_MS, kind: 'sleep', raised, older });
      }
      // The record is written once a minute, not with every look.
      if (!present || (!slept && now - seen <= MINUTE_MS)) return sleeps;
      const returned = now - seen > LONG_AWAY_MS && { back: now, left: seen };
      const asleep = get(account);
      const since = now - seen > 2 * MINUTE_MS ? now : (asleep.since ?? now);
      const stays = asleep.kind === 'sleep' && asleep.shield > now && now - since >= SLEEP_GLANCE_MS;
      const end = stays ? calm() : asleep.shield;
      const wakes = end < asleep.shield;
      change(account, { seen: now, slept: false, since, ...returned, ...(wakes && { shield: end }) });
      return sleeps || wakes;
    },
  };
}
