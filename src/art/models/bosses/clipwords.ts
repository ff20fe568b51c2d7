import type { Clip, ClipFx, Track } from '../motion';

/**
 * Words for the clips of great bosses. Turns are radians about a joint: +z lifts an arm to the front and leans a body
 * back, -x spreads the right arm and lifts the right wing.
 */

type Key = readonly [at: number, value: number];

/** From rest and back to it. */
export const go = (...keys: readonly Key[]): Track => [[0, 0], ...keys, [1, 0]];
/** From rest to a pose that stays. */
export const fall = (...keys: readonly Key[]): Track => [[0, 0], ...keys];

type Turns = NonNullable<Clip['bones']>;

const ROAR_UP: Key = [0.3, 1];
const ROAR_DOWN: Key = [0.75, 1];
/** Rises to `value`, holds it through the roar, and lets go. */
export const held = (value: number): Track => go([ROAR_UP[0], value], [ROAR_DOWN[0], 0.92 * value]);

export const attack = (dur: number, hit: number, fx: ClipFx, bones: Turns, body: Clip['body'] = {}): Clip => ({
  dur,
  hit,
  fx,
  bones,
  body,
});
export const roar = (dur: number, bones: Turns, body: Clip['body'] = {}, hit = 0.35): Clip => ({
  dur,
  hit,
  bones,
  body,
});
export const death = (dur: number, bones: Turns, body: Clip['body'], hit = 0.5): Clip => ({
  dur,
  hit,
  hold: true,
  bones,
  body,
});
