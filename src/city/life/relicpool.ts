import type { Object3D, Scene } from 'three';
import { type QualityRecord, touch } from '../../settings/gfx';
import { RELIC_RADIUS, RelicDescent } from './relic';

/** The relics that stand in the city's hunting grounds; those that are over are kept for the next ones. */

const MOST_IDLE = 2;

interface Running {
  readonly effect: RelicDescent;
  readonly x: number;
  readonly z: number;
  /** Its shaders are still being compiled; the seconds that this takes are made up for. */
  wait: boolean;
  lag: number;
}

function relicQuality(ultra: boolean, low: boolean): { readonly detail: number; readonly density: number } {
  if (low) return { detail: 0.4, density: 0.2 };
  if (ultra) return touch ? { detail: 0.8, density: 0.4 } : { detail: 1, density: 0.5 };
  return touch ? { detail: 0.6, density: 0.3 } : { detail: 0.8, density: 0.4 };
}

export class ComboFxPool {
  private readonly on: Running[] = [];
  private readonly idle: RelicDescent[] = [];
  private look = relicQuality(true, false);
  private warm = false;

  constructor(
    private readonly scene: Scene,
    /** Makes the programs of something new ready; settles in any case. */
    private readonly prepare: (part: Object3D) => Promise<unknown>,
  ) {}

  get live(): boolean {
    return this.on.length > 0;
  }

  setQuality({ ultra }: Pick<QualityRecord, 'ultra'>, low: boolean): void {
    this.look = relicQuality(ultra, low);
    for (const { effect } of this.on) effect.setOptions(this.look);
  }

  /** Whether one stands at that very point. */
  covers(x: number, z: number): boolean {
    return this.on.some((one) => Math.abs(one.x - x) < 0.01 && Math.abs(one.z - z) < 0.01);
  }

  start(x: number, z: number, radius: number): void {
    const known = this.idle.pop();
    const effect = known ?? new RelicDescent();
    effect.reset();
    effect.setOptions(this.look);
    effect.group.position.set(x, 0, z);
    effect.group.scale.setScalar(radius / RELIC_RADIUS);
    const running: Running = { effect, x, z, wait: !known && !this.warm, lag: 0 };
    this.on.push(running);
    if (!running.wait) return;
    void this.prepare(effect.group).then(() => {
      running.wait = false;
      this.warm = true;
    });
  }

  update(dt: number): void {
    for (let i = this.on.length - 1; i >= 0; i--) {
      const running = this.on[i];
      if (!running) continue;
      if (running.wait) {
        running.lag += dt;
        continue;
      }
      const { effect } = running;
      if (!effect.group.parent) this.scene.add(effect.group);
      effect.update(dt + running.lag);
      running.lag = 0;
      if (!effect.finished) continue;
      this.on.splice(i, 1);
      effect.group.removeFromParent();
      if (this.idle.length < MOST_IDLE) this.idle.push(effect);
      else effect.dispose();
    }
  }
}
