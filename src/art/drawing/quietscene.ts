import { Scene } from 'three';

/** A scene of a thousand things: whatever is hidden and doesn't move by itself isn't asked where it is, nor what hangs on it. */
export class QuietScene extends Scene {
  override updateMatrixWorld(force?: boolean): void {
    for (const child of this.children) if (child.visible || child.matrixAutoUpdate) child.updateMatrixWorld(force);
  }
}
