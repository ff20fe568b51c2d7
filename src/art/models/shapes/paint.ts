import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { VertexPainter } from './merge';
import { valueNoise3 } from './noise';

/** Painters that every habitat uses. The first two put their own colours over the part's. */

/** Faces that look up are light, faces that look down dark, with soft blotches. */
export function gradientPainter(low: number, high: number, seed = 0): VertexPainter {
  const dark = new Color(low);
  const light = new Color(high);
  return (color, n, c) => {
    const blotch = valueNoise3(c.x * 2.1 + seed, c.y * 2.1, c.z * 2.1) - 0.5;
    color.lerpColors(dark, light, clamp(smoothstep(-0.45, 0.85, n.y) * 0.85 + blotch * 0.3, 0, 1));
  };
}

interface RockPaint {
  /** How much of the upward faces it covers. */
  readonly moss?: number;
  readonly mossDark?: number;
  readonly mossLight?: number;
  readonly seed?: number;
}

export function rockPainter(low: number, high: number, options: RockPaint = {}): VertexPainter {
  const { moss = 0, mossDark = 0x4f7a34, mossLight = 0x86ac4a, seed = 0 } = options;
  const dark = new Color(low);
  const light = new Color(high);
  const shade = new Color(mossDark);
  const shine = new Color(mossLight);
  const cover = new Color();
  return (color, n, c) => {
    const l = valueNoise3(c.x * 3.1 + seed, c.y * 3.1, c.z * 3.1);
    color.lerpColors(dark, light, clamp(smoothstep(-0.5, 0.9, n.y) + (l - 0.5) * 0.35, 0, 1));
    if (!moss) return;
    const patch = valueNoise3(c.x * 1.4 + seed, c.y * 1.4 + 9, c.z * 1.4);
    const m = smoothstep(0.25, 0.7, n.y) * smoothstep(0.62 - moss * 0.5, 0.78 - moss * 0.5, patch);
    if (m > 0) color.lerp(cover.lerpColors(shade, shine, l), m);
  };
}

interface NoisePaint {
  readonly moss?: number;
  readonly mossColor?: number;
  /** The height above which no moss grows. */
  readonly mossTop?: number;
}

/** Varies the part's own colour; moss gathers near the ground. */
export function noisePainter(amount = 0.14, seed = 0, options: NoisePaint = {}): VertexPainter {
  const { moss = 0, mossColor = 0x5f8a3a, mossTop = 1.2 } = options;
  const green = new Color(mossColor);
  return (color, n, c) => {
    const s = valueNoise3(c.x * 2.3 + seed, c.y * 2.3, c.z * 2.3);
    color.multiplyScalar(1 + (s - 0.5) * 2 * amount + n.y * 0.06);
    if (!moss) return;
    const patch = smoothstep(0.5, 0.75, valueNoise3(c.x * 1.1 + seed, c.y * 0.8, c.z * 1.1));
    const m = patch * smoothstep(mossTop, 0, c.y) * moss;
    if (m > 0) color.lerp(green, Math.min(0.85, m));
  };
}
