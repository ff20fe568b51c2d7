import type { Object3D, Quaternion, Vector3 } from 'three';
import type { ShapeId } from './ids';
import type { Point } from './points';
import type { VFXSystem } from './system';

/** What emitters and effects are told, and what effects answer. Lengths are in effect units, times in seconds. */

/** One number, or any between two. */
export type Range = number | readonly [min: number, max: number];

/** How a kind of particle looks and moves. It is read once: after its first use a preset doesn't change. */
export interface ParticlePreset {
  readonly shape?: ShapeId;
  readonly life?: Range;
  readonly size?: Range;
  /** Size at the end against that at the start. */
  readonly grow?: number;
  readonly color?: number;
  readonly alpha?: number;
  readonly colorEnd?: number;
  readonly alphaEnd?: number;
  /** How fast the particle loses its speed, per second. */
  readonly drag?: number;
  /** Positive pulls down. */
  readonly gravity?: number;
  /** Radians per second. */
  readonly spin?: Range;
  /** False: every particle starts upright. */
  readonly rotate?: boolean;
  /** Seconds of its way that are drawn as a streak. */
  readonly stretch?: number;
  /** 1 adds light, 0 covers what lies behind. */
  readonly additive?: number;
}

/** Two colours and the particles that go with them. */
export interface Theme {
  readonly core: number;
  readonly edge: number;
  readonly glow: ParticlePreset;
  readonly spark: ParticlePreset;
  readonly star: ParticlePreset;
  readonly mote: ParticlePreset;
  readonly ring: ParticlePreset;
  /** For `converge`: brightens on its way in. */
  readonly inflow: ParticlePreset;
}

// Emitters

export interface BurstOptions {
  /** Main direction; absent: all directions. */
  readonly dir?: Point;
  /** Half the angle around `dir`. */
  readonly spread?: number;
  readonly flat?: boolean;
  readonly speed?: Range;
  readonly radius?: number;
  /** Start on the rim of the radius only. */
  readonly shell?: boolean;
  readonly up?: number;
  readonly vel?: Point;
  readonly delay?: number;
  readonly jitter?: number;
  readonly life?: number;
  readonly sizeMul?: number;
}

export interface ConvergeOptions {
  readonly radius?: number;
  readonly time?: number;
  readonly flat?: boolean;
  readonly delay?: number;
  readonly jitter?: number;
  readonly sizeMul?: number;
}

export interface LineOptions {
  readonly radius?: number;
  /** Delay of the first particle and of the last. */
  readonly t0?: number;
  readonly t1?: number;
  readonly up?: number;
  readonly speed?: Range;
  readonly sizeMul?: number;
}

export interface SlashOptions {
  readonly axisX?: Point;
  readonly axisY?: Point;
  /** Of the arc's plane, when its axes aren't given. */
  readonly normal?: Point;
  readonly arc?: number;
  readonly start?: number;
  /** The arc is centred on this direction. */
  readonly toward?: Point;
  readonly radius?: number;
  readonly width?: number;
  readonly delay?: number;
  readonly duration?: number;
  readonly additive?: number;
  readonly growth?: number;
  readonly color?: number;
  readonly intensity?: number;
}

/** The look of a ribbon behind something that flies. */
export interface TrailStyle {
  /** Seconds by which the tail follows the head. */
  readonly length?: number;
  readonly width?: number;
  readonly intensity?: number;
  readonly additive?: number;
  readonly color?: number;
}

export interface TrailOptions extends TrailStyle {
  readonly delay?: number;
  /** Seconds the head takes. */
  readonly duration?: number;
  readonly arc?: number;
}

export interface BoltOptions {
  readonly duration?: number;
  readonly delay?: number;
  readonly arc?: number;
  readonly width?: number;
  readonly intensity?: number;
  readonly additive?: number;
  readonly color?: number;
  /** How far it jags to the sides. */
  readonly amp?: number;
}

export type ProjectileKind = 'arrow' | 'dagger' | 'bomb' | 'crystal' | 'rock' | 'die' | 'card' | 'keg' | 'anchor';

export interface ShootOptions {
  /** Instead of a speed. */
  readonly duration?: number;
  readonly speed?: number;
  readonly delay?: number;
  readonly arc?: number;
  /** Seconds it stays where it lands. */
  readonly stick?: number;
  readonly scale?: number;
  readonly pitchSpin?: number;
  readonly rollSpin?: number;
  readonly emissive?: number;
  readonly tint?: number;
  readonly tintMix?: number;
  readonly trails?: readonly TrailStyle[];
}

export interface DomeOptions {
  readonly radius?: number;
  readonly delay?: number;
  readonly duration?: number;
  readonly color?: number;
  readonly alpha?: number;
}

export interface DecalOptions {
  readonly r0?: number;
  readonly r1?: number;
  readonly additive?: number;
  readonly delay?: number;
  readonly duration?: number;
  readonly color?: number;
  readonly alpha?: number;
  readonly rot?: number;
  readonly spin?: number;
}

