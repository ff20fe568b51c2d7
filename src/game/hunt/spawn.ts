import { cityMods } from '../../core/formulas/citymods';
import { cityHpFactor, MOON_HP, zoneHpFactor } from '../../core/formulas/formulas';
import { sectorPoint, zoneDist } from '../../core/map/zonegeo';
import { dist2 } from '../../core/math';
import { rand, randPick, randRange } from '../../core/rand';
import { called, said } from '../../core/said';
import { buildingLevel, isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { monsterRecord } from '../../core/state/records';
import { MONSTERS, monsterHp } from '../../core/tables/monsters';
import { MOON_CREATURES, MOON_LORD, moonStrength } from '../../core/tables/moon';
import {
  AGGRO_HP_MUL,
  beaconBossBonus,
  bossStayMul,
  bossTimerRate,
  ELITE_SPAWN_DELAY,
  isAggroPick,
  REALM_BOSS_CHANCE,
  REALM_BOSS_LIFE,
} from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City, ZoneState } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { moveEnd, pushOutOfBorder } from '../land/obstacles';
import { zonePoint } from '../land/routing';
import { pushEvent } from '../step/events';
import { addMonster } from '../step/fieldlists';
import { stepCache, type ZoneCount } from '../step/stepcache';
import { applyZoneTier, tensionKind, tensionTick } from './tension';

/** Fills the hunting grounds: ordinary monsters, mini-bosses, elites, bosses and what the Crimson Moon sends. */

/** Seconds between two newcomers, while a zone is emptier than half and after that; the home land is quicker. */
const SPAWN_GAP = { empty: 0.8, filling: 2.5 } as const;
const HOME_SPAWN_RATE = 3;
const SPAWN_TRIES = 6;
/** Nobody appears right beside a hero. */
const HERO_ROOM = 7;
const WILD_HERO_ROOM = 9;
/** Most belt newcomers come where the zone's heroes hunt. */
const NEAR_HEROES = 0.7;

const ELITES_MAX = 2;
const ELITE_HP = 6;
/**
 * What elites of the home land's two best grounds have of that, and of an elite's strikes: the toughest kinds there are so far
 * above all others that no party of the home land would ever fell one.
 */
const ELITE_EASE: Readonly<Record<number, { hp: number; hit: number }>> = {
  6: { hp: 0.07, hit: 1 },
  7: { hp: 0.04, hit: 0.25 },
};
export const eliteEase = (city: City, zone: number) => (isRealm(city) ? undefined : ELITE_EASE[zone]);
const ELITE_LEVEL_ADD = 2;
const FIRST_ELITE_ZONE = 2;

/** Seconds that monsters of the wild zones stay. */
export const WILD_MON_LIFE = [300, 600] as const;
export const SKY_MON_LIFE = [120, 240] as const;
/** Above 1 the weak ones are the most common. */
const WILD_SKEW = 1.8;
/** Health of a wild monster for each point of its power: heroes of that power need eight seconds for it. */
const HP_PER_POWER = 0.2;
const WILD_LEVEL_MAX = 400;

const MOON_SPAWN_GAP = 8;
const MOON_CREATURES_MAX = 24;

// One monster

export function spawnMonster(
  city: City,
  type: string,
  level: number,
  zone: number,
  x: number,
  z: number,
  boss: boolean,
  hpMul = 1,
): Monster {
  const underMoon = city.zones[zone]?.moon === true;
  const hp = monsterHp(type, level) * hpMul * cityHpFactor(city) * (underMoon ? MOON_HP : 1);
  if (!MONSTERS[type]?.fly && pushOutOfBorder(city, x, z)) {
    x = moveEnd.x;
    z = moveEnd.z;
  }
  const monster = monsterRecord({
    id: city.nextId++,
    type,
    zone,
    level,
    hp,
    maxHp: hp,
    x,
    z,
    hx: x,
    hz: z,
    tx: x,
    tz: z,
    face: rand(city) * 6.28,
    target: -1,
    atkCd: 0,
    timer: rand(city) * 3,
    boss,
    dmgBy: boss ? {} : null,
  });
  if (underMoon && type !== 'lair' && type !== 'rival') monster.moon = moonStrength(city, zone);
  addMonster(city, monster);
  return monster;
}

// Where they appear

function heroNear(city: City, zone: number, x: number, z: number, room: number): boolean {
  for (const hero of city.heroes) {
    if (hero.zone === zone && dist2(hero.x, hero.z, x, z) < room * room) return true;
  }
  return false;
}

