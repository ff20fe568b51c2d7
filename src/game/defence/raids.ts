import { cityMods } from '../../core/formulas/citymods';
import { frontier } from '../../core/formulas/cityrules';
import { cityFame, cityHpFactor, monsterHitCityMul, xpToNext } from '../../core/formulas/formulas';
import { heroDps, heroScore } from '../../core/formulas/heropower';
import { usualGain } from '../../core/formulas/income';
import { hasWall } from '../../core/formulas/wall';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { clamp, dist2 } from '../../core/math';
import { rand, randPick, randRange } from '../../core/rand';
import { called, said, words } from '../../core/said';
import { hallLevel, isRealm } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { cityAge } from '../../core/tables/ages';
import { xpLevel } from '../../core/tables/goods';
import { monsterHit, monsterHp } from '../../core/tables/monsters';
import { cityZones, WALLS, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { gainXp } from '../heroes/gain';
import { wakeSleepers } from '../heroes/sleep';
import { spawnMonster } from '../hunt/spawn';
import { insideWalls } from '../land/obstacles';
import { pushEvent } from '../step/events';
import { heroById, stepCache } from '../step/stepcache';
import { raidSide, raidZone } from './raidside';

/** Monsters of a hunting ground march on the city: when they come, how strong they are, and how a raid ends. */

const { wallR } = CITY_RADII;
export const FIRST_DEFENDERS = 3;
/** The next raid is the first that its lord sees: later Ages and his second city bring him nothing new. */
export const beforeFirstRaid = (city: City): boolean => city.raid.wave === 0 && !isRealm(city) && cityAge(city) === 1;
const RAID_GAP = [360, 560] as const;
const RAID_SPAWN_OFFSET = 40;
const RAIDERS_MAX = 24;
/** Seconds after which a raider who got nowhere goes home. */
const RAID_TIME = 600;
const RAID_WAVE_STEP = 0.03;
/** Part of a level that each defender learns; half of it when the city was looted. */
const RAID_XP_SHARE = 0.03;
const RAID_FAME = 3;

/** Seconds for which the best heroes should be busy with a raider, and the part of their health that one blow takes. */
const RAID_FIGHT_TIME = 9;
const RAID_HP_SHARE = 0.04;
/** The first raid is there to be seen: so long it keeps those busy who are in the city, all together, however weak its ground is. */
const FIRST_RAID_TIME = 30;
/** The same for the boss of a raid, for all defenders together. */
const RAID_BOSS_TIME = 55;
const RAID_BOSS_HP_SHARE = 0.09;
const RAID_BOSS_MID_SHARE = 0.3;
/** A boss leads every fourth raid, and others now and then. */
const RAID_BOSS_EVERY = 4;
const RAID_BOSS_CHANCE = { usual: 0.3, lair: 0.6 } as const;

// How strong the city's heroes are

interface RaidStrength {
  /** Level, damage a second and health of the five best, on average. */
  lv: number;
  dps: number;
  hp: number;
  /** Health of the hero in the middle. */
  mid: number;
  /** Damage a second of the eight best together. */
  sum: number;
  n: number;
}

/** One giant among dwarfs doesn't count for more than six of them. */
const OUTLIER = 6;
const TOP_HEROES = 5;
const BOSS_HEROES = 8;

const isHome = ({ state }: Hero): boolean => state !== 'gone' && state !== 'away';

function raidStrength(city: City, isMet = isHome): RaidStrength {
  const ranked = city.heroes
    .filter(isMet)
    .map((hero) => ({ hero, score: heroScore(city, hero) }))
    .sort((a, b) => b.score - a.score);
  const n = ranked.length;
  const median = ranked[Math.floor(n / 2)]?.hero;
  const cap = median ? OUTLIER * heroDps(city, median) : Number.POSITIVE_INFINITY;
  const strength = { lv: 0, dps: 0, hp: 0, mid: median ? heroMaxHp(city, median) : 1, sum: 0, n };
  const top = Math.max(1, Math.min(TOP_HEROES, n));
  for (let i = 0; i < Math.min(BOSS_HEROES, n); i++) {
    const hero = ranked[i]?.hero;
    if (!hero) break;
    const dps = heroDps(city, hero);
    strength.sum += Math.min(cap, dps);
    if (i >= TOP_HEROES) continue;
    strength.lv += xpLevel(hero.level) / top;
    strength.dps += dps / top;
    strength.hp += heroMaxHp(city, hero) / top;
  }
  strength.dps = Math.min(cap, strength.dps);
  return strength;
}

/** The level that the city's best heroes have reached: the measure of threats that come to the whole city. */
export const refHeroLevel = (city: City, isMet = isHome): number => Math.round(raidStrength(city, isMet).lv);

/**
 * The factor that brings a monster from what its level gives it to what the raid needs: what the zone sends at first,
 * what the heroes are worth later, and never less than the zone's own.
 */
function statMatch(target: number, base: number, lifted: number, late: number): number {
  return lifted > 0 ? (base + (Math.max(base, target) - base) * late) / lifted : 1;
}

const mean = (types: readonly string[], of: (type: string) => number): number => {
  let sum = 0;
  for (const type of types) sum += of(type);
  return sum / types.length;
};

/** The least health that a raider of the first raid needs to last until his lord has seen him. */
function seenHp(city: City, { count, late }: Pick<RaidPlan, 'count' | 'late'>): number {
  if (!beforeFirstRaid(city)) return 0;
  const { sum } = raidStrength(city, (hero) => isHome(hero) && insideWalls(hero.x, hero.z));
  return ((1 - late) * sum * FIRST_RAID_TIME) / count;
}

// The start

interface RaidPlan {
  zone: Zone;
  x: number;
  z: number;
  count: number;
  level: number;
  /** 0 while the zone sets the measure, 1 once the heroes do. */
  late: number;
  force: RaidStrength;
  /** Growth with the raids so far. */
  growth: number;
}

function sendRaiders(city: City, plan: RaidPlan, base: number): void {
  const { zone, x, z, count, level, late, force, growth } = plan;
  const avgHp = (l: number) => mean(zone.monsters, (type) => monsterHp(type, l)) * cityHpFactor(city);
  const avgHit = (l: number) => mean(zone.monsters, (type) => monsterHit(type, l)) * monsterHitCityMul(city);
  const needed = statMatch(force.dps * RAID_FIGHT_TIME * growth, avgHp(base), avgHp(level), late);
  const hpMul = Math.max(needed, seenHp(city, plan) / avgHp(level));
  // Raiders that last longer strike more often: the zone's own measure sinks by as much.
  const usualHit = avgHit(base) * Math.min(1, avgHp(base) / (hpMul * avgHp(level)));
  const bearable = Math.min(force.mid, force.hp) * RAID_HP_SHARE * Math.min(1, force.n / count);
  const hitMul = statMatch(bearable, usualHit, avgHit(level), late);
  for (let i = 0; i < count; i++) {
    const type = randPick(city, zone.monsters);
    const px = x + randRange(city, -5, 5);
    const pz = z + randRange(city, -5, 5);
    const raider = spawnMonster(city, type, level, WALLS, px, pz, false, hpMul);
    raider.ttl = RAID_TIME;
    if (hpMul !== 1 || hitMul !== 1) raider.rx = hitMul;
  }
}

function bossLeads(city: City, plan: RaidPlan, scale: number): boolean {
  const { raid } = city;
  const may = plan.late >= 0.5 && raid.wave >= 2;
  const chance = scale > 1 ? RAID_BOSS_CHANCE.lair : RAID_BOSS_CHANCE.usual;
  const leads = may && ((raid.nb ?? 0) + 1 >= RAID_BOSS_EVERY || rand(city) < chance);
  raid.nb = leads ? 0 : (raid.nb ?? 0) + 1;
  return leads;
}

function sendBoss(city: City, plan: RaidPlan): void {
  const { zone, x, z, force, growth } = plan;
  const level = plan.level + 3;
  const hp = monsterHp(zone.boss, level) * cityHpFactor(city);
  const hit = monsterHit(zone.boss, level) * monsterHitCityMul(city);
  const hpMul = statMatch(force.sum * RAID_BOSS_TIME * growth, 0, hp, 1);
  const boss = spawnMonster(city, zone.boss, level, WALLS, x, z, true, hpMul);
  const bearable = Math.min(force.hp * RAID_BOSS_HP_SHARE, force.mid * RAID_BOSS_MID_SHARE);
  boss.rx = statMatch(bearable * Math.min(1, force.n / BOSS_HEROES), 0, hit, 1);
  boss.ttl = RAID_TIME;
  city.raid.boss = boss.id;
}

/** A raid from a zone: scale 1 as usual, more for one that a lair let loose. */
export function startRaid(city: City, from: number, scale: number): void {
  const index = raidZone(city, from);
  const zone = cityZones(city)[index];
  if (!zone) return;
  const { raid } = city;
  const usual = Math.min(16, 4 + raid.wave + Math.floor(cityFame(city) / 80));
  const count = Math.min(RAIDERS_MAX, Math.round(usual * scale * cityMods(city).raidN));
  const force = raidStrength(city);
  const late = clamp((force.lv - 30) / 20, 0, 1);
  const base = Math.min(zone.maxL, zone.minL + Math.floor(raid.wave / 2) + (scale > 1 ? 3 : 0));
  const level = Math.max(base, Math.round(base + (force.lv - 3 - base) * late));
  const [x, z] = polarPoint(wallR + RAID_SPAWN_OFFSET, raidSide(zone));
  const growth = 1 + RAID_WAVE_STEP * Math.min(raid.wave, 20);
  const plan = { zone, x, z, count, level, late, force, growth };

  sendRaiders(city, plan, base);
  delete raid.boss;
  const led = bossLeads(city, plan, scale);
  if (led) sendBoss(city, plan);
  raid.count = count + (led ? 1 : 0);
  stepCache.wallFoes += raid.count;
  raid.active = true;
  raid.stolen = 0;
  delete raid.sk;
  raid.zone = index;
  raid.k = late;
  raid.ids = [];
  wakeSleepers(city);

  pushLog(city, line('sim.log.raidStarted', { n: raid.count, zone: called(zone) }), 'bad');
  if (led) pushLog(city, line('sim.log.raidBoss', { boss: said(zone.bossKey), zone: called(zone) }), 'boss');
  pushEvent({ t: 'raid', zone: index });
  if (led) pushEvent({ t: 'boss', zone: WALLS });
}

// The thief

const THIEF_RANGE = 25;
const THEFT_CHANCE = 0.85;
const THEFT_SHARE = 0.25;
/** While the castle is of level 4 or lower. */
const THEFT_SHARE_LOW = 0.1;
const THEFT_LOW_HALL = 4;
const THEFT_MINUTES = [2, 5] as const;
const THEFT_MIN_INCOME = 20;

/** The part of the treasury that he takes at most. */
export const theftShare = (city: City): number => (hallLevel(city) <= THEFT_LOW_HALL ? THEFT_SHARE_LOW : THEFT_SHARE);
/** Part of each minute's gain that his sack holds: with all that raid a city in an hour he comes to about a tenth of it. */
const THEFT_SACK = 0.3;
const theftBase = (city: City): number => THEFT_SACK * usualGain(city) * cityMods(city).steal;
/** What he can carry. */
export const theftLoad = (city: City, minutes: number = THEFT_MINUTES[1]): number =>
  Math.max(THEFT_MIN_INCOME, theftBase(city)) * minutes;

function findThief(city: City): Monster | null {
  const range2 = (wallR + THIEF_RANGE) * (wallR + THIEF_RANGE);
  for (const monster of city.monsters) {
    if (monster.zone !== WALLS || monster.hp <= 0 || monster.boss || monster.type === 'rival') continue;
    if (dist2(0, 0, monster.x, monster.z) <= range2) return monster;
  }
  return null;
}

/** One raider of each raid may slip over the wall; he is gone with what he takes. */
export function raidTheft(city: City): void {
  if (!hasWall(city)) return;
  const thief = findThief(city);
  if (!thief) return;
  const { raid } = city;
  raid.sk = 0;
  if (rand(city) >= THEFT_CHANCE) return;
  const load = theftLoad(city, randRange(city, THEFT_MINUTES[0], THEFT_MINUTES[1]));
  const take = Math.round(Math.min(Math.max(0, city.treasury * theftShare(city)), load));
  if (take <= 0) return;
  raid.sk = take;
  raid.stolen += take;
  city.treasury -= take;
  thief.hp = 0;
  stepCache.wallFoes--;
  pushEvent({ t: 'coin', x: thief.x, z: thief.z, amount: take, kind: 'steal' });
}

// The end

/** Every hero who stood at the wall learns a part of a level; gives how many there were. */
function raidXpGrant(city: City, share: number): number {
  let n = 0;
  for (const id of city.raid.ids ?? []) {
    const hero = heroById.get(id);
    if (!hero || hero.state === 'dead' || hero.state === 'gone') continue;
    gainXp(city, hero, xpToNext(xpLevel(hero.level), isRealm(city)) * share);
    n++;
  }
  return n;
}

function endRaid(city: City): void {
  const { raid } = city;
  const skimmed = raid.sk ?? 0;
  const won = raid.stolen - skimmed <= 0;
  raid.active = false;
  raid.timer = randRange(city, RAID_GAP[0], RAID_GAP[1]) * cityMods(city).raidT;
  raid.wave++;
  const share = won ? RAID_XP_SHARE : RAID_XP_SHARE / 2;
  const n = raidXpGrant(city, share);
  const pct = Math.round(1000 * share) / 10;
  const learned = n > 0 ? words` ${said('sim.log.raidXp', { n, pct })}` : '';
  const stolen = Math.round(raid.stolen);
  if (!won) pushLog(city, line('sim.log.raidLooted', { gold: stolen }, learned), 'bad');
  else if (skimmed > 0) pushLog(city, line('sim.log.raidRepelledSkim', { gold: skimmed }, learned), 'bad');
  else pushLog(city, line('sim.log.raidRepelled', {}, learned), 'good');
  if (won) city.fameBonus += RAID_FAME;
  if (stolen > 0) raid.last = { t: city.time, g: stolen, won };
  else delete raid.last;
  delete raid.ids;
  delete raid.boss;
  delete raid.sk;
}

export function raidTick(city: City, dt: number): void {
  const { raid } = city;
  if (raid.active) {
    if (raid.sk === undefined && stepCache.wallFoes > 0) raidTheft(city);
    if (stepCache.wallFoes <= 0) endRaid(city);
    return;
  }
  if (city.heroes.length < FIRST_DEFENDERS || city.siege?.active) return;
  raid.timer -= dt;
  if (raid.timer <= 0) startRaid(city, frontier(city), 1);
}
