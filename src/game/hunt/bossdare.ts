import { holdCityFactors, releaseCityFactors } from '../../core/formulas/formulas';
import { MOON_LORD } from '../../core/tables/moon';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { groundShare, usualGround } from '../heroes/zonechoice';
import { bossThreat, crowdFactor, heroVsMonster, joinsBossCrowd } from './odds';

/** For the lord: how far his heroes are from fighting a boss, and what would bring them nearer. */

/** The ground's own; the one that the Crimson Moon brings stands beside him. */
export const bossOf = (city: City, z: number): Monster | undefined =>
  city.monsters.find((one) => one.boss && one.zone === z && one.hp > 0 && one.type !== MOON_LORD);

export const isFought = ({ heroes }: City, { id, hp, maxHp }: Monster): boolean =>
  hp < maxHp || heroes.some(({ target }) => target === id);

/** So many of those who could hunt on a ground are there at a time; the others rest, shop, or follow their party elsewhere. */
const OUT_AT_ONCE = 0.4;

const ALMOST = 0.99;

export interface BossDare {
  /** Of the strength that they want for him, what those have who hunt on his ground: from 1 on they fight. */
  readonly strength: number;
  /** Of what his ground asks of a hero, what the nearest has who doesn't hunt there yet. */
  readonly ground: number;
}

function dareOf(city: City, boss: Monster): BossDare {
  // Twice as many are twice as strong: the odds grow by the square.
  const odds = Math.sqrt(crowdFactor(bossThreat(boss), 0));
  let [all, willing, ground] = [0, 0, 0];
  for (const hero of city.heroes) {
    if (hero.state === 'dead' || hero.state === 'gone') continue;
    if (usualGround(city, hero) !== boss.zone) {
      ground = Math.max(ground, groundShare(city, hero, boss.zone));
      continue;
    }
    const ratio = heroVsMonster(city, hero, boss);
    const part = OUT_AT_ONCE * odds * Math.sqrt(ratio);
    all += part;
    if (joinsBossCrowd(hero, ratio)) willing += part;
  }
  // Many who are too weak each for himself don't make up for it.
  return { strength: willing >= 1 ? willing : Math.min(ALMOST, all), ground: Math.min(1, ground) };
}

/** Asked between steps: it counts everybody where he usually hunts, not where he is just now. */
export function bossDare(city: City, boss: Monster): BossDare {
  holdCityFactors(city);
  try {
    return dareOf(city, boss);
  } finally {
    releaseCityFactors();
  }
}

/** In percent, as the lord reads it: the first few hunters show in tenths, and what isn't enough never reads as all. */
export function shownShare(share: number): number {
  const parts = share < 0.2 ? 10 : 1;
  return Math.floor(100 * parts * share) / parts;
}

/** Whether the city's heroes would take on a boss. */
export const bossDared = (city: City, boss: Monster): boolean => bossDare(city, boss).strength >= 1;

/** The same after a change to the city or to each of its heroes, tried on a copy. */
export function bossDareWith(
  city: City,
  boss: Monster,
  change: Partial<City>,
  heroChange?: (hero: Hero) => Partial<Hero>,
): BossDare {
  // What is known of a hero's form belongs to the hero himself: copies are looked at anew.
  const heroes = city.heroes.map((hero) => ({ ...hero, ...heroChange?.(hero) }));
  return bossDare({ ...city, ...change, heroes }, boss);
}

/** The farthest ground's boss, where he stands: how near they are to him as the lord leaves, for when he comes back. */
export function noteDare(city: City): void {
  const open = cityZones(city).filter(({ id, shared }) => !shared && city.zones[id]?.unlocked);
  const boss = bossOf(city, open.at(-1)?.id ?? 0);
  delete city.dare;
  if (!boss) return;
  const { strength, ground } = bossDare(city, boss);
  city.dare = { boss: boss.id, strength: shownShare(strength), ground: shownShare(ground) };
}
