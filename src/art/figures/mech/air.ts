/*
 * Gives off the particles around a machine, as long as the host finds it near. `ambient` reads the
 * low-detail setting once and hands it to three emitters, which count timers on the record down by
 * `dt`. A timer that runs out is set to a new interval, so a long frame yields one round of
 * particles and not a backlog. The world positions pass through the shared vector `at`, and their
 * numbers are taken out before it is used again.
 */
import { Vector3 } from 'three';
import { spread } from '../../combat/kit';
import type { MechRig } from '../../models/mech/rig';
import type { MechFleet } from './fleet';
import type { MechRecord } from './record';

/** What a machine breathes out: exhaust, steam, fire from its boots, smoke from its wounds. */

const at = new Vector3();

export function ambient(fleet: MechFleet, mech: MechRecord, rig: MechRig, hull: number, dt: number): void {
  const { host } = fleet;
  if (!host.near(mech.x, mech.z)) return;
  const low = host.low();
  bootJets(fleet, mech, rig, low, dt);
  exhaust(fleet, mech, rig, low, dt);
  damage(fleet, mech, rig, hull, low, dt);
}

function bootJets({ puffs }: MechFleet, mech: MechRecord, { soles }: MechRig, low: boolean, dt: number): void {
  if (mech.fly <= 0.005) return;
  mech.jetT -= dt;
  if (mech.jetT > 0) return;
  mech.jetT = low ? 0.09 : 0.04;
  const { sc, alt } = mech;
  for (const { fire } of soles) {
    const { x, y, z } = fire.getWorldPosition(at);
    const flame = {
      size: 0.4,
      grow: 1.8,
      life: 0.2,
      vy: -5,
      spread: 0.7,
      c0: 0xffe8a0,
      c1: 0xff5010,
      a: 0.85,
      drag: 2,
    };
    puffs.glow(x, y - 0.35 * sc, z, flame);
    const smoke = {
      size: 0.3,
      grow: 4,
      life: 1.1,
      vy: -0.8,
      spread: 0.6,
      c0: 0x5a524c,
      c1: 0xb0a898,
      a: 0.3,
      drag: 1.4,
    };
    if (Math.random() < 0.6) puffs.smoke(x, y - 1.1 * sc, z, smoke);
    // The nearer the ground, the bigger this argument: 0.7 at height 2.6, 1.61 at height 0.
    if (alt < 2.6 && Math.random() < 0.5) puffs.dust(x, z, 0.7 + 0.35 * (2.6 - alt), 1);
  }
}

function exhaust({ puffs }: MechFleet, mech: MechRecord, { stacks, vent }: MechRig, low: boolean, dt: number): void {
  mech.puff -= dt;
  if (mech.puff > 0 || mech.park >= 0.5) return;
  const works = mech.act !== null || mech.moving;
  // A standing machine waits 0.42 between puffs, or 0.924 in low detail.
  mech.puff = (mech.act ? 0.1 : mech.moving ? 0.16 : 0.42) * (low ? 2.2 : 1);
  for (const stack of stacks) {
    const { x, y, z } = stack.getWorldPosition(at);
    puffs.exhaust(x, y, z, works ? 0.8 : 0.1);
  }
  if (works || Math.random() >= 0.12) return;
  const { x, y, z } = vent.getWorldPosition(at);
  puffs.steam(x, y, z, 3, 0, 1.6, 0, 0.15);
}

function damage(
  { puffs }: MechFleet,
  mech: MechRecord,
  { torso }: MechRig,
  hull: number,
  low: boolean,
  dt: number,
): void {
  const { x, y, z } = torso.getWorldPosition(at);
  // This has no timer: sparks come with each call while `hurt` stays above 0.9, even with a sound
  // hull.
  if (mech.hurt > 0.9) puffs.sparks(x + spread(0.4), y + 0.5 * mech.sc, z + spread(0.4), 6, 3);
  if (hull >= 0.4) return;
  mech.smoke -= dt;
  if (mech.smoke > 0) return;
  // Smoke thickens as the hull fails: the wait shrinks from nearly 0.32 just below 0.4 to 0.12 at
  // zero.
  mech.smoke = (0.12 + 0.5 * hull) * (low ? 2 : 1);
  const look = { size: 0.3, grow: 4, life: 1.6, vy: 1.2, spread: 0.3, c0: 0x2a2624, c1: 0x6a6460, a: 0.55, drag: 0.6 };
  puffs.smoke(x + spread(0.3), y + 0.9 * mech.sc, z + spread(0.3), look);
  if (hull < 0.2 && Math.random() < 0.35) puffs.sparks(x, y + 0.9 * mech.sc, z, 5, 2.2);
}
