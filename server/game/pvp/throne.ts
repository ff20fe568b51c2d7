import { dayKey } from '../../../src/core/calendar';
import { MINUTE_MS } from '../../../src/core/spans';
import {
  isThroneTitle,
  JEST_MS,
  THRONE_TITLES,
  type ThroneTitle,
  TITLE_MS,
  TITLE_REST_MS,
} from '../../../src/game/online/pvp';
import { due } from '../../../src/game/orders/known';
import type { ThroneState } from '../../../src/net/records/pvp';
import type { DoneOr, Verdict } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Account, Args, Operations } from '../../http';
import { statements } from '../../statements';
import { allowed } from '../attempts';
import { nameKey } from '../names';
import { inRealm, type PvpDesk } from './desk';
import type { Hills } from './hills';

/** The leader of the alliance on the first hill is the Realm Lord, and lends titles to others. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS throne_titles (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL,
    next INTEGER NOT NULL
  );
  /* When somebody was made a jester last. */
  CREATE TABLE IF NOT EXISTS jesters (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    time INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS throne_asks (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    title TEXT NOT NULL,
    /* It was granted. */
    done INTEGER NOT NULL DEFAULT 0
  );
`;
const THRONE_HILL = 0;
const CALLS = { most: 5, within: MINUTE_MS } as const;

interface TitleRow {
  readonly id: ThroneTitle;
  readonly account: number;
  readonly until: number;
  readonly next: number;
}

interface Ask {
  readonly account: number;
  readonly title: ThroneTitle;
  readonly done: number;
}

export interface Throne {
  readonly operations: Operations<'pvpGiveTitle' | 'pvpAskTitle'>;
  state(account: number): ThroneState;
}

interface ThroneRecords {
  titles(): TitleRow[];
  lend(title: TitleRow): void;
  /** When somebody was made a jester last, 0 for never. */
  jested(account: number): number;
  jest(account: number, now: number): void;
  /** Today's. */
  asks(): Ask[];
  ask(account: number, title: ThroneTitle): void;
  answer(account: number, title: ThroneTitle): void;
}
interface ThroneDesk extends PvpDesk {
  readonly hills: Hills;
  readonly records: ThroneRecords;
}

function openThroneRecords(db: Database): ThroneRecords {
  db.exec(SCHEMA);
  const { change, all, number } = statements(db);
  const asks = all<Ask>('SELECT account, title, done FROM throne_asks WHERE day = ?');
  const ask = change('INSERT OR REPLACE INTO throne_asks (account, day, title) VALUES (?, ?, ?)');
  return {
    titles: all('SELECT * FROM throne_titles'),
    lend: change(
      'INSERT OR REPLACE INTO throne_titles (id, account, until, next) VALUES (@id, @account, @until, @next)',
    ),
    jested: number('SELECT time FROM jesters WHERE account = ?'),
    jest: change('INSERT OR REPLACE INTO jesters (account, time) VALUES (?, ?)'),
    asks: () => asks(dayKey(Date.now())),
    ask: (account, title) => ask(account, dayKey(Date.now()), title),
    answer: change('UPDATE throne_asks SET done = 1 WHERE account = ? AND title = ?'),
  };
}

const nameOf = ({ play }: ThroneDesk, account: number): string => play.accounts.byId(account)?.name ?? '?';

function lord({ members, hills }: ThroneDesk): { id: number; name: string; ally: { tag: string } } | null {
  const { ally } = hills.get(THRONE_HILL);
  const leader = ally ? members.list(ally).find(({ role }) => role === 'leader') : undefined;
  return leader ? { id: leader.id, name: leader.name, ally: { tag: members.alliance(ally)?.tag ?? '' } } : null;
}

function give(desk: ThroneDesk, who: Account, { title, name, user }: Args<'pvpGiveTitle'>): DoneOr<'pvp'> {
  const { play, say, changed, records } = desk;
  if (lord(desk)?.id !== who.id) return 'lord';
  if (!isThroneTitle(title)) return 'bad';
  const wanted = nameKey(String(name ?? ''));
  const card = Number.isSafeInteger(user)
    ? play.towns.card(user as number)
    : play.towns.cards().find((one) => nameKey(one.name) === wanted);
  if (!card) return 'nouser';
  const to = card.id;
  if (!card.realm) return 'norealm';
  const now = Date.now();
  if (title === 'jester') {
    if (to === who.id) return 'self';
    if (records.jested(to) > now - JEST_MS) return 'jest';
  }
  const rows = records.titles();
  const before = rows.find(({ id }) => id === title);
  if (before && before.next > now) return 'thcd';
  play.together(() => {
    // A city has one title at a time: the new one takes the place of the old.
    for (const old of rows)
      if (old.account === to && old.id !== title && old.until > now) records.lend({ ...old, until: now });
    records.lend({ id: title, account: to, until: now + TITLE_MS, next: now + TITLE_REST_MS });
    if (title === 'jester') records.jest(to, now);
    records.answer(to, title);
    say(0, 'pvp.sys.world.title', { by: who.name, to: card.name, ti: title });
  });
  play.inform(to, ...(before ? [before.account] : []));
  changed(...play.playing());
  return '';
}

function request(desk: ThroneDesk, who: Account, { title }: Args<'pvpAskTitle'>): DoneOr<'pvp'> {
  const { play, say, changed, hills, records } = desk;
  const ruler = lord(desk);
  if (!ruler) return 'nolord';
  if (ruler.id === who.id) return 'lordself';
  if (!inRealm(desk, who.id)) return 'realm';
  if (records.asks().some(({ account }) => account === who.id)) return 'asked';
  if (!isThroneTitle(title) || title === 'jester') return 'bad';
  play.together(() => {
    records.ask(who.id, title);
    say(hills.get(THRONE_HILL).ally, 'pvp.sys.throneAsk', { name: who.name, ti: title });
  });
  changed(who.id, ruler.id);
  return '';
}

function stateOf(desk: ThroneDesk, account: number): ThroneState {
  const { records } = desk;
  const ruler = lord(desk);
  const me = ruler?.id === account;
  const now = Date.now();
  const rows = records.titles();
  const asked = records.asks();
  const own = asked.find((one) => one.account === account);
  return {
    ...(ruler && { lord: { name: ruler.name, ally: ruler.ally } }),
    me,
    titles: THRONE_TITLES.map((id) => {
      const row = rows.find((one) => one.id === id);
      const held = row && row.until > now;
      return {
        id,
        user: held ? row.account : 0,
        name: held ? nameOf(desk, row.account) : '',
        until: row?.until ?? 0,
        next: row?.next ?? 0,
      };
    }),
    reqs: asked.flatMap(({ title, account: user, done }) =>
      me && !done ? { title, user, name: nameOf(desk, user) } : [],
    ),
    ...(own && { asked: own.title }),
  };
}

export function openThrone(pvp: PvpDesk, hills: Hills): Throne {
  const desk: ThroneDesk = { ...pvp, hills, records: openThroneRecords(pvp.db) };
  pvp.play.standing.push(({ id }, now) => {
    const { id: title = '', until = 0 } =
      desk.records.titles().find((one) => one.account === id && one.until > now) ?? {};
    return [due(1, '_title', { title, until })];
  });

  const operation =
    <N extends 'pvpGiveTitle' | 'pvpAskTitle'>(act: (who: Account, args: Args<N>) => DoneOr<'pvp'>) =>
    (who: Account | null, args: Args<N>): Verdict<'pvp'> => {
      if (!who) return { err: 'auth' };
      if (!allowed(`throne ${who.id}`, CALLS)) return { err: 'busy' };
      const err = act(who, args);
      return err ? { err } : {};
    };

  return {
    operations: {
      pvpGiveTitle: operation<'pvpGiveTitle'>((who, args) => give(desk, who, args)),
      pvpAskTitle: operation<'pvpAskTitle'>((who, args) => request(desk, who, args)),
    },
    state: (account) => stateOf(desk, account),
  };
}
