import { type BufferGeometry, Group, type Material, Matrix4, Mesh, MeshBasicMaterial, Vector3 } from 'three';
import { CLASS_BY_ID } from '../../../core/tables/classes';
import { mechKindOf } from '../../../game/heroes/mechstate';
import { atOnce } from '../../../settings/slices';
import { joinParts, type Point3 } from '../../models/kit';
import type { MechKind } from '../../models/mech/colors';
import {
  disposeMechRig,
  forgeRigParts,
  MECH_HIP_HEIGHT,
  MECH_TORSO_LIFT,
  MechUnitModel,
  mechScale,
  mechSeatLift,
  mechShoulderPoint,
  type Pair,
} from '../../models/mech/rig';
import { MECH_SEAT_X } from '../../models/mech/torso';

/** A war machine for battles: one mesh while it stands or walks, and joints only while an arm is at work. */

/** The left arm, the right one, or both together. */
export type MechArm = 0 | 1 | 2;

/** Arms that ever move, by kind. */
const WORKING_ARMS: Readonly<Record<MechKind, readonly MechArm[]>> = {
  brawler: [0, 1],
  gunner: [2],
  flamer: [1],
  medic: [1],
};

export const armWorks = (kind: MechKind, arm: MechArm): boolean => WORKING_ARMS[kind].includes(arm);
/** Alone or with the other. */
export const armMoves = (kind: MechKind, arm: 0 | 1): boolean => armWorks(kind, arm) || armWorks(kind, 2);

const BOTH = [0, 1] as const;

export interface MechShapes {
  readonly full: BufferGeometry;
  /** Pelvis and legs. */
  readonly lower: BufferGeometry;
  /** The torso with the arm that rests, by the arm that works. */
  readonly upper: readonly (BufferGeometry | null)[];
  /** A brawler's arms bend; all others are stiff. */
  readonly up: Pair<BufferGeometry | null>;
  readonly fo: Pair<BufferGeometry | null>;
  readonly arm: Pair<BufferGeometry | null>;
}

interface MechStatueParts extends MechShapes {
  /** Height of the torso over the feet. */
  readonly P: number;
  /** Shoulders from the torso, forearms below them, muzzles from the forearm and from the feet. */
  readonly S: Pair<Point3>;
  readonly F: number;
  readonly tip: Pair<Point3>;
  readonly muz: Pair<Point3>;
}

const baked = new Map<string, MechStatueParts>();

