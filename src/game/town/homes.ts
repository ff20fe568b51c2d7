import { edictActive } from '../../core/formulas/formulas';
import { payAid } from '../../core/formulas/income';
import { COMMONS_PLOT } from '../../core/map/layout';
import { rand, randRange } from '../../core/rand';
import { said } from '../../core/said';
import { districtOpen, isRealm } from '../../core/state/city';
import { backToTown } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { commonsLots } from '../../core/tables/buildings';
import { departs } from '../../core/tables/errands';
import { DAY_LENGTH, HOME_AID_SHARE, HOME_RESIDENTS, homePrice, homeReserve } from '../../core/tables/tuning';
import type { City, HomeRecord } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { musterOn } from '../defence/muster';
import { walkToPlot } from '../land/routing';
import { pushEvent } from '../step/events';
import { homeIndexOf } from './homeinfo';
import { hearthResident } from './weddings';

/** The houses of the Outer District: heroes build them, share them, enlarge them and sit on their porches. */

const FIRST_LOT = 46;
export const HOME_TOP = 3;
const BUILD_TIME = 90;
const GROW_TIME = 60;

// Lots and prices

/** House lots that the Commons Hearth has opened. */
export const homeLotsOpen = (city: City): number =>
  isRealm(city) ? 0 : commonsLots(city.plots[COMMONS_PLOT]?.level ?? 0);

/** House lots are numbered from 1. */
export const homeNumber = (plot: number): number => plot - FIRST_LOT + 1;

export function freeHomeLot(city: City): number {
  const end = FIRST_LOT + homeLotsOpen(city);
  for (let plot = FIRST_LOT; plot < end; plot++) {
    if (city.plots[plot]?.type === null && !city.homes?.[plot]) return plot;
  }
  return -1;
}

const heroOf = (city: City, id: number): Hero | undefined => city.heroes.find((hero) => hero.id === id);

export function homeOwner(city: City, plot: number): Hero | undefined {
  const home = city.homes?.[plot];
  return home && heroOf(city, home.o);
}

export function homeResidents(city: City, plot: number): Hero[] {
  return (city.homes?.[plot]?.r ?? []).flatMap((id) => heroOf(city, id) ?? []);
}

export const homeCapacity = (level: number): number => HOME_RESIDENTS[Math.max(1, level)] ?? 0;

/** Gold to be pooled for the next level; 0 at the top, or when nobody owns the house. */
export function homeUpgradePrice(city: City, plot: number): number {
  const level = city.plots[plot]?.level ?? 0;
  const owner = homeOwner(city, plot);
  return !owner || level < 1 || level >= HOME_TOP ? 0 : homePrice(level + 1, owner.level);
}

const housingAidOn = (city: City): boolean => edictActive(city, 'homeaid');

/** What the treasury adds to a new house of that price. */
const housingAid = (city: City, price: number): number =>
  housingAidOn(city) ? Math.floor(Math.min(Math.max(0, city.treasury), price * HOME_AID_SHARE)) : 0;

export function housePrice(city: City, hero: Hero): number {
  const price = homePrice(1, hero.level);
  return price - housingAid(city, price);
}

// Who lives where

/** He means to stay, and is here to see to his affairs; what his lord has given him for gear builds no house. */
export function homeSeeker({ state, goal, sale, outfit }: Hero): boolean {
  if (state === 'dead' || state === 'away' || state === 'gone' || sale || outfit) return false;
  return !departs(goal);
}

/** When somebody has moved out, the house passes on, or stands empty from now. */
export function homeResidentsChanged(city: City, plot: number, home: HomeRecord): void {
  if (home.r.includes(home.o)) return;
  const n = homeNumber(plot);
  const [heir] = home.r;
  if (heir === undefined) {
    if (home.e !== undefined) return;
    home.e = city.time;
    pushLog(city, line('sim.home.log.emptied', { n }), 'hero');
    return;
  }
  home.o = heir;
  const hero = heroOf(city, heir);
  if (!hero) return;
  pushLog(city, line('sim.home.log.inherited', { name: hero.name, n }), 'hero');
  heroNote(city, hero, said('sim.home.note.inherited'));
}

/** A hero who leaves the city gives up his place in a house. */
export function leaveHome(city: City, hero: Hero): void {
  const plot = homeIndexOf(city, hero);
  const home = city.homes?.[plot];
  if (!home) return;
  home.r = home.r.filter((id) => id !== hero.id);
  homeResidentsChanged(city, plot, home);
}

// Building and enlarging

interface HomeWish {
  plot: number;
  /** The level to enlarge to; absent for a new house. */
  up?: number;
}

const lotTaken = (city: City, plot: number, hero: Hero): boolean =>
  city.heroes.some((other) => other !== hero && other.goal.k === 'home' && other.goal.plot === plot);

