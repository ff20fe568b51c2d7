import {
  DataTexture,
  DynamicDrawUsage,
  InstancedMesh,
  LinearFilter,
  Matrix4,
  MeshBasicMaterial,
  PlaneGeometry,
  type Scene,
} from 'three';
import { RIGHT_ANGLE } from './kit';

/** Soft dark spots under figures, where real shadows are off or faint. */

/** Spots are larger while they stand in for real shadows. */
export const BLOB_GROW = 1.35;
/** How far they then shift away from the sun, in their own radii. */
export const BLOB_SHIFT = 0.45;

const OPACITY = 0.6;
const TEXELS = 64;

function blobTexture(): DataTexture {
  const texels = new Uint8Array(TEXELS * TEXELS * 4).fill(255);
  const middle = TEXELS / 2;
  for (let i = 0; i < TEXELS * TEXELS; i++) {
    const x = (i % TEXELS) + 0.5 - middle;
    const y = Math.floor(i / TEXELS) + 0.5 - middle;
    const d = Math.min(1, Math.hypot(x, y) / middle);
    texels[i * 4 + 3] = Math.round(255 * (1 - d * d) ** 1.8 * (1 - 0.25 * d));
  }
  const texture = new DataTexture(texels, TEXELS, TEXELS);
  texture.magFilter = texture.minFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

const matrix = new Matrix4();

/** Each frame: `begin`, one `put` for each figure, `end`. */
export class ShadowDecals {
  private readonly square = new PlaneGeometry(1, 1).rotateX(-RIGHT_ANGLE);
  private readonly material = new MeshBasicMaterial({
    color: 0x1a140c,
    map: blobTexture(),
    transparent: true,
    opacity: OPACITY,
    depthWrite: false,
    // Never fights with the ground it lies on.
    polygonOffset: true,
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  });
  private mesh: InstancedMesh;
  private count = 0;
  private grow = 1;
  private shiftX = 0;
  private shiftZ = 0;

  constructor(
    private readonly scene: Scene,
    private capacity = 256,
  ) {
    this.mesh = this.layer();
  }

  private layer(): InstancedMesh {
    const mesh = new InstancedMesh(this.square, this.material, this.capacity);
    mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    mesh.count = 0;
    mesh.frustumCulled = false;
    mesh.visible = false;
    this.scene.add(mesh);
    return mesh;
  }

  private widen(): void {
    const old = this.mesh;
    this.capacity *= 2;
    this.mesh = this.layer();
    this.mesh.instanceMatrix.array.set(old.instanceMatrix.array);
    this.scene.remove(old);
    old.dispose();
  }

  begin(grow = 1, shiftX = 0, shiftZ = 0): void {
    this.count = 0;
    this.grow = grow;
    this.shiftX = shiftX;
    this.shiftZ = shiftZ;
  }

  /** `k` is 1 for a figure on the ground and smaller the higher it is. */
  put(x: number, y: number, z: number, radius: number, k: number): void {
    if (this.count === this.capacity) this.widen();
    const r = radius * this.grow;
    const size = 2 * r * (0.75 + 0.25 * k);
    matrix.makeScale(size, 1, size).setPosition(x + this.shiftX * r, y + 0.03, z + this.shiftZ * r);
    this.mesh.setMatrixAt(this.count++, matrix);
  }

  end(strength: number): void {
    const { mesh, count } = this;
    mesh.visible = strength > 0.01 && count > 0;
    this.material.opacity = OPACITY * Math.min(1, strength);
    if (count === 0 && mesh.count === 0) return;
    mesh.count = count;
    mesh.instanceMatrix.needsUpdate = true;
  }

  dispose(): void {
    this.scene.remove(this.mesh);
    this.mesh.dispose();
    this.square.dispose();
    this.material.map?.dispose();
    this.material.dispose();
  }
}
