import { Quaternion, Vector3 } from 'three';
import { ease, TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../ids';
import { flatDir, type Point, randomIn, UP } from '../points';
import { sampleRange } from '../pools';
import type { VFXSystem } from '../system';
import type {
  EffectNeeds,
  EffectOptions,
  ParticlePreset,
  Range,
  ShootOptions,
  SlashOptions,
  Theme,
  TrailStyle,
} from '../types';
import { DUST, theme } from '../vocab';

/**
 * What hero effects have in common: where hands and weapons are, how a caster turns and steps, and the signs that
 * several effects show. Heights are in effect units above the caster's feet.
 */

export const toVec = ({ x, y, z }: Point): Vector3 => new Vector3(x, y, z);

export const above = ({ unit }: VFXSystem, { x, y, z }: Point, height: number): Vector3 =>
  new Vector3(x, y + height * unit, z);

/** So far along a direction, and so far up. */
export function along(vfx: VFXSystem, point: Point, way: Point, far: number, height = 0): Vector3 {
  const reach = far * vfx.unit;
  const at = above(vfx, point, height);
  return at.set(at.x + way.x * reach, at.y + way.y * reach, at.z + way.z * reach);
}

/** At an angle and a distance from a middle, and so high above it, all in world units. */
export const pointOnCircle = (out: Vector3, { x, y, z }: Point, angle: number, far: number, height = 0): Vector3 =>
  out.set(x + Math.cos(angle) * far, y + height, z + Math.sin(angle) * far);

/** The same as a new point, its height in effect units. */
export const around = (vfx: VFXSystem, centre: Point, angle: number, far: number, height = 0): Vector3 =>
  pointOnCircle(new Vector3(), centre, angle, far, height * vfx.unit);

export const anyAngle = (): number => randomIn(0, TAU);

/** Anywhere on a disc, whose radius is in world units. */
export const onDisc = (vfx: VFXSystem, centre: Point, radius: number, height = 0): Vector3 =>
  around(vfx, centre, anyAngle(), radius * Math.sqrt(Math.random()), height);

/** Between two directions, one of them taken so many times. */
export const blend = (a: Point, b: Point, share: number): Vector3 =>
  new Vector3(a.x + b.x * share, a.y + b.y * share, a.z + b.z * share).normalize();

/** The upright, leaned over to one side of a direction. */
export const tilted = (direction: Vector3, angle: number): Vector3 => UP.clone().applyAxisAngle(direction, angle);

/** To the right of a direction over the ground. */
export const sideOf = ({ x, z }: Point): Vector3 => new Vector3(-z, 0, x).normalize();

// The caster; models look along +z.

export const facingQuat = ({ x, z }: Point): Quaternion => new Quaternion().setFromAxisAngle(UP, Math.atan2(x, z));

/** A caster who leans forward turns around this, after he has been turned to his direction. */
export const LEAN_AXIS: Readonly<Vector3> = new Vector3(1, 0, 0);

/** Turns the caster to where he acts. */
export function faceCaster({ caster }: EffectOptions, direction: Point): void {
  caster?.quaternion.copy(facingQuat(direction));
}

/** Turns the caster to his target, if there is one; answers where he looks. */
export function facing(options: EffectNeeds<'from'>): Vector3 {
  const { from, target } = options;
  if (!target) return new Vector3(0, 0, 1);
  const direction = flatDir(from, target);
  faceCaster(options, direction);
  return direction;
}

/** A turn of the caster's body for the swing of a weapon; its angles start from his direction. */
interface Twist {
  readonly from: number;
  readonly to: number;
  readonly delay: number;
  readonly duration: number;
}

export function swingTwist(
  vfx: VFXSystem,
  { caster }: EffectOptions,
  direction: Point,
  { from, to, delay, duration }: Twist,
): void {
  if (!caster) return;
  const yaw = Math.atan2(direction.x, direction.z);
  const turn = (p: number): void => {
    const eased = ease(p);
    caster.quaternion.setFromAxisAngle(UP, yaw + from + (to - from) * eased);
  };
  vfx.tween(duration, turn, delay);
}

/**
 * Brings the caster within `stop` (world units) of his target; answers where he then stands. Without a caster nobody
 * moves.
 */
export function stepIn(
  vfx: VFXSystem,
  { caster, from, target }: EffectNeeds<'from' | 'target'>,
  direction: Point,
  stop: number,
  time: number,
): Vector3 {
  const start = toVec(from);
  const way = Math.hypot(target.x - from.x, target.z - from.z) - stop;
  if (!caster || way <= 0.1) return start;
  const end = start.clone().addScaledVector(toVec(direction), way);
  const walk = (p: number): void => {
    caster.position.lerpVectors(start, end, 1 - (1 - p) * (1 - p));
  };
  vfx.tween(time, walk, 0, () => caster.position.copy(end));
  return end;
}

// Where things leave the caster

const AHEAD = 0.35;

function launchPoint({ unit }: VFXSystem, { x, y, z }: Point, direction: Point, height: number): Vector3 {
  return new Vector3(x + direction.x * AHEAD * unit, y + height * unit, z + direction.z * AHEAD * unit);
}

export const handPoint = (vfx: VFXSystem, from: Point, direction: Point, height = 1.05): Vector3 =>
  launchPoint(vfx, from, direction, height);
export const staffPoint = (vfx: VFXSystem, from: Point, direction: Point): Vector3 =>
  launchPoint(vfx, from, direction, 1.6);
export const focusPoint = (vfx: VFXSystem, from: Point, direction: Point): Vector3 =>
  launchPoint(vfx, from, direction, 1.2);
export const shieldPoint = (vfx: VFXSystem, from: Point, direction: Point): Vector3 =>
  launchPoint(vfx, from, direction, 0.9);

// What casters add by themselves

/** A short cry in the caster's voice, if he has one. */
export function shout(
  vfx: VFXSystem,
  { voice }: EffectOptions,
  word: 'hup' | 'hah' | 'hiya',
  at: Point,
  delay: number,
  gain: number,
): void {
  if (voice) vfx.sound(word + voice, at, delay, { gain });
}

/** Hero effects shake the camera only for those who ask. */
export function shakeIfAsked(
  vfx: VFXSystem,
  { shake }: EffectOptions,
  delay: number,
  strength: number,
  duration: number,
): void {
  if (shake) vfx.after(delay, () => vfx.shake(strength, duration));
}

// Chains from one target to the next

/** Copies of the targets in order, the aimed point alone when there are none. */
export function chainTargets({ targets, target }: EffectNeeds<'target'>, cap: number): Vector3[] {
  const points = targets?.length ? targets : [target];
  return points.slice(0, Math.max(1, cap)).map(toVec);
}

/** Whether any stretch of a chain can be seen; the margin is in world units. */
export function chainVisible(vfx: VFXSystem, points: readonly Point[], margin: number): boolean {
  return points.some((point, i) => vfx.isVisibleSegment(points[i - 1] ?? point, point, margin));
}

// Signs that several effects show

export const WARRIOR_THEME: Theme = theme(0xffe2c0, 0xff5a2a);

/** The arc of a heavy weapon: a broad glowing band, and steel along its edge. */
export function heavyArc(vfx: VFXSystem, centre: Point, options: Omit<SlashOptions, 'color'>): void {
  const { radius = 1.2, width = 0.35, intensity = 1 } = options;
  vfx.slash(centre, { ...options, color: WARRIOR_THEME.edge, intensity: 1.15 * intensity });
  vfx.slash(centre, {
    ...options,
    // A random start would part the two.
    start: options.start ?? 0,
    radius: radius + 0.25 * width,
    width: 0.4 * width,
    color: WARRIOR_THEME.core,
    intensity: 1.4 * intensity,
  });
}

/** Light gathers at the staff over a turning circle, and flares up when the spell leaves. */
export function mageWindUp(vfx: VFXSystem, from: Point, staff: Point, duration: number, look: Theme): void {
  const circle = { r0: 0.5, r1: 1.15, duration: duration + 0.25, color: look.edge, alpha: 0.8, spin: 2.4 };
  vfx.decal(DECAL.RUNE, from, circle);
  const time = Math.min(0.35, 0.8 * duration);
  vfx.converge(look.inflow, staff, vfx.n(26 * duration + 6), { radius: 1.3, time, jitter: duration - time });
  const swells = Math.max(2, Math.round(duration / 0.12));
  for (let i = 0; i < swells; i++) {
    vfx.burst(look.glow, staff, 1, { delay: (i / swells) * duration, sizeMul: 0.35 + (0.65 * i) / swells });
  }
  vfx.burst(look.mote, from, vfx.n(8), { flat: true, shell: true, radius: 0.9, up: 1.4, jitter: duration });
  vfx.burst(look.ring, staff, 1, { delay: duration, sizeMul: 1.1 });
}

const starsOf = new Map<number, ParticlePreset>();

function stunStar(color: number): ParticlePreset {
  let star = starsOf.get(color);
  if (!star) {
    const spin = [4, 7] as const;
    star = {
      shape: SHAPE.STAR,
      life: [0.34, 0.42],
      size: [0.3, 0.38],
      grow: 0.2,
      spin,
      color: 0xffffff,
      colorEnd: color,
    };
    starsOf.set(color, star);
  }
  return star;
}

/** Stars around the head of somebody who is stunned. */
export function stunStars(vfx: VFXSystem, position: Point, delay: number, duration: number, color = 0xffe27a): void {
  const { unit, quality, particles, time } = vfx;
  const star = stunStar(color);
  const count = Math.max(3, Math.round(duration / 0.11));
  const first = randomIn(0, 2 * Math.PI);
  const [radius, speed] = [0.42 * unit, 0.9 * unit];
  for (let i = 0; i < count; i += quality < 0.5 ? 2 : 1) {
    const angle = first + 1.25 * i;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    particles.emit(
      star,
      position.x + cos * radius,
      position.y + 1.75 * unit,
      position.z + sin * radius,
      -sin * speed,
      0,
      cos * speed,
      time + delay + (i * duration) / count,
    );
  }
}

// Things that come out of the ground, and fall back on it

export interface SpikeRing {
  readonly count: number;
  /** In world units. */
  readonly radius: number;
  readonly height: Range;
  readonly delay: number;
  /** Seconds from each spike to the next. */
  readonly stagger: number;
  readonly stick: Range;
  /** Thicker spikes are wider than their height alone makes them. */
  readonly bulk: number;
  /** How far a spike as high as one unit leans outward. */
  readonly lean: number;
  readonly look: ShootOptions;
  /** Tints taken in turn, in place of the look's. */
  readonly tints?: readonly number[];
  readonly tip?: (at: Vector3, delay: number) => void;
}

const SPIKE_RISE = 0.08;

export function spikeRing(vfx: VFXSystem, centre: Point, ring: SpikeRing): void {
  const { count, radius, height, delay, stagger, stick, bulk, lean, look, tints, tip } = ring;
  const phase = anyAngle();
  for (let i = 0; i < count; i++) {
    const angle = phase + (i / count) * TAU + randomIn(-0.13, 0.13);
    const far = radius * randomIn(0.91, 1.09);
    const high = sampleRange(height);
    const foot = around(vfx, centre, angle, 0.9 * far, -0.9);
    const top = around(vfx, centre, angle, far + lean * high * vfx.unit, high);
    const options = { ...look, delay: delay + stagger * i, duration: SPIKE_RISE, stick: sampleRange(stick) };
    const tint = tints?.[i % tints.length] ?? look.tint;
    vfx.shoot('crystal', foot, top, { ...options, scale: high + bulk, tint });
    tip?.(top, options.delay + SPIKE_RISE);
  }
}

interface RockThrow {
  readonly count: number;
  /** In world units. */
  readonly radius: number;
  /** Shares of the radius between which the rocks land. */
  readonly spread: readonly [number, number];
  readonly flight: Range;
  readonly arc: Range;
  readonly size: Range;
  readonly stick: Range;
  readonly delay: number;
  readonly look?: ShootOptions;
}

/** Rocks that fly off to all sides and raise dust where they land. */
export function throwRocks(vfx: VFXSystem, from: Point, centre: Point, rocks: RockThrow): void {
  const { count, radius, spread, delay, look } = rocks;
  for (let i = 0; i < count; i++) {
    const land = around(vfx, centre, anyAngle(), radius * sampleRange(spread), 0.12);
    const duration = sampleRange(rocks.flight);
    const flight = { duration, arc: sampleRange(rocks.arc), pitchSpin: randomIn(8, 16), delay };
    vfx.shoot('rock', from, land, {
      ...look,
      ...flight,
      scale: sampleRange(rocks.size),
      stick: sampleRange(rocks.stick),
    });
    const dust = { flat: true, speed: [0.8, 2], up: 0.5, sizeMul: 0.7, delay: delay + duration } as const;
    vfx.burst(DUST, land, vfx.n(2), dust);
  }
}

/** What flies out of a burning crater. */
export const BURNING_ROCKS: Omit<RockThrow, 'radius' | 'delay'> = {
  count: 6,
  spread: [0.45, 1.05],
  flight: [0.45, 0.7],
  arc: [1.8, 3.2],
  size: [0.35, 0.7],
  stick: [0.8, 1.4],
  look: {
    emissive: 0.1,
    tint: 0x6a2c14,
    tintMix: 0.85,
    trails: [{ width: 0.3, length: 0.12, color: 0xff7a2a, intensity: 0.9 }],
  },
};

/** A rock that is red with heat. */
export const GLOWING_ROCK = { tint: 0xb83c0c, tintMix: 0.7, emissive: 0.12 } as const;

/** Smoke, flame and white heat behind a burning rock. */
export const burningTrails = (width: number, length: number): readonly TrailStyle[] => [
  { width: 1.5 * width, length: 1.25 * length, color: 0x1a0d08, intensity: 0.8, additive: 0 },
  { width, length, color: 0xff5a14, intensity: 1.4 },
  { width: 0.37 * width, length: 0.66 * length, color: 0xffe9a8, intensity: 1.5 },
];
