import { Color } from 'three';
import { clamp } from '../../core/math';
import type { CubeRealmView } from './types';

/** The light of day and night, and what shines in the sky. */

export const SKY_COLOR = 0x9fd0ee;

export interface Daylight {
  /** How far the night has fallen, and the glow of dusk and dawn, 0 to 1. */
  readonly dark: number;
  readonly dusk: number;
  readonly night: boolean;
  /** The Square King or a crimson moon is up. */
  readonly grim: boolean;
  readonly crimson: boolean;
  /** Of a day on which it rains gold. */
  readonly gold: number;
}

const tone = new Color();
const blend = (color: Color, hex: number, share: number): Color => color.lerp(tone.setHex(hex), share);

function lightSky(view: CubeRealmView, { dark, grim, crimson }: Daylight): void {
  const { stars, haloMat, haloMesh, moon, ringMat, dist } = view;
  const up = dark > 0.02;
  stars.visible = up;
  stars.material.opacity = 0.9 * dark;
  haloMesh.visible = up;
  haloMat.opacity = 0.5 * dark;
  haloMat.color.setHex(crimson ? 0xff8a70 : 0xffffff);
  moon.visible = up;
  moon.material.opacity = dark;
  moon.material.color.setHex(crimson ? 0xff5a3a : grim ? 0xffa090 : 0xffffff);
  ringMat.opacity = 0.16 * clamp((dist - 40) / 80, 0, 1) * (1 - 0.65 * dark);
  ringMat.visible = ringMat.opacity > 0.005;
}

export function light(view: CubeRealmView, day: Daylight): void {
  const { dark, dusk, night, grim, gold } = day;
  const { scene, hemi, sun, amb, glowMat, flash } = view;
  const { background: sky, fog } = scene;
  if (sky instanceof Color) {
    blend(sky.setHex(SKY_COLOR), grim ? 0x2a1420 : 0x121a30, dark);
    blend(sky, night ? 0xd8705a : 0xf2a07a, 0.7 * dusk);
    blend(sky, 0xffe2a0, 0.3 * gold);
    fog?.color.copy(sky);
    view.R.setClearColor(sky, 1);
  }
  if (fog && 'near' in fog) Object.assign(fog, { near: 260 - 80 * dark, far: 760 - 200 * dark });
  hemi.intensity = 1 - 0.64 * dark + 0.9 * flash;
  blend(hemi.color.setHex(0xdff0ff), 0x5a6aa8, dark);
  blend(sun.color.setHex(0xfff1d6), grim ? 0xd8a0c0 : 0x9ab4ff, dark);
  blend(sun.color, night ? 0xff8a50 : 0xffb070, 0.8 * dusk);
  blend(sun.color, 0xffd890, 0.35 * gold);
  sun.intensity = 1.6 - 1.18 * dark + 0.2 * dusk;
  amb.intensity = 0.22 + 0.05 * dark + 0.4 * flash;
  glowMat.color.setScalar(0.8 + 0.2 * dark);
  view.dusk = dusk;
  lightSky(view, day);
}
