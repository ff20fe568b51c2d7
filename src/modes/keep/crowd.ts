/*
 * Draws crowds of figures with one set of instanced meshes per kind, so a whole crowd costs few
 * draw calls. A frame runs in order: `begin` zeroes the counters, `ready` builds missing figures
 * within a time budget, `put` and `putMech` append matrices and colours at the next slot, and
 * `end` publishes the counts and uploads the buffers. Figures are built by generators that yield
 * between costly steps, so one figure may take several frames. A mech is two entries, rig and
 * rider, while the rings on the ground share a single mesh. The scratch matrix and vectors are
 * reused by successive calls, so their contents must be consumed at once.
 */
import {
  type BufferGeometry,
  CircleGeometry,
  Color,
  Euler,
  Float32BufferAttribute,
  Group,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Quaternion,
  RingGeometry,
  Vector3,
} from 'three';
import { keepModel } from '../../art/models/bosses/keepmodels';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { handHeight, weaponReach } from '../../art/models/heroes/poses';
import { weaponGeometry } from '../../art/models/heroes/weapons';
import { joinParts } from '../../art/models/kit';
import { bakeMechUnit } from '../../art/models/mech/bake';
import { forgeRigParts, MECH_HIP_HEIGHT, mechScale, mechSeatLift } from '../../art/models/mech/rig';
import { MECH_SEAT_X } from '../../art/models/mech/torso';
import { lerp } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { MechKind } from '../../core/tables/tuning';
import { mechKindOf } from '../../game/heroes/mechstate';
import { soldierGeometry } from './soldier';

/** The fighters near the camera: each kind of figure is one instanced mesh, filled anew whenever they are drawn. */

/** Milliseconds in each frame in which new figures are worked on. */
const FORGE_MS = 4;
const HATCH_OPEN = 1.95;
const RING = { inner: 0.68, outer: 0.86 };
/** How dark the ground is under a figure, and at its ring. */
const SHADE = { middle: 0.55, rim: 0.12 };

/**
 * The meshes of a kind share slot numbers: slot 5 in one belongs to the same figure as slot 5 in
 * the other.
 */
interface Kind {
  readonly meshes: readonly InstancedMesh[];
  /** Takes the colour of the side. */
  readonly tint: InstancedMesh | null;
  /**
   * Next free slot, and so also the number of figures written since `begin`.
   */
  n: number;
  /** Half the length of a mech. */
  readonly rad: number;
}

type MechKeys = readonly [rig: string, rider: string];

/**
 * The warden flag wins over the class, and a class that the table does not know becomes a soldier,
 * so there is a key for any input.
 */
export const figureKey = (cls: string | undefined, warden: boolean): string =>
  warden ? 'warden' : cls !== undefined && CLASS_BY_ID[cls] ? cls : 'soldier';

/**
 * Null for an unknown class or a mark of 0, meaning that the figure goes on foot. The rig is keyed
 * by kind and mark, so classes with the same kind of mech share one mesh; the rider is keyed by
 * class. `make` takes these strings apart at the colons.
 */
export function mechKeys(cls: string | undefined, mark: number): MechKeys | null {
  return cls !== undefined && CLASS_BY_ID[cls] && mark ? [`r:${mechKindOf(cls)}:${mark}`, `p:${cls}`] : null;
}

const PLAIN = new Set(['position', 'normal', 'color']);

/** Crowds need neither arms that move nor surfaces with grain. */
function bare(geometry: BufferGeometry): BufferGeometry {
  // Works in place and returns the same object, so a caller that must keep the original passes a
  // clone, as `wardenFigure` does.
  geometry.morphAttributes = {};
  geometry.morphTargetsRelative = false;
  for (const name of Object.keys(geometry.attributes)) if (!PLAIN.has(name)) geometry.deleteAttribute(name);
  return geometry;
}

/**
 * The yields let `ready` stop between building the body, the weapon and the joined whole. Without
 * a weapon it returns before the first yield; that is the rider of a mech.
 */
function* heroFigure(cls: string, armed: boolean): Generator<void, BufferGeometry> {
  const { color = 0x8a8a8a, body: shape, weapon = 'sword', attack = 'melee' } = CLASS_BY_ID[cls] ?? {};
  const body = bare(buildHeroGeometry(cls, color, shape));
  if (!armed) return body;
  yield;
  const reach = weaponReach(weapon, attack);
  // Scaled before it is moved; the other way round, the reach would also stretch the offset that
  // brings it to the hand.
  const held = bare(weaponGeometry(weapon)).scale(reach, reach, reach).translate(0.25, handHeight(shape), 0.45);
  yield;
  return joinParts([loose(body), loose(held)]);
}

/**
 * Gives up the index, so that indexed and unindexed parts have the same form when they are joined.
 */
const loose = (geometry: BufferGeometry): BufferGeometry => (geometry.index ? geometry.toNonIndexed() : geometry);

/**
 * Without a model of its own the warden is drawn as an armed golem.
 */