function* bakeMechStatue(kind: MechKind, tier: number): Generator<void, MechStatueParts> {
  yield* forgeRigParts(kind, tier);
  yield;
  const plain = new MeshBasicMaterial();
  const rig = MechUnitModel(kind, tier, plain, plain, false);
  rig.root.updateMatrixWorld(true);
  const s = mechScale(tier);
  const arms = rig.arms as unknown as Pair<(typeof rig.arms)[number]>;
  const both = <T>(make: (arm: (typeof rig.arms)[number], i: 0 | 1) => T): Pair<T> => [
    make(arms[0], 0),
    make(arms[1], 1),
  ];
  const inside = (group: Group): Set<unknown> => {
    const found = new Set<unknown>();
    group.traverse((part) => found.add(part));
    return found;
  };
  const torso = inside(rig.torso);
  const shoulders = both(({ sh }) => inside(sh));
  const forearms = both(({ fore }) => inside(fore));
  /** What a test finds, as it lies in the frame of a joint. */
  const merge = (of: (mesh: Mesh) => boolean, frame?: Group): BufferGeometry => {
    const home = frame && new Matrix4().copy(frame.matrixWorld).invert();
    const parts = rig.meshes.filter(of).map((mesh) => {
      const shape = mesh.geometry.clone();
      if (!home) return shape.applyMatrix4(mesh.matrixWorld);
      return shape.applyMatrix4(new Matrix4().multiplyMatrices(home, mesh.matrixWorld)).scale(s, s, s);
    });
    const whole = joinParts(parts);
    for (const part of parts) part.dispose();
    return whole;
  };
  const bends = kind === 'brawler';
  yield;
  const full = merge(() => true);
  full.computeBoundingBox();
  yield;
  const lower = merge((mesh) => !torso.has(mesh));
  const upper: (BufferGeometry | null)[] = [];
  for (const arm of [0, 1, 2] as const) {
    yield;
    const gone = (mesh: Mesh): boolean => BOTH.some((i) => (arm === 2 || arm === i) && shoulders[i].has(mesh));
    upper.push(armWorks(kind, arm) ? merge((mesh) => torso.has(mesh) && !gone(mesh), rig.torso) : null);
  }
  yield;
  const at = (group: Group, frame: Group): Point3 =>
    frame.worldToLocal(group.getWorldPosition(new Vector3())).multiplyScalar(s).toArray() as Point3;
  const parts: MechStatueParts = {
    full,
    lower,
    upper,
    up: both(({ sh }, i) => (bends ? merge((mesh) => shoulders[i].has(mesh) && !forearms[i].has(mesh), sh) : null)),
    fo: both(({ fore }, i) => (bends ? merge((mesh) => forearms[i].has(mesh), fore) : null)),
    arm: both(({ sh }, i) => (!bends && armMoves(kind, i) ? merge((mesh) => shoulders[i].has(mesh), sh) : null)),
    P: (MECH_HIP_HEIGHT + MECH_TORSO_LIFT) * s,
    S: both(({ sh }) => at(sh, rig.torso)),
    F: -at(arms[0].fore, arms[0].sh)[1],
    tip: both(({ muzzle, fore }) => at(muzzle, fore)),
    muz: both(({ muzzle }) => muzzle.getWorldPosition(new Vector3()).toArray() as Point3),
  };
  disposeMechRig(rig);
  plain.dispose();
  return parts;
}

/** What the machine of a class is made of, built once, piece by piece: before its fight, it doesn't hold up a frame. */
export function* forgeMech(cls: string, tier: number): Generator<void, MechStatueParts> {
  const kind = mechKindOf(cls);
  const key = `${kind}:${tier}`;
  const parts = baked.get(key) ?? (yield* bakeMechStatue(kind, tier));
  baked.set(key, parts);
  return parts;
}

/** Whoever is done with a fight gives the shapes back; a machine that still stands keeps its own. */
export function forgetMechs(): void {
  for (const { full, lower, upper, up, fo, arm } of baked.values()) {
    for (const shape of [full, lower, ...upper, ...up, ...fo, ...arm]) shape?.dispose();
  }
  baked.clear();
}

export class MechStatue {
  /** Turns, leans and sinks with the torso; the rider sits in it. */
  readonly up = new Group();
  readonly sh: Pair<Group> = [new Group(), new Group()];
  readonly fo: Pair<Group> = [new Group(), new Group()];
  readonly tip: Pair<Vector3>;
  /** The arm that is at work, -1 while it is one mesh. */
  free: MechArm | -1 = -1;
  private readonly whole: Mesh;
  private readonly lower: Mesh;
  private readonly upper: Mesh;
  private readonly limbs: Pair<Mesh[]> = [[], []];

  constructor(
    body: Group,
    private parts: MechStatueParts,
    material: Material,
    shadow: boolean,
  ) {
    const mesh = (shape: BufferGeometry, parent: Group): Mesh => {
      const made = new Mesh(shape, material);
      made.castShadow = shadow;
      parent.add(made);
      return made;
    };
    const { up, sh, fo } = this;
    body.add(up);
    up.rotation.order = 'YXZ';
    up.position.y = parts.P;
    this.whole = mesh(parts.full, body);
    this.lower = mesh(parts.lower, body);
    this.upper = mesh(parts.upper.find((one) => one !== null) ?? parts.full, up);
    for (const i of BOTH) {
      sh[i].position.set(...parts.S[i]);
      fo[i].position.y = -parts.F;
      up.add(sh[i]);
      sh[i].add(fo[i]);
      const [above, below, stiff] = [parts.up[i], parts.fo[i], parts.arm[i]];
      if (above) this.limbs[i].push(mesh(above, sh[i]));
      if (below) this.limbs[i].push(mesh(below, fo[i]));
      if (stiff) this.limbs[i].push(mesh(stiff, sh[i]));
    }
    this.tip = [new Vector3(...parts.tip[0]), new Vector3(...parts.tip[1])];
    this.show();
  }

