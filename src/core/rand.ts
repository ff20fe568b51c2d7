import type { City } from './types/city';

/** One step of the game's generator: the next state, a 32-bit whole number. */
function nextState(state: number): number {
  return (state + 0x6d2b79f5) | 0;
}

function drawOf(state: number): number {
  let x = Math.imul(state ^ (state >>> 15), 1 | state);
  x = (x + Math.imul(x ^ (x >>> 7), 61 | x)) ^ x;
  return ((x ^ (x >>> 14)) >>> 0) / 4294967296;
}

/** Advances the generator kept in a record's `rng` and gives a number in [0, 1). */
export function rand(city: Pick<City, 'rng'>): number {
  city.rng = nextState(city.rng);
  return drawOf(city.rng);
}

export function randRange(city: Pick<City, 'rng'>, lo: number, hi: number): number {
  return lo + rand(city) * (hi - lo);
}

/** A whole number from lo to hi, both included. */
export function randInt(city: Pick<City, 'rng'>, lo: number, hi: number): number {
  return lo + Math.floor(rand(city) * (hi - lo + 1));
}

export function randPick<T>(city: Pick<City, 'rng'>, list: readonly T[]): T {
  // Callers pick from lists that hold something.
  return list[Math.floor(rand(city) * list.length)] as T;
}

/** A whole number of its own for each name: what grows from it is always the same. */
export function nameSeed(name: string): number {
  let seed = 0x811c9dc5;
  for (let i = 0; i < name.length; i++) seed = Math.imul(seed ^ name.charCodeAt(i), 0x01000193);
  return seed >>> 0;
}

/** Draws a number in [0, 1). */
export type Random = () => number;

/** A generator of its own for a seeded fight or run. */
export function mulberry32(seed: number): Random {
  let state = seed | 0;
  return () => {
    state = nextState(state);
    return drawOf(state);
  };
}

/** For fixed scenery, models and painters; the game's own draws stay with `rand`. */
export function seededRandom(seed: number): Random {
  let s = Math.abs(Math.trunc(seed)) % 2147483647 || 1;
  return () => {
    s = (s * 16807) % 2147483647;
    return (s - 1) / 2147483646;
  };
}
