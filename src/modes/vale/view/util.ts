import {
  BatchedMesh,
  BufferAttribute,
  type BufferGeometry,
  CanvasTexture,
  Color,
  InstancedMesh,
  Light,
  type Material,
  Mesh,
  MeshLambertMaterial,
  type Object3D,
  SkinnedMesh,
  SRGBColorSpace,
  Texture,
} from 'three';
import { canvasPen } from '../../../art/drawing/paint';
import { withDetail } from '../../../art/models/detail';
import { loosened } from '../../../art/models/kit';

/** What all of the Vale's view shares: one form of solid things, soft spots, and the clearing up. */

const KEPT = new Set(['position', 'normal', 'color', 'mat']);

/** Ready for models from elsewhere: loose triangles with the position, normal, colour and surface that all others have. */
export function mergeReady(geometry: BufferGeometry): BufferGeometry {
  if (!geometry.getAttribute('position')) return geometry;
  const ready = loosened(geometry);
  for (const name of Object.keys(ready.attributes)) if (!KEPT.has(name)) ready.deleteAttribute(name);
  const { count } = ready.getAttribute('position');
  if (!ready.getAttribute('normal')) ready.computeVertexNormals();
  if (!ready.getAttribute('color')) {
    ready.setAttribute('color', new BufferAttribute(new Float32Array(count * 3).fill(1), 3));
  }
  if (!ready.getAttribute('mat')) ready.setAttribute('mat', new BufferAttribute(new Float32Array(count), 1));
  ready.morphAttributes = {};
  return ready;
}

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

/** Hue, saturation added, lightness at black, share of the old lightness; in the order of the lands. */
const TINT_ROWS = [
  [0.26, 0.25, 0.08, 0.85],
  [0.07, 0.35, 0.1, 0.85],
  [0.56, 0.3, 0.22, 0.8],
  [0.03, 0.5, 0.06, 0.75],
  [0.76, 0.35, 0.1, 0.8],
] as const;

/** Ready for beasts that live in several lands: recolours a copy of a model; eyes, teeth and shadows keep their colours. */
export function tintModel(root: Object3D, row: number): void {
  const [hue, saturation, base, share] = TINT_ROWS[row] ?? TINT_ROWS[0];
  const tint = new Color();
  const hsl = { h: 0, s: 0, l: 0 };
  root.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const geometry = (part.geometry as BufferGeometry).clone();
    part.geometry = geometry;
    const color = geometry.getAttribute('color');
    if (!color) return;
    for (let i = 0; i < color.count; i++) {
      tint.setRGB(color.getX(i), color.getY(i), color.getZ(i)).getHSL(hsl, SRGBColorSpace);
      if (hsl.l < 0.06 || (hsl.s < 0.12 && hsl.l > 0.75)) continue;
      const h = (hue + (hsl.h - 0.3) * 0.15 + 1) % 1;
      tint.setHSL(h, Math.min(1, 0.3 * hsl.s + saturation), base + hsl.l * share, SRGBColorSpace);
      color.setXYZ(i, tint.r, tint.g, tint.b);
    }
    color.needsUpdate = true;
  });
}
