import { MINUTE_MS } from '../../../src/core/spans';
import { ALLY_FOUND, ALLY_NAME, ALLY_TAG_LENGTH, allyLevelBonus } from '../../../src/game/online/alliance';
import type { AllianceApplicant, AllianceSummary } from '../../../src/net/records/alliance';
import { isRude } from '../accounts/accounts';
import { allowed } from '../attempts';
import { nameFinder } from '../names';
import { type AllyActs, type AllyDesk, forStaff, wordsOf } from './desk';
import type { Alliance } from './members';

/** How lords come into an alliance: they found one, apply, or are called. */

const SCHEMA = `
  /* Applications and invitations. */
  CREATE TABLE IF NOT EXISTS ally_calls (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    time INTEGER NOT NULL,
    PRIMARY KEY (ally, account)
  ) WITHOUT ROWID;
  /* Whoever has left one waits before he joins the next. */
  CREATE TABLE IF NOT EXISTS ally_waits (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
`;
const APPLICATIONS = 5;
const INVITATIONS = 20;
const TELLING = { most: 5, within: MINUTE_MS } as const;
const ALLY_NAME_SIGNS = /^[\p{L}\p{N}][\p{L}\p{N} '’-]*[\p{L}\p{N}]$/u;
const TAG_SIGNS = /^[\p{Script=Latin}0-9]+$/u;
/** Those whom the server leads. */
const RESERVED = { tag: 'RLM', name: 'realm lords' } as const;

type CallKind = 'app' | 'inv';

type JoinActs = Pick<
  AllyActs,
  'found' | 'apply' | 'unapply' | 'join' | 'decline' | 'invite' | 'accept' | 'reject' | 'uninvite'
>;

export interface Joining {
  readonly ops: JoinActs;
  /** How an alliance stands in lists. */
  summary(ally: Alliance): AllianceSummary;
  applied(account: number): number[];
  invites(account: number): AllianceSummary[];
  applicants(ally: number): AllianceApplicant[];
  invited(ally: number): { readonly id: number; readonly name: string; readonly time: number }[];
  /** Until when a lord may join no other alliance. */
  waits(account: number): number;
  holdBack(account: number, until: number): void;
}

const fold = (name: string): string => name.normalize('NFKC').toLowerCase();

export function openJoining(desk: AllyDesk): Joining {
  const { db, play, members, chat, dues, changed, told } = desk;
  db.exec(SCHEMA);
  const call = db.prepare('INSERT OR REPLACE INTO ally_calls (ally, account, kind, time) VALUES (?, ?, ?, ?)');
  const called = db.prepare('SELECT kind FROM ally_calls WHERE ally = ? AND account = ?');
  const drop = db.prepare('DELETE FROM ally_calls WHERE ally = ? AND account = ? AND kind = ?');
  const dropAll = db.prepare('DELETE FROM ally_calls WHERE account = ?');
  const callsFor = db.prepare('SELECT ally FROM ally_calls WHERE account = ? AND kind = ? ORDER BY time');
  const callsOf = db.prepare(
    'SELECT id, name, time FROM ally_calls JOIN accounts ON id = account WHERE ally = ? AND kind = ? ORDER BY time',
  );
  const enter = db.prepare('INSERT INTO members (account, ally, role, joined) VALUES (?, ?, ?, ?)');
  const found = db.prepare('INSERT INTO alliances (tag, name, fold, made) VALUES (?, ?, ?, ?)');
  const named = db.prepare('SELECT 1 FROM alliances WHERE tag = ? OR fold = ?');
  const wait = db.prepare('SELECT until FROM ally_waits WHERE account = ?');
  const holdBack = db.prepare('INSERT OR REPLACE INTO ally_waits (account, until) VALUES (?, ?)');
  const lordNamed = nameFinder(db);

  const nameOf = (id: number): string => play.accounts.byId(id)?.name ?? '?';
  const hallOf = (id: number): number => play.towns.card(id)?.hall ?? 0;
  const waits = (account: number): number => (wait.get(account) as { until: number } | undefined)?.until ?? 0;
  const kindOf = (ally: number, account: number): CallKind | undefined =>
    (called.get(ally, account) as { kind: CallKind } | undefined)?.kind;
  const callers = (account: number, kind: CallKind): number[] =>
    (callsFor.all(account, kind) as { ally: number }[]).map(({ ally }) => ally);

  const summary: Joining['summary'] = ({ id, tag, name, level, req }) => ({
    ...{ id, tag, name, level, req },
    n: members.count(id),
    max: allyLevelBonus(level).cap,
  });
  const isFull = (ally: Alliance): boolean => members.count(ally.id) >= allyLevelBonus(ally.level).cap;

  /** Why a lord can't come into any alliance now. */
  function tied(account: number): string | undefined {
    if (members.of(account)) return 'member';
    if (waits(account) > Date.now()) return 'cd';
    return dues.open(account, 'found').length ? 'wait' : undefined;
  }

  function join(ally: number, account: number, role: 'leader' | 'member' = 'member'): void {
    const others = [...callers(account, 'app'), ...callers(account, 'inv')];
    play.together(() => {
      dropAll.run(account);
      enter.run(account, ally, role, Date.now());
      if (role === 'member') chat.say(ally, 'ally.sys.joined', { name: nameOf(account) });
    });
    told(account);
    for (const one of [ally, ...others]) changed(one);
  }

  // A new one

  function nameFault(name: string, tag: string): string | undefined {
    const length = [...name].length;
    if (length < ALLY_NAME.least || length > ALLY_NAME.most || !ALLY_NAME_SIGNS.test(name)) return 'name';
    if ([...tag].length !== ALLY_TAG_LENGTH || !TAG_SIGNS.test(tag)) return 'tag';
    if (isRude(name) || isRude(tag) || isRude(name.replace(/[^\p{L}\p{N}]/gu, ''))) return 'rude';
    const held = dues
      .openOf('found')
      .some((other) => other['tag'] === tag || fold(String(other['name'])) === fold(name));
    const reserved = tag === RESERVED.tag || fold(name) === RESERVED.name;
    return held || reserved || named.get(tag, fold(name)) ? 'taken' : undefined;
  }

  const foundOne: JoinActs['found'] = ({ id }, args) => {
    const err = tied(id);
    if (err) return err;
    if (hallOf(id) < ALLY_FOUND.hall) return 'hall';
    const name = wordsOf(args.name, 2 * ALLY_NAME.most).replace(/\s+/g, ' ');
    const tag = wordsOf(args.tag, 2 * ALLY_TAG_LENGTH).toUpperCase();
    const fault = nameFault(name, tag);
    if (fault) return fault;
    if (!play.present(id)) return 'offline';
    const price = { minutes: ALLY_FOUND.minutes, least: ALLY_FOUND.least, kind: 'found' as const };
    dues.ask(id, 'found', { name, tag }, { w: 0, name: '_allyPay', args: price });
    return undefined;
  };
  dues.on('found', (account, what, answer) => {
    if (typeof answer === 'string') return told(account);
    const [name, tag] = [String(what['name']), String(what['tag'])];
    const ally = Number(found.run(tag, name, fold(name), Date.now()).lastInsertRowid);
    join(ally, account, 'leader');
    chat.say(ally, 'ally.sys.founded', { name: nameOf(account), ally: name });
  });

  // Coming to one that is there

  const apply: JoinActs['apply'] = ({ id }, { ally }) => {
    const err = tied(id);
    if (err) return err;
    const to = members.alliance(ally);
    if (!to) return 'noally';
    if (isFull(to)) return 'full';
    if (hallOf(id) < to.req) return 'req';
    const kind = kindOf(to.id, id);
    if (kind === 'app') return 'applied';
    // Both want it.
    if (kind === 'inv') return void join(to.id, id);
    if (callers(id, 'app').length >= APPLICATIONS) return 'apps';
    if (!allowed(`calls ${id}`, TELLING)) return 'wait';
    play.together(() => {
      call.run(to.id, id, 'app', Date.now());
      chat.say(to.id, 'ally.sys.applied', { name: nameOf(id) });
    });
    told(id);
    changed(to.id);
    return undefined;
  };

  const takeBack =
    (kind: CallKind): JoinActs['unapply'] =>
    ({ id }, { ally: to }) => {
      if (!drop.run(to, id, kind).changes) return 'noreq';
      told(id);
      changed(to);
      return undefined;
    };

  const accept: JoinActs['join'] = ({ id }, { ally }) => {
    const err = tied(id);
    if (err) return err;
    const to = members.alliance(ally);
    if (!to || kindOf(to.id, id) !== 'inv') return 'noreq';
    return isFull(to) ? 'full' : void join(to.id, id);
  };

  // What the alliance decides

  const admit: JoinActs['accept'] = forStaff(desk, (me, { user: account }) => {
    const to = members.alliance(me.ally);
    if (!to || kindOf(me.ally, account) !== 'app') return 'noreq';
    const err = tied(account);
    if (err) return err === 'wait' ? err : 'member';
    return isFull(to) ? 'full' : void join(me.ally, account);
  });

  const refuse = (kind: CallKind): JoinActs['reject'] =>
    forStaff(desk, (me, { user: account }) => {
      if (!drop.run(me.ally, account, kind).changes) return 'noreq';
      told(account);
      changed(me.ally);
      return undefined;
    });

  const invite: JoinActs['invite'] = forStaff(desk, (me, whom) => {
    const account = 'name' in whom ? lordNamed(whom.name.trim()) : whom.user;
    const to = members.alliance(me.ally);
    if (!to || !account || !play.accounts.byId(account)) return 'nouser';
    if (members.of(account)) return 'member';
    const kind = kindOf(me.ally, account);
    if (kind === 'inv') return 'applied';
    if (isFull(to)) return 'full';
    if (kind === 'app') return tied(account) ? 'member' : void join(me.ally, account);
    const open = callsOf.all(me.ally, 'inv').length;
    if (open >= INVITATIONS || !allowed(`calls ${me.id}`, TELLING)) return 'wait';
    // He never learns that the other one doesn't want to hear of him.
    if (chat.peace.blocks(account, me.id)) return undefined;
    call.run(me.ally, account, 'inv', Date.now());
    told(account);
    changed(me.ally);
    return undefined;
  });

  return {
    ops: {
      ...{ found: foundOne, apply, unapply: takeBack('app'), decline: takeBack('inv'), join: accept },
      ...{ accept: admit, reject: refuse('app'), uninvite: refuse('inv'), invite },
    },
    summary,
    applied: (account) => callers(account, 'app'),
    invites: (account) =>
      callers(account, 'inv').flatMap((id) => {
        const one = members.alliance(id);
        return one ? summary(one) : [];
      }),
    applicants: (id) =>
      (callsOf.all(id, 'app') as { id: number; name: string; time: number }[]).map((one) => {
        const card = play.towns.card(one.id);
        const { hall = 0, top = 0, power = 0, heroes = 0, fame = 0, realm = 0 } = card ?? {};
        const more = { hall, top, pw: power, heroes, fame, ...(realm > 0 && { realm }) };
        return { ...one, online: play.present(one.id), ...more };
      }),
    invited: (id) => callsOf.all(id, 'inv') as { id: number; name: string; time: number }[],
    waits,
    holdBack: (account, until) => void holdBack.run(account, until),
  };
}
