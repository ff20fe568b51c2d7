import { DAY_MS } from '../../../src/core/spans';
import { statements } from '../../statements';
import { type AllyActs, type AllyDesk, forLeader, forMember, forStaff } from './desk';
import type { Joining } from './joining';
import type { Member } from './members';
import { isStaff } from './members';

/** Who has what rank in an alliance, and who goes. */

const WAIT_MS = DAY_MS;

type RuleActs = Pick<AllyActs, 'leave' | 'disband' | 'kick' | 'lead' | 'promote' | 'demote'>;

/** `left` hears of everybody who is out, in the transaction that ends his membership. */
export function openRule(
  desk: AllyDesk,
  { holdBack }: Joining,
  left: (account: number, ally: number) => void,
): { readonly ops: RuleActs; mend(): void } {
  const { db, play, members, chat, changed, told } = desk;
  const { change, numbers } = statements(db);
  const setRole = change('UPDATE members SET role = ? WHERE account = ?');
  const out = change('DELETE FROM members WHERE account = ?');
  const end = change('DELETE FROM alliances WHERE id = ?');
  const leaderless = numbers(
    "SELECT id FROM alliances WHERE NOT EXISTS (SELECT 1 FROM members WHERE ally = alliances.id AND role = 'leader')",
  );

  /** The oldest officer leads, or else the oldest member; an alliance without any is over. */
  function succeed(ally: number): void {
    const rest = members.list(ally);
    const heir = rest.find(isStaff) ?? rest[0];
    if (!heir) {
      end(ally);
      return;
    }
    setRole('leader', heir.id);
    chat.say(ally, 'ally.sys.lead', { name: heir.name });
  }

  function goOut({ id, ally, role }: Member): void {
    left(id, ally);
    out(id);
    if (role === 'leader') succeed(ally);
    told(id);
    changed(ally);
  }

  const leave = forMember(desk, (me) => {
    play.together(() => {
      chat.say(me.ally, 'ally.sys.left', { name: me.name });
      holdBack(me.id, Date.now() + WAIT_MS);
      goOut(me);
    });
    return undefined;
  });

  const disband = forLeader(desk, (me) => {
    play.together(() => {
      const all = members.list(me.ally);
      holdBack(me.id, Date.now() + WAIT_MS);
      for (const { id } of all) left(id, me.ally);
      end(me.ally);
      told(...all.map(({ id }) => id));
    });
    return undefined;
  });

  /** Somebody else of the same alliance. */
  function other(me: Member, user: number): Member | string {
    const member = members.of(user);
    if (member?.ally !== me.ally) return 'nouser';
    return member.id === me.id ? 'self' : member;
  }

  const kick: RuleActs['kick'] = forStaff(desk, (me, { user }) => {
    const member = other(me, user);
    if (typeof member === 'string') return member;
    if (me.role !== 'leader' && isStaff(member)) return 'role';
    play.together(() => {
      chat.say(me.ally, 'ally.sys.kicked', { name: member.name, by: me.name });
      goOut(member);
    });
    return undefined;
  });

  const rank = (role: 'officer' | 'member', line: string): RuleActs['promote'] =>
    forLeader(desk, (me, { user }) => {
      const member = other(me, user);
      if (typeof member === 'string') return member;
      if (member.role === role) return undefined;
      play.together(() => {
        setRole(role, member.id);
        chat.say(me.ally, line, { name: member.name, by: me.name });
      });
      changed(me.ally);
      return undefined;
    });

  const lead: RuleActs['lead'] = forLeader(desk, (me, { user }) => {
    const member = other(me, user);
    if (typeof member === 'string') return member;
    play.together(() => {
      setRole('officer', me.id);
      setRole('leader', member.id);
      chat.say(me.ally, 'ally.sys.lead', { name: member.name });
    });
    changed(me.ally);
    return undefined;
  });

  return {
    ops: {
      ...{ leave, disband, kick, lead },
      promote: rank('officer', 'ally.sys.promote'),
      demote: rank('member', 'ally.sys.demote'),
    },
    /** A leader whose account was deleted has gone without a word. */
    mend() {
      for (const ally of leaderless()) {
        play.together(() => succeed(ally));
        changed(ally);
      }
    },
  };
}
