import { normCosmetics } from '../../core/formulas/cosmrules';
import { linkRealm } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { isImprovementId } from '../../core/map/hexres';
import { placeCalled } from '../../core/map/isles';
import { normSiteLand } from '../../core/map/land';
import { PLOT_SLOTS } from '../../core/map/layout';
import { relocateSkySite } from '../../core/map/skysites';
import { isRecord } from '../../core/outside';
import { HOUR_S } from '../../core/spans';
import { cityChanged, DRILL_VERSION, ECO_VERSION, QUEST_VERSION } from '../../core/state/city';
import { economyTrim } from '../../core/state/ecotrim';
import { line, pushLog } from '../../core/state/log';
import { heroRecord, monsterRecord } from '../../core/state/records';
import { normMoonRecord } from '../../core/tables/moon';
import type { City } from '../../core/types/city';
import type { Court } from '../../core/types/court';
import type { StoryLine } from '../../core/types/hero';
import { stoneCap, upgradeCourt } from '../court/court';
import { normCubeState } from '../cube/normal';
import { normDungeonState } from '../dungeon/talismans';
import { notePaid } from '../goals/citygoals';
import { mendWorths } from '../goals/rewards';
import { skyFrontZone } from '../hunt/tension';
import { shareRecords } from '../town/lord';
import { cleanCopy } from './clean';
import { emptyPlot, mendCity } from './mend';
import { matchZones, placeMonsters } from './resettle';

/** The door for every saved state: it leaves in today's form, or doesn't get in. */

// The New Realm's site

const SKY_VERSION = 2;
const skyHasDrifted = ({ sky, skyV }: City): boolean => sky !== undefined && (skyV ?? 1) < SKY_VERSION;

function logSkyMove(city: City, { x, y }: { x: number; y: number }): void {
  pushLog(city, line('sky.moved', { place: placeCalled(x, y) }), 'info');
}

function moveSkySite(city: City): void {
  if (!city.sky) return;
  if (skyHasDrifted(city)) {
    city.sky = relocateSkySite(city.sky);
    if (city.site?.spot === 'sky') Object.assign(city.site, city.sky);
    logSkyMove(city, city.sky);
  }
  city.skyV = SKY_VERSION;
}

const SKY_CAP_FREE = 10;

/** The tension limit once held for the whole city. */
function moveSkyCap(city: City & { skyCap?: unknown }): void {
  const { skyCap } = city;
  if (skyCap === undefined) return;
  delete city.skyCap;
  const front = city.zones[skyFrontZone(city)];
  if (front && typeof skyCap === 'number' && skyCap < SKY_CAP_FREE) front.skC = skyCap;
}

// Records of single features

function normLich({ worldBoss }: City): void {
  const { lich } = worldBoss;
  if (!lich) return;
  if (!isRecord(lich) || typeof lich.week !== 'string' || ![0, 1, 2, 3].includes(lich.st)) delete worldBoss.lich;
  else if (lich.st === 1 && !worldBoss.active) lich.st = 3;
}

/** The city's land and what stands on it, as the world map knows them. */
function normLand(city: City): void {
  if (city.terr !== undefined) {
    const land = normSiteLand(city.terr);
    if (land) city.terr = land;
    else delete city.terr;
  }
  if (city.tes === undefined) return;
  const built = Array.isArray(city.tes) ? city.tes : [];
  city.tes = built.filter((row) => isRecord(row) && isImprovementId(row.id) && Number.isFinite(row.lv));
  if (!city.tes.length) delete city.tes;
}

/** The first forging and the first Paragon weapon, once the New Realm's goals 12 and 15, have become its last two. */
function moveGoals(city: City, rq: number): void {
  if (rq > 20) return;
  const paid = [rq > 12 && 'forge', rq > 15 && 'epic'].filter((id) => id !== false);
  for (const id of paid) notePaid(city, id);
  city.rq = rq - paid.length;
}

