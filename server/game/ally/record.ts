import { allyNextLevel } from '../../../src/game/online/alliance';
import type { AllianceMember, AllianceRecord, AllianceState } from '../../../src/net/records/alliance';
import { faceOf } from '../towns';
import type { Abyss } from './abyss';
import type { AllyBosses } from './bosses';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import type { Feuds } from './feuds';
import type { Funds } from './funds';
import type { BuildHelp } from './help';
import type { Hunts } from './hunts';
import type { Joining } from './joining';
import { isStaff, type Member } from './members';
import type { Points } from './points';
import type { Quests } from './quests';

/** What each lord is told of his alliance. */

/** The members' cards change all the time; nobody needs them fresher. */
const CARDS_MS = 2000;

/** The desk, and all that members do together. */
export interface AllyRooms extends AllyDesk {
  readonly joining: Joining;
  readonly points: Points;
  readonly coins: Coins;
  readonly funds: Funds;
  readonly help: BuildHelp;
  readonly quests: Quests;
  readonly boss: AllyBosses;
  readonly hunts: Hunts;
  readonly abyss: Abyss;
  readonly feuds: Feuds;
  /** When a lord was last at play. */
  seen(account: number): number;
  /** The members' cards by alliance, and when they were made. */
  readonly cards: Map<number, { readonly at: number; readonly list: readonly AllianceMember[] }>;
}

export function membersOf({ play, members, cards, seen }: AllyRooms, ally: number): readonly AllianceMember[] {
  const known = cards.get(ally);
  if (known && known.at > Date.now() - CARDS_MS) return known.list;
  const list = members.list(ally).map(({ id, name, role, points: donated }): AllianceMember => {
    const card = play.towns.card(id);
    const { fame = 0, hall = 0, top = 0 } = card ?? {};
    return {
      id,
      name,
      role,
      online: play.present(id),
      fame,
      hall,
      top,
      donated,
      st: 0,
      face: faceOf(card, id),
      ...(card?.realm && { realm: true as const }),
    };
  });
  const dated = list.map((one) => (one.online ? one : { ...one, seen: seen(one.id) }));
  cards.set(ally, { at: Date.now(), list: dated });
  return dated;
}

function recordOf(rooms: AllyRooms, me: Member): AllianceRecord | null {
  const { members, joining, points, coins, funds, help, quests, boss, hunts, abyss, feuds, war } = rooms;
  const ally = members.alliance(me.ally);
  if (!ally) return null;
  const { id, level, xp, rules, rulesBy, rulesAt, about, pin } = ally;
  const staff = isStaff(me);
  const aboss = boss.record(id, me.id);
  return {
    ...joining.summary(ally),
    role: me.role,
    apps: staff ? joining.applicants(id) : [],
    invited: staff ? joining.invited(id) : [],
    members: membersOf(rooms, id),
    assist: help.record(me),
    rules,
    about,
    ...(rulesBy && rulesAt && { rulesBy, rulesAt }),
    ...(pin && { pin: JSON.parse(pin) as NonNullable<AllianceRecord['pin']> }),
    xp,
    next: allyNextLevel(level),
    today: points.today(me.id),
    quest: quests.record(me),
    ...(aboss && { aboss }),
    hunt: hunts.record(id, me.id),
    akce: coins.record(me.id),
    ...funds.record(me),
    feud: feuds.record(id, me.id),
    rnight: war.night(id),
    abyss: abyss.record(id, me.id),
  };
}

/** What a lord is told of alliances. */
export function stateFor(rooms: AllyRooms, account: number): AllianceState {
  const { members, chat, joining } = rooms;
  const me = members.of(account);
  const muted = chat.peace.muted(account);
  const out = me ? undefined : members.thrownOut(account);
  return {
    ally: me && recordOf(rooms, me),
    invites: me ? [] : joining.invites(account),
    applied: me ? [] : joining.applied(account),
    cd: joining.waits(account),
    blocked: chat.peace.blocked(account),
    ...(muted && { muted }),
    ...(out && { out }),
  };
}
