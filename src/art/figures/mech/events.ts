/*
 * Turns game events into effects and carries a destroyed machine through its end. `mechEvent`
 * sorts by `k`: some cases only show particles, others start a motion or queue shots and delayed
 * fire for later steps. On a wreck, the rig passes from the record to a `Wreck`, and the record is
 * dropped from the fleet. `stepWreck` then lets the remains fall, fold up, burn and sink, until it
 * reports that they are done.
 */
import { Vector3 } from 'three';
import { t } from '../../../core/i18n';
import { crack, explosion, ring } from '../../combat/blows';
import { spread } from '../../combat/kit';
import { MECH_HIP_HEIGHT, type MechRig } from '../../models/mech/rig';
import { startMotion } from './attacks';
import type { MechFleet } from './fleet';
import { type MechRecord, snap } from './record';

/** What happens to a machine: bought, mended, sent into its great blows, and wrecked. */

export interface MechEvent {
  readonly id: number;
  readonly k: string;
  readonly x: number;
  readonly z: number;
  readonly tx?: number;
  readonly tz?: number;
}

/**
 * Holds the rig after its record is gone. `t` is the age, `puff` and `boom` count down to the next
 * smoke and the next blast, and `alt` and `vy` describe the fall.
 */
export interface Wreck {
  readonly id: number;
  readonly rig: MechRig;
  t: number;
  readonly x: number;
  readonly z: number;
  readonly y0: number;
  puff: number;
  boom: number;
  alt: number;
  vy: number;
}

const at = new Vector3();

/** True when the machine is gone. Texts, shaking and sounds are for those who look. */
export function mechEvent(fleet: MechFleet, event: MechEvent, seen: boolean): boolean {
  // An event without a target aims at its own place.
  const { id, k, x, z, tx = x, tz = z } = event;
  const { host, puffs } = fleet;
  const mech = fleet.map.get(id);
  const low = host.low();
  switch (k) {
    case 'buy':
    case 'up':
    case 'renew':
      newMachine(fleet, event, seen);
      return false;
    case 'fix':
      puffs.sparks(x, 1.6, z, low ? 6 : 14, 3, 0xffd080);
      puffs.steam(x, 1.2, z, 6, 0, 1.4, 0, 0.3);
      if (seen) host.sfx('mechSteam');
      return false;
    case 'wreck':
      wreckBlast(fleet, event, seen);
      return true;
    case 'stomp':
      if (!mech?.rig) return false;
      // Reads the event itself and not the `tx` above, whose default is the event's place: without
      // a target the machine keeps its former one.
      mech.tx = event.tx ?? mech.tx;
      mech.tz = event.tz ?? mech.tz;
      startMotion(mech, 'stomp');
      return false;
    case 'burst':
      if (mech?.rig) volley(fleet, mech, tx, tz);
      return false;
    case 'flame':
      // The fire waits 0.25 so that the flame seems to get there first. The target is held in the
      // closure, whatever becomes of the machine.
      fleet.later.push({ t: fleet.time + 0.25, f: () => wallOfFire(fleet, tx, tz) });
      return false;
    case 'heal':
      healWave(fleet, event, mech);
  }
  return false;
}

const NEWS: Readonly<Record<string, readonly [icon: string, key: string]>> = {
  buy: ['🤖', 'mech.fx.buy'],
  up: ['⚙️', 'mech.fx.up'],
  renew: ['🔧', 'mech.fx.renew'],
};

function newMachine({ host, puffs, map }: MechFleet, { id, k, x, z }: MechEvent, seen: boolean): void {
  const mech = map.get(id);
  if (k === 'up' && mech) mech.grow = 0;
  const low = host.low();
  ring(host.fx, x, z, 0xffc860, 3.2, 1.1);
  host.fx.sparkle(x, z, 0xffe0a0, low ? 12 : 30, 1.4);
  for (let j = 0; j < (low ? 6 : 14); j++) {
    const [cos, sin] = [Math.cos((2 * Math.PI * j) / 14), Math.sin((2 * Math.PI * j) / 14)];
    puffs.steam(x + 0.8 * cos, 0.3, z + 0.8 * sin, 1, 3.2 * cos, 0.5, 3.2 * sin, 0.4);
  }
  puffs.sparks(x, 2.2, z, low ? 10 : 24, 4.5, 0xffb040);
  // A kind without an entry gives an empty pair, and the check below then leaves out text and
  // sound.
  const [icon, key] = NEWS[k] ?? [];
  if (!seen || !key) return;
  host.fx.text(x, 4.2, z, `${icon} ${t(key)}`, 'lvl', 1.8, 1.4);
  host.sfx('mechStart');
}

