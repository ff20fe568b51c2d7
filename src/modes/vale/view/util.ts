import {
  BatchedMesh,
  CanvasTexture,
  InstancedMesh,
  Light,
  type Material,
  MeshLambertMaterial,
  type Object3D,
  SkinnedMesh,
  SRGBColorSpace,
  Texture,
} from 'three';
import { canvasPen } from '../../../art/drawing/paint';
import { withDetail } from '../../../art/models/detail';

/** What all of the Vale's view shares: one form of solid things, soft spots, and the clearing up. */

let solid: MeshLambertMaterial | undefined;

/** For everything with vertex colours. A view that closes disposes it; the next one uses it again. */
export function sharedSolidMaterial(): MeshLambertMaterial {
  solid ??= withDetail(new MeshLambertMaterial({ vertexColors: true }));
  return solid;
}

type Disposable = { dispose(): void };

function texturesOf(material: Material): Texture[] {
  const { uniforms } = material as { uniforms?: Record<string, { value: unknown }> };
  const values = [...Object.values(material), ...Object.values(uniforms ?? {}).map(({ value }) => value)];
  return values.filter((value): value is Texture => value instanceof Texture);
}

/** Gives back everything that a tree holds on the graphics card, each thing once, but nothing of `keep`. */
export function disposeTree(root: Object3D, keep: ReadonlySet<unknown> = new Set()): void {
  const done = new Set<unknown>(keep);
  const release = (thing: Disposable | undefined): void => {
    if (!thing || done.has(thing)) return;
    done.add(thing);
    thing.dispose();
  };
  root.traverse((node) => {
    const { geometry, material } = node as { geometry?: Disposable; material?: Material | Material[] };
    release(geometry);
    for (const each of material ? [material].flat() : []) {
      if (done.has(each)) continue;
      texturesOf(each).forEach(release);
      release(each);
    }
    // Shadow maps, instances and bones.
    if (node instanceof Light || node instanceof InstancedMesh || node instanceof BatchedMesh) release(node);
    if (node instanceof SkinnedMesh) release(node.skeleton);
  });
}

function radialTexture(size: number, stops: readonly (readonly [at: number, color: string])[]): CanvasTexture {
  const pen = canvasPen(size);
  const half = size / 2;
  const fade = pen.createRadialGradient(half, half, 0, half, half, half);
  for (const [at, color] of stops) fade.addColorStop(at, color);
  pen.fillStyle = fade;
  pen.fillRect(0, 0, size, size);
  const texture = new CanvasTexture(pen.canvas);
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

/** The same colour, fainter. */
const fainter = (rgba: string, share: number): string =>
  rgba.replace(/([\d.]+)\s*\)$/, (_, alpha: string) => `${Number(alpha) * share})`);

/** The soft shadow under somebody's feet. */
export const blobShadowTexture = (inner = 'rgba(0,0,0,0.55)', outer = 'rgba(0,0,0,0)'): CanvasTexture =>
  radialTexture(64, [
    [0, inner],
    [0.55, fainter(inner, 0.6)],
    [1, outer],
  ]);

export const softDotTexture = (): CanvasTexture =>
  radialTexture(32, [
    [0, 'rgba(255,255,255,1)'],
    [0.35, 'rgba(255,255,255,0.55)'],
    [1, 'rgba(255,255,255,0)'],
  ]);
