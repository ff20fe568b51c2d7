import { heroZoneOdds } from '../../core/formulas/cityrules';
import { dist2 } from '../../core/math';
import { walksTo } from '../../core/state/hero';
import type { ByTrait } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { fieldParty } from '../heroes/auras';
import { huntersIn } from '../step/fieldlists';
import { heroById, stepCache } from '../step/stepcache';
import { heroMight, heroVsMonster } from './odds';

/** Whoever came with others judges danger with them: what each of them would fear alone, they dare together. */

/** Their parties are made for one trip only, so whoever is there belongs together. */
const isCommonGround = (city: City, zone: number): boolean => {
  const ground = cityZones(city)[zone];
  return ground?.front?.sky === true || ground?.shared !== undefined;
};

interface Might {
  stamp: number;
  value: number;
}

/** By party, and by hero below zero; worked out at the first question of a step. */
const mights = new Map<number, Might>();
const MIGHTS_KEPT = 500;

function partyRoots(city: City, ids: readonly number[], zone: number): number {
  let sum = 0;
  for (const id of ids) {
    const hero = heroById.get(id);
    if (hero?.state === 'hunting' && hero.zone === zone) sum += Math.sqrt(heroMight(city, hero));
  }
  return sum;
}

/** On a common ground each goes his own round: only those help who are near. */
const HELP_R = 25;

function rootsAround(city: City, { x, z, zone }: Hero): number {
  let sum = 0;
  for (const other of huntersIn(city, zone)) {
    if (dist2(other.x, other.z, x, z) <= HELP_R * HELP_R) sum += Math.sqrt(heroMight(city, other));
  }
  return sum;
}

/** `heroMight` of the hero and of those with whom he hunts. */
export function mightTogether(city: City, hero: Hero): number {
  const party = fieldParty(hero);
  if (!party && !isCommonGround(city, hero.zone)) return heroMight(city, hero);
  const key = party?.id ?? -1 - hero.id;
  let might = mights.get(key);
  if (might?.stamp === stepCache.stamp) return might.value;
  if (!might) {
    if (mights.size >= MIGHTS_KEPT) mights.clear();
    might = { stamp: 0, value: 0 };
    mights.set(key, might);
  }
  const roots = party ? partyRoots(city, party.ids, hero.zone) : rootsAround(city, hero);
  might.stamp = stepCache.stamp;
  might.value = Math.max(heroMight(city, hero), roots * roots);
  return might.value;
}

/** The odds in a common ground of all who hunt there or are on their way. */
export function groundOdds(city: City, zone: number): number {
  let sum = 0;
  for (const hero of city.heroes) {
    const there = hero.state === 'hunting' ? hero.zone === zone : walksTo(hero, zone);
    if (there) sum += Math.sqrt(heroZoneOdds(city, hero, zone));
  }
  return sum * sum;
}

// Beasts that may be too strong

/** How much stronger than the beast a hero wants to be; less than that, and he leaves it alone. */
const WILD_RATIO: ByTrait = { brave: 1, greedy: 1.2, normal: 1.5, loyal: 1.5, cautious: 2.5 };
/** The sky front is a long way from any help. */
const SKY_CAUTION = 1.3;
/** Only a clearly stronger beast puts him to flight. */
const SCARE_SHARE = 0.5;

const ratioTogether = (city: City, hero: Hero, monster: Monster): number =>
  (heroVsMonster(city, hero, monster) * mightTogether(city, hero)) / heroMight(city, hero);

export function daresBeast(city: City, hero: Hero, beast: Monster, sky: boolean): boolean {
  return ratioTogether(city, hero, beast) >= WILD_RATIO[hero.trait] * (sky ? SKY_CAUTION : 1);
}

/** Whether he judges a monster too strong to stay near it. */
export const scares = (hero: Hero, ratio: number): boolean => ratio < WILD_RATIO[hero.trait] * SCARE_SHARE;
export const scaredOf = (city: City, hero: Hero, monster: Monster): boolean =>
  scares(hero, ratioTogether(city, hero, monster));
