import { clamp } from '../../core/math';
import type { CubeTeam, CubeTeamResult } from '../../core/types/cube';
import { CUBE_MATERIALS, CUBE_MAX_FLOORS, CUBE_TIER_FLOORS } from '../../game/cube/record';
import { floorCost } from '../../game/cube/round';
import { cubesOnFloor, floorOfCube } from './blueprint';
import { round } from './kit';
import { PHASE_SECONDS } from './marks';
import type { BuildPlan, TowerBlueprint, Trip } from './types';

/**
 * A day of work out of what the rules have made of it: when each load reaches the piles, when wood and ore are used, and
 * when each cube flies to its place. It follows from the record alone, so that everybody sees the same.
 */

/** Who brings wood (0) or ore (1), and the seconds of his way. */
export interface Carrier {
  readonly material: 0 | 1;
  readonly walk: number;
}

type Amount = readonly [time: number, amount: number];

export interface PlanExtra {
  /** Wood that goes into defences. */
  readonly defences?: number;
  /** Wood and ore that slain creatures leave. */
  readonly woodDrops?: readonly Amount[];
  readonly oreDrops?: readonly Amount[];
}

interface PlanInput {
  readonly blueprint: TowerBlueprint;
  readonly team: Pick<CubeTeam, 'fl' | 'sh' | 'm'>;
  readonly result: CubeTeamResult | null;
  readonly night: boolean;
  /** Cubes at the start and at the end. */
  readonly from: number;
  readonly to: number;
  readonly carriers: readonly Carrier[];
  readonly extra: PlanExtra;
}

/** A load lies in the pile for a moment before it is used. */
const REST = 2 / 1200;
const LAST_PUT = 0.97;
/** Loads arrive from here on, for this share of the day; no trip ends later. */
const FIRST_LOAD = 0.03;
const LOADS = 0.87;
const LAST_LOAD = 0.9;
const STAR_AT = 0.045;
/** The Falling Star brings what so many floors need. */
const STAR_FLOORS = 2;

const byTime = (a: number, b: number): number => a - b;
const oresOf = (m: readonly number[]): number => m.slice(1).reduce((sum, n) => sum + (n || 0), 0);

/** How many entries of a rising list are not above `t`. */
export function countUpTo(list: readonly number[], t: number): number {
  let lo = 0;
  let hi = list.length;
  while (lo < hi) {
    const mid = (lo + hi) >> 1;
    if ((list[mid] ?? 0) <= t) lo = mid + 1;
    else hi = mid;
  }
  return lo;
}

/** Cubes in the piles of wood and ore. */
export function pileCountsAt(
  { wood, ore, woodIn, oreIn, woodOut, oreOut }: BuildPlan,
  f: number,
): [wood: number, ore: number] {
  return [
    Math.max(0, wood + countUpTo(woodIn, f) - countUpTo(woodOut, f)),
    Math.max(0, ore + countUpTo(oreIn, f) - countUpTo(oreOut, f)),
  ];
}

/** What one cube takes of each pile, and which ore it is. */
interface Units {
  readonly wood: number;
  readonly ore: number;
  readonly type: number;
  /** Cubes that need ore. */
  readonly ores: number;
}

function unitsOf({ blueprint, from, to }: PlanInput, floor: number, sh: number): Units {
  let [wood, ore, ores, type] = [0, 0, 0, 0];
  for (let k = from; k < to; k++) {
    const f = floorOfCube(blueprint, k);
    const cost = floorCost(f, sh);
    const cubes = cubesOnFloor(blueprint, f);
    wood += cost.wood / cubes;
    if (cost.t === 0) continue;
    ore += cost.mat / cubes;
    ores++;
    type = cost.t;
  }
  const unitWood = to > from ? wood / (to - from) : floorCost(floor, sh).wood / cubesOnFloor(blueprint, floor);
  if (ores > 0) return { wood: unitWood, ore: ore / ores, type, ores };
  const first = Math.max(floor, CUBE_TIER_FLOORS[1]);
  const cost = floorCost(first, sh);
  return { wood: unitWood, ore: Math.max(0.1, cost.mat / cubesOnFloor(blueprint, first)), type: cost.t || 1, ores };
}

// Arrivals

/** Loads of a carrier: as many trips as his way allows, spread over the day. */
function tripsOf(units: number, walk: number, stagger: number): Trip[] {
  const each = (LOADS * PHASE_SECONDS) / units;
  const load = Math.max(1, Math.ceil((2 * walk + 3) / each));
  const count = Math.ceil(units / load);
  return Array.from({ length: count }, (_, t) => ({
    at: clamp(FIRST_LOAD + (LOADS * (t + 0.5 + stagger)) / count, FIRST_LOAD, LAST_LOAD),
    cubes: Math.min(load, units - t * load),
  }));
}

function deliver(plan: BuildPlan, carriers: readonly Carrier[], mat: 0 | 1, units: number): void {
  const arrivals = mat === 0 ? plan.woodIn : plan.oreIn;
  const crew = carriers.flatMap((carrier, i) => (carrier.material === mat ? [{ i, walk: carrier.walk }] : []));
  const r = crew.length;
  if (r === 0) {
    for (let e = 0; e < units; e++) arrivals.push(FIRST_LOAD + (LOADS * (e + 0.5)) / units);
  }
  for (const [place, { i, walk }] of crew.entries()) {
    const share = Math.floor(units / r) + (place < units % r ? 1 : 0);
    if (share === 0) continue;
    const trips = tripsOf(share, walk, r > 1 ? (place / r - 0.5) * 0.8 : 0);
    plan.trips[i] = trips;
    for (const { at, cubes } of trips) for (let e = 0; e < cubes; e++) arrivals.push(at);
  }
  arrivals.sort(byTime);
}

