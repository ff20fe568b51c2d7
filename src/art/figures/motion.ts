import {
  Bone,
  type BufferGeometry,
  type Material,
  Mesh,
  type Object3D,
  Skeleton,
  SkinnedMesh,
  type Sphere,
} from 'three';
import { TAU } from '../../core/math';
import type { MotionRecord } from '../models/motion';

/** Moves the bodies whose geometry tells how it walks, hops, hovers, flies or swims. */

/** A body that jumps far in one frame still takes only so much of a step. */
const MAX_STEP = 0.6;
/** Room for posed limbs around the resting body. */
const POSED_ROOM = 1.6;

const recordOf = (geometry: BufferGeometry): MotionRecord | undefined => geometry.userData.motion;

export const motionOf = (object: Object3D): MotionRecord | undefined =>
  object instanceof Mesh ? recordOf(object.geometry) : undefined;

/** Whether a geometry brings bones and the clips of its attacks. */
export const hasRigAttack = (geometry: BufferGeometry): boolean =>
  recordOf(geometry)?.atk !== undefined && geometry.hasAttribute('skinIndex');

/** A mesh of a boss's geometry, with a skeleton when it has bones. */
export function bossMesh(geometry: BufferGeometry, material: Material): Mesh {
  const records = recordOf(geometry)?.bones;
  if (!records?.length || !geometry.hasAttribute('skinIndex')) return new Mesh(geometry, material);
  const root = new Bone();
  root.name = 'kok';
  const bones = [root];
  for (const { name, parent, at } of records) {
    const bone = new Bone();
    bone.name = name;
    const from = records[parent - 1]?.at ?? [0, 0, 0];
    bone.position.set(at[0] - from[0], at[1] - from[1], at[2] - from[2]);
    (bones[parent] ?? root).add(bone);
    bones.push(bone);
  }
  const mesh = new SkinnedMesh(geometry, material);
  mesh.add(root);
  mesh.updateMatrixWorld(true);
  mesh.bind(new Skeleton(bones));
  if (!geometry.boundingSphere) geometry.computeBoundingSphere();
  mesh.boundingSphere = (geometry.boundingSphere as Sphere).clone();
  mesh.boundingSphere.radius *= POSED_ROOM;
  return mesh;
}

/** `moved` metres further in the gait; `amount` is how much of the walk shows, 0 to 1. */
export function stepPhase(
  { kind, cycle }: MotionRecord,
  phase: number,
  moved: number,
  size: number,
  dt: number,
  amount: number,
): number {
  if (kind !== 'walk' && kind !== 'hop') return phase + dt * (1.4 + 2.2 * amount);
  return phase + Math.min(MAX_STEP, (moved / Math.max(0.001, size * cycle)) * TAU);
}

function channelValue(channel: string, phase: number, amount: number, time: number, flap: number): number {
  const rest = 1 - amount;
  switch (channel) {
    case 'step':
      return Math.sin(phase) * amount;
    case 'liftA':
      return Math.max(0, Math.cos(phase)) * amount;
    case 'liftB':
      return Math.max(0, -Math.cos(phase)) * amount;
    case 'flap':
      return flap;
    case 'sway':
      return Math.sin(1.1 * time) * 0.45 * rest + Math.sin(phase + 0.6) * 0.8 * amount;
    case 'nod':
      return Math.sin(0.8 * time) * 0.25 * rest + Math.sin(2 * phase) * 0.6 * amount;
    case 'wave0':
      return Math.cos(phase) * (0.45 + 0.55 * amount);
    case 'wave1':
      return Math.sin(phase) * (0.45 + 0.55 * amount);
    case 'hem0':
      return 0.85 * amount + 0.12 * Math.sin(1.7 * time);
    case 'hem1':
      return Math.sin(1.9 * time + 0.3 * phase);
    case 'hem2':
      return Math.cos(1.4 * time);
    case 'rise':
      return Math.sin(1.3 * time);
    default:
      return 0;
  }
}

function flapValue(motion: MotionRecord, amount: number, time: number, live: number): number {
  if (!motion.flapHz) return 0;
  const flying = motion.kind === 'fly';
  const hz = motion.flapHz * (flying ? 1 : 1 + 0.6 * amount);
  const idle = motion.flapIdle ?? 0.25;
  return live * Math.sin(time * TAU * hz) * (idle + (1 - idle) * (flying ? 1 : amount));
}

function hop({ position, rotation, scale }: Object3D, phase: number, amount: number, bob: number): void {
  const high = Math.abs(Math.sin(phase));
  const land = (1 - high) ** 3 * amount;
  position.y += bob * high * amount;
  scale.y *= 1 + 0.1 * high * amount - 0.16 * land;
  scale.x *= 1 - 0.05 * high * amount + 0.1 * land;
  scale.z *= 1 - 0.05 * high * amount + 0.1 * land;
  rotation.x = 0;
  rotation.z = -0.1 * amount * Math.cos(phase);
}

/**
 * Poses a body for one frame, on top of its place and size. `time` runs freely and differs from body to body;
 * `still` fades the idle motion out under a pose that is held.
 */
export function bossPose(
  mesh: Object3D,
  motion: MotionRecord,
  phase: number,
  amount: number,
  time: number,
  size: number,
  still = 0,
): void {
  const live = 1 - still;
  const influences = mesh instanceof Mesh ? mesh.morphTargetInfluences : undefined;
  if (influences) {
    const flap = flapValue(motion, amount, time, live);
    for (let i = 0; i < motion.ch.length; i++) {
      influences[i] = live * channelValue(motion.ch[i] ?? '', phase, amount, time, flap);
    }
  }
  const { position, rotation } = mesh;
  const bob = motion.bob * size * live;
  const lean = motion.lean ?? 0.12;
  switch (motion.kind) {
    case 'walk':
      position.y += bob * Math.abs(Math.cos(phase)) * amount;
      rotation.x = (motion.roll ?? 0.04) * Math.sin(phase) * amount;
      rotation.z = (motion.pitch ?? 0.02) * Math.sin(2 * phase) * amount;
      break;
    case 'hop':
      hop(mesh, phase, amount, bob);
      break;
    case 'hover':
    case 'fly':
      position.y +=
        bob * (motion.kind === 'fly' ? 0.5 * Math.sin(time * TAU * (motion.flapHz ?? 0) - 0.8) : Math.sin(1.3 * time));
      rotation.x = lean * 0.33 * Math.sin(0.9 * time) * live;
      rotation.z = -lean * amount;
      break;
    case 'swim':
      position.y += bob * Math.sin(1.1 * time);
      rotation.x = 0.03 * Math.sin(phase);
      rotation.z = 0;
  }
}
