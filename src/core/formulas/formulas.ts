import { clamp } from '../math';
import { buildingLevel, editionOf, hallLevel, holdLevels, isRealm } from '../state/city';
import type { BuildingId } from '../tables/buildings';
import { classSchool, PROMO_POWER, type School } from '../tables/classes';
import { buffActive, DRUM_BONUS } from '../tables/goods';
import { ARTIFACT_BY_ID, LEGEND_BY_ID } from '../tables/materials';
import { MONSTERS } from '../tables/monsters';
import { relicBonus, relicLevel } from '../tables/relics';
import { SKIN_BY_ID, type SkinTier, skinTierOf } from '../tables/skins';
import {
  ANVIL_PLUS_BONUS,
  BUILDING_VARIANTS,
  bastionGuard,
  bastionHpBonus,
  drillFactor,
  guestSpend,
  guildFocusBonus,
  monumentAtkBonus,
  monumentFame,
  RUNE_BONUS,
  RUNES_MAX,
  STAT_POINT_BONUS,
  smithMastery,
  tavernFame,
  templeHpBonus,
  WAR_EDICT_ATK,
  warhallBonus,
} from '../tables/tuning';
import { PROJECT_BY_ID, type ProjectId, wonderBonus } from '../tables/wonders';
import type { City, EdictId } from '../types/city';
import type { Hero } from '../types/hero';
import { classBonusFactor, relicSetFactor } from './collection';

/** Factors and curves that rules all over the game share. None draws or changes anything. */

// Levels

/** A New Realm record can't see the home city that holds it; whoever loads or founds one tells us. */
const homeOfRealm = new WeakMap<City, City>();

export function linkRealm(root: City): void {
  if (root.realm) homeOfRealm.set(root.realm, root);
}

/** The home city of a realm city, else the city itself. */
export const rootOf = (city: City): City => homeOfRealm.get(city) ?? city;

/** A copy on which something is tried. It knows its home city, too: else a New Realm would lack what that hands down to it. */
export function altered(city: City, change: Partial<City>): City {
  const copy = { ...city, ...change };
  const home = homeOfRealm.get(city);
  if (home) homeOfRealm.set(copy, home);
  return copy;
}

/** What the home city's building hands down to its namesake in the New Realm. */
export function inheritLevel(city: City, kind: BuildingId): number {
  if (!isRealm(city) || !BUILDING_VARIANTS[kind]?.inherit) return 0;
  const root = rootOf(city);
  return root === city ? 0 : buildingLevel(root, kind);
}

/** The level that a building serves heroes with. */
export function effLevel(city: City, kind: BuildingId): number {
  const own = buildingLevel(city, kind);
  return own > 0 ? Math.max(own, inheritLevel(city, kind)) : 0;
}

/** Levels that count for the New Realm's extra bonus of a building. */
export function variantLevel(city: City, kind: BuildingId): number {
  return isRealm(city) && BUILDING_VARIANTS[kind] ? buildingLevel(city, kind) : 0;
}

/** What that bonus is worth by now. */
export const variantBonus = (city: City, kind: BuildingId): number =>
  variantLevel(city, kind) * (BUILDING_VARIANTS[kind]?.per ?? 0);

export const projectBLevel = (city: City, id: ProjectId): number => city.projB[id] ?? 0;
export const projectALevel = (city: City, id: ProjectId): number => (city.projects[id] ?? 0) - projectBLevel(city, id);
/** The share that a branch of a project has added by now. */
export const projectBonus = (city: City, id: ProjectId, branch: 'a' | 'b'): number =>
  (branch === 'a' ? projectALevel : projectBLevel)(city, id) * (PROJECT_BY_ID[id]?.[branch].per ?? 0);

export const edictActive = (city: City, id: EdictId): boolean => (city.edicts[id]?.until ?? 0) > city.time;

