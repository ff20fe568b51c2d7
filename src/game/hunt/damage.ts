import { cityMods } from '../../core/formulas/citymods';
import { beastDamageMul } from '../../core/formulas/collection';
import { heroDps } from '../../core/formulas/heropower';
import { dist2 } from '../../core/math';
import { MONSTERS } from '../../core/tables/monsters';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { effectsShown, pushEvent } from '../step/events';
import { rouse } from '../step/fieldlists';
import { heroById } from '../step/stepcache';
import { callForHelp } from './helpcalls';
import { partyTarget } from './targets';

/** What every damage that a hero deals has in common. */

/** What runs on the hero right now and strengthens all that he deals. */
export const effectMul = (city: City, hero: Hero): number => ((hero.rU ?? 0) > city.time ? 1 + (hero.rA ?? 0) : 1);

/** The height at which a blow on the monster shows. */
function bodyTop(monster: Monster, above: number): number {
  const def = MONSTERS[monster.type];
  return above + (def?.fly ?? 0) + (def?.r ?? 0.5);
}

export function showHit(monster: Monster, above: number, amount: number, crit: boolean): void {
  if (!effectsShown()) return;
  pushEvent({
    t: 'hit',
    x: monster.x,
    z: monster.z,
    y: bodyTop(monster, above),
    amount: Math.round(amount),
    crit,
    onHero: false,
  });
}

/** Whether the monster's body reaches into a circle; half its radius counts. */
export function bodyWithin(monster: Monster, x: number, z: number, radius: number): boolean {
  const reach = radius + 0.5 * (MONSTERS[monster.type]?.r ?? 0.5);
  return dist2(monster.x, monster.z, x, z) <= reach * reach;
}

/** Seconds that a zone boss should last against those who attack him, and how far he may grow for it. */
const BOSS_FIGHT_TIME = 12;
const BOSS_GROWTH_MAX = 3;
const ENGAGE_TIME = 20;

/**
 * Heroes far above a zone's level would fell its boss in a blow or two. While the fight is young, each one who joins
 * makes him a little tougher; he keeps the health he came with in `zh` and goes back to it when they leave him.
 */
function engageBoss(city: City, hero: Hero, boss: Monster): void {
  const joined = boss.dmgBy?.[hero.id] !== undefined;
  if (boss.zf !== undefined && joined) return;
  boss.zf ??= city.time;
  boss.zh ??= boss.maxHp;
  let dps = joined ? 0 : heroDps(city, hero);
  for (const id in boss.dmgBy) {
    const other = heroById.get(Number(id));
    if (other?.target === boss.id) dps += heroDps(city, other);
  }
  const health = Math.min(BOSS_GROWTH_MAX * boss.zh, BOSS_FIGHT_TIME * dps);
  if (health <= boss.maxHp) return;
  boss.hp *= health / boss.maxHp;
  boss.maxHp = health;
}

export function credit(monster: Monster, hero: Hero, amount: number): void {
  if (monster.dmgBy) monster.dmgBy[hero.id] = (monster.dmgBy[hero.id] ?? 0) + amount;
}

/** Deals a hero's damage and gives what it came to; who brings health to 0 calls `killMonster`. */
export function damageMonster(city: City, hero: Hero, monster: Monster, amount: number): number {
  const { worldBoss } = city;
  if (monster.boss && monster.zone === ALTAR && worldBoss.shield > 0) {
    const absorbed = Math.min(worldBoss.shield, amount);
    worldBoss.shield -= absorbed;
    credit(monster, hero, absorbed);
    amount -= absorbed;
  }
  amount *= beastDamageMul(city, monster.type);
  if (monster.vU !== undefined) {
    if (monster.vU > city.time) amount *= monster.vF ?? 1;
    else {
      monster.vU = undefined;
      monster.vF = undefined;
    }
  }
  if (monster.boss) {
    amount *= cityMods(city).bossDmg;
    const young = monster.zf === undefined || city.time - monster.zf < ENGAGE_TIME;
    if (monster.zone >= 0 && young && hero.target === monster.id) engageBoss(city, hero, monster);
  }
  monster.hp -= amount;
  credit(monster, hero, amount);
  if (monster.target < 0 && monster.type !== 'lair') {
    monster.target = hero.party === undefined ? hero.id : partyTarget(monster, hero).id;
    rouse(monster);
  }
  if (monster.boss && monster.zone >= 0 && monster.life !== undefined) callForHelp(city, hero, monster);
  return amount;
}
