import { clamp } from '../../core/math';
import { monsterHit } from '../../core/tables/monsters';
import { LICH_BOSS, WORLD_BOSSES, type WorldBoss } from '../../core/tables/worldboss';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { monsterById } from '../step/fieldlists';

/** Which world boss a city faces, and how hard it strikes. */

/** The boss that is here, else the one that comes next. */
export function currentWorldBoss(city: City): WorldBoss {
  const { active, kind, lich } = city.worldBoss;
  if (active ? lich?.st === 1 : lich?.st === 0) return LICH_BOSS;
  return WORLD_BOSSES[kind % WORLD_BOSSES.length] ?? LICH_BOSS;
}

/** What one strike costs the hero in the middle, however far the city's heroes are from the boss's level. */
const HIT_SHARE = [0.06, 0.1] as const;

/** The boss's ordinary strike; its casts and its breath are multiples of it. */
export function worldBossHit(city: City, boss: Monster): number {
  const hit = monsterHit(boss.type, boss.level);
  const { hp1 } = city.worldBoss;
  return hp1 ? clamp(hit, HIT_SHARE[0] * hp1, HIT_SHARE[1] * hp1) : hit;
}

/** Seconds from the end of one visit to the next boss. */
const WORLD_BOSS_GAP = 1800;

/** Closes a visit: whatever is left of the boss goes, and the wait for the next one begins. */
export function endWorldBoss(city: City, won: boolean): void {
  const record = city.worldBoss;
  const boss = monsterById.get(record.id);
  // With him go those whom he has called.
  for (const monster of city.monsters)
    if (monster === boss || (monster.zone === ALTAR && !monster.boss)) monster.hp = 0;
  if (record.lich?.st === 1) record.lich.st = won ? 2 : 3;
  else record.kind = (record.kind + 1) % WORLD_BOSSES.length;
  Object.assign(record, { active: false, id: -1, timer: WORLD_BOSS_GAP, mech: 0, shield: 0, enraged: false });
  delete record.cast;
  delete record.cn;
  delete record.ci;
  delete record.hp1;
}
