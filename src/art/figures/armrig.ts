import { BufferAttribute, type BufferGeometry, Euler, type Mesh, Quaternion, Vector3 } from 'three';
import { clamp, smooth, smoothstep } from '../../core/math';
import type { ShaderPatch } from '../drawing/variants';
import { EGG_HAND, OFF_HAND, WEAPON_HAND } from '../models/heroes/parts';
import { SWING_REST, type SwingPose } from '../models/heroes/poses';
import { bodyRadiusAt } from '../models/heroes/surfaces';
import type { Point3 } from '../models/kit';

/**
 * A hero's weapon is a mesh of its own: this makes his arm go with it. The arm of a human or a ghost turns about the
 * shoulder and stretches; the loose hand of a round body is moved as it is.
 */

interface ArmRow {
  /** What the grip turns about: the shoulder, or the middle of a round body. */
  readonly sh: Point3;
  /** The hand and the weapon's grip at rest. */
  readonly hand: Point3;
  readonly root: Point3;
  /** The arm turns about the shoulder; otherwise the hand moves as a block. */
  readonly rot?: boolean;
  /** How strongly the other hand goes with the weapon, and that arm's shoulder and hand. */
  readonly lk?: number;
  readonly lsh?: Point3;
  readonly lhand?: Point3;
  /** The weapon arm lies beyond this z; nearer is what the other arm carries before the body. */
  readonly from?: number;
}

const LEFT = { lsh: [0, 0.98, -0.31], lhand: OFF_HAND } as const;
const human = (sh: Point3, row: Partial<ArmRow> = {}): ArmRow => ({
  sh,
  hand: WEAPON_HAND,
  root: WEAPON_HAND,
  rot: true,
  ...row,
});
const EGG_GRIP: Point3 = [WEAPON_HAND[0], EGG_HAND[1], WEAPON_HAND[2]];
const egg = (lk = 0, hand: Point3 = EGG_HAND): ArmRow => ({ sh: [0, 0.6, 0], hand, root: EGG_GRIP, lk });

const ARM_RIGS: Readonly<Record<string, ArmRow>> = {
  warrior: human([0, 0.98, 0.4]),
  tank: human([0, 0.98, 0.44], { from: 0.25 }),
  rogue: human([0, 0.98, 0.31], { lk: 0.5, ...LEFT }),
  engineer: human([0, 1, 0.31], { lk: 0.5, ...LEFT }),
  ranger: human([0, 0.98, 0.31], { lk: 0.6, ...LEFT }),
  mage: human([0, 1, 0.31], { lk: 0.4, ...LEFT }),
  medic: human([0, 1, 0.31], { lk: 0.4, ...LEFT }),
  gambler: human([0, 1, 0.31]),
  ghost: human([0.1, 0.95, 0.4]),
  wisp: human([0.1, 0.92, 0.38]),
  berserker: egg(0.5),
  farmer: egg(0.4),
  pirate: egg(0.3),
  streamer: egg(),
  priest: egg(),
  shaman: egg(0, [0.34, 0.6, 0.53]),
};

export const ARM_RIG_CLASSES: ReadonlySet<string> = new Set(Object.keys(ARM_RIGS));

interface ArmRig extends ArmRow {
  readonly shoulder: Vector3;
  readonly gripAtRest: Vector3;
  readonly handAtRest: Vector3;
  /** From shoulder to grip at rest. */
  readonly way: Vector3;
  readonly restLength: number;
  /** How far the hand stays off the round body; below 0 for narrower ones. */
  readonly out: number;
  /** From grip to hand, as it is and in the resting weapon's own frame. */
  readonly toHand: Vector3;
  readonly toHandInWeapon: Vector3;
  readonly n: number;
}

const REST = new Quaternion().setFromEuler(new Euler(0, SWING_REST.yaw, SWING_REST.roll));
const REST_BACK = REST.clone().invert();
const TURNING = 9;
const MOVING = 3;
const rigs = new Map<string, ArmRig>();

