import { FIELD_BATTLE_TIME, weeklyWindow } from '../../../src/core/calendar';
import type { Battle, Battles } from './battles';
import type { PvpDesk } from './desk';
import type { Hills } from './hills';

/** What all that belongs to battles between alliances works with. */
export interface FieldDesk extends PvpDesk {
  readonly battles: Battles;
  readonly hills: Hills;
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

export function calledOf({ members }: FieldDesk, ally: number): { tag: string; name: string } {
  const { tag = '', name = '?' } = members.alliance(ally) ?? {};
  return { tag, name };
}

/** Their members' records have changed. */
export function tellAllies({ members, changed }: FieldDesk, ...allies: number[]): void {
  changed(...allies.flatMap((ally) => members.list(ally)).map(({ id }) => id));
}

/** Battles that are to come, paid for or not. */
export const ahead = ({ battles }: FieldDesk): Battle[] => [...battles.inState('pay'), ...battles.inState('open')];
