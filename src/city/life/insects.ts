/*
 * Moves butterflies, bees and fireflies along sums of sines around an anchor point. Setup gives
 * each insect its own frequencies and phases, so a place follows from the time and the anchor,
 * with no path to store. Butterfly and bee anchors drift slowly from garden to garden, while
 * firefly anchors stay where they were set. `paint` switches between the home and realm colours,
 * and `update` writes the places for the frame, with `shown` fading size or opacity.
 */
import type { Scene } from 'three';
import { clamp } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import { gardenSpots } from '../ground/gardens';
import { PointSprites } from './sprites';
import { Swarm } from './swarm';
import { butterflyGeometry, wingFlapMaterial } from './wings';

/** Butterflies and bees by day, fireflies by night. */

const INSECTS = 28;
/**
 * The first 18 places in the swarm are butterflies, the remaining 10 bees.
 */
const BUTTERFLIES = 18;
const BEE = 0xe8a830;
const HOME_COLORS = [0xffffff, 0xffe070, 0xffa040, 0x9cc8ff, 0xf6f0d0, 0xff9ab8] as const;
const REALM_COLORS = [0x9fe8ff, 0xc8a8ff, 0xffffff, 0x80d8e8, 0xf0c0ff] as const;
/**
 * Gardens farther than this from the anchor are turned down.
 */
const FLIGHT = 14;
/**
 * Stands in when a list of spots is empty.
 */
const SOMEWHERE: Point = [12, 0];

/**
 * `ax`, `az` is the middle of its loops now, `tx`, `tz` where that middle is heading; `f` and `p`
 * are the frequencies and phases of the sines.
 */
interface Insect {
  ax: number;
  az: number;
  tx: number;
  tz: number;
  readonly f: readonly [number, number, number, number];
  readonly p: readonly [number, number, number, number];
  /** Seconds until it looks for other flowers. */
  next: number;
  readonly bee: boolean;
}

export class Insects {
  readonly swarm: Swarm;
  private readonly list: Insect[] = [];
  private readonly gardens = gardenSpots(64, 977);

  constructor(scene: Scene, random: () => number) {
    this.swarm = new Swarm(scene, butterflyGeometry(), wingFlapMaterial(0.55), INSECTS);
    const turn = (): number => 2 * Math.PI * random();
    const between = (lo: number, hi: number): number => lo + random() * (hi - lo);
    for (let i = 0; i < INSECTS; i++) {
      const bee = i >= BUTTERFLIES;
      this.swarm.flap(i, turn(), bee ? between(42, 50) : between(11, 16), bee ? 0.5 : 1, false);
      const [ax, az] = this.gardens[Math.floor(random() * this.gardens.length)] ?? SOMEWHERE;
      const f = [between(0.3, 0.6), between(0.7, 1.2), between(0.25, 0.45), between(0.9, 1.5)] as const;
      this.list.push({ ax, az, tx: ax, tz: az, f, p: [turn(), turn(), turn(), turn()], next: between(8, 28), bee });
    }
  }

  paint(realm: boolean): void {
    const colors = realm ? REALM_COLORS : HOME_COLORS;
    this.list.forEach(({ bee }, i) => {
      this.swarm.paint(i, bee ? BEE : (colors[i % colors.length] ?? BEE));
    });
  }

  /**
   * Shifts the anchor and not the insect itself, so the loops go on undisturbed during the move.
   */
  private wander(insect: Insect, dt: number): void {
    insect.next -= dt;
    if (insect.next <= 0) {
      // The wait starts anew even if the garden drawn is too far; the old target then stays.
      insect.next = 10 + 25 * Math.random();
      const [x, z] = this.gardens[Math.floor(Math.random() * this.gardens.length)] ?? SOMEWHERE;
      if (Math.hypot(x - insect.ax, z - insect.az) <= FLIGHT) [insect.tx, insect.tz] = [x, z];
    }
    const dx = insect.tx - insect.ax;
    const dz = insect.tz - insect.az;
    const far = Math.hypot(dx, dz);
    // Also keeps the division below from a zero distance.
    if (far < 0.01) return;
    // Half a metre a second, capped at the whole way so it can't overshoot: with `dt` 0.02 and 10
    // m to go, the share is 0.001.
    const step = Math.min(1, (0.5 * dt) / far);
    insect.ax += dx * step;
    insect.az += dz * step;
  }

