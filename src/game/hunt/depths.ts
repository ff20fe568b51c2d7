import { heroZoneOdds } from '../../core/formulas/cityrules';
import { KILLS_A_MINUTE, monsterXp, xpToNext } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { clamp, dist2, fastCos, fastSin, TAU } from '../../core/math';
import { rand, randInt, randRange } from '../../core/rand';
import { said, thingWords, words } from '../../core/said';
import { buildingLevel, isRealm, plotOfKind } from '../../core/state/city';
import { backToTown, heroMaxHp, heroSpeed } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  ANTIQUE_CHANCE,
  ANTIQUES,
  DEEP_AMBUSH_CHANCE,
  DEEP_AMBUSH_DMG,
  DEEP_AMBUSH_DMG_STEP,
  DEEP_MONSTER_HP_MUL,
  DEEP_MONSTER_LEVEL_ADD,
  DEEP_MONSTER_RANK_STEP,
  DEEP_MONSTERS,
  DEEP_VEIN_ORE_MUL,
  DEPTHS_CENTER,
  DEPTHS_ORES,
  depthsFindMul,
  depthsPos,
  HOME_ORE_MUL,
  inDepths,
  KIT_DIG_MUL,
  KIT_FIND_BONUS,
  KIT_PRICE_MINUTES,
  kitOfGuild,
  MINE_BONUS_STEPS,
  MINE_BONUS_TRAIT_MUL,
  MINE_CHANCE_MAX,
  MINE_MOTIVE_WEIGHT,
  MINE_MOTIVES,
  MINE_TRAIT_CHANCE,
  type MineMotive,
  maxVeins,
  ORE_FIND_CHANCE,
  RIG_FIND_MUL,
  RIG_GUILD_LEVEL,
  RIG_PRICE_MINUTES,
  VEIN_APPROACH_R,
  VEIN_KIND_MUL,
  VEIN_ORE_SHARE,
  VEIN_RESPAWN,
  VEIN_XP_SHARE,
} from '../../core/tables/depths';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { STAT_POINT_BONUS } from '../../core/tables/tuning';
import { DEPTHS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { heroDied } from '../heroes/death';
import { giveGood, grantXp } from '../heroes/gain';
import { mechAbsorb } from '../heroes/mechstate';
import { heldByParty } from '../heroes/partyinfo';
import { riskNeed } from '../heroes/zonechoice';
import { moveAlongPath, returnToTown, walkTo, walkToPlot } from '../land/routing';
import { pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { monsterById, monstersIn } from '../step/fieldlists';
import { stepCache } from '../step/stepcache';
import { adInterest } from '../town/goods';
import { heroPays } from '../town/purse';
import type { Wish } from '../town/shoplist';
import { depthsMouths } from './mouths';
import { spawnMonster } from './spawn';
import {
  DEEP_VEIN,
  heroMine,
  holdInField,
  isWorked,
  killWorth,
  mineOf,
  pickVein,
  rigAtWork,
  spawnVein,
  type Vein,
  veinDepth,
} from './veins';

/** The Depths below the Miners' Guild: why heroes go down, what they dig up, and what wakes when a vein breaks. */

const guildLevel = (city: City): number => buildingLevel(city, 'mining');

function nearestMouth(city: City, x: number, z: number): Point | undefined {
  let best: Point | undefined;
  for (const mouth of depthsMouths(city)) {
    if (!best || dist2(x, z, mouth[0], mouth[1]) < dist2(x, z, best[0], best[1])) best = mouth;
  }
  return best;
}

// Gear

/** The first kit that holds a drill rig. */
const RIG_KIT = 3;
/** The first with a helmet, which takes part of every blow. */
const HELMET_KIT = 3;
const HELMET_GUARD = 0.8;

export const kitName = (level: number) => t(`maden.kit.${level}`);
export const rigName = (level: number) => t(`maden.rig.${level}`);
export const antiqueName = (id: string) => t(`maden.ant.${id}`);
/** The best kit and the best drill rig that the guild sells. */
export const kitCap = (city: City): number => kitOfGuild(guildLevel(city));
export const rigLevel = (city: City): number =>
  isRealm(city) ? RIG_GUILD_LEVEL.filter((level) => guildLevel(city) >= level).length : 0;

/** What is left of a blow in the Depths. */
export const depthsHitMul = (hero: Hero): number => ((hero.mine?.kit ?? 0) >= HELMET_KIT ? HELMET_GUARD : 1);

const gearPrice = (city: City, hero: Hero, minutes = 0): number =>
  Math.round(minutes * KILLS_A_MINUTE * killWorth(hero.level) * city.priceMul);
const kitPrice = (city: City, hero: Hero, kit: number): number => gearPrice(city, hero, KIT_PRICE_MINUTES[kit]);
const rigPrice = (city: City, hero: Hero, rig: number): number => gearPrice(city, hero, RIG_PRICE_MINUTES[rig]);

const rigFits = (city: City, hero: Hero, rig: number): boolean =>
  hero.mech !== undefined && (hero.mine?.kit ?? 0) >= RIG_KIT && rig <= rigLevel(city);

/** What a digger would like to buy next at the guild. */
export function mineKitWishes(city: City, hero: Hero): Wish[] {
  const { kit = 0, rig = 0 } = hero.mine ?? {};
  const plot = plotOfKind(city, 'mining');
  const wishes: Wish[] = [];
  if (kit > 0 && kit < kitCap(city)) wishes.push({ item: 'minekit', price: kitPrice(city, hero, kit + 1), plot });
  if (rigFits(city, hero, rig + 1)) wishes.push({ item: 'minerig', price: rigPrice(city, hero, rig + 1), plot });
  return wishes;
}

function buyKit(city: City, hero: Hero, plot: number): boolean {
  const own = heroMine(hero);
  const next = (own.kit ?? 0) + 1;
  const price = kitPrice(city, hero, next);
  if (next > kitCap(city) || hero.gold < price) {
    delete own.go;
    return false;
  }
  heroPays(city, hero, price, plot, 'shop');
  own.kit = next;
  mineOf(city).kits++;
  heroNote(city, hero, said('maden.note.kit', { kit: said(`maden.kit.${next}`) }));
  return true;
}

function buyRig(city: City, hero: Hero, plot: number): boolean {
  const own = heroMine(hero);
  const next = (own.rig ?? 0) + 1;
  const price = rigPrice(city, hero, next);
  if (!rigFits(city, hero, next) || hero.gold < price) return false;
  heroPays(city, hero, price, plot, 'shop');
  own.rig = next;
  mineOf(city).rigs++;
  const rig = said(`maden.rig.${next}`);
  heroNote(city, hero, said('maden.note.rig', { rig }));
  pushLog(city, line('maden.log.rig', { name: hero.name, rig }), 'hero');
  return true;
}

export function buyMiningGear(city: City, hero: Hero, item: 'minekit' | 'minerig'): void {
  const plot = plotOfKind(city, 'mining');
  const bought = item === 'minekit' ? buyKit(city, hero, plot) : buyRig(city, hero, plot);
  if (bought) pushEvent({ t: 'buy', id: hero.id, item });
}

// Why he goes down

const FIT_HEALTH = 0.6;
const FIT_STAMINA = 30;
/** Minutes to the next level that feel like standing still. */
const STUCK_MINUTES = 45;
const RECENT_DEATH = 600;
/** Kills' worth of gold that a hero hopes to dig up at once. */
const DREAM_KILLS = 30;

function isStuck(city: City, hero: Hero): boolean {
  const { xpN = 0, xpRate = 0, level, xp } = hero;
  if (xpN >= 3 && (xpToNext(level, isRealm(city)) - xp) / Math.max(xpRate, 0.000_001) > STUCK_MINUTES) return true;
  return heroZoneOdds(city, hero, 0) < riskNeed(hero);
}

function motivePull(city: City, hero: Hero, motive: MineMotive, saving: number): number {
  const { dd, lk = 0 } = hero.mine ?? {};
  switch (motive) {
    case 'stuck':
      return isStuck(city, hero) ? 1 : 0;
    case 'grief':
      return hero.griefTime > 0 || (dd !== undefined && city.time - dd < RECENT_DEATH) ? 1 : 0;
    case 'save':
      return saving - hero.gold < DREAM_KILLS * killWorth(hero.level) ? 1 : 0;
    case 'prim':
      return (city.minePrim ?? 0) * (MINE_BONUS_TRAIT_MUL[hero.trait] ?? 1);
    case 'ad':
      return Math.max(...DEPTHS_ORES.map((ore) => adInterest(city, hero, ore)));
    case 'luck':
      return lk;
  }
}

function mayDig(city: City, hero: Hero, maxHp: number): boolean {
  if (guildLevel(city) < 1 || hero.mis !== undefined || heldByParty(city, hero)) return false;
  if (hero.dig || hero.raid !== undefined || hero.hurt !== undefined) return false;
  if ((hero.mine?.cd ?? 0) > city.time || hero.hp < FIT_HEALTH * maxHp || (hero.st ?? 100) < FIT_STAMINA) return false;
  return Boolean(hero.mine?.kit) || hero.gold >= kitPrice(city, hero, 1);
}

/** The reason for which a hero in town goes digging now, if he does. */
export function mineMotive(city: City, hero: Hero, maxHp: number, saving: number): MineMotive | undefined {
  if (!mayDig(city, hero, maxHp)) return;
  let reason: MineMotive | undefined;
  let strongest = 0;
  let sum = 0;
  for (const motive of MINE_MOTIVES) {
    const weight = MINE_MOTIVE_WEIGHT[motive] * motivePull(city, hero, motive, saving);
    if (weight <= 0) continue;
    sum += weight;
    if (weight <= strongest) continue;
    strongest = weight;
    reason = motive;
  }
  if (!reason) return;
  return rand(city) < Math.min(MINE_CHANCE_MAX, sum + (MINE_TRAIT_CHANCE[hero.trait] ?? 0)) ? reason : undefined;
}

// The way down and up

/** Seconds before a digger thinks of the next trip. */
const DIG_REST = 600;
/** For so long after he has left the Depths a digger is seen to come out of them. */
const CLIMB = 10;

export const climbsOut = (city: City, { mine }: Hero): boolean => (mine?.cd ?? 0) - city.time > DIG_REST - CLIMB;

/** Sends a hero to the nearest mouth, or first to the guild for his first kit; `why` is a place in `MINE_MOTIVES`. */
export function startDigTrip(city: City, hero: Hero, why: number): void {
  const own = heroMine(hero);
  if (!own.kit) {
    own.go = 1;
    own.why = why;
    const plot = plotOfKind(city, 'mining');
    hero.goal = { k: 'buy', plot, item: 'minekit' };
    walkToPlot(city, hero, plot);
    return;
  }
  delete own.go;
  delete own.why;
  delete own.lk;
  const [x, z] = nearestMouth(city, hero.x, hero.z) ?? [hero.x, hero.z];
  hero.goal = { k: 'mine' };
  hero.tripKills = 0;
  hero.tripTime = 0;
  pushEvent({ t: 'bark', id: hero.id, k: 'mine' });
  heroNote(city, hero, said(`maden.why.${MINE_MOTIVES[why] ?? 'stuck'}`));
  const toX = x + randRange(city, -1.5, 1.5);
  walkTo(hero, toX, z + randRange(city, -1.5, 1.5));
}

/** A hero at a mouth climbs down. */
export function enterDepths(city: City, hero: Hero): void {
  if (guildLevel(city) < 1) {
    backToTown(hero);
    return;
  }
  const own = heroMine(hero);
  const mine = mineOf(city);
  own.r = killWorth(hero.level) * (CLASS_BY_ID[hero.cls]?.loot ?? 1);
  own.n = (own.n ?? 0) + 1;
  mine.trips = (mine.trips ?? 0) + 1;
  [hero.x, hero.z] = depthsPos(hero.x, hero.z);
  hero.path = [];
  hero.state = 'hunting';
  hero.zone = DEPTHS;
  hero.target = -1;
}

/** Ambushers of the city whose step runs. */
const ambushers: Monster[] = [];

/** He climbs up the nearest ladder, and nothing follows him. */
function climbOut(city: City, hero: Hero): void {
  const own = heroMine(hero);
  const [cx, cz] = DEPTHS_CENTER;
  const [x, z] = nearestMouth(city, hero.x - cx, hero.z - cz) ?? [hero.x - cx, hero.z - cz];
  hero.x = x;
  hero.z = z;
  own.cd = city.time + DIG_REST;
  delete own.v;
  for (const monster of ambushers) if (monster.target === hero.id) monster.target = -1;
}

function leaveDepths(city: City, hero: Hero): true {
  climbOut(city, hero);
  returnToTown(city, hero);
  return true;
}

/** Whoever was called away from the Depths, by a muster or a wound, still has a ladder before him. */
function surface(city: City, hero: Hero): void {
  const { path, state } = hero;
  const x = path.at(-2);
  const z = path.at(-1);
  climbOut(city, hero);
  if (state === 'hunting') path.length = 0;
  else if (x !== undefined && z !== undefined) walkTo(hero, x, z);
}

/** Ticks between two looks at the veins, and between two cave-ins. */
const STOCK_TICKS = 20;
const CAVE_IN_TICKS = 200;

function stockVeins(city: City): void {
  const mine = mineOf(city);
  if (stepCache.tickIndex % CAVE_IN_TICKS === 0) {
    // Else those that nobody's kit can break would fill the field for good.
    const oldest = mine.veins.findIndex((vein) => !isWorked(vein));
    if (oldest >= 0) mine.veins.splice(oldest, 1);
  }
  const most = maxVeins(guildLevel(city));
  mine.q = mine.q.filter((due) => due > city.time);
  while (mine.veins.length + mine.q.length < most) spawnVein(city, mine);
}

export function depthsTick(city: City, _dt: number): void {
  if (!city.mine && guildLevel(city) < 1) return;
  ambushers.length = 0;
  for (const monster of monstersIn(city, DEPTHS)) if (monster.hp > 0) ambushers.push(monster);
  for (const hero of city.heroes) {
    if (!inDepths(hero.x, hero.z)) continue;
    if (hero.state === 'dead') heroMine(hero).dd = city.time;
    else if (hero.zone !== DEPTHS) surface(city, hero);
  }
  if (stepCache.tickIndex % STOCK_TICKS === 0 && guildLevel(city) > 0) stockVeins(city);
}

// Digging

const TRIP_TIME = 300;
const FLEE_HEALTH = 0.4;
const SPENT_STAMINA = 10;
const SEARCH_TIME = 40;
const STROLL = 12;
const STROLL_PACE = 0.5;
const AMBUSH_SIGHT2 = 8 * 8;
/** Work that a hero with the first kit does in a second. */
const DIG_PACE = 2;
const RIG_DIG_STEP = 0.25;

function digRate(city: City, hero: Hero): number {
  const strength = 1 + STAT_POINT_BONUS * (hero.fs ?? 0);
  return DIG_PACE * (KIT_DIG_MUL[hero.mine?.kit ?? 0] ?? 0) * (1 + RIG_DIG_STEP * rigAtWork(city, hero)) * strength;
}

const digWorth = (hero: Hero): number => hero.mine?.r ?? killWorth(hero.level);

function hadEnough(city: City, hero: Hero, maxHp: number): boolean {
  if (guildLevel(city) < 1 || hero.tripTime > TRIP_TIME || hero.bag > DREAM_KILLS * digWorth(hero)) return true;
  return (hero.hp < FLEE_HEALTH * maxHp && hero.potions <= 0) || (hero.st ?? 100) < SPENT_STAMINA;
}

function ambusherOf(hero: Hero): Monster | undefined {
  for (const monster of ambushers) {
    if (monster.hp <= 0) continue;
    if (monster.target === hero.id || dist2(hero.x, hero.z, monster.x, monster.z) <= AMBUSH_SIGHT2) return monster;
  }
  return;
}

function ownVein(city: City, hero: Hero): Vein | undefined {
  const id = hero.mine?.v;
  if (id === undefined) return;
  for (const vein of mineOf(city).veins)
    if (vein.id === id) return vein.w > 0 && vein.by === hero.id ? vein : undefined;
  return;
}

function claimVein(city: City, hero: Hero): Vein | undefined {
  const own = heroMine(hero);
  const vein = pickVein(city, hero);
  if (!vein) {
    delete own.v;
    return;
  }
  vein.by = hero.id;
  own.v = vein.id;
  const angle = rand(city) * TAU;
  const r = 0.7 * VEIN_APPROACH_R;
  hero.path = [vein.x + r * fastCos(angle), vein.z + r * fastSin(angle)];
  return vein;
}

function lookAround(city: City, hero: Hero, dt: number): true {
  if (hero.tripTime > SEARCH_TIME) return leaveDepths(city, hero);
  if (hero.path.length < 2) {
    const x = hero.x + randRange(city, -STROLL, STROLL);
    hero.path = holdInField(x, hero.z + randRange(city, -STROLL, STROLL));
  }
  moveAlongPath(hero, STROLL_PACE * heroSpeed(city, hero) * dt);
  return true;
}

/** One tick of a hero in the Depths; false when he has to fight. */
export function digStep(city: City, hero: Hero, maxHp: number, dt: number): boolean {
  if (hadEnough(city, hero, maxHp)) {
    pushEvent({ t: 'bark', id: hero.id, k: hero.hp < FLEE_HEALTH * maxHp ? 'flee' : 'loot' });
    return leaveDepths(city, hero);
  }
  if ((monsterById.get(hero.target)?.hp ?? 0) > 0) return false;
  const foe = ambusherOf(hero);
  hero.target = foe?.id ?? -1;
  if (foe) return false;

  const vein = ownVein(city, hero) ?? claimVein(city, hero);
  if (!vein) return lookAround(city, hero, dt);
  if (dist2(hero.x, hero.z, vein.x, vein.z) > VEIN_APPROACH_R * VEIN_APPROACH_R) {
    if (hero.path.length < 2) hero.path = [vein.x, vein.z];
    moveAlongPath(hero, heroSpeed(city, hero) * dt);
    return true;
  }
  hero.path.length = 0;
  facePoint(hero, vein.x, vein.z);
  vein.w -= digRate(city, hero) * dt;
  if (vein.w <= 0) veinDug(city, hero, vein);
  return true;
}

// What it holds

type Antique = (typeof ANTIQUES)[number];

function drawAntique(city: City): Antique {
  let left = rand(city) * ANTIQUES.reduce((sum, { w }) => sum + w, 0);
  for (const antique of ANTIQUES) {
    left -= antique.w;
    if (left < 0) return antique;
  }
  return ANTIQUES[0];
}

function findAntique(city: City, hero: Hero, worth: number): Antique {
  const antique = drawAntique(city);
  const mine = mineOf(city);
  const own = heroMine(hero);
  const ant = words`${antique.icon} ${said(`maden.ant.${antique.id}`)}`;
  mine.ant++;
  mine.last = { n: hero.name, a: antique.id, t: city.time };
  own.ant = (own.ant ?? 0) + 1;
  own.lk = 1;
  heroNote(city, hero, said('maden.note.antique', { ant }));
  pushLog(city, line('maden.log.antique', { name: hero.name, ant, gold: Math.round(antique.mul * worth) }), 'good');
  pushEvent({ t: 'bark', id: hero.id, k: 'vein' });
  return antique;
}

function findOre(city: City, hero: Hero, ore: (typeof DEPTHS_ORES)[number], quiet: boolean): void {
  const own = heroMine(hero);
  const good = GOOD_BY_ID[ore];
  const mat = good ? thingWords(good) : '';
  giveGood(city, hero, ore);
  mineOf(city)[ore]++;
  own.mat = (own.mat ?? 0) + 1;
  own.lk = 1;
  heroNote(city, hero, said('maden.note.mat', { mat }));
  pushLog(city, line('maden.log.mat', { name: hero.name, mat }), 'good');
  if (!quiet) pushEvent({ t: 'bark', id: hero.id, k: 'vein' });
}

/** A vein breaks: its ore goes into the digger's bag, and something may be in it, or behind it. */
function veinDug(city: City, hero: Hero, vein: Vein): void {
  const mine = mineOf(city);
  const own = heroMine(hero);
  const { id, x, z, k } = vein;
  const depth = veinDepth(x, z);
  const worth = digWorth(hero) * VEIN_ORE_SHARE;
  const search = depthsFindMul(buildingLevel(city, 'mining')) * (1 + (KIT_FIND_BONUS[own.kit ?? 0] ?? 0)) * (1 + depth);
  let value = (VEIN_KIND_MUL[k] ?? 1) * worth;

  const antique = rand(city) < ANTIQUE_CHANCE * search ? findAntique(city, hero, worth) : undefined;
  if (antique) value += antique.mul * worth;
  const oreSearch = search * (RIG_FIND_MUL[rigAtWork(city, hero)] ?? 1) * (isRealm(city) ? 1 : HOME_ORE_MUL);
  const found: string[] = [];
  for (const ore of DEPTHS_ORES) {
    if (rand(city) >= ORE_FIND_CHANCE[ore] * oreSearch * (k === DEEP_VEIN ? DEEP_VEIN_ORE_MUL[ore] : 1)) continue;
    findOre(city, hero, ore, antique !== undefined);
    found.push(ore);
  }

  hero.bag += value;
  own.ore = (own.ore ?? 0) + value;
  own.gold = (own.gold ?? 0) + value;
  own.veins = (own.veins ?? 0) + 1;
  mine.gold += value;
  mine.n++;
  grantXp(city, hero, VEIN_XP_SHARE * monsterXp('blob', hero.level));
  pushEvent({
    t: 'vein',
    id: hero.id,
    x,
    z,
    k,
    ...(antique ? { a: antique.id } : {}),
    ...(found[0] ? { m: found } : {}),
  });
  mine.veins = mine.veins.filter((one) => one.id !== id);
  mine.q.push(city.time + randRange(city, ...VEIN_RESPAWN));
  delete own.v;

  const [least, most] = DEEP_AMBUSH_CHANCE;
  if (rand(city) < least + (most - least) * depth) depthsAmbush(city, hero, depth);
}

// What wakes

const AMBUSH_LIFE = 45;
const AMBUSH_REACH = [5, 8] as const;

function depthsAmbush(city: City, hero: Hero, depth: number): void {
  const rank = clamp(Math.floor(depth * 3) - (rand(city) < 0.3 ? 1 : 0), 0, 2);
  const angle = rand(city) * TAU;
  const r = randRange(city, ...AMBUSH_REACH);
  const [x, z] = holdInField(hero.x + r * fastCos(angle), hero.z + r * fastSin(angle));
  const level = Math.max(1, hero.level + randInt(city, 0, DEEP_MONSTER_LEVEL_ADD));
  const type = DEEP_MONSTERS[rank] ?? DEEP_MONSTERS[0];
  const monster = spawnMonster(city, type, level, DEPTHS, x, z, false, DEEP_MONSTER_HP_MUL);
  monster.rx = 1 + DEEP_MONSTER_RANK_STEP * rank;
  monster.target = hero.id;
  monster.ttl = AMBUSH_LIFE;
  hero.target = monster.id;
  ambushers.push(monster);
  mineOf(city).amb++;

  const blow = heroMaxHp(city, hero) * (DEEP_AMBUSH_DMG + DEEP_AMBUSH_DMG_STEP * rank) * depthsHitMul(hero);
  hero.hp -= mechAbsorb(city, hero, blow);
  pushEvent({ t: 'hit', x: hero.x, z: hero.z, y: 1.7, amount: Math.round(blow), crit: false, onHero: true });
  if (hero.hp > 0) return;
  heroDied(city, hero, monster);
  monster.target = -1;
}

// The lord's word

/** The place of the Mining Bonus in `MINE_BONUS_STEPS`. */
export const mineBonusIndex = (city: City): number =>
  Math.max(0, (MINE_BONUS_STEPS as readonly number[]).indexOf(city.minePrim ?? 0));

export function setMineBonus(city: City, step: number): string | undefined {
  const share = MINE_BONUS_STEPS[step];
  if (share === undefined) return t('net.cmd.bad');
  if (guildLevel(city) < 1) return t('maden.err.none');
  if (step === mineBonusIndex(city)) return;
  if (share > 0) city.minePrim = share;
  else delete city.minePrim;
  pushLog(
    city,
    share > 0 ? line('maden.log.prim', { pct: Math.round(100 * share) }) : line('maden.log.primOff'),
    'info',
  );
}
