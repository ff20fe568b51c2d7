import type { Camera, Object3D, Vector3 } from 'three';
import type { Skill } from '../../core/tables/skills';
import { type QualityRecord, touch } from '../../settings/gfx';
import { isOn } from '../../settings/switches';
import type { Point } from '../effects/points';
import type { VFXSystem } from '../effects/system';
import type { Theme } from '../effects/types';
import type { ComboRun } from './combo';
import type { PlainBlow } from './herobasic';
import { HeroSounds } from './herosound';
import type { EffectModule } from './module';
import type { EffectContext } from './recipes/types';
import type { RelicEffect } from './relicseals';
import { effectModule, heroUnit, loadEffectModule } from './settings';

/** What heroes do in a fight, drawn with the effect pools. Whatever answers false is left to the caller to draw. */

export interface HeroFxHooks {
  shake(strength: number): void;
  /** The hero whom the camera follows: his casts count as the player's own. */
  follow(): number | null;
  /** Heroes in sight around a point, nearest first. */
  allies?(x: number, z: number, radius: number): readonly Point[];
  /** Gets the pools as soon as they stand: they are drawn once their programs are ready. */
  warm?(root: Object3D): Promise<unknown>;
  /** The first picture of a view that has to be quick: the effects are loaded after it. */
  readonly shown?: Promise<void>;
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
  readonly tip?: Vector3 | undefined;
}

const CAPACITY = touch
  ? ({ particles: 6144, decals: 256, slashes: 256, trails: 1024, arrows: 384, daggers: 192, bombs: 48 } as const)
  : ({ particles: 16384, decals: 768, slashes: 768, trails: 2048, arrows: 1024, daggers: 512, bombs: 96 } as const);

/** A combo that has no show of its own: what sounds when, and how loud. */
const CALL_SOUNDS: readonly (readonly [name: string, delay: number, gain: number])[] = [
  ['runAktif', 0, 0.6],
  ['sarj', 0.35, 0.5],
  ['inis', 1.35, 0.9],
  ['patlama', 1.35, 0.4],
];
const CALL_WAVES = { first: 3.35, every: 2, count: 5 } as const;

export class HeroEffects {
  vfx: VFXSystem | null = null;
  P: EffectModule | null = null;
  /** World length of a hero unit. */
  U = 1;
  /** The device is weak, or saves its strength. */
  low = false;
  /** When each skill was last drawn in full, and when the last creature was seen off in full. */
  readonly lastFull = new Map<string, number>();
  lastKill = Number.NEGATIVE_INFINITY;
  /** Seconds until the last plain blow lands. */
  lastT = 0;
  /** On the effects' clock: the pools are drawn until then. */
  until = 0;
  private readonly themes = new Map<number, Theme>();
  private quality = 1;
  private sounds: HeroSounds | null = null;
  private seals: RelicEffect | null = null;
  private ready = true;
  /** Nobody waits for a first picture. */
  private calm: boolean;

  constructor(
    readonly scene: Object3D,
    readonly camera: Camera,
    readonly hooks: HeroFxHooks,
    readonly unitMul = 1,
    /** False: it never sounds. */
    private readonly audio = true,
  ) {
    this.calm = hooks.shown === undefined;
    // Measuring a hero takes as long as a frame may.
    void Promise.resolve(hooks.shown)
      .then(loadEffectModule)
      .then(() => {
        heroUnit();
        this.calm = true;
      });
  }

  setQuality({ ultra }: Pick<QualityRecord, 'ultra'>, low: boolean): void {
    this.low = low;
    if (low) this.quality = 0.4;
    else if (ultra) this.quality = touch ? 0.75 : 1;
    else this.quality = touch ? 0.5 : 0.7;
    if (this.vfx) this.vfx.quality = this.quality;
  }

  // The frame

  /** Something moves: its view has to be drawn. */
  get live(): boolean {
    return this.drawing && ((this.vfx?.time ?? 0) < this.until || this.seals?.live === true);
  }

  get drawing(): boolean {
    return this.vfx !== null && isOn('skfx');
  }

  /** Skills and combos sound by themselves: nobody else needs to. */
  get heard(): boolean {
    return this.sounds?.muted === false;
  }

  keep(seconds: number): void {
    if (this.vfx) this.until = Math.max(this.until, this.vfx.time + seconds);
  }

  /** The target is what the camera looks at: sounds are heard from there. */
  update(dt: number, target?: Vector3, silent = false): void {
    if (!isOn('skfx') && !isOn('sksfx')) {
      if (this.vfx) this.dispose();
      return;
    }
    if (this.calm) this.vfx ??= this.build();
    if (!this.vfx) return;
    this.vfx.root.visible = this.ready && isOn('skfx');
    this.vfx.update(dt);
    this.seals?.update(dt);
    if (this.audio && isOn('sksfx') && this.P) this.sounds ??= HeroSounds.open(this.P, this.U);
    this.sounds?.update(this.camera, target, silent);
  }

