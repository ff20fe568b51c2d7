/*
 * Assembles a jointed machine from cached geometry and hands back the groups that a pose turns.
 * forgeRigParts makes the geometry of a kind and mark in steps and yields between them, so that a
 * caller can spread the work. MechUnitModel takes the finished set and hangs it on nested pivots:
 * torso and legs on the hips, arms, lid and wings on the torso. Geometry is shared between rigs,
 * while the groups and the flame materials belong to one rig, and disposeMechRig frees just those
 * materials.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  ConeGeometry,
  DoubleSide,
  Euler,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  OctahedronGeometry,
  Quaternion,
} from 'three';
import { atOnce } from '../../../settings/slices';
import { boxAt, drumAt } from '../buildings/kit/forms';
import { joinParts, type Point3, SIDES } from '../kit';
import { mechForearm, mechUpperArm } from './arms';
import { MECH_KIND_COLORS, type MechKind } from './colors';
import { type MechPaint, mechFoot, mechPelvis, mechShin, mechThigh } from './legs';
import { mechLid, mechTorso, SHOULDER_HEIGHT, SHOULDER_SPREAD } from './torso';
import { mechWing, WING_SPAN } from './wings';

/** A war machine put together from its parts on joints that can be posed. +x is forward, +z its right side. */

/** Straight legs rest on the ground. */
export const MECH_HIP_HEIGHT = 1.52;
export const MECH_TORSO_LIFT = 0.28;
const HIP_SPREAD = 0.5;
/**
 * With the 0.22 from ankle to sole, thigh and shin make 0.68 + 0.62 + 0.22 = 1.52, the hip height.
 * Changing one without the others lifts the feet off the ground or sinks them.
 */
const THIGH = 0.68;
const SHIN = 0.62;
const UPPER_ARM = 0.6;
/**
 * The lid's disc is centred 0.46 in front of its hinge, so from x -0.56 it closes over -0.1, the
 * middle of the hatch. The open angle is about 112 degrees.
 */
const LID = { x: -0.56, y: 1.12, open: 1.95 } as const;
const WING_MOUNT: Point3 = [-0.78, 0.92, 0.3];
const BOOT: Point3 = [0.05, -0.22, 0];

/**
 * Mark 1 gives 0.78 and mark 5 gives 1.02.
 */
export const mechScale = (mk: number): number => 0.72 + 0.06 * mk;

/** How much higher a pilot sits for his kind of body. */
export const mechSeatLift = (body: string): number => (body === 'egg' ? 0.62 : body === 'ghost' ? 0.7 : 0.5);

/**
 * Adds up the joint heights in model units and then scales them as the root is scaled: at mark 5,
 * 2.54 * 1.02 is about 2.59. It holds for a machine at rest, as no pose enters into it.
 */
export const mechShoulderPoint = (mk: number, side: number): Point3 => {
  const s = mechScale(mk);
  return [0, (MECH_HIP_HEIGHT + MECH_TORSO_LIFT + SHOULDER_HEIGHT) * s, side * SHOULDER_SPREAD * s];
};

export type Pair<T> = readonly [left: T, right: T];

interface RigParts {
  readonly pelvis: BufferGeometry;
  readonly torso: BufferGeometry;
  readonly torsoGlow: BufferGeometry;
  readonly lid: BufferGeometry;
  readonly thigh: Pair<BufferGeometry>;
  readonly shin: Pair<BufferGeometry>;
  readonly foot: Pair<BufferGeometry>;
  readonly upper: Pair<BufferGeometry>;
  readonly fore: Pair<BufferGeometry>;
  readonly foreGlow: Pair<BufferGeometry | null>;
  readonly spin: BufferGeometry | null;
  readonly muzzles: Pair<number>;
  /** Inner body, inner glow, outer body, outer glow of the left side, then of the right. */
  readonly wings: readonly BufferGeometry[];
}

/**
 * Every rig of the same kind and mark draws from one entry, so a rig must not dispose of this
 * geometry or alter it.
 */
const built = new Map<string, RigParts>();

