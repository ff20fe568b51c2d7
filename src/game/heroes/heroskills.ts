/*
 * Chooses, winds up and lands the skills of heroes. trySkills takes the first ready skill that is
 * worth it, sets its next ready time at once, and either lands it or, if it has a wind-up, notes
 * slot, end time and target on the hero. On later ticks windUpStep holds him until that time and
 * then lands the skill, unless cancelWindUp has cleared the notes. castSkill works out one base
 * damage for all targets, deals the blows and then hands out healing, guard and rage. Ready times
 * and effects are stored as moments of city time, so nothing has to count them down.
 */
import { abilityAtk } from '../../core/formulas/heropower';
import { dist2 } from '../../core/math';
import { randRange } from '../../core/rand';
import { buildingLevel } from '../../core/state/city';
import { MONSTERS } from '../../core/tables/monsters';
import {
  BOSS_STUN_SHARE,
  SKILL_BY_ID,
  SKILL_DMG_MUL,
  SKILL_EFFECT_MUL,
  type Skill,
  skillCooldown,
  skillPow,
} from '../../core/tables/skills';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { bodyWithin, damageMonster, effectMul, showHit } from '../hunt/damage';
import { killMonster } from '../hunt/loot';
import { fullHealth } from '../hunt/odds';
import { pushEvent } from '../step/events';
import { huntersIn, monsterById, monstersIn, rouse } from '../step/fieldlists';
import { heroById } from '../step/stepcache';
import { auraOf, fieldParty } from './auras';

/** When heroes use what the Skill School taught them, and what it does. */

/** The place that stands for the ancient skill in `skW`. */
const ANCIENT_SLOT = 9;
/**
 * Limits the extra targets of a volley; the monster it was aimed at is struck even beyond this.
 */
export const VOLLEY_REACH = 11;

// When

function monstersNear(city: City, hero: Hero, radius: number): number {
  let count = 0;
  for (const monster of monstersIn(city, hero.zone)) {
    if (monster.hp > 0 && !monster.peace && dist2(monster.x, monster.z, hero.x, hero.z) <= radius * radius) count++;
  }
  return count;
}

const isNear = (hero: Hero, other: Hero, reach: number): boolean =>
  other.state === 'hunting' && other.zone === hero.zone && dist2(other.x, other.z, hero.x, hero.z) <= reach * reach;

/**
 * Leaves out the caster, whose own wounds skillTriggers weighs by a milder limit.
 */
function someoneHurt(city: City, hero: Hero, reach: number): boolean {
  for (const other of huntersIn(city, hero.zone)) {
    if (other !== hero && isNear(hero, other, reach) && other.hp < 0.5 * fullHealth(city, other)) return true;
  }
  return false;
}

/**
 * The hero isn't skipped in the count, so if the party lists him, one companion in his zone is
 * enough.
 */
function partyPresent(hero: Hero): boolean {
  const party = fieldParty(hero);
  if (!party) return false;
  let present = 0;
  for (const id of party.ids) {
    const member = heroById.get(id);
    if (member?.state === 'hunting' && member.zone === hero.zone) present++;
  }
  return present > 1;
}

/** Whether a ready skill is worth casting now. */
export function skillTriggers(city: City, hero: Hero, monster: Monster, maxHp: number, skill: Skill): boolean {
  if (skill.k === 'strike' || skill.k === 'volley') return true;
  if (skill.k === 'nova') {
    const r = skill.r ?? 0;
    if (monster.boss) {
      // The boss's body radius is added, so touching its edge will do: radius 3 and body 0.5 reach
      // 3.5.
      const reach = r + (MONSTERS[monster.type]?.r ?? 0.5);
      if (dist2(monster.x, monster.z, hero.x, hero.z) <= reach * reach) return true;
    }
    // A boss out of reach also ends up here, and two other monsters close by still justify the
    // cast.
    return monstersNear(city, hero, r + 0.5) >= 2;
  }
  if (skill.heal && hero.hp < 0.65 * maxHp) return true;
  if (skill.rage && (monster.boss || hero.hp < 0.8 * maxHp)) return true;
  if (!skill.ally) return false;
  // Only skills that reach allies come this far; a boss or a companion makes guard or rage
  // worthwhile even for an unhurt caster.
  if ((skill.guard || skill.rage) && (monster.boss || partyPresent(hero))) return true;
  return skill.heal !== undefined && someoneHurt(city, hero, skill.ally);
}

/**
 * Without a wind-up the skill lands within this call. Otherwise the hero keeps the monster's id,
 * not the monster, since it may be gone by the end.
 */
function startSkill(city: City, hero: Hero, monster: Monster, skill: Skill, slot: number): void {
  if (!skill.w) {
    castSkill(city, hero, monster, skill);
    return;
  }
  hero.skW = slot;
  hero.skA = city.time + skill.w;
  hero.skM = monster.id;
  const { id, x, z } = hero;
  pushEvent({ t: 'skillW', id, sk: skill.id, x, z, tx: monster.x, tz: monster.z, w: skill.w });
}

