import { heroPower } from '../../core/formulas/heropower';
import { payGold, payRead } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { rand } from '../../core/rand';
import { hoursWords, listed, said, spoken, type Words, words } from '../../core/said';
import { DAY_MS, HOUR_MS, MINUTE_MS, WEEK_MS } from '../../core/spans';
import { hallLevel } from '../../core/state/city';
import { heroMaxHp, leaveGround } from '../../core/state/hero';
import { type Line, line, pushLog } from '../../core/state/log';
import { MATERIAL_BY_ID, winMaterials } from '../../core/tables/materials';
import { nextRnightStart } from '../../core/tables/raidnight';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero, HeroTrait } from '../../core/types/hero';
import { SIEGE_ENGINES } from '../battles/moves';
import { heroBattleSnapshot } from '../battles/snapshot';
import { lordCalls } from '../defence/muster';
import { heroDied } from '../heroes/death';
import { gatePoint, heroAvailable, isSold } from '../heroes/roster';
import { outRefusal } from '../heroes/wanted';
import { insideWalls } from '../land/obstacles';
import { returnToTown } from '../land/routing';
import type { Loot } from '../orders/args';
import { withCity } from '../step/withcity';
import { addGoods } from '../town/goods';
import { bookIncome, lordGives } from '../town/purse';
import { foundingPrice } from './alliance';
import { comeHome, isLiving, namesOf, setOut } from './march';
import { declareCost } from './pvp';

/** Raids between player cities: who may march, what a party brings home, and how a city prepares for one. */

// Tables

export const RAID_PARTS = ['treasury', 'bazaar', 'store'] as const;
export type RaidPart = (typeof RAID_PARTS)[number];
export const isRaidTarget = (value: string): value is RaidPart => RAID_PARTS.some((part) => part === value);

export const LORD_MOVES = ['volley', 'catapult', 'horn', 'banner'] as const;
export const DEFENCE_MOVES = ['wallbows', 'shieldwall', 'prayer', 'laststand'] as const;
/** What a city plays whose lord has chosen nothing, as far as its slots go. */
export const DEFAULT_MOVES = ['wallbows', 'shieldwall', 'laststand'] as const;
export const isLordMove = (value: string): boolean => LORD_MOVES.some((move) => move === value);
export const MOVE_SLOT_HALLS = [3, 6, 9] as const;
export const moveSlots = (castle: number): number => MOVE_SLOT_HALLS.filter((least) => castle >= least).length;
/** What a move and an engine count for in an estimate, as shares of a side's power; defenders gain more by theirs. */
export const MOVE_POWER_SHARE = 0.03;
export const DEFENCE_MOVE_SHARE = 0.07;
export const ENGINE_POWER_SHARE = 0.08;
/** Minutes of income for each move that is played. */
export const MOVE_MINUTES = 5;

export const ATTACK_TACTICS = ['storm', 'gate', 'night'] as const;
export const DEFENCE_TACTICS = ['gates', 'sortie', 'oil'] as const;
export type AttackTactic = (typeof ATTACK_TACTICS)[number];
export type DefenceTactic = (typeof DEFENCE_TACTICS)[number];
export const WAR_TACTIC_BEATS: Readonly<Record<AttackTactic, DefenceTactic>> = {
  storm: 'oil',
  gate: 'gates',
  night: 'sortie',
};
export const DEFENCE_BEATS: Readonly<Record<DefenceTactic, AttackTactic>> = {
  gates: 'night',
  sortie: 'storm',
  oil: 'gate',
};
export const WAR_TACTIC_ICONS: Readonly<Record<AttackTactic | DefenceTactic, string>> = {
  storm: '🪜',
  gate: '🔨',
  night: '🌙',
  gates: '🚪',
  sortie: '🐎',
  oil: '🛢️',
};
/** Health and attack that the side gains whose tactic prevails. */
export const TACTIC_EDGE = 0.15;

/** Loot and fame in the hour of war, and loot of a city that hoards its gold. */
export const RAID_HOUR_MUL = 1.5;
export const RICH_MUL = 1.25;

