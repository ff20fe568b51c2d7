import { BufferAttribute, type BufferGeometry, Float32BufferAttribute } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import { joinParts, type Point3 } from '../kit';
import type { MotionBone, MotionRecord } from '../motion';
import { unitVec } from '../points';
import { weld } from '../weld';

/** Gives a boss its bones, which clips turn, and its channels, which walking and breathing move. */

/** What a channel does to a point of the resting model when it is fully on. */
export interface Channel {
  readonly ch: string;
  readonly d: (x: number, y: number, z: number) => Point3;
  /** How far a foot swings to the front and to the back. */
  readonly reach?: number;
}

type GaitSide = 'A' | 'B';

interface RigBone extends MotionBone {
  /** Within this distance the joint blends into its parent. */
  readonly soft: number;
}

type Gait = Omit<MotionRecord, 'ch' | 's' | 'bones' | 'cycle' | 'bob'> & Partial<Pick<MotionRecord, 'cycle' | 'bob'>>;

/** The bone that the ground carries. */
export const ROOT = 0;
/** Parts that no channel moves. */
export const STILL = -1;

// Channels

/** Turns about an axis through a pivot by `amount` radians. */
export function turnChannel(
  ch: string,
  [px, py, pz]: Point3,
  axis: Point3,
  amount: number,
  weight?: (x: number, y: number, z: number) => number,
): Channel {
  const [ax, ay, az] = unitVec(axis);
  const d = (x: number, y: number, z: number): Point3 => {
    const k = amount * (weight ? weight(x, y, z) : 1);
    const [vx, vy, vz] = [x - px, y - py, z - pz];
    return [(ay * vz - az * vy) * k, (az * vx - ax * vz) * k, (ax * vy - ay * vx) * k];
  };
  return { ch, d };
}

const ACROSS: Point3 = [0, 0, 1];

export function legChannels(hip: Point3, ground: number, side: GaitSide, swing = 0.32, lift = 0.12): Channel[] {
  const length = Math.max(0.05, hip[1] - ground);
  const up = (_x: number, y: number): Point3 => {
    const w = clamp((hip[1] - y) / length, 0, 1) ** 1.5;
    return [-0.35 * lift * w * w, lift * w, 0];
  };
  return [
    { ...turnChannel('step', hip, ACROSS, side === 'A' ? swing : -swing), reach: swing * length },
    { ch: `lift${side}`, d: up },
  ];
}

/** A leg whose foot stands `reach` to the side: it swings about the upright axis. */
export function splayedLegChannels(
  hip: Point3,
  side: number,
  gait: GaitSide,
  swing: number,
  lift: number,
  reach: number,
): Channel[] {
  const out = (z: number): number => clamp(Math.abs(z - hip[2]) / reach, 0, 1);
  const amount = swing * side * (gait === 'A' ? 1 : -1);
  return [
    { ...turnChannel('step', hip, [0, 1, 0], amount, (_x, _y, z) => out(z)), reach: swing * reach },
    { ch: `lift${gait}`, d: (_x, _y, z) => [0, lift * out(z) ** 1.5, 0] },
  ];
}

/** Arms swing against the leg of their side. */
export const armSwing = (shoulder: Point3, side: GaitSide, swing = 0.18): Channel[] => [
  turnChannel('step', shoulder, ACROSS, side === 'A' ? -swing : swing),
];

export const flapChannel = (root: Point3, side: number, amount = 0.45, reach = 1.5): Channel[] => [
  turnChannel(
    'flap',
    root,
    [1, 0, 0],
    -amount * side,
    (_x, _y, z) => 0.75 + 0.25 * clamp(Math.abs(z - root[2]) / reach, 0, 1),
  ),
];

export function swayChannel(pivot: Point3, axis: Point3, amount: number, reach: number, ch = 'sway'): Channel[] {
  const [px, py, pz] = pivot;
  const far = (x: number, y: number, z: number): number =>
    clamp(Math.hypot(x - px, y - py, z - pz) / reach, 0, 1) ** 1.3;
  return [turnChannel(ch, pivot, axis, amount, far)];
}

/** A wave that runs from head to tail. */
export function waveChannels(
  frequency: number,
  amplitude: number,
  weight: (x: number, y: number, z: number) => number = () => 1,
): Channel[] {
  return [
    { ch: 'wave0', d: (x, y, z) => [0, 0, amplitude * weight(x, y, z) * Math.sin(frequency * x)] },
    { ch: 'wave1', d: (x, y, z) => [0, 0, amplitude * weight(x, y, z) * Math.cos(frequency * x)] },
  ];
}

/** Cloth between the still height `y0` and the free one `y1`. */
export function hemChannels(y0: number, y1: number, amplitude: number, frequency = 5): Channel[] {
  const free = (y: number): number => amplitude * smoothstep(y0, y1, y);
  return [
    { ch: 'hem0', d: (_x, y) => [-free(y), 0.25 * free(y), 0] },
    { ch: 'hem1', d: (x, y) => [0, 0, 0.6 * free(y) * Math.sin(frequency * x + 1.3)] },
    { ch: 'hem2', d: (_x, y, z) => [0.6 * free(y) * Math.sin(frequency * z), 0, 0] },
  ];
}

export const riseChannel = (height: number): Channel => ({ ch: 'rise', d: () => [0, height, 0] });

// The rig

const mark = (part: BufferGeometry, name: string, value: number): void => {
  const count = part.getAttribute('position').count;
  part.setAttribute(name, new BufferAttribute(new Float32Array(count).fill(value), 1));
};

