/*
 * Collects bars during a frame and draws them as two instanced layers, a dark back and a coloured
 * front. `add` writes plain numbers into one flat array; `flush` turns them into matrices facing
 * the camera and empties the queue. Bars therefore have to be added again before each flush.
 */
import {
  type Camera,
  Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Quaternion,
  Vector3,
} from 'three';
import { clamp } from '../../core/math';

/** All health bars of a court's view in two draws, seen through walls and figures. */

const MOST = 160;
/**
 * Per bar: x, y, z, width, share and colour, in the order in which `add` writes and `flush` reads
 * them.
 */
const NUMBERS = 6;

/**
 * Scratch objects shared by all batches; they hold nothing between two calls of `flush`.
 */
const quaternion = new Quaternion();
const matrix = new Matrix4();
const right = new Vector3();
const place = new Vector3();
const size = new Vector3();
const tint = new Color();

function layer(square: PlaneGeometry, material: MeshBasicMaterial, order: number): InstancedMesh {
  const mesh = new InstancedMesh(square, material, MOST);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  // The instances move each frame, so bounds worked out earlier could hide bars that are in view.
  mesh.frustumCulled = false;
  mesh.renderOrder = order;
  mesh.count = 0;
  return mesh;
}

export class BarBatch {
  private readonly square = new PlaneGeometry(1, 1);
  private readonly back: InstancedMesh;
  private readonly front: InstancedMesh;
  private readonly pend = new Float64Array(MOST * NUMBERS);
  private queued = 0;

  constructor(scene: Object3D) {
    const plain = { transparent: true, depthTest: false, depthWrite: false, fog: false } as const;
    this.back = layer(this.square, new MeshBasicMaterial({ ...plain, color: 0x140c0c, opacity: 0.7 }), 20);
    // Neither layer tests depth, so the order 21 after 20 is what keeps the front on top. Its
    // material stays white, and the colour of each instance shows unchanged.
    this.front = layer(this.square, new MeshBasicMaterial(plain), 21);
    this.front.instanceColor = new InstancedBufferAttribute(new Float32Array(3 * MOST), 3).setUsage(DynamicDrawUsage);
    scene.add(this.back, this.front);
  }

  /** Queues a bar for this frame; what comes after the last place isn't shown. */
  add(x: number, y: number, z: number, width: number, share: number, color: number): void {
    if (this.queued >= MOST) return;
    const at = this.queued++ * NUMBERS;
    const { pend } = this;
    pend[at] = x;
    pend[at + 1] = y;
    pend[at + 2] = z;
    pend[at + 3] = width;
    pend[at + 4] = clamp(share, 0, 1);
    pend[at + 5] = color;
  }

  /** Lays out what was queued, facing the camera; to be called right before drawing. */
  flush(camera: Camera): void {
    const { back, front, pend, queued } = this;
    camera.getWorldQuaternion(quaternion);
    // The camera's own right in the world, along which a bar is shortened.
    right.set(1, 0, 0).applyQuaternion(quaternion);
    for (let i = 0; i < queued; i++) {
      const at = i * NUMBERS;
      const width = pend[at + 3] as number;
      const share = pend[at + 4] as number;
      place.set(pend[at] as number, pend[at + 1] as number, pend[at + 2] as number);
      // The back sticks out by 0.03 at each end and 0.025 above and below, which makes the rim.
      back.setMatrixAt(i, matrix.compose(place, quaternion, size.set(width + 0.06, 0.13, 1)));
      // Its left end stays where it is.
      place.addScaledVector(right, (-width * (1 - share)) / 2);
      // An empty bar keeps a sliver of 0.001, as a scale of 0 would give a matrix that can't be
      // inverted.
      front.setMatrixAt(i, matrix.compose(place, quaternion, size.set(Math.max(0.001, width * share), 0.08, 1)));
      front.setColorAt(i, tint.setHex(pend[at + 5] as number));
    }
    for (const mesh of [back, front]) {
      // Also hides the bars of the last frame when fewer were queued, or none.
      mesh.count = queued;
      mesh.instanceMatrix.needsUpdate = true;
    }
    if (front.instanceColor) front.instanceColor.needsUpdate = true;
    this.queued = 0;
  }

  dispose(): void {
    // Both layers share this one square, so it is freed once, and the two materials one by one.
    this.square.dispose();
    for (const { material } of [this.back, this.front]) (material as MeshBasicMaterial).dispose();
  }
}
