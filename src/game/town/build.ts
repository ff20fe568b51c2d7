import { cityMods } from '../../core/formulas/citymods';
import { killGoldRef, rootOf } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { noGold, payGold, steadyIncome } from '../../core/formulas/income';
import { fmtNum, t, unbroken } from '../../core/i18n';
import {
  COMMONS_PLOT,
  coveringPlot,
  doublePlotFree,
  isDoublePlot,
  isFixedPlot,
  isHomeLot,
  isWallSlot,
  PLOT_SLOTS,
  PORTAL_PLOT,
  plotUsable,
} from '../../core/map/layout';
import { rounded } from '../../core/math';
import { called, said, spoken, type Words, words } from '../../core/said';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { ageBuildMul } from '../../core/tables/ages';
import {
  BUILDINGS,
  type BuildingKind,
  buildingCalled,
  buildingCost,
  buildTime,
  isBuilding,
  REALM_ONLY_BUILDINGS,
} from '../../core/tables/buildings';
import { SCHOOL_ICONS, type School } from '../../core/tables/classes';
import { WARP_LEY_COST } from '../../core/tables/goods';
import {
  HOME_ONLY_BUILDINGS,
  isTowerType,
  REALM_HALL_LEVEL,
  SPACETECH_ORE_COST,
  SPACETECH_ORE_REFUND,
} from '../../core/tables/tuning';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City, Plot } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { skyMechReady } from '../heroes/mechstate';
import { moonKeepsOut } from '../heroes/zonerules';
import type { Refusal } from '../orders/order';
import { pushAlways } from '../step/events';
import { addGoods, goodCount } from './goods';

/** What the lord builds, moves and tears down, the builders who do it, and the land he has explored. */

export const needHall = (n: number) => t('game.err.hallLevel', { n });

/** Views redraw the plot even when nobody watched the time in which it changed. */
const redraw = (plot: number): void => pushAlways({ t: 'build', plot });

const emptyPlot = (builtAt: number): Plot => ({ type: null, level: 0, revenue: 0, builtAt });

/** Short words for a span of seconds. */
export const fmtDuration = (seconds: number) => unbroken(spoken(buildTimeWords(seconds)));

export function buildTimeWords(seconds: number): Words {
  const s = Math.max(0, Math.round(seconds));
  if (s < 60) return said('game.time.sec', { n: s });
  if (s < 600 && s % 60 > 0) return said('game.time.minSec', { m: Math.floor(s / 60), s: s % 60 });
  if (s < 7200) return said('game.time.min', { n: Math.round(s / 60) });
  return said('game.time.hours', { n: Math.round(s / 360) / 10 });
}

// Builders

const BUILDERS = 3;
/** Seconds of work a day that the hired builder takes on. */
export const BUILDER_DAY_CAP = 28_800;

/** Heroes build their own homes. */
const isJob = ({ type, build }: Plot): boolean => build !== undefined && type !== 'home';

export function activeBuilds(city: City): number {
  let jobs = 0;
  for (const plot of city.plots) if (isJob(plot)) jobs++;
  return jobs;
}

/** Seconds until the next of them is done; endless while all rest. */
export const builderFreeIn = ({ plots, time }: City): number =>
  Math.min(...plots.map((plot) => (isJob(plot) ? (plot.build?.end ?? 0) - time : Number.POSITIVE_INFINITY)));

export const builderSlots = (city: City): number => BUILDERS + (city.xb ? 1 : 0);

const today = (city: City): string => rootOf(city).daily?.day ?? '';
export const builderUsedToday = (city: City): number => (city.xbd?.day === today(city) ? city.xbd.s : 0);
export const builderTimeLeft = (city: City): number =>
  city.xb ? Math.max(0, BUILDER_DAY_CAP - builderUsedToday(city)) : 0;

