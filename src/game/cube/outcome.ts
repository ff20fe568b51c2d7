/*
 * Carries a finished phase over into the record and settles the event at its end. A phase waits in
 * `run.cur`; applying it takes it out, updates teams, totals and pool, and then judges the day's
 * goal and the King before the result goes into the log. Closing applies a waiting phase first,
 * because medals, summaries and pay are drawn from the totals it leaves. `announce` switches the
 * news events and part of the log lines; goals and the King are logged either way.
 */
import { said } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import { firstName } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import type {
  CubeEventRecord,
  CubeRoundLog,
  CubeRoundResult,
  CubeRun,
  CubeState,
  CubeTeam,
  CubeTeamResult,
  CubeTeamSummary,
} from '../../core/types/cube';
import type { CubeNews } from '../../core/types/events';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';
import { type CubeCity, cubeTop, payCubeHero, releaseCubeHero } from './crew';
import { GOAL_MEDALS, HOLD_POINTS } from './cycle';
import { EVENTS_KEPT } from './normal';
import {
  CUBE_DEFENCES,
  CUBE_GOALS,
  CUBE_NIGHT_GOALS,
  CUBE_PHASES,
  cubeBossDealt,
  cubeBossTier,
  cubeDefenceCalled,
  cubeGoalCalled,
  cubeTeamCalled,
} from './record';
import { bridgePairs, teamById } from './works';

/** What a phase leaves behind for its teams and the city, and how the event ends. */

const POINTS_PER_MEDAL = 600;
const MEDALS_PER_BOSS_TIER = 6;

export const tell = (k: CubeNews, more: { i?: number; n?: number; team?: number; id?: number }): void =>
  pushEvent({ t: 'kup', k, ...more });

/** The tallest team, the earlier on a tie; a tower needs a floor to lead. */
export function leaderOf(run: CubeRun, least = 1): CubeTeam | undefined {
  let leader: CubeTeam | undefined;
  for (const team of run.t) if (team.fl >= least && (!leader || team.fl > leader.fl)) leader = team;
  return leader;
}

// A phase

function tellDefences({ city, heroes }: CubeCity, run: CubeRun, team: CubeTeam, built: readonly number[]): void {
  // Compares the new levels with `team.df`, so it has to run before applyToTeam overwrites them.
  // Levels that fell or stayed the same aren't told.
  for (const kind of CUBE_DEFENCES.keys()) {
    const n = built[kind] ?? 0;
    if (n <= (team.df[kind] ?? 0)) continue;
    const words = { team: cubeTeamCalled(run, team), p: cubeDefenceCalled(kind), n };
    // `ob` is looked up as a hero's id; -1 or an id that isn't found gives the line without a
    // name.
    const h = heroes.get(team.ob[kind] ?? -1)?.name;
    pushLog(city, h ? line('kups.log.defBy', { ...words, h }) : line('kups.log.def', words), 'info');
    tell('def', { team: team.id, i: kind, n });
  }
}

function applyToTeam(at: CubeCity, run: CubeRun, team: CubeTeam, result: CubeTeamResult, announce: boolean): void {
  team.fl = result.f1;
  team.pr = result.p1 ?? 0;
  team.base = result.b1;
  if (team.br !== undefined && result.bb) team.bb = result.bb;
  else delete team.bb;
  team.pts += result.pts;
  team.kills += result.kills;
  team.bd += result.bd;
  // The height at the start counts too: a tower that went from 12 floors to 9 keeps a best of at
  // least 12.
  team.best = Math.max(team.best, result.f0, result.f1);
  team.m = [...result.m];
  team.dep = result.dep;
  // A result without `df` means that no defence is left, not that the old ones stand.
  const built = result.df ?? team.df.map(() => 0);
  if (announce) tellDefences(at, run, team, built);
  team.df = [...built];
  team.dk = result.dk ?? 0;
  for (const [i, id] of result.h.entries()) {
    // Heroes are matched by id, since the team may have changed since the result was made. With
    // [4, 5, 6] in the result and [4, 6] in the team, the points at index 2 go to place 1, and
    // those of hero 5 are skipped here.
    const place = team.h.indexOf(id);
    if (place < 0) continue;
    const points = result.hp[i] ?? 0;
    team.kp[place] = (team.kp[place] ?? 0) + points;
    team.ke[place] = (team.ke[place] ?? 0) + points;
    team.ph[place] = (team.ph[place] ?? 0) + 1;
  }
  team.rest = result.fall.filter((id) => team.h.includes(id));
  if (announce) for (const id of team.rest) tell('fall', { id, team: team.id });
}

