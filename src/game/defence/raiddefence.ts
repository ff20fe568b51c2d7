import { cityMods } from '../../core/formulas/citymods';
import { altered, heroWardMul } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { evenIncome, lastingIncome, steadyIncome } from '../../core/formulas/income';
import { wallMaxHp, wallRaidDefense, wallRecord } from '../../core/formulas/wall';
import { NUM_LOCALE } from '../../core/i18n';
import { clamp, percent } from '../../core/math';
import { mulberry32 } from '../../core/rand';
import { listed, said, thingWords, type Words, words } from '../../core/said';
import { hallLevel, isRealm } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { GOODS } from '../../core/tables/goods';
import { MATERIALS } from '../../core/tables/materials';
import { firstName } from '../../core/tables/names';
import { isTowerType, TOWER_SHOT_CD, type TowerType } from '../../core/tables/tuning';
import { HORDE_LINE } from '../../core/tables/zones';
import type { Fighter, TimelineEntry } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { SIEGE_ENGINES } from '../battles/moves';
import { eachDamage, movesBySide } from '../battles/replay';
import { fieldPower } from '../battles/resolve';
import { heroBattleSnapshot, strengthened } from '../battles/snapshot';
import { type BattleMove, type EngineEffect, twoTeamBattle } from '../battles/twoteam';
import { heroDied } from '../heroes/death';
import { gatePoint } from '../heroes/roster';
import { insideWalls } from '../land/obstacles';
import { towerSign } from '../online/foes';
import {
  type AttackTactic,
  DEFAULT_MOVES,
  DEFENCE_BEATS,
  type DefenceTactic,
  type EngineLevel,
  heedsBell,
  isRaidTarget,
  moveFee,
  moveSlots,
  payMoves,
  type RaidPart,
  RICH_MUL,
  TACTIC_EDGE,
  WAR_TACTIC_BEATS,
} from '../online/war';
import type { Loot } from '../orders/args';
import { bookIncome } from '../town/purse';
import { lordCalls, musterOn } from './muster';
import { guards, towerAttack, towerCrew, towerHealth, usualHero, watchCount, watchStats } from './watch';

/** A raid reaches the city: who stands against it, how it ends, and what it costs. */

interface PartDefence {
  /** Shares that raiders carry off: of the treasury, of the finds, and of the boss materials. */
  readonly gold: number;
  readonly goods: number;
  readonly mats: number;
  /** Factors of the number of guards, and of the strength of towers. */
  readonly guards: number;
  readonly towers: number;
}
const PARTS: Readonly<Record<RaidPart, PartDefence>> = {
  treasury: { gold: 0.15, goods: 0, mats: 0, guards: 1.5, towers: 1 },
  bazaar: { gold: 0.06, goods: 0.2, mats: 0, guards: 1, towers: 0.75 },
  store: { gold: 0, goods: 0.3, mats: 0.3, guards: 0.5, towers: 0.5 },
};

/** What raiders take of a part, as its text tells it: percents, and hours of income at most. */
export const partFigures = (part: string): { gold: number; goods: number; h: string } => {
  const { gold, goods } = PARTS[isRaidTarget(part) ? part : 'treasury'];
  const hours = ((LOOT_INCOME_MINUTES / 60) * gold) / PARTS.treasury.gold;
  return {
    gold: percent(gold),
    goods: percent(goods),
    h: hours.toLocaleString(NUM_LOCALE, { maximumFractionDigits: 1 }),
  };
};

// The defenders

/** Guards are at least this good beside the city's heroes; so are towers, with each level more. */
const DEFENCE_SHARE = 0.45;
const towerShare = (level: number): number => 0.25 + 0.05 * level;
/** The New Realm's weapons are built for this. */
const WEAPON_MUL = 1.25;
const WEAPON_ATTACK: Readonly<Record<TowerType, number>> = {
  ballista: 1.2,
  flametower: 0.8,
  frosttower: 0.9,
  catapult: 1.8,
  missile: 1.5,
};

interface RaidDefence {
  list: Fighter[];
  /** How many of each stand in the list, in this order. */
  home: number;
  help: number;
  watch: number;
  towers: number;
  defs: number;
}

