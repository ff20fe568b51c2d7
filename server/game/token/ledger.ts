import { dayKey, dayTime, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { TOKEN_GATE, TOKEN_TITLES } from '../../../src/core/tables/tuning';
import type { TokenEntry, TokenState } from '../../../src/net/records/token';
import type { Database } from '../../database';
import type { Play } from '../play';

/**
 * The server's own ledger of Parvelite, in thousandths. There is no chain behind it: nothing in it can be bought, withdrawn
 * or is worth anything.
 */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS token_purses (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL DEFAULT 0,
    earned INTEGER NOT NULL DEFAULT 0,
    spent INTEGER NOT NULL DEFAULT 0,
    ore INTEGER NOT NULL DEFAULT 0,
    /* Version of the terms that he has accepted. */
    terms INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS token_log (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    time INTEGER NOT NULL,
    change INTEGER NOT NULL,
    kind TEXT NOT NULL,
    info TEXT
  );
  CREATE INDEX IF NOT EXISTS token_log_of ON token_log (account, time);
  /* What waits to be shared out, by its source. */
  CREATE TABLE IF NOT EXISTS token_pools (kind TEXT PRIMARY KEY, n INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS token_weeks (week TEXT PRIMARY KEY, emit INTEGER NOT NULL);
  /* Events that have been paid. */
  CREATE TABLE IF NOT EXISTS token_paid (key TEXT PRIMARY KEY);
`;
export const PVN = 1000;
const TERMS = 1;
const SHOWN = 50;
/** Whole PVN that a week brings for each lord who may earn, and the bounds of it. */
const EMISSION = { each: 1000, least: 1000, most: 10_000 } as const;
/** How a week's sum is divided; what isn't fought for in its week is lost, the others are saved up. */
const SHARES = { mine: 0.3, war: 0.2, kboss: 0.15, wboss: 0.15, season: 0.1, moon: 0.1 } as const;
type Source = keyof typeof SHARES;
const WEEKLY: readonly Source[] = ['mine', 'war', 'kboss'];
/** A lord earns no more from those in a week. */
const WEEK_CAP = 500 * PVN;

interface Row {
  readonly n: number;
  readonly earned: number;
  readonly spent: number;
  readonly ore: number;
  readonly terms: number;
}

export interface Ledger {
  row(account: number): Row;
  /** Writes a movement into balance and log; `spent` and `earned` follow from its kind. */
  book(account: number, change: number, kind: string, info?: string): void;
  accept(account: number): void;
  accepted(account: number): boolean;
  gate(account: number): TokenState['gate'];
  titleOf(account: number): string;
  /** The titles of all who have one. */
  titles(): ReadonlyMap<number, string>;
  log(account: number): TokenEntry[];
  week(account: number): TokenState['week'];
  /** Shares out what a source has saved up, by place; `key` names the event, which is paid once. */
  payPlaces(source: 'wboss' | 'season' | 'moon', places: readonly number[], key: string): void;
  /** Shares out a week's sum by what each has done for it. */
  payDeeds(source: 'mine' | 'war' | 'kboss', deeds: ReadonlyMap<number, number>, key: string): void;
  /** More ore from the keeps' mine. */
  dig(account: number, ore: number): void;
  tick(now: number): void;
}

function titleFor({ ore, earned }: Pick<Row, 'ore' | 'earned'>): string {
  const reached = TOKEN_TITLES.find(({ ore: dug, pvn }) =>
    dug === undefined ? earned >= (pvn ?? 0) * PVN : ore >= dug,
  );
  return reached?.id ?? '';
}

const NOTHING: Row = { n: 0, earned: 0, spent: 0, ore: 0, terms: 0 };
/** Movements that are no gain: they only bring back what was there. */
const RETURNS: readonly string[] = ['refund', 'market'];

export function openLedger(db: Database, play: Play, changed: (...accounts: number[]) => void): Ledger {
  db.exec(SCHEMA);
  const one = db.prepare('SELECT n, earned, spent, ore, terms FROM token_purses WHERE account = ?');
  const all = db.prepare('SELECT account, ore, earned FROM token_purses');
  const move = db.prepare(
    `INSERT INTO token_purses (account, n, earned, spent) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE
     SET n = n + excluded.n, earned = earned + excluded.earned, spent = spent + excluded.spent`,
  );
  const note = db.prepare('INSERT INTO token_log (account, time, change, kind, info) VALUES (?, ?, ?, ?, ?)');
  const lines = db.prepare(
    `SELECT time AS t, change AS d, kind AS k, info FROM token_log WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}`,
  );
  const accept = db.prepare(
    `INSERT INTO token_purses (account, terms) VALUES (?, ${TERMS}) ON CONFLICT DO UPDATE SET terms = ${TERMS}`,
  );
  const dig = db.prepare(
    'INSERT INTO token_purses (account, ore) VALUES (?, ?) ON CONFLICT DO UPDATE SET ore = ore + excluded.ore',
  );
  const gained = db.prepare(
    `SELECT coalesce(sum(change), 0) AS n FROM token_log
     WHERE account = ? AND time >= ? AND kind IN ('mine', 'war', 'kboss')`,
  );
  const made = db.prepare('SELECT made FROM accounts WHERE id = ?');
  const pool = db.prepare('SELECT n FROM token_pools WHERE kind = ?');
  const fill = db.prepare('INSERT OR REPLACE INTO token_pools (kind, n) VALUES (?, ?)');
  const weekOf = db.prepare('SELECT emit FROM token_weeks WHERE week = ?');
  const addWeek = db.prepare('INSERT INTO token_weeks (week, emit) VALUES (?, ?)');
  const pay = db.prepare('INSERT INTO token_paid (key) VALUES (?) ON CONFLICT DO NOTHING');

  const row = (account: number): Row => (one.get(account) as Row | undefined) ?? NOTHING;
  const accepted = (account: number): boolean => row(account).terms >= TERMS;
  const inPool = (source: Source): number => (pool.get(source) as { n: number } | undefined)?.n ?? 0;
  const weekKey = (now: number): string => weekStartKey(dayKey(now));

  function book(account: number, change: number, kind: string, info = ''): void {
    if (!change) return;
    const earned = change > 0 && !RETURNS.includes(kind) ? change : 0;
    const spent = kind === 'refund' ? -change : Math.max(0, -change);
    move.run(account, change, earned, spent);
    note.run(account, Date.now(), change, kind, info || null);
    changed(account);
  }

  function gate(account: number): TokenState['gate'] {
    // Nor does anybody who has left the game accept them.
    if (!accepted(account)) return { ok: false, why: 'terms' };
    const { made: since } = made.get(account) as { made: number };
    const card = play.towns.card(account);
    const until = since + TOKEN_GATE.days * DAY_MS;
    if (until > Date.now()) return { ok: false, why: 'age', until };
    if ((card?.hall ?? 0) < TOKEN_GATE.hall) return { ok: false, why: 'hall' };
    return card?.realm ? { ok: true } : { ok: false, why: 'realm' };
  }

  const weekGain = (account: number, now: number): number =>
    (gained.get(account, dayTime(weekKey(now), 0)) as { n: number }).n;

  /** Whoever may not earn leaves his share to nobody. */
  function payOut(source: Source, shares: readonly (readonly [account: number, weight: number])[], key: string): void {
    play.together(() => {
      if (!pay.run(key).changes) return;
      const all = shares.reduce((sum, [, weight]) => sum + weight, 0);
      const sum = inPool(source);
      const now = Date.now();
      for (const [account, weight] of shares) {
        if (!play.accounts.byId(account) || !gate(account).ok) continue;
        const part = Math.floor((sum * weight) / all);
        const room = WEEKLY.includes(source) ? Math.max(0, WEEK_CAP - weekGain(account, now)) : part;
        book(account, Math.min(part, room), source);
      }
      fill.run(source, 0);
    });
  }

  return {
    row,
    book,
    accepted,
    gate,
    accept(account) {
      accept.run(account);
      changed(account);
    },
    titleOf: (account) => titleFor(row(account)),
    titles: () =>
      new Map(
        (all.all() as (Row & { account: number })[]).flatMap((one) => {
          const title = titleFor(one);
          return title ? [[one.account, title] as const] : [];
        }),
      ),
    log: (account) =>
      (lines.all(account) as (Omit<TokenEntry, 'info'> & { info: string | null })[]).map(({ info, ...entry }) => ({
        ...entry,
        ...(info && { info }),
      })),
    week(account) {
      const now = Date.now();
      const { emit = 0 } = (weekOf.get(weekKey(now)) as { emit: number } | undefined) ?? {};
      return { emit, got: weekGain(account, now), cap: WEEK_CAP };
    },
    payPlaces: (source, places, key) =>
      payOut(
        source,
        places.map((id, i) => [id, 1 / Math.sqrt(i + 1)] as const),
        key,
      ),
    payDeeds: (source, deeds, key) => payOut(source, [...deeds], key),
    dig: (account, ore) => void dig.run(account, Math.round(ore)),
    tick(now) {
      const week = weekKey(now);
      if (weekOf.get(week)) return;
      const lords = play.towns.cards().filter(({ id }) => gate(id).ok).length;
      const emit = Math.min(EMISSION.most, Math.max(EMISSION.least, lords * EMISSION.each));
      play.together(() => {
        addWeek.run(week, emit);
        for (const [source, share] of Object.entries(SHARES) as [Source, number][]) {
          const saved = WEEKLY.includes(source) ? 0 : inPool(source);
          fill.run(source, saved + Math.round(emit * PVN * share));
        }
      });
      changed(...play.lords().map(({ account }) => account.id));
    },
  };
}
