import { dist2 } from '../../core/math';
import { WALLS } from '../../core/tables/zones';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { fieldParty, partyOf } from '../heroes/auras';
import { isTankClass } from '../heroes/partyinfo';
import { insideWalls } from '../land/obstacles';
import { heroById } from '../step/stepcache';

/** Whom a monster may strike. */

/** Whether the hero is one that the monster may take or keep as its prey. */
export function validTarget(monster: Monster, hero: Hero): boolean {
  if (hero.hp <= 0 || hero.state === 'dead' || hero.state === 'gone' || hero.state === 'away') return false;
  return isRaider(monster) || monster.ag === 2 || !insideWalls(hero.x, hero.z);
}

/** Elites fight only those who came with their party. */
export const eliteMayFight = (hero: Hero, zone: number): boolean =>
  hero.zone === zone && fieldParty(hero) !== undefined;

/** The member of the hero's party on whom the monster turns: a shield bearer nearby, else the hero himself. */
export function partyTarget(monster: Monster, hero: Hero): Hero {
  const party = partyOf(hero);
  if (!party || isTankClass(hero)) return hero;
  let best = hero;
  let least = TANK_REACH2;
  for (const id of party.ids) {
    const other = heroById.get(id);
    if (other?.state !== 'hunting' || other.zone !== hero.zone || !isTankClass(other)) continue;
    const d2 = dist2(monster.x, monster.z, other.x, other.z);
    if (d2 >= least || !validTarget(monster, other)) continue;
    least = d2;
    best = other;
  }
  return best;
}

const TANK_REACH2 = 10 * 10;

export const isRaider = (monster: Monster): boolean => monster.zone === WALLS;