export function cityFame(city: City): number {
  const buildings = tavernFame(effLevel(city, 'tavern')) + monumentFame(effLevel(city, 'monument'));
  return Math.round(city.fameBonus + buildings + 12 * relicLevel(city, 'banner'));
}

/** The lord's own name: that of his old city, and all that his New Realm has won. */
export const lordFame = (root: City): number => cityFame(root) + (root.realm?.fameBonus ?? 0);

// What a hero has of his own

export const runeMul = (hero: Hero): number => 1 + RUNE_BONUS * Math.min(RUNES_MAX, hero.rune ?? 0);
export const drillMul = (hero: Hero): number => drillFactor(hero.drill ?? 0, hero.drillK ?? 0);
export const plusMul = (hero: Hero): number => 1 + ANVIL_PLUS_BONUS * (hero.weapon >= 9 ? 2 : 1) * (hero.plus ?? 0);
const rankMul = (hero: Hero): number => PROMO_POWER[hero.rank ?? 0] ?? 1;

export const TITAN_STEP = 0.02;
export const TITAN_MAX = 10;
const titanMul = (hero: Hero): number => 1 + TITAN_STEP * Math.min(TITAN_MAX, hero.titan ?? 0);

/** Ancient item, legendary item and titan gear together. */
export function itemAtkMul(hero: Hero): number {
  const ancient = hero.art ? (ARTIFACT_BY_ID[hero.art]?.atk ?? 0) : 0;
  const legend = hero.leg ? (LEGEND_BY_ID[hero.leg]?.atk ?? 0) : 0;
  return (1 + ancient) * (1 + legend) * titanMul(hero);
}

export function itemHpMul(hero: Hero): number {
  const ancient = hero.art ? (ARTIFACT_BY_ID[hero.art]?.hp ?? 0) : 0;
  const legend = hero.leg ? (LEGEND_BY_ID[hero.leg]?.hp ?? 0) : 0;
  return (1 + ancient) * (1 + legend) * titanMul(hero);
}

/** The bonuses of the skin a hero wears; another class's skin gives none. */
export function heroSkinTier(hero: Hero): SkinTier | null {
  return hero.skin && SKIN_BY_ID[hero.skin]?.cls === hero.cls ? skinTierOf(hero.skin) : null;
}

export function ownAtkMul(hero: Hero): number {
  const skin = 1 + (heroSkinTier(hero)?.atk ?? 0);
  const strength = 1 + STAT_POINT_BONUS * (hero.fs ?? 0);
  return rankMul(hero) * runeMul(hero) * drillMul(hero) * plusMul(hero) * strength * skin * itemAtkMul(hero);
}

export function ownHpMul(hero: Hero): number {
  const skin = 1 + (heroSkinTier(hero)?.hp ?? 0);
  const endurance = 1 + STAT_POINT_BONUS * (hero.fe ?? 0);
  return rankMul(hero) * runeMul(hero) * drillMul(hero) * endurance * skin * itemHpMul(hero);
}

// What his city gives him

interface CityFactors {
  readonly hp: number;
  readonly atk: number;
  /** Share of a strike that gets through. */
  readonly taken: number;
  readonly speed: number;
  /** The guild's discipline, and what it is worth to its heroes. */
  readonly focus: School | null;
  readonly focusMul: number;
}

/** What a Call to Arms and a War Drum add to all attacks: they are over after some minutes. */
export const briefHelp = (city: City): number =>
  (edictActive(city, 'war') ? 1 + WAR_EDICT_ATK : 1) * (buffActive(city, 'drum') ? 1 + DRUM_BONUS : 1);