/** The direction of one of the zone's hunters, each in his turn; without any, of the zone's own road. */
function beltSpawnAngle(city: City, index: number): number {
  let hunters = 0;
  for (const hero of city.heroes) if (hero.zone === index && hero.state === 'hunting') hunters++;
  let turn = hunters > 0 ? city.nextId % hunters : 0;
  for (const hero of city.heroes) {
    if (hero.zone !== index || hero.state !== 'hunting' || turn-- > 0) continue;
    return (Math.atan2(hero.z, hero.x) * 180) / Math.PI;
  }
  return cityZones(city)[index]?.angle ?? 0;
}

const maybeHeroAngle = (city: City, index: number): number | undefined =>
  rand(city) < NEAR_HEROES ? beltSpawnAngle(city, index) : undefined;

/** A point at a depth: a belt's near its heroes, a sector's within its width. */
function depthPoint(city: City, index: number, zone: Zone, depth: number, jitter: number): Point {
  return zone.belt === undefined
    ? zonePoint(city, zone, depth, jitter, 0.7)
    : zonePoint(city, zone, depth, jitter, 1, beltSpawnAngle(city, index));
}

// Ordinary monsters

/** Near a belt's edges the neighbour's kinds mix in. */
function beltType(city: City, index: number, type: string, depth: number): string {
  const outward = depth > 0.7;
  if (!outward && depth >= 0.25) return type;
  const neighbour = cityZones(city)[outward ? index + 1 : index - 1];
  if (neighbour?.belt === undefined) return type;
  const share = outward ? (depth - 0.7) / 0.3 : (0.25 - depth) / 0.25;
  return rand(city) < share * 0.45 ? randPick(city, neighbour.monsters) : type;
}

function spawnPlain(city: City, index: number, zone: Zone, drawn: string): void {
  const belt = zone.belt !== undefined;
  const level = zone.minL + Math.floor(rand(city) ** 1.5 * (zone.maxL - zone.minL + 1));
  const share = (level - zone.minL) / Math.max(1, zone.maxL - zone.minL);
  const depth = belt ? 0.02 + 0.96 * share : 0.06 + 0.86 * share;
  const type = belt ? beltType(city, index, drawn, depth) : drawn;
  const angle = belt ? maybeHeroAngle(city, index) : undefined;
  let x = 0;
  let z = 0;
  for (let n = 0; n < SPAWN_TRIES; n++) {
    [x, z] = belt ? zonePoint(city, zone, depth, 0.04, 1, angle) : zonePoint(city, zone, depth, 0.06, 0.7);
    if (!heroNear(city, index, x, z, HERO_ROOM)) break;
  }
  const monster = spawnMonster(city, type, level, index, x, z, false, zoneHpFactor(city, index));
  applyZoneTier(city, index, monster);
  if (!belt || !isRealm(city) || monster.moon || !isAggroPick(monster.id)) return;
  monster.ag = 1;
  monster.maxHp *= AGGRO_HP_MUL;
  monster.hp = monster.maxHp;
}

// Wild zones

/** The level at which a kind is an even fight for heroes of that power. */
function wildLevel(city: City, type: string, power: number): number {
  const hp = (power * HP_PER_POWER) / cityHpFactor(city);
  let level = 1;
  while (level < WILD_LEVEL_MAX && monsterHp(type, level + 1) <= hp) level++;
  return level;
}

/** Levels alone would pay the strong ones too little, and let them strike too softly. */
const wildRewardMul = (power: number, least: number): number => (power / least) ** 0.75;
const skyHitMul = (power: number, least: number): number => (power / least) ** 0.15;

function spawnWild(city: City, index: number, zone: Zone, type: string): void {
  const { wild } = zone;
  if (!wild) return;
  const [least, most] = wild.pow;
  const power = least * (most / least) ** (rand(city) ** (wild.skew ?? WILD_SKEW));
  const angle = maybeHeroAngle(city, index);
  let x = 0;
  let z = 0;
  let inside = false;
  for (let n = 0; n < SPAWN_TRIES; n++) {
    [x, z] = zonePoint(city, zone, rand(city), 0, 1, angle);
    inside = zoneDist(zone, x, z) <= 0;
    if (inside && !heroNear(city, index, x, z, WILD_HERO_ROOM)) break;
  }
  if (!inside) return;
  const monster = spawnMonster(city, type, wildLevel(city, type, power), index, x, z, false, wild.hp ?? 1);
  monster.wx = wildRewardMul(power, least);
  if (wild.hp !== undefined || wild.hit !== undefined) monster.rx = wild.hit ?? 1;
  const sky = zone.front?.sky;
  const [shortest, longest] = sky ? SKY_MON_LIFE : WILD_MON_LIFE;
  monster.life = randRange(city, shortest, longest);
  if (!sky) return;
  monster.rx = skyHitMul(power, least);
  applyZoneTier(city, index, monster);
}

