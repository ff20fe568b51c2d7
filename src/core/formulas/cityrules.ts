import { t } from '../i18n';
import { GATE_ANGLES } from '../map/layout';
import { clamp, fastAtan2, fastCos, fastSin, wrapAngle } from '../math';
import { buildingLevel, hallLevel, isRealm } from '../state/city';
import { heroMaxHp } from '../state/hero';
import { monsterHit, monsterHp } from '../tables/monsters';
import { MOON_LOOT } from '../tables/moon';
import {
  BUILDING_VARIANTS,
  COUPLE_HOMES,
  familyCap,
  hallHomes,
  houseHomes,
  innHomes,
  MECH_MARK_MUL,
  SPACE_TECH_LEVEL,
  type SpaceTech,
  WARP_LEVEL,
  WARP_LEY,
  warpFeeBase,
} from '../tables/tuning';
import { cityZones, type Zone } from '../tables/zones';
import type { City } from '../types/city';
import type { Hero, Point } from '../types/hero';
import { cityMods } from './citymods';
import {
  cityHpFactor,
  heroHitTakenMul,
  MOON_HIT,
  monsterHitCityMul,
  SHARED_GROWTH,
  serviceIncomeRef,
  zoneHpFactor,
} from './formulas';
import { heroPower } from './heropower';
import { meanOf, noGold, ownTrade, steadyIncome, tradeLately, UPKEEP_INCOME_CAP, usualIncome } from './income';

/** Small rules over a whole city that many others ask. */

// Zones

/** The best hunting ground that the city has opened for itself, by its place in the zone table. */
export function lastOpenZone(city: City): number {
  const zones = cityZones(city);
  let last = 0;
  for (let i = 0; i < zones.length; i++) {
    if (city.zones[i]?.unlocked && !zones[i]?.shared && !zones[i]?.wild) last = i;
  }
  return last;
}

/**
 * Whether the city has made a ground its own: one that is only just open counts once its boss has fallen there, since the heroes
 * have yet to grow by it.
 */
export function holdsGround({ zones }: City, zone: number): boolean {
  const { unlocked = false, bossKills = 0 } = zones[zone] ?? {};
  return unlocked && (zone === 0 || bossKills > 0);
}

/** The farthest ground that the city holds, by its place in the zone table: all that comes from outside is measured by it. */
export function frontier(city: City): number {
  const zones = cityZones(city);
  let last = 0;
  for (let i = 1; i < zones.length; i++) {
    if (!zones[i]?.shared && !zones[i]?.wild && holdsGround(city, i)) last = i;
  }
  return last;
}

/** The first zone still locked, -1 when none is left. Zones shared with other lords open by themselves. */
export function nextZone(city: City): number {
  return cityZones(city).findIndex((zone, i) => !zone.shared && !city.zones[i]?.unlocked);
}

export const hasSpaceTech = (city: City, id: SpaceTech): boolean =>
  buildingLevel(city, 'spacetech') >= SPACE_TECH_LEVEL[id];

/** Newcomers learn from so many retired legends, a level from each. */
export const LEGENDS_TOLD = 5;
export const legendLevelBonus = (city: City): number => Math.min(LEGENDS_TOLD, city.legends.length);

// Housing

/** The home city houses no more heroes than this; the New Realm knows no limit. */
export const HOUSING_LIMIT = 150;
export const housingCapped = (city: City): boolean => !isRealm(city);

/** How many heroes can live in the city. */
export function housingCap(city: City): number {
  let room = hallHomes(hallLevel(city));
  const manor = isRealm(city) ? (BUILDING_VARIANTS.house?.per ?? 0) : 0;
  for (const { type, level } of city.plots) {
    if (type === 'house') room += houseHomes(level) + manor * level;
    else if (type === 'inn') room += innHomes(level);
  }
  for (const plot in city.homes) room += city.homes[plot]?.r.length ?? 0;
  if (city.wed) {
    room += COUPLE_HOMES * Math.min(city.wed.couples.length, familyCap(buildingLevel(city, 'hearth')));
    for (const hero of city.heroes) if (hero.kin) room++;
  }
  return housingCapped(city) ? Math.min(HOUSING_LIMIT, room) : room;
}

// The way to the New Realm

export function warpFee(city: City, hero: Hero): number {
  const place = city.realm ? cityMods(city.realm).warp : 1;
  return warpFeeBase(hero.level, buildingLevel(city, 'warp'), place);
}