const both = <T>(make: (side: -1 | 1) => T): Pair<T> => [make(-1), make(1)];

/** Built once for a kind and mark, limb by limb, and kept. */
export function* forgeRigParts(kind: MechKind, mk: number): Generator<void, RigParts> {
  const key = `${kind}${mk}`;
  const known = built.get(key);
  if (known) return known;
  const [primary, secondary] = MECH_KIND_COLORS[kind];
  const paint: MechPaint = { primary, secondary, mk };
  const [body, lights] = yield* mechTorso(kind, paint);
  yield;
  const torso = joinParts(body);
  const torsoGlow = joinParts(lights);
  yield;
  const [left, right] = both((side) => mechForearm(kind, side, side === 1, paint));
  const glow = (parts: BufferGeometry[] | undefined) => (parts ? joinParts(parts) : null);
  yield;
  const fore: Pair<BufferGeometry> = [joinParts(left.body), joinParts(right.body)];
  yield;
  const upper = both((side) => joinParts(mechUpperArm(side, paint)));
  yield;
  const thigh = both((side) => joinParts(mechThigh(side, paint)));
  yield;
  const shin = both((side) => joinParts(mechShin(side, paint)));
  yield;
  // A foot is the same on both sides, so one geometry serves the pair.
  const foot = joinParts(mechFoot(paint));
  const wings: BufferGeometry[] = [];
  // The order matters: inner panel before outer, body before glow. Each side fills four places,
  // and MechUnitModel cuts the list at 4 * i.
  for (const side of mk >= 5 ? SIDES : []) {
    for (const outer of [false, true]) {
      yield;
      wings.push(...mechWing(side, outer, paint).map(joinParts));
    }
  }
  yield;
  const pelvis = joinParts(mechPelvis(paint));
  yield;
  const parts: RigParts = {
    torso,
    torsoGlow,
    pelvis,
    thigh,
    shin,
    foot: [foot, foot],
    upper,
    fore,
    wings,
    lid: joinParts(mechLid(paint)),
    foreGlow: [glow(left.glow), glow(right.glow)],
    spin: glow(right.spin ?? left.spin),
    muzzles: [left.muzzle, right.muzzle],
  };
  // Stored only when complete, so a run that is dropped halfway leaves no partial set behind.
  built.set(key, parts);
  return parts;
}

export interface MechRig {
  readonly kind: MechKind;
  readonly mk: number;
  readonly root: Group;
  readonly hips: Group;
  readonly torso: Group;
  readonly lid: Group;
  readonly legs: readonly { readonly hip: Group; readonly knee: Group; readonly foot: Group }[];
  readonly arms: readonly { readonly sh: Group; readonly fore: Group; readonly muzzle: Group }[];
  readonly spin: Group | null;
  readonly stacks: readonly Group[];
  readonly vent: Group;
  readonly flash: readonly Mesh[];
  readonly jet: Group | null;
  readonly beacon: Mesh | null;
  readonly wings: readonly MechWingRig[];
  readonly soles: readonly { readonly foot: Group; readonly fire: Group }[];
  /** Its metal and its lights, without fire. */
  readonly meshes: readonly Mesh[];
}

export interface MechWingRig {
  readonly root: Group;
  readonly outer: Group;
  readonly s: -1 | 1;
  readonly fold: Quaternion;
  readonly open: Quaternion;
}

// Fire and light that all machines share

const light = (color: number, opacity: number): MeshBasicMaterial =>
  new MeshBasicMaterial({
    color,
    opacity,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
    side: DoubleSide,
  });

/**
 * Made on first use and then shared by all rigs. A change to one of these materials shows on every
 * machine that uses it, and disposing of a rig must leave them alone.
 */
let flashMat: MeshBasicMaterial | undefined;
let beaconMat: MeshBasicMaterial | undefined;
let beaconGeo: BufferGeometry | undefined;
let flashGeo: BufferGeometry | undefined;
let flameGeo: BufferGeometry | undefined;

