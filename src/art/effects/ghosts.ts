import { AdditiveBlending, type Material, Mesh, MeshBasicMaterial, NormalBlending, type Object3D } from 'three';
import type { VFXSystem } from './system';
import type { GhostOptions } from './types';

/** Copies of figures that grow a little and fade away. They stand on the scene itself, not among the pools. */
export class Ghosts {
  private readonly shown = new Map<Object3D, Material>();

  constructor(private readonly vfx: VFXSystem) {}

  show(node: Object3D, options: GhostOptions): void {
    const { color = 0x7a3cff, opacity = 0.5, additive = false, duration = 0.45, delay = 0 } = options;
    const { vfx } = this;
    const clone = options.cloneFn ?? vfx.cloneFn ?? ((original: Object3D) => original.clone(true));
    node.updateWorldMatrix(true, true);
    const copy = clone(node);
    const blending = additive ? AdditiveBlending : NormalBlending;
    const material = new MeshBasicMaterial({ color, opacity, blending, transparent: true, depthWrite: false });
    copy.traverse((part) => {
      part.visible = true;
      if (!(part instanceof Mesh)) return;
      part.material = material;
      part.castShadow = part.receiveShadow = false;
      part.renderOrder = 5;
    });
    node.matrixWorld.decompose(copy.position, copy.quaternion, copy.scale);
    if (options.position) copy.position.copy(options.position);
    if (options.quaternion) copy.quaternion.copy(options.quaternion);
    const size = copy.scale.clone();
    copy.visible = false;
    this.shown.set(copy, material);
    vfx.after(delay, () => {
      // After a long frame it may be over before it was ever seen.
      if (!this.shown.has(copy)) return;
      copy.visible = true;
      vfx.scene.add(copy);
    });
    const fade = (p: number): void => {
      material.opacity = opacity * (1 - p) ** 2;
      copy.scale.copy(size).multiplyScalar(1 + 0.12 * p);
    };
    vfx.tween(duration, fade, delay, () => this.drop(copy));
  }

  /** Its shapes belong to the figure that it was copied from. */
  private drop(copy: Object3D): void {
    copy.removeFromParent();
    this.shown.get(copy)?.dispose();
    this.shown.delete(copy);
  }

  clear(): void {
    for (const copy of [...this.shown.keys()]) this.drop(copy);
  }
}
