/*
 * Moves a city's event to a given phase and keeps its record. advanceCube is the way in: it
 * finishes a run that belongs to another event or whose event is over, opens a new one where
 * allowed, and lets playTo step through the phases due. Each step first books the result held in
 * run.cur onto teams, totals and goal, then readies crews, fees, king and eye, and puts the next
 * result into run.cur. Teams therefore stay one phase behind what run.cur already knows.
 * closeCubeRun books the last result, pays the heroes and turns the run into a record.
 */
import { CLASS_BY_ID } from '../../core/classes';
import { t } from '../../core/i18n';
import { heroNote, pushLog } from '../../core/log';
import { firstName } from '../../core/names';
import type { City } from '../../core/types/city';
import type {
  CubeRoundLog,
  CubeRoundResult,
  CubeRun,
  CubeState,
  CubeTeam,
  CubeTeamResult,
  CubeTeamSummary,
} from '../../core/types/cube';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../../sim/events';
import {
  type CubeCity,
  checkCubeRun,
  cubeRating,
  cubeReference,
  cubeTrait,
  formCubeTeams,
  mergeCubeTeams,
  payCubeHero,
  recruitCubeHeroes,
  releaseCubeHero,
  removeCubeHero,
} from './crew';
import { cubeFocusFee, cubeGoalsOffered, cubeGoalTarget, cubeRareOf, GOAL_MEDALS } from './cycle';
import {
  CUBE_DEFENCES,
  CUBE_GOALS,
  CUBE_NIGHT_GOALS,
  CUBE_PHASES,
  CUBE_RARES,
  cubeAllowed,
  cubeBossDealt,
  cubeBossTier,
  cubeDay,
  cubeDefenceName,
  cubeEventOf,
  cubeGoalLabel,
  cubeHeroesInside,
  cubeIsKingNight,
  cubeIsNight,
  cubeQuota,
  cubeQuotaMax,
  cubeRand,
  cubeState,
  cubeTeamLabel,
  isEyeDay,
  phaseIndex,
} from './record';
import { cubeRound } from './resolve';
import type { CubeRoundInput, CubeTeamInput } from './tower';
import { bridgePairs, shopForPhase, teamById, updateCubeBridges } from './works';

/**
 * The event from phase to phase. Each is resolved when it starts, shown while it runs, and applied when the next one
 * starts; nobody has to watch for that.
 */

const LOG_PHASES = 72;
/**
 * Length of kup.last, newest first; closing a fifth event drops the oldest.
 */
const EVENTS_KEPT = 4;
const HOLD_POINTS = 30;
/**
 * Only full lots count: 1250 points give 2 medals.
 */
const POINTS_PER_MEDAL = 600;
const MEDALS_PER_BOSS_TIER = 6;
/**
 * Scaled by the highest quota, with 3 as the least, to the power CUBE_BOSS_EXP: a quota of 3 gives
 * 562 health, one of 100 gives 15728.
 */
const KING_HP = 198;
const CUBE_BOSS_EXP = 0.95;

const tell = (k: string, more: Record<string, number>): void => pushEvent({ t: 'kup', k, ...more });

/** The tallest team, the earlier on a tie; a tower needs a floor to lead. */
function leaderOf(run: CubeRun, least = 1): CubeTeam | undefined {
  let leader: CubeTeam | undefined;
  for (const team of run.t) if (team.fl >= least && (!leader || team.fl > leader.fl)) leader = team;
  return leader;
}

// The start of an event and of its phases

function openCubeRun({ city }: CubeCity, kup: CubeState, event: number, phase: number): CubeRun {
  // The run starts with i one below the opening phase, because playTo begins at i + 1. Opened at
  // phase 5 it holds 4, so phase 5 is played and the earlier ones are skipped.
  Object.assign(kup, { foc: -1, wt: 0, ward: 0, pool: 0 });
  delete kup.sc;
  delete kup.bs;
  const ref = cubeReference(city);
  const run: CubeRun = { e: event, i: phase - 1, t: [], wait: [], log: [], pts: 0, kills: 0, nid: 1, ref, ord: [] };
  kup.run = run;
  pushLog(city, t('kups.log.open'), 'info');
  tell('start', { i: phase });
  return run;
}