/** A cone that burns downward from its origin. */
function flame(): BufferGeometry {
  // The cone is first turned tip down and then lowered by half its height, which puts its wide end
  // at y 0 and its tip at -1. Scaling y therefore lengthens the flame without moving its root.
  flameGeo ??= new ConeGeometry(0.5, 1, 10, 1, true).rotateX(Math.PI).translate(0, -0.5, 0);
  return flameGeo;
}

/** An outer and an inner flame, with a pair of materials of their own. */
function fire(width: number, long: number, inner: Point3): Group {
  const group = new Group();
  const outer = new Mesh(flame(), light(0xff7a2a, 0.65));
  const core = new Mesh(flame(), light(0xfff0a8, 0.9));
  outer.scale.set(width, long, width);
  // Each inner value is a fraction of the outer size on its axis: the flamer's jet is 3.2 long and
  // its core 3.2 * 0.85 = 2.72.
  core.scale.set(width * inner[0], long * inner[1], width * inner[2]);
  group.add(outer, core);
  group.visible = false;
  return group;
}

function beaconMesh(): Mesh {
  beaconMat ??= light(0x60ff9a, 0.85);
  // The bar spans x 0 to 0.5 from the middle of the drum, so turning the mesh about y sweeps it
  // round like a beam.
  beaconGeo ??= joinParts([
    drumAt(0.09, 0.11, 0.16, 8, 0xffffff, 0, 0, 0),
    boxAt(0.5, 0.05, 0.08, 0xffffff, 0.25, 0, 0),
  ]);
  return new Mesh(beaconGeo, beaconMat);
}

function flashMesh(y: number): Mesh {
  flashMat ??= light(0xffd070, 0.9);
  flashGeo ??= new OctahedronGeometry(0.24).scale(1, 1.6, 1);
  const mesh = new Mesh(flashGeo, flashMat);
  mesh.position.y = y;
  mesh.visible = false;
  return mesh;
}

// Putting it together