export interface GhostOptions {
  readonly cloneFn?: CloneFn;
  readonly color?: number;
  readonly opacity?: number;
  readonly additive?: boolean;
  readonly position?: Point;
  readonly quaternion?: Quaternion;
  readonly duration?: number;
  readonly delay?: number;
}

export interface AttachOptions {
  readonly delay?: number;
  /** How large the place is that must be in view. */
  readonly radius?: number;
}

export interface ImpactOptions {
  readonly size?: number;
  readonly delay?: number;
  /** Where the sparks fly. */
  readonly dir?: Point;
}

export type CloneFn = (node: Object3D) => Object3D;

// Sound

export interface SoundOptions {
  readonly gain?: number;
  readonly priority?: number;
  readonly rate?: number;
}

/** Whoever plays the sounds of effects. */
export interface SoundSink {
  play(name: string, options: SoundOptions & { delay?: number; position?: { x: number; z: number } }): void;
}

// Effects by name

/** Everything that an effect can be told; each says by `EffectNeeds` what it can't do without. */
export interface EffectOptions {
  /** The caster's place on the ground. */
  readonly from?: Point;
  readonly to?: Point;
  readonly target?: Point;
  /** The centre of an effect that has no caster. */
  readonly position?: Point;
  /** Moved, turned and hidden by effects that move their caster. */
  readonly caster?: Object3D;
  /** End of the names of the shouts: `Kalin` for a deep voice, `Ince` for a high one. */
  readonly voice?: string;
  readonly volume?: number;
  readonly priority?: number;
  readonly shake?: boolean;

  readonly radius?: number;
  readonly width?: number;
  readonly length?: number;
  readonly height?: number;
  readonly distance?: number;
  readonly size?: number;
  readonly angle?: number;
  readonly speed?: number;
  readonly count?: number;
  readonly color?: number;

  readonly warn?: number;
  readonly duration?: number;
  readonly interval?: number;
  readonly span?: number;
  readonly charge?: number;
  readonly fall?: number;
  readonly burn?: number;
  readonly hold?: number;
  readonly arm?: number;
  readonly life?: number;
  readonly linger?: number;

  readonly stun?: number;
  readonly freeze?: number;
  readonly poison?: number;
  readonly buff?: number;
  readonly ticks?: number;
  readonly pierce?: number;
  readonly behind?: number;
  readonly spread?: number;
  readonly power?: number;
  /** Where the lava of a volcano lands. */
  readonly bombs?: readonly Point[];
  readonly coins?: number;
  readonly groundY?: number;
  readonly kind?: string;
  readonly clockwise?: boolean;
  readonly shadow?: boolean;
  readonly rumble?: boolean;

  readonly targets?: readonly Point[];
  readonly maxJumps?: number;
  readonly maxTargets?: number;
  readonly targetObject?: Object3D;
  readonly allies?: readonly { readonly position: Point }[];
  /** The course of a flow, or a lane with corners. */
  readonly path?: readonly Point[];
  readonly points?: readonly Point[];
}

/** Options of which some must be there: `EffectNeeds<'from' | 'target'>`. */
export type EffectNeeds<K extends keyof EffectOptions> = EffectOptions & Required<Pick<EffectOptions, K>>;

export interface EffectHit {
  /** Seconds after the cast. */
  readonly time: number;
  readonly position: Point;
  /** In world units. */
  readonly radius?: number;
  readonly kind?: 'damage' | 'stun' | 'heal' | 'buff' | 'shield';
  /** Of the stun, buff or shield. */
  readonly duration?: number;
  /** One of a lasting area's blows after its first. */
  readonly tick?: boolean;
  readonly line?: { readonly from: Point; readonly to: Point; readonly width: number };
  /** Place in a chain. */
  readonly index?: number;
  /** The closing blow of a series. */
  readonly final?: boolean;
  /** Place in `allies`; -1 is the caster. */
  readonly ally?: number;
}

export interface EffectResult {
  /** Until the last of it is over. */
  readonly duration: number;
  readonly hits: readonly EffectHit[];
  readonly area?: {
    readonly center: Point;
    readonly radius: number;
    readonly start?: number;
    readonly duration?: number;
  };
  /** Where the caster stands afterwards. */
  readonly endPosition?: Vector3;
  readonly path?: {
    readonly from: Point;
    readonly to: Point;
    readonly width: number;
    readonly start: number;
    readonly duration: number;
  };
  /** Seconds of wind-up. */
  readonly castTime?: number;
}

interface Callable {
  cast(vfx: VFXSystem, options: EffectOptions): EffectResult;
}
/** Schedules all that it shows and sounds, and answers the same whether or not it can be seen. */
export type Effect = Callable['cast'];

/** What each file of `effects/` offers: functions under the names by which they are cast. */
export type EffectTable = Readonly<Record<string, Effect>>;