function* wardenFigure(): Generator<void, BufferGeometry> {
  const model = keepModel('warden');
  return model ? bare(loose(model.clone())) : yield* heroFigure('golem', true);
}

/** A ring that takes the colour of its side, around a soft shadow. */
function footRing(): BufferGeometry {
  const painted = (shape: BufferGeometry, light: number, alpha: (r: number) => number): BufferGeometry => {
    // Circles are made upright in the XY plane; the quarter turn lays them on the ground facing
    // up. Distance from the middle must therefore be measured in x and z, after the turn.
    const flat = bare(loose(shape)).rotateX(-Math.PI / 2);
    const at = flat.getAttribute('position');
    const far = (i: number): number => Math.hypot(at.getX(i), at.getZ(i));
    // The fourth component is opacity. A light of 0 stays black whatever instance colour is
    // multiplied with it, while a light of 1 takes that colour fully, which lets shadow and ring
    // share one mesh.
    const colors = Array.from({ length: at.count }, (_, i) => [light, light, light, alpha(far(i))]);
    return flat.setAttribute('color', new Float32BufferAttribute(colors.flat(), 4));
  };
  const { inner, outer } = RING;
  // Opacity falls from 0.55 at the centre to 0.12 at radius 0.68, where the ring begins.
  const shade = painted(new CircleGeometry(inner, 20), 0, (r) => lerp(SHADE.middle, SHADE.rim, r / inner));
  return joinParts([shade, painted(new RingGeometry(inner, outer, 20), 1, () => 1)]);
}

export class KeepCrowd {
  readonly root = new Group();
  private readonly kinds = new Map<string, Kind>();
  private readonly mat = new MeshLambertMaterial({ vertexColors: true });
  private readonly ring: InstancedMesh;
  private rings = 0;
  /** The figure that is being made, and until when it may be worked on in this frame. */
  private making: Generator<void, void> | null = null;
  private until: number | null = null;
  /**
   * Scratch objects, kept so that placing hundreds of figures creates no garbage. `pose`
   * overwrites `at`, `turn`, `euler`, `place` and `size` on each call.
   */
  private readonly at = new Matrix4();
  private readonly seat = new Matrix4();
  private readonly turn = new Quaternion();
  private readonly euler = new Euler();
  private readonly place = new Vector3();
  private readonly size = new Vector3();
  private readonly tone = new Color();

  constructor(private readonly cap: number) {
    // Rings lie nearly level with the ground: the offset draws them ahead of it in the depth test,
    // and without depth writes overlapping rings do not cut holes in one another.
    const paint = new MeshBasicMaterial({
      vertexColors: true,
      transparent: true,
      depthWrite: false,
      polygonOffset: true,
      polygonOffsetFactor: -2,
      polygonOffsetUnits: -2,
    });
    this.ring = this.instanced(footRing(), paint, 2 * cap);
  }

  private instanced(geometry: BufferGeometry, material: Material, slots = this.cap): InstancedMesh {
    const mesh = new InstancedMesh(geometry, material, slots);
    mesh.count = 0;
    // Culling would go by bounds that do not follow the matrices as they are rewritten, so figures
    // in view could vanish. The mesh stays hidden until `end` shows it.
    mesh.visible = mesh.frustumCulled = false;
    this.root.add(mesh);
    return mesh;
  }

  begin(): void {
    for (const kind of this.kinds.values()) kind.n = 0;
    this.rings = 0;
    this.until = null;
  }

  /** Whether a figure can be drawn in this frame; new ones are made one after the other, piece by piece. */
  ready(key: string): boolean {
    if (this.kinds.has(key)) return true;
    // The budget starts with the first missing figure of a frame and is shared by later calls
    // until `begin` clears it. It is checked between steps, so one long step can overrun it.
    this.until ??= performance.now() + FORGE_MS;
    while (!this.kinds.has(key) && performance.now() < this.until) {
      // A figure already begun is finished first, even if it has another key; then the loop starts
      // on this one.
      this.making ??= this.add(key);
      if (this.making.next().done) this.making = null;
    }
    return this.kinds.has(key);
  }

  private *add(key: string): Generator<void, void> {
    // Entered when complete, so a key in the map means that its meshes can be filled.
    this.kinds.set(key, yield* this.make(key));
  }