function towers(city: City, part: RaidPart, weapons: boolean): Fighter[] {
  const watch = watchStats(city, DEFENCE_SHARE);
  const strength = PARTS[part].towers * (weapons ? WEAPON_MUL : 1);
  const list: Fighter[] = [];
  for (const { type, level } of city.plots) {
    if (!type || level < 1 || (weapons ? !isTowerType(type) : type !== 'tower')) continue;
    const hp = Math.max(watch.hp * towerHealth(level), watch.heroHp * towerShare(level)) * strength;
    const atk = Math.max(watch.atk * towerAttack(level), watch.heroAtk * towerShare(level)) * strength;
    const n = list.length + 1;
    if (isTowerType(type)) {
      list.push(towerCrew(towerSign(type, n), watch.level, hp, atk * WEAPON_ATTACK[type], TOWER_SHOT_CD[type]));
    } else list.push(towerCrew(towerSign('tower', n), watch.level, hp, atk));
  }
  return list;
}

/** Whoever has set out against another lord defends nothing here, even before he is through the gate. */
const livesHere = ({ state, goal }: Hero): boolean =>
  state !== 'dead' && state !== 'gone' && state !== 'away' && goal.k !== 'raid';
const homeShare = (city: City, bonus: number): number =>
  Math.max(-0.5, bonus + wallRaidDefense(city) + cityMods(city).def);
/** So many are left to defend the city while some are out. */
export const leftBehind = ({ heroes }: City, out: ReadonlySet<number>): number =>
  heroes.filter((hero) => livesHere(hero) && !out.has(hero.id)).length;
/** Whoever fights monsters right before the wall is there for raiders, too. */
const isHome = (hero: Hero): boolean => {
  // Whoever is struck on his way there hunts on elsewhere, and his goal stays.
  const zone = hero.state === 'hunting' ? hero.zone : hero.goal.zone;
  return livesHere(hero) && (insideWalls(hero.x, hero.z) || hero.goal.k === 'defend' || zone === HORDE_LINE);
};

/** So few are always up in time, and so many where they have been called to the wall. */
const WATCHFUL = 4;
const CALLED = 6;
/** One lord's largest party; the host of several is heard from afar. */
const BAND = 12;
/** How many usual heroes one of the city's is worth on average. */
function worthOfOne(city: City): number {
  const heroes = city.heroes.filter(({ state }) => state !== 'gone');
  const power = (hero: Hero): number => heroPower(city, hero);
  const usual = usualHero(heroes, power);
  return usual > 0 ? heroes.reduce((sum, hero) => sum + power(hero), 0) / heroes.length / usual : 1;
}

/**
 * So many defenders wake in time at most. The number grows with that of the raiders, not with that of the heroes at home. Of weak heroes
 * more wake, beside the strong and not in their place: so nobody who moves in makes the city weaker.
 */
const wokenBy = (city: City, raiders: number): number => (raiders * Math.max(1, raiders / BAND)) / worthOfOne(city);

/** Raiders are gone before a whole city is up: the more are at home, the more meet them. */
const roused = (home: number, woken: number, called: boolean): number =>
  Math.min(home, Math.max(called ? CALLED : WATCHFUL, home / (1 + home / woken)));

/** So many would meet them if all who live here had been called in time. */
const calledUp = (city: City, raiders: number): number =>
  Math.round(roused(city.heroes.filter(livesHere).length, wokenBy(city, raiders), true));

/** So many of the strongest come at their lord's call: with more an equal's largest party would have no chance. */
const STRONGEST = 4;

/** Those whom a call to the wall brings first: the strongest as every list of heroes shows it, however they are just now. */
export function strongest(city: City, heroes: readonly Hero[] = city.heroes.filter(livesHere)): Hero[] {
  const ranked = heroes.map((hero) => ({ hero, power: heroPower(city, hero) }));
  ranked.sort((a, b) => b.power - a.power);
  return ranked.slice(0, STRONGEST).map(({ hero }) => hero);
}

/**
 * The heroes who meet so many raiders: those at home who are nearest to the gate, and before them the strongest where their lord has
 * called them to the wall. The bell rings for all alike.
 */