/** Bones and channels for a list of parts that its owner goes on filling. */
export class RigBuilder {
  private readonly limbs: (readonly Channel[])[] = [];
  private readonly bones: RigBone[] = [];

  constructor(private readonly parts: BufferGeometry[]) {}

  /** The new bone's number; 0 is the root. */
  bone(name: string, at: Point3, parent = ROOT, soft = 0): number {
    return this.bones.push({ name, at, parent, soft });
  }

  /** What `build` adds hangs on a bone, unless it got one within. */
  on(bone: number, build: () => void): void {
    const first = this.parts.length;
    build();
    this.onSince(first, bone);
  }

  onSince(first: number, bone: number): void {
    for (const { userData } of this.parts.slice(first)) userData.bone ??= bone;
  }

  /** Whatever has no bone yet and isn't still. */
  rest(bone: number): void {
    for (const { userData } of this.parts) if (userData.rig !== STILL) userData.bone ??= bone;
  }

  /** What `build` adds moves by these channels instead of the body's. */
  limb(channels: readonly Channel[], build: () => void): number {
    const limb = this.limbs.push(channels);
    this.add(limb, build);
    return limb;
  }

  add(limb: number, build: () => void): void {
    const first = this.parts.length;
    build();
    tagRig(this.parts, first, limb);
  }

  since(first: number, channels: readonly Channel[]): number {
    const limb = this.limbs.push(channels);
    tagRig(this.parts, first, limb);
    return limb;
  }

  merge(gait: Gait, body: readonly Channel[] = [], scale = 1): BufferGeometry {
    return mergeRig(this.parts, this.limbs, gait, body, scale, this.bones);
  }
}

export function tagRig(parts: readonly BufferGeometry[], first: number, limb: number): void {
  for (const { userData } of parts.slice(first)) userData.rig = limb;
}

function skin(geometry: BufferGeometry, bones: readonly RigBone[]): void {
  const at = geometry.getAttribute('position');
  const own = geometry.getAttribute('bone');
  const index = new Uint16Array(4 * at.count);
  const weight = new Float32Array(4 * at.count);
  for (let i = 0; i < at.count; i++) {
    const number = own.getX(i);
    const bone = bones[number - 1];
    index[4 * i] = number;
    weight[4 * i] = 1;
    if (!bone?.soft) continue;
    const [x, y, z] = bone.at;
    const far = Math.hypot(at.getX(i) - x, at.getY(i) - y, at.getZ(i) - z);
    const w = 0.5 + 0.5 * smoothstep(0, bone.soft, far);
    weight[4 * i] = w;
    if (w === 1) continue;
    index[4 * i + 1] = bone.parent;
    weight[4 * i + 1] = 1 - w;
  }
  geometry.deleteAttribute('bone');
  geometry.setAttribute('skinIndex', new BufferAttribute(index, 4));
  geometry.setAttribute('skinWeight', new BufferAttribute(weight, 4));
}

/** One morph target for each channel; answers their names in order. */
function morph(geometry: BufferGeometry, limbs: readonly (readonly Channel[])[], body: readonly Channel[], s: number) {
  const names = [...new Set([...limbs.flat(), ...body].map(({ ch }) => ch))];
  const at = geometry.getAttribute('position');
  const limb = geometry.getAttribute('rig');
  const targets = names.map(() => new Float32Array(3 * at.count));
  const order = new Map(names.map((name, i) => [name, targets[i] as Float32Array]));
  for (let i = 0; i < at.count; i++) {
    const number = limb.getX(i);
    const channels = number === STILL ? [] : number === 0 ? body : (limbs[number - 1] ?? []);
    for (const { ch, d } of channels) {
      const target = order.get(ch) as Float32Array;
      const moved = d(at.getX(i), at.getY(i), at.getZ(i));
      for (let k = 0; k < 3; k++) target[3 * i + k] = (target[3 * i + k] ?? 0) + s * (moved[k] ?? 0);
    }
  }
  geometry.deleteAttribute('rig');
  if (names.length > 0) {
    geometry.morphAttributes.position = targets.map((target) => new Float32BufferAttribute(target, 3));
    geometry.morphTargetsRelative = true;
  }
  return names;
}

function mergeRig(
  parts: readonly BufferGeometry[],
  limbs: readonly (readonly Channel[])[],
  gait: Gait,
  body: readonly Channel[],
  scale: number,
  bones: readonly RigBone[],
): BufferGeometry {
  for (const part of parts) {
    mark(part, 'rig', part.userData.rig ?? 0);
    if (bones.length > 0) mark(part, 'bone', part.userData.bone ?? ROOT);
  }
  const geometry = weld(joinParts(parts));
  if (bones.length > 0) skin(geometry, bones);
  const ch = morph(geometry, limbs, body, scale);
  if (scale !== 1) geometry.scale(scale, scale, scale);

  const stride = Math.max(0, ...limbs.flat().map(({ reach = 0 }) => reach));
  const cycle = gait.cycle ?? (gait.kind === 'walk' ? Math.max(0.4, 4 * stride) : 1);
  const motion: MotionRecord = {
    ...gait,
    cycle: cycle * scale,
    bob: (gait.bob ?? 0) * scale,
    ch,
    s: scale,
    bones: bones.map(({ name, parent, at: [x, y, z] }) => ({ name, parent, at: [x * scale, y * scale, z * scale] })),
  };
  geometry.userData.motion = motion;
  geometry.computeBoundingSphere();
  return geometry;
}
