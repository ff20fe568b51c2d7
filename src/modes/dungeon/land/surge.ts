import { type Channel, type TerrainField, WATER_LEVEL } from './field';
import type { Liquid, WaterMesh } from './water';

/** Water or lava that runs down a dry channel, stands in it for a while and drains. */

type Phase = 'dry' | 'filling' | 'full' | 'draining';

export interface SurgeState {
  readonly id: string;
  readonly len: number;
  readonly width: number;
  /** How far along the channel the wet stretch reaches, and where it begins. */
  head: number;
  tail: number;
  phase: Phase;
  speed: number;
  /** Seconds it stays full, and how long it has been. */
  hold: number;
  t: number;
}

export interface SurgeRun {
  readonly id: string;
  readonly path: readonly (readonly [x: number, y: number, z: number])[];
  readonly length: number;
  readonly width: number;
  readonly speed: number;
  readonly duration: number;
}

const DRY = -4;
/** It runs this far past the end. */
const PAST = 3;
/** Metres between two points of its path. */
const SPACING = 3;

export const drySurge = ({ id, len, hw }: Channel): SurgeState => {
  return { id, len, width: hw * 2, head: DRY, tail: DRY, phase: 'dry', speed: 5, hold: 6, t: 0 };
};

function surgePath(field: TerrainField, { pts, cum }: Channel): SurgeRun['path'] {
  let kept = 0;
  return pts
    .filter((_, i) => {
      const along = cum[i] as number;
      if (i && i < pts.length - 1 && along < kept + SPACING) return false;
      kept = along;
      return true;
    })
    .map(([x, z]) => [x, WATER_LEVEL + field.tierAt(x, z), z]);
}

export interface SurgeOptions {
  readonly speed?: number;
  readonly hold?: number;
}

/** Fills the channel, or fills it again. */
export function startSurge(
  state: SurgeState,
  channel: Channel,
  field: TerrainField,
  liquid: Liquid,
  { speed = liquid === 'lav' ? 5 : 9, hold = 6 }: SurgeOptions,
): SurgeRun {
  Object.assign(state, { speed, hold, t: 0 });
  if (state.phase === 'dry') Object.assign(state, { phase: 'filling', head: 0, tail: DRY });
  else if (state.phase === 'draining') Object.assign(state, { phase: 'full', tail: DRY });
  const { id, len: length, width } = state;
  return { id, path: surgePath(field, channel), length, width, speed, duration: (length / speed) * 2 + hold };
}

export function runSurge(state: SurgeState, dt: number): void {
  const end = state.len + PAST;
  if (state.phase === 'filling') {
    state.head += state.speed * dt;
    if (state.head >= end) state.phase = 'full';
  } else if (state.phase === 'full') {
    state.t += dt;
    if (state.t < state.hold) return;
    state.phase = 'draining';
    state.tail = Math.max(state.tail, 0);
  } else if (state.phase === 'draining') {
    state.tail += state.speed * dt;
    if (state.tail < end) return;
    state.phase = 'dry';
    state.head = state.tail = DRY;
  }
}

/** Whether the surge wets its channel at this length. */
export const covers = ({ head, tail }: SurgeState, along: number): boolean => head - along > 0.4 && along - tail > 1.2;

export function showSurge(water: WaterMesh, index: number, { head, tail }: SurgeState): void {
  water.userData.uSurge.value[index]?.set(head, tail);
}
