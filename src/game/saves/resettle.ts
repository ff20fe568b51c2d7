import { zoneHpFactor } from '../../core/formulas/formulas';
import { polarPoint } from '../../core/map/layout';
import { beltOuter, beltRadius, sectorPoint, zoneDist } from '../../core/map/zonegeo';
import { clamp } from '../../core/math';
import { GEO_VERSION, isRealm } from '../../core/state/city';
import { leaveGround } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { MONSTERS } from '../../core/tables/monsters';
import { riseAnew } from '../../core/tables/moon';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { eliteEase } from '../hunt/spawn';

/** Fits the monsters and hunting grounds of an older save into the land as it is today. */

// Monsters

/** Spreads ids evenly over a zone's width, the same way on every device. */
const GOLDEN = 0.618034;
const idShare = ({ id }: Monster): number => (id * GOLDEN) % 1;
const levelShare = ({ level }: Monster, { minL, maxL }: Zone): number =>
  clamp((level - minL) / Math.max(1, maxL - minL), 0, 1);
const inside = (zone: Zone, [x, z]: Point): boolean => zoneDist(zone, x, z) <= -1;

function settle(monster: Monster, [x, z]: Point): void {
  monster.x = monster.hx = monster.tx = x;
  monster.z = monster.hz = monster.tz = z;
}

/** The stronger, the farther out; bosses in the middle. */
function beltPlace(zone: Zone, monster: Monster): Point {
  const depth = monster.boss ? 0.6 : 0.02 + 0.96 * levelShare(monster, zone);
  const side = 2 * idShare(monster) - 1;
  let place = sectorPoint(zone, depth, side);
  for (let k = 1; k <= 7 && !inside(zone, place); k++) place = sectorPoint(zone, depth, side + 0.09 * k);
  return place;
}

function sectorPlace(zone: Zone, monster: Monster): Point {
  if (monster.boss) return sectorPoint(zone, 0.78, 0);
  return sectorPoint(zone, 0.06 + 0.86 * levelShare(monster, zone), 1.7 * idShare(monster) - 0.85);
}

/** The nearest place of its zone at the same distance from the city. */
function aroundCity(zone: Zone, { x, z }: Monster): Point | undefined {
  const radius = Math.sqrt(x * x + z * z);
  const start = Math.atan2(z, x);
  for (let k = 1; k <= 39; k++) {
    const angle = start + (k % 2 ? 1 : -1) * Math.ceil(k / 2) * 0.05;
    const place: Point = [radius * Math.cos(angle), radius * Math.sin(angle)];
    if (inside(zone, place)) return place;
  }
  return undefined;
}

/** Moves a point toward or away from the city until it lies between the zone's near and far end. */
function pullIn(zone: Zone, x: number, z: number): Point {
  const radius = Math.sqrt(x * x + z * z);
  if (radius <= 1) return [x, z];
  const angle = Math.atan2(z, x);
  let near = beltRadius(zone.belt ?? 0, angle);
  let far = beltOuter(zone, angle);
  if (zone.belt === undefined) {
    const slant = Math.cos(angle - (zone.angle * Math.PI) / 180);
    if (slant <= 0) return [x, z];
    near = zone.near / slant;
    far = zone.far / slant;
  }
  const pull = clamp(radius, near + 1, far - 1) / radius;
  return [x * pull, z * pull];
}

function pullMonsterIn(zone: Zone, monster: Monster): void {
  [monster.x, monster.z] = pullIn(zone, monster.x, monster.z);
  [monster.hx, monster.hz] = pullIn(zone, monster.hx, monster.hz);
  [monster.tx, monster.tz] = pullIn(zone, monster.tx, monster.tz);
}

/** Home zones whose ends have moved. */
const isReshaped = (zone: Zone, realm: boolean): boolean => zone.belt !== undefined || (!realm && zone.id <= 1);

/** The seventh home ground has become easier since: its creatures lose the health that they wouldn't have today. */
const EASED_GROUND = 7;

function ease(city: City, zone: Zone, monster: Monster): void {
  if (monster.el || !(monster.boss || zone.monsters.includes(monster.type))) return;
  const factor = zoneHpFactor(city, zone.id);
  monster.hp *= factor;
  monster.maxHp *= factor;
  if (monster.zh !== undefined) monster.zh *= factor;
}