/** Why nobody can take a job of that length now. */
function buildersBlock(city: City, seconds: number): Refusal {
  const max = builderSlots(city);
  const jobs = activeBuilds(city);
  if (jobs >= max) return t('game.actions.buildersBusy', { busy: max, max });
  const left = builderTimeLeft(city);
  if (jobs < BUILDERS || left >= seconds) return;
  return t('gem.err.builderCap', { left: fmtDuration(left), dur: fmtDuration(seconds) });
}

function bookHired(city: City, seconds: number): void {
  city.xbd = { day: today(city), s: Math.max(0, builderUsedToday(city) + seconds) };
}

/** Work that the hired builder leaves undone is his to do elsewhere today. */
function giveBackRest(city: City, build: NonNullable<Plot['build']>): void {
  if (build.x) bookHired(city, -Math.max(0, build.end - city.time));
}

/** After a build has gone or builders have come: one of the city's own takes the hired builder's job as soon as he can. */
export function builderSync(city: City, removed?: Plot['build']): void {
  if (removed) giveBackRest(city, removed);
  const hired = city.plots.find(({ build }) => build?.x)?.build;
  if (hired && activeBuilds(city) <= BUILDERS) {
    giveBackRest(city, hired);
    delete hired.x;
  }
  if (hired?.x) city.xbu = 1;
  else delete city.xbu;
}

/** Seconds that the city needs for a level of a kind. */
export const buildDuration = (city: City, kind: string, level: number): number =>
  Math.max(1, Math.round(buildTime(kind, level) * cityMods(city).build * ageBuildMul(city)));

/** Sends a builder to a plot; gives the seconds that he needs. */
function startBuild(city: City, plot: Plot, level: number): number {
  const seconds = buildDuration(city, plot.type ?? '', level);
  const hired = activeBuilds(city) >= BUILDERS;
  plot.build = { end: city.time + seconds, to: level, dur: seconds };
  if (hired) {
    plot.build.x = 1;
    city.xbu = 1;
    bookHired(city, seconds);
  }
  return seconds;
}

// Crystals and ores

const leyNeedText = (city: City, n: number) => t('game.actions.leyNeed', { n, have: goodCount(city, 'ley') });

function leyBlock(city: City, level: number): Refusal {
  const need = WARP_LEY_COST[level] ?? 0;
  return goodCount(city, 'ley') < need ? leyNeedText(city, need) : undefined;
}

function spaceOreBlock(city: City, level: number): Refusal {
  const [o, e] = [SPACETECH_ORE_COST.orik[level] ?? 0, SPACETECH_ORE_COST.eter[level] ?? 0];
  const [ho, he] = [goodCount(city, 'orik'), goodCount(city, 'eter')];
  return ho < o || he < e ? t('maden.err.spaceMat', { o, e, ho, he }) : undefined;
}

/** Takes a share of a level's ores out of the storehouse, or puts it back when the factor is negative. */
function moveSpaceOres(city: City, level: number, factor: number): [orik: number, eter: number] {
  const part = (ores: readonly number[]): number => Math.round((ores[level] ?? 0) * Math.abs(factor));
  const moved: [number, number] = [part(SPACETECH_ORE_COST.orik), part(SPACETECH_ORE_COST.eter)];
  const way = factor > 0 ? -1 : 1;
  addGoods(city, 'orik', way * moved[0]);
  addGoods(city, 'eter', way * moved[1]);
  return moved;
}

/** The warp machine and the space center take more than gold; `way` 1 pays for a level, -1 gives it back. */
function payInKind(city: City, kind: string, level: number, way: 1 | -1): void {
  if (kind === 'warp') addGoods(city, 'ley', -way * (WARP_LEY_COST[level] ?? 0));
  else if (kind === 'spacetech') moveSpaceOres(city, level, way);
}

// Building

