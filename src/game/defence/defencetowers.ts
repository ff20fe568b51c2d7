/*
 * Fires the weapon that belongs to a tower's type: towerShot looks it up, the weapon picks from
 * the shared target list, shows itself with an event and reports whether it fired, and that
 * becomes the wait. Damage is a share of maxHp, so a tower needs about as many shots for a strong
 * beast as for a weak one. Four weapons hurt at once through towerHit, while the flame tower only
 * sets bn, which is worked off step by step elsewhere. Targets can die while a shot is being
 * resolved, so hp is checked again before the hits.
 */
import { dist2 } from '../../core/math';
import { MONSTERS } from '../../core/tables/monsters';
import {
  BALLISTA_DMG_FACTOR,
  ballistaDmg,
  ballistaRange,
  CATAPULT_MIN,
  catapultDmg,
  catapultRadius,
  catapultRange,
  FLAME_BURN_TIME,
  FLAME_R,
  FROST_LINKS,
  FROST_SLOW_TIME,
  flameBurn,
  flameRange,
  frostDmg,
  frostRange,
  frostSlow,
  MISSILE_BLAST_R,
  MISSILE_FLYER_MUL,
  MISSILE_SPLASH_SHARE,
  missileCount,
  missileDmg,
  missileRange,
  TOWER_SHOT_CD,
  type TowerType,
} from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { killMonster } from '../hunt/loot';
import { pushEvent } from '../step/events';
import { fromCentre2 } from './horde';

/** The five weapons on the New Realm's wall slots. Each takes a share of what its target can bear. */

const MUZZLE_Y = 6.5;
const FROST_JUMP = 7;
/** A catapult's crew looks at no more than this many places to aim at. */
const CATAPULT_AIMS = 30;

/** Damage by the city's defences; nobody is credited with the kill. */
export function towerHit(city: City, monster: Monster, damage: number, crit = false): void {
  // Callers pass living monsters only; for a dead one killMonster would run a second time.
  monster.hp -= damage;
  pushEvent({ t: 'hit', x: monster.x, z: monster.z, y: 1.2, amount: Math.round(damage), crit, onHero: false });
  if (monster.hp <= 0) killMonster(city, monster);
}

/**
 * A beast of 1000 maxHp takes 50 at a share of 0.05; as a boss with a factor of 0.5 it takes 25.
 * Weapons that pass no factor hit bosses in full.
 */
const towerDamage = (monster: Monster, share: number, bossFactor = 1): number =>
  monster.maxHp * share * (monster.boss ? bossFactor : 1);

const within = (monster: Monster, x: number, z: number, radius: number): boolean =>
  dist2(monster.x, monster.z, x, z) <= radius * radius;

function show(k: TowerType, x: number, z: number, y: number, target: Monster, more?: { r: number; j?: number }): void {
  pushEvent({ t: 'def', k, x, z, y, tx: target.x, tz: target.z, ...more });
}

/** The living target nearest to a point, leaving out those already struck. */
function nearestTarget(
  targets: readonly Monster[],
  x: number,
  z: number,
  range: number,
  struck?: readonly Monster[],
): Monster | null {
  let best: Monster | null = null;
  let least = range * range;
  for (const monster of targets) {
    if (monster.hp <= 0 || struck?.includes(monster)) continue;
    const d2 = dist2(monster.x, monster.z, x, z);
    // A monster exactly at the range still counts, and of two equally near the earlier in the list
    // stays.
    if (d2 > least || (best && d2 === least)) continue;
    best = monster;
    least = d2;
  }
  return best;
}

type Shot = (city: City, level: number, x: number, z: number, targets: readonly Monster[]) => boolean;

/** Takes whoever has come nearest to the city's heart. */
const ballistaShot: Shot = (city, level, x, z, targets) => {
  let best: Monster | null = null;
  for (const monster of targets) {
    if (monster.hp <= 0 || !within(monster, x, z, ballistaRange(level))) continue;
    // Range is measured from the tower, but the choice goes by distance from the centre.
    if (!best || fromCentre2(monster) < fromCentre2(best)) best = monster;
  }
  if (!best) return false;
  show('ballista', x, z, MUZZLE_Y, best);
  towerHit(city, best, towerDamage(best, ballistaDmg(level), BALLISTA_DMG_FACTOR), true);
  return true;
};

/**
 * Burns do not add up. One of 50 a second that is hit by 30 keeps its 50 and gets a new end; hit
 * by 70 it becomes 70. A burn that has run out is replaced even by a weaker one.
 */
function setAlight(city: City, monster: Monster, damage: number): void {
  const end = city.time + FLAME_BURN_TIME;
  if (monster.bn && monster.bn.e > city.time && monster.bn.d >= damage) monster.bn.e = end;
  else monster.bn = { d: damage, e: end };
}

const flameShot: Shot = (city, level, x, z, targets) => {
  const spot = nearestTarget(targets, x, z, flameRange(level));
  if (!spot) return false;
  show('flametower', x, z, MUZZLE_Y, spot, { r: FLAME_R });
  // The fire spreads around the beast aimed at, so it may reach others beyond the tower's own
  // range.
  for (const monster of targets) {
    if (monster.hp <= 0 || !within(monster, spot.x, spot.z, FLAME_R)) continue;
    setAlight(city, monster, towerDamage(monster, flameBurn(level)));
  }
  return true;
};

