import type { Mesh, Object3D } from 'three';
import { clamp, ease } from '../../../core/math';

/** How hero figures walk, sit, and swing their weapons. Runs for every hero in every frame: nothing here allocates. */

// The body

/** Turns a part; one that has that turn already costs no sines. */
export function turnPart({ rotation }: Object3D, x: number, y: number, z: number): void {
  if (rotation.x !== x || rotation.y !== y || rotation.z !== z) rotation.set(x, y, z);
}

/** Phase in radians, two steps a turn; amount 0 stands, 1 walks. */
export function walkPose(body: Mesh, phase: number, amount: number): void {
  const c = Math.cos(phase);
  const morphs = body.morphTargetInfluences;
  if (morphs && morphs.length >= 3) {
    morphs[0] = Math.sin(phase) * amount;
    morphs[1] = Math.max(0, c) * amount;
    morphs[2] = Math.max(0, -c) * amount;
  }
  body.position.y = 0.045 * Math.abs(c) * amount;
  turnPart(body, 0.07 * c * amount, body.rotation.y, -0.06 * amount);
}

function pose(body: Mesh, name: 'sit' | 'tuck', weight: number): void {
  const index: number | undefined = body.geometry.userData.mc?.[name];
  if (body.morphTargetInfluences && index !== undefined) body.morphTargetInfluences[index] = weight;
}

export function sitPose(body: Mesh, weight: number): void {
  pose(body, 'sit', weight);
}

/** Draws arms and hands into the body, for views that give the hero other arms. */
export function tuckPose(body: Mesh, weight: number): void {
  pose(body, 'tuck', weight);
}

/** How far below the seat a sitting figure stands. */
export function sitDrop(body?: string): number {
  return body === 'egg' ? 0.085 : body === 'ghost' ? 0.4 : 0.24;
}

export function handHeight(body?: string): number {
  return body === 'egg' ? 0.6 : 0.78;
}

/** The share by which a full stride lengthens the body along z: the hero material reads the stride back from there. */
export const STRIDE_SCALE_STEP = 0.01;

export function encodeStride(body: Mesh, stride: number, effects: boolean): void {
  body.scale.z = effects ? 1 + STRIDE_SCALE_STEP * stride : 1;
}

/** How a figure on a sheet stands before anybody turns it: half towards the player. */
export const SHEET_YAW = -0.95;

// The weapon

export interface SwingPose {
  yaw: number;
  roll: number;
  /** Moves the weapon forward. */
  off: number;
  /** How far the body lunges after it. */
  body: number;
}

export const SWING_REST: Readonly<SwingPose> = { yaw: 0.4, roll: 0.2, off: 0, body: 0 };

export type SwingKind = 'sweep' | 'slam' | 'thrust' | 'stab';

const SWING_KINDS: Readonly<Record<string, SwingKind>> = {
  hammer: 'slam',
  wrench: 'slam',
  fist: 'slam',
  dagger: 'stab',
  pitchfork: 'thrust',
};

export function swingKind(weapon: string): SwingKind {
  return SWING_KINDS[weapon] ?? 'sweep';
}

interface Swing {
  readonly wind: Readonly<SwingPose>;
  readonly hit: Readonly<SwingPose>;
  /** Seconds that the weapon stays in the wound. */
  readonly hold?: number;
}

export const SWING_POSES: Readonly<Record<SwingKind, Swing>> = {
  sweep: {
    wind: { yaw: 1.55, roll: 0.55, off: -0.05, body: -0.45 },
    hit: { yaw: -1.45, roll: -0.1, off: 0.1, body: 1 },
  },
  slam: {
    wind: { yaw: 0.25, roll: 1.65, off: -0.08, body: -0.6 },
    hit: { yaw: 0.1, roll: -0.75, off: 0.12, body: 1.25 },
  },
  thrust: {
    wind: { yaw: 0.65, roll: 0.3, off: -0.22, body: -0.4 },
    hit: { yaw: 0.05, roll: 0.05, off: 0.5, body: 1 },
  },
  stab: {
    wind: { yaw: 1, roll: 0.25, off: -0.45, body: -0.6 },
    hit: { yaw: 0, roll: -0.05, off: 0.62, body: 1.25 },
    hold: 0.08,
  },
};

function blend(from: Readonly<SwingPose>, to: Readonly<SwingPose>, u: number, out: SwingPose): SwingPose {
  out.yaw = from.yaw + (to.yaw - from.yaw) * u;
  out.roll = from.roll + (to.roll - from.roll) * u;
  out.off = from.off + (to.off - from.off) * u;
  out.body = from.body + (to.body - from.body) * u;
  return out;
}

/** Fills `out` with the pose at a time of the swing; null once it is over. */
export function swingPose(
  kind: SwingKind,
  time: number,
  duration: number,
  windup: number,
  out: SwingPose,
): SwingPose | null {
  if (time >= duration) return null;
  const { wind, hit, hold } = SWING_POSES[kind];
  if (time < windup) return blend(SWING_REST, wind, ease(time / windup), out);
  const strike = Math.min(0.07, 0.15 * duration);
  if (time < windup + strike) return blend(wind, hit, ((time - windup) / strike) ** 0.7, out);
  const held = windup + strike + (hold ? Math.min(hold, 0.25 * duration) : Math.min(0.05, 0.1 * duration));
  if (time < held) return blend(hit, hit, 1, out);
  return blend(hit, SWING_REST, ease(Math.min(1, (time - held) / Math.max(0.01, duration - held))), out);
}

/** Seconds a swing takes for a class's seconds between attacks, shorter at more than normal speed. */
export function swingDuration(cooldown: number, speed: number): number {
  return clamp(0.55 * cooldown, 0.3, 0.75) / Math.max(1, speed);
}

export function swingWindup(duration: number): number {
  return Math.min(0.12, 0.35 * duration);
}

const MELEE_SIZES: Readonly<Record<string, number>> = {
  sword: 1.35,
  axe: 1.4,
  hammer: 1.4,
  wrench: 1.3,
  fist: 1.25,
  dagger: 1.2,
  pitchfork: 1.2,
};

/** How much larger than built a weapon is held: blades must be seen from high above. */
export function weaponReach(weapon: string, attack: string): number {
  return attack === 'melee' ? (MELEE_SIZES[weapon] ?? 1.3) : 1;
}
