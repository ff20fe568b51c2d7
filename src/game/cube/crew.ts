import { monsterXp } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { clamp } from '../../core/math';
import { mulberry32 } from '../../core/rand';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { CubeRun, CubeState, CubeTeam } from '../../core/types/cube';
import type { Hero, HeroTrait } from '../../core/types/hero';
import { gainXp } from '../heroes/gain';
import { wakeHero } from '../heroes/sleep';
import { walkBelt } from '../land/routing';
import { heroRewardRef } from '../missions/missions';
import { cubeCanVolunteer } from './cycle';
import {
  CUBE_DEFENCES,
  CUBE_MATERIALS,
  CUBE_MAX_TEAM,
  CUBE_MIN_TEAM,
  CUBE_PATTERNS,
  CUBE_SHAPES,
  CUBE_TEAM_NAMES,
  CUBE_TRAITS,
  cubeGateSpot,
  cubeRand,
} from './record';

/** How heroes come to the Cube Realm, find their teams, and go home with their pay. */

/** The city with its heroes by id. */
export interface CubeCity {
  readonly city: City;
  readonly heroes: ReadonlyMap<number, Hero>;
}

/** `mis` of a hero whom the Cube Realm has. */
const CUBE_MARK = -2;

export const cubeTrait = (trait: HeroTrait): number => Math.max(0, CUBE_TRAITS.indexOf(trait));

// Ratings

/** Power of heroes spans magnitudes; a tower is raised by many hands, so it counts by its root. */
const CUBE_REF_EXP = 0.5;
const LEAST_RATING = 0.25;
const BEST_RATING = 3;

/** The power of the event's ordinary hero. */
export function cubeReference(city: City): number {
  const powers: number[] = [];
  for (const hero of city.heroes) {
    const power = hero.state === 'gone' ? 0 : heroPower(city, hero);
    if (Number.isFinite(power) && power > 0) powers.push(power);
  }
  const most = Math.max(0, ...powers);
  const sum = powers.reduce((all, power) => all + (power / most) ** CUBE_REF_EXP, 0);
  const mean = powers.length > 0 ? most * (sum / powers.length) ** (1 / CUBE_REF_EXP) : 1;
  return Math.max(Number.isFinite(mean) ? mean : 1, 0.02 * most, 0.000001);
}

export const cubeRating = (city: City, run: CubeRun, hero: Hero): number =>
  clamp((heroPower(city, hero) / run.ref) ** CUBE_REF_EXP || 0, LEAST_RATING, BEST_RATING);

// Volunteers

const CUBE_JOIN_CHANCE = 0.6;
const CUBE_JOIN_TRAIT: Readonly<Record<HeroTrait, number>> = {
  brave: 1.3,
  greedy: 1.15,
  normal: 1,
  loyal: 0.9,
  cautious: 0.7,
};

function sendToGate(city: City, hero: Hero): void {
  if (hero.goal.k === 'sleep') wakeHero(city, hero, true);
  hero.mis = CUBE_MARK;
  hero.goal = { k: 'kup' };
  hero.timer = 0;
  const { x, z } = cubeGateSpot(city);
  walkBelt(hero, x, z);
}

/** Free heroes of a party volunteer together or not at all. */
function volunteerUnits({ city }: CubeCity, alone: boolean): Hero[][] {
  const units: Hero[][] = [];
  const byParty = new Map<number, Hero[]>();
  for (const hero of city.heroes) {
    if (!cubeCanVolunteer(city, hero, alone)) continue;
    const party = city.parties?.some(({ id }) => id === hero.party) ? hero.party : undefined;
    const joined = party === undefined ? undefined : byParty.get(party);
    if (joined) {
      joined.push(hero);
      continue;
    }
    const unit = [hero];
    units.push(unit);
    if (party !== undefined) byParty.set(party, unit);
  }
  return units;
}

