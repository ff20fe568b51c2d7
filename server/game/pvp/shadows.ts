import { randomInt } from 'node:crypto';
import { CLASSES } from '../../../src/core/tables/classes';
import { FIRST_NAMES } from '../../../src/core/tables/names';
import type { Fighter } from '../../../src/core/types/battle';
import { fieldLine, fieldPower } from '../../../src/game/battles/resolve';

/** Troops that the server leads. They are measured by whom they meet, so that they can be beaten. */

const oneOf = <T>(list: readonly T[], or: T): T => list[randomInt(Math.max(1, list.length))] ?? or;

/** Another face for a fighter, who goes on standing in the same row. */
function masked({ cls, level, hp, max = hp, atk, cd }: Fighter): Fighter {
  const alike = CLASSES.filter(({ id }) => fieldLine(id) === fieldLine(cls));
  return {
    name: oneOf(FIRST_NAMES, '?'),
    cls: oneOf(alike, { id: cls } as (typeof CLASSES)[number]).id,
    level,
    hp: max,
    atk,
    cd,
  };
}

/** So many fighters after the pattern of others, who have that power together. */
export function shadowsOf(pattern: readonly Fighter[], count: number, power: number): Fighter[] {
  if (!pattern.length) return [];
  const troops = Array.from({ length: count }, (_, i) => masked(pattern[i % pattern.length] as Fighter));
  const mul = power / Math.max(1, fieldPower(troops));
  return troops.map((one) => ({ ...one, hp: Math.max(1, Math.round(one.hp * mul)), atk: one.atk * mul }));
}