  update(t: number, dt: number, shown: number): void {
    const { sin, cos } = Math;
    this.list.forEach((insect, i) => {
      this.wander(insect, dt);
      const { ax, az, bee, f, p } = insect;
      // `c` widens the loops and `s` quickens them: bees fly tighter and faster.
      const c = bee ? 0.7 : 1.1;
      const s = bee ? 1.6 : 1;
      const x = ax + c * sin(t * f[0] * s + p[0]) + 0.45 * c * sin(t * f[1] * s + p[1]);
      const z = az + c * cos(t * f[2] * s + p[2]) + 0.4 * c * sin(t * f[3] * s + p[3]);
      // Bees stay between 0.3 and 0.9 m, butterflies between 0.28 and 1.12.
      const y = (bee ? 0.3 : 0.4) + 0.3 * (1 + sin(1.3 * t * f[3] + p[1])) + (bee ? 0 : 0.12 * sin(5 * t + p[0]));
      // The derivatives of `x` and `z` without their common factor `c * s`, since only the
      // direction counts for the yaw. Change them along with the path, or the insects fly
      // sideways.
      const vx = f[0] * cos(t * f[0] * s + p[0]) + 0.45 * f[1] * cos(t * f[1] * s + p[1]);
      const vz = -f[2] * sin(t * f[2] * s + p[2]) + 0.4 * f[3] * cos(t * f[3] * s + p[3]);
      const roll = bee ? 0 : 0.3 * sin(2.3 * t + p[2]);
      this.swarm.put(i, x, y, z, Math.atan2(-vz, vx), (bee ? 1.25 : 2.1) * shown, roll);
    });
  }
}

const FIREFLIES = 260;

interface Firefly {
  ax: number;
  az: number;
  readonly f: readonly [number, number, number];
  readonly p: readonly [number, number, number];
  readonly blink: number;
}

export class Fireflies {
  readonly lights = new PointSprites(FIREFLIES, true);
  private readonly list: Firefly[] = [];

  constructor(scene: Scene, random: () => number, trees: readonly Point[]) {
    const turn = (): number => 2 * Math.PI * random();
    const between = (lo: number, hi: number): number => lo + random() * (hi - lo);
    for (let k = 0; k < FIREFLIES; k++) {
      const f = [between(0.2, 0.45), between(0.25, 0.5), between(0.3, 0.6)] as const;
      // The anchor is filled in by `place`.
      this.list.push({ ax: 0, az: 0, f, p: [turn(), turn(), turn()], blink: between(0.6, 1.7) });
    }
    this.place(trees);
    scene.add(this.lights);
  }

  /** Every other one lives in a tree, the rest over the gardens. */
  private place(trees: readonly Point[]): void {
    // A seed of its own keeps the anchors the same for the same trees, however many numbers the
    // constructor drew before.
    const random = seededRandom(733);
    const gardens = gardenSpots(160, 1311);
    this.list.forEach((fly, k) => {
      // With fewer than 8 trees all of them go to the gardens, so that no tree is crowded.
      const spots = trees.length >= 8 && k % 2 ? trees : gardens;
      const [x, z] = spots[Math.floor(random() * spots.length)] ?? SOMEWHERE;
      fly.ax = x + 2 * random() - 1;
      fly.az = z + 2 * random() - 1;
    });
  }

  /** Over 1, for the glow. */
  paint(realm: boolean): void {
    if (realm) this.lights.color.setRGB(1.4, 3.4, 4);
    else this.lights.color.setRGB(3.2, 3.9, 1.1);
  }

  update(t: number, shown: number): void {
    const { sin, cos } = Math;
    const { places, sizes, alphas } = this.lights;
    this.list.forEach(({ ax, az, f, p, blink }, i) => {
      places[3 * i] = ax + 1.5 * sin(t * f[0] + p[0]) + 0.4 * sin(2.1 * t * f[1] + p[2]);
      places[3 * i + 1] = 0.5 + 0.45 * (1 + sin(t * f[2] + p[1])) + 0.15 * sin(1.7 * t + p[0]);
      places[3 * i + 2] = az + 1.5 * cos(t * f[1] + p[1]) + 0.4 * sin(1.7 * t * f[0] + p[2]);
      // The clamp holds it fully lit while the sine is above about 0.18 and dark below about
      // -0.54, so it blinks rather than swells evenly.
      const lit = clamp(1.4 * sin(t * blink + 3 * p[2]) + 0.75, 0, 1);
      sizes[i] = 0.18;
      // A faint 0.08 remains between blinks, and a quick flicker takes off up to 30 percent.
      alphas[i] = shown * (0.08 + 0.92 * lit * lit) * (0.85 + 0.15 * sin(7 * t + 5 * p[0]));
    });
    // Comes after the loop, when the arrays hold the whole frame.
    this.lights.flush(FIREFLIES);
  }
}
