import { Vector3 } from 'three';
import { SHAPE, type ShapeId } from '../vfx/ids';
import type { Point } from '../vfx/points';
import type { ParticlePreset, Theme } from '../vfx/types';
import type { EffectContext, RecipeContext } from './recipes/types';

/** The words that recipes are written in. Heights, distances and radii are in hero units. */

// Places

export const pointAt = ({ U }: Pick<EffectContext, 'U'>, { x, z }: Point, h: number): Vector3 =>
  new Vector3(x, h * U, z);

/** Where a spell leaves its caster: the tip of his weapon, or a place before him. */
export function castOrigin({ src, from, dir, U }: RecipeContext, h = 1.1, ahead = 0.35): Vector3 {
  if (src && h < 1.4) return src.clone();
  return new Vector3(from.x + dir.x * ahead * U, from.y + h * U, from.z + dir.z * ahead * U);
}

export const offsetPoint = (
  { U }: Pick<EffectContext, 'U'>,
  { x, y, z }: Point,
  dx: number,
  dz: number,
  h = y / U,
): Vector3 => new Vector3(x + dx * U, h * U, z + dz * U);

/** The angle runs from +x toward +z. */
export const ringPoint = ({ U }: Pick<EffectContext, 'U'>, { x, z }: Point, angle: number, r: number, h = 0): Vector3 =>
  new Vector3(x + Math.cos(angle) * r * U, h * U, z + Math.sin(angle) * r * U);

/** Who is struck, or the target when nobody is. */
export const hitPoints = (ctx: RecipeContext): readonly Vector3[] =>
  ctx.hits.length ? ctx.hits : [pointAt(ctx, ctx.target, 0.6)];

/** How many of `n` elements are drawn, on this device and while much is going on. */
export const scaledCount = ({ v, lite }: Pick<EffectContext, 'v' | 'lite'>, n: number): number =>
  v.n(lite ? Math.max(1, Math.round(0.4 * n)) : n);

// Looks

export const particlePreset = (
  shape: ShapeId,
  color: number,
  colorEnd: number,
  extra: ParticlePreset = {},
): ParticlePreset => ({
  ...{ shape, life: [0.4, 0.7], size: [0.15, 0.25], grow: 1 },
  ...{ color, alpha: 1, colorEnd, alphaEnd: 0 },
  ...extra,
});

export const smokePreset = (color: number, colorEnd: number, extra: ParticlePreset = {}): ParticlePreset =>
  particlePreset(SHAPE.SMOKE, color, colorEnd, {
    ...{ life: [0.6, 1], size: [0.5, 0.8], grow: 2.1, alpha: 0.7 },
    ...{ drag: 3, gravity: -0.8, spin: [-1, 1], additive: 0 },
    ...extra,
  });

const presets = new Map<string, ParticlePreset>();

/** For presets whose colours are known at the cast only. */
export function cachedPreset(key: string, make: () => ParticlePreset): ParticlePreset {
  let preset = presets.get(key);
  if (!preset) presets.set(key, (preset = make()));
  return preset;
}

const themes = new Map<number, Theme>();

export function cachedTheme({ P }: Pick<EffectContext, 'P'>, light: number, dark: number): Theme {
  const key = light * 0x1000000 + dark;
  let theme = themes.get(key);
  if (!theme) themes.set(key, (theme = P.theme(light, dark)));
  return theme;
}

// Spirals

export interface SpiralOptions {
  /** Arms, their distance from the centre and their height. */
  readonly n: number;
  readonly r: number;
  readonly h: number;
  readonly dur: number;
  /** Seconds between two particles of an arm. */
  readonly step?: number;
  /** Turns per second. */
  readonly spin?: number;
  readonly a0?: number;
  readonly delay?: number;
  readonly sizeMul?: number;
}

/** Particles that circle around a centre; answers where each arm ends. */
export function spiralBurst(
  ctx: EffectContext,
  preset: ParticlePreset,
  centre: Point,
  { n, r, h, dur, step = 0.04, spin = 1.2, a0 = 0, delay = 0, sizeMul = 1 }: SpiralOptions,
): Vector3[] {
  const steps = Math.max(2, Math.round(dur / step));
  return Array.from({ length: n }, (_, arm) => {
    let point = new Vector3();
    for (let u = 0; u <= steps; u++) {
      const time = (u / steps) * dur;
      point = ringPoint(ctx, centre, a0 + 2 * Math.PI * (arm / n + spin * time), r, h);
      ctx.v.burst(preset, point, 1, { delay: delay + time, sizeMul });
    }
    return point;
  });
}

// Warriors

/** The white heat along their blades. */
export const WA_WARM_WHITE = 0xfff4e6;
export const WA_BANNER_EMBERS = particlePreset(SHAPE.GLOW, 0xffb08a, 0xd02018, {
  ...{ life: [0.7, 1.1], size: [0.12, 0.2], grow: 0.2, drag: 1.2, gravity: -2.4 },
});
export const WA_VERDICT_EMBERS = particlePreset(SHAPE.GLOW, 0xfff0f0, 0xff5a4a, {
  ...{ life: [0.6, 1], size: [0.18, 0.3], grow: 0.4, alpha: 0.8, drag: 1, gravity: -1.6 },
});
