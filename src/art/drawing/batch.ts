import {
  BatchedMesh,
  BufferAttribute,
  BufferGeometry,
  type Camera,
  DataTexture,
  type Material,
  Matrix4,
  type Object3D,
  RedIntegerFormat,
  UnsignedIntType,
  Vector3,
} from 'three';
import { type askIndexForms, focalOf, formAt, type LightForms, shadowOf } from './forms';

/** Many shapes of one layout in one draw, and the room that they and their lighter forms take. */

/** Corners of a shape and all its forms, for each of its own: a batch that has to grow holds up the page. */
const ROOM_FOR_FORMS = 3;
/** Vertices that it grows by at least. */
const GROWTH = 32_000;

/** A lighter form: which corners of its shape it has. */
interface FormSlot {
  readonly gid: number;
  readonly corners: BufferAttribute;
}

interface ShapeSlot {
  readonly gid: number;
  /** Its lighter forms, those that are made. */
  readonly forms: (FormSlot | undefined)[];
  /** How many are drawn with it. */
  n: number;
  /** Vertices and corners, and how many of them are the shape's own. */
  v: number;
  i: number;
  readonly ownV: number;
  readonly ownI: number;
  ver: number;
  /** The update that looked at it last, whether it is a plain shape, and whether it has room. */
  pass: number;
  plain: boolean;
  fits: boolean;
}

/** One that is drawn. */
export interface Instance {
  readonly iid: number;
  slot: ShapeSlot;
  vis: boolean;
  /** Whether it throws a shadow. */
  casts: boolean;
  readonly m: Matrix4;
  /** The form that the eye saw last. */
  form: number;
  /** What the batch draws it with: the shape of its slot, or one of that one's forms. */
  gid: number;
}

// Shapes

const signatures = new WeakMap<BufferGeometry, string>();

