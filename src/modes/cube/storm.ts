import { hexMix } from '../../art/models/kit';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { feed } from './hud';
import { CUBE_SIZE, cubeHash } from './kit';
import { Layer } from './layer';
import { PHASE_SECONDS, passes } from './marks';
import type { CubeRealmView, TowerView } from './types';
import { fxOk, sfx, sfxR, tn } from './viewkit';

/** Thunderclouds gather over a high tower, flicker, strike, and drift apart. */

const CLOUDS = 11;
/** Seconds around the stroke. */
const GATHER = 25;
const PART = 16;
const FADE = 5;
const FLICKERS = [-7, -3, 1.1] as const;
const CLOUD_HEIGHT = 5;

export const topOf = ({ top }: Pick<TowerView, 'top'>): number => Math.floor(Math.max(0, top)) * CUBE_SIZE;

function layClouds(clouds: Layer, { time }: CubeRealmView, tv: TowerView, fade: number): void {
  const y = topOf(tv) + CLOUD_HEIGHT;
  for (let k = 0; k < CLOUDS; k++) {
    const hash = cubeHash(k, tv.id);
    const far = k === 0 ? 0 : 0.9 + 2 * hash;
    const angle = 2 * Math.PI * cubeHash(tv.id, k) + 0.05 * time;
    const size = (1 + 1.2 * hash) * fade;
    clouds.box(
      tv.x + far * Math.cos(angle),
      y + 0.12 * Math.sin(0.8 * time + 2 * k),
      tv.z + far * Math.sin(angle),
      [1.3 * size, 0.7 * size, size],
      hexMix(0x343944, 0x5e6470, hash),
      -angle,
    );
  }
}

/** Light that jumps about within the clouds. */
function flicker(view: CubeRealmView, tv: TowerView, n: number): void {
  const y = topOf(tv) + CLOUD_HEIGHT;
  const angle = 2 * Math.PI * cubeHash(tv.id, 40 + n);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [x, z] = [tv.x + 2.5 * cos, tv.z + 2.5 * sin];
  const [mx, mz] = [x - 2.2 * sin, z + 2.2 * cos];
  view.fx.beam(x, y, z, mx, y - 1.4, mz);
  view.fx.beam(mx, y - 1.4, mz, tv.x, y - 0.6, tv.z);
  view.flash = Math.max(view.flash, 0.35);
  sfxR(view, 'zap', 0.5);
}

function strike(view: CubeRealmView, tv: TowerView): void {
  const far = tv.bd.half + 0.6;
  const [x, z] = [tv.x + far * Math.cos(tv.a), tv.z + far * Math.sin(tv.a)];
  view.fx.thunder(x, z, topOf(tv) + CLOUD_HEIGHT);
  view.fx.burst(x, z, 0xdff8ff, 12, 5, 0.16, 0.4);
  view.fx.burst(x, z, 0xffd06a, 8, 4, 0.14, 0.4);
  view.fx.smoke(tv.x, tv.z, tv.bd.half + 1, 0x5a5560, view.lo ? 4 : 8);
  view.shake = Math.max(view.shake, 0.6);
  view.flash = 1;
  sfx(view, 'zap');
  sfx(view, 'explode');
}

export function stepStorm(view: CubeRealmView, s: number, jump: boolean): void {
  const clouds = new Layer(view.cloudMesh);
  for (const tv of view.towers) {
    if (tv.stU < 0) continue;
    const at = tv.stU * PHASE_SECONDS;
    const p = s - at;
    if (p > -GATHER && p < PART) {
      layClouds(clouds, view, tv, clamp((p + GATHER) / FADE, 0, 1) * clamp((PART - p) / FADE, 0, 1));
    }
    const near = fxOk(view, tv.x, tv.z);
    for (const [n, when] of FLICKERS.entries()) {
      if (near && passes(view, s, jump, at + when)) flicker(view, tv, n);
    }
    if (!passes(view, s, jump, at)) continue;
    feed(view, t('kupv.f.storm', { team: tn(tv) }), tv.k);
    if (near) strike(view, tv);
  }
  clouds.done();
}
