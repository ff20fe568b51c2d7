import { monsterXp, xpLevelFactor } from '../../core/formulas/formulas';
import { clamp } from '../../core/math';
import { rand, randPick, randRange } from '../../core/rand';
import { said, type Words } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { heroMaxHp, leaveGround } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { firstName } from '../../core/tables/names';
import type { City, Mission, MissionResult } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { lordGrudge } from '../defence/sieges';
import { heroDied } from '../heroes/death';
import { grantXp } from '../heroes/gain';
import { addMedals } from '../heroes/partycmd';
import { gatePoint, heroOf } from '../heroes/roster';
import { squareSpot, walkTo } from '../land/routing';
import { serverTime } from '../step/clock';
import { pushEvent } from '../step/events';
import { stewardOpen } from '../town/goods';
import { lordGives } from '../town/purse';
import {
  isStillIn,
  MISSION_TREASURY_CUT,
  missionCalled,
  missionChance,
  missionKind,
  missionNeed,
  missionTeamShare,
  missionTreasuryShare,
  refundPrize,
  teamPower,
} from './missions';

/** A team comes home: what it won, what it cost, and who tells of it. */

/** What a team that failed gets of its share, for its trouble. */
const CONSOLATION = 0.2;
const SECOND_FIND = 0.25;
export const DUNGEON_MEDALS = 3;
const RESULTS_KEPT = 6;

interface Outcome {
  readonly mission: Mission;
  readonly title: Words;
  readonly ok: boolean;
  readonly team: readonly Hero[];
  /** Gold for each of the team. */
  readonly share: number;
  readonly deathChance: number;
  /** The master priest who can raise one of the fallen, and whom he has raised. */
  readonly priest: Hero | undefined;
  raised: Hero | undefined;
  readonly living: Hero[];
  readonly dead: Hero[];
}

const namesOf = (heroes: readonly Hero[]): string[] => heroes.map(({ name }) => firstName(name));
const isHealer = ({ cls }: Hero): boolean => CLASS_BY_ID[cls]?.role === 'heal';

function deathChance(mission: Mission, team: readonly Hero[], ratio: number, ok: boolean): number {
  let chance = missionKind(mission).death * clamp(1.8 - ratio, 0.2, 1.2) * (ok ? 0.2 : 1);
  if (mission.kind !== 'dungeon') return chance;
  if (team.some(isHealer)) chance *= 0.5;
  if (team.some(({ cls }) => CLASS_BY_ID[cls]?.role === 'ward')) chance *= 0.75;
  return chance;
}

/** Whether he is lost: once, a master priest brings another back. */
function isLost(city: City, hero: Hero, outcome: Outcome): boolean {
  if (rand(city) >= outcome.deathChance) return false;
  const { priest, raised, title } = outcome;
  if (!priest || priest === hero || raised) return true;
  outcome.raised = hero;
  heroNote(city, hero, said('mission.note.raised', { name: firstName(priest.name), title }));
  return false;
}

/** What the mission teaches one of its team if it goes well. */
export const missionXp = (mission: Mission, { level }: Hero): number =>
  missionKind(mission).xp * (mission.dur / 60) * monsterXp('blob', mission.level) * xpLevelFactor(level, mission.level);

function comeHome(city: City, hero: Hero, outcome: Outcome): void {
  const { mission, title, ok, share, team } = outcome;
  const prize = mission.prize / team.length;
  hero.x = gatePoint[0] + randRange(city, -1.5, 1.5);
  hero.z = gatePoint[1] + randRange(city, -1.5, 1.5);
  leaveGround(hero);
  hero.gold += share - prize;
  lordGives(hero, prize);
  hero.earned += share;
  if (isLost(city, hero, outcome)) {
    heroDied(city, hero);
    hero.goal = { k: 'idle' };
    outcome.dead.push(hero);
    return;
  }
  outcome.living.push(hero);
  if (ok) {
    grantXp(city, hero, missionXp(mission, hero));
    heroNote(city, hero, said('mission.note.done', { title }));
  }
  hero.hp = heroMaxHp(city, hero) * (ok ? randRange(city, 0.55, 0.9) : randRange(city, 0.15, 0.35));
  hero.happiness = clamp(hero.happiness + (ok ? 6 : -4), 0, 100);
  hero.goal = { k: 'idle' };
  walkTo(hero, ...squareSpot(city));
}

