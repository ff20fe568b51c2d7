import { heroZoneOdds } from '../../core/formulas/cityrules';
import { heroPower } from '../../core/formulas/heropower';
import { plotDoor } from '../../core/map/layout';
import { rand, randRange } from '../../core/rand';
import { said } from '../../core/said';
import { buildingLevel, plotOfKind } from '../../core/state/city';
import { huntsAt, walksTo } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID, type HeroRole } from '../../core/tables/classes';
import { departs, leavesFor } from '../../core/tables/errands';
import {
  type ByTrait,
  PARTY_JOIN_CHANCE,
  PARTY_TRIP_LEAST,
  PARTY_TRIP_STAGGER,
  SUPPORT_POWER_DIV,
} from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { fullHealth, isSupport } from '../hunt/odds';
import { beltAngleFor, returnToTown, walkBelt, walkTo, zoneDepthFor, zoneExitAngle, zonePoint } from '../land/routing';
import { pushEvent } from '../step/events';
import { heroById, stepCache, zoneHeroCount } from '../step/stepcache';
import { zoneGoodsPull } from '../town/goods';
import { fieldLeader, forgetParty, rememberParty } from './auras';
import { isTankClass, partyCalled, partyMaxSize, TANK_CLASSES } from './partyinfo';
import { dungeonFor, partyMissionStart } from './partymission';
import { PICKED_MARGIN, pickedGround, riskNeed } from './zonechoice';
import { mayHunt, zoneFull, zonePicks } from './zonerules';

/** Heroes who hunt together: how they find each other, gather at the hearth, go out and come home. */

// Members

/** The party that he belongs to. */
export const ownParty = (city: City, hero: Hero): Party | undefined =>
  hero.party === undefined ? undefined : city.parties?.find((party) => party.id === hero.party);

export const canJoinParty = (hero: Hero): boolean => hero.state !== 'gone' && !departs(hero.goal) && !hero.dig;

function letGo(hero: Hero): void {
  hero.party = undefined;
  if (hero.goal.k !== 'rally') return;
  hero.goal = { k: 'idle' };
  if (hero.state === 'busy') hero.state = 'town';
}

export function disbandParty(city: City, party: Party, logged: boolean): void {
  const parties = city.parties?.filter((other) => other !== party);
  if (parties?.length) city.parties = parties;
  else delete city.parties;
  forgetParty(party);
  for (const hero of city.heroes) if (hero.party === party.id) letGo(hero);
  if (logged) pushLog(city, line('party.log.disband', { name: partyCalled(party) }), 'info');
}

/** Fewer are no party. */
export const PARTY_LEAST = 2;

export function leaveParty(city: City, hero: Hero): void {
  const party = ownParty(city, hero);
  letGo(hero);
  if (!party) return;
  party.ids = party.ids.filter((id) => id !== hero.id);
  if (party.ids.length < PARTY_LEAST) disbandParty(city, party, false);
}

function joinParty(city: City, party: Party, hero: Hero): void {
  if (party.ids.includes(hero.id)) return;
  leaveParty(city, hero);
  party.ids.push(hero.id);
  hero.party = party.id;
  hero.solo = undefined;
}

/** So long whoever his lord took out of a party looks for no other. */
const SOLO_TIME = 3600;

/** His lord wants him out of his party, and finds him there no more when he looks again. */
export function goSolo(city: City, hero: Hero): void {
  hero.solo = city.time + SOLO_TIME;
}

const isSolo = (city: City, { solo }: Hero): boolean => solo !== undefined && solo > city.time;

const drawName = (city: City): number => Math.floor(rand(city) * 12) * 100 + Math.floor(rand(city) * 12);

export function newParty(city: City, ids: readonly number[], lord = false): Party {
  let name = drawName(city);
  for (let i = 0; i < 9 && city.parties?.some((other) => other.name === name); i++) name = drawName(city);
  const party: Party = { id: city.nextId++, name, ids: [], made: city.time, kills: 0, bosses: 0 };
  if (lord) party.lord = true;
  for (const id of ids) {
    const hero = city.heroes.find((other) => other.id === id);
    if (hero) joinParty(city, party, hero);
  }
  // Members may have left the last other party just now, so the list is looked up only here.
  city.parties ??= [];
  city.parties.push(party);
  rememberParty(party);
  return party;
}

