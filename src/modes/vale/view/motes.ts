import { AdditiveBlending, BufferAttribute, BufferGeometry, DynamicDrawUsage, Points, PointsMaterial } from 'three';
import { seededRandom } from '../../../core/rand';
import { biomeMix } from './fields';
import { softDotTexture } from './util';

/** What hangs in the air round the camera: fireflies, dust, snow and embers, by land. */

/** In linear light, and how brightly. */
const MOTE_COLOR = [
  [0.84, 1, 0.4],
  [0.95, 0.72, 0.45],
  [0.9, 0.96, 1],
  [1, 0.42, 0.12],
  [0.68, 0.4, 1],
] as const;
const MOTE_BRIGHT = [0.5, 0.08, 0.34, 0.8, 0.45] as const;

/** The window that is filled, about the point the camera looks at: half its width, its far and its near edge. */
const HALF = 24;
const MOTE_Z_NEAR = -28;
const MOTE_Z_FAR = 13;
const DEPTH = MOTE_Z_FAR - MOTE_Z_NEAR;

function wrapped(value: number, low: number, size: number): number {
  if (value < low) return value + size;
  return value > low + size ? value - size : value;
}

export class AmbientMotes {
  readonly points: Points<BufferGeometry, PointsMaterial>;
  private readonly random = seededRandom(4242);
  private readonly x: Float32Array;
  private readonly z: Float32Array;
  /** Height as it is kept; each kind draws its own from it. */
  private readonly y: Float32Array;
  private readonly phase: Float32Array;
  private readonly speed: Float32Array;
  /** Whoever lies below the blend belongs to the second land. */
  private readonly chooser: Float32Array;
  private readonly place: BufferAttribute;
  private readonly light: BufferAttribute;
  private placed = false;

  constructor(private readonly n: number) {
    const { random } = this;
    [this.x, this.z, this.y, this.phase, this.speed, this.chooser] = Array.from(
      { length: 6 },
      () => new Float32Array(n),
    ) as [Float32Array, Float32Array, Float32Array, Float32Array, Float32Array, Float32Array];
    for (let i = 0; i < n; i++) {
      this.phase[i] = 2 * Math.PI * random();
      this.speed[i] = random();
      this.chooser[i] = random();
      this.y[i] = 10 * random();
    }
    this.place = new BufferAttribute(new Float32Array(n * 3), 3).setUsage(DynamicDrawUsage);
    this.light = new BufferAttribute(new Float32Array(n * 3), 3).setUsage(DynamicDrawUsage);
    const geometry = new BufferGeometry().setAttribute('position', this.place).setAttribute('color', this.light);
    const material = new PointsMaterial({
      size: 0.42,
      map: softDotTexture(),
      vertexColors: true,
      transparent: true,
      depthWrite: false,
      blending: AdditiveBlending,
      fog: false,
    });
    this.points = new Points(geometry, material);
    this.points.frustumCulled = false;
    this.points.renderOrder = 2;
  }

  /** (cx, cz) is what the camera looks at. */
  update(dt: number, time: number, cx: number, cz: number): void {
    const { n, x, z } = this;
    if (n === 0) return;
    if (!this.placed) {
      this.placed = true;
      for (let i = 0; i < n; i++) {
        x[i] = cx - HALF + 2 * HALF * this.random();
        z[i] = cz + MOTE_Z_NEAR + DEPTH * this.random();
      }
    }
    const { a, b, t } = biomeMix(cx, cz);
    const step = Math.min(dt, 0.1);
    for (let i = 0; i < n; i++) {
      const kind = (this.chooser[i] as number) < t ? b : a;
      this.drift(i, kind, step, time);
      x[i] = wrapped(x[i] as number, cx - HALF, 2 * HALF);
      z[i] = wrapped(z[i] as number, cz + MOTE_Z_NEAR, DEPTH);
      this.place.setXYZ(i, x[i] as number, this.height, z[i] as number);
      const [red, green, blue] = MOTE_COLOR[kind];
      this.light.setXYZ(i, red * this.bright, green * this.bright, blue * this.bright);
    }
    this.place.needsUpdate = true;
    this.light.needsUpdate = true;
  }

  /** Of the mote that drifted last: where it is drawn, and how brightly. */
  private height = 0;
  private bright = 0;

  private drift(i: number, kind: 0 | 1 | 2 | 3 | 4, step: number, time: number): void {
    const ph = this.phase[i] as number;
    const speed = this.speed[i] as number;
    let dx = 0;
    let dz = 0;
    let y = this.y[i] as number;
    this.bright = MOTE_BRIGHT[kind];
    switch (kind) {
      case 0:
        dx = 0.3 * Math.sin(0.3 * time + ph);
        dz = 0.3 * Math.cos(0.25 * time + ph);
        this.height = 0.5 + (y % 4) + 0.4 * Math.sin(0.8 * time + ph);
        break;
      case 1:
        dx = 1.2 + 1.4 * speed;
        dz = 0.3 * Math.sin(0.5 * time + ph);
        this.height = 0.3 + (y % 3) + 0.2 * Math.sin(time + ph);
        break;
      case 2:
        y -= (1.1 + 0.7 * speed) * step;
        dx = 0.3 + 0.5 * Math.sin(0.9 * time + ph);
        if (y < 0) y += 12;
        this.height = y;
        break;
      case 3:
        y += (1 + 1.2 * speed) * step;
        dx = 0.6 * Math.sin(2 * time + ph);
        dz = 0.3 * Math.cos(1.7 * time + ph);
        if (y > 10) y -= 10;
        this.height = y;
        // They flicker, and fade in above the ground and out on their way up.
        this.bright *= (0.55 + 0.45 * Math.sin(9 * time + 3 * ph)) * Math.min(1, (10 - y) / 4) * Math.min(1, 2 * y);
        break;
      case 4:
        dx = 0.4 * Math.cos(0.4 * time + ph);
        dz = 0.4 * Math.sin(0.4 * time + ph);
        this.height = 0.5 + (y % 6) + 0.8 * Math.sin(0.6 * time + ph);
        this.bright *= 0.5 + 0.5 * Math.sin(2 * time + ph);
        break;
    }
    this.y[i] = y;
    this.x[i] = (this.x[i] as number) + dx * step;
    this.z[i] = (this.z[i] as number) + dz * step;
  }
}
