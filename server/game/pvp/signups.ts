import { signUpOpen } from '../../../src/game/online/entry';
import { FIELD_OWN, FIELD_SIDE, isPvpTactic } from '../../../src/game/online/pvp';
import type { DoneOr } from '../../../src/net/refusals';
import type { Account, Args } from '../../http';
import { isStaff } from '../ally/members';
import type { Battle } from './battles';
import { inRealm } from './desk';
import { type FieldDesk, sideOf, signedFor, tellAllies, weeklyAt } from './fielddesk';

/** Who goes into a battle between alliances, and with which tactic. Both answer why not, or nothing once it is done. */

/** This week's battle of an alliance begins to exist with its first order. */
function weekOf({ battles }: FieldDesk, ally: number): Battle {
  const at = weeklyAt(Date.now());
  const week = { kind: 'week', hill: -1, a: ally, b: 0, at, state: 'open', by: null, payer: 0 } as const;
  return battles.ofWeek(ally, at) ?? battles.open(week);
}

function openBattle(desk: FieldDesk, id: unknown, ally: number): Battle | null {
  const now = Date.now();
  if (id === 0) return signUpOpen(weeklyAt(now), now) ? weekOf(desk, ally) : null;
  const battle = desk.battles.get(id);
  return battle?.state === 'open' && signUpOpen(battle.at, now) && sideOf(battle, ally) ? battle : null;
}

/** Whoever defends a hill doesn't know yet who will come: what he orders for one of these battles holds for all. */
function alike(desk: FieldDesk, battle: Battle, ally: number): Battle[] {
  if (battle.kind !== 'hill' || battle.a === ally) return [battle];
  const now = Date.now();
  const open = desk.battles.inState('open').filter(({ at }) => signUpOpen(at, now));
  return open.filter(({ hill, b }) => hill === battle.hill && b === ally);
}

export async function signUp(
  desk: FieldDesk,
  who: Account,
  { id, heroes }: Args<'pvpFieldSign'>,
): Promise<DoneOr<'pvp'>> {
  const { battles, members, play } = desk;
  const member = members.of(who.id);
  if (!member) return 'noally';
  if (!inRealm(desk, who.id)) return 'realm';
  const battle = openBattle(desk, id, member.ally);
  if (!battle) return 'closed';
  if (!Array.isArray(heroes) || !heroes.every((hero) => Number.isSafeInteger(hero))) return 'bad';
  const ids = [...new Set(heroes as number[])];
  if (ids.length > FIELD_OWN) return 'many';
  const full = (): boolean => {
    const others = signedFor(desk, battle.id, member.ally).filter(({ account }) => account !== who.id);
    return others.reduce((sum, row) => sum + row.heroes.length, ids.length) > FIELD_SIDE;
  };
  if (full()) return 'full';
  const found = await play.look(who.id, { about: 'fighters', ids, at: null, most: FIELD_OWN });
  if ((found?.f.length ?? 0) < ids.length) return 'bad';
  if (!openBattle(desk, battle.id, member.ally)) return 'closed';
  // Others may have come first while the city was asked.
  if (full()) return 'full';
  play.together(() => {
    for (const one of alike(desk, battle, member.ally)) battles.sign(one.id, who.id, member.ally, ids);
  });
  tellAllies(desk, member.ally);
  return '';
}

export function chooseTactic(desk: FieldDesk, who: Account, { id, tac }: Args<'pvpFieldTactic'>): DoneOr<'pvp'> {
  const member = desk.members.of(who.id);
  if (!member) return 'noally';
  if (!isStaff(member)) return 'role';
  const battle = openBattle(desk, id, member.ally);
  if (!battle) return 'closed';
  if (!isPvpTactic(tac)) return 'bad';
  const side = sideOf(battle, member.ally) ?? 'a';
  desk.play.together(() => {
    for (const one of alike(desk, battle, member.ally)) desk.battles.setTactic(one.id, side, tac);
  });
  tellAllies(desk, member.ally);
  return '';
}