// The party's own tick

const LEVEL_SPREAD = 15;

/** Keeps only those who still belong to the party. */
function dropLost(party: Party): void {
  for (let i = party.ids.length - 1; i >= 0; i--) {
    const hero = heroById.get(party.ids[i] ?? -1);
    const named = hero?.party === party.id;
    if (hero && named && hero.state !== 'gone' && !departs(hero.goal)) continue;
    party.ids.splice(i, 1);
    if (hero && named) hero.party = undefined;
  }
}

/** Who has outgrown his companions, or stayed behind, moves on. */
function partWays(city: City, party: Party): void {
  const first = heroById.get(party.ids[0] ?? -1);
  if (!first) return;
  let low = first.level;
  let high = first.level;
  let odd: Hero | null = null;
  let most = 0;
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (!hero) continue;
    low = Math.min(low, hero.level);
    high = Math.max(high, hero.level);
    const off = Math.abs(hero.level - first.level);
    if (hero === first || hero.trait === 'loyal' || off <= most) continue;
    most = off;
    odd = hero;
  }
  if (high - low <= LEVEL_SPREAD || !odd) return;
  heroNote(city, odd, said('party.note.left', { name: partyCalled(party) }));
  leaveParty(city, odd);
}

/** Clears errands that have ended without the party. */
function dropErrands(city: City, party: Party): void {
  const { list } = city.missions;
  if (party.dg !== undefined && !list.some((mission) => mission.id === party.dg && mission.out)) delete party.dg;
  if (party.ab !== undefined && !city.aby?.some((trip) => trip.id === party.ab)) delete party.ab;
  if (party.dw === undefined) return;
  if (!list.some(({ id, out, heroes }) => id === party.dw && !out && heroes.length === 0)) delete party.dw;
}

function endTrip(party: Party): void {
  delete party.z;
  delete party.n;
  delete party.k;
  delete party.t;
}

const huntsIn = (hero: Hero, zone: number): boolean => hero.state === 'hunting' && hero.zone === zone;

function someoneOnTrip(party: Party, zone: number): boolean {
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (hero && huntsAt(hero, zone)) return true;
  }
  return false;
}

/** Puts the party in order; false when it is no more. */
function partyCheck(city: City, party: Party): boolean {
  if (buildingLevel(city, 'lodge') === 0) {
    disbandParty(city, party, true);
    return false;
  }
  dropLost(party);
  if (!party.lord && party.ids.length >= 2) {
    partWays(city, party);
    if (!city.parties?.includes(party)) return false;
  }
  if (party.ids.length < PARTY_LEAST) {
    disbandParty(city, party, party.lord === true);
    return false;
  }
  dropErrands(city, party);
  if (party.z === undefined) return true;
  if (someoneOnTrip(party, party.z)) party.t ??= city.time;
  else endTrip(party);
  return true;
}

const DUNGEON_PATIENCE = 30;

const isGathered = (hero: Hero): boolean => hero.goal.k === 'rally' && hero.state === 'busy';

function isComing(party: Party, hero: Hero): boolean {
  if (hero.state === 'dead' || hero.state === 'away' || hero.state === 'hunting') return false;
  if (hero.goal.k === 'rally') return hero.state !== 'busy';
  return party.dw !== undefined && hero.mis === undefined && leavesFor('dungeon', hero.goal);
}

function rallyCheck(city: City, party: Party): void {
  let gathered = 0;
  let coming = 0;
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (!hero) continue;
    if (isGathered(hero)) gathered++;
    else if (isComing(party, hero)) coming++;
  }
  if (gathered === 0) {
    if (coming === 0) {
      delete party.ready;
      delete party.dw;
    }
    return;
  }
  const patience = party.dw === undefined ? 0 : DUNGEON_PATIENCE;
  if (coming > 0 && city.time < (party.ready ?? 0) + patience) return;
  partyDepart(city, party);
}

/** Each party is looked after on every fourth tick, in its turn. */
const PARTY_TURN = 4;

