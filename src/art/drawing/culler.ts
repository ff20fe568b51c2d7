import {
  Box3,
  type Camera,
  type DirectionalLight,
  DynamicDrawUsage,
  Frustum,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  type Object3D,
  OrthographicCamera,
  type Scene,
  Vector3,
} from 'three';
import { ease } from '../../core/math';
import { type askForms, focalOf, formAt, type LightForms, shadowOf } from './forms';
import type { Groves } from './grove';
import { FormLadder } from './ladder';
import { HIDDEN_MASK, inTime } from './variants';

/** Draws of the land's thousands of trees and stones only those whose tile is in view or throws a shadow into it. */

const CULL_TILE = 24;
/** Tiles reach a little further than what stands in them, for what sways and leans. */
const CULL_MARGIN = 2;
/** Frames that a new mesh may take to get into the scene. */
const CULL_WAIT = 600;
/** Seconds in which what grows comes up out of the ground. */
const RISE = 0.9;

interface Tile {
  readonly box: Box3;
  readonly start: number;
  n: number;
}

interface CullEntry {
  readonly src: InstancedMesh;
  /** Stands for the source as long as that is in the scene. */
  dst: InstancedMesh | null;
  mask0: number;
  age: number;
  ver: number;
  cver: number;
  count: number;
  readonly world: Matrix4;
  tiles: Tile[];
  /** Around all tiles. */
  readonly box: Box3;
  mat: Float32Array;
  col: Float32Array | null;
  vis: boolean[];
  dirty: boolean;
  /** With its lighter forms, once they are made. */
  ladder: FormLadder | null;
  /** Which of them the eye saw last. */
  form: number;
  /** Metres from the camera to the nearest tile that is drawn. */
  nearest: number;
  /** How far what grows has come up, 0 to 1. */
  risen: number;
  readonly grows: boolean;
}

const matrix = new Matrix4();
const box = new Box3();
const spot = new Vector3();
const eye = new Vector3();
const sunCamera = new OrthographicCamera();

/** Keeps a matrix in a list of numbers and tells whether it was another one. */
function keep(list: Float64Array, at: number, from: Matrix4): boolean {
  let changed = false;
  for (let i = 0; i < 16; i++) {
    const value = from.elements[i] as number;
    if (list[at + i] === value) continue;
    list[at + i] = value;
    changed = true;
  }
  return changed;
}

/** Tile by tile; the order is that of the keys. */
const tileKey = (x: number, z: number, tile: number): number =>
  (Math.floor(x / tile) + 32_768) * 65_536 + Math.floor(z / tile) + 32_768;

function sized(store: Float32Array | null, length: number): Float32Array {
  return store?.length === length ? store : new Float32Array(length);
}

function upload(attribute: InstancedBufferAttribute, length: number): void {
  attribute.clearUpdateRanges();
  attribute.addUpdateRange(0, length);
  attribute.needsUpdate = true;
}

type Look = Pick<InstancedMesh, 'material' | 'castShadow' | 'receiveShadow' | 'renderOrder'>;

function takeLook(to: Look, { material, castShadow, receiveShadow, renderOrder }: Look): void {
  to.material = material;
  to.castShadow = castShadow;
  to.receiveShadow = receiveShadow;
  to.renderOrder = renderOrder;
}

/** Whether a grove can go on drawing it. */
const looksLike = (a: Look, b: Look): boolean =>
  a.material === b.material && a.receiveShadow === b.receiveShadow && a.renderOrder === b.renderOrder;

/** Whether the object hangs in the scene, and whether it and all above it are shown. */
function visibleInScene(object: Object3D, scene: Scene): boolean | null {
  let visible = true;
  for (let node: Object3D | null = object; node; node = node.parent) {
    if (node === scene) return visible;
    visible &&= node.visible;
  }
  return null;
}

