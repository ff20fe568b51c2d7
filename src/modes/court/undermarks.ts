/*
 * Draws soft shadows and coloured rings under figures with two instanced meshes. In each frame the
 * owner calls `begin`, then `blob` and `ring` for the figures, then `end`, which marks the
 * gathered data for upload. Since `begin` sets the counts back to 0, a mark that isn't laid again
 * is gone.
 */
import {
  CanvasTexture,
  Color,
  DynamicDrawUsage,
  Group,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
  PlaneGeometry,
  RingGeometry,
} from 'three';
import { RIGHT_ANGLE } from '../../art/models/kit';

/** What lies under a court's figures: a soft shadow and the ring of their side, all in two draws. */

const MOST = 160;
/**
 * Side of the shadow's texture in pixels.
 */
const GRADIENT = 64;

/**
 * Scratch objects, overwritten by each mark, so that laying marks allocates nothing.
 */
const matrix = new Matrix4();
const tint = new Color();

function softShadow(): CanvasTexture {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = GRADIENT;
  const pen = canvas.getContext('2d');
  // Without a 2D context the canvas stays clear and the shadows are merely invisible.
  if (pen) {
    const half = GRADIENT / 2;
    const fade = pen.createRadialGradient(half, half, 0, half, half, half);
    fade.addColorStop(0, 'rgba(0,0,0,0.55)');
    fade.addColorStop(0.6, 'rgba(0,0,0,0.3)');
    fade.addColorStop(1, 'rgba(0,0,0,0)');
    pen.fillStyle = fade;
    pen.fillRect(0, 0, GRADIENT, GRADIENT);
  }
  return new CanvasTexture(canvas);
}

function layer(geometry: PlaneGeometry | RingGeometry, material: MeshBasicMaterial, order: number): InstancedMesh {
  const mesh = new InstancedMesh(geometry.rotateX(-RIGHT_ANGLE), material, MOST);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  // Culling goes by bounds that don't follow the instances as they move, so it could hide marks
  // that are in view.
  mesh.frustumCulled = false;
  mesh.renderOrder = order;
  mesh.count = 0;
  return mesh;
}

export class UnderMarks {
  readonly group = new Group();
  private readonly texture = softShadow();
  private readonly blobs: InstancedMesh;
  private readonly rings: InstancedMesh;

  constructor() {
    const plain = { transparent: true, depthWrite: false } as const;
    // Draws the shadow a little nearer in depth, against flicker with the ground just beneath it.
    const offset = { polygonOffset: true, polygonOffsetFactor: -1, polygonOffsetUnits: -1 } as const;
    this.blobs = layer(new PlaneGeometry(1, 1), new MeshBasicMaterial({ ...plain, ...offset, map: this.texture }), 1);
    // The higher render order puts rings over shadows.
    this.rings = layer(new RingGeometry(0.4, 0.52, 32), new MeshBasicMaterial({ ...plain, opacity: 0.9 }), 2);
    // `setColorAt` would make this buffer by itself, but without the hint that it changes often.
    this.rings.instanceColor = new InstancedBufferAttribute(new Float32Array(3 * MOST), 3).setUsage(DynamicDrawUsage);
    this.group.add(this.blobs, this.rings);
  }

  /** Before the figures of a frame. */
  begin(): void {
    this.blobs.count = this.rings.count = 0;
  }

  blob(x: number, y: number, z: number, size: number): void {
    lay(this.blobs, x, y + 0.02, z, size);
  }

  ring(x: number, y: number, z: number, size: number, color: number): void {
    // A ring without room answers -1, and no colour may be written there.
    const at = lay(this.rings, x, y + 0.035, z, size);
    if (at >= 0) this.rings.setColorAt(at, tint.setHex(color));
  }

  end(): void {
    this.blobs.instanceMatrix.needsUpdate = true;
    this.rings.instanceMatrix.needsUpdate = true;
    if (this.rings.instanceColor) this.rings.instanceColor.needsUpdate = true;
  }

  dispose(): void {
    this.texture.dispose();
    for (const mesh of [this.blobs, this.rings]) {
      mesh.geometry.dispose();
      (mesh.material as MeshBasicMaterial).dispose();
      mesh.dispose();
    }
  }
}

/** Answers its place, -1 when there is no room. */
function lay(mesh: InstancedMesh, x: number, y: number, z: number, size: number): number {
  // Marks beyond `MOST` are dropped silently, as the buffers can't grow.
  if (mesh.count >= MOST) return -1;
  mesh.setMatrixAt(mesh.count, matrix.makeScale(size, 1, size).setPosition(x, y, z));
  // Answers the old count, which is the place just filled: the first mark gets 0 and leaves the
  // count at 1.
  return mesh.count++;
}
