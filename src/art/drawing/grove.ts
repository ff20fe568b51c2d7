import {
  BufferAttribute,
  BufferGeometry,
  DataTexture,
  FloatType,
  type InstancedMesh,
  type Material,
  Matrix4,
  Mesh,
  type Object3D,
  RGBAFormat,
  type Scene,
  ShaderChunk,
  Sphere,
  type TypedArray,
  type WebGLRenderer,
} from 'three';
import { cornerCount, geometrySignature, indexed, numbers, vertexCount } from './batch';
import { type askIndexForms, focalOf, formAt, type LightForms, shadowOf } from './forms';

/**
 * Trees and stones stand in numbers, but in dozens of shapes. A grove draws all shapes that fit into it in one call: the
 * card goes through them by itself and repeats each at its places.
 */

// A batch of the library draws each of its shapes once: then the number of the copy is 0, and nothing changes for it.
const chunks = ShaderChunk as Record<string, string>;
for (const name of ['batching_vertex', 'color_vertex']) {
  const index = 'getIndirectIndex( gl_DrawID )';
  const chunk = chunks[name];
  // Without it all trees would stand in one place.
  if (!chunk?.includes(index)) throw new Error(`The 3D library's ${name} no longer names a copy by ${index}.`);
  chunks[name] = chunk.replace(index, `${index} + float( gl_InstanceID )`);
}

/** Vertices of a grove: few enough that no frame waits while they go to the card. */
const ROOM = 80_000;
/** Corners of a shape and all its lighter forms, for each of its own. */
const ROOM_FOR_FORMS = 3;
/** Along each side of the list of shapes. */
const MOST_SHAPES = 16;
const MATRIX = 16;
const IDENTITY = new Matrix4();
const matrix = new Matrix4();

/** One shape, and who of it is seen. */
export interface Stand {
  /** Holds their places, and is itself never drawn. */
  readonly dst: InstancedMesh | null;
  /** Metres from the camera to the nearest one. */
  readonly nearest: number;
  /** The lighter form that the eye saw last. */
  form: number;
}

type Run = readonly [start: number, count: number];

interface Row {
  readonly stand: Stand;
  readonly places: InstancedMesh;
  /** Its first vertex here. */
  first: number;
  forms: LightForms;
  /** Where the shape and its forms lie among the corners. */
  readonly runs: (Run | undefined)[];
  /** What was last laid out of it. */
  version: number;
  count: number;
  height: number;
  casts: boolean;
}

const floats = (side: number): DataTexture =>
  new DataTexture(new Float32Array(4 * side * side), side, side, RGBAFormat, FloatType);

const manyDraws = ({ extensions }: WebGLRenderer): WEBGL_multi_draw =>
  extensions.get('WEBGL_multi_draw') as WEBGL_multi_draw;

export class Grove extends Mesh {
  // What the renderer asks of a batch
  readonly isBatchedMesh = true;
  _colorsTexture: DataTexture | null;
  readonly _multiDrawStarts = new Int32Array(MOST_SHAPES ** 2);
  readonly _multiDrawCounts = new Int32Array(MOST_SHAPES ** 2);
  _multiDrawCount = 0;
  _matricesTexture = floats(4);
  /** Where the places of each shape begin. */
  readonly _indirectTexture = numbers(MOST_SHAPES);

  private readonly rows: Row[] = [];
  /** Those that are seen, in the order in which they are drawn, and how many places each has. */
  private readonly shown: Row[] = [];
  private readonly copies = new Int32Array(MOST_SHAPES ** 2);
  private used = { v: 0, i: 0 };
  /** Vertices of shapes that have left. */
  private dead = 0;
  private changed = false;
  /** Somebody who is seen throws a shadow. */
  shades = false;
  private once: WEBGL_multi_draw['multiDrawElementsWEBGL'] | null = null;

  /** `layout` is any shape with the attributes of all that come into it. */
  constructor(
    material: Material,
    layout: BufferGeometry,
    private readonly ask: typeof askIndexForms,
    /** Vertices and corners. */
    private readonly room: { readonly v: number; readonly i: number },
    /** Each copy may have a colour of its own. */
    tinted = false,
  ) {
    const own = new BufferGeometry();
    for (const name in layout.attributes) {
      const { array, itemSize, normalized } = layout.getAttribute(name);
      const Numbers = array.constructor as new (length: number) => TypedArray;
      own.setAttribute(name, new BufferAttribute(new Numbers(room.v * itemSize), itemSize, normalized));
    }
    own.setIndex(new BufferAttribute(new Uint32Array(room.i), 1));
    own.userData.patch = layout.userData.patch;
    // The renderer sorts by it, and would look for it through all this room.
    own.boundingSphere = new Sphere();
    super(own, material);
    this.frustumCulled = this.matrixAutoUpdate = this.visible = false;
    this.userData.noBatch = true;
    this._colorsTexture = tinted ? floats(4) : null;
  }

