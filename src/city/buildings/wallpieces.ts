import {
  CITY_RADII,
  GATE_ANGLES,
  GATE_GAP,
  polarPoint,
  SECTOR_ANGLES,
  sectorOfAngle,
  WALL_SECTIONS,
  wallSectionSpan,
} from '../../core/map/layout';
import { DEGREE } from '../../core/math';
import type { WallSegment } from '../types';

/** How the ring of the wall is cut into pieces. */

/** Degrees of a piece; pieces overlap by a hand's breadth. */
export const PIECE = 4;
const OVERLAP = 0.15;
const { wallR } = CITY_RADII;
export const PIECE_LENGTH = wallR * PIECE * DEGREE + OVERLAP;

export const turnBetween = (a: number, b: number): number => Math.abs(((((a - b) % 360) + 540) % 360) - 180);

function piece(a0: number, a1: number, gap: boolean): WallSegment {
  const middle = (a0 + a1) / 2;
  const [x, z] = polarPoint(wallR, middle);
  const sx = (wallR * (a1 - a0) * DEGREE + OVERLAP) / PIECE_LENGTH;
  return { x, z, s: 1, r: -(middle + 90) * DEGREE, c: 0xffffff, k: sectorOfAngle(middle), gap, sx, a0, a1 };
}

/** Equal pieces, as near to the usual length as they come. */
function stretch(from: number, to: number): WallSegment[] {
  if (to - from < 0.5) return [];
  const n = Math.max(1, Math.round((to - from) / PIECE));
  const step = (to - from) / n;
  return Array.from({ length: n }, (_, i) => piece(from + i * step, from + (i + 1) * step, false));
}

/** A section of the New Realm's wall: two of its pieces fall when it is breached. */
function section(n: number, steps: readonly number[]): WallSegment[] {
  const [start] = wallSectionSpan(n);
  const onward = (a: number): number => (a < start ? a + 360 : a);
  const own = steps.filter((a) => sectorOfAngle(a + PIECE / 2) === n).map(onward);
  if (!own.length) return [];
  const breach = onward(SECTOR_ANGLES[n] ?? 0);
  return [
    ...stretch(Math.min(...own), breach - PIECE),
    piece(breach - PIECE, breach, true),
    piece(breach, breach + PIECE, true),
    ...stretch(breach + PIECE, Math.max(...own) + PIECE),
  ];
}

export function wallSegments(realm: boolean): WallSegment[] {
  const steps = Array.from({ length: 360 / PIECE }, (_, i) => i * PIECE).filter((a) =>
    GATE_ANGLES.every((gate) => turnBetween(gate, a + PIECE / 2) >= GATE_GAP),
  );
  if (!realm) return steps.map((a) => piece(a, a + PIECE, false));
  return Array.from({ length: WALL_SECTIONS }, (_, n) => section(n, steps)).flat();
}
