import { hallLevel } from '../../core/state/city';
import { TOP_HALL } from '../../core/tables/buildings';
import { MOON_LORD } from '../../core/tables/moon';
import { WAR_EDICT_ATK } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { pickedGround, usualGround } from '../heroes/zonechoice';
import { zoneFull } from '../heroes/zonerules';
import { monstersIn } from '../step/fieldlists';
import { stepCache, zoneHeroCount } from '../step/stepcache';
import { hallBossNeed } from '../town/build';
import { bossThreat, crowdFactor, heroVsMonster, joinsBossCrowd } from './odds';

/** The boss for whom heroes leave all else, and whether they dare to fight one. */

/** The ground's own boss, as `bossOf`, within a step of the city. */
export function groundBoss(city: City, z: number): Monster | null {
  let boss: Monster | null = null;
  for (const one of monstersIn(city, z)) if (one.boss && one.type !== MOON_LORD && one.hp > 0) boss = one;
  return boss;
}

/** Share of a ground's hunters who are there at a time; the others rest, shop, or follow their party elsewhere. */
const OUT_AT_ONCE = 0.4;

/** What a hero adds to an even fight. Twice as many are twice as strong: the odds grow by the square. */
export const partOf = (boss: Monster, ratio: number): number =>
  OUT_AT_ONCE * Math.sqrt(crowdFactor(bossThreat(boss), 0) * ratio);

/** The fallen are up again within a minute, but for those who fell to another lord. */
export const isLost = ({ state, lock }: Hero): boolean => state === 'gone' || (state === 'dead' && lock !== undefined);

/** Whether they are strong enough, or would be if each were so many times as strong: the same, for each step of the city. */
export function isDared(city: City, boss: Monster, times = 1): boolean {
  let sum = 0;
  for (const hero of city.heroes) {
    if (isLost(hero) || usualGround(city, hero, boss.zone) !== boss.zone) continue;
    const ratio = times * heroVsMonster(city, hero, boss);
    if (joinsBossCrowd(hero, ratio)) sum += partOf(boss, ratio);
  }
  return sum >= 1;
}

/** What lasts only minutes has heroes strike so much harder, and those join a fight who would else be too weak. */
export const HELPED = 1 + WAR_EDICT_ATK;

/** Worked out at the first question of a step. */
const awaited: { stamp: number; boss: Monster | null } = { stamp: -1, boss: null };

/**
 * The boss for whose fall the castle's next level waits, if he leaves again and the city's heroes dare to fight him, or would with
 * what their lord can give them for some minutes.
 */
function awaitedBoss(city: City): Monster | null {
  if (awaited.stamp === stepCache.stamp) return awaited.boss;
  const level = hallLevel(city);
  const [zone = 0, kills = 0] = (level < TOP_HALL && hallBossNeed(city, level + 1)) || [];
  const boss = (city.zones[zone]?.bossKills ?? 0) < kills ? groundBoss(city, zone) : null;
  const passes = boss?.life !== undefined && city.zones[zone]?.unlocked && isDared(city, boss, HELPED);
  return Object.assign(awaited, { stamp: stepCache.stamp, boss: passes ? boss : null }).boss;
}

/**
 * The ground of that boss, for a hero who would fight him: there are only minutes for it, so he begins nothing else, unless his lord
 * has picked him for another ground. Only within a step of the city.
 */
export function awaitedGround(city: City, hero: Hero): number | undefined {
  const boss = awaitedBoss(city);
  if (!boss || usualGround(city, hero, boss.zone) !== boss.zone) return undefined;
  if (zoneFull(city, boss.zone, zoneHeroCount(boss.zone))) return undefined;
  const picked = pickedGround(city, hero);
  if (picked >= 0 && picked !== boss.zone) return undefined;
  return joinsBossCrowd(hero, HELPED * heroVsMonster(city, hero, boss)) ? boss.zone : undefined;
}
