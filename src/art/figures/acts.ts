import { Color, DoubleSide, MeshStandardMaterial } from 'three';
import type { Track } from '../models/motion';
import { sampleTrack } from './clipplayer';

/** How bosses that are built of groups move: a pose of named numbers, and acts that play curves over it. */

export type Act = 'attack' | 'combo' | 'skill' | 'die';

interface ActRow<P extends string> {
  /** Seconds. */
  readonly dur: number;
  /** Share of the act at which the blow lands. */
  readonly hit: number;
  /** Added to the rest pose. */
  readonly pose: Readonly<Partial<Record<P, Track>>>;
}
export type ActTable<P extends string> = Readonly<Record<Act, ActRow<P>>>;

export interface ActStep<P extends string> {
  readonly pose: Record<P, number>;
  /** Share of the act that has passed. */
  readonly at: number;
  /** 1 while it lives, then down to 0 over the first half of its death. */
  readonly life: number;
  /** How strongly a hit still shows, 1 to 0. */
  readonly flash: number;
  readonly dt: number;
  /** Seconds on the clock. */
  readonly time: number;
}

const FLASH_MS = 300;
export const FLASH_PAUSE_MS = 700;
export const MAX_STEP = 0.1;

export class ActPlayer<P extends string> {
  private act: Act | null = null;
  private since = 0;
  private strikes = 0;
  private hurtAt = Number.NEGATIVE_INFINITY;
  private last = performance.now() - 16;

  constructor(
    private readonly acts: ActTable<P>,
    private readonly rest: Readonly<Record<P, number>>,
    /** The act of a light blow; the other one of attack and combo is heavy. */
    private readonly light: 'attack' | 'combo',
  ) {}

  get dead(): boolean {
    return this.act === 'die';
  }

  get busy(): boolean {
    return this.act !== null && !this.dead;
  }

  /** When the blow under way lands, in seconds from now. */
  get blow(): { readonly at: number; readonly heavy: boolean } | null {
    const { act } = this;
    if (!act || act === 'die') return null;
    const { dur, hit } = this.acts[act];
    return { at: dur * hit - (performance.now() - this.since) / 1000, heavy: act !== this.light };
  }

  /** False when it is dead already. */
  play(act: Act): boolean {
    if (this.dead) return false;
    this.act = act;
    this.since = performance.now();
    return true;
  }

  /** Starts the next blow; true when that is its special one. */
  strike(heavy?: boolean): boolean {
    if (this.act) return false;
    const k = this.strikes++;
    const odd = k % 2 === 1;
    const skill = heavy === undefined ? k % 4 === 3 : heavy && odd;
    const combo = heavy === undefined ? odd : heavy === (this.light === 'attack');
    this.play(skill ? 'skill' : combo ? 'combo' : 'attack');
    return skill;
  }

  hurt(): void {
    const now = performance.now();
    if (now - this.hurtAt > FLASH_PAUSE_MS) this.hurtAt = now;
  }

  /** The pose of this moment; nothing when no time has passed. */
  step(): ActStep<P> | null {
    const now = performance.now();
    const dt = Math.min(MAX_STEP, (now - this.last) / 1000);
    if (dt <= 0) return null;
    this.last = now;
    const pose: Record<P, number> = { ...this.rest };
    let at = 0;
    if (this.act) {
      const { dur, pose: curves } = this.acts[this.act];
      at = Math.min(1, (now - this.since) / 1000 / dur);
      for (const name in curves) pose[name] += sampleTrack(curves[name], at);
    }
    const life = this.dead ? 1 - Math.min(1, 2 * at) : 1;
    if (at >= 1 && !this.dead) this.act = null;
    return { pose, at, life, flash: Math.max(0, 1 - (now - this.hurtAt) / FLASH_MS), dt, time: now / 1000 };
  }
}

// What breaks off when they die

/** A skull or a shard on its way to the ground. */
export interface Falling {
  readonly x: number;
  y: number;
  readonly z: number;
  vy: number;
}

/** Falls, and bounces while it lands fast. */
export function fallStep(thing: Falling, gravity: number, floor: number, dt: number): void {
  thing.vy -= gravity * dt;
  thing.y += thing.vy * dt;
  if (thing.y >= floor) return;
  thing.y = floor;
  thing.vy = thing.vy < -2 ? -0.3 * thing.vy : 0;
}

// Their skin

export interface BossSkin {
  readonly material: MeshStandardMaterial;
  readonly glow: { value: number };
  readonly flash: { value: Color };
}

/**
 * A skin whose parts shine in their own colour by the weight in `mat`, and that turns all over to the flash's colour.
 * Bosses of one `key` share the program; `own` is the light that every part gives off.
 */
export function bossSkin(key: string, roughness: number, metalness: number, own = 0): BossSkin {
  const material = new MeshStandardMaterial({ vertexColors: true, roughness, metalness, side: DoubleSide });
  const glow = { value: 1 };
  const flash = { value: new Color(0) };
  const self = own ? ` + vColor.rgb * ${own.toFixed(2)}` : '';
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, { uGlow: glow, uFlash: flash });
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', '#include <common>\nattribute float mat;\nvarying float vGlow;')
      .replace('#include <begin_vertex>', '#include <begin_vertex>\nvGlow = mat;');
    shader.fragmentShader = shader.fragmentShader
      .replace(
        '#include <common>',
        '#include <common>\nvarying float vGlow;\nuniform float uGlow;\nuniform vec3 uFlash;',
      )
      .replace(
        '#include <emissivemap_fragment>',
        `#include <emissivemap_fragment>\ntotalEmissiveRadiance += vColor.rgb * vGlow * uGlow${self} + uFlash;`,
      );
  };
  material.customProgramCacheKey = () => key;
  return { material, glow, flash };
}