/** Finds go into the bag of one who lived, and with him to the Steward. */
function findGoods(city: City, { mission, ok, living }: Outcome): string | undefined {
  if (!ok || living.length === 0 || !stewardOpen(city)) return undefined;
  const { good, goods } = missionKind(mission);
  const chances = mission.kind === 'raid' ? [good, SECOND_FIND] : [good];
  let first: string | undefined;
  for (const chance of chances) {
    if (rand(city) >= chance) continue;
    const found = randPick(city, goods);
    const bag = (randPick(city, living).goods ??= {});
    bag[found] = (bag[found] ?? 0) + 1;
    first ??= found;
  }
  return first;
}

function bookTreasury(city: City, gold: number): void {
  city.treasury += gold;
  city.income.tax += gold;
  city.income.mis = (city.income.mis ?? 0) + gold;
  city.totals.tax += gold;
  city.missions.gold += gold;
}

function count(city: City, { mission, ok, dead }: Outcome): void {
  const { missions } = city;
  if (ok) missions.done++;
  else missions.failed++;
  if (ok && mission.lord) missions.lordDone = (missions.lordDone ?? 0) + 1;
  missions.deaths += dead.length;
}

function tell(city: City, outcome: Outcome, result: MissionResult, extra: Words): void {
  const { mission, title, ok, team, dead, raised, priest } = outcome;
  const news = { icon: missionKind(mission).icon, title, names: namesOf(team).join(', ') };
  if (ok) pushLog(city, line('mission.log.ok', { ...news, gold: result.gold, share: result.share }, extra), 'good');
  else pushLog(city, line('mission.log.fail', news), 'bad');
  if (dead.length > 0) pushLog(city, line('mission.log.dead', { names: result.dead.join(', '), title }), 'bad');
  if (raised && priest) pushLog(city, line('mission.log.raised', { name: firstName(priest.name), title }), 'good');
}

/** The team listed as it set out; who has died or left meanwhile is no part of it any more. */
function returningTeam(city: City, mission: Mission): Hero[] {
  const team: Hero[] = [];
  for (const id of mission.heroes) {
    const hero = heroOf(city, id);
    if (!hero) continue;
    if (isStillIn(hero, mission)) team.push(hero);
    if (hero.mis === mission.id) hero.mis = undefined;
  }
  return team;
}

export function resolveMission(city: City, mission: Mission): void {
  const party = city.parties?.find(({ dg }) => dg === mission.id);
  delete party?.dg;
  const team = returningTeam(city, mission);
  if (team.length === 0) {
    refundPrize(city, mission);
    return;
  }
  const ratio = teamPower(city, mission, team) / missionNeed(city, mission);
  const ok = rand(city) < missionChance(ratio);
  let extra: Words = mission.foe === undefined ? '' : lordGrudge(city, mission.foe, ok);
  if (!ok) refundPrize(city, mission);
  const teamGold = ok ? missionTeamShare(mission) : mission.pay * (1 - MISSION_TREASURY_CUT) * CONSOLATION;
  const cityGold = ok ? missionTreasuryShare(mission) : 0;
  bookTreasury(city, cityGold);

  const dungeon = mission.kind === 'dungeon';
  const outcome: Outcome = {
    mission,
    title: missionCalled(mission),
    ok,
    team,
    share: teamGold / team.length,
    deathChance: deathChance(mission, team, ratio, ok),
    priest: dungeon ? team.find((hero) => isHealer(hero) && (hero.rank ?? 0) >= 2) : undefined,
    raised: undefined,
    living: [],
    dead: [],
  };
  for (const hero of team) comeHome(city, hero, outcome);
  const good = findGoods(city, outcome);
  count(city, outcome);

  const result: MissionResult = {
    t: city.time,
    kind: mission.kind,
    ti: mission.ti,
    ok,
    gold: Math.round(cityGold),
    share: Math.round(teamGold),
    names: namesOf(team),
    dead: namesOf(outcome.dead),
  };
  const now = serverTime(city);
  if (now !== undefined) result.at = now;
  if (good) result.good = good;
  if (mission.foe !== undefined) result.foe = mission.foe;
  if (outcome.raised) result.rz = firstName(outcome.raised.name);
  if (dungeon && ok) {
    if (party) party.dung = (party.dung ?? 0) + 1;
    if (buildingLevel(city, 'lodge') > 0) {
      addMedals(city, DUNGEON_MEDALS);
      result.ni = DUNGEON_MEDALS;
      extra = [extra, said('mission.log.nisan', { n: DUNGEON_MEDALS })];
    }
  }
  city.missions.last = [result, ...city.missions.last].slice(0, RESULTS_KEPT);
  tell(city, outcome, result, extra);

  if (cityGold > 0) {
    const amount = Math.round(cityGold);
    pushEvent({ t: 'coin', x: gatePoint[0], z: gatePoint[1], amount, kind: 'bounty' });
  }
  pushEvent({ t: 'mission', done: result, ...(mission.lord && { lord: true }) });
}