/**
 * The cooldown begins after the wind-up. At time 100, with a wind-up of 2 and a cooldown of 10,
 * the skill is ready between 112 and 113.5.
 */
const readyAgain = (city: City, skill: Skill): number =>
  city.time + (skill.w ?? 0) + skillCooldown(skill) * randRange(city, 1, 1.15);

/**
 * Missing slots are filled with 0, which counts as ready: setting slot 2 on an empty list gives
 * [0, 0, time].
 */
function setReady(hero: Hero, slot: number, time: number): void {
  if (slot === ANCIENT_SLOT) {
    hero.anT = time;
    return;
  }
  hero.skT ??= [];
  while (hero.skT.length <= slot) hero.skT.push(0);
  hero.skT[slot] = time;
}

/** Casts the ancient skill or else the first learned one that is ready and worth it. */
export function trySkills(city: City, hero: Hero, monster: Monster, maxHp: number): void {
  const ancient = hero.an ? SKILL_BY_ID[hero.an] : undefined;
  if (ancient && (hero.anT ?? 0) <= city.time && skillTriggers(city, hero, monster, maxHp, ancient)) {
    // Set before the skill starts, so one that is broken off or loses its target still has to cool
    // down.
    setReady(hero, ANCIENT_SLOT, readyAgain(city, ancient));
    startSkill(city, hero, monster, ancient, ANCIENT_SLOT);
    return;
  }
  if (!hero.sk) return;
  // The order of learning is the order of preference, and one call starts at most one skill.
  for (let slot = 0; slot < hero.sk.length; slot++) {
    if ((hero.skT?.[slot] ?? 0) > city.time) continue;
    const skill = SKILL_BY_ID[hero.sk[slot] ?? ''];
    if (!skill || !skillTriggers(city, hero, monster, maxHp, skill)) continue;
    setReady(hero, slot, readyAgain(city, skill));
    startSkill(city, hero, monster, skill, slot);
    return;
  }
}

// Wind-ups

function clearWindUp(hero: Hero): void {
  hero.skW = undefined;
  hero.skA = undefined;
  hero.skM = undefined;
}

/** Ends a wind-up without a cast; the skill is not ready again before the given time. */
export function cancelWindUp(hero: Hero, restart?: number): void {
  if (restart !== undefined && hero.skW !== undefined) {
    // The later time wins: with a restart at 103, a skill that was due at 112 stays at 112, while
    // one due at 101 waits until 103.
    const ready = hero.skW === ANCIENT_SLOT ? hero.anT : hero.skT?.[hero.skW];
    setReady(hero, hero.skW, Math.max(restart, ready ?? 0));
  }
  clearWindUp(hero);
}

/** While a skill winds up its caster stands still; true while that takes his tick. */
export function windUpStep(city: City, hero: Hero): boolean {
  if (hero.skA === undefined) return false;
  if (city.time < hero.skA) return true;
  const id = hero.skW === ANCIENT_SLOT ? hero.an : hero.sk?.[hero.skW ?? -1];
  const skill = SKILL_BY_ID[id ?? ''];
  const monster = monsterById.get(hero.skM ?? -1);
  // Cleared whether or not the target still lives. If it has died or vanished the skill is lost,
  // and the tick is spent all the same.
  clearWindUp(hero);
  if (skill && monster && monster.hp > 0) castSkill(city, hero, monster, skill);
  return true;
}

// What

/** A blow of a skill or combo on one monster, with all that comes of it. */
export function skillHit(city: City, hero: Hero, monster: Monster, amount: number, stun = 0): void {
  const dealt = damageMonster(city, hero, monster, amount);
  if (stun > 0 && monster.zone !== ALTAR) {
    // Stuns don't add up: the longer of the old and the new one counts, and a boss takes just a
    // share of the new.
    monster.stun = Math.max(monster.stun ?? 0, stun * (monster.boss ? BOSS_STUN_SHARE : 1));
  }
  showHit(monster, 1.2, dealt, true);
  if (monster.hp <= 0) killMonster(city, monster, hero);
}

function strike(city: City, hero: Hero, monster: Monster, skill: Skill, base: number): void {
  // Checked again for each blow, because an earlier one of the same skill may have changed the
  // field.
  if (monster.hp <= 0 || monster.peace) return;
  // Ordinary skills vary by a tenth either way; with luck the two rolls multiply, from 0.27 up to
  // 2.2.
  const chance = randRange(city, 0.9, 1.1) * (skill.luck ? randRange(city, 0.3, 2) : 1);
  if (skill.taunt && monster.type !== 'lair') {
    monster.target = hero.id;
    rouse(monster);
  }
  skillHit(city, hero, monster, base * (skill.mul ?? 0) * chance * effectMul(city, hero), skill.stun);
}

function strikeAround(city: City, hero: Hero, x: number, z: number, skill: Skill, base: number): void {
  for (const monster of monstersIn(city, hero.zone)) {
    if (monster.hp > 0 && bodyWithin(monster, x, z, skill.r ?? 0)) strike(city, hero, monster, skill, base);
  }
}

