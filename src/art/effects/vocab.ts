import type { Vector3 } from 'three';
import { DECAL, SHAPE } from './ids';
import { type Point, randomIn } from './points';
import type { VFXSystem } from './system';
import type { ImpactOptions, ParticlePreset, Theme } from './types';

/** Words that all effects share: themes of two colours, the flash of a hit, dust and rubble. */

export function theme(core: number, edge: number): Theme {
  const inward = { color: core, colorEnd: edge } as const;
  return {
    core,
    edge,
    glow: { shape: SHAPE.GLOW, life: [0.16, 0.24], size: [0.9, 1.1], grow: 1.7, alpha: 0.95, ...inward },
    spark: {
      shape: SHAPE.SPARK,
      life: [0.22, 0.42],
      size: [0.05, 0.08],
      grow: 0.3,
      drag: 3.5,
      gravity: 7,
      stretch: 0.045,
      ...inward,
    },
    star: {
      shape: SHAPE.STAR,
      life: [0.25, 0.45],
      size: [0.35, 0.55],
      grow: 0.1,
      color: 0xffffff,
      colorEnd: core,
      spin: [-3, 3],
    },
    mote: {
      shape: SHAPE.GLOW,
      life: [0.45, 0.85],
      size: [0.14, 0.22],
      grow: 0.15,
      drag: 1.5,
      gravity: -1.2,
      ...inward,
    },
    ring: { shape: SHAPE.RING, life: [0.28, 0.32], size: 0.4, grow: 5, alpha: 0.9, rotate: false, ...inward },
    inflow: {
      shape: SHAPE.GLOW,
      size: [0.12, 0.2],
      grow: 0.4,
      color: edge,
      colorEnd: core,
      alpha: 0.2,
      alphaEnd: 1,
    },
  };
}

/** Ground kicked up by feet and blows. */
export const DUST: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.5, 0.9],
  size: [0.45, 0.7],
  grow: 2,
  color: 0xeee2ce,
  colorEnd: 0xc6baa6,
  alpha: 0.55,
  drag: 2.5,
  gravity: -0.4,
  additive: 0,
};

/** Chunks thrown up by heavy hits. */
export const DEBRIS: ParticlePreset = {
  shape: SHAPE.SHARD,
  life: [0.5, 0.9],
  size: [0.1, 0.2],
  color: 0xcabeac,
  colorEnd: 0x8e8272,
  drag: 0.6,
  gravity: 14,
  spin: [-10, 10],
  additive: 0,
};

/** The flash that most hits end in; with a point on the ground also a small wave there. */
export function impact(
  vfx: VFXSystem,
  position: Point,
  ground: Point | null,
  { core, glow, spark, star }: Theme,
  { size = 1, delay = 0, dir }: ImpactOptions = {},
): void {
  vfx.burst(glow, position, 1, { delay, sizeMul: size });
  const away = dir ? { dir, spread: 1.1 } : undefined;
  vfx.burst(spark, position, vfx.n(Math.round(8 * size)), { speed: [3, 7.5], up: 1.5, delay, ...away });
  if (size >= 0.6) vfx.burst(star, position, vfx.n(1), { speed: [0.3, 1], delay, sizeMul: size });
  if (ground) {
    const wave = { r0: 0.15, r1: 1.2 * size, duration: 0.35, color: core, alpha: 0.75, delay };
    vfx.decal(DECAL.SHOCKWAVE, ground, wave);
  }
}

export function dustRing(vfx: VFXSystem, position: Point, { size = 1, delay = 0 }: ImpactOptions = {}): void {
  const radius = 0.5 * size;
  vfx.burst(DUST, position, vfx.n(Math.round(10 * size)), {
    flat: true,
    shell: true,
    radius,
    speed: [1.5, 3],
    up: randomIn(0.2, 0.4),
    delay,
  });
}

/** Fills two unit vectors that stand square on a third and on each other. */
export function basis(normal: Point, outX: Vector3, outY: Vector3): void {
  const { x, y, z } = normal;
  if (Math.abs(y) < 0.99) outX.set(z, 0, -x).normalize();
  else outX.set(0, -z, y).normalize();
  outY.set(y * outX.z - z * outX.y, z * outX.x - x * outX.z, x * outX.y - y * outX.x);
}
