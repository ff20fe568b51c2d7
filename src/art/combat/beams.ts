import { Vector3 } from 'three';
import type { Point3 } from '../models/kit';
import type { EffectsEngine } from './engine';
import { commitInstances, FX_BUDGET, fxCount, setInstanceAlong } from './kit';

/** Stretches of light, and bolts from the sky. */

const rand = Math.random;
const [a, b] = [new Vector3(), new Vector3()];

/** A stretch of light that is gone in a blink. */
export interface Beam {
  readonly from: Vector3;
  readonly to: Vector3;
  /** Bolts from the sky are thicker. */
  readonly steep: boolean;
  t: number;
}

const BEAM_LIFE = 0.16;

export function beam(fx: EffectsEngine, from: Point3, to: Point3): void {
  if (fx.beamData.length >= fxCount(FX_BUDGET.beams)) return;
  fx.beamData.push({ from: new Vector3(...from), to: new Vector3(...to), steep: from[1] !== to[1], t: 0 });
}

/** A bolt over the ground that jags to both sides. */
export function lightning(fx: EffectsEngine, x0: number, z0: number, x1: number, z1: number, y = 0.9): void {
  let from: Point3 = [x0, y, z0];
  for (let i = 1; i <= 4; i++) {
    const stray = () => (i === 4 ? 0 : 0.9 * (rand() - 0.5));
    const to: Point3 = [x0 + ((x1 - x0) * i) / 4 + stray(), y, z0 + ((z1 - z0) * i) / 4 + stray()];
    beam(fx, from, to);
    from = to;
  }
  fx.burst(x1, z1, 0x9ff4ff, 3, 3, 0.12);
}

export function thunder(fx: EffectsEngine, x: number, z: number, high = 26): void {
  let from: Point3 = [x + 4 * (rand() - 0.5), high, z + 4 * (rand() - 0.5)];
  for (let i = 1; i <= 6; i++) {
    const left = 1 - i / 6;
    const stray = () => 2.4 * (rand() - 0.5) * left;
    const to: Point3 =
      i === 6 ? [x, 0.2, z] : [x + 0.4 * (from[0] - x) + stray(), high * left, z + 0.4 * (from[2] - z) + stray()];
    beam(fx, from, to);
    from = to;
  }
  fx.burst(x, z, 0xdff8ff, 8, 5, 0.14, 0.3);
}

export function stepBeams(fx: EffectsEngine, dt: number): void {
  const { beamData, beams } = fx;
  let kept = 0;
  for (const one of beamData) {
    one.t += dt;
    if (one.t > BEAM_LIFE) continue;
    beamData[kept] = one;
    const thick = (2 - one.t / BEAM_LIFE) * (one.steep ? 1.6 : 1);
    const long = one.from.distanceTo(one.to);
    const middle = a.copy(one.from).add(one.to).multiplyScalar(0.5);
    setInstanceAlong(beams, kept, middle, b.copy(one.to).sub(one.from), long, thick);
    if (fx.onScreen(middle, long / 2 + 0.1)) fx.shots++;
    kept++;
  }
  beamData.length = kept;
  commitInstances(beams, kept);
}