/** After a lower quota the newest leave first, a party as a whole. */
function trimToQuota(at: CubeCity, run: CubeRun): void {
  const quota = cubeQuota(at.city);
  // Ends only because removeCubeHero takes heroes out of the run. A party can carry the count
  // below the quota: with quota 5 and 6 inside, a newest party of 3 leaves 3, and gatherCrews then
  // sees 2 free places.
  while (run.ord.length > 0 && cubeHeroesInside(at.city).length > quota) {
    const newest = run.ord.at(-1) ?? -1;
    const party = at.heroes.get(newest)?.party;
    // The filter builds a new list, so removing heroes from run.ord does not disturb the loop over
    // those leaving.
    const leaving = party === undefined ? [newest] : run.ord.filter((id) => at.heroes.get(id)?.party === party);
    for (const id of leaving) removeCubeHero(at, run, id, true);
  }
}

function gatherCrews(at: CubeCity, kup: CubeState, run: CubeRun): void {
  trimToQuota(at, run);
  // Copied before recruiting, so that formCubeTeams gets those who were waiting already and not
  // the recruits of this phase.
  const arrived = [...run.wait];
  const places = cubeQuota(at.city) - cubeHeroesInside(at.city).length;
  if (places > 0 && cubeAllowed(at.city)) recruitCubeHeroes(at, kup, run, places);
  formCubeTeams(at, kup, run, arrived);
  mergeCubeTeams(run);
}

/**
 * Has to run before the round's input is built, which reads kup.foc. Without a focus or without
 * teams nothing is charged; a treasury that equals the fee still pays.
 */
function payIncentive(city: City, kup: CubeState, run: CubeRun): void {
  if (kup.foc < 0 || run.t.length === 0) return;
  const fee = cubeFocusFee(city);
  if (city.treasury >= fee) {
    city.treasury -= fee;
    city.income.spent += fee;
    return;
  }
  // An unpaid focus is dropped for good, not just for this phase; it has to be set again.
  kup.foc = -1;
  pushLog(city, t('kups.log.focusOff'), 'bad');
}

function summonKing(city: City, run: CubeRun, phase: number, announce: boolean): void {
  // A king who is already there is kept, so his wounds carry over from one king night to the next.
  if (run.boss || !cubeIsKingNight(phase)) return;
  const hp = Math.round(KING_HP * Math.max(3, cubeQuotaMax(city)) ** CUBE_BOSS_EXP);
  run.boss = { hp, max: hp };
  if (!announce) return;
  pushLog(city, t('kups.log.boss'), 'bad');
  tell('boss', { i: phase, n: hp });
}

function setGoal(city: City, kup: CubeState, run: CubeRun, phase: number, announce: boolean): void {
  const k = kup.gq;
  // A goal picked for the next day survives the night here, since the return comes before the
  // delete.
  if (k === undefined || cubeIsNight(phase)) return;
  // From here the pick is used up, even if there are no teams or that day does not offer it.
  delete kup.gq;
  const d = cubeDay(phase);
  if (run.t.length === 0 || !cubeGoalsOffered(run.e, d).includes(k)) return;
  const n = cubeGoalTarget(k, run.t.length, d);
  run.gl = { d, k, n };
  if (announce) pushLog(city, t('kups.log.goal', { g: cubeGoalLabel(k, n), nis: GOAL_MEDALS }), 'info');
}

function openEye(city: City, run: CubeRun, phase: number, announce: boolean): void {
  // Once the king is beaten no eye opens; a run that has not met him yet still gets one.
  if (!isEyeDay(phase) || (run.boss && run.boss.hp <= 0)) return;
  // A least floor of 0 lets a team that has built nothing be the target, so the eye finds one
  // whenever there are teams.
  const team = leaderOf(run, 0);
  if (!team) {
    delete run.kt;
    return;
  }
  run.kt = team.id;
  if (!announce) return;
  pushLog(city, t('kups.log.eye', { team: cubeTeamLabel(run, team) }), 'bad');
  tell('eye', { i: phase, team: team.id });
}