function volley(fleet: MechFleet, mech: MechRecord, tx: number, tz: number): void {
  for (let i = 0; i < (fleet.host.low() ? 2 : 4); i++) {
    const [angle, far] = [2 * Math.PI * Math.random(), 0.6 + 2.6 * Math.random()];
    const [x, z] = [tx + far * Math.cos(angle), tz + far * Math.sin(angle)];
    // These shots use arm 0, which makes the pose raise the left arm too. They scatter between 0.6
    // and 3.2 around the target.
    mech.shots.push({ t: fleet.time + 0.1 + 0.08 * i, arm: 0, x, z });
  }
}

function wallOfFire({ host, puffs }: MechFleet, x: number, z: number): void {
  ring(host.fx, x, z, 0xff7a20, 3, 0.6);
  for (let i = 0; i < (host.low() ? 4 : 9); i++) {
    // The square root spreads the flames evenly over the disc; a plain random radius would crowd
    // them at the centre.
    const [angle, far] = [2 * Math.PI * Math.random(), 2.6 * Math.sqrt(Math.random())];
    puffs.fire(x + far * Math.cos(angle), 0.3, z + far * Math.sin(angle), 2, 0.4, 2);
  }
}

function healWave({ host, puffs }: MechFleet, { x, z, tx = x, tz = z }: MechEvent, mech: MechRecord | undefined): void {
  const muzzle = mech?.rig?.arms[1]?.muzzle;
  // Without a rig the wave starts above the event's place.
  const from = muzzle ? muzzle.getWorldPosition(at) : at.set(x, 2.2, z);
  const [dx, dz] = [tx - from.x, tz - from.z];
  // With the target straight below, the distance is zero; 1 keeps the speeds finite.
  const far = Math.hypot(dx, dz) || 1;
  const count = host.low() ? 4 : 9;
  for (let j = 0; j < count; j++) {
    const share = j / count;
    // A straight line to height 1.2 with a hump on top: from 2.2, the halfway point is 1.7 + 0.8 =
    // 2.5.
    const y = from.y + (1.2 - from.y) * share + 0.8 * Math.sin(Math.PI * share);
    puffs.heal(from.x + dx * share, y, from.z + dz * share, 1, (2 * dx) / far, 0.3, (2 * dz) / far);
  }
  host.fx.sparkle(tx, tz, 0x7affa8, host.low() ? 6 : 14, 0.7, 0.6);
  ring(host.fx, tx, tz, 0x60ff9a, 1.2, 0.6);
}

// Wrecks

function wreckBlast(fleet: MechFleet, { id, x: ex, z: ez }: MechEvent, seen: boolean): void {
  const mech = fleet.map.get(id);
  // Must come before the search below, which can then find the new wreck.
  if (mech?.rig) toWreck(fleet, mech);
  const { host, puffs } = fleet;
  // Prefers the place of a fresh wreck to that of the event, also when the machine was wrecked
  // just before. An older wreck does not count.
  const { x, z } = fleet.wrecks.find((one) => one.id === id && one.t < 0.5) ?? { x: ex, z: ez };
  const low = host.low();
  explosion(host.fx, x, z, 2.8, 0xff8030);
  host.fx.burst(x, z, 0x3a3a3e, low ? 6 : 14, 6, 0.28, 2);
  host.fx.burst(x, z, 0xff9a40, low ? 4 : 10, 5, 0.14, 2.2);
  puffs.fire(x, 2, z, low ? 6 : 14, 1, 3);
  const column = { size: 0.8, grow: 3.2, life: 2.2, vy: 2.4, spread: 1.6, jitter: 0.6, c0: 0x161414, c1: 0x5a5450 };
  puffs.smoke(x, 2.4, z, { n: low ? 4 : 10, ...column, a: 0.7, drag: 0.8 });
  puffs.sparks(x, 2.2, z, low ? 12 : 30, 6);
  if (!seen) return;
  host.fx.text(x, 4.6, z, `💥 ${t('mech.fx.wreck')}`, 'crit', 1.6, 1.4);
  host.shake(0.4);
  host.sfx('mechBoom');
}

/** The machine is nobody's any more; its remains burn for a while. */
export function toWreck(fleet: MechFleet, mech: MechRecord): void {
  const { rig, id, x, z, y0, alt } = mech;
  if (!rig) return;
  rig.lid.visible = false;
  // The jet may be missing, hence the check inside the loop.
  for (const fire of [...rig.flash, rig.jet, ...rig.soles.map((sole) => sole.fire)]) if (fire) fire.visible = false;
  rig.root.rotation.x = rig.root.rotation.z = 0;
  // The rig changes hands before the record is dropped, so that it has one owner at a time.
  mech.rig = null;
  fleet.wrecks.push({ id, rig, t: 0, x, z, y0, puff: 0, boom: 0.5, alt, vy: 0 });
  fleet.drop(id);
}

