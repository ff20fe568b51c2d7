import { CITY_RADII } from '../../core/map/layout';
import { WALLS } from '../../core/tables/zones';
import type { Monster } from '../../core/types/monster';

/** The moat before the wall: whoever attacks the city wades through it. */

const { wallR } = CITY_RADII;
const STRIP = 8;
/** How fast attackers are in it; worked out once a step. */
let pace = 1;

export function setMoat(factor: number): void {
  pace = factor;
}

export const isAttacker = (monster: Monster): boolean => monster.zone === WALLS || monster.ag === 2;

/** The attacker's speed where it stands, as a factor. */
export function moatSlow(monster: Monster): number {
  if (pace === 1 || !isAttacker(monster)) return 1;
  const d2 = monster.x * monster.x + monster.z * monster.z;
  return d2 > wallR * wallR && d2 < (wallR + STRIP) * (wallR + STRIP) ? pace : 1;
}