  private build(): VFXSystem | null {
    this.P = effectModule();
    if (!this.P) return null;
    this.U = heroUnit() * this.unitMul;
    const { scene, camera, quality, U: unit } = this;
    const vfx = new this.P.VFXSystem({ scene, camera, unit, quality, capacity: CAPACITY });
    const warming = this.hooks.warm?.(vfx.root);
    this.ready = !warming;
    const show = (): void => {
      this.ready = vfx.root.visible = true;
    };
    void warming?.then(show, show);
    return vfx;
  }

  theme(light: number, dark: number): Theme | null {
    const key = light * 0x1000000 + dark;
    const known = this.themes.get(key) ?? this.P?.theme(light, dark) ?? null;
    if (known) this.themes.set(key, known);
    return known;
  }

  /** The seals of ancient skills; they come with the first of them. */
  relic(): RelicEffect | null {
    if (this.vfx && this.P) this.seals ??= new this.P.RelicEffect(this.vfx.root);
    return this.seals;
  }

  /** What is drawn meanwhile is heard, in the voice of a class. */
  aloud<T>(cls: string, draw: () => T): T {
    const { vfx } = this;
    if (!vfx) return draw();
    vfx.audio = this.sounds?.of(cls);
    try {
      return draw();
    } finally {
      vfx.audio = undefined;
    }
  }

  // What heroes do

  /** A plain attack; `lastT` then tells when it lands. */
  basic(blow: PlainBlow): boolean {
    if (!this.drawing || this.low) return false;
    const lands = this.P?.plainBlow(this, blow) ?? null;
    if (lands !== null) this.lastT = lands;
    return lands !== null;
  }

  kill(x: number, z: number, color: number, big: boolean, size: number): boolean {
    return this.drawing && !this.low && this.P?.drawKill(this, x, z, color, big, size) === true;
  }

  wind(cast: HeroCast, seconds: number): boolean {
    if (!this.vfx || !this.P) return false;
    this.P.drawWindUp(this, cast, seconds);
    return isOn('skfx');
  }

  skill(cast: HeroCast): boolean {
    const { vfx, P } = this;
    if (!vfx || !P) return false;
    this.aloud(cast.cls, () => P.castSkill(this, cast));
    return isOn('skfx');
  }

  // What two of them do together

  private comboSeen({ c, ctr, tgt }: ComboRun): boolean {
    const { vfx, U } = this;
    return vfx !== null && (vfx.isVisible(ctr, c.r + 6 * U) || (tgt !== null && vfx.isVisible(tgt, 4 * U)));
  }

  private combo(run: ComboRun, mine: boolean, draw: (P: EffectModule, ctx: EffectContext) => void): boolean {
    const { vfx: v, P, U, low: lite } = this;
    if (!v || !P) return false;
    const ctx: EffectContext = { v, P, U, lite, mine, keep: (seconds) => this.keep(seconds) };
    if (this.comboSeen(run)) this.aloud('', () => draw(P, ctx));
    return isOn('skfx');
  }

  comboStart(run: ComboRun, mine: boolean): boolean {
    return this.combo(run, mine, (P, ctx) => P.comboStartFx(ctx, run));
  }

  comboPulse(run: ComboRun, pulse: number, struck: readonly Vector3[], mine: boolean): boolean {
    return this.combo(run, mine, (P, ctx) => P.comboPulseFx(ctx, run, pulse, struck));
  }

  /** How a combo sounds that has no show of its own. */
  comboSound(x: number, z: number): void {
    const place = { x, y: 0, z };
    this.aloud('', () => {
      for (const [name, delay, gain] of CALL_SOUNDS) this.vfx?.sound(name, place, delay, { gain });
      for (let i = 0; i < CALL_WAVES.count; i++) {
        const delay = CALL_WAVES.first + CALL_WAVES.every * i;
        this.vfx?.sound('sokDalgasi', place, delay, { gain: 0.4 });
        this.vfx?.sound('buyuParilti', place, delay + 0.1, { gain: 0.35 });
      }
    });
  }

  /** Gives back all that it took; the next frame builds anew if anybody wants it. */
  dispose(): void {
    this.seals?.dispose();
    this.seals = null;
    this.vfx?.dispose();
    this.vfx = null;
    this.sounds?.dispose();
    this.sounds = null;
    this.themes.clear();
    this.lastFull.clear();
    this.lastKill = Number.NEGATIVE_INFINITY;
    this.until = 0;
  }
}
