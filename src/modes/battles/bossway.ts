import { clamp } from '../../core/math';
import type { BattleShow } from './show';
import type { BossAct, ShowFighter } from './types';

/** Where the moves lead that take a boss from its place, and whether there is ground for them. */

export const LEAPS: ReadonlySet<string> = new Set<BossAct>(['leap', 'charge', 'blink', 'swoop']);
/** Moves that strike from afar. */
export const REACHING: ReadonlySet<string> = new Set<BossAct>(['pull', 'throw', 'rain', 'breath', 'spikes']);
/** Metres that a charge covers in a second, and how far it may go: runs stay on the battlefield. */
export const RUN_SPEED = 15;
const RUN = { most: 13, off: 11 } as const;
/** A way is free when there is ground at each of these steps. */
const STEP = 1;

type Point = [x: number, z: number];

/** What a boss chooses its move by. */
export interface Sight {
  readonly show: BattleShow;
  readonly boss: ShowFighter;
  readonly all: readonly ShowFighter[];
  readonly target: ShowFighter;
  readonly far: ShowFighter;
}

export const distance = (a: { x: number; z: number }, b: { x: number; z: number }): number =>
  Math.hypot(b.x - a.x, b.z - a.z);

export const ahead = ({ x, z, face }: ShowFighter, far: number): Point => [
  x + far * Math.cos(face),
  z - far * Math.sin(face),
];

/** So far from the boss in the direction of a point; ahead of it when it stands there. */
function towards(boss: ShowFighter, x: number, z: number, far: number): Point {
  const d = Math.hypot(x - boss.x, z - boss.z);
  return d < 0.05 ? ahead(boss, far) : [boss.x + ((x - boss.x) / d) * far, boss.z + ((z - boss.z) / d) * far];
}

/** Where most foes stand together, not too near and not too far. */
function landing({ boss, all, far }: Sight): Point {
  let [best, x, z] = [Number.NEGATIVE_INFINITY, far.x, far.z];
  for (const foe of all) {
    const d = distance(boss, foe);
    if (d <= 2.1) continue;
    const group = all.filter((one) => distance(foe, one) <= 3);
    const score = 10 * group.length + d;
    if (score <= best) continue;
    best = score;
    x = group.reduce((sum, one) => sum + one.x, 0) / group.length;
    z = group.reduce((sum, one) => sum + one.z, 0) / group.length;
  }
  return towards(boss, x, z, clamp(Math.hypot(x - boss.x, z - boss.z), 3.5, 13));
}

/** Through the farthest foe, or back towards the middle of the battlefield. */
function runEnd({ show: { ax, az }, boss, far }: Sight): Point {
  const dist = distance(boss, far);
  const run = dist > boss.radius + 3.5 ? dist - boss.radius - 0.9 : Math.min(RUN.most, dist + boss.radius + 3);
  const end = towards(boss, far.x, far.z, run);
  if (Math.hypot(end[0] - ax, end[1] - az) <= RUN.off) return end;
  const home = Math.hypot(ax - boss.x, az - boss.z);
  const [x, z] = home > 0.5 ? [ax, az] : [far.x, far.z];
  return towards(boss, x, z, clamp(home + 2, 4, RUN.most));
}

/** Where a move ends that takes the boss from its place. */
export function wayEnd(sight: Sight, move: string): Point {
  const { boss, target } = sight;
  const away = distance(boss, target);
  switch (move) {
    case 'leap':
      return landing(sight);
    case 'charge':
      return runEnd(sight);
    case 'blink':
      return towards(boss, target.x, target.z, away + target.radius + 0.6 * boss.radius + 0.7);
    default:
      return towards(boss, target.x, target.z, Math.min(16, away + 5));
  }
}

/** Whether it can land there, and walk back to its place. */
export function hasGround(sight: Sight, move: string): boolean {
  const { show, boss } = sight;
  const { rows } = show.front;
  if (!rows) return true;
  const [x, z] = wayEnd(sight, move);
  const steps = Math.ceil(Math.hypot(x - boss.x, z - boss.z) / STEP);
  for (let i = 1; i <= steps; i++) {
    const share = i / steps;
    if (!rows.free(boss.x + share * (x - boss.x), boss.z + share * (z - boss.z), boss.radius)) return false;
  }
  return true;
}