/** Geometries of one signature fit into one batch. */
export function geometrySignature(geometry: BufferGeometry): string {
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

export const vertexCount = (geometry: BufferGeometry): number => geometry.getAttribute('position')?.count ?? 0;
export const cornerCount = (geometry: BufferGeometry): number => geometry.index?.count ?? vertexCount(geometry);

/** 0, 1, 2 and so on: one list for all. */
let row = new Uint32Array(0);

function rowOf(count: number): Uint32Array {
  if (row.length < count) row = new Uint32Array(2 * count).map((_, i) => i);
  return row.subarray(0, count);
}

const withIndex = new WeakMap<BufferGeometry, BufferGeometry>();

/** In a batch every shape has an index, so that its lighter forms need no vertices of their own. */
export function indexed(geometry: BufferGeometry): BufferGeometry {
  if (geometry.index) return geometry;
  const count = vertexCount(geometry);
  const known = withIndex.get(geometry);
  if (known?.index?.count === count) return known;
  const made = new BufferGeometry().setIndex(new BufferAttribute(rowOf(count), 1));
  made.attributes = geometry.attributes;
  withIndex.set(geometry, made);
  return made;
}

const ownAttributes = ({ attributes }: BufferGeometry): [string, BufferAttribute][] =>
  Object.entries(attributes).filter((entry): entry is [string, BufferAttribute] => entry[1] instanceof BufferAttribute);

/** The numbers of a shape that a batch draws lie there alone: a phone has no room for a whole city twice. */
function lodge(shape: BufferGeometry, batch: BufferGeometry, start: number): void {
  for (const [name, own] of ownAttributes(shape)) {
    const { array, itemSize } = batch.getAttribute(name);
    own.array = array.subarray(start * itemSize, (start + own.count) * itemSize);
  }
}

/** Before its place there is given to others. */
function moveOut(shape: BufferGeometry): void {
  for (const [, own] of ownAttributes(shape)) own.array = own.array.slice();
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

// The batch

const eye = new Vector3();
const spot = new Vector3();
const view = new Matrix4();

/** A list of whole numbers for the card, with so many along each side. */
export function numbers(side: number): DataTexture {
  const texture = new DataTexture(new Uint32Array(side * side), side, side, RedIntegerFormat, UnsignedIntType);
  texture.needsUpdate = true;
  return texture;
}

/** Whom a batch draws in one pass and in which order, as the card takes it. */
interface Sight {
  _multiDrawStarts: Int32Array;
  _multiDrawCounts: Int32Array;
  _multiDrawCount: number;
  _indirectTexture: DataTexture;
}

const sightOf = (batch: Sight): Sight => ({
  _multiDrawStarts: batch._multiDrawStarts,
  _multiDrawCounts: batch._multiDrawCounts,
  _multiDrawCount: batch._multiDrawCount,
  _indirectTexture: batch._indirectTexture,
});

/** Chooses a form for everything in it right before it is drawn. What rests under a resting eye is chosen once. */
class LayeredBatch extends BatchedMesh implements Sight {
  // The library's own, which it hands to the card
  declare _multiDrawStarts: Int32Array;
  declare _multiDrawCounts: Int32Array;
  declare _multiDrawCount: number;
  declare _indirectTexture: DataTexture;
  /** Something in it is no longer as it was when it was last chosen. */
  declare _visibilityChanged: boolean;

  /** What it draws, by the number of the instance. */
  readonly drawn: (Instance | undefined)[] = [];
  /** All of it is small, moves, and is hidden by its owner when it is out of view: to sort it out again takes longer. */
  roaming = false;
  /** From where it was last seen, and how many pixels a unit covered. */
  private readonly seenFrom = new Matrix4();
  private focal = 0;
  /** The eye's, while a shadow is drawn, and the sun's in between. */
  private other: Sight | null = null;
  private changedForEye = false;

  override setMatrixAt(iid: number, place: Matrix4): this {
    if (!this.roaming) this._visibilityChanged = true;
    return super.setMatrixAt(iid, place);
  }

  override onBeforeRender(...args: Parameters<Object3D['onBeforeRender']>): void {
    const [renderer, , camera] = args;
    const focal = focalOf(renderer, camera);
    view.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
    if (!(this.roaming || this._visibilityChanged) && focal === this.focal && view.equals(this.seenFrom)) return;
    this.seenFrom.copy(view);
    this.focal = focal;
    this.fit(camera, focal);
    this.perObjectFrustumCulled = this.sortObjects = !this.roaming;
    super.onBeforeRender(...args);
  }

  override onBeforeShadow(...args: Parameters<Object3D['onBeforeShadow']>): void {
    this.changedForEye = this._visibilityChanged;
    this.turn();
    for (const item of this.drawn) {
      if (!item?.vis) continue;
      if (item.casts) this.show(item, shadowOf(item.form));
      else this.setVisibleAt(item.iid, false);
    }
    this.perObjectFrustumCulled = true;
    this.sortObjects = false;
    super.onBeforeShadow(...args);
  }

  override onAfterShadow(): void {
    for (const item of this.drawn) if (item?.vis && !item.casts) this.setVisibleAt(item.iid, true);
    this.turn();
    this._visibilityChanged = this.changedForEye;
  }

  /** From the eye to the sun, or back. */
  private turn(): void {
    const now = sightOf(this);
    const { length } = now._multiDrawStarts;
    if (this.other?._multiDrawStarts.length !== length) {
      this.other?._indirectTexture.dispose();
      this.other = {
        _multiDrawStarts: new Int32Array(length),
        _multiDrawCounts: new Int32Array(length),
        _multiDrawCount: 0,
        _indirectTexture: numbers(now._indirectTexture.image.width),
      };
    }
    Object.assign(this, this.other);
    this.other = now;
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
  private show(item: Instance, form: number): void {
    const { forms, gid } = item.slot;
    this.wear(item, forms[form - 1]?.gid ?? gid);
  }

  wear(item: Instance, gid: number): void {
    if (item.gid === gid) return;
    item.gid = gid;
    this.setGeometryIdAt(item.iid, gid);
  }
}

/** Vertices and corners, and how many are drawn. */
export interface Room {
  readonly v: number;
  readonly i: number;
  readonly n: number;
}

export class ShapeBatch {
  readonly mesh: LayeredBatch;
  private readonly shapes = new Map<BufferGeometry, ShapeSlot>();
  private readonly most: { v: number; i: number; n: number };
  private readonly used = { v: 0, i: 0 };
  /** Room of deleted shapes that still waits to be closed up. */
  private readonly dead = { v: 0, i: 0 };
  private n = 0;

  constructor(
    material: Material,
    { v, i, n }: Room,
    /** Makes lighter forms; without it everything is drawn as it is. */
    private readonly ask: typeof askIndexForms | null,
  ) {
    this.most = {
      v: Math.max(4096, Math.ceil(1.1 * v)),
      i: Math.max(8192, Math.ceil(1.1 * i), this.roomForForms(v)),
      n: Math.max(32, Math.ceil(1.5 * n)),
    };
    this.mesh = new LayeredBatch(this.most.n, this.most.v, this.most.i, material);
    this.mesh.frustumCulled = false;
    this.mesh.matrixAutoUpdate = false;
    this.mesh.userData.noBatch = true;
  }

  private roomForForms(v: number): number {
    return this.ask ? ROOM_FOR_FORMS * v : 0;
  }

  has(geometry: BufferGeometry): boolean {
    return this.shapes.has(geometry);
  }

  // Who is drawn

  /** The number of the new instance. */
  add(slot: ShapeSlot, place: Matrix4, visible: boolean): number {
    const iid = this.mesh.addInstance(slot.gid);
    this.n++;
    this.mesh.setMatrixAt(iid, place);
    if (!visible) this.mesh.setVisibleAt(iid, false);
    return iid;
  }

  remove(iid: number): void {
    this.mesh.deleteInstance(iid);
    this.mesh.drawn[iid] = undefined;
    this.n--;
  }

  // Shapes

  makeRoom({ v, i, n }: Room): void {
    const { used, dead, most, mesh } = this;
    const full = (): boolean => used.v + v > most.v || used.i + i > most.i;
    if (full() && (dead.v || dead.i)) {
      this.closeUp();
      used.v -= dead.v;
      used.i -= dead.i;
      dead.v = dead.i = 0;
    }
    if (full()) {
      const [vertices, corners] = [used.v + v, used.i + i];
      if (vertices > most.v) most.v = Math.max(Math.ceil(1.25 * vertices), vertices + GROWTH);
      most.i = Math.max(most.i, Math.ceil(1.25 * corners), this.roomForForms(most.v));
      mesh.setGeometrySize(most.v, most.i);
      this.lodgeAll();
    }
    if (this.n + n > most.n) {
      most.n = Math.max(2 * most.n, this.n + n);
      mesh.setInstanceCount(most.n);
    }
  }

  /** What was deleted gives its room back; the forms then find their shapes elsewhere. */
  private closeUp(): void {
    const { mesh } = this;
    mesh.optimize();
    this.lodgeAll();
    const startOf = (gid: number): number => mesh.getGeometryRangeAt(gid).vertexStart;
    for (const [geometry, slot] of this.shapes) {
      const start = startOf(slot.gid);
      for (const form of slot.forms) {
        if (form) mesh.setGeometryAt(form.gid, formOf(geometry, form.corners, startOf(form.gid) - start));
      }
    }
  }

  private lodgeAll(): void {
    for (const [geometry, { gid }] of this.shapes) this.lodge(geometry, gid);
  }

  private lodge(geometry: BufferGeometry, gid: number): void {
    lodge(geometry, this.mesh.geometry, this.mesh.getGeometryRangeAt(gid).vertexStart);
  }

  /** Each one who is drawn with a shape acquires it, and releases it when he leaves. */
  acquire(geometry: BufferGeometry): ShapeSlot {
    let slot = this.shapes.get(geometry);
    if (!slot) {
      const v = vertexCount(geometry);
      const i = cornerCount(geometry);
      this.makeRoom({ v, i, n: 0 });
      const gid = this.mesh.addGeometry(indexed(geometry));
      const state = { ver: geometryVersion(geometry), pass: -1, plain: true, fits: true };
      slot = { gid, forms: [], n: 0, v, i, ownV: v, ownI: i, ...state };
      this.shapes.set(geometry, slot);
      this.lodge(geometry, gid);
      this.used.v += v;
      this.used.i += i;
      this.refine(geometry, slot);
    }
    slot.n++;
    return slot;
  }

  release(geometry: BufferGeometry): void {
    const slot = this.shapes.get(geometry);
    if (!slot || --slot.n > 0) return;
    moveOut(geometry);
    this.mesh.deleteGeometry(slot.gid);
    for (const form of slot.forms) if (form) this.mesh.deleteGeometry(form.gid);
    this.dead.v += slot.v;
    this.dead.i += slot.i;
    this.shapes.delete(geometry);
  }

  /** Uploads an edited shape again; false when it has outgrown its room. */
  refresh(geometry: BufferGeometry): boolean {
    const slot = this.shapes.get(geometry);
    const version = geometryVersion(geometry);
    if (!slot || slot.ver === version) return true;
    if (vertexCount(geometry) > slot.ownV || cornerCount(geometry) > slot.ownI) return false;
    this.dropForms(slot);
    this.mesh.setGeometryAt(slot.gid, indexed(geometry));
    this.lodge(geometry, slot.gid);
    slot.ver = version;
    return true;
  }

  // Lighter forms

  private refine(geometry: BufferGeometry, slot: ShapeSlot): void {
    const { ver } = slot;
    const take = (forms: LightForms): void => {
      if (this.shapes.get(geometry) !== slot || slot.ver !== ver) return;
      const fresh = forms.map((form, i) => (slot.forms[i] ? null : (form?.index ?? null)));
      const [v, i] = [fresh.filter(Boolean).length, fresh.reduce((sum, form) => sum + (form?.count ?? 0), 0)];
      this.makeRoom({ v, i, n: 0 });
      const { mesh, used } = this;
      const { vertexStart } = mesh.getGeometryRangeAt(slot.gid);
      fresh.forEach((corners, place) => {
        if (!corners) return;
        const gid = mesh.addGeometry(formOf(geometry, corners, used.v - vertexStart));
        slot.forms[place] = { gid, corners };
        used.v++;
      });
      // A resting eye chooses anew.
      mesh._visibilityChanged = true;
      slot.v += v;
      slot.i += i;
      used.i += i;
    };
    this.ask?.(indexed(geometry), take, () => slot.n);
  }

  /** They are no longer those of the shape; whoever shows one goes back to the shape itself first. */
  private dropForms(slot: ShapeSlot): void {
    if (!slot.forms.length) return;
    const { mesh, dead } = this;
    for (const one of mesh.drawn) if (one?.slot === slot) mesh.wear(one, slot.gid);
    for (const form of slot.forms) if (form) mesh.deleteGeometry(form.gid);
    slot.forms.length = 0;
    dead.v += slot.v - slot.ownV;
    dead.i += slot.i - slot.ownI;
    slot.v = slot.ownV;
    slot.i = slot.ownI;
  }
}
