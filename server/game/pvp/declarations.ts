import { hillDayWindow } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS } from '../../../src/core/spans';
import { mayEnter } from '../../../src/game/online/entry';
import {
  DECLARE_COST,
  DECLARE_MAX_PREP_MS,
  DECLARE_MIN_PREP_MS,
  HILL_DAY_CALL,
  HILL_REST_MS,
  HILLS,
  hillBattleAt,
  hillRefusal,
} from '../../../src/game/online/pvp';
import type { DoneOr, RefusalIn } from '../../../src/net/refusals';
import type { Account, Args } from '../../http';
import { isStaff } from '../ally/members';
import { moment } from '../moment';
import { realmsOf } from '../towns';
import type { Battle } from './battles';
import { inRealm } from './desk';
import { ahead, calledOf, type FieldDesk, tellAllies } from './fielddesk';
import { holderAt } from './hills';

/** An alliance declares war on another, or on a hill, and pays for it. */

/** Between two declarations of an alliance, and after one to whose battle it didn't come. */
export const REST_MS = DAY_MS;

/** From when on an alliance may declare war again. */
export const declareAt = ({ battles }: FieldDesk, ally: number): number =>
  (battles.lastCall(ally) ?? -REST_MS) + REST_MS;

function startOf(hours: unknown, hd: unknown, now: number): number | RefusalIn<'pvp'> {
  const day = hillDayWindow(now).from;
  if (hd === true) {
    const wait = day - now;
    return wait >= HILL_DAY_CALL.to && wait <= HILL_DAY_CALL.from ? day : 'hd';
  }
  const wait = Number(hours) * HOUR_MS;
  return wait >= DECLARE_MIN_PREP_MS && wait <= DECLARE_MAX_PREP_MS ? now + wait : 'bad';
}

/** It has declared war on the same hill already, or another war between the same two is to come. */
function isTaken(desk: FieldDesk, { id, a, b, hill }: Pick<Battle, 'id' | 'a' | 'b' | 'hill'>): boolean {
  return ahead(desk).some((other) => {
    if (other.id === id) return false;
    if (hill >= 0) return other.hill === hill && other.a === a;
    return other.kind === 'war' && [other.a, other.b].includes(a) && [other.a, other.b].includes(b);
  });
}

function targetRefusal(desk: FieldDesk, own: number, to: number, hill: number, at: number, now: number): DoneOr<'pvp'> {
  const awaits = isTaken(desk, { id: 0, a: own, b: to, hill });
  if (hill >= 0) {
    const { ally: holder, safe } = desk.hills.get(hill);
    return HILLS.some(({ id }) => id === hill) ? hillRefusal(own, { holder, safe, awaits }, now, at) : 'target';
  }
  if (to === own || !desk.members.list(to).some(({ id }) => inRealm(desk, id))) return 'target';
  return awaits ? 'pending' : '';
}

/** Whoever is to be met hears who comes, and when. */
function warn(desk: FieldDesk, { a, b, hill, at }: Battle): void {
  const { tag, name: foe } = calledOf(desk, a);
  if (!b) return;
  if (hill >= 0) desk.say(b, 'pvp.sys.hillAttacked', { tag, foe, at, hl: hill });
  else desk.say(b, 'pvp.sys.declaredOn', { tag, foe, at });
}

function announce(desk: FieldDesk, battle: Battle): void {
  const { a, b, hill, at } = battle;
  const by = battle.by ?? '';
  const { tag, name: foe } = calledOf(desk, b);
  if (hill >= 0) desk.say(a, 'pvp.sys.hillDeclared', { by, hl: hill, at });
  else desk.say(a, 'pvp.sys.declared', { by, tag, foe, at });
  warn(desk, battle);
}

/**
 * After a battle for a hill its holder can prepare for the next one: whoever else wants it waits until wounds have healed, and
 * until the hill's protection is over.
 */
export function putOff(desk: FieldDesk, hill: number): void {
  const { battles, say } = desk;
  const { ally: holder, safe } = desk.hills.get(hill);
  if (!holder) return;
  const rested = moment() + HILL_REST_MS;
  for (const battle of ahead(desk)) {
    if (battle.hill !== hill || battle.a === holder) continue;
    const next = hillBattleAt(Math.max(battle.at, rested));
    const at = next < safe && !hillDayWindow(next).open ? hillBattleAt(safe) : next;
    const late = at > battle.at;
    const foe = holderAt(desk.hills, hill, at);
    const taken = battle.b !== foe;
    if (late) battles.postpone(battle.id, at);
    if (taken) battles.setFoe(battle.id, foe);
    // One that isn't paid for yet is told when it is.
    if (battle.state !== 'open') continue;
    if (late) say(battle.a, 'pvp.sys.hillLater', { hl: hill, at });
    if (taken) warn(desk, { ...battle, b: foe, at });
    else if (late && foe) say(foe, 'pvp.sys.hillLater', { hl: hill, at });
  }
}

