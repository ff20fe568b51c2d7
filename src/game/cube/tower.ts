import { clamp } from '../../core/math';
import { mulberry32 } from '../../core/rand';
import type { CubeTeamLog } from '../../core/types/cube';
import { CLOUD_FLOOR, CUBE_MATERIALS, CUBE_MAX_FLOORS } from './record';
import {
  CUBE_BASE_AFTER,
  CUBE_COLLAPSE,
  CUBE_COLLAPSE_SHAPE,
  CUBE_FALL_SHAPE,
  CUBE_FOCUS_BONUS,
  CUBE_PICK_POWER,
  CUBE_RANGED_TIER,
  CUBE_REPAIR_WOOD,
  CUBE_SHAPE_STURDY,
  CUBE_SPIKE_CAP,
  CUBE_STORM,
  CUBE_WARD_STEP,
  cubeSkyTier,
  floorCost,
} from './round';

/** A team and its tower while a phase is worked out. */

export interface CubeHeroInput {
  readonly id: number;
  /** Strength, 1 for the event's ordinary hero. */
  readonly r: number;
  readonly w: number;
  readonly tr: number;
  /** 1 for those who strike from afar. */
  readonly rg: 0 | 1;
  readonly rest?: boolean;
}

export interface CubeTeamInput {
  readonly id: number;
  readonly fl: number;
  readonly pr: number;
  readonly base: number;
  readonly m: readonly number[];
  readonly dep: number;
  readonly sh: number;
  readonly br?: number;
  readonly bb?: number;
  readonly df?: readonly number[];
  readonly od?: readonly number[];
  readonly dk?: number;
  readonly h: readonly CubeHeroInput[];
}

export interface CubeRoundInput {
  readonly i: number;
  readonly foc: number;
  readonly ward: number;
  readonly boss?: number;
  readonly bm?: number;
  readonly rare?: number;
  readonly kt?: number;
  readonly t: readonly CubeTeamInput[];
}

/** The part of a tower that building changes. */
interface Tower {
  fl: number;
  pr: number;
  m: number[];
}

export interface Site extends Tower {
  readonly input: CubeTeamInput;
  readonly draw: () => number;
  /** Places in `input.h` of those who don't rest. */
  readonly active: readonly number[];
  /** Sky tier at the start, which the whole phase goes by. */
  readonly tier: number;
  readonly sh: number;
  readonly sturdy: number;
  /** Wood of a full repair. */
  readonly repair: number;
  readonly f0: number;
  readonly p0: number;
  readonly b0: number;
  base: number;
  dep: number;
  df: number[];
  readonly od: readonly number[];
  dk: number;
  bb: number;
  /** Points of each hero, before the city's cut. */
  points: number[];
  readonly jobs: number[];
  readonly fallen: Set<number>;
  readonly got: number[];
  lost: number;
  kills: number;
  chests: number;
  /** Damage to the King: by hero, by cutting down guards, to the crown, and all of it. */
  readonly hits: number[];
  guards: number;
  crown: number;
  dealt: number;
  /** The remaining notes for the log. */
  readonly notes: Partial<Pick<CubeTeamLog, 'cl' | 'st' | 'sr' | 'hd' | 'bn'>> &
    Record<'ab' | 'tk' | 'ks' | 'nw' | 'dw' | 'to' | 'toi' | 'bh', number>;
}

export const focusFactor = (input: CubeRoundInput, job: number): number =>
  input.foc === job ? 1 + CUBE_FOCUS_BONUS : 1;

export const pickPower = (tier: number): number => CUBE_PICK_POWER[clamp(tier, 0, 5)] ?? 1;

export const floorsOf = (team: CubeTeamInput): number => clamp(Math.floor(team.fl), 0, CUBE_MAX_FLOORS);

/** What a hero is worth against the creatures of the night. */
export const guardStrength = (hero: CubeHeroInput, tier: number, focus: number): number =>
  hero.r * pickPower(hero.w) * (hero.rg ? 1 + CUBE_RANGED_TIER * tier : 1) * focus;

