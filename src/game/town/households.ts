import { said } from '../../core/said';
import { districtOpen } from '../../core/state/city';
import { heroNote, line, pushLog } from '../../core/state/log';
import { homePrice, homeReserve } from '../../core/tables/tuning';
import type { City, HomeRecord, Plot } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroOf } from '../heroes/roster';
import { pushEvent } from '../step/events';
import {
  beat,
  homeCapacity,
  homeNumber,
  homeOwner,
  homeResidents,
  homeResidentsChanged,
  homeSeeker,
  homeUpgradePrice,
  maySettle,
} from './homes';
import { basicWishes } from './shoplist';

/** How houses of the Outer District pass from one to the next, and are saved for. */

const HOMES_EVERY = 5;
/** Seconds after which an empty house is torn down. */
export const RUIN_TIME = 720;

const EMPTY_HOUSE_SHARE = 0.5;

/** An empty house goes for half of what its level is worth to the buyer. */
const homeBuyPrice = (city: City, plot: number, hero: Hero): number =>
  Math.round(EMPTY_HOUSE_SHARE * homePrice(Math.max(1, city.plots[plot]?.level ?? 1), hero.level));

const MATE_LEVELS = 8;

/** Comrades and spouses share a roof, and so do people of the same mind and about the same age. */
function homeMate(owner: Hero, hero: Hero): boolean {
  if (hero.party !== undefined && hero.party === owner.party) return true;
  if (hero.wed !== undefined && hero.wed === owner.wed) return true;
  return hero.trait === owner.trait && Math.abs(hero.level - owner.level) <= MATE_LEVELS;
}

function clearPlot(plot: Plot): void {
  plot.type = null;
  plot.level = 0;
  plot.revenue = 0;
  delete plot.build;
}

function sellEmptyHome(city: City, index: number, home: HomeRecord, housed: Set<number>): void {
  const n = homeNumber(index);
  for (const hero of city.heroes) {
    const gold = homeBuyPrice(city, index, hero);
    if (hero.gold < gold + homeReserve(hero.level) || !maySettle(city, hero, housed)) continue;
    hero.gold -= gold;
    hero.spent += gold;
    home.o = hero.id;
    home.r = [hero.id];
    housed.add(hero.id);
    delete home.e;
    pushLog(city, line('sim.home.log.bought', { name: hero.name, n, gold }), 'hero');
    heroNote(city, hero, said('sim.home.note.bought', { gold }));
    return;
  }
  const plot = city.plots[index];
  if (!plot || city.time - (home.e ?? city.time) <= RUIN_TIME) return;
  clearPlot(plot);
  delete city.homes?.[index];
  pushLog(city, line('sim.home.log.ruined', { n }), 'hero');
  pushEvent({ t: 'build', plot: index });
}

function welcomeMates(city: City, index: number, home: HomeRecord, housed: Set<number>): void {
  const owner = homeOwner(city, index);
  const room = homeCapacity(city.plots[index]?.level ?? 1);
  if (!owner || owner.state === 'dead' || home.r.length >= room) return;
  for (const hero of city.heroes) {
    if (home.r.length >= room) return;
    if (!homeMate(owner, hero) || !maySettle(city, hero, housed)) continue;
    home.r.push(hero.id);
    housed.add(hero.id);
    pushLog(city, line('sim.home.log.movedIn', { name: hero.name, owner: owner.name, n: homeNumber(index) }), 'hero');
    heroNote(city, hero, said('sim.home.note.movedIn', { owner: owner.name }));
  }
}

/** A house isn't worth staying weak for: lessons and gear for less than his share come first. */
const stillLearns = (city: City, hero: Hero, share: number): boolean =>
  basicWishes(city, hero).some(({ price }) => price < share);

/** Those who live in a house put gold aside for its next level, each his share, never his last coins. */
function poolGold(city: City, index: number, home: HomeRecord): void {
  const price = homeUpgradePrice(city, index);
  if (price <= 0 || city.plots[index]?.build) return;
  let missing = price - (home.f ?? 0);
  const share = Math.ceil(missing / home.r.length);
  for (const hero of homeResidents(city, index)) {
    if (missing <= 0) return;
    if (!homeSeeker(hero)) continue;
    const gold = Math.floor(Math.min(share, missing, hero.gold - homeReserve(hero.level)));
    if (gold <= 0 || stillLearns(city, hero, share)) continue;
    hero.gold -= gold;
    hero.spent += gold;
    home.f = (home.f ?? 0) + gold;
    missing -= gold;
  }
}

function countHoused(city: City, homes: Record<string, HomeRecord>): Set<number> {
  const housed = new Set<number>();
  for (const key in homes) {
    const index = Number(key);
    const home = homes[key];
    if (!home || city.plots[index]?.type !== 'home') {
      delete homes[key];
      continue;
    }
    const left = home.r.filter((id) => {
      const hero = heroOf(city, id);
      return hero && hero.state !== 'gone';
    });
    if (left.length < home.r.length) {
      home.r = left;
      homeResidentsChanged(city, index, home);
    }
    for (const id of home.r) housed.add(id);
  }
  return housed;
}

export function homesTick(city: City, dt: number): void {
  if (!beat(city.time, HOMES_EVERY, dt)) return;
  const open = districtOpen(city);
  if (open) city.homes ??= {};
  const { homes } = city;
  if (!homes) return;
  const housed = countHoused(city, homes);
  for (const key in homes) {
    const home = homes[key];
    if (!home) continue;
    const index = Number(key);
    if (home.r.length > 0) {
      if (open) welcomeMates(city, index, home, housed);
      poolGold(city, index, home);
    } else if (open) sellEmptyHome(city, index, home, housed);
  }
}
