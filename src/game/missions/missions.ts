import { HITS_PER_KILL } from '../../core/formulas/cityrules';
import { cityHpFactor, killGoldRef, monsterHitCityMul, serviceIncomeRef } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { t, tList } from '../../core/i18n';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { called, spoken, type Words } from '../../core/said';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { leaveGround } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { buffActive, DRUM_BONUS, xpLevel } from '../../core/tables/goods';
import { monsterHp } from '../../core/tables/monsters';
import { firstName } from '../../core/tables/names';
import {
  assaultTeamCap,
  BARD_ATK_AURA,
  BARD_HASTE,
  type ByTrait,
  DUNGEON_NEED_FLOOR,
  DUNGEON_POWER_PCTL,
  DUNGEON_TANK_MUL,
  FLEET_HELP_MUL,
  GUARD_ASSAULT_HELP,
  mulLevels,
  SHAMAN_GUARD_AURA,
} from '../../core/tables/tuning';
import type { City, Mission } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import { guardsActive } from '../defence/guardinfo';
import { lordPower, RIVAL_LORDS } from '../defence/lords';
import { beforeFirstRaid } from '../defence/raids';
import { auraFactor } from '../heroes/auras';
import { isTankClass, partyMaxSize } from '../heroes/partyinfo';
import { gatePoint, heroAvailable, heroOf, LAND_ROAD, LAND_ROAD_LENGTH } from '../heroes/roster';
import { type Call, wantedBy } from '../heroes/wanted';
import { walkTo } from '../land/routing';
import { pushEvent } from '../step/events';

/** The Mission Board: what it posts, who signs up, and how a team gets away. */

// Kinds

export interface MissionKind {
  readonly id: string;
  readonly icon: string;
  readonly name: string;
  readonly desc: string;
  readonly titles: readonly string[];
  readonly min: number;
  readonly max: number;
  readonly dur: readonly [number, number];
  readonly need: number;
  readonly pay: number;
  /** Where among the heroes' levels the mission's own is looked for, and how far beyond. */
  readonly pct: number;
  readonly shift: number;
  readonly xp: number;
  /** Chance of a find, and what may be found. */
  readonly good: number;
  readonly goods: readonly string[];
  readonly death: number;
}

type KindRow = Omit<MissionKind, 'id' | 'name' | 'desc' | 'titles'>;
const kind = (id: string, row: KindRow): MissionKind => ({
  id,
  name: t(`mission.${id}.name`),
  desc: t(`mission.${id}.desc`),
  titles: tList(`mission.${id}.titles`),
  ...row,
});

export const MISSION_KINDS = {
  scout: kind('scout', {
    icon: '🔍',
    min: 1,
    max: 1,
    dur: [150, 270],
    need: 0.8,
    pay: 1.25,
    pct: 0.35,
    shift: -2,
    xp: 8,
    good: 0.3,
    goods: ['tome', 'charm'],
    death: 0.12,
  }),
  trouble: kind('trouble', {
    icon: '🛠️',
    min: 1,
    max: 2,
    dur: [210, 360],
    need: 1.6,
    pay: 1.4,
    pct: 0.55,
    shift: 0,
    xp: 6.5,
    good: 0.3,
    goods: ['sand', 'tome', 'charm'],
    death: 0.22,
  }),
  raid: kind('raid', {
    icon: '⚔️',
    min: 2,
    max: 4,
    dur: [300, 480],
    need: 3.8,
    pay: 1.8,
    pct: 0.75,
    shift: 2,
    xp: 6,
    good: 0.6,
    goods: ['drum', 'sand', 'charm'],
    death: 0.5,
  }),
  assault: kind('assault', {
    icon: '🏴',
    min: 3,
    max: 7,
    dur: [360, 540],
    need: 7,
    pay: 2.4,
    pct: 0.8,
    shift: 2,
    xp: 6,
    good: 0.5,
    goods: ['drum', 'sand', 'charm'],
    death: 0.5,
  }),
  dungeon: kind('dungeon', {
    icon: '🗝️',
    min: 3,
    max: 5,
    dur: [300, 480],
    need: 5.5,
    pay: 2,
    pct: 0.7,
    shift: 2,
    xp: 6.5,
    good: 0.6,
    goods: ['tome', 'charm', 'sand'],
    death: 0.15,
  }),
} as const satisfies Record<string, MissionKind>;

