import { monsterHitCityMul } from '../../core/formulas/formulas';
import { leavesFor } from '../../core/tables/errands';
import { monsterHit } from '../../core/tables/monsters';
import { ALTAR, HORDE_LINE } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { worldBossHit } from '../defence/worldboss';
import { insideWalls } from '../land/obstacles';
import { returnToTown } from '../land/routing';
import { pushEvent } from '../step/events';
import { huntersIn, monsterById } from '../step/fieldlists';
import { heroVsMonster, monsterBlow } from './odds';

/** What a hero does when a monster strikes him: he turns on it, answers the call to the walls, or runs. */

/** Blows that he must be able to take, or he runs. */
export const FLEE_BLOWS = { wild: 3, boss: 1.6, worldBoss: 2 } as const;

export const worldBossGroundMonster = (monster: Monster): boolean => monster.zone === ALTAR;
export const boundFor = (hero: Hero, zone: number): boolean =>
  hero.zone === zone || (hero.goal.k === 'zone' && hero.goal.zone === zone);

export function flee(city: City, hero: Hero): void {
  pushEvent({ t: 'bark', id: hero.id, k: 'flee' });
  returnToTown(city, hero);
}

/** Sends a hero to the line at the walls, against a certain raider or whoever comes. */
export function callToDefend(hero: Hero, monster = -1): void {
  hero.state = 'hunting';
  hero.goal = { k: 'defend' };
  hero.zone = HORDE_LINE;
  hero.target = monster;
  hero.path.length = 0;
  pushEvent({ t: 'bark', id: hero.id, k: 'defend' });
}

/** He turns on the attacker, unless the one he fights is on him too or is a boss. */
function aggroAnswer(hero: Hero, monster: Monster, current: Monster | undefined): void {
  if (current && current.hp > 0 && (current.boss || current.target === hero.id)) return;
  hero.target = monster.id;
}

export function answerAttack(hero: Hero, monster: Monster): void {
  if (hero.party !== undefined && hero.state === 'hunting' && hero.target < 0) hero.target = monster.id;
  if (monster.ag) {
    if (hero.state === 'hunting') aggroAnswer(hero, monster, monsterById.get(hero.target));
    else if (insideWalls(hero.x, hero.z)) {
      if (leavesFor('alarm', hero.goal)) callToDefend(hero, monster.id);
    } else if (hero.state === 'moving' && hero.goal.k !== 'idle' && !boundFor(hero, monster.zone)) {
      if (hero.fend === undefined) pushEvent({ t: 'bark', id: hero.id, k: 'fend' });
      hero.fend = monster.id;
    }
  }
  if (hero.state !== 'moving' || hero.goal.k !== 'zone' || hero.fend !== undefined) return;
  hero.state = 'hunting';
  hero.zone = monster.zone >= 0 ? monster.zone : (hero.goal.zone ?? -1);
  hero.target = monster.id;
  hero.path.length = 0;
}

/** Alone, and much too weak for the boss that just hit him. */
function outmatched(city: City, hero: Hero, boss: Monster): boolean {
  if (boss.zone > 2 || hero.level >= boss.level - 3) return false;
  const blow = monsterHit(boss.type, boss.level) * monsterHitCityMul(city);
  if (hero.hp >= FLEE_BLOWS.boss * blow) return false;
  let hunters = 0;
  for (const other of huntersIn(city, boss.zone)) if (other.target === boss.id) hunters++;
  return heroVsMonster(city, hero, boss) * Math.max(1, hunters) < 0.3;
}

/** Whether a hunting hero who survived the strike has had enough. */
export function givesUp(city: City, monster: Monster, hero: Hero): boolean {
  if (hero.state !== 'hunting') return false;
  if (monster.wx !== undefined) {
    const weak = hero.potions <= 0 && hero.hp < FLEE_BLOWS.wild * monsterBlow(city, monster);
    if (weak && hero.trait !== 'brave') return true;
  }
  if (!monster.boss) return false;
  if (monster.zone >= 0) return outmatched(city, hero, monster);
  if (!worldBossGroundMonster(monster) || hero.potions > 0) return false;
  return hero.hp < FLEE_BLOWS.worldBoss * worldBossHit(city, monster);
}
