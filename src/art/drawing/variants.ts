import {
  AdditiveBlending,
  type BatchedMesh,
  type BufferGeometry,
  type Color,
  type InstancedMesh,
  Material,
  MeshBasicMaterial,
  NormalBlending,
  type Object3D,
  type RenderItem,
  type SkinnedMesh,
  type WebGLProgramParametersWithUniforms,
  type WebGLRenderer,
} from 'three';

/**
 * One material is drawn by plain, instanced, batched and morphing meshes, and each kind needs a program of its own.
 * Every kind gets a clone that follows the material, so that the programs stay compiled.
 */

/** Meshes that a batch or the culler draws in their place: the camera doesn't see them, clicks do. */
export const HIDDEN_LAYER = 30;
export const HIDDEN_MASK = 2 ** HIDDEN_LAYER;

/** A change to the shader that a geometry brings along in `userData.patch`. */
export interface ShaderPatch {
  readonly key: string;
  readonly fn: (shader: WebGLProgramParametersWithUniforms) => void;
}

interface VariantEntry {
  readonly m: Material;
  ver: number;
  readonly patch: ShaderPatch | undefined;
}

interface VariantTable {
  /** The kind that is drawn with the material itself; -1 until the first draw. */
  first: number;
  readonly kinds: Map<number, VariantEntry>;
}

const PATCH_UNIT = 2 ** 21;

const patches: ShaderPatch[] = [];
const patchPlaces = new Map<string, number>();
const tables = new WeakMap<Material, VariantTable>();

export function registerVariants<T extends Material>(material: T): T {
  if (!tables.has(material)) tables.set(material, { first: -1, kinds: new Map() });
  return material;
}

function patchIndex(patch: ShaderPatch): number {
  const known = patchPlaces.get(patch.key);
  if (known) return known;
  patches.push(patch);
  patchPlaces.set(patch.key, patches.length);
  return patches.length;
}

type AnyObject = Object3D &
  Partial<Pick<InstancedMesh, 'isInstancedMesh' | 'instanceColor' | 'morphTexture' | 'count'>> &
  Partial<Pick<SkinnedMesh, 'isSkinnedMesh'>> &
  Partial<Pick<BatchedMesh, 'isBatchedMesh'>> & {
    readonly _colorsTexture?: unknown;
    readonly _multiDrawCount?: number;
  };

/** The kind of mesh, for which each material needs a program. */
export function kindOf(object: AnyObject, geometry: BufferGeometry, material: Material): number {
  const { attributes, morphAttributes: morphs, userData } = geometry;
  let key = 0;
  if (object.isInstancedMesh) key |= 1 | (object.instanceColor ? 2 : 0) | (object.morphTexture ? 4 : 0);
  if (object.isSkinnedMesh) key |= 8;
  if (object.isBatchedMesh) key |= object._colorsTexture ? 768 : 256;
  if (material.vertexColors && attributes.color?.itemSize === 4) key |= 16;
  if (attributes.tangent) key |= 32;
  if (morphs.normal) key |= 64;
  if (morphs.color) key |= 128;
  const morph = morphs.position ?? morphs.normal ?? morphs.color;
  if (morph) key |= (morph.length + 1) * 1024;
  const patch = userData.patch as ShaderPatch | undefined;
  return patch ? key + patchIndex(patch) * PATCH_UNIT : key;
}

function syncVariant(clone: Material, material: Material, patch: ShaderPatch | undefined): void {
  clone.copy(material);
  clone.onBeforeCompile = material.onBeforeCompile;
  clone.customProgramCacheKey = material.customProgramCacheKey;
  if (patch) {
    clone.onBeforeCompile = (shader, renderer) => {
      material.onBeforeCompile(shader, renderer);
      patch.fn(shader);
    };
    clone.customProgramCacheKey = () => `${material.customProgramCacheKey()}|${patch.key}`;
  }
  clone.defines = material.defines;
  clone.needsUpdate = true;
}

type Tinted = Material & { readonly color?: Color; readonly emissive?: Color };

function variantMaterial(table: VariantTable, material: Tinted, key: number): Material {
  const place = Math.floor(key / PATCH_UNIT);
  if (table.first === -1 && place === 0) table.first = key;
  if (key === table.first) return material;
  let entry = table.kinds.get(key);
  if (!entry) {
    const m = material.clone();
    entry = { m, ver: -1, patch: patches[place - 1] };
    table.kinds.set(key, entry);
    material.addEventListener('dispose', () => m.dispose());
  }
  const clone: Tinted = entry.m;
  if (entry.ver !== material.version) {
    syncVariant(clone, material, entry.patch);
    entry.ver = material.version;
  }
  // Fades and flashes change these without a new version.
  if (material.color) clone.color?.copy(material.color);
  if (material.emissive) clone.emissive?.copy(material.emissive);
  clone.opacity = material.opacity;
  return clone;
}

