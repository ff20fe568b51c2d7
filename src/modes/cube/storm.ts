/*
 * Plays a thunderstorm over each tower whose `strikeAt` is not negative, driven by the phase
 * second `s`. `stepStorm` refills the cloud layer on every call and asks `passes` whether a
 * flicker or the stroke is due. Clouds depend on the current time alone, so they also stand right
 * after a jump, while flickers and strokes are single events. They leave their mark in the shared
 * `light.flash` and `cam.shake`.
 */
import { beam, thunder } from '../../art/combat/beams';
import { hexMix } from '../../art/models/kit';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { feed } from './hud';
import { CUBE_SIZE, cubeHash } from './kit';
import { Layer } from './layer';
import { PHASE_SECONDS, passes } from './marks';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';
import { isSeen, play, playSpaced, teamName } from './viewkit';

/** Thunderclouds gather over a high tower, flicker, strike, and drift apart. */

const CLOUDS = 11;
/** Seconds around the stroke. */
const GATHER = 25;
/**
 * Seconds after the stroke until the clouds are gone; the last `FADE` of them go into shrinking.
 */
const PART = 16;
const FADE = 5;
/**
 * Seconds from the stroke: two flickers announce it and one follows.
 */
const FLICKERS = [-7, -3, 1.1] as const;
const CLOUD_HEIGHT = 5;

/**
 * Counts whole floors, so the clouds rise by a full cube at a time; a negative top counts as the
 * ground.
 */
export const topOf = ({ top }: Pick<TowerView, 'top'>): number => Math.floor(Math.max(0, top)) * CUBE_SIZE;

function layClouds(clouds: Layer, { time }: CubeRealmView, tower: TowerView, fade: number): void {
  const y = topOf(tower) + CLOUD_HEIGHT;
  for (let k = 0; k < CLOUDS; k++) {
    const hash = cubeHash(k, tower.id);
    // The first cloud sits over the middle so that the ring has no hole.
    const far = k === 0 ? 0 : 0.9 + 2 * hash;
    const angle = 2 * Math.PI * cubeHash(tower.id, k) + 0.05 * time;
    const size = (1 + 1.2 * hash) * fade;
    clouds.box(
      tower.x + far * Math.cos(angle),
      y + 0.12 * Math.sin(0.8 * time + 2 * k),
      tower.z + far * Math.sin(angle),
      [1.3 * size, 0.7 * size, size],
      hexMix(0x343944, 0x5e6470, hash),
      -angle,
    );
  }
}

/** Light that jumps about within the clouds. */
function flicker(view: CubeRealmView, tower: TowerView, n: number): void {
  const y = topOf(tower) + CLOUD_HEIGHT;
  const angle = 2 * Math.PI * cubeHash(tower.id, 40 + n);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [x, z] = [tower.x + 2.5 * cos, tower.z + 2.5 * sin];
  const [mx, mz] = [x - 2.2 * sin, z + 2.2 * cos];
  // Two beams share the middle point, which makes one bent bolt that ends above the tower's
  // centre.
  beam(view.fx, [x, y, z], [mx, y - 1.4, mz]);
  beam(view.fx, [mx, y - 1.4, mz], [tower.x, y - 0.6, tower.z]);
  // The maximum keeps a flicker from dimming a brighter flash that is still fading.
  view.light.flash = Math.max(view.light.flash, 0.35);
  playSpaced(view, 'zap', 0.5);
}

function strike(view: CubeRealmView, tower: TowerView): void {
  // The bolt comes down just outside the wall, on the side of `bearing`, not through the tower.
  const far = tower.cubes.half + 0.6;
  const [x, z] = [tower.x + far * Math.cos(tower.bearing), tower.z + far * Math.sin(tower.bearing)];
  thunder(view.fx, x, z, topOf(tower) + CLOUD_HEIGHT);
  view.fx.burst(x, z, 0xdff8ff, 12, 5, 0.16, 0.4);
  view.fx.burst(x, z, 0xffd06a, 8, 4, 0.14, 0.4);
  view.fx.smoke(tower.x, tower.z, tower.cubes.half + 1, 0x5a5560, view.low ? 4 : 8);
  view.cam.shake = Math.max(view.cam.shake, 0.6);
  view.light.flash = 1;
  play(view, 'zap');
  play(view, 'explode');
}

export function stepStorm(view: CubeRealmView, s: number, jump: boolean): void {
  const clouds = new Layer(view.site.thunderclouds);
  for (const tower of view.towers) {
    if (tower.strikeAt < 0) continue;
    const at = tower.strikeAt * PHASE_SECONDS;
    const p = s - at;
    if (p > -GATHER && p < PART) {
      // The two ramps multiply: 23 seconds before the stroke the size is 2/5 = 0.4, from 20 before
      // to 11 after it is full, and 14 after it is 0.4 again.
      layClouds(clouds, view, tower, clamp((p + GATHER) / FADE, 0, 1) * clamp((PART - p) / FADE, 0, 1));
    }
    const near = isSeen(view, tower.x, tower.z);
    for (const [n, when] of FLICKERS.entries()) {
      if (near && passes(view, s, jump, at + when)) flicker(view, tower, n);
    }
    if (!passes(view, s, jump, at)) continue;
    // The message goes out even when the tower is out of view; light, sound and shaking don't.
    feed(view, t('kupv.f.storm', { team: teamName(tower) }), tower.place);
    if (near) strike(view, tower);
  }
  clouds.done();
}