function rareAt(city: City, run: CubeRun, phase: number, announce: boolean): number | undefined {
  const rare = cubeRareOf(run.e).find(({ i }) => i === phase)?.k;
  // Kind 0 is a valid rare, hence the test against undefined. The kind is returned even when no
  // news is wanted, because the round needs it either way.
  if (rare === undefined || !announce) return rare;
  const kind = CUBE_RARES[rare];
  pushLog(city, t(`kups.log.rare.${kind}`), kind === 'red' ? 'bad' : 'good');
  tell('rare', { i: phase, n: rare });
  return rare;
}

/**
 * Lists are copied, so the round works on its own arrays and the team changes only when
 * applyToTeam books the result.
 */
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
      // A hero missing from the map is left out, yet place still counts along team.h, so the
      // weights in team.w stay with their owners.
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

function startCubePhase(at: CubeCity, kup: CubeState, run: CubeRun, phase: number, announce: boolean): void {
  const { city } = at;
  // The order matters: crews must be settled before bridges, fee and shopping look at the teams,
  // and king, goal and eye must be set before the input is put together.
  checkCubeRun(at, run);
  gatherCrews(at, kup, run);
  if (!cubeIsNight(phase)) updateCubeBridges(city, kup, run, announce);
  payIncentive(city, kup, run);
  for (const team of run.t) shopForPhase(kup, team, at.heroes);
  summonKing(city, run, phase, announce);
  setGoal(city, kup, run, phase, announce);
  openEye(city, run, phase, announce);
  const rare = rareAt(city, run, phase, announce);
  // The target is kept in run.kt between phases but handed to the round only on eye days and king
  // nights.
  const watched = run.kt !== undefined && (isEyeDay(phase) || cubeIsKingNight(phase));
  const input: CubeRoundInput = {
    i: phase,
    foc: kup.foc,
    ward: kup.ward,
    ...(run.boss && run.boss.hp > 0 ? { boss: run.boss.hp, bm: run.boss.max } : {}),
    ...(rare === undefined ? {} : { rare }),
    ...(watched ? { kt: run.kt } : {}),
    t: run.t.map((team) => teamInput(at, run, team)),
  };
  run.cur = cubeRound(input, Math.trunc(cubeRand(kup) * 2147483647));
  // Marks the phase as started, so another call with the same number finds nothing left to play.
  run.i = phase;
  if (announce) tell(cubeIsNight(phase) ? 'night' : 'day', { i: phase, n: cubeDay(phase) });
}

// What a phase leaves behind

function tellDefences({ city, heroes }: CubeCity, run: CubeRun, team: CubeTeam, built: readonly number[]): void {
  // Compares the new levels with team.df, so it must be called before applyToTeam overwrites them.
  // Only a rise is news; a level that fell or stayed is passed over.
  for (const kind of CUBE_DEFENCES.keys()) {
    const n = built[kind] ?? 0;
    if (n <= (team.df[kind] ?? 0)) continue;
    const words = { team: cubeTeamLabel(run, team), p: cubeDefenceName(kind), n };
    const h = heroes.get(team.ob[kind] ?? -1)?.name;
    pushLog(city, h ? t('kups.log.defBy', { ...words, h }) : t('kups.log.def', words), 'info');
    tell('def', { team: team.id, i: kind, n });
  }
}