  get empty(): boolean {
    return this.rows.length === 0;
  }

  suits({ geometry, material, receiveShadow }: InstancedMesh): boolean {
    const alike = material === this.material && receiveShadow === this.receiveShadow;
    const { patch } = this.geometry.userData;
    return (
      alike && geometry.userData.patch === patch && geometrySignature(geometry) === geometrySignature(this.geometry)
    );
  }

  /** Whether there is room for one more shape. */
  protected fits(shape: BufferGeometry): boolean {
    const { used, room } = this;
    const isFull = (): boolean =>
      used.v + vertexCount(shape) > room.v || used.i + cornerCount(shape) * ROOM_FOR_FORMS > room.i;
    if (isFull() && this.dead) this.closeUp();
    return !isFull() && this.rows.length < MOST_SHAPES ** 2;
  }

  /** False when there is no room left. */
  take(stand: Stand, places: InstancedMesh): boolean {
    const shape = indexed(places.geometry);
    if (!this.fits(shape)) return false;
    const laid = { version: -1, count: 0, height: 0, casts: false };
    const row: Row = { stand, places, first: 0, forms: [], runs: [], ...laid };
    this.rows.push(row);
    this.plant(row, shape);
    const lighten = (forms: LightForms): void => {
      if (!this.rows.includes(row)) return;
      row.forms = forms;
      this.plantForms(row);
    };
    this.ask(shape, lighten, () => places.count);
    return true;
  }

  drop(places: InstancedMesh): void {
    const at = this.rows.findIndex((row) => row.places === places);
    if (at < 0) return;
    this.rows.splice(at, 1);
    this.dead += vertexCount(places.geometry);
    this.changed = true;
  }

  override dispose(): void {
    super.dispose();
    this.removeFromParent();
    this.geometry.dispose();
    this._matricesTexture.dispose();
    this._colorsTexture?.dispose();
    this._indirectTexture.dispose();
  }

  // Shapes

  private plant(row: Row, shape: BufferGeometry): void {
    const { used, geometry } = this;
    row.first = used.v;
    row.runs.length = 0;
    for (const name in geometry.attributes) {
      const { array, itemSize } = shape.getAttribute(name);
      const to = geometry.getAttribute(name) as BufferAttribute;
      to.array.set(array, used.v * itemSize);
      to.addUpdateRange(used.v * itemSize, array.length);
      to.needsUpdate = true;
    }
    used.v += vertexCount(shape);
    row.runs.push(this.writeCorners(row, shape));
  }

  private plantForms(row: Row): void {
    row.forms.forEach((form, place) => {
      if (form && !row.runs[place + 1]) row.runs[place + 1] = this.writeCorners(row, form);
    });
  }

  /** Nothing where there is no room left: the shape itself stands in for that form. */
  private writeCorners({ first }: Row, { index }: BufferGeometry): Run | undefined {
    const { used, room, geometry } = this;
    const to = geometry.index;
    if (!index || !to || used.i + index.count > room.i) return;
    const run = [used.i, index.count] as const;
    for (let i = 0; i < index.count; i++) to.array[used.i + i] = (index.array[i] as number) + first;
    to.addUpdateRange(...run);
    to.needsUpdate = true;
    used.i += index.count;
    return run;
  }

  /** What has left gives its room back. */
  private closeUp(): void {
    this.used.v = this.used.i = this.dead = 0;
    for (const row of this.rows) this.plant(row, indexed(row.places.geometry));
    // Whatever room is left is theirs: without a form a shape is still drawn.
    for (const row of this.rows) this.plantForms(row);
  }

  // Who is seen

  /** Follows the places of those that are seen. */
  lay(): void {
    for (const row of this.rows) {
      const { visible, count, instanceMatrix, matrixWorld, castShadow } = row.places;
      const seen = visible ? count : 0;
      const height = matrixWorld.elements[13];
      const isSame = seen === row.count && instanceMatrix.version === row.version && castShadow === row.casts;
      if (isSame && height === row.height) continue;
      this.changed ||= seen > 0 || row.count > 0;
      row.casts = castShadow;
      row.count = seen;
      row.version = instanceMatrix.version;
      row.height = height;
    }
    if (!this.changed) return;
    this.changed = false;
    this.layOut();
  }