/** `alone`: for a phase that has begun without their lord. */
export function recruitCubeHeroes(at: CubeCity, kup: CubeState, run: CubeRun, places: number, alone: boolean): void {
  const volunteers: { unit: Hero[]; key: number }[] = [];
  for (const unit of volunteerUnits(at, alone)) {
    const keen = unit.reduce((sum, { trait }) => sum + (CUBE_JOIN_TRAIT[trait] ?? 1), 0) / unit.length;
    const chance = CUBE_JOIN_CHANCE * keen;
    const u = cubeRand(kup);
    if (u < chance) volunteers.push({ unit, key: u / chance });
  }
  volunteers.sort((a, b) => a.key - b.key || (a.unit[0]?.id ?? 0) - (b.unit[0]?.id ?? 0));
  let left = places;
  for (const { unit } of volunteers) {
    if (left <= 0) break;
    if (unit.length > left) continue;
    left -= unit.length;
    for (const hero of unit) {
      run.xq ??= {};
      run.xq[hero.id] = cubeRating(at.city, run, hero);
      sendToGate(at.city, hero);
      run.wait.push(hero.id);
      run.ord.push(hero.id);
    }
  }
}

function forgetRating(run: CubeRun, id: number): void {
  delete run.xq?.[id];
  if (run.xq && Object.keys(run.xq).length === 0) delete run.xq;
}

// Teams

/** The team's temper gives it its name, as long as another hasn't taken it. */
function pickCubeTeamName(run: CubeRun, id: number, heroes: readonly Hero[]): number {
  const count = CUBE_TRAITS.map((_, trait) => heroes.filter((hero) => cubeTrait(hero.trait) === trait).length);
  const temper = count.indexOf(Math.max(...count));
  const start = Math.floor(6 * mulberry32(Math.imul(31 * run.e + 3, 0x9e3779b1) ^ id)());
  const isFree = (name: number) => !run.t.some(({ nm }) => nm === name);
  const first = 6 * temper + start;
  for (let j = 0; j < 6; j++) {
    const name = 6 * temper + ((start + j) % 6);
    if (isFree(name)) return name;
  }
  for (let j = 0; j < CUBE_TEAM_NAMES; j++) {
    const name = (first + j) % CUBE_TEAM_NAMES;
    if (isFree(name)) return name;
  }
  return first % CUBE_TEAM_NAMES;
}

const CUBE_SHAPE_BASE = [1, 0.9, 0.8] as const;
/** In the order of `CUBE_TRAITS`. */
const CUBE_SHAPE_TASTE = [
  [0.3, 0.3, 0.3],
  [0.7, 0.4, 0],
  [0.3, 0.7, 0.1],
  [0.1, 0, 0.9],
  [0.4, 0.1, 0.7],
] as const;
/** What the sturdiest classes add. */
const CUBE_SHAPE_TANK = [0, 0, 0.6] as const;
const TANK_HP = 1.6;
/** Each tower of a shape makes another one less likely. */
const CUBE_SHAPE_DAMP = 0.6;

function pickCubeShape(kup: CubeState, run: CubeRun, heroes: readonly Hero[]): number {
  const weights = CUBE_SHAPES.map((_, shape) => {
    let taste = 0;
    for (const hero of heroes) {
      taste += CUBE_SHAPE_TASTE[cubeTrait(hero.trait)]?.[shape] ?? 0;
      if ((CLASS_BY_ID[hero.cls]?.hp ?? 1) >= TANK_HP) taste += CUBE_SHAPE_TANK[shape] ?? 0;
    }
    const like = run.t.filter(({ sh }) => sh === shape).length;
    return ((CUBE_SHAPE_BASE[shape] ?? 0) + taste / heroes.length) * CUBE_SHAPE_DAMP ** like;
  });
  let at = cubeRand(kup) * weights.reduce((sum, one) => sum + one, 0);
  for (const [shape, weight] of weights.entries()) {
    at -= weight;
    if (at < 0) return shape;
  }
  return weights.length - 1;
}

