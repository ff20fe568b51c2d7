import { angleDiff } from '../../core/math';

/** The fingers on a picture, or the mouse with its button down. One moves the picture or taps, two bring it nearer and turn it. */

interface Finger {
  x: number;
  y: number;
  readonly x0: number;
  readonly y0: number;
  /** Pixels from where it came down, at the farthest. */
  far: number;
  readonly touch: boolean;
}

export interface Pinch {
  /** How many times as far apart the two fingers are now. */
  readonly zoom: number;
  readonly turn: number;
  /** What lies between them. */
  readonly x: number;
  readonly y: number;
}

export interface Drag {
  /** Pixels since it last moved; with two fingers, those of the point between them. */
  readonly dx: number;
  readonly dy: number;
  readonly far: number;
  readonly pinch: Pinch | null;
}

export class Fingers {
  private readonly held = new Map<number, Finger>();
  /** Since the first one came down no other has touched anything on the page. */
  private alone = true;

  get size(): number {
    return this.held.size;
  }

  get first(): Readonly<Finger> | undefined {
    return this.held.values().next().value;
  }

  down({ pointerId, pointerType, clientX: x, clientY: y, isPrimary }: PointerEvent): void {
    // The first finger on the glass: of all others the page has missed that they were lifted.
    if (isPrimary) this.held.clear();
    this.alone = this.held.size === 0;
    if (this.alone) addEventListener('pointerdown', this.join, { capture: true, passive: true });
    this.held.set(pointerId, { x, y, x0: x, y0: y, far: 0, touch: pointerType === 'touch' });
  }

  private readonly join = (): void => {
    this.alone = false;
  };

  private pair(): { readonly apart: number; readonly angle: number; readonly x: number; readonly y: number } | null {
    const [a, b] = this.held.values();
    if (!a || !b) return null;
    const [dx, dy] = [b.x - a.x, b.y - a.y];
    return { apart: Math.max(1, Math.hypot(dx, dy)), angle: Math.atan2(dy, dx), x: a.x + dx / 2, y: a.y + dy / 2 };
  }

  /** Null for a pointer that isn't down here. */
  move({ pointerId, clientX, clientY }: PointerEvent): Drag | null {
    const finger = this.held.get(pointerId);
    if (!finger) return null;
    const before = this.pair();
    const [dx, dy] = [clientX - finger.x, clientY - finger.y];
    finger.x = clientX;
    finger.y = clientY;
    finger.far = Math.max(finger.far, Math.hypot(clientX - finger.x0, clientY - finger.y0));
    const { far } = finger;
    const now = this.pair();
    if (!before || !now) return { dx, dy, far, pinch: null };
    const { x, y } = now;
    const pinch = { zoom: now.apart / before.apart, turn: angleDiff(before.angle, now.angle), x, y };
    return { dx: x - before.x, dy: y - before.y, far, pinch };
  }

  /** How far a press has slipped that may have been a tap; endless when another finger has touched the page meanwhile. */
  up({ pointerId }: PointerEvent): number {
    const finger = this.held.get(pointerId);
    this.held.delete(pointerId);
    if (this.held.size === 0) removeEventListener('pointerdown', this.join, { capture: true });
    return finger && this.alone ? finger.far : Number.POSITIVE_INFINITY;
  }
}
