import type { Spot } from '../../art/models/kit';
import { clamp, ease } from '../../core/math';
import type { CubeRoundResult, KingRoute } from '../../core/types/cube';
import { cubeKingPhase } from '../../game/cube/round';
import { KING_LANDING } from './kingbody';
import { PHASE_SECONDS } from './marks';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';

/** Where the Square King is on his night, and how he fares: read from the round alone, so that all see the same. */

/** The fight takes this share of the night. */
export const FIGHT_SECONDS = 0.95 * PHASE_SECONDS;
/** He is up on his feet. */
export const ARRIVED = 7;
const CYCLE = 30;
export const WALK_SECONDS = 18;
const STOMPS = [20, 24, 28] as const;
/** While he stays where he is. */
const STOMPS_ON = [6, 10, 14, ...STOMPS] as const;

export interface KingHealth {
  hp: number;
  readonly max: number;
  /** 0 landing, 1 guards, 2 crown. */
  phase: number;
  down: boolean;
}

export function kingHealth(view: CubeRealmView, round: CubeRoundResult | null, fraction: number): KingHealth {
  const boss = view.run?.boss;
  const max = Math.max(1e-9, boss?.max ?? 1);
  const before = boss?.hp ?? max;
  const after = round?.boss ?? before;
  const route = round?.kr;
  const d = clamp((fraction * PHASE_SECONDS) / FIGHT_SECONDS, 0, 1);
  // The shares are rounded: together they can come out a little above the whole.
  const whole = route
    ? Math.min(
        1,
        route.d.reduce((sum, one) => sum + one, 0),
      )
    : 1;
  const down = after <= 0 && (before <= 0 || d >= whole - 1e-9);
  if (route) {
    const { hp, p } = cubeKingPhase(route, before, after, max, d);
    return { hp, max, phase: p, down };
  }
  const hp = before + (after - before) * d;
  return { hp, max, phase: hp <= max / 3 ? 2 : hp <= (max * 2) / 3 ? 1 : 0, down };
}

/** Second of the night at which a phase of his begins. */
export function kingPhaseStart({ p0, d }: KingRoute, phase: number): number {
  if (p0 >= phase) return ARRIVED;
  const share = (d[0] ?? 0) + (phase === 2 ? (d[1] ?? 0) : 0);
  return Math.max(ARRIVED, share * FIGHT_SECONDS);
}

// His walk

const placeOf = (view: CubeRealmView, id: number): number => view.towers.findIndex((tower) => tower.id === id);

/** The tower that he makes for in a cycle of his walk. */
function kingGoal(
  view: CubeRealmView,
  cycle: number,
  route: KingRoute | undefined,
  phaseAt: (progress: number) => number,
): number {
  const around = cycle % Math.max(1, view.towers.length);
  if (!route) return around;
  const second = cycle % 3 === 2 ? placeOf(view, route.t2) : -1;
  if (second >= 0 && phaseAt(Math.min(1, (ARRIVED + CYCLE * cycle) / FIGHT_SECONDS)) === 2) return second;
  const first = placeOf(view, route.t);
  return first >= 0 ? first : around;
}

/** Where he stands before a tower. */
function kingSpot(tower: TowerView, routed: boolean): Spot {
  const foundation = ((tower.cubes.blueprint.width + 2) / 2) * 0.5;
  const radius = routed ? Math.hypot(tower.x, tower.z) - foundation - 5 : 46;
  return [radius * Math.cos(tower.bearing), radius * Math.sin(tower.bearing)];
}

export interface KingWay {
  x: number;
  z: number;
  /** Where he looks. */
  face: number;
  walking: boolean;
  /** Seconds into the cycle, and when he stomps in it. */
  seconds: number;
  readonly cycle: number;
  readonly stomps: readonly number[];
  readonly goal: TowerView | undefined;
}

export function kingWay(view: CubeRealmView, t: number, round: CubeRoundResult | null, health: KingHealth): KingWay {
  const route = round?.kr;
  const boss = view.run?.boss;
  const phaseAt = (progress: number): number =>
    route && boss ? cubeKingPhase(route, boss.hp, round?.boss ?? boss.hp, boss.max, progress).p : health.phase;
  const cycle = Math.floor((t - ARRIVED) / CYCLE);
  const seconds = t - ARRIVED - CYCLE * cycle;
  const goal = view.towers[kingGoal(view, cycle, route, phaseAt)];
  const before = cycle > 0 ? view.towers[kingGoal(view, cycle - 1, route, phaseAt)] : undefined;
  const to = goal ? kingSpot(goal, route !== undefined) : KING_LANDING;
  const from = before ? kingSpot(before, route !== undefined) : KING_LANDING;
  const stays = goal === before;
  const walking = !stays && seconds < WALK_SECONDS;
  const u = stays ? 1 : Math.min(1, seconds / WALK_SECONDS);
  const k = ease(u);
  const x = from[0] + (to[0] - from[0]) * k;
  const z = from[1] + (to[1] - from[1]) * k;
  const aim: Spot = walking ? to : goal ? [goal.x, goal.z] : [x, z + 1];
  const face = Math.atan2(aim[1] - z, aim[0] - x);
  return { x, z, face, walking, seconds, cycle, stomps: stays ? STOMPS_ON : STOMPS, goal };
}
