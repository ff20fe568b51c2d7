import { housingCap } from '../../core/formulas/cityrules';
import { STONE_GIFT } from '../../core/formulas/citystone';
import { countBeast } from '../../core/formulas/collection';
import { edictActive, rootOf, xpLevelFactor, xpToNext } from '../../core/formulas/formulas';
import { endDay, fadingGreat, noteTakings, payGold } from '../../core/formulas/income';
import { WALL_REPAIR_SHARE, wallMaxHp } from '../../core/formulas/wall';
import { clamp01 } from '../../core/math';
import { buildingLevel, citiesOf, isRealm, livingHeroes } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { ageOfflineSecs } from '../../core/tables/ages';
import { OFFLINE_ORE_MUL } from '../../core/tables/depths';
import { GOODS } from '../../core/tables/goods';
import { firstName } from '../../core/tables/names';
import { bossTimerRate, innAwayCap, innAwayRate, LAIR_BURST, LONG_WATCH_XP, STEP_DT } from '../../core/tables/tuning';
import { holdWonderPrice, wondersOpen } from '../../core/tables/wonders';
import { cityZones, DEPTHS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { CityReport, OfflineReport } from '../../core/types/report';
import { stoneAway } from '../court/court';
import { sectorRegen } from '../defence/defence';
import { MUSTER_SPARE_S, musterOn } from '../defence/muster';
import { tellBlind, towersInReach } from '../defence/raidside';
import { SIEGE_CALL } from '../defence/sieges';
import { GATE_MENDED_SHARE } from '../defence/walltowers';
import { startCityEvent } from '../goals/cityevents';
import { learn } from '../heroes/gain';
import { refreshStamina, stamina } from '../heroes/sleep';
import { crossAway } from '../heroes/warp';
import { refreshMissionBoard } from '../missions/missions';
import { happinessInputs, happinessStep } from '../town/economy';
import { addGoods } from '../town/goods';
import { restOverflow } from '../town/inn';
import { innArrivals } from '../town/innqueue';
import { missionsOpen } from '../town/opened';
import { taxTally } from '../town/purse';
import { retireVeteran, SELF_RETIRE_GAP } from '../town/settlers';
import { courtAway } from '../town/weddings';
import { awayIncome } from './awayincome';
import { endWhatIsOver } from './over';
import { paceExpect, paceLimit, paceRecord } from './pace';
import { waitForLord } from './passing';
import { stepWorld } from './step';

/** Time away isn't lived through: each city goes on at the pace that it has without its lord, in one sum. */

// What the inn counts

interface AwayBudget {
  /** Seconds that the cities live through. */
  total: number;
  capped: boolean;
  /** Longest absence that counts, and how much of it they live through. */
  cap: number;
  rate: number;
}

/** The better inn of the two cities keeps the books of both. */
export const innLevel = (root: City): number => Math.max(...citiesOf(root).map((city) => buildingLevel(city, 'inn')));

/** Longest absence that counts, in seconds, with an inn of that level. */
export const awayCap = (root: City, inn: number): number => innAwayCap(inn) + ageOfflineSecs(root);

export function offlineBudget(root: City, away: number): AwayBudget {
  const inn = innLevel(root);
  const cap = awayCap(root, inn);
  const rate = innAwayRate(inn);
  return { total: Math.min(Math.max(0, away), cap) * rate, capped: away > cap, cap, rate };
}

/** How long something that needs so many seconds takes without the lord; endless where the inn counts too few hours. */
export function timeWithoutLord(root: City, seconds: number): number {
  const { cap, rate } = offlineBudget(root, 0);
  return seconds <= cap * rate ? seconds / rate : Number.POSITIVE_INFINITY;
}

/** Gold that the city earns in each minute that it lives through without its lord. */
export function gainAway(city: City): number {
  const { tax, shop, service, up } = awayIncome(city);
  return Math.max(0, tax + shop + service - up);
}

/** The gold that the city can earn in the longest absence that counts. */
export function awayEarnings(city: City): { gold: number; cap: number } {
  const root = rootOf(city);
  if (innLevel(root) === 0) return { gold: 0, cap: 0 };
  const { cap, rate } = offlineBudget(root, 0);
  return { gold: (gainAway(city) * cap * rate) / 60, cap };
}

// Parts of the sum

const newReport = (city: City): CityReport => ({
  world: isRealm(city) ? 1 : 0,
  since: city.time,
  had: city.treasury,
  treasury: 0,
  tax: 0,
  sales: 0,
  kills: 0,
  bosses: 0,
  levels: 0,
  built: 0,
  missions: 0,
  missionsOk: 0,
  items: 0,
  upN: 0,
  ups: [],
});

/** Each building has its usual part in what came in. */
function noteRevenue({ plots }: City, gold: number): void {
  const sum = plots.reduce((all, { revenue }) => all + revenue, 0);
  if (sum > 0) for (const plot of plots) plot.revenue *= 1 + gold / sum;
}

function earnAway(city: City, report: CityReport, minutes: number): void {
  const great = fadingGreat(city.great ?? 0, minutes);
  if (city.great) city.great = great.mean;
  const average = awayIncome(city);
  if (city.great) city.great = great.end;
  const tax = average.tax * minutes;
  const shop = average.shop * minutes;
  const service = average.service * minutes;
  city.totals.tax += tax;
  city.totals.shop += shop;
  city.totals.service += service;
  noteTakings(city, 0, tax + shop + service);
  const full = city.treasury + tax + shop + service;
  city.treasury = Math.max(0, full - average.up * minutes);
  taxTally(city, tax, payGold);
  noteRevenue(city, tax + shop + service);
  report.tax = tax;
  report.sales = shop + service;
  report.upkeep = full - city.treasury;
}

function fillStone(city: City, report: CityReport, seconds: number, { live, away }: AwayParts): void {
  if (!city.kk) return;
  const before = city.kk.st;
  const income = (60 * (report.tax + report.sales)) / seconds;
  const grown = stoneAway(city, seconds, live, away, income);
  const gain = Math.floor(city.kk.st - before);
  if (gain < 1) return;
  report.stone = gain;
  report.stoneG = Math.floor(grown);
}

/** The Long Watch helps for as much of the time away as it covers. */
function offlineXpMul(city: City, seconds: number): number {
  if (!edictActive(city, 'long') || seconds <= 0) return 1;
  const covered = Math.min(seconds, (city.edicts['long']?.until ?? 0) - city.time);
  return 1 + (LONG_WATCH_XP * covered) / seconds;
}

/** A hero who outgrows the ground he last hunted learns ever less there, as he would have with us watching. */
function offlineXpCap(city: City, hero: Hero, xp: number): number {
  const prey = cityZones(city)[hero.pc?.calm?.zone ?? hero.xz ?? 0]?.maxL ?? hero.level;
  const usual = xpLevelFactor(hero.level, prey);
  let left = xp;
  let learned = 0;
  for (let level = hero.level, have = hero.xp; left > 0; level++, have = 0) {
    const share = Math.min(1, xpLevelFactor(level, prey) / usual);
    const need = Math.max(1, xpToNext(level, isRealm(city)) - have);
    if (left * share <= need) return learned + left * share;
    learned += need;
    left -= need / share;
  }
  return learned;
}

/** All of a large city: parts of one absence are joined by them. */
const OFFLINE_UPS_SHOWN = 150;

/** What a hero learns while the city lives through so many seconds. */
function learnedAway(city: City, hero: Hero, seconds: number): number {
  const rate = hero.pc?.calm?.xp ?? hero.xpRate;
  if (hero.state === 'gone' || !rate || hero.dig) return 0;
  if (hero.state === 'away' && hero.goal.k === 'kup') return 0;
  const minutes = (seconds / 60) * offlineXpMul(city, seconds);
  // The stone's blessing helps for as much of the time as it lasts.
  const blessed = seconds > 0 ? clamp01(((hero.tb ?? 0) - city.time) / seconds) : 0;
  return offlineXpCap(city, hero, rate * minutes) * (1 + STONE_GIFT.xp * blessed);
}

/** The same in so long an absence; without one, in the longest that counts. */
export const awayLessons = (city: City, hero: Hero, away = Number.POSITIVE_INFINITY): number =>
  learnedAway(city, hero, offlineBudget(rootOf(city), away).total);

function trainAway(city: City, report: CityReport, seconds: number): void {
  for (const hero of city.heroes) {
    const from = hero.level;
    const learned = learnedAway(city, hero, seconds);
    if (learned > 0) learn(city, hero, learned);
    if (hero.level <= from) continue;
    report.levels += hero.level - from;
    report.ups.push({ id: hero.id, name: firstName(hero.name), from, to: hero.level });
  }
  report.ups.sort((a, b) => b.to - b.from - (a.to - a.from) || b.to - a.to);
  report.upN = report.ups.length;
  report.ups.length = Math.min(report.upN, OFFLINE_UPS_SHOWN);
}

/** A zone's boss comes no more often than his timer lets him; one may stand there already. */
function zoneBossCap(city: City, zone: number, minutes: number): number {
  const every = cityZones(city)[zone]?.bossEvery ?? Number.POSITIVE_INFINITY;
  return 1 + Math.floor((minutes * 60 * bossTimerRate(buildingLevel(city, 'lookout'))) / every);
}

/** Kills in the hunting grounds. Gives the share of the expected bosses that could really come. */
function huntAway(city: City, minutes: number): number {
  const zones = cityZones(city);
  let expected = 0;
  let allowed = 0;
  for (let i = 0; i < city.zones.length; i++) {
    const zone = city.zones[i];
    if (!zone) continue;
    if (!zone.pace && zone.unlocked) zone.pace = paceRecord(undefined, zone.kills, zone.bossKills);
    const [kills, bosses] = paceExpect(zone.pace, minutes);
    const fallen = paceLimit(zone.pace, bosses, zoneBossCap(city, i, minutes));
    expected += bosses;
    allowed += fallen;
    zone.kills += kills;
    zone.bossKills += fallen;
    const boss = zones[i]?.boss;
    if (boss) for (let n = 0; n < fallen; n++) countBeast(city, boss);
  }
  return expected === 0 ? 1 : allowed / expected;
}

function countAway(city: City, report: CityReport, minutes: number, ratio: number): void {
  const limit = (bosses: number) => (ratio < 1 ? Math.floor(bosses * ratio) : bosses);
  const [kills, bosses] = paceExpect(city.pace, minutes);
  report.kills = kills;
  report.bosses = paceLimit(city.pace, bosses, limit(bosses));
  city.totals.kills += report.kills;
  city.totals.bosses += report.bosses;
  for (const hero of city.heroes) {
    if (hero.state === 'gone' || hero.dig) continue;
    const [slain, fallen] = paceExpect(hero.pc, minutes);
    hero.kills += slain;
    hero.bossKills += paceLimit(hero.pc, fallen, limit(fallen));
  }
  for (const party of city.parties ?? []) {
    const [slain, fallen] = paceExpect(party.pace, minutes);
    party.kills += slain;
    party.bosses += paceLimit(party.pace, fallen, limit(fallen));
  }
}

function mendWall(city: City, minutes: number): void {
  const { wall } = city;
  if (!wall) return;
  const max = wallMaxHp(wall.lv, isRealm(city));
  const share = WALL_REPAIR_SHARE * minutes;
  wall.hp = Math.min(max, wall.hp + max * share);
  if (wall.hp >= GATE_MENDED_SHARE * max) delete wall.broke;
  sectorRegen(city, share);
}

const inDepths = ({ state, zone, goal, mine }: Hero): boolean =>
  state !== 'gone' && state !== 'dead' && (zone === DEPTHS || goal.k === 'mine' || Boolean(mine?.['go']));

/** Whole ores, and the fraction carried to the next time. */
function wholeOres(rate: number, minutes: number, carried = 0): [ores: number, carry: number] {
  const found = rate * minutes * OFFLINE_ORE_MUL + carried;
  const ores = Math.floor(found);
  return [ores, Math.floor((found - ores) * 100) / 100];
}

/** Ores that the city's diggers bring up in that time. */
export function offlineOre(city: City, minutes: number): number {
  const { mine } = city;
  const pace = mine?.pace;
  if (!mine || !pace || minutes <= 0 || buildingLevel(city, 'mining') === 0 || !city.heroes.some(inDepths)) return 0;
  const { kills, bosses } = pace.calm ?? pace;
  const [orik, fk] = wholeOres(kills, minutes, pace.fk);
  const [eter, fb] = wholeOres(bosses, minutes, pace.fb);
  delete pace.fk;
  delete pace.fb;
  if (fk > 0) pace.fk = fk;
  if (fb > 0) pace.fb = fb;
  if (orik > 0) addGoods(city, 'orik', orik);
  if (eter > 0) addGoods(city, 'eter', eter);
  mine.orik += orik;
  mine.eter += eter;
  pace.k0 += orik;
  pace.b0 += eter;
  return orik + eter;
}

const AWAY_LEGENDS_MAX = 3;

/** Travellers wait at the inn; where no room is left for them, veterans make some. */
function offlineArrivals(city: City, seconds: number, report: CityReport): void {
  if (isRealm(city)) return;
  const spells = Math.max(1, Math.min(AWAY_LEGENDS_MAX, Math.ceil(seconds / SELF_RETIRE_GAP)));
  const left = city.time - seconds;
  const legends: string[] = [];
  for (let i = 0; i < spells; i++) {
    // Whoever waits at the inn for his lord's word has no bed yet.
    const full = livingHeroes(city) >= housingCap(city);
    const veteran = full ? retireVeteran(city, left + i * SELF_RETIRE_GAP) : null;
    if (veteran) legends.push(veteran.name);
    innArrivals(city, seconds / spells);
  }
  if (city.innQ?.length) report.inn = city.innQ.length;
  if (legends.length === 0) return;
  report.legendN = legends.length;
  report.legends = legends;
}

export const LONG_ABSENCE = 1800;
/** Seconds that a city event waits for the lord who has just come home. */
const HOME_CARD_TIME = 300;

/** He reads his report and looks round before a raid begins or a lair bursts. */
const HOME_PEACE = 180;

/** For a siege there is just time to call the heroes home: else whoever looks in for two minutes would never meet one. */
function keepPeace({ raid, lair, siege }: City): void {
  if (!raid.active) raid.timer = Math.max(raid.timer, HOME_PEACE);
  if (siege && !siege.active) siege.timer = Math.max(siege.timer, SIEGE_CALL);
  if (lair.id >= 0) lair.grow = Math.min(lair.grow, LAIR_BURST - HOME_PEACE);
}

/** Whoever comes back after a long time finds something to decide, and the time for it. `before` is the part of it that had gone by already. */
export function longAbsence(root: City, { away, cities: reports }: OfflineReport, before: number): void {
  if (away < LONG_ABSENCE) return;
  // What wakes the city while he is gone would else end one empty day after the other.
  const first = before < LONG_ABSENCE;
  if (first) {
    citiesOf(root).forEach(endDay);
    if (wondersOpen(root) && !root.wonderDay) holdWonderPrice(root);
  }
  citiesOf(root).forEach((city, i) => {
    keepPeace(city);
    const report = reports[i];
    if (!report || !missionsOpen(city)) return;
    const waiting = refreshMissionBoard(city);
    if (waiting > 0) report.board = waiting;
  });
  const home = reports[0];
  // His standing answers would settle one story after the other in the same way.
  if (home && (root.cityEvent || (first && startCityEvent(root, HOME_CARD_TIME)))) home.card = true;
}

// The whole sum

/** Things worth having: relics, useful goods, and what bosses leave. Both cities share the first two. */
function itemCount(city: City): number {
  let n = 0;
  for (const id in city.mats) n += city.mats[id] ?? 0;
  if (isRealm(city)) return n;
  for (const id in city.relics) n += city.relics[id] ?? 0;
  for (const { id, raw } of GOODS) if (!raw) n += city.goods[id] ?? 0;
  return n;
}

interface AwayParts {
  /** Seconds that have really gone by. */
  away: number;
  live: boolean;
  arrivals: boolean;
  extras: boolean;
}

/** So soon everybody is well again, those who have just risen from the dead, too. */
const WELL_AFTER = 300;
/** Seconds in which a hero at the end of his strength is back before a world boss. */
const RECOVERY = 180;

/** Whoever has so much of his strength is as good as well. */
const WELL_ENOUGH = 0.9;
/** No absence takes more of the time that a world boss has left. */
const BOSS_TIME_MOST = 0.5;

/** Seconds that a hero would have been missing while he got well in a time away of that length; who doesn't get well costs none. */
function missed(city: City, hero: Hero, away: number): number {
  if (hero.state === 'dead') return hero.timer <= away ? Math.max(0, hero.timer) : 0;
  // Everybody has slept, but wounds take their time.
  const health = away < WELL_AFTER ? 1 : hero.hp / heroMaxHp(city, hero);
  const strength = Math.min(health, stamina(hero) / 100);
  return RECOVERY * Math.max(0, 1 - strength / WELL_ENOUGH);
}

/** A world boss waits for the lord, but not for those who fight him: his time goes on while they get well. */
function passBossTime(city: City, away: number): void {
  if (!city.worldBoss.active) return;
  const heroes = city.heroes.filter(({ state }) => state !== 'gone' && state !== 'away');
  const all = heroes.reduce((sum, hero) => sum + missed(city, hero, away), 0);
  const { timer } = city.worldBoss;
  city.worldBoss.timer = timer - Math.min(all / Math.max(1, heroes.length), BOSS_TIME_MOST * timer);
}

/** The fallen rise, titles end and so does a call to the wall by the clock there, however slowly the city lives. */
function passTime(city: City, seconds: number, away: number): void {
  if (musterOn(city)) {
    // The raid for which they stand there may have waited, too, and is fought right after this.
    const least = musterOn(city, MUSTER_SPARE_S) ? MUSTER_SPARE_S : 0;
    city.muster = Math.max(city.time + seconds + least, (city.muster ?? 0) - (away - seconds));
  }
  city.time += seconds;
  for (const hero of city.heroes) {
    if (hero.state === 'dead') hero.timer -= away;
    // His party has left by the gate long since.
    else if (hero.state === 'moving' && hero.goal.k === 'raid') hero.state = 'away';
  }
  if (city.throne) city.throne.end -= away - seconds;
}

/** Moods follow what holds while he is away; whoever would leave waits with it until he is there. */
function passMoods(city: City, seconds: number): void {
  const mood = happinessInputs(city);
  for (const hero of city.heroes) {
    const { unhappyTime, funTime, sale } = hero;
    happinessStep(city, hero, mood, seconds);
    hero.unhappyTime = Math.min(hero.unhappyTime, unhappyTime);
    hero.funTime = funTime;
    if (sale?.until !== undefined) sale.until += seconds;
  }
}

function summarise(city: City, seconds: number, parts: AwayParts): CityReport {
  const { away, live, arrivals, extras } = parts;
  const minutes = seconds / 60;
  const report = newReport(city);
  earnAway(city, report, minutes);
  fillStone(city, report, seconds, parts);
  trainAway(city, report, seconds);
  const seeing = towersInReach(city);
  countAway(city, report, minutes, huntAway(city, minutes));
  tellBlind(city, seeing);
  mendWall(city, minutes);
  passBossTime(city, away);
  const ores = extras ? offlineOre(city, minutes) : 0;
  if (ores > 0) report.dig = ores;
  refreshStamina(city);
  passTime(city, seconds, away);
  passMoods(city, seconds);
  courtAway(city, seconds);
  if (live) waitForLord(city, seconds);
  restOverflow(city);
  if (arrivals) offlineArrivals(city, seconds, report);
  for (const { build } of city.plots) if (build && build.end <= city.time) report.built++;
  return report;
}

/** Everybody is well, and whoever was on his way home is there. */
function settleDown(city: City, away: number): void {
  if (away < WELL_AFTER) return;
  for (const hero of city.heroes) {
    if (hero.state !== 'dead') hero.hp = heroMaxHp(city, hero);
    const [x, z] = hero.path.slice(-2);
    if (hero.state !== 'moving' || hero.goal.k !== 'idle' || x === undefined || z === undefined) continue;
    Object.assign(hero, { x, z, path: [], state: 'town' });
  }
}

const noteOf = (city: City) => ({
  treasury: city.treasury,
  pay: city.missions.gold,
  mission: city.missions.last[0],
  items: itemCount(city),
});

/** Gold that has flowed from the treasury into the City Stone. */
export const intoStone = ({ stone = 0, stoneG = 0 }: CityReport): number => Math.max(0, stone - stoneG);

/** What the city has earned by itself is told to the last coin: the step after the sum pays wages and sells wares, too. */
function settleGold(report: CityReport, earned: number, pay: number): void {
  const { tax, sales, upkeep = 0 } = report;
  const rest = earned - (tax + sales - upkeep + pay - intoStone(report));
  if (rest > 0) report.sales += rest;
  else report.upkeep = upkeep - rest;
  if (pay !== 0) report.pay = pay;
  report.treasury = report.earned = earned;
}

/** What only the step after the sum could settle. */
function settle(city: City, report: CityReport, before: ReturnType<typeof noteOf>, fares: number): void {
  for (const result of city.missions.last) {
    if (result === before.mission) break;
    report.missions++;
    if (result.ok) report.missionsOk++;
  }
  settleGold(report, city.treasury - before.treasury + fares, city.missions.gold - before.pay);
  if (fares > 0) {
    report.fares = fares;
    report.treasury -= fares;
  }
  report.items = Math.max(0, itemCount(city) - before.items);
  if ((city.turtle?.id ?? -1) >= 0) report.turtle = true;
  if (!isRealm(city) && city.worldBoss.active) report.wb = true;
}

/**
 * Both cities live through that many seconds at once.
 * `live` holds events and visitors for the lord; `arrivals` and `extras` are what only a real absence brings.
 */
export function catchUp(
  root: City,
  seconds: number,
  away: number,
  capped: boolean,
  budget?: Pick<AwayBudget, 'cap' | 'rate'>,
  live = true,
  arrivals = live,
  extras = live,
): OfflineReport {
  const cities = root.realm ? [root, root.realm] : [root];
  for (const city of cities) noteTakings(city, away, 0);
  const before = cities.map(noteOf);
  const reports = cities.map((city) => summarise(city, seconds, { away, live, arrivals, extras }));
  if (root.clock !== undefined) root.clock += 1000 * (away - seconds - STEP_DT);
  cities.forEach(endWhatIsOver);
  let fares = crossAway(root, seconds);
  stepWorld(root, STEP_DT, live);
  // Some were on a mission or dead until now.
  fares += crossAway(root, seconds);
  cities.forEach((city, i) => {
    const [report, note] = [reports[i], before[i]];
    if (report && note) settle(city, report, note, isRealm(city) ? 0 : fares);
    settleDown(city, away);
  });
  const report: OfflineReport = { seconds, away, capped, cities: reports };
  return budget ? { ...report, cap: budget.cap, rate: budget.rate } : report;
}
