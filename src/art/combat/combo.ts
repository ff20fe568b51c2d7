import {
  AddEquation,
  Color,
  CustomBlending,
  DoubleSide,
  type IUniform,
  OneFactor,
  OneMinusSrcAlphaFactor,
  ShaderMaterial,
  type Side,
  type Vector3,
  ZeroFactor,
} from 'three';
import { clamp, wrapAngle } from '../../core/math';
import type { Combo } from '../../core/tables/skills';
import { SHAPE } from '../effects/ids';
import type { Point } from '../effects/points';
import type { SoundOptions } from '../effects/types';
import type { EffectContext } from './recipes/types';
import { particlePreset, ringPoint, smokePreset } from './vocab';

/** What two heroes lay on the ground together: the times of each kind, its particles and colours, and its materials. */

// Seconds from the start

/** A tower falls, a dome of lightning opens around it, both go. */
export const ZAP_DOME_TIMES = { fall: 0.9, impact: 1.2, open: 0.5, fade: 6.6, end: 7.6 } as const;
/** Blocks rise one after the other and sink again. */
export const WALL_TIMES = { rise: 1, spread: 0.3, up: 0.38, sink: 10, down: 0.7, end: 11 } as const;
/** It closes that long after its last pulse. */
export const VORTEX_TIMES = { open: 1, close: 0.2, shut: 0.7 } as const;
export const MARK_TIMES = { lock: 1 } as const;

export const WALL_BLOCK_HEIGHT = 1.5;
export const WALL_TOWER_HEIGHT = 2.7;

export const zapTowerHeight = (radius: number): number => clamp(0.46 * radius, 3.6, 6.4);

/** Blocks rise first where the wall opens. */
export const wallDelay = (angle: number, opening: number): number =>
  (Math.abs(wrapAngle(angle - opening)) / Math.PI) * WALL_TIMES.spread;

// Particles

export const COMBO_CLOUD = smokePreset(0x5a6478, 0x1e2230, {
  life: [1.2, 1.6],
  size: [1.2, 1.7],
  grow: 1.6,
  alpha: 0.6,
  drag: 2,
  gravity: 0,
  spin: [-0.3, 0.3],
});
export const COMBO_WALL_DUST = smokePreset(0xb8a48a, 0x6a5a48, {
  life: [0.8, 1.2],
  size: [0.6, 0.9],
  gravity: -0.4,
});
export const COMBO_WALL_SHARD = particlePreset(SHAPE.SHARD, 0x9a8c7a, 0x5a5046, {
  life: [0.6, 0.9],
  size: [0.12, 0.2],
  grow: 0.7,
  drag: 0.8,
  gravity: 16,
  spin: [-10, 10],
  additive: 0,
});
export const COMBO_SKULL = particlePreset(SHAPE.SKULL, 0xeafff8, 0x3fd8b0, {
  life: 0.26,
  size: 0.42,
  grow: 0.85,
  alpha: 0.85,
  alphaEnd: 0.1,
});
export const COMBO_SPIRIT_DOT = particlePreset(SHAPE.DOT, 0xeafff8, 0x6fd8c8, {
  life: [0.5, 0.8],
  size: [0.1, 0.18],
  grow: 0.6,
  drag: 2,
  gravity: 6,
  additive: 0,
});
export const COMBO_COIN = particlePreset(SHAPE.DOT, 0xffe066, 0xffb020, {
  life: [0.9, 1.2],
  size: [0.16, 0.22],
  grow: 0.8,
  gravity: 14,
  additive: 0,
});

/** Light and dark, for `cachedTheme`. */
type ColorPair = readonly [light: number, dark: number];
export const ZAP_COLORS: ColorPair = [0xe8fbff, 0x3aa6ff];
export const WALL_COLORS: ColorPair = [0xfff0c8, 0xc8902a];
export const GOLD_COLORS: ColorPair = [0xfff4c0, 0xffb43a];
export const PULL_COLORS: ColorPair = [0xeafff8, 0x2fd0b0];
export const MARK_COLORS: ColorPair = [0xffd0c8, 0xff2a20];

// Curves

/** Goes past 1 and settles there. */
export const backOut = (x: number): number => 1 + 2.9 * (x - 1) ** 3 + 1.9 * (x - 1) ** 2;

/** 1 at each pulse, fading within about a second. */
export function pulseEnvelope(
  t: number,
  { pulses, first, every }: Pick<Combo, 'pulses' | 'first' | 'every'>,
  sharpness = 6,
): number {
  let strongest = 0;
  for (let i = 0; i < pulses; i++) {
    const age = t - first - every * i;
    if (age >= 0 && age < 1.2) strongest = Math.max(strongest, Math.exp(-age * sharpness));
  }
  return strongest;
}

