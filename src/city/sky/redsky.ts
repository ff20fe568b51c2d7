import { Color, type DirectionalLight, type Fog, type HemisphereLight } from 'three';

/** The light under the Crimson Moon. */

const SKY_RED = new Color(0x4a1020);
const FOG_RED = new Color(0x3a0c18);
const HAZE_RED = new Color(0xa01c34);
const SUN_RED = new Color().setRGB(1, 0.55, 0.5);

/** A glow over the horizon, seen from wherever one looks far: as strong as the moon's light on the land. */
export function redHaze(light: number, sky: Color, fog: Fog): void {
  const share = Math.min(0.5, 0.4 * light);
  sky.lerp(HAZE_RED, share);
  fog.color.lerp(HAZE_RED, share);
}

/** Turns the light red, as strongly as `update` says. */
export function redSky(k: number, sky: Color, fog: Fog, sun: DirectionalLight, hemi: HemisphereLight): void {
  if (k <= 0) return;
  sky.lerp(SKY_RED, 0.55 * k);
  fog.color.copy(sky).lerp(FOG_RED, 0.2 * k);
  sun.color.lerp(SUN_RED, 0.45 * k);
  hemi.intensity *= 1 - 0.18 * k;
}
