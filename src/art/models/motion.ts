import type { Point3 } from './kit';

/** What a boss's geometry tells of how it moves; it travels in the geometry's `userData.motion`. */

/** Keys [share of the clip, value], by rising time; each stretch eases in and out. */
export type Track = readonly (readonly [at: number, value: number])[];

type BodyChannel = 'fx' | 'fy' | 'rz' | 'rx' | 'ry';
export const BODY_CHANNELS: readonly BodyChannel[] = ['fx', 'fy', 'rz', 'rx', 'ry'];

/** What a blow looks like where it lands. */
export interface ClipFx {
  readonly k: string;
  readonly bone: string;
  readonly p: Point3;
  readonly color?: number;
  readonly size?: number;
}

export interface Clip {
  /** Seconds. */
  readonly dur: number;
  /** Share of the clip at which the blow lands. */
  readonly hit: number;
  /** Keeps its last pose. */
  readonly hold?: boolean;
  readonly bones?: Readonly<Record<string, Readonly<Partial<Record<'x' | 'y' | 'z', Track>>>>>;
  /** Forward and up in model units, then turns in radians. */
  readonly body?: Readonly<Partial<Record<BodyChannel, Track>>>;
  readonly morph?: Readonly<Record<string, Track>>;
  readonly fx?: ClipFx;
}

export interface ClipSet {
  /** Every so many-th strike is a heavy one. */
  readonly every: number;
  readonly light: Clip;
  readonly heavy: Clip;
  readonly die?: Clip;
  readonly roar?: Clip;
}

export interface MotionBone {
  readonly name: string;
  /** 0 is the root, k the k-th bone of the list. */
  readonly parent: number;
  readonly at: Point3;
}

export interface MotionRecord {
  readonly kind: 'walk' | 'hop' | 'hover' | 'fly' | 'swim';
  /** Morph channels, in the order of the morph targets. */
  readonly ch: readonly string[];
  /** Metres of one full gait, at scale 1. */
  readonly cycle: number;
  readonly bob: number;
  readonly flapHz?: number;
  readonly flapIdle?: number;
  readonly roll?: number;
  readonly pitch?: number;
  readonly lean?: number;
  /** Scale at which the model was built. */
  readonly s: number;
  readonly bones?: readonly MotionBone[];
  readonly atk?: ClipSet;
}
