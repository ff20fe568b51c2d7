/*
 * Flies a fixed number of colored points under gravity until their time is up or they touch the
 * ground. emit fills the slots in turn, and update moves them, parks the dead far below the ground
 * and keeps count of the living. With none alive, update does next to nothing.
 */
import { BufferAttribute, BufferGeometry, Color, DynamicDrawUsage, type Object3D, Points, PointsMaterial } from 'three';

/** Dust from brooms and drops from watering cans. */

const HIDDEN_Y = -99;
const GROUND_Y = 0.02;

const tint = new Color();

export class SpeckEmitter {
  readonly points: Points<BufferGeometry, PointsMaterial>;
  private readonly spots: BufferAttribute;
  private readonly tints: BufferAttribute;
  private readonly places: Float32Array;
  private readonly colors: Float32Array;
  private readonly speeds: Float32Array;
  private readonly lives: Float32Array;
  private readonly falls: Float32Array;
  private next = 0;
  /**
   * Must match the number of slots with a life above 0, since update stops working at 0.
   */
  alive = 0;

  constructor(
    parent: Object3D,
    private readonly n = 120,
  ) {
    this.places = new Float32Array(3 * n);
    this.colors = new Float32Array(3 * n);
    this.speeds = new Float32Array(3 * n);
    this.lives = new Float32Array(n);
    this.falls = new Float32Array(n);
    this.spots = new BufferAttribute(this.places, 3).setUsage(DynamicDrawUsage);
    this.tints = new BufferAttribute(this.colors, 3).setUsage(DynamicDrawUsage);
    const cloud = new BufferGeometry().setAttribute('position', this.spots).setAttribute('color', this.tints);
    this.points = new Points(cloud, new PointsMaterial({ size: 0.09, vertexColors: true }));
    // The points move after the bounds are first worked out, so culling by those could hide them.
    this.points.frustumCulled = false;
    this.points.userData.noAo = true;
    this.clear();
    parent.add(this.points);
  }

  /** A full emitter gives up its oldest speck. */
  emit(
    x: number,
    y: number,
    z: number,
    vx: number,
    vy: number,
    vz: number,
    life: number,
    color: number,
    gravity: number,
  ): void {
    const i = this.next;
    this.next = (i + 1) % this.n;
    // A speck that is overwritten while flying has been counted already.
    if ((this.lives[i] ?? 0) <= 0) this.alive++;
    const at = 3 * i;
    this.places[at] = x;
    this.places[at + 1] = y;
    this.places[at + 2] = z;
    this.speeds[at] = vx;
    this.speeds[at + 1] = vy;
    this.speeds[at + 2] = vz;
    tint.set(color).toArray(this.colors, at);
    this.lives[i] = life;
    this.falls[i] = gravity;
    // The new place isn't marked here: the next update uploads it and makes the points visible.
    this.tints.needsUpdate = true;
  }

  /** Whether any speck is still flying. */
  update(dt: number): boolean {
    this.points.visible = this.alive > 0;
    if (!this.alive) return false;
    const { places, speeds, lives, falls } = this;
    for (let i = 0; i < this.n; i++) {
      const life = lives[i] as number;
      if (life <= 0) continue;
      const at = 3 * i;
      speeds[at + 1] = (speeds[at + 1] as number) - (falls[i] as number) * dt;
      for (let k = at; k < at + 3; k++) places[k] = (places[k] as number) + (speeds[k] as number) * dt;
      lives[i] = life - dt;
      // Goes on while time is left and it is above the ground; either end frees the slot.
      if (life > dt && (places[at + 1] as number) >= GROUND_Y) continue;
      lives[i] = 0;
      places[at + 1] = HIDDEN_Y;
      this.alive--;
    }
    this.spots.needsUpdate = true;
    // Also true in the frame in which the last speck dies, so its parked place still gets
    // uploaded; the next call hides the points and answers false.
    return true;
  }

  clear(): void {
    this.lives.fill(0);
    for (let i = 0; i < this.n; i++) this.places[3 * i + 1] = HIDDEN_Y;
    this.alive = 0;
    this.points.visible = false;
  }
}