  private layOut(): void {
    const { rows, shown, copies, _indirectTexture } = this;
    const total = rows.reduce((sum, { count }) => sum + count, 0);
    if (4 * total > this._matricesTexture.image.width ** 2) {
      this._matricesTexture.dispose();
      this._matricesTexture = floats(4 * Math.ceil(Math.sqrt(6 * total) / 4));
      this._colorsTexture?.dispose();
      if (this._colorsTexture) this._colorsTexture = floats(this._matricesTexture.image.width / 2);
    }
    const tints = this._colorsTexture;
    if (tints) tints.needsUpdate = true;
    const places = this._matricesTexture.image.data as Float32Array;
    const starts = _indirectTexture.image.data as Uint32Array;
    let end = 0;
    shown.length = 0;
    for (const row of rows) {
      if (!row.count) continue;
      if (starts[shown.length] !== end) {
        starts[shown.length] = end;
        _indirectTexture.needsUpdate = true;
      }
      copies[shown.length] = row.count;
      shown.push(row);
      copyPlaces(row.places, places, end);
      if (tints) copyTints(row.places, tints.image.data as Float32Array, end);
      this.layMore(row.places, end);
      end += row.count;
    }
    this._matricesTexture.needsUpdate = true;
    this._multiDrawCount = shown.length;
    this.visible = end > 0;
    this.shades = shown.some(({ casts }) => casts);
  }

  /** For what else the card has to know of them; they are so many from the given one on. */
  protected layMore(_places: InstancedMesh, _from: number): void {}

  // How they are drawn

  /** Without a form it isn't drawn. */
  private show({ runs }: Row, at: number, form: number | null): void {
    const run = form === null ? null : (runs[form] ?? runs[0]);
    this._multiDrawStarts[at] = 4 * (run?.[0] ?? 0);
    this._multiDrawCounts[at] = run?.[1] ?? 0;
  }

  /** For one call the card repeats what it draws. */
  private repeat(renderer: WebGLRenderer): void {
    const multi = manyDraws(renderer);
    this.once = multi.multiDrawElementsWEBGL;
    multi.multiDrawElementsWEBGL = (mode, counts, from, type, starts, at, count) =>
      multi.multiDrawElementsInstancedWEBGL(mode, counts, from, type, starts, at, this.copies, 0, count);
  }

  private stop(renderer: WebGLRenderer): void {
    if (this.once) manyDraws(renderer).multiDrawElementsWEBGL = this.once;
  }

  override onBeforeRender(...[renderer, , camera]: Parameters<Object3D['onBeforeRender']>): void {
    const focal = focalOf(renderer, camera);
    this.shown.forEach((row, at) => {
      row.stand.form = formAt(row.stand.nearest, focal);
      this.show(row, at, row.stand.form);
    });
    this.repeat(renderer);
  }

  override onAfterRender(renderer: WebGLRenderer): void {
    this.stop(renderer);
  }

  override onBeforeShadow(renderer: WebGLRenderer): void {
    this.shown.forEach((row, at) => {
      this.show(row, at, row.casts ? shadowOf(row.stand.form) : null);
    });
    this.repeat(renderer);
  }

  override onAfterShadow(renderer: WebGLRenderer): void {
    this.stop(renderer);
  }
}

/** Writes where they stand in the world, from the given place on. */
function copyPlaces({ instanceMatrix, matrixWorld, count }: InstancedMesh, to: Float32Array, from: number): void {
  if (matrixWorld.equals(IDENTITY)) {
    to.set(instanceMatrix.array.subarray(0, count * MATRIX), from * MATRIX);
    return;
  }
  for (let i = 0; i < count; i++) {
    matrix.fromArray(instanceMatrix.array, i * MATRIX).premultiply(matrixWorld);
    matrix.toArray(to, (from + i) * MATRIX);
  }
}

function copyTints({ instanceColor, count }: InstancedMesh, to: Float32Array, from: number): void {
  if (!instanceColor) {
    to.fill(1, 4 * from, 4 * (from + count));
    return;
  }
  for (let i = 0; i < count; i++) {
    for (let k = 0; k < 3; k++) to[4 * (from + i) + k] = instanceColor.array[3 * i + k] as number;
    to[4 * (from + i) + 3] = 1;
  }
}

/** All groves of one material. */
export class Groves {
  private readonly groves: Grove[] = [];

  constructor(
    private readonly scene: Scene,
    private readonly material: Material,
    private readonly ask: typeof askIndexForms,
  ) {}

  suits({ material, customDepthMaterial, renderOrder }: InstancedMesh): boolean {
    return material === this.material && !customDepthMaterial && renderOrder === 0;
  }

  take(stand: Stand, places: InstancedMesh): void {
    if (this.groves.some((grove) => grove.suits(places) && grove.take(stand, places))) return;
    const v = Math.max(ROOM, vertexCount(places.geometry));
    const room = { v, i: ROOM_FOR_FORMS * Math.max(v, cornerCount(places.geometry)) };
    const grove = new Grove(this.material, places.geometry, this.ask, room, true);
    grove.receiveShadow = places.receiveShadow;
    grove.take(stand, places);
    this.groves.push(grove);
    this.scene.add(grove);
  }

  drop(places: InstancedMesh): void {
    for (const grove of this.groves) grove.drop(places);
    for (const grove of this.groves.filter(({ empty }) => empty)) {
      grove.dispose();
      this.groves.splice(this.groves.indexOf(grove), 1);
    }
  }

  lay(): void {
    for (const grove of this.groves) {
      grove.lay();
      grove.castShadow = grove.shades;
    }
  }
}
