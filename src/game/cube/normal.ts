/*
 * Rebuilds a stored Cube Realm record from data of unknown form: numbers are clamped, and entries
 * that can't be used are dropped or replaced. The lasting fields come first, then the running
 * event with its teams, which take their heroes from one shared set so that nobody ends up in two
 * of them. Bridges are checked after empty teams are gone. At the end, heroes who still have the
 * Cube Realm as their goal but stand nowhere in the rebuilt run are released.
 */
import { clamp } from '../../core/math';
import { isRecord, type Loose } from '../../core/outside';
import type { City } from '../../core/types/city';
import type {
  CubeEventRecord,
  CubeGoal,
  CubeRoundLog,
  CubeRoundResult,
  CubeRun,
  CubeState,
  CubeTeam,
} from '../../core/types/cube';
import { releaseCubeHero } from './crew';
import {
  CLOUD_FLOOR,
  CUBE_DEFENCES,
  CUBE_GOALS,
  CUBE_JOBS,
  CUBE_LOOKS,
  CUBE_MATERIALS,
  CUBE_MAX_FLOORS,
  CUBE_PATTERNS,
  CUBE_PHASES,
  CUBE_PICKS,
  CUBE_SCHEMA_MAX,
  CUBE_SHAPES,
  CUBE_TEAM_NAMES,
  CUBE_WARD_MAX,
} from './record';
import { CUBE_SPIKE_CAP } from './round';

/** Puts a stored Cube Realm record in order, whatever state it comes in. */

const MOST = 1e12;
/**
 * Limits both the list read back here and the one that closeCubeRun extends.
 */
export const EVENTS_KEPT = 4;

/**
 * NaN and the infinities count as missing, so they take the fallback and don't reach the clamp.
 */
const isNum = (v: unknown): v is number => typeof v === 'number' && Number.isFinite(v);
const listOf = (v: unknown): unknown[] => (Array.isArray(v) ? v : []);
/**
 * With limits 0 and 10, a stored 50 becomes 10 and a text "5" becomes 0. The fallback is used as
 * given, without clamping.
 */
const num = (v: unknown, lo: number, hi: number, missing = lo): number => (isNum(v) ? clamp(v, lo, hi) : missing);
const whole = (v: unknown, lo: number, hi: number, missing = lo): number => Math.trunc(num(v, lo, hi, missing));
/**
 * Unlike `whole`, this rejects a number out of range and doesn't move it to the nearest limit,
 * since the neighbouring index would name something else.
 */
const isIndex = (v: unknown, length: number): v is number => Number.isInteger(v) && isNum(v) && v >= 0 && v < length;
/**
 * Gives one level for each defence however long the stored list is; gaps become 0 and surplus
 * entries are ignored.
 */
const levels = (v: unknown, caps: (kind: number) => number): number[] =>
  CUBE_DEFENCES.map((_, kind) => whole(listOf(v)[kind], 0, caps(kind)));

// Teams

/** A team's lists follow its heroes; who is named a second time, waits or has left the city isn't one of them. */
function normTeam(from: Loose, free: Set<number>): CubeTeam {
  const named = listOf(from.h);
  // `free.delete` tests and claims at once: it answers true the first time an id is asked for and
  // takes it out of the set for later teams too. The filter must therefore run once per team, in
  // the order of the teams.
  const places = [...named.keys()].filter((place) => {
    const id = named[place];
    return isNum(id) && free.delete(id);
  });
  // Reads by the old places, so that values stay with their heroes. From heroes [7, 7, 8] and
  // picks [1, 2, 3] the places 0 and 2 remain, giving [7, 8] and [1, 3].
  const along = (list: unknown, hi: number, missing = 0): number[] =>
    places.map((place) => num(listOf(list)[place], 0, hi, missing));
  const h = places.map((place) => named[place]).filter(isNum);
  const fl = whole(from.fl, 0, CUBE_MAX_FLOORS);
  const od = levels(from.od, () => CUBE_SCHEMA_MAX);
  // A built level can't exceed the one in `od` for its kind: 3 over an `od` of 1 becomes 1.
  const df = levels(from.df, (kind) => od[kind] ?? 0);
  // Progress stays below 1, because a full floor belongs in `fl`, and is 0 at full height. A
  // missing base counts as whole, and the spikes in stock are capped by the level of defence 2.
  return {
    id: whole(from.id, 0, 1e9),
    ...(isIndex(from.nm, CUBE_TEAM_NAMES) ? { nm: from.nm } : {}),
    ...(isIndex(from.pat, CUBE_PATTERNS) ? { pat: from.pat } : {}),
    sh: isIndex(from.sh, CUBE_SHAPES.length) ? from.sh : 0,
    h,
    kp: along(from.kp, MOST),
    w: along(from.w, CUBE_PICKS.length - 1).map(Math.trunc),
    ke: along(from.ke, MOST),
    xr: along(from.xr, MOST, 1),
    ph: along(from.ph, CUBE_PHASES),
    rest: listOf(from.rest).filter((id): id is number => isNum(id) && h.includes(id)),
    fl,
    pr: fl >= CUBE_MAX_FLOORS ? 0 : num(from.pr, 0, 0.999),
    best: whole(from.best, 0, CUBE_MAX_FLOORS),
    base: num(from.base, 0, 1, 1),
    dep: num(from.dep, 0, 1e6),
    m: CUBE_MATERIALS.map((_, kind) => num(listOf(from.m)[kind], 0, 1e9)),
    pts: num(from.pts, 0, MOST),
    kills: num(from.kills, 0, MOST),
    bd: num(from.bd, 0, MOST),
    df,
    od,
    ob: CUBE_DEFENCES.map((_, kind) => whole(listOf(from.ob)[kind], -1, Number.MAX_SAFE_INTEGER)),
    dk: num(from.dk, 0, CUBE_SPIKE_CAP[df[2] ?? 0] ?? 0),
    ...(isNum(from.br) ? { br: from.br, bb: num(from.bb, 0, 1) } : {}),
  };
}

