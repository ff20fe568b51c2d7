/** How far the picture has been eased for a device that can't keep up. The governor moves it, the settings read it. */

export const ADAPT_STEPS = ['ultra', 'mid', 'low', 'shadows', 'rain', 'folk', 'fx'] as const;
export type AdaptStep = (typeof ADAPT_STEPS)[number];

type AdaptReason = 'work' | 'late' | 'room' | 'set';

export interface AdaptChange {
  at: number;
  up: boolean;
  /** The step reached, or `full`. */
  to: AdaptStep | 'full';
  why: AdaptReason;
}

export const adapt = {
  /** The first so many steps are taken. */
  level: 0,
  /** Good seconds in a row. */
  good: 0,
  /** Good seconds in a row while nothing may be eased. */
  guard: 0,
  /** The player has been told that the device can't keep up. */
  told: false,
  lastUp: null as { level: number; at: number } | null,
  /** By level: how often a step up to it proved too much, and until when it is barred. */
  relapses: new Map<number, number>(),
  barred: new Map<number, number>(),
  log: [] as AdaptChange[],
  /** Nothing is judged before. */
  holdUntil: 0,
  /** What was measured so far no longer counts. */
  fresh: true,
};

export const stepActive = (step: AdaptStep): boolean => adapt.level > ADAPT_STEPS.indexOf(step);

/** Frames after a change or a pause tell nothing of the device. */
export function holdGfxSampling(ms: number): void {
  adapt.holdUntil = Math.max(adapt.holdUntil, performance.now() + ms);
  adapt.fresh = true;
}

export function forgetSteps(): void {
  adapt.level = 0;
  adapt.good = 0;
  adapt.guard = 0;
  adapt.lastUp = null;
  adapt.relapses.clear();
  adapt.barred.clear();
  adapt.fresh = true;
}