export function defenders(city: City, raiders: number, byCall = lordCalls(city)): Hero[] {
  const home = city.heroes.filter(isHome);
  const [x, z] = gatePoint;
  const way = (hero: Hero): number => (hero.x - x) ** 2 + (hero.z - z) ** 2;
  const best = byCall ? strongest(city, home) : [];
  const near = home.filter((hero) => !best.includes(hero)).sort((a, b) => way(a) - way(b));
  return [...best, ...near].slice(0, Math.round(roused(home.length, wokenBy(city, raiders), musterOn(city))));
}

const guardsOf = (city: City, part: RaidPart): Fighter[] =>
  guards(watchCount(hallLevel(city)) * PARTS[part].guards, watchStats(city, DEFENCE_SHARE));

/** Everybody who defends a part of the city: its heroes who are at home, or others; the bonus counts for all. */
export function raidDefence(
  city: City,
  part: RaidPart,
  helpers: readonly Fighter[],
  bonus: number,
  heroes = city.heroes.filter(isHome),
): RaidDefence {
  const groups = [
    heroes.map((hero) => heroBattleSnapshot(city, hero)),
    helpers,
    guardsOf(city, part),
    towers(city, part, false),
    towers(city, part, true),
  ] as const;
  const [home, help, watch, crews, defs] = groups.map((group) => group.length) as [
    number,
    number,
    number,
    number,
    number,
  ];
  return { list: strengthened(groups.flat(), homeShare(city, bonus)), home, help, watch, towers: crews, defs };
}

/** Of the heroes whose lord plays mostly at least such a share is at home, and at most: they come and go. */
const USUALLY_HOME = [0.05, 0.7] as const;
const MOSTLY_HOME = (USUALLY_HOME[0] + USUALLY_HOME[1]) / 2;
/** Seldom fewer of them are there when raiders come. */
const SELDOM_FEWER = 0.08;
/** Whoever comes alone meets all who are at home: seldom less than the first share of those who live here, or more than the last. */
export const ALL_AT_HOME = [SELDOM_FEWER, USUALLY_HOME[1]] as const;

/**
 * Power of the guards, and of as many heroes as usually meet so many raiders: what the lord has built, and his call to the wall,
 * don't count.
 */
export function usualTroops(city: City, part: RaidPart, raiders: number): number {
  const usual = roused(MOSTLY_HOME * city.heroes.filter(livesHere).length, wokenBy(city, raiders), false);
  const heroes = defenders(city, raiders, false).map((hero) => heroBattleSnapshot(city, hero));
  return fieldPower(heroes) * Math.min(1, usual / Math.max(1, heroes.length)) + fieldPower(guardsOf(city, part));
}

/** Against how many a city's own lord defends it, and with whom. */
export interface OwnDefence {
  readonly raiders: number;
  /** Power of his guests, and the alliance's part in the defence. */
  readonly guests: number;
  readonly bonus: number;
  /** He has called his heroes to the wall. */
  readonly called: boolean;
  /** The raiders are so near that only heroes who are at home now count, and all of them. */
  readonly late: boolean;
  /** The share that is at home of those whom nobody has called, where it isn't the usual one. */
  readonly home?: number;
}

/** Power that will meet raiders on their way, as the battle will count it: by then most wounds have healed. */
export function ownDefence(city: City, part: RaidPart, against: OwnDefence): number {
  const { raiders, guests, bonus, called, late, home = MOSTLY_HOME } = against;
  const share = homeShare(city, bonus);
  const power = (heroes: readonly Hero[]): number =>
    fieldPower(
      strengthened(
        heroes.map((hero) => heroBattleSnapshot(city, hero, heroMaxHp(city, hero))),
        share,
      ),
    );
  const there = city.heroes.filter(late ? isHome : livesHere);
  const first = called ? strongest(city, there) : [];
  const others = there.filter((hero) => !first.includes(hero));
  const n = roused(called || late ? there.length : home * there.length, wokenBy(city, raiders), called);
  const near = (power(others) * Math.max(0, n - first.length)) / Math.max(1, others.length);
  const built = fieldPower(raidDefence(city, part, [], bonus, []).list);
  return built + (1 + share) * guests + power(first) + near;
}

/** How many come for a city, who comes to its aid, and whether its lord is there. */
export interface RaidAid {
  readonly raiders: number;
  readonly helpers: readonly Fighter[];
  /** The alliance's part in the defence. */
  readonly bonus: number;
  readonly awake: boolean;
  /** Whether all are called to the wall; only the lord himself knows that. */
  readonly called?: boolean;
}