function armRigOf(cls: string): ArmRig | undefined {
  const known = rigs.get(cls);
  const row = ARM_RIGS[cls];
  if (known || !row) return known;
  const [shoulder, handAtRest, gripAtRest] = [row.sh, row.hand, row.root].map((point) => new Vector3(...point)) as [
    Vector3,
    Vector3,
    Vector3,
  ];
  const way = gripAtRest.clone().sub(shoulder);
  const restLength = way.length();
  const toHand = handAtRest.clone().sub(gripAtRest);
  const rig: ArmRig = {
    ...row,
    shoulder,
    gripAtRest,
    handAtRest,
    way: way.divideScalar(restLength),
    restLength,
    out: Math.min(0.05, Math.hypot(handAtRest.x, handAtRest.z) - bodyRadiusAt(handAtRest.y) - 0.001),
    toHand,
    toHandInWeapon: toHand.clone().applyQuaternion(REST_BACK),
    n: (row.rot ? TURNING : MOVING) + (row.lk ? MOVING : 0),
  };
  rigs.set(cls, rig);
  return rig;
}

// The channels that a geometry gets

const patches = new Map<number, ShaderPatch>();

/** Light on a turned arm falls on its turned faces. */
function armNormalPatch(first: number): ShaderPatch {
  const known = patches.get(first);
  if (known) return known;
  const weight = (i: number): string => `morphTargetInfluences[ ${first + i} ]`;
  const turn = `#include <morphnormal_vertex>
#if defined( USE_MORPHTARGETS ) && ! defined( USE_INSTANCING_MORPH )
  {
    vec3 a0 = vec3( 1.0 + ${weight(0)}, ${weight(3)}, ${weight(6)} );
    vec3 a1 = vec3( ${weight(1)}, 1.0 + ${weight(4)}, ${weight(7)} );
    vec3 a2 = vec3( ${weight(2)}, ${weight(5)}, 1.0 + ${weight(8)} );
    mat3 turned = mat3( cross( a1, a2 ), cross( a2, a0 ), cross( a0, a1 ) );
    objectNormal = mix( objectNormal, turned * objectNormal, armRot );
  }
#endif`;
  const patch: ShaderPatch = {
    key: `arm-normal-${first}`,
    fn: (shader) => {
      shader.vertexShader = shader.vertexShader
        .replace('#include <common>', 'attribute float armRot;\n#include <common>')
        .replace('#include <morphnormal_vertex>', turn);
    },
  };
  patches.set(first, patch);
  return patch;
}

/** How far a vertex of the other arm goes with its hand. */
function followWeight({ lsh, lhand }: ArmRow, x: number, y: number, z: number): number {
  if (!lsh || !lhand || Math.hypot(x - lhand[0], y - lhand[1], z - lhand[2]) < 0.12) return 1;
  const [ax, ay, az] = [lhand[0] - lsh[0], lhand[1] - lsh[1], lhand[2] - lsh[2]];
  const along = (x - lsh[0]) * ax + (y - lsh[1]) * ay + (z - lsh[2]) * az;
  return clamp(along / (ax * ax + ay * ay + az * az), 0, 1);
}

/** Gives a hero's body the morphs that `poseSwingArm` and `poseAttackArm` drive; false when there is nothing to move. */
export function addArmMorphs(geometry: BufferGeometry, cls: string): boolean {
  const { mc } = geometry.userData;
  const targets = geometry.morphAttributes.position;
  const rig = armRigOf(cls);
  const tuck = targets?.[mc?.tuck];
  if (!targets || !tuck || !rig || mc.arm !== undefined) return false;
  const position = geometry.getAttribute('position');
  const { rot, lk, from = 0, shoulder } = rig;
  const channels = Array.from({ length: rig.n }, () => new Float32Array(position.count * 3));
  const turned = new Float32Array(position.count);
  let found = false;
  for (let i = 0; i < position.count; i++) {
    if (Math.abs(tuck.getX(i)) + Math.abs(tuck.getY(i)) + Math.abs(tuck.getZ(i)) < 1e-6) continue;
    const [x, y, z] = [position.getX(i), position.getY(i), position.getZ(i)];
    const own = z > from;
    if (!own && !lk) continue;
    found ||= own;
    if (own && rot) {
      turned[i] = 1;
      const away = [x - shoulder.x, y - shoulder.y, z - shoulder.z];
      channels.slice(0, TURNING).forEach((channel, k) => {
        channel[i * 3 + Math.floor(k / 3)] = away[k % 3] ?? 0;
      });
    } else {
      const weight = own ? 1 : followWeight(rig, x, y, z);
      const first = own ? 0 : rig.n - MOVING;
      for (let axis = 0; axis < MOVING; axis++) (channels[first + axis] as Float32Array)[i * 3 + axis] = weight;
    }
  }
  if (!found && !lk) return false;
  Object.assign(mc, { arm: targets.length, armN: rig.n, rig });
  targets.push(...channels.map((channel) => new BufferAttribute(channel, 3)));
  if (rot && found) {
    geometry.setAttribute('armRot', new BufferAttribute(turned, 1));
    geometry.userData.patch = armNormalPatch(mc.arm);
  }
  return true;
}

