import { weekChanges } from '../../core/calendar';
import { xpLevelFactor, zoneHpFactor } from '../../core/formulas/formulas';
import { heroDps } from '../../core/formulas/heropower';
import { noGold, payGold, steadyIncome } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { polarPoint } from '../../core/map/layout';
import { clamp, fastAtan2 } from '../../core/math';
import { rand, randPick, randRange } from '../../core/rand';
import { called, said, type Words, words } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { LAIR_BURST } from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { refHeroLevel, startRaid } from '../defence/raids';
import { grantXp } from '../heroes/gain';
import { zoneRuleMode } from '../heroes/zonerules';
import { zonePoint } from '../land/routing';
import { pushEvent } from '../step/events';
import { monsterById } from '../step/fieldlists';
import { heroById, stepCache } from '../step/stepcache';
import { lordGives } from '../town/purse';
import { tellNeighbourWon } from './bossfall';
import { spawnMonster } from './spawn';

/** Where heroes hunt, a lair may grow: they destroy it within four minutes, or it bursts into a raid. */

const FIRST_LAIR = 900;
const FIRST_HEROES = 5;
const LAIR_GAP = [700, 1200] as const;
const RETRY_TIME = 60;
const GUARD_GAP = 25;
const FIRST_GUARD = 10;
/** Guards stop coming while the zone holds that many monsters over its usual number. */
const GUARD_CROWD = 6;
/** The town guard clears lairs that are so many levels below the city's heroes. */
const EASY_LEVELS = 25;
/** Seconds for which the strongest hunters of the zone should be busy with it. */
const LAIR_FIGHT_TIME = 45;
const LAIR_TOP_HEROES = 5;
const LAIR_RAID_SCALE = 1.5;
const LAIR_FAME = 4;
export const WEEK_FACTOR = 2;

const nestsWeek = (city: City): boolean => weekChanges(city, 'lairs');

function lairReset(city: City): void {
  city.lair.id = -1;
  city.lair.timer = randRange(city, LAIR_GAP[0], LAIR_GAP[1]);
}

// A new lair

/** Heroes who hunt where a lair may grow. */
function lairHunters(city: City): Hero[] {
  const zones = cityZones(city);
  return city.heroes.filter(({ state, zone }) => {
    const row = zones[zone];
    if (state !== 'hunting' || !row || !city.zones[zone]?.unlocked) return false;
    return !row.wild && !row.front?.sky && zoneRuleMode(city, zone) !== 2;
  });
}

function lairSpot(city: City, zone: Zone, hunter: Hero): Point {
  if (zone.belt === undefined) return zonePoint(city, zone, 0.55, 0.2, 0.6);
  const away = Math.sqrt(hunter.x * hunter.x + hunter.z * hunter.z);
  const depth = clamp((away - zone.near) / Math.max(1, zone.far - zone.near), 0.1, 0.9);
  return zonePoint(city, zone, depth, 0.05, 0.15, (fastAtan2(hunter.z, hunter.x) * 180) / Math.PI);
}

function hunterDps(city: City, zone: number): number {
  const all: number[] = [];
  for (const hero of city.heroes) {
    if (hero.state === 'hunting' && hero.zone === zone) all.push(heroDps(city, hero));
  }
  all.sort((a, b) => b - a);
  return all.slice(0, LAIR_TOP_HEROES).reduce((sum, dps) => sum + dps, 0);
}

function openLair(city: City, hunter: Hero): void {
  const index = hunter.zone;
  const zone = cityZones(city)[index];
  if (!zone) return;
  const [x, z] = lairSpot(city, zone, hunter);
  const monster = spawnMonster(city, 'lair', zone.maxL + 2, index, x, z, false);
  const least = LAIR_FIGHT_TIME * hunterDps(city, index);
  if (monster.maxHp < least) {
    monster.maxHp = least;
    monster.hp = least;
  }
  monster.dmgBy = {};
  Object.assign(city.lair, { id: monster.id, zone: index, grow: 0, bounty: 0 });
  city.cd.lairGuard = city.time + FIRST_GUARD;
  pushLog(city, line('sim.log.lairAppeared', { zone: called(zone), min: LAIR_BURST / 60 }), 'bad');
  pushEvent({ t: 'lair', zone: index });
}

function awaitLair(city: City, dt: number): void {
  if (city.time < FIRST_LAIR || city.heroes.length < FIRST_HEROES) return;
  const { lair } = city;
  lair.timer -= nestsWeek(city) ? WEEK_FACTOR * dt : dt;
  if (lair.timer > 0) return;
  const hunters = lairHunters(city);
  if (hunters.length === 0) lair.timer = RETRY_TIME;
  else openLair(city, randPick(city, hunters));
}

// A standing lair

function sendGuard(city: City, monster: Monster, zone: Zone): void {
  if ((city.cd.lairGuard ?? 0) > city.time) return;
  if ((stepCache.counts[city.lair.zone]?.plain ?? 0) >= zone.count + GUARD_CROWD) return;
  city.cd.lairGuard = city.time + GUARD_GAP;
  const [dx, dz] = polarPoint(4, rand(city) * 360);
  const type = randPick(city, zone.monsters);
  const level = Math.max(zone.minL, zone.maxL - 2);
  spawnMonster(city, type, level, zone.id, monster.x + dx, monster.z + dz, false, zoneHpFactor(city, zone.id));
}

function refund(city: City): number {
  const { bounty } = city.lair;
  city.treasury += bounty;
  city.lair.bounty = 0;
  return bounty;
}