/** Whom a party has to reckon with that sets out now: it is under way for a quarter of an hour, and the bell rings before it. */
export interface RaidOutlook {
  readonly heroes: number;
  /** From how many to how many of them it may be. */
  readonly meet: readonly [few: number, many: number];
  /** All fighters, the heroes among them. */
  readonly count: number;
  readonly power: readonly [few: number, many: number];
  /** What awaits them should the lord, who is there, call his heroes to the wall. */
  readonly call?: number;
  /** The part of allies who stand by him, and how many heroes they have sent. */
  readonly help?: number;
  readonly friends?: number;
}

export function raidOutlook(city: City, part: RaidPart, aid: RaidAid): RaidOutlook {
  const { raiders, helpers, bonus, awake, called } = aid;
  const living = city.heroes.filter(livesHere);
  const { list, home, help } = raidDefence(city, part, helpers, bonus, living);
  const chances = living.map((hero) => (awake || isHome(hero) ? 1 : heedsBell(city, hero)));
  const there = chances.reduce((sum, chance) => sum + chance, 0);
  const mean = (of: (power: number) => number): number =>
    chances.reduce((sum, chance, i) => sum + chance * of(fieldPower(list.slice(i, i + 1))), 0) / Math.max(1, there);
  const good = mean((power) => power);
  const others = fieldPower(list.slice(home));
  // Heroes whose lord plays come and go together, by day and by his call; else nobody knows who will be near the gate.
  const roam = awake && !called;
  const [least, most] = roam ? USUALLY_HOME : [1, 1];
  const rung = !awake && (city.bell || musterOn(city));
  const woken = wokenBy(city, raiders);
  const few = roused(least * there, woken, called ?? rung);
  const many = roused(most * there, woken, called ?? (awake || rung));
  const spread = Math.sqrt(mean((power) => (power - good) ** 2));
  const luck = roam ? 0 : Math.sqrt(many) * spread;
  const heroes = Math.round((few + many) / 2);
  // At his call the strongest of those who can be there come, and whoever is near the gate: those may be weak ones.
  const ready = living.flatMap((hero, i) => ((chances[i] ?? 0) >= 0.5 ? { hero, fighters: list.slice(i, i + 1) } : []));
  const first = strongest(
    city,
    ready.map(({ hero }) => hero),
  );
  const best = ready.flatMap(({ hero, fighters }) => (first.includes(hero) ? fighters : []));
  const rest = ready.flatMap(({ hero, fighters }) => (first.includes(hero) ? [] : fighters));
  const near = Math.max(0, roused(there, woken, true) - STRONGEST);
  const weakest = (near * fieldPower(rest)) / Math.max(1, rest.length) - Math.sqrt(near) * spread;
  const call = Math.round(others + fieldPower(best) + Math.max(0, weakest));
  // Who has fallen is up again by then, and the bell may ring.
  const all = city.heroes.filter((hero) => livesHere(hero) || (hero.state === 'dead' && !hero.lock)).length;
  const meet = [roam ? SELDOM_FEWER * living.length : there, all].map((n, i) =>
    Math.round(roused(n, woken, i > 0 || called === true)),
  ) as [number, number];
  return {
    heroes,
    meet,
    count: list.length - home + heroes,
    power: called ? [call, call] : [Math.round(others + few * good - luck), Math.round(others + many * good + luck)],
    ...(roam && called === undefined && { call }),
    ...(help > 0 && { help: fieldPower(list.slice(home, home + help)), friends: help }),
  };
}

// Siege engines

const danger = ({ atk, cd }: Fighter): number => atk / cd;

