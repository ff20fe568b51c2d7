import { type Camera, ConeGeometry, Mesh, MeshLambertMaterial, type Object3D } from 'three';
import { type QualityRecord, touch } from '../../settings/gfx';
import { isOn } from '../../settings/switches';
import type { VFXSystem } from '../effects/system';
import { darkened } from './elements';
import type { EffectsEngine } from './engine';
import { spread } from './kit';
import type { EffectModule } from './module';
import { effectModule, heroUnit } from './settings';
import { FX_ELEMENT_COLORS, type FxElement } from './tables';

/**
 * What monsters and bosses do. Their moves are functions that take this first (`attacks`, `gore`, `firebosses`); while
 * the effect pools are not there, most of them draw something plainer.
 */

/** The pools, while they stand. */
export interface BossStage {
  readonly v: VFXSystem;
  readonly P: EffectModule;
  /** World length of a hero unit. */
  readonly U: number;
}

const CAPACITY = touch
  ? ({
      particles: 8192,
      decals: 256,
      slashes: 128,
      trails: 1024,
      arrows: 64,
      daggers: 32,
      bombs: 48,
      rocks: 48,
    } as const)
  : ({
      particles: 20000,
      decals: 512,
      slashes: 256,
      trails: 2048,
      arrows: 128,
      daggers: 64,
      bombs: 96,
      rocks: 96,
    } as const);
const SELDOM = { crystals: 8, domes: 4 } as const;

/** Splashes that may lie on the ground at once, and how many dry up in a second. */
const SPLATS = 24;
const SPLATS_DRY = touch ? 7 : 10;

const SPIKES = 48;
const SPIKE_UP = 0.09;
const SPIKE_DOWN = 0.3;

interface Spike {
  readonly m: Mesh;
  t: number;
  life: number;
  h: number;
  on: boolean;
}

interface Planned {
  t: number;
  readonly run: () => void;
}

/** Shoots up a little too far, stands, and sinks. */
function spikeHeight(t: number, life: number): number {
  if (t >= life - SPIKE_DOWN) return Math.max(0, (life - t) / SPIKE_DOWN);
  if (t >= SPIKE_UP) return 1;
  const back = t / SPIKE_UP - 1;
  return 1 + 2.2 * back ** 3 + 1.2 * back ** 2;
}

export class MonsterEffects {
  stage: BossStage | null = null;
  /** The device is weak, or saves its strength. */
  lite = false;
  splats = SPLATS;
  private quality = 0.85;
  private queue: Planned[] = [];
  private readonly spikes: Spike[] = [];
  private readonly spikeMats = new Map<FxElement, MeshLambertMaterial>();
  private spikeShape: ConeGeometry | null = null;

  constructor(
    readonly scene: Object3D,
    readonly camera: Camera,
    /** Draws what the pools can't. */
    readonly fx: EffectsEngine,
  ) {}

  setQuality({ ultra }: Pick<QualityRecord, 'ultra'>, low: boolean): void {
    this.lite = low;
    if (low) this.quality = 0.5;
    else if (ultra) this.quality = touch ? 0.85 : 1;
    else this.quality = touch ? 0.65 : 0.85;
    if (this.stage) this.stage.v.quality = this.quality;
  }

  /** Everything can be drawn in full. */
  get rich(): boolean {
    return this.stage !== null;
  }

  /** Sets up the pools when the module is there. Heroes load it; this never does. */
  warm(): boolean {
    const P = effectModule();
    if (!this.stage && P && isOn('skfx')) {
      const { scene, camera, quality } = this;
      const U = heroUnit();
      const v = new P.VFXSystem({ scene, camera, unit: U, quality, capacity: { ...CAPACITY, ...SELDOM } });
      this.stage = { v, P, U };
    }
    return this.rich;
  }

  update(dt: number): void {
    this.splats = Math.min(SPLATS, this.splats + dt * SPLATS_DRY);
    this.runQueue(dt);
    for (const spike of this.spikes) if (spike.on) this.stepSpike(spike, dt);
    if (!isOn('skfx')) this.dispose();
    else if (this.warm()) this.stage?.v.update(dt);
  }

  /** Runs something after some seconds of its own time. */
  later(delay: number, run: () => void): void {
    if (delay <= 0) run();
    else this.queue.push({ t: delay, run });
  }

  private runQueue(dt: number): void {
    let due = false;
    for (const planned of this.queue) {
      planned.t -= dt;
      if (planned.t <= 0) due = true;
    }
    if (!due) return;
    const now = this.queue.filter(({ t }) => t <= 0);
    this.queue = this.queue.filter(({ t }) => t > 0);
    for (const { run } of now) run();
  }

  // Spikes out of the ground

  private spikeMat(element: FxElement): MeshLambertMaterial {
    const known = this.spikeMats.get(element);
    if (known) return known;
    const [light, main] = FX_ELEMENT_COLORS[element];
    const look = element === 'earth' ? { color: 0x7a6a56 } : { color: main, emissive: darkened(light, 0.55) };
    const made = new MeshLambertMaterial({ ...look, flatShading: true });
    this.spikeMats.set(element, made);
    return made;
  }

  private freeSpike(element: FxElement): Spike | undefined {
    const idle = this.spikes.find(({ on }) => !on);
    if (idle || this.spikes.length >= SPIKES) return idle;
    this.spikeShape ??= new ConeGeometry(0.5, 1, 5).translate(0, 0.5, 0);
    const m = new Mesh(this.spikeShape, this.spikeMat(element));
    m.castShadow = true;
    m.raycast = () => {};
    this.scene.add(m);
    const spike: Spike = { m, t: 0, life: 1, h: 1, on: false };
    this.spikes.push(spike);
    return spike;
  }

  /** One spike shoots up; beyond four dozen there are none. */
  rise(x: number, z: number, element: FxElement, height: number): void {
    const spike = this.freeSpike(element);
    if (!spike) return;
    Object.assign(spike, { on: true, t: 0, life: 0.9 + 0.4 * Math.random(), h: height });
    const { m } = spike;
    m.material = this.spikeMat(element);
    m.position.set(x, -0.05, z);
    m.rotation.set(spread(0.25), 2 * Math.PI * Math.random(), spread(0.25));
    m.scale.setScalar(0.01);
    m.visible = true;
  }

  private stepSpike(spike: Spike, dt: number): void {
    spike.t += dt;
    const { m, t, life, h } = spike;
    spike.on = m.visible = t < life;
    if (!spike.on) return;
    const up = spikeHeight(t, life);
    const wide = (0.6 + 0.4 * Math.min(1, up)) * (0.8 + 0.15 * h);
    m.scale.set(wide, Math.max(0.01, h * up), wide);
  }

  // Its end

  /** Ends all that runs. */
  clear(): void {
    this.queue = [];
    for (const spike of this.spikes) spike.on = spike.m.visible = false;
    this.stage?.v.update(30);
  }

  /** Gives back the pools; the next frame builds them anew if they are wanted. */
  dispose(): void {
    this.stage?.v.dispose();
    this.stage = null;
  }
}
