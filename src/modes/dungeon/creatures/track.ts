import { clamp } from '../../../core/math';

/** How poses move: tracks of keys, windows and shakes. */

/** `hizli` speeds up into the key, as blows do; `yavas` comes to rest there. */
export type TrackKey = readonly [time: number, value: number, ease?: 'hizli' | 'yavas'];

export function keyTrack(t: number, keys: readonly TrackKey[]): number {
  let [before, from] = keys[0] as TrackKey;
  if (t <= before) return from;
  for (let i = 1; i < keys.length; i++) {
    const [time, value, ease] = keys[i] as TrackKey;
    if (t < time) {
      const u = (t - before) / (time - before);
      const eased = ease === 'hizli' ? u * u : ease === 'yavas' ? 1 - (1 - u) * (1 - u) : u;
      return from + (value - from) * eased;
    }
    before = time;
    from = value;
  }
  return from;
}

export function rampBetween(x: number, from: number, to: number): number {
  return clamp((x - from) / (to - from), 0, 1);
}

/** Swings that die out with the hit; none at its first and its last moment. */
export function hitShake(hit: number, frequency: number): number {
  return hit * Math.sin(frequency * (1 - hit));
}
