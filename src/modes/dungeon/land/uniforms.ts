import { Color, type IUniform, Vector4 } from 'three';
import type { Uniforms } from '../../../art/models/shapes/material';

/** What all materials of a world read: written once a frame, or when the hour changes. */
export interface WorldUniforms extends Uniforms {
  /** The world's clock, in seconds. */
  readonly uTime: IUniform<number>;
  /** How strongly things shine by themselves. */
  readonly uGlow: IUniform<number>;
  /** The light on what has no surface of its own: spray, rain, falling water. */
  readonly uLight: IUniform<Color>;
  /** Pixels that a metre takes at 1 m distance, about. */
  readonly uScale: IUniform<number>;
  /** Around whom the scenery lets the eye through; nobody while its last number is 0. */
  readonly uSight: IUniform<Vector4>;
}

export const worldUniforms = (): WorldUniforms => ({
  uTime: { value: 0 },
  uGlow: { value: 1.15 },
  uLight: { value: new Color(0xffffff) },
  uScale: { value: 900 },
  uSight: { value: new Vector4() },
});