/** A new city is left in peace for so long. */
export const NEW_CITY_MS = 3 * DAY_MS;
/** A raid of the Realm Lords is on the road for so long. */
export const THREAT_ROAD_MS = 5 * MINUTE_MS;
/** It takes no more than so many minutes of income. */
export const THREAT_LOOT_MINUTES = 60;
/** Who falls where nobody dies rests for so long, and how texts say it. */
export const HURT_MS = HOUR_MS;
/** In a line that is kept, and on the screen. */
export const HURT_WORDS = { time: hoursWords(HURT_MS) } as const;
export const HURT_SPAN = { time: spoken(HURT_WORDS.time) } as const;
/** Whom the boar has hurt is up again when the Black Raid Night begins: his city needs him. */
export function huntHurtUntil(now: number): number {
  const night = nextRnightStart(now);
  return now < night ? Math.min(now + HURT_MS, night) : now + HURT_MS;
}
export const DEAD_LOCK_MS = 21_600_000;
/** A looted city is left in peace; half as long when it was revenge. */
export const LOOTED_MS = 8 * HOUR_MS;
export const REVENGE_SHIELD_MS = LOOTED_MS / 2;
/** What a raid in revenge multiplies the fame by, and what one against the Nemesis adds. */
export const REVENGE_FAME = 2;
export const SHOWDOWN_FAME = 10;
/** Marks of a report. */
export const PERK = { revenge: 1, showdown: 2, retaken: 4 } as const;
/** Banners of looted cities on a lord's wall. */
export const SPOILS = { most: 5, ms: DAY_MS } as const;
export const SLEEP_SHIELD_MS = 28_800_000;
/** Up to this castle level a city that its lord has left is shielded. */
export const SLEEP_HALL = 5;
export const SLEEP_AWAY_MS = HOUR_MS;
/** Whoever looks in for less keeps that shield. */
export const SLEEP_GLANCE_MS = 5 * MINUTE_MS;
/** Minutes that a rally gathers. */
export const RALLY_WAITS = [30, 60, 120] as const;
/** A city takes no more attackers in one raid. */
export const RALLY_HEROES = 60;
/** Before he calls a rally its lord reads what is left for him beside one more squad, and beside two to so many. */
export const RALLY_MORE = 3;
/** Who reads of a rally needs a moment to send his heroes. */
export const RALLY_ANSWER_MS = 5 * MINUTE_MS;

export const MARCH_TIME_MAX = 7_200_000;
export const marchSeconds = (distance: number): number => 720 + 2 * distance;
/** Minutes that a caravan is on the road. */
export const CARAVAN_MINUTES = { least: 10, most: 60 } as const;
/** What a raid is worth in the season's ranking of war. */
export const RAID_POINTS = { won: 3, repelled: 2, fought: 1 } as const;
/** Cities around one's own that are ranked with it. */
export const NEIGHBOURS = 20;
/** A lord's power is that of so many of his strongest heroes. */
export const POWER_HEROES = 10;
/** How long neighbours' raids count, and those of the Nemesis. */
export const DEEDS_MS = WEEK_MS;
export const NEMESIS_MS = WEEK_MS;
/** Heroes of a party, of all who stand by one ally, those under way among them, and of all who ride along with a caravan. */
export const PARTY_MAX = 12;
export const GUESTS_MAX = 12;
export const ESCORTS_MAX = 12;
/** Parties against others that a lord may have on the road, and as many that stand by allies; then his caravans. */
export const SQUADS_MAX = 2;
export const CARAVANS_MAX = 2;
/** The days in which a lord may plunder the same city only so often. */
export const PAIR_DAYS = 7;
/** After so many hopeless raids within a day the same city has peace from him. */
export const HOPELESS_RAIDS = 3;
/** Until the same city may be scouted again. */
export const SCOUT_PAUSE_MS = 600_000;
export const squadSize = (castle: number): number => Math.min(PARTY_MAX, 2 + castle);

export const SHIELD_KINDS = {
  s2: { ms: 7_200_000, mins: 30 },
  s8: { ms: 28_800_000, mins: 90 },
  s24: { ms: DAY_MS, mins: 240 },
} as const;
export type ShieldKind = keyof typeof SHIELD_KINDS;
/** No shield can be bought for so long after the end of one that was. */
export const SHIELD_PAUSE_MS = 4 * HOUR_MS;