const KINDS: readonly MissionKind[] = Object.values(MISSION_KINDS);
const KIND_BY_ID: ReadonlyMap<string, MissionKind> = new Map(KINDS.map((row) => [row.id, row]));
export const missionKind = (mission: Pick<Mission, 'kind'>): MissionKind =>
  KIND_BY_ID.get(mission.kind) ?? MISSION_KINDS.scout;

export function missionCalled({ kind: id, ti, foe }: Pick<Mission, 'kind' | 'ti' | 'foe'>): Words {
  const { id: known, titles } = missionKind({ kind: id });
  const title = { k: `mission.${known}.titles`, i: ti % titles.length };
  return foe === undefined ? title : { ...title, p: { lord: called(RIVAL_LORDS[foe]) } };
}
export const missionTitle = (mission: Pick<Mission, 'kind' | 'ti' | 'foe'>) => spoken(missionCalled(mission));

// The board

const BOARD_TIME = 720;
const HOLD_TIME = 300;
const OFFER_GAP = [120, 260] as const;

/** The castle that has room for one more mission on the board. */
export const FULL_BOARD_HALL = 6;
export const missionSlots = (city: City): number =>
  2 + (buildingLevel(city, 'guild') > 0 ? 1 : 0) + (isRealm(city) || hallLevel(city) >= FULL_BOARD_HALL ? 1 : 0);
export const assaultOpen = (city: City): boolean => isRealm(city) && buildingLevel(city, 'warhall') > 0;
export const missionHeld = (city: City, mission: Mission): boolean => (mission.hold ?? 0) > city.time;
export const onBoard = (city: City, id: string): boolean => city.missions.list.some((mission) => mission.kind === id);

export function missionMaxTeam(city: City, mission: Pick<Mission, 'kind'>): number {
  if (mission.kind === 'assault') return Math.max(3, assaultTeamCap(buildingLevel(city, 'warhall')));
  if (mission.kind === 'dungeon') return Math.max(3, partyMaxSize(city));
  return missionKind(mission).max;
}

const fightsBoss = (city: City, { state, target }: Hero): boolean =>
  state === 'hunting' && city.monsters.some(({ id, boss }) => boss && id === target);

/** Who can be sent without anybody having to choose: nobody is called away from a boss, or from the way to the New Realm. */
export const freeFor = (city: City, mission: Mission): Hero[] =>
  city.heroes.filter(
    (hero) => hero.mis === mission.id || (heroAvailable(hero) && !hero.warpNow && !fightsBoss(city, hero)),
  );

// Pay

/** The treasury's share of a mission's pay. */
export const MISSION_TREASURY_CUT = 0.35;
export const missionTreasuryShare = ({ pay }: Mission): number => pay * MISSION_TREASURY_CUT;
export const missionTeamShare = ({ pay, prize }: Mission): number => pay * (1 - MISSION_TREASURY_CUT) + prize;

/** Gold of one press of the reward button. */
export const missionPrizeStep = ({ pay }: Mission): number => Math.max(10, Math.round(pay / 40) * 10);

/** What a hero of that level can earn in a minute: by the worth of his prey, or by what the city's heroes spend. */
export function heroRewardRef(city: City, level: number): number {
  const worth = killGoldRef('blob', xpLevel(level));
  let people = 0;
  let levels = 0;
  // Those who are away, too: missions don't pay more because others are on theirs.
  for (const hero of city.heroes) {
    if (hero.state === 'gone') continue;
    people++;
    levels += xpLevel(hero.level);
  }
  if (people === 0 || city.incomeHist.length === 0) return 4 * worth;
  const income = serviceIncomeRef(city, false) / people;
  return Math.max(4 * worth, (income * worth) / killGoldRef('blob', Math.max(1, levels / people)));
}

// Strength

/** A mission's foes are spread out and met one by one, so they weigh less than a monster on the hunt. */
const FOE_SHARE = 0.5;

