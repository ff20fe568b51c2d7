import { shellShare } from '../../core/formulas/cityrules';
import { heroHitTakenMul, MOON_HIT, monsterHitCityMul } from '../../core/formulas/formulas';
import { heroDps } from '../../core/formulas/heropower';
import { heroMaxHp } from '../../core/state/hero';
import { heroClass } from '../../core/tables/classes';
import { MONSTER_STRIKE_GAP, MONSTERS, monsterHit } from '../../core/tables/monsters';
import { AGGRO_DMG_MUL, type ByTrait, ELITE_DMG_MUL, SUPPORT_POWER_DIV } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { stepCache } from '../step/stepcache';

/**
 * What a hero thinks of a fight before he takes it. Two sides are even when what each deals times what each withstands
 * is the same; for a group, the roots of its members' shares add up, and the sum is squared.
 */

interface Form {
  hero: Hero;
  stamp: number;
  maxHp: number;
  might: number;
}

/** Reused from step to step; emptied when heroes long gone have piled up. */
const forms = new Map<number, Form>();
const FORMS_KEPT = 1000;

function takeForm(city: City, hero: Hero, form: Form): Form {
  form.hero = hero;
  form.stamp = stepCache.stamp;
  form.maxHp = heroMaxHp(city, hero);
  form.might = (heroDps(city, hero) * form.maxHp * (1 + shellShare(hero))) / heroHitTakenMul(city, hero);
  return form;
}

function formOf(city: City, hero: Hero): Form {
  const form = forms.get(hero.id);
  if (form) return form.hero === hero && form.stamp === stepCache.stamp ? form : takeForm(city, hero, form);
  if (forms.size >= FORMS_KEPT) forms.clear();
  const fresh = takeForm(city, hero, { hero, stamp: 0, maxHp: 0, might: 0 });
  forms.set(hero.id, fresh);
  return fresh;
}

/** `heroMaxHp`, worked out once a step. */
export const fullHealth = (city: City, hero: Hero): number => formOf(city, hero).maxHp;

/** What the hero deals times what he and his mech withstand, worked out once a step. */
export const heroMight = (city: City, hero: Hero): number => formOf(city, hero).might;

/** An ordinary strike of the monster, before chance and the struck hero's guard have their say. */
export function monsterBlow(city: City, monster: Monster): number {
  const { ag } = monster;
  const fury = ag ? AGGRO_DMG_MUL * (ag === 2 ? (monster.ax ?? 10) : 1) : 1;
  return (
    monsterHit(monster.type, monster.level) *
    monsterHitCityMul(city) *
    (cityZones(city)[monster.zone]?.hitX ?? 1) *
    (monster.moon ? MOON_HIT : 1) *
    (monster.el ? ELITE_DMG_MUL : 1) *
    (monster.rx ?? 1) *
    fury
  );
}

/** The hero's power against the monster as it stands now: 1 is an even fight, more is better. */
export function heroVsMonster(city: City, hero: Hero, monster: Monster): number {
  const foe = (Math.max(1, monster.hp) * monsterBlow(city, monster)) / MONSTER_STRIKE_GAP;
  return heroMight(city, hero) / Math.max(1e-9, foe);
}

// Bosses

/** The least share of an even fight with which a hero joins others against a boss. */
const BOSS_JOIN: ByTrait = { brave: 0.02, greedy: 0.03, normal: 0.04, loyal: 0.03, cautious: 0.08 };
const SUPPORT_BOSS_SHARE = SUPPORT_POWER_DIV;

export const isSupport = (hero: Hero): boolean => heroClass(hero)?.role !== undefined;

/** What he must be strong enough for to be of use in a crowd; those who heal and strengthen need less. */
export const bossJoin = (hero: Hero): number => BOSS_JOIN[hero.trait] * (isSupport(hero) ? SUPPORT_BOSS_SHARE : 1);
export const joinsBossCrowd = (hero: Hero, ratio: number): boolean => ratio >= bossJoin(hero);

/** A boss who slams strikes several at once: worse for a crowd, but a newcomer shares his blows with the rest. */
const SLAM_THREAT = 1.2;
export const bossThreat = (boss: Monster): number => (MONSTERS[boss.type]?.slam ? SLAM_THREAT : 1);

/** Turns the strength of a crowd into its odds, given the blows that get through and what its healers make good. */
export const crowdFactor = (threat: number, healing: number): number => (1 + healing) / Math.max(0.1, threat);

/** What one healer adds to the life of those around him; more for companions than for strangers. */
const HEAL_POWER = [0.15, 0.3] as const;
export const healPower = (inParty: boolean): number => HEAL_POWER[inParty ? 1 : 0];

const ANSWER_RATIO = 0.05;
const ANSWER_RATIO_CAUTIOUS = 0.3;

/** Whether he follows a call for help against the boss. */
export function answersCall(hero: Hero, boss: Monster, ratio: number): boolean {
  return ratio * bossThreat(boss) >= (hero.trait === 'cautious' ? ANSWER_RATIO_CAUTIOUS : ANSWER_RATIO);
}

/** In a fight that others called for, the careful stay as long as the rest. */
export const heldByCall = (boss: Monster, ratio: number): boolean => ratio >= ANSWER_RATIO / bossThreat(boss);

const BOUNTY_RATIO = 0.5;
const BOUNTY_RATIO_LEAST = 0.15;

/** A bounty worth as much as the boss's own gold makes a hunter half as careful. */
export function bountyTempts(ratio: number, bounty: number, bossGold: number): boolean {
  return ratio > Math.max(BOUNTY_RATIO_LEAST, BOUNTY_RATIO / (1 + bounty / Math.max(1, bossGold)));
}

/** From there on a higher one tempts nobody further. */
export const bountyEnough = (bossGold: number): number => bossGold * (BOUNTY_RATIO / BOUNTY_RATIO_LEAST - 1);

// Fair prey

/** Levels above his own at which a hero still takes a monster as fair prey. */
const LEVEL_SLACK: ByTrait = { brave: 5, greedy: 4, normal: 3, loyal: 3, cautious: 1 };
export const levelSlack = (hero: Hero): number => LEVEL_SLACK[hero.trait];
