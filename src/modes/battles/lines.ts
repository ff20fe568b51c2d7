import { clamp } from '../../core/math';
import type { Side } from '../../core/types/battle';
import { stands } from './fighters';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/** Two lines press against each other: while both hold, nobody walks through the other side. */

/** Metres that stay free on each side of where they meet. */
const FREE = 0.85;
/** How far the side that is winning pushes the other back, and how fast in a second. */
const PUSH = 5;
const PACE = 0.7;
/** Fewer than these are no line: whoever is left is surrounded. */
const LEAST = 3;

export interface BattleLine {
  holds: boolean;
  /** Where they meet, along the battle's axis. */
  at: number;
}

/** One against one has no line, nor has a boss, and on a ground with ways and walls those decide. */
export function drawLine({ sides, record, ringWall, wallLine }: BattleShow): BattleLine {
  const open = !record?.stage && !ringWall && !wallLine;
  const beast = sides.some((side) => side.some(({ brain }) => brain));
  return { holds: open && !beast && sides.every(({ length }) => length >= LEAST), at: 0 };
}

function healthOf({ hp, fullHealth }: BattleShow, side: Side): number {
  let sum = 0;
  for (const value of hp[side]) sum += Math.max(0, value);
  return sum / fullHealth[side];
}

function standing(side: readonly ShowFighter[]): number {
  let n = 0;
  for (const fighter of side) if (stands(fighter)) n++;
  return n;
}

/** The line gives way to the stronger side, and breaks when one of them has nobody left to hold it. */
export function moveLine(show: BattleShow, dt: number): void {
  const { line, sides, endOf } = show;
  if (!line.holds) return;
  line.holds = standing(sides[0]) >= LEAST && standing(sides[1]) >= LEAST;
  const wanted = endOf[1] * clamp(PUSH * (healthOf(show, 0) - healthOf(show, 1)), -PUSH, PUSH);
  line.at += clamp(wanted - line.at, -PACE * dt, PACE * dt);
}

/** Whoever has stepped over the line steps back. */
export function keepBehind({ line, ax, az, axis, endOf }: BattleShow, fighter: ShowFighter): void {
  const end = endOf[fighter.side];
  const along = (fighter.x - ax) * axis[0] + (fighter.z - az) * axis[1];
  const over = FREE - end * (along - line.at);
  if (over <= 0) return;
  fighter.x += end * over * axis[0];
  fighter.z += end * over * axis[1];
}