/** Whoever has lost the way to a hill wants it no more; who had signed up against him meets the winner. */
export function goOn(desk: FieldDesk, { hill, a, b }: Battle, won: boolean): void {
  const { battles } = desk;
  const [winner, loser] = won ? [a, b] : [b, a];
  const claims = ahead(desk).filter((battle) => battle.kind === 'hill' && battle.hill === hill);
  const [next, lost] = [winner, loser].map((ally) => claims.find((battle) => battle.a === ally));
  if (next && lost) battles.unite(next.id, lost.id);
  if (lost) battles.setState(lost.id, 'lost');
}

/** Either alliance has broken up since the declaration. */
export const isOff = ({ members }: FieldDesk, { kind, a, b }: Battle): boolean =>
  !members.alliance(a) || (kind === 'war' && !members.alliance(b));

/** He has his gold back for a war that doesn't take place. */
export const refund = ({ gifts }: FieldDesk, { id, payer }: Battle, coin: number): void =>
  void gifts.give(payer, `war:${id}`, { coin });

/** Whoever has signed up to defend a hill does so against all who want it, also those who declare it later. */
function signDefenders({ battles }: FieldDesk, { id, hill, b }: Battle): void {
  const known = battles.inState('open').find((one) => one.kind === 'hill' && one.hill === hill && one.b === b);
  if (!b || !known) return;
  battles.setTactic(id, 'b', known.tacB);
  for (const { account, heroes } of battles.signed(known.id, b)) battles.sign(id, account, b, heroes);
}

/** The war stands once a stored city has paid for it. Whoever pays when it is too late has his gold back. */
async function takePay(desk: FieldDesk, { id, payer, n }: Battle): Promise<void> {
  const { play, battles } = desk;
  const answer = await play.sureOf(payer, '_pvpPay', n);
  const battle = battles.get(id);
  if (battle?.state !== 'pay') return;
  play.together(() => {
    if (typeof answer !== 'number') battles.drop(id);
    else if (battle.at <= Date.now() || isTaken(desk, battle) || isOff(desk, battle)) {
      refund(desk, battle, answer);
      battles.drop(id);
    } else {
      if (battle.kind === 'hill') signDefenders(desk, battle);
      battles.setState(id, 'open');
      announce(desk, battle);
    }
  });
  tellAllies(desk, battle.a, battle.b);
}
export const takePaySoon = (desk: FieldDesk, battle: Battle): void =>
  void desk.play.insist(`The war ${battle.id}`, () => takePay(desk, battle));

/** Answers why not, or nothing once it is done. */
export function declare(desk: FieldDesk, who: Account, args: Args<'pvpDeclare'>): DoneOr<'pvp'> {
  const { play, members, hills, battles } = desk;
  const member = members.of(who.id);
  if (!member) return 'noally';
  if (!isStaff(member)) return 'role';
  const lords = members.list(member.ally).map(({ id }) => id);
  if (!mayEnter('field', realmsOf(play.towns, lords))) return 'nobody';
  if (!play.present(who.id)) return 'offline';
  const now = Date.now();
  if (declareAt(desk, member.ally) > now) return 'cd';
  const hill = Number.isSafeInteger(args.hill) ? Math.max(-1, Number(args.hill)) : -1;
  const to = hill < 0 && Number.isSafeInteger(args.to) ? Number(args.to) : 0;
  const start = startOf(args.hours, args.hd, now);
  if (typeof start === 'string') return start;
  const at = hill < 0 ? start : hillBattleAt(start);
  const err = targetRefusal(desk, member.ally, to, hill, at, now);
  if (err) return err;
  const target =
    hill >= 0 ? ({ kind: 'hill', b: holderAt(hills, hill, at) } as const) : ({ kind: 'war', b: to } as const);
  const battle = play.together(() => {
    const { id } = battles.open({ ...target, hill, a: member.ally, at, state: 'pay', by: who.name, payer: who.id });
    battles.setOrder(id, play.order(who.id, 0, '_pvpPay', { minutes: DECLARE_COST.mins, least: DECLARE_COST.min }));
    return battles.get(id);
  });
  if (battle) takePaySoon(desk, battle);
  return '';
}
