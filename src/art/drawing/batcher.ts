import { type BufferGeometry, type Material, Matrix4, type Mesh, type Object3D, type Scene } from 'three';
import { cornerCount, geometrySignature, type Instance, type Room, ShapeBatch, vertexCount } from './batch';
import type { askIndexForms } from './forms';
import { HIDDEN_MASK } from './variants';

/**
 * Draws the city's many small still meshes as instances of a few batches, one for each layout of their geometry.
 * What is far away is drawn in a lighter form, and so is what throws a shadow.
 */

/** A mesh that moved this many frames in a row is restless from then on. */
const RESTLESS_MOVES = 90;
const DEFAULT_MASK = 1;
/** Where nothing has changed for so many frames, it is looked through in every fourth only. */
const CALM_FRAMES = 30;
const CALM_EVERY = 4;

/** What stands below one of the roots. */
interface Place {
  readonly root: Object3D;
  /** Frames in a row without a change. */
  calm: number;
  /** The update that found it in the scene last, and the one that looked through it. */
  seen: number;
  looked: number;
  /** A building that makes room for another one is noticed at once. */
  first: Object3D | undefined;
  size: number;
  visible: boolean;
}

interface BatchItem extends Instance {
  readonly mesh: Mesh;
  readonly batch: ShapeBatch;
  place: Place;
  geo: BufferGeometry;
  /** Frames in a row in which it has moved, and the update that saw it last. */
  moved: number;
  seen: number;
}

function isPlain(geometry: BufferGeometry): boolean {
  const { drawRange, groups, morphAttributes } = geometry;
  const whole = drawRange.start === 0 && drawRange.count === Number.POSITIVE_INFINITY;
  for (const _morph in morphAttributes) return false;
  return whole && groups.length === 0 && vertexCount(geometry) > 0;
}

/** Copies a matrix and tells whether it was another one. */
function takeMatrix(to: Matrix4, from: Matrix4): boolean {
  let changed = false;
  for (let i = 0; i < 16; i++) {
    const value = from.elements[i] as number;
    if (to.elements[i] === value) continue;
    to.elements[i] = value;
    changed = true;
  }
  return changed;
}

/** Meshes of one key are drawn by one batch. */
const keyOf = ({ receiveShadow, geometry, material }: Mesh, restless: boolean): string =>
  `${[receiveShadow, restless].map(Number).join('')}${(material as Material).id}${geometrySignature(geometry)}`;

export class InstanceBatcher {
  private readonly batches = new Map<string, ShapeBatch>();
  private readonly items = new Map<Mesh, BatchItem>();
  /** Those that move have a batch of their own: all places of a batch go to the card when one has changed. */
  private readonly restless = new WeakSet<Mesh>();
  /** They have outgrown their room, and are drawn on their own. */
  private readonly refused = new WeakSet<Mesh>();
  /** Those that came with this update, and whether they are visible. */
  private readonly fresh = new Map<Mesh, readonly [visible: boolean, place: Place]>();
  private readonly places = new Map<Object3D, Place>();
  private pass = 0;
  /** Something has changed in the place that is looked through, or has to be drawn on its own there. */
  private stirs = false;
  private bare = false;

  constructor(
    private readonly scene: Scene,
    /** Of what it takes over. */
    private readonly materials: readonly Material[],
    /** Makes lighter forms; without it everything is drawn as it is. */
    private readonly ask: typeof askIndexForms | null = null,
    /** Whether what it draws walks about all the time. */
    private readonly roaming = false,
  ) {}

  /** Meshes taken over, and batches that draw them. */
  get count(): number {
    return this.items.size;
  }
  get draws(): number {
    return this.batches.size;
  }

  /** Takes over what stands below the roots, follows its changes, and gives back what left. */
  update(roots: readonly Object3D[]): void {
    this.pass++;
    for (const root of roots) if (this.inScene(root)) this.visit(this.placeOf(root));
    if (this.fresh.size) this.addFresh();
    for (const item of this.items.values()) {
      if (item.place.seen !== this.pass || item.seen < item.place.looked) this.drop(item);
    }
    for (const place of this.places.values()) if (place.seen !== this.pass) this.leave(place);
  }

  private inScene(object: Object3D): boolean {
    let top = object;
    while (top.parent) top = top.parent;
    return top === this.scene;
  }

  // Places

  private placeOf(root: Object3D): Place {
    let place = this.places.get(root);
    if (!place) {
      place = { root, calm: 0, seen: 0, looked: 0, first: undefined, size: 0, visible: true };
      this.places.set(root, place);
    }
    return place;
  }

  private visit(place: Place): void {
    const { root } = place;
    const { visible, children } = root;
    if (place.visible !== visible || place.size !== children.length || place.first !== children[0]) place.calm = 0;
    place.seen = this.pass;
    if (place.calm > CALM_FRAMES && place.calm % CALM_EVERY) {
      place.calm++;
      return;
    }
    Object.assign(place, { visible, size: children.length, first: children[0], looked: this.pass });
    this.stirs = this.roaming;
    this.bare = false;
    this.walk(root, true, place);
    place.calm = this.stirs ? 0 : place.calm + 1;
    // The renderer passes by where others draw everything.
    if ('isGroup' in root) root.layers.mask = this.bare ? DEFAULT_MASK : HIDDEN_MASK;
  }

  private leave({ root }: Place): void {
    if ('isGroup' in root) root.layers.mask = DEFAULT_MASK;
    this.places.delete(root);
  }

  private walk(node: Object3D, shown: boolean, place: Place): void {
    const visible = shown && node.visible;
    const own = !node.userData.noBatch;
    if (own && 'isMesh' in node) this.touch(node as Mesh, visible, place);
    this.bare ||= visible && !(own && 'isGroup' in node) && node.layers.mask !== HIDDEN_MASK;
    if (own) for (const child of node.children) this.walk(child, visible, place);
  }