function newTeam(kup: CubeState, run: CubeRun, heroes: readonly Hero[]): CubeTeam {
  const id = run.nid++;
  const zeros = () => heroes.map(() => 0);
  return {
    id,
    nm: pickCubeTeamName(run, id, heroes),
    pat: (id - 1) % CUBE_PATTERNS,
    sh: pickCubeShape(kup, run, heroes),
    h: heroes.map((hero) => hero.id),
    kp: zeros(),
    w: zeros(),
    ke: zeros(),
    xr: heroes.map((hero) => run.xq?.[hero.id] ?? 1),
    ph: zeros(),
    rest: [],
    fl: 0,
    pr: 0,
    best: 0,
    base: 1,
    dep: 0,
    m: CUBE_MATERIALS.map(() => 0),
    pts: 0,
    kills: 0,
    bd: 0,
    df: CUBE_DEFENCES.map(() => 0),
    od: CUBE_DEFENCES.map(() => 0),
    ob: CUBE_DEFENCES.map(() => -1),
    dk: 0,
  };
}

function enterRealm(city: City, hero: Hero): void {
  const { x, z } = cubeGateSpot(city);
  Object.assign(hero, { x, z, state: 'away', path: [], goal: { k: 'kup', go: true } });
}

const roomIn = ({ t: teams }: CubeRun): number => teams.reduce((sum, { h }) => sum + CUBE_MAX_TEAM - h.length, 0);

/** Of the free places those for which heroes are called: one or two find a team only where another has room for them. */
export function cubePlaces(run: CubeRun, free: number): number {
  const waiting = run.wait.length;
  const forming = waiting < CUBE_MIN_TEAM ? 0 : Math.ceil(waiting / CUBE_MAX_TEAM);
  if (free + (forming ? 0 : waiting) >= CUBE_MIN_TEAM) return free;
  return clamp(roomIn(run) + forming * CUBE_MAX_TEAM - waiting, 0, free);
}

/** Those who set out before this phase have come through; from three on they split into even teams. */
export function formCubeTeams(
  { city, heroes }: CubeCity,
  kup: CubeState,
  run: CubeRun,
  arrived: readonly number[],
): void {
  const crew = arrived.flatMap((id) => heroes.get(id) ?? []);
  for (const hero of crew) enterRealm(city, hero);
  const few = crew.length < CUBE_MIN_TEAM;
  // Nobody else is on his way: each of them joins a team that stands, as far as there is room.
  if (few) crew.length = run.wait.length > crew.length ? 0 : Math.min(crew.length, roomIn(run));
  let left = few ? crew.length : Math.ceil(crew.length / CUBE_MAX_TEAM);
  while (crew.length > 0) {
    const team = newTeam(kup, run, crew.splice(0, Math.ceil(crew.length / left--)));
    run.t.push(team);
    run.wait = run.wait.filter((id) => !team.h.includes(id));
    for (const id of team.h) forgetRating(run, id);
  }
}

/** Whether those at the gate wait in vain: no team has room, and with the free places there are too few for another one. */
export const waitInVain = (run: CubeRun, free: number): boolean =>
  roomIn(run) === 0 && run.wait.length + free < CUBE_MIN_TEAM;

/** Its tower goes with it; how high that was still counts. */
function dropTeam(run: CubeRun, gone: CubeTeam): void {
  run.t = run.t.filter((team) => team !== gone);
  if (gone.best > (run.top ?? 0)) run.top = gone.best;
}

/** The most floors that any tower of the event has had. */
export const cubeTop = ({ t: teams, top = 0 }: CubeRun): number => Math.max(top, ...teams.map(({ best }) => best));

/** The lists that run beside a team's heroes. */
const CREW_LISTS = ['h', 'kp', 'w', 'ke', 'xr', 'ph'] as const;

