import { FIELD_BATTLE_TIME, weeklyWindow } from '../../../src/core/calendar';
import { MINUTE_MS } from '../../../src/core/spans';
import type { PvpResult } from '../../../src/game/orders/args';
import type { Give } from '../owed';
import type { Battle, Battles, Signed } from './battles';
import type { PvpDesk } from './desk';
import type { Hills } from './hills';

/** What all that belongs to battles between alliances works with. */
export interface FieldDesk extends PvpDesk {
  readonly battles: Battles;
  readonly hills: Hills;
  readonly bringHome: Give<FieldReturn>;
}

/** What a battle has brought to a lord and his heroes. */
export interface FieldReturn {
  readonly battle: number;
  readonly result: PvpResult;
  /** Somebody had declared it, on an alliance or on a hill. */
  readonly declared?: boolean;
}

/** Server time for each second of a battle. */
export const PACE_MS = 2000;

/** When the week's battles are fought. */
export function weeklyAt(now: number): number {
  const minutes = FIELD_BATTLE_TIME.hour * 60;
  return weeklyWindow(now, FIELD_BATTLE_TIME.day, minutes, minutes).from;
}

export const sideOf = ({ a, b }: Battle, ally: number): 'a' | 'b' | null =>
  a === ally ? 'a' : b === ally ? 'b' : null;

/** Two alliances want the same hill, and fight for who goes on to it. */
export const isForWay = ({ kind, hill }: Pick<Battle, 'kind' | 'hill'>): boolean => kind === 'war' && hill >= 0;

export function calledOf({ members }: FieldDesk, ally: number): { tag: string; name: string } {
  const { tag = '', name = '?' } = members.alliance(ally) ?? {};
  return { tag, name };
}

/** An alliance flies the banner of its leader; 0 for none. */
export function allyBanner({ members, lords }: Pick<PvpDesk, 'members' | 'lords'>, ally: number): number {
  const leader = members.list(ally).find(({ role }) => role === 'leader');
  return leader ? lords.get(leader.id).banner : 0;
}

/** Who has signed up on an alliance's side: whoever has left it since leaves his seats to others. */
export const signedFor = ({ battles, members }: FieldDesk, id: number, ally: number): Signed[] =>
  battles.signed(id, ally).filter(({ account }) => members.of(account)?.ally === ally);

/** Their members' records have changed. */
export function tellAllies({ members, changed }: FieldDesk, ...allies: number[]): void {
  changed(...allies.flatMap((ally) => members.list(ally)).map(({ id }) => id));
}

/** A city takes a moment to pay for its war; one that says nothing must not keep others from theirs. */
const PAY_MS = 5 * MINUTE_MS;

/** Battles that are to come. */
export function ahead({ battles }: FieldDesk): Battle[] {
  const since = Date.now() - PAY_MS;
  return [...battles.inState('pay').filter(({ time }) => time > since), ...battles.inState('open')];
}
