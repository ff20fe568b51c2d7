/*
 * Keeps a fixed number of instances, each addressed by its index. Placing, hiding, painting and
 * flapping write one slot of a buffer and mark that buffer for upload, so a creature stays as it
 * is until its slot is written again. A matrix of zero scale hides a creature, and putting it
 * somewhere shows it again.
 */
import {
  type BufferGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Material,
  Matrix4,
  Object3D,
  type Scene,
} from 'three';

/** Many small creatures of one shape: one draw call, each with a place, a heading and a size. */

const pose = new Object3D();
// Pitch is applied first, then roll, then yaw, so a creature banks about its own axis whatever its
// heading.
pose.rotation.order = 'YXZ';
const nowhere = new Matrix4().makeScale(0, 0, 0);
const tint = new Color();

export class Swarm extends InstancedMesh<BufferGeometry, Material> {
  /** Phase, beats, swing and gliding of each creature's wings. */
  private readonly flaps: InstancedBufferAttribute;

  constructor(scene: Scene, geometry: BufferGeometry, material: Material, count: number) {
    super(geometry, material, count);
    this.flaps = new InstancedBufferAttribute(new Float32Array(count * 4), 4);
    // The attribute sits on the geometry itself, so two swarms must not share one: the second
    // would replace the first one's wings.
    geometry.setAttribute('aFl', this.flaps);
    this.instanceMatrix.setUsage(DynamicDrawUsage);
    this.frustumCulled = false;
    this.userData.noBatch = true;
    for (let i = 0; i < count; i++) this.hide(i);
    scene.add(this);
  }

  flap(i: number, phase: number, beats: number, swing: number, glides: boolean): void {
    this.flaps.setXYZW(i, phase, beats, swing, glides ? 1 : 0);
    this.flaps.needsUpdate = true;
  }

  paint(i: number, color: number): void {
    this.setColorAt(i, tint.set(color));
    if (this.instanceColor) this.instanceColor.needsUpdate = true;
  }

  hide(i: number): void {
    this.setMatrixAt(i, nowhere);
    this.instanceMatrix.needsUpdate = true;
  }

  put(i: number, x: number, y: number, z: number, yaw: number, size: number, roll = 0, pitch = 0): void {
    pose.position.set(x, y, z);
    pose.rotation.set(roll, yaw, pitch);
    pose.scale.setScalar(size);
    pose.updateMatrix();
    this.setMatrixAt(i, pose.matrix);
    this.instanceMatrix.needsUpdate = true;
  }
}
