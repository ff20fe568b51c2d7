/*
 * Shoots at a city's attackers from watchtowers, bastions and the wall, mends the wall in peace,
 * and pours oil on demand. towerTick and wallTick look for targets only while foes are counted, so
 * those counts must be up to date before they run; pourOil acts once per call. Whatever strikes
 * picks living attackers, pushes a view event and leaves the damage to towerHit. Cooldowns lie in
 * city.cd as the city.time from which the next strike is allowed, so a missing entry means ready.
 */
import { variantBonus } from '../../core/formulas/formulas';
import { noGold, payGold } from '../../core/formulas/income';
import { WALL_REPAIR_SHARE, wallAssaultOn, wallLevel, wallMaxHp, wallUnderAttack } from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import { buildingSpot, CITY_RADII, PLOT_SLOTS, polarPoint } from '../../core/map/layout';
import { dist2, fastAtan2, PI } from '../../core/math';
import { isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { bastionShotShare, towerDps, towerRange } from '../../core/tables/tuning';
import type { City, WallRecord } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { gateAngleOf, insideWalls } from '../land/obstacles';
import { pushEvent } from '../step/events';
import { stepCache } from '../step/stepcache';
import { hordeCount } from './defence';
import { towerHit } from './defencetowers';
import { isAttacker } from './moat';
import { guardsWall } from './raidside';

/** What every city has against attackers: watchtowers, the bastion, archers on the wall and boiling oil. */

const { wallR } = CITY_RADII;
const TOWER_KEYS = PLOT_SLOTS.map((_, plot) => `tw${plot}`);
const BASTION_KEYS = PLOT_SLOTS.map((_, plot) => `bs${plot}`);

/**
 * At one shot a second, damage per second and damage per shot are the same number; watchtowerShot
 * relies on this when it deals towerDps as one hit.
 */
const TOWER_CD = 1;
const TOWER_Y = 5;
const ARCHER_Y = 2.6;
/** A watchtower's damage grows by this share with each level of its target. */
const TOWER_LEVEL_STEP = 0.12;
const BASTION_CD = 1.2;
const BASTION_Y = 6;
const bastionRange = (level: number): number => 30 + 3 * level;

const underFire = (): boolean => stepCache.wallFoes > 0 || hordeCount > 0;

/**
 * Compares squared distances. A monster exactly at the range is out of it, and of two equally near
 * the first in the list stays.
 */
export function nearestAttacker(city: City, x: number, z: number, range: number): Monster | null {
  let best: Monster | null = null;
  let least = range * range;
  for (const monster of city.monsters) {
    if (monster.hp <= 0 || !isAttacker(monster)) continue;
    const d2 = dist2(monster.x, monster.z, x, z);
    if (d2 >= least) continue;
    best = monster;
    least = d2;
  }
  return best;
}

function showShot(x: number, z: number, y: number, target: Monster): void {
  pushEvent({ t: 'atk', kind: 'tower', x, z, y, tx: target.x, tz: target.z });
}

/** From the wall right before the target. */
function showWallShot(target: Monster): void {
  // Scales the target's position to the wall's radius: with a wall at 50, a target at (60, 80) is
  // 100 away, the factor is 0.5 and the shot starts at (30, 40). At the very centre the 1 prevents
  // a division by zero.
  const onWall = wallR / (Math.sqrt(dist2(0, 0, target.x, target.z)) || 1);
  showShot(target.x * onWall, target.z * onWall, ARCHER_Y, target);
}

/** Whoever has come nearest to the part of the wall that the tower's guards hold. */
function seenFromWall(city: City, plot: number, level: number): Monster | null {
  let best: Monster | null = null;
  let least = towerRange(level);
  for (const monster of city.monsters) {
    if (monster.hp <= 0 || !isAttacker(monster)) continue;
    const { x, z } = monster;
    // Distance to the ring of the wall, inside or outside alike. The tower's range limits it here,
    // however far the tower itself stands.
    const off = Math.abs(Math.sqrt(x * x + z * z) - wallR);
    if (off >= least || !guardsWall(plot, level, (fastAtan2(z, x) * 180) / PI)) continue;
    best = monster;
    least = off;
  }
  return best;
}

function watchtowerShot(city: City, plot: number, level: number): void {
  const key = TOWER_KEYS[plot];
  if (!key || (city.cd[key] ?? 0) > city.time) return;
  const [x, z] = buildingSpot(plot);
  const near = nearestAttacker(city, x, z, towerRange(level));
  const target = near ?? seenFromWall(city, plot, level);
  if (!target) return;
  // Set only once there is a target, so a tower that has waited shoots as soon as one comes near.
  city.cd[key] = city.time + TOWER_CD;
  // A target of level 11 takes 1 + 0.12 × 10 = 2.2 times the damage, before the variant bonus.
  const damage = towerDps(level) * (1 + TOWER_LEVEL_STEP * (target.level - 1)) * (1 + variantBonus(city, 'tower'));
  if (near) showShot(x, z, TOWER_Y, target);
  else showWallShot(target);
  towerHit(city, target, damage);
}

/**
 * Takes a share of the target's full health, whatever its level, and unlike a watchtower has no
 * second look along the wall.
 */
function bastionShot(city: City, plot: number, level: number): void {
  const key = BASTION_KEYS[plot];
  if (!key || (city.cd[key] ?? 0) > city.time) return;
  const [x, z] = buildingSpot(plot);
  const target = nearestAttacker(city, x, z, bastionRange(level));
  if (!target) return;
  city.cd[key] = city.time + BASTION_CD;
  showShot(x, z, BASTION_Y, target);
  towerHit(city, target, target.maxHp * bastionShotShare(level), true);
}

export function towerTick(city: City, _dt: number): void {
  if (!underFire()) return;
  for (let i = 0; i < city.plots.length; i++) {
    const plot = city.plots[i];
    if (!plot || plot.level === 0) continue;
    if (plot.type === 'bastion') bastionShot(city, i, plot.level);
    else if (plot.type === 'tower') watchtowerShot(city, i, plot.level);
  }
}

// The wall itself

/** A fallen gate shuts again once the wall is this far mended. */
export const GATE_MENDED_SHARE = 0.3;

export const WALL_ARCHER_SHARE = 0.02;
export const ARCHER_CD = 2;
export const ARCHER_LEVEL = 2;
const ARCHER_RANGE = 14;
/**
 * None at level 1, four at level 3. Level 0 would give -2, and archerVolley, which counts down to
 * 0, would never stop early; wallTick therefore tests ARCHER_LEVEL first.
 */
export const wallArchers = (level: number): number => 2 * (level - 1);

function mendWall(city: City, wall: WallRecord, dt: number): void {
  const max = wallMaxHp(wall.lv, isRealm(city));
  if (wall.hp > max) wall.hp = max;
  // A full wall whose gate is still broken goes on, or the gate would stay open.
  if (wall.hp === max && !wall.broke) return;
  if (wallAssaultOn(city) || wallUnderAttack(city)) return;
  // The share is per minute and dt in seconds, hence the 60.
  wall.hp = Math.min(max, wall.hp + (max * WALL_REPAIR_SHARE * dt) / 60);
  if (!wall.broke || wall.hp < GATE_MENDED_SHARE * max) return;
  delete wall.broke;
  pushLog(city, line('wall.log.gateFixed'), 'good');
}

/**
 * One arrow for each raider, in list order and not by nearness; arrows left over are not shot.
 */
function archerVolley(city: City, level: number): void {
  let arrows = wallArchers(level);
  for (const monster of city.monsters) {
    if (arrows === 0) return;
    if (monster.hp <= 0 || !isAttacker(monster) || insideWalls(monster.x, monster.z)) continue;
    const d2 = dist2(0, 0, monster.x, monster.z);
    if (d2 > (wallR + ARCHER_RANGE) * (wallR + ARCHER_RANGE)) continue;
    arrows--;
    showWallShot(monster);
    towerHit(city, monster, monster.maxHp * WALL_ARCHER_SHARE);
  }
}

export function wallTick(city: City, dt: number): void {
  if (city.wall) mendWall(city, city.wall, dt);
  const level = wallLevel(city);
  if (level < ARCHER_LEVEL || !underFire() || (city.cd.wallArch ?? 0) > city.time) return;
  // Unlike a tower's, this wait begins even if nobody turns out to be in range.
  city.cd.wallArch = city.time + ARCHER_CD;
  archerVolley(city, level);
}

// Boiling oil

export const OIL_SHARE = 0.3;
export const OIL_LEVEL = 3;
const OIL_CD = 45;
/** The kettles hang over the gates; whoever batters or crowds one gets his part. */
const OIL_REACH = 12;
const OIL_COST = [5000, 200_000] as const;
export const oilCost = (realm: boolean): number => OIL_COST[realm ? 1 : 0];

function oilTargets(city: City): Monster[] {
  const reach2 = (wallR + OIL_REACH) * (wallR + OIL_REACH);
  return city.monsters.filter(
    (monster) =>
      monster.hp > 0 &&
      isAttacker(monster) &&
      !insideWalls(monster.x, monster.z) &&
      dist2(0, 0, monster.x, monster.z) <= reach2,
  );
}

/** Why no oil can be poured now. */
export function oilBlock(city: City): string | null {
  if (wallLevel(city) < OIL_LEVEL) return t('wall.err.oilLv', { n: OIL_LEVEL });
  const wait = (city.cd.oil ?? 0) - city.time;
  if (wait > 0) return t('wall.err.oilCd', { n: Math.ceil(wait) });
  if (oilTargets(city).length === 0) return t('wall.err.oilNone');
  const cost = oilCost(isRealm(city));
  return city.treasury < cost ? noGold(cost) : null;
}

/**
 * Null means that the oil was poured; a refusal is handed on and changes nothing.
 */
export function pourOil(city: City): string | null {
  const refusal = oilBlock(city);
  if (refusal) return refusal;
  const cost = oilCost(isRealm(city));
  payGold(city, cost);
  city.cd.oil = city.time + OIL_CD;
  // oilTargets gives a new array, so the loop below does not depend on what a kill does to
  // city.monsters.
  const targets = oilTargets(city);
  const gates = new Set<number>();
  let kills = 0;
  for (const monster of targets) {
    // Raiders before the same gate share one entry, and so one splash.
    gates.add(gateAngleOf(monster.x, monster.z));
    towerHit(city, monster, monster.maxHp * OIL_SHARE, true);
    if (monster.hp <= 0) kills++;
  }
  for (const gate of gates) {
    const [x, z] = polarPoint(wallR + 2, gate);
    pushEvent({ t: 'oil', x, z });
  }
  pushLog(city, line('wall.log.oil', { n: targets.length, kills, gold: cost }), 'good');
  return null;
}
