import { hasSpaceTech } from '../../core/formulas/cityrules';
import { killGoldRef } from '../../core/formulas/formulas';
import { dist2 } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { heroAtk } from '../../core/state/hero';
import { type AttackStyle, type HeroClass, heroClass } from '../../core/tables/classes';
import { DRONE_SHOT_COLOR, LONG_REACH, PARTY_ENGAGE_MIN, staminaAtkMul } from '../../core/tables/tuning';
import { cityZones, HORDE_LINE, sharedKind } from '../../core/tables/zones';
import type { City, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { type Aura, auraOf, fieldParty, partyAura } from '../heroes/auras';
import { mechAttack } from '../heroes/mechfight';
import { hasMech } from '../heroes/mechstate';
import { insideWalls } from '../land/obstacles';
import { effectsShown, pushEvent } from '../step/events';
import { huntersIn, monsterById, monstersIn } from '../step/fieldlists';
import { heroById, stepCache } from '../step/stepcache';
import { bodyWithin, credit, damageMonster, effectMul, showHit } from './damage';
import { killMonster } from './loot';
import {
  bossThreat,
  bountyTempts,
  crowdFactor,
  fullHealth,
  healPower,
  heldByCall,
  heroVsMonster,
  joinsBossCrowd,
  levelSlack,
} from './odds';
import { eliteMayFight } from './targets';
import { daresBeast, scaredOf } from './together';

/** Whom a hero fights, and what one blow of his does. */

/** Heroes in robots strike from farther with the technology for it. */
export function heroReach(city: City, hero: Hero): number {
  const range = heroClass(hero)?.range ?? 1.9;
  return hero.mech && hasMech(city, hero) && hasSpaceTech(city, 'reach') ? range * LONG_REACH : range;
}

// Groups

let judgedStamp = -1;
const crowdPowers = new Map<number, number>();
const partyPowers = new Map<number, number>();

function startJudging(): void {
  if (judgedStamp === stepCache.stamp) return;
  judgedStamp = stepCache.stamp;
  crowdPowers.clear();
  partyPowers.clear();
}

const auraGain = (aura: Aura | undefined): number => (aura ? (aura.atk * aura.haste) / aura.dr : 1);

/** Metres within which those who hunt near a boss stand by each other. */
const CROWD_REACH = 60;

/** Whether the hero would take part against this boss, or fights him already. */
function countsInCrowd(hero: Hero, boss: Monster, reach: number): boolean {
  if (hero.state !== 'hunting' || hero.zone !== boss.zone) return false;
  if (hero.target === boss.id) return true;
  if (dist2(hero.x, hero.z, boss.x, boss.z) > reach * reach) return false;
  const other = hero.target < 0 ? undefined : monsterById.get(hero.target);
  return !(other?.boss && other.hp > 0);
}

function workOutCrowd(city: City, boss: Monster, reach: number): number {
  let sum = 0;
  let healing = 0;
  let guard = 1;
  for (const hero of huntersIn(city, boss.zone)) {
    if (!countsInCrowd(hero, boss, reach) || hero.hp < 0.5 * fullHealth(city, hero)) continue;
    const ratio = heroVsMonster(city, hero, boss);
    if (!joinsBossCrowd(hero, ratio)) continue;
    const aura = auraOf(hero);
    sum += Math.sqrt(ratio * auraGain(aura));
    if (aura && aura.dr < guard) guard = aura.dr;
    if (heroClass(hero)?.role === 'heal') healing += healPower(fieldParty(hero) !== undefined);
  }
  return sum * sum * crowdFactor(bossThreat(boss) * guard, healing);
}

/** The odds of all heroes around against the boss: from 1 on, they dare it together. */
export function bossCrowdPower(city: City, boss: Monster): number {
  startJudging();
  let power = crowdPowers.get(boss.id);
  if (power === undefined) {
    power = workOutCrowd(city, boss, CROWD_REACH);
    crowdPowers.set(boss.id, power);
  }
  return power;
}

/** The same of all who hunt on his ground, however far from him. */
export const groundPower = (city: City, boss: Monster): number => workOutCrowd(city, boss, Number.POSITIVE_INFINITY);

function workOutParty(city: City, party: Party, elite: Monster): number {
  let sum = 0;
  let healing = 0;
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (hero?.state !== 'hunting' || hero.zone !== elite.zone || hero.hp < 0.4 * fullHealth(city, hero)) continue;
    sum += Math.sqrt(heroVsMonster(city, hero, elite));
    if (heroClass(hero)?.role === 'heal') healing += healPower(true);
  }
  const aura = partyAura(party);
  return sum * sum * auraGain(aura) * crowdFactor(bossThreat(elite) * (aura?.dr ?? 1), healing);
}