/** What the attackers' engines do under their tactic. Those that strike aim at guards and towers, never at heroes. */
function engineEffects(
  engines: readonly EngineLevel[],
  tactic: AttackTactic,
  { list, home, help, watch }: RaidDefence,
): EngineEffect[] {
  const byDanger = (from: number, to: number): number[] =>
    Array.from({ length: to - from }, (_, i) => from + i).sort((a, b) => {
      const [one, other] = [list[a], list[b]];
      return one && other ? danger(other) - danger(one) || a - b : 0;
    });
  const first = home + help;
  const buildings = first + watch;
  const effects: EngineEffect[] = [];
  for (const [k, level] of engines) {
    const engine = SIEGE_ENGINES[k];
    if (!engine || (engine.tac && engine.tac !== tactic)) continue;
    const effect: EngineEffect = { k, fx: engine.fx, v: engine.v(level) };
    if (engine.dur !== undefined) effect.dur = engine.dur;
    if (engine.fx === 'hurt') {
      effect.at = engine.n
        ? [...byDanger(buildings, list.length), ...byDanger(first, buildings)].slice(0, engine.n)
        : byDanger(first, list.length);
    }
    effects.push(effect);
  }
  return effects;
}

// Loot

/** Gold that the bank's vault keeps from raiders, with each of its levels. */
const VAULT_SHARE = 0.05;
export const LOOT_INCOME_MINUTES = 240;

function openGold(city: City, treasury = city.treasury): number {
  let bank = 0;
  for (const { type, level } of city.plots) if (type === 'bank') bank = Math.max(bank, level);
  return Math.max(0, treasury) * (1 - Math.min(0.5, VAULT_SHARE * bank));
}

/** A lord who hoards more than four hours of income draws greedier raiders. */
export const isRichTarget = (city: City): boolean => {
  const income = evenIncome(city);
  return income > 0 && openGold(city) > LOOT_INCOME_MINUTES * income;
};

function shareOf(stock: Readonly<Record<string, number>> | undefined, share: number): Record<string, number> {
  const taken: Record<string, number> = {};
  for (const id in stock) {
    const n = Math.min(stock[id] ?? 0, Math.floor((stock[id] ?? 0) * share));
    if (n > 0) taken[id] = n;
  }
  return taken;
}

/** The gold of which raiders take the share of a part. */
const lootBase = (open: number, income: number): number =>
  Math.min(open, (LOOT_INCOME_MINUTES * income) / PARTS.treasury.gold);

function raidLoot(city: City, part: RaidPart, factor: number, site: number): Loot {
  const { gold, goods, mats } = PARTS[part];
  const base = lootBase(openGold(city), evenIncome(city));
  return {
    gold: Math.max(0, Math.min(Math.floor(city.treasury), Math.floor(base * gold * factor * site))),
    goods: shareOf(city.goods, goods * factor),
    mats: shareOf(city.realm?.mats, mats * factor),
  };
}

/** While raiders are under way the income that loot goes by falls to such a share of itself at least, or rises to one at most. */
const INCOME_BY_THEN = [0.75, 1.2] as const;
/** Heroes who have healed by then, and finds that are sold, make a raid worth so much more. */
const MORE_BY_THEN = 1.1;

/**
 * The most gold that equals may carry off in so many minutes; `cap`: of income, the most that may be taken, 0 for no limit; `greedy`:
 * they take more where somebody hoards.
 */
export function mostLoot(city: City, part: RaidPart, minutes: number, { cap = 0, greedy = true } = {}): number {
  const [least, most] = INCOME_BY_THEN;
  const income = Math.max(evenIncome(city), steadyIncome(city));
  const open = openGold(city, city.treasury + minutes * income);
  const rich = greedy && open > LOOT_INCOME_MINUTES * least * evenIncome(city) ? RICH_MUL : 1;
  const gold = lootBase(open, most * income) * PARTS[part].gold * rich * cityMods(city).loot;
  return MORE_BY_THEN * (cap > 0 ? Math.min(gold, cap * most * income) : gold);
}

/** The most that so many moves may cost him by then. */
export const mostFee = (city: City, moves: number): number => INCOME_BY_THEN[1] * moves * moveFee(city);

function takeFrom(stock: Record<string, number> | undefined, taken: Readonly<Record<string, number>>): void {
  if (!stock) return;
  for (const id in taken) {
    const left = (stock[id] ?? 0) - (taken[id] ?? 0);
    if (left > 0) stock[id] = left;
    else delete stock[id];
  }
}

// The raid

