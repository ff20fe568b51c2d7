import type { Rgb } from '../../core/color';
import { isleField, SKY_MAP } from '../../core/map/isles';
import { fbm, gradNoise } from '../../core/map/noise';
import { clamp, smoothstep } from '../../core/math';
import { colour, penMix, penSet } from '../mapkit/pen';
import { extentDistance } from './areas';
import { cellBodies, PAINT_LAND, SHADOW_EDGE } from './layout';

/** The open sky below the isles, and the bank of clouds into which everything fades far out. */

const SKY_TOP: Rgb = [138, 188, 236];
const SKY_BOTTOM: Rgb = [86, 140, 206];
const SKY_HAZE: Rgb = [178, 206, 238];
const CLOUD_WHITE: Rgb = [250, 252, 255];
const CLOUD_LIGHT: Rgb = [214, 226, 244];
const CLOUD_SHADE: Rgb = [164, 182, 214];
const CLOUD_VALLEY: Rgb = [150, 172, 214];
const ISLE_SHADOW: Rgb = [44, 74, 126];
const WHITE: Rgb = [255, 255, 255];

/** Where an isle's shadow falls, from the isle. */
const SHADOW_X = 46;
const SHADOW_Y = 58;

/** How far out a point is, along an uneven border: from 200 on it fades, at 440 only clouds are left. */
export const fogDistance = (x: number, y: number): number =>
  extentDistance(x, y) + 95 * fbm(0.0032 * x + 7.3, 0.0032 * y - 2.9, 3);

/** A cloud, from its dark to its sunlit side. */
function penCloud(light: number): void {
  if (light > 0.5) {
    penSet(CLOUD_LIGHT);
    penMix(CLOUD_WHITE, 2 * (light - 0.5));
  } else {
    penSet(CLOUD_SHADE);
    penMix(CLOUD_LIGHT, 2 * light);
  }
}

const bankHeight = (x: number, y: number): number =>
  fbm(0.0062 * x + 9.1, 0.0062 * y + 2.7, 4) + 0.1 * fbm(0.024 * x - 3.3, 0.024 * y + 8.8, 3);

export function paintBank(x: number, y: number): void {
  const a = x + 60 * gradNoise(0.004 * x + 1.7, 0.004 * y);
  const b = y + 60 * gradNoise(0.004 * x - 6.2, 0.004 * y + 3.1);
  const h = bankHeight(a, b);
  const light = clamp(0.55 + 7 * (h - bankHeight(a + 9, b + 12)), 0, 1);
  penCloud(light);
  penMix(CLOUD_VALLEY, 0.38 * smoothstep(0, -0.4, h));
  if (light > 0.6) penMix(WHITE, 0.35 * smoothstep(0.6, 1, light));
}

const cloudHeight = (x: number, y: number): number =>
  fbm(0.0042 * x + 31.7, 0.0058 * y - 12.3, 5) + 0.12 + 0.18 * Math.sin(0.004 * y);

/** How dark the isles above make a point, 0 to 1. */
function isleShadow(x: number, y: number): number {
  let shadow = 0;
  for (const id of cellBodies(x, y)) {
    const land = PAINT_LAND[id];
    if (!land) continue;
    const dx = x - land.x;
    const dy = y - land.y;
    const reach = land.rho + SHADOW_EDGE;
    if (Math.abs(dx) > reach || Math.abs(dy) > reach) continue;
    shadow = Math.max(shadow, smoothstep(-0.2, 0.3, isleField(land, dx, dy)));
  }
  return shadow;
}

export function paintSkyPoint(x: number, y: number, shadows = true): void {
  const a = x + 34 * gradNoise(0.006 * x + 3.3, 0.006 * y);
  const b = y + 34 * gradNoise(0.006 * x - 8.1, 0.006 * y + 4.4);
  const fluff = 0.07 * fbm(0.03 * a, 0.03 * b, 3);
  const h = cloudHeight(a, b) + fluff;
  const cover = smoothstep(0.02, 0.3, h);
  let cloud: Rgb = WHITE;
  if (cover > 0) {
    const light = clamp(0.5 + 7 * (h - cloudHeight(a + 8, b + 10) - fluff), 0, 1);
    penCloud(light);
    penMix(CLOUD_SHADE, 0.25 * smoothstep(0.35, 0.7, h));
    if (cover < 0.5 && light > 0.55) penMix(WHITE, 0.6 * (0.5 - cover));
    cloud = colour();
  }
  penSet(SKY_TOP);
  penMix(SKY_BOTTOM, clamp(y / SKY_MAP, 0, 1));
  penMix(SKY_HAZE, 0.4 * smoothstep(0, 0.4, fbm(0.0024 * x + 5.1, 0.0034 * y - 7.7, 3)));
  if (cover > 0) penMix(cloud, 0.94 * cover);
  if (!shadows) return;
  const shadow = isleShadow(x - SHADOW_X, y - SHADOW_Y);
  if (shadow > 0) penMix(ISLE_SHADOW, (0.18 + 0.2 * cover) * shadow);
}