const TOWERS_OF_A_KIND = 2;
/** The arena has no room nearer to the square. */
const ARENA_RADIUS = 20;
/** Castle levels that open a kind, in either city. */
const KIND_HALL: Readonly<Record<string, number>> = {
  arena: 2,
  academy: 2,
  monument: 5,
  guild: 2,
  bank: 3,
  casino: 4,
  mining: 4,
  lodge: 5,
};
const HOME_ONLY_HALL = 9;
export const COMMONS_HALL = 8;
const WARP_HALL = 10;
const tooNear = (plot: number): boolean => (PLOT_SLOTS[plot]?.r ?? 0) < ARENA_RADIUS;
const ofKind = (city: City, kind: string): number => city.plots.filter(({ type }) => type === kind).length;

/** Whether the plot takes such a building at all. */
function siteBlock(city: City, plot: number, kind: string): Refusal {
  const site = city.plots[plot];
  if (!site || site.type) return t('game.actions.plotTaken');
  if (plot === 0) return t('game.actions.plotHall');
  if (kind === 'home') return t('game.actions.heroOnly');
  if (!plotUsable(city, plot)) return t('game.actions.plotRealmOnly');
  if (REALM_ONLY_BUILDINGS.includes(kind) && !isRealm(city)) return t('game.actions.realmOnly');
  const portal = plot === PORTAL_PLOT;
  if (portal !== (kind === 'warp')) return t(portal ? 'game.actions.plotWarp' : 'game.actions.warpGate');
  if (isHomeLot(plot)) return t('game.actions.plotHome');
  const commons = plot === COMMONS_PLOT;
  if (commons !== (kind === 'commons')) return t(commons ? 'game.actions.plotCommons' : 'game.actions.commonsPlot');
  if (commons && isRealm(city)) return t('wed.err.oldOnly');
  if (commons && hallLevel(city) < COMMONS_HALL) return needHall(COMMONS_HALL);
  const slot = isWallSlot(plot);
  if (slot !== isTowerType(kind)) return t(slot ? 'def.err.slotOnly' : 'def.err.needSlot');
  const double = isDoublePlot(plot);
  if (double !== (kind === 'mechworks')) return t(double ? 'mech.err.pairOnly' : 'mech.err.needPair');
  if (double && !doublePlotFree(city, plot)) return t('mech.err.pairTaken');
  return coveringPlot(city, plot) >= 0 ? t('game.actions.plotTaken') : undefined;
}

/** Whether the city may have such a building by now. */
function kindBlock(city: City, plot: number, { id, unique }: BuildingKind): Refusal {
  const hall = hallLevel(city);
  const realm = isRealm(city);
  if (id === 'mechworks' && buildingLevel(city, 'research') < 1) return t('mech.err.needLab');
  if (isTowerType(id) && ofKind(city, id) >= TOWERS_OF_A_KIND) return t('def.err.max', { n: TOWERS_OF_A_KIND });
  if (id === 'warp') {
    const block = realm ? t('game.actions.warpRealm') : hall < WARP_HALL ? needHall(WARP_HALL) : leyBlock(city, 1);
    if (block) return block;
  }
  if (unique && ofKind(city, id) > 0) return t('game.actions.unique');
  if (id === 'arena' && realm) return t('game.actions.arenaOld');
  if (id === 'arena' && tooNear(plot)) return t('game.actions.arenaOuter');
  const opens = KIND_HALL[id] ?? 0;
  if (hall < opens) return needHall(opens);
  if ((HOME_ONLY_BUILDINGS as readonly string[]).includes(id)) {
    if (realm) return t('wed.err.oldOnly');
    if (hall < HOME_ONLY_HALL) return needHall(HOME_ONLY_HALL);
  }
  const realmHall = realm ? (REALM_HALL_LEVEL[id] ?? 0) : 0;
  if (hall < realmHall) return needHall(realmHall);
  return id === 'spacetech' ? spaceOreBlock(city, 1) : undefined;
}

