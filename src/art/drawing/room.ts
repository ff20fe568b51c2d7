import {
  InstancedMesh,
  type Material,
  type Object3D,
  type PerspectiveCamera,
  Texture,
  type WebGLRenderer,
} from 'three';

/** What every room over the city does with its picture, and with the graphics card when it closes. */

interface Picture {
  readonly R: WebGLRenderer;
  readonly camera: PerspectiveCamera;
  width: number;
  height: number;
}

/** Whoever has no host to draw for it sees to the canvas itself. */
export function fitPicture(view: Picture, host: unknown): void {
  const { R, camera } = view;
  if (!host) R.setSize(innerWidth, innerHeight, false);
  view.width = Math.max(1, R.domElement.clientWidth);
  view.height = Math.max(1, R.domElement.clientHeight);
  camera.aspect = view.width / view.height;
  camera.updateProjectionMatrix();
}

interface Disposable {
  dispose(): void;
}

interface Drawn extends Object3D {
  readonly geometry?: Disposable;
  readonly material?: Material | Material[];
}

/** A scene's instances, shapes and materials, each once. */
export function sceneParts(scene: Object3D): Set<Disposable> {
  const parts = new Set<Disposable>();
  scene.traverse((object: Drawn) => {
    if (object instanceof InstancedMesh) parts.add(object);
    if (object.geometry) parts.add(object.geometry);
    for (const material of [object.material ?? []].flat()) parts.add(material);
  });
  return parts;
}

export function giveBack(parts: Iterable<Disposable>): void {
  for (const part of parts) part.dispose();
}

/** For a room that shares its materials' textures with nobody. */
export function giveBackPainted(parts: Iterable<Disposable>): void {
  for (const part of parts) {
    for (const value of Object.values(part)) if (value instanceof Texture) value.dispose();
    part.dispose();
  }
}