// Arguments from the server

/** The lord's moves of one side in a list from outside, each once. */
export function movesArg(value: unknown, side: 'att' | 'def'): string[] {
  const known: readonly string[] = side === 'att' ? LORD_MOVES : DEFENCE_MOVES;
  if (!Array.isArray(value)) return [];
  return [...new Set(value)].filter((id): id is string => known.includes(id)).slice(0, MOVE_SLOT_HALLS.length);
}

/** Both sides know a party on its way by this name; all squads of a rally have one. */
export const raidKey = ({ id, rally }: { readonly id: number; readonly rally?: number | undefined }): string =>
  rally === undefined ? `m${id}` : `r${rally}`;
/** The same of a boss of the map. */
export const bossKey = (tier: number): string => `boss${tier}`;

/** What a city plays against a raid: the moves chosen `once`, for that one alone, or else those for all. */
export function movesAgainst<Moves>(
  raid: string,
  all: Moves,
  once: readonly { readonly raid: string; readonly moves: Moves }[] = [],
): Moves {
  const chosen = once.find((one) => one.raid === raid);
  return chosen ? chosen.moves : all;
}

export type EngineLevel = readonly [kind: string, level: number];
const ENGINE_LEVEL_MAX = 6;

export function enginesArg(value: unknown): EngineLevel[] {
  if (!Array.isArray(value)) return [];
  const engines: EngineLevel[] = [];
  for (const pair of value.slice(0, Object.keys(SIEGE_ENGINES).length)) {
    if (!Array.isArray(pair)) continue;
    const [kind, level] = pair as unknown[];
    if (typeof kind !== 'string' || !Object.hasOwn(SIEGE_ENGINES, kind)) continue;
    if (typeof level !== 'number' || !(level >= 1)) continue;
    engines.push([kind, Math.min(ENGINE_LEVEL_MAX, Math.trunc(level))]);
  }
  return engines;
}

// Marching out

export const freeForMarch = (hero: Hero): boolean => heroAvailable(hero) && !isSold(hero);

/** Those who can be sent, the strongest first: a squad is made up from the top. */
export const marchers = (city: City): Hero[] =>
  city.heroes
    .filter(freeForMarch)
    // Each is measured once: the map's card asks for them every second.
    .map((hero) => ({ hero, power: heroPower(city, hero) }))
    .sort((a, b) => b.power - a.power)
    .map(({ hero }) => hero);

/** What a squad does with a caravan. */
export const CARAVAN_ERRANDS = ['rob', 'escort'] as const;
/** How it ends for robbers, and for those who ride along. */
export const ROBBERY_ENDS = ['robbery', 'repelled', 'gone', 'robbed', 'ally', 'shield'] as const;
export const ESCORT_ENDS = ['held', 'lost'] as const;
type RobberyEnd = (typeof ROBBERY_ENDS)[number];
/** Why a party turned back before a city: by what its shield had gone up, or that there was no foe to fight any more. */
export const TURNED_BY = ['bought', 'raided', 'sleep', 'newbie', 'ally', 'gone'] as const;
export type TurnedBy = (typeof TURNED_BY)[number];

/** Sends a party on a raid, against a world boss, to a caravan, or, for no part, to an ally's aid; gives its fighters. */
export function marchOut(
  root: City,
  city: City,
  trip: number,
  ids: readonly number[],
  part: RaidPart | 'boss' | (typeof CARAVAN_ERRANDS)[number] | null,
  foe: Words,
): Fighter[] | string {
  const wanted = [...new Set(ids)];
  const most = squadSize(hallLevel(root));
  if (!wanted.length) return t('war.err.empty');
  const refusal = outRefusal(city);
  if (refusal) return refusal;
  if (wanted.length > most) return t('war.err.many', { n: most });
  const party = city.heroes.filter((hero) => wanted.includes(hero.id) && freeForMarch(hero));
  if (party.length < wanted.length) return t('war.err.busy');
  party.sort((a, b) => wanted.indexOf(a.id) - wanted.indexOf(b.id));
  for (const hero of party) {
    setOut(city, hero, trip);
    if (part === null) hero.help = spoken(foe);
  }
  const names = namesOf(party);
  if (part === null) pushLog(city, line('ally.log.helpOut', { names, foe }), 'hero');
  else if (part === 'boss') pushLog(city, line('wb.log.out', { names, foe }), 'hero');
  else if (part === 'rob' || part === 'escort') pushLog(city, line(`car.log.${part}`, { names, foe }), 'hero');
  else pushLog(city, line('war.log.out', { names, foe, part: said(`war.part.${part}`) }), 'hero');
  return party.map((hero) => heroBattleSnapshot(city, hero));
}

