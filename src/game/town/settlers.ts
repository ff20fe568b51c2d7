import { housingCap, lastOpenZone } from '../../core/formulas/cityrules';
import { heroScore } from '../../core/formulas/heropower';
import { rand } from '../../core/rand';
import { isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { departs } from '../../core/tables/errands';
import { RETIRE_LEVEL } from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { leaveParty, ownParty } from '../heroes/parties';
import { scoutsOf } from './build';
import { addNewHero, immigrantChance, immigrantLevel, welcomeHero } from './economy';
import { retirePayout } from './lord';
import { hearthResident } from './weddings';

/** Travellers settle while there is room; in a full city a veteran makes room for the next. */

/**
 * The strongest are the city's pride, and so are those who learn for the next land: they neither retire by themselves nor leave a
 * crowded city.
 */
const PRIDE = 10;
const RETIRE_STAY = 14_400;
/** So long a hero carries the gear that his lord has paid for. */
const ARMED_STAY = 144_000;
/** Seconds between two veterans who retire by themselves: two or three a day, so that a legend stays an honour. */
export const SELF_RETIRE_GAP = 28_800;

/** Their ids. */
export function prideOf(city: City): Set<number> {
  const strongest = city.heroes
    .filter((hero) => hero.state !== 'gone')
    .map((hero) => ({ id: hero.id, score: heroScore(city, hero) }))
    .sort((a, b) => b.score - a.score || a.id - b.id)
    .slice(0, PRIDE);
  return new Set([...strongest, ...scoutsOf(city)].map(({ id }) => id));
}

/** No errand, journey or party of the lord's holds him here. A sale is for the caller to judge. */
export function freeToGo(city: City, hero: Hero): boolean {
  const { state, goal } = hero;
  if (state === 'dead' || state === 'away' || state === 'gone' || departs(goal)) return false;
  if (hero.mis !== undefined || hero.raid !== undefined || hero.dig) return false;
  const party = ownParty(city, hero);
  return !party?.lord && party?.dg === undefined && party?.ab === undefined;
}

function mayRetire(city: City, hero: Hero, groundLevel: number): boolean {
  // He would take along what his lord has just paid for gear, or is awaited in the New Realm.
  if (hero.outfit || hero.warpNow || city.time - (hero.armed ?? Number.NEGATIVE_INFINITY) < ARMED_STAY) return false;
  if (hero.level < RETIRE_LEVEL || hero.stay || hero.sale?.['o'] || hero.sale?.['go']) return false;
  if (city.time - hero.joined < RETIRE_STAY && hero.level < groundLevel) return false;
  return freeToGo(city, hero) && !hearthResident(city, hero);
}

/** The veteran who has served longest enters the Hall of Legends; those without a party go first. */
export function retireVeteran(city: City, now = city.time): Hero | null {
  if (now < (city.retireAt ?? 0)) return null;
  const groundLevel = cityZones(city)[lastOpenZone(city)]?.maxL ?? 0;
  const veterans = city.heroes.filter((hero) => mayRetire(city, hero, groundLevel));
  if (veterans.length === 0) return null;
  const pride = prideOf(city);
  const inParty = (hero: Hero) => (hero.party === undefined ? 0 : 1);
  const [hero] = veterans
    .filter(({ id }) => !pride.has(id))
    .sort((a, b) => inParty(a) - inParty(b) || a.joined - b.joined || a.id - b.id);
  if (!hero) return null;
  city.retireAt = now + SELF_RETIRE_GAP;
  if (hero.party !== undefined) leaveParty(city, hero);
  const gift = retirePayout(city, hero);
  city.totals.selfRetired = (city.totals.selfRetired ?? 0) + 1;
  const { name, level } = hero;
  pushLog(city, line('sim.log.selfRetired', { icon: CLASS_BY_ID[hero.cls]?.icon ?? '', name, level, gift }), 'good');
  return hero;
}

export function immigrate(city: City, dt: number): void {
  if (isRealm(city) || city.wall?.shut) return;
  city.immigrateTimer -= dt;
  if (city.immigrateTimer > 0) return;
  city.immigrateTimer = 30 + city.heroes.length + 20 * rand(city);
  if (city.heroes.length >= housingCap(city)) {
    retireVeteran(city);
    return;
  }
  if (rand(city) < immigrantChance(city)) welcomeHero(city, addNewHero(city, immigrantLevel(city)));
}