/** Ends the line about a lair that nobody of ours destroyed. */
const refundText = (bounty: number): Words =>
  bounty > 0 ? words` ${said('sim.log.lairGuardedRefund', { bounty })}` : '';

/** What comes out of it is no match for the town guard. */
export const isHarmless = (city: City, { level }: Monster): boolean => level + EASY_LEVELS <= refHeroLevel(city);

/** How those who fight it now will fare: nobody does, they are too few, or they are done before it bursts. */
export function lairFight(city: City, { id, hp }: Monster): 'none' | 'few' | 'enough' {
  let dps = 0;
  for (const hero of city.heroes) if (hero.target === id) dps += heroDps(city, hero);
  if (dps <= 0) return 'none';
  return hp / dps < LAIR_BURST - city.lair.grow ? 'enough' : 'few';
}

function burst(city: City, monster: Monster, zone: Zone): void {
  const easy = isHarmless(city, monster);
  const name = called(zone);
  monster.hp = 0;
  pushEvent({ t: 'kill', x: monster.x, z: monster.z, type: monster.type, boss: true });
  const bounty = refund(city);
  if (easy) {
    pushLog(city, line('sim.log.lairGuarded', { zone: name }, refundText(bounty)), 'info');
    city.lair.guarded = (city.lair.guarded ?? 0) + 1;
  } else {
    const news =
      bounty > 0 ? line('sim.log.lairBurstRefund', { zone: name, bounty }) : line('sim.log.lairBurst', { zone: name });
    pushLog(city, news, 'bad');
    startRaid(city, city.lair.zone, LAIR_RAID_SCALE);
  }
  lairReset(city);
}

export function lairTick(city: City, dt: number): void {
  const { lair } = city;
  if (lair.id < 0) {
    awaitLair(city, dt);
    return;
  }
  const monster = monsterById.get(lair.id);
  const zone = cityZones(city)[lair.zone];
  if (!monster || monster.hp <= 0 || !zone) {
    refund(city);
    lairReset(city);
    return;
  }
  lair.grow += dt;
  sendGuard(city, monster, zone);
  if (lair.grow >= LAIR_BURST && !city.raid.active) burst(city, monster, zone);
}

// Its end at the heroes' hands

const NAMED_SHARE = 0.15;
const STORY_SHARE = 0.4;
const LEAST_XP_SHARE = 0.3;

/** Shares loot, experience and bounty among those who struck it; what nobody can take goes back to the treasury. */
export function lairDestroyed(city: City, monster: Monster, gold: number, xp: number): void {
  const factor = nestsWeek(city) ? WEEK_FACTOR : 1;
  const zone = called(cityZones(city)[monster.zone]);
  const damage = monster.dmgBy ?? {};
  let total = 0;
  for (const id in damage) total += damage[id] ?? 0;
  const { bounty } = city.lair;
  let left = bounty;
  const names: string[] = [];
  let best = { name: '', share: 0 };
  for (const id in damage) {
    const hero = heroById.get(Number(id));
    if (!hero || hero.state === 'dead' || hero.state === 'gone') continue;
    const share = (damage[id] ?? 0) / (total || 1);
    hero.bag += gold * factor * share * (CLASS_BY_ID[hero.cls]?.loot ?? 1);
    const part = Math.min(left, Math.round(bounty * share));
    lordGives(hero, part);
    left -= part;
    grantXp(city, hero, xp * factor * Math.max(LEAST_XP_SHARE, share) * xpLevelFactor(hero.level, monster.level));
    if (share > NAMED_SHARE) names.push(hero.name);
    if (share > best.share) best = { name: hero.name, share };
    if (share > STORY_SHARE) heroNote(city, hero, said('sim.note.lairDestroyed', { zone }));
  }
  city.treasury += left;
  city.lair.bounty = 0;
  lairReset(city);
  // Where other lords hunt, too, their heroes are often done with it before ours are there.
  if (!best.name) {
    tellNeighbourWon(city, monster, refundText(bounty));
    return;
  }
  city.fameBonus += LAIR_FAME;
  city.lair.destroyed = (city.lair.destroyed ?? 0) + 1;
  // In a crowd nobody has a large share: then whoever struck hardest is named.
  const heroes = names.slice(0, 3).join(', ') || best.name;
  if (bounty > 0) {
    pushEvent({ t: 'coin', x: monster.x, z: monster.z, amount: bounty, kind: 'bounty' });
    pushLog(city, line('sim.log.lairDestroyedBounty', { names: heroes, bounty }), 'good');
  } else pushLog(city, line('sim.log.lairDestroyed', { names: heroes }), 'good');
}

// The lord's bounty

export const LAIR_BOUNTY = { minutes: 5, least: 100 } as const;
/** Until his heroes have destroyed one he pays for a minute: a new lord has to save for his castle. */
export const lairMinutes = ({ lair }: City): number => (lair.destroyed ? LAIR_BOUNTY.minutes : 1);

/** Gold that one press adds. */
export const lairBountyStep = (city: City): number =>
  Math.max(LAIR_BOUNTY.least, Math.round((lairMinutes(city) * steadyIncome(city)) / 10) * 10);

export function raiseLairBounty(city: City): string | null {
  const { lair } = city;
  if (lair.id < 0) return t('game.actions.noLair');
  const cost = lairBountyStep(city);
  if (city.treasury < cost) return noGold(cost);
  payGold(city, cost);
  lair.bounty += cost;
  pushLog(city, line('game.actions.lairBounty', { total: lair.bounty }), 'info');
  return null;
}
