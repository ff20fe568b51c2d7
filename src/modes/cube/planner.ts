/*
 * Turns the record of a phase into each tower's building plan, together with the ways of its
 * carriers, the times of its defences and the hero who builds at night. A key of the inputs is
 * compared first, and an unchanged key ends the work at once. Otherwise the carriers are sent
 * first, because their walking times shape the plan, and the defences are timed last, because they
 * read the wood uses out of it. The results are stored on the tower and on the hero figures.
 */
import type { Spot } from '../../art/models/kit';
import { clamp } from '../../core/math';
import type { CubeTeam, CubeTeamResult } from '../../core/types/cube';
import { CUBE_DEFENCES } from '../../game/cube/record';
import { CUBE_INSTALL_WOOD, CUBE_SPIKE_WOOD } from '../../game/cube/round';
import { countForTop } from './blueprint';
import { sourceSpot } from './heroaim';
import { CUBE_SIZE, round } from './kit';
import { PHASE_SECONDS } from './marks';
import { MOB_END, spikesReady } from './mobplan';
import { buildPlan, type Carrier, type PlanExtra } from './plan';
import type { HeroFigure, PhaseMoment, TowerView } from './types';
import type { CubeRealmView } from './view';

/** Keeps each tower's plan of the phase, and sends its carriers on their way. */

const CARRIER_SPEED = 2.6;
/** Refilled spikes are counted after the defences that are built. */
const REFILL = CUBE_DEFENCES.length;
/** A defence shows its new level when its last wood has arrived there. */
const DELIVERY = 1.2 / PHASE_SECONDS;
/**
 * Plan times are shares of the phase, so 2 lies beyond any moment of it.
 */
const NEVER = 2;

/**
 * Rounding keeps tiny differences in the stores from forcing a new plan: 3.14 becomes 31.
 */
const tenths = (list: readonly number[] | undefined): string => (list ?? []).map((n) => round(10 * n)).join('.');

/**
 * Whatever changes the plan has to show up in this text, or the tower goes on with its old plan.
 */
function keyOf(view: CubeRealmView, { team, result }: TowerView, { round, night }: PhaseMoment): string {
  const { fl, pr = 0, m, rest, df, dk } = team;
  const start = [
    round?.i ?? -1,
    round?.seed ?? 0,
    night,
    fl,
    pr,
    tenths(m),
    rest,
    view.run?.wait.length,
    df,
    dk,
    view.night.plans,
  ];
  // The key grows longer once a result is there, so its arrival brings a new plan even if the
  // start is unchanged.
  if (!result) return start.join(':');
  const { f0, f1, p0, p1, lost, got, jobs, ab, to } = result;
  return [...start, f0, f1, p0, p1, lost, tenths(got), tenths(result.m), jobs, result.df, result.dk, ab, to].join(':');
}

// Carriers

/** A way that leads around the tower when it stands in between. */
function wayAround({ x, z, cubes }: TowerView, from: Spot, to: Spot): Spot[] {
  const [dx, dz] = [to[0] - from[0], to[1] - from[1]];
  const length = Math.hypot(dx, dz);
  const radius = ((cubes.blueprint.width + 2) / 2) * CUBE_SIZE + 0.7;
  // Where along the way the tower's centre is nearest: 0 at the start, 1 at the end. The lower
  // bound avoids dividing by zero when both ends coincide; k is then 0 and the straight way is
  // returned.
  const k = ((x - from[0]) * dx + (z - from[1]) * dz) / Math.max(1e-6, length * length);
  const [ox, oz] = [from[0] + dx * k - x, from[1] + dz * k - z];
  const gap = Math.hypot(ox, oz);
  if (k <= 0.03 || k >= 0.97 || gap >= radius) return [from, to];
  // If the way runs almost through the centre, the offset is too short to give a direction, so a
  // perpendicular of the way is taken. Otherwise the detour goes to the side on which the way
  // already passes.
  const [ux, uz] = gap < 0.05 ? [-dz / length, dx / length] : [ox / gap, oz / gap];
  return [from, [x + ux * (radius + 0.4), z + uz * (radius + 0.4)], to];
}

function sendCarrier(
  view: CubeRealmView,
  tower: TowerView,
  fig: HeroFigure,
  material: 0 | 1,
  carrier: number,
): Carrier {
  // The drop lies 1.2 from the pile's centre on the side of the source, so the carrier halts
  // before the cubes.
  const source = sourceSpot(view, fig, material);
  const [px, , pz] = tower.piles[material];
  const [dx, dz] = [source[0] - px, source[1] - pz];
  const far = Math.max(0.01, Math.hypot(dx, dz));
  const [ux, uz] = [dx / far, dz / far];
  // Three lanes at -0.45, 0 and 0.45 keep carriers apart; the fourth shares the lane of the first.
  const side = ((carrier % 3) - 1) * 0.45;
  const drop: Spot = [px + 1.2 * ux - uz * side, pz + 1.2 * uz + ux * side];
  const path = wayAround(tower, source, drop);
  let length = 0;
  for (const [i, point] of path.entries()) {
    const last = path[i - 1];
    if (last) length += Math.hypot(point[0] - last[0], point[1] - last[1]);
  }
  // One way only; the plan doubles it for the return. A path of 13 takes 13 / 2.6 + 0.2 = 5.2
  // seconds.
  const walkSeconds = length / CARRIER_SPEED + 0.2;
  Object.assign(fig, {
    carrier,
    source,
    drop,
    path,
    walkSeconds,
  } satisfies Partial<HeroFigure>);
  return { material, walk: walkSeconds };
}

const isOff = (view: CubeRealmView, { team }: TowerView, id: number): boolean =>
  team.rest.includes(id) || (view.run?.wait.includes(id) ?? false);

