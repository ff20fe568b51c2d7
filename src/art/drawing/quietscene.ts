import { type Object3D, Scene } from 'three';
import { HIDDEN_MASK } from './variants';

/** Of a group that is hidden so all parts are, a mesh may have others below it. */
const holdsMore = (thing: Object3D): boolean => thing.children.length > 0 && !('isGroup' in thing);

/**
 * A scene of a thousand things, most of which are hidden, rest, or are drawn by a batch in their place. The renderer
 * walks over all that hangs in a scene, several times for each picture: here it meets only what it may have to draw.
 */
export class QuietScene extends Scene {
  /** All that hangs in it, while a picture is drawn. */
  private whole: Object3D[] | null = null;
  private readonly shown: Object3D[] = [];
  /** So many things are drawn at most, besides the lights. */
  most = Number.POSITIVE_INFINITY;
  /** Before each picture, once everything is in its place. */
  prepare = (): void => {};

  /** What is hidden isn't asked where it is, nor what keeps its own matrices. */
  override updateMatrixWorld(): void {
    this.gather();
    for (const child of this.children) if (child.visible && child.matrixWorldAutoUpdate) child.updateMatrixWorld();
  }

  override onBeforeRender = (): void => {
    this.prepare();
    const { shown, children, most } = this;
    shown.length = 0;
    for (const child of children) {
      if (shown.length >= most && !('isLight' in child)) continue;
      if (child.visible && (child.layers.mask !== HIDDEN_MASK || holdsMore(child))) shown.push(child);
    }
    this.whole = children;
    this.children = shown;
  };

  override onAfterRender = (): void => this.gather();

  private gather(): void {
    if (this.whole) this.children = this.whole;
    this.whole = null;
  }

  override add(...things: Object3D[]): this {
    this.gather();
    return super.add(...things);
  }

  override remove(...things: Object3D[]): this {
    this.gather();
    return super.remove(...things);
  }
}

/** It stays where it is placed now, with all below it but those that move: nobody works out again where that is. */
export function still(thing: Object3D, moving: readonly Object3D[] = []): void {
  thing.traverse((part) => {
    if (moving.includes(part)) return;
    part.updateMatrix();
    part.matrixAutoUpdate = false;
  });
}

/** Brings up to date what keeps its own matrices: nobody asks it where it is until it is settled again. */
export function settle(thing: Object3D): void {
  thing.matrixWorldAutoUpdate = true;
  thing.updateMatrixWorld();
  thing.matrixWorldAutoUpdate = false;
}
