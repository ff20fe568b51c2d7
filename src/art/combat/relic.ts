/*
 * Holds what the ancient skills share: particle presets, the table that gives a skill its sigil,
 * sizes and times for sigils and dome, and the easing curves that drive them. Apart from
 * starStreak, which queues bursts, and tintToWhite, which writes into the colour it is given, the
 * functions are pure. The curves clamp their input to the range they cover, so callers may pass
 * times before the start or after the end.
 */
import { Color } from 'three';
import { clamp01, ease } from '../../core/math';
import type { Skill } from '../../core/tables/skills';
import { SHAPE } from '../effects/ids';
import type { Point } from '../effects/points';
import type { EffectContext } from './recipes/types';
import { particlePreset, smokePreset } from './vocab';

/** The ancient skills: their particles, the sigils under them, and the curves by which sigils come and go. */

const { GLOW, RING, SHARD, SPARK, STAR } = SHAPE;

/**
 * Lives at least 0.08 seconds while starStreak aims for one every 0.018, so several heads overlap
 * and read as one moving light.
 */
const AN_STAR_HEAD = particlePreset(GLOW, 0xffffff, 0xffc84a, { life: [0.08, 0.1], size: 1, grow: 0.3 });
export const AN_STAR_SPARK = particlePreset(STAR, 0xfff6c8, 0xffb030, {
  life: [0.5, 0.9],
  size: [0.16, 0.3],
  grow: 0.3,
  drag: 1.6,
  gravity: 1.5,
  spin: [-6, 6],
});
export const AN_STAR_EMBERS = particlePreset(GLOW, 0xffe9a0, 0xff8a1a, {
  life: [0.9, 1.5],
  size: [0.12, 0.2],
  grow: 0.2,
  drag: 1.2,
  gravity: -2,
});
export const AN_STAR_SMOKE = smokePreset(0x5a4a3a, 0x241c16, { life: [0.9, 1.4], alpha: 0.5, gravity: -1.2 });
export const AN_AEGIS_MOTE = particlePreset(GLOW, 0xe8fff8, 0x2ad8c0, {
  life: [0.9, 1.5],
  size: [0.1, 0.18],
  grow: 0.2,
  drag: 1,
  gravity: -1.6,
});
export const AN_AEGIS_SHARD = particlePreset(SHARD, 0xf0fffa, 0x38d8c4, {
  life: [0.5, 0.8],
  size: [0.12, 0.2],
  grow: 0.3,
  drag: 2.4,
  gravity: -0.6,
  spin: [-8, 8],
});
export const AN_STORM_CLOUD = smokePreset(0x4a5468, 0x1c2030, {
  life: [1.1, 1.6],
  size: [1.1, 1.7],
  grow: 1.3,
  alpha: 0.6,
  drag: 2,
  gravity: 0,
});
export const AN_STORM_SPARK = particlePreset(SPARK, 0xffffff, 0x6ab4ff, {
  life: [0.2, 0.4],
  size: [0.1, 0.18],
  grow: 0.2,
  drag: 2,
  gravity: 6,
});
export const AN_PHOENIX_FLAME = particlePreset(GLOW, 0xfff0b0, 0xe8401a, {
  life: [0.35, 0.6],
  size: [0.35, 0.55],
  grow: 1.3,
  drag: 2,
  gravity: -3.2,
});
export const AN_PHOENIX_FIRE = particlePreset(GLOW, 0xffe890, 0xff5a1a, {
  life: [0.4, 0.7],
  size: [0.3, 0.5],
  grow: 1.1,
  drag: 3,
  gravity: -1.4,
});
export const AN_PHOENIX_FEATHER = particlePreset(SHARD, 0xfff2c0, 0xff7a20, {
  life: [0.9, 1.4],
  size: [0.14, 0.22],
  grow: 0.2,
  drag: 2.2,
  gravity: 1.2,
  spin: [-5, 5],
});
export const AN_PHOENIX_EMBERS = particlePreset(GLOW, 0xf4ffd8, 0xffc850, {
  life: [0.8, 1.3],
  size: [0.1, 0.16],
  grow: 0.2,
  drag: 1,
  gravity: -1.8,
});
export const AN_VOID_INFLOW = particlePreset(GLOW, 0xd8b8ff, 0x5a1ad8, {
  life: [0.3, 0.42],
  size: [0.12, 0.2],
  grow: 0.3,
});
export const AN_VOID_SMOKE = smokePreset(0x2a1640, 0x0a0614, { life: [0.9, 1.4], alpha: 0.75, gravity: -0.5 });
export const AN_VOID_SHARD = particlePreset(SHARD, 0xf0e0ff, 0x7a2ae8, {
  life: [0.45, 0.8],
  size: [0.12, 0.22],
  grow: 0.3,
  drag: 2,
  gravity: 3,
  spin: [-12, 12],
});
/**
 * Nearly black, and black added to a picture changes nothing; additive is therefore 0 here, so
 * that the core can darken what lies behind it.
 */
export const AN_VOID_CORE = particlePreset(GLOW, 0x1a0a2e, 0x000000, {
  life: [0.5, 0.6],
  size: 1.1,
  grow: 0.2,
  alpha: 0.95,
  additive: 0,
});
export const AN_HORN_RING = particlePreset(RING, 0xfff0d0, 0xff5a2a, {
  life: [0.4, 0.55],
  size: [0.5, 0.7],
  grow: 3.2,
});
export const AN_HORN_MIST = particlePreset(GLOW, 0xf0f8ff, 0x8ab8ff, {
  life: [0.9, 1.4],
  size: [0.5, 0.8],
  grow: 0.5,
  alpha: 0.7,
  drag: 1.5,
  gravity: -1.5,
});
export const AN_HORN_SPARK = particlePreset(SPARK, 0xffe0c0, 0xff3020, {
  life: [0.5, 0.9],
  size: [0.1, 0.18],
  grow: 0.2,
  drag: 1.5,
  gravity: -3,
});

