import { clamp } from '../../core/math';
import { SHAPE } from './blueprint';
import { cubeHash } from './kit';
import { PHASE_SECONDS } from './marks';
import type { BuildPlan, HeroFigure, StandSpot, TowerBlueprint, TowerView } from './types';
import type { CubeRealmView } from './view';
import { isSeen } from './viewkit';
import type { HeroAim } from './walk';

/** Where each hero's work takes him. */

export const JOB = { gather: 0, dig: 1, build: 2, guard: 3 } as const;

export interface HeroTask extends HeroAim {
  job: number;
  /** Seated: outside the event, resting, waiting, or fallen for the rest of the night. */
  out: boolean;
  /** At work as soon as he is there. */
  works: boolean;
  /** Cubes in his arms. */
  load: number;
}

export const SEATS = 16;
const SEAT_RADIUS = 3.9;
/** How long a load takes to be laid down. */
const STOP = 0.8;
/** How near a melee guard goes to a creature, by its kind. */
const STAND_OFF = [0.8, 0.95, 0.8, 1.2] as const;

const gcd = (a: number, b: number): number => (b === 0 ? a : gcd(b, a % b));

/** Gives each hero of a team a spot of his own, far from the next one's. */
function strideSpot(stand: readonly StandSpot[], d: Pick<TowerBlueprint, 'shape'>, j: number): StandSpot | null {
  const n = stand.length;
  let step = d.shape === SHAPE.castle ? 3 : 2;
  while (n > 1 && gcd(step, n) > 1) step++;
  return stand[(j * step) % n] ?? null;
}

type Path = readonly (readonly [x: number, z: number])[];

function pathAtFraction(path: Path, f: number): [x: number, z: number] {
  const first = path[0] ?? [0, 0];
  const legs = path.slice(1).map((to, i) => {
    const from = path[i] ?? to;
    return { from, to, length: Math.hypot(to[0] - from[0], to[1] - from[1]) };
  });
  let left = clamp(f, 0, 1) * legs.reduce((sum, { length }) => sum + length, 0);
  for (const [i, { from, to, length }] of legs.entries()) {
    if (left > length && i < legs.length - 1) {
      left -= length;
      continue;
    }
    const k = length > 0 ? Math.min(1, left / length) : 1;
    return [from[0] + (to[0] - from[0]) * k, from[1] + (to[1] - from[1]) * k];
  }
  return [first[0], first[1]];
}

// Gathering

/** Radius at which one digs, by how deep the deepest team has dug in that pit. */
function pitRadius(view: CubeRealmView, pit: TowerView['pit']): number {
  let depth = 0;
  for (const tower of view.towers)
    if (tower.pit[0] === pit[0] && tower.pit[1] === pit[1]) depth = Math.max(depth, tower.team.dep);
  if (depth >= 8) return 2.1;
  return depth >= 4 ? 2.5 : 2.85;
}

/** The place at a tree or in the pit where a hero works. */
export function sourceSpot(view: CubeRealmView, fig: HeroFigure, job: number): [x: number, z: number] {
  const { tower, place } = fig;
  const tree = job === JOB.dig ? undefined : tower.trees[place % Math.max(1, tower.trees.length)];
  const [x, z] = tree ?? tower.pit;
  const radius = tree ? 1.3 : pitRadius(view, tower.pit);
  const angle = 1.7 * place + 0.9 * tower.place;
  return [x + radius * Math.cos(angle), z + radius * Math.sin(angle)];
}

const goTo = (task: HeroTask, [x, z]: readonly [number, number]): void => {
  task.x = x;
  task.z = z;
};

const isAt = (fig: HeroFigure, { x, z }: HeroAim, reach: number): boolean => Math.hypot(x - fig.x, z - fig.z) < reach;

