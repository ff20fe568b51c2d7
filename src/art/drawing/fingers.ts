import { angleDiff } from '../../core/math';

/** The fingers on a 3D view or map, or the mouse with its button down: one drags or taps, two zoom and turn. */

interface Finger {
  x: number;
  y: number;
  readonly x0: number;
  readonly y0: number;
  /** The farthest that it has been from where it came down, in pixels. */
  far: number;
  readonly touch: boolean;
}

export interface Pinch {
  /** Distance between the fingers as a factor of the last one. */
  readonly zoom: number;
  readonly turn: number;
  /** The point midway between them. */
  readonly x: number;
  readonly y: number;
}

export interface Drag {
  /** Pixels since the last event: of the finger, or of the point midway between two. */
  readonly dx: number;
  readonly dy: number;
  readonly far: number;
  readonly pinch: Pinch | null;
}

export class Fingers {
  private readonly held = new Map<number, Finger>();
  /** No second finger has touched the page since the first one came down. */
  private alone = true;

  get size(): number {
    return this.held.size;
  }

  get first(): Readonly<Finger> | undefined {
    return this.held.values().next().value;
  }

  down({ pointerId, pointerType, clientX: x, clientY: y, isPrimary }: PointerEvent): void {
    // `isPrimary` means that no other finger is down: any that are still held here were lifted unnoticed.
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

  /** How far the finger strayed, in pixels, to tell a tap from a drag; infinite if a second finger touched the page. */
  up({ pointerId }: PointerEvent): number {
    const finger = this.held.get(pointerId);
    this.held.delete(pointerId);
    if (this.held.size === 0) removeEventListener('pointerdown', this.join, { capture: true });
    return finger && this.alone ? finger.far : Number.POSITIVE_INFINITY;
  }
}