  private *make(key: string): Generator<void, Kind> {
    if (key === 'soldier') {
      const { body, tint } = soldierGeometry();
      const cloth = this.instanced(bare(tint), this.mat);
      // Body and cloth get the same matrices, but the side's colour goes to the cloth alone.
      return { meshes: [this.instanced(bare(body), this.mat), cloth], tint: cloth, n: 0, rad: 0 };
    }
    // Three shapes of key: `r:kind:mark` for a rig, `p:class` for a rider, and a plain name for a
    // figure on foot.
    const [type, name = '', mark = ''] = key.split(':');
    if (type === 'r') {
      yield* forgeRigParts(name as MechKind, Number(mark));
      yield;
      const parts = bakeMechUnit(name as MechKind, Number(mark), { lid: HATCH_OPEN }).body;
      yield;
      const rig = joinParts(parts.map((part) => loose(bare(part))));
      rig.computeBoundingBox();
      const { min, max } = rig.boundingBox ?? { min: this.place, max: this.place };
      // Nine tenths of the farther end, but at least 0.7: with z from -1.5 to 1.2 this gives 1.35.
      // `putMech` sizes the ring by it.
      const rad = Math.max(0.7, 0.9 * Math.max(-min.z, max.z));
      return { meshes: [this.instanced(rig, this.mat)], tint: null, n: 0, rad };
    }
    const making = key === 'warden' ? wardenFigure() : type === 'p' ? heroFigure(name, false) : heroFigure(key, true);
    const figure = yield* making;
    return { meshes: [this.instanced(figure, this.mat)], tint: null, n: 0, rad: 0 };
  }

  /**
   * Returns the shared matrix, valid until the next call.
   */
  private pose(x: number, y: number, z: number, yaw: number, scale: number): Matrix4 {
    this.turn.setFromEuler(this.euler.set(0, yaw, 0));
    return this.at.compose(this.place.set(x, y, z), this.turn, this.size.setScalar(scale));
  }

  private fill(kind: Kind, at: Matrix4, colour: number): void {
    // Expects a free slot, which `free` has checked. The matrix is copied into the buffer, so the
    // caller may change it afterwards.
    for (const mesh of kind.meshes) mesh.setMatrixAt(kind.n, at);
    kind.tint?.setColorAt(kind.n, this.tone.set(colour));
    kind.n++;
  }

  private mark(colour: number, x: number, y: number, z: number, scale: number): void {
    // Rings beyond the room for them are dropped silently; the figure itself still counts as
    // placed.
    if (this.rings >= 2 * this.cap) return;
    this.ring.setMatrixAt(this.rings, this.pose(x, y + 0.06, z, 0, scale));
    this.ring.setColorAt(this.rings++, this.tone.set(colour));
  }

  private free(key: string): Kind | null {
    const kind = this.kinds.get(key);
    return kind && kind.n < this.cap ? kind : null;
  }

  /** False when there is no such figure, or no room for one more. */
  put(
    key: string,
    colour: number,
    x: number,
    y: number,
    z: number,
    yaw: number,
    scale: number,
    groundY: number,
    ring: boolean,
  ): boolean {
    // Null covers both a figure not built yet and a full mesh.
    const kind = this.free(key);
    if (!kind) return false;
    this.fill(kind, this.pose(x, y, z, yaw, scale), colour);
    if (ring) this.mark(colour, x, groundY, z, scale);
    return true;
  }

  putMech(
    keys: MechKeys,
    cls: string,
    mark: number,
    colour: number,
    x: number,
    y: number,
    z: number,
    yaw: number,
    groundY: number,
  ): boolean {
    // Both are checked before either is written, so a full rider mesh cannot leave an empty mech
    // standing.
    const [rig, rider] = [this.free(keys[0]), this.free(keys[1])];
    if (!rig || !rider) return false;
    const at = this.pose(x, y, z, yaw, 1);
    this.fill(rig, at, colour);
    const s = mechScale(mark);
    const lift = MECH_HIP_HEIGHT + 0.28 + mechSeatLift(CLASS_BY_ID[cls]?.body ?? 'human');
    // Multiplying changes `at` itself, so the rig had to be written first. The seat offset is in
    // the mech's own axes and thus turns with its yaw.
    this.fill(rider, at.multiply(this.seat.makeTranslation(MECH_SEAT_X * s, lift * s, 0)), colour);
    // Puts the ring's inner edge 0.2 beyond `rad`: 1.35 gives 1.55 / 0.68, about 2.28. Small mechs
    // get at least 1.5.
    this.mark(colour, x, groundY, z, Math.max(1.5, (rig.rad + 0.2) / RING.inner));
    return true;
  }

  end(): void {
    for (const { meshes, n } of this.kinds.values()) for (const mesh of meshes) showSlots(mesh, n);
    showSlots(this.ring, this.rings);
  }

  /**
   * The material shared by the figures is disposed once, after the loop; disposing a mesh releases
   * its instance buffers, not its geometry.
   */
  dispose(): void {
    for (const { meshes } of this.kinds.values()) {
      for (const mesh of meshes) {
        mesh.geometry.dispose();
        mesh.dispose();
      }
    }
    this.ring.geometry.dispose();
    this.ring.dispose();
    (this.ring.material as Material).dispose();
    this.mat.dispose();
    this.root.clear();
  }
}

/** What has been written into an instanced mesh is seen, and no more. */
export function showSlots(mesh: InstancedMesh, n: number): void {
  mesh.count = n;
  mesh.visible = n > 0;
  // With nothing to show, the upload is skipped; old matrices stay in the buffer unseen.
  if (!n) return;
  mesh.instanceMatrix.needsUpdate = true;
  // The colour buffer does not exist until the first `setColorAt`, so kinds without tint have
  // none.
  if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
}
