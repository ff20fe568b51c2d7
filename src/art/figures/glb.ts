import { type AnimationClip, Box3, BufferAttribute, Color, Mesh, type Object3D } from 'three';
import { inTime } from '../../settings/patience';

/**
 * Bodies that an artist has made: binary glTF files in `src/art/models/files`, which are part of the game when it is built.
 * They look toward +z, their meshes may be packed with meshopt, and parts that move are nodes named `body`, `head`, `jaw`,
 * `tail`, `weapon`, `arm_l`, `leg_l`, `wing_l` and so on, or `extra_1`, `extra_2`.
 */

const FILES = import.meta.glob<string>('../models/files/*.glb', { query: '?url', import: 'default' });

export interface LoadedModel {
  /** Height above its origin, in units of the model. */
  readonly top: number;
  readonly clips: readonly AnimationClip[];
  /** A body of its own for one figure, with bones of its own. */
  copy(): Object3D;
}

export type ModelLoader = (name: string) => Promise<LoadedModel>;

const fileOf = (name: string): string => `../models/files/${name}.glb`;
export const hasGlb = (name: string): boolean => Object.hasOwn(FILES, fileOf(name));

const WHITE = new Color(1, 1, 1);

const loads = new Map<string, Promise<LoadedModel>>();

/** Figures draw with materials of their own, which take all colours from the corners. */
function paintCorners(scene: Object3D): void {
  scene.traverse((part) => {
    if (!(part instanceof Mesh) || part.geometry.hasAttribute('color')) return;
    const { color = WHITE } = part.material as { readonly color?: Color };
    const { count } = part.geometry.getAttribute('position');
    const corners = new BufferAttribute(new Float32Array(3 * count), 3);
    for (let i = 0; i < count; i++) color.toArray(corners.array, 3 * i);
    part.geometry.setAttribute('color', corners);
  });
}

async function load(name: string): Promise<LoadedModel> {
  const url = await FILES[fileOf(name)]?.();
  if (!url) throw new Error(`There is no model file ${name}.glb.`);
  const [{ GLTFLoader }, { MeshoptDecoder }, { clone }] = await Promise.all([
    import('three/examples/jsm/loaders/GLTFLoader.js'),
    import('three/examples/jsm/libs/meshopt_decoder.module.js'),
    import('three/examples/jsm/utils/SkeletonUtils.js'),
  ]);
  const { scene, animations } = await new GLTFLoader().setMeshoptDecoder(MeshoptDecoder).loadAsync(url);
  paintCorners(scene);
  return { top: new Box3().setFromObject(scene).max.y, clips: animations, copy: () => clone(scene) };
}

/** Loads a body before its figure is met; there is nothing to wait for without a file, or when it can't be had. */
export async function fetchGlb(name: string | undefined): Promise<void> {
  if (name !== undefined && hasGlb(name)) await inTime(loadGlb(name)).catch(() => {});
}

/** Each file is loaded once, and all figures copy what it holds; after a failure the next figure tries again. */
export function loadGlb(name: string): Promise<LoadedModel> {
  const known = loads.get(name);
  if (known) return known;
  const loading = load(name).catch((error: unknown) => {
    loads.delete(name);
    throw error;
  });
  loads.set(name, loading);
  return loading;
}
