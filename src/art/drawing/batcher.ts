import {
  BatchedMesh,
  BufferAttribute,
  BufferGeometry,
  type Camera,
  type Material,
  Matrix4,
  type Mesh,
  type Object3D,
  type Scene,
  Vector3,
} from 'three';
import { type askIndexForms, focalOf, formAt, type LightForms, shadowOf } from './forms';
import { HIDDEN_MASK } from './variants';

/**
 * Draws the city's many small still meshes as instances of a few batches, one for each layout of their geometry.
 * What is far away is drawn in a lighter form, and so is what throws a shadow.
 */

/** A mesh that moved this many frames in a row is drawn on its own from then on. */
const RESTLESS_MOVES = 90;
const DEFAULT_MASK = 1;
/** Corners of a shape and all its forms, for each of its own: a batch that has to grow holds up the page. */
const ROOM_FOR_FORMS = 3;

/** A lighter form: which corners of its shape it has. */
interface FormSlot {
  readonly gid: number;
  readonly corners: BufferAttribute;
}

interface GeometrySlot {
  readonly gid: number;
  /** Its lighter forms, those that are made. */
  readonly forms: (FormSlot | undefined)[];
  /** Items that use it. */
  n: number;
  /** Vertices and corners, and how many of them are the shape's own. */
  v: number;
  i: number;
  readonly ownV: number;
  readonly ownI: number;
  ver: number;
}

interface BatchBucket {
  readonly key: string;
  readonly cast: boolean;
  readonly recv: boolean;
  readonly sig: string;
  readonly bm: LayeredBatch;
  readonly geos: Map<BufferGeometry, GeometrySlot>;
  maxV: number;
  maxI: number;
  maxN: number;
  usedV: number;
  usedI: number;
  /** Room of deleted geometries that still waits to be closed up. */
  deadV: number;
  deadI: number;
  n: number;
}

interface BatchItem {
  readonly mesh: Mesh;
  readonly b: BatchBucket;
  geo: BufferGeometry;
  slot: GeometrySlot;
  readonly iid: number;
  vis: boolean;
  readonly m: Matrix4;
  moved: number;
  seen: number;
  /** The form that the eye saw last. */
  form: number;
}

const signatures = new WeakMap<BufferGeometry, string>();

/** Geometries of one signature fit into one batch. */
function geometrySignature(geometry: BufferGeometry): string {
  const known = signatures.get(geometry);
  if (known) return known;
  let text = '';
  for (const name of Object.keys(geometry.attributes).sort()) {
    const attribute = geometry.getAttribute(name);
    text += `|${name}${attribute.itemSize}${attribute.normalized ? 'n' : ''}${attribute.array.constructor.name[0]}`;
  }
  signatures.set(geometry, text);
  return text;
}

const changeCount = (attribute: object | null): number =>
  attribute && 'version' in attribute ? Number(attribute.version) : 0;

function geometryVersion(geometry: BufferGeometry): number {
  let sum = changeCount(geometry.index);
  for (const name in geometry.attributes) sum += changeCount(geometry.attributes[name] ?? null);
  return sum;
}

const vertexCount = (geometry: BufferGeometry): number => geometry.getAttribute('position')?.count ?? 0;
const cornerCount = (geometry: BufferGeometry): number => geometry.index?.count ?? vertexCount(geometry);

const withIndex = new WeakMap<BufferGeometry, BufferGeometry>();

/** In a batch every shape has an index, so that its lighter forms need no vertices of their own. */
function indexed(geometry: BufferGeometry): BufferGeometry {
  if (geometry.index) return geometry;
  const count = vertexCount(geometry);
  const known = withIndex.get(geometry);
  if (known?.index?.count === count) return known;
  const made = new BufferGeometry().setIndex(
    new BufferAttribute(
      new Uint32Array(count).map((_, i) => i),
      1,
    ),
  );
  made.attributes = geometry.attributes;
  withIndex.set(geometry, made);
  return made;
}