/** Homes that heroes build for themselves once counted as the lord's work: what he has done for a quest stays done. */
function leaveHomesOut({ daily, plots }: City): void {
  const homes = plots.reduce((sum, { type, level }) => sum + (type === 'home' ? level : 0), 0);
  for (const quest of [...(daily?.quests ?? []), ...(daily?.week?.quests ?? [])])
    if (quest.id === 'build') quest.base -= homes;
}

/** Goals were put in between older ones. */
function renumberGoals(city: City): void {
  if (!isRecord(city.goals)) delete city.goals;
  for (const id in city.goals) if (!Number.isFinite(city.goals[id])) delete city.goals[id];
  if (city.rq !== undefined && !Number.isFinite(city.rq)) delete city.rq;
  if ((city.questV ?? 1) < 2) {
    if (city.tutorial >= 14) city.tutorial += 3;
    else if (city.tutorial >= 12) city.tutorial++;
  }
  if ((city.questV ?? 1) < 3) {
    if (city.rq !== undefined) moveGoals(city, city.rq);
    leaveHomesOut(city);
  }
  city.questV = QUEST_VERSION;
}

const COURT_GRID = 2;

function normCourtGrid(city: City): void {
  const { kk } = city;
  if (kk && (kk.gv ?? 1) < COURT_GRID) upgradeCourt(city, kk);
}

/** Gold of a court from before the City Stone: one pool, and chests that guarded parts of it. */
type OldCourt = Court & { pool?: number; ch?: Record<string, number> | number[]; chT?: unknown };

function fillCityStone(city: City): void {
  const court: OldCourt | undefined = city.kk;
  if (!court || typeof court.st === 'number') return;
  let gold = Math.max(0, Math.floor(court.pool ?? 0));
  for (const chest of Object.values(court.ch ?? {})) if (chest > 0) gold += chest;
  court.st = Math.min(gold, stoneCap(city, court));
  court.ak = 10;
  city.treasury += gold - court.st;
  delete court.pool;
  delete court.ch;
  delete court.chT;
  pushLog(city, line('kk.log.stone', { gold: Math.floor(court.st) }), 'good');
}

function trimEconomy(city: City): void {
  if ((city.ecoV ?? 0) >= ECO_VERSION) return;
  const gold = economyTrim(city);
  if (gold > 0) pushLog(city, line('game.state.ecoTrim', { gold: Math.round(gold) }), 'info');
  city.ecoV = ECO_VERSION;
}

/** What a hero had drilled before the academy's limit stays his. */
function keepDrill(city: City): void {
  if ((city.drillV ?? 0) >= DRILL_VERSION) return;
  for (const hero of city.heroes) if ((hero.drill ?? 0) > 100) hero.drillK = hero.drill;
  city.drillV = DRILL_VERSION;
}

/** What was noted as `strength` was another measure of it: nothing is compared with that. */
function forgetOldStrength(city: City): void {
  const { dare, scouts } = city;
  if (dare && 'strength' in dare) delete city.dare;
  if (scouts && 'strength' in scouts) city.scouts = { zone: scouts.zone, learned: scouts.learned };
}

// Whole cities

/** Brings one city up to date, in place. The order counts: later steps read what earlier ones have put right. */
function migrateCity(city: City): void {
  mendCity(city);
  if (city.evz) city.evz = normMoonRecord(city.evz);
  moveSkySite(city);
  moveSkyCap(city);
  normDungeonState(city);
  normCubeState(city);
  normCosmetics(city);
  normLich(city);
  normLand(city);
  renumberGoals(city);
  placeMonsters(city);
  while (city.plots.length < PLOT_SLOTS.length) city.plots.push(emptyPlot());
  matchZones(city);
  normCourtGrid(city);
  fillCityStone(city);
  trimEconomy(city);
  keepDrill(city);
  forgetOldStrength(city);
}

/**
 * Joins again what JSON has taken apart: the records that both cities share, and the way from the New Realm to its home.
 * Every state that arrives passes here before any rule reads it; a state in order stays as it is.
 */