/** Whether the city has the gold and a builder for a level. */
function workBlock(city: City, kind: string, level: number): Refusal {
  const cost = buildingCost(kind, level);
  return city.treasury < cost ? noGold(cost) : buildersBlock(city, buildDuration(city, kind, level));
}

/** Why a kind can't be built on a plot now. */
export function plotBuildBlock(city: City, plot: number, kind: string): Refusal {
  const row = Object.hasOwn(BUILDINGS, kind) ? BUILDINGS[kind] : undefined;
  if (!row) return t('net.cmd.bad');
  return siteBlock(city, plot, kind) ?? kindBlock(city, plot, row) ?? workBlock(city, kind, 1);
}

export function buildOnPlot(city: City, plot: number, kind: string): Refusal {
  if (!isBuilding(kind)) return t('net.cmd.bad');
  const block = plotBuildBlock(city, plot, kind);
  if (block) return block;
  payGold(city, buildingCost(kind, 1));
  const site: Plot = { type: kind, level: 0, revenue: 0, builtAt: city.time };
  if (kind === 'guild') site.focus = 'melee';
  city.plots[plot] = site;
  payInKind(city, kind, 1, 1);
  const dur = buildTimeWords(startBuild(city, site, 1));
  const name = buildingCalled(kind, isRealm(city));
  pushLog(city, line('game.actions.buildStarted', { icon: BUILDINGS[kind]?.icon ?? '', name, dur }), 'build');
  redraw(plot);
}

/** The highest level that a kind may reach now. */
export const plotLevelCap = (city: City, kind: string): number =>
  kind === 'townhall' ? (BUILDINGS['townhall']?.maxLevel ?? 0) : hallLevel(city);

/** The zone whose boss must fall before the castle reaches a level, and how often. */
export const hallBossNeed = (_city: City, level: number): readonly [zone: number, kills: number] | null =>
  level < 3 ? null : [Math.min(level - 3, 5), Math.max(1, level - 7)];

export function hallUpgradeBlock(city: City, level: number): Refusal {
  const need = hallBossNeed(city, level);
  if (!need) return;
  const [zone, n] = need;
  const have = city.zones[zone]?.bossKills ?? 0;
  if (have >= n) return;
  const boss = cityZones(city)[zone]?.bossName ?? '';
  return n > 1 ? t('game.actions.hallBossN', { level, boss, n, have }) : t('game.actions.hallBoss', { level, boss });
}

/** Why a building can't be raised by a level now. */
export function upgradeBlock(city: City, plot: number): Refusal {
  const site = city.plots[plot];
  if (!site?.type) return t('game.actions.emptyPlot');
  const { type, level } = site;
  if (type === 'home') return t('game.actions.heroHome');
  if (site.build) return t('game.actions.building');
  if (type === 'warp' && isRealm(city)) return t('game.actions.warpNoUpgrade');
  if (level >= (BUILDINGS[type]?.maxLevel ?? 0)) return t('game.actions.maxLevel');
  const next = level + 1;
  if (level >= plotLevelCap(city, type)) return t('game.actions.hallFirst', { n: next });
  let block: Refusal;
  if (type === 'townhall') block = hallUpgradeBlock(city, next);
  else if (type === 'warp') block = leyBlock(city, next);
  else if (type === 'spacetech') block = spaceOreBlock(city, next);
  return block ?? workBlock(city, type, next);
}

export function upgradePlot(city: City, plot: number): Refusal {
  const block = upgradeBlock(city, plot);
  if (block) return block;
  const site = city.plots[plot];
  if (!site?.type) return;
  const n = site.level + 1;
  payGold(city, buildingCost(site.type, n));
  payInKind(city, site.type, n, 1);
  const dur = buildTimeWords(startBuild(city, site, n));
  pushLog(
    city,
    line('game.actions.upgradeStarted', { name: buildingCalled(site.type, isRealm(city)), n, dur }),
    'build',
  );
  redraw(plot);
}

// Tearing down, calling off, finishing

const SCRAP_SHARE = 0.3;