export class DecoCuller {
  private readonly list: CullEntry[] = [];
  private readonly camF = new Frustum();
  private readonly sunF = new Frustum();
  /** How far a shadow reaches for each metre of height. */
  private readonly shade = new Vector3();
  /** View of the camera, of the sun, and whether there was a sun. */
  private readonly last = new Float64Array(33);
  /** Things drawn after the last update, and all there are. */
  drawn = 0;
  total = 0;
  /** Something is still on its way up. */
  rising = false;
  private dt = 0;

  constructor(
    private readonly scene: Scene,
    /** Makes lighter forms; without it everything is drawn as it is. */
    private readonly ask: typeof askForms | null = null,
    /** Draw what they can in few calls; the others are drawn shape by shape. */
    private readonly groves: Groves | null = null,
    /** Metres along a tile's side. */
    private readonly tile = CULL_TILE,
  ) {}

  /** `grows`: it doesn't stand there all at once. */
  add(src: InstancedMesh, grows = false): void {
    const entry: CullEntry = {
      src,
      dst: null,
      mask0: src.layers.mask,
      age: 0,
      ver: -1,
      cver: -1,
      count: -1,
      world: new Matrix4(),
      tiles: [],
      box: new Box3(),
      mat: new Float32Array(0),
      col: null,
      vis: [],
      dirty: true,
      ladder: null,
      form: 0,
      nearest: 0,
      risen: grows ? 0 : 1,
      grows,
    };
    this.list.push(entry);
    if (this.groves?.suits(src)) return;
    const lighten = (forms: LightForms): void => {
      entry.ladder?.geometry.dispose();
      entry.ladder = new FormLadder(src.geometry, forms);
      if (entry.dst) entry.dst.geometry = entry.ladder.geometry;
    };
    this.ask?.(src.geometry, lighten, () => src.count);
  }

  /** `dt`: seconds since the last update. The sun moves all the time: that matters only when shadows are cast anew. */
  update(camera: Camera, sun: DirectionalLight | null, dt = 0, shadowsDue = true): void {
    const moved = this.look(camera, sun, shadowsDue);
    this.dt = dt;
    this.rising = false;
    this.drawn = this.total = 0;
    for (let i = this.list.length - 1; i >= 0; i--) {
      const entry = this.list[i];
      if (entry && !this.visit(entry, moved, sun !== null)) this.list.splice(i, 1);
    }
    this.groves?.lay();
  }

  private look(camera: Camera, sun: DirectionalLight | null, shadowsDue: boolean): boolean {
    matrix.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
    let moved = keep(this.last, 0, matrix);
    if (moved) this.camF.setFromProjectionMatrix(matrix);
    eye.setFromMatrixPosition(camera.matrixWorld);
    const flag = sun ? 1 : 0;
    if (sun && !shadowsDue && this.last[32] === flag) return moved;
    if (sun) {
      sunCamera.position.setFromMatrixPosition(sun.matrixWorld);
      sunCamera.lookAt(spot.setFromMatrixPosition(sun.target.matrixWorld));
      sunCamera.updateMatrixWorld();
      matrix.multiplyMatrices(sun.shadow.camera.projectionMatrix, sunCamera.matrixWorldInverse);
      if (keep(this.last, 16, matrix) || this.last[32] !== 1) {
        this.sunF.setFromProjectionMatrix(matrix);
        this.shade.copy(spot).sub(sunCamera.position);
        this.shade.divideScalar(Math.max(0.01, -this.shade.y));
        moved = true;
      }
    } else if (this.last[32] !== 0) moved = true;
    this.last[32] = flag;
    return moved;
  }

