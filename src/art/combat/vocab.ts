import { Color, LinearSRGBColorSpace, Vector3 } from 'three';
import { SHAPE, type ShapeId } from '../effects/ids';
import type { Point } from '../effects/points';
import type { ParticlePreset, Theme } from '../effects/types';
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

/** At a height above the ground under a point, moved to where the caster looks and to his right. */
export const placeAt = (
  { U, dir, right }: Pick<RecipeContext, 'U' | 'dir' | 'right'>,
  { x, z }: Point,
  h: number,
  ahead: number,
  side = 0,
): Vector3 => new Vector3(x, h * U, z).addScaledVector(dir, ahead * U).addScaledVector(right, side * U);

export const above = ({ U }: Pick<EffectContext, 'U'>, { x, y, z }: Point, up: number): Vector3 =>
  new Vector3(x, y + up * U, z);

/** The angle runs from +x toward +z. */
export const ringPoint = ({ U }: Pick<EffectContext, 'U'>, { x, z }: Point, angle: number, r: number, h = 0): Vector3 =>
  new Vector3(x + Math.cos(angle) * r * U, h * U, z + Math.sin(angle) * r * U);

/** To the right as the player sees it: for signs that would be a mere line from the side. */
export const screenSide = ({ v, right }: Pick<RecipeContext, 'v' | 'right'>): Vector3 =>
  v.camera ? new Vector3().setFromMatrixColumn(v.camera.matrixWorld, 0).setY(0).normalize() : right.clone();

/** Who is struck, or the target when nobody is. */
export const hitPoints = (ctx: RecipeContext): readonly Vector3[] =>
  ctx.hits.length ? ctx.hits : [pointAt(ctx, ctx.target, 0.6)];

/** How far friends feel a skill, in hero units. */
export const allyReach = ({ k, U }: Pick<RecipeContext, 'k' | 'U'>, usual: number): number => (k.ally ?? usual) / U;

/** How many of `n` elements are drawn, on this device and while much is going on. */
export const scaledCount = ({ v, lite }: Pick<EffectContext, 'v' | 'lite'>, n: number): number =>
  v.n(lite ? Math.max(1, Math.round(0.4 * n)) : n);

/** Stars over the heads of those who were struck. */
export function headStars(ctx: RecipeContext, points: readonly Vector3[], delay: number, up = 0.6): void {
  const { v, th } = ctx;
  for (const point of points)
    v.burst(th.star, above(ctx, point, up), scaledCount(ctx, 2), { delay, speed: [0.4, 1.2] });
}

// Looks

const tone = new Color();
/** Pools draw light as it is; stone, smoke and cloth, which cover, would come out much too dark. */
const shownAs = (color: number): number => tone.setHex(color, LinearSRGBColorSpace).getHex();

export function particlePreset(
  shape: ShapeId,
  color: number,
  colorEnd: number,
  extra: ParticlePreset = {},
): ParticlePreset {
  const covers = extra.additive === 0;
  return {
    shape,
    life: [0.4, 0.7],
    size: [0.15, 0.25],
    grow: 1,
    alpha: 1,
    alphaEnd: 0,
    color: covers ? shownAs(color) : color,
    colorEnd: covers ? shownAs(colorEnd) : colorEnd,
    ...extra,
  };
}

export const smokePreset = (color: number, colorEnd: number, extra: ParticlePreset = {}): ParticlePreset =>
  particlePreset(SHAPE.SMOKE, color, colorEnd, {
    life: [0.6, 1],
    size: [0.5, 0.8],
    grow: 2.1,
    alpha: 0.7,
    drag: 3,
    gravity: -0.8,
    spin: [-1, 1],
    additive: 0,
    ...extra,
  });

/** Gold that rains on whoever is lucky. */
export const COIN_RAIN = particlePreset(SHAPE.DOT, 0xffe060, 0xffb020, {
  life: [1, 1.3],
  size: [0.14, 0.18],
  alphaEnd: 0.3,
  gravity: 14,
  additive: 0,
});

/** Light and dark of prizes; for `cachedTheme`. */
export const GOLD_THEME = [0xfff2b0, 0xffc030] as const;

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

interface SpiralOptions {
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
