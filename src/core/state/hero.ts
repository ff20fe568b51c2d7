import {
  cityAtkMul,
  cityHpMul,
  citySpeedMul,
  guildFocus,
  ownAtkMul,
  ownHpMul,
  projectALevel,
  projectBLevel,
} from '../formulas/formulas';
import { rand, randPick } from '../rand';
import { said } from '../said';
import {
  BASE_CLASSES,
  classSchool,
  heroClass,
  LODGE_CLASSES,
  ROCKET_CHANCE,
  type School,
  TRAIT_KEYS,
} from '../tables/classes';
import { firstName, heroName } from '../tables/names';
import { ARMOR_TIER_MUL, guildFocusChance, MECH_MARK_MUL, TRAINING_BONUS, WEAPON_TIER_MUL } from '../tables/tuning';
import { WALLS } from '../tables/zones';
import type { City } from '../types/city';
import type { Hero, HeroTrait } from '../types/hero';
import { buildingLevel } from './city';
import { heroNote } from './log';
import { heroRecord } from './records';

/** How a hero comes to be, and what he is worth in a fight. */

/** Metres a second for a class `speed` of 1. */
const HERO_SPEED = 1;

const LODGE_CHANCE = 0.15;
const NORMAL_CHANCE = 0.4;

function drawClass(city: City): string {
  const guild = buildingLevel(city, 'guild');
  let candidates = BASE_CLASSES;
  if (guild > 0 && rand(city) < guildFocusChance(guild)) {
    const focus = guildFocus(city);
    candidates = BASE_CLASSES.filter((cls) => classSchool(cls.id) === focus);
  }
  const { id } = randPick(city, candidates);
  if (city.col.rocket && rand(city) < ROCKET_CHANCE) return 'rocket';
  if (buildingLevel(city, 'lodge') > 0 && rand(city) < LODGE_CHANCE) return randPick(city, LODGE_CLASSES).id;
  return id;
}

function drawTrait(city: City): HeroTrait {
  return rand(city) < NORMAL_CHANCE ? 'normal' : randPick(city, TRAIT_KEYS);
}

/** Tier of the gear a newcomer brings; armour of the first tier comes a level later. */
const newcomerTier = (level: number, first: number): number =>
  level >= 30 ? 3 : level >= 14 ? 2 : level >= first ? 1 : 0;

/** How everybody arrives: idle in town, with nothing done yet. */
export const justArrived = (city: City) =>
  ({
    x: 0,
    z: 0,
    face: 0,
    path: [],
    state: 'town',
    goal: { k: 'idle' },
    zone: -1,
    target: -1,
    bag: 0,
    tripKills: 0,
    tripTime: 0,
    timer: 0,
    atkCd: 0,
    unhappyTime: 0,
    funTime: 0,
    griefTime: 0,
    kills: 0,
    deaths: 0,
    bossKills: 0,
    earned: 0,
    taxPaid: 0,
    spent: 0,
    arenaWins: 0,
    joined: city.time,
  }) satisfies Partial<Hero>;

/** Makes a hero; the caller gives him a place and adds him to the city. */
export function newHero(city: City, level: number, cls = drawClass(city), trait = drawTrait(city)): Hero {
  const used = new Set<string>();
  for (const other of city.heroes) if (other.state !== 'gone') used.add(firstName(other.name)).add(other.name);
  const hero = heroRecord({
    id: city.nextId++,
    name: heroName(() => rand(city), used),
    cls,
    trait,
    level,
    xp: 0,
    hp: 0,
    gold: Math.round(25 + 15 * level),
    weapon: newcomerTier(level, 5),
    armor: newcomerTier(level, 6),
    potions: 0,
    training: 0,
    ...justArrived(city),
    happiness: trait === 'loyal' ? 70 : 60,
    story: [],
  });
  hero.hp = heroMaxHp(city, hero);
  heroNote(city, hero, city.time < 1 ? said('game.state.founderNote') : said('game.state.arrivedNote', { level }));
  return hero;
}

/** A hero who has not left the city, the fallen included. */
export const presentHero = (city: City, id: unknown): Hero | undefined =>
  city.heroes.find((hero) => hero.id === id && hero.state !== 'gone');

/** He has set out to hunt there, and hasn't arrived. */
export const walksTo = ({ state, goal }: Hero, zone: number): boolean =>
  state === 'moving' && goal.k === 'zone' && goal.zone === zone;
/** He hunts there, or is on his way. */
export const huntsAt = (hero: Hero, zone: number): boolean =>
  hero.state === 'hunting' ? hero.zone === zone : walksTo(hero, zone);

/** He hunts nowhere any more, and nobody. */
export function leaveGround(hero: Hero): void {
  hero.zone = WALLS;
  hero.target = -1;
}

export function backToTown(hero: Hero): void {
  hero.state = 'town';
  hero.goal = { k: 'idle' };
}

export function heroMaxHp(city: City, hero: Hero): number {
  return (
    100 *
    (heroClass(hero)?.hp ?? 1) *
    (1 + 0.18 * (hero.level - 1)) *
    (ARMOR_TIER_MUL[hero.armor] ?? 1) *
    (1 + TRAINING_BONUS * hero.training) *
    cityHpMul(city, hero) *
    ownHpMul(hero)
  );
}

export function heroAtk(city: City, hero: Hero): number {
  return (
    10 *
    (heroClass(hero)?.atk ?? 1) *
    (1 + 0.15 * (hero.level - 1)) *
    (WEAPON_TIER_MUL[hero.weapon] ?? 1) *
    (1 + TRAINING_BONUS * hero.training) *
    cityAtkMul(city, hero) *
    ownAtkMul(hero) *
    mechAtk(city, hero)
  );
}

/** What a working mech adds to its hero's attack; divide by it for a hero on foot. */
export function mechAtk(_city: City, hero: Hero): number {
  return hero.mech && !hero.mech.w ? (MECH_MARK_MUL[hero.mech.mk] ?? 1) : 1;
}

function tiredness(hero: Hero): number {
  const stamina = hero.st ?? 100;
  return stamina < 30 ? 0.9 : stamina < 50 ? 0.97 : 1;
}

export function heroSpeed(city: City, hero: Hero, tired = tiredness(hero)): number {
  return HERO_SPEED * (heroClass(hero)?.speed ?? 4.2) * citySpeedMul(city) * tired;
}

interface ServiceLevels {
  temple: number;
  monument: number;
  blacksmith: number;
  armorer: number;
  inn: number;
  alchemist: number;
  market: number;
  tavern: number;
  academy: number;
  bank: number;
  guild: number;
  focus: School;
  drill: number;
  drillB: number;
}

/** Ready for whoever tells what a city offers its heroes: the levels by which they decide what to do in town. */
export function heroServiceLevels(city: City): ServiceLevels {
  return {
    temple: buildingLevel(city, 'temple'),
    monument: buildingLevel(city, 'monument'),
    blacksmith: buildingLevel(city, 'blacksmith'),
    armorer: buildingLevel(city, 'armorer'),
    inn: buildingLevel(city, 'inn'),
    alchemist: buildingLevel(city, 'alchemist'),
    market: buildingLevel(city, 'market'),
    tavern: buildingLevel(city, 'tavern'),
    academy: buildingLevel(city, 'academy'),
    bank: buildingLevel(city, 'bank'),
    guild: buildingLevel(city, 'guild'),
    focus: guildFocus(city),
    drill: projectALevel(city, 'drill'),
    drillB: projectBLevel(city, 'drill'),
  };
}
