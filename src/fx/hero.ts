import type { Camera, Object3D, Vector3 } from 'three';
import type { Skill } from '../core/skills';
import type { Point } from '../vfx/points';
import type { VFXSystem } from '../vfx/system';
import type { Theme } from '../vfx/types';
import { type QualityRecord, touch } from '../view/pace/gfx';
import { isOn } from '../view/pace/switches';
import { castSkill } from './herocast';
import type { EffectModule } from './module';
import { effectModule, heroUnit, loadEffectModule } from './settings';

/** What heroes do in a fight, drawn with the effect pools. Whatever answers false is left to the caller to draw. */

export interface HeroFxHooks {
  shake(strength: number): void;
  /** The hero whom the camera follows: his casts count as the player's own. */
  follow(): number | null;
  /** Heroes in sight around a point, nearest first. */
  allies?(x: number, z: number, radius: number): readonly Point[];
  /** Gets the pools as soon as they stand, to make their programs ready before the first cast. */
  warm?(root: Object3D): void;
}

/** One cast as its view knows it. */
export interface HeroCast {
  readonly skill: Skill;
  /** The caster. */
  readonly id: number;
  readonly cls: string;
  readonly female: boolean;
  readonly x: number;
  readonly z: number;
  readonly tx: number;
  readonly tz: number;
  /** Who is struck. */
  readonly hits?: readonly Point[];
  /** Tip of the weapon. */
  readonly tip?: Vector3;
}

const CAPACITY = touch
  ? ({ particles: 6144, decals: 256, slashes: 256, trails: 1024, arrows: 384, daggers: 192, bombs: 48 } as const)
  : ({ particles: 16384, decals: 768, slashes: 768, trails: 2048, arrows: 1024, daggers: 512, bombs: 96 } as const);

export class HeroEffects {
  vfx: VFXSystem | null = null;
  P: EffectModule | null = null;
  /** World length of a hero unit. */
  U = 1;
  /** The device is weak, or saves its strength. */
  low = false;
  /** When each skill was last drawn in full. */
  readonly lastFull = new Map<string, number>();
  private readonly themes = new Map<number, Theme>();
  private quality = 1;
  /** On the effects' clock: the pools are drawn until then. */
  until = 0;

  constructor(
    readonly scene: Object3D,
    readonly camera: Camera,
    readonly hooks: HeroFxHooks,
    readonly unitMul = 1,
  ) {
    void loadEffectModule();
  }

  setQuality({ ultra }: Pick<QualityRecord, 'ultra'>, low: boolean): void {
    this.low = low;
    if (low) this.quality = 0.4;
    else if (ultra) this.quality = touch ? 0.75 : 1;
    else this.quality = touch ? 0.5 : 0.7;
    if (this.vfx) this.vfx.quality = this.quality;
  }

  /** Something moves: its view has to be drawn. */
  get live(): boolean {
    return this.drawing && (this.vfx?.time ?? 0) < this.until;
  }

  get drawing(): boolean {
    return this.vfx !== null && isOn('skfx');
  }

  keep(seconds: number): void {
    if (this.vfx) this.until = Math.max(this.until, this.vfx.time + seconds);
  }

  update(dt: number): void {
    if (!isOn('skfx') && !isOn('sksfx')) {
      if (this.vfx) this.dispose();
      return;
    }
    this.vfx ??= this.build();
    if (!this.vfx) return;
    this.vfx.root.visible = isOn('skfx');
    this.vfx.update(dt);
  }

  private build(): VFXSystem | null {
    this.P = effectModule();
    if (!this.P) return null;
    this.U = heroUnit() * this.unitMul;
    const { scene, camera, quality, U: unit } = this;
    const vfx = new this.P.VFXSystem({ scene, camera, unit, quality, capacity: CAPACITY });
    this.hooks.warm?.(vfx.root);
    return vfx;
  }

  theme(light: number, dark: number): Theme | null {
    const key = light * 0x1000000 + dark;
    const known = this.themes.get(key) ?? this.P?.theme(light, dark) ?? null;
    if (known) this.themes.set(key, known);
    return known;
  }

  skill(cast: HeroCast): boolean {
    return castSkill(this, cast) && isOn('skfx');
  }

  /** Gives back all that it took; the next frame builds anew if anybody wants it. */
  dispose(): void {
    this.vfx?.dispose();
    this.vfx = null;
    this.themes.clear();
    this.lastFull.clear();
    this.until = 0;
  }
}