/** Elites are for parties on a trip: whether the hero's is up to this one, or already in the fight. */
export function partyCanEngage(city: City, hero: Hero, elite: Monster): boolean {
  if (!eliteMayFight(hero, elite.zone)) return false;
  const party = fieldParty(hero);
  if (!party) return false;
  if (elite.target >= 0 && heroById.get(elite.target)?.party === party.id) return true;
  startJudging();
  let power = partyPowers.get(party.id);
  if (power === undefined) {
    power = workOutParty(city, party, elite);
    partyPowers.set(party.id, power);
  }
  return power >= PARTY_ENGAGE_MIN;
}

// The choice of a target

const REFUSED = Number.POSITIVE_INFINITY;

/** So many units of way nearer a monster seems for what it is or does; below 0 it seems farther. */
const PULL = {
  attacksHim: 8,
  attacksFriend: 6,
  /** One of a horde that is within the walls. */
  inCity: 30,
  /** It fights somebody, on a ground where other lords' heroes hunt or at the front in the sky. */
  onSharedGround: 6,
  onSkyFront: 14,
  /** A mark makes it weaker for a while. */
  marked: 6,
  elite: 10,
  lair: -4,
  lairWithBounty: 25,
  bossWithHelp: 12,
  bossAlone: 3,
  aboveHisLevel: -30,
} as const;

/** How much nearer a boss seems for being worth a fight; endlessly far when he isn't. */
function bossPull(city: City, hero: Hero, boss: Monster): number {
  const zone = city.zones[boss.zone];
  const ratio = heroVsMonster(city, hero, boss);
  let fighters = 0;
  for (const other of huntersIn(city, boss.zone)) if (other.target === boss.id) fighters++;
  const called = (zone?.help ?? 0) > city.time && zone?.helpBoss === boss.id && heldByCall(boss, ratio);
  const backed = joinsBossCrowd(hero, ratio) && bossCrowdPower(city, boss) >= 1;
  if (backed || called) return PULL.bossWithHelp;
  const bounty = zone?.bounty ?? 0;
  const daring = hero.trait === 'brave' || hero.trait === 'greedy';
  const fights =
    ratio * (1 + fighters) >= 1 ||
    (bounty > 0 && daring && bountyTempts(ratio, bounty, killGoldRef(boss.type, boss.level))) ||
    (fighters >= 2 && hero.trait !== 'cautious' && ratio > 0.2);
  if (!fights) return -REFUSED;
  return fighters > 0 ? PULL.bossWithHelp : PULL.bossAlone;
}

/** Whether a monster that isn't after the hero is too much for him. */
function tooStrong(city: City, hero: Hero, monster: Monster, sky: boolean, onFriend: boolean): boolean {
  if (monster.wx !== undefined) return !daresBeast(city, hero, monster, sky);
  return monster.level > 85 && !onFriend && scaredOf(city, hero, monster);
}

type TargetTest = (city: City, hero: Hero, monster: Monster) => boolean;

/**
 * The monster that the hero goes for. Each one on his ground is as far as the way to it, less what draws him there (`PULL`); the
 * nearest by that reckoning is his, unless it is too much for him. That question is costly, so only those hear it who would be
 * chosen.
 */