function applyToTeam(at: CubeCity, run: CubeRun, team: CubeTeam, result: CubeTeamResult, announce: boolean): void {
  team.fl = result.f1;
  team.pr = result.p1 ?? 0;
  team.base = result.b1;
  // bb lives only beside a br and only while it is not zero.
  if (team.br !== undefined && result.bb) team.bb = result.bb;
  else delete team.bb;
  team.pts += result.pts;
  team.kills += result.kills;
  team.bd += result.bd;
  // Counts the floor at the start as well: a team that went from 7 down to 5 still has a best of
  // at least 7.
  team.best = Math.max(team.best, result.f0, result.f1);
  team.m = [...result.m];
  team.dep = result.dep;
  const built = result.df ?? team.df.map(() => 0);
  if (announce) tellDefences(at, run, team, built);
  team.df = [...built];
  team.dk = result.dk ?? 0;
  // The result lists heroes as they stood when the phase began, so each is looked up by id in
  // team.h; one who has left since is skipped.
  for (const [i, id] of result.h.entries()) {
    const place = team.h.indexOf(id);
    if (place < 0) continue;
    const points = result.hp[i] ?? 0;
    team.kp[place] = (team.kp[place] ?? 0) + points;
    team.ke[place] = (team.ke[place] ?? 0) + points;
    team.ph[place] = (team.ph[place] ?? 0) + 1;
  }
  // Those who fell and are still in the team go into the next phase's input marked as resting.
  team.rest = result.fall.filter((id) => team.h.includes(id));
  if (announce) for (const id of team.rest) tell('fall', { id, team: team.id });
}

function measureGoal(kind: number, { t: teams }: CubeRoundResult): number {
  const sum = (of: (team: CubeTeamResult) => number): number => teams.reduce((all, team) => all + of(team), 0);
  switch (CUBE_GOALS[kind]) {
    case 'up':
      // Floors built, not floors gained: from 4 to 5 with 2 lost on the way counts 3.
      return sum(({ f0, f1, lost }) => Math.max(0, f1 + lost - f0));
    case 'chest':
      return sum(({ ch }) => ch);
    case 'clean':
      return sum(({ cl }) => cl ?? 0);
    case 'kills':
      return sum(({ kills }) => kills);
    default:
      return sum(({ lost }) => lost);
  }
}

function judgeGoal(city: City, run: CubeRun, result: CubeRoundResult, announce: boolean): void {
  const { gl } = run;
  // A set ok means the goal has been judged, so its medals are added once.
  if (!gl || gl.ok !== undefined) return;
  // Day d is phase 2d and its night 2d + 1: a goal of day 3 is judged on the result of phase 6, or
  // of phase 7 if it is a night goal.
  if (result.i !== 2 * gl.d + (CUBE_NIGHT_GOALS.includes(gl.k) ? 1 : 0)) return;
  const v = measureGoal(gl.k, result);
  // The safe goal is met only when no floor was lost at all; gl.n plays no part in it.
  const met = CUBE_GOALS[gl.k] === 'safe' ? v <= 0 : v >= gl.n;
  gl.v = v;
  gl.ok = met ? 1 : 0;
  if (met) {
    run.gb = (run.gb ?? 0) + GOAL_MEDALS;
    run.gw = (run.gw ?? 0) + 1;
  }
  const words = { g: cubeGoalLabel(gl.k, gl.n), nis: GOAL_MEDALS };
  pushLog(city, t(met ? 'kups.log.goalOk' : 'kups.log.goalNo', words), met ? 'good' : 'info');
  if (announce) tell('goal', { n: gl.ok });
}

function wearKing(city: City, run: CubeRun, result: CubeRoundResult, announce: boolean): void {
  if (run.boss && result.boss !== undefined) run.boss.hp = result.boss;
  if (result.bk) {
    pushLog(city, t('kups.log.bossDown'), 'good');
    if (announce) tell('boss', { n: 0 });
  }
  // Without kr the target stays in run.kt for a later phase. With it the target is cleared below,
  // whether the team held or not.
  if (!result.kr) return;
  const target = teamById(run, result.kr.t);
  if (target && result.t.some(({ id, hd }) => id === target.id && hd)) {
    pushLog(city, t('kups.log.hold', { team: cubeTeamLabel(run, target), n: HOLD_POINTS }), 'good');
    if (announce) tell('hold', { team: target.id });
  }
  delete run.kt;
}

