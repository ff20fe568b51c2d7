import { clamp } from '../../core/math';
import { heroAtk, heroMaxHp } from '../../core/state/hero';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { guardSign } from '../online/foes';

/** Those who defend a city beside its heroes: the guards on duty and the crews of its towers. */

const GUARD_HP = 2.5;
const GUARD_ATK = 1.5;
const TOWER_CD = 1.2;

export const watchCount = (castle: number): number => 2 + castle;

/** What a tower of that level can bear and deal, in guards. */
export const towerHealth = (level: number): number => 1.5 + 0.5 * level;
export const towerAttack = (level: number): number => 0.8 + 0.2 * level;

/** The measure of a guard, and the means of the heroes it comes from. */
interface WatchStats {
  level: number;
  hp: number;
  atk: number;
  heroHp: number;
  heroAtk: number;
}

const mean = (heroes: readonly Hero[], of: (hero: Hero) => number): number =>
  heroes.length ? heroes.reduce((sum, hero) => sum + of(hero), 0) / heroes.length : 0;

/** In a city of fifty the measure below comes to their mean. */
const USUAL = 0.67;
/** One giant among dwarfs makes nobody else strong. */
const USUAL_MOST = 2;

/** The city's usual hero: the mean, but many weak ones hardly lower it, since each counts there by his own strength. */
export function usualHero(heroes: readonly Hero[], of: (hero: Hero) => number): number {
  let sum = 0;
  let squares = 0;
  for (const hero of heroes) {
    const strength = of(hero);
    sum += strength;
    squares += strength * strength;
  }
  const average = sum / heroes.length;
  return sum > 0 ? clamp((USUAL * squares) / sum, average, USUAL_MOST * average) : 0;
}

/** Guards train with the heroes who live in the city; `share` is how close they come to them at least. */
export function watchStats(city: City, share = 0): WatchStats {
  const heroes = city.heroes.filter(({ state }) => state !== 'gone' && state !== 'away');
  const level = Math.max(1, Math.round(mean(heroes, (hero) => hero.level)));
  const means = {
    heroHp: usualHero(heroes, (hero) => heroMaxHp(city, hero)),
    heroAtk: usualHero(heroes, (hero) => heroAtk(city, hero)),
  };
  return {
    level,
    hp: Math.max(100 * (1 + 0.18 * (level - 1)) * GUARD_HP, share * means.heroHp),
    atk: Math.max(10 * (1 + 0.15 * (level - 1)) * GUARD_ATK, share * means.heroAtk),
    ...means,
  };
}

/** Every third guard carries a bow. */
export function guards(count: number, { level, hp, atk }: WatchStats): Fighter[] {
  return Array.from({ length: Math.max(1, Math.round(count)) }, (_, i) => {
    const cls = i % 3 === 2 ? 'ranger' : 'warrior';
    const cd = CLASS_BY_ID[cls]?.cd ?? 1;
    return { name: guardSign(i + 1), cls, level, hp: Math.round(hp), atk, cd };
  });
}

export function towerCrew(name: string, level: number, hp: number, atk: number, cd = TOWER_CD): Fighter {
  return { name, cls: 'engineer', level, hp: Math.max(1, Math.round(hp)), atk, cd };
}