/** Reused by every volley: its targets, nearest first, and how far off they stand. */
const aims: Monster[] = [];
/**
 * Runs parallel to aims, so both must be changed at the same index.
 */
const aimDist: number[] = [];

/**
 * Inserts by distance and cuts the list to the cap. With cap 2 and squared distances 4 and 9, a
 * monster at 6 goes between them and the one at 9 drops out. On a tie the earlier one stays ahead.
 */
function aimAt(monster: Monster, d2: number, cap: number): void {
  let place = aims.length;
  while (place > 0 && (aimDist[place - 1] ?? 0) > d2) place--;
  if (place >= cap) return;
  aims.splice(place, 0, monster);
  aimDist.splice(place, 0, d2);
  if (aims.length > cap) {
    aims.length = cap;
    aimDist.length = cap;
  }
}

function volley(city: City, hero: Hero, target: Monster, skill: Skill, base: number): void {
  const cap = skill.n ?? 1;
  aims.length = 0;
  aimDist.length = 0;
  for (const monster of monstersIn(city, hero.zone)) {
    if (monster.hp <= 0 || monster.peace) continue;
    const d2 = dist2(monster.x, monster.z, hero.x, hero.z);
    if (d2 < VOLLEY_REACH * VOLLEY_REACH) aimAt(monster, d2, cap);
  }
  // The chosen target must be hit even if nearer monsters filled the list, so it replaces the
  // farthest and goes first. The distances are no longer in step after this, but the next volley
  // empties them before use.
  if (!aims.includes(target)) {
    if (aims.length >= cap) aims.pop();
    aims.unshift(target);
  }
  for (const monster of aims) strike(city, hero, monster, skill, base);
  // Lets go of the monsters, which this shared list would otherwise keep alive until the next
  // volley.
  aims.length = 0;
}

/** A stronger effect, or any after the old one has run out, takes its place; time only ever grows. */
export function giveGuard(city: City, hero: Hero, factor: number, seconds: number): void {
  // A lower factor is the stronger guard. If 0.7 runs until 110 and 0.8 for 20 seconds comes at
  // time 100, the factor stays 0.7 and the end moves to 120.
  if ((hero.gU ?? 0) <= city.time || factor < (hero.gF ?? 1)) hero.gF = factor;
  hero.gU = Math.max(hero.gU ?? 0, city.time + seconds);
}

/**
 * Works like giveGuard, except that here the larger share is the stronger one.
 */
export function giveRage(city: City, hero: Hero, share: number, seconds: number): void {
  if ((hero.rU ?? 0) <= city.time || share > (hero.rA ?? 0)) hero.rA = share;
  hero.rU = Math.max(hero.rU ?? 0, city.time + seconds);
}

function bless(city: City, hero: Hero, skill: Skill): void {
  if (skill.heal) {
    const max = fullHealth(city, hero);
    // Capped at the missing health, so an unhurt hero gets neither healing nor a heal event.
    const amount = Math.min(max - hero.hp, max * skill.heal * SKILL_EFFECT_MUL);
    if (amount > 0) {
      hero.hp += amount;
      pushEvent({ t: 'heal', x: hero.x, z: hero.z, amount: Math.round(amount) });
    }
  }
  // The general effect multiplier stretches the duration here and leaves the strength as it is.
  if (skill.guard) giveGuard(city, hero, skill.guard, (skill.gt ?? 0) * SKILL_EFFECT_MUL);
  if (skill.rage) giveRage(city, hero, skill.rage, (skill.rt ?? 0) * SKILL_EFFECT_MUL);
}

/** Lands a skill now. */
export function castSkill(city: City, hero: Hero, monster: Monster, skill: Skill): void {
  const school = skillPow(buildingLevel(city, 'school'));
  const base = abilityAtk(city, hero) * SKILL_DMG_MUL * SKILL_EFFECT_MUL * school * (auraOf(hero)?.atk ?? 1);
  const aimed = skill.k === 'strike' || skill.k === 'volley';
  // Read before the blows, which may kill the monster; a nova or a pure blessing points at the
  // caster himself.
  const tx = aimed ? monster.x : hero.x;
  const tz = aimed ? monster.z : hero.z;
  if (skill.k === 'volley') volley(city, hero, monster, skill, base);
  else if (skill.k === 'nova') strikeAround(city, hero, hero.x, hero.z, skill, base);
  else if (skill.k === 'strike') {
    if (skill.r) strikeAround(city, hero, monster.x, monster.z, skill, base);
    else strike(city, hero, monster, skill, base);
  }
  if (skill.heal || skill.guard || skill.rage) {
    bless(city, hero, skill);
    if (skill.ally) {
      // The reach is measured from the caster, and each ally is healed by a share of his own full
      // health, not the caster's.
      for (const other of huntersIn(city, hero.zone)) {
        if (other !== hero && isNear(hero, other, skill.ally)) bless(city, other, skill);
      }
    }
  }
  pushEvent({ t: 'skill', id: hero.id, sk: skill.id, x: hero.x, z: hero.z, tx, tz });
}
