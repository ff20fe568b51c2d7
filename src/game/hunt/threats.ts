import { dist2 } from '../../core/math';
import { MONSTERS } from '../../core/tables/monsters';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { huntersIn, monstersIn } from '../step/fieldlists';
import { stepCache } from '../step/stepcache';
import { heroMight, heroVsMonster } from './odds';
import { mightTogether, scares } from './together';

/** In the wild zones heroes keep away from beasts that are too strong for them. */

interface ZoneThreats {
  readonly monsters: Monster[];
  /** For each of them, the odds that one point of a hero's might gives against it. */
  readonly odds: number[];
  boss: Monster | null;
  city: City | null;
  stamp: number;
}

/** By zone, filled anew at the first question of a step. */
const known: ZoneThreats[] = [];

/** The zone's own boss, as long as the hunters there aren't a match for him together. */
function fearedBoss(city: City, zone: number): Monster | null {
  const type = cityZones(city)[zone]?.boss;
  for (const monster of monstersIn(city, zone)) {
    if (monster.type !== type || !monster.boss || monster.hp <= 0) continue;
    let sum = 0;
    for (const hero of huntersIn(city, zone)) sum += Math.sqrt(Math.max(0, heroVsMonster(city, hero, monster)));
    return sum * sum >= 1 ? null : monster;
  }
  return null;
}

function zoneThreats(city: City, zone: number, hero: Hero): ZoneThreats {
  let threats = known[zone];
  if (!threats) {
    threats = { monsters: [], odds: [], boss: null, city: null, stamp: -1 };
    known[zone] = threats;
  }
  if (threats.stamp === stepCache.stamp && threats.city === city) return threats;
  threats.stamp = stepCache.stamp;
  threats.city = city;
  threats.monsters.length = 0;
  threats.odds.length = 0;
  const might = Math.max(1e-9, heroMight(city, hero));
  for (const monster of monstersIn(city, zone)) {
    if (monster.hp <= 0 || monster.el || monster.boss) continue;
    threats.monsters.push(monster);
    threats.odds.push(heroVsMonster(city, hero, monster) / might);
  }
  threats.boss = fearedBoss(city, zone);
  return threats;
}

export interface Threat {
  monster: Monster;
  r: number;
}

const AVOID_MARGIN = 3;
/** He keeps out of the reach at which it would turn on him, `aggro` unless its kind has one of its own. */
function avoidRadius(monster: Monster, aggro = 4): number {
  const def = MONSTERS[monster.type];
  return (def?.aggro ?? aggro) + (def?.r ?? 0.5) + AVOID_MARGIN;
}

const BOSS_AVOID = 0.5;

/** Reused from hero to hero. */
const pool: Threat[] = [];
const avoided: Threat[] = [];

function avoid(monster: Monster, r: number): void {
  const spare = pool[avoided.length];
  if (spare) {
    spare.monster = monster;
    spare.r = r;
    avoided.push(spare);
    return;
  }
  const threat = { monster, r };
  pool.push(threat);
  avoided.push(threat);
}

/** What the hero keeps away from, null when nothing. The list is good until the next hero asks. */
export function threatsToAvoid(city: City, hero: Hero): readonly Threat[] | null {
  const zone = cityZones(city)[hero.zone];
  if (!zone?.wild || zone.front?.sky) return null;
  avoided.length = 0;
  const { monsters, odds, boss } = zoneThreats(city, hero.zone, hero);
  if (boss && boss.hp > 0 && boss.target !== hero.id && heroVsMonster(city, hero, boss) < BOSS_AVOID) {
    avoid(boss, avoidRadius(boss, 6));
  }
  const might = mightTogether(city, hero);
  for (let i = 0; i < monsters.length; i++) {
    const monster = monsters[i] as Monster;
    if (monster.hp <= 0 || monster.target === hero.id || !scares(hero, (odds[i] ?? 0) * might)) continue;
    if (!MONSTERS[monster.type]?.calm) avoid(monster, avoidRadius(monster));
  }
  return avoided.length > 0 ? avoided : null;
}

export const isAvoided = (threats: readonly Threat[], monster: Monster): boolean => {
  for (const threat of threats) if (threat.monster === monster) return true;
  return false;
};

export function insideAvoid(threats: readonly Threat[], x: number, z: number): boolean {
  for (const { monster, r } of threats) if (dist2(monster.x, monster.z, x, z) < r * r) return true;
  return false;
}

/** The nearest threat that the point is too close to. */
export function nearestThreat(threats: readonly Threat[], x: number, z: number): Threat | null {
  let nearest: Threat | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const threat of threats) {
    const d2 = dist2(threat.monster.x, threat.monster.z, x, z);
    if (d2 >= threat.r * threat.r || d2 >= least) continue;
    least = d2;
    nearest = threat;
  }
  return nearest;
}
