import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import {
  ALLY_FOUND,
  ALLY_NAME,
  ALLY_TAG_LENGTH,
  APPLICATIONS,
  ARMY_TAG,
  allyLevelBonus,
  INVITATIONS,
  LOST_DAYS,
  SHARE_AFTER_MS,
} from '../../../src/game/online/alliance';
import type { AllianceApplicant, AllianceSummary } from '../../../src/net/records/alliance';
import { isRude } from '../accounts/rude';
import { allowed } from '../attempts';
import { nameFinder } from '../names';
import { faceOf } from '../towns';
import type { Visits } from '../war/lords';
import { type CallKind, type CallStore, openCallStore } from './callstore';
import { type AllyActs, type AllyDesk, type AllyRefusal, forStaff, wordsOf } from './desk';
import type { Funds } from './funds';
import { type Alliance, isStaff } from './members';

/** How lords come into an alliance: they found one, apply, or are called. */

/** A call that nobody has answered for so long makes room for another. */
const UNANSWERED_MS = WEEK_MS;
/** Friends come in a group: all are called at once. */
const TELLING = { most: 10, within: MINUTE_MS } as const;
/** However often somebody applies and takes it back, his line stands in the chat once. */
const APPLIED = { most: 1, within: DAY_MS } as const;
const ALLY_NAME_SIGNS = /^[\p{L}\p{N}][\p{L}\p{N} '’-]*[\p{L}\p{N}]$/u;
const TAG_SIGNS = /^[\p{Script=Latin}0-9]+$/u;
/** Those whom the server leads. */
const RESERVED: { readonly tag: string; readonly names: readonly string[] } = {
  tag: ARMY_TAG,
  names: ['lords army', 'lordlar ordusu'],
};

type JoinActs = Pick<
  AllyActs,
  'found' | 'apply' | 'unapply' | 'join' | 'decline' | 'invite' | 'accept' | 'reject' | 'uninvite'
>;

export interface Joining {
  readonly ops: JoinActs;
  /** Alliances of which a member still plays: the others answer nobody. */
  awake(): ReadonlySet<number>;
  /** How an alliance stands in lists. */
  summary(ally: Alliance): AllianceSummary;
  /** The same for whoever may apply to it: with who answers him. */
  door(ally: Alliance): AllianceSummary;
  applied(account: number): number[];
  invites(account: number): AllianceSummary[];
  applicants(ally: number): AllianceApplicant[];
  invited(ally: number): { readonly id: number; readonly name: string; readonly time: number }[];
  /** Until when a lord may join no other alliance. */
  waits(account: number): number;
  holdBack(account: number, until: number): void;
}

const fold = (name: string): string => name.normalize('NFKC').toLowerCase();

interface JoinDesk extends AllyDesk {
  readonly visits: Pick<Visits, 'seen' | 'seenSince' | 'latest'>;
  readonly funds: Pick<Funds, 'joined'>;
  readonly calls: CallStore;
  /** The lord of that name, however it is written. */
  lordNamed(name: string): number | undefined;
}

const nameOf = ({ play }: JoinDesk, id: number): string => play.accounts.byId(id)?.name ?? '?';

const hallOf = ({ play }: JoinDesk, id: number): number => play.towns.card(id)?.hall ?? 0;

function summary({ play, members, banner }: JoinDesk, { id, tag, name, level, req }: Alliance): AllianceSummary {
  const all = members.list(id);
  const leader = all.find(({ role }) => role === 'leader');
  return {
    id,
    tag,
    name,
    level,
    req,
    n: all.length,
    max: allyLevelBonus(level).cap,
    bn: leader ? banner(leader.id) : 0,
    ...(leader && { face: faceOf(play.towns.card(leader.id), leader.id) }),
  };
}

function door(desk: JoinDesk, ally: Alliance): AllianceSummary {
  const { members, visits } = desk;
  // Whoever has stopped answers nobody: another one will lead.
  const lately = visits.latest() - WEEK_MS;
  const [admits] = members
    .list(ally.id)
    .filter((one) => isStaff(one) && visits.seen(one.id) > lately)
    .sort((a, b) => visits.seen(b.id) - visits.seen(a.id));
  return { ...summary(desk, ally), ...(admits && { admits: admits.name }) };
}

const isFull = ({ members }: JoinDesk, ally: Alliance): boolean =>
  members.count(ally.id) >= allyLevelBonus(ally.level).cap;

/** Counted back from anybody's last visit, and not from now: while no server runs nobody can play. */
function awake({ members, visits }: JoinDesk): ReadonlySet<number> {
  const lords = visits.seenSince(visits.latest() - LOST_DAYS * DAY_MS);
  return new Set(lords.flatMap((id) => members.of(id)?.ally ?? []));
}

/** Whether there is room for one more call of a kind beside those that are open, the oldest first. */
function makeRoom(
  { calls, told, changed }: JoinDesk,
  kind: CallKind,
  most: number,
  open: readonly (readonly [ally: number, account: number])[],
): boolean {
  const [oldest] = open;
  if (open.length < most || !oldest) return true;
  const [ally, account] = oldest;
  if (calls.time(ally, account) > Date.now() - UNANSWERED_MS) return false;
  calls.drop(ally, account, kind);
  told(account);
  changed(ally);
  return true;
}

/** Why a lord can't come into any alliance now. */
function tied({ members, dues, calls }: JoinDesk, account: number): AllyRefusal | undefined {
  if (members.of(account)) return 'member';
  if (calls.waits(account) > Date.now()) return 'cd';
  return dues.open(account, 'found').length ? 'wait' : undefined;
}

function join(desk: JoinDesk, ally: number, account: number, role: 'leader' | 'member' = 'member'): void {
  const { play, members, chat, changed, told, calls, funds } = desk;
  const others = [...calls.to(account, 'app'), ...calls.to(account, 'inv')];
  const joined = members.sharers(ally, SHARE_AFTER_MS).get(account) ?? Date.now();
  play.together(() => {
    calls.enter(account, ally, role, joined);
    if (role === 'member') chat.say(ally, 'ally.sys.joined', { name: nameOf(desk, account) });
    funds.joined(ally, account);
  });
  told(account);
  for (const one of [ally, ...others]) changed(one);
}

// A new one

function nameFault({ dues, calls }: JoinDesk, name: string, tag: string): AllyRefusal | undefined {
  const length = [...name].length;
  if (length < ALLY_NAME.least || length > ALLY_NAME.most || !ALLY_NAME_SIGNS.test(name)) return 'name';
  if ([...tag].length !== ALLY_TAG_LENGTH || !TAG_SIGNS.test(tag)) return 'tag';
  if (isRude(name) || isRude(tag) || isRude(name.replace(/[^\p{L}\p{N}]/gu, ''))) return 'rude';
  const held = dues.openOf('found').some((other) => other['tag'] === tag || fold(String(other['name'])) === fold(name));
  const reserved = tag === RESERVED.tag || RESERVED.names.includes(fold(name).replace(/['’]/g, ''));
  return held || reserved || calls.isTaken(tag, fold(name)) ? 'taken' : undefined;
}

const foundOne =
  (desk: JoinDesk): JoinActs['found'] =>
  ({ id }, args) => {
    const { play, dues } = desk;
    const err = tied(desk, id);
    if (err) return err;
    if (hallOf(desk, id) < ALLY_FOUND.hall) return 'hall';
    if (desk.chat.peace.muted(id)) return 'muted';
    const name = wordsOf(args.name, 2 * ALLY_NAME.most).replace(/\s+/g, ' ');
    const tag = wordsOf(args.tag, 2 * ALLY_TAG_LENGTH).toUpperCase();
    const fault = nameFault(desk, name, tag);
    if (fault) return fault;
    if (!play.present(id)) return 'offline';
    const price = { minutes: ALLY_FOUND.minutes, least: ALLY_FOUND.least, kind: 'found' as const };
    void dues.ask(id, 'found', { name, tag }, { w: 0, name: '_allyPay', args: price });
    return undefined;
  };

// Coming to one that is there

/** Whether the members read in their chat that he applies. */
function isNews({ members, chat: { peace } }: JoinDesk, ally: number, account: number): boolean {
  const leader = members.list(ally).find(({ role }) => role === 'leader');
  if (peace.muted(account) || (leader && peace.blocks(leader.id, account))) return false;
  return allowed(`applied ${ally} ${account}`, APPLIED);
}

const apply =
  (desk: JoinDesk): JoinActs['apply'] =>
  ({ id }, { ally }) => {
    const { play, members, chat, changed, told, calls } = desk;
    const err = tied(desk, id);
    if (err) return err;
    const to = members.alliance(ally);
    if (!to) return 'noally';
    if (isFull(desk, to)) return 'full';
    if (hallOf(desk, id) < to.req) return 'req';
    const kind = calls.kind(to.id, id);
    if (kind === 'app') return 'applied';
    // Both want it.
    if (kind === 'inv') return void join(desk, to.id, id);
    if (!awake(desk).has(to.id)) return 'asleep';
    if (!allowed(`calls ${id}`, TELLING)) return 'rate';
    const open = calls.to(id, 'app').map((one) => [one, id] as const);
    if (!makeRoom(desk, 'app', APPLICATIONS, open)) return 'apps';
    play.together(() => {
      calls.add(to.id, id, 'app');
      if (isNews(desk, to.id, id)) chat.say(to.id, 'ally.sys.applied', { name: nameOf(desk, id) });
    });
    told(id);
    changed(to.id);
    return undefined;
  };

const takeBack =
  ({ calls, told, changed }: JoinDesk, kind: CallKind): JoinActs['unapply'] =>
  ({ id }, { ally: to }) => {
    if (!calls.drop(to, id, kind)) return 'noreq';
    told(id);
    changed(to);
    return undefined;
  };

const accept =
  (desk: JoinDesk): JoinActs['join'] =>
  ({ id }, { ally }) => {
    const { members, calls } = desk;
    const err = tied(desk, id);
    if (err) return err;
    const to = members.alliance(ally);
    if (!to || calls.kind(to.id, id) !== 'inv') return 'noreq';
    return isFull(desk, to) ? 'full' : void join(desk, to.id, id);
  };

// What the alliance decides

const admit = (desk: JoinDesk): JoinActs['accept'] =>
  forStaff(desk, (me, { user: account }) => {
    const { members, calls } = desk;
    const to = members.alliance(me.ally);
    if (!to || calls.kind(me.ally, account) !== 'app') return 'noreq';
    const err = tied(desk, account);
    if (err) return err === 'wait' ? err : 'member';
    return isFull(desk, to) ? 'full' : void join(desk, me.ally, account);
  });

const refuse = (desk: JoinDesk, kind: CallKind): JoinActs['reject'] =>
  forStaff(desk, (me, { user: account }) => {
    if (!desk.calls.drop(me.ally, account, kind)) return 'noreq';
    desk.told(account);
    desk.changed(me.ally);
    return undefined;
  });

const invite = (desk: JoinDesk): JoinActs['invite'] =>
  forStaff(desk, (me, whom) => {
    const { play, members, chat, changed, told, calls, lordNamed } = desk;
    const account = 'name' in whom ? lordNamed(whom.name.trim()) : whom.user;
    const to = members.alliance(me.ally);
    if (!to || !account || !play.accounts.byId(account)) return 'nouser';
    if (members.of(account)) return 'member';
    const kind = calls.kind(me.ally, account);
    if (kind === 'inv') return 'applied';
    if (isFull(desk, to)) return 'full';
    if (kind === 'app') return tied(desk, account) ? 'member' : void join(desk, me.ally, account);
    if (!allowed(`calls ${me.id}`, TELLING)) return 'rate';
    const open = calls.of(me.ally, 'inv').map((one) => [me.ally, one.id] as const);
    if (!makeRoom(desk, 'inv', INVITATIONS, open)) return 'invs';
    // He never learns that the other one doesn't want to hear of him.
    if (chat.peace.blocks(account, me.id)) return undefined;
    calls.add(me.ally, account, 'inv');
    told(account);
    changed(me.ally);
    return undefined;
  });

export function openJoining(room: AllyDesk, visits: JoinDesk['visits'], funds: JoinDesk['funds']): Joining {
  const calls = openCallStore(room.db);
  const desk: JoinDesk = { ...room, visits, funds, calls, lordNamed: nameFinder(room.db) };
  const { play, members, chat, dues, told } = desk;
  dues.on('found', (account, what, answer) => {
    if (typeof answer === 'string') return told(account);
    const [name, tag] = [String(what['name']), String(what['tag'])];
    const ally = calls.found(tag, name, fold(name));
    join(desk, ally, account, 'leader');
    chat.say(ally, 'ally.sys.founded', { name: nameOf(desk, account), ally: name });
  });

  return {
    ops: {
      found: foundOne(desk),
      apply: apply(desk),
      unapply: takeBack(desk, 'app'),
      decline: takeBack(desk, 'inv'),
      join: accept(desk),
      accept: admit(desk),
      reject: refuse(desk, 'app'),
      uninvite: refuse(desk, 'inv'),
      invite: invite(desk),
    },
    awake: () => awake(desk),
    summary: (ally) => summary(desk, ally),
    door: (ally) => door(desk, ally),
    applied: (account) => calls.to(account, 'app'),
    invites: (account) =>
      calls.to(account, 'inv').flatMap((id) => {
        const one = members.alliance(id);
        return one ? summary(desk, one) : [];
      }),
    applicants: (id) =>
      calls.of(id, 'app').map((one) => {
        const card = play.towns.card(one.id);
        const { hall = 0, top = 0, power = 0, heroes = 0, fame = 0, realm = 0 } = card ?? {};
        const more = { hall, top, pw: power, heroes, fame, ...(realm > 0 && { realm }), face: faceOf(card, one.id) };
        return { ...one, online: play.present(one.id), ...more };
      }),
    invited: (id) => calls.of(id, 'inv'),
    waits: calls.waits,
    holdBack: calls.holdBack,
  };
}
