import { Color } from 'three';
import { smoothstep } from '../../core/math';
import type { SkyColors } from './sky';

/** What the evening makes of the sky's light: first the sun is golden and its shadows blue, then all is blue but the lamps. */

interface EveningLight {
  readonly sun: Color;
  /** Light from above and from below, which fills the shadows. */
  readonly sky: Color;
  readonly ground: Color;
  /** How much more of the sun there is than the sky's own share, and of the light in the shadows. */
  readonly sunI: number;
  readonly skyI: number;
}

/** The sun's plain orange would turn every lawn brown. */
const GOLD: EveningLight = {
  sun: new Color(0xffc870),
  sky: new Color(0x9aa6e8),
  ground: new Color(0x5c566e),
  sunI: 2.7,
  skyI: 1.35,
};
const BLUE: EveningLight = {
  sun: new Color(0xb4a4f0),
  sky: new Color(0x8a9cf0),
  ground: new Color(0x34384e),
  sunI: 0.9,
  skyI: 1.15,
};
/** The rest of each colour stays the sky's. */
const SHARE = 0.9;

const sun = new Color();
const hemiSky = new Color();
const hemiGround = new Color();

/** The sky's light as it is in the evening; that of any other hour comes back untouched. */
export function inEvening(sky: SkyColors, daylight: number, rising: boolean): SkyColors {
  const evening = (1 - smoothstep(0.5, 0.8, daylight)) * smoothstep(0.02, 0.12, daylight);
  if (rising || evening === 0) return sky;
  const blue = 1 - smoothstep(0.21, 0.33, daylight);
  const share = SHARE * evening;
  const more = (name: 'sunI' | 'skyI'): number => 1 + (GOLD[name] + (BLUE[name] - GOLD[name]) * blue - 1) * evening;
  return {
    ...sky,
    sun: sun.lerpColors(GOLD.sun, BLUE.sun, blue).lerp(sky.sun, 1 - share),
    hemiSky: hemiSky.lerpColors(GOLD.sky, BLUE.sky, blue).lerp(sky.hemiSky, 1 - share),
    hemiGround: hemiGround.lerpColors(GOLD.ground, BLUE.ground, blue).lerp(sky.hemiGround, 1 - share),
    sunI: sky.sunI * more('sunI'),
    hemiI: sky.hemiI * more('skyI'),
  };
}
