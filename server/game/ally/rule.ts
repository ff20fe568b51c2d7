import { LEFT_MS } from '../../../src/game/online/alliance';
import type { AllianceRole } from '../../../src/net/records/alliance';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { type AllyActs, type AllyDesk, type AllyRefusal, forLeader, forMember, forStaff } from './desk';
import type { Joining } from './joining';
import { isStaff, type Member } from './members';

/** Who has what rank in an alliance, and who goes. */

type RuleActs = Pick<AllyActs, 'leave' | 'disband' | 'kick' | 'lead' | 'promote' | 'demote'>;

interface Roles {
  set(account: number, role: AllianceRole): void;
  /** He belongs to no alliance any more. */
  strike(account: number): void;
  /** The alliance is over. */
  end(ally: number): void;
  /** Alliances that nobody leads. */
  leaderless(): number[];
}

function openRoles(db: Database): Roles {
  const { change, numbers } = statements(db);
  return {
    set: change('UPDATE members SET role = ?2 WHERE account = ?1'),
    strike: change('DELETE FROM members WHERE account = ?'),
    end: change('DELETE FROM alliances WHERE id = ?'),
    leaderless: numbers(
      "SELECT id FROM alliances WHERE NOT EXISTS (SELECT 1 FROM members WHERE ally = alliances.id AND role = 'leader')",
    ),
  };
}

interface RuleDesk extends AllyDesk {
  readonly roles: Roles;
  readonly holdBack: Joining['holdBack'];
  /** Hears of everybody who is out, in the transaction that ends his membership. */
  left(account: number, ally: number): void;
}

/** The oldest officer leads, or else the oldest member; an alliance without any is over. */
function succeed({ members, chat, roles }: RuleDesk, ally: number): void {
  const rest = members.list(ally);
  const heir = rest.find(isStaff) ?? rest[0];
  if (!heir) {
    roles.end(ally);
    return;
  }
  roles.set(heir.id, 'leader');
  chat.say(ally, 'ally.sys.lead', { name: heir.name });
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
      goOut(desk, me);
    });
    return undefined;
  });

const disband = (desk: RuleDesk): RuleActs['disband'] =>
  forLeader(desk, (me) => {
    const { play, members, roles, told } = desk;
    play.together(() => {
      const all = members.list(me.ally);
      desk.holdBack(me.id, Date.now() + LEFT_MS);
      for (const { id } of all) desk.left(id, me.ally);
      roles.end(me.ally);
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
    desk.play.together(() => {
      desk.roles.set(me.id, 'officer');
      desk.roles.set(member.id, 'leader');
      desk.chat.say(me.ally, 'ally.sys.lead', { name: member.name });
    });
    desk.told(me.id, member.id);
    desk.changed(me.ally);
    return undefined;
  });

export function openRule(
  room: AllyDesk,
  needs: Pick<RuleDesk, 'holdBack' | 'left'>,
): { readonly ops: RuleActs; mend(): void } {
  const desk: RuleDesk = { ...room, ...needs, roles: openRoles(room.db) };
  return {
    ops: {
      ...{ leave: leave(desk), disband: disband(desk), kick: kick(desk), lead: lead(desk) },
      promote: rank(desk, 'officer', 'ally.sys.promote'),
      demote: rank(desk, 'member', 'ally.sys.demote'),
    },
    /** A leader whose account was deleted has gone without a word. */
    mend() {
      for (const ally of desk.roles.leaderless()) {
        desk.play.apart(`The leader of alliance ${ally}`, () => succeed(desk, ally));
        desk.changed(ally);
      }
    },
  };
}