/** The power that gives a team an even chance. */
export function missionNeed(city: City, mission: Mission): number {
  const { need } = missionKind(mission);
  const toughness = cityHpFactor(city) * monsterHitCityMul(city);
  let power = FOE_SHARE * monsterHp('blob', mission.level) * HITS_PER_KILL * need * toughness;
  if (mission.kind === 'assault') {
    power *= lordPower(city, mission.foe ?? 0) ** 2;
    const { guard } = city;
    if (guard && guardsActive(city)) power /= 1 + GUARD_ASSAULT_HELP * guard.n * (guard.d ? FLEET_HELP_MUL : 1);
  }
  return Math.max(power, (mission.pw ?? 0) * DUNGEON_NEED_FLOOR);
}

export const missionChance = (ratio: number): number =>
  clamp(0.55 + 0.42 * Math.log2(Math.max(ratio, 0.01)), 0.03, 0.97);

/** In a dungeon a party is worth what its roles are. */
function partyFactor(city: City, team: readonly Hero[]): number {
  const songs = auraFactor(city);
  let [heal, tank, bard, shaman] = [0.5, 1, 1, 1];
  for (const hero of team) {
    const master = (hero.rank ?? 0) >= 2 ? 1 : 0;
    const role = CLASS_BY_ID[hero.cls]?.role;
    if (role === 'heal') heal = 1;
    else if (role === 'buff') bard = Math.max(bard, (1 + BARD_ATK_AURA[master] * songs) * (master ? BARD_HASTE : 1));
    else if (role === 'ward') shaman = Math.max(shaman, 1 / (1 - (1 - SHAMAN_GUARD_AURA[master]) * songs));
    if (isTankClass(hero)) tank = DUNGEON_TANK_MUL;
  }
  return heal * tank * bard * shaman;
}

export function teamPower(city: City, mission: Pick<Mission, 'kind'>, team: readonly Hero[]): number {
  const dungeon = mission.kind === 'dungeon';
  let power = 0;
  for (const hero of team) power += heroPower(city, hero) * (dungeon && CLASS_BY_ID[hero.cls]?.role ? 2 : 1);
  return dungeon ? power * partyFactor(city, team) : power;
}

/** The chance of a team as it stands. What counts is its return: a War Drum that is silent by then helps nobody. */
export function teamChance(city: City, mission: Mission, team: readonly Hero[]): number {
  if (team.length === 0) return 0;
  const silent = buffActive(city, 'drum') && (city.buffs?.['drum'] ?? 0) <= city.time + missionTime(mission);
  const power = teamPower(city, mission, team) / (silent ? 1 + DRUM_BONUS : 1);
  return missionChance(power / missionNeed(city, mission));
}

// Posting

const ASSAULT_WEIGHT = 0.35;
const DUNGEON_WEIGHT = 0.6;
const REPEAT_WEIGHT = 0.4;

function kindOpen(city: City, id: string): boolean {
  if (id === 'assault') return assaultOpen(city) && !onBoard(city, id);
  return id !== 'dungeon' || (buildingLevel(city, 'lodge') > 0 && !onBoard(city, id));
}

function kindWeight(city: City, id: string): number {
  if (id === 'assault') return ASSAULT_WEIGHT;
  if (id === 'dungeon') return DUNGEON_WEIGHT;
  return onBoard(city, id) ? REPEAT_WEIGHT : 1;
}

function drawKind(city: City, heroes: number, wanted?: string): MissionKind | undefined {
  const kinds = KINDS.filter(
    ({ id, min }) => (wanted ? id === wanted : kindOpen(city, id)) && (min === 1 || heroes >= 2 * min),
  );
  if (kinds.length === 0) return undefined;
  const weights = kinds.map(({ id }) => kindWeight(city, id));
  let x = rand(city) * weights.reduce((sum, weight) => sum + weight, 0);
  let i = 0;
  while (i < kinds.length - 1 && x >= (weights[i] ?? 0)) x -= weights[i++] ?? 0;
  return kinds[i];
}

