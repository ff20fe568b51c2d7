import { steadyIncome } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { polarPoint } from '../../core/map/layout';
import { rand } from '../../core/rand';
import { called, listed, said, thingWords, type Words, words } from '../../core/said';
import { DAY_MINUTES } from '../../core/spans';
import { buildingLevel, citiesOf, hallLevel, isRealm, sumOf } from '../../core/state/city';
import { newHero } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import {
  AGE_NODE_BY_ID,
  AGE_POINTS,
  ageClasses,
  ageGoldBonus,
  ageNodeLevel,
  ageNodeMax,
  ageTreePoints,
  cityAge,
  goldAgePoints,
  isAgeNodeId,
} from '../../core/tables/ages';
import { GOODS } from '../../core/tables/goods';
import type { City, QuestRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { logCubeEnd } from '../cube/outcome';
import { leaveCube } from '../cube/phases';
import { dailyQuestProgress, questCounter, weeklyQuestProgress } from '../goals/quests';
import { forgetWorths } from '../goals/rewards';
import { skyFrontZone } from '../hunt/tension';
import { keepReport } from '../news/desk';
import { takeAlong } from './keepsakes';
import { legendOf, shareRecords } from './lord';

/** The New Age starts a city over and pays for the one that ends; and what friends send each other. */

// What it takes

export const SPACE_CENTER_LEVEL = 3;

interface AgeRequirements {
  realm: boolean;
  /** Level of the New Realm's Space Center. */
  space: number;
  /** Bosses slain on the Great Sky Isle. */
  sky: number;
  ok: boolean;
}

export function newAgeReq({ realm }: City): AgeRequirements {
  if (!realm) return { realm: false, space: 0, sky: 0, ok: false };
  const space = buildingLevel(realm, 'spacetech');
  const sky = realm.zones[skyFrontZone(realm)]?.bossKills ?? 0;
  return { realm: true, space, sky, ok: space >= SPACE_CENTER_LEVEL || sky > 0 };
}

const isAfield = ({ state, raid, mis }: Hero): boolean =>
  state !== 'gone' && (state === 'away' || raid !== undefined || mis !== undefined);

/** Heroes of both cities who are out, or have signed up for a mission. */
export const heroesAfield = (root: City): number => sumOf(root, ({ heroes }) => heroes.filter(isAfield).length);

/** What no waiting would help. */
export function newAgeBar(root: City, open: boolean): string | null {
  if (!open) return t('age.err.off');
  if (isRealm(root)) return t('age.err.old');
  if (!root.realm) return t('age.err.noRealm');
  if (!newAgeReq(root).ok) return t('age.err.req', { n: SPACE_CENTER_LEVEL });
  return null;
}

export const newAgeError = (root: City, open: boolean): string | null =>
  newAgeBar(root, open) ?? (heroesAfield(root) > 0 ? t('age.err.busy') : null);

/** From now on nobody sets out any more, so that it can begin; or they may again. */
export function awaitNewAge(root: City, on: boolean, open: boolean): string | null {
  const bar = on ? newAgeBar(root, open) : null;
  if (bar !== null) return bar;
  const named = on ? legendCandidates(root) : [];
  for (const { heroes } of citiesOf(root)) for (const hero of heroes) hero.hall = undefined;
  for (const hero of named) hero.hall = 1;
  if (on) root.dusk = 1;
  else delete root.dusk;
  return null;
}

// Legends

const LEGEND_LEVEL = 40;
export const LEGENDS_PER_AGE = 3;

/** The heroes who would enter the hall if the age ended now: those whom their lord was told first, should they have fallen since. */
export function legendCandidates(root: City): Hero[] {
  const isLegend = (hero: Hero): boolean =>
    root.legends.some(({ name, cls, joined }) => name === hero.name && cls === hero.cls && joined === hero.joined);
  return citiesOf(root)
    .flatMap(({ heroes }) => heroes)
    .filter((hero) => hero.state !== 'gone' && (hero.state !== 'dead' || hero.hall) && hero.level >= LEGEND_LEVEL)
    .filter((hero) => !isLegend(hero))
    .sort((a, b) => (b.hall ?? 0) - (a.hall ?? 0) || b.level - a.level || a.id - b.id)
    .slice(0, LEGENDS_PER_AGE);
}

function enterHall(root: City): void {
  for (const hero of legendCandidates(root)) {
    const home = citiesOf(root).find(({ heroes }) => heroes.includes(hero)) ?? root;
    root.legends.push(legendOf(home, hero));
  }
}

// Age points

export type AgeRow = 'hall' | 'realm' | 'legend' | 'boss' | 'wb' | 'level' | 'zone' | 'gold';

interface AgeScore {
  rows: { id: AgeRow; n: number; pts: number }[];
  total: number;
}

const living = (city: City): Hero[] => city.heroes.filter(({ state }) => state !== 'gone' && state !== 'dead');
const topLevel = (root: City): number =>
  Math.max(0, ...citiesOf(root).flatMap((city) => living(city).map(({ level }) => level)));
const openZones = ({ zones }: City): number => zones.filter(({ unlocked }, i) => i > 0 && unlocked).length;

/** A city that earns nothing yet would otherwise have a fortune in its first purse. */
const LEAST_INCOME = 20;
/** How many days it would take to earn what lies in the treasuries. */
function treasuryDays(root: City): number {
  const gold = sumOf(root, ({ treasury }) => Math.max(0, treasury));
  return Math.floor(gold / (Math.max(LEAST_INCOME, sumOf(root, steadyIncome)) * DAY_MINUTES));
}

/** What the age is worth so far; with the candidates, as if they had entered the hall already. */
export function agePoints(root: City, withCandidates = false): AgeScore {
  const { b = 0, w = 0, l = 0 } = root.ageFrom ?? {};
  const coming = withCandidates ? legendCandidates(root).length : 0;
  const rows: AgeScore['rows'] = [];
  const count = (id: AgeRow, n: number, points: (n: number) => number): void => {
    const earned = Math.max(0, n);
    rows.push({ id, n: earned, pts: points(earned) });
  };
  count('hall', hallLevel(root), (n) => n);
  count('realm', root.realm ? hallLevel(root.realm) : 0, (n) => AGE_POINTS.realm.per * n);
  count('legend', root.legends.length + coming - l, (n) => AGE_POINTS.legend.per * n);
  count('boss', sumOf(root, ({ totals }) => totals.bosses) - b, (n) =>
    Math.min(AGE_POINTS.boss.most, Math.floor(Math.sqrt(n))),
  );
  count('wb', root.worldBoss.kills - w, (n) => AGE_POINTS.wb.per * Math.min(AGE_POINTS.wb.most, n));
  count('level', topLevel(root), (n) => Math.floor(n / AGE_POINTS.level.per));
  count('zone', sumOf(root, openZones), (n) => Math.min(AGE_POINTS.zone.most, n));
  count('gold', treasuryDays(root), goldAgePoints);
  return { rows, total: rows.reduce((sum, { pts }) => sum + pts, 0) };
}

// The New Age

const AGES_KEPT = 12;

interface OpenQuest {
  quest: QuestRecord;
  done: number;
}

/** The quests not yet paid, and how far each has come. */
function openQuests(root: City): OpenQuest[] {
  const daily = (root.daily?.quests ?? []).map((quest, i) => ({ quest, done: dailyQuestProgress(root, i) }));
  const weekly = (root.daily?.week?.quests ?? []).map((quest, i) => ({ quest, done: weeklyQuestProgress(root, i) }));
  return [...daily, ...weekly].filter(({ quest }) => !quest.got);
}

/** A new home city whose people have ids that nobody had before, and arrive now. */
function foundAgain(old: City, seed: number): City {
  const city = newCity(seed, 0, old.lastSave);
  takeAlong(old, city);
  for (const hero of city.heroes) {
    hero.id = city.nextId++;
    hero.joined = city.time;
    const [first] = hero.story;
    if (first) first.t = city.time;
  }
  for (const entry of city.log) entry.t = city.time;
  return city;
}

function endAge(old: City, city: City, pts: number): void {
  const n = cityAge(old);
  city.age = n + 1;
  city.agePts = (old.agePts ?? 0) + pts;
  city.ageTot = (old.ageTot ?? 0) + pts;
  city.ageTree ??= {};
  city.ageFrom = { b: city.totals.bosses, w: city.worldBoss.kills, l: city.legends.length };
  const ended = {
    n,
    pts,
    hall: hallLevel(old),
    realm: old.realm ? hallLevel(old.realm) : 0,
    heroes: sumOf(old, (one) => living(one).length),
    top: topLevel(old),
    legends: old.legends.length,
    time: Math.round(old.time),
  };
  city.ageHist = [...(old.ageHist ?? []), ended].slice(-AGES_KEPT);
}

/** The age tree's companions join the founders. */
function addCompanions(city: City): void {
  for (const cls of ageClasses(city)) {
    const hero = newHero(city, 1, cls);
    const radius = 5 + rand(city) * 2;
    [hero.x, hero.z] = polarPoint(radius, rand(city) * 360);
    city.heroes.push(hero);
    heroNote(city, hero, said('age.note.start'));
  }
}

/** Everything in the record makes way; the record itself stays the one that others hold. */
function replaceRecord(root: City, city: City): void {
  for (const key of Object.keys(root)) Reflect.deleteProperty(root, key);
  Object.assign(root, city);
}

export function startNewAge(root: City, open: boolean): string | null {
  const error = newAgeError(root, open);
  if (error !== null) return error;
  const seed = Math.trunc(rand(root) * 2_147_483_647);
  enterHall(root);
  const { total } = agePoints(root);
  const quests = openQuests(root);
  const inCube = root.kup?.run !== undefined;
  leaveCube(root);
  // Otherwise the next report would tell of a night that he hasn't read of yet, and offer its gold.
  if (root.desk) keepReport(root.desk);

  const city = foundAgain(root, seed);
  endAge(root, city, total);
  city.treasury += ageGoldBonus(city);
  addCompanions(city);
  pushLog(city, line('age.log.start', { n: cityAge(city), pts: total }), 'good');
  const [cube] = city.kup?.last ?? [];
  // What that line said went with the old log.
  if (inCube && cube) logCubeEnd(city, cube);
  replaceRecord(root, city);

  for (const { quest, done } of quests) quest.base = questCounter(root, quest.id) - done;
  if (root.daily) delete root.daily.redo;
  forgetWorths(root);
  return null;
}

export function buyAgeNode(root: City, id: string, open: boolean): string | null {
  if (!open) return t('age.err.off');
  const node = isAgeNodeId(id) ? AGE_NODE_BY_ID[id] : undefined;
  if (!node) return t('net.cmd.bad');
  const level = ageNodeLevel(root, id);
  if (level >= ageNodeMax(id)) return t('age.err.max');
  const cost = node.cost[level] ?? 0;
  if (cost > ageTreePoints(root)) return t('age.err.points', { n: cost });
  root.agePts = ageTreePoints(root) - cost;
  root.ageTree ??= {};
  root.ageTree[id] = level + 1;
  if (root.realm) shareRecords(root, root.realm);
  pushLog(root, line('age.log.buy', { name: called(node), lv: level + 1 }), 'good');
  return null;
}

// Friends

/** Gold a day for friends, from the home city and from the New Realm. */
export const FRIEND_GOLD_CAP = [5000, 50_000] as const;
/** What a lord may be sent a day, by all together. */
export const FRIEND_GOLD_TAKEN = [10_000, 100_000] as const;
/** Gifts a day sent and received, and the Sands of Time in each. */
export const FRIEND_GIFT = { send: 3, recv: 5, sand: 1 } as const;
/** Robbers take so much of a caravan. */
export const CARAVAN_ROB_SHARE = 0.3;
const GOODS_PER_GIFT = 999;

export interface SentItems {
  gold: number;
  goods: Record<string, number>;
}

/** "💰 300", "⏳ Sands of Time ×2". */
export function sentItems({ gold, goods }: SentItems): Words[] {
  const parts: Words[] = gold > 0 ? [words`💰 ${gold}`] : [];
  for (const good of GOODS) {
    const n = goods[good.id] ?? 0;
    if (n > 0) parts.push(thingWords(good, n));
  }
  return parts;
}

/** Takes a gift for a friend out of the city, as far as the city has it. */
export function friendSend(city: City, gold: number, goods: Readonly<Record<string, number>>, name: string): SentItems {
  const sent: SentItems = { gold: Math.max(0, Math.min(Math.floor(gold), Math.floor(city.treasury))), goods: {} };
  city.treasury -= sent.gold;
  for (const { id } of GOODS) {
    const stock = city.goods[id] ?? 0;
    const n = Math.min(GOODS_PER_GIFT, Math.floor(goods[id] ?? 0), stock);
    if (n <= 0) continue;
    city.goods[id] = stock - n;
    sent.goods[id] = n;
  }
  const items = sentItems(sent);
  if (items.length) pushLog(city, line('fr.log.send', { name, list: listed(items, ' · ') }), 'good');
  return sent;
}

/** What robbers have taken of a load. */
function takenWords(loot: SentItems): Words {
  const items = sentItems(loot);
  return items.length ? said('car.took', { list: listed(items, ' · ') }) : said('car.tookNone');
}

/** `loot` is what the robbers have taken; null when they were fought off. */
export function caravanHit(
  city: City,
  direction: 'to' | 'from',
  name: string,
  foe: string,
  loot: SentItems | null,
): null {
  if (loot) pushLog(city, line(`car.log.hit.${direction}`, { name, foe }, words` ${takenWords(loot)}`), 'bad');
  else pushLog(city, line(`car.log.safe.${direction}`, { name, foe }), 'good');
  return null;
}

/** What a caravan adds to a lord's fame: only the first of a day between two lords does. */
export const caravanFame = (fame: number): Words => (fame > 0 ? words` ${said('car.fame', { fame })}` : '');

export function caravanArrived(
  city: City,
  direction: 'to' | 'from',
  name: string,
  fame: number,
  robbed: boolean,
): null {
  const gain = Math.max(0, fame);
  city.fameBonus += gain;
  const key = `car.log.${direction}${robbed ? 'Robbed' : ''}` as const;
  pushLog(city, line(key, { name }, caravanFame(gain)), robbed ? 'info' : 'good');
  return null;
}
