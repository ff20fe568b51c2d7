import { dayKey } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { isThroneTitle, THRONE_TITLES, type ThroneTitle } from '../../../src/game/online/pvp';
import type { ThroneState } from '../../../src/net/records/pvp';
import type { Account, Args, Operation, Operations } from '../../http';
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
const TITLE_MS = 7_200_000;
const REST_MS = HOUR_MS;
const JEST_MS = DAY_MS;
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

interface Throne {
  readonly operations: Operations<'pvpGiveTitle' | 'pvpAskTitle'>;
  state(account: number): ThroneState;
}

export function openThrone(desk: PvpDesk, hills: Hills): Throne {
  const { db, play, members, say, changed } = desk;
  db.exec(SCHEMA);
  const titles = db.prepare('SELECT * FROM throne_titles');
  const lend = db.prepare('INSERT OR REPLACE INTO throne_titles (id, account, until, next) VALUES (?, ?, ?, ?)');
  const jested = db.prepare('SELECT time FROM jesters WHERE account = ?');
  const jest = db.prepare('INSERT OR REPLACE INTO jesters (account, time) VALUES (?, ?)');
  const asks = db.prepare('SELECT account, title, done FROM throne_asks WHERE day = ?');
  const ask = db.prepare('INSERT OR REPLACE INTO throne_asks (account, day, title) VALUES (?, ?, ?)');
  const answered = db.prepare('UPDATE throne_asks SET done = 1 WHERE account = ? AND title = ?');

  const nameOf = (account: number): string => play.accounts.byId(account)?.name ?? '?';
  const rowsOf = (): TitleRow[] => titles.all() as TitleRow[];
  const everybody = (): void => changed(...play.lords().map(({ account }) => account.id));
  const asksOf = (): Ask[] => asks.all(dayKey(Date.now())) as Ask[];

  function lord(): { id: number; name: string; ally: { tag: string } } | null {
    const { ally } = hills.get(THRONE_HILL);
    const leader = ally ? members.list(ally).find(({ role }) => role === 'leader') : undefined;
    return leader ? { id: leader.id, name: leader.name, ally: { tag: members.alliance(ally)?.tag ?? '' } } : null;
  }

  function give(who: Account, { title, name, user }: Args<'pvpGiveTitle'>): string {
    if (lord()?.id !== who.id) return 'lord';
    if (!isThroneTitle(title)) return 'bad';
    const wanted = nameKey(String(name ?? ''));
    const card = Number.isSafeInteger(user)
      ? play.towns.card(user as number)
      : play.towns.cards().find((one) => nameKey(one.name) === wanted);
    if (!card) return 'nouser';
    const to = card.id;
    if (!card.realm) return 'target';
    const now = Date.now();
    if (title === 'jester') {
      if (to === who.id) return 'self';
      const last = jested.get(to) as { time: number } | undefined;
      if (last && last.time > now - JEST_MS) return 'jest';
    }
    const rows = rowsOf();
    const before = rows.find(({ id }) => id === title);
    if (before && before.next > now) return 'thcd';
    play.together(() => {
      if (before && before.account !== to && before.until > now)
        play.order(before.account, 1, '_title', { title: '', until: 0 });
      // A city has one title at a time: the new one takes the place of the old.
      for (const old of rows)
        if (old.account === to && old.id !== title && old.until > now) lend.run(old.id, to, now, old.next);
      play.order(to, 1, '_title', { title, until: now + TITLE_MS });
      lend.run(title, to, now + TITLE_MS, now + REST_MS);
      if (title === 'jester') jest.run(to, now);
      answered.run(to, title);
      say(0, 'pvp.sys.world.title', { by: who.name, to: card.name, ti: title });
    });
    everybody();
    return '';
  }

  function request(who: Account, { title }: Args<'pvpAskTitle'>): string {
    const ruler = lord();
    if (!ruler) return 'nolord';
    if (ruler.id === who.id) return 'lordself';
    if (!inRealm(desk, who.id)) return 'realm';
    const day = dayKey(Date.now());
    if (asksOf().some(({ account }) => account === who.id)) return 'asked';
    if (!isThroneTitle(title) || title === 'jester') return 'bad';
    play.together(() => {
      ask.run(who.id, day, title);
      say(hills.get(THRONE_HILL).ally, 'pvp.sys.throneAsk', { name: who.name, ti: title });
    });
    changed(who.id, ruler.id);
    return '';
  }

  const operation =
    <N extends 'pvpGiveTitle' | 'pvpAskTitle'>(act: (who: Account, args: Args<N>) => string): Operation<N> =>
    (who, args) => {
      if (!who) return { err: 'auth' };
      if (!allowed(`throne ${who.id}`, CALLS)) return { err: 'busy' };
      const err = act(who, args);
      return (err ? { err } : {}) as ReturnType<Operation<N>>;
    };

  return {
    operations: { pvpGiveTitle: operation<'pvpGiveTitle'>(give), pvpAskTitle: operation<'pvpAskTitle'>(request) },
    state(account) {
      const ruler = lord();
      const me = ruler?.id === account;
      const now = Date.now();
      const rows = rowsOf();
      const asked = asksOf();
      const own = asked.find((one) => one.account === account);
      return {
        ...(ruler && { lord: { name: ruler.name, ally: ruler.ally } }),
        me,
        titles: THRONE_TITLES.map((id) => {
          const row = rows.find((one) => one.id === id);
          const held = row && row.until > now;
          return {
            ...{ id, user: held ? row.account : 0, name: held ? nameOf(row.account) : '' },
            ...{ until: row?.until ?? 0, next: row?.next ?? 0 },
          };
        }),
        reqs: asked.flatMap(({ title, account: user, done }) =>
          me && !done ? { title, user, name: nameOf(user) } : [],
        ),
        ...(own && { asked: own.title }),
      };
    },
  };
}