  private eligible(mesh: Mesh): boolean {
    if (!this.materials.includes(mesh.material as Material) || this.refused.has(mesh)) return false;
    if ('isInstancedMesh' in mesh || 'isSkinnedMesh' in mesh || 'isBatchedMesh' in mesh) return false;
    return mesh.layers.mask === DEFAULT_MASK && !Object.hasOwn(mesh, 'onBeforeRender') && isPlain(mesh.geometry);
  }

  /** Whether its batch can still draw the mesh. */
  private suits({ mesh, batch, geo }: BatchItem): boolean {
    const { material, receiveShadow } = batch.mesh;
    if (mesh.material !== material || mesh.receiveShadow !== receiveShadow) return false;
    if (mesh.layers.mask !== HIDDEN_MASK || Object.hasOwn(mesh, 'onBeforeRender')) return false;
    const { geometry } = mesh;
    return geometry === geo || (isPlain(geometry) && geometrySignature(geometry) === geometrySignature(geo));
  }

  private touch(mesh: Mesh, visible: boolean, place: Place): void {
    const item = this.items.get(mesh);
    if (item?.seen === this.pass) return;
    if (item) item.place = place;
    if (item && !visible && !item.vis) {
      // Whatever has become of it counts once it is seen.
      item.seen = this.pass;
      return;
    }
    if (item && this.suits(item) && this.follow(item, visible)) return;
    if (item) this.drop(item);
    if (!this.eligible(mesh) || this.fresh.has(mesh)) return;
    this.fresh.set(mesh, [visible, place]);
    this.stirs = true;
  }

  /** False when the mesh needs another batch, or none. */
  private follow(item: BatchItem, visible: boolean): boolean {
    item.seen = this.pass;
    const { mesh, batch, iid } = item;
    if (mesh.geometry !== item.geo) {
      item.slot = batch.acquire(mesh.geometry);
      batch.mesh.wear(item, item.slot.gid);
      batch.release(item.geo);
      item.geo = mesh.geometry;
      this.stirs = true;
    }
    const { slot } = item;
    // Many share a shape: it is looked at once.
    if (slot.pass !== this.pass) {
      slot.pass = this.pass;
      slot.plain = isPlain(item.geo);
      slot.fits = batch.refresh(item.geo);
    }
    if (!slot.fits) this.refused.add(mesh);
    if (!slot.fits || !slot.plain) return false;
    if (visible !== item.vis) {
      item.vis = visible;
      batch.mesh.setVisibleAt(iid, visible);
      this.stirs = true;
    }
    if (!visible) return true;
    this.shade(item);
    if (!takeMatrix(item.m, mesh.matrixWorld)) {
      item.moved = 0;
      return true;
    }
    batch.mesh.setMatrixAt(iid, item.m);
    this.stirs = true;
    if (++item.moved < RESTLESS_MOVES || this.roaming || this.restless.has(mesh)) return true;
    this.restless.add(mesh);
    return false;
  }

  private shade(item: BatchItem): void {
    item.casts = item.mesh.castShadow;
    if (item.casts) item.batch.mesh.castShadow = true;
  }

  /** Batches get room for all newcomers at once. */
  private addFresh(): void {
    const groups = new Map<string, { readonly one: Mesh; readonly shapes: Set<BufferGeometry>; n: number }>();
    for (const mesh of this.fresh.keys()) {
      const key = keyOf(mesh, this.restless.has(mesh));
      const group = groups.get(key) ?? { one: mesh, shapes: new Set(), n: 0 };
      groups.set(key, group);
      group.n++;
      if (!this.batches.get(key)?.has(mesh.geometry)) group.shapes.add(mesh.geometry);
    }
    for (const [key, { one, shapes, n }] of groups) {
      const room = { v: 0, i: 0, n };
      for (const shape of shapes) {
        room.v += vertexCount(shape);
        room.i += cornerCount(shape);
      }
      (this.batches.get(key) ?? this.open(key, one, room)).makeRoom(room);
    }
    for (const [mesh, [visible, place]] of this.fresh) this.add(mesh, visible, place);
    this.fresh.clear();
  }

  private open(key: string, { receiveShadow, material }: Mesh, room: Room): ShapeBatch {
    const batch = new ShapeBatch(material as Material, room, this.ask);
    Object.assign(batch.mesh, { receiveShadow, roaming: this.roaming });
    this.scene.add(batch.mesh);
    this.batches.set(key, batch);
    return batch;
  }

  private add(mesh: Mesh, visible: boolean, place: Place): void {
    const batch = this.batches.get(keyOf(mesh, this.restless.has(mesh)));
    if (!batch) return;
    const { geometry, matrixWorld } = mesh;
    const slot = batch.acquire(geometry);
    const iid = batch.add(slot, matrixWorld, visible);
    mesh.layers.mask = HIDDEN_MASK;
    const item: BatchItem = {
      mesh,
      batch,
      place,
      geo: geometry,
      slot,
      iid,
      vis: visible,
      m: new Matrix4().copy(matrixWorld),
      moved: 0,
      seen: this.pass,
      casts: false,
      form: 0,
      gid: slot.gid,
    };
    this.shade(item);
    batch.mesh.drawn[iid] = item;
    this.items.set(mesh, item);
  }

  private drop({ batch, iid, geo, mesh }: BatchItem): void {
    batch.remove(iid);
    batch.release(geo);
    if (mesh.layers.mask === HIDDEN_MASK) mesh.layers.mask = DEFAULT_MASK;
    this.items.delete(mesh);
  }
}