interface RaidHit {
  foe: Words;
  part: RaidPart;
  attackers: Fighter[];
  seed: number;
  helpers: Fighter[];
  /** The alliance's part in the defence. */
  bonus: number;
  /** Above 0 when a world boss comes: the part of the usual loot that it takes. */
  bossShare: number;
  /** Most gold that may be lost, in minutes of income; 0 for no limit. */
  capMinutes: number;
  tactic: AttackTactic;
  route: DefenceTactic;
  /** Factor of loot and fame in the hour of war. */
  hour: number;
  attMoves: string[];
  /** Null when the lord left the choice to his captains. */
  defMoves: string[] | null;
  engines: EngineLevel[];
  /** Gold that lay there when they came: what has come in since isn't theirs. */
  had?: number | undefined;
}

/** Why a raid ended as it did, for the battle report. */
export interface RaidWhy {
  tac: [AttackTactic, DefenceTactic];
  /** Above 0 the attackers' tactic prevailed, below 0 the defenders'. */
  edge: number;
  home: number;
  help: number;
  watch: number;
  towers: number;
  defs: number;
  wall: number;
  ally: number;
  site: number;
  muster: boolean;
  /** All heroes of the city, where a call to the wall would have brought more of them. */
  all?: number;
  hour: number;
  rich: boolean;
  pa: number;
  pd: number;
  mv: [string[], string[]];
  sg: EngineLevel[];
}

export interface RaidBattle {
  won: boolean;
  att: Fighter[];
  def: Fighter[];
  timeline: TimelineEntry[];
  deadAtt: number[];
  deadDef: string[];
  helpDead: number[];
  dmg: number[];
  loot: Loot;
  fame: number;
  mul: number;
  prize?: number;
  /** What the moves of the city's lord have cost him. */
  fee?: number;
  /** Gold that would be gone without the moves that the city's captains chose for its lord. */
  saved?: number;
  /** Those moves have decided nothing, and have cost nothing. */
  free?: true;
  /** The lord's call to the wall has ended with it. */
  called?: true;
  why?: RaidWhy;
}

const DEFENCE_FAME = 6;
const DEFENCE_PRIZE_MINUTES = 20;
export const RAID_FAME = 12;
/** Health that the wall loses in a raid it withstood, and in one that it didn't. */
const WALL_DAMAGE = { held: 0.08, fallen: 0.25 } as const;
const WEAKEST_LOOT = 0.2;

/** How much it means to have beaten off a raid: everything from half the defenders' power on. */
const defenceWorth = (attack: number, defence: number): number => clamp((2 * attack) / Math.max(1, defence), 0, 1);
/** Such a raid was never meant to succeed: who beats it off has little honour, and nobody a point in the season. */
export const isHopeless = ({ won, why }: Pick<RaidBattle, 'won' | 'why'>): boolean =>
  !won && why !== undefined && defenceWorth(why.pa, why.pd) < 1;
/** Fame for a raid that was beaten off; nobody asks how strong a boss was. */
export const defenceFame = (why?: Pick<RaidWhy, 'pa' | 'pd'>): number =>
  Math.round(DEFENCE_FAME * (why ? defenceWorth(why.pa, why.pd) : 1));

/** Those who happen to be near the gate may be so much stronger than usual: then there is less honour in it. */
const LUCKY_DEFENCE = 1.3;
/** Of a raid that is farther away nobody knows yet what it may bring: heroes at the wall earn nothing, and the prize goes by income. */
const FORETOLD_MINUTES = 18;

/** The least gold that it brings to beat off raiders in so many minutes, `defence` being the power that will probably meet them. */
export const leastPrize = (city: City, minutes: number, attack: number, defence: number): number =>
  minutes < FORETOLD_MINUTES
    ? DEFENCE_PRIZE_MINUTES * lastingIncome(city, minutes) * defenceWorth(attack, LUCKY_DEFENCE * defence)
    : 0;

/** 1 when the attackers' tactic prevails, -1 when the defenders' does. */
export function tacticMatch(tactic: AttackTactic, route: DefenceTactic): -1 | 0 | 1 {
  if (WAR_TACTIC_BEATS[tactic] === route) return 1;
  return DEFENCE_BEATS[route] === tactic ? -1 : 0;
}

/** There is little honour, and little gold, in robbing somebody less than half as strong. */
export const lootFactor = (attack: number, defence: number): number =>
  clamp((2 * defence) / Math.max(1, attack), WEAKEST_LOOT, 1);