  /** False when the entry is done with. */
  private visit(entry: CullEntry, moved: boolean, sunny: boolean): boolean {
    const { src } = entry;
    const visible = visibleInScene(src, this.scene);
    if (visible === null) {
      if (entry.dst) {
        this.release(entry, entry.dst);
        entry.ladder?.geometry.dispose();
        return false;
      }
      src.layers.mask = entry.mask0;
      return ++entry.age <= CULL_WAIT;
    }
    if (!entry.dst) inTime(() => this.takeOver(entry));
    else if (this.outgrown(src, entry.dst)) {
      // It has been seen before, and must not vanish until its turn comes.
      this.release(entry, entry.dst);
      this.takeOver(entry);
    }
    const { dst } = entry;
    if (!dst) {
      // Until its turn comes nobody draws it.
      src.layers.mask = HIDDEN_MASK;
      return true;
    }
    // Those behind the camera are drawn for their shadows alone.
    if (dst.castShadow !== src.castShadow) entry.dirty = true;
    takeLook(dst, src);
    if (!visible) {
      dst.visible = false;
      entry.dirty = true;
      if (entry.grows) entry.risen = 0;
      return true;
    }
    const edited =
      src.instanceMatrix.version !== entry.ver ||
      (src.instanceColor?.version ?? -1) !== entry.cver ||
      src.count !== entry.count;
    if (edited || !src.matrixWorld.equals(entry.world)) this.rebuild(entry, dst);
    if (moved || entry.dirty) this.refill(entry, dst, sunny && src.castShadow);
    if (entry.risen < 1) this.rise(entry, dst);
    dst.visible = dst.count > 0;
    this.drawn += dst.count;
    this.total += entry.count;
    return true;
  }

  private rise(entry: CullEntry, { matrixWorld }: InstancedMesh): void {
    entry.risen = Math.min(1, entry.risen + this.dt / RISE);
    this.rising ||= entry.risen < 1;
    const deep = (1 - ease(entry.risen)) * entry.box.max.y;
    matrixWorld
      .copy(entry.world)
      .setPosition(spot.setFromMatrixPosition(entry.world).setY(entry.world.elements[13] - deep));
  }

  private outgrown(src: InstancedMesh, dst: InstancedMesh): boolean {
    if (dst.instanceMatrix.count < src.instanceMatrix.count || (src.instanceColor && !dst.instanceColor)) return true;
    // A grove has one look for all.
    return !dst.parent && !looksLike(dst, src);
  }

  private takeOver(entry: CullEntry): void {
    const { src } = entry;
    const slots = src.instanceMatrix.count;
    const dst = new InstancedMesh(entry.ladder?.geometry ?? src.geometry, src.material, slots);
    dst.onBeforeRender = (renderer, _, camera) => {
      entry.form = formAt(entry.nearest, focalOf(renderer, camera));
      entry.ladder?.show(entry.form);
    };
    // Its shadow sways with it.
    if (src.customDepthMaterial) dst.customDepthMaterial = src.customDepthMaterial;
    takeLook(dst, src);
    dst.onBeforeShadow = () => entry.ladder?.show(shadowOf(entry.form));
    dst.instanceMatrix.setUsage(DynamicDrawUsage);
    if (src.instanceColor) {
      dst.instanceColor = new InstancedBufferAttribute(new Float32Array(slots * 3), 3).setUsage(DynamicDrawUsage);
    }
    dst.count = 0;
    dst.frustumCulled = false;
    dst.matrixAutoUpdate = dst.matrixWorldAutoUpdate = false;
    dst.userData.noBatch = true;
    dst.name = src.name;
    if (src.layers.mask !== HIDDEN_MASK) entry.mask0 = src.layers.mask;
    src.layers.mask = HIDDEN_MASK;
    entry.dst = dst;
    if (this.groves?.suits(src)) this.groves.take(entry, dst);
    else this.scene.add(dst);
    entry.ver = -1;
    entry.count = -1;
  }

  private release(entry: CullEntry, dst: InstancedMesh): void {
    if (dst.parent) dst.removeFromParent();
    else this.groves?.drop(dst);
    dst.dispose();
    if (entry.src.layers.mask === HIDDEN_MASK) entry.src.layers.mask = entry.mask0;
    entry.dst = null;
  }

