import { keyTrack, type TrackKey } from './track';

/** What the poses of all creatures are written with. */

type Curve = (t: number) => number;

/** A track as a function of the time. */
export function curve(...keys: readonly TrackKey[]): Curve {
  return (t) => keyTrack(t, keys);
}

export type Side = 'Sol' | 'Sag';

/** Bones of both sides, with where each side lies along x. */
export const SIDES = [
  ['Sol', 1],
  ['Sag', -1],
] as const;

export function sideName(s: 1 | -1): Side {
  return s === 1 ? 'Sol' : 'Sag';
}

/** Bones of four legs: fore and hind, left and right, upper and lower. */
export type FourLegBone = `${'on' | 'arka'}${Side}${'Ust' | 'Alt'}`;
