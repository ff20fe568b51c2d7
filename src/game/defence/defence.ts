/*
 * Runs the defence part of one step in a fixed order: moat, repair, the horde's own clock, one
 * pass over the monsters, the call for heroes and at last the towers. The pass works off burns,
 * counts living raiders and gathers what towers may shoot at, and the later stages use that count
 * and list at once. Both are module state that defenceTick resets on entry, so they describe the
 * city and step it last ran for.
 */
import {
  MOAT_MULS,
  sectionMaxHp,
  WALL_REPAIR_SHARE,
  wallAssaultOn,
  wallLevel,
  wallSectorHp,
  wallUnderAttack,
} from '../../core/formulas/wall';
import { buildingSpot, CITY_RADII, isWallSlot, PLOT_SLOTS } from '../../core/map/layout';
import { dist2 } from '../../core/math';
import { isRealm } from '../../core/state/city';
import { isTowerType } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { killMonster } from '../hunt/loot';
import { pushEvent } from '../step/events';
import { stepCache } from '../step/stepcache';
import { towerShot } from './defencetowers';
import { hordeCallDefenders, hordeTick } from './horde';
import { isAttacker, setMoat } from './moat';
import { closeMendedGaps } from './wall';

/** The New Realm's city under attack: what burns, who storms the walls, and which towers may fire at whom. */

const { wallR } = CITY_RADII;
const FIRST_HORDE = 600;
/** Towers also shoot at beasts that stray this near to the wall. */
const TOWER_WATCH = 10;
/** Steps between two calls to the wall, and between two damage numbers over a burning monster. */
const CALL_EVERY = 20;
/**
 * Shifts the calls to tick indices 13, 33, 53 and so on.
 */
const CALL_OFFSET = 7;
const BURN_SHOWN_EVERY = 20;

/** Raiders of the horde that live in this step. */
export let hordeCount = 0;
const targets: Monster[] = [];

const COOLDOWN_KEYS = PLOT_SLOTS.map((_, plot) => `df${plot}`);
const WALL_SLOTS = PLOT_SLOTS.map((_, plot) => plot).filter(isWallSlot);

/** Mends the sections of the wall by a share of their full health. */
export function sectorRegen(city: City, share: number): void {
  if (!isRealm(city)) return;
  const sections = wallSectorHp(city);
  const full = sectionMaxHp(wallLevel(city));
  // A section without a value counts as full, and mending stops at full health.
  for (let i = 0; i < sections.length; i++) sections[i] = Math.min(full, (sections[i] ?? full) + full * share);
  closeMendedGaps(city);
}

function anySectionHurt(city: City): boolean {
  const full = sectionMaxHp(wallLevel(city));
  for (const hp of wallSectorHp(city)) if (hp < full) return true;
  return false;
}

function burnTick(city: City, monster: Monster, dt: number): void {
  const { bn } = monster;
  if (!bn) return;
  if (bn.e <= city.time) {
    monster.bn = undefined;
    return;
  }
  monster.hp -= bn.d * dt;
  // The id spreads the numbers over the steps: monster 3 shows one at ticks 17 and 37. The amount
  // shown is the damage of a full second, not of this step.
  if ((stepCache.tickIndex + monster.id) % BURN_SHOWN_EVERY === 0) {
    pushEvent({ t: 'hit', x: monster.x, z: monster.z, y: 1.2, amount: Math.round(bn.d), crit: false, onHero: false });
  }
  if (monster.hp <= 0) killMonster(city, monster);
}

function inTowerWatch(monster: Monster): boolean {
  if (monster.peace || monster.type === 'lair') return false;
  // Attackers are fair game at any distance; the ring around the wall below applies to the others.
  if (isAttacker(monster)) return true;
  return monster.type !== 'rival' && dist2(0, 0, monster.x, monster.z) <= (wallR + TOWER_WATCH) * (wallR + TOWER_WATCH);
}

function towerBuilt(city: City): boolean {
  for (const slot of WALL_SLOTS) {
    const plot = city.plots[slot];
    if (plot && plot.level > 0 && isTowerType(plot.type)) return true;
  }
  return false;
}

function watchMonsters(city: City, dt: number): void {
  const armed = towerBuilt(city);
  for (const monster of city.monsters) {
    if (monster.hp <= 0) continue;
    if (monster.bn) burnTick(city, monster, dt);
    // The burn may just have killed it, and a dead raider must not be counted or aimed at.
    if (monster.hp <= 0) continue;
    if (monster.ag === 2) hordeCount++;
    if (armed && inTowerWatch(monster)) targets.push(monster);
  }
}

/**
 * All towers share one list that is not thinned between shots, so the shot functions check for
 * themselves that a target lives.
 */
function fireTowers(city: City): void {
  for (const slot of WALL_SLOTS) {
    const plot = city.plots[slot];
    const key = COOLDOWN_KEYS[slot];
    if (!key || !plot || plot.level === 0 || !isTowerType(plot.type) || (city.cd[key] ?? 0) > city.time) continue;
    const [x, z] = buildingSpot(slot);
    const wait = towerShot(city, plot.type, plot.level, x, z, targets);
    // Without a shot no wait is stored, and the tower looks again in the next step.
    if (wait > 0) city.cd[key] = city.time + wait;
  }
}

export function defenceTick(city: City, dt: number): void {
  targets.length = 0;
  hordeCount = 0;
  // The moat factor is module-wide, so it goes back to 1 before the early return for cities
  // outside the realm.
  setMoat(1);
  if (!isRealm(city)) return;
  setMoat(MOAT_MULS[city.wall?.moat ?? 0] ?? 1);
  city.horde ??= { next: city.time + FIRST_HORDE, wave: 0 };
  if (anySectionHurt(city) && !wallAssaultOn(city) && !wallUnderAttack(city)) {
    // The share is meant per minute, hence the division by 60.
    sectorRegen(city, (WALL_REPAIR_SHARE * dt) / 60);
  }
  // Comes before the pass over the monsters, so that beasts turned into raiders in this step
  // already count and draw fire.
  hordeTick(city, city.horde);
  watchMonsters(city, dt);
  if (hordeCount > 0 && city.horde.on && (stepCache.tickIndex + CALL_OFFSET) % CALL_EVERY === 0) {
    hordeCallDefenders(city, hordeCount);
  }
  if (targets.length > 0) fireTowers(city);
}
