import { heroPower } from '../../core/formulas/heropower';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { listed, said, spoken, thingWords, type Words } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { heroMaxHp } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { winMaterials } from '../../core/tables/materials';
import { RELIC_BY_ID, relicLevel } from '../../core/tables/relics';
import { WB_PRIZE_FACTOR } from '../../core/tables/tuning';
import type { City, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { inheritAncientSkill } from '../heroes/ancient';
import { isTankClass } from '../heroes/partyinfo';
import { byPower, raiseTitan, titanHeir } from '../heroes/titan';
import { outRefusal } from '../heroes/wanted';
import { pushEvent } from '../step/events';
import { bookIncome } from '../town/purse';
import { prizeMul } from './blows';
import { appearAtGate, comeHome, isLiving, namesOf, setOut, wound } from './march';
import { fallAbroad, fallenOn, freeForMarch, HURT_WORDS } from './war';

/** Trips against the bosses of the world map, and down into the alliance's Abyss. */

// World bosses

const KILLED = 1;
const LEFT = 2;
const APART = 3;

/** Heroes who fell against a boss lie dead; in a hunt, which has a time for wounds, they are only hurt. */
export function bossTripReport(
  city: City,
  trip: number,
  fallen: readonly number[],
  damage: number,
  outcome: number,
  foe: Words,
  until: number,
  left = 0,
): null {
  const named = fallenOn(city, trip, fallen);
  if (until > 0) for (const hero of named) wound(hero, until);
  else fallAbroad(city, trip, fallen, said('wb.where', { foe }));
  const news = { foe, dmg: Math.round(damage) };
  if (outcome === LEFT) pushLog(city, line('wb.log.gone', news), 'info');
  else if (outcome === APART) pushLog(city, line('wb.log.apart', news), 'info');
  else if (outcome === KILLED) pushLog(city, line('wb.log.killed', news), 'good');
  else pushLog(city, line('wb.log.fought', news), 'info');
  if (left) pushLog(city, line('wb.log.left', { foe, left }), 'info');
  if (!named.length) return null;
  const names = namesOf(named);
  if (until > 0) pushLog(city, line('hunt.log.hurt', { names, ...HURT_WORDS }), 'info');
  else pushLog(city, line('wb.log.dead', { names }), 'bad');
  return null;
}

interface BossPrize {
  boss: Words;
  gold: number;
  mats: Record<string, number>;
  relic: string;
  hero: number;
  titan: number;
  fame: number;
  /** Place among the attackers, from 0. */
  rank: number;
}

/** Who has felled a boss: the first by damage, and behind them whoever reads it if he isn't among them. */
export interface BossFall {
  readonly tier: number;
  /** Damage by all. */
  readonly total: number;
  readonly who: readonly { readonly name: string; readonly dmg: number }[];
}
/** So many come first. */
export const BOSS_FALL_FIRST = 3;

/** What of a prize the city has really got. */
export interface BossSpoils {
  readonly gold: number;
  readonly mats: Readonly<Record<string, number>>;
  /** The relic that has risen. */
  readonly relic: string;
  /** Who got Titan gear, as the log says it. */
  readonly gear: string;
}

/** Adds a trophy that isn't complete yet; gives its line in the list of prizes. */
function takeTrophy(root: City, id: string): Words | undefined {
  const relic = Object.hasOwn(RELIC_BY_ID, id) ? RELIC_BY_ID[id] : undefined;
  if (!relic?.trophy || relicLevel(root, relic.id) >= relic.max) return undefined;
  root.relics[id] = relicLevel(root, relic.id) + 1;
  pushEvent({ t: 'relic', id });
  return thingWords(relic);
}

/** Titan gear from a foe; gives its line in the list of prizes. */
export function takeTitan(city: City, id: number, levels: number, foe: Words): Words | undefined {
  const heir = levels > 0 ? titanHeir(city, id) : undefined;
  if (!heir) return undefined;
  const n = raiseTitan(heir, levels);
  heroNote(city, heir, said('wb.note.titan', { foe, n }));
  return said('wb.prize.titan', { name: namesOf([heir]), n });
}

export function bossPrize(root: City, city: City, prize: BossPrize): BossSpoils {
  const { boss: foe, mats, relic, hero, titan, fame, rank } = prize;
  const gold = Math.round(prize.gold * prizeMul(city));
  city.treasury += gold;
  bookIncome(city, gold);
  winMaterials(root, mats);
  city.fameBonus += fame;
  const trophy = takeTrophy(root, relic);
  const gear = takeTitan(city, hero, titan, foe);
  const won = [said('wb.prize.gold', { gold }), trophy, gear];
  const what = listed(
    won.filter((one) => one !== undefined),
    ' · ',
  );
  pushLog(city, line('wb.log.prize', { foe, rank: rank + 1, what }), 'good');
  const ranked = byPower(city, city.heroes);
  const named = ranked.filter(({ id }) => id === hero);
  inheritAncientSkill(city, [...named, ...ranked.filter(({ id }) => id !== hero)], WB_PRIZE_FACTOR, foe);
  return { gold, mats, relic: trophy ? relic : '', gear: spoken(gear ?? '') };
}

// The Abyss

export const ABYSS_FLOORS = 5;
/** What a fallen floor brings all who were there, times its number, and from which floor on a chest. */
export const ABYSS_PRIZE = { min: 30, medals: 2, coins: 3, chest: 3, top: 3 } as const;
export const ABYSS_CREW = 3;
/** From this floor on a party needs somebody who holds the line and somebody who heals. */
export const ABYSS_ROLES_FROM = 3;
export const ABYSS_NO_ROLES = 0.6;
const FAILED_SHARE = 0.3;

export const abyssTripMinutes = (floor: number): number => 20 + 10 * floor;

/** Those of a party who are free to go. */
export const partyMembers = (city: City, party: Party): Hero[] =>
  city.heroes.filter((hero) => party.ids.includes(hero.id) && freeForMarch(hero));

export const partyRoles = (heroes: readonly Hero[]): { tank: boolean; heal: boolean } => ({
  tank: heroes.some(isTankClass),
  heal: heroes.some(({ cls }) => CLASS_BY_ID[cls]?.role === 'heal'),
});

const powerOf = (city: City, heroes: readonly Hero[]): number =>
  heroes.reduce((sum, hero) => sum + heroPower(city, hero), 0);

export const abyssChance = (city: City, heroes: readonly Hero[], _floor: number, need: number): number =>
  clamp(0.5 + 0.35 * Math.log2(powerOf(city, heroes) / Math.max(1, need)), 0.05, 0.95);

function abyssDamage(city: City, heroes: readonly Hero[], floor: number, success: number): number {
  const { tank, heal } = partyRoles(heroes);
  const order = floor >= ABYSS_ROLES_FROM && !(tank && heal) ? ABYSS_NO_ROLES : 1;
  return powerOf(city, heroes) * (FAILED_SHARE + (1 - FAILED_SHARE) * success) * order;
}

export const abyssExpected = (city: City, heroes: readonly Hero[], floor: number, need: number): number =>
  abyssDamage(city, heroes, floor, abyssChance(city, heroes, floor, need));

/** What a party does that succeeds. */
export const abyssWins = (city: City, heroes: readonly Hero[], floor: number): number =>
  abyssDamage(city, heroes, floor, 1);

export type CrewFault = 'lodge' | 'party' | 'partyBusy' | 'crew';

/** Why a party can't go down, as a code, or those of it who go. */
function abyssCrew(root: City, partyId: number): Hero[] | CrewFault {
  if (buildingLevel(root, 'lodge') < 1) return 'lodge';
  const party = root.parties?.find((other) => other.id === partyId);
  if (!party) return 'party';
  if (party.dg !== undefined || party.ab !== undefined) return 'partyBusy';
  const crew = partyMembers(root, party);
  return crew.length < ABYSS_CREW ? 'crew' : crew;
}

/** What a party can do on a floor at its best, or why it can't go there. */
export function abyssBest(root: City, partyId: number, floor: number): number | CrewFault {
  const crew = abyssCrew(root, partyId);
  return typeof crew === 'string' ? crew : Math.round(abyssWins(root, crew, floor));
}

/** Sends a party down; gives how many went and the damage to expect of them. */
export function abyssSend(
  root: City,
  id: number,
  floor: number,
  end: number,
  partyId: number,
  need: number,
): [number, number] | string {
  if (!(id > 0) || !(floor >= 1 && floor <= ABYSS_FLOORS)) return t('net.cmd.bad');
  if (root.aby?.some((trip) => trip.id === id)) return t('aby.err.dup');
  const refusal = outRefusal(root);
  if (refusal) return refusal;
  const crew = abyssCrew(root, partyId);
  const party = root.parties?.find((other) => other.id === partyId);
  if (typeof crew === 'string' || !party) return t(`aby.err.${crew}`, { n: ABYSS_CREW });
  for (const hero of crew) setOut(root, hero, -id);
  party.ab = id;
  delete party.ready;
  (root.aby ??= []).push({ id, k: floor, end, pid: partyId, need, ids: crew.map((hero) => hero.id) });
  pushLog(root, line('aby.log.out', { names: namesOf(crew), k: floor }), 'hero');
  return [crew.length, Math.round(abyssExpected(root, crew, floor, need))];
}

export interface AbyssResult {
  ok: boolean;
  d: number;
  k: number;
}

/** The party climbs out again: what it did, or nothing for a trip that nobody knows. */
export function abyssReturn(root: City, id: number, until: number): AbyssResult | null {
  const trip = root.aby?.find((other) => other.id === id);
  if (trip) root.aby = root.aby?.filter((other) => other !== trip);
  if (!root.aby?.length) delete root.aby;
  for (const party of root.parties ?? []) if (party.ab === id) delete party.ab;

  const crew = root.heroes.filter((hero) => hero.raid === -id);
  const home = crew.filter(isLiving);
  const ok = trip !== undefined && home.length > 0 && rand(root) < abyssChance(root, home, trip.k, trip.need);
  const d = trip && home.length ? Math.round(abyssDamage(root, home, trip.k, ok ? 1 : 0)) : 0;
  for (const hero of crew) {
    hero.raid = undefined;
    if (!isLiving(hero)) continue;
    if (hero.state === 'away') appearAtGate(root, hero);
    if (trip) {
      if (!ok) wound(hero, until);
      hero.hp = heroMaxHp(root, hero) * (ok ? randRange(root, 0.55, 0.9) : randRange(root, 0.2, 0.4));
      hero.happiness = clamp(hero.happiness + (ok ? 4 : -2), 0, 100);
    }
    comeHome(root, hero);
  }
  if (!trip) return null;
  const { k } = trip;
  pushEvent({ t: 'abyss', ok, k, d });
  const names = namesOf(home) || '—';
  pushLog(root, line(ok ? 'aby.log.won' : 'aby.log.lost', { names, k, d, ...HURT_WORDS }), ok ? 'good' : 'info');
  return { ok, d, k };
}
