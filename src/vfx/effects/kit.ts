import { Quaternion, Vector3 } from 'three';
import { DECAL, SHAPE } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectNeeds, EffectOptions, ParticlePreset, SlashOptions, Theme } from '../types';
import { theme } from '../vocab';

/**
 * What hero effects have in common: where hands and weapons are, how a caster turns and steps, and the signs that
 * several effects show. Heights are in effect units above the caster's feet.
 */

export const toVec = ({ x, y, z }: Point): Vector3 => new Vector3(x, y, z);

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

/** A turn of the caster's body between two angles from his direction, for the swing of a weapon. */
export function swingTwist(
  vfx: VFXSystem,
  { caster }: EffectOptions,
  direction: Point,
  from: number,
  to: number,
  delay: number,
  duration: number,
): void {
  if (!caster) return;
  const yaw = Math.atan2(direction.x, direction.z);
  const turn = (p: number): void => {
    const eased = p * p * (3 - 2 * p);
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
  { caster }: EffectOptions,
  from: Point,
  target: Point,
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
      ...{ shape: SHAPE.STAR, life: [0.34, 0.42], size: [0.3, 0.38], grow: 0.2, spin },
      ...{ color: 0xffffff, colorEnd: color },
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
