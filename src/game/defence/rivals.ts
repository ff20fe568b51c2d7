import { heroZoneOdds } from '../../core/formulas/cityrules';
import { cityHpFactor, monsterHitCityMul } from '../../core/formulas/formulas';
import { PIT_FROM, PIT_TO } from '../../core/map/zonegeo';
import { clamp, dist, dist2 } from '../../core/math';
import { rand, randPick, randRange } from '../../core/rand';
import { called } from '../../core/said';
import { HOUR_S } from '../../core/spans';
import { line, pushLog } from '../../core/state/log';
import { BASE_CLASSES, CLASS_BY_ID } from '../../core/tables/classes';
import { MONSTER_SPEED_UNIT, MONSTER_STRIKE_GAP, MONSTERS, monsterHit, monsterHp } from '../../core/tables/monsters';
import { heroName } from '../../core/tables/names';
import {
  type ByTrait,
  mulLevels,
  RIVAL_PARTY_CAP,
  RIVAL_PARTY_TTL,
  rivalGrowth,
  rivalPurse,
  rivalWeakness,
  SHARED_PARTY_ODDS,
  SHARED_ZONE_CHANCE,
  STEP_DT,
} from '../../core/tables/tuning';
import { cityZones, sharedKind, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { mayComeAlong, setOutTogether } from '../heroes/company';
import { mechPrefersOther } from '../heroes/mechzones';
import { riskNeed } from '../heroes/zonechoice';
import { mayHunt, zoneAllows, zoneFull, zoneRuleCap } from '../heroes/zonerules';
import { killMonster } from '../hunt/loot';
import { walkToward } from '../hunt/monsterwalk';
import { heroMight } from '../hunt/odds';
import { spawnMonster } from '../hunt/spawn';
import { validTarget } from '../hunt/targets';
import { skyFrontZone } from '../hunt/tension';
import { zoneDepthFor, zoneExitAngle, zonePoint } from '../land/routing';
import { pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { monsterById, monstersIn } from '../step/fieldlists';
import { heroById, stepCache, zoneHeroCount } from '../step/stepcache';
import { lordPower, lordRecords, RIVAL_LORDS } from './lords';

/** The neighbour lords: how strong they are, and what their heroes do in the grounds that all lords share. */

/** Lords gather strength, and send parties, once in so many steps. */
const LORD_STEPS = 32;
const PARTY_GAP = [25, 70] as const;
const POTIONS = 2;

// The lords

/** The lord's power now: it grows with the city's age, and is low for a while after a raid on him. */
export function refreshPower(city: City, index: number): void {
  const record = lordRecords(city)[index];
  const base = RIVAL_LORDS[index]?.pow;
  if (!record || base === undefined) return;
  record.pow = rivalGrowth(base, city.time / HOUR_S) * (1 - rivalWeakness(record.heal ?? 0, city.time));
}

/** Draws a lord by his power; his grudge against the city makes him up to four times as likely when it counts. */
export function drawLord(city: City, withGrudge: boolean): number {
  const records = lordRecords(city);
  const weight = (i: number) => lordPower(city, i) * (withGrudge ? 1 + (records[i]?.grudge ?? 0) : 1);
  let total = 0;
  for (let i = 0; i < RIVAL_LORDS.length; i++) total += weight(i);
  let left = rand(city) * total;
  const last = RIVAL_LORDS.length - 1;
  for (let i = 0; i < last; i++) {
    left -= weight(i);
    if (left < 0) return i;
  }
  return last;
}

// Their parties

/** One of a lord's heroes; he fights like a monster, but has a class, a name and a purse. */
export function spawnRival(city: City, index: number, level: number, zone: number, [x, z]: Point, hpMul = 1): Monster {
  const power = lordPower(city, index);
  const rival = spawnMonster(city, 'rival', level, zone, x, z, false, power * hpMul);
  rival.cls = randPick(city, BASE_CLASSES).id;
  rival.lord = index;
  rival.nm = heroName(() => rand(city));
  rival.purse = rivalPurse(level, power);
  rival.pots = POTIONS;
  return rival;
}

/** On the floor of the pit, where duels are fought. */
const pitSpot = (city: City, zone: Zone): Point =>
  zonePoint(city, zone, (PIT_FROM + PIT_TO) / 2, (PIT_TO - PIT_FROM) / 2 - 0.1, 0.85);

/** At the front most neighbours only hunt; the others would rather duel. */
const FRONT_DUELLISTS = 0.1;

function sendFighter(city: City, index: number, zone: Zone, from: number, depth: number): void {
  const { minL, maxL } = zone;
  const extra = mulLevels(lordPower(city, from));
  let spot: Point;
  let level: number;
  if (zone.front) {
    spot = zonePoint(city, zone, 0.06 + 0.86 * depth, 0.04, 0.6);
    const usual = Math.round(minL + depth * (maxL - minL) + randRange(city, -6, 6));
    level = clamp(usual + extra, minL, maxL + 4);
  } else {
    spot = zone.pit ? pitSpot(city, zone) : zonePoint(city, zone, 0.92, 0.05, 0.7);
    level = clamp(minL + Math.floor(rand(city) * (maxL - minL + 1)) + extra, minL, maxL + 8);
  }
  const rival = spawnRival(city, from, level, index, spot, zone.front ? 2 : 1);
  rival.peace = zone.shared === 'pve' || (!zone.shared && rand(city) >= FRONT_DUELLISTS);
  rival.ttl = randRange(city, RIVAL_PARTY_TTL[0], RIVAL_PARTY_TTL[1]);
}

function partyTick(city: City, index: number, zone: Zone, kind: 'pve' | 'pvp'): void {
  const state = city.zones[index];
  const count = stepCache.counts[index];
  if (!state || !count) return;
  state.rivalT = (state.rivalT ?? 0) - LORD_STEPS * STEP_DT;
  const cap = RIVAL_PARTY_CAP[kind];
  if (state.rivalT > 0 || count.rivals >= cap) return;
  state.rivalT = randRange(city, PARTY_GAP[0], PARTY_GAP[1]);
  const from = drawLord(city, false);
  const size = (kind === 'pvp' ? 2 : 1) + Math.floor(2 * rand(city));
  const depth = zone.front ? rand(city) : 0;
  for (let n = 0; n < size && count.rivals < cap; n++) {
    sendFighter(city, index, zone, from, depth);
    count.rivals++;
  }
}

/** Grounds of all lords are always open, the city's own only once it has opened them. */
const isVisited = (city: City, { shared }: Zone, index: number): boolean =>
  shared !== undefined || (city.zones[index]?.unlocked === true && sharedKind(city, index) !== undefined);

export function rivalSpawnTick(city: City): void {
  if (stepCache.tickIndex % LORD_STEPS !== 0) return;
  const zones = cityZones(city);
  if (!zones.some((zone, i) => isVisited(city, zone, i))) return;
  for (let i = 0; i < RIVAL_LORDS.length; i++) refreshPower(city, i);
  for (let i = 0; i < zones.length; i++) {
    const zone = zones[i];
    const kind = sharedKind(city, i);
    if (zone && kind && isVisited(city, zone, i)) partyTick(city, i, zone, kind);
  }
}

// One of their fighters

const LOOK_STEPS = 10;
const COMRADE_REACH2 = 14 * 14;
/** Bosses draw a fighter from that much farther away. */
const BOSS_LURE = 12;
const ARM = 1.9;
/** Part of its prey's health that one blow takes. */
const PREY_SHARE = 0.22;
const BOSS_SHARE = 0.0015;

/** He joins a comrade who fights one of our heroes. */
function joinsComrade(city: City, rival: Monster): boolean {
  for (const other of monstersIn(city, rival.zone)) {
    if (other === rival || other.type !== 'rival' || other.lord !== rival.lord || other.hp <= 0) continue;
    if (other.target < 0 || dist2(other.x, other.z, rival.x, rival.z) > COMRADE_REACH2) continue;
    const hero = heroById.get(other.target);
    if (!hero || !validTarget(rival, hero)) continue;
    rival.target = hero.id;
    rival.prey = undefined;
    return true;
  }
  return false;
}

function preyOf(city: City, rival: Monster, looks: boolean): Monster | undefined {
  const prey = rival.prey === undefined ? undefined : monsterById.get(rival.prey);
  if (prey && prey.hp > 0 && prey.zone === rival.zone) return prey;
  rival.prey = undefined;
  if (!looks) return undefined;
  let best: Monster | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const monster of monstersIn(city, rival.zone)) {
    if (monster.hp <= 0 || monster.type === 'rival' || monster.zone !== rival.zone) continue;
    const d = dist(monster.x, monster.z, rival.x, rival.z) - (monster.boss ? BOSS_LURE : 0);
    if (d >= least) continue;
    least = d;
    best = monster;
  }
  if (best) rival.prey = best.id;
  return best;
}

function strikePrey(city: City, rival: Monster, prey: Monster): void {
  const from = rival.lord ?? 0;
  const cls = CLASS_BY_ID[rival.cls ?? ''];
  const { x, z } = rival;
  while (rival.atkCd <= 0 && prey.hp > 0) {
    rival.atkCd += MONSTER_STRIKE_GAP * randRange(city, 0.9, 1.1);
    const share = prey.boss ? BOSS_SHARE : PREY_SHARE;
    const damage = prey.maxHp * share * lordPower(city, from) * randRange(city, 0.85, 1.15);
    prey.hp -= damage;
    if (prey.dmgBy) prey.dmgBy[-1 - from] = (prey.dmgBy[-1 - from] ?? 0) + damage;
    pushEvent({ t: 'atk', kind: cls?.attack ?? 'melee', x, z, y: 0.9, tx: prey.x, tz: prey.z, color: cls?.color });
  }
  if (prey.hp > 0) return;
  killMonster(city, prey, null, true);
  rival.prey = undefined;
}

/** What a rival fighter does while he has no quarrel with our heroes: he hunts. */
export function rivalStep(city: City, rival: Monster, dt: number): void {
  const looks = (stepCache.tickIndex + rival.id) % LOOK_STEPS === 0;
  if (looks && !rival.peace && joinsComrade(city, rival)) return;
  const prey = preyOf(city, rival, looks);
  if (!prey) return;
  const reach = ARM + (MONSTERS[prey.type]?.r ?? 0.5);
  const away = dist(rival.x, rival.z, prey.x, prey.z);
  facePoint(rival, prey.x, prey.z);
  if (away <= reach) {
    strikePrey(city, rival, prey);
    return;
  }
  const step = (MONSTERS.rival?.speed ?? 1) * MONSTER_SPEED_UNIT * dt;
  walkToward(rival, prey.x, prey.z, Math.min(step, away - 0.9 * reach));
  if (rival.atkCd < 0) rival.atkCd = 0;
}

// Duels

// How we compare

/** What an average fighter of the lords deals in that zone, times what he withstands. */
function rivalMight(city: City, zone: Zone): number {
  let power = 0;
  for (let i = 0; i < RIVAL_LORDS.length; i++) power += lordPower(city, i) / RIVAL_LORDS.length;
  const level = (zone.minL + zone.maxL) / 2 + mulLevels(power);
  const hp = monsterHp('rival', level) * cityHpFactor(city) * power;
  return (hp * monsterHit('rival', level) * monsterHitCityMul(city) * power) / MONSTER_STRIKE_GAP;
}

/** A hero's odds in a duel with one of them; 1 is an even fight. */
function pvpOdds(city: City, hero: Hero, index: number): number {
  const zone = cityZones(city)[index];
  return zone ? heroMight(city, hero) / rivalMight(city, zone) : 0;
}

/** Our best heroes who may enter against as many of theirs as the zone ever sees; below 1 we are weaker. */
export function sharedZoneOdds(city: City, index: number): number {
  const zone = cityZones(city)[index];
  const kind = sharedKind(city, index);
  if (!zone || !kind) return 0;
  const ours: number[] = [];
  for (const hero of city.heroes) {
    if (hero.state === 'gone' || hero.level < zone.minL || !zoneAllows(city, hero, index)) continue;
    ours.push(Math.sqrt(heroMight(city, hero)));
  }
  ours.sort((a, b) => b - a);
  const cap = RIVAL_PARTY_CAP[kind];
  return ours.slice(0, cap).reduce((sum, one) => sum + one, 0) / (cap * Math.sqrt(rivalMight(city, zone)));
}

// Trips together

const TRIP_ODDS = 0.8;
const COMPANION_ODDS = 0.6;
/** Below these odds nobody goes alone where duels are fought. */
const DUEL_ODDS = 0.7;
/** How a hero's character changes his wish for shared grounds. */
const SHARED_WISH: Readonly<Record<'pve' | 'pvp', ByTrait>> = {
  pve: { brave: 1.5, greedy: 1.5, normal: 1, loyal: 1, cautious: 0.6 },
  pvp: { brave: 1.5, greedy: 1.5, normal: 1, loyal: 1, cautious: 0.2 },
};

const namesOf = (group: readonly Hero[]): string => group.map((hero) => hero.name).join(', ');
const townFirst = (a: Hero, b: Hero): number => Number(b.state === 'town') - Number(a.state === 'town');

/** How many more may hunt in a zone; without a limit of the lord's, as many as a group ever wants. */
function roomIn(city: City, zone: number, unlimited: number): number {
  const cap = zoneRuleCap(city, zone);
  return cap > 0 ? cap - zoneHeroCount(zone) : unlimited;
}

/** One of the shared grounds that the hero may enter, -1 when there is none. */
function drawSharedZone(city: City, hero: Hero): number {
  const open: number[] = [];
  const zones = cityZones(city);
  for (let i = 0; i < zones.length; i++) {
    const zone = zones[i];
    if (!zone?.shared || hero.level < zone.minL || !mayHunt(city, hero, i)) continue;
    if (!zoneFull(city, i, zoneHeroCount(i))) open.push(i);
  }
  return open.length > 0 ? randPick(city, open) : -1;
}

/** A hero's wish to hunt where the other lords' heroes hunt, alone or with friends; true when he sets out. */
export function sharedZoneTrip(city: City, hero: Hero): boolean {
  const index = drawSharedZone(city, hero);
  const zone = cityZones(city)[index];
  const kind = sharedKind(city, index);
  if (!zone || !kind || mechPrefersOther(city, hero, index)) return false;
  if (rand(city) >= SHARED_ZONE_CHANCE[kind] * SHARED_WISH[kind][hero.trait]) return false;
  if (heroZoneOdds(city, hero, index) < TRIP_ODDS) return false;

  const needsParty = sharedZoneOdds(city, index) < SHARED_PARTY_ODDS[kind];
  const friends = city.heroes.filter(
    (other) =>
      other !== hero &&
      other.level >= zone.minL &&
      !(kind === 'pvp' && other.trait === 'cautious') &&
      mayComeAlong(city, other, index) &&
      heroZoneOdds(city, other, index) >= COMPANION_ODDS &&
      !mechPrefersOther(city, other, index),
  );
  if (needsParty && friends.length < 2) return false;
  if (!needsParty && kind === 'pvp' && friends.length === 0 && pvpOdds(city, hero, index) < DUEL_ODDS) return false;
  const room = roomIn(city, index, 9);
  if (needsParty && room < 3) return false;

  friends.sort(townFirst);
  const group = [hero, ...friends.slice(0, Math.min(needsParty ? 3 : 2, room - 1))];
  const spot = zonePoint(city, zone, zoneDepthFor(hero, zone), 0.05, 0.4);
  setOutTogether(city, group, index, spot, 1.5, zoneExitAngle(zone));
  if (group.length > 1) {
    const news = { icon: zone.icon, names: namesOf(group), zone: called(zone) };
    pushLog(city, line(kind === 'pvp' ? 'sim.log.partyOutPvp' : 'sim.log.partyOut', news), 'hero');
  }
  return true;
}

const SKY_PARTY_CHANCE = 0.2;
const SKY_WISH: ByTrait = { brave: 1.5, greedy: 1.5, normal: 1, loyal: 1, cautious: 0.6 };
const SKY_ODDS = 0.5;
const SKY_GROUP = 4;

/** He turned back from the sky alone and now asks everybody to come with him. */
const skyEager = (city: City, hero: Hero): boolean => (hero.skyAsk ?? 0) > city.time;

/** Pilots who are too weak for the sky alone fly there together; true when they set out. */
export function skyPartyTrip(city: City, hero: Hero): boolean {
  const index = skyFrontZone(city);
  const zone = cityZones(city)[index];
  if (!zone || !city.zones[index]?.unlocked || !mayHunt(city, hero, index)) return false;
  if (zoneFull(city, index, zoneHeroCount(index), 2)) return false;
  const odds = heroZoneOdds(city, hero, index);
  if (odds < SKY_ODDS) return false;
  const chance = skyEager(city, hero) ? 1 : SKY_PARTY_CHANCE * SKY_WISH[hero.trait];
  if (rand(city) >= chance) return false;

  const friends: { other: Hero; odds: number }[] = [];
  for (const other of city.heroes) {
    if (other === hero || other.hurt !== undefined || !mayComeAlong(city, other, index)) continue;
    const his = heroZoneOdds(city, other, index);
    if (his >= SKY_ODDS) friends.push({ other, odds: his });
  }
  friends.sort((a, b) => townFirst(a.other, b.other) || b.odds - a.odds);
  friends.length = Math.min(friends.length, Math.min(SKY_GROUP, roomIn(city, index, SKY_GROUP)) - 1);
  const strength = friends.reduce((sum, friend) => sum + Math.sqrt(friend.odds), Math.sqrt(odds)) ** 2;
  if (friends.length === 0 || strength < riskNeed(hero)) return false;

  const group = [hero, ...friends.map(({ other }) => other)];
  setOutTogether(city, group, index, zonePoint(city, zone, 0.5, 0, 1), 2.5);
  pushLog(city, line('sim.log.skyParty', { icon: zone.icon, names: namesOf(group), zone: called(zone) }), 'hero');
  return true;
}
