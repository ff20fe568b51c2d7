import { hasSpaceTech } from '../../core/formulas/cityrules';
import { CLASS_BY_ID, type HeroRole } from '../../core/tables/classes';
import {
  AURA_STEP,
  COLOSSUS_PILOTS,
  COLOSSUS_STATS,
  HEAL_BELOW,
  MECH_MARK_MUL,
  PILOT_HP_SHARE,
  SUPPORT_CREDIT_MUL,
  SUPPORT_REACH,
} from '../../core/tables/tuning';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { hasMech } from '../heroes/mechstate';

/** What the field battle, the two-team battle and the viewers that replay them have in common. */

const COLOSSUS = 'kolos';
/** Kinds that a fighter from the server may claim in `mon`. */
export const BATTLE_MONSTERS = ['kolos', 'tower', 'bastion', 'guard', 'gate', 'wb', 'boss', 'nest', 'raider'] as const;

const COLOSSI_A_SIDE = 3;
const SUPPORT_MOST = 2;
const HEAL_REACH = 6;

export type RoleList = readonly (HeroRole | undefined)[];

export const other = (side: 0 | 1): 0 | 1 => (side === 0 ? 1 : 0);
export const isColossus = (fighter: Fighter | undefined): boolean => fighter?.mon === COLOSSUS;
export const maxOf = (fighter: Fighter): number => fighter.max ?? fighter.hp;

export function anyColossusPilot(a: readonly Fighter[], b: readonly Fighter[]): boolean {
  return a.some((f) => f.ko === 1) || b.some((f) => f.ko === 1);
}

/** Living pilots in groups of five; who is left over fights on alone. */
export function colossusGroups(list: readonly Fighter[], hp: readonly number[], count: number): number[][] {
  const pilots: number[] = [];
  for (let i = 0; i < count; i++) if (list[i]?.ko === 1 && (hp[i] ?? 0) > 0) pilots.push(i);
  const groups: number[][] = [];
  while (pilots.length >= COLOSSUS_PILOTS && groups.length < COLOSSI_A_SIDE)
    groups.push(pilots.splice(0, COLOSSUS_PILOTS));
  return groups;
}

export function mergeColossus(list: readonly Fighter[], group: readonly number[]): Fighter {
  let [level, health, atk, mark] = [1, 0, 0, 1];
  for (const i of group) {
    const pilot = list[i];
    if (!pilot) continue;
    level = Math.max(level, pilot.level);
    health += maxOf(pilot);
    atk += pilot.atk;
    mark = Math.max(mark, pilot.mk ?? 0);
  }
  const hp = Math.max(1, Math.round(COLOSSUS_STATS.hp * health));
  return {
    name: '#kolos',
    cls: 'warrior',
    level,
    hp,
    max: hp,
    atk: COLOSSUS_STATS.atk * atk,
    cd: COLOSSUS_STATS.cd,
    mon: COLOSSUS,
    kp: [...group],
    mk: mark,
  };
}

/** The Colossus starts with its pilots' health of this moment. */
export function colossusHp(hp: readonly number[], group: readonly number[]): number {
  let sum = 0;
  for (const i of group) sum += hp[i] ?? 0;
  return Math.max(1, Math.round(COLOSSUS_STATS.hp * sum));
}

export function pilotHp(fighter: Fighter): number {
  return Math.max(1, Math.round(PILOT_HP_SHARE * maxOf(fighter)));
}

/** A pilot on foot again: his robot is gone, and its strength with it. */
export function unmechPilot<T extends Fighter>(fighter: T): T {
  const { mk, ko: _ko, ...rest } = fighter;
  return { ...rest, atk: fighter.atk / (MECH_MARK_MUL[mk ?? 0] ?? 1) } as T;
}

