/*
 * Derives the strength of the rain from the city's time, dulls the light to match and moves
 * streaks around the camera's target. updateRain leads: it stores the strength in the weather,
 * changes sky, fog and lights, then hands density and strength to the drops, which are made when
 * first needed and kept. The light is changed in place by factors, so it has to be set afresh
 * before each call, or the dimming would add up.
 */
import {
  BufferGeometry,
  type Camera,
  Color,
  Float32BufferAttribute,
  LineBasicMaterial,
  LineSegments,
  type Vector3,
} from 'three';
import { clamp } from '../core/math';
import type { City } from '../core/types/city';
import type { CityView } from './city';
import { quality, touch } from './pace/gfx';
import type { RainDrops } from './types';

/** Showers over the city: a grey sky, less sun, and drops around the camera. */

/** How hard it rains, and what shows it. */
export class Weather {
  rain = 0;
  /**
   * When set, it replaces the strength by the clock, and a dry isle doesn't lessen it; 0 forces a
   * dry sky.
   */
  rainForce: number | undefined;
  /**
   * When set, it replaces the drop count chosen by device and settings, up to MOST.
   */
  rainN: number | undefined;
  rainFx: RainDrops | null = null;
}

const FIRST = 600;
const EVERY = 1380;
const LASTS = 200;
const FADE = 20;
const SKY = new Color(0x5d6878);

/**
 * Strength from 0 to 1, rising and falling over FADE at both ends of a shower. Time 610 gives p =
 * 10 and 0.5, 700 gives 1, 790 gives 0.5 again, and from 800 it is dry until 1980.
 */
export function rainAt(time: number): number {
  if (time < FIRST) return 0;
  const p = (time - FIRST) % EVERY;
  return p < LASTS ? Math.max(0, Math.min(1, p / FADE, (LASTS - p) / FADE)) : 0;
}

/** Drops fall this far around the camera's target; nearer when it is near, so that a close look is as wet. */
const AREA = { least: 15, most: 46, perDist: 0.7 } as const;
const HIGH = 30;
const SPEED = 34;
const LENGTH = 0.9;
const WIND = 0.12;
const MOST = 1400;

/** Falling streaks that stay around the camera's target; the same drops come down again and again. */
class RainStreaks implements RainDrops {
  readonly lines: LineSegments<BufferGeometry, LineBasicMaterial>;
  private readonly drops = new Float32Array(MOST * 3);
  private count = MOST;

  constructor() {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new Float32BufferAttribute(new Float32Array(MOST * 6), 3));
    const look = new LineBasicMaterial({ color: 0xb8c8dc, transparent: true, opacity: 0, depthWrite: false });
    this.lines = new LineSegments(geometry, look);
    // The points move with the target while the geometry's bounding sphere isn't reckoned anew, so
    // culling by it could hide the rain.
    this.lines.frustumCulled = false;
    this.lines.userData.noBatch = true;
    // x and z are shares of the area from -1 to 1, so the drops spread and gather with it; y is a
    // real height.
    for (let i = 0; i < MOST; i++) {
      this.drops[3 * i] = 2 * Math.random() - 1;
      this.drops[3 * i + 1] = Math.random() * HIGH;
      this.drops[3 * i + 2] = 2 * Math.random() - 1;
    }
  }

  setDensity(count: number): void {
    this.count = Math.min(MOST, count);
  }

  update(strength: number, dt: number, camera: Camera, target: Vector3): void {
    const { geometry, material } = this.lines;
    this.lines.visible = strength > 0;
    if (!this.lines.visible) return;
    material.opacity = 0.34 * strength;
    const shown = Math.round(this.count * strength);
    const places = geometry.getAttribute('position');
    const line = places.array as Float32Array;
    const fall = SPEED * dt;
    const area = clamp(AREA.perDist * camera.position.distanceTo(target), AREA.least, AREA.most);
    for (let i = 0; i < shown; i++) {
      let y = (this.drops[3 * i + 1] ?? 0) - fall;
      // One lift by HIGH is enough as long as a step falls less than 30, which holds for a dt
      // below about 0.88.
      if (y < 0) y += HIGH;
      this.drops[3 * i + 1] = y;
      // The drift by height has the same slope as the streak itself, so a drop slides along its
      // own line.
      const x = target.x + area * (this.drops[3 * i] ?? 0) + y * WIND;
      const z = target.z + area * (this.drops[3 * i + 2] ?? 0);
      const at = 6 * i;
      line[at] = x;
      line[at + 1] = y;
      line[at + 2] = z;
      line[at + 3] = x + LENGTH * WIND;
      line[at + 4] = y + LENGTH;
      line[at + 5] = z;
    }
    // Two points make a streak; those beyond the shown ones keep old places and must not be drawn.
    geometry.setDrawRange(0, 2 * shown);
    places.needsUpdate = true;
  }
}

function makeDrops(view: CityView): RainDrops {
  const drops = new RainStreaks();
  view.scene.add(drops.lines);
  return drops;
}

export function updateRain(view: CityView, city: City, dt: number): void {
  const { weather } = view;
  const { hemi, sun, fog } = view;
  const { sky } = view.light;
  const dry = view.isle?.dry ?? 0;
  const strength = weather.rainForce ?? rainAt(city.time) * (1 - dry);
  weather.rain = strength;
  if (strength > 0) {
    for (const color of [sky, fog.color]) color.lerp(SKY, 0.55 * strength);
    hemi.intensity *= 1 - 0.3 * strength;
    sun.intensity *= 1 - 0.45 * strength;
  }
  const settings = quality();
  const falling = settings.rain && !view.depths.deepOn ? strength : 0;
  // Once drops exist, update has to run at strength 0 too, since it is what hides them.
  if (!falling && !weather.rainFx) return;
  weather.rainFx ??= makeDrops(view);
  weather.rainFx.setDensity(weather.rainN ?? (touch ? 400 : settings.saver || !settings.shadows ? 500 : MOST));
  weather.rainFx.update(falling, dt, view.camera, view.cam.target, fog.far);
}