/** Back and forth by the build plan, so that each load arrives when its pile grows. */
function carry(view: CubeRealmView, fig: HeroFigure, trips: BuildPlan['trips'][number], task: HeroTask): void {
  const { seconds } = view.clock;
  task.trip = true;
  const index = trips.findIndex(({ at }) => at * PHASE_SECONDS + STOP > seconds);
  const next = trips[index];
  const last = index < 0 ? trips.at(-1) : trips[index - 1];
  if (next && seconds >= next.at * PHASE_SECONDS) {
    goTo(task, fig.drop);
  } else if (next && seconds >= next.at * PHASE_SECONDS - fig.walkSeconds) {
    goTo(task, pathAtFraction(fig.path, 1 - (next.at * PHASE_SECONDS - seconds) / fig.walkSeconds));
    task.load = next.cubes;
  } else if (last && seconds < last.at * PHASE_SECONDS + STOP + fig.walkSeconds) {
    goTo(task, pathAtFraction(fig.path, 1 - clamp((seconds - last.at * PHASE_SECONDS - STOP) / fig.walkSeconds, 0, 1)));
  } else {
    goTo(task, fig.source);
    task.works = isAt(fig, task, 0.35);
  }
}

/** The same without a plan. */
function gather(view: CubeRealmView, fig: HeroFigure, task: HeroTask, dt: number): void {
  const { tower, place } = fig;
  const pile = tower.piles[task.job === JOB.dig ? 1 : 0];
  const angle = tower.bearing + 0.5 * place;
  if (fig.leg === 0) goTo(task, sourceSpot(view, fig, task.job));
  else goTo(task, [pile[0] + 1.2 * Math.cos(angle), pile[2] + 1.2 * Math.sin(angle)]);
  task.load = fig.leg;
  if (!isAt(fig, task, 0.3)) return;
  task.works = fig.leg === 0;
  fig.worked += dt;
  if (fig.worked < (fig.leg === 0 ? 3 + 2 * cubeHash(fig.id, 0) : STOP)) return;
  fig.worked = 0;
  fig.leg = 1 - fig.leg;
  if (fig.leg === 1 && isSeen(view, fig.x, fig.z)) {
    view.fx.sparkle(fig.x, fig.z, task.job === JOB.dig ? 0xe8c050 : 0x8fd06a, 4, 0.5, fig.y + 1.2);
  }
}

// Building and guarding

const round = (tower: TowerView, radius: number, angle: number): [number, number] => [
  tower.x + radius * Math.cos(angle),
  tower.z + radius * Math.sin(angle),
];

/** Up on the tower, when there is a top to stand on. */
function climbUp(fig: HeroFigure, task: HeroTask): boolean {
  const { tower } = fig;
  const spot = tower.top >= 1 ? strideSpot(tower.stands, tower.cubes.blueprint, fig.place) : null;
  if (!spot) return false;
  goTo(task, [tower.x + spot.x, tower.z + spot.z]);
  task.roof = spot.y;
  task.spot = spot;
  return true;
}

function guard(fig: HeroFigure, task: HeroTask): void {
  const { tower, place } = fig;
  const { foe } = task;
  if (foe && !fig.ranged) {
    const angle = Math.atan2(tower.z - foe.z, tower.x - foe.x) + 0.95 * ((place % 3) - 1);
    const away = STAND_OFF[foe.kind] ?? 0.8;
    goTo(task, [foe.x + away * Math.cos(angle), foe.z + away * Math.sin(angle)]);
  } else if (!fig.ranged || !climbUp(fig, task)) {
    goTo(task, round(tower, tower.cubes.half + 1.1, tower.bearing + 0.45 * (place - 2)));
  }
}

/** Fills in where a hero goes; `job`, `out`, `down` and `foe` of the task are set before. */
export function aimFor(view: CubeRealmView, fig: HeroFigure, task: HeroTask, dt: number): void {
  const { tower } = fig;
  const { job } = task;
  task.roof = null;
  task.spot = null;
  task.trip = false;
  task.works = false;
  task.load = 0;
  if (task.out) {
    const angle = (fig.seat / SEATS) * 2 * Math.PI;
    goTo(task, [SEAT_RADIUS * Math.cos(angle), SEAT_RADIUS * Math.sin(angle)]);
  } else if (task.down) {
    goTo(task, [fig.x, fig.z]);
  } else if (job === JOB.build) {
    if (climbUp(fig, task)) task.works = true;
    else {
      goTo(task, round(tower, tower.cubes.half + 0.45, tower.bearing + Math.PI / 2 + 1.25 * fig.place));
      task.works = isAt(fig, task, 0.4);
    }
  } else if (job === JOB.guard) {
    guard(fig, task);
  } else {
    const trips = fig.carrier >= 0 ? tower.plan?.trips[fig.carrier] : undefined;
    if (trips) carry(view, fig, trips, task);
    else gather(view, fig, task, dt);
  }
}
