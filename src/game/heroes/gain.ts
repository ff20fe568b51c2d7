import { cityMods } from '../../core/formulas/citymods';
import { STONE_GIFT } from '../../core/formulas/citystone';
import { relicSetFactor } from '../../core/formulas/collection';
import { edictActive, projectBonus, rootOf, variantLevel, xpToNext } from '../../core/formulas/formulas';
import { said } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { relicBonus } from '../../core/tables/relics';
import { BUILDING_VARIANTS, GRAND_XP_BONUS, HERO_LEVEL_MAX, RESTED } from '../../core/tables/tuning';
import { wonderBonus } from '../../core/tables/wonders';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';

/** What heroes gain: experience, levels and finds. */

/** Adds experience, more of it under the City Stone's blessing. */
export const gainXp = (city: City, hero: Hero, amount: number): void =>
  learn(city, hero, amount * ((hero.tb ?? 0) > city.time ? 1 + STONE_GIFT.xp : 1));

/** Counts a better piece of gear, or a rune, that somebody has got here; what newcomers wear is from elsewhere. */
export function countGear({ totals }: City, kind: 'gear' | 'runes' = 'gear'): void {
  totals[kind] = (totals[kind] ?? 0) + 1;
}

/** Adds that much experience, and raises as many levels as it is good for; at the highest one the rest is of no use. */
export function learn(city: City, hero: Hero, amount: number): void {
  const realm = isRealm(city);
  const was = hero.level;
  hero.xp += amount;
  for (let need = xpToNext(hero.level, realm); hero.xp >= need; need = xpToNext(hero.level, realm)) {
    if (hero.level >= HERO_LEVEL_MAX) {
      hero.xp = need - 1;
      break;
    }
    hero.xp -= need;
    hero.level++;
  }
  if (hero.level === was) return;
  city.totals.lv = (city.totals.lv ?? 0) + hero.level - was;
  hero.hp = heroMaxHp(city, hero);
  pushEvent({ t: 'level', id: hero.id, x: hero.x, z: hero.z });
  if (hero.level % 5 === 0) {
    pushLog(city, line('sim.log.levelUp', { name: hero.name, level: hero.level }), 'hero');
  }
  noteLevels(city, hero, was);
}

/** Experience from deeds: what the city teaches counts, and so does the hero's own gift for learning. */
export function grantXp(city: City, hero: Hero, amount: number): void {
  const rested = (hero.rs ?? 0) > city.time;
  const innRest = variantLevel(city, 'inn') * (BUILDING_VARIANTS.inn?.per ?? 0);
  const gain =
    amount *
    (1 + relicBonus(city, 'tome')) *
    (1 + relicBonus(city, 'horn')) *
    (1 + projectBonus(city, 'library', 'a')) *
    relicSetFactor(city, 'xp') *
    cityMods(city).xp *
    wonderBonus(rootOf(city), 'beacon') *
    (1 + (hero.kx ?? 0) / 100) *
    (rested ? 1 + RESTED.xp + innRest : 1);
  // What the summary of time away reckons with: only this, not gifts and books, nor what one hour brings.
  hero.xpAcc = (hero.xpAcc ?? 0) + gain;
  gainXp(city, hero, gain * (edictActive(city, 'grand') ? 1 + GRAND_XP_BONUS : 1));
}

/** Puts a find into the hero's pack; he sells it to the Steward. */
export function giveGood(_city: City, hero: Hero, good: string): void {
  hero.goods ??= {};
  hero.goods[good] = (hero.goods[good] ?? 0) + 1;
  pushEvent({ t: 'drop', good, id: hero.id, x: hero.x, z: hero.z });
}

function noteLevels(city: City, hero: Hero, was: number): void {
  const tens = Math.floor(hero.level / 10) * 10;
  const newTens = tens > was ? tens : 0;
  for (const level of LEVEL_MILESTONES) {
    if (level > was && level <= hero.level && level !== newTens) {
      heroNote(city, hero, said('sim.note.levelMilestone', { level }), 1);
    }
  }
  if (!newTens) return;
  const key = LEVEL_MILESTONES.some((level) => level === newTens);
  heroNote(city, hero, said('sim.note.levelMilestone', { level: newTens }), key ? 1 : undefined);
}

/** Levels that a hero remembers for good. */
const LEVEL_MILESTONES = [25, 50, 85, 100, 150, 200] as const;
