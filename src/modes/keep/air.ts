import { Color, Fog, Vector3 } from 'three';
import { ABOVE_CLOUDS, CLOUD_HAZE } from '../../city/sky/sky';
import { lerp } from '../../core/math';
import type { KeepLiveView } from './view';

/** The sky and the haze around a keep, from an afternoon above the clouds to the evening in which its court is fought for. */

const HAZE = { near: 420, far: 1500 } as const;
const EVENING = {
  zen: new Color(0x5a78b2),
  hor: new Color(0xf0b083),
  fog: new Color(0xf0b87c),
  sun: new Color(0xffa860),
  glow: 1,
  near: 25,
  far: 210,
};

/** What the dome is painted with, and the fog: a view's own, since they change. */
export const makeAir = () => ({
  ...ABOVE_CLOUDS,
  zen: new Color(),
  hor: new Color(),
  fog: new Color(),
  sun: new Color(),
  sunDir: new Vector3(),
  haze: new Fog(CLOUD_HAZE.getHex(), HAZE.near, HAZE.far),
});
export type KeepAir = ReturnType<typeof makeAir>;

const TONES = ['zen', 'hor', 'fog', 'sun'] as const;

export function mixAir({ air, dusk, sun }: Pick<KeepLiveView, 'air' | 'dusk' | 'sun'>): void {
  for (const name of TONES) air[name].lerpColors(ABOVE_CLOUDS[name], EVENING[name], dusk);
  air.glow = lerp(ABOVE_CLOUDS.glow, EVENING.glow, dusk);
  air.sunDir
    .subVectors(sun.position, sun.target.position)
    .normalize()
    .lerp(ABOVE_CLOUDS.sunDir, 1 - dusk)
    .normalize();
  air.haze.color.copy(air.fog);
  air.haze.near = lerp(HAZE.near, EVENING.near, dusk);
  air.haze.far = lerp(HAZE.far, EVENING.far, dusk);
}