export function openSite(input: CubeRoundInput, team: CubeTeamInput, seed: number, night: boolean): Site {
  const fl = floorsOf(team);
  const sh = team.sh === 1 || team.sh === 2 ? team.sh : 0;
  const pr = fl >= CUBE_MAX_FLOORS ? 0 : clamp(team.pr, 0, 0.999);
  const base = clamp(team.base, 0, 1);
  const df = [0, 1, 2].map((kind) => clamp(team.df?.[kind] ?? 0, 0, 3));
  return {
    input: team,
    draw: mulberry32(seed ^ Math.imul(team.id + 1, 2_654_435_761)),
    active: team.h.flatMap((hero, place) => (hero.rest ? [] : [place])),
    tier: cubeSkyTier(fl),
    sh,
    sturdy: (1 + CUBE_WARD_STEP * clamp(input.ward, 0, 5)) * CUBE_SHAPE_STURDY[sh],
    repair: 20 * CUBE_REPAIR_WOOD[sh],
    f0: fl,
    p0: pr,
    b0: base,
    fl,
    pr,
    m: CUBE_MATERIALS.map((_, kind) => team.m[kind] ?? 0),
    base,
    dep: team.dep,
    df,
    od: [0, 1, 2].map((kind) => team.od?.[kind] ?? 0),
    dk: Math.min(CUBE_SPIKE_CAP[df[2] ?? 0] ?? 0, Math.floor(team.dk ?? 0)),
    bb: clamp(team.bb ?? 0, 0, 1),
    points: team.h.map(() => 0),
    jobs: team.h.map((hero) => (hero.rest ? -1 : night ? 3 : 0)),
    fallen: new Set(),
    got: CUBE_MATERIALS.map(() => 0),
    lost: 0,
    kills: 0,
    chests: 0,
    hits: team.h.map(() => 0),
    guards: 0,
    crown: 0,
    dealt: 0,
    notes: { ab: 0, tk: 0, ks: 0, nw: 0, dw: 0, to: 0, toi: 0, bh: 0 },
  };
}

export const addPoints = (site: Site, place: number, points: number): void => {
  site.points[place] = (site.points[place] ?? 0) + points;
};

/** Points for the whole team, shared by those who were up. */
export function sharePoints(site: Site, points: number): void {
  for (const place of site.active) addPoints(site, place, points / site.active.length);
}

export function addMaterial(site: Site, kind: number, amount: number): void {
  site.m[kind] = (site.m[kind] ?? 0) + amount;
}

/** Turns work and materials into floors; gives the work that went into them. */
export function buildFloors(tower: Tower, work: number, shape: number): number {
  let left = work;
  while (left > 1e-9 && tower.fl < CUBE_MAX_FLOORS) {
    const cost = floorCost(tower.fl, shape);
    const wood = tower.m[0] ?? 0;
    const ore = tower.m[cost.t] ?? 0;
    const step = Math.min(1 - tower.pr, left, wood / cost.wood, cost.t > 0 ? ore / cost.mat : 1);
    if (step <= 1e-9) break;
    tower.m[0] = Math.max(0, wood - step * cost.wood);
    if (cost.t > 0) tower.m[cost.t] = Math.max(0, ore - step * cost.mat);
    left -= step;
    tower.pr += step;
    if (tower.pr < 1 - 1e-9) continue;
    tower.pr = 0;
    tower.fl++;
  }
  return work - left;
}

/** Each hero on the tower falls with that chance. */
export function dropHeroes(site: Site, chance: (place: number) => number): void {
  for (const place of site.active) {
    if (!site.fallen.has(place) && site.draw() < chance(place)) site.fallen.add(place);
  }
}

/** Takes a part of the base; with nothing left the lower floors give way. True when they do. */
export function damageBase(site: Site, part: number): boolean {
  site.base -= part;
  if (site.base > 0) return false;
  const lost = Math.min(site.fl, Math.ceil(site.fl * CUBE_COLLAPSE * (CUBE_COLLAPSE_SHAPE[site.sh] ?? 1)));
  site.fl -= lost;
  site.lost += lost;
  site.pr = 0;
  site.base = CUBE_BASE_AFTER;
  site.df[0] = Math.max(0, (site.df[0] ?? 0) - 1);
  site.dk = 0;
  if (site.fl < CLOUD_FLOOR) site.bb = 0;
  const chance = 0.25 * (CUBE_FALL_SHAPE[site.sh] ?? 1);
  dropHeroes(site, () => chance);
  return true;
}

const STORM_TIER = 3;
const STORM_CHANCE = 0.18;

export function strikeStorm(site: Site): void {
  if (site.tier < STORM_TIER || site.draw() >= STORM_CHANCE) return;
  site.notes.st = 1;
  damageBase(site, CUBE_STORM / site.sturdy);
}