/** A form as a batch takes it: a single vertex, and corners that lie so many vertices before it. */
function formOf(shape: BufferGeometry, corners: BufferAttribute, before: number): BufferGeometry {
  const moved = new Int32Array(corners.array).map((at) => at - before);
  const form = new BufferGeometry().setIndex(new BufferAttribute(moved, 1));
  for (const name in shape.attributes) {
    const { array, itemSize, normalized } = shape.getAttribute(name);
    form.setAttribute(name, new BufferAttribute(array.slice(0, itemSize), itemSize, normalized));
  }
  if (!shape.boundingSphere) shape.computeBoundingSphere();
  form.boundingSphere = shape.boundingSphere;
  return form;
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

const eye = new Vector3();
const spot = new Vector3();

/** Chooses a form for everything in it right before it is drawn. */
class LayeredBatch extends BatchedMesh {
  /** What it draws, by the number of the instance. */
  readonly drawn: (BatchItem | undefined)[] = [];

  override onBeforeRender(...args: Parameters<Object3D['onBeforeRender']>): void {
    const [renderer, , camera] = args;
    this.fit(camera, focalOf(renderer, camera));
    super.onBeforeRender(...args);
  }

  override onBeforeShadow(...args: Parameters<Object3D['onBeforeShadow']>): void {
    for (const item of this.drawn) if (item?.vis) this.show(item, shadowOf(item.form));
    super.onBeforeShadow(...args);
  }

  private fit(camera: Camera, focal: number): void {
    eye.setFromMatrixPosition(camera.matrixWorld);
    for (const item of this.drawn) {
      if (!item?.vis || !item.slot.forms.length) continue;
      item.form = formAt(eye.distanceTo(spot.setFromMatrixPosition(item.m)), focal);
      this.show(item, item.form);
    }
  }

  /** 0 for the shape itself. */
  private show({ iid, slot }: BatchItem, form: number): void {
    const { forms, gid } = slot;
    this.setGeometryIdAt(iid, forms[form - 1]?.gid ?? gid);
  }
}

export class InstanceBatcher {
  private readonly buckets = new Map<string, BatchBucket>();
  private readonly items = new Map<Mesh, BatchItem>();
  private readonly restless = new WeakSet<Mesh>();
  private readonly fresh: Mesh[] = [];
  private readonly freshVis: boolean[] = [];
  private readonly freshSet = new Set<Mesh>();
  private pass = 0;

  constructor(
    private readonly scene: Scene,
    private readonly material: Material,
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
    return this.buckets.size;
  }

  /** Takes over what stands below the roots, follows its changes, and gives back what left. */
  update(roots: readonly Object3D[]): void {
    this.pass++;
    for (const root of roots) if (this.inScene(root)) this.walk(root, true);
    if (this.fresh.length) this.addFresh();
    for (const item of this.items.values()) if (item.seen !== this.pass) this.drop(item);
  }

  private inScene(object: Object3D): boolean {
    let top = object;
    while (top.parent) top = top.parent;
    return top === this.scene;
  }

  private walk(node: Object3D, shown: boolean): void {
    if (node.userData.noBatch) return;
    const visible = shown && node.visible;
    if ('isMesh' in node) this.touch(node as Mesh, visible);
    for (const child of node.children) this.walk(child, visible);
  }

  private eligible(mesh: Mesh, item: BatchItem | undefined): boolean {
    if (mesh.material !== this.material || this.restless.has(mesh)) return false;
    if ('isInstancedMesh' in mesh || 'isSkinnedMesh' in mesh || 'isBatchedMesh' in mesh) return false;
    const mask = mesh.layers.mask;
    if (mask !== DEFAULT_MASK && !(item && mask === HIDDEN_MASK)) return false;
    return !Object.hasOwn(mesh, 'onBeforeRender') && isPlain(mesh.geometry);
  }

  private touch(mesh: Mesh, visible: boolean): void {
    let item = this.items.get(mesh);
    if (!this.eligible(mesh, item)) {
      if (item) this.drop(item);
      return;
    }
    if (item) {
      const { cast, recv, sig } = item.b;
      const moved = mesh.geometry !== item.geo && geometrySignature(mesh.geometry) !== sig;
      if (mesh.castShadow !== cast || mesh.receiveShadow !== recv || moved) {
        this.drop(item);
        item = undefined;
      }
    }
    if (item) this.follow(item, visible);
    else if (!this.freshSet.has(mesh)) {
      this.freshSet.add(mesh);
      this.fresh.push(mesh);
      this.freshVis.push(visible);
    }
  }

  private follow(item: BatchItem, visible: boolean): void {
    if (item.seen === this.pass) return;
    item.seen = this.pass;
    const { mesh, b } = item;
    if (!visible && !item.vis) return;
    if (mesh.geometry !== item.geo) {
      item.slot = this.acquire(b, mesh.geometry);
      b.bm.setGeometryIdAt(item.iid, item.slot.gid);
      this.release(b, item.geo);
      item.geo = mesh.geometry;
    }
    if (!this.refresh(b, item.geo)) {
      this.refuse(item);
      return;
    }
    if (visible !== item.vis) {
      item.vis = visible;
      b.bm.setVisibleAt(item.iid, visible);
    }
    if (!visible) return;
    if (!takeMatrix(item.m, mesh.matrixWorld)) {
      item.moved = 0;
      return;
    }
    b.bm.setMatrixAt(item.iid, item.m);
    if (++item.moved >= RESTLESS_MOVES && !this.roaming) this.refuse(item);
  }

  /** Uploads an edited geometry again; false when it has outgrown its room. */
  private refresh(bucket: BatchBucket, geometry: BufferGeometry): boolean {
    const slot = bucket.geos.get(geometry);
    const version = geometryVersion(geometry);
    if (!slot || slot.ver === version) return true;
    if (vertexCount(geometry) > slot.ownV || cornerCount(geometry) > slot.ownI) return false;
    this.dropForms(bucket, slot);
    bucket.bm.setGeometryAt(slot.gid, indexed(geometry));
    slot.ver = version;
    return true;
  }

  private refuse(item: BatchItem): void {
    this.restless.add(item.mesh);
    this.drop(item);
  }

  private addFresh(): void {
    const groups = new Map<string, { v: number; i: number; n: number; reference: Mesh; seen: Set<BufferGeometry> }>();
    for (const mesh of this.fresh) {
      const key = this.bucketKey(mesh);
      let group = groups.get(key);
      if (!group) {
        group = { v: 0, i: 0, n: 0, reference: mesh, seen: new Set() };
        groups.set(key, group);
      }
      group.n++;
      if (group.seen.has(mesh.geometry) || this.buckets.get(key)?.geos.has(mesh.geometry)) continue;
      group.seen.add(mesh.geometry);
      group.v += vertexCount(mesh.geometry);
      group.i += cornerCount(mesh.geometry);
    }
    for (const [key, { v, i, n, reference }] of groups) {
      this.makeRoom(this.buckets.get(key) ?? this.open(key, reference, v, i, n), v, i, n);
    }
    this.fresh.forEach((mesh, place) => {
      this.add(mesh, this.freshVis[place] ?? true);
    });
    this.fresh.length = this.freshVis.length = 0;
    this.freshSet.clear();
  }

  private bucketKey(mesh: Mesh): string {
    return `${mesh.castShadow ? 1 : 0}${mesh.receiveShadow ? 1 : 0}${geometrySignature(mesh.geometry)}`;
  }

  private add(mesh: Mesh, visible: boolean): void {
    const bucket = this.buckets.get(this.bucketKey(mesh));
    if (!bucket) return;
    const slot = this.acquire(bucket, mesh.geometry);
    const iid = bucket.bm.addInstance(slot.gid);
    bucket.n++;
    bucket.bm.setMatrixAt(iid, mesh.matrixWorld);
    if (!visible) bucket.bm.setVisibleAt(iid, false);
    mesh.layers.mask = HIDDEN_MASK;
    const item: BatchItem = {
      mesh,
      b: bucket,
      geo: mesh.geometry,
      slot,
      iid,
      vis: visible,
      m: new Matrix4().copy(mesh.matrixWorld),
      moved: 0,
      seen: this.pass,
      form: 0,
    };
    bucket.bm.drawn[iid] = item;
    this.items.set(mesh, item);
  }

  private open(
    key: string,
    { geometry, castShadow, receiveShadow }: Mesh,
    v: number,
    i: number,
    n: number,
  ): BatchBucket {
    const maxV = Math.max(4096, Math.ceil(1.1 * v));
    const maxI = Math.max(8192, Math.ceil(1.1 * i), this.ask ? ROOM_FOR_FORMS * v : 0);
    const maxN = Math.max(32, Math.ceil(1.5 * n));
    const bm = new LayeredBatch(maxN, maxV, maxI, this.material);
    bm.castShadow = castShadow;
    bm.receiveShadow = receiveShadow;
    bm.frustumCulled = false;
    bm.matrixAutoUpdate = false;
    bm.userData.noBatch = true;
    this.scene.add(bm);
    const bucket: BatchBucket = {
      key,
      cast: castShadow,
      recv: receiveShadow,
      sig: geometrySignature(geometry),
      bm,
      geos: new Map(),
      maxV,
      maxI,
      maxN,
      usedV: 0,
      usedI: 0,
      deadV: 0,
      deadI: 0,
      n: 0,
    };
    this.buckets.set(key, bucket);
    return bucket;
  }

  private makeRoom(bucket: BatchBucket, v: number, i: number, n: number): void {
    const full = (): boolean => bucket.usedV + v > bucket.maxV || bucket.usedI + i > bucket.maxI;
    if (full() && (bucket.deadV || bucket.deadI)) {
      this.closeUp(bucket);
      bucket.usedV -= bucket.deadV;
      bucket.usedI -= bucket.deadI;
      bucket.deadV = bucket.deadI = 0;
    }
    if (full()) {
      const [vertices, corners] = [bucket.usedV + v, bucket.usedI + i];
      if (vertices > bucket.maxV) bucket.maxV = Math.ceil(1.25 * vertices);
      bucket.maxI = Math.max(bucket.maxI, Math.ceil(1.25 * corners), this.ask ? ROOM_FOR_FORMS * vertices : 0);
      bucket.bm.setGeometrySize(bucket.maxV, bucket.maxI);
    }
    if (bucket.n + n > bucket.maxN) {
      bucket.maxN = Math.max(2 * bucket.maxN, bucket.n + n);
      bucket.bm.setInstanceCount(bucket.maxN);
    }
  }

  /** What was deleted gives its room back; the forms then find their shapes elsewhere. */
  private closeUp({ bm, geos }: BatchBucket): void {
    bm.optimize();
    const startOf = (gid: number): number => bm.getGeometryRangeAt(gid).vertexStart;
    for (const [geometry, slot] of geos) {
      const start = startOf(slot.gid);
      for (const form of slot.forms) {
        if (form) bm.setGeometryAt(form.gid, formOf(geometry, form.corners, startOf(form.gid) - start));
      }
    }
  }

  private acquire(bucket: BatchBucket, geometry: BufferGeometry): GeometrySlot {
    let slot = bucket.geos.get(geometry);
    if (!slot) {
      const v = vertexCount(geometry);
      const i = cornerCount(geometry);
      this.makeRoom(bucket, v, i, 0);
      const gid = bucket.bm.addGeometry(indexed(geometry));
      slot = { gid, forms: [], n: 0, v, i, ownV: v, ownI: i, ver: geometryVersion(geometry) };
      bucket.geos.set(geometry, slot);
      bucket.usedV += v;
      bucket.usedI += i;
      this.refine(bucket, geometry, slot);
    }
    slot.n++;
    return slot;
  }

  private refine(bucket: BatchBucket, geometry: BufferGeometry, slot: GeometrySlot): void {
    const { ver } = slot;
    const take = (forms: LightForms): void => {
      if (bucket.geos.get(geometry) !== slot || slot.ver !== ver) return;
      const fresh = forms.map((form, i) => (slot.forms[i] ? null : (form?.index ?? null)));
      const [v, i] = [fresh.filter(Boolean).length, fresh.reduce((sum, form) => sum + (form?.count ?? 0), 0)];
      this.makeRoom(bucket, v, i, 0);
      const { bm } = bucket;
      const { vertexStart } = bm.getGeometryRangeAt(slot.gid);
      fresh.forEach((corners, place) => {
        if (!corners) return;
        const gid = bm.addGeometry(formOf(geometry, corners, bucket.usedV - vertexStart));
        slot.forms[place] = { gid, corners };
        bucket.usedV++;
      });
      slot.v += v;
      slot.i += i;
      bucket.usedI += i;
    };
    this.ask?.(indexed(geometry), take, () => slot.n);
  }

  /** They are no longer those of the shape; whoever shows one goes back to the shape itself first. */
  private dropForms(bucket: BatchBucket, slot: GeometrySlot): void {
    if (!slot.forms.length) return;
    for (const item of bucket.bm.drawn) if (item?.slot === slot) bucket.bm.setGeometryIdAt(item.iid, slot.gid);
    for (const form of slot.forms) if (form) bucket.bm.deleteGeometry(form.gid);
    slot.forms.length = 0;
    bucket.deadV += slot.v - slot.ownV;
    bucket.deadI += slot.i - slot.ownI;
    slot.v = slot.ownV;
    slot.i = slot.ownI;
  }

  private release(bucket: BatchBucket, geometry: BufferGeometry): void {
    const slot = bucket.geos.get(geometry);
    if (!slot || --slot.n > 0) return;
    bucket.bm.deleteGeometry(slot.gid);
    for (const form of slot.forms) if (form) bucket.bm.deleteGeometry(form.gid);
    bucket.deadV += slot.v;
    bucket.deadI += slot.i;
    bucket.geos.delete(geometry);
  }

  private drop(item: BatchItem): void {
    const { b, mesh } = item;
    b.bm.deleteInstance(item.iid);
    b.bm.drawn[item.iid] = undefined;
    b.n--;
    this.release(b, item.geo);
    if (mesh.layers.mask === HIDDEN_MASK) mesh.layers.mask = DEFAULT_MASK;
    this.items.delete(mesh);
  }
}