/** True when nothing is left to show. */
export function stepWreck(fleet: MechFleet, wreck: Wreck, dt: number): boolean {
  wreck.t += dt;
  const { host } = fleet;
  const { rig, x, z, y0, t: age } = wreck;
  const shown = host.inView(x, 1, z, 4);
  rig.root.visible = shown;
  collapse(rig, age, dt);
  if (wreck.alt > 0) {
    // Speed grows by 22 per second, so a machine hit in the air falls faster and faster.
    wreck.vy += 22 * dt;
    wreck.alt = Math.max(0, wreck.alt - wreck.vy * dt);
    // Height reaches zero in one step only, as the outer check then fails, so the crash happens
    // once.
    if (wreck.alt === 0 && shown) {
      host.fx.dust(x, z, 1.8, 0x6a5a48, host.low() ? 8 : 20);
      crack(host.fx, x, z, 1.6);
      if (host.near(x, z)) host.shake(0.3);
    }
  }
  // After 3.4 seconds the wreck sinks by 1.1 per second; at age 5 it is 1.76 deep and can be
  // removed.
  rig.root.position.set(x, y0 + wreck.alt - 1.1 * Math.max(0, age - 3.4), z);
  if (shown && host.near(x, z)) burn(fleet, wreck, dt);
  return age > 5;
}

function collapse({ hips, torso, legs, arms, spin }: MechRig, age: number, dt: number): void {
  // The posture depends on age alone and is set outright, so the frame rate has no effect on it.
  // Just the spinning part below adds up.
  const r = snap(age / 0.9);
  hips.position.y = MECH_HIP_HEIGHT - 0.98 * r;
  hips.rotation.x = 0.12 * r;
  torso.rotation.set(0.16 * r, 0, -0.5 * r);
  legs.forEach(({ hip, knee, foot }, i) => {
    hip.rotation.z = 1.05 * r * (i === 0 ? 0.75 : 1);
    knee.rotation.z = -1.75 * r;
    // Cancels hip and knee so the foot lies almost level. For the second leg at full collapse:
    // 1.75 - 1.05 + 0.25 = 0.95.
    foot.rotation.z = -(hip.rotation.z + knee.rotation.z) + 0.25 * r;
  });
  arms.forEach(({ sh, fore }, i) => {
    sh.rotation.set(0, 0, 0.2 - 0.5 * r + (i === 1 ? 0.15 : 0));
    fore.rotation.z = 0.15;
  });
  // The spin runs down from 8 to a standstill at about 1.33 seconds.
  if (spin) spin.rotation.y += Math.max(0, 8 - 6 * age) * dt;
}

function burn({ host, puffs }: MechFleet, wreck: Wreck, dt: number): void {
  const { x, y, z } = wreck.rig.torso.getWorldPosition(at);
  const low = host.low();
  // Fire and sparks die out over three seconds, while the smoke lasts longer.
  const heat = Math.max(0, 1 - wreck.t / 3);
  wreck.puff -= dt;
  if (wreck.puff <= 0) {
    wreck.puff = low ? 0.16 : 0.07;
    const look = { size: 0.55, grow: 5.5, life: 2.6, vy: 2.2, spread: 0.5, jitter: 0.4, c0: 0x141212, c1: 0x5e5854 };
    // Smoke keeps its full strength until 3.5 and is gone at 4.5; at age 4 its opacity is 0.35.
    puffs.smoke(x, y + 0.6, z, { ...look, a: 0.7 * Math.max(0, Math.min(1, 4.5 - wreck.t)), drag: 0.4 });
    if (heat > 0) puffs.fire(x, y + 0.3, z, low ? 1 : 2, 0.5 * heat + 0.2, 1.6);
    if (Math.random() < 0.25 * heat) puffs.sparks(x, y, z, 5, 3);
  }
  // Blasts belong to the first two seconds; after the first, they follow at uneven gaps of 0.6 to
  // 1.2.
  if (wreck.t > 2) return;
  wreck.boom -= dt;
  if (wreck.boom > 0) return;
  wreck.boom = 0.6 + 0.6 * Math.random();
  host.fx.burst(x, z, 0xff9a40, low ? 3 : 8, 4, 0.14, y);
  puffs.fire(x + spread(0.5), y, z + spread(0.5), 4, 0.6, 2.2);
  host.sfx('mechBoom');
}