// Mini-bosses, elites and bosses

function miniTick(city: City, index: number, zone: Zone, state: ZoneState, count: ZoneCount, dt: number): void {
  const { mini } = zone;
  if (!mini || count.mini) return;
  state.miniTimer = (state.miniTimer ?? mini.every * 0.5) - dt;
  if (state.miniTimer > 0) return;
  state.miniTimer = mini.every * randRange(city, 0.8, 1.2);
  const [x, z] = zonePoint(city, zone, 0.55, 0.25, 0.6);
  spawnMonster(city, mini.type, mini.level, index, x, z, false, zoneHpFactor(city, index));
  count.mini = true;
  if (!state.unlocked) return;
  pushLog(city, line('sim.log.miniAppeared', { name: called(MONSTERS[mini.type]), zone: called(zone) }), 'boss');
}

/** The toughest of a zone's own kinds leads as its elite. */
function eliteType(zone: Zone): string {
  let best = zone.monsters[0] ?? '';
  for (const type of zone.monsters) if ((MONSTERS[type]?.hp ?? 0) > (MONSTERS[best]?.hp ?? 0)) best = type;
  return best;
}

function eliteTick(city: City, index: number, zone: Zone, state: ZoneState, count: ZoneCount, dt: number): void {
  if (index < FIRST_ELITE_ZONE || !state.unlocked || zone.shared || zone.wild || state.moon) return;
  if (count.elites >= ELITES_MAX) return;
  const [soonest, latest] = ELITE_SPAWN_DELAY;
  state.elT = (state.elT ?? randRange(city, soonest, latest)) - dt;
  if (state.elT > 0) return;
  state.elT = randRange(city, soonest, latest);
  const belt = zone.belt !== undefined;
  const [x, z] = depthPoint(city, index, zone, belt ? 0.85 : 0.75, belt ? 0.1 : 0.15);
  const level = zone.maxL + ELITE_LEVEL_ADD;
  const ease = eliteEase(city, index);
  const elite = spawnMonster(city, eliteType(zone), level, index, x, z, false, ELITE_HP * (ease?.hp ?? 1));
  elite.el = 1;
  if (ease) elite.rx = ease.hit;
  count.elites++;
}

/** A zone's boss is milder until it has been beaten once. */
export function bossLevelDrop(city: City, index: number): boolean {
  return !cityZones(city)[index]?.wild && (city.zones[index]?.bossKills ?? 0) === 0;
}

function spawnBoss(city: City, index: number, zone: Zone, state: ZoneState, x: number, z: number): void {
  const { wild } = zone;
  const level = wild ? wildLevel(city, zone.boss, wild.boss) : zone.bossLevel - (bossLevelDrop(city, index) ? 2 : 0);
  const boss = spawnMonster(city, zone.boss, level, index, x, z, true, zoneHpFactor(city, index));
  if (wild) {
    boss.wx = wildRewardMul(wild.boss, wild.pow[0]);
    if (zone.front?.sky) boss.rx = skyHitMul(wild.boss, wild.pow[0]);
  }
  applyZoneTier(city, index, boss);
  if (isRealm(city)) {
    boss.life = randRange(city, REALM_BOSS_LIFE[0], REALM_BOSS_LIFE[1]) * bossStayMul(buildingLevel(city, 'lookout'));
  }
  if (!state.unlocked && !zone.shared) return;
  pushLog(city, line('sim.log.bossAppeared', { boss: said(zone.bossKey), zone: called(zone) }), 'boss');
  pushEvent({ t: 'boss', zone: index });
}

/** The chance that a boss of the New Realm comes when he is due. */
export const realmBossChance = (city: City, zone: number): number =>
  Math.min(0.95, (REALM_BOSS_CHANCE[zone] ?? 0) * cityMods(city).boss) + beaconBossBonus(buildingLevel(city, 'beacon'));