/** Teams of one or two join the tallest that has room for them: the next such pair. */
export function nextMerge<Team extends Pick<CubeTeam, 'id' | 'fl'> & { readonly h: { readonly length: number } }>(
  teams: readonly Team[],
): [small: Team, host: Team] | undefined {
  let small: Team | undefined;
  for (const team of teams) {
    if (team.h.length >= CUBE_MIN_TEAM) continue;
    if (!small || team.h.length < small.h.length || (team.h.length === small.h.length && team.id < small.id)) {
      small = team;
    }
  }
  let host: Team | undefined;
  for (const team of teams) {
    if (!small || team === small || team.h.length + small.h.length > CUBE_MAX_TEAM) continue;
    if (!host || team.fl > host.fl || (team.fl === host.fl && team.id < host.id)) host = team;
  }
  return small && host && [small, host];
}

export function mergeCubeTeams(run: CubeRun): void {
  for (let pair = nextMerge(run.t); pair; pair = nextMerge(run.t)) {
    const [small, host] = pair;
    for (const list of CREW_LISTS) host[list].push(...small[list]);
    host.rest.push(...small.rest);
    dropTeam(run, small);
  }
}

// Going home

/** The pay in kills of a hero's own level: by phase, and by Cube Point. */
const PHASE_KILLS = 6;
const POINT_KILLS = 0.2;
/** As dungeons and missions pay: a city whose heroes go there for a day shouldn't be poorer for it. */
const GOLD_SHARE = 2;
/** The realm teaches less than the wilds. */
const XP_SHARE = 0.5;

interface CubePay {
  gold: number;
  xp: number;
  n: number;
}

function payHero(city: City, hero: Hero, rating: number, phases: number, points: number): CubePay {
  const kills = rating * phases * PHASE_KILLS + points * POINT_KILLS;
  const gold = Math.round(GOLD_SHARE * kills * heroRewardRef(city, hero.level));
  const xp = Math.round(XP_SHARE * kills * monsterXp('blob', hero.level));
  hero.gold += gold;
  hero.earned += gold;
  gainXp(city, hero, xp);
  return { gold, xp, n: 1 };
}

export function payCubeHero(city: City, team: CubeTeam, hero: Hero): CubePay {
  const place = team.h.indexOf(hero.id);
  return payHero(city, hero, team.xr[place] ?? 1, team.ph[place] ?? 0, team.ke[place] ?? 0);
}

/** Back to his own affairs, outside the gate. */
export function releaseCubeHero(hero: Hero): void {
  if (hero.mis === CUBE_MARK) hero.mis = undefined;
  if (hero.goal.k !== 'kup') return;
  hero.goal = { k: 'idle' };
  if (hero.state === 'dead' || hero.state === 'gone') return;
  hero.state = 'town';
  hero.path = [];
}

/** Takes a hero out of the event; with pay for what he did there when he has earned it. */
export function removeCubeHero({ city, heroes }: CubeCity, run: CubeRun, id: number, pays: boolean): void {
  const hero = heroes.get(id);
  run.wait = run.wait.filter((other) => other !== id);
  run.ord = run.ord.filter((other) => other !== id);
  forgetRating(run, id);
  const team = run.t.find(({ h }) => h.includes(id));
  if (team) {
    if (pays && hero) {
      const { gold, xp, n } = payCubeHero(city, team, hero);
      const paid = run.paid ?? { gold: 0, xp: 0, n: 0 };
      run.paid = { gold: paid.gold + gold, xp: paid.xp + xp, n: paid.n + n };
    }
    const place = team.h.indexOf(id);
    for (const list of CREW_LISTS) team[list].splice(place, 1);
    team.rest = team.rest.filter((other) => other !== id);
    if (team.h.length === 0) dropTeam(run, team);
  }
  if (hero) releaseCubeHero(hero);
}

/** Who died on the way, left the city or was called elsewhere is not in the event any more. */
export function checkCubeRun(at: CubeCity, run: CubeRun): void {
  const isHere = (id: number): boolean => {
    const hero = at.heroes.get(id);
    return hero?.goal.k === 'kup' && hero.state !== 'dead' && hero.state !== 'gone';
  };
  const named = [...run.wait, ...run.t.flatMap(({ h }) => h)];
  for (const id of named) if (!isHere(id)) removeCubeHero(at, run, id, false);
  run.ord = run.ord.filter((id) => named.includes(id));
}
