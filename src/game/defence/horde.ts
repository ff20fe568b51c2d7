/*
 * Takes a horde from its date to its end. hordeTick waits for horde.next and gathers a pack,
 * marchOff turns it into raiders and opens horde.on, and that record stands until hordeEndCheck
 * deletes it and sets the next date. Meanwhile hordeMonsterStep moves one raider at a time,
 * choosing by its place and the state of the section. Raiders carry ag 2 and strengthened health,
 * which makeRaider and calmRaider change together. The last part serves the heroes, called to the
 * wall or struck on the road.
 */
import { holdsGround } from '../../core/formulas/cityrules';
import { SPIKE_DAMAGE, sectorOpen, wallRecord, wallSectorHp, wallUnderAttack } from '../../core/formulas/wall';
import { CITY_RADII, polarPoint, SECTOR_ANGLES, sectorOfAngle } from '../../core/map/layout';
import { DEGREE, dist, dist2, fastAtan2 } from '../../core/math';
import { rand, randPick, randRange } from '../../core/rand';
import { called } from '../../core/said';
import { hallLevel } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { leavesFor } from '../../core/tables/errands';
import { MONSTER_SPEED_UNIT, MONSTER_STRIKE_GAP, MONSTERS } from '../../core/tables/monsters';
import { AGGRO_HP_MUL, hordeNearest, hordeSize, hordeStrength } from '../../core/tables/tuning';
import { cityZones, HORDE_LINE } from '../../core/tables/zones';
import type { City, HordeRecord } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { wakeSleepers } from '../heroes/sleep';
import { heroAttack, heroReach } from '../hunt/combat';
import { killMonster } from '../hunt/loot';
import { stepToward } from '../hunt/monsterwalk';
import { spawnMonster } from '../hunt/spawn';
import { callToDefend } from '../hunt/struck';
import { insideWalls, segmentBlocked } from '../land/obstacles';
import { zonePoint } from '../land/routing';
import { effectsShown, pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { monsterById, monstersChanged } from '../step/fieldlists';
import { heroById } from '../step/stepcache';
import { raidSteal, wallDamage } from './raiders';

/** Now and then a pack of raging beasts leaves the field, batters one section of the wall and pours through the gap. */

const { wallR } = CITY_RADII;
/** Seconds after which a horde that got nowhere breaks up. */
const HORDE_TIME = 480;
const RETRY_TIME = 60;
/** Seconds to the next horde: long at first, shorter with each wave. */
const hordeGap = (wave: number): number => Math.max(600, 1200 - 30 * wave);
/** A belt this full sends none of its own and nobody new. */
const BELT_FULL = 1.3;

/** What there is to rob; poor cities meet smaller packs. */
const cityValue = (city: City): number => Math.max(0, city.treasury);
const angleOf = (x: number, z: number): number => (fastAtan2(z, x) * 180) / Math.PI;
/**
 * Squared, so compare it only with other squares, as with SQUARE_R * SQUARE_R. The city's centre
 * is the origin.
 */
export const fromCentre2 = ({ x, z }: Monster): number => x * x + z * z;

// Who marches

function hordeCandidate(city: City, monster: Monster): boolean {
  // A beast that already has a target stays with it, and bosses and those with moon set never
  // march.
  return (
    monster.ag === 1 &&
    monster.hp > 0 &&
    monster.target < 0 &&
    !monster.moon &&
    !monster.boss &&
    holdsGround(city, monster.zone)
  );
}

/** Its strength shows in its blows, in what it can bear and in what it pays. */
function makeRaider(monster: Monster, strength: number): void {
  monster.ag = 2;
  monstersChanged();
  // Kept so that calmRaider can divide by the same number. At a strength of 1.5 a beast with 80 of
  // 100 becomes 120 of 150; if it comes home with 60 it has 40 of 100.
  monster.ax = strength;
  monster.hp *= strength;
  monster.maxHp *= strength;
}

function calmRaider(monster: Monster): void {
  // With ax cleared below, a second call divides by 1 and leaves the health as it is.
  const strength = monster.ax ?? 1;
  monster.ag = 1;
  monstersChanged();
  monster.ax = undefined;
  monster.hp /= strength;
  monster.maxHp /= strength;
  monster.tx = monster.hx;
  monster.tz = monster.hz;
}

/** The beasts of one zone that join: the one nearest to the city leads, its neighbours follow. */
function packOf(fit: readonly Monster[], size: number): Monster[] {
  const [first, ...rest] = fit;
  if (!first) return [];
  let leader = first;
  for (const monster of rest) if (fromCentre2(monster) < fromCentre2(leader)) leader = monster;
  const { x, z } = leader;
  const followers = fit.filter((monster) => monster !== leader);
  // Sorted by distance from the leader, not from the city, so the pack starts close together. Ids
  // make the order of equals definite.
  followers.sort((a, b) => dist2(a.x, a.z, x, z) - dist2(b.x, b.z, x, z) || a.id - b.id);
  return [leader, ...followers.slice(0, size - 1)];
}

function hordeFromField(city: City, wave: number, size: number, nearest: boolean): Monster[] | null {
  const fit = city.monsters.filter((monster) => hordeCandidate(city, monster));
  const zones = [...new Set(fit.map((monster) => monster.zone))].sort((a, b) => a - b);
  // Null, not an empty list, is what makes hordeTick turn to the belts.
  if (zones.length === 0) return null;
  // Picks a zone from the wave number without drawing on the city's random numbers. With three
  // zones, waves 0, 1 and 2 give the places 2, 0 and 2. The unsigned shift keeps the remainder
  // from being negative.
  const turn = nearest ? 0 : (Math.imul(wave + 1, 2_246_822_507) >>> 0) % zones.length;
  return packOf(
    fit.filter((monster) => monster.zone === zones[turn]),
    size,
  );
}

/** With no beast fit to march, fresh ones come down from a belt. */
function hordeFromBelt(city: City, size: number, nearest: boolean): Monster[] {
  const zones = cityZones(city);
  let source = -1;
  for (let i = 0; i < zones.length; i++) {
    const zone = zones[i];
    if (zone?.belt === undefined || zone.wild || zone.shared || !holdsGround(city, i)) continue;
    // When the nearest is wanted the first fit zone stays; otherwise each later one replaces it
    // and the last wins.
    if (source < 0 || !nearest) source = i;
  }
  const zone = zones[source];
  if (!zone) return [];
  let living = 0;
  for (const monster of city.monsters) if (monster.zone === source && monster.hp > 0) living++;
  // A zone with a count of 10 sends nobody once 13 of its monsters live.
  if (living >= BELT_FULL * zone.count) return [];
  // One direction for the whole pack, so its beasts do not come down on different sides of the
  // city.
  const angle = rand(city) * 360;
  const pack: Monster[] = [];
  for (let i = 0; i < size; i++) {
    const type = randPick(city, zone.monsters);
    const level = Math.round(randRange(city, zone.minL, zone.maxL));
    const [x, z] = zonePoint(city, zone, 0.08, 0.05, 1, angle);
    const monster = spawnMonster(city, type, level, source, x, z, false);
    monster.moon = undefined;
    // Fresh beasts get the state of field candidates; marchOff then raises them to raiders like
    // any others.
    monster.ag = 1;
    monster.maxHp *= AGGRO_HP_MUL;
    monster.hp *= AGGRO_HP_MUL;
    pack.push(monster);
  }
  return pack;
}

// From the first step to the last

function marchOff(city: City, horde: HordeRecord, pack: readonly Monster[], leader: Monster): void {
  // The leader's direction settles the section for the whole raid, even if the leader falls.
  const sec = sectorOfAngle(angleOf(leader.x, leader.z));
  const strength = hordeStrength(hallLevel(city));
  for (const monster of pack) makeRaider(monster, strength);
  const n = pack.length;
  // Raised at the start, so the pause after the raid already reckons with it: the first horde is
  // followed by 1170 seconds, and from wave 20 on it is 600.
  horde.wave++;
  horde.on = { sec, ids: pack.map((monster) => monster.id), n, kills: 0, stole: 0, t0: city.time };
  wakeSleepers(city);
  pushEvent({ t: 'horde', x: leader.x, z: leader.z, n, sec });
  const zone = called(cityZones(city)[leader.zone]);
  // Sections count from 0 in the record and from 1 in messages.
  pushLog(city, line('def.log.horde', { n, zone, sec: sec + 1 }), 'bad');
}

export function hordeTick(city: City, horde: HordeRecord): void {
  if (horde.on) {
    hordeEndCheck(city, horde);
    return;
  }
  if (city.time < horde.next) return;
  // A new horde does not join a fight at the wall; it asks again after RETRY_TIME.
  if (wallUnderAttack(city)) {
    horde.next = city.time + RETRY_TIME;
    return;
  }
  const castle = hallLevel(city);
  const value = cityValue(city);
  const size = hordeSize(horde.wave, castle, value);
  const nearest = hordeNearest(castle, value);
  const pack = hordeFromField(city, horde.wave, size, nearest) ?? hordeFromBelt(city, size, nearest);
  // An empty pack costs no wave, just a delay.
  if (pack[0]) marchOff(city, horde, pack, pack[0]);
  else horde.next = city.time + RETRY_TIME;
}

function hordeEndCheck(city: City, horde: HordeRecord): void {
  const { on } = horde;
  if (!on) return;
  let living = 0;
  for (const id of on.ids) {
    const monster = monsterById.get(id);
    // Packs the living to the front of the same list. The write position never passes the read
    // position, so no unread id is lost: 7, 8, 9 with 8 dead becomes 7, 9.
    if (monster && monster.hp > 0 && monster.ag === 2) on.ids[living++] = id;
  }
  on.ids.length = living;
  if (living > 0 && city.time - on.t0 < HORDE_TIME) return;
  // Survivors of a horde out of time give up their raider strength and head home.
  for (const id of on.ids) {
    const monster = monsterById.get(id);
    if (monster) calmRaider(monster);
  }
  const { kills, n, stole } = on;
  // Also when some of it went home again.
  if (stole > 0) pushLog(city, line('def.log.looted', { gold: Math.round(stole), kills, n }), 'bad');
  else if (living > 0) pushLog(city, line('def.log.scatter', { n: living }), 'info');
  else pushLog(city, line('def.log.repelled', { kills, n }), 'good');
  delete horde.on;
  horde.next = city.time + hordeGap(horde.wave);
}

// One raider's step

const SQUARE_R = 5;
/** Beasts beside the section go round the wall first, so far outside it and so many degrees at a time. */
const ROUND_R = 12;
const ROUND_STEP = 30;

/** The turn from one direction to another in degrees, -180 to 180. */
const turnTo = (from: number, to: number): number => ((((to - from) % 360) + 540) % 360) - 180;

function approach(monster: Monster, place: Point, angle: number, length: number): boolean {
  // Works from the raider's present direction at each step. One at 100 degrees bound for 10 has a
  // turn of -90, so it first makes for 70 degrees on the outer ring. The shorter way round is
  // taken, also across 180: from 170 to -170 is a turn of 20.
  const own = angleOf(monster.x, monster.z);
  const turn = turnTo(own, angle);
  if (Math.abs(turn) <= ROUND_STEP) return stepToward(monster, place[0], place[1], length);
  const [x, z] = polarPoint(wallR + ROUND_R, own + Math.sign(turn) * ROUND_STEP);
  stepToward(monster, x, z, length);
  // False while going round, so callers do not strike or enter before the place itself is reached.
  return false;
}

function robSquare(city: City, monster: Monster, on: NonNullable<HordeRecord['on']>): void {
  // No more than the treasury holds, so a raid cannot push it below zero.
  const gold = Math.min(Math.max(0, city.treasury), raidSteal(city, monster.level));
  city.treasury -= gold;
  on.stole += gold;
  // Removed without killMonster, since the robber got away; hordeEndCheck then drops it from the
  // list.
  monster.hp = 0;
  pushEvent({ t: 'coin', x: monster.x, z: monster.z, amount: gold, kind: 'steal' });
}

function throughGap(monster: Monster, section: number, length: number): void {
  const middle = SECTOR_ANGLES[section] ?? 0;
  // Three lanes by id, at -1.5, 0 and 1.5 degrees from the middle.
  const aim = middle + ((monster.id % 3) - 1) * 1.5;
  const outside = dist(0, 0, monster.x, monster.z) > wallR + 3;
  const beside = Math.abs(turnTo(angleOf(monster.x, monster.z), middle)) > 3;
  // First to a point just outside the gap, then inward. The limits of 3 units and 3 degrees are
  // wider than that point's 2 and 1.5, so a raider who has reached it is not sent back.
  if ((outside || beside) && !approach(monster, polarPoint(wallR + 2, aim), middle, length)) return;
  const [x, z] = polarPoint(wallR - 2, aim);
  stepToward(monster, x, z, length);
}

/** Its own place before the section, shoulder to shoulder with the others. */
const sectorWallSpot = (monster: Monster, section: number): Point =>
  polarPoint(
    wallR + 1 + (MONSTERS[monster.type]?.r ?? 0.5),
    (SECTOR_ANGLES[section] ?? 0) + ((monster.id % 5) - 2) * 1.6,
  );

function wallStrike(city: City, monster: Monster, section: number): void {
  const wall = wallRecord(city);
  const sections = wallSectorHp(city);
  // Health stops at 0, which is also what opens the section below.
  const hp = Math.max(0, (sections[section] ?? 0) - wallDamage(monster.level));
  sections[section] = hp;
  const angle = SECTOR_ANGLES[section] ?? 0;
  if (effectsShown()) {
    const def = MONSTERS[monster.type];
    const [tx, tz] = polarPoint(wallR, angle + ((monster.id % 5) - 2) * 1.6);
    const y = 0.8 + (def?.fly ?? 0);
    pushEvent({ t: 'atk', kind: 'monster', x: monster.x, z: monster.z, y, tx, tz, color: def?.color, hv: false });
  }
  // Spikes take a share of full health for every blow. A raider may die of its own strike, yet the
  // damage to the wall stands and can still open the gap.
  monster.hp -= monster.maxHp * (SPIKE_DAMAGE[wall.spike ?? 0] ?? 0);
  if (monster.hp <= 0) killMonster(city, monster);
  // Lets the message and event through once per opening: a section already open returns here.
  if (hp > 0 || sectorOpen(wall, section)) return;
  // One bit for each section: 5 adds 32, and together with section 0 that makes 33.
  wall.gap = (wall.gap ?? 0) | (1 << section);
  pushLog(city, line('def.log.gap', { n: section + 1 }), 'bad');
  const [x, z] = polarPoint(wallR, angle);
  pushEvent({ t: 'gap', sec: section, x, z, open: true });
}

function batter(city: City, monster: Monster, section: number, length: number): void {
  const middle = SECTOR_ANGLES[section] ?? 0;
  if (!approach(monster, sectorWallSpot(monster, section), middle, length)) return;
  monster.face = -middle * DEGREE + Math.PI;
  // The gap is added to the cooldown instead of replacing it, so time owed is kept: from -0.1, a
  // gap of 1.5 leaves 1.4. Health and section are looked at again because a strike can end either.
  while (monster.atkCd <= 0 && monster.hp > 0 && !sectorOpen(city.wall, section)) {
    monster.atkCd += MONSTER_STRIKE_GAP * randRange(city, 0.9, 1.1);
    wallStrike(city, monster, section);
  }
}

/** One step of a raider whom no hero keeps busy. */
export function hordeMonsterStep(city: City, monster: Monster, dt: number, speed: number): void {
  const on = city.horde?.on;
  // A raider left over without a running horde turns back into an ordinary beast.
  if (!on) {
    calmRaider(monster);
    return;
  }
  const length = speed * dt;
  // Asked before the section's state, so a raider already inside goes on to the square even when
  // the gap is mended behind him.
  if (insideWalls(monster.x, monster.z)) {
    if (fromCentre2(monster) <= SQUARE_R * SQUARE_R) robSquare(city, monster, on);
    else stepToward(monster, 0, 0, length);
  } else if (sectorOpen(city.wall, on.sec)) throughGap(monster, on.sec, length);
  else batter(city, monster, on.sec, length);
}

// The defenders

const DEFENDER_HP = 0.6;

function canDefend(city: City, hero: Hero, fell: readonly number[] | undefined): boolean {
  const { state } = hero;
  if (state === 'hunting' || state === 'dead' || state === 'gone' || state === 'away') return false;
  if (hero.hurt !== undefined || !leavesFor('horde', hero.goal) || fell?.includes(hero.id)) return false;
  // Someone with a full health of 500 needs 300 to be called, and must be within the walls.
  return insideWalls(hero.x, hero.z) && hero.hp >= DEFENDER_HP * heroMaxHp(city, hero);
}

/** Two heroes for each raider that still lives. */
export function hordeCallDefenders(city: City, raiders: number): void {
  // Three raiders want six heroes; if two already hunt on HORDE_LINE, four more are called. The
  // first fit ones in the city's list go, not the strongest.
  let wanted = 2 * raiders;
  for (const hero of heroById.values()) if (hero.state === 'hunting' && hero.zone === HORDE_LINE) wanted--;
  const fell = city.horde?.on?.fell;
  for (const hero of city.heroes) {
    if (wanted <= 0) return;
    if (!canDefend(city, hero, fell)) continue;
    callToDefend(hero);
    wanted--;
  }
}

// On the road

const FEND_HP = 0.3;
const FEND_LEASH = 8;
const FEND_SPEED = 3;

/** A hero struck on his way fights back where he stands; true while that keeps him busy. */
export function heroFend(city: City, hero: Hero, maxHp: number, dt: number): boolean {
  const monster = monsterById.get(hero.fend ?? -1);
  // At a full health of 100 he fights on at 30 and breaks off at 29.
  if (!monster || monster.hp <= 0 || hero.hp < FEND_HP * maxHp) {
    hero.fend = undefined;
    return false;
  }
  const reach = heroReach(city, hero) + (MONSTERS[monster.type]?.r ?? 0.5);
  const d = dist(hero.x, hero.z, monster.x, monster.z);
  const outOfReach = d > reach;
  // With a reach of 2 he gives up beyond 10. He also lets go of a beast out of reach that has
  // turned on somebody else, but not of one with no target.
  const lost = d > reach + FEND_LEASH || (outOfReach && monster.target !== hero.id && monster.target >= 0);
  // Obstacles matter only while he still has to walk; within reach he strikes regardless.
  if (lost || (outOfReach && segmentBlocked(hero.x, hero.z, monster.x, monster.z))) {
    hero.fend = undefined;
    return false;
  }
  facePoint(hero, monster.x, monster.z);
  if (outOfReach) {
    // Stops at 85 percent of his reach, well inside it: from 3 away with a reach of 2 he walks at
    // most 1.3. As d is greater than reach here, the step is positive and d is not zero.
    const step = Math.min(d - 0.85 * reach, FEND_SPEED * MONSTER_SPEED_UNIT * dt);
    hero.x += ((monster.x - hero.x) / d) * step;
    hero.z += ((monster.z - hero.z) / d) * step;
    return true;
  }
  // Cooldown is added up as in batter, so a long step can hold several blows, and the loop ends
  // when the beast falls.
  while (hero.atkCd <= 0 && monster.hp > 0) {
    hero.atkCd += (CLASS_BY_ID[hero.cls]?.cd ?? 1) * randRange(city, 0.92, 1.08);
    heroAttack(city, hero, monster);
  }
  return true;
}