export function partyStep(city: City): void {
  const { parties } = city;
  if (!parties) return;
  // A party that disbands leaves a new list behind; this one stays whole.
  for (const party of parties) {
    if ((stepCache.tickIndex + party.id) % PARTY_TURN === 0 && partyCheck(city, party)) rallyCheck(city, party);
  }
}

// Trips

const TRIP_KILLS: ByTrait = { brave: 16, greedy: 18, normal: 14, loyal: 14, cautious: 11 };
/** Kills after which a hero takes his loot home. */
export const partyTripKills = (hero: Hero): number => TRIP_KILLS[hero.trait];

const partyNeed = (leader: Hero): number => riskNeed(leader);
/** Company helps, though all of them share the prey: two are worth a little more than each, five a little more still. */
const partySizeFactor = (n: number): number => n ** -1.8;

/** The odds that a member brings; those who heal and strengthen count for what they do for the others. */
const memberOdds = (city: City, hero: Hero, zone: number): number =>
  heroZoneOdds(city, hero, zone) / (isSupport(hero) ? SUPPORT_POWER_DIV : 1);

const LEAST_ODDS = 0.6;

const allPicked = (city: City, group: readonly Hero[], zone: number): boolean =>
  group.every((hero) => zonePicks(city, hero, zone));

function suitsParty(city: City, group: readonly Hero[], leader: Hero, weakest: Hero, index: number): boolean {
  const zone = cityZones(city)[index];
  const there = zoneHeroCount(index);
  const n = group.length;
  if (!zone || !city.zones[index]?.unlocked || zoneFull(city, index, there, n)) return false;
  if (!group.every((hero) => mayHunt(city, hero, index))) return false;
  if (index > 0 && weakest.level < zone.minL && there + n > 1.2 * zone.count) return false;
  let sum = 0;
  for (const hero of group) {
    if (memberOdds(city, hero, index) < LEAST_ODDS) return false;
    sum += Math.sqrt(heroZoneOdds(city, hero, index));
  }
  const margin = allPicked(city, group, index) ? PICKED_MARGIN : 0;
  return sum * sum * partySizeFactor(n) >= partyNeed(leader) - zoneGoodsPull(city, leader, index) - margin;
}

/** The farthest ground that suits them; one that all of them are picked for comes before any other. */
function partyGround(city: City, group: readonly Hero[], leader: Hero): number {
  const weakest = weakestOf(group, leader);
  let chosen = 0;
  let picked = false;
  for (let i = 0; i < cityZones(city).length; i++) {
    const wanted = allPicked(city, group, i);
    if ((picked && !wanted) || !suitsParty(city, group, leader, weakest, i)) continue;
    chosen = i;
    picked = wanted;
  }
  return chosen;
}

/**
 * He is picked for a ground where not all of his companions may or dare to hunt, or they are out elsewhere: he goes there without
 * them.
 */
function picksAlone(city: City, hero: Hero, party: Party): boolean {
  const zone = pickedGround(city, hero);
  if (zone < 0) return false;
  if (party.z !== undefined) return !zonePicks(city, hero, party.z);
  return party.ids.some((id) => {
    const other = heroById.get(id);
    if (!other || other === hero) return false;
    return !zonePicks(city, other, zone) || !mayHunt(city, other, zone) || memberOdds(city, other, zone) < LEAST_ODDS;
  });
}

const weakestOf = (group: readonly Hero[], leader: Hero): Hero =>
  group.reduce((least, hero) => (hero.level < least.level ? hero : least), leader);

function goHunting(hero: Hero, zone: Zone, x: number, z: number): void {
  hero.goal = { k: 'zone', zone: zone.id };
  if (zone.belt === undefined) walkTo(hero, x, z, zoneExitAngle(zone));
  else walkBelt(hero, x, z);
  const count = stepCache.counts[zone.id];
  if (count) count.heroes++;
}

const huntingSpot = (city: City, hero: Hero, zone: Zone) =>
  zonePoint(city, zone, zoneDepthFor(hero, zone), 0.08, 0.6, zone.belt === undefined ? undefined : beltAngleFor(hero));

