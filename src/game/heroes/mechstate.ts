import { hasSpaceTech, MECH_SHELL_SHARE } from '../../core/formulas/cityrules';
import { said } from '../../core/said';
import { heroMaxHp } from '../../core/state/hero';
import { heroNote } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  MECH_MARK_MUL,
  MECH_MARK_NAMES,
  type MechKind,
  mechKindFor,
  SHIELD_PAUSE,
  SHIELD_REGEN,
} from '../../core/tables/tuning';
import type { City, MechWorks } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';

/** A hero's mech: the shell that stands between him and harm. */

export const TOP_MARK = 5;

/** The machine that suits a class, wherever it is built, fights or is seen. */
export function mechKindOf(cls: string): MechKind {
  const { attack = 'melee', role } = CLASS_BY_ID[cls] ?? {};
  return mechKindFor(attack, role === 'heal', cls);
}

export const hasMech = (_city: City, hero: Hero): boolean => hero.mech !== undefined && !hero.mech.w;

export const skyMechReady = (city: City, hero: Hero): boolean =>
  hasMech(city, hero) && (hero.mech?.mk ?? 0) >= TOP_MARK;

export const mechShellMax = (city: City, hero: Hero): number =>
  hero.mech ? MECH_SHELL_SHARE * (MECH_MARK_MUL[hero.mech.mk] ?? 0) * heroMaxHp(city, hero) : 0;

export const mechShell = (city: City, hero: Hero): number =>
  hero.mech && !hero.mech.w ? mechShellMax(city, hero) * hero.mech.f : 0;

/** The shell takes what it can of a strike; gives what is left for the hero. */
export function mechAbsorb(city: City, hero: Hero, damage: number): number {
  const { mech } = hero;
  if (!mech || mech.w || !(damage > 0)) return damage;
  const full = mechShellMax(city, hero);
  const shell = full * mech.f;
  mech.hz = city.time;
  if (damage < shell) {
    mech.f -= damage / full;
    return 0;
  }
  mech.f = 0;
  mech.w = 1;
  worksOf(city).wreck++;
  pushEvent({ t: 'mech', id: hero.id, k: 'wreck', x: hero.x, z: hero.z });
  pushEvent({ t: 'bark', id: hero.id, k: 'wreck' });
  heroNote(city, hero, said('mech.note.wreck', { mk: markName(mech.mk) }));
  return damage - shell;
}

export function mechShieldRegen(city: City, hero: Hero): boolean {
  const { mech } = hero;
  if (!mech || mech.w || mech.f >= 1 || city.time - (mech.hz ?? Number.NEGATIVE_INFINITY) < SHIELD_PAUSE) return false;
  return hasSpaceTech(city, 'shield');
}

export function mechShieldStep(city: City, hero: Hero, dt: number): void {
  if (hero.mech && mechShieldRegen(city, hero)) hero.mech.f = Math.min(1, hero.mech.f + SHIELD_REGEN * dt);
}

export const markName = (mark: number): string => MECH_MARK_NAMES[mark] ?? '';

export function worksOf(city: City): MechWorks {
  city.fab ??= { n: 0, up: 0, wreck: 0, renew: 0, gold: 0, paid: 0 };
  return city.fab;
}