// Poses; they run for every hero in every frame and allocate nothing

interface ArmReach {
  /** The longest way from shoulder to grip. */
  readonly reach: number;
}
const ARM: ArmReach = { reach: 0.62 };
export const STAB_ARM: ArmReach = { reach: 0.8 };

/** A turn of the weapon that stretches the arm fully. */
const FULL_TURN = 1.8;
const REACH_GAIN = 0.14;
const LIFT_GAIN = 0.3;
const BASE_SHARE = 0.2;
const BLOCK_SHARE = 0.5;

const still = new Quaternion();
const swung = new Quaternion();
const held = new Quaternion();
const arm = new Quaternion();
const angles = new Euler();
const grip = new Vector3();
const hand = new Vector3();
const way = new Vector3();

interface Rigged {
  readonly rig: ArmRig;
  readonly first: number;
  readonly w: number[];
}

const found: { -readonly [K in keyof Rigged]: Rigged[K] | null } = { rig: null, first: 0, w: null };

function riggedOf(mesh: Mesh): Rigged | null {
  const { mc } = mesh.geometry.userData;
  if (!mesh.morphTargetInfluences || !mc?.rig) return null;
  found.rig = mc.rig;
  found.first = mc.arm;
  found.w = mesh.morphTargetInfluences;
  return found as Rigged;
}

/** Whether the weapon arm of this body can go with its weapon. */
export const armFollows = (mesh: Mesh): boolean => riggedOf(mesh) !== null;

/** Influences that don't show cost time all the same. */
const clean = (v: number): number => (Math.abs(v) < 1e-4 ? 0 : v);

/** Keeps a point outside of the body, round as it is. */
function pushOut(point: Vector3, margin: number): void {
  const r = Math.hypot(point.x, point.z);
  const least = bodyRadiusAt(point.y) + margin;
  if (r >= least || r < 1e-4) return;
  point.x *= least / r;
  point.z *= least / r;
}

function follow({ rig, first, w }: Rigged, x: number, y: number, z: number): void {
  if (!rig.lk) return;
  const at = first + rig.n - MOVING;
  w[at] = clean(x);
  w[at + 1] = clean(y);
  w[at + 2] = clean(z);
}

/** Turns and stretches the arm so that its hand comes to the grip. */
function turnArm({ rig, first, w }: Rigged, to: Vector3, { reach }: ArmReach): void {
  const { shoulder, restLength, out, way: d0 } = rig;
  way.subVectors(to, shoulder);
  const length = way.length();
  if (length > reach) to.copy(shoulder).addScaledVector(way, reach / length);
  pushOut(to, out);
  way.subVectors(to, shoulder);
  const stretch = way.length() / restLength;
  arm.setFromUnitVectors(d0, way.normalize());
  // Columns of the turn after a stretch along the resting arm.
  for (let b = 0; b < 3; b++) {
    const along = (stretch - 1) * d0.getComponent(b);
    hand.set(b === 0 ? 1 : 0, b === 1 ? 1 : 0, b === 2 ? 1 : 0).addScaledVector(d0, along);
    hand.applyQuaternion(arm);
    for (let a = 0; a < 3; a++) w[first + 3 * a + b] = clean(hand.getComponent(a) - (a === b ? 1 : 0));
  }
}

