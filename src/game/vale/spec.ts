/*
 * Turns a hero of a city into a plain record of numbers and skills for a run. `heroSpec` finds
 * him, settles his kit and looks up each skill through `skillSpec`. The numbers are worked out
 * once, at this moment, so later changes in the city do not reach the record.
 */
import { heroHitTakenMul } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { buildingLevel } from '../../core/state/city';
import { heroAtk, heroMaxHp, heroSpeed, mechAtk } from '../../core/state/hero';
import { heroClass } from '../../core/tables/classes';
import { heroSex } from '../../core/tables/names';
import { CLASS_KIT, SKILL_BY_ID, skillPow } from '../../core/tables/skills';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { TitanHeroSpec, TitanSkill } from './types';

/** Copies a hero out of his city, so that a run never looks back into it. */

/** For classes that never went to school. */
const VALE_KITS: Readonly<Record<string, readonly string[]>> = {
  rocket: ['en_rockets', 'en_mines', 'pi_keg', 'en_orbital'],
};

/** Heroes on the road and at work may come: they keep working meanwhile. */
const canEnterVale = (hero: Hero): boolean => hero.state !== 'dead' && hero.state !== 'gone';

export function skillSpec(id: string): TitanSkill {
  // Only own entries count, so an id such as `constructor` cannot fetch something inherited.
  const skill = Object.hasOwn(SKILL_BY_ID, id) ? SKILL_BY_ID[id] : undefined;
  // An unknown id still fills its slot, with a skill that does nothing, so the slots after it keep
  // their numbers.
  if (!skill) return { id, name: id, icon: '❔', color: 0xffffff, cd: 99, k: 'none' };
  const { name, icon, color, cd, k, mul, r, n, stun, heal, guard, gt, rage, rt, ally, luck, taunt } = skill;
  const optional = { mul, r, n, stun, heal, guard, gt, rage, rt, ally, luck, taunt };
  // Fields without a value are left out altogether rather than stored as undefined; a 0 stays.
  const given = Object.fromEntries(Object.entries(optional).filter(([, value]) => value !== undefined));
  return { id, name, icon, color, cd, k, ...given };
}

function kitOf(hero: Hero): readonly string[] {
  const taught = Object.hasOwn(CLASS_KIT, hero.cls) ? CLASS_KIT[hero.cls] : undefined;
  // The hero's own choice replaces the class skill slot by slot. With only slot 1 chosen, the
  // others keep their defaults.
  if (taught) return taught.map((id, slot) => hero.sk?.[slot] || id);
  // Classes in neither table fight with the warrior's kit.
  return VALE_KITS[hero.cls] ?? CLASS_KIT.warrior ?? [];
}

/** The hero as the Vale will know him; nothing when he is gone or may not enter. */
export function heroSpec(root: City, city: 0 | 1, heroId: number, able = canEnterVale): TitanHeroSpec | null {
  // City 1 is the realm, which may not exist; the result is then null.
  const home = city === 1 ? root.realm : root;
  const hero = home?.heroes.find((one) => one.id === heroId);
  const cls = hero && heroClass(hero);
  if (!home || !hero || !cls || !able(hero)) return null;
  const kit = kitOf(hero);
  // `atk` and `power` are given with the `mechAtk` factor divided out. Body, role and splash
  // appear only if the class has them, and splash is copied so that the table is not shared.
  return {
    id: hero.id,
    city,
    name: hero.name,
    cls: hero.cls,
    sex: heroSex(hero) === 'f' ? 'f' : 'm',
    level: hero.level,
    hp: heroMaxHp(home, hero),
    atk: heroAtk(home, hero) / mechAtk(home, hero),
    guard: heroHitTakenMul(home, hero),
    cd: cls.cd,
    range: cls.range,
    crit: cls.crit,
    regen: cls.regen,
    speed: heroSpeed(home, hero, 1),
    attack: cls.attack,
    ...(cls.body && { body: cls.body }),
    ...(cls.role && { role: cls.role }),
    ...(cls.splash && { splash: { ...cls.splash } }),
    kit,
    sk: kit.map(skillSpec),
    skp: skillPow(buildingLevel(home, 'school')),
    trait: hero.trait,
    power: heroPower(home, hero) / mechAtk(home, hero),
    weapon: hero.weapon,
    armor: hero.armor,
    rank: hero.rank ?? 0,
  };
}