/** What a mesh with this material is drawn with. */
export function drawnMaterial(object: Object3D, geometry: BufferGeometry, material: Material): Material {
  const table = tables.get(material);
  return table ? variantMaterial(table, material, kindOf(object, geometry, material)) : material;
}

/** The material that each object was last drawn with, by its number. */
const drawnWith = new WeakMap<Object3D, number>();

/** The library's own order, but what needs the same clone comes together: another program costs more than another mesh. */
export function byProgram(a: RenderItem, b: RenderItem): number {
  return (
    a.groupOrder - b.groupOrder ||
    a.renderOrder - b.renderOrder ||
    a.material.id - b.material.id ||
    (drawnWith.get(a.object) ?? 0) - (drawnWith.get(b.object) ?? 0) ||
    a.z - b.z ||
    a.id - b.id
  );
}

/** Milliseconds that a frame still has for what was never drawn before, and whether something has to wait for the next one. */
const newcomers = { left: Number.POSITIVE_INFINITY, wait: false, late: false };

/**
 * What is drawn for the first time goes to the graphics card, and may need a program: a land that comes into view at once
 * would hold up the page. True when so many milliseconds weren't enough for all that is new.
 */
export function drawInTime(ms: number, draw: () => void): boolean {
  newcomers.left = ms;
  newcomers.wait = newcomers.late = false;
  try {
    draw();
  } finally {
    newcomers.left = Number.POSITIVE_INFINITY;
  }
  return newcomers.wait;
}

/** Does what something new needs before it can be drawn. Nothing when the frame has no time left for it: the next one has. */
export function inTime<T>(work: () => T): T | null {
  if (newcomers.left <= 0) {
    newcomers.wait = true;
    return null;
  }
  const start = performance.now();
  const made = work();
  newcomers.left -= performance.now() - start;
  return made;
}

/** A lamp by day, or a batch of which nobody is in view, would be drawn with all that a draw costs, and leave no trace. */
function leavesNoTrace(object: AnyObject, { opacity, transparent, depthWrite, blending }: Material): boolean {
  if (object._multiDrawCount === 0 || object.count === 0) return true;
  return opacity === 0 && transparent && !depthWrite && (blending === NormalBlending || blending === AdditiveBlending);
}

/** Those whose shadow has been drawn: some are never seen themselves. */
const shaded = new WeakSet<Object3D>();

/** Frames for which each object has waited to be drawn for the first time. */
const waited = new WeakMap<Object3D, number>();
const PATIENCE = 5;

/**
 * Where every frame brings something new, its time is gone before the light of lamps, which comes last: of those who have
 * waited for long, one is drawn all the same.
 */
function isDue(object: Object3D): boolean {
  if (newcomers.left > 0) return false;
  const frames = (waited.get(object) ?? 0) + 1;
  waited.set(object, frames);
  if (frames <= PATIENCE || newcomers.late) return false;
  newcomers.late = true;
  return true;
}

/** Has the renderer choose the fitting clone on every draw of the scene; shadow passes come without a scene. */
export function installDrawHook(renderer: WebGLRenderer): void {
  const draw = renderer.renderBufferDirect.bind(renderer);
  renderer.renderBufferDirect = (camera, scene, geometry, material, object, group) => {
    if (leavesNoTrace(object, material)) return;
    const show = (): void => {
      const drawn = scene ? drawnMaterial(object, geometry, material) : material;
      if (scene) drawnWith.set(object, drawn.id);
      else shaded.add(object);
      draw(camera, scene, geometry, drawn, object, group);
    };
    const known = drawnWith.has(object) || (!scene && shaded.has(object));
    if (known || object.userData.neverWaits || isDue(object)) show();
    else inTime(show);
  };
}

/** Light and plain colour look the same from both sides: one pass is enough where no order can be wrong. */
function onePassWillDo(material: Material): boolean {
  if (!material.transparent || material.depthWrite) return false;
  if (material.blending === AdditiveBlending) return true;
  return material instanceof MeshBasicMaterial && !material.map && !material.alphaMap && !material.vertexColors;
}

const pinned = new WeakSet<Material>();

// Before the first material is made: an instance keeps what its constructor found here.
Object.defineProperty(Material.prototype, 'forceSinglePass', {
  configurable: true,
  get(this: Material): boolean {
    return pinned.has(this) || onePassWillDo(this);
  },
  set(this: Material, on: boolean) {
    if (on) pinned.add(this);
    else pinned.delete(this);
  },
});
