import { COMMONS_PLOT, isHomeLot, isWallSlot, PORTAL_PLOT, plotFree, polarPoint } from '../../src/core/map/layout';
import { isRealm } from '../../src/core/state/city';
import { heroMaxHp, newHero } from '../../src/core/state/hero';
import { newCity } from '../../src/core/state/newcity';
import { BUILDING_IDS, BUILDINGS, type BuildingId, REALM_ONLY_BUILDINGS } from '../../src/core/tables/buildings';
import { HOME_ONLY_BUILDINGS, isTowerType, STEP_DT } from '../../src/core/tables/tuning';
import { cityZones } from '../../src/core/tables/zones';
import type { City } from '../../src/core/types/city';
import { stepWorld } from '../../src/game/step/step';

/** A city of castle 8 with a building on every plot, its hunting grounds open and full, and that many heroes. */

const CASTLE = 8;
const OPEN_ZONES = 6;
const NEVER = 1e9;
/** A pair of plots by the southern wall. */
const MECH_PLOT = 69;

/** A building on every plot that is free, of each kind that may stand there. */
export function buildUp(city: City): void {
  const stand = (plot: number, type: BuildingId, level: number): void => {
    city.plots[plot] = { type, level: Math.min(level, BUILDINGS[type]?.maxLevel ?? 1), revenue: 0, builtAt: 0 };
  };
  const realm = isRealm(city);
  stand(0, 'townhall', CASTLE);
  if (realm) {
    stand(PORTAL_PLOT, 'warp', 1);
    stand(MECH_PLOT, 'mechworks', CASTLE - 1);
  } else stand(COMMONS_PLOT, 'commons', 3);
  const towers = BUILDING_IDS.filter(isTowerType);
  const closed = realm ? [...HOME_ONLY_BUILDINGS, ...towers, 'arena', 'mechworks'] : REALM_ONLY_BUILDINGS;
  const kinds = BUILDING_IDS.filter((kind) => !closed.includes(kind) && kind !== 'house');
  city.plots.forEach((_, i) => {
    if (plotFree(city, i)) stand(i, kinds.shift() ?? 'house', CASTLE - 1);
    else if (realm && isWallSlot(i)) stand(i, towers[i % towers.length] ?? 'ballista', CASTLE - 1);
    else if (!realm && isHomeLot(i)) stand(i, 'home', 2);
  });
}

function settle(city: City, count: number): void {
  city.heroes.length = 0;
  for (let i = 0; i < count; i++) {
    // From the middle grounds to the best one.
    const hero = newHero(city, 25 + Math.floor((50 * i) / count));
    Object.assign(hero, { weapon: 5, armor: 5, training: 12, gold: 2000 });
    hero.hp = heroMaxHp(city, hero);
    [hero.x, hero.z] = polarPoint(7, (360 * i) / count);
    city.heroes.push(hero);
  }
}

/** Growing takes a while: whoever wants the same city again gets a copy of it. */
const grown = new Map<string, string>();

/** With a place of the Sky Isles it is a city of the New Realm. */
export function grownCity(heroes: number, warmUpMinutes = 6, site?: City['sky']): City {
  const wish = JSON.stringify([heroes, warmUpMinutes, site]);
  const known = grown.get(wish);
  if (known) return JSON.parse(known) as City;
  const city = grow(heroes, warmUpMinutes, site);
  grown.set(wish, JSON.stringify(city));
  return city;
}

function grow(heroes: number, warmUpMinutes: number, site: City['sky']): City {
  const city = newCity(20_260_301, site ? 1 : 0);
  if (site) city.sky = site;
  buildUp(city);
  settle(city, heroes);
  city.treasury = 5e6;
  for (let i = 0; i < OPEN_ZONES; i++) {
    const zone = city.zones[i];
    if (zone) Object.assign(zone, { unlocked: true, bossKills: 3, kills: 1000 });
  }
  // Nobody joins or leaves while we measure.
  city.immigrateTimer = NEVER;
  for (let i = 0; i < warmUpMinutes * 1200; i++) stepWorld(city, STEP_DT);
  return city;
}

/** How full the open grounds are, as a share. */
export function zonesFilled(city: City): number {
  const room = cityZones(city).slice(0, OPEN_ZONES);
  const there = city.monsters.filter(({ zone }) => zone >= 0 && zone < OPEN_ZONES).length;
  return there / room.reduce((sum, { count }) => sum + count, 0);
}
