import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import { LEFT_MS, LOST_DAYS } from '../../../src/game/online/alliance';
import type { AllianceRole } from '../../../src/net/records/alliance';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { attempt } from '../faults';
import { missed } from '../moment';
import { SEEN, type Visits } from '../war/lords';
import { type AllyActs, type AllyDesk, type AllyRefusal, forLeader, forMember, forStaff } from './desk';
import type { Joining } from './joining';
import { isStaff, type Member } from './members';

/** Who has what rank in an alliance, and who goes. */

/** Whoever leads in place of one who doesn't come has played this week, and before it. */
const LATELY_MS = 7 * DAY_MS;
/** How often leaders who stay away are looked for: some friends run their server for less than an hour each evening. */
const LOOKS_MS = 10 * MINUTE_MS;

type RuleActs = Pick<AllyActs, 'leave' | 'disband' | 'kick' | 'lead' | 'promote' | 'demote'>;

interface Roles {
  set(account: number, role: AllianceRole): void;
  /** He belongs to no alliance any more. */
  strike(account: number): void;
  /** Notes that his alliance throws him out, and who does it. */
  outcast(member: Member, by: string): void;
  /** This time he goes of his own accord. */
  forgive(member: Member): void;
  /** The alliance is over. */
  end(ally: number): void;
  /** Alliances that nobody leads. */
  leaderless(): number[];
  /** Leaders who haven't played since then. */
  lost(since: number): number[];
}

function openRoles(db: Database): Roles {
  const { change, numbers } = statements(db);
  const outcast = change('REPLACE INTO ally_outcasts (ally, account, joined, time, who) VALUES (?, ?, ?, ?, ?)');
  const forgive = change('UPDATE ally_outcasts SET who = NULL WHERE account = ?');
  const goes = change(
    `INSERT INTO ally_outcasts (ally, account, joined, time, gone) VALUES (?, ?, ?, ?, 1)
     ON CONFLICT DO UPDATE SET time = excluded.time WHERE gone = 1`,
  );
  return {
    set: change('UPDATE members SET role = ?2 WHERE account = ?1'),
    strike: change('DELETE FROM members WHERE account = ?'),
    outcast: ({ id, ally, joined }, by) => void outcast(ally, id, joined, Date.now(), by),
    forgive({ id, ally, joined }) {
      forgive(id);
      const now = Date.now();
      // Whoever has only looked in makes nothing dearer for the others.
      if (now - joined >= LEFT_MS) goes(ally, id, joined, now);
    },
    end: change('DELETE FROM alliances WHERE id = ?'),
    leaderless: numbers(
      "SELECT id FROM alliances WHERE NOT EXISTS (SELECT 1 FROM members WHERE ally = alliances.id AND role = 'leader')",
    ),
    lost: numbers(`SELECT account FROM members JOIN war_lords USING (account) WHERE role = 'leader' AND ${SEEN} < ?`),
  };
}

interface RuleDesk extends AllyDesk, Pick<Visits, 'seen' | 'back'> {
  readonly roles: Roles;
  readonly holdBack: Joining['holdBack'];
  /** Hears of everybody who is out, in the transaction that ends his membership. */
  left(account: number, ally: number): void;
  /** Ends what an alliance has begun together, in the transaction that ends itself. */
  breakOff(ally: number): void;
}

function dissolve({ roles, breakOff }: RuleDesk, ally: number): void {
  breakOff(ally);
  roles.end(ally);
}

/** The oldest officer leads, or else the oldest member; an alliance without any is over. */
function succeed(desk: RuleDesk, ally: number): void {
  const { members, chat, roles } = desk;
  const rest = members.list(ally);
  const heir = rest.find(isStaff) ?? rest[0];
  if (!heir) {
    dissolve(desk, ally);
    return;
  }
  roles.set(heir.id, 'leader');
  chat.say(ally, 'ally.sys.lead', { name: heir.name });
}

/** The leader becomes an officer. */
function handOver({ play, chat, roles, told, changed }: RuleDesk, leader: number, { id, ally, name }: Member): void {
  play.together(() => {
    roles.set(leader, 'officer');
    roles.set(id, 'leader');
    chat.say(ally, 'ally.sys.lead', { name });
  });
  told(leader, id);
  changed(ally);
}

/**
 * Somebody who still plays leads in place of one who stays away. After a long time in which nobody played, whoever comes back first
 * doesn't lead yet, nor does a newcomer whom he takes in: the leader has a week to come back, too.
 */
