import { cityMods } from '../../core/formulas/citymods';
import { frontier } from '../../core/formulas/cityrules';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { lordSeats } from '../../core/map/skysites';
import { dist2, fastAtan2 } from '../../core/math';
import { rand, randPick, randRange } from '../../core/rand';
import { called, said, type Words } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { heroMaxHp, leaveGround } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { MATERIALS } from '../../core/tables/materials';
import { mulLevels, RIVAL_HEAL_S, SIEGE_WAVE_GAP, siegeCount } from '../../core/tables/tuning';
import { cityZones, WALLS } from '../../core/tables/zones';
import type { City, SiegeRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { fightsBoss } from '../heroes/company';
import { wakeSleepers } from '../heroes/sleep';
import { walkTo } from '../land/routing';
import { pushEvent } from '../step/events';
import { stepCache } from '../step/stepcache';
import { lordOf, lordPower, lordRecords, RIVAL_LORDS } from './lords';
import { drawLord, refreshPower, spawnRival } from './rivals';

/** Neighbour lords besiege the New Realm's city, most of all those whom its heroes have raided. */

const { wallR } = CITY_RADII;
/** No lord bothers with a city of fewer heroes. */
export const SIEGE_HEROES = 6;
/** Seconds from the founding to the first siege. */
export const FIRST_SIEGE = 2400;
/** So many seconds before a siege all are called to the wall, and so long they wait there for it. */
export const SIEGE_CALL = 60;
const SIEGE_HOLD = 120;
/** Besiegers gather this far outside the wall. */
const CAMP = 46;
const SIEGE_TIME = 900;
const STRONG_LORD = 1.15;
const SIEGE_FAME = 8;

const RECALL_HP = 0.6;
const RECALL_REACH = 70;
const BEACON_REACH = 15;

export const GRUDGE_MAX = 3;
const ASSAULT_FAME = 10;
const SPOILS_CHANCE = [0.6, 0.25] as const;

export function siegeRecord(city: City): SiegeRecord {
  city.siege ??= {
    active: false,
    lord: 0,
    count: 0,
    stolen: 0,
    kills: 0,
    wave: 0,
    timer: FIRST_SIEGE,
    won: 0,
    lost: 0,
  };
  return city.siege;
}

// A siege begins

/** The direction of the lord's own seat, in degrees. */
function lordAngle({ sky }: City, index: number): number {
  const own = sky ?? { x: 50, y: 50 };
  const seat = (sky ? lordSeats() : RIVAL_LORDS)[index] ?? own;
  return (fastAtan2(seat.y - own.y, seat.x - own.x) * 180) / Math.PI;
}

function sendBesiegers(city: City, index: number, count: number, x: number, z: number): void {
  const { maxL = 1 } = cityZones(city)[frontier(city)] ?? {};
  const extra = mulLevels(lordPower(city, index));
  for (let n = 0; n < count; n++) {
    const level = Math.min(maxL + 6, maxL - Math.floor(4 * rand(city)) + extra);
    const px = x + randRange(city, -6, 6);
    const pz = z + randRange(city, -6, 6);
    spawnRival(city, index, level, WALLS, [px, pz]).ttl = SIEGE_TIME;
  }
  stepCache.wallFoes += count;
}

function canReturn(city: City, hero: Hero): boolean {
  const zone = cityZones(city)[hero.zone];
  if (hero.state !== 'hunting' || !zone || zone.shared || hero.mis !== undefined || fightsBoss(hero)) return false;
  const reach = RECALL_REACH + BEACON_REACH * buildingLevel(city, 'beacon');
  return dist2(0, 0, hero.x, hero.z) <= reach * reach && hero.hp >= RECALL_HP * heroMaxHp(city, hero);
}

/** Whoever hunts close by comes back to defend the city. */
function recallHunters(city: City): void {
  for (const hero of city.heroes) {
    if (!canReturn(city, hero)) continue;
    leaveGround(hero);
    hero.goal = { k: 'defend' };
    walkTo(hero, ...polarPoint(wallR - 4, (fastAtan2(hero.z, hero.x) * 180) / Math.PI));
    pushEvent({ t: 'bark', id: hero.id, k: 'defend' });
  }
}

function startSiege(city: City, siege: SiegeRecord): void {
  wakeSleepers(city);
  const index = drawLord(city, true);
  const [x, z] = polarPoint(wallR + CAMP, lordAngle(city, index));
  const strong = lordPower(city, index) > STRONG_LORD ? 1 : 0;
  const count = Math.max(2, Math.round((siegeCount(siege.wave) + strong) * cityMods(city).siegeN));
  sendBesiegers(city, index, count, x, z);
  Object.assign(siege, { active: true, lord: index, count, stolen: 0, kills: 0 });
  const record = lordRecords(city)[index];
  if (record) {
    record.sieges = (record.sieges ?? 0) + 1;
    record.grudge = Math.max(0, (record.grudge ?? 0) - 1);
  }
  pushLog(city, line('sim.log.siegeStarted', { lord: called(lordOf(index)), n: count }), 'bad');
  pushEvent({ t: 'siege', lord: index, x, z });
  recallHunters(city);
}

// And ends

function endSiege(city: City, siege: SiegeRecord): void {
  const { stolen, kills, count } = siege;
  const lord = called(lordOf(siege.lord));
  siege.active = false;
  delete city.muster;
  siege.wave++;
  siege.timer = randRange(city, SIEGE_WAVE_GAP[0], SIEGE_WAVE_GAP[1]) * cityMods(city).siegeT;
  if (stolen > 0) {
    siege.lost++;
    const record = lordRecords(city)[siege.lord];
    if (record) record.loot = (record.loot ?? 0) + stolen;
    pushLog(city, line('sim.log.siegeLooted', { lord, gold: Math.round(stolen), kills, n: count }), 'bad');
    return;
  }
  siege.won++;
  city.fameBonus += SIEGE_FAME;
  pushLog(city, line('sim.log.siegeRepelled', { lord, kills }), 'good');
}

/** Raiders may be at the walls too, so only the lord's own heroes count. */
function besiegersLeft(city: City): boolean {
  for (const monster of city.monsters) {
    if (monster.zone === WALLS && monster.type === 'rival' && monster.hp > 0) return true;
  }
  return false;
}

export function siegeTick(city: City, dt: number): void {
  const siege = siegeRecord(city);
  if (siege.active) {
    if (!besiegersLeft(city)) endSiege(city, siege);
    return;
  }
  if (city.heroes.length < SIEGE_HEROES) return;
  siege.timer -= dt;
  // Whoever hunts far out hears of it in time.
  if (siege.timer < SIEGE_CALL) city.muster = Math.max(city.muster ?? 0, city.time + SIEGE_HOLD);
  // One alarm at a time: a lord who finds raiders at the gates waits for his turn.
  if (siege.timer <= 0 && !city.raid.active) startSiege(city, siege);
}

// Assaults on the lords

/** What an assault by our heroes means to the lord; gives the end of the mission's news. */
export function lordGrudge(city: City, index: number, success: boolean): Words {
  const record = lordRecords(city)[index];
  if (!record) return '';
  record.grudge = Math.min(GRUDGE_MAX, (record.grudge ?? 0) + 1);
  if (!success) return '';
  record.raided = (record.raided ?? 0) + 1;
  record.heal = Math.min(city.time + 2 * RIVAL_HEAL_S, Math.max(record.heal ?? 0, city.time) + RIVAL_HEAL_S);
  refreshPower(city, index);
  city.fameBonus += ASSAULT_FAME;
  const spoils: string[] = [];
  for (const chance of SPOILS_CHANCE) {
    if (rand(city) >= chance) break;
    const { id, icon } = randPick(city, MATERIALS);
    city.mats ??= {};
    city.mats[id] = (city.mats[id] ?? 0) + 1;
    spoils.push(icon);
  }
  const lord = called(lordOf(index));
  return spoils.length > 0
    ? said('sim.log.assaultLoot', { lord, mats: spoils.join('') })
    : said('sim.log.assaultWeak', { lord });
}
