import { briefHelp } from '../../core/formulas/formulas';
import { heroDps } from '../../core/formulas/heropower';
import { WB_SPAWN_POINT, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { clamp, dist2, fastCos, fastSin, TAU } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { heroMaxHp } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { MONSTER_SPEED_UNIT, MONSTERS } from '../../core/tables/monsters';
import type { ByTrait } from '../../core/tables/tuning';
import {
  type BossCast,
  LICH_HP_MUL,
  WB_CASTS,
  type WorldBoss,
  type WorldBossMechanic,
} from '../../core/tables/worldboss';
import { ALTAR, bossCalled } from '../../core/tables/zones';
import type { City, WorldBossRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { heroDied } from '../heroes/death';
import { mechAbsorb } from '../heroes/mechstate';
import { heroAvailable } from '../heroes/roster';
import { worldBossCastHit } from '../hunt/monstertick';
import { spawnMonster } from '../hunt/spawn';
import { worldBossGroundMonster } from '../hunt/struck';
import { reachablePoint } from '../land/obstacles';
import { pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { monsterById } from '../step/fieldlists';
import { heroById } from '../step/stepcache';
import { lichEligible } from './lich';
import { refHeroLevel } from './raids';
import { currentWorldBoss, endWorldBoss, worldBossHit } from './worldboss';

/** A giant marches on the Ancient Altar: when it comes, how strong it is, what it casts, and when it gives up. */

const FIGHT_TIME = 480;
export const LICH_TIME = 600;
/** Metres from where it appears to the altar. */
const MARCH = 70;
const LEAVE_MOOD = 8;

/** The share of its health below which it flies into a rage. */
export const ENRAGE_AT = 0.3;
const ENRAGED_RATE = 1.4;

const LEAST_LEVEL = 8;
/** Beyond this the boss no longer grows by level, only in health, so that a city's newer heroes are of use too. */
const WB_MAX_LEVEL = 40;
const LEVELS_ABOVE = 4;
/** The heroes' level at which the boss reaches its own last one. */
const GROWTH_FROM = WB_MAX_LEVEL - LEVELS_ABOVE;
/** Part of the time in which a qualified hero can be expected to stand at the altar and strike. */
const WB_HP_PER_DPS = 0.6;
const FAIR_FIGHT = 300;
/** Help can make a fight so much shorter. */
const HELPED = 0.8;

/** Whether there is time enough left to beat the giant; else it leaves, whatever its foes are given. */
export const canStillFall = ({ worldBoss: { timer } }: City, { hp, maxHp }: Monster): boolean =>
  timer >= (HELPED * FAIR_FIGHT * hp) / maxHp;

// Who comes, and who dares to face it

/** Levels below the boss's own at which a hero still goes to fight it. */
const DARE_LEVELS: ByTrait = { brave: 12, greedy: 10, loyal: 10, normal: 8, cautious: 6 };
export const worldBossMinLevel = (bossLevel: number, hero: Hero): number =>
  Math.max(1, bossLevel - DARE_LEVELS[hero.trait]);

/** Part of its health with which a giant comes to heroes who have never beaten one. */
const FIRST_HEALTH = 0.8;

/** The first one a city ever meets is measured by the hero in the middle, not by the best. */
function firstBossLevel(city: City, level: number): number {
  const levels = city.heroes.map((hero) => hero.level).sort((a, b) => a - b);
  return Math.min(level, (levels[Math.floor(levels.length / 2)] ?? level) + 2);
}

const onGround = (hero: Hero): boolean => hero.zone === ALTAR && hero.state !== 'dead' && hero.state !== 'gone';

// Arrival and end

/** Health and strikes of a level, as heroes feel them. */
const might = (level: number): number => (1 + 0.15 * (level - 1)) * (1 + 0.18 * (level - 1));

function bossLevel(city: City, best: number, called: boolean): number {
  const usual = best + LEVELS_ABOVE;
  const level = !called && city.worldBoss.kills === 0 ? firstBossLevel(city, usual) : usual;
  return Math.min(WB_MAX_LEVEL, Math.max(LEAST_LEVEL, level));
}

/** Seconds for which it stays, the march to the altar among them. */
function stayOf({ type }: WorldBoss, called: boolean): number {
  const speed = (MONSTERS[type]?.speed ?? 1) * MONSTER_SPEED_UNIT;
  return (called ? LICH_TIME : FIGHT_TIME) + Math.ceil(MARCH / speed);
}

/** The part of its stay for which a hero can face it. Whoever is back soon counts: nobody gains by sending him off just before. */
function presence(city: City, hero: Hero, stay: number): number {
  if (heroAvailable(hero) || (hero.state === 'dead' && hero.lock === undefined)) return 1;
  const mission = city.missions.list.find(({ id }) => id === hero.mis);
  return mission ? clamp(1 - ((mission.end ?? city.time) - city.time) / stay, 0, 1) : 0;
}

/** What its foes have to deal beside its health: its shields take a part of their strikes. */
const shieldFactor = ({ mech, every }: WorldBoss): number =>
  mech === 'shield' ? 1 + (SHIELD_SHARE * FAIR_FIGHT) / every : 1;

function sendBoss(city: City, def: WorldBoss, called: boolean): Monster {
  const stay = stayOf(def, called);
  const best = refHeroLevel(city, (hero) => presence(city, hero, stay) > 0);
  const level = bossLevel(city, best, called);
  const growth = Math.max(1, (might(best) / might(GROWTH_FROM)) ** 1.6);
  const foes = city.heroes.reduce((sum, hero) => sum + presence(city, hero, stay), 0);
  const hpMul = (Math.max(0.5, foes / 12) * growth * (called ? LICH_HP_MUL : 1)) / shieldFactor(def);
  const [x, z] = WB_SPAWN_POINT;
  const boss = spawnMonster(city, def.type, level, ALTAR, x, z, true, hpMul);
  [boss.hx, boss.hz] = WORLD_BOSS_SPOT;
  [boss.tx, boss.tz] = WORLD_BOSS_SPOT;
  facePoint(boss, boss.hx, boss.hz);
  return boss;
}

/** Those whom the boss will meet: it is no easy prey for them, and its strikes are measured by their health. */
function matchHeroes(city: City, boss: Monster, def: WorldBoss, called: boolean): void {
  let dps = 0;
  const health: number[] = [];
  for (const hero of city.heroes) {
    const part = presence(city, hero, stayOf(def, called));
    if (part === 0 || hero.level < worldBossMinLevel(boss.level, hero)) continue;
    dps += part * heroDps(city, hero);
    health.push(heroMaxHp(city, hero));
  }
  // Help that has been called before it comes is over long before it falls.
  const lasting = dps / briefHelp(city);
  const least = (lasting * WB_HP_PER_DPS * FAIR_FIGHT * (called ? LICH_HP_MUL : 1)) / shieldFactor(def);
  boss.maxHp = Math.max(boss.maxHp, least) * (city.worldBoss.kills === 0 ? FIRST_HEALTH : 1);
  boss.hp = boss.maxHp;
  health.sort((a, b) => a - b);
  const middle = health[Math.floor(health.length / 2)];
  if (middle === undefined) delete city.worldBoss.hp1;
  else city.worldBoss.hp1 = middle;
}

function arrive(city: City, called: boolean): void {
  const record = city.worldBoss;
  const def = currentWorldBoss(city);
  const boss = sendBoss(city, def, called);
  matchHeroes(city, boss, def, called);
  if (called && record.lich) record.lich.st = 1;
  Object.assign(record, {
    active: true,
    id: boss.id,
    timer: stayOf(def, called),
    contrib: {},
    mech: def.every,
    shield: 0,
    enraged: false,
    cn: 5,
  });
  delete record.cast;
  delete record.ci;
  const news = {
    icon: def.icon,
    boss: bossCalled(city, boss),
    level: boss.level,
    min: (called ? LICH_TIME : FIGHT_TIME) / 60,
  };
  pushLog(city, line(called ? 'sim.log.lichArrived' : 'sim.log.wbArrived', news), 'boss');
  pushEvent({ t: 'boss', zone: ALTAR });
}

function giveUp(city: City, boss: Monster): void {
  const news = { icon: currentWorldBoss(city).icon, boss: bossCalled(city, boss), mood: LEAVE_MOOD };
  pushLog(city, line('sim.log.wbLeft', news), 'bad');
  for (const hero of city.heroes) hero.happiness = Math.max(0, hero.happiness - LEAVE_MOOD);
  endWorldBoss(city, false);
}

// Mechanics

const BREATH_REACH2 = 9 * 9;
const BREATH_SHARE = 0.55;
const SHIELD_SHARE = 0.04;
const SUMMONED = 4;
const SUMMONED_MAX = 10;

function breathe(city: City, boss: Monster): void {
  const base = worldBossHit(city, boss) * BREATH_SHARE;
  for (const hero of city.heroes) {
    if (!onGround(hero) || dist2(hero.x, hero.z, boss.x, boss.z) > BREATH_REACH2) continue;
    const damage = base * randRange(city, 0.85, 1.15);
    hero.hp -= mechAbsorb(city, hero, damage);
    pushEvent({ t: 'hit', x: hero.x, z: hero.z, y: 1.7, amount: Math.round(damage), crit: false, onHero: true });
    if (hero.hp <= 0) heroDied(city, hero, boss);
  }
}

function summon(city: City, boss: Monster): void {
  let here = 0;
  for (const monster of city.monsters) if (monster.zone === ALTAR && !monster.boss && monster.hp > 0) here++;
  const level = Math.max(1, boss.level - 4);
  for (let n = Math.min(SUMMONED, SUMMONED_MAX - here); n > 0; n--) {
    const angle = TAU * rand(city);
    spawnMonster(city, 'wraith', level, ALTAR, boss.x + 4 * fastCos(angle), boss.z + 4 * fastSin(angle), false);
  }
}

function worldBossMechanic(city: City, boss: Monster, mech: WorldBossMechanic): void {
  if (mech === 'breath') breathe(city, boss);
  else if (mech === 'shield') city.worldBoss.shield = boss.maxHp * SHIELD_SHARE;
  else summon(city, boss);
  pushEvent({ t: 'wbSkill', mech, x: boss.x, z: boss.z });
}

// Casts

/** How far from the boss a hero can be for it to aim at him. */
const WB_CAST_REACH = 20;
const CAST_GAP = 12;

/** Whether a point lies in the area of a cast from (x, z) toward (ax, az). Meteors fall where they are told to. */
export function inCastShape(
  cast: BossCast,
  x: number,
  z: number,
  ax: number,
  az: number,
  px: number,
  pz: number,
): boolean {
  const dx = px - x;
  const dz = pz - z;
  if (cast.k === 'meteor') return false;
  if (cast.k === 'line') {
    const length = Math.sqrt(dist2(x, z, ax, az)) || 1;
    const ahead = (dx * (ax - x) + dz * (az - z)) / length;
    const aside = Math.abs(dz * (ax - x) - dx * (az - z)) / length;
    return ahead >= 0 && ahead <= cast.r && aside <= (cast.w ?? 0) / 2;
  }
  const away2 = dx * dx + dz * dz;
  if (away2 > cast.r * cast.r) return false;
  if (cast.k === 'quake') return true;
  const ahead = dx * (ax - x) + dz * (az - z);
  return ahead >= fastCos(cast.half ?? 0) * Math.sqrt(away2 * dist2(x, z, ax, az));
}

/** Throws a hero back, as far as walls and water let him fly, and leaves him dazed. */
function knockHero(hero: Hero, dx: number, dz: number, face: number, push: number, stun: number): void {
  let length = Math.sqrt(dx * dx + dz * dz);
  if (length < 0.001) {
    dx = fastCos(face);
    dz = -fastSin(face);
    length = 1;
  }
  const end = reachablePoint(hero.x, hero.z, hero.x + (dx / length) * push, hero.z + (dz / length) * push, 'hero');
  hero.x = end.x;
  hero.z = end.z;
  hero.stun = Math.max(hero.stun ?? 0, stun);
}

type WoundUp = NonNullable<WorldBossRecord['cast']>;

const blow = { dx: 0, dz: 0 };

/** Whether the cast strikes a hero; leaves the direction in which it throws him. */
function strikes(boss: Monster, def: BossCast, { ax, az, p = [] }: WoundUp, hero: Hero): boolean {
  if (def.k === 'meteor') {
    for (let i = 0; i + 1 < p.length; i += 2) {
      blow.dx = hero.x - (p[i] as number);
      blow.dz = hero.z - (p[i + 1] as number);
      if (blow.dx * blow.dx + blow.dz * blow.dz <= def.r * def.r) return true;
    }
    return false;
  }
  if (!inCastShape(def, boss.x, boss.z, ax, az, hero.x, hero.z)) return false;
  blow.dx = hero.x - boss.x;
  blow.dz = hero.z - boss.z;
  if (def.k !== 'line') return true;
  // Out of the beam to the side he stands on, and a little along with it.
  const length = Math.sqrt(dist2(boss.x, boss.z, ax, az)) || 1;
  const ux = (ax - boss.x) / length;
  const uz = (az - boss.z) / length;
  const side = blow.dz * ux - blow.dx * uz < 0 ? -1 : 1;
  blow.dx = 0.35 * ux - side * uz;
  blow.dz = 0.35 * uz + side * ux;
  return true;
}

export function castBlast(city: City, boss: Monster, def: BossCast, cast: WoundUp): void {
  let n = 0;
  for (const hero of city.heroes) {
    if (!onGround(hero) || !strikes(boss, def, cast, hero)) continue;
    knockHero(hero, blow.dx, blow.dz, boss.face, def.push, def.stun);
    worldBossCastHit(city, boss, hero, def.dmg);
    n++;
  }
  showCast('wbBlast', boss, cast, n);
}

function showCast(kind: 'wbCast' | 'wbBlast', boss: Monster, { i, ax, az, p }: WoundUp, n?: number): void {
  const { id, type, x, z } = boss;
  pushEvent({ t: kind, id, type, i, x, z, ax, az, ...(p && { p }), ...(n !== undefined && { n }) });
}

/** The hero to aim at so that the cast strikes the most; the first of equals. */
function bestAim(boss: Monster, def: BossCast, targets: readonly Hero[], first: Hero): Hero {
  let best = first;
  let most = 0;
  for (const aim of targets) {
    let n = 0;
    for (const { x, z } of targets) if (inCastShape(def, boss.x, boss.z, aim.x, aim.z, x, z)) n++;
    if (n <= most) continue;
    most = n;
    best = aim;
  }
  return best;
}

/** Where meteors come down: on so many different heroes. */
function impacts(city: City, targets: Hero[], count: number): number[] {
  const points: number[] = [];
  for (let n = Math.min(count, targets.length); n > 0; n--) {
    const [hero] = targets.splice(Math.floor(rand(city) * targets.length), 1);
    if (hero) points.push(hero.x, hero.z);
  }
  return points;
}

function windUp(city: City, boss: Monster, casts: readonly BossCast[], targets: Hero[], first: Hero): void {
  const record = city.worldBoss;
  const i = ((record.ci ?? -1) + 1) % casts.length;
  const def = casts[i];
  if (!def) return;
  record.ci = i;
  const chosen = heroById.get(boss.target) ?? first;
  const aim = def.k === 'cone' || def.k === 'line' ? bestAim(boss, def, targets, chosen) : chosen;
  let { x: ax, z: az } = aim;
  if (Math.abs(ax - boss.x) + Math.abs(az - boss.z) < 0.001) {
    ax = boss.x + fastCos(boss.face);
    az = boss.z - fastSin(boss.face);
  }
  const cast: WoundUp = { i, at: city.time + def.wind, ax, az };
  if (def.k === 'meteor') cast.p = impacts(city, targets, def.n ?? 1);
  record.cast = cast;
  facePoint(boss, ax, az);
  showCast('wbCast', boss, cast);
}

function worldBossCast(city: City, boss: Monster, dt: number): void {
  const casts = WB_CASTS[boss.type];
  const record = city.worldBoss;
  if (!casts?.length) return;
  const { cast } = record;
  if (cast) {
    if (cast.at > city.time) return;
    delete record.cast;
    const def = casts[cast.i] ?? casts[0];
    if (def) castBlast(city, boss, def, cast);
    return;
  }
  if (boss.target < 0) return;
  record.cn = (record.cn ?? 0) - dt * (record.enraged ? ENRAGED_RATE : 1);
  if (record.cn > 0) return;
  const targets = city.heroes.filter(
    (hero) => onGround(hero) && dist2(hero.x, hero.z, boss.x, boss.z) <= WB_CAST_REACH * WB_CAST_REACH,
  );
  const [first] = targets;
  if (!first) {
    record.cn = 1;
    return;
  }
  record.cn = CAST_GAP * randRange(city, 0.85, 1.15);
  windUp(city, boss, casts, targets, first);
}

// Every step

function fightStep(city: City, dt: number): void {
  const record = city.worldBoss;
  const boss = monsterById.get(record.id);
  if (!boss || boss.hp <= 0) {
    endWorldBoss(city, false);
    return;
  }
  record.timer -= dt;
  if (record.timer <= 0) {
    giveUp(city, boss);
    return;
  }
  if (!record.enraged && boss.hp < ENRAGE_AT * boss.maxHp) {
    record.enraged = true;
    const news = { icon: currentWorldBoss(city).icon, boss: bossCalled(city, boss) };
    pushLog(city, line('sim.log.wbEnraged', news), 'boss');
    pushEvent({ t: 'wbSkill', mech: 'enrage', x: boss.x, z: boss.z });
  }
  if (worldBossGroundMonster(boss) && boss.target < 0) return;
  worldBossCast(city, boss, dt);
  record.mech -= dt * (record.enraged ? ENRAGED_RATE : 1);
  if (record.mech > 0) return;
  const { every, mech } = currentWorldBoss(city);
  record.mech = every;
  worldBossMechanic(city, boss, mech);
}

export function worldBossTick(city: City, dt: number): void {
  const record = city.worldBoss;
  if (record.active) {
    fightStep(city, dt);
    return;
  }
  const called = record.lich?.st === 0;
  if (!called) {
    if (!lichEligible(city)) return;
    record.timer -= dt;
    if (record.timer > 0) return;
  }
  arrive(city, called);
}