/** Chance that is the same each time, for the shades and tilts of blocks. */
export function hash01(n: number): number {
  const v = Math.sin(127.1 * n + 311.7) * 43758.5453;
  return v - Math.floor(v);
}

// Materials

const ENCODE = 'gl_FragColor = linearToOutputTexel(gl_FragColor);';
/** Ends of the fragment stages: adds its light, or covers as much as it is opaque. */
const ADDITIVE_TAIL = `${ENCODE} gl_FragColor = vec4(gl_FragColor.rgb * gl_FragColor.a, 0.0);`;
const OVER_TAIL = `${ENCODE} gl_FragColor.a = clamp(gl_FragColor.a, 0.0, 1.0); gl_FragColor.rgb *= gl_FragColor.a;`;

/** Hands on the own place, the normal and the place in the world. */
export const WORLD_VARYINGS = /* glsl */ `
varying vec3 vLocal;
varying vec3 vNormal;
varying vec3 vWorld;
void main() {
  vLocal = position;
  vNormal = normalize(mat3(modelMatrix) * normal);
  vec4 world = modelMatrix * vec4(position, 1.0);
  vWorld = world.xyz;
  gl_Position = projectionMatrix * viewMatrix * world;
}`;

export const UV_VARYING = /* glsl */ `
varying vec2 vUv;
void main() {
  vUv = uv;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`;

/** A glowing material. The fragment stage leaves its `main` open after writing `gl_FragColor`: the ending follows. */
export function zoneMaterial(
  vertexShader: string,
  fragment: string,
  uniforms: Record<string, IUniform>,
  side: Side = DoubleSide,
  over = false,
): ShaderMaterial {
  return new ShaderMaterial({
    vertexShader,
    fragmentShader: `${fragment}\n${over ? OVER_TAIL : ADDITIVE_TAIL}\n}`,
    uniforms,
    side,
    transparent: true,
    depthWrite: false,
    toneMapped: false,
    blending: CustomBlending,
    blendEquation: AddEquation,
    blendSrc: OneFactor,
    blendDst: over ? OneMinusSrcAlphaFactor : OneFactor,
    blendSrcAlpha: over ? OneFactor : ZeroFactor,
    blendDstAlpha: OneFactor,
  });
}

export const colorOf = (hex: number): Color => new Color(hex);

// What happens in a running combo

export interface ComboHero {
  readonly p: Vector3;
  readonly cls: string;
}

export interface ComboRun {
  readonly c: Combo;
  readonly ctr: Vector3;
  readonly a?: ComboHero;
  readonly b?: ComboHero;
  readonly tgt: Vector3 | null;
  /** Where a wall opens. */
  readonly ang: number;
  /** Of a marked target. */
  readonly size?: number;
}

export type ComboStart = (ctx: EffectContext, run: ComboRun) => void;
export type ComboPulse = (ctx: EffectContext, run: ComboRun, pulse: number, struck: readonly Vector3[]) => void;

/** Its heroes; one may have left. */
export const comboHeroes = ({ a, b }: Pick<ComboRun, 'a' | 'b'>): ComboHero[] =>
  [a, b].filter((one) => one !== undefined);

/** Other players' heroes are quieter. */
export const comboGain = ({ mine }: EffectContext, gain: number): SoundOptions => ({ gain: mine ? gain : 0.6 * gain });

interface SkullWay {
  readonly a0: number;
  readonly r0: number;
  readonly r1: number;
  readonly h0: number;
  readonly h1: number;
  readonly dur: number;
  /** Turns. */
  readonly spin: number;
  readonly delay: number;
  readonly size?: number;
}

/** Skulls that spiral in toward the centre. */
export function skullSpiral(ctx: EffectContext, centre: Point, way: SkullWay): void {
  const { a0, r0, r1, h0, h1, dur, spin, delay, size = 1 } = way;
  const steps = ctx.lite ? 6 : 12;
  for (let i = 0; i <= steps; i++) {
    const a = i / steps;
    const point = ringPoint(ctx, centre, a0 + spin * 2 * Math.PI * a, r0 + (r1 - r0) * a * a, h0 + (h1 - h0) * a);
    ctx.v.burst(COMBO_SKULL, point, 1, { delay: delay + a * dur, sizeMul: size * (0.7 + 0.5 * a) });
  }
}

/** Where a marked target is aimed at. */
export const markAimPoint = ({ size = 0.8 }: Pick<ComboRun, 'size'>, point: Vector3): Vector3 =>
  point.clone().setY(Math.max(0.9, 0.7 * (1.2 + size)));
