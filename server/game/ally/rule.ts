import { DAY_MS, HOUR_MS } from '../../../src/core/spans';
import { ALLY_ABOUT_MAX, ALLY_RULES_MAX } from '../../../src/game/online/alliance';
import { isRude } from '../accounts/accounts';
import { allowed } from '../attempts';
import { type AllyActs, type AllyDesk, forLeader, forMember, forStaff, wordsOf } from './desk';
import type { Joining } from './joining';
import type { Member } from './members';
import { isStaff } from './members';

/** Who has what rank in an alliance, who goes, and what it writes over its door. */

const WAIT_MS = DAY_MS;
/** How often the members hear of new rules. */
const RULES_TOLD = { most: 1, within: HOUR_MS } as const;

type RuleActs = Pick<
  AllyActs,
  'leave' | 'disband' | 'kick' | 'lead' | 'rules' | 'profile' | 'pin' | 'unpin' | 'promote' | 'demote'
>;

/** `left` hears of everybody who is out, in the transaction that ends his membership. */
export function openRule(
  desk: AllyDesk,
  { holdBack }: Joining,
  left: (account: number, ally: number) => void,
): { readonly ops: RuleActs; mend(): void } {
  const { db, play, members, chat, changed, told } = desk;
  const setRole = db.prepare('UPDATE members SET role = ? WHERE account = ?');
  const out = db.prepare('DELETE FROM members WHERE account = ?');
  const end = db.prepare('DELETE FROM alliances WHERE id = ?');
  const setRules = db.prepare('UPDATE alliances SET rules = ?, rulesBy = ?, rulesAt = ? WHERE id = ?');
  const setProfile = db.prepare('UPDATE alliances SET about = ?, req = ? WHERE id = ?');
  const setPin = db.prepare('UPDATE alliances SET pin = ? WHERE id = ?');
  const leaderless = db.prepare(
    "SELECT id FROM alliances WHERE NOT EXISTS (SELECT 1 FROM members WHERE ally = alliances.id AND role = 'leader')",
  );

  /** The oldest officer leads, or else the oldest member; an alliance without any is over. */
  function succeed(ally: number): void {
    const rest = members.list(ally);
    const heir = rest.find(isStaff) ?? rest[0];
    if (!heir) {
      end.run(ally);
      return;
    }
    setRole.run('leader', heir.id);
    chat.say(ally, 'ally.sys.lead', { name: heir.name });
  }

  function goOut({ id, ally, role }: Member): void {
    left(id, ally);
    out.run(id);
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
      end.run(me.ally);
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
        setRole.run(role, member.id);
        chat.say(me.ally, line, { name: member.name, by: me.name });
      });
      changed(me.ally);
      return undefined;
    });

  const lead: RuleActs['lead'] = forLeader(desk, (me, { user }) => {
    const member = other(me, user);
    if (typeof member === 'string') return member;
    play.together(() => {
      setRole.run('officer', me.id);
      setRole.run('leader', member.id);
      chat.say(me.ally, 'ally.sys.lead', { name: member.name });
    });
    changed(me.ally);
    return undefined;
  });

  // Words

  const rules: RuleActs['rules'] = forStaff(desk, (me, args) => {
    const text = wordsOf(args.rules, ALLY_RULES_MAX, true);
    if (isRude(text)) return 'words';
    if (text === members.alliance(me.ally)?.rules) return undefined;
    play.together(() => {
      setRules.run(text, me.name, Date.now(), me.ally);
      if (allowed(`ally rules ${me.ally}`, RULES_TOLD))
        chat.say(me.ally, text ? 'ally.sys.rules' : 'ally.sys.rulesOff', { name: me.name });
    });
    changed(me.ally);
    return undefined;
  });

  const profile: RuleActs['profile'] = forStaff(desk, (me, { about, req }) => {
    const text = wordsOf(about, ALLY_ABOUT_MAX, true);
    if (isRude(text)) return 'words';
    setProfile.run(text, req, me.ally);
    changed(me.ally);
    return undefined;
  });

  const pin: RuleActs['pin'] = forStaff(desk, (me, { msg }) => {
    const line = chat.line(msg, me.ally);
    if (!line) return 'nomsg';
    play.together(() => {
      setPin.run(JSON.stringify(line), me.ally);
      chat.say(me.ally, 'ally.sys.pinned', { name: me.name });
    });
    changed(me.ally);
    return undefined;
  });

  const unpin = forStaff(desk, (me) => {
    if (!members.alliance(me.ally)?.pin) return 'nomsg';
    play.together(() => {
      setPin.run(null, me.ally);
      chat.say(me.ally, 'ally.sys.unpinned', { name: me.name });
    });
    changed(me.ally);
    return undefined;
  });

  return {
    ops: {
      ...{ leave, disband, kick, lead, rules, profile, pin, unpin },
      ...{ promote: rank('officer', 'ally.sys.promote'), demote: rank('member', 'ally.sys.demote') },
    },
    /** A leader whose account was deleted has gone without a word. */
    mend() {
      for (const { id } of leaderless.all() as { id: number }[]) {
        play.together(() => succeed(id));
        changed(id);
      }
    },
  };
}
