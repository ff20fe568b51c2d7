import { Box3, type Object3D } from 'three';

/** Bodies that an artist has made: binary glTF files in `src/models/files`, which are part of the game when it is built. */

const FILES = import.meta.glob<string>('../models/files/*.glb', { query: '?url', import: 'default' });

export interface LoadedModel {
  readonly o: Object3D;
  /** Height above its origin, in units of the model. */
  readonly top: number;
}

const fileOf = (name: string): string => `../models/files/${name}.glb`;
export const hasGlb = (name: string): boolean => Object.hasOwn(FILES, fileOf(name));

const loads = new Map<string, Promise<LoadedModel>>();

async function load(name: string): Promise<LoadedModel> {
  const url = await FILES[fileOf(name)]?.();
  if (!url) throw new Error(`There is no model file ${name}.glb.`);
  const { GLTFLoader } = await import('three/examples/jsm/loaders/GLTFLoader.js');
  const { scene } = await new GLTFLoader().loadAsync(url);
  return { o: scene, top: new Box3().setFromObject(scene).max.y };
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