/** What raiders of such strength carry off when they win, and the factor of their loot and fame; `hour` is the hour's own. */
export function raidSpoils(
  city: City,
  part: RaidPart,
  { attack, defence, hour }: { readonly attack: number; readonly defence: number; readonly hour: number },
): { mul: number; loot: Loot } {
  const mul = lootFactor(attack, defence);
  const rich = isRichTarget(city) ? RICH_MUL : 1;
  return { mul, loot: raidLoot(city, part, mul * hour * rich, cityMods(city).loot) };
}

function batterWall(city: City, fallen: boolean): void {
  const wall = wallRecord(city);
  const full = wallMaxHp(wall.lv, isRealm(city));
  wall.hp = Math.max(0, wall.hp - full * (fallen ? WALL_DAMAGE.fallen : WALL_DAMAGE.held));
  if (wall.hp === 0) wall.broke = 1;
}

/** The city's heroes after the battle: who fell is dead, the others keep their wounds. */
function settleHeroes(city: City, defenders: readonly Fighter[], hp: readonly number[]): string[] {
  const dead: string[] = [];
  defenders.forEach(({ heroId }, i) => {
    const hero = city.heroes.find(({ id }) => id === heroId);
    if (!hero) return;
    const left = (hp[i] ?? 0) * heroWardMul(city, hero);
    if (left > 0) {
      hero.hp = Math.max(1, Math.min(hero.hp, left));
      return;
    }
    dead.push(firstName(hero.name));
    heroDied(city, hero, null, said('sim.where.defense'));
  });
  return dead;
}

const fallenOf = (hp: readonly number[], from: number, to: number): number[] =>
  hp.slice(from, to).flatMap((left, i) => (left > 0 ? [] : [i]));

function damageOf(timeline: readonly TimelineEntry[], count: number): number[] {
  const dmg: number[] = Array.from({ length: count }, () => 0);
  eachDamage(timeline, ({ side, heal }, fighter, amount) => {
    if (side === 0 && !heal) dmg[fighter] = (dmg[fighter] ?? 0) + amount;
  });
  return dmg.map(Math.round);
}

/** What raiders carry off besides gold; empty for nothing. */
function findsWords({ goods, mats }: Loot): Words {
  const list = [
    ...GOODS.map((good) => [good, goods[good.id]] as const),
    ...MATERIALS.map((m) => [m, mats[m.id]] as const),
  ]
    .filter(([, n = 0]) => n > 0)
    .map(([thing, n = 0]) => thingWords(thing, n));
  return list.length ? words` ${said('war.log.finds', { list: listed(list) })}` : '';
}

function tellRaid(city: City, raid: RaidHit, { won, loot, prize, deadDef, why }: RaidBattle): void {
  const { foe, part, bossShare } = raid;
  const news = { foe, part: said(`war.part.${part}`), gold: loot.gold };
  const area = bossShare > 0 ? 'wb' : 'war';
  pushLog(city, line(`${area}.log.${won ? 'raided' : 'repelled'}`, news, findsWords(loot)), won ? 'bad' : 'good');
  if (prize) pushLog(city, line('war.log.defPrize', { gold: prize, fame: defenceFame(why) }), 'good');
  if (deadDef.length) pushLog(city, line('war.log.defDead', { names: deadDef.join(', ') }), 'bad');
}

function tellWall(city: City, bonus: number): void {
  if (bonus <= 0) return;
  const wall = wallRecord(city);
  const hp = Math.round((100 * wall.hp) / wallMaxHp(wall.lv, isRealm(city)));
  pushLog(city, line('wall.log.pvp', { n: Math.round(100 * bonus), hp }), 'info');
}