function workOutFactors(city: City): CityFactors {
  const root = rootOf(city);
  const badges = classBonusFactor(city);
  const drill = 1 + projectBonus(city, 'drill', 'a');
  const guild = effLevel(city, 'guild');
  const greatTrophies = (1 + relicBonus(city, 'scythe')) * (1 + relicBonus(city, 'phylactery'));
  return {
    hp:
      (1 + templeHpBonus(effLevel(city, 'temple'))) *
      (1 + relicBonus(city, 'chalice')) *
      (1 + relicBonus(city, 'heart')) *
      greatTrophies *
      drill *
      (1 + projectBonus(city, 'library', 'b')) *
      (1 + smithMastery(effLevel(city, 'armorer'))) *
      (1 + bastionHpBonus(buildingLevel(city, 'bastion'))) *
      (1 + variantBonus(city, 'temple')) *
      badges *
      relicSetFactor(city, 'hp') *
      wonderBonus(root, 'colossus'),
    atk:
      briefHelp(city) *
      (1 + monumentAtkBonus(effLevel(city, 'monument'))) *
      (1 + relicBonus(city, 'fang')) *
      (1 + relicBonus(city, 'wyrm')) *
      greatTrophies *
      drill *
      (1 + projectBonus(city, 'drill', 'b')) *
      (1 + smithMastery(effLevel(city, 'blacksmith'))) *
      (1 + warhallBonus(buildingLevel(city, 'warhall'))) *
      (1 + variantBonus(city, 'blacksmith')) *
      (1 + variantBonus(city, 'guild')) *
      badges *
      relicSetFactor(city, 'atk') *
      wonderBonus(root, 'spire'),
    speed: (1 + relicBonus(city, 'boots')) * (1 + projectBonus(city, 'roads', 'a')),
    taken: (1 - variantBonus(city, 'armorer')) * (1 - bastionGuard(buildingLevel(city, 'bastion'))),
    focus: guild > 0 ? guildFocus(city) : null,
    focusMul: 1 + guildFocusBonus(guild),
  };
}

let heldCity: City | null = null;
let held: CityFactors | null = null;

interface KnownFactors {
  factors: CityFactors;
  edition: number;
  /** When the next edict or drum falls silent. */
  until: number;
}
const knownFactors = new WeakMap<City, KnownFactors>();

function factorsEnd(city: City): number {
  const ends = [city.edicts['war']?.until ?? 0, city.buffs?.['drum'] ?? 0].filter((end) => end > city.time);
  return Math.min(Number.POSITIVE_INFINITY, ...ends);
}

/**
 * Until the release, the city's factors aren't worked out again for each of its heroes, nor in the next step when nothing
 * has changed. They are those of the step's beginning, so that a city goes on the same way after a load.
 */
export function holdCityFactors(city: City): void {
  holdLevels(city);
  heldCity = city;
  const known = knownFactors.get(city);
  if (known && known.edition === editionOf() && city.time < known.until) {
    held = known.factors;
    return;
  }
  held = workOutFactors(city);
  knownFactors.set(city, { factors: held, edition: editionOf(), until: factorsEnd(city) });
}

export function releaseCityFactors(): void {
  heldCity = null;
  held = null;
  holdLevels(null);
}

const factorsOf = (city: City): CityFactors => (city === heldCity && held ? held : workOutFactors(city));

/** The discipline that the city's guild favours. */
export function guildFocus(city: City): School {
  for (const plot of city.plots) {
    if (plot.type === 'guild' && (plot.focus === 'ranged' || plot.focus === 'magic')) return plot.focus;
  }
  return 'melee';
}

const focusFactor = (factors: CityFactors, hero: Hero): number =>
  factors.focus && classSchool(hero.cls) === factors.focus ? factors.focusMul : 1;

export function cityHpMul(city: City, hero: Hero): number {
  const factors = factorsOf(city);
  return factors.hp * focusFactor(factors, hero);
}

/** Good boots and good roads. */
export const citySpeedMul = (city: City): number => factorsOf(city).speed;

export function cityAtkMul(city: City, hero: Hero): number {
  const factors = factorsOf(city);
  return factors.atk * focusFactor(factors, hero);
}

/** What his armour and his city let through of a strike on the hero; lower is better. */
export const heroWardMul = (city: City, hero: Hero): number =>
  factorsOf(city).taken * (1 - (heroSkinTier(hero)?.def ?? 0));

