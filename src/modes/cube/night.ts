import type { CubeRealmView } from './types';
import { sfx } from './viewkit';

/** What makes a night of the Cube Realm: rifts in the ground, the throne's gem, fireflies, and growls in the dark. */

function glowRifts(view: CubeRealmView, weight: number, shown: boolean, red: boolean): void {
  view.riftMesh.visible = shown;
  if (!shown) return;
  view.riftMat.opacity = weight * (0.55 + 0.35 * Math.sin(2.3 * view.time));
  view.riftMat.color.setHex(red ? 0xff3a2a : 0xd04aff);
}

function glowThrone(view: CubeRealmView, weight: number, boss: boolean): void {
  const { color } = view.throneGem;
  if (boss && !view.boss?.gone) {
    const p = 0.5 + 0.5 * Math.sin(5 * view.time);
    color.setRGB(0.7 + 0.3 * p, 0.12 + 0.1 * p, 0.08);
  } else if (boss) color.setHex(0x3a2a2a);
  else color.setHex(0x4fd8c8).multiplyScalar(0.55 + 0.45 * weight);
}

function moveFlies(view: CubeRealmView, weight: number): void {
  const { flies, time } = view;
  flies.visible = weight > 0.1 && !view.lo && view.dist < 140;
  if (!flies.visible) return;
  const { position, color } = flies.geometry.attributes;
  if (!position || !color) return;
  for (const [i, [x, y, z, phase]] of view.flyBase.entries()) {
    const drift = 0.4 * time + phase;
    position.setXYZ(i, x + 1.6 * Math.sin(drift), y + 0.4 * Math.sin(1.7 * drift), z + 1.6 * Math.cos(0.8 * drift));
    const glow = Math.max(0, Math.sin(1.7 * time + 3 * phase)) ** 3 * weight;
    color.setXYZ(i, 0.85 * glow, glow, 0.45 * glow);
  }
  position.needsUpdate = true;
  color.needsUpdate = true;
}

/** `weight` tells how much of the night has fallen; `open` is a night of a running event. */
export function stepNight(
  view: CubeRealmView,
  dt: number,
  weight: number,
  open: boolean,
  boss: boolean,
  crimson: boolean,
): void {
  glowRifts(view, weight, open && weight > 0.05, boss || crimson);
  glowThrone(view, weight, boss);
  moveFlies(view, weight);
  if (!open || weight <= 0.5 || view.jump) return;
  view.growlT -= dt;
  if (view.growlT > 0) return;
  view.growlT = 9 + 9 * Math.random();
  sfx(view, 'kupGrowl');
}