function chill(city: City, monster: Monster, factor: number): void {
  // Has to be read before sl is renewed below, or an old slowing would pass for a running one.
  const slowed = (monster.sl ?? 0) > city.time;
  // A smaller factor slows more. Under a running 0.6 a new 0.8 leaves the factor alone and only
  // renews the time.
  if (!slowed || factor < (monster.slk ?? 1)) monster.slk = factor;
  monster.sl = city.time + FROST_SLOW_TIME;
}

const frostShot: Shot = (city, level, x, z, targets) => {
  let target = nearestTarget(targets, x, z, frostRange(level));
  if (!target) return false;
  const struck: Monster[] = [];
  let y = MUZZLE_Y;
  while (target && struck.length < FROST_LINKS) {
    show('frosttower', x, z, y, target);
    struck.push(target);
    chill(city, target, frostSlow(level));
    // From here on the chain is drawn and searched from the monster just struck, so FROST_JUMP
    // replaces the tower's range, and struck keeps it from turning back.
    x = target.x;
    z = target.z;
    y = 1;
    towerHit(city, target, towerDamage(target, frostDmg(level)));
    target = nearestTarget(targets, x, z, FROST_JUMP, struck);
  }
  return true;
};

const flyerMul = (monster: Monster): number => (MONSTERS[monster.type]?.fly ? MISSILE_FLYER_MUL : 1);

const missileShot: Shot = (city, level, x, z, targets) => {
  const aims = targets.filter((monster) => monster.hp > 0 && within(monster, x, z, missileRange(level)));
  if (aims.length === 0) return false;
  // The order in which missiles are dealt out, with ids to settle ties. Five missiles on three
  // hardy beasts go to the first, second, third, first and second; a single beast takes them all.
  aims.sort((a, b) => fromCentre2(a) - fromCentre2(b) || a.id - b.id);
  const share = missileDmg(level);
  let next = 0;
  for (let j = 0; j < missileCount(level); j++) {
    let passed = 0;
    // Skips aims that earlier missiles or their blasts have killed. The count of those passed ends
    // the search after one full round; with all of them dead it would otherwise never stop.
    while (passed < aims.length && (aims[next % aims.length]?.hp ?? 0) <= 0) {
      next++;
      passed++;
    }
    const target = aims[next % aims.length];
    if (!target || target.hp <= 0) break;
    next++;
    show('missile', x, z, MUZZLE_Y, target, { r: MISSILE_BLAST_R, j });
    towerHit(city, target, towerDamage(target, share) * flyerMul(target), true);
    // The blast draws on the whole list, so it also hurts monsters out of the launcher's range,
    // but never the one hit directly.
    for (const monster of targets) {
      if (monster === target || monster.hp <= 0 || !within(monster, target.x, target.z, MISSILE_BLAST_R)) continue;
      towerHit(city, monster, towerDamage(monster, share) * MISSILE_SPLASH_SHARE * flyerMul(monster));
    }
  }
  return true;
};

const catapultShot: Shot = (city, level, x, z, targets) => {
  const radius = catapultRadius(level);
  let best: Monster | null = null;
  let most = 0;
  // Only the first entries are tried as aims, while the crowd around an aim is counted over all
  // targets.
  for (let i = 0; i < Math.min(CATAPULT_AIMS, targets.length); i++) {
    const aim = targets[i];
    if (!aim || aim.hp <= 0 || !within(aim, x, z, catapultRange(level))) continue;
    // The minimum distance binds the aim alone; a beast closer to the tower can still be caught by
    // the blast.
    if (dist2(aim.x, aim.z, x, z) < CATAPULT_MIN * CATAPULT_MIN) continue;
    let crowd = 0;
    for (const monster of targets) if (monster.hp > 0 && within(monster, aim.x, aim.z, radius)) crowd++;
    if (crowd <= most) continue;
    best = aim;
    most = crowd;
  }
  if (!best) return false;
  // Taken before the hits, so the circle does not depend on a beast that the loop may kill.
  const { x: tx, z: tz } = best;
  show('catapult', x, z, MUZZLE_Y, best, { r: radius });
  for (const monster of targets) {
    if (monster.hp > 0 && within(monster, tx, tz, radius)) {
      towerHit(city, monster, towerDamage(monster, catapultDmg(level)));
    }
  }
  return true;
};

const SHOTS: Readonly<Record<TowerType, Shot>> = {
  ballista: ballistaShot,
  flametower: flameShot,
  frosttower: frostShot,
  catapult: catapultShot,
  missile: missileShot,
};

/** Fires a tower that stands at the point; gives the seconds to its next shot, 0 when it found nobody. */
export function towerShot(
  city: City,
  kind: TowerType,
  level: number,
  x: number,
  z: number,
  targets: readonly Monster[],
): number {
  return SHOTS[kind](city, level, x, z, targets) ? TOWER_SHOT_CD[kind] : 0;
}
