import { pitDepth } from '../../core/map/zonegeo';
import { clamp } from '../../core/math';
import type { Zone } from '../../core/tables/zones';

/** When it rains, and how the haze lies over the pits of the great lairs. */

/** Seconds of city time. */
const FIRST = 600;
const EVERY = 1380;
const LASTS = 200;
const FADE = 20;

/** How hard it rains, 0 to 1. */
export function rainAt(time: number): number {
  if (time < FIRST) return 0;
  const since = (time - FIRST) % EVERY;
  return clamp(Math.min(since, LASTS - since) / FADE, 0, 1);
}

/** A sheet of haze: `sink` is how far it reaches toward the city, as a share of its zone's length. */
export interface PitHazeLayer {
  readonly y: number;
  readonly alpha: number;
  readonly sink: number;
}

export const PIT_HAZE_LAYERS: readonly [floor: PitHazeLayer, ...PitHazeLayer[]] = [
  { y: 0.14, alpha: 1, sink: 0 },
  { y: 0.9, alpha: 0.42, sink: 0.04 },
  { y: 1.9, alpha: 0.42, sink: 0.09 },
  { y: 3.2, alpha: 0.4, sink: 0.15 },
  { y: 5, alpha: 0.38, sink: 0.22 },
];

/** The deepest of all pits at a point, 0 outside to 1 at the floor. */
export function maxPitDepth(zones: readonly Zone[], x: number, z: number): number {
  let most = 0;
  for (const zone of zones) if (zone.pit) most = Math.max(most, pitDepth(zone, x, z));
  return most;
}
