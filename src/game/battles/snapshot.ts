import { heroWardMul } from '../../core/formulas/formulas';
import { heroAtk, heroMaxHp } from '../../core/state/hero';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { mechFighterFields } from './battlefns';

/**
 * A hero as battles know him, with the health he has now or another. What wards off harm counts as more of it: battles know
 * nothing else of him.
 */
export function heroBattleSnapshot(city: City, hero: Hero, hp = hero.hp): Fighter {
  const ward = heroWardMul(city, hero);
  const max = Math.max(1, Math.round(heroMaxHp(city, hero) / ward));
  const health = Math.min(max, Math.max(1, Math.round(hp / ward)));
  return {
    name: hero.name,
    cls: hero.cls,
    level: hero.level,
    hp: health,
    ...(health < max ? { max } : {}),
    atk: heroAtk(city, hero),
    cd: CLASS_BY_ID[hero.cls]?.cd ?? 1,
    heroId: hero.id,
    ...mechFighterFields(city, hero),
  };
}

/** The same fighters, stronger or weaker in health and attack by a share. */
export function strengthened(list: readonly Fighter[], share: number): Fighter[] {
  if (share === 0) return [...list];
  const mul = 1 + share;
  return list.map((fighter) => ({
    ...fighter,
    hp: Math.max(1, Math.round(fighter.hp * mul)),
    ...(fighter.max === undefined ? {} : { max: Math.max(1, Math.round(fighter.max * mul)) }),
    atk: fighter.atk * mul,
  }));
}