/** What a hero would do about his house now, if anything. */
export function homeWish(city: City, hero: Hero): HomeWish | undefined {
  if (!districtOpen(city) || !homeSeeker(hero)) return;
  const own = homeIndexOf(city, hero);
  if (own >= 0) {
    const home = city.homes?.[own];
    const plot = city.plots[own];
    if (home?.o !== hero.id || !plot || plot.build) return;
    const price = homeUpgradePrice(city, own);
    return price > 0 && (home.f ?? 0) >= price ? { plot: own, up: plot.level + 1 } : undefined;
  }
  if (hearthResident(city, hero) || hero.gold < housePrice(city, hero) + homeReserve(hero.level)) return;
  const lot = freeHomeLot(city);
  return lot < 0 || lotTaken(city, lot, hero) ? undefined : { plot: lot };
}

export function goHome(city: City, hero: Hero, wish: HomeWish): void {
  hero.goal = { k: 'home', ...wish };
  walkToPlot(city, hero, wish.plot);
}

function workOnHome(hero: Hero, plot: number, seconds: number): void {
  pushEvent({ t: 'build', plot });
  pushEvent({ t: 'bark', id: hero.id, k: 'build' });
  hero.state = 'busy';
  hero.timer = seconds;
}

function enlargeHome(city: City, hero: Hero, index: number): boolean {
  const home = city.homes?.[index];
  const plot = city.plots[index];
  if (home?.o !== hero.id || plot?.type !== 'home' || plot.build) return false;
  const price = homeUpgradePrice(city, index);
  const fund = home.f ?? 0;
  if (price <= 0 || fund < price) return false;
  if (fund > price) home.f = fund - price;
  else delete home.f;
  const level = plot.level + 1;
  plot.build = { to: level, end: city.time + GROW_TIME, dur: GROW_TIME };
  pushLog(city, line('sim.home.log.upgrading', { name: hero.name, level, gold: price }), 'hero');
  workOnHome(hero, index, GROW_TIME);
  return true;
}

function newHome(city: City, hero: Hero, index: number): boolean {
  const price = homePrice(1, hero.level);
  const aid = housingAid(city, price);
  const own = price - aid;
  const lot = index - FIRST_LOT;
  if (lot < 0 || lot >= homeLotsOpen(city) || city.plots[index]?.type !== null || city.homes?.[index]) return false;
  if (homeIndexOf(city, hero) >= 0 || hero.gold < own) return false;
  hero.gold -= own;
  hero.spent += own;
  const { name } = hero;
  if (aid > 0) {
    payAid(city, aid);
    pushLog(city, line('sim.home.log.aided', { name, gold: aid }), 'good');
  }
  const build = { to: 1, end: city.time + BUILD_TIME, dur: BUILD_TIME };
  city.plots[index] = { type: 'home', level: 0, revenue: 0, builtAt: city.time, build };
  city.homes ??= {};
  city.homes[index] = { o: hero.id, r: [hero.id], t: city.time };
  pushLog(city, line('sim.home.log.started', { name, n: homeNumber(index), gold: own }), 'hero');
  workOnHome(hero, index, BUILD_TIME);
  return true;
}

/** A hero reaches the lot of his house, or of the one that he is about to build. */
export function homeArrive(city: City, hero: Hero): void {
  const { plot = -1, up } = hero.goal;
  if (up === undefined ? newHome(city, hero, plot) : enlargeHome(city, hero, plot)) return;
  backToTown(hero);
}

// The life of the houses

export function maySettle(city: City, hero: Hero, housed: ReadonlySet<number>): boolean {
  return !housed.has(hero.id) && homeSeeker(hero) && !hearthResident(city, hero);
}

/** Who would build a house here and has none; couples at the Family Hearth want no other. */
export function homelessHeroes(city: City): Hero[] {
  const housed = new Set(Object.values(city.homes ?? {}).flatMap(({ r }) => r));
  return city.heroes.filter((hero) => maySettle(city, hero, housed));
}

export const beat = (time: number, every: number, dt: number): boolean =>
  Math.floor(time / every) !== Math.floor((time - dt) / every);

// Porches

const PORCH_SEATS = 4;
const PORCH_STAMINA = 40;
const PORCH_STAY = [60, 120] as const;
const PORCH_ALONE_STAY = 30;
/** A talk on the porch is fun, though not as much as the tavern. */
const PORCH_FUN = 150;
const CHAT_EVERY = 6;
const CHAT_NOTE_GAP = 300;
const CHAT_NOTE_CHANCE = 0.1;

interface PorchSeat {
  plot: number;
  seat: number;
}

const sitsAt = (hero: Hero, plot: number): boolean =>
  hero.goal.k === 'porch' && hero.goal.plot === plot && (hero.state === 'busy' || hero.state === 'moving');

/** Heroes on a porch, or on their way to it. */
function porchSitters(city: City, plot: number): number {
  let sitters = 0;
  for (const hero of city.heroes) if (sitsAt(hero, plot)) sitters++;
  return sitters;
}

const livable = (city: City, plot: number): boolean => {
  const site = city.plots[plot];
  return site?.type === 'home' && site.level >= 1 && !site.build;
};

