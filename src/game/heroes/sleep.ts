import { effLevel, projectBonus } from '../../core/formulas/formulas';
import { COMMONS_PLOT } from '../../core/map/layout';
import { buildingLevel, districtOpen, plotOfKind } from '../../core/state/city';
import { backToTown } from '../../core/state/hero';
import {
  commonsSleepRate,
  homeSleepRate,
  innHealShare,
  isNight,
  NIGHT_SLEEP_AT,
  restFee,
  SLEEP_PLACE_RATE,
} from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { walkToPlot } from '../land/routing';
import { pushEvent } from '../step/events';
import { homeIndexOf } from '../town/homeinfo';
import { homeWake } from '../town/homes';
import { heroPays } from '../town/purse';
import { hearthResident } from '../town/weddings';
import { type RestPlace, restPlace } from './restplace';

/** Heroes tire in the field and get their strength back at the best place that they can get. */

const HUNT_DRAIN = 0.15;
const REST_GAIN = 0.3;
const AWAKE_DRAIN = 0.06;
const EXHAUSTED = 30;
const RESTED_TIME = 200;
/** Whoever slept under his own roof tires that much more slowly in the field, until he sleeps again. */
const HOME_REST_BONUS = 0.3;
const FORCED_WAKE_LOCK = 20;
const SQUARE_HEAL = 0.025;
const COMMONS_HEAL = 0.04;
/** Until something wakes him. */
export const NO_END = 1_000_000_000;

export const stamina = (hero: Hero): number => hero.st ?? 100;

const asleep = (hero: Hero): boolean => hero.state === 'busy' && hero.goal.k === 'sleep';

export function staminaStep(city: City, hero: Hero, dt: number): void {
  if (asleep(hero)) return;
  let rate = -AWAKE_DRAIN;
  if (hero.state === 'hunting') rate = -HUNT_DRAIN / (1 + projectBonus(city, 'roads', 'b')) / (1 + (hero.rb ?? 0));
  else if (hero.state === 'busy' && hero.goal.k === 'rest') rate = REST_GAIN;
  hero.st = Math.max(0, Math.min(100, stamina(hero) + rate * dt));
}

export function isSleepy(city: City, hero: Hero): boolean {
  if ((hero.slT ?? 0) > city.time) return false;
  const strength = stamina(hero);
  return strength < EXHAUSTED || (isNight(city.time) && strength < NIGHT_SLEEP_AT[hero.trait]);
}

// Places

/** Where a hero can lie down: under his own roof, at the hearth, or in a bed that he can pay for. */
function bedOf(city: City, hero: Hero): number {
  const home = homeIndexOf(city, hero);
  if (home >= 0 && city.plots[home]?.type === 'home' && (city.plots[home]?.level ?? 0) >= 1) return home;
  if (hearthResident(city, hero)) return plotOfKind(city, 'hearth');
  return buildingLevel(city, 'inn') > 0 && hero.gold >= restFee(hero.level) * city.priceMul
    ? plotOfKind(city, 'inn')
    : -1;
}

function restSpot(city: City, hero: Hero): { place: RestPlace; plot: number } {
  let plot = bedOf(city, hero);
  if (plot < 0 && districtOpen(city)) plot = COMMONS_PLOT;
  return { place: restPlace(city, plot), plot };
}

/** Health won back each second, as a share of the whole. */
function restHealRate(city: City, plot: number): number {
  const place = restPlace(city, plot);
  if (place === 'square') return SQUARE_HEAL;
  if (place === 'commons') return COMMONS_HEAL;
  const inn = innHealShare(effLevel(city, 'inn'));
  if (place === 'hearth') return inn * (1.15 + 0.05 * buildingLevel(city, 'hearth'));
  return place === 'home' ? inn * (1.2 + 0.05 * (city.plots[plot]?.level ?? 1)) : inn;
}

/** Stamina won back each second asleep. */
function sleepStaminaRate(city: City, plot: number): number {
  const place = restPlace(city, plot);
  const level = city.plots[plot]?.level ?? 1;
  if (place === 'home') return homeSleepRate(level);
  return place === 'commons' ? commonsSleepRate(level) : SLEEP_PLACE_RATE[place];
}

// Resting

function lieDown(city: City, hero: Hero, k: 'rest' | 'sleep', plot: number): void {
  hero.goal = { k, plot };
  walkToPlot(city, hero, plot);
}

export const goRest = (city: City, hero: Hero): void => lieDown(city, hero, 'rest', restSpot(city, hero).plot);

/** For wounds alone a hero takes a proper bed, or a bench on the square. */
export const goHeal = (city: City, hero: Hero): void => lieDown(city, hero, 'rest', bedOf(city, hero));

export function goSleep(city: City, hero: Hero): void {
  lieDown(city, hero, 'sleep', restSpot(city, hero).plot);
  pushEvent({ t: 'bark', id: hero.id, k: 'sleepy' });
}

export function payForBed(city: City, hero: Hero): void {
  const plot = hero.goal.plot ?? -1;
  if (restPlace(city, plot) === 'inn') heroPays(city, hero, restFee(hero.level) * city.priceMul, plot, 'service');
}

/** Hero, hired sword and the mech's shield all mend at the pace of the place. */
export function recover(city: City, hero: Hero, maxHp: number, dt: number): void {
  const share = restHealRate(city, hero.goal.plot ?? -1) * dt;
  const { merc, mech } = hero;
  hero.hp = Math.min(maxHp, hero.hp + maxHp * share);
  if (merc) merc.hp = Math.min(merc.max, merc.hp + merc.max * share);
  if (mech && !mech.w) mech.f = Math.min(1, mech.f + share);
}

// Sleep

export function startSleep(city: City, hero: Hero): void {
  payForBed(city, hero);
  hero.state = 'busy';
  hero.timer = NO_END;
}

export function wakeHero(city: City, hero: Hero, forced = false): void {
  const plot = hero.goal.plot ?? -1;
  backToTown(hero);
  hero.timer = 0;
  if (forced) {
    hero.slT = city.time + FORCED_WAKE_LOCK;
    return;
  }
  const atHome = restPlace(city, plot) === 'home';
  hero.rs = city.time + RESTED_TIME;
  if (atHome) hero.rb = HOME_REST_BONUS;
  else hero.rb = undefined;
  pushEvent({ t: 'bark', id: hero.id, k: 'wake' });
  if (atHome) homeWake(city, hero, plot);
}

export function sleepStep(city: City, hero: Hero, maxHp: number, dt: number): void {
  recover(city, hero, maxHp, dt);
  hero.st = Math.min(100, stamina(hero) + sleepStaminaRate(city, hero.goal.plot ?? -1) * dt);
  if (hero.st >= 100) wakeHero(city, hero);
}

/** The alarm bell gets everybody out of bed. */
export function wakeSleepers(city: City): void {
  for (const hero of city.heroes) if (asleep(hero)) wakeHero(city, hero, true);
}

/** After time away everybody has slept. */
export function refreshStamina(city: City): void {
  for (const hero of city.heroes) {
    if (hero.state !== 'gone') hero.st = 100;
    hero.rs = undefined;
    hero.rb = undefined;
    hero.slT = undefined;
  }
}