  get pivot(): number {
    return this.parts.P;
  }

  /** How far its arms' ends lie below the elbows, at scale 1. */
  get tips(): Pair<number> {
    return [this.tip[0].y / this.size, this.tip[1].y / this.size];
  }

  private get size(): number {
    return this.parts.P / (MECH_HIP_HEIGHT + MECH_TORSO_LIFT);
  }

  /** Puts other shapes of scale 1 on the same joints. */
  recast(shapes: MechShapes): void {
    const { parts, whole, lower, upper, limbs } = this;
    whole.geometry = shapes.full;
    lower.geometry = shapes.lower;
    for (const mesh of [whole, lower, upper, ...limbs[0], ...limbs[1]]) mesh.scale.setScalar(this.size);
    for (const i of BOTH) {
      const [first, second] = limbs[i];
      const [above, below, stiff] = [shapes.up[i], shapes.fo[i], shapes.arm[i]];
      if (first) first.geometry = (second ? above : stiff) ?? first.geometry;
      if (second) second.geometry = below ?? second.geometry;
    }
    this.parts = { ...parts, ...shapes };
    this.show();
  }

  set(arm: MechArm | -1): void {
    if (arm === this.free) return;
    this.free = arm;
    this.show();
  }

  private show(): void {
    const { free, parts, sh, fo, up } = this;
    const still = free === -1;
    this.whole.visible = still;
    this.lower.visible = this.upper.visible = !still;
    if (free !== -1) this.upper.geometry = parts.upper[free] ?? parts.upper.find((one) => one !== null) ?? parts.full;
    for (const i of BOTH) {
      for (const limb of this.limbs[i]) limb.visible = free === 2 || free === i;
      sh[i].rotation.set(0, 0, 0);
      fo[i].rotation.set(0, 0, 0);
    }
    up.rotation.set(0, 0, 0);
    up.position.y = parts.P;
  }

  /** Where an arm's muzzle is in the world. */
  tipWorld(arm: 0 | 1, out: Vector3): Vector3 {
    const fore = this.fo[arm];
    fore.updateWorldMatrix(true, false);
    return out.copy(this.tip[arm]).applyMatrix4(fore.matrixWorld);
  }
}

/** What a battle needs to know of a machine; it lies in the data of the figure's body. */
export interface MechRigRecord {
  readonly k: MechKind;
  /** Muzzles, and where rockets leave, in the frame of the body. */
  readonly muz: Pair<Point3>;
  readonly sh: Pair<Point3>;
  readonly vent: Point3;
  readonly art: MechStatue;
}

/** A hero in his machine: the group stands on the ground, the body turns. */
export function mechFighter(
  cls: string,
  tier: number,
  rider: Mesh,
  material: Material,
  shadow: boolean,
): { g: Group; body: Group } {
  const kind = mechKindOf(cls);
  const parts = atOnce(forgeMech(cls, tier));
  const s = mechScale(tier);
  const body = new Group();
  const art = new MechStatue(body, parts, material, shadow);
  rider.position.set(MECH_SEAT_X * s, mechSeatLift(CLASS_BY_ID[cls]?.body ?? 'human') * s, 0);
  art.up.add(rider);
  const launcher = (side: -1 | 1): Point3 => {
    const [x, y, z] = mechShoulderPoint(tier, side);
    return [x, y + 0.5 * s, z];
  };
  const vent: Point3 = [-0.86 * s, parts.P + 1.1 * s, -0.2 * s];
  const mech: MechRigRecord = { k: kind, muz: parts.muz, sh: [launcher(-1), launcher(1)], vent, art };
  const { min, max } = parts.full.boundingBox ?? { min: { z: -0.7 }, max: { z: 0.7 } };
  Object.assign(body.userData, { mech, barY: 3.7 * s, rad: Math.max(0.7, 0.9 * Math.max(-min.z, max.z)) });
  return { g: new Group().add(body), body };
}
