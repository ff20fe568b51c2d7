/*
 * Tells whether the graphics context offers float colour buffers, turns a background colour into a
 * strength from 0 to 1, and draws the scene. PostPipeline hands each frame straight to the
 * renderer it was given, whatever the strength.
 */
import type { Camera, Color, Scene, WebGLRenderer } from 'three';
import { clamp } from '../core/math';

/** The finishing touches of the ultra look. */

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
  // The conversion writes into its own colour, so it works on a clone and the caller's background
  // stays as it was.
  const { r, g, b } = color.clone().convertLinearToSRGB();
  // Luma up to 0.1 gives 0 and from 0.45 on gives 1; a grey of 0.275 gives 0.5.
  return clamp((0.2126 * r + 0.7152 * g + 0.0722 * b - 0.1) / 0.35, 0, 1);
}

export class PostPipeline {
  dawn = false;

  constructor(
    private readonly renderer: WebGLRenderer,
    _scene: Scene,
    _camera: Camera,
    _multisample: boolean,
  ) {}

  setSize(_width: number, _height: number, _ratio: number): void {}

  render(scene: Scene, camera: Camera, _strength = 1): void {
    this.renderer.render(scene, camera);
  }

  dispose(): void {}
}
