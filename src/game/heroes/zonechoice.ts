import { heroZoneOdds, strikeShare } from '../../core/formulas/cityrules';
import { edictActive } from '../../core/formulas/formulas';
import { rand } from '../../core/rand';
import type { ByTrait } from '../../core/tables/tuning';
import { riskTolerance } from '../../core/tables/worldboss';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { beltAngleFor, walkBelt, walkTo, zoneDepthFor, zoneExitAngle, zonePoint } from '../land/routing';
import { stepCache, zoneHeroCount } from '../step/stepcache';
import { bestAdGood, zoneGoodsPull } from '../town/goods';
import { zoneAllows, zoneFull, zonePicks } from './zonerules';

/** Where a hero goes hunting: the best ground that he trusts himself with, unless gold leads him elsewhere. */

const RISK_NEED: ByTrait = { brave: 0.8, greedy: 0.9, normal: 1, loyal: 1, cautious: 1.25 };
const WAR_COURAGE = 0.1;
/** A hero whom the lord picked for a zone goes there a little before he would dare by himself. */
export const PICKED_MARGIN = 0.2;
/** So many more hunters than monsters, and a weak hero only stands in the way. */
const CROWDED = 1.2;
const LAIR_ODDS = 0.5;
const LAIR_CHANCE = 0.6;

/** The odds that a hero asks of a hunting ground. */
export const riskNeed = (hero: Hero): number => RISK_NEED[hero.trait];

/** Share of his full health that one ordinary strike costs him there. */
const zoneThreat = strikeShare;

function isShunned(city: City, hero: Hero, zone: number): boolean {
  if (zone <= 0) return false;
  // It is only cleared when he chooses alone, which whoever hunts with a party may not do for days.
  const fell = hero.shun?.[0] === zone && hero.shun[1] > city.time;
  if (fell || zoneThreat(city, hero, zone) > riskTolerance(hero.trait)) return true;
  return hero.skyAsk !== undefined && cityZones(city)[zone]?.front?.sky === true;
}

/** Shared grounds are for groups that set out together, not for this choice. */
function isOpen(city: City, hero: Hero, zone: number): boolean {
  if (!city.zones[zone]?.unlocked || cityZones(city)[zone]?.shared) return false;
  if (!zoneAllows(city, hero, zone) || zoneFull(city, zone, zoneHeroCount(zone))) return false;
  return !isShunned(city, hero, zone);
}

const courageOf = (city: City): number => (edictActive(city, 'war') ? WAR_COURAGE : 0);

/** The farthest ground that his lord has picked him for and that he dares to go to; -1 when there is none. */
export function pickedGround(city: City, hero: Hero): number {
  if (!city.zr) return -1;
  const need = riskNeed(hero) - courageOf(city) - PICKED_MARGIN;
  for (let i = cityZones(city).length - 1; i > 0; i--) {
    if (!zonePicks(city, hero, i) || !isOpen(city, hero, i)) continue;
    if (heroZoneOdds(city, hero, i) >= need - zoneGoodsPull(city, hero, i)) return i;
  }
  return -1;
}

function bestGround(city: City, hero: Hero, need: number): number {
  const picked = pickedGround(city, hero);
  if (picked >= 0) return picked;
  const zones = cityZones(city);
  const courage = courageOf(city);
  let chosen = 0;
  for (let i = 0; i < zones.length; i++) {
    const zone = zones[i];
    if (!zone || !isOpen(city, hero, i)) continue;
    const threshold = need - zoneGoodsPull(city, hero, i) - courage;
    if (heroZoneOdds(city, hero, i) < threshold) continue;
    const inTheWay = i > 0 && hero.level < zone.minL && zoneHeroCount(i) > CROWDED * zone.count;
    if (!inTheWay) chosen = i;
  }
  return chosen;
}

/** What a hero has of all that a ground asks of him: from 1 on he trusts himself there. */
export function groundShare(city: City, hero: Hero, zone: number): number {
  const odds = heroZoneOdds(city, hero, zone) / (riskNeed(hero) - courageOf(city));
  return Math.min(odds, riskTolerance(hero.trait) / zoneThreat(city, hero, zone));
}

/** Whoever else is there. */
const goesTo = (city: City, hero: Hero, zone: number, need: number): boolean =>
  heroZoneOdds(city, hero, zone) >= need && !isShunned(city, hero, zone);

/**
 * The ground that his lord has picked him for, or the farthest on which he trusts himself, whoever else is there: for questions between
 * steps. Whoever asks only about those from `nearest` on gets 0 for all before it.
 */
export function usualGround(city: City, hero: Hero, nearest = 1): number {
  const zones = cityZones(city);
  const need = riskNeed(hero) - courageOf(city);
  for (let i = city.zr ? zones.length - 1 : 0; i > 0; i--) {
    if (!city.zones[i]?.unlocked || zones[i]?.shared || !zonePicks(city, hero, i)) continue;
    if (goesTo(city, hero, i, need - PICKED_MARGIN)) return i < nearest ? 0 : i;
  }
  for (let i = zones.length - 1; i >= Math.max(1, nearest); i--) {
    if (!city.zones[i]?.unlocked || zones[i]?.shared || !zoneAllows(city, hero, i)) continue;
    if (goesTo(city, hero, i, need)) return i;
  }
  return 0;
}

function lairCalls(city: City, hero: Hero, chosen: number): boolean {
  const { id, zone, bounty } = city.lair;
  if (id < 0 || bounty <= 0 || zone === chosen) return false;
  if (heroZoneOdds(city, hero, zone) < LAIR_ODDS || !isOpen(city, hero, zone)) return false;
  const keen = hero.trait === 'brave' || hero.trait === 'greedy' || hero.cls === 'gambler';
  return keen || rand(city) < LAIR_CHANCE;
}

/** The ground where the crier's good is found, when the hero feels like looking for it. */
function goodsGround(city: City, hero: Hero, need: number, chosen: number): number {
  const good = bestAdGood(city, hero);
  if (!good || good.zones.length === 0 || good.zones.includes(chosen)) return -1;
  if (rand(city) >= Math.min(0.75, 0.35 * good.m)) return -1;
  const odds = Math.min(0.75, need - 0.25);
  let best = -1;
  for (const zone of good.zones) {
    if (zone > best && isOpen(city, hero, zone) && heroZoneOdds(city, hero, zone) >= odds) best = zone;
  }
  return best;
}

function chooseZone(city: City, hero: Hero): number {
  const need = riskNeed(hero);
  if (hero.shun && hero.shun[1] <= city.time) hero.shun = undefined;
  if (hero.skyAsk !== undefined && hero.skyAsk <= city.time) hero.skyAsk = undefined;
  const chosen = bestGround(city, hero, need);
  if (lairCalls(city, hero, chosen)) return city.lair.zone;
  const lured = goodsGround(city, hero, need, chosen);
  return lured >= 0 ? lured : chosen;
}

/** Sends a hero hunting; he always finds some ground, if only the first. */
export function goHunting(city: City, hero: Hero, index = chooseZone(city, hero)): void {
  const zone = cityZones(city)[index];
  if (!zone) return;
  hero.goal = { k: 'zone', zone: index };
  const count = stepCache.counts[index];
  if (count) count.heroes++;
  hero.tripKills = 0;
  hero.tripTime = 0;
  const belt = zone.belt !== undefined;
  const [x, z] = zonePoint(city, zone, zoneDepthFor(hero, zone), 0.08, 0.6, belt ? beltAngleFor(hero) : undefined);
  if (belt) walkBelt(hero, x, z);
  else walkTo(hero, x, z, zoneExitAngle(zone));
}
