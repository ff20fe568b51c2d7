/*
 * Plays one day at a single tower, with every result written into the Site that is passed in. The
 * falling star's gift comes first, and the job weights are worked out once after it, so everybody
 * chooses by the same stock. Gatherers and diggers deliver as soon as they have chosen, while
 * builders wait until all have, and so can use what came in that day. Builders take from the stock
 * in turn, and whoever runs out of things to build spends the rest of his day fetching. Choices
 * and chests share one stream of draws, so the order of the heroes affects the outcome.
 */
import { STAR_POINTS } from './cycle';
import { CUBE_MAX_FLOORS, PIT_DEPTHS, RARE_GIFTS } from './record';
import {
  BRIDGE_HALF,
  CHEST_CHANCE,
  CUBE_DEEP_CHEST,
  CUBE_FOCUS_WANT,
  CUBE_INSTALL_WOOD,
  CUBE_INSTALL_WORK,
  CUBE_NEED_WEIGHT,
  CUBE_RECHARGE_WORK,
  CUBE_SPIKE_CAP,
  CUBE_WORK,
  type FloorCost,
  floorCost,
  ISLE_CHEST_CHANCE,
} from './round';
import {
  addMaterial,
  addPoints,
  buildFloors,
  type CubeHeroInput,
  type CubeRoundInput,
  focusFactor,
  type Site,
  sharePoints,
} from './tower';

/** A day at a tower: everybody picks a job, and the tower grows by what they bring. */

interface DaySetting {
  readonly input: CubeRoundInput;
  readonly golden: boolean;
  /** The falling star comes down beside this team. */
  readonly star: boolean;
  /** The King's eye is on it: the base comes first. */
  readonly watched: boolean;
}

/**
 * These numbers index the job weights and the columns of `JOB_TASTE`, and are compared with the
 * city's focus, so their order must match.
 */
const GATHER = 0;
const DIG = 1;
const BUILD = 2;
const WOOD_PER_HERO = 14;
const ORE_PER_HERO = 5;
export const CHEST_POINTS = 6;

/** How gladly each kind of hero gathers, digs and builds, in the order of `CUBE_TRAITS`. */
const JOB_TASTE = [
  [1, 1, 1],
  [0.8, 1.3, 1],
  [1.4, 1.1, 0.7],
  [1, 0.7, 1.3],
  [0.9, 0.9, 1.3],
] as const;

const nextFloor = (site: Site): FloorCost => floorCost(site.fl, site.sh);
/**
 * Zero stands both for a floor without ore and for a tower at full height; `oreAt` turns it into
 * kind 1.
 */
const oreNeeded = (site: Site): number => (site.fl < CUBE_MAX_FLOORS ? nextFloor(site).t : 0);

type Weights = readonly [gather: number, dig: number, build: number];

function jobWeights(site: Site, watched: boolean): Weights {
  const cost = nextFloor(site);
  const open = site.fl < CUBE_MAX_FLOORS;
  const left = open ? 1 - site.pr : 0;
  const wood = site.m[0] ?? 0;
  const ore = site.m[cost.t] ?? 0;
  const hole = 1 - site.base;
  // With a quarter of a 40-wood floor done, the base at 0.9 and a full repair costing 50, the need
  // is 30 + 5 = 35 wood.
  const needsWood = wood < cost.wood * left + hole * site.repair;
  const needsOre = open && cost.t > 0 && ore < cost.mat * left;
  const canBuild = open && wood >= 1 && (cost.t === 0 || ore >= 0.5);
  const urgent = watched && hole > 0 ? 2 : 1;
  const dig = needsOre ? CUBE_NEED_WEIGHT : cost.t > 0 || site.fl >= 3 ? 1 : 0.4;
  return [
    needsWood ? CUBE_NEED_WEIGHT * urgent : 1,
    dig,
    (canBuild || site.base < 0.7 ? CUBE_NEED_WEIGHT : 0.5) * urgent,
  ];
}

function chooseJob(trait: number, weights: Weights, focus: number, draw: () => number): number {
  const taste = JOB_TASTE[trait] ?? JOB_TASTE[0];
  const wish = weights.map((weight, job) => weight * (taste[job] ?? 1) * (job === focus ? 1 + CUBE_FOCUS_WANT : 1));
  // Wishes of 2, 1 and 3 with a draw of 0.4 start at 2.4; gathering leaves 0.4 and digging takes
  // it below zero, so he digs. Building gets whatever remains, rounding included.
  let at = draw() * wish.reduce((sum, one) => sum + one, 0);
  for (const job of [GATHER, DIG]) {
    at -= wish[job] ?? 0;
    if (at < 0) return job;
  }
  return BUILD;
}

function bring(site: Site, kind: number, amount: number): void {
  addMaterial(site, kind, amount);
  // Counts what heroes fetch; costs and the star's gift bypass this tally.
  site.got[kind] = (site.got[kind] ?? 0) + amount;
}

function findChest(site: Site, place: number, chance: number, points: number): void {
  if (site.draw() >= chance) return;
  site.chests++;
  addPoints(site, place, points);
}

function gather({ input, golden }: DaySetting, site: Site, place: number, hero: CubeHeroInput, share: number): void {
  bring(site, 0, WOOD_PER_HERO * hero.r * focusFactor(input, GATHER) * share);
  findChest(site, place, CHEST_CHANCE * share * (golden ? RARE_GIFTS.chests : 1), CHEST_POINTS);
  if (site.tier < 2) return;
  findChest(site, place, ISLE_CHEST_CHANCE * share * (golden ? 1.5 : 1), CHEST_POINTS * CUBE_DEEP_CHEST);
}

