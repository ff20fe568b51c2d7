/*
 * Works out the rain's strength for the frame and spreads it to the ground's uniforms, the sky and
 * fog colours, both lights and the drops. It darkens colours and intensities in place, so they
 * must be set afresh before each call, or the grey would add up from frame to frame.
 */
import { Color } from 'three';
import type { City } from '../../core/types/city';
import { quality, touch } from '../../settings/gfx';
import type { CityView } from '../city';
import { RainFx } from './rain';
import { rainAt } from './rainplan';

/** Showers over the city: a grey sky, less sun, and drops around the camera. */

/** How hard it rains, and what shows it. */
export class Weather {
  rain = 0;
  rainForce: number | undefined;
  rainN: number | undefined;
  rainFx: RainFx | null = null;
}

const SKY = new Color(0x5d6878);

/** What the city's ground shows of it. */
export const wetPaving = { uDetailWet: { value: 0 }, uDetailSky: { value: new Color() } };

const MOST = 1400;

export function updateRain(view: CityView, city: City, dt: number): void {
  const { weather } = view;
  const { hemi, sun, fog } = view;
  const { sky } = view.light;
  const wet = 1 - (view.isle?.soil.dry ?? 0);
  // A forced 0 also counts, as `??` passes over only null and undefined.
  const strength = weather.rainForce ?? (view.light.dayNight ? wet * rainAt(city.time) : 0);
  weather.rain = strength;
  wetPaving.uDetailWet.value = strength;
  if (strength > 0) {
    for (const color of [sky, fog.color]) color.lerp(SKY, 0.55 * strength);
    hemi.intensity *= 1 - 0.3 * strength;
    sun.intensity *= 1 - 0.45 * strength;
    wetPaving.uDetailSky.value.copy(sky);
  }
  const settings = quality();
  const falling = settings.rain && !view.depths.deepOn ? strength : 0;
  // Once made, the drops are still updated at strength 0, so they learn that the rain is over.
  if (!falling && !weather.rainFx) return;
  weather.rainFx ??= new RainFx(view.scene);
  weather.rainFx.setDensity(weather.rainN ?? (touch ? 400 : settings.saver || !settings.shadows ? 500 : MOST));
  weather.rainFx.update(falling, dt, view.camera, view.cam.target, fog.far);
}