/** Gold that comes back when a building is torn down. */
export function scrapValue(city: City, plot: number): number {
  const { type, level = 0 } = city.plots[plot] ?? {};
  return type ? Math.round(SCRAP_SHARE * buildingCost(type, Math.max(1, level))) : 0;
}

export function demolishPlot(city: City, plot: number): Refusal {
  const site = city.plots[plot];
  const type = site?.type;
  if (type === 'home') return t('game.actions.heroHome');
  if (!site || !type || plot === 0 || type === 'warp' || type === 'commons') return t('game.actions.noDemolish');
  const level = Math.max(1, site.level);
  const refund = scrapValue(city, plot);
  city.treasury += refund;
  pushLog(city, line('game.actions.demolished', { name: buildingCalled(type, isRealm(city)), refund }), 'build');
  if (type === 'casino' && city.cas && city.cas.big > 0) {
    const gold = city.cas.big;
    city.treasury += gold;
    city.cas.big = 0;
    pushLog(city, line('kumar.log.back', { gold }), 'build');
  }
  if (type === 'spacetech') {
    const [o, e] = moveSpaceOres(city, level, -SPACETECH_ORE_REFUND);
    if (o > 0 || e > 0) pushLog(city, line('maden.log.spaceBack', { o, e }), 'build');
  }
  city.plots[plot] = emptyPlot(site.builtAt);
  builderSync(city, site.build);
  redraw(plot);
}

/** Gold that comes back when the work on a plot is called off. */
export function cancelRefund(city: City, plot: number): number {
  const site = city.plots[plot];
  return site?.type && site.build ? buildingCost(site.type, site.build.to) : 0;
}

export function cancelBuild(city: City, plot: number): Refusal {
  const site = city.plots[plot];
  if (!site?.type || !site.build) return t('game.actions.noBuild');
  const { type, build } = site;
  if (type === 'home') return t('game.actions.heroHome');
  const gold = cancelRefund(city, plot);
  city.treasury += gold;
  city.income.spent = Math.max(0, city.income.spent - gold);
  payInKind(city, type, build.to, -1);
  delete site.build;
  builderSync(city, build);
  if (site.level === 0) city.plots[plot] = emptyPlot(site.builtAt);
  pushLog(
    city,
    line('game.actions.buildCancelled', { name: buildingCalled(type, isRealm(city)), n: build.to, gold }),
    'build',
  );
  redraw(plot);
}

/** The last minute of any work can be waived. */
export const FREE_FINISH = 60;

export function finishNow(city: City, plot: number): Refusal {
  const site = city.plots[plot];
  if (!site?.type || !site.build) return t('game.actions.noBuild');
  if (site.type === 'home') return t('game.actions.heroHome');
  if (site.build.end - city.time > FREE_FINISH) return t('daily.err.tooLong', { n: FREE_FINISH / 60 });
  site.build.end = Math.min(site.build.end, city.time);
}

// Moving

const MOVE_SHARE = 0.1;

export function moveCost(city: City, plot: number): number {
  const site = city.plots[plot];
  return site?.type ? Math.round(MOVE_SHARE * buildingCost(site.type, Math.max(1, site.level))) : 0;
}

/** Why a building can't go there, or change places with what stands there. */
export function moveBlock(city: City, from: number, to: number): Refusal {
  const [one, other] = [city.plots[from], city.plots[to]];
  if (!one?.type || !other) return t('game.actions.emptyPlot');
  if (from === to) return t('game.move.same');
  if (one.type === 'home' || other.type === 'home') return t('game.actions.heroHome');
  if (isFixedPlot(from) || isFixedPlot(to) || coveringPlot(city, to) >= 0) return t('game.move.fixed');
  if (one.build || other.build) return t('game.move.building');
  if (!plotUsable(city, to)) return t('game.actions.plotRealmOnly');
  if (isWallSlot(from) !== isWallSlot(to)) return t('def.err.moveSlot');
  if ((one.type === 'arena' && tooNear(to)) || (other.type === 'arena' && tooNear(from))) {
    return t('game.actions.arenaOuter');
  }
  const cost = moveCost(city, from) + moveCost(city, to);
  return city.treasury < cost ? noGold(cost) : undefined;
}