/** The ore that a digger finds: what the next floor needs, or the best that lies high enough. */
function oreAt(site: Site): number {
  let kind = oreNeeded(site);
  while (kind > 1 && site.dep < (PIT_DEPTHS[kind] ?? 0)) kind--;
  return Math.max(1, kind);
}

function dig({ input }: DaySetting, site: Site, hero: CubeHeroInput, share: number): void {
  const strength = hero.r * focusFactor(input, DIG) * share;
  // The pit deepens before the ore is chosen, so a dig can already yield the kind it has just
  // reached.
  site.dep += strength;
  bring(site, oreAt(site), ORE_PER_HERO * strength);
}

// Building

function repairBase(site: Site, work: number): number {
  // One unit of work mends twice its amount: a base at 0.7 given 0.5 work gains 0.3 and leaves
  // 0.35, if the wood lasts.
  const part = Math.min(1 - site.base, 2 * work, (site.m[0] ?? 0) / site.repair);
  if (part <= 0) return work;
  site.base += part;
  addMaterial(site, 0, -part * site.repair);
  return work - part / 2;
}

function installDefences(site: Site, work: number): number {
  site.od.forEach((ordered, kind) => {
    for (let level = (site.df[kind] ?? 0) + 1; level <= ordered && work > 0; level++) {
      const wood = CUBE_INSTALL_WOOD[kind]?.[level] ?? Number.POSITIVE_INFINITY;
      // Too little wood ends this kind only; the next may be cheaper.
      if ((site.m[0] ?? 0) < wood) break;
      addMaterial(site, 0, -wood);
      site.df[kind] = level;
      // Any work left is enough to finish a level, and the charge is capped so that work can't go
      // negative.
      work -= Math.min(work, CUBE_INSTALL_WORK);
    }
  });
  return work;
}

function setSpikes(site: Site, work: number): number {
  const room = (CUBE_SPIKE_CAP[site.df[2] ?? 0] ?? 0) - site.dk;
  // Spikes are set whole, and a level installed just before already raises their cap.
  const n = Math.max(0, Math.min(room, Math.floor(site.m[0] ?? 0), Math.floor(work / CUBE_RECHARGE_WORK)));
  site.dk += n;
  addMaterial(site, 0, -n);
  return work - n * CUBE_RECHARGE_WORK;
}

function buildBridge(site: Site, work: number): number {
  const { wood, t, mat, work: whole } = BRIDGE_HALF;
  const part = Math.min(1 - site.bb, work / whole, (site.m[0] ?? 0) / wood, (site.m[t] ?? 0) / mat);
  if (part <= 0) return work;
  // Set to exactly 1 at the end, so that rounding can't leave the half a hair short.
  site.bb = part >= 1 - site.bb ? 1 : site.bb + part;
  addMaterial(site, 0, -part * wood);
  addMaterial(site, t, -part * mat);
  return work - part * whole;
}

/** Gives the share of the hero's day that nothing was left to build for. */
function build({ input }: DaySetting, site: Site, hero: CubeHeroInput, paired: boolean): number {
  const whole = CUBE_WORK * hero.r * focusFactor(input, BUILD);
  if (whole <= 0) return 0;
  // Each step passes on the work it didn't use, so repairs come before defences, spikes, the
  // bridge and new floors.
  let work = setSpikes(site, installDefences(site, repairBase(site, whole)));
  if (paired) work = buildBridge(site, work);
  work -= buildFloors(site, work, site.sh);
  return Math.max(0, work / whole);
}

/** Idle builders fetch what the next floor is shortest of. */
function spareJob(site: Site): number {
  const { t, wood, mat } = nextFloor(site);
  // Compares how much of a floor each stock covers: 6 of 12 ore is less than 30 of 40 wood, so he
  // digs.
  const digs = site.fl < CUBE_MAX_FLOORS && t > 0 && (site.m[t] ?? 0) / mat < (site.m[0] ?? 0) / wood;
  return digs ? DIG : GATHER;
}

function receiveStar(site: Site): void {
  const { t, wood, mat } = nextFloor(site);
  addMaterial(site, t, RARE_GIFTS.floors * (t > 0 ? mat : wood));
  sharePoints(site, STAR_POINTS);
  site.notes.sr = 1;
}

export function resolveDay(setting: DaySetting, site: Site, paired: boolean): void {
  if (setting.star) receiveStar(site);
  const weights = jobWeights(site, setting.watched);
  const builders: number[] = [];
  const { h: heroes } = site.input;
  for (const place of site.active) {
    const hero = heroes[place];
    if (!hero) continue;
    const job = chooseJob(hero.tr, weights, setting.input.foc, site.draw);
    site.jobs[place] = job;
    if (job === GATHER) gather(setting, site, place, hero, 1);
    else if (job === DIG) dig(setting, site, hero, 1);
    else builders.push(place);
  }
  const spare = builders.map((place) => {
    const hero = heroes[place];
    return hero ? build(setting, site, hero, paired) : 0;
  });
  builders.forEach((place, at) => {
    const hero = heroes[place];
    const share = spare[at] ?? 0;
    // Ignores crumbs left by rounding.
    if (!hero || share <= 1e-9) return;
    const job = spareJob(site);
    // He counts as a builder unless more than half his day was spare.
    if (share > 0.5) site.jobs[place] = job;
    if (job === DIG) dig(setting, site, hero, share);
    else gather(setting, site, place, hero, share);
  });
}