/** False when a realm boss was due and stayed away. */
function bossTick(city: City, index: number, zone: Zone, state: ZoneState, dt: number): boolean {
  state.bossTimer -= dt;
  if (state.bossTimer > 0) return true;
  state.bossTimer = zone.bossEvery;
  let [x, z] = sectorPoint(zone, 0.78, 0);
  if (isRealm(city)) {
    if (rand(city) >= realmBossChance(city, index)) {
      state.bossTimer = zone.bossEvery * randRange(city, 0.25, 0.5);
      return false;
    }
    const angle = zone.belt === undefined ? undefined : beltSpawnAngle(city, index);
    [x, z] = zonePoint(city, zone, 0.6, 0.3, 0.6, angle);
  }
  spawnBoss(city, index, zone, state, x, z);
  return true;
}

// The Crimson Moon

function bloodMoonTick(city: City, index: number, zone: Zone, dt: number): void {
  const state = city.zones[index];
  const count = stepCache.counts[index];
  if (!state || !count) return;
  const hpMul = zoneHpFactor(city, index);
  const strength = moonStrength(city, index);
  const jitter = zone.belt === undefined ? 0.2 : 0.06;

  state.moonT = (state.moonT ?? MOON_SPAWN_GAP) - dt;
  if (state.moonT <= 0) {
    state.moonT = MOON_SPAWN_GAP * randRange(city, 0.7, 1.3);
    const n = Math.min(MOON_CREATURES_MAX - count.moon, 1 + Math.floor(rand(city) * 3));
    if (n > 0) {
      const [x, z] = depthPoint(city, index, zone, randRange(city, 0.45, 0.9), jitter);
      pushEvent({ t: 'moonbolt', x, z, big: false });
      for (let k = 0; k < n; k++) {
        const type = randPick(city, MOON_CREATURES);
        const level = Math.max(zone.minL, zone.maxL - Math.floor(rand(city) * 4));
        const px = x + randRange(city, -2.5, 2.5);
        const pz = z + randRange(city, -2.5, 2.5);
        spawnMonster(city, type, level, index, px, pz, false, hpMul).moon = strength;
      }
      count.moon += n;
    }
  }

  if (count.moonBoss) return;
  state.moonBossT = (state.moonBossT ?? zone.bossEvery) - dt;
  if (state.moonBossT > 0) return;
  state.moonBossT = zone.bossEvery * randRange(city, 0.8, 1.2);
  const [x, z] = depthPoint(city, index, zone, randRange(city, 0.55, 0.8), jitter);
  spawnMonster(city, MOON_LORD, zone.bossLevel + 4, index, x, z, true, hpMul).moon = strength;
  count.moonBoss = true;
  pushEvent({ t: 'moonbolt', x, z, big: true });
  if (!state.unlocked) return;
  pushLog(city, line('evz.log.boss', { boss: called(MONSTERS[MOON_LORD]), zone: called(zone) }), 'boss');
  pushEvent({ t: 'boss', zone: index });
}

/** Seconds until a ground's boss may come: a Lookout Tower calls him sooner than his clock says. */
export const bossDue = (city: City, index: number): number =>
  (city.zones[index]?.bossTimer ?? 0) / bossTimerRate(buildingLevel(city, 'lookout'));

// Every step

function plainTick(city: City, index: number, zone: Zone, state: ZoneState, count: ZoneCount, dt: number): void {
  state.spawnTimer -= dt;
  if (count.plain >= zone.count || state.spawnTimer > 0) return;
  const gap = count.plain < zone.count / 2 ? SPAWN_GAP.empty : SPAWN_GAP.filling;
  state.spawnTimer = gap / (isRealm(city) ? 1 : HOME_SPAWN_RATE);
  const type = randPick(city, zone.monsters);
  if (zone.wild) spawnWild(city, index, zone, type);
  else spawnPlain(city, index, zone, type);
}

export function spawnTick(city: City, dt: number): void {
  const zones = cityZones(city);
  const lodge = buildingLevel(city, 'lodge') > 0;
  const bossDt = dt * bossTimerRate(buildingLevel(city, 'lookout'));
  for (let i = 0; i < zones.length; i++) {
    const zone = zones[i];
    const state = city.zones[i];
    const count = stepCache.counts[i];
    if (!zone || !state || !count) continue;
    if ((zone.front || zone.wild) && !state.unlocked) continue;
    if (tensionKind(zone)) tensionTick(city, i, dt);
    plainTick(city, i, zone, state, count, dt);
    miniTick(city, i, zone, state, count, dt);
    if (lodge) eliteTick(city, i, zone, state, count, dt);
    const bossMayCome = !count.boss && (!isRealm(city) || state.unlocked || zone.shared !== undefined);
    if (bossMayCome && !bossTick(city, i, zone, state, bossDt)) continue;
    if (state.moon) bloodMoonTick(city, i, zone, dt);
  }
}