export function normalizeRoot(root: City): void {
  cityChanged();
  const { realm } = root;
  if (realm) shareRecords(root, realm);
  // Once each city had a hall of its own, and that of the New Realm was lost with it.
  if (realm) root.legends.push(...realm.legends.splice(0));
  linkRealm(root);
  for (const city of realm ? [root, realm] : [root]) {
    city.heroes = city.heroes.map(heroRecord);
    city.monsters = city.monsters.map(monsterRecord);
    normDungeonState(city);
    normCubeState(city);
    normCourtGrid(city);
  }
}

// Stories

/** How many of a story's first lines were dated by the old city's clock, which is `ahead` of the New Realm's. */
function misdated(story: readonly StoryLine[], arrived: number, now: number, ahead: number): number {
  const crossing = t('sim.note.warpedOut');
  for (let i = story.length - 1; i >= 0; i--) {
    const line = story[i];
    if (line?.m === crossing) return line.t > arrived + ahead / 2 ? i + 1 : 0;
  }
  // His crossing is forgotten, or told in another language: time seems to run back there.
  for (let i = story.length - 1; i > 0; i--) if ((story[i]?.t ?? 0) < (story[i - 1]?.t ?? 0)) return i;
  return (story.at(-1)?.t ?? 0) > now ? story.length : 0;
}

/** No guard, rage or skill takes longer. */
const LONGEST_WAIT = HOUR_S;

/** Heroes once crossed with moments of the old city's clock, and had them in the New Realm for days. */
function endOldMoments({ heroes, inbox = [], time }: City): void {
  const latest = time + LONGEST_WAIT;
  for (const hero of [...heroes, ...inbox]) {
    for (const key of ['gU', 'rU', 'cbT'] as const) if ((hero[key] ?? 0) > latest) hero[key] = time;
    if (hero.skT) hero.skT = hero.skT.map((ready) => (ready > latest ? time : ready));
  }
}

function realmStoryShift(root: City, realm: City): void {
  const ahead = root.time - realm.time;
  if (!(ahead > 0)) return;
  const shift = (story: StoryLine[], arrived: number): void => {
    const count = misdated(story, arrived, realm.time, ahead);
    for (const line of story.slice(0, count)) line.t = Math.max(0, line.t - ahead);
  };
  for (const hero of realm.heroes) shift(hero.story, hero.joined);
  for (const hero of realm.inbox ?? []) shift(hero.story, realm.time);
}

// Saves

const LISTS = ['heroes', 'plots', 'zones', 'monsters'] as const;
const RECORDS = ['arena', 'raid', 'worldBoss', 'income', 'totals'] as const;

function cityFault(city: unknown): string | undefined {
  if (!isRecord(city)) return 'no record';
  const list = LISTS.find((key) => !Array.isArray(city[key]));
  return list ?? (typeof city['treasury'] === 'number' ? undefined : 'treasury');
}

/** The field that keeps a value from being a game state at all. */
function saveFault(value: unknown): string | undefined {
  const fault = cityFault(value);
  if (fault || !isRecord(value)) return fault;
  if (value['v'] !== 1) return 'v';
  const record = RECORDS.find((key) => !value[key]);
  const { realm } = value;
  if (record || !realm) return record;
  const far = isRecord(realm) && realm['world'] !== 1 ? 'world' : cityFault(realm);
  return far && `realm.${far}`;
}

function migrated(value: unknown): City {
  const fault = saveFault(value);
  if (fault) throw new Error(`not a game state: ${fault}`);
  // On a copy, so that a repair that fails midway leaves the caller's state alone.
  const root = cleanCopy(value) as City;
  migrateCity(root);
  const { realm } = root;
  if (realm) {
    const moves = skyHasDrifted(realm);
    migrateCity(realm);
    realmStoryShift(root, realm);
    endOldMoments(realm);
    normalizeRoot(root);
    if (moves && realm.sky) logSkyMove(root, realm.sky);
  }
  if (!realm || root.active !== 1) delete root.active;
  mendWorths(root);
  return root;
}

/** The state in today's form, or null when it can't be used; `refused` then hears why. */
export function loadCity(value: unknown, refused?: (reason: string) => void): City | null {
  try {
    return migrated(value);
  } catch (error) {
    refused?.(String(error));
    return null;
  }
}