function medianPower(city: City): number {
  const powers = city.heroes.filter(({ state }) => state !== 'gone').map((hero) => heroPower(city, hero));
  powers.sort((a, b) => a - b);
  return powers[Math.floor(DUNGEON_POWER_PCTL * powers.length)] ?? 0;
}

/** Nothing is asked for twice at the same time. */
function drawTitle(city: City, { id, titles }: MissionKind): number {
  const taken = new Set(city.missions.list.filter(({ kind }) => kind === id).map(({ ti }) => ti % titles.length));
  let title = Math.floor(rand(city) * titles.length);
  while (taken.size < titles.length && taken.has(title)) title = (title + 1) % titles.length;
  return title;
}

/** Puts a new mission on the board; nothing when the city has too few heroes for it. */
export function postMission(city: City, wanted?: string, lord?: number): Mission | undefined {
  const levels = city.heroes.filter(({ state }) => state !== 'gone').map(({ level }) => level);
  levels.sort((a, b) => a - b);
  const n = levels.length;
  const row = n > 0 ? drawKind(city, n, wanted) : undefined;
  if (!row) return undefined;
  const { id, pct, shift, dur } = row;
  const assault = id === 'assault';
  const foe = assault ? (lord ?? Math.floor(rand(city) * RIVAL_LORDS.length)) : undefined;
  const place = Math.floor(pct * n + (rand(city) - 0.5) * 0.3 * n);
  const base = levels[clamp(place, 0, n - 1)] ?? 1;
  const might = foe === undefined ? 0 : mulLevels(lordPower(city, foe));
  const level = Math.max(1, Math.round(base + shift + might + (rand(city) - 0.5) * 4));
  const seconds = Math.round(randRange(city, ...dur));
  const team = (row.min + missionMaxTeam(city, { kind: id })) / 2;
  const mission: Mission = {
    id: city.nextId++,
    kind: id,
    ti: drawTitle(city, row),
    level,
    dur: seconds,
    pay: Math.round(row.pay * team * (seconds / 60) * heroRewardRef(city, level)),
    prize: 0,
    expire: city.time + BOARD_TIME,
    heroes: [],
    out: false,
  };
  if (foe !== undefined) mission.foe = foe;
  if (id === 'dungeon') mission.pw = medianPower(city);
  city.missions.list.push(mission);
  return mission;
}

export const drawOfferGap = (city: City): void => {
  city.missions.timer = randRange(city, ...OFFER_GAP);
};

/** Fills the board for a lord who has been away, and keeps it for him a while. Gives how many missions wait. */
export function refreshMissionBoard(city: City): number {
  const { list } = city.missions;
  while (list.length < missionSlots(city) && postMission(city));
  let waiting = 0;
  for (const mission of list) {
    if (mission.out) continue;
    waiting++;
    mission.expire = Math.max(mission.expire, city.time + BOARD_TIME);
    if (mission.heroes.length === 0) mission.hold = city.time + HOLD_TIME;
  }
  drawOfferGap(city);
  return waiting;
}

// Who goes

/** A volunteer or member of the team who can still go. */
export const isStillIn = (hero: Hero, mission: Mission): boolean =>
  hero.mis === mission.id && hero.state !== 'dead' && hero.state !== 'gone';

/** Where volunteers wait, before the notice board on the square. */
const BOARD_ANGLE = 278;
const waitingSpot = (place: number): Point => polarPoint(6.2, BOARD_ANGLE + (place - 2) * 9);

const TEAM_PACE = 4;
const TRAVEL_TIME = (2 * (LAND_ROAD_LENGTH + CITY_RADII.wallR)) / TEAM_PACE;

/** Enough have signed up, so that those who are free should come to the board. */
export const missionDue = (_city: City, mission: Mission): boolean =>
  !mission.out && mission.heroes.length >= missionKind(mission).min;

/** Sends a volunteer to the board, to wait for the others. */
export function joinMission(_city: City, hero: Hero, mission: Mission): void {
  hero.goal = { k: 'mission', id: mission.id };
  leaveGround(hero);
  walkTo(hero, ...waitingSpot(mission.heroes.indexOf(hero.id)));
}

