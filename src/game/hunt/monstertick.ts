import { heroHitTakenMul, monsterHitCityMul } from '../../core/formulas/formulas';
import { hasWall } from '../../core/formulas/wall';
import { zoneDist } from '../../core/map/zonegeo';
import { dist, dist2 } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { called, said } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID, heroClass } from '../../core/tables/classes';
import {
  heavyStrike,
  MONSTER_SPEED_UNIT,
  MONSTER_STRIKE_GAP,
  MONSTERS,
  type MonsterDef,
  monsterHit,
} from '../../core/tables/monsters';
import {
  ELITE_SPLASH_R,
  ELITE_SPLASH_SHARE,
  MERC_HIT_SHARE,
  REVIVE_HP_SHARE,
  SHAMAN_ELITE_GUARD,
} from '../../core/tables/tuning';
import { bossCalled, cityZones, DEPTHS, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { hordeMonsterStep } from '../defence/horde';
import { lordPower } from '../defence/lords';
import { raiderStep } from '../defence/raiders';
import { rivalStep } from '../defence/rivals';
import { worldBossHit } from '../defence/worldboss';
import { auraOf, partyOf } from '../heroes/auras';
import { heroDied, mercFalls } from '../heroes/death';
import { mechAbsorb } from '../heroes/mechstate';
import { insideWalls, segmentBlocked } from '../land/obstacles';
import { effectsShown, pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { endTurns, MARKS, monsterById, monsterRoster } from '../step/fieldlists';
import { heroById, stepCache } from '../step/stepcache';
import { weHurt } from './bossfall';
import { partyCanEngage } from './combat';
import { depthsHitMul } from './depths';
import { lifeEnds, timeUp } from './monsterleave';
import { monsterSpeed, setOut, stepToward, walkMode, walkToward, wander } from './monsterwalk';
import { monsterBlow } from './odds';
import { answerAttack, boundFor, FLEE_BLOWS, flee, givesUp, worldBossGroundMonster } from './struck';
import { eliteMayFight, isRaider, partyTarget, validTarget } from './targets';
import { scaredOf } from './together';

/** What every monster does in a step: it leaves, hunts, strikes, storms the city or strolls around its home. */

const TURTLE_REACH2 = 14 * 14;
const HORDE_LEASH2 = 14 * 14;
/** How far out of its zone a monster follows a hero. */
const LEASH = { rival: 9, homebound: 2, aggressive: 14, plain: 7 } as const;
/** On the sky front, from its home. */
const SKY_LEASH = 40;
const SKY_LEASH_IDLE = 15;
/** How near a hero must come to be attacked, for kinds without a distance of their own. */
const SIGHT = { angry: 8, boss: 6, rival: 8, plain: 4 } as const;
/** Heroes that much stronger pass by unharmed. */
const RESPECT_LEVELS = 20;
/** Seconds before the first blow of the sky's hunters. */
const AGGRO_FIRST_STRIKE = 1.2;
const GHOST_DODGE = 0.15;
const SLAM_STUN = 0.8;
const ENRAGED_GAP = 0.6;
const PRIEST_REACH2 = 14 * 14;
const PRIEST_COLOR = 0xfff0a0;
const HEAL_SHARE = 0.03;
/** Share of its health below which a boss has been hurt in earnest. */
const HURT = 0.75;

// Who may fight whom

const headsHome = (hero: Hero): boolean => hero.state === 'moving' && hero.goal.k === 'idle';
// Looking for prey

/** No zone reaches farther toward the city than this beyond its own radius. */
const BORDER_SLACK = 10;
const crowds: Hero[][] = [];
const crowded = { stamp: -1, city: null as City | null };

/** Heroes in or at the edge of each zone, gathered by the first monster that asks in a step. */
function gatherCrowds(city: City): void {
  crowded.stamp = stepCache.stamp;
  crowded.city = city;
  const zones = cityZones(city);
  while (crowds.length < zones.length) crowds.push([]);
  for (const crowd of crowds) if (crowd.length > 0) crowd.length = 0;
  for (const hero of city.heroes) {
    if (insideWalls(hero.x, hero.z)) continue;
    const r = Math.sqrt(hero.x * hero.x + hero.z * hero.z) + BORDER_SLACK;
    for (let i = 0; i < zones.length; i++) {
      const zone = zones[i] as Zone;
      // Sectors lie apart: whoever hunts in one of them isn't in another.
      if ((r < zone.near && !zone.front) || (zone.belt === undefined && hero.zone >= 0 && hero.zone !== i)) continue;
      if (zoneDist(zone, hero.x, hero.z) <= 1.5) crowds[i]?.push(hero);
    }
  }
}

function crowdOf(city: City, zone: number): readonly Hero[] {
  if (crowded.stamp !== stepCache.stamp || crowded.city !== city) gatherCrowds(city);
  return crowds[zone] ?? [];
}

/** Squares with a hero in or beside them: most monsters see no farther than one square. The land wraps around at its end. */
const SQUARE = 6;
const SQUARES = 64;
const WEST_END = SQUARES * 32;
const trodden = new Int32Array(SQUARES * SQUARES);

const squareAt = (at: number): number => (at * (1 / SQUARE) + WEST_END) & (SQUARES - 1);

function markHeroes(city: City): void {
  for (const hero of city.heroes) {
    if (hero.state === 'away' || insideWalls(hero.x, hero.z)) continue;
    for (let dz = -SQUARE; dz <= SQUARE; dz += SQUARE) {
      const row = squareAt(hero.z + dz) * SQUARES;
      for (let dx = -SQUARE; dx <= SQUARE; dx += SQUARE) trodden[row + squareAt(hero.x + dx)] = stepCache.stamp;
    }
  }
}

const heroAround = (monster: Monster): boolean =>
  trodden[squareAt(monster.z) * SQUARES + squareAt(monster.x)] === stepCache.stamp;

function isPrey(monster: Monster, hero: Hero, zone: Zone | undefined): boolean {
  if (!validTarget(monster, hero)) return false;
  if (monster.el && !eliteMayFight(hero, monster.zone)) return false;
  const rival = monster.type === 'rival';
  if (!isRaider(monster) && !rival && headsHome(hero)) return false;
  const { goal } = hero;
  if (worldBossGroundMonster(monster) && !boundFor(hero, -2)) return false;
  if (monster.ag) return true;
  if (!rival && ((goal.k === 'tz' && goal.go) || goal.k === 'kup')) return false;
  if (boundFor(hero, monster.zone)) return true;
  if (zone?.belt !== undefined) return false;
  return hero.state !== 'moving' || hero.level < monster.level + RESPECT_LEVELS;
}

function sightOf(monster: Monster, def: MonsterDef): number {
  if (monster.ag || isRaider(monster)) return SIGHT.angry;
  if (def.aggro !== undefined) return def.aggro;
  if (monster.boss) return SIGHT.boss;
  return monster.type === 'rival' ? SIGHT.rival : SIGHT.plain;
}

/**
 * Before a gate that stands: whoever is behind it can't be chased. The old city's many heroes meet raiders in the gate itself;
 * if they had to come out one by one, more of them would fall.
 */
const isShutOut = (city: City, monster: Monster): boolean =>
  isRaider(monster) && isRealm(city) && hasWall(city) && !insideWalls(monster.x, monster.z);

const reachOf = (def: MonsterDef): number => def.range ?? def.r + 0.9;

function nearestPrey(city: City, monster: Monster, def: MonsterDef): Hero | null {
  const zone = cityZones(city)[monster.zone];
  const heroes = zone && monster.ag !== 2 ? crowdOf(city, monster.zone) : city.heroes;
  const sight = sightOf(monster, def);
  const shut = isShutOut(city, monster);
  const reach = reachOf(def);
  let least = sight * sight;
  let best: Hero | null = null;
  for (const hero of heroes) {
    const d2 = dist2(monster.x, monster.z, hero.x, hero.z);
    if (d2 > least || (best && d2 === least) || !isPrey(monster, hero, zone)) continue;
    if (shut && d2 > reach * reach && insideWalls(hero.x, hero.z)) continue;
    least = d2;
    best = hero;
  }
  if (!best || (monster.el && !partyCanEngage(city, best, monster))) return null;
  if (segmentBlocked(monster.x, monster.z, best.x, best.z, walkMode(monster))) return null;
  return best.party === undefined ? best : partyTarget(monster, best);
}

const isHunter = (monster: Monster, def: MonsterDef): boolean =>
  !monster.peace && !def.calm && monster.type !== 'turtle';

function lookForPrey(city: City, monster: Monster, def: MonsterDef): void {
  if (!isHunter(monster, def)) return;
  const hero = nearestPrey(city, monster, def);
  if (!hero) return;
  monster.target = hero.id;
  if (monster.ag === 2) {
    monster.tx = monster.x;
    monster.tz = monster.z;
  }
  if (def.aggro === undefined || monster.wx === undefined) return;
  monster.atkCd = Math.max(monster.atkCd, AGGRO_FIRST_STRIKE);
  const hunts = hero.state === 'hunting' && hero.zone === monster.zone;
  if (hunts && hero.trait !== 'brave' && scaredOf(city, hero, monster)) flee(city, hero);
}

// Keeping it

function strayed(city: City, monster: Monster, hero: Hero): boolean {
  if (monster.ag === 2) {
    return !insideWalls(monster.x, monster.z) && dist2(monster.x, monster.z, monster.tx, monster.tz) > HORDE_LEASH2;
  }
  const zone = cityZones(city)[monster.zone];
  if (!zone) return false;
  const homebound = headsHome(hero);
  if (zone.front?.sky) {
    const leash = homebound ? SKY_LEASH_IDLE : SKY_LEASH;
    if (dist2(monster.x, monster.z, monster.hx, monster.hz) > leash * leash) return true;
  }
  let leash: number = LEASH.plain;
  if (monster.type === 'rival') leash = LEASH.rival;
  else if (homebound) leash = LEASH.homebound;
  else if (monster.ag) leash = LEASH.aggressive;
  return zoneDist(zone, monster.x, monster.z) > leash;
}

/** The hero it fights, when it may go on. */
function keepTarget(city: City, monster: Monster): Hero | null {
  if (monster.target < 0) return null;
  let hero = heroById.get(monster.target);
  const lost =
    !hero ||
    !validTarget(monster, hero) ||
    (monster.el && !eliteMayFight(hero, monster.zone)) ||
    (monster.type === 'turtle' && dist2(monster.x, monster.z, hero.x, hero.z) > TURTLE_REACH2);
  if (!hero || lost) {
    monster.target = -1;
    return null;
  }
  if (hero.party !== undefined && (stepCache.tickIndex + monster.id) % 3 === 1) {
    hero = partyTarget(monster, hero);
    monster.target = hero.id;
  }
  if (!strayed(city, monster, hero)) return hero;
  monster.target = -1;
  if (monster.ag !== 2) {
    monster.tx = monster.hx;
    monster.tz = monster.hz;
  }
  return null;
}

// Heavy blows

function countStrike(monster: Monster, heavy: boolean): void {
  if (heavy) monster.hv = 0;
  else if (MONSTERS[monster.type]?.slam) monster.hv = (monster.hv ?? 0) + 1;
}

/** It takes a hero's breath away. */
function heavyStrikeEffect(hero: Hero): void {
  hero.stun = Math.max(hero.stun ?? 0, SLAM_STUN);
}

// Damage

/** A shaman's ward takes its part of the blow; against a boss it counts as his own deed. */
function guarded(monster: Monster, hero: Hero, damage: number): number {
  const aura = auraOf(hero);
  if (!aura?.sham || aura.dr >= 1) return damage;
  const { id, rank } = aura.sham;
  if (monster.boss && monster.dmgBy) monster.dmgBy[id] = (monster.dmgBy[id] ?? 0) + damage * (1 - aura.dr);
  return damage * aura.dr * (monster.el && (rank ?? 0) >= 2 ? SHAMAN_ELITE_GUARD : 1);
}

function strikeDamage(city: City, monster: Monster, hero: Hero): number {
  let damage = monsterBlow(city, monster) * randRange(city, 0.85, 1.15) * heroHitTakenMul(city, hero);
  if (monster.type === 'rival') damage *= lordPower(city, monster.lord ?? 0);
  if (monster.boss && worldBossGroundMonster(monster)) {
    damage *= worldBossHit(city, monster) / monsterHit(monster.type, monster.level);
  }
  if (monster.zone === DEPTHS) damage *= depthsHitMul(hero);
  return guarded(monster, hero, damage);
}

function showHeroHit(hero: Hero, amount: number): void {
  if (!effectsShown()) return;
  pushEvent({ t: 'hit', x: hero.x, z: hero.z, y: 1.7, amount: Math.round(amount), crit: false, onHero: true });
}

/** A mercenary who is still on his feet takes hits for his hero. */
export function mercCanShield(city: City, hero: Hero): boolean {
  const { merc } = hero;
  return merc !== undefined && merc.end > city.time && merc.hp > 0;
}

function shielded(city: City, hero: Hero, damage: number): number {
  if (!hero.merc || !mercCanShield(city, hero)) return damage;
  const part = damage * MERC_HIT_SHARE;
  hero.merc.hp -= part;
  if (hero.merc.hp <= 0) mercFalls(city, hero);
  return damage - part;
}

/** A great priest can raise one companion on each of the party's trips. */
function reviveByPriest(city: City, hero: Hero): boolean {
  const party = partyOf(hero);
  if (!party || party.z === undefined || party.rv) return false;
  for (const id of party.ids) {
    const priest = heroById.get(id);
    if (!priest || priest === hero || priest.state !== 'hunting' || priest.zone !== party.z) continue;
    if ((priest.rank ?? 0) < 2 || CLASS_BY_ID[priest.cls]?.role !== 'heal') continue;
    if (dist2(priest.x, priest.z, hero.x, hero.z) > PRIEST_REACH2) continue;
    party.rv = 1;
    const { x, z } = hero;
    hero.hp = heroMaxHp(city, hero) * REVIVE_HP_SHARE;
    const by = priest.id;
    pushEvent({ t: 'atk', kind: 'heal', by, x: priest.x, z: priest.z, y: 1.1, tx: x, tz: z, color: PRIEST_COLOR });
    pushEvent({ t: 'heal', x, z, amount: Math.round(hero.hp) });
    pushEvent({ t: 'revive', id: hero.id, x, z });
    heroNote(city, hero, said('party.note.raised', { name: priest.name }));
    heroNote(city, priest, said('party.note.raiser', { name: hero.name }));
    pushLog(city, line('party.log.raised', { priest: priest.name, name: hero.name }), 'hero');
    return true;
  }
  return false;
}

/** An elite's blow also hurts one companion who stands close. */
function eliteSplash(city: City, elite: Monster, struck: Hero, damage: number): void {
  const party = partyOf(struck);
  if (!party) return;
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (!hero || hero === struck || hero.state !== 'hunting' || hero.zone !== elite.zone) continue;
    if (dist2(hero.x, hero.z, struck.x, struck.z) > ELITE_SPLASH_R * ELITE_SPLASH_R) continue;
    const part = damage * ELITE_SPLASH_SHARE;
    hero.hp -= mechAbsorb(city, hero, part);
    showHeroHit(hero, part);
    if (hero.hp <= 0 && !reviveByPriest(city, hero)) heroDied(city, hero, elite);
    return;
  }
}

// One strike

function showStrike(monster: Monster, def: MonsterDef, hero: Hero, heavy: boolean): void {
  if (!effectsShown()) return;
  const { x, z } = monster;
  const y = 0.8 + (def.fly ?? 0);
  pushEvent({ t: 'atk', kind: 'monster', x, z, y, tx: hero.x, tz: hero.z, color: def.color, hv: heavy });
}

/** False when the fight is over: the hero fell or fled, or the monster went up in smoke. */
function strike(city: City, monster: Monster, def: MonsterDef, hero: Hero): boolean {
  const hurry = worldBossGroundMonster(monster) && monster.boss && city.worldBoss.enraged ? ENRAGED_GAP : 1;
  monster.atkCd += MONSTER_STRIKE_GAP * randRange(city, 0.9, 1.1) * hurry;
  const heavy = heavyStrike(monster);
  countStrike(monster, heavy);
  showStrike(monster, def, hero, heavy);
  if (rand(city) < GHOST_DODGE && heroClass(hero)?.body === 'ghost') return true;

  const blow = strikeDamage(city, monster, hero);
  if (monster.el) eliteSplash(city, monster, hero, blow);
  const damage = shielded(city, hero, blow);
  hero.hp -= mechAbsorb(city, hero, damage);
  answerAttack(hero, monster);
  showHeroHit(hero, damage);

  if (hero.hp <= 0) {
    if (reviveByPriest(city, hero)) return true;
    heroDied(city, hero, monster);
    return false;
  }
  if (heavy) heavyStrikeEffect(hero);
  if (givesUp(city, monster, hero)) {
    flee(city, hero);
    return false;
  }
  if (monster.type !== 'exploder' || monster.boss) return true;
  monster.hp = 0;
  pushEvent({ t: 'kill', x: monster.x, z: monster.z, type: monster.type, boss: false });
  return false;
}

function fight(city: City, monster: Monster, def: MonsterDef, hero: Hero, dt: number): void {
  const reach = reachOf(def);
  const d = dist(monster.x, monster.z, hero.x, hero.z);
  if (d > reach) {
    stepToward(monster, hero.x, hero.z, Math.min(monsterSpeed(city, monster, def) * dt, d - 0.9 * reach));
    monster.atkCd = Math.max(0, monster.atkCd);
    return;
  }
  facePoint(monster, hero.x, hero.z);
  while (monster.atkCd <= 0 && hero.state !== 'dead') {
    if (strike(city, monster, def, hero)) continue;
    monster.target = -1;
    return;
  }
}

/** The blow of a world boss's cast on one hero; true when he died of it. */
export function worldBossCastHit(city: City, boss: Monster, hero: Hero, force: number): boolean {
  const base = worldBossHit(city, boss);
  const blow = base * force * randRange(city, 0.85, 1.15) * heroHitTakenMul(city, hero) * monsterHitCityMul(city);
  const damage = guarded(boss, hero, blow);
  hero.hp -= mechAbsorb(city, hero, damage);
  showHeroHit(hero, damage);
  if (hero.hp <= 0) {
    if (reviveByPriest(city, hero)) return false;
    heroDied(city, hero, boss);
    return true;
  }
  if (hero.state === 'hunting' && hero.potions <= 0 && hero.hp < FLEE_BLOWS.worldBoss * base) {
    flee(city, hero);
    if (boss.target === hero.id) boss.target = -1;
  }
  return false;
}

// The step

/** True while a stun or a great cast holds it in place. */
function heldInPlace(city: City, monster: Monster, dt: number): boolean {
  monster.atkCd = Math.max(monster.atkCd - dt, -dt);
  if (monster.stun !== undefined) {
    monster.stun -= dt;
    if (monster.stun > 0) {
      monster.atkCd = Math.max(0, monster.atkCd);
      return true;
    }
    monster.stun = undefined;
  }
  const { cast, id } = city.worldBoss;
  if (!cast || id !== monster.id || !worldBossGroundMonster(monster)) return false;
  facePoint(monster, cast.ax, cast.az);
  monster.atkCd = Math.max(0, monster.atkCd);
  return true;
}

/** A boss that the heroes have let go of is as strong as ever soon after: the lord hears of it while it heals. */
function tellRecovery(city: City, boss: Monster, before: number): void {
  const hurt = HURT * boss.maxHp;
  if (before >= hurt || boss.hp < hurt || !weHurt(city, boss)) return;
  const zone = cityZones(city)[boss.zone];
  if (zone) pushLog(city, line('sim.log.bossHeals', { boss: bossCalled(city, boss), zone: called(zone) }), 'boss');
}

function recover(city: City, monster: Monster, dt: number): void {
  const before = monster.hp;
  if (before < monster.maxHp) monster.hp = Math.min(monster.maxHp, before + monster.maxHp * HEAL_SHARE * dt);
  if (monster.boss) tellRecovery(city, monster, before);
  if (monster.zh === undefined || monster.hp < monster.maxHp) return;
  monster.maxHp = monster.zh;
  monster.hp = monster.zh;
  monster.zh = undefined;
  monster.zf = undefined;
}

/** A rival lord's fighter hunts monsters, too. */
function hasPrey({ prey }: Monster): boolean {
  return prey !== undefined && (monsterById.get(prey)?.hp ?? 0) > 0;
}

/** What it does without a hero to fight. */
function idle(city: City, monster: Monster, def: MonsterDef, dt: number): void {
  if (monster.ag === 2) hordeMonsterStep(city, monster, dt, monsterSpeed(city, monster, def));
  else if (isRaider(monster)) raiderStep(city, monster, dt, monsterSpeed(city, monster, def));
  else if (worldBossGroundMonster(monster)) {
    monster.atkCd = Math.max(0, monster.atkCd);
    if (monster.x === monster.hx && monster.z === monster.hz) return;
    walkToward(monster, monster.hx, monster.hz, monsterSpeed(city, monster, def) * dt);
  } else {
    if (monster.type === 'rival' && monster.zone >= 0) {
      rivalStep(city, monster, dt);
      if (monster.target >= 0 || hasPrey(monster)) return;
    }
    wander(city, monster, monsterSpeed(city, monster, def), dt);
    recover(city, monster, dt);
  }
}

const searchesNow = (monster: Monster): boolean => isRaider(monster) || (stepCache.tickIndex + monster.id) % TURN === 0;

export function updateMonster(city: City, monster: Monster, dt: number): void {
  const def = MONSTERS[monster.type];
  if (monster.hp <= 0 || monster.type === 'lair' || !def) return;
  if (lifeEnds(city, monster, dt) || timeUp(city, monster, def, dt) || heldInPlace(city, monster, dt)) return;
  const fought = monster.target >= 0;
  let hero = keepTarget(city, monster);
  if (!hero && searchesNow(monster)) {
    lookForPrey(city, monster, def);
    hero = monster.target < 0 ? null : (heroById.get(monster.target) ?? null);
  }
  if (hero) {
    const reach = reachOf(def);
    const away = dist2(monster.x, monster.z, hero.x, hero.z) > reach * reach;
    const shut = away && insideWalls(hero.x, hero.z) && isShutOut(city, monster);
    if (!away || !(shut || segmentBlocked(monster.x, monster.z, hero.x, hero.z, walkMode(monster)))) {
      fight(city, monster, def, hero, dt);
      return;
    }
    monster.target = -1;
  }
  if (fought) setOut(monster);
  idle(city, monster, def, dt);
}

// All of them

/**
 * Whoever lives in a zone and has nobody to fight needs a step only on every fourth, as long as four; his turn is also
 * when he looks around for prey. That is nearly all of them nearly all the time.
 */
const TURN = 4;
const livesInTurns = (monster: Monster): boolean =>
  monster.target < 0 && monster.zone >= 0 && monster.ag !== 2 && monster.type !== 'rival';

/** Nothing ails it, and it isn't one of those who come and go. */
function atEase(monster: Monster): boolean {
  return (
    monster.hp === monster.maxHp &&
    monster.atkCd <= 0 &&
    monster.life === undefined &&
    monster.stun === undefined &&
    monster.sl === undefined &&
    monster.zh === undefined &&
    monster.type !== 'lair'
  );
}

/** A step of a monster that lives in turns, when it is its turn. */
function takeTurn(city: City, monster: Monster, kind: MonsterDef | undefined, dt: number): void {
  if (!kind || !cityZones(city)[monster.zone] || !atEase(monster)) {
    updateMonster(city, monster, dt);
    return;
  }
  if (heroAround(monster) || sightOf(monster, kind) > SQUARE) lookForPrey(city, monster, kind);
  if (monster.target < 0) wander(city, monster, kind.speed * MONSTER_SPEED_UNIT, dt);
}

/** One step of every monster. */
export function monstersStep(city: City, dt: number): void {
  const { monsters } = city;
  const { tickIndex } = stepCache;
  const roster = monsterRoster(city);
  const { ids, kinds, awake, later } = roster;
  markHeroes(city);
  for (let i = 0; i < monsters.length; i++) {
    const id = ids[i] as number;
    const turn = (tickIndex + id) % TURN === 0;
    if (!turn && awake[id % MARKS] === 0) continue;
    const monster = monsters[i] as Monster;
    if (!livesInTurns(monster)) updateMonster(city, monster, dt);
    else if (turn) takeTurn(city, monster, kinds[i], TURN * dt);
    if (!livesInTurns(monster)) later[id % MARKS] = 1;
  }
  endTurns(roster);
}