/** The bright head of a falling star; answers when it has arrived. */
export function starStreak(
  { v }: Pick<EffectContext, 'v'>,
  a: Point,
  b: Point,
  start: number,
  duration: number,
  sizeMul: number,
): number {
  // Aims for one head per 0.018 seconds, with at least five steps however short the flight or
  // whatever v.n answers. A flight of 0.36 seconds asks v.n for 20.
  const count = Math.max(5, v.n(Math.round(duration / 0.018)));
  // Both ends are included, so there is one head more than count, and the last one lights up at b
  // exactly when the returned time is reached.
  for (let s = 0; s <= count; s++) {
    const f = s / count;
    const point = { x: a.x + (b.x - a.x) * f, y: a.y + (b.y - a.y) * f, z: a.z + (b.z - a.z) * f };
    v.burst(AN_STAR_HEAD, point, 1, { delay: start + f * duration, sizeMul });
  }
  return start + duration;
}

// Sigils

interface RelicStyle {
  /** Number of the pattern. */
  readonly style: number;
  /** Negative turns the other way. */
  readonly spin: number;
  /** Lies under the target instead of the caster. */
  readonly onTarget?: boolean;
  /**
   * Raises a dome too, and makes the seal of the cast stay longer to go with it.
   */
  readonly dome?: boolean;
}

/**
 * Looked up by skill id; a skill that isn't listed gets no seal. The style numbers must match the
 * branches of the sigil shader, where anything above 4 draws the last pattern.
 */
export const RELIC_STYLES: Readonly<Record<string, RelicStyle>> = {
  an_star: { style: 2, spin: 1, onTarget: true },
  an_aegis: { style: 0, spin: 0.6, dome: true },
  an_storm: { style: 3, spin: 1.4 },
  an_phoenix: { style: 1, spin: -0.8 },
  an_void: { style: 4, spin: -1.2, onTarget: true },
  an_horn: { style: 5, spin: 0.5 },
};

/** At most so many at once, at this height above the ground. */
export const RELIC_SIGIL_CAP = 10;
/**
 * Height of the first seal. Each further one lies 0.004 higher, so the tenth is at 0.126.
 */
export const RELIC_SIGIL_Y = 0.09;
/** Seconds in which a dome rises, and in which it fades. */
export const RELIC_DOME_RISE = 0.45;
/**
 * Counted back from the end of the dome's time, which must be longer than rise and fade together
 * for the dome to stand at full strength.
 */
export const RELIC_DOME_FADE = 0.7;

/** World radius of a skill's sigil. */
export function relicRadius({ id, r = 0 }: Pick<Skill, 'id' | 'r'>, U: number): number {
  // These two have fixed sizes and ignore r. The others use r, but never less than 1.8 U, which
  // also covers a skill without any r.
  if (id === 'an_aegis') return 3 * U;
  if (id === 'an_storm') return 2.2 * U;
  return Math.max(r, 1.8 * U);
}

/**
 * Shared by all tints and only read; changing it would shift every later tint.
 */
const WHITE = new Color(0xffffff);

/**
 * Overwrites the colour passed in and returns that same object, so calls can be chained. With k at
 * 0 it is the plain hex colour, at 1 pure white.
 */
export const tintToWhite = (color: Color, hex: number, k: number): Color => color.set(hex).lerp(WHITE, k);

// Curves

export function linearStep(x: number, a: number, b: number): number {
  // Without this an empty range would divide by zero; it becomes a hard step at b instead.
  // Otherwise 5 between 4 and 8 gives 0.25.
  if (a === b) return x >= b ? 1 : 0;
  return clamp01((x - a) / (b - a));
}

/**
 * Takes the edges first and the value last, unlike linearStep, which takes the value first. Mixing
 * them up compiles without complaint, as all are numbers.
 */
export function smoothRange(a: number, b: number, x: number): number {
  const s = linearStep(x, a, b);
  return ease(s);
}

/**
 * Starts slowly: halfway in time it has reached 0.25.
 */
export const easeInQuad = (t: number): number => clamp01(t) ** 2;
/**
 * Starts fast and settles gently: halfway in time it has reached 0.875.
 */
export const easeOutCubic = (t: number): number => 1 - (1 - clamp01(t)) ** 3;
/**
 * The formula alone would end at 1 - 1/1024, so t from 1 on is answered with exactly 1.
 */
export const easeOutExpo = (t: number): number => (t >= 1 ? 1 : 1 - 2 ** (-10 * clamp01(t)));
/** Goes a little too far before it settles. */
export function easeOutBack(t: number): number {
  // The two factors differ by exactly 1, which makes the curve start at 0. It reaches about 1.09
  // at t = 0.5, peaks near 1.1 and comes back to 1.
  const s = clamp01(t) - 1;
  return 1 + 2.70158 * s ** 3 + 1.70158 * s ** 2;
}

/** Up from a to b, down from c to d. */
export function plateau(x: number, a: number, b: number, c: number, d: number): number {
  // Expects a ≤ b ≤ c ≤ d. The outer test comes first, so both ends give exactly 0, and a rise of
  // no length jumps straight to 1.
  if (x <= a || x >= d) return 0;
  if (x < b) return smoothRange(a, b, x);
  return x <= c ? 1 : 1 - smoothRange(c, d, x);
}