/** Sends off whoever has gathered at the hearth. */
function partyDepart(city: City, party: Party): void {
  delete party.ready;
  const dungeon = party.dw;
  delete party.dw;
  const group: Hero[] = [];
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (hero && isGathered(hero)) group.push(hero);
  }
  const leader = group[0];
  if (!leader || partyMissionStart(city, group, dungeon)) return;
  const chosen = partyGround(city, group, leader);
  const zone = cityZones(city)[chosen];
  if (!zone) return;
  const [x, z] = huntingSpot(city, weakestOf(group, leader), zone);
  const n = group.length;
  party.z = chosen;
  party.n = n;
  party.k = 0;
  party.t = city.time;
  delete party.rv;
  for (let j = 0; j < n; j++) {
    const hero = group[j] as Hero;
    // They set out as if some had hunted before, so that the party's bags don't all fill at once.
    const stagger = n > 1 ? (PARTY_TRIP_STAGGER * (n - 1 - j)) / (n - 1) : 0;
    hero.tripKills = -stagger * partyTripKills(hero);
    hero.tripTime = -stagger * 240;
    const off = j === 0 ? 0 : 1.4;
    goHunting(hero, zone, x + off * Math.cos(2.1 * j), z + off * Math.sin(2.1 * j));
  }
  pushEvent({ t: 'bark', id: leader.id, k: 'answer' });
}

/** A latecomer goes after his party. */
function followParty(city: City, hero: Hero, party: Party): boolean {
  const index = party.z ?? 0;
  const zone = cityZones(city)[index];
  const least = LEAST_ODDS * (isSupport(hero) ? SUPPORT_POWER_DIV : 1);
  if (!zone || heroZoneOdds(city, hero, index) < least) return false;
  if (!mayHunt(city, hero, index) || zoneFull(city, index, zoneHeroCount(index))) return false;
  const leader = fieldLeader(party);
  const [x, z] = leader && huntsIn(leader, index) ? [leader.x, leader.z] : huntingSpot(city, hero, zone);
  hero.tripKills = 0;
  hero.tripTime = 0;
  goHunting(hero, zone, x, z);
  return true;
}

const STRENGTH_PERIOD = 100;
const WORN_OUT = 0.45;

/** Whether the party as a whole has had enough: little health left, and nothing to drink. */
function partyWornOut(city: City, party: Party, zone: number): boolean {
  let health = 0;
  let count = 0;
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (!hero || !huntsIn(hero, zone)) continue;
    if (hero.potions > 0) return false;
    health += hero.hp / fullHealth(city, hero);
    count++;
  }
  return health < WORN_OUT * count;
}

function holdsOut(city: City, leader: Hero, party: Party, zone: number): boolean {
  let sum = 0;
  let count = 0;
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (!hero || !huntsIn(hero, zone)) continue;
    sum += Math.sqrt(heroZoneOdds(city, hero, zone));
    count++;
  }
  if (sum * sum * partySizeFactor(Math.max(1, count)) < partyNeed(leader) * (count > 1 ? 0.4 : 1)) return false;
  return (stepCache.tickIndex + leader.id) % STRENGTH_PERIOD !== 0 || !partyWornOut(city, party, zone);
}

/** Takes the whole party home when it is forced to, has been out long enough, or no longer holds its ground. */
export function partyTripEnd(city: City, leader: Hero, party: Party, forced: boolean): boolean {
  const zone = party.z;
  if (zone === undefined) return false;
  if (!forced && city.time < (party.t ?? 0) + PARTY_TRIP_LEAST && holdsOut(city, leader, party, zone)) return false;
  endTrip(party);
  for (const id of party.ids) {
    const hero = heroById.get(id);
    if (!hero) continue;
    if (huntsIn(hero, zone)) {
      if (hero.bag > 0) pushEvent({ t: 'bark', id: hero.id, k: 'loot' });
      returnToTown(city, hero);
    } else if (walksTo(hero, zone)) returnToTown(city, hero);
  }
  return true;
}

// Finding companions

const FRIEND_LEVELS = 8;

function hasRole(party: Party, role: HeroRole): boolean {
  return party.ids.some((id) => CLASS_BY_ID[heroById.get(id)?.cls ?? '']?.role === role);
}

