import { housingCap } from '../../core/formulas/cityrules';
import { realmCosmetics } from '../../core/formulas/cosmrules';
import { altered, edictActive, linkRealm, projectBonus, rootOf } from '../../core/formulas/formulas';
import { noGold, payGold, roundPrice, steadyIn, steadyIncome } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { placeCalled } from '../../core/map/isles';
import { PORTAL_PLOT } from '../../core/map/layout';
import { REALM_SPOTS } from '../../core/map/sites';
import { skySiteCheck } from '../../core/map/skysites';
import { clamp, percent } from '../../core/math';
import { rand } from '../../core/rand';
import { called, type Named, named, said, spoken, type Words, words } from '../../core/said';
import { HOUR_S, MINUTE_S } from '../../core/spans';
import { buildingLevel, districtOpen, hallLevel, isRealm } from '../../core/state/city';
import { backToTown, presentHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { leavesFor } from '../../core/tables/errands';
import { realmMoonRecord } from '../../core/tables/moon';
import {
  FESTIVAL_EDICT_HAPPY,
  GRAND_XP_BONUS,
  LONG_WATCH_XP,
  REALM_FOUND_COST,
  RETIRE_LEVEL,
  WAR_EDICT_ATK,
  WARP_LEVEL,
} from '../../core/tables/tuning';
import { PROJECTS, type Project, projectCost } from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import type { City, EdictId, Legend } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { insideWalls } from '../land/obstacles';
import type { Refusal } from '../orders/order';
import { GRAND_HALL, grandBountyReady, needHall } from './build';
import { addNewHero } from './economy';
import { addGoods } from './goods';
import { leaveHome } from './homes';
import { lordGives } from './purse';
import { canShop, forgeStore, nextGear, paragonHero, purseFor } from './shoplist';
import { dropMarriage } from './weddings';

/** What the lord decides besides buildings: projects, edicts, taxes and gifts, a second city, and who may rest. */

// Taxes and prices

export function setTax(city: City, rate: number): void {
  city.taxRate = clamp(rate, 0, 0.5);
}

export function setPrice(city: City, factor: number): void {
  city.priceMul = clamp(factor, 0.5, 2);
}

// Projects

export const PROJECT_HALL = 4;

/** What so many stages of a branch do, in words. */
function branchWords(project: Project, branch: 'a' | 'b', stages: number): Words {
  const key = `data.project.${project.id}.${branch === 'b' ? 'descB' : 'desc'}`;
  return said(key, { pct: Math.round(project[branch].per * stages * 100) });
}
export const branchEffect = (project: Project, branch: 'a' | 'b', stages: number) =>
  spoken(branchWords(project, branch, stages));

/** What heroes learn while he is away goes by their last half hour: what teaches them more now counts from the first night on. */
function quicken({ heroes }: City, more: number): void {
  for (const hero of heroes) {
    if (hero.xpRate) hero.xpRate *= more;
    const calm = hero.pc?.calm;
    if (calm?.xp) calm.xp *= more;
  }
}

export function buyProject(city: City, id: string, branch: 'a' | 'b'): Refusal {
  const project = PROJECTS.find((one) => one.id === id);
  if (!project) return t('game.actions.unknownProject');
  if (hallLevel(city) < PROJECT_HALL) return t('game.actions.projectHall', { n: PROJECT_HALL });
  const n = (city.projects[id] ?? 0) + 1;
  const cost = projectCost(project, n - 1);
  if (city.treasury < cost) return t('game.err.noGold');
  payGold(city, cost);
  const taught = 1 + projectBonus(city, 'library', 'a');
  city.projects[id] = n;
  if (branch === 'b') city.projB[id] = (city.projB[id] ?? 0) + 1;
  quicken(city, (1 + projectBonus(city, 'library', 'a')) / taught);
  const onB = city.projB[id] ?? 0;
  const { icon, text } = project[branch];
  const name = words`${said(`data.project.${id}.name`)} · ${icon} ${said(text)}`;
  const desc = branchWords(project, branch, branch === 'b' ? onB : n - onB);
  pushLog(city, line('game.actions.projectStage', { name, n, desc }), 'build');
}

// Edicts

export interface Edict extends Named {
  readonly id: EdictId;
  readonly icon: string;
  readonly desc: string;
  readonly cost: (city: City) => number;
  /** Of income, and the gold that it costs at least; absent where nothing is paid, or the description says so. */
  readonly paid?: readonly [minutes: number, least: number];
  /** Seconds in force, and seconds until it may be issued again. */
  readonly dur: number;
  readonly cd: number;
}

const PEAK_MINUTES = 5;

/** Gold a minute in the best five minutes of the last half hour. */
function peakIncome(city: City): number {
  const minutes = city.incomeHist.map(steadyIn);
  let best = steadyIncome(city);
  for (let end = PEAK_MINUTES; end <= minutes.length; end++) {
    const sum = minutes.slice(end - PEAK_MINUTES, end).reduce((a, b) => a + b, 0);
    best = Math.max(best, sum / PEAK_MINUTES);
  }
  return best;
}

const free = (): number => 0;
const minutesOf =
  (minutes: number, least: number, income = steadyIncome) =>
  (city: City): number =>
    Math.max(least, roundPrice(minutes * income(city)));

const edict = (id: EdictId, icon: string, dur: number, cd: number, cost: Edict['cost'], bonus = 0): Edict => ({
  id,
  icon,
  ...named(`game.edict.${id}.name`),
  desc: t(`game.edict.${id}.desc`, {
    bonus,
    min: dur / MINUTE_S,
    h: dur / HOUR_S,
    again: cd / HOUR_S,
    cost: LONG_COST,
    least: fmtNum(LONG_LEAST),
    costH: GRAND_COST / 60,
    hall: GRAND_HALL,
  }),
  cost,
  dur,
  cd,
});
/** Minutes of income. */
const LONG_COST = 30;
/** Gold. */
const LONG_LEAST = 1000;
const GRAND_COST = 360;

const byIncome = (id: EdictId, icon: string, dur: number, paid: readonly [number, number], bonus?: number): Edict => ({
  ...edict(id, icon, dur, 600, minutesOf(...paid), bonus),
  paid,
});

/** Brings a hero at once. */
export const TOWN_CRIER = byIncome('recruit', '📯', 0, [8, 300]);
export const FESTIVAL = byIncome('festival', '🎉', 180, [5, 150], FESTIVAL_EDICT_HAPPY);
/** Everybody hits harder and dares more. */
export const CALL_TO_ARMS = byIncome('war', '⚔️', 180, [5, 200], percent(WAR_EDICT_ATK));
export const EDICTS: readonly Edict[] = [
  FESTIVAL,
  edict('amnesty', '🕊️', 120, 600, free),
  CALL_TO_ARMS,
  TOWN_CRIER,
  edict('homeaid', '🏠', 600, 1800, free),
  // A night leaves little of it: it can be issued anew for the next one.
  edict('long', '🌙', 28_800, 14_400, minutesOf(LONG_COST, LONG_LEAST), percent(LONG_WATCH_XP)),
  edict('grand', '📜', HOUR_S, 14_400, minutesOf(GRAND_COST, 15_000, peakIncome), percent(GRAND_XP_BONUS)),
];

/** Long enough since it was last issued. */
export const edictReady = (city: City, id: EdictId): boolean => (city.edicts[id]?.readyAt ?? 0) <= city.time;

/** What the city has no use for isn't offered. */
export function edictHidden(city: City, id: EdictId): boolean {
  if (id === 'recruit') return isRealm(city);
  if (id === 'homeaid') return !districtOpen(city);
  return id === 'grand' && !grandBountyReady(city);
}

function edictBlock(city: City, id: EdictId): Refusal {
  if (id === 'recruit' && isRealm(city)) return t('game.actions.recruitRealm');
  if (id === 'recruit' && city.heroes.length >= housingCap(city)) return t('game.actions.noHousing');
  if (id === 'homeaid' && !districtOpen(city)) return t('game.actions.needDistrict');
  return id === 'grand' && !grandBountyReady(city) ? needHall(GRAND_HALL) : undefined;
}

/** Those that the lord could issue this moment. */
export const issuableEdicts = (city: City): readonly Edict[] =>
  EDICTS.filter(
    ({ id, cost }) =>
      !edictActive(city, id) && edictReady(city, id) && city.treasury >= cost(city) && !edictBlock(city, id),
  );

function recruit(city: City): void {
  const zones = cityZones(city);
  let ground = 1;
  for (let i = 0; i < zones.length; i++) if (city.zones[i]?.unlocked) ground = zones[i]?.minL ?? 1;
  const { name } = addNewHero(city, Math.max(1, Math.round(ground + 2 * rand(city))));
  city.totals.arrived++;
  pushLog(city, line('game.actions.recruited', { name }), 'hero');
}

export function issueEdict(city: City, name: string): Refusal {
  const row = EDICTS.find((one) => one.id === name);
  if (!row) return t('game.actions.unknownEdict');
  const { id } = row;
  if (!edictReady(city, id)) return t('game.actions.notReady');
  const cost = row.cost(city);
  if (city.treasury < cost) return noGold(cost);
  const block = edictBlock(city, id);
  if (block) return block;
  payGold(city, cost);
  city.edicts[id] = { until: city.time + row.dur, readyAt: city.time + row.cd };
  if (id === 'recruit') recruit(city);
  else pushLog(city, line('game.actions.edictIssued', { icon: row.icon, name: called(row) }), 'good');
}

// Gifts

const GIFT_JOY = 12;
export const giftPrice = (level: number): number => 50 + 10 * level;

function handOver(city: City, hero: Hero, gold: number): void {
  payGold(city, gold);
  lordGives(hero, gold);
  hero.happiness = Math.min(100, hero.happiness + GIFT_JOY);
  hero.unhappyTime = 0;
}

export function giveGift(city: City, id: number): Refusal {
  const hero = presentHero(city, id);
  if (!hero) return t('game.err.noHero');
  const cost = giftPrice(hero.level);
  if (city.treasury < cost) return noGold(cost);
  handOver(city, hero, cost);
  pushLog(city, line('game.actions.gift', { name: hero.name, cost }), 'info');
}

export interface GearGift {
  readonly hero: Hero;
  /** The next piece: a weapon, armour, or a rune. */
  readonly item: string;
  /** Its whole price: with his own coins he goes on learning. */
  readonly gold: number;
}

/** Whoever was given gold for gear pays with his last coin: he needs more only when it has become dearer, or he has lost some. */
function gearGift(city: City, hero: Hero, runes = false): GearGift[] {
  if (!canShop(hero)) return [];
  const next = nextGear(city, hero, runes);
  if (!next) return [];
  const lacks = Math.ceil((hero.outfit ? next.price : purseFor(hero, next.price)) - hero.gold);
  const gold = hero.outfit ? lacks : Math.ceil(lacks + Math.max(0, hero.gold));
  return lacks > 0 ? [{ hero, item: next.item, gold }] : [];
}

/** Asked for one gift after the other: whether that piece is still to be had. */
function buyable(city: City): (gift: GearGift) => boolean {
  const forges = forgeStore(city);
  return ({ hero, item }) => forges(hero, item);
}

/** So many of the strongest stand before a boss first. */
const VANGUARD = 6;
/** So many come after them. Twelve are paid for together, and more of them while all costs little of the treasury. */
const COMPANY = 24;
const PAID_TOGETHER = 12;
const LITTLE = 0.2;
/** Less than this part of the treasury isn't worth a press: it is paid along with more. */
const TRIFLE = 0.002;
/** Whoever was paid goes shopping first: the next press is due once three times as many lack something. */
const STILL_SHOPPING = 3;

/** What the lord pays for in one press: weapons and armour of the vanguard, then what is cheapest for a greater company. */
function companyGifts(city: City): GearGift[] {
  // His weapon costs more than all the others' gear, and has a press of its own.
  const apart = paragonHero(city);
  const present = city.heroes.filter((hero) => hero.state !== 'gone' && hero !== apart);
  const company = present.sort((a, b) => b.level - a.level || a.id - b.id).slice(0, COMPANY);
  // What bosses leave is kept for that weapon: he may be away, or lack the last of it.
  const canBuy = buyable(apart ? altered(city, { mats: {} }) : city);
  const first = company
    .slice(0, VANGUARD)
    .flatMap((hero) => gearGift(city, hero))
    .filter(canBuy);
  const others = company.flatMap((hero) => gearGift(city, hero, true)).sort((a, b) => a.gold - b.gold);
  const all = [...first, ...others.filter((gift) => !first.some(({ hero }) => hero === gift.hero) && canBuy(gift))];
  const shopping = company.filter((hero) => hero.outfit && !others.some((one) => one.hero === hero)).length;
  if (STILL_SHOPPING * shopping > all.length) return [];
  const least = first.length || PAID_TOGETHER;
  let sum = 0;
  const paid = all.filter(({ gold }, i) => {
    sum += gold;
    return i < least || sum <= LITTLE * city.treasury;
  });
  return gearGiftPrice(paid) < TRIFLE * city.treasury ? [] : paid;
}

/** What it takes so that a hero can buy better gear or a rune; or all for whom the lord pays in one press. */
export function gearGifts(city: City, id?: number): GearGift[] {
  if (id === undefined) return companyGifts(city);
  const hero = presentHero(city, id);
  return hero ? gearGift(city, hero, true).filter(buyable(city)) : [];
}

/**
 * One hero's next piece, of all that can be made: the nearest to what his lord is after, and of those the cheapest. None while as many as
 * stand before a boss first have the gold already, and have yet to spend it.
 */
export function nearestGift(city: City, nearness: (gift: GearGift) => number): GearGift | undefined {
  const gifts = city.heroes.flatMap((hero) => gearGift(city, hero, true));
  const shopping = city.heroes.filter(
    (hero) => hero.outfit && canShop(hero) && !gifts.some((one) => one.hero === hero),
  );
  if (shopping.length >= VANGUARD) return undefined;
  return gifts.sort((a, b) => nearness(b) - nearness(a) || a.gold - b.gold).find(buyable(city));
}

export const gearGiftPrice = (gifts: readonly GearGift[]): number => gifts.reduce((sum, { gold }) => sum + gold, 0);

/** What they lack changes as they earn and spend: he pays no more than he has `read`, and the last of them see to the rest themselves. */
export function payGear(city: City, id?: number, read = Number.POSITIVE_INFINITY): Refusal {
  const gifts = gearGifts(city, id);
  if (gifts.length === 0 || read <= 0) return t('game.actions.gearNone');
  const cost = Math.min(read, gearGiftPrice(gifts));
  if (city.treasury < cost) return noGold(cost);
  let left = cost;
  const paid: string[] = [];
  for (const { hero, item, gold } of gifts) {
    const part = Math.min(gold, left);
    if (part <= 0) break;
    left -= part;
    handOver(city, hero, part);
    hero.outfit = item === 'rune' ? 1 : 2;
    hero.armed = city.time;
    // He was on his way to another counter, and would spend some of it there; or a dungeon's team gathers for half an hour.
    const gathers = hero.goal.k === 'tz' && !hero.goal.go && hero === paragonHero(city);
    if (hero.goal.k === 'buy' || gathers) backToTown(hero);
    paid.push(hero.name);
  }
  const names = paid.join(', ');
  pushLog(city, line('game.actions.gearGift', { names, cost }), 'info');
}

// The New Realm

export const REALM_HALL = 10;
export const REALM_PEOPLE = 50;
const FOUNDERS_LEY = 30;

/** Why no second city can be founded now. */
export function realmFoundBlock(city: City): Refusal {
  if (isRealm(city)) return t('game.actions.inRealm');
  if (city.realm) return t('game.actions.realmExists');
  if (hallLevel(city) < REALM_HALL) return needHall(REALM_HALL);
  if (buildingLevel(city, 'warp') < 1) return t('game.actions.warpNeeded');
  const have = city.heroes.filter(({ state }) => state !== 'gone').length;
  if (have < REALM_PEOPLE) return t('game.actions.realmPop', { need: REALM_PEOPLE, have });
  return city.treasury < REALM_FOUND_COST ? noGold(REALM_FOUND_COST) : undefined;
}

interface Place {
  readonly icon: string;
  readonly name: Words;
  readonly spot: string;
  /** A point of the sky map. */
  readonly sky?: { x: number; y: number };
}

/** The place that a text names: a point of the sky map as "x,y", or one of the founding places. */
function readPlace(text: string): Place | string {
  const point = /^(\d+(?:\.\d+)?),(\d+(?:\.\d+)?)$/.exec(text);
  if (!point) {
    const row = REALM_SPOTS.find(({ id }) => id === text);
    return row ? { icon: row.icon, name: said(`data.spot.${row.id}.name`), spot: row.id } : t('game.actions.badSpot');
  }
  const [x, y] = [Math.round(Number(point[1]) * 10) / 10, Math.round(Number(point[2]) * 10) / 10];
  const wrong = skySiteCheck(x, y);
  return wrong ? t(`sky.place.err.${wrong}`) : { icon: '🏝️', name: placeCalled(x, y), spot: 'sky', sky: { x, y } };
}

/** The far end of the Warp Machine stands before anybody comes through it. */
function newRealmCity(seed: number, { spot, sky }: Place): City {
  const realm = newCity(seed, 1);
  realm.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  realm.site = { x: sky?.x ?? 0, y: sky?.y ?? 0, spot };
  if (sky) {
    realm.sky = sky;
    realm.skyV = 2;
  }
  return realm;
}

/**
 * One storehouse, one collection and one age for both cities: the very same records.
 * Saving splits them, so whoever has read a state joins them again.
 */
export function shareRecords(root: City, realm: City): void {
  root.ageTree ??= {};
  realm.relics = root.relics;
  realm.goods = root.goods;
  realm.offers = root.offers;
  realm.ads = root.ads;
  realm.col = root.col;
  realm.ageTree = root.ageTree;
  if (root.evPick) realm.evPick = root.evPick;
  if (root.age !== undefined) realm.age = root.age;
  if (root.agePts !== undefined) realm.agePts = root.agePts;
  realm.cosm = realmCosmetics(root);
}

export function foundRealm(city: City, spot: string): Refusal {
  const block = realmFoundBlock(city);
  if (block) return block;
  const place = readPlace(spot);
  if (typeof place === 'string') return place;
  payGold(city, REALM_FOUND_COST);
  const realm = newRealmCity(Math.floor(rand(city) * 2_147_483_647), place);
  shareRecords(city, realm);
  realm.evz = realmMoonRecord(city);
  // No hero bears the number of one who lived there in an earlier age.
  realm.nextId = city.nextId;
  // Won before there was a place for them.
  if (city.mats) realm.mats = city.mats;
  delete city.mats;
  city.realm = realm;
  linkRealm(city);
  const { icon, name, sky } = place;
  pushLog(city, line('game.actions.realmFounded', { icon, spot: name, level: WARP_LEVEL }), 'good');
  pushLog(realm, line('game.state.realmFounded'), 'good');
  addGoods(city, 'ley', FOUNDERS_LEY);
  pushLog(city, line('game.actions.realmLey', { n: FOUNDERS_LEY }), 'good');
  if (sky) pushLog(city, line('sky.log', { place: name }), 'info');
}

// The Hall of Legends

/** How the hall remembers a hero. */
export function legendOf(city: City, hero: Hero): Legend {
  const { name, cls, level, rank = 0, kills, bossKills, arenaWins, joined } = hero;
  return { name, cls, level, rank, kills, bossKills, arenaWins, joined, retired: city.time };
}

/** What a veteran leaves to the city of his gold. */
export const RETIRE_GIFT = 0.5;

/** A veteran leaves the city for good; gives the gold that he leaves to it. */
export function retirePayout(city: City, hero: Hero): number {
  const gift = Math.round(hero.gold * RETIRE_GIFT);
  for (const id in hero.goods) addGoods(city, id, hero.goods[id] ?? 0);
  city.treasury += gift;
  city.fameBonus += 10 + Math.round(hero.level / 5);
  rootOf(city).legends.push(legendOf(city, hero));
  city.arena.picks = city.arena.picks.filter((pick) => pick !== hero.id);
  leaveHome(city, hero);
  hero.goal = { k: 'idle' };
  dropMarriage(city, hero);
  hero.state = 'gone';
  city.heroes = city.heroes.filter((one) => one !== hero);
  return gift;
}

/** Seconds for which a hero waits whom his lord wants to meet. */
const MEETING = 30;

/** Somebody on his way through the city stands still, so that his lord finds him. */
export function meetHero(city: City, id: number): Refusal {
  const hero = presentHero(city, id);
  if (!hero) return t('game.err.noHero');
  const { state, goal, x, z } = hero;
  const stops = state === 'moving' && leavesFor('lord', goal) && insideWalls(x, z);
  if (!stops && !(state === 'busy' && goal.k === 'idle')) return;
  hero.state = 'busy';
  hero.goal = { k: 'idle' };
  hero.timer = MEETING;
  hero.path = [];
}

/** Why a hero can't retire now. */
export function retireBlock(city: City, id: number): Refusal {
  const hero = presentHero(city, id);
  if (!hero) return t('game.err.noHero');
  const { level, state, mis, raid, dig, sale } = hero;
  if (level < RETIRE_LEVEL) return t('game.actions.retireLevel', { n: RETIRE_LEVEL });
  if (state === 'dead') return t('game.actions.reviveFirst');
  if (state === 'away' || mis !== undefined || raid !== undefined || dig) return t('mission.err.onMission');
  return sale?.['o'] || sale?.['go'] ? t('xf.err.locked') : undefined;
}

export function retireHero(city: City, id: number): Refusal {
  const hero = presentHero(city, id);
  const block = retireBlock(city, id);
  if (!hero || block) return block;
  const { name, level } = hero;
  const gift = retirePayout(city, hero);
  pushLog(city, line('game.actions.retired', { name, level, gift }), 'good');
}
