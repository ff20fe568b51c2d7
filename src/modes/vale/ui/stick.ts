import { clamp } from '../../../core/math';

/** The virtual joystick: it appears under the thumb and comes along when the thumb strays. */

const RADIUS = 56;
const EDGE = RADIUS + 8;
/** Thumbs never rest in the very middle. */
const DEAD = 0.14;
/** The part of the window, from the left, in which a touch walks. */
export const WALK_SIDE = 0.45;

export class Stick {
  /** The finger on it, -1 for none. */
  pointer = -1;
  private x = 0;
  private y = 0;
  private kx = 0;
  private ky = 0;

  constructor(
    private readonly ring: HTMLElement,
    private readonly knob: HTMLElement,
  ) {}

  grab(pointer: number, px: number, py: number): void {
    this.pointer = pointer;
    this.x = clamp(px, EDGE, WALK_SIDE * innerWidth);
    this.y = clamp(py, EDGE, innerHeight - EDGE);
    this.kx = this.ky = 0;
    this.ring.classList.add('axh-on');
    this.move(px, py);
  }

  move(px: number, py: number): void {
    const far = Math.hypot(px - this.x, py - this.y) / RADIUS;
    if (far > 1) {
      this.x = px - (px - this.x) / far;
      this.y = py - (py - this.y) / far;
    }
    this.kx = (px - this.x) / RADIUS;
    this.ky = (py - this.y) / RADIUS;
    this.ring.style.transform = `translate(${this.x - RADIUS}px, ${this.y - RADIUS}px)`;
    this.knob.style.transform = `translate(${this.kx * RADIUS}px, ${this.ky * RADIUS}px)`;
  }

  release(): void {
    this.pointer = -1;
    this.kx = this.ky = 0;
    this.ring.classList.remove('axh-on');
  }

  /** Where it points, right and down, at most 1 long. */
  read(out: { x: number; y: number }): void {
    const length = Math.hypot(this.kx, this.ky);
    const k = length > DEAD ? Math.min(1, (length - DEAD) / (1 - DEAD)) / length : 0;
    out.x = this.kx * k;
    out.y = this.ky * k;
  }
}