/** The same out on the land, where skills ward him for a while. */
export function heroHitTakenMul(city: City, hero: Hero): number {
  const guard = (hero.gU ?? 0) > city.time ? (hero.gF ?? 1) : 1;
  return heroWardMul(city, hero) * guard;
}

// How strong he is

// Monsters

/**
 * What the monsters of the home land and of the New Realm have beyond the curves of their level. Everything costs a
 * fortune in the New Realm, so its prey is richer.
 */
const LANDS = [
  { hp: 1, hit: 1, gold: 1 },
  { hp: 1, hit: 1, gold: 1.6 },
] as const;
const landOf = (city: City) => LANDS[isRealm(city) ? 1 : 0];
export const cityHpFactor = (city: City): number => landOf(city).hp;
export const killGoldCityMul = (city: City): number => landOf(city).gold;
export const monsterHitCityMul = (city: City): number => landOf(city).hit;

/**
 * What a zone does to the health of all that appears there. A zone's `hpX` is not in it: the kinds that live there have it
 * in their own health, and strangers, as the moon's creatures, have to be slain by the same heroes. At their full health
 * the giants of the Highlands, the home land's sixth, and all that lives on Bonebreaker Peaks, its seventh, fall so slowly
 * that heroes who go there earn less than on poorer grounds.
 */
const HOME_GROUND_HP: Readonly<Record<number, number>> = { 6: 0.4, 7: 0.12 };
export const zoneHpFactor = (city: City, zone: number): number => (isRealm(city) ? 1 : (HOME_GROUND_HP[zone] ?? 1));

/** Health and strikes while the Crimson Moon stands over a zone. */
export const MOON_HP = 1.6;
export const MOON_HIT = 1.4;

/** Growth of health and strikes with each tension level of a zone shared with other lords. */
export const SHARED_GROWTH = { step: 1.6, hit: 1.4 } as const;

/** Gold of one kill before any bonus. Prices rise faster than that: the best gear of a city is days of hunting. */
export const killGoldRef = (type: string, level: number): number =>
  (MONSTERS[type]?.loot ?? 1) * (9 + 0.00002 * level ** 3.2);

/** Experience of one kill; a boss teaches less than his gold would say. */
export const monsterXp = (type: string, level: number): number =>
  (MONSTERS[type]?.loot ?? 1) ** 0.8 * (5 + 1.5 * level ** 1.25);

/** Kills of his own level that a hero needs: a handful at first, a day's hunt at the gates of the New Realm. */
const killsToNext = (level: number): number => 4 + 2.3 * level ** 1.65;
/** The same number, as a factor, at home and in the New Realm. */
const LEVEL_PACE = [1, 0.4] as const;

export function xpToNext(level: number, realm = false): number {
  return Math.round(killsToNext(level) * monsterXp('blob', level) * LEVEL_PACE[realm ? 1 : 0]);
}

/** How much a hero still learns from prey of that level: all of it up to five levels below his own. */
export function xpLevelFactor(heroLevel: number, monsterLevel: number): number {
  const share = (monsterLevel + 5) / Math.max(1, heroLevel);
  return clamp(share * share, 0.05, 1);
}

// Money

export const KILLS_A_MINUTE = 4;

/** What a city's heroes, and its guests when they count, can be expected to spend in a minute. */
export function serviceIncomeRef(city: City, withGuests = true): number {
  let gold = 0;
  for (const hero of city.heroes) {
    if (hero.state !== 'gone') gold += KILLS_A_MINUTE * killGoldRef('blob', Math.max(1, hero.level));
  }
  gold *= killGoldCityMul(city);
  const guests = withGuests ? (city.guests?.list.length ?? 0) : 0;
  return Math.max(20 * Math.max(1, hallLevel(city)), gold + guests * guestSpend(buildingLevel(city, 'motel')));
}
