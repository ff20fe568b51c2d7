import { payRead, richerPrice } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { DAY_MINUTES } from '../../core/spans';
import { buildingLevel, isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { City } from '../../core/types/city';
import { buildTimeWords } from '../town/build';
import { declareCost } from './pvp';

/** What members of an alliance do for each other, and what a city pays for scouts and for its alliance's chests. */

// Help with a construction

/** The part of the remaining time that one helper takes off, and the least he does, in seconds. */
export const ASSIST_SHARE = 0.01;
const ASSIST_LEAST = 60;
/** As many members may help with one build. */
export const ASSIST_MAX = 10;
/** Nobody is asked for help with the last minutes of a build. */
export const ASSIST_ASK_LEAST = 300;

export const assistCut = (seconds: number): number =>
  Math.max(0, Math.min(seconds, Math.max(ASSIST_LEAST, Math.round(seconds * ASSIST_SHARE))));

/** Registers a build under the alliance's request; gives the kind, the level it leads to and the seconds left. */
export function assistAsk(
  city: City,
  index: number,
  request: number,
): [string, number, number] | 'nobuild' | 'short' | 'dup' {
  const plot = city.plots[index];
  if (!plot?.type || !plot.build) return 'nobuild';
  // Once a build, also when that request has ended.
  if (plot.build.a && plot.build.a !== request) return 'dup';
  const left = plot.build.end - city.time;
  if (left < ASSIST_ASK_LEAST) return 'short';
  plot.build.a = request;
  return [plot.type, plot.build.to, Math.round(left)];
}

/** One member helps; gives the seconds he saved and those that remain. */
export function assistHelp(city: City, index: number, request: number, name: string): [number, number] | 'gone' {
  const build = city.plots[index]?.build;
  const left = build ? build.end - city.time : 0;
  if (!build || build.a !== request || left <= 0) return 'gone';
  const cut = assistCut(left);
  build.end -= cut;
  pushLog(city, line('assist.log.help', { name, time: buildTimeWords(cut) }), 'good');
  return [Math.round(cut), Math.max(0, Math.round(left - cut))];
}

// Scouts

/** The Lookout Tower's level from which a scout tells each thing. */
export const SCOUT_VIEW_LEVEL = {
  heroes: 1,
  wall: 1,
  tower: 2,
  muster: 2,
  tac: 2,
  guards: 3,
  help: 3,
  treasury: 4,
  top: 5,
} as const;
const SCOUT_TOP_LEVEL = 5;
/** Of the time that a party would need for the same road. */
export const SCOUT_TIME_FACTOR = 0.5;
/** Whoever rides to an ally's aid leaves an army's baggage at home: called when a raid sets out, he can be there before it. */
export const HELP_TIME_FACTOR = 0.5;
export const SCOUT_MINUTES = 5;
export const SCOUT_LEAST = 200;

/** The Lookout Tower stands in the New Realm and serves both cities. */
export function scoutSlots(city: City): number {
  const realm = isRealm(city) ? city : city.realm;
  return realm ? buildingLevel(realm, 'lookout') : 0;
}

export const scoutCost = (city: City): number => declareCost(city, SCOUT_MINUTES, SCOUT_LEAST);

/** Pays for a scout; gives the price and how much he will see. */
export function payScout(
  city: City,
  minutes: number,
  least: number,
  foe: string,
  read?: number,
): [number, number] | string {
  const level = Math.min(SCOUT_TOP_LEVEL, scoutSlots(city));
  if (level < 1) return t('scout.err.tower');
  const price = payRead(city, declareCost(city, minutes, least), read);
  if (typeof price === 'string') return price;
  pushLog(city, line('scout.log.out', { foe, n: price }), 'info');
  return [price, level];
}

// The War Chest and the Alliance Banner

/** Minutes of income that one gift can be worth. */
export const CHEST_MINUTES = [60, 240, 720] as const;
const GOLD_A_MINUTE = 100;

/** Minutes of income per member for each tier, what a tier gives, and how much a player may give in a week. */
export const WAR_CHEST_TIER_MINUTES = [120, 360, 720, 1440, 2160] as const;
/** Health and attack in the war for the Sky Keeps. */
export const WAR_CHEST_TIER_BONUS = 0.03;
export const WAR_CHEST_WEEK_CAP = 2880;
export const BANNER_TIER_MINUTES = [180, 540, 1080] as const;
/** City defence. */
export const BANNER_TIER_BONUS = 0.04;
export const BANNER_WEEK_CAP = DAY_MINUTES;

export const chestPrice = (root: City, minutes: number): number => richerPrice(root, minutes, GOLD_A_MINUTE);

/** The city whose treasury holds more pays. */
export const chestPayer = ({ treasury, realm }: City): 0 | 1 => ((realm?.treasury ?? 0) > treasury ? 1 : 0);

/** Pays a gift to the alliance from the city's treasury; gives the price. */
export function payChest(root: City, city: City, minutes: number, kind: 'wch' | 'bn', read?: number): number | string {
  if (!CHEST_MINUTES.some((gift) => gift === minutes)) return t('net.cmd.bad');
  const price = payRead(city, chestPrice(root, minutes), read);
  if (typeof price === 'string') return price;
  pushLog(city, line(kind === 'bn' ? 'bn.log' : 'wch.log', { n: price, m: minutes }), 'info');
  return price;
}
