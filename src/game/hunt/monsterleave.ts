import { randRange } from '../../core/rand';
import { called } from '../../core/said';
import { line, pushLog } from '../../core/state/log';
import type { MonsterDef } from '../../core/tables/monsters';
import { bossCalled, cityZones, DEPTHS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { pushEvent } from '../step/events';
import { monsterSpeed, walkToward } from './monsterwalk';
import { SKY_MON_LIFE, WILD_MON_LIFE } from './spawn';
import { turtleLeaves } from './turtle';

/** Monsters that go away by themselves: the wild ones, realm bosses, and visitors whose time is up. */

function bossLeaves(city: City, boss: Monster): void {
  boss.hp = 0;
  const zone = cityZones(city)[boss.zone];
  if (!zone || !(city.zones[boss.zone]?.unlocked || zone.shared)) return;
  pushLog(city, line('sim.log.bossWithdrew', { boss: bossCalled(city, boss), zone: called(zone) }), 'info');
}

/** True once a monster whose life has run out is gone; whoever is hurt or fights stays. */
export function lifeEnds(city: City, monster: Monster, dt: number): boolean {
  if (monster.life === undefined) {
    if (monster.wx === undefined || monster.boss || monster.zone < 0) return false;
    const sky = cityZones(city)[monster.zone]?.front?.sky;
    monster.life = sky ? SKY_MON_LIFE[0] : randRange(city, WILD_MON_LIFE[0], WILD_MON_LIFE[1]);
  }
  monster.life -= dt;
  if (monster.life > 0 || monster.target >= 0 || monster.hp < 0.98 * monster.maxHp) return false;
  if (monster.type === 'turtle') turtleLeaves(city, monster);
  else if (monster.boss) bossLeaves(city, monster);
  else monster.hp = 0;
  return true;
}

/** Seconds that a fighter walks away from the city before he is out of sight. */
const LEAVE_WALK = 8;

/** True while a visitor whose time is up leaves; before that he looks after his wounds. */
export function timeUp(city: City, monster: Monster, def: MonsterDef, dt: number): boolean {
  if (monster.ttl === undefined) return false;
  monster.ttl -= dt;
  if (monster.ttl <= 0 && monster.target < 0) {
    if (monster.zone === DEPTHS || monster.ttl < -LEAVE_WALK) monster.hp = 0;
    else walkToward(monster, monster.x * 1.5, monster.z * 1.5, monsterSpeed(city, monster, def) * dt);
    return true;
  }
  if ((monster.pots ?? 0) > 0 && monster.hp < 0.3 * monster.maxHp) {
    monster.pots = (monster.pots ?? 0) - 1;
    const amount = 0.4 * monster.maxHp;
    monster.hp += amount;
    pushEvent({ t: 'heal', x: monster.x, z: monster.z, amount: Math.round(amount) });
  }
  return false;
}