function freeSeat(city: City, plot: number): PorchSeat | undefined {
  let taken = 0;
  for (const hero of city.heroes) if (sitsAt(hero, plot)) taken |= 1 << (hero.goal.seat ?? 0);
  for (let seat = 0; seat < PORCH_SEATS; seat++) if (!(taken & (1 << seat))) return { plot, seat };
  return;
}

/** Another of the house is in or at it. */
function atHomeNow(city: City, plot: number, hero: Hero): boolean {
  return homeResidents(city, plot).some(
    (other) => other !== hero && other.state === 'busy' && other.goal.plot === plot && other.goal.k !== 'sleep',
  );
}

const NEIGHBOUR_LOTS = 2;

/** A porch close by on which somebody sits. */
function neighbourPorch(city: City, own: number): PorchSeat | undefined {
  for (let off = 1; off <= NEIGHBOUR_LOTS; off++) {
    for (const plot of [own - off, own + off]) {
      if (livable(city, plot) && porchSitters(city, plot) > 0) return freeSeat(city, plot);
    }
  }
  return;
}

/** Every third day a hero sits down by himself and waits who comes. */
const porchAlone = (city: City, hero: Hero): boolean => (Math.floor(city.time / DAY_LENGTH) + hero.id) % 3 === 0;

function friendsPorch(city: City, hero: Hero): PorchSeat | undefined {
  if (hero.party === undefined || hearthResident(city, hero)) return;
  const friend = city.heroes.find(
    (other) => other !== hero && other.party === hero.party && other.state === 'busy' && other.goal.k === 'porch',
  );
  const plot = friend?.goal.plot ?? -1;
  return livable(city, plot) ? freeSeat(city, plot) : undefined;
}

/** Where a hero could sit down for a talk, if he feels like it. */
export function porchSeat(city: City, hero: Hero, stamina: number): PorchSeat | undefined {
  if (!city.homes || city.horde?.on || stamina < PORCH_STAMINA || hero.funTime > 0) return;
  const own = homeIndexOf(city, hero);
  if (own < 0) return friendsPorch(city, hero);
  if (!livable(city, own)) return;
  if (porchSitters(city, own) > 0 || atHomeNow(city, own, hero)) return freeSeat(city, own);
  return neighbourPorch(city, own) ?? (porchAlone(city, hero) ? freeSeat(city, own) : undefined);
}

export function goToPorch(city: City, hero: Hero, { plot, seat }: PorchSeat): void {
  hero.goal = { k: 'porch', plot, seat };
  walkToPlot(city, hero, plot);
}

export function porchArrive(city: City, hero: Hero): void {
  if (!livable(city, hero.goal.plot ?? -1)) {
    backToTown(hero);
    return;
  }
  hero.state = 'busy';
  hero.timer = randRange(city, ...PORCH_STAY);
  hero.funTime = PORCH_FUN;
}

/** Whatever threatens the city ends every talk at once. */
export const porchBreak = (city: City): boolean =>
  city.raid.active || city.siege?.active === true || city.horde?.on !== undefined || musterOn(city);

/** Those at home bid good morning to whoever gets up. */
export function homeWake(city: City, hero: Hero, plot: number): void {
  if (atHomeNow(city, plot, hero)) pushEvent({ t: 'bark', id: hero.id, k: 'greet' });
}

function chat(city: City, home: HomeRecord, sitters: Hero[], turn: number): void {
  sitters.sort((a, b) => a.id - b.id);
  const speaker = sitters[turn % sitters.length];
  const other = sitters[(turn + 1) % sitters.length];
  if (!speaker || !other) return;
  pushEvent({ t: 'bark', id: speaker.id, k: 'porch' });
  if (city.time - (home.ct ?? Number.NEGATIVE_INFINITY) < CHAT_NOTE_GAP || rand(city) >= CHAT_NOTE_CHANCE) return;
  home.ct = city.time;
  heroNote(city, speaker, said('sim.home.note.chat', { name: other.name }));
  heroNote(city, other, said('sim.home.note.chat', { name: speaker.name }));
}

const porches = new Map<number, Hero[]>();

export function porchChat(city: City, dt: number): void {
  if (!city.homes) return;
  porches.clear();
  for (const hero of city.heroes) {
    if (hero.state !== 'busy' || hero.goal.k !== 'porch') continue;
    const plot = hero.goal.plot ?? -1;
    const sitters = porches.get(plot);
    if (sitters) sitters.push(hero);
    else porches.set(plot, [hero]);
  }
  if (porches.size === 0) return;
  const talk = beat(city.time, CHAT_EVERY, dt);
  for (const [plot, sitters] of porches) {
    const [first] = sitters;
    const home = city.homes[plot];
    if (sitters.length >= 2) {
      if (talk && home) chat(city, home, sitters, Math.floor(city.time / CHAT_EVERY));
    } else if (first && first.timer > PORCH_ALONE_STAY && porchSitters(city, plot) < 2) first.timer = PORCH_ALONE_STAY;
  }
}
