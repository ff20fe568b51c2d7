import type { Color, WebGLRenderer } from 'three';
import { clamp } from '../../core/math';

/** What the city knows of the ultra look before its finishing touches have loaded. */

export const ULTRA_LIGHT = {
  hemi: 0.8,
  sun: 1.25,
  warm: [1, 0.97, 0.9],
  sky: 0xcfdcff,
} as const;

export function probeFloatBuffers(renderer: WebGLRenderer): boolean {
  const { extensions } = renderer;
  return extensions.has('EXT_color_buffer_float') || extensions.has('EXT_color_buffer_half_float');
}

/** How bright a day a background stands for. */
export function gradeStrength(color: Color): number {
  const { r, g, b } = color.clone().convertLinearToSRGB();
  return clamp((0.2126 * r + 0.7152 * g + 0.0722 * b - 0.1) / 0.35, 0, 1);
}
