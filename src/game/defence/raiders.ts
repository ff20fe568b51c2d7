import { cityMods } from '../../core/formulas/citymods';
import { killGoldRef } from '../../core/formulas/formulas';
import { usualGain } from '../../core/formulas/income';
import { hasWall, SPIKE_DAMAGE, wallRecord } from '../../core/formulas/wall';
import { CITY_RADII } from '../../core/map/layout';
import { dist2, fastAtan2, fastCos, fastSin, PI, wrapAngle } from '../../core/math';
import { randRange } from '../../core/rand';
import { buildingLevel } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { MONSTER_STRIKE_GAP, MONSTERS } from '../../core/tables/monsters';
import { bastionTheftGuard, THIEF_STEAL } from '../../core/tables/tuning';
import { bossCalled } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { killMonster } from '../hunt/loot';
import { stepToward, walkToward } from '../hunt/monsterwalk';
import { gateAngleOf } from '../land/obstacles';
import { effectsShown, pushEvent } from '../step/events';
import { facePoint } from '../step/facing';

/** Raiders and besiegers at the city: to a gate, through it, and off with the gold. */

const { wallR } = CITY_RADII;
const RADIANS = PI / 180;
/** Whoever gets this near to the square has his hands in the treasury. */
const SQUARE_R2 = 5 * 5;
const GATE_HALF_ANGLE = 6;
const BOSS_STEAL = 5;
/** What one raider carries off, in kills of his level; from a young city no more than it gains in such a part of a minute. */
const STEAL_KILLS = 5;
const STEAL_MINUTES = 0.2;
const LEAST_GAIN = 20;
/** Attackers stand this far before a gate, side by side. */
const WALL_STAND = 1.8;
const WALL_STAND_STEP = 1.6;

/** Gold that one raider of that level can carry. */
export function raidSteal(city: City, level: number): number {
  const gain = STEAL_MINUTES * Math.max(LEAST_GAIN, usualGain(city));
  return Math.round(Math.min(STEAL_KILLS * killGoldRef('blob', level), gain) * cityMods(city).steal);
}

/** What one blow costs the wall. */
export const wallDamage = (level: number): number => 4 + level;

const spot = { x: 0, z: 0 };

function atAngle(radius: number, degrees: number): typeof spot {
  spot.x = radius * fastCos(degrees * RADIANS);
  spot.z = radius * fastSin(degrees * RADIANS);
  return spot;
}

/** Degrees between a monster's direction and a gate's. */
function offGate(monster: Monster, gate: number): number {
  return Math.abs(wrapAngle(fastAtan2(monster.z, monster.x) - gate * RADIANS)) / RADIANS;
}

// At the wall

/** One blow against a gate; the spikes on it strike back. */
function strikeWall(city: City, monster: Monster, gate: number): void {
  const wall = wallRecord(city);
  const def = MONSTERS[monster.type];
  const at = atAngle(wallR, gate);
  if (effectsShown()) {
    pushEvent({
      t: 'atk',
      kind: 'monster',
      x: monster.x,
      z: monster.z,
      y: 0.8 + (def?.fly ?? 0),
      tx: at.x,
      tz: at.z,
      color: def?.color,
    });
  }
  wall.hp = Math.max(0, wall.hp - wallDamage(monster.level));
  if (wall.hp === 0 && !wall.broke) {
    wall.broke = 1;
    pushLog(city, line('wall.log.breach'), 'bad');
    pushEvent({ t: 'breach', x: at.x, z: at.z });
  }
  monster.hp -= monster.maxHp * (SPIKE_DAMAGE[wall.spike ?? 0] ?? 0);
  if (monster.hp <= 0) killMonster(city, monster);
}

/** Batters the gate from its own place in the row. */
function besiegeGate(city: City, monster: Monster, gate: number, length: number): void {
  const place = atAngle(wallR + WALL_STAND, gate + ((monster.id % 5) - 2) * WALL_STAND_STEP);
  if (dist2(monster.x, monster.z, place.x, place.z) > 0.4 * 0.4) {
    monster.atkCd = Math.max(0, monster.atkCd);
    stepToward(monster, place.x, place.z, length);
    return;
  }
  const door = atAngle(wallR, gate);
  facePoint(monster, door.x, door.z);
  while (monster.atkCd <= 0 && monster.hp > 0 && hasWall(city)) {
    monster.atkCd += MONSTER_STRIKE_GAP * randRange(city, 0.9, 1.1);
    strikeWall(city, monster, gate);
  }
}

/** True while the wall keeps it busy; false once it may walk on toward the square. */
function passWall(city: City, monster: Monster, length: number): boolean {
  const d2 = monster.x * monster.x + monster.z * monster.z;
  if (d2 <= (wallR - 0.5) * (wallR - 0.5)) return false;
  const gate = gateAngleOf(monster.x, monster.z);
  if (d2 > (wallR + 14) * (wallR + 14)) {
    const muster = atAngle(wallR + 10, gate + ((monster.id % 5) - 2) * 1.5);
    monster.atkCd = Math.max(0, monster.atkCd);
    walkToward(monster, muster.x, muster.z, length);
    return true;
  }
  if (hasWall(city)) {
    besiegeGate(city, monster, gate, length);
    return true;
  }
  if (offGate(monster, gate) <= GATE_HALF_ANGLE - 2) return false;
  const door = atAngle(wallR + 1.5, gate);
  if (dist2(monster.x, monster.z, door.x, door.z) <= 0.3 * 0.3) return false;
  stepToward(monster, door.x, door.z, length);
  return true;
}

// In the square

function takeOff(city: City, monster: Monster, gold: number): void {
  city.treasury -= gold;
  monster.hp = 0;
  pushEvent({ t: 'coin', x: monster.x, z: monster.z, amount: gold, kind: 'steal' });
}

/** Gold that an attacker carries off who gets as far as the square. */
export function lootOf(city: City, { type, level, boss }: Monster): number {
  const held = Math.max(0, city.treasury);
  if (type !== 'rival') return Math.min(held, raidSteal(city, level) * (boss ? BOSS_STEAL : 1));
  const guard = 1 - bastionTheftGuard(buildingLevel(city, 'bastion'));
  return Math.min(held, Math.round(held * THIEF_STEAL * cityMods(city).steal * guard));
}

function rob(city: City, monster: Monster): void {
  const gold = lootOf(city, monster);
  if (monster.type === 'rival') {
    if (city.siege) city.siege.stolen += gold;
    takeOff(city, monster, gold);
    return;
  }
  city.raid.stolen += gold;
  if (monster.boss) {
    const news = { boss: bossCalled(city, monster), gold: Math.round(gold) };
    pushLog(city, line('sim.log.raidBossFled', news), 'bad');
  }
  takeOff(city, monster, gold);
}

/** One step of an attacker whom no hero keeps busy. */
export function raiderStep(city: City, monster: Monster, dt: number, speed: number): void {
  if (monster.x * monster.x + monster.z * monster.z <= SQUARE_R2) {
    rob(city, monster);
    return;
  }
  const length = speed * dt;
  if (!passWall(city, monster, length)) stepToward(monster, 0, 0, length);
}