/** A bridge stands only between two teams that agree on it, both among the clouds. */
function normBridges(teams: readonly CubeTeam[]): void {
  // Settled for all teams before the loop below deletes a `br`, so that no answer depends on which
  // team is cleared first.
  const stands = teams.map((team) =>
    teams.some(
      (other) =>
        other !== team && other.id === team.br && other.br === team.id && Math.min(other.fl, team.fl) >= CLOUD_FLOOR,
    ),
  );
  teams.forEach((team, place) => {
    if (!stands[place]) delete team.br;
    if (!stands[place] || !team.bb) delete team.bb;
  });
}

// The run

const isRound = (v: unknown): v is CubeRoundLog => isRecord(v) && isNum(v.i) && Array.isArray(v.t);

/** The phase in progress; a broken plan of the King is left out. */
function normRound(v: unknown): CubeRoundResult | undefined {
  if (!isRound(v)) return undefined;
  // applyToTeam goes through these four lists without checking them, so one broken team discards
  // the whole phase.
  const sound = v.t.every(
    (team) => isRecord(team) && ['h', 'hp', 'm', 'fall'].every((key) => Array.isArray(team[key])),
  );
  if (!sound) return undefined;
  const { kr, ...rest } = v as CubeRoundResult;
  // The plan needs both targets, a first phase from 0 to 2 and three shares. Without it the rest
  // of the phase still counts, and wearKing merely skips the part about the target.
  const planned =
    isRecord(kr) &&
    isNum(kr.t) &&
    isNum(kr.t2) &&
    isIndex(kr.p0, 3) &&
    Array.isArray(kr.d) &&
    kr.d.length === 3 &&
    kr.d.every(isNum);
  return planned ? { ...rest, kr } : rest;
}

function normGoal(v: unknown): CubeGoal | undefined {
  if (!isRecord(v) || !isNum(v.d) || !isIndex(v.k, CUBE_GOALS.length) || !isNum(v.n)) return undefined;
  const goal: CubeGoal = { d: v.d, k: v.k, n: v.n };
  if (isNum(v.v)) goal.v = v.v;
  // A goal without `ok` hasn't been judged yet; leaving out a broken value lets judgeGoal settle
  // it.
  if (v.ok === 0 || v.ok === 1) goal.ok = v.ok;
  return goal;
}

function normPaid(v: unknown): CubeRun['paid'] {
  // Taken as a whole or not at all; sendHome starts from zeros when it is missing.
  return isRecord(v) && isNum(v.gold) && isNum(v.xp) && isNum(v.n) ? { gold: v.gold, xp: v.xp, n: v.n } : undefined;
}

function normKing(v: unknown): CubeRun['boss'] {
  // The maximum must be above zero, and the health is then held between 0 and that maximum.
  if (!isRecord(v) || !isNum(v.hp) || !isNum(v.max) || v.max <= 0) return undefined;
  return { hp: clamp(v.hp, 0, v.max), max: v.max };
}

/** Leaves out what isn't there, so that the record stays as small as it was. */
function present<T extends object>(fields: T): { [K in keyof T]?: Exclude<T[K], undefined> } {
  // A 0 would stay, which is why callers turn values such as an empty `gb` into undefined first.
  return Object.fromEntries(Object.entries(fields).filter(([, v]) => v !== undefined)) as {
    [K in keyof T]?: Exclude<T[K], undefined>;
  };
}