/** Moves the loose hand with the weapon; `hand` is where it would be. */
function moveHand({ rig, first, w }: Rigged, mesh: Mesh, to: Vector3): void {
  const { x, z } = hand;
  pushOut(hand, rig.out);
  to.x += hand.x - x;
  to.z += hand.z - z;
  w[first] = clean((hand.x - rig.handAtRest.x) / mesh.scale.x);
  w[first + 1] = clean((hand.y - rig.handAtRest.y) / mesh.scale.y);
  w[first + 2] = clean((hand.z - rig.handAtRest.z) / mesh.scale.z);
}

/** Brings weapon and arm to where a melee swing has them. */
export function poseSwingArm(mesh: Mesh, weapon: Mesh, pose: Readonly<SwingPose>, reach: ArmReach = ARM): void {
  const rigged = riggedOf(mesh);
  if (!rigged) return;
  const { rig, first, w } = rigged;
  const { shoulder, gripAtRest, restLength, lk = 0 } = rig;
  held.setFromEuler(angles.set(0, pose.yaw, pose.roll));
  swung.multiplyQuaternions(held, REST_BACK);
  const turn = Math.min(1, (2 * Math.acos(Math.min(1, Math.abs(swung.w)))) / FULL_TURN);
  const raised = pose.roll - SWING_REST.roll;
  const share = rig.rot ? BASE_SHARE + 0.8 * smoothstep(-0.25, 0.25, raised) : BLOCK_SHARE;
  arm.slerpQuaternions(still, swung, share);
  grip
    .copy(rig.way)
    .applyQuaternion(arm)
    .multiplyScalar(restLength + REACH_GAIN * turn)
    .add(shoulder);
  grip.x += pose.off;
  if (rig.rot) {
    turnArm(rigged, grip, reach);
    follow(rigged, -lk * (grip.x - gripAtRest.x), lk * (grip.y - gripAtRest.y), 0);
  } else {
    grip.y += LIFT_GAIN * Math.max(0, raised);
    hand.copy(rig.toHandInWeapon).applyQuaternion(held).add(grip);
    moveHand(rigged, mesh, grip);
    follow(rigged, -lk * (w[first] ?? 0), lk * (w[first + 1] ?? 0), 0);
  }
  weapon.position.copy(grip);
}

interface AimRow {
  /** How far the grip moves while he aims, and when the shot leaves. */
  readonly up: Point3;
  readonly kick: Point3;
  /** The other hand: shares of the grip's way, and how far it reaches across. */
  readonly left: Point3;
}

/** Two-handed guns, other things that shoot, and everything that casts. */
const ARM_AIM_ROWS: readonly [AimRow, AimRow, AimRow] = [
  { up: [0.12, 0.2, -0.14], kick: [-0.1, 0.04, 0], left: [1.2, 0.9, 0.3] },
  { up: [0.16, 0.24, -0.06], kick: [-0.08, 0.06, 0], left: [-0.3, 0.2, 0] },
  { up: [0.1, 0.24, 0], kick: [0.14, 0.06, 0], left: [0.5, 0.5, 0] },
];
const TWO_HANDED: readonly string[] = ['crossbow', 'blunderbuss'];

/** Brings weapon and arm up to aim, and jolts them when the shot leaves. */
export function poseAttackArm(
  mesh: Mesh,
  weapon: Mesh,
  weaponId: string,
  attack: string,
  aim: number,
  kick: number,
): void {
  const rigged = riggedOf(mesh);
  if (!rigged) return;
  const { rig } = rigged;
  const { gripAtRest } = rig;
  const { up, kick: jolt, left } = ARM_AIM_ROWS[attack !== 'ranged' ? 2 : TWO_HANDED.includes(weaponId) ? 0 : 1];
  const e = smooth(aim);
  grip.set(
    gripAtRest.x + up[0] * e + jolt[0] * kick,
    gripAtRest.y + up[1] * e + jolt[1] * kick,
    gripAtRest.z + up[2] * e + jolt[2] * kick,
  );
  if (rig.rot) turnArm(rigged, grip, ARM);
  else {
    hand.copy(rig.toHand).applyQuaternion(weapon.quaternion).add(grip);
    moveHand(rigged, mesh, grip);
  }
  weapon.position.copy(grip);
  follow(rigged, (grip.x - gripAtRest.x) * left[0], (grip.y - gripAtRest.y) * left[1], left[2] * e);
}
