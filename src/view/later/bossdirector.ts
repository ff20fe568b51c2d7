/*
 * Draws the casts of bosses by handing simple shapes to the effects engine it is given. Casts that
 * unfold over time put closures into one queue through `later`, and `update` runs them once its
 * own summed clock has reached their moment, so delayed parts appear only while `update` is being
 * called. Colours come from the element's table entry, and `setQuality` thins out the bursts drawn
 * from then on, queued ones included.
 */
import type { EffectsEngine } from '../../fx/engine';
import { FX_ELEMENT_COLORS, type FxElement } from '../../fx/tables';
import type { BossEffects, StrikePoint } from '../types';

/** The casts of world bosses drawn with the city's plain effects, until their own stand. */

type Point3 = readonly [x: number, y: number, z: number];

/** Seconds that a falling strike is on its way. */
const FALL = 0.42;

class PlainBossEffects implements BossEffects {
  readonly rich = false;
  private low = false;
  private time = 0;
  private queue: { at: number; run: () => void }[] = [];

  constructor(private readonly fx: EffectsEngine) {}

  setQuality(_quality: unknown, low: boolean): void {
    this.low = low;
  }

  update(dt: number): void {
    this.time += dt;
    const due = this.queue.filter(({ at }) => at <= this.time);
    if (!due.length) return;
    // Due jobs leave the queue before they run, so a job that calls `later` adds to the new list
    // and is neither lost nor run twice.
    this.queue = this.queue.filter(({ at }) => at > this.time);
    for (const { run } of due) run();
  }

  clear(): void {
    this.queue = [];
  }

  dispose(): void {
    this.clear();
  }

  later(delay: number, run: () => void): void {
    this.queue.push({ at: this.time + delay, run });
  }

  gather([mx, my, mz]: Point3, x: number, z: number, radius: number, element: FxElement, seconds: number): void {
    const [light, main] = FX_ELEMENT_COLORS[element];
    this.fx.sparkle(mx, mz, light, 12, 0.9, Math.max(0.2, my - 0.6));
    this.fx.ring(x, z, main, radius, Math.max(0.3, seconds));
  }

  rain(points: readonly StrikePoint[], element: FxElement, radius: number): void {
    const [light, main, dark] = FX_ELEMENT_COLORS[element];
    for (const { x, z, t } of points) {
      // Launched `FALL` seconds early so that it lands near its moment: a strike at 1 s starts at
      // 0.58 s. One due sooner than `FALL` starts with the next update and lands after its time.
      this.later(Math.max(0, t - FALL), () =>
        this.fx.projectile(x - 2, 14, z + 1, x, 0.3, z, main, 0.45, 14 / FALL, 0, {
          land: () => {
            this.fx.shock(x, z, radius, light, dark);
            this.fx.burst(x, z, main, this.low ? 10 : 24, 6, 0.25);
          },
        }),
      );
    }
  }

  nova(x: number, z: number, radius: number, element: FxElement): void {
    const [light, main, dark] = FX_ELEMENT_COLORS[element];
    this.fx.shock(x, z, radius, main, dark);
    this.fx.ring(x, z, light, 1.1 * radius, 0.6);
    this.fx.sparkle(x, z, light, 24, 0.6 * radius);
  }

  spikes(points: readonly StrikePoint[], element: FxElement, height: number): void {
    const [light, main] = FX_ELEMENT_COLORS[element];
    for (const { x, z, t } of points) {
      this.later(t, () => {
        this.fx.crack(x, z, 0.9);
        this.fx.burst(x, z, light, this.low ? 4 : 8, height, 0.2, 0.4);
        this.fx.flash(x, 0.5 * height, z, main, 0.6);
      });
    }
  }

  breath([mx, my, mz]: Point3, angle: number, reach: number, half: number, element: FxElement, seconds: number): void {
    const [light, main] = FX_ELEMENT_COLORS[element];
    // About one wave every 0.12 s and at least two: 1.2 s gives 10 waves, at 0, 0.12 and so on up
    // to 1.08 s.
    const steps = Math.max(2, Math.round(seconds / 0.12));
    for (let i = 0; i < steps; i++) {
      this.later((i / steps) * seconds, () => {
        for (let j = 1; j <= 7; j++) {
          const s = j / 7;
          // The sideways spread grows with the distance `s`, which shapes a cone from the mouth.
          // The minus before the sine below keeps `angle` in line with a turn about the y axis.
          const a = angle + (2 * Math.random() - 1) * half * s;
          const x = mx + Math.cos(a) * reach * s;
          const z = mz - Math.sin(a) * reach * s;
          this.fx.burst(x, z, j % 2 ? main : light, this.low ? 1 : 3, 1 + 2 * s, 0.3, my + (0.6 - my) * s);
        }
      });
    }
  }

  impact(): void {}
  rearDust = (): boolean => false;
  mouthFire = (): boolean => false;
  spit = (): boolean => false;
  meteors = (): boolean => false;
  meteorBlast = (): boolean => false;
  fireBreath = (): boolean => false;
}

export const makeBossEffects = (fx: EffectsEngine): BossEffects => new PlainBossEffects(fx);