/** What fallen creatures leave, in whole units. */
function gather(drops: readonly Amount[] | undefined, unit: number): number[] {
  const arrivals: number[] = [];
  let total = 0;
  for (const [time, amount] of [...(drops ?? [])].sort((a, b) => a[0] - b[0])) {
    total += amount / unit;
    while (arrivals.length < round(total)) arrivals.push(time);
  }
  return arrivals;
}

// Uses

/** Puts one cube after the other, each once its wood and its ore have come. */
function layCubes(plan: BuildPlan, input: PlanInput, sh: number, k0: number, after: number, span: Amount): void {
  const n = input.to - input.from;
  const [from, to] = span;
  let prev = after;
  let ore = 0;
  for (let i = 0; i < n; i++) {
    let t = Math.max(prev, from + ((to - from) * (i + 0.5)) / n, readyAt(plan.woodIn, plan.wood, k0 + i));
    const needsOre = floorCost(floorOfCube(input.blueprint, input.from + i), sh).t > 0;
    if (needsOre) t = Math.max(t, readyAt(plan.oreIn, plan.ore, ore++));
    prev = Math.min(LAST_PUT, t);
    if (needsOre) plan.oreOut.push(prev);
    plan.woodOut.push(prev);
    plan.laid.push(prev);
  }
  plan.oreOut.sort(byTime);
}

/** When a pile's unit may be used; one that never comes holds nobody up. */
function readyAt(arrivals: readonly number[], stock: number, unit: number): number {
  if (unit < stock) return REST;
  const at = arrivals[unit - stock];
  return at === undefined ? 0 : at + REST;
}

/** Spends wood on other things than cubes; gives the time of the last unit. */
function spend(plan: BuildPlan, count: number, k0: number, after: number, from: number, span: number): number[] {
  const uses: number[] = [];
  let last = after;
  for (let e = 0; e < count; e++) {
    last = Math.max(last, from + (span * (e + 0.5)) / count, readyAt(plan.woodIn, plan.wood, k0 + e));
    uses.push(last);
  }
  plan.woodOut.push(...uses);
  return uses;
}

export function buildPlan(input: PlanInput): BuildPlan {
  const { team, result, night, from, to, carriers, extra } = input;
  const floor = clamp(Math.floor(result?.f0 ?? team.fl), 0, CUBE_MAX_FLOORS);
  const sh = result?.sh ?? team.sh ?? 0;
  const n = Math.max(0, to - from);
  const unit = unitsOf(input, floor, sh);
  const builds = result !== null && (!night || result.lost === 0);
  const wood0 = team.m[0] ?? 0;
  const plan: BuildPlan = {
    from,
    to: builds ? Math.max(from, to) : from,
    laid: [],
    woodIn: [],
    oreIn: [],
    woodOut: [],
    oreOut: [],
    defenceOut: [],
    wood: round(wood0 / unit.wood),
    ore: round(oresOf(team.m) / unit.ore),
    trips: carriers.map(() => []),
    material: clamp(unit.type, 1, CUBE_MATERIALS.length - 1),
    woodUnit: unit.wood,
  };
  if (!result) return plan;
  if (night) {
    plan.woodIn = gather(extra.woodDrops, unit.wood);
    plan.oreIn = gather(extra.oreDrops, unit.ore);
    if (builds && n > 0) layCubes(plan, input, sh, 0, 0, [0.12, 0.85]);
    return plan;
  }

  const wood1 = result.m[0] ?? 0;
  const defences = Math.max(0, round((extra.defences ?? 0) / unit.wood));
  const others = Math.max(0, round((wood0 + (result.got[0] ?? 0) - wood1) / unit.wood) - n - defences);
  const toCome: [wood: number, ore: number] = [
    Math.max(0, round(wood1 / unit.wood) + n + others + defences - plan.wood),
    Math.max(0, round(oresOf(result.m) / unit.ore) + unit.ores - plan.ore),
  ];
  if (result.sr) {
    const cost = floorCost(floor, sh);
    const kind = cost.t > 0 ? 1 : 0;
    const amount = STAR_FLOORS * (kind === 1 ? cost.mat / unit.ore : cost.wood / unit.wood);
    const units = Math.min(toCome[kind], round(amount));
    for (let e = 0; e < units; e++) (kind === 1 ? plan.oreIn : plan.woodIn).push(STAR_AT);
    toCome[kind] -= units;
  }
  deliver(plan, carriers, 0, toCome[0]);
  deliver(plan, carriers, 1, toCome[1]);

  const otherUses = spend(plan, others, 0, 0, 0.03, 0.2);
  plan.defenceOut = spend(plan, defences, others, otherUses.at(-1) ?? 0, 0.11, 0.22);
  const free = plan.defenceOut.at(-1) ?? otherUses.at(-1) ?? 0;
  if (n > 0) layCubes(plan, input, sh, others + defences, free, [0.05, 0.9]);
  plan.woodOut.sort(byTime);
  return plan;
}