  /** Sorts the instances into tiles. */
  private rebuild(entry: CullEntry, dst: InstancedMesh): void {
    const { src } = entry;
    const n = src.count;
    const from = src.instanceMatrix.array;
    const colors = src.instanceColor?.array;
    src.geometry.boundingBox ?? src.geometry.computeBoundingBox();
    const shape = src.geometry.boundingBox ?? new Box3();
    const keys = Array.from({ length: n }, (_, i) =>
      tileKey(from[i * 16 + 12] ?? 0, from[i * 16 + 14] ?? 0, this.tile),
    );
    const order = keys.map((_, i) => i).sort((a, b) => (keys[a] ?? 0) - (keys[b] ?? 0) || a - b);

    entry.mat = sized(entry.mat, n * 16);
    entry.col = colors ? sized(entry.col, n * 3) : null;
    entry.tiles = [];
    let tile: Tile | undefined;
    let lastKey = Number.NaN;
    order.forEach((i, place) => {
      for (let k = 0; k < 16; k++) entry.mat[place * 16 + k] = from[i * 16 + k] ?? 0;
      if (entry.col && colors) for (let k = 0; k < 3; k++) entry.col[place * 3 + k] = colors[i * 3 + k] ?? 1;
      matrix.fromArray(entry.mat, place * 16).premultiply(src.matrixWorld);
      box.copy(shape).applyMatrix4(matrix);
      if (tile && keys[i] === lastKey) {
        tile.box.union(box);
        tile.n++;
        return;
      }
      tile = { box: box.clone(), start: place, n: 1 };
      lastKey = keys[i] ?? 0;
      entry.tiles.push(tile);
    });
    entry.box.makeEmpty();
    for (const each of entry.tiles) entry.box.union(each.box.expandByScalar(CULL_MARGIN));
    entry.vis = entry.tiles.map(() => false);
    entry.ver = src.instanceMatrix.version;
    entry.cver = src.instanceColor?.version ?? -1;
    entry.count = n;
    entry.world.copy(src.matrixWorld);
    dst.matrixWorld.copy(src.matrixWorld);
    entry.dirty = true;
  }

  /** Whether something there is in view, or its shadow on the ground. */
  private sees(around: Box3, withSun: boolean): boolean {
    if (this.camF.intersectsBox(around)) return true;
    if (!withSun || !this.sunF.intersectsBox(around)) return false;
    const x = this.shade.x * Math.max(0, around.max.y);
    const z = this.shade.z * Math.max(0, around.max.y);
    box.copy(around);
    box.min.add(spot.set(Math.min(0, x), 0, Math.min(0, z)));
    box.max.add(spot.set(Math.max(0, x), 0, Math.max(0, z)));
    return this.camF.intersectsBox(box);
  }

  private refill(entry: CullEntry, dst: InstancedMesh, withSun: boolean): void {
    // The land of a far front is out of sight as a whole.
    const any = this.sees(entry.box, withSun);
    if (!any && !entry.dirty && dst.count === 0) return;
    entry.nearest = Number.POSITIVE_INFINITY;
    entry.tiles.forEach((tile, i) => {
      const visible = any && this.sees(tile.box, withSun);
      if (visible) entry.nearest = Math.min(entry.nearest, tile.box.distanceToPoint(eye));
      if (visible === entry.vis[i]) return;
      entry.vis[i] = visible;
      entry.dirty = true;
    });
    if (!entry.dirty) return;
    entry.dirty = false;
    let count = 0;
    entry.tiles.forEach(({ start, n }, i) => {
      if (!entry.vis[i]) return;
      dst.instanceMatrix.array.set(entry.mat.subarray(start * 16, (start + n) * 16), count * 16);
      if (entry.col) dst.instanceColor?.array.set(entry.col.subarray(start * 3, (start + n) * 3), count * 3);
      count += n;
    });
    dst.count = count;
    if (!count) return;
    upload(dst.instanceMatrix, count * 16);
    if (dst.instanceColor) upload(dst.instanceColor, count * 3);
  }
}