// News from abroad

/** Heroes of a trip whom its report counts among the fallen. */
export const fallenOn = (city: City, trip: number, fallen: readonly number[]): Hero[] =>
  city.heroes.filter((hero) => hero.raid === trip && fallen.includes(hero.id) && isLiving(hero));

/** Heroes of a trip who fell: they lie dead, and are on it no longer. */
export function fallAbroad(city: City, trip: number, fallen: readonly number[], where: Words, lock = 0): Hero[] {
  const dead = fallenOn(city, trip, fallen);
  for (const hero of dead) {
    if (hero.state === 'away') [hero.x, hero.z] = gatePoint;
    hero.raid = undefined;
    hero.help = undefined;
    hero.goal = { k: 'idle' };
    leaveGround(hero);
    heroDied(city, hero, null, where);
    if (lock > 0) hero.lock = lock;
  }
  return dead;
}

/** What each move costs that is played. */
export const moveFee = (city: City): number => declareCost(city, MOVE_MINUTES, 0);

/**
 * The treasury pays for the moves that were played, as far as it can; gives what was paid. Nobody asks more for them than they were
 * worth.
 */
export function payMoves(city: City, moves: readonly string[], worth = Number.POSITIVE_INFINITY): number {
  if (!moves.length) return 0;
  const price = Math.min(worth, moves.length * moveFee(city));
  const gold = Math.min(Math.max(0, Math.floor(city.treasury)), price);
  payGold(city, gold);
  const list = listed(moves.map((id) => said(`war.mv.${id}`)));
  pushLog(city, gold > 0 ? line('war.log.moves', { list, gold }) : line('war.log.movesFree', { list }), 'info');
  return gold;
}

interface RaidNews {
  trip: number;
  fallen: readonly number[];
  lock: number;
  won: boolean;
  foe: Words;
  /** What the party carries home. */
  gold: number;
  /** The party found a shield and turned back; `sleep` when it was that of a lord who is away. */
  bounced: boolean;
  sleep: boolean;
  moves: readonly string[];
  /** It was after a caravan. */
  car?: RobberyEnd | undefined;
  turned?: TurnedBy | undefined;
  /** When it is home, by the server's clock. */
  home?: number | undefined;
}

function turnedLine({ foe, sleep, turned }: RaidNews): Line {
  if (turned === 'ally' || turned === 'gone') return line(`war.log.${turned}`, { foe });
  return line(sleep ? 'war.log.sleep' : 'war.log.bounced', { foe });
}

/** Gives what the lord's moves have cost. */
export function raidReport(city: City, news: RaidNews): number {
  const { trip, fallen, lock, won, foe, gold, bounced, moves, car, home } = news;
  const dead = fallAbroad(city, trip, fallen, said('war.where', { foe }), lock);
  if (car) pushLog(city, line(`car.log.${car}`, { foe }), bounced ? 'info' : won ? 'good' : 'bad');
  else if (bounced) pushLog(city, turnedLine(news), 'info');
  else if (won) {
    const carried = city.heroes.some((hero) => hero.raid === trip);
    const loot = gold > 0 && said('war.log.share', { gold: lordsLoot(gold, carried) });
    const lost = said('war.rep.fell', { n: dead.length });
    const about = { foe, ...(loot && home && { home }) };
    pushLog(city, line('war.log.won', about, words` ${loot ? words`${loot} · ${lost}` : lost}`), 'good');
  } else pushLog(city, line('war.log.lost', { foe }), 'bad');
  if (dead.length) pushLog(city, line('war.log.attDead', { names: namesOf(dead), h: DEAD_LOCK_MS / HOUR_MS }), 'bad');
  return payMoves(city, moves);
}