function hasTank(party: Party): boolean {
  return party.ids.some((id) => TANK_CLASSES.includes(heroById.get(id)?.cls ?? ''));
}

/** How glad he would be of a place in the party; refused when it doesn't suit him. */
function partyFit(hero: Hero, party: Party): number {
  const first = heroById.get(party.ids[0] ?? -1);
  const gap = first ? Math.abs(first.level - hero.level) : Number.POSITIVE_INFINITY;
  if (gap > FRIEND_LEVELS || (hero.trait === 'cautious' && !hasRole(party, 'heal'))) return Number.NEGATIVE_INFINITY;
  const role = CLASS_BY_ID[hero.cls]?.role;
  const tank = isTankClass(hero) && !hasTank(party) ? 10 : 0;
  return tank - gap + (role && !hasRole(party, role) ? (role === 'heal' ? 10 : 6) : 0);
}

function mayFound(city: City, hero: Hero, other: Hero): boolean {
  if (other === hero || other.party !== undefined || other.trait === 'cautious' || !canJoinParty(other)) return false;
  if (isSolo(city, other)) return false;
  if (Math.abs(other.level - hero.level) > FRIEND_LEVELS || other.griefTime > 0) return false;
  if (other.state === 'dead' || other.state === 'away' || other.mis !== undefined || other.hurt) return false;
  return leavesFor('party', other.goal) && !(other.state === 'hunting' && other.zone < 0);
}

/** Those who could come at once are asked first. */
function askOrder(hero: Hero, other: Hero): number {
  const occupied = other.state === 'hunting' || other.state === 'busy' ? 100 : 0;
  return occupied + Math.abs(other.level - hero.level) - (!isTankClass(hero) && isTankClass(other) ? 5 : 0);
}

/** Finds the hero a party, or companions for a new one. */
export function findParty(city: City, hero: Hero): Party | undefined {
  const cap = partyMaxSize(city);
  let best: Party | undefined;
  let most = Number.NEGATIVE_INFINITY;
  for (const party of city.parties ?? []) {
    if (party.lord || party.ids.length >= cap) continue;
    const fit = partyFit(hero, party);
    if (fit <= most) continue;
    most = fit;
    best = party;
  }
  if (best) {
    joinParty(city, best, hero);
    heroNote(city, hero, said('party.note.joined', { name: partyCalled(best) }));
    return best;
  }
  if (hero.trait === 'cautious' || cap < 2) return undefined;
  const friends = city.heroes.filter((other) => mayFound(city, hero, other));
  if (friends.length === 0) return undefined;
  friends.sort((a, b) => askOrder(hero, a) - askOrder(hero, b) || a.id - b.id);
  const group = [hero, ...friends.slice(0, cap - 1)];
  group.sort((a, b) => heroPower(city, b) - heroPower(city, a) || a.id - b.id);
  const party = newParty(
    city,
    group.map(({ id }) => id),
  );
  const note = said('party.note.formed', { name: partyCalled(party) });
  for (const member of group) heroNote(city, member, note);
  return party;
}

/** A hero in town joins his party's rally or trip; true when that is what he does now. */
export function rallyCall(city: City, hero: Hero): boolean {
  let party = ownParty(city, hero);
  if (!party) {
    hero.party = undefined;
    if (isSolo(city, hero)) return false;
    if (!isSupport(hero) && rand(city) >= PARTY_JOIN_CHANCE[hero.trait]) return false;
    party = findParty(city, hero);
  }
  if (!party || party.dg !== undefined || party.ab !== undefined) return false;
  // A dungeon that they gather for already takes no heed of hunting grounds.
  if (party.dw === undefined && picksAlone(city, hero, party)) return false;
  if (party.z !== undefined) return followParty(city, hero, party);
  const plot = plotOfKind(city, 'lodge');
  if (plot < 0) return false;
  const dungeon = party.dw ?? dungeonFor(city, party);
  if (dungeon !== undefined) party.dw = dungeon;
  const [x, z] = plotDoor(plot);
  hero.goal = { k: 'rally', plot };
  walkTo(hero, x + randRange(city, -1.2, 1.2), z + randRange(city, -1.2, 1.2));
  return true;
}