const LEAST_CHANCE: ByTrait = { brave: 0.3, greedy: 0.38, normal: 0.55, loyal: 0.55, cautious: 0.7 };
const ATTRACTION: ByTrait = { brave: 1.1, greedy: 1.4, normal: 1, loyal: 0.9, cautious: 0.7 };
const LEAST_SCORE = 0.6;

/** How much the hero would like to go along; 0 when he wouldn't dare. */
function appeal(city: City, hero: Hero, mission: Mission, ownRate: number): number {
  const { min } = missionKind(mission);
  const most = missionMaxTeam(city, mission);
  if (mission.out || mission.kind === 'dungeon' || mission.heroes.length >= most || missionHeld(city, mission))
    return 0;
  const team = [hero];
  for (const id of mission.heroes) {
    const other = heroOf(city, id);
    if (other) team.push(other);
  }
  const size = team.length;
  const power = teamPower(city, mission, team) * Math.max(1, min / size);
  const chance = missionChance(power / missionNeed(city, mission));
  if (chance < LEAST_CHANCE[hero.trait]) return 0;
  const share = missionTeamShare(mission) / Math.max(size, (min + most) / 2);
  return (share / (ownRate * (mission.dur / 60 + 0.5))) * chance * ATTRACTION[hero.trait];
}

/** What calls a team before it is back; only for the first raid does everybody wait who would be late. */
export const callFor = (city: City, mission: Mission): Call | undefined =>
  wantedBy(city, undefined, beforeFirstRaid(city) ? missionTime(mission) : undefined);

/** A free hero looks at the board; true when he has signed up and goes there at once. */
export function pickMission(city: City, hero: Hero): boolean {
  if (wantedBy(city, hero)) return false;
  const early = beforeFirstRaid(city);
  const ownRate = heroRewardRef(city, hero.level);
  let best: Mission | undefined;
  let most = 0;
  for (const mission of city.missions.list) {
    if (early && callFor(city, mission)) continue;
    const score = appeal(city, hero, mission, ownRate);
    if (score <= most) continue;
    most = score;
    best = mission;
  }
  if (!best || most < LEAST_SCORE || rand(city) > Math.min(0.6, 0.2 * most)) return false;
  best.heroes.push(hero.id);
  hero.mis = best.id;
  pushEvent({ t: 'bark', id: hero.id, k: 'wb' });
  if (!missionDue(city, best)) return false;
  joinMission(city, hero, best);
  return true;
}

// Setting out

function sendParty(city: City, mission: Mission): void {
  const first = heroOf(city, mission.heroes[0] ?? -1);
  const party = first && city.parties?.find(({ id }) => id === first.party);
  if (!party) return;
  party.dg = mission.id;
  delete party.dw;
  delete party.ready;
}

/** Seconds until a team is back that sets out now. */
export const missionTime = ({ dur }: Mission): number => dur + TRAVEL_TIME;

export function departMission(city: City, mission: Mission): void {
  mission.out = true;
  delete mission.ready;
  mission.end = city.time + missionTime(mission);
  const names: string[] = [];
  for (const id of mission.heroes) {
    const hero = heroOf(city, id);
    if (!hero) continue;
    hero.mis = mission.id;
    hero.goal = { k: 'mission', id: mission.id, go: true };
    leaveGround(hero);
    const x = gatePoint[0] + randRange(city, -1, 1);
    const z = gatePoint[1] + randRange(city, -1, 1);
    walkTo(hero, x, z, LAND_ROAD);
    names.push(firstName(hero.name));
  }
  if (mission.kind === 'dungeon') sendParty(city, mission);
  const { icon } = missionKind(mission);
  pushLog(city, line('mission.log.out', { names: names.join(', '), icon, title: missionCalled(mission) }), 'hero');
}

/** Gives the lord back what he had added to the pay. */
export function refundPrize(city: City, mission: Mission): void {
  city.treasury += mission.prize;
  city.income.spent = Math.max(0, city.income.spent - mission.prize);
  mission.prize = 0;
}

/** Frees whoever has signed up for other errands. */
export function releaseTeam(city: City, mission: Mission): void {
  for (const id of mission.heroes) {
    const hero = heroOf(city, id);
    if (hero?.mis === mission.id) hero.mis = undefined;
  }
}