/** Why the hero can't be warped now, null when he can. */
export function warpCheck(city: City, hero: Hero): string | null {
  const { realm } = city;
  if (isRealm(city)) return t('game.rules.warpInRealm');
  if (!realm) return t('game.rules.warpNoRealm');
  if (buildingLevel(city, 'warp') < 1) return t('game.rules.warpNotReady');
  if (hero.level < WARP_LEVEL) return t('game.rules.warpLevel', { n: WARP_LEVEL });
  const absent = ['dead', 'gone', 'away'].includes(hero.state) || hero.raid !== undefined;
  if (absent || hero.mis !== undefined || hero.sale?.o || hero.sale?.go) return t('game.rules.heroNotReady');
  if (realm.heroes.length + (realm.inbox?.length ?? 0) >= housingCap(realm)) return t('game.rules.warpNoHousing');
  const cost = warpFee(city, hero);
  if (city.treasury < cost) return noGold(cost);
  if ((city.goods.ley ?? 0) < WARP_LEY) return t('game.rules.warpNoLey', { n: WARP_LEY });
  const wait = (city.warpReady ?? 0) - city.time;
  return wait > 0 ? t('game.rules.warpRecharge', { n: Math.ceil(wait / 60) }) : null;
}

// A hero's odds

/** A monster with all factors 1 stands for the zone's own. */
const STANDARD_FOE = 'blob';
export const HITS_PER_KILL = 5;
/** Turns the power that a wild zone names into its measure of a fair fight. */
const WILD_REF_FACTOR = 0.001;
/** A strike that takes this share of full health halves a hero's odds. */
const HARD_STRIKE = 0.15;
/** Health of a mech's shell, as a share of its hero's for each point of its mark's power. */
export const MECH_SHELL_SHARE = 0.5;

/** On the long way through a front he meets stronger ones than himself, however near to its mouth he means to stay. */
const expectedLevel = ({ minL, maxL }: Zone): number => minL + 0.55 * (maxL - minL);

/** Growth of a shared zone's monsters with its tension. */
function tensionGrowth(city: City, index: number, zone: Zone): number {
  const tension = zone.shared ? (city.zones[index]?.sk ?? 0) : 0;
  return tension ? (SHARED_GROWTH.step * SHARED_GROWTH.hit) ** tension : 1;
}

/** What his mech adds to what a hero can take, as a share of his own health; nothing while it is broken. */
export const shellShare = ({ mech }: Hero): number =>
  mech && !mech.w ? MECH_SHELL_SHARE * (MECH_MARK_MUL[mech.mk] ?? 0) : 0;

/** The part of what a hero can take that one ordinary strike in the zone costs him. */
export function strikeShare(city: City, hero: Hero, index: number): number {
  const zone = cityZones(city)[index];
  if (!zone) return 0;
  const moon = city.zones[index]?.moon ? MOON_HIT : 1;
  const strike = monsterHit(STANDARD_FOE, expectedLevel(zone)) * monsterHitCityMul(city) * (zone.hitX ?? 1) * moon;
  return (strike * heroHitTakenMul(city, hero)) / Math.max(1, heroMaxHp(city, hero) * (1 + shellShare(hero)));
}

/** How well a hero would do in a zone: 1 is a fair fight, more is better. */
export function heroZoneOdds(city: City, hero: Hero, index: number): number {
  const zone = cityZones(city)[index];
  if (!zone) return 0;
  const power = heroPower(city, hero);
  if (zone.wild) return power / (zone.wild.ref * WILD_REF_FACTOR) ** 2;
  // The moon's loot draws heroes at least as much as its dangers hold them off.
  const moon = city.zones[index]?.moon ? 1 / MOON_LOOT : 1;
  const toughness =
    monsterHp(STANDARD_FOE, expectedLevel(zone)) *
    HITS_PER_KILL *
    cityHpFactor(city) *
    zoneHpFactor(city, index) *
    monsterHitCityMul(city) *
    (zone.hpX ?? 1) *
    (zone.hitX ?? 1) *
    moon *
    tensionGrowth(city, index, zone);
  const strike = strikeShare(city, hero, index) / HARD_STRIKE;
  return power / (1 + strike * strike) / toughness;
}

// Ways through the city

/** Rings from the square (0) over the ring roads (1 to 4) to the land outside the wall (5), and their borders. */
const ROADS = [0, 16.5, 28, 42.5, 50] as const;
const BORDERS = [11, 22.5, 37, 48, 53] as const;
const OUTSIDE = BORDERS.length;
const GATE_LINE_WIDTH = 3.5;
const ROAD_STEP = Math.PI / 9;
const radians = (degrees: number): number => (degrees * Math.PI) / 180;

function ringOf(radius: number): number {
  let ring = 0;
  while (ring < OUTSIDE && radius >= (BORDERS[ring] ?? 0)) ring++;
  return ring;
}