function normCubeRun(city: City, v: unknown): CubeRun | undefined {
  // Without these three fields there is no event to go on with, and the record is kept without a
  // run.
  if (!isRecord(v) || !isNum(v.e) || !isNum(v.i) || !Array.isArray(v.t)) return undefined;
  const here = new Set(city.heroes.filter(({ state }) => state !== 'gone').map(({ id }) => id));
  const inCity = (list: unknown): number[] =>
    [...new Set(listOf(list))].filter((id): id is number => isNum(id) && here.has(id));
  const wait = inCity(v.wait);
  const ord = inCity(v.ord);
  // Whoever waits isn't free, so a hero listed both at the gate and in a team stays at the gate.
  const free = new Set([...here].filter((id) => !wait.includes(id)));
  const teams = v.t.filter(isRecord).map((team) => normTeam(team, free));
  const t = teams.filter(({ h }) => h.length > 0);
  // Of a team whose heroes have all left the city the height of its tower still counts.
  const top = Math.max(whole(v.top, 0, CUBE_MAX_FLOORS), ...teams.flatMap(({ h, best }) => (h.length > 0 ? [] : best)));
  // Runs on the teams that are left, so a bridge to a team without heroes is removed as well.
  normBridges(t);
  const xq = isRecord(v.xq) ? Object.entries(v.xq).filter(([, one]) => isNum(one) && one >= 0) : [];
  const gb = whole(v.gb, 0, 1e6);
  const gw = whole(v.gw, 0, CUBE_PHASES);
  // `ref` is kept above zero, the log keeps its latest phases, and `kt` survives only if a team
  // with that id does.
  return {
    e: Math.trunc(v.e),
    i: whole(v.i, -1, CUBE_PHASES - 1),
    t,
    wait,
    ord,
    log: listOf(v.log).filter(isRound).slice(-CUBE_PHASES),
    pts: num(v.pts, 0, MOST),
    kills: num(v.kills, 0, MOST),
    nid: whole(v.nid, 1, 1e9),
    ref: num(v.ref, 1e-9, 1e300, 1),
    ...present({
      xq: xq.length > 0 ? (Object.fromEntries(xq) as Record<string, number>) : undefined,
      cur: normRound(v.cur),
      boss: normKing(v.boss),
      kt: t.find(({ id }) => id === v.kt)?.id,
      gl: normGoal(v.gl),
      gb: gb || undefined,
      gw: gw || undefined,
      top: top || undefined,
      paid: normPaid(v.paid),
    }),
  };
}

// The whole record

const isEventRecord = (v: unknown): v is CubeEventRecord => isRecord(v) && isNum(v.e) && Array.isArray(v.teams);

function normLooks(from: Loose): Pick<CubeState, 'own' | 'pal' | 'pk'> {
  const own = [...new Set(listOf(from.own))].filter((id): id is string => CUBE_LOOKS.some((look) => look.id === id));
  // A look is worn only if it fits the slot and is among the owned ones, so `own` has to be sorted
  // out first.
  const inUse = (k: 'pal' | 'pk'): string | undefined =>
    CUBE_LOOKS.find((look) => look.k === k && look.id === from[k] && own.includes(look.id))?.id;
  return present({ own: own.length > 0 ? own : undefined, pal: inUse('pal'), pk: inUse('pk') });
}

function normRecord(city: City, from: Loose, rng: number): CubeState {
  const sc = levels(from.sc, () => CUBE_SCHEMA_MAX);
  // `last` is cut from the front because closeCubeRun puts the newest event first, unlike the log
  // of a run, which grows at its end.
  return {
    rng,
    hi: whole(from.hi, -1, Number.MAX_SAFE_INTEGER),
    q: whole(from.q, -1, Number.MAX_SAFE_INTEGER),
    foc: isIndex(from.foc, CUBE_JOBS.length) ? from.foc : -1,
    wt: whole(from.wt, 0, CUBE_PICKS.length - 1),
    ward: whole(from.ward, 0, CUBE_WARD_MAX),
    pool: num(from.pool, 0, MOST),
    nis: num(from.nis, 0, 1e9),
    best: whole(from.best, 0, CUBE_MAX_FLOORS),
    n: whole(from.n, 0, 1e6),
    last: listOf(from.last).filter(isEventRecord).slice(0, EVENTS_KEPT),
    ...normLooks(from),
    ...present({
      gq: isIndex(from.gq, CUBE_GOALS.length) ? from.gq : undefined,
      gn: isNum(from.gn) ? whole(from.gn, 0, MOST) : undefined,
      sc: sc.some((level) => level > 0) ? sc : undefined,
      bs: from.bs === 1 ? (1 as const) : undefined,
      run: normCubeRun(city, from.run),
    }),
  };
}

export function normCubeState(city: City): void {
  const from: unknown = city.kup;
  // `rng` is the one field that can't be replaced; without a number there the whole record goes.
  if (isRecord(from) && isNum(from.rng)) city.kup = normRecord(city, from, from.rng);
  else delete city.kup;
  const run = city.kup?.run;
  // Built from the record as it now stands. If it was deleted the set is empty, and all heroes
  // with this goal are released.
  const inside = new Set([...(run?.wait ?? []), ...(run?.t.flatMap(({ h }) => h) ?? [])]);
  for (const hero of city.heroes) if (hero.goal.k === 'kup' && !inside.has(hero.id)) releaseCubeHero(hero);
}
