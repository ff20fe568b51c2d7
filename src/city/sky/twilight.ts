import { Color } from 'three';
import { smoothstep } from '../../core/math';
import type { SkyColors } from './sky';

/** The sky's light at dusk and dawn: a golden or rosy sun with blue shadows, then blue light all over. */

interface LowLight {
  readonly sun: Color;
  /** Light from above and from below, which fills the shadows. */
  readonly sky: Color;
  readonly ground: Color;
  /** Factors on the strength of the sun and of the light in the shadows. */
  readonly sunI: number;
  readonly skyI: number;
}

/** In the evening. A plain orange would turn every lawn brown. */
const GOLD: LowLight = {
  sun: new Color(0xffc870),
  sky: new Color(0x9aa6e8),
  ground: new Color(0x5c566e),
  sunI: 2.7,
  skyI: 1.35,
};
/** In the morning, and over snow at any time: gold would make it look like sand. */
const ROSE: LowLight = {
  sun: new Color(0xffdac2),
  sky: new Color(0xb2b6e4),
  ground: new Color(0x706c8c),
  sunI: 3.1,
  skyI: 1.35,
};
const BLUE: LowLight = {
  sun: new Color(0xb4a4f0),
  sky: new Color(0x8a9cf0),
  ground: new Color(0x34384e),
  sunI: 0.9,
  skyI: 1.15,
};
/** How much of these colours is mixed into the sky's own. */
const SHARE = 0.9;

const sun = new Color();
const hemiSky = new Color();
const hemiGround = new Color();

/** Changes the sky's light while the sun is low; at any other hour it answers `sky` itself. */
export function inTwilight(sky: SkyColors, daylight: number, rosy: boolean): SkyColors {
  const share = (1 - smoothstep(0.5, 0.8, daylight)) * smoothstep(0.02, 0.12, daylight);
  if (share === 0) return sky;
  const low = rosy ? ROSE : GOLD;
  const blue = 1 - smoothstep(0.21, 0.33, daylight);
  const rest = 1 - SHARE * share;
  const more = (name: 'sunI' | 'skyI'): number => 1 + (low[name] + (BLUE[name] - low[name]) * blue - 1) * share;
  return {
    ...sky,
    sun: sun.lerpColors(low.sun, BLUE.sun, blue).lerp(sky.sun, rest),
    hemiSky: hemiSky.lerpColors(low.sky, BLUE.sky, blue).lerp(sky.hemiSky, rest),
    hemiGround: hemiGround.lerpColors(low.ground, BLUE.ground, blue).lerp(sky.hemiGround, rest),
    sunI: sky.sunI * more('sunI'),
    hemiI: sky.hemiI * more('skyI'),
  };
}