function sendCarriers(view: CubeRealmView, tower: TowerView, night: boolean): Carrier[] {
  const { result, team } = tower;
  const carriers: Carrier[] = [];
  for (const fig of view.people.heroes) {
    if (fig.tower !== tower) continue;
    // Cleared before any test, so a hero without a load today does not keep the number of an
    // earlier plan.
    fig.carrier = -1;
    if (night || !result || isOff(view, tower, fig.id)) continue;
    // Jobs are stored in the order of the hero list. An id that is not in it gives index -1, hence
    // no job and no load.
    const job = result.jobs[(result.h ?? team.h).indexOf(fig.id)];
    // The list's length before the push becomes `fig.carrier`, which therefore also picks this
    // hero's entry in `plan.trips`.
    if (job === 0 || job === 1) carriers.push(sendCarrier(view, tower, fig, job, carriers.length));
  }
  return carriers;
}

// Defences

interface Work {
  readonly kind: number;
  /**
   * An amount as the rules count it, not yet divided into cubes.
   */
  readonly wood: number;
}

/** What the day builds: each new level, then fresh spikes. */
function defenceWork(team: CubeTeam, result: CubeTeamResult): Work[] {
  // Each level is an item of its own, so going from 1 to 3 adds one for level 2 and one for level
  // 3. The order matters, since the wood uses are later dealt out along this list.
  const work: Work[] = [];
  for (const kind of CUBE_DEFENCES.keys()) {
    const level = clamp(team.df[kind] ?? 0, 0, 3);
    const goal = clamp(result.df?.[kind] ?? level, 0, 3);
    for (let n = level + 1; n <= goal; n++) work.push({ kind, wood: CUBE_INSTALL_WOOD[kind]?.[n] ?? 0 });
  }
  const fresh = (result.dk ?? 0) - spikesReady(team);
  if (fresh > 0) work.push({ kind: REFILL, wood: fresh });
  return work;
}

function timeDefences(tower: TowerView, work: readonly Work[]): void {
  tower.defenceWork = [];
  tower.defenceAt = CUBE_DEFENCES.map(() => NEVER);
  const { defenceOut = [], woodUnit = 1 } = tower.plan ?? {};
  let total = 0;
  for (const { kind, wood } of work) {
    total += wood;
    // Rounds the running total, so that errors do not add up. With a unit of 5, two works of 7 end
    // at 1 and 3, where rounding each alone would give only 2 units.
    const end = Math.min(defenceOut.length, round(total / woodUnit));
    const took = end > tower.defenceWork.length;
    while (tower.defenceWork.length < end) tower.defenceWork.push(kind);
    // Spikes have no entry in `defenceAt`, whose places are the kinds of defence.
    if (kind === REFILL) continue;
    // A later level of the same kind overwrites the earlier time, so the last one counts.
    if (took) tower.defenceAt[kind] = (defenceOut[end - 1] ?? 0) + DELIVERY;
    else if (tower.defenceAt[kind] === NEVER) tower.defenceAt[kind] = 0.2;
  }
}

/** Wood and ore that the night's creatures leave when they die. */
function nightDrops(
  { night: { mobs } }: CubeRealmView,
  { place }: TowerView,
  { to = 0, toi = 0 }: CubeTeamResult,
): PlanExtra {
  const woodDrops: [number, number][] = [];
  const oreDrops: [number, number][] = [];
  const own = mobs.filter((mob) => mob.tower === place && mob.end !== MOB_END.heroes);
  const shot = own.filter(({ end }) => end === MOB_END.turret).length;
  for (const { end, diesAt } of own) {
    // Drops land 1.2 seconds after the death, and at 0.995 at the latest, so they still fall
    // within the phase.
    const at = Math.min(0.995, (diesAt + 1.2) / PHASE_SECONDS);
    // A spike's kill gives a fixed amount of wood. The night's yield `to` is split evenly by the
    // number of turret kills, so 12 over 4 is 3 each, and it counts as ore when `toi` is above
    // zero.
    if (end === MOB_END.spike) woodDrops.push([at, CUBE_SPIKE_WOOD]);
    else (toi > 0 ? oreDrops : woodDrops).push([at, to / shot]);
  }
  return { woodDrops, oreDrops };
}

export function planFor(view: CubeRealmView, tower: TowerView, moment: PhaseMoment): void {
  const key = keyOf(view, tower, moment);
  if (key === tower.planKey) return;
  tower.planKey = key;
  const { team, result, cubes } = tower;
  const { night } = moment;
  // Whole floors plus the part of the next one; without a result the end equals the start, and no
  // cube is laid.
  const start = result ? result.f0 + (result.p0 ?? 0) : team.fl + (team.pr || 0);
  const end = result ? result.f1 + (result.p1 ?? 0) : start;
  const carriers = sendCarriers(view, tower, night);
  const work = result && !night ? defenceWork(team, result) : [];
  const defences = work.reduce((sum, item) => sum + item.wood, 0);
  tower.plan = buildPlan({
    blueprint: cubes.blueprint,
    team,
    result,
    night,
    carriers,
    from: countForTop(cubes.blueprint, start),
    to: countForTop(cubes.blueprint, end),
    extra: result && night ? nightDrops(view, tower, result) : { defences },
  });
  timeDefences(tower, work);
  const { laid } = tower.plan;
  // The first hero of this tower who neither rests, waits nor falls, and only when a night without
  // loss lays cubes.
  const builder =
    night && result?.lost === 0 && laid.length > 0
      ? view.people.heroes.find(
          (fig) => fig.tower === tower && !isOff(view, tower, fig.id) && !result.fall.includes(fig.id),
        )
      : undefined;
  tower.nightBuilder = builder?.place ?? -1;
}