function tellRace(city: City, run: CubeRun, before: CubeTeam | undefined): void {
  const leader = leaderOf(run);
  // Teams are changed in place, so before is the old leader with its new floor. If it fell from 10
  // to 7 while another stands at 8, that is a pass; level at 8 it is none.
  if (!before || !leader || leader === before || leader.fl <= before.fl) return;
  const words = { a: cubeTeamLabel(run, leader), b: cubeTeamLabel(run, before), fl: leader.fl };
  pushLog(city, t('kups.log.pass', words), 'info');
}

/** The log keeps what happened, not what the next phase needed. */
function logged(result: CubeRoundResult): CubeRoundLog {
  return {
    ...result,
    t: result.t.map(
      ({ h: _h, hp: _hp, m: _m, dep: _dep, df: _df, dk: _dk, nw: _nw, dw: _dw, to: _to, toi: _i, ...kept }) => kept,
    ),
  };
}

function applyCubeRound(at: CubeCity, kup: CubeState, run: CubeRun, announce: boolean): void {
  const result = run.cur;
  if (!result) return;
  // Taken off first, so that a result is never booked twice. A freshly opened run has none and
  // leaves at the check above.
  delete run.cur;
  const { city } = at;
  // Leader and standing bridges are noted before the teams change; tellRace and the bridge news
  // compare against them afterwards.
  const leader = leaderOf(run);
  const stood = new Set(bridgePairs(run, true).map(([{ id }]) => id));
  for (const one of result.t) {
    run.pts += one.pts;
    run.kills += one.kills;
    // The run's totals above count the result even if its team is gone.
    const team = teamById(run, one.id);
    if (!team) continue;
    applyToTeam(at, run, team, one, announce);
    kup.best = Math.max(kup.best, team.best);
  }
  kup.pool += result.cut;
  if (announce) {
    for (const [a, b] of bridgePairs(run, true)) {
      if (stood.has(a.id)) continue;
      pushLog(city, t('kups.log.bridge', { a: cubeTeamLabel(run, a), b: cubeTeamLabel(run, b) }), 'good');
      tell('bridge', { team: a.id, id: b.id, n: 1 });
    }
    tellRace(city, run, leader);
  }
  judgeGoal(city, run, result, announce);
  wearKing(city, run, result, announce);
  run.log = [...run.log, logged(result)].slice(-LOG_PHASES);
}

// The end

function cubeTeamSummary(run: CubeRun, team: CubeTeam, heroes: ReadonlyMap<number, Hero>): CubeTeamSummary {
  // Rounded down, so that an almost finished floor of 0.9996 shows as 0.999 and not as a full one.
  const pr = Math.floor(team.pr * 1000) / 1000;
  const whole = bridgePairs(run, true).some((pair) => pair.includes(team));
  // Here fl is the highest floor reached and f the one at the end; fields that say nothing are
  // left out to keep the record small.
  return {
    names: team.h.flatMap((id) => firstName(heroes.get(id)?.name ?? '') || []),
    fl: team.best,
    pts: Math.round(team.pts),
    sh: team.sh,
    ...(team.nm === undefined ? {} : { nm: team.nm }),
    ...(team.pat === undefined ? {} : { pat: team.pat }),
    id: team.id,
    f: team.fl,
    ...(pr > 0 ? { pr } : {}),
    b: Math.round(team.base * 1000) / 1000,
    ...(team.df.some((level) => level > 0) ? { df: [...team.df] } : {}),
    ...(team.dk >= 1 ? { dk: Math.floor(team.dk) } : {}),
    ...(team.dep > 0 ? { dep: Math.round(team.dep * 100) / 100 } : {}),
    ...(whole && team.br !== undefined ? { br: team.br } : {}),
  };
}

function sendHome({ city, heroes }: CubeCity, run: CubeRun): { gold: number; xp: number; n: number } {
  // Goes on from the sums already in run.paid, so the record covers those as well.
  const paid = { gold: 0, xp: 0, n: 0, ...run.paid };
  for (const team of run.t) {
    for (const id of team.h) {
      const hero = heroes.get(id);
      if (!hero) continue;
      const pay = payCubeHero(city, team, hero);
      paid.gold += pay.gold;
      paid.xp += pay.xp;
      paid.n += pay.n;
      heroNote(city, hero, t('kups.note.back', { fl: team.best }));
    }
  }
  // Comes after the pay and goes through the whole city, so that heroes who were still waiting or
  // on their way are let go too.
  for (const hero of city.heroes) if (hero.goal.k === 'kup' || run.wait.includes(hero.id)) releaseCubeHero(hero);
  return paid;
}

