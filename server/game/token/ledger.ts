import { dayKey, dayTime, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { TOKEN_GATE, TOKEN_TITLES } from '../../../src/core/tables/tuning';
import type { TokenEntry, TokenState } from '../../../src/net/records/token';
import type { Database } from '../../database';
import type { Give } from '../owed';
import type { Play } from '../play';
import { openPurses, type Purse, type Purses } from './purses';

/**
 * The server's own ledger of Parvelite, in thousandths. There is no chain behind it: nothing in it can be bought, withdrawn
 * or is worth anything.
 */

export const PVN = 1000;
const TERMS = 1;
/** Whole PVN that a week brings for each lord who may earn, and the bounds of it. */
const EMISSION = { each: 1000, least: 1000, most: 10_000 } as const;
/** How a week's sum is divided; what isn't fought for in its week is lost, the others are saved up. */
const SHARES = { mine: 0.3, war: 0.2, kboss: 0.15, wboss: 0.15, season: 0.1, moon: 0.1 } as const;
type Source = keyof typeof SHARES;
const WEEKLY: readonly Source[] = ['mine', 'war', 'kboss'];
/** A lord earns no more from those in a week. */
const WEEK_CAP = 500 * PVN;

export interface Ledger {
  row(account: number): Purse;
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

function titleFor({ ore, earned }: Pick<Purse, 'ore' | 'earned'>): string {
  const reached = TOKEN_TITLES.find(({ ore: dug, pvn }) =>
    dug === undefined ? earned >= (pvn ?? 0) * PVN : ore >= dug,
  );
  return reached?.id ?? '';
}

/** Movements that are no gain: they only bring back what was there. */
const RETURNS: readonly string[] = ['refund', 'market'];

interface LedgerDesk {
  readonly play: Play;
  readonly purses: Purses;
  changed(...accounts: number[]): void;
  readonly pay: Give<{ readonly n: number; readonly source: Source }>;
}

const accepted = ({ purses }: LedgerDesk, account: number): boolean => purses.of(account).terms >= TERMS;

const weekKey = (now: number): string => weekStartKey(dayKey(now));

function book({ changed, purses }: LedgerDesk, account: number, change: number, kind: string, info = ''): void {
  if (!change) return;
  const earned = change > 0 && !RETURNS.includes(kind) ? change : 0;
  const spent = kind === 'refund' ? -change : Math.max(0, -change);
  purses.move(account, { change, earned, spent }, kind, info);
  changed(account);
}

function gate(desk: LedgerDesk, account: number): TokenState['gate'] {
  const { play, purses } = desk;
  // Nor does anybody who has left the game accept them.
  if (!accepted(desk, account)) return { ok: false, why: 'terms' };
  const card = play.towns.card(account);
  const until = purses.since(account) + TOKEN_GATE.days * DAY_MS;
  if (until > Date.now()) return { ok: false, why: 'age', until };
  // A New Age begins with a great castle and a New Realm: whoever has had them earned what is paid now.
  if ((card?.age ?? 1) > 1) return { ok: true };
  if ((card?.hall ?? 0) < TOKEN_GATE.hall) return { ok: false, why: 'hall' };
  return card?.realm ? { ok: true } : { ok: false, why: 'realm' };
}

const weekGain = ({ purses }: LedgerDesk, account: number, now: number): number =>
  purses.gained(account, dayTime(weekKey(now), 0));

/** The share of whoever may not earn goes to nobody else. */
function payOut(
  desk: LedgerDesk,
  source: Source,
  shares: readonly (readonly [account: number, weight: number])[],
  key: string,
): void {
  const { play, purses, pay } = desk;
  play.together(() => {
    if (!purses.pay(key)) return;
    const all = shares.reduce((sum, [, weight]) => sum + weight, 0);
    const sum = purses.pool(source);
    const now = Date.now();
    for (const [account, weight] of shares) {
      if (!play.accounts.byId(account) || !gate(desk, account).ok) continue;
      const part = Math.floor((sum * weight) / all);
      const room = WEEKLY.includes(source) ? Math.max(0, WEEK_CAP - weekGain(desk, account, now)) : part;
      pay(account, { n: Math.min(part, room), source });
    }
    purses.fill(source, 0);
  });
}

export function openLedger(db: Database, play: Play, changed: (...accounts: number[]) => void): Ledger {
  const purses = openPurses(db);
  const pay: LedgerDesk['pay'] = play.owed('tokens', (account, { n, source }) => book(desk, account, n, source));
  const desk: LedgerDesk = { play, changed, purses, pay };

  return {
    row: purses.of,
    book: (account, change, kind, info) => book(desk, account, change, kind, info),
    accepted: (account) => accepted(desk, account),
    gate: (account) => gate(desk, account),
    accept(account) {
      purses.accept(account, TERMS);
      changed(account);
    },
    titleOf: (account) => titleFor(purses.of(account)),
    titles: () =>
      new Map(
        purses.all().flatMap((one) => {
          const title = titleFor(one);
          return title ? [[one.account, title] as const] : [];
        }),
      ),
    log: purses.log,
    week(account) {
      const now = Date.now();
      return { emit: purses.emitted(weekKey(now)) ?? 0, got: weekGain(desk, account, now), cap: WEEK_CAP };
    },
    payPlaces: (source, places, key) =>
      payOut(
        desk,
        source,
        places.map((id, i) => [id, 1 / Math.sqrt(i + 1)] as const),
        key,
      ),
    payDeeds: (source, deeds, key) => payOut(desk, source, [...deeds], key),
    dig: (account, ore) => purses.dig(account, Math.round(ore)),
    tick(now) {
      const week = weekKey(now);
      if (purses.emitted(week) !== undefined) return;
      const lords = play.towns.cards().filter(({ id }) => gate(desk, id).ok).length;
      const emit = Math.min(EMISSION.most, Math.max(EMISSION.least, lords * EMISSION.each));
      play.together(() => {
        purses.begin(week, emit);
        for (const [source, share] of Object.entries(SHARES) as [Source, number][]) {
          const saved = WEEKLY.includes(source) ? 0 : purses.pool(source);
          purses.fill(source, saved + Math.round(emit * PVN * share));
        }
      });
      changed(...play.playing());
    },
  };
}