/** Neighbours of a struck fighter, nearest first, that a Colossus' blow also reaches. */
export function cleaveTargets(length: number, index: number, test: (i: number) => boolean): number[] {
  const found: number[] = [];
  for (let d = 1; d < length && found.length < COLOSSUS_STATS.cleave; d++) {
    if (index - d >= 0 && test(index - d)) found.push(index - d);
    if (found.length < COLOSSUS_STATS.cleave && index + d < length && test(index + d)) found.push(index + d);
  }
  return found;
}

/** Shares a whole amount out; the first members get the odd ones. */
export function spreadEven(
  amount: number,
  members: readonly number[],
  add: (member: number, share: number) => void,
): void {
  const share = Math.floor(amount / members.length);
  let odd = Math.round(amount - share * members.length);
  for (const member of members) add(member, share + (odd-- > 0 ? 1 : 0));
}

/** After the battle: standing Colossi give health and deeds back to their pilots. */
export function splitColossi(
  list: readonly Fighter[],
  count: number,
  hp: number[],
  ...counts: (readonly number[])[]
): void {
  for (let i = count; i < list.length; i++) {
    const giant = list[i];
    if (!giant?.kp) continue;
    const left = hp[i] ?? 0;
    for (const p of giant.kp) {
      const pilot = list[p];
      if (pilot && left > 0) hp[p] = Math.max(1, Math.round((maxOf(pilot) * left) / maxOf(giant)));
    }
    for (const sums of counts as number[][]) {
      spreadEven(sums[i] ?? 0, giant.kp, (p, share) => {
        sums[p] = (sums[p] ?? 0) + share;
      });
    }
  }
  hp.length = count;
  for (const sums of counts as number[][]) sums.length = count;
}

export function supportRoles(list: readonly Fighter[]): (HeroRole | undefined)[] {
  return list.map((fighter) => (fighter.mon ? undefined : CLASS_BY_ID[fighter.cls]?.role));
}

export function anySupport(a: RoleList, b: RoleList): boolean {
  return a.some(Boolean) || b.some(Boolean);
}

/** Living supporters of a role within two places, at most two; nobody supports himself. */
function supportNear(roles: RoleList, hp: readonly number[], index: number, role: HeroRole): number {
  let n = 0;
  for (let i = Math.max(0, index - SUPPORT_REACH); i <= index + SUPPORT_REACH && n < SUPPORT_MOST; i++) {
    if (i !== index && roles[i] === role && (hp[i] ?? 0) > 0) n++;
  }
  return n;
}

export function buffFactor(roles: RoleList, hp: readonly number[], index: number): number {
  return 1 + AURA_STEP * supportNear(roles, hp, index, 'buff');
}

export function wardFactor(roles: RoleList, hp: readonly number[], index: number): number {
  return 1 - AURA_STEP * supportNear(roles, hp, index, 'ward');
}

/** The most wounded fighter near the healer, -1 when nobody needs him. */
export function healTarget(hp: readonly number[], max: readonly number[], healer: number, count: number): number {
  let worst = HEAL_BELOW;
  let found = -1;
  for (let i = Math.max(0, healer - HEAL_REACH); i <= healer + HEAL_REACH && i < count; i++) {
    const health = hp[i] ?? 0;
    const share = health / (max[i] ?? 1);
    if (health > 0 && share < worst) {
      worst = share;
      found = i;
    }
  }
  return found;
}

export function healAmount(amount: number, hp: number, max: number): number {
  return Math.max(0, Math.min(Math.round(amount), Math.floor(max - hp)));
}

/** A healer or singer is worth more to a team than his own blows. */
export function effectiveAtk(fighter: Fighter): number {
  return !fighter.mon && CLASS_BY_ID[fighter.cls]?.role ? fighter.atk * SUPPORT_CREDIT_MUL : fighter.atk;
}

/** The robot's part of a hero's battle snapshot. */
export function mechFighterFields(city: City, hero: Hero): Pick<Fighter, 'mk' | 'ko'> {
  if (!hasMech(city, hero) || !hero.mech) return {};
  return hasSpaceTech(city, 'kolos') ? { mk: hero.mech.mk, ko: 1 } : { mk: hero.mech.mk };
}