function relieve(desk: RuleDesk, leader: number): void {
  const { members, seen, back } = desk;
  const lately = Date.now() - LATELY_MS;
  const awake = members
    .list(members.of(leader)?.ally ?? 0)
    .filter(({ id, joined }) => id !== leader && joined < lately && seen(id) > lately && back(id) < lately);
  const heir = awake.find(isStaff) ?? awake[0];
  if (heir) handOver(desk, leader, heir);
}

function goOut(desk: RuleDesk, { id, ally, role }: Member): void {
  desk.left(id, ally);
  desk.roles.strike(id);
  if (role === 'leader') succeed(desk, ally);
  desk.told(id);
  desk.changed(ally);
}

const leave = (desk: RuleDesk): RuleActs['leave'] =>
  forMember(desk, (me) => {
    desk.play.together(() => {
      desk.chat.say(me.ally, 'ally.sys.left', { name: me.name });
      desk.holdBack(me.id, Date.now() + LEFT_MS);
      desk.roles.forgive(me);
      goOut(desk, me);
    });
    return undefined;
  });

const disband = (desk: RuleDesk): RuleActs['disband'] =>
  forLeader(desk, (me) => {
    const { play, members, told } = desk;
    play.together(() => {
      const all = members.list(me.ally);
      desk.holdBack(me.id, Date.now() + LEFT_MS);
      for (const { id } of all) desk.left(id, me.ally);
      dissolve(desk, me.ally);
      told(...all.map(({ id }) => id));
    });
    return undefined;
  });

/** Somebody else of the same alliance. */
function other({ members }: RuleDesk, me: Member, account: number): Member | AllyRefusal {
  const member = members.of(account);
  if (member?.ally !== me.ally) return 'nouser';
  return member.id === me.id ? 'self' : member;
}

const kick = (desk: RuleDesk): RuleActs['kick'] =>
  forStaff(desk, (me, { user }) => {
    const member = other(desk, me, user);
    if (typeof member === 'string') return member;
    if (me.role !== 'leader' && isStaff(member)) return 'role';
    desk.play.together(() => {
      desk.chat.say(me.ally, 'ally.sys.kicked', { name: member.name, by: me.name });
      desk.roles.outcast(member, me.name);
      goOut(desk, member);
    });
    return undefined;
  });

const rank = (desk: RuleDesk, role: 'officer' | 'member', line: string): RuleActs['promote'] =>
  forLeader(desk, (me, { user }) => {
    const member = other(desk, me, user);
    if (typeof member === 'string') return member;
    if (member.role === role) return undefined;
    desk.play.together(() => {
      desk.roles.set(member.id, role);
      desk.chat.say(me.ally, line, { name: member.name, by: me.name });
    });
    desk.told(member.id);
    desk.changed(me.ally);
    return undefined;
  });

const lead = (desk: RuleDesk): RuleActs['lead'] =>
  forLeader(desk, (me, { user }) => {
    const member = other(desk, me, user);
    if (typeof member === 'string') return member;
    handOver(desk, me.id, member);
    return undefined;
  });

export function openRule(
  room: AllyDesk,
  needs: Pick<RuleDesk, 'holdBack' | 'left' | 'breakOff' | 'seen' | 'back'> & Pick<Visits, 'latest'>,
): { readonly ops: RuleActs; mend(now: number): void } {
  const desk: RuleDesk = { ...room, ...needs, roles: openRoles(room.db) };
  let [looked, opened, rest, awake] = [0, 0, 0, 0];
  /** Whoever was there when the server stopped, or its machine fell asleep, has time to come back. */
  function wake(since: number): void {
    looked = opened = awake = Date.now();
    rest = opened - since;
  }
  wake(needs.latest());
  return {
    ops: {
      leave: leave(desk),
      disband: disband(desk),
      kick: kick(desk),
      lead: lead(desk),
      promote: rank(desk, 'officer', 'ally.sys.promote'),
      demote: rank(desk, 'member', 'ally.sys.demote'),
    },
    /** A leader whose account was deleted has gone without a word, and so have others who stay away. */
    mend(now) {
      if (missed(awake)) wake(awake);
      awake = now;
      for (const ally of desk.roles.leaderless()) {
        desk.play.apart(`The leader of alliance ${ally}`, () => succeed(desk, ally));
        desk.changed(ally);
      }
      if (now - looked < LOOKS_MS) return;
      looked = now;
      // The time for which no server ran doesn't count as a leader's absence, as long as his days reach back to before it.
      const since = now - LOST_DAYS * DAY_MS;
      for (const leader of desk.roles.lost(since > opened ? since : since - rest))
        attempt(`The alliance of ${leader}`, () => relieve(desk, leader));
    },
  };
}
