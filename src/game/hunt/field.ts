import { heroZoneOdds } from '../../core/formulas/cityrules';
import { edictActive, effLevel, variantLevel } from '../../core/formulas/formulas';
import { CITY_RADII, polarPoint, SECTOR_ANGLES } from '../../core/map/layout';
import { sectorPoint } from '../../core/map/zonegeo';
import { dist2, PI } from '../../core/math';
import { randRange } from '../../core/rand';
import { called, said } from '../../core/said';
import { heroSpeed, leaveGround } from '../../core/state/hero';
import { heroNote } from '../../core/state/log';
import { heroClass } from '../../core/tables/classes';
import { MONSTERS } from '../../core/tables/monsters';
import {
  BARD_FLEE_HP,
  HEAL_EVERY,
  MECH_FLEE_SHELL,
  PARTY_FOLLOW_DIST,
  potionHeal,
  STEP_DT,
  VAR_ALCHEMIST_BONUS,
} from '../../core/tables/tuning';
import { ALTAR, cityZones, DEPTHS, HORDE_LINE, TURTLE_GROUND, WALLS, type Zone } from '../../core/tables/zones';
import type { City, Party } from '../../core/types/city';
import type { BarkKind } from '../../core/types/events';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { hordeCount } from '../defence/defence';
import { isCalled } from '../defence/muster';
import { auraOf, fieldLeader, fieldParty, supportHeal } from '../heroes/auras';
import { trySkills, windUpStep } from '../heroes/heroskills';
import { hasMech, skyMechReady } from '../heroes/mechstate';
import { partyTripEnd, partyTripKills } from '../heroes/parties';
import { PICKED_MARGIN, riskNeed } from '../heroes/zonechoice';
import { insideWalls, segmentBlocked } from '../land/obstacles';
import {
  moveAlongPath,
  returnToTown,
  routeAround,
  squareSpot,
  walkAround,
  zoneDepthFor,
  zonePoint,
} from '../land/routing';
import { pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { huntersIn, monsterById } from '../step/fieldlists';
import { engagedBoss, helpedBoss, stepCache } from '../step/stepcache';
import { daredBoss } from './bossdare';
import { bossCrowdPower, droneFires, heroAttack, heroReach, pickTarget } from './combat';
import { comboHold, opensCombos, tryCombo } from './combos';
import { digStep } from './depths';
import { answerHelpCall, calledTarget } from './helpcalls';
import { heroVsMonster, joinsBossCrowd } from './odds';
import { insideAvoid, isAvoided, nearestThreat, type Threat, threatsToAvoid } from './threats';
import { groundOdds } from './together';
import { turtleTrip } from './turtle';

/**
 * What a hero in the field does with his tick: drink, go home, help, choose a target, walk or strike. The order is part
 * of the game. Checks that needn't run every tick fall on another tick for each hero.
 */

/** Every k-th tick of this hero, the o-th of them. */
const due = (hero: Hero, k: number, o: number): boolean => (stepCache.tickIndex + hero.id) % k === o;

const alive = (id: number): Monster | undefined => {
  const monster = id < 0 ? undefined : monsterById.get(id);
  return monster && monster.hp > 0 ? monster : undefined;
};

export const bark = (hero: Hero, k: BarkKind): void => pushEvent({ t: 'bark', id: hero.id, k });

/** Always true: it ends the tick. */
function leave(city: City, hero: Hero): true {
  hero.lull = undefined;
  hero.ft = undefined;
  returnToTown(city, hero);
  return true;
}

// Body

const POTION_BELOW = 0.42;

function drinkPotion(city: City, hero: Hero, maxHp: number): void {
  if (hero.potions <= 0 || hero.hp >= POTION_BELOW * maxHp) return;
  hero.potions--;
  const brew = potionHeal(Math.max(1, effLevel(city, 'alchemist')));
  const amount = maxHp * brew * (1 + VAR_ALCHEMIST_BONUS * variantLevel(city, 'alchemist'));
  hero.hp = Math.min(maxHp, hero.hp + amount);
  pushEvent({ t: 'heal', x: hero.x, z: hero.z, amount: Math.round(amount) });
}

/** The breather after a kill, in seconds. */
const LULL_RANGE = [0.4, 1.2] as const;

function noticeKill(city: City, hero: Hero): void {
  if (hero.zone < 0 || hero.target < 0 || hero.atkCd <= 0 || hero.ft || alive(hero.target)) return;
  hero.target = -1;
  hero.path.length = 0;
  hero.lull = [city.time + randRange(city, LULL_RANGE[0], LULL_RANGE[1]), hero.hp];
}

function isResting(city: City, hero: Hero): boolean {
  const { lull } = hero;
  if (!lull) return false;
  if (city.time < lull[0] && hero.hp >= lull[1] && hero.target < 0) return true;
  hero.lull = undefined;
  return false;
}

// Going home

const WILD_FLEE_HP = 0.5;
const FLEE_HP = 0.4;
/** A target with less of its health left than this is finished first. */
const MECH_FLEE_FINISH = 0.2;
const TRIP_TIME = 240;
/** A call to arms keeps everybody out for so much longer. */
const WAR_TRIP = 1.5;

function tripDone(city: City, { tripKills, tripTime }: Hero, enough: number): boolean {
  if (tripKills < enough && tripTime <= TRIP_TIME) return false;
  return !edictActive(city, 'war') || tripKills >= WAR_TRIP * enough || tripTime > WAR_TRIP * TRIP_TIME;
}

/** A called muster, a wound or a failing robot ends any trip but the defence of the walls. */
function mustGoHome(city: City, hero: Hero): boolean {
  if (isCalled(city, hero) || hero.hurt) return leave(city, hero);
  if (!hero.mech || hero.mech.f >= MECH_FLEE_SHELL[hero.trait] || !hasMech(city, hero)) return false;
  const target = alive(hero.target);
  if (target && target.hp <= MECH_FLEE_FINISH * target.maxHp) return false;
  bark(hero, 'flee');
  return leave(city, hero);
}

/** Whether the reason for which he stands outside the hunting zones is gone, or his strength is. */
function leavesPost(city: City, hero: Hero, maxHp: number): boolean {
  const health = hero.hp / maxHp;
  switch (hero.zone) {
    case WALLS:
      return stepCache.wallFoes === 0 || health < 0.25;
    case HORDE_LINE:
      return health < 0.3 || hordeCount === 0;
    case ALTAR:
      return !city.worldBoss.active || (health < 0.25 && hero.potions <= 0);
    case TURTLE_GROUND:
      return !alive(city.turtle?.id ?? -1) || (health < 0.3 && hero.potions <= 0);
    default:
      return false;
  }
}

function fleeBelow(hero: Hero, zone: Zone): number {
  if (auraOf(hero)?.bard) return BARD_FLEE_HP;
  return zone.wild ? WILD_FLEE_HP : FLEE_HP;
}

function endsHunt(city: City, hero: Hero, zone: Zone, maxHp: number, party: Party | undefined): boolean {
  if (zone.front?.sky && !skyMechReady(city, hero)) return leave(city, hero);
  if (hero.potions <= 0 && hero.hp < fleeBelow(hero, zone) * maxHp) {
    bark(hero, 'flee');
    return leave(city, hero);
  }
  const leads = party !== undefined && fieldLeader(party) === hero;
  if (leads && due(hero, 20, 0) && partyTripEnd(city, hero, party, false)) return true;
  if ((hero.st ?? 100) < 10) {
    bark(hero, 'tired');
    return leads ? partyTripEnd(city, hero, party, true) : leave(city, hero);
  }
  if (!tripDone(city, hero, partyTripKills(hero))) return false;
  if (alive(hero.target)?.boss || (hero.lull && city.time < hero.lull[0])) return false;
  if (hero.bag > 0) bark(hero, 'loot');
  return leave(city, hero);
}

// Errands in the field

const HEAL_TICKS = Math.round(HEAL_EVERY / STEP_DT);

function healOthers(city: City, hero: Hero): void {
  if (!due(hero, HEAL_TICKS, 0)) return;
  if (heroClass(hero)?.role === 'heal') supportHeal(city, hero, false);
  else if (hero.cls === 'medic') supportHeal(city, hero, true);
}

const HORDE_HELP_R = 45;

/** A hunter near the section under attack comes to the wall, while it needs him. */
function hordeHelp(city: City, hero: Hero, maxHp: number): boolean {
  const on = city.horde?.on;
  if (!on || hero.hp < 0.6 * maxHp || on.fell?.includes(hero.id) || fieldParty(hero)) return false;
  if (huntersIn(city, HORDE_LINE).length >= 2 * on.ids.length) return false;
  const [x, z] = polarPoint(CITY_RADII.wallR - 4, SECTOR_ANGLES[on.sec] ?? 0);
  if (dist2(hero.x, hero.z, x, z) > HORDE_HELP_R * HORDE_HELP_R) return false;
  leaveGround(hero);
  hero.goal = { k: 'zone', zone: HORDE_LINE };
  hero.path = routeAround(hero.x, hero.z, x, z);
  hero.state = 'moving';
  bark(hero, 'defend');
  return true;
}

/** Whatever calls a hunter elsewhere; true when he goes. */
function followsCall(city: City, hero: Hero, maxHp: number, party: Party | undefined): boolean {
  const fightsBoss = alive(hero.target)?.boss === true;
  if (helpedBoss.size > 0 && !fightsBoss && due(hero, 20, 0) && answerHelpCall(city, hero)) return true;
  if (hordeCount > 0 && due(hero, 20, 15) && hordeHelp(city, hero, maxHp)) return true;
  if (party || fightsBoss || !due(hero, 20, 10) || !alive(city.turtle?.id ?? -1)) return false;
  return hero.hp > 0.6 * maxHp && turtleTrip(city, hero, true);
}

function bossHelpWanted(city: City, hero: Hero, boss: Monster, maxHp: number): boolean {
  if (hero.hp < 0.5 * maxHp) return false;
  if (!joinsBossCrowd(hero, heroVsMonster(city, hero, boss))) return false;
  return bossCrowdPower(city, boss) >= (hero.trait === 'cautious' ? 1 : 0.7);
}

function helpAgainstBoss(city: City, hero: Hero, maxHp: number): void {
  const boss = engagedBoss.get(hero.zone);
  if (!boss || boss.hp <= 0 || boss.id === hero.target || !bossHelpWanted(city, hero, boss, maxHp)) return;
  hero.target = boss.id;
  bark(hero, 'answer');
}

// The target

const NEAR_LEADER = 10;

function followedTarget(city: City, hero: Hero, leader: Hero): Monster | undefined {
  if (!due(hero, 4, 0)) return undefined;
  const own = pickTarget(city, hero);
  if (own && dist2(own.x, own.z, leader.x, leader.z) <= NEAR_LEADER * NEAR_LEADER) return own;
  return alive(leader.target);
}

function findTarget(city: City, hero: Hero, leader: Hero | undefined): Monster | undefined {
  const current = alive(hero.target);
  if (current) return current;
  const boss = calledTarget(hero) ?? daredBoss(city, hero);
  const target = boss ?? (leader ? followedTarget(city, hero, leader) : pickTarget(city, hero)) ?? undefined;
  hero.target = target?.id ?? -1;
  return target;
}

const reachOf = (city: City, hero: Hero, monster: Monster): number =>
  heroReach(city, hero) + (MONSTERS[monster.type]?.r ?? 0.5);

function inReach(city: City, hero: Hero, monster: Monster): boolean {
  const reach = reachOf(city, hero, monster);
  return dist2(hero.x, hero.z, monster.x, monster.z) <= reach * reach;
}

/** The threats of the hero whose turn it is. */
const NO_THREATS: readonly Threat[] = [];
let threats = NO_THREATS;

/** Whether going for the monster would lead him too near to something that he avoids. */
function luresIntoDanger(city: City, hero: Hero, monster: Monster): boolean {
  if (monster.target === hero.id || isAvoided(threats, monster)) return false;
  return insideAvoid(threats, monster.x, monster.z) && !inReach(city, hero, monster);
}

function avoidThreats(city: City, hero: Hero, target: Monster | undefined): Monster | undefined {
  if (target && luresIntoDanger(city, hero, target)) {
    target = pickTarget(city, hero, luresIntoDanger) ?? undefined;
    hero.target = target?.id ?? -1;
  }
  if (target || (hero.path.length >= 2 && !due(hero, 10, 0))) return target;
  const threat = nearestThreat(threats, hero.x, hero.z);
  if (threat) {
    const { monster, r } = threat;
    const d = Math.max(0.1, Math.sqrt(dist2(hero.x, hero.z, monster.x, monster.z)));
    const away = (r + 4) / d;
    setPath(hero, monster.x + (hero.x - monster.x) * away, monster.z + (hero.z - monster.z) * away);
  }
  return undefined;
}

// Walking

/** Emptying a list is dear, even when there is nothing in it. */
function dropPath({ path }: Hero): void {
  if (path.length > 0) path.length = 0;
}

function setPath(hero: Hero, x: number, z: number): void {
  hero.path.length = 2;
  hero.path[0] = x;
  hero.path[1] = z;
}

function followLeader(city: City, hero: Hero, leader: Hero, party: Party, dt: number): void {
  if (hero.path.length < 2 || due(hero, 10, 0)) {
    const place = party.ids.indexOf(hero.id) - (party.ids.length - 1) / 2;
    const a = leader.face + PI + 0.75 * place;
    setPath(hero, leader.x + PARTY_FOLLOW_DIST * Math.cos(a), leader.z - PARTY_FOLLOW_DIST * Math.sin(a));
  }
  const far = dist2(hero.x, hero.z, leader.x, leader.z) > 4 * PARTY_FOLLOW_DIST * PARTY_FOLLOW_DIST;
  moveAlongPath(hero, heroSpeed(city, hero) * (far ? 1 : 0.6) * dt);
}

const BELT_SHUN_TIME = 900;
const BELT_ALONE_ODDS = 0.6;

/** Someone who came with others and is by himself now may be too weak for the belt. */
const beltAlone = (city: City, hero: Hero, zone: Zone): boolean =>
  zone.belt !== undefined && zone.id > 0 && heroZoneOdds(city, hero, zone.id) < BELT_ALONE_ODDS;

/** Whoever wouldn't have come to the sky isle by himself stays only while there are enough with him. */
const skyAlone = (city: City, hero: Hero, zone: Zone): boolean =>
  zone.front?.sky === true && groundOdds(city, zone.id) < riskNeed(hero) - PICKED_MARGIN;

/** Stations of a round over the sky isle, as depth and side. */
const SKY_ROUND = [
  [0.25, 0],
  [0.45, 0.5],
  [0.7, 0.45],
  [0.8, 0],
  [0.7, -0.45],
  [0.45, -0.5],
] as const;
const SKY_STAY = 45;
/** Seconds for which he then looks for company. */
const SKY_ASK_TIME = 900;

/** Each hero begins his round elsewhere and moves on when a station has nothing for him. */
function skyWaypoint(hero: Hero, zone: Zone) {
  const round = hero.id + Math.floor(Math.max(0, hero.tripTime) / SKY_STAY);
  const [depth, side] = SKY_ROUND[round % SKY_ROUND.length] ?? SKY_ROUND[0];
  return sectorPoint(zone, depth, side);
}

const CLEAR_TRIES = 4;

function wanderInZone(city: City, hero: Hero, zone: Zone): void {
  if (zone.front?.sky) {
    const [x, z] = skyWaypoint(hero, zone);
    setPath(hero, x + randRange(city, -5, 5), z + randRange(city, -5, 5));
    return;
  }
  const angle = zone.belt === undefined ? undefined : (Math.atan2(hero.z, hero.x) * 180) / PI;
  for (let i = 0; i < CLEAR_TRIES; i++) {
    const [x, z] = zonePoint(city, zone, zoneDepthFor(hero, zone), 0.15, 0.8, angle);
    setPath(hero, x, z);
    if (threats.length === 0 || !insideAvoid(threats, x, z)) return;
  }
}

function newWay(city: City, hero: Hero, zone: Zone | undefined): void {
  if (zone) wanderInZone(city, hero, zone);
  else if (hero.zone === WALLS) {
    const [x, z] = squareSpot(city);
    hero.path = routeAround(hero.x, hero.z, x, z);
  } else if (hero.zone === HORDE_LINE) {
    const [x, z] = polarPoint(CITY_RADII.wallR - 4, SECTOR_ANGLES[city.horde?.on?.sec ?? 0] ?? 0);
    hero.path = routeAround(hero.x, hero.z, x, z);
  }
}

/** Looks around for something to hunt. */
function wander(city: City, hero: Hero, zone: Zone | undefined, party: Party | undefined, dt: number): void {
  if (zone && due(hero, 20, 0)) {
    if (!party && skyAlone(city, hero, zone)) {
      hero.skyAsk = city.time + SKY_ASK_TIME;
      heroNote(city, hero, said('sim.note.skyAlone'));
      leave(city, hero);
      return;
    }
    if (zone.front?.sky && hero.tripTime > SKY_STAY) {
      const [x, z] = skyWaypoint(hero, zone);
      if (dist2(hero.x, hero.z, x, z) > 20 * 20) setPath(hero, x, z);
    } else if (!party && beltAlone(city, hero, zone)) {
      hero.shun = [zone.id, city.time + BELT_SHUN_TIME, 1];
      bark(hero, 'tired');
      heroNote(city, hero, said('sim.note.beltAlone', { where: called(zone) }));
      leave(city, hero);
      return;
    }
  }
  if (hero.path.length < 2) newWay(city, hero, zone);
  moveAlongPath(hero, heroSpeed(city, hero) * 0.6 * dt);
}

function isBlocked(hero: Hero, target: Monster): boolean {
  if (hero.zone === HORDE_LINE && insideWalls(hero.x, hero.z) !== insideWalls(target.x, target.z)) return true;
  return segmentBlocked(hero.x, hero.z, target.x, target.z);
}

/** Brings him nearer to his target; true when it is within his reach. */
function approach(city: City, hero: Hero, target: Monster, dt: number): boolean {
  const reach = reachOf(city, hero, target);
  const d2 = dist2(hero.x, hero.z, target.x, target.z);
  if (d2 <= reach * reach) {
    dropPath(hero);
    return true;
  }
  const step = heroSpeed(city, hero) * dt;
  if (isBlocked(hero, target)) {
    walkAround(hero, target.x, target.z, step);
    return false;
  }
  dropPath(hero);
  facePoint(hero, target.x, target.z);
  const d = Math.sqrt(d2);
  const share = Math.min(step, d - 0.85 * reach) / d;
  hero.x += (target.x - hero.x) * share;
  hero.z += (target.z - hero.z) * share;
  return false;
}

function strike(city: City, hero: Hero, target: Monster, maxHp: number): void {
  facePoint(hero, target.x, target.z);
  if ((hero.sk?.length || hero.an) && due(hero, 5, 0)) trySkills(city, hero, target, maxHp);
  const pause = (heroClass(hero)?.cd ?? 1) / (auraOf(hero)?.haste ?? 1);
  while (hero.atkCd <= 0 && target.hp > 0) {
    hero.atkCd += pause * randRange(city, 0.92, 1.08);
    heroAttack(city, hero, target);
  }
}

// The tick

/** All that comes before the fight; true when it takes the tick. */
function isOccupied(city: City, hero: Hero, maxHp: number, dt: number, party: Party | undefined): boolean {
  const zone = cityZones(city)[hero.zone];
  if (hero.zone !== WALLS && hero.zone !== HORDE_LINE && mustGoHome(city, hero)) return true;
  if (leavesPost(city, hero, maxHp)) return leave(city, hero);
  if (hero.zone === DEPTHS && digStep(city, hero, maxHp, dt)) return true;
  if (zone && endsHunt(city, hero, zone, maxHp, party)) return true;
  if (windUpStep(city, hero) || comboHold(city, hero)) return true;
  if (hero.sk?.length && due(hero, 20, 13) && opensCombos(hero.cls) && tryCombo(city, hero)) return true;
  if (isResting(city, hero)) return true;
  if (!zone) return false;
  healOthers(city, hero);
  if (followsCall(city, hero, maxHp, party)) return true;
  if (due(hero, 10, 5)) helpAgainstBoss(city, hero, maxHp);
  return false;
}

/** The tick of a hunting hero up to his blows; true when he has a target within reach. */
function seekFight(city: City, hero: Hero, maxHp: number, dt: number): Monster | null {
  const party = fieldParty(hero);
  if (isOccupied(city, hero, maxHp, dt, party)) return null;
  const first = party && fieldLeader(party);
  const leader = first !== hero && first?.state === 'hunting' && first.zone === hero.zone ? first : undefined;
  let target = findTarget(city, hero, leader);
  // Whoever can strike from where he stands goes nowhere dangerous.
  const wary = !leader && hero.zone >= 0 && !(target && inReach(city, hero, target));
  threats = (wary && threatsToAvoid(city, hero)) || NO_THREATS;
  if (threats.length > 0) target = avoidThreats(city, hero, target);
  if (target) {
    if (approach(city, hero, target, dt)) return target;
    if (due(hero, 20, 9)) droneFires(city, hero, target);
    return null;
  }
  if (leader && party) followLeader(city, hero, leader, party, dt);
  else wander(city, hero, cityZones(city)[hero.zone], party, dt);
  return null;
}

/** One tick of a hero in the field, wherever that is. */
export function fieldTick(city: City, hero: Hero, maxHp: number, dt: number): void {
  drinkPotion(city, hero, maxHp);
  hero.tripTime += dt;
  noticeKill(city, hero);
  const target = seekFight(city, hero, maxHp, dt);
  if (target) strike(city, hero, target, maxHp);
  else if (hero.atkCd < 0) hero.atkCd = 0;
}
