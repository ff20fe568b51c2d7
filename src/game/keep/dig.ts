import { payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { said } from '../../core/said';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { leaveGround } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { leavesFor } from '../../core/tables/errands';
import { keepCalled } from '../../core/tables/keep';
import { firstName } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import type { Hero, HeroTrait } from '../../core/types/hero';
import { ownParty } from '../heroes/parties';
import { heldByParty } from '../heroes/partyinfo';
import { isSold } from '../heroes/roster';
import { wantedBy } from '../heroes/wanted';
import { returnToTown, walkTo } from '../land/routing';
import { heroRewardRef } from '../missions/missions';
import type { Refusal } from '../orders/order';
import { pushEvent } from '../step/events';
import { lordGives } from '../town/purse';

/** Heroes dig for Parvelite below the Sky Keeps: the lord names a wage, and each of them decides for himself. */

export const DIG_WAGE_MIN = 50;
export const DIG_WAGE_MAX = 1e12;
/** Wages that the notice offers, as multiples of the fair one. */
export const DIG_WAGE_PRESETS = [0.5, 1, 1.5, 2, 3] as const;
export const DIG_LEVEL = 85;
export const DIG_SHIFT_MS = 8 * HOUR_MS;
const DIG_STAMINA = 30;

/** Outside the gate from which diggers leave and where they come back. */
const DIG_GATE = polarPoint(64, 100);

// The notice

export function postDigNotice(city: City, wage: number): Refusal {
  if (!isRealm(city)) return t('dig.err.realm');
  const gold = Math.round(wage);
  if (!(gold >= DIG_WAGE_MIN && gold <= DIG_WAGE_MAX)) {
    return t('dig.err.wage', { min: DIG_WAGE_MIN, max: DIG_WAGE_MAX });
  }
  const known = city.digN !== undefined;
  city.digN = gold;
  pushLog(city, line(known ? 'dig.log.wage' : 'dig.log.notice', { gold }), 'info');
}

export function cancelDigNotice(city: City): Refusal {
  if (!isRealm(city)) return t('dig.err.realm');
  const diggers = city.heroes.filter((hero) => hero.dig).map((hero) => hero.id);
  if (city.digN === undefined && diggers.length === 0) return t('dig.err.none');
  delete city.digN;
  diggersBack(city, diggers);
  pushLog(city, line('dig.log.cancel'), 'info');
}

// Who goes

/** Those who weigh the notice whenever they have nothing else to do. */
export const weighsNotice = (city: City, hero: Hero): boolean =>
  hero.level >= DIG_LEVEL && hero.state !== 'gone' && !isSold(hero) && !ownParty(city, hero)?.lord;

/** Bound by a mission, a march or his party. */
function isBound(city: City, hero: Hero): boolean {
  const { mis, raid, help, lock } = hero;
  if (mis !== undefined || raid !== undefined || help !== undefined || lock !== undefined) return true;
  return heldByParty(city, hero);
}

/** Whether a hero could start a shift now; wounds up to the limit, in server milliseconds, don't count. */
function digEligible(city: City, hero: Hero, hurtLimit: number): boolean {
  if (!weighsNotice(city, hero) || isBound(city, hero) || hero.dig || (hero.hurt ?? 0) > hurtLimit) return false;
  if (hero.state !== 'town' && hero.state !== 'moving') return false;
  return leavesFor('mine', hero.goal) && (hero.st ?? 100) >= DIG_STAMINA;
}

/** What a hero of that level earns in the hours of a shift. */
export const digFairWage = (city: City, level: number): number =>
  (DIG_SHIFT_MS / MINUTE_MS) * heroRewardRef(city, level);

/** Digging is steady work: dull to the brave, welcome to those who count their gold. */
const DIG_TRAIT: Readonly<Partial<Record<HeroTrait, number>>> = {
  greedy: 1.25,
  loyal: 1.15,
  cautious: 1.1,
  brave: 0.75,
};

export function digAcceptChance(city: City, hero: Hero, wage: number): number {
  const worth = wage / Math.max(1, digFairWage(city, hero.level));
  const chance = 0.5 + 0.35 * Math.log2(Math.max(worth, 0.01));
  return clamp(chance * (DIG_TRAIT[hero.trait] ?? 1), 0.03, 0.95);
}

function hireDigger(city: City, hero: Hero, keep: 0 | 1, time: number, wage: number): void {
  payGold(city, wage);
  lordGives(hero, wage);
  hero.earned += wage;
  hero.dig = { k: keep, u: time };
  hero.goal = { k: 'dig' };
  leaveGround(hero);
  const x = DIG_GATE[0] + randRange(city, -1, 1);
  walkTo(hero, x, DIG_GATE[1] + randRange(city, -1, 1));
  heroNote(city, hero, said('dig.note.go', { keep: keepCalled(keep), gold: wage }));
  pushEvent({ t: 'bark', id: hero.id, k: 'dig' });
}

/** No hour needs him before his shift ends. A siege doesn't count: one that is near as his lord leaves is near until he is back. */
function isSpared(city: City, hero: Hero): boolean {
  const call = wantedBy(city, hero, DIG_SHIFT_MS / 1000);
  return !call || call === 'wall';
}

/** A keep's mine calls for diggers until `time`; gives the ids of those who go. */
export function callDiggers(city: City, keep: 0 | 1, count: number, time: number): number[] | string {
  if (!isRealm(city)) return t('dig.err.realm');
  const wage = city.digN;
  if (wage === undefined) return t('dig.err.none');
  const candidates = city.heroes
    .filter((hero) => digEligible(city, hero, time - DIG_SHIFT_MS) && isSpared(city, hero))
    .sort((a, b) => b.level - a.level || a.id - b.id);
  const hired: Hero[] = [];
  for (const hero of candidates) {
    if (hired.length >= count || city.treasury < wage) break;
    if (rand(city) >= digAcceptChance(city, hero, wage)) continue;
    hireDigger(city, hero, keep, time, wage);
    hired.push(hero);
  }
  if (hired.length > 0) {
    const names = hired.map((hero) => firstName(hero.name)).join(', ');
    pushLog(city, line('dig.log.go', { names, keep: keepCalled(keep), gold: wage * hired.length }), 'hero');
  }
  return hired.map((hero) => hero.id);
}

/** The shift is over; gives how many came back. */
export function diggersBack(city: City, ids: readonly number[]): number {
  const names: string[] = [];
  for (const hero of city.heroes) {
    if (!hero.dig || !ids.includes(hero.id)) continue;
    hero.dig = undefined;
    if (hero.state === 'gone' || hero.state === 'dead') continue;
    if (hero.state === 'away') {
      hero.x = DIG_GATE[0] + randRange(city, -1.5, 1.5);
      hero.z = DIG_GATE[1] + randRange(city, -1.5, 1.5);
    }
    returnToTown(city, hero);
    pushEvent({ t: 'bark', id: hero.id, k: 'digback' });
    names.push(firstName(hero.name));
  }
  if (names.length > 0) pushLog(city, line('dig.log.back', { names: names.join(', ') }), 'info');
  return names.length;
}
