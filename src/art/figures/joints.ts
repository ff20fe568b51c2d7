import type { Euler, Object3D } from 'three';

/** The named parts of a model file, which turn from where the artist left them. */
export class Joints {
  /** Parts without a name of their own, such as tentacles, in the order of the model. */
  readonly extra: Object3D[] = [];
  private readonly named = new Map<string, Object3D>();
  private readonly rest = new Map<Object3D, Euler>();

  constructor(model?: Object3D) {
    model?.traverse((node) => {
      if (!node.name || 'isMesh' in node) return;
      if (/^extra_\d+$/.test(node.name)) this.extra.push(node);
      else if (!this.named.has(node.name)) this.named.set(node.name, node);
      this.rest.set(node, node.rotation.clone());
    });
  }

  /** Nothing happens to a part that the model lacks. */
  turn(part: string | Object3D, x: number, y = 0, z = 0): void {
    const node = typeof part === 'string' ? this.named.get(part) : part;
    const rest = node && this.rest.get(node);
    if (rest) node.rotation.set(rest.x + x, rest.y + y, rest.z + z, rest.order);
  }

  /** All parts turn about their axes in this order. */
  setOrder(order: Euler['order']): void {
    for (const [node, rest] of this.rest) {
      rest.reorder(order);
      node.rotation.copy(rest);
    }
  }
}