export function MechUnitModel(
  kind: MechKind,
  mk: number,
  bodyMat: Material,
  glowMat: Material,
  shadow = true,
): MechRig {
  const parts = atOnce(forgeRigParts(kind, mk));
  const meshes: Mesh[] = [];
  const pivot = (parent: Object3D, x: number, y: number, z: number): Group => {
    const group = new Group();
    group.position.set(x, y, z);
    parent.add(group);
    return group;
  };
  // Also fills the list of meshes; flames, muzzle flashes and the beacon are added without it and
  // so stay out. Only parts in the body material can cast a shadow.
  const put = (parent: Object3D, geometry: BufferGeometry | null | undefined, material = bodyMat): void => {
    if (!geometry) return;
    const mesh = new Mesh(geometry, material);
    mesh.castShadow = shadow && material === bodyMat;
    meshes.push(mesh);
    parent.add(mesh);
  };

  const root = new Group();
  // Heading comes first in this order, so a turn about y stays about the vertical however the
  // machine leans or pitches.
  root.rotation.order = 'YXZ';
  root.scale.setScalar(mechScale(mk));
  const hips = pivot(root, 0, MECH_HIP_HEIGHT, 0);
  put(hips, parts.pelvis);
  const torso = pivot(hips, 0, MECH_TORSO_LIFT, 0);
  put(torso, parts.torso);
  put(torso, parts.torsoGlow, glowMat);
  const lid = pivot(torso, LID.x, LID.y, 0);
  lid.rotation.z = LID.open;
  put(lid, parts.lid);

  // The index picks the left or right part, so SIDES must run -1 and then 1, as both does.
  const legs = SIDES.map((side, i) => {
    const hip = pivot(hips, 0, 0, side * HIP_SPREAD);
    put(hip, parts.thigh[i]);
    const knee = pivot(hip, 0, -THIGH, 0);
    put(knee, parts.shin[i]);
    const foot = pivot(knee, 0, -SHIN, 0);
    put(foot, parts.foot[i]);
    return { hip, knee, foot };
  });

  const flash: Mesh[] = [];
  let spin: Group | null = null;
  const arms = SIDES.map((side, i) => {
    const sh = pivot(torso, 0, SHOULDER_HEIGHT, side * SHOULDER_SPREAD);
    put(sh, parts.upper[i]);
    const fore = pivot(sh, 0, -UPPER_ARM, 0);
    put(fore, parts.fore[i]);
    put(fore, parts.foreGlow[i], glowMat);
    if (side === 1 && parts.spin) {
      spin = pivot(fore, 0, -0.55, 0);
      put(spin, parts.spin);
    }
    const muzzle = pivot(fore, 0, parts.muzzles[i] ?? -1, 0);
    if (kind === 'gunner') {
      const burst = flashMesh(muzzle.position.y);
      fore.add(burst);
      flash.push(burst);
    }
    return { sh, fore, muzzle };
  });

  const jet = kind === 'flamer' ? fire(0.7, 3.2, [0.45, 0.85, 0.45]) : null;
  // The right arm. The jet burns along the forearm's own -y, so it points wherever the arm does.
  if (jet) arms[1]?.muzzle.add(jet);
  const beacon = kind === 'medic' ? beaconMesh() : null;
  if (beacon) {
    beacon.position.set(0.3, 1.22, 0.42);
    torso.add(beacon);
  }
  // The same figures as in stacks of the torso, which puts these empty groups at the chimney
  // mouths. Change both together.
  const [stackX, stackY] = kind === 'flamer' ? [-0.62, 1.74] : [-0.96, 1.64];
  return {
    kind,
    mk,
    root,
    hips,
    torso,
    lid,
    legs,
    arms,
    spin,
    flash,
    jet,
    beacon,
    meshes,
    stacks: [-0.3, 0.3].map((z) => pivot(torso, stackX, stackY, z)),
    vent: pivot(torso, -0.86, 1.1, -0.2),
    wings:
      mk >= 5
        ? SIDES.map((side, i) => wing(side, parts.wings.slice(4 * i, 4 * i + 4), torso, pivot, put, glowMat))
        : [],
    soles:
      mk >= 5
        ? legs.map(({ foot }) => {
            const burn = fire(0.34, 0.9, [0.5, 0.7, 0.5]);
            burn.position.set(...BOOT);
            foot.add(burn);
            return { foot, fire: burn };
          })
        : [],
  };
}

function wing(
  s: -1 | 1,
  [inner, innerGlow, outer, outerGlow]: readonly BufferGeometry[],
  torso: Group,
  pivot: (parent: Object3D, x: number, y: number, z: number) => Group,
  put: (parent: Object3D, geometry: BufferGeometry | undefined, material?: Material) => void,
  glowMat: Material,
): MechWingRig {
  const [x, y, z] = WING_MOUNT;
  const turned = (rx: number, ry: number, rz: number) => new Quaternion().setFromEuler(new Euler(rx, ry, rz, 'YXZ'));
  // Close to a quarter turn about z, so the panel, which trails along -x, hangs down the back.
  const fold = turned(-0.08 * s, 0.1 * s, Math.PI / 2 - 0.08);
  const root = pivot(torso, x, y, s * z);
  root.quaternion.copy(fold);
  put(root, inner);
  put(root, innerGlow, glowMat);
  const tip = pivot(root, 0, 0, s * WING_SPAN.inner);
  // Folds the outer panel back over the inner one, 0.12 short of a half turn so that the two do
  // not lie in one plane.
  tip.rotation.x = s * (Math.PI - 0.12);
  put(tip, outer);
  put(tip, outerGlow, glowMat);
  return { root, outer: tip, s, fold, open: turned(-0.2 * s, -0.28 * s, -0.12) };
}

/** Its shape is shared with others; only its own fire goes with it. */
export function disposeMechRig(rig: MechRig): void {
  rig.root.removeFromParent();
  // The two materials of each flame are this rig's own; the cone that they are drawn on is shared
  // and stays. The jet is null for kinds that have none.
  for (const own of [rig.jet, ...rig.soles.map((sole) => sole.fire)]) {
    own?.traverse((part) => {
      if (part instanceof Mesh) (part.material as Material).dispose();
    });
  }
}