/** Fights a raid out. The same orders and the same city give the same battle everywhere. */
export function defendRaid(city: City, raid: RaidHit): RaidBattle {
  const { part, helpers, bonus, bossShare, tactic, route, attMoves, engines } = raid;
  const boss = bossShare > 0;
  const edge = boss ? 0 : tacticMatch(tactic, route);
  const hour = boss ? 1 : raid.hour;
  const found = altered(city, { treasury: Math.min(city.treasury, raid.had ?? city.treasury) });
  const rich = !boss && isRichTarget(found);
  const wallBonus = wallRaidDefense(city);
  const defMoves = raid.defMoves ?? DEFAULT_MOVES.slice(0, moveSlots(hallLevel(city)));

  const heroes = defenders(city, boss ? Number.POSITIVE_INFINITY : raid.attackers.length);
  const defence = raidDefence(city, part, helpers, bonus, heroes);
  const [pa, pd] = [fieldPower(raid.attackers), fieldPower(defence.list)];
  const att = strengthened(raid.attackers, edge > 0 ? TACTIC_EDGE : 0);
  const def = strengthened(defence.list, edge < 0 ? TACTIC_EDGE : 0);
  const effects = boss ? [] : engineEffects(engines, tactic, { ...defence, list: def });
  const fight = (ownMoves: readonly string[]) => {
    const moves: BattleMove[] = [
      ...attMoves.map((id) => ({ s: 0 as const, id })),
      ...ownMoves.map((id) => ({ s: 1 as const, id })),
    ];
    const end = twoTeamBattle(mulberry32(raid.seed), att, def, 90, moves, effects);
    return boss ? { ...end, won: end.hp[1].every((left) => left <= 0) } : end;
  };
  const { timeline, won, hp } = fight(defMoves);
  const { mul, loot: spoils } = boss
    ? { mul: bossShare, loot: raidLoot(found, part, bossShare, cityMods(city).loot) }
    : raidSpoils(found, part, { attack: pa, defence: pd, hour });

  let loot: Loot = { gold: 0, goods: {}, mats: {} };
  if (raid.capMinutes > 0) spoils.gold = Math.min(spoils.gold, Math.round(raid.capMinutes * steadyIncome(city)));
  if (won) loot = spoils;
  const battle: RaidBattle = {
    won,
    att,
    def,
    timeline,
    deadAtt: fallenOf(hp[0], 0, att.length).filter((i) => att[i]?.heroId !== undefined),
    deadDef: [],
    helpDead: fallenOf(hp[1], defence.home, defence.home + defence.help),
    dmg: damageOf(timeline, att.length),
    loot,
    fame: won && !boss ? Math.round(RAID_FAME * mul * hour) : 0,
    mul,
  };
  if (!boss) {
    const { home, help, watch, towers: crews, defs } = defence;
    battle.why = {
      tac: [tactic, route],
      edge,
      home,
      help,
      watch,
      towers: crews,
      defs,
      wall: wallBonus,
      ally: bonus,
      site: cityMods(city).def,
      muster: lordCalls(city),
      hour,
      rich,
      pa,
      pd,
      mv: [attMoves, [...defMoves]],
      sg: engines,
      ...(!musterOn(city) && home < calledUp(city, raid.attackers.length) && { all: city.heroes.length }),
    };
  }

  batterWall(city, won);
  battle.deadDef = settleHeroes(city, def.slice(0, defence.home), hp[1]);
  for (const i of battle.helpDead) battle.deadDef.push(firstName(helpers[i]?.name ?? ''));
  city.treasury -= loot.gold;
  takeFrom(city.goods, loot.goods);
  takeFrom(city.realm?.mats, loot.mats);
  if (!won) {
    city.fameBonus += defenceFame(battle.why);
    const prize = boss ? 0 : Math.round(DEFENCE_PRIZE_MINUTES * steadyIncome(city) * defenceWorth(pa, pd));
    city.treasury += prize;
    bookIncome(city, prize);
    if (prize) battle.prize = prize;
  }
  if (lordCalls(city)) battle.called = true;
  delete city.muster;
  tellRaid(city, raid, battle);
  // Captains who act for their lord spend at most what they have saved him: nothing when the city holds without them, too.
  const worth = boss ? spoils.gold : Math.min(Math.round(spoils.gold * defenceWorth(pa, pd)), battle.prize ?? 0);
  const saved = !raid.defMoves && !won && fight([]).won;
  const played = movesBySide(timeline)[1];
  const fee = payMoves(city, played, raid.defMoves ? undefined : saved ? worth : 0);
  if (fee) battle.fee = fee;
  if (!boss && !raid.defMoves && !saved && played.length) battle.free = true;
  if (fee && saved) battle.saved = spoils.gold;
  tellWall(city, wallBonus);
  return battle;
}