interface HelpNews {
  trip: number;
  fallen: readonly number[];
  foe: Words;
  attacker: Words;
  /** They rode along with a caravan of his. */
  car?: (typeof ESCORT_ENDS)[number] | undefined;
  /** Whether the attacker has won; an older server doesn't tell. */
  won?: boolean | undefined;
}

export function helpReport(city: City, { trip, fallen, foe, attacker: att, car, won }: HelpNews): null {
  const dead = fallAbroad(city, trip, fallen, said('ally.where', { foe }));
  const end = won === undefined ? '' : words` ${said(won ? 'war.fight.lost' : 'war.fight.held')}`;
  pushLog(city, line(car ? `car.log.${car}` : 'ally.log.helped', { foe, att }, end), 'info');
  if (dead.length) pushLog(city, line('ally.log.helpDead', { names: namesOf(dead), foe }), 'bad');
  return null;
}

/** The part of the gold that those share who carried it home. */
export const HERO_LOOT_CUT = 0.2;
/** What comes to the lord's own treasury: all of it when nobody is left to carry it home. */
export const lordsLoot = (gold: number, carried = true): number =>
  carried ? gold - Math.floor(gold * HERO_LOOT_CUT) : gold;

export function partyReturns(
  root: City,
  city: City,
  trip: number,
  loot: Loot,
  fame: number,
  foe: Words,
  /** `rally`: one that was called off while they waited for it at home. */
  from: 'raid' | 'boss' | 'caravan' | 'rally',
): null {
  const party = city.heroes.filter((hero) => hero.raid === trip);
  const helped = party.some((hero) => hero.help !== undefined);
  const home = party.filter(isLiving);
  const share = home.length ? Math.floor((loot.gold * HERO_LOOT_CUT) / home.length) : 0;
  for (const hero of party) {
    hero.raid = undefined;
    hero.help = undefined;
  }
  for (const hero of home) {
    lordGives(hero, share);
    hero.earned += share;
    if (loot.gold > 0) hero.happiness = Math.min(100, hero.happiness + 8);
    comeHome(city, hero);
  }
  const rest = loot.gold - share * home.length;
  city.treasury += rest;
  bookIncome(city, rest);
  for (const id in loot.goods) addGoods(root, id, loot.goods[id] ?? 0);
  winMaterials(root, loot.mats);
  city.fameBonus += fame;
  if (home.length) {
    const laden = from === 'boss' ? 'wb.log.back' : 'war.log.back';
    const raided = from === 'rally' ? 'war.log.off' : rest > 0 ? laden : 'wb.log.home';
    const key = helped ? 'ally.log.helpBack' : from === 'caravan' && !loot.gold ? 'car.log.back' : raided;
    // The same sum as at the raid's end: what is left over of equal shares is a few coins.
    const gold = lordsLoot(loot.gold);
    pushLog(city, line(key, { names: namesOf(home), foe, gold }), loot.gold > 0 ? 'good' : 'info');
  } else if (loot.gold > 0) pushLog(city, line('war.log.loot', { foe, gold: loot.gold }), 'good');
  return null;
}

// Muster and bell

export const MUSTER_MAX_S = 7200;
/** The bell rings so long before a raid arrives; those who came stay until it is over. */
export const BELL_MS = 600_000;
const BELL_MUSTER_S = 900;
/** How often a hero who is near and unhurt leaves his hunt for the bell: most go on hunting. */
const HEEDS_BELL: Readonly<Record<HeroTrait, number>> = {
  normal: 0.4,
  brave: 0.6,
  greedy: 0.15,
  cautious: 0.4,
  loyal: 0.8,
};
/** From so far away only half as many come, as of those who can hardly stand. */
const BELL_FAR = 500;

/** Calls a muster of that many seconds, or only those who hunt; 0 calls it off. */
export function musterHeroes(root: City, seconds: number, hunters = false): null {
  delete root.musterHunt;
  if (seconds > 0) {
    root.muster = root.time + Math.min(MUSTER_MAX_S, seconds);
    if (hunters) root.musterHunt = true;
    pushLog(root, line('war.log.muster'), 'info');
  } else delete root.muster;
  return null;
}