export function pickTarget(city: City, hero: Hero, skip?: TargetTest): Monster | null {
  const field = hero.zone;
  const contested = sharedKind(city, field) !== undefined;
  const sky = cityZones(city)[field]?.front?.sky === true;
  const topLevel = hero.level + levelSlack(hero);
  let best: Monster | null = null;
  let least = REFUSED;
  for (const monster of monstersIn(city, field)) {
    if (monster.hp <= 0 || monster.peace) continue;
    const onHim = monster.target === hero.id;
    const lair = monster.type === 'lair';
    let way = Math.sqrt(dist2(hero.x, hero.z, monster.x, monster.z));
    if (onHim && !lair) way -= PULL.attacksHim;
    const onFriend =
      hero.party !== undefined && monster.target >= 0 && heroById.get(monster.target)?.party === hero.party;
    if (field === HORDE_LINE && insideWalls(monster.x, monster.z)) way -= PULL.inCity;
    else if (contested && monster.target >= 0) way -= PULL.onSharedGround;
    else if (sky && monster.target >= 0) way -= PULL.onSkyFront;
    else if (onFriend) way -= PULL.attacksFriend;
    if (monster.vU !== undefined && monster.vU > city.time) way -= PULL.marked;

    let wary = false;
    if (field >= 0) {
      if (lair) way -= city.lair.bounty > 0 ? PULL.lairWithBounty : PULL.lair;
      else if (monster.boss) way -= bossPull(city, hero, monster);
      else if (monster.el) way -= PULL.elite;
      else if (!onHim) {
        wary = true;
        if (monster.wx === undefined && monster.level > topLevel) way -= PULL.aboveHisLevel;
      }
    }
    if (way >= least) continue;
    if (monster.el && !onHim && !partyCanEngage(city, hero, monster)) continue;
    if (wary && tooStrong(city, hero, monster, sky, onFriend)) continue;
    if (skip?.(city, hero, monster)) continue;
    least = way;
    best = monster;
  }
  return best;
}

// One attack

const MERC_COLOR = 0xb0a080;

function showAttack(
  { id, x, z }: Hero,
  monster: Monster,
  kind: AttackStyle,
  y: number,
  color: number,
  hired = false,
): void {
  if (effectsShown()) pushEvent({ t: 'atk', kind, by: id, hired, x, z, y, tx: monster.x, tz: monster.z, color });
}

function mercAttack(city: City, hero: Hero, monster: Monster, share: number, drone: boolean): void {
  const amount = damageMonster(city, hero, monster, heroAtk(city, hero) * share * randRange(city, 0.85, 1.15));
  if (drone) showAttack(hero, monster, 'ranged', 2.8, DRONE_SHOT_COLOR, true);
  else showAttack(hero, monster, 'melee', 0.9, MERC_COLOR, true);
  showHit(monster, 1.4, amount, false);
}

/** As far as an archer's arrow. */
const DRONE_RANGE = 7;

/** A drone doesn't wait for its hero to come near. */
export function droneFires(city: City, hero: Hero, monster: Monster): void {
  if (!hero.merc?.d || !bodyWithin(monster, hero.x, hero.z, DRONE_RANGE)) return;
  mercAttack(city, hero, monster, hero.merc.p, true);
  if (monster.hp <= 0) killMonster(city, monster, hero);
}

function splashAttack(
  city: City,
  hero: Hero,
  struck: Monster,
  splash: NonNullable<HeroClass['splash']>,
  factor: number,
): void {
  const elites = eliteMayFight(hero, struck.zone);
  let left = splash.n;
  for (const monster of monstersIn(city, struck.zone)) {
    if (left === 0) return;
    if (monster === struck || monster.hp <= 0 || monster.peace || (monster.el && !elites)) continue;
    if (!bodyWithin(monster, struck.x, struck.z, splash.r)) continue;
    left--;
    const blow = heroAtk(city, hero) * splash.f * randRange(city, 0.85, 1.15) * factor;
    showHit(monster, 1, damageMonster(city, hero, monster, blow), false);
    if (monster.hp <= 0) killMonster(city, monster, hero);
  }
}

/** One basic attack, with all that strikes along with it. */
export function heroAttack(city: City, hero: Hero, monster: Monster): void {
  const cls = heroClass(hero);
  const aura = auraOf(hero);
  const crit = rand(city) < (cls?.crit ?? 0);
  const form = (aura?.atk ?? 1) * staminaAtkMul(hero.st ?? 100, (hero.rs ?? 0) > city.time);
  const factor = effectMul(city, hero) * form;
  const blow = heroAtk(city, hero) * randRange(city, 0.85, 1.15) * (crit ? 2 : 1) * factor;
  const amount = damageMonster(city, hero, monster, blow);
  if (aura?.bard && aura.atk > 1) credit(monster, aura.bard, amount * (1 - 1 / aura.atk));
  showAttack(hero, monster, cls?.attack ?? 'melee', 0.9, cls?.color ?? 0xffffff);
  showHit(monster, 1, amount, crit);
  if (hero.merc && monster.hp > 0) mercAttack(city, hero, monster, hero.merc.p, hero.merc.d !== undefined);
  if (hero.mech && hasMech(city, hero)) mechAttack(city, hero, monster, form);
  if (cls?.splash) splashAttack(city, hero, monster, cls.splash, factor);
  if (monster.hp <= 0) killMonster(city, monster, hero);
}