function closeCubeRun(at: CubeCity, kup: CubeState, run: CubeRun, announce: boolean): void {
  const { city } = at;
  // The last phase has no successor to book it, so it is done here, before summaries, pay and
  // medals are taken from the run.
  applyCubeRound(at, kup, run, false);
  const teams = run.t.map((team) => cubeTeamSummary(run, team, at.heroes));
  teams.sort((a, b) => b.fl - a.fl || b.pts - a.pts);
  const paid = sendHome(at, run);
  const dealt = cubeBossDealt(run);
  const boss = cubeBossTier(dealt);
  const { gb = 0, gw = 0 } = run;
  // With 4300 points, boss tier 2 and 5 goal medals: 7 + 12 + 5 = 24.
  const nis = Math.floor(run.pts / POINTS_PER_MEDAL) + MEDALS_PER_BOSS_TIER * boss + gb;
  const best = teams[0]?.fl ?? 0;
  const pts = Math.round(run.pts);
  kup.nis += nis;
  kup.best = Math.max(kup.best, best);
  kup.n++;
  const record = {
    e: run.e,
    pts,
    kills: Math.round(run.kills),
    best,
    boss,
    bp: Math.round(dealt * 1000) / 1000,
    nis,
    gold: Math.round(paid.gold),
    xp: Math.round(paid.xp),
    heroes: paid.n,
    teams,
    ...(gb ? { gb } : {}),
    ...(gw ? { gw } : {}),
  };
  kup.last = [record, ...kup.last].slice(0, EVENTS_KEPT);
  delete kup.run;
  delete kup.gq;
  kup.foc = -1;
  pushLog(city, t('kups.log.end', { best, pts, nis, boss }), 'good');
  if (announce) tell('end', { n: nis });
}

// The clock

/** Plays a run up to a phase, one by one; only the last is news to whoever comes back after a while. */
function playTo(at: CubeCity, kup: CubeState, run: CubeRun, last: number): void {
  // With run.i at 4 and last at 6 it books phase 4, starts 5, books 5 and starts 6; the result of
  // 6 stays in run.cur. If last is not above run.i nothing happens.
  for (let phase = run.i + 1; phase <= last; phase++) {
    applyCubeRound(at, kup, run, phase === last);
    startCubePhase(at, kup, run, phase, phase === last);
  }
}

/** Brings the event up to a global phase number; the server counts them. */
export function advanceCube(city: City, phase: number): string | undefined {
  if (!Number.isSafeInteger(phase) || phase < 0) return t('net.cmd.bad');
  // The same number may come again, only a lower one is refused. The text returned is the error;
  // undefined means there is none.
  if (city.kup && phase < city.kup.hi) return t('kups.err.stale');
  const event = cubeEventOf(phase);
  const index = phaseIndex(phase);
  const open = index < CUBE_PHASES;
  // A city gets its event state only when a phase is open to it, so others stay without a record.
  if (!city.kup && !(open && cubeAllowed(city))) return undefined;
  const kup = cubeState(city);
  const at: CubeCity = { city, heroes: new Map(city.heroes.map((hero) => [hero.id, hero])) };
  kup.hi = phase;
  const { run } = kup;
  // An abandoned run is first played through to its final phase, so its heroes are paid for the
  // whole event.
  if (run && (run.e !== event || !open)) {
    playTo(at, kup, run, CUBE_PHASES - 1);
    closeCubeRun(at, kup, run, true);
  }
  if (!open) return undefined;
  // Reads kup.run afresh, because closeCubeRun may just have deleted the run held in the constant
  // above.
  if (kup.run) playTo(at, kup, kup.run, index);
  else if (cubeAllowed(city)) playTo(at, kup, openCubeRun(at, kup, event, index), index);
  return undefined;
}