/** Heroes on their way to a building find it where it stands now. */
function followPlots(city: City, a: number, b: number): void {
  for (const { goal } of city.heroes) {
    if (goal.plot === a) goal.plot = b;
    else if (goal.plot === b) goal.plot = a;
  }
}

export function movePlot(city: City, from: number, to: number): Refusal {
  const block = moveBlock(city, from, to);
  if (block) return block;
  const [one, other] = [city.plots[from], city.plots[to]];
  if (!one || !other) return;
  const cost = moveCost(city, from) + moveCost(city, to);
  payGold(city, cost);
  city.plots[from] = other;
  city.plots[to] = one;
  followPlots(city, from, to);
  const label = (type: string): Words => words`${BUILDINGS[type]?.icon ?? ''} ${buildingCalled(type, isRealm(city))}`;
  const a = label(one.type ?? '');
  const news = other.type
    ? line('game.move.swapped', { a, b: label(other.type), cost })
    : line('game.move.moved', { name: a, cost });
  pushLog(city, news, 'build');
  redraw(from);
  redraw(to);
}

// The guild

export const GUILD_FOCUS = ['melee', 'ranged', 'magic'] as const satisfies readonly School[];
const FOCUS_WAIT = 120;

export function setFocus(city: City, plot: number, focus: School): Refusal {
  const guild = city.plots[plot];
  if (guild?.type !== 'guild' || guild.level < 1) return t('game.actions.noGuild');
  if (guild.focus === focus) return;
  const wait = (city.cd['guild'] ?? 0) - city.time;
  if (wait > 0) return t('game.actions.guildCd', { n: Math.ceil(wait) });
  guild.focus = focus;
  city.cd['guild'] = city.time + FOCUS_WAIT;
  pushLog(
    city,
    line('game.actions.guildFocus', { icon: SCHOOL_ICONS[focus], family: said(`game.rules.family.${focus}`) }),
    'info',
  );
}

// Hunting grounds

/** Bosses that must have fallen in the zone before, by the zone to open; one where nothing is said. */
export const ZONE_UNLOCK_KILLS: Readonly<Record<number, number>> = { 4: 2, 5: 2, 6: 3, 7: 3, 8: 3, 9: 5 };
export const SCOUTS = 3;

/** Those on whom it depends when the next one can be explored, the one who has learned most first. */
export const scoutsOf = ({ heroes }: City): Hero[] =>
  heroes
    .filter(({ state }) => state !== 'gone')
    .sort((a, b) => b.level - a.level || b.xp - a.xp)
    .slice(0, SCOUTS);

function scoutBlock(city: City, { wild, front, minL }: Zone): Refusal {
  const sky = front?.sky === true;
  const able = (hero: Hero): boolean => {
    if (!wild) return hero.level >= minL;
    return heroPower(city, hero) >= wild.need && (!sky || skyMechReady(city, hero));
  };
  let have = 0;
  for (const hero of city.heroes) if (hero.state !== 'gone' && able(hero)) have++;
  if (have >= SCOUTS) return;
  if (!wild) return t('game.actions.zoneHeroes', { level: minL, need: SCOUTS, have });
  const key = sky ? 'game.actions.zoneHeroesFly' : 'game.actions.zoneHeroesPow';
  return t(key, { pow: fmtNum(wild.need), need: SCOUTS, have });
}

/** The ground whose boss bars the way to this one. */
export function groundBefore(city: City, zone: number): number {
  const zones = cityZones(city);
  const { belt } = zones[zone] ?? {};
  return belt === undefined ? zone - 1 : zones.findIndex((one) => one.belt === belt - 1);
}

