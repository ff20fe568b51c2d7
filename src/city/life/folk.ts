import { routePath } from '../../core/formulas/cityrules';
import { finishRoute } from '../../game/land/routing';
import type { Crowd, Pose } from './crowd';
import type { VillagerLook } from './villagerlooks';

/** One of the townsfolk: how he stands, sits and walks. */

export type ActKind = 'sit' | 'chat' | 'look' | 'sweep' | 'water' | 'dance';

/** People who talk with each other, on a bench or standing. */
export interface Talk {
  readonly x: number;
  readonly z: number;
  /** Angle of the line on which the first two stand. */
  readonly dir: number;
  readonly bench: boolean;
  readonly m: Person[];
  /** Who speaks, by his place in the group, and for how long he is left the word. */
  sp: number;
  sw: number;
  age: number;
}

export interface Seat {
  readonly x: number;
  readonly z: number;
  readonly yaw: number;
  readonly side: -1 | 1;
  readonly talk: Talk;
  who: Person | null;
}

/** Something that one does at a spot: he goes there, takes up the pose, does it, and leaves it again. */
export interface Act {
  readonly k: ActKind;
  ph: 'go' | 'in' | 'do' | 'out';
  t: number;
  /** From standing (0) to the act's pose (1). */
  b: number;
  /** Where he does it, and where he stood before he took up the pose. */
  x: number;
  z: number;
  yaw: number;
  ax: number;
  az: number;
  ay: number;
  turn: number;
  /** From listening (0) to speaking (1). */
  say: number;
  /** Seconds without anybody to talk to. */
  alone: number;
  /** The way that a sweeper works along. */
  dx: number;
  dz: number;
  seat?: Seat;
  talk?: Talk;
  slot: number;
}

export interface Person {
  readonly look: VillagerLook;
  readonly size: number;
  readonly speed: number;
  /** How far the arms are raised while walking. */
  readonly carry: number;
  readonly phase: number;
  readonly job?: 'sweep' | 'water';
  /** Numbers in the crowd; -1 until he first steps out. */
  body: number;
  tool: number;
  x: number;
  z: number;
  yaw: number;
  path: number[];
  /** Place in the path of the next point to reach. */
  next: number;
  wait: number;
  home: boolean;
  gait: number;
  act: Act | null;
}

const STRIDE = 0.26;
/** Height of a bench's seat, and of the hips of somebody of size 1. */
const SEAT_Y = 0.21;
const HIP_Y = 0.42;

const pose: Pose = { step: 0, leftLeg: 0, rightLeg: 0, sit: 0, leftArm: 0, rightArm: 0 };

/** It runs for everybody in every frame: with a record in place of its many values all of them cost four times as much. */
export function setPose(
  crowd: Crowd,
  who: Person,
  sit: number,
  leftArm: number,
  rightArm: number,
  step = 0,
  roll = 0,
  pitch = 0,
  yaw = who.yaw,
): void {
  pose.step = step;
  pose.leftLeg = pose.rightLeg = 0;
  pose.sit = sit;
  pose.leftArm = leftArm;
  pose.rightArm = rightArm;
  crowd.pose(who.body, pose);
  who.yaw = yaw;
  crowd.place(who.body, who.x, sit * (SEAT_Y - HIP_Y * who.size), who.z, yaw, who.size, roll, pitch);
}

/** How a tool is held between tasks: the broom's tilt, and none for the can. */
const REST_TILT = { sweep: 1, water: 0 } as const;
const GRIP = { sweep: [0.19, 0.6, 0.1], water: [0.17, 0.59, 0.25] } as const;

export function holdTool(crowd: Crowd, who: Person, pitch?: number, roll = 0): void {
  if (!who.job) return;
  const [x, y, z] = GRIP[who.job];
  crowd.hold(who.tool, who.body, x, y, z, roll, pitch ?? REST_TILT[who.job]);
}

export function stand(crowd: Crowd, who: Person): void {
  who.gait = 0;
  setPose(crowd, who, 0, who.carry, who.carry);
  holdTool(crowd, who);
}

// Walking

/** Along the roads, and around what stands between. */
export function sendTo(who: Person, x: number, z: number): void {
  who.path = finishRoute(who.x, who.z, routePath(who.x, who.z, x, z));
  who.next = 0;
}

export const isWalking = (who: Person): boolean => who.next < who.path.length;

/** Whether he still had a way to go. */
export function walk(crowd: Crowd, who: Person, dt: number): boolean {
  if (!isWalking(who)) return false;
  let left = who.speed * dt;
  while (left > 0 && isWalking(who)) {
    const dx = (who.path[who.next] as number) - who.x;
    const dz = (who.path[who.next + 1] as number) - who.z;
    const far = Math.sqrt(dx * dx + dz * dz);
    const part = far > left ? left / far : 1;
    who.x += dx * part;
    who.z += dz * part;
    if (far > 0.01) who.yaw = Math.atan2(-dz, dx);
    if (part === 1) who.next += 2;
    left -= far;
  }
  who.gait += (who.speed * dt * Math.PI) / (STRIDE * who.size);
  const swing = Math.sin(who.gait);
  const lift = Math.cos(who.gait);
  pose.step = swing;
  pose.leftLeg = Math.max(0, lift);
  pose.rightLeg = Math.max(0, -lift);
  pose.sit = 0;
  pose.leftArm = pose.rightArm = who.carry;
  crowd.pose(who.body, pose);
  const bob = 0.035 * who.size * Math.abs(lift);
  crowd.place(who.body, who.x, bob, who.z, who.yaw, who.size, 0.06 * swing, -0.06);
  holdTool(crowd, who);
  return true;
}

// Acts

/** Sends him off to do something at a spot; `from` is where he takes up its pose, when that isn't the spot itself. */
export function begin(
  who: Person,
  k: ActKind,
  spot: Pick<Act, 'x' | 'z' | 'yaw'>,
  seconds: number,
  from: Pick<Act, 'x' | 'z'> = spot,
): Act {
  sendTo(who, from.x, from.z);
  const still = { turn: 0, say: 0, alone: 0, dx: 0, dz: 0, slot: -1 };
  const act: Act = { k, ph: 'go', t: seconds, b: 0, ...spot, ax: from.x, az: from.z, ay: spot.yaw, ...still };
  who.act = act;
  return act;
}
