import { payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { counted } from '../../core/said';
import { line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { CubeRun, CubeState, CubeTeam } from '../../core/types/cube';
import { serverTime } from '../step/clock';
import {
  type CubeCity,
  checkCubeRun,
  cubePlaces,
  cubeRating,
  cubeReference,
  cubeTrait,
  formCubeTeams,
  mergeCubeTeams,
  recruitCubeHeroes,
  removeCubeHero,
  waitInVain,
} from './crew';
import { cubeFocusFee, cubeGoalsOffered, cubeGoalTarget, cubeRareOf, GOAL_MEDALS } from './cycle';
import { cubeLeaving } from './leaving';
import { applyCubeRound, closeCubeRun, leaderOf, tell } from './outcome';
import {
  CUBE_KING_NIGHTS,
  CUBE_PHASES,
  CUBE_RARES,
  CUBE_WEEK_PHASES,
  cubeAllowed,
  cubeDay,
  cubeEventOf,
  cubeGoalCalled,
  cubeHeroesInside,
  cubeIsKingNight,
  cubeIsNight,
  cubeLimit,
  cubePhaseStart,
  cubeQuota,
  cubeQuotaMax,
  cubeRand,
  cubeRareNews,
  cubeState,
  cubeTeamCalled,
  isEyeDay,
  kingComes,
  phaseIndex,
} from './record';
import { cubeRound } from './resolve';
import type { CubeRoundInput, CubeTeamInput } from './tower';
import { shopForPhase, updateCubeBridges } from './works';

/**
 * The event from phase to phase. Each is resolved when it starts, shown while it runs, and applied when the next one
 * starts; nobody has to watch for that.
 */

const KING_HP = 198;
const CUBE_BOSS_EXP = 0.95;

// The start of an event and of its phases

function openCubeRun({ city }: CubeCity, kup: CubeState, event: number, phase: number): CubeRun {
  Object.assign(kup, { foc: -1, wt: 0, ward: 0, pool: 0 });
  delete kup.sc;
  delete kup.bs;
  const ref = cubeReference(city);
  const run: CubeRun = { e: event, i: phase - 1, t: [], wait: [], log: [], pts: 0, kills: 0, nid: 1, ref, ord: [] };
  kup.run = run;
  pushLog(city, line(kup.q === 0 ? 'kups.log.idle' : 'kups.log.open'), 'info');
  tell('start', { i: phase });
  return run;
}

/** Whom the lord's lower quota sends home. */
function trimToQuota(at: CubeCity, run: CubeRun): void {
  const { city } = at;
  const { ids, towers } = cubeLeaving(city, run, cubeLimit(city));
  if (ids.length === 0) return;
  const fallen = towers.map((team) => line('kups.log.left', { team: cubeTeamCalled(run, team), fl: team.fl }));
  const before = run.paid?.gold ?? 0;
  for (const id of ids) removeCubeHero(at, run, id, true);
  pushLog(city, line('kups.log.home', { n: ids.length, pay: (run.paid?.gold ?? 0) - before }), 'info');
  for (const tower of fallen) pushLog(city, tower, 'bad');
}

/** Whoever sets out in the last phase finds the gate shut. */
const isLastPhase = (phase: number): boolean => phase === CUBE_PHASES - 1;

function gatherCrews(at: CubeCity, kup: CubeState, run: CubeRun, phase: number): void {
  trimToQuota(at, run);
  const arrived = [...run.wait];
  const free = () => Math.max(0, cubeQuota(at.city) - cubeHeroesInside(at.city).length);
  const places = isLastPhase(phase) ? 0 : cubePlaces(run, free());
  if (places > 0 && cubeAllowed(at.city)) recruitCubeHeroes(at, kup, run, places, !isCalled(at.city, run, phase));
  formCubeTeams(at, kup, run, arrived);
  mergeCubeTeams(run);
  if (waitInVain(run, free())) for (const id of run.wait) removeCubeHero(at, run, id, false);
}

/** Heroes hear that a phase begins within so many milliseconds, if their lord is there. */
const CALL_MS = 120_000;

/** The phase has begun before the lord's eyes. */
function isCalled(city: City, { e }: CubeRun, phase: number): boolean {
  const now = serverTime(city);
  return now === undefined || now - cubePhaseStart(e * CUBE_WEEK_PHASES + phase) < CALL_MS;
}

/** Pays for the job that is called for in this phase, and gives it; -1 is none, as always without the lord. */
function payIncentive(city: City, kup: CubeState, run: CubeRun, phase: number): number {
  if (kup.foc < 0 || run.t.length === 0 || !isCalled(city, run, phase)) return -1;
  const fee = cubeFocusFee(city);
  if (city.treasury >= fee) payGold(city, fee);
  else {
    kup.foc = -1;
    pushLog(city, line('kups.log.focusOff'), 'bad');
  }
  return kup.foc;
}

function summonKing(city: City, run: CubeRun, phase: number, announce: boolean): void {
  if (run.boss || !cubeIsKingNight(phase)) return;
  const hp = Math.round(KING_HP * Math.max(3, cubeQuotaMax(city)) ** CUBE_BOSS_EXP);
  run.boss = { hp, max: hp };
  if (!announce) return;
  pushLog(city, line('kups.log.boss', { n: counted(CUBE_KING_NIGHTS.length) }), 'bad');
  tell('boss', { i: phase, n: hp });
}

function setGoal(city: City, kup: CubeState, run: CubeRun, phase: number, announce: boolean): void {
  const { gq: k, gn = Number.POSITIVE_INFINITY } = kup;
  if (k === undefined || cubeIsNight(phase)) return;
  delete kup.gq;
  delete kup.gn;
  const d = cubeDay(phase);
  if (run.t.length === 0 || !cubeGoalsOffered(run, d).includes(k)) return;
  // Teams that have come since he read the number ask no more of him.
  const n = Math.min(gn, cubeGoalTarget(k, run.t.length, d));
  run.gl = { d, k, n };
  if (announce) pushLog(city, line('kups.log.goal', { g: cubeGoalCalled(k, n), nis: GOAL_MEDALS }), 'info');
}

function openEye(city: City, run: CubeRun, phase: number, announce: boolean): void {
  if (!kingComes(run, phase + 1)) return;
  const team = leaderOf(run, 0);
  if (!team) {
    delete run.kt;
    return;
  }
  run.kt = team.id;
  if (!announce) return;
  pushLog(city, line('kups.log.eye', { team: cubeTeamCalled(run, team) }), 'bad');
  tell('eye', { i: phase, team: team.id });
}

function rareAt(city: City, run: CubeRun, phase: number, announce: boolean): number | undefined {
  const rare = cubeRareOf(run.e).find(({ i }) => i === phase)?.k;
  if (rare === undefined || !announce) return rare;
  pushLog(city, cubeRareNews(rare), CUBE_RARES[rare] === 'red' ? 'bad' : 'good');
  tell('rare', { i: phase, n: rare });
  return rare;
}

function teamInput({ city, heroes }: CubeCity, run: CubeRun, team: CubeTeam): CubeTeamInput {
  const ordered = team.od.some((level) => level > 0);
  return {
    id: team.id,
    fl: team.fl,
    pr: team.pr,
    base: team.base,
    m: [...team.m],
    dep: team.dep,
    sh: team.sh,
    ...(team.br === undefined ? {} : { br: team.br, bb: team.bb ?? 0 }),
    ...(ordered ? { df: [...team.df], od: [...team.od], dk: team.dk } : {}),
    h: team.h.flatMap((id, place) => {
      const hero = heroes.get(id);
      if (!hero) return [];
      return {
        id,
        r: cubeRating(city, run, hero),
        w: team.w[place] ?? 0,
        tr: cubeTrait(hero.trait),
        rg: CLASS_BY_ID[hero.cls]?.attack === 'melee' ? 0 : 1,
        rest: team.rest.includes(id),
      };
    }),
  };
}

function startCubePhase(at: CubeCity, kup: CubeState, run: CubeRun, phase: number, latest: boolean): void {
  const { city } = at;
  checkCubeRun(at, run);
  gatherCrews(at, kup, run, phase);
  // Where nobody is, nothing happens that its lord would hear of.
  const announce = latest && run.t.length > 0;
  if (!cubeIsNight(phase)) updateCubeBridges(city, kup, run, announce);
  const foc = payIncentive(city, kup, run, phase);
  for (const team of run.t) shopForPhase(kup, team, at.heroes);
  summonKing(city, run, phase, announce);
  setGoal(city, kup, run, phase, announce);
  openEye(city, run, phase, announce);
  const rare = rareAt(city, run, phase, announce);
  const watched = run.kt !== undefined && (isEyeDay(phase) || cubeIsKingNight(phase));
  const input: CubeRoundInput = {
    i: phase,
    foc,
    ward: kup.ward,
    ...(run.boss && run.boss.hp > 0 ? { boss: run.boss.hp, bm: run.boss.max } : {}),
    ...(rare === undefined ? {} : { rare }),
    ...(watched ? { kt: run.kt } : {}),
    t: run.t.map((team) => teamInput(at, run, team)),
  };
  run.cur = cubeRound(input, Math.trunc(cubeRand(kup) * 2147483647));
  run.i = phase;
  if (announce) tell(cubeIsNight(phase) ? 'night' : 'day', { i: phase, n: cubeDay(phase) });
}

// The clock

/** Plays a run up to a phase, one by one; only the last is news to whoever comes back after a while. */
function playTo(at: CubeCity, kup: CubeState, run: CubeRun, last: number): void {
  for (let phase = run.i + 1; phase <= last; phase++) {
    applyCubeRound(at, kup, run, phase === last);
    startCubePhase(at, kup, run, phase, phase === last);
  }
}

const cubeCity = (city: City): CubeCity => ({ city, heroes: new Map(city.heroes.map((hero) => [hero.id, hero])) });

/** The city's age ends while the event still runs: what was earned until then counts. */
export function leaveCube(city: City): void {
  const { kup } = city;
  if (kup?.run) closeCubeRun(cubeCity(city), kup, kup.run, false);
}

/** Brings the event up to a global phase number; the server counts them. */
export function advanceCube(city: City, phase: number): string | undefined {
  if (!Number.isSafeInteger(phase) || phase < 0) return t('net.cmd.bad');
  if (city.kup && phase < city.kup.hi) return t('kups.err.stale');
  const event = cubeEventOf(phase);
  const index = phaseIndex(phase);
  const open = index < CUBE_PHASES;
  if (!city.kup && !(open && cubeAllowed(city))) return t('kups.err.closed');
  const kup = cubeState(city);
  const at = cubeCity(city);
  kup.hi = phase;
  const { run } = kup;
  if (run && (run.e !== event || !open)) {
    playTo(at, kup, run, CUBE_PHASES - 1);
    closeCubeRun(at, kup, run, true);
  }
  if (!open) return undefined;
  if (kup.run) playTo(at, kup, kup.run, index);
  else if (cubeAllowed(city) && !isLastPhase(index)) playTo(at, kup, openCubeRun(at, kup, event, index), index);
  return undefined;
}