/** Whether the bell may call the heroes home while their lord is away. */
export function setBell(root: City, on: boolean): null {
  root.bell = on;
  return null;
}

/** The chance that the bell brings a hero home; 0 for those who are there and those who can't come. */
export function heedsBell(root: City, hero: Hero): number {
  const { x, z, hp, trait } = hero;
  if (!root.bell || !freeForMarch(hero) || insideWalls(x, z)) return 0;
  const near = 1 - 0.5 * Math.min(1, Math.hypot(x, z) / BELL_FAR);
  const fit = 0.5 + 0.5 * Math.min(1, hp / heroMaxHp(root, hero));
  return HEEDS_BELL[trait] * near * fit;
}

/** Those who hear it are home at once; gives how many. */
function callHome(root: City): number {
  let n = 0;
  for (const hero of root.heroes) {
    if (rand(root) >= heedsBell(root, hero)) continue;
    returnToTown(root, hero);
    const { path } = hero;
    hero.x = path[path.length - 2] ?? hero.x;
    hero.z = path[path.length - 1] ?? hero.z;
    hero.path = [];
    hero.state = 'town';
    n++;
  }
  return n;
}

export function ringBell(root: City): null {
  if (!root.bell) return null;
  const called = lordCalls(root);
  root.muster = Math.max(root.muster ?? 0, root.time + BELL_MUSTER_S);
  delete root.musterHunt;
  const out = root.heroes.some((hero) => heedsBell(root, hero) > 0);
  const n = withCity(root, () => callHome(root));
  pushLog(root, line(out ? 'war.log.bell' : 'war.log.bellHome', { n, ...(called && { called: 1 }) }), 'info');
  return null;
}

// Shields, the fallen, and the alliance's dues

const SHIELD_LEAST = 20;
/** The least that so many minutes of income cost. */
export const leastShield = (kind: ShieldKind): number => SHIELD_LEAST * SHIELD_KINDS[kind].mins;
export const shieldPrice = (root: City, kind: ShieldKind): number =>
  declareCost(root, SHIELD_KINDS[kind].mins, leastShield(kind));

export function raiseShield(root: City, kind: string, read?: number): string | null {
  if (!Object.hasOwn(SHIELD_KINDS, kind)) return t('net.cmd.bad');
  const known = kind as ShieldKind;
  const cost = payRead(root, shieldPrice(root, known), read);
  if (typeof cost === 'string') return cost;
  pushLog(root, line('war.log.shield', { h: SHIELD_KINDS[known].ms / HOUR_MS }), 'good');
  return null;
}

/** Heroes who fell abroad can be raised again once their time is over. */
export function unlockFallen(city: City, now: number): void {
  for (const hero of city.heroes) if (hero.lock !== undefined && hero.lock <= now) hero.lock = undefined;
}

/** Pays for a new alliance or into an old one; gives what was paid. */
export function payAlliance(
  root: City,
  minutes: number,
  least: number,
  kind: 'found' | 'donate',
  read?: number,
): number | string {
  const price = kind === 'found' ? foundingPrice(root) : declareCost(root, minutes, least);
  const cost = payRead(root, price, read);
  if (typeof cost === 'string') return cost;
  pushLog(root, line(`ally.log.${kind}`, { n: cost }), 'info');
  return cost;
}

/** Gives boss materials to the alliance; gives how many. */
export function sendAllianceMats(root: City, id: string, n: number): number | string {
  if (!Object.hasOwn(MATERIAL_BY_ID, id) || n < 1) return t('net.cmd.bad');
  const mats = root.realm?.mats;
  const held = mats?.[id] ?? 0;
  if (!mats || held < n) return t('ally.err.mats');
  mats[id] = held - n;
  pushLog(root, line('ally.log.mats', { n }), 'info');
  return n;
}

/** Power of a fair rival as a share of one's own; the wide range holds while there are too few. */
export const RIVAL_RANGE = [0.6, 1.6] as const;
export const RIVAL_RANGE_WIDE = [0.35, 2.5] as const;