function measureGoal(kind: number, { t: teams }: CubeRoundResult): number {
  const sum = (of: (team: CubeTeamResult) => number): number => teams.reduce((all, team) => all + of(team), 0);
  switch (CUBE_GOALS[kind]) {
    case 'up':
      // Floors built, whether or not some fell afterwards: from 10 to 9 with 3 lost means that 2
      // were built.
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
  // `ok` is set once the goal is judged, so medals can't be added twice for the same goal.
  if (!gl || gl.ok !== undefined) return;
  // A day has two phases, the night being the odd one: a goal for day 3 is judged after phase 6,
  // or after phase 7 if it is a night goal.
  if (result.i !== 2 * gl.d + (CUBE_NIGHT_GOALS.includes(gl.k) ? 1 : 0)) return;
  const v = measureGoal(gl.k, result);
  // 'safe' is met by losing no floor at all; the other goals by reaching the amount asked.
  const met = CUBE_GOALS[gl.k] === 'safe' ? v <= 0 : v >= gl.n;
  gl.v = v;
  gl.ok = met ? 1 : 0;
  if (met) {
    // The medals are only noted in the run here; closeCubeRun pays them out.
    run.gb = (run.gb ?? 0) + GOAL_MEDALS;
    run.gw = (run.gw ?? 0) + 1;
  }
  const words = { g: cubeGoalCalled(gl.k, gl.n), nis: GOAL_MEDALS };
  pushLog(city, line(met ? 'kups.log.goalOk' : 'kups.log.goalNo', words), met ? 'good' : 'info');
  if (announce) tell('goal', { n: gl.ok });
}

function wearKing(city: City, run: CubeRun, result: CubeRoundResult, announce: boolean): void {
  if (run.boss && result.boss !== undefined) run.boss.hp = result.boss;
  if (result.bk) {
    pushLog(city, line('kups.log.bossDown'), 'good');
    if (announce) tell('boss', { n: 0 });
  }
  if (!result.kr) return;
  const target = teamById(run, result.kr.t);
  // `hd` is the mark that strikeBase sets on the King's target when it holds out.
  if (target && result.t.some(({ id, hd }) => id === target.id && hd)) {
    pushLog(city, line('kups.log.hold', { team: cubeTeamCalled(run, target), n: HOLD_POINTS }), 'good');
    if (announce) tell('hold', { team: target.id });
  }
  // A chosen target lasts for one plan of the King. With `kt` gone, cubeBossFight falls back to
  // the tallest tower.
  delete run.kt;
}

function tellRace(city: City, run: CubeRun, before: CubeTeam | undefined): void {
  const leader = leaderOf(run);
  // `before` is the team itself, so its height is already the new one. Drawing level isn't
  // passing, and neither is taking the lead from nobody.
  if (!before || !leader || leader === before || leader.fl <= before.fl) return;
  const words = { a: cubeTeamCalled(run, leader), b: cubeTeamCalled(run, before), fl: leader.fl };
  pushLog(city, line('kups.log.pass', words), 'info');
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

export function applyCubeRound(at: CubeCity, kup: CubeState, run: CubeRun, announce: boolean): void {
  const result = run.cur;
  if (!result) return;
  // Taken out before it is applied, so a second call finds nothing and can't count the phase
  // twice.
  delete run.cur;
  const { city } = at;
  // The leader and the standing bridges are noted before the teams change, so that the news below
  // can tell what is new.
  const leader = leaderOf(run);
  const stood = new Set(bridgePairs(run, true).map(([{ id }]) => id));
  for (const one of result.t) {
    // The run gets the points and kills even if the team no longer exists; the rest of the loop
    // needs the team.
    run.pts += one.pts;
    run.kills += one.kills;
    const team = teamById(run, one.id);
    if (!team) continue;
    applyToTeam(at, run, team, one, announce);
    if (announce && one.lost > 0) tell('down', { team: team.id, n: one.lost, i: result.i + 1 });
    kup.best = Math.max(kup.best, team.best);
  }
  kup.pool += result.cut;
  if (announce) {
    for (const [a, b] of bridgePairs(run, true)) {
      if (stood.has(a.id)) continue;
      pushLog(city, line('kups.log.bridge', { a: cubeTeamCalled(run, a), b: cubeTeamCalled(run, b) }), 'good');
      tell('bridge', { team: a.id, id: b.id, n: 1 });
    }
    tellRace(city, run, leader);
  }
  judgeGoal(city, run, result, announce);
  wearKing(city, run, result, announce);
  // The result is stripped only now, since the steps above still read its full lists.
  run.log = [...run.log, logged(result)].slice(-CUBE_PHASES);
}

// The end

function cubeTeamSummary(run: CubeRun, team: CubeTeam, heroes: ReadonlyMap<number, Hero>): CubeTeamSummary {
  // Rounded down, because 0.9996 would otherwise become 1, a floor that isn't finished.
  const pr = Math.floor(team.pr * 1000) / 1000;
  const whole = bridgePairs(run, true).some((pair) => pair.includes(team));
  // `fl` is the greatest height reached and `f` the height at the end. Fields with nothing to tell
  // are left out to keep the summary small.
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
  // Goes on from the pay already noted in the run, so the totals cover more than the heroes still
  // in the towers.
  const paid = { gold: 0, xp: 0, n: 0, ...run.paid };
  for (const team of run.t) {
    for (const id of team.h) {
      const hero = heroes.get(id);
      if (!hero) continue;
      const pay = payCubeHero(city, team, hero);
      paid.gold += pay.gold;
      paid.xp += pay.xp;
      paid.n += pay.n;
      heroNote(city, hero, said('kups.note.back', { fl: team.best }));
    }
  }
  // This second pass also reaches those who wait at the gate; they are released without pay.
  for (const hero of city.heroes) if (hero.goal.k === 'kup' || run.wait.includes(hero.id)) releaseCubeHero(hero);
  return paid;
}

/** Of an event to which nobody went there is nothing to say. */
export function logCubeEnd(city: City, { best, pts, nis, boss, heroes }: CubeEventRecord): void {
  // Points without paid heroes still deserve a line.
  if (heroes > 0 || pts > 0) pushLog(city, line('kups.log.end', { best, pts, nis, boss }), 'good');
}

export function closeCubeRun(at: CubeCity, kup: CubeState, run: CubeRun, announce: boolean): void {
  const { city } = at;
  // Applied without announcing, and harmless if no phase is waiting.
  applyCubeRound(at, kup, run, false);
  // Summaries are made while the teams are still as the last phase left them, before anyone is
  // sent home.
  const teams = run.t.map((team) => cubeTeamSummary(run, team, at.heroes));
  teams.sort((a, b) => b.fl - a.fl || b.pts - a.pts);
  const paid = sendHome(at, run);
  const dealt = cubeBossDealt(run);
  const boss = cubeBossTier(dealt);
  const { gb = 0, gw = 0 } = run;
  // 4500 points, a boss tier of 2 and 10 medals from goals give 7 + 12 + 10 = 29. The points are
  // taken before rounding.
  const nis = Math.floor(run.pts / POINTS_PER_MEDAL) + MEDALS_PER_BOSS_TIER * boss + gb;
  const best = cubeTop(run);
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
  // The newest event goes in front, and the oldest beyond EVENTS_KEPT drops out.
  kup.last = [record, ...kup.last].slice(0, EVENTS_KEPT);
  // The picked goal and the focus end with the run; quota, pool, upgrades and medals stay in the
  // record.
  delete kup.run;
  delete kup.gq;
  delete kup.gn;
  kup.foc = -1;
  logCubeEnd(city, record);
  if (announce) tell('end', { n: nis });
}