/** So often its boss still has to fall before the next ground can be explored; nothing where that ground isn't behind him. */
export function winsLeft(city: City, boss: string, next: number): number | undefined {
  const before = groundBefore(city, next);
  if (cityZones(city)[before]?.bossKey !== boss) return undefined;
  return Math.max(0, (ZONE_UNLOCK_KILLS[next] ?? 1) - (city.zones[before]?.bossKills ?? 0));
}

/** Why a zone can't be explored yet, gold aside. */
export function zoneUnlockBlock(city: City, zone: number): Refusal {
  const zones = cityZones(city);
  const target = zones[zone];
  if (!target || zone <= 0) return;
  const before = groundBefore(city, zone);
  const state = city.zones[before];
  if (!state?.unlocked) return t('game.actions.zonePrev');
  const need = ZONE_UNLOCK_KILLS[zone] ?? 1;
  const kills = state.bossKills;
  if (kills < need) {
    const key = need > 1 ? 'game.actions.zoneBossN' : 'game.actions.zoneBoss';
    return t(key, { boss: zones[before]?.bossName ?? '', need, kills });
  }
  return scoutBlock(city, target);
}

export function unlockZone(city: City, zone: number): Refusal {
  const [target, state] = [cityZones(city)[zone], city.zones[zone]];
  if (!target || !state) return t('game.actions.zonePrev');
  if (state.unlocked) return t('game.actions.zoneOpen');
  if (target.shared) return t('game.actions.zoneShared');
  const block = zoneUnlockBlock(city, zone);
  if (block) return block;
  const cost = target.unlockCost;
  if (city.treasury < cost) return noGold(cost);
  payGold(city, cost);
  state.unlocked = true;
  const key = moonKeepsOut(city, zone) ? 'game.actions.zoneUnlockedMoon' : 'game.actions.zoneUnlocked';
  pushLog(city, line(key, { name: called(target) }), 'good');
}

// Bounties

/** Gold of the first bounty button; the others cost 3 and 10 times as much. */
export const bountyStep = (city: City, zone: number): number =>
  Math.max(50, rounded(10 * killGoldRef('blob', cityZones(city)[zone]?.maxL ?? 1)));

export function setBounty(city: City, zone: number, gold: number): Refusal {
  const [target, state] = [cityZones(city)[zone], city.zones[zone]];
  if (!target || !state?.unlocked) return t('game.actions.zoneClosed');
  if (gold <= 0) return;
  if (city.treasury < gold) return noGold(gold);
  payGold(city, gold);
  state.bounty += gold;
  pushLog(city, line('game.actions.bounty', { boss: said(target.bossKey), total: Math.round(state.bounty) }), 'info');
}

/** The part of a Grand Bounty that goes to the criers. */
export const GRAND_BOUNTY_FEE = 0.5;
export const GRAND_HALL = 10;
export const GRAND_MINUTES = 240;
const GRAND_LEAST = 10_000;
export const grandBountyReady = (city: City): boolean => hallLevel(city) >= GRAND_HALL;
export const grandBountyPrice = (city: City): number =>
  Math.max(GRAND_LEAST, rounded(GRAND_MINUTES * steadyIncome(city)));

export function grandBounty(city: City, zone: number): Refusal {
  if (!grandBountyReady(city)) return needHall(GRAND_HALL);
  const [target, state] = [cityZones(city)[zone], city.zones[zone]];
  if (!target || !state?.unlocked) return t('game.actions.zoneClosed');
  const price = grandBountyPrice(city);
  if (city.treasury < price) return noGold(price);
  const n = Math.round(price * (1 - GRAND_BOUNTY_FEE));
  payGold(city, price);
  state.bounty += n;
  const total = Math.round(state.bounty);
  pushLog(city, line('gb.log', { boss: said(target.bossKey), n, fee: price - n, total }), 'info');
}