/** Nobody could fell what has stood there since: it makes room for those of today. */
function clearOutgrown(city: City): void {
  const moon = city.zones.findIndex((zone) => zone.moon);
  if (cityZones(city)[moon]?.hpX) riseAnew(city);
  const isMini = ({ type, zone }: Monster): boolean =>
    cityZones(city)[zone]?.mini?.type === type && zoneHpFactor(city, zone) < 1;
  city.monsters = city.monsters.filter((monster) => !(monster.el && eliteEase(city, monster.zone)) && !isMini(monster));
}

/** Each change of the land since the save was written moves the monsters that it concerns. */
export function placeMonsters(city: City): void {
  const was = city.geoV ?? 1;
  city.geoV = GEO_VERSION;
  if (was >= GEO_VERSION) return;
  const realm = isRealm(city);
  clearOutgrown(city);
  const zones = cityZones(city);
  for (const monster of city.monsters) {
    const zone = zones[monster.zone];
    if (!zone || monster.type === 'rival') continue;
    if (!realm && was < 7 && zone.id === EASED_GROUND) ease(city, zone, monster);
    const belt = zone.belt !== undefined;
    if (realm && was < 3 && belt) settle(monster, beltPlace(zone, monster));
    if (was < 2 || (!realm && was < 4)) settle(monster, sectorPlace(zone, monster));
    if (realm && was < 5 && belt && !inside(zone, [monster.x, monster.z])) {
      const place = aroundCity(zone, monster);
      if (place) settle(monster, place);
    }
    if (was >= (realm ? 3 : 4) && monster.type !== 'lair' && isReshaped(zone, realm)) pullMonsterIn(zone, monster);
  }
}

// Zones

type IsGone = (zone: number) => boolean;

function bringHome(hero: Hero): void {
  if (hero.state === 'hunting' || hero.state === 'moving') {
    hero.state = 'town';
    [hero.x, hero.z] = polarPoint(120, 100);
  }
  leaveGround(hero);
  hero.goal = { k: 'idle' };
  hero.path = [];
}

/** Nobody hunts, raids or builds a lair any more in zones that are gone or start anew. */
function vacate(city: City, gone: IsGone): void {
  for (const hero of city.heroes) {
    if (gone(hero.zone) || (hero.goal.k === 'zone' && gone(hero.goal.zone ?? -1))) bringHome(hero);
  }
  if (gone(city.lair.zone)) Object.assign(city.lair, { zone: 0, id: -1, grow: 0 });
  if (gone(city.raid.zone)) city.raid.zone = 0;
  if (gone(city.cityEvent?.zone ?? -1)) city.cityEvent = null;
}

const isKnown = ({ type }: Monster): boolean => Object.hasOwn(MONSTERS, type);

function dropLostZones(city: City, count: number): void {
  if (city.zones.length <= count) return;
  for (const { bounty } of city.zones.splice(count)) city.treasury += bounty;
  city.monsters = city.monsters.filter((monster) => monster.zone < count && isKnown(monster));
  vacate(city, (zone) => zone >= count);
}

/** A zone with monsters that no longer exist has changed its whole population: it is discovered anew. */
function resetChangedZones(city: City, fresh: City['zones']): void {
  const changed = new Set<number>();
  for (const monster of city.monsters) if (!isKnown(monster)) changed.add(monster.zone);
  if (!changed.size) return;
  city.monsters = city.monsters.filter(
    (monster) => isKnown(monster) && !(monster.zone >= 0 && changed.has(monster.zone)),
  );
  city.zones = city.zones.map((zone, i) => {
    if (!changed.has(i)) return zone;
    city.treasury += zone.bounty;
    return fresh[i] ?? zone;
  });
  vacate(city, (zone) => zone >= 0 && changed.has(zone));
}

export function matchZones(city: City): void {
  const { zones: fresh } = newCity(0, isRealm(city) ? 1 : 0);
  city.zones.push(...fresh.slice(city.zones.length));
  dropLostZones(city, fresh.length);
  resetChangedZones(city, fresh);
}
