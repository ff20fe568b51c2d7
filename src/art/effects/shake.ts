import { type Camera, Vector3 } from 'three';

/** Shakes a camera and puts it back, unless somebody else has moved it since. */
export class CameraShake {
  private strength = 0;
  private end = 0;
  private duration = 1;
  private applied = false;
  private readonly offset = new Vector3();
  private readonly left = new Vector3();

  /** A stronger shake that still runs goes on instead. */
  start(strength: number, duration: number, time: number): void {
    if (time < this.end && this.strength > strength) return;
    this.strength = strength;
    this.duration = duration;
    this.end = time + duration;
  }

  apply({ position }: Camera, time: number): void {
    if (this.applied && position.equals(this.left)) position.sub(this.offset);
    this.applied = false;
    const rest = this.end - time;
    if (rest <= 0) return;
    const r = (rest / this.duration) ** 2 * this.strength;
    const phase = time * 60;
    const { sin } = Math;
    this.offset.set(sin(1.13 * phase) * r, sin(0.91 * phase + 1.7) * r * 0.6, sin(1.37 * phase + 4.1) * r);
    this.left.copy(position.add(this.offset));
    this.applied = true;
  }
}
