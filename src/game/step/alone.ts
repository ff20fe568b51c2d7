import { linkRealm, serviceIncomeRef } from '../../core/formulas/formulas';
import { DAY_S, MINUTE_S } from '../../core/spans';
import { buildingLevel, citiesOf } from '../../core/state/city';
import { backToTown } from '../../core/state/hero';
import { guestCap, guestSpend, STEP_DT } from '../../core/tables/tuning';
import type { City, IncomeRecord } from '../../core/types/city';
import { type CalmPaces, calmPaces, forgetPace, takePaces } from './pace';
import { restBoosts } from './passing';
import { step } from './step';
import { aside } from './withcity';

/**
 * How a city goes on without its lord is seen, not remembered. While he plays, a copy of it lives for some minutes by itself, and
 * a time away goes on at the pace of these minutes.
 */

/** Until all are about their business again. */
const SETTLE_MINUTES = 5;
/** So many calm minutes say already what a night is worth; by the last of them luck has evened out. */
export const FEW_MINUTES = 10;
export const CALM_MINUTES = 20;

const TICKS_A_MINUTE = Math.round(MINUTE_S / STEP_DT);

/** A copy of one of the lord's cities that lives without him. */
export interface Trial {
  readonly city: City;
  minutes: number;
}

/** What it has shown. */
export interface Shown {
  /** Its calm minutes, the oldest first. */
  readonly minutes: readonly IncomeRecord[];
  readonly paces: CalmPaces;
}

/**
 * `root` is a copy of both cities, of which the one at that place lives on. What its lord has begun is over there, and whoever
 * marches for him, or lies wounded from it, is at home and well.
 */
export function beginTrial(root: City, place = 0): Trial {
  linkRealm(root);
  restBoosts(root, DAY_S);
  const city = citiesOf(root)[place] ?? root;
  city.muster = 0;
  // Half a step off: rounding can't move a minute's end to the next step.
  city.minuteTimer = MINUTE_S - STEP_DT / 2;
  for (const hero of city.heroes) {
    hero.unhappyTime = 0;
    hero.hurt = undefined;
    if (hero.raid === undefined || hero.help !== undefined) continue;
    hero.raid = undefined;
    backToTown(hero);
  }
  return { city, minutes: 0 };
}

/** What its heroes, and as many guests as have room, can be expected to spend in a minute: what it earns grows with that. */
export function spendingPower(city: City): number {
  const motel = buildingLevel(city, 'motel');
  return serviceIncomeRef(city, false) + (motel && guestCap(motel) * guestSpend(motel));
}

/** Lets it live for another minute. */
export function liveMinute(trial: Trial): Shown {
  const { city } = trial;
  for (let tick = 0; tick < TICKS_A_MINUTE; tick++) step(city, STEP_DT, true);
  // Whoever would leave waits with it until his lord is there.
  for (const hero of city.heroes) hero.unhappyTime = 0;
  const minute = city.incomeHist.at(-1);
  if (minute) minute.ref = spendingPower(city);
  trial.minutes++;
  const calm = trial.minutes - SETTLE_MINUTES;
  if (calm === 0) forgetPace(city);
  return { minutes: calm > 0 ? city.incomeHist.slice(-calm) : [], paces: calmPaces(city) };
}

/** A time away goes on as the copy has, once that has shown enough. */
export function goOnAs(city: City, { minutes, paces }: Shown): void {
  if (minutes.length < FEW_MINUTES) return;
  city.calm = [...minutes];
  takePaces(city, paces);
}

/** All of it at once, in both cities. */
export function wholeTrial(root: City): void {
  citiesOf(root).forEach((city, place) => {
    const trial = beginTrial(structuredClone(root), place);
    aside(() => {
      while (trial.minutes < SETTLE_MINUTES + CALM_MINUTES) goOnAs(city, liveMinute(trial));
    });
  });
}