const at = (radius: number, angle: number): Point => [radius * fastCos(angle), radius * fastSin(angle)];

function nearestGate(angle: number): number {
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (const gate of GATE_ANGLES) {
    const off = Math.abs(wrapAngle(radians(gate) - angle));
    if (off < least) [best, least] = [radians(gate), off];
  }
  return best;
}

/** Follows a ring road from one angle to another, the short way round. */
function walkRoad(path: Point[], radius: number, from: number, to: number): void {
  const turn = wrapAngle(to - from);
  const steps = Math.ceil(Math.abs(turn) / ROAD_STEP);
  for (let i = 1; i <= steps; i++) path.push(at(radius, from + (turn * i) / steps));
}

/**
 * The way between two points along the ring roads and through one gate, without the start.
 * The gate angle, in degrees, tells where someone who leaves or enters the city passes the wall.
 */
export function routePath(x0: number, z0: number, x1: number, z1: number, gateAngle?: number): Point[] {
  const radius = Math.sqrt(x0 * x0 + z0 * z0);
  const from = ringOf(radius);
  const to = ringOf(Math.sqrt(x1 * x1 + z1 * z1));
  const end: Point = [x1, z1];
  if (from === to && (from === 0 || from === OUTSIDE)) return [end];

  const startAngle = fastAtan2(z0, x0);
  const endAngle = fastAtan2(z1, x1);
  const leaves = from === OUTSIDE || to === OUTSIDE;
  const gate = leaves && gateAngle !== undefined ? radians(gateAngle) : nearestGate(from === 0 ? endAngle : startAngle);
  const off = Math.abs(wrapAngle(gate - startAngle));
  const onLine = from !== to && off < Math.PI / 2 && radius * fastSin(off) < GATE_LINE_WIDTH;

  const path: Point[] = [];
  if (from > 0 && from < OUTSIDE && !onLine) {
    const road = ROADS[from] ?? 0;
    path.push(at(road, startAngle));
    walkRoad(path, road, startAngle, from === to ? endAngle : gate);
    if (from === to) return [...path, end];
  }
  const along = radius * fastCos(off);
  const outward = to > from;
  for (let ring = from; ring !== to; ring += outward ? 1 : -1) {
    const border = BORDERS[outward ? ring : ring - 1] ?? 0;
    if (!onLine || (outward ? border > along : border < along)) path.push(at(border, gate));
  }
  if (to > 0 && to < OUTSIDE) {
    const road = ROADS[to] ?? 0;
    path.push(at(road, gate));
    walkRoad(path, road, gate, endAngle);
  }
  path.push(end);
  return path;
}

// Income

interface IncomeAverages {
  tax: number;
  /** Tax on loot alone, without missions and mining. */
  hunt: number;
  shop: number;
  service: number;
  up: number;
}

/** Trade counts up to so many times what the city's people can be expected to spend. */
const TRADE_MOST = 2;
/**
 * For the time away, with guests, it is what heroes can spend of their own earnings, between these two. What they spend of their
 * savings in a sale doesn't go on all night.
 */
const TRADE_AWAY = { least: 1.8, most: 10 } as const;

function tradeLimit(city: City, withGuests: boolean): number {
  const expected = serviceIncomeRef(city, withGuests);
  if (!withGuests) return TRADE_MOST * expected;
  return clamp(ownTrade(city, expected), TRADE_AWAY.least * expected, TRADE_AWAY.most * expected);
}

/** What a city goes on with while nobody watches: averages of the last minutes, without what came once. */
export function incomeAverages(city: City, withGuests = true): IncomeAverages {
  const { incomeHist } = city;
  if (incomeHist.length === 0) return { tax: 0, hunt: 0, shop: 0, service: 0, up: 0 };
  const { shop, service, upkeep } = usualIncome(city);
  const tax = meanOf(incomeHist, (minute) => minute.tax - (minute.greatTax ?? 0));
  const other = meanOf(incomeHist, ({ mis = 0, ore = 0 }) => mis + ore);
  const steady = { trade: steadyIncome(city) - tax, upkeep };
  const lately = tradeLately(city);
  // Prices follow by and by: no market jumps from one minute to the next.
  const lasting = withGuests && lately.trade > steady.trade ? lately : steady;
  const trade = Math.min(lasting.trade, tradeLimit(city, withGuests));
  const wares = shop + service > 0 ? (trade * shop) / (shop + service) : trade;
  // What is left out here has paid wages, too.
  const up = Math.min(lasting.upkeep, UPKEEP_INCOME_CAP * (tax + trade));
  return { tax, hunt: Math.max(0, tax - other), shop: wares, service: trade - wares, up };
}
